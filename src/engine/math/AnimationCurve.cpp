/*
 * Samples a keyed curve at a given time. Evaluate first folds a time outside the keys back into
 * their range by the wrap mode of the side it left, then finds the two neighbouring keys and hands
 * them to ValueBetween. That uses the plain cubic Hermite form, or WeightedValue when a weight
 * facing the gap is switched on. The keys have to be in time order, as both the range and the
 * search rely on it.
 */
#include "engine/math/AnimationCurve.h"

#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"

namespace Engine {

REFLECT(Keyframe, NoBase, FIELD(time), FIELD(value), FIELD(inTangent), FIELD(outTangent), FIELD(inWeight),
        FIELD(outWeight), FIELD(weightedMode), FIELD(tangentMode))
REFLECT(AnimationCurve, NoBase, FIELD(preWrapMode), FIELD(postWrapMode), FIELD(keys))

namespace {

float Bezier(float t, float a, float b, float c, float d) {
    const float s = 1 - t;
    return s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d;
}

// Weights move the inner control points along the time axis, so the curve's parameter must be found first.
float WeightedValue(const Keyframe& from, const Keyframe& to, float share, float length) {
    // With one third on both sides the Bezier form equals the Hermite cubic, so that is the weight
    // of a side without its own.
    const float out = from.weightedMode & 2 ? from.outWeight : 1.0f / 3.0f;
    const float in = to.weightedMode & 1 ? to.inWeight : 1.0f / 3.0f;
    float low = 0, high = 1;
    // Each pass halves the interval around the wanted parameter. This needs time to rise with the
    // parameter, which holds for weights from 0 to 1.
    for (int i = 0; i < 24; ++i) {
        const float middle = (low + high) / 2;
        (Bezier(middle, 0, out, 1 - in, 1) < share ? low : high) = middle;
    }
    return Bezier((low + high) / 2, from.value, from.value + from.outTangent * out * length,
                  to.value - to.inTangent * in * length, to.value);
}

float ValueBetween(const Keyframe& from, const Keyframe& to, float time) {
    const float length = to.time - from.time;
    // Two keys at one time make a jump, and the division below would have a zero length.
    if (length <= 0)
        return to.value;
    // An infinite slope means a step.
    if (std::isinf(from.outTangent) || std::isinf(to.inTangent))
        return from.value;
    const float t = (time - from.time) / length;
    if ((from.weightedMode & 2) || (to.weightedMode & 1))
        return WeightedValue(from, to, t, length);
    // Slopes are value per unit of time, so they are scaled by the length. From 0 to 10 over a
    // length of 2 with both slopes 5, the middle gives 1.25 + 5 - 1.25 = 5.
    const float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from.value + (t3 - 2 * t2 + t) * length * from.outTangent +
           (-2 * t3 + 3 * t2) * to.value + (t3 - t2) * length * to.inTangent;
}

} // namespace

AnimationCurve AnimationCurve::Linear(float timeStart, float valueStart, float timeEnd, float valueEnd) {
    const float slope = timeEnd == timeStart ? 0 : (valueEnd - valueStart) / (timeEnd - timeStart);
    return AnimationCurve({{.time = timeStart, .value = valueStart, .inTangent = slope, .outTangent = slope},
                           {.time = timeEnd, .value = valueEnd, .inTangent = slope, .outTangent = slope}});
}

float AnimationCurve::Evaluate(float time) const {
    if (keys.empty())
        return 0;
    const float start = keys.front().time, end = keys.back().time;
    if (time < start || time > end) {
        const WrapMode mode = time < start ? preWrapMode : postWrapMode;
        const float length = end - start;
        if ((mode != WrapMode::Loop && mode != WrapMode::PingPong) || length <= 0)
            return time < start ? keys.front().value : keys.back().value;
        // PingPong repeats over twice the length and mirrors the second half. With keys from 0 to
        // 2, time 3.5 becomes 0.5, while Loop makes it 1.5.
        const float turned = Mathf::Repeat(time - start, mode == WrapMode::Loop ? length : 2 * length);
        time = start + (turned > length ? 2 * length - turned : turned);
    }
    // Starting at 1 keeps keys[next - 1] valid; a single key ends the search at once and gives its
    // own value.
    std::size_t next = 1;
    while (next < keys.size() && keys[next].time < time)
        ++next;
    return next == keys.size() ? keys.back().value : ValueBetween(keys[next - 1], keys[next], time);
}

} // namespace Engine
