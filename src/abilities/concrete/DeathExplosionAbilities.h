#pragma once

#include "abilities/AbstractAbility.h"
#include "characters/Health.h"

namespace Engine {
class SceneObject;
}

namespace Game {

class CharacterRagdoll;
class Explodable;
class GasCloud;

// Whoever kills its owner had better go: there is an alarm, and after a while the body explodes.
class DeathExplosionAbility : public AbstractAbility {
    REFLECTED(DeathExplosionAbility)

public:
    // Of the ability. Clients see the alarm, and the explosion at its end, from it.
    static constexpr int INACTIVE_ALARM = 0;
    static constexpr int ACTIVE_ALARM = 1;

    Character* Owner() const { return _owner.Get(); }
    CharacterRagdoll* OwnerRagdoll() const; // null when the owner leaves no body
    Engine::Sprite* GetActionButtonIcon() const override { return nullptr; }
    bool WorksByItself() const override { return true; }

    void Awake() override;
    void OnUpdateEvent() override;

protected:
    void SetOwner(Character& owner) override;
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;

private:
    void OnOwnerDeath(const Health::DeathInfo& info);
    static Engine::Routine SelfDestruct(Engine::Ref<DeathExplosionAbility> self);
    static Engine::Routine ShowAlarm(Engine::Ref<DeathExplosionAbility> self);
    Engine::Vector3 Place() const;
    void Explode();

    float _preparationTime = 0; // seconds
    Engine::SceneObject* _alarmEffect = nullptr;
    Explodable* _explodable = nullptr;
    bool _explodeOwnerRagdoll = false; // where the body lies, and nothing is left of it

    Engine::Ref<Character> _owner;
    bool _isAlarmActivated = false; // on a client
};

// Its owner explodes at once when he dies, and may leave gas behind.
class ExplodeAbility : public AbstractAbility {
    REFLECTED(ExplodeAbility)

public:
    Game::Explodable* Explodable() const { return _explodable; }
    Character* Owner() const { return _owner.Get(); }
    // On a client it is only seen and heard.
    void Explode();

    Engine::Sprite* GetActionButtonIcon() const override { return nullptr; }
    bool WorksByItself() const override { return true; }

protected:
    void SetOwner(Character& owner) override { _owner = &owner; }
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;

private:
    Game::Explodable* _explodable = nullptr;
    GasCloud* _gasCloudTemplate = nullptr; // takes the first id that the ability reserves

    Engine::Ref<Character> _owner;
    Engine::Ref<GasCloud> _gasCloudInstance;
};

} // namespace Game
