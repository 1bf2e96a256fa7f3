/*
 * Holds a character together: it finds the logics on its object, keeps them in one ordered list
 * and passes them awakening, start, updates and health events. Awake gathers them, a routine waits
 * for the network world, and StartLogics then runs two passes with a shared counter of network ids
 * before it subscribes to updates and health events. Logics may join later and are caught up with
 * the passes they missed. In the fixed step the living are updated, the newly dead get a last
 * update, and the dead are switched off.
 */
#include "characters/Character.h"
#include "characters/BattleRoyaleCharacterLogic.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/BossLogic.h"
#include "characters/CharacterConstraint.h"
#include "characters/CollisionLogic.h"
#include "characters/ControllerLogic.h"
#include "characters/EmotionsLogic.h"
#include "characters/ExplosionLogic.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/HeroLogic.h"
#include "characters/IncomingLogic.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/PickableLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/controllable/InjureLogic.h"
#include "characters/visual/AudioLogic.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/IKLogic.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game {

using CharacterLogic::AbstractLogic;
using Vexnet::NetworkEnviroment;

REFLECT(CharacterLogic::AbstractLogic, Utils::FastBehaviour)
REFLECT(Character, Utils::FastBehaviour)

template <class T>
void Character::Gather(T*& logic) {
    // A logic the object lacks leaves its pointer null and stays out of the list, so users of the
    // optional ones must check.
    logic = GetSceneObject().GetComponent<T>();
    if (logic)
        _logics.push_back(logic);
}

void Character::Awake() {
    const bool holdsWorld = NetworkEnviroment::IsActive() && NetworkEnviroment::World().IsActive();
    // Raises the countdown by one so that the world's preparation waits for this character.
    // StartWithWorld takes the one back.
    if (holdsWorld)
        NetworkEnviroment::World().SetCountdownUntilPreparation(NetworkEnviroment::World().CountdownUntilPreparation() +
                                                                1);

    Engine::SceneObject& object = GetSceneObject();
    _networkIdentity = object.GetComponent<Vexnet::NetworkIdentity>();
    _battleEntity = object.GetComponent<Game::BattleEntity>();
    _animator = object.GetComponent<Engine::Animator>();
    _triggerAnimator = object.GetComponent<Vexnet::TriggerAnimatorComponent>();
    _pbController = object.GetComponent<PhysicsBasedCharacterController>();
    _transformConstraint = object.GetComponent<CharacterConstraint>();
    _health = object.GetComponent<Game::Health>();
    _syncTransformComponent = object.GetComponent<Vexnet::SyncTransformComponent>();

    // The order counts: logics are started, updated and told of events in it. What they create takes its ids in it,
    // too, so all devices and the battle server must have the same one.
    Gather(heroLogic);
    Gather(buffLogic);
    Gather(healthRegeneration);
    Gather(ik);
    Gather(movement);
    Gather(controllable);
    Gather(controllerLogic);
    Gather(input);
    Gather(weapon);
    Gather(aim);
    Gather(reload);
    // The first component found for each place wins; a further one for the same place is neither
    // kept nor put in the list.
    for (CharacterLogic::AbilityLogic* slot : object.GetComponents<CharacterLogic::AbilityLogic>())
        if (CharacterLogic::AbilityLogic*& place = slot->IsFirstAbility() ? firstAbility : secondAbility; !place)
            place = slot;
    // Added by place and not by the order of the components, so the first ability always starts
    // and takes its ids before the second.
    for (CharacterLogic::AbilityLogic* slot : {firstAbility, secondAbility})
        if (slot)
            _logics.push_back(slot);
    Gather(passiveAbilities);
    Gather(visual);
    Gather(picker);
    Gather(animatorLogic);
    Gather(battleLogic);
    Gather(modificators);
    Gather(audioLogic);
    Gather(injureLogic);
    // No member is kept for the boss or the emotions; they are reached only through the list.
    CharacterLogic::BossLogic* boss = nullptr;
    Gather(boss);
    CharacterLogic::EmotionsLogic* emotions = nullptr;
    Gather(emotions);
    Gather(dash);
    Gather(incomingLogic);
    Gather(fallLogic);
    Gather(collisionLogic);
    Gather(explosionLogic);
    if (injureLogic)
        _health->SetBehaviour(HealthBehaviour::Injure);
    // Done after the gathering, so a logic can already find the others through the character.
    // Nothing may join during this loop: a growing list would invalidate its iterators.
    for (AbstractLogic* logic : _logics)
        logic->OnAwake(*this);

    BattleManager* battle = BattleManager::Instance();
    battle->RegisterBattleEntityToCharacterRelation(_battleEntity, this);
    // There it goes on while the character is hidden.
    battle->StartRoutine(StartWithWorld(holdsWorld));
}

