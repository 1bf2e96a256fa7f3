#include "engine/base/Random.h"

#include <random>

#include "engine/world/World.h"

namespace Engine {

namespace {

struct Streams {
    Random rules;
    Random looks{2};
};

const WorldLocal<Streams> streams;

} // namespace

Random& Random::Rules() {
    return streams->rules;
}

Random& Random::Looks() {
    return streams->looks;
}

void Random::Seed(std::uint64_t seed) {
    _state = seed;
}

// SplitMix64: every state gives a good number, zero included.
std::uint64_t Random::Next() {
    std::uint64_t z = _state += 0x9e3779b97f4a7c15;
    z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
    z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
    return z ^ (z >> 31);
}

int Random::Range(int from, int until) {
    if (until <= from)
        return from;
    const auto width = static_cast<std::uint64_t>(static_cast<std::int64_t>(until) - from);
    return static_cast<int>(from + static_cast<std::int64_t>((Next() >> 32) * width >> 32));
}

Vector2 Random::InsideUnitCircle() {
    Vector2 point;
    do {
        point = {Range(-1.0f, 1.0f), Range(-1.0f, 1.0f)};
    } while (point.SqrMagnitude() > 1);
    return point;
}

Vector3 Random::InsideUnitSphere() {
    Vector3 point;
    do {
        point = {Range(-1.0f, 1.0f), Range(-1.0f, 1.0f), Range(-1.0f, 1.0f)};
    } while (point.SqrMagnitude() > 1);
    return point;
}

std::string NewGuid() {
    std::random_device source;
    std::string guid = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx";
    for (char& digit : guid)
        if (digit == 'x' || digit == 'y')
            digit = "0123456789abcdef"[digit == 'x' ? source() % 16 : 8 + source() % 4];
    return guid;
}

} // namespace Engine
