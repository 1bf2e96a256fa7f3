#pragma once

#include "engine/animation/AnimatorController.h"

namespace Game {

// On animation states in which a character can't use its weapon.
class CanCharacterUseWeaponDisabler : public Engine::StateMachineBehaviour {
    REFLECTED(CanCharacterUseWeaponDisabler)

public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
};

} // namespace Game
