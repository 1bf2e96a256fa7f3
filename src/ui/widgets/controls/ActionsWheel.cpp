/*
 * Spaces items evenly on an arc around a centre, passes their clicks on as one event of the wheel
 * and marks one of them as highlighted. Adding or removing an item moves the others too. Picking
 * by angle relies on the same step and first angle as the placement, so the two have to change
 * together. Items get their own updates only while the wheel counts as shown.
 */
#include "ui/widgets/controls/ActionsWheel.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(ActionsWheelItem, Engine::Component, FIELD(_root), FIELD(_mainImage), FIELD(_button))
REFLECT(ActionsWheel, Engine::Component, FIELD(_customCanvasGroup, Engine::MayBeMissing),
        FIELD(_canvasGroup, Engine::MayBeMissing), FIELD(_elementOffsetFromCenter), FIELD(_firstElementAngleOffset),
        FIELD(_elementsConeAngle), FIELD(_collectItemsFromActiveChildrenOnStart))

using Hightlight = ActionsWheelItem::HightlightType;

void ActionsWheelItem::Awake() {
    _button->onClick.Add(this, &ActionsWheelItem::OnButtonClick);
}

void ActionsWheelItem::SetMainImageSprite(Engine::Sprite* sprite, const Engine::Color& color) const {
    _mainImage->Show(sprite);
    _mainImage->SetColor(color);
}

void ActionsWheel::Awake() {
    if (_collectItemsFromActiveChildrenOnStart)
        AddItems(Utils::SceneObjectUtils::GetComponentsOnlyInChildren<ActionsWheelItem>(*this));
}

void ActionsWheel::Update() {
    if (IsShown())
        for (ActionsWheelItem* item : _items)
            item->UpdateItem();
}

bool ActionsWheel::IsShown() const {
    return !_customCanvasGroup || _customCanvasGroup->Enabled();
}

void ActionsWheel::Show(bool immediately) {
    // Needs both groups set; a wheel without the fading one counts as shown all the time.
    _customCanvasGroup->Show(FadeUnless(immediately));
    SetInteractable(true);
}

void ActionsWheel::Hide(bool immediately) {
    // Puts the items back to Idle, so that the next Show starts without an old choice.
    Highlight(nullptr);
    _customCanvasGroup->Hide(FadeUnless(immediately));
    SetInteractable(false);
}

void ActionsWheel::SetInteractable(bool value) const {
    _canvasGroup->interactable = _canvasGroup->blocksRaycasts = value;
}

void ActionsWheel::Highlight(ActionsWheelItem* item) {
    if (item == _highlightedItem)
        return;
    _highlightedItem = item;
    for (ActionsWheelItem* other : _items)
        other->SetHighlightActive(!item           ? Hightlight::Idle
                                  : other == item ? Hightlight::Highlighted
                                                  : Hightlight::NonHightlighted);
}

void ActionsWheel::AddItems(const std::vector<ActionsWheelItem*>& items) {
    for (ActionsWheelItem* item : items) {
        // Also catches a repeat within the same list, so an item holds one place and one click
        // subscription.
        if (!item || std::ranges::find(_items, item) != _items.end())
            continue;
        _items.push_back(item);
        item->OnClick.Add(this, &ActionsWheel::ProcessItemClick);
    }
    Arrange();
}

void ActionsWheel::RemoveItem(ActionsWheelItem* item) {
    if (std::erase(_items, item) == 0)
        return;
    item->OnClick.Remove(this, &ActionsWheel::ProcessItemClick);
    Arrange();
}

int ActionsWheel::IndexOf(const ActionsWheelItem& item) const {
    const auto found = std::ranges::find(_items, &item);
    return found == _items.end() ? -1 : static_cast<int>(found - _items.begin());
}

void ActionsWheel::Arrange() {
    // Four items over 360 degrees are 90 apart. With a first offset of 0 they start at -180,
    // straight down, and the second sits at -90, to the left.
    const float step = _elementsConeAngle / static_cast<float>(_items.size());
    for (std::size_t i = 0; i < _items.size(); ++i) {
        const float angle = (_firstElementAngleOffset - 180 + step * static_cast<float>(i)) * Engine::Mathf::DegToRad;
        _items[i]->Root()->SetAnchoredPosition(Engine::Vector2{std::sin(angle), std::cos(angle)} *
                                               _elementOffsetFromCenter);
    }
}

ActionsWheelItem* ActionsWheel::GetItemByAngle(float angle) const {
    if (_items.empty())
        return nullptr;
    const float step = _elementsConeAngle / static_cast<float>(_items.size());
    // From the edge of the first one's sector.
    const float offset = angle - _firstElementAngleOffset + step / 2;
    // With four items over 360 degrees and no offset, 100 becomes 145 and falls to index 1, while
    // 45 becomes 90, a border, and gives null. 350 becomes 395 and lies outside, so the first item
    // needs -10 instead.
    const bool isBetween = std::fmod(offset, step) == 0;
    // Staying below the cone angle also keeps the index within the items.
    const bool isOnWheel = offset > 0 && offset < _elementsConeAngle;
    return isOnWheel && !isBetween ? _items[static_cast<std::size_t>(offset / step)] : nullptr;
}

} // namespace Game::UI
