/*
 * Checks how TextsManager turns keys into texts: lookup by hashed key, filling in of arguments,
 * plural forms, number styles, patches and the change of language. The fixture builds small
 * English and German tables and a shared one in the test's own folder, so that expected texts are
 * known exactly. Patches come in through DataUpdateManager, and the player's language through
 * LocalSettings or directly. The tests of shipped texts use a plain TestWorld instead and so read
 * the real tables.
 */
#include "core/text/TextsManager.h"
#include "config/patch/DataUpdateManager.h"
#include "core/settings/LocalSettings.h"
#include "core/text/LocalizationCacheBuilder.h"
#include "core/text/Percent.h"
#include "core/text/StringDataParser.h"
#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "engine/base/Bytes.h"
#include "engine/base/Gzip.h"
#include "engine/base/NumberStyle.h"
#include "engine/device/Preferences.h"

#include <gmock/gmock.h>

#include <filesystem>

using namespace Game;
using Meta::Language;
using testing::ElementsAre;

namespace {

// Two languages with texts of their own in place of those that ship.
struct TextsManagerTest : testing::Test {
    // The folders are linked first and then made the source of assets, before the tables are
    // built. "resources" and "Localization" are real folders here and only their neighbours are
    // links, so the tables written below don't land among the shipped ones.
    TextsManagerTest() {
        LinkAllBut("resources");
        LinkAllBut("resources/Localization");
        Engine::Assets::SetFolder(Engine::Storage::Folder());
        std::vector<LocalizationData> records;
        // An empty German text stands for one that is missing: no value is set for it, which the
        // tests of falling back to English rely on. The spaces in " padded " are meant, since the
        // key is later asked for without them.
        for (const auto& [key, english, german] : {std::tuple("hello", "Hello", "Hallo"),
                                                   {"duel", "{0} beats {1}", ""},
                                                   {" padded ", "Padded", ""},
                                                   {"settings_language_german", "German", ""}}) {
            records.emplace_back(key).SetValue(Language::English, english);
            if (*german)
                records.back().SetValue(Language::German, german);
        }
        LocalizationCacheBuilder::BuildLanguageData(Language::English, records);
        LocalizationCacheBuilder::BuildLanguageData(Language::German, records);
        LocalizationCacheBuilder::BuildSharedLanguageData(records);
    }

    // What ships beside it stands in the test's folder, too.
    static void LinkAllBut(const std::filesystem::path& own) {
        // The path is made absolute because a relative link would be resolved from the folder it
        // lies in. "content" must be in the working directory.
        const std::filesystem::path shipped = std::filesystem::absolute("content"), folder = Engine::Storage::Folder();
        std::filesystem::create_directories(folder / own);
        // Goes one level deep and links whole subfolders. For "resources" the parent path is
        // empty, so that the entries of "content" itself are walked.
        for (const auto& entry : std::filesystem::directory_iterator(shipped / own.parent_path()))
            if (entry.path().filename() != own.filename())
                std::filesystem::create_symlink(entry, folder / own.parent_path() / entry.path().filename());
    }

    // Packs a patch with a single text: the number of entries as 32 bits, the hash of the key and
    // the text, all compressed.
    static std::vector<std::uint8_t> Patch(std::string_view key, std::string_view text) {
        Engine::ByteWriter body;
        body.Write(std::int32_t{1});
        body.Write(LocalizationKeyHash(key));
        body.WriteText(text);
        return Engine::Compress(body.Bytes().data(), body.Size());
    }

