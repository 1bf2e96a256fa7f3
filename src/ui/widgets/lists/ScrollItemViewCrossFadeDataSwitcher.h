#pragma once

#include "ui/framework/ScreenView.h"
#include "ui/widgets/lists/ScrollRecord.h"

namespace Game::UI {

class AbstractInfiniteScrollItemView;
class CustomCanvasGroup;

// Shows several records one after the other in a single item view, with a fade in between; not while the player may
// press it. Each kind of record has its own class, which knows the records.
class ScrollItemViewCrossFadeDataSwitcher : public AbstractScreenView {
    REFLECTED(ScrollItemViewCrossFadeDataSwitcher)

public:
    static constexpr float SHOW_TIME = 3; // seconds for each record

    bool HasToShow() const { return !_data.empty(); }
    bool IsEnabled() const override;
    void FullUpdate();
    virtual void ShowNext();
    // Looks for records.
    virtual bool ShouldShow();

protected:
    ScrollItemViewCrossFadeDataSwitcher() = default;

    virtual std::vector<ScrollRecord> GetData() = 0;
    virtual void OnFullUpdate() {}
    int CurrentIndex() const { return static_cast<int>(_currentDataIndex); }
    int Count() const { return static_cast<int>(_data.size()); }

    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override;
    void OnDataChanged() override;

private:
    void UpdateVisual();
    void StartSwitch();
    Engine::Routine SwitchData();
    Engine::Routine FadeTo(bool isShown);
    void SetData(const ScrollRecord& record);

    AbstractInfiniteScrollItemView* _view = nullptr;
    CustomCanvasGroup* _contentGroup = nullptr;

    std::vector<ScrollRecord> _data;
    ScrollRecord _currentData;
    std::size_t _currentDataIndex = 0;
    float _timer = 0;
    Engine::RoutineHandle _switch;
};

} // namespace Game::UI
