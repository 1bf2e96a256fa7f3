// What is seen of an input field: its label, and the caret or the selection below the letters.

#include "engine/base/Bytes.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/input/CustomInputField.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <limits>

namespace Game::UI {

using Engine::TextGenerator;
using Engine::Vector2;

void CustomInputField::SetTextComponent(Engine::UIText* value) {
    if (value == textComponent)
        return;
    // Must happen before the change, because ListenToLabel works on whatever textComponent points
    // to.
    ListenToLabel(false);
    textComponent = value;
    EnforceTextHOverflow();
    // A disabled field leaves this to OnEnable.
    if (IsActiveAndEnabled())
        ListenToLabel(true);
    UpdateLabel();
}

// Takes the listeners off before adding them, so calling it twice with true doesn't make them run
// twice.
void CustomInputField::ListenToLabel(bool isListening) {
    if (!textComponent)
        return;
    textComponent->onVerticesDirty.Remove(this, &CustomInputField::MarkGeometryAsDirty);
    textComponent->onVerticesDirty.Remove(this, &CustomInputField::UpdateLabel);
    textComponent->onMaterialDirty.Remove(this, &CustomInputField::UpdateCaretMaterial);
    if (!isListening)
        return;
    if (auto* own = dynamic_cast<CustomText*>(textComponent))
        own->shrinks = false;
    textComponent->isNote = true; // he types it himself, and it changes nothing about a press
    // Players may type what looks like a tag.
    textComponent->SetSupportsRichText(false);
    textComponent->onVerticesDirty.Add(this, &CustomInputField::MarkGeometryAsDirty);
    textComponent->onVerticesDirty.Add(this, &CustomInputField::UpdateLabel);
    textComponent->onMaterialDirty.Add(this, &CustomInputField::UpdateCaretMaterial);
}

// Lays out the whole text, picks the part around the caret and gives the label only that. The
// label's onVerticesDirty calls this method too, so _isUpdatingLabel stops it from running within
// itself.
void CustomInputField::UpdateLabel() {
    if (!textComponent || _isUpdatingLabel)
        return;
    _isUpdatingLabel = true;
    // OnUpdateSelected compares with this to notice that composing has gone on.
    _shownComposition = Engine::Input::CompositionText();
    std::u16string shown = _text;
    if (!_shownComposition.empty() && _allowInput) // it takes the place of what is marked
        shown.replace(static_cast<std::size_t>(_selection.Start()),
                      static_cast<std::size_t>(_selection.End() - _selection.Start()),
                      Engine::ToUtf16(_shownComposition));
    if (inputType == InputType::Password)
        shown.assign(shown.size(), asteriskChar);
    if (placeholder)
        placeholder->SetEnabled(shown.empty());
    // A field that isn't edited starts from the whole text and is then shown from its beginning.
    if (!_allowInput) {
        _drawRange.start = 0;
        _drawRange.end = Length();
    }
    if (!shown.empty()) {
        Engine::TextSettings settings = textComponent->GetGenerationSettings(textComponent->GetRectTransform().Size());
        // Lets the layout run past the label's edges; without it there would be no places for
        // letters further on, to which the caret may go.
        settings.overflows = true;
        _layout.Populate(Engine::ToUtf8(shown), settings);
        _drawRange.SetDrawRangeToContainCaretPosition(_allowInput ? CaretOnLabel() : 0, _layout, MultiLine());
        // The range may reach past the text, for example after deleting. With 10 letters and a
        // range of 4 to 20, letters 4 to 9 are shown.
        const std::size_t start = std::min(static_cast<std::size_t>(std::max(_drawRange.start, 0)), shown.size());
        const std::size_t end = std::clamp(static_cast<std::size_t>(std::max(_drawRange.end, 0)), start, shown.size());
        shown = shown.substr(start, end - start);
        // Starts the blinking anew, so the caret is seen right after each change. It does nothing
        // while the field isn't edited.
        SetCaretVisible();
    }
    textComponent->SetText(Engine::ToUtf8(shown));
    MarkGeometryAsDirty();
    // Only after SetText, which may mark the vertices dirty and so call back.
    _isUpdatingLabel = false;
}

// The width is measured without a bound, the height for the label's present width, so that wrapped
// lines count. Without a label it asks for no room.
Engine::LayoutSizes CustomInputField::GetLayoutSizes(Engine::Axis axis) const {
    if (!textComponent)
        return {0, 0, -1};
    const bool isAcross = axis == Engine::Axis::Horizontal;
    const Engine::TextSettings settings =
        textComponent->GetGenerationSettings({isAcross ? 0 : textComponent->GetRectTransform().Size().x, 0});
    const float size = isAcross ? TextGenerator::GetPreferredWidth(Text(), settings)
                                : TextGenerator::GetPreferredHeight(Text(), settings);
    // The generator measures in pixels: 120 at 2 pixels per unit make 60.
    return {0, size / textComponent->PixelsPerUnit(), -1};
}

void CustomInputField::MarkGeometryAsDirty() {
    if (IsActiveAndEnabled())
        Engine::CanvasUpdates::RegisterForGraphicRebuild(*this);
}

// The label is laid out before.
void CustomInputField::Rebuild(Engine::CanvasUpdate stage) {
    // The other stages are passed over.
    if (stage == Engine::CanvasUpdate::LatePreRender)
        UpdateGeometry();
}

void CustomInputField::UpdateGeometry() {
    // The system's keyboard shows the text itself.
    if (!ShouldHideMobileInput() || !textComponent)
        return;
    if (!_caret)
        CreateCaret();
    AssignPositioningIfNeeded();
    Engine::UIMesh& mesh = _caret->mesh;
    // Comes before the return below, so that the caret or the selection vanishes once editing has
    // ended.
    mesh.Clear();
    // Without a line there is nothing to place the caret on, and GenerateCaret takes one without
    // asking.
    if (!_allowInput || textComponent->CachedTextGenerator().LineCount() == 0)
        return;
    if (ShowsCaret())
        GenerateCaret(mesh);
    else
        GenerateHightlight(mesh);
}

// Made on first need, as a sibling of the label, whose position can then be copied as it stands.
void CustomInputField::CreateCaret() {
    Engine::SceneObject& object =
        Engine::SceneObject::Create(GetSceneObject().name + " Input Caret", textComponent->GetTransform().GetParent());
    object.SetLayer(GetSceneObject().GetLayer());
    object.AddComponent<Engine::RectTransform>();
    // Keeps a layout on the parent from setting aside room for the caret.
    object.AddComponent<Engine::LayoutElement>().ignoreLayout = true;
    // First among the siblings, so it is drawn before the label and lies below the letters.
    object.GetTransform().SetSiblingIndex(0);
    _caret = &object.AddComponent<Engine::CanvasRenderer>();
    UpdateCaretMaterial();
}

void CustomInputField::UpdateCaretMaterial() {
    if (_caret)
        _caret->material = textComponent->MaterialForRendering();
}

// The quads are computed in the label's own space. They fit only while the caret's object has the
// same anchors, size, rotation and scale.
void CustomInputField::AssignPositioningIfNeeded() {
    if (!_caret || !textComponent)
        return;
    const Engine::RectTransform& from = textComponent->GetRectTransform();
    Engine::RectTransform& to = _caret->GetRectTransform();
    to.SetAnchors(from.AnchorMin(), from.AnchorMax());
    to.SetPivot(from.Pivot());
    to.SetSizeDelta(from.SizeDelta());
    to.SetAnchoredPosition(from.AnchoredPosition());
    to.GetTransform().SetLocalRotation(from.GetTransform().LocalRotation());
    to.GetTransform().SetLocalScale(from.GetTransform().LocalScale());
}

// While he composes, the marked part is already replaced on the label, so a caret is drawn in
// place of the selection.
bool CustomInputField::ShowsCaret() const {
    return _selection.IsEmpty() || CompositionLength() > 0;
}

// With 1 to 2 marked in "abc" and three letters composed, the label shows five letters and the
// caret stands at 1 + 3 = 4.
int CustomInputField::CaretOnLabel() const {
    const int composed = CompositionLength();
    return composed > 0 ? _selection.Start() + composed : _selection.focus;
}

Engine::Color CustomInputField::CaretColor() const {
    // The label's color is used unless a custom one is asked for or there is no label.
    return customCaretColor || !textComponent ? caretColor : textComponent->GetColor();
}

// Needs a label with at least one line, which UpdateGeometry has checked. In the dark half of the
// blinking it adds nothing to the cleared mesh.
void CustomInputField::GenerateCaret(Engine::UIMesh& mesh) const {
    if (!_caretVisible)
        return;
    const TextGenerator& layout = textComponent->CachedTextGenerator();
    const float unit = 1 / textComponent->PixelsPerUnit();
    // Counted from the first drawn letter: caret 12 with a part beginning at 10 is 2.
    const int position = std::max(0, CaretOnLabel() - _drawRange.start);
    const TextGenerator::Line& line = layout.Lines()[TextLines(layout).DetermineCharacterLine(position)];
    float x = position < layout.CharacterCount() ? layout.Characters()[position].Begin() * unit : 0;
    // Keeps the caret within the label when the letter before it reaches past the right edge.
    x = std::min(x, textComponent->GetRectTransform().GetRect().Max().x);
    const float top = line.topY * unit, height = line.height * unit;
    // The quad is given by its lower corner, hence the top less the height.
    mesh.AddQuad({x, top - height, static_cast<float>(caretWidth), height}, {}, CaretColor());
    // The way back from ScreenToLocal: the label's space into the world, whose x and y are taken
    // as the screen's.
    const Engine::Vector3 onScreen = textComponent->GetTransform().TransformPoint({x, top - height, 0});
    Engine::Input::SetTextCursor({onScreen.x, onScreen.y});
}

void CustomInputField::GenerateHightlight(Engine::UIMesh& mesh) const {
    const TextGenerator& layout = textComponent->CachedTextGenerator();
    const TextLines lines(layout);
    const float unit = 1 / textComponent->PixelsPerUnit();
    const Engine::Rect area = textComponent->GetRectTransform().GetRect();
    // The last marked letter itself, not the place behind it. With 3 to 8 marked and a part
    // beginning at 2, first is 1 and last is 5, if that many letters are drawn.
    const int last = std::min(_selection.End() - _drawRange.start, layout.CharacterCount()) - 1;
    int first = std::max(0, _selection.Start() - _drawRange.start);
    // A bar for each line.
    const int lineCount = static_cast<int>(layout.Lines().size()); // fewer where a part of the text is hidden
    for (int line = lines.DetermineCharacterLine(first); first <= last && line < lineCount; ++line) {
        // The bar ends with the line or with the selection, whichever comes first.
        const int end = std::min(lines.GetLineEndPosition(line), last);
        // Begins with an impossible width, so the first letter sets both edges.
        float left = std::numeric_limits<float>::infinity(), right = -left;
        for (int i = first; i <= end; ++i) {
            const TextGenerator::Character& letter = layout.Characters()[i];
            // Looks for the outermost edges instead of taking the first and last letter, since
            // letters read from the right run the other way.
            left = std::min(left, letter.cursor.x * unit);
            right = std::max(right, (letter.cursor.x + letter.width) * unit);
        }
        // A bar that would leave the label on the right, or end before its left edge, is drawn up
        // to the right edge.
        if (right > area.Max().x || right < area.x)
            right = area.Max().x;
        const TextGenerator::Line& place = layout.Lines()[static_cast<std::size_t>(line)];
        mesh.AddQuad({left, (place.topY - place.height) * unit, right - left, place.height * unit}, {}, selectionColor);
        // The next line's bar goes on behind this one; the loop stops once that is past the last
        // marked letter.
        first = end + 1;
    }
}

} // namespace Game::UI