Engine::Routine Character::StartWithWorld(bool holdsWorld) {
    // The character can be destroyed during the wait, so the routine asks this reference before it
    // touches any member.
    const Engine::Ref<Character> self = this;
    // Waits at least one frame even if the world is already active, which gives whoever spawned
    // the character time to set it up.
    do
        co_await Engine::NextFrame();
    while (self && (!NetworkEnviroment::IsActive() || !NetworkEnviroment::World().IsActive()));
    if (self)
        self->StartLogics();
    // Runs even if the character is gone, or its hold on the countdown would remain. It is skipped
    // if no hold was taken or the world has ended meanwhile.
    if (holdsWorld && NetworkEnviroment::IsActive() && NetworkEnviroment::World().IsActive())
        NetworkEnviroment::World().SetCountdownUntilPreparation(NetworkEnviroment::World().CountdownUntilPreparation() -
                                                                1);
}

void Character::StartLogics() {
    // With an object id of 100 the first thing a logic creates gets 101. Each logic moves the
    // counter on for the next.
    _freeNetworkId = _networkIdentity->objectId + 1;
    // Modificators may add logics on the way.
    for (std::size_t i = 0; i < _logics.size(); ++i)
        _logics[i]->OnStart(_freeNetworkId);
    // The number of finished passes tells Join how much to catch up. During the first loop it is 0
    // and the loop itself reaches the newcomer; during the second it is 1, so Join starts the
    // newcomer and the loop gives it its post start; from 2 on, Join does both.
    _startedPasses = 1;
    for (std::size_t i = 0; i < _logics.size(); ++i)
        _logics[i]->OnPostStart(_freeNetworkId);
    _startedPasses = 2;
    // Can only be checked now that both passes have taken their ids.
    CheckReservedIds();

    // Subscribing comes last, so no update or health event reaches a logic that has not been
    // started.
    SubscribeToUpdates();
    _health->onDeath.Add(this, &Character::OnDeath);
    _health->onInjure.Add(this, &Character::OnInjure);
    _health->onRevive.Add(this, &Character::OnRevive);
    _health->onCure.Add(this, &Character::OnCure);
    // Who was dead before the subscription raised no event that was heard here, so the death is
    // made up for with empty details.
    if (_health->IsDead)
        OnDeath({});
}

void Character::CheckReservedIds() const {
    // With an own id of 100 and three ids taken the counter stands at 104, and 104 - 100 - 1 = 3
    // is compared with the number reserved. Going over is only logged; the ids stay in use.
    if (_freeNetworkId - _networkIdentity->objectId - 1 > _networkIdentity->reservedIdsCount)
        Engine::Log::Error("Reserve more ids to spawn new objects!");
}

void Character::SubscribeToUpdates() {
    // Where the character is only followed, neither movement by the animator nor the fixed step
    // runs. A host that also shows the game gets both this group and the late update.
    if (!IsClientBehaviour()) {
        if (!animatorLogic->allwaysIdle)
            AddEvent(EventType::OnAnimatorMove);
        AddEvent(EventType::OnFixedUpdate);
    }
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnLateUpdate);
}

TeamId Character::Team() const {
    return _battleEntity ? _battleEntity->teamId : TeamId::NONE;
}

std::string Character::PlayerId() const {
    // The host knows the player itself; others rely on the id in the battle logic. Either may be
    // missing, and the result is then empty.
    if (NetworkEnviroment::IsHost())
        return Player ? Player->id : std::string();
    return battleLogic ? battleLogic->playerId : std::string();
}

bool Character::IsClientBehaviour() const {
    return NetworkEnviroment::IsClientBehaviour(_networkIdentity);
}

bool Character::IsLastBreath() const {
    // True in the tick of the death and in the one after it: with a death at tick 50 it holds at
    // 50 and 51, but not at 52.
    return _health->IsDead && UpdateTick - _deathUpdateTick < 2;
}

