/*
 * Plays the way from the menu through a match to its rewards and back, with a real client, a meta
 * server and battle servers in one process, joined by a network in memory. PlayUntil is the motor:
 * it moves the network, the battles and the client on together, and the other helpers wait through
 * it. Tests arrange the account on the server before Tell, act through clicks, keys or touches,
 * and change a running battle from the server's side with Newest().On. What they check is the
 * screen's texts, the client's state and the account on the server. A finished match leaves its
 * result in lastMatch, which several tests hand to a screen themselves.
 */
#include "account/Account.h"
#include "account/KitReward.h"
#include "analytics/PresetData.h"
#include "battle/BattleAfkWarden.h"
#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "battle/BattlePlayer.h"
#include "battle/BattleUIHelper.h"
#include "battle_net/MemoryNetwork.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/MappedConstants.h"
#include "characters/vehicles/MachineGun.h"
#include "characters/visual/GameCamera.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/battle/PatchData.h"
#include "content/cosmetics/HatData.h"
#include "content/heroes/HeroData.h"
#include "content/look/KitOpeningVisual.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/audio/AudioSource.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/device/Storage.h"
#include "engine/device/SystemServices.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/SceneView.h"
#include "engine/input/Input.h"
#include "engine/net/WebSocket.h"
#include "engine/scene/Scene.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/IPopups.h"
#include "meta/ServerConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchResults.h"
#include "meta/messages/SessionMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "servers/battle/Battles.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Matchmaking.h"
#include "servers/meta/operations/Results.h"
#include "session/ClientManager.h"
#include "session/GameServerConfig.h"
#include "session/ServerRespawnState.h"
#include "shop/offers/MetaOffersConfig.h"
#include "social/Friends.h"
#include "social/GroupRequests.h"
#include "ui/Films.h"
#include "ui/ServedMenus.h"
#include "ui/battle/GameInfoScreen.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/ScreenJoystick.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/battle/displays/Compass.h"
#include "ui/menu/PlayButton.h"
#include "ui/options/ControlMappingScreenTab.h"
#include "ui/options/OptionsActions.h"
#include "ui/options/OptionsScreen.h"
#include "ui/social/MatesReady.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <map>
#include <set>

using namespace Game;
using State = ClientManager::ClientState;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// A player in the menu, and battle servers on a network in memory.
struct OnlineRoadTest : ServedMenus {
    // The network is put to use before the client does anything with a battle. The listener keeps
    // the latest result in lastMatch and captures this fixture, so it must not be raised once the
    // fixture is gone.
    OnlineRoadTest() {
        network.Use();
        ClientManager::Instance()->OnMatchFinished.Add([this](const auto& match) { lastMatch = match; });
    }
    // The client's connection ends before the network does.
    ~OnlineRoadTest() override {
        // A test may end in the menu, where no connection is left to shut down. This body runs
        // before the members are destroyed, so the network still exists for the farewell.
        if (Vexnet::NetworkEnviroment::IsActive())
            Vexnet::NetworkEnviroment::Shutdown();
    }

    // Each pass delivers what is on the network, lets the battle servers work on it, then steps
    // the client; it costs one FixedDeltaTime of the seconds granted. The condition is asked
    // before each pass and once more at the end, so one that already holds costs no time, and one
    // met in the last pass still counts. As it may be asked twice in a row, it should change
    // nothing.
    template <class Condition>
    bool PlayUntil(Condition condition, double seconds) {
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime) {
            network.Advance(15);
            if (!areBattlesSilent)
                battles.Step();
            world.Step();
        }
        return condition();
    }
    // The right screen alone isn't enough: while UIManager is busy a click could still meet the
    // change of screens. The result is false when the time runs out, so callers that need the
    // screen assert it.
    bool Reach(std::string_view screen, double seconds = 30) {
        return PlayUntil([&] { return Screen() == screen && !UIManager::Instance()->IsBusy(); }, seconds);
    }
    // A condition that doesn't come true lets the whole time pass, and the result says nothing.
    void Play(double seconds) {
        PlayUntil([] { return false; }, seconds);
    }
    // Clicks at a place whatever lies there, where Click looks for a name. That is how a player
    // who presses on and on is imitated. The button goes down and up in separate stretches of
    // play, so the client sees both.
    void PressAt(Engine::Vector2 place) {
        Engine::Input::TellMouse(place);
        for (const bool isDown : {true, false}) {
            Engine::Input::TellMouseButton(0, isDown);
            Play(0.03);
        }
    }
    // The rating of 500 is what later checks compare with. It has to be set before Tell, which
    // brings the account to the client. A failed ASSERT in here leaves just this helper, and the
    // test itself goes on to its next line. The second at the end lets the match get under way.
    void StartMatch() {
        Served().rating = 500;
        Tell();
        Click("PlayButton");
        ASSERT_TRUE(Reach("GameScreen"));
        Play(1);
    }

    // The settings ask for the code that those who play have searched with.
    void Watch(std::string_view code) { EnterCode("WATCH A MATCH", code); }
    // Goes through the settings as a player would, button by button. The text is typed into
    // whatever entry has opened, and one step lets it arrive before it is confirmed. Nothing waits
    // for the answer; callers do that with Play or Reach.
    void EnterCode(std::string_view button, std::string_view code) {
        Open<UI::OptionsScreen>();
        Click("PRIVATE MATCHES");
        Click(button);
        Engine::Input::TellText(code);
        world.Step();
        Click("Confirm");
    }

    // Both as a squad, with the same code.
    void EnterWithSquadMate(ServedGuest& mate) {
        // The mate joins the squad first, then enters the code, and the player enters it last. The
        // same lambda serves both, as ClientManager::Instance() is asked for anew in each call and
        // mate.On runs it for the mate.
        const auto enter = [] {
            ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls");
        };
        mate.JoinSquadOf(*this);
        mate.On(enter);
        enter();
    }

    // On the server somebody of the other team falls to the player, or the player to him, whose name is returned.
    std::string Duel(bool isWon) {
        // Decides a fight without shooting. It waits until the player lives, then works on the
        // server's battle, from where the outcome reaches the client as any other would. If he
        // doesn't come back within 20 seconds, the search for him below has nobody to find.
        PlayUntil([] { return BattleManager::Instance()->IsLocalPlayerAlive(); }, 20); // a bot may have been quicker
        return battles.Newest().On([&, own = Account::Instance().PlayerId()](BattleManager* battle) {
            std::vector<Character*> fighters;
            // Those already fallen and avatars that nobody steers are left out, so the duel takes
            // place between two who are really on the field.
            std::ranges::copy_if(battle->Characters(), std::back_inserter(fighters), [](const Character* character) {
                return character->battleLogic->sync.isActiveAvatar && !character->Health()->IsDead;
            });
            // Both searches are dereferenced at once. The duel thus needs the player and somebody
            // of another team among the fighters.
            Character& player = **std::ranges::find_if(
                fighters, [&](const Character* character) { return character->battleLogic->playerId == own; });
            // With isWon the enemy's health becomes 0 and the player is named as the cause;
            // without it the two change places. The enemy's name is returned in both cases, so
            // after a lost duel it is the killer's. The pistol is the weapon that kills are booked
            // under.
            Character& enemy = **std::ranges::find_if(
                fighters, [&](const Character* character) { return character->Team() != player.Team(); });
            (isWon ? enemy : player).Health()->SetValue(0, {isWon ? &player : &enemy, DamageType::Pistol});
            return enemy.battleLogic->Name;
        });
    }

    // Declared before the battles, whose constructor takes this network's Choice(). Members are
    // built in the order they stand in and destroyed in reverse, so the battles go first.
    MemoryNetwork network{7};
    Battles battles{server, network.Choice()};
    // Its matchId stays empty until a first match has finished, which some tests use to wait for a
    // result.
    Meta::MatchDoneEvent lastMatch;
    // While true, PlayUntil leaves out the battle servers, but the network and the client go on.
    // To the client that looks like a server that has fallen silent.
    bool areBattlesSilent = false;
};

struct OfferedLevelTest : OnlineRoadTest, testing::WithParamInterface<int> {};

// What the player brings into a match and how it ends for him. The fields are filled by position,
// so a case that sets isOwed has to spell out isNewLevel before it.
struct Evening {
    const char* kind;
    std::uint32_t matches, rating; // before it
    bool isWon;
    std::optional<std::size_t> winningCircles;
    bool isNewLevel = false;
    bool isOwed = false; // rewards of the road and the daily one from before it
};

struct HasteTest : OnlineRoadTest, testing::WithParamInterface<Evening> {
    // The name of the button there that leads on; empty without one.
    static std::string LeadsOn(Engine::Vector2 place) {
        // Takes the topmost thing under the place and climbs from it to whatever handles a click,
        // as a real press would. Where nothing is hit, or nothing there takes clicks, the name
        // stays empty.
        const auto hits = Engine::EventSystem::RaycastAll(place);
        const auto* target =
            hits.empty()
                ? nullptr
                : Engine::EventSystem::FindHandler<Engine::IPointerClickHandler>(&hits.front()->GetSceneObject());
        // Many buttons are an object called "Button" within a named one, so the parent's name
        // tells what it does. The button of SpinAgain thus gives "SpinAgain", which doesn't lead
        // on and comes back as an empty name.
        const std::string name = !target                    ? ""
                                 : target->name == "Button" ? target->GetTransform().GetParent()->GetSceneObject().name
                                                            : target->name;
        return name == "Continue" || name == "Claim" || name.starts_with("Skip") ? name : "";
    }
};

// How far he has come by then.
struct LostResultTest : OnlineRoadTest, testing::WithParamInterface<const char*> {};

} // namespace

