#pragma once

#include "core/assets/DisplayTargets.h"
#include "core/audio/IToggleSource.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Button;
class Graphic;
class LayoutGroup;
class Toggle;
class UIText;
struct Color;
} // namespace Engine

namespace Game {
class ColorData;
class CustomToggleData;
} // namespace Game

namespace Game::UI {

class AsynchronousImage;
class CustomCanvasGroup;

// Turns on and off with a look of its own for each. As a rule the player can only turn it on, and its owner or its
// group turns it off.
class CustomToggle : public Engine::Component, public Utils::IToggleSource {
    REFLECTED(CustomToggle)

public:
    void SetIsOn(bool value, Fade fade = Fade::Smooth) { SetActive(value, fade == Fade::None, true); }
    void SetIsOnWithoutNotify(bool value, Fade fade = Fade::Smooth) { SetActive(value, fade == Fade::None, false); }
    void SetActive(bool value, bool immediately, bool needOnChange);
    void SetData(CustomToggleData* data);
    // The colours of that state; the first one sets all.
    void SetColor(bool isActive);
    void SetLabelColor(bool isActive);
    void SetBGColor(bool isActive);
    void SetBorderColor(bool isActive);
    void SetLayoutGroupsActive(bool active);

    // By the screen to which it belongs: its pictures are there only while that is shown.
    void OnScreenEnable();
    void OnScreenDisable();

    bool IsOn() const override { return _isOn; }
    Engine::Event<bool>& OnValueChanged() override { return onValueChanged; }
    bool Interactable();
    void SetInteractable(bool value);
    Engine::Button* GetButton();

    void Awake() override;

    Engine::Event<bool> onValueChanged;

private:
    void OnClick();
    void Paint(Engine::Graphic* part, Engine::Color ColorData::* color) const;
    Engine::Routine CountDown();

    CustomCanvasGroup* _enabledGraphics = nullptr;
    CustomCanvasGroup* _disabledGraphics = nullptr;
    AsynchronousImage* _icon = nullptr;
    std::vector<Engine::Ref<AsynchronousImage>> _asyncImages;
    Engine::Graphic* _bg = nullptr;
    Engine::Graphic* _border = nullptr;
    Engine::UIText* _label = nullptr;
    Engine::UIText* _timerLabel = nullptr;
    std::vector<Engine::LayoutGroup*> _layoutGroups; // at work only while the screen is shown
    CustomToggleData* _data = nullptr;
    bool _canSetActiveOnlyWhenIsOff = true;
    bool _isOn = false;

    Engine::Button* _button = nullptr;
};

// Of the toggles below it only one is on.
class CustomToggleGroup : public Engine::Component {
    REFLECTED(CustomToggleGroup)

public:
    void OnToggleActive(std::size_t index);

    void Awake() override;

private:
    std::vector<Engine::Ref<CustomToggle>> _toggles;
};

// Turns the toggle of its object off again after a while, and refuses clicks meanwhile.
class ToggleDelayedDeactivator : public Engine::Component {
    REFLECTED(ToggleDelayedDeactivator)

public:
    void ToggleValueChanged(bool value);

    void Awake() override;

private:
    Engine::Routine Deactivate();

    float _delay = 0; // seconds
    Engine::Toggle* _toggle = nullptr;
};

} // namespace Game::UI
