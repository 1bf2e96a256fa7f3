/*
 * Turns a single arrow graphic towards its configured direction once, in Awake, and later only
 * fades it in or out. Clicks on the optional button are passed on through OnClick.
 */
#include "ui/framework/ArrowAlert.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

REFLECT(ArrowAlert, Engine::Component, FIELD(_direction), FIELD(_canvasGroup), FIELD(_button, Engine::MayBeMissing),
        FIELD(_arrowImageRect, Engine::MayBeMissing), FIELD(_exclamationIconRect, Engine::MayBeMissing),
        FIELD(_newsMark, Engine::MayBeMissing), FIELD(_horisontalIconOffset), FIELD(_verticalIconOffset))

void ArrowAlert::Awake() {
    if (_button)
        _button->onClick.Add(this, &ArrowAlert::HandleClick);
    Point();
}

void ArrowAlert::Point() {
    // Degrees around z, indexed by the value of Direction, so the order must match the enum: Up is
    // 2 and gives 90, a quarter turn counterclockwise. The graphic itself points right.
    static constexpr float turns[] = {0, 180, 90, -90};
    if (_arrowImageRect)
        _arrowImageRect->GetTransform().SetLocalRotation(
            Engine::Quaternion::Euler(0, 0, turns[static_cast<std::size_t>(_direction)]));
    if (_exclamationIconRect) {
        const bool isAcross = _direction == Direction::Right || _direction == Direction::Left;
        // The offset is along x in both cases, because the icon turns with the arrow: for Up, an
        // offset of 10 along x ends up as 10 upwards.
        _exclamationIconRect->SetAnchoredPosition({isAcross ? _horisontalIconOffset : _verticalIconOffset, 0});
        // Undoes the turn taken over from the arrow, so it has to come after the arrow is rotated.
        _exclamationIconRect->GetTransform().SetRotation({});
    }
}

void ArrowAlert::SetActive(bool enable, bool immediately) {
    _canvasGroup->SetShown(enable, FadeUnless(immediately));
}

void ArrowAlert::SetNews(bool isThere) {
    if (_newsMark)
        _newsMark->SetActive(isThere);
}

} // namespace Game::UI
