#pragma once

#include "account/Rewards.h"
#include "engine/ui/UIBehaviour.h"
#include "ui/framework/ScreenView.h"
#include "ui/shop/RandomRewardPreviews.h"

namespace Engine {
class Button;
class RectTransform;
} // namespace Engine

namespace Game::UI {

class KitRewardScrollItemView;

// A reward as one card, whatever is in it. To press it opens a look into the box.
class RewardView : public Engine::UIBehaviour {
    REFLECTED(RewardView)

public:
    // Of money and plans there may be more than the reward says.
    void SetData(const Reward& reward, bool isMore = false);
    void SetData(Data::KitItemsListId list, Data::KitBundleViewTemplateId look, const KitOpeningVisual& visual,
                 const std::string& name = {});
    // Shows nothing, and keeps no pictures.
    void Clear();
    Engine::Button* Button() const { return _button; }

    void Awake() override;

private:
    KitRewardScrollItemView* _contentView = nullptr;
    Engine::Button* _button = nullptr;

    RewardPreview _preview;
};

// A frame that goes to the reward that was pressed, and is seen for a moment.
class RewardsHighlighter : public AbstractScreenView {
    REFLECTED(RewardsHighlighter)

public:
    void Add(Engine::Button& button);

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override { Reset(); }
    void OnParentDisable() override { Reset(); }

private:
    void AlignTo(const Engine::Button& button) const;
    void Reset();
    Engine::Routine ShowForAMoment() const;

    std::vector<Engine::Button*> _buttons;
    Engine::RectTransform* _highlighterRect = nullptr;
    bool _allignByX = false, _allignByY = false;
    float _showTime = 1; // seconds
};

} // namespace Game::UI
