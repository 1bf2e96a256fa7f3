#pragma once

#include "engine/base/Function.h"
#include "engine/object/Ref.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIBehaviour.h"

#include <initializer_list>
#include <memory>
#include <type_traits>
#include <vector>

namespace Engine {

class Graphic;
class RectTransform;
class Selectable;

// One finger, or one button of the mouse, and what it does.
struct PointerEventData {
    enum class Button : std::uint8_t { Left = 0, Right = 1, Middle = 2 };

    int pointerId = 0; // a finger's number; -1, -2 and -3 for the buttons of the mouse
    Button button = Button::Left;
    Vector2 position;
    Vector2 delta;
    Vector2 pressPosition;
    Vector3 pressedPoint; // the same place on what was pressed, which may shrink or move
    Vector2 scrollDelta;
    bool eligibleForClick = false;
    bool dragging = false;
    bool useDragThreshold = true;
    Ref<SceneObject> pointerEnter;    // the topmost element below the pointer
    Ref<SceneObject> pointerPress;    // took the press
    Ref<SceneObject> rawPointerPress; // was pressed, whoever took it
    Ref<SceneObject> pointerDrag;

    bool IsScrolling() const { return scrollDelta.SqrMagnitude() > 0; }
};

enum class MoveDirection : std::uint8_t { Left = 0, Up = 1, Right = 2, Down = 3, None = 4 };

// Components that want to hear of the pointer implement these.
#define ENGINE_UI_HANDLER(Interface, Call, Argument)                                                                   \
    class Interface {                                                                                                  \
    public:                                                                                                            \
        virtual ~Interface() = default;                                                                                \
        virtual void Call(Argument) = 0;                                                                               \
    }
ENGINE_UI_HANDLER(IPointerEnterHandler, OnPointerEnter, PointerEventData&);
ENGINE_UI_HANDLER(IPointerExitHandler, OnPointerExit, PointerEventData&);
ENGINE_UI_HANDLER(IPointerDownHandler, OnPointerDown, PointerEventData&);
ENGINE_UI_HANDLER(IPointerUpHandler, OnPointerUp, PointerEventData&);
ENGINE_UI_HANDLER(IPointerClickHandler, OnPointerClick, PointerEventData&);
ENGINE_UI_HANDLER(IInitializePotentialDragHandler, OnInitializePotentialDrag, PointerEventData&);
ENGINE_UI_HANDLER(IBeginDragHandler, OnBeginDrag, PointerEventData&);
ENGINE_UI_HANDLER(IDragHandler, OnDrag, PointerEventData&);
ENGINE_UI_HANDLER(IEndDragHandler, OnEndDrag, PointerEventData&);
ENGINE_UI_HANDLER(IDropHandler, OnDrop, PointerEventData&);
ENGINE_UI_HANDLER(IScrollHandler, OnScroll, PointerEventData&);
// The element that keys and gamepads speak to.
ENGINE_UI_HANDLER(ISelectHandler, OnSelect, );
ENGINE_UI_HANDLER(IDeselectHandler, OnDeselect, );
ENGINE_UI_HANDLER(IUpdateSelectedHandler, OnUpdateSelected, );
ENGINE_UI_HANDLER(ISubmitHandler, OnSubmit, );
ENGINE_UI_HANDLER(ICancelHandler, OnCancel, );
ENGINE_UI_HANDLER(IMoveHandler, OnMove, MoveDirection);
// A list that goes from card to card rather than gliding.
ENGINE_UI_HANDLER(IStepHandler, OnStep, MoveDirection);
#undef ENGINE_UI_HANDLER

// A screen with pages: where nothing is the default, keys begin at the tab of the open one.
class IPages {
public:
    virtual ~IPages() = default;
    virtual Selectable* OpenTab() const = 0; // null when there is none
};

// A place with several pages of things to take. Once a page has nothing left, keys go on where the next things wait.
class IPagesToEmpty {
public:
    virtual ~IPagesToEmpty() = default;
    virtual Selectable* NextToEmpty() const = 0; // null when there is none
};

// Lets a canvas be touched.
class GraphicRaycaster : public UIBehaviour {
    REFLECTED(GraphicRaycaster)
};

// Brings the player's touches, clicks and keys to the interface. One is at work at a time.
class EventSystem : public Component {
    REFLECTED(EventSystem)

public:
    static constexpr double twiceTime = 0.6; // seconds between presses of a key that mean one

