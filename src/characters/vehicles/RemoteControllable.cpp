/*
 * Lets a character steer an object from afar: input, entering, leaving and death are passed on to
 * a driven object, and the ability behind it is told when the steering ends. Init must come first,
 * as it makes that object and stores the ability the other methods use.
 */
#include "characters/vehicles/RemoteControllable.h"

#include "abilities/concrete/RemoteControllableAbility.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/DrivenObject.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(RemoteControllable, Controllable, FIELD(_drivenObjectTemplate), FIELD(_exitDelay))

void RemoteControllable::Init(Game::Character* owner, RemoteControllableAbility& ability,
                              Vexnet::NetworkIdentity& spawner, int& networkId) {
    // The driven object is kept inactive until someone enters.
    _owner = owner;
    _ability = &ability;
    _drivenObject = &Engine::Instantiate(*_drivenObjectTemplate);
    _drivenObject->Init(owner, ability, spawner, networkId);
    _drivenObject->SetObjectActive(false);
    // The driven object's parts take their ids first, and this takes the next: if they leave the
    // counter at 7, it gets 7 and passes on 8. The order has to be the same on all devices.
    NetworkIdentity()->objectId = networkId++;
    NetworkEnviroment::World().RegisterObject(GetSceneObject());
}

void RemoteControllable::ApplyOwner(Game::Character& owner) {
    _owner = &owner;
    _drivenObject->SetOwner(&owner, *_ability);
}

void RemoteControllable::ApplyInput(const PlayerInput& input) {
    _drivenObject->ApplyInput(input);
}

void RemoteControllable::ApplyActionInput(const PlayerActionInput& input) {
    _drivenObject->ApplyActionInput(input);
}

float RemoteControllable::GetActionButtonProgress() const {
    return _ability->CurrentCooldown();
}

bool RemoteControllable::CanEnter(const Game::Character* character) const {
    return Controllable::CanEnter(character) && !character->CurrentControllable();
}

bool RemoteControllable::ShouldExit() const {
    // After its end the owner stays with it for _exitDelay, counted from the damage it took. The
    // restrictions below end the steering at once.
    const bool isOver = _drivenObject->IsDead() && HasPassed(_drivenObject->DealtDamageTiming(), _exitDelay);
    const CharacterLogic::CharacterBuffsLogic* buffs = _owner ? _owner->buffLogic : nullptr;
    return isOver || (buffs && (buffs->HasRestriciton(BuffData::Restrictions::Abilities) ||
                                buffs->HasRestriciton(BuffData::Restrictions::Move)));
}

void RemoteControllable::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    Controllable::OnEnterStarted(character, entrance);
    // Made active first, so that it is already running when it is told of its driver.
    _drivenObject->SetObjectActive(true);
    _drivenObject->OnEnterStarted(character);
}

void RemoteControllable::OnExitStarted() {
    // It stays active while the exit lasts; OnExitFinished switches it off.
    _drivenObject->OnExitStarted();
    _ability->OnExitStarted();
}

void RemoteControllable::OnExitFinished() {
    Controllable::OnExitFinished();
    _drivenObject->SetObjectActive(false);
}

void RemoteControllable::OnCharacterDeath() {
    Controllable::OnCharacterDeath();
    _drivenObject->OnCharacterDeath();
    // The ability gets the same call as on a normal exit, so it learns of the end either way.
    _ability->OnExitStarted();
}

} // namespace Game
