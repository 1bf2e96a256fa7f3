/*
 * Runs a list of match tests in sequence and reports the outcome. For each test the routine waits
 * until no match is left, creates an AutoTester on an object of its own and watches it until it
 * disappears, which means that the test has ended. A test that can't start, loses its match or is
 * ended by force stops the whole run. The outcome becomes an exit code in a test launch; otherwise
 * a complete run is shown in a dialog.
 */
#include "devtools/testing/TestsLauncher.h"

#include "battle/BattleManager.h"
#include "core/startup/LaunchParams.h"
#include "engine/base/Log.h"
#include "engine/world/Application.h"
#include "session/ClientManager.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game::Testing {

REFLECT(MatchTestsCollection, Engine::ConfigAsset, FIELD(_matchTests))
REFLECT(TestsLauncher, Engine::Component)

void TestsLauncher::LaunchMultipleTests(const MatchTestsCollection& tests) {
    if (!tests.MatchTests().empty() &&
        !std::exchange(_isRunning, true)) // two matches at once would spoil each other's figures
        StartRoutine(RunTests(tests.MatchTests()));
}

// The list is taken by value because the routine goes on after its caller has returned.
Engine::Routine TestsLauncher::RunTests(std::vector<MatchTest*> tests) {
    bool isComplete = true;
    for (MatchTest* test : tests) {
        while (IsMatchLoaded())
            co_await Engine::NextFrame();
        const Engine::Ref<Utils::Test::AutoTester> runner = LaunchMatchTest(*test);
        if (!runner) { // it has told why
            isComplete = false;
            break;
        }
        // The reference turns empty when the tester destroys its object. If it is still there
        // after this loop, the test hasn't begun and its match is gone, so waiting longer would be
        // in vain.
        while (runner && (runner->HasBegun() || IsMatchLoaded()))
            co_await Engine::NextFrame();
        if (runner) {
            Engine::Log::Error("The match of the test {0} ended before it began", test->name);
            Engine::Destroy(&runner->GetSceneObject());
            isComplete = false;
            break;
        }
        if (test->IsTestCompletedByForce()) { // somebody left the match: the figures of the others would be no better
            isComplete = false;
            break;
        }
    }
    while (IsMatchLoaded())
        co_await Engine::NextFrame();
    _isRunning = false;
    if (LaunchParams::IsTestLaunched())
        QuitApplication(isComplete);
    else if (isComplete)
        StartRoutine(TellResults(std::move(tests)));
}

Utils::Test::AutoTester* TestsLauncher::LaunchMatchTest(MatchTest& test) {
    Engine::SceneObject& object = Engine::SceneObject::Create("AutoTester");
    // Entering the match loads a scene, which would otherwise take the tester with it.
    Engine::Scenes::KeepAcrossLoads(object);
    auto& runner = object.AddComponent<Utils::Test::AutoTester>();
    if (runner.LaunchTest(test))
        return &runner;
    Engine::Destroy(&object);
    return nullptr;
}

bool TestsLauncher::IsMatchLoaded() {
    return BattleManager::Instance() || !ClientManager::Instance()->IsIdle(); // one that he left may wait
}

void TestsLauncher::QuitApplication(bool isComplete) {
    if (isComplete)
        Engine::Log::Info("ALL AUTOTESTS COMPLETE");
    else
        Engine::Log::Error("The automated tests didn't come to their end");
    Engine::Application::Quit(isComplete ? 0 : 1);
}

Engine::Routine TestsLauncher::TellResults(std::vector<MatchTest*> tests) {
    while (!UIManager::HasInstance() || UIManager::Instance()->IsBusy())
        co_await Engine::NextFrame();
    std::string text;
    for (const MatchTest* test : tests)
        text += (text.empty() ? "" : "\n") + test->Summary();
    UI::PopupMessages().ShowDialogMessage(std::move(text));
}

} // namespace Game::Testing
