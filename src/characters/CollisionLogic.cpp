/*
 * Turns collisions into damage and knockdowns on the host. A hit is worth a cap by mass times
 * factors by speed and impulse, and what the same body did a moment ago is kept in a list that
 * lowers what it may still do; ServerUpdate drops the entries that have run out. A body that
 * strikes a fallen character is only remembered, and counts when it touches him after he stands.
 * Squeezing takes a shorter way that ignores the list.
 */
#include "characters/CollisionLogic.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/controllable/Controllable.h"
#include "engine/base/Log.h"
#include "engine/physics/Collision.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/world/Time.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <algorithm>

namespace Game::CharacterLogic {

using Vexnet::NetworkEnviroment;

REFLECT(CollisionLogic, AbstractLogic, FIELD(_partDividedCapsule, Engine::MayBeMissing), FIELD(_massDamageCurve),
        FIELD(_velocityMultCurve), FIELD(_impulseMultCurve), FIELD(_fallDurationCurve), FIELD(_damageToFall),
        FIELD(_damageWindowDuration), FIELD(_minCollisionDamage), FIELD(_printDebugLog))

namespace {

bool IsHeldInTheAir(const Engine::Rigidbody& body) {
    const RigidbodyMaterial* material = RigidbodyExtensions::GetMaterial(&body);
    return material && material->gripsCount > 0;
}

} // namespace

void CollisionLogic::OnStart(int&) {
    // Without these subscriptions no collision reaches the logic, so only the host decides on
    // damage.
    if (!NetworkEnviroment::IsHost())
        return;
    AddEvent(EventType::OnCollisionEnter);
    AddEvent(EventType::OnCollisionStay);
}

void CollisionLogic::OnCollisionStayEvent(const Engine::Collision& collision) {
    // Lasting contact reports again and again, so only the remembered body is let through.
    // TryFallFromCollision then forgets it, which makes it count once.
    if (_pusher && collision.rigidbody == _pusher && !_c->fallLogic->IsFell())
        TryFallFromCollision(collision);
}

void CollisionLogic::ServerUpdate(bool) {
    const GameTime now = NetworkEnviroment::Now();
    // The stored time is when the entry ends: with a window of 0.2 s, a hit at second 10 goes at
    // the first update after 10.2.
    std::erase_if(_damages, [&](const DamageRB& damage) { return damage.timing < now; });
}

void CollisionLogic::TryFallFromCollision(const Engine::Collision& collision) {
    const Engine::Rigidbody* body = collision.rigidbody;
    if (!body ||
        (_partDividedCapsule && _partDividedCapsule->CalculatePart(collision) == PartDividedCapsule::Part::Bottom))
        return;
    // While he lies, the body becomes the pusher and the next check ends the call. Once he stands,
    // the remembered body is cleared and goes on to do damage; a different body goes on too and
    // leaves the pusher as it was.
    _pusher = _c->fallLogic->IsFell() ? body : _pusher == body ? nullptr : _pusher;
    if (_pusher == body)
        return;
    ImpactDealer impact = RigidbodyExtensions::GetImpactDealer(body);
    // In a seat only what somebody throws hurts, not what flies about on the way.
    const Controllable* seat = _c->CurrentControllable();
    const bool isSeated = seat && !seat->HasProperty(Controllable::Property::UseCharacterController);
    if (isSeated && !impact.character)
        return;
    int sum = 0;
    for (const DamageRB& damage : _damages)
        sum += damage.rb == body ? damage.damage : 0;
    const float cap = _massDamageCurve.Evaluate(body->mass);
    // With a cap of 1000 and 700 already done by this body within the window, 300 is left.
    const float left = cap - static_cast<float>(sum);
    if (left <= 0)
        return;

    const ColliderMaterial* material = ColliderExtensions::GetMaterial(&collision.collider);
    // A car stops it, a body hardly does.
    const Engine::Vector3& velocity = isSeated ? collision.relativeVelocity : body->velocity;
    const float speedFactor = _velocityMultCurve.Evaluate(velocity.Magnitude());
    const float impulseFactor = _impulseMultCurve.Evaluate(collision.impulse.Magnitude());
    const bool isSwung = IsHeldInTheAir(*body);
    constexpr float shareOfSwing = 0.15f; // or whoever never threw it would do best
    // A cap of 1000 with factors 0.8 and 1 gives 800 for a flying body, but 120 for one that is
    // held and swung.
    const float raw = cap * speedFactor * impulseFactor * (isSwung ? shareOfSwing : 1) *
                      (material ? material->CharacterCollisionOutputDamageMult() : 1);
    // The clamp needs an upper bound that is not below zero, which the return on an empty
    // allowance ensures. It keeps the sum for one body within its cap.
    const int damage = static_cast<int>(std::clamp(raw, 0.0f, left));
    if (_printDebugLog)
        Engine::Log::Info("{0} * {1} * {2} = {3}", speedFactor, impulseFactor, cap, damage);
    // Too weak a hit leaves before it is recorded, so it uses up none of the allowance.
    if (damage < _minCollisionDamage)
        return;
    if (_printDebugLog && raw > left)
        Engine::Log::Info("{0} more than it can take now", raw - left);

    // A body that is no character is the doing of who set it moving: of a car's driver.
    Character* dealer = body->GetComponent<Character>();
    if (!dealer)
        dealer = impact.character.Get();
    // A friend is spared only by a material that says so; a body without a material hurts allies
    // too.
    if (dealer && dealer->Team() == _c->Team() && material && !material->CanCollisionDamageAllies())
        return;
    const bool knocks = material && material->ForceKnockWhenDealingDamage() && !isSwung;
    // Hits of one body add up: with the threshold at 2000, 1200 and then 900 within the window
    // knock him down at the second. Somebody seated is hurt but never felled here.
    if (!isSeated && (damage + sum > _damageToFall || knocks)) {
        const float duration = material && material->HasKnockTime()
                                   ? material->KnockTime()
                                   : _fallDurationCurve.Evaluate(static_cast<float>(damage + sum));
        // Impulse divided by the length of the step is the mean force: 50 over 0.02 s makes 2500.
        _c->fallLogic->Fall(collision.impulse / Engine::Time::FixedDeltaTime(), duration);
    }

    if (!impact.character)
        impact.character = dealer;
    const float mult = BattleManager::Instance()->GetDamageMultiplier(_c, dealer);
    _c->Health()->SetValue(_c->Health()->GetValue() - static_cast<int>(static_cast<float>(damage) * mult), impact);
    // Records the damage before the multiplier, so the cap and the knockdown threshold do not
    // depend on who dealt it.
    _damages.push_back({body, NetworkEnviroment::Now() + GameTime::Seconds(_damageWindowDuration), damage});
}

bool CollisionLogic::TryFallFromSqueeze(const Engine::Rigidbody& body) {
    // Stands in for the body's own speed, as what squeezes somebody may hardly move.
    constexpr float speedOfBlow = 8.5f;
    const ImpactDealer impact = RigidbodyExtensions::GetImpactDealer(&body);
    Character* dealer = impact.character.Get();
    if (!dealer || dealer->Team() == _c->Team() || IsHeldInTheAir(body))
        return false;
    const float damage = _massDamageCurve.Evaluate(body.mass) * _velocityMultCurve.Evaluate(speedOfBlow);
    _c->fallLogic->Fall({}, _fallDurationCurve.Evaluate(damage));
    // The fall may not have come about, so the state is asked afterwards. On false no health is
    // lost, and ElbowRoom looks for a place to slide to instead.
    if (!_c->fallLogic->IsFell())
        return false;
    const float mult = BattleManager::Instance()->GetDamageMultiplier(_c, dealer);
    _c->Health()->SetValue(_c->Health()->GetValue() - static_cast<int>(damage * mult), impact);
    return true;
}

} // namespace Game::CharacterLogic
