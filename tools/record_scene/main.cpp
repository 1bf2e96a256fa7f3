// Records cut scenes: plays a stage, a scene whose directors record, and writes what its actors did to
// content/recordings/NAME.json, after the actors' names. Directors that play then show it in a match.

#include "battle_net/NetworkConfig.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/Director.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "engine/assets/Assets.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>

using Vexnet::NetworkEnviroment;

namespace {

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
    if (argc != 4) {
        std::fprintf(stderr, "usage: record_scene CONTENT_FOLDER SCENE SECONDS\n");
        return 2;
    }
    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Assets::SetFolder(argv[1]);
    NetworkEnviroment::Init(Vexnet::NetworkType::Offline, *Vexnet::NetworkConfig::Instance());
    const auto load = Engine::Scenes::Load(argv[2]);
    while (!load->IsDone())
        world.Step(Engine::World::FixedDeltaTime);
    NetworkEnviroment::World().Init(true);
    NetworkEnviroment::World().SetCountdownUntilPreparation(0);
    for (double left = std::atof(argv[3]); left > 0; left -= Engine::World::FixedDeltaTime) {
        world.Step(Engine::World::FixedDeltaTime);
        NetworkEnviroment::TimeManager().FixedUpdate();
        NetworkEnviroment::World().FixedUpdate();
        NetworkEnviroment::World().Update();
    }
    int result = 0;
    for (Vexnet::Director* director : Engine::Scenes::FindObjects<Vexnet::Director>()) {
        director->OnApplicationQuit();
        for (const auto* actor : director->GetSceneObject().GetComponentsInChildren<Vexnet::NetworkIdentity>()) {
            const std::string file = std::string(argv[1]) + "/recordings/" + director->GetSceneObject().name + ".json";
            if (!actor->Storage() || Write(file, *actor->Storage()))
                continue;
            std::fprintf(stderr, "%s can't be written\n", file.c_str());
            result = 1;
        }
    }
    NetworkEnviroment::World().Shutdown();
    NetworkEnviroment::Shutdown();
    return result;
}
