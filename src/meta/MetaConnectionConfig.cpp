/*
 * Makes the connection's settings known to reflection and adds a content check on those that a new
 * login depends on.
 */
#include "meta/MetaConnectionConfig.h"

#include "config/model/ContentCheck.h"

namespace Game {

REFLECT(MetaConnectionConfig::ABTestGroup, Engine::NoBase, FIELD(_connectionType), FIELD(_weight))
REFLECT(MetaConnectionConfig, Engine::ConfigAsset, FIELD(_defaultConnectionType), FIELD(_connectionTimeout),
        FIELD(_requestTimeout), FIELD(_replacementMaxPausedTimeBeforeForcedReconnect),
        FIELD(_replacementMinConnectionAttemptInterval), FIELD(_replacementReconnectRequestTimeout),
        FIELD(_replacementRequestTimeout), FIELD(_maxMessageSize, Engine::NoPatch))

namespace {

// A device keeps what it was sent, and only a login could bring it something better.
const Data::ContentCheck loginCheck(+[](const MetaConnectionConfig& config, std::string& message) {
    // Both timeouts must be at least 1 second and the interval between attempts at most 60. The
    // defaults of 10, 30 and 5 pass.
    constexpr float shortest = 1, longest = 60; // seconds
    // Set before the outcome is known, so it means something only when the result is false.
    message = "no client could log in again";
    return config.ConnectionType() == Meta::ConnectionType::Main && config.ReplacementRequestTimeout() >= shortest &&
           config.ReplacementReconnectRequestTimeout() >= shortest &&
           config.ReplacementMinConnectionAttemptInterval() <= longest;
});

} // namespace

} // namespace Game
