#include "engine/audio/SoundCard.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/device/SystemServices.h"
#include "engine/graphics/Window.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <thread>

namespace {

constexpr const char* help =
    "Usage: ./play [options]\n"
    "  --headless      no window and no sound\n"
    "  --seconds N     end after N seconds\n"
    "  --help          show this text\n";

struct Options {
    bool headless = false;
    double seconds = -1;
};

volatile std::sig_atomic_t stopRequested = 0;

void PrintLine(Engine::LogLevel level, std::string_view text) {
    std::FILE* stream = level == Engine::LogLevel::Info ? stdout : stderr;
    const char* mark = level == Engine::LogLevel::Error     ? "error: "
                       : level == Engine::LogLevel::Warning ? "warning: "
                                                            : "";
    std::fprintf(stream, "%s%.*s\n", mark, static_cast<int>(text.size()), text.data());
    std::fflush(stream);
}

// Nothing when the program has nothing left to do: the help was shown, or the command line is wrong.
std::optional<Options> ReadOptions(int argc, char** argv, int& result) {
    Options options;
    for (int i = 1; i < argc; ++i) {
        const std::string_view argument = argv[i];
        if (argument == "--headless") {
            options.headless = true;
        } else if (argument == "--seconds" && i + 1 < argc) {
            options.seconds = std::atof(argv[++i]);
        } else {
            const bool asked = argument == "--help";
            std::fprintf(asked ? stdout : stderr, "%s%s", asked ? "" : "Unknown option.\n", help);
            result = asked ? 0 : 2;
            return std::nullopt;
        }
    }
    return options;
}

} // namespace

int main(int argc, char** argv) {
    int result = 0;
    const std::optional<Options> options = ReadOptions(argc, argv, result);
    if (!options)
        return result;

    std::signal(SIGINT, [](int) { stopRequested = 1; });
    std::signal(SIGTERM, [](int) { stopRequested = 1; });
    Engine::Log::AddListener(PrintLine);

    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::SystemServices::Use(std::make_unique<Engine::DesktopServices>());
    Engine::Random::Rules().Seed(
        static_cast<std::uint64_t>(std::chrono::system_clock::now().time_since_epoch().count()));
    const auto sound = options->headless ? nullptr : Engine::SoundCard::Open();
    const auto window = options->headless ? nullptr : Engine::Window::Open("Quellbrim", 1280, 720);
    Engine::Scenes::Load("First");

    using Clock = std::chrono::steady_clock;
    auto last = Clock::now();
    while (!stopRequested && (options->seconds < 0 || world.clock.unscaledTime < options->seconds)) {
        if (window && !window->HandleSystemEvents())
            break;
        std::this_thread::sleep_until(last + std::chrono::duration<double>(Engine::World::FixedDeltaTime));
        const auto now = Clock::now();
        world.Step(std::chrono::duration<double>(now - last).count());
        last = now;
    }
    world.Quit();
    return 0;
}
