#pragma once

#include "core/frame/Singletons.h"
#include "engine/base/Event.h"
#include "engine/math/Vector.h"
#include "ui/framework/ServiceMessage.h"

namespace Engine {
class RectTransform;
}

namespace Game {

namespace UI {
class CustomCanvasScaler;
}

// The screens of the scene it stands in.
class UIManager : public Utils::Singleton<UIManager> {
    REFLECTED(UIManager)

public:
    // The banner of a maintenance, small or large; without maintenance it goes.
    void UpdateServiceMessageState(bool maximize) { _serviceMessage.UpdateState(maximize); }
    const UI::ServiceMessage& ServiceMessage() const { return _serviceMessage; }

    // These two may be missing.
    Engine::RectTransform* UIRoot() const { return _uiRoot; }
    UI::CustomCanvasScaler* CanvasScaler() const { return _canvasScaler; }
    // As wide as the whole interface, in the proportions of the given size.
    static Engine::Vector2 GetScaledRectSize(float originWidth, float originHeight);
    // Keeps what must be touched or read off the screen's covered edges.
    void InitSafeArea();

    void Awake() override;

    Engine::Event<> OnScreenChangeEnd;

private:
    Engine::RectTransform* _uiRoot = nullptr;
    UI::CustomCanvasScaler* _canvasScaler = nullptr;
    UI::ServiceMessage _serviceMessage;
};

} // namespace Game
