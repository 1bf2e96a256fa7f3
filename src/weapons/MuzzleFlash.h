#pragma once

#include "engine/object/Ref.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace Game {

class ParticlesEmitter;

// The fire at a weapon's muzzle: made once, and lit by every shot.
class MuzzleFlash {
public:
    // Without a template there is none. A detached one stays behind when the weapon moves on.
    void Make(const Engine::SceneObject* flashTemplate, Engine::Transform* muzzle, bool isDetached);
    bool IsThere() const { return !_emitters.empty(); }
    void Show(const Engine::Transform* muzzle);
    void Stop();
    // With the weapon.
    void Destroy();
    // From now on it moves with the muzzle.
    void Attach(Engine::Transform* muzzle);

private:
    std::vector<ParticlesEmitter*> _emitters;
    Engine::Ref<Engine::SceneObject> _detached;
};

} // namespace Game
