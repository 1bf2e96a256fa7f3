#pragma once

#include "account/AccountRecords.h"
#include "account/AdsViewsInfo.h"
#include "meta/Currency.h"
#include "meta/messages/PlayerRecords.h"

#include <array>
#include <memory>
#include <string>
#include <utility>

namespace Meta {
enum class CheatType : std::uint8_t;
}

namespace Game {

class AbstractModificator;
class BattlePassInfo;
class ClanPassInfo;
class HeroData;
class ProductPlacementModifier;
class QuestData;
class RewardPassInfo;
class TalentData;
class WeaponData;

enum class QuestType : std::uint8_t;

// What every snapshot carries as it is: the type, the question that answers it, the member, the snapshot's field.
#define ACCOUNT_VALUES(X)                                                                                              \
    X(std::string, Name, _name, name)                                                                                  \
    X(Meta::PremiumStatus, ClubPassStatus, _clubPassStatus, premiumStatus)                                             \
    X(std::uint32_t, SubscriptionExpireTime, _subscriptionExpireTime, subscriptionExpireTime)                          \
    X(std::int64_t, SoftCurrency, _softCurrency, softCurrency)                                                         \
    X(std::int64_t, HardCurrency, _hardCurrency, hardCurrency)                                                         \
    X(std::int64_t, EventCurrency, _eventCurrency, eventCurrency)                                                      \
    X(int, Experience, _experience, experience)                                                                        \
    X(int, Rating, _rating, rating)                                                                                    \
    X(int, MaxClaimedRatingReward, _maxClaimedRatingReward, maxClaimedRatingReward)                                    \
    X(std::string, CountryCode, _countryCode, countryCode)                                                             \
    X(Data::AvatarId, AvatarCurrent, _avatar, avatarId)                                                                \
    X(std::vector<std::string>, ManualPriorityRegions, _manualPriorityRegions, manualPriorityRegions)                  \
    X(int, ZombieMatchesCount, _zombieMatchesCount, zombieMatchesCount)                                                \
    X(int, MatchesCount, _matchesCount, matchesCount)                                                                  \
    X(int, WinsCount, _winsCount, winsCount)                                                                           \
    X(int, TotalMatchTime, _totalMatchTime, totalMatchTime)                                                            \
    X(int, TotalKills, _totalKills, totalKills)                                                                        \
    X(int, PrimaryWeaponKills, _primaryWeaponKills, primaryWeaponKills)                                                \
    X(int, SecondaryWeaponKills, _secondaryWeaponKills, secondaryWeaponKills)                                          \
    X(int, ExplosiveKills, _explosiveKills, explosiveKills)                                                            \
    X(int, PhysicsKills, _physicsKills, physicsKills)                                                                  \
    X(int, MeleeKills, _meleeKills, meleeKills)                                                                        \
    X(int, VehicleKills, _vehicleKills, vehicleKills)                                                                  \
    X(int, Assists, _assists, assists)                                                                                 \
    X(int, MoneySpent, _moneySpent, moneySpent)                                                                        \
    X(std::int64_t, SoftCurrencySpent, _softCurrencySpent, softCurrencySpent)                                          \
    X(std::int64_t, HardCurrencySpent, _hardCurrencySpent, hardCurrencySpent)                                          \
    X(std::int64_t, EventCurrencySpent, _eventCurrencySpent, eventCurrencySpent)                                       \
    X(std::int64_t, TotalSoftCurrency, _totalSoftCurrency, totalSoftCurrency)                                          \
    X(std::int64_t, TotalHardCurrency, _totalHardCurrency, totalHardCurrency)                                          \
    X(std::int64_t, TotalEventCurrency, _totalEventCurrency, totalEventCurrency)                                       \
    X(std::int64_t, AvgMonthlyExpenses, _avgMonthlyExpenses, expenses.avgMonthlyExpenses)                              \
    X(std::int64_t, LastMonthExpenses, _lastMonthExpenses, expenses.lastMonthExpenses)                                 \
    X(std::uint32_t, InstallTimestamp, _installTimestamp, registrationTime)                                            \
    X(int, AccountAgeDays, _accountAgeDays, accountAgeDays)                                                            \
    X(int, RealPurchasesCount, _realPurchasesCount, realPurchasesCount)                                                \
    X(int, ClaimedPeriodicRewards, _claimedPeriodicRewards, claimedPeriodicRewards)                                    \
    X(int, ClaimedDailyRewards, _claimedDailyRewards, claimedDailyRewards)                                             \
    X(int, ClaimedVideoRewards, _claimedVideoRewards, claimedVideoAdsRewards)                                          \
    X(int, NameChanges, _nameChanges, nameChanges)                                                                     \
    X(int, ChangeNamePenalty, _changeNamePenalty, changeNamePenalty)                                                   \
    X(int, ClanParticipationCount, _clanParticipationCount, clanParticipationCount)                                    \
    X(int, MinWeekMatches, _minWeekMatches, minWeekMatches)                                                            \
    X(bool, EmailRegistered, _emailRegistered, emailRegistered)                                                        \
    X(int, PereodicQuestsTimeout, _periodicQuestsTimeout, periodicQuestsTimeout)                                       \
    X(int, WeeklyQuestsTimeout, _weeklyQuestsTimeout, weeklyQuestsTimeout)                                             \
    X(int, PeriodicQuestChangeTimeout, _periodicQuestChangeTimeout, periodicQuestChangeTimeout)

// The same for what the client also changes by itself, until the next snapshot.
#define ACCOUNT_SETTABLE_VALUES(X)                                                                                     \
    X(bool, RouletteRewardAvailable, _rouletteRewardAvailable, rouletteRewardAvailable)                                \
    X(bool, InstantRewardAvailable, _instantRewardAvailable, instantRewardAvailable)                                   \
    X(bool, InstantRewardIsDoubled, _instantRewardIsDoubled, instantRewardIsDoubled)                                   \
    X(int, RandomAdsKitCounter, _randomAdsKitCounter, randomAdsKitCounter)                                             \
    X(bool, HeroShardAdsRewardAvailable, _heroShardAdsRewardAvailable, heroShardsMatchIsPlayed)                        \
    X(int, ShownHeroShardsAdsCounter, _shownHeroShardsAdsCounter, countHeroShardsAdsViewed)                            \
    X(bool, ZombieModeHasSpeedUpPassAd, _zombieModeHasSpeedUpPassAd, zombieMode.passAdAvailable)

// And for times, of which a snapshot says how many seconds are left.
#define ACCOUNT_TIMES(X)                                                                                               \
    X(double, NextPeriodicRewardTime, _nextPeriodicRewardTime, secondsUntilPeriodicReward)                             \
    X(double, NextDailyRewardTime, _nextDailyRewardTime, secondsUntilDailyReward)                                      \
    X(double, NextHeroShardsAdsTime, _nextHeroShardsAdsTime, secondsUntilHeroShardsReward)                             \
    X(double, NextRandomAdsKitRewardTime, _nextRandomAdsKitRewardTime, secondsUntilRandomAdsKitReward)                 \
    X(double, NextZombieModeFreePassTime, _nextZombieModeFreePassTime, zombieMode.secondsUntilFreePass)                \
    X(double, NextZombieModeRewardsTime, _nextZombieModeRewardsTime, zombieMode.secondsUntilRewardsUpdate)

// What the player has and how far he has come, with the questions that nearly everything asks.
//
// To look something up by its id always gives a record; what the player doesn't have begins as a locked one.
class AccountModel : public AccountRecords {
public:
    AccountModel();
    virtual ~AccountModel();

