/*
 * Checks the text keys that stand for live values: the player's name, a weapon's numbers, and the
 * end of an event or event shop. A key without such a value comes back as it is, and the tests use
 * this to tell whether a value was found.
 */
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/EventData.h"
#include "shop/products/EventShopData.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/settings/AbstractWeaponSettings.h"

#include <gtest/gtest.h>

TEST(CatalogTextsTest, WhatIsOnTellsItsEnd) {
    TestWorld world;
    const bool isEventOn = Game::EventData::CurrentInstance()->IsValid();
    const std::string untilEnd = Game::TextsManager::GetText("event.time_to_end");
    // The key itself comes back exactly when no event is on, so the test holds in whatever week it
    // runs.
    EXPECT_EQ(untilEnd == "event.time_to_end", !isEventOn);
    Game::EventShopData& shop = Game::EventShopData::CurrentInstance();
    ASSERT_TRUE(shop.IsValid()) << "the shipped schedule has one in every week";
    EXPECT_NE(Game::TextsManager::GetText("event_shop.time_to_end"), "event_shop.time_to_end");
    // Here the missing currency is an empty text and not the key.
    EXPECT_EQ(Game::TextsManager::GetText("event_shop.currency").empty(), !shop.HasCustomCurrency());
    EXPECT_EQ(Game::TextsManager::GetText("event_shop.colour"), "event_shop.colour");
}

TEST(CatalogTextsTest, LiveValuesStandForTexts) {
    TestWorld world;
    Game::Account::Instance().Init({.playerId = "1", .name = "Mara"}, false);
    const std::pair<const char*, const char*> cases[] = {{"player.name", "Mara"},
                                                         {"Player.age", "Player.age"},
                                                         {"weapon.1.firerate", "480"},
                                                         {"weapon.1.ammo", "30"},
                                                         {"weapon.1.range", "260"},
                                                         {"weapon.1.movement", "100"},
                                                         {"weapon.1.colour", "weapon.1.colour"},
                                                         {"weapon.9999.ammo", "weapon.9999.ammo"},
                                                         {"hero.1.special_weapon_slots", "2"}};
    for (const auto& [key, text] : cases)
        EXPECT_EQ(Game::TextsManager::GetText(key), text);
    // Of all the keys above exactly one is reported as an error, although several come back
    // unchanged.
    EXPECT_EQ(world.Errors().size(), 1u);

    const auto& gun = *Game::WeaponIdExtensions::GetData(Data::WeaponId(1))->asset;
    // The text follows the settings and is no stored number: a factor of 1.05 is shown as 105
    // percent.
    gun.CharacterRunSettings()->_runSpeedMult.SetActualValue(1.05f);
    gun.CharacterCrouchSettings()->aimSettings = nullptr;
    EXPECT_EQ(Game::TextsManager::GetText("weapon.1.movement"), "105");
    // The range needs the aim settings that were just taken away. Their lack becomes a text and
    // doesn't end the game, and the movement above is still told.
    EXPECT_EQ(Game::TextsManager::GetText("weapon.1.range"), "PARSE_ERROR");
}
