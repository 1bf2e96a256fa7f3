/*
 * Plays tournaments that players enter by a shared code, with several client worlds against one
 * server in the same test. The leaders of the two teams choose map, side and bans in turn; a
 * choice goes to the server, and the other clients learn of it when they next ask, so time has to
 * run between one leader's click and the other's check. What they share is the series kept under
 * its code in server.tournaments, which tests also change directly. One fixture stays in the
 * menus, the other plays real battles over a network in memory.
 */
#include "ui/progress/TournamentScreen.h"

#include "account/Account.h"
#include "battle/BattlePlayer.h"
#include "battle_net/MemoryNetwork.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/weapons/WeaponData.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Scene.h"
#include "engine/ui/EventSystem.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "progression/Tournament.h"
#include "servers/battle/Battles.h"
#include "servers/meta/Ledger.h"
#include "servers/meta/operations/Tournaments.h"
#include "session/ClientManager.h"
#include "ui/ServedMenus.h"
#include "ui/battle/intel/MapPreview.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/options/OptionsScreen.h"

using testing::Contains;
using testing::Not;

namespace {

// Leaves the client on its way to the tournament and doesn't settle, which is up to the caller.
// The step between typing and Confirm lets the field take the text. For a guest this has to be
// called inside his On(), so that his world is the current one.
void Enter(ServedMenus& menus) {
    menus.Open<Game::UI::OptionsScreen>();
    menus.Click("PRIVATE MATCHES");
    menus.Click("ENTER A TOURNAMENT");
    Engine::Input::TellText("harbour");
    menus.world.Step();
    menus.Click("Confirm");
}

struct TournamentScreenTest : ServedMenus {
    // To the right of its middle.
    static float PlaceOnMap(std::string_view team) {
        // Reads whichever screen is current, so inside a guest's On() it measures his map. A
        // negative result is left of the middle. The screen must have a map, as the pointer is not
        // checked.
        const auto* map = Game::UIManager::Instance()
                              ->CurrentScreen()
                              ->GetSceneObject()
                              .GetComponentInChildren<Game::UI::MapPreview>();
        return map->GetTransform().Find(team)->LocalPosition().x;
    }
};

// Two leaders in worlds of their own choose in turn, and each sees what the other has chosen.
TEST_F(TournamentScreenTest, LeadersChooseInTurn) {
    Enter(*this);
    Settle();
    EXPECT_THAT(Texts("Action"), Contains("CHOOSE THE MAP"));
    EXPECT_THAT(Texts("Map/Name"), Not(Contains(""))) << "what he considers is shown";
    Click("Continue");
    EXPECT_THAT(Texts("Action"), Contains(testing::HasSubstr("Waiting for")));
    Press(Engine::GamepadButton::DpadRight); // he waits by gamepad

    ServedGuest guest(*this);
    guest.On([&] {
        Enter(guest);
        guest.Settle();
        EXPECT_THAT(guest.Texts("Action"), Contains("CHOOSE YOUR SIDE"));
        EXPECT_LT(PlaceOnMap("Swat"), 0) << "the own team is at the left, whichever it is";
        guest.Click("Gang: Side A");
        EXPECT_LT(PlaceOnMap("Gang"), 0);
        guest.Click("Continue");
    });
    ServedGuest third(*this);
    third.On([&] {
        Enter(third);
        third.Settle();
        EXPECT_THAT(third.Texts("Ally"), Contains("Team 1")) << "neither is his";
    });
    // This client last asked before the guest chose. Since the guest took Gang on side A, SWAT on
    // side B is left for this team.
    world.Run(4); // until it asks again
    EXPECT_THAT(Texts("Map"), Contains("SWAT: Side B"));
    EXPECT_THAT(Texts("Action"), Contains("BAN A HERO"));
    Press(Engine::GamepadButton::South);
    EXPECT_EQ(Screen(), "TournamentScreen") << "he bans one, rather than going back";
    guest.On([&] {
        // The guest has two turns in a row here. As played in this test the order is: map by the
        // first leader, side by the guest, a hero by each, an ability by the guest, then ability
        // and weapons by the first. A double click that counted twice on the hero would use up the
        // guest's ability ban as well, and the wait for it would fail.
        for (const char* ban : {"BAN A HERO", "BAN AN ABILITY"}) {
            ASSERT_TRUE(guest.RunUntil([&] { return testing::Value(guest.Texts("Action"), Contains(ban)); })) << ban;
            guest.Click("Continue", 2); // which chooses once
            EXPECT_FALSE(Engine::EventSystem::IgnoresPresses()) << "he goes on to something else";
        }
    });
    for (const char* ban : {"BAN AN ABILITY", "BAN WEAPONS"}) {
        ASSERT_TRUE(RunUntil([&] { return testing::Value(Texts("Action"), Contains(ban)); })) << ban;
        EXPECT_THAT(Texts("TournamentScreen"), Not(Contains(testing::HasSubstr("Close combat"))))
            << "nothing could take that";
        Click("Continue");
    }

    third.JoinSquadOf(*this);
    third.On([&] {
        third.world.Run(4);
        EXPECT_THAT(third.Texts(), Contains("PLAY")) << "who comes into a team while he looks on";
    });

    // What they settled is played, and the next match begins with its own choices.
    Click("Equipment");
    Click("Done");
    EXPECT_EQ(Screen(), "TournamentScreen");
    Click("Continue");
    ASSERT_THAT(server.Matches(), testing::SizeIs(1)) << Dialog();
    server.Advance(3);
    // Giving up takes the player out of the match but leaves the match running. A new request with
    // the same code then finds it again, so the count stays at one and no second match is made.
    server.Answer(*player, Meta::StopMatchmakingRequest());
    EXPECT_FALSE(server.MatchOf(*player));
    Meta::StartMatchmakingRequest again;
    again.matchType = Meta::MatchType::Tournament;
    again.secret = "harbour";
    server.Answer(*player, again);
    EXPECT_TRUE(server.MatchOf(*player)) << "whoever has given it up comes back to it";
    EXPECT_THAT(server.Matches(), testing::SizeIs(1));
    const Meta::MatchInfo match = server.Matches().front().info;
    // Refers into the first match of the series, while FinishMatch() below adds a second one, so
    // it is read before that. The info of the match is a copy for the same reason.
    const auto& choices = server.tournaments["harbour"].matches.front().choices;
    EXPECT_EQ(match.levelId, choices[0].levelId.Value());
    EXPECT_TRUE(server.FinishMatch(
        Engine::Json::Parse(R"({ "match_id": ")" + match.matchId + R"(", "winners": "gang", "rounds": [{}] })")));
    EXPECT_EQ(server.tournaments["harbour"].matches.size(), 2u);
    Game::UIManager::Instance()->ActivateStartScreen();
    world.Run(30);
    EXPECT_TRUE(server.tournaments["harbour"].teamALeader) << "who still reads the result keeps his place";
    guest.On([&] {
        ASSERT_TRUE(guest.RunUntil([&] { return testing::Value(guest.Texts(), Contains("Played  1")); }));
        EXPECT_THAT(guest.Texts("Action"), Contains(testing::HasSubstr("chooses the map")));
    });
}

std::set<std::string> HeroesSeen() {
    std::set<std::string> names;
    // Two figures of the same hero give one name, as a set drops duplicates. A whole squad forced
    // to the same hero is therefore seen as a single entry.
    for (const Game::CharacterHeroSkin* skin : Engine::Scenes::FindObjects<Game::CharacterHeroSkin>(true))
        names.insert(skin->mesh->GetSceneObject().name);
    return names;
}

// Outlives the worlds that are connected by it.
struct WithBattleNetwork {
    MemoryNetwork network{7};
};

// Bases are built in the order written and destroyed in reverse, so the network is there before
// the first world and goes after the last. The constructor's body runs once the guests exist too,
// which lets All() be used in it.
struct TournamentOfSquads : WithBattleNetwork, ServedMenus {
    using State = Game::ClientManager::ClientState;

