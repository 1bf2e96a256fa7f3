/*
 * Ties modules to the weapon classes and slots that list them. The configuration's slot tree is
 * the authority: ValidateModuleSlots checks it and writes rarity, slot and slot index into the
 * listed modules, and GetModuleInfo searches it to tell where a module belongs. The export relies
 * on both, as it takes the place from GetModuleInfo, which reads the slot index from the module.
 * Modificators are also grouped by displayed property here, for the power calculation of weapons.
 */
#include "content/weapons/ModuleData.h"

#include "abilities/modificators/AbstractModificator.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "weapons/ModuleGeometry.h"

#include <algorithm>

DATA_ID_SOURCE(ModuleId, ModulesDataCollection)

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
    // Reached only when the search found nothing; the caller still gets default settings, so a
    // missing entry costs a log line and not a failure.
    Engine::Log::Error("No transform settings found for Default usage context for {0} module geometry",
                       asset ? asset->ToString() : "missing");
    return {};
}

std::string ModuleData::FormattedName() const {
    return UIConfig::GetColorizedString(TextsManager::GetText(nameLocalizationKey),
                                        UIConfig::Instance().GetRarityColorSet(rarity).color);
}

std::optional<Engine::Json> ModuleData::ExportData() const {
    const auto& config = ModulesConfig::Instance();
    const std::optional<ModulesConfig::ModuleInfo> info = config.GetModuleInfo(ModuleId());
    // A module without a place in the slot tree has no weapon class or slot to export, so it
    // yields nothing and the collection leaves it out.
    if (!info)
        return {};
    Engine::Json dependencies = Engine::Json::Array();
    for (const int dependency : info->dependencies)
        dependencies.Add(dependency);
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("is_auxiliary", isAuxiliary);
    json.Set("name", TextsManager::GetText(nameLocalizationKey));
    json.Set("weapon_class", info->weaponClass.Value());
    json.Set("slot_id", info->moduleSlotId);
    json.Set("slot_index", info->moduleSlotIndex);
    json.Set("dependency_ids", std::move(dependencies));
    json.Set("rarity", Utils::StringUtils::ToUnderscoreCase(info->rarity));
    // One price from the configuration holds for all modules; it doesn't depend on rarity or slot.
    json.Set("price", config.weaponModulePriceValueInIntels);
    json.Set("gear_score", info->gearScore);
    return json;
}

bool ModuleData::CheckModificatorSupport(const std::vector<AbstractModificator*>& modificators, std::string& message) {
    // Stops at the first unsuitable entry, so the message names one problem at a time.
    for (std::size_t i = 0; i < modificators.size(); ++i) {
        const AbstractModificator* modificator = modificators[i];
        // The cast of a null pointer gives null as well, so null entries also fall through to the
        // message below.
        if (dynamic_cast<const AbstractWeaponModificator*>(modificator))
            continue;
        // Null entries have no name to report, so their position is given, counted from one: a
        // null at index 0 reads "Null modificator at 1!".
        message += modificator ? Engine::Format("Unsupported modificator {0} of type {1}", modificator->name,
                                                modificator->GetType().SimpleName())
                               : Engine::Format("Null modificator at {0}!", i + 1);
        return false;
    }
    return true;
}

Engine::Json ModulesDataCollection::ExportData() const {
    Engine::Json list = Engine::Json::Array();
    for (const ModuleData* module : GetItems())
        if (std::optional<Engine::Json> json = module->ExportData())
            list.Add(std::move(*json));
    return list;
}

Engine::Color ModulesConfig::WeaponModuleSlotColumn::GetRarityColor() const {
    return UIConfig::Instance().GetRarityColorSet(rarity).color;
}

