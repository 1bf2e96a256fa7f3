#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
struct ZombieModeReward;
}

namespace Game::UI {

class CustomCanvasGroup;

// What a player gets for reaching a floor, without what he has already.
class ZombieModeRewardView : public Engine::Component {
    REFLECTED(ZombieModeRewardView)

public:
    void SetData(const ZombieModeReward& reward);

private:
    static bool IsRewardTaken(const ZombieModeReward& reward);
    void ShowLooks(const ZombieModeReward& reward, bool isTaken);

    Engine::SceneObject* _borderBackground = nullptr; // while it is not taken
    Engine::SceneObject* _circleUncomplete = nullptr;
    Engine::SceneObject* _circleRewardTaken = nullptr;
    Engine::SceneObject* _rewardTakenLabel = nullptr;
    Engine::UIImage* _progressLine = nullptr; // from the floor above
    Engine::UIText* _floorNumberLabel = nullptr;
    Engine::UIText* _softCurrencyLabel = nullptr;
    Engine::UIText* _hardCurrencyLabel = nullptr;
    Engine::UIText* _eventCurrencyLabel = nullptr;
    Engine::UIText* _intelsLabel = nullptr;
    Engine::SceneObject* _avatarGroupRoot = nullptr;
    Engine::UIImage* _avatarView = nullptr;
    Engine::UIText* _avatarNameLabel = nullptr;
    Engine::UIText* _weaponSkinShardsLabel = nullptr;
    Engine::UIText* _heroSkinLabel = nullptr;
};

// The ladder of floors with their rewards, and the time until it begins anew.
class ZombieModeRewardsPanel : public Engine::Component {
    REFLECTED(ZombieModeRewardsPanel)

public:
    void Enable();
    void UpdateLogic();

private:
    void Build();

    ZombieModeRewardView* _rewardViewTemplate = nullptr;
    Engine::Transform* _rewardRoot = nullptr;
    Engine::UIText* _nextRewardsTimerLabel = nullptr;
    CustomCanvasGroup* _contentCanvas = nullptr;

    std::vector<ZombieModeRewardView*> _rewardViews;
    int _currentMaxCompletedWaves = -1; // when it was built
};

} // namespace Game::UI