    template <class Call>
    auto On(ServedMenus& who, Call call) {
        // Makes the client's world the current one until the call returns, so that singletons such
        // as the UIManager are his. The result of the call is passed on.
        Engine::World::Scope scope(who.world.world);
        return call();
    }
    TournamentOfSquads() {
        for (ServedMenus* who : All())
            On(*who, [this] { network.Use(); });
    }
    std::vector<ServedMenus*> All() { return {this, &mate, &opponent}; }
    template <class Condition>
    bool RunUntil(Condition condition, double seconds) {
        // One pass moves the network, the battles, the server and then each client by a step, so
        // all of them share one clock. The condition is tried before each pass and once more at
        // the end. With a condition that is never true this is a plain wait of the given length.
        // It hides the function of the same name in ServedMenus, so the limit has to be given.
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime) {
            network.Advance(15);
            battles.Step();
            server.Live();
            for (ServedMenus* who : All())
                if (who != this || !isAway)
                    On(*who, [&] { who->world.Step(); });
        }
        return condition();
    }
    bool AreAll(State state) {
        return std::ranges::all_of(All(), [&](ServedMenus* who) {
            return On(*who, [&] { return Game::ClientManager::Instance()->State() == state; });
        });
    }
    std::string States() {
        std::string states;
        for (ServedMenus* who : All())
            states += On(*who, [] {
                return std::string(Engine::EnumName(Game::ClientManager::Instance()->State())) + " " + Screen() + " " +
                       Dialog() + "; ";
            });
        return states;
    }
    // Whoever's turn it is takes what is offered first.
    void Choose(Meta::TournamentMatchSeries& series) {
        // Keeps the number of the match and not a reference, so a match added to the series
        // meanwhile does no harm. Both leaders must be on the tournament screen, with this client
        // leading team A. The version has to grow with each click; if it doesn't, the ASSERT ends
        // this method, not the test that called it.
        const std::size_t match = series.matches.size() - 1;
        for (std::size_t i = 0; i < series.matches[match].choices.size(); ++i) {
            const bool isOurs = series.matches[match].choices[i].chooser == Meta::TournamentMatchChoice::Chooser::TeamA;
            ServedMenus& leader = isOurs ? static_cast<ServedMenus&>(*this) : opponent;
            const auto version = series.version;
            RunUntil([] { return false; }, 4); // until both have asked again
            On(leader, [&] { leader.Click("Continue"); });
            ASSERT_GT(series.version, version) << i << On(leader, [] { return Dialog(); });
        }
    }

