/*
 * Puts players into matches and books what the matches brought them. A search request is checked
 * in AccountServer::Search and then either waits on the player until FindMatches gathers all who
 * want the same type and secret, or, where no battle server is set, becomes a match at once that
 * the client plays by itself. MakeMatch builds the document of a match, which stays in the
 * server's list until FinishMatch reads the results, pays and tells each player of it. Tournaments
 * keep their series by secret: it must be settled before a search starts and moves on when a match
 * ends. The order in Reward matters, since later steps read the counts and the event that earlier
 * ones filled.
 */
#include "battle/BattlePlayer.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/LevelData.h"
#include "content/battle/PatchData.h"
#include "content/battle/ZombieModeData.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/StringUtils.h"
#include "meta/ServerTime.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchResults.h"
#include "progression/EventData.h"
#include "progression/GameResultConfig.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/Progress.h"
#include "servers/meta/Zombies.h"
#include "session/MatchInfoExtensions.h"
#include "shop/RouletteData.h"
#include "shop/products/CurrencyPacks.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;
using Game::LevelData;
using Game::MissionType;

namespace {

// --- The document of a match

std::uint16_t Id16(auto id) {
    // The presets hold sixteen bits, so an id above 65535 would lose its upper part here.
    return static_cast<std::uint16_t>(id.Value());
}

// The id is set in any case. Level, skin and collectible come from the account, so a weapon that
// isn't owned keeps the defaults of PresetWeapon for them.
PresetWeapon WeaponOf(Account& account, Data::WeaponId id) {
    PresetWeapon weapon;
    weapon.id = Id16(id);
    if (const Account::Weapon* owned = Goods::FindWeapon(account, id)) {
        weapon.level = owned->level;
        weapon.skinId = owned->skinId;
        weapon.collectibleId = owned->collectibleId;
    }
    // Modules stand in one list for the whole account, not under their weapon, so all of them are
    // searched for those that name this one.
    for (const Account::Module& module : account.modules)
        if (module.weaponId == id)
            weapon.moduleIds.push_back(module.id);
    return weapon;
}

// As with weapons, an ability that isn't owned goes out with its id and without upgrades.
PresetAbility AbilityOf(Account& account, Data::AbilityId id) {
    PresetAbility ability;
    ability.id = Id16(id);
    if (const Account::Ability* owned = Goods::Find(account.abilities, id))
        for (const Account::Ability::Upgrade& upgrade : owned->upgrades)
            ability.upgrades.push_back({upgrade.id, upgrade.level});
    return ability;
}

// The dances that he hasn't been rewarded for yet, and how far he has come in each.
std::vector<MatchInfo::Player::GameplayEventData> DancesOf(ServedPlayer& player, Data::EventId event) {
    std::vector<MatchInfo::Player::GameplayEventData> dances;
    // The cast gives null both when there is no such event and when it is one of another kind, so
    // either way the list of dances stays empty.
    const auto* floor =
        dynamic_cast<const Game::GameplayEventDanceFloorData*>(Game::EventData::FindGameplayEvent(event));
    if (!floor)
        return dances;
    // Every combo of the floor gets an entry. One that the account doesn't know yet starts with 0
    // taunts, so the battle has something to count from.
    for (const auto* combo : floor->GetAllCombos()) {
        const auto id = static_cast<std::uint16_t>(combo->id);
        const auto& known = player.account.gameplayEventData;
        const auto progress = std::ranges::find(known, id, &Account::GameplayEventData::comboId);
        MatchInfo::Player::GameplayEventData& dance = dances.emplace_back();
        dance.id = Data::GameplayEventId(combo->id);
        dance.competedTauntsCount = progress == known.end() ? std::uint8_t{0} : progress->competedTauntsCount;
    }
    return dances;
}

// Writes who somebody is and nothing else: team, group, presets and the mark of a bot stay as they
// were. Castaways relies on that when it puts an inhabitant's name on a place whose loadout is
// already made.
void Introduce(MatchInfo::Player& fighter, const ServedPlayer& player) {
    const AccountInfo info = player.Info();
    fighter.playerId = info.playerId;
    fighter.tag = info.tag;
    fighter.tagColor = info.tagColor;
    fighter.name = info.name;
    fighter.countryCode = info.countryCode;
    fighter.avatarId = info.avatarId;
    fighter.rating = info.rating;
    fighter.experience = static_cast<std::int32_t>(info.experience);
}

// Team and group index are left open, since they depend on who else takes part; MakeMatch and
// Castaways set them afterwards.
MatchInfo::Player Fighter(ServedPlayer& player, Data::EventId event) {
    Account& account = player.account;
    MatchInfo::Player fighter;
    Introduce(fighter, player);
    fighter.isBot = player.isInhabitant;
    fighter.activePreset = account.activePreset;
    // The presets must keep the order of the account, because activePreset is an index into them.
    // ChooseLeaders uses it that way when the match is over.
    for (const AccountPreset& preset : account.presets) {
        PlayerPreset& loadout = fighter.presets.emplace_back();
        loadout.hero.id = Id16(preset.heroId);
        // A preset may name a hero that the account doesn't hold. Then only the id goes out, with
        // the default level and looks.
        if (const Account::Hero* hero = Goods::Find(account.heroes, preset.heroId)) {
            loadout.hero.level = hero->level;
            loadout.hero.talents = hero->talents;
            loadout.hero.skinId = hero->skinId;
            loadout.hero.hatId = hero->hatId;
        }
        loadout.primaryWeapon = WeaponOf(account, preset.primaryWeaponId);
        loadout.secondaryWeapon = WeaponOf(account, preset.secondaryWeaponId);
        loadout.firstAbility = AbilityOf(account, preset.firstAbilityId);
        loadout.secondAbility = AbilityOf(account, preset.secondAbilityId);
    }
    for (const std::uint16_t emotion : account.equippedEmotions)
        fighter.equippedEmotions.emplace_back(emotion);
    fighter.gameplayEventData = DancesOf(player, event);
    return fighter;
}

// The two special types ask for nothing but their kind of mission, so enabledInMatchmaker doesn't
// hold them back. All other types share the ordinary levels, and there the switch counts.
bool Fits(const LevelData& level, MatchType type) {
    const bool isSpecial =
        level.missionType == MissionType::ZombieMode || level.missionType == MissionType::BattleRoyale;
    return type == MatchType::Zombie         ? level.missionType == MissionType::ZombieMode
           : type == MatchType::BattleRoyale ? level.missionType == MissionType::BattleRoyale
                                             : !isSpecial && level.enabledInMatchmaker;
}

// A level that a test wants brings its own kind of match.
MatchType TypeOn(const LevelData& level, MatchType wanted) {
    // The level has the last word. A zombie level that was wanted for Rating makes a Zombie match,
    // an ordinary level that was wanted for BattleRoyale makes a Rating match, and a Tournament on
    // an ordinary level stays one.
    return level.missionType == MissionType::ZombieMode                       ? MatchType::Zombie
           : level.missionType == MissionType::BattleRoyale                   ? MatchType::BattleRoyale
           : wanted == MatchType::Zombie || wanted == MatchType::BattleRoyale ? MatchType::Rating
                                                                              : wanted;
}

// --- Tournaments: both leaders choose in turn until everything is settled.

TournamentMatch NewTournamentMatch() {
    using enum TournamentMatchChoiceType;
    using enum TournamentMatchChoice::Chooser;
    // The order of this list is the order of the turns: the handler for choices takes the first
    // one that is still open. Team A starts with the level, team B answers with the side, and
    // after five bans the match is settled.
    TournamentMatch match;
    for (const auto& [chooser, type] :
         {std::pair(TeamA, Level), std::pair(TeamB, Side), std::pair(TeamA, HeroBan), std::pair(TeamB, HeroBan),
          std::pair(TeamB, AbilityBan), std::pair(TeamA, AbilityBan), std::pair(TeamA, WeaponClassFilterBan)}) {
        TournamentMatchChoice& choice = match.choices.emplace_back();
        choice.chooser = chooser;
        choice.type = type;
    }
    return match;
}

// One valid field is enough, whatever type the choice has. So a choice counts as open just as long
// as all five fields hold their empty values.
bool IsMade(const TournamentMatchChoice& choice) {
    return choice.levelId.IsValidValue() || choice.side != TournamentMatchChoiceSide::None ||
           choice.heroId.IsValidValue() || choice.abilityId.IsValidValue() || choice.weaponClassFilter.IsValidValue();
}

// What its leaders have settled for the next match; null while something is open.
const TournamentMatch* SettledMatch(const AccountServer& server, const std::string& secret) {
    // Uses find and not the index operator, so that asking for an unknown secret doesn't create a
    // series.
    const auto series = server.tournaments.find(secret);
    if (series == server.tournaments.end() || series->second.matches.empty())
        return nullptr;
    // Only the newest match counts; those before it are over. The pointer leads into the series
    // itself, so use it before anything is added there.
    const TournamentMatch& match = series->second.matches.back();
    return std::ranges::all_of(match.choices, IsMade) ? &match : nullptr;
}

// Gives None when the series has no such leader yet, and also when he isn't among the players of
// this match.
TeamId TeamOf(const MatchInfo& match, const std::optional<AccountInfo>& leader) {
    const auto player = std::ranges::find_if(
        match.players, [&](const MatchInfo::Player& other) { return leader && other.playerId == leader->playerId; });
    return player == match.players.end() ? TeamId::None : player->team;
}

// A tournament's match waits for both teams.
bool AreLeadersThere(const TournamentMatchSeries& series, const std::vector<ServedPlayer*>& people) {
    // A leader who isn't named yet counts as there, so an empty seat in the series doesn't hold
    // the match back. One who is named must be among those who search.
    const auto isThere = [&](const std::optional<AccountInfo>& leader) {
        return !leader || std::ranges::any_of(people, [&](const ServedPlayer* player) {
            return player->account.playerId == leader->playerId;
        });
    };
    return isThere(series.teamALeader) && isThere(series.teamBLeader);
}

// Each team has the side that was chosen.
void TakeSides(MatchInfo& match, const TournamentMatchSeries& series) {
    // Needs the teams to be given out already, since it only compares and swaps. That is why
    // MakeMatch calls it last.
    for (const TournamentMatchChoice& choice : series.matches.back().choices) {
        if (choice.type != TournamentMatchChoiceType::Side)
            continue;
        const bool isTeamA = choice.chooser == TournamentMatchChoice::Chooser::TeamA;
        const TeamId wanted = choice.side == TournamentMatchChoiceSide::Gang ? TeamId::Gang : TeamId::Swat;
        // If team B chose Gang and its leader stands in Swat, the condition fails and everybody
        // changes over. If he is in Gang already, nothing moves.
        if (TeamOf(match, isTeamA ? series.teamALeader : series.teamBLeader) == wanted)
            continue;
        // Both teams swap as a whole, so squads stay together and the numbers stay even.
        for (MatchInfo::Player& player : match.players)
            player.team = player.team == TeamId::Gang ? TeamId::Swat : TeamId::Gang;
    }
}

// Whoever wins two matches has won the series.
void GoOn(TournamentMatchSeries& series, const MatchInfo& match, TeamId winners) {
    using enum TournamentMatch::Winner;
    // The winners are a side, but the series counts teams, and a team may fight as Gang in one
    // match and as Swat in the next. The leader of team A tells which of them it was.
    series.matches.back().winner = TeamOf(match, series.teamALeader) == winners ? TeamA : TeamB;
    ++series.version;
    // After A, B each has one victory and a third match is added. After A, B, A the count for A is
    // 2 and nothing is added, so the last match keeps its winner, by which Search knows that the
    // series is over.
    if (std::ranges::count(series.matches, series.matches.back().winner, &TournamentMatch::winner) < 2)
        series.matches.push_back(NewTournamentMatch());
}

// The one that the test wants, or else each in its turn.
const LevelData* ChooseLevel(const AccountServer& server, MatchType type, const std::string& secret, std::size_t turn) {
    // Here the match must be settled already, as the pointer is used without a test. Search turns
    // away a tournament that isn't.
    if (type == MatchType::Tournament)
        for (const TournamentMatchChoice& choice : SettledMatch(server, secret)->choices)
            if (choice.type == TournamentMatchChoiceType::Level)
                return Game::LevelIdExtensions::GetData(choice.levelId);
    std::vector<const LevelData*> levels;
    // The wanted level is returned even if it doesn't fit the type; MakeMatch then changes the
    // type through TypeOn. It doesn't apply to tournaments, which have returned above.
    for (const LevelData* level : Game::LevelsDataCollection::Instance().GetItems())
        if (level->LevelId() == server.nextLevel)
            return level;
        else if (Fits(*level, type))
            levels.push_back(level);
    // With three fitting levels the turns 0, 1, 2, 3 give the first, second, third and first
    // again. Null when no level fits, which the callers have to test.
    return levels.empty() ? nullptr : levels[turn % levels.size()];
}

// Who takes the places that are left of so many. Beyond them there are only nameless bots.
std::vector<ServedPlayer*> InhabitantsFor(AccountServer& server, const std::vector<ServedPlayer*>& people,
                                          std::size_t count) {
    // Needs at least one person, since the sum is divided by their number. With ratings of 100 and
    // 300 and ten places it asks for eight inhabitants around 200.
    std::uint32_t rating = 0;
    for (const ServedPlayer* player : people)
        rating += player->account.rating;
    // This test also guards the subtraction: the sizes are unsigned, so with more people than
    // places it would wrap round to a huge number.
    return count <= people.size()
               ? std::vector<ServedPlayer*>()
               : Inhabitants::FindForMatch(server, static_cast<int>(rating / people.size()), count - people.size());
}

// On the island everybody stands alone with the season's loadout. Bots take the other places.
std::vector<MatchInfo::Player> Castaways(const LevelData& level, const std::vector<ServedPlayer*>& people,
                                         Data::EventId event) {
    // One local player for each person, each in a team of his own, counted up from A. The
    // generator then fills up the match, and its first entries are taken to be these people in the
    // same order.
    Game::BattleManager::Players places;
    for (std::size_t i = 0; i < people.size(); ++i)
        places.push_back(Game::BattleManager::Player::CreateLocalPlayer(
            static_cast<Game::TeamId>(static_cast<std::size_t>(Game::TeamId::A) + i), {}));
    std::vector<MatchInfo::Player> players =
        Game::MatchInfoExtensions::Convert(Game::MatchInfo::GenerateFakeMatchInfo(level.LevelId(), places)).players;
    for (std::size_t i = 0; i < people.size(); ++i) {
        // Two halves are joined: who he is, what he has and his dances come from the account,
        // while loadout, drops, team and group come from the place that was generated for him.
        MatchInfo::Player fighter = Fighter(*people[i], event);
        fighter.presets = players[i].presets;
        // His own index belongs to the presets that were just replaced and could point past the
        // end of the new ones.
        fighter.activePreset = 0;
        fighter.abilityDrop = players[i].abilityDrop;
        fighter.weaponDrop = players[i].weaponDrop;
        fighter.team = players[i].team;
        fighter.groupIndex = players[i].groupIndex;
        players[i] = std::move(fighter);
    }
    // The people hold the first places, so inhabitants follow right after them. They only lend
    // name and rating; loadout, drops and team stay as generated. FindForMatch must not give more
    // than it was asked for, or this would run past the end.
    std::size_t place = people.size();
    for (ServedPlayer* inhabitant : InhabitantsFor(people.front()->server, people, players.size()))
        Introduce(players[place++], *inhabitant);
    return players;
}

// People first, in turn for each team, but those of a squad together; then bots.
MatchInfo MakeMatch(AccountServer& server, const LevelData& level, MatchType wanted, const std::string& secret,
                    const std::vector<ServedPlayer*>& people) {
    // From here on the type that the level allows is what counts, not the wanted one.
    const MatchType type = TypeOn(level, wanted);
    static constexpr const char* names[] = {"Arlo", "Bex",  "Corin", "Dara", "Edda", "Finn", "Greta", "Hob",
                                            "Ines", "Jory", "Kaja",  "Lorn", "Mika", "Nils", "Orla",  "Pim"};
    MatchInfo match;
    match.matchId = server.NewId("match");
    match.matchType = type;
    match.secret = secret;
    match.levelId = static_cast<std::uint8_t>(level.id);
    match.region = "here";
    // The first running event that has a gameplay part is taken; once eventId is valid, the
    // condition skips the others.
    for (const auto* entry : Calendar::Running<Game::EventData>())
        if (const Data::EventId event(entry->schedulable->id);
            !match.eventId.IsValidValue() && Game::EventData::FindGameplayEvent(event))
            match.eventId = event;
    match.zombieModeId = Game::GameplayConfig::Instance().OfflineZombieModeId(); // between the seasons
    match.battleRoyaleId = Game::GameplayConfig::Instance().OfflineBattleRoyaleId();
    // The offline ids set above stay when no season runs. A running one overwrites them.
    if (const auto* season = Game::ScheduleConfig::Instance().GetCurrentData<Game::ZombieModeData>().first)
        match.zombieModeId = season->ZombieModeId();
    if (const auto* season = Game::ScheduleConfig::Instance().GetCurrentData<Game::BattleRoyaleData>().first)
        match.battleRoyaleId = season->BattleRoyaleDataId();
    // Castaways has already given out teams and filled the places, so nothing of what follows may
    // touch them.
    if (type == MatchType::BattleRoyale) {
        match.players = Castaways(level, people, match.eventId);
        return match;
    }
    // Heads in each team, and for each squad its team and its group index, so that members who
    // come later find what the first one got.
    std::size_t inTeam[2] = {0, 0};
    std::map<std::string, int> teamOfGroup;
    std::map<std::string, std::uint8_t> indexOfGroup;
    const auto add = [&](MatchInfo::Player fighter, int team) {
        ++inTeam[team];
        // In a zombie match all fight on one side, though inTeam still counts them under the team
        // they were added with.
        fighter.team = type == MatchType::Zombie ? TeamId::Gang : static_cast<TeamId>(team);
        // The place in the list is unique, so whoever comes alone is a group of one. For squads
        // the index is replaced below.
        fighter.groupIndex = static_cast<std::uint8_t>(match.players.size());
        match.players.push_back(std::move(fighter));
    };
    // On a tie team 0 gets the next one, so four single players go to 0, 1, 0, 1.
    const auto smaller = [&] {
        return inTeam[1] < inTeam[0] ? 1 : 0;
    };
    for (ServedPlayer* player : people) {
        // The first of a squad takes the smaller team and try_emplace keeps that choice for the
        // others. A squad of two followed by two strangers gives 0, 0, 1, 1.
        const int team =
            player->groupId.empty() ? smaller() : teamOfGroup.try_emplace(player->groupId, smaller()).first->second;
        add(Fighter(*player, match.eventId), team);
        // The whole squad shares the place of its first member as index. SquadSize counts on this
        // when the match is over.
        std::uint8_t& index = match.players.back().groupIndex;
        if (!player->groupId.empty())
            index = indexOfGroup.try_emplace(player->groupId, index).first->second;
    }
    // With 0 places to fill a zombie match gets neither inhabitants nor bots, and people play it
    // among themselves.
    const auto count = static_cast<std::size_t>(type == MatchType::Zombie ? 0 : level.MaxPlayersCount());
    // A copy, because adding players below may move the list in memory. It needs at least one
    // person in the match.
    const std::vector<PlayerPreset> loadouts = match.players.front().presets;
    for (ServedPlayer* inhabitant : InhabitantsFor(server, people, count))
        add(Fighter(*inhabitant, {}), smaller());
    // The place gives both id and name: the one at place 5 is "bot5" and called Finn. After
    // sixteen places the names start over, but the ids stay different.
    while (match.players.size() < count) {
        MatchInfo::Player bot;
        bot.playerId = "bot" + std::to_string(match.players.size());
        bot.isBot = true;
        bot.rating = match.players.front().rating; // it plays as well as he does
        bot.name = names[match.players.size() % std::size(names)];
        // Bots carry the loadouts of the first person, just as they have his rating and avatar, so
        // their strength follows his.
        bot.presets = loadouts;
        bot.avatarId = match.players.front().avatarId;
        add(std::move(bot), smaller());
    }
    // The two teams from above are overwritten here: the players get A, the one after A and so on
    // by their place, so no two are on the same side.
    if (level.missionType == MissionType::Undefined) // everybody for himself
        for (std::size_t i = 0; i < match.players.size(); ++i)
            match.players[i].team = static_cast<TeamId>(static_cast<std::size_t>(TeamId::A) + i);
    // The pass is taken when the match is made and not when the search begins, so a search that is
    // given up costs none.
    if (type == MatchType::Zombie)
        std::ranges::for_each(people, [](ServedPlayer* player) { Zombies::UsePass(*player); });
    if (type == MatchType::Tournament)
        TakeSides(match, server.tournaments[secret]);
    return match;
}

// --- The search

MatchmakingInfo Refused(MatchmakingInfo::ResponseType state) {
    MatchmakingInfo info;
    info.state = state;
    return info;
}

// The members come in the order of the group, and the callers take the first one as its leader.
// Without a group the result is the player alone, so it is never empty for him.
std::vector<ServedPlayer*> SquadOf(ServedPlayer& player) {
    const ServedGroup* group = player.server.FindGroup(player.groupId);
    if (!group)
        return {&player};
    std::vector<ServedPlayer*> squad;
    for (const ServedGroup::Member& member : group->members)
        squad.push_back(&player.server.Player(member.id));
    return squad;
}

MatchmakingInfo Found(const ServedMatch& match) {
    MatchmakingInfo info;
    info.state = MatchmakingInfo::ResponseType::Match;
    info.matchInfo = match.info;
    info.matchSession = match.session;
    return info;
}

// Without a battle server the client fights against bots and decides the match by itself.
MatchmakingInfo MatchWithBots(ServedPlayer& player, const StartMatchmakingRequest& request, const LevelData& level) {
    // The match goes into the server's list before it is filled, so MatchOf finds it from now on
    // and the results that the client sends can be matched with it.
    ServedMatch& match = player.server.Matches().emplace_back();
    match.info = MakeMatch(player.server, level, request.matchType, request.secret, {&player});
    // This host is also a mark: the handler for offline results accepts a report from a client
    // only for a match that has it.
    match.session.host = "localhost";
    return Found(match);
}

// Only for somebody who searches: the search is read without a test.
MatchmakingInfo Searching(const ServedPlayer& player) {
    MatchmakingInfo info;
    info.state = MatchmakingInfo::ResponseType::Queue;
    info.queueInfo.matchType = player.search->type;
    info.queueInfo.elapsedSeconds = static_cast<std::uint16_t>(player.server.Now() - player.search->since);
    info.queueInfo.estimatedWaitSeconds = static_cast<std::uint16_t>(player.server.searchSeconds);
    info.queueInfo.secret = player.search->secret;
    return info;
}

// Why a squad can't search; without members when it can.
MatchmakingInfo FindMissing(const std::vector<ServedPlayer*>& squad, MatchType type) {
    using enum MatchmakingInfo::BadGroupReason;
    MatchmakingInfo info;
    for (const ServedPlayer* member : squad) {
        const ServedGroup* group = member->server.FindGroup(member->groupId);
        // The order of the two tests matters. A player without a group is the front of his own
        // squad, so the group, which is null then, isn't touched. The leader needs no mark,
        // because starting the search shows that he is ready.
        const bool isReady = member == squad.front() || std::ranges::any_of(group->members, [&](const auto& other) {
                                 return other.id == member->account.playerId && other.isReady;
                             });
        // Inhabitants are spared the tests for a running match and for a pass, but they too have
        // to be ready and there.
        const bool isFree = member->isInhabitant || !member->server.MatchOf(*member);
        const bool hasPass = member->isInhabitant || type != MatchType::Zombie || Zombies::HasPass(*member);
        if (isReady && isFree && hasPass && member->IsThere())
            continue;
        info.state = MatchmakingInfo::ResponseType::BadGroupMembers;
        // When several things are wrong the most basic one is named, being offline first. There is
        // one reason for the whole answer, so with several members missing the last one's stands,
        // while all of them are listed.
        info.reason = !member->IsThere() ? Offline : !isFree ? InMatch : !hasPass ? WithoutPasses : NotReady;
        const AccountInfo about = member->Info();
        info.members.push_back({about.playerId, about.tag, about.name});
    }
    return info;
}

// Whoever has left a match may be done with it, at the price of a defeat. One that has just been found he is only late
// to stop.
bool GiveUp(ServedPlayer& player) {
    // A match that opened 4 seconds ago can't be left this way, and the request to stop is
    // answered with AlreadyMatched. After 10 seconds the same request means giving up.
    constexpr double late = 10; // seconds
    ServedMatch* match = player.server.MatchOf(player);
    if (!match || player.server.Now() - match->openedAt < late)
        return false;
    // The match goes on for the others. Without him in the list MatchOf no longer finds it for
    // him, so he can search again, and FinishMatch will pay him nothing for it.
    std::erase_if(match->info.players,
                  [&](const MatchInfo::Player& fighter) { return fighter.playerId == player.account.playerId; });
    // Only rating matches cost anything here; others are left without a price.
    if (match->info.matchType == MatchType::Rating)
        Goods::ChangeRating(player.account, false);
    player.server.Tell(player);
    player.server.Push(player, MatchmakingFailedEvent()); // there is no match for him any more
    return true;
}

void AddMatchmaking(AccountServer& server) {
    server.On<StartMatchmakingRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        response.body = player.server.Search(player, request);
    });
    server.On<StopMatchmakingRequest>([](ServedPlayer& player, const auto&, auto& response) {
        // Without a search there may still be a match that he wants to be rid of. GiveUp settles
        // that, and when it refuses, the client learns that it is too late to stop.
        if (!player.search) {
            if (!GiveUp(player))
                response.result = StopMatchmakingRequest::ResponseType::AlreadyMatched;
            return;
        }
        // Any member can stop the search, and it ends for the whole squad. The others are told who
        // did it, while he himself has the answer to his request.
        for (ServedPlayer* member : SquadOf(player)) {
            member->search.reset();
            if (member == &player)
                continue;
            MatchmakingCancelledEvent event;
            event.playerId = player.account.playerId;
            event.name = player.account.name;
            player.server.Push(*member, event);
        }
    });
    server.On<SpectateMatchRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // The answer stays like this unless a match with that secret is found below.
        response.result = SpectateMatchRequest::ResponseType::MatchNotReady;
        for (const ServedMatch& match : player.server.Matches())
            if (match.info.secret == request.secret) {
                response.result = SpectateMatchRequest::ResponseType::MatchFound;
                response.matchInfo = match.info;
                response.matchSession = match.session;
            }
    });
    server.On<UpdateRegionPrioritiesRequest>([](ServedPlayer& player, const auto& request, auto&) {
        // Regions that the client measured by itself don't replace what the player has picked. A
        // manual choice replaces the former list as a whole, in the order it came.
        if (!request.manual)
            return;
        player.account.manualPriorityRegions.clear();
        for (const auto& region : request.regionPriorities)
            player.account.manualPriorityRegions.push_back(region.region);
    });
}

