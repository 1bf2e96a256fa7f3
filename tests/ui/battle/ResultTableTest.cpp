/*
 * Checks the table shown after a battle by loading the real template, filling a match result by
 * hand and reading names, headings and colours back out of the scene by path. Most tests add
 * players, hand the result to SetData and then look at the two halves; the second argument of
 * SetData names the team that reads the table. The last two tests use the menu fixture instead,
 * because the marks of friends depend on a server reply and the weapon names on an account.
 */
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/TextGenerator.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"
#include "meta/messages/SocialMessages.h"
#include "ui/Menus.h"
#include "ui/battle/results/GameResultEquipment.h"
#include "ui/battle/results/GameResultTable.h"
#include "ui/battle/results/GameResultTableElement.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// The shipped table.
struct ResultTableTest : testing::Test {
    using Team = Meta::TeamId;

    // The name doubles as the player id, so a test can make a row the reader's own by giving the
    // account the same string. Score must fit 16 bits, kills and deaths 8, or the casts cut them.
    void Add(const char* name, Team team, int score, int kills = 0, int deaths = 0) {
        auto& player = match.ratingMatchResults.players.emplace_back();
        player.playerId = player.name = name;
        player.team = team;
        player.score = static_cast<std::uint16_t>(score);
        player.kills = static_cast<std::uint8_t>(kills);
        player.deaths = static_cast<std::uint8_t>(deaths);
    }
    static std::vector<std::string> Names(const std::vector<Game::UI::GameResultTableElement*>& half) {
        std::vector<std::string> names;
        // Rows stay in the half even when nobody fills them, so only the active ones count as
        // shown.
        for (const auto* row : half)
            if (row->IsActiveSelf())
                names.push_back(TextAt(*row, "Person/Name"));
        return names;
    }
    Engine::Color ColorAt(std::string_view path) const {
        return table.GetTransform().Find(path)->GetComponent<Engine::Graphic>()->GetColor();
    }
    // Static and open to any component, so that the test of the equipment card can use it without
    // this fixture. The path must lead to an object with a UIText, as neither lookup is tested for
    // null.
    static std::string TextAt(const Engine::Component& root, std::string_view path) {
        return root.GetTransform().Find(path)->GetComponent<Engine::UIText>()->GetText();
    }

    // Must stay above the table: members are built in this order, and the table is instantiated in
    // its own initialiser.
    TestWorld world;
    Game::UI::GameResultTable& table =
        *Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/results/ResultTable"))
             .GetComponent<Game::UI::GameResultTable>();
    Meta::MatchDoneEvent match;
};

TEST_F(ResultTableTest, TeamsOfAnySizeStandApartBestFirst) {
    match.ratingMatchResults.winners = Team::Swat;
    match.ratingMatchResults.gangScore = 12;
    match.ratingMatchResults.swatScore = 30;
    Add("first", Team::Swat, 8, 3, 2);
    Add("gang", Team::Gang, 90);
    Add("fewer deaths", Team::Swat, 8, 3, 1);
    Add("best", Team::Swat, 9);
    Add("equal", Team::Swat, 8, 3, 2);
    table.SetData(match, Team::Swat);
    // 9 points lead. The other three have 8 points and 3 kills, so deaths decide: 1 comes before
    // 2, and the two full equals keep the order in which they were added.
    EXPECT_THAT(Names(table.LeftElements()), ElementsAre("best", "fewer deaths", "first", "equal"));
    EXPECT_THAT(Names(table.RightElements()), ElementsAre("gang"));
    EXPECT_EQ(TextAt(table, "Left/Head/Title") + ", " + TextAt(table, "Right/Head/Title"), "WINNERS, ");
    EXPECT_EQ(TextAt(table, "LeftScore") + ":" + TextAt(table, "RightScore"), "30:12") << "the winners first";

    // The same table is filled a second time, so nothing of the first reader may remain: the
    // halves change sides and the winners' title goes along.
    table.SetData(match, Team::Gang);
    EXPECT_THAT(Names(table.LeftElements()), ElementsAre("gang"));
    EXPECT_EQ(TextAt(table, "Right/Head/Title"), "WINNERS");
}

TEST_F(ResultTableTest, TheOwnSideIsBlueInEitherHalf) {
    // Read before the first SetData, so these are the colours that the template itself gives to
    // its left and right half.
    const Engine::Color blue = ColorAt("Left/Head/Line"), orange = ColorAt("Right/Head/Line");
    match.ratingMatchResults.team = Team::Swat;
    Add("own", Team::Swat, 1);
    Add("enemy", Team::Gang, 1);
    // The own team stays Swat while the left half changes hands. With Gang on the left that half
    // must turn orange, which a colour fixed to the half would fail.
    for (const Team first : {Team::Gang, Team::Swat}) {
        table.SetData(match, first);
        EXPECT_EQ(ColorAt("Left/Head/Line"), first == Team::Swat ? blue : orange);
    }
}

