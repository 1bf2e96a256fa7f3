#pragma once

#include "engine/reflect/Reflected.h"

#include <string_view>

namespace Game {

// What the module of a seasonal event reports of one player. Its listed fields go to the meta server.
class GamePlayEventMatchResult : public Engine::Reflected {
    REFLECTED(GamePlayEventMatchResult)

public:
    // The word by which the meta server tells the kinds apart.
    virtual std::string_view Type() const = 0;

    int Id = 0; // of the event's rules
};

} // namespace Game