void AddTournaments(AccountServer& server) {
    // Whoever asks first for a secret creates the series and leads team A; the next one with
    // another id leads team B. Asking again changes nothing, so both handlers can go through here.
    const auto seriesOf = [](ServedPlayer& player, const std::string& secret) -> TournamentMatchSeries& {
        TournamentMatchSeries& series = player.server.tournaments[secret];
        if (!series.teamALeader)
            series.teamALeader = player.Info();
        else if (!series.teamBLeader && series.teamALeader->playerId != player.account.playerId)
            series.teamBLeader = player.Info();
        // A series must have a match before anyone looks at its last one, which the handler for
        // choices does without a test.
        if (series.matches.empty())
            series.matches.push_back(NewTournamentMatch());
        return series;
    };
    server.On<GetTournamentMatchSeriesRequest>([seriesOf](ServedPlayer& player, const auto& request, auto& response) {
        response.tournamentMatchSeries = seriesOf(player, request.secret);
    });
    server.On<MakeTournamentMatchSeriesChoiceRequest>(
        [seriesOf](ServedPlayer& player, const auto& request, auto& response) {
            TournamentMatchSeries& series = seriesOf(player, request.secret);
            const bool isTeamA = series.teamALeader->playerId == player.account.playerId;
            auto& choices = series.matches.back().choices;
            // The first open choice says whose turn it is. When all are made there is none, and
            // the request changes nothing until GoOn adds the next match.
            const auto choice = std::ranges::find_if_not(choices, IsMade);
            // Only whose turn it is can choose.
            if (choice != choices.end() && choice->type == request.choice &&
                (choice->chooser == TournamentMatchChoice::Chooser::TeamA) == isTeamA) {
                // All fields are copied, whichever the type needs. If they are all empty, IsMade
                // still finds the choice open and the turn stays where it is.
                choice->levelId = request.levelId;
                choice->side = request.side;
                choice->heroId = request.heroId;
                choice->abilityId = request.abilityId;
                choice->weaponClassFilter = request.weaponClassFilter;
                ++series.version;
            }
            // Also whoever chose out of turn gets the series as it stands, so his client catches
            // up.
            response.tournamentMatchSeries = series;
        });
}

