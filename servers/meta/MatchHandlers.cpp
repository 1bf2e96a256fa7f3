#include "battle/BattlePlayer.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/LevelData.h"
#include "content/battle/PatchData.h"
#include "content/battle/ZombieModeData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/StringUtils.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchResults.h"
#include "progression/EventData.h"
#include "progression/GameResultConfig.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Progress.h"
#include "servers/meta/Zombies.h"
#include "session/MatchInfoExtensions.h"
#include "shop/RouletteData.h"

#include <algorithm>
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
    return static_cast<std::uint16_t>(id.Value());
}

PresetWeapon WeaponOf(Account& account, Data::WeaponId id) {
    PresetWeapon weapon;
    weapon.id = Id16(id);
    if (const Account::Weapon* owned = Goods::FindWeapon(account, id)) {
        weapon.level = owned->level;
        weapon.skinId = owned->skinId;
        weapon.collectibleId = owned->collectibleId;
    }
    for (const Account::Module& module : account.modules)
        if (module.weaponId == id)
            weapon.moduleIds.push_back(module.id);
    return weapon;
}

PresetAbility AbilityOf(Account& account, Data::AbilityId id) {
    PresetAbility ability;
    ability.id = Id16(id);
    if (const Account::Ability* owned = Goods::Find(account.abilities, id))
        for (const Account::Ability::Upgrade& upgrade : owned->upgrades)
            ability.upgrades.push_back({upgrade.id, upgrade.level});
    return ability;
}

