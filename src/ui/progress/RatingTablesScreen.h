#pragma once

#include "account/RatingReward.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/MatchResults.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class Sprite;
class UIImage;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game {
class AbstractCompetitionData;
}

namespace Game::UI {

class AsynchronousImage;
class CompetitionLeaderboardView;
class CountryPicker;
class CustomText;
class EventLeaderbordView;
class InfiniteScrollContent;
class MatchResultAnimatedHeader;
class RewardView;

// A stop on the rating road, and how much of the way around it the player has covered.
struct RatingNode {
    static std::vector<RatingNode> Road(int rating, int claimedRating);
    // How much of the way between two stops that rating covers.
    static float ShareOfWay(int fromRating, int toRating, int rating);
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
    // The weapons that a stop opens.
    void PreviewWeapons();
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
    Engine::Sprite* _levelSprite = nullptr;
    Engine::Sprite* _screenSprite = nullptr;
    Engine::Sprite* _weaponSprite = nullptr;
    CustomText* _valueLabel = nullptr;
    CustomText* _ratingLabel = nullptr;
    Engine::SceneObject* _completedImage = nullptr;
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
    bool _isReached = false;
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
    // Returns the stop to look at: the next reward, that of the id, or the one that was reached.
    int ShowRoad(int dataId);
    // The stop that is nearest to the middle; -1 for none.
    int StopInSight() const;
    void ShowRating(int rating);
    void ShowResult(int delta, bool isReturn);
    Engine::Routine AnimateProgress();
    void OnContinueButtonClick();
    void ShowDivision(int rating);
    void ClaimRatingRewards();

    InfiniteScrollContent* _scrollContent = nullptr;
    Engine::Button* _claimRewardsButton = nullptr;
    Engine::UIImage* _divisionImage = nullptr;
    Engine::UIImage* _divisionCircle = nullptr;
    CustomText* _divisionLabel = nullptr;
    CustomText* _nextDivisionLabel = nullptr;
    Engine::SceneObject* _matchGroup = nullptr;
    MatchResultAnimatedHeader* _header = nullptr; // how it ended, and what that did to the rating
    Engine::Button* _continueButton = nullptr;
    Engine::Button* _skipAnimationButton = nullptr;
    Utils::AudioClipPlayer* _ratingAudioPlayer = nullptr; // while the rating runs
    float _progressAnimationStartDelay = 0.5f;            // seconds
    float _progressAnimationTimePerRating = 0.02f;        // seconds for each point

    std::optional<Meta::MatchDoneEvent> _match;
    Engine::RoutineHandle _animation;
    bool _isSkipped = false;
    int _prevDataId = -1; // where the player left the road
};

// The best players of the world, or of one country.
class RatingTablesScreenTab : public AbstractScreenTab {
    REFLECTED(RatingTablesScreenTab)

public:
    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;

private:
    void GetTables(const std::string& countryCode);

    bool _isOfCountry = false;
    CompetitionLeaderboardView* _ratingTable = nullptr;
    // Where the player can look at other countries.
    CountryPicker* _countryPicker = nullptr;
    Engine::Button* _changeCountryButton = nullptr;
    CustomText* _countryLabel = nullptr;

    std::string _countryCode; // whose table is shown
};

// Competitions of players or clans that go with the event.
class EventLeaderboardTab : public AbstractScreenTab {
    REFLECTED(EventLeaderboardTab)

public:
    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;

private:
    EventLeaderbordView* _leaderbordView = nullptr;
    AsynchronousImage* _backgroundImage = nullptr; // of the competition, if it has one
};

// One of the competitions to choose from.
class CompetitionSelectionElement : public InfiniteScrollItemView<const AbstractCompetitionData> {
    REFLECTED(CompetitionSelectionElement)

protected:
    void OnInit() override;
    void OnDataSet(const AbstractCompetitionData* competition) override;

private:
    Engine::Button* _button = nullptr;
    CustomText* _competitionNameLabel = nullptr;
    Engine::SceneObject* _checkmark = nullptr; // its table is shown
};

// How past competitions ended. At first the last one is shown.
class HallOfFameTab : public AbstractScreenTab {
    REFLECTED(HallOfFameTab)

public:
    static bool IsCurrent(const AbstractCompetitionData& competition);

    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void UpdateTab() override;

private:
    void SelectEventCompetition(int index);
    void ShowTable();
    void OpenList(bool isOpen);

    CompetitionLeaderboardView* _competitionLeaderboardView = nullptr;
    CustomText* _competitionNameLabel = nullptr;
    Engine::Button* _changeEventCompetitionButton = nullptr;
    Engine::SceneObject* _eventCompetitionList = nullptr;
    InfiniteScrollContent* _eventCompetitionListContent = nullptr;
    Engine::Button* _hideEventCompetitionListButton = nullptr;

    std::vector<const AbstractCompetitionData*> _competitionsData;
};

// Where the player stands among all others.
class RatingTablesScreen : public AbstractScreen {
    REFLECTED(RatingTablesScreen)

public:
    // One with a competition that is on.
    struct LeaderboardToggle {
        REFLECTED_RECORD(LeaderboardToggle)

        Meta::ParticipantType participantType{};
        Engine::SceneObject* root = nullptr;
        CustomText* label = nullptr;
    };

    static constexpr int RoadTab = 0;
    static constexpr int EventTab = 3;

    void SetData(const Meta::MatchDoneEvent* match);
    void Enable(const EnableSate& state) override;
    void Disable() override;

private:
    RatingProgressionScreenTab& Road() const;
    void TryToSetBackground() const;

    std::vector<LeaderboardToggle> _eventToggles;
    CustomText* _countryLabel = nullptr;
    std::vector<Engine::SceneObject*> _hiddenAfterMatch;
    AsynchronousImage* _background = nullptr; // where the match was
};

} // namespace Game::UI
