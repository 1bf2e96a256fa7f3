/*
 * Checks when queued messages reach the player, in which order, and what happens to one that is
 * covered or outdated. The tests tell announcements through the fixture, let the served world run
 * and then compare what was heard or read. Two kinds are used: a callback that collects words in
 * the fixture, and real dialogs that are closed one by one like a player would. Since
 * announcements come only while the world runs, a test has to let time pass before it looks.
 */
#include "guide/Announcements.h"

#include "engine/device/PlatformBridge.h"
#include "engine/input/Input.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "session/ClientManager.h"
#include "social/GroupRequests.h"
#include "social/clan/Clan.h"
#include "ui/ServedMenus.h"
#include "ui/options/OptionsScreen.h"
#include "ui/popups/PopupMessageManager.h"

using namespace Game;
using Engine::Key;
using Rank = Announcement::Rank;
using testing::StartsWith;

namespace {

struct AnnouncementsTest : ServedMenus {
    // Holds for each test of this fixture: whatever it did, the world must have logged no error by
    // the end.
    void TearDown() override { EXPECT_THAT(world.Errors(), testing::IsEmpty()); }

    void Tell(std::string word, Rank rank, Moment when = Moment::InMenu) {
        // The callback writes into the fixture and returns true, so it counts as said. The word is
        // captured by copy because the callback runs later, when Tell has long returned.
        Announcements::Tell({.rank = rank, .when = when, .say = [this, word] {
                                 heard += word;
                                 return true;
                             }});
    }
    std::string Hear() {
        // Takes the words out as it returns them, so the next call reports only what was said
        // since.
        world.Run(0.5);
        return std::exchange(heard, {});
    }
    // One after the other, as he closes them.
    std::vector<std::string> ReadAll() {
        // Waits for the next popup or the kit screen, notes it and closes it, until nothing more
        // comes in the time given. A dialog is noted by its text, another popup by its name, and
        // the kit screen, which is no popup, by the screen's name. The limit of 20 ends the loop
        // if something comes back again and again.
        std::vector<std::string> read;
        while (RunUntil([] { return !Popup().empty() || Screen() == "KitOpeningScreen"; }, 6) && read.size() < 20) {
            Settle();
            read.push_back(!Dialog().empty() ? Dialog() : Popup().empty() ? Screen() : Popup());
            Popup().empty() ? SeeRewards() : Press(Key::Escape);
        }
        return read;
    }

