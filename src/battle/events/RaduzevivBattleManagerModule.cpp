#include "battle/events/RaduzevivBattleManagerModule.h"

#include "battle/BattlePlayer.h"
#include "battle/events/HatKillConfirmLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "bots/utility/AIContext.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "core/startup/LaunchParams.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/RandomUtils.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(RaduzevivBattleManagerModule::MatchParticipationBonusConfig, Engine::NoBase, FIELD(_patchIdParticipationZero),
        FIELD(_patchIdParticipation), FIELD(_patchIdHatPremiumBonus), FIELD(_defeatPatchesAmountPercents),
        FIELD(_applyPremiumHatBonusOnDefeat))
REFLECT(RaduzevivBattleManagerModule, HatKillConfirmModule, FIELD(_battleCollectibleItemTemplate),
        FIELD(_maxBattleCollectibleItemsAmount), FIELD(_matchParticipationConfig))

void RaduzevivBattleManagerModule::ModifyPlayerWithoutMeta(MatchInfo& match, PlayerData& player) {
    if (!LaunchParams::WithoutMeta())
        return;
    const GameplayEventHatKillConfirmData* event = FindEvent(match, "Failed to modify match info without meta");
    const bool isInTeam = player.Team == TeamId::GANG || player.Team == TeamId::SWAT;
    if (event && player.IsBot && isInTeam && !event->EventHatsConfig().empty())
        for (PlayerData::Preset& preset : player.Presets)
            preset.Hero.HatId = Utils::RandomUtils::PickRandom(event->EventHatsConfig()).HatId().Value();
}

void RaduzevivBattleManagerModule::SpawnPumpkins() {
    _pumpkins.Spawn(*_battleCollectibleItemTemplate, _maxBattleCollectibleItemsAmount,
                    {this, &RaduzevivBattleManagerModule::GetPickupScoreAndMultiplier});
}

void RaduzevivBattleManagerModule::SpawnBattleObjects(const Players& players, const MatchInfo& match) {
    const GameplayEventHatKillConfirmData* event = FindEvent(match, "Failed spawn battle objects");
    if (!event)
        return;
    for (const auto& player : players)
        for (Character* character : player->avatars)
            if (auto* logic = character->AddLogic<CharacterLogic::HatEquippedKillConfirmLogic>())
                logic->Setup(*event, _pumpkins.Pool());
    TrackHats(players);
    SpawnPumpkins();
}

void RaduzevivBattleManagerModule::ClientSpawnBattleObjects(const MatchInfo&) {
    if (EventConfig())
        SpawnPumpkins();
}

BattleItemCollectInfo RaduzevivBattleManagerModule::GetPickupScoreAndMultiplier(Data::BattleCollectibleItemId id,
                                                                                const Character& owner,
                                                                                const Character& collector) const {
    BattleItemCollectInfo info;
    const GameplayEventHatKillConfirmData* event = EventConfig();
    if (!event)
        return info;
    const CharacterRelationsType relation = CharacterRelationsTypeExtension::GetRelationsType(&owner, &collector);
    const Data::HatId hat = collector.battleLogic->spawnData.hero.hatId;
    if (event->DefaultDropConfig().IsEnabled())
        info.score = EventCollectibles::ScoreOf(event->DefaultDropConfig(), id, relation).value_or(0);
    for (const HatConfig& config : event->EventHatsConfig()) {
        if (config.HatId() == hat)
            info.scoreMultiplier = config.PickupScoreMultiplier();
        info.score = EventCollectibles::ScoreOf(config.DropsConfig(), id, relation).value_or(info.score);
    }
    info.finalScore = static_cast<int>(info.scoreMultiplier * static_cast<float>(info.score));
    return info;
}

void RaduzevivBattleManagerModule::ModifyAIContext(AI::AIContext& context) {
    context.secondaryObjectivePosition = _pumpkins.FindNearest(context.owner->WorldPosition());
}

RaduzevivBattleManagerModule::Patches RaduzevivBattleManagerModule::CalculatePlayerPatches(const Player& player,
                                                                                           TeamId winner) const {
    if (!NetworkEnviroment::IsServer() || (player.teamId != TeamId::GANG && player.teamId != TeamId::SWAT))
        return {};
    const MatchParticipationBonusConfig& rules = _matchParticipationConfig;
    const bool hasWon = player.teamId == winner;
    const int count = _pumpkins.ShareOf(player.teamId, winner, rules._defeatPatchesAmountPercents);
    const HatConfig* hat = BestWornHat(player);
    if (!hat || count < 1)
        return {{rules._patchIdParticipationZero, 1}};
    Patches patches{{rules._patchIdParticipation, count}};
    const int bonus = static_cast<int>((hat->PickupScoreMultiplier() - 1) * static_cast<float>(count));
    if (hat->IsPremium() && bonus >= 1 && (hasWon || rules._applyPremiumHatBonusOnDefeat))
        patches[rules._patchIdHatPremiumBonus] = bonus;
    return patches;
}

void RaduzevivBattleManagerModule::FinishBattle(TeamId winner) {
    if (EventConfig())
        for (const auto& player : BattleManager::Instance()->GetPlayers())
            for (const auto& [patch, count] : CalculatePlayerPatches(*player, winner))
                EventCollectibles::Award(*player, patch, count);
}

void RaduzevivBattleManagerModule::AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                                              const std::vector<std::any>& additionalData) {
    const bool isCounted = NetworkEnviroment::IsServer();
    if (eventName == AnalyticsEventName::MatchStats) {
        const Player& player = *std::any_cast<const Player*>(additionalData[0]);
        parameters.Set("hasPumpkin", NameOfHat(isCounted ? BestWornHat(player) : nullptr));
        parameters.Set("killsConfirmed", isCounted ? _pumpkins.Of(player).amount : 0);
        parameters.Set("eventScore", EventCollectibles::EventScoreOf(
                                         CalculatePlayerPatches(player, BattleManager::Instance()->WinnerTeam)));
    } else if (eventName == AnalyticsEventName::MatchFinished) {
        const auto add = [&](std::string_view name, auto count) {
            AddTeams(parameters, name, [=](TeamId team) { return isCounted ? count(team) : 0; });
        };
        add("EventScore", [this](TeamId team) { return _pumpkins.Of(team).flatScores; });
        add("Pumpkin", [this](TeamId team) { return CountHats(team, false); });
        add("PremiumPumpkinsAmount", [this](TeamId team) { return CountHats(team, true); });
        add("KillConfirmed", [this](TeamId team) { return _pumpkins.Of(team).amount; });
        parameters.Set("matchTime", NetworkEnviroment::Now().InWholeSeconds());
    }
}

} // namespace Game
