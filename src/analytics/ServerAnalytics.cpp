#include "analytics/ServerAnalytics.h"

#include "analytics/AnalyticsManager.h"
#include "analytics/LogAggregator.h"
#include "analytics/PercentilesCalculator.h"
#include "analytics/RecordName.h"
#include "battle/BattleManagerModule.h"
#include "battle/BattlePlayer.h"
#include "battle/FairPlay.h"
#include "battle/loot/LootHelper.h"
#include "battle/loot/PlayerDropStorage.h"
#include "battle/rules/DeathmatchGameLogic.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/weapons/ModuleData.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/UserUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "meta/ServerTime.h"
#include "progression/PlayerProgressionConfig.h"
#include "session/DataConverters.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace Utils::Analitycs {

using namespace Game;
using Engine::Json, Vexnet::NetworkEnviroment;
using Player = BattleManager::Player;

namespace {

struct Report {
    std::unique_ptr<Log::LogAggregator> aggregator;
    ServerAnalytics::Receiver receiver;
    std::optional<Meta::MatchType> matchType;
    std::string matchId, region, sessionId;
    bool againstBots = false;
    std::optional<PercentilesCalculator> fps;
};
const Engine::WorldLocal<Report> report;

// What all records have, log lines too; in a session also which match it is.
void TellCommonFields() {
    if (!report->aggregator)
        return;
    Json fields = AnalyticsManager::CommonFields();
    if (!report->sessionId.empty())
        for (const auto& [key, value] :
             {std::pair("sessionId", report->sessionId), {"matchId", report->matchId}, {"region", report->region}})
            fields.Set(key, value);
    report->aggregator->SetCommonFields(std::move(fields));
}

template <class E>
Json NameOf(E value) {
    return Engine::EnumName(value);
}

void Set(Json& event, std::initializer_list<std::pair<std::string_view, Json>> parameters) {
    for (const auto& [key, value] : parameters)
        event.Set(key, value);
}

std::vector<Player*> Humans(const BattleManager& battle) {
    std::vector<Player*> humans;
    for (const auto& player : battle.GetPlayers())
        if (!player->isBot)
            humans.push_back(player.get());
    return humans;
}

void AddModules(Json& event, const BattleManager& battle, AnalyticsEventName name,
                const std::vector<std::any>& data = {}) {
    for (IBattleManagerModule* module : battle.ActiveModules())
        if (module)
            module->AddAnalyticsParams(name, event, data);
}

void AddLevel(Json& event, const BattleManager& battle) {
    const LevelData* level = battle.Level();
    Set(event, {{"missionType", NameOf(battle.MissionType())},
                {"levelId", RecordName(battle.LevelId())},
                {"sceneName", level ? level->sceneName : ""}});
}

Json MatchType() {
    return report->matchType ? NameOf(*report->matchType) : Json();
}

// The parameters with which both the start and the end of a match are told.
Json MatchParams(const BattleManager& battle) {
    const std::vector<Player*> humans = Humans(battle);
    int sum = 0, delta = 0;
    for (const Player* player : humans) {
        sum += player->rating;
        delta += player->teamId == TeamId::GANG ? player->rating : -player->rating;
    }
    Json event = Json::Object();
    event.Set("matchType", MatchType());
    AddLevel(event, battle);
    Set(event, {{"playersCount", static_cast<int>(humans.size())},
                {"botsCount", static_cast<int>(battle.GetPlayers().size() - humans.size())},
                {"averageMmr", humans.empty() ? 0.0 : static_cast<double>(sum) / static_cast<double>(humans.size())},
                {"mmrDelta", delta}});
    return event;
}

int LevelOf(const PlayerData::Ability& ability) {
    int level = 0;
    for (const PlayerData::Ability::Upgrade& upgrade : ability.Upgrades)
        level += upgrade.Level;
    return level;
}

void AddPreset(Json& event, const PlayerData::Preset& preset) {
    const auto weapon = [](const PlayerData::Weapon& data) {
        return RecordName(Data::WeaponId(data.Id));
    };
    const auto ability = [](const PlayerData::Ability& data) {
        return RecordName(Data::AbilityId(data.Id));
    };
    Set(event, {{"primaryWeapon", weapon(preset.PrimaryWeapon)},
                {"primaryWeaponLevel", preset.PrimaryWeapon.Level},
                {"secondaryWeapon", weapon(preset.SecondaryWeapon)},
                {"secondaryWeaponLevel", preset.SecondaryWeapon.Level},
                {"firstAbility", ability(preset.FirstAbility)},
                {"firstAbilityLevel", LevelOf(preset.FirstAbility)},
                {"secondAbility", ability(preset.SecondAbility)},
                {"secondAbilityLevel", LevelOf(preset.SecondAbility)},
                {"hero", RecordName(Data::HeroId(preset.Hero.Id))},
                {"heroLevel", preset.Hero.Level}});
}

// By the slots in which they sit, from 1.
void AddWeaponModules(Json& event, const PlayerData::Weapon& weapon, const std::string& name) {
    std::array<const ModuleData*, 3> slots{};
    for (const std::uint16_t id : weapon.ModulesIds)
        if (const ModuleData* module = ModuleIdExtensions::GetData(Data::ModuleId(id));
            module && static_cast<std::size_t>(module->slotIndex) < slots.size())
            slots[static_cast<std::size_t>(module->slotIndex)] = module;
    for (std::size_t i = 0; i < slots.size(); ++i)
        if (slots[i]) {
            const std::string key = name + std::to_string(i + 1);
            Set(event, {{key, RecordName(slots[i]->ModuleId())}, {key + "Rarity", NameOf(slots[i]->rarity)}});
        }
}

void AddLooks(Json& event, const PlayerData::Preset& preset) {
    for (std::size_t i = 0; i < preset.Hero.Talents.size(); ++i)
        event.Set("heroTalent" + std::to_string(i), preset.Hero.Talents[i]);
    Set(event, {{"primaryWeaponSkin", RecordName(Data::WeaponSkinId(preset.PrimaryWeapon.SkinId))},
                {"secondaryWeaponSkin", RecordName(Data::WeaponSkinId(preset.SecondaryWeapon.SkinId))},
                {"isPrimaryCollectionWeapon", preset.PrimaryWeapon.CollectibleId != 0},
                {"isSecondaryCollectionWeapon", preset.SecondaryWeapon.CollectibleId != 0},
                {"heroOutfit", RecordName(Data::HeroSkinId(preset.Hero.SkinId))},
                {"heroHat", RecordName(Data::HatId(preset.Hero.HatId))}});
}

void SendPresets(const Player& player, bool hasWon) {
    for (std::size_t i = 0; i < player.presets.size(); ++i) {
        const PlayerData::Preset preset = DataConverters::ToPlayerDataPreset(player.presets[i]);
        Json event = Json::Object();
        AddPreset(event, preset);
        AddWeaponModules(event, preset.PrimaryWeapon, "primaryWeaponModule");
        AddWeaponModules(event, preset.SecondaryWeapon, "secondaryWeaponModule");
        AddLooks(event, preset);
        const float usage = player.InGameDuration > 0 ? player.presets[i].usageTime / player.InGameDuration * 100 : 0;
        Set(event, {{"playerId", player.id},
                    {"matchId", report->matchId},
                    {"matchType", MatchType()},
                    {"mmr", player.rating},
                    {"win", hasWon},
                    {"presetNumber", static_cast<int>(i) + 1},
                    {"usagePerc", usage}});
        report->receiver("PresetConfiguration", event);
    }
}

// What the teams have come to.
struct TeamTotals {
    int score = 0, moneyCaseScore = 0, kills = 0;
};

struct Result {
    explicit Result(const BattleManager& battle) : battle(battle) {
        const AbstractGameLogic& rules = *battle.GameLogic();
        gang.score = rules.HasScores() ? rules.GetTeamScore(TeamId::GANG) : 0;
        swat.score = rules.HasScores() ? rules.GetTeamScore(TeamId::SWAT) : 0;
        for (const auto& player : battle.GetPlayers())
            for (const Player::Stats& life : player->stats)
                if (player->teamId == TeamId::GANG || player->teamId == TeamId::SWAT)
                    Of(player->teamId).moneyCaseScore += life.MoneyCaseScore;
    }
    // Whoever belongs to neither stands on the second one's side.
    TeamTotals& Of(TeamId team) { return team == TeamId::GANG ? gang : swat; }
    TeamTotals& Against(TeamId team) { return team == TeamId::GANG ? swat : gang; }

