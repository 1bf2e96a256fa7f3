#include "core/assets/AddressablesAnalyzer.h"

#include "core/assets/AddressablesConfig.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"

namespace Game {

namespace {

const Engine::WorldLocal<AddressablesAnalyzer> theInstance;
const Engine::WorldLocal<Engine::Event<>> reinitialized;

} // namespace

AddressablesAnalyzer::AddressablesAnalyzer() {
    if (AddressablesConfig::HasInstance())
        AddressablesConfig::Instance().onSettingsChanged.Add(this, &AddressablesAnalyzer::Initialize);
    Initialize();
}

AddressablesAnalyzer& AddressablesAnalyzer::Instance() {
    return *theInstance;
}

Engine::Event<>& AddressablesAnalyzer::onReinitialize() {
    return *reinitialized;
}

float AddressablesAnalyzer::CurrentTime() {
    return Engine::World::HasCurrent() ? static_cast<float>(Engine::Time::RealTime()) : -1;
}

AddressablesAnalyzer::LogLevel AddressablesAnalyzer::CurrentLogLevel() {
    return AddressablesConfig::HasInstance() ? AddressablesConfig::Instance().AnalyzerLogLevel() : LogLevel::None;
}

bool AddressablesAnalyzer::CurrentAccumulateLogData() {
    return AddressablesConfig::HasInstance() && AddressablesConfig::Instance().AnalyzerAccumulateLogData();
}

void AddressablesAnalyzer::Initialize() {
    _logLevel = CurrentLogLevel();
    _isAccumulating = CurrentAccumulateLogData();
    if (!_isAccumulating) {
        _assetReferenceWrappersInfo.clear();
        _accumulatedActionsByAssetReferenceWrapper.clear();
        _accumulatedActionByRequestId.clear();
    }
    onReinitialize().Raise();
}

void AddressablesAnalyzer::Print(OperationType type, const std::string& message) const {
    constexpr std::string_view format = "[ADDRESSABLES][{0}] {1}: {2}";
    if (_logLevel == LogLevel::Warning)
        Engine::Log::Warning(format, Engine::EnumName(type), CurrentTime(), message);
    else
        Engine::Log::Info(format, Engine::EnumName(type), CurrentTime(), message);
}

void AddressablesAnalyzer::RegisterAssetReferenceWrapper(std::uint64_t wrapperId,
                                                         const std::string& contextObjectInfo) {
    if (!_isAccumulating)
        return;
    _accumulatedActionsByAssetReferenceWrapper.try_emplace(wrapperId);
    _assetReferenceWrappersInfo[wrapperId] = contextObjectInfo;
}

void AddressablesAnalyzer::LogAsyncRequestIdChanged(std::uint64_t wrapperId, AsyncRequestId id) {
    if (_isAccumulating && !id.IsNone())
        _accumulatedActionsByAssetReferenceWrapper[wrapperId].push_back(id);
}

} // namespace Game
