#pragma once

#include "account/AccountView.h"
#include "config/model/AbstractDataCollection.h"
#include "content/Price.h"
#include "content/look/IAlertableScrollItem.h"
#include "meta/ItemRarity.h"

#include <memory>

namespace Engine {
class SceneObject;
}

namespace Game {

class AbstractAbility;

// One change to the values of a buff.
class BuffUpgrade : public Engine::Reflected {
    REFLECTED(BuffUpgrade)

public:
    enum class Type : std::uint8_t {
        DurationMultiplier = 0,
        MultMultiplier = 1,
        ValueMultiplier = 2,
        PrioritySet = 3,
        DurationAdditive = 4,
        PeriodSet = 5
    };

    Type type = Type::DurationMultiplier;
    float value = 0;
};

// An ability: what it is, who may equip it and how it is upgraded.
class AbilityData : public Data::AbstractData, public UI::IAlertableScrollItem {
    REFLECTED(AbilityData)

public:
    enum class EquipmentType : std::uint8_t { None = 0, IsUniqueHeroAbility = 1, IsEquippable = 2 };

    // One typed change to an ability.
    class UpgradeModifier : public Engine::Reflected {
        REFLECTED(UpgradeModifier)

    public:
        enum class Type : std::uint8_t {
            StackCapacityAdd = 0,
            StackCooldownMult = 1,
            MissilesCountAdd = 2,
            MissileExplodableRadiusMult = 3,
            MissileExplodableForceMult = 4,
            MissileExplodableDamageMult = 5,
            MissileExplodableVisualSet = 6,
            MissileActivationRadiusMult = 7,
            MissileExplodableLogicRadiusMult = 8,
            MissileExplodableLogicDurationMult = 9,
            WeaponExplodableRadiusMult = 10,
            WeaponExplodableForceMult = 11,
            WeaponExplodableDamageMult = 12,
            WeaponPreparationTimeMult = 13,
            CooldownMult = 14,
            BuffIdSet = 15,
            MissileExplodableVisualDurationMult = 16,
            AfterDeathExplosionDelayMult = 17,
            InitalStackCapacityAdd = 18,
            Duration = 19,
            MissileGasCloudDurationMult = 20,
            MissileGasCloudRadiusMult = 21,
            MissileGasCloudVisualSet = 22,
            DrivenObjectChargeTimeMult = 23,
            DrivenObjectMaxXZSpeedMult = 24,
            DroneDetectionRadiusMult = 25,
            WeaponRangeMult = 26,
            BuffUpgrade = 27,
            MissileLiveDurationMult = 28,
            ShotsCountAdd = 29,
            IncomingDamageMult = 30,
            RangeWidthMultiplier = 31,
            RangeDistanceMultiplier = 32,
            ShieldAmountMult = 33,
            AllyBuffDurationMult = 34,
            MissileThrowForceMult = 35,
            WeaponDamageAdd = 36,
            BuffAdd = 37,
            MissileFriendlyGasCloudVisualSet = 38,
            HideTargetEffectsFromEnemies = 39,
            WeaponClipCapacityAdd = 40,
            EnableMissileDeactivationOnTargetMarking = 41
        };

        UpgradeModifier() = default;
        explicit UpgradeModifier(Type type) : type(type), mult(1) {}
        UpgradeModifier(const UpgradeModifier& other);
        UpgradeModifier(UpgradeModifier&&) = default;
        UpgradeModifier& operator=(UpgradeModifier&&) = default;

        bool IsEmpty() const { return addInt == 0 && mult == 1; }
        // Takes over what a modifier of the same type changes.
        void Add(const UpgradeModifier& other);

        // The change alone.
        std::string GetUpgradeString(const AbilityData& ability) const;
        std::string GetUpgradeString(const AbilityData& ability, std::string_view format) const;
        // The ability's value with the change behind it.
        std::string GetAbsoluteString(const AbilityData& ability, std::string_view colorHex, bool hideUpgrade) const;
        // A value with what the multiplier adds to it, as they are or in percent.
        static std::string GetMultString(std::string_view colorHex, float value, float mult, bool hideUpgrade);
        static std::string GetPercentString(std::string_view colorHex, float value, float mult, bool hideUpgrade);

        // Which fields the type uses.
        bool ShowAddInt() const;
        bool ShowMult() const;
        bool ShowSetGO() const;
        bool ShowBuff() const;
        bool ShowUpgradeValuesOverride() const;

        Type type = Type::StackCapacityAdd;
        int addInt = 0;
        Engine::SceneObject* setGO = nullptr;
        float mult = 0;
        Data::BuffId buffId;
        std::string buffUpgradeString;
        std::string buffAbsoluteString;
        std::string buffAbsoluteUpgradeString;
        std::vector<std::unique_ptr<Game::BuffUpgrade>> buffUpgrades;
    };

