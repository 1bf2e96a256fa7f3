#pragma once

#include <climits>
#include <compare>

namespace Vexnet {

// A moment of a battle, counted from its start, or what lies between two. Whole milliseconds, so that a match repeats.
class GameTime {
public:
    constexpr GameTime() = default;
    static constexpr GameTime Milliseconds(int count) { return GameTime(count); }
    static constexpr GameTime Seconds(int count) { return GameTime(count * 1000); }
    static constexpr GameTime Seconds(float count) { return GameTime(static_cast<int>(count * 1000)); }

    static constexpr GameTime Never() { return GameTime(INT_MAX); }

    constexpr int InMilliseconds() const { return _milliseconds; }
    constexpr float InSeconds() const { return static_cast<float>(_milliseconds) / 1000; }
    constexpr int InWholeSeconds() const { return _milliseconds / 1000; }

    friend constexpr auto operator<=>(GameTime a, GameTime b) = default;
    friend constexpr GameTime operator+(GameTime a, GameTime b) { return GameTime(a._milliseconds + b._milliseconds); }
    friend constexpr GameTime operator-(GameTime a, GameTime b) { return GameTime(a._milliseconds - b._milliseconds); }
    friend constexpr GameTime operator*(GameTime a, int times) { return GameTime(a._milliseconds * times); }
    // The share that the first is of the second.
    friend constexpr float operator/(GameTime a, GameTime b) {
        return static_cast<float>(a._milliseconds) / static_cast<float>(b._milliseconds);
    }
    constexpr GameTime& operator+=(GameTime other) { return *this = *this + other; }
    constexpr GameTime& operator-=(GameTime other) { return *this = *this - other; }

private:
    constexpr explicit GameTime(int milliseconds) : _milliseconds(milliseconds) {}

    int _milliseconds = 0;
};

} // namespace Vexnet

namespace Game {
using Vexnet::GameTime;
} // namespace Game