// One evening from end to end: search, countdown, match, table, rating, wheels, crate, results and
// menu. The order of the checks follows the order of the screens, and what was prepared on the
// account at the start is looked for at its end.
TEST_F(OnlineRoadTest, FromTheQueueThroughTheMatchToItsRewards) {
    // The 4 seconds come back as the estimate "00:04" on the search screen. The one winning circle
    // gives the one crate that opens after the wheels.
    server.searchSeconds = 4;
    server.winningCircles = 1;
    Served().activePiggyBank = {.id = Data::PiggyBankId(18), .progress = 4000, .timestamp = 4'000'000'000};
    constexpr int withEachHero = 110; // also where the loadout has another weapon than a match gives
    Served().quests = {{.id = withEachHero}};
    Served().presets.front().primaryWeaponId = Data::WeaponId(2);
    Tell();
    Click("PlayButton");
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    EXPECT_THAT(Texts(), Contains("00:04")) << "the estimate";

    ASSERT_TRUE(Reach("GameInfoScreen"));
    EXPECT_THAT(Texts("Allies"), Contains(Account::Instance().Name()));
    EXPECT_THAT(Texts("Enemies"), Not(Contains(Account::Instance().Name())));
    ASSERT_TRUE(PlayUntil([&] { return ClientManager::Instance()->State() == State::GameStartCountdown; }, 30));
    Settle();
    EXPECT_THAT(Texts("Status"), Contains(HasSubstr("START IN")));

    ASSERT_TRUE(Reach("GameScreen"));
    Play(1);
    // Three times on and then done makes four pages. They lie over the battle and have to be gone
    // before anything else is pressed.
    for (int page = 0; page < 3; ++page) // over his first match
        Click("TutorialPopup/Next");
    Click("TutorialPopup/Done");
    EXPECT_EQ(Popup(), "");
    // Two eliminations with the pistol. They come back twice below: as a progress of 2 in the
    // quest and as 2 kills of weapon class 1 in the profile.
    Duel(true);
    Duel(true);
    Play(0.5);
    Settle();
    // A sound that repeats is started just before the battle ends, and its source is kept. Once
    // the result is shown the source must have stopped, though nobody told it to.
    auto& beam = *Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/sounds/weapons/LaserLoop"))
                      .GetComponent<Utils::AudioClipPlayer>();
    const Utils::AudioManager::Source* hum = beam.Play();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([&] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    Play(2);
    EXPECT_FALSE(hum->clip->IsPlaying()) << "behind the table nothing moves any more";
    EXPECT_THAT(Texts("GameScreen/Result"), IsEmpty()) << "the table has a title of its own";
    Press(Engine::GamepadButton::East);

    // The rating moves on, then the way goes on, too.
    ASSERT_TRUE(Reach("RatingTablesScreen"));
    // The page is left only when more than two texts stand on it, so the click meets a page that
    // has been filled.
    ASSERT_TRUE(PlayUntil([] { return Texts("Match").size() > 2; }, 20));
    Play(0.5);
    Click("Match/Continue");

    // Stands in for the device's advertisements and answers at once that one was watched. It is
    // put in place before the wheels' screen opens, where the second spin is paid for with one.
    struct Advertisements : Engine::SystemServices {
        bool HasAdvertisements() const override { return true; }
        void ShowAdvertisement(const std::string&, const Engine::Action<Engine::AdvertisementAnswer>& answer) override {
            answer(Engine::AdvertisementAnswer::Watched);
        }
    };
    Engine::SystemServices::Use(std::make_unique<Advertisements>());

    ASSERT_TRUE(Reach("FakeGameResultScreen"));
    ASSERT_TRUE(Reach("KitOpeningScreen", 20));
    EXPECT_THAT(Texts("Occasion"), Contains(HasSubstr("crate 1")));
    SeeRewards();
    ASSERT_TRUE(Reach("FakeGameResultScreen"));
    // The wheels' page appears twice: before the crate opens and after it has closed. Its button
    // to go on comes only when the wheels are done, so the checks below wait for that.
    EXPECT_TRUE(PlayUntil([] { return !Texts("FakeGameResultScreen/Continue").empty(); }, 20));
    EXPECT_THAT(Texts("ClubPass"), Contains("+15.00%")) << "what would help the wheel that failed";
    EXPECT_THAT(Texts("Energy/Timer"), Contains(HasSubstr("3h 59m"))) << "until the spin that won comes back";
    // The server's number and the shown one are checked apart. The pattern takes a text such as
    // "4,350/9,000": a first digit from 4 to 8, the comma, three more characters, then the whole.
    EXPECT_GT(Served().activePiggyBank->progress, 4000) << "what the badges were worth";
    EXPECT_THAT(Texts("PiggyBank"), Contains(testing::MatchesRegex("[4-8],.../9,000")));
    Settle();
    // The answer of the advertisement is immediate, so a second later the server has counted one
    // claimed reward. After the extra spin the offer has to be gone, however often he would like
    // it.
    Click("SpinAgain/Button");
    Play(1);
    EXPECT_EQ(Served().claimedVideoAdsRewards, 1);
    const auto isDone = [] {
        return !Texts("FakeGameResultScreen/Continue").empty();
    };
    EXPECT_TRUE(PlayUntil(isDone, 60)) << "the prizes go by themselves";
    EXPECT_THAT(Texts("SpinAgain"), IsEmpty()) << "once for a match";
    Click("FakeGameResultScreen/Continue");

    ASSERT_TRUE(Reach("GameResultScreen"));
    Play(1);
    // Whether an event introduces itself depends on what is on, so its popup is closed only if it
    // is there.
    if (Popup() == "LanternNightWelcome") // the event that is on introduces itself after a match
        Click("LanternNightWelcome/Close");
    EXPECT_THAT(Texts("GameResultScreen/Quests"), Not(IsEmpty())) << "quests that the match brought forward";
    EXPECT_EQ(Account::Instance().GetQuest(withEachHero).progress, 2);
    EXPECT_THAT(Texts("Leaders"), Contains("Best Player")) << "the table came before the rewards";
    Click("Leaders/First"); // wherever on it
    Play(0.5);
    EXPECT_THAT(Texts("GameResultScreen"), Contains("Upgrades 0 / 6")) << "nothing was bought for the grenade";
    Click("Equipment/Back");
    Click("Tabs/Leaders");
    Play(0.5);
    Click("Leaders/First");
    Play(0.5);
    // From here a gamepad is used. Going down and then selecting something in the quests takes the
    // frame away from the pages; East must bring it back to the button that leads on.
    Engine::Input::TellGamepad(1, "Pad");
    Press(Engine::GamepadButton::DpadDown);
    const Engine::Transform& quests = *UIManager::Instance()->CurrentScreen()->GetTransform().Find("Quests");
    quests.GetSceneObject().GetComponentInChildren<Engine::Selectable>()->Select(); // it stands below both pages
    Press(Engine::GamepadButton::East);                                             // back to them
    Play(0.5);
    EXPECT_EQ(Engine::EventSystem::Current()->Selected()->name, "Continue");
    Click("ResultTable/Continue");
    ASSERT_TRUE(Reach("StartScreen"));
    EXPECT_EQ(ClientManager::Instance()->State(), State::Idle);
    EXPECT_EQ(Account::Instance().GetWeaponKills(Data::WeaponClass(1)), 2) << "with the pistol, for the profile";
    EXPECT_THAT(world.Errors(), IsEmpty());
}

// Whoever presses whatever leads on as soon as it is there.
TEST_P(HasteTest, IsSoonBackInTheMenuAndStartsNothingByAccident) {
    // Counts how many presses lie between the end of a match and a quiet menu. Each round presses
    // what leads on as soon as it appears, and the count covers the screens and the popups of the
    // menu alike.
    const auto& [kind, matches, rating, won, circles, isNewLevel, isOwed] = GetParam();
    server.winningCircles = circles;
    Served().matchesCount = matches;
    // A first match begins at 0, whatever isNewLevel says. For a new level the experience stands
    // one point below what GetExperience(12) asks, so whatever the match brings is enough to reach
    // it.
    Served().experience = matches == 0 ? 0
                          : isNewLevel ? PlayerProgressionConfig::Instance().GetExperience(12) - 1
                                       : 20'000;
    Served().offers.push_back({.offerId = Data::OfferId(3), .timeout = 86'400});
    Served().secondsUntilDailyReward = isOwed ? 0 : 86'400;
    Served().rating = rating;
    // With everything claimed up to his rating, nothing is due from the road; 0 leaves all that
    // lies below the rating still to be claimed. The daily reward is treated likewise: due now, or
    // in 86,400 seconds.
    Served().maxClaimedRatingReward = static_cast<std::uint16_t>(isOwed ? 0 : rating);
    Tell();
    Click("PlayButton");
    ASSERT_TRUE(Reach("GameScreen"));
    Play(1);
    Duel(won);
    Play(1);
    battles.Newest().On([own = Account::Instance().PlayerId(), won](BattleManager* battle) {
        const auto& players = battle->GetPlayers();
        const auto player = std::ranges::find_if(players, [&](const auto& other) { return other->id == own; });
        // GANG wins if the player is of it and shall win, or is of the other team and shall lose.
        // For a SWAT player who loses, false == false is true, and GANG wins; if he shall win,
        // false == true gives the victory to SWAT.
        battle->FinishBattle(((*player)->teamId == TeamId::GANG) == won ? TeamId::GANG : TeamId::SWAT);
    });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    std::string pressed;
    int presses = 0;
    Engine::Vector2 last;
    // Each round waits up to 0.4 seconds for the menu and then presses at most once. The 300
    // rounds are a limit for the case that nothing leads on any more; the assertion behind the
    // loop then names what was pressed so far.
    for (int i = 0; i < 300 && !Reach("StartScreen", 0.4); ++i) {
        if (Popup() == "LanternNightWelcome") // once in an event
            Click("LanternNightWelcome/Close");
        if (Screen() == "FakeGameResultScreen" && Texts("FakeGameResultScreen/Continue").empty())
            EXPECT_THAT(Texts("FakeGameResultScreen"), Not(Contains("Have a look"))) << "there is more to come";
        // The places where a button to go on may stand. The first that has one is pressed and the
        // others wait for the next round, so one round can't count two presses.
        for (const Engine::Vector2 place : {Engine::Vector2{1080, 82}, {750, 82}, {640, 84}})
            if (const std::string page = Screen(), name = LeadsOn(place); !name.empty()) {
                pressed += page + "/" + name + " ";
                ++presses;
                Play(0.3); // nobody presses sooner
                PressAt(last = place);
                break;
            }
    }
    ASSERT_EQ(Screen(), "StartScreen") << pressed;
    // The place of the last press is pressed six times more, now over the menu. The state must
    // still be Idle afterwards, so nothing that lies there may start a match.
    for (int i = 0; i < 6; ++i) { // he goes on as if there were one page more
        PressAt(last);
        Play(0.3);
    }
    EXPECT_EQ(ClientManager::Instance()->State(), State::Idle);
    LetPopupsCome();
    // What opens by itself in the menu is closed with Escape and counts as a press, too. The bound
    // of 9 ends the loop if popups keep coming, and the limit of 6 then fails with the list of
    // them.
    while (PlayUntil([] { return !Popup().empty(); }, 6) && presses < 9) { // and whatever speaks by itself there
        pressed += Popup();
        ++presses;
        Press(Engine::Key::Escape);
    }
    EXPECT_LE(presses, 6) << pressed;
}

INSTANTIATE_TEST_SUITE_P(, HasteTest,
                         testing::Values(Evening{"FirstMatch", 0, 0, true, std::nullopt},
                                         Evening{"OneCrate", 30, 500, true, 0}, Evening{"AllCrates", 30, 500, true, 2},
                                         Evening{"AllCratesAndANewLevel", 30, 500, true, 2, true},
                                         Evening{"OlderRewards", 30, 500, true, 0, false, true},
                                         Evening{"OlderRewardsAndAllCrates", 30, 500, true, 2, true, true}),
                         [](const auto& info) { return std::string(info.param.kind); });

// From the rewards of the last one.
TEST_F(OnlineRoadTest, WhoPlaysAgainGoesStraightIntoTheNextMatch) {
    // Two winning circles stand for two crates. The claimed reward of 1000 lies above the rating
    // of 500, so no reward of the road comes between the screens that are expected here.
    server.winningCircles = 2;
    Served().maxClaimedRatingReward = 1000;
    StartMatch();
    const std::string first = server.Matches().back().info.matchId;
    Duel(true);
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    Play(2);
    Click("MatchTable/Continue");
    ASSERT_TRUE(Reach("RatingTablesScreen"));
    // Having skipped, he gets his crates together under "2 crates", where the long test above
    // opens its crate under a number of its own.
    Click("Match/Skip");
    ASSERT_TRUE(Reach("KitOpeningScreen"));
    EXPECT_THAT(Texts("Occasion"), Contains("For your match: 2 crates"));
    ASSERT_TRUE(Reach("FakeGameResultScreen")); // it closes by itself
    ASSERT_TRUE(PlayUntil([] { return !Texts("FakeGameResultScreen/PlayAgain").empty(); }, 20));
    // A page of crates closes by itself, but this one must still be there after 20 seconds without
    // a press.
    Play(20);
    EXPECT_EQ(Screen(), "FakeGameResultScreen") << "he reads what it has brought";
    Click("FakeGameResultScreen/PlayAgain");
    ASSERT_TRUE(Reach("GameScreen"));
    // The same screen would also appear on a return to the old match. Only another id proves that
    // a new one was arranged.
    EXPECT_NE(server.Matches().back().info.matchId, first);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, WhoPressesPlayTwiceIsntAskedWhetherHeWantsToStop) {
    server.searchSeconds = 30;
    // The same place holds the play button in the menu and the way out of the search. The second
    // press comes at once and must be ignored; the third, a second later, is meant and asks.
    // Return then must not choose the button that stops the search.
    constexpr Engine::Vector2 play{1100, 75};
    PressAt(play);
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    PressAt(play);
    Play(1);
    EXPECT_EQ(Dialog(), "");
    PressAt(play);
    Play(0.5);
    EXPECT_EQ(Dialog(), "Stop searching for a match?");
    EXPECT_THAT(Texts("Buttons"), testing::UnorderedElementsAre("Stop", "Cancel"));
    Press(Engine::Key::Return);
    Play(1);
    EXPECT_EQ(Screen(), "MatchmakingScreen") << "nobody stops it by pressing on and on";
}

// The code is entered before a match with it exists, twice. The first time he gives up waiting and
// the match must not fetch him; the second time it must.
TEST_F(OnlineRoadTest, WhoEntersAMatchsCodeEarlyWatchesItAsSoonAsItBegins) {
    const auto enter = [this] {
        Watch("harbour");
        Play(1);
    };
    const auto begin = [this] {
        // A search is written straight into a player on the server. Nobody plays as him; the match
        // with that code begins all the same and can be watched.
        server.AddPlayer("Sam").search = ServedPlayer::Search{.type = Meta::MatchType::Custom, .secret = "harbour"};
        Play(5);
    };
    enter();
    Click("Body/Buttons/Ok"); // he doesn't want to any more
    begin();
    EXPECT_EQ(Screen(), "OptionsScreen");
    // Without this, the second entry would find the match of the first round and have nothing to
    // wait for.
    server.Matches().clear();

    enter();
    EXPECT_EQ(Screen(), "OptionsScreen") << "the first one is over";
    // Another message covers the one about waiting. When it is closed, the first has to come back,
    // or he would wait without knowing it and couldn't give up.
    Popups().ShowDialogMessage("Other news");
    Settle();
    Click("Body/Buttons/Ok");
    Play(0.5);
    EXPECT_THAT(Dialog(), HasSubstr("Waiting for the match"));
    begin();
    EXPECT_TRUE(Reach("GameScreen"));
    EXPECT_TRUE(LocalSettings::Instance().IsSpectator);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, AMatchThatBeginsWhileTheLineIsBrokenIsWatchedAfterwards) {
    Watch("harbour");
    Play(1);
    // Four lost logins keep the client away long enough for the match to begin meanwhile. That he
    // isn't logged in then is checked below, so the later return is really one after the break.
    for (int i = 0; i < 4; ++i)
        server.Drop<Meta::AuthRequest>();
    server.Disconnect(*player);
    server.AddPlayer("Sam").search = ServedPlayer::Search{.type = Meta::MatchType::Custom, .secret = "harbour"};
    ASSERT_TRUE(PlayUntil([&] { return !server.Matches().empty(); }, 10));
    EXPECT_FALSE(Meta::ServerConnection::Instance()->IsAuthed());
    EXPECT_TRUE(Reach("GameScreen", 60)) << Dialog();
}

TEST_F(OnlineRoadTest, WhatIsGivenDuringTheSearchIsOpenedAfterIt) {
    server.searchSeconds = 60;
    Click("PlayButton");
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    Meta::KitReward cash;
    cash.type = Meta::KitRewardType::SoftCurrency;
    cash.amount = 500;
    // The crate is asked for while the search is on, and the screen of the search must stay. It is
    // the cancelling, confirmed in the dialog, that lets the crate open; nothing asks for it a
    // second time.
    UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), KitRewardExtensions::Convert({cash}), {});
    Play(2);
    EXPECT_EQ(Screen(), "MatchmakingScreen") << "where he can stop it";
    Click("MatchmakingScreen/Cancel");
    Click("DialogMessage/Confirm");
    EXPECT_TRUE(Reach("KitOpeningScreen"));
}

TEST_F(OnlineRoadTest, NoSquadBeginsWithoutWhoeverWatchesAnotherMatch) {
    ServedGuest wren(*this);
    // What stands in wren.On runs for the guest, who invites; outside it the player himself
    // accepts. Both sides settle between the two, since the invitation goes through the server.
    wren.On([&] { GroupRequests::Instance().SendGroupInvite(player->account.playerId, Meta::GroupType::Default); });
    Settle();
    GroupRequests::Instance().RespondToGroupInvite(wren.player->groupId, true);
    Settle();
    Click("PlayButton");
    // In a squad the play button says that he is ready, but starts no search while his mate isn't.
    EXPECT_TRUE(Group::Instance().LocalPlayerInfo().isReady);

    server.AddPlayer("Sam").search = ServedPlayer::Search{.type = Meta::MatchType::Custom, .secret = "owls"};
    ASSERT_TRUE(PlayUntil([&] { return !server.Matches().empty(); }, 10));
    Watch("owls");
    ASSERT_TRUE(Reach("GameScreen"));
    // Though the player had said that he was ready, watching another match takes that back: the
    // guest's attempt is refused with "not ready yet". The guest then says that he is ready
    // himself, which is what the player reads in the battle.
    wren.On([&] {
        ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Rating, {});
        wren.Settle();
        EXPECT_THAT(Dialog(), HasSubstr("not ready yet"));
        GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus();
    });
    Play(2);
    EXPECT_THAT(Texts("ReadyMatesInBattle"), Contains(HasSubstr(wren.player->account.name)));
    Shoot();
    // Accepting leads out of the watched match without a detour through the menu. The search
    // begins at once, as now both are ready.
    Click("Notifications/Sign");
    Click("MatesReady/Accept");
    EXPECT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::SearchingMatch; }, 5));
    EXPECT_TRUE(Reach("MatchmakingScreen"));
}

TEST_F(OnlineRoadTest, WhoWatchesAMatchWithAGamepadCanAcceptAnInvitation) {
    ServedGuest wren(*this);
    server.AddPlayer("Sam").search = ServedPlayer::Search{.type = Meta::MatchType::Custom, .secret = "owls"};
    ASSERT_TRUE(PlayUntil([&] { return !server.Matches().empty(); }, 10));
    Watch("owls");
    ASSERT_TRUE(Reach("GameScreen"));
    Engine::Input::TellGamepad(1, "Pad");
    wren.On([&] { GroupRequests::Instance().SendGroupInvite(player->account.playerId, Meta::GroupType::Default); });
    Play(3);
    // Down takes the frame to the invitation and South accepts it. Both must reach the
    // notification, though the buttons also belong to the match that is being watched.
    for (const auto button : {Engine::GamepadButton::DpadDown, Engine::GamepadButton::South}) {
        Press(button);
        Play(1);
    }
    EXPECT_TRUE(Group::Instance().IsGroupActive());
}