MatchInfo::Player Fighter(ServedPlayer& player) {
    Account& account = player.account;
    const AccountInfo info = player.Info();
    MatchInfo::Player fighter;
    fighter.playerId = info.playerId;
    fighter.tag = info.tag;
    fighter.tagColor = info.tagColor;
    fighter.name = info.name;
    fighter.countryCode = info.countryCode;
    fighter.avatarId = info.avatarId;
    fighter.rating = info.rating;
    fighter.experience = static_cast<std::int32_t>(info.experience);
    fighter.activePreset = account.activePreset;
    for (const AccountPreset& preset : account.presets) {
        PlayerPreset& loadout = fighter.presets.emplace_back();
        loadout.hero.id = Id16(preset.heroId);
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
    return fighter;
}

bool Fits(const LevelData& level, MatchType type) {
    const bool isSpecial =
        level.missionType == MissionType::ZombieMode || level.missionType == MissionType::BattleRoyale;
    return type == MatchType::Zombie         ? level.missionType == MissionType::ZombieMode
           : type == MatchType::BattleRoyale ? level.missionType == MissionType::BattleRoyale
                                             : !isSpecial && level.enabledInMatchmaker;
}

// A level that a test wants brings its own kind of match.
MatchType TypeOn(const LevelData& level, MatchType wanted) {
    return level.missionType == MissionType::ZombieMode                       ? MatchType::Zombie
           : level.missionType == MissionType::BattleRoyale                   ? MatchType::BattleRoyale
           : wanted == MatchType::Zombie || wanted == MatchType::BattleRoyale ? MatchType::Rating
                                                                              : wanted;
}

// --- Tournaments: both leaders choose in turn until everything is settled.

TournamentMatch NewTournamentMatch() {
    using enum TournamentMatchChoiceType;
    using enum TournamentMatchChoice::Chooser;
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

bool IsMade(const TournamentMatchChoice& choice) {
    return choice.levelId.IsValidValue() || choice.side != TournamentMatchChoiceSide::None ||
           choice.heroId.IsValidValue() || choice.abilityId.IsValidValue() || choice.weaponClassFilter.IsValidValue();
}

// What its leaders have settled for the next match; null while something is open.
const TournamentMatch* SettledMatch(const AccountServer& server, const std::string& secret) {
    const auto series = server.tournaments.find(secret);
    if (series == server.tournaments.end() || series->second.matches.empty())
        return nullptr;
    const TournamentMatch& match = series->second.matches.back();
    return std::ranges::all_of(match.choices, IsMade) ? &match : nullptr;
}

TeamId TeamOf(const MatchInfo& match, const std::optional<AccountInfo>& leader) {
    const auto player = std::ranges::find_if(
        match.players, [&](const MatchInfo::Player& other) { return leader && other.playerId == leader->playerId; });
    return player == match.players.end() ? TeamId::None : player->team;
}

// A tournament's match waits for both teams.
bool AreLeadersThere(const TournamentMatchSeries& series, const std::vector<ServedPlayer*>& people) {
    const auto isThere = [&](const std::optional<AccountInfo>& leader) {
        return !leader || std::ranges::any_of(people, [&](const ServedPlayer* player) {
            return player->account.playerId == leader->playerId;
        });
    };
    return isThere(series.teamALeader) && isThere(series.teamBLeader);
}

// Each team has the side that was chosen.
void TakeSides(MatchInfo& match, const TournamentMatchSeries& series) {
    for (const TournamentMatchChoice& choice : series.matches.back().choices) {
        if (choice.type != TournamentMatchChoiceType::Side)
            continue;
        const bool isTeamA = choice.chooser == TournamentMatchChoice::Chooser::TeamA;
        const TeamId wanted = choice.side == TournamentMatchChoiceSide::Gang ? TeamId::Gang : TeamId::Swat;
        if (TeamOf(match, isTeamA ? series.teamALeader : series.teamBLeader) == wanted)
            continue;
        for (MatchInfo::Player& player : match.players)
            player.team = player.team == TeamId::Gang ? TeamId::Swat : TeamId::Gang;
    }
}

// Whoever wins two matches has won the series.
void GoOn(TournamentMatchSeries& series, const MatchInfo& match, TeamId winners) {
    using enum TournamentMatch::Winner;
    series.matches.back().winner = TeamOf(match, series.teamALeader) == winners ? TeamA : TeamB;
    ++series.version;
    if (std::ranges::count(series.matches, series.matches.back().winner, &TournamentMatch::winner) < 2)
        series.matches.push_back(NewTournamentMatch());
}

// The one that the test wants, or else each in its turn.
const LevelData* ChooseLevel(const AccountServer& server, MatchType type, const std::string& secret, std::size_t turn) {
    if (type == MatchType::Tournament)
        for (const TournamentMatchChoice& choice : SettledMatch(server, secret)->choices)
            if (choice.type == TournamentMatchChoiceType::Level)
                return Game::LevelIdExtensions::GetData(choice.levelId);
    std::vector<const LevelData*> levels;
    for (const LevelData* level : Game::LevelsDataCollection::Instance().GetItems())
        if (level->LevelId() == server.nextLevel)
            return level;
        else if (Fits(*level, type))
            levels.push_back(level);
    return levels.empty() ? nullptr : levels[turn % levels.size()];
}

// On the island everybody stands alone with the season's loadout. Bots take the other places.
std::vector<MatchInfo::Player> Castaways(const LevelData& level, const std::vector<ServedPlayer*>& people) {
    Game::BattleManager::Players places;
    for (std::size_t i = 0; i < people.size(); ++i)
        places.push_back(Game::BattleManager::Player::CreateLocalPlayer(
            static_cast<Game::TeamId>(static_cast<std::size_t>(Game::TeamId::A) + i), {}));
    std::vector<MatchInfo::Player> players =
        Game::MatchInfoExtensions::Convert(Game::MatchInfo::GenerateFakeMatchInfo(level.LevelId(), places)).players;
    for (std::size_t i = 0; i < people.size(); ++i) {
        MatchInfo::Player fighter = Fighter(*people[i]);
        fighter.presets = players[i].presets;
        fighter.activePreset = 0;
        fighter.abilityDrop = players[i].abilityDrop;
        fighter.weaponDrop = players[i].weaponDrop;
        fighter.team = players[i].team;
        fighter.groupIndex = players[i].groupIndex;
        players[i] = std::move(fighter);
    }
    return players;
}

// People first, in turn for each team, but those of a squad together; then bots.
MatchInfo MakeMatch(AccountServer& server, const LevelData& level, MatchType wanted, const std::string& secret,
                    const std::vector<ServedPlayer*>& people) {
    const MatchType type = TypeOn(level, wanted);
    static constexpr const char* names[] = {"Arlo", "Bex",  "Corin", "Dara", "Edda", "Finn", "Greta", "Hob",
                                            "Ines", "Jory", "Kaja",  "Lorn", "Mika", "Nils", "Orla",  "Pim"};
    MatchInfo match;
    match.matchId = server.NewId("match");
    match.matchType = type;
    match.secret = secret;
    match.levelId = static_cast<std::uint8_t>(level.id);
    match.region = "here";
    for (const auto* entry : Game::ScheduleConfig::Instance().GetCurrentEntries<Game::EventData>())
        if (const Data::EventId event(entry->schedulable->id);
            !match.eventId.IsValidValue() && Game::EventData::FindGameplayEvent(event))
            match.eventId = event;
    match.zombieModeId = Game::GameplayConfig::Instance().OfflineZombieModeId(); // between the seasons
    match.battleRoyaleId = Game::GameplayConfig::Instance().OfflineBattleRoyaleId();
    if (const auto* season = Game::ScheduleConfig::Instance().GetCurrentData<Game::ZombieModeData>().first)
        match.zombieModeId = season->ZombieModeId();
    if (const auto* season = Game::ScheduleConfig::Instance().GetCurrentData<Game::BattleRoyaleData>().first)
        match.battleRoyaleId = season->BattleRoyaleDataId();
    if (type == MatchType::BattleRoyale) {
        match.players = Castaways(level, people);
        return match;
    }
    std::size_t inTeam[2] = {0, 0};
    std::map<std::string, int> teamOfGroup;
    std::map<std::string, std::uint8_t> indexOfGroup;
    const auto add = [&](MatchInfo::Player fighter, int team) {
        ++inTeam[team];
        fighter.team = type == MatchType::Zombie ? TeamId::Gang : static_cast<TeamId>(team);
        fighter.groupIndex = static_cast<std::uint8_t>(match.players.size());
        match.players.push_back(std::move(fighter));
    };
    const auto smaller = [&] {
        return inTeam[1] < inTeam[0] ? 1 : 0;
    };
    for (ServedPlayer* player : people) {
        const int team =
            player->groupId.empty() ? smaller() : teamOfGroup.try_emplace(player->groupId, smaller()).first->second;
        add(Fighter(*player), team);
        std::uint8_t& index = match.players.back().groupIndex;
        if (!player->groupId.empty())
            index = indexOfGroup.try_emplace(player->groupId, index).first->second;
    }
    const auto count = static_cast<std::size_t>(type == MatchType::Zombie ? 0 : level.MaxPlayersCount());
    const std::vector<PlayerPreset> loadouts = match.players.front().presets;
    while (match.players.size() < count) {
        MatchInfo::Player bot;
        bot.playerId = "bot" + std::to_string(match.players.size());
        bot.isBot = true;
        bot.rating = match.players.front().rating; // it plays as well as he does
        bot.name = names[match.players.size() % std::size(names)];
        bot.presets = loadouts;
        bot.avatarId = match.players.front().avatarId;
        add(std::move(bot), smaller());
    }
    if (level.missionType == MissionType::Undefined) // everybody for himself
        for (std::size_t i = 0; i < match.players.size(); ++i)
            match.players[i].team = static_cast<TeamId>(static_cast<std::size_t>(TeamId::A) + i);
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
    ServedMatch& match = player.server.Matches().emplace_back();
    match.info = MakeMatch(player.server, level, request.matchType, request.secret, {&player});
    match.session.host = "localhost";
    return Found(match);
}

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
        const bool isReady = member == squad.front() || std::ranges::any_of(group->members, [&](const auto& other) {
                                 return other.id == member->account.playerId && other.isReady;
                             });
        const bool isFree = member->isInhabitant || !member->server.MatchOf(*member);
        const bool hasPass = member->isInhabitant || type != MatchType::Zombie || Zombies::HasPass(*member);
        if (isReady && isFree && hasPass && member->IsThere())
            continue;
        info.state = MatchmakingInfo::ResponseType::BadGroupMembers;
        info.reason = !member->IsThere() ? Offline : !isFree ? InMatch : !hasPass ? WithoutPasses : NotReady;
        const AccountInfo about = member->Info();
        info.members.push_back({about.playerId, about.tag, about.name});
    }
    return info;
}

