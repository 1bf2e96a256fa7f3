/*
 * Sends or reads world coordinates as floats limited by the configured boundary. Both directions
 * run through the same call, so the order X, Y, Z holds for writer and reader alike.
 */
#include "battle_net/WirePlace.h"

#include "battle_net/NetworkEnviroment.h"

namespace Vexnet {

void Coordinate(Wire& wire, Engine::Vector3& place, Axis axis, int fractionBits, int expand) {
    using Boundary = NetworkConfig::WorldBoundary;
    // The member pointer picks one axis from both corners; limits of -100 and 100 with expand 2
    // become -200 and 200.
    const auto write = [&](float& value, int Boundary::* limit) {
        const NetworkConfig& config = NetworkEnviroment::Settings();
        wire.Float(value, static_cast<unsigned>(fractionBits), expand * config.MinWorldBoundary().*limit,
                   expand * config.MaxWorldBoundary().*limit);
    };
    switch (axis) {
    case Axis::X:
        return write(place.x, &Boundary::x);
    case Axis::Y:
        return write(place.y, &Boundary::y);
    case Axis::Z:
        return write(place.z, &Boundary::z);
    }
}

void Place(Wire& wire, Engine::Vector3& place, int fractionBits) {
    for (const Axis axis : {Axis::X, Axis::Y, Axis::Z})
        Coordinate(wire, place, axis, fractionBits);
}

} // namespace Vexnet
