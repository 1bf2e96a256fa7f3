#pragma once

#include "engine/graphics/Picture.h"

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <unordered_map>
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
    void Add(const Picture::Solid& solid);
    // All but its sheets.
    void AddWorld(const Picture& picture);
    // And all but its shapes.
    void AddView(const Picture& picture);
    void AddSheets(const Picture& picture);

    std::uint64_t Value() const { return _value; }

private:
    void Mix(std::uint64_t bits) {
        _value = (_value ^ bits) * 0x9E3779B97F4A7C15u;
        _value ^= _value >> 32;
    }

    std::uint64_t _value = 1;
};

// Compares each picture that a camera draws into a texture with the one before.
class DrawnChanges {
public:
    static constexpr Rect Everywhere{0, 0, 1, 1};

    // Where it looks different now, in shares of its sides from the lower left corner. All of it when more than
    // shapes has changed.
    Rect Follow(const Texture& texture);
    std::uint64_t Sum() const { return _sum; }

private:
    struct Part {
        std::uint64_t sum;
        Rect place;
    };

    std::uint64_t _sum = 0, _rest = 0; // of all, and of all but its shapes
    std::vector<Part> _parts, _before;
};

// Compares each picture of a window with the one before, so that what stays needn't be drawn anew.
class PictureChanges {
public:
    // The places that look different now, in whole pixels; none when nothing does. The manner tells how else the
    // picture is drawn.
    const std::vector<Rect>& Follow(const Picture& picture, const Rect& screen, std::uint64_t manner);
    // How many sheets from the lowest on are as they were, over the same world.
    std::size_t Still() const { return _still; }
    // Where a texture that a camera draws has to be drawn anew since this was last asked.
    Rect TakeChanged(const Texture& texture);
    // All counts as different the next time.
    void Forget() { _screen = {}; }

private:
    struct Part {
        std::uint64_t sum;
        std::uint64_t manner; // all but where its corners are, and what a camera has drawn
        std::uint64_t drawn;  // by a camera
        Rect place;
        Rect drawnPlace; // where that has changed
        bool isEverywhere;
        std::uint32_t firstCorner, firstIndex, indexCount;
    };

    struct Drawn {
        DrawnChanges changes;
        Rect changed, undrawn;
        std::uint32_t version = 0;
        std::uint64_t followed = 0;
    };

    void FindParts(const Picture& picture);
    const Drawn& FollowDrawn(const Texture& texture);
    void Compare(const Part& now, const Part& before, const Picture& picture);
    void Add(const Rect& place);

    Rect _screen;
    std::uint64_t _world = 0;
    std::vector<Part> _parts, _before;
    std::unordered_map<std::uint64_t, Drawn> _drawn; // by the texture's id
    std::uint64_t _followed = 0;                     // pictures
    std::vector<Picture::Vertex> _corners;           // of the picture before
    std::size_t _still = 0;
    std::vector<Rect> _places;
};

} // namespace Engine
