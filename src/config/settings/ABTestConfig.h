#pragma once

#include "config/settings/ABTest.h"
#include "core/frame/ConfigSingleton.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {
class Json;
}

namespace Game {

class ABTestConfig;

// Wants to know when the server has named the player's group.
class IABTest {
public:
    virtual ~IABTest() = default;
    virtual void ActiveTestUpdated(ABTestConfig& config) = 0;
};

// In which groups of which tests the player is: what the server said, or else the test's default groups.
class ABTestConfig : public Utils::ConfigSingleton<ABTestConfig> {
    REFLECTED(ABTestConfig)

public:
    struct ABTest {
        REFLECTED_RECORD(ABTest)

        // Periods end just before their end date.
        bool IntersectsWith(const ABTest& other) const {
            return startDate < other.startDate ? other.startDate < endDate : startDate < other.endDate;
        }
        // The exports build the server's copy of the configuration.
        Engine::Json ExportData() const;

        Meta::ABTestId id = Meta::ABTestId::RouletteChargeLabel;
        std::vector<Meta::ABTestGroup> defaultGroups;
        int weightA = 0; // the weights, the random shift and the dates matter to the server alone
        int weightB = 0;
        int weightC = 0;
        int weightD = 0;
        int rnd = 0;
        int startDate = 0;
        int endDate = 0;
    };

    // One group of one test, as other records name it.
    struct TestGroupPreset {
        REFLECTED_RECORD(TestGroupPreset)

        Engine::Json ExportData() const;

        Meta::ABTestGroup group = Meta::ABTestGroup::A;
        Meta::ABTestId id = Meta::ABTestId::RouletteChargeLabel;
    };

    // At each login. Only the first test counts; none puts the player back into the default groups.
    void ApplyActiveTest(const std::vector<Meta::ABTest>& active);
    const std::optional<Meta::ABTest>& ActiveTests() const { return _activeTests; }
    void AddListener(IABTest& listener) { _abTests.push_back(&listener); }

    std::vector<Meta::ABTestGroup> GetGroupsForTest(Meta::ABTestId id) const;
    bool HasGroupForTest(Meta::ABTestId id, Meta::ABTestGroup group) const;
    bool HasGroupForTest(const TestGroupPreset& preset) const { return HasGroupForTest(preset.id, preset.group); }

    Engine::Json ExportData() const;

    // For tools: a test with nothing but its random shift. It isn't added.
    static ABTest AddAbTest();

    // Authoring checks. They add to the message.
    static bool ValidateUniqueTestId(const std::vector<ABTest>& tests, std::string& message);
    static bool ValidateTestDates(const std::vector<ABTest>& tests, std::string& message);
    static bool ValidateDefaultGroups(const std::vector<Meta::ABTestGroup>& groups, std::string& message);

    std::vector<ABTest> tests;

private:
    std::optional<Meta::ABTest> _activeTests;
    std::vector<IABTest*> _abTests;
};

// Makes a record count only for the players in some groups of a test.
struct ABTestEntityData {
    REFLECTED_RECORD(ABTestEntityData)

    bool IsInABTestGroup() const;
    bool IsValid() const { return !usedInABTest || IsInABTestGroup(); }
    // Null when the record isn't bound to a test.
    Engine::Json ExportData() const;

    bool usedInABTest = false;
    Meta::ABTestId abTestId = Meta::ABTestId::RouletteChargeLabel;
    std::vector<Meta::ABTestGroup> abTestGroups;
};

} // namespace Game