TEST_F(ResultTableTest, OfMorePlayersThanFitTheBestAreShown) {
    match.ratingMatchResults.winners = Team::A;
    // Every player gets a team of his own, counted up from A, and his number is also his score.
    for (int i = 0; i < 12; ++i)
        Add(std::to_string(i).c_str(), static_cast<Team>(static_cast<int>(Team::A) + i), i);
    table.SetData(match, Team::A);
    // Player 0 has the lowest score but belongs to the winning team, so he leads. The rest follow
    // by score, five to a half, and players 2 and 1 find no row.
    EXPECT_THAT(Names(table.LeftElements()), ElementsAre("0", "11", "10", "9", "8"));
    EXPECT_THAT(Names(table.RightElements()), ElementsAre("7", "6", "5", "4", "3"));
    for (const char* path : {"Left/Head/AssistsHead", "Left/Row0/Assists"})
        EXPECT_FALSE(table.GetTransform().Find(path)->GetComponent<Engine::UIText>()->IsEnabled()) << "who would help?";
    // With two teams this argument swaps the halves; where everybody fights alone it must leave
    // the order as it is.
    table.SetData(match, Team::C);
    EXPECT_THAT(Names(table.LeftElements()), ElementsAre("0", "11", "10", "9", "8")) << "whoever reads it";
    EXPECT_EQ(TextAt(table, "Left/Head/Title") + ", " + TextAt(table, "Right/Head/Title"), "1 – 5, 6 – 10");
}

// Three players share 4 points and 4 kills and differ only in deaths. The own player has the most
// deaths, yet he must stand directly behind the winner, so that his row agrees with the place in
// the title.
TEST_F(ResultTableTest, WithTheSameScoreThePlaceIsTheOneThatTheBattleToldAlsoInTheList) {
    match.ratingMatchResults.winners = Team::A;
    match.ratingMatchResults.team = Team::D;
    match.account->playerId = "own";
    Add("winner", Team::A, 5);
    Add("other", Team::B, 4, 4, 1);
    Add("one more", Team::C, 4, 4, 2);
    Add("own", Team::D, 4, 4, 3);
    table.SetData(match, Team::D);
    table.ShowTitle();
    EXPECT_EQ(TextAt(table, "Title"), "Place 2");
    EXPECT_THAT(Names(table.LeftElements()), ElementsAre("winner", "own", "other", "one more"));
    // Row 3 says 2 and not 4, because all three with equal score and kills share the second place.
    for (const auto& [row, place] : {std::pair("Left/Row0", "1"), {"Left/Row1", "2"}, {"Left/Row3", "2"}})
        EXPECT_EQ(TextAt(table, std::string(row) + "/Place"), place);
    EXPECT_EQ(ColorAt("Left/Head/Line"), ColorAt("Right/Head/Line")) << "nobody is on his side";
}

// A heading that is too long is written smaller than those beside it.
TEST_F(ResultTableTest, HeadingsFitAboveTheirColumnsInEveryLanguage) {
    for (const Meta::Language language : Game::TextsManager::Languages()) {
        Game::TextsManager::SetLanguage(language);
        // Instantiated anew after each change of language, so that no heading keeps its text from
        // the language before.
        const auto* translated = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/results/ResultTable"))
                                     .GetComponent<Game::UI::GameResultTable>();
        for (const char* column : {"KillsHead", "DeathsHead", "AssistsHead", "ScoreHead"}) {
            const auto& heading =
                *translated->GetTransform().Find("Left/Head")->Find(column)->GetComponent<Engine::UIText>();
            // A tenth more than the column is allowed: in a column 50 wide, a heading may take 55.
            EXPECT_LE(Engine::TextGenerator::GetPreferredWidth(heading.GetText(), heading.GetGenerationSettings({})),
                      heading.GetRectTransform().GetRect().width * 1.1f)
                << Game::TextsManager::GetLanguageName(language) << ": " << heading.GetText();
        }
    }
}

// Nobody has looked at the list of friends since the login.
struct FriendsInTheTableTest : Menus {};

TEST_F(FriendsInTheTableTest, TheyAreKnown) {
    auto& table = *Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/results/ResultTable"))
                       .GetComponent<Game::UI::GameResultTable>();
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Rating;
    for (const char* name : {"mate", "stranger"})
        match.ratingMatchResults.players.emplace_back().playerId = name;
    // The table is filled before the list of friends has arrived, so the marks have to be set
    // afterwards, when the answer comes in.
    table.SetData(match, Meta::TeamId::Swat);
    EXPECT_TRUE(server.Answer<Meta::ListFriendsRequest>(
        [](auto& response) { response.info.friends = {{.playerId = "mate"}}; }));
    Settle();
    const auto isFriend = [](const Engine::Component& row) {
        return row.GetTransform().Find("Befriend/Friend")->GetComponent<Engine::UIImage>()->IsEnabled();
    };
    // The two players differ only in their id, so they keep the order in which they were added:
    // the mate in row 0, the stranger in row 1.
    EXPECT_TRUE(isFriend(*table.LeftElements()[0]));
    EXPECT_FALSE(isFriend(*table.LeftElements()[1]));
}

struct EquipmentOfOthersTest : Menus {};

// The account owns weapon 1 with a collectible, and the card shows somebody else's weapon 1. The
// name has to come from what SetWeapon is given, not from the account.
TEST_F(EquipmentOfOthersTest, IsNotCalledAsTheOwn) {
    account.collectibles = {1};
    account.primaryWeapons = {{.id = Data::WeaponId(1), .level = 1, .collectibleId = Data::CollectibleWeaponId(1)}};
    SendAccount();
    auto& card = *Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/results/EquipmentCard"))
                      .GetComponent<Game::UI::LeaderEquipmentView>();
    const auto nameOf = [&](int collectible) {
        // Id and level equal those of the own weapon, so only the collectible can make a
        // difference; 0 stands for a weapon without one.
        card.SetWeapon({.id = 1, .level = 1, .collectibleId = Data::CollectibleWeaponId(collectible)}, true, {});
        return ResultTableTest::TextAt(card, "Name");
    };
    EXPECT_THAT(nameOf(0), testing::HasSubstr("Standard Rifle"));
    EXPECT_THAT(nameOf(1), testing::HasSubstr("The Heirloom"));
}

} // namespace
