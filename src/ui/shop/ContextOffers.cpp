#include "ui/shop/ContextOffers.h"

#include "engine/reflect/Reflect.h"
#include "shop/offers/MetaOffersConfig.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ContextOffers::Place, Engine::NoBase, FIELD(screen), FIELD(contexts))
REFLECT(ContextOffers, Engine::Component, FIELD(_places))

void ContextOffers::Start() {
    UIManager::Instance()->OnScreenChangeEnd.Add(this, [this] { ShowOffer(); });
}

void ContextOffers::ShowOffer() const {
    if (!IsActiveAndEnabled())
        return;
    const AbstractScreen* screen = UIManager::Instance()->CurrentScreen();
    const auto place = std::ranges::find(_places, screen->NavigationNodeId(), &Place::screen);
    if (place != _places.end())
        std::ranges::any_of(place->contexts, [](AbstractOffer::ContextType context) {
            return MetaOffersConfig::Instance().TryShowOffer({.type = context});
        });
}

} // namespace Game::UI
