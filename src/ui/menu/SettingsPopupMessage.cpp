/*
 * Fills a settings popup from the stored settings and writes changes back. Switches and the volume
 * slider act through callbacks as they are used, while camera sensitivity is kept in its slider
 * and stored in Disable. Enable sets up the switches on its first run and refreshes what they show
 * on every run; UpdatePopup then keeps the volume, the value labels and the list of buttons
 * current. Whether the client is idle decides which buttons and lists are shown.
 */
#include "ui/menu/SettingsPopupMessage.h"

#include "account/Account.h"
#include "characters/input/MappedInputManager.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "session/ClientManager.h"
#include "ui/framework/UIManager.h"
#include "ui/options/ControlMappingScreenTab.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/ProfileScreen.h"
#include "ui/widgets/controls/ButtonSwitcher.h"

namespace Game::UI {

REFLECT(SettingsPopupMessage, AsynchronousPopupMessage, FIELD(_closeButtons), FIELD(_soundsSwitcher),
        FIELD(_musicSwitcher), FIELD(_vSyncSwitcher), FIELD(_vSyncSwitcherTitle), FIELD(_videoQualitySwitcher),
        FIELD(_cameraSensitivitySlider), FIELD(_cameraSensitivitySliderValueLabel), FIELD(_masterVolumeSlider),
        FIELD(_masterVolumeSliderValueLabel), FIELD(_publicIdLabel), FIELD(_publicIdButton), FIELD(_optionsButton),
        FIELD(_buttonsList), FIELD(_leftButtonsLabel), FIELD(_rightButtonsLabel))

using VSyncMode = GraphicsQualityManager::VSyncMode;
using Preset = GraphicsQualityManager::Preset;

namespace {

// The switch's places count from 1.
int PlaceOf(Preset preset) {
    // Low needs the value 0 to land on place 1. Whatever lies outside Low to High gets 4, the
    // place of Ultra in the list built by InitSwitchers.
    return preset >= Preset::Low && preset <= Preset::High ? static_cast<int>(preset) + 1 : 4;
}

} // namespace

void SettingsPopupMessage::OnInit() {
    for (Engine::Button* button : _closeButtons)
        button->onClick.Add(this, &SettingsPopupMessage::OnCloseButtonClick);
    _publicIdButton->onClick.Add(&ProfileInfoTab::CopyPublicId);
    // The cast drops the fraction: dragging to 37.8 passes on 37, and UpdatePopup then moves the
    // slider to the stored number.
    _masterVolumeSlider->onValueChanged.Add(
        this, [](float value) { LocalSettings::Instance().SetMasterVolume(static_cast<int>(value)); });
}

// Its switches sleep until all of the popup is awake.
void SettingsPopupMessage::InitSwitchers() {
    LocalSettings& settings = LocalSettings::Instance();
    _soundsSwitcher->Init(
        settings.IsSoundEnabled(), [] { LocalSettings::Instance().SetIsSoundEnabled(true); },
        [] { LocalSettings::Instance().SetIsSoundEnabled(false); });
    _musicSwitcher->Init(
        settings.IsMusicEnabled(), [] { LocalSettings::Instance().SetIsMusicEnabled(true); },
        [] { LocalSettings::Instance().SetIsMusicEnabled(false); });
    // On means every refresh, off every second one; any other stored mode would show as off.
    _vSyncSwitcher->Init(
        settings.VSyncMode() == VSyncMode::EveryVBlank,
        [] { GraphicsQualityManager::Instance().ChangeVSyncMode(VSyncMode::EveryVBlank); },
        [] { GraphicsQualityManager::Instance().ChangeVSyncMode(VSyncMode::EverySecondVBlank); });
    std::vector<Engine::Action<>> qualities;
    // The order has to match PlaceOf, which counts places from 1: the third entry, High, is place
    // 3.
    for (const Preset preset : {Preset::Low, Preset::Medium, Preset::High, Preset::Ultra})
        qualities.push_back([preset] { GraphicsQualityManager::Instance().ChangeGraphicsQuality(preset); });
    _videoQualitySwitcher->Init(PlaceOf(settings.CurrentGraphicsQuality()), qualities);
}

void SettingsPopupMessage::Enable() {
    // The exchange returns the old value, so the setup runs on the first Enable only; later ones
    // just refresh what the switches show.
    if (!std::exchange(_hasSwitchers, true))
        InitSwitchers();
    const LocalSettings& settings = LocalSettings::Instance();
    _soundsSwitcher->ForceUpdateVisualState(settings.IsSoundEnabled());
    _musicSwitcher->ForceUpdateVisualState(settings.IsMusicEnabled());
    _vSyncSwitcher->ForceUpdateVisualState(settings.VSyncMode() == VSyncMode::EveryVBlank);
    _vSyncSwitcherTitle->SetText(TextsManager::GetTextFormat("{0}FPS", GraphicsQualityManager::GetMaxFPS()));
    _videoQualitySwitcher->ForceUpdateVisualState(PlaceOf(settings.CurrentGraphicsQuality()));
    _cameraSensitivitySlider->SetValue(settings.Sensititvity());
    _publicIdLabel->SetText(Account::Instance().PublicId());
    const bool isInMatch = !ClientManager::Instance()->IsIdle();
    // With an empty public id there is nothing to copy, so the button stays hidden outside a match
    // too.
    _publicIdButton->SetObjectActive(!isInMatch && !Account::Instance().PublicId().empty());
    _optionsButton->SetObjectActive(!isInMatch);
}

// He may take up something else while he reads.
void SettingsPopupMessage::ListButtons() {
    const MappedInputManager& input = *MappedInputManager::Instance();
    const bool isShown = !ClientManager::Instance()->IsIdle() && !input.IsTouchUsed();
    _buttonsList->SetActive(isShown);
    // The labels keep their old text while the list is hidden; they are filled again in the same
    // call that shows it.
    if (!isShown)
        return;
    const auto [left, right] =
        ControlMappingScreenTab::ListButtons(input.ControllerType == Engine::ControllerType::Gamepad);
    _leftButtonsLabel->SetText(left);
    _rightButtonsLabel->SetText(right);
}

void SettingsPopupMessage::UpdatePopup() {
    ListButtons();
    // Read from the slider rather than the settings, since the new sensitivity isn't stored until
    // Disable; 1.5 reads as 1.50.
    _cameraSensitivitySliderValueLabel->SetText(TextsManager::Format("{0:0.00}", _cameraSensitivitySlider->Value()));
    const int volume = LocalSettings::Instance().MasterVolume(); // who switches on what was silent makes it louder
    _masterVolumeSlider->SetValue(static_cast<float>(volume), false);
    _masterVolumeSliderValueLabel->SetText(std::to_string(volume));
}

void SettingsPopupMessage::Disable() {
    LocalSettings::Instance().SetSensititvity(_cameraSensitivitySlider->Value());
}

} // namespace Game::UI
