#include "engine/ui/EventSystem.h"

#include "engine/input/Cursor.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Guard.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/ShownEntry.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

namespace Engine {

REFLECT(GraphicRaycaster, UIBehaviour)
REFLECT(EventSystem, Component, FIELD(pixelDragThreshold), FIELD(sendNavigationEvents))

namespace {

struct Systems {
    std::vector<EventSystem*> enabled;
    bool isPointing = true; // each scene has a system of its own, the player goes on with the same device
    std::size_t gamepads = 0;
    std::optional<Vector2> finger; // where one was last, unless the mouse has been used since
    // From the game, whose keys he may still hold, into the interface.
    bool comesFromGame = false;
    double heldSince = 0; // a key that repeats
    double movesFrom = 0; // until then he goes on running rather than choosing, but not by the D-pad
    double menuKeyAt = -std::numeric_limits<double>::infinity();
    MoveDirection earlyMove = MoveDirection::None; // before there was anything to go from
    double earlyMoveAt = 0;
    double ignoredTime = 0; // as long as presses go nowhere
    double wakingTime = 0;  // the same for those of keys and gamepads
    Rect ignoredPlace;      // on the screen: there only those of the pointer
    double ignoredPlaceTime = 0;
    std::vector<Ref<const SceneObject>> answers;
    double readingTime = 0;         // as long as these can't be pressed
    std::uint64_t pressedFrame = 0; // when something was last pressed

    struct Click {
        Ref<SceneObject> object;
        std::string words; // on a button, before it was pressed
        Vector2 position;
        double time = -std::numeric_limits<double>::infinity();
        double meantUntil = 0; // at the same place, whatever is there by now
    };
    Click lastClick;
    double submitTime = -std::numeric_limits<double>::infinity(); // when such a key was last pressed, heard or not
    bool wasTooEarly = false;                                     // on a screen that had just come, and so on since
    bool isHasty = false;                                         // that press came at once after the one before
    bool hasLooked = false;                                       // or after a pause
    double actedAt = -std::numeric_limits<double>::infinity();    // what he did last may have changed what is shown
    double turnedAt = -std::numeric_limits<double>::infinity();   // when he last did something else than pressing on
    Ref<SceneObject> rest;                                        // what the mouse stands on
    double slidAt = -std::numeric_limits<double>::infinity();     // when that came below it by itself
};

constinit const WorldLocal<Systems> systems;

// Whoever still runs when the match ends, or held an arrow on the last screen, doesn't choose anything on this one.
constexpr double letGoFirst = std::numeric_limits<double>::infinity();
constexpr double afterGame = 3; // seconds in which he sees that the game is over

// In seconds. Whoever presses twice means what he met the first time, and not what that has brought there or turned
// it into.
constexpr double doubleClickTime = 0.35;
// By keys and gamepads, which press whatever the frame has come to. Where somebody moves it himself he needn't wait.
constexpr double doubleSubmitTime = 0.7;
// Whoever goes on pressing as fast as this doesn't look, but sooner or later he wants to get on.
constexpr double hastyTime = 0.45, longestHaste = 3;

// With that in which it appears. Whoever goes on pressing doesn't read yet.
constexpr double glance = 0.7;

void ReadAnew() {
    if (EventSystem::IsYetToRead())
        systems->readingTime = glance;
}

// Whoever asked for what is there now knows it already.
double MovesAfterGame() {
    constexpr double answerTime = 1;
    const double now = Time::UnscaledTime();
    return now - systems->menuKeyAt < answerTime ? now : now + afterGame;
}

// Elements that cover the point, the topmost first, until there are enough.
void CollectHits(const Transform& transform, const Canvas& canvas, Vector2 point, bool isTouchable, std::size_t enough,
                 std::vector<Graphic*>& hits) {
    const SceneObject& object = transform.GetSceneObject();
    if (!object.IsActiveInHierarchy())
        return;
    Graphic* graphic = nullptr;
    for (const auto& component : object.Components()) {
        if (const auto* nested = dynamic_cast<const Canvas*>(component.get())) {
            if (nested != &canvas && (!nested->IsEnabled() || nested->overrideSorting))
                return;
            const auto* raycaster = object.GetComponent<GraphicRaycaster>();
            isTouchable = raycaster && raycaster->IsEnabled();
        } else if (auto* found = dynamic_cast<Graphic*>(component.get())) {
            graphic = found;
        }
    }
    const auto* area = object.GetComponent<RectMask2D>();
    const auto* mask = object.GetComponent<Mask>();
    if ((area && area->IsEnabled()) || (mask && mask->IsEnabled())) {
        const Vector3 local = transform.InverseTransformPoint({point.x, point.y, transform.Position().z});
        const auto* rectangle = object.GetComponent<RectTransform>();
        if (rectangle && !rectangle->GetRect().Contains({local.x, local.y}))
            return;
    }
    const auto& children = transform.Children();
    for (auto child = children.rbegin(); child != children.rend() && hits.size() < enough; ++child)
        CollectHits(**child, canvas, point, isTouchable, enough, hits);
    if (hits.size() < enough && isTouchable && graphic && graphic->IsActiveAndEnabled() && graphic->raycastTarget &&
        !graphic->Renderer().cull && graphic->Raycast({point.x, point.y, transform.Position().z}) &&
        CanvasGroup::Above(transform).blocksRaycasts)
        hits.push_back(graphic);
}

void CollectHits(Vector2 point, std::size_t enough, std::vector<Graphic*>& hits) {
    const auto& canvases = Canvas::Sorted();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend() && hits.size() < enough; ++canvas)
        CollectHits((*canvas)->GetTransform(), **canvas, point, false, enough, hits);
}

Rect AreaOf(const RectTransform& place) {
    const auto corners = place.WorldCorners();
    return Rect::FromCorners({corners[0].x, corners[0].y}, {corners[2].x, corners[2].y});
}

// On the screen.
Vector2 MiddleOf(const SceneObject& object) {
    const Vector2 center = object.GetComponent<RectTransform>()->GetRect().Center();
    const Vector3 middle = object.GetTransform().TransformPoint({center.x, center.y, 0});
    return {middle.x, middle.y};
}

std::string WordsOn(const SceneObject* object) {
    std::string words;
    if (object && object->GetComponent<Button>())
        for (const UIText* text : object->GetComponentsInChildren<UIText>())
            words += text->GetText() + '\n';
    return words;
}

bool IsPressedLast(const SceneObject* object) {
    const auto& last = systems->lastClick;
    return last.object.Get() == object && last.words == WordsOn(object);
}

// Nobody sees sooner that he is about to press something else.
constexpr double reactionTime = 0.3;

// By the words on it, in a list by those of its entry.
bool HasChanged(const SceneObject& thing, double since) {
    const Transform* place = &thing.GetTransform();
    const auto* list = thing.GetComponentInParent<ScrollRect>();
    if (const Transform* content = list && list->content ? &list->content->GetTransform() : nullptr;
        content && place != content && place->IsChildOf(*content))
        while (place->GetParent() != content)
            place = place->GetParent();
    return std::ranges::any_of(place->GetSceneObject().GetComponentsInChildren<UIText>(),
                               [since](const UIText* text) { return !text->isNote && text->ChangedAt() > since; });
}

// From when on changes are ones that he neither asked for nor has seen.
double UnseenSince() {
    constexpr double answerTime = 1;
    return std::max(Time::UnscaledTime() - reactionTime, std::max(systems->actedAt, systems->menuKeyAt) + answerTime);
}

// It has just become another, or has come to where another was, and he still means that.
bool IsUnseenAt(Vector2 position) {
    std::vector<Graphic*> hits;
    CollectHits(position, 1, hits);
    const SceneObject* thing =
        hits.empty() ? nullptr : EventSystem::FindHandler<ISelectHandler>(&hits.front()->GetSceneObject());
    const double since = UnseenSince();
    return thing && (systems->slidAt > since || HasChanged(*thing, since));
}

} // namespace