void AddMatchmaking(AccountServer& server) {
    server.On<StartMatchmakingRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        response.body = player.server.Search(player, request);
    });
    server.On<StopMatchmakingRequest>([](ServedPlayer& player, const auto&, auto& response) {
        if (!player.search) {
            response.result = StopMatchmakingRequest::ResponseType::AlreadyMatched;
            return;
        }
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
        response.result = SpectateMatchRequest::ResponseType::MatchNotReady;
        for (const ServedMatch& match : player.server.Matches())
            if (match.info.secret == request.secret) {
                response.result = SpectateMatchRequest::ResponseType::MatchFound;
                response.matchInfo = match.info;
                response.matchSession = match.session;
            }
    });
    server.On<UpdateRegionPrioritiesRequest>([](ServedPlayer& player, const auto& request, auto&) {
        if (!request.manual)
            return;
        player.account.manualPriorityRegions.clear();
        for (const auto& region : request.regionPriorities)
            player.account.manualPriorityRegions.push_back(region.region);
    });
    server.On<OfflineMatchResultsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        if (!player.server.FinishMatch(request.matchResults._obj))
            response.result = OfflineMatchResultsRequest::ResponseType::ReachedLimitsOfflineMatch;
    });
}

void AddTournaments(AccountServer& server) {
    const auto seriesOf = [](ServedPlayer& player, const std::string& secret) -> TournamentMatchSeries& {
        TournamentMatchSeries& series = player.server.tournaments[secret];
        if (!series.teamALeader)
            series.teamALeader = player.Info();
        else if (!series.teamBLeader && series.teamALeader->playerId != player.account.playerId)
            series.teamBLeader = player.Info();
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
            const auto choice = std::ranges::find_if_not(choices, IsMade);
            // Only whose turn it is can choose.
            if (choice != choices.end() && choice->type == request.choice &&
                (choice->chooser == TournamentMatchChoice::Chooser::TeamA) == isTeamA) {
                choice->levelId = request.levelId;
                choice->side = request.side;
                choice->heroId = request.heroId;
                choice->abilityId = request.abilityId;
                choice->weaponClassFilter = request.weaponClassFilter;
                ++series.version;
            }
            response.tournamentMatchSeries = series;
        });
}

