#pragma once

#include "core/assets/AsyncRequestId.h"
#include "engine/base/Event.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace Game {

// Hears of every step in the loading of assets. By the configuration it prints the reports, keeps them, or drops them
// before their text is made.
class AddressablesAnalyzer {
public:
    enum class LogLevel : std::int32_t { None, Log, Warning };
    enum class OperationType : std::int32_t {
        Undefined,
        ReferenceUpdateStart,
        ReferenceUpdateSuccess,
        AsyncRequestIdAssing,
        LoadingStart,
        LoadingFinished,
        LoadingFailure,
        UnloadingStart,
        UnloadingFinished,
        PendingUnloadingAdded,
        UseExistingObject,
        DelayedLoadingAdd
    };

    struct AsyncRequestIdOperationData {
        float time;
        OperationType operationType;
        std::string message;
    };

    AddressablesAnalyzer();
    static AddressablesAnalyzer& Instance();

    // The message is a function that makes the text.
    template <class Message>
    void Log(AsyncRequestId id, OperationType type, const Message& message) {
        if (_logLevel != LogLevel::None)
            Print(type, message());
        if (_isAccumulating)
            _accumulatedActionByRequestId[id].push_back({CurrentTime(), type, message()});
    }

    void RegisterAssetReferenceWrapper(std::uint64_t wrapperId, const std::string& contextObjectInfo);
    void LogAsyncRequestIdChanged(std::uint64_t wrapperId, AsyncRequestId id);

    // What was kept, by request and by wrapper. Empty unless the configuration asks for it.
    const auto& ReportsByRequest() const { return _accumulatedActionByRequestId; }
    const auto& RequestsByWrapper() const { return _accumulatedActionsByAssetReferenceWrapper; }
    const auto& Wrappers() const { return _assetReferenceWrappersInfo; }

    // What the configuration asks for; nothing while it is not loaded.
    static LogLevel CurrentLogLevel();
    static bool CurrentAccumulateLogData();
    // Real seconds since the start, or -1 where there is no clock.
    static float CurrentTime();

    // After the settings changed, also in the middle of a run.
    static Engine::Event<>& onReinitialize();

private:
    void Initialize();
    void Print(OperationType type, const std::string& message) const;

    LogLevel _logLevel = LogLevel::None;
    bool _isAccumulating = false;
    std::unordered_map<std::uint64_t, std::string> _assetReferenceWrappersInfo;
    std::unordered_map<std::uint64_t, std::vector<AsyncRequestId>> _accumulatedActionsByAssetReferenceWrapper;
    std::unordered_map<AsyncRequestId, std::vector<AsyncRequestIdOperationData>> _accumulatedActionByRequestId;
};

} // namespace Game