// --- Results

TeamId TeamOf(const Engine::Json& name) {
    // The document has teams by name, so each team's own name is formed and compared. A name that
    // fits none gives None.
    for (int team = 0; team < static_cast<int>(TeamId::Count); ++team)
        if (Utils::StringUtils::ToUnderscoreCase(static_cast<TeamId>(team)) == name.AsString())
            return static_cast<TeamId>(team);
    return TeamId::None;
}

// Clamps instead of cutting off bits: 300 becomes 255 and not 44, and -2 becomes 0.
std::uint8_t Byte(std::int64_t value) {
    return static_cast<std::uint8_t>(std::clamp<std::int64_t>(value, 0, 255));
}

// Flags count as 1 or 0, so the same function adds up numbers and counts lives. With "is_dead"
// true, true and false it gives 2 deaths.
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
    // Only the first round is read, here as in PlayerIn and HasPlayed, so the three agree on who
    // took part.
    for (const Engine::Json& player : document["rounds"][std::size_t{0}]["players"].Items()) {
        const Engine::Json& lifes = player["lifes"];
        RatingMatchResults::Player& row = results.players.emplace_back();
        row.playerId = player["player_id"].AsString();
        row.tag = player["tag"].AsString();
        row.name = player["name"].AsString();
        row.team = TeamOf(player["team"]);
        row.avatarId = Data::AvatarId(static_cast<int>(player["avatar_id"].AsInt()));
        row.rating = static_cast<std::uint16_t>(player["rating"].AsInt());
        row.experience = static_cast<std::uint32_t>(player["experience"].AsInt());
        row.score = static_cast<std::uint16_t>(player["score"].AsInt());
        // The document has these for each life, so they are added up first and only the sum is
        // clamped to a byte.
        row.kills = Byte(Sum(lifes, "total_kills"));
        row.deaths = Byte(Sum(lifes, "is_dead"));
        row.assists = Byte(Sum(lifes, "assists"));
        row.moneyCaseScore = Byte(Sum(lifes, "money_case_score"));
    }
    return results;
}