    // Members are built before the constructor's body runs, so the world already stands when the
    // folders and tables are made.
    TestWorld world;
};

TEST_F(TextsManagerTest, KeysAreHashedAsTheServerDoes) {
    EXPECT_EQ(LocalizationKeyHash(""), 371857150);
    EXPECT_EQ(LocalizationKeyHash("abc"), 1099313834);
    // Hashing stops at a zero byte, so "abc\0de" counts as "abc". The explicit length keeps the
    // zero from ending the view itself.
    EXPECT_EQ(LocalizationKeyHash(std::string_view("abc\0de", 6)), 1099313834);
}

TEST_F(TextsManagerTest, EachLanguageWritesNumbersInItsOwnWay) {
    // 2.25 lies exactly between 2.2 and 2.3, so it also shows that halves are rounded up here.
    const struct {
        Language language;
        std::string format;
        double number;
        std::string text;
    } cases[] = {{Language::English, "{0:0.0} m", 2.25, "2.3 m"},
                 {Language::German, "{0:0.0} m", 2.25, "2,3 m"},
                 {Language::Japanese, "{0}勝", 3, "3勝"}};
    for (const auto& one : cases) {
        TextsManager::SetCurrentLanguage(one.language);
        EXPECT_EQ(TextsManager::Format(one.format, one.number), one.text);
    }
    // Amounts come with their colour and with marks between the thousands.
    TextsManager::SetCurrentLanguage(Language::Polish);
    const std::string amount = "<color=#FF0000>" + Engine::GroupDigits(1'000'022, TextsManager::Numbers()) + "</color>";
    EXPECT_EQ(amount, "<color=#FF0000>1\u00A0000\u00A0022</color>");
    // The number is read out of the coloured and grouped text: 1000022 ends in 2 but not in 12,
    // which takes the second Polish form.
    EXPECT_EQ(TextsManager::Format("{0:mecz|mecze|meczów}", amount), "mecze");
    TextsManager::SetCurrentLanguage(Language::Hindi);
    // In Hindi the last three digits form a group and those before them go in pairs: 1234567
    // becomes 12,34,567.
    EXPECT_EQ(Engine::GroupDigits(-1'234'567, TextsManager::Numbers()), "-12,34,567");
}

TEST_F(TextsManagerTest, WordsFollowTheirNumber) {
    // The numbers are picked where languages part. Zero is singular in Brazil but plural in
    // Portugal; 21 takes the first form in Russian but the third in Polish. Arabic has four forms,
    // of which 5 takes the third and 11 the fourth.
    const struct {
        Language language;
        std::string forms;
        std::array<const char*, 7> words; // after 0, 1, 2, 5, 11, 21 and 101
    } cases[] = {
        {Language::English, "win|wins", {"wins", "win", "wins", "wins", "wins", "wins", "wins"}},
        {Language::French, "but|buts", {"but", "but", "buts", "buts", "buts", "buts", "buts"}},
        {Language::Portuguese, "golo|golos", {"golos", "golo", "golos", "golos", "golos", "golos", "golos"}},
        {Language::Brazil, "gol|gols", {"gol", "gol", "gols", "gols", "gols", "gols", "gols"}},
        {Language::Polish, "mecz|mecze|meczów", {"meczów", "mecz", "mecze", "meczów", "meczów", "meczów", "meczów"}},
        {Language::Russian, "день|дня|дней", {"дней", "день", "дня", "дней", "дней", "день", "день"}},
        {Language::Ukrainian, "день|дні|днів", {"днів", "день", "дні", "днів", "днів", "день", "день"}},
        {Language::Hindi, "मैच|मैचों", {"मैच", "मैच", "मैचों", "मैचों", "मैचों", "मैचों", "मैचों"}},
        {Language::Arabic, "يوم|يومان|أيام|يومًا", {"يومًا", "يوم", "يومان", "أيام", "يومًا", "يومًا", "يومًا"}}};
    constexpr std::array numbers = {0, 1, 2, 5, 11, 21, 101};
    for (const auto& [language, forms, words] : cases) {
        TextsManager::SetCurrentLanguage(language);
        for (std::size_t i = 0; i < numbers.size(); ++i)
            EXPECT_EQ(TextsManager::Format("{0:" + forms + "}", numbers[i]), words[i]) << numbers[i];
    }
}

TEST_F(TextsManagerTest, TablesKeepTheirForm) {
    // The hash of "abc", the size and the text; the later of two texts counts.
    const std::string_view bytes("\xAA\x32\x86\x41\x01"
                                 "x\xAA\x32\x86\x41\x02\xC3\xA4",
                                 13);
    // An entry is four bytes of hash, lowest first, one byte of size here, and the text. AA 32 86
    // 41 is 0x418632AA, or 1099313834, the hash of "abc" tested above. The entries take 4 + 1 + 1
    // = 6 and 4 + 1 + 2 = 7 bytes, 13 together.
    const LanguageData table(bytes);
    ASSERT_TRUE(table.TryFindByKey("abc"));
    EXPECT_EQ(*table.TryFindByKey("abc"), "ä");
    // Without the last byte the size promises two bytes of text where only one is left, and the
    // table is refused as a whole.
    EXPECT_THROW(LanguageData(bytes.substr(0, 12)), std::runtime_error);
    EXPECT_THROW(SharedLanguageData(bytes.substr(0, 12)), std::runtime_error);

    LocalizationData record("abc");
    record.SetValue(Language::English, "ä");
    LocalizationCacheBuilder::BuildLanguageData(Language::Thai, {&record, 1});
    std::string written;
    ASSERT_TRUE(Engine::Resources::LoadBytes("Localization/Thai.bytes", written));
    // The table has no header: one record with the same text gives just the second entry, the 7
    // bytes from offset 6.
    EXPECT_EQ(written, bytes.substr(6));
}

TEST_F(TextsManagerTest, KeysBecomeTexts) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"", ""},
        {"hello", "Hello"},
        {"  hello\n", "Hello"},
        {"padded", "Padded"},
        {" unknown ", "unknown"},
        {"duel/**/hello/**/42", "Hello beats 42"},
        {"hello/**/", "Hello"},
        {"duel/**/12.5/**/", "12.5 beats "}, // a point asks for a value of the game, not for a text
    };
    for (const auto& [key, text] : cases)
        EXPECT_EQ(TextsManager::GetText(key), text) << key;
    EXPECT_EQ(TextsManager::GetTextFormat("duel", 1, "two"), "1 beats two");
    // Only the part before the first separator decides; unknown arguments don't matter.
    EXPECT_TRUE(TextsManager::IsLocalizedText("duel/**/unknown"));
    EXPECT_FALSE(TextsManager::IsLocalizedText("unknown/**/duel"));
    EXPECT_THAT(world.Warnings(), ElementsAre());
    // Text that isn't a key passes through unchanged, and its braces aren't taken for a place to
    // fill in.
    for (const char* unknown : {"forgotten_key", "I have read {0}."})
        EXPECT_EQ(TextsManager::GetText(unknown), unknown);
    EXPECT_THAT(world.Errors(), ElementsAre());
}

