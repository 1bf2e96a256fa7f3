/*
 * Times a measuring run, collects its snapshots and writes them out. An AutoTester subscribes to
 * the kind of update that the test asks for and passes the time of each one to UpdateTest, which
 * takes snapshots at intervals and finalizes the result when the time is up or the end is forced.
 * InitTest has to come first, as it creates the result that the updates fill, and the tester
 * destroys its own object afterwards.
 */
#include "devtools/testing/AbstractTest.h"

#include "core/text/UnixTime.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/Storage.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

#include <filesystem>

namespace Utils::Test {

using Engine::Log;

REFLECT(AbstractTest, Engine::ConfigAsset, FIELD(_saveResultAsJsonFile), FIELD(_writeProfilerData),
        FIELD(_logSnapshotInTeamcity), FIELD(_amountTime), FIELD(_createCaptureTime), FIELD(_updateType))
REFLECT(AutoTester, FastBehaviour)

Engine::Json TestResult::GenerateResultData() const {
    Engine::Json data = Engine::Json::Object();
    data.Set("average", GetAverageSnapshot()->ExportData());
    for (std::size_t i = 0; i < _snapshots.size(); ++i)
        data.Set(Engine::Format("snapshot_{0}", i), _snapshots[i]->ExportData());
    return data;
}

void TestResult::FinalizeResult() {
    ProfilerUtils::DisableRecord();
    if (_testData.SaveLogFiles()) {
        const std::string text = GenerateResultData().ToText(true);
        Engine::Storage::Write(SaveLogsFilePath() + ".json", text.data(), text.size());
    }
    if (!_testData.LogSnapshotInTeamcity())
        return Log::Info("Test complete");
    _testData.LogBuildStatisticValues(*GetAverageSnapshot());
    Log::Info("Auto test with name: {0} end", _testData.name);
}

std::string TestResult::SaveLogsFilePath() const {
    // A test T started at S gets "AutoTestsLogs/T_S/T_S", to which FinalizeResult adds ".json".
    const std::string logName = _testData.name + "_" + _testData.TestStartedDateTime();
    return "AutoTestsLogs/" + logName + "/" + logName;
}

void AbstractTest::InitTest(Callback onTestInited) {
    _testTimer = _snapshotTimer = 0;
    // Set before SaveLogsFilePath is asked below, because the path contains it.
    _testStartedDateTime = TimeZoneInfoUtils::LocalTimeNow("%Y_%m_%d_%H_%M_%S");
    _forceCompleteTest = false;
    _result = CreateResult();
    if (_writeProfilerData) {
        const std::string file = Engine::Storage::Folder() + "/" + _result->SaveLogsFilePath();
        std::error_code error; // the profiler tells
        std::filesystem::create_directories(std::filesystem::path(file).parent_path(), error);
        Engine::Profiler::LogFile() = file;
        ProfilerUtils::SetActiveAreas(GetProfilingAreas());
    }
    ProfilerUtils::SetActiveProfiler(_writeProfilerData, _writeProfilerData);
    onTestInited();
}

bool AbstractTest::UpdateTest(float dt) {
    _testTimer += dt;
    _snapshotTimer += dt;
    // The timer restarts from zero and drops the excess: with an interval of 1 and updates of 0.3
    // seconds, snapshots come every 1.2 seconds. One that falls due in the last update is still
    // taken, as the end is checked afterwards.
    if (_createCaptureTime <= _snapshotTimer) {
        _result->AddSnapshot(GenerateSnapshot());
        _snapshotTimer = 0;
    }
    if (_testTimer < _amountTime && !_forceCompleteTest)
        return false;
    OnShutdownTest();
    return true;
}

void AbstractTest::OnShutdownTest() {
    _result->FinalizeResult();
}

bool AbstractTest::IsProperEventType(FastBehaviour::EventType type) {
    using enum FastBehaviour::EventType;
    return type == OnUpdate || type == OnFixedUpdate || type == OnLateUpdate;
}

bool AutoTester::LaunchTest(AbstractTest& test) {
    if (!AbstractTest::IsProperEventType(test.UpdateType())) {
        Log::Error("you try to using not proper event type in game test");
        return false;
    }
    // The callback may come many frames later. Until then _currentTest is null and ProceedTest
    // ignores the updates.
    test.InitTest([this, &test] { _currentTest = &test; });
    AddEvent(test.UpdateType());
    return true;
}

void AutoTester::ProceedTest(float dt) {
    if (!_currentTest || !_currentTest->UpdateTest(dt))
        return;
    _currentTest = nullptr;
    Engine::Destroy(&GetSceneObject());
}

} // namespace Utils::Test
