#include "ui/shop/ContextOffers.h"

#include "engine/reflect/Reflect.h"
#include "shop/offers/MetaOffersConfig.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ContextOffers::Place, Engine::NoBase, FIELD(screen), FIELD(after), FIELD(contexts))
REFLECT(ContextOffers, Engine::Component, FIELD(_places))

void ContextOffers::Start() {
    UIManager::Instance()->OnScreenChangeEnd.Add(this, [this] { ShowOffer(); });
}

void ContextOffers::ShowOffer() {
    const Data::UINavigationNodeId screen = UIManager::Instance()->CurrentScreen()->NavigationNodeId();
    const auto place = std::ranges::find_if(_places, [&](const Place& candidate) {
        return candidate.screen == screen &&
               (!candidate.after.IsValidValue() || std::ranges::count(_visited, candidate.after) > 0);
    });
    if (place == _places.end())
        return _visited.push_back(screen);
    _visited.clear();
    if (IsActiveAndEnabled())
        MetaOffersConfig::OfferHere([&contexts = place->contexts] {
            return std::ranges::any_of(contexts, [](AbstractOffer::ContextType context) {
                return MetaOffersConfig::Instance().TryShowOffer({.type = context});
            });
        });
}

} // namespace Game::UI