    const BattleManager& battle;
    TeamTotals gang, swat;
    int goneCount = 0;
};

Json StatsOf(Player& player, bool isGone, Result& result) {
    const BattleManager& battle = result.battle;
    const TeamTotals &ally = result.Of(player.teamId), &enemy = result.Against(player.teamId);
    const Player::FinalStats& final = player.finalStats;
    Json event = Json::Object();
    AddLevel(event, battle);
    Set(event, {{"botsCount", static_cast<int>(battle.GetPlayers().size() - Humans(battle).size())},
                {"playerId", player.id},
                {"isGone", isGone},
                {"reconnectsCount", player.ReconnectsCount},
                {"gameDuration", NetworkEnviroment::Now().InMilliseconds()},
                {"inGameDuration", player.InGameDuration},
                {"mmr", player.rating},
                {"level", PlayerProgressionConfig::Instance().GetLevel(player.experience)},
                {"win", player.teamId == battle.WinnerTeam},
                {"winnerTeam", NameOf(battle.WinnerTeam)},
                {"allyScore", ally.score},
                {"enemyScore", enemy.score},
                {"deltaScore", std::abs(ally.score - enemy.score)},
                {"allyMoneyCaseScore", ally.moneyCaseScore},
                {"enemyMoneyCaseScore", enemy.moneyCaseScore},
                {"deltaMoneyCaseScore", ally.moneyCaseScore - enemy.moneyCaseScore},
                {"kills", final.kills},
                {"deaths", final.deaths},
                {"assists", final.assists},
                {"kdDelta", final.kills - final.deaths},
                {"presetChangesCount", final.presetChangesCount}});
    AddPreset(event, final.preset ? *final.preset : PlayerData::Preset());
    Set(event, {{"againstBots", report->againstBots},
                {"timeGone", player.LastDisconnectTime ? player.LastDisconnectTime->InMilliseconds() : -1}});
    if (const auto* deathmatch = dynamic_cast<const DeathmatchGameLogic*>(battle.GameLogic()))
        event.Set("penaltyCount", deathmatch->Stats->GetPlayerPenaltySum(player));
    if (const auto* zombies = dynamic_cast<const ZombieModeGameLogic*>(battle.GameLogic())) {
        const Loot::PlayerDropStorage* loot = zombies->LootManager()->GetPlayerDropStorage(player.id);
        Set(event, {{"completedFloor", zombies->CurrentWaveIndex()},
                    {"lootPercentage", loot ? loot->PercentageOfSelectedLoot() : 0}});
    }
    const BotDetectionReport bot(player);
    const AFKDetectionReport afk(player);
    bot.AddStats(event);
    afk.AddStats(event);
    event.Set("fairPlay_result", FairPlayAnalizer::CheckReportsForFairPlay(bot, afk));
    AddModules(event, battle, AnalyticsEventName::MatchStats, {static_cast<const Player*>(&player)});
    return event;
}

void AddMoneyCase(Json& event, const DeathmatchGameLogic::DeathmatchStats& stats) {
    Set(event, {{"timeSinceLeaderChange", stats.TimeSinceLeaderChange()},
                {"timeSinceBagTeamOwnerChange", stats.TimeSinceMoneyCaseTeamOwnerChange()},
                {"timeSinceBagOwnerChange", stats.TimeSinceMoneyCaseOwnerChange()},
                {"bagTeamOwnershipChangeCount", stats.moneyCaseTeamOwnershipChangeCount},
                {"bagOwnershipChangeCount", stats.moneyCaseOwnershipChangeCount},
                {"bagLostCount", stats.moneyCaseLostCount},
                {"bagRespawnsCount", stats.moneyCaseRespawnsCount},
                {"bagFirstPickupTeam", NameOf(stats.moneyCaseFirstPickupTeam)},
                {"bagFirstTickTeam", NameOf(stats.moneyCaseFirstTickTeam)}});
}

void SendResult(Result& result) {
    Json event = MatchParams(result.battle);
    const TeamTotals &gang = result.gang, &swat = result.swat;
    Set(event, {{"winnerTeam", NameOf(result.battle.WinnerTeam)},
                {"gangScore", gang.score},
                {"swatScore", swat.score},
                {"gangKills", gang.kills},
                {"swatKills", swat.kills},
                {"deltaScore", std::abs(gang.score - swat.score)},
                {"swatMoneyCaseScore", swat.moneyCaseScore},
                {"gangMoneyCaseScore", gang.moneyCaseScore},
                {"deltaMoneyCaseScore", std::abs(gang.moneyCaseScore - swat.moneyCaseScore)},
                {"againstBots", report->againstBots},
                {"goneCount", result.goneCount}});
    if (const auto* deathmatch = dynamic_cast<const DeathmatchGameLogic*>(result.battle.GameLogic()))
        AddMoneyCase(event, *deathmatch->Stats);
    AddModules(event, result.battle, AnalyticsEventName::MatchFinished);
    if (report->fps)
        report->fps->FillParams(event);
    report->receiver("MatchFinished", event);
}

} // namespace