    struct Upgrade {
        REFLECTED_RECORD(Upgrade)

        struct Level {
            REFLECTED_RECORD(Level)
            bool IsAvailableByPlayerProgression() const;

            std::vector<std::unique_ptr<UpgradeModifier>> modificators;
            int softPrice = 0;
            int hardPrice = 0;
            int minPlayerLevel = 0;
            int minPlayerRating = 0;
        };

        int id = 0; // unique within the ability
        std::string name;
        std::string upgradeDescription;
        std::vector<Level> levels;
    };

    // The player's side of the ability.
    struct AccountData : AccountCapture {
        struct Upgrade {
            int id = 0;
            int level = 0;
        };
        struct DependencyInfo {
            bool progressionDependency = false;
            int requiredPlayerProgression = 0;
        };

        bool isUnlocked = false;
        bool isNew = false;
        bool wasUpgraded = false;
        int summaryLevel = 0;
        std::vector<Upgrade> upgrades;
        DependencyInfo dependencyInfo;
        int linkedHeroLevel = 0;
    };

    Data::AbilityId AbilityId() const { return Data::AbilityId(id); }
    bool IsUniqueHeroAbility() const { return equipmentType == EquipmentType::IsUniqueHeroAbility; }
    Data::AbilityFamily AbilityFamily() const { return _abilityFamily; }
    // Abilities of one family exclude each other in a loadout.
    bool BelongsToSameFamily(Data::AbilityId other) const;
    bool BelongsToSameFamily(const AbilityData* other) const;
    bool HasNotSuitableClassType() const { return notSuitableClassType.IsValidValue(); }
    int MinPlayerRating() const;
    bool IsAvaialbleByPlayerProgression() const;
    bool HasAlert() const override;
    std::string GetFormatedName() const;
    const AccountData& ActualAccountData() const;
    // Set by screens that show another player.
    AccountData& FakeAccountData() { return _fakeAccountData; }
    Engine::Json ExportData() const;

    // Authoring check: no upgrade id twice.
    bool ValidateUpgrades(std::string& message) const;

    EquipmentType equipmentType = EquipmentType::None;
    Data::AbilityClass classType;
    AbstractAbility* asset = nullptr;
    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    int baseGearScore = 0;
    int upgradeGearScore = 0;
    int minPlayerLevel = 0;
    Data::AbilityClass notSuitableClassType;
    std::string notSuitableCauseString;
    Price price;
    std::vector<Upgrade> upgrades;
    std::string name;
    std::string description;
    std::string recommendationDescription;
    Data::WeaponGeometryId geometryId;

    // Set by screens.
    bool isRecommendation = false;
    bool showUpgradeCounter = false;

private:
    Data::AbilityFamily _abilityFamily;
    AccountView<AccountData> _accountData;
    AccountData _fakeAccountData;
};

class AbilitiesDataCollection : public Data::DataCollection<AbilitiesDataCollection> {
    REFLECTED(AbilitiesDataCollection)

public:
    using AbstractDataCollection::GetItems;

    AbilityData* GetItem(Data::AbilityId id) const { return AbstractDataCollection::GetItem<AbilityData>(id.Value()); }
    const std::vector<AbilityData*>& GetItems() const { return GetItems<AbilityData>(); }
    const std::vector<AbilityData*>& GetItems(AbilityData::EquipmentType equipmentType) const {
        return _cacheByEquipmentType.GetResult(*this, static_cast<int>(equipmentType));
    }
    // The hero to whom a unique ability belongs; none for other abilities.
    Data::HeroId GetLinkedUniqueHero(Data::AbilityId id) const { return _cacheByUniqueAbility.GetResult(*this, id); }
    const AbilityData::Upgrade* GetAbilityUpgrade(Data::AbilityId id, int upgradeId) const;
    // Null beyond the last level.
    const AbilityData::Upgrade::Level* GetAbilityUpgradeLevel(Data::AbilityId id, int upgradeId, int level) const;

    Data::AbstractData* DefaultItem() const override;
    // What players can equip.
    Engine::Json ExportData() const;

    Data::AbilityId emptyAbilityId; // stands for an empty place in a loadout

private:
    class CacheByUniqueAbility : public Data::Caches::AbstractImmutableDictionaryCache<AbilitiesDataCollection,
                                                                                       Data::AbilityId, Data::HeroId> {
        Map FindAllResults(const AbilitiesDataCollection& owner, Data::HeroId& defaultResult) const override;
    };

    mutable Data::Caches::AllByKey<AbilitiesDataCollection, AbilityData, int> _cacheByEquipmentType{
        [](const AbilityData& ability, const auto& add) {
            add(static_cast<int>(ability.equipmentType));
        }};
    mutable CacheByUniqueAbility _cacheByUniqueAbility;
};

} // namespace Game
