#pragma once

#include "account/AccountView.h"
#include "config/model/AbstractDataCollection.h"
#include "config/settings/Preset.h"
#include "content/Price.h"
#include "content/look/IAlertableScrollItem.h"
#include "engine/assets/AssetReference.h"
#include "engine/graphics/Sprite.h"

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace Game {

class AbstractModificator;
class AbstractWeapon;
class CollectibleWeaponData;

enum class WeaponModuleSlotId : std::uint8_t {
    Muzzle = 0,
    MuzzlePolishing = 1,
    OpticalSight = 2,
    Shutter = 3,
    WeaponButt = 4,
    Alloy = 5
};

// A weapon: what fires, how it grows with its levels, when it unlocks and how the interface shows it.
class WeaponData : public Data::AbstractData, public UI::IAlertableScrollItem {
    REFLECTED(WeaponData)

public:
    static constexpr int MIN_WEAPON_LEVEL = 0;

    using Slot = WeaponSlot;

    struct UpgradeData {
        REFLECTED_RECORD(UpgradeData)
        int powerModifier = 0;
        int attachedWeaponPowerModifier = 0;
        int gearScore = 0;
        std::uint32_t softPrice = 0; // both prices 0: the level comes free
        std::uint32_t hardPrice = 0;
        std::uint32_t minPlayerLevel = 0;
        std::uint32_t minPlayerRating = 0;
    };

    // A row in the interface's list of properties.
    struct NumericalProperty {
        REFLECTED_RECORD(NumericalProperty)
        bool IsWholeNumberValue() const { return name == "weapon_ammo"; }
        std::string GetValue() const;

        std::string name; // also the text's key
        float valueMin = 0;
        float valueMax = 0;
        bool canBeModified = true;
    };

    // Locked until the player owns so many weapons of the same slot with that grade.
    struct WeaponGradeUnlockDependency {
        REFLECTED_RECORD(WeaponGradeUnlockDependency)
        bool IsValid() const { return grade >= 1 && count > 0; }
        bool operator==(const WeaponGradeUnlockDependency&) const = default;

        int grade = 0;
        int count = 0;
    };

    struct WeaponModuleSlotUnlockDependency {
        REFLECTED_RECORD(WeaponModuleSlotUnlockDependency)
        int level = 0;
        WeaponModuleSlotId moduleSlotId = WeaponModuleSlotId::Muzzle;
    };

    struct PowerValues {
        int defaultPower = 0;
        int powerModification = 0; // what levels and modifiers add
    };

    // The player's side of the weapon.
    struct AccountData : AccountCapture {
        // Why the weapon is locked.
        struct DependencyInfo {
            bool locked = false;
            bool isUnlockDependsOnPlayerProgression = false;
            int requiredPlayerProgressionToUnlock = 0;
            bool weaponDependency = false;
            Data::WeaponId weaponId;
            bool additionalWeaponDependency = false;
            Data::WeaponId additionalWeaponId;
            bool isUpgradeDependsOnPlayerProgression = false;
            int requiredPlayerProgressionToUpgrade = 0;
            WeaponGradeUnlockDependency gradeDependency;
        };

        bool isUnlocked = false;
        bool hasGreaterWeapon = false;
        bool wasSkinJustChanged = false;
        bool isNew = false;
        DependencyInfo dependencyInfo;
        int level = 0;
        Data::WeaponGeometryId geometryId;
        Data::WeaponSkinId skinId;
        std::vector<Data::ModuleId> modulesIds; // one for each slot, 0 for an empty one
        Data::CollectibleWeaponId collectibleWeaponId;
    };

    Data::WeaponId WeaponId() const { return Data::WeaponId(id); }
    bool IsPrimary() const { return slot == Slot::Primary; }
    bool IsSecondary() const { return slot == Slot::Secondary; }
    bool CanUseModules() const { return IsPrimary() && isModulesEnabled; }
    const Price& SalePrice() const { return _salePrice; }

    const NumericalProperty* PowerProperty() const;
    std::string PowerPropertyName() const { return powerPropertyName.empty() ? "weapon_power" : powerPropertyName; }
    std::string PowerPropertyLocalizationKey() const {
        return powerPropertyLocKey.empty() ? PowerPropertyName() : powerPropertyLocKey;
    }

    std::string GetFullFormattedName(bool useCollectible) const;
    std::string GetFormattedFirstName(bool useCollectible) const;
    std::string GetFormattedLastName() const;
    // One line for each buff that the weapon's shots apply.
    std::string GetBuffString() const;

    const AccountData& ActualAccountData() const;
    // Set by screens that show another player.
    AccountData& FakeAccountData() { return _fakeAccountData; }
    bool HideBuyLabel() const { return _hideBuyLabel && !ActualAccountData().isUnlocked; }
    // Not on one that newer configuration took away.
    static bool CanDependOn(Data::WeaponId id);
    bool ShouldShowEliteGlow() const;
    bool HasAlert() const override;
    bool HasUnlockGradeAlert() const;
    bool IsAvaialbleByProgression() const;
    bool IsUpgradeDependsOnPlayerProgression(int accountDataLevel) const;
    std::uint32_t MinPlayerProgressionToUpgrade(int accountDataLevel) const;
    int MinPlayerProgressionToUnlock() const;

    using Modificators = std::vector<AbstractModificator*>;
    // The hero level is that of the view a screen shows; without one it is the active preset's hero's.
    PowerValues GetPower(const Modificators& heroModificators, bool isAccountDataFake,
                         std::optional<int> heroLevel = {}) const;
    PowerValues GetPower(const CollectibleWeaponData* collectibleWeapon, const Modificators& heroModificators,
                         bool isAccountDataFake, std::optional<int> heroLevel = {}) const;
    static float GetModifiedPropertyValue(const Modificators& modificators, const Modificators& affections, float value,
                                          std::optional<int> heroLevel);

    // The record as the server's copy of the configuration has it.
    Engine::Json ExportData() const;

    // Authoring checks.
    static bool ValidateWeaponClass(Slot slot, Data::WeaponClass weaponClass);
    static bool ValidateSlotDependensies(const std::vector<WeaponModuleSlotUnlockDependency>& dependencies);

    Slot slot = Slot::None;
    Data::WeaponClass classType;
    int grade = 0;
    Data::LeaderPose leaderPose;
    AbstractWeapon* asset = nullptr;
    Data::WeaponGeometryId geometryId;
    std::uint32_t killReward = 0;
    double upgradeRecycleCompensation = 0;
    bool isPremium = false;
    Data::WeaponId unlockDependency;
    Data::WeaponId additionalUnlockDependency;
    WeaponGradeUnlockDependency gradeUnlockDependency;
    std::vector<Data::WeaponId> buyRecommendationBlockers;
    std::vector<Data::WeaponId> upgradeRecommendationBlockers;
    std::vector<UpgradeData> upgrades; // one for each level
    std::string firstName;
    std::string lastName;
    std::string description;
    std::string recommendationDescription;
    std::vector<NumericalProperty> numericalProperties;
    Engine::Sprite* customBackground = nullptr;
    std::string powerPropertyName;
    std::string powerPropertyLocKey;
    bool isModulesEnabled = true;
    std::vector<WeaponModuleSlotUnlockDependency> slotUnlockDependencies;

    // Not changed by patches.
    Engine::Sprite* iconSprite = nullptr;
    Engine::AssetReference videoClip; // empty: the one that has the name of the weapon's template

    // Set by screens.
    bool isRecommendation = false;
    bool showUpgradeCount = false;

private:
    void BuildAccountData(AccountData& view) const;

    Price _salePrice;
    bool _hideBuyLabel = false;
    AccountView<AccountData> _accountData;
    AccountData _fakeAccountData;
};

class WeaponsDataCollection : public Data::DataCollection<WeaponsDataCollection> {
    REFLECTED(WeaponsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    WeaponData* GetItem(Data::WeaponId id) const { return AbstractDataCollection::GetItem<WeaponData>(id.Value()); }
    const std::vector<WeaponData*>& GetItems() const { return GetItems<WeaponData>(); }
    const std::vector<WeaponData*>& GetItems(WeaponData::Slot slot) const;
    const std::vector<WeaponData*>& GetPrimaryWeapons() const { return GetItems(WeaponData::Slot::Primary); }
    const std::vector<WeaponData*>& GetSecondaryWeapons() const { return GetItems(WeaponData::Slot::Secondary); }
    const std::vector<WeaponData*>& GetEquippableWeapons() const { return GetItems(WeaponData::Slot::Any); }

    Data::AbstractData* DefaultItem() const override;
    Engine::Json ExportPrimaryWeaponsData() const;
    Engine::Json ExportSecondaryWeaponsData() const;

    Data::WeaponId emptyWeaponId; // stands for an empty place in a loadout

private:
    mutable Data::Caches::AllByKey<WeaponsDataCollection, WeaponData, int> _cacheBySlot{
        [](const WeaponData& weapon, const auto& add) {
            if (weapon.IsPrimary() || weapon.IsSecondary())
                add(static_cast<int>(weapon.slot));
        }};
    mutable std::vector<WeaponData*> _equippable;
};

} // namespace Game
