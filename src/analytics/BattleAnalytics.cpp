#include "analytics/BattleAnalytics.h"

#include "account/Account.h"
#include "analytics/GameEventHelper.h"
#include "analytics/PercentilesCalculator.h"
#include "analytics/PresetData.h"
#include "analytics/RecordName.h"
#include "battle/BattleManager.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/ClientEntity.h"
#include "content/battle/LevelData.h"
#include "content/events/GameplayEventData.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "meta/MatchDoneExtensions.h"
#include "platform/QORVManager.h"
#include "progression/EventData.h"
#include "session/MatchInfo.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Utils::Analitycs {

using namespace Game;
using Vexnet::NetworkEnviroment;

namespace {

// What the player did in this match.
struct Counts {
    int kills = 0;
    int deaths = 0;
    int assists = 0;
    int eventKills = 0; // of creatures that a live event brings
    int abilityUsages = 0;
    int disconnects = 0;
};

struct Match {
    Meta::MatchType type{};
    std::string secret;
    std::string region;
    std::string id;
    MatchModifiers modificators{};
    int playersCount = 0; // humans
    int deltaTeamMMR = 0; // by how much the player's team is rated higher
    bool againstBots = false;
    int matchmakingTime = 0; // seconds
};

struct State {
    void HandleLatencyUpdate(int latency, int delay) {
        BattleAnalytics::SetLatency(static_cast<float>(latency + delay));
    }

