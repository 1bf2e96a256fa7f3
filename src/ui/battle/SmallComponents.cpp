#include "ui/battle/SmallComponents.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "characters/Character.h"
#include "content/look/CensorshipManager.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/CustomMeshUIElement.h"

namespace Game::UI {

REFLECT(ShownInState, Engine::StateMachineBehaviour, FIELD(_part))

void ShownInState::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    SetShown(animator, true);
}

void ShownInState::OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    SetShown(animator, false);
}

void ShownInState::SetShown(const Engine::Animator& animator, bool isShown) const {
    const Engine::Transform& place = animator.GetTransform();
    const Engine::Transform& shown = _part.empty() ? place : *place.Find(_part);
    shown.GetSceneObject().GetComponent<CustomCanvasGroup>()->SetActive(isShown, false, true);
}

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

REFLECT(LowHealthEffect, GameScreenComponent, FIELD(_animator), FIELD(_param), FIELD(_customMeshUIElement),
        FIELD(_defaultMaterial), FIELD(_censoredMaterial))
REFLECT(BadConnectionUiElement, GameScreenComponent, FIELD(_badConnectionCanvasGroup))

void LowHealthEffect::OnScreenEnable(Character*) {
    _customMeshUIElement->SetMaterial(
        CensorshipManager::IsCensored(CensorshipManager::ContentType::Blood) ? _censoredMaterial : _defaultMaterial);
}

void LowHealthEffect::LateUpdateComponent(Character* target, bool) {
    const Health* health = target ? target->Health() : nullptr;
    _animator->SetBool(_param, health && !health->IsDead && (health->IsLow() || health->IsSecondBreathActive()) &&
                                   !BattleManager::Instance()->IsGameFinished);
}

void BadConnectionUiElement::LateUpdateComponent(Character*, bool) {
    const bool isClient = Vexnet::NetworkEnviroment::IsClient();
    _badConnectionCanvasGroup->SetActive(isClient && Vexnet::NetworkEnviroment::Info().BadConnection(), !isClient,
                                         true);
}

} // namespace Game::UI::GameScreenComponents
