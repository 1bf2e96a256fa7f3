/*
 * Ties each sync component to one logic of Character through a pointer to member passed as a
 * template argument. The record's type is deduced from that logic's sync field, and Record()
 * reaches the same field at run time, so a component names only itself and its logic.
 */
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

// Nothing is evaluated here: declval merely stands for a character inside decltype. Changing the
// type of a logic's sync field changes the record type with it.
template <auto Logic>
using CharacterLogicRecord = std::remove_reference_t<decltype((std::declval<const Character&>().*Logic)->sync)>;

template <class Derived, auto Logic>
class CharacterSyncComponent : public LogicSyncComponent<Derived, CharacterLogicRecord<Logic>, Character> {
public:
    // The reference leads into the logic itself, so writing through it changes the live character.
    // The logic pointer is not checked and must be set.
    CharacterLogicRecord<Logic>& Record() const { return (this->_syncable->*Logic)->sync; }
};

class SyncCharacterBasicComponent
    : public CharacterSyncComponent<SyncCharacterBasicComponent, &Character::battleLogic> {
    REFLECTED(SyncCharacterBasicComponent)

public:
    static int Number();
};

class SyncCharacterMovementComponent
    : public CharacterSyncComponent<SyncCharacterMovementComponent, &Character::movement> {
    REFLECTED(SyncCharacterMovementComponent)

public:
    static int Number();
};

class SyncCharacterWeaponComponent : public CharacterSyncComponent<SyncCharacterWeaponComponent, &Character::weapon> {
    REFLECTED(SyncCharacterWeaponComponent)

public:
    static int Number();
    // The character takes up the weapons that it has elsewhere.
    void Apply(State& from, State& to, float t);
};

class SyncCharacterAimComponent : public CharacterSyncComponent<SyncCharacterAimComponent, &Character::aim> {
    REFLECTED(SyncCharacterAimComponent)

public:
    static int Number();
    int GetSyncPartsCount() const override { return State::PartsCount; }
    // Hands the live record and the change set to the state, which does the work.
    void Capture(State& state, Vexnet::SyncChanges& changes) { state.ApplyCurrentState(Record(), changes); }
};

class SyncCharacterReloadComponent : public CharacterSyncComponent<SyncCharacterReloadComponent, &Character::reload> {
    REFLECTED(SyncCharacterReloadComponent)

public:
    static int Number();
};

} // namespace Game
