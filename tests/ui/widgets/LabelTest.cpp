/*
 * Checks how labels place, shrink, translate and dress their text, and how these settings are
 * written to and read from data patches. Most tests compare what a label was told with what its
 * text generator or layout makes of it, because fitting and mirroring must not alter the label's
 * own settings. The language is shared by all labels, so each test that depends on it sets it
 * first. Fields are set before Wake, and after a change of size or text the world is stepped so
 * that the letters are laid out anew.
 */
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/PatchCodec.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasUpdates.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/text/CustomText.h"

#include <gmock/gmock.h>

using namespace Game::UI;
using Engine::TextAnchor;
using Engine::Vector2;
using Game::TextsManager;
using testing::ElementsAre;

namespace {

TEST(CustomTextTest, ArabicBeginsOnTheOtherSide) {
    TestWorld world;
    auto& label = MakeWidget<CustomText>();
    SetField(label, "_flipAnchorsWhenArabic", true);
    Wake(label);
    label.SetText("Hello");
    // The base class tells the side that is drawn, while the label's own Alignment() tells the one
    // it was given. In Arabic only the first turns to the right.
    EXPECT_EQ(label.UIText::Alignment(), TextAnchor::UpperLeft);

    TextsManager::SetLanguage(Meta::Language::Arabic);
    label.SetText("Hello");
    EXPECT_EQ(label.UIText::Alignment(), TextAnchor::UpperRight);
    EXPECT_EQ(label.Alignment(), TextAnchor::UpperLeft);
    // With a German name at its end, which stands at the left.
    label.SetText("باب Tom");
    EXPECT_TRUE(label.GetGenerationSettings({}).beginsAtRight);
}

TEST(CustomTextTest, ALineThatIsTooLongForItsPlaceBecomesSmaller) {
    TestWorld world;
    auto& label = MakeWidget<CustomText>();
    SetField(label, "horizontalOverflow", true);
    auto& font = Engine::ConfigAsset::Create<Engine::Font>();
    font.file = "fonts/RobotoCondensed-Bold.ttf"; // whose small letters are wider than their size tells
    label.SetFont(&font);
    label.SetFontSize(22);
    Wake(label);
    label.SetText("1 ücretsiz hediye gönder");
    // The width of the whole line at its full size. The places below are shares of it, from too
    // narrow to more than enough.
    const float width = label.GetLayoutSizes(Engine::Axis::Horizontal).preferred;
    for (const float share : {0.6f, 0.7f, 0.9f, 1.2f}) {
        label.GetRectTransform().SetSizeDelta({share * width, 30});
        world.Step();
        const auto& letters = label.CachedTextGenerator().Characters();
        // From the first letter's start to the last one's, so the last letter itself is not
        // counted.
        const float shown = letters.back().cursor.x - letters.front().cursor.x;
        EXPECT_LT(shown, share * width + 1);
        // The line must not shrink further than needed either. In a place of 0.6 of its width it
        // has to fill more than 0.48 of it. With 1.2 there is room to spare, and it has to reach
        // 0.96, nearly its full width.
        EXPECT_GT(shown, std::min(0.8f * share, 0.99f) * width);
        EXPECT_EQ(label.FontSize(), 22);
    }
}

TEST(CustomTextTest, AParagraphThatIsTooHighForItsPlaceBecomesSmaller) {
    TestWorld world;
    auto& label = MakeWidget<CustomText>();
    SetField(label, "verticalOverflow", true);
    label.SetFontSize(18);
    Wake(label);
    // The long text fits into 130 and has to shrink for 90. In a room of 21 it depends on the
    // alignment: a text set to the middle shrinks, while one that begins at the top keeps its
    // size.
    constexpr struct {
        TextAnchor alignment;
        float room;
        bool isSmaller;
    } cases[] = {
        {TextAnchor::UpperLeft, 130, false},
        {TextAnchor::UpperLeft, 90, true},
        {TextAnchor::MiddleLeft, 21, true},
        {TextAnchor::UpperLeft, 21, false}, // and goes on below it
    };
    for (const auto& [alignment, room, isSmaller] : cases) {
        label.SetAlignment(alignment);
        label.GetRectTransform().SetSizeDelta({200, room});
        label.SetText(room < 30 ? "For the best of your team"
                                : "Buy two of these things within a week, and a taunt is "
                                  "yours: a crate, a hat, shards. What you own counts.");
        world.Step();
        const float height = label.CachedTextGenerator().Height();
        // The text fits where it was made smaller or had room from the start. In the last case
        // both sides are false: the height has to exceed the room.
        EXPECT_EQ(height <= room + 5, isSmaller || room == 130) << room;
        EXPECT_EQ(label.CachedTextGenerator().FontSizeUsedForBestFit() < 18, isSmaller) << room;
        EXPECT_EQ(label.FontSize(), 18);
    }
}

TEST(CustomTextTest, SizesWithinTheTextGrowWithTheScreen) {
    TestWorld world;
    auto& canvas = MakeWidget<Engine::Canvas>();
    auto& label = MakeWidget<CustomText>(&canvas);
    Wake(canvas);
    Wake(label);
    label.SetText("<size=20>Rating</size>");
    const float width = label.GetLayoutSizes(Engine::Axis::Horizontal).preferred;
    canvas.SetScaleFactor(3);
    // Layout sizes are in canvas units, so a larger scale must not change them. If the size in the
    // tag were not scaled along, the line would measure about a third. The tolerance is for
    // rounded letter widths.
    EXPECT_NEAR(label.GetLayoutSizes(Engine::Axis::Horizontal).preferred, width, 2);
}

TEST(LocalizationTextTest, FollowsTheLanguage) {
    TestWorld world;
    TextsManager::SetLanguage(Meta::Language::English);
    auto& label = MakeWidget<LocalizationText>();
    SetField(label, "_textPhrase", std::string("startscreen_level"));
    SetField(label, "_allwaysToUpper", true);
    Wake(label);
    world.Step();
    const std::string english = label.GetText();
    EXPECT_EQ(english, Utils::StringUtils::ToUpper(TextsManager::GetText("startscreen_level")));
    int changes = 0;
    label.onValueChanged.Add([&] { ++changes; });
    // The phrase is the same, so nothing is told.
    label.SetText("startscreen_level");
    EXPECT_EQ(changes, 0);
    TextsManager::SetLanguage(Meta::Language::German);
    EXPECT_NE(label.GetText(), english);
    // From here on a text is shown without becoming the phrase. The key therefore stays, but the
    // change is told: one for the language and one for this.
    SetField(label, "_modifyTextPhrase", false);
    label.SetText("game_ok");
    EXPECT_EQ(label.Key(), "startscreen_level");
    EXPECT_EQ(changes, 2);
}

TEST(StringUtilsTest, CapitalsOfAllAlphabets) {
    TestWorld world;
    // The sharp s becomes two letters, tags keep their small ones, and digits and signs without
    // capitals pass through.
    EXPECT_EQ(Utils::StringUtils::ToUpper("<b>größe</b> été żółć привет ёж їжак ÿ 7 語"),
              "<b>GRÖSSE</b> ÉTÉ ŻÓŁĆ ПРИВЕТ ЁЖ ЇЖАК Ÿ 7 語");
    TextsManager::SetCurrentLanguage(Meta::Language::Turkish);
    // Turkish has two letters i: the dotted one keeps its dot as a capital, and the dotless one
    // becomes a plain I. The tag stays as it was.
    EXPECT_EQ(Utils::StringUtils::ToUpper("<i>ipuçları</i>"), "<i>İPUÇLARI</i>");
}

TEST(TextParamsTest, APresetPlacesAndDressesTheLabel) {
    TestWorld world;
    auto& label = Wake(MakeWidget<CustomText>());
    label.GetRectTransform().SetAnchoredPosition({5, 5});
    label.SetText("");
    TextParamsPreset preset;
    preset.offset = {10, -1};
    preset.textSettings.fontSize = 33;
    preset.textSettings.alignment = TextAnchor::LowerRight;
    const TextParams params{"{0} of {1}", true, {"3", "4"}, &preset};
    // Applied twice, because the offset counts from the label's default place. Added to the
    // current place, it would give {20, -2} the second time.
    for (int i = 0; i < 2; ++i) {
        params.Apply(label);
        EXPECT_EQ(label.GetRectTransform().AnchoredPosition() - label.DefaultTextSettings().anchoredPosition,
                  Vector2(10, -1));
    }
    EXPECT_EQ(label.GetText(), "3 of 4");
    EXPECT_EQ(label.FontSize(), 33);
    EXPECT_EQ(label.Alignment(), TextAnchor::LowerRight);
    EXPECT_EQ(label.ResizeTextMaxSize(), 40) << "without best fit its range stays";
    // Without a preset the label returns to its defaults, so nothing of the former preset remains.
    TextParams{"next", false, {}, nullptr}.Apply(label);
    EXPECT_EQ(label.FontSize(), label.DefaultTextSettings().fontSize) << "the next text has the label's own look";
    EXPECT_EQ(label.GetRectTransform().AnchoredPosition(), label.DefaultTextSettings().anchoredPosition);
}

TEST(TextParamsTest, TravelsInDataPatches) {
    TestWorld world;
    Utils::DataPatchObjectDatabase objects;
    // Writes the fields of one record, as its static type lists them, and hands out the bytes.
    // Each call has its own writer, but all share the object database.
    const auto write = [&](const auto& record) {
        Utils::PatchWriter writer(objects);
        writer.WriteFields(record.StaticType, &record);
        return writer.out.Take();
    };
    EXPECT_THAT(write(TextParams{"a", true, {}, nullptr}), ElementsAre(1, 'a', 1, 0, 0, 0, 0, 0));
    TextSettings settings;
    settings.fontSize = 2;
    settings.alignment = TextAnchor::MiddleLeft;
    EXPECT_THAT(write(settings), testing::ElementsAreArray<std::uint8_t>({0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0, //
                                                                          0, 0, 0, 0, 0, 0, 0, 0, 0}));

    const std::vector<std::uint8_t> bytes{0, 0, 0, 0, 0, 0, 1, 77, 0, 0, 0};
    TextParams params;
    Utils::PatchReader reader(bytes.data(), bytes.size(), objects);
    // The first pass has no record to fill and only shows that the bytes can be read. The reader
    // must then go back to the start, or the second pass would begin behind the data.
    ASSERT_TRUE(reader.ReadFields(TextParams::StaticType, nullptr));
    reader.BeginAnew();
    ASSERT_TRUE(reader.ReadFields(TextParams::StaticType, &params));
    ASSERT_TRUE(params.paramsPreset) << "a new one";
    // The preset that was made while reading is entered in the database under its number, so both
    // must be the same object.
    EXPECT_EQ(objects.Peek(77), params.paramsPreset);
}

} // namespace
