/*
 * Holds the time limits of a battle session, the address used without a meta server and the
 * thresholds for telling bots from players. Most values are plain public fields, each starting at
 * the default written beside it. Two getters choose between the loading times of a battle royale
 * and those of the other matches, so that callers needn't know which pair applies.
 */
#pragma once

#include "core/frame/ConfigSingleton.h"
#include "meta/MatchType.h"

#include <string>

namespace Game {

// How long a battle session waits for what, in seconds, and where a battle server without the meta server is.
class GameServerConfig : public Utils::ConfigSingleton<GameServerConfig> {
    // Goes with the field list in the source file, which has to name the fields declared here.
    REFLECTED(GameServerConfig)

public:
    // Read by battle servers.
    struct FairPlayDetectionSettings {
        REFLECTED_RECORD(FairPlayDetectionSettings)
        int minRequiredPlaytimePercentsAsBot = 0;
        int botReconnectsTreshold = 0;
        int movementDistanceTreshold = 0;
        // In milliseconds, as its suffix says, unlike the durations of the class itself, which are
        // in seconds.
        int minimumGameDurationTresholdMS = 0;
    };

    // Just BattleRoyale has its own value, 18 by default; every other match type gets 15.
    float GetPlayersLoadingMinDuration(Meta::MatchType matchType) const {
        return matchType == Meta::MatchType::BattleRoyale ? gameliftWaitBattleRoyalePlayersLoadingMinDuration
                                                          : gameliftWaitPlayersLoadingMinDuration;
    }
    // Chosen by the same test as the minimum, so the two form a pair for one match type. Both
    // maxima start at 45, but they can be set apart.
    float GetPlayersLoadingMaxDuration(Meta::MatchType matchType) const {
        return matchType == Meta::MatchType::BattleRoyale ? gameliftWaitBattleRoyalePlayersLoadingMaxDuration
                                                          : gameliftWaitPlayersLoadingMaxDuration;
    }

    float gameliftWaitFirstPlayerConnectionDuration = 30;
    float gameliftWaitPlayersLoadingMinDuration = 15;
    float gameliftWaitPlayersLoadingMaxDuration = 45;
    float gameliftWaitBattleRoyalePlayersLoadingMinDuration = 18;
    float gameliftWaitBattleRoyalePlayersLoadingMaxDuration = 45;
    float gameliftGameStartCountdownDuration = 5;
    float finishedMatchDuration = 6;
    // Ten minutes; the idle limit below is an hour.
    float maximumMatchDuration = 600;
    float idleDuration = 3600;
    float sessionPreprationDuration = 60;
    float waitMatchReadyTimeout = 20;
    float connectToGameServerTimeout = 10;
    float waitMatchInfoWithoutMetaTimeout = 3;
    float waitGameResultTimeout = 10;
    float syncWorldTimeout = 15;
    float waitForOtherPlayersTimeout = 15;
    float waitGameStartCountdownTimeout = 15;
    float finishedTutorialDuration = 3;
    std::string gameServerAddressWithoutMeta = "localhost";
    int gameServerPortWithoutMeta = 8080;
    float waitOtherPlayersConnectionDurationWithoutMeta = 5;
    float waitPlayersLoadingMinDurationWithoutMeta = 10;
    float waitPlayersLoadingMaxDurationWithoutMeta = 45;
    float gameStartCountdownDurationWithoutMeta = 5;
    int overrideGameServerPortWithoutMeta = -1; // -1: none
    bool useBotPlayersDetection = true;
    FairPlayDetectionSettings fairPlayDetectionSettings;
};

} // namespace Game
