#pragma once

#include "battle/BattleManagerModule.h"
#include "battle/rules/DeathmatchGameLogic.h"

namespace Game {

// Over New Year a team scores once, when it has held the money case long enough. The case then vanishes for a while.
class DeathmatchNY2022GameLogic : public DeathmatchGameLogic {
    REFLECTED(DeathmatchNY2022GameLogic)

public:
    struct EventSettings {
        REFLECTED_RECORD(EventSettings)

        // Seconds.
        int gameDuration = 0;
        int overtimeLimit = 0;
        int winScoreValue = 0;
        float moneyCaseOwnageTime = 0;           // after which the team scores
        float moneyCasePickupMinRespawnTime = 0; // that a new carrier has to hold it at least
        float moneyCaseGroundRespawnTime = 0;    // after which a case that nobody takes comes anew
        float moneyCaseScoredRespawnDelay = 0;   // until it is back
        int moneyCaseTickScore = 0;
        int scorePerDeath = 0;
        int killScoreMaxValue = 0; // more points don't come from kills
    };

    // Takes over from the level's own rules, on all devices.
    void ReplaceDefaultLogic(const DeathmatchGameLogic& logic, const EventSettings& settings);
    // On all devices.
    int MoneyCaseToScoreSecondsLeft() const;
    MoneyCaseState CurrentMoneyCaseState() const;
    const EventSettings& CurrentEventSettings() const { return _eventSettings; }

    int GameDuration() const override { return _eventSettings.gameDuration; }
    int OvertimeLimit() const override { return _eventSettings.overtimeLimit; }
    TeamId GetWinner(const Players& players) override;
    int WinScore() const override { return _eventSettings.winScoreValue; }
    void UpdateDeathmatchLogic() override;
    void ProcessPlayerDeath(Player& player, const Health::DeathInfo& info) override;

protected:
    int KillScoreMaxValue() const override { return _eventSettings.killScoreMaxValue; }

private:
    void SetOwnageTimer(float seconds);
    // Whoever takes it now can't score at once.
    void LimitOwnageTimer();
    void UpdateCarried();
    void UpdateOrphaned();
    void HideMoneyCase();
    TeamId OvertimeWinner() const;

    EventSettings _eventSettings;
    // Seconds.
    float _moneyCasOwnageTimer = 0;
    float _moneyCaseOrphanedTimer = 0;
    float _moneyCaseRespawnTimer = 0;
    bool _wasPickedUp = false;
};

class NY2022DeathmatchBattleManagerModule : public GameLogicSwapBattleManagerModule {
    REFLECTED(NY2022DeathmatchBattleManagerModule)

protected:
    void SwapGameLogic(const MatchInfo& matchInfo) override;
    void AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                    const std::vector<std::any>& additionalData) override;

private:
    DeathmatchNY2022GameLogic::EventSettings _gameplaySettings;
};

} // namespace Game
