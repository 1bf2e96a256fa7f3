#include "content/weapons/ModuleData.h"

#include "abilities/modificators/AbstractModificator.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "core/text/TextsManager.h"
#include "ui/framework/UIConfig.h"
#include "weapons/ModuleGeometry.h"

#include <algorithm>

namespace Game {

REFLECT(ModuleDisplayData, Engine::ConfigAsset, FIELD(asset), FIELD(_renderTransformSettings))
REFLECT(ModuleData, Data::AbstractData, FIELD(rarity), FIELD(slot), FIELD(slotIndex), FIELD(gearScore),
        FIELD(displayData), FIELD(nameLocalizationKey), FIELD(modificators), FIELD(dependencyModules))
REFLECT(ModulesDataCollection, Data::AbstractDataCollection)
REFLECT(ModulesConfig::WeaponModuleSlotColumn, Engine::NoBase, FIELD(rarity), FIELD(modules))
REFLECT(ModulesConfig::WeaponModuleSlot, Engine::NoBase, FIELD(weaponClass), FIELD(slotId), FIELD(moduleTree))
REFLECT(ModulesConfig::WeaponModuleModificatorAffection, Engine::NoBase, FIELD(affectedNumericalPropertyName),
        FIELD(modificators, Engine::AsList))
REFLECT(ModulesConfig, Engine::ConfigAsset, FIELD(weaponModuleSlots), FIELD(weaponModulePriceValueInIntels),
        FIELD(_weaponModuleModificatorAffections))

TransformSettings ModuleDisplayData::GetRenderTransformSettings(UI::UsageContext usageContext) const {
    if (const TransformSettings* found = UsageContextTransformSettings::Find(_renderTransformSettings, usageContext))
        return *found;
    Engine::Log::Error("No transform settings found for Default usage context for {0} module geometry",
                       asset ? asset->ToString() : "missing");
    return {};
}

std::string ModuleData::FormattedName() const {
    return UIConfig::GetColorizedString(TextsManager::GetText(nameLocalizationKey),
                                        UIConfig::Instance()->GetRarityColorSet(rarity).color);
}

std::optional<ModulesConfig::ModuleInfo> ModulesConfig::GetModuleInfo(Data::ModuleId id) const {
    const ModuleData* module = ModuleIdExtensions::GetData(id);
    if (!module)
        return {};
    for (const WeaponModuleSlot& slot : weaponModuleSlots) {
        for (const WeaponModuleSlotColumn& column : slot.moduleTree) {
            if (std::find(column.modules.begin(), column.modules.end(), module) == column.modules.end())
                continue;
            ModuleInfo info{id,
                            slot.weaponClass,
                            static_cast<int>(slot.slotId),
                            module->slotIndex,
                            {},
                            column.rarity,
                            module->gearScore};
            for (const ModuleData* dependency : module->dependencyModules)
                if (dependency)
                    info.dependencies.push_back(dependency->id);
            return info;
        }
    }
    return {};
}

const std::vector<AbstractModificator*>* ModulesConfig::GetAffections(const std::string& propertyName) const {
    if (_affectionsByName.empty())
        for (const WeaponModuleModificatorAffection& affection : _weaponModuleModificatorAffections) {
            auto& list = _affectionsByName[affection.affectedNumericalPropertyName];
            list.insert(list.end(), affection.modificators.begin(), affection.modificators.end());
        }
    const auto found = _affectionsByName.find(propertyName);
    return found == _affectionsByName.end() ? nullptr : &found->second;
}

bool ModulesConfig::ValidateModuleSlots(const std::vector<WeaponModuleSlot>& slots) {
    const auto indexInClass = [&](std::size_t slot) {
        return std::count_if(
            slots.begin(), slots.begin() + static_cast<std::ptrdiff_t>(slot),
            [&](const WeaponModuleSlot& other) { return other.weaponClass == slots[slot].weaponClass; });
    };
    for (std::size_t i = 0; i < slots.size(); ++i) {
        if (indexInClass(i) >= 3)
            return false;
        for (std::size_t j = 0; j < i; ++j)
            if (slots[i].weaponClass == slots[j].weaponClass && slots[i].slotId == slots[j].slotId)
                return false;
        const auto& tree = slots[i].moduleTree;
        for (std::size_t a = 0; a < tree.size(); ++a)
            for (std::size_t b = 0; b < a; ++b)
                if (tree[a].rarity == tree[b].rarity)
                    return false;
    }
    for (std::size_t i = 0; i < slots.size(); ++i)
        for (const WeaponModuleSlotColumn& column : slots[i].moduleTree)
            for (ModuleData* module : column.modules) {
                if (!module)
                    continue;
                module->rarity = column.rarity;
                module->slot = slots[i].slotId;
                module->slotIndex = static_cast<int>(indexInClass(i));
            }
    return true;
}

namespace {

const Data::ContentCheck slotsCheck(+[](const ModulesConfig& config, std::string& message) {
    message = "a weapon class has too many module slots, one twice, or two columns of one rarity";
    return ModulesConfig::ValidateModuleSlots(config.weaponModuleSlots);
});

} // namespace

} // namespace Game