    std::string heard;
};

TEST_F(AnnouncementsTest, EachIsSaidOnceInItsMoment) {
    server.searchSeconds = 60;
    ServedGuest mate(*this);
    // A switch, so the same call serves as begin and as end: the first makes the mate ready, the
    // second takes it back. It runs in the mate's own world, and the 0.3 that follow give the
    // player's world time to hear of it.
    const auto changeMind = [&, this] {
        mate.On([&] {
            GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus();
            mate.Settle();
        });
        world.Run(0.3);
    };
    const auto openDialog = [] {
        Game::Popups().ShowDialogMessage("Read this.");
    };
    const auto escape = [this] {
        Press(Key::Escape);
    };
    const auto type = [](bool isTyping) {
        return [isTyping] {
            Engine::Input::SetIsTyping(isTyping);
        };
    };
    const auto search = [this] {
        Click("PlayButton");
        RunUntil([] { return Screen() == "MatchmakingScreen" && !UIManager::Instance()->IsBusy(); });
    };
    const auto giveUp = [this] {
        ClientManager::Instance()->LeaveMatch();
        RunUntil([] { return Screen() == "StartScreen" && !UIManager::Instance()->IsBusy(); });
    };
    // In each row the two texts together hold all four words exactly once. During the search, for
    // example, "free " is said at once and the other three follow when it is given up. The first
    // row has no actions, yet both are called, so an empty Engine::Action must be callable.
    const struct {
        const char* at;
        Engine::Action<> begin, end;
        const char *meanwhile, *afterwards;
    } cases[] = {
        {"rest", {}, {}, "free menu unhurried leisure ", ""},
        {"a dialog", openDialog, escape, "", "free menu unhurried leisure "},
        {"a text", type(true), type(false), "", "free menu unhurried leisure "},
        {"the search for a match", search, giveUp, "free ", "menu unhurried leisure "},
        {"a squad that waits for him",
         [&] {
             mate.JoinSquadOf(*this);
             changeMind();
         },
         changeMind, "free menu unhurried ", "leisure "},
    };
    for (const auto& [at, begin, end, meanwhile, afterwards] : cases) {
        SCOPED_TRACE(at);
        begin();
        Settle();
        // Told in the reverse of the expected order, so the test fails if the order of telling
        // decides.
        Tell("leisure ", Rank::Others, Moment::AtLeisure);
        Tell("unhurried ", Rank::Result, Moment::Unhurried);
        Tell("menu ", Rank::Service, Moment::InMenu);
        Tell("free ", Rank::Interrupted, Moment::Free);
        EXPECT_EQ(Hear(), meanwhile);
        end();
        Settle();
        EXPECT_EQ(Hear(), afterwards);
    }
}

TEST_F(AnnouncementsTest, NothingThatIsOverIsSaidAndNothingTwice) {
    bool isOver = false;
    Game::Popups().ShowDialogMessage("Read this.");
    // Waits behind the open dialog. The condition refers to the local variable, so it sees the
    // change made after the message was told.
    Announcements::Tell({.message = "Late",
                         .ok = {{}},
                         .isOver =
                             [&isOver] {
                                 return isOver;
                             }},
                        Rank::Others);
    for (int i = 0; i < 2; ++i)
        Announcements::Tell({.message = "Twice", .ok = {{}}}, Rank::Others);
    // Has to come before ReadAll, which closes the first dialog and so gives the waiting ones
    // their turn.
    isOver = true;
    EXPECT_THAT(ReadAll(), testing::ElementsAre("Read this.", "Twice"));
}

TEST_F(AnnouncementsTest, WhatSomethingElseCoversComesBack) {
    Announcements::Tell({.message = "You are out.", .ok = {{}}}, Rank::Others);
    ASSERT_TRUE(RunUntil([] { return Dialog() == "You are out."; }));
    Game::Popups().ShowDialogMessage("No connection.");
    Settle();
    EXPECT_EQ(Dialog(), "No connection.") << "an answer comes at once";
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil([] { return Dialog() == "You are out."; }));
    // Leaving for another screen takes the dialog away without an answer, so it must be shown once
    // more, and only once.
    UIManager::Instance()->ActivateOptionsScreen();
    Settle();
    EXPECT_THAT(ReadAll(), testing::ElementsAre("You are out.")) << "he had no time to read it";

    UI::PopupMessages().ShowChangeNameDialogMessage();
    Settle();
    // The name is typed but not confirmed, so it exists only in the entry field when the next
    // dialog covers it.
    Engine::Input::TellText("Heron");
    world.Step();
    Game::Popups().ShowDialogMessage("No connection.");
    Settle();
    Press(Key::Escape);
    Settle();
    EXPECT_THAT(Texts("Entry"), testing::Contains(testing::HasSubstr("Heron"))) << "he goes on writing";
    // Closed by the player himself this time, so it must not return.
    Press(Key::Escape);
    EXPECT_THAT(ReadAll(), testing::IsEmpty());
}

// He writes, and meanwhile everything happens at once.
TEST_F(AnnouncementsTest, AllThatWaitedIsReadOneByOne) {
    Served().matchesCount = 20;
    UI::PopupMessages().ShowChangeNameDialogMessage();
    Settle();
    LetPopupsCome();
    // The end time in the link is long past, so what waits is the message about that and not a
    // reward.
    Engine::PlatformBridge::Tell("OnDeepLink", "quellbrim://open?promocode=OLD&endTime=1.1.2020+0:00");
    // Long enough for the others to push in if they could; the name dialog must still be on top.
    world.Run(3);
    EXPECT_THAT(Dialog(), testing::HasSubstr("name"));
    Press(Key::Escape);
    EXPECT_THAT(ReadAll(), testing::ElementsAre("This link has run out.", "DailyRewardMessage", "KitOpeningScreen",
                                                "MarathonPopup"));
}

} // namespace
