#pragma once

#include "core/util/HashHelper.h"
#include "engine/reflect/Reflected.h"

#include <string>

namespace Engine {
class Animator;
}

class AnimatorExtension {
public:
    // Every parameter back to its default; triggers are cleared.
    static void ResetParameters(Engine::Animator& animator);
};

namespace Utils {

// The name of an animator's parameter, set in content, with its number computed once.
class AnimatorParameter {
public:
    REFLECTED_RECORD(AnimatorParameter)

    AnimatorParameter() = default;
    explicit AnimatorParameter(std::string name) : _name(std::move(name)) {}

    const std::string& Name() const { return _name; }
    int Id() const {
        if (!_isIdCalculated) [[unlikely]]
            Calculate();
        return _id;
    }

private:
    void Calculate() const;

    std::string _name;
    mutable int _id = 0;
    mutable bool _isIdCalculated = false;
};

// A point within a named animation.
class AnimationTimingInfo {
public:
    REFLECTED_RECORD(AnimationTimingInfo)

    AnimationTimingInfo() = default;
    AnimationTimingInfo(std::string animationName, float normalizedTime)
        : _animationName(std::move(animationName)), _normalizedTime(normalizedTime) {}

    static AnimationTimingInfo None() { return {}; }

    const std::string& AnimationName() const { return _animationName; }
    // As a share of the animation's length.
    float NormalizedTime() const { return _normalizedTime; }

    bool operator==(const AnimationTimingInfo&) const = default;
    bool Equals(const AnimationTimingInfo& other) const { return *this == other; }
    int GetHashCode() const { return HashHelper::CalculateHash(_animationName, _normalizedTime); }

private:
    std::string _animationName;
    float _normalizedTime = 0;
};

} // namespace Utils
