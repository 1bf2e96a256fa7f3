#pragma once

#include "ui/popups/PopupMessage.h"

namespace Engine {
class Slider;
}

namespace Game::UI {

class ButtonSwitcher;
class ButtonSwitcherMod4;

// What players change most often. It takes effect at once; the sensitivity when the popup closes.
class SettingsPopupMessage : public AsynchronousPopupMessage {
    REFLECTED(SettingsPopupMessage)

public:
    void Enable() override;
    void Disable() override;
    void OnInit() override;
    void UpdatePopup() override;

private:
    void InitSwitchers();
    void ListButtons();
    void OnCloseButtonClick() { Hide(false); }

    std::vector<Engine::Button*> _closeButtons;
    ButtonSwitcher* _soundsSwitcher = nullptr;
    ButtonSwitcher* _musicSwitcher = nullptr;
    ButtonSwitcher* _vSyncSwitcher = nullptr; // a picture for each refresh of the display, or for every second
    Engine::UIText* _vSyncSwitcherTitle = nullptr;
    ButtonSwitcherMod4* _videoQualitySwitcher = nullptr;
    Engine::Slider* _cameraSensitivitySlider = nullptr;
    Engine::UIText* _cameraSensitivitySliderValueLabel = nullptr;
    Engine::Slider* _masterVolumeSlider = nullptr;
    Engine::UIText* _masterVolumeSliderValueLabel = nullptr;
    Engine::UIText* _publicIdLabel = nullptr;
    Engine::Button* _publicIdButton = nullptr; // copies it
    Engine::Button* _optionsButton = nullptr;  // to all settings; not out of a match
    // What the keys or buttons do, for a match.
    Engine::SceneObject* _buttonsList = nullptr;
    Engine::UIText *_leftButtonsLabel = nullptr, *_rightButtonsLabel = nullptr;

    bool _hasSwitchers = false;
};

} // namespace Game::UI
