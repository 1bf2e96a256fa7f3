#include "ui/progress/TournamentScreen.h"

#include "meta/messages/MatchMessages.h"
#include "ui/ServedMenus.h"
#include "ui/options/OptionsScreen.h"

using testing::Contains;
using testing::Not;

namespace {

void Enter(ServedMenus& menus) {
    menus.Open<Game::UI::OptionsScreen>();
    menus.Click("ACCOUNT");
    menus.Click("ENTER A TOURNAMENT");
    Engine::Input::TellText("harbour");
    menus.world.Step();
    menus.Click("Confirm");
}

struct TournamentScreenTest : ServedMenus {};

// Two leaders in worlds of their own choose in turn, and each sees what the other has chosen.
TEST_F(TournamentScreenTest, LeadersChooseInTurn) {
    Enter(*this);
    Settle();
    EXPECT_THAT(Texts("Action"), Contains("CHOOSE THE MAP"));
    EXPECT_THAT(Texts("Map/Name"), Not(Contains(""))) << "what he considers is shown";
    Click("Continue");
    EXPECT_THAT(Texts("Action"), Contains(testing::HasSubstr("Waiting for")));

    ServedGuest guest(*this);
    guest.On([&] {
        Enter(guest);
        guest.Settle();
        EXPECT_THAT(guest.Texts("Action"), Contains("CHOOSE YOUR SIDE"));
        guest.Click("Gang: Side A");
        guest.Click("Continue");
    });
    world.Run(4); // until it asks again
    EXPECT_THAT(Texts("Map"), Contains("SWAT: Side B"));
    EXPECT_THAT(Texts("Action"), Contains("BAN A HERO"));
    Click("Continue");
    guest.On([&] {
        for (const char* ban : {"BAN A HERO", "BAN AN ABILITY"}) {
            ASSERT_TRUE(guest.RunUntil([&] { return testing::Value(guest.Texts("Action"), Contains(ban)); })) << ban;
            guest.Click("Continue");
        }
    });
    for (const char* ban : {"BAN AN ABILITY", "BAN WEAPONS"}) {
        ASSERT_TRUE(RunUntil([&] { return testing::Value(Texts("Action"), Contains(ban)); })) << ban;
        Click("Continue");
    }

    // What they settled is played, and the next match begins with its own choices.
    Click("Equipment");
    Click("Done");
    EXPECT_EQ(Screen(), "TournamentScreen");
    Click("Continue");
    ASSERT_THAT(server.Matches(), testing::SizeIs(1)) << Dialog();
    const Meta::MatchInfo match = server.Matches().front().info;
    const auto& choices = server.tournaments["harbour"].matches.front().choices;
    EXPECT_EQ(match.levelId, choices[0].levelId.Value());
    EXPECT_TRUE(server.FinishMatch(
        Engine::Json::Parse(R"({ "match_id": ")" + match.matchId + R"(", "winners": "gang", "rounds": [{}] })")));
    EXPECT_EQ(server.tournaments["harbour"].matches.size(), 2u);
    guest.On([&] {
        ASSERT_TRUE(guest.RunUntil([&] { return testing::Value(guest.Texts(), Contains("Played  1")); }));
        EXPECT_THAT(guest.Texts("Action"), Contains(testing::HasSubstr("chooses the map")));
    });
}

// After a match he comes from the start again.
TEST_F(TournamentScreenTest, TheLastCodeIsOfferedAgain) {
    Enter(*this);
    Settle();
    Game::UIManager::Instance()->ActivateStartScreen();
    Settle();
    Open<Game::UI::OptionsScreen>();
    Click("ACCOUNT");
    Click("ENTER A TOURNAMENT");
    Click("Confirm");
    Settle();
    EXPECT_EQ(Screen(), "TournamentScreen");
}

// The server may have nothing to play yet, or take something back.
TEST_F(TournamentScreenTest, ASeriesWithoutMatchesDoesNoHarm) {
    server.On<Meta::GetTournamentMatchSeriesRequest>(
        [](ServedPlayer&, const auto&, auto& response) { response.tournamentMatchSeries = {}; });
    Enter(*this);
    Settle();
    EXPECT_EQ(Screen(), "TournamentScreen");
    EXPECT_THAT(Texts("TournamentScreen"), Not(Contains("Continue")));
    world.Run(4); // it asks again
}

} // namespace
