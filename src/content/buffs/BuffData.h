#pragma once

#include "config/model/AbstractDataCollection.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/math/Color.h"

#include <array>

namespace Game {

struct BuffRelation;

// A timed effect on a character.
class BuffData : public Data::AbstractData {
    REFLECTED(BuffData)

public:
    enum class Family : std::int32_t {
        Adrenaline = 0,
        Slowdown = 1,
        Gas = 2,
        Radiation = 3,
        MarkTarget = 4,
        DroneRestrictedArea = 5,
        Stun = 6,
        Invisibility = 7,
        InfisibilityHangover = 8,
        SpeedModifier = 9,
        FireRateModifier = 10,
        Hangover = 11,
        Blindness = 12,
        Shield = 13,
        ElectricFieldCooldown = 14,
        Bleeding = 15,
        IgnoreTarget = 16,
        Immunity = 17,
        FireRange = 18,
        Count = 19
    };
    // What it changes.
    enum class Type : std::uint8_t { Movement = 0, Health = 1, FireRate = 2, Status = 3, Immunity = 4, FireRange = 5 };
    enum class BuffSymbol : std::uint8_t { Buff = 0, Debuff = 1, None = 2 };
    enum class ModificationType : std::int8_t {
        None = -1,
        MultAdd = 0,
        Set = 1,
        PeriodicAbsoluteAdd = 2,
        PeriodicPercentAdd = 3,
        PeriodicRelativePercentAdd = 4,
        MultPercentAdd = 5
    };
    // What the character can't do meanwhile, as bits.
    struct Restrictions {
        enum : std::uint8_t {
            Abilities = 1,
            UseWeapons = 2,
            Move = 4,
            SwitchWeapons = 8,
            ContextAction = 16,
            Crouch = 32,
            Reload = 64
        };
    };
    struct Visuals {
        REFLECTED_RECORD(Visuals)
        BuffSymbol symbol = BuffSymbol::Buff;
        Engine::Color color;
    };

    Data::BuffId BuffId() const { return Data::BuffId(id); }
    // Which values the modification uses.
    bool ShowMult() const;
    bool ShowPeriod() const;
    bool ShowPeriodicPercent() const;

    Family family = Family::Adrenaline;
    Type type = Type::Movement;
    float duration = 0; // in seconds; none: whoever gives it says how long
    bool needToSyncDuration = false;
    int priority = 0; // the highest of a family counts
    std::string description;
    Visuals visuals;
    bool applyOnlyOnEnemies = false;
    std::uint8_t restrictions = 0;
    std::vector<BuffRelation> buffRelations;
    bool canStack = false;
    int maxStackCount = 0;
    ModificationType modificationType = ModificationType::MultAdd;
    float mult = 1;
    float add = 0;
    float percentAdd = 0;
    float set = 0;
    float period = 1; // in seconds
    float periodicAbsoluteAdd = 0;
    float periodicPercentAdd = 0;
};

// What a buff does when one of another family is already there.
struct BuffRelation {
    REFLECTED_RECORD(BuffRelation)
    enum class Action : std::uint8_t { SetBuffId = 0, HideInUI = 1 };

    BuffData::Family family = BuffData::Family::Adrenaline;
    Action action = Action::SetBuffId;
    Data::BuffId buffId; // comes in its place
};

class BuffsDataCollection : public Data::DataCollection<BuffsDataCollection> {
    REFLECTED(BuffsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    BuffData* GetItem(Data::BuffId id) const { return AbstractDataCollection::GetItem<BuffData>(id.Value()); }
    const std::vector<BuffData*>& GetItems() const { return GetItems<BuffData>(); }
};

struct BuffFamilyData {
    REFLECTED_RECORD(BuffFamilyData)

    BuffData::Family family = BuffData::Family::Adrenaline;
    bool hideInUI = false;
    std::vector<BuffData::Family> deactivatedFamilies; // refused while a buff of this family is live
};

class BuffsConfig : public Utils::ConfigSingleton<BuffsConfig> {
    REFLECTED(BuffsConfig)

public:
    // Null for a family without settings.
    const BuffFamilyData* GetBuffFamily(BuffData::Family family) const;

    // After a patch.
    void AfterFieldsRead() { _isCachesInited = false; }

    std::vector<BuffFamilyData> buffFamilies;

private:
    static constexpr auto FamiliesCount = static_cast<std::size_t>(BuffData::Family::Count);

    mutable std::array<const BuffFamilyData*, FamiliesCount> _buffFamiliesCache{};
    mutable bool _isCachesInited = false;
};

} // namespace Game
