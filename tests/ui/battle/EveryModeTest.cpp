/*
 * Plays matches and the menus around them, and checks what the player sees and which loadout he
 * ends up with. Some tests run one offline client; the others couple two clients, each in a world
 * of his own, with battle servers over a network in memory. These move by PlayUntil(), which steps
 * network, servers and both worlds together, and reach the second player through guest.On(),
 * because screens, account and client belong to the current world. Menus are driven by clicks and
 * keys, while deaths and results are forced on the battle directly.
 */
#include "abilities/buffs/BuffsLogic.h"
#include "account/AccountActions.h"
#include "battle/BattlePlayer.h"
#include "battle_net/MemoryNetwork.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "content/battle/MissionType.h"
#include "core/audio/Ears.h"
#include "engine/ui/Selectable.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/battle/Battles.h"
#include "session/ClientManager.h"
#include "session/ServerRespawnState.h"
#include "social/Group.h"
#include "ui/ServedMenus.h"
#include "ui/loadout/LoadoutPresets.h"

#include <algorithm>

using namespace Game;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct AloneTest : OfflineMenus {};

// Two players on one server, each in a world of his own, and their battle servers on a network in memory.
struct PairTest : ServedMenus {
    PairTest() {
        server.searchSeconds = 8;
        Prepare(*this);
        guest.On([&] { Prepare(guest); });
    }
    // Connections end before the network does.
    ~PairTest() override {
        // This body runs before the members are destroyed, so network and battles still exist
        // while both clients shut down. A world without an active environment is passed over.
        const auto close = [] {
            if (Vexnet::NetworkEnviroment::IsActive())
                Vexnet::NetworkEnviroment::Shutdown();
        };
        guest.On(close);
        close();
    }

    void Prepare(ServedMenus& menus) {
        network.Use();
        menus.Served().rating = 500; // he needs no introduction
        menus.Tell();
    }
    // Steps everything until the condition holds in both worlds at the same moment, and returns
    // whether it did. The condition is asked in one world after the other, so it must read the
    // current singletons and not capture one side's objects. With a condition that is always false
    // this is a plain wait of the given seconds.
    bool PlayUntil(const std::function<bool()>& isTrueForBoth, double seconds) {
        const auto isReached = [&] {
            return isTrueForBoth() && guest.On(isTrueForBoth);
        };
        // The condition is tested before the step, so a state that is already there costs no time.
        // It is asked again after the loop, as the last step may have reached it.
        for (double left = seconds; left > 0 && !isReached(); left -= Engine::World::FixedDeltaTime) {
            network.Advance(15);
            battles.Step();
            world.Step();
            guest.On([&] { guest.world.Step(); });
        }
        return isReached();
    }
    // By whatever follows a match.
    static void GoOn(ServedMenus& menus) {
        // Takes at most one action per call, so the caller repeats it with time in between until
        // the start screen is there. While the UI is busy nothing is pressed.
        if (UIManager::Instance()->IsBusy() || Screen() == "StartScreen")
            return;
        if (!Popup().empty() || Screen() == "ZombieModeScreen")
            menus.Press(Engine::Key::Escape);
        else if (testing::Value(Texts(), Contains("CONTINUE")))
            menus.Click("CONTINUE");
        else if (Screen() == "RatingTablesScreen" && testing::Value(Texts(), Contains("CLAIM")))
            menus.Click("CLAIM");
    }

    // The order matters: battles takes its choice from network, and the guest is built on this
    // fixture. They are destroyed in reverse, the network last.
    MemoryNetwork network{7};
    Battles battles{server, network.Choice()};
    ServedGuest guest{*this};
};

struct FriendsTogetherTest : PairTest {
    // With these loadouts, first the guest's.
    void GetReady(int guests, int own) {
        guest.JoinSquadOf(*this);
        guest.On([&] {
            Account::Instance().SetActivePreset(guests);
            guest.Click("PlayButton");
        });
        Settle();
        Account::Instance().SetActivePreset(own);
        Click("PlayButton");
    }
    std::vector<int> Played() {
        // Waits a second, then looks up the hero each character was spawned with in its own
        // player's account. The result holds the presets' indices, the guest's first, as in
        // GetReady(): {1, 0} means that the guest plays preset 1 and the host preset 0.
        PlayUntil([] { return false; }, 1);
        const auto played = [] {
            const Character& character = *BattleManager::Instance()->LocalCharacter();
            return Account::Instance().GetPresetIndexByHeroId(character.battleLogic->spawnData.hero.id);
        };
        return {guest.On(played), played()};
    }
};

