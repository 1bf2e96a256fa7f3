/*
 * Toggles whose clicks and outside calls meet in SetActive, which fades the two looks, stores the
 * state, recolours the parts and raises an event on a change. A group listens to that event and
 * turns its other toggles off without notice, so they set off no further round. The owning screen
 * loads and unloads the pictures and thereby starts and ends the countdown. The delayed
 * deactivator works on an engine toggle instead.
 */
#include "ui/widgets/controls/CustomToggle.h"

#include "content/look/LookAssets.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/UIText.h"
#include "progression/schedule/AbstractTimer.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

namespace Game::UI {

REFLECT(CustomToggle, Engine::Component, FIELD(_enabledGraphics), FIELD(_disabledGraphics, Engine::MayBeMissing),
        FIELD(_icon, Engine::MayBeMissing), FIELD(_asyncImages), FIELD(_bg, Engine::MayBeMissing),
        FIELD(_border, Engine::MayBeMissing), FIELD(_label, Engine::MayBeMissing),
        FIELD(_timerLabel, Engine::MayBeMissing), FIELD(_layoutGroups), FIELD(_data, Engine::MayBeMissing),
        FIELD(_canSetActiveOnlyWhenIsOff), FIELD(_isOn))
REFLECT(CustomToggleGroup, Engine::Component)
REFLECT(ToggleDelayedDeactivator, Engine::Component, FIELD(_delay))

void CustomToggle::Awake() {
    GetButton();
    // The value equals the stored one, so the look is set without a fade and no event is raised.
    SetIsOn(_isOn);
}

Engine::Button* CustomToggle::GetButton() {
    // Found on first use, since callers may come before Awake; the click is subscribed once,
    // together with the find.
    if (!_button) {
        _button = GetComponent<Engine::Button>();
        if (_button)
            _button->onClick.Add(this, &CustomToggle::OnClick);
    }
    return _button;
}

bool CustomToggle::Interactable() {
    return GetButton() && _button->Interactable();
}

void CustomToggle::SetInteractable(bool value) {
    if (GetButton())
        _button->SetInteractable(value);
}

void CustomToggle::OnClick() {
    // While on, a click counts only if the flag is off; while off, it always turns the toggle on.
    if (!_isOn || !_canSetActiveOnlyWhenIsOff)
        SetIsOn(!_isOn);
}

void CustomToggle::SetActive(bool value, bool immediately, bool needOnChange) {
    // Compared before the field is overwritten. An unchanged value still refreshes the look, but
    // at once.
    const bool hasChanged = value != _isOn;
    if (_enabledGraphics)
        _enabledGraphics->SetShown(value, FadeUnless(immediately || !hasChanged));
    if (_disabledGraphics)
        _disabledGraphics->SetShown(!value, FadeUnless(immediately || !hasChanged));
    _isOn = value;
    SetColor(value);
    // Raised last, so handlers see the new state and colours.
    if (hasChanged && needOnChange)
        onValueChanged.Raise(value);
}

void CustomToggle::SetData(CustomToggleData* data) {
    _data = data;
    SetColor(_isOn);
}

void CustomToggle::SetColor(bool isActive) {
    SetLabelColor(isActive);
    SetBGColor(isActive);
    SetBorderColor(isActive);
}

void CustomToggle::SetLabelColor(bool isActive) {
    Paint(_label, isActive ? &ColorData::textColorActive : &ColorData::textColorInactive);
}

void CustomToggle::SetBGColor(bool isActive) {
    Paint(_bg, isActive ? &ColorData::bgColor : &ColorData::bgColorInactive);
}

void CustomToggle::SetBorderColor(bool isActive) {
    // The border shares the background's colours and has none of its own in the data.
    Paint(_border, isActive ? &ColorData::bgColor : &ColorData::bgColorInactive);
}

void CustomToggle::Paint(Engine::Graphic* part, Engine::Color ColorData::* color) const {
    // A missing part, data or colour set leaves the colour as it is.
    if (part && _data && _data->colorData)
        part->SetColor(_data->colorData->*color);
}

void CustomToggle::SetLayoutGroupsActive(bool active) {
    for (Engine::LayoutGroup* group : _layoutGroups)
        group->SetEnabled(active);
}

void CustomToggle::OnScreenEnable() {
    if (!IsActiveInHierarchy())
        return;
    // The icon is left out because it is loaded further down, with the sprite and size from the
    // data.
    for (const auto& image : _asyncImages)
        if (image && image != _icon)
            image->Load();
    if (!_data)
        return;
    if (_label)
        _label->SetObjectActive(_data->showLabel);
    if (_timerLabel) {
        _timerLabel->SetObjectActive(_data->showTimerLabel);
        if (_data->showTimerLabel && _data->timer)
            StartRoutine(CountDown());
    }
    if (_icon) {
        const bool hasIcon = _data->iconSprite.RuntimeKeyIsValid();
        _icon->SetObjectActive(hasIcon);
        if (hasIcon) {
            _icon->SetSize(_data->iconSpriteSize);
            _icon->Load(_data->iconSprite);
        }
    }
    SetLayoutGroupsActive(true);
}

Engine::Routine CustomToggle::CountDown() {
    Engine::SceneObject& label = _timerLabel->GetSceneObject();
    // The wait stands in the loop's step, so the label is filled at once and then every second.
    // Data and timer are tested again after each wait, as SetData may have replaced them.
    for (; _data && _data->timer; co_await Engine::Seconds(1)) {
        const int left = _data->timer->TimeLeft;
        // With the flag, 0 seconds left hides the label and its text is skipped; without it, the
        // label stays and shows the text for an ended timer.
        if (_data->hideTimerLabelAtTheEnd)
            label.SetActive(left > 0);
        if (label.IsActiveSelf())
            _timerLabel->SetText(left < 1 ? TextsManager::GetText("ny2_leaderboard_timer_ended")
                                          : Utils::TimeFormatter::Format(left));
    }
}

void CustomToggle::OnScreenDisable() {
    for (const auto& image : _asyncImages)
        if (image)
            image->Unload();
    // Ends the countdown, which would otherwise go on while its timer exists.
    StopAllRoutines();
    SetLayoutGroupsActive(false);
}

void CustomToggleGroup::Awake() {
    const auto toggles = GetSceneObject().GetComponentsInChildren<CustomToggle>(true);
    _toggles.assign(toggles.begin(), toggles.end());
    // The captured index is the toggle's place in _toggles, so that list must keep its order.
    for (std::size_t i = 0; i < toggles.size(); ++i)
        toggles[i]->onValueChanged.Add(this, [this, i](bool isOn) {
            // Turning one off is ignored, so the group may also have none on.
            if (isOn)
                OnToggleActive(i);
        });
}

void CustomToggleGroup::OnToggleActive(std::size_t index) {
    for (std::size_t i = 0; i < _toggles.size(); ++i)
        if (i != index && _toggles[i])
            _toggles[i]->SetIsOnWithoutNotify(false);
}

void ToggleDelayedDeactivator::Awake() {
    _toggle = GetComponent<Engine::Toggle>();
    if (_toggle)
        _toggle->onValueChanged.Add(this, &ToggleDelayedDeactivator::ToggleValueChanged);
}

void ToggleDelayedDeactivator::ToggleValueChanged(bool value) {
    // Drops a pending switch-off, so that turning on again waits the full delay.
    StopAllRoutines();
    if (value)
        StartRoutine(Deactivate());
    else
        _toggle->SetInteractable(true);
}

Engine::Routine ToggleDelayedDeactivator::Deactivate() {
    _toggle->SetInteractable(false);
    co_await Engine::Seconds(_delay);
    // Clicks are allowed again by ToggleValueChanged when the toggle goes off, not here.
    _toggle->SetIsOn(false);
}

} // namespace Game::UI
