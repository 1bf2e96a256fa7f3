#include "engine/device/Ports.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <fstream>
#include <sstream>
#include <string>

namespace Engine {

std::vector<int> PortsInUse() {
    constexpr const char* closed = "07";
    std::vector<int> ports;
    for (const char* table : {"/proc/net/tcp", "/proc/net/tcp6", "/proc/net/udp", "/proc/net/udp6"}) {
        const bool isTcp = std::string_view(table).find("tcp") != std::string_view::npos;
        std::ifstream file(table);
        std::string line, number, local, remote, state;
        std::getline(file, line); // headings
        while (std::getline(file, line))
            // "0: 0100007F:1F90 00000000:0000 0A ...", all in hexadecimal
            if (std::istringstream(line) >> number >> local >> remote >> state && !(isTcp && state == closed))
                ports.push_back(std::stoi(local.substr(local.rfind(':') + 1), nullptr, 16));
    }
    return ports;
}

int FreePort(int wanted) {
    const int listener = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (listener < 0)
        return 0;
    const int isOn = 1; // connections of whoever had it before may still fade away
    ::setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &isOn, sizeof isOn);
    sockaddr_in address = {};
    address.sin_port = htons(static_cast<std::uint16_t>(wanted));
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    const bool isBound = ::bind(listener, reinterpret_cast<sockaddr*>(&address), size) == 0 &&
                         ::getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size) == 0;
    ::close(listener);
    return isBound ? ntohs(address.sin_port) : wanted ? FreePort() : 0;
}

} // namespace Engine
