#pragma once

#include "account/ItemList.h"
#include "config/settings/Preset.h"
#include "meta/ItemRarity.h"
#include "meta/messages/PlayerRecords.h"
#include "progression/QuestId.h"

#include <cstdint>
#include <optional>
#include <unordered_set>
#include <vector>

namespace Game {

class GachaReward;

enum class HeroMissionState : std::uint8_t { Ready = 0, Mission = 1 };

// Whole seconds until a time on the device's clock, below 0 once it has passed.
int SecondsUntil(double unixTime);

// What an account consists of, by the classes that stand in it: Account::Weapon, Account::Hero and so on. Marks for
// news and the "was..." flags are the client's own; the server knows nothing of them. Times are Unix times.
struct AccountRecords {
    using Preset = AccountPreset;

    struct Weapon {
        Data::WeaponId id;
        int level = 0; // 0 when the player doesn't own it
        Data::WeaponSkinId skinId;
        std::vector<Data::ModuleId> mountedModules; // one for each slot, 0 for an empty one; filled when asked for
        bool isNew = false;
        bool shouldAlertInPresets = false;
        bool wasSkinChanged = false;
        bool wasUpgraded = false;
        bool isUselessPurchase = false;
        Data::CollectibleWeaponId collectibleWeaponId;
    };
    struct CollectibleWeapon {
        Data::CollectibleWeaponId id;
        bool isUnlocked = false;
        bool isNew = false;
    };
    // A skin is owned for each weapon class by itself.
    struct WeaponSkin {
        static std::int64_t KeyOf(Data::WeaponClass weaponClass, Data::WeaponSkinId id) {
            return std::int64_t{weaponClass.Value()} << 32 | static_cast<std::uint32_t>(id.Value());
        }
        std::int64_t Key() const { return KeyOf(weaponClass, id); }

        Data::WeaponClass weaponClass;
        Data::WeaponSkinId id;
        bool isUnlocked = false;
        int shards = 0;
        bool isNew = false;
    };
    struct WeaponModule {
        Data::WeaponId MountedWeaponId() const { return mountedWeaponId; }

        Data::ModuleId id;
        bool isUnlocked = false;
        Data::WeaponId mountedWeaponId; // 0 when it is on none
    };
    struct Intel {
        Meta::ItemRarity rarity{};
        int count = 0;
    };
    struct Ability {
        struct Upgrade {
            int id = 0;
            int level = 0;
        };

        Data::AbilityId id;
        bool isUnlocked = false;
        std::vector<Upgrade> upgrades;
        bool isNew = false;
        bool shouldAlertInPresets = false;
        bool wasUpgraded = false;
    };
    struct Hero {
        Data::HeroId id;
        int shards = 0;
        int level = 0; // 0 while locked
        Data::HeroSkinId skinId;
        HeroMissionState missionState = HeroMissionState::Ready;
        int missionId = 0; // of the clan
        Data::HatId hatId;
        bool shouldAlertInPresets = false;
        bool firstUnlocked = false;
        bool wasSkinChanged = false;
        bool wasUpgraded = false;
        std::vector<int> talents; // the picked one of each node
    };
    struct HeroSkin {
        Data::HeroSkinId id;
        bool isUnlocked = false;
        int shards = 0;
        bool isNew = false;
    };
    struct Avatar {
        Data::AvatarId id;
        bool isUnlocked = false;
        int shards = 0;
        bool isNew = false;
    };
    struct AvatarFrame {
        Data::AvatarFrameDataId id;
        int level = 0;
        int grade = 0;
    };
    struct Emotion {
        Data::HeroEmotionId id;
        bool isUnlocked = false;
        bool isNew = false;
    };
    struct Hat {
        int ExpirationTimeout() const { return SecondsUntil(expirationTime); }

        Data::HatId id;
        bool isUnlocked = false;
        bool isNew = false;
        bool isTemporary = false;
        double expirationTime = 0;
        bool wasBought = false;
    };

    // Kits held and purchases made of something the shop sells.
    struct ProductPlacement {
        Data::PPID id;
        int count = 0;
        int purchasesCount = 0;
        bool wasNewKitsReceived = false;
    };
    // Made to the player alone, for a time.
    struct Offer {
        int ExpirationTimeout() const { return SecondsUntil(expirationTime); }

        Data::OfferId id;
        int bindingIndex = 0; // which placement with which modifier
        Data::PPID productPlacementId;
        double expirationTime = 0;
    };
    struct Patch {
        Data::PatchId id;
        std::uint32_t count = 0;
        bool isNew = false;
    };
    struct Quest {
        QuestId id = 0;
        int progress = 0;
        bool ready = false;
        bool isClaimed = false;
    };
    struct Event {
        // The player has spent enough since the last claim for so many more; one claim brings them all.
        std::int64_t CurrencyBonusesToClaim() const;
        bool HasCurrencyBonusToClaim() const { return CurrencyBonusesToClaim() > 0; }
        // From 0 to 1.
        float PercentToNextCurrencyBonus() const;

