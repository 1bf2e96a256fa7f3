#include "engine/ui/Selectable.h"

#include "engine/animation/Animator.h"
#include "engine/device/Device.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/ShownEntry.h"
#include "engine/ui/UIImage.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <tuple>

namespace Engine {

REFLECT(ColorBlock, NoBase, FIELD(normalColor), FIELD(highlightedColor), FIELD(pressedColor),
        FIELD(selectedColor, NoPatch), FIELD(disabledColor), FIELD(colorMultiplier), FIELD(fadeDuration))
REFLECT(SpriteState, NoBase, FIELD(highlightedSprite), FIELD(pressedSprite), FIELD(selectedSprite),
        FIELD(disabledSprite))
REFLECT(Selectable::Navigation, NoBase, FIELD(mode), FIELD(selectOnUp), FIELD(selectOnDown), FIELD(selectOnLeft),
        FIELD(selectOnRight))
REFLECT(Selectable, UIBehaviour, FIELD(navigation), FIELD(isDefault), FIELD(transition), FIELD(colors),
        FIELD(spriteState), FIELD(interactable), FIELD(targetGraphic, MayBeMissing))
REFLECT(ShownEntry, Selectable)
REFLECT(Button, Selectable)
REFLECT(Toggle, Selectable, FIELD(isOn), FIELD(graphic, MayBeMissing), FIELD(group, MayBeMissing))
REFLECT(ToggleGroup, UIBehaviour, FIELD(allowSwitchOff))
REFLECT(Slider, Selectable, FIELD(fillRect), FIELD(handleRect), FIELD(direction), FIELD(minValue), FIELD(maxValue),
        FIELD(wholeNumbers), FIELD(value))
REFLECT(Scrollbar, Selectable, FIELD(handleRect), FIELD(direction), FIELD(value), FIELD(size))

void Selectable::SetInteractable(bool value) {
    if (interactable == value)
        return;
    interactable = value;
    EventSystem* events = EventSystem::Current();
    if (!value && events && events->Selected() == &GetSceneObject())
        events->SetSelected(nullptr);
    Evaluate(false);
}

bool Selectable::IsInteractable() const {
    return interactable && CanvasGroup::Above(GetTransform()).isInteractable;
}

void Selectable::Select() {
    if (EventSystem* events = EventSystem::Current())
        events->SetSelected(&GetSceneObject());
}

Selectable::SelectionState Selectable::CurrentState() const {
    return !IsInteractable()  ? SelectionState::Disabled
           : _isPointerDown   ? SelectionState::Pressed
           : _hasSelection    ? SelectionState::Selected
           : _isPointerInside ? SelectionState::Highlighted
                              : SelectionState::Normal;
}

void Selectable::SetColors(const ColorBlock& value) {
    if (colors == value)
        return;
    colors = value;
    DoStateTransition(CurrentState(), true);
}

Graphic* Selectable::TargetGraphic() const {
    return targetGraphic ? targetGraphic : GetComponent<Graphic>();
}

void Selectable::SetTargetGraphic(Graphic* value) {
    targetGraphic = value;
    DoStateTransition(CurrentState(), true);
}

void Selectable::OnEnable() {
    const EventSystem* events = EventSystem::Current();
    _hasSelection = events && events->Selected() == &GetSceneObject();
    _isPointerDown = false;
    _shownState = CurrentState();
    DoStateTransition(_shownState, true);
}

void Selectable::OnDisable() {
    _isPointerInside = _isPointerDown = _hasSelection = false;
    DoStateTransition(SelectionState::Normal, true);
}

// A group above may have changed what can be pressed.
void Selectable::Update() {
    Evaluate(false);
}

void Selectable::Evaluate(bool instant) {
    const SelectionState state = CurrentState();
    if (state == _shownState || !IsActiveAndEnabled())
        return;
    _shownState = state;
    DoStateTransition(state, instant);
}

void Selectable::DoStateTransition(SelectionState state, bool instant) {
    static constexpr Color ColorBlock::* stateColors[] = {&ColorBlock::normalColor, &ColorBlock::highlightedColor,
                                                          &ColorBlock::pressedColor, &ColorBlock::selectedColor,
                                                          &ColorBlock::disabledColor};
    static constexpr Sprite* SpriteState::* sprites[] = {&SpriteState::highlightedSprite, &SpriteState::pressedSprite,
                                                         &SpriteState::selectedSprite, &SpriteState::disabledSprite};
    static constexpr std::string_view triggers[] = {"Normal", "Highlighted", "Pressed", "Selected", "Disabled"};
    const auto index = static_cast<std::size_t>(state);
    Graphic* target = TargetGraphic();
    if (transition == Transition::ColorTint && target)
        target->CrossFadeColor(colors.*stateColors[index] * colors.colorMultiplier, instant ? 0 : colors.fadeDuration,
                               true, true);
    else if (auto* image = dynamic_cast<UIImage*>(target); image && transition == Transition::SpriteSwap)
        image->SetOverrideSprite(index == 0 ? nullptr : spriteState.*sprites[index - 1]);
    else if (transition == Transition::Animation)
        if (auto* animator = GetComponent<Animator>())
            animator->SetTrigger(triggers[index]);
}

void Selectable::OnPointerDown(PointerEventData& pointer) {
    if (pointer.button != PointerEventData::Button::Left)
        return;
    if (IsInteractable() && navigation.mode != NavigationMode::None)
        Select();
    _isPointerDown = true;
    Evaluate(false);
}

void Selectable::OnPointerUp(PointerEventData& pointer) {
    if (pointer.button != PointerEventData::Button::Left)
        return;
    _isPointerDown = false;
    Evaluate(false);
}

void Selectable::OnPointerEnter(PointerEventData&) {
    _isPointerInside = true;
    Evaluate(false);
}

void Selectable::OnPointerExit(PointerEventData&) {
    _isPointerInside = false;
    Evaluate(false);
}

void Selectable::OnSelect() {
    _hasSelection = true;
    Evaluate(false);
}

void Selectable::OnDeselect() {
    _hasSelection = false;
    Evaluate(false);
}

namespace {

constexpr Vector3 ways[] = {{-1, 0, 0}, {0, 1, 0}, {1, 0, 0}, {0, -1, 0}}; // by MoveDirection

Vector3 MiddleOf(const Selectable& element) {
    const Vector2 middle = element.GetRectTransform().GetRect().Center();
    return element.GetTransform().TransformPoint({middle.x, middle.y, 0});
}

// What an element covers of an axis.
struct Span {
    Span(const Selectable& element, const Vector3& axis) : Span(element.GetRectTransform(), axis) {}
    Span(const RectTransform& place, const Vector3& axis) {
        const auto corners = place.WorldCorners();
        std::tie(from, to) = std::minmax({Vector3::Dot(corners[0], axis), Vector3::Dot(corners[2], axis)});
    }

