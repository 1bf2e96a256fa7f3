// Paints the picture of a level's floor by its plan, content/devtools/floors/NAME.json, and writes it to
// content/materials/surfaces/NAME.png. To be run after changes of the plan, or of the cover that stands on the
// floor.

#include "FloorPainter.h"
#include "devtools/floors/FloorPlan.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Picture.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <cstdio>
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
    if (!plan->scene.empty()) {
        const auto load = Engine::Scenes::Load(plan->scene);
        while (!load->IsDone())
            world.Step(Engine::World::FixedDeltaTime);
        painter.Darken(FindCover());
    }
    const std::string file = folder + "/materials/surfaces/" + name + ".png";
    if (!Engine::WritePng(painter.ToImage(), file)) {
        std::fprintf(stderr, "%s can't be written\n", file.c_str());
        return 1;
    }
    return 0;
}
