/*
 * Lets the player move the battle controls by pointer or by keys, resize them and save the result.
 * Each element moves itself and raises onSelect when it is pressed, taken or let go, and the tab
 * answers by selecting it and setting the scale slider. UpdateTab confines the elements to the
 * screen and refreshes their placement flags, which decide whether a move stands and whether
 * saving is allowed. Edits live in the elements until Store writes them to LocalSettings. Init
 * must run before MandatoryInit, which subscribes to the elements that Init collects.
 */
#include "ui/options/UILayoutScreenTab.h"

#include "characters/input/MappedInputManager.h"
#include "characters/visual/BoxingCameraEffect.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/ScreenUtils.h"
#include "engine/base/Format.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/world/Time.h"
#include "ui/framework/OwnKeys.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Game::UI {

using Engine::GamepadButton, Engine::Input, Engine::Key, Engine::PointerEventData, Engine::Vector2, Engine::Vector3;
using Tab = UILayoutScreenTab;
using Layout = UILayoutDataV2;

REFLECT(DraggableLayoutElement, Engine::Selectable, FIELD(Enabled), FIELD(_scalable), FIELD(_ignoredColliders))
REFLECT(UILayoutScreenTab, OptionsEditorTab, FIELD(_confirmButton), FIELD(_resetButton), FIELD(_singleAbilityToggle),
        FIELD(_doubleAbilitiesToggle), FIELD(_scaleSlider), FIELD(_scaleSliderCanvasGroup),
        FIELD(_confirmButtonCanvasGroup), FIELD(_hint), FIELD(_layoutRoot), FIELD(_singleAbilityButton),
        FIELD(_firstAbilityButton), FIELD(_secondAbilityButton), FIELD(_contextButton), FIELD(_crounchButton),
        FIELD(_dashButton), FIELD(_switchWeaponButton), FIELD(_reloadButton), FIELD(_fireButton), FIELD(_joystick),
        FIELD(_controllableAbilityButton), FIELD(_alternativeCarControls))

const std::array<Tab::Element, 11> Tab::elements = {
    {{&Tab::_singleAbilityButton, &Layout::singleAbilityButton, "singleAbilityButton"},
     {&Tab::_firstAbilityButton, &Layout::firstAbilityButton, "firstAbilityButton"},
     {&Tab::_secondAbilityButton, &Layout::secondeAbilityButton, "secondAbilityButton"},
     {&Tab::_contextButton, &Layout::contextButton, "contextButton"},
     {&Tab::_crounchButton, &Layout::crounchButton, "crounchButton"},
     {&Tab::_dashButton, &Layout::dashButton, "dashButton"},
     {&Tab::_switchWeaponButton, &Layout::switchWeaponButton, "switchWeaponButton"},
     {&Tab::_reloadButton, &Layout::reloadButton, "reloadButton"},
     {&Tab::_fireButton, &Layout::fireButton, "fireButton"},
     {&Tab::_joystick, &Layout::joystickPosition, "joystick"},
     {&Tab::_controllableAbilityButton, &Layout::controllableAbilityButton, "controllableAbilityButton"}}};

Engine::RectTransform& DraggableLayoutElement::Rect() const {
    return *GetComponent<Engine::RectTransform>();
}

namespace {

// A rectangle whose shorter sides are half circles, which makes a square a circle. In pixels.
struct Outline {
    // Corners 0 and 2 are the lower left and the upper right. The shorter half extent becomes the
    // radius, and core keeps what is left along the longer side: a 300 by 100 button gets radius
    // 50 and core (100, 0), a square of 100 gets radius 50 and core (0, 0).
    explicit Outline(const Engine::RectTransform& rect) {
        const auto corners = rect.WorldCorners();
        const Vector3 half = (corners[2] - corners[0]) / 2;
        middle = {corners[0].x + half.x, corners[0].y + half.y};
        radius = std::min(half.x, half.y);
        core = {half.x - radius, half.y - radius};
    }

    Vector2 middle, core;
    float radius;
};

} // namespace