    static EventSystem* Current();

    // Arrows and gamepads always have something selected that is in reach, where there is such a thing: what was
    // selected last, or else the default.
    SceneObject* Selected() const { return _selected.Get(); }
    void SetSelected(SceneObject* object);
    // The player goes on: the default comes first, which may take that long to appear.
    void BeginAnew(double seconds = 0);
    // He comes to a screen, with the default, or back to it and to what he selected there last.
    void ComeTo(const SceneObject& screen, bool isBack);
    // The player stays at the tab, or with what both pages have. What goes with its page is left for a new beginning.
    void TurnPage(const Function<void()>& turn);
    // The screen shows something first: nothing there is selected before a default, with which one goes on.
    void AwaitDefault() { _awaitsDefault = true; }
    // What was selected below this, such as in a popup that closes and will begin with its default again.
    void Forget(const Transform& below);
    // All that was selected while this screen was open, also beside it.
    void ForgetScreen(const SceneObject& screen);
    // From a thing in a list, which was just pressed, to what does something with it beside that list: the first that
    // is there. Whoever points goes himself.
    static void LeadOn(std::initializer_list<Selectable*> buttons);
    static void LeadInto(const SceneObject& element); // to its first button
    // To that thing again. False when the player isn't beside its list.
    bool LeadBack();
    // The selected element has taken this frame's keys: they don't move the selection, submit or cancel.
    void UseKeys() { _areKeysUsed = true; }
    // Where the left stick, the directional buttons and perhaps the arrows lead in this frame; what is held repeats.
    MoveDirection TakeStep(bool hasArrows);
    // For what comes up unasked: whoever presses something at once meant what was there before. Of a slow frame only
    // a part counts, for he sees nothing meanwhile. What comes in the frame of a press was asked for.
    static void IgnorePresses(double seconds = 0.6);
    static bool IgnoresPresses();
    // The same for what moves over a part of the screen, or away from it: whoever points elsewhere goes on.
    static void IgnorePressesIn(const RectTransform& place, double seconds = 0.6);
    static bool IgnoresPressesAt(Vector2 position);
    // What a press has brought, and another one at once would answer unread. All else is heard, also the way back.
    static void LetRead(std::initializer_list<const Selectable*> answers);
    static bool IsYetToRead(const SceneObject& answer);
    static bool IsYetToRead();
    // Since this moment he has pressed nothing but what was selected: no direction, and not the way back. Nor did he
    // look before this press.
    static bool HasOnlyPressedOn(double since);
    // Something on the screen, in this frame.
    static bool IsPressing();
    // Whether the player uses the pointer, rather than arrows or a gamepad.
    static bool IsPointing();
    static bool IsPointingAt(const RectTransform& place);
    // Whether he doesn't, and what is selected stands there.
    static bool IsFramedIn(const Transform& place);
    // Even if it only reaches into it.
    static bool IsFrameCoveredBy(const RectTransform& place);
    // Where on the screen he presses: at the pointer, or in the middle of what is selected.
    Vector2 PressPosition() const;
    // Whether he may press it next: he points at it, its frame is there, or that has just been moved and may come.
    bool IsHeadingFor(const SceneObject& object) const;
    // The elements below the point that can be touched, from the topmost one.
    static std::vector<Graphic*> RaycastAll(Vector2 position);
    // Whether the pointer could press it: it is on the screen, and nothing hides or covers its middle.
    static bool IsInReach(SceneObject& object);

