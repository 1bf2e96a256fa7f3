/*
 * Decides which groups of an A/B test the player belongs to, and checks and exports the authored
 * tests. ApplyActiveTest keeps the server's answer and then tells the listeners; GetGroupsForTest
 * prefers that answer and falls back on the test's default groups. The other questions, including
 * those of records bound to a test, go through it, so their result can change after a login. The
 * objects at the end hand the authoring checks and the export to the data tools.
 */
#include "config/settings/ABTestConfig.h"

#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"
#include "engine/json/Json.h"

#include <algorithm>
#include <limits>

namespace Game {

REFLECT(ABTestConfig::ABTest, Engine::NoBase, FIELD(id), FIELD(defaultGroups), FIELD(weightA), FIELD(weightB),
        FIELD(weightC), FIELD(weightD), FIELD(rnd), FIELD(startDate), FIELD(endDate))
REFLECT(ABTestConfig::TestGroupPreset, Engine::NoBase, FIELD(group), FIELD(id))
REFLECT(ABTestConfig, Engine::ConfigAsset, FIELD(tests))
REFLECT(ABTestEntityData, Engine::NoBase, FIELD(usedInABTest), FIELD(abTestId), FIELD(abTestGroups))

namespace {

// Groups travel as their enumeration values: A and C become [0, 2].
Engine::Json Numbers(const std::vector<Meta::ABTestGroup>& groups) {
    Engine::Json numbers = Engine::Json::Array();
    for (const Meta::ABTestGroup group : groups)
        numbers.Add(static_cast<int>(group));
    return numbers;
}

Engine::Json ExportGroups(Meta::ABTestId id, const std::vector<Meta::ABTestGroup>& groups) {
    Engine::Json json = Engine::Json::Object();
    json.Set("test_id", static_cast<int>(id));
    json.Set("group_ids", Numbers(groups));
    return json;
}

} // namespace

Engine::Json ABTestConfig::ABTest::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", static_cast<int>(id));
    json.Set("default_group_ids", Numbers(defaultGroups));
    // Set hands back the array inside the object, so the weights land there directly. Their
    // position tells the group: A, B, C, D.
    Engine::Json& weights = json.Set("weights", Engine::Json::Array());
    for (const int weight : {weightA, weightB, weightC, weightD})
        weights.Add(weight);
    json.Set("start_time", startDate);
    json.Set("end_time", endDate);
    json.Set("shift", rnd);
    return json;
}

Engine::Json ABTestConfig::TestGroupPreset::ExportData() const {
    return ExportGroups(id, {group});
}

Engine::Json ABTestConfig::ExportData() const {
    Engine::Json json = Engine::Json::Array();
    for (const ABTest& test : tests)
        json.Add(test.ExportData());
    return json;
}

// The rest stays at its defaults, so the new test has no default groups and equal dates. It fails
// the checks until both are filled in.
ABTestConfig::ABTest ABTestConfig::AddAbTest() {
    return {.rnd = Utils::RandomUtils::Next(std::numeric_limits<int>::max())};
}

void ABTestConfig::ApplyActiveTest(const std::vector<Meta::ABTest>& active) {
    // Cleared first, so that an empty list leaves no answer from an earlier login behind.
    _activeTests.reset();
    if (!active.empty())
        _activeTests = active.front();
    if (active.size() > 1)
        Engine::Log::Warning("Too many active AB tests, client ignoring all but {0}",
                             Engine::EnumName(active.front().id));
    // Told last, when GetGroupsForTest already answers with the new state, and also when nothing
    // has changed. The pointers aren't owned: a listener has to outlive its entry here, and must
    // not add another one during the call, since that could move the vector under the loop.
    for (IABTest* listener : _abTests)
        listener->ActiveTestUpdated(*this);
}

std::vector<Meta::ABTestGroup> ABTestConfig::GetGroupsForTest(Meta::ABTestId id) const {
    // The server's group replaces the defaults of this one test, even if the test isn't in the
    // list. Other tests keep their defaults meanwhile.
    if (_activeTests && _activeTests->id == id)
        return {_activeTests->group};
    const auto found = std::ranges::find(tests, id, &ABTest::id);
    // An unknown test yields no groups, so HasGroupForTest is false for each group.
    return found == tests.end() ? std::vector<Meta::ABTestGroup>() : found->defaultGroups;
}