    Counts counts;
    Match match;
    std::optional<PercentilesCalculator> fps;
    std::optional<PercentilesCalculator> latency;
    bool battleDisconnected = false;
};

const Engine::WorldLocal<State> state;

PercentilesCalculator* Get(std::optional<PercentilesCalculator>& calculator) {
    return calculator ? &*calculator : nullptr;
}

void AddMeasure(std::optional<PercentilesCalculator>& calculator, float value) {
    if (calculator)
        calculator->AddMeasure(static_cast<int>(std::lrint(value)));
}

template <class E>
std::string TextOf(E value) {
    return std::string(Engine::EnumName(value));
}

bool Contains(MatchModifiers set, MatchModifiers flag) {
    return (static_cast<int>(set) & static_cast<int>(flag)) != 0;
}

// "DanceFloor, HatKillConfirm", or "None".
std::string TextOf(MatchModifiers modifiers) {
    std::string text;
    for (const auto flag : {MatchModifiers::DanceFloor, MatchModifiers::EasterBunnies, MatchModifiers::HatKillConfirm})
        if (Contains(modifiers, flag))
            text += (text.empty() ? "" : ", ") + std::string(Engine::EnumName(flag));
    return text.empty() ? "None" : text;
}

MatchModifiers ModifiersOf(Data::EventId event) {
    const GameplayEventData* data = EventData::FindGameplayEvent(event);
    return data ? data->MatchModifiers() : MatchModifiers::None;
}

// Of a list of the match's result; null when the player isn't in it.
template <class T>
const T* FindPlayer(const std::vector<T>& list, const std::string& playerId) {
    const auto found = std::ranges::find(list, playerId, &T::playerId);
    return found == list.end() ? nullptr : &*found;
}

// What the player did with each of his loadouts, under its hero's name.
void AddPresetParams(AnalyticsEvent& event) {
    const Account& account = Account::Instance();
    const int count = static_cast<int>(account.Presets().size());
    float total = 0;
    for (int i = 0; i < count; ++i)
        total += PresetData::StatsOf(i).usageTime;
    for (int i = 0; i < count; ++i) {
        const std::string hero = RecordName(account.GetPresetHero(i));
        const PresetData::Stats& stats = PresetData::StatsOf(i);
        event.AddParams({{hero + "UsagePerc", total > 0 ? stats.usageTime / total * 100 : 0.0f},
                         {hero + "Starts", stats.starts},
                         {hero + "Kills", stats.kills},
                         {hero + "Deaths", stats.deaths}});
    }
}

void AddZombieParams(AnalyticsEvent& event, const Meta::MatchDoneEvent& match) {
    const Meta::ZombieMatchResults& results = match.zombieMatchResults;
    event.AddParams({{"completedWaves", results.completedWaves},
                     {"complitedWaveTime", results.completedWaveTime},
                     {"lastWavePercent", results.lastWavePercent},
                     {"playedMatches", Account::Instance().ZombieMatchesCount()},
                     {"Preset1primaryWeapon", PresetData::PrimaryWeapon()},
                     {"Preset1primaryAbility", PresetData::FirstAbility()}});
    const auto* player = FindPlayer(results.players, match.account.PlayerId());
    if (!player)
        return;
    int kills = 0;
    for (const auto& ofType : player->killsByZombieType)
        kills += ofType.kills;
    event.AddParams({{"lootCount", player->lootCount},
                     {"zombieKills", kills},
                     {"injures", player->injures},
                     {"cures", player->cures}});
}

void AddRatingParams(AnalyticsEvent& event, const Meta::MatchDoneEvent& match, bool isOnline) {
    const Meta::RatingMatchResults& results = match.ratingMatchResults;
    Counts& counts = state->counts;
    if (const auto* player = FindPlayer(results.players, match.account.PlayerId())) {
        counts.kills = player->kills;
        counts.deaths = player->deaths;
        counts.assists = player->assists; // of which a client isn't told before
    }
    event.AddHeroParams(true).AddParams({{"deltaTeamMMR", state->match.deltaTeamMMR},
                                         {"kills", counts.kills},
                                         {"deaths", counts.deaths},
                                         {"assists", counts.assists},
                                         {"againstBots", state->match.againstBots}});
    AddPresetParams(event);
    if (!isOnline)
        return;
    const auto* leader = FindPlayer(results.leaders, Account::Instance().PlayerId());
    event.AddParams({{"win", results.team == results.winners},
                     {"winnerTeam", TextOf(results.winners)},
                     {"gangScore", results.gangScore},
                     {"swatScore", results.swatScore},
                     {"deltaScore", std::abs(results.gangScore - results.swatScore)},
                     {"deltaMMR", match.ratingMatchRewards.ratingDelta},
                     {"leader", leader ? TextOf(leader->metric) : ""}});
}

void ReportResult(const Meta::MatchDoneEvent& match, bool proxy, bool isOnline, int squadmatesAmount,
                  const BattleAnalytics::Modules& modules) {
    const MatchModifiers modificators = ModifiersOf(match.eventId);
    AnalyticsEvent event = AnalyticsEvent::Create(AnalyticsEventName::MatchFinished);
    event.AddPercentileParams(Get(state->fps))
        .AddPercentileParams(Get(state->latency))
        .AddParams({{"matchTime", match.matchTime},
                    {"matchType", TextOf(match.matchType)},
                    {"modificator", TextOf(modificators)},
                    {"matchmakingSecret", match.secret},
                    {"matchRegion", state->match.region},
                    {"matchId", match.matchId},
                    {"playerQuantity", state->match.playersCount},
                    {"proxy", proxy},
                    {"isOnline", isOnline},
                    {"withFriends ", squadmatesAmount},
                    {"disconnectsCount", state->counts.disconnects}});
    if (Contains(state->match.modificators, MatchModifiers::EasterBunnies))
        event.AddParams({{"easterkills", state->counts.eventKills}});
    if (match.matchType == Meta::MatchType::Zombie) {
        AddZombieParams(event, match);
    } else if (match.matchType == Meta::MatchType::Rating) {
        AddRatingParams(event, match, isOnline);
        if (modificators == MatchModifiers::DanceFloor)
            GameEventHelper::CreateDanceMatchFinished(MatchDoneExtensions::GetPatchRewards(match)).Send();
    }
    event.AddParamsFromBattleModules(modules).Send();
}

} // namespace

void BattleAnalytics::Reset() {
    state->counts = {};
    state->battleDisconnected = false;
    PresetData::ClearPresetStats();
}

void BattleAnalytics::TrackKill() {
    ++state->counts.kills;
    ++PresetData::ActiveStats().kills;
}

void BattleAnalytics::TrackDeath() {
    ++state->counts.deaths;
    ++PresetData::ActiveStats().deaths;
}

void BattleAnalytics::TrackAssist() {
    ++state->counts.assists;
}

