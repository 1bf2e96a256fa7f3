/*
 * Uses locks in a single file both to exclude and to tell: a lock on one place marks the owner or
 * a guest, and how far a lock stands behind a base tells a number to other processes.
 */
#include "servers/Seat.h"

#include <algorithm>

namespace {

// The ranges don't overlap: ports end at 66'535, below 100'000. Port 8080 is told by a lock at
// 9080, and FindNumber takes the 1'000 off again.
constexpr int owner = 0, guests = 1, ports = 1'000, highestPort = 65'535, processes = 100'000, highestProcess = 1 << 22;

// The number that another process tells by a lock so far behind the first place; 0 for none.
int FindNumber(const Engine::LockedPlaces& places, int first, int highest) {
    return static_cast<int>(std::max<std::int64_t>(0, places.FindOther(first, highest + 1) - first));
}

} // namespace

Seat::Seat(const std::string& folder) : _places(folder + "/servers.lock") {}

bool Seat::Take() {
    const bool isTaken = !_places.IsThere() || _places.Lock(owner);
    if (isTaken)
        _places.Leave(guests);
    else
        _places.Share(guests);
    return isTaken;
}

bool Seat::HasGuests() const {
    return _places.FindOther(guests) >= 0;
}

int Seat::Port() const {
    return FindNumber(_places, ports, highestPort);
}

int Seat::Processes() const {
    return FindNumber(_places, processes, highestProcess);
}

void Seat::TellOwner(int port, int group) {
    _places.Lock(ports + port);
    _places.Lock(processes + group);
}