bool ABTestConfig::HasGroupForTest(Meta::ABTestId id, Meta::ABTestGroup group) const {
    return std::ranges::count(GetGroupsForTest(id), group) > 0;
}

// Sorts a copy of the ids so that equal ones become neighbours, then looks up their places in the
// authored order. Ids 5, 2, 5 sort to 2, 5, 5, and the message names [0] and [2]. With several
// repeated ids, the smallest is reported.
bool ABTestConfig::ValidateUniqueTestId(const std::vector<ABTest>& tests, std::string& message) {
    std::vector<Meta::ABTestId> ids;
    for (const ABTest& test : tests)
        ids.push_back(test.id);
    std::ranges::sort(ids);
    const auto twice = std::ranges::adjacent_find(ids);
    if (twice == ids.end())
        return true;
    const auto first = std::ranges::find(tests, *twice, &ABTest::id);
    // Certain to find one, because the sorted ids held this id at least twice.
    const auto second = std::find_if(first + 1, tests.end(), [&](const ABTest& test) { return test.id == *twice; });
    message += Engine::Format("Test id must be unique. {0} is the same at [{1}] and [{2}]\n", Engine::EnumName(*twice),
                              first - tests.begin(), second - tests.begin());
    return false;
}

bool ABTestConfig::ValidateTestDates(const std::vector<ABTest>& tests, std::string& message) {
    for (std::size_t i = 0; i < tests.size(); ++i) {
        const ABTest& test = tests[i];
        // Equal dates fail too: a period must have some length.
        if (test.startDate < test.endDate)
            continue;
        message += Engine::Format("Test end must be after start. But {0} <= {1} at [{2}]({3} test)\n", test.endDate,
                                  test.startDate, i, Engine::EnumName(test.id));
        return false;
    }
    // Compares each pair once, whatever the ids, so that no two tests run at the same time. A test
    // from 10 to 20 and one from 20 to 30 pass, since 20 < 20 is false; if the first ended at 21,
    // they would cross.
    for (std::size_t i = 0; i < tests.size(); ++i)
        for (std::size_t j = i + 1; j < tests.size(); ++j) {
            const ABTest &a = tests[i], &b = tests[j];
            if (!a.IntersectsWith(b))
                continue;
            message += Engine::Format("Test dates shouldn't intersects with each ohter. But [{2},{3}] crosses "
                                      "[{4},{5}] for test ({0}) and ({1})\n",
                                      Engine::EnumName(a.id), Engine::EnumName(b.id), a.startDate, a.endDate,
                                      b.startDate, b.endDate);
            return false;
        }
    return true;
}

bool ABTestConfig::ValidateDefaultGroups(const std::vector<Meta::ABTestGroup>& groups, std::string& message) {
    if (groups.empty())
        message += "At least one default group must be defined";
    return !groups.empty();
}

Engine::Json ABTestEntityData::ExportData() const {
    return usedInABTest ? ExportGroups(abTestId, abTestGroups) : Engine::Json();
}

// One matching group is enough, and an empty list matches nobody. The usedInABTest flag isn't
// looked at here; IsValid does that first.
bool ABTestEntityData::IsInABTestGroup() const {
    const auto& config = ABTestConfig::Instance();
    return std::ranges::any_of(abTestGroups,
                               [&](Meta::ABTestGroup group) { return config.HasGroupForTest(abTestId, group); });
}

namespace {

const Data::ContentCheck testsCheck(+[](const ABTestConfig& config, std::string& message) {
    // Stops at the first check that fails, so the message holds one complaint at a time.
    return ABTestConfig::ValidateUniqueTestId(config.tests, message) &&
           ABTestConfig::ValidateTestDates(config.tests, message) &&
           std::ranges::all_of(config.tests, [&](const ABTestConfig::ABTest& test) {
               return ABTestConfig::ValidateDefaultGroups(test.defaultGroups, message);
           });
});

const Data::ServerCopy testsCopy("ab_tests", Data::Export<ABTestConfig>);

} // namespace

} // namespace Game