// Those who have a place, the best first.
BattleRoyaleResults ReadPlaces(const Engine::Json& document, const RatingMatchResults& table) {
    BattleRoyaleResults results;
    results.levelId = table.levelId;
    for (const RatingMatchResults::Player& row : table.players) {
        BattleRoyaleResults::Player& player = results.players.emplace_back();
        player.playerId = row.playerId;
        player.tag = row.tag;
        player.name = row.name;
        player.avatarId = row.avatarId;
        player.rating = row.rating;
        player.experience = row.experience;
        player.kills = row.kills;
        // Whoever has no place gets 0 here and is taken out below, so positions in the result
        // start at 1.
        player.position = Byte(document["places"][row.playerId].AsInt());
    }
    std::erase_if(results.players, [](const auto& player) { return player.position == 0; });
    std::ranges::sort(results.players, {}, &BattleRoyaleResults::Player::position);
    return results;
}

const Engine::Json& PlayerIn(const Engine::Json& document, const std::string& playerId) {
    // Static, because a reference to it is returned. So the callers can go on looking up keys
    // without asking whether the player was found.
    static const Engine::Json none = {};
    // The result points into the document, which has to outlive it.
    for (const Engine::Json& player : document["rounds"][std::size_t{0}]["players"].Items())
        if (player["player_id"].AsString() == playerId)
            return player;
    return none;
}

const Engine::Json& LifesOf(const Engine::Json& document, const std::string& playerId) {
    return PlayerIn(document, playerId)["lifes"];
}

// With the hero and the weapon of the last life, which may be others than the player came with.
PlayerPreset LastWorn(const Engine::Json& lifes, PlayerPreset preset) {
    // Somebody without a life in the document keeps the preset he came with.
    if (lifes.Items().empty())
        return preset;
    const Engine::Json& worn = lifes.Items().back()["preset"];
    const Engine::Json& hero = worn["hero"];
    const Engine::Json& weapon = worn["primary_weapon"];
    const auto number = [](const Engine::Json& value) {
        return static_cast<int>(value.AsInt());
    };
    // The hero is changed field by field, so what isn't named here, such as his talents, stays
    // from the preset.
    preset.hero.id = static_cast<std::uint16_t>(number(hero["id"]));
    preset.hero.level = Byte(number(hero["level"]));
    preset.hero.skinId = Data::HeroSkinId(number(hero["skin_id"]));
    preset.hero.hatId = Data::HatId(number(hero["hat_id"]));
    // The weapon is replaced as a whole, so the modules of the old one don't end up on another.
    // Second weapon and abilities are left alone.
    preset.primaryWeapon = {.id = static_cast<std::uint16_t>(number(weapon["id"])),
                            .level = Byte(number(weapon["level"])),
                            .skinId = Data::WeaponSkinId(number(weapon["skin_id"])),
                            .collectibleId = Data::CollectibleWeaponId(number(weapon["collectible_id"]))};
    return preset;
}

