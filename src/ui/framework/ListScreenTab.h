#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/ui/EventSystem.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/widgets/lists/ScrollRecord.h"

namespace Engine {
class Button;
class Graphic;
class RectTransform;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

class InfiniteScrollContent;

// A tab with a list. An entry may have details: to press it opens a gap behind it, in which a second list shows them.
// One entry at a time is open.
// Each part of the template may be missing.
class ListScreenTab : public AbstractScreenTab, public Engine::IStepHandler {
    REFLECTED(ListScreenTab)

public:
    bool IsBusy() const override;
    // Whether one can go on from the open page. An entry of it that unfolds keeps nobody.
    static bool MayLeave();
    void MandatoryInit() final;
    Engine::Routine Show() override;
    void ScrollToActiveItem(int activeDataIndex, bool immediately, bool enableScroll, bool tryToCenter) override;
    void OnBackButtonClicked() override; // open details close first
    // So they do on the way to an entry that they push out of view.
    void OnStep(Engine::MoveDirection direction) override;

    Engine::Event<> OnItemShowed, OnItemHid;

protected:
    ListScreenTab() = default;

    virtual std::vector<ScrollRecord> GetItemsData() = 0;
    // The details of an entry; none when there is nothing to open.
    virtual std::vector<ScrollRecord> GetActiveItemData(const ScrollRecord& itemData) { return {}; }
    // Where the open entry is now; -1 closes it.
    virtual int GetActiveItemDataIndexByOldData(const ScrollRecord& oldItemData) { return -1; }
    virtual void OnItemClick(int dataIndex);
    virtual void OnActiveItemClick(int dataIndex) { _lastUsedActiveItemIndex = dataIndex; }
    void ActivateItemsData(int dataIndex, bool immediately, int activeDataId);
    void HideItemData(bool immediately);

    const std::vector<ScrollRecord>& ItemsData() const { return _itemsData; }
    int OpenIndex() const { return _activeDataIndex; }
    InfiniteScrollContent* ItemsContent() const { return _itemsContent; }

private:
    void RefreshItems();
    void UpdateLists();
    void Leave();
    Engine::Routine ShowItemDataRoutine(int dataIndex, bool immediately, int activeDataId);
    void ScrollToOpen(int dataIndex, bool immediately);
    Engine::Routine HideItemDataRoutine(bool immediately);
    Engine::Routine StepRoutine(Engine::MoveDirection direction);
    void PlaceItemData(int dataIndex);
    void SelectIn(const InfiniteScrollContent* list, int dataIndex) const;
    void OnHideItemDataButtonClick();

    InfiniteScrollContent* _itemsContent = nullptr;
    InfiniteScrollContent* _activeItemContent = nullptr; // the details
    Engine::RectTransform* _itemDataScrollRectTransform = nullptr;
    Engine::Graphic* _itemDataViewportMask = nullptr;
    float _itemDataOffset = 0; // the width of the gap
    Engine::Button* _hideItemDataButton = nullptr;
    float _itemDataShowTime = 0, _itemDataHideTime = 0; // seconds
    Engine::AnimationCurve _itemDataShowCurve, _itemDataHideCurve;
    Utils::AudioClipPlayer* _itemDataShowAudioPlayer = nullptr;

    std::vector<ScrollRecord> _itemsData, _activeItemData;
    int _activeDataIndex = -1; // the entry that is open; -1 while none is
    bool _isUnfolding = false;
    Engine::RoutineHandle _itemDataRoutine;
};

} // namespace Game::UI
