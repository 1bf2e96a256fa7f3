#pragma once

#include "engine/scene/Component.h"
#include "meta/messages/MatchResults.h"

namespace Game::UI {

class Roulette;

// Lets the wheels turn again and again, as it was written down.
class RouletteTest : public Engine::Component {
    REFLECTED(RouletteTest)

public:
    struct RouletteTestElement {
        REFLECTED_RECORD(RouletteTestElement)

        Meta::RouletteResult::State state{};
        std::uint16_t chance = 0;
        std::int16_t chanceDelta = 0;
        std::uint32_t energyRecoveryTimeout = 0;
    };

    void Start() override;

private:
    void StartRoulette();

    Roulette* _roulette = nullptr;
    std::vector<RouletteTestElement> _elements;
};

} // namespace Game::UI