void BattleAnalytics::TrackEventKill() {
    ++state->counts.eventKills;
}

void BattleAnalytics::TrackAbilityUsage() {
    ++state->counts.abilityUsages;
}

int BattleAnalytics::KillsCount() {
    return state->counts.kills;
}

int BattleAnalytics::DeathsCount() {
    return state->counts.deaths;
}

int BattleAnalytics::DisconnectsCount() {
    return state->counts.disconnects;
}

void BattleAnalytics::SetMatchInfo(const MatchInfo& matchInfo) {
    const PlayerData* local = matchInfo.GetPlayerData(Account::Instance().PlayerId());
    if (!local && !LocalSettings::Instance().IsSpectator) {
        Engine::Log::Error("The player isn't in the document of match {0}", matchInfo.MatchId);
        return;
    }
    const TeamId team = LocalSettings::Instance().IsSpectator ? TeamId::GANG : local->Team;
    Match& match = state->match;
    match = {.type = matchInfo.matchType,
             .secret = matchInfo.Secret,
             .region = matchInfo.Region,
             .id = matchInfo.MatchId,
             .modificators = ModifiersOf(matchInfo.matchEventId),
             .againstBots = true,
             .matchmakingTime = match.matchmakingTime};
    for (const PlayerData& player : matchInfo.Players) {
        if (player.IsBot)
            continue;
        ++match.playersCount;
        match.deltaTeamMMR += player.Team == team ? player.Rating : -player.Rating;
        match.againstBots &= player.Team == team;
    }
    PresetData::SetupPresetsFromMatchInfo(matchInfo);
}

void BattleAnalytics::SetTraining() {
    state->match = {.type = Meta::MatchType::Training, .playersCount = 1, .againstBots = true};
}

void BattleAnalytics::ClearMatchInfo() {
    state->match = {};
    PresetData::ClearMatchInfoPresets();
}

void BattleAnalytics::SetMatchmakingTime(float seconds) {
    state->match.matchmakingTime = static_cast<int>(seconds);
}

static void InitFPSPercentiles() {
    state->fps.emplace("fps", 0, 60, 1, std::vector<float>{1, 5, 10, 20, 50, 80, 90, 95, 99, 99.99f});
}

void BattleAnalytics::MatchStarted(const LevelData* level, bool isOnline, int squadmatesAmount,
                                   const Modules& modules) {
    InitFPSPercentiles();
    state->latency.emplace("latency", 5000, 0, 50, std::vector<float>{50, 80, 90, 95, 99, 99.9f, 99.99f});
    const Match& match = state->match;
    const LocalSettings& settings = LocalSettings::Instance();
    AnalyticsEvent event = AnalyticsEvent::Create(AnalyticsEventName::MatchStarted);
    event.AddConnectTypeParams().AddParams({{"playerQuantity", match.playersCount},
                                            {"matchType", TextOf(match.type)},
                                            {"modificator", TextOf(match.modificators)},
                                            {"matchmakingSecret", match.secret},
                                            {"matchRegion", match.region},
                                            {"matchId", match.id},
                                            {"alternativeCarControls", Switches::CarButtons.IsOn()},
                                            {"isCustomUILayoutControls", settings.UiLayoutDataV2().isCustom},
                                            {"isOnline", isOnline},
                                            {"withFriends ", squadmatesAmount},
                                            {"matchmakingTime", match.matchmakingTime}});
    if (isOnline)
        event.AddNetworkWorldParams();
    if (level && level->missionType == MissionType::ZombieMode) {
        event.AddParams({{"playedMatches", Account::Instance().ZombieMatchesCount()}});
    } else {
        PresetData::ClearPresetStats();
        event.AddParams({{"againstBots", match.againstBots}, {"deltaTeamMMR", match.deltaTeamMMR}});
    }
    PresetData::UpdateFirstOrderPresetData(false);
    event.AddParamsFromBattleModules(modules).Send();
    Game::QORVManager::AddMetric(Game::QORVMetric::GameOnlineStarted1);
}

