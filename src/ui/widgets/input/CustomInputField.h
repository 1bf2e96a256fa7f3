#pragma once

#include "engine/device/TouchKeyboard.h"
#include "engine/math/Color.h"
#include "engine/text/TextGenerator.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Selectable.h"
#include "ui/widgets/input/InputValidation.h"
#include "ui/widgets/input/TextLines.h"

#include <memory>

namespace Engine {
struct KeyEvent;
class UIText;
} // namespace Engine

namespace Game::UI {

// Takes a text from the player: from the keys, or from the phone's own keyboard. A label shows it. Letters are UTF-16
// units, of which those beyond the first plane, and so emoji, are never taken.
class CustomInputField : public Engine::Selectable,
                         public Engine::IUpdateSelectedHandler,
                         public Engine::IBeginDragHandler,
                         public Engine::IDragHandler,
                         public Engine::IEndDragHandler,
                         public Engine::IPointerClickHandler,
                         public Engine::ISubmitHandler,
                         public Engine::ICanvasElement,
                         public Engine::ILayoutElement {
    REFLECTED(CustomInputField)

public:
    // Each sets the line, input and keyboard types and the validation; Custom leaves them.
    enum class ContentType : std::int32_t {
        Standard = 0,
        Autocorrected = 1,
        IntegerNumber = 2,
        DecimalNumber = 3,
        Alphanumeric = 4,
        Name = 5,
        EmailAddress = 6,
        Password = 7,
        Pin = 8,
        Custom = 9
    };
    enum class InputType : std::int32_t { Standard = 0, AutoCorrect = 1, Password = 2 };
    enum class LineType : std::int32_t { SingleLine = 0, MultiLineSubmit = 1, MultiLineNewline = 2 };
    enum class EditState : std::uint8_t { Continue, Finish };
    using CharacterValidation = UI::CharacterValidation;
    using KeyboardType = Engine::TouchKeyboard::Type;
    // Gets the text, the place and the letter to be added; gives the letter to be taken, or 0.
    using OnValidateInput = Engine::Function<char16_t(const std::u16string&, int, char16_t)>;

    std::string Text() const;
    // What the field doesn't take is left out.
    void SetText(std::string_view value);

    bool IsFocused() const { return _allowInput; }
    // The player gave up the last change.
    bool WasCanceled() const { return _wasCanceled; }
    // Keys write at once. For a gamepad it is only selected: the player begins and ends by a button of his own.
    void ActivateInputField();
    void DeactivateInputField();
    static bool IsGamepadUsed();

    ContentType GetContentType() const { return contentType; }
    void SetContentType(ContentType value);
    void SetLineType(LineType value);
    void SetInputType(InputType value);
    void SetKeyboardType(KeyboardType value);
    void SetCharacterValidation(CharacterValidation value);
    int CharacterLimit() const { return characterLimit; }
    // 0 for none. A longer text stays as it is.
    void SetCharacterLimit(int value);
    void SetAsteriskChar(char16_t value);
    void SetTextComponent(Engine::UIText* value);
    void SetCaretBlinkRate(float value);
    void SetCaretWidth(int value) { SetLook(caretWidth, value); }
    void SetCustomCaretColor(bool value) { SetLook(customCaretColor, value); }
    void SetCaretColor(const Engine::Color& value) { SetLook(caretColor, value); }
    void SetSelectionColor(const Engine::Color& value) { SetLook(selectionColor, value); }
    Engine::Color CaretColor() const;
    bool MultiLine() const { return lineType != LineType::SingleLine; }
    // Nobody edits in place where the system's keyboard does it.
    bool InPlaceEditing() const;
    bool ShouldHideMobileInput() const;

    // Positions are between the letters, from 0 to the text's length.
    int CaretPosition() const { return SelectionFocusPosition(); }
    void SetCaretPosition(int value);
    int SelectionAnchorPosition() const { return _selection.anchor + CompositionLength(); }
    void SetSelectionAnchorPosition(int value);
    int SelectionFocusPosition() const { return _selection.focus + CompositionLength(); }
    void SetSelectionFocusPosition(int value);
    std::string GetSelectedString() const;
    void SelectAll();
    void MoveTextStart(bool shift);
    void MoveTextEnd(bool shift);

    // As if typed; nothing where the system's keyboard does that.
    virtual void Append(std::string_view input);
    virtual void Append(char16_t input);
    void ProcessEvent(const Engine::KeyEvent& event) { KeyPressed(event); }
    void ForceLabelUpdate() { UpdateLabel(); }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnUpdateSelected() override;
    void OnSubmit() override;
    void OnPointerDown(Engine::PointerEventData& pointer) override;
    void OnPointerClick(Engine::PointerEventData& pointer) override;
    void OnBeginDrag(Engine::PointerEventData& pointer) override;
    void OnDrag(Engine::PointerEventData& pointer) override;
    void OnEndDrag(Engine::PointerEventData& pointer) override;
    void Rebuild(Engine::CanvasUpdate stage) override;
    Engine::LayoutSizes GetLayoutSizes(Engine::Axis axis) const override;
    int LayoutPriority() const override { return 1; }

    Engine::Event<const std::string&> onValueChanged;
    Engine::Event<const std::string&> onEndEdit;
    Engine::Event<> onSubmit;               // he ended it with Enter, not by going elsewhere
    Engine::Event<> onCancel;               // by Escape, which closes what is there only to write in
    Engine::Function<bool()> maySubmit;     // while it says no, Enter doesn't end it
    OnValidateInput onValidateInput;        // in place of the built-in validation
    Engine::Graphic* placeholder = nullptr; // seen while there is no text
    bool readOnly = false;
    bool shouldHideMobileInput = false; // the system's keyboard comes without a line of text of its own

protected:
    void DoStateTransition(SelectionState state, bool instant) override;

private:
    template <class T>
    void SetLook(T& field, const T& value) {
        if (field == value)
            return;
        field = value;
        MarkGeometryAsDirty();
    }

    // The text.
    void SetUnits(std::u16string value);
    void ApplyContentType();
    void SetToCustom();
    void EnforceTextHOverflow();
    char16_t Validate(const std::u16string& text, int position, char16_t letter) const;
    bool Validates() const;
    void SendOnValueChanged();
    void SendOnValueChangedAndUpdateLabel();
    static int CompositionLength();
    int Length() const { return static_cast<int>(_text.size()); }
    void Select(int anchor, int focus);
    void Delete();
    void Backspace();
    void ForwardSpace();
    void Insert(std::u16string_view letters);

    // Keys and pointer.
    EditState KeyPressed(const Engine::KeyEvent& event);
    void TypeLetter(char32_t letter);
    void PickLetter(Engine::MoveDirection direction);
    void TurnLastLetter(int step);
    void MarkLastLetter();
    void CopySelection() const;
    void MoveAcross(bool toRight, bool shift, bool control);
    void MoveBack(bool shift, bool control);
    void MoveOn(bool shift, bool control);
    void MoveUp(bool shift);
    void MoveDown(bool shift);
    // To a side of the selection, or on from the focus.
    void MoveTo(int position, bool shift);
    int FindtNextWordBegin() const;
    int FindtPrevWordBegin() const;
    bool MayDrag(const Engine::PointerEventData& pointer) const;
    Engine::Vector2 ScreenToLocal(Engine::Vector2 position) const;
    int PositionAt(Engine::Vector2 screenPosition) const;
    Engine::Routine MouseDragOutsideRect();

    // The time in which it is edited.
    void ActivateInputFieldInternal();
    void ReadKeyboard();
    void TakeKeyboardText(const std::string& typed);
    void Sanitize(std::u16string& value) const;
    void UpdateCaretFromKeyboard();
    void SetCaretVisible();
    void SetCaretActive();
    Engine::Routine CaretBlink();

    // The picture.
    void ListenToLabel(bool isListening);
    void UpdateLabel();
    void MarkGeometryAsDirty();
    void UpdateCaretMaterial();
    void UpdateGeometry();
    void CreateCaret();
    void AssignPositioningIfNeeded();
    bool ShowsCaret() const;  // otherwise what is marked
    int CaretOnLabel() const; // behind what an input method composes
    void GenerateCaret(Engine::UIMesh& mesh) const;
    void GenerateHightlight(Engine::UIMesh& mesh) const;

    Engine::UIText* textComponent = nullptr;
    ContentType contentType = ContentType::Standard;
    LineType lineType = LineType::SingleLine;
    InputType inputType = InputType::Standard;
    KeyboardType keyboardType = KeyboardType::Default;
    CharacterValidation characterValidation = CharacterValidation::None;
    int characterLimit = 0;
    char16_t asteriskChar = u'*';
    float caretBlinkRate = 0.85f; // times a second; 0 for a steady caret
    int caretWidth = 1;
    bool customCaretColor = false; // otherwise it has the label's
    Engine::Color caretColor{50 / 255.0f, 50 / 255.0f, 50 / 255.0f, 1};
    Engine::Color selectionColor{168 / 255.0f, 206 / 255.0f, 1, 192 / 255.0f};
    std::string text; // to begin with

    std::u16string _text;
    TextSelection _selection; // without what an input method still composes
    bool _allowInput = false;
    bool _shouldActivateNextUpdate = false;
    bool _isSubmitted = false; // the player himself asked for it
    bool _wasCanceled = false;
    bool _wasSubmitted = false;
    bool _hasDoneFocusTransition = false;
    std::u16string _originalText; // when it was activated
    double _activationTime = 0;
    std::unique_ptr<Engine::TouchKeyboard> _keyboard;

    DrawRange _drawRange;
    Engine::TextGenerator _layout; // of the whole text
    std::string _shownComposition;
    bool _isUpdatingLabel = false;
    Engine::Ref<Engine::CanvasRenderer> _caret;
    bool _caretVisible = false;
    double _blinkStartTime = 0;
    Engine::RoutineHandle _blinking;

    bool _isDragging = false;
    Engine::Vector2 _dragPosition;
    Engine::RoutineHandle _dragScrolling;
};

} // namespace Game::UI
