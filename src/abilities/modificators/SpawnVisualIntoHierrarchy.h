#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "engine/math/Vector.h"

namespace Engine {
class SceneObject;
}

namespace Game {

// Gives the character something to wear or to carry that is only to be seen.
class SpawnVisualIntoHierrarchy : public AbstractModificator {
    REFLECTED(SpawnVisualIntoHierrarchy)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    Engine::SceneObject* _visual = nullptr;
    Engine::Vector3 _pivot; // where it is, seen from the bone that it names, or else from the character
};

} // namespace Game