Controllable* Character::CurrentControllable() const {
    return controllable && controllable->sync.HasControllable() ? controllable->sync.Controllable() : nullptr;
}

Controllable* Character::InsideControllable() const {
    // Having a controllable is not enough: the character must also be inside, so this is null
    // while it has one but is not in it.
    return controllable && controllable->sync.isInside ? CurrentControllable() : nullptr;
}

bool Character::CanEnterControlable() const {
    // Who is only hidden has his feet free, and is seen again there. A raised shield has its own pose.
    const auto isActive = [](const AbstractAbility* ability) {
        return ability && (ability->syncData.isActive || (ability->IsActive() && ability->BlockDash()));
    };
    // The dash and both abilities must be idle, and a change of weapons must be finished. A slot
    // that is missing or empty does not stand in the way.
    return controllable && !CurrentControllable() && !isActive(dash ? dash->Ability() : nullptr) &&
           !isActive(firstAbility ? firstAbility->Ability() : nullptr) &&
           !isActive(secondAbility ? secondAbility->Ability() : nullptr) && !weapon->IsChangingWeapon();
}

void Character::AddInjureLogic(const InjuredCharacterControllable* controllableTemplate,
                               const Engine::SceneObject* reviveVisualTemplate) {
    // A character has at most one such logic, and it may have been there from the start.
    if (injureLogic)
        return;
    injureLogic = &GetSceneObject().AddComponent<CharacterLogic::InjureLogic>();
    NetworkEnviroment::World().RegisterSyncComponent(GetSceneObject().AddComponent<SyncCharacterInjureComponent>());
    _health->SetBehaviour(HealthBehaviour::Injure);
    // The templates are set before Join, because Join may start the logic at once.
    injureLogic->SetupTemplates(controllableTemplate, reviveVisualTemplate);
    Join(*injureLogic);
}

void Character::AddBattleRoyaleLogic() {
    // Keeps a repeated call from adding a second logic and a second sync component.
    if (battleRoyaleLogic)
        return;
    battleRoyaleLogic = &GetSceneObject().AddComponent<CharacterLogic::BattleRoyaleCharacterLogic>();
    NetworkEnviroment::World().RegisterSyncComponent(GetSceneObject().AddComponent<SyncBattleRoyaleCharacterLogic>());
    Join(*battleRoyaleLogic);
}

AbstractLogic* Character::AddLogic(const Engine::Type& type) {
    // Compares exact types, so a derived logic does not count as a duplicate of its base. A
    // duplicate gives null, which callers must expect.
    if (std::ranges::any_of(_logics, [&](const AbstractLogic* logic) { return &logic->GetType() == &type; }))
        return nullptr;
    // The cast is not checked: the type handed in must derive from AbstractLogic.
    auto* logic = static_cast<AbstractLogic*>(GetSceneObject().AddComponent(type));
    Join(*logic);
    return logic;
}

void Character::Join(AbstractLogic& logic) {
    _logics.push_back(&logic);
    // Called after the logic is in the list, and before any start, as for those gathered in Awake.
    logic.OnAwake(*this);
    // The others may have started long ago.
    if (_startedPasses > 0)
        logic.OnStart(_freeNetworkId);
    // A late logic takes its ids from the same counter, so the reserve has to be checked again.
    if (_startedPasses > 1) {
        logic.OnPostStart(_freeNetworkId);
        CheckReservedIds();
    }
}

void Character::AddSecondBreathLogic(float healthMultiplier, float tickInterval, float healthPercentsReductionPerTick,
                                     const std::vector<Data::BuffId>& buffs) {
    // Asked before anything is changed, so a repeated call does not give the health a second
    // breath again either.
    if (GetSceneObject().GetComponent<CharacterLogic::SecondBreathBuffsLogic>())
        return;
    _health->AddSecondBreath(healthMultiplier, tickInterval, healthPercentsReductionPerTick);
    AddLogic<CharacterLogic::SecondBreathBuffsLogic>()->Setup(buffs);
}

