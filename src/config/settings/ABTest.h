/*
 * Gives A/B tests and their groups fixed numbers, and pairs one of each in the record that says
 * where the server put the player.
 */
#pragma once

#include "engine/reflect/Reflected.h"

#include <cstdint>

namespace Meta {

enum class ABTestGroup : std::uint8_t { A = 0, B = 1, C = 2, D = 3, None = 4 };

// The configuration exports these ids as numbers, so a test keeps its number when others come or
// go; 4 and 14 stand free.
enum class ABTestId : std::uint8_t {
    RouletteChargeLabel = 0,
    LvlUpAd = 1,
    StarterKit = 2,
    FirstExperienceMapSimplification = 3,
    EquipmentScreen = 5,
    Calendar = 6,
    GraphicsForcedMinFps = 7,
    GraphicsLowerQuality = 8,
    FirstPurchaseBonus = 9,
    CustomKit = 10,
    StartMatchmakingAfterTutorial = 11,
    NewMapForNoobs = 12,
    OfflineMatch = 13,
    ComplementOffers = 15,
    Presets = 16,
    ClanAutoInviteAndHeroOffers = 17,
    TrialNotifications = 18,
    AntiBot = 19,
    PhysicsFps = 20,
    BattleRoyaleMinRating = 21,
    IdfaRequestIos = 22,
    NoTest = 255
};

// The group that the server put the player into.
struct ABTest {
    REFLECTED_RECORD(ABTest)

    ABTestId id{};
    ABTestGroup group{};
};

} // namespace Meta

// Ids run up to 255, so the reach has to be 256 to take in NoTest.
template <>
inline constexpr int Engine::EnumReach<Meta::ABTestId> = 256;