struct TogetherTest : PairTest, testing::WithParamInterface<std::vector<int>> {};

} // namespace

TEST_F(AloneTest, OneModeAfterTheOther) {
    // mode names the filter's button, winner goes to FinishBattle(), and result has to be among
    // the texts of the screen that follows. In "Control" SWAT wins and he reads "DEFEAT", as he
    // fights for GANG. TeamId::NONE means that his own death ends the match for him.
    const struct {
        const char* mode;
        TeamId winner;
        const char* result;
    } matches[] = {{"TeamDeathmatch", TeamId::GANG, "VICTORY"},
                   {"Zombies", TeamId::ZOMBIE, "Floors cleared: 0"},
                   {"Control", TeamId::SWAT, "DEFEAT"},
                   {"Undefined", TeamId::A, "VICTORY"},
                   {"BattleRoyale", TeamId::NONE, "The others fought on"},
                   {"Deathmatch", TeamId::GANG, "VICTORY"},
                   {"PointControlScoring", TeamId::GANG, "VICTORY"}};
    Account::Instance().SetActivePreset(1);
    for (const auto& [mode, winner, result] : matches) {
        SCOPED_TRACE(mode);
        Click("StartScreen/Play");
        Click(std::string("Filters/") + mode);
        Click("IntelScreen/Play");
        ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }));
        world.Run(3);
        if (winner == TeamId::NONE) { // nobody has to wait for the others there
            BattleManager::Instance()->LocalCharacter()->Health()->SetValue(0, {});
            world.Run(7);
            EXPECT_THAT(Texts("Compass"), Contains("14")) << "he sees how many are left";
            Press(Engine::Key::Escape);
        } else {
            BattleManager::Instance()->FinishBattle(winner);
        }
        ASSERT_TRUE(RunUntil([] { return Screen() != "GameScreen"; }, 15));
        Settle();
        EXPECT_THAT(Texts(Screen()), Contains(result));
        Click("Continue");
        ASSERT_EQ(Screen(), "StartScreen");
        EXPECT_EQ(Account::Instance().ActivePreset(), 1) << "also after modes in which nobody has a choice";
    }
    EXPECT_THAT(world.Errors(), IsEmpty());
    // Each() also holds for an empty list: this warning may occur, but a different one fails the
    // test.
    EXPECT_THAT(world.Warnings(), Each(HasSubstr("Out of free explosions")));
}

TEST_F(AloneTest, TheMenuShowsWhomOnePlayedLast) {
    for (const bool isLeft : {false, true}) {
        SCOPED_TRACE(isLeft);
        Account::Instance().SetActivePreset(1);
        Click("StartScreen/Play");
        Click("IntelScreen/Play");
        ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }));
        Settle();
        BattleManager& battle = *BattleManager::Instance();
        const BattleManager::Player& own = *battle.LocalCharacter()->Player;
        EXPECT_EQ(own.activeAvatar, 1);
        battle.LocalCharacter()->Health()->SetValue(0, {});
        world.Run(2.5);
        // Pressed while he is dead, the key moves the choice from preset 1 to 2, with which he
        // comes back.
        Press(Engine::Key::RightArrow);
        ASSERT_TRUE(RunUntil([&] { return battle.IsLocalPlayerAlive(); }, 20));
        EXPECT_EQ(own.activeAvatar, 2);
        if (isLeft) {
            Press(Engine::Key::Escape);
            Click("Confirm");
        } else {
            battle.FinishBattle(TeamId::GANG);
            ASSERT_TRUE(RunUntil([] { return Screen() == "GameResultScreen"; }, 15));
            Settle();
            Click("Continue");
        }
        ASSERT_TRUE(RunUntil([] { return Screen() == "StartScreen"; }));
        Settle();
        EXPECT_EQ(Account::Instance().ActivePreset(), 2);
    }
}

