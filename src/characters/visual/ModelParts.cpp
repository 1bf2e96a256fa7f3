/*
 * Gives parts of a character's model their own behaviour: a money case that bursts with particles
 * when it scores, and props that play along with special animations. The props find their animator
 * and start loading their textures in Awake, so Play does nothing before that. The loaders made
 * there live in _loaders until the component goes, and are cleaned up in OnDestroy.
 */
#include "characters/visual/ModelParts.h"

#include "core/util/AnimatorUtils.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Game {

REFLECT(CharacterAccessoryVisualBehaviour, Engine::Component, FIELD(_attachBoneName))
REFLECT(CharacterMoneyCaseVisualBehaviour, CharacterAccessoryVisualBehaviour, FIELD(_effect, Engine::MayBeMissing))
REFLECT(SpecialAnimationProps, Engine::Component, FIELD(rootBoneName), FIELD(tryToPlaceOutside),
        FIELD(_forceStartAnimation), FIELD(_specificAnimationNames), FIELD(_textureLoaders))

void CharacterMoneyCaseVisualBehaviour::ProcessSceneObjectiveTickScore() {
    SetObjectActive(true);
    if (!_effect)
        return;
    // Particles of the last score are removed first, so quick scores don't pile up; each shows one
    // burst of burstCount.
    _effect->Clear();
    _effect->Emit({}, _effect->burstCount);
}

void CharacterMoneyCaseVisualBehaviour::OnDisable() {
    if (_effect)
        _effect->Clear();
}

void SpecialAnimationProps::Awake() {
    _animator = GetComponent<Engine::Animator>();
    for (const Addressables::TextureTarget& target : _textureLoaders) {
        _loaders.push_back(target.MakeLoader());
        // The loader is stored before it starts, so OnDestroy reaches each one that was asked to
        // load.
        _loaders.back()->Load(this);
    }
}

void SpecialAnimationProps::OnDestroy() {
    for (const auto& loader : _loaders)
        loader->Cleanup();
}

bool SpecialAnimationProps::IsTexturesLoadingInProgress() const {
    return std::ranges::any_of(_loaders, [](const auto& loader) { return loader->IsTextureLoading(); });
}

bool SpecialAnimationProps::BelongsTo(std::string_view animation) const {
    return _specificAnimationNames.empty() ||
           std::ranges::find(_specificAnimationNames, animation) != _specificAnimationNames.end();
}

void SpecialAnimationProps::Play(bool useStart) {
    if (!_animator)
        return;
    // Resetting comes before the trigger, as a reset afterwards could undo it.
    AnimatorExtension::ResetParameters(*_animator);
    _animator->SetTrigger(useStart || _forceStartAnimation ? "Start" : "Idle");
}

void SpecialAnimationProps::Play(const std::string& animation, float normalizedTime) {
    if (_animator && !animation.empty())
        _animator->Play(animation, 0, normalizedTime);
}

} // namespace Game
