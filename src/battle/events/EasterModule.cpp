/*
 * Runs the Easter event: eggs are collected in battle, event hats multiply what they are worth,
 * and the result is awarded as patches. The module finds each player's best hat while the map
 * loads, chooses one logic by the level's mission type and passes the battle's later steps on to
 * it. The logic looks the hats up in the module's map, which it receives in Activate(), so
 * ProcessMapLoaded() has to come before those steps. For collected eggs the awards are worked out
 * on the server when the battle finishes.
 */
#include "battle/events/EasterModule.h"

#include "battle/BattlePlayer.h"
#include "battle/events/HatKillConfirmLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "bots/utility/AIContext.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using HatConfig = GameplayEventHatKillConfirmData::HatConfig;
using HatEntry = PlayerData::GameplayEventDataEntry;
using Vexnet::NetworkEnviroment;

REFLECT(Easter2021BattleLogic, Engine::Component)
REFLECT(Easter2021GeneralLogic::MatchParticipationBonusConfig, Engine::NoBase, FIELD(_patchIdParticipation),
        FIELD(_patchIdHatPremiumBonus), FIELD(_defeatPatchesAmountPercents), FIELD(_applyPremiumHatBonusOnDefeat))
REFLECT(Easter2021GeneralLogic, Easter2021BattleLogic, FIELD(_battleCollectibleItemTemplate),
        FIELD(_maxBattleCollectibleItemsAmount), FIELD(_matchParticipationConfig))
REFLECT(Easter2021BattleManagerModule, HatKillConfirmModule, FIELD(_generalLogic), FIELD(_battleRoyaleLogic))

namespace {

// Of the event's hats with one of these ids the one that earns most; null when none earns more than no hat.
template <class Ids>
const HatConfig* FindBestHat(const GameplayEventHatKillConfirmData& event, const Ids& ids) {
    // A hat has to beat 1, the worth of no hat, and then the best so far. As the comparison is
    // strict, the first of equals wins: 1, 1.5, 2 and 2 give the first 2. The result points into
    // the event's config and is valid only as long as that is.
    const HatConfig* best = nullptr;
    for (const Data::HatId id : ids)
        for (const HatConfig& config : event.EventHatsConfig())
            if (id.IsValidValue() && config.HatId() == id &&
                config.PickupScoreMultiplier() > (best ? best->PickupScoreMultiplier() : 1))
                best = &config;
    return best;
}

} // namespace

// The general logic uses the result without a null check. This rests on ProcessMapLoaded()
// choosing that logic only when the match has the event.
const GameplayEventHatKillConfirmData* Easter2021BattleLogic::EventConfig() const {
    return BattleManager::Instance()->MatchEventData.GetData<GameplayEventHatKillConfirmData>();
}

// Null means that no event hat of the player earns more than none. The map belongs to the module
// and is only pointed to here, so this mustn't be called before Activate().
const HatConfig* Easter2021BattleLogic::BestAccountHat(std::string_view playerId) const {
    const auto found = _playersBestEventAccountHatConfigs->find(playerId);
    return found == _playersBestEventAccountHatConfigs->end() ? nullptr : found->second;
}

// What the hat adds on top of the points, rounded down: multiplier 1.5 makes 7 of 5 points, a
// bonus of 2, while 1 point gives a bonus of 0.
int Easter2021BattleLogic::BonusOf(const HatConfig* hat, int points) {
    return hat ? static_cast<int>(hat->PickupScoreMultiplier() * static_cast<float>(points)) - points : 0;
}

void Easter2021GeneralLogic::SpawnEggs() {
    _eggs.Spawn(*_battleCollectibleItemTemplate, _maxBattleCollectibleItemsAmount,
                {this, &Easter2021GeneralLogic::GetPickupScoreAndMultiplier});
}

// Bots get the kill confirm logic as well, but with an empty hat id. Missing player data is only
// logged, and the player is still set up.
void Easter2021GeneralLogic::SpawnBattleObjects(const Players& players, const MatchInfo& match) {
    for (const auto& player : players) {
        if (!player->isBot && !match.GetPlayerData(player->id))
            Engine::Log::Error("Failed to get best easter2021 hat for {0} player: playerData is NULL", player->id);
        const HatConfig* hat = player->isBot ? nullptr : BestAccountHat(player->id);
        for (Character* avatar : player->avatars)
            if (auto* logic = avatar->AddLogic<CharacterLogic::HatAccountKillConfirmLogic>())
                logic->Setup(*EventConfig(), _eggs.Pool(), hat ? hat->HatId() : Data::HatId());
    }
    SpawnEggs();
}