TEST_F(AloneTest, EarsRingNoLongerThanTheFightGoesOn) {
    const Ears ears;
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen" && !UIManager::Instance()->IsBusy(); }, 20));
    const BattleManager& battle = *BattleManager::Instance();
    const auto enemy =
        std::ranges::find(battle.GetPlayers(), TeamId::SWAT, [](const auto& player) { return player->teamId; });
    battle.LocalCharacter()->buffLogic->ApplyBuff(Data::BuffId(23), {(*enemy)->ActiveAvatar(), DamageType::Pistol});
    world.Run(0.3);
    const auto sources = Engine::Scenes::FindObjects<Engine::AudioSource>();
    const auto ringing = std::ranges::find_if(
        sources, [](const auto* source) { return source->clip && source->clip->name == "RingingLoop"; });
    ASSERT_NE(ringing, sources.end());
    // A source that plays moves its position, one that is paused or stopped keeps it. Asking takes
    // 0.1 seconds of the world's time.
    const auto isHeard = [&] {
        const float before = (*ringing)->GetTime();
        world.Run(0.1);
        return (*ringing)->GetTime() != before;
    };
    EXPECT_TRUE(isHeard());
    Press(Engine::Key::Escape);
    EXPECT_THAT(Dialog(), HasSubstr("Leave"));
    EXPECT_FALSE(isHeard()) << "all else stands still, too";
    Press(Engine::Key::Escape);
    EXPECT_TRUE(isHeard());
}

// The hero whom everybody has may be in all of them.
TEST_F(AloneTest, OfTwoLoadoutsWithOneHeroTheChosenOneStays) {
    AccountActions& account = AccountActions::Instance();
    std::vector<AccountPreset> loadouts = account.Presets();
    // Now two presets have this hero, and a search by hero alone could stop at index 0.
    loadouts[2].heroId = loadouts[0].heroId;
    account.UpdatePresets(2, loadouts);
    account.SetActivePreset(2);
    Click("StartScreen/Play");
    Click("IntelScreen/Play");
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }));
    Settle();
    EXPECT_EQ(BattleManager::Instance()->LocalCharacter()->Player->activeAvatar, 2);
    EXPECT_EQ(account.ActivePreset(), 2);
    // Preset 2 already has the hero, so the call must leave it active instead of going to preset
    // 0.
    account.ActivatePresetOf(loadouts[0].heroId); // as matches online do
    EXPECT_EQ(account.ActivePreset(), 2);
}

TEST_P(TogetherTest, OneMatchAfterTheOther) {
    for (const int level : GetParam()) {
        SCOPED_TRACE(level);
        server.nextLevel = Data::LevelId(level);
        Click("PlayButton");
        guest.On([&] { guest.Click("PlayButton"); });
        ASSERT_TRUE(PlayUntil([] { return Screen() == "GameScreen"; }, 60));
        // Asked on the server's side: one battle with exactly two players who aren't bots shows
        // that they weren't put into separate matches.
        battles.Newest().On([](BattleManager* battle) {
            EXPECT_EQ(std::ranges::count(battle->GetPlayers(), false, [](const auto& player) { return player->isBot; }),
                      2)
                << "they play together";
        });
        PlayUntil([] { return false; }, 3);
        battles.Newest().On([](BattleManager* battle) {
            // A battle royale ends for the two by their deaths, as in the offline test; elsewhere
            // the first player's team is declared the winner.
            for (const auto& player : battle->GetPlayers())
                if (!player->isBot && battle->MissionType() == MissionType::BattleRoyale)
                    player->ActiveAvatar()->Health()->SetValue(0, {});
            if (battle->MissionType() != MissionType::BattleRoyale)
                battle->FinishBattle(battle->GetPlayers().front()->teamId);
        });
        ASSERT_TRUE(
            PlayUntil([] { return Screen() != "GameScreen" || testing::Value(Texts(), Contains("CONTINUE")); }, 20));
        // Up to 60 rounds of one second. Until both are back, each of them gets another push, as
        // their screens may differ.
        for (int i = 0; i < 60 && !PlayUntil([] { return Screen() == "StartScreen"; }, 1); ++i) {
            GoOn(*this);
            guest.On([&] { GoOn(guest); });
        }
        ASSERT_EQ(Screen() + guest.On([] { return Screen(); }), "StartScreenStartScreen");
    }
    EXPECT_THAT(world.Errors(), IsEmpty());
    EXPECT_THAT(world.Warnings(), IsEmpty());
}

