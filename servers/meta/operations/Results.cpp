/*
 * Turns the document of a finished battle into statistics, rewards and messages for those who took
 * part. FinishMatch is the way in: it reads the table of results, chooses the leaders and goes
 * through the rows, with Reward for players and a shorter way for inhabitants. What a player got
 * is gathered in a MatchDoneEvent, which is kept as his missedResult and pushed to him if he is
 * online. TellMissedResult can push it again until BeginResult takes it away. PayTraining stands
 * apart and pays for a limited number of custom matches a day, by the same reading of the
 * document.
 */
#include "servers/meta/operations/Results.h"

#include "config/ids/IdExtensions.h"
#include "content/battle/DamageType.h"
#include "content/battle/PatchData.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/text/StringUtils.h"
#include "meta/MatchDoneExtensions.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"
#include "progression/EventData.h"
#include "progression/GameResultConfig.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/passes/RewardPassData.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Accounts.h"
#include "servers/meta/operations/Days.h"
#include "servers/meta/operations/Farewell.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Opponents.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/QuestCounts.h"
#include "servers/meta/operations/ResultRows.h"
#include "servers/meta/operations/Rewards.h"
#include "servers/meta/operations/Squads.h"
#include "servers/meta/operations/Standings.h"
#include "servers/meta/operations/Tournaments.h"
#include "servers/meta/operations/Wheels.h"
#include "servers/meta/operations/Zombies.h"
#include "shop/RouletteData.h"
#include "shop/products/CurrencyPacks.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <memory>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

using namespace Meta;

