#pragma once

#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/MaterialAnimation.h"

namespace Game {

// For players who want to see no bodies: the dead character stays where it stood and fades away.
class OverridedDeathRagdoll : public AbstractRagdoll {
    REFLECTED(OverridedDeathRagdoll)

public:
    void InitCharacter(Character& character) override;
    void UpdateRagdoll() override;
    // Fades from the beginning, then hides itself.
    void EnableInvisible();

private:
    // A copy of a weapon's part, and the part.
    struct WeaponPart {
        Engine::Transform* copy;
        Engine::Ref<Engine::Renderer> original;
    };

    void ReplaceMaterialsInOutfit(Character& character);
    void ReplaceMaterialInRenderer(Engine::Renderer& renderer);
    Engine::Routine Fade();

    Engine::Material* _invisibleMat = nullptr;
    MaterialAnimation::MaterialAnimationSettings _settings;

    std::vector<Engine::Renderer*> _renderersToHide;
    std::vector<WeaponPart> _weaponsMapping;
};

} // namespace Game
