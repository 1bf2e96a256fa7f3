/*
 * Checks which hints a player is offered at a given level and match type, what a hints patch
 * contains, and how countries are found, named and sorted in several languages. Each test makes a
 * TestWorld first and then works on the shared config instances, replacing their content with a
 * few lines of JSON where a small, known set of records is needed. The sorting test switches the
 * language and asks for the country list again.
 */
#include "account/Account.h"
#include "content/CountryCodes.h"
#include "content/PatchAdvice.h"
#include "content/ReadRecord.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/HintsConfig.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/schedule/ScheduleConfig.h"

#include <gmock/gmock.h>

#include <algorithm>

using namespace Game;
using testing::ElementsAre;

namespace {

TEST(HintsConfigTest, HintsFitTheLevelOfThePlayer) {
    TestWorld world;
    ScheduleConfig::Instance().schedule.clear(); // events have hints of their own
    ScheduleConfig::Instance().AfterFieldsRead();
    auto& hints = Read<HintsConfig>(R"({
        "ratingMode": { "hints": [{ "key": "first", "maxLevel": 5 }, { "key": "late", "minLevel": 10, "maxLevel": 10 }] },
        "zombieMode": { "hints": [{ "key": "dead" }] } })");
    // Must be in place before keys runs: its loop climbs one experience point at a time until the
    // level is reached, so the levels have to lie close together.
    ReadInto(PlayerProgressionConfig::Instance(), R"({ "experienceX": 1, "experienceY": 1 })");
    auto keys = [&](int level, Meta::MatchType type) {
        Meta::Account account;
        account.playerId = "player";
        while (PlayerProgressionConfig::Instance().GetLevel(account.experience) < level)
            ++account.experience;
        Account::Instance().Init(account, false);
        std::vector<std::string> found;
        for (const auto* hint : hints.GetHints(type))
            found.push_back(hint->key);
        return found;
    };
    EXPECT_THAT(keys(5, Meta::MatchType::Rating), ElementsAre("first"));
    // No hint covers level 7, as "first" ends at 5 and "late" begins at 10, so the whole list of
    // the mode comes back instead of nothing.
    EXPECT_THAT(keys(7, Meta::MatchType::Rating), ElementsAre("first", "late"));
    // Tournament, like BattleRoyale below, draws on the hints of ratingMode.
    EXPECT_THAT(keys(10, Meta::MatchType::Tournament), ElementsAre("late"));
    EXPECT_THAT(keys(10, Meta::MatchType::Zombie), ElementsAre("dead"));
    EXPECT_THAT(keys(10, Meta::MatchType::BattleRoyale), ElementsAre("late"));
}

TEST(HintsConfigTest, PatchesCarryNoHeroes) {
    TestWorld world;
    const PatchAdvice advice;
    // The 3 is hintLifetime and "a" is the key; the heroId 7 has no place among the expected
    // bytes.
    EXPECT_EQ(
        PatchOf<HintsConfig>(R"({ "hintLifetime": 3, "ratingMode": { "hints": [{ "key": "a", "heroId": 7 }] } })"),
        Bytes(3, 1, 1, 1'000'000'000, "a", 0));
}

TEST(CountryCodesTest, CountriesHaveFlagsAndNames) {
    TestWorld world;
    const auto& countries = CountryCodes::Instance();
    // Comparing addresses also catches duplicates: of two entries with the same code, at least one
    // would not be the entry found.
    for (const auto& country : countries.data)
        EXPECT_EQ(countries.FindByCode(country.code), &country) << country.code;
    EXPECT_EQ(TextsManager::GetText(*countries.FindByCode("DE"), Meta::Language::French), "Allemagne");
    EXPECT_EQ(TextsManager::GetText(*countries.FindByCode("DE"), Meta::Language::Ukrainian), "Німеччина");
    EXPECT_EQ(countries.FindByCode(""), nullptr);
    // A record that gives nothing but its code is not found by it.
    auto& plain = Read<CountryCodes>(R"({ "data": [{ "code": "XX" }] })");
    EXPECT_EQ(plain.FindByCode("XX"), nullptr);
}

TEST(CountryCodesTest, CountriesStandWhereTheirReadersLookForThem) {
    TestWorld world;
    // Fetches the list anew at each call, so the order follows the language set last. An absent
    // code gets the length of the list as its place.
    const auto placeOf = [](std::string_view code) {
        const std::vector<CountryData> countries = CountryCodes::Instance().GetCountryData("");
        return std::ranges::find(countries, code, &CountryData::countryCode) - countries.begin();
    };
    const struct {
        Meta::Language language;
        std::string_view before, after;
    } neighbours[] = {{Meta::Language::German, "OM", "AT"}, // Oman, Österreich
                      {Meta::Language::Turkish, "SE", "JP"},
                      {Meta::Language::Ukrainian, "AU", "EG"}};
    for (const auto& [language, before, after] : neighbours) {
        TextsManager::SetLanguage(language);
        // A missing "before" has the greatest possible place and fails here; a missing "after"
        // fails the next check.
        EXPECT_LT(placeOf(before), placeOf(after)) << TextsManager::GetLanguageName(language);
        // By raw UTF-8 bytes Ö comes after every unaccented Latin letter, so such an order would
        // fail here for German.
        EXPECT_LT(placeOf(after), placeOf("ZW")) << TextsManager::GetLanguageName(language);
        EXPECT_EQ(placeOf("00"), 0);
    }
}

} // namespace