EventSystem* EventSystem::Current() {
    return systems->enabled.empty() ? nullptr : systems->enabled.back();
}

void EventSystem::OnEnable() {
    systems->enabled.push_back(this);
}

void EventSystem::OnDisable() {
    std::erase(systems->enabled, this);
}

SceneObject* EventSystem::ParentOf(const SceneObject& object) {
    const Transform* parent = object.GetTransform().GetParent();
    return parent ? &parent->GetSceneObject() : nullptr;
}

void EventSystem::Call(Component& component, const Function<void()>& call) {
    Guard(component, call);
}

std::vector<Graphic*> EventSystem::RaycastAll(Vector2 position) {
    std::vector<Graphic*> hits;
    CollectHits(position, std::numeric_limits<std::size_t>::max(), hits);
    return hits;
}

void EventSystem::SetSelected(SceneObject* object) {
    if (_isSelecting)
        return;
    _isGuess = false;
    _isAnew &= !object; // a new beginning isn't made by what goes
    if (_selected == object)
        return;
    _isSelecting = true;
    Execute(_selected.Get(), &IDeselectHandler::OnDeselect);
    _selected = object;
    if (object) {
        constexpr int most = 32; // of each screen, so that he comes back to all of them
        const auto isHere = [this](const Former& former) {
            return former.screen == _screen;
        };
        std::erase_if(_formers, [&](const Former& former) {
            return !former.group || (former.object == object && isHere(former));
        });
        if (std::ranges::count_if(_formers, isHere) >= most)
            _formers.erase(std::ranges::find_if(_formers, isHere));
        const auto* list = object->GetComponentInParent<ScrollRect>();
        _formers.push_back({.object = object,
                            .screen = _screen,
                            .group = ParentOf(*object),
                            .list = list ? &list->GetSceneObject() : nullptr,
                            .middle = MiddleOf(*object)});
    }
    Execute(object, &ISelectHandler::OnSelect);
    if (object && !systems->isPointing)
        ScrollRect::Reveal(*object);
    _isSelecting = false;
}

void EventSystem::BeginAnew(double seconds) {
    SetSelected(nullptr);
    _isAnew = true;
    _arrival = _clock + seconds;
    _nextMove = letGoFirst;
    if (systems->comesFromGame)
        systems->movesFrom = MovesAfterGame();
}

void EventSystem::ComeTo(const SceneObject& screen, bool isBack) {
    if (isBack) {
        SetSelected(nullptr);
        _isAnew = false;
    } else {
        BeginAnew();
    }
    // Only now he sees that he is back: whoever presses once more at once still means what was there before.
    constexpr double change = 1;
    if (double& last = systems->lastClick.time; isBack && Time::UnscaledTime() - last < change) {
        last = Time::UnscaledTime();
        systems->lastClick.meantUntil = last + twiceTime;
    }
    constexpr double longest = 0.7;
    _screen = &screen;
    _awaitsDefault = false;
    _arrival = _clock + longest;
}

void EventSystem::TurnPage(const Function<void()>& turn) {
    const Selectable* before = OpenTab();
    const bool isAtTab = before && _selected && ParentOf(*_selected) == ParentOf(before->GetSceneObject());
    turn();
    _isAnew = true;
    if (Selectable* tab = isAtTab ? OpenTab() : nullptr)
        tab->Select();
}

