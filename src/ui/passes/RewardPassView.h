#pragma once

#include "config/ids/Ids.h"
#include "ui/passes/PassScreen.h"
#include "ui/popups/PopupMessage.h"
#include "ui/progress/EventScreen.h"

namespace Game {
class RewardPassInfo;
class RewardPassKit;
} // namespace Game

namespace Game::UI {

class AsynchronousImage;
class CustomText;
class FillBar;
class FormattedTimer;
class PriceLabel;
class ShopDecoratorContainer;

// What it says under a reward pass, and when.
class AbstractRewardPassAdviceLabelLogic : public Engine::ConfigAsset {
    REFLECTED(AbstractRewardPassAdviceLabelLogic)

public:
    // None hides it.
    std::optional<std::string> GetText(const RewardPassInfo& info) const;

protected:
    AbstractRewardPassAdviceLabelLogic() = default;

    virtual bool IsMeant(const RewardPassInfo& info) const = 0;

private:
    std::string _localizationKey;
};

class AllRewardsClaimedRewardPassAdviceLabelLogic : public AbstractRewardPassAdviceLabelLogic {
    REFLECTED(AllRewardsClaimedRewardPassAdviceLabelLogic)

protected:
    bool IsMeant(const RewardPassInfo& info) const override;
};

class NotAllRewardsClaimedRewardPassAdviceLabelLogic : public AllRewardsClaimedRewardPassAdviceLabelLogic {
    REFLECTED(NotAllRewardsClaimedRewardPassAdviceLabelLogic)

protected:
    bool IsMeant(const RewardPassInfo& info) const override {
        return !AllRewardsClaimedRewardPassAdviceLabelLogic::IsMeant(info);
    }
};

// About a frame around avatars.
class AllAvatarFrameLevelsClaimedRewardPassAdviceLabelLogic : public AbstractRewardPassAdviceLabelLogic {
    REFLECTED(AllAvatarFrameLevelsClaimedRewardPassAdviceLabelLogic)

protected:
    bool IsMeant(const RewardPassInfo& info) const override;

private:
    Data::AvatarFrameDataId _frameId;
};

class NotAllAvatarFrameLevelsClaimedRewardPassAdviceLabelLogic
    : public AllAvatarFrameLevelsClaimedRewardPassAdviceLabelLogic {
    REFLECTED(NotAllAvatarFrameLevelsClaimedRewardPassAdviceLabelLogic)

protected:
    bool IsMeant(const RewardPassInfo& info) const override {
        return !AllAvatarFrameLevelsClaimedRewardPassAdviceLabelLogic::IsMeant(info);
    }
};

class RewardPassAdviceLabelSubview : public Engine::Component {
    REFLECTED(RewardPassAdviceLabelSubview)

public:
    void SetData(const RewardPassInfo& info);

private:
    Engine::UIText* _label = nullptr;
    AbstractRewardPassAdviceLabelLogic* _logicPreset = nullptr;
};

// The levels of the reward pass that is on. Its second row is bought.
class RewardPassView : public AbstractScreenView {
    REFLECTED(RewardPassView)

public:
    // Has the server give them, and opens them in the box of this one.
    static void Claim(Data::RewardPassDataId pass, const std::vector<PassRewardData::Place>& places,
                      const PassReward& reward);

    void SetData(const RewardPassInfo* info);

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override;

private:
    void FullUpdate(bool moveToNearestReadyToClaim);
    void PreviewTarget();

    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _levelLabel = nullptr;
    Engine::UIText* _nextLevelLabel = nullptr;
    FillBar* _bar = nullptr;
    Engine::UIText* _progressLabel = nullptr;
    FormattedTimer* _timer = nullptr;      // until it ends
    AsynchronousImage* _rowSign = nullptr; // of the highest row that the player has
    std::vector<RewardPassAdviceLabelSubview*> _adviceSubviews;
    Engine::Button* _rowButton = nullptr;         // to get the row that is still closed
    std::vector<Engine::SceneObject*> _secondRow; // what is only there for a pass that has one
    InfiniteScrollContent* _scrollContent = nullptr;
    PassScollItemView* _targetView = nullptr; // beside the list
    PassLabelAnimationPreset* _labelAnimationPreset = nullptr;

    const RewardPassInfo* _rewardPassInfo = nullptr;
    std::vector<PassLevelData> _levels;
    PassLevelData _target;
    PassLabelAnimation _labelAnimation;
    int _shownTarget = 0;
    std::size_t _rows = 0; // that were his when it was last shown
};

class RewardPassEventScreenView : public AbstractEventScreenView {
    REFLECTED(RewardPassEventScreenView)

public:
    void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) override;

private:
    RewardPassView* _rewardPassView = nullptr;
};

// Something that opens a row of a reward pass.
class RewardPassUpgradeMessageOfferView : public Engine::Component {
    REFLECTED(RewardPassUpgradeMessageOfferView)

public:
    void SetData(const RewardPassKit& kit);

    void Awake() override;

private:
    Engine::UIText* _titleLabel = nullptr;
    CustomText* _descriptionLabel = nullptr;
    Engine::Button* _buyButton = nullptr;
    PriceLabel* _priceLabel = nullptr;
    Engine::SceneObject* _claimedGroup = nullptr;
    ShopDecoratorContainer* _rewardPassVipBonusView = nullptr;

    const RewardPassKit* _kit = nullptr;
};

class RewardPassUpgradeMessage : public SimplePopupMessage {
    REFLECTED(RewardPassUpgradeMessage)

public:
    void OnInit() override;

protected:
    void OnDataSet() override { UpdateOffers(); }
    bool IsOver() const override;

private:
    void UpdateOffers();

    RewardPassUpgradeMessageOfferView* _offerViewTemplate = nullptr;
    Engine::RectTransform* _offerViewsRoot = nullptr;

    std::vector<RewardPassUpgradeMessageOfferView*> _offerViews; // as many as it ever needed
};

} // namespace Game::UI