// Hidden elements touch nothing, so a control that the present input doesn't show can't block
// saving. It is enough that one of the two lists the other as ignored.
bool DraggableLayoutElement::Touches(const DraggableLayoutElement& other) const {
    if (&other == this || !IsActiveInHierarchy() || !other.IsActiveInHierarchy() ||
        std::ranges::count(_ignoredColliders, &other) || std::ranges::count(other._ignoredColliders, this))
        return false;
    const Outline a(Rect()), b(other.Rect());
    // The distance between the two cores, cut off at 0 on an axis where they overlap. Two circles
    // of radius 50 with middles 90 apart touch, since 90 is less than 100; at exactly 100 they
    // don't.
    const Vector2 gap = {std::max(std::abs(a.middle.x - b.middle.x) - a.core.x - b.core.x, 0.0f),
                         std::max(std::abs(a.middle.y - b.middle.y) - a.core.y - b.core.y, 0.0f)};
    return gap.Magnitude() < a.radius + b.radius;
}

// The list may contain this element too, since Touches returns false for itself. OnEndDrag,
// PutDown and the tab's CanSave rely on the stored result instead of testing anew.
void DraggableLayoutElement::UpdateElement(const std::vector<DraggableLayoutElement*>& all) {
    _canPlace = std::ranges::none_of(all, [this](const DraggableLayoutElement* other) { return Touches(*other); });
}

void DraggableLayoutElement::ChangeColor(const Engine::Color& color) {
    for (Engine::Graphic* graphic : GetSceneObject().GetComponentsInChildren<Engine::Graphic>())
        graphic->Renderer().SetColor(color);
}

// An element taken by keys settles or returns before the press selects it. A disabled one doesn't
// raise onSelect for the press.
void DraggableLayoutElement::OnPointerDown(PointerEventData& pointer) {
    LetGo(); // the pointer moves it from now on
    Selectable::OnPointerDown(pointer);
    if (Enabled)
        onSelect.Raise(this);
}

// The offset is measured from where the press began, so the element keeps its place under the
// pointer. Pressed at (520, 310), an element at (500, 300) gets (-20, -10); with the pointer at
// (620, 310) OnDrag puts it at (600, 300).
void DraggableLayoutElement::OnBeginDrag(PointerEventData& pointer) {
    _startDragPosition = WorldPosition();
    _offset = _startDragPosition - Vector3(pointer.pressPosition.x, pointer.pressPosition.y, 0);
}

void DraggableLayoutElement::OnDrag(PointerEventData& pointer) {
    if (Enabled)
        GetTransform().SetPosition(Vector3(pointer.position.x, pointer.position.y, 0) + _offset);
}

void DraggableLayoutElement::OnEndDrag(PointerEventData&) {
    if (!_canPlace)
        GetTransform().SetPosition(_startDragPosition);
}

// PutBack returns to the position remembered here. The flag is set before onSelect is raised, so
// that the tab hides the scale slider during the move.
void DraggableLayoutElement::OnSubmit() {
    _startDragPosition = WorldPosition();
    _isTaken = true;
    onSelect.Raise(this);
}

void DraggableLayoutElement::OnUpdateSelected() {
    if (!_isTaken || !UseOwnKeys())
        return;
    if (Input::GetButtonDown(GamepadButton::Start)) // which leads elsewhere
        PutBack();
    else if (Input::GetButtonDown(GamepadButton::South) || Input::GetKeyDown(Key::Return) ||
             Input::GetKeyDown(Key::KeypadEnter))
        PutDown();
    else
        MoveByKeys();
}

// Where it would touch another, it stays taken and the player can go on moving it. Otherwise
// onSelect tells the tab that the slider may be shown again.
void DraggableLayoutElement::PutDown() {
    if (_isTaken && _canPlace) {
        _isTaken = false;
        onSelect.Raise(this);
    }
}