void BattleAnalytics::MatchFinished(const Meta::MatchDoneEvent& match, bool proxy, bool isOnline, int squadmatesAmount,
                                    const Modules& modules) {
    if (match.matchType != Meta::MatchType::Custom && match.matchType != Meta::MatchType::Tournament)
        ReportResult(match, proxy, isOnline, squadmatesAmount, modules);
    if (isOnline && match.matchType == Meta::MatchType::Rating)
        if (const int count = Account::Instance().MatchesCount(); count == 1 || count == 2)
            Game::QORVManager::AddMetric(count == 1 ? Game::QORVMetric::GameOnlineFinished1
                                                    : Game::QORVMetric::GameOnlineFinished2);
    ClearMatchInfo();
}

void BattleAnalytics::TrackBattleAttributes(int measurement, int remainingTime, bool isOnline) {
    constexpr int observedMatches = 3;
    if (Account::Instance().MatchesCount() > observedMatches)
        return;
    AnalyticsEvent::Create("BattlePerf")
        .AddConnectTypeParams()
        .AddPercentileParams(Get(state->fps))
        .AddPercentileParams(Get(state->latency))
        .AddParams({{"tickCounter", measurement}, {"remainingTime", remainingTime}, {"isOnline", isOnline}})
        .Send();
    const Counts& counts = state->counts;
    AnalyticsEvent::Create("InBattleStat")
        .AddConnectTypeParams()
        .AddHeroParams(false)
        .AddParams({{"tickCounter", measurement},
                    {"remainingTime", remainingTime},
                    {"playerQuantity", state->match.playersCount},
                    {"isOnline", isOnline},
                    {"disconnectQuantity", counts.disconnects},
                    {"killQuantity", counts.kills},
                    {"deathQuantity", counts.deaths},
                    {"abilityUseQuantity", counts.abilityUsages}})
        .Send();
}

void BattleAnalytics::TutorialEvent(Game::TutorialState tutorialState) {
    AnalyticsEvent event = AnalyticsEvent::Create(Engine::Format("Tutorial{0}", Engine::EnumName(tutorialState)));
    if (tutorialState == Game::TutorialState::Finish) {
        const Game::TutorialLogic* tutorial = Game::TutorialLogic::Current();
        event.AddParams({{"abilityUseQuantity", state->counts.abilityUsages},
                         {"isSkip", !tutorial || tutorial->State() != Game::TutorialState::Finish}});
        Game::QORVManager::AddMetric(Game::QORVMetric::FirstTimeTutorialFinish);
    } else if (tutorialState == Game::TutorialState::Start) {
        InitFPSPercentiles();
        Game::QORVManager::AddMetric(Game::QORVMetric::FirstTimeTutorialStart);
    }
    event.Send();
}

void BattleAnalytics::OnBattleConnect(bool proxy) {
    state->battleDisconnected = false;
    auto& onLatencyUpdate = NetworkEnviroment::Client().onLatencyUpdate;
    onLatencyUpdate.Remove(&*state, &State::HandleLatencyUpdate);
    onLatencyUpdate.Add(&*state, &State::HandleLatencyUpdate);
    AnalyticsEvent::Create("BattleConnect")
        .AddConnectTypeParams()
        .AddParams({{"proxy", proxy},
                    {"matchmakingSecret", state->match.secret},
                    {"matchId", state->match.id},
                    {"matchType", TextOf(state->match.type)}})
        .Send();
}

void BattleAnalytics::OnBattleDisconnected(std::string_view reason, std::string_view operation, bool proxy) {
    AnalyticsEvent::Create("BattleDisconnect")
        .AddConnectTypeParams()
        .AddPercentileParams(Get(state->latency))
        .AddParams({{"reason", reason},
                    {"operation", operation},
                    {"proxy", proxy},
                    {"matchmakingSecret", state->match.secret},
                    {"matchId", state->match.id},
                    {"matchType", TextOf(state->match.type)}})
        .Send();
    ++state->counts.disconnects;
    state->battleDisconnected = true;
}

bool BattleAnalytics::BattleDisconnected() {
    return state->battleDisconnected;
}

void BattleAnalytics::SetFPS(float fps) {
    AddMeasure(state->fps, fps);
}

void BattleAnalytics::SetLatency(float latency) {
    AddMeasure(state->latency, latency);
}

} // namespace Utils::Analitycs