// The match begins with heroes in the order of the players, as the meta server knows nobody's choice.
TEST_F(FriendsTogetherTest, FriendsPlayTheHeroesWhomTheyChose) {
    GetReady(0, 1);
    ASSERT_TRUE(PlayUntil([] { return Screen() == "GameScreen"; }, 60));
    EXPECT_THAT(Played(), ElementsAre(0, 1));
}

TEST_F(FriendsTogetherTest, WhoseHeroAFriendHasReadsItAndGetsHimOnceHeIsFree) {
    GetReady(0, 0);
    ASSERT_TRUE(PlayUntil(
        [] { return ClientManager::Instance()->State() == ClientManager::ClientState::GameStartCountdown; }, 60));
    PlayUntil([] { return false; }, 0.4);
    const auto isTold = [] {
        return testing::Value(Texts(), Contains(HasSubstr("is in your team already")));
    };
    // Unequal means that exactly one was refused. If it is the host who reads the message, the
    // guest has the hero.
    ASSERT_NE(isTold(), guest.On(isTold)) << "one of them has him";
    const bool isGuestFirst = isTold();
    const auto change = [] {
        return ClientManager::Instance()->SelectPreset(1);
    };
    // The one who has the hero moves on to preset 1, which frees preset 0 for the other. So with
    // the guest first, he ends with 1 and the host with 0.
    EXPECT_TRUE(isGuestFirst ? guest.On(change) : change());
    PlayUntil([] { return false; }, 0.4);
    EXPECT_FALSE(isTold() || guest.On(isTold));
    ASSERT_TRUE(PlayUntil([] { return Screen() == "GameScreen"; }, 60));
    EXPECT_THAT(Played(), isGuestFirst ? ElementsAre(1, 0) : ElementsAre(0, 1));
}

TEST_F(FriendsTogetherTest, WhoPressesTheHeroWhomHeWasGivenKeepsHim) {
    battles.givesTimeToRead = true;
    GetReady(0, 0);
    ASSERT_TRUE(PlayUntil(
        [] { return ClientManager::Instance()->State() == ClientManager::ClientState::GameStartCountdown; }, 60));
    PlayUntil([] { return false; }, 1);
    // Both asked for preset 0, so one was given a different hero and has a missed one on record.
    const bool isGuestGiven = guest.On([] { return ClientRespawnState::MissedHero() != nullptr; });
    const auto given = [&](auto ask) {
        return isGuestGiven ? guest.On(ask) : ask();
    };
    const auto hero = [] {
        return ClientRespawnState::GetLocalPlayerHero();
    };
    const Data::HeroId before = given(hero);
    given([&] {
        for (const auto* preset : Engine::Scenes::FindObjects<UI::LoadoutPreset>())
            if (auto* button = preset->GetSceneObject().GetComponentInChildren<Engine::Button>();
                preset->GetInfo() == before && button->IsInteractable())
                button->onClick.Raise();
        return 0;
    });
    PlayUntil([] { return false; }, 0.4);
    // The other player gives up the contested hero, who would otherwise pass to the one who missed
    // him, as in the test before.
    const auto change = [] {
        return ClientManager::Instance()->SelectPreset(2);
    };
    EXPECT_TRUE(isGuestGiven ? change() : guest.On(change));
    PlayUntil([] { return false; }, 0.4);
    EXPECT_EQ(given(hero), before);
}

TEST_F(FriendsTogetherTest, WhoWantsTheHeroOfAFriendReadsWhyHeKeepsHisOwn) {
    battles.givesTimeToRead = true;
    GetReady(0, 1);
    ASSERT_TRUE(PlayUntil(
        [] { return ClientManager::Instance()->State() == ClientManager::ClientState::GameStartCountdown; }, 60));
    PlayUntil([] { return false; }, 1);
    // True although the guest has that hero: the result doesn't tell whether the wish is granted,
    // the text does.
    EXPECT_TRUE(ClientManager::Instance()->SelectPreset(0));
    PlayUntil([] { return false; }, 0.4);
    EXPECT_THAT(Texts(), Contains(HasSubstr("is in your team already")));
}

// Two runs of two matches each, so the second match meets whatever the first left behind.
INSTANTIATE_TEST_SUITE_P(Modes, TogetherTest, testing::Values(std::vector{37, 6}, std::vector{38, 4}));
