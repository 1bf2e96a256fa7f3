#pragma once

#include "characters/Health.h"
#include "characters/controllable/Controllable.h"
#include "core/audio/AudioManager.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"

namespace Engine {
class LineRenderer;
class Renderer;
class SpringJoint;
} // namespace Engine

namespace Vexnet {
class SyncIntVarComponent;
}

namespace Game {

class BattleEntity;
class TransformToBallAbility;

// A character as a ball: pushed by what he wants, it rolls over whoever is in the way.
class RollingBallControllable : public Controllable {
    REFLECTED(RollingBallControllable)

public:
    struct SyncData {
        bool IsDifferent(const SyncData& other) const;
        void Fields(Vexnet::Wire& wire);

        float scale = 0;
        Engine::Vector3 visualLocalPosition;
        Engine::Quaternion visualLocalRotation;
        float velocity = 0;
    };

    // In which the character rolls; null when it doesn't.
    static RollingBallControllable* Of(const Game::Character& character);
    // What suffers when the character is struck: the ball around it, or itself.
    static Game::Health& ArmourOf(const Game::Character& character);

    ControllableEntrance& MainEntrance() const { return *_mainEntrance; }
    Data::BuffId BuffId() const { return _buffId; }
    Engine::Rigidbody& Rigidbody() const { return *_rigidbody; }
    const Engine::Vector3& Velocity() const;

    // The parts get the ids from the first one on.
    void Initialize(int firstNetworkId, Game::Character* owner, TransformToBallAbility& ability);
    void Show();
    void Hide();
    void UpdateColor();

    int PropertyMask() const override {
        return Property::IgnoreControllableDirectionOnEnter | Property::HideContextButton |
               Property::ShowMovementStick | Property::ShowAbilityAssets | Property::CanCharacterDieFromCollision |
               Property::HideEmotionsHud;
    }
    void ApplyInput(const PlayerInput& input) override;
    void ApplyActionInput(const PlayerActionInput& input) override;
    bool ShouldExit() const override;
    void OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) override;
    void OnExitStarted() override;
    void OnExitFinished() override;

    void OnEnable() override;
    void OnDisable() override;
    void OnFixedUpdateEvent() override;
    void OnLateUpdateEvent() override;

    SyncData syncData;

private:
    // Rolling it is driven by forces.
    void SetRolling(bool value);
    // It grows and shrinks where its occupant stands, and only falls with him.
    void Stand();
    void Move();
    void RollVisual(const Engine::Vector3& movement);
    void UpdateSyncData();
    void SetScale(float scale);
    // Whoever is in the closed ball can't be seen.
    void ShowOccupant(bool isShown);
    Engine::Vector3 HipsOf(const Game::Character& character) const; // as the ball sees them
    Engine::Routine ShowRoutine();
    Engine::Routine HideRoutine();

    Engine::Transform* _visual = nullptr;
    Engine::Renderer* _renderer = nullptr;
    Engine::Color _normalColor = Engine::Color::White();
    float _visualAlignSpeed = 180; // degrees per second
    ControllableEntrance* _mainEntrance = nullptr;
    BattleEntity* _battleEntity = nullptr;
    ColliderMaterial* _colliderMaterial = nullptr;
    Engine::Rigidbody* _rigidbody = nullptr;
    Engine::Collider* _collider = nullptr;
    float _sphereRadius = 1;
    float _speedGain = 1500; // newtons
    float _maxSpeed = 12;
    float _dragXZ = 0.9f; // share of the speed that a step leaves
    float _downForce = 10000;
    float _useTime = 10; // seconds
    Data::BuffId _buffId;
    float _showDelay = 0.35f;
    float _showDuration = 0.25f;
    Engine::AnimationCurve _showCurve = Engine::AnimationCurve::Linear(0, 0, 1, 1);
    float _targetScale = 2;
    float _hideDelay = 0;
    float _hideDuration = 0.25f;
    Engine::AnimationCurve _hideCurve = Engine::AnimationCurve::Linear(0, 1, 1, 0);
    Utils::AudioClipPlayer* _loopSound = nullptr;
    Engine::AnimationCurve _velocityToLoopVolume = Engine::AnimationCurve::Linear(0, 0, 12, 1);
    Engine::AnimationCurve _velocityToLoopPitch = Engine::AnimationCurve::Linear(0, 0.6f, 12, 1.3f);
    float _volumeAndPitchChangeSpeed = 1; // share of the way there in each frame

    bool _isOccupantHidden = false;
    PlayerInput _lastInput;
    bool _shouldExit = false;
    Engine::Vector3 _prevPosition;
    Utils::AudioManager::Source* _loopSource = nullptr;
    TransformToBallAbility* _associatedAbility = nullptr;
    bool _isShown = false;
    float _fallSpeed = 0; // while it stands
    float _timer = 0;     // seconds as a ball
};

class SyncRollingBallControllable
    : public LogicSyncComponent<SyncRollingBallControllable, RollingBallControllable::SyncData,
                                RollingBallControllable> {
    REFLECTED(SyncRollingBallControllable)

public:
    static int Number();
    RollingBallControllable::SyncData& Record() const { return _syncable->syncData; }
    void Apply(RollingBallControllable::SyncData& from, RollingBallControllable::SyncData& to, float t);
};

// Another one can hold on to the ball and is dragged along on a tether.
class RollingBallPassengerSeat : public Controllable {
    REFLECTED(RollingBallPassengerSeat)

public:
    int PropertyMask() const override {
        return Property::IgnoreControllableDirectionOnEnter | Property::UseCharacterController |
               Property::IgnoreMountTrigger | Property::IgnoreUnmountTrigger | Property::ShowWeaponAssets |
               Property::ShowAbilityAssets | Property::CanCharacterDieFromCollision |
               Property::ShowSilhouetteBehindObstacles | Property::EmulateNoControllable;
    }
    void ApplyActionInput(const PlayerActionInput& input) override;
    bool ShouldExit() const override;
    void OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) override;
    void OnCharacterDeath() override;

    void Start() override;
    void OnUpdateEvent() override;
    void OnFixedUpdateEvent() override;

private:
    void OnExit();
    void Untie(Game::Character* character);

    RollingBallControllable* _rollingBall = nullptr;
    Engine::Vector3 _connectedAnchor{0, 1, 0}; // on the one who holds on
    float _spring = 1000;
    float _damper = 0.2f;
    float _minDistance = 3;
    float _maxDistance = 4;
    float _breakForce = 10000;
    float _breakTorque = 10000;
    Vexnet::SyncIntVarComponent* _syncCharacterHelper = nullptr; // value 0: his id, or -1
    Engine::LineRenderer* _linkFX = nullptr;                     // turns to who is held
    float _linkFXRotationSpeed = 360;                            // degrees per second
    Engine::Transform* _linkEnd = nullptr;

    bool _shouldExit = false;
    Engine::Ref<Engine::SpringJoint> _joint;
};

} // namespace Game
