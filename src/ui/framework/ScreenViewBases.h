#pragma once

#include "engine/ui/EventSystem.h"
#include "ui/framework/ScreenView.h"

namespace Engine {
class Canvas;
}

namespace Game::UI {

class CustomCanvasGroup;

// Shows views outside any screen.
class AbstractScreenViewTestRoot : public Engine::Component, public IViewRoot {
    REFLECTED(AbstractScreenViewTestRoot)

public:
    void SetActive(bool enabled);
    void TriggerOnDataChanged();

    bool IsEnabled() const override { return _isEnabled; }
    bool ParentIsEnabled() const override { return _isEnabled; }
    IViewRoot* GetTopParent() override { return this; }
    void Update() override;

private:
    EnableSate _testEnableSate;
    bool _isEnabled = false;
};

// Can be shown and hidden by itself, with a fade.
class CanvasGroupScreenView : public AbstractScreenView {
    REFLECTED(CanvasGroupScreenView)

public:
    void SetActive(bool enabled);
    float CanvasGroupAlpha() const;
    bool IsEnabled() const override;
    void Awake() final;

protected:
    CanvasGroupScreenView() = default;

    virtual void OnSetActive(bool enabled) {}

private:
    CustomCanvasGroup* _canvasGroup = nullptr;
    bool _isActive = false;
};

// Switches a canvas of its own with its screen.
class CanvasAndRaycasterControllerScreenView : public AbstractScreenView {
    REFLECTED(CanvasAndRaycasterControllerScreenView)

protected:
    void OnParentEnable(const EnableSate& state) override { SetContentEnabled(true); }
    void OnParentDisable() override { SetContentEnabled(false); }

private:
    void SetContentEnabled(bool isOn);

    Engine::Canvas* _contentCanvas = nullptr;
    Engine::GraphicRaycaster* _cotentRaycaster = nullptr;
};

// Shows something while it is held.
class AbstractHideableView : public Engine::Component,
                             public Engine::IPointerDownHandler,
                             public Engine::IPointerUpHandler {
    REFLECTED(AbstractHideableView)

public:
    void OnPointerDown(Engine::PointerEventData& pointer) override;
    void OnPointerUp(Engine::PointerEventData& pointer) override;

protected:
    AbstractHideableView() = default;

private:
    CustomCanvasGroup* _hideableGroup = nullptr;
};

} // namespace Game::UI
