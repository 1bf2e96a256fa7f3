#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/graphics/Material.h"

#include <span>
#include <string_view>
#include <unordered_map>

namespace Game {

// The materials of a state that shows on the whole character, and how it begins and ends.
class MaterialAnimation : public Engine::ConfigAsset {
    REFLECTED(MaterialAnimation)

public:
    struct MaterialAnimationSettings {
        REFLECTED_RECORD(MaterialAnimationSettings)

        float animationTime = 0;    // seconds
        float effectEnableTime = 0; // seconds after the start
        Engine::Color startColor;
        Engine::Color endColor;
        float startPower = 0;
        float endPower = 0;
        float startSpeed = 0;
        float endSpeed = 0;
    };

    Engine::Material* characterMat = nullptr;
    Engine::Material* weaponMat = nullptr;
    MaterialAnimationSettings enterAnimSettings;
    MaterialAnimationSettings exitAnimSettings;
};

namespace CharacterLogic {

class VisualBehaviour;
struct MaterialData;

// Takes one character into such a state, or out of it.
class MaterialAnimation {
public:
    using Settings = Game::MaterialAnimation::MaterialAnimationSettings;

    explicit MaterialAnimation(VisualBehaviour& behaviour) : _visualBehaviour(behaviour) {}
    virtual ~MaterialAnimation() = default;

    // An immediate one is over at once.
    void StartTransition(bool enable, const Settings& settings, bool immediate);
    // Once per frame.
    virtual void UpdateMaterial();
    // It goes on with somebody else, and looks as it did before the state.
    void GiveBack(Engine::Renderer& renderer, Engine::Material* baseMaterial);

    bool IsActive = false;

protected:
    using PropertyNames = std::span<const std::string_view>;

    virtual void OnTransitionStart() = 0;
    virtual void OnAnimationUpdate() = 0;
    virtual void OnTransitionEnd() = 0;

    float Progress() const { return _time / _settings.animationTime; }
    // Remembers how the renderers look and gives them the state's material. Those without any stay as they are, and
    // those that have it still.
    void PutOn(Engine::Material* MaterialData::* material, PropertyNames keptProperties);
    void TakeOff(PropertyNames keptProperties);

    bool _enable = false;
    VisualBehaviour& _visualBehaviour;
    float _time = 0;
    Settings _settings;
    bool _isEffectEnabled = false;
    std::unordered_map<const Engine::Renderer*, Engine::MaterialPropertyBlock> _savedMaterialProperties;
};

class FadeMaterialAnimation : public MaterialAnimation {
public:
    using MaterialAnimation::MaterialAnimation;

protected:
    void OnTransitionStart() override;
    void OnAnimationUpdate() override;
    void OnTransitionEnd() override;
};

// For one who hides in smoke from a player who sees through it.
class SmokeVisibilityMaterialAnimation : public MaterialAnimation {
public:
    using MaterialAnimation::MaterialAnimation;

protected:
    void OnTransitionStart() override;
    void OnAnimationUpdate() override;
    void OnTransitionEnd() override;
};

} // namespace CharacterLogic
} // namespace Game