namespace {

// Compares the text with the underscore form of each enumerator's name, so the document's spelling
// follows the enum. A name that fits none gives None.
TeamId TeamOf(const Engine::Json& name) {
    for (int team = 0; team < static_cast<int>(TeamId::Count); ++team)
        if (Utils::StringUtils::ToUnderscoreCase(static_cast<TeamId>(team)) == name.AsString())
            return static_cast<TeamId>(team);
    return TeamId::None;
}

// Clamps instead of wrapping: 300 becomes 255 and -1 becomes 0.
std::uint8_t Byte(std::int64_t value) {
    return static_cast<std::uint8_t>(std::clamp<std::int64_t>(value, 0, 255));
}

// Adds up one key over all lives of a player. A bool counts as 0 or 1, which is how "is_dead"
// becomes the number of deaths: three lives that ended twice in death give 2.
std::int64_t Sum(const Engine::Json& lifes, std::string_view key) {
    std::int64_t sum = 0;
    for (const Engine::Json& life : lifes.Items())
        sum += life[key].IsBool() ? life[key].AsBool() : life[key].AsInt();
    return sum;
}

RatingMatchResults ReadResults(const Engine::Json& document) {
    RatingMatchResults results;
    results.winners = TeamOf(document["winners"]);
    results.gangScore = Byte(document["gang_score"].AsInt());
    results.swatScore = Byte(document["swat_score"].AsInt());
    results.levelId = Data::LevelId(static_cast<int>(document["level_id"].AsInt()));
    // The first round alone is read, here and wherever else players are looked up.
    for (const Engine::Json& player : document["rounds"][std::size_t{0}]["players"].Items()) {
        if (TeamOf(player["team"]) == TeamId::Zombie)
            continue; // an event's, hunted by all
        const Engine::Json& lifes = player["lifes"];
        RatingMatchResults::Player& row = results.players.emplace_back();
        Matches::ReadCard(player, row);
        row.team = TeamOf(player["team"]);
        row.score = static_cast<std::uint16_t>(player["score"].AsInt());
        row.kills = Byte(Sum(lifes, "total_kills"));
        row.deaths = Byte(Sum(lifes, "is_dead"));
        row.assists = Byte(Sum(lifes, "assists"));
        row.moneyCaseScore = Byte(Sum(lifes, "money_case_score"));
    }
    return results;
}

// The result points into the document and is valid no longer than that. For somebody who isn't in
// it, one shared empty value is returned, so callers can read on without a check.
const Engine::Json& PlayerIn(const Engine::Json& document, const std::string& playerId) {
    static const Engine::Json none = {};
    for (const Engine::Json& player : document["rounds"][std::size_t{0}]["players"].Items())
        if (player["player_id"].AsString() == playerId)
            return player;
    return none;
}

// Those who have a place, the best first.
BattleRoyaleResults ReadPlaces(const Engine::Json& document, const RatingMatchResults& table) {
    BattleRoyaleResults results;
    results.levelId = table.levelId;
    for (const RatingMatchResults::Player& row : table.players) {
        BattleRoyaleResults::Player& player = results.players.emplace_back();
        Matches::ReadCard(PlayerIn(document, row.playerId), player);
        player.kills = row.kills;
        // Somebody without an entry in "places" gets 0 and is taken out below, before the rest are
        // sorted.
        player.position = Byte(document["places"][row.playerId].AsInt());
    }
    std::erase_if(results.players, [](const auto& player) { return player.position == 0; });
    std::ranges::sort(results.players, {}, &BattleRoyaleResults::Player::position);
    return results;
}

const Engine::Json& LifesOf(const Engine::Json& document, const std::string& playerId) {
    return PlayerIn(document, playerId)["lifes"];
}

int Number(const Engine::Json& value) {
    return static_cast<int>(value.AsInt());
}

PresetWeapon WeaponIn(const Engine::Json& worn) {
    PresetWeapon weapon{.id = static_cast<std::uint16_t>(Number(worn["id"])),
                        .level = Byte(Number(worn["level"])),
                        .skinId = Data::WeaponSkinId(Number(worn["skin_id"])),
                        .collectibleId = Data::CollectibleWeaponId(Number(worn["collectible_id"]))};
    for (const Engine::Json& module : worn["module_ids"].Items())
        weapon.moduleIds.emplace_back(Number(module));
    return weapon;
}

PresetAbility AbilityIn(const Engine::Json& carried) {
    PresetAbility ability{.id = static_cast<std::uint16_t>(Number(carried["id"]))};
    for (const Engine::Json& upgrade : carried["upgrades"].Items())
        ability.upgrades.push_back({Byte(Number(upgrade["id"])), Byte(Number(upgrade["level"]))});
    return ability;
}

// What the player had in his last life. It may be other things than he came with.
PlayerPreset LastWorn(const Engine::Json& lifes, const PlayerPreset& brought) {
    // Without a single life there is nothing to read, and what he brought stands for it.
    if (lifes.Items().empty())
        return brought;
    const Engine::Json& worn = lifes.Items().back()["preset"];
    const Engine::Json& hero = worn["hero"];
    PlayerPreset preset{.hero = {.id = static_cast<std::uint16_t>(Number(hero["id"])),
                                 .level = Byte(Number(hero["level"])),
                                 .skinId = Data::HeroSkinId(Number(hero["skin_id"])),
                                 .hatId = Data::HatId(Number(hero["hat_id"]))},
                        .primaryWeapon = WeaponIn(worn["primary_weapon"]),
                        .secondaryWeapon = WeaponIn(worn["secondary_weapon"]),
                        .firstAbility = AbilityIn(worn["first_ability"]),
                        .secondAbility = AbilityIn(worn["second_ability"])};
    for (const Engine::Json& talent : hero["talents"].Items())
        preset.hero.talents.push_back(Byte(Number(talent)));
    return preset;
}

// The best of a match, each by something else that he did at all.
std::vector<RatingMatchResults::Leader> ChooseLeaders(const RatingMatchResults& results, const MatchInfo& match,
                                                      const Engine::Json& document) {
    using Row = RatingMatchResults::Player;
    std::vector<RatingMatchResults::Leader> leaders;
    // Nobody is named twice, so the order of the calls to choose below decides who is left for
    // which metric.
    const auto isChosen = [&](const Row& row) {
        return std::ranges::find(leaders, row.playerId, &RatingMatchResults::Leader::playerId) != leaders.end();
    };
    // Compares by value first and by standing where values are equal. If both are equal, the
    // earlier row stays. Nobody is named for a value of 0, nor if the best one has no entry with
    // presets in the match; the next best isn't tried then.
    const auto choose = [&](LeaderMetric metric, const auto& valueOf) {
        const Row* best = nullptr;
        for (const Row& row : results.players)
            if (!isChosen(row) &&
                (!best || std::pair(valueOf(row), Game::MatchDoneExtensions::StandingOf(results, row)) >
                              std::pair(valueOf(*best), Game::MatchDoneExtensions::StandingOf(results, *best))))
                best = &row;
        if (!best || valueOf(*best) == 0)
            return;
        const auto player = std::ranges::find(match.players, best->playerId, &MatchInfo::Player::playerId);
        if (player != match.players.end() && !player->presets.empty())
            leaders.push_back({best->playerId, metric,
                               LastWorn(LifesOf(document, best->playerId), player->presets[player->activePreset])});
    };
    // The value is just true or false here, so among those who did anything the standing decides.
    choose(LeaderMetric::Mvp,
           [&](const Row& row) { return Game::GameResultConfig::HasDoneAnything(PlayerIn(document, row.playerId)); });
    // Who did the most of all comes before who is only the next. Whoever leads in both is named for that in which the
    // next one is farther behind.
    const auto shareOfNext = [&](auto value) {
        // Finds the two highest values among those not chosen yet. Kills of 10, 4 and 7 go from
        // (10, 0) over (10, 4) to (10, 7), a share of 0.7; two equal leaders give 1. The lower the
        // share, the clearer the lead. The max(1, most) avoids a division by zero when nobody has
        // any.
        int most = 0, next = 0;
        for (const Row& row : results.players)
            if (const int his = isChosen(row) ? 0 : row.*value; his > next)
                std::tie(most, next) = std::pair(std::max(most, his), std::min(most, his));
        return static_cast<double>(next) / std::max(1, most);
    };
    // Assists go first when the top killer is already named and the lead in assists is at least as
    // clear as that in kills. If the others have 8 and 7 kills but 6 and 2 assists, 0.33 is less
    // than 0.88 and the helper is chosen first. The check for end() covers an empty table.
    const auto first = std::ranges::max_element(results.players, {}, &Row::kills);
    const bool isHelperFirst =
        first != results.players.end() && isChosen(*first) && shareOfNext(&Row::assists) <= shareOfNext(&Row::kills);
    // One of the two calls for assists runs, either before or after that for kills. Whoever is
    // taken by the first call can't be taken by the second.
    if (isHelperFirst)
        choose(LeaderMetric::Assists, std::mem_fn(&Row::assists));
    choose(LeaderMetric::TotalKills, std::mem_fn(&Row::kills));
    if (!isHelperFirst)
        choose(LeaderMetric::Assists, std::mem_fn(&Row::assists));
    return leaders;
}

// The last range whose minLevel has been reached wins, so the ranges must be configured in rising
// order. With ranges from 1, 10 and 20, level 15 gets the list of 10.
std::vector<KitReward> LevelupRewards(ServedPlayer& player, int level) {
    Data::KitItemsListId list;
    for (const auto& range : Game::PlayerProgressionConfig::Instance().LevelupReward().rewardRanges)
        if (level >= range.minLevel)
            list = range.kitItemsListId;
    return Goods::Give(player, {list});
}

void FillPiggyBank(Account& account, int money, int times) {
    auto& bank = account.activePiggyBank;
    const auto* data = bank ? Game::PiggyBankIdExtensions::GetData(bank->id) : nullptr;
    // A full bank is left alone. Going on would set its timestamp again and lengthen the days in
    // which it can be bought.
    if (!data || bank->progress >= data->Capacity())
        return;
    // Rounded up for each single reward and then multiplied: with a multiplier of 0.25, three
    // rewards of 10 save 3 * 3 = 9, not the 8 that rounding the sum would give.
    const std::int64_t saved =
        static_cast<std::int64_t>(std::ceil(data->CurrencyMultiplier() * static_cast<float>(money))) * times;
    // Held below both the capacity and the most that may be saved at all before it is narrowed to
    // 16 bits.
    bank->progress = static_cast<std::uint16_t>(std::clamp<std::int64_t>(
        bank->progress + saved, 0, std::min(data->Capacity(), Game::PiggyBankData::mostSavings)));
    // Marks the end of the days for buying, which RefreshPiggyBank checks later. A bank that isn't
    // full yet keeps its timestamp.
    if (bank->progress >= data->Capacity()) // so long it can be bought
        bank->timestamp =
            static_cast<std::uint32_t>(ServerTime::UtcNowTimestamp() + Goods::Field<int, "_cooldown">(*data));
}

// Each is worth some money.
PatchReward PayPatch(ServedPlayer& player, Data::PatchId id, std::uint16_t amount) {
    // A badge that configuration doesn't know pays nothing but is still listed in the result.
    if (const auto* data = Game::PatchIdExtensions::GetData(id)) {
        // Widened before the multiplication, so that a large amount can't overflow an int.
        Goods::Grant(player, Goods::Money(Currency::Soft, std::int64_t{data->softCurrencyReward} * amount));
        Goods::Grant(player, Goods::Money(Currency::Event, std::int64_t{data->eventCurrencyReward} * amount));
        Goods::Grant(player, Goods::Money(Currency::Hard, std::int64_t{data->hardCurrencyReward} * amount));
        // The soft currency alone feeds the piggy bank, one reward at a time because of the
        // rounding there.
        FillPiggyBank(player.account, data->softCurrencyReward, amount);
    }
    return {id, amount};
}

// The badges that he earned in it.
std::vector<PatchReward> PayPatches(ServedPlayer& player, const Engine::Json& document) {
    // Pays the money and builds the list for the event. The number of badges that he owns isn't
    // touched; KeepBadges adds to it from the same part of the document.
    std::vector<PatchReward> rewards;
    for (const Engine::Json& earned : document["player_patches"].Items()) {
        if (earned["player_id"].AsString() != player.account.playerId)
            continue;
        for (const Engine::Json& patch : earned["patches"].Items())
            rewards.push_back(PayPatch(player, Data::PatchId(Number(patch["id"])),
                                       static_cast<std::uint16_t>(Number(patch["amount"]))));
    }
    return rewards;
}

// Takes any type of rewards with these two fields, so that rating and battle royale matches share
// it. The id is set even if the roulette is unknown; the results then stay as they were.
void SpinAfterMatch(ServedPlayer& player, Data::RouletteId roulette, bool hasWon, auto& rewards) {
    rewards.rouletteId = roulette;
    if (const auto* data = Game::RouletteIdExtensions::GetData(roulette))
        rewards.rouletteResults = Goods::SpinRoulette(player, *data, hasWon);
}

int WonCircles(const std::vector<RouletteResult>& results) {
    return static_cast<int>(std::ranges::count(results, RouletteResult::State::Success, &RouletteResult::state));
}

// Whoever let a bot play for him gets nothing for it.
bool HasPlayed(const Engine::Json& document, const std::string& playerId) {
    const auto& players = document["rounds"][std::size_t{0}]["players"].Items();
    // Either mark is enough: an entry under "left", or a row that says the player wasn't fair. A
    // row without that key counts as fair.
    return !document["left"][playerId].AsBool() && std::ranges::none_of(players, [&](const Engine::Json& player) {
        return player["player_id"].AsString() == playerId && !player["player_is_fair"].AsBool(true);
    });
}

// From 0 for the best of his team, or of all where everybody fights for himself.
std::size_t PlaceOf(const RatingMatchResults& results, const RatingMatchResults::Player& row) {
    // Somebody alone in his team is compared with everybody, others just with their team.
    const bool isAlone = std::ranges::count(results.players, row.team, &RatingMatchResults::Player::team) == 1;
    // Counts those who stand higher, so equals share a place: standings of 9, 7, 7 and 3 give 0,
    // 1, 1 and 3.
    return static_cast<std::size_t>(std::ranges::count_if(results.players, [&](const auto& other) {
        return (isAlone || other.team == row.team) && Game::MatchDoneExtensions::StandingOf(results, other) >
                                                          Game::MatchDoneExtensions::StandingOf(results, row);
    }));
}

// One line for each reason that brings something.
std::vector<RatingMatchRewards::Reward> Earned(const Account& account, const Engine::Json& document,
                                               const RatingMatchResults& results,
                                               const RatingMatchResults::Player& row) {
    using Rule = Game::GameResultConfig::GameResultReward;
    using enum RatingMatchRewards::Reward::Reason;
    std::vector<RatingMatchRewards::Reward> rewards;
    // May be null for a level without rewards of its own. Then add does nothing, but the
    // experience for first matches can still come.
    const auto* mode = Game::GameResultConfig::Instance().GetModeRewards(results.levelId);
    const auto add = [&](RatingMatchRewards::Reward::Reason reason, auto Rule::* value, int times = 1) {
        if (!mode)
            return;
        // The number of times is turned into the rule's own type and the product is cut to a whole
        // number last. A rule of 0.5 a second would give 37 for 75 seconds, not 0.
        const auto worth = [&](const Rule& rule) {
            return static_cast<std::uint32_t>(rule.*value *
                                              static_cast<std::remove_cvref_t<decltype(rule.*value)>>(times));
        };
        // Lines that bring neither money nor experience are left out, so nobody may rely on a
        // certain line being there.
        if (worth(mode->softCurrency) + worth(mode->experience) > 0)
            rewards.push_back({reason, worth(mode->softCurrency), worth(mode->experience)});
    };
    const bool hasWon = row.team == results.winners;
    const Engine::Json& played = PlayerIn(document, row.playerId);
    add(hasWon ? Win : Lose, hasWon ? &Rule::perWin : &Rule::perLose);
    add(Kills, &Rule::perKill, row.kills);
    // What the weapons earned goes onto the line for kills. The reason has to be checked, because
    // add may have left that line out and the last one would then be that for winning or losing.
    if (!rewards.empty() && rewards.back().reason == Kills)
        rewards.back().softCurrency += Game::GameResultConfig::GetWeaponsCash(played["lifes"]);
    add(TimeInGame, &Rule::perSecInGame, static_cast<int>(played["in_game_duration"].AsInt()));
    add(TimeAlive, &Rule::perSecAlive, static_cast<int>(played["in_game_alive_duration"].AsInt()));
    // Both tables are indexed by place, so their order matters. Whoever is sixth or lower gets no
    // line for it.
    constexpr int Rule::* winners[] = {&Rule::winner1, &Rule::winner2, &Rule::winner3, &Rule::winner4, &Rule::winner5};
    constexpr int Rule::* losers[] = {&Rule::loser1, &Rule::loser2, &Rule::loser3, &Rule::loser4, &Rule::loser5};
    // Adds the place to the first reason, which needs Winner1 and Loser1 to be followed by the
    // others in order: place 2 of the winners gives the third reason after Winner1 - 1.
    if (const std::size_t place = PlaceOf(results, row); place < std::size(winners))
        add(static_cast<RatingMatchRewards::Reward::Reason>(static_cast<std::size_t>(hasWon ? Winner1 : Loser1) +
                                                            place),
            hasWon ? winners[place] : losers[place]);
    // CountMatch has already counted this match, so a player's first one comes here with 1 and
    // reads index 0. With two entries, the second match gets the last of them and the third gets
    // nothing.
    const auto& first = Game::GameResultConfig::Instance().firstMatchesExperienceRewards;
    if (account.matchesCount >= 1 && account.matchesCount <= first.size())
        rewards.push_back({FirstMatches, 0, static_cast<std::uint32_t>(first[account.matchesCount - 1])});
    return rewards;
}

// What the match was worth to one player.
RatingMatchRewards Pay(ServedPlayer& player, const Engine::Json& document, const RatingMatchResults& results,
                       const RatingMatchResults::Player& row) {
    Account& account = player.account;
    RatingMatchRewards rewards;
    rewards.rewards = Earned(account, document, results, row);
    // Has to be noted before the experience is added, since the level follows from it.
    const int level = Goods::LevelOf(account);
    for (const RatingMatchRewards::Reward& reward : rewards.rewards) {
        Goods::Grant(player, Goods::Money(Currency::Soft, reward.softCurrency));
        account.experience += reward.experience;
    }
    // Every level passed is rewarded, not just the last: going from 4 to 6 gives the rewards of 5
    // and of 6. The level is asked anew in each round, so experience from these rewards would
    // count as well.
    for (int reached = level + 1; reached <= Goods::LevelOf(account); ++reached) {
        rewards.levelupRewards.push_back({static_cast<std::uint16_t>(reached), LevelupRewards(player, reached)});
    }
    const bool hasWon = row.team == results.winners;
    rewards.ratingDelta = Progress::ChangeRating(player, hasWon);
    SpinAfterMatch(player, Game::GameResultConfig::Instance().rouletteId, hasWon, rewards);
    return rewards;
}

// How far he has come in the dances of an event.
void KeepDances(Account& account, const Engine::Json& player) {
    for (const Engine::Json& event : player["gameplay_event_match_results"].Items())
        for (const Engine::Json& combo : event["combo_results"].Items()) {
            // Each combo has one entry, which is made when it is first danced.
            const auto id = static_cast<std::uint16_t>(combo["combo_id"].AsInt());
            auto& all = account.gameplayEventData;
            auto dance = std::ranges::find(all, id, &Account::GameplayEventData::comboId);
            if (dance == all.end())
                dance = all.insert(all.end(), Account::GameplayEventData{.comboId = id});
            // The index starts at 0, so 2 means three taunts. The best try is kept, and a worse
            // one later doesn't lower it.
            dance->competedTauntsCount = std::max(dance->competedTauntsCount, Byte(combo["taunt_index"].AsInt() + 1));
        }
}

// What he finished in a match that outlasted the event can't be claimed any more.
void PayDances(ServedPlayer& player, Data::EventId event, const Engine::Json& played) {
    // Null if the event has no dance floor, and then there are no dues.
    const auto* floor =
        dynamic_cast<const Game::GameplayEventDanceFloorData*>(Game::EventData::FindGameplayEvent(event));
    // An empty account serves as scratch space, so that KeepDances can read the document without
    // changing the player's own progress. Just what was danced in this match is paid.
    Account danced;
    KeepDances(danced, played);
    Dues dues;
    for (const Account::GameplayEventData& row : danced.gameplayEventData)
        if (const auto* combo = floor ? floor->GetCombo(row.comboId) : nullptr;
            combo && Progress::IsDanced(row, *combo))
            dues.emplace_back(Goods::Money(Currency::Event, combo->reward));
    Ends::Farewell(player).Mail(InboxMessage::Type::EventEnd, dues);
}

void KeepBadges(ServedPlayer& player, const Engine::Json& document) {
    for (const Engine::Json& earned : document["player_patches"].Items()) {
        if (earned["player_id"].AsString() != player.account.playerId)
            continue;
        // Adds to what he has from earlier matches, and makes an entry for a badge that is new to
        // him.
        for (const Engine::Json& patch : earned["patches"].Items())
            Goods::Of(player.account.patches, Data::PatchId(Number(patch["id"]))).count +=
                static_cast<std::uint16_t>(Number(patch["amount"]));
        // The counters are replaced and not added up, as the document holds their state after the
        // match. If it has no entry for the player, his earlier ones stay.
        player.progress.badgeCounters.clear();
        for (const Engine::Json& counter : earned["patch_counters"].Items())
            player.progress.badgeCounters.push_back({static_cast<std::int32_t>(counter["id"].AsInt()),
                                                     static_cast<std::int32_t>(counter["value"].AsInt())});
    }
}

// True for launchers and beams, whose kills aren't among those of primary weapons.
bool IsOfWeapon(Game::DamageType by, Data::WeaponClass weaponClass) {
    using Game::DamageTypeExtensions;
    // The damage must come from some primary weapon of the class that the history names, though
    // its type isn't one of those for primary weapons. Weapons without an asset are passed over,
    // as the type is read from there.
    return !DamageTypeExtensions::IsPrimaryWeapon(by) && by != Game::DamageType::None &&
           std::ranges::any_of(Game::WeaponsDataCollection::Instance().GetEquippableWeapons(), [&](const auto* weapon) {
               return weapon->classType == weaponClass && weapon->IsPrimary() && weapon->asset &&
                      weapon->asset->DamageType() == by;
           });
}

// Kills count for the weapon that made them, deaths for the first one that was carried. Whoever comes to the island has
// only a second one; what he has found there is known to the history.
void CountWeapons(Account& account, const Engine::Json& document, const std::string& playerId) {
    // Finds the entry of a class or adds one. Adding may move the whole vector, so the reference
    // is used at once and asked for again each time instead of being kept.
    const auto statsOf = [&](Data::WeaponClass weaponClass) -> Account::WeaponStats& {
        const auto known = std::ranges::find(account.weaponStats, weaponClass, &Account::WeaponStats::weaponClass);
        return known != account.weaponStats.end()
                   ? *known
                   : account.weaponStats.emplace_back(Account::WeaponStats{.weaponClass = weaponClass});
    };
    // An unknown weapon gives a class that isn't valid, which is what tells a life without a
    // primary weapon below.
    const auto classOf = [](const Engine::Json& weapon) {
        const auto* data = Game::WeaponIdExtensions::GetData(Data::WeaponId(Number(weapon["id"])));
        return data ? data->classType : Data::WeaponClass();
    };
    // Set once a life began without a primary weapon, and holds the class of the second one. It
    // also switches the reading of the history below to count his deaths and his kills with
    // primary weapons.
    std::optional<Data::WeaponClass> onIsland;
    for (const Engine::Json& life : LifesOf(document, playerId).Items()) {
        const Data::WeaponClass first = classOf(life["preset"]["primary_weapon"]),
                                second = classOf(life["preset"]["secondary_weapon"]);
        // The death is booked here for a life with a primary weapon. The history adds deaths only
        // when onIsland is set, so that the usual ones aren't counted twice.
        if (first.IsValidValue()) {
            statsOf(first).kills += static_cast<std::uint32_t>(life["primary_weapon_kills"].AsInt());
            statsOf(first).deaths += life["is_dead"].AsBool();
        } else {
            onIsland = second;
        }
        // Asked for the class only if there were kills, so that no empty entries are added. The
        // same goes for the machine guns.
        if (const auto kills = static_cast<std::uint32_t>(life["secondary_weapon_kills"].AsInt()))
            statsOf(second).kills += kills;
        constexpr int machineGuns = 6; // mounted ones, too
        if (const auto kills = static_cast<std::uint32_t>(life["machine_gun_kills"].AsInt()))
            statsOf(Data::WeaponClass(machineGuns)).kills += kills;
    }
    for (const Engine::Json& entry : document["battle_history"].Items()) {
        if (entry["type"].AsString() != "kill")
            continue;
        const auto by = static_cast<Game::DamageType>(Number(entry["damageType"]));
        const Data::WeaponClass killers(Number(entry["killerWeaponClass"])),
            carried(Number(entry["targetWeaponClass"]));
        // Comes before the look at the killer, so somebody who killed himself has a death and no
        // kill from it.
        if (entry["targetId"].AsString() == playerId) {
            // If the history doesn't name a valid class for what he carried, the second weapon
            // that he came with is taken.
            if (onIsland)
                ++statsOf(carried.IsValidValue() ? carried : *onIsland).deaths;
        } else if (entry["killerId"].AsString() == playerId &&
                   (IsOfWeapon(by, killers) || (onIsland && Game::DamageTypeExtensions::IsPrimaryWeapon(by)))) {
            ++statsOf(killers).kills;
        }
    }
}

void CountMatch(ServedPlayer& player, const RatingMatchResults::Player& row, const Engine::Json& document,
                MatchType type, bool hasWon) {
    Account& account = player.account;
    const Engine::Json& lifes = LifesOf(document, row.playerId);
    if (type == MatchType::Zombie) { // nobody wins against them; who is taken out there isn't counted, nor who dies
        ++account.zombieMatchesCount;
    } else {
        // Reward calls this before Pay, and Earned relies on it: the experience for the first
        // matches is picked by this count.
        ++account.matchesCount;
        account.winsCount += hasWon;
        account.totalMatchTime += static_cast<std::uint32_t>(document["match_time"].AsInt());
        CountWeapons(account, document, row.playerId);
    }
    account.totalKills += row.kills;
    account.assists += row.assists;
    // If he had no life in this match, what was remembered from the last one stays.
    player.worn = LastWorn(lifes, player.worn);
    // Pairs each total of the account with its key in the document, so another total needs just
    // one more line here.
    const std::pair<std::uint32_t Account::*, const char*> sums[] = {
        {&Account::primaryWeaponKills, "primary_weapon_kills"},
        {&Account::secondaryWeaponKills, "secondary_weapon_kills"},
        {&Account::explosiveKills, "explosive_kills"},
        {&Account::physicsKills, "physics_kills"},
        {&Account::meleeKills, "melee_kills"},
        {&Account::vehicleKills, "vehicle_kills"}};
    for (const auto& [field, key] : sums)
        account.*field += static_cast<std::uint32_t>(Sum(lifes, key));
    account.instantRewardAvailable = account.rouletteRewardAvailable = account.heroShardsMatchIsPlayed = true;
    KeepBadges(player, document);
    if (account.battlePassIsActive)
        account.battlePass.progress = static_cast<std::uint16_t>(account.battlePass.progress + row.kills);
    // Each kill is worth 10, so 7 kills add 70. A VIP pass moves on just for those who have the
    // whole square; a pass that configuration doesn't know moves on for everybody.
    for (Account::RewardPass& pass : account.rewardPasses) {
        const auto* data = Game::RewardPassDataIdExtensions::GetData(pass.id);
        if (!data || data->type != Game::RewardPassData::RewardPassType::Vip || Goods::HasWholeSquare(account))
            pass.progress += row.kills * 10u;
    }
}

int SquadSize(const MatchInfo& match, const std::string& playerId) {
    // Counts all players of the match with his group index, himself included. Somebody who isn't
    // listed counts as one alone.
    const auto own = std::ranges::find(match.players, playerId, &MatchInfo::Player::playerId);
    return own == match.players.end()
               ? 1
               : static_cast<int>(std::ranges::count(match.players, own->groupIndex, &MatchInfo::Player::groupIndex));
}

std::uint32_t CountOutlasted(const Engine::Json& document, const RatingMatchResults& results,
                             const RatingMatchResults::Player& row) {
    // Third of 20 has outlasted 17. The last one gets 0, and so does somebody without a place, for
    // whom the lookup gives 0.
    const auto all = static_cast<std::int64_t>(results.players.size());
    const std::int64_t place = document["places"][row.playerId].AsInt();
    return place > 0 && place < all ? static_cast<std::uint32_t>(all - place) : 0;
}

void PayCastaway(ServedPlayer& player, const Engine::Json& document, const RatingMatchResults& results,
                 const RatingMatchResults::Player& row, MatchDoneEvent& event) {
    BattleRoyaleRewards& rewards = event.battleRoyaleRewards;
    // Here the first place is what counts as a win. EventFor must have filled in the position
    // before.
    SpinAfterMatch(player, Game::GameResultConfig::Instance().battleRoyaleRouletteId,
                   event.battleRoyaleResults.position == 1, rewards);
    rewards.patchRewards = PayPatches(player, document);
    const std::uint32_t outlasted = CountOutlasted(document, results, row);
    constexpr Data::PatchId survivor(62014);
    const auto* badge = Game::PatchIdExtensions::GetData(survivor);
    // Given once for each full threshold: 17 outlasted at a threshold of 5 make 3. A badge that
    // configuration doesn't know gives 0, which also avoids reading the threshold.
    if (const auto times = badge ? outlasted / static_cast<std::uint32_t>(badge->counterThresholdValue) : 0) {
        rewards.patchRewards.push_back(PayPatch(player, survivor, static_cast<std::uint16_t>(times)));
        // Counted here by hand, because KeepBadges goes by the badges in the document alone.
        Goods::Of(player.account.patches, survivor).count += static_cast<std::uint16_t>(times);
    }
    rewards.competitionRewards =
        Competitions::PayCompetitors(player, CompetitionType::BattleRoyale, row.kills * 5u, outlasted);
}

MatchDoneEvent EventFor(const RatingMatchResults::Player& row, const Engine::Json& document, const MatchInfo& match,
                        const RatingMatchResults& results) {
    // Fills in what doesn't depend on rewards. It has to run before Reward, which reads the match
    // type, the position and the zombie results from the event.
    MatchDoneEvent event;
    event.matchId = match.matchId;
    event.matchType = match.matchType;
    event.secret = match.secret;
    event.matchRegion = match.region;
    event.eventId = match.eventId;
    event.matchTime = static_cast<std::uint32_t>(document["match_time"].AsInt());
    event.ratingMatchResults = results;
    // The table is the same for all, but the team in it is that of the player who receives it.
    event.ratingMatchResults.team = row.team;
    if (event.matchType == MatchType::Zombie)
        event.zombieMatchResults = Zombies::ReadResults(document);
    if (event.matchType == MatchType::BattleRoyale) {
        event.battleRoyaleResults = ReadPlaces(document, results);
        // Looks for his own place among those who have one. Without it the position stays at its
        // default.
        for (const BattleRoyaleResults::Player& other : event.battleRoyaleResults.players)
            if (other.playerId == row.playerId)
                event.battleRoyaleResults.position = other.position;
    }
    return event;
}

// What a match was for one of its players. Whoever let a bot play for him gets nothing for it.
void Reward(ServedPlayer& player, const Engine::Json& document, const MatchInfo& match,
            const RatingMatchResults& results, const RatingMatchResults::Player& row, MatchDoneEvent& event) {
    const bool hasWon = row.team == results.winners;
    // Returns before anything is counted, so such a match leaves no trace in his statistics or
    // quests. In a rating match it still changes his rating.
    if (!HasPlayed(document, row.playerId)) {
        event.ratingMatchRewards.rewardsIgnored = event.battleRoyaleRewards.rewardsIgnored = true;
        if (event.matchType == MatchType::Rating)
            event.ratingMatchRewards.ratingDelta = Progress::LoseLeftMatch(player);
        return;
    }
    // Noted before anything is paid, as the gains for the quests are the differences at the end.
    const int level = Goods::LevelOf(player.account), division = Goods::DivisionOf(player.account);
    CountMatch(player, row, document, event.matchType, hasWon);
    const Engine::Json& played = PlayerIn(document, row.playerId);
    // The match may outlast its event. While that runs, dances are kept for claiming; otherwise
    // they are paid by mail.
    if (Calendar::DayOf(match.eventId) > 0)
        KeepDances(player.account, played);
    else // the next one begins anew
        PayDances(player, match.eventId, played);
    // Among themselves friends could bring each other as many as they like.
    const bool isPrivate = event.matchType == MatchType::Custom;
    // Six kills and a victory give 30 and 10 points. In a custom match both are 0.
    const std::uint32_t forKills = isPrivate ? 0 : row.kills * 5u, forVictory = hasWon && !isPrivate ? 10 : 0;
    const std::vector<CompetitionReward> points =
        Competitions::PayCompetitors(player, CompetitionType::Event, forKills, forVictory);
    // The clan gets the sum of both, 40 in the same case.
    Competitions::AddPoints(player, CompetitionType::Clan, forKills + forVictory);
    if (event.matchType == MatchType::Rating) {
        event.ratingMatchRewards = Pay(player, document, results, row);
        event.ratingMatchRewards.patchRewards = PayPatches(player, document);
        event.ratingMatchRewards.competitionRewards = points;
    } else if (event.matchType == MatchType::BattleRoyale) {
        PayCastaway(player, document, results, row, event);
        // Joined to what PayCastaway has put there and not assigned, or the points for the battle
        // royale would be lost from the list.
        auto& all = event.battleRoyaleRewards.competitionRewards;
        all.insert(all.end(), points.begin(), points.end());
    } else if (event.matchType == MatchType::Zombie) {
        event.rewards = Zombies::Pay(player, event.zombieMatchResults);
    }
    // Comes last, as it needs the levels gained and the circles won in the steps above. At most
    // one of the two kinds of rewards was filled in, so the greater number of circles is the right
    // one. A division that was lost counts as 0 and not as a step back.
    Progress::CountMatch(player, {.document = document,
                                  .results = results,
                                  .row = row,
                                  .hasWon = hasWon,
                                  .squadSize = SquadSize(match, row.playerId),
                                  .wonCircles = std::max(WonCircles(event.ratingMatchRewards.rouletteResults),
                                                         WonCircles(event.battleRoyaleRewards.rouletteResults)),
                                  .newLevels = Goods::LevelOf(player.account) - level,
                                  .newDivisions = std::max(0, Goods::DivisionOf(player.account) - division)});
}

// For who wasn't there to see it.
std::vector<KitReward> BroughtBy(const MatchDoneEvent& event) {
    // Gathers in one list what the event holds in several places. Nothing is granted here; Reward
    // has done that already.
    std::vector<KitReward> all = event.rewards;
    const auto add = [&all](const std::vector<KitReward>& rewards) {
        all.insert(all.end(), rewards.begin(), rewards.end());
    };
    using Of = Game::MatchDoneExtensions;
    // Money from all lines and badges is added up first, so that the letter shows one amount for
    // each currency instead of many small ones.
    std::int64_t cash = 0, eventMoney = 0;
    for (const RatingMatchRewards::Reward& reward : Of::GetMatchRewards(event))
        cash += reward.softCurrency;
    for (const PatchReward& badge : Of::GetPatchRewards(event))
        if (const auto* data = Game::PatchIdExtensions::GetData(badge.patchId)) {
            cash += std::int64_t{data->softCurrencyReward} * badge.amount;
            eventMoney += std::int64_t{data->eventCurrencyReward} * badge.amount;
        }
    for (const auto& [currency, amount] : {std::pair(Currency::Soft, cash), std::pair(Currency::Event, eventMoney)})
        if (amount > 0)
            all.push_back(Goods::Money(currency, amount));
    for (const RatingMatchRewards::LevelupReward& level : Of::GetLevelUpRewards(event))
        add(level.rewards);
    for (const RouletteResult& circle : Of::GetRouletteResults(event))
        add(circle.rewards);
    return all;
}

// Who fell early may still look at the table. He has had his place.
void TellPlaces(ServedPlayer& player, const MatchInfo& match, BattleRoyaleResults results) {
    if (!player.IsOnline())
        return;
    // Carries just the match and the places, without rewards, since those were in the event that
    // he got when he fell.
    MatchDoneEvent event;
    event.matchId = match.matchId;
    event.matchType = match.matchType;
    event.battleRoyaleResults = std::move(results);
    player.server.Push(player, event);
}

} // namespace

