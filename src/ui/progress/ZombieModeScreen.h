#pragma once

#include "content/battle/ZombieModeConfig.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "ui/framework/ListScreenTab.h"
#include "ui/popups/PopupMessage.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class Graphic;
} // namespace Engine

namespace Meta {
struct ZombieMatchResults;
}

namespace Game::UI {

class AsynchronousRawImage;
class AvatarView;
class CustomText;
class DynamicCharactersRenderCaptureWrapper;
class KitRewardScrollItemView;
class RenderSceneInteractionsZombieModeLobby;

// A seat of the squad.
class ZombieModePlayerSlot : public Engine::Component {
    REFLECTED(ZombieModePlayerSlot)

public:
    struct Player {
        bool isMember = false, isLeader = false, isReady = false;
        std::string name; // empty for a free seat
        std::string playerId;
    };

    void SetData(const Player& player);
    const std::string& PlayerId() const { return _playerId; }

    Engine::Button* inviteButton = nullptr;

private:
    CustomText* _playerNameLabel = nullptr;
    Engine::SceneObject* _firendInvitedIndicator = nullptr;
    Engine::SceneObject* _readyIndicator = nullptr;
    Engine::SceneObject* _crown = nullptr;

    std::string _playerId;
};

// How often the player may go in; without a pass, how he gets the next one.
class ZombieModePassPanel : public AbstractScreenView {
    REFLECTED(ZombieModePassPanel)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentUpdate() override;

private:
    void OnBuyPassButtonClick();
    // By an advertisement. The countdown then runs to its new end.
    void OnSpeedUpNewPassButtonClick();
    int ShownSecondsUntilNewPass() const;

    Engine::Button* _playZombieModeButton = nullptr;
    CustomText* _playButtonLabel = nullptr;
    Engine::SceneObject* _waitForReadyResponceGroup = nullptr;
    CustomText* _attemptsCounterLabel = nullptr;
    Engine::SceneObject* _buyPassPanel = nullptr;
    Engine::Button* _buyPassButton = nullptr;
    CustomText* _priceLabel = nullptr;
    CustomText* _newPassTimerLabel = nullptr;
    Engine::Button* _speedUpNewPassButton = nullptr;
    CustomText* _speedUpLabel = nullptr;

    int _jump = 0; // seconds that an advertisement took off
    double _jumpTime = 0;
};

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
    void ShowNextReward();

    CustomText* _nextRewardsTimerLabel = nullptr;
    InfiniteScrollContent* _rewardsScroll = nullptr;
};

// Where a squad gathers before it goes among the zombies. Without a season it closes.
class ZombieModeScreen : public AbstractScreen {
    REFLECTED(ZombieModeScreen)

public:
    static constexpr int MAX_GROUP_SIZE = 3;

    ZombieModeScreen();
    ~ZombieModeScreen() override;

    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;
    void OnHomeButtonClicked() override;
    void OnBackButtonClicked() override { OnHomeButtonClicked(); }

private:
    void ShowOperationInfoOnce() const;
    void ShowHeroes();
    void OnGroupChanged();
    void LeaveZombieLobby();

    std::vector<ZombieModePlayerSlot*> _playerSlots; // the player's own first
    AsynchronousRawImage* _heroesView = nullptr;
    float _characterFadeTime = 0.2f; // seconds
    Engine::Button* _captionInfoButton = nullptr;
    Engine::Button* _questsButton = nullptr;
    Engine::Button* _leadersButton = nullptr;

    std::unique_ptr<DynamicCharactersRenderCaptureWrapper> _renderCaptureWrapper;
    RenderSceneInteractionsZombieModeLobby* _sceneInteractions = nullptr;
    bool _leaving = false;
    std::int32_t _endTimestamp = 0; // of the season under which he came; without one he may stay
};

// The zombie mode's screens lead back to its lobby while it is on.
class ZombieModeSubscreen : public AbstractScreen {
    REFLECTED(ZombieModeSubscreen)

public:
    void OnHomeButtonClicked() override { OnBackButtonClicked(); }
    void OnBackButtonClicked() override;
};

class ZombieModeQuestsScreenTab : public ListScreenTab {
    REFLECTED(ZombieModeQuestsScreenTab)

public:
    void Enable(const EnableSate& state) override;
    void OnDataChanged() override;
    void OnBackButtonClicked() override { ParentScreen().OnBackButtonClicked(); }

protected:
    std::vector<ScrollRecord> GetItemsData() override;

private:
    Engine::SceneObject* _questsDone = nullptr;
};

class ZombieModeQuestsScreen : public ZombieModeSubscreen {
    REFLECTED(ZombieModeQuestsScreen)
};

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
    void UpdateTab() override;

private:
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
};

// The squads' table. After the season its reward is claimed here, so it can also be reached from the rating.
class ZombieModeRatingsScreen : public ZombieModeSubscreen {
    REFLECTED(ZombieModeRatingsScreen)

public:
    void OnBackButtonClicked() override;
};

// A player in the result.
class ZombieModeResultTableElement : public Engine::Component {
    REFLECTED(ZombieModeResultTableElement)

public:
    // What the five kinds of zombies that have a column are called by.
    struct KindLabel {
        REFLECTED_RECORD(KindLabel)

        Data::ZombieDataId zombie;
        CustomText* label = nullptr;
    };

    // None hides the row.
    void SetData(const Meta::ZombieMatchResults& results, std::size_t player);

private:
    AvatarView* _avatarView = nullptr;
    CustomText* _nameLabel = nullptr;
    CustomText* _overallLabel = nullptr;
    std::vector<KindLabel> _kindLabels;
    CustomText* _fallLabel = nullptr;
    CustomText* _reviveLabel = nullptr;
    Engine::Button* _playerButton = nullptr; // shows who he is
};

class ZombieModeResultScreen : public ZombieModeSubscreen {
    REFLECTED(ZombieModeResultScreen)

public:
    void SetData(const Meta::ZombieMatchResults& results);

    void Init() override;

private:
    std::vector<ZombieModeResultTableElement*> _tableElements;
    CustomText* _lastPassedFloorLabel = nullptr;
    CustomText* _lastPassedFloorTimeLabel = nullptr;
    Engine::Button* _continueButton = nullptr;
};

// Greets the player in a season of the zombies, with an avatar for who hasn't got it.
class ZombieWelcomePopup : public ParallaxPopup {
    REFLECTED(ZombieWelcomePopup)

public:
    bool CanShow() const override;
    void Close(bool immediately) override { TryToClaimAvatar(); }

protected:
    void OnDataSet() override;
    void OnButtonClick() override { TryToClaimAvatar(); }
    void OnCloseButtonClick() override { TryToClaimAvatar(); }

private:
    void TryToClaimAvatar();

    CustomText* _infoLabel = nullptr;
    CustomText* _buttonLabel = nullptr;
    AvatarView* _avatarView = nullptr;
};

} // namespace Game::UI