    // To be called after every change: tells everybody and outdates the views of the account.
    virtual void Update() = 0;

#define DECLARE(Type, Property, member, field)                                                                         \
    const Type& Property() const { return member; }
    ACCOUNT_VALUES(DECLARE)
#undef DECLARE
#define DECLARE(Type, Property, member, field)                                                                         \
    Type Property() const { return member; }                                                                           \
    void Set##Property(Type value) { member = value; }
    ACCOUNT_SETTABLE_VALUES(DECLARE)
    ACCOUNT_TIMES(DECLARE)
#undef DECLARE
    // With the tag of the player's clan.
    std::string FormattedName() const;
    int MaxReachedRating() const { return std::max(_maxClaimedRatingReward, _rating); }
    bool IsClubPassActive() const { return _clubPassStatus == Meta::PremiumStatus::Active; }
    bool UseManualMatchmakingRegions() const { return !_manualPriorityRegions.empty(); }
    // When the player registered, as "2021-03-04T05:06:07.0000000Z".
    std::string InstallTime() const;
    int TotalDeaths() const;
    int WinStreak() const { return _winStreak; }
    void SetWinStreak(int value) { _winStreak = value; }
    const RateMeData& CurrentRateMeData() const { return _currentRateMeData; }
    int SecondsUntilNewPass() const { return SecondsUntil(_nextZombieModeFreePassTime); }
    int SecondsUntilNewRewards() const { return SecondsUntil(_nextZombieModeRewardsTime); }
    // Counts a free pass that is due.
    int ZombieModePassesCount() const;
    // In the current period of rewards.
    int ZombieModeMaxCompletedWaves() const { return SecondsUntilNewRewards() < 1 ? 0 : _zombieModeMaxCompletedWaves; }
    void SetZombieModeMaxCompletedWaves(int value) { _zombieModeMaxCompletedWaves = value; }

