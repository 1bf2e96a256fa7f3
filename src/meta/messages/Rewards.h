/*
 * Defines the plain data types for what a player can buy or win: result codes of purchases, the
 * kinds of reward and the records that carry them. KitReward is the centre, a flat record with one
 * type field and separate members for the different kinds of item; RouletteResult and
 * CompetitionReward embed it, and so do inbox messages. DataPatch stands apart and travels in the
 * login reply. The types have default values and no logic of their own.
 */
#pragma once

#include "config/ids/Ids.h"
#include "engine/reflect/Reflected.h"
#include "meta/ItemRarity.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

enum class BuyResult : std::uint8_t { Success, PossibleDataMismatch, NotEnoughRewards, PurchaseUnavailable };

// The values are written out and 6 has no name, so a new result must not renumber the existing
// ones.
enum class BuyResultObsolete : std::uint8_t {
    Success = 0,
    NotEnoughPlayerLevel = 1,
    NotEnoughSoftCurrency = 2,
    NotEnoughHardCurrency = 3,
    AlreadyPurchased = 4,
    ItemNotPurchasable = 5,
    UnlockDependencyIsRequired = 7,
    PriceChanged = 8,
    NotEnoughPlayerRating = 9
};

// The number identifies a kind, not its position in the list: 3 and 29 are gaps. A new kind needs
// a number of its own, and the others have to stay as they are.
enum class KitRewardType : std::uint8_t {
    ItemsList = 0,
    SoftCurrency = 1,
    HardCurrency = 2,
    Weapon = 4,
    Ability = 5,
    Hero = 6,
    WeaponSkinShards = 7,
    HeroSkinShards = 8,
    AvatarShards = 9,
    HeroShards = 10,
    WeaponSkin = 11,
    Avatar = 12,
    HeroSkin = 13,
    HeroRarityShards = 14,
    ClubPass = 15,
    ClanMissionsProgress = 16,
    ClanPointDoublers = 17,
    EventCurrency = 18,
    Emotion = 19,
    Hat = 20,
    Module = 21,
    Intels = 22,
    BattlePass = 23,
    ClanPassPoints = 24,
    PremiumClanPass = 25,
    ClanPoints = 26,
    ClanCurrency = 27,
    CollectibleWeapon = 28,
    CompetitionPoints = 30,
    AvatarFrameLevelup = 31,
    VipCurrency = 32,
    RewardPassRow = 33,
    ClanShopItem = 34
};

enum class CompetitionType : std::uint8_t { BattleRoyale, Event, Clan };

// Configuration that is newer than the client's.
struct DataPatch {
    REFLECTED_RECORD(DataPatch)

    std::string sha1;
    std::vector<std::uint8_t> data;
};

struct KitReward {
    REFLECTED_RECORD(KitReward)

    enum class CauseType : std::uint8_t { Default = 1, FirstPurchaseBonus = 2, ItemBonus = 3, EmailRegistration = 4 };

    // Starts as 0, which is none of the named causes because they begin at 1. The type below also
    // starts as 0, but there 0 is ItemsList.
    CauseType causeType{};
    KitRewardType type{};
    std::uint32_t amount = 0;
    Data::WeaponId weaponId;
    Data::AbilityId abilityId;
    Data::HeroId heroId;
    Data::WeaponSkinId weaponSkinId;
    Data::WeaponClass weaponClass;
    Data::HeroSkinId heroSkinId;
    Data::AvatarId avatarId;
    // One byte holds at most 255, while heroShards below has two and reaches 65535.
    std::uint8_t shards = 0;
    std::uint16_t heroShards = 0;
    Data::HeroEmotionId emotionId;
    Data::HatId hatId;
    Data::ModuleId moduleId;
    ItemRarity rarity{};
    Data::CollectibleWeaponId collectibleId;
    CompetitionType competitionType{};
    Data::AvatarFrameDataId avatarFrameId;
    Data::VipShopId vipShopId;
    std::uint8_t rewardPassRowId = 0;
    Data::RewardPassDataId rewardPassId;
    Data::ClanShopItemDataId clanShopItemId;
};

// One spin of the roulette.
struct RouletteResult {
    REFLECTED_RECORD(RouletteResult)

    enum class State : std::uint8_t { Success, Fail, Ignore };

    State state{};
    std::uint32_t chance = 0;
    // Signed, unlike chance, so that a change can go down as well as up.
    std::int32_t chanceDelta = 0, premiumChanceDelta = 0;
    std::uint8_t energy = 0;
    std::uint32_t energyRecoveryTimeout = 0;
    std::vector<KitReward> rewards;
};

struct PatchReward {
    REFLECTED_RECORD(PatchReward)

    Data::PatchId patchId;
    std::uint16_t amount = 0;
};

struct CompetitionReward {
    REFLECTED_RECORD(CompetitionReward)

    Data::CompetitionDataId competitionId;
    // Two complete rewards, each with its own type and amount.
    KitReward matchReward, positionReward;
};

} // namespace Meta
