#pragma once

#include "content/battle/TeamId.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Vexnet {
class NetworkIdentity;
}

namespace Game {

class Health;

// Makes a scene object a thing that belongs to a team and can be aimed at.
class BattleEntityBase : public Engine::Component {
    REFLECTED(BattleEntityBase)

public:
    virtual bool CanBeAttacked() const { return true; }

    // All of them, or only while it can be attacked.
    int GetAimTargetsCount(bool all = false) const {
        return all || CanBeAttacked() ? static_cast<int>(aimTargets.size()) : 0;
    }
    Engine::Transform* GetAimTarget(int index) const { return aimTargets[index]; }
    float MeleeTargetRadius() const { return _meleeTargetRadius; }
    Vexnet::NetworkIdentity* NetworkIdentity() const;

    TeamId teamId = TeamId::GANG;
    std::vector<Engine::Transform*> aimTargets; // the most important first
    Engine::Transform* meleeTarget = nullptr;

private:
    float _meleeTargetRadius = 0;
    mutable Vexnet::NetworkIdentity* _networkIdentity = nullptr;
};

class BattleEntity : public BattleEntityBase {
    REFLECTED(BattleEntity)

public:
    bool CanBeAttacked() const override { return isTarget; }

    bool isTarget = true;
    bool isLeftToPlayers = false; // bots don't aim at it
    float aimAccuracyMultiplier = 1; // spread of the shots at it
};

// A thing with health that is no character.
class BattleTarget : public BattleEntityBase {
    REFLECTED(BattleTarget)

public:
    Game::Health* Health() const;

private:
    mutable Game::Health* _health = nullptr;
};

} // namespace Game
