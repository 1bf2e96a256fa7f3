#pragma once

#include "meta/messages/LeaderboardMessages.h"
#include "meta/messages/PlayerRecords.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/framework/PageInquiry.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class Graphic;
class UIImage;
} // namespace Engine

namespace Game::UI {

class AvatarView;
class CustomText;
class InfiniteScrollContent;

// A squad in the table of the best.
struct ZombieModeSquadRatingTableElementData {
    int tablePosition = 0;
    int bestFloor = 0;
    int bestFloorTime = 0; // seconds
    std::vector<Meta::AccountInfo> teamMembers;
};

class ZombieModeSquadRatingElement : public InfiniteScrollItemView<const ZombieModeSquadRatingTableElementData> {
    REFLECTED(ZombieModeSquadRatingElement)

public:
    struct PlayerInfoView {
        REFLECTED_RECORD(PlayerInfoView)

        Engine::SceneObject* root = nullptr;
        AvatarView* avatarView = nullptr;
        Engine::UIImage* flag = nullptr; // of his country
        CustomText* playerName = nullptr;
    };

protected:
    void OnDataSet(const ZombieModeSquadRatingTableElementData* squad) override;

private:
    CustomText* _tablePositionLabel = nullptr;
    CustomText* _floorLabel = nullptr;
    CustomText* _timeLabel = nullptr;
    std::vector<PlayerInfoView> _playerViews;
    Engine::Graphic* _border = nullptr; // of the player's own squad
};

// The frame that the best squads win: the player's own, and how it grows.
class ZombieModeLeaderboardRewardView : public Engine::Component {
    REFLECTED(ZombieModeLeaderboardRewardView)

public:
    void SetData(bool isInTop, bool isClaimed);
    // Nothing of it is left to win.
    static bool HasAllOfFrame();
    // What there is to win in the season that runs.
    static std::string GetPromise();

    void Awake() override;

private:
    AvatarView* _currentAvatarView = nullptr;
    AvatarView* _nextAvatarView = nullptr;
    Engine::SceneObject* _nextArrowsGroup = nullptr;
    Engine::SceneObject* _unlockedGroup = nullptr; // the next one is the player's
    Engine::Button* _previewButton = nullptr;      // all levels of the frame
};

class ZombieModeSquadRatingTableTab : public AbstractScreenTab {
    REFLECTED(ZombieModeSquadRatingTableTab)

public:
    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void OnDataChanged() override;
    void UpdateTab() override;

private:
    void AskForTables();
    void InitTables(const Meta::GetZombieModeLeaderboardRequest::Response& response);
    void ClaimReward();
    void ScrollToPlayerSquad();
    void UpdateArrows() const;

    InfiniteScrollContent* _squads = nullptr;
    Engine::SceneObject* _noResultsGroup = nullptr;
    Engine::SceneObject* _bestResultRoot = nullptr;
    CustomText* _bestResultLabel = nullptr;
    Engine::Button* _claimRewardButton = nullptr;
    CustomText* _rewardInfoLabel = nullptr;
    ZombieModeLeaderboardRewardView* _rewardView = nullptr;
    Engine::Button* _scrollUpArrow = nullptr; // to the player's squad, while it is out of sight
    Engine::Button* _scrollDownArrow = nullptr;

    int _playerPositionIndexInTop = -1;
    bool _hasWon = false;
    bool _isRewardClaimed = false;
    std::int32_t _seasonEnd = 0; // of the tables; 0 for those of a season that is over
    PageInquiry _inquiry;
};

// The squads' table. After the season its reward is claimed here, so it can also be reached from the rating, and leads
// back to where he came from.
class ZombieModeRatingsScreen : public AbstractScreen {
    REFLECTED(ZombieModeRatingsScreen)

public:
    void OnHomeButtonClicked() override;
};

} // namespace Game::UI