void ServerAnalytics::Init(Receiver receiver) {
    if (report->receiver)
        return;
    if (const Log::AwsConfig config = Log::AwsConfig::FromEnvironment(); !receiver && !config.address.empty()) {
        report->aggregator =
            std::make_unique<Log::LogAggregator>(config, UserUtils::DeviceId(), Log::LogAggregator::Mode::All);
        TellCommonFields();
        receiver = [](std::string_view name, const Json& event) {
            report->aggregator->HandleAnalyticEvent(name, event);
        };
    }
    report->receiver = std::move(receiver);
}

void ServerAnalytics::Stop() {
    report->receiver = {};
    report->aggregator.reset();
}

void ServerAnalytics::SetMatchInfo(const MatchInfo& info) {
    const auto isAlone = [&](TeamId team) {
        return std::ranges::all_of(info.Players,
                                   [team](const PlayerData& player) { return player.Team == team || player.IsBot; });
    };
    report->matchType = info.matchType;
    report->matchId = info.MatchId;
    report->againstBots = info.matchType == Meta::MatchType::Zombie || isAlone(TeamId::GANG) || isAlone(TeamId::SWAT);
    report->region = info.Region;
}

void ServerAnalytics::SetFPS(float fps) {
    if (report->fps && fps > 0) // none is measured yet at the start
        report->fps->AddMeasure(static_cast<int>(std::lrint(fps)));
}

