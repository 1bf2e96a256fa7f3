/*
 * Gives buffs in two ways: at one moment to the characters that a selector finds, or through a
 * collider to whoever stays inside it. The first way scales the duration for each target by
 * distance, line of sight and team. It does so through a single shared upgrade that is in the list
 * of every buff and is rewritten before each application. The collider acts only on the host,
 * where it can also mark its space on the grid of the bots.
 */
#include "abilities/buffs/BuffApplicator.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "bots/Grid.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/weapon/AimLogic.h"
#include "config/ids/IdExtensions.h"
#include "engine/physics/Collider.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(BuffApplicator::BuffInfo, Engine::NoBase, FIELD(buffId), FIELD(distanceDurationMultiplier), FIELD(useSightDot),
        FIELD(damageType), FIELD(dotDurationMultiplierCurve), FIELD(allyMult))
REFLECT(BuffApplicator, Engine::NoBase, FIELD(_buffs), FIELD(_targetsSelector))
REFLECT(BuffCollider, Utils::FastBehaviour, FIELD(_buffId), FIELD(_teamFilter), FIELD(_damageType),
        FIELD(_aiGridWeight))
REFLECT(BuffFamilyWithFloat, Engine::NoBase, FIELD(family), FIELD(value))

void BuffUpgrades::Add(Data::BuffId id, const std::vector<std::unique_ptr<BuffUpgrade>>& upgrades) {
    // Makes the list even if there is nothing to add, so Get then returns an empty list instead of
    // null. Only pointers are kept: the upgrades must outlive this object.
    List& list = _upgrades[id];
    for (const auto& upgrade : upgrades)
        list.push_back(upgrade.get());
}

const BuffUpgrades::List* BuffUpgrades::Get(Data::BuffId id) const {
    const auto found = _upgrades.find(id);
    return found == _upgrades.end() ? nullptr : &found->second;
}

void BuffApplicator::InitUpgrades() {
    // The shared upgrade doubles as the mark that this has already run.
    if (_durationShare)
        return;
    _durationShare = std::make_shared<BuffUpgrade>();
    _durationShare->type = BuffUpgrade::Type::DurationMultiplier;
    _durationShare->value = 1;
    // Two entries of _buffs may name the same buff. The check keeps the share from getting into
    // their common list twice.
    for (const BuffInfo& info : _buffs)
        if (!_buffUpgrades.Get(info.buffId))
            _buffUpgrades.Add(info.buffId, *_durationShare);
}

void BuffApplicator::ApplyBuffUpgrade(Data::BuffId id, const std::vector<std::unique_ptr<BuffUpgrade>>& upgrades) {
    // Has to come first: a list that already existed would be passed over by InitUpgrades and
    // never get the duration share.
    InitUpgrades();
    for (const BuffInfo& info : _buffs)
        if (info.buffId == id)
            _buffUpgrades.Add(id, upgrades);
}

// The factors multiply: 0.5 for distance, 0.8 for sight and 0.5 for an ally leave 0.2 of the
// duration. An empty distance curve counts as 1. Without an owner nobody is an ally, while an
// owner who is among the targets counts as one.
float BuffApplicator::DurationShare(const BuffInfo& info, const Character* owner, const Character& target) const {
    const Engine::Transform* eyes = target.aim ? target.aim->PointOfView() : nullptr;
    const Engine::Transform& head = eyes ? *eyes : target.GetTransform();
    const Engine::Vector3 toOrigin = _targetsSelector->Origin() - head.Position();
    const Engine::AnimationCurve& byDistance = info.distanceDurationMultiplier;
    float share = byDistance.keys.empty() ? 1 : byDistance.Evaluate(toOrigin.Magnitude() / CastMagnitude());
    if (info.useSightDot)
        share *= info.dotDurationMultiplierCurve.Evaluate(Engine::Vector3::Dot(head.Forward(), toOrigin.Normalized()));
    if (owner && target.Team() == owner->Team())
        share *= info.allyMult * _allyMult;
    return share;
}

void BuffApplicator::FindTargetsAndApplyBuff(Character* owner) {
    InitUpgrades();
    const std::vector<Character*> targets = _targetsSelector->Select(owner);
    for (const BuffInfo& info : _buffs)
        for (Character* target : targets) {
            // A share of 0 also stands for a target that cannot hold buffs; both are skipped.
            const float share = target->buffLogic ? DurationShare(info, owner, *target) : 0;
            if (share == 0)
                continue;
            // Every list points to this one object, so the value must be set for this target and
            // buff right before ApplyBuff reads the list.
            _durationShare->value = share;
            const ImpactDealer dealer =
                info.damageType == DamageType::None ? ImpactDealer() : ImpactDealer{owner, info.damageType};
            // Get cannot return null here, because InitUpgrades made a list for each entry of
            // _buffs.
            target->buffLogic->ApplyBuff(info.buffId, dealer, *_buffUpgrades.Get(info.buffId));
        }
}

Engine::Collider* BuffCollider::Collider() const {
    return GetComponent<Engine::Collider>();
}

void BuffCollider::Awake() {
    // Clients don't subscribe to the event, so there the collider gives no buffs.
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnTriggerStay);
}

void BuffCollider::OnTriggerStayEvent(Engine::Collider& other) {
    const BattleManager* battle = BattleManager::Instance();
    if (!battle || !battle->IsGameStarted)
        return;
    // Of all buffs these are the only ones that machines feel.
    const BuffData* data = BuffIdExtensions::GetData(_buffId);
    if (data && data->family == BuffData::Family::DroneRestrictedArea) {
        if (const auto* drone = other.GetComponent<DrivenObject>(); drone && drone->BuffsLogic())
            Apply(*drone->BuffsLogic());
        // Leaves even when no drone was found, so characters never get a buff of this family from
        // here.
        return;
    }
    const auto* character = other.GetComponent<Character>();
    if (character && character->buffLogic && (_teamFilter == TeamId::NONE || character->Team() == _teamFilter))
        Apply(*character->buffLogic);
}

void BuffCollider::Apply(BuffsLogic& buffs) const {
    buffs.ApplyBuff(_buffId, {Owner, _damageType}, _buffUpgrades);
}

// Only gas with an owner weighs on the grid, so Owner must be set before the collider is enabled.
void BuffCollider::OnEnable() {
    FastBehaviour::OnEnable();
    if (AI::Grid* grid = AI::Grid::Instance();
        grid && Owner && _damageType == DamageType::GasGrenade && NetworkEnviroment::IsHost())
        grid->AddMultiplierZone(Collider(), _aiGridWeight, Owner->Team());
}

// Asks neither for the owner nor for the damage type, so a zone is removed even if these have
// changed since OnEnable. It also runs for colliders that added no zone.
void BuffCollider::OnDisable() {
    FastBehaviour::OnDisable();
    if (AI::Grid* grid = AI::Grid::Instance(); grid && NetworkEnviroment::IsHost())
        grid->RemoveMultiplierZone(Collider());
}

} // namespace Game
