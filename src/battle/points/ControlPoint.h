#pragma once

#include "battle/points/AbstractActivationPoint.h"

namespace Game {

// The attackers take such a point from the defenders, who can take it back. Once the attackers have held it long enough
// without being disturbed, it is activated for good.
class ControlPoint : public AbstractActivationPoint {
    REFLECTED(ControlPoint)

public:
    // Progress per second.
    float CaptureBasicSpeed() const { return _captureBasicSpeed; }
    float CapturePerPlayerSpeed() const { return _capturePerPlayerSpeed; }
    float UncaptureAutoSpeed() const { return _uncaptureAutoSpeed; }
    float ActivationTime() const { return _activationTime; } // seconds

    using AbstractActivationPoint::IsCapturedByAllies;
    bool IsCapturedByAllies(TeamId team) const override;

protected:
    void UpdateState() override;
    static TeamId Opponent(TeamId team) { return team == TeamId::SWAT ? TeamId::GANG : TeamId::SWAT; }
    // In whose hands it is; NONE while it is neutral.
    TeamId Holder() const;
    // What those who are alone in the point add to their progress in this step, and take from the others'.
    virtual float Gain(int players) const;
    virtual float Loss(int players) const;
    virtual float AutoLoss() const;
    // The other side has it now.
    virtual void OnTaken() {}
    // The attackers have held it long enough.
    virtual void OnHeld() { syncData.state = State::Activated; }
    // For those who are there in a step that began with this holder.
    virtual bool CountsCaptureTime(TeamId holder) const { return true; }
    // One step of the holder's opponents taking the point over. True when they have it.
    bool UpdateTakeover();
    void GiveTo(TeamId team);

private:
    void CountCaptures(TeamId team) const;
    void CountCaptureTime() const;

    float _captureBasicSpeed = 0;
    float _capturePerPlayerSpeed = 0;
    float _uncaptureBasicSpeed = 0;
    float _uncapturePerPlayerSpeed = 0;
    float _uncaptureAutoSpeed = 0; // while nobody is there
    float _activationTime = 0;
};

} // namespace Game
