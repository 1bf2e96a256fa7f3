/*
 * Checks what happens to the interface when Arabic is chosen: rectangles are mirrored, labels
 * change sides with their figures, and mixed text is put in visual order. The layout tests switch
 * the language through TextsManager and compare positions before and after. The last test needs no
 * world: it passes text through FindLevels and FromLeftToRight and compares the characters as they
 * would be seen from the left.
 */
#include "core/text/RightToLeftLayout.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/WritingRules.h"

#include <gtest/gtest.h>

using Engine::RectTransform;
using Engine::SceneObject;
using Engine::Vector2;

namespace {

TEST(RightToLeftLayoutTest, ElementsAreMirroredWhileArabicIsSpoken) {
    TestWorld world;
    SceneObject& panel = SceneObject::Create("Panel");
    auto& outer = panel.AddComponent<RectTransform>();
    auto& inner = SceneObject::Create("Icon", &panel.GetTransform()).AddComponent<RectTransform>();
    outer.SetAnchors({0, 0}, {0.25f, 1});
    inner.SetAnchoredPosition({10, 5});
    panel.AddComponent<Utils::HorizontalRectTransfornFlipper>();

    Game::TextsManager::SetLanguage(Meta::Language::Arabic);
    // Mirroring swaps the horizontal anchors and subtracts them from 1: the minimum becomes 1 -
    // 0.25 = 0.75 and the maximum 1 - 0 = 1. The child's x changes its sign, and heights stay.
    EXPECT_EQ(outer.AnchorMin(), Vector2(0.75f, 0));
    EXPECT_EQ(outer.AnchorMax(), Vector2(1, 1));
    EXPECT_EQ(inner.AnchoredPosition(), Vector2(-10, 5));

    // What comes meanwhile was never mirrored.
    auto& late = SceneObject::Create("Late", &panel.GetTransform()).AddComponent<RectTransform>();
    late.SetAnchoredPosition({3, 0});
    Game::TextsManager::SetLanguage(Meta::Language::English);
    EXPECT_EQ(outer.AnchorMax(), Vector2(0.25f, 1));
    EXPECT_EQ(inner.AnchoredPosition(), Vector2(10, 5));
    EXPECT_EQ(late.AnchoredPosition(), Vector2(3, 0));

    Utils::FlipElements elements({&inner});
    // Flipping twice in the same direction must not undo the first flip, so the second true still
    // gives -10.
    for (const bool flip : {true, true, false}) {
        elements.FlipAnchors(flip);
        EXPECT_EQ(inner.AnchoredPosition(), Vector2(flip ? -10 : 10, 5));
    }
}

TEST(RightToLeftLayoutTest, WordsStandBeforeTheFigureThatFollowsThem) {
    struct Case {
        // The template, the path of the row in it, and the names of the row's two children to
        // compare.
        const char *shown, *row, *words, *figure;
    };
    for (const Case& pair : {Case{"templates/results/FakeGameResultScreen", "Energy/Timer", "Text", "Left"},
                             Case{"templates/results/FakeGameResultScreen", "Roulette/Common", "Rarity", "Chance"},
                             Case{"templates/hud/ZombieWave", "Wait", "Label", "Time"},
                             Case{"templates/screens/profile/Overview", "Player/Id/Pair", "Label", "Value"}}) {
        SCOPED_TRACE(pair.row);
        // A new world for each case, since the one before ended in Arabic and the first comparison
        // needs left to right.
        TestWorld world;
        const SceneObject& screen = *Engine::Assets::LoadTemplate(pair.shown);
        const SceneObject& row = Engine::Instantiate(screen.GetTransform().Find(pair.row)->GetSceneObject());
        const auto corners = [&](const char* name) {
            return row.GetTransform().Find(name)->GetSceneObject().GetComponent<RectTransform>()->WorldCorners();
        };
        // Corner 2 is at the top right and corner 0 at the bottom left, so the words must end
        // before the figure begins.
        EXPECT_LE(corners(pair.words)[2].x, corners(pair.figure)[0].x);
        Game::TextsManager::SetLanguage(Meta::Language::Arabic);
        EXPECT_LE(corners(pair.figure)[2].x, corners(pair.words)[0].x);
    }
}

TEST(WritingRulesTest, FiguresAndNamesInArabicAreReadFromTheLeft) {
    for (const std::u32string_view whole : {U"2 / 5", U"-5%", U"+8", U"1280 X 720", U"01/12/2026", U"[TIDE]Caro",
                                            U"[007]Kim", U"[TIDE]4You", U"[TIDE] Low Tide"}) {
        // The Arabic word comes first and so stands at the right edge. What follows it ends up at
        // the left, where it must appear unbroken at the start of the visual order.
        const std::u32string text = U"قوة " + std::u32string(whole);
        std::u32string seen;
        for (const int place : Engine::FromLeftToRight(Engine::FindLevels(text, true)))
            seen += text[static_cast<std::size_t>(place)];
        EXPECT_EQ(seen.substr(0, whole.size()), whole);
    }
    // Read from the right: 400 of cash, then 3 blueprints.
    const std::u32string rewards = U"400 \uE001  3 \uE002 (عادي)";
    std::u32string seen;
    for (const int place : Engine::FromLeftToRight(Engine::FindLevels(rewards, true)))
        seen += rewards[static_cast<std::size_t>(place)];
    // Seen from the left the groups are reversed, so the text ends with its own beginning, but the
    // digits of 400 keep their order.
    EXPECT_TRUE(seen.ends_with(U"\uE002 3  \uE001 400"));
    const std::vector<std::uint8_t> levels = Engine::FindLevels(U"قوة\n60 FPS", true);
    // The six characters of "60 FPS" have level 0, left to right, although the text as a whole was
    // passed as right to left.
    EXPECT_EQ(std::vector(levels.end() - 6, levels.end()), std::vector<std::uint8_t>(6)) << "a line of its own";
}

} // namespace
