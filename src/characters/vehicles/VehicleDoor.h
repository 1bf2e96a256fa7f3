#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/object/Ref.h"

namespace Engine {
class HingeJoint;
}

namespace Vexnet {
class SyncTransformComponent;
}

namespace Game {

// A car's door. Its hinge opens it for who gets in or out, and locks it when it is shut. A hard blow lets it swing
// freely, a harder one tears it off.
class VehicleDoor : public Utils::FastBehaviour {
    REFLECTED(VehicleDoor)

public:
    bool IsBroken() const { return !_hinge; }
    void Open(float openedTime); // seconds
    void OnCharacterDeath() { _shouldStop = _isOpening; }

    void Awake() override;
    void OnFixedUpdateEvent() override;
    void OnLateUpdateEvent() override;
    void OnCollisionEnterEvent(const Engine::Collision& collision) override;

private:
    bool IsInAngleRange(float angle) const;
    void Move();
    void SetMotorDirection(int direction);
    float ClosedAngle() const { return _isPivotInMinLimit ? _initalMinLimit : _initalMaxLimit; }
    float OpenAngle() const { return _isPivotInMinLimit ? _initalMaxLimit : _initalMinLimit; }

    Engine::HingeJoint* _joint = nullptr;
    bool _isPivotInMinLimit = false; // where it is shut
    float _angleEpsilon = 2;         // degrees
    float _breakForce = 100000;
    bool _permanentBreak = false;

    Vexnet::SyncTransformComponent* _followed = nullptr; // on clients
    Engine::Ref<Engine::HingeJoint> _hinge;              // gone once it is torn off
    bool _isBroken = false;                              // swings until it falls shut
    float _initalMinLimit = 0;
    float _initalMaxLimit = 0;
    float _openedTime = 0;
    bool _isOpening = false;
    bool _isClosing = false;
    bool _shouldStop = false;
};

} // namespace Game
