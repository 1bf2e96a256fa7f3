#pragma once

#include "characters/AbstractLogic.h"
#include "characters/controllable/Controllable.h"
#include "engine/animation/AnimatorController.h"

#include <vector>

namespace Game {

namespace CharacterLogic {

// Gets the character into controllables and out of them. Getting in and out take time; in between, the controllable
// has the character's input.
class ControllableLogic : public AbstractLogic {
    REFLECTED(ControllableLogic)

public:
    static constexpr GameTime STAY_IN_ENTRANCE_TIMER =
        GameTime::Milliseconds(200); // for which an entrance counts after the last touch

    class SyncData {
    public:
        Game::Controllable* Controllable() const { return _controllable.Get(); }
        void SetControllable(Game::Controllable* value);
        bool HasControllable() const { return _hasControllable && _controllable; }
        Data::ControllableType Type() const;

        void Fields(Vexnet::Wire& wire);
        bool IsDifferent(const SyncData& other) const;

        bool canEnter = false;
        bool isInside = false;

    private:
        Engine::Ref<Game::Controllable> _controllable;
        bool _hasControllable = false;
    };

    // Tries all entrances in which the character stands, the nearest first.
    void EnterControllable(bool ignoreUnableToEnterTimeLeft);
    void EnterControllable(ControllableEntrance& entrance, bool ignoreUnableToEnterTimeLeft) {
        TryToEnterInControllable(entrance, ignoreUnableToEnterTimeLeft);
    }
    bool TryToEnterInControllable(ControllableEntrance& entrance, bool ignoreUnableToEnterTimeLeft);
    void ExitFromControllable(bool shouldExitFast);
    // The animations tell that they are over, or the controllables that have none.
    void OnEnterFinish();
    void OnExitFinish();
    void LeaveByFall();
    void LeaveAtOnce();

    template <class T>
    bool HasEntranceToControllableOfType() const {
        for (const Available& available : _availableEntrances)
            if (available.entrance && dynamic_cast<T*>(available.entrance->Controllable()))
                return true;
        return false;
    }
    // On the host also one that he only holds on to.
    Controllable* OperatedControllable() const { return sync.isInside ? sync.Controllable() : nullptr; }
    bool IsLeaving() const { return _isLeaving; }
    float UnableToEnterTimeLeft() const { return _unableToEnterTimeLeft; }
    Controllable* PreviousControllable() const { return _previousControllable.Get(); }

    void OnAwake(Character& character) override;
    void OnDeath(const Health::DeathInfo& info) override;
    void OnInjure(const Health::DeathInfo& info) override;
    void OnRevive() override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override;
    void OnTriggerStayEvent(Engine::Collider& other) override;

    SyncData sync;
    Engine::Ref<Controllable> LastUsedControllable;
    Engine::Event<> OnExitFromControllable;

private:
    struct Available {
        Engine::Ref<ControllableEntrance> entrance;
        GameTime until;
    };

    bool IsHoldingOn() const { return OperatedControllable() && !sync.HasControllable(); }
    void EnterToControllable(Controllable* controllable, ControllableEntrance& entrance);
    void ShowInControllable(Controllable* controllable);
    Engine::Routine RememberForAMoment(Engine::Ref<Controllable> left);

    float _unableToEnterAfterExitTime = 2; // seconds
    float _unableToEnterTimeLeft = 0;
    std::vector<Available> _availableEntrances;
    Engine::Ref<Controllable> _previousControllable;
    Engine::Ref<Controllable> _shownControllable; // on devices that only show the match
    bool _isEntering = false;
    bool _isLeaving = false;
};

} // namespace CharacterLogic

class SyncCharacterControllableComponent
    : public LogicSyncComponent<SyncCharacterControllableComponent, CharacterLogic::ControllableLogic::SyncData,
                                CharacterLogic::ControllableLogic> {
    REFLECTED(SyncCharacterControllableComponent)

public:
    static int Number();
    CharacterLogic::ControllableLogic::SyncData& Record() const { return _syncable->sync; }
};

// On the states in which a character gets in and out.
class MountFinishTrigger : public Engine::StateMachineBehaviour {
    REFLECTED(MountFinishTrigger)

public:
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
};

class UnmountFinishTrigger : public Engine::StateMachineBehaviour {
    REFLECTED(UnmountFinishTrigger)

public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;

private:
    bool _triggerOnEnter = false;
};

class OnStateEnterTriggerSetter : public Engine::StateMachineBehaviour {
    REFLECTED(OnStateEnterTriggerSetter)

public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;

private:
    std::string _triggerName;
};

} // namespace Game
