/*
 * Holds the editor pages for sensitivity, volume, button hints and the gamepad picture, and the
 * label that shows a slider's value. OptionsEditorTab carries the shared way out: a page tells
 * through HasChanged whether its slider differs from LocalSettings, and Store writes it there.
 * AsksBefore uses both to offer saving or discarding, and Disable stores what is still unsaved.
 * The volume page writes on each slider move instead and leaves HasChanged at false, so it never
 * asks.
 */
#include "ui/options/OptionsTabs.h"

#include "characters/input/MappedInputManager.h"
#include "core/audio/AudioConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/battle/buttons/GamepadSpriteCollection.h"
#include "ui/framework/UIManager.h"
#include "ui/options/ControlMappingScreenTab.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

// The two fields marked MayBeMissing are the ones that GamepadLayoutScreenTab::Enable checks for
// null.
REFLECT(OptionsEditorTab, AbstractScreenTab)
REFLECT(SensitivityScreenTab, OptionsEditorTab, FIELD(_confirmButton), FIELD(_resetButton), FIELD(_sensitivitySlider))
REFLECT(VolumeSettingsTab, OptionsEditorTab, FIELD(_musicVolumeSlider), FIELD(_soundVolumeSlider),
        FIELD(_buttonConfirm), FIELD(_buttonReset))
REFLECT(ButtonHintsOpacityTab, OptionsEditorTab, FIELD(_confirmButton), FIELD(_discardButton), FIELD(_slider))
REFLECT(GamepadLayoutScreenTab::Sign, Engine::NoBase, FIELD(image, Engine::MayBeMissing), FIELD(element),
        FIELD(words, Engine::MayBeMissing), FIELD(group))
REFLECT(GamepadLayoutScreenTab, OptionsEditorTab, FIELD(_closeButton), FIELD(_signs))
REFLECT(SliderValueView, Engine::Component, FIELD(_canvasGroup), FIELD(_slider), FIELD(_label), FIELD(_formatString))

void OptionsEditorTab::CloseTab() {
    UIManager::Instance()->ActivateOptionsScreen();
}

// False means the caller may leave at once. True means a dialog has taken over and leaving runs
// later, from the save or discard button, so the caller must not go on by itself.
bool OptionsEditorTab::AsksBefore(const Engine::Action<>& leaving) {
    if (!HasChanged())
        return false;
    Popups().ShowDialogMessage({.message = TextsManager::GetText("settings_save_question"),
                                .confirm = {{.label = TextsManager::GetText("settings_save"),
                                             .onClick =
                                                 [=, this] {
                                                     Popups().HideDialogMessage();
                                                     Save(leaving);
                                                 }}},
                                .ok = {{.label = TextsManager::GetText("settings_discard"),
                                        .onClick =
                                            [=, this] {
                                                Popups().HideDialogMessage();
                                                // Must come before leaving. By default it runs
                                                // Enable again, which puts the stored value back
                                                // into the slider; otherwise Disable would still see
                                                // a change and store what the player threw away.
                                                Discard();
                                                leaving();
                                            }}},
                                .cancel = {{}}});
    return true;
}

// Whatever else leads away has asked; a squad's match doesn't wait for it.
void OptionsEditorTab::Disable() {
    // After a save or a discard the slider matches the setting again, so this stores only when the
    // page is closed without an answer.
    if (HasChanged())
        Store();
}

void OptionsEditorTab::Save(const Engine::Action<>& then) {
    Store();
    then();
}

void SensitivityScreenTab::MandatoryInit() {
    _confirmButton->onClick.Add(this, &SensitivityScreenTab::SaveAndClose);
    _resetButton->onClick.Add(this, [this] {
        // The default goes into the setting as well as the slider. HasChanged is then false, and
        // leaving raises no question.
        LocalSettings::Instance().SetSensititvity(LocalSettings::DEFAULT_SENSITIVITY);
        _sensitivitySlider->SetValue(LocalSettings::DEFAULT_SENSITIVITY);
    });
}

void SensitivityScreenTab::Enable(const EnableSate& state) {
    _sensitivitySlider->SetValue(LocalSettings::Instance().Sensititvity());
}

bool SensitivityScreenTab::HasChanged() const {
    // An exact comparison is enough, as Enable fills the slider from this same setting. Moving it
    // away and back to the same value counts as no change.
    return _sensitivitySlider->Value() != LocalSettings::Instance().Sensititvity();
}

void SensitivityScreenTab::Store() {
    LocalSettings::Instance().SetSensititvity(_sensitivitySlider->Value());
}

void VolumeSettingsTab::MandatoryInit() {
    const AudioConfig& config = AudioConfig::Instance();
    for (Engine::Slider* slider : {_musicVolumeSlider, _soundVolumeSlider}) {
        // The range is set before the listener is added, so that a value moved by the new limits
        // isn't saved over the stored volumes.
        slider->SetRange(config.audioVolumeMin, config.audioVolumeMax);
        slider->onValueChanged.Add(this, [this](float) { SaveVolumeSettings(); });
    }
    _buttonConfirm->onClick.Add(this, [] { CloseTab(); });
    _buttonReset->onClick.Add(this, &VolumeSettingsTab::OnResetButtonClick);
}