void EventSystem::Forget(const Transform& below) {
    std::erase_if(_formers, [&below](const Former& former) {
        return !former.group || former.group->GetTransform().IsChildOf(below);
    });
}

void EventSystem::ForgetScreen(const SceneObject& screen) {
    std::erase_if(_formers, [&screen](const Former& former) { return former.screen == &screen; });
}

void EventSystem::LeadOn(std::initializer_list<Selectable*> buttons) {
    EventSystem* events = Current();
    if (systems->isPointing || !events || events->_formers.empty() || !events->_selected)
        return;
    const auto there = std::ranges::find_if(buttons, [](const Selectable* button) {
        return button && button->IsActiveAndEnabled() && button->IsInteractable();
    });
    if (there == buttons.end())
        return;
    events->_ledFrom = events->_formers.back();
    events->_ledTo = &(*there)->GetSceneObject();
    (*there)->Select();
}

void EventSystem::LeadInto(const SceneObject& element) {
    LeadOn({element.GetComponentInChildren<Selectable>()});
}

bool EventSystem::LeadBack() {
    const auto placeOf = [](const SceneObject& object) {
        const auto* list = object.GetComponentInParent<ScrollRect>();
        return list ? &list->GetSceneObject() : ParentOf(object);
    };
    if (systems->isPointing || !_ledTo || !_selected || placeOf(*_selected) != placeOf(*_ledTo))
        return false;
    SceneObject* thing = _ledFrom.object ? _ledFrom.object.Get() : FindSuccessor(_ledFrom);
    if (!thing || !thing->IsActiveInHierarchy() || !Canvas::IsShown(thing->GetTransform()))
        return false;
    _ledTo = nullptr;
    SetSelected(thing);
    return true;
}

void EventSystem::IgnorePresses(double seconds) {
    if (!IsPressing())
        systems->ignoredTime = seconds;
}

bool EventSystem::IgnoresPresses() {
    return systems->ignoredTime > 0 || systems->wakingTime > 0;
}

void EventSystem::IgnorePressesIn(const RectTransform& place, double seconds) {
    if (IsFrameCoveredBy(place))
        return IgnorePresses(seconds);
    if (IsPressing())
        return;
    systems->ignoredPlace = AreaOf(place);
    systems->ignoredPlaceTime = seconds;
}

bool EventSystem::IgnoresPressesAt(Vector2 position) {
    return systems->ignoredTime > 0 || (systems->ignoredPlaceTime > 0 && systems->ignoredPlace.Contains(position)) ||
           IsUnseenAt(position);
}

void EventSystem::LetRead(std::initializer_list<const Selectable*> answers) {
    systems->answers.clear();
    for (const Selectable* answer : answers)
        systems->answers.emplace_back(&answer->GetSceneObject());
    systems->readingTime = glance;
}

bool EventSystem::IsYetToRead(const SceneObject& answer) {
    return IsYetToRead() && std::ranges::count(systems->answers, &answer) > 0;
}

bool EventSystem::IsYetToRead() {
    return systems->readingTime > 0;
}

bool EventSystem::HasOnlyPressedOn(double since) {
    return !IsPointing() && systems->turnedAt < since && !systems->hasLooked;
}

bool EventSystem::IsPressing() {
    return systems->pressedFrame == Time::FrameCount();
}

bool EventSystem::IsPointing() {
    return systems->isPointing;
}

bool EventSystem::IsFramedIn(const Transform& place) {
    const EventSystem* events = IsPointing() ? nullptr : Current();
    return events && events->_selected && events->_selected->GetTransform().IsChildOf(place);
}

bool EventSystem::IsFrameCoveredBy(const RectTransform& place) {
    const EventSystem* events = IsPointing() ? nullptr : Current();
    if (!events || !events->_selected)
        return false;
    const Vector2 shared = AreaOf(*events->_selected->GetComponent<RectTransform>()).Intersect(AreaOf(place)).Size();
    return shared.x > 0 && shared.y > 0;
}

Vector2 EventSystem::PressPosition() const {
    return _selected && !IsPointing() ? MiddleOf(*_selected) : systems->finger.value_or(Input::MousePosition());
}

bool EventSystem::IsPointingAt(const RectTransform& place) {
    const EventSystem* events = IsPointing() ? Current() : nullptr;
    return events && AreaOf(place).Contains(events->PressPosition());
}

bool EventSystem::IsHeadingFor(const SceneObject& object) const {
    const auto isOnIt = [&object](const SceneObject* there) {
        return there && there->GetTransform().IsChildOf(object.GetTransform());
    };
    if (!systems->isPointing)
        return _clock < _wayEnd || isOnIt(_selected.Get());
    return std::ranges::any_of(_pointers, [&](const auto& pointer) { return isOnIt(pointer->pointerEnter.Get()); });
}

SceneObject* EventSystem::FindSuccessor(const Former& former) {
    std::vector<Graphic*> hits;
    if (former.group)
        CollectHits(former.middle, 1, hits);
    SceneObject* found = hits.empty() ? nullptr : FindHandler<ISelectHandler>(&hits.front()->GetSceneObject());
    if (found && !found->GetComponent<ShownEntry>() && found->GetTransform().IsChildOf(former.group->GetTransform()) &&
        IsInReach(*found))
        return found;
    Selectable* next = former.list ? Selectable::FindNearest(former.list->GetTransform(), former.middle) : nullptr;
    const SceneObject* place = former.list ? former.list.Get() : former.group.Get();
    if (next || !place)
        return next ? &next->GetSceneObject() : nullptr;
    // A page that was closed leads back to what was before it.
    const bool isOpen = place->IsActiveInHierarchy() && Canvas::IsShown(place->GetTransform());
    const auto* pages = isOpen ? place->GetComponentInParent<IPagesToEmpty>() : nullptr;
    Selectable* page = pages ? pages->NextToEmpty() : nullptr;
    return page && IsInReach(page->GetSceneObject()) ? &page->GetSceneObject() : nullptr;
}

