#pragma once

#include "engine/ui/EventSystem.h"
#include "engine/ui/Graphic.h"

namespace Engine {

class Animator;
class Sprite;

// The colours of a control in its states.
struct ColorBlock {
    REFLECTED_RECORD(ColorBlock)
    bool operator==(const ColorBlock&) const = default;

    Color normalColor = Color::White();
    Color highlightedColor{0.96f, 0.96f, 0.96f, 1};
    Color pressedColor{0.78f, 0.78f, 0.78f, 1};
    Color selectedColor{0.96f, 0.96f, 0.96f, 1};
    Color disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    float colorMultiplier = 1;
    float fadeDuration = 0.1f; // seconds
};

// Pictures shown in place of the normal one.
struct SpriteState {
    REFLECTED_RECORD(SpriteState)
    Sprite* highlightedSprite = nullptr;
    Sprite* pressedSprite = nullptr;
    Sprite* selectedSprite = nullptr;
    Sprite* disabledSprite = nullptr;
};

// Base of everything that can be pressed. It shows its state and hands the selection on to its neighbours.
class Selectable : public UIBehaviour,
                   public IPointerDownHandler,
                   public IPointerUpHandler,
                   public IPointerEnterHandler,
                   public IPointerExitHandler,
                   public ISelectHandler,
                   public IDeselectHandler,
                   public IMoveHandler {
    REFLECTED(Selectable)

public:
    enum class Transition : std::uint8_t { None = 0, ColorTint = 1, SpriteSwap = 2, Animation = 3 };
    enum class SelectionState : std::uint8_t { Normal, Highlighted, Pressed, Selected, Disabled };
    // How neighbours are found.
    enum class NavigationMode : std::uint8_t { None = 0, Horizontal = 1, Vertical = 2, Automatic = 3, Explicit = 4 };

    struct Navigation {
        REFLECTED_RECORD(Navigation)
        NavigationMode mode = NavigationMode::Automatic;
        Selectable* selectOnUp = nullptr;
        Selectable* selectOnDown = nullptr;
        Selectable* selectOnLeft = nullptr;
        Selectable* selectOnRight = nullptr;
    };

    bool Interactable() const { return interactable; }
    virtual void SetInteractable(bool value);
    // Also as far as the groups above allow.
    virtual bool IsInteractable() const;
    void Select();
    SelectionState CurrentState() const;
    const ColorBlock& Colors() const { return colors; }
    void SetColors(const ColorBlock& value);
    Graphic* TargetGraphic() const;
    void SetTargetGraphic(Graphic* value);
    Selectable* FindNeighbour(MoveDirection direction) const;
    // Where keys and gamepads begin: the default, or else the one that is nearest to the middle of the screen.
    static Selectable* FindFirst();
    // Null when none is in reach.
    static Selectable* FindDefault();
    static Selectable* FindNearest(const Transform& below, Vector2 point);

    void OnPointerDown(PointerEventData& pointer) override;
    void OnPointerUp(PointerEventData& pointer) override;
    void OnPointerEnter(PointerEventData& pointer) override;
    void OnPointerExit(PointerEventData& pointer) override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnMove(MoveDirection direction) override;

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

    Navigation navigation;
    bool isDefault = false; // what people come for, such as "Play"

protected:
    virtual void DoStateTransition(SelectionState state, bool instant);
    bool IsPressed() const { return _isPointerDown && _isPointerInside; }

    Transition transition = Transition::ColorTint;
    ColorBlock colors;
    SpriteState spriteState;
    bool interactable = true;
    Graphic* targetGraphic = nullptr; // the one of its own object when not set

private:
    void Evaluate(bool instant);
    // The next one that way, of all that are in reach.
    Selectable* FindAhead(const Vector3& way) const;
    // The next entry of a list that goes that way comes first, however its parts are arranged.
    Selectable* FindInList(const RectTransform& content, const Vector3& way, Selectable* ahead) const;

    bool _isPointerInside = false;
    bool _isPointerDown = false;
    bool _hasSelection = false;
    SelectionState _shownState = SelectionState::Normal;
};

class Button : public Selectable, public IPointerClickHandler, public ISubmitHandler {
    REFLECTED(Button)

public:
    void OnPointerClick(PointerEventData& pointer) override;
    void OnSubmit() override { Press(); }

