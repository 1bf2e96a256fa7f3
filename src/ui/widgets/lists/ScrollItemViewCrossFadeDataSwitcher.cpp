/*
 * Rotates records through one item view: the group fades out, the next record is filled in, and
 * the group fades in again. GetData supplies the records on opening, on changed data and in
 * ShouldShow, while OnParentUpdate counts the time to the next switch. The switch runs as a
 * routine held in _switch, which a newer one stops first.
 */
#include "ui/widgets/lists/ScrollItemViewCrossFadeDataSwitcher.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/world/Time.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Game::UI {

REFLECT(ScrollItemViewCrossFadeDataSwitcher, AbstractScreenView, FIELD(_view), FIELD(_contentGroup))

bool ScrollItemViewCrossFadeDataSwitcher::IsEnabled() const {
    return AbstractScreenView::IsEnabled() && _view->CanvasEnabled();
}

void ScrollItemViewCrossFadeDataSwitcher::OnInit(IViewRoot* topParent) {
    _view->SetShown(false);
}

void ScrollItemViewCrossFadeDataSwitcher::OnParentEnable(const EnableSate& state) {
    FullUpdate();
    _view->SetShown(true);
}

void ScrollItemViewCrossFadeDataSwitcher::OnParentDisable() {
    _view->Cleanup();
    _view->SetShown(false);
    // Without a current record the next opening skips the fade-out. The index is kept, so the
    // rotation goes on from the same place.
    _currentData = {};
}

void ScrollItemViewCrossFadeDataSwitcher::OnDataChanged() {
    FullUpdate();
}

void ScrollItemViewCrossFadeDataSwitcher::OnParentUpdate() {
    _view->UpdateView();
    _timer = _data.size() < 2 ? 0 : _timer + Engine::Time::DeltaTime();
    const Engine::EventSystem* events = Engine::EventSystem::Current();
    // The timer runs on while the pointer holds the switch back, so the next record comes with the
    // first update after that.
    if (_timer < SHOW_TIME || (events && events->IsHeadingFor(_view->GetSceneObject())))
        return;
    _timer = 0;
    ShowNext();
}

bool ScrollItemViewCrossFadeDataSwitcher::ShouldShow() {
    _data = GetData();
    return HasToShow();
}

void ScrollItemViewCrossFadeDataSwitcher::FullUpdate() {
    _data = GetData();
    UpdateVisual();
    OnFullUpdate();
}

void ScrollItemViewCrossFadeDataSwitcher::UpdateVisual() {
    _contentGroup->SetShown(HasToShow());
    if (!HasToShow())
        return;
    if (_currentDataIndex >= _data.size())
        _currentDataIndex = 0;
    if (_currentData && _currentData == _data[_currentDataIndex])
        SetData(_currentData);
    else
        StartSwitch();
}

void ScrollItemViewCrossFadeDataSwitcher::ShowNext() {
    if (!HasToShow())
        return;
    _currentDataIndex = (_currentDataIndex + 1) % _data.size();
    StartSwitch();
}

void ScrollItemViewCrossFadeDataSwitcher::StartSwitch() {
    _switch.Stop();
    // Asks the base class, since this class's own IsEnabled also wants the view's canvas, which
    // OnParentEnable shows only after FullUpdate.
    if (AbstractScreenView::IsEnabled()) // a screen may hide it; then it begins with the next showing
        _switch = StartRoutine(SwitchData());
}

Engine::Routine ScrollItemViewCrossFadeDataSwitcher::SwitchData() {
    if (_currentData && _contentGroup->Enabled()) // what it begins with comes at once
        co_await FadeTo(false);
    // The data may have been replaced during the frames of the fade-out, so emptiness and index
    // are checked again.
    if (!HasToShow())
        co_return;
    if (_currentDataIndex >= _data.size())
        _currentDataIndex = 0;
    _currentData = _data[_currentDataIndex];
    SetData(_currentData);
    co_await FadeTo(true);
    _timer = 0;
}

Engine::Routine ScrollItemViewCrossFadeDataSwitcher::FadeTo(bool isShown) {
    _contentGroup->SetShown(isShown);
    // SetShown starts the fade; the loop only waits it out, for one frame even if the fade time is
    // 0.
    for (float time = 0; time <= _contentGroup->FadeTime(); time += Engine::Time::UnscaledDeltaTime())
        co_await Engine::NextFrame();
}

void ScrollItemViewCrossFadeDataSwitcher::SetData(const ScrollRecord& record) {
    _view->SetData(record);
}

} // namespace Game::UI
