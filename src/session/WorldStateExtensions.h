#pragma once

namespace Vexnet {
class WorldState;
}

namespace Game {

class WorldStateExtensions {
public:
    // Gathers the components that the code of a battle looks up.
    static void PrepareComponents(Vexnet::WorldState& worldState);
};

} // namespace Game
