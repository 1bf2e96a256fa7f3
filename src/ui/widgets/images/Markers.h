#pragma once

#include "core/text/Language.h"
#include "engine/scene/Component.h"
#include "guide/Ambience.h"
#include "ui/framework/INavigationAlertBehaviour.h"

#include <vector>

namespace Engine {
class SceneObject;
class UIImage;
} // namespace Engine

namespace Game {

namespace UI {

// A mark for news that is an object of its own.
class SceneObjectAlertBehaviour : public Engine::Component, public INavigationAlertBehaviour {
    REFLECTED(SceneObjectAlertBehaviour)

public:
    void SetAlertActive(bool enable) override;

private:
    Engine::SceneObject* _sceneObject = nullptr;
};

// Shows the label images that are made for the default language.
class GRBLabelsController : public Engine::Component {
    REFLECTED(GRBLabelsController)

public:
    struct GRBLabel {
        REFLECTED_RECORD(GRBLabel)
        Meta::Language language = Meta::Language::English;
        Engine::UIImage* image = nullptr;
    };

    void Awake() override;
    void Start() override;

    std::vector<GRBLabel> grbLabels;
};

// The effects behind a screen, of which one kind at a time is seen.
class FXBackground : public Engine::Component {
    REFLECTED(FXBackground)

public:
    using Type = BackgroundEffect;

    struct Effect {
        REFLECTED_RECORD(Effect)
        FXBackground::Type type = FXBackground::Type::None;
        Engine::SceneObject* sceneObject = nullptr;
    };

    void SetActive(Type type);

private:
    std::vector<Effect> _effects;
};

} // namespace UI

} // namespace Game