    // Calls the handlers of that kind on the object. False when there are none.
    template <class Handler, class... Args>
    static bool Execute(SceneObject* target, void (Handler::*call)(Args...), std::type_identity_t<Args>... args) {
        bool isHandled = false;
        if (!target || !target->IsActiveInHierarchy())
            return false;
        for (Handler* handler : target->GetComponents<Handler>()) {
            auto* component = dynamic_cast<Component*>(handler);
            if (!component->IsActiveAndEnabled())
                continue;
            isHandled = true;
            Call(*component, [&] { (handler->*call)(args...); });
        }
        return isHandled;
    }
    // The object, or the nearest one above it, that has such a handler.
    template <class Handler>
    static SceneObject* FindHandler(SceneObject* target) {
        for (; target; target = ParentOf(*target))
            for (Handler* handler : target->GetComponents<Handler>())
                if (dynamic_cast<Component*>(handler)->IsActiveAndEnabled())
                    return target;
        return nullptr;
    }

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

    int pixelDragThreshold = 10;
    bool sendNavigationEvents = true;

private:
    // Something that was selected, and where.
    struct Former {
        Ref<SceneObject> object;
        Ref<const SceneObject> screen;
        Ref<SceneObject> group, list; // what it stands in: also when it is gone itself
        Vector2 middle;               // on the screen
    };

    static SceneObject* ParentOf(const SceneObject& object);
    static void Call(Component& component, const Function<void()>& call);

    PointerEventData& GetPointer(int id);
    void ProcessTouches();
    void ProcessMouse();
    void ProcessKeys();
    void Submit(bool isGamepad);
    void Move(MoveDirection direction);
    bool TurnRound(MoveDirection direction);
    void ScrollByStick();
    bool IsSelectedInReach() const { return _selected && IsInReach(*_selected); }
    void KeepSelection();
    bool SelectFormer();
    Selectable* OpenTab() const;
    // Where keys begin.
    Selectable* FindStart() const;
    bool IsDefaultYetToCome(const Selectable& guess) const;
    // What has taken its place, or else what is next to that in its list, or else where one goes on once that is empty.
    static SceneObject* FindSuccessor(const Former& former);
    static bool IsCovered(const Former& former);
    SceneObject* TopmostAt(Vector2 position);
    void MovePointer(PointerEventData& pointer, Vector2 position, SceneObject* target);
    // Something may come below a mouse that rests.
    static void NoticeSlide(const PointerEventData& mouse);
    // Null unless what he pressed has slipped away below the pointer by itself.
    SceneObject* FindSlipped(const PointerEventData& pointer, SceneObject* target);
    void Enter(PointerEventData& pointer, SceneObject* target);
    void Press(PointerEventData& pointer);
    void Drag(PointerEventData& pointer);
    void Release(PointerEventData& pointer);

    std::vector<std::unique_ptr<PointerEventData>> _pointers;
    Ref<SceneObject> _selected;
    std::vector<Former> _formers; // the latest last, with the present one
    Ref<const SceneObject> _screen;
    Former _ledFrom;
    Ref<SceneObject> _ledTo;
    double _clock = 0;   // seconds, of which a slow frame counts only few: nothing comes to light between frames
    double _arrival = 0; // until then the screen may still be coming
    bool _isAnew = false, _awaitsDefault = false;
    // Whoever turns round after a step up or down out of a list comes back to what he had chosen there.
    struct {
        Ref<SceneObject> from, to;
        MoveDirection back = MoveDirection::None;
    } _step;
    double _wayEnd = 0;          // until then keys are leading the player somewhere
    double _nextLook = 0;        // for something to select
    double _lastSeen = 0;        // when what is selected was in reach
    std::vector<Graphic*> _hits; // kept for its room
    bool _isSelecting = false;
    bool _areKeysUsed = false;
    bool _isGuess = false; // nobody chose what is selected, and it isn't the default
    double _nextMove = 0, _nextStep = 0;
};

} // namespace Engine
