#pragma once

#include "characters/PickableItem.h"
#include "core/assets/AsynchronousTextureLoader.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/scene/Component.h"

#include <string>

namespace Engine {
class Animator;
class ParticleSystem;
} // namespace Engine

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

// A thing that appears with a special animation.
class SpecialAnimationProps : public Engine::Component {
    REFLECTED(SpecialAnimationProps)

public:
    // The hero's bone on which it hangs.
    std::string RootBoneName() const { return rootBoneName.empty() ? "Root" : rootBoneName; }
    bool TryToPlaceOutside() const { return tryToPlaceOutside; }
    // Whether it is seen with that animation of the hero.
    bool BelongsTo(std::string_view animation) const;
    bool IsTexturesLoadingInProgress() const;

    // How it begins, or how it stays.
    void Play(bool useStart);
    void Play(const std::string& animation, float normalizedTime);

    void Awake() override;
    void OnDestroy() override;

private:
    std::string rootBoneName;
    bool tryToPlaceOutside = false;
    bool _forceStartAnimation = false;
    std::vector<std::string> _specificAnimationNames; // none: all
    std::vector<Addressables::TextureTarget> _textureLoaders;
    std::vector<std::unique_ptr<Addressables::AsynchronousTextureLoader>> _loaders;
    Engine::Animator* _animator = nullptr; // its own
};

} // namespace Game
