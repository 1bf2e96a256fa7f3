#pragma once

#include "engine/device/Ports.h"

#include <algorithm>

namespace Utils {

// Nothing in the game needs it yet.
class NetworkUtils {
public:
    // The first port from minPort on that nothing on this machine uses; 0 when all below maxPort are taken.
    static int GetFreePortInRange(int minPort, int maxPort) {
        const std::vector<int> used = Engine::PortsInUse();
        for (int port = minPort; port < maxPort; ++port)
            if (std::ranges::find(used, port) == used.end())
                return port;
        return 0;
    }

    // Free at the moment of the call only.
    static int GetFreePort() { return Engine::FreePort(); }
};

} // namespace Utils
