#pragma once

#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
}

namespace Game::UI {

class AsynchronousImage;
class InfiniteScrollMultipleItemView;

// One of the looks of a view whose list mixes records of several kinds. It tells for which records it is there.
class InfiniteScrollItemSubview : public Engine::Component {
    REFLECTED(InfiniteScrollItemSubview)

public:
    virtual bool ShowAlert() const { return false; }
    virtual bool IsInteractable() const { return true; }
    virtual bool IsValid() const = 0;

    virtual void Init(InfiniteScrollMultipleItemView& parentView);
    // Shows itself, or goes, by the view's record.
    void Actualize();
    void UpdateView();
    void OnParentAppeared();
    bool IsActive() const;

    virtual void Cleanup() {}
    virtual void OnClick();

protected:
    InfiniteScrollItemSubview() = default;

    virtual void OnDataSet() = 0;
    virtual void OnUpdateView() = 0;
    virtual void SetActive(bool isActive);
    virtual void OnCanvasEnabled() { Actualize(); }
    virtual void OnCanvasDisabled() { UnloadImages(); }
    virtual void OnAppeared() {}

    InfiniteScrollMultipleItemView* ParentView() const { return _parentView; }

private:
    void LoadImages();
    void UnloadImages();

    InfiniteScrollMultipleItemView* _parentView = nullptr;
    std::vector<AsynchronousImage*> _asynchronousImages; // loaded only while they are seen
};

// A view with several looks.
class InfiniteScrollMultipleItemView : public AbstractInfiniteScrollItemView {
    REFLECTED(InfiniteScrollMultipleItemView)

public:
    // Whether there is a button that can be pressed.
    bool IsInteractable() const;
    void SetIsInteractable(bool value);

    void UpdateView() override;
    void Cleanup() override;
    void OnAppear() override;

    InfiniteScrollItemSubview* ActiveSubview = nullptr; // the last one that fitted a record

protected:
    void OnInit() override;
    virtual void OnButtonClick() {}
    virtual void OnDataSet(const ScrollRecord& record);
    void OnDataSetWrapper(const ScrollRecord& record) override { OnDataSet(record); }

private:
    void HandleButtonClick();

    Engine::Button* _button = nullptr;
    Engine::Canvas* _alert = nullptr; // the mark for news
    std::vector<InfiniteScrollItemSubview*> _subviews;
};

} // namespace Game::UI
