#pragma once

#include "engine/base/Bytes.h"

#include <cstdint>
#include <iterator>
#include <limits>
#include <stdexcept>

namespace Utils {

// Nothing in the game needs it yet.
// What the meta protocol writes with is BinaryWriterExtensions (meta/Wire.h).
class BinaryWriterExtension {
public:
    // The number of elements in 16 bits, then whatever the call writes for each.
    template <class Collection, class WriteElement>
    static void WriteCollection(Engine::ByteWriter& writer, const Collection& collection, WriteElement&& writeElement) {
        const auto count = std::size(collection);
        if (count > std::numeric_limits<std::uint16_t>::max())
            throw std::length_error("A written collection holds at most 65535 elements");
        writer.Write(static_cast<std::uint16_t>(count));
        for (const auto& element : collection)
            writeElement(element);
    }
};

} // namespace Utils
