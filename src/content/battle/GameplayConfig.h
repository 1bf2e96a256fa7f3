#pragma once

#include "content/battle/BattleSettings.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/math/Vector.h"

namespace Game {

// The rules of all battles and those of single modes. Who needs only the former includes BattleSettings.h, as the
// latter grow.
class GameplayConfig : public Utils::ConfigSingleton<GameplayConfig>, public BattleSettings {
    REFLECTED(GameplayConfig)

public:
    using Utils::ConfigSingleton<GameplayConfig>::Instance;

    // The mode with the money case. Times are in seconds, here and below.
    class DeathmatchSettings {
    public:
        REFLECTED_RECORD(DeathmatchSettings)

        int GameDuration() const { return _gameDuration; }
        int OvertimeMaxDuration() const { return _overtimeMaxDuration; }
        float RespawnDelay() const { return _respawnDelay; }
        int KillScoreMaxValue() const { return _killScoreMaxValue; }
        int WinScoreValue() const { return _winScoreValue; }
        int ScorePerDeath() const { return _scorePerDeath; }
        int ScorePerMoneyCaseTick() const { return _scorePerMoneyCaseTick; }
        int MoneyCaseTickInterval() const { return _moneyCaseTickInterval; }
        float MoneyCaseOwnershipResetTime() const { return _moneyCaseOwnershipResetTime; }
        float DefendersTeamRespawnTimeAdjustment() const { return _defendersTeamRespawnTimeAdjustment; }
        float AttackersTeamRespawnTimeAdjustment() const { return _attackersTeamRespawnTimeAdjustment; }
        int MoneyCaseGroundedRespawnTime() const { return _moneyCaseGroundedRespawnTime; }
        const Engine::Vector3& MoneyCaseRespawnPoint() const { return _moneyCaseRespawnPoint; }
        const Engine::Vector3& MoneyCaseToParachuteOffset() const { return _moneyCaseToParachuteOffset; }
        int OvertimeMoneyCaseRespawnsAmountToFinishMatch() const {
            return _overtimeMoneyCaseRespawnsAmountToFinishMatch;
        }

    private:
        int _gameDuration = 300;
        int _overtimeMaxDuration = 300;
        float _respawnDelay = 8;
        int _killScoreMaxValue = 99;
        int _winScoreValue = 100;
        int _scorePerDeath = 2;
        int _scorePerMoneyCaseTick = 1;
        int _moneyCaseTickInterval = 6;
        float _moneyCaseOwnershipResetTime = 8;
        float _defendersTeamRespawnTimeAdjustment = 1;
        float _attackersTeamRespawnTimeAdjustment = -3;
        int _moneyCaseGroundedRespawnTime = 30;
        Engine::Vector3 _moneyCaseRespawnPoint{0, 10, 0};
        Engine::Vector3 _moneyCaseToParachuteOffset;
        int _overtimeMoneyCaseRespawnsAmountToFinishMatch = 2;
    };

    struct TeamDeathmatchSettings {
        REFLECTED_RECORD(TeamDeathmatchSettings)
        float respawnDelay = 8;
        int winScoreValue = 100;
        int scorePerDeath = 2;
        int maxOvertime = 180;
        float maxAfkDuration = 60;
        float afkKickNotificationDisplayDuration = 5;
        int priorityTargetKillMultiplier = 2;
        float priorityTargetActivationDelay = 5;
    };

    struct ControlSettings {
        REFLECTED_RECORD(ControlSettings)
        float respawnDelay = 9;
    };

    struct SinglePointControlSettings {
        REFLECTED_RECORD(SinglePointControlSettings)
        int winScore = 100;
        float characterRespawnDelay = 9;
        bool shouldPointsBeActiveOnGameStart = false;
        int pointsPerPointCapture = 1;
    };

    DeathmatchSettings deathmatchSettings;
    TeamDeathmatchSettings teamDeathmatchSettings;
    ControlSettings controlSettings;
    SinglePointControlSettings singlePointControlSettings;
};

} // namespace Game
