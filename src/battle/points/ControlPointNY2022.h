#pragma once

#include "battle/points/ControlPoint.h"
#include "battle/points/ControlPointVisualLogic.h"
#include "engine/base/Event.h"

namespace Vexnet {
class SyncIntVarComponent;
}

namespace Game {

// The attackers can take such a point and hold it several times, with a rest in between. They are as fast as at any
// point; the defenders take it back at a speed of their own.
class ControlPointNY2022 : public ControlPoint {
    REFLECTED(ControlPointNY2022)

public:
    // In place of the level's own point, with a rest of so many seconds.
    void ApplyEventSettings(const ControlPoint& regularPoint, float captureRestrictionCooldown);
    // So many times more can it be held.
    void AddMaxCapturesAmount(int amount) { _maxCapturesAmount += amount; }
    int CurrentCaptureRestrictionCooldown() const; // whole seconds, on all devices
    bool HasCaptureRestrictionCooldown() const { return CurrentCaptureRestrictionCooldown() > 0; }

    using AbstractActivationPoint::IsCapturedByAllies;
    bool IsCapturedByAllies(TeamId team) const override;

    // Where the match is decided.
    Engine::Event<ControlPointNY2022&> onCapturedByAttackers;
    Engine::Event<ControlPointNY2022&> onCapturedByDefenders;
    Engine::Event<ControlPointNY2022&> onCaptureTimerEnded;
    Engine::Event<ControlPointNY2022&> onCaptureRestrictionCooldownEnded;

protected:
    void UpdateState() override;
    float Gain(int players) const override;
    float Loss(int players) const override;
    float AutoLoss() const override;
    void OnTaken() override;
    void OnHeld() override;
    bool CountsCaptureTime(TeamId holder) const override { return holder == TeamId::SWAT; }

private:
    void SetCooldown(float seconds);

    // Progress per second.
    float _defendersCaptureBasicSpeed = 0;
    float _defendersCapturePerPlayerSpeed = 0;
    float _attackersUncaptureBasicSpeed = 0;
    float _attackersUncapturePerPlayerSpeed = 0;
    float _defenceUncaptureAutoSpeed = 0; // while nobody is there
    Vexnet::SyncIntVarComponent* _intSync = nullptr;
    int _maxCapturesAmount = 0;

    int _currentCapturesAmount = 0;
    float _captureRestrictionCooldown = 0; // seconds
    float _currentCaptureRestrictionCooldown = 0;
};

class ControlPointNY2022VisualLogic : public ControlPointVisualLogic {
    REFLECTED(ControlPointNY2022VisualLogic)

public:
    // The letter of the level's own point.
    void GrabRequiredDefaultVisualLogicSettings(const ControlPointVisualLogic& regular);

    void OnUpdateEvent() override;

protected:
    bool IsOpen() const override;
};

} // namespace Game