namespace {

// Whatever may cover it.
bool IsThere(const SceneObject* object) {
    const auto* button = object ? object->GetComponent<Selectable>() : nullptr;
    return button && button->IsActiveAndEnabled() && button->IsInteractable() &&
           Canvas::IsShown(button->GetTransform());
}

} // namespace

// By what doesn't belong to its screen, such as a popup that opens or closes: then what is beside that isn't meant.
bool EventSystem::IsCovered(const Former& former) {
    if (!former.screen || !former.group)
        return false;
    const Transform& screen = former.screen->GetTransform();
    std::vector<Graphic*> hits;
    CollectHits(former.middle, 1, hits);
    // What stands around all screens, such as the way back, is still there, too.
    const bool isThere = former.group->GetTransform().IsChildOf(screen) || IsThere(former.object.Get());
    return isThere && !hits.empty() && !hits.front()->GetTransform().IsChildOf(screen);
}

namespace {

// What a screen has to take comes before what people usually come for, where that stands outside of it.
Selectable* NextBefore(const SceneObject& found, const SceneObject* screen) {
    const auto* usual = found.GetComponent<Selectable>();
    const auto* things = screen ? screen->GetComponent<IPagesToEmpty>() : nullptr;
    if (!things || !usual || !usual->isDefault || usual->GetTransform().IsChildOf(screen->GetTransform()))
        return nullptr;
    Selectable* next = things->NextToEmpty();
    return next && EventSystem::IsInReach(next->GetSceneObject()) ? next : nullptr;
}

Selectable* FindUsual(const SceneObject* screen) {
    Selectable* usual = Selectable::FindDefault();
    Selectable* next = usual ? NextBefore(usual->GetSceneObject(), screen) : nullptr;
    return next ? next : usual;
}

constexpr double change = 0.3; // seconds in which what covers something comes to rest, or what lay below comes to light

} // namespace

// What the player selected here last, or what has taken its place. False when there is nothing left of all that.
bool EventSystem::SelectFormer() {
    bool isBelowList = false; // that has opened on the same screen: he goes on there, not beside the screen
    for (std::size_t i = _formers.size(); i-- > 0;) {
        const Former former = _formers[i];
        const bool isBeside =
            _screen && former.group && !former.group->GetTransform().IsChildOf(_screen->GetTransform());
        if (former.screen != _screen || (isBelowList && isBeside))
            continue;
        const bool isInReach = former.object && IsInReach(*former.object);
        const bool isCovered = !isInReach && IsCovered(former);
        SceneObject* found = isInReach ? former.object.Get() : isCovered ? nullptr : FindSuccessor(former);
        if (found) {
            if (Selectable* next = NextBefore(*found, _screen.Get()))
                found = &next->GetSceneObject();
            _formers.resize(i); // what came after it is closed by now
            SetSelected(found);
            return true;
        }
        if (former.object && _clock < _arrival)
            return true; // it may come with the screen
        if (isCovered)
            return _clock < _lastSeen + change; // that may take the frame, once it has come
        isBelowList |= !isBeside && IsThere(former.object.Get());
    }
    return false;
}

void EventSystem::KeepSelection() {
    const double now = _clock;
    if (now < _nextLook)
        return;
    constexpr double pause = 0.1; // seconds; to look takes time
    _nextLook = now + pause;
    const bool isInReach = IsSelectedInReach();
    if (isInReach)
        _lastSeen = now;
    if (isInReach && !_isGuess) {
        if (!_formers.empty() && _formers.back().object == _selected) {
            _formers.back().middle = MiddleOf(*_selected);
            _formers.back().group = ParentOf(*_selected);
        }
        return;
    }
    if (!_isAnew && !isInReach && SelectFormer())
        return;
    if (Selectable* usual = FindUsual(_screen.Get())) {
        usual->Select();
        constexpr double recently = 0.5; // seconds, in which a question comes
        const MoveDirection early = std::exchange(systems->earlyMove, MoveDirection::None);
        if (early != MoveDirection::None && Time::UnscaledTime() - systems->earlyMoveAt < recently)
            Execute(_selected.Get(), &IMoveHandler::OnMove, early);
        return;
    }
    const double soonest = std::max(_arrival, _isAnew ? 0 : _lastSeen + change);
    Selectable* guess = isInReach || now < soonest ? nullptr : FindStart();
    if (!guess || IsDefaultYetToCome(*guess))
        return;
    guess->Select();
    _isGuess = true;
}

Selectable* EventSystem::OpenTab() const {
    const auto* pages = _screen ? _screen->GetComponent<IPages>() : nullptr;
    return pages ? pages->OpenTab() : nullptr;
}

Selectable* EventSystem::FindStart() const {
    if (Selectable* usual = FindUsual(_screen.Get()))
        return usual;
    Selectable* tab = OpenTab();
    return tab && IsInReach(tab->GetSceneObject()) ? tab : Selectable::FindFirst();
}

bool EventSystem::IsDefaultYetToCome(const Selectable& guess) const {
    return _awaitsDefault && _screen && guess.GetTransform().IsChildOf(_screen->GetTransform());
}

PointerEventData& EventSystem::GetPointer(int id) {
    for (const auto& pointer : _pointers)
        if (pointer->pointerId == id)
            return *pointer;
    _pointers.push_back(std::make_unique<PointerEventData>());
    _pointers.back()->pointerId = id;
    _pointers.back()->position = Input::MousePosition();
    return *_pointers.back();
}