// What is off stands at the least volume.
void VolumeSettingsTab::Enable(const EnableSate& state) {
    const LocalSettings& settings = LocalSettings::Instance();
    const float least = AudioConfig::Instance().audioVolumeMin;
    // With music off and a stored volume of 0.7, the slider stands at audioVolumeMin. Opening the
    // page doesn't touch the stored 0.7.
    const float music = settings.IsMusicEnabled() ? settings.MusicVolume() : least;
    const float sound = settings.IsSoundEnabled() ? settings.SoundVolume() : least;
    // Passing false fills the sliders without reporting a change. SaveVolumeSettings writes both
    // volumes at once, so a report from the first slider would store the second one's old
    // position.
    _musicVolumeSlider->SetValue(music, false);
    _soundVolumeSlider->SetValue(sound, false);
}

void VolumeSettingsTab::SaveVolumeSettings() const {
    LocalSettings& settings = LocalSettings::Instance();
    settings.SetMusicVolume(_musicVolumeSlider->Value());
    settings.SetSoundVolume(_soundVolumeSlider->Value());
}

// Reset means the greatest volume for both. The sliders are set quietly and saved once, when both
// have their new value.
void VolumeSettingsTab::OnResetButtonClick() {
    const float greatest = AudioConfig::Instance().audioVolumeMax;
    _musicVolumeSlider->SetValue(greatest, false);
    _soundVolumeSlider->SetValue(greatest, false);
    SaveVolumeSettings();
}

void ButtonHintsOpacityTab::MandatoryInit() {
    // The limits must be in place before Enable puts the stored opacity into the slider.
    _slider->SetRange(0, 1);
    _confirmButton->onClick.Add(this, &ButtonHintsOpacityTab::SaveAndClose);
    _discardButton->onClick.Add(this, &ButtonHintsOpacityTab::DiscardOpacity);
}

void ButtonHintsOpacityTab::Enable(const EnableSate& state) {
    _slider->SetValue(LocalSettings::Instance().ButtonHintsOpacity());
}

bool ButtonHintsOpacityTab::HasChanged() const {
    return _slider->Value() != LocalSettings::Instance().ButtonHintsOpacity();
}

void ButtonHintsOpacityTab::Store() {
    LocalSettings::Instance().SetButtonHintsOpacity(_slider->Value());
}

// Puts DEFAULT_OPACITY into the setting and the slider and stays on the page. It doesn't go back
// to the value from before the edit; that is what the inherited Discard does.
void ButtonHintsOpacityTab::DiscardOpacity() {
    LocalSettings::Instance().SetButtonHintsOpacity(LocalSettings::DEFAULT_OPACITY);
    _slider->SetValue(LocalSettings::DEFAULT_OPACITY);
}

void GamepadLayoutScreenTab::MandatoryInit() {
    _closeButton->onClick.Add(this, [] { CloseTab(); });
    // Another one may have other signs on its buttons.
    MappedInputManager::Instance()->connectedGamepadCountChange.Add(this, [this](int) {
        // A closed page needs nothing here, as Enable reads the gamepad's name afresh when it
        // opens.
        if (Enabled())
            Enable({});
    });
}

void GamepadLayoutScreenTab::Enable(const EnableSate& state) {
    // With several gamepads connected, the signs are those of the first.
    const auto* pictures = GamepadSpriteCollection::Of(MappedInputManager::Instance()->GetFirstJoystickName());
    for (const Sign& sign : _signs) {
        if (sign.image)
            sign.image->SetSprite(
                pictures->TryGetGlyph(Engine::InputMapper::ElementId(Engine::ControllerType::Gamepad, sign.element)));
        if (!sign.words) // it always does the same
            continue;
        // Asked for at each Enable, so a mapping changed in the meantime shows when the page opens
        // again. A group without actions gives an empty text, and its label is hidden.
        const std::string words = ControlMappingScreenTab::NameActionsOf(sign.group);
        sign.words->SetText(words);
        sign.words->SetObjectActive(!words.empty());
    }
}

void SliderValueView::OnPointerEnter(Engine::PointerEventData&) {
    _canvasGroup->Show();
}

void SliderValueView::OnPointerExit(Engine::PointerEventData&) {
    _canvasGroup->Hide();
}

// There is no counterpart that hides the value when the selection moves on; only a pointer that
// leaves does so.
void SliderValueView::OnSelect() {
    _canvasGroup->Show();
}

// Reads the slider each frame instead of listening to it, so values set without a report, as on
// the volume page, are shown too.
void SliderValueView::Update() {
    _label->SetText(TextsManager::Format(_formatString, _slider->Value()));
}

} // namespace Game::UI
