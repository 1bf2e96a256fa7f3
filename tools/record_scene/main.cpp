// Records a level's cut scenes in a match on that level: its directors record what their actors do while these follow
// the clips of content/devtools/cutscenes/LEVEL.json. The recordings lie where the actors name them. They know objects
// by their numbers in that match, so they are to be made anew when the level's networked objects have changed.

#include "battle/BattleManager.h"
#include "battle_net/sync/Director.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/assets/Assets.h"
#include "engine/json/FieldsJson.h"
#include "engine/reflect/Copy.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <vector>

namespace {

using Vexnet::Director;

// Gives each actor the clip that stands at its place, and lets it wait where that begins.
std::vector<Engine::ClipPlayer*> Rehearse(Director& director, const Engine::SceneObject& clips) {
    std::vector<Engine::ClipPlayer*> players;
    for (const auto* original : clips.GetComponentsInChildren<Engine::ClipPlayer>(true)) {
        const Engine::Transform& place = original->GetTransform();
        if (place.GetParent()->GetSceneObject().name != director.GetSceneObject().name)
            continue;
        const Engine::Transform* actor = director.GetTransform().Find(place.GetSceneObject().name);
        if (!actor)
            continue;
        players.push_back(&actor->GetSceneObject().AddComponent<Engine::ClipPlayer>());
        Engine::CopyFields(Engine::ClipPlayer::StaticType, original, players.back());
        players.back()->playAutomatically = false;
        players.back()->SetTime(0);
    }
    return players;
}

// Plays the level with its actors' clips until the last one ends. False when it has no match or no actors.
bool Perform(Engine::World& world, const std::string& level, const Engine::SceneObject& clips) {
    Game::LaunchParams::Init(*Engine::Resources::Load<Game::LaunchConfig>("LaunchConfig")->LaunchParamsData());
    const auto load = Engine::Scenes::Load(level);
    while (!load->IsDone())
        world.Step(Engine::World::FixedDeltaTime);
    std::vector<Engine::ClipPlayer*> players;
    for (Director* director : Engine::Scenes::FindObjects<Director>()) {
        director->Record();
        std::ranges::copy(Rehearse(*director, clips), std::back_inserter(players));
    }
    // A level that is opened by itself starts a match.
    const auto isPlaying = [] {
        const Game::BattleManager* battle = Game::BattleManager::Instance();
        return battle && battle->IsGameStarted && !battle->IsGameFinished;
    };
    constexpr int patience = 400; // steps
    for (int i = 0; i < patience && !isPlaying(); ++i)
        world.Step(Engine::World::FixedDeltaTime);
    float seconds = 0;
    for (Engine::ClipPlayer* player : players) {
        player->Play();
        seconds = std::max(seconds, player->clip->length);
    }
    for (float left = seconds + 0.1f; left > 0; left -= Engine::World::FixedDeltaTime)
        world.Step(Engine::World::FixedDeltaTime);
    return !players.empty() && isPlaying();
}

bool Write(const std::string& file, const Vexnet::RecordStorage& storage) {
    const Engine::Json fields = Engine::ToJson(Vexnet::RecordStorage::StaticType, &storage);
    std::ofstream stream(file, std::ios::binary);
    stream << "{\n    \"class\": \"Vexnet::RecordStorage\",\n    \"_syncData\": \"" << fields["_syncData"].AsString()
           << "\",\n    \"_triggerData\": \"" << fields["_triggerData"].AsString() << "\"\n}\n";
    stream.close();
    return !stream.fail();
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "usage: record_scene CONTENT_FOLDER LEVEL\n");
        return 2;
    }
    const std::string level = argv[2];
    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Assets::SetFolder(argv[1]);
    const Engine::SceneObject* clips = Engine::Assets::Load<Engine::SceneObject>("devtools/cutscenes/" + level);
    if (!clips || !Perform(world, level, *clips)) {
        std::fprintf(stderr, "%s can't be recorded: it needs a match that lasts, and clips for its actors\n", argv[2]);
        return 1;
    }
    world.Quit(); // the directors close their recordings
    for (const auto& [path, asset] : Engine::Assets::Named()) {
        const auto* storage = dynamic_cast<const Vexnet::RecordStorage*>(asset);
        if (storage && !Write(Engine::Assets::Folder() + "/" + path + ".json", *storage)) {
            std::fprintf(stderr, "%s can't be written\n", path.c_str());
            return 1;
        }
    }
    return 0;
}
