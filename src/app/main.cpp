#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <thread>

namespace {

volatile std::sig_atomic_t stopRequested = 0;

void PrintLine(Engine::LogLevel level, std::string_view text) {
    std::FILE* stream = level == Engine::LogLevel::Info ? stdout : stderr;
    const char* mark = level == Engine::LogLevel::Error     ? "error: "
                       : level == Engine::LogLevel::Warning ? "warning: "
                                                            : "";
    std::fprintf(stream, "%s%.*s\n", mark, static_cast<int>(text.size()), text.data());
    std::fflush(stream);
}

} // namespace

int main(int argc, char** argv) {
    double seconds = -1;
    for (int i = 1; i < argc; ++i)
        if (std::string_view(argv[i]) == "--seconds" && i + 1 < argc)
            seconds = std::atof(argv[++i]);

    std::signal(SIGINT, [](int) { stopRequested = 1; });
    std::signal(SIGTERM, [](int) { stopRequested = 1; });
    Engine::Log::AddListener(PrintLine);

    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Scenes::Load("First");

    using Clock = std::chrono::steady_clock;
    auto last = Clock::now();
    while (!stopRequested && (seconds < 0 || world.clock.unscaledTime < seconds)) {
        std::this_thread::sleep_until(last + std::chrono::duration<double>(Engine::World::FixedDeltaTime));
        const auto now = Clock::now();
        world.Step(std::chrono::duration<double>(now - last).count());
        last = now;
    }
    world.Quit();
    return 0;
}
