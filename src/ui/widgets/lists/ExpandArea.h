#pragma once

#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <string>

namespace Engine {
class Button;
class ScrollRect;
class UIText;
class VerticalLayoutGroup;
} // namespace Engine

namespace Game::UI {

class InfiniteScrollContent;

// A line of an opened section. It can be copied.
class ExpandAreaScrollItemView : public AbstractInfiniteScrollItemView {
    REFLECTED(ExpandAreaScrollItemView)

public:
    struct ExpandItemData {
        int index = 0;
        std::string text;
    };

protected:
    void OnDataSetWrapper(const ScrollRecord& record) override;

private:
    Engine::Graphic* _bg = nullptr; // of every second line
    Engine::UIText* _label = nullptr;
    Engine::Button* _copyToBufferButton = nullptr;
};

// The head of a section.
class ExpandButton : public Engine::Component {
    REFLECTED(ExpandButton)

public:
    void Enable(std::string label);
    void SetExpandedState(bool isExpanded);

    void Awake() override;

    int Index = 0;
    Engine::Event<ExpandButton&> OnClick;
    Engine::Event<> OnCopyToBufferClick;

private:
    void HandleClick() { OnClick.Raise(*this); }
    void HandleCopyClick() { OnCopyToBufferClick.Raise(); }

    Engine::Button* _button = nullptr;
    Engine::RectTransform* _arrowImageRect = nullptr; // points up while the section is open
    Engine::UIText* _label = nullptr;
    Engine::Button* _copyListToBufferButton = nullptr;
};

// Sections of text lines, one below the other, of which one can be open.
class ExpandArea : public Engine::UIBehaviour {
    REFLECTED(ExpandArea)

public:
    using ExpandItemData = ExpandAreaScrollItemView::ExpandItemData;

    struct ExpandData {
        std::string buttonText;
        std::vector<ExpandItemData> scrollData;
    };

    void Init(std::vector<ExpandData> sections); // the open one stays open
    void Cleanup();

    void Awake() override;
    void Update() override;

private:
    void AddButton(int index);
    void OnExpandButtonClick(ExpandButton& button);
    void SetScrollAreaShown(bool isShown);

    Engine::VerticalLayoutGroup* _layoutGroup = nullptr;
    ExpandButton* _expandButtonTemplate = nullptr;
    Engine::RectTransform* _scrollAreaTransform = nullptr;
    Engine::ScrollRect* _scrollRect = nullptr;
    InfiniteScrollContent* _scrollContent = nullptr;

    std::vector<ExpandButton*> _expandButtons;
    std::vector<ExpandData> _dataArray;
    int _currentExpandedButtonInd = -1; // none is open
};

} // namespace Game::UI
