/*
 * Tells the weapon logic when an animator state is entered and left, as true and false for whether
 * the character can use his weapon.
 */
#include "characters/weapon/CanCharacterUseWeaponDisabler.h"

#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(CanCharacterUseWeaponDisabler, Engine::StateMachineBehaviour)

namespace {

void ChangeCanUseWeapon(const Engine::Animator& animator, bool enter) {
    const auto* character = animator.GetComponent<Character>();
    // An animator without a character is passed over, and one with client behaviour keeps the flag
    // he has.
    if (character && !character->IsClientBehaviour())
        character->weapon->SetCanUseWeapon(enter);
}

} // namespace

void CanCharacterUseWeaponDisabler::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    ChangeCanUseWeapon(animator, true);
}

void CanCharacterUseWeaponDisabler::OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    ChangeCanUseWeapon(animator, false);
}

} // namespace Game
