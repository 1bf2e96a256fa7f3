/*
 * Describes the roulette's circles to reflection, exports them for the server's copy of the
 * configuration and checks them as content. RouletteData::ExportData is the root: the circles,
 * their timers and the event's bonus items each make their own part of the record. Circles with
 * and without the club pass have the same form and differ only in the list they stand in.
 */
#include "shop/RouletteData.h"

#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/SceneObject.h"

DATA_ID_SOURCE(RouletteId, RouletteDataCollection)

namespace Game {

REFLECT(RouletteData::PeriodicTimer, Engine::NoBase, FIELD(recoveryPeriod))
REFLECT(RouletteData::RechargableTimer, Engine::NoBase, FIELD(recoveryPeriod), FIELD(rechargePeriod))
REFLECT(RouletteData::Roulette, Engine::NoBase, FIELD(rarity), FIELD(itemsListId, Engine::Needed),
        FIELD(kitOpeningVisual), FIELD(firstSuccessesCount), FIELD(defaultChance), FIELD(energyDecrement),
        FIELD(maxEnergy), FIELD(matchResultCoefficients), FIELD(periodicTimers), FIELD(rechargableTimers))
REFLECT(RouletteData::EventBonusItem, Engine::NoBase, FIELD(_itemType), FIELD(_multiplier), FIELD(_heroSkinId),
        FIELD(_hatId), FIELD(_collectibleWeaponId), FIELD(_weaponSkinId))
REFLECT(RouletteData, Data::AbstractData, FIELD(roulettes, Engine::Needed), FIELD(premiumRoulettes),
        FIELD(_eventBonusItems))
REFLECT(RouletteDataCollection, Data::AbstractDataCollection)

Engine::Json RouletteData::PeriodicTimer::ExportData() const {
    return Data::ExportRecord({{"recovery_period", recoveryPeriod}});
}

Engine::Json RouletteData::RechargableTimer::ExportData() const {
    return Data::ExportRecord({{"recovery_period", recoveryPeriod}, {"recharge_period", rechargePeriod}});
}

// The rarity and kitOpeningVisual stay out of the record, as they serve only to show the circle
// and its box.
Engine::Json RouletteData::Roulette::ExportData() const {
    return Data::ExportRecord({{"items_list_id", itemsListId},
                               {"first_successes_count", firstSuccessesCount},
                               {"default_chance", defaultChance},
                               {"energy_decrement", energyDecrement},
                               {"max_energy", maxEnergy},
                               {"match_result_coefficients", matchResultCoefficients},
                               {"periodic_timers", periodicTimers},
                               {"rechargable_timers", rechargableTimers}});
}

Engine::Json RouletteData::EventBonusItem::ExportData() const {
    // Indexed by the number of the type, so the order must follow the enum: Hat is 1 and takes
    // _hatId. The 0 in the middle keeps the place of ClubPass, which is 2 and has no id of its
    // own.
    const int ids[] = {_heroSkinId.Value(), _hatId.Value(), 0, _collectibleWeaponId.Value(), _weaponSkinId.Value()};
    Engine::Json json = Data::ExportRecord({{"type", _itemType}, {"multiplier", _multiplier}});
    // A type of 5 or more would read past the array, so such an item goes out without the id key.
    if (const auto type = static_cast<std::size_t>(_itemType); type < std::size(ids)) // a patch may bring others
        json.Set("id", ids[type]);
    return json;
}

Engine::Json RouletteData::ExportData() const {
    return Data::ExportRecord({{"id", id},
                               {"roulettes", roulettes},
                               {"premium_roulettes", premiumRoulettes},
                               {"event_bonus_items", _eventBonusItems}});
}

namespace {

// The plus makes the lambda a plain function pointer.
const Data::ContentCheck circles(+[](const RouletteData& roulette, std::string& message) {
    // The text is set before the test, so it means something only when the result is false. Four
    // circles allow up to four premium ones, and a fifth fails the check.
    message = "with the club pass more circles turn than there are";
    return roulette.premiumRoulettes.size() <= roulette.roulettes.size();
});

const Data::ServerCopy roulettesCopy("roulettes", Data::ExportRecords<RouletteDataCollection, RouletteData>);

} // namespace

} // namespace Game