void EventSystem::Update() {
    if (Current() != this)
        return;
    if (Input::GetKeyDown(Key::Escape) || Input::GetButtonDown(GamepadButton::Start))
        systems->menuKeyAt = systems->movesFrom = systems->turnedAt = Time::UnscaledTime();
    constexpr float longestFrame = 0.1f;
    const float passed = std::min(Time::UnscaledDeltaTime(), longestFrame);
    _clock += passed;
    systems->ignoredTime -= passed;
    systems->ignoredPlaceTime -= passed;
    systems->wakingTime -= passed;
    systems->readingTime -= passed;
    // Whoever plugs it in wants to use it. What he presses to wake it does nothing: he sees first where he is.
    if (Input::Gamepads().size() > std::exchange(systems->gamepads, Input::Gamepads().size())) {
        systems->isPointing = false;
        systems->wakingTime = 1;
    }
    // The keys are for what the player sees.
    if (_selected && !Canvas::IsShown(_selected->GetTransform()))
        SetSelected(nullptr);
    Execute(_selected.Get(), &IUpdateSelectedHandler::OnUpdateSelected);
    // As the pointer, they belong to the game while that is locked. Some who use them come later in the frame.
    const bool areUsed = std::exchange(_areKeysUsed, false);
    if (!sendNavigationEvents || Cursor::LockState() == CursorLockMode::Locked) {
        _nextMove = letGoFirst;
        systems->comesFromGame = true;
        systems->movesFrom = MovesAfterGame();
    } else if (!areUsed) {
        if (!systems->isPointing)
            KeepSelection();
        ProcessKeys();
        ScrollByStick();
    } else {
        using enum GamepadButton;
        for (const GamepadButton button : {DpadUp, DpadDown, DpadLeft, DpadRight})
            systems->isPointing &= !Input::GetButtonDown(button);
        if (Input::GetKeyDown(Key::Return) || Input::GetKeyDown(Key::KeypadEnter)) // it may have sent a text
            systems->lastClick = {_selected, WordsOn(_selected.Get()), PressPosition(), Time::UnscaledTime()};
    }
    if (Input::Touches().empty())
        ProcessMouse();
    else
        ProcessTouches();
}

void EventSystem::ProcessTouches() {
    for (const Touch& touch : Input::Touches()) {
        systems->finger = touch.position;
        PointerEventData& pointer = GetPointer(touch.fingerId);
        if (touch.phase == TouchPhase::Began)
            pointer.position = touch.position;
        SceneObject* target = TopmostAt(touch.position);
        SceneObject* slipped = FindSlipped(pointer, target);
        MovePointer(pointer, touch.position, slipped ? slipped : target);
        if (touch.phase == TouchPhase::Began)
            Press(pointer);
        Drag(pointer);
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled) {
            pointer.eligibleForClick &= touch.phase == TouchPhase::Ended;
            Release(pointer);
            Enter(pointer, nullptr);
            std::erase_if(_pointers, [&](const auto& known) { return known.get() == &pointer; });
        }
    }
}

void EventSystem::ProcessMouse() {
    // A pointer that is locked belongs to the game.
    const bool isFree = Cursor::LockState() != CursorLockMode::Locked;
    if (Input::MousePosition() != GetPointer(-1).position || Input::MouseScroll() != Vector2() ||
        Input::GetMouseButton(0) || Input::GetMouseButton(1) || Input::GetMouseButton(2))
        systems->finger.reset();
    // While fingers are used it points at nothing.
    SceneObject* target = isFree && !systems->finger ? TopmostAt(Input::MousePosition()) : nullptr;
    for (int button = 0; isFree && button < 3; ++button)
        if (SceneObject* slipped = FindSlipped(GetPointer(-1 - button), target))
            target = slipped;
    for (int button = 0; button < 3; ++button) {
        PointerEventData& pointer = GetPointer(-1 - button);
        pointer.button = static_cast<PointerEventData::Button>(button);
        MovePointer(pointer, Input::MousePosition(), target);
        if (button == 0)
            NoticeSlide(pointer);
        pointer.scrollDelta = Input::MouseScroll();
        if (pointer.IsScrolling())
            systems->actedAt = Time::UnscaledTime();
        if (button == 0 && pointer.IsScrolling())
            Execute(FindHandler<IScrollHandler>(pointer.pointerEnter.Get()), &IScrollHandler::OnScroll, pointer);
        if (isFree && Input::GetMouseButtonDown(button))
            Press(pointer);
        if (Input::GetMouseButton(button))
            Drag(pointer);
        if (Input::GetMouseButtonUp(button))
            Release(pointer);
    }
}

void EventSystem::NoticeSlide(const PointerEventData& mouse) {
    SceneObject* thing = FindHandler<ISelectHandler>(mouse.pointerEnter.Get());
    const bool isMoved = mouse.delta != Vector2();
    if (isMoved)
        systems->slidAt = -std::numeric_limits<double>::infinity();
    else if (thing && systems->rest && thing != systems->rest.Get())
        systems->slidAt = Time::UnscaledTime();
    if (thing || isMoved) // between two entries he still means the first
        systems->rest = thing;
}

bool EventSystem::IsInReach(SceneObject& object) {
    const auto* place = object.GetComponent<RectTransform>();
    const Canvas* canvas = object.GetComponentInParent<Canvas>();
    if (!place || !canvas)
        return false;
    const Vector2 middle = MiddleOf(object);
    std::vector<Graphic*> hits;
    if (canvas->PixelRect().Contains(middle))
        CollectHits(middle, 1, hits);
    return !hits.empty() && FindHandler<ISelectHandler>(&hits.front()->GetSceneObject()) == &object;
}

