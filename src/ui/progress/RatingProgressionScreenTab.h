#pragma once

#include "account/KitReward.h"
#include "account/RatingReward.h"
#include "content/look/KitOpeningVisual.h"
#include "meta/messages/MatchResults.h"
#include "progression/PlayerProgressionConfig.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <optional>

namespace Engine {
class Button;
class Sprite;
class UIImage;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

class AbstractPopupMessage;
class CustomText;
class InfiniteScrollContent;
class MatchResultAnimatedHeader;
class RewardView;

// A stop on the rating road, and how much of the way around it the player has covered.
struct RatingNode {
    static std::vector<RatingNode> Road(int rating, int claimedRating);
    // How much of the way between two stops that rating covers.
    static float ShareOfWay(int fromRating, int toRating, int rating);
    static const PlayerProgressionConfig::DivisionIconSet& DivisionOf(int rating);
    // What opens at a stop, in a few words.
    static std::string NameOfUnlocked(const RatingReward& reward);

    const RatingReward* reward = nullptr;
    int rating = 0;                     // the player's own
    float fromPrevious = 0, toNext = 0; // shares of the ways to its neighbours
    bool isFirst = false, isLast = false;
    bool isReached = false, isClaimed = false;
};

class RatingProgressionScrollItemView : public InfiniteScrollItemView<const RatingNode> {
    REFLECTED(RatingProgressionScrollItemView)

protected:
    void OnInit() override;
    void OnDataSet(const RatingNode* node) override;
    void OnCanvasDisabled() override;

private:
    void ShowReward(const RatingReward& reward);
    Engine::Sprite* SignOf(const RatingReward& reward) const; // of what can't be claimed
    void OnUnlockButtonClick();
    // The weapons that a stop opens.
    void PreviewWeapons() const;
    void ShowWay(const RatingNode& node);
    // The rating has just come here, or has fallen below.
    Engine::Routine ShowPassing(bool isReached);

    Engine::SceneObject* _dividerGroup = nullptr; // a division begins
    Engine::UIImage* _divisionImage = nullptr;
    CustomText* _dividerCaption = nullptr;
    CustomText* _dividerRatingLabel = nullptr;
    Engine::SceneObject* _infoGroup = nullptr; // a reward
    RewardView* _rewardSubview = nullptr;
    Engine::SceneObject* _unlockGroup = nullptr; // what opens
    Engine::Button* _unlockButton = nullptr;
    Engine::UIImage* _unlockImage = nullptr;
    Engine::Sprite* _communitySprite = nullptr;
    AbstractPopupMessage* _communityPopup = nullptr; // leads there
    Engine::Sprite* _levelSprite = nullptr;
    Engine::Sprite* _screenSprite = nullptr;
    Engine::Sprite* _weaponSprite = nullptr;
    CustomText* _valueLabel = nullptr;
    CustomText* _ratingLabel = nullptr;
    Engine::SceneObject* _completedImage = nullptr;
    Engine::SceneObject* _waitingGroup = nullptr; // reached, and not yet claimed
    Engine::SceneObject* _recommendationVFX = nullptr;
    Engine::SceneObject* _rewardAchievedVFX = nullptr;
    Engine::SceneObject* _rewardLoseVFX = nullptr;
    Utils::AudioClipPlayer* _rewardReachedAudioPlayer = nullptr;
    Utils::AudioClipPlayer* _rewardLoseAudioPlayer = nullptr;
    Engine::UIImage* _progressBarLeft = nullptr;
    Engine::UIImage* _progressBarRight = nullptr;
    Engine::SceneObject* _ratingValueRoot = nullptr; // the player is here
    CustomText* _ratingValueLabel = nullptr;

    const RatingReward* _reward = nullptr; // that is shown
    std::optional<bool> _isReached;        // none before it is seen: what was passed elsewhere is not told
};

// The way that a rating goes, with a reward at each stop.
class RatingProgressionScreenTab : public AbstractScreenTab {
    REFLECTED(RatingProgressionScreenTab)

public:
    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateTab() override;
    void OnDataChanged() override;
    void OnBackButtonClicked() override;

    // After a match the player sees how it changed his rating, and goes on to his other rewards. None: as usual.
    void SetData(const Meta::MatchDoneEvent* match);
    const std::optional<Meta::MatchDoneEvent>& Match() const { return _match; }
    bool IsAfterMatch() const { return _match.has_value(); }

private:
    struct Box {
        KitOpeningVisual kit;
        std::vector<KitReward> rewards;
    };

    // Returns the stop to look at: the next reward, the one that was asked for, or the one that was reached.
    int ShowRoad();
    void ShowRating(int rating);
    void ShowResult(int delta, bool isReturn);
    Engine::Routine AnimateProgress();
    void PackReached();
    void ShowWayOn();
    void OnContinueButtonClick();
    void GoOn();
    Engine::Routine GoOnAlone();
    void ShowDivision(int rating);
    void ClaimRatingRewards();

    InfiniteScrollContent* _scrollContent = nullptr;
    Engine::Button* _claimRewardsButton = nullptr;
    Engine::UIImage* _divisionImage = nullptr;
    Engine::UIImage* _divisionCircle = nullptr;
    CustomText* _divisionLabel = nullptr;
    CustomText* _nextDivisionLabel = nullptr;
    Engine::SceneObject* _matchGroup = nullptr;
    CustomText* _levelLabel = nullptr;            // that the player has a new one
    MatchResultAnimatedHeader* _header = nullptr; // how it ended, and what that did to the rating
    Engine::Button* _continueButton = nullptr;
    Engine::Button* _skipAnimationButton = nullptr;
    Utils::AudioClipPlayer* _ratingAudioPlayer = nullptr; // while the rating runs
    float _progressAnimationStartDelay = 0.5f;            // seconds
    float _progressAnimationTimePerRating = 0.02f;        // seconds for each point

    std::optional<Meta::MatchDoneEvent> _match;
    std::vector<Box> _boxes;  // what it brought on the road, until it is opened
    bool _hasToClaim = false; // after a match: the road holds something ready, which comes on the way
    Engine::RoutineHandle _animation;
    bool _isSkipped = false;
    int _wantedStop = -1;                   // that somebody led the player to; none up to 0
    std::optional<Engine::Vector2> _leftAt; // so far the player had moved the road
    bool _hasClaimed = false;               // then the road goes on to his own place
};

} // namespace Game::UI
