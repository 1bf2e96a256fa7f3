/*
 * Draws a frame around the object selected in the event system, and a note on typing when that
 * object is a text field used with a gamepad. LateUpdate decides whether the canvas is on; if so,
 * Surround fits the frame to the object and hands its input field, if it has one, to
 * TellHowToWrite. All of it is worked out again in each frame shown, so it follows a selection
 * that moves or changes.
 */
#include "ui/widgets/controls/SelectionFrame.h"

#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/battle/buttons/GamepadSpriteCollection.h"
#include "ui/widgets/input/CustomInputField.h"

#include <cmath>

namespace Game::UI {

REFLECT(SelectionFrame, Engine::UIBehaviour, FIELD(_canvas), FIELD(_frame), FIELD(_keyboardNote), FIELD(_lettersNote),
        FIELD(_submitLabel), FIELD(_submitSign), FIELD(_cancelSign))

void SelectionFrame::LateUpdate() {
    const auto* events = Engine::EventSystem::Current();
    Engine::SceneObject* selected = events && !events->IsPointing() ? events->Selected() : nullptr;
    // It tells that a press counts.
    const bool isShown = selected && events->sendNavigationEvents && !Engine::EventSystem::IgnoresPresses() &&
                         !Engine::EventSystem::IsYetToRead(*selected) && Engine::EventSystem::IsInReach(*selected);
    _canvas->SetEnabled(isShown);
    if (isShown)
        Surround(*selected);
}

void SelectionFrame::Surround(const Engine::SceneObject& selected) {
    constexpr int belowNotices = 44, topmost = 80; // what covers a part of a row is read without the row's frame
    // A selection on order 10 or 44 gets its frame on 44, one on 45 or higher gets it on 80.
    _canvas->sortingOrder = Engine::CanvasOrderOf(selected.GetTransform()) <= belowNotices ? belowNotices : topmost;
    const auto corners = selected.GetComponent<Engine::RectTransform>()->WorldCorners();
    // Corners 0 and 2 lie opposite each other, so their difference is the size and their mean the
    // centre. World units become canvas units: 300 at a scale factor of 1.5 gives 200.
    const Engine::Vector3 size = (corners[2] - corners[0]) / _canvas->ScaleFactor();
    GetRectTransform().SetSizeDelta({size.x, size.y});
    GetTransform().SetPosition((corners[0] + corners[2]) / 2);
    constexpr float nearest = 8, widest = 14;
    // The sine is brought from -1..1 to 0..1, so the distance swings between 8 and 14 about every
    // 1.26 s. Unscaled time keeps it breathing while game time stands still.
    const auto breath = static_cast<float>(std::sin(Engine::Time::UnscaledTime() * 5) + 1) / 2;
    const float distance = Engine::Mathf::Lerp(nearest, widest, breath);
    _frame->SetSizeDelta({distance, distance});
    TellHowToWrite(selected.GetComponent<CustomInputField>());
}

void SelectionFrame::TellHowToWrite(const CustomInputField* field) {
    // The field is null when the selection is no text field. The note is then off and the method
    // returns, so the lines below can use the field without a test.
    _keyboardNote->SetActive(field && CustomInputField::IsGamepadUsed() && field->InPlaceEditing());
    if (!_keyboardNote->IsActiveSelf())
        return;
    // Fields stand one below the other, so it keeps to the lower edge of the screen.
    const auto screen = GetTransform().GetParent()->GetComponent<Engine::RectTransform>()->WorldCorners();
    _keyboardNote->GetTransform().SetPosition(
        {(screen[0].x + screen[2].x) / 2, screen[0].y + 22 * _canvas->ScaleFactor(), screen[0].z});
    _lettersNote->SetActive(field->IsFocused());
    _submitLabel->SetText(field->IsFocused() ? "input_end_by_gamepad" : "input_begin_by_gamepad");
    namespace Action = MappedConstants::Action;
    GamepadSpriteCollection::ShowSigns(_signsOf, {{_submitSign, Action::Select}, {_cancelSign, Action::Close}});
}

} // namespace Game::UI