    // The best of what the player owns: its name, level and grade or rarity, and how many are as good.
    const std::string& MaxPrimaryWeaponName() const { return _maxPrimaryWeaponName; }
    int MaxPrimaryWeaponLevel() const { return _maxPrimaryWeaponLevel; }
    int MaxPrimaryWeaponGrade() const { return _maxPrimaryWeaponGrade; }
    int MaxPrimaryWeaponGradeCount() const { return _maxPrimaryWeaponGradeCount; }
    const std::string& MaxHeroName() const { return _maxHeroName; }
    int MaxHeroLevel() const { return _maxHeroLevel; }
    Meta::ItemRarity MaxHeroRarity() const { return _maxHeroRarity; }
    int MaxHeroRarityCount() const { return _maxHeroRarityCount; }

    // Nothing of that rarity is left to gain.
    bool AreAllHeroesUseless(Meta::ItemRarity rarity) const { return IsIn(_areAllHeroesUseless, rarity); }
    bool AreAllWeaponSkinsUseless(Meta::ItemRarity rarity) const { return IsIn(_areAllWeaponSkinsUseless, rarity); }
    bool AreAllAvatarsUseless(Meta::ItemRarity rarity) const { return IsIn(_areAllAvatarsUseless, rarity); }

    // --- Items, in AccountItems.cpp. "Was..." answers once after each change. "Set...NotNew" takes away a mark for
    // news and says whether there was one; many can be taken away with one update at the end.

    Weapon& GetWeapon(Data::WeaponId id) const;
    const ItemList<Weapon>& Weapons() const { return _weapons; }
    bool IsWeaponUnlocked(Data::WeaponId id) const { return GetWeaponLevel(id) > 0; }
    int GetWeaponLevel(Data::WeaponId id) const { return GetWeapon(id).level; }
    Data::WeaponSkinId GetSelectedWeaponSkin(Data::WeaponId id) const { return GetWeapon(id).skinId; }
    Data::CollectibleWeaponId GetCollectibleWeaponId(Data::WeaponId id) const {
        return GetWeapon(id).collectibleWeaponId;
    }
    bool IsNewWeapon(Data::WeaponId id) const { return GetWeapon(id).isNew; }
    bool ShouldAlertWeaponInPresets(Data::WeaponId id) const { return GetWeapon(id).shouldAlertInPresets; }
    // To buy it again gives nothing.
    bool IsWeaponUseless(Data::WeaponId id) const { return GetWeapon(id).isUselessPurchase; }
    bool WasWeaponSkinJustChanged(Data::WeaponId id) { return std::exchange(GetWeapon(id).wasSkinChanged, false); }
    bool WasWeaponUpgraded(Data::WeaponId id) { return std::exchange(GetWeapon(id).wasUpgraded, false); }
    bool SetWeaponIsNotNew(Data::WeaponId id, bool update) { return TakeMark(GetWeapon(id).isNew, update); }
    void SetWeaponsIsNotNewByClass(Data::WeaponClass weaponClass);
    void SetUnlockedWeaponsAreNotNew(WeaponSlot slot);
    void SetWeaponWasSeenInPresets(Data::WeaponId id) { GetWeapon(id).shouldAlertInPresets = false; }

    WeaponModule& GetWeaponModule(Data::ModuleId id) const;
    bool IsWeaponModuleUnlocked(Data::ModuleId id) const { return GetWeaponModule(id).isUnlocked; }
    Data::WeaponId WeaponModuleMountedWeaponId(Data::ModuleId id) const { return GetWeaponModule(id).mountedWeaponId; }

