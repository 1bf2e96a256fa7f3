#pragma once

#include "characters/PickableItem.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/scene/Component.h"

#include <string>

namespace Engine {
class ParticleSystem;
}

namespace Game {

// What a part of a character's clothing does by itself.
class CharacterAccessoryVisualBehaviour : public Engine::Component {
    REFLECTED(CharacterAccessoryVisualBehaviour)

public:
    const std::string& AttachBoneName() const { return _attachBoneName; }
    // The kind of item whose events it shows.
    virtual PickableItemType RelatedPickableItemType() const { return PickableItemType::None; }
    // The carried item scored.
    virtual void ProcessSceneObjectiveTickScore() {}

private:
    std::string _attachBoneName;
};

// Money flies out of the case whenever it scores.
class CharacterMoneyCaseVisualBehaviour : public CharacterAccessoryVisualBehaviour {
    REFLECTED(CharacterMoneyCaseVisualBehaviour)

public:
    PickableItemType RelatedPickableItemType() const override { return PickableItemType::MoneyCase; }
    void ProcessSceneObjectiveTickScore() override;
    void OnDisable() override;

private:
    Engine::ParticleSystem* _effect = nullptr;
};

// Things that appear with a special animation.
class SpecialAnimationProps : public Engine::Component {
    REFLECTED(SpecialAnimationProps)

public:
    std::string rootBoneName; // of the character, on which it hangs
};

} // namespace Game
