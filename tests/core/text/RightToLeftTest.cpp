#include "core/text/ArabicStringsFixer.h"
#include "core/text/RightToLeftLayout.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "engine/scene/SceneObject.h"

#include <gmock/gmock.h>

using Engine::RectTransform;
using Engine::SceneObject;
using Engine::Vector2;
using Utils::ArabicStringsFixer;

namespace {

// "Peace" and "door", as written and as shown from left to right; in the first, two letters melt into one.
const std::string peace = "سلام", shownPeace = "\uFEE1\uFEFC\uFEB3";
const std::string door = "باب", shownDoor = "\uFE8F\uFE8E\uFE91";

TEST(ArabicStringsFixerTest, TextsAreShapedAroundTheirTags) {
    TestWorld world;
    const std::pair<std::string, std::string> cases[] = {
        {peace, shownPeace},
        {peace + " 42 (" + door + ")", "(" + shownDoor + ") 42 " + shownPeace},
        {"Level 7", "Level 7"},
        // A vowel's mark is drawn from where its letter begins.
        {"\u0628\u064B " + peace, shownPeace + " \u064B\uFE8F"},
        {"<b>" + peace + "</b>", "<b>" + shownPeace + "</b>"},
        {"<color=#FFF><size=9>" + peace + "</size> " + door + "</color>",
         "<color=#FFF>" + shownDoor + " <size=9>" + shownPeace + "</size></color>"},
        {"<#FFF>" + peace + "</color>", "<#FFF>" + shownPeace + "</color>"},
        {peace + "\n" + door, shownDoor + "\n" + shownPeace},
        // Single tags stay where they are read and leave the others alone.
        {peace + "<br>" + door, shownDoor + "<br>" + shownPeace},
        {"<b>" + peace + "<br></b>" + door, shownDoor + "<b><br>" + shownPeace + "</b>"},
        {peace + "</i>", "</i>" + shownPeace},
        {door + " <\n" + peace, shownPeace + "\n> " + shownDoor},
    };
    for (const auto& [text, shown] : cases)
        EXPECT_EQ(ArabicStringsFixer::FixArabic(text, false), shown) << text;
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
    ArabicStringsFixer::FixArabic(peace + "<br>", true);
    EXPECT_THAT(world.Errors(), testing::ElementsAre("Failed to flip tags in arabic string: " + peace + "<br>"));
}

TEST(ArabicStringsFixerTest, OnlyArabicLettersCount) {
    for (const auto& [text, isRtl] : {std::pair("Hello", false),
                                      {"Привет", false},
                                      {"שלום", false},
                                      {"\uFE6F\uFF00\u05FF\u0700", false},
                                      {"a\u0600", true},
                                      {"\u06FF", true},
                                      {"\uFE70", true},
                                      {"\uFEFF", true}})
        EXPECT_EQ(ArabicStringsFixer::IsRtl(text), isRtl) << text;
}

TEST(ArabicStringsFixerTest, LinesKeepTheirOrderWhenRebuilt) {
    const auto segments = ArabicStringsFixer::SplitString("a<b>c</b>\nd<i>e");
    EXPECT_EQ(ArabicStringsFixer::BuildNewString(segments), "</b>c<b>a\ne<i>d");
}

TEST(ArabicStringsFixerTest, TagsAreClosedInEachLine) {
    // The text begins in the lowest line.
    EXPECT_EQ(ArabicStringsFixer::FixRichTextTags("end</color>\n\nmiddle\n<color=#FFF>start"),
              "<color=#FFF>end</color>\n<color=#FFF>middle</color>\n<color=#FFF>start</color>");
    EXPECT_EQ(ArabicStringsFixer::FixRichTextTags("</b>a\n<b><i>b</i>"), "<b></b>a\n<b><i>b</i></b>");
}

TEST(RightToLeftLayoutTest, ElementsAreMirroredWhileArabicIsSpoken) {
    TestWorld world;
    SceneObject& panel = SceneObject::Create("Panel");
    auto& outer = panel.AddComponent<RectTransform>();
    auto& inner = SceneObject::Create("Icon", &panel.GetTransform()).AddComponent<RectTransform>();
    outer.SetAnchors({0, 0}, {0.25f, 1});
    inner.SetAnchoredPosition({10, 5});
    panel.AddComponent<Utils::HorizontalRectTransfornFlipper>();

    Game::TextsManager::SetLanguage(Meta::Language::Arabic);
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
    for (const bool flip : {true, true, false}) {
        elements.FlipAnchors(flip);
        EXPECT_EQ(inner.AnchoredPosition(), Vector2(flip ? -10 : 10, 5));
    }
}

} // namespace