    WeaponSkin& GetWeaponSkin(Data::WeaponSkinId id, Data::WeaponClass weaponClass) const;
    int GetWeaponSkinShards(Data::WeaponSkinId id, Data::WeaponClass weaponClass) const;
    bool IsNewWeaponSkin(Data::WeaponSkinId id, Data::WeaponClass weaponClass) const;
    bool IsWeaponSkinUnlocked(Data::WeaponSkinId id, Data::WeaponClass weaponClass) const;
    // An item that is collected in shards is useless once it is unlocked or all its shards are there.
    bool IsWeaponSkinUseless(Data::WeaponSkinId id, Data::WeaponClass weaponClass) const;
    bool IsWeaponSkinUseless(Data::WeaponSkinId id) const; // for every class
    bool IsWeaponSkinLockedForAllClasses(Data::WeaponSkinId id) const;
    void SetWeaponSkinNotNew(Data::WeaponSkinId id);

    CollectibleWeapon& GetCollectibleWeapon(Data::CollectibleWeaponId id) const;
    bool IsCollectibleWeaponNew(Data::CollectibleWeaponId id) const { return GetCollectibleWeapon(id).isNew; }
    bool IsCollectibleWeaponUnlocked(Data::CollectibleWeaponId id) const { return GetCollectibleWeapon(id).isUnlocked; }
    bool SetCollectibleWeaponNotNew(Data::CollectibleWeaponId id, bool update) {
        return TakeMark(GetCollectibleWeapon(id).isNew, update);
    }
    // Whether the game has one, not the player.
    static bool HasCollectibleWeaponForClass(Data::WeaponClass weaponClass);
    Data::WeaponId GetWeaponIdByCollectibleId(Data::CollectibleWeaponId id) const;
    int GetUnlockedCollectibleWeaponsCount() const;
    bool HasNewCollectibleWeapons() const;
    std::vector<Data::CollectibleWeaponId> GetNewCollectibleWeaponsId() const;
    Data::CollectibleWeaponId GetFirstUnlockedWeaponId() const;

    Ability& GetAbility(Data::AbilityId id) const;
    bool IsAbilityUnlocked(Data::AbilityId id) const { return GetAbility(id).isUnlocked; }
    bool IsNewAbility(Data::AbilityId id) const { return GetAbility(id).isNew; }
    bool ShouldAlertAbilityInPresets(Data::AbilityId id) const { return GetAbility(id).shouldAlertInPresets; }
    const std::vector<Ability::Upgrade>& GetAbilityUpgrades(Data::AbilityId id) const {
        return GetAbility(id).upgrades;
    }
    int GetAbilitySummaryLevel(Data::AbilityId id) const;
    int GetAbilityUpgradeLevel(Data::AbilityId id, int upgradeId) const;
    bool WasAbilityUpgraded(Data::AbilityId id) { return std::exchange(GetAbility(id).wasUpgraded, false); }
    bool SetAbilityIsNotNew(Data::AbilityId id, bool update) { return TakeMark(GetAbility(id).isNew, update); }
    void SetAbilitiesIsNotNewByClass(Data::AbilityClass abilityClass);
    void SetUnlockedAbilitiesAreNotNew();
    void SetAbilityWasSeenInPresets(Data::AbilityId id) { GetAbility(id).shouldAlertInPresets = false; }

    // A hero that no snapshot lists begins at level 1.
    Hero& GetHero(Data::HeroId id) const;
    bool IsHeroUnlocked(Data::HeroId id) const { return GetHeroLevel(id) > 0; }
    int GetHeroLevel(Data::HeroId id) const { return GetHero(id).level; }
    int GetHeroShards(Data::HeroId id) const { return GetHero(id).shards; }
    Data::HeroSkinId GetSelectedHeroSkin(Data::HeroId id) const { return GetHero(id).skinId; }
    Data::HatId GetSelectedHeroHat(Data::HeroId id) const { return GetHero(id).hatId; }
    HeroMissionState GetHeroMissionState(Data::HeroId id) const { return GetHero(id).missionState; }
    int GetHeroCurrentMission(Data::HeroId id) const { return GetHero(id).missionId; }
    bool IsFirstUnlockedHero(Data::HeroId id) const { return GetHero(id).firstUnlocked; }
    bool ShouldAlertHeroInPresets(Data::HeroId id) const { return GetHero(id).shouldAlertInPresets; }
    std::vector<HeroData*> GetAllUnlockedHeroes() const;
    // The level that the hero's shards are good for.
    int GetHeroPotentialLevel(Data::HeroId id) const;
    // That all levels he has yet to reach take, beyond those that he has.
    int GetHeroShardsLeft(Data::HeroId id) const;
    bool IsHeroUseless(Data::HeroId id) const { return GetHeroShardsLeft(id) == 0; }
    bool WasHeroSkinJustChanged(Data::HeroId id) { return std::exchange(GetHero(id).wasSkinChanged, false); }
    bool WasHeroUpgraded(Data::HeroId id) { return std::exchange(GetHero(id).wasUpgraded, false); }
    void SetHeroWasSeenInPresets(Data::HeroId id) { GetHero(id).shouldAlertInPresets = false; }
    bool SetHeroNotFirstUnlocked(Data::HeroId id, bool skipUpdate) {
        return TakeMark(GetHero(id).firstUnlocked, !skipUpdate);
    }
    void SetHeroesNotFirstUnlocked(const std::vector<Data::HeroId>& ids);
    static Data::HeroSkinId GetFirstAvailableHeroSkin(Data::HeroId id);
    // The picked talent of each node.
    const std::vector<int>& GetHeroTalents(Data::HeroId id) const { return GetHero(id).talents; }
    std::vector<const TalentData*> GetHeroTalentsData(Data::HeroId id) const;
    static std::vector<const TalentData*> GetHeroTalentsData(Data::HeroId id, const std::vector<int>& talents);
    std::vector<AbstractModificator*> GetTalentsModificators(Data::HeroId id) const;
    static std::vector<AbstractModificator*> GetTalentsModificators(Data::HeroId id, const std::vector<int>& talents);

