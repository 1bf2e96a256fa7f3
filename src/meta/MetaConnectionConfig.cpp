#include "meta/MetaConnectionConfig.h"

namespace Game {

REFLECT(MetaConnectionConfig::ABTestGroup, Engine::NoBase, FIELD(_connectionType), FIELD(_weight))
REFLECT(MetaConnectionConfig, Engine::ConfigAsset, FIELD(_defaultConnectionType), FIELD(_connectionTimeout),
        FIELD(_requestTimeout), FIELD(_replacementMaxPausedTimeBeforeForcedReconnect),
        FIELD(_replacementMinConnectionAttemptInterval), FIELD(_replacementReconnectRequestTimeout),
        FIELD(_replacementRequestTimeout), FIELD(_maxMessageSize, Engine::NoPatch))

} // namespace Game
