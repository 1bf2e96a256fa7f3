#pragma once

#include "progression/competitions/Competitions.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/shop/RewardView.h"

namespace Engine {
class Button;
class Graphic;
class Sprite;
class UIImage;
} // namespace Engine

namespace Game::UI {

class AsynchronousImage;
class CompetitionLeaderboardView;
class CustomText;
class FillBar;

// The next reward for points of a competition, claimed here once it is reached.
class CompetitionMilestoneView : public AbstractScreenView {
    REFLECTED(CompetitionMilestoneView)

public:
    // Of a competition that the player hasn't begun yet the first one is shown.
    void SetData(Data::CompetitionDataId competition);
    bool HasReward() const;

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentDisable() override;

private:
    void OnClaimButtonClick();

    Engine::SceneObject* _hasActiveMilestonesGroup = nullptr;
    Engine::SceneObject* _counterGroup = nullptr;
    Engine::SceneObject* _claimGroup = nullptr;
    Engine::SceneObject* _allRewardsClaimedGroup = nullptr;
    RewardView* _rewardView = nullptr;
    CustomText* _counterLabel = nullptr;
    bool _isCounterWhite = false;            // all of it, rather than the goal alone
    AsynchronousImage* _iconImage = nullptr; // of the points
    FillBar* _progressBar = nullptr;
    Engine::Button* _claimButton = nullptr;

    Data::CompetitionDataId _competition;
    int _milestoneId = 0;
};

// What the places down to one win.
class TopPlaceRewardView : public RewardView {
    REFLECTED(TopPlaceRewardView)

public:
    // A medal stands only for a place alone.
    void SetPlaces(const TopPlaceReward& reward, int firstPlace);

private:
    Engine::Graphic* _back = nullptr; // has the place's color
    CustomText* _placeLabel = nullptr;
    Engine::UIImage* _medal = nullptr; // instead, for the first places
    std::vector<Engine::Sprite*> _medals;
};

// The first place alone, the others in pairs below it.
class TopPlaceRewardGroup : public Engine::UIBehaviour {
    REFLECTED(TopPlaceRewardGroup)

public:
    void SetData(const std::vector<TopPlaceReward>& rewards);

private:
    TopPlaceRewardView* _elementTemplate = nullptr;
    float _spacing = 8;

    std::vector<TopPlaceRewardView*> _elements;
};

// Leads into the matches that bring points, or back into the one that runs.
class CompetitionPlayButton : public Engine::Component {
    REFLECTED(CompetitionPlayButton)

public:
    // Keys begin there, unless a reward comes first.
    void SetData(const AbstractCompetitionData& competition, bool isFirst);

    void Awake() override;

    Engine::Event<> OnClick;

private:
    Engine::Button* _playButton = nullptr;
    CustomText* _playButtonLabel = nullptr;
    Engine::SceneObject* _quietFace = nullptr;
    Engine::UIImage* _playButtonImage = nullptr;
};

// A competition: where the player stands among all others, and what there is to win.
class CompetitionScreen : public AbstractScreen {
    REFLECTED(CompetitionScreen)

public:
    void SetData(Data::CompetitionDataId competition) { _competitionId = competition; }
    // By which the player tells his squad that he is ready, and which names who waits for him.
    bool HasReadyButton() const;

    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    void OnDataChanged() override;
    void OnPlayButtonClicked() override;
    bool HasEnded() const override;
    AnalyticsParams GetAnalyticsEventParams() const override;

private:
    void FullUpdate();
    void UpdateStanding();
    void OnInfoButtonClick();
    // Null unless it is on and the server has told of it.
    const AbstractCompetitionData* Competition() const;

    CustomText* _titleLabel = nullptr;
    CustomText* _timerLabel = nullptr;
    CustomText* _descriptionLabel = nullptr;
    Engine::Button* _infoButton = nullptr;
    AsynchronousImage* _iconImage = nullptr;
    AsynchronousImage* _backgroundImage = nullptr;
    CompetitionLeaderboardView* _leaderboard = nullptr;
    TopPlaceRewardGroup* _rewardsGroup = nullptr;
    CompetitionMilestoneView* milestoneView = nullptr;
    CompetitionPlayButton* _playButton = nullptr;

    Data::CompetitionDataId _competitionId;
};

} // namespace Game::UI
