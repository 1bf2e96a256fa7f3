/*
 * Describes the variants that can replace a weapon's look and add to its numbers, and the
 * collection that finds them by weapon class. Lookup by class goes through a cache that takes its
 * key from each variant's classType.
 */
#pragma once

#include "config/model/AbstractDataCollection.h"

#include <string>
#include <vector>

namespace Engine {
// Declared only, as Json appears here just as a return type; code that calls ExportData needs the
// full type.
class Json;
}

namespace Game {

class AbstractWeaponModificator;

// A special variant that the player installs on a weapon of one class.
class CollectibleWeaponData : public Data::AbstractData {
    REFLECTED(CollectibleWeaponData)

public:
    Data::CollectibleWeaponId CollectibleWeaponId() const { return Data::CollectibleWeaponId(id); }
    std::string GetFormattedName() const;
    std::string GetFormattedClassName() const;
    std::string GetFormattedStandartClassName() const;
    Engine::Json ExportData() const;

    Data::WeaponClass classType;
    Data::WeaponGeometryId geometryId; // in place of the weapon's
    // WeaponData::GetPower applies these after the modules' modificators and before the hero's.
    std::vector<AbstractWeaponModificator*> modificators;
    std::string nameLocalizationKey;
    std::string classLocalizationKey;
    std::string standartClassLocalizationKey;
};

class CollectibleWeaponsDataCollection : public Data::DataCollection<CollectibleWeaponsDataCollection> {
    REFLECTED(CollectibleWeaponsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    // The first variant of the class.
    CollectibleWeaponData* GetItem(Data::WeaponClass weaponClass) const {
        return _cacheByWeaponClass.GetResult(*this, weaponClass);
    }
    // The using declaration above keeps the inherited template visible; without it this overload
    // would hide the one it calls.
    const std::vector<CollectibleWeaponData*>& GetItems() const { return GetItems<CollectibleWeaponData>(); }
    Engine::Json ExportData() const;

private:
    // Mutable so that the const GetItem can fill it on demand.
    mutable Data::Caches::FirstByKey<CollectibleWeaponsDataCollection, CollectibleWeaponData, Data::WeaponClass>
        _cacheByWeaponClass{[](const CollectibleWeaponData& weapon, const auto& add) {
            add(weapon.classType);
        }};
};

} // namespace Game
