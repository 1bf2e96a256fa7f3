/*
 * Holds the ways in which an ability reaches a slot from outside, and a model part that reacts to
 * shots. The override controller spawns an ability of its own, which has to happen before Override
 * can lend it to a slot; ResetOverride takes it back. AbilitySpawner waits for the network, spawns
 * a disabled ability and lets the host hand it to the first character who touches it. Its routine
 * then polls until the ability is taken and switches the object off on each device that runs it.
 */
#include "abilities/concrete/AbilityHolders.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(EmptyAbility, AbstractAbility)
REFLECT(AbstractAbilityOverrideController, Engine::Component, FIELD(_abilityData))
REFLECT(AbilityWeaponCountIndicator, Utils::FastBehaviour, FIELD(_indicator), FIELD(_showDelay))

void AbstractAbilityOverrideController::Spawn(Engine::Transform& parent, Character* owner,
                                              Vexnet::NetworkIdentity& spawner, int& networkId) {
    _abilityInstance = owner ? AbstractAbility::Spawn(*owner, _abilityData, networkId)
                             : AbstractAbility::Spawn(spawner, _abilityData, networkId, 0);
    // Spawning may yield nothing, so the hook for placing the ability runs only with a real one.
    // Derived classes can override it to put the ability elsewhere.
    if (_abilityInstance)
        ProcessAbilitySpawned(parent, *_abilityInstance);
}

void AbstractAbilityOverrideController::ProcessAbilitySpawned(Engine::Transform& parent, AbstractAbility& ability) {
    ability.GetTransform().SetParent(&parent);
}

void AbstractAbilityOverrideController::Override(CharacterLogic::AbilityLogic* slot) {
    if (slot)
        slot->OverrideAbility(_abilityInstance.Get(), true);
    else
        Engine::Log::Error("Failed to override ability: abilityLogic is NULL");
}

void AbstractAbilityOverrideController::ResetOverride(CharacterLogic::AbilityLogic* slot) {
    if (slot)
        slot->ResetAbilityOverride();
    else
        Engine::Log::Error("Failed to reset ability override: abilityLogic is NULL");
}

void AbstractAbilityOverrideController::OnDisable() {
    // The ability hangs below the parent given to Spawn, which may lie outside this object, so it
    // has to be switched off by itself.
    if (_abilityInstance)
        _abilityInstance->SetObjectActive(false);
}

void AbilityWeaponCountIndicator::Awake() {
    // Without this event a server never looks at the shots, and the indicator stays as it is
    // there.
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnLateUpdate);
}

void AbilityWeaponCountIndicator::OnEnable() {
    FastBehaviour::OnEnable();
    // HideFor may have been cut short while the part was hidden, so it is shown again.
    _indicator->SetActive(true);
}

void AbilityWeaponCountIndicator::OnLateUpdateEvent() {
    if (!Weapon || Weapon->LastShotTiming == _lastHandledShotTiming)
        return;
    // Noted before the early return below, so that an old shot is weighed once and not in every
    // frame. With a delay of 2.5 seconds, a shot noticed 0.4 seconds late hides the part for 2.1.
    _lastHandledShotTiming = Weapon->LastShotTiming;
    // It may have been fired long before it is seen for the first time.
    const float left = _showDelay - (NetworkEnviroment::Now() - _lastHandledShotTiming).InSeconds();
    if (left <= 0)
        return;
    // A routine still waiting from the previous shot would show the part too early, in the middle
    // of the new wait.
    StopAllRoutines();
    StartRoutine(HideFor(left));
}

Engine::Routine AbilityWeaponCountIndicator::HideFor(float seconds) {
    _indicator->SetActive(false);
    co_await Engine::Seconds(seconds);
    _indicator->SetActive(true);
}

} // namespace Game

REFLECT(AbilitySpawner, Engine::Component, FIELD(abilityData))

void AbilitySpawner::Start() {
    StartRoutine(Offer());
}

Engine::Routine AbilitySpawner::Offer() {
    while (!Vexnet::NetworkEnviroment::IsActive() || !Vexnet::NetworkEnviroment::World().IsActive())
        co_await Engine::FixedStep();
    auto& identity = *GetComponent<Vexnet::NetworkIdentity>();
    // Numbering for the ability starts right above the spawner's own id: 40 gives 41.
    int freeId = identity.objectId + 1;
    _spawnedAbility = Game::AbstractAbility::Spawn(identity, abilityData, freeId, 0);
    // With no ability to offer, the object stays active, but OnTriggerStay then does nothing.
    if (!_spawnedAbility)
        co_return;
    _spawnedAbility->Disable();
    // For who comes when nobody has the ability any more.
    auto* wasTaken = GetComponent<Vexnet::SyncBoolVarComponent>();
    // Ends when a character is seen holding the ability or when the synced flag says it was taken
    // earlier. Without the flag component, only a present holder counts.
    while (!IsTaken() && !(wasTaken && wasTaken->GetValue(0)))
        co_await Engine::FixedStep();
    // The host alone writes the flag; others just read it.
    if (wasTaken && Vexnet::NetworkEnviroment::IsHost())
        wasTaken->SetValue(0, true);
    SetObjectActive(false);
}

// Other devices learn it from whoever has the ability.
bool AbilitySpawner::IsTaken() const {
    // Compares the original ability, so an override lying over it doesn't make it look free. Needs
    // a spawned ability, since a null one would match any slot without an original; both callers
    // see to that first.
    return std::ranges::any_of(Game::BattleManager::Instance()->Characters(), [this](const Game::Character* character) {
        return character && character->firstAbility &&
               character->firstAbility->OriginalAbility() == _spawnedAbility.Get();
    });
}

void AbilitySpawner::OnTriggerStay(Engine::Collider& other) {
    const auto* character = other.GetSceneObject().GetComponentInParent<Game::Character>();
    Game::CharacterLogic::AbilityLogic* slot = character ? character->firstAbility : nullptr;
    // Offer looks only at fixed steps, so two characters may touch the object before it is
    // switched off. Asking IsTaken here keeps the second from getting the ability as well.
    if (slot && Vexnet::NetworkEnviroment::IsHost() && _spawnedAbility && !IsTaken())
        slot->ReplaceAbility(_spawnedAbility.Get());
}