// --- Results

TeamId TeamOf(const Engine::Json& name) {
    for (int team = 0; team < static_cast<int>(TeamId::Count); ++team)
        if (Utils::StringUtils::ToUnderscoreCase(static_cast<TeamId>(team)) == name.AsString())
            return static_cast<TeamId>(team);
    return TeamId::None;
}

std::uint8_t Byte(std::int64_t value) {
    return static_cast<std::uint8_t>(std::clamp<std::int64_t>(value, 0, 255));
}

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
        player.position = Byte(document["places"][row.playerId].AsInt());
    }
    std::erase_if(results.players, [](const auto& player) { return player.position == 0; });
    std::ranges::sort(results.players, {}, &BattleRoyaleResults::Player::position);
    return results;
}

const Engine::Json& LifesOf(const Engine::Json& document, const std::string& playerId) {
    static const Engine::Json none = Engine::Json::Array();
    for (const Engine::Json& player : document["rounds"][std::size_t{0}]["players"].Items())
        if (player["player_id"].AsString() == playerId)
            return player["lifes"];
    return none;
}

// With the hero and the weapon of the last life, which may be others than the player came with.
PlayerPreset LastWorn(const Engine::Json& lifes, PlayerPreset preset) {
    if (lifes.Items().empty())
        return preset;
    const Engine::Json& worn = lifes.Items().back()["preset"];
    const Engine::Json& hero = worn["hero"];
    const Engine::Json& weapon = worn["primary_weapon"];
    const auto number = [](const Engine::Json& value) {
        return static_cast<int>(value.AsInt());
    };
    preset.hero.id = static_cast<std::uint16_t>(number(hero["id"]));
    preset.hero.level = Byte(number(hero["level"]));
    preset.hero.skinId = Data::HeroSkinId(number(hero["skin_id"]));
    preset.hero.hatId = Data::HatId(number(hero["hat_id"]));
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
        for (const Row& row : results.players)
            if (std::ranges::find(leaders, row.playerId, &RatingMatchResults::Leader::playerId) == leaders.end() &&
                (!best || valueOf(row) > valueOf(*best)))
                best = &row;
        const auto player =
            best ? std::ranges::find(match.players, best->playerId, &MatchInfo::Player::playerId) : match.players.end();
        if (player != match.players.end() && !player->presets.empty())
            leaders.push_back({best->playerId, metric,
                               LastWorn(LifesOf(document, best->playerId), player->presets[player->activePreset])});
    }
    return leaders;
}

