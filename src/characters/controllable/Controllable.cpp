/*
 * Keeps track of who occupies a controllable and applies what changes for that time: the hitbox,
 * the constraint that holds the character, the animator parameter and the abilities. Entering runs
 * through OnEnterStarted and then OnEnterFinished; leaving ends in OnExitFinished, and death goes
 * straight to ClearOccupant. Devices that only show the match use the OnClient methods, which
 * touch neither constraint nor abilities. _character is whoever is inside now, while
 * _lastCharacter outlives the clearing, so that overrides can still be taken back from someone
 * already gone.
 */
#include "characters/controllable/Controllable.h"

#include "battle/BattleEntity.h"
#include "battle/BattleHistory.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/CharacterConstraint.h"
#include "characters/CollisionLogic.h"
#include "characters/FallLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "content/battle/BattleSettings.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Sprite.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Collision.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <algorithm>

namespace Game {

REFLECT(Controllable::AbilityOverride, Engine::NoBase, FIELD(_enabled), FIELD(_overrideAbilityId))
REFLECT(Controllable, Utils::FastBehaviour, FIELD(_type), FIELD(_root, Engine::MayBeMissing), FIELD(_isStationary),
        FIELD(_exitCollisionImmunity), FIELD(_connectedControllables), FIELD(_additionalConnectedControllables),
        FIELD(ikTargets), FIELD(_cameraDirectionMaxSpeed), FIELD(_cameraZoomParams),
        FIELD(_occupantHitbox, Engine::MayBeMissing), FIELD(_collisionDeathJointRoot, Engine::MayBeMissing),
        FIELD(_collisionDeathJointTemplate, Engine::MayBeMissing), FIELD(_actionButtonIcons),
        FIELD(_contextButtonIcon, Engine::MayBeMissing), FIELD(_allowedActions), FIELD(_health, Engine::MayBeMissing),
        FIELD(_canUseWeapon), FIELD(_pointOfView, Engine::MayBeMissing), FIELD(_aimOrigin, Engine::MayBeMissing),
        FIELD(_weaponAimDirection), FIELD(_weaponAimRangeStart), FIELD(_weaponAimRangeFinish),
        FIELD(_firstAbilityOverride), FIELD(_secondAbilityOverride),
        FIELD(_characterFirstAbilityOverrideInstance, Engine::MayBeMissing),
        FIELD(_characterSecondAbilityOverrideInstance, Engine::MayBeMissing))
REFLECT(SyncControllableComponent, Vexnet::AbstractSyncComponent)
REFLECT(ControllableEntrance, Engine::Component, FIELD(_controllable), FIELD(_type), FIELD(isTransformConstrained),
        FIELD(_constraintToParentRotation), FIELD(_startPositionOffset), FIELD(_finalPositionOffset),
        FIELD(animationStartTransform, Engine::MayBeMissing), FIELD(animationFinalTransform, Engine::MayBeMissing),
        FIELD(blendTime))

Vexnet::NetworkIdentity* Controllable::NetworkIdentity() const {
    if (!_networkIdentity)
        _networkIdentity = GetComponent<Vexnet::NetworkIdentity>();
    return _networkIdentity;
}

void Controllable::Start() {
    if (Vexnet::NetworkEnviroment::IsClientBehaviour(NetworkIdentity()))
        return;
    // Comes before the hitbox test, because death by a broken joint needs no hitbox. Client
    // behaviour never gets here, so neither that death nor collisions are decided there.
    AddEvent(EventType::OnFixedUpdate);
    if (!_occupantHitbox)
        return;
    // The body above the hitbox reports the collisions, and it may own other colliders as well;
    // OnCollision sorts those out.
    if (auto* body = _occupantHitbox->GetSceneObject().GetComponentInParent<CollisionRigidbody>())
        body->AssignOnCollisionEnter({this, &Controllable::OnCollision});
}

void Controllable::OnCollision(const Engine::Collision& collision) {
    // Only a hit on the collider with the occupant's material can knock the occupant down; hits on
    // other parts of the same body are ignored. The occupant is tested first because Character()
    // is null in an empty seat.
    if (HasSomeoneInside() && ColliderExtensions::GetMaterial(&collision.ownCollider) == _occupantHitbox)
        Character()->GetComponent<CharacterLogic::CollisionLogic>()->TryFallFromCollision(collision);
}

Engine::Sprite* Controllable::ActionButtonIcon() const {
    // A negative state turns into a huge unsigned number, so one comparison covers both ends: with
    // 3 icons, states 0 to 2 give an icon, while 3 and -1 give null.
    const auto state = static_cast<std::size_t>(syncData.actionButtonState);
    return state < _actionButtonIcons.size() ? _actionButtonIcons[state] : nullptr;
}

// Refuses anyone while the seat is taken, even the one who sits in it.
bool Controllable::CanEnter(const Game::Character* character) const {
    if (!character || HasSomeoneInside())
        return false;
    // One occupant of another team in a connected seat closes this one too. The additional
    // connected seats are not asked.
    for (const Controllable* seat : _connectedControllables)
        if (seat->HasSomeoneInside() && seat->Character()->Team() != character->Team())
            return false;
    // A character without health cannot enter, while one without fall logic counts as standing.
    // The injured need the property bit: a mask of 2052, which is 4 + 2048, lets them in, a mask
    // of 4 does not.
    const Game::Health* health = character->Health();
    return health && !health->IsDead && !(character->fallLogic && character->fallLogic->IsFell()) &&
           (!health->IsInjured || HasProperty(Property::CanEnterWhileInjured));
}

void Controllable::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    // Set at the start of getting in, so HasSomeoneInside() is already true during the animation
    // and CanEnter refuses a second character.
    _character = _lastCharacter = &character;
    _entrance = &entrance;
    if (!HasProperty(Property::UseCharacterController)) // his own body is off from now on
        ExposeOccupant(&character);
    // Blends over to the start transform; OnEnterFinished later moves the constraint to the final
    // one.
    if (entrance.isTransformConstrained && character.Constraint())
        character.Constraint()->SetParent(entrance.animationStartTransform, entrance.StartPositionOffset(),
                                          entrance.ConstraintToParentRotation(), entrance.blendTime);
    if (BattleTracker* tracker = BattleManager::Instance()->Tracker())
        tracker->LogEntering(character, _type);
}

