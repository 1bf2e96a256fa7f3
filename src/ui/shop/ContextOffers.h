#pragma once

#include "config/ids/Ids.h"
#include "engine/scene/Component.h"
#include "shop/offers/Offers.h"

namespace Game::UI {

// Lets the player's offers come up on the screens that they are made for, or once he is back from these: whoever goes
// to his weapons sees weapons.
class ContextOffers : public Engine::Component {
    REFLECTED(ContextOffers)

public:
    struct Place {
        REFLECTED_RECORD(Place)

        Data::UINavigationNodeId screen;
        Data::UINavigationNodeId after;                   // only for who comes from there; 0 for everybody
        std::vector<AbstractOffer::ContextType> contexts; // in this order; the first one that has an offer shows it
    };

    void Start() override;

private:
    void ShowOffer();

    std::vector<Place> _places;
    Data::UINavigationNodeId _screen; // that was open last
};

} // namespace Game::UI
