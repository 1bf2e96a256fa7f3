/*
 * Fires bullets as rays that arrive at once, and draws the weapon's trails and laser beam.
 * MakeAttack runs MakeShots up to twice: the logic pass deals damage, buffs and explosions, the
 * show pass pushes bodies and makes trails and sounds. Both seed their random numbers alike, so
 * what is seen matches what was hit. Each bullet gets a direction from DrawTarget and its end from
 * Raycast. The end stays in _bulletFinalPosition, which trails, explosions and the trigger's
 * message read afterwards.
 */
#include "weapons/ProjectileWeapon.h"

#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/IncomingLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/geometry/EllipticCone.h"
#include "characters/visual/BattleSounds.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/model/ContentCheck.h"
#include "content/battle/BattleSettings.h"
#include "content/weapons/WeaponData.h"
#include "core/settings/LocalSwitch.h"
#include "core/util/RandomUtils.h"
#include "engine/physics/Collider.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/BulletTrails.h"
#include "weapons/ProjectileBulletExplodable.h"
#include "weapons/damage/ColliderMaterial.h"

#include <climits>

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

// The stored name is a keyword of C++ and can't be the member's name, so this field is written out
// by hand.
REFLECT(ProjectileWeapon::TrailTemplateSettings, Engine::NoBase,
        Engine::Field{"template", Engine::TypeOf<BulletTrailsSystem*>::value, offsetof(Self, trailTemplate)},
        FIELD(propability))
REFLECT(ProjectileWeapon, AbstractWeapon, FIELD(_damageSettings), FIELD(_fireCone), FIELD(_bulletStart),
        FIELD(_bulletExplodable, Engine::MayBeMissing), FIELD(_minBulletsPerShotCount), FIELD(_maxBulletsPerShotCount),
        FIELD(_evenDistribution), FIELD(_bulletHitForceImpact), FIELD(_weaponBuffs), FIELD(_bulletTrails),
        FIELD(_localCharacterBulletTrails), FIELD(_laserBeamTemplate, Engine::MayBeMissing), FIELD(_laserBeamScale),
        FIELD(_laserBeamMaxAngle), FIELD(_isLaserVisibleLocalOnly), FIELD(_laserBeamLayerMask),
        FIELD(_maxBulletHitsCount))

namespace {

const LocalSwitch showsTraces("_showBullets", true);

// Looks at the content of guns that aren't auxiliary; anything else passes. A false rejects the
// content, and message then says why.
const Data::ContentCheck gunCheck(+[](const WeaponData& data, std::string& message) {
    const auto* gun = dynamic_cast<const ProjectileWeapon*>(data.asset);
    if (!gun || data.isAuxiliary)
        return true;
    // Reads the fields through reflection, by the names they have in AbstractWeapon, so renaming
    // one there has to be followed here.
    const auto fieldOfGun = [gun](std::string_view name) {
        return AbstractWeapon::StaticType.FindField(name)->In(static_cast<const AbstractWeapon*>(gun));
    };
    // Set beforehand, for the loop below to return with. It also guards the line after the loop,
    // which uses the aimSettings of the crouch settings without asking.
    message = "nobody aims it: Run, Stay and Crouch of its template's Settings need aimSettings";
    for (const char* settings : {"_characterRunSettings", "_characterStaySettings", "_characterCrouchSettings"})
        if (!(*static_cast<AbstractWeaponSettings* const*>(fieldOfGun(settings)))->aimSettings)
            return false;
    const float range = gun->CharacterCrouchSettings()->aimSettings->viewCone->Height();
    // The range shown to the player must be exactly the height of the cone in which a crouching
    // character opens fire.
    for (const WeaponData::NumericalProperty& shown : data.numericalProperties)
        if (shown.name == "weapon_range" && shown.valueMin != range) {
            message = Engine::Format(
                "weapon_range is {0} here, but who crouches opens fire from {1} in the weapon's template",
                shown.valueMin, range);
            return false;
        }
    return true;
});

bool AreBulletsShown() {
    return !NetworkEnviroment::IsServer() && showsTraces.IsOn();
}

} // namespace

