#include "battle/events/EventCollectibles.h"

#include "battle/BattleHistory.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using Vexnet::NetworkEnviroment;

void EventCollectibles::Spawn(BattleCollectibleItem& itemTemplate, int count, Rate rate) {
    _rate = std::move(rate);
    for (int i = 0; i < count; ++i) {
        Engine::SceneObject& object = Engine::Instantiate(itemTemplate.GetSceneObject());
        NetworkEnviroment::World().SpawnObject(object, &itemTemplate.GetSceneObject(), "");
        object.SetActive(false);
        BattleCollectibleItem& item = *object.GetComponent<BattleCollectibleItem>();
        if (NetworkEnviroment::IsHost()) {
            item.OnCollected.Add([this](BattleCollectibleItem& collected, Character& collector) {
                ProcessPickup(collected, collector);
            });
            item.OnDeactivated.Add([this](BattleCollectibleItem& used) { _pool.ReleaseInstance(&used); });
        }
        _pool.ReleaseInstance(&item);
    }
}

void EventCollectibles::ProcessPickup(const BattleCollectibleItem& item, Character& collector) {
    const BattleCollectibleItem::SyncData& data = item.syncData;
    if (BattleTracker* tracker = BattleManager::Instance()->Tracker())
        tracker->LogItem(&collector, data.activeCollectibleId, data.ownerCharacter.Get(),
                         !_wasFirstBattleCollectibleItemCollected);
    _wasFirstBattleCollectibleItemCollected = true;
    if (data.ownerCharacter && collector.Player)
        _collectInfo[collector.Player].push_back(_rate(data.activeCollectibleId, *data.ownerCharacter, collector));
}

std::optional<Engine::Vector3> EventCollectibles::FindNearest(const Engine::Vector3& place) const {
    std::optional<Engine::Vector3> nearest;
    for (const auto& [id, item] : _pool.ActiveInstances()) {
        const Engine::Vector3& there = item->WorldPosition();
        if (!nearest || (there - place).SqrMagnitude() < (*nearest - place).SqrMagnitude())
            nearest = there;
    }
    return nearest;
}

EventCollectibles::Pickups EventCollectibles::Of(const BattleManager::Player& player) const {
    Pickups pickups;
    if (const auto found = _collectInfo.find(&player); found != _collectInfo.end())
        for (const BattleItemCollectInfo& info : found->second) {
            ++pickups.amount;
            pickups.flatScores += info.score;
        }
    return pickups;
}

EventCollectibles::Pickups EventCollectibles::Of(TeamId team) const {
    Pickups sum;
    for (const auto& player : BattleManager::Instance()->GetPlayers())
        if (player->teamId == team) {
            const Pickups own = Of(*player);
            sum.amount += own.amount;
            sum.flatScores += own.flatScores;
        }
    return sum;
}

int EventCollectibles::ShareOf(TeamId team, TeamId winner, int defeatPercents) const {
    const int score = Of(team).flatScores;
    return team == winner ? score
                          : static_cast<int>(static_cast<float>(defeatPercents) * 0.01f * static_cast<float>(score));
}

std::optional<int> EventCollectibles::ScoreOf(const Drops& drops, Data::BattleCollectibleItemId id,
                                              CharacterRelationsType relation) {
    const bool isOwn = relation == CharacterRelationsType::Self || relation == CharacterRelationsType::Ally;
    if (isOwn && drops.AllyDropData().CollectibleItemId() == id)
        return drops.AllyDropData().PickupScore();
    if (relation == CharacterRelationsType::Enemy && drops.EnemyDropData().CollectibleItemId() == id)
        return drops.EnemyDropData().PickupScore();
    return std::nullopt;
}

void EventCollectibles::AddTeamPickups(Engine::Json& parameters) const {
    for (const auto& [team, name] : {std::pair(TeamId::GANG, "gang"), std::pair(TeamId::SWAT, "swat")}) {
        const Pickups pickups = Of(team);
        parameters.Set(std::string(name) + "EventScore", pickups.flatScores);
        parameters.Set(std::string(name) + "KillConfirmed", pickups.amount);
    }
}

int EventCollectibles::EventScoreOf(const std::map<Data::PatchId, int>& patches) {
    int score = 0;
    for (const auto& [patch, count] : patches)
        if (const PatchData* record = PatchIdExtensions::GetData(patch))
            score += record->eventCurrencyReward * count;
    return score;
}

void EventCollectibles::Award(BattleManager::Player& player, Data::PatchId patch, int points) {
    for (int i = 0; i < points; ++i)
        player.patchState.TrackPatch(patch);
}

} // namespace Game