// Leaves _lastCharacter alone, which OnExitFinished relies on.
void Controllable::ClearOccupant() {
    ExposeOccupant(nullptr);
    _character = nullptr;
}

// Lends the hitbox to the occupant: what hits it then meets his character and his health. Null
// takes both away and switches the collider off, so an empty seat cannot be hit in his place. The
// collider must be on the same object as the material.
void Controllable::ExposeOccupant(Game::Character* occupant) const {
    if (!_occupantHitbox)
        return;
    _occupantHitbox->character = occupant;
    _occupantHitbox->SetHealth(occupant ? occupant->Health() : nullptr);
    _occupantHitbox->GetComponent<Engine::Collider>()->SetEnabled(occupant != nullptr);
}

void Controllable::UpdateCollisionDeath() {
    // The flag says that a joint was made, and the empty reference says that it is gone; both
    // together mean that it broke. It counts only once the occupant is fully inside, not while he
    // is still getting in.
    if (!_hasCollisionDeathJoint || _collisionDeathJointInstance || !HasSomeoneInside() ||
        !Character()->controllable->sync.isInside)
        return;
    // Cleared before the kill, so one broken joint kills once. The next OnEnterFinished finds no
    // instance and makes a new joint.
    _hasCollisionDeathJoint = false;
    Character()->Health()->SetValue(0, RigidbodyExtensions::GetImpactDealer(_collisionDeathJointRoot));
}

