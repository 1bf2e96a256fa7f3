#pragma once

#include "abilities/AbstractAbility.h"

namespace Engine {
class Collider;
class SceneObject;
} // namespace Engine

namespace Game {

namespace CharacterLogic {
class AbilityLogic;
}

// Stands for no ability: it is never used.
class EmptyAbility : public AbstractAbility {
    REFLECTED(EmptyAbility)

public:
    Engine::Sprite* GetActionButtonIcon() const override { return nullptr; }
    void ApplyOwner(Character&) override {}
    bool CanUse(const Character&) const override { return false; }
    void Use(Character&, float, const AbilityParamsInputModifier&) override {}

protected:
    void OnSpawn(Character&, int&) override {}
};

// Has an ability of its own and lends it to a character's slot for a while.
class AbstractAbilityOverrideController : public Engine::Component {
    REFLECTED(AbstractAbilityOverrideController)

public:
    // Below the parent. Without an owner it belongs to a thing.
    void Spawn(Engine::Transform& parent, Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId);
    virtual void Override(CharacterLogic::AbilityLogic* slot);
    virtual void ResetOverride(CharacterLogic::AbilityLogic* slot);

    void OnDisable() override;

protected:
    virtual void ProcessAbilitySpawned(Engine::Transform& parent, AbstractAbility& ability);
    AbstractAbility* AbilityInstance() const { return _abilityInstance.Get(); }

private:
    CharacterSpawnData::Ability _abilityData;
    Engine::Ref<AbstractAbility> _abilityInstance;
};

// On a weapon's model: something that is gone for a moment after each shot.
class AbilityWeaponCountIndicator : public Utils::FastBehaviour {
    REFLECTED(AbilityWeaponCountIndicator)

public:
    void Awake() override;
    void OnEnable() override;
    void OnLateUpdateEvent() override;

    Engine::Ref<AbstractWeapon> Weapon;

private:
    Engine::Routine HideFor(float seconds);

    Engine::SceneObject* _indicator = nullptr;
    float _showDelay = 2.5f; // seconds
    GameTime _lastHandledShotTiming;
};

} // namespace Game

// Lies in the level until a character touches it, and gives him its ability in place of his first one at once.
class AbilitySpawner : public Engine::Component {
    REFLECTED(AbilitySpawner)

public:
    void Start() override;
    void OnTriggerStay(Engine::Collider& other) override;

    Game::CharacterSpawnData::Ability abilityData;

private:
    Engine::Routine Offer();
    bool IsTaken() const;

    Engine::Ref<Game::AbstractAbility> _spawnedAbility;
};
