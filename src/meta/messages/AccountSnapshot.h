/*
 * Holds a player's whole account as one plain value: identity, currencies, statistics, inventory,
 * passes, quests and timers, with a nested record for each kind of entry. There is no logic in it,
 * and its plain numbers and flags start at zero or false. The field lists in AccountSnapshot.cpp
 * name the same members in the same order, so the two have to change together. Some parts count
 * only when a flag or type beside them says so, while others are optionals that tell their absence
 * themselves.
 */
#pragma once

#include "config/ids/Ids.h"
#include "meta/ItemRarity.h"
#include "meta/Message.h"
#include "meta/messages/AccountRecords.h"
#include "meta/messages/PlayerRecords.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

// The whole account as the server knows it. Counts of seconds "until" start when the snapshot arrives.
struct Account {
    // Declares the StaticType that the description of AccountCopy names as its element.
    REFLECTED_RECORD(Account)

    using PremiumStatus = Meta::PremiumStatus;
    using Offer = AccountOffer;
    using ScheduleEntry = Meta::ScheduleEntry;
    using PiggyBank = Meta::PiggyBank;
    using GoodsSet = Meta::GoodsSet;
    using FreeGoods = Meta::FreeGoods;
    struct WeaponStats {
        REFLECTED_RECORD(WeaponStats)

        Data::WeaponClass weaponClass;
        std::uint32_t oldKills = 0, kills = 0, deaths = 0;
    };
    struct Expenses {
        REFLECTED_RECORD(Expenses)

        std::uint32_t avgMonthlyExpenses = 0, lastMonthExpenses = 0;
    };
    struct DailyRewardHero {
        REFLECTED_RECORD(DailyRewardHero)

        std::uint8_t day = 0;
        Data::HeroId heroId;
    };
    struct ZombieMode {
        REFLECTED_RECORD(ZombieMode)

        std::uint32_t secondsUntilFreePass = 0;
        bool passAdAvailable = false;
        std::uint8_t passes = 0, maxCompletedWaves = 0;
        std::uint32_t secondsUntilRewardsUpdate = 0;
    };
    struct Weapon {
        REFLECTED_RECORD(Weapon)

        Data::WeaponId id;
        std::uint8_t level = 0;
        Data::WeaponSkinId skinId;
        Data::CollectibleWeaponId collectibleId;
    };
    struct WeaponSkin {
        REFLECTED_RECORD(WeaponSkin)

        Data::WeaponClass weaponClass;
        ShardedItem skinData;
    };
    struct Module {
        REFLECTED_RECORD(Module)

        Data::ModuleId id;
        Data::WeaponId weaponId; // on which it is mounted
    };
    struct Intel {
        REFLECTED_RECORD(Intel)

        ItemRarity rarity{};
        std::uint16_t amount = 0;
    };
    struct Ability {
        REFLECTED_RECORD(Ability)

        struct Upgrade {
            REFLECTED_RECORD(Upgrade)

            std::uint8_t id = 0, level = 0;
        };

        Data::AbilityId id;
        // Decides whether upgrades is carried, so it has to be set before the upgrades are of any
        // use to a receiver.
        bool isUnlocked = false;
        // Empty for a locked ability, but also for an unlocked one without upgrades; only
        // isUnlocked tells the two apart.
        std::vector<Upgrade> upgrades;
    };
    struct Emotion {
        REFLECTED_RECORD(Emotion)

        Data::HeroEmotionId id;
    };
    struct Hero {
        REFLECTED_RECORD(Hero)

        Data::HeroId id;
        std::uint16_t shards = 0;
        std::uint8_t level = 0;
        std::vector<std::uint8_t> talents;
        Data::HeroSkinId skinId;
        Data::HatId hatId;
        std::uint16_t missionId = 0; // of the clan; 0 when on none
    };
    struct Hat {
        REFLECTED_RECORD(Hat)

        Data::HatId id;
        // While this is false, secondsUntilExpiredHat is not carried. Its 0 then means that there
        // is no count, not that the hat has just expired.
        bool timeoutFound = false;
        std::uint32_t secondsUntilExpiredHat = 0;
    };
    struct AvatarFrame {
        REFLECTED_RECORD(AvatarFrame)

        Data::AvatarFrameDataId id;
        std::uint8_t level = 0;
        std::uint16_t grade = 0;
    };
    struct ProductPlacement {
        REFLECTED_RECORD(ProductPlacement)

        Data::PPID id;
        std::uint16_t count = 0, purchasesCount = 0;
    };
    struct Patch {
        REFLECTED_RECORD(Patch)

