#pragma once

#include <vector>

namespace Engine {

// The local ports of all open TCP connections, TCP listeners and UDP sockets of this machine.
std::vector<int> PortsInUse();

// A port that the system names as free at this moment; 0 when there is none.
int FreePort();

} // namespace Engine