bool Results::FinishMatch(ServedTown& server, const Engine::Json& document, const std::string& onlyFor) {
    const auto match = std::ranges::find_if(server.Matches(), [&](const ServedMatch& other) {
        return other.info.matchId == document["match_id"].AsString();
    });
    // A match that was finished before is no longer in the list, so a document that comes again is
    // refused and pays nothing twice.
    if (match == server.Matches().end())
        return false;
    // A copy, for two reasons: erase below would leave the iterator dangling, and marking onlyFor
    // as done must not yet show in finished, or that player would be taken for one who was told
    // before.
    const ServedMatch finished = *match;
    // Without a name the match is over for all. With one, just that player is done and the match
    // stays for the others.
    if (onlyFor.empty())
        server.Matches().erase(match);
    else
        match->done.insert(onlyFor);
    RatingMatchResults results = ReadResults(document);
    results.leaders = ChooseLeaders(results, finished.info, document);
    if (finished.info.matchType == MatchType::Tournament)
        Tournaments::GoOn(server, finished, results.winners);
    std::vector<ServedPlayer*> earlier; // were told theirs before
    // The events are gathered here and sent after the loop, when every row has been paid, so what
    // is told already includes all of it.
    std::vector<std::pair<ServedPlayer*, MatchDoneEvent>> told;
    // An optional, so that its end can be set by hand with reset below, after the last points and
    // before the first message.
    std::optional<Competitions::AtOnce> earning(server);
    for (const RatingMatchResults::Player& row : results.players) {
        ServedPlayer* player = server.Find(row.playerId);
        if (!player)
            continue; // a bot
        // Either he has had his result already or the match doesn't know him as one of its
        // players. He gets no second reward.
        if (!finished.Has(row.playerId)) {
            earlier.push_back(player);
            continue;
        }
        if (!onlyFor.empty() && row.playerId != onlyFor)
            continue; // his match goes on
        if (!player->isInhabitant) {
            // The reference points into the vector and holds until the next element is added, so
            // it isn't used beyond this round.
            MatchDoneEvent& event = told.emplace_back(player, EventFor(row, document, finished.info, results)).second;
            Reward(*player, document, finished.info, results, row, event);
            continue;
        }
        // Inhabitants get no event, message or reward here, just what the match means for their
        // own standing.
        Inhabitants::HasPlayed(*player, row.kills, row.team == results.winners,
                               finished.info.matchType == MatchType::Rating);
        if (finished.info.matchType == MatchType::BattleRoyale)
            Competitions::AddPoints(*player, CompetitionType::BattleRoyale,
                                    row.kills * 5u + CountOutlasted(document, results, row));
        Squads::TellMates(*player); // he can come now
    }
    // Ends the object before anybody is told anything.
    earning.reset();
    if (finished.info.matchType == MatchType::BattleRoyale)
        for (ServedPlayer* player : earlier) {
            const BattleRoyaleResults places = ReadPlaces(document, results);
            // If he hasn't yet taken note of his own result, the stored table is brought up to
            // date as well. Just the list is replaced; his position and rewards stay.
            if (player->missedResult && player->missedResult->matchId == finished.info.matchId)
                player->missedResult->battleRoyaleResults.players = places.players;
            TellPlaces(*player, finished.info, places);
        }
    for (auto& [player, event] : told) {
        if (ServedGroup* squad = server.FindGroup(player->groupId);
            squad && event.matchType == MatchType::Zombie && !Game::ZombieModeConfig::IsActive())
            squad->type = GroupType::Default; // it stays together for other matches
        // Has to come before the event is moved away below. The id is kept so that
        // TellMissedResult can find this letter and remove it.
        if (!player->IsOnline())
            event.inboxMessageId = Goods::LeaveMessage(*player, BroughtBy(event));
        // Takes the place of an earlier result that he hasn't seen.
        player->missedResult = std::make_shared<MatchDoneEvent>(std::move(event));
        // Does nothing for somebody who is offline; the result then waits for a later call.
        Results::TellMissedResult(*player);
        Squads::TellMates(*player); // his level and rating
    }
    return true;
}