    // Needs the server and the network of the two bases, which are built earlier. The guests are
    // declared after it and so are destroyed before it.
    Battles battles{server, network.Choice()};
    ServedGuest mate{*this}, opponent{*this};
    bool isAway = false; // the leader has closed the game
};

TEST_F(TournamentOfSquads, PlaysWithItsBansToTheEnd) {
    Ledger ledger(server);
    mate.JoinSquadOf(*this);
    // The mate enters first on purpose of the check below: being early must not make him the
    // leader in place of the one whose squad he joined.
    for (ServedMenus* who :
         {static_cast<ServedMenus*>(&mate), static_cast<ServedMenus*>(this), static_cast<ServedMenus*>(&opponent)})
        On(*who, [&] {
            Enter(*who);
            who->Settle();
        });
    Meta::TournamentMatchSeries& series = server.tournaments["harbour"];
    ASSERT_TRUE(series.teamALeader && series.teamBLeader);
    EXPECT_EQ(series.teamALeader->playerId, player->account.playerId) << "a mate leads nobody";
    EXPECT_EQ(series.teamBLeader->playerId, opponent.player->account.playerId);
    const int usual = Game::Account::Instance().GetPresetHero(Game::Account::Instance().ActivePreset()).Value();
    for (std::size_t played = 1; played <= 2; ++played) {
        SCOPED_TRACE(played);
        Choose(series);
        RunUntil([] { return false; }, 4);
        Click("Continue");
        EXPECT_THAT(Texts("MatchmakingScreen"), Contains(testing::HasSubstr("Waiting for the opponent")));
        RunUntil([] { return false; }, 1);
        for (ServedMenus* who : {static_cast<ServedMenus*>(this), static_cast<ServedMenus*>(&mate)})
            On(*who, [] { EXPECT_THAT(HeroesSeen(), testing::ElementsAre("Bolt")) << "his own is banned"; });
        On(opponent, [&] { opponent.Click("Continue"); });
        ASSERT_TRUE(RunUntil([&] { return AreAll(State::Playing); }, 60)) << Dialog();
        // A copy, since the series changes once the battle is finished.
        const Meta::TournamentMatch bans = series.matches.back();
        battles.Newest().On([&](Game::BattleManager* battle) {
            const auto playerOf = [&](const ServedMenus& who) {
                return *std::ranges::find(battle->GetPlayers(), who.player->account.playerId,
                                          &Game::BattleManager::Player::id);
            };
            EXPECT_EQ(playerOf(*this)->teamId, playerOf(mate)->teamId);
            EXPECT_NE(playerOf(*this)->teamId, playerOf(opponent)->teamId);
            // Looks at all fighters and not just the three clients. A preset with a banned hero
            // has to be blocked and must not be the one in use.
            for (const auto& fighter : battle->GetPlayers())
                for (std::size_t i = 0; i < fighter->presets.size(); ++i)
                    if (Game::TournamentMatchExtensions::IsHeroBanned(&bans, fighter->presets[i].hero.id)) {
                        EXPECT_TRUE(fighter->isPresetBlocked[i]);
                        EXPECT_NE(fighter->activePreset, static_cast<int>(i));
                    }
            battle->FinishBattle(playerOf(*this)->teamId);
        });
        ASSERT_TRUE(RunUntil([&] { return !server.MatchOf(*player) && AreAll(State::Idle); }, 60)) << States();
        EXPECT_EQ(series.matches[played - 1].winner, Meta::TournamentMatch::Winner::TeamA);
        ASSERT_TRUE(ledger.Keep());
        for (ServedMenus* who : All())
            On(*who, [&] {
                who->Settle();
                ASSERT_EQ(Screen(), "GameResultScreen");
                // The welcome comes after the first match and has to be closed there. The result
                // is then left once by its button and once by Escape, and both have to lead back
                // to the tournament.
                if (played == 1)
                    who->Click("LanternNightWelcome/Close");
                if (played == 1)
                    who->Click("CONTINUE");
                else
                    who->Press(Engine::Key::Escape);
                who->Settle();
                EXPECT_EQ(Screen(), "TournamentScreen");
                const Game::Account& account = Game::Account::Instance();
                EXPECT_EQ(account.GetPresetHero(account.ActivePreset()).Value(), usual) << "bans end with the match";
            });
    }
    EXPECT_EQ(series.matches.size(), 2u) << "who has won twice has won";
    EXPECT_THAT(Texts("TournamentScreen"),
                testing::AllOf(Contains("Played  2"), Contains(testing::HasSubstr("has won the tournament")),
                               Not(Contains("PLAY"))));
    Press(Engine::Key::Escape);
    EXPECT_EQ(Screen(), "StartScreen");
    // A new server starts without the series. Building a ledger on it reads back what Keep()
    // stored after the second match.
    AccountServer next;
    const Ledger read(next);
    EXPECT_EQ(next.tournaments["harbour"].matches.back().winner, Meta::TournamentMatch::Winner::TeamA);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(TournamentOfSquads, WhoseLeaderStaysAwayGoOnWithoutHim) {
    mate.JoinSquadOf(*this);
    Enter(*this);
    for (ServedGuest* who : {&mate, &opponent})
        On(*who, [&] {
            Enter(*who);
            who->Settle();
        });
    On(mate, [&] { EXPECT_THAT(Texts("Action"), Contains(testing::HasSubstr("chooses the map"))); });
    // From here on RunUntil() no longer steps the leader's world, and the server drops his
    // connection. The mate is then asked for the map in his place, within the limit of 25 seconds.
    isAway = true;
    server.Disconnect(*player);
    const auto isAsked = [&] {
        return On(mate, [] { return testing::Value(Texts("Action"), Contains("CHOOSE THE MAP")); });
    };
    EXPECT_TRUE(RunUntil(isAsked, 25));
}

TEST_F(TournamentScreenTest, WhoJoinsTheSquadOfHisOpponentMakesRoomForAnother) {
    Enter(*this);
    Settle();
    Click("Continue");
    ServedGuest guest(*this);
    guest.On([&] {
        Enter(guest);
        guest.Settle();
        EXPECT_THAT(guest.Texts("Action"), Contains("CHOOSE YOUR SIDE"));
    });
    // The guest was about to choose a side as the opponent. In the leader's squad he belongs to
    // the same team, so that choice is no longer his and the other place is free again.
    guest.JoinSquadOf(*this);
    guest.On([&] {
        guest.world.Run(4);
        EXPECT_THAT(guest.Texts(), Not(Contains("CONTINUE")));
        EXPECT_THAT(guest.Texts("Action"), Contains(testing::HasSubstr("Waiting for")));
    });
}

TEST_F(TournamentOfSquads, WhoseOpponentComesIntoTheirSquadWaitForAnother) {
    Enter(*this);
    On(opponent, [&] { Enter(opponent); });
    Choose(server.tournaments["harbour"]);
    // All choices are made, yet with the opponent in the same squad nobody is left to play
    // against, so the request starts no match. The mate has not joined the squad in this test; he
    // enters as the new opponent, and his request is what starts it.
    opponent.JoinSquadOf(*this);
    Meta::StartMatchmakingRequest play;
    play.matchType = Meta::MatchType::Tournament;
    play.secret = "harbour";
    server.Answer(*player, play);
    RunUntil([] { return false; }, 5);
    EXPECT_THAT(server.Matches(), testing::IsEmpty()) << "there would be only bots against them";
    On(mate, [&] { Enter(mate); });
    server.Answer(*mate.player, play);
    EXPECT_TRUE(RunUntil([this] { return server.Matches().size() == 1; }, 5));
}

// After a match he comes from the start again.
TEST_F(TournamentScreenTest, TheLastCodeIsOfferedAgain) {
    Enter(*this);
    Settle();
    // Picked but not confirmed by Continue. The pick is still remembered with the code, and a
    // tournament under another code doesn't take it over.
    Click("The Depot");
    Game::UIManager::Instance()->ActivateStartScreen();
    Settle();
    Open<Game::UI::OptionsScreen>();
    Click("PRIVATE MATCHES");
    Click("ENTER A TOURNAMENT");
    Click("Confirm");
    Settle();
    EXPECT_EQ(Screen(), "TournamentScreen");
    EXPECT_THAT(Texts("Map/Name"), Contains("The Depot"));
    Game::UIManager::Instance()->ActivateTournamentScreen("quay", {});
    Settle();
    EXPECT_THAT(Texts("Map/Name"), Contains("The Yard")) << "he has picked nothing there yet";
}

// Who had tried it alone, or played it to its end, doesn't keep it from others.
TEST_F(TournamentScreenTest, ACodeCanBeUsedAgainOnTheNextDay) {
    // The leader is either this client's player or Vera, who has no world here. The series is
    // created by the lookup if it is missing. A day, 86,400 seconds, removes it in Vera's case and
    // keeps it in the other; with a winner set it goes in both. After Advance() the reference may
    // be dead, so the code is looked up again.
    const auto isKeptForADay = [&](bool isPlaying) {
        ServedPlayer& other = server.AddPlayer("Vera");
        Meta::TournamentMatchSeries& series = server.tournaments["harbour"];
        series.teamALeader = (isPlaying ? *player : other).Info();
        series.matches.resize(1);
        Advance(86'400);
        return server.tournaments.contains("harbour");
    };
    EXPECT_FALSE(isKeptForADay(false));
    EXPECT_TRUE(isKeptForADay(true));
    server.tournaments["harbour"].matches.back().winner = Meta::TournamentMatch::Winner::TeamB;
    Advance(86'400);
    EXPECT_FALSE(server.tournaments.contains("harbour"));

    // Whoever still has it open, and was without a line that night, chooses anew.
    Enter(*this);
    Settle();
    Click("Continue");
    // The client is past its choice of the map when the series vanishes from the server. It has to
    // notice this with its next question and begin again.
    server.tournaments.erase("harbour");
    Advance(8 * 3600);
    world.Run(4);
    EXPECT_THAT(Texts("Action"), Contains("CHOOSE THE MAP"));
}

TEST_F(TournamentScreenTest, ACodeCanBeUsedAgainOnceNobodyLooksAtWhoWon) {
    const auto enter = [&] {
        Game::UIManager::Instance()->ActivateStartScreen();
        Settle();
        Enter(*this);
        Settle();
        return testing::Value(Texts("TournamentScreen"), Contains("This tournament is over."));
    };
    EXPECT_FALSE(enter());
    Meta::TournamentMatch& match = server.tournaments["harbour"].matches.back();
    match.choices.clear();
    match.winner = Meta::TournamentMatch::Winner::TeamB;
    EXPECT_TRUE(enter());
    // Three minutes on the screen keep the finished series, as somebody looks at it. The same
    // three minutes on the start screen free the code, and entering it then begins a new
    // tournament.
    world.Run(3 * 60);
    EXPECT_TRUE(enter()) << "he has looked at it all the time";
    Game::UIManager::Instance()->ActivateStartScreen();
    world.Run(3 * 60);
    EXPECT_FALSE(enter());
}

TEST_F(TournamentScreenTest, WhoReadsTheResultForLongComesBackToHisOwnTeam) {
    Enter(*this);
    Settle();
    ServedGuest opponent(*this);
    opponent.On([&] {
        Enter(opponent);
        Game::UIManager::Instance()->ActivateStartScreen();
        opponent.Settle();
    });
    Meta::TournamentMatchSeries& series = server.tournaments["harbour"];
    series.matches.back().winner = Meta::TournamentMatch::Winner::TeamA;
    // The copy of the choices is complete before push_back() runs, so it doesn't matter if the
    // matches are moved.
    series.matches.push_back({.choices = series.matches.back().choices});
    world.Run(30); // the winner waits for him, and goes on to something else
    EXPECT_FALSE(series.teamBLeader);
    Game::UIManager::Instance()->ActivateStartScreen();
    world.Run(30);
    opponent.On([&] {
        Enter(opponent);
        opponent.Settle();
        // The own score stands first. Team A has won the one match, so the opponent, back in team
        // B, reads 0 to 1; in team A he would read 1 to 0.
        EXPECT_THAT(opponent.Texts("TournamentScreen"), Contains(testing::ContainsRegex(">0<.*>1<")));
    });
}

TEST_F(TournamentScreenTest, TheSameTeamsPlayAgainWithTheirCodeOnceBothHaveSeenWhoWon) {
    Enter(*this);
    ServedGuest opponent(*this);
    const auto enterOpponent = [&] {
        opponent.On([&] { Enter(opponent); });
    };
    enterOpponent();
    server.tournaments["harbour"].matches.back().winner = Meta::TournamentMatch::Winner::TeamB;
    // Leaves for a while and enters again, then tells whether the old result is still shown. That
    // lasts until the opponent has entered the code again as well, after which both begin a new
    // series.
    const auto isStillOver = [&] {
        world.Run(4);
        Game::UIManager::Instance()->ActivateStartScreen();
        world.Run(8);
        Enter(*this);
        return testing::Value(Texts("TournamentScreen"), Contains(testing::HasSubstr("has won the tournament")));
    };
    EXPECT_TRUE(isStillOver()) << "his opponent still sees the result of the match";
    enterOpponent();
    EXPECT_FALSE(isStillOver());
}

// As he could choose them himself.
TEST_F(TournamentScreenTest, WhatReplacesABannedAbilityGoesWithTheOtherOne) {
    Meta::TournamentMatchSeries series;
    Meta::TournamentMatchChoice& fieldKit = series.matches.emplace_back().choices.emplace_back();
    fieldKit.type = Meta::TournamentMatchChoiceType::AbilityBan;
    fieldKit.abilityId = Data::AbilityId(3);
    Meta::MatchInfo match;
    match.players.resize(1);
    Tournaments::Prepare(match, series);
    // The player comes without presets and Prepare() fills them in. Were there none, the loop
    // below would check nothing and pass.
    ASSERT_FALSE(match.players.front().presets.empty());
    for (const auto& preset : match.players.front().presets) {
        const auto* first = Game::AbilityIdExtensions::GetData(Data::AbilityId(preset.firstAbility.id));
        EXPECT_FALSE(first->BelongsToSameFamily(Data::AbilityId(preset.secondAbility.id))) << preset.hero.id;
    }
}

// The server may have nothing to play yet, or take something back.
TEST_F(TournamentScreenTest, ASeriesWithoutMatchesDoesNoHarm) {
    server.On<Meta::GetTournamentMatchSeriesRequest>(
        [](ServedPlayer&, const auto&, auto& response) { response.tournamentMatchSeries = {}; });
    Enter(*this);
    Settle();
    EXPECT_EQ(Screen(), "TournamentScreen");
    EXPECT_THAT(Texts("TournamentScreen"), Not(Contains("Continue")));
    const Engine::SceneObject& screen = Game::UIManager::Instance()->CurrentScreen()->GetSceneObject();
    EXPECT_FALSE(screen.GetComponentInChildren<Game::UI::MapPreview>()) << "there is no map to show";
    world.Run(4); // it asks again
}

} // namespace
