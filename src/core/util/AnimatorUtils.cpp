/*
 * Returns an animator's parameters to their defaults, and computes the number of a parameter's
 * name on first use. Id() calls Calculate until the flag is set; both cached fields are mutable,
 * so this works on const objects.
 */
#include "core/util/AnimatorUtils.h"

#include "engine/animation/Animator.h"
#include "engine/reflect/Reflect.h"

using Engine::Animator;
using Engine::AnimatorParameterType;

void AnimatorExtension::ResetParameters(Animator& animator) {
    for (const Engine::AnimatorControllerParameter& parameter : animator.Parameters()) {
        switch (parameter.type) {
        case AnimatorParameterType::Float:
            animator.SetFloat(parameter.name, parameter.defaultFloat);
            break;
        case AnimatorParameterType::Int:
            animator.SetInteger(parameter.name, parameter.defaultInt);
            break;
        case AnimatorParameterType::Bool:
            animator.SetBool(parameter.name, parameter.defaultBool);
            break;
        case AnimatorParameterType::Trigger:
            // A trigger has no default to write back; one still pending could otherwise start a
            // transition after the reset.
            animator.ResetTrigger(parameter.name);
            break;
        }
    }
}

namespace Utils {

// Only the name is reflected, since the number is derived from it.
REFLECT(AnimatorParameter, Engine::NoBase, FIELD(_name))
REFLECT(AnimationTimingInfo, Engine::NoBase, FIELD(_animationName), FIELD(_normalizedTime))

void AnimatorParameter::Calculate() const {
    _id = Animator::StringToHash(_name);
    _isIdCalculated = true;
}

} // namespace Utils