        Data::EventId eventId;
        std::int64_t bonusCurrencyProgress = 0;
        std::int64_t bonusCurrencyClaimedProgress = 0;
        int day = 1;
    };
    class VipShop {
    public:
        void CachePurchasedNodesIds() {
            _purchasedNodesIdsCache = {purchasedNodesIds.begin(), purchasedNodesIds.end()};
        }
        bool IsNodePurchased(int nodeId) const { return _purchasedNodesIdsCache.contains(nodeId); }
        void MarkAvailableNodeAsSeen(int nodeId) {
            if (_seenNodesIdsCache.insert(nodeId).second)
                _seenNodesIds.push_back(nodeId);
        }
        bool IsAvailableNodeSeen(int nodeId) const { return _seenNodesIdsCache.contains(nodeId); }
        void CacheSeenNodeIds(const std::vector<int>& nodeIds) {
            for (const int id : nodeIds)
                MarkAvailableNodeAsSeen(id);
        }
        const std::vector<int>& SeenNodesIds() const { return _seenNodesIds; }

        Data::VipShopId vipShopId;
        std::int64_t currency = 0;
        std::vector<int> purchasedNodesIds;
        std::int64_t spendingCurrency = 0;

    private:
        std::vector<int> _seenNodesIds; // in the order in which they were seen
        std::unordered_set<int> _seenNodesIdsCache, _purchasedNodesIdsCache;
    };

    struct BattlePass {
        Data::BattlePassId id;
        bool hasElite = false;
        int progress = 0;
        int extraLevelCyclesCount = 0;
        std::vector<int> claimedBasicRewardLevelIds, claimedEliteRewardLevelIds, claimedExtraRewardLevelIds;
    };
    struct ClanPass {
        Data::ClanPassId id;
        bool hasElite = false;
        int progress = 0;
        std::vector<int> claimedBasicRewardLevelIds, claimedEliteRewardLevelIds;
        int extraLevelCyclesCount = 0;
        std::vector<int> claimedBasicExtraRewardLevelIds, claimedEliteExtraRewardLevelIds;
    };
    struct RewardPassRow {
        int rowId = 0;
        std::vector<int> claimedLevelIds, claimedExtraLevelIds;
    };
    struct RewardPass {
        Data::RewardPassDataId id;
        int progress = 0;
        std::vector<RewardPassRow> rows;
    };
    // How far the player has come with a row of taunts of the dance event.
    struct GameplayEventData {
        int danceComboId = 0;
        Meta::GameplayEventType type{};
        bool rewardIsClaimed = false;
        int completedTauntsCount = 0;
    };
    struct Marathon {
        // Seconds until the next reward can be claimed, 0 when it can.
        int RewardRemainingTime() const;

        Data::MarathonId marathonId;
        int claimedRewardsCount = 0;
        std::uint32_t lastRewardClaimTime = 0; // on the server's clock
    };
    struct PiggyBank {
        int SecondsRemaining() const;
        // It is full.
        bool IsReadyToBuy() const;

        Data::PiggyBankId piggyBankId;
        int timestamp = 0; // on the server's clock
        int progress = 0;
    };
    struct GachaKit {
        // Bought, or of no use to the player.
        bool IsPurchased(const GachaReward& reward) const;
        bool AllPurchased() const;

        Data::GachaKitId gachaKitId;
        std::vector<int> purchasedIds;
        int freeKeys = 0;
    };
    struct RewardSquare {
        struct Cell {
            int id = 0;
            int rewardId = 0;
        };

        Data::RewardSquareDataId RewardSquareDataId() const { return Data::RewardSquareDataId(id); }
        bool IsClaimed(int cellId) const;
        // -1 for a cell with its own reward.
        int GetOverrideRewardId(int cellId) const;

        int id = 0;
        std::vector<Cell> overrideCells;
        std::vector<int> purchasedCellIds;
    };
    struct GoodsSet {
        struct FreeGoods {
            int TimeLeft() const;

            int id = 0;
            int amount = 0;
            std::int64_t nextUpateTime = 0; // on the server's clock
        };

        Data::PPID id;
        std::vector<FreeGoods> freeGoods;
    };
    struct ScheduleEntry {
        int entryId = 0;
        int startTimestamp = 0;
    };
    struct DailyRewardHero {
        int day = 0;
        Data::HeroId heroId;
    };
    struct WeaponStats {
        Data::WeaponClass weaponClass;
        int oldKills = 0;
        int kills = 0;
        int deaths = 0;
    };
    struct RateMeData {
        bool isTimerInactive = false;
        int viewedPlacements = 0;
        int version = 0;
    };
};

} // namespace Game