void EventSystem::ProcessKeys() {
    for (const GamepadButton button :
         {GamepadButton::East, GamepadButton::Start, GamepadButton::LeftShoulder, GamepadButton::RightShoulder})
        if (Input::GetButtonDown(button)) {
            systems->isPointing = false;
            systems->turnedAt = Time::UnscaledTime();
        }
    const bool isGamepad = Input::GetButtonDown(GamepadButton::South), isHeard = !IgnoresPresses();
    if (isGamepad || Input::GetKeyDown(Key::Return) || Input::GetKeyDown(Key::KeypadEnter)) {
        const double now = Time::UnscaledTime();
        // Whoever goes on after a press that was too early presses on in time, and still doesn't look.
        const double pause = systems->wasTooEarly ? twiceTime : hastyTime;
        const double since = now - std::exchange(systems->submitTime, now);
        systems->isHasty = since < pause;
        constexpr double lookingTime = 2;
        systems->hasLooked = since > lookingTime;
        systems->wasTooEarly = isHeard ? systems->wasTooEarly && systems->isHasty : _clock < _arrival + 1;
        if (isHeard)
            Submit(isGamepad);
    }
    if (isHeard && (Input::GetKeyDown(Key::Escape) || Input::GetButtonDown(GamepadButton::East)))
        Execute(_selected.Get(), &ICancelHandler::OnCancel);

    if (const MoveDirection direction = TakeStep(true); direction != MoveDirection::None)
        Move(direction);
}

MoveDirection EventSystem::TakeStep(bool hasArrows) {
    const auto held = [hasArrows](Key key, GamepadButton button) {
        return (hasArrows && Input::GetKey(key)) || Input::GetButton(button);
    };
    constexpr float stickThreshold = 0.6f;
    const float x = Input::GetAxis(GamepadAxis::LeftX), y = Input::GetAxis(GamepadAxis::LeftY);
    const MoveDirection direction =
        held(Key::LeftArrow, GamepadButton::DpadLeft) || x < -stickThreshold    ? MoveDirection::Left
        : held(Key::RightArrow, GamepadButton::DpadRight) || x > stickThreshold ? MoveDirection::Right
        : held(Key::UpArrow, GamepadButton::DpadUp) || y > stickThreshold       ? MoveDirection::Up
        : held(Key::DownArrow, GamepadButton::DpadDown) || y < -stickThreshold  ? MoveDirection::Down
                                                                                : MoveDirection::None;
    using enum GamepadButton;
    const bool isChosen = std::ranges::any_of(std::array{DpadUp, DpadDown, DpadLeft, DpadRight},
                                              [](GamepadButton button) { return Input::GetButtonDown(button); });
    if (isChosen || (direction == MoveDirection::None && Time::UnscaledTime() >= systems->movesFrom))
        _nextMove = 0;
    else if (Time::UnscaledTime() < systems->movesFrom)
        _nextMove = letGoFirst;
    if (direction == MoveDirection::None || Time::UnscaledTime() < _nextMove)
        return MoveDirection::None;
    // A held key repeats, after a moment, and after a while goes through a long list in a few seconds.
    const double now = Time::UnscaledTime();
    if (_nextMove == 0)
        systems->heldSince = now;
    constexpr double first = 0.5, next = 0.1, fast = 0.03, untilFast = 2;
    _nextMove = now + (_nextMove == 0 ? first : now - systems->heldSince < untilFast ? next : fast);
    return direction;
}

// What was selected last may be behind a popup by now.
void EventSystem::Submit(bool isGamepad) {
    ReadAnew();
    systems->comesFromGame = false;
    const bool wasPointing = std::exchange(systems->isPointing, systems->isPointing && !isGamepad);
    const bool isInReach = IsSelectedInReach();
    if (Time::UnscaledTime() - systems->lastClick.time < (systems->isHasty ? longestHaste : doubleSubmitTime) &&
        !(isInReach && IsPressedLast(_selected.Get())))
        return;
    systems->wasTooEarly = false;
    if (isInReach) {
        // Whoever puts the mouse away doesn't mean what he clicked last. He sees first where he is.
        if (wasPointing && isGamepad)
            return;
    } else {
        Selectable* first = FindStart();
        if (!first || (!first->isDefault && (!isGamepad || IsDefaultYetToCome(*first))))
            return;
        if (!first->isDefault && !_isAnew && SelectFormer())
            return;
        first->Select();
        _isGuess = !first->isDefault;
        // Nor does he mean one of many things before he sees its frame.
        const bool isOneOfMany = wasPointing && first->GetSceneObject().GetComponentInParent<ScrollRect>();
        systems->isPointing &= !isOneOfMany;
        if (!first->isDefault || isOneOfMany)
            return;
    }
    if (!_selected || IsYetToRead(*_selected))
        return;
    const bool isUnseen = HasChanged(*_selected, UnseenSince());
    systems->actedAt = Time::UnscaledTime();
    if (isUnseen) {
        systems->lastClick = {.time = systems->actedAt}; // nor does he mean it by a second press
        return;
    }
    _isGuess = false;
    _step = {};
    systems->pressedFrame = Time::FrameCount();
    systems->lastClick = {_selected, WordsOn(_selected.Get()), PressPosition(), Time::UnscaledTime()};
    Execute(_selected.Get(), &ISubmitHandler::OnSubmit);
}