// Clients only need the eggs; the logic on the avatars is added in SpawnBattleObjects().
void Easter2021GeneralLogic::ClientSpawnBattleObjects(const MatchInfo&) {
    SpawnEggs();
}

// Draws bots to the nearest egg, as a secondary aim.
void Easter2021GeneralLogic::ModifyAIContext(AI::AIContext& context) {
    context.secondaryObjectivePosition = _eggs.FindNearest(context.owner->WorldPosition());
}

// The collector's hat decides, not the owner's. Its own drop table replaces the default one, even
// if the default is disabled; without a hat the default table applies if it is enabled. An item or
// relation that has no score counts as 0.
BattleItemCollectInfo Easter2021GeneralLogic::GetPickupScoreAndMultiplier(Data::BattleCollectibleItemId id,
                                                                          const Character& owner,
                                                                          const Character& collector) const {
    const CharacterRelationsType relation = CharacterRelationsTypeExtension::GetRelationsType(&owner, &collector);
    const EventCollectibles::Drops& usual = EventConfig()->DefaultDropConfig();
    BattleItemCollectInfo info;
    if (const HatConfig* hat = BestAccountHat(collector.PlayerId())) {
        info.scoreMultiplier = hat->PickupScoreMultiplier();
        info.score = EventCollectibles::ScoreOf(hat->DropsConfig(), id, relation).value_or(0);
    } else if (usual.IsEnabled()) {
        info.score = EventCollectibles::ScoreOf(usual, id, relation).value_or(0);
    }
    // Rounded down: a score of 3 with multiplier 1.5 ends as 4.
    info.finalScore = static_cast<int>(info.scoreMultiplier * static_cast<float>(info.score));
    return info;
}

// The result is empty for bots, away from the server and when the player's share is below 1.
// Nothing is awarded here, so it can be called repeatedly, as FinishBattle() and the analytics do.
Easter2021GeneralLogic::Patches Easter2021GeneralLogic::CalculatePlayerPatches(const Player& player,
                                                                               TeamId winner) const {
    const MatchParticipationBonusConfig& rules = _matchParticipationConfig;
    const bool hasWon = player.teamId == winner;
    const int amount = _eggs.ShareOf(player.teamId, winner, rules._defeatPatchesAmountPercents);
    Patches patches;
    if (!NetworkEnviroment::IsServer() || player.isBot || amount < 1)
        return patches;
    patches[rules._patchIdParticipation] = amount;
    // The bonus is based on the share, not on all eggs: a share of 10 with multiplier 1.5 gives 10
    // and a bonus of 5. Players who haven't won get the bonus only if the config allows it.
    const int bonus = BonusOf(BestAccountHat(player.id), amount);
    if (bonus >= 1 && (hasWon || rules._applyPremiumHatBonusOnDefeat))
        patches[rules._patchIdHatPremiumBonus] = bonus;
    return patches;
}

// Only the gang and SWAT teams are rewarded; players of other teams are passed over.
void Easter2021GeneralLogic::FinishBattle(TeamId winner) {
    for (const auto& player : BattleManager::Instance()->GetPlayers())
        if (player->teamId == TeamId::GANG || player->teamId == TeamId::SWAT)
            for (const auto& [patch, count] : CalculatePlayerPatches(*player, winner))
                EventCollectibles::Award(*player, patch, count);
}

// The score is worked out anew from the same rules as the award, so the winner has to be known by
// now.
void Easter2021GeneralLogic::AddMatchStatsAnalyticsParams(const Player& player, Parameters& parameters) {
    parameters.Set("killsConfirmed", _eggs.Of(player).amount);
    parameters.Set("eventScore", EventCollectibles::EventScoreOf(
                                     CalculatePlayerPatches(player, BattleManager::Instance()->WinnerTeam)));
}

// The hats of all presets compete, and only the best one is stored, in the form that
// ProcessMapLoaded() reads back. Without the event, or with no hat that beats 1, the player stays
// as it is.
void Easter2021BattleManagerModule::ModifyPlayerWithoutMeta(MatchInfo& match, PlayerData& player) {
    const GameplayEventHatKillConfirmData* event = FindEvent(match, "Failed to modify match info without meta");
    std::vector<Data::HatId> hats;
    for (const PlayerData::Preset& preset : player.Presets)
        hats.emplace_back(preset.Hero.HatId);
    if (const HatConfig* best = event ? FindBestHat(*event, hats) : nullptr)
        player.GameplayEventData.push_back(
            {.Type = HatEntry::GameplayEventDataEntryType::Hat, .Id = best->HatId().Value()});
}