    HeroSkin& GetHeroSkin(Data::HeroSkinId id) const;
    int GetHeroSkinShards(Data::HeroSkinId id) const { return GetHeroSkin(id).shards; }
    bool IsNewHeroSkin(Data::HeroSkinId id) const { return GetHeroSkin(id).isNew; }
    bool IsHeroSkinUnlocked(Data::HeroSkinId id) const { return GetHeroSkin(id).isUnlocked; }
    bool IsHeroSkinUseless(Data::HeroSkinId id) const;
    bool IsHeroSkinAlreadySet(Data::HeroSkinId id, Data::HeroId heroId) const { return GetHero(heroId).skinId == id; }
    bool HasNewHeroSkins(Data::HeroId id) const;
    void SetHeroSkinNotNew(Data::HeroSkinId id) { GetHeroSkin(id).isNew = false; }

    Avatar& GetAvatar(Data::AvatarId id) const;
    int GetAvatarShards(Data::AvatarId id) const { return GetAvatar(id).shards; }
    bool IsNewAvatar(Data::AvatarId id) const { return GetAvatar(id).isNew; }
    bool IsAvatarUnlocked(Data::AvatarId id) const { return GetAvatar(id).isUnlocked; }
    bool IsAvatarUseless(Data::AvatarId id) const;
    bool HasNewAvatars() const;
    void SetAvatarAsNotNew(Data::AvatarId id, bool needUpdate);
    bool WasAvatarJustChanged() { return std::exchange(_wasAvatarChanged, false); }

    AvatarFrame& GetAvatarFrame(Data::AvatarFrameDataId id) const;
    const ItemList<AvatarFrame>& AvatarFrames() const { return _avatarFrames; }
    int GetAvatarFrameLevel(Data::AvatarFrameDataId id) const { return GetAvatarFrame(id).level; }
    int GetAvatarFrameGrade(Data::AvatarFrameDataId id) const { return GetAvatarFrame(id).grade; }

    Emotion& GetHeroEmotion(Data::HeroEmotionId id) const;
    const ItemList<Emotion>& Emotions() const { return _emotions; }
    // By their places in the wheel.
    const std::vector<Data::HeroEmotionId>& EquippedEmotions() const { return _equippedEmotions; }
    bool IsNewHeroEmotion(Data::HeroEmotionId id) const { return GetHeroEmotion(id).isNew; }
    bool IsHeroEmotionUnlocked(Data::HeroEmotionId id) const { return GetHeroEmotion(id).isUnlocked; }
    void SetHeroEmotionIsNotNew(Data::HeroEmotionId id) { GetHeroEmotion(id).isNew = false; }
    // More than anybody has where the game doesn't know the item.
    static int GetHeroEmotionPrice(Data::HeroEmotionId id);
    static int GetHatPrice(Data::HatId id);

