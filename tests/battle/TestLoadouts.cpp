/*
 * Cuts the shipped content down to a fixed set for tests. Profiles of heroes above 6 are removed,
 * and the list of bots is replaced by eight with known gear. Both are changed in the shared
 * instances, so it has to happen before anything is chosen from them.
 */
#include "battle/TestLoadouts.h"

#include "bots/AIConfig.h"
#include "progression/KelmManProfileData.h"

void UseTestLoadouts() {
    auto& profiles = Game::KelmManProfilesDataCollection::Instance();
    std::erase_if(profiles.elements, [](const Data::AbstractData* profile) {
        return static_cast<const Game::KelmManProfileData*>(profile)->HeroId().Value() > 6;
    });
    // The elements were changed directly, so what was cached from them must not be used any more.
    profiles.ResetCache();

    struct Gear {
        int hero, hat, primaryWeapon, secondaryWeapon, firstAbility, secondAbility;
    };
    constexpr Gear gears[] = {{1, 4, 1, 7, 1, 3},  {2, 5, 2, 8, 3, 24}, {3, 6, 3, 8, 2, 3},  {4, 7, 9, 10, 9, 3},
                              {5, 0, 5, 7, 1, 14}, {6, 8, 4, 10, 8, 3}, {1, 4, 1, 7, 26, 3}, {4, 7, 9, 10, 3, 23}};
    auto& bots = Game::AIConfig::Instance().bots;
    // Taken before the list is cleared, as it is read from the first bot. There must be at least
    // one.
    Game::AI::AbstractBehaviour* mind = bots.front().ai;
    bots.clear();
    for (const Gear& gear : gears) {
        Game::AIConfig::BotData& bot = bots.emplace_back();
        // Equal weights, so no bot is favoured over another.
        bot.weight = 1;
        bot.maxRating = 5000;
        bot.ai = mind;
        bot.hero.id = Data::HeroId(gear.hero);
        bot.hero.level = 2;
        bot.hero.skinId = Data::HeroSkinId(gear.hero);
        // 0 stands for no hat, as in the fifth row; the field is then left as it was made.
        if (gear.hat != 0)
            bot.hero.hatId = Data::HatId(gear.hat);
        bot.primaryWeapon.id = Data::WeaponId(gear.primaryWeapon);
        bot.secondaryWeapon.id = Data::WeaponId(gear.secondaryWeapon);
        bot.primaryWeapon.level = bot.secondaryWeapon.level = 2;
        bot.firstAbility.id = Data::AbilityId(gear.firstAbility);
        bot.secondAbility.id = Data::AbilityId(gear.secondAbility);
    }
}