void ProjectileWeapon::Awake() {
    AbstractWeapon::Awake();
    // Drawn once for each weapon. MakeShots adds it in offline play alone.
    _randomSeed = Utils::RandomUtils::Next(INT_MAX);
    if (NetworkEnviroment::IsServer())
        return;
    // The trails are shared systems that the manager hands out. A server has none, so instance
    // stays null there and has to be tested before use.
    for (auto* trails : {&_bulletTrails, &_localCharacterBulletTrails})
        for (TrailTemplateSettings& trail : *trails)
            if (trail.trailTemplate)
                trail.instance = BulletTrailsManager::Instance()->SpawnTrails(*trail.trailTemplate);
}

void ProjectileWeapon::ResetModifiedValues() {
    AbstractWeapon::ResetModifiedValues();
    _fireCone->ResetModifiedValues();
}

// Damage is raised by level first, then the ability's own upgrades are added. Without an ability
// the weapon keeps its plain range and buffs.
void ProjectileWeapon::OnSpawn(const Order& order, const Game::WeaponData& data) {
    _damageSettings.ApplyUpgrades(data, order.weapon.level, order.attached);
    if (_bulletExplodable)
        _bulletExplodable->ApplyUpgrades(order.abilityOwner, Modificators());
    if (!order.abilityOwner)
        return;
    // Several range upgrades multiply: 1.2 and 1.5 give 1.8. The product is applied once after the
    // loop, to the cone of fire and to the aiming cones alike; if they differed, the weapon would
    // open fire at a distance that its bullets don't cover, or the reverse.
    float range = 1;
    for (const AbilityData::UpgradeModifier* modifier : order.abilityOwner->UpgradeModifiers()) {
        if (modifier->type == AbilityData::UpgradeModifier::Type::WeaponDamageAdd)
            Modificators().values.BulletDamageAdd += modifier->addInt;
        else if (modifier->type == AbilityData::UpgradeModifier::Type::WeaponRangeMult)
            range *= modifier->mult;
        else if (modifier->type == AbilityData::UpgradeModifier::Type::BuffUpgrade)
            _buffUpgrades.Add(modifier->buffId, modifier->buffUpgrades);
    }
    _fireCone->MultHeight(range);
    for (AbstractWeaponSettings* settings : StanceSettings())
        if (settings->aimSettings)
            settings->aimSettings->MultViewConeHeight(range);
}

void ProjectileWeapon::ApplyOwner(Character* owner, bool onSpawn) {
    AbstractWeapon::ApplyOwner(owner, onSpawn);
    if (NetworkEnviroment::IsServer() || !_laserBeamTemplate)
        return;
    // A weapon taken from the dead follows the aim of whoever has it now.
    _owner = !_isLaserVisibleLocalOnly || owner->battleLogic->isLocal ? owner : nullptr;
    // The beam is made for the first owner who may have one and kept for later owners, so the late
    // update is registered once, too. If the owner may not show it, _owner is null and
    // IsLaserBeamShown hides it.
    if (_laserBeam || !_owner)
        return;
    _laserBeam = &Engine::Instantiate(*_laserBeamTemplate, _bulletStart).GetTransform();
    _laserBeam->SetLocalPosition({});
    _laserBeam->SetLocalRotation({});
    AddEvent(EventType::OnLateUpdate);
}

// Hidden without an owner, during a reload and while another weapon is in hand. With manual
// shooting it waits for the aim to be complete; otherwise it needs a target that hasn't died or
// fallen, and it grows with the aim.
bool ProjectileWeapon::IsLaserBeamShown() const {
    if (!_owner)
        return false;
    const CharacterLogic::AimLogic::SyncData& aim = _owner->aim->sync;
    if (_owner->reload->sync.isReloading || _owner->weapon->sync.currentMainWeapon != this)
        return false;
    if (IsManualShooting())
        return aim.aimProgress >= 1;
    const auto* target = aim.aimTarget ? aim.aimTarget->GetComponent<Character>() : nullptr;
    return aim.aimTarget && aim.aimProgress > 0 && // without any length its end would be seen, as a dot
           (!target || (!target->Health()->IsDead && !(target->fallLogic && target->fallLogic->IsFell())));
}

