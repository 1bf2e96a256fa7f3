#pragma once

#include "content/battle/ZombieModeConfig.h"
#include "ui/framework/ScreenView.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
}

namespace Game::UI {

class CustomText;
class InfiniteScrollContent;
class KitRewardScrollItemView;

// What reaching a floor brings.
class ZombieModeRewardView : public InfiniteScrollItemView<const ZombieModeReward> {
    REFLECTED(ZombieModeRewardView)

public:
    void Cleanup() override;

protected:
    void OnInit() override;
    void OnDataSet(const ZombieModeReward* reward) override;

private:
    CustomText* _floorNumberLabel = nullptr;
    Engine::SceneObject* _floorLabel = nullptr; // says what the numbers are, on the last one
    CustomText* _rewardsLabel = nullptr;
    KitRewardScrollItemView* _itemView = nullptr; // an avatar, an outfit or a skin that the player lacks
    Engine::Button* _skinInfoButton = nullptr;
    Engine::SceneObject* _rewardTakenGroup = nullptr;
    Engine::SceneObject* _border = nullptr;
};

class ZombieModeRewardsPanel : public AbstractScreenView {
    REFLECTED(ZombieModeRewardsPanel)

protected:
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override;
    void OnDataChanged() override;

private:
    void ShowNextReward(bool isReturn = false);

    CustomText* _nextRewardsTimerLabel = nullptr;
    InfiniteScrollContent* _rewardsScroll = nullptr;
    int _next = -1; // reward that was shown to him last
};

} // namespace Game::UI
