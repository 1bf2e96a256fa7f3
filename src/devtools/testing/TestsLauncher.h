#pragma once

#include "core/frame/Singletons.h"
#include "devtools/testing/MatchTests.h"

namespace Game::Testing {

// The tests of a run, in their order.
class MatchTestsCollection : public Engine::ConfigAsset {
    REFLECTED(MatchTestsCollection)

public:
    const std::vector<MatchTest*>& MatchTests() const { return _matchTests; }

private:
    std::vector<MatchTest*> _matchTests;
};

// Runs tests one after another, each in a match of its own.
class TestsLauncher : public Utils::SingletonCrossSceneAutoCreate<TestsLauncher> {
    REFLECTED(TestsLauncher)

public:
    // An application that was launched for tests ends after them, others tell what was found.
    void LaunchMultipleTests(const MatchTestsCollection& tests);
    // What runs the test, as long as it does; none for a test that can't run.
    static Utils::Test::AutoTester* LaunchMatchTest(MatchTest& test);

private:
    Engine::Routine RunTests(std::vector<MatchTest*> tests);
    static bool IsMatchLoaded();
    static void QuitApplication(bool isComplete);
    static Engine::Routine TellResults(std::vector<MatchTest*> tests);

    bool _isRunning = false;
};

} // namespace Game::Testing