void ProjectileWeapon::OnLateUpdateEvent() {
    if (!IsLaserBeamShown()) {
        // Hidden by its scale, so the object stays active.
        _laserBeam->SetLocalScale({});
        return;
    }
    const CharacterLogic::AimLogic& aim = *_owner->aim;
    const Vector3 start = _bulletStart->Position();
    // With manual shooting and nothing targeted, the end comes from the direction of the aim
    // instead of a target.
    const Vector3 target = IsManualShooting() && !aim.sync.aimTarget ? aim.GetManualAimTarget(*this) : aim.AimTarget();
    float length = Vector3::Distance(start, target);
    const Engine::PhysicsFilter filter{static_cast<std::uint32_t>(_laserBeamLayerMask), Engine::TriggerQuery::Ignore};
    // The beam stops at the first obstacle on its way.
    if (const auto hit = Engine::Physics::Linecast(start, target, filter))
        length = Vector3::Distance(start, hit->point);
    // Back to the direction of the barrel first, so that the limit counts from there. Without this
    // the beam would turn a little further each frame. With a limit of 10 degrees and a target 30
    // degrees aside it stays 10 degrees off the barrel.
    _laserBeam->SetLocalRotation({});
    _laserBeam->SetRotation(Engine::Quaternion::RotateTowards(
        _laserBeam->Rotation(), Engine::Quaternion::LookRotation(target - start), _laserBeamMaxAngle));
    // The length lies in the z scale and grows with the aim: 20 metres at a progress of 0.5 give
    // 10.
    _laserBeam->SetLocalScale({LaserBeamScale(), LaserBeamScale(), length * aim.sync.aimProgress});
}

void ProjectileWeapon::MakeAttack(Character* owner, GameTime time) {
    const auto* settings = static_cast<const ProjectileWeaponSettings*>(GetSettings(owner));
    // Where only a client's view of the weapon runs, nothing is decided and the show pass runs
    // alone. Elsewhere the logic comes first.
    if (!NetworkEnviroment::IsClientBehaviour(NetworkIdentity()))
        MakeShots(settings, owner, time, Pass::Logic);
    MakeShots(settings, owner, time, Pass::Show);
}

// Gives the point a bullet flies towards; MakeShots turns it into a direction. Manual shooting
// takes the cone's own direction and draws no random number.
Vector3 ProjectileWeapon::DrawTarget(const ProjectileWeaponSettings* settings, const Character* owner, float column,
                                     Engine::Random& random) const {
    const WeaponModificators& modificators = Modificators();
    if (IsManualShooting())
        return _fireCone->GetDirection(modificators.FireRangeMult(owner));
    const float accuracy = modificators.values.AccuracyMult;
    float horizontal = accuracy * (settings ? settings->FireConeHorizontalAngleMult() : 1);
    float vertical = accuracy * (settings ? settings->FireConeVerticalAngleMult() : 1);
    if (owner) {
        const float add = owner->aim->GetRandomFireAngleAdd(this);
        const BattleEntity* target = owner->aim->sync.aimTarget.Get();
        const float spread = target ? target->aimAccuracyMultiplier : 1;
        // The cone takes factors, while the owner's extra spread is an angle, so the sum is
        // divided by the cone's angle again. With an angle of 10, a factor of 0.5, 2 degrees extra
        // and a target multiplier of 1 it gives 0.7, that is 7 degrees. A cone with no angle gets
        // 0 instead of a division by zero.
        const auto widen = [&](float mult, float angle) {
            return angle > 0 ? spread * (add + mult * angle) / angle : 0;
        };
        horizontal = widen(horizontal, _fireCone->HorizontalAngle());
        vertical = widen(vertical, _fireCone->VerticalAngle());
    }
    return _fireCone->GetRandomDirection(horizontal, vertical, modificators.FireRangeMult(owner), _evenDistribution,
                                         column, random);
}

// The damage of a shot is divided among its bullets, then multiplied, and the fixed bonus goes to
// each bullet in full. 100 for 8 bullets, a factor of 1.2 and a bonus of 2 give 12.5, 15 and then
// 17. The fraction is dropped at the end, so many small bullets may lose more than a single large
// one.
int ProjectileWeapon::GetDamage(const ProjectileWeaponSettings* settings, const Health& health,
                                int bulletsCount) const {
    const WeaponModificators::Values& values = Modificators().values;
    return static_cast<int>(_damageSettings.GetDamage(health) / static_cast<float>(bulletsCount) *
                                (settings ? settings->bulletDamageMult : 1) * values.BulletDamageMult +
                            static_cast<float>(values.BulletDamageAdd));
}