    Hat& GetHat(Data::HatId id) const;
    bool IsNewHat(Data::HatId id) const { return GetHat(id).isNew; }
    bool IsHatUnlocked(Data::HatId id) const { return GetHat(id).isUnlocked; }
    bool GetIsHatTemporary(Data::HatId id) const { return GetHat(id).isTemporary; }
    int GetHatExpirationTimeout(Data::HatId id) const { return GetHat(id).ExpirationTimeout(); }
    bool IsHatAlreadySet(Data::HatId id, Data::HeroId heroId) const { return GetHero(heroId).hatId == id; }
    bool HasNewHats() const;
    bool HasJustBoughtHats() const;
    bool WasHatJustBought(Data::HatId id) { return std::exchange(GetHat(id).wasBought, false); }
    void SetHatNotNew(Data::HatId id) { TakeMark(GetHat(id).isNew, true); }
    void ResetAllHatAlerts();
    void ResetHatAlertsByRarity(Meta::ItemRarity rarity);

    virtual bool IsCurrencyEnough(Meta::Currency type, std::int64_t value) const;
    int GetIntelCount(Meta::ItemRarity rarity) const;
    // 0 for a currency that isn't intel.
    int GetIntelCount(Meta::Currency type) const;

    // --- Loadouts and weapon classes, in AccountLoadouts.cpp.

    const std::vector<Preset>& Presets() const { return _presets; }
    // The one that is taken into the next match.
    int ActivePreset() const { return _activePreset; }
    // True when the game has every item of the loadouts.
    static bool CheckIfPresetsValid(const std::vector<Preset>& presets);

    // An empty one where there is none.
    const Preset& GetPreset(int index) const;
    Data::WeaponId GetPresetPrimaryWeapon(int index) const { return GetPreset(index).primaryWeaponId; }
    Data::WeaponId GetPresetSecondaryWeapon(int index) const { return GetPreset(index).secondaryWeaponId; }
    Data::AbilityId GetPresetFirstAbility(int index) const { return GetPreset(index).firstAbilityId; }
    Data::AbilityId GetPresetSecondAbility(int index) const { return GetPreset(index).secondAbilityId; }
    Data::HeroId GetPresetHero(int index) const { return GetPreset(index).heroId; }
    // The first that fits; -1 or null when none does.
    int GetPresetIndexByHeroId(Data::HeroId id) const;
    const Preset* GetPresetByHeroId(Data::HeroId id) const { return PresetAt(GetPresetIndexByHeroId(id)); }
    bool IsHeroUsedInPresets(Data::HeroId id) const { return GetPresetIndexByHeroId(id) >= 0; }
    int GetPresetIndexByPrimaryWeaponClass(Data::WeaponClass weaponClass, WeaponSlot& slot) const;
    const Preset* GetPresetByPrimaryWeaponClass(Data::WeaponClass weaponClass, WeaponSlot& slot) const {
        return PresetAt(GetPresetIndexByPrimaryWeaponClass(weaponClass, slot));
    }

    struct HeroLook {
        Data::HeroId heroId;
        Data::HeroSkinId skinId;
        Data::HatId hatId;
    };
    // The active loadout's hero, or with any index but 0 the next one's.
    HeroLook GetHeroDataForEmotionVisualization(int heroIndex) const;
    // Who shows the hat: the active loadout's hero if the hat fits; none when it fits nobody.
    Data::HeroId GetProperHeroForHat(Data::HatId id) const;

    // Of which the player owns a weapon, in their display order.
    std::vector<Data::WeaponClass> GetAvailableClasses() const;
    // What stands for these classes.
    std::vector<WeaponData*> GetBestWeaponData() const;
    bool HasGreaterWeaponInClass(const WeaponData& weapon) const;
    // One for each slot, 0 for an empty one.
    const std::vector<Data::ModuleId>& GetWeaponMountedModules(Data::WeaponId id) const;
    Data::ModuleId GetWeaponMountedModule(Data::WeaponId id, int slotIndex) const;

    WeaponStats& GetWeaponStats(Data::WeaponClass weaponClass) const;
    int GetWeaponAllKills(Data::WeaponClass weaponClass) const;
    int GetWeaponOldKills(Data::WeaponClass weaponClass) const { return GetWeaponStats(weaponClass).oldKills; }
    int GetWeaponKills(Data::WeaponClass weaponClass) const { return GetWeaponStats(weaponClass).kills; }
    int GetWeaponDeaths(Data::WeaponClass weaponClass) const { return GetWeaponStats(weaponClass).deaths; }

    // --- Progress and the shop, in AccountProgress.cpp.

