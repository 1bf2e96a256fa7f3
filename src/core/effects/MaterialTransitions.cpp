/*
 * Moves shader numbers of a model's renderers over time, started from an animation state. The
 * state behaviour finds or adds a processor, has it put the target material on the renderers, and
 * starts each listed transition when the state reaches its time. The processor keeps one running
 * transition per shader name, writes the values in Update and switches itself off when none is
 * left. Initialize has to come before StartTransition, which takes its start values from the
 * renderers found there.
 */
#include "core/effects/MaterialTransitions.h"

#include "core/effects/ModelVisuals.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <string_view>

namespace Game {

REFLECT(MaterialParameterTransitionData, Engine::ConfigAsset, FIELD(_transitionDuration), FIELD(_shaderParameterName),
        FIELD(_restorePreviousShaderParameterValue), FIELD(_shaderParameterValue))
REFLECT(MaterialParametersTransitionProcessor, Engine::Component)
REFLECT(MaterialParametersTransition::TransitionInfo, Engine::NoBase, FIELD(animationTime), FIELD(transitionData))
REFLECT(MaterialParametersTransition, Engine::StateMachineBehaviour, FIELD(_targetMaterial), FIELD(_transitionsInfo))

namespace {

constexpr std::string_view keptProperties[] = {"_MainTex", "_Color", "_Surface", "_SurfaceSize"};

} // namespace

void MaterialParametersTransitionProcessor::Initialize(Engine::Material& material) {
    // The list is searched once and then stays, so the values kept for each renderer go on
    // matching it by index.
    if (!_activeRenderers.empty())
        return;
    _activeRenderers = GetSceneObject().GetComponentsInChildren<Engine::Renderer>();
    for (Engine::Renderer* renderer : _activeRenderers)
        RendererExtension::ReplaceMaterial(*renderer, material, keptProperties);
    _activeTransitions.clear(); // of none
    _previousShaderParametersValues.clear();
}

void MaterialParametersTransitionProcessor::StartTransition(const MaterialParameterTransitionData& data) {
    const std::string& name = data.ShaderParameterName();
    if (name.empty())
        return Engine::Log::Error("Transition start failed: no shader ShaderParameterName specified");
    Values start;
    // Starts from what is shown now, so a transition that cuts off another doesn't jump. A
    // renderer without the number starts at 0.
    for (const Engine::Renderer* renderer : _activeRenderers)
        start.push_back(renderer->CurrentProperties().GetFloat(name).value_or(0));
    Values end(start.size(), data.ShaderParameterValue());
    Values& previous = _previousShaderParametersValues[name];
    // Without an earlier transition of this name there is nothing to go back to, and the asset's
    // own value is the end.
    if (data.RestorePreviousShaderParameterValue() && !previous.empty())
        end = previous;
    // Only after the end was taken from it. If a first transition went from 0 to 1, a restoring
    // one ends at 0 and leaves 1 here for the next.
    previous = start;
    _activeTransitions[name] = {&data, data.TransitionDuration(), std::move(start), std::move(end)};
    // Update switches the component off when it runs out of work, so each start has to wake it.
    SetEnabled(true);
}

void MaterialParametersTransitionProcessor::Update() {
    for (auto& [name, transition] : _activeTransitions) {
        transition.timeLeft = std::max(transition.timeLeft - Engine::Time::DeltaTime(), 0.0f);
        const float duration = transition.data->TransitionDuration();
        // With a duration of 2 and 0.5 left the share is 0.75. A duration of 0 goes straight to
        // the end and is never divided by.
        const float share = duration > 0 ? 1 - transition.timeLeft / duration : 1;
        for (std::size_t i = 0; i < _activeRenderers.size(); ++i)
            _activeRenderers[i]->OwnProperties().SetFloat(
                name, Engine::Mathf::Lerp(transition.start[i], transition.end[i], share));
    }
    // Removed after the values were written, so the last step has set the exact end.
    std::erase_if(_activeTransitions, [](const auto& active) { return active.second.timeLeft <= 0; });
    if (_activeTransitions.empty())
        SetEnabled(false);
}

namespace {

MaterialParametersTransitionProcessor& ProcessorOf(Engine::Animator& animator) {
    Engine::SceneObject& object = animator.GetSceneObject();
    auto* processor = object.GetComponentInChildren<MaterialParametersTransitionProcessor>(true);
    return processor ? *processor : object.AddComponent<MaterialParametersTransitionProcessor>();
}

} // namespace

void MaterialParametersTransition::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo& state,
                                                int layer) {
    // Each entry starts once for each time the state is entered, also when its animation loops.
    _next = 0;
    ProcessorOf(animator).Initialize(*_targetMaterial);
    // Entries at time 0 start at once, not a frame later.
    OnStateUpdate(animator, state, layer);
}

void MaterialParametersTransition::OnStateUpdate(Engine::Animator& animator, const Engine::AnimatorStateInfo& state,
                                                 int) {
    const float time = state.normalizedTime * state.length;
    // Several may start in one long frame. An entry out of order waits for those before it.
    for (; _next < _transitionsInfo.size() && _transitionsInfo[_next].animationTime <= time; ++_next)
        ProcessorOf(animator).StartTransition(*_transitionsInfo[_next].transitionData);
}

} // namespace Game
