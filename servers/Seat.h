#pragma once

#include "engine/device/LockedPlaces.h"

#include <string>

// The place of the servers that work on a data folder: one process has it at a time. Whoever starts the game a second
// time is a guest there, and takes it over should it become free.
class Seat {
public:
    explicit Seat(const std::string& folder);

    // True once this process has it, or where nothing can be kept anyway. Otherwise it is a guest from now on.
    bool Take();
    bool HasGuests() const;

    // The servers' port and their group of processes, which its owner tells; 0 before.
    int Port() const;
    int Processes() const;
    void TellOwner(int port, int processes);

private:
    Engine::LockedPlaces _places;
};