void Results::TellMissedResult(ServedPlayer& player) {
    if (!player.missedResult || !player.IsOnline())
        return;
    // A reference into the stored result, so the id made below is kept for the next call and for
    // BeginResult.
    std::string& letter = player.missedResult->inboxMessageId;
    // He is about to see the result itself, so the letter that stood for it goes.
    std::erase_if(player.Inbox(InboxType::Event), [&](const InboxMessage& mail) { return mail.id == letter; });
    if (letter.empty())
        letter = player.server.NewId("result");
    // The account is put into a copy, so that the stored result doesn't hold a state of it that
    // grows old. The next call adds a fresh one.
    MatchDoneEvent event = *player.missedResult;
    event.account = Accounts::Renewed(player);
    player.server.Push(player, event);
}

void Results::BeginResult(ServedPlayer& player) {
    // Taken out first, so that it can't be told or turned into a letter again. There must be a
    // missedResult when this is called, as it is read without a check.
    const auto result = std::exchange(player.missedResult, nullptr);
    // The new letter is given the id that was sent with the result, so that both sides name it
    // alike. This relies on LeaveMessage putting it at the end of the box.
    if (!Goods::LeaveMessage(player, BroughtBy(*result)).empty())
        player.Inbox(InboxType::Event).back().id = result->inboxMessageId;
}

