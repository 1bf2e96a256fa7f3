/*
 * Plays matches against bots through a test client's menus and checks how much soft currency they
 * bring with a server that answers, one that stays silent for a while, or none. Win starts a
 * match, writes statistics into the local player and ends the battle; Play goes on through the
 * result screen and returns the change in cash. A test sets button and secondsPlayed before Play
 * and reads text after it. Payment may arrive later than the result, so several tests note the
 * balance first and wait until it has grown by victory.
 */
#include "account/AccountActions.h"
#include "battle/BattleManager.h"
#include "battle/BattlePlayer.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "content/weapons/WeaponData.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchConfig.h"
#include "engine/assets/Assets.h"
#include "engine/device/Preferences.h"
#include "engine/device/Storage.h"
#include "engine/scene/Scene.h"
#include "meta/ServerConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/GameResultConfig.h"
#include "session/ClientManager.h"
#include "ui/ServedMenus.h"

using namespace Game;
using testing::Contains;
using testing::HasSubstr;

namespace {

// Twenty logins are dropped in advance, so repeated attempts go unanswered too, until a test calls
// StopInterfering.
struct SilentServer {
    SilentServer() {
        for (int i = 0; i < 20; ++i)
            server.Drop<Meta::AuthRequest>();
    }
    AccountServer server;
};
// The first start of all, and nobody answers.
struct NewcomersMenus : SilentServer, ShippedMenu {
    // Bases are built in the order they are named, so the drops are in place before the menus
    // exist.
    NewcomersMenus() {
        server.Use();
        Engine::Preferences::SetInt("PRIVACY_POLICY_AND_TERMS_OF_USE_ACCEPTED", 1);
        Engine::Preferences::SetInt(LocalSettings::PREF_TUTORIAL_PASSED, 1);
        // The start has to look for a server here, so this is set before the scene is loaded.
        Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData()->Data().withoutMeta = false;
        Engine::Scenes::Load("First");
        EXPECT_TRUE(RunUntil([] { return UIManager::HasInstance() && Meta::ServerConnection::HasInstance(); }, 60));
        // The answer doesn't matter. The request is there to go unanswered, and the next line
        // waits until the connection gives itself up.
        Meta::ServerConnection::Ask(Meta::ListFriendsRequest(), [](const auto&) {}, {});
        EXPECT_TRUE(RunUntil([] { return Meta::ServerConnection::Instance()->IsUseless(); }, 60));
        LetPopupsCome(false);
        Settle();
    }
};

// What matches against bots on this device bring.
template <class Connection>
struct TrainingCashTest : Connection {
    // The kills are those of a beam.
    int Play(int score = 1, int assists = 0, int kills = 0, int points = 0) {
        const std::int64_t before = Account::Instance().SoftCurrency();
        Win(score, assists, kills, points);
        EXPECT_TRUE(this->RunUntil([] { return ShippedMenu::Screen() == "GameResultScreen"; }, 10));
        this->Settle();
        // There may be several popups in a row, and they must be gone before Continue can be
        // clicked.
        while (!this->Popup().empty()) { // of the running event
            this->Press(Engine::Key::Escape);
            this->Settle();
        }
        text = this->Texts("TrainingCash");
        this->Click("Continue");
        // Nothing is awaited after the click, so a payment that comes later counts as 0 here.
        return static_cast<int>(Account::Instance().SoftCurrency() - before);
    }
    // Nobody really fights: the figures are written just before the battle ends, and the result is
    // reckoned from them.
    void Win(int score = 1, int assists = 0, int kills = 0, int points = 0) {
        this->Click(button);
        this->Click("IntelScreen/Play");
        EXPECT_TRUE(this->RunUntil([] { return ShippedMenu::Screen() == "GameScreen"; }));
        this->Settle();
        BattleManager::Player& player = *BattleManager::Instance()->LocalCharacter()->Player;
        player.Score = score;
        player.CurrentStats()->Assists = assists;
        player.CurrentStats()->kills[static_cast<std::size_t>(DamageType::Radiation)] = kills;
        player.CurrentStats()->ControlPointCapturesCount = points;
        player.InGameDuration = secondsPlayed;
        // 300 seconds give false. With 0 he counts as replaced by a bot from the start.
        player.aiControlled = secondsPlayed == 0;
        BattleManager::Instance()->FinishBattle(TeamId::GANG);
    }

