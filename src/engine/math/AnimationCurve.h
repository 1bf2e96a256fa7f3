#pragma once

#include "engine/reflect/Reflected.h"

#include <cstdint>
#include <vector>

namespace Engine {

// One point of a curve, with the slopes before and after it.
struct Keyframe {
    REFLECTED_RECORD(Keyframe)

    float time = 0;
    float value = 0;
    float inTangent = 0;
    float outTangent = 0;
    float inWeight = 0;
    float outWeight = 0;
    std::uint8_t weightedMode = 0; // 1: the in weight counts, 2: the out weight, 3: both
    std::int32_t tangentMode = 0;  // how an editor made the slopes
};

enum class WrapMode : std::uint8_t { Default, Once, Loop, PingPong = 4, ClampForever = 8 };

// A number that changes over time: cubic between its keys, beyond them by the wrap modes.
class AnimationCurve {
public:
    REFLECTED_RECORD(AnimationCurve)

    AnimationCurve() = default;
    // Straight lines would need equal slopes; these keys get smooth ones.
    explicit AnimationCurve(std::vector<Keyframe> points) : keys(std::move(points)) {}
    static AnimationCurve Linear(float timeStart, float valueStart, float timeEnd, float valueEnd);
    static AnimationCurve Constant(float value) { return AnimationCurve({Keyframe{.value = value}}); }

    float Evaluate(float time) const;

    WrapMode preWrapMode = WrapMode::Default;
    WrapMode postWrapMode = WrapMode::Default;
    std::vector<Keyframe> keys; // in the order of their times
};

} // namespace Engine
