/*
 * Writes small JSON files into a folder of its own and loads them through Assets and Scenes, to
 * check how text becomes assets, templates and scenes. The reflected types below exist for these
 * files: their registered fields are the names the JSON may use, and the markers OnlySeen and
 * Needed change how a field is treated. Tests first write files, then load by path without the
 * .json ending, and at last look at the objects and at the errors the world has collected. Tests
 * that need a clean start make another TestWorld and set the folder again for it.
 */
#include "engine/TestWorld.h"

#include "engine/assets/Assets.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/assets/OnlySeen.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/SceneView.h"
#include "engine/object/Ref.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Red is 1 and Blue is 2, so Both = 3 is the two bits together, and "Red|Blue" in a file must give
// the same value.
enum class Team : std::uint8_t { None, Red, Blue, Both = 3 };

// Units own their rewards through pointers to this base, so an entry in a file may name a derived
// class, and without a name it becomes a plain Reward.
struct Reward : Reflected {
    REFLECTED(Reward)
    int amount = 0;
};
struct GoldReward : Reward {
    REFLECTED(GoldReward)
    float bonus = 0;
};
// The fields cover the kinds of value a file can hold: an enum, a vector, owned objects,
// references to other assets and an optional that stays empty when the file doesn't mention it.
struct Unit : ConfigAsset {
    REFLECTED(Unit)
    Team team = Team::None;
    Vector3 size;
    std::vector<std::unique_ptr<Reward>> rewards;
    Unit* leader = nullptr;
    Unit* portrait = nullptr;
    std::optional<int> limit;
};
struct Army : ConfigAsset {
    REFLECTED(Army)
    std::vector<Unit*> units;
};
// An unset guard is reported although the field has no marker, and Needed makes a height of 0 a
// mistake. A template may leave the guard out if the scene using it supplies one.
struct Gate : Component {
    REFLECTED(Gate)
    Ref<SceneObject> door;
    Unit* guard = nullptr;
    float height = 3;
};
// The class names in the JSON texts contain "(anonymous namespace)" because these types are
// registered from within one. Moving them to a named namespace means changing the texts and the
// expected errors too.
REFLECT(Reward, Reflected, FIELD(amount))
REFLECT(GoldReward, Reward, FIELD(bonus))
REFLECT(Unit, ConfigAsset, FIELD(team), FIELD(size), FIELD(rewards), FIELD(leader), FIELD(portrait, OnlySeen),
        FIELD(limit))
REFLECT(Army, ConfigAsset, FIELD(units))
REFLECT(Gate, Component, FIELD(door), FIELD(guard), FIELD(height, Needed))

struct ContentTest : testing::Test {
    ContentTest() {
        // The process number keeps test programs that run at the same time out of each other's
        // files.
        folder = std::filesystem::temp_directory_path() / ("content" + std::to_string(::getpid()));
        Assets::SetFolder(folder.string());
    }
    // The body runs before the members are destroyed, so the files go while the world still
    // exists.
    ~ContentTest() override { std::filesystem::remove_all(folder); }

    // Makes the folders in between, so a path such as "scenes/Yard" works at once. An existing
    // file is overwritten, and the stream closes at the end of its statement, which makes the file
    // complete before anything loads it.
    void Write(const std::string& path, std::string_view text) {
        const auto file = folder / (path + ".json");
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << text;
    }

    TestWorld world;
    std::filesystem::path folder;
};

TEST_F(ContentTest, AssetsReferToEachOtherAndHoldDerivedClasses) {
    // First and Second name each other as leader, so a reference has to find its target even while
    // the file is still being read. The comment after the class name is part of the JSON and must
    // be skipped by the reader.
    Write("army", R"({ "class": "(anonymous namespace)::Army", // all in one file
        "units": [
            { "name": "First", "team": "Red|Blue", "size": [1, 2.5, 3], "leader": "army#Second", "limit": 7,
              "rewards": [{ "amount": 1 }, { "class": "(anonymous namespace)::GoldReward", "amount": 2, "bonus": 0.5 }] },
            { "name": "Second", "leader": "army#First" },
            { "name": "Second", "leader": { "limit": 1 } },
            { "name": "Third", "leader": { "limit": 2 } }
        ] })");
    const Army* army = Assets::Load<Army>("army");
    // This is asserted before the pointers are followed, since a failed load would leave nothing
    // behind them.
    ASSERT_THAT(world.Errors(), IsEmpty());
    const Unit& first = *army->units[0];
    EXPECT_EQ(first.team, Team::Both);
    EXPECT_EQ(first.size, (Vector3{1, 2.5f, 3}));
    EXPECT_EQ(first.leader, army->units[1]);
    EXPECT_EQ(first.leader->leader, &first);
    EXPECT_EQ(first.limit, 7);
    // Second has no limit in the file, which must differ from a limit of 0.
    EXPECT_FALSE(first.leader->limit);
    EXPECT_EQ(dynamic_cast<GoldReward&>(*first.rewards[1]).bonus, 0.5f);
    // Two units are called Second. The name finds the earlier one, and the later one is reached as
    // "/Unit". The nameless leader written inside Third is reached through its owner, as
    // "Third/Unit".
    EXPECT_EQ(Assets::Load<Unit>("army#Second"), army->units[1]);
    EXPECT_EQ(Assets::Load<Unit>("army#/Unit"), army->units[2]);
    EXPECT_EQ(Assets::Load<Unit>("army#Third/Unit"), army->units[3]->leader) << "whatever stands before it";
    EXPECT_TRUE(Assets::Exists("army#Third"));
    EXPECT_FALSE(Assets::Exists("army#Fourth"));
}

