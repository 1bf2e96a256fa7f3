/*
 * Checks that modules named by a level and by a live event take part in a match, and which data a
 * module accepts for statistics. A NotingModule writes down the calls it gets. The first test puts
 * one into the level's record and one into the event's, starts and finishes a match, and compares
 * the notes; the second calls the analytics entry directly. Modules and config have to be in place
 * before the match starts.
 */
#include "battle/BattleManagerModule.h"

#include "battle/TestMatch.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/LevelData.h"
#include "content/events/GameplayEventData.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/ReflectionUtils.h"
#include "engine/json/FieldsJson.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;
using testing::IsEmpty;

// Notes what it is asked to do.
struct NotingModule : BattleManagerModuleBehaviour {
    REFLECTED(NotingModule)

    void ModifyPlayerWithoutMeta(MatchInfo&, PlayerData&) override { ++modifiedPlayers; }
    void ProcessMapLoaded(const MatchInfo&) override { calls.push_back("map"); }
    void SpawnCharacters(const Players&, const MatchInfo&) override { calls.push_back("characters"); }
    void SpawnBattleObjects(const Players&, const MatchInfo&) override { calls.push_back("objects"); }
    void StartBattle() override { calls.push_back("start"); }
    void ProcessMatchLoadingFinished(const MatchInfo&) override { calls.push_back("loaded"); }
    void FinishBattle(TeamId) override { calls.push_back("finish"); }
    // Reached through AddAnalyticsParams(), which checks the data first. A note here thus means
    // that the data was accepted.
    void AddAnalyticsParamsInternal(AnalyticsEventName, Parameters&, const std::vector<std::any>&) override {
        calls.push_back("analytics");
    }

    // Counted apart from calls, because this reaches the registered module itself, while the calls
    // go to the modules active in the match.
    int modifiedPlayers = 0;
    std::vector<std::string> calls;
};
REFLECT(NotingModule, BattleManagerModuleBehaviour)

namespace {

template <class Record>
NotingModule& AddModule(Record& record, std::string_view name) {
    Engine::SceneObject& object = Engine::SceneObject::Create(name);
    // The record keeps a bare pointer to the module, so its object must survive the loading of the
    // level.
    Engine::Scenes::KeepAcrossLoads(object);
    auto& module = object.AddComponent<NotingModule>();
    // Sets the field by its name. The list of one module replaces whatever the record held.
    Utils::Reflection::ReflectionUtils::SetFieldValue(record, Utils::Reflection::ReflectionPath({"_battleModules"}),
                                                      std::vector<BattleManagerModuleBehaviour*>{&module});
    return module;
}

} // namespace

TEST(Modules, LevelAndLiveEventPlugIntoTheMatch) {
    TestMatch match(1);
    Engine::FromJson(Engine::Json::Parse(R"({"_offlineMatchEventId": 1})"), GameplayConfig::Instance());
    GameplayEventData& event = *GameplayEventIdExtensions::GetData(Data::GameplayEventId(1));
    const NotingModule& eventModule = AddModule(event, "Event");
    const NotingModule& levelModule = AddModule(*LevelIdExtensions::GetData(Data::LevelId(1)), "Level");
    ASSERT_TRUE(match.Start());
    // One call for each of the ten players, on the level's module and on the event's alike.
    EXPECT_EQ(levelModule.modifiedPlayers, 10);
    EXPECT_EQ(eventModule.modifiedPlayers, 10);
    EXPECT_EQ(match.Battle().MatchEventId, Data::EventId(1));
    // The match refers to the very record in the collection, not to a copy.
    EXPECT_EQ(match.Battle().MatchEventData.Data(), &event);
    EXPECT_TRUE(match.Battle().MatchEventData.HasDataOfType<GameplayEventNewYear2022Data>());
    EXPECT_FALSE(match.Battle().MatchEventData.HasDataOfType<GameplayEventEasterBunniesData>());

    match.Battle().FinishBattle(TeamId::GANG);
    std::vector<std::string> names;
    for (IBattleManagerModule* active : match.Battle().ActiveModules()) {
        // The cast to a reference throws for a module of another type, so a foreign one fails the
        // test.
        auto& module = dynamic_cast<NotingModule&>(*active);
        names.push_back(module.GetSceneObject().name);
        // The order is part of the check. Analytics come twice, once after the start and once
        // after the finish.
        EXPECT_THAT(module.calls,
                    ElementsAre("map", "characters", "objects", "loaded", "start", "analytics", "finish", "analytics"));
    }
    // An assertion, because the names are indexed right after it. The level's module has to come
    // before the event's.
    ASSERT_EQ(names.size(), 2u);
    EXPECT_THAT(names[0], testing::StartsWith("Level"));
    EXPECT_THAT(names[1], testing::StartsWith("Event"));
    // The registered module got none of these calls: the active ones are other objects, whose
    // names begin like the registered ones'.
    EXPECT_THAT(eventModule.calls, IsEmpty());
    EXPECT_THAT(match.complaints, IsEmpty());
}

TEST(Modules, StatisticsComeWithTheirPlayer) {
    TestMatch match(1);
    auto& module = Engine::SceneObject::Create("Module").AddComponent<NotingModule>();
    IBattleManagerModule::Parameters parameters;
    const auto player = std::make_shared<const BattleManager::Player>();
    // Typed on purpose: std::any keeps the exact type, and a bare nullptr would go in as
    // std::nullptr_t instead of a null player.
    const BattleManager::Player* const nobody = nullptr;
    const auto add = [&](AnalyticsEventName name, const std::vector<std::any>& data) {
        // Cleared first, so that the answer concerns this call alone.
        module.calls.clear();
        module.AddAnalyticsParams(name, parameters, data);
        return !module.calls.empty();
    };
    EXPECT_TRUE(add(AnalyticsEventName::MatchFinished, {}));
    EXPECT_TRUE(add(AnalyticsEventName::MatchStats, {player.get()}));
    EXPECT_THAT(match.complaints, IsEmpty());
    EXPECT_FALSE(add(AnalyticsEventName::MatchStats, {}));
    EXPECT_FALSE(add(AnalyticsEventName::MatchStats, {nobody}));
    // Even the right player is refused when something follows him; each of the three refusals
    // leaves one complaint.
    EXPECT_FALSE(add(AnalyticsEventName::MatchStats, {player.get(), 1}));
    EXPECT_EQ(match.complaints.size(), 3u);
    EXPECT_EQ(match.complaints[0], "Error in NotingModule analitycs parameters modification: event MatchStats "
                                   "requires Player parameter as [0] member of additionalData");
}
