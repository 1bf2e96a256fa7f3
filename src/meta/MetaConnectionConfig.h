#pragma once

#include "core/frame/ConfigSingleton.h"
#include "meta/ConnectionType.h"

namespace Game {

// The patience of the connection to the meta server. All times in seconds.
class MetaConnectionConfig : public Utils::ConfigSingleton<MetaConnectionConfig> {
    REFLECTED(MetaConnectionConfig)

public:
    // One choice of a test that compares kinds of connections.
    struct ABTestGroup {
        REFLECTED_RECORD(ABTestGroup)

        Meta::ConnectionType _connectionType{};
        std::int32_t _weight = 0;
    };

    // The kind that is switched on when the connection is first used.
    Meta::ConnectionType ConnectionType() const { return _defaultConnectionType; }
    float ConnectionTimeout() const { return _connectionTimeout; }
    float RequestTimeout() const { return _requestTimeout; }
    // A longer pause of the application makes the connection start anew.
    float ReplacementMaxPausedTimeBeforeForcedReconnect() const {
        return _replacementMaxPausedTimeBeforeForcedReconnect;
    }
    float ReplacementMinConnectionAttemptInterval() const { return _replacementMinConnectionAttemptInterval; }
    float ReplacementReconnectRequestTimeout() const { return _replacementReconnectRequestTimeout; }
    float ReplacementRequestTimeout() const { return _replacementRequestTimeout; }
    std::size_t MaxMessageSize() const { return _maxMessageSize; } // bytes

private:
    Meta::ConnectionType _defaultConnectionType{};
    float _connectionTimeout = 5;
    float _requestTimeout = 10;
    float _replacementMaxPausedTimeBeforeForcedReconnect = 110;
    float _replacementMinConnectionAttemptInterval = 5;
    float _replacementReconnectRequestTimeout = 30;
    float _replacementRequestTimeout = 10;
    std::uint32_t _maxMessageSize = 16 << 20;
};

} // namespace Game