TEST_F(ContentTest, MistakesNameFileAndLine) {
    const struct {
        const char* text;
        const char* error;
    } cases[] = {
        {"{ \"class\": \"(anonymous namespace)::Unit\",\n \"colour\": 1 }",
         "bad.json, line 2: (anonymous namespace)::Unit has no field \"colour\""},
        {"{ \"class\": \"Nobody\" }", "bad.json, line 1: there is no class \"Nobody\" that fits here"},
        {"{ \"class\": \"(anonymous namespace)::Unit\",\n\n \"team\": \"Green\" }",
         "bad.json, line 3: \"Green\" is no (anonymous namespace)::Team"},
        {"{ \"class\": \"(anonymous namespace)::Unit\",\n \"team\" \"Red\" }",
         "bad.json, line 2: Missing a colon after a name of object member."},
        {"{ \"class\": \"(anonymous namespace)::Unit\", \"leader\": \"nowhere\" }",
         "bad.json, line 1: there is no (anonymous namespace)::Unit \"nowhere\""},
        {"{ \"class\": \"(anonymous namespace)::Unit\", \"leader\": \"broken\" }",
         "bad.json, line 1: \"broken\" has mistakes of its own"},
        {"{ \"template\": \"broken\" }", "bad.json, line 1: \"broken\" has mistakes of its own"},
        {"{ \"children\": {\n \"Arch\": { \"(anonymous namespace)::Gate\": { \"door\": \"@Arch\" } } } }",
         "bad.json, line 2: Gate of \"Arch\" needs \"guard\""},
        {"{ \"children\": { \"Arch\": {\n \"(anonymous namespace)::Gate\": { \"height\": 0 } } } }",
         "bad.json, line 2: Gate of \"Arch\": \"height\" must be more than 0"},
        {"{\n \"rect\": [\"Upper\", 0, 0, 10, 10] }",
         "bad.json, line 2: a rect is \"fill\" or [\"UpperLeft\", x, y, width, height]"},
        {"{ \"children\": { \"Arch\": {},\n \"Arch/Dor\": {} } }", "bad.json, line 2: there is no part \"Arch/Dor\""},
        {"{ \"children\": { \"Arch\": {},\n \"Arch\": {} } }",
         "bad.json, line 2: \"Arch\" stands here for the second time"},
        {"{ \"class\": \"(anonymous namespace)::Unit\",\n \"limit\": 1,\n \"limit\": 2 }",
         "bad.json, line 3: \"limit\" stands here for the second time"},
        {"{ \"ParticleSystem\": {\n \"startColor\": [1, 0.8, 0.2, 1] } }",
         "bad.json, line 2: a list gives the fields of Engine::ParticleColor in their order, and \"color\" is no "
         "number: "
         "write {\"color\": ...}"},
        {"{ \"rect\": [0, 0, 10] }", "bad.json, line 1: a rect is \"fill\" or [\"UpperLeft\", x, y, width, height]"},
    };
    for (const auto& [text, error] : cases) {
        // Each case gets its own world, so the errors looked at below belong to this case alone.
        // The folder is set again for it, as the fixture set it for another world.
        TestWorld fresh;
        Assets::SetFolder(folder.string());
        // An asset that exists but can't be read has to be told apart from one that isn't there:
        // "broken" has mistakes of its own, while "nowhere" doesn't exist.
        Write("broken", "{");
        Write("bad", text);
        EXPECT_EQ(Assets::Load("bad"), nullptr);
        // Contains accepts further errors beside the expected one, such as those of broken.json
        // itself.
        EXPECT_THAT(fresh.Errors(), testing::Contains(testing::HasSubstr(error)));
    }
}

TEST_F(ContentTest, WhoeverNeedsATemplateHearsWhatIsWrongWithIt) {
    Write("part", "{\n \"Nobody\": {} }");
    Write("whole", "{ \"children\": { \"Part\": { \"template\": \"part\" } } }");
    // The mistake lies in part.json, and loading "whole" has to name that file and line rather
    // than the place where the template is used.
    const std::pair<const char*, const char*> cases[] = {{"whole", "part.json, line 2"}, {"nowhere", "\"nowhere\""}};
    for (const auto& [path, reason] : cases)
        for (int i = 0; i < 2; ++i) // also when it is known already
            EXPECT_THAT([path] { Assets::LoadTemplate(path); },
                        testing::ThrowsMessage<std::exception>(testing::HasSubstr(reason)));
    // The exceptions have been checked, so the errors logged along with them are dropped.
    world.ForgetLog();
}

