#pragma once

#include "battle/BattleManager.h"
#include "characters/AbstractLogic.h"

#include <string>
#include <vector>

class PhysicsBasedCharacterController;

namespace Engine {
class Animator;
}

namespace Vexnet {
class NetworkIdentity;
class SyncTransformComponent;
class TriggerAnimatorComponent;
} // namespace Vexnet

namespace Game {

class BattleEntity;
class CharacterConstraint;
class Controllable;
class InjuredCharacterControllable;

namespace CharacterLogic {
class AbilityLogic;
class AimLogic;
class AnimatorLogic;
class AudioLogic;
class BattleLogic;
class BattleRoyaleCharacterLogic;
class CharacterBuffsLogic;
class CollisionLogic;
class ControllableLogic;
class ControllerLogic;
class DashLogic;
class ExplosionLogic;
class FallLogic;
class HealthLogic;
class HeroLogic;
class IKLogic;
class IncomingLogic;
class InjureLogic;
class InputLogic;
class ModificatorsLogic;
class MovementLogic;
class PassiveAbilitiesLogic;
class PickableLogic;
class ReloadLogic;
class VisualLogic;
class WeaponLogic;
} // namespace CharacterLogic

// A fighter in a battle. It has no rules of its own: it gathers its logic components, wakes and starts them in order,
// drives their updates and tells them of death and revival. A component that its scene object lacks is null.
class Character : public Utils::FastBehaviour {
    REFLECTED(Character)

public:
    Vexnet::NetworkIdentity* NetworkIdentity() const { return _networkIdentity; }
    Game::BattleEntity* BattleEntity() const { return _battleEntity; }
    TeamId Team() const;
    Engine::Animator* Animator() const { return _animator; }
    Vexnet::TriggerAnimatorComponent* TriggerAnimator() const { return _triggerAnimator; }
    PhysicsBasedCharacterController* PBController() const { return _pbController; }
    CharacterConstraint* Constraint() const { return _transformConstraint; }
    Game::Health* Health() const { return _health; }
    Vexnet::SyncTransformComponent* SyncTransform() const { return _syncTransformComponent; }

    std::string PlayerId() const;
    // It only shows what another device or a recording decides.
    bool IsClientBehaviour() const;
    // The first two steps of being dead, in which some logics still run.
    bool IsLastBreath() const;
    bool NeedFullUpdate() const { return UpdatePeriod == 0 || (UpdateTick + UpdateOffset) % UpdatePeriod == 0; }
    int DeathUpdateTick() const { return _deathUpdateTick; }

    // Which it operates, or gets into or out of; null when there is none.
    Game::Controllable* CurrentControllable() const;
    // The same, but only once it is inside.
    Game::Controllable* InsideControllable() const;
    bool CanEnterControlable() const;

    // From now on it is injured instead of dead.
    void AddInjureLogic(const InjuredCharacterControllable* controllableTemplate,
                        const Engine::SceneObject* reviveVisualTemplate);
    // From now on it carries what it finds in a battle royale.
    void AddBattleRoyaleLogic();
    // It runs after the others. Null when the character has such a logic already.
    template <class T>
    T* AddLogic() {
        return static_cast<T*>(AddLogic(T::StaticType));
    }
    // Once: what would fell it gives it a second breath instead, with these buffs.
    void AddSecondBreathLogic(float healthMultiplier, float tickInterval, float healthPercentsReductionPerTick,
                              const std::vector<Data::BuffId>& buffs);

    // Shows or hides the whole character.
    void SetActive(bool isActive);

    void Awake() override;
    void OnEnable() override;
    void OnDestroy() override;
    void OnFixedUpdateEvent() override;
    void OnLateUpdateEvent() override;
    void OnAnimatorMoveEvent() override;

    BattleManager::Player* Player = nullptr; // whose avatar it is

    // In the order in which they run.
    CharacterLogic::HeroLogic* heroLogic = nullptr;
    CharacterLogic::CharacterBuffsLogic* buffLogic = nullptr;
    CharacterLogic::HealthLogic* healthRegeneration = nullptr;
    CharacterLogic::IKLogic* ik = nullptr;
    CharacterLogic::MovementLogic* movement = nullptr;
    CharacterLogic::ControllableLogic* controllable = nullptr;
    CharacterLogic::ControllerLogic* controllerLogic = nullptr;
    CharacterLogic::InputLogic* input = nullptr;
    CharacterLogic::WeaponLogic* weapon = nullptr;
    CharacterLogic::AimLogic* aim = nullptr;
    CharacterLogic::ReloadLogic* reload = nullptr;
    CharacterLogic::AbilityLogic* firstAbility = nullptr;
    CharacterLogic::AbilityLogic* secondAbility = nullptr;
    CharacterLogic::PassiveAbilitiesLogic* passiveAbilities = nullptr;
    CharacterLogic::VisualLogic* visual = nullptr;
    CharacterLogic::PickableLogic* picker = nullptr;
    CharacterLogic::AnimatorLogic* animatorLogic = nullptr;
    CharacterLogic::BattleLogic* battleLogic = nullptr;
    CharacterLogic::ModificatorsLogic* modificators = nullptr;
    CharacterLogic::AudioLogic* audioLogic = nullptr;
    CharacterLogic::InjureLogic* injureLogic = nullptr;
    CharacterLogic::BattleRoyaleCharacterLogic* battleRoyaleLogic = nullptr;
    CharacterLogic::DashLogic* dash = nullptr;
    CharacterLogic::IncomingLogic* incomingLogic = nullptr;
    CharacterLogic::FallLogic* fallLogic = nullptr;
    CharacterLogic::CollisionLogic* collisionLogic = nullptr;
    CharacterLogic::ExplosionLogic* explosionLogic = nullptr;

    // Which of its updates are full ones.
    int UpdatePeriod = 0;
    int UpdateOffset = 0;
    int UpdateTick = 0;

private:
    template <class T>
    void Gather(T*& logic);
    CharacterLogic::AbstractLogic* AddLogic(const Engine::Type& type);
    void Join(CharacterLogic::AbstractLogic& logic);
    // Once the world of the match is there. Until then the character may hold back its preparation.
    Engine::Routine StartWithWorld(bool holdsWorld);
    void StartLogics();
    void CheckReservedIds() const;
    void SubscribeToUpdates();
    void UpdateAttackTarget();
    void OnDeath(const Health::DeathInfo& info);
    void OnInjure(const Health::DeathInfo& info);
    void OnRevive();
    void OnCure();

    std::vector<CharacterLogic::AbstractLogic*> _logics;
    int _startedPasses = 0; // of the two in which the logics start
    int _freeNetworkId = 0; // the next one for what they create
    Vexnet::NetworkIdentity* _networkIdentity = nullptr;
    Game::BattleEntity* _battleEntity = nullptr;
    Engine::Animator* _animator = nullptr;
    Vexnet::TriggerAnimatorComponent* _triggerAnimator = nullptr;
    PhysicsBasedCharacterController* _pbController = nullptr;
    CharacterConstraint* _transformConstraint = nullptr;
    Game::Health* _health = nullptr;
    Vexnet::SyncTransformComponent* _syncTransformComponent = nullptr;
    int _deathUpdateTick = 0;
};

} // namespace Game
