#pragma once

#include "battle/points/ControlPoint.h"
#include "engine/base/Function.h"

#include <algorithm>
#include <vector>

namespace Game {

class PointControlScoringGameLogic;

// A point that is neutral at first and then brings points to whoever holds it. A holder who is about to win has to wait
// until nobody disputes the point any more: that is the overtime.
class ScorebringerControlPoint : public ControlPoint {
    REFLECTED(ScorebringerControlPoint)

public:
    // From this time on, so much faster.
    struct Speedup {
        REFLECTED_RECORD(Speedup)
        float time = 0; // seconds
        float speedup = 1;
    };
    using OvertimeSpeedup = Speedup;
    using FirstCaptureSpeedup = Speedup;

    // The point opens only while there are some.
    int AvailablePoints() const { return _availablePoints; }

    using ControlPoint::IsCapturedByAllies;
    bool IsCapturedByAllies(TeamId team) const override { return Holder() != TeamId::NONE && team == Holder(); }

    void Awake() override;
    void OnFixedUpdateEvent() override;

    // Hears of every score.
    Engine::Function<void(TeamId, ScorebringerControlPoint&)> onPointCaptured;
    PointControlScoringGameLogic* logic = nullptr;

protected:
    void UpdateState() override;

private:
    void UpdateNeutral();
    void UpdateScore();
    void CheckOvertime();
    void Take(TeamId team);

    int _availablePoints = 75;
    float _scoreInterval = 1; // seconds, as below
    float _overtime = 3;
    float _overtimeEnableThreshold = 3;                     // so long ago the others may have left
    std::vector<OvertimeSpeedup> _speedups;                 // by the overtime's duration
    std::vector<FirstCaptureSpeedup> _firstCaptureSpeedups; // by the time as a neutral point

    float _timer = 0;
    float _overtimeTimer = 0;
    float _overtimeDurationTimer = 0;
    GameTime _lastAttackersTime; // at which they were inside
    GameTime _lastDefendersTime;
};

} // namespace Game
