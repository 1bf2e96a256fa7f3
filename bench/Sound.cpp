// What a match on each level sounds like to one who plays it: how often the mix is too loud for the card, and what
// mixing costs. SOUNDS=/tmp/sounds keeps the mix as a .wav and the number of times that each sound began as a .txt, to
// be listened to or measured ("ffmpeg -i Yard.wav -af ebur128 -f null -").

#include "../tests/battle/TestMatch.h"
#include "core/audio/Ears.h"
#include "engine/audio/SoundMix.h"
#include "engine/base/Bytes.h"
#include "engine/ui/EventSystem.h"
#include "ui/battle/GameScreen.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <fstream>

namespace {

constexpr double Duration = 180; // seconds of the match, at most

// Fetches the mix in a sound card's blocks, by the clock of the match.
class Recorder {
public:
    Recorder() { Engine::SoundMix::Connect(_mix); }

    void Listen(double seconds) {
        _due += seconds * Engine::SoundMix::Frequency;
        for (; _due >= Block; _due -= Block) {
            samples.resize(samples.size() + 2 * Block);
            const std::clock_t from = std::clock();
            _mix->Render(samples.data() + samples.size() - 2 * Block, Block);
            spent += static_cast<double>(std::clock() - from) / CLOCKS_PER_SEC;
        }
    }
    void Write(const std::string& file) const {
        Engine::ByteWriter wave;
        const auto size = static_cast<std::uint32_t>(samples.size() * sizeof(float));
        wave.Write("RIFF", 4), wave.Write<std::uint32_t>(36 + size), wave.Write("WAVEfmt ", 8);
        wave.Write<std::uint32_t>(16), wave.Write<std::uint16_t>(3), wave.Write<std::uint16_t>(2); // floats, stereo
        wave.Write<std::uint32_t>(Engine::SoundMix::Frequency);
        wave.Write<std::uint32_t>(Engine::SoundMix::Frequency * 2 * sizeof(float));
        wave.Write<std::uint16_t>(2 * sizeof(float)), wave.Write<std::uint16_t>(32);
        wave.Write("data", 4), wave.Write<std::uint32_t>(size);
        wave.Write(samples.data(), size);
        std::ofstream(file, std::ios::binary)
            .write(reinterpret_cast<const char*>(wave.Bytes().data()), static_cast<std::streamsize>(wave.Size()));
    }

    std::vector<float> samples;
    double spent = 0;

private:
    static constexpr int Block = 1024;

    std::shared_ptr<Engine::SoundMix> _mix = std::make_shared<Engine::SoundMix>();
    double _due = 0; // frames
};

void Sound(benchmark::State& state, const char* level) {
    for (auto _ : state) {
        TestMatch match(1, true, level);
        Ears ears;
        Recorder recorder;
        match.Start();
        Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
        Game::UI::GameScreen::OpenAlone("templates/hud/GameScreen");

        double end = match.world.clock.time + Duration;
        while (match.world.clock.time < end) {
            match.Step();
            recorder.Listen(Engine::World::FixedDeltaTime);
            ears.Listen();
            if (match.result)
                end = std::min(end, match.world.clock.time + 5); // with the fanfare
            match.result.reset();
        }
        const auto loud =
            std::ranges::count_if(recorder.samples, [](float value) { return std::abs(value) >= 0.999f; });
        state.counters["samples_at_the_limit"] = static_cast<double>(loud);
        state.counters["mixing_percent"] =
            100 * recorder.spent * 2 * Engine::SoundMix::Frequency / static_cast<double>(recorder.samples.size());
        if (const char* folder = std::getenv("SOUNDS")) {
            recorder.Write(std::string(folder) + "/" + level + ".wav");
            std::ofstream list(std::string(folder) + "/" + level + ".txt");
            for (const auto& [name, count] : ears.heard)
                list << name << ' ' << count << '\n';
        }
    }
}
BENCHMARK_CAPTURE(Sound, Yard, "Yard")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Sound, Depot, "Depot")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Sound, Terminal, "Terminal")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Sound, HarborControl, "HarborControl")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Sound, IslandRoyale, "IslandRoyale")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Sound, Lighthouse, "Lighthouse")->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
