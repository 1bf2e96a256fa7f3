#include "shop/offers/Offers.h"

#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "shop/products/Kits.h"

DATA_ID_SOURCE(OfferId, OfferCollection)
DATA_ID_SOURCE(ProductReminderId, OfferCollection)

namespace Game {

REFLECT(ModifierBinding, Engine::NoBase, FIELD(type), FIELD(kitId), FIELD(heroId), FIELD(productPlacementId),
        FIELD(modifierId))
REFLECT(AbstractOffer, Data::AbstractData, FIELD(enabled), FIELD(weight), FIELD(cooldown), FIELD(minPlayerLevel),
        FIELD(maxPlayerLevel), FIELD(buyerGroupIds), FIELD(popupCooldown), FIELD(offersContext))
REFLECT(Offer::OfferAnalyticsParam, Engine::NoBase, FIELD(key), FIELD(value))
REFLECT(OfferCondition, Engine::NoBase, FIELD(type), FIELD(heroId), FIELD(rarity), FIELD(count), FIELD(minCount),
        FIELD(maxCount), FIELD(operation), FIELD(eventDayIndex), FIELD(gameplayEventId), FIELD(weaponGrade),
        FIELD(weaponIsPremium), FIELD(maxWeaponsCount), FIELD(moduleRarity), FIELD(minModulesCount), FIELD(isInClan),
        FIELD(heroLevel), FIELD(weaponType), FIELD(damageType), FIELD(minRating), FIELD(maxRating))
REFLECT(Offer, AbstractOffer, FIELD(triggers, Engine::NoPatch), FIELD(conditions, Engine::NoPatch),
        FIELD(ignoreHiddenConditions), FIELD(minInstallTime), FIELD(maxInstallTime), FIELD(slotIds),
        FIELD(isEventCurrencyLimited), FIELD(minEventCurrency), FIELD(maxEventCurrency), FIELD(isTimeLimited),
        FIELD(limitStartTimestamp), FIELD(limitEndTimestamp), FIELD(lifetime), FIELD(modifierBindingCooldown),
        FIELD(bindings), FIELD(afterPurchaseCooldown), FIELD(abTestEntityData), FIELD(_offerAnalyticsParams))
REFLECT(ProductReminder, AbstractOffer, FIELD(productPlacementId))
REFLECT(OfferCollection, Data::AbstractDataCollection)

Data::PPID ModifierBinding::GetProductPlacementId() const {
    switch (type) {
    case Type::Kit: {
        const Kit* kit = KitIdExtensions::GetData(kitId);
        return kit ? kit->ProductPlacementId() : Data::PPID();
    }
    case Type::HeroShards:
        return ProductPlacementCollection::Instance()->GetShardsId(heroId);
    case Type::CustomKit:
        return productPlacementId;
    }
    return {};
}

} // namespace Game
