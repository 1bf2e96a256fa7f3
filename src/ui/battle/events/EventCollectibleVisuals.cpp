/*
 * Shows an event's collectible as it lies in the battle and as it is picked up, in the look that
 * fits the viewer's relation to its owner. ActivateVisuals switches on the item for that relation
 * and the others off; the item then waits for the moment to play its disappearing animation and is
 * hidden by Deactivate. VisualizeCollect plays the effects that fit both owner and collector, and
 * may show the points if the local player collected. Effects come from a pool and go back through
 * ProcessEffectEnd.
 */
#include "ui/battle/events/EventCollectibleVisuals.h"

#include "battle/BattleEntity.h"
#include "battle/events/EasterModule.h"
#include "battle/events/RaduzevivBattleManagerModule.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/effects/LifetimeTimers.h"
#include "core/pools/ComponentsPool.h"
#include "core/settings/LocalSettings.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/scene/MayBeMissing.h"
#include "ui/battle/events/EasterBoxScores.h"

#include <algorithm>

namespace Game {

using EffectRelationsInfo = EventBattleCollectibleItemVisualLogic::RelationsInfo::EffectRelationsInfo;
using Relations = CharacterRelationsTypeExtension;
using Vexnet::NetworkEnviroment;

REFLECT(EventBattleCollectibleItemVisualItem, Utils::FastBehaviour, FIELD(_animator), FIELD(_idleAnimationStateName),
        FIELD(_disappearAnimationStateName))
REFLECT(EventBattleCollectibleItemVisualLogic::RelationsInfo::EffectRelationsInfo, Engine::NoBase,
        FIELD(collectorToPlayerRelationsType), FIELD(collectEffectTemplates),
        FIELD(collectAudioTemplate, Engine::MayBeMissing))
REFLECT(EventBattleCollectibleItemVisualLogic::RelationsInfo, Engine::NoBase, FIELD(ownerToPlayerRelationsType),
        FIELD(visualItem), FIELD(collectEffects))
REFLECT(EventBattleCollectibleItemVisualLogic, BattleCollectibleItemVisualLogic, FIELD(_relationsInfo))
REFLECT(PumpkinBattleCollectibleItemVisualLogic, EventBattleCollectibleItemVisualLogic)
REFLECT(EggBattleCollectibleItemVisualLogic, EventBattleCollectibleItemVisualLogic)

float EventBattleCollectibleItemVisualItem::DisappearAnimationDuration() const {
    // Searches only the first layer, which has to exist. A missing state or clip counts as 0
    // seconds, so the animation then starts at the deactivation time itself.
    const auto& states = _animator->GetController()->layers.at(0).states;
    const auto found = std::ranges::find(states, _disappearAnimationStateName, &Engine::AnimatorState::name);
    return found == states.end() || !found->clip ? 0 : found->clip->length;
}

void EventBattleCollectibleItemVisualItem::Activate(GameTime deactivationTime) {
    // A time already past changes nothing: the object stays as it was.
    if (deactivationTime < NetworkEnviroment::Now()) {
        Engine::Log::Error("{0} activation error: current network time ({1}) is higher than deactivation time ({2})",
                           "EventBattleCollectibleItemVisualItem", NetworkEnviroment::Now().InMilliseconds(),
                           deactivationTime.InMilliseconds());
        return;
    }
    SetObjectActive(true);
    _animator->Play(_idleAnimationStateName);
    // With deactivation at 60 s and a clip of 1.5 s the animation starts at 58.5 s, so that it
    // ends just in time. If less than the clip's length is left, it starts with the next update.
    _disappearAnimationStartNetworkTime = deactivationTime - GameTime::Seconds(DisappearAnimationDuration());
}

void EventBattleCollectibleItemVisualItem::Deactivate() {
    _disappearAnimationStartNetworkTime = GameTime::Never();
    SetObjectActive(false);
}

void EventBattleCollectibleItemVisualItem::OnUpdateEvent() {
    if (NetworkEnviroment::Now() < _disappearAnimationStartNetworkTime)
        return;
    _animator->Play(_disappearAnimationStateName);
    // Lets the animation start once instead of with each update; the object itself stays active
    // until Deactivate.
    _disappearAnimationStartNetworkTime = GameTime::Never();
}

void EventBattleCollectibleItemVisualLogic::ActivateVisuals(Data::BattleCollectibleItemId, TeamId localTeam,
                                                            TeamId ownerTeam, TeamId, GameTime deactivationTime) {
    const CharacterRelationsType relation = Relations::GetRelationsType(ownerTeam, localTeam);
    // Entries that do not match are switched off too, so an item activated for another owner does
    // not keep the former look.
    for (const RelationsInfo& info : _relationsInfo)
        if (info.ownerToPlayerRelationsType == relation)
            info.visualItem->Activate(deactivationTime);
        else
            info.visualItem->Deactivate();
}

void EventBattleCollectibleItemVisualLogic::DeactivateVisuals() {
    for (const RelationsInfo& info : _relationsInfo)
        info.visualItem->Deactivate();
}

void EventBattleCollectibleItemVisualLogic::VisualizeCollect(Data::BattleCollectibleItemId id, TeamId localTeam,
                                                             Character* owner, Character*, Character* collector) {
    // owner must not be null, since its team is read at once.
    const CharacterRelationsType ownerRelation = Relations::GetRelationsType(owner->Team(), localTeam);
    const CharacterRelationsType collectorRelation = Relations::GetRelationsType(collector, localTeam);
    // Both relations have to match; if no entry does, nothing plays, but the points below may
    // still be shown.
    for (const RelationsInfo& info : _relationsInfo)
        for (const EffectRelationsInfo& effect : info.collectEffects)
            if (info.ownerToPlayerRelationsType == ownerRelation &&
                effect.collectorToPlayerRelationsType == collectorRelation)
                Play(effect);
    // A pickup by anyone but the local player, or one seen as a spectator, brings no text.
    if (!LocalSettings::Instance().IsSpectator && collector == BattleManager::Instance()->LocalCharacter())
        if (const std::optional<int> score = PickupScore(id, *owner, *collector))
            UI::ShowEventScore(*score);
}

void EventBattleCollectibleItemVisualLogic::Play(const EffectRelationsInfo& effect) {
    for (const Utils::SceneObjectDelayedDeactivator* original : effect.collectEffectTemplates) {
        Utils::SceneObjectDelayedDeactivator& shown = *NonPersistentComponentsPool::Instance()->Get(original);
        shown.GetTransform().SetPositionAndRotation(WorldPosition(), GetTransform().Rotation());
        // Added anew for each use, because ProcessEffectEnd takes it off again.
        shown.OnDeactivated.Add(this, &EventBattleCollectibleItemVisualLogic::ProcessEffectEnd);
    }
    if (effect.collectAudioTemplate)
        effect.collectAudioTemplate->Play(0, 0, true, WorldPosition());
}

void EventBattleCollectibleItemVisualLogic::ProcessEffectEnd(Utils::SceneObjectDelayedDeactivator* effect) {
    // Taken off before the release, as the pool may hand the same effect out again; a handler left
    // behind could then release it twice.
    effect->OnDeactivated.Remove(this, &EventBattleCollectibleItemVisualLogic::ProcessEffectEnd);
    NonPersistentComponentsPool::Instance()->Release(effect);
}

std::optional<int> PumpkinBattleCollectibleItemVisualLogic::PickupScore(Data::BattleCollectibleItemId id,
                                                                        const Character& owner,
                                                                        const Character& collector) const {
    const auto* module = BattleManager::Instance()->GetModule<RaduzevivBattleManagerModule>();
    // Without the module there is no score; with it even a 0 is passed on.
    return module ? std::optional(module->GetPickupScore(id, owner, collector)) : std::nullopt;
}

std::optional<int> EggBattleCollectibleItemVisualLogic::PickupScore(Data::BattleCollectibleItemId id,
                                                                    const Character& owner,
                                                                    const Character& collector) const {
    const auto* module = BattleManager::Instance()->GetModule<Easter2021BattleManagerModule>();
    const int score = module ? module->GetPickupScore(id, owner, collector) : 0;
    // Unlike the pumpkin's, an egg's score below 1 is dropped, so no "+0" appears. A missing
    // module counts as 0 and ends the same way.
    return score < 1 ? std::nullopt : std::optional(score);
}

} // namespace Game
