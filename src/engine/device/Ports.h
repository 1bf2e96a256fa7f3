#pragma once

#include <vector>

namespace Engine {

// The local ports of all open TCP connections, TCP listeners and UDP sockets of this machine.
std::vector<int> PortsInUse();

// The wanted port if it is free at this moment, and otherwise one that the system names; 0 when there is none.
int FreePort(int wanted = 0);

} // namespace Engine
