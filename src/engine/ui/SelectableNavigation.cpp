// Where keys and a gamepad lead from an element, and where they begin.
#include "engine/ui/Selectable.h"

#include "engine/device/Device.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/ShownEntry.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <tuple>

namespace Engine {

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

namespace {

// What lies ahead of an element that way.
class WayAhead {
public:
    WayAhead(const Selectable& from, const Vector3& way)
        : _from(from), _way(way), _own(from, way), _ownBreadth(from, _across),
          _list(from.GetSceneObject().GetComponentInParent<ScrollRect>()) {
        _row = way.y > 0 && _list && _list->horizontal ? _list->content : nullptr;
        _card = _row ? EntryOf(from, *_row) : nullptr;
    }

    // What lies on it comes before what lies beyond it. A notice that covers a part of a row is entered from there.
    Selectable* FindOnIt() const;
    Selectable* FindBeyond() const;
    // What stands together, or in one list, is come to before what lies beyond it, also where none of it is in the row.
    Selectable* FindGroupBefore(const Selectable* ahead) const;

private:
    float NearnessOnIt(const Selectable& other, int order) const;
    float NearnessBeyond(const Selectable& other) const;
    // Up from a card, what lies on the one beside it.
    bool IsOnCardBeside(const Selectable& other) const;
    bool IsBeside(const RectTransform* place) const;
    bool IsInListBeside(const Selectable& other) const;
    // Down into a row of cards leads onto the one that lies there, however low on it one can press.
    const RectTransform* FindCardBelow(const Selectable& other) const;
    // That may stand on the other side.
    bool LeadsToItsChosenOne(const Selectable& other) const;

