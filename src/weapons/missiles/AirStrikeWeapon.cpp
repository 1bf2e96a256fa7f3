/*
 * Calls down a row or a random scatter of missiles, each announced by a mark on the ground.
 * MakeAttack, on the host, fixes all places at once and then starts LaunchAirStrike, which shows
 * the marks one after another during the wind-up and launches the missiles in the same order. A
 * mark and its missile share one index in _targetsEffects and Missiles(), and every walk through
 * them repeats IterateMissileIndex from the same start. The routines run on the BattleManager and
 * can outlive the weapon, so they look whether it still exists after each wait.
 */
#include "weapons/missiles/AirStrikeWeapon.h"

#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "core/util/RandomUtils.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/Explodable.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/MissileVisuals.h"

#include <algorithm>
#include <array>
#include <span>

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(AirStrikeTarget, Utils::FastBehaviour, FIELD(_effectRoot), FIELD(_castDir), FIELD(_castDistance),
        FIELD(_castStartPos), FIELD(_castMask), FIELD(_triggerMask))
REFLECT(AirStrikeWeapon, MissileWeapon, FIELD(_targetEffectTemplate), FIELD(_distanceBetweenStrikes), FIELD(_castMask),
        FIELD(_borderMask), FIELD(_castDistance), FIELD(_randomDropPoint), FIELD(_missilesPerShot))

namespace {

// Holds references to mark and missile rather than to the weapon, so the mark is cleared even when
// the weapon has gone. A missing missile ends the wait at once.
Engine::Routine HideOnceItHasFallen(Engine::Ref<AirStrikeTarget> mark, Engine::Ref<AbstractMissile> missile) {
    while (missile && missile->IsActiveSelf())
        co_await Engine::NextFrame();
    if (mark)
        mark->SetActive(false);
}

} // namespace

void AirStrikeTarget::RegisterObject(int networkId) {
    // The id has to be there before the object is registered with the world.
    if (auto* identity = GetComponent<Vexnet::NetworkIdentity>())
        identity->objectId = networkId;
    NetworkEnviroment::World().RegisterObject(GetSceneObject());
}

bool AirStrikeTarget::EffectEnabled() const {
    return _effectRoot && _effectRoot->IsActiveSelf();
}

// Switches the visible part alone. Whether the mark itself is active is a separate matter, so it
// can be in use and yet unseen by an enemy.
void AirStrikeTarget::SetEffectEnabled(bool value) {
    if (_effectRoot)
        _effectRoot->SetActive(value);
}

void AirStrikeTarget::SetRadius(float radius) const {
    // The scale is the diameter: a radius of 3 gives 6, which fits an effect one unit wide.
    if (_effectRoot)
        _effectRoot->GetTransform().SetLocalScale(Vector3::One() * (2 * radius));
}

void AirStrikeTarget::Awake() {
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
}

// Start and direction are in the mark's own space, so the ray moves along with it. Without a
// fitting hit the mark stays where it is.
void AirStrikeTarget::OnFixedUpdateEvent() {
    std::array<Engine::RaycastHit, 16> hits;
    const std::size_t count = Engine::Physics::RaycastAll(
        GetTransform().TransformPoint(_castStartPos), GetTransform().TransformDirection(_castDir), hits, _castDistance,
        {.layers = static_cast<std::uint32_t>(_castMask)});
    // A trigger counts if the bit of its layer is set: for layer 4 a mask of 16 shifted by 4 gives
    // 1. Solid colliders count whatever their layer, as far as the cast mask lets them through.
    for (const Engine::RaycastHit& hit : std::span(hits).first(count))
        if (!hit.collider->IsTrigger() || (_triggerMask >> hit.collider->GetSceneObject().GetLayer() & 1)) {
            GetTransform().SetPosition(hit.point);
            return;
        }
}

void AirStrikeWeapon::SetupRange(float xRange, float zRange) {
    _xRange = xRange;
    _zRange = zRange;
}