// The best of a match, each by something else.
std::vector<RatingMatchResults::Leader> ChooseLeaders(const RatingMatchResults& results, const MatchInfo& match,
                                                      const Engine::Json& document) {
    using Row = RatingMatchResults::Player;
    // The order decides: score is asked first, and whoever leads there is out for kills and
    // assists.
    const std::pair<LeaderMetric, int (*)(const Row&)> metrics[] = {{LeaderMetric::Mvp,
                                                                     [](const Row& row) {
                                                                         return int{row.score};
                                                                     }},
                                                                    {LeaderMetric::TotalKills,
                                                                     [](const Row& row) {
                                                                         return int{row.kills};
                                                                     }},
                                                                    {LeaderMetric::Assists, [](const Row& row) {
                                                                         return int{row.assists};
                                                                     }}};
    std::vector<RatingMatchResults::Leader> leaders;
    for (const auto& [metric, valueOf] : metrics) {
        const Row* best = nullptr;
        // Only those who don't lead in anything yet are compared. If Ann has the best score and
        // the most kills, she is Mvp and the kills go to the next best. On a tie the earlier row
        // stays, since only more counts.
        for (const Row& row : results.players)
            if (std::ranges::find(leaders, row.playerId, &RatingMatchResults::Leader::playerId) == leaders.end() &&
                (!best || valueOf(row) > valueOf(*best)))
                best = &row;
        const auto player =
            best ? std::ranges::find(match.players, best->playerId, &MatchInfo::Player::playerId) : match.players.end();
        // A leader needs a loadout to be shown with. If the best one isn't in the match or has no
        // presets, the metric goes without a leader, and he remains open for the next one.
        if (player != match.players.end() && !player->presets.empty())
            leaders.push_back({best->playerId, metric,
                               LastWorn(LifesOf(document, best->playerId), player->presets[player->activePreset])});
    }
    return leaders;
}

std::vector<KitReward> LevelupRewards(ServedPlayer& player, int level) {
    Data::KitItemsListId list;
    // The last range that the level reaches wins, so the ranges have to rise by minLevel. With 1,
    // 10 and 20 level 12 gets the list of the second.
    for (const auto& range : Game::PlayerProgressionConfig::Instance().LevelupReward().rewardRanges)
        if (level >= range.minLevel)
            list = range.kitItemsListId;
    return Goods::Draw(player, list);
}

void FillPiggyBank(Account& account, int money, int times) {
    auto& bank = account.activePiggyBank;
    // Without an active bank, or with one that the configuration doesn't know, nothing is saved
    // up.
    const auto* data = bank ? Game::PiggyBankIdExtensions::GetData(bank->id) : nullptr;
    if (data)
        bank->progress = static_cast<std::uint16_t>(std::min<int>(
            data->Capacity(),
            bank->progress +
                static_cast<int>(std::ceil(data->CurrencyMultiplier() * static_cast<float>(money))) * times));
}

// The badges that he earned in it, each worth some money.
std::vector<PatchReward> PayPatches(ServedPlayer& player, const Engine::Json& document) {
    std::vector<PatchReward> rewards;
    for (const Engine::Json& earned : document["player_patches"].Items()) {
        if (earned["player_id"].AsString() != player.account.playerId)
            continue;
        for (const Engine::Json& patch : earned["patches"].Items()) {
            const Data::PatchId id(static_cast<int>(patch["id"].AsInt()));
            const auto amount = static_cast<std::uint16_t>(patch["amount"].AsInt());
            // The badge is listed and counted before its data is looked up, so one that the
            // configuration doesn't know still shows up, only without money.
            rewards.push_back({id, amount});
            Goods::Of(player.account.patches, id).count += amount;
            const auto* data = Game::PatchIdExtensions::GetData(id);
            if (!data)
                continue;
            // Widened before it is multiplied, so that a large amount can't overflow an int.
            Goods::Grant(player, Goods::Money(Currency::Soft, std::int64_t{data->softCurrencyReward} * amount));
            Goods::Grant(player, Goods::Money(Currency::Event, std::int64_t{data->eventCurrencyReward} * amount));
            Goods::Grant(player, Goods::Money(Currency::Hard, std::int64_t{data->hardCurrencyReward} * amount));
            FillPiggyBank(player.account, data->softCurrencyReward, amount);
        }
    }
    return rewards;
}

} // namespace

namespace {

// A wheel is made the first time it is asked for and kept in the progress of the player. Don't
// hold the reference over another call, which may add one.
ServedProgress::Wheel& WheelOf(ServedPlayer& player, const Game::RouletteData& roulette, std::size_t circle) {
    const auto index = static_cast<std::int32_t>(circle);
    for (ServedProgress::Wheel& wheel : player.progress.wheels)
        if (wheel.roulette == roulette.id && wheel.circle == index)
            return wheel;
    ServedProgress::Wheel& wheel = player.progress.wheels.emplace_back();
    wheel.roulette = roulette.id;
    wheel.circle = index;
    return wheel;
}

// Seconds in which one unit of energy comes back.
double RecoveryOf(const Game::RouletteData::Roulette& circle) {
    // Only the first timer counts. 0 means that there is none, and Recover then treats the energy
    // as always full.
    return circle.periodicTimers.empty() ? 0 : circle.periodicTimers.front().recoveryPeriod;
}

void Recover(ServedProgress::Wheel& wheel, const Game::RouletteData::Roulette& circle, double now) {
    const double period = RecoveryOf(circle);
    // Energy comes back in fractions: with a period of 600 seconds, 900 seconds give back 1.5, so
    // 2 used become 0.5. The exchange moves the time on in the same step, so no second is counted
    // twice, and the floor of 0 keeps the energy from rising above its maximum.
    wheel.usedEnergy =
        period > 0 ? std::max(0.0, wheel.usedEnergy - (now - std::exchange(wheel.energyAsOf, now)) / period) : 0;
}

} // namespace

namespace {

// The chance is in millionths.
bool Wins(AccountServer& server, std::size_t circle, bool isFirstTime, int chance) {
    // When the server has winningCircles set, luck doesn't matter: with 2 the first and second
    // circle win and the third fails. The circles are therefore counted from 1 here.
    return server.winningCircles ? circle <= *server.winningCircles
                                 : isFirstTime || server.random.Value() * 1'000'000 < static_cast<float>(chance);
}

} // namespace

// A circle turns only after the one before it has won. What wins takes energy; what fails is likelier the next time,
// above all after a victory. The first turns of a newcomer win.
std::vector<RouletteResult> Goods::SpinRoulette(ServedPlayer& player, const Game::RouletteData& roulette, bool hasWon) {
    using enum RouletteResult::State;
    // All in millionths like the chance itself: growth is 5 percent and the bonus 2.5 percent.
    constexpr int whole = 1'000'000, growth = 50'000, clubPassBonus = 25'000;
    const bool hasClubPass = player.account.premiumStatus == Account::PremiumStatus::Active;
    // Wheels are kept by roulette and index, so the premium circles go on with the energy and
    // bonus of the ordinary ones at the same index.
    const auto& circles =
        hasClubPass && !roulette.premiumRoulettes.empty() ? roulette.premiumRoulettes : roulette.roulettes;
    std::vector<RouletteResult> results;
    bool mayTurn = true;
    for (const Game::RouletteData::Roulette& circle : circles) {
        // The size before the new result is added is the index of the circle from 0. Further down,
        // after it is added, the same expression counts from 1, as Wins wants it.
        ServedProgress::Wheel& wheel = WheelOf(player, roulette, results.size());
        // Must come before the energy is tested, or what has come back since the last turn
        // wouldn't count.
        Recover(wheel, circle, player.server.Now());
        const bool hasEnergy = circle.maxEnergy - wheel.usedEnergy >= circle.energyDecrement;
        RouletteResult& result = results.emplace_back();
        // The bonus has grown with each failure since the last success. Together they stop at
        // certainty.
        const int chance = std::min(whole, static_cast<int>(circle.defaultChance * whole) + wheel.bonus);
        result.chance = static_cast<std::uint32_t>(chance);
        // A circle that doesn't turn keeps its bonus and its energy, so nothing is lost by it.
        if (!mayTurn || !hasEnergy) {
            result.state = Ignore;
        } else if (Wins(player.server, results.size(), wheel.successes < circle.firstSuccessesCount, chance)) {
            result.state = Success;
            ++wheel.successes;
            wheel.bonus = 0;
            wheel.usedEnergy += circle.energyDecrement;
            result.rewards = Goods::Draw(player, circle.itemsListId);
            for (const KitReward& reward : result.rewards)
                Goods::Grant(player, reward);
        } else {
            const auto& coefficients = circle.matchResultCoefficients;
            // The first coefficient is for a defeat and the last for a victory. With a single one
            // both are the same, and with none the growth is taken as it is.
            const float coefficient = coefficients.empty() ? 1 : hasWon ? coefficients.back() : coefficients.front();
            result.state = Fail;
            // Never more than what is missing to certainty. With a chance of 300000, a coefficient
            // of 1 and the club pass the bonus rises by 50000 + 25000, and the reported chance is
            // 375000, which is what the next turn starts from.
            result.chanceDelta = std::min(whole - chance, static_cast<int>(growth * coefficient));
            // Reported to everybody, but added to the bonus only for those who have the club pass.
            result.premiumChanceDelta = clubPassBonus;
            wheel.bonus += result.chanceDelta + (hasClubPass ? clubPassBonus : 0);
            result.chance = static_cast<std::uint32_t>(
                std::min(whole, chance + result.chanceDelta + (hasClubPass ? clubPassBonus : 0)));
        }
        // Ignored circles count as not won, so after the first that fails or has no energy all the
        // others are ignored too.
        mayTurn = result.state == Success;
        // Whole units for display: of 3 with 1.5 used, 1 is shown, though the wheel keeps the
        // fraction.
        result.energy = static_cast<std::uint8_t>(std::max(0.0, std::floor(circle.maxEnergy - wheel.usedEnergy)));
        // What is lacking for one more turn. With a maximum of 3, 2.5 used and a cost of 1 half a
        // unit is missing, which at a period of 600 is 300 seconds. With enough energy it is below
        // 0 and the timeout becomes 0.
        const double missing = circle.energyDecrement - (circle.maxEnergy - wheel.usedEnergy);
        result.energyRecoveryTimeout = static_cast<std::uint32_t>(std::max(0.0, missing) * RecoveryOf(circle));
    }
    return results;
}

