#pragma once

#include "config/ids/Ids.h"
#include "devtools/testing/AbstractTest.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

#include <optional>

namespace Game::Testing {

using Utils::Test::ISnapshot, Utils::Test::TestResult;

// Runs while a match against bots is played, and leaves it afterwards. A match that ends earlier ends the test.
class MatchTest : public Utils::Test::AbstractTest {
    REFLECTED(MatchTest)

public:
    void InitTest(Callback onTestInited) override;

    // What it found, in a line for whoever looks on.
    virtual std::string Summary() const = 0;

protected:
    virtual void OnLevelLoaded() {}
    virtual void OnMatchStartedInit(Callback onTestInited);
    void OnShutdownTest() override;

    Data::LevelId _levelId;

private:
    Engine::Routine WaitForMatch(Callback onTestInited);

    bool _isWatchingMatch = false;
};

struct FPSRecorders {
    Engine::ProfilerRecorder drawCalls{"Draw Calls Count"}, triangles{"Triangles Count"},
        totalUsedMemory{"Total Used Memory"}, gfxUsedMemory{"Gfx Used Memory"}, textureMemory{"Texture Memory"},
        texturesCount{"Texture Count"};
};

// Measures how fast the match is drawn, and what it takes.
class FPSTest : public MatchTest {
    REFLECTED(FPSTest)

public:
    struct FPSTestSnapshot : ISnapshot {
        std::string ExportData() const override;

        int framerate = 0; // a second
        bool targetFpsReached = false;
        int drawCalls = 0;
        int triangles = 0;
        std::int64_t totalUsedMemory = 0; // bytes
        // -1 where it isn't measured.
        std::int64_t gfxUsedMemory = 0;
        int texturesCount = 0;
        std::int64_t textureUsedMemory = 0;
    };
    class FPSResultData : public TestResult {
    public:
        using TestResult::TestResult;
        std::unique_ptr<ISnapshot> GetAverageSnapshot() const override;
    };

    void InitTest(Callback onTestInited) override;
    void LogBuildStatisticValues(const ISnapshot& snapshot) const override;
    std::vector<Area> GetProfilingAreas() const override { return {Area::CPU, Area::Rendering}; }
    std::string Summary() const override;
    int TargetAverageFPS() const { return _targetAverageFPS; }

    static int GetFps();

protected:
    std::unique_ptr<TestResult> CreateResult() const override;
    std::unique_ptr<ISnapshot> GenerateSnapshot() const override;

private:
    int _targetAverageFPS = 55;
    std::optional<FPSRecorders> _recorders; // from its start on
};

// Flies along a path, over and over, looking down.
class FlyingCamera : public Engine::Component {
    REFLECTED(FlyingCamera)

public:
    void RestartPath(std::vector<Engine::Vector3> spotsToCheck);
    void Update() override;

private:
    void LookAlong(const Engine::Vector3& direction);

    float _speed = 5;                           // metres per second
    float _viewAngle = 45;                      // degrees downwards
    float _changePointDistanceThreshold = 0.1f; // metres
    std::size_t _currentPoint = 0;              // to which it flies
    std::vector<Engine::Vector3> _spotsToCheck;
};

// Measures a standing battle along the same path each time, without the interface.
class FlyingCameraTest : public FPSTest {
    REFLECTED(FlyingCameraTest)

protected:
    void OnLevelLoaded() override;
    void OnMatchStartedInit(Callback onTestInited) override;
    void OnShutdownTest() override;

private:
    static void SetActiveUI(bool active);
    static void SetActiveBattleObjects(bool active);

    std::vector<Engine::Vector3> _spotsToCheck; // in the world
    FlyingCamera* _flyingCameraTemplate = nullptr;
    std::vector<Engine::SceneObject*> _additionalLogicTemplates; // stand beside the camera
};

} // namespace Game::Testing