// The base class must fill Missiles() first. One mark is added per slot and in the same order,
// which is what makes the shared index work.
void AirStrikeWeapon::OnSpawn(const Order& order, const Game::WeaponData& data) {
    MissileWeapon::OnSpawn(order, data);
    for (const PriorityMissile& slot : Missiles()) {
        AirStrikeTarget& target = Engine::Instantiate(*_targetEffectTemplate);
        const Vexnet::NetworkIdentity& missile = *slot.missile->NetworkIdentity();
        // The mark takes its id from behind those of the missile: objectId 40 with 3 reserved
        // gives 43. The count must cover the missile's cloud and delayed effect, else the ids
        // would clash.
        target.RegisterObject(missile.objectId + missile.reservedIdsCount);
        target.SetRadius(slot.missile->Explodable()->ExplosionRadius());
        target.SetActive(false);
        _targetsEffects.emplace_back(&target);
    }
    if (order.abilityOwner)
        for (const AbilityData::UpgradeModifier* modifier : order.abilityOwner->UpgradeModifiers())
            _hideTargetEffectsFromEnemies |=
                modifier->type == AbilityData::UpgradeModifier::Type::HideTargetEffectsFromEnemies;
    OnceBattleRuns(this, &AirStrikeWeapon::UpdateEffects);
}

void AirStrikeWeapon::ApplyOwner(Character* owner, bool onSpawn) {
    MissileWeapon::ApplyOwner(owner, onSpawn);
    _owner = owner;
    UpdateEffects();
}

// With hiding on, the marks show only when both owner and local character are known and in one
// team; if either is missing they stay hidden.
void AirStrikeWeapon::UpdateEffects() {
    const Character* viewer = BattleManager::Instance()->LocalCharacter();
    const bool isVisible = !_hideTargetEffectsFromEnemies || (_owner && viewer && _owner->Team() == viewer->Team());
    for (const auto& target : _targetsEffects)
        if (target)
            target->SetEffectEnabled(isVisible);
}

// Random places lie around the world's origin, wherever the owner stands, and throwStartPoint.y is
// a world height there. In a row the same point is relative to the owner.
Vector3 AirStrikeWeapon::DropPoint(const Character& owner, const MissileWeaponSettings& settings, int shot) const {
    if (_randomDropPoint)
        return {Utils::RandomUtils::Next(-_xRange, _xRange), settings.throwStartPoint.y,
                Utils::RandomUtils::Next(-_zRange, _zRange)};
    // The row is shorter where the level ends.
    constexpr float toBorder = 0.5f;
    const auto ahead = [&](int index) {
        return settings.throwStartPoint.z + _distanceBetweenStrikes * static_cast<float>(index);
    };
    const float farthest = ahead(_missilesPerShot - 1);
    const Engine::Transform& body = owner.GetTransform();
    const Vector3 above = body.TransformPoint({settings.throwStartPoint.x, settings.throwStartPoint.y, 0});
    // Reaches half a metre past the last place, so that a border just behind it still shortens the
    // row.
    const auto border = Engine::Physics::Raycast(above, body.Forward(), farthest + toBorder,
                                                 {.layers = static_cast<std::uint32_t>(_borderMask)});
    // The whole row shrinks instead of losing missiles. Starting 4 ahead with 3 between them,
    // three missiles lie at 4, 7 and 10; a border at 6.5 gives a share of 0.6, so they lie at 2.4,
    // 4.2 and 6.
    const float share = border ? std::max(0.0f, border->distance - toBorder) / farthest : 1;
    // Beside it a bomb would burst as soon as it is there.
    Vector3 place = above + body.Forward() * (ahead(shot) * share);
    std::array<Engine::Collider*, 4> borders;
    const std::size_t count =
        Engine::Physics::OverlapSphere(place, toBorder, borders, {.layers = static_cast<std::uint32_t>(_borderMask)});
    for (const Engine::Collider* beside : std::span(borders).first(count)) {
        const Vector3 away = place - beside->ClosestPoint(place);
        // Pushed out to half a metre: 0.2 from the border it moves another 0.3. Each border is
        // measured from where the one before has left it.
        place += away.Normalized() * std::max(0.0f, toBorder - away.Magnitude());
    }
    return place;
}