namespace {

// Serves the rewards of both rating and battle royale matches, which name these fields alike. An
// unknown roulette leaves the results empty.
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
    // Two signs speak against him: that he is listed as having left, or that his row says he
    // wasn't fair. A row without that flag counts as fair.
    return !document["left"][playerId].AsBool() && std::ranges::none_of(players, [&](const Engine::Json& player) {
        return player["player_id"].AsString() == playerId && !player["player_is_fair"].AsBool(true);
    });
}

// From 0 for the best of his team, or of all where everybody fights for himself.
std::size_t PlaceOf(const RatingMatchResults& results, const RatingMatchResults::Player& row) {
    // Whoever is the only one of his team is compared with all, otherwise with his own side.
    const bool isAlone = std::ranges::count(results.players, row.team, &RatingMatchResults::Player::team) == 1;
    // Counts those with a higher score, so equals share a place: 40, 30, 30 and 10 give 0, 1, 1
    // and 3.
    return static_cast<std::size_t>(std::ranges::count_if(results.players, [&](const auto& other) {
        return (isAlone || other.team == row.team) && other.score > row.score;
    }));
}

// One line for each reason that brings something.
std::vector<RatingMatchRewards::Reward> Earned(const Account& account, const Engine::Json& document,
                                               const RatingMatchResults& results,
                                               const RatingMatchResults::Player& row) {
    using Rule = Game::GameResultConfig::GameResultReward;
    using enum RatingMatchRewards::Reward::Reason;
    std::vector<RatingMatchRewards::Reward> rewards;
    // Null for a level without rewards of its own. Then add does nothing, but the bonus for the
    // first matches below still comes.
    const auto* mode = Game::GameResultConfig::Instance().GetModeRewards(results.levelId);
    const auto add = [&](RatingMatchRewards::Reward::Reason reason, auto Rule::* value, int times = 1) {
        if (!mode)
            return;
        const auto worth = [&](const Rule& rule) {
            // Multiplied in the type of the rule and cut to a whole number afterwards. So a rate
            // that is a fraction counts: 0.5 for 5 kills gives 2, where cutting first would give
            // 0.
            return static_cast<std::uint32_t>(rule.*value *
                                              static_cast<std::remove_cvref_t<decltype(rule.*value)>>(times));
        };
        if (worth(mode->softCurrency) + worth(mode->experience) > 0)
            rewards.push_back({reason, worth(mode->softCurrency), worth(mode->experience)});
    };
    const bool hasWon = row.team == results.winners;
    const Engine::Json& played = PlayerIn(document, row.playerId);
    add(hasWon ? Win : Lose, hasWon ? &Rule::perWin : &Rule::perLose);
    add(Kills, &Rule::perKill, row.kills);
    add(TimeInGame, &Rule::perSecInGame, static_cast<int>(played["in_game_duration"].AsInt()));
    add(TimeAlive, &Rule::perSecAlive, static_cast<int>(played["in_game_alive_duration"].AsInt()));
    constexpr int Rule::* winners[] = {&Rule::winner1, &Rule::winner2, &Rule::winner3, &Rule::winner4, &Rule::winner5};
    constexpr int Rule::* losers[] = {&Rule::loser1, &Rule::loser2, &Rule::loser3, &Rule::loser4, &Rule::loser5};
    // Only the first five places bring something. The reason is reckoned from Winner1 or Loser1,
    // so the five values of each must follow one another: a loser with two better team mates gets
    // loser3.
    if (const std::size_t place = PlaceOf(results, row); place < std::size(winners))
        add(static_cast<RatingMatchRewards::Reward::Reason>(static_cast<std::size_t>(hasWon ? Winner1 : Loser1) +
                                                            place),
            hasWon ? winners[place] : losers[place]);
    const auto& first = Game::GameResultConfig::Instance().firstMatchesExperienceRewards;
    // CountMatch has already counted this match, so the first one comes with a count of 1 and
    // takes the first entry. Past the end of the list nothing is added.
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
    // Taken before any experience is added, to see afterwards which levels were passed.
    const int level = Goods::LevelOf(account);
    for (const RatingMatchRewards::Reward& reward : rewards.rewards) {
        Goods::Grant(player, Goods::Money(Currency::Soft, reward.softCurrency));
        account.experience += reward.experience;
    }
    // Each level on the way has its own rewards: from 4 to 6 those of 5 and of 6 are drawn. The
    // level is asked for anew on each round, so the loop ends where the account really stands.
    for (int reached = level + 1; reached <= Goods::LevelOf(account); ++reached) {
        rewards.levelupRewards.push_back({static_cast<std::uint16_t>(reached), LevelupRewards(player, reached)});
        for (const KitReward& reward : rewards.levelupRewards.back().rewards)
            Goods::Grant(player, reward);
    }
    const bool hasWon = row.team == results.winners;
    rewards.ratingDelta = Goods::ChangeRating(account, hasWon);
    SpinAfterMatch(player, Game::GameResultConfig::Instance().rouletteId, hasWon, rewards);
    return rewards;
}

// How far he has come in the dances of an event.
void KeepDances(Account& account, const Engine::Json& player) {
    for (const Engine::Json& event : player["gameplay_event_match_results"].Items())
        for (const Engine::Json& combo : event["combo_results"].Items()) {
            const auto id = static_cast<std::uint16_t>(combo["combo_id"].AsInt());
            auto& all = account.gameplayEventData;
            auto dance = std::ranges::find(all, id, &Account::GameplayEventData::comboId);
            // A dance that is new to the account gets its entry here, which is what DancesOf looks
            // for at the next match.
            if (dance == all.end())
                dance = all.insert(all.end(), Account::GameplayEventData{.comboId = id});
            // The index counts from 0, so a last taunt of 2 means that 3 are done. The larger
            // number stays, so a worse try later takes nothing away.
            dance->competedTauntsCount = std::max(dance->competedTauntsCount, Byte(combo["taunt_index"].AsInt() + 1));
        }
}

void KeepBadges(ServedPlayer& player, const Engine::Json& document) {
    for (const Engine::Json& earned : document["player_patches"].Items()) {
        if (earned["player_id"].AsString() != player.account.playerId)
            continue;
        // The counters of the document replace the old ones instead of being added. If he isn't
        // listed in it, the old ones stay.
        player.progress.badgeCounters.clear();
        for (const Engine::Json& counter : earned["patch_counters"].Items())
            player.progress.badgeCounters.push_back({static_cast<std::int32_t>(counter["id"].AsInt()),
                                                     static_cast<std::int32_t>(counter["value"].AsInt())});
    }
}

