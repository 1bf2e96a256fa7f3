#pragma once

#include "account/GivenRewards.h"
#include "config/ids/Ids.h"
#include "content/look/KitOpeningVisual.h"
#include "content/look/OperationInfoData.h"
#include "core/frame/ConfigSingleton.h"
#include "meta/ItemRarity.h"

namespace Engine {
class Json;
class SceneObject;
} // namespace Engine

namespace Game {

class ZombieModeData;

// For reaching a floor.
struct ZombieModeReward {
    REFLECTED_RECORD(ZombieModeReward)

    bool ShowShards() const { return weaponSkinId.IsValidValue(); }
    bool HasIntels() const { return intels > 0; }
    // The weapons that its shards of a skin are for.
    static Data::WeaponClass ClassOfSkins();
    GivenRewards::Place GivenPlace() const { return {.track = GivenRewards::Track::ZombieFloor, .level = floorNumber}; }
    Engine::Json ExportData() const;

    int floorNumber = 0;
    int softCurrency = 0;
    int hardCurrency = 0;
    int eventCurrency = 0;
    Data::AvatarId avatarId;
    Data::WeaponSkinId weaponSkinId;
    int weaponSkinShards = 0;
    Data::HeroSkinId heroSkinId;
    int intels = 0;
    Meta::ItemRarity intelRarity = Meta::ItemRarity::Common;
};

// What all seasons of the zombie mode share.
class ZombieModeConfig : public Utils::ConfigSingleton<ZombieModeConfig> {
    REFLECTED(ZombieModeConfig)

public:
    // A season is on, until this time; 0 when none is.
    static bool IsActive();
    static std::int32_t EndTimestamp();
    // What is played now, also between two seasons.
    static const ZombieModeData* Season();
    // The player has the avatar that comes with the welcome.
    static bool HasAvatar();
    static bool WasWelcomeMessageShown();
    static bool ShouldShowWelcomeMessage();
    static void TryToMarkWelcomeMessageAsShown();
    // Whoever has been there needs no welcome this season, unless it brings him the avatar.
    static void MarkAsFound();

    Engine::Json ExportData() const;

    int totalZombiesCountLimit = 0; // alive at once
    float BossToBossDamageMul = 0.5f;
    float lootPickUpTime = 2; // seconds at least, on each floor
    int lootToSelect = 2;     // what a box offers
    Engine::SceneObject* lootSpawnerTemplate = nullptr;
    int firstTimePassCount = 0;
    int rewardsRenewPeriod = 0; // seconds
    int maxAdWatchingCountPerPeriod = 0;
    int freePassPeriod = 0; // seconds
    std::vector<ZombieModeReward> rewards;
    UI::KitOpeningVisual kitOpeningVisual;
    int speedUpNewPassForAdsTime = 0; // seconds, for each
    float speedUpAnimationTime = 0;   // seconds
    int speedUpAnimationSteps = 0;
    Engine::Sprite* zombiePassSprite = nullptr;
    Engine::Sprite* noZombiePassSprite = nullptr;
    int passHardCurrencyPrice = 0;
    UI::OperationInfoData operationInfoDialogData;
    Data::AvatarId freeAvatarId;
    Data::AvatarFrameDataId leaderBoardRewardAvatarFrameId;
};

} // namespace Game
