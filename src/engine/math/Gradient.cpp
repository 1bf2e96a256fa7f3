/*
 * Finds the two keys around a time in one pass and blends their colours linearly.
 */
#include "engine/math/Gradient.h"

#include "engine/reflect/Reflect.h"

namespace Engine {

REFLECT(Gradient::Key, NoBase, FIELD(time), FIELD(color))
REFLECT(Gradient, NoBase, FIELD(keys))

Color Gradient::Evaluate(float time) const {
    if (keys.empty())
        return Color::White();
    // For a time before the first key, both ends are that key, and InverseLerp gives 0 for equal
    // times.
    const Key* before = &keys.front();
    for (const Key& key : keys) {
        if (key.time > time)
            return Color::Lerp(before->color, key.color, Mathf::InverseLerp(before->time, key.time, time));
        before = &key;
    }
    return before->color;
}

} // namespace Engine
