/*
 * Checks how the UI configuration turns amounts, currencies and names into coloured text and
 * pictures. The tests read JSON onto the shared UIConfig instance, from which the static
 * formatters take their signs and colours. Records such as an event or a shop are then put on the
 * schedule, and their looks take the place of the configured ones. Both the configuration and the
 * schedule are singletons, so the fixture empties the schedule before and after each test.
 */
#include "content/Price.h"
#include "content/ReadRecord.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/UIConfigSets.h"
#include "engine/TestWorld.h"
#include "engine/json/FieldsJson.h"
#include "progression/EventData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/VipShopData.h"
#include "shop/products/EventShopData.h"
#include "ui/widgets/Widgets.h"

#include <gtest/gtest.h>

using namespace Game;
using Meta::Currency;

namespace {

struct UIConfigTest : testing::Test {
    UIConfigTest() { Schedule({}); }
    ~UIConfigTest() override { Schedule({}); }

    // Replaces the whole schedule by one entry for each record, so an empty list means that
    // nothing is on. The record is assigned by hand after the entry was read from JSON. The caches
    // are cleared last, or answers found under the former schedule could remain.
    static void Schedule(const std::vector<Data::AbstractData*>& running) {
        ScheduleConfig& config = ScheduleConfig::Instance();
        config.schedule.clear();
        for (Data::AbstractData* record : running) {
            Game::Schedule::Entry& entry = config.schedule.emplace_back();
            Engine::FromJson(Engine::Json::Parse(R"({"id": 1, "_enabledFilters": 1024})"), entry);
            entry.schedulable = record;
        }
        config.AfterFieldsRead();
        config.ClearCaches();
    }

    TestWorld world;
    UIConfig& ui = UIConfig::Instance();
};

TEST_F(UIConfigTest, AmountsAreGroupedAndColoured) {
    ReadInto(ui,
             R"({ "softCurrencySign": "s", "clanPointsSign": "c", "clanCurrencySign": "c", "_eventCurrencySign": "e",
                      "softCurrencyColor": [1, 0, 0, 1], "clanPointsColor": [0, 1, 0, 1],
                      "clanCurrencyColor": [0, 1, 0, 1], "_eventCurrencyColor": [0, 0, 1, 1] })");
    // Commas are counted from the right and the sign takes no place, so -123 has none. INT64_MIN
    // has no positive counterpart in 64 bits, which a formatter that simply negates its value
    // would get wrong.
    for (const auto& [value, text] : {std::pair<std::int64_t, const char*>(0, "0"),
                                      {999, "999"},
                                      {1000, "1,000"},
                                      {-123, "-123"},
                                      {-1234567, "-1,234,567"},
                                      {INT64_MIN, "-9,223,372,036,854,775,808"}})
        EXPECT_EQ(UIConfig::FormatValueWithCurrencyDelimiter(value), text);
    // The space goes to a different place each time: into the sign's own tag here, between the two
    // tags for the event currency, and nowhere for clan points, whose number and sign share one
    // tag.
    EXPECT_EQ(UIConfig::FormatSoftCurrency(1234), "<color=#FF0000FF>1,234</color><color=#FF0000FF> s</color>");
    EXPECT_EQ(UIConfig::FormatEventCurrency(5), "<color=#0000FFFF>5</color> <color=#0000FFFF>e</color>");
    EXPECT_EQ(UIConfig::FormatClanPoints(1234), "<color=#00FF00FF>1,234c</color>");
    EXPECT_EQ(UIConfig::GetPriceString({Currency::Clan, 1234}), "<color=#00FF00FF>1,234 c</color>");
    EXPECT_EQ(UIConfig::GetPriceString({Currency::Hard, 0}), "Free");
}

