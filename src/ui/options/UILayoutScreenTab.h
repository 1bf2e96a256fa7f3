#pragma once

#include "core/settings/UILayoutData.h"
#include "engine/math/Color.h"
#include "engine/ui/Selectable.h"
#include "ui/options/OptionsTabs.h"

#include <array>

namespace Game::UI {

class CustomCanvasGroup;
class CustomToggle;
class LocalizationText;

// A button of the battle that the player moves. It stands only where it touches no other.
class DraggableLayoutElement : public Engine::Selectable,
                               public Engine::IBeginDragHandler,
                               public Engine::IDragHandler,
                               public Engine::IEndDragHandler,
                               public Engine::ISubmitHandler,
                               public Engine::IUpdateSelectedHandler {
    REFLECTED(DraggableLayoutElement)

public:
    Engine::RectTransform& Rect() const;
    bool Scalable() const { return _scalable; }
    bool CanPlace() const { return _canPlace; }
    bool IsTaken() const { return _isTaken; }
    void UpdateElement(const std::vector<DraggableLayoutElement*>& all);
    void ChangeColor(const Engine::Color& color);
    void KeepBetween(const Engine::Vector3& lowerLeft, const Engine::Vector3& upperRight); // in the world

    void OnPointerDown(Engine::PointerEventData& pointer) override;
    void OnBeginDrag(Engine::PointerEventData& pointer) override;
    void OnDrag(Engine::PointerEventData& pointer) override;
    void OnEndDrag(Engine::PointerEventData& pointer) override;

    // Whoever has no pointer takes it, moves it with the stick or the arrows, and lets it go.
    bool IsInteractable() const override { return Enabled && Selectable::IsInteractable(); }
    void OnSubmit() override;
    void OnUpdateSelected() override;
    void OnDeselect() override;
    // False when it isn't taken.
    bool PutBack();

    bool Enabled = true;
    Engine::Event<DraggableLayoutElement*> onSelect; // also when it is let go

private:
    bool Touches(const DraggableLayoutElement& other) const;
    void MoveByKeys();
    void PutDown(); // where it may stand
    void LetGo();   // there, or else where it was

    bool _scalable = true;
    std::vector<DraggableLayoutElement*> _ignoredColliders; // are never seen together with it

    bool _canPlace = true;
    bool _isTaken = false;                       // by keys
    Engine::Vector3 _startDragPosition, _offset; // in the world
};

// Lets the player move the battle's buttons and choose their size.
class UILayoutScreenTab : public OptionsEditorTab {
    REFLECTED(UILayoutScreenTab)

public:
    // Takes over what an older version stored.
    void Init(AbstractScreen& parentScreen) override;
    void MandatoryInit() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateTab() override;
    void OnBackButtonClicked() override;
    std::vector<CustomToggle*> AbilityToggles() const { return {_singleAbilityToggle, _doubleAbilitiesToggle}; }

private:
    struct Element {
        DraggableLayoutElement* UILayoutScreenTab::* view;
        UILayoutDataV2::UILayoutElement UILayoutDataV2::* stored;
        const char* name; // for analytics
    };
    static const std::array<Element, 11> elements;

    void FitToBattle(); // which leaves bars free on some screens
    UILayoutDataV2 CurrentLayout() const;
    void LoadLayout(const UILayoutDataV2& layout, Engine::Vector2 carControls);
    void OnSelectDraggableButton(DraggableLayoutElement* element);
    void OnScaleSliderChanged(float scale);
    void OnToggleSwitch(bool isSingleAbility);
    void OnResetButtonClick();
    bool CanSave() const;
    bool HasChanged() const override;
    void Store() override;
    void Save(const Engine::Action<>& then) override; // not while buttons touch each other
    void SendAnalytics() const;

    Engine::Button* _confirmButton = nullptr;
    Engine::Button* _resetButton = nullptr;
    CustomToggle* _singleAbilityToggle = nullptr;
    CustomToggle* _doubleAbilitiesToggle = nullptr;
    Engine::Slider* _scaleSlider = nullptr;
    CustomCanvasGroup* _scaleSliderCanvasGroup = nullptr;
    CustomCanvasGroup* _confirmButtonCanvasGroup = nullptr;
    LocalizationText* _hint = nullptr;
    Engine::RectTransform* _layoutRoot = nullptr;
    DraggableLayoutElement* _singleAbilityButton = nullptr;
    DraggableLayoutElement* _firstAbilityButton = nullptr;
    DraggableLayoutElement* _secondAbilityButton = nullptr;
    DraggableLayoutElement* _contextButton = nullptr;
    DraggableLayoutElement* _crounchButton = nullptr;
    DraggableLayoutElement* _dashButton = nullptr;
    DraggableLayoutElement* _switchWeaponButton = nullptr;
    DraggableLayoutElement* _reloadButton = nullptr;
    DraggableLayoutElement* _fireButton = nullptr;
    DraggableLayoutElement* _joystick = nullptr;
    DraggableLayoutElement* _controllableAbilityButton = nullptr;
    DraggableLayoutElement* _alternativeCarControls = nullptr;

    UILayoutDataV2 _defaultLayout; // of the template
    UILayoutDataV2 _savedLayout;   // as this screen shows it
    Engine::Rect _shownArea;       // on which the elements stand
    Engine::Vector2 _defalutAltCarControls, _savedCarControls;
    std::vector<DraggableLayoutElement*> _draggableButtons;
    DraggableLayoutElement* _selectedDraggableButton = nullptr;
};

} // namespace Game::UI
