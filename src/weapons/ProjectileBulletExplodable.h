#pragma once

#include "engine/math/Quaternion.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Vexnet {
class AbstractTriggerMessage;
}

namespace Game {

class AbstractAbility;
class Character;
class Explodable;
class ParticlesEmitter;
class TriggerExplodableComponent;
class WeaponModificators;

// Makes the bullets of the weapon beside it explode where they end.
class ProjectileBulletExplodable : public Engine::Component {
    REFLECTED(ProjectileBulletExplodable)

public:
    // On a surface with this normal.
    void Explode(const Engine::Vector3& position, const Engine::Vector3& normal, Character* shooter);
    void Explode(const Engine::Vector3& position, const Engine::Quaternion& rotation, Character* shooter = nullptr);

    // What changes the explosions of missiles changes these, too.
    void ApplyUpgrades(const AbstractAbility* ability, const WeaponModificators& modificators);

    void Awake() override;

private:
    void OnTrigger(Vexnet::AbstractTriggerMessage& message);
    void EmitDecal(const Engine::Transform& explosion);

    Explodable* _explodableTemplate = nullptr;
    int _explodablesPoolSize = 5; // explosions at the same time
    ParticlesEmitter* _buletHitDecalsTemplate = nullptr;
    Engine::Transform* _helperTransform = nullptr; // stands where decals are put
    int _decalsLayerMask = 0;
    float _raycastOffset = 0.2f;
    float _rayLength = 0.3f;
    float _decalOffset = 0.03f;
    TriggerExplodableComponent* _trigger = nullptr;

    ParticlesEmitter* _decalsEmitter = nullptr;
    std::vector<Engine::Ref<Explodable>> _explodablesPool;
    std::size_t _currentExplodableIndex = 0;
};

} // namespace Game