TEST_F(OnlineRoadTest, WhoHasLeftAMatchIsAskedToBeReadyOnceItIsGivenUp) {
    StartMatch();
    Press(Engine::Key::Escape);
    Click("Leave");
    ASSERT_TRUE(Reach("StartScreen"));
    ServedGuest wren(*this);
    wren.On([&] { GroupRequests::Instance().SendGroupInvite(player->account.playerId, Meta::GroupType::Default); });
    Settle();
    GroupRequests::Instance().RespondToGroupInvite(wren.player->groupId, true);
    Settle();
    // Away from the start screen a mate's readiness would be told by a sign. While a left match
    // still waits for him, that sign must not appear.
    Click("LOADOUT");
    wren.On([&] {
        wren.Settle();
        GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus();
        wren.Settle();
    });
    Play(2);
    EXPECT_THAT(Texts(), Not(Contains(HasSubstr(wren.player->account.name)))) << "it would lead into his match";
    // Gives the match up at the server without any dialog. The mate does nothing further, so the
    // sign that appears now comes from what he had said before.
    Meta::ServerConnection::Ask(Meta::StopMatchmakingRequest(), [](const auto&) {}, [] {});
    Play(2);
    EXPECT_THAT(Texts("ReadyMates"), Contains(HasSubstr(wren.player->account.name)));
}

TEST_F(OnlineRoadTest, WhoWatchesAnotherMatchCanStillReturnToHis) {
    // Leaves a match and checks that his own still awaits him. It is used after his own match and
    // after the watched one, where the state has to fall back to IdleDuringMatch rather than to
    // Idle.
    const auto leave = [this] {
        Press(Engine::Key::Escape);
        Click("Leave");
        ASSERT_TRUE(Reach("StartScreen"));
        EXPECT_EQ(ClientManager::Instance()->State(), State::IdleDuringMatch);
        EXPECT_THAT(Texts("Play"), Contains("RECONNECT"));
    };
    StartMatch();
    leave();
    Watch("harbour");
    Click("Body/Buttons/Ok"); // he doesn't want to any more
    EXPECT_EQ(ClientManager::Instance()->State(), State::IdleDuringMatch);

    server.AddPlayer("Sam").search = ServedPlayer::Search{.type = Meta::MatchType::Custom, .secret = "owls"};
    ASSERT_TRUE(PlayUntil([&] { return server.Matches().size() > 1; }, 10));
    Watch("owls");
    ASSERT_TRUE(Reach("GameScreen"));
    Play(1);
    leave();
    // The request is held back, so the dialog about it has time to be seen. Once the server stops
    // interfering the same request goes through, without a second click.
    server.Stall<Meta::StartMatchmakingRequest>();
    Click("PlayButton/Main");
    EXPECT_EQ(Dialog(), "Starting the search…");
    server.StopInterfering();
    ASSERT_TRUE(Reach("GameScreen"));
    // A watcher has no character of his own, so this tells a return to his match from watching it.
    EXPECT_TRUE(BattleManager::Instance()->LocalCharacter());
}

TEST_F(OnlineRoadTest, TheOwnFinishIsOnTheWeaponThatAMatchGives) {
    // The skin is owned by the class of the weapon but worn by the weapon itself, so both are
    // written on the server. StartMatch tells the client of them. In the match the finish is
    // recognised by the texture among the renderer's properties.
    Served().weaponSkins.push_back(
        {WeaponIdExtensions::GetData(Data::WeaponId(1))->classType, {.id = 1, .isUnlocked = true}});
    Goods::Weapon(Served(), Data::WeaponId(1)).skinId = Data::WeaponSkinId(1);
    StartMatch();
    const AbstractWeapon& weapon = *BattleManager::Instance()->LocalCharacter()->weapon->ActiveWeapon();
    const auto* model = weapon.GetSceneObject().GetComponentInChildren<Engine::Renderer>();
    EXPECT_TRUE(model->CurrentProperties().GetTexture("_SkinTex"));
}

TEST_F(OnlineRoadTest, TheFallenSeeWhoDidItAndChooseHowToComeBack) {
    StartMatch();
    // The bots get one and the same hero in their active presets, and the changed state is sent to
    // the clients. Otherwise the heroes that he could change to might be taken.
    battles.Newest().On([](BattleManager* battle) { // so that not all others are taken
        for (const auto& player : battle->GetPlayers())
            if (player->isBot)
                player->presets[static_cast<std::size_t>(player->activePreset)].hero.id = Data::HeroId(6);
        ServerRespawnState::SendUpdateRespawnStateForAll();
    });
    const std::string killer = Duel(false);
    Play(1.5);
    EXPECT_THAT(Texts("Respawn/Killer"), Contains(killer));
    EXPECT_THAT(Texts("Respawn/Killer"), Contains(HasSubstr("</color> Level 2"))) << "the hero, as the menu counts it";
    const Data::HeroId before = BattleManager::Instance()->LocalCharacter()->battleLogic->spawnData.hero.id;
    // While he is awaited, a choice would come too late and count for his next life.
    float& left = BattleManager::Instance()->BattleUIHelper().SelectPresetTime;
    // The time for choosing is set to 0 and put back after one press. The variable is a reference
    // into the battle's helper, so the second assignment opens the choice again for all that
    // follows.
    const float time = std::exchange(left, 0.0f);
    Press(Engine::Key::RightArrow);
    Play(0.3);
    left = time;
    // Nor does he choose what he doesn't see.
    Switches::BattleSigns.Set(false);
    for (int i = 0; i < 3; ++i) {
        Press(Engine::Key::RightArrow);
        Play(0.1);
    }
    EXPECT_EQ(ClientRespawnState::GetLocalPlayerHero(), before);
    Switches::BattleSigns.Set(true);
    // A press may land on a hero he can't have, so up to four are tried, and the loop ends as soon
    // as the choice differs from the hero he fell with.
    for (int i = 0; i < 4 && ClientRespawnState::GetLocalPlayerHero() == before; ++i) { // until something happens
        Press(Engine::Key::RightArrow);
        Play(0.1);
    }
    ASSERT_TRUE(PlayUntil([] { return BattleManager::Instance()->IsLocalPlayerAlive(); }, 20));
    EXPECT_NE(BattleManager::Instance()->LocalCharacter()->battleLogic->spawnData.hero.id, before);
    Play(0.5);
    // Two lives, one with each preset, and each of them is counted as one start.
    for (const int preset : {0, 1})
        EXPECT_EQ(Utils::Analitycs::PresetData::StatsOf(preset).starts, 1);
    EXPECT_THAT(Texts("GameScreen"), Not(Contains(HasSubstr("RESPAWN IN"))));

    // A loss of the connection doesn't take the choice back.
    battles.Newest().DropPlayers();
    ASSERT_TRUE(Reach("GameInfoScreen"));
    ASSERT_TRUE(Reach("GameScreen"));
    Play(0.5);
    battles.Newest().On([own = Account::Instance().PlayerId()](BattleManager* battle) {
        const auto& players = battle->GetPlayers();
        EXPECT_EQ((*std::ranges::find(players, own, [](const auto& player) { return player->id; }))->activePreset, 1);
    });
    EXPECT_EQ(Account::Instance().ActivePreset(), 1) << "whom he equips in the menu";

    // Walking with an arrow before he falls turns the arrows into keys for walking. The press of
    // the right arrow in the next respawn then must leave the preset alone.
    Engine::Input::TellKey(Engine::Key::UpArrow, true);
    Play(0.5);
    Engine::Input::TellKey(Engine::Key::UpArrow, false);
    Duel(false);
    Play(3);
    Press(Engine::Key::RightArrow);
    Play(0.3);
    EXPECT_EQ(Account::Instance().ActivePreset(), 1) << "who walks with the arrows presses them before he is back";

    Engine::Input::TellGamepad(1, "Pad");
    Play(1.5);
    // The same rule for a gamepad: the button that would choose is given to the dash. It goes down
    // for even i and up for odd i, ten presses within two seconds, and the preset must stay at 1.
    UI::KeyboardMouseInputMapper::MapOf(Engine::ControllerType::Gamepad)
        ->elements.push_back({MappedConstants::Action::Dash, "D-Pad Right"});
    Duel(false);
    for (int i = 0; i < 20; ++i) {
        Engine::Input::TellButton(Engine::GamepadButton::DpadRight, i % 2 == 0);
        Play(0.1);
    }
    EXPECT_EQ(Account::Instance().ActivePreset(), 1) << "he still dashes";
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, AHeroCanBeChosenAsSoonAsHeIsSeen) {
    Served().rating = 500;
    Tell();
    Click("PlayButton");
    ASSERT_TRUE(Reach("GameInfoScreen"));
    const auto& row = *Engine::Scenes::FindObject<UI::GameInfoScreen>()
                           ->GetSceneObject()
                           .GetComponentInChildren<UI::LoadoutPresetsGroup>(true);
    const int first = row.SelectedIndex();
    // world.Step moves the client alone, without the network and the battle servers. So the keys
    // are tried while the match comes no nearer.
    for (const bool isDown : {true, false}) {
        Engine::Input::TellKey(Engine::Key::RightArrow, isDown);
        world.Step();
    }
    const int second = row.SelectedIndex();
    EXPECT_NE(second, first);
    auto& keys = UI::KeyboardMouseInputMapper::MapOf(Engine::ControllerType::Keyboard)->elements;
    // The right arrow is now bound to walking, and put first in the list. Of the two keys tried,
    // the arrow must leave the selection as it is, while PageDown must still change it.
    keys.insert(keys.begin(), {MappedConstants::Action::StrafeRight, "Right"});
    for (const auto& [key, isMeant] : {std::pair(Engine::Key::RightArrow, false), {Engine::Key::PageDown, true}}) {
        for (const bool isDown : {true, false}) {
            Engine::Input::TellKey(key, isDown);
            world.Step();
        }
        EXPECT_EQ(row.SelectedIndex() != second, isMeant) << "he already walks with the arrows";
    }
    // Looks for a hero who is free and not the one already chosen, as pressing that one would
    // prove nothing.
    const auto wanted = std::ranges::find_if(row.Presets(), [&](const UI::LoadoutPreset* preset) {
        return !preset->IsLocked() && preset->Index() != row.SelectedIndex();
    });
    ASSERT_NE(wanted, row.Presets().end());
    const int index = (*wanted)->Index();
    const Data::HeroId hero = (*wanted)->GetInfo();
    // He is connected as a client but the match is still being prepared. A choice made now must
    // show in the row at once and still hold when he is on the field.
    ASSERT_TRUE(PlayUntil([] { return Vexnet::NetworkEnviroment::IsClient(); }, 10));
    EXPECT_EQ(ClientManager::Instance()->State(), State::PreparingMatch) << "no server would confirm him yet";
    (*wanted)->GetSceneObject().GetComponentInChildren<Engine::Button>(true)->onClick.Raise();
    EXPECT_EQ(row.SelectedIndex(), index);
    ASSERT_TRUE(Reach("GameScreen"));
    Play(1);
    EXPECT_EQ(BattleManager::Instance()->LocalCharacter()->battleLogic->spawnData.hero.id, hero);
}

TEST_F(OnlineRoadTest, NobodyHearsInTheMatchThatItIsAboutToBegin) {
    Click("PlayButton");
    ClientManager& session = *ClientManager::Instance();
    // Waits for the last tenth of a second of the countdown: with a duration of 5 seconds, the
    // condition holds once more than 4.9 have passed. The dialog opened then is still there when
    // the match begins, and has to go by itself.
    ASSERT_TRUE(PlayUntil(
        [&] {
            return session.State() == State::GameStartCountdown &&
                   Engine::Time::UtcNow() >
                       session.GameStartCountdownReceivedTime + session.GameStartCountdownDuration - 0.1;
        },
        30));
    for (const bool isDown : {true, false}) {
        Engine::Input::TellKey(Engine::Key::Escape, isDown);
        world.Step();
    }
    EXPECT_THAT(Dialog(), HasSubstr("about to begin"));
    ASSERT_TRUE(Reach("GameScreen"));
    Play(0.5);
    EXPECT_EQ(Dialog(), "");
}

TEST_F(OnlineRoadTest, OneThumbChoosesAHeroWhileTheOtherWaitsForTheBattle) {
    Engine::Device::Info().platform = Engine::Platform::Android;
    Click("PlayButton");
    ASSERT_TRUE(Reach("GameInfoScreen"));
    Play(1);
    const auto& row = *Engine::Scenes::FindObject<UI::GameInfoScreen>()
                           ->GetSceneObject()
                           .GetComponentInChildren<UI::LoadoutPresetsGroup>(true);
    const auto wanted = std::ranges::find_if(row.Presets(), [&](const UI::LoadoutPreset* preset) {
        return !preset->IsLocked() && preset->Index() != row.SelectedIndex();
    });
    ASSERT_NE(wanted, row.Presets().end());
    // A touch needs a place on the screen, so the middle of the card's rectangle is turned from
    // the card's own coordinates into the world's.
    const auto& card = *(*wanted)->GetSceneObject().GetComponentInChildren<Engine::Button>(true);
    const Engine::Vector2 middle = card.GetComponent<Engine::RectTransform>()->GetRect().Center();
    const Engine::Vector3 place = card.GetTransform().TransformPoint({middle.x, middle.y, 0});
    // The first finger goes down and isn't lifted; the second goes down and up on the card. The
    // card must take the second one's tap although another touch is under way.
    for (const auto& [finger, x, y, phase] : {std::tuple(1, 190.0f, 180.0f, Engine::TouchPhase::Began),
                                              {2, place.x, place.y, Engine::TouchPhase::Began},
                                              {2, place.x, place.y, Engine::TouchPhase::Ended}}) {
        Engine::Input::TellTouch(finger, {x, y}, phase);
        Play(0.1);
    }
    EXPECT_EQ(row.SelectedIndex(), (*wanted)->Index());
}

TEST_F(OnlineRoadTest, WhoLosesTheServerIsToldAndCanGoBack) {
    StartMatch();
    // The battle server falls silent without closing anything, so the client has to notice by
    // itself that nothing comes any more. Up to 60 seconds are granted for that.
    areBattlesSilent = true;
    ASSERT_TRUE(Reach("StartScreen", 60));
    EXPECT_EQ(Dialog(), "Can’t connect to the match.");
    Click("Body/Buttons/Ok");
    areBattlesSilent = false;
    Settle();
    EXPECT_THAT(Texts("PlayButton"), testing::IsSupersetOf({"RECONNECT", "Team Deathmatch"}));
    // A battle against bots in between must neither use up nor forget the match that he can return
    // to. The offer to reconnect is therefore checked before it and after it, and then used.
    Click("Play against bots");
    Click("IntelScreen/Play");
    EXPECT_THAT(Dialog(), HasSubstr("gets no rewards"));
    Click("New match");
    ASSERT_TRUE(Reach("GameScreen"));
    Press(Engine::Key::Escape);
    Click("Leave");
    ASSERT_TRUE(Reach("StartScreen"));
    EXPECT_THAT(Texts("PlayButton"), testing::IsSupersetOf({"RECONNECT", "Team Deathmatch"}));
    Click("PlayButton");
    EXPECT_TRUE(Reach("GameScreen"));

    Press(Engine::Key::Escape);
    Click("Leave");
    ASSERT_TRUE(Reach("StartScreen"));
    // Without the meta server the menu still has to know of the match. It was left a moment
    // before, so what it says rests on what the client remembers.
    LoseConnection(*this);
    EXPECT_THAT(Texts("StartScreen/Offline"), Contains(HasSubstr("return to your match")));
}

