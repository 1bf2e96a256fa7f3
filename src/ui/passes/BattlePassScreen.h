#pragma once

#include "account/Passes.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class BattlePassInfo;
class EliteBattlePass;
} // namespace Game

namespace Game::UI {

class InfiniteScrollContent;
class KitRewardScrollItemView;

// One reward of a pass, and how the player stands with it.
struct PassRewardData {
    static PassRewardData Of(const BattlePassInfo& info, const BattlePass::Level& level, int number, bool isElite);

    // Null where the level has none.
    const PassReward* reward = nullptr;
    Data::BattlePassId pass;
    int levelId = 0;
    bool isElite = false;
    bool isLocked = false; // only for who has the elite pass
    bool isReached = false;
    bool isReadyToClaim = false;
    bool isClaimed = false;
};

class PassRewardView : public Engine::Component {
    REFLECTED(PassRewardView)

public:
    void SetData(const PassRewardData& data);

    void Awake() override;

private:
    void OnClick();
    void Claim();

    KitRewardScrollItemView* _contentView = nullptr;
    Engine::Button* _button = nullptr; // a look into it
    Engine::Button* _claimButton = nullptr;
    Engine::SceneObject* _lockImage = nullptr;
    Engine::SceneObject* _alreadyClaimedImage = nullptr;
    Engine::SceneObject* _readyToClaimFX = nullptr;
    Engine::SceneObject* _inactiveOverlay = nullptr;

    PassRewardData _data;
};

// A level of a pass: what everybody gets, and what comes with the elite pass.
struct PassLevelData : IAlertableScrollItem {
    bool HasAlert() const override { return basic.isReadyToClaim || elite.isReadyToClaim; }

    int number = 0; // as players count
    bool isCurrent = false;
    PassRewardData basic, elite;
};

class PassScollItemView : public InfiniteScrollItemView<const PassLevelData> {
    REFLECTED(PassScollItemView)

protected:
    void OnDataSet(const PassLevelData* data) override;

private:
    Engine::UIText* _gradeLabel = nullptr;
    Engine::SceneObject* _reachedGroup = nullptr;
    PassRewardView* _basicRewardView = nullptr;
    PassRewardView* _eliteRewardView = nullptr;
};

// The levels of the battle pass, with what the player earned so far.
class BattlePassScreen : public AbstractScreen {
    REFLECTED(BattlePassScreen)

public:
    // Another pass than the player's own is only shown; null for his.
    void SetData(const BattlePass* fakeBattlePass) { _fakeBattlePass = fakeBattlePass; }
    // The elite pass: each condition proposes it once.
    static void TryShowOffer(const BattlePassInfo& info, std::optional<int> condition = {});

    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    void OnDataChanged() override;

private:
    void UpdateData();
    void UpdateLevels(const BattlePassInfo& info);
    void OnBuyElitePassButtonClick();
    void OnBuyLevelsButtonClick();

    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _timerLabel = nullptr;
    Engine::UIText* _objectiveLabel = nullptr;
    Engine::UIText* _objectiveCounter = nullptr;
    Engine::UIText* _progressLabel = nullptr;
    Engine::UIImage* _objectiveProgressBar = nullptr;
    InfiniteScrollContent* _scrollContent = nullptr;
    Engine::Button* _buyElitePassButton = nullptr;
    Engine::Button* _elitePassBuyLevelsButton = nullptr;
    Engine::UIText* _elitePassBuyLevelsLabel = nullptr;
    Engine::UIText* _buyElitePassAdviceLabel = nullptr;

    const BattlePass* _fakeBattlePass = nullptr;
    std::vector<PassLevelData> _levels;
    bool _battlePassEnded = false;
};

} // namespace Game::UI