// It waits above its mark.
void AirStrikeWeapon::PrepareMissile(std::size_t index, Character& owner, const Vector3& place) {
    AbstractMissile* missile = Missiles()[index].missile.Get();
    if (!missile)
        return;
    missile->ApplyOwner(&owner);
    Credit(*missile, owner);
    missile->GetTransform().SetPosition(place);
    // Where the ray finds no ground the mark lies at height 0.
    const auto ground = Engine::Physics::Raycast(place, -Vector3::Up(), _castDistance,
                                                 {.layers = static_cast<std::uint32_t>(_castMask)});
    if (const auto& target = _targetsEffects[index])
        target->GetTransform().SetPosition({place.x, ground ? ground->point.y : 0, place.z});
}

// Places are fixed here, so the strike does not follow an owner who walks on during the wind-up.
void AirStrikeWeapon::MakeAttack(Character* owner, GameTime) {
    const auto* settings = static_cast<const MissileWeaponSettings*>(GetSettings(owner));
    if (!NetworkEnviroment::IsHost() || !settings || Missiles().empty() || !owner->Health()->IsCapable() ||
        (owner->fallLogic && owner->fallLogic->IsFell()))
        return;
    // Taken before the loop moves _lastUsedMissile. The loop's first step leads to the same slot,
    // so the routines begin with the missile prepared first.
    const std::size_t start = IterateMissileIndex(_lastUsedMissile);
    for (int shot = 0; shot < _missilesPerShot; ++shot) {
        _lastUsedMissile = IterateMissileIndex(_lastUsedMissile);
        PrepareMissile(_lastUsedMissile, *owner, DropPoint(*owner, *settings, shot));
    }
    BattleManager::Instance()->StartRoutine(LaunchAirStrike(owner, settings->delay, settings->FireLockTime(), start));
}

// The first mark shows at once: with a delay of 0.5 three marks appear at 0, 0.5 and 1 second.
Engine::Routine AirStrikeWeapon::PlaceTargetEffect(float delay, std::size_t startingMissile) {
    const Engine::Ref<AirStrikeWeapon> self(this);
    std::size_t index = startingMissile;
    for (int shot = 0; self && shot < _missilesPerShot; ++shot, index = IterateMissileIndex(index)) {
        if (_targetsEffects[index])
            _targetsEffects[index]->SetActive(true);
        co_await Engine::Seconds(delay);
        if (!self)
            co_return;
    }
}

// Marks and missiles use the same delay, so each missile starts about one wind-up after its mark:
// with 2 seconds and a delay of 0.5 they start at 2, 2.5 and 3.
Engine::Routine AirStrikeWeapon::LaunchAirStrike(Character* owner, float delay, float windUp,
                                                 std::size_t startingMissile) {
    const Engine::Ref<AirStrikeWeapon> self(this);
    const Engine::Ref<Character> caller(owner);
    Engine::RoutineHandle marks = BattleManager::Instance()->StartRoutine(PlaceTargetEffect(delay, startingMissile));
    std::size_t index = startingMissile;
    for (float time = 0; time < windUp; time += Engine::Time::DeltaTime()) {
        co_await Engine::NextFrame();
        if (!self)
            co_return;
        // A caller who is gone, dead or fallen calls the strike off, but only during the wind-up.
        // Once the first missile is launched, the rest come without him.
        if (caller && !caller->Health()->IsDead && !(caller->fallLogic && caller->fallLogic->IsFell()))
            continue;
        // Stopped before the marks are hidden, else the routine would go on to show the later
        // ones.
        marks.Stop();
        for (int shot = 0; shot < _missilesPerShot; ++shot, index = IterateMissileIndex(index))
            if (_targetsEffects[index])
                _targetsEffects[index]->SetActive(false);
        co_return;
    }
    for (int shot = 0; shot < _missilesPerShot; ++shot, index = IterateMissileIndex(index)) {
        if (AbstractMissile* missile = Missiles()[index].missile.Get())
            missile->Launch();
        // Started after Launch, because it would take a missile still asleep for one that has
        // fallen and hide the mark at once.
        BattleManager::Instance()->StartRoutine(HideOnceItHasFallen(_targetsEffects[index], Missiles()[index].missile));
        co_await Engine::Seconds(delay);
        if (!self)
            co_return;
    }
}

} // namespace Game
