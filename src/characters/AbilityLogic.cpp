/*
 * Runs a character's abilities: two slots whose ability can be replaced or covered by an override,
 * a dash, and a list of passive ones. OnStart and AddAbility spawn them. After that ServerUpdate
 * advances their logic, while ClientUpdate refreshes their visuals and, for the slots and the
 * passive ones on an online client, advances the logic too. The host notes the slots' current
 * abilities in sync, Record copies that into a state, and Apply turns such a state back into the
 * same replace and override calls.
 */
#include "characters/AbilityLogic.h"

#include "abilities/concrete/DeathExplosionAbilities.h"
#include "analytics/BattleAnalytics.h"
#include "analytics/PresetData.h"
#include "battle/BattleHistory.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/PlayerActionInputType.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <utility>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(CharacterLogic::AbilityLogic, CharacterLogic::AbstractLogic, FIELD(_isFirstAbility))
REFLECT(CharacterLogic::DashLogic, CharacterLogic::AbstractLogic, FIELD(_abilityId))
REFLECT(CharacterLogic::PassiveAbilitiesLogic, CharacterLogic::AbstractLogic)
REFLECT(SyncCharacterAbilitiesComponent, Vexnet::AbstractSyncComponent)

namespace CharacterLogic {

// One routine both writes and reads. A pointer travels as a flag and, if it is set, a network
// object id: a slot with an ability but no override sends true, the id, false. When reading, the
// flag and id worked out here are overwritten from the wire, so the order of the calls is the
// format.
void AbilityLogic::SyncData::Fields(Vexnet::Wire& wire) {
    for (AbstractAbility** synced : {&ability, &abilityOverride}) {
        bool isThere = *synced != nullptr;
        wire.Bool(isThere);
        if (!isThere) {
            *synced = nullptr;
            continue;
        }
        int id = wire.IsWriting() ? (*synced)->NetworkIdentity()->objectId : 0;
        wire.ObjectId(id);
        if (wire.IsReading())
            *synced = NetworkEnviroment::World().GetObject<AbstractAbility>(id);
    }
}

void AbilityLogic::OnStart(int& freeNetworkId) {
    const CharacterSpawnData& gear = _c->battleLogic->spawnData;
    _originalAbility =
        AbstractAbility::Spawn(*_c, _isFirstAbility ? gear.firstAbility : gear.secondAbility, freeNetworkId);
    sync.ability = _originalAbility;
    UpdateVisual();
}

// When both could be charged, the first slot wins. An override hides the ultimate of the ability
// beneath it, as only the one in use is asked.
const AbstractAbility* AbilityLogic::UltimateOf(const Character& character) {
    for (const AbilityLogic* place : {character.firstAbility, character.secondAbility})
        if (place && place->Ability() && place->Ability()->HasUltimateProgress())
            return place->Ability();
    return nullptr;
}

// Null empties the slot, and an override on top stays untouched. Apply calls this for a received
// state, so sync is written by the host alone; elsewhere the local player's change is reported to
// the analytics.
void AbilityLogic::ReplaceAbility(AbstractAbility* ability) {
    // First: it may be of the same kind, and would take back what the new one does to the character.
    if (_originalAbility) {
        _originalAbility->Interrupt(*_c);
        _originalAbility->Disable();
    }
    _originalAbility = ability;
    if (ability) {
        ability->ApplyOwner(*_c);
        if (_c->IsActiveSelf())
            ability->Enable();
        else
            ability->Disable(); // of a life that is over
    }
    if (NetworkEnviroment::IsHost())
        sync.ability = ability;
    else if (_c->battleLogic->isLocal)
        Utils::Analitycs::PresetData::TrackAbilityReplacement(ability ? ability->Id() : Data::AbilityId(),
                                                              this == _c->firstAbility);
}

void AbilityLogic::OverrideAbility(AbstractAbility* ability, bool resetOnRevive) {
    if (!ability)
        return ResetAbilityOverride();
    if (_isAbilityOverridden)
        Engine::Log::Error("Overriding already overridden ability");
    // Pointer and flag change together, here and in ResetAbilityOverride, so a set flag means a
    // pointer that is not null. The updates rely on that. The original is not disabled and goes on
    // being updated underneath.
    _abilityOverride = ability;
    _isAbilityOverridden = true;
    _resetAbilityOverrideOnRevive = resetOnRevive;
    ability->ApplyOwner(*_c);
    ability->Enable();
    if (NetworkEnviroment::IsHost())
        sync.abilityOverride = ability;
}

void AbilityLogic::ResetAbilityOverride() {
    if (!_isAbilityOverridden)
        return;
    _abilityOverride->Disable();
    _abilityOverride = nullptr;
    _isAbilityOverridden = _resetAbilityOverrideOnRevive = false;
    if (NetworkEnviroment::IsHost())
        sync.abilityOverride = nullptr;
}

void AbilityLogic::UpdateLogic() {
    if (_originalAbility)
        _originalAbility->UpdateLogic(*_c);
    if (_isAbilityOverridden)
        _abilityOverride->UpdateLogic(*_c);
}

void AbilityLogic::UpdateVisual() {
    if (NetworkEnviroment::IsServer())
        return;
    if (_originalAbility)
        _originalAbility->UpdateVisual(*_c);
    if (_isAbilityOverridden)
        _abilityOverride->UpdateVisual(*_c);
}

void AbilityLogic::SetActive(bool isActive) {
    if (_originalAbility)
        _originalAbility->SetObjectActive(isActive);
    UpdateVisual();
}

// Its state comes from elsewhere on an online client, but what it shows needs the logic there, too.
void AbilityLogic::ClientUpdate() {
    // Where the match is decided, ServerUpdate runs the logic already; without this test it would
    // advance in both updates.
    if (NetworkEnviroment::IsClient()) {
        UpdateLogic();
        CountUse();
    }
    UpdateVisual();
}

// An online client learns of a use by the charge that it cost.
void AbilityLogic::CountUse() {
    // Both exchanges run in each call, so the memory stays current even for characters that are
    // not reported. Going from 3 charges to 2 with the same ability counts as one use, from 2 to 3
    // as none, and a swap from one with 3 to one with 1 as none. Without an ability the count is 0
    // and cannot fall again, so the last test is reached only with an ability.
    const AbstractAbility* ability = Ability();
    const int charges = ability ? ability->syncData.currentCount : 0;
    const bool isSame = std::exchange(_countedAbility, ability) == ability;
    const bool isSpent = charges < std::exchange(_countedCharges, charges);
    if (_c->battleLogic->isLocal && isSame && isSpent && ability->syncData.useCooldown.hasCooldown)
        Utils::Analitycs::BattleAnalytics::TrackAbilityUsage();
}

void AbilityLogic::OnRevive() {
    if (NetworkEnviroment::IsHost()) {
        if (_originalAbility)
            _originalAbility->ResetAmmo(*_c);
        // Refilled before it may be dropped, because dropping clears the pointer. Clients learn of
        // the end by the null in sync.
        if (_isAbilityOverridden) {
            _abilityOverride->ResetAmmo(*_c);
            if (_resetAbilityOverrideOnRevive)
                ResetAbilityOverride();
        }
    }
    UpdateVisual();
}

void DashLogic::OnStart(int& freeNetworkId) {
    CharacterSpawnData::Ability order;
    order.id = _abilityId;
    _ability = AbstractAbility::Spawn(*_c, order, freeNetworkId);
}

// Needs the ability that OnStart spawned. Without a tracker the dash still happens and is just not
// logged.
void DashLogic::Use(const AbilityParamsInputModifier& input) {
    _ability->Use(*_c, 1, input);
    if (BattleTracker* tracker = BattleManager::Instance()->Tracker())
        tracker->LogAction(*_c, PlayerActionInputType::Dash);
}

void DashLogic::OnRevive() {
    if (_ability && NetworkEnviroment::IsHost())
        _ability->ResetAmmo(*_c);
}

void DashLogic::SetActive(bool isActive) {
    if (_ability)
        _ability->SetObjectActive(isActive);
}

void DashLogic::ServerUpdate(bool) {
    if (_ability)
        _ability->UpdateLogic(*_c);
}

void DashLogic::ClientUpdate() {
    if (_ability)
        _ability->UpdateVisual(*_c);
}

// What could not be spawned is left out, so the loops over the list need no null checks.
void PassiveAbilitiesLogic::AddAbility(Data::AbilityId id, int& freeNetworkId) {
    CharacterSpawnData::Ability order;
    order.id = id;
    if (AbstractAbility* ability = AbstractAbility::Spawn(*_c, order, freeNetworkId))
        _abilities.push_back(ability);
    UpdateVisual();
}

void PassiveAbilitiesLogic::UpdateVisual() {
    if (!NetworkEnviroment::IsServer())
        for (AbstractAbility* ability : _abilities)
            ability->UpdateVisual(*_c);
}

void PassiveAbilitiesLogic::OnDeath(const Health::DeathInfo&) {
    UpdateVisual();
    for (AbstractAbility* ability : _abilities)
        if (auto* explosive = dynamic_cast<ExplodeAbility*>(ability))
            explosive->Explode();
}

void PassiveAbilitiesLogic::OnRevive() {
    if (NetworkEnviroment::IsHost())
        for (AbstractAbility* ability : _abilities)
            ability->ResetAmmo(*_c);
    UpdateVisual();
}

void PassiveAbilitiesLogic::SetActive(bool isActive) {
    for (AbstractAbility* ability : _abilities)
        ability->SetObjectActive(isActive);
    UpdateVisual();
}

// The abilities advance in each step, whether it is a full one or not.
void PassiveAbilitiesLogic::ServerUpdate(bool) {
    for (AbstractAbility* ability : _abilities)
        ability->UpdateLogic(*_c);
}

void PassiveAbilitiesLogic::ClientUpdate() {
    if (NetworkEnviroment::IsClient())
        for (AbstractAbility* ability : _abilities)
            ability->UpdateLogic(*_c);
    UpdateVisual();
}

} // namespace CharacterLogic