void EventSystem::Move(MoveDirection direction) {
    using enum GamepadButton;
    // By the stick he may still be running.
    const bool knowsStart = !systems->isPointing &&
                            std::ranges::any_of(std::array{DpadUp, DpadDown, DpadLeft, DpadRight}, &Input::GetButton);
    systems->earlyMove = MoveDirection::None;
    systems->isPointing = systems->comesFromGame = _isGuess = false;
    systems->ignoredTime = systems->wakingTime = 0; // he looks where he goes
    systems->actedAt = systems->turnedAt = Time::UnscaledTime();
    constexpr double pause = 4; // seconds between two steps of who looks where he goes
    _wayEnd = _clock + pause;
    if (IsSelectedInReach()) {
        SceneObject* from = _selected.Get();
        if (!TurnRound(direction))
            Execute(from, &IMoveHandler::OnMove, direction);
        systems->lastClick.object = _selected; // whatever he presses at once, he means this
        systems->lastClick.words = WordsOn(_selected.Get());
        _step = {from, _selected,
                 direction == MoveDirection::Up      ? MoveDirection::Down
                 : direction == MoveDirection::Down  ? MoveDirection::Up
                 : direction == MoveDirection::Right ? MoveDirection::Left
                                                     : MoveDirection::None};
    } else if (Selectable* first = FindStart(); first && (first->isDefault || _isAnew || !SelectFormer())) {
        first->Select();
        if (first->isDefault && knowsStart) // a moment later he would have found the frame there
            Execute(_selected.Get(), &IMoveHandler::OnMove, direction);
    } else if (knowsStart) {
        systems->earlyMove = direction;
        systems->earlyMoveAt = Time::UnscaledTime();
    }
}

bool EventSystem::TurnRound(MoveDirection direction) {
    auto* former = _step.from ? _step.from->GetComponent<Selectable>() : nullptr;
    const auto* list = former ? _step.from->GetComponentInParent<ScrollRect>() : nullptr;
    if (direction != _step.back || _step.to != _selected || !list ||
        _selected->GetTransform().IsChildOf(list->GetTransform()) || !former->IsInteractable() ||
        !IsInReach(*_step.from))
        return false;
    former->Select();
    return true;
}

// The right stick moves the list around what is selected, or else the largest one.
void EventSystem::ScrollByStick() {
    constexpr float threshold = 0.3f, speed = 1.5f; // in views a second
    constexpr double pause = 0.3;                   // seconds from card to card
    Vector2 stick{Input::GetAxis(GamepadAxis::RightX), Input::GetAxis(GamepadAxis::RightY)};
    const bool isAcross = std::abs(stick.x) > std::abs(stick.y);
    (isAcross ? stick.y : stick.x) = 0;
    if (stick.Magnitude() < threshold) {
        _nextStep = 0;
        return;
    }
    ScrollRect* list = ScrollRect::FindInReach(stick, _selected.Get());
    if (!list) {
        stick = {-stick.y, -stick.x}; // a list that goes the other way: down and to the right lead on
        list = ScrollRect::FindInReach(stick, _selected.Get());
    }
    if (!list)
        return;
    systems->isPointing = false;
    const MoveDirection direction = stick.x != 0 ? (stick.x > 0 ? MoveDirection::Right : MoveDirection::Left)
                                                 : (stick.y > 0 ? MoveDirection::Up : MoveDirection::Down);
    if (!list->GetComponent<IStepHandler>()) {
        list->MoveOn(stick * (speed * Time::UnscaledDeltaTime()));
        // What leaves the view hands the frame on to the next entry.
        if (_selected && _selected->GetTransform().IsChildOf(list->GetTransform()) && !IsSelectedInReach())
            Execute(_selected.Get(), &IMoveHandler::OnMove, direction);
    } else if (Time::UnscaledTime() >= _nextStep) {
        _nextStep = Time::UnscaledTime() + pause;
        Execute(&list->GetSceneObject(), &IStepHandler::OnStep, direction);
    }
}

SceneObject* EventSystem::TopmostAt(Vector2 position) {
    _hits.clear();
    CollectHits(position, 1, _hits);
    return _hits.empty() ? nullptr : &_hits.front()->GetSceneObject();
}

void EventSystem::MovePointer(PointerEventData& pointer, Vector2 position, SceneObject* target) {
    pointer.delta = position - pointer.position;
    systems->isPointing |= pointer.delta != Vector2() && Cursor::LockState() != CursorLockMode::Locked;
    pointer.position = position;
    Enter(pointer, target);
}

// It may have shrunk, for example. Only who moves off it leaves it, though he may let go in the same frame.
SceneObject* EventSystem::FindSlipped(const PointerEventData& pointer, SceneObject* target) {
    const SceneObject* pressed = pointer.pointerPress.Get();
    const SceneObject* part = pointer.rawPointerPress.Get();
    const auto isOnIt = [pressed](const SceneObject* object) {
        return object && object->GetTransform().IsChildOf(pressed->GetTransform());
    };
    if (!pressed || !part || pointer.dragging || isOnIt(target))
        return nullptr;
    const Vector3 now = part->GetTransform().TransformPoint(pointer.pressedPoint);
    const Vector2 position = systems->finger.value_or(Input::MousePosition()); // the pointer comes there next
    SceneObject* held = TopmostAt(position + Vector2(now.x, now.y) - pointer.pressPosition);
    return isOnIt(held) ? held : nullptr;
}

// Whoever stands above both the old and the new element is neither left nor entered.
void EventSystem::Enter(PointerEventData& pointer, SceneObject* target) {
    SceneObject* before = pointer.pointerEnter.Get();
    if (before == target)
        return;
    const auto isAbove = [](const SceneObject* object, const SceneObject* other) {
        return other && other->GetTransform().IsChildOf(object->GetTransform());
    };
    pointer.pointerEnter = target;
    for (SceneObject* left = before; left && !isAbove(left, target); left = ParentOf(*left))
        Execute(left, &IPointerExitHandler::OnPointerExit, pointer);
    for (SceneObject* entered = target; entered && !isAbove(entered, before); entered = ParentOf(*entered))
        Execute(entered, &IPointerEnterHandler::OnPointerEnter, pointer);
}

