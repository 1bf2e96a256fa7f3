/*
 * Trigger zones latch the local player's coming and going, on foot or by car, for others to poll,
 * while barriers keep a flag in step with the animation they play.
 */
#include "battle/tutorial/TutorialScenery.h"

#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/controllable/Controllable.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(TutorialTriggerZone, Engine::Component)
REFLECT(TutorialBarrier, Engine::Component, FIELD(_barrierAnimator), FIELD(_openAnimationName),
        FIELD(_closeAnimationName), FIELD(_opened))
REFLECT(TutorialParticles, Engine::Component)

namespace {

// Or the car in which it sits.
bool IsOwnCharacter(const Engine::Collider& collider) {
    const auto* character = collider.GetSceneObject().GetComponentInParent<Character>();
    if (character)
        return character->battleLogic->isLocal;
    const Character* own = BattleManager::Instance()->LocalCharacter();
    const Controllable* seat = own ? own->CurrentControllable() : nullptr;
    const Engine::Rigidbody* car = seat ? seat->GetSceneObject().GetComponentInParent<Engine::Rigidbody>() : nullptr;
    // Both bodies may be null, when he sits in no car and the collider has no rigidbody; without
    // the first test those two would count as equal.
    return car && car == collider.GetRigidbody();
}

} // namespace

void TutorialTriggerZone::OnTriggerEnter(Engine::Collider& other) {
    // Somebody else who comes in later gives false, and true | false stays true, so nobody clears
    // the flag.
    _isEntered |= IsOwnCharacter(other);
}

void TutorialTriggerZone::OnTriggerExit(Engine::Collider& other) {
    _isExited |= IsOwnCharacter(other);
}

void TutorialBarrier::Start() {
    if (!_opened)
        Close();
}

void TutorialBarrier::Close() {
    _opened = false;
    _barrierAnimator->Play(_closeAnimationName);
}

Engine::Routine TutorialBarrier::Open(float delay) {
    // During a delay of 2 the flag stays as it was, and a Close called in those seconds is undone
    // at their end.
    if (delay > 0)
        co_await Engine::Seconds(delay);
    _opened = true;
    _barrierAnimator->Play(_openAnimationName);
}

void TutorialParticles::Awake() {
    GetComponent<Engine::ParticleSystem>()->useUnscaledTime = true;
}

} // namespace Game
