#pragma once

#include "config/ids/Ids.h"
#include "ui/banners/BannerRotation.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"
#include "ui/widgets/lists/ScrollItemViewCrossFadeDataSwitcher.h"

namespace Engine {
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class RewardPassInfo;
}

namespace Game::Competition {
class CompetitionInfo;
}

namespace Game::UI {

class AsynchronousImage;
class BannerUISettings;
class CustomCanvasGroup;
class FillBar;
class KitRewardScrollItemView;
class PositionIndicator;

// The player's standing in a competition. To press it leads there.
class LeaderboardBannerItemView : public InfiniteScrollItemView<Competition::CompetitionInfo> {
    REFLECTED(LeaderboardBannerItemView)

public:
    // The time that is left.
    void UpdateView() override;
    void Cleanup() override;

protected:
    void OnInit() override;
    void OnDataSet(Competition::CompetitionInfo* info) override;

private:
    void ShowLook(const BannerUISettings& look);

    bool _useMiniPropeties = false; // for a flat card
    Engine::Button* _button = nullptr;
    Engine::UIText* _timerLabel = nullptr;
    Engine::UIText* _titleLabel = nullptr;
    Engine::SceneObject* _positionGroup = nullptr;
    Engine::UIText* _positionLabel = nullptr;
    Engine::SceneObject* _riseArrow = nullptr;
    Engine::SceneObject* _fallArrow = nullptr;
    Engine::UIImage* _backBlankImage = nullptr;
    Engine::SceneObject* _readyToClaimGroup = nullptr; // in place of the player's position
    AsynchronousImage* _backImage = nullptr;
};

// Shows all competitions that are on in turn, with a dot for each.
class LeaderboardBannerCrossFadeDataSwitcher : public ScrollItemViewCrossFadeDataSwitcher {
    REFLECTED(LeaderboardBannerCrossFadeDataSwitcher)

public:
    static std::vector<Competition::CompetitionInfo*> GetActualCompetitionInfos();
    // Those that may appear on a screen, or anywhere.
    static std::vector<ScrollRecord> TryToGetData(Data::UINavigationNodeId node);

    void ShowNext() override;

protected:
    std::vector<ScrollRecord> GetData() override { return TryToGetData({}); }
    void OnInit(IViewRoot* topParent) override;
    void OnParentUpdate() override;
    void OnFullUpdate() override { ShowPosition(); }

private:
    void ShowPosition();

    PositionIndicator* _positionIndicator = nullptr;
};

// The same on a screen, for the competitions that belong there.
class LeaderboardStatusViewCrossFadeDataSwitcher : public ScrollItemViewCrossFadeDataSwitcher {
    REFLECTED(LeaderboardStatusViewCrossFadeDataSwitcher)

protected:
    std::vector<ScrollRecord> GetData() override {
        return LeaderboardBannerCrossFadeDataSwitcher::TryToGetData(_nodeId);
    }
    void OnInit(IViewRoot* topParent) override;

private:
    Data::UINavigationNodeId _nodeId;
};

// Tells for a moment that the player's standing in the battle royale's competition has changed.
class LeaderboardNotificationView : public AbstractScreenView {
    REFLECTED(LeaderboardNotificationView)

public:
    static constexpr float SHOW_TIME = 3; // seconds

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override { _view->UpdateView(); }

private:
    Engine::Routine Show();
    void Hide();

    LeaderboardBannerItemView* _view = nullptr;
    CustomCanvasGroup* _contentGroup = nullptr;

    Data::CompetitionDataId _competition;          // until it was shown whole
    std::pair<std::uint32_t, std::uint32_t> _told; // the place and the points; they also come when nothing changed
};

// Is there while a competition is on, and comes first while one has a reward to claim.
class CompetitionBanner : public AbstractBanner {
    REFLECTED(CompetitionBanner)

public:
    BannerPriority GetPriority() const override;
};

// What comes next on the rating road, or waits there. To press it leads to that place.
class RatingProgressionBanner : public AbstractBanner {
    REFLECTED(RatingProgressionBanner)

public:
    bool HasReward() const override;

protected:
    void OnTurn(bool isShown) override;
    void OnDataChanged() override;
    void OnClick() override;

private:
    void UpdateView();

    Engine::UIText* _headerLabel = nullptr;
    Engine::UIText* _unlockedLabel = nullptr;
    Engine::UIText* _ratingValueLabel = nullptr;
    Engine::UIImage* _progressBar = nullptr;
    KitRewardScrollItemView* _rewardView = nullptr;
    Engine::UIImage* _divisionImage = nullptr; // where there is nothing to win
    Engine::SceneObject* _claimRewardGroup = nullptr;

    int _target = 0;
};

// The event that is on, with how far the player is in its pass. To press it leads there.
class RaduzevivBanner : public AbstractBanner {
    REFLECTED(RaduzevivBanner)

public:
    BannerPriority GetPriority() const override;

protected:
    void OnTurn(bool isShown) override;
    void OnParentUpdate() override;
    void OnDataChanged() override;
    void OnClick() override;

private:
    Data::RewardPassDataId PassId() const; // of the one that is on, as on the event's page
    // Null while the player is offline or doesn't have it.
    const RewardPassInfo* Pass() const;
    bool IsPassShown() const;
    void UpdateView();
    bool HasEventScreenAlerts() const;

    // The pass that is always on is shown with this event alone: the level would seem to be any other one's.
    Data::RewardPassDataId _rewardPassId;
    Data::EventId _passEventId;
    Data::UINavigationNodeId _eventScreenNodeId;
    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _timerLabel = nullptr;
    AsynchronousImage* _backgroundAsyncImage = nullptr;
    AsynchronousImage* _picture = nullptr; // that of the event's quests
    Engine::SceneObject* _claimRewardGroup = nullptr;
    Engine::SceneObject* _rewardPassGroup = nullptr;
    Engine::SceneObject* _passName = nullptr; // before its end, which isn't that of the event
    AsynchronousImage* _shieldAsyncImage = nullptr;
    Engine::UIText* _levelLabel = nullptr;
    FillBar* _rewardPassLevelProgressBar = nullptr;

    std::int32_t _endTimestamp = 0; // of the pass, also once it is over, or of the event without one
};

// The player's rating and division, which lead to his profile.
class RatingInfoScreenView : public AbstractScreenView {
    REFLECTED(RatingInfoScreenView)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnDataChanged() override;

private:
    Engine::UIText* _ratingLabel = nullptr;
    Engine::UIImage* _ratingIcon = nullptr;
    Engine::UIImage* _ratingCircleImage = nullptr; // how far he is in his division
    Engine::UIText* _divisionLabel = nullptr;
    Engine::Button* _ratingTableButton = nullptr;
};

} // namespace Game::UI