void ServerAnalytics::OnMatchStart(const BattleManager& battle) {
    if (!report->receiver)
        return;
    report->sessionId = Engine::Format("{0}-{1}", UserUtils::DeviceId(), Meta::ServerTime::UtcNowTimestamp());
    TellCommonFields();
    report->fps.emplace("fps", 0, 60, 1, std::vector<float>{1, 5, 10, 20, 50, 80, 90, 95, 99, 99.99f});
    Json event = MatchParams(battle);
    event.Set("againstBots", report->againstBots);
    AddModules(event, battle, AnalyticsEventName::MatchStarted, {battle.GetPlayers()});
    NetworkEnviroment::World().FillAnalyticsData(event);
    report->receiver("MatchStarted", event);
}

// Who is gone has a bot that plays on, and his kills no longer count for the team.
void ServerAnalytics::OnMatchFinish(const BattleManager& battle) {
    if (!report->receiver)
        return;
    Result result(battle);
    const std::vector<Player*> humans = Humans(battle);
    for (Player* player : humans) {
        const bool isGone = !player->HasLine();
        if (isGone) {
            ++result.goneCount;
        } else {
            player->CalculateFinalStats(battle.MissionType() == MissionType::ZombieMode);
            if (player->teamId == TeamId::GANG || player->teamId == TeamId::SWAT)
                result.Of(player->teamId).kills += player->finalStats.kills;
        }
        report->receiver("MatchStats", StatsOf(*player, isGone, result));
    }
    SendResult(result);
    using enum Meta::MatchType;
    if (report->matchType == Rating || report->matchType == Custom || report->matchType == Tournament)
        for (const Player* player : humans)
            SendPresets(*player, player->teamId == battle.WinnerTeam);
    report->sessionId.clear();
    TellCommonFields();
}

void ServerAnalytics::OnZombieWaveCleared(int wave, Game::GameTime completionTime, Data::ZombieQuestId questId,
                                          bool isQuestComplete) {
    if (!report->receiver || !NetworkEnviroment::IsServer())
        return;
    Json event = Json::Object();
    Set(event, {{"wave", wave + 1},
                {"time", completionTime.InWholeSeconds()},
                {"zombieQuestId", RecordName(questId)},
                {"isQuestComplete", isQuestComplete}});
    report->receiver("ZombieWaveCleared", event);
}

} // namespace Utils::Analitycs