        Data::PatchId id;
        std::uint32_t count = 0;
    };
    struct Quest {
        REFLECTED_RECORD(Quest)

        std::uint16_t id = 0;
        std::uint32_t progress = 0;
        // A value of its own: nothing here works it out from progress.
        bool ready = false;
    };
    struct Event {
        REFLECTED_RECORD(Event)

        Data::EventId id;
        std::int64_t bonusCurrencyProgress = 0, bonusCurrencyProgressClaimed = 0;
        // Empty differs from 0: the first means that no day is given, the second is a day number.
        std::optional<std::uint16_t> day;
    };
    struct VipShop {
        REFLECTED_RECORD(VipShop)

        Data::VipShopId id;
        std::int64_t vipCurrency = 0;
        std::vector<std::uint8_t> purchasedNodes;
        std::int64_t spendingCurrency = 0;
    };
    struct BattlePass {
        REFLECTED_RECORD(BattlePass)

        Data::BattlePassId id;
        // Not a condition for anything: claimedEliteLevelIds is carried whether this is set or
        // not. The same holds for ClanPass.
        bool isElite = false;
        // Sixteen bits end at 65535, while the clan pass and the reward pass count their progress
        // in 32, so a value from those may not fit here.
        std::uint16_t progress = 0;
        std::vector<std::uint8_t> claimedLevelIds, claimedEliteLevelIds;
    };
    struct ClanPass {
        REFLECTED_RECORD(ClanPass)

        Data::ClanPassId id;
        bool isElite = false;
        std::uint32_t progress = 0;
        std::vector<std::uint8_t> claimedLevelIds, claimedEliteLevelIds;
        std::uint8_t claimedExtraLevelCyclesCount = 0;
        std::vector<std::uint8_t> claimedExtraLevelIds, claimedEliteExtraLevelIds;
    };
    struct RewardPassRow {
        REFLECTED_RECORD(RewardPassRow)

        std::uint8_t rowId = 0;
        // Sixteen bits wide, where the battle pass and the clan pass keep level ids in eight.
        // Level 300 fits here, but stored in one of theirs it would become 300 - 256 = 44.
        std::vector<std::uint16_t> claimedLevelIds, claimedExtraLevelIds;
    };
    struct RewardPass {
        REFLECTED_RECORD(RewardPass)

        Data::RewardPassDataId id;
        std::uint32_t progress = 0;
        std::vector<RewardPassRow> rows;
    };
    struct RateMe {
        REFLECTED_RECORD(RateMe)

        bool isTimerInactive = false;
        std::uint8_t ratedPlacements = 0;
        std::uint16_t version = 0;
    };
    // The type picks what else is carried. With DanceCombo it is the three members after it; with
    // another type none of them, and they stay at zero and false. A type with data of its own
    // needs its members here and their conditions in the field list.
    struct GameplayEventData {
        REFLECTED_RECORD(GameplayEventData)

        GameplayEventType type{};
        std::uint16_t comboId = 0;
        bool rewardIsClaimed = false;
        std::uint8_t competedTauntsCount = 0;
    };
    struct Marathon {
        REFLECTED_RECORD(Marathon)

        Data::MarathonId id;
        std::uint8_t claimedRewardsCount = 0;
        std::uint32_t lastRewardClaimTime = 0;
    };
    struct GachaKit {
        REFLECTED_RECORD(GachaKit)

        std::uint16_t id = 0;
        std::vector<std::uint16_t> purchasedIds;
        std::uint16_t freeKeys = 0;
    };
    struct RewardSquare {
        REFLECTED_RECORD(RewardSquare)

        struct Cell {
            REFLECTED_RECORD(Cell)

            std::uint16_t id = 0;
            std::uint8_t rewardId = 0;
        };

        std::uint16_t id = 0;
        // Each cell pairs a cell id with a reward id, and purchasedCellIds holds bare ids of the
        // same width as Cell::id.
        std::vector<Cell> overrideCells;
        std::vector<std::uint16_t> purchasedCellIds;
    };

