/*
 * Declares the parts of a character that hold and drive its abilities, and the component that
 * carries the two slots over the network. The character calls the parts through the hooks of
 * AbstractLogic, and they pass the calls on to their abilities. A slot works with its private
 * pointers and keeps a second copy in sync, which the component records on one side and applies on
 * the other. The parts hold plain pointers and delete nothing.
 */
#pragma once

#include "abilities/AbstractAbility.h"
#include "characters/AbstractLogic.h"

namespace Game::CharacterLogic {

// One of the two places for abilities. Loot may replace its ability, and a vehicle lend another one for a while.
class AbilityLogic : public AbstractLogic {
    REFLECTED(AbilityLogic)

public:
    // Equality compares the pointers: another ability in the slot makes a difference, a change
    // inside the same ability does not.
    struct SyncData {
        void Fields(Vexnet::Wire& wire);
        bool operator==(const SyncData&) const = default;

        AbstractAbility* ability = nullptr;
        AbstractAbility* abilityOverride = nullptr;
    };

    bool IsFirstAbility() const { return _isFirstAbility; }
    // The one that is used now.
    AbstractAbility* Ability() const { return _isAbilityOverridden ? _abilityOverride : _originalAbility; }
    AbstractAbility* OriginalAbility() const { return _originalAbility; }
    AbstractAbility* AbilityOverride() const { return _abilityOverride; }
    // The one of both that has to be charged; null when he carries none.
    static const AbstractAbility* UltimateOf(const Character& character);
    void ReplaceAbility(AbstractAbility* ability);
    // Unlike replacing it with null, this neither interrupts nor disables the ability, which may
    // be working for its next owner already.
    void RemoveAbility() { _originalAbility = nullptr; }
    // None ends the override.
    void OverrideAbility(AbstractAbility* ability, bool resetOnRevive);
    void ResetAbilityOverride();

    void OnStart(int& freeNetworkId) override;
    void OnDeath(const Health::DeathInfo& info) override { UpdateVisual(); }
    void OnRevive() override;
    void SetActive(bool isActive) override;
    void ServerUpdate(bool fullUpdate) override { UpdateLogic(); }
    void ClientUpdate() override;

    SyncData sync;

private:
    void UpdateLogic();
    void UpdateVisual();
    void CountUse();

    // No method sets it; it comes from the reflected data and decides in OnStart which ability of
    // the spawn data is taken.
    bool _isFirstAbility = false;
    AbstractAbility* _originalAbility = nullptr;
    bool _isAbilityOverridden = false;
    AbstractAbility* _abilityOverride = nullptr;
    bool _resetAbilityOverrideOnRevive = false;
    // What CountUse saw last time, to tell a spent charge from a swapped ability.
    const AbstractAbility* _countedAbility = nullptr;
    int _countedCharges = 0;
};

// The character's dash, or what it does in its place.
class DashLogic : public AbstractLogic {
    REFLECTED(DashLogic)

public:
    Data::AbilityId AbilityId() const { return _abilityId; }
    // Has to come before OnStart, which spawns the ability from this id. A later change leaves the
    // spawned one as it is.
    void SetAbilityId(Data::AbilityId value) { _abilityId = value; }
    AbstractAbility* Ability() const { return _ability; }
    void Use(const AbilityParamsInputModifier& input);

    void OnStart(int& freeNetworkId) override;
    void OnRevive() override;
    void SetActive(bool isActive) override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override;

private:
    Data::AbilityId _abilityId;
    AbstractAbility* _ability = nullptr;
};

// Abilities that work by themselves.
class PassiveAbilitiesLogic : public AbstractLogic {
    REFLECTED(PassiveAbilitiesLogic)

public:
    void AddAbility(Data::AbilityId id, int& freeNetworkId);
    const std::vector<AbstractAbility*>& Abilities() const { return _abilities; }

    void OnDeath(const Health::DeathInfo& info) override;
    void OnRevive() override;
    void SetActive(bool isActive) override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override;

private:
    void UpdateVisual();

    std::vector<AbstractAbility*> _abilities;
};

} // namespace Game::CharacterLogic

namespace Game {

struct SyncCharacterAbilitiesState {
    // First slot, then second: both ends of the wire depend on this order.
    void Fields(Vexnet::Wire& wire) {
        firstAbilityData.Fields(wire);
        secondAbilityData.Fields(wire);
    }
    bool operator==(const SyncCharacterAbilitiesState&) const = default;

    CharacterLogic::AbilityLogic::SyncData firstAbilityData;
    CharacterLogic::AbilityLogic::SyncData secondAbilityData;
};

class SyncCharacterAbilitiesComponent
    : public LogicSyncComponent<SyncCharacterAbilitiesComponent, SyncCharacterAbilitiesState, Character> {
    REFLECTED(SyncCharacterAbilitiesComponent)

public:
    static int Number();
    SyncCharacterAbilitiesState Record() const;
    void Apply(SyncCharacterAbilitiesState& from, SyncCharacterAbilitiesState& to, float t);
};

} // namespace Game