std::vector<KitReward> LevelupRewards(ServedPlayer& player, int level) {
    Data::KitItemsListId list;
    for (const auto& range : Game::PlayerProgressionConfig::Instance().LevelupReward().rewardRanges)
        if (level >= range.minLevel)
            list = range.kitItemsListId;
    return Goods::Draw(player, list);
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
            rewards.push_back({id, amount});
            if (const auto* data = Game::PatchIdExtensions::GetData(id))
                Goods::Grant(player, Goods::Money(Currency::Soft,
                                                  static_cast<std::uint32_t>(data->softCurrencyReward) * amount));
        }
    }
    return rewards;
}

} // namespace

// A wheel turns only after the one before it has won. The first matches win one, two and three of them, then none.
std::vector<RouletteResult> Goods::SpinRoulette(ServedPlayer& player, const Game::RouletteData& roulette) {
    constexpr int spinsLeft = 2, clubPassBonus = 25'000;
    std::vector<RouletteResult> results;
    const std::size_t wins = player.account.matchesCount % (roulette.roulettes.size() + 1);
    for (const auto& circle : roulette.roulettes) {
        using enum RouletteResult::State;
        RouletteResult& result = results.emplace_back();
        result.state = results.size() <= wins ? Success : results.size() == wins + 1 ? Fail : Ignore;
        result.chance = static_cast<std::uint32_t>(circle.defaultChance * 1'000'000);
        result.chanceDelta = result.state == Fail ? 50'000 : 0;
        result.premiumChanceDelta = result.state == Fail ? clubPassBonus : 0;
        result.energy = spinsLeft;
        result.energyRecoveryTimeout = 845;
        if (result.state != Success)
            continue;
        result.rewards = Goods::Draw(player, circle.itemsListId);
        for (const KitReward& reward : result.rewards)
            Goods::Grant(player, reward);
    }
    return results;
}

namespace {

void SpinAfterMatch(ServedPlayer& player, Data::RouletteId roulette, auto& rewards) {
    rewards.rouletteId = roulette;
    if (const auto* data = Game::RouletteIdExtensions::GetData(roulette))
        rewards.rouletteResults = Goods::SpinRoulette(player, *data);
}

// Whoever let a bot play for him gets nothing for it.
bool HasPlayed(const Engine::Json& document, const std::string& playerId) {
    const auto& players = document["rounds"][std::size_t{0}]["players"].Items();
    return !document["left"][playerId].AsBool() && std::ranges::none_of(players, [&](const Engine::Json& player) {
        return player["player_id"].AsString() == playerId && !player["player_is_fair"].AsBool(true);
    });
}

int ChangeRating(Account& account, bool hasWon) {
    int change = 0;
    for (const auto& division : Game::PlayerProgressionConfig::Instance().divisionSets)
        if (static_cast<int>(account.rating) >= division.lowerRatingLevel)
            change = hasWon ? division.winDelta : division.loseDelta;
    account.rating = static_cast<std::uint32_t>(std::max(0, static_cast<int>(account.rating) + change));
    return change;
}

// What the match was worth to one player.
RatingMatchRewards Pay(ServedPlayer& player, const RatingMatchResults::Player& row, bool hasWon) {
    using Reason = RatingMatchRewards::Reward::Reason;
    Account& account = player.account;
    RatingMatchRewards rewards;
    rewards.rewards = {{hasWon ? Reason::Win : Reason::Lose, hasWon ? 150u : 60u, hasWon ? 200u : 80u},
                       {Reason::Kills, row.kills * 10u, row.kills * 15u}};
    const int level = Goods::LevelOf(account);
    for (const RatingMatchRewards::Reward& reward : rewards.rewards) {
        Goods::Grant(player, Goods::Money(Currency::Soft, reward.softCurrency));
        account.experience += reward.experience;
    }
    for (int reached = level + 1; reached <= Goods::LevelOf(account); ++reached) {
        rewards.levelupRewards.push_back({static_cast<std::uint16_t>(reached), LevelupRewards(player, reached)});
        for (const KitReward& reward : rewards.levelupRewards.back().rewards)
            Goods::Grant(player, reward);
    }
    rewards.ratingDelta = ChangeRating(account, hasWon);
    SpinAfterMatch(player, Game::GameResultConfig::Instance().rouletteId, rewards);
    return rewards;
}

// Kills count for the weapon that made them, deaths for the first one that was carried.
void CountWeapons(Account& account, const Engine::Json& lifes) {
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
        if (Account::WeaponStats* second = statsOf(life["preset"]["secondary_weapon"]))
            second->kills += static_cast<std::uint32_t>(life["secondary_weapon_kills"].AsInt());
    }
}