TEST_F(UIConfigTest, CurrenciesLookAsWhatIsOnHasThem) {
    auto& look = Read<CurrencyVisualsData>(
        R"({ "_currencySign": "x", "_currencySignColor": [0, 1, 0, 1], "_currencyNumbersColor": [1, 0, 0, 1] })");
    auto& event = Read<EventData>(R"({ "id": 1, "_generalColor": [0, 0, 1, 1] })");
    ReadInto(ui, R"({ "_eventCurrencySign": "e", "_eventCurrencyColor": [1, 1, 1, 1], "_vipCurrencySign": "v" })");
    EXPECT_EQ(UIConfig::FormatEventCurrency(5), "<color=#FFFFFFFF>5</color> <color=#FFFFFFFF>e</color>");
    EXPECT_EQ(ui.VipShopCurrencySign(), "v");

    // An event that is on replaces the configured look even where it has none itself: its sign is
    // empty, not the configured "e".
    Schedule({&event});
    EXPECT_EQ(ui.EventColorHex(), "#0000FFFF");
    EXPECT_EQ(ui.EventCurrencySign(), "") << "the event has no look of its own";

    auto& shop = Read<EventShopData>(R"({ "id": 1 })");
    // The looks are linked before the schedule is set again, as that is what clears the caches.
    SetField(event, "_currencyVisuals", &look);
    SetField(shop, "_currencyVisuals", &look);
    auto& vipLook = Read<VipShopVisualData>(R"({ "currencySign": "w" })");
    auto& vipShop = Read<VipShopData>(R"({ "id": 1 })");
    SetField(vipShop, "_visualData", &vipLook);
    Schedule({&event, &shop, &vipShop});
    // A look has one colour for the number and another for the sign, here red and green.
    EXPECT_EQ(UIConfig::FormatEventCurrency(5), "<color=#FF0000FF>5</color> <color=#00FF00FF>x</color>");
    EXPECT_EQ(ui.VipShopCurrencySign(), "w");
}

TEST_F(UIConfigTest, WhatIsNotListedLooksLikeTheFirst) {
    // Addresses are compared, so it must be the very same set and not just an equal one.
    EXPECT_EQ(&ui.GetRarityColorSet(Meta::ItemRarity::Count), &ui.GetRarityColorSet(Meta::ItemRarity::Common));
    EXPECT_NE(&ui.GetRarityColorSet(Meta::ItemRarity::Epic), &ui.GetRarityColorSet(Meta::ItemRarity::Common));
    EXPECT_EQ(ui.GetWeaponHUDImages(Data::WeaponClass(99)), nullptr);
    EXPECT_EQ(ui.GetAbilityClassName(Data::AbilityClass(99)), "");
}

TEST_F(UIConfigTest, PicturesOfCurrenciesFollowTheAmount) {
    // Two packs are for Hard and the later one counts; the earlier would give "wrong" for 10. The
    // number of an element is the highest amount it stands for: 10 is still "few", 11 is "many",
    // and 5000, above every limit, keeps the last picture.
    ReadInto(ui, R"({ "_currencyPacks": [
        { "type": "Hard", "elements": [["wrong", "", 1000]] },
        { "type": "Hard", "elements": [["few", "fewInKit", 10], ["many", "manyInKit", 100]] },
        { "type": "Soft", "elements": [["soft", "", 5]] }] })");
    for (const auto& [quantity, inKit, picture] :
         {std::tuple(10, false, "few"), {11, false, "many"}, {11, true, "manyInKit"}, {5000, false, "many"}})
        EXPECT_EQ(ui.GetCurrencySpriteReference(UIConfig::CurrencyPackType::Hard, quantity, inKit)->AssetGuid(),
                  picture);
    EXPECT_EQ(ui.GetCurrencySpriteReference(UIConfig::CurrencyPackType::Vip, 1, false), nullptr);
}

TEST_F(UIConfigTest, TextsHaveReadableColoursOfTheirOwn) {
    const Engine::Color color = ui.GetColorBystring("Ilka");
    EXPECT_EQ(ui.GetColorBystring("Ilka"), color);
    EXPECT_NE(ui.GetColorBystring("Grimm"), color);
    // A colour counts as readable if its strongest channel reaches half and its weakest stays
    // within 70 % of that, which rules out greys. With 0.5 as the brightest, the darkest may be
    // 0.35; the 0.001 allows for rounding.
    const float brightest = std::max({color.r, color.g, color.b}), darkest = std::min({color.r, color.g, color.b});
    EXPECT_GE(brightest, 0.5f);
    EXPECT_LE(darkest, brightest * 0.7f + 0.001f);
}

} // namespace
