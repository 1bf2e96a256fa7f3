// Bakes the navigation grid of a level and writes it beside its scene: content/scenes/NAMEGrid.json, the template on
// which the scene's grid object stands. To be run whenever the level's walls and floors have changed.

#include "../LevelScene.h"
#include "bots/Grid.h"
#include "engine/assets/Assets.h"
#include "engine/json/Json.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <cstdio>
#include <fstream>

namespace {

using Game::AI::Grid;

// One node on each line; what follows the last unusual value is left out.
std::string ToText(const Grid& grid) {
    std::string lines;
    for (const Grid::Node& node : grid.Nodes()) {
        Engine::Json fields = Engine::Json::Array();
        Engine::Json& position = fields.Add(Engine::Json::Array());
        for (const float value : {node.position.x, node.position.y, node.position.z})
            position.Add(value);
        if (node.isActive) {
            fields.Add(node.isActive);
            fields.Add(node.isReachable);
            Engine::Json& edges = fields.Add(Engine::Json::Array());
            for (const Grid::Edge& edge : node.edges)
                edges.Add(edge.nodeIndex);
        }
        lines += (lines.empty() ? "" : ",\n") + fields.ToText();
    }
    return "{ \"name\": \"Grid\", \"components\": [{ \"class\": \"Game::AI::Grid\", \"_nodes\": [\n" + lines +
           "\n] }] }\n";
}

bool Write(const std::string& file, const std::string& text) {
    std::ofstream stream(file, std::ios::binary);
    stream << text;
    stream.close();
    return !stream.fail();
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "usage: bake_grid CONTENT_FOLDER SCENE\n");
        return 2;
    }
    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Assets::SetFolder(argv[1]);
    if (!OpenLevel(argv[2]))
        return 1;
    Grid* grid = Engine::Scenes::FindObject<Grid>();
    if (!grid) {
        std::fprintf(stderr, "The scene \"%s\" has no navigation grid\n", argv[2]);
        return 1;
    }
    grid->Bake();
    const std::string file = std::string(argv[1]) + "/" + GridOf(argv[2]) + ".json";
    if (!Write(file, ToText(*grid))) {
        std::fprintf(stderr, "%s can't be written\n", file.c_str());
        return 1;
    }
    return 0;
}