// Their lobby, from which he came, can't be seen without one.
TEST_F(OnlineRoadTest, WhoseLineBreaksAsHePressesPlayGetsHisMatchAllTheSame) {
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Rating, {});
    // The line breaks before a single step has passed since the request. The client must log in
    // again and come into the match without being asked to press once more.
    server.Disconnect(*player);
    EXPECT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::Playing; }, 60)) << Dialog();
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, WhoLosesTheConnectionOnTheWayToTheZombiesIsBackAtTheStart) {
    // The long search makes sure that no match arrives before the connection is lost. He came from
    // the zombies' screen, but it is the start screen that he must find himself on.
    server.searchSeconds = 600;
    Served().zombieMode.passes = 1;
    Tell();
    UIManager::Instance()->ActivateZombieModeScreen(false);
    ASSERT_TRUE(Reach("ZombieModeScreen"));
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Zombie, {});
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    LoseConnection(*this);
    EXPECT_TRUE(Reach("StartScreen")) << Dialog();
}

TEST_F(OnlineRoadTest, WhoIsAwayAtTheEndFindsInHisInboxWhatItBrought) {
    StartMatch();
    // Far more lost logins than the test has time for, so he stays away until the end. The result
    // can't reach him, and the server must put what he earned into a letter instead.
    for (int i = 0; i < 20; ++i)
        server.Drop<Meta::AuthRequest>();
    server.Disconnect(*player);
    Play(0.2);
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(Reach("StartScreen"));
    EXPECT_THAT(Texts("StartScreen/Offline"), Contains(HasSubstr("Your match counts")));
    const auto& inbox = player->Inbox(Meta::InboxType::Event);
    ASSERT_EQ(inbox.size(), 1u);
    EXPECT_THAT(inbox[0].rewards, Contains(testing::Field(&Meta::KitReward::type, Meta::KitRewardType::SoftCurrency)));
}

TEST_F(OnlineRoadTest, WhoLogsInElsewhereIsToldAndCanComeBack) {
    server.searchSeconds = 1000;
    Click("PlayButton");
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    // With the code 4000 the client must not come back by itself, since it would throw out the
    // other device. It waits for the button, and then finds the search still going on at the
    // server.
    server.Disconnect(*player, 4000);
    ASSERT_TRUE(Reach("StartScreen"));
    Settle();
    EXPECT_EQ(Dialog(), "Your account was opened on another device.");
    Click("Body/Buttons/Ok");
    EXPECT_TRUE(Reach("MatchmakingScreen", 10)) << "the server still searches for him";
}

TEST_F(OnlineRoadTest, WhyTheServerLeftIsNoLongerSaidOnceItIsBack) {
    // Each code by which the server closes the line has its own explanation. It must appear within
    // 3 seconds and vanish once the client is logged in again, with nobody pressing anything. The
    // inner copy of text is made for the lambda.
    for (const auto& [code, text] : {std::pair(4002, "being updated"), {4003, "login failed"}, {4004, "expired"}}) {
        server.Disconnect(*player, code);
        EXPECT_TRUE(PlayUntil([&, text = text] { return Dialog().find(text) != std::string::npos; }, 3)) << code;
        EXPECT_TRUE(PlayUntil([] { return Dialog().empty(); }, 15)) << code;
    }
}

TEST_F(OnlineRoadTest, WhoComesBackBeforeTheStartSeesWhenItIsAndCanChooseHisHero) {
    battles.givesTimeToRead = true;
    Served().rating = 500;
    Tell();
    Click("PlayButton");
    const auto isCountingDown = [] {
        return ClientManager::Instance()->State() == State::GameStartCountdown;
    };
    ASSERT_TRUE(PlayUntil(isCountingDown, 30));
    // Breaks the line to the battle alone, while the countdown runs. The state must return to the
    // countdown, not to its beginning in the queue.
    battles.Newest().DropPlayers();
    ASSERT_TRUE(PlayUntil([] { return Dialog() == "Reconnecting…"; }, 5));
    ASSERT_TRUE(PlayUntil(isCountingDown, 10));
    // What the first break has logged is forgotten here, so the check for errors below speaks of
    // the second break alone.
    world.ForgetLog();
    server.Disconnect(*player); // the other line breaks, too
    Play(1);
    EXPECT_TRUE(player->IsOnline());
    EXPECT_THAT(world.Errors(), IsEmpty());
    EXPECT_THAT(Texts("GameInfoScreen"), Contains(HasSubstr("START IN")));
    // The first Escape asks and is answered with why he can't leave; the second closes that again.
    // Only then is the row of heroes free to be pressed.
    Press(Engine::Key::Escape);
    EXPECT_THAT(Dialog(), HasSubstr("about to begin")) << "which is why he can't go back";
    Press(Engine::Key::Escape);
    const auto& row = *Engine::Scenes::FindObject<UI::GameInfoScreen>()
                           ->GetSceneObject()
                           .GetComponentInChildren<UI::LoadoutPresetsGroup>(true);
    ASSERT_TRUE(row.GetSceneObject().IsActiveInHierarchy());
    const auto wanted = std::ranges::find_if(row.Presets(), [&](const UI::LoadoutPreset* preset) {
        return !preset->IsLocked() && preset->Index() != row.SelectedIndex();
    });
    ASSERT_NE(wanted, row.Presets().end());
    const Data::HeroId hero = (*wanted)->GetInfo();
    (*wanted)->GetSceneObject().GetComponentInChildren<Engine::Button>(true)->onClick.Raise();
    ASSERT_TRUE(Reach("GameScreen"));
    Play(1);
    EXPECT_EQ(BattleManager::Instance()->LocalCharacter()->battleLogic->spawnData.hero.id, hero);
}

TEST_F(OnlineRoadTest, WhoseLineBreaksInABattleGoesOnAsWhomHePlayed) {
    StartMatch();
    // Reads from the server's battle which preset the first player who isn't a bot goes by. It is
    // asked before the break and after it, and the two must agree.
    const auto next = [&] {
        return battles.Newest().On([](BattleManager* battle) {
            return (*std::ranges::find(battle->GetPlayers(), false, [](const auto& player) { return player->isBot; }))
                ->activePreset;
        });
    };
    const int played = next();
    // The account is turned to another preset behind the battle's back: from 0 to 1, from 5 round
    // to 0. A return that took the preset from the account would then show in the comparison.
    Account::Instance().SetActivePreset((played + 1) % 6); // his own hero was another player's
    battles.Newest().DropPlayers();
    ASSERT_TRUE(PlayUntil([] { return Dialog() == "Reconnecting…"; }, 5));
    ASSERT_TRUE(Reach("GameScreen"));
    Play(1);
    EXPECT_EQ(next(), played);
}

TEST_F(OnlineRoadTest, WhoFightsBotsHearsAfterwardsWhyTheServerHasLeft) {
    // One reason lets him log in again when he has read it, the other comes with 20 lost logins.
    // At the end he must be online exactly where none were lost.
    const struct {
        int code, lostLogins;
        const char* text;
    } reasons[] = {{4000, 0, "another device"}, {4002, 20, "being updated"}};
    for (const auto& [code, lostLogins, text] : reasons) {
        Click("StartScreen/Training");
        Click("IntelScreen/Play");
        ASSERT_TRUE(Reach("GameScreen"));
        for (int i = 0; i < lostLogins; ++i)
            server.Drop<Meta::AuthRequest>();
        server.Disconnect(*player, code);
        // During a battle against bots nothing may pop up about the server. The reason is kept and
        // told in the menu afterwards.
        Play(1);
        EXPECT_EQ(Popup(), "");
        ClientManager::Instance()->LeaveMatch();
        ASSERT_TRUE(Reach("StartScreen"));
        Settle();
        EXPECT_THAT(Dialog(), HasSubstr(text));
        Click("Body/Buttons/Ok");
        Play(3);
        EXPECT_EQ(player->IsOnline(), lostLogins == 0);
    }
}

TEST_F(OnlineRoadTest, WhoWasCalledAwayByAnotherDeviceIsAskedBackAfterAnyOtherMessage) {
    server.Disconnect(*player, 4000);
    ASSERT_TRUE(PlayUntil([] { return Dialog().find("another device") != std::string::npos; }, 5));
    // Another message takes the place of the question. Once it is closed the question must return,
    // for without an answer to it he would stay offline.
    Popups().ShowDialogMessage("You have paid.");
    Settle();
    Click("Body/Buttons/Ok");
    Play(3);
    EXPECT_THAT(Dialog(), HasSubstr("another device"));
    Click("Body/Buttons/Ok");
    Play(3);
    EXPECT_TRUE(player->IsOnline());
    EXPECT_EQ(Dialog(), "");
}

TEST_F(OnlineRoadTest, WhoeverLetsABotPlayForHimEarnsNothing) {
    StartMatch();
    // With this nothing is left to claim on the road, so the comparison of the soft currency below
    // isn't disturbed. The account is then copied as a whole, since Served() itself changes with
    // the result.
    Served().maxClaimedRatingReward = static_cast<std::uint16_t>(Served().rating); // nothing else is due to him
    player->progress.badgeCounters = {{static_cast<std::int32_t>(PatchCounterId::WinStreak), 2}};
    const Meta::Account before = Served();
    ClientManager::Instance()->LeaveMatch();
    // He is away for 31 seconds before his team wins. For him it counts as a defeat nevertheless:
    // one more match, no more wins, no money, a lower rating, and the series of two victories is
    // gone.
    Play(31);
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([&] { return server.Matches().empty(); }, 5));
    EXPECT_EQ(Served().softCurrency, before.softCurrency);
    EXPECT_EQ(Served().winsCount, before.winsCount);
    EXPECT_EQ(Served().matchesCount, before.matchesCount + 1) << "his profile counts it as lost";
    EXPECT_LT(Served().rating, before.rating);
    EXPECT_THAT(player->progress.badgeCounters, IsEmpty()) << "his series of victories is over";
    LetPopupsCome();
    ASSERT_TRUE(PlayUntil([] { return !Dialog().empty(); }, 5));
    EXPECT_THAT(Dialog(), HasSubstr("no rewards and cost you"));
}

TEST_F(OnlineRoadTest, WhoeverIsBackAtTheEndIsPaidAlsoIfHeIsStillOut) {
    StartMatch();
    Served().maxClaimedRatingReward = static_cast<std::uint16_t>(Served().rating);
    const std::uint32_t before = Served().softCurrency;
    ClientManager::Instance()->LeaveMatch();
    Play(31);
    const auto player = [](BattleManager* battle) {
        return *std::ranges::find(battle->GetPlayers(), false, [](const auto& player) { return player->isBot; });
    };
    battles.Newest().On([&](BattleManager* battle) {
        // Set on the server while he is away: long playing time, and a character that has just
        // fallen. He then comes back so shortly before the end that he is still out, which the
        // assertion confirms before the battle is finished.
        player(battle)->InGameDuration = 300; // he had played for long
        player(battle)->ActiveAvatar()->Health()->ForceSetValue(0, {});
    });
    Click("PlayButton/Main");
    ASSERT_TRUE(Reach("GameScreen"));
    battles.Newest().On([&](BattleManager* battle) {
        ASSERT_TRUE(player(battle)->ActiveAvatar()->Health()->IsDead);
        battle->FinishBattle(TeamId::GANG);
    });
    ASSERT_TRUE(PlayUntil([&] { return server.Matches().empty(); }, 5));
    EXPECT_GT(Served().softCurrency, before);
}

TEST_F(OnlineRoadTest, WhoLeavesShortlyBeforeTheEndSeesWhatItBroughtInTheMenu) {
    StartMatch();
    ClientManager::Instance()->LeaveMatch();
    LetPopupsCome();
    // An open message must not be covered by the result. The result has arrived already while he
    // reads, and the rating opens as soon as he has pressed the button.
    Popups().ShowDialogMessage("You were removed from the match.");
    ASSERT_TRUE(Reach("StartScreen"));
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([&] { return server.Matches().empty(); }, 5));
    Play(2);
    EXPECT_EQ(Screen(), "StartScreen") << "he reads something else";
    Click("Body/Buttons/Ok");
    ASSERT_TRUE(Reach("RatingTablesScreen", 5));
    EXPECT_EQ(ClientManager::Instance()->State(), State::WatchingGameResult);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, AResultWaitsForWhoseLineIsBroken) {
    StartMatch();
    server.Drop<Meta::AuthRequest>(); // so that he is back only after some seconds
    server.Disconnect(*player);
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([&] { return server.Matches().empty(); }, 5));
    ASSERT_FALSE(player->IsOnline());
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    // The screens after the match are stepped over, which counts as having seen the result. The
    // letter that the server had put into the inbox must then be gone.
    ClientManager::Instance()->StopWatchingGameResult();
    Play(1);
    EXPECT_THAT(player->inboxes[Meta::InboxType::Event], IsEmpty()) << "the letter about it is needless";
    // Opened by hand with the result that the listener had kept. The quest's text shows that the
    // progress made while he was offline has arrived as well.
    UIManager::Instance()->ActivateGameResultScreen(lastMatch);
    ASSERT_TRUE(Reach("GameResultScreen"));
    EXPECT_THAT(Texts("GameResultScreen"), Contains("Finish 2 matches")) << "what it did for his quests";
}

TEST_F(OnlineRoadTest, APromisedResultComesAlsoOfAMatchAmongFriendsAndAfterTheGameWasClosed) {
    server.codeSeconds = 1;
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls");
    ASSERT_TRUE(Reach("GameScreen"));
    Play(1);
    // Without an opener the client can't connect again, so it ends up waiting for a result that it
    // was promised. That it waits is saved with the preferences, which the later start reads.
    Engine::WebSocket::SetOpener({});
    server.Disconnect(*player);
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->IsResultAwaited(); }, 30));
    Engine::Preferences::Save();
    // The later start takes the result from the server, so a copy is kept to give it to the first
    // client afterwards. The early goneAt makes the server treat him as long gone.
    const auto result = player->missedResult;
    player->goneAt = 1;
    {
        // A second client over the same folder, as if the game had been closed and opened again.
        // The braces end it before the first client goes on, and he is disconnected while it still
        // exists.
        LaterStart later(server, Engine::Storage::Folder());
        ASSERT_TRUE(later.RunUntil([] { return ClientManager::Instance()->FinishedMatchesCount > 0; }, 30));
        EXPECT_TRUE(ClientManager::Instance()->ShowMissedResult());
        later.Settle();
        server.Disconnect(*player);
    }
    player->missedResult = result;
    server.Use();
    LetPopupsCome();
    EXPECT_TRUE(Reach("GameResultScreen"));
}