void CountMatch(ServedPlayer& player, const RatingMatchResults::Player& row, const Engine::Json& document,
                bool hasWon) {
    using Type = Game::QuestCounter::Type;
    Account& account = player.account;
    ++account.matchesCount;
    account.winsCount += hasWon;
    account.totalKills += row.kills;
    account.assists += row.assists;
    CountWeapons(account, LifesOf(document, row.playerId));
    account.totalMatchTime += static_cast<std::uint32_t>(document["match_time"].AsInt());
    account.instantRewardAvailable = account.rouletteRewardAvailable = account.heroShardsMatchIsPlayed = true;
    Progress::CountMatch(player, hasWon);
    Progress::Count(player, Type::Kill, row.kills);
    for (const Engine::Json& entry : document["battle_history"].Items())
        if (entry["type"].AsString() == "kill" && entry["killerId"].AsString() == row.playerId)
            Progress::CountKillBy(player, static_cast<Game::DamageType>(entry["damageType"].AsInt()));
    Progress::Count(player, Type::OnlineMatchKills, row.kills);
    Progress::Count(player, Type::Assist, row.assists);
    if (account.battlePassIsActive)
        account.battlePass.progress = static_cast<std::uint16_t>(account.battlePass.progress + row.kills);
    for (Account::RewardPass& pass : account.rewardPasses)
        pass.progress += row.kills * 10u;
    if (account.activePiggyBank)
        account.activePiggyBank->progress = static_cast<std::uint16_t>(account.activePiggyBank->progress + 100);
}

} // namespace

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
    if (player.search && (FindGroup(player.groupId) ||
                          (player.search->type == request.matchType && player.search->secret == request.secret)))
        return Searching(player);
    if (request.matchType == MatchType::Tournament && !SettledMatch(*this, request.secret))
        return Refused(TournamentChoicesAreIncomplete);
    if (request.matchType == MatchType::Tournament &&
        SettledMatch(*this, request.secret)->winner != TournamentMatch::Winner::None)
        return Refused(TournamentIsOver);
    const LevelData* level = ChooseLevel(*this, request.matchType, request.secret, matchesFound);
    if (!level)
        return Refused(MatchTypeNotAvailable);
    const std::vector<ServedPlayer*> squad = SquadOf(player);
    if (squad.front() != &player)
        return Refused(NotALeader);
    if (request.matchType == MatchType::Zombie && squad.size() > 3)
        return Refused(GroupIsTooBig);
    if (const MatchmakingInfo missing = FindMissing(squad, request.matchType); !missing.members.empty())
        return missing;
    if (!openBattle) {
        ++matchesFound;
        return MatchWithBots(player, request, *level);
    }
    for (ServedPlayer* member : squad) {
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
    if (std::exchange(player.search, {}))
        Push(player, MatchmakingCancelledEvent());
}

