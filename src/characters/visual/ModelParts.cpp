#include "characters/visual/ModelParts.h"

#include "engine/graphics/ParticleSystem.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(CharacterAccessoryVisualBehaviour, Engine::Component, FIELD(_attachBoneName))
REFLECT(CharacterMoneyCaseVisualBehaviour, CharacterAccessoryVisualBehaviour, FIELD(_effect, Engine::MayBeMissing))
REFLECT(SpecialAnimationProps, Engine::Component, FIELD(rootBoneName))

void CharacterMoneyCaseVisualBehaviour::ProcessSceneObjectiveTickScore() {
    GetSceneObject().SetActive(true);
    if (!_effect)
        return;
    _effect->Clear();
    _effect->Play();
}

void CharacterMoneyCaseVisualBehaviour::OnDisable() {
    if (_effect)
        _effect->Clear();
}

} // namespace Game