TEST_F(OnlineRoadTest, WhoDidntWantToGoOnIsntShownHowItEnds) {
    StartMatch();
    Press(Engine::Key::Escape);
    // He leaves by the dialog, of his own will. The result still arrives, as lastMatch shows, but
    // no screen opens and no letter is left. After LeaveMatch(), as in a test above, it would be
    // shown.
    Click("Confirm");
    ASSERT_TRUE(Reach("StartScreen"));
    LetPopupsCome();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([&] { return !lastMatch.matchId.empty(); }, 20));
    EXPECT_FALSE(Reach("RatingTablesScreen", 10));
    EXPECT_FALSE(ClientManager::Instance()->HasUnseenResult());
    EXPECT_THAT(player->inboxes[Meta::InboxType::Event], IsEmpty());
}

TEST_F(OnlineRoadTest, WhoHadClosedTheGameSeesWhatTheMatchDidForHisQuests) {
    StartMatch();
    Engine::Preferences::Save();
    server.Drop<Meta::AuthRequest>();
    server.Disconnect(*player);
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([&] { return server.Matches().empty(); }, 5));
    player->goneAt = 1; // long ago, so that it is he who comes back
    LaterStart later(server, Engine::Storage::Folder());
    ASSERT_TRUE(later.RunUntil([] { return Meta::ServerConnection::Instance()->IsAuthed(); }, 30));
    later.Settle();
    // The event handed over is empty, so the quest's text can't come from it. It has to come from
    // what the account itself says of the progress since he was last here.
    UIManager::Instance()->ActivateGameResultScreen(Meta::MatchDoneEvent());
    later.Settle();
    EXPECT_THAT(later.Texts("GameResultScreen"), Contains("Finish 2 matches"));
}

TEST_F(OnlineRoadTest, NewerConfigurationComesWhenTheMatchIsOver) {
    StartMatch();
    const std::string before = DataUpdateManager::dataPatch().SavedSha1();
    // The server now has a newer configuration and he is still in the match. The second half lets
    // him log in anew, which is when he would learn of it; the old one has to stay until the
    // battle is over.
    ASSERT_TRUE(server.Configure({.sha1 = "newest", .data = DataUpdateManager::dataPatch().Create()}));
    Play(2);
    EXPECT_TRUE(player->IsOnline());
    const int logins = server.Count<Meta::AuthRequest>();
    server.Disconnect(*player);
    ASSERT_TRUE(PlayUntil([&] { return server.Count<Meta::AuthRequest>() > logins; }, 30));
    Play(1);
    EXPECT_EQ(DataUpdateManager::dataPatch().SavedSha1(), before);

    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    EXPECT_TRUE(PlayUntil([] { return DataUpdateManager::dataPatch().SavedSha1() == "newest"; }, 60));
}

TEST_F(OnlineRoadTest, WhoClosesTheGameOverTheLastBannerSeesHisResultAtTheNextStart) {
    StartMatch();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([&] { return player->missedResult != nullptr; }, 5));
    const auto result = player->missedResult;
    // Two starts one after the other. The first must show the result; for the second it is put
    // back on the server as if it hadn't been confirmed, and the client itself has to remember
    // that it was shown.
    for (const bool isFirst : {true, false}) {
        server.Disconnect(*player);
        player->goneAt = 1;
        LaterStart later(server, Engine::Storage::Folder());
        ASSERT_TRUE(later.RunUntil([] { return Meta::ServerConnection::Instance()->IsAuthed(); }, 30));
        later.Settle();
        EXPECT_EQ(ClientManager::Instance()->ShowMissedResult(), isFirst);
        later.Settle();
        EXPECT_FALSE(player->missedResult) << "once";
        player->missedResult = result; // as when his line breaks before the server hears it
        // What the client remembers between starts is written down here. The next round's start
        // reads it.
        Engine::Preferences::Save();
    }
}

TEST_F(OnlineRoadTest, WhoClosesTheGameBeforeHisRewardIsShownFindsItInHisInbox) {
    StartMatch();
    // One point below the second level, so this match brings a reward for a level. It is that
    // reward which he hasn't seen when he closes the game.
    Served().experience = static_cast<std::uint32_t>(PlayerProgressionConfig::Instance().GetExperience(2)) - 1;
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    Play(1);
    ASSERT_FALSE(lastMatch.ratingMatchRewards.levelupRewards.empty());
    Engine::Preferences::Save();
    server.Disconnect(*player);
    player->goneAt = 1;
    LaterStart later(server, Engine::Storage::Folder());
    ASSERT_TRUE(later.RunUntil([] { return Meta::ServerConnection::Instance()->IsAuthed(); }, 30));
    later.Settle();
    // The end of the match was on his screen, so it isn't repeated. The reward was not, and for
    // that there is one letter, whose contents are compared with what the result had promised.
    EXPECT_FALSE(ClientManager::Instance()->ShowMissedResult()) << "he has seen how it ended";
    UIManager::Instance()->ActivateInboxMessagesScreen();
    later.Settle();
    later.Click("For you");
    later.Settle();
    EXPECT_THAT(later.Texts(), Contains("Your rewards"));
    const auto& letters = player->Inbox(Meta::InboxType::Event);
    ASSERT_EQ(letters.size(), 1u);
    const Meta::KitReward& promised = lastMatch.ratingMatchRewards.levelupRewards[0].rewards.at(0);
    EXPECT_THAT(letters[0].rewards, Contains(testing::Field(&Meta::KitReward::type, promised.type)));
}

TEST_F(OnlineRoadTest, WhomHisSquadTakesAlongFindsInHisInboxWhatTheLastMatchBrought) {
    StartMatch();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    Play(1);
    // The search is written on the server and told to the client, as when a squad starts without
    // asking him. He is torn away from the result, and what it brought has to wait in his inbox.
    player->search = ServedPlayer::Search{server.Now(), Meta::MatchType::Rating, {}};
    Matchmaking::TellSearch(*player);
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->IsPlayingOnlineMatch(); }, 30));
    ASSERT_TRUE(Reach("GameScreen"));
    Play(1);
    ClientManager::Instance()->LeaveMatch();
    ASSERT_TRUE(Reach("StartScreen"));
    UIManager::Instance()->ActivateInboxMessagesScreen();
    Settle();
    Click("For you");
    EXPECT_THAT(Texts(), Contains("Your rewards"));
}

// Also where nobody has scores.
TEST_F(OnlineRoadTest, TheBestPlayerIsTheFirstOfTheTable) {
    server.nextLevel = Data::LevelId(3);
    StartMatch();
    Duel(false);
    Play(0.5);
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    const Meta::RatingMatchResults& results = lastMatch.ratingMatchResults;
    ASSERT_FALSE(results.leaders.empty());
    EXPECT_EQ(results.leaders.front().metric, Meta::LeaderMetric::Mvp);
    // The best player is looked up by id in the table. He must have at least one elimination,
    // which the lost duel provided, and as many as whoever has the most.
    const auto best = std::ranges::find(results.players, results.leaders.front().playerId,
                                        &Meta::RatingMatchResults::Player::playerId);
    EXPECT_GT(best->kills, 0);
    EXPECT_EQ(best->kills, std::ranges::max(results.players, {}, &Meta::RatingMatchResults::Player::kills).kills);
}

// Each player is named once, so the best one's eliminations hide nobody's assists.
// Of three players with such scores, kills and assists: the place of who is named for each.
struct LeadersTest : OnlineRoadTest {
    // Writes the three players' deeds into the server's battle, ends it and turns the result's
    // leaders back into places. The winner is a place, too, and his whole team wins with him.
    // StartMatch has to come first, as there is no battle to write into before it.
    std::map<Meta::LeaderMetric, int> Named(std::array<std::array<int, 3>, 3> deeds, std::size_t winner = 0) {
        StartMatch();
        std::map<std::string, int> places;
        battles.Newest().On([&](BattleManager* battle) {
            for (std::size_t i = 0; i < deeds.size(); ++i) {
                // The three values go into score, kills and assists in that order. The id is noted
                // with its place, because the result names players by id alone.
                BattleManager::Player& player = *battle->GetPlayers()[i];
                std::tie(player.Score, player.CurrentStats()->kills[1], player.CurrentStats()->Assists) =
                    std::tie(deeds[i][0], deeds[i][1], deeds[i][2]);
                places[player.id] = static_cast<int>(i);
            }
            battle->FinishBattle(battle->GetPlayers()[winner]->teamId);
        });
        PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30);
        std::map<Meta::LeaderMetric, int> named;
        // A leader who is none of the three makes at() throw, so the others in the battle can't
        // slip into the result unnoticed.
        for (const auto& leader : lastMatch.ratingMatchResults.leaders)
            named[leader.metric] = places.at(leader.playerId);
        return named;
    }
    using enum Meta::LeaderMetric;
};

// The first has the highest score, 29, and is the best. The second has 21 eliminations against the
// third's 18, yet is named for his 26 assists, the most of all; the eliminations then go to the
// third.
TEST_F(LeadersTest, WhoHelpedTheMostIsNamedForThat) {
    EXPECT_THAT(
        Named({{{29, 23, 13}, {26, 21, 26}, {22, 18, 16}}}),
        testing::UnorderedElementsAre(testing::Pair(Mvp, 0), testing::Pair(Assists, 1), testing::Pair(TotalKills, 2)));
}

// Here the second leads the third by 15 eliminations to 6, while his 6 assists are just one more
// than the third's 5. So he is named for the eliminations, and the assists go to the third.
TEST_F(LeadersTest, WhoKilledFarMoreThanTheNextIsNamedForThat) {
    EXPECT_THAT(
        Named({{{29, 23, 3}, {20, 15, 6}, {9, 6, 5}}}),
        testing::UnorderedElementsAre(testing::Pair(Mvp, 0), testing::Pair(TotalKills, 1), testing::Pair(Assists, 2)));
}

// Of those who killed as many, one was the first to do so.
TEST_F(LeadersTest, WhoHasWonForHimselfIsTheBest) {
    server.nextLevel = Data::LevelId(4);
    // The first two are equal in score, kills and assists, so the order in the list would favour
    // the first. The victory was given to the second, and that must decide.
    EXPECT_EQ(Named({{{3, 3, 0}, {3, 3, 0}, {1, 1, 0}}}, 1)[Mvp], 1);
}

// His squad went on without him.
TEST_F(OnlineRoadTest, TheNextMatchEndsTheWheelsOfTheLast) {
    StartMatch();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    UIManager::Instance()->ActivateFakeGameResultScreen(lastMatch);
    ASSERT_TRUE(Reach("FakeGameResultScreen"));
    // The search appears on the server while the wheels still turn. The eight seconds in the new
    // match give a late prize time to open over it, which must not happen.
    player->search = ServedPlayer::Search{server.Now(), Meta::MatchType::Rating, {}};
    ASSERT_TRUE(Reach("GameScreen"));
    Play(8);
    EXPECT_EQ(Screen(), "GameScreen") << "no prize covers it";
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, WhoGetsNoFilmAfterAMatchReadsItThereAndGoesOn) {
    // The device has no film to show, so the press has to end in a message instead of an extra
    // spin. The dialog can be closed and nothing else may stand behind it.
    Films::Begin().wanted = Engine::AdvertisementAnswer::Unavailable;
    server.winningCircles = 0;
    StartMatch();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    UIManager::Instance()->ActivateFakeGameResultScreen(lastMatch);
    ASSERT_TRUE(PlayUntil([] { return !Texts("SpinAgain").empty(); }, 30));
    Click("SpinAgain/Button");
    EXPECT_TRUE(PlayUntil([] { return Dialog() == TextsManager::GetText("expect_new_ads"); }, 3)) << Dialog();
    Click("Ok");
    EXPECT_EQ(Popup(), "");
    // The server says that the spin was used although the client has heard of no success. The
    // button has to follow the account and disappear.
    Served().rouletteRewardAvailable = false;
    Tell();
    EXPECT_THAT(Texts("SpinAgain"), IsEmpty()) << "used, and the answer got lost";
}

TEST_F(OnlineRoadTest, FromTheShopAfterAMatchTheMenuLeadsAnywhere) {
    // Each round plays a match of its own, goes from the wheels into the shop and leaves it by the
    // menu. The screen chosen there must open, not the wheels again. The last match after the loop
    // shows that nothing of them blocks a new start.
    for (const auto& [entry, screen] : {std::pair("Home", "StartScreen"), std::pair("Loadout", "EquipmentScreen")}) {
        StartMatch();
        battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
        ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
        UIManager::Instance()->ActivateFakeGameResultScreen(lastMatch);
        ASSERT_TRUE(Reach("FakeGameResultScreen"));
        // He lacks the gold for the pass that would help the wheels.
        UIManager::Instance()->ActivateShopScreen(UI::ShopTab::HardCurrency, -1, true);
        ASSERT_TRUE(Reach("ShopScreen"));
        Click("Navigation/Menu/Open");
        Click(std::string("Menu/Buttons/") + entry);
        EXPECT_TRUE(Reach(screen, 5)) << Screen();
        UIManager::Instance()->ActivateStartScreen();
        ASSERT_TRUE(Reach("StartScreen"));
    }
    StartMatch();
}

TEST_F(OnlineRoadTest, WhoBuysSomethingWhileTheWheelsTurnStillSeesTheirPrizes) {
    server.winningCircles = 3;
    // Two ways to cover the wheels while they turn: opening a crate and going to the shop. In both
    // the three prizes must still come, one after the other and in their order.
    for (const std::string place : {"KitOpeningScreen", "ShopScreen"}) { // there when he lacks the gold
        StartMatch();
        battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
        ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
        UIManager& ui = *UIManager::Instance();
        ui.ActivateFakeGameResultScreen(lastMatch);
        ASSERT_TRUE(Reach("FakeGameResultScreen"));
        if (place == "ShopScreen")
            ui.ActivateShopScreen(UI::ShopTab::HardCurrency, -1, true);
        else
            ui.ActivateKitOpeningScreen(UI::KitOpeningVisual(), {}, {});
        ASSERT_TRUE(Reach(place));
        // The screen in front is given four seconds and then closed, be it the shop or the crate
        // before. The title with the next number has to appear within 20 seconds.
        for (const char* prize : {"For your match: crate 1", "For your match: crate 2", "For your match: crate 3"}) {
            Play(4);
            Press(Engine::Key::Escape);
            EXPECT_TRUE(PlayUntil([&] { return std::ranges::count(Texts("KitOpeningScreen"), prize) > 0; }, 20))
                << place << ": " << prize;
        }
        // The next round begins with the play button, so the rest of the pages is closed until the
        // menu is reached.
        while (Screen() != "StartScreen") {
            Press(Engine::Key::Escape);
            Play(4);
        }
    }
}

TEST_F(OnlineRoadTest, WhoReadsWhatARewardIsForIsntLedAwayFromTheOthers) {
    Served().matchesCount = 30;
    server.winningCircles = 0;
    StartMatch();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    UIManager::Instance()->ActivateFakeGameResultScreen(lastMatch);
    ASSERT_TRUE(Reach("FakeGameResultScreen"));
    Click("Rewards/Skip");
    // Opening the explanation counts as a sign that he is still reading. After it is closed, eight
    // seconds must not carry him off, and the button has to offer to go on by a press.
    Click("PiggyBank/Info");
    Press(Engine::Key::Escape);
    Play(8);
    EXPECT_EQ(Screen(), "FakeGameResultScreen");
    EXPECT_THAT(Texts("FakeGameResultScreen/Continue"), Contains("CONTINUE"));
}

