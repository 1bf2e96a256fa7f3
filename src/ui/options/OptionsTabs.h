#pragma once

#include "engine/ui/EventSystem.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/framework/UnsavedChanges.h"

namespace Engine {
class Button;
class Slider;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;

// A page of the settings that a row opens. It leads back to the rows.
class OptionsEditorTab : public AbstractScreenTab, public IUnsavedChanges {
    REFLECTED(OptionsEditorTab)

public:
    void OnBackButtonClicked() override { CloseTab(); }
    bool AsksBefore(const Engine::Action<>& leaving) override;
    void Disable() override;

protected:
    OptionsEditorTab() = default;

    // There is something that isn't saved.
    virtual bool HasChanged() const { return false; }
    virtual void Store() {}
    virtual void Discard() { Enable({}); }
    // Goes on once the changes are stored.
    virtual void Save(const Engine::Action<>& then);
    void SaveAndClose() { Save(CloseTab); }

    static void CloseTab();
};

// How fast the view turns.
class SensitivityScreenTab : public OptionsEditorTab {
    REFLECTED(SensitivityScreenTab)

public:
    void MandatoryInit() override;
    void Enable(const EnableSate& state) override;

private:
    bool HasChanged() const override;
    void Store() override;

    Engine::Button* _confirmButton = nullptr;
    Engine::Button* _resetButton = nullptr;
    Engine::Slider* _sensitivitySlider = nullptr;
};

// Heard while the sliders move.
class VolumeSettingsTab : public OptionsEditorTab {
    REFLECTED(VolumeSettingsTab)

public:
    void MandatoryInit() override;
    void Enable(const EnableSate& state) override;

private:
    void SaveVolumeSettings() const;
    void OnResetButtonClick();

    Engine::Slider* _musicVolumeSlider = nullptr;
    Engine::Slider* _soundVolumeSlider = nullptr;
    Engine::Button* _buttonConfirm = nullptr;
    Engine::Button* _buttonReset = nullptr;
};

// How well the keys on the battle's buttons are seen.
class ButtonHintsOpacityTab : public OptionsEditorTab {
    REFLECTED(ButtonHintsOpacityTab)

public:
    void MandatoryInit() override;
    void Enable(const EnableSate& state) override;

private:
    bool HasChanged() const override;
    void Store() override;
    void DiscardOpacity();

    Engine::Button* _confirmButton = nullptr;
    Engine::Button* _discardButton = nullptr;
    Engine::Slider* _slider = nullptr;
};

// A picture of the gamepad with the signs of its buttons, and what they do.
class GamepadLayoutScreenTab : public OptionsEditorTab {
    REFLECTED(GamepadLayoutScreenTab)

public:
    struct Sign {
        REFLECTED_RECORD(Sign)

        Engine::UIImage* image = nullptr;
        std::string element; // as the maps of buttons name it
        // What this button does, or a stick with all its ways, and a line that leads there.
        Engine::UIText* words = nullptr;
        std::string group;
    };

    void MandatoryInit() override;
    void Enable(const EnableSate& state) override;

private:
    Engine::Button* _closeButton = nullptr;
    std::vector<Sign> _signs; // where the buttons are
};

// Shows a slider's value while the pointer is there. Who has come by a gamepad still reads it on his way to "Save".
class SliderValueView : public Engine::Component,
                        public Engine::IPointerEnterHandler,
                        public Engine::IPointerExitHandler,
                        public Engine::ISelectHandler {
    REFLECTED(SliderValueView)

public:
    void OnPointerEnter(Engine::PointerEventData& pointer) override;
    void OnPointerExit(Engine::PointerEventData& pointer) override;
    void OnSelect() override;
    void Update() override;

private:
    CustomCanvasGroup* _canvasGroup = nullptr;
    Engine::Slider* _slider = nullptr;
    Engine::UIText* _label = nullptr;
    std::string _formatString = "{0}";
};

} // namespace Game::UI
