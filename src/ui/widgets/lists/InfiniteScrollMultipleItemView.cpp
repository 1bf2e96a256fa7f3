/*
 * Lets one list view take on several looks. When a record is set, the view has each subview
 * actualize itself: those valid for the record show, fill in and load their images, the rest go
 * and unload theirs. Updates, cleanup and appearances are handed on to the subviews too, while a
 * button press goes to ActiveSubview alone. OnInit has to run first, as it ties the subviews to
 * the view and its canvas events.
 */
#include "ui/widgets/lists/InfiniteScrollMultipleItemView.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

namespace Game::UI {

REFLECT(InfiniteScrollItemSubview, Engine::Component, FIELD(_parentView, Engine::MayBeMissing),
        FIELD(_asynchronousImages))
REFLECT(InfiniteScrollMultipleItemView, AbstractInfiniteScrollItemView, FIELD(_button),
        FIELD(_alert, Engine::MayBeMissing), FIELD(_subviews))

void InfiniteScrollItemSubview::Init(InfiniteScrollMultipleItemView& parentView) {
    // The handlers on the former parent go first; otherwise a second Init would leave this look
    // answering to both, or twice to the same one.
    if (_parentView) {
        _parentView->OnCanvasEnable.Remove(this, &InfiniteScrollItemSubview::OnCanvasEnabled);
        _parentView->OnCanvasDisable.Remove(this, &InfiniteScrollItemSubview::OnCanvasDisabled);
    }
    _parentView = &parentView;
    _parentView->OnCanvasEnable.Add(this, &InfiniteScrollItemSubview::OnCanvasEnabled);
    _parentView->OnCanvasDisable.Add(this, &InfiniteScrollItemSubview::OnCanvasDisabled);
}

// Runs for a new record and again when the parent's canvas is enabled. If several looks are valid,
// the last in the list becomes ActiveSubview and decides whether the button can be pressed.
// ActiveSubview is set before OnDataSet, which may therefore rely on it.
void InfiniteScrollItemSubview::Actualize() {
    const bool isValid = IsValid();
    SetActive(isValid);
    if (!isValid)
        return UnloadImages();
    _parentView->ActiveSubview = this;
    _parentView->SetIsInteractable(IsInteractable());
    OnDataSet();
    LoadImages();
}

void InfiniteScrollItemSubview::UpdateView() {
    if (IsActive() && IsValid() && _parentView->IsVisible())
        OnUpdateView();
}

void InfiniteScrollItemSubview::OnParentAppeared() {
    if (IsValid())
        OnAppeared();
}

void InfiniteScrollItemSubview::OnClick() {
    // ActiveSubview keeps its value when no look fits a new record, so validity is checked again
    // at the click.
    if (_parentView && IsActive() && IsValid())
        _parentView->onClick.Raise();
}

bool InfiniteScrollItemSubview::IsActive() const {
    return IsActiveSelf();
}

void InfiniteScrollItemSubview::SetActive(bool isActive) {
    SetObjectActive(isActive);
}

void InfiniteScrollItemSubview::LoadImages() {
    for (AsynchronousImage* image : _asynchronousImages)
        image->Load();
}

void InfiniteScrollItemSubview::UnloadImages() {
    for (AsynchronousImage* image : _asynchronousImages)
        image->Unload();
}

bool InfiniteScrollMultipleItemView::IsInteractable() const {
    return _button && _button->Interactable();
}

void InfiniteScrollMultipleItemView::SetIsInteractable(bool value) {
    if (_button)
        _button->SetInteractable(value);
}

void InfiniteScrollMultipleItemView::OnInit() {
    for (InfiniteScrollItemSubview* subview : _subviews)
        subview->Init(*this);
    if (_button)
        _button->onClick.Add(this, &InfiniteScrollMultipleItemView::HandleButtonClick);
}

void InfiniteScrollMultipleItemView::HandleButtonClick() {
    if (ActiveSubview)
        ActiveSubview->OnClick();
    OnButtonClick();
}

void InfiniteScrollMultipleItemView::OnDataSet(const ScrollRecord&) {
    for (InfiniteScrollItemSubview* subview : _subviews)
        subview->Actualize();
}

void InfiniteScrollMultipleItemView::UpdateView() {
    for (InfiniteScrollItemSubview* subview : _subviews)
        subview->UpdateView();
    if (_alert)
        _alert->SetEnabled(IsVisible() && ActiveSubview && ActiveSubview->ShowAlert());
}

void InfiniteScrollMultipleItemView::Cleanup() {
    for (InfiniteScrollItemSubview* subview : _subviews)
        subview->Cleanup();
}

void InfiniteScrollMultipleItemView::OnAppear() {
    for (InfiniteScrollItemSubview* subview : _subviews)
        subview->OnParentAppeared();
}

} // namespace Game::UI