TEST_F(OnlineRoadTest, WhomHisSquadTakesAlongSeesAfterwardsWhatWasInHisCrate) {
    KitReward prize;
    prize.type = Meta::KitRewardType::SoftCurrency;
    prize.value = 432;
    // A crate is asked for and in the next moment the squad takes him into a match. The second one
    // comes while he plays. Both wait until he is back in the menu, then open in the order they
    // were asked for, each just once.
    UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), {prize}, {});
    player->search = ServedPlayer::Search{server.Now(), Meta::MatchType::Rating, {}};
    Matchmaking::TellSearch(*player);
    ASSERT_TRUE(Reach("GameScreen"));
    prize.value = 765; // paid before, but the answer comes late
    UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), {prize}, {});
    Play(2);
    EXPECT_EQ(Screen(), "GameScreen");
    ClientManager::Instance()->LeaveMatch();
    ASSERT_TRUE(Reach("StartScreen"));
    for (const char* amount : {"432", "765"}) {
        ASSERT_TRUE(Reach("KitOpeningScreen", 5));
        Play(5);
        EXPECT_THAT(Texts("KitOpeningScreen"), Contains(HasSubstr(amount)));
        Press(Engine::Key::Escape);
        ASSERT_TRUE(Reach("StartScreen"));
    }
    Play(3);
    EXPECT_EQ(Screen(), "StartScreen") << "once is enough";
}

TEST_F(OnlineRoadTest, APrizeGoesByItselfUnlessItIsLookedAt) {
    StartMatch();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    Play(2);
    Press(Engine::Key::Escape);
    ASSERT_TRUE(Reach("RatingTablesScreen"));
    KitReward prize;
    prize.type = Meta::KitRewardType::SoftCurrency;
    prize.value = 400;
    UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), {prize}, {});
    ASSERT_TRUE(Reach("KitOpeningScreen"));
    // A held button keeps the prize on the screen for as long as it is held. Released, the page
    // must close by itself within five seconds.
    Engine::Input::TellMouseButton(0, true);
    Play(20);
    EXPECT_EQ(Screen(), "KitOpeningScreen");
    Engine::Input::TellMouseButton(0, false);
    EXPECT_TRUE(PlayUntil([] { return Screen() != "KitOpeningScreen"; }, 5));

    // Two hats for one head: the button says which one it puts on, and waits for the player.
    std::vector<KitReward> hats(2);
    // The hats must be owned on the server as well, or the button couldn't put them on. The last
    // one in the list is the one that the button has to name.
    for (std::size_t i = 0; i < hats.size(); ++i) {
        hats[i].type = Meta::KitRewardType::Hat;
        hats[i].hatId = HatsDataCollection::Instance().GetItems(false).at(i)->HatId();
        Served().hats.push_back({.id = hats[i].hatId});
    }
    Tell();
    UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), hats, {});
    ASSERT_TRUE(Reach("KitOpeningScreen"));
    // The same 20 seconds as above without a hand on the mouse, but here the page stays, since
    // there is a choice to make. The hat is then looked for on the hero whom the account holds to
    // be the proper one for it.
    Play(20);
    ASSERT_EQ(Screen(), "KitOpeningScreen");
    const HatData& rarer = *HatIdExtensions::GetData(hats.back().hatId);
    EXPECT_THAT(Texts("KitOpeningScreen/Equip"), Contains(testing::StartsWith(TextsManager::GetText(rarer.name))));
    Click("KitOpeningScreen/Equip");
    Play(1);
    const Account& account = Account::Instance();
    EXPECT_EQ(account.GetSelectedHeroHat(account.GetProperHeroForHat(rarer.HatId())), rarer.HatId());
}

TEST_P(LostResultTest, WhoLosesTheConnectionOverItSeesItToItsEndAndCanPlayOn) {
    StartMatch();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    Play(2);
    // The parameter names the screen on which the connection is lost. For the crate he has to go
    // on to the rating first and have one opened there; the table of the match is where he is
    // anyway.
    if (GetParam() == std::string_view("KitOpeningScreen")) {
        Click("Continue");
        ASSERT_TRUE(Reach("RatingTablesScreen"));
        UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), {}, {}); // a division's reward
        ASSERT_TRUE(Reach("KitOpeningScreen"));
        Play(2);
    }
    ASSERT_EQ(Screen(), GetParam());
    LoseConnection(*this);
    // The screens passed on the way are gathered, one look a second, with Return pressed before
    // each. Rating and wheels must be among them, so the way isn't cut short by the loss. Thirty
    // presses are the limit.
    std::set<std::string> seen;
    for (int i = 0; i < 30 && Screen() != "StartScreen"; ++i) {
        Press(Engine::Key::Return);
        Play(1);
        seen.insert(Screen());
    }
    EXPECT_THAT(seen, testing::IsSupersetOf({"RatingTablesScreen", "FakeGameResultScreen", "StartScreen"}));
    // Without a connection a match against bots must still start from there.
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    EXPECT_TRUE(Reach("GameScreen"));
}

INSTANTIATE_TEST_SUITE_P(, LostResultTest, testing::Values("GameScreen", "KitOpeningScreen"),
                         [](const auto& info) { return std::string(info.param); });

// His line to the meta server breaks for a moment, which tells him of his squad again.
TEST_F(OnlineRoadTest, WhoseSquadWaitsAgainstZombiesSeesHisMatchToItsEnd) {
    ServedPlayer& mate = server.AddPlayer("Sam");
    mate.isInhabitant = true; // he comes at once
    StartMatch();
    // The invitation is for a group against zombies while he is in another match. The server tells
    // him of it again when he logs in after the break, and that must not move him to the zombies'
    // screen.
    GroupRequests::Instance().SendGroupInvite(mate.account.playerId, Meta::GroupType::Zombie);
    Play(1);
    ASSERT_TRUE(Group::Instance().IsGroupActive());
    server.Disconnect(*player);
    Play(3);
    EXPECT_EQ(Screen(), "GameScreen");
}

TEST_F(OnlineRoadTest, WhoseMatchIsGoneIsNotAskedBack) {
    StartMatch();
    // The server forgets the match and he logs in anew, so he can learn that it is gone. Then the
    // battle falls silent, too. Back in the menu, the button must not offer a return.
    server.Matches().clear();
    server.Disconnect(*player);
    Play(5);
    areBattlesSilent = true;
    ASSERT_TRUE(Reach("StartScreen", 60));
    Click("Body/Buttons/Ok");
    EXPECT_THAT(Texts("PlayButton"), Not(Contains("RECONNECT")));
}

// By the first screen that a battle's result would find instead of its own.
TEST_F(OnlineRoadTest, AResultOnTheWayBackLeadsToTheRewards) {
    StartMatch();
    battles.Newest().DropPlayers();
    // He is on the screen through which one comes back into a battle when the battle ends. The
    // result has to lead to the rating from there, and the message about reconnecting must go.
    ASSERT_TRUE(Reach("GameInfoScreen"));
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    EXPECT_TRUE(Reach("RatingTablesScreen"));
    EXPECT_EQ(Dialog(), "") << "nobody reconnects any more";
}

// Newer configuration may bring it before the fight's signs have gone by themselves.
TEST_F(OnlineRoadTest, NothingOfTheFightStaysBehindAResultThatComesAtOnce) {
    // The time after the end is cut to half a second, so the result comes before the signs of the
    // fight would have faded. That there were such signs is checked first, or the empty text at
    // the end would prove nothing.
    GameServerConfig::Instance().finishedMatchDuration = 0.5f;
    StartMatch();
    Play(1);
    ASSERT_THAT(Texts("GameScreen/Hud"), Not(IsEmpty()));
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    Play(2);
    Shoot();
    EXPECT_THAT(Texts("GameScreen/Hud"), IsEmpty());
}

TEST_F(OnlineRoadTest, AnEmotionIsPickedFromTheWheelAndSeenByTheOthers) {
    Served().equippedEmotions = {1, 2, 3};
    Tell();
    ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance()); // as at a desk
    StartMatch();
    Data::HeroEmotionId seen; // what comes back from the server
    // The emotion is noted when the message about it arrives, not when it is chosen. A seen that
    // changes thus means that the server has let it through.
    BattleManager::Instance()->OnHeroEmotionMessage.Add([&](auto id, Character*) { seen = id; });
    // Walking is put on a button of the mouse to show that the wheel leaves it alone. The name
    // counts from one and the index from zero, so "Mouse Button 4" is pressed as 3.
    UI::KeyboardMouseInputMapper::MapOf(Engine::ControllerType::Mouse)
        ->elements.push_back({MappedConstants::Action::MoveForward, "Mouse Button 4"});
    Engine::Input::TellMouseButton(3, true);
    Engine::Input::TellKey(Engine::Key::X, true);
    Play(0.2);
    EXPECT_GT(StandaloneInputManager::Instance()->GetPlayerInput().speed, 0) << "he walks on";
    Engine::Input::TellMouseButton(3, false);
    // The first one is at the top.
    Engine::Input::TellMouse({640, 420}, {0, 60});
    Play(0.1);
    EXPECT_THAT(Texts("Emotions/Wheel"), Contains("Great!"));
    Settle();
    const auto& marks = UI::GameScreen::Instance()->Compass()->GetSceneObject();
    EXPECT_EQ(marks.GetComponent<Engine::CanvasGroup>()->alpha, 0) << "none stands among the names";
    // Letting go of the key is what chooses the emotion that the mouse points to.
    Engine::Input::TellKey(Engine::Key::X, false);
    Play(0.5);
    EXPECT_EQ(seen, Data::HeroEmotionId(1));
    // Two that he isn't entitled to are sent past the wheel. The last one seen must remain 1, so
    // the server has to turn them away.
    for (const int strange : {4, 9999}) // he hasn't got the one, and nobody has the other
        BattleManager::Instance()->SendHeroEmotionMessage(Data::HeroEmotionId(strange));
    Play(0.5);
    EXPECT_EQ(seen, Data::HeroEmotionId(1));

    // Leaves the key pressed, because the wheel stays only as long as it is held. Each use has to
    // release it afterwards, or the next press wouldn't be one.
    const auto open = [this] {
        Engine::Input::TellKey(Engine::Key::X, true);
        Play(0.2);
        return Texts("Emotions/Wheel");
    };
    EXPECT_THAT(open(), Not(IsEmpty()));
    // Escape puts the wheel away while the key is still down, and the wheel must not return until
    // it is pressed anew. The next Escape, with no wheel open, brings the question about leaving.
    Press(Engine::Key::Escape);
    Play(0.5);
    EXPECT_THAT(Texts("Emotions/Wheel"), IsEmpty());
    Engine::Input::TellKey(Engine::Key::X, false);
    Press(Engine::Key::Escape);
    Play(0.1);
    EXPECT_THAT(open(), IsEmpty()) << "what he presses there is meant for the question";
    Engine::Input::TellKey(Engine::Key::X, false);
    Press(Engine::Key::Escape);
    Play(0.5);

    EXPECT_THAT(open(), Not(IsEmpty()));
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    Play(1);
    EXPECT_THAT(Texts("Emotions/Wheel"), IsEmpty()) << "it doesn't stand behind the result";
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, NobodyIsOfferedADanceAtAMortar) {
    constexpr int great = 1, spin = 5;
    Served().equippedEmotions = {great, spin};
    Tell();
    ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance());
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(7), TeamId::GANG);
    ASSERT_TRUE(Reach("GameScreen"));
    auto& mortar =
        *Engine::Scenes::FindObject<MachineGun>()->GetSceneObject().GetComponentInChildren<ControllableEntrance>();
    // The player is set at the mortar directly. Of his two emotions the wheel then offers just the
    // first; the spin moves the whole character and is left out.
    BattleManager::Instance()->LocalCharacter()->controllable->EnterControllable(mortar, true);
    Engine::Input::TellKey(Engine::Key::X, true);
    Play(0.2);
    EXPECT_THAT(Texts("Emotions/Wheel"), testing::ElementsAre("Great!"));
}

TEST_F(OnlineRoadTest, WhoeverDancesCanDashAwayOrReloadAtOnce) {
    constexpr int spin = 5;
    Served().equippedEmotions = {spin};
    Tell();
    ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance());
    StartMatch();
    const Character& own = *BattleManager::Instance()->LocalCharacter();
    // A dance takes hold of the character like a machine he operates, so CurrentControllable() is
    // set while it lasts. Whatever breaks it off must clear that again.
    const auto dance = [&] {
        BattleManager::Instance()->SendHeroEmotionMessage(Data::HeroEmotionId(spin));
        Play(1);
        ASSERT_TRUE(own.CurrentControllable());
    };
    dance();
    const Engine::Vector3 place = own.WorldPosition();
    Press(Engine::Key::LeftShift);
    Play(0.5);
    EXPECT_FALSE(own.CurrentControllable());
    EXPECT_GT(Engine::Vector3::Distance(own.WorldPosition(), place), 1);
    // One round is left in each weapon, so there is something to reload. It is set on the server,
    // which has the say over ammunition.
    battles.Newest().On([](BattleManager* battle) {
        for (const Character* character : battle->Characters())
            if (AbstractWeapon* weapon = character->weapon->ActiveWeapon())
                weapon->syncData.ammoAmount = 1;
    });
    dance();
    Press(Engine::Key::R);
    Play(0.5);
    EXPECT_FALSE(own.CurrentControllable());
    EXPECT_TRUE(own.reload->sync.isReloading);
}

TEST_F(OnlineRoadTest, FingersHaveAButtonForTheWheel) {
    Engine::Device::Info().platform = Engine::Platform::Android;
    Served().equippedEmotions = {1, 2, 3};
    Tell();
    StartMatch();
    Data::HeroEmotionId seen;
    BattleManager::Instance()->OnHeroEmotionMessage.Add([&](auto id, Character*) { seen = id; });
    Play(0.5);
    // On a phone the wheel is opened by a tap and chosen from by a second one, so no key has to be
    // held. The entry is found by its number.
    Click("Emotions/Chat/Plate");
    Click("Emotions/Wheel/2");
    Play(0.5);
    EXPECT_EQ(seen, Data::HeroEmotionId(2));
    Click("Corners/Leave"); // and one for the way out
    EXPECT_THAT(Dialog(), HasSubstr("It goes on without you"));
    // The question about leaving is still open when the battle ends, and must be taken away
    // without an answer.
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    Play(1);
    EXPECT_EQ(Dialog(), "") << "it is over, and the question would hide who has won";
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, TheFirstFingerAfterAGamepadFindsTheSticks) {
    Engine::Device::Info().platform = Engine::Platform::Android;
    LocalSwitch::Find("_fixedJoystick")->Set(true);
    StartMatch();
    Engine::Input::TellGamepad(7, "Pad");
    // The stick of the gamepad is pushed and let go, so the game has really turned to it before
    // the first finger comes.
    for (const float pushed : {1.0f, 0.0f}) {
        Engine::Input::TellAxis(Engine::GamepadAxis::LeftY, pushed);
        Play(0.5);
    }
    // The finger lands at 900 and moves to 960, on the side of the camera's stick. That stick must
    // take it from the first touch on, and the other one must be visible again, although nobody
    // has touched it.
    for (const auto& [x, phase] : {std::pair(900.0f, Engine::TouchPhase::Began), {960.0f, Engine::TouchPhase::Moved}}) {
        Engine::Input::TellTouch(1, {x, 400}, phase);
        Play(0.3);
    }
    const UI::GameScreen& screen = *UI::GameScreen::Instance();
    EXPECT_TRUE(screen.CameraStick()->IsPressed());
    const auto* base = screen.MovementStick()->GetTransform().Find("Shown/Base")->GetComponent<Engine::UIImage>();
    EXPECT_GT(base->GetColor().a, 0) << "where the other finger goes";
}

