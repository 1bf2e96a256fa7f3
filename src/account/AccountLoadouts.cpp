/*
 * Works on the loadouts of the account: checks and looks up presets, chooses heroes, classes and
 * weapons to show, and resolves the modules mounted on a weapon. Presets hold only ids, so the
 * methods resolve these to data and treat an id without data as no match or skip it. Choices among
 * owned items follow the display order configuration, where a later weapon of a class ranks as the
 * greater one. The list of mounted modules is built on first use and kept in the weapon's record,
 * so reading it can change account state.
 */
#include "account/AccountModel.h"

#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HatData.h"
#include "content/heroes/HeroData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"

#include <algorithm>

namespace Game {

namespace {

// Length given to a weapon's list of mounted modules when it is built; unused places hold a
// default id.
constexpr std::size_t moduleSlots = 3;

template <class T>
bool Contains(const std::vector<T>& list, const T& value) {
    return std::ranges::find(list, value) != list.end();
}

bool IsOfClass(Data::WeaponId id, Data::WeaponClass weaponClass) {
    const WeaponData* data = WeaponIdExtensions::GetData(id);
    return data && data->classType == weaponClass;
}

} // namespace

// A weapon must be among the equippable ones, so having data is not enough. The second ability may
// be left unset, but if its id is valid it needs data too; the first ability and the hero are
// required. An empty list of presets passes.
bool AccountModel::CheckIfPresetsValid(const std::vector<Preset>& presets) {
    const auto isWeapon = [](Data::WeaponId id) {
        return Contains(WeaponsDataCollection::Instance().GetEquippableWeapons(), WeaponIdExtensions::GetData(id));
    };
    return std::ranges::all_of(presets, [&](const Preset& preset) {
        return isWeapon(preset.primaryWeaponId) && isWeapon(preset.secondaryWeaponId) &&
               AbilityIdExtensions::GetData(preset.firstAbilityId) &&
               (!preset.secondAbilityId.IsValidValue() || AbilityIdExtensions::GetData(preset.secondAbilityId)) &&
               HeroIdExtensions::GetData(preset.heroId);
    });
}

// The cast turns a negative index into a huge one, so a single comparison rejects both ends. The
// fallback is static because the method returns a reference, which must outlive the call.
const AccountModel::Preset& AccountModel::GetPreset(int index) const {
    static const Preset none;
    return static_cast<std::size_t>(index) < _presets.size() ? _presets[index] : none;
}

int AccountModel::GetPresetIndexByHeroId(Data::HeroId id) const {
    const auto found = std::ranges::find(_presets, id, &Preset::heroId);
    return found == _presets.end() ? -1 : static_cast<int>(found - _presets.begin());
}

// Looks at both weapon places in spite of its name. Presets are searched in order and the primary
// place first within each, so a secondary match in preset 0 wins over a primary match in preset 1.
// The slot is always written: None goes with -1.
int AccountModel::GetPresetIndexByPrimaryWeaponClass(Data::WeaponClass weaponClass, WeaponSlot& slot) const {
    for (std::size_t i = 0; i < _presets.size(); ++i)
        for (const WeaponSlot place : {WeaponSlot::Primary, WeaponSlot::Secondary})
            if (IsOfClass(_presets[i].GetWeaponId(place), weaponClass)) {
                slot = place;
                return static_cast<int>(i);
            }
    slot = WeaponSlot::None;
    return -1;
}

AccountModel::HeroLook AccountModel::GetHeroDataForEmotionVisualization(int heroIndex) const {
    // Index 0 shows the hero of the active preset and any other value the hero of the next one.
    // Past the end it wraps to the first: with three presets and 2 active, index 1 gives 3 and so
    // becomes 0.
    int index = _activePreset + (heroIndex != 0);
    if (static_cast<std::size_t>(index) >= _presets.size())
        index = 0;
    const Data::HeroId id = GetPresetHero(index);
    const HeroData* data = HeroIdExtensions::GetData(id);
    if (!data)
        return {.heroId = id};
    return {id, data->ActualAccountData().skinId, data->ActualAccountData().hatId};
}

// Prefers heroes in this order: the active preset's, those of the other presets, then the owned
// ones. A hat without data excludes nobody. If no hero fits, the result is a default id.
Data::HeroId AccountModel::GetProperHeroForHat(Data::HatId id) const {
    const HatData* hat = HatIdExtensions::GetData(id);
    const auto fits = [&](Data::HeroId hero) {
        return !hat || !Contains(hat->excludedHeroes, hero);
    };
    if (const Data::HeroId active = GetPresetHero(_activePreset); fits(active))
        return active;
    for (const Preset& preset : _presets)
        if (preset.heroId.IsValidValue() && fits(preset.heroId))
            return preset.heroId;
    // The least rare one that the player owns, and of these the last.
    const HeroData* proper = nullptr;
    for (const Hero& hero : _heroes)
        if (const HeroData* data = HeroIdExtensions::GetData(hero.id);
            data && hero.level > 0 && fits(hero.id) && (!proper || data->rarity <= proper->rarity))
            proper = data;
    return proper ? proper->HeroId() : Data::HeroId();
}

// Lists each class once, however many weapons of it are owned, and sorts by display order rather
// than by the order of the weapon table.
std::vector<Data::WeaponClass> AccountModel::GetAvailableClasses() const {
    const std::vector<Data::WeaponClass>& order = DisplayOrderConfig::Instance().weaponClasses;
    std::vector<Data::WeaponClass> classes;
    for (const Weapon& weapon : _weapons) {
        const WeaponData* data = WeaponIdExtensions::GetData(weapon.id);
        if (!data || weapon.level < 1 || Contains(classes, data->classType))
            continue;
        // Inserting at the upper bound keeps the list sorted after each step, which the next
        // binary search depends on. With display order X, Y, Z and owned classes met as Z, X, Y,
        // the list grows as Z, then X Z, then X Y Z.
        const auto place = std::ranges::upper_bound(
            classes, DisplayOrderConfig::PositionIn(order, data->classType), {},
            [&](Data::WeaponClass other) { return DisplayOrderConfig::PositionIn(order, other); });
        classes.insert(place, data->classType);
    }
    return classes;
}

// Starts with the primary weapons of the presets in preset order, then adds one weapon for each
// owned class that is not yet represented, where a suitable one exists.
std::vector<WeaponData*> AccountModel::GetBestWeaponData() const {
    std::vector<WeaponData*> best, carriedSecondaries;
    for (const Preset& preset : _presets) {
        if (WeaponData* data = WeaponIdExtensions::GetData(preset.primaryWeaponId))
            best.push_back(data);
        if (WeaponData* data = WeaponIdExtensions::GetData(preset.secondaryWeaponId))
            carriedSecondaries.push_back(data);
    }
    const auto isMissing = [&](Data::WeaponClass weaponClass) {
        return std::ranges::find(best, weaponClass, &WeaponData::classType) == best.end();
    };
    // A secondary weapon stands for its class only while a loadout has it; one of the others may fill the end.
    WeaponData* spare = nullptr;
    for (const Data::WeaponClass weaponClass : GetAvailableClasses()) {
        if (!isMissing(weaponClass))
            continue;
        WeaponData* last = nullptr;
        // Later entries overwrite earlier ones, so the last unlocked match in display order wins:
        // of A, B and C with A and C unlocked, C stays. The conditional picks which variable to
        // assign; spare is shared by all classes, so the last such secondary of the whole loop
        // remains.
        for (const Data::WeaponId id : DisplayOrderConfig::Instance().weapons) {
            WeaponData* data = WeaponIdExtensions::GetData(id);
            if (data && data->classType == weaponClass && IsWeaponUnlocked(id))
                (data->IsPrimary() || Contains(carriedSecondaries, data) ? last : spare) = data;
        }
        if (last)
            best.push_back(last);
    }
    // The class is tested again because a primary or carried weapon of the same class may have
    // been added after the spare was found.
    if (spare && isMissing(spare->classType))
        best.push_back(spare);
    return best;
}

// Only weapons after the given one in display order count as greater. The search result is tested
// before adding 1, since stepping past end() would be undefined. A weapon missing from the order
// gives false.
bool AccountModel::HasGreaterWeaponInClass(const WeaponData& weapon) const {
    const std::vector<Data::WeaponId>& order = DisplayOrderConfig::Instance().weapons;
    const auto from = std::ranges::find(order, weapon.WeaponId());
    return from != order.end() && std::any_of(from + 1, order.end(), [&](Data::WeaponId id) {
               return IsOfClass(id, weapon.classType) && IsWeaponUnlocked(id);
           });
}

const std::vector<Data::ModuleId>& AccountModel::GetWeaponMountedModules(Data::WeaponId id) const {
    std::vector<Data::ModuleId>& mounted = GetWeapon(id).mountedModules;
    // An empty list means "not built yet". Once resized it is no longer empty, even if no module
    // is mounted, so the search isn't repeated until something empties the list.
    if (mounted.empty()) {
        mounted.resize(moduleSlots);
        const WeaponData* weapon = WeaponIdExtensions::GetData(id);
        for (const WeaponModule& module : _weaponModules) {
            const ModuleData* data = ModuleIdExtensions::GetData(module.id);
            if (!weapon || !data || module.mountedWeaponId != id)
                continue;
            const auto& slots = weapon->slotUnlockDependencies;
            // The position of the module's slot among the weapon's slots becomes its place in the
            // list: the second slot gives place 1. If the slot isn't found, the position equals
            // slots.size() and the bound check below rejects it.
            const auto slot =
                std::ranges::find(slots, data->slot, &WeaponData::WeaponModuleSlotUnlockDependency::moduleSlotId);
            // One for which the weapon has no place stays away.
            if (const auto place = static_cast<std::size_t>(slot - slots.begin());
                place < std::min(moduleSlots, slots.size()))
                mounted[place] = module.id;
        }
    }
    // Some may have been taken off meanwhile.
    for (Data::ModuleId& module : mounted)
        if (module.IsValidValue() && !WeaponIdExtensions::IsValidValue(WeaponModuleMountedWeaponId(module)))
            module = {};
    return mounted;
}

Data::ModuleId AccountModel::GetWeaponMountedModule(Data::WeaponId id, int slotIndex) const {
    const std::vector<Data::ModuleId>& mounted = GetWeaponMountedModules(id);
    return static_cast<std::size_t>(slotIndex) < mounted.size() ? mounted[slotIndex] : Data::ModuleId();
}

// Kills are kept in two counters, and the total for a class is their sum; reading just one of them
// would undercount.
int AccountModel::GetWeaponAllKills(Data::WeaponClass weaponClass) const {
    const WeaponStats& stats = GetWeaponStats(weaponClass);
    return stats.oldKills + stats.kills;
}

} // namespace Game