void ProjectileWeapon::MakeShots(const ProjectileWeaponSettings* settings, Character* owner, GameTime time, Pass pass) {
    // Time and object are the same in both passes of an attack, and so is the seed. The sum is
    // unsigned, so it may wrap round without harm.
    const unsigned seed = static_cast<unsigned>(time.InMilliseconds()) +
                          static_cast<unsigned>(NetworkIdentity()->objectId) +
                          (NetworkEnviroment::IsOffline() ? static_cast<unsigned>(_randomSeed) : 0u);
    // The order of draws is part of the result: the count first, then the directions. A draw from
    // this generator in one pass alone would make the passes drift apart, which is why looks and
    // sounds have to use another one.
    Engine::Random random(seed);
    const int count = random.Range(_minBulletsPerShotCount, _maxBulletsPerShotCount);
    const Engine::PhysicsFilter filter{
        static_cast<std::uint32_t>(BattleSettings::Instance().projectileWeaponRaycastLayer),
        Engine::TriggerQuery::Ignore};
    int hitIndex = 0;
    for (int i = 1; i <= count; ++i) {
        // Spreads the bullets over the width without touching its edges: three get 0.25, 0.5 and
        // 0.75. DrawTarget hands it to the cone, together with the choice of an even distribution.
        const float column = static_cast<float>(i) / static_cast<float>(count + 1);
        _bulletFinalPosition = DrawTarget(settings, owner, column, random);
        const Vector3 origin = _fireCone->WorldPosition();
        const Vector3 direction = (_bulletFinalPosition - origin).Normalized();
        // For a bullet that hits nothing, the explosion faces back to where it came from.
        Vector3 normal = -direction;
        if (const auto hit = Raycast(owner, origin, direction, _fireCone->Height(), filter)) {
            ColliderMaterial* material = ColliderExtensions::GetMaterial(hit->collider);
            // Without an owner nobody is hurt, though the ray still ends at what it hits.
            if (material && pass == Pass::Logic && owner && material->CanReceivesDamageFrom(owner, DamageType())) {
                const int damage = GetDamage(settings, *material->Health(), count);
                const ImpactDealer dealer{owner, DamageType()};
                // HandleBulletReflection is asked first and gets the damage; if it declines,
                // IsBulletReflected may still throw the bullet back. A bullet thrown back takes no
                // health here and brings no buffs.
                if (material->HandleBulletReflection(*hit, damage, dealer) ||
                    material->IsBulletReflected(owner, DamageType())) {
                    ThrowBack(*material, *hit, direction);
                } else {
                    material->HandleBulletHitDamage(origin, damage, dealer);
                    if (material->character)
                        ApplyBuffs(*material->character, *owner);
                }
            }
            // hitIndex counts the bodies hit in this shot. With a limit of 3 the first three get
            // true and the rest false, but the push is passed on for all of them.
            if (material && pass == Pass::Show)
                material->HandleBulletHitForce(*hit, this, direction * _bulletHitForceImpact, owner,
                                               hitIndex++ < _maxBulletHitsCount);
            // A bare character controller without a material doesn't count as a surface: the
            // bullet's end stays at the drawn target.
            if (material || !dynamic_cast<const Engine::CharacterController*>(hit->collider)) {
                _bulletFinalPosition = hit->point;
                normal = hit->normal;
            }
        }
        if (pass == Pass::Show && !NetworkEnviroment::IsServer()) {
            if (AreBulletsShown())
                ShowBulletTrail(owner);
            BattleSounds::PlayWhizz(owner, _bulletStart->Position(), _bulletFinalPosition);
        }
        // Belongs to the logic pass, so that a bullet explodes once although the passes are two.
        // Clients get the explosion through its own trigger.
        if (pass == Pass::Logic && _bulletExplodable)
            _bulletExplodable->Explode(_bulletFinalPosition, normal, owner);
    }
}

// It hurts nobody any more; who threw it back shows its way.
void ProjectileWeapon::ThrowBack(const ColliderMaterial& material, const Engine::RaycastHit& hit,
                                 const Vector3& direction) {
    // Mirrors the flight at the surface, with a normal of length 1. Direction (1, -1, 0) on normal
    // (0, 1, 0) has a dot product of -1 and becomes (1, 1, 0).
    const Vector3 mirrored = direction - hit.normal * (2 * Vector3::Dot(direction, hit.normal));
    const float spread = material.GetBulletReflectAngle();
    // Looks has its own numbers, so the seeded ones of MakeShots go on undisturbed.
    Engine::Random& random = Engine::Random::Looks();
    const auto turn = Engine::Quaternion::Euler(random.Range(-spread, spread), random.Range(-spread, spread), 0);
    // The new way starts at the hit and is as long as the cone of fire, scaled by the material.
    material.character->incomingLogic->HandleBulletReflection(
        hit.point, hit.point + turn * mirrored * (_fireCone->Height() * material.GetBulletReflectRangeMult()), this);
}

