#pragma once

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

// Where a level's baked grid lies, on which the grid object of its scene stands.
inline std::string GridOf(const std::string& scene) {
    return "scenes/" + scene + "Grid";
}

// A new level names its grid before there is one.
inline void BeginGrid(const std::string& scene) {
    namespace Files = std::filesystem;
    const std::string folder = Engine::Assets::Folder() + "/", grid = GridOf(scene);
    const auto isNamedIn = [&grid](const Files::path& file) {
        std::ifstream stream(file);
        return std::string(std::istreambuf_iterator<char>(stream), {}).find('"' + grid + '"') != std::string::npos;
    };
    if (Files::exists(folder + grid + ".json"))
        return;
    bool isNamed = isNamedIn(folder + "scenes/" + scene + ".json");
    for (const auto& entry : Files::directory_iterator(folder + "templates/levels"))
        isNamed = isNamed || (entry.is_regular_file() && isNamedIn(entry.path()));
    if (isNamed)
        std::ofstream(folder + grid + ".json") << "{ \"name\": \"Grid\" }\n";
}

// Opens it as it is before a match. False, with the reason printed, when it can't be loaded.
inline bool OpenLevel(const std::string& scene) {
    const int listener = Engine::Log::AddListener([](Engine::LogLevel level, std::string_view text) {
        if (level != Engine::LogLevel::Info)
            std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
    });
    BeginGrid(scene);
    const auto load = Engine::Scenes::Load(scene);
    while (!load->IsDone())
        Engine::World::Current().Step(Engine::World::FixedDeltaTime);
    Engine::Log::RemoveListener(listener);
    return !load->HasFailed();
}