void Easter2021BattleManagerModule::ProcessMapLoaded(const MatchInfo& match) {
    const GameplayEventHatKillConfirmData* event = FindEvent(match, "Failed to setup player account hats");
    // Without the event the list is empty and the loop does nothing. The players are a temporary
    // copy, so nothing that is kept may point into them; the map copies the id and points into the
    // event's config.
    for (const PlayerData& player : event ? match.Players : std::vector<PlayerData>()) {
        std::vector<Data::HatId> hats;
        for (const HatEntry& entry : player.GameplayEventData)
            if (entry.Type == HatEntry::GameplayEventDataEntryType::Hat)
                hats.emplace_back(entry.Id);
        if (const HatConfig* best = FindBestHat(*event, hats))
            _playersBestEventAccountHatConfigs[player.PlayerId] = best;
    }
    if (event)
        ChooseLogic(match);
    // Without the event, with an unknown level or in a mission that has no logic, the base logic
    // steps in. The later steps can therefore use _currentLogic without a null check.
    if (!_currentLogic)
        _currentLogic = &GetSceneObject().AddComponent<Easter2021BattleLogic>();
    _currentLogic->Activate(_playersBestEventAccountHatConfigs);
}

// The three team and deathmatch style missions share the egg logic. Null for the others isn't an
// error, as ProcessMapLoaded() replaces it.
Easter2021BattleLogic* Easter2021BattleManagerModule::LogicFor(MissionType mission) const {
    switch (mission) {
    case MissionType::Deathmatch:
    case MissionType::Control:
    case MissionType::TeamDeathmatch:
        return _generalLogic;
    case MissionType::BattleRoyale:
        return _battleRoyaleLogic;
    default:
        return nullptr;
    }
}

// If the level isn't found, _currentLogic is left unchanged and the caller's fallback applies.
void Easter2021BattleManagerModule::ChooseLogic(const MatchInfo& match) {
    if (const LevelData* level = LevelIdExtensions::GetData(Data::LevelId(match.LevelId)))
        _currentLogic = LogicFor(level->missionType);
    else
        Engine::Log::Error("Failed to retrieve level data from matchInfo: matchId is {0}", match.MatchId);
}

void Easter2021BattleManagerModule::ProcessMatchLoadingFinished(const MatchInfo& match) {
    _currentLogic->ProcessMatchLoadingFinished(match);
}

void Easter2021BattleManagerModule::SpawnBattleObjects(const Players& players, const MatchInfo& match) {
    _currentLogic->SpawnBattleObjects(players, match);
    if (EventConfig())
        TrackHats(players);
}

void Easter2021BattleManagerModule::ClientSpawnBattleObjects(const MatchInfo& match) {
    _currentLogic->ClientSpawnBattleObjects(match);
}

void Easter2021BattleManagerModule::ModifyAIContext(AI::AIContext& context) {
    _currentLogic->ModifyAIContext(context);
}

// This covers the logic that awards at the end of the battle; the battle royale logic awards when
// the rules generate each match result.
void Easter2021BattleManagerModule::FinishBattle(TeamId winner) {
    if (NetworkEnviroment::IsServer())
        _currentLogic->FinishBattle(winner);
}

void Easter2021BattleManagerModule::AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                                               const std::vector<std::any>& additionalData) {
    if (eventName == AnalyticsEventName::MatchStats) {
        // The first entry has to hold exactly a const Player*; a pointer to a non-const Player
        // makes the cast throw.
        const Player& player = *std::any_cast<const Player*>(additionalData[0]);
        parameters.Set("hasEventHat", NameOfHat(BestWornHat(player)));
        _currentLogic->AddMatchStatsAnalyticsParams(player, parameters);
    } else if (eventName == AnalyticsEventName::MatchFinished) {
        parameters.Set("matchTime", NetworkEnviroment::Now().InWholeSeconds());
        // The flag passed to CountHats() separates the two figures: false for the event's hats in
        // general, true for the premium ones.
        AddTeams(parameters, "EventHats", [this](TeamId team) { return CountHats(team, false); });
        AddTeams(parameters, "PremiumEventHatsAmount", [this](TeamId team) { return CountHats(team, true); });
        _currentLogic->AddMatchFinishedAnalyticsParams(parameters);
    }
}

} // namespace Game