void Character::SetActive(bool isActive) {
    // OnEnable calls this again, so the object is switched only if its state differs. The logics
    // are told in any case.
    if (GetSceneObject().IsActiveSelf() != isActive)
        GetSceneObject().SetActive(isActive);
    for (AbstractLogic* logic : _logics)
        logic->SetActive(isActive);
}

void Character::OnEnable() {
    FastBehaviour::OnEnable();
    SetActive(true);
}

void Character::OnDestroy() {
    // His body outlives him.
    if (CharacterRagdoll* ragdoll = visual ? visual->Ragdoll() : nullptr)
        ragdoll->UpdateColliderMaterials(nullptr);
    // When the game closes, the battle may be gone before its characters.
    if (BattleManager::HasInstance())
        BattleManager::Instance()->RemoveCharacter(*this);
}

void Character::OnFixedUpdateEvent() {
    if (!BattleManager::Instance()->IsGameStarted)
        return;
    // Goes by index because an update may add a logic, which can move the list in memory.
    for (std::size_t i = 0; i < _logics.size(); ++i) {
        // Asked anew for each logic, since the update of the one before may have killed the
        // character.
        if (!_health->IsDead) {
            if (_logics[i]->Wants(AbstractLogic::OnServer))
                _logics[i]->ServerUpdate(NeedFullUpdate());
            continue;
        }
        // The inner loop goes on from where the death was noticed, so logics already updated in
        // this step are not updated twice. Those that want a last breath get a full update, and
        // then all are switched off.
        if (IsLastBreath())
            for (; i < _logics.size(); ++i)
                if (_logics[i]->IsLastBreath() && _logics[i]->Wants(AbstractLogic::OnServer))
                    _logics[i]->ServerUpdate(true);
        SetActive(false);
        break;
    }
    // Also reached after a death, so that the entity stops being a target in the same step.
    UpdateAttackTarget();
}

void Character::UpdateAttackTarget() {
    if (!_battleEntity)
        return;
    // One ability that hides the character is enough, whatever the others say.
    bool isHidden = false;
    for (const AbstractAbility* ability :
         {firstAbility ? firstAbility->Ability() : nullptr, secondAbility ? secondAbility->Ability() : nullptr,
          dash ? dash->Ability() : nullptr})
        isHidden |= ability && ability->DisableTarget();
    _battleEntity->isTarget = _health->IsCapable() && !isHidden && (!fallLogic || fallLogic->IsValidAttackTarget());
}

void Character::OnLateUpdateEvent() {
    if (!BattleManager::Instance()->IsGameStarted)
        return;
    // Stops at the first logic that finds the character dead, with no last breath as in the fixed
    // step.
    for (std::size_t i = 0; i < _logics.size() && !_health->IsDead; ++i)
        if (_logics[i]->Wants(AbstractLogic::OnClient))
            _logics[i]->ClientUpdate();
}

void Character::OnAnimatorMoveEvent() {
    // The step must match the clock that drives the animator, or speeds worked out from its
    // movement would be wrong.
    const float dt = _animator->updateMode == Engine::AnimatorUpdateMode::AnimatePhysics
                         ? Engine::Time::FixedDeltaTime()
                         : deltaTime;
    // There is no check for death or for the start of the match here; a logic that cares must ask
    // for itself.
    for (std::size_t i = 0; i < _logics.size(); ++i)
        if (_logics[i]->Wants(AbstractLogic::OnMove))
            _logics[i]->AnimatorMoveEvent(dt);
}

void Character::OnDeath(const Health::DeathInfo& info) {
    // Unlike the updates, this loop and those for the other health events hold iterators, so a
    // logic must not add another one while it handles them.
    for (AbstractLogic* logic : _logics)
        logic->OnDeath(info);
    // Starts the window of IsLastBreath, through which the next fixed step can still give the
    // logics their last update.
    _deathUpdateTick = UpdateTick;
}

void Character::OnInjure(const Health::DeathInfo& info) {
    for (AbstractLogic* logic : _logics)
        logic->OnInjure(info);
}

void Character::OnRevive() {
    // The fixed step switched the dead character off, so the host switches it on before the logics
    // hear of the revival.
    if (NetworkEnviroment::IsHost())
        SetActive(true);
    for (AbstractLogic* logic : _logics)
        logic->OnRevive();
}

void Character::OnCure() {
    for (AbstractLogic* logic : _logics)
        logic->OnCure();
}

} // namespace Game