void Controllable::OnEnterFinished() {
    // The occupant may have died while getting in, which has already cleared the seat.
    if (!HasSomeoneInside())
        return;
    Game::Character& character = *Character();
    // A joint that is still whole is kept from one occupant to the next; a new one is made only
    // when there is none, and only if both template and root body are set.
    if (!_collisionDeathJointInstance && _collisionDeathJointTemplate && _collisionDeathJointRoot) {
        Engine::HingeJoint& joint = Engine::Instantiate(*_collisionDeathJointTemplate, &GetTransform());
        joint.GetTransform().SetPosition(_collisionDeathJointRoot->Position());
        joint.SetObjectActive(true);
        _collisionDeathJointInstance = &joint;
        _hasCollisionDeathJoint = true;
    }
    // The animation has already brought the character here, so the constraint switches to the
    // final transform with a blend time of 0.
    if (_entrance && _entrance->isTransformConstrained && character.Constraint())
        character.Constraint()->SetParent(_entrance->animationFinalTransform, _entrance->FinalPositionOffset(),
                                          _entrance->ConstraintToParentRotation(), 0);
    character.Animator()->SetInteger(character.animatorLogic->controllableTypeParam.Id(), _type.Value());
    OverrideAbilities(character, true);
}

void Controllable::OnExitFinished() {
    // Asks for the last character, because the current one may already have been cleared, and his
    // abilities would then stay overridden.
    if (LastCharacter())
        OverrideAbilities(*LastCharacter(), false);
    ClearOccupant();
}

void Controllable::OverrideAbilities(Game::Character& owner, bool isOn) const {
    // Tests the UseAbility bit: allowed actions of 17, which is 16 + 1, pass, while 15 does not.
    // The answer must be the same on entering and on leaving, or an override that was set would
    // not be reset.
    if (!AllowCharacterAbilitiesUsage())
        return;
    // The same conditions guard setting and resetting, so a slot that was skipped on entering is
    // skipped on leaving as well.
    const auto change = [isOn](const AbilityOverride& settings, CharacterLogic::AbilityLogic* slot,
                               AbstractAbility* ability) {
        if (!settings._enabled || !slot || !ability)
            return;
        if (isOn)
            slot->OverrideAbility(ability, true);
        else
            slot->ResetAbilityOverride();
    };
    change(_firstAbilityOverride, owner.firstAbility, _characterFirstAbilityOverrideInstance);
    change(_secondAbilityOverride, owner.secondAbility, _characterSecondAbilityOverrideInstance);
}

void Controllable::OnClientCharacterEnter(Game::Character& character) {
    _character = _lastCharacter = &character;
}

void Controllable::OnClientCharacterExit(Game::Character& character) {
    if (_character == &character) // the next one may be heard of first
        ClearOccupant();
}

// Appends to the list without clearing it. This seat's own occupant is not included, and occupants
// without a player are passed over.
void Controllable::GetConnectedControllablePlayers(std::vector<std::string>& playerIds) const {
    for (const auto* seats : {&_connectedControllables, &_additionalConnectedControllables})
        for (const Controllable* seat : *seats)
            if (seat->HasSomeoneInside() && seat->Character()->Player)
                playerIds.push_back(seat->Character()->Player->id);
}

std::string Controllable::GetDriverPlayerId() const {
    // This seat is asked first, then the connected ones, then the additional ones; the first
    // driver seat occupied by a player decides. A driver without a player does not end the search.
    std::vector<const Controllable*> seats = {this};
    seats.insert(seats.end(), _connectedControllables.begin(), _connectedControllables.end());
    seats.insert(seats.end(), _additionalConnectedControllables.begin(), _additionalConnectedControllables.end());
    for (const Controllable* seat : seats)
        if (BattleSettings::Instance().IsControllableDriverSeat(seat->_type) && seat->HasSomeoneInside() &&
            seat->Character()->Player)
            return seat->Character()->Player->id;
    return {};
}

void SyncControllableComponent::Fields(Vexnet::SyncWire& wire, Controllable::SyncData& state) {
    // The number of icons sets the range on the wire, so both ends need the same number: with 3
    // icons the bounds are 0 and 3. Without icons nothing goes over the wire and the state is set
    // to 0, so it still has a defined value.
    const int count = _syncable->ActionButtonStatesCount();
    if (count > 0)
        wire.Int(state.actionButtonState, 0, count);
    else
        state.actionButtonState = 0;
}

} // namespace Game
