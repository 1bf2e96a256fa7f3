/*
 * Measures performance inside an offline match. MatchTest enters the match, and a routine waits
 * for the battle and then for the start of its game before the inherited clock begins to run, so
 * loading isn't part of the figures. FPSTest reads the framerate and the profiler's counters for
 * each snapshot and averages them at the end. FlyingCameraTest hooks into the same sequence to
 * hide the interface, halt the battle and send a camera along a fixed path.
 */
#include "devtools/testing/MatchTests.h"

#include "battle/BattleManager.h"
#include "battle/BattleManagerModule.h"
#include "battle/rules/AbstractGameLogic.h"
#include "characters/Character.h"
#include "characters/visual/GameCamera.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "core/frame/FramerateCounter.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/graphics/SceneView.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "session/ClientManager.h"
#include "ui/framework/UIManager.h"

namespace Game::Testing {

using Engine::Json, Engine::Log, Engine::Vector3;

REFLECT(MatchTest, Utils::Test::AbstractTest, FIELD(_levelId))
REFLECT(FPSTest, MatchTest, FIELD(_targetAverageFPS))
REFLECT(FlyingCamera, Engine::Component, FIELD(_speed), FIELD(_viewAngle), FIELD(_changePointDistanceThreshold))
REFLECT(FlyingCameraTest, FPSTest, FIELD(_spotsToCheck), FIELD(_flyingCameraTemplate), FIELD(_additionalLogicTemplates))

void MatchTest::InitTest(Callback onTestInited) {
    ClientManager& session = *ClientManager::Instance();
    session.EnterOfflineMatch(_levelId, TeamId::GANG, false);
    session.StartRoutine(WaitForMatch(std::move(onTestInited)));
}

Engine::Routine MatchTest::WaitForMatch(Callback onTestInited) {
    while (!BattleManager::Instance())
        co_await Engine::NextFrame();
    // The battle exists here but its game hasn't started, so an override can prepare the scene
    // before the clock runs.
    OnLevelLoaded();
    while (!BattleManager::Instance()->IsGameStarted)
        co_await Engine::NextFrame();
    // The handler stays registered after the run. The flag keeps a second run of the same test
    // from adding it again, which would handle each change of state twice.
    if (!std::exchange(_isWatchingMatch, true))
        ClientManager::Instance()->OnStateChanged.Add([this] {
            // Going idle counts as an early end just while time is left. Once the time is up,
            // leaving is the normal course and mustn't mark the test as forced.
            if (ClientManager::Instance()->IsIdle() && TestTimer() < AmountTime())
                ForceCompleteTest();
        });
    OnMatchStartedInit(std::move(onTestInited));
}

void MatchTest::OnMatchStartedInit(Callback onTestInited) {
    AbstractTest::InitTest(std::move(onTestInited));
}

void MatchTest::OnShutdownTest() {
    AbstractTest::OnShutdownTest();
    // Whoever left its match may be on the way into his squad's.
    if (!IsTestCompletedByForce() && !ClientManager::Instance()->IsIdle())
        ClientManager::Instance()->LeaveMatch();
}

std::string FPSTest::FPSTestSnapshot::ExportData() const {
    Json data = Json::Object();
    data.Set("framerate", framerate);
    data.Set("targetFpsReached", targetFpsReached);
    data.Set("drawCalls", drawCalls);
    data.Set("triangles", triangles);
    data.Set("totalUsedMemory", totalUsedMemory);
    data.Set("gfxUsedMemory", gfxUsedMemory);
    data.Set("texturesCount", texturesCount);
    data.Set("textureUsedMemory", textureUsedMemory);
    data.Set("Time", Time);
    return data.ToText();
}

std::unique_ptr<ISnapshot> FPSTest::FPSResultData::GetAverageSnapshot() const {
    auto average = std::make_unique<FPSTestSnapshot>();
    // Whole-number mean, cut towards zero: 59, 60 and 60 give 179 / 3 = 59. The sum has 64 bits
    // because it also adds up bytes. The signed size matters, since a counter that was -1 in every
    // snapshot has to average to -1 and not to a huge unsigned number. No snapshots give 0.
    const auto mean = [this](auto FPSTestSnapshot::* value) {
        std::int64_t sum = 0;
        for (const auto& snapshot : _snapshots)
            sum += static_cast<const FPSTestSnapshot&>(*snapshot).*value;
        return _snapshots.empty() ? 0 : sum / std::ssize(_snapshots);
    };
    average->framerate = static_cast<int>(mean(&FPSTestSnapshot::framerate));
    average->drawCalls = static_cast<int>(mean(&FPSTestSnapshot::drawCalls));
    average->triangles = static_cast<int>(mean(&FPSTestSnapshot::triangles));
    average->totalUsedMemory = mean(&FPSTestSnapshot::totalUsedMemory);
    average->gfxUsedMemory = mean(&FPSTestSnapshot::gfxUsedMemory);
    average->texturesCount = static_cast<int>(mean(&FPSTestSnapshot::texturesCount));
    average->textureUsedMemory = mean(&FPSTestSnapshot::textureUsedMemory);
    // Judged from the mean framerate, not from how many snapshots reached the target. The cast
    // holds because FPSTest passes itself to the result it creates.
    average->targetFpsReached = average->framerate >= static_cast<const FPSTest&>(_testData).TargetAverageFPS();
    return average;
}

void FPSTest::InitTest(Callback onTestInited) {
    // Has to precede the first snapshot, which dereferences the optional. A repeated run replaces
    // the recorders of the one before.
    _recorders.emplace();
    MatchTest::InitTest(std::move(onTestInited));
}

std::unique_ptr<TestResult> FPSTest::CreateResult() const {
    return std::make_unique<FPSResultData>(*this);
}

// "The Yard: 60 FPS"
std::string FPSTest::Summary() const {
    const std::unique_ptr<ISnapshot> average = Result()->GetAverageSnapshot();
    return TextsManager::GetText(LevelIdExtensions::GetData(_levelId)->name) + ": " +
           TextsManager::GetTextFormat("{0}FPS", static_cast<const FPSTestSnapshot&>(*average).framerate);
}

int FPSTest::GetFps() {
    return static_cast<int>(Utils::FramerateCounter::Instance()->FPS());
}

std::unique_ptr<ISnapshot> FPSTest::GenerateSnapshot() const {
    const auto value = [](const Engine::ProfilerRecorder& recorder) {
        return recorder.Valid() ? recorder.LastValue() : -1;
    };
    auto snapshot = std::make_unique<FPSTestSnapshot>();
    snapshot->Time = TestTimer();
    snapshot->framerate = GetFps();
    snapshot->targetFpsReached = snapshot->framerate >= _targetAverageFPS;
    snapshot->drawCalls = static_cast<int>(value(_recorders->drawCalls));
    snapshot->triangles = static_cast<int>(value(_recorders->triangles));
    snapshot->totalUsedMemory = value(_recorders->totalUsedMemory);
    snapshot->gfxUsedMemory = value(_recorders->gfxUsedMemory);
    snapshot->texturesCount = static_cast<int>(value(_recorders->texturesCount));
    snapshot->textureUsedMemory = value(_recorders->textureMemory);
    return snapshot;
}

void FPSTest::LogBuildStatisticValues(const ISnapshot& snapshot) const {
    const auto& average = static_cast<const FPSTestSnapshot&>(snapshot);
    // A counter without a value arrives as -1 and is left out. That still works after the
    // conversion to megabytes, as -1 / 1048576 remains below zero.
    const auto tell = [this](std::string_view key, const auto& value) {
        if (value >= 0) // others aren't measured
            Log::Info("##teamcity[buildStatisticValue key='{0}_{1}' value='{2}']", name, key, value);
    };
    const auto megabytes = [](std::int64_t bytes) {
        return static_cast<float>(bytes) / 1048576;
    };
    tell("framerate", GetFps());
    tell("targetFpsReached", average.targetFpsReached ? 1 : 0);
    tell("drawCalls", average.drawCalls);
    tell("triangles", average.triangles);
    tell("totalUsedMemory(MB)", megabytes(average.totalUsedMemory));
    tell("gfxUsedMemory(MB)", megabytes(average.gfxUsedMemory));
    tell("texturesCount", average.texturesCount);
    tell("textureMemoryUsage(MB)", megabytes(average.textureUsedMemory));
}

void FlyingCamera::RestartPath(std::vector<Vector3> spotsToCheck) {
    // The path is taken by value, so Update can pass the camera's own points back in to begin the
    // next round. With fewer than two points a new camera keeps _currentPoint at 0 and stands
    // still.
    _spotsToCheck = std::move(spotsToCheck);
    if (_spotsToCheck.size() < 2)
        return Log::Error("required 2 or more points");
    LookAlong(_spotsToCheck[1] - _spotsToCheck[0]);
    GetTransform().SetPosition(_spotsToCheck[0]);
    _currentPoint = 1;
}

void FlyingCamera::Update() {
    // Zero stands for no path, since point 0 is where the camera is put and the first one it flies
    // to is 1.
    if (_currentPoint == 0)
        return;
    const Vector3 way = _spotsToCheck[_currentPoint] - WorldPosition();
    GetTransform().SetPosition(WorldPosition() + way.Normalized() * (_speed * Engine::Time::DeltaTime()));
    // Compares squares to spare the root: a threshold of 0.1 metres is tested as 0.01.
    if (way.SqrMagnitude() >= _changePointDistanceThreshold * _changePointDistanceThreshold)
        return;
    // After the last point the camera jumps back to the first instead of flying there. With three
    // points the target goes 1, 2, and at 3 the path restarts.
    if (++_currentPoint == _spotsToCheck.size())
        RestartPath(std::move(_spotsToCheck));
    else
        LookAlong(_spotsToCheck[_currentPoint] - WorldPosition());
}

void FlyingCamera::LookAlong(const Vector3& direction) {
    // Just the heading follows the path. The pitch is replaced by _viewAngle, so a climbing or
    // falling stretch doesn't tilt the view.
    const Vector3 angles = Engine::Quaternion::LookRotation(direction).EulerAngles();
    GetTransform().SetRotation(Engine::Quaternion::Euler(_viewAngle, angles.y, angles.z));
}

void FlyingCameraTest::OnLevelLoaded() {
    SetActiveUI(false);
}

void FlyingCameraTest::OnMatchStartedInit(Callback onTestInited) {
    FPSTest::OnMatchStartedInit(std::move(onTestInited));
    SetActiveUI(false); // the battle's camera has come since
    SetActiveBattleObjects(false);
    // The points are copied, so the test keeps them for another run. The camera template must be
    // set, whereas empty entries among the additional templates are skipped.
    Engine::Instantiate(*_flyingCameraTemplate).RestartPath(_spotsToCheck);
    for (const Engine::SceneObject* logic : _additionalLogicTemplates)
        if (logic)
            Engine::Instantiate(*logic);
}

void FlyingCameraTest::OnShutdownTest() {
    // The interface comes back before the base class finalizes the result and possibly leaves the
    // match.
    SetActiveUI(true);
    FPSTest::OnShutdownTest();
}

void FlyingCameraTest::SetActiveUI(bool active) {
    if (GameCamera* camera = GameCamera::Current())
        camera->Camera()->SetEnabled(active);
    if (UIManager* manager = UIManager::Instance()) {
        manager->UICameraSetActive(active, active);
        manager->SetEnabled(active);
    }
}

void FlyingCameraTest::SetActiveBattleObjects(bool active) {
    // Needs a loaded battle. Modules that aren't behaviours have no switch of their own here and
    // are passed over.
    BattleManager& battle = *BattleManager::Instance();
    battle.GameLogic()->SetEnabled(active);
    battle.IsUpdateEnabled = active;
    for (IBattleManagerModule* module : battle.ActiveModules())
        if (auto* behaviour = dynamic_cast<BattleManagerModuleBehaviour*>(module))
            behaviour->SetEnabled(active);
    for (Character* character : battle.Characters())
        character->SetActive(active);
}

} // namespace Game::Testing
