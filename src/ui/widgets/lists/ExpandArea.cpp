/*
 * Shows sections of text lines under clickable heads, with one scroll area that is shared by the
 * sections and moves below the open head. Init() builds a head for each section and reserves the
 * remaining height for the lines. A click on a head then toggles it, moves the area and hands that
 * section's lines to the scroll content, which fills its line views. The index of the open section
 * is the state that ties these steps together, and -1 means that none is open.
 */
#include "ui/widgets/lists/ExpandArea.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/SystemServices.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasUpdates.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

namespace Game::UI {

REFLECT(ExpandAreaScrollItemView, AbstractInfiniteScrollItemView, FIELD(_bg), FIELD(_label), FIELD(_copyToBufferButton))
REFLECT(ExpandButton, Engine::Component, FIELD(_button), FIELD(_arrowImageRect), FIELD(_label),
        FIELD(_copyListToBufferButton))
REFLECT(ExpandArea, Engine::UIBehaviour, FIELD(_layoutGroup), FIELD(_expandButtonTemplate), FIELD(_scrollAreaTransform),
        FIELD(_scrollRect), FIELD(_scrollContent))

void ExpandAreaScrollItemView::OnDataSetWrapper(const ScrollRecord& record) {
    const auto& line = *record.As<ExpandItemData>();
    // Indexes count from 0 while the label counts from 1, so the lines numbered 2, 4 and so on get
    // the background.
    _bg->SetEnabled(line.index % 2 == 1);
    _label->SetText(Engine::Format("{0} {1}", line.index + 1, line.text));
    // A view can be given another record later. Without clearing, one click would run the handlers
    // of the earlier lines as well.
    _copyToBufferButton->onClick.Clear();
    _copyToBufferButton->onClick.Add(this,
                                     [text = line.text] { Engine::SystemServices::Current().SetClipboardText(text); });
}

void ExpandButton::Awake() {
    _button->onClick.Add(this, &ExpandButton::HandleClick);
    _copyListToBufferButton->onClick.Add(this, &ExpandButton::HandleCopyClick);
}

void ExpandButton::Enable(std::string label) {
    _label->SetText(std::move(label));
    SetExpandedState(false);
}

void ExpandButton::SetExpandedState(bool isExpanded) {
    _arrowImageRect->GetTransform().SetLocalRotation(Engine::Quaternion::Euler(0, 0, isExpanded ? 0.0f : 180.0f));
}

void ExpandArea::Awake() {
    _layoutGroup->SetEnabled(false);
}

void ExpandArea::Update() {
    // While no section is open the area is inactive, and its content needs no updating.
    if (_scrollRect->IsEnabled() && _scrollAreaTransform->IsActiveSelf())
        _scrollContent->UpdateContent();
}

void ExpandArea::Cleanup() {
    _scrollContent->Cleanup();
    _scrollRect->SetEnabled(false);
    _layoutGroup->SetEnabled(false);
    for (; !_expandButtons.empty(); _expandButtons.pop_back()) {
        Engine::SceneObject& button = _expandButtons.back()->GetSceneObject();
        button.SetActive(false);
        Utils::SceneObjectUtils::Destroy(&button);
    }
    // Forgets which section was open, which is why Init() notes it before calling this.
    _currentExpandedButtonInd = -1;
}

void ExpandArea::Init(std::vector<ExpandData> sections) {
    // Both must be read before Cleanup(), which resets the index and empties the content.
    const int opened = _currentExpandedButtonInd;
    Engine::RectTransform& lines = _scrollContent->GetRectTransform();
    const Engine::Vector2 place = lines.AnchoredPosition();
    Cleanup();
    if (sections.empty()) {
        Engine::Log::Warning("Can't init ExpandArea. DataArray is null or empty.");
        return;
    }
    _dataArray = std::move(sections);
    const int count = static_cast<int>(_dataArray.size());
    for (int i = 0; i < count; ++i)
        AddButton(i);
    _layoutGroup->SetEnabled(true);
    _scrollRect->SetEnabled(true);

    // What the heads leave free.
    const float head = _expandButtons.front()->GetComponent<Engine::RectTransform>()->Size().y;
    // Each head brings one spacing, as the area itself is one more item in the column. Three heads
    // of 40 with a spacing of 5 and a bottom padding of 10 take 45 * 3 + 20 = 155. All heads count
    // as high as the first one.
    const float heads = (head + _layoutGroup->spacing) * static_cast<float>(count) +
                        2 * static_cast<float>(_layoutGroup->padding.bottom);
    _scrollAreaTransform->SetSizeWithCurrentAnchors(Engine::Axis::Vertical, GetRectTransform().Size().y - heads);
    SetScrollAreaShown(false);
    // The section is found again by its position, not its text. Cleanup() left none open, so this
    // simulated click opens it and doesn't close it. The scroll position comes back last, because
    // the click resets it.
    if (opened >= 0 && opened < count) {
        OnExpandButtonClick(*_expandButtons[opened]);
        lines.SetAnchoredPosition(place); // somebody may be reading
    }
}

void ExpandArea::AddButton(int index) {
    ExpandButton& button = Utils::SceneObjectUtils::Instantiate(*_expandButtonTemplate, &GetTransform());
    button.Index = index;
    button.OnClick.Add(this, &ExpandArea::OnExpandButtonClick);
    // Holds the index and looks the lines up on the click. The lines are joined as "a, b", and a
    // result of nothing but white space leaves the clipboard as it is.
    button.OnCopyToBufferClick.Add(this, [this, index] {
        std::string all;
        for (const ExpandItemData& line : _dataArray[index].scrollData)
            all += (all.empty() ? "" : ", ") + line.text;
        if (all.find_first_not_of(" \t\r\n") != std::string::npos)
            Engine::SystemServices::Current().SetClipboardText(all);
    });
    button.Enable(_dataArray[index].buttonText);
    _expandButtons.push_back(&button);
}

void ExpandArea::SetScrollAreaShown(bool isShown) {
    _scrollAreaTransform->SetObjectActive(isShown);
}

void ExpandArea::OnExpandButtonClick(ExpandButton& button) {
    // A click on the open head gives -1, which matches no head, so the loop below turns all the
    // arrows to closed.
    const int opened = button.Index == _currentExpandedButtonInd ? -1 : button.Index;
    for (ExpandButton* other : _expandButtons)
        other->SetExpandedState(other->Index == opened);
    _currentExpandedButtonInd = opened;
    const bool hasLines = opened != -1 && !_dataArray[opened].scrollData.empty();
    SetScrollAreaShown(hasLines);
    if (!hasLines)
        return;
    // Right below its head.
    Engine::Transform& area = _scrollAreaTransform->GetTransform();
    // Moving the area to the front first makes the result independent of where it stood. With
    // three heads they then have the places 1 to 3. To open the second, the area goes to 2 and
    // that head slides to 1, directly above it. Without this step an area already below the head
    // would land above it.
    area.SetSiblingIndex(0);
    area.SetSiblingIndex(button.GetTransform().GetSiblingIndex());
    // The layout is settled before the content gets its lines, so that it meets the area at its
    // new place.
    Engine::CanvasUpdates::ForceRebuildLayoutImmediate(GetRectTransform());
    _scrollContent->SetData(_dataArray[opened].scrollData);
    _scrollContent->ResetPosition();
}

} // namespace Game::UI