    // A default account is therefore one to ignore, and that is what a message holds when its
    // reply brought no account.
    std::string playerId; // empty: ignore the whole snapshot
    std::uint64_t version = 0;
    std::string name;
    PremiumStatus premiumStatus{};
    std::uint32_t subscriptionExpireTime = 0;
    // Signed, so subtracting a price larger than the balance gives a negative number instead of
    // wrapping round to a huge one.
    std::int64_t softCurrency = 0, hardCurrency = 0, eventCurrency = 0;
    std::uint32_t experience = 0, rating = 0;
    std::uint16_t maxClaimedRatingReward = 0;
    std::uint32_t secondsUntilPeriodicReward = 0, secondsUntilDailyReward = 0;
    std::string countryCode;
    Data::AvatarId avatarId;
    std::uint32_t matchesCount = 0, zombieMatchesCount = 0, winsCount = 0, totalMatchTime = 0, totalKills = 0,
                  primaryWeaponKills = 0;
    std::uint32_t secondaryWeaponKills = 0, explosiveKills = 0, physicsKills = 0, meleeKills = 0, vehicleKills = 0,
                  assists = 0;
    std::uint32_t moneySpent = 0;
    std::int64_t softCurrencySpent = 0, hardCurrencySpent = 0, eventCurrencySpent = 0, totalSoftCurrency = 0,
                 totalHardCurrency = 0, totalEventCurrency = 0;
    // Being unsigned, 32 bits last until the year 2106 instead of 2038.
    std::uint32_t registrationTime = 0; // Unix seconds
    std::uint16_t accountAgeDays = 0, realPurchasesCount = 0, claimedPeriodicRewards = 0;
    std::uint8_t claimedDailyRewards = 0;
    std::uint16_t claimedVideoAdsRewards = 0, nameChanges = 0;
    std::uint8_t changeNamePenalty = 0;
    std::uint16_t clanParticipationCount = 0;
    std::vector<WeaponStats> weaponStats;
    Expenses expenses;
    std::uint16_t minWeekMatches = 0;
    bool rouletteRewardAvailable = false, instantRewardAvailable = false, instantRewardIsDoubled = false,
         heroShardsMatchIsPlayed = false;
    std::uint8_t countHeroShardsAdsViewed = 0;
    std::uint32_t secondsUntilHeroShardsReward = 0, secondsUntilRandomAdsKitReward = 0;
    std::uint8_t randomAdsKitCounter = 0;
    std::vector<DailyRewardHero> dailyRewardHeroes;
    ZombieMode zombieMode;
    // Both lists use the same record, which doesn't say whether the weapon is primary or
    // secondary. Only the list it is in tells, so keep that in mind when merging them or passing
    // on a single entry.
    std::vector<Weapon> primaryWeapons, secondaryWeapons;
    std::vector<WeaponSkin> weaponSkins;
    std::vector<Module> modules;
    std::vector<Intel> intels;
    std::vector<Ability> abilities;
    std::vector<Emotion> emotions;
    std::vector<std::uint16_t> equippedEmotions;
    std::vector<Hero> heroes;
    std::vector<ShardedItem> heroSkins;
    std::vector<Hat> hats;
    std::uint8_t activePreset = 0;
    std::vector<AccountPreset> presets;
    std::vector<ShardedItem> avatars;
    std::vector<AvatarFrame> avatarFrames;
    std::vector<ProductPlacement> productPlacements;
    std::vector<Offer> offers;
    std::vector<Patch> patches;
    std::uint32_t periodicQuestsTimeout = 0, periodicQuestChangeTimeout = 0, weeklyQuestsTimeout = 0;
    std::vector<Quest> quests;
    std::vector<std::uint16_t> completedQuestIds;
    std::vector<std::string> manualPriorityRegions;
    std::vector<Event> events;
    std::vector<VipShop> vipShops;
    // Test this before reading battlePass. When it is false the pass is not carried, and the
    // member below is a default record that looks like a pass with no progress.
    bool battlePassIsActive = false;
    BattlePass battlePass;
    // Guards clanPass in the same way. The two flags are independent, so either pass can be there
    // without the other.
    bool clanPassIsActive = false;
    ClanPass clanPass;
    std::vector<RewardPass> rewardPasses;
    std::vector<std::uint16_t> collectibles;
    RateMe rateMe;
    std::vector<ScheduleEntry> scheduleEntries;
    std::vector<GameplayEventData> gameplayEventData;
    // Here the optional itself tells whether there is one, so no flag stands beside it. Check it
    // before dereferencing, as with activePiggyBank and rewardSquare.
    std::optional<Marathon> activeMarathon;
    std::optional<PiggyBank> activePiggyBank;
    bool emailRegistered = false;
    std::vector<GachaKit> gachaKits;
    std::optional<RewardSquare> rewardSquare;
    std::vector<GoodsSet> goodsSets;
    // The condition on its entry in the field list is what holds it back, so receiving a snapshot
    // doesn't fill it. That condition has to change before the value can be relied on.
    std::optional<std::uint64_t> deletesAt; // not sent yet
};

} // namespace Meta