TEST_F(OnlineRoadTest, TheSettingsHideNeitherAWarningNorWhoHasWon) {
    StartMatch();
    const auto open = [this] {
        Press(Engine::Key::Escape);
        Click("Settings");
        ASSERT_EQ(Popup(), "SettingsPopup");
    };
    open();
    // The warning is raised directly instead of standing still until it comes. It has to close the
    // settings, as the end of the battle must do afterwards.
    BattleAfkWarden::OnWarning().Raise(true);
    Play(1);
    EXPECT_EQ(Popup(), "");
    open();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    Play(1);
    EXPECT_EQ(Popup(), "");
}

TEST_F(OnlineRoadTest, ABattleOnlyWaitsForWhoPlaysItAlone) {
    // Compares the battle's clock before and after a second of play. Against bots it stands still
    // behind the menu and behind the settings, and runs again once both are closed; with others it
    // has to run on even with the menu open.
    const auto goesOn = [this] {
        const Vexnet::GameTime before = Vexnet::NetworkEnviroment::Now();
        Play(1);
        return Vexnet::NetworkEnviroment::Now() > before;
    };
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(Reach("GameScreen"));
    Press(Engine::Key::Escape);
    EXPECT_FALSE(goesOn());
    Click("Settings");
    EXPECT_FALSE(goesOn());
    Press(Engine::Key::Escape);
    EXPECT_TRUE(goesOn());
    Press(Engine::Key::Escape);
    Click("Confirm");
    ASSERT_TRUE(Reach("StartScreen"));
    StartMatch();
    Press(Engine::Key::Escape);
    EXPECT_TRUE(goesOn());
}

TEST_F(OnlineRoadTest, AMatchThatWasLeftCanBeGivenUp) {
    StartMatch();
    Play(12);
    Press(Engine::Key::Escape);
    Click("Confirm");
    ASSERT_TRUE(Reach("StartScreen"));
    EXPECT_EQ(ClientManager::Instance()->State(), State::IdleDuringMatch);
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    // The mate is ready, but the player's old match is in the way. The play button therefore names
    // who waits for a new one.
    guest.On([] { GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus(); });
    Play(1);
    EXPECT_THAT(Texts("PlayButton"), Contains("Waiting for a new match: " + guest.player->account.name));
    // The mate leaves the squad again, so what follows concerns the player alone.
    guest.On([] { GroupRequests::Instance().LeaveGroup(); });
    Play(1);
    Click("GiveUp");
    EXPECT_THAT(Dialog(), HasSubstr("lost"));
    Click("Confirm");
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::Idle; }, 5));
    Play(1);
    // StartMatch had set the rating to exactly 500, so anything below it is the price of giving
    // up.
    EXPECT_LT(Account::Instance().Rating(), 500) << "it counts as a defeat";
    Click("PlayButton/Main");
    ASSERT_TRUE(Reach("MatchmakingScreen")) << "and another one can be looked for";
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, WhoLeavesBeforeTheZombiesComeKeepsHisAttempt) {
    battles.givesTimeToRead = true;
    // The free pass counts as one more attempt when no seconds are left until it: with no passes
    // and a wait of 0, the sum is 1. The mode is held by reference, so each call reads the account
    // as it is then.
    const auto attempts = [&mode = Served().zombieMode] {
        return mode.passes + (mode.secondsUntilFreePass == 0);
    };
    const int before = attempts();
    const auto await = [this](State state) {
        return PlayUntil([state] { return ClientManager::Instance()->State() == state; }, 40);
    };
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Zombie, {});
    ASSERT_TRUE(await(State::GameStartCountdown));
    Press(Engine::Key::Escape);
    Click("Confirm");
    ASSERT_TRUE(await(State::Idle)) << Dialog();
    // He has left during the countdown, and the fifteen seconds let the others begin. His attempts
    // must be as before; the second try, in which he stays, costs exactly one.
    Play(15);
    EXPECT_EQ(attempts(), before) << "the others have begun without him";
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Zombie, {});
    ASSERT_TRUE(Reach("GameScreen", 60));
    EXPECT_EQ(attempts(), before - 1);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, WhoseMateLeavesBeforeTheZombiesComeReadsItAndCanComeBackIfHeGoesHimself) {
    battles.givesTimeToRead = true;
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    // Both searches are written on the server with the same mode, as when a squad sets out
    // together, and told to each of the two clients.
    for (ServedPlayer* hunter : {player, guest.player}) {
        hunter->search = ServedPlayer::Search{server.Now(), Meta::MatchType::Zombie, {}};
        Matchmaking::TellSearch(*hunter);
    }
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::GameStartCountdown; }, 40));
    const auto isReplaced = Contains(HasSubstr(guest.player->account.name + " (bot)"));
    EXPECT_THAT(Texts("GameInfoScreen"), Not(isReplaced));
    // The request is answered as if the mate had sent it, so he leaves before the zombies come.
    // His name must now stand with the mark of a bot.
    server.Answer(*guest.player, Meta::StopMatchmakingRequest());
    Play(0.5);
    EXPECT_THAT(Texts("GameInfoScreen"), isReplaced);
    const auto before = Served().zombieMode;
    // An attempt is paid with a pass or with the free one. The first shows in fewer passes, the
    // second in a longer wait for the next free one. before is a copy, so the later account can be
    // held against it.
    const auto hasPaid = [&] {
        const auto& now = Served().zombieMode;
        return now.passes < before.passes || now.secondsUntilFreePass > before.secondsUntilFreePass;
    };
    Press(Engine::Key::Escape);
    Click("Confirm");
    ASSERT_TRUE(Reach("StartScreen"));
    Play(1);
    EXPECT_EQ(ClientManager::Instance()->State(), State::IdleDuringMatch);
    Play(15);
    EXPECT_FALSE(hasPaid()) << "they have come without him";
    // The mate's match still goes on, so he can return. It is this return, and not the countdown
    // he had left, that costs him the attempt.
    Click("PlayButton");
    ASSERT_TRUE(Reach("GameScreen", 60));
    EXPECT_TRUE(hasPaid());
}

