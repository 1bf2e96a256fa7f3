/*
 * Finds the asset behind each authored enumeration and answers which values it has and what they
 * are called. Loaded assets go into a table keyed by their reflected class; GetInstance reads that
 * table, and the static helpers at the end go through it. WeaponClassFilterEnum links filters and
 * weapon classes in both directions, with two maps that AfterFieldsRead must build from the
 * mapping before a lookup can succeed. The ExportData methods write the data as JSON, which the
 * content check for filters reads too.
 */
#include "config/model/AbstractEnum.h"

#include "config/model/ContentCheck.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/json/Json.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"

#include <algorithm>

namespace Data {

// The two maps of WeaponClassFilterEnum aren't listed as fields, because they are derived from
// _mapping.
REFLECT(AbstractEnum::Element, Engine::NoBase, FIELD(value), FIELD(name))
REFLECT(AbstractEnum, Engine::ConfigAsset, FIELD(countValue), FIELD(reuseDeletedValues), FIELD(elements))
REFLECT(WeaponClassEnum, AbstractEnum, FIELD(_secondaryClasses))
REFLECT(WeaponClassFilterEnum::MapEntry, Engine::NoBase, FIELD(filter), FIELD(weaponClasses))
REFLECT(WeaponClassFilterEnum, AbstractEnum, FIELD(_mapping))
REFLECT(WeaponTypeEnum, AbstractEnum)
REFLECT(AbilityClassEnum, AbstractEnum)
REFLECT(AbilityFamilyEnum, AbstractEnum)
REFLECT(BoxTypeEnum, AbstractEnum)
REFLECT(ClanMissionPoolTypeEnum, AbstractEnum)
REFLECT(ControllableTypeEnum, AbstractEnum)
REFLECT(LeaderPoseEnum, AbstractEnum)
REFLECT(NavigationSourceEnum, AbstractEnum)
REFLECT(OfferSlotIdEnum, AbstractEnum)
REFLECT(TauntTypeEnum, AbstractEnum)

namespace {

struct Instances {
    Instances() {
        for (AbstractEnum* asset : Engine::Resources::LoadAll<AbstractEnum>("Enums")) {
            // A class seen for the first time gets a null entry here. If the entry is already
            // filled, the error is logged and the later asset replaces the earlier one.
            AbstractEnum*& entry = byClass[&asset->GetType()];
            if (entry)
                Engine::Log::Error("Duplicate enum instance: {0}!", asset->GetType().SimpleName());
            entry = asset;
        }
    }