    const ItemList<Quest>& Quests() const { return _quests; }
    // As they were before the last match ended. To be saved at its end, before its snapshot.
    const std::vector<Quest>& PreviousQuests() const { return _previousQuests; }
    void SavePreviousQuests();
    bool HasQuest(QuestId id) const { return _quests.Find(id); }
    // What the player doesn't have isn't kept.
    Quest GetQuest(QuestId id) const;
    bool IsReadyQuest(QuestId id) const { return GetQuest(id).ready; }
    int GetQuestProgress(QuestId id) const { return GetQuest(id).progress; }
    bool IsQuestClaimed(QuestId id) const { return GetQuest(id).isClaimed; }
    bool IsQuestCompleted(QuestId id) const { return _completedQuestsIds.contains(id); }
    bool HasReadyQuests(QuestType type) const;
    // What the lists of quests show; they count as not shown yet when the temporary data are cleared.
    std::vector<QuestData*> GetQuestsByType(QuestType type, bool clearTempData) const;
    // Those of the season that is on, in its order.
    std::vector<QuestData*> GetBattleRoyaleQuests() const;

    Patch& GetPatch(Data::PatchId id) const;
    int GetPatchesCount(Data::PatchId id) const { return static_cast<int>(GetPatch(id).count); }
    bool IsNewPatch(Data::PatchId id) const { return GetPatch(id).isNew; }
    int GetPatchesCountInGroup(Data::PatchGroupId groupId) const;
    bool HasNewPatches(Data::PatchGroupId groupId) const;

    Event& GetEvent(Data::EventId id) const;
    GameplayEventData& GetGameplayEventDataByDanceComboId(int comboId) const;
    const ItemList<ScheduleEntry, &ScheduleEntry::entryId>& ScheduleEntries() const { return _scheduleEntries; }
    // Null for an entry without a time of the player's own.
    const ScheduleEntry* GetScheduleEntry(int entryId) const { return _scheduleEntries.Find(entryId); }
    Data::HeroId GetDailyRewardHeroId(int day) const;
    const std::optional<Marathon>& ActiveMarathon() const { return _activeMarathon; }
    // Null when another one runs, or none.
    const Marathon* TryToGetMarathon(Data::MarathonId id) const;
    // The active marathon when its next reward can be claimed.
    const Marathon* TryToGetReadyToShowMarathon() const;

    // Where the player stands in the pass that runs now; null when none runs or he has none.
    const BattlePassInfo* GetBattlePassInfo() const;
    const ClanPassInfo* GetClanPassInfo() const;
    const RewardPassInfo* GetRewardPassInfo(Data::RewardPassDataId id) const;
    const RewardPassInfo* GetAnyRewardPassInfo() const; // of the first reward pass

    ProductPlacement& GetProductPlacement(Data::PPID id) const;
    // Kits that are owned and not opened.
    int GetKitsCount(Data::PPID id) const { return GetProductPlacement(id).count; }
    int GetPurchasesCount(Data::PPID id) const { return GetProductPlacement(id).purchasesCount; }
    bool WasProductPlacementPurchased(Data::PPID id) const { return GetPurchasesCount(id) > 0; }
    bool WasNewKitsReceived(Data::PPID id) { return std::exchange(GetProductPlacement(id).wasNewKitsReceived, false); }
    Data::PPID GetFirstAvailableKit() const;
    // True while an event sells something.
    bool HasEventKits() const;

    // Offers are found by what they sell. Null, 0 and none when there is none.
    const Offer* GetOffer(Data::PPID id) const { return _offers.Find(id); }
    Data::OfferId GetOfferId(Data::PPID id) const { return GetOffer(id) ? GetOffer(id)->id : Data::OfferId(); }
    std::optional<int> GetOfferTimeout(Data::PPID id) const;
    const ProductPlacementModifier* GetOfferActiveModifier(Data::PPID id) const;
    // Drops offers whose time is over; true when there were any.
    bool CheckOffersExpiration();

    VipShop& GetVipShop(Data::VipShopId id) const;
    void MarkAvailableToPurchaseVipShopNodeAsSeen(Data::VipShopId id, int nodeId) {
        GetVipShop(id).MarkAvailableNodeAsSeen(nodeId);
    }
    // By what the shop's tree knows the node by.
    bool IsVipShopTreeNodePurchased(Data::VipShopId id, int nodeKey) const;
    // Of the VIP shop that is on.
    std::int64_t VipCurrency() const;
    Game::AdsViewsInfo& AdsViewsInfo() { return _adsViewsInfo; }
    const std::optional<PiggyBank>& ActivePiggyBank() const { return _activePiggyBank; }
    const ItemList<Offer, &Offer::productPlacementId>& Offers() const { return _offers; }
    const std::vector<GachaKit>& GachaKits() const { return _gachaKits; }
    // Null for what the player hasn't begun.
    const GachaKit* GetGachaKit(Data::GachaKitId id) const;
    const RewardSquare* GetRewardSquare(Data::RewardSquareDataId id) const;
    const GoodsSet::FreeGoods* GetFreeGoods(Data::PPID goodsSetId, int id) const;

