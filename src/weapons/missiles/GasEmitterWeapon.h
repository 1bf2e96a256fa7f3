#pragma once

#include "weapons/missiles/MissileWeapon.h"

namespace Engine {
class ParticleSystem;
}

namespace Vexnet {
class SyncIntVarComponent;
}

namespace Game {

// Makes its owner a source of gas for a while, also after his death: a charge goes off at his body again and again.
class GasEmitterWeapon : public MissileWeapon {
    REFLECTED(GasEmitterWeapon)

public:
    float Duration() const override { return _duration; }
    void ApplyOwner(Character* owner, bool onSpawn) override;
    void OnDestroy() override;

protected:
    void MakeAttack(Character* owner, GameTime time) override;
    void OnSpawn(const Order& order, const Game::WeaponData& data) override;

private:
    // What other devices are told. A fallen or dead carrier is one that doesn't stand.
    enum class State : std::int32_t { Off = 0, FromStanding = 1, FromFallen = 2 };

    Engine::Routine EmitGas(Character* owner);
    Engine::Routine UpdateEffect();
    void ReleaseCharge(const Character& owner);
    void SetState(State state);
    void StopEmission();
    void MakeEffect();

    float _delay = 0.4f; // seconds, as the others
    float _duration = 15;
    float _interval = 1.5f;
    Engine::SceneObject* _gasEffectTemplate = nullptr;
    Engine::SceneObject* _friendlyGasEffectTemplate = nullptr;
    Vexnet::SyncIntVarComponent* _state = nullptr;

    Engine::RoutineHandle _gasRoutine;
    Engine::Ref<Engine::SceneObject> _gasEffectInstance;
    std::vector<Engine::ParticleSystem*> _gasEmmiters;
    Engine::Ref<Character> _owner;
};

} // namespace Game
