#include "devtools/testing/TestsLauncher.h"

#include "battle/BattleManager.h"
#include "core/startup/LaunchParams.h"
#include "engine/base/Log.h"
#include "engine/world/Application.h"
#include "session/ClientManager.h"

namespace Game::Testing {

REFLECT(MatchTestsCollection, Engine::ConfigAsset, FIELD(_matchTests))
REFLECT(TestsLauncher, Engine::Component)

void TestsLauncher::LaunchMultipleTests(const MatchTestsCollection& tests) {
    StartRoutine(RunTests(tests.MatchTests()));
}

Engine::Routine TestsLauncher::RunTests(std::vector<MatchTest*> tests) {
    for (MatchTest* test : tests) {
        while (IsMatchLoaded())
            co_await Engine::NextFrame();
        const Engine::Ref<Utils::Test::AutoTester> runner = LaunchMatchTest(*test);
        while (runner && (runner->HasBegun() || IsMatchLoaded()))
            co_await Engine::NextFrame();
        if (runner) {
            Engine::Log::Error("The match of the test {0} ended before it began", test->name);
            Engine::Destroy(&runner->GetSceneObject());
            break;
        }
        if (test->IsTestCompletedByForce())
            break; // somebody left the match: the figures of the others would be no better
    }
    while (IsMatchLoaded())
        co_await Engine::NextFrame();
    TryToQuitApplication();
}

Utils::Test::AutoTester* TestsLauncher::LaunchMatchTest(MatchTest& test) {
    Engine::SceneObject& object = Engine::SceneObject::Create("AutoTester");
    Engine::Scenes::KeepAcrossLoads(object);
    auto& runner = object.AddComponent<Utils::Test::AutoTester>();
    if (runner.LaunchTest(test))
        return &runner;
    Engine::Destroy(&object);
    return nullptr;
}

bool TestsLauncher::IsMatchLoaded() {
    return BattleManager::Instance() || ClientManager::Instance()->State() != ClientManager::ClientState::Idle;
}

void TestsLauncher::TryToQuitApplication() {
    if (!LaunchParams::IsTestLaunched())
        return;
    Engine::Log::Info("ALL AUTOTESTS COMPLETE");
    Engine::Application::Quit();
}

} // namespace Game::Testing