bool Results::PayTraining(ServedPlayer& player, const Engine::Json& document) {
    // How many paid matches are remembered, to recognise a document that is sent again.
    constexpr std::size_t known = 16;
    std::vector<std::string>& paid = player.progress.paidTrainingIds;
    const std::string& id = document["training_id"].AsString();
    // Reports success without paying or counting again. This comes before the daily limit, so a
    // repeat is still confirmed when that is used up.
    if (!id.empty() && Contains(paid, id))
        return true; // only the answer was lost
    const Game::GameResultConfig& config = Game::GameResultConfig::Instance();
    const int today = ServerTime::UtcNowTimestamp() / ServerTime::SecondsOfDay;
    // Stores today and compares it with the day before in one step. The first call on another day
    // clears the count.
    if (std::exchange(player.progress.trainingDay, today) != today)
        player.progress.paidTrainings = 0;
    const RatingMatchResults results = ReadResults(document);
    const auto row = std::ranges::find(results.players, player.account.playerId, &RatingMatchResults::Player::playerId);
    // Any of these refuses the match before it is counted or remembered, so it uses up none of the
    // day's paid ones. The row must be checked before the conditions that read from it.
    if (player.progress.paidTrainings >= config.paidTrainingsPerDay || row == results.players.end() ||
        !Game::GameResultConfig::HasDoneAnything(PlayerIn(document, row->playerId)) ||
        document["match_type"].AsString() != "custom" || document["used_cheats"].AsBool() ||
        !HasPlayed(document, row->playerId))
        return false;
    ++player.progress.paidTrainings;
    // The newest goes to the front, and the resize drops the oldest from the end. The min keeps it
    // from filling a shorter list with empty ids.
    paid.insert(paid.begin(), id);
    paid.resize(std::min(paid.size(), known));
    Goods::Grant(
        player,
        Goods::Money(Currency::Soft, config.GetTrainingCash(results.levelId, row->team == results.winners, row->kills) +
                                         Game::GameResultConfig::GetWeaponsCash(LifesOf(document, row->playerId),
                                                                                config.mostTrainingKills)));
    player.server.Tell(player);
    return true;
}
