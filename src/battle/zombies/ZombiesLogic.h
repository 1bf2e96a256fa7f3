#pragma once

#include "battle/ShipLogic.h"

namespace Game {

// Something in a zombies' level that begins to move a while after the match does.
class ZombiesLogic : public ShipLogic {
    REFLECTED(ZombiesLogic)
};

} // namespace Game