// A missing slot keeps the default of two nulls, which costs two flags on the wire.
SyncCharacterAbilitiesState SyncCharacterAbilitiesComponent::Record() const {
    SyncCharacterAbilitiesState state;
    if (_syncable->firstAbility)
        state.firstAbilityData = _syncable->firstAbility->sync;
    if (_syncable->secondAbility)
        state.secondAbilityData = _syncable->secondAbility->sync;
    return state;
}

// Only the target state counts, as there is nothing to blend between two abilities. The
// comparisons keep an unchanged state from interrupting or enabling the same ability again and
// again.
void SyncCharacterAbilitiesComponent::Apply(SyncCharacterAbilitiesState&, SyncCharacterAbilitiesState& to, float) {
    const auto apply = [](CharacterLogic::AbilityLogic* slot, const CharacterLogic::AbilityLogic::SyncData& data) {
        if (!slot)
            return;
        if (!data.ability)
            slot->RemoveAbility(); // somebody else has it now
        else if (data.ability != slot->OriginalAbility())
            slot->ReplaceAbility(data.ability);
        // The true has no effect on a client, since OnRevive looks at it only on the host. Null
        // ends a running override.
        if (data.abilityOverride != slot->AbilityOverride())
            slot->OverrideAbility(data.abilityOverride, true);
        // Off the host the calls above leave sync alone, so this line keeps the copy in step.
        slot->sync = data;
    };
    apply(_syncable->firstAbility, to.firstAbilityData);
    apply(_syncable->secondAbility, to.secondAbilityData);
}

} // namespace Game