    const Selectable& _from;
    const Vector3 _way, _across{_way.y, _way.x, 0};
    const Span _own, _ownBreadth;
    const ScrollRect* _list;
    const RectTransform* _row = nullptr;
    const Transform* _card = nullptr;
};

Selectable* WayAhead::FindOnIt() const {
    const int order = CanvasOrderOf(_from.GetTransform());
    return FindBest([&](const Selectable& other) { return NearnessOnIt(other, order); });
}

float WayAhead::NearnessOnIt(const Selectable& other, int order) const {
    const Span there(other, _way), breadth(other, _across);
    const bool isInside = _ownBreadth.from <= breadth.from && breadth.to <= _ownBreadth.to;
    const bool isOnIt = _own.from <= there.from && there.to <= _own.to &&
                        (isInside || (_way.x != 0 && _ownBreadth.Overlap(breadth) > breadth.Length() / 4 &&
                                      CanvasOrderOf(other.GetTransform()) > order));
    const float distance = there.Middle() - _own.Middle();
    const float aside = std::abs(breadth.Middle() - _ownBreadth.Middle());
    return &other != &_from && isOnIt && distance > 0 && distance >= aside ? 1 / (distance + aside) : 0;
}

bool WayAhead::IsOnCardBeside(const Selectable& other) const {
    const Transform* place = _card ? EntryOf(other, *_row) : nullptr;
    return place && place != _card && std::abs(place->Position().y - _card->Position().y) < 1;
}

bool WayAhead::IsBeside(const RectTransform* place) const {
    return place && _own.Overlap(Span(*place, _way)) > _own.Length() / 2 &&
           _ownBreadth.GapTo(Span(*place, _across)) > 0;
}

bool WayAhead::IsInListBeside(const Selectable& other) const {
    const auto* around = other.GetSceneObject().GetComponentInParent<ScrollRect>();
    if (!around || !around->content || around == _list)
        return false;
    if (around->vertical)
        return IsBeside(&around->Viewport()) && IsBeside(around->content);
    const Transform* entry = EntryOf(other, *around->content); // a card in a row
    return entry && IsBeside(entry->GetComponent<RectTransform>());
}

const RectTransform* WayAhead::FindCardBelow(const Selectable& other) const {
    const auto* around = _way.y < 0 ? other.GetSceneObject().GetComponentInParent<ScrollRect>() : nullptr;
    if (!around || !around->horizontal || !around->content)
        return nullptr;
    const Transform* entry = EntryOf(other, *around->content);
    const auto* place = entry ? entry->GetComponent<RectTransform>() : nullptr;
    return place && Span(*place, _way).from > _own.to - 1 ? place : nullptr;
}

bool WayAhead::LeadsToItsChosenOne(const Selectable& other) const {
    const auto* around = other.GetSceneObject().GetComponentInParent<ScrollRect>();
    return around && around != _list && around->horizontal && around->GetComponent<IStepHandler>();
}

Selectable* WayAhead::FindBeyond() const {
    return FindBest([this](const Selectable& other) { return NearnessBeyond(other); });
}

float WayAhead::NearnessBeyond(const Selectable& other) const {
    const Span there(other, _way), breadth(other, _across);
    const RectTransform* card = FindCardBelow(other);
    float distance = card ? _own.GapTo(Span(*card, _way)) + _own.GapTo(there) / 100 : _own.GapTo(there);
    const float aside = _ownBreadth.GapTo(breadth);
    if (aside > 0 && IsOnCardBeside(other))
        return 0; // above is what lies above the card
    // What lies beside it has to begin about where this ends; two that overlap do so least where one leads on.
    const bool leadsOn = aside > 0       ? there.from > _own.to - _own.Length() / 4
                         : distance == 0 ? _own.Overlap(there) <= _ownBreadth.Overlap(breadth)
                                         : true;
    if (&other == &_from || there.to <= _own.to + 1 || there.Middle() <= _own.Middle() || !leadsOn)
        return 0;
    // What it lies on comes after whatever else lies there.
    if (_from.GetTransform().IsChildOf(other.GetTransform()))
        distance = there.to - _own.to;
    // Rows are kept to: to the left and right, what lies above or below is meant only if it is very near, or if there
    // is nothing else and it lies far more ahead than aside.
    float detour = 0;
    const bool isInRow = aside <= std::min(_ownBreadth.Length(), breadth.Length()) / 10;
    const bool isNear = aside <= distance && distance < _ownBreadth.Length() / 2;
    if (_way.x != 0 && !isInRow) {
        if ((!isNear && aside > distance / 2) || LeadsToItsChosenOne(other))
            return 0;
        detour = isNear ? 1'000 : 10'000;
    }
    if (_way.y != 0 && aside > 0 && IsInListBeside(other))
        return 0; // such a list is entered from the side
    // Of two that lie ahead, what people come for is meant.
    const float shift = other.isDefault && aside == 0 ? 0 : std::abs(breadth.Middle() - _ownBreadth.Middle());
    return 1 / (1 + distance + 2 * aside + shift / 20 + detour);
}

Selectable* WayAhead::FindGroupBefore(const Selectable* ahead) const {
    const bool isAheadInRow = ahead && _ownBreadth.Overlap(Span(*ahead, _across)) > 0;
    const float beyond = isAheadInRow ? Span(*ahead, _way).from : std::numeric_limits<float>::infinity();
    const auto isPassed = [&](const RectTransform* group) {
        if (!group || _from.GetTransform().IsChildOf(group->GetTransform()))
            return false;
        const Span place(*group, _way);
        return place.from > _own.to - 1 && place.to < beyond + 1 &&
               _ownBreadth.Overlap(Span(*group, _across)) >= _ownBreadth.Length() / 2;
    };
    return FindBest([&](const Selectable& other) {
        const auto* around = other.GetSceneObject().GetComponentInParent<ScrollRect>();
        const float distance = _own.GapTo(Span(other, _way)), aside = _ownBreadth.GapTo(Span(other, _across));
        return isPassed(other.GetRectTransform().Parent()) ||
                       (around && (isPassed(&around->Viewport()) || isPassed(around->GetRectTransform().Parent())))
                   ? 1 / (1 + std::hypot(distance, aside))
                   : 0;
    });
}

} // namespace

Selectable* Selectable::FindAhead(const Vector3& way) const {
    const WayAhead ahead(*this, way);
    if (Selectable* onIt = ahead.FindOnIt())
        return onIt;
    Selectable* beyond = ahead.FindBeyond();
    Selectable* group = way.x != 0 ? ahead.FindGroupBefore(beyond) : nullptr;
    return group ? group : beyond;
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

} // namespace Engine
