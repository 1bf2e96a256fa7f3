#pragma once

#include "characters/Health.h"

namespace Game {

// A thing that falls to pieces when its health is gone.
class BreakableObject : public Engine::Component {
    REFLECTED(BreakableObject)

public:
    void BreakIntoPieces() { SetState(true); }
    void SetState(bool isBroken);

    Game::Health* Health() const { return _health; }
    Engine::Transform* HealthTransform() const { return _healthTransform; }

    void Awake() override;

private:
    void ProcessDeath(const Health::DeathInfo& info) { SetState(true); }

    std::vector<Engine::SceneObject*> _solidObjects;
    bool _shouldUnparentBrokenObjects = false; // the pieces stay behind when what they belong to moves
    std::vector<Engine::SceneObject*> _brokenObjects;
    std::vector<Engine::SceneObject*> _particles;
    Game::Health* _health = nullptr;
    Engine::Transform* _healthTransform = nullptr; // where its health is shown
};

} // namespace Game
