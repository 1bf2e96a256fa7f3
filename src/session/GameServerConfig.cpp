/*
 * Lists the fields of the battle session's config for reflection, each with the options that apply
 * to it. The nested record is described first and then appears as the type of one field of the
 * config. Names, order and options here are what the reflection sees, so a new field of the header
 * has to be listed here too.
 */
#include "session/GameServerConfig.h"

#include "engine/reflect/Needed.h"

namespace Game {

// Has no base, unlike the config below, which is an asset of its own.
REFLECT(GameServerConfig::FairPlayDetectionSettings, Engine::NoBase, FIELD(minRequiredPlaytimePercentsAsBot),
        FIELD(botReconnectsTreshold), FIELD(movementDistanceTreshold), FIELD(minimumGameDurationTresholdMS))
// In the order of the data patches.
REFLECT(GameServerConfig, Engine::ConfigAsset, FIELD(gameliftWaitFirstPlayerConnectionDuration),
        FIELD(gameliftWaitPlayersLoadingMinDuration), FIELD(gameliftWaitPlayersLoadingMaxDuration),
        FIELD(gameliftWaitBattleRoyalePlayersLoadingMinDuration),
        FIELD(gameliftWaitBattleRoyalePlayersLoadingMaxDuration), FIELD(gameliftGameStartCountdownDuration),
        FIELD(finishedMatchDuration), FIELD(maximumMatchDuration), FIELD(idleDuration),
        FIELD(sessionPreprationDuration), FIELD(waitMatchReadyTimeout, Engine::Needed),
        FIELD(connectToGameServerTimeout, Engine::Needed), FIELD(waitMatchInfoWithoutMetaTimeout),
        FIELD(waitGameResultTimeout, Engine::Needed), FIELD(syncWorldTimeout),
        FIELD(waitForOtherPlayersTimeout, Engine::Needed), FIELD(waitGameStartCountdownTimeout, Engine::Needed),
        FIELD(finishedTutorialDuration), FIELD(gameServerAddressWithoutMeta), FIELD(gameServerPortWithoutMeta),
        FIELD(waitOtherPlayersConnectionDurationWithoutMeta), FIELD(waitPlayersLoadingMinDurationWithoutMeta),
        FIELD(waitPlayersLoadingMaxDurationWithoutMeta), FIELD(gameStartCountdownDurationWithoutMeta),
        FIELD(overrideGameServerPortWithoutMeta), FIELD(useBotPlayersDetection),
        FIELD(fairPlayDetectionSettings, Engine::NoPatch))

} // namespace Game