// Searches slots and their columns in order and stops at the first that lists the module. Weapon
// class, slot and rarity come from that place in the tree, while slot index and gear score come
// from the module.
std::optional<ModulesConfig::ModuleInfo> ModulesConfig::GetModuleInfo(Data::ModuleId id) const {
    const ModuleData* module = ModuleIdExtensions::GetData(id);
    if (!module)
        return {};
    for (const WeaponModuleSlot& slot : weaponModuleSlots) {
        for (const WeaponModuleSlotColumn& column : slot.moduleTree) {
            // Compares pointers, so the tree has to refer to the very object that the id resolves
            // to; an equal copy wouldn't match.
            if (std::find(column.modules.begin(), column.modules.end(), module) == column.modules.end())
                continue;
            ModuleInfo info{id,
                            slot.weaponClass,
                            static_cast<int>(slot.slotId),
                            module->slotIndex,
                            {},
                            column.rarity,
                            module->gearScore};
            // Null dependencies are skipped, so the list can be shorter than dependencyModules.
            for (const ModuleData* dependency : module->dependencyModules)
                if (dependency)
                    info.dependencies.push_back(dependency->id);
            return info;
        }
    }
    return {};
}

const ModulesConfig::ModificatorsByProperty& ModulesConfig::WeaponModuleModificatorAffections() const {
    // Built on first use and kept until AfterFieldsRead clears it. Emptiness is the sign for "not
    // built", so a configuration without affections just repeats an empty loop.
    if (_weaponModuleModificatorAffectionsCache.empty())
        for (const WeaponModuleModificatorAffection& affection : _weaponModuleModificatorAffections) {
            // Entries that name the same property are merged: two entries for one name with 2 and
            // 3 modificators give one list of 5, in authored order.
            auto& list = _weaponModuleModificatorAffectionsCache[affection.affectedNumericalPropertyName];
            list.insert(list.end(), affection.modificators.begin(), affection.modificators.end());
        }
    return _weaponModuleModificatorAffectionsCache;
}

// Works in two passes: the first only checks, the second writes. A tree that fails is therefore
// rejected before any module has been touched. The slots are const, but the modules they point to
// are changed.
bool ModulesConfig::ValidateModuleSlots(const std::vector<WeaponModuleSlot>& slots) {
    // Counts the earlier slots of the same weapon class. For classes A, B, A, A the indices are 0,
    // 0, 1, 2.
    const auto indexInClass = [&](std::size_t slot) {
        return std::count_if(
            slots.begin(), slots.begin() + static_cast<std::ptrdiff_t>(slot),
            [&](const WeaponModuleSlot& other) { return other.weaponClass == slots[slot].weaponClass; });
    };
    for (std::size_t i = 0; i < slots.size(); ++i) {
        // Allows three slots for a class, with indices 0 to 2; a fourth would get index 3 and
        // fails.
        if (indexInClass(i) >= 3)
            return false;
        // Comparing with earlier slots only is enough, as each pair then comes up once.
        for (std::size_t j = 0; j < i; ++j)
            if (slots[i].weaponClass == slots[j].weaponClass && slots[i].slotId == slots[j].slotId)
                return false;
        // Rarities have to be unique within one slot's tree; another slot may use the same ones
        // again.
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
                // Replaces whatever the module held in these fields. If several places list one
                // module, the last one visited stays.
                module->rarity = column.rarity;
                module->slot = slots[i].slotId;
                module->slotIndex = static_cast<int>(indexInClass(i));
            }
    return true;
}

namespace {

// The unary plus turns the lambda into a plain function pointer.
const Data::ContentCheck modificatorsCheck(+[](const ModuleData& module, std::string& message) {
    return ModuleData::CheckModificatorSupport(module.modificators, message);
});
const Data::ContentCheck slotsCheck(+[](const ModulesConfig& config, std::string& message) {
    // Written before the check runs, so the text means something only when the check returns
    // false.
    message = "a weapon class has too many module slots, one twice, or two columns of one rarity";
    return ModulesConfig::ValidateModuleSlots(config.weaponModuleSlots);
});

const Data::ServerCopy modulesCopy("modules", Data::Export<ModulesDataCollection>);

} // namespace

} // namespace Game
