// How an input field takes keys and the pointer.

#include "engine/base/Bytes.h"
#include "engine/device/Device.h"
#include "engine/device/SystemServices.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/widgets/input/CustomInputField.h"

namespace Game::UI {

using Engine::Key;
using Engine::Vector2;

namespace {

// Both word searches use these, so a word begins right behind any of them.
constexpr std::u16string_view kSeparators = u" .,\t\r\n";
// Seconds from step to step while the pointer is held outside.
constexpr float kHScrollSpeed = 0.05f;
// Ten lines a second, against twenty letters a second across.
constexpr float kVScrollSpeed = 0.1f;

} // namespace

// Takes one frame's input in a fixed order: keys, the gamepad's two buttons, then its steps. Each
// may end editing, so the later ones ask _allowInput again or call DeactivateInputField, which
// does nothing the second time.
void CustomInputField::OnUpdateSelected() {
    if (!_allowInput)
        return;
    // Composing can change without a key event, so it is compared with what UpdateLabel showed
    // last.
    bool hasChanged = Engine::Input::CompositionText() != _shownComposition;
    for (const Engine::KeyEvent& event : Engine::Input::KeyEvents()) {
        hasChanged = true;
        // What was typed behind the finishing key in the same frame is dropped.
        if (KeyPressed(event) == EditState::Finish) {
            DeactivateInputField();
            break;
        }
    }
    // A gamepad's player says "done" without meaning more by it, also who says so twice: he is led to what accepts the
    // text.
    if (Engine::Input::GetButtonDown(Engine::GamepadButton::South) && _allowInput) {
        DeactivateInputField();
        if (Engine::Selectable* next = FindDefault()) {
            next->Select();
            Engine::EventSystem::IgnorePresses(Engine::EventSystem::twiceTime);
        }
    }
    // One step back is from writing, and what he spelled out so far stays.
    if (Engine::Input::GetButtonDown(Engine::GamepadButton::East))
        DeactivateInputField();
    if (Engine::EventSystem* events = Engine::EventSystem::Current()) {
        const auto direction = events->TakeStep(false);
        if (direction != Engine::MoveDirection::None && _allowInput && InPlaceEditing()) {
            PickLetter(direction);
            hasChanged = true;
        }
        events->UseKeys();
    }
    // Once for all keys of the frame, since each update lays out the whole text.
    if (hasChanged)
        UpdateLabel();
}

// A gamepad has no letters: up and down turn the last one over, which is marked, right adds one, left takes it back.
// Right in a full field leads behind the last one: nothing is marked there, nor changed, until he turns back.
void CustomInputField::PickLetter(Engine::MoveDirection direction) {
    using enum Engine::MoveDirection;
    // Has to be read before MoveTextEnd, which moves the selection it asks about.
    const bool isBehind = _selection.IsEmpty();
    MoveTextEnd(false);
    const int before = Length();
    if (direction == Left) {
        // From behind the last letter, left only marks it again; a second left removes it.
        if (!isBehind)
            Backspace();
    } else if (direction != Right && !isBehind) {
        TurnLastLetter(direction == Up ? 1 : -1);
    } else {
        // An empty text is asked about first, as it has no last letter to look at.
        const bool beginsWord = before == 0 || _text.back() == u' ';
        // The zero is tried only if the letter was refused, as in a field that takes digits alone.
        for (const char16_t letter : {beginsWord ? u'A' : u'a', u'0'})
            if (Length() == before)
                Append(letter);
        // Up or down from behind a full text doesn't return here: it adds nothing and marks the
        // last letter again.
        if (Length() == before && direction == Right)
            return;
    }
    MarkLastLetter();
}

void CustomInputField::MarkLastLetter() {
    // For an empty text this passes -1 and 0, so Select has to cope with positions out of range.
    Select(Length() - 1, Length());
}

// Needs a text that isn't empty. PickLetter sees to that by calling it only when something was
// marked.
void CustomInputField::TurnLastLetter(int step) {
    constexpr std::u16string_view letters = u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz 0123456789-_.@";
    constexpr int count = static_cast<int>(letters.size());
    const std::u16string before = _text;
    const auto found = letters.find(before.back());
    // A letter that isn't in the row counts as the first, so one step up from it tries B.
    int place = found == letters.npos ? 0 : static_cast<int>(found);
    // The field may refuse some of them, or change them.
    for (int i = 0; i < count && _text == before; ++i) {
        // Adding count keeps the sum from falling below zero: one step down from A gives (0 - 1 +
        // 67) % 67 = 66, which is the last sign, @.
        place = (place + step + count) % count;
        // Marked anew for each try, so that Append replaces the letter instead of adding one.
        MarkLastLetter();
        Append(letters[place]);
    }
}

// Applies one key to the text or the selection. It doesn't end editing itself: it notes a submit
// or a cancel and returns Finish, and OnUpdateSelected calls DeactivateInputField, which acts on
// the notes.
CustomInputField::EditState CustomInputField::KeyPressed(const Engine::KeyEvent& event) {
    const bool isMac = Engine::Device::Info().operatingSystem.starts_with("Darwin");
    const bool control = isMac ? event.command : event.control;
    // Shift and Alt are ruled out, so that AltGr, which Windows reports as Control with Alt,
    // doesn't cut or paste.
    const bool controlOnly = control && !event.shift && !event.alt;
    // Only with nothing marked; otherwise the marked part is what gets deleted, not a word.
    const bool takesWord = control && _selection.IsEmpty() && !readOnly;
    switch (event.key) {
    case Key::None:
        TypeLetter(event.letter);
        break;
    case Key::Tab:
        // Only a field of one line passes Tab on. In one of several lines it is typed, and where
        // there is no neighbouring input field TypeLetter drops it.
        if (auto* next = dynamic_cast<CustomInputField*>(
                FindNeighbour(event.shift ? Engine::MoveDirection::Up : Engine::MoveDirection::Down));
            next && !MultiLine()) {
            next->ActivateInputField();
            // Neither submitted nor canceled, so leaving by Tab raises onEndEdit alone. The
            // neighbour has only noted the request and opens in its own LateUpdate.
            return EditState::Finish;
        }
        TypeLetter('\t');
        break;
    case Key::Return:
    case Key::KeypadEnter:
        if (lineType != LineType::MultiLineNewline) {
            // Whoever has opened it by pressing that twice, or still holds it, hasn't answered yet.
            if (!Engine::Input::GetKeyDown(event.key) ||
                (_text == _originalText &&
                 Engine::Time::UnscaledTime() - _activationTime < Engine::EventSystem::twiceTime) ||
                (maySubmit && !maySubmit()))
                break;
            // Reached by a fresh press that maySubmit, if set, agrees to. A changed text needs no
            // waiting time.
            _wasSubmitted = true;
            return EditState::Finish;
        }
        TypeLetter('\n');
        break;
    case Key::Escape:
        // Makes DeactivateInputField put _originalText back before onEndEdit is raised.
        _wasCanceled = true;
        return EditState::Finish;
    case Key::Backspace:
        // Marks from the caret back to the beginning of the word, and Backspace then deletes what
        // is marked.
        if (takesWord)
            MoveBack(true, true);
        Backspace();
        break;
    case Key::Delete:
        if (takesWord)
            MoveOn(true, true);
        ForwardSpace();
        break;
    case Key::Home:
        MoveTextStart(event.shift);
        break;
    case Key::End:
        MoveTextEnd(event.shift);
        break;
    case Key::LeftArrow:
        MoveAcross(false, event.shift, control);
        break;
    case Key::RightArrow:
        MoveAcross(true, event.shift, control);
        break;
    case Key::UpArrow:
        MoveUp(event.shift);
        break;
    case Key::DownArrow:
        MoveDown(event.shift);
        break;
    case Key::A:
        if (controlOnly)
            SelectAll();
        break;
    case Key::C:
        if (controlOnly)
            CopySelection();
        break;
    case Key::V:
        // Goes through Append like typed letters, and takes the place of what is marked.
        if (controlOnly)
            Append(Engine::SystemServices::Current().ClipboardText());
        break;
    case Key::X:
        if (controlOnly) {
            // Must come before Delete, which takes away the selection that is copied.
            CopySelection();
            Delete();
            SendOnValueChangedAndUpdateLabel();
        }
        break;
    default:
        break;
    }
    return EditState::Continue;
}

// Return and the sign 3 both become a newline. Tabs and newlines pass only in a field of several
// lines.
void CustomInputField::TypeLetter(char32_t letter) {
    constexpr char32_t endOfText = 3, deleted = 127;
    if (letter == '\r' || letter == endOfText)
        letter = '\n';
    const bool isSpace = letter == '\t' || letter == '\n';
    // A letter above 0xFFFF doesn't fit into one char16_t, so an emoji such as 0x1F600 is left
    // out.
    if (letter == 0 || letter == deleted || letter > 0xFFFF || (isSpace && !MultiLine()) || !textComponent)
        return;
    Engine::Font& font = textComponent->GetFont() ? *textComponent->GetFont() : Engine::Font::Default();
    // Letters the font can't draw are dropped. Tab and newline skip that question, as a font
    // needn't have a picture for them.
    if (isSpace || font.HasLetter(letter))
        Append(static_cast<char16_t>(letter));
}

// Nobody gets a password this way.
void CustomInputField::CopySelection() const {
    // For a password the clipboard is emptied, not left as it was.
    Engine::SystemServices::Current().SetClipboardText(inputType == InputType::Password ? "" : GetSelectedString());
}

// With shift the anchor stays and only the focus moves: from anchor 2 and focus 5, going to 6
// marks 2 to 6. Without it both land on 6 and nothing is marked.
void CustomInputField::MoveTo(int position, bool shift) {
    Select(shift ? _selection.anchor : position, position);
}

// Arrows follow what is seen: within letters read from the right, the right arrow goes back in the
// text. An empty text has no letter to ask about and goes to MoveBack.
void CustomInputField::MoveAcross(bool toRight, bool shift, bool control) {
    if (Length() > 0 && toRight != TextLines(_layout).IsReadFromTheRight(SelectionFocusPosition()))
        MoveOn(shift, control);
    else
        MoveBack(shift, control);
}

// With 2 to 5 marked and no shift, this only drops the marking and puts the caret at 2; MoveOn
// puts it at 5.
void CustomInputField::MoveBack(bool shift, bool control) {
    if (!_selection.IsEmpty() && !shift)
        return MoveTo(_selection.Start(), false);
    MoveTo(control ? FindtPrevWordBegin() : _selection.focus - 1, shift);
}

void CustomInputField::MoveOn(bool shift, bool control) {
    if (!_selection.IsEmpty() && !shift)
        return MoveTo(_selection.End(), false);
    MoveTo(control ? FindtNextWordBegin() : _selection.focus + 1, shift);
}

// Without shift the caret first goes to the start of the selection, and the line above is counted
// from there. In a single line, up means the beginning and down the end.
void CustomInputField::MoveUp(bool shift) {
    if (!shift)
        MoveTo(_selection.Start(), false);
    MoveTo(MultiLine() ? TextLines(_layout).LineUpCharacterPosition(_selection.focus, true) : 0, shift);
}

void CustomInputField::MoveDown(bool shift) {
    if (!shift)
        MoveTo(_selection.End(), false);
    MoveTo(MultiLine() ? TextLines(_layout).LineDownCharacterPosition(_selection.focus, true) : Length(), shift);
}

// In "ab cd" from 0 the space is found at 2, so the caret goes to 3. From 3 nothing more is found
// and it goes to the end, 5.
int CustomInputField::FindtNextWordBegin() const {
    const std::size_t found = _text.find_first_of(kSeparators, static_cast<std::size_t>(_selection.focus) + 1);
    return found == std::u16string::npos ? Length() : static_cast<int>(found) + 1;
}

int CustomInputField::FindtPrevWordBegin() const {
    // Also keeps the subtraction below from turning into a huge unsigned number.
    if (_selection.focus < 2)
        return 0;
    // Two back, to step over a separator right before the caret. In "ab cd" from 5 the search
    // begins at 3 and finds the space at 2, giving 3; from 3 it finds none and gives 0.
    const std::size_t found = _text.find_last_of(kSeparators, static_cast<std::size_t>(_selection.focus) - 2);
    return found == std::u16string::npos ? 0 : static_cast<int>(found) + 1;
}

// Also promises a label to ScreenToLocal and PositionAt, which don't ask for one. While the
// system's keyboard is open, the pointer marks nothing.
bool CustomInputField::MayDrag(const Engine::PointerEventData& pointer) const {
    return IsActiveAndEnabled() && IsInteractable() && pointer.button == Engine::PointerEventData::Button::Left &&
           textComponent && !_keyboard;
}

Vector2 CustomInputField::ScreenToLocal(Vector2 position) const {
    const Engine::Transform& label = textComponent->GetTransform();
    // The screen position is taken as one in the world, at the label's own depth.
    const Engine::Vector3 local = label.InverseTransformPoint({position.x, position.y, label.Position().z});
    return {local.x, local.y};
}

int CustomInputField::PositionAt(Vector2 screenPosition) const {
    const TextLines shown(textComponent->CachedTextGenerator());
    // The label's generator knows only the part that is drawn: if that begins at 10, its letter 2
    // is letter 12 of the text.
    return _drawRange.start + shown.GetCharacterIndexFromPosition(
                                  ScreenToLocal(screenPosition) * textComponent->PixelsPerUnit(), MultiLine());
}

void CustomInputField::OnPointerDown(Engine::PointerEventData& pointer) {
    if (!MayDrag(pointer))
        return;
    const bool wasFocused = _allowInput;
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->SetSelected(&GetSceneObject());
    Selectable::OnPointerDown(pointer);
    if (!InPlaceEditing())
        return OnSelect();
    // The press that opens the field doesn't place the caret, as opening marks the text anyway.
    if (wasFocused)
        SetCaretPosition(PositionAt(pointer.position));
    UpdateLabel();
}

void CustomInputField::OnPointerClick(Engine::PointerEventData& pointer) {
    using enum Engine::PointerEventData::Button;
    if (pointer.button == Left)
        ActivateInputField();
    if (pointer.button != Middle || !_allowInput || !textComponent)
        return;
    // The caret is placed first, so that the text lands where he clicked.
    SetCaretPosition(PositionAt(pointer.position));
    Append(Engine::SystemServices::Current().SelectedText());
    UpdateLabel();
}

void CustomInputField::OnBeginDrag(Engine::PointerEventData& pointer) {
    if (MayDrag(pointer))
        _isDragging = true;
}

void CustomInputField::OnEndDrag(Engine::PointerEventData& pointer) {
    if (MayDrag(pointer))
        _isDragging = false;
}

void CustomInputField::OnDrag(Engine::PointerEventData& pointer) {
    if (!MayDrag(pointer))
        return;
    // Kept for MouseDragOutsideRect, which goes on while the pointer rests and no event comes.
    _dragPosition = pointer.position;
    SetSelectionFocusPosition(PositionAt(pointer.position));
    MarkGeometryAsDirty();
    const bool isOutside = !textComponent->GetRectTransform().GetRect().Contains(ScreenToLocal(pointer.position));
    if (isOutside && !_dragScrolling)
        _dragScrolling = StartRoutine(MouseDragOutsideRect());
}

// Widens the selection step by step while the pointer is held outside. It ends when the pointer is
// back inside, and OnDrag starts it again at the next leaving.
Engine::Routine CustomInputField::MouseDragOutsideRect() {
    while (_isDragging && textComponent) {
        const Vector2 pointer = ScreenToLocal(_dragPosition);
        const Engine::Rect area = textComponent->GetRectTransform().GetRect();
        if (area.Contains(pointer))
            break;
        if (MultiLine()) {
            // Heights grow upwards here, so beyond the maximum means above the label.
            if (pointer.y > area.Max().y)
                MoveUp(true);
            else if (pointer.y < area.y)
                MoveDown(true);
        } else if (pointer.x < area.x) {
            MoveAcross(false, true, false);
        } else if (pointer.x > area.Max().x) {
            MoveAcross(true, true, false);
        }
        // Moves the drawn part along with the focus, which is what scrolls the text.
        UpdateLabel();
        // Unscaled, so that it also scrolls while the game's time stands still.
        co_await Engine::UnscaledSeconds(MultiLine() ? kVScrollSpeed : kHScrollSpeed);
    }
}

} // namespace Game::UI