static bool IsWhereHeClicked(const PointerEventData& pointer) {
    constexpr float reach = 10; // pixels
    return (pointer.position - systems->lastClick.position).SqrMagnitude() < reach * reach;
}

static bool IsMeantForLast(const PointerEventData& pointer) {
    const auto& last = systems->lastClick;
    const double now = Time::UnscaledTime();
    return (now - last.time < doubleClickTime || now < last.meantUntil) && IsWhereHeClicked(pointer) &&
           !IsPressedLast(EventSystem::FindHandler<IPointerClickHandler>(pointer.pointerEnter.Get()));
}

// Whose own press has brought the question, and who has gone over to an answer, knows what he says.
static bool HasAskedForIt(const PointerEventData& pointer) {
    constexpr double promptly = 0.15, seen = 0.25; // seconds
    const double shownFor = glance - systems->readingTime;
    const bool isByKey = systems->menuKeyAt > systems->lastClick.time;
    const double askedAt = isByKey ? systems->menuKeyAt : systems->lastClick.time;
    return (isByKey || !IsWhereHeClicked(pointer)) && shownFor >= seen &&
           Time::UnscaledTime() - askedAt - shownFor < promptly;
}

void EventSystem::Press(PointerEventData& pointer) {
    const bool hasAsked = HasAskedForIt(pointer);
    ReadAnew();
    const SceneObject* answer = FindHandler<ISelectHandler>(pointer.pointerEnter.Get());
    const bool isIgnored =
        IgnoresPressesAt(pointer.position) || IsMeantForLast(pointer) || (answer && !hasAsked && IsYetToRead(*answer));
    const double now = Time::UnscaledTime();
    if (IsUnseenAt(pointer.position))
        systems->lastClick = {.position = pointer.position, .time = now}; // nor does he mean it by a second press
    systems->actedAt = now;
    SceneObject* target = isIgnored ? nullptr : pointer.pointerEnter.Get();
    systems->isPointing = true;
    systems->comesFromGame = false;
    pointer.eligibleForClick = true;
    pointer.dragging = false;
    pointer.useDragThreshold = true;
    pointer.pressPosition = pointer.position;
    pointer.rawPointerPress = target;
    if (target) {
        constexpr float inwards = 0.99f; // the outermost pixels would be rounded off
        const Vector3 place(pointer.position.x, pointer.position.y, 0);
        pointer.pressedPoint = target->GetTransform().InverseTransformPoint(place) * inwards;
    }
    if (!isIgnored && FindHandler<ISelectHandler>(target) != _selected.Get())
        SetSelected(nullptr);

    SceneObject* pressed = FindHandler<IPointerDownHandler>(target);
    Execute(pressed, &IPointerDownHandler::OnPointerDown, pointer);
    if (!pressed)
        pressed = FindHandler<IPointerClickHandler>(target);
    pointer.pointerPress = pressed;
    pointer.pointerDrag = FindHandler<IDragHandler>(target);
    Execute(pointer.pointerDrag.Get(), &IInitializePotentialDragHandler::OnInitializePotentialDrag, pointer);
}

void EventSystem::Drag(PointerEventData& pointer) {
    SceneObject* dragged = pointer.pointerDrag.Get();
    if (!dragged || pointer.delta == Vector2())
        return;
    // Hands tremble over more pixels where there are more of them.
    const float threshold =
        static_cast<float>(pixelDragThreshold) * std::max(1.0f, dragged->GetTransform().LossyScale().x);
    if (!pointer.dragging && (!pointer.useDragThreshold ||
                              (pointer.position - pointer.pressPosition).SqrMagnitude() >= threshold * threshold)) {
        pointer.dragging = true;
        Execute(dragged, &IBeginDragHandler::OnBeginDrag, pointer);
    }
    if (!pointer.dragging)
        return;
    systems->actedAt = Time::UnscaledTime();
    // What is dragged is not clicked.
    if (pointer.pointerPress != dragged) {
        Execute(pointer.pointerPress.Get(), &IPointerUpHandler::OnPointerUp, pointer);
        pointer.eligibleForClick = false;
        pointer.pointerPress = nullptr;
        pointer.rawPointerPress = nullptr;
    }
    Execute(pointer.pointerDrag.Get(), &IDragHandler::OnDrag, pointer);
}

void EventSystem::Release(PointerEventData& pointer) {
    SceneObject* target = pointer.pointerEnter.Get();
    SceneObject* pressed = pointer.pointerPress.Get();
    Execute(pressed, &IPointerUpHandler::OnPointerUp, pointer);
    if (pointer.eligibleForClick && pressed && FindHandler<IPointerClickHandler>(target) == pressed) {
        systems->pressedFrame = Time::FrameCount();
        systems->lastClick = {pressed, WordsOn(pressed), pointer.position, Time::UnscaledTime()};
        Execute(pressed, &IPointerClickHandler::OnPointerClick, pointer);
    } else if (pointer.dragging) {
        Execute(FindHandler<IDropHandler>(target), &IDropHandler::OnDrop, pointer);
    }
    pointer.eligibleForClick = false;
    pointer.pointerPress = nullptr;
    pointer.rawPointerPress = nullptr;
    if (pointer.dragging)
        Execute(pointer.pointerDrag.Get(), &IEndDragHandler::OnEndDrag, pointer);
    pointer.dragging = false;
    pointer.pointerDrag = nullptr;
}

} // namespace Engine
