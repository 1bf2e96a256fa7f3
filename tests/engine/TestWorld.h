#pragma once

#include "engine/base/Log.h"
#include "engine/device/Storage.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <string>
#include <vector>

// A fresh world that is the current one while it stands, with a data folder of its own. It keeps what is logged
// meanwhile. In tests it is always the same plain Wednesday; TEST_TIME (Unix seconds) in the environment tries another
// moment.
class TestWorld {
public:
    // Of the world around it, if there is one.
    static double FirstMoment() {
        if (Engine::World::HasCurrent())
            return Engine::Time::UtcNow();
        constexpr double noonOfDecember2 = 1'796'212'800; // of 2026, in UTC; the zombies' days are on
        const char* asked = std::getenv("TEST_TIME");
        return asked ? std::atof(asked) : noonOfDecember2;
    }

    explicit TestWorld(double utcAtStart = FirstMoment())
        : _scope(world), _listener(Engine::Log::AddListener([this](Engine::LogLevel level, std::string_view text) {
              std::lock_guard lock(_mutex);
              _lines.push_back({level, std::string(text)});
          })),
          _folder(Root() / (std::to_string(::getpid()) + "-" + std::to_string(_listener))) {
        world.clock.utcAtStart = utcAtStart;
        Engine::Storage::SetFolder(_folder.string());
    }
    ~TestWorld() {
        Engine::Log::RemoveListener(_listener);
        Remove(_folder);
    }

    void Step(double seconds = Engine::World::FixedDeltaTime) { world.Step(seconds); }

    // Frames of one fixed step each.
    void Run(double seconds) {
        for (double left = seconds; left > 1e-9; left -= Engine::World::FixedDeltaTime)
            Step();
    }

    std::vector<std::string> Logged(Engine::LogLevel level) const {
        std::lock_guard lock(_mutex);
        std::vector<std::string> texts;
        for (const auto& [lineLevel, text] : _lines)
            if (lineLevel == level)
                texts.push_back(text);
        return texts;
    }
    std::vector<std::string> Errors() const { return Logged(Engine::LogLevel::Error); }
    std::vector<std::string> Warnings() const { return Logged(Engine::LogLevel::Warning); }

    void ForgetLog() {
        std::lock_guard lock(_mutex);
        _lines.clear();
    }

    Engine::World world;

private:
    // Where all of this process write, and of those that it divides into. What outlives a test's world, such as a
    // server, writes there once more.
    static const std::filesystem::path& Root() {
        static const struct Folder {
            Folder() { Remove(path); } // of a process that was ended and had the same number
            ~Folder() { Remove(path); }

            const std::filesystem::path path =
                std::filesystem::temp_directory_path() / ("test-" + std::to_string(::getpid()));
        } root;
        return root.path;
    }

    static void Remove(const std::filesystem::path& folder) {
        std::error_code error;
        std::filesystem::remove_all(folder, error);
    }

    mutable std::mutex _mutex;
    std::vector<std::pair<Engine::LogLevel, std::string>> _lines;
    Engine::World::Scope _scope;
    int _listener;
    std::filesystem::path _folder; // made by the first file that is written
};
