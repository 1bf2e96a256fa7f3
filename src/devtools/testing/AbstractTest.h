#pragma once

#include "core/frame/FastBehaviour.h"
#include "core/util/ProfilerUtils.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/base/Function.h"
#include "engine/json/Json.h"

#include <memory>
#include <string>
#include <vector>

namespace Utils::Test {

class AbstractTest;

// One measurement.
class ISnapshot {
public:
    virtual ~ISnapshot() = default;
    virtual std::string ExportData() const = 0; // JSON

    float Time = 0; // seconds since the test began
};

// What a test measured.
class TestResult {
public:
    explicit TestResult(const AbstractTest& testData) : _testData(testData) {}
    virtual ~TestResult() = default;

    virtual std::unique_ptr<ISnapshot> GetAverageSnapshot() const = 0;

    void AddSnapshot(std::unique_ptr<ISnapshot> capture) { _snapshots.push_back(std::move(capture)); }
    // The average first, then each snapshot, all as texts.
    Engine::Json GenerateResultData() const;
    void FinalizeResult();
    // Below the data folder, without an ending. A run has a folder of its own, named after its start.
    std::string SaveLogsFilePath() const;

protected:
    const AbstractTest& _testData;
    std::vector<std::unique_ptr<ISnapshot>> _snapshots;
};

// Something that is measured for a while. The asset holds its settings; an AutoTester gives it the time.
class AbstractTest : public Engine::ConfigAsset {
    REFLECTED(AbstractTest)

public:
    using Callback = Engine::Function<void()>;
    using Area = ProfilerUtils::Area;

    // Begins the test, perhaps later: it is told when its time runs.
    virtual void InitTest(Callback onTestInited);
    // True when the test has ended.
    bool UpdateTest(float dt);
    // Ends it with the next update.
    void ForceCompleteTest() { _forceCompleteTest = true; }
    // Lines for a build server, which keeps their values.
    virtual void LogBuildStatisticValues(const ISnapshot& snapshot) const = 0;
    virtual std::vector<Area> GetProfilingAreas() const { return {Area::CPU}; }

    bool SaveLogFiles() const { return _saveResultAsJsonFile; }
    bool LogSnapshotInTeamcity() const { return _logSnapshotInTeamcity; }
    FastBehaviour::EventType UpdateType() const { return _updateType; }
    float TestTimer() const { return _testTimer; }
    float AmountTime() const { return _amountTime; }
    const std::string& TestStartedDateTime() const { return _testStartedDateTime; }
    bool IsTestCompletedByForce() const { return _forceCompleteTest; }
    const TestResult* Result() const { return _result.get(); }

    // The updates that can drive a test.
    static bool IsProperEventType(FastBehaviour::EventType type);

protected:
    virtual std::unique_ptr<TestResult> CreateResult() const = 0;
    virtual std::unique_ptr<ISnapshot> GenerateSnapshot() const = 0;
    virtual void OnShutdownTest();

private:
    bool _saveResultAsJsonFile = false;
    bool _writeProfilerData = false;
    bool _logSnapshotInTeamcity = false;
    float _amountTime = 1;        // seconds
    float _createCaptureTime = 1; // seconds between snapshots
    FastBehaviour::EventType _updateType = FastBehaviour::EventType::OnUpdate;

    float _testTimer = 0;     // seconds since it began
    float _snapshotTimer = 0; // seconds since the last snapshot
    std::string _testStartedDateTime;
    bool _forceCompleteTest = false;
    std::unique_ptr<TestResult> _result;
};

// Drives one test, and goes when it has ended.
class AutoTester : public FastBehaviour {
    REFLECTED(AutoTester)

public:
    // False for a test that no update can drive.
    bool LaunchTest(AbstractTest& test);
    bool HasBegun() const { return _currentTest; }

    void OnUpdateEvent() override { ProceedTest(deltaTime); }
    void OnFixedUpdateEvent() override { ProceedTest(fixedDeltaTime); }
    void OnLateUpdateEvent() override { ProceedTest(deltaTime); }

private:
    void ProceedTest(float dt);

    AbstractTest* _currentTest = nullptr; // none until it has begun
};

} // namespace Utils::Test
