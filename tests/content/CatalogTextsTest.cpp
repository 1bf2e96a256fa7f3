#include "account/Account.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"

#include <gtest/gtest.h>

TEST(CatalogTextsTest, LiveValuesStandForTexts) {
    TestWorld world;
    Game::Account::Instance().name = "Mara";
    const std::pair<const char*, const char*> cases[] = {{"player.name", "Mara"},
                                                         {"Player.age", "Player.age"},
                                                         {"weapon.1.firerate", "480"},
                                                         {"weapon.1.ammo", "30"},
                                                         {"weapon.1.range", "280"},
                                                         {"weapon.1.movement", "100"},
                                                         {"weapon.1.colour", "weapon.1.colour"},
                                                         {"weapon.9999.ammo", "weapon.9999.ammo"},
                                                         {"hero.1.special_weapon_slots", "1"}};
    for (const auto& [key, text] : cases)
        EXPECT_EQ(Game::TextsManager::GetText(key), text);
    EXPECT_EQ(world.Errors().size(), 1u);
}
