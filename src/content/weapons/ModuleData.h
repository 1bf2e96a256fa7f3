#pragma once

#include "content/look/UsageContext.h"
#include "content/weapons/WeaponData.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/math/Color.h"
#include "meta/ItemRarity.h"

namespace Game {

class ModuleGeometry;

// A module's model.
class ModuleDisplayData : public Engine::ConfigAsset {
    REFLECTED(ModuleDisplayData)

public:
    TransformSettings GetRenderTransformSettings(UI::UsageContext usageContext) const;

    ModuleGeometry* asset = nullptr;

private:
    std::vector<UsageContextTransformSettings> _renderTransformSettings;
};

// An attachment for a primary weapon that changes its numbers.
class ModuleData : public Data::AbstractData {
    REFLECTED(ModuleData)

public:
    Data::ModuleId ModuleId() const { return Data::ModuleId(id); }
    std::string FormattedName() const;
    // None for a module that no weapon class has.
    std::optional<Engine::Json> ExportData() const;
    // Authoring check: all of them change weapons. Adds to the message.
    static bool CheckModificatorSupport(const std::vector<AbstractModificator*>& modificators, std::string& message);

    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    WeaponModuleSlotId slot = WeaponModuleSlotId::Muzzle;
    int slotIndex = 0; // among the slots of its weapon class
    int gearScore = 0;
    ModuleDisplayData* displayData = nullptr;
    std::string nameLocalizationKey;
    std::vector<AbstractModificator*> modificators;
    std::vector<ModuleData*> dependencyModules; // to be unlocked before
};

class ModulesDataCollection : public Data::DataCollection<ModulesDataCollection> {
    REFLECTED(ModulesDataCollection)

public:
    using AbstractDataCollection::GetItems;

    ModuleData* GetItem(Data::ModuleId id) const { return AbstractDataCollection::GetItem<ModuleData>(id.Value()); }
    const std::vector<ModuleData*>& GetItems() const { return GetItems<ModuleData>(); }
    Engine::Json ExportData() const;
};

// Which modules fit which weapon class, and which modificators count for which displayed property.
class ModulesConfig : public Utils::ConfigSingleton<ModulesConfig> {
    REFLECTED(ModulesConfig)

public:
    using WeaponModuleSlotId = Game::WeaponModuleSlotId;

    struct WeaponModuleSlotColumn {
        REFLECTED_RECORD(WeaponModuleSlotColumn)
        bool IsCorrectRaritySelected() const {
            return rarity != Meta::ItemRarity::Clan && rarity <= Meta::ItemRarity::Legendary;
        }
        Engine::Color GetRarityColor() const;

        Meta::ItemRarity rarity = Meta::ItemRarity::Common;
        std::vector<ModuleData*> modules;
    };
    struct WeaponModuleSlot {
        REFLECTED_RECORD(WeaponModuleSlot)
        bool IsWeaponClassValid() const { return weaponClass.IsValidValue(); }

        Data::WeaponClass weaponClass;
        WeaponModuleSlotId slotId = WeaponModuleSlotId::Muzzle;
        std::vector<WeaponModuleSlotColumn> moduleTree;
    };
    struct WeaponModuleModificatorAffection {
        REFLECTED_RECORD(WeaponModuleModificatorAffection)
        std::string affectedNumericalPropertyName;
        std::vector<AbstractModificator*> modificators;
    };
    struct ModuleInfo {
        Data::ModuleId moduleId;
        Data::WeaponClass weaponClass;
        int moduleSlotId = 0;
        int moduleSlotIndex = 0;
        std::vector<int> dependencies;
        Meta::ItemRarity rarity = Meta::ItemRarity::Common;
        int gearScore = 0;
    };

    using ModificatorsByProperty = std::unordered_map<std::string, std::vector<AbstractModificator*>>;

    // None for a module that no slot lists.
    std::optional<ModuleInfo> GetModuleInfo(Data::ModuleId id) const;
    // By the displayed property that they affect.
    const ModificatorsByProperty& WeaponModuleModificatorAffections() const;

    // After a patch.
    void AfterFieldsRead() { _weaponModuleModificatorAffectionsCache.clear(); }

    // Authoring check. Tells the modules the places where they are listed.
    static bool ValidateModuleSlots(const std::vector<WeaponModuleSlot>& slots);

    std::vector<WeaponModuleSlot> weaponModuleSlots;
    int weaponModulePriceValueInIntels = 0;

private:
    std::vector<WeaponModuleModificatorAffection> _weaponModuleModificatorAffections;
    mutable ModificatorsByProperty _weaponModuleModificatorAffectionsCache;
};

} // namespace Game