void DraggableLayoutElement::MoveByKeys() {
    const auto held = [](Key key, GamepadButton button) {
        return Input::GetKey(key) || Input::GetButton(button) ? 1.0f : 0.0f;
    };
    constexpr float speed = 700, stepSpeed = 150; // of the stick, and of what is only on or off
    const Vector2 stick{Input::GetAxis(Engine::GamepadAxis::LeftX), Input::GetAxis(Engine::GamepadAxis::LeftY)};
    const Vector2 step{held(Key::RightArrow, GamepadButton::DpadRight) - held(Key::LeftArrow, GamepadButton::DpadLeft),
                       held(Key::UpArrow, GamepadButton::DpadUp) - held(Key::DownArrow, GamepadButton::DpadDown)};
    // Multiplying the stick by its own length makes small tilts fine and large ones fast: half
    // tilt gives 0.5 * 0.5 * 700 = 175 a second, full tilt 700. The parent's scale turns layout
    // units into world units.
    const Vector2 way = (stick * (stick.Magnitude() * speed) + step * stepSpeed) *
                        (Engine::Time::UnscaledDeltaTime() * GetTransform().GetParent()->LossyScale().x);
    GetTransform().SetPosition(WorldPosition() + Vector3(way.x, way.y, 0));
}

void DraggableLayoutElement::KeepBetween(const Vector3& lowerLeft, const Vector3& upperRight) {
    const auto own = Rect().WorldCorners();
    // The move that brings a span back between the limits, or 0 if it lies there already. With
    // limits 0 and 1000, a span from 950 to 1050 gives -50 and one from -20 to 80 gives 20. The
    // lower limit is applied last and wins if the span is too long.
    const auto shift = [](float from, float to, float least, float most) {
        return std::max(std::min(0.0f, most - to), least - from);
    };
    GetTransform().SetPosition(WorldPosition() + Vector3(shift(own[0].x, own[2].x, lowerLeft.x, upperRight.x),
                                                         shift(own[0].y, own[2].y, lowerLeft.y, upperRight.y), 0));
}

// Without this an element could stay taken after the selection had moved on, when OnUpdateSelected
// no longer steers it.
void DraggableLayoutElement::OnDeselect() {
    Selectable::OnDeselect();
    LetGo();
}

// The order matters: if the place is free, PutDown clears the flag and PutBack then does nothing.
// Otherwise the element is still taken and goes back.
void DraggableLayoutElement::LetGo() {
    PutDown();
    PutBack();
}

// The flag's old value tells whether there was anything to undo, which OnBackButtonClicked needs
// to know.
bool DraggableLayoutElement::PutBack() {
    if (!std::exchange(_isTaken, false))
        return false;
    GetTransform().SetPosition(_startDragPosition);
    onSelect.Raise(this);
    return true;
}

void UILayoutScreenTab::Init(AbstractScreen& parentScreen) {
    FitToBattle();
    // Read before any stored layout is applied, so these are the template's own positions and
    // scales. CurrentLayout leaves the rectangle out, hence the separate assignment.
    _defaultLayout = CurrentLayout();
    _defaultLayout.uiLayoutRect = _layoutRoot->GetRect();
    _defalutAltCarControls = _alternativeCarControls->Rect().AnchoredPosition();
    LocalSettings& settings = LocalSettings::Instance();
    // This comes before the check for a custom layout, which has to see what was taken over.
    settings.TakeOverOldUiLayout(_defaultLayout);
    if (!settings.UiLayoutDataV2().isCustom)
        settings.SetUiLayoutDataV2(_defaultLayout);
    if (settings.AlternativeCarControlsPosition().x >= 0) // none yet, or an older client's, which began at the left
        settings.SetAlternativeCarControlsPosition(_defalutAltCarControls);
    _draggableButtons = _layoutRoot->GetSceneObject().GetComponentsInChildren<DraggableLayoutElement>();
}

