/*
 * Runs a match event in which picking up dropped items earns points for the team.
 * SpawnBattleObjects looks up the event data, gives each avatar a drop logic and fills a pool of
 * inactive items; clients create their own copies. During the battle ProcessPickup stores what
 * pickups were worth per player, and RecordEventHat stores the event hats worn. The first call of
 * FinishedData turns both stores into one cached result, from which FinishBattle credits patches
 * on the server and the analytics take their numbers. Pickups after that call no longer count.
 */
#include "battle/events/RaduzevivModule.h"

#include "analytics/AnalyticsEvent.h"
#include "battle/BattleEntity.h"
#include "battle/BattleHistory.h"
#include "battle/BattlePlayer.h"
#include "battle/events/HatKillConfirmLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "bots/utility/AIContext.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"
#include "core/startup/LaunchParams.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"
#include "progression/EventData.h"

#include <algorithm>

namespace Game {

using HatConfig = GameplayEventHatKillConfirmData::HatConfig;
using Drops = GameplayEventHatKillConfirmData::GameModeDropsModificaticationConfig;
using Vexnet::NetworkEnviroment;

REFLECT(RaduzevivBattleManagerModule::MatchParticipationBonusConfig, Engine::NoBase, FIELD(_patchIdParticipationZero),
        FIELD(_patchIdParticipation), FIELD(_patchIdHatPremiumBonus), FIELD(_defeatPatchesAmountPercents),
        FIELD(_applyPremiumHatBonusOnDefeat))
REFLECT(RaduzevivBattleManagerModule, BattleManagerModuleBehaviour, FIELD(_battleCollectibleItemTemplate),
        FIELD(_maxBattleCollectibleItemsAmount), FIELD(_matchParticipationConfig))

namespace {

bool IsInTeam(TeamId team) {
    return team == TeamId::GANG || team == TeamId::SWAT;
}

// What this collectible is worth to one who stands so to whoever dropped it.
std::optional<int> ScoreOf(const Drops& drops, Data::BattleCollectibleItemId id, CharacterRelationsType relation) {
    // Picking up one's own drop counts the same as picking up an ally's.
    const bool isOwn = relation == CharacterRelationsType::Self || relation == CharacterRelationsType::Ally;
    // The id has to match as well as the relation, so an item that this config does not name for
    // that side gives no score.
    if (isOwn && drops.AllyDropData().CollectibleItemId() == id)
        return drops.AllyDropData().PickupScore();
    if (relation == CharacterRelationsType::Enemy && drops.EnemyDropData().CollectibleItemId() == id)
        return drops.EnemyDropData().PickupScore();
    // Nothing is not the same as 0: on nothing the caller keeps the score it had, while a
    // configured 0 replaces it.
    return std::nullopt;
}

} // namespace

// The cast gives null both when no event is found and when the event is of another type, so one
// null check in the callers covers both cases.
const GameplayEventHatKillConfirmData* RaduzevivBattleManagerModule::FindEvent(const MatchInfo& match) {
    return dynamic_cast<const GameplayEventHatKillConfirmData*>(EventData::FindGameplayEvent(match.matchEventId));
}

// Acts only when the game is launched without meta, and then changes nothing but the hats of bots
// in the two playing teams.
void RaduzevivBattleManagerModule::ModifyPlayerWithoutMeta(MatchInfo& match, PlayerData& player) {
    if (!LaunchParams::WithoutMeta())
        return;
    const GameplayEventHatKillConfirmData* event = FindEvent(match);
    if (!event) {
        Engine::Log::Error("Failed to modify match info without meta: no gameplay data of valid type found");
        return;
    }
    // The check for an empty list comes first because a hat is picked from it below. The draw is
    // made anew for each preset, so one bot may wear different hats in different presets.
    if (player.IsBot && IsInTeam(player.Team) && !event->EventHatsConfig().empty())
        for (PlayerData::Preset& preset : player.Presets)
            preset.Hero.HatId = Utils::RandomUtils::PickRandom(event->EventHatsConfig()).HatId().Value();
}

BattleCollectibleItem& RaduzevivBattleManagerModule::SpawnItem() const {
    Engine::SceneObject& itemTemplate = _battleCollectibleItemTemplate->GetSceneObject();
    Engine::SceneObject& object = Engine::Instantiate(itemTemplate);
    NetworkEnviroment::World().SpawnObject(object, &itemTemplate, "");
    // Items start inactive, which also keeps them out of the bots' choice in ModifyAIContext until
    // something activates them.
    object.SetActive(false);
    return *object.GetComponent<BattleCollectibleItem>();
}

void RaduzevivBattleManagerModule::SpawnBattleObjects(const Players& players, const MatchInfo& match) {
    _eventConfig = FindEvent(match);
    // Without event data neither logics nor items are made. _eventConfig stays null, and
    // FinishedData later checks for that and gives an empty result.
    if (!_eventConfig) {
        Engine::Log::Error("Failed spawn battle objects: no gameplay data of valid type found");
        return;
    }
    for (const auto& player : players)
        for (Character* character : player->avatars) {
            auto& logic = character->GetSceneObject().AddComponent<CharacterLogic::HatKillConfirmLogic>();
            // On the first spawn the pool is still empty at this point; the loop further down
            // fills it.
            logic.Setup(*_eventConfig, _collectibleItemsPool, CharacterLogic::HatKillConfirmLogic::Rule::EquippedHat);
            character->AddLogic(logic);
            // A hat is noted for the avatar that is active at the start and again at each revival,
            // so a player who comes back as another avatar adds that one's hat as well. Avatars
            // that never come into play add nothing.
            character->Health()->onRevive.Add(this, [this, character] { RecordEventHat(*character); });
            if (character == player->ActiveAvatar())
                RecordEventHat(*character);
        }
    for (int i = 0; i < _maxBattleCollectibleItemsAmount; ++i) {
        BattleCollectibleItem& item = SpawnItem();
        // The pickup handler is attached on this side alone. The items made in
        // ClientSpawnBattleObjects get none, so a client that runs only that method collects no
        // scores.
        item.OnCollected.Add(this, [this](BattleCollectibleItem& collected, Character& collector) {
            ProcessPickup(collected, collector);
        });
        _collectibleItemsPool.Add(item);
    }
}

// Makes as many items as SpawnBattleObjects does, from the same template, but leaves them out of
// the pool. Without event data it makes none and logs nothing.
void RaduzevivBattleManagerModule::ClientSpawnBattleObjects(const MatchInfo& match) {
    _eventConfig = FindEvent(match);
    for (int i = 0; _eventConfig && i < _maxBattleCollectibleItemsAmount; ++i)
        SpawnItem();
}

// Needs _eventConfig to be set; both callers are reached only after SpawnBattleObjects has checked
// it. Hats that are not part of the event are passed over, and the set swallows repeats, so
// reviving with the same hat changes nothing.
void RaduzevivBattleManagerModule::RecordEventHat(const Character& character) {
    const Data::HatId hat = character.battleLogic->spawnData.hero.hatId;
    if (std::ranges::any_of(_eventConfig->EventHatsConfig(),
                            [hat](const HatConfig& config) { return config.HatId() == hat; }))
        _playerEventHatSpawns[character.Player].insert(hat);
}

void RaduzevivBattleManagerModule::ProcessPickup(const BattleCollectibleItem& item, Character& collector) {
    const BattleCollectibleItem::SyncData& data = item.syncData;
    // The log entry is told whether this is the first pickup of the battle, so it has to be built
    // before the flag is set below. The flag is set even when there is no tracker.
    if (BattleTracker* tracker = BattleManager::Instance()->Tracker())
        tracker->LogEntry(std::make_shared<LogEntry::ItemCollectLogEntry>(
            &collector, data.activeCollectibleId, data.ownerCharacter.Get(), !_wasFirstBattleCollectibleItemCollected));
    _wasFirstBattleCollectibleItemCollected = true;
    // Without the character who dropped the item there is no relation to judge, and without a
    // player nobody to credit. Such a pickup is logged but earns nothing.
    if (data.ownerCharacter && collector.Player)
        _collectInfo[collector.Player].push_back(
            GetPickupScoreAndMultiplier(data.activeCollectibleId, *data.ownerCharacter, collector));
}

RaduzevivBattleManagerModule::BattleItemCollectInfo
RaduzevivBattleManagerModule::GetPickupScoreAndMultiplier(Data::BattleCollectibleItemId id, const Character& owner,
                                                          const Character& collector) const {
    BattleItemCollectInfo info;
    // The result is then a score of 0 with a multiplier of 1.
    if (!_eventConfig)
        return info;
    const CharacterRelationsType relation = CharacterRelationsTypeExtension::GetRelationsType(&owner, &collector);
    const Data::HatId hat = collector.battleLogic->spawnData.hero.hatId;
    if (_eventConfig->DefaultDropConfig().IsEnabled())
        info.score = ScoreOf(_eventConfig->DefaultDropConfig(), id, relation).value_or(0);
    // The drops of each event hat are looked at, not just those of the hat the collector wears;
    // the last config that knows the item for this relation sets the score, ahead of the default
    // drops. The multiplier, in contrast, comes only from the collector's own hat and stays 1
    // without one.
    for (const HatConfig& config : _eventConfig->EventHatsConfig()) {
        if (config.HatId() == hat)
            info.scoreMultiplier = config.PickupScoreMultiplier();
        info.score = ScoreOf(config.DropsConfig(), id, relation).value_or(info.score);
    }
    // The cast cuts off the fraction: a score of 3 with a multiplier of 1.5 gives 4.5 and so a
    // final score of 4.
    info.finalScore = static_cast<int>(info.scoreMultiplier * static_cast<float>(info.score));
    return info;
}

void RaduzevivBattleManagerModule::ModifyAIContext(AI::AIContext& context) {
    // The old target is cleared first, so a bot does not keep walking to an item that is gone when
    // no active one is left.
    context.secondaryObjectivePosition.reset();
    const Engine::Vector3& own = context.owner->GetTransform().Position();
    for (const BattleCollectibleItem* item : _collectibleItemsPool.Items()) {
        const Engine::Vector3& place = item->GetTransform().Position();
        // Keeps the nearest active item. Squared distances give the same order as real ones and
        // spare the square root. On a tie the earlier item stays.
        if (item->IsActive() &&
            (!context.secondaryObjectivePosition ||
             (place - own).SqrMagnitude() < (*context.secondaryObjectivePosition - own).SqrMagnitude()))
            context.secondaryObjectivePosition = place;
    }
}

const RaduzevivBattleManagerModule::MatchFinishedData& RaduzevivBattleManagerModule::FinishedData(TeamId winner) {
    // The first call settles the result, including the winner; a different winner passed later has
    // no effect.
    if (_matchFinishedData)
        return *_matchFinishedData;
    // The cache is filled before the checks below, so the empty result of a client or of a match
    // without the event is kept too.
    MatchFinishedData& data = _matchFinishedData.emplace();
    if (!NetworkEnviroment::IsServer() || !_eventConfig)
        return data;
    const auto& players = BattleManager::Instance()->GetPlayers();
    for (const auto& player : players) {
        if (!IsInTeam(player->teamId))
            continue;
        PlayerEndgameStats& stats = data.playersEndgameStats[player.get()];
        // Indexing adds an empty list for a player without pickups, who still gets stats with
        // zeros. The flat score is summed here, so the collector's hat multiplier does not raise
        // the team total.
        for (const BattleItemCollectInfo& pickup : _collectInfo[player.get()]) {
            ++stats.pumpkinsPickupsAmount;
            stats.pumpkinsPickupFlatScores += pickup.score;
        }
        data.teamPickupsAmount[player->teamId] += stats.pumpkinsPickupsAmount;
        data.teamPickupScores[player->teamId] += stats.pumpkinsPickupFlatScores;
    }
    // This needs a second pass: patches depend on the score of the whole team, which is complete
    // only after the loop above has seen its last player.
    for (auto& [player, stats] : data.playersEndgameStats) {
        stats.bestHatConfig = BestHat(*player);
        stats.patchesReceived =
            CalculatePlayerPatches(*player, stats.bestHatConfig, winner, data.teamPickupScores[player->teamId]);
    }
    return data;
}

// Gives the hat with the highest multiplier among those the player wore during the battle, or null
// if he wore none of the event. On equal multipliers the one listed first wins, and a hat whose
// multiplier is not above 0 is not chosen.
const HatConfig* RaduzevivBattleManagerModule::BestHat(const Player& player) const {
    const auto worn = _playerEventHatSpawns.find(&player);
    const HatConfig* best = nullptr;
    if (worn != _playerEventHatSpawns.end())
        for (const HatConfig& config : _eventConfig->EventHatsConfig())
            if (worn->second.contains(config.HatId()) &&
                config.PickupScoreMultiplier() > (best ? best->PickupScoreMultiplier() : 0))
                best = &config;
    return best;
}

std::map<Data::PatchId, int> RaduzevivBattleManagerModule::CalculatePlayerPatches(const Player& player,
                                                                                  const HatConfig* hat, TeamId winner,
                                                                                  int teamScore) const {
    const MatchParticipationBonusConfig& rules = _matchParticipationConfig;
    // If the winner is neither of the teams, both are counted as defeated.
    const bool hasWon = player.teamId == winner;
    // Winners get the full team score, others a percentage cut to a whole number. With 50 percent
    // a team score of 15 gives 7, and a score of 1 gives 0.
    const int count = hasWon ? teamScore
                             : static_cast<int>(static_cast<float>(rules._defeatPatchesAmountPercents) * 0.01f *
                                                static_cast<float>(teamScore));
    // Whoever wore no event hat gets this single patch however well the team did, and so does a
    // hat wearer whose count came to nothing.
    if (!hat || count < 1)
        return {{rules._patchIdParticipationZero, 1}};
    std::map<Data::PatchId, int> patches{{rules._patchIdParticipation, count}};
    // Only the part of the multiplier above 1 counts, because the base count is already in the
    // map. With a multiplier of 1.5 and a count of 7 that is 3.5, so 3 more patches. A multiplier
    // below 1 gives a negative bonus, which the next check drops.
    const int bonus = static_cast<int>((hat->PickupScoreMultiplier() - 1) * static_cast<float>(count));
    if (hat->IsPremium() && bonus >= 1 && (hasWon || rules._applyPremiumHatBonusOnDefeat))
        patches[rules._patchIdHatPremiumBonus] = bonus;
    return patches;
}

void RaduzevivBattleManagerModule::FinishBattle(TeamId winner) {
    if (!NetworkEnviroment::IsServer())
        return;
    // Called for its effect: it fills _matchFinishedData, which the loop below reads without
    // checking.
    FinishedData(winner);
    for (const auto& player : BattleManager::Instance()->GetPlayers())
        if (const auto stats = _matchFinishedData->playersEndgameStats.find(player.get());
            stats != _matchFinishedData->playersEndgameStats.end())
            for (const auto& [patch, count] : stats->second.patchesReceived)
                player->patchState.TrackPatch(patch, count);
}

void RaduzevivBattleManagerModule::AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                                              const std::vector<std::any>& additionalData) {
    // After FinishBattle on the server this is the stored result, and the winner passed here is
    // ignored.
    const MatchFinishedData& data = FinishedData(BattleManager::Instance()->WinnerTeam);
    if (eventName == AnalyticsEventName::MatchStats) {
        // The first extra value must hold exactly a const Player pointer. The cast throws for
        // another type, even for a pointer to a non-const Player.
        const auto found = data.playersEndgameStats.find(std::any_cast<const Player*>(additionalData[0]));
        const PlayerEndgameStats stats = found == data.playersEndgameStats.end() ? PlayerEndgameStats() : found->second;
        int eventScore = 0;
        for (const auto& [patch, count] : stats.patchesReceived)
            if (const PatchData* record = PatchIdExtensions::GetData(patch))
                eventScore += record->eventCurrencyReward * count;
        parameters.Set("hasPumpkin", !stats.bestHatConfig               ? "false"
                                     : stats.bestHatConfig->IsPremium() ? "premium"
                                                                        : "true");
        parameters.Set("killsConfirmed", stats.pumpkinsPickupsAmount);
        parameters.Set("eventScore", eventScore);
    } else if (eventName == AnalyticsEventName::MatchFinished) {
        // The result is const, so a team without an entry can't be added by indexing and is
        // reported as 0.
        const auto of = [](const std::map<TeamId, int>& totals, TeamId team) {
            const auto total = totals.find(team);
            return total == totals.end() ? 0 : total->second;
        };
        for (const auto& [team, name] : {std::pair(TeamId::GANG, "gang"), std::pair(TeamId::SWAT, "swat")}) {
            int hats = 0, premiumHats = 0;
            for (const auto& [player, stats] : data.playersEndgameStats)
                if (player->teamId == team && stats.bestHatConfig) {
                    ++hats;
                    premiumHats += stats.bestHatConfig->IsPremium();
                }
            const std::string prefix = name;
            // This is the flat sum of pickup scores, unlike the eventScore of a single player
            // above, which is the currency his patches bring.
            parameters.Set(prefix + "EventScore", of(data.teamPickupScores, team));
            parameters.Set(prefix + "Pumpkin", hats);
            parameters.Set(prefix + "PremiumPumpkinsAmount", premiumHats);
            parameters.Set(prefix + "KillConfirmed", of(data.teamPickupsAmount, team));
        }
        parameters.Set("matchTime", NetworkEnviroment::Now() / 1000);
    }
}

} // namespace Game
