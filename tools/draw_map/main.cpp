// Draws the pictures of a level that menus show, as it is before a match, without anybody in it. From straight above,
// in plain daylight, for content/ui/maps, or as a camera of the scene sees it, for content/ui/waiting. To be run when
// one sees from there what has changed.

#include "../FinePicture.h"
#include "../LevelScene.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Lighting.h"
#include "engine/graphics/SceneView.h"
#include "engine/graphics/Window.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/World.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>

namespace {

struct Size {
    int width, height;
    float Aspect() const { return static_cast<float>(width) / static_cast<float>(height); }
};

// With so much of its light.
bool Write(const Engine::Picture& picture, Size size, int percent, const std::string& file) {
    const auto window = Engine::Window::OpenHidden(size.width * Fineness, size.height * Fineness);
    if (!window)
        return false;
    window->Draw(picture);
    Engine::Image image = Shrink(window->Read());
    for (std::size_t i = 0; i < image.pixels.size(); ++i)
        if (i % 4 < 3)
            image.pixels[i] = static_cast<std::uint8_t>(image.pixels[i] * percent / 100);
    if (Engine::WritePng(image, file))
        return true;
    std::fprintf(stderr, "%s can't be written\n", file.c_str());
    return false;
}

// What moves is somewhere else later on.
void LeaveOnlyTheLevel() {
    for (Engine::Light* light : Engine::Scenes::FindObjects<Engine::Light>())
        light->SetEnabled(false);
    for (const Engine::Rigidbody* body : Engine::Scenes::FindObjects<Engine::Rigidbody>())
        body->GetSceneObject().SetActive(false);
}

bool DrawFromAbove(float metres, const std::string& file) {
    constexpr Size size{480, 330};
    constexpr int light = 68; // percent: signs and names are read on it
    constexpr float height = 90;
    LeaveOnlyTheLevel();
    Engine::SceneObject& eye = Engine::SceneObject::Create("Eye");
    eye.GetTransform().SetPosition({0, height, 0});
    eye.GetTransform().SetRotation(Engine::Quaternion::Euler(90, 0, 0));
    auto& camera = eye.AddComponent<Engine::Camera>();
    camera.orthographic = true;
    camera.orthographicSize = metres / size.Aspect() / 2;
    camera.background = {0.13f, 0.17f, 0.23f, 1};
    Engine::Picture picture;
    camera.Draw(picture, size.Aspect());
    picture.light.hazeStart = 1000;
    picture.light.hazeEnd = 2000;
    return Write(picture, size, light, file);
}

bool DrawFrom(const std::string& name, Size size, const std::string& file) {
    const auto cameras = Engine::Scenes::FindObjects<Engine::Camera>();
    const auto camera = std::ranges::find_if(
        cameras, [&name](const Engine::Camera* camera) { return camera->GetSceneObject().name == name; });
    if (camera == cameras.end()) {
        std::fprintf(stderr, "The scene has no camera \"%s\". It has:", name.c_str());
        for (const Engine::Camera* other : cameras)
            std::fprintf(stderr, " %s", other->GetSceneObject().name.c_str());
        std::fprintf(stderr, "\n");
        return false;
    }
    Engine::Picture picture;
    (*camera)->Draw(picture, size.Aspect());
    return Write(picture, size, 100, file);
}

} // namespace

int main(int argc, char** argv) {
    constexpr float mapWidth = 66; // on which the signs of a level's record are in their places
    Size size{1760, 792};
    const std::string view = argc > 4 ? argv[4] : "";
    char* rest = nullptr;
    const float metres = view.empty() ? mapWidth : std::strtof(view.c_str(), &rest);
    const bool isMap = view.empty() || *rest == '\0';
    const bool hasSize = argc < 6 || (!isMap && std::sscanf(argv[5], "%dx%d", &size.width, &size.height) == 2);
    if (argc < 4 || argc > 6 || !hasSize || (isMap && !(metres > 0)) || size.width <= 0 || size.height <= 0) {
        std::fprintf(stderr, "usage: draw_map CONTENT_FOLDER SCENE MAP [METRES_FROM_WEST_TO_EAST]\n"
                             "       draw_map CONTENT_FOLDER SCENE PICTURE CAMERA [WIDTHxHEIGHT]\n");
        return 2;
    }
    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Assets::SetFolder(argv[1]);
    if (!OpenLevel(argv[2]))
        return 1;
    const std::string folder = std::string(argv[1]) + "/ui/", file = std::string(argv[3]) + ".png";
    return (isMap ? DrawFromAbove(metres, folder + "maps/" + file) : DrawFrom(view, size, folder + "waiting/" + file))
               ? 0
               : 1;
}