// Those of the weapon, and those that its owner's bullets carry.
void ProjectileWeapon::ApplyBuffs(Character& target, Character& owner) const {
    // Some characters take no buffs at all.
    if (!target.buffLogic)
        return;
    const auto apply = [&](const std::vector<Data::BuffId>& buffs) {
        for (const Data::BuffId id : buffs) {
            const BuffsLogic::Upgrades* upgrades = _buffUpgrades.Get(id);
            // Ids without a valid value are passed over, and a buff without upgrades is applied
            // with an empty set.
            if (id.IsValidValue())
                target.buffLogic->ApplyBuff(id, {&owner, DamageType()}, upgrades ? *upgrades : BuffsLogic::Upgrades());
        }
    };
    apply(_weaponBuffs);
    if (owner.modificators)
        apply(owner.modificators->bulletBuffs);
}

void ProjectileWeapon::ShowBulletTrail(const Character* owner) const {
    // The local player sees his own trails if the weapon has any; otherwise he sees the common
    // ones.
    const bool isOwn = owner && owner->battleLogic->isLocal && !_localCharacterBulletTrails.empty();
    // If the trigger carries the target, a client draws the trail to the point it received and not
    // to the one it worked out itself.
    const bool isReplayed = _trigger && _trigger->SyncTargetPos() && NetworkEnviroment::IsClient();
    const Vector3& start = (_muzzleFlashRoot ? _muzzleFlashRoot : _bulletStart)->Position(); // where it is seen
    // Each trail is drawn for separately, so a bullet may leave several or none. A propability of
    // 0.3 shows when the draw is at most 0.3.
    for (const TrailTemplateSettings& trail : isOwn ? _localCharacterBulletTrails : _bulletTrails)
        if (trail.instance && trail.propability >= Engine::Random::Looks().Value())
            trail.instance->Emit(start, isReplayed ? _trigger->targetPos : _bulletFinalPosition);
}

// For trails whose ends the caller already knows. They come from the common list, whoever fired.
void ProjectileWeapon::SpawnBulletTrail(const Vector3& startPosition, const Vector3& endPosition,
                                        const Engine::Color& startColor) const {
    if (!AreBulletsShown())
        return;
    for (const TrailTemplateSettings& trail : _bulletTrails)
        if (trail.instance && trail.propability >= Engine::Random::Looks().Value())
            trail.instance->Emit(startPosition, endPosition, startColor);
}

// Bullets fly through the shooter's own team. Each friend hit moves the start just behind the hit
// point and shortens what is left: of 50 metres, a friend at 10 leaves 39.9. The first other hit
// is returned, and nothing if the range is used up. Without an owner there are no friends, so the
// first hit counts.
std::optional<Engine::RaycastHit> ProjectileWeapon::Raycast(const Character* owner, Vector3 origin,
                                                            const Vector3& direction, float maxDistance,
                                                            const Engine::PhysicsFilter& filter) {
    constexpr float behindHit = 0.1f;
    while (maxDistance > 0) {
        const auto hit = Engine::Physics::Raycast(origin, direction, maxDistance, filter);
        const ColliderMaterial* material = hit ? ColliderExtensions::GetMaterial(hit->collider) : nullptr;
        const bool isFriend = owner && material && material->character && material->character->Team() == owner->Team();
        if (!isFriend)
            return hit;
        // The small step keeps the next ray from starting on the same surface and finding it
        // again.
        const Vector3 next = hit->point + direction * behindHit;
        maxDistance -= Vector3::Distance(origin, next);
        origin = next;
    }
    return {};
}

void ProjectileWeapon::TriggerTrigger() {
    // Has to be set before the base class sends the message. After a shot with several bullets it
    // is the end of the last one.
    if (_trigger && _trigger->SyncTargetPos())
        _trigger->targetPos = _bulletFinalPosition;
    AbstractWeapon::TriggerTrigger();
}

} // namespace Game
