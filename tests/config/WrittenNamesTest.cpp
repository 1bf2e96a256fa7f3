/*
 * Reads short records and checks which of the names in them are told as unknown, with the line
 * where each stands. The reads aren't handed the WrittenNames, which gathers what they meet while
 * it exists, so it has to be made before them. Names that are known leave no trace.
 */
#include "config/model/WrittenNames.h"
#include "content/ReadRecord.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "guide/NodeUIData.h"

#include <gmock/gmock.h>

TEST(WrittenNamesTest, WhatIsNotThereIsToldWithItsLine) {
    TestWorld world;
    Game::TextsManager::SetLanguage(Meta::Language::English);
    const Data::WrittenNames names;
    Read<Game::WeaponSkinData>("{ \"weaponId\": 1, \"_sprite\": \"ui/Signs\" }");
    Read<Game::WeaponSkinData>("{ \"weaponId\": 999,\n \"_sprite\": \"ui/NoPicture\" }");
    Read<Game::WeaponSkinData>("{ \"_sprite\": \"ui/Signs#Trophy\" }");
    Read<Game::WeaponSkinData>("{ \"_sprite\": \"ui/Signs#NoSign\" }");
    Read<Game::ScreenData>(
        "{ \"_screenTypeName\": \"Game.UI.ShopScren\",\n\n \"_screenNameLocalizationKey\": \"shp\" }");
    Read<Game::WeaponData>("{ \"firstName\": \"weapon_rifle_name\" }");
    Read<Game::WeaponData>("{ \"firstName\": \"weapon_smg_name\" }");
    Read<Game::WeaponData>("{ \"firstName\":\n \"weapon_rifel_name\", \"lastName\": \"no key\" }");
    EXPECT_THAT(names.Unknown(), testing::ElementsAre("record.json, line 1: there is no WeaponId 999",
                                                      "record.json, line 2: there is no asset \"ui/NoPicture\"",
                                                      "record.json, line 1: there is no asset \"ui/Signs#NoSign\"",
                                                      "record.json, line 1: there is no class \"Game.UI.ShopScren\"",
                                                      "record.json, line 3: there is no text \"shp\" in the last build",
                                                      "record.json, line 2: there is no text \"weapon_rifel_name\" in the last build"));
}

TEST(WrittenNamesTest, NamesThatNoFileCanHaveAreTold) {
    TestWorld world;
    const Data::WrittenNames names;
    // Common file systems end a name at 255 bytes, so looking for a file with 300 fails in another
    // way than a missing one does. It must still end as a plain entry. The class name with the
    // slash adds none.
    const std::string name(300, 'a');
    Read<Game::WeaponSkinData>(("{ \"_sprite\": \"ui/" + name + "\" }").c_str());
    Read<Game::ScreenData>(("{ \"_screenTypeName\": \"" + name + "/Shop\" }").c_str());
    EXPECT_THAT(names.Unknown(), testing::ElementsAre("record.json, line 1: there is no asset \"ui/" + name + "\""));
}
