/*
 * Fills a list with the actions it is given and unfolds it at the point of the last press. SetData
 * reuses the buttons it has, adds up the height of those in use and hands it to PlaceAtPress,
 * which picks pivot, anchor and offset. A pressed button hides the list through the popup manager
 * before it runs its action.
 */
#include "ui/popups/FoldoutActionListDialog.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

#include <algorithm>

namespace Game::UI {

REFLECT(FoldoutActionListDialogButton::Look, Engine::NoBase, FIELD(sign), FIELD(sprite, Engine::MayBeMissing),
        FIELD(color))
REFLECT(FoldoutActionListDialogButton, Engine::Component, FIELD(_button), FIELD(_text), FIELD(_sign), FIELD(_looks))
REFLECT(FoldoutActionListDialog, AbstractPopupMessage, FIELD(_hideButton), FIELD(_headerElement), FIELD(_headerLabel),
        FIELD(_buttonTemplate), FIELD(_spacing))

void FoldoutActionListDialogButton::Awake() {
    _button->onClick.Add(this, &FoldoutActionListDialogButton::OnClick);
}

void FoldoutActionListDialogButton::SetData(const FoldoutAction& data) {
    const auto known = std::ranges::find(_looks, data.sign, &Look::sign);
    // A sign without a look of its own falls back to the first one, so _looks must not be empty.
    const Look& look = known == _looks.end() ? _looks.front() : *known;
    _sign->Show(look.sprite);
    _sign->SetColor(look.color);
    _text->SetColor(look.color);
    _text->SetText(data.text);
    _action = data.action;
}

void FoldoutActionListDialogButton::OnClick() {
    PopupMessages().HideFoldoutActionListDialog();
    // Runs a copy, since the action may fill this list again, and SetData would then replace
    // _action during the call.
    if (const Engine::Action<> action = _action)
        action();
}

void FoldoutActionListDialog::OnInit() {
    _hideButton->onClick.Add(this, [this] { Close(false); });
}

void FoldoutActionListDialog::SetData(const std::vector<FoldoutAction>& actions, const std::string& header) {
    _headerLabel->SetText(header);
    _headerElement->SetActive(!header.empty());
    // Buttons are only ever added; those beyond the number of actions are switched off below and
    // wait for a longer list.
    while (_buttons.size() < actions.size())
        _buttons.push_back(&Utils::SceneObjectUtils::Instantiate(*_buttonTemplate, &_scalableRoot->GetTransform()));
    const auto heightOf = [](const Engine::Component& part) {
        return part.GetComponent<Engine::RectTransform>()->SizeDelta().y;
    };
    float height = _spacing;
    for (std::size_t i = 0; i < _buttons.size(); ++i) {
        _buttons[i]->SetObjectActive(i < actions.size());
        if (i >= actions.size())
            continue;
        _buttons[i]->SetData(actions[i]);
        _buttons[i]->GetSceneObject().GetComponentInChildren<Engine::Selectable>()->isDefault = i == 0;
        height += heightOf(*_buttons[i]) + _spacing;
    }
    // Up to two actions are centred on the press. With more, two spacings hang beyond it: three
    // buttons of 40 with a spacing of 6 make a height of 144, so the share is 12 / 144, about
    // 0.08.
    const float share = actions.size() > 2 ? 2 * _spacing / height : 0.5f;
    PlaceAtPress(header.empty() ? height : height + heightOf(*_headerLabel) + _spacing, share);
}

// It opens away from the nearer edges of the screen and never beyond them.
void FoldoutActionListDialog::PlaceAtPress(float height, float below) {
    const Engine::RectTransform& screen = *_scalableRoot->Parent();
    const Engine::Vector2 press = Engine::EventSystem::Current()->PressPosition();
    const Engine::Vector3 place = screen.GetTransform().InverseTransformPoint({press.x, press.y, 0});
    const Engine::Rect area = screen.GetRect();
    const Engine::Vector2 share{(place.x - area.x) / area.width, (place.y - area.y) / area.height};
    // In the lower half only the small share lies below the press and the rest goes up; in the
    // upper half it is the other way round.
    const float pivot = share.y < 0.5f ? below : 1 - below;
    _scalableRoot->SetPivot({share.x > 0.5f ? 1.0f : 0.0f, pivot});
    _scalableRoot->SetAnchors(share, share); // also of a window that gets another size
    _scalableRoot->SetSizeDelta({_scalableRoot->SizeDelta().x, height});
    // The offset is just what brings the list back inside. With 600 of screen height, a list of
    // 200, a press at 590 and a pivot of 0.9, bottom is 410 and room 400, so it moves down by 10.
    // For a list higher than the screen room is negative, and min and max keep the bounds of the
    // clamp in order.
    const float bottom = place.y - area.y - pivot * height, room = area.height - height;
    _scalableRoot->SetAnchoredPosition({0, std::clamp(bottom, std::min(room, 0.0f), std::max(room, 0.0f)) - bottom});
}

} // namespace Game::UI