TEST_F(OnlineRoadTest, WhileAMatchAwaitsThePlayerEverythingLeadsBackToIt) {
    Served().matchesCount = 20;
    Served().rating = 500;
    using enum Engine::GamepadButton;
    // The name of what the gamepad's frame is on, or an empty one if it is on nothing. It tells
    // where South would lead.
    const auto framed = [] {
        const Engine::SceneObject* selected = Engine::EventSystem::Current()->Selected();
        return selected ? selected->name : std::string();
    };
    Served().offers = {{.offerId = Data::OfferId(3), .timeout = 80'000}};
    Served().experience = 100'000;
    Tell();
    Engine::Input::TellGamepad(1, "Pad");
    Press(DpadDown);
    Engine::EventSystem::Current()->SetSelected(
        &Engine::Scenes::FindObject<UI::PlayButton>()->GetTransform().Find("Zombies")->GetSceneObject());
    Press(South);
    ASSERT_EQ(Screen(), "ZombieModeScreen");
    // Whatever introduces itself on the zombies' screen is closed first, or the buttons pressed
    // later would go to it.
    while (!Popup().empty())
        Press(East);
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Zombie, {});
    ASSERT_TRUE(Reach("GameScreen", 60));
    Play(1);
    // The way out of the battle by gamepad: the menu, then left twice, as the first press only
    // makes the frame visible, then the choice.
    Press(Start);
    Press(DpadLeft); // shows where he is
    Press(DpadLeft);
    Press(South);
    ASSERT_TRUE(Reach("ZombieModeScreen"));
    Play(1);
    EXPECT_EQ(framed(), "Play");
    Press(East);
    Play(1);
    EXPECT_EQ(framed(), "Main") << "rather than giving it up";
    // Offers may now open unasked, and the same one is tried twice. While the match awaits him it
    // must be refused; after he has given the match up it must be shown. So it is the match that
    // had held it back.
    MetaOffersConfig::Instance().showsUnasked = true;
    const OfferContext context{.type = AbstractOffer::ContextType::OperatorsScreen};
    EXPECT_FALSE(MetaOffersConfig::Instance().TryShowOffer(context));
    Press(South);
    ASSERT_TRUE(Reach("GameScreen", 60));
    Play(1);
    Press(Start);
    Press(DpadLeft);
    Press(DpadLeft);
    Press(South);
    ASSERT_TRUE(Reach("StartScreen"));
    Play(1);
    Click("GiveUp");
    EXPECT_THAT(Dialog(), Not(HasSubstr("lost"))) << "it costs no rating, also once he was back";
    Click("Confirm");
    ASSERT_TRUE(PlayUntil([] { return ClientManager::Instance()->State() == State::Idle; }, 5));
    Play(1);
    EXPECT_TRUE(MetaOffersConfig::Instance().TryShowOffer(context));
}

TEST_F(OnlineRoadTest, BeforeAMatchThePlayerReadsWhatItsEventBrings) {
    constexpr int pumpkinNight = 1824422460;
    // The clock is moved on by the distance between now and the night of the event, so the test
    // doesn't depend on the day it runs. The start screen is opened anew afterwards to take up
    // what has changed.
    Advance(pumpkinNight - server.Now());
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    Click("PlayButton");
    ASSERT_TRUE(Reach("GameInfoScreen"));
    EXPECT_THAT(Texts(), Contains(AllOf(HasSubstr("gather the pumpkins of the fallen"), HasSubstr("Top Hat (×2"))));
}

// Only the two teams leave pumpkins.
TEST_F(OnlineRoadTest, AFreeForAllPromisesNothingOfTheEvent) {
    constexpr int pumpkinNight = 1824422460;
    Advance(pumpkinNight - server.Now());
    // On this level each plays for himself. The event is on as in the test before, so the missing
    // line about it can only be due to the level.
    server.nextLevel = Data::LevelId(4);
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    Click("PlayButton");
    ASSERT_TRUE(Reach("GameInfoScreen"));
    EXPECT_THAT(Texts(), AllOf(Contains(HasSubstr("Everybody is your enemy")), Not(Contains(HasSubstr("pumpkins")))));
}

// Pumpkins bring nothing there, nor does the match.
TEST_F(OnlineRoadTest, AMatchAmongFriendsPromisesNothing) {
    constexpr int pumpkinNight = 1824422460;
    Advance(pumpkinNight - server.Now());
    server.codeSeconds = 1;
    Served().rating = 500;
    Tell();
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls");
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    EXPECT_THAT(Texts("SearchingFor/Word"), Contains(HasSubstr("not for rating")));
    ASSERT_TRUE(Reach("GameInfoScreen"));
    EXPECT_THAT(Texts(), Not(Contains(HasSubstr("pumpkins"))));
    // He does nothing in the battle until he is removed for it, for which 90 seconds are allowed.
    // When the match ends later, the message about it must be the reason for the removal and not a
    // list of rewards.
    ASSERT_TRUE(PlayUntil([] { return !Dialog().empty(); }, 90));
    EXPECT_THAT(Dialog(), HasSubstr("removed from the match"));
    LetPopupsCome();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    EXPECT_TRUE(PlayUntil([] { return Dialog() == "You were removed from the match for not playing."; }, 30));
}

TEST_F(OnlineRoadTest, WhoWaitsInAPrivateMatchSeesThatAFriendComesAndGoes) {
    server.codeSeconds = 600;
    const auto waitsAtMost = [](const char* time) {
        return Contains(testing::ContainsRegex(time));
    };
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls");
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    // The 600 seconds that the server waits for a code are read as "10:00".
    EXPECT_THAT(Texts(), waitsAtMost("10:00"));
    // This friend has no client, just a player on the server. With a connection set he counts as
    // present, and his search goes straight to Matchmaking.
    ServedPlayer& wren = server.AddPlayer("Wren");
    wren.connection = -1; // he is there
    Meta::StartMatchmakingRequest search;
    search.matchType = Meta::MatchType::Custom;
    search.secret = "owls";
    Matchmaking::Search(wren, search);
    Play(1);
    // The pattern fits any time from 00:20 to 00:29, as a second or so has passed since he came.
    // With both there, the long wait has been cut short.
    EXPECT_THAT(Texts(), waitsAtMost("00:2")) << "there is nobody else who could come";
    EXPECT_THAT(Texts(), Contains(HasSubstr("Somebody is here")));
    // Who comes second reads it as well.
    ClientManager::Instance()->TryLeaveMatch();
    Play(1);
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls");
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    Play(2);
    EXPECT_THAT(Texts(), Contains(HasSubstr("Somebody is here")));
    Matchmaking::StopSearch(wren);
    Play(1);
    EXPECT_THAT(Texts(), waitsAtMost("10:00"));
    EXPECT_THAT(Texts(), Not(Contains(HasSubstr("Somebody is here"))));
    // Watching counts as being there, too. The code is written with a capital letter here and must
    // still be the same one.
    wren.watchedCode = "Owls";
    wren.watchesSince = server.Now();
    Play(1);
    EXPECT_THAT(Texts(), Contains(HasSubstr("Somebody is here")));
    EXPECT_TRUE(PlayUntil([&] { return !server.Matches().empty(); }, 30)) << "for who wants to watch";
}

TEST_F(OnlineRoadTest, ASquadThatIsThereAltogetherWaitsForNobodyElse) {
    server.codeSeconds = 60;
    ServedGuest wren(*this);
    EnterWithSquadMate(wren);
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    // Two people are searching with the code, but they belong to one squad. So nobody is
    // announced, and the match begins long before the 60 seconds are over.
    Play(2);
    EXPECT_THAT(Texts(), Not(Contains(HasSubstr("Somebody is here")))) << "only his mate";
    ASSERT_TRUE(PlayUntil([&] { return !server.Matches().empty(); }, 20));
    ASSERT_TRUE(Reach("GameScreen"));
    ClientManager::Instance()->LeaveMatch();
    ASSERT_TRUE(Reach("StartScreen"));
    UI::OptionsActions::EnterMatchmakingString();
    Play(1);
    EXPECT_THAT(Texts("Entry"), Contains("owls")) << "to play there once more";
    Click("Cancel");
    const std::string before = Account::Instance().PlayerId();
    // Without his devices the server doesn't know him, and the next login gives another account.
    // The remembered code belonged to the old one and must not be offered to the new one.
    player->devices.clear(); // somebody else plays here next
    Meta::ServerConnection::Instance()->Reconnect();
    ASSERT_TRUE(PlayUntil([&] { return Account::Instance().PlayerId() != before; }, 20));
    UI::OptionsActions::EnterMatchmakingString();
    Play(1);
    EXPECT_THAT(Texts("Entry"), Not(Contains("owls")));
}

TEST_F(OnlineRoadTest, WhoeverWaitsForTheMatesOfAnotherReadsIt) {
    ServedGuest wren(*this), mate(*this);
    // The mate lets the guest into his squad but enters no code himself. The player therefore
    // waits for somebody he doesn't know of, and reads why; the guest's own screen leaves that
    // out.
    mate.On([&] { wren.JoinSquadOf(mate); });
    wren.On([] { ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls"); });
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls");
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    Play(2);
    EXPECT_THAT(Texts(), Contains(testing::AllOf(HasSubstr("Somebody is here"), HasSubstr("rest of their squad"))));
    EXPECT_THAT(wren.On([&] { return wren.Texts(); }), Not(Contains(HasSubstr("rest of their squad"))))
        << "he knows whom he waits for";
}

TEST_F(OnlineRoadTest, APrivateMatchNamesWhomOfTheSquadItLeavesBehind) {
    server.codeSeconds = 1;
    ServedGuest wren(*this);
    wren.JoinSquadOf(*this);
    // The mate searches with another code, so the match begins without him. The player must read
    // whom he has left behind before it starts.
    wren.On([] { ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "gulls"); });
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls");
    ASSERT_TRUE(Reach("GameInfoScreen"));
    EXPECT_THAT(Texts(), Contains(HasSubstr("Missing from your squad: " + wren.player->account.name)));
}

TEST_F(OnlineRoadTest, ACodeLeadsOnlyIntoItsOwnMatch) {
    Served().rating = 500;
    Tell();
    server.codeSeconds = 1;
    const auto enter = [this](std::string_view code) {
        EnterCode("JOIN A PRIVATE MATCH", code);
    };
    const auto leave = [this] {
        ASSERT_TRUE(Reach("GameScreen"));
        Play(1);
        Press(Engine::Key::Escape);
        EXPECT_THAT(Dialog(), Not(HasSubstr("rewards"))) << "there are none";
        Click("Confirm");
        ASSERT_TRUE(Reach("StartScreen"));
    };
    enter("owls");
    leave();
    const std::string first = server.Matches().back().info.matchId;
    // The same code but for a capital letter. It has to lead back into the match he left, which
    // the equal id proves.
    enter("Owls");
    leave();
    EXPECT_EQ(server.Matches().back().info.matchId, first);

    // Another code means another match, and he can have just one. He is asked to give up the
    // first, and the new id shows that he didn't land in it again.
    enter("gulls");
    EXPECT_THAT(Dialog(), HasSubstr("Give up the match that you left?"));
    Click("Confirm");
    ASSERT_TRUE(Reach("GameScreen"));
    EXPECT_NE(server.Matches().back().info.matchId, first);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, WhoeverLeavesTheMatchToABotIsSeenToBeElsewhere) {
    server.codeSeconds = 1;
    ServedGuest wren(*this);
    EnterWithSquadMate(wren);
    ASSERT_TRUE(Reach("GameScreen"));
    // The status by which the squad sees him in a match is WatchingAd here. After 3 seconds the
    // mate has it; after 30 more, in which his client doesn't play, it must be gone.
    const auto isPlaying = [&] {
        return Group::Instance().GetGroupMember(wren.player->account.playerId)->accountInfo.playerStatus ==
               Meta::AccountInfo::PlayerStatus::WatchingAd;
    };
    Play(3);
    EXPECT_TRUE(isPlaying());
    Play(30);
    EXPECT_FALSE(isPlaying());
}

TEST_F(OnlineRoadTest, TheResultOfALeftMatchWaitsForTheEndOfTheNext) {
    StartMatch();
    ClientManager::Instance()->LeaveMatch(); // not by his own choice
    ASSERT_TRUE(Reach("StartScreen"));
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([&] { return !lastMatch.matchId.empty(); }, 20));
    // The result has arrived, but he is off into a battle against bots before it is shown. It must
    // wait through that battle and come once he is back in the menu.
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(Reach("GameScreen"));
    ClientManager::Instance()->LeaveMatch();
    ASSERT_TRUE(Reach("StartScreen"));
    LetPopupsCome();
    EXPECT_TRUE(Reach("RatingTablesScreen"));
}

TEST_F(OnlineRoadTest, AMatchIsWatchedByItsCode) {
    ServedPlayer& wren = server.AddPlayer("Wren");
    wren.isInhabitant = true; // who isn't there finds no match
    wren.search = {.type = Meta::MatchType::Custom, .secret = "owls"};
    ASSERT_TRUE(PlayUntil([&] { return !server.Matches().empty(); }, 10));
    Watch("owls");
    ASSERT_TRUE(Reach("GameInfoScreen"));
    // The left column is noted before the match begins. The first player he follows has to be one
    // of it, or the sides would have changed on the way in.
    const std::vector<std::string> blue = Texts("Allies");
    ASSERT_TRUE(Reach("GameScreen"));
    Play(1);
    Settle();
    const auto followed = [] {
        return BattleManager::Instance()->SpectatorTarget->battleLogic->playerName;
    };
    const std::string first = followed();
    EXPECT_THAT(blue, Contains(first)) << "a team keeps its colour and its side";
    EXPECT_THAT(Texts("Watched"), Contains(first));
    EXPECT_TRUE(StandaloneInputManager::Instance()->IsMouseInputAvailable()) << "to choose somebody else";
    Shoot();
    EXPECT_THAT(Texts("InfoLine"), Not(IsEmpty())) << "what they fight for";
    EXPECT_THAT(Texts("Buttons"), Not(IsEmpty())) << "so he sees which abilities are ready";
    EXPECT_THAT(Texts("Buttons"), Not(Contains("Shift"))) << "no key of his presses them";
    Press(Engine::Key::RightArrow);
    Play(0.2);
    EXPECT_NE(followed(), first);
    Press(Engine::Key::Escape);
    EXPECT_EQ(Dialog(), "Leave the match?") << "he loses nothing";
    const std::string second = followed();
    // The same key that moved him to the next player a moment ago is pressed under the dialog. The
    // one he follows must stay the same.
    Press(Engine::Key::RightArrow);
    Play(0.2);
    EXPECT_EQ(followed(), second) << "the key went to the dialog";
    Click("Cancel");
    EXPECT_THAT(Texts("Watched"), Contains("Esc leads back"));
    Engine::Input::TellGamepad(1, "Pad");
    Press(Engine::GamepadButton::North);
    EXPECT_THAT(Texts("Watched"), Contains("Start leads back"));

    const auto look = [] {
        return GameCamera::Current()->Camera()->GetTransform().Rotation().Yaw();
    };
    Engine::Input::TellMouse({600, 300}, {900, 0});
    Play(0.5);
    // The computer's players are stopped on the server, so the one followed doesn't turn. What
    // changes in the view after that comes from the camera.
    battles.Newest().On([](BattleManager* battle) {
        for (const auto& other : battle->GetPlayers())
            other->aiControlled = false; // so that nobody turns
    });
    Play(1);
    const float before = look();
    Press(Engine::Key::Space);
    Play(0.5);
    // DeltaAngle gives the shorter way round: 359 and 1 degrees are 2 apart and not 358. One
    // degree of tolerance is left for what still settles.
    EXPECT_NEAR(Engine::Mathf::DeltaAngle(before, look()), 0, 1) << "he turns the camera on from where it looks";

    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(Reach("StartScreen", 9)) << "without waiting for a result";
    EXPECT_EQ(ClientManager::Instance()->State(), State::Idle);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

// Friends have a sign, on whichever side they are.
TEST_F(OnlineRoadTest, BeforeAMatchSquadsAreToldFromWhoComesAlone) {
    MatchInfo match = MatchInfo::GenerateFakeMatchInfo(Data::LevelId(1), {std::make_shared<BattleManager::Player>()});
    const char* names[] = {"Own", "Enemy", "Mate", "Enemy's mate", "Ally", "Enemy alone", "Ally's mate"};
    // Places 0, 2, 4 and 6 go to the player's team, the odd ones to the other. The names say what
    // the pairs below make of them.
    for (std::size_t i = 0; i < std::size(names); ++i) {
        match.Players.at(i).Name = names[i];
        match.Players[i].Team = i % 2 == 0 ? TeamId::GANG : TeamId::SWAT;
    }
    match.Players[0].PlayerId = Account::Instance().PlayerId();
    // The first of each pair gets the squad of the second. That leaves "Enemy alone", at place 5,
    // outside the squads that are made here.
    for (const auto& [mate, other] : {std::pair(2, 0), {3, 1}, {6, 4}})
        match.Players[mate].GroupIndex = match.Players[other].GroupIndex;
    player->friends = {server.AddPlayer("Enemy alone").account.playerId};
    match.Players[5].PlayerId = player->friends.front();
    // The list of friends is emptied on the client, so the sign has to come from what the screen
    // learns of them now.
    Friends::Instance().Clear(); // as after a start
    UIManager::Instance()->ActivateGameInfoScreen(match, true, false);
    ASSERT_TRUE(Reach("GameInfoScreen"));
    world.Run(1);

    // Gathers the colour of each text by what it says. On the way it looks for a sign of
    // friendship beside it, which may be active just beside the one friend, though he is on the
    // other side.
    std::map<std::string, Engine::Color> colors;
    for (const auto* text :
         UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<Engine::UIText>()) {
        colors[text->GetText()] = text->GetColor();
        if (const Engine::Transform* sign = text->GetTransform().GetParent()->Find("Friend"))
            EXPECT_EQ(sign->IsActiveInHierarchy(), text->GetText() == "Enemy alone") << text->GetText();
    }
    // Whoever is in a squad has the same colour, whichever team or squad it is. The one who came
    // alone must differ from it.
    for (const char* name : {"Own", "Enemy", "Enemy's mate", "Ally", "Ally's mate"}) {
        ASSERT_TRUE(colors.contains(name));
        EXPECT_EQ(colors[name], colors["Mate"]) << name;
    }
    EXPECT_NE(colors["Enemy alone"], colors["Mate"]);
}

// Nobody chooses a loadout there: the season draws a hero, and the player sees whom and what he begins with.
TEST_F(OnlineRoadTest, BeforeABattleRoyaleThePlayerSeesTheHeroDrawnForHim) {
    const Data::LevelId island(37);
    const MatchInfo match = MatchInfo::GenerateFakeMatchInfo(island, {std::make_shared<BattleManager::Player>()});
    // The hero is in the match's data from the beginning, but the screen must not give him away at
    // once. His name is missing at first and has to stand there five seconds later.
    const Data::HeroId drawn(match.Players.front().Presets.front().Hero.Id);
    UIManager::Instance()->ActivateGameInfoScreen(match, true, false);
    ASSERT_TRUE(Reach("GameInfoScreen"));
    const std::string name = HeroIdExtensions::GetData(drawn)->GetFormatedName(false);
    EXPECT_THAT(Texts(), Not(Contains(name)));
    Play(5);
    EXPECT_THAT(Texts(), Contains(name));
}

// There he plays whom the draw gave him.
TEST_F(OnlineRoadTest, AfterTheIslandThePlayersOwnHeroesStandInTheMenu) {
    server.nextLevel = Data::LevelId(37);
    // The names are read before the match and once more after it. On the island he plays another
    // hero, and neither the row of heroes nor the chosen preset may keep anything of that.
    const std::vector<std::string> heroes = Texts("StartScreen/Presets");
    ASSERT_THAT(heroes, Contains("Castor"));
    const int chosen = Account::Instance().ActivePreset();
    StartMatch();
    Play(2);
    Press(Engine::Key::Escape);
    EXPECT_THAT(Dialog(), HasSubstr("Nobody plays for you on the island"));
    Click("Confirm");
    ASSERT_TRUE(Reach("StartScreen"));
    Settle();
    EXPECT_EQ(Texts("StartScreen/Presets"), heroes);
    EXPECT_EQ(Account::Instance().ActivePreset(), chosen);
}

// Others fight on, but his match is over.
TEST_F(OnlineRoadTest, WhoFallsOnTheIslandReadsWhoDidItUntilTheRewardsCome) {
    server.nextLevel = Data::LevelId(37);
    StartMatch();
    const std::string killer = Duel(false);
    // Five looks, one a second. Killer and place must stay readable through all of them, and the
    // place must stand there once and not twice.
    for (int second = 1; second <= 5; ++second) {
        Play(1);
        EXPECT_THAT(Texts("GameScreen/Killer"), Contains(killer)) << second;
        EXPECT_EQ(std::ranges::count(Texts(), "You finished at number 15."), 1) << second;
        EXPECT_THAT(Texts("Compass"), IsEmpty()) << "his device counts no more who is left";
    }
    EXPECT_TRUE(Reach("FakeGameResultScreen", 5));
}

TEST_F(OnlineRoadTest, WhoFallsOnTheIslandWhileHisLineIsBrokenStillReadsHisPlace) {
    server.nextLevel = Data::LevelId(37);
    StartMatch();
    battles.Newest().DropPlayers();
    // He falls on the server while his line is broken, so no message of it can reach him as it
    // happens. His place has to be told once he is connected again.
    battles.Newest().On([own = Account::Instance().PlayerId()](BattleManager* battle) {
        battle->GetCharacter(own)->Health()->ForceSetValue(0, {});
    });
    EXPECT_TRUE(PlayUntil([&] { return std::ranges::count(Texts(), "You finished at number 15.") == 1; }, 15));
}

TEST_F(OnlineRoadTest, WhomAGrenadeOfTheFallenHitsOnTheIslandCountsForHim) {
    server.nextLevel = Data::LevelId(37);
    StartMatch();
    Duel(false);
    Play(3);
    battles.Newest().On([own = Account::Instance().PlayerId()](BattleManager* battle) {
        const auto& players = battle->GetPlayers();
        // A living enemy is sought and then falls to a grenade whose owner is the dead player. The
        // client is already on its way to the rewards, and the elimination must still be booked to
        // him.
        const auto enemy = std::ranges::find_if(players, [&](const auto& player) {
            return player->id != own && !player->ActiveAvatar()->Health()->IsDead;
        });
        (*enemy)->ActiveAvatar()->Health()->SetValue(0, {battle->GetCharacter(own), DamageType::FragGrenade});
    });
    ASSERT_TRUE(Reach("FakeGameResultScreen", 5));
    EXPECT_EQ(Served().totalKills, 1);
}

// As the meta server arranges the match.
TEST_P(OfferedLevelTest, IsPlayedWithoutAComplaint) {
    server.nextLevel = Data::LevelId(GetParam());
    StartMatch();
    Play(10);
    // Warnings count here as well as errors, so a level that runs but complains fails. The ten
    // seconds after the start give the fight time to begin.
    EXPECT_THAT(world.Errors(), IsEmpty());
    EXPECT_THAT(world.Warnings(), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Shipped, OfferedLevelTest, testing::Values(1, 2, 3, 4, 5, 6, 7, 37, 38));