// Kills count for the weapon that made them, deaths for the first one that was carried.
void CountWeapons(Account& account, const Engine::Json& lifes) {
    // Statistics are kept for the class of a weapon, so two weapons of one class share an entry. A
    // weapon without data gives null, and its kills are left out.
    const auto statsOf = [&](const Engine::Json& weapon) -> Account::WeaponStats* {
        const auto* data = Game::WeaponIdExtensions::GetData(Data::WeaponId(static_cast<int>(weapon["id"].AsInt())));
        if (!data)
            return nullptr;
        const auto known = std::ranges::find(account.weaponStats, data->classType, &Account::WeaponStats::weaponClass);
        return known != account.weaponStats.end()
                   ? &*known
                   : &account.weaponStats.emplace_back(Account::WeaponStats{.weaponClass = data->classType});
    };
    for (const Engine::Json& life : lifes.Items()) {
        if (Account::WeaponStats* first = statsOf(life["preset"]["primary_weapon"])) {
            first->kills += static_cast<std::uint32_t>(life["primary_weapon_kills"].AsInt());
            first->deaths += life["is_dead"].AsBool();
        }
        // Asked for after the first entry is done with, since adding one may move the others and
        // leave the first pointer dangling.
        if (Account::WeaponStats* second = statsOf(life["preset"]["secondary_weapon"]))
            second->kills += static_cast<std::uint32_t>(life["secondary_weapon_kills"].AsInt());
    }
}

void CountMatch(ServedPlayer& player, const RatingMatchResults::Player& row, const Engine::Json& document,
                bool hasWon) {
    Account& account = player.account;
    // Has to happen before Pay, where the bonus for the first matches takes this count as
    // including the present match.
    ++account.matchesCount;
    account.winsCount += hasWon;
    account.totalKills += row.kills;
    account.assists += row.assists;
    const Engine::Json& lifes = LifesOf(document, row.playerId);
    CountWeapons(account, lifes);
    // Pairs each field of the account with its key in a life; a new kind of kills needs only a
    // line here.
    const std::pair<std::uint32_t Account::*, const char*> sums[] = {
        {&Account::primaryWeaponKills, "primary_weapon_kills"},
        {&Account::secondaryWeaponKills, "secondary_weapon_kills"},
        {&Account::explosiveKills, "explosive_kills"},
        {&Account::physicsKills, "physics_kills"},
        {&Account::meleeKills, "melee_kills"},
        {&Account::vehicleKills, "vehicle_kills"}};
    for (const auto& [field, key] : sums)
        account.*field += static_cast<std::uint32_t>(Sum(lifes, key));
    account.totalMatchTime += static_cast<std::uint32_t>(document["match_time"].AsInt());
    account.instantRewardAvailable = account.rouletteRewardAvailable = account.heroShardsMatchIsPlayed = true;
    KeepDances(account, PlayerIn(document, row.playerId));
    KeepBadges(player, document);
    // One step for each kill, and only while the pass is active. The reward passes below get ten
    // for each, so 7 kills bring 7 and 70.
    if (account.battlePassIsActive)
        account.battlePass.progress = static_cast<std::uint16_t>(account.battlePass.progress + row.kills);
    for (Account::RewardPass& pass : account.rewardPasses)
        pass.progress += row.kills * 10u;
}

} // namespace

// Looks at the players who are still listed, so whoever gave up or was told of his results early
// has no match any more. The pointer leads into the list of matches and is gone once that match is
// finished.
ServedMatch* AccountServer::MatchOf(const ServedPlayer& player) {
    for (ServedMatch& match : _matches)
        for (const MatchInfo::Player& fighter : match.info.players)
            if (fighter.playerId == player.account.playerId)
                return &match;
    return nullptr;
}

MatchmakingInfo AccountServer::Search(ServedPlayer& player, const StartMatchmakingRequest& request) {
    using enum MatchmakingInfo::ResponseType;
    // He comes back to a match that still goes on, or to the search that his line broke off. A squad goes on with what
    // its leader chose.
    if (const ServedMatch* match = MatchOf(player))
        return Found(*match);
    // In a squad any request returns the search that is on. Whoever is alone and now wants another
    // type or secret falls through, and his old search is replaced further down.
    if (player.search && (FindGroup(player.groupId) ||
                          (player.search->type == request.matchType && player.search->secret == request.secret)))
        return Searching(player);
    if (request.matchType == MatchType::Tournament && !SettledMatch(*this, request.secret))
        return Refused(TournamentChoicesAreIncomplete);
    // GoOn adds a new match as long as the series is open, so a winner in the last one means that
    // it is decided.
    if (request.matchType == MatchType::Tournament &&
        SettledMatch(*this, request.secret)->winner != TournamentMatch::Winner::None)
        return Refused(TournamentIsOver);
    // Where a battle server is set this only shows that there is a level at all; FindMatches
    // chooses again when the match is made. The counter isn't raised, so a refused search doesn't
    // skip a level.
    const LevelData* level = ChooseLevel(*this, request.matchType, request.secret, matchesFound);
    if (!level)
        return Refused(MatchTypeNotAvailable);
    const std::vector<ServedPlayer*> squad = SquadOf(player);
    // Only the first of the squad may start, and he does so for all.
    if (squad.front() != &player)
        return Refused(NotALeader);
    if (request.matchType == MatchType::Zombie && squad.size() > 3)
        return Refused(GroupIsTooBig);
    // An empty list of members means that nothing is missing, so the state of the answer isn't
    // asked.
    if (const MatchmakingInfo missing = FindMissing(squad, request.matchType); !missing.members.empty())
        return missing;
    // Nobody has to wait in this case: the match is made at once and no search is stored.
    if (!openBattle) {
        ++matchesFound;
        return MatchWithBots(player, request, *level);
    }
    for (ServedPlayer* member : squad) {
        // Each member gets the same type and secret, by which FindMatches gathers them again.
        // Their squad isn't kept in the search, as MakeMatch reads it from the player.
        member->search = ServedPlayer::Search{Now(), request.matchType, request.secret};
        if (member == &player)
            continue;
        MatchmakingStartedEvent event;
        event.queueInfo = Searching(*member).queueInfo;
        Push(*member, event);
    }
    return Searching(player);
}

void AccountServer::EndSearch(ServedPlayer& player) {
    // Takes the search away and tells him only if there was one, so it may be called at any time.
    if (std::exchange(player.search, {}))
        Push(player, MatchmakingCancelledEvent());
}

namespace {

// Whose line has broken is waited for, but not forever. His squad waits with him.
bool IsAwaited(ServedPlayer& player) {
    constexpr double patience = 30; // seconds
    bool isAwaited = false;
    // One broken line holds up the whole squad. After 12 seconds it is still waited for; after
    // more than 30 that member's search ends and the others go on without him. As this may be the
    // very player who was asked about, callers must look at his search again.
    for (ServedPlayer* member : SquadOf(player))
        if (member->search && member->search->brokenAt > 0) {
            if (member->server.Now() - member->search->brokenAt > patience)
                member->search.reset();
            else
                isAwaited = true;
        }
    return isAwaited;
}

} // namespace

// Whoever searches long enough gets a match, with all who want the same.
void AccountServer::FindMatches() {
    for (ServedPlayer& first : _players) {
        // The search is tested twice because IsAwaited may have ended it in between.
        if (!first.search || Now() - first.search->since < searchSeconds || IsAwaited(first) || !first.search)
            continue;
        // A copy, since the searches of all who take part, his own too, are cleared before it is
        // used for the last time.
        const ServedPlayer::Search search = *first.search;
        std::vector<ServedPlayer*> people;
        // The others needn't have waited as long: one whose time is up takes along everybody who
        // wants the same. The outer loop passes over them later, as they no longer search.
        for (ServedPlayer& player : _players)
            if (player.search && player.search->type == search.type && player.search->secret == search.secret &&
                !IsAwaited(player) && player.search)
                people.push_back(&player);
        // Nothing has been changed yet, so they all keep searching and it is tried again at the
        // next call.
        if (search.type == MatchType::Tournament && !AreLeadersThere(tournaments[search.secret], people))
            continue;
        for (ServedPlayer* player : people)
            player->search.reset();
        const LevelData* level = ChooseLevel(*this, search.type, search.secret, matchesFound++);
        // What held when the search began may have changed since. The searches are already gone,
        // so the clients must be told to stop waiting.
        if (!level || !openBattle) {
            for (ServedPlayer* player : people)
                Push(*player, MatchmakingFailedEvent());
            continue;
        }
        ServedMatch& match = _matches.emplace_back();
        match.info = MakeMatch(*this, *level, search.type, search.secret, people);
        // The battle server gets the finished document with all players and teams, and its session
        // has to be in the match before the event copies it.
        match.session = openBattle(match.info);
        // From now on run the seconds in which GiveUp refuses.
        match.openedAt = Now();
        MatchReadyEvent event;
        event.matchInfo = match.info;
        event.matchSession = match.session;
        for (ServedPlayer* player : people)
            Push(*player, event);
    }
}