void UILayoutScreenTab::MandatoryInit() {
    for (DraggableLayoutElement* element : _draggableButtons)
        element->onSelect.Add(this, &UILayoutScreenTab::OnSelectDraggableButton);
    _scaleSlider->onValueChanged.Add(this, &UILayoutScreenTab::OnScaleSliderChanged);
    _singleAbilityToggle->onValueChanged.Add(this, [this](bool) { OnToggleSwitch(true); });
    _doubleAbilitiesToggle->onValueChanged.Add(this, [this](bool) { OnToggleSwitch(false); });
    _confirmButton->onClick.Add(this, &UILayoutScreenTab::SaveAndClose);
    _resetButton->onClick.Add(this, &UILayoutScreenTab::OnResetButtonClick);
}

// Anchors the layout root to the part of the screen that the battle picture covers. When its size
// changes, both the elements and the saved reference positions are converted from the old area to
// the new one, so that HasChanged doesn't take a resized window for an edit by the player.
void UILayoutScreenTab::FitToBattle() {
    const Engine::Rect picture = BoxingCameraEffect::PictureOnScreen();
    _layoutRoot->SetAnchors(picture.Min(), picture.Max());
    const Layout before{.isCustom = LocalSettings::Instance().UiLayoutDataV2().isCustom || HasChanged(),
                        .uiLayoutRect = std::exchange(_shownArea, _layoutRoot->GetRect())};
    // A width of 0 means that no area has been shown yet, so there is nothing to convert from.
    if (before.uiLayoutRect.width == 0 || before.uiLayoutRect.Size() == _shownArea.Size())
        return;
    // The window has another shape: all go where battles now have them, also what was saved.
    const auto place = [&before](Engine::RectTransform& rect, Vector2& saved) {
        saved = before.PositionOf(rect, saved);
        rect.SetAnchoredPosition(before.PositionOf(rect, rect.AnchoredPosition()));
    };
    for (const Element& element : elements)
        place((this->*element.view)->Rect(), (_savedLayout.*element.stored).position);
    place(_alternativeCarControls->Rect(), _savedCarControls);
}

// Fills in only the elements. Callers that store the layout set isCustom or uiLayoutRect
// themselves.
Layout UILayoutScreenTab::CurrentLayout() const {
    Layout layout;
    for (const Element& element : elements)
        layout.*element.stored = Layout::UILayoutElement((this->*element.view)->Rect());
    return layout;
}

// Neither the settings nor _savedLayout change here. FitToBattle goes first, so that positions are
// converted for the present area.
void UILayoutScreenTab::LoadLayout(const Layout& layout, Vector2 carControls) {
    for (const Element& element : elements) {
        const Layout::UILayoutElement& stored = layout.*element.stored;
        Engine::RectTransform& rect = (this->*element.view)->Rect();
        rect.GetTransform().SetLocalScale(stored.Scale());
        rect.SetAnchoredPosition(layout.PositionOf(rect, stored.position));
    }
    Engine::RectTransform& steering = _alternativeCarControls->Rect();
    steering.SetAnchoredPosition(layout.PositionOf(steering, carControls));
    Report("UILayoutDataReset");
}

void UILayoutScreenTab::Enable(const EnableSate& state) {
    FitToBattle();
    const LocalSettings& settings = LocalSettings::Instance();
    LoadLayout(settings.UiLayoutDataV2(), settings.AlternativeCarControlsPosition());
    // The reference is read back from the elements, not copied from the settings, because
    // LoadLayout may have converted the positions. HasChanged therefore starts out false.
    _savedLayout = CurrentLayout();
    _savedCarControls = _alternativeCarControls->Rect().AnchoredPosition();
    _alternativeCarControls->SetObjectActive(Switches::CarButtons.IsOn());
    _doubleAbilitiesToggle->SetIsOnWithoutNotify(false, Fade::None);
    _singleAbilityToggle->SetIsOnWithoutNotify(true, Fade::None);
    OnToggleSwitch(true);
}

void UILayoutScreenTab::Disable() {
    if (!CanSave())
        Discard();
    OptionsEditorTab::Disable();
    _selectedDraggableButton = nullptr;
}

