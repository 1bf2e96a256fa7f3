#pragma once

#include "abilities/concrete/ChanceAbility.h"

namespace Game {

class Mine;

// Throws mines in a ring around its owner, one after the other. They are always the same ones: those of the last time
// come back.
class MinedropAbility : public ChanceAbility {
    REFLECTED(MinedropAbility)

public:
    Game::DamageType DamageType() const override;
    MissileFigures Missile() const override;
    bool IsUsableInControllables() const override { return true; }
    bool IsAnimationless(const Character&) const override { return true; }
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;

protected:
    void SetOwner(Character& owner) override;
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    bool HasReasonForAI(const Character& owner) const override;

private:
    Engine::Routine Drop(Engine::Ref<Character> owner);
    void Throw(Mine& mine, Character& owner) const;

    Mine* _mineTemplate = nullptr; // as many are made as the ability has ids for
    float _interval = 0.1f;        // seconds
    Engine::Vector3 _throwOffset{0, 1, 0.5f};
    float _throwForce = 1000;
    float _distanceToEnemy = 7; // at which bots use it

    std::vector<Engine::Ref<Mine>> _mines;
};

} // namespace Game
