/*
 * Arms a thrown mine once it has come to rest, stuck or waited long enough, and blows it up when a
 * foe comes near or its time runs out. The mine's fixed update watches the clock and raises
 * OnActivated on the host; a trigger set to listen then examines who already stands inside.
 * Whoever enters is judged by MayMeet, then by IsVictim and the wall test in Meet, where luck may
 * still save him. Bodies that entered are kept in _near and judged again at intervals, since seats
 * fill and doors open without anybody crossing the border.
 */
#include "weapons/missiles/Mine.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/ModificatorsLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/vehicles/Vehicle.h"
#include "core/util/RandomUtils.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Collision.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "weapons/WallCheck.h"
#include "weapons/damage/ColliderMaterial.h"

#include <algorithm>
#include <array>
#include <span>

namespace Game {

using Engine::Quaternion;
using Vexnet::NetworkEnviroment;

REFLECT(Mine, AbstractMissile, FIELD(_stickAndActivatekOnCollision), FIELD(_softActivationTime),
        FIELD(_softActivationSpeedThreshold), FIELD(_hardActivationTime), FIELD(_forceActivationTime))
REFLECT(MineActivationTrigger, Utils::FastBehaviour, FIELD(_mine), FIELD(_activateOnlyForCharacters),
        FIELD(_checkTriggerAfterActivation), FIELD(_activationTriggerTargetTypesMask))

void Mine::OnSpawn(Character* owner) {
    AbstractMissile::OnSpawn(owner);
    if (NetworkEnviroment::IsHost() && _stickAndActivatekOnCollision)
        AddEvent(EventType::OnCollisionEnter);
}

void Mine::Init() {
    AbstractMissile::Init();
    if (IsClientBehaviour())
        return;
    // Undoes an earlier use: a mine that stuck to a wall was made kinematic and would hang in the
    // air when thrown again.
    _isActivated = _isSticked = false;
    Rigidbody()->isKinematic = false;
}

void Mine::OnSetupPhysics(RigidbodyConnectionMode mode) {
    AbstractMissile::OnSetupPhysics(mode);
    _connectionMode = mode;
}

void Mine::OnDisable() {
    AbstractMissile::OnDisable();
    _isSticked = false;
}

bool Mine::ShouldActivate() const {
    // For a sticking mine the time runs from the contact, as OnCollisionEnterEvent sets _liveTime
    // back to zero.
    if (_stickAndActivatekOnCollision)
        return _isSticked && _liveTime >= _hardActivationTime;
    // With any connection mode but None the speed isn't consulted and the mine counts as still.
    // Otherwise, with the default times, a mine at 0.4 metres per second arms after 1 second, and
    // one at 2 after 3 seconds.
    const bool isStill = _connectionMode != RigidbodyConnectionMode::None ||
                         Rigidbody()->velocity.Magnitude() <= _softActivationSpeedThreshold;
    return _liveTime >= _hardActivationTime || (_liveTime >= _softActivationTime && isStill);
}

void Mine::OnFixedUpdateEvent() {
    AbstractMissile::OnFixedUpdateEvent();
    if (!_isActivated && ShouldActivate()) {
        // Set before the event is raised, because its listener asks MayMeet, which turns everybody
        // away while the mine isn't activated.
        _isActivated = true;
        if (NetworkEnviroment::IsHost())
            OnActivated.Raise(this);
    }
    // A listener may just have blown up or removed the mine, hence the second condition. With the
    // default times a mine that never lay still arms and explodes in the same step.
    if (_liveTime >= _forceActivationTime && IsActiveInHierarchy())
        Explode({}, Quaternion());
}

void Mine::OnCollisionEnterEvent(const Engine::Collision& collision) {
    // It sticks once, and not to people. Without a contact there is neither a point nor a normal
    // to place it by.
    if (_isActivated || _isSticked || collision.contacts.empty() || collision.collider.GetComponent<Character>())
        return;
    _isSticked = true;
    // Both the arming time and the forced explosion count from here, not from the throw.
    _liveTime = 0;
    GetTransform().SetPositionAndRotation(collision.contacts[0].point,
                                          Quaternion::LookRotation(collision.contacts[0].normal));
    // On a moving body it has to travel along; on anything without a body it is enough to freeze
    // it.
    if (collision.rigidbody)
        HoldOnto(*collision.rigidbody);
    else
        Rigidbody()->isKinematic = true;
}

void MineActivationTrigger::ClearFor(const Character& comer) {
    constexpr float firstStep = 2; // metres
    constexpr std::size_t most = 256;
    std::array<Engine::Collider*, most> found;
    const std::size_t count = Engine::Physics::OverlapSphere(comer.WorldPosition(), firstStep, found);
    for (const Engine::Collider* collider : std::span(found).first(count)) {
        const auto* trigger = collider->GetComponent<MineActivationTrigger>();
        const Character* owner = trigger ? trigger->_mine->Owner() : nullptr;
        // Mines of the comer's own team stay. One without an owner is removed like an enemy's, and
        // none of them explodes.
        if (trigger && trigger->_mine->IsActiveInHierarchy() && !(owner && owner->Team() == comer.Team()))
            trigger->_mine->Destroy();
    }
}

void MineActivationTrigger::Awake() {
    if (NetworkEnviroment::IsClientBehaviour(_mine->NetworkIdentity()))
        return;
    // A body of its own: the mine's is not told of what enters here.
    GetSceneObject().AddComponent<Engine::Rigidbody>().isKinematic = true;
    AddEvent(EventType::OnTriggerEnter);
    if (!_checkTriggerAfterActivation)
        return;
    AddEvent(EventType::OnTriggerExit);
    AddEvent(EventType::OnFixedUpdate);
    // Entering alone would miss those who stood inside before the mine was armed.
    _mine->OnActivated.Add(this, &MineActivationTrigger::ProcessMineActivated);
}

void MineActivationTrigger::OnDisable() {
    FastBehaviour::OnDisable();
    _near.clear(); // nobody tells it who leaves meanwhile
}

void MineActivationTrigger::ProcessMineActivated(Mine* mine) {
    for (Engine::Collider* target :
         mine->Explodable()->GetValidTargetsInExplosionRadius(mine->Owner(), _activationTriggerTargetTypesMask)) {
        if (MayMeet(*target))
            Meet(*target, VictimOf(*target));
        // Meet may have exploded or removed the mine, and the remaining targets must not set it
        // off a second time.
        if (!mine->IsActiveInHierarchy())
            return;
    }
}

const Character* MineActivationTrigger::VictimOf(const Engine::Collider& other) {
    // The person himself comes first, then the first occupied seat of a vehicle that isn't dead,
    // then any other seat. An empty vehicle yields null.
    if (const auto* character = other.GetSceneObject().GetComponentInParent<Character>())
        return character;
    const auto* vehicle = other.GetSceneObject().GetComponentInParent<Vehicle>();
    if (vehicle && !vehicle->IsDead)
        for (const Controllable* seat : vehicle->Seats())
            if (seat->HasSomeoneInside())
                return seat->Character();
    const auto* seat = other.GetSceneObject().GetComponentInParent<Controllable>();
    return seat && seat->HasSomeoneInside() ? seat->Character() : nullptr; // at a mounted gun or in a ball
}

// Nothing that belongs to the owner's side, and only what can set off such things.
bool MineActivationTrigger::IsVictim(const Engine::Collider& other, const Character* character) const {
    const Character* owner = _mine->Owner();
    const auto isFriend = [owner](const BattleEntity* entity) {
        // Without an owner nobody is a friend, so such a mine goes off for either side.
        return owner && entity && entity->teamId == owner->Team();
    };
    if (!other.GetRigidbody()) // floors and walls lie around it all the time
        return false;
    if ((_activateOnlyForCharacters && !other.GetSceneObject().GetComponentInParent<Character>()) ||
        (character && isFriend(character->BattleEntity())))
        return false;
    const auto* vehicle = other.GetSceneObject().GetComponentInParent<Vehicle>();
    // Asks for the last character of each seat, not the present one: a car that a friend has left
    // is still spared.
    if (vehicle && !vehicle->IsDead && std::ranges::any_of(vehicle->Seats(), [&](const Controllable* seat) {
            return seat->LastCharacter() && isFriend(seat->LastCharacter()->BattleEntity());
        }))
        return false;
    if (const auto* missile = other.GetComponent<AbstractMissile>())
        if (missile->NeedPhisycsSetup() || (missile->Owner() && isFriend(missile->Owner()->BattleEntity())))
            return false;
    const ColliderMaterial* material = ColliderExtensions::GetMaterial(&other);
    if ((material && material->character && isFriend(material->character->BattleEntity())) ||
        isFriend(other.GetComponent<BattleEntity>()))
        return false;
    // Where there is a material, it decides. Without one, solid colliders count and triggers
    // don't.
    return material ? material->CanAffectOthers() : !other.IsTrigger();
}

bool MineActivationTrigger::MayMeet(const Engine::Collider& other) const {
    return _mine->IsActivated() && other.GetRigidbody() != _mine->Rigidbody() && _mine->IsActiveInHierarchy() &&
           IsOnItsFloor(other);
}

// Whoever walks a floor below or above it can't step on it.
bool MineActivationTrigger::IsOnItsFloor(const Engine::Collider& other) const {
    constexpr float highestStep = 1.5f;
    const Engine::Bounds body = other.GetBounds();
    const float height = _mine->WorldPosition().y;
    // For a body from 0 to 1.8 the mine may lie between -1.5 and 1.8. Somebody on a floor 3 metres
    // above the mine starts at 3, and 0 is not above 1.5, so he is left alone.
    return height < body.max.y && height > body.min.y - highestStep;
}

// Nor can he who passes behind a wall.
bool MineActivationTrigger::IsBehindWall(const Engine::Collider& other) const {
    constexpr float ankle = 0.3f; // above the floor and what else it lies on
    const Engine::Vector3 from = _mine->WorldPosition() + Engine::Vector3::Up() * ankle;
    const Engine::Bounds body = other.GetBounds();
    // Looks towards the middle of the body. Things that move freely give no cover, so a loose
    // crate doesn't shield anyone.
    return HasWallBetween(from, (body.min + body.max) * 0.5f, [](const Engine::RaycastHit& hit) {
        // Doors are walls, what somebody sits in isn't.
        return (!hit.rigidbody || hit.rigidbody->isKinematic) &&
               !hit.collider->GetSceneObject().GetComponentInParent<Controllable>();
    });
}

void MineActivationTrigger::OnTriggerEnterEvent(Engine::Collider& other) {
    const Engine::SceneObject& object = other.GetSceneObject();
    // Noted even while the mine isn't armed yet, so that the fixed update can come back to them
    // later.
    if (other.GetRigidbody() && (object.GetComponentInParent<Character>() || object.GetComponentInParent<Vehicle>() ||
                                 object.GetComponentInParent<Controllable>()))
        _near.emplace_back(&other);
    if (MayMeet(other))
        Meet(other, VictimOf(other));
}

void MineActivationTrigger::OnTriggerExitEvent(Engine::Collider& other) {
    std::erase(_near, &other);
}

void MineActivationTrigger::Meet(const Engine::Collider& other, const Character* character) {
    if (!IsVictim(other, character) || IsBehindWall(other))
        return;
    if (const CharacterLogic::ModificatorsLogic* modificators = character ? character->modificators : nullptr) {
        const float deactivates = modificators->GetDeactivateMineChance();
        // Two separate draws, removal first: with a chance of 0.3 a draw of 0.2 removes the mine
        // without an explosion, while 0.5 goes on to the chance of avoiding it. A victim without
        // modificators gets neither.
        if (deactivates > 0 && deactivates > Utils::RandomUtils::Next(1.0f)) {
            _mine->Destroy();
            return;
        }
        const float avoids = modificators->GetAvoidMineChance();
        if (avoids > 0 && Utils::RandomUtils::Next(1.0f) < avoids)
            return;
    }
    _mine->Explode();
}

// Somebody may get into a car that stands over it, or be seen again. It looks only in each fourth step, and each mine
// in another one.
void MineActivationTrigger::OnFixedUpdateEvent() {
    constexpr int pause = 4, stepTime = 15; // milliseconds
    const int step = NetworkEnviroment::Now().InMilliseconds() / stepTime;
    // Four steps of 15 milliseconds make one look every 60. The id shifts the turn: object 5 is
    // skipped at step 40, as 45 leaves 1, and looks at step 43.
    if ((step + _mine->NetworkIdentity()->objectId) % pause != 0)
        return;
    // An index and a fresh size are needed, because Meet can lead to OnDisable, which empties the
    // list during the loop.
    for (std::size_t i = 0; i < _near.size(); ++i) { // none are left once it blows up
        const Engine::Collider* other = _near[i].Get();
        if (!other || !MayMeet(*other))
            continue;
        const Character* character = VictimOf(*other);
        // Whoever has a chance to avoid mines isn't tried again here. Repeated draws would use it
        // up: 0.5 shrinks to about 0.06 after four looks.
        const bool hadLuck = character && character->modificators && character->modificators->GetAvoidMineChance() > 0;
        if (character && !hadLuck)
            Meet(*other, character);
    }
}

} // namespace Game
