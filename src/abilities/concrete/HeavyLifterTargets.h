#pragma once

#include "characters/CharacterRelations.h"

namespace Engine {
class Collider;
class Rigidbody;
} // namespace Engine
namespace Utils {
class EllipticCone;
}
namespace Vexnet {
class NetworkIdentity;
}

namespace Game {

class ColliderMaterial;
class ColliderMaterialPreset;

// Picks the loose thing before the character that is nearest and can be seen.
class HeavyLifterGrabTargetSelector : public AbstractTargetSelector<Vexnet::NetworkIdentity*, Character> {
    REFLECTED(HeavyLifterGrabTargetSelector)

public:
    Engine::Vector3 Size() const override { return Engine::Vector3::One(); }
    // Null when there is none.
    Vexnet::NetworkIdentity* Select(const Character* initiator) const override;

private:
    bool CanGrab(const Engine::Rigidbody& body, const Engine::Collider& collider) const;
    bool IsHidden(const Engine::Vector3& center, float distance) const;

    int _targetsSelectorLayerMask = 0;
    int _targetBlockersLayerMask = 0;
    std::vector<ColliderMaterialPreset*> _excludeMaterials; // these hide nothing
    int _searchedEntitiesLimit = 0;
    float _minDistance = 0;
    Utils::EllipticCone* _viewCone = nullptr;

    mutable std::vector<Engine::Collider*> _collidersBuffer; // made once, for it is asked in every step
};

// Picks the enemy in a cone at whom things are thrown, if there is one.
class ThrowTargetsSelector : public CharacterTargetSelectorCone {
    REFLECTED(ThrowTargetsSelector)

public:
    // Always one entry, which may be null.
    std::vector<Character*> Select(const Character* initiator) const override;
};

// The same for matches between two teams only.
class HeavyLifterThrowTargetsSelector : public ThrowTargetsSelector {
    REFLECTED(HeavyLifterThrowTargetsSelector)

protected:
    bool CheckTargetTeam(TeamId initiatorTeam, const Character* possibleTarget) const override {
        return IsMatchOfTwo(initiatorTeam, possibleTarget) &&
               ThrowTargetsSelector::CheckTargetTeam(initiatorTeam, possibleTarget);
    }
};

} // namespace Game
