#pragma once

#include "engine/scene/Component.h"

namespace Vexnet {

class NetworkIdentity;

// For a thing of many networked parts that stands in a level: its parts get the ids behind its own, which it reserves.
// So the level has to give it only one.
class ReservedIds : public Engine::Component {
    REFLECTED(ReservedIds)

public:
    void Awake() override;

    static void Number(const NetworkIdentity& own);
};

} // namespace Vexnet
