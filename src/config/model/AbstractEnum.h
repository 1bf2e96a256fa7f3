#pragma once

#include "config/ids/Ids.h"
#include "engine/assets/ConfigAsset.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace Engine {
class Json;
}

namespace Data {

// An enumeration whose members are written in an asset. 0 means none and is no member.
class AbstractEnum : public Engine::ConfigAsset {
    REFLECTED(AbstractEnum)

public:
    struct Element {
        REFLECTED_RECORD(Element)

        int value = 0;
        std::string name;
    };

    static constexpr int NONE_VALUE = 0;
    static constexpr bool IsNoneValue(int value) { return value == NONE_VALUE; }

    // The asset of exactly this class, or none.
    static AbstractEnum* GetInstance(const Engine::Type& type);
    template <class T>
    static T* GetInstance() {
        return static_cast<T*>(GetInstance(T::StaticType));
    }

    bool Contains(int value) const;
    // Of the first member with the value, "NONE" for 0; empty when there is none.
    std::string GetElementNameByValue(int value, bool addId) const;

    // For tools: none, then the members in their order.
    DropdownValues GetDropdownValues() const;
    // A proposal for the next member, with a value that is free. It isn't added.
    Element CreateNewElement();

    int countValue = 1;             // one more than the highest value; bounds the range on the battle wire
    bool reuseDeletedValues = true; // new members take the smallest free value
    std::vector<Element> elements;
};

// The assets behind the authored enumerations of ids/Ids.h.
class WeaponClassEnum : public AbstractEnum {
    REFLECTED(WeaponClassEnum)

public:
    static constexpr bool IsMeleeWeapon(WeaponClass weaponClass) { return weaponClass.Value() == 8; }
    bool IsPrimaryWeaponClass(WeaponClass weaponClass) const;
    // The exports build the server's copy of the configuration.
    Engine::Json ExportData() const;

private:
    std::vector<WeaponClass> _secondaryClasses;
};

class WeaponClassFilterEnum : public AbstractEnum {
    REFLECTED(WeaponClassFilterEnum)

public:
    struct MapEntry {
        REFLECTED_RECORD(MapEntry)

        WeaponClassFilter filter;
        std::vector<WeaponClass> weaponClasses;
    };

    // Asking for a filter or a class that the mapping doesn't list is a mistake of the caller's: it throws.
    const std::vector<WeaponClass>& GetWeaponClasses(WeaponClassFilter filter) const;
    WeaponClassFilter GetWeaponClassFilter(WeaponClass weaponClass) const;

    Engine::Json ExportData() const;

    void AfterFieldsRead();

private:
    std::vector<MapEntry> _mapping;
    std::unordered_map<WeaponClassFilter, std::vector<WeaponClass>> _filterMap;
    std::unordered_map<WeaponClass, WeaponClassFilter> _classMap;
};

class AbilityClassEnum : public AbstractEnum {
    REFLECTED(AbilityClassEnum)

public:
    Engine::Json ExportData() const;
};

#define DECLARE(Name)                                                                                                  \
    class Name##Enum : public AbstractEnum {                                                                           \
        REFLECTED(Name##Enum)                                                                                          \
    };
DECLARE(WeaponType)
DECLARE(AbilityFamily)
DECLARE(BoxType)
DECLARE(ClanMissionPoolType)
DECLARE(ControllableType)
DECLARE(LeaderPose)
DECLARE(NavigationSource)
DECLARE(OfferSlotId)
DECLARE(TauntType)
#undef DECLARE

struct WeaponClassExtensions {
    static bool IsPrimary(WeaponClass weaponClass);
};

struct WeaponClassFilterExtensions {
    static const std::vector<WeaponClass>& GetWeaponClasses(WeaponClassFilter filter);
    static bool HasWeaponClass(WeaponClassFilter filter, WeaponClass weaponClass);
};

} // namespace Data