// Also where a mistake comes with the server's texts.
TEST_F(TextsManagerTest, WhatCantBeFilledInIsShownAsItIsWritten) {
    // One argument for two places: the first is filled, the second stays visible and is logged.
    EXPECT_EQ(TextsManager::GetText("duel/**/hello"), "Hello beats {1}");
    ASSERT_TRUE(
        DataUpdateManager::localizationPatches(Language::English).HandleNewVersion("new", Patch("duel", "{0} {")));
    // The lone brace is kept as text, and the second argument, which has no place now, is ignored.
    EXPECT_EQ(TextsManager::GetTextFormat("duel", 1, 2), "1 {");
    EXPECT_THAT(world.Errors(), ElementsAre("Nothing to fill in for \"{1}\" in the format \"{0} beats {1}\"",
                                            "A brace without its counterpart in the format \"{0} {\""));
}

TEST_F(TextsManagerTest, OtherLanguagesAreReadWithoutSwitching) {
    // Its table isn't loaded yet, but the names of languages are there in all of them.
    EXPECT_EQ(TextsManager::GetText("settings_language_german", Language::German), "German");
    // A plain lookup doesn't load the German table: it warns and returns the key. The forced one
    // loads it, and the current language stays English throughout.
    EXPECT_EQ(TextsManager::GetText("hello", Language::German), "hello");
    EXPECT_THAT(world.Warnings(), ElementsAre("[TextsManager]: found unattainable key hello for German language."));
    EXPECT_EQ(TextsManager::GetTextForced("hello", Language::German), "Hallo");
    EXPECT_EQ(TextsManager::GetText("hello"), "Hello");
}

TEST_F(TextsManagerTest, PlayersLanguageIsKeptAndTold) {
    int updates = 0;
    TextsManager::onLanguageUpdate().Add([&updates] { ++updates; });
    LocalSettings::Instance().SetLanguage(Language::German);
    EXPECT_EQ(TextsManager::GetText("hello"), "Hallo");
    EXPECT_EQ(TextsManager::GetText("padded"), "Padded"); // nothing in German
    EXPECT_EQ(TextsManager::GetCurrentLanguageCode(), "de");
    // Counted afresh, because the change through LocalSettings may have told listeners already.
    updates = 0;
    // Setting the language that is already current still tells the listeners, once.
    TextsManager::SetLanguage(Language::German);
    EXPECT_EQ(updates, 1);
    // A switch that fails throws and leaves both the language and the listeners untouched.
    EXPECT_THROW(TextsManager::SetLanguage(Language::French), std::runtime_error); // has no table here
    EXPECT_EQ(TextsManager::CurrentLanguage(), Language::German);
    EXPECT_EQ(updates, 1);
}

TEST_F(TextsManagerTest, UnknownStoredLanguageBecomesEnglish) {
    // Must be stored before the settings are first read; 33 belongs to no language.
    Engine::Preferences::SetString(LocalSettings::PREF_KEY, R"({"_language": 33})");
    EXPECT_EQ(TextsManager::GetText("hello"), "Hello");
    EXPECT_EQ(LocalSettings::Instance().Language(), Language::English);
    EXPECT_THAT(world.Warnings(), ElementsAre("Stored language has incorrect value \"33\", reset to system default"));
}

