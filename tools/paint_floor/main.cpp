// Paints the picture of a level's floor by its plan, content/devtools/floors/NAME.json, and writes it to
// content/materials/surfaces/NAME.png. To be run after changes of the plan, or of the cover that stands on the
// floor.

#include "../LevelScene.h"
#include "FloorPainter.h"
#include "devtools/floors/FloorPlan.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Picture.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <cstdio>
#include <fstream>
#include <string>

namespace {

// What stands on the floor for the whole match.
std::vector<const Engine::Collider*> FindCover() {
    constexpr float step = 0.3f; // metres: nothing lower darkens the floor
    std::vector<const Engine::Collider*> cover;
    for (const Engine::Collider* collider : Engine::Scenes::FindObjects<Engine::Collider>()) {
        const Engine::Bounds bounds = collider->GetBounds();
        if (!collider->IsTrigger() && !collider->GetRigidbody() && collider->GetSceneObject().GetLayer() == 0 &&
            bounds.max.y > step && bounds.min.y < step)
            cover.push_back(collider);
    }
    return cover;
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "usage: paint_floor CONTENT_FOLDER FLOOR\n");
        return 2;
    }
    const std::string folder = argv[1], name = argv[2];
    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Assets::SetFolder(folder);
    const auto* plan = Engine::Assets::Load<Game::FloorPlan>("devtools/floors/" + name);
    if (!plan) {
        std::fprintf(stderr, "There is no plan of a floor \"%s\"\n", name.c_str());
        return 1;
    }
    FloorPainter painter(*plan);
    painter.Paint();
    const std::string file = folder + "/materials/surfaces/" + name + ".png";
    const auto write = [&] {
        const bool isWritten = Engine::WritePng(painter.ToImage(), file);
        if (!isWritten)
            std::fprintf(stderr, "%s can't be written\n", file.c_str());
        return isWritten;
    };
    if (plan->scene.empty())
        return write() ? 0 : 1;
    if (!std::ifstream(file) && !write()) // the scene shows it from the start
        return 1;
    if (!OpenLevel(plan->scene)) {
        std::fprintf(stderr, "%s lacks the shadows of what stands in the scene %s\n", file.c_str(),
                     plan->scene.c_str());
        return 1;
    }
    painter.Darken(FindCover());
    return write() ? 0 : 1;
}
