#pragma once

#include "engine/graphics/Picture.h"

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <vector>

namespace Engine {

// Tells what is drawn from other such things: what has the same sum looks the same.
class PictureSum {
public:
    template <class T>
        requires std::is_arithmetic_v<T> || std::is_enum_v<T>
    void Add(T value) {
        std::uint64_t bits = 0;
        __builtin_memcpy(&bits, &value, sizeof value);
        Mix(bits);
    }
    // Of a type without gaps between its fields.
    template <class T>
    void AddAll(const std::vector<T>& values) {
        AddBytes(values.data(), values.size() * sizeof(T));
    }
    void AddBytes(const void* data, std::size_t size);
    void Add(const Texture* texture);
    // All but its sheets.
    void AddWorld(const Picture& picture);
    void AddSheets(const Picture& picture);

    std::uint64_t Value() const { return _value; }

private:
    void Mix(std::uint64_t bits) {
        _value = (_value ^ bits) * 0x9E3779B97F4A7C15u;
        _value ^= _value >> 32;
    }
    void AddSolids(const std::vector<Picture::Solid>& solids);

    std::uint64_t _value = 1;
};

// Compares each picture of a window with the one before, so that what stays needn't be drawn anew.
class PictureChanges {
public:
    // The places that look different now, in whole pixels; none when nothing does. The manner tells how else the
    // picture is drawn.
    const std::vector<Rect>& Follow(const Picture& picture, const Rect& screen, std::uint64_t manner);
    // How many sheets from the lowest on are as they were, over the same world.
    std::size_t Still() const { return _still; }
    // All counts as different the next time.
    void Forget() { _screen = {}; }

private:
    struct Part {
        std::uint64_t sum;
        std::uint64_t manner; // all but where its corners are
        Rect place;
        std::uint32_t firstCorner, firstIndex, indexCount;
    };

    void FindParts(const Picture& picture);
    void Compare(const Part& now, const Part& before, const Picture& picture);
    void Add(const Rect& place);

    Rect _screen;
    std::uint64_t _world = 0;
    std::vector<Part> _parts, _before;
    std::vector<Picture::Vertex> _corners; // of the picture before
    std::size_t _still = 0;
    std::vector<Rect> _places;
};

} // namespace Engine