    // Tests that have lost their connection replace this with the caption that is offered then.
    std::string button = std::is_same_v<Connection, ServedMenus> ? "StartScreen/Training" : "StartScreen/Play";
    std::vector<std::string> text;
    float secondsPlayed = 300; // or a bot for him
    // The pay for a victory without kills. Tests with kills must reckon their own amount.
    const int victory = GameResultConfig::Instance().GetTrainingCash(Data::LevelId(1), true, 0);
};
using ServedTrainingTest = TrainingCashTest<ServedMenus>;
using NewcomersTrainingTest = TrainingCashTest<NewcomersMenus>;
using OfflineTrainingTest = TrainingCashTest<OfflineMenus>;

TEST_F(ServedTrainingTest, TheFirstOfEachDayArePaid) {
    // If this were 0, paid and unpaid matches would look alike below.
    ASSERT_GT(victory, 0);
    EXPECT_EQ(Play(0), 0);
    EXPECT_THAT(text, Contains(HasSubstr("without a kill"))) << "nobody is paid for standing there";
    // A match without merit has come before, and still the full number is paid, so it used up no
    // place. An assist alone is enough in match 0, a captured point in match 1, and a score of 1
    // later.
    for (int match = 0; match < GameResultConfig::Instance().paidTrainingsPerDay; ++match) {
        // Some modes have no score for the single player.
        EXPECT_EQ(match == 0 ? Play(0, 1) : match == 1 ? Play(0, 0, 0, 1) : Play(), victory);
        EXPECT_THAT(text, Contains(HasSubstr("earned")));
    }
    EXPECT_EQ(Play(), 0);
    EXPECT_THAT(text, Contains(HasSubstr("again in")));
    // Goes to the next midnight: at 100'000 the day is 13'600 seconds old, so 72'800 are added and
    // 172'800 is reached.
    Advance(86'400 - std::fmod(server.Now(), 86'400));
    EXPECT_EQ(Play(), victory);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(ServedTrainingTest, WhoHardlyTookPartReadsWhyHeGetsNothing) {
    // Play still gives him a score of 1, so the refusal comes from the time and the bot, not from
    // missing merit.
    secondsPlayed = 0;
    EXPECT_EQ(Play(), 0);
    EXPECT_THAT(text, Contains(HasSubstr("hardly took part")));
}

TEST_F(ServedTrainingTest, WhatIsPlayedWithoutAConnectionIsPaidOnceThereIsOne) {
    const std::int64_t before = Account::Instance().SoftCurrency();
    LoseConnection(*this);
    button = "PLAY AGAINST BOTS";
    EXPECT_EQ(Play(), 0);
    EXPECT_THAT(text, Contains(HasSubstr("once you are connected")));
    server.StopInterfering();
    EXPECT_TRUE(RunUntil([&] { return Account::Instance().SoftCurrency() == before + victory; }, 60));
    // A new connection is the moment at which the same result might be sent again.
    server.Disconnect(*player);
    // The condition never holds, so this just lets the whole time pass in which a second payment
    // would show.
    RunUntil([] { return false; }, 10);
    EXPECT_EQ(Served().softCurrency, before + victory) << "only once";
}

TEST_F(NewcomersTrainingTest, WhatHeDidBeforeHisFirstLoginStaysHis) {
    button = "PLAY AGAINST BOTS";
    // Chosen before the first login. The account that the server sends then must not overwrite it.
    Account::Instance().SetActivePreset(3);
    EXPECT_EQ(Play(), 0);
    EXPECT_THAT(text, Contains(HasSubstr("once you are connected")));
    server.StopInterfering();
    EXPECT_TRUE(RunUntil([&] { return server.Count<Meta::OfflineMatchResultsRequest>() == 1; }, 60));
    Settle();
    EXPECT_EQ(server.Player().progress.paidTrainings, 1);
    EXPECT_EQ(Account::Instance().ActivePreset(), 3);
}

TEST_F(ServedTrainingTest, WhoseLineBreaksOverThePayGetsItOnce) {
    using Request = Meta::OfflineMatchResultsRequest;
    const std::int64_t before = Served().softCurrency;
    // This request is lost unpaid, so the money has to come from a repetition after the line is
    // back.
    server.Drop<Request>();
    Play();
    server.Disconnect(*player);
    EXPECT_TRUE(RunUntil([&] { return Served().softCurrency == before + victory; }, 60));

    server.Stall<Request>(); // paid, but he isn't told
    Play();
    server.Disconnect(*player);
    // Two attempts for each of the two matches make 4. The last one repeats what was paid already,
    // so the balance grows by 2 * victory and not by 3.
    EXPECT_TRUE(RunUntil([&] { return server.Count<Request>() == 4; }, 60));
    EXPECT_EQ(Served().softCurrency, before + 2 * victory);
}

TEST_F(ServedTrainingTest, ItIsPaidAlsoAfterTheGameWasClosed) {
    const std::int64_t before = Served().softCurrency;
    LoseConnection(*this);
    button = "PLAY AGAINST BOTS";
    Play();
    server.StopInterfering();
    // The new start shares nothing with the old one but the server and the folder, so the result
    // must have been stored there.
    LaterStart later(server, Engine::Storage::Folder());
    EXPECT_TRUE(later.RunUntil([&] { return Served().softCurrency == before + victory; }, 60));
}

TEST_F(ServedTrainingTest, ItIsPaidAlsoWhenTheGameIsClosedBeforeItsResult) {
    const std::int64_t before = Served().softCurrency;
    // Win and not Play, because the result screen must not be dealt with before the line is cut.
    Win();
    ASSERT_TRUE(RunUntil([] { return ClientManager::Instance()->State() > ClientManager::ClientState::Playing; }));
    server.Disconnect(*player);
    player->goneAt = 1; // long ago, so that it is he who comes back
    LaterStart later(server, Engine::Storage::Folder());
    EXPECT_TRUE(later.RunUntil([&] { return Served().softCurrency == before + victory; }, 60));
}

TEST_F(ServedTrainingTest, ThePlayerHasHisFrameThere) {
    Served().avatarFrames = {{.id = Data::AvatarFrameDataId(1), .level = 3, .grade = 5}};
    Tell();
    Click(button);
    Click("IntelScreen/Play");
    ASSERT_TRUE(RunUntil([] { return ShippedMenu::Screen() == "GameScreen"; }));
    const BattleManager::Player& own = *BattleManager::Instance()->LocalCharacter()->Player;
    EXPECT_EQ(own.avatarFrameLevel, 3);
    EXPECT_EQ(own.avatarFrameGrade, 5);
}

TEST_F(OfflineTrainingTest, AllArePaidWithoutAServer) {
    // Runs one match beyond the daily number: with 3 paid ones it plays 0 to 3, which is four.
    for (int match = 0; match <= GameResultConfig::Instance().paidTrainingsPerDay; ++match)
        EXPECT_EQ(Play(), victory);
}

TEST_F(OfflineTrainingTest, TheLamplighterBringsWhatItsCardSays) {
    // Reckoned with 3 kills, as the pay itself may depend on them. The weapon's reward comes on
    // top: with a killReward of 2 that is 6 more.
    const int usual = GameResultConfig::Instance().GetTrainingCash(Data::LevelId(1), true, 3);
    const int promised = static_cast<int>(WeaponIdExtensions::GetData(Data::WeaponId(49))->killReward);
    ASSERT_GT(promised, 0);
    AccountActions& account = AccountActions::Instance();
    std::vector<AccountPreset> loadouts = account.Presets();
    // The weapon goes into every loadout, so it doesn't matter which one is active.
    for (AccountPreset& loadout : loadouts)
        loadout.primaryWeaponId = Data::WeaponId(49);
    account.UpdatePresets(0, loadouts);
    EXPECT_EQ(Play(1, 0, 3), usual + 3 * promised);
}

} // namespace
