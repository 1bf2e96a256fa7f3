#pragma once

#include "battle_net/LogicSyncComponent.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/MovementLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"

// The components that tell other devices what a character's logics keep in their records.
namespace Game {

template <auto Logic>
using CharacterLogicRecord = std::remove_reference_t<decltype((std::declval<const Character&>().*Logic)->sync)>;

template <class Derived, GameMessageType SyncType, auto Logic>
class CharacterSyncComponent : public LogicSyncComponent<Derived, CharacterLogicRecord<Logic>, SyncType, Character> {
public:
    CharacterLogicRecord<Logic>& Record() const { return (this->_syncable->*Logic)->sync; }
};

class SyncCharacterBasicComponent
    : public CharacterSyncComponent<SyncCharacterBasicComponent, GameMessageType::SyncCharacterBasic,
                                    &Character::battleLogic> {
    REFLECTED(SyncCharacterBasicComponent)
};

class SyncCharacterMovementComponent
    : public CharacterSyncComponent<SyncCharacterMovementComponent, GameMessageType::SyncCharacterMovement,
                                    &Character::movement> {
    REFLECTED(SyncCharacterMovementComponent)
};

class SyncCharacterWeaponComponent
    : public CharacterSyncComponent<SyncCharacterWeaponComponent, GameMessageType::SyncCharacterWeapon,
                                    &Character::weapon> {
    REFLECTED(SyncCharacterWeaponComponent)

public:
    // The character takes up the weapons that it has elsewhere.
    void Apply(State& from, State& to, float t);
};

class SyncCharacterAimComponent
    : public CharacterSyncComponent<SyncCharacterAimComponent, GameMessageType::SyncCharacterAim, &Character::aim> {
    REFLECTED(SyncCharacterAimComponent)

public:
    int GetSyncPartsCount() const override { return State::PartsCount; }
    void Capture(State& state, Vexnet::SyncChanges& changes) { state.ApplyCurrentState(Record(), changes); }
};

class SyncCharacterReloadComponent
    : public CharacterSyncComponent<SyncCharacterReloadComponent, GameMessageType::SyncCharacterReload,
                                    &Character::reload> {
    REFLECTED(SyncCharacterReloadComponent)
};

} // namespace Game