    Event<> onClick;

protected:
    void Press();
};

class ToggleGroup;

class Toggle : public Selectable, public IPointerClickHandler, public ISubmitHandler {
    REFLECTED(Toggle)

public:
    bool IsOn() const { return isOn; }
    void SetIsOn(bool value) { Set(value, true); }
    void SetIsOnWithoutNotify(bool value) { Set(value, false); }
    ToggleGroup* Group() const { return group; }
    void SetGroup(ToggleGroup* value);

    void OnPointerClick(PointerEventData& pointer) override;
    void OnSubmit() override;
    void OnEnable() override;
    void OnDisable() override;

    Event<bool> onValueChanged;
    Graphic* graphic = nullptr; // seen while it is on

protected:
    virtual void Set(bool value, bool sendCallback);

private:
    void PlayEffect(bool instant);

    bool isOn = false;
    ToggleGroup* group = nullptr;
};

// Of its toggles only one is on.
class ToggleGroup : public UIBehaviour {
    REFLECTED(ToggleGroup)

public:
    void Register(Toggle& toggle);
    void Unregister(Toggle& toggle) { std::erase(_toggles, &toggle); }
    void NotifyToggleOn(Toggle& toggle, bool sendCallback = true);
    bool AnyTogglesOn() const;
    std::vector<Toggle*> ActiveToggles() const;

    bool allowSwitchOff = false;

private:
    std::vector<Toggle*> _toggles;
};

// A handle that is moved between two ends.
class Slider : public Selectable, public IDragHandler, public IInitializePotentialDragHandler {
    REFLECTED(Slider)

public:
    enum class Direction : std::uint8_t { LeftToRight = 0, RightToLeft = 1, BottomToTop = 2, TopToBottom = 3 };

    float Value() const { return value; }
    void SetValue(float input, bool sendCallback = true);
    float NormalizedValue() const { return Mathf::InverseLerp(minValue, maxValue, value); }
    void SetNormalizedValue(float share) { SetValue(Mathf::Lerp(minValue, maxValue, share)); }
    void SetRange(float min, float max);

    void OnPointerDown(PointerEventData& pointer) override;
    void OnInitializePotentialDrag(PointerEventData& pointer) override { pointer.useDragThreshold = false; }
    void OnDrag(PointerEventData& pointer) override;
    void OnMove(MoveDirection direction) override;
    void OnEnable() override;

    Event<float> onValueChanged;
    RectTransform* fillRect = nullptr;
    RectTransform* handleRect = nullptr;
    Direction direction = Direction::LeftToRight;
    bool wholeNumbers = false;

protected:
    float minValue = 0, maxValue = 1, value = 0;

private:
    void ShowValue();
    void Follow(const PointerEventData& pointer);

    float _grabbedAt = 0; // share of the way between the handle's middle and the pointer
};

// Shows which part of something is seen, and moves it.
class Scrollbar : public Selectable,
                  public IDragHandler,
                  public IBeginDragHandler,
                  public IInitializePotentialDragHandler {
    REFLECTED(Scrollbar)

public:
    enum class Direction : std::uint8_t { LeftToRight = 0, RightToLeft = 1, BottomToTop = 2, TopToBottom = 3 };

    float Value() const { return value; }
    void SetValue(float input, bool sendCallback = true);
    float Size() const { return size; }
    void SetSize(float input);

    void OnPointerDown(PointerEventData& pointer) override;
    void OnInitializePotentialDrag(PointerEventData& pointer) override { pointer.useDragThreshold = false; }
    void OnBeginDrag(PointerEventData& pointer) override;
    void OnDrag(PointerEventData& pointer) override;
    void OnEnable() override;

    Event<float> onValueChanged;
    RectTransform* handleRect = nullptr;
    Direction direction = Direction::LeftToRight;

private:
    // The pointer's place along the bar, 0 to 1, seen in its direction.
    float ShareAt(Vector2 position) const;
    void ShowHandle();

    float value = 0;
    float size = 0.2f; // share of what is seen
    float _grabbedAt = 0;
};

} // namespace Engine
