#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/scene/Component.h"

#include <map>
#include <string>
#include <vector>

namespace Engine {
class Material;
class Renderer;
} // namespace Engine

namespace Game {

// How a number of a shader moves to another value.
class MaterialParameterTransitionData : public Engine::ConfigAsset {
    REFLECTED(MaterialParameterTransitionData)

public:
    float TransitionDuration() const { return _transitionDuration; }
    const std::string& ShaderParameterName() const { return _shaderParameterName; }
    // Back to what it was before the last such transition, instead of the value below.
    bool RestorePreviousShaderParameterValue() const { return _restorePreviousShaderParameterValue; }
    float ShaderParameterValue() const { return _shaderParameterValue; }

private:
    float _transitionDuration = 0; // seconds
    std::string _shaderParameterName;
    bool _restorePreviousShaderParameterValue = false;
    float _shaderParameterValue = 0;
};

// Moves numbers of the materials at and below its object.
class MaterialParametersTransitionProcessor : public Engine::Component {
    REFLECTED(MaterialParametersTransitionProcessor)

public:
    // Its renderers get the material, the first time only. How they are coloured stays.
    void Initialize(Engine::Material& material);
    // One that still moves the same number ends where it is.
    void StartTransition(const MaterialParameterTransitionData& data);

    void Update() override;

private:
    // A value for each renderer.
    using Values = std::vector<float>;
    struct Transition {
        const MaterialParameterTransitionData* data;
        float timeLeft; // seconds
        Values start, end;
    };

    std::vector<Engine::Renderer*> _activeRenderers;
    std::map<std::string, Transition, std::less<>> _activeTransitions;          // by the shader's name for the number
    std::map<std::string, Values, std::less<>> _previousShaderParametersValues; // before the last transition
};

// Starts such transitions at their times in an animation state. They concern the processor at or below the animator, or
// else all of its object.
class MaterialParametersTransition : public Engine::StateMachineBehaviour {
    REFLECTED(MaterialParametersTransition)

public:
    struct TransitionInfo {
        REFLECTED_RECORD(TransitionInfo)

        float animationTime = 0; // seconds from the state's start
        MaterialParameterTransitionData* transitionData = nullptr;
    };

    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
    void OnStateUpdate(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;

private:
    Engine::Material* _targetMaterial = nullptr;
    std::vector<TransitionInfo> _transitionsInfo; // in the order of their times

    std::size_t _next = 0;
};

} // namespace Game
