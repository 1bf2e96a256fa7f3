#pragma once

#include "account/Rewards.h"
#include "devtools/meta_mock/Mocks.h"
#include "devtools/scenes/ScreenTest.h"
#include "devtools/scenes/TestMatchDone.h"
#include "meta/messages/ClanSaleRecords.h"
#include "session/MatchInfo.h"
#include "ui/popups/DialogMessage.h"
#include "ui/shop/ShopCard.h"

#include <optional>
#include <vector>

namespace Game {
class AbstractKit;
}

namespace Game::UI {
class BannerItemView;
class PassRewardView;
class RewardCellView;
class ShopScrollItemView;
} // namespace Game::UI

// What players see before a match.
class GameInfoScreenTest : public Game::Testing::ScreenTest {
    REFLECTED(GameInfoScreenTest)

public:
    struct TestedPlayerDataInfo {
        REFLECTED_RECORD(TestedPlayerDataInfo)

        std::string playerName, playerTag;
        int playerTagColorIndex = 0;
        Data::AvatarId avatarId;
        std::string countryCode, playerId;
        Game::TeamId teamId = Game::TeamId::GANG;
        int groupIndex = 0;
    };

protected:
    void Open() override;

private:
    int _loadoutIndex = 0;
    bool _canSelectPreset = false;
    bool _offline = false;
    Data::LevelId _levelId;
    Meta::MatchType _matchType{};
    std::vector<TestedPlayerDataInfo> _playersData;
    Data::EventId eventId;
    Game::MatchInfo _matchInfo;
};

namespace Utils {

// What players see after a match.
class GameResultScreenTest : public Game::Testing::ScreenTest {
    REFLECTED(GameResultScreenTest)

public:
    // Of the kind of match that the event is of; without skipping, the tables that come before.
    static void ActivateTestResultScreen(Meta::MatchDoneEvent matchDone, bool skipFakeScreen);

    void Update() override;

protected:
    void Open() override;

private:
    void ShowFakeScreen();

    bool _skipFakeScreen = false;
    TestMatchResultData* _testMatchResultData = nullptr;
    Meta::MatchDoneEvent _matchDone;
};

namespace UI {

// Avatars and their frames wherever they are seen.
class AvatarPreviewManager : public Game::Testing::ScreenTest {
    REFLECTED(AvatarPreviewManager)

public:
    struct Player {
        REFLECTED_RECORD(Player)

        Data::AvatarId avatarId;
        std::uint8_t frameLevel = 0, frameGrade = 0;
    };
    enum class ScreenType { Start, Profile, RatingResult, ZombieMatchResult, BattleRoyaleResult };

protected:
    void Open() override;

private:
    void LoadScreen(ScreenType screen);
    void LoadResultScreen(Meta::MatchType matchType);
    void StepFrame(int step);
    void Apply();

    std::vector<Player> _resultScreenPlayers; // instead of the first ones of the result
    TestMatchResultData* _testMatchResultData = nullptr;
    Data::AvatarId _avatarId;
    int _frameLvl = 0;
    int _maxFrameLevel = 0;
    int _frameGrade = 0;
    ScreenType _screenToLoad = ScreenType::Start;
};

} // namespace UI
} // namespace Utils

// One thing of the shop wherever it may be offered.
class KitPreviewManager : public Game::Testing::ScreenTest {
    REFLECTED(KitPreviewManager)

public:
    void Update() override;

protected:
    void Open() override;

private:
    void ShowNext(int step);
    void ShowAsReward(const Game::AbstractKit* kit); // null hides what only kits can be

    Game::UI::ShopScrollItemView* _shopScrollItemView = nullptr;
    Game::UI::BannerItemView* _bannerItemView = nullptr;
    Game::UI::PassRewardView* _rewardView = nullptr;
    Game::UI::RewardCellView* _salePassView = nullptr;
    Game::UI::RewardCellView* _squareButtonView = nullptr;
    Data::PPID _productPlacementId; // the first one
    Game::UI::ShopCard _card;
    Game::PassReward _reward;
};

namespace Game {

// Every form of the shared dialog.
class DialogMessageTest : public Testing::ScreenTest {
    REFLECTED(DialogMessageTest)

protected:
    void Open() override;

private:
    void AddForm(std::string_view name, UI::DialogMessage::Content content);

    std::string _message;
    std::string _confirmButtonLabel, _cancelButtonLabel, _okButtonLabel, _defaultInputText;
    bool _useOnShowAudio = true;
    bool _opaque = false;
    bool _canBeHided = true;
    int _charsLimit = UI::DialogContent::CHARS_LIMIT;
    std::vector<std::string> _toggleElements;
};

namespace Testing {

// The clan's shop and its sale, in any state of the sale. The player needs a clan, and so a meta server.
class ActiveClanSaleStateTest : public ScreenTest {
    REFLECTED(ActiveClanSaleStateTest)

protected:
    void Open() override;

private:
    void InitWithTestData();

    Meta::ClanSaleState _testState; // its end in seconds from now
};

// Requests and events that are kept as assets: a press sends the one and tells what came back, or has the game take in
// the other as if the server had sent it. With a meta server.
class MetaMocksTest : public ScreenTest {
    REFLECTED(MetaMocksTest)

protected:
    void Open() override;

private:
    static Engine::Routine Send(Meta::Mock::AbstractRequestContainer& request);

    std::vector<Meta::Mock::AbstractDataContainer*> _mocks;
};

} // namespace Testing
} // namespace Game