    // What a developer's command changes here at once.
    void HandleCheatCommand(Meta::CheatType type);

    // Rewards of the rating road that came within reach and were not seen yet.
    const std::vector<int>& NewRatingRewardIndexes() const { return _newRatingRewardIndexes; }
    void SetRatingRewardNotNew(int ratingRewardIndex);

protected:
    using ByRarity = std::array<bool, static_cast<std::size_t>(Meta::ItemRarity::Count)>;
    static bool IsIn(const ByRarity& flags, Meta::ItemRarity rarity) {
        return rarity < Meta::ItemRarity::Count && flags[static_cast<std::size_t>(rarity)];
    }
    // False when there was none.
    bool TakeMark(bool& mark, bool update);

#define DECLARE(Type, Property, member, field) Type member{};
    ACCOUNT_VALUES(DECLARE)
    ACCOUNT_SETTABLE_VALUES(DECLARE)
    ACCOUNT_TIMES(DECLARE)
#undef DECLARE
    std::vector<int> _newRatingRewardIndexes;
    int _zombieModePassesCount = 0;
    int _zombieModeMaxCompletedWaves = 0;
    int _winStreak = 0;
    RateMeData _currentRateMeData;
    std::vector<DailyRewardHero> _dailyRewardHeroes;
    ItemList<ScheduleEntry, &ScheduleEntry::entryId> _scheduleEntries;
    ItemList<WeaponStats, &WeaponStats::weaponClass> _weaponStats;

    ItemList<Weapon> _weapons;
    ItemList<CollectibleWeapon> _collectibleWeapons;
    ItemList<WeaponSkin, &WeaponSkin::Key> _weaponSkins;
    ItemList<WeaponModule> _weaponModules;
    ItemList<Intel, &Intel::rarity> _intels;
    ItemList<Ability> _abilities;
    ItemList<Hero> _heroes;
    ItemList<HeroSkin> _heroSkins;
    ItemList<Avatar> _avatars;
    ItemList<AvatarFrame> _avatarFrames;
    ItemList<Emotion> _emotions;
    std::vector<Data::HeroEmotionId> _equippedEmotions;
    ItemList<Hat> _hats;
    bool _wasAvatarChanged = false;
    std::vector<Preset> _presets;
    int _activePreset = 0;

    ItemList<ProductPlacement> _kits;
    ItemList<Offer, &Offer::productPlacementId> _offers;
    ItemList<Patch> _patches;
    ItemList<Quest> _quests;
    std::vector<Quest> _previousQuests;
    std::unordered_set<QuestId> _completedQuestsIds;
    ItemList<Event, &Event::eventId> _events;
    ItemList<GameplayEventData, &GameplayEventData::danceComboId> _gameplayEventData;
    ItemList<VipShop, &VipShop::vipShopId> _vipShops;
    std::optional<BattlePass> _currentBattlePass;
    std::optional<ClanPass> _currentClanPass;
    std::vector<RewardPass> _rewardPasses;
    std::optional<Marathon> _activeMarathon;
    std::optional<PiggyBank> _activePiggyBank;
    std::vector<GachaKit> _gachaKits;
    std::vector<RewardSquare> _rewardSquares;
    std::vector<GoodsSet> _goodsSets;
    Game::AdsViewsInfo _adsViewsInfo;

    std::string _maxPrimaryWeaponName;
    int _maxPrimaryWeaponLevel = 0;
    int _maxPrimaryWeaponGrade = 0;
    int _maxPrimaryWeaponGradeCount = 0;
    std::string _maxHeroName;
    int _maxHeroLevel = 0;
    Meta::ItemRarity _maxHeroRarity = Meta::ItemRarity::Common;
    int _maxHeroRarityCount = 0;
    ByRarity _areAllHeroesUseless{};
    ByRarity _areAllWeaponSkinsUseless{};
    ByRarity _areAllAvatarsUseless{};

private:
    const Preset* PresetAt(int index) const { return index < 0 ? nullptr : &GetPreset(index); }

    // Views that are kept between questions.
    struct PassViews;
    std::unique_ptr<PassViews> _passViews;
};

} // namespace Game