TEST_F(TextsManagerTest, SavedPatchIsAppliedWhereverItsTableIsLoadedFirst) {
    auto& german = DataUpdateManager::localizationPatches(Language::German);
    // The German table isn't loaded yet, so the patch is only saved here and takes effect when the
    // forced lookup loads the table.
    ASSERT_TRUE(german.HandleNewVersion("digest", Patch("hello", "Moin")));
    EXPECT_EQ(german.SavedSha1(), "digest");
    EXPECT_EQ(TextsManager::GetTextForced("hello", Language::German), "Moin");
    EXPECT_EQ(TextsManager::GetText("hello"), "Hello");

    // One that arrives later counts at once, adds texts and leaves all others as they are.
    ASSERT_TRUE(german.HandleNewVersion("digest", Patch("new", "Neu")));
    EXPECT_EQ(TextsManager::GetText("new", Language::German), "Neu");
    EXPECT_EQ(TextsManager::GetText("hello", Language::German), "Moin");
    // The shared table takes no new texts, but changes those it has.
    TextsManager::LocalizationPatch(Language::Thai, LocalizationKeyHash("settings_language_german"), "เยอรมัน");
    EXPECT_EQ(TextsManager::GetText("settings_language_german", Language::Thai), "เยอรมัน");

    // The patch is unpacked, cut by one byte and packed again, so that the compression is intact
    // and the mistake lies in the entries themselves. ApplyPatch must report it and leave earlier
    // texts in place.
    auto damaged = Patch("hello", "Servus");
    damaged = *Engine::Decompress(damaged.data(), damaged.size(), 1000);
    damaged.pop_back();
    EXPECT_FALSE(german.ApplyPatch(Engine::Compress(damaged.data(), damaged.size())));
    EXPECT_EQ(TextsManager::GetText("new", Language::German), "Neu");
}

// A category registered for these tests while static objects are built, before any test runs. Part
// 1 of the key is the id and part 2 the value asked for: "test.21.double" gives 21 * 2 = "42". For
// other values the key is handed back, which shows it unchanged.
const Utils::StringDataParser::Category testValues("test", [](std::string_view key) {
    const std::int32_t id = Utils::StringDataParser::ParseId(Utils::StringDataParser::Part(key, 1));
    return Utils::StringDataParser::Part(key, 2) == "double" ? std::to_string(id * 2) : std::string(key);
});

TEST_F(TextsManagerTest, PointsAskForValuesOfTheGame) {
    // The category is found whatever its case, and spaces and a plus sign beside the id are
    // accepted. The value is compared exactly, so "Double" isn't known, and further parts are
    // ignored. An argument may ask for a value, too.
    for (const auto& [key, text] : {std::pair("test.21.double", "42"),
                                    {"TEST. +21 .double.more", "42"},
                                    {"test.21.Double", "test.21.Double"},
                                    {"test.21", "test.21"},
                                    {"nothing.21.double", "nothing.21.double"},
                                    {"duel/**/test.1.double/**/hello", "2 beats Hello"}})
        EXPECT_EQ(TextsManager::GetText(key), text);
    // An id that can't be read counts as 0, so the doubled value is "0", and the mistake is
    // logged.
    EXPECT_EQ(TextsManager::GetText("test.x.double"), "0");
    EXPECT_THAT(world.Errors(), testing::Contains("Can't parse ID from x stirng"));
}

TEST(ShippedTextsTest, EveryLanguageHasItsTable) {
    TestWorld world;
    for (const Language language : TextsManager::Languages()) {
        TextsManager::SetLanguage(language);
        // A missing text comes back as its key, so a result that differs from the key shows that
        // the language has one.
        EXPECT_NE(TextsManager::GetText("game_ok"), "game_ok");
        EXPECT_NE(TextsManager::GetText("settings_language_thai"), "settings_language_thai");
    }
    // The loop has loaded the German table, so a plain lookup is enough here.
    EXPECT_EQ(TextsManager::GetText("settings_language_german", Language::German), "Deutsch");
    EXPECT_THAT(TextsManager::GetLegalTermsLink(), testing::EndsWith("/brumwick/privacy_policy_en.html"));
    EXPECT_THAT(world.Errors(), ElementsAre());
}

TEST(ShippedTextsTest, SharesOfAHundredAreWrittenAsInTheLanguage) {
    TestWorld world;
    // French puts a no-break space before the sign, and Turkish puts the sign between the minus
    // and the number.
    for (const auto& [language, text] :
         {std::pair(Language::English, "-5%"), {Language::French, "-5\u00a0%"}, {Language::Turkish, "-%5"}}) {
        TextsManager::SetLanguage(language);
        EXPECT_EQ(Percent("-5"), text);
    }
}

} // namespace