TEST_F(ContentTest, NamesThatNoFileCanHaveAreMistakesLikeOthers) {
    // Usual file systems allow 255 bytes for a name. Looking for one of 300 fails with another
    // error than a missing file does, and must still end in the ordinary message.
    const std::string name(300, 'a');
    Write("bad", "{ \"class\": \"(anonymous namespace)::Unit\",\n \"leader\": \"" + name + "\" }");
    EXPECT_EQ(Assets::Load("bad"), nullptr);
    EXPECT_THAT(world.Errors(),
                testing::Contains(Format("bad.json, line 2: there is no (anonymous namespace)::Unit \"{0}\"", name)));
}

TEST_F(ContentTest, SceneFileBuildsObjectsFromTemplates) {
    // "@Door" points to a part of the template itself, so each object built from it has to get its
    // own door.
    Write("templates/gate",
          R"({ "name": "Gate", "components": [{ "class": "(anonymous namespace)::Gate", "door": "@Door" }],
        "children": [{ "name": "Door", "position": [0, 1, 0],
                       "components": [{ "class": "Engine::ShapeRenderer", "size": [1, 2, 1] }] }] })");
    Write("guard", R"({ "class": "(anonymous namespace)::Unit" })");
    // North repeats the Gate component and the child Door. Both are merged into what the template
    // brings: the guard is added while the door reference stays, and the renderer's size is
    // replaced.
    Write("scenes/Yard", R"({ "objects": [
        { "name": "North", "template": "templates/gate", "position": [5, 0, 0], "rotation": [0, 90, 0],
          "components": [{ "class": "(anonymous namespace)::Gate", "guard": "guard" }],
          "children": [{ "name": "Door", "components": [{ "class": "Engine::ShapeRenderer", "size": [3, 2, 1] }] }] },
        { "name": "Off", "active": false }] })");
    const auto load = Scenes::LoadAdditive("Yard");
    // Loading and activation are separate steps. While activation is held back the load becomes
    // ready, but no Gate can be found, and after the release a single step completes it.
    load->allowActivation = false;
    world.Run(0.1);
    EXPECT_TRUE(load->IsReady());
    EXPECT_EQ(Scenes::FindObject<Gate>(), nullptr);
    load->allowActivation = true;
    world.Step();
    ASSERT_TRUE(load->IsDone());
    EXPECT_THAT(world.Errors(), IsEmpty());
    auto* gate = Scenes::FindObject<Gate>();
    EXPECT_EQ(gate->guard, Assets::Load<Unit>("guard"));
    // The door stands at (0, 1, 0) in the gate. The turn by 90 degrees is about the upright axis
    // and leaves that offset alone, so (5, 0, 0) is simply added.
    EXPECT_EQ(gate->door->WorldPosition(), (Vector3{5, 1, 0}));
    EXPECT_EQ(gate->door->GetTransform().GetParent(), &gate->GetTransform());
    const auto looks = gate->door->GetTransform().GetSceneObject().GetComponents<ShapeRenderer>();
    // A second renderer here would mean that the scene's component was added instead of merged
    // with the template's.
    ASSERT_EQ(looks.size(), 1u);
    EXPECT_EQ(looks[0]->size.x, 3);
    // The inactive object Off counts among the roots too.
    EXPECT_EQ(Scenes::Find("Yard")->Roots().size(), 2u);
}

TEST_F(ContentTest, WhatIsOnlySeenIsLeftOutWhereNobodyWatches) {
    // The portrait points to the very asset that holds it, which saves a second file and also
    // tries a reference to oneself.
    Write("guard", R"({ "class": "(anonymous namespace)::Unit", "portrait": "guard" })");
    Write("scenes/Yard", R"({ "objects": [
        { "name": "Sky", "isOnlySeen": true },
        { "name": "Wall", "children": [{ "name": "Paint", "isOnlySeen": true }, { "name": "Stones" }] }] })");
    for (const bool isWatched : {true, false}) {
        TestWorld fresh;
        Assets::SetFolder(folder.string());
        // Set before anything is loaded, because the decision to leave something out falls while
        // the files are read.
        Display::Current().isWatched = isWatched;
        EXPECT_EQ(Assets::Load<Unit>("guard")->portrait != nullptr, isWatched);
        Scenes::Load("Yard");
        fresh.Run(0.1);
        const auto& roots = Scenes::Find("Yard")->Roots();
        ASSERT_EQ(roots.size(), isWatched ? 2u : 1u);
        // Wall is the last root in both cases, after Sky or alone. Its child Paint goes the way of
        // Sky, while Stones stays.
        EXPECT_EQ(roots.back()->GetTransform().ChildCount(), isWatched ? 2 : 1);
        EXPECT_THAT(fresh.Errors(), IsEmpty());
    }
}

} // namespace
