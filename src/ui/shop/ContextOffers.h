#pragma once

#include "config/ids/Ids.h"
#include "engine/scene/Component.h"
#include "shop/offers/Offers.h"

namespace Game::UI {

// Lets the player's offers come up on the screens that they are made for.
class ContextOffers : public Engine::Component {
    REFLECTED(ContextOffers)

public:
    struct Place {
        REFLECTED_RECORD(Place)

        Data::UINavigationNodeId screen;
        std::vector<AbstractOffer::ContextType> contexts; // in this order; the first one that has an offer shows it
    };

    void Start() override;

private:
    void ShowOffer() const;

    std::vector<Place> _places;
};

} // namespace Game::UI
