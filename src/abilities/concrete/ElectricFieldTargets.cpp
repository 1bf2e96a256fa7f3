/*
 * Tells what a discharge can hit and what the hit does, for characters and for missiles, and keeps
 * a list of enemies near an owner. The ability finds a target through Of, asks whether it lives
 * and to which team it belongs, and calls Attack, which picks one of three reactions from the
 * configured action. The trigger works apart from that: colliders that enter and leave maintain
 * its list, and GetTarget chooses the most worthwhile entry from it. It needs its owner before the
 * first collider enters.
 */
#include "abilities/concrete/ElectricFieldTargets.h"

#include "abilities/concrete/AbilityUtils.h"
#include "abilities/concrete/ElectricFieldAbility.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/missiles/AbstractMissile.h"

#include <algorithm>

namespace Game {

using Engine::Vector3;
using Family = BuffData::Family;
using Vexnet::NetworkEnviroment;

REFLECT(ElectricFieldTarget, Engine::Component, FIELD(_action), FIELD(_showHitEffect))
REFLECT(ElectricFieldCharacterTarget, ElectricFieldTarget, FIELD(_abilityUseDetectionTime))
REFLECT(ElectricFieldMissileTarget, ElectricFieldTarget, FIELD(_needMarkTargetBuffCheck))
REFLECT(ElectricFieldTrigger, Utils::FastBehaviour, FIELD(_collider))

ElectricFieldTarget* ElectricFieldTarget::Of(const Engine::Collider& collider) {
    // A component on the collider's own object goes first. Otherwise the collider's material may
    // name a character, which leads from a part of a body to the one target of the whole
    // character.
    if (auto* target = collider.GetComponent<ElectricFieldTarget>())
        return target;
    const ColliderMaterial* material = ColliderExtensions::GetMaterial(&collider);
    return material && material->character ? material->character->GetComponent<ElectricFieldTarget>() : nullptr;
}

// The action is set per target, not by the ability. Characters leave Stop and Kill empty, so of
// the three only Stun has an effect on them.
void ElectricFieldTarget::Attack(const ElectricFieldAbility& ability) {
    if (_action == TargetAction::Stun)
        ApplyBuffs(ability.TargetBuffs(), ability.Onwer());
    else if (_action == TargetAction::Stop)
        Stop();
    else
        Kill();
}

void ElectricFieldCharacterTarget::Awake() {
    // The component may sit on a child of the character. There must be one above it, since the
    // other methods use the pointer without a check.
    _character = GetSceneObject().GetComponentInParent<Character>();
}

bool ElectricFieldCharacterTarget::IsAlive() const {
    return !_character->Health()->IsDead;
}

bool ElectricFieldCharacterTarget::IsExcited() const {
    const BuffsLogic* buffs = _character->buffLogic;
    return buffs && (buffs->HasActiveBuff(Family::Adrenaline) || buffs->HasActiveBuff(Family::Hangover));
}

// A character is worth a strike while he is excited or has just used an ability, unless the
// cooldown buff protects him. This is stricter than IsAlive, which is what the discharge itself
// goes by.
bool ElectricFieldCharacterTarget::IsValid() const {
    if (!IsAlive() || (_character->buffLogic && _character->buffLogic->HasActiveBuff(Family::ElectricFieldCooldown)))
        return false;
    // With a window of 0.1 seconds a use at 10.00 counts until just before 10.10. An empty slot,
    // or an ability that was never used, does not count.
    const auto wasJustUsed = [this](const CharacterLogic::AbilityLogic* slot) {
        const auto used = slot && slot->Ability() ? slot->Ability()->LastUseTime() : std::nullopt;
        return used && NetworkEnviroment::Now() <
                           NetworkEnviroment::TimeManager().ConvertToGameTime(*used, _abilityUseDetectionTime);
    };
    return IsExcited() || wasJustUsed(_character->firstAbility) || wasJustUsed(_character->secondAbility);
}

// This takes for granted that IsValid holds: without excitement it answers with the ability use,
// even if there was none. GetTarget therefore asks for validity first.
ElectricFieldTarget::TargetPriority ElectricFieldCharacterTarget::Priority() const {
    return IsExcited() ? TargetPriority::CharacterAdrenalineBuff : TargetPriority::CharacterAbilityUse;
}

TeamId ElectricFieldCharacterTarget::TeamId() const {
    return _character->Team();
}

int ElectricFieldCharacterTarget::NetworkId() const {
    return _character->NetworkIdentity()->objectId;
}

void ElectricFieldCharacterTarget::ApplyBuffs(const std::vector<Data::BuffId>& ids, Character* owner) {
    AbilityUtils::ApplyBuffs(_character->buffLogic, ids, {owner, DamageType::None});
}

// A character without aim targets is aimed at where this component is.
Engine::Transform& ElectricFieldCharacterTarget::GetAimTarget() const {
    const BattleEntity* entity = _character->BattleEntity();
    return entity && entity->GetAimTargetsCount(true) > 0 ? *entity->GetAimTarget(0) : GetTransform();
}

void ElectricFieldMissileTarget::Awake() {
    _missile = GetComponent<AbstractMissile>();
    // The buff logic may be absent and is checked where it is read. The missile is required.
    _buffsLogic = GetComponent<BuffsLogic>();
}

bool ElectricFieldMissileTarget::IsAlive() const {
    const Health* health = _missile->Health();
    // A missile without health counts as alive for as long as its object is active.
    return IsActiveInHierarchy() && !(health && health->IsDead);
}

bool ElectricFieldMissileTarget::IsValid() const {
    // If a mark is required, a missile without buff logic can never become valid.
    return IsAlive() && (!_needMarkTargetBuffCheck || (_buffsLogic && _buffsLogic->HasActiveBuff(Family::MarkTarget)));
}

Character* ElectricFieldMissileTarget::GetOwner() const {
    return _missile->Owner();
}

TeamId ElectricFieldMissileTarget::TeamId() const {
    // A missile without an owner has no team, and so it is neither struck by the discharge nor
    // taken into a trigger's list.
    return GetOwner() ? GetOwner()->Team() : TeamId::NONE;
}

int ElectricFieldMissileTarget::NetworkId() const {
    return _missile->NetworkIdentity()->objectId;
}

void ElectricFieldMissileTarget::Kill() {
    _missile->Destroy();
}

void ElectricFieldMissileTarget::Stop() {
    // The missile loses its speed but is not destroyed, and other forces can set it moving again.
    _missile->Rigidbody()->velocity = {};
}

void ElectricFieldMissileTarget::ApplyBuffs(const std::vector<Data::BuffId>& ids, Character* owner) {
    AbilityUtils::ApplyBuffs(_buffsLogic, ids, {owner, DamageType::None});
}

float ElectricFieldTrigger::Range() const {
    // The collider's radius is the only place where the range is kept, so the physics and
    // GetTarget cannot disagree about it.
    return _collider->Radius();
}

void ElectricFieldTrigger::SetRange(float value) {
    _collider->SetRadius(value);
}

void ElectricFieldTrigger::ApplyOwner(Character* owner, ElectricFieldAbility* ownerAbility) {
    _owner = owner;
    _ownerAbility = ownerAbility;
}

void ElectricFieldTrigger::Awake() {
    // Without these events the list stays empty on a client, and GetTarget gives null there.
    if (NetworkEnviroment::IsClientBehaviour(GetSceneObject().GetComponentInParent<Vexnet::NetworkIdentity>()))
        return;
    AddEvent(EventType::OnTriggerEnter);
    AddEvent(EventType::OnTriggerExit);
}

bool ElectricFieldTrigger::HasTarget(const ElectricFieldTarget& target) const {
    return std::ranges::find(_targets, &target, &Engine::Ref<ElectricFieldTarget>::Get) != _targets.end();
}

void ElectricFieldTrigger::RemoveTarget(const ElectricFieldTarget& target) {
    // References to targets that no longer exist are swept out along the way, since they may never
    // cause an exit event.
    std::erase_if(_targets, [&](const auto& known) { return !known || known.Get() == &target; });
}

void ElectricFieldTrigger::OnTriggerEnterEvent(Engine::Collider& other) {
    // Without an owner the entry is lost, because it is not repeated once he is set. The team is
    // checked here, so GetTarget need not ask for it. HasTarget keeps a body with several
    // colliders from being listed more than once.
    ElectricFieldTarget* target = _owner ? ElectricFieldTarget::Of(other) : nullptr;
    if (target && target->TeamId() != TeamId::NONE && target->TeamId() != _owner->Team() && !HasTarget(*target))
        _targets.emplace_back(target);
}

void ElectricFieldTrigger::OnTriggerExitEvent(Engine::Collider& other) {
    if (const ElectricFieldTarget* target = ElectricFieldTarget::Of(other))
        RemoveTarget(*target);
}

ElectricFieldTarget* ElectricFieldTrigger::GetTarget() const {
    ElectricFieldTarget* best = nullptr;
    float least = 0;
    for (const auto& known : _targets) {
        if (!known || !known->IsValid())
            continue;
        const float distance = Vector3::Distance(known->WorldPosition(), _owner->WorldPosition());
        const bool isBetter = !best || known->Priority() > best->Priority() ||
                              (known->Priority() == best->Priority() && distance < least);
        // A collider can touch the sphere while its target's position is still outside, so being
        // on the list is not enough. The check comes before the assignment, which keeps a distant
        // target of high priority from displacing one within range.
        if (distance >= Range() || !isBetter)
            continue;
        best = known.Get();
        least = distance;
    }
    return best;
}

} // namespace Game
