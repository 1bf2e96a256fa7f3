// Draws a level from straight above in plain daylight, as it is before a match, and writes that to
// content/ui/maps/MAP.png. To be run when one sees from there what has changed.

#include "engine/assets/Assets.h"
#include "engine/graphics/Lighting.h"
#include "engine/graphics/SceneView.h"
#include "engine/graphics/Window.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/World.h"

#include <cstdio>
#include <cstdlib>
#include <string>

namespace {

constexpr int Width = 480, Height = 330, Fineness = 3;
constexpr int Light = 68; // percent: signs and names are read on it

Engine::Image Shrink(const Engine::Image& fine) {
    Engine::Image image{Width, Height, {}};
    image.pixels.reserve(std::size_t{4} * Width * Height);
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x)
            for (int channel = 0; channel < 4; ++channel) {
                int sum = 0;
                for (int i = 0; i < Fineness * Fineness; ++i) {
                    const int row = y * Fineness + i / Fineness, column = x * Fineness + i % Fineness;
                    sum += fine.pixels[static_cast<std::size_t>((row * fine.width + column) * 4 + channel)];
                }
                const int mean = sum / (Fineness * Fineness);
                image.pixels.push_back(static_cast<std::uint8_t>(channel < 3 ? mean * Light / 100 : mean));
            }
    return image;
}

// What moves is somewhere else later on.
void LeaveOnlyTheLevel() {
    for (Engine::Light* light : Engine::Scenes::FindObjects<Engine::Light>())
        light->SetEnabled(false);
    for (const Engine::Rigidbody* body : Engine::Scenes::FindObjects<Engine::Rigidbody>())
        body->GetSceneObject().SetActive(false);
}

} // namespace

int main(int argc, char** argv) {
    const float metres = argc == 5 ? std::strtof(argv[4], nullptr) : 0;
    if (metres <= 0) {
        std::fprintf(stderr, "usage: draw_map CONTENT_FOLDER SCENE MAP METRES_FROM_WEST_TO_EAST\n");
        return 2;
    }
    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Assets::SetFolder(argv[1]);
    const auto window = Engine::Window::OpenHidden(Width * Fineness, Height * Fineness);
    if (!window)
        return 1;
    const auto load = Engine::Scenes::Load(argv[2]);
    while (!load->IsDone())
        world.Step(Engine::World::FixedDeltaTime);
    if (load->HasFailed())
        return 1;
    LeaveOnlyTheLevel();

    constexpr float height = 90, aspect = float{Width} / Height;
    Engine::SceneObject& eye = Engine::SceneObject::Create("Eye");
    eye.GetTransform().SetPosition({0, height, 0});
    eye.GetTransform().SetRotation(Engine::Quaternion::Euler(90, 0, 0));
    auto& camera = eye.AddComponent<Engine::Camera>();
    camera.orthographic = true;
    camera.orthographicSize = metres / aspect / 2;
    camera.background = {0.13f, 0.17f, 0.23f, 1};
    Engine::Picture picture;
    camera.Draw(picture, aspect);
    picture.light.hazeStart = 1000;
    picture.light.hazeEnd = 2000;
    window->Draw(picture);
    return Engine::WritePng(Shrink(window->Read()), std::string(argv[1]) + "/ui/maps/" + argv[3] + ".png") ? 0 : 1;
}
