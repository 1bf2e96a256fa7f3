#include "ui/progress/TournamentScreen.h"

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
    Click("Continue");
    EXPECT_THAT(Texts("Action"), Contains(testing::HasSubstr("Waiting for")));

    ServedGuest guest(*this);
    guest.On([&] {
        Enter(guest);
        guest.Settle();
        EXPECT_THAT(guest.Texts("Action"), Contains("CHOOSE YOUR SIDE"));
        guest.Click("Continue");
    });
    world.Run(4); // until it asks again
    EXPECT_THAT(Texts("Map"), Contains("Gang"));
    EXPECT_THAT(Texts("Action"), Contains("BAN AN OPERATOR"));
    const Data::HeroId banned = [&] {
        Click("Continue");
        return server.tournaments["harbour"].matches[0].choices[2].heroId;
    }();
    EXPECT_TRUE(banned.IsValidValue());

    // The match was played, and the next one begins with its own choices.
    auto& series = server.tournaments["harbour"];
    Meta::TournamentMatch next = series.matches[0];
    for (Meta::TournamentMatchChoice& choice : next.choices)
        choice = {.chooser = choice.chooser, .type = choice.type};
    series.matches[0].winner = Meta::TournamentMatch::Winner::TeamA;
    series.matches.push_back(next);
    ++series.version;
    world.Run(4);
    EXPECT_THAT(Texts("Action"), Contains("CHOOSE THE MAP"));
    EXPECT_THAT(Texts("History"), Contains("Played  1"));
}

} // namespace