// The selection changes before the slider does. If the slider reports its new value,
// OnScaleSliderChanged must apply it to this element and not to the previous one.
void UILayoutScreenTab::OnSelectDraggableButton(DraggableLayoutElement* element) {
    _selectedDraggableButton = element;
    _scaleSlider->SetValue(element->GetTransform().LocalScale().x);
    _scaleSliderCanvasGroup->SetShown(element->Scalable() && !element->IsTaken());
}

void UILayoutScreenTab::OnScaleSliderChanged(float scale) {
    if (_selectedDraggableButton)
        _selectedDraggableButton->GetTransform().SetLocalScale({scale, scale, 1});
}

// Those that the player then has lie in front.
void UILayoutScreenTab::OnToggleSwitch(bool isSingleAbility) {
    // PutBack raises onSelect, which selects the element again and may show the slider. Both are
    // therefore cleared only at the end.
    if (_selectedDraggableButton)
        _selectedDraggableButton->PutBack();
    _singleAbilityButton->Enabled = isSingleAbility;
    _firstAbilityButton->Enabled = _secondAbilityButton->Enabled = !isSingleAbility;
    for (DraggableLayoutElement* element : {_singleAbilityButton, _firstAbilityButton, _secondAbilityButton})
        if (element->Enabled)
            element->GetTransform().SetSiblingIndex(_layoutRoot->GetTransform().ChildCount() - 1);
    _selectedDraggableButton = nullptr;
    _scaleSliderCanvasGroup->Hide();
}

void UILayoutScreenTab::UpdateTab() {
    if (!Enabled())
        return;
    FitToBattle();
    const bool isTouchUsed = MappedInputManager::Instance()->IsTouchUsed();
    _crounchButton->SetObjectActive(!isTouchUsed); // battles show only its key
    _switchWeaponButton->SetObjectActive(isTouchUsed);
    _joystick->SetObjectActive(isTouchUsed);
    // The joystick keeps to its half of the screen.
    Engine::RectTransform& joystick = _joystick->Rect();
    // With a layout 1920 wide and a joystick of 400, its middle may go no farther than (1920 -
    // 400) / 2 = 760, which puts its right edge at 960.
    const float width = joystick.Size().x, whole = _layoutRoot->Size().x;
    if (joystick.AnchoredPosition().x + width / 2 > whole / 2)
        joystick.SetAnchoredPosition({(whole - width) / 2, joystick.AnchoredPosition().y});

    // All of them stay on the screen, below what stands at its upper edge here.
    const auto area = _layoutRoot->WorldCorners();
    const Vector3 upperRight(area[2].x, std::min(area[2].y, _confirmButton->GetRectTransform().WorldCorners()[0].y), 0);
    for (DraggableLayoutElement* element : _draggableButtons) {
        element->KeepBetween(area[0], upperRight);
        Engine::RectTransform& rect = element->Rect();
        rect.SetAnchoredPosition(_defaultLayout.PositionOf(rect, rect.AnchoredPosition())); // as battles do
    }

    // A second loop, because each test compares an element with the others and they must all have
    // reached their final places. CanSave below then uses the fresh results.
    for (DraggableLayoutElement* element : _draggableButtons) {
        element->UpdateElement(_draggableButtons);
        Engine::Color color = !element->CanPlace()                  ? Engine::Color{1, 0.3f, 0.3f, 1}
                              : element == _selectedDraggableButton ? Engine::Color{0.45f, 1, 0.4f, 1}
                                                                    : Engine::Color::White();
        color.a = element->Enabled ? 1 : 0.3f;
        element->ChangeColor(color);
    }
    const bool canSave = CanSave();
    const bool isMoving = _selectedDraggableButton && _selectedDraggableButton->IsTaken();
    _hint->SetText(!canSave                            ? "settings_buttons_touch"
                   : isMoving                          ? "settings_put_button_down"
                   : Engine::EventSystem::IsPointing() ? "settings_drag_buttons"
                                                       : "settings_move_buttons");
    _confirmButtonCanvasGroup->SetShown(canSave);
    for (Engine::Graphic* graphic : _scaleSlider->GetSceneObject().GetComponentsInChildren<Engine::Graphic>())
        graphic->Renderer().SetColor(canSave ? Engine::Color::White() : Engine::Color{1, 0.3f, 0.3f, 1});
    _scaleSlider->SetInteractable(_selectedDraggableButton && _selectedDraggableButton->Scalable());
}