    float Length() const { return to - from; }
    float Middle() const { return (from + to) / 2; }
    // Below zero it is the gap between them.
    float Overlap(const Span& other) const { return std::min(to, other.to) - std::max(from, other.from); }
    float GapTo(const Span& other) const { return std::max(0.0f, -Overlap(other)); }

    float from = 0, to = 0;
};

// What can be pressed, and entries of a list without such a thing.
bool IsStop(const Selectable& element) {
    if (!element.IsEnabled() || !element.IsInteractable() ||
        element.navigation.mode == Selectable::NavigationMode::None)
        return false;
    const SceneObject& object = element.GetSceneObject();
    return !dynamic_cast<const ShownEntry*>(&element) ||
           (object.GetComponentInParent<ScrollRect>() &&
            std::ranges::none_of(object.GetComponentsInChildren<Selectable>(), [&element](const Selectable* part) {
                return part != &element && part->IsActiveAndEnabled() && part->IsInteractable();
            }));
}

// The one with the highest score above zero, of all that keys can select now.
template <class Score>
Selectable* FindBest(Score score) {
    Selectable* best = nullptr;
    float bestScore = 0;
    for (Selectable* other : Scenes::FindObjects<Selectable>()) {
        const float own = IsStop(*other) ? score(*other) : 0;
        if (own > bestScore && EventSystem::IsInReach(other->GetSceneObject())) {
            best = other;
            bestScore = own;
        }
    }
    return best;
}

// The entry of the list that the element stands in. Null outside of it.
const Transform* EntryOf(const Selectable& element, const RectTransform& content) {
    const Transform* place = &element.GetTransform();
    while (place && place->GetParent() != &content.GetTransform())
        place = place->GetParent();
    return place;
}

// From the open tab into its page: what people come for there. Null unless that is one thing.
Selectable* FindOnPageOf(const Selectable& tab, const Vector3& way) {
    const auto* pages = tab.GetSceneObject().GetComponentInParent<IPages>();
    if (!pages || pages->OpenTab() != &tab)
        return nullptr;
    const Vector3 from = MiddleOf(tab);
    const Selectable* found = nullptr;
    const auto isUsual = [&](const Selectable& other) {
        return &other != found && other.isDefault && Vector3::Dot(MiddleOf(other) - from, way) > 0 ? 1.0f : 0.0f;
    };
    Selectable* only = FindBest(isUsual);
    found = only;
    return FindBest(isUsual) ? nullptr : only;
}

// Who comes down to a row of cards finds the largest button of one, not the small sign in its corner.
Selectable* FindMainOf(Selectable& element, const Selectable& from) {
    const auto* list = element.GetSceneObject().GetComponentInParent<ScrollRect>();
    const Transform* entry = list && list->horizontal && list->content ? EntryOf(element, *list->content) : nullptr;
    if (!entry || EntryOf(from, *list->content))
        return &element;
    return FindBest([&](const Selectable& other) {
        const Vector2 size = other.GetRectTransform().Size();
        return other.GetTransform().IsChildOf(*entry) ? size.x * size.y : 0;
    });
}

// Up from a page, where its tab comes before what lies beyond that, and before the tabs of other pages.
Selectable* FindTabBefore(const Selectable* ahead, const Selectable& element) {
    const Vector3 up{0, 1, 0};
    for (const Transform* place = &element.GetTransform(); place; place = place->GetParent()) {
        const auto* pages = place->GetComponent<IPages>();
        Selectable* tab = pages ? pages->OpenTab() : nullptr;
        if (!tab || !EventSystem::IsInReach(tab->GetSceneObject()) || Span(*tab, up).from < Span(element, up).to)
            continue;
        const bool isTabAhead = ahead && ahead->GetTransform().GetParent() == tab->GetTransform().GetParent();
        if (!ahead || isTabAhead || Span(*tab, up).to <= Span(*ahead, up).from)
            return tab;
    }
    return nullptr;
}

// Whether entries are out of view before the element, which stands beside the list.
bool HidesEntriesBefore(const ScrollRect& list, const Selectable& element, const Vector3& way) {
    const float end = Span(list.Viewport(), way).to;
    return list.content && Span(*list.content, way).to > end + 1 && Span(element, way).from > end - 1;
}

} // namespace

void Selectable::OnMove(MoveDirection direction) {
    Selectable* neighbour = FindNeighbour(direction);
    // A list is gone through to its end before the selection leaves it.
    for (const Transform* place = &GetTransform(); place && direction != MoveDirection::None;
         place = place->GetParent()) {
        auto* list = place->GetComponent<ScrollRect>();
        if (!list)
            continue;
        // What stays in its place above the list isn't part of it.
        const Transform& entries = list->content ? list->content->GetTransform() : *place;
        const auto isInside = [&] {
            return neighbour && neighbour->GetTransform().IsChildOf(entries);
        };
        if (isInside())
            break;
        const Vector3& way = ways[static_cast<std::size_t>(direction)];
        // Such a list brings the cards itself that can't be reached yet. What lies beside it comes after the last one.
        const bool isAlong = way.x != 0 ? list->horizontal : list->vertical;
        if (auto* steps = place->GetComponent<IStepHandler>();
            steps && isAlong && (!neighbour || ScrollRect::FindInReach({way.x, way.y}, &GetSceneObject()) == list))
            return steps->OnStep(direction);
        // One that is held lets go first.
        const bool isHeld = isAlong && !list->IsEnabled() && (!neighbour || HidesEntriesBefore(*list, *neighbour, way));
        if (auto* holder = isHeld ? list->GetSceneObject().GetComponentInParent<IStepHandler>() : nullptr)
            return holder->OnStep(direction);
        if (!list->MoveOn({way.x / 2, way.y / 2}))
            continue;
        neighbour = FindNeighbour(direction);
        if (!isInside())
            return;
        break;
    }
    if (neighbour && neighbour->IsActiveAndEnabled())
        return neighbour->Select();
    // At last back to what it lies on.
    const bool isAcross = direction == MoveDirection::Left || direction == MoveDirection::Right;
    const Transform* parent = isAcross ? GetTransform().GetParent() : nullptr;
    if (auto* ground = parent ? parent->GetSceneObject().GetComponentInParent<Selectable>() : nullptr;
        ground && IsStop(*ground) && EventSystem::IsInReach(ground->GetSceneObject()) &&
        Vector3::Dot(MiddleOf(*ground) - MiddleOf(*this), ways[static_cast<std::size_t>(direction)]) > 0)
        return ground->Select();
    // Where there is nothing to select, the way leads on in a list that can only be looked at.
    const Vector3 way = direction == MoveDirection::None ? Vector3() : ways[static_cast<std::size_t>(direction)];
    if (ScrollRect* shown = ScrollRect::FindInReach({way.x, way.y}, &GetSceneObject());
        shown && !shown->GetSceneObject().GetComponentInChildren<Selectable>())
        shown->MoveOn({way.x / 2, way.y / 2});
}

Selectable* Selectable::FindNeighbour(MoveDirection direction) const {
    static constexpr Selectable* Navigation::* links[] = {&Navigation::selectOnLeft, &Navigation::selectOnUp,
                                                          &Navigation::selectOnRight, &Navigation::selectOnDown};
    if (direction == MoveDirection::None || navigation.mode == NavigationMode::None)
        return nullptr;
    const auto index = static_cast<std::size_t>(direction);
    if (navigation.mode == NavigationMode::Explicit)
        return navigation.*links[index];
    const bool isAcross = direction == MoveDirection::Left || direction == MoveDirection::Right;
    if ((navigation.mode == NavigationMode::Horizontal && !isAcross) ||
        (navigation.mode == NavigationMode::Vertical && isAcross))
        return nullptr;
    Selectable* ahead = FindAhead(ways[index]);
    // What hangs on a tab comes before the page's own.
    const auto isClose = [&] {
        const Span own(*this, ways[index]);
        return own.GapTo(Span(*ahead, ways[index])) < own.Length() / 4;
    };
    if (ahead && !isAcross && ahead->GetTransform().GetParent() != GetTransform().GetParent() && !isClose())
        if (Selectable* usual = FindOnPageOf(*this, ways[index]))
            return usual;
    const auto* list = GetSceneObject().GetComponentInParent<ScrollRect>();
    // What lies beside an upright list comes after its last entry, and what covers some of its entries in their place.
    if (!isAcross && ahead && list && list->vertical && list->content && !EntryOf(*ahead, *list->content)) {
        const Vector3 right{1, 0, 0};
        const bool isBeside = Span(*ahead, right).Overlap(Span(list->Viewport(), right)) <= 0;
        Selectable* next = FindInList(*list->content, ways[index], isBeside ? nullptr : ahead);
        if (next && next != ahead)
            return next;
    }
    if (direction == MoveDirection::Up)
        if (Selectable* tab = FindTabBefore(ahead, *this))
            return tab;
    if (direction == MoveDirection::Down && ahead)
        return FindMainOf(*ahead, *this);
    if (!isAcross || !list || !list->horizontal || !list->content || !EntryOf(*this, *list->content))
        return ahead;
    // Out of a row leads only what lies beside it, not above or below.
    const Vector3 up{0, 1, 0};
    Selectable* next = FindInList(*list->content, ways[index], ahead);
    return next && (EntryOf(*next, *list->content) || Span(*next, up).Overlap(Span(list->Viewport(), up)) > 0)
               ? next
               : nullptr;
}

Selectable* Selectable::FindInList(const RectTransform& content, const Vector3& way, Selectable* ahead) const {
    const Transform* own = EntryOf(*this, content);
    if (!own || (ahead && EntryOf(*ahead, content) == own))
        return ahead;
    const Vector3 across{way.y, way.x, 0};
    const float middle = Vector3::Dot(MiddleOf(*this), across);
    Selectable* next = FindBest([&](const Selectable& other) {
        const Transform* entry = EntryOf(other, content);
        const float distance = entry ? Vector3::Dot(entry->Position() - own->Position(), way) : 0;
        const float aside = std::abs(Vector3::Dot(MiddleOf(other), across) - middle);
        return distance > 1 ? 1 / (1 + 100 * distance + aside) : 0;
    });
    // What has unfolded between two entries comes before the next one.
    const auto isBefore = [&](const Selectable& entry) {
        const auto* place = EntryOf(entry, content)->GetComponent<RectTransform>();
        return place && Span(*ahead, way).to <= Span(*place, way).from;
    };
    return next && !(ahead && isBefore(*next)) ? next : ahead;
}

Selectable* Selectable::FindAhead(const Vector3& way) const {
    const Vector3 across{way.y, way.x, 0};
    const Span own(*this, way), ownBreadth(*this, across);
    // What lies on it comes before what lies beyond it. A notice that covers a part of a row is entered from there.
    const int order = CanvasOrderOf(GetTransform());
    const auto nearnessOnIt = [&](const Selectable& other) {
        const Span there(other, way), breadth(other, across);
        const bool isInside = ownBreadth.from <= breadth.from && breadth.to <= ownBreadth.to;
        const bool isOnIt = own.from <= there.from && there.to <= own.to &&
                            (isInside || (way.x != 0 && ownBreadth.Overlap(breadth) > breadth.Length() / 4 &&
                                          CanvasOrderOf(other.GetTransform()) > order));
        const float distance = there.Middle() - own.Middle();
        const float aside = std::abs(breadth.Middle() - ownBreadth.Middle());
        return &other != this && isOnIt && distance > 0 && distance >= aside ? 1 / (distance + aside) : 0;
    };
    if (Selectable* next = FindBest(nearnessOnIt))
        return next;
    const auto* list = GetSceneObject().GetComponentInParent<ScrollRect>();
    const RectTransform* row = way.y > 0 && list && list->horizontal ? list->content : nullptr;
    const Transform* card = row ? EntryOf(*this, *row) : nullptr;
    const auto isOnCardBeside = [&](const Selectable& other) {
        const Transform* place = card ? EntryOf(other, *row) : nullptr;
        return place && place != card && std::abs(place->Position().y - card->Position().y) < 1;
    };
    const auto isBeside = [&](const RectTransform* place) {
        return place && own.Overlap(Span(*place, way)) > own.Length() / 2 && ownBreadth.GapTo(Span(*place, across)) > 0;
    };
    const auto isInListBeside = [&](const Selectable& other) {
        const auto* around = other.GetSceneObject().GetComponentInParent<ScrollRect>();
        if (!around || !around->content || around == list)
            return false;
        if (around->vertical)
            return isBeside(&around->Viewport()) && isBeside(around->content);
        const Transform* entry = EntryOf(other, *around->content); // a card in a row
        return entry && isBeside(entry->GetComponent<RectTransform>());
    };
    // Down into a row of cards leads onto the one that lies there, however low on it one can press.
    const auto cardBelow = [&](const Selectable& other) -> const RectTransform* {
        const auto* around = way.y < 0 ? other.GetSceneObject().GetComponentInParent<ScrollRect>() : nullptr;
        if (!around || !around->horizontal || !around->content)
            return nullptr;
        const Transform* entry = EntryOf(other, *around->content);
        const auto* place = entry ? entry->GetComponent<RectTransform>() : nullptr;
        return place && Span(*place, way).from > own.to - 1 ? place : nullptr;
    };
    // That may stand on the other side.
    const auto leadsToItsChosenOne = [list](const Selectable& other) {
        const auto* around = other.GetSceneObject().GetComponentInParent<ScrollRect>();
        return around && around != list && around->horizontal && around->GetComponent<IStepHandler>();
    };
    Selectable* ahead = FindBest([&](const Selectable& other) {
        const Span there(other, way), breadth(other, across);
        const RectTransform* card = cardBelow(other);
        float distance = card ? own.GapTo(Span(*card, way)) + own.GapTo(there) / 100 : own.GapTo(there);
        const float aside = ownBreadth.GapTo(breadth);
        if (aside > 0 && isOnCardBeside(other))
            return 0.0f; // above is what lies above the card
        // What lies beside it has to begin about where this ends; two that overlap do so least where one leads on.
        const bool leadsOn = aside > 0       ? there.from > own.to - own.Length() / 4
                             : distance == 0 ? own.Overlap(there) <= ownBreadth.Overlap(breadth)
                                             : true;
        if (&other == this || there.to <= own.to + 1 || there.Middle() <= own.Middle() || !leadsOn)
            return 0.0f;
        // What it lies on comes after whatever else lies there.
        if (GetTransform().IsChildOf(other.GetTransform()))
            distance = there.to - own.to;
        // Rows are kept to: to the left and right, what lies above or below is meant only if it is very near, or if
        // there is nothing else and it lies far more ahead than aside.
        float detour = 0;
        const bool isInRow = aside <= std::min(ownBreadth.Length(), breadth.Length()) / 10;
        const bool isNear = aside <= distance && distance < ownBreadth.Length() / 2;
        if (way.x != 0 && !isInRow) {
            if ((!isNear && aside > distance / 2) || leadsToItsChosenOne(other))
                return 0.0f;
            detour = isNear ? 1'000 : 10'000;
        }
        if (way.y != 0 && aside > 0 && isInListBeside(other))
            return 0.0f; // such a list is entered from the side
        // Of two that lie ahead, what people come for is meant.
        const float shift = other.isDefault && aside == 0 ? 0 : std::abs(breadth.Middle() - ownBreadth.Middle());
        return 1 / (1 + distance + 2 * aside + shift / 20 + detour);
    });
    if (way.x == 0)
        return ahead;
    // What stands together, or in one list, is come to before what lies beyond it, also where none of it is in the row.
    const bool isAheadInRow = ahead && ownBreadth.Overlap(Span(*ahead, across)) > 0;
    const float beyond = isAheadInRow ? Span(*ahead, way).from : std::numeric_limits<float>::infinity();
    const auto isPassed = [&](const RectTransform* group) {
        if (!group || GetTransform().IsChildOf(group->GetTransform()))
            return false;
        const Span place(*group, way);
        return place.from > own.to - 1 && place.to < beyond + 1 &&
               ownBreadth.Overlap(Span(*group, across)) >= ownBreadth.Length() / 2;
    };
    Selectable* passed = FindBest([&](const Selectable& other) {
        const auto* around = other.GetSceneObject().GetComponentInParent<ScrollRect>();
        const float distance = own.GapTo(Span(other, way)), aside = ownBreadth.GapTo(Span(other, across));
        return isPassed(other.GetRectTransform().Parent()) ||
                       (around && (isPassed(&around->Viewport()) || isPassed(around->GetRectTransform().Parent())))
                   ? 1 / (1 + std::hypot(distance, aside))
                   : 0;
    });
    return passed ? passed : ahead;
}

namespace {

float Nearness(const Selectable& element, Vector2 point) {
    return dynamic_cast<const ShownEntry*>(&element)
               ? 0
               : 1 / (1 + (MiddleOf(element) - Vector3{point.x, point.y, 0}).SqrMagnitude());
}

float NearnessToTheMiddle(const Selectable& element) {
    const DeviceInfo& device = Device::Info();
    return Nearness(element, {static_cast<float>(device.screenWidth) / 2, static_cast<float>(device.screenHeight) / 2});
}

} // namespace

// Of several alike that stand together one begins with the first.
static Selectable* FirstAlike(Selectable* found) {
    const Transform* group = found ? found->GetTransform().GetParent() : nullptr;
    if (!group)
        return found;
    const auto isAlike = [found](const Selectable& other) {
        const Vector2 difference = other.GetRectTransform().Size() - found->GetRectTransform().Size();
        return other.isDefault == found->isDefault && difference.SqrMagnitude() < 1;
    };
    for (const Transform* place : group->Children())
        if (auto* other = place->GetComponent<Selectable>();
            other && IsStop(*other) && isAlike(*other) && EventSystem::IsInReach(other->GetSceneObject()))
            return other;
    return found;
}

Selectable* Selectable::FindFirst() {
    if (Selectable* usual = FindDefault())
        return usual;
    Selectable* first = FirstAlike(FindBest(NearnessToTheMiddle));
    // A list is read from its beginning, where that is seen.
    const auto* list = first ? first->GetSceneObject().GetComponentInParent<ScrollRect>() : nullptr;
    if (!list || !list->vertical || !list->content)
        return first;
    constexpr std::size_t upperLeft = 1;
    const Vector3 corner = list->content->WorldCorners()[upperLeft];
    const bool isSeen = corner.y <= list->Viewport().WorldCorners()[upperLeft].y + 1;
    return isSeen ? FindNearest(list->content->GetTransform(), {corner.x, corner.y}) : first;
}

Selectable* Selectable::FindDefault() {
    return FirstAlike(
        FindBest([](const Selectable& element) { return element.isDefault ? NearnessToTheMiddle(element) : 0; }));
}

Selectable* Selectable::FindNearest(const Transform& below, Vector2 point) {
    return FindBest([&](const Selectable& element) {
        return element.GetTransform().IsChildOf(below) ? Nearness(element, point) : 0;
    });
}

void Button::OnPointerClick(PointerEventData& pointer) {
    if (pointer.button == PointerEventData::Button::Left)
        Press();
}

void Button::Press() {
    if (IsActiveAndEnabled() && IsInteractable())
        onClick.Raise();
}

void Toggle::OnEnable() {
    Selectable::OnEnable();
    if (group)
        group->Register(*this);
    PlayEffect(true);
}

void Toggle::OnDisable() {
    if (group)
        group->Unregister(*this);
    Selectable::OnDisable();
}

void Toggle::SetGroup(ToggleGroup* value) {
    if (group)
        group->Unregister(*this);
    group = value;
    if (!group || !IsActiveAndEnabled())
        return;
    group->Register(*this);
    if (isOn)
        group->NotifyToggleOn(*this);
}

void Toggle::Set(bool value, bool sendCallback) {
    if (isOn == value)
        return;
    isOn = value;
    if (group && group->IsActiveAndEnabled() && IsActiveAndEnabled() &&
        (isOn || (!group->AnyTogglesOn() && !group->allowSwitchOff))) {
        isOn = true;
        group->NotifyToggleOn(*this, sendCallback);
    }
    PlayEffect(false);
    if (sendCallback)
        onValueChanged.Raise(isOn);
}

void Toggle::PlayEffect(bool instant) {
    if (graphic)
        graphic->CrossFadeAlpha(isOn ? 1 : 0, instant ? 0 : 0.1f, true);
}

void Toggle::OnPointerClick(PointerEventData& pointer) {
    if (pointer.button == PointerEventData::Button::Left)
        OnSubmit();
}

void Toggle::OnSubmit() {
    if (IsActiveAndEnabled() && IsInteractable())
        SetIsOn(!isOn);
}

void ToggleGroup::Register(Toggle& toggle) {
    if (std::find(_toggles.begin(), _toggles.end(), &toggle) == _toggles.end())
        _toggles.push_back(&toggle);
}

void ToggleGroup::NotifyToggleOn(Toggle& toggle, bool sendCallback) {
    const std::vector<Toggle*> others = _toggles;
    for (Toggle* other : others)
        if (other != &toggle)
            sendCallback ? other->SetIsOn(false) : other->SetIsOnWithoutNotify(false);
}

bool ToggleGroup::AnyTogglesOn() const {
    return std::any_of(_toggles.begin(), _toggles.end(), [](const Toggle* toggle) { return toggle->IsOn(); });
}

std::vector<Toggle*> ToggleGroup::ActiveToggles() const {
    std::vector<Toggle*> on;
    std::copy_if(_toggles.begin(), _toggles.end(), std::back_inserter(on), [](const Toggle* t) { return t->IsOn(); });
    return on;
}

namespace {

// Directions of sliders and scroll bars have the same order.
bool IsVertical(int direction) {
    return direction >= 2;
}
bool IsReversed(int direction) {
    return direction == 1 || direction == 3;
}

// Stretches the rectangle over a part of its parent, as the direction sees it.
void Span(RectTransform* rectangle, int direction, float from, float to) {
    if (!rectangle)
        return;
    if (IsReversed(direction))
        std::tie(from, to) = std::pair{1 - to, 1 - from};
    if (IsVertical(direction))
        rectangle->SetAnchors({0, from}, {1, to});
    else
        rectangle->SetAnchors({from, 0}, {to, 1});
}

// Where the point lies along the rectangle.
float Share(const RectTransform& along, Vector2 position, int direction) {
    const Vector3 local = along.GetTransform().InverseTransformPoint({position.x, position.y, along.WorldPosition().z});
    const Rect rect = along.GetRect();
    const float share = IsVertical(direction) ? (local.y - rect.y) / rect.height : (local.x - rect.x) / rect.width;
    return IsReversed(direction) ? 1 - share : share;
}

} // namespace

void Slider::OnEnable() {
    Selectable::OnEnable();
    SetValue(value, false);
    ShowValue();
}

void Slider::SetRange(float min, float max) {
    minValue = min;
    maxValue = max;
    SetValue(value);
    ShowValue();
}

void Slider::SetValue(float input, bool sendCallback) {
    float held = std::clamp(input, std::min(minValue, maxValue), std::max(minValue, maxValue));
    if (wholeNumbers)
        held = std::round(held);
    if (held == value)
        return;
    value = held;
    ShowValue();
    if (sendCallback)
        onValueChanged.Raise(value);
}

void Slider::ShowValue() {
    const int way = static_cast<int>(direction);
    const float share = NormalizedValue();
    auto* image = fillRect ? fillRect->GetComponent<UIImage>() : nullptr;
    if (image && image->type == UIImage::Type::Filled)
        image->SetFillAmount(share);
    else
        Span(fillRect, way, 0, share);
    Span(handleRect, way, share, share);
}

void Slider::OnPointerDown(PointerEventData& pointer) {
    if (!IsInteractable() || pointer.button != PointerEventData::Button::Left)
        return;
    Selectable::OnPointerDown(pointer);
    _grabbedAt = 0;
    const RectTransform* track = handleRect ? handleRect->Parent() : nullptr;
    if (track) {
        const Vector3 local = handleRect->GetTransform().InverseTransformPoint(
            {pointer.position.x, pointer.position.y, handleRect->WorldPosition().z});
        if (handleRect->GetRect().Contains({local.x, local.y})) {
            _grabbedAt = Share(*track, pointer.position, static_cast<int>(direction)) - NormalizedValue();
            return;
        }
    }
    Follow(pointer);
}

void Slider::OnDrag(PointerEventData& pointer) {
    if (IsInteractable() && pointer.button == PointerEventData::Button::Left)
        Follow(pointer);
}

void Slider::Follow(const PointerEventData& pointer) {
    const RectTransform* moved = handleRect ? handleRect : fillRect;
    const RectTransform* track = moved ? moved->Parent() : nullptr;
    if (track)
        SetNormalizedValue(Share(*track, pointer.position, static_cast<int>(direction)) - _grabbedAt);
}

void Slider::OnMove(MoveDirection move) {
    const int way = static_cast<int>(direction);
    const bool isAlong = IsVertical(way) ? move == MoveDirection::Up || move == MoveDirection::Down
                                         : move == MoveDirection::Left || move == MoveDirection::Right;
    if (!isAlong || !IsInteractable())
        return Selectable::OnMove(move);
    const bool isForward = move == MoveDirection::Right || move == MoveDirection::Up;
    const float step = wholeNumbers ? 1 : (maxValue - minValue) / 10;
    SetValue(value + (isForward != IsReversed(way) ? step : -step));
}

void Scrollbar::OnEnable() {
    Selectable::OnEnable();
    ShowHandle();
}

void Scrollbar::SetValue(float input, bool sendCallback) {
    if (input == value)
        return;
    value = input;
    ShowHandle();
    if (sendCallback)
        onValueChanged.Raise(value);
}

void Scrollbar::SetSize(float input) {
    size = Mathf::Clamp01(input);
    ShowHandle();
}

void Scrollbar::ShowHandle() {
    const float start = Mathf::Clamp01(value) * (1 - size);
    Span(handleRect, static_cast<int>(direction), start, start + size);
}

float Scrollbar::ShareAt(Vector2 position) const {
    const RectTransform* track = handleRect ? handleRect->Parent() : nullptr;
    return track ? Share(*track, position, static_cast<int>(direction)) : 0;
}

void Scrollbar::OnPointerDown(PointerEventData& pointer) {
    if (!IsInteractable() || pointer.button != PointerEventData::Button::Left)
        return;
    Selectable::OnPointerDown(pointer);
    // Beside the handle, it moves by one view.
    const float share = ShareAt(pointer.position), start = Mathf::Clamp01(value) * (1 - size);
    if (share < start)
        SetValue(Mathf::Clamp01(value - size));
    else if (share > start + size)
        SetValue(Mathf::Clamp01(value + size));
}

void Scrollbar::OnBeginDrag(PointerEventData& pointer) {
    _grabbedAt = ShareAt(pointer.pressPosition) - Mathf::Clamp01(value) * (1 - size);
}

void Scrollbar::OnDrag(PointerEventData& pointer) {
    if (IsInteractable() && pointer.button == PointerEventData::Button::Left && size < 1)
        SetValue(Mathf::Clamp01((ShareAt(pointer.position) - _grabbedAt) / (1 - size)));
}

} // namespace Engine
