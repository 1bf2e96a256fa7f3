/*
 * Tells reflection the base types of the badge and its config asset, and which template fields the
 * asset has, one for each place.
 */
#include "shop/CurrencyBonusViewData.h"

#include "engine/reflect/Reflect.h"

namespace Game::UI {

REFLECT(CurrencyBonusView, Engine::Component)
REFLECT(CurrencyBonusViewData, Engine::ConfigAsset, FIELD(_shopCardDecoratorTemplate), FIELD(_offerDecoratorTemplate),
        FIELD(_starterKitOfferDecorator), FIELD(_elitePassOfferDecorator), FIELD(_rewardPassOfferDecorator),
        FIELD(_bannerDecoratorContainer), FIELD(_questDecorator), FIELD(_buttonDecorator))

} // namespace Game::UI