namespace {

// Works through the group index that MakeMatch gave to the whole squad: three members with index 4
// give 3. Somebody who isn't in the match counts as alone.
int SquadSize(const MatchInfo& match, const std::string& playerId) {
    const auto own = std::ranges::find(match.players, playerId, &MatchInfo::Player::playerId);
    return own == match.players.end()
               ? 1
               : static_cast<int>(std::ranges::count(match.players, own->groupIndex, &MatchInfo::Player::groupIndex));
}

void PayCastaway(ServedPlayer& player, const Engine::Json& document, const RatingMatchResults& results,
                 const RatingMatchResults::Player& row, MatchDoneEvent& event) {
    BattleRoyaleRewards& rewards = event.battleRoyaleRewards;
    // With 20 players and position 3 there are 17 behind him. The position has to be in the event
    // already, which FinishMatch sees to before it calls Reward.
    const std::uint32_t beaten =
        static_cast<std::uint32_t>(results.players.size()) - event.battleRoyaleResults.position;
    // On the island the first place is the victory, whatever team the document names as winner.
    SpinAfterMatch(player, Game::GameResultConfig::Instance().battleRoyaleRouletteId,
                   event.battleRoyaleResults.position == 1, rewards);
    rewards.patchRewards = PayPatches(player, document);
    rewards.competitionRewards =
        player.server.PayCompetitors(player, CompetitionType::BattleRoyale, row.kills * 5u, beaten);
}

// What a match was for one of its players. Whoever let a bot play for him gets nothing for it.
void Reward(ServedPlayer& player, const Engine::Json& document, const MatchInfo& match,
            const RatingMatchResults& results, const RatingMatchResults::Player& row, MatchDoneEvent& event) {
    const bool hasWon = row.team == results.winners;
    // Nothing is counted or paid, but a rating match still costs him the rating of a defeat, so
    // leaving doesn't save it. Both kinds of rewards are marked, so that it doesn't matter which
    // one the client looks at.
    if (!HasPlayed(document, row.playerId)) {
        event.ratingMatchRewards.rewardsIgnored = event.battleRoyaleRewards.rewardsIgnored = true;
        if (event.matchType == MatchType::Rating)
            event.ratingMatchRewards.ratingDelta = Goods::ChangeRating(player.account, false);
        return;
    }
    // Before the payment, which reads the number of matches from the account.
    CountMatch(player, row, document, hasWon);
    if (event.matchType == MatchType::Rating) {
        event.ratingMatchRewards = Pay(player, document, results, row);
        event.ratingMatchRewards.patchRewards = PayPatches(player, document);
        // For the competition a kill is worth 5 and a victory 10, so a winner with 6 kills brings
        // 30 and 10.
        event.ratingMatchRewards.competitionRewards =
            player.server.PayCompetitors(player, CompetitionType::Event, row.kills * 5u, hasWon ? 10 : 0);
    } else if (event.matchType == MatchType::BattleRoyale) {
        PayCastaway(player, document, results, row, event);
    } else if (event.matchType == MatchType::Zombie) {
        ++player.account.zombieMatchesCount;
        event.rewards = Zombies::Pay(player, event.zombieMatchResults);
    }
    // Comes last, because it needs the circles won in the payment. At most one of the two lists is
    // filled, and the larger count picks it.
    Progress::CountMatch(player, {.document = document,
                                  .results = results,
                                  .row = row,
                                  .hasWon = hasWon,
                                  .squadSize = SquadSize(match, row.playerId),
                                  .wonCircles = std::max(WonCircles(event.ratingMatchRewards.rouletteResults),
                                                         WonCircles(event.battleRoyaleRewards.rouletteResults))});
}

// Whoever fights against bots on his own device, with all that he has, earns cash in the first matches of a day.
bool PayTraining(ServedPlayer& player, const Engine::Json& document) {
    const Game::GameResultConfig& config = Game::GameResultConfig::Instance();
    const int today = ServerTime::UtcNowTimestamp() / ServerTime::SecondsOfDay;
    // The day is a whole number since the epoch. When it differs from the stored one it is
    // replaced and the count starts from 0, so no timer is needed at midnight.
    if (std::exchange(player.progress.trainingDay, today) != today)
        player.progress.paidTrainings = 0;
    const RatingMatchResults results = ReadResults(document);
    const auto row = std::ranges::find(results.players, player.account.playerId, &RatingMatchResults::Player::playerId);
    // The row must be tested before its score is read. A training without any score, with cheats
    // or of another type than "custom" brings nothing and doesn't use up one of the day's
    // payments.
    if (player.progress.paidTrainings >= config.paidTrainingsPerDay || row == results.players.end() ||
        row->score == 0 || document["match_type"].AsString() != "custom" || document["used_cheats"].AsBool() ||
        !HasPlayed(document, row->playerId))
        return false;
    ++player.progress.paidTrainings;
    Goods::Grant(player, Goods::Money(Currency::Soft, config.GetTrainingCash(
                                                          results.levelId, row->team == results.winners, row->kills)));
    player.server.Tell(player);
    return true;
}

void AddResults(AccountServer& server) {
    server.On<OfflineMatchResultsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const Engine::Json& document = request.matchResults._obj;
        const std::string id = document["match_id"].AsString();
        const ServedMatch* match = player.server.MatchOf(player);
        // The report of a client counts only for the match he is in, and only where no battle
        // server decides it.
        const bool isHis = match && match->session.host == "localhost" && match->info.matchId == id;
        // A document without a match id is a training, which the server has never seen and which
        // isn't in its list.
        const bool isCounted =
            id.empty() ? PayTraining(player, document) : isHis && player.server.FinishMatch(document);
        // Nothing was paid or finished. Whatever the cause, the client gets the same answer.
        if (!isCounted)
            response.result = OfflineMatchResultsRequest::ResponseType::ReachedLimitsOfflineMatch;
    });
}

} // namespace

bool AccountServer::FinishMatch(const Engine::Json& document, const std::string& onlyFor) {
    const auto match = std::ranges::find_if(
        _matches, [&](const ServedMatch& other) { return other.info.matchId == document["match_id"].AsString(); });
    if (match == _matches.end())
        return false;
    // A copy, since the match is erased or loses a player right below, while the results still
    // have to be compared with everybody who was in it.
    const ServedMatch finished = *match;
    // With onlyFor the match goes on and just this one is done with it. Taken out of the list, he
    // is passed over when the match ends for the others, so he isn't paid twice.
    if (onlyFor.empty())
        _matches.erase(match);
    else
        std::erase_if(match->info.players, [&](const MatchInfo::Player& player) { return player.playerId == onlyFor; });
    RatingMatchResults results = ReadResults(document);
    // The leaders need the presets of the match, so they are chosen here once and go to everybody
    // with the results.
    results.leaders = ChooseLeaders(results, finished.info, document);
    if (finished.info.matchType == MatchType::Tournament)
        GoOn(tournaments[finished.info.secret], finished.info, results.winners);
    for (const RatingMatchResults::Player& row : results.players) {
        ServedPlayer* player = Find(row.playerId);
        // Being known to the server isn't enough: the row of somebody who gave up may still be in
        // the document, but he has had his defeat already.
        const bool isThere = std::ranges::find(finished.info.players, row.playerId, &MatchInfo::Player::playerId) !=
                             finished.info.players.end();
        if (!player || !isThere || (!onlyFor.empty() && row.playerId != onlyFor))
            continue; // a bot, or one who was told before
        // Inhabitants have no client to tell, so their kills and the outcome are noted and no
        // event is made.
        if (player->isInhabitant) {
            Inhabitants::HasPlayed(*player, row.kills, row.team == results.winners);
            continue;
        }
        MatchDoneEvent event;
        event.matchId = finished.info.matchId;
        event.matchType = finished.info.matchType;
        event.secret = finished.info.secret;
        event.matchRegion = finished.info.region;
        event.eventId = finished.info.eventId;
        event.matchTime = static_cast<std::uint32_t>(document["match_time"].AsInt());
        event.ratingMatchResults = results;
        // The results are the same for all, but each copy names the team of the one who gets it.
        event.ratingMatchResults.team = row.team;
        if (event.matchType == MatchType::Zombie)
            event.zombieMatchResults = Zombies::ReadResults(document);
        if (event.matchType == MatchType::BattleRoyale) {
            // Places and zombie results must be in the event before Reward, which reads the
            // position and the zombie results from there.
            event.battleRoyaleResults = ReadPlaces(document, results);
            for (const BattleRoyaleResults::Player& other : event.battleRoyaleResults.players)
                if (other.playerId == row.playerId)
                    event.battleRoyaleResults.position = other.position;
        }
        Reward(*player, document, finished.info, results, row, event);
        // First the new version, then the copy of the account, so the client gets one that holds
        // all the rewards and is newer than what it has.
        ++player->account.version;
        event.account = player->account;
        Push(*player, event);
    }
    // True means that the match was known, even if none of the rows led to a payment.
    return true;
}

void AddMatchHandlers(AccountServer& server) {
    AddMatchmaking(server);
    AddTournaments(server);
    AddResults(server);
}
