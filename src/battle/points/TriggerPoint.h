#pragma once

#include "battle/points/AbstractActivationPoint.h"
#include "engine/base/Event.h"

namespace Game {

// A point that belongs to nobody. Whoever holds it alone for long enough sets something off, and then it rests.
class TriggerPoint : public AbstractActivationPoint {
    REFLECTED(TriggerPoint)

public:
    // Progress per second.
    float CaptureBasicSpeed() const { return _captureBasicSpeed; }
    float CapturePerPlayerSpeed() const { return _capturePerPlayerSpeed; }
    float UncaptureAutoSpeed() const { return _uncaptureAutoSpeed; }
    float ActivationTime() const { return _activationTime; }

    // Everybody's while it rests.
    using AbstractActivationPoint::IsCapturedByAllies;
    bool IsCapturedByAllies(TeamId) const override { return syncData.state == State::Inactive; }

    void Awake() override;
    void OnFixedUpdateEvent() override { Step(); }

    Engine::Event<> OnActivation;

protected:
    void UpdateState() override;

private:
    float _captureBasicSpeed = 0;
    float _capturePerPlayerSpeed = 0;
    float _uncaptureAutoSpeed = 0; // while nobody is there
    float _activationTime = 0;     // seconds of rest
};

} // namespace Game