    std::unordered_map<const Engine::Type*, AbstractEnum*> byClass;
};

const Engine::WorldLocal<Instances> instances;

// Goes through the export, so a filter that is mapped to an empty list counts as lacking just like
// one that isn't mapped. Only the first such filter is named.
const ContentCheck filtersCheck(+[](const WeaponClassFilterEnum& filters, std::string& message) {
    const Engine::Json classes = filters.ExportData();
    const auto lacking = std::ranges::find_if(filters.elements, [&](const AbstractEnum::Element& filter) {
        return std::ranges::none_of(
            classes.Items(), [&](const Engine::Json& entry) { return entry["filter_id"].AsInt() == filter.value; });
    });
    message = lacking == filters.elements.end() ? std::string() : lacking->name + " has no weapon classes";
    return message.empty();
});

} // namespace

AbstractEnum* AbstractEnum::GetInstance(const Engine::Type& type) {
    const auto found = instances->byClass.find(&type);
    return found == instances->byClass.end() ? nullptr : found->second;
}

// 0 counts as contained although it is no member, so a field left at none passes.
bool AbstractEnum::Contains(int value) const {
    return IsNoneValue(value) || std::ranges::find(elements, value, &Element::value) != elements.end();
}

// 0 is answered before the search, so "NONE" never carries an id. With addId, a member "Sword" of
// value 3 gives "Sword |> 3".
std::string AbstractEnum::GetElementNameByValue(int value, bool addId) const {
    if (IsNoneValue(value))
        return "NONE";
    const auto found = std::ranges::find(elements, value, &Element::value);
    if (found == elements.end())
        return {};
    return addId ? Engine::Format("{0} |> {1}", found->name, value) : found->name;
}

DropdownValues AbstractEnum::GetDropdownValues() const {
    DropdownValues values{{"NONE", NONE_VALUE}};
    for (const Element& element : elements)
        values.emplace_back(Engine::Format("{0}   |>   id={1}", element.name, element.value), element.value);
    return values;
}

// With members 1, 2 and 4 and a countValue of 5, reuse proposes 3 and leaves countValue at 5;
// without reuse the proposal is 5 and countValue becomes 6. The search starts at 1 because 0 is
// none. countValue is raised here even though the caller still has to add the element.
AbstractEnum::Element AbstractEnum::CreateNewElement() {
    int value = countValue;
    if (reuseDeletedValues)
        for (value = 1; Contains(value);)
            ++value;
    countValue = std::max(countValue, value + 1);
    return {value, "New Element"};
}

// Classes are primary unless listed as secondary, so a newly added class is primary by default.
bool WeaponClassEnum::IsPrimaryWeaponClass(WeaponClass weaponClass) const {
    return std::ranges::find(_secondaryClasses, weaponClass) == _secondaryClasses.end();
}

Engine::Json WeaponClassEnum::ExportData() const {
    Engine::Json values = Engine::Json::Array();
    for (const Element& element : elements)
        values.Add(element.value);
    return values;
}

Engine::Json AbilityClassEnum::ExportData() const {
    Engine::Json records = Engine::Json::Array();
    for (const Element& element : elements) {
        Engine::Json& record = records.Add(Engine::Json::Object());
        record.Set("id", element.value);
        record.Set("name", element.name);
    }
    return records;
}

// Gives one record for each pair of filter and class: filter 2 with classes 5 and 6 becomes two
// records, both with filter_id 2. The id is that of the class, while the name is that of the
// filter.
Engine::Json WeaponClassFilterEnum::ExportData() const {
    Engine::Json records = Engine::Json::Array();
    for (const MapEntry& entry : _mapping)
        for (const WeaponClass weaponClass : entry.weaponClasses) {
            Engine::Json& record = records.Add(Engine::Json::Object());
            record.Set("id", weaponClass.Value());
            record.Set("filter_id", entry.filter.Value());
            record.Set("name", entry.filter.GetName());
        }
    return records;
}

// Clears both maps first, so that reading the fields again leaves no stale entries.
void WeaponClassFilterEnum::AfterFieldsRead() {
    _filterMap.clear();
    _classMap.clear();
    for (const MapEntry& entry : _mapping) {
        // emplace keeps what is already there: a repeated filter keeps its first list, and a class
        // listed under two filters leads back to the first.
        bool isNew = _filterMap.emplace(entry.filter, entry.weaponClasses).second;
        // The &= still runs emplace after a duplicate was found, so the remaining classes are
        // entered as well.
        for (const WeaponClass weaponClass : entry.weaponClasses)
            isNew &= _classMap.emplace(weaponClass, entry.filter).second;
        if (!isNew)
            Engine::Log::Error("{0}: filter {1} or one of its classes is mapped twice", *this, entry.filter.Value());
    }
}

const std::vector<WeaponClass>& WeaponClassFilterEnum::GetWeaponClasses(WeaponClassFilter filter) const {
    return _filterMap.at(filter);
}

WeaponClassFilter WeaponClassFilterEnum::GetWeaponClassFilter(WeaponClass weaponClass) const {
    return _classMap.at(weaponClass);
}

// Without the asset every class counts as primary.
bool WeaponClassExtensions::IsPrimary(WeaponClass weaponClass) {
    const auto* source = AbstractEnum::GetInstance<WeaponClassEnum>();
    return !source || source->IsPrimaryWeaponClass(weaponClass);
}

const std::vector<WeaponClass>& WeaponClassFilterExtensions::GetWeaponClasses(WeaponClassFilter filter) {
    return AbstractEnum::GetInstance<WeaponClassFilterEnum>()->GetWeaponClasses(filter);
}

bool WeaponClassFilterExtensions::HasWeaponClass(WeaponClassFilter filter, WeaponClass weaponClass) {
    const auto& classes = GetWeaponClasses(filter);
    return std::ranges::find(classes, weaponClass) != classes.end();
}

} // namespace Data
