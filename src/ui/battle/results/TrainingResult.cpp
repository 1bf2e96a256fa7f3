/*
 * Turns the locally counted results of a match into the Meta::MatchDoneEvent that result screens
 * read. ToMatchDoneEvent takes its players from the first round and fills the battle royale and
 * rating tables whatever was played, while zombie rows depend on the match type. A rating row
 * comes from ToPlayer, and ToZombiePlayer then copies the shared part from that finished row. The
 * player's own id has to be in the event before the tables are filled, because his row is found by
 * it.
 */
#include "ui/battle/results/TrainingResult.h"

#include "account/Account.h"
#include "battle/BattleManager.h"
#include "battle/MatchResultHelper.h"
#include "core/text/TextsManager.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"

#include <algorithm>
#include <limits>
#include <map>

namespace Game {

namespace {

// The record's numbers are as small as on the wire.
template <class T>
void Set(T& field, int value) {
    // Negative values become 0 and large ones stop at the field's limit instead of wrapping: for
    // an unsigned 8-bit field -5 gives 0 and 300 gives 255. The minimum is taken in 64 bits so
    // that the limit of an unsigned 32-bit field doesn't turn negative, and 1 << 30 keeps the
    // upper bound within int.
    field = static_cast<T>(std::clamp<int>(value, 0, std::min<std::int64_t>(std::numeric_limits<T>::max(), 1 << 30)));
}

Meta::RatingMatchResults::Player ToPlayer(const PlayerResultData& source) {
    Meta::RatingMatchResults::Player player;
    player.playerId = source.PlayerId;
    player.tag = source.Tag;
    player.tagColor = source.TagColor;
    player.name = source.Name;
    player.team = static_cast<Meta::TeamId>(source.Team);
    player.countryCode = source.CountryCode;
    player.avatarId = Data::AvatarId(source.AvatarId);
    Set(player.avatarFrameLevel, source.AvatarFrameLevel);
    Set(player.avatarFrameGrade, source.AvatarFrameGrade);
    Set(player.rating, source.Rating);
    Set(player.experience, source.Experience);
    Set(player.score, source.Score);
    Set(player.kills, source.Kills());
    Set(player.deaths, source.Deaths());
    Set(player.assists, source.Assists());
    return player;
}

// Identity and rating are taken from the converted row, so numbers already clamped and a name
// already filled in carry over. What is particular to zombie matches comes from the source.
Meta::ZombieMatchResults::Player ToZombiePlayer(const PlayerResultData& source,
                                                const Meta::RatingMatchResults::Player& same) {
    Meta::ZombieMatchResults::Player player;
    player.playerId = same.playerId;
    player.tag = same.tag;
    player.tagColor = same.tagColor;
    player.name = same.name;
    player.countryCode = same.countryCode;
    player.avatarId = same.avatarId;
    player.avatarFrameLevel = same.avatarFrameLevel;
    player.avatarFrameGrade = same.avatarFrameGrade;
    player.rating = same.rating;
    player.experience = same.experience;
    // The sums are kept in int and clamped once at the end: lives with 3, 0 and 4 injures give 7.
    int injures = 0, cures = 0;
    for (const PlayerResultData::Life& life : source.Lifes) {
        injures += life.Injures;
        cures += life.Cures;
    }
    Set(player.injures, injures);
    Set(player.cures, cures);
    for (const auto& [kind, count] : source.ZombieKills()) {
        auto& stat = player.killsByZombieType.emplace_back();
        Set(stat.zombieType, kind);
        Set(stat.kills, count);
    }
    return player;
}

Meta::BattleRoyaleResults ToBattleRoyaleResults(const MatchResultsData& result, std::string_view ownId) {
    Meta::BattleRoyaleResults table;
    table.levelId = Data::LevelId(result.LevelId);
    // at throws std::out_of_range when there is no round, so the result needs at least one. Later
    // rounds are not read.
    for (const PlayerResultData& source : result.Rounds.at(0).Players) {
        // A position of 0 keeps a row out, so a match that gives no positions yields a table with
        // a level and no players.
        if (source.Position == 0 || source.Team == TeamId::ZOMBIE)
            continue;
        Meta::BattleRoyaleResults::Player& player = table.players.emplace_back();
        player.playerId = source.PlayerId;
        player.tag = source.Tag;
        player.tagColor = source.TagColor;
        player.name = source.Name;
        player.countryCode = source.CountryCode;
        player.avatarId = Data::AvatarId(source.AvatarId);
        Set(player.avatarFrameLevel, source.AvatarFrameLevel);
        Set(player.avatarFrameGrade, source.AvatarFrameGrade);
        Set(player.position, source.Position);
        Set(player.kills, source.Kills());
        if (player.playerId != ownId)
            continue;
        table.position = player.position;
        // The substitute text is for the player's own row; another player without a name keeps the
        // empty one.
        if (player.name.empty())
            player.name = TextsManager::GetText("gameresults_you");
    }
    return table;
}

} // namespace

Meta::MatchDoneEvent TrainingResult::ToMatchDoneEvent(const MatchResultsData& result) {
    Meta::MatchDoneEvent match;
    // The event is marked as training even if result.MatchType says otherwise. That field still
    // decides below whether zombie rows are made.
    match.matchType = Meta::MatchType::Training;
    match.matchId = result.MatchId;
    // Without a battle manager the event id keeps its initial value.
    if (const BattleManager* battle = BattleManager::Instance())
        match.eventId = battle->MatchEventId;
    Set(match.matchTime, result.MatchTime);
    // This has to come before the two tables, since both compare player ids with it.
    match.account->playerId = Account::Instance().PlayerId();
    match.battleRoyaleResults = ToBattleRoyaleResults(result, match.account.PlayerId());
    Meta::RatingMatchResults& table = match.ratingMatchResults;
    table.levelId = Data::LevelId(result.LevelId);
    table.winners = static_cast<Meta::TeamId>(result.Winners);
    Set(table.gangScore, result.GangScore);
    Set(table.swatScore, result.SwatScore);
    Set(match.zombieMatchResults.completedWaves, result.CompletedWaves);
    Set(match.zombieMatchResults.completedWaveTime, result.CompletedWaveTime);
    Set(match.zombieMatchResults.lastWavePercent, result.LastWavePercent);
    for (const PlayerResultData& source : result.Rounds.at(0).Players) {
        if (source.Team == TeamId::ZOMBIE)
            continue; // hunted by all
        // The reference holds until the next row is added, which may move the rows. The zombie row
        // is therefore made within the same pass, after the name has been filled in.
        Meta::RatingMatchResults::Player& player = table.players.emplace_back(ToPlayer(source));
        if (player.playerId == match.account.PlayerId()) {
            table.team = player.team;
            if (player.name.empty())
                player.name = TextsManager::GetText("gameresults_you");
        }
        if (result.MatchType == Meta::MatchType::Zombie)
            match.zombieMatchResults.players.push_back(ToZombiePlayer(source, player));
    }
    return match;
}

} // namespace Game
