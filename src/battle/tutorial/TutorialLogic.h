#pragma once

#include "battle/rules/AbstractPvPGameLogic.h"
#include "battle/tutorial/TutorialState.h"
#include "core/assets/AssetReferenceWrapper.h"

#include <optional>

namespace Engine {
class Animator;
class Renderer;
} // namespace Engine

namespace Vexnet {
class Director;
}

namespace Game {

class Explodable;
class ITutorialUI;
class TutorialBarrier;
class TutorialTriggerZone;

// The script of the tutorial: what the player is told in each step, and what he must do to come to the next one.
class TutorialLogic : public Engine::Component {
    REFLECTED(TutorialLogic)

public:
    // Gives those who fell their clothes, which nobody needs in another match.
    class CorpseTextureLoader {
    public:
        REFLECTED_RECORD(CorpseTextureLoader)

        void Load(const TutorialLogic& context);

    private:
        Engine::AssetReference _corpseTexture;
        std::vector<Engine::Renderer*> _corpses;
        std::shared_ptr<Addressables::AssetReferenceWrapper> _assetReferenceWrapper;
    };

    // Shows where it goes on from one step to another.
    struct WayTip {
        REFLECTED_RECORD(WayTip)

        TutorialState from = TutorialState::None;
        TutorialState to = TutorialState::None;
        Engine::SceneObject* tip = nullptr;
    };

    TutorialLogic();
    ~TutorialLogic() override;

    // The current match's; null in every other one.
    static TutorialLogic* Current();

    TutorialState State() const { return _state; }
    Data::ControllableType CarDriverSeatType() const { return _carDriverSeatType; }
    Data::ControllableType MachineGunType() const { return _machineGunType; }

    // Who shows the tips, as long as he can.
    void SetUI(ITutorialUI* ui) { _ui = ui; }
    // The battle begins.
    void Init();
    // Once a frame, with what the player wants, whom it may turn. Nothing goes on while nobody can show the tips.
    void UpdateTutorial(PlayerInput& input);
    // Before the lesson about it, the player could waste it.
    bool CanUseAbility() const {
        return _state == TutorialState::ThrowGrenade || _state == TutorialState::KillAllByGrenade;
    }

    // The mark in the level to which the player goes next; null where he has to do something else.
    const Engine::SceneObject* NextTip() const;

    void Awake() override;
    void Start() override;

    // Set by what the player does, read by the steps that ask for it.
    bool IsInCar = false;
    bool IsExitPressed = false;
    bool IsGrenadeThrown = false;
    bool IsInMachineGun = false;
    bool IsMachineGunFiring = false;

private:
    void SetState(TutorialState value);
    void UpdateState(PlayerInput& input, ITutorialUI& ui);
    void TeachToMove(const PlayerInput& input, ITutorialUI& ui);
    void TeachToTurn(ITutorialUI& ui);
    void TeachToDrive(ITutorialUI& ui);
    void TeachToLeaveCar(ITutorialUI& ui);
    void TeachToThrow(PlayerInput& input, ITutorialUI& ui);
    void TeachToFireMachineGun(ITutorialUI& ui);
    void Win(ITutorialUI& ui);
    void UpdateScenery();
    Engine::Routine Explode(Explodable* explodable, float delay) const;
    Engine::Routine KillMachineGunTargets() const;

    TutorialState _state = TutorialState::Start;
    ITutorialUI* _ui = nullptr;
    std::vector<CorpseTextureLoader> _tutorialCorpses;

    // Each step's places, in the order in which the player comes there. Delays in seconds.
    Vexnet::Director* _bumerCutScene = nullptr;
    float _bumerCutSceneDelay = -3;
    Engine::SceneObject* _wayTip = nullptr; // until the player is there
    std::vector<WayTip> _wayTips;
    TutorialTriggerZone* _freeControlsZone = nullptr;
    TutorialTriggerZone* _freeControlsHideTipZone = nullptr;
    TutorialBarrier* _freeControlsBarrier = nullptr;
    TutorialTriggerZone* _runAndKillZone = nullptr;
    Engine::SceneObject* _firstExplosionEffect = nullptr;
    Explodable* _firstExplodable = nullptr;
    float _firstExplodableDelay = 0;
    TutorialTriggerZone* _firstExplosionZone = nullptr;
    TutorialTriggerZone* _runToCarZone = nullptr;
    TutorialBarrier* _runToCarBarrier = nullptr;
    Engine::SceneObject* _runToCarCollider = nullptr;
    TutorialTriggerZone* _coyotaCutSceneZone = nullptr;
    Vexnet::Director* _coyotaCutScene = nullptr;
    float _coyotaCutSceneDelay = 0;
    Data::ControllableType _carDriverSeatType;
    TutorialTriggerZone* _driveForwardZone = nullptr;
    TutorialBarrier* _driveForwardBarrier = nullptr;
    TutorialTriggerZone* _exitCarZone = nullptr;
    TutorialBarrier* _exitCarBarrier = nullptr;
    TutorialTriggerZone* _throwGrenadeZone = nullptr;
    std::vector<Character*> _grenadeTargets;
    TutorialBarrier* _successGrenadeThrowBarrier = nullptr;
    Engine::SceneObject* _grenadeTargetTip = nullptr;
    Engine::Animator* _secondExplosionAnimator = nullptr;
    Explodable* _secondExplodable = nullptr;
    float _secondExplodableDelay = 0;
    TutorialTriggerZone* _secondExplosionZone = nullptr;
    Health* _deadCoyotaHealth = nullptr; // a wreck from the start
    Data::ControllableType _machineGunType;
    TutorialTriggerZone* _runToMachineGunZone = nullptr;
    TutorialBarrier* _runToMachineGunBarrier = nullptr;
    Engine::SceneObject* _machineGunTip = nullptr;
    std::vector<Character*> _machineGunTargets;
    Engine::SceneObject* _machineGunTargetTip = nullptr;
    int _targetsHealth = 50; // of those whom a grenade or the gun is for
    Vexnet::Director* _prisonersCutScene = nullptr;
    float _bearcatKillDelay = 3;
    Health* _bearcatHealth = nullptr;
};

// The tutorial is won when its script is over, and lost by the player's death.
class TutorialGameLogic : public AbstractPvPGameLogic {
    REFLECTED(TutorialGameLogic)

public:
    int PropertyMask() const override { return 0; }
    GameTime GetRemainingTime() const override { return {}; }
    Ending GetEnding() const override { return Ending::Together; }
    Engine::Transform* GetRespawnPoint(TeamId) override { return nullptr; }
    TeamId GetWinner(const Players& players) override;
    // Nobody comes back.
    void OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) override;

private:
    bool _isLost = false;
    std::optional<GameTime> _tutorialFinishTime;
};

} // namespace Game