namespace {

// Whose line has broken is waited for, but not forever. His squad waits with him.
bool IsAwaited(ServedPlayer& player) {
    constexpr double patience = 30; // seconds
    bool isAwaited = false;
    for (ServedPlayer* member : SquadOf(player))
        if (member->search && !member->IsThere()) {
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
        if (!first.search || Now() - first.search->since < searchSeconds || IsAwaited(first) || !first.search)
            continue;
        const ServedPlayer::Search search = *first.search;
        std::vector<ServedPlayer*> people;
        for (ServedPlayer& player : _players)
            if (player.search && player.search->type == search.type && player.search->secret == search.secret &&
                !IsAwaited(player) && player.search)
                people.push_back(&player);
        if (search.type == MatchType::Tournament && !AreLeadersThere(tournaments[search.secret], people))
            continue;
        for (ServedPlayer* player : people)
            player->search.reset();
        const LevelData* level = ChooseLevel(*this, search.type, search.secret, matchesFound++);
        if (!level || !openBattle) {
            for (ServedPlayer* player : people)
                Push(*player, MatchmakingFailedEvent());
            continue;
        }
        ServedMatch& match = _matches.emplace_back();
        match.info = MakeMatch(*this, *level, search.type, search.secret, people);
        match.session = openBattle(match.info);
        MatchReadyEvent event;
        event.matchInfo = match.info;
        event.matchSession = match.session;
        for (ServedPlayer* player : people)
            Push(*player, event);
    }
}

bool AccountServer::FinishMatch(const Engine::Json& document, const std::string& onlyFor) {
    const auto match = std::ranges::find_if(
        _matches, [&](const ServedMatch& other) { return other.info.matchId == document["match_id"].AsString(); });
    if (match == _matches.end())
        return false;
    const ServedMatch finished = *match;
    if (onlyFor.empty())
        _matches.erase(match);
    else
        std::erase_if(match->info.players, [&](const MatchInfo::Player& player) { return player.playerId == onlyFor; });
    RatingMatchResults results = ReadResults(document);
    results.leaders = ChooseLeaders(results, finished.info, document);
    if (finished.info.matchType == MatchType::Tournament)
        GoOn(tournaments[finished.info.secret], finished.info, results.winners);
    for (const RatingMatchResults::Player& row : results.players) {
        ServedPlayer* player = Find(row.playerId);
        const bool isThere = std::ranges::find(finished.info.players, row.playerId, &MatchInfo::Player::playerId) !=
                             finished.info.players.end();
        if (!player || !isThere || (!onlyFor.empty() && row.playerId != onlyFor))
            continue; // a bot, or one who was told before
        MatchDoneEvent event;
        event.matchId = finished.info.matchId;
        event.matchType = finished.info.matchType;
        event.secret = finished.info.secret;
        event.matchRegion = finished.info.region;
        event.eventId = finished.info.eventId;
        event.matchTime = static_cast<std::uint32_t>(document["match_time"].AsInt());
        event.ratingMatchResults = results;
        event.ratingMatchResults.team = row.team;
        const bool hasWon = row.team == results.winners;
        const bool isIgnored = !HasPlayed(document, row.playerId);
        if (isIgnored) {
            event.ratingMatchRewards.rewardsIgnored = event.battleRoyaleRewards.rewardsIgnored = true;
            if (event.matchType == MatchType::Rating)
                event.ratingMatchRewards.ratingDelta = ChangeRating(player->account, false);
        } else {
            CountMatch(*player, row, document, hasWon);
        }
        if (event.matchType == MatchType::Rating && !isIgnored) {
            event.ratingMatchRewards = Pay(*player, row, hasWon);
            event.ratingMatchRewards.patchRewards = PayPatches(*player, document);
            event.ratingMatchRewards.competitionRewards =
                PayCompetitors(*player, Meta::CompetitionType::Event, row.kills * 5u, hasWon ? 10 : 0);
        }
        if (event.matchType == MatchType::BattleRoyale) {
            event.battleRoyaleResults = ReadPlaces(document, results);
            for (const BattleRoyaleResults::Player& other : event.battleRoyaleResults.players)
                if (other.playerId == row.playerId)
                    event.battleRoyaleResults.position = other.position;
        }
        if (event.matchType == MatchType::BattleRoyale && !isIgnored) {
            SpinAfterMatch(*player, Game::GameResultConfig::Instance().battleRoyaleRouletteId,
                           event.battleRoyaleRewards);
            event.battleRoyaleRewards.patchRewards = PayPatches(*player, document);
            event.battleRoyaleRewards.competitionRewards =
                PayCompetitors(*player, CompetitionType::BattleRoyale, row.kills * 5u,
                               static_cast<std::uint32_t>(results.players.size()) - event.battleRoyaleResults.position);
        }
        if (event.matchType == MatchType::Zombie) {
            event.zombieMatchResults = Zombies::ReadResults(document);
            if (!isIgnored)
                event.rewards = Zombies::Pay(*player, event.zombieMatchResults);
        }
        ++player->account.version;
        event.account = player->account;
        Push(*player, event);
    }
    return true;
}

void AddMatchHandlers(AccountServer& server) {
    AddMatchmaking(server);
    AddTournaments(server);
}
