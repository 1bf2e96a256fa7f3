#pragma once

#include "battle_net/Wire.h"

namespace Vexnet {

// Gives a plain record with a field list for the battle wire, void Fields(Wire&), its two directions.
template <class Derived>
struct WireRecord {
    // False when the stream has no room.
    bool Serialize(BinaryStream& stream) const {
        Wire wire(stream, true);
        const_cast<Derived&>(static_cast<const Derived&>(*this)).Fields(wire);
        return wire.IsGood();
    }
    void Deserialize(BinaryStream& stream) {
        Wire wire(stream, false);
        static_cast<Derived&>(*this).Fields(wire);
    }

    bool operator==(const WireRecord&) const = default;
};

} // namespace Vexnet
