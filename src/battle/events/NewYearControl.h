#pragma once

#include "battle/BattleManagerModule.h"
#include "battle/rules/ControlGameLogic.h"

namespace Game {

class ControlPointNY2022;

namespace RocketsPlatform {
class RocketPlatformNY2022;
}

// Over New Year the attackers launch a rocket each time that they have held a control point long enough, and win with
// the last one. The defenders win by the clock, to which every rocket adds, and which waits while points are fought
// for.
class ControlNY2022GameLogic : public ControlGameLogic {
    REFLECTED(ControlNY2022GameLogic)

public:
    struct EventSettings {
        REFLECTED_RECORD(EventSettings)

        ControlPointNY2022* controlPointTemplate = nullptr;
        RocketsPlatform::RocketPlatformNY2022* rocketPlatformTemplate = nullptr;
        float controlPointCaptureRestrictionCooldown = 0;
        int gameDuration = 0;
        int rocketLaunchAdditionalGameDuration = 0;
        int rocketsAmountPerPlatform = 0;
        int victoryRocketsLaunchAmount = 0;
    };

    // Takes over from the level's own rules, points and platforms, on all devices.
    void ReplaceDefaultLogic(const ControlGameLogic& logic, const EventSettings& settings);

    int TargetRocketsLaunchAmountPerPlatform() const { return _settings.rocketsAmountPerPlatform; }
    int TargetTotalRocketsLaunchAmount() const { return _settings.victoryRocketsLaunchAmount; }
    int CurrentRocketsLaunchAmount() const;
    int SecondsPerRocket() const { return _settings.rocketLaunchAdditionalGameDuration; }
    // On the point's platform.
    int GetRocketsLeft(const ControlPoint& point) const;

    int GameDuration() const override;
    int OvertimeLimit() const override { return 600; }
    bool ShouldDisplayTimerOvertimeLabel() const override;
    TeamId GetWinner(const Players& players) override;

private:
    struct EventPoint {
        ControlPointNY2022* point;
        RocketsPlatform::RocketPlatformNY2022* platform;
    };

    void ReplacePoints(const std::vector<ControlPoint*>& regularPoints);
    void ReplacePlatforms(const std::vector<ControlPoint*>& regularPoints);
    void AddExtraGameDuration();
    void MakeOtherControlPointsAvailable(ControlPointNY2022& point);
    void ProcessCapturedByAttackers(ControlPointNY2022& point);
    void ProcessCaptureTimerEnded(ControlPointNY2022& point);
    void ProcessCooldownEnded(ControlPointNY2022& point);

    EventSettings _settings;
    std::vector<EventPoint> _eventPoints;
    float _extraGameDuration = 0; // seconds that points were fought for beyond the end
};

class NY2022ControlBattleManagerModule : public GameLogicSwapBattleManagerModule {
    REFLECTED(NY2022ControlBattleManagerModule)

protected:
    void SwapGameLogic(const MatchInfo& matchInfo) override;
    void AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                    const std::vector<std::any>& additionalData) override;

private:
    ControlNY2022GameLogic::EventSettings _gameplaySettings;
};

} // namespace Game
