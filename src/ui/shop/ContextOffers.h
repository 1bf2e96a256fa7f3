#pragma once

#include "config/ids/Ids.h"
#include "engine/scene/Component.h"
#include "shop/offers/Offers.h"

namespace Game::UI {

// Lets the player's offers come up on the screens that they are made for, or once he is done there: whoever was at his
// weapons sees weapons.
class ContextOffers : public Engine::Component {
    REFLECTED(ContextOffers)

public:
    struct Place {
        REFLECTED_RECORD(Place)

        Data::UINavigationNodeId screen;
        Data::UINavigationNodeId after;                   // only for who was there meanwhile; 0 for everybody
        std::vector<AbstractOffer::ContextType> contexts; // in this order; the first one that has an offer shows it
    };

    void Start() override;

private:
    void ShowOffer();

    std::vector<Place> _places;
    std::vector<Data::UINavigationNodeId> _visited; // since he was at such a place
};

} // namespace Game::UI
