#pragma once

#include <cmath>
#include <numbers>

namespace Utils {

// Brings angles back into one turn. A whole turn stays one in the forms that begin at 0; infinite angles give 0.
class AngleUtils {
public:
    // Degrees within [0, 360].
    static float Normalize360(float angle) { return WithinTurn(angle, 360.0f); }
    // Degrees within (-180, 180].
    static float Normalize180(float angle) { return AroundZero(angle, 360.0f); }
    // Radians within [0, 2 pi].
    static float Normalize2PI(float angle) { return WithinTurn(angle, 2 * std::numbers::pi_v<float>); }
    // Radians within (-pi, pi].
    static float NormalizePI(float angle) { return AroundZero(angle, 2 * std::numbers::pi_v<float>); }

private:
    static float WithinTurn(float angle, float turn) {
        if (std::isinf(angle))
            return 0;
        if (angle >= 0 && angle <= turn)
            return angle;
        const float rest = std::fmod(angle, turn);
        if (rest == 0)
            return angle > 0 ? turn : 0;
        return rest < 0 ? rest + turn : rest;
    }

    static float AroundZero(float angle, float turn) {
        const float within = WithinTurn(angle, turn);
        return within > turn / 2 ? within - turn : within;
    }
};

} // namespace Utils