// Back first returns a taken element to its old place and stays on the tab; only without one does
// it reach the base class.
void UILayoutScreenTab::OnBackButtonClicked() {
    if (!_selectedDraggableButton || !_selectedDraggableButton->PutBack())
        OptionsEditorTab::OnBackButtonClicked();
}

// Nothing is stored before the player saves.
void UILayoutScreenTab::OnResetButtonClick() {
    _scaleSliderCanvasGroup->Hide();
    LoadLayout(_defaultLayout, _defalutAltCarControls);
}

bool UILayoutScreenTab::CanSave() const {
    return std::ranges::all_of(_draggableButtons, &DraggableLayoutElement::CanPlace);
}

// Half a unit of tolerance keeps rounding in converted positions from looking like an edit. A move
// by (0.3, 0.3) is about 0.42 long and is ignored; (0.4, 0.4) is about 0.57 and counts. Scales
// must match exactly.
bool UILayoutScreenTab::HasChanged() const {
    const Layout layout = CurrentLayout();
    const auto isMoved = [](Vector2 now, Vector2 saved) {
        return (now - saved).Magnitude() > 0.5f;
    };
    return isMoved(_alternativeCarControls->Rect().AnchoredPosition(), _savedCarControls) ||
           std::ranges::any_of(elements, [&](const Element& element) {
               const Layout::UILayoutElement &now = layout.*element.stored, &saved = _savedLayout.*element.stored;
               return isMoved(now.position, saved.position) || now.Scale() != saved.Scale();
           });
}

void UILayoutScreenTab::Save(const Engine::Action<>& then) {
    if (CanSave())
        OptionsEditorTab::Save(then);
    else
        Popups().Refuse(TextsManager::GetText("settings_buttons_touch"));
}

// Only the stored copy gets isCustom and the area it was made on, which PositionOf needs to
// convert it for another screen. Updating both saved references makes HasChanged false again.
void UILayoutScreenTab::Store() {
    Layout layout = _savedLayout = CurrentLayout();
    layout.isCustom = true;
    layout.uiLayoutRect = _layoutRoot->GetRect();
    LocalSettings& settings = LocalSettings::Instance();
    settings.SetUiLayoutDataV2(layout);
    settings.SetUiLayoutData({});
    _savedCarControls = _alternativeCarControls->Rect().AnchoredPosition();
    settings.SetAlternativeCarControlsPosition(_savedCarControls);
    SendAnalytics();
}

// Positions are sent relative to the area. The fire button gives fireButtonPosition and
// fireButtonScale, while the joystick sends no scale. The car controls aren't in the table and so
// aren't sent.
void UILayoutScreenTab::SendAnalytics() const {
    const UILayoutData area{.uiLayoutRect = _layoutRoot->GetRect()};
    Utils::AnalyticsEvent event = Utils::AnalyticsEvent::Create("UILayoutDataSet");
    event.AddParams({{"aspectRatio", Utils::ScreenUtils::GetNearestAspectRatio()}});
    for (const Element& element : elements) {
        const DraggableLayoutElement& view = *(this->*element.view);
        const Vector2 place = area.GetNormalizedTransformPosition(view.Rect());
        event.AddParams(
            {{std::string(element.name) + "Position", Engine::Format("({0:0.00000}, {1:0.00000})", place.x, place.y)}});
        if (&view == _joystick)
            continue;
        const char* scale =
            &view == _controllableAbilityButton ? "controllableAbilityScale" : nullptr; // a name of its own
        event.AddParams({{scale ? std::string(scale) : std::string(element.name) + "Scale",
                          Engine::Format("{0:0.00000}", view.GetTransform().LocalScale().x)}});
    }
    event.Send();
}

} // namespace Game::UI
