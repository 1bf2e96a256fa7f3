#include "session/GameServerConfig.h"

namespace Game {

REFLECT(GameServerConfig::FairPlayDetectionSettings, Engine::NoBase, FIELD(minRequiredPlaytimePercentsAsBot),
        FIELD(botReconnectsTreshold), FIELD(movementDistanceTreshold), FIELD(minimumGameDurationTresholdMS))
// In the order of the data patches.
REFLECT(GameServerConfig, Engine::ConfigAsset, FIELD(gameliftWaitFirstPlayerConnectionDuration),
        FIELD(gameliftWaitPlayersLoadingMinDuration), FIELD(gameliftWaitPlayersLoadingMaxDuration),
        FIELD(gameliftWaitBattleRoyalePlayersLoadingMinDuration),
        FIELD(gameliftWaitBattleRoyalePlayersLoadingMaxDuration), FIELD(gameliftGameStartCountdownDuration),
        FIELD(finishedMatchDuration), FIELD(maximumMatchDuration), FIELD(idleDuration),
        FIELD(sessionPreprationDuration), FIELD(waitMatchReadyTimeout), FIELD(connectToGameServerTimeout),
        FIELD(waitMatchInfoWithoutMetaTimeout), FIELD(waitGameResultTimeout), FIELD(syncWorldTimeout),
        FIELD(waitForOtherPlayersTimeout), FIELD(waitGameStartCountdownTimeout), FIELD(finishedTutorialDuration),
        FIELD(gameServerAddressWithoutMeta), FIELD(gameServerPortWithoutMeta),
        FIELD(waitOtherPlayersConnectionDurationWithoutMeta), FIELD(waitPlayersLoadingMinDurationWithoutMeta),
        FIELD(waitPlayersLoadingMaxDurationWithoutMeta), FIELD(gameStartCountdownDurationWithoutMeta),
        FIELD(overrideGameServerPortWithoutMeta), FIELD(useBotPlayersDetection),
        FIELD(fairPlayDetectionSettings, Engine::NoPatch))

} // namespace Game
