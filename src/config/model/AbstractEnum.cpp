#include "config/model/AbstractEnum.h"

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"

#include <algorithm>

namespace Data {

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
            AbstractEnum*& entry = byClass[&asset->GetType()];
            if (entry)
                Engine::Log::Error("Duplicate enum instance: {0}!", asset->GetType().SimpleName());
            entry = asset;
        }
    }

    std::unordered_map<const Engine::Type*, AbstractEnum*> byClass;
};

const Engine::WorldLocal<Instances> instances;

} // namespace

AbstractEnum* AbstractEnum::GetInstance(const Engine::Type& type) {
    const auto found = instances->byClass.find(&type);
    return found == instances->byClass.end() ? nullptr : found->second;
}

bool AbstractEnum::Contains(int value) const {
    return IsNoneValue(value) || std::ranges::find(elements, value, &Element::value) != elements.end();
}

std::string AbstractEnum::GetElementName(int value) const {
    const auto found = std::ranges::find(elements, value, &Element::value);
    return found == elements.end() ? std::string() : found->name;
}

bool WeaponClassEnum::IsPrimaryWeaponClass(WeaponClass weaponClass) const {
    return std::ranges::find(_secondaryClasses, weaponClass) == _secondaryClasses.end();
}

void WeaponClassFilterEnum::AfterFieldsRead() {
    _filterMap.clear();
    _classMap.clear();
    for (const MapEntry& entry : _mapping) {
        bool isNew = _filterMap.emplace(entry.filter, entry.weaponClasses).second;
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
