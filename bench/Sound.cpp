// What one hears in a fight. A bot plays on each level for a minute, and each sound that decides something is compared
// with all the rest that is heard from the player's place meanwhile: it stands out if for 60 ms it is at least 6 dB
// louder in one of its own thirds of an octave. The first table tells of how many that is true, and at how many moments
// of the fight it would be true for those that come from no place. The second one tells how loud the levels are, and
// the third how far the weapons' shots are apart, on average over octaves and time: two shots of one weapon differ by 1
// dB.
//
//   bench_Sound                     nine levels
//   bench_Sound Yard Depot          only these
//   MATCHES=5 bench_Sound           so many minutes on each, instead of 2
//   SOUNDS=/tmp/sounds bench_Sound  also keeps each match as a .wav

#include "../tests/battle/TestMatch.h"
#include "../tests/core/audio/Ears.h"
#include "Request.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/assets/Assets.h"
#include "engine/audio/SoundMix.h"
#include "engine/base/Bytes.h"
#include "engine/math/Mathf.h"
#include "engine/ui/EventSystem.h"
#include "ui/battle/GameScreen.h"

#include <cmath>
#include <complex>
#include <fstream>
#include <numeric>
#include <set>
#include <span>

namespace {

using namespace Game;
using Engine::AudioSource;
using Engine::SoundMix;

constexpr int Frequency = SoundMix::Frequency;

// The left ear is the real part, the right one the other.
using Recording = std::vector<std::complex<float>>;
// Render and Write both take a recording as plain floats, left and right in turn, so a frame must
// be exactly two floats without padding.
static_assert(sizeof(Recording::value_type) == 2 * sizeof(float));

// Null entries count as infinitely far, so one is returned only if there is nothing else to
// choose. The result is null as well when there are no characters.
const Character* Nearest(const Engine::Vector3& place) {
    const auto& all = BattleManager::Instance()->Characters();
    const auto distance = [&place](const Character* one) {
        return one ? Engine::Vector3::Distance(one->WorldPosition(), place) : INFINITY;
    };
    const auto nearest = std::ranges::min_element(all, {}, distance);
    return nearest == all.end() ? nullptr : *nearest;
}

bool IsClose(const AudioSource& source) {
    constexpr float close = 8; // metres
    const Character* own = BattleManager::Instance()->Viewer();
    return own && Engine::Vector3::Distance(own->WorldPosition(), source.WorldPosition()) < close;
}
// Sources are matched to characters by place alone: whoever stands nearest is taken for the one
// who makes the sound. IsClose has to come first, since it is what rules out a missing viewer
// before own is used.
bool IsCloseEnemy(const AudioSource& source) {
    const Character* own = BattleManager::Instance()->Viewer();
    const Character* nearest = Nearest(source.WorldPosition());
    return IsClose(source) && nearest && nearest->Team() != own->Team();
}
bool IsOwn(const AudioSource& source) {
    return Nearest(source.WorldPosition()) == BattleManager::Instance()->Viewer();
}

// What decides something: its templates below templates/sounds/, and whose sounds count.
struct Cue {
    const char* name;
    std::vector<std::string> templates;
    // Null means that the sound counts wherever it comes from.
    bool (*counts)(const AudioSource&) = nullptr;

    // The order follows the templates, and the first source stands for the whole cue where only
    // one is measured, in Compare and in PrintWeapons.
    std::vector<const AudioSource*> Sources() const {
        std::vector<const AudioSource*> all;
        for (const std::string& path : templates)
            std::ranges::copy(
                Engine::Assets::LoadTemplate("templates/sounds/" + path)->GetComponentsInChildren<AudioSource>(true),
                std::back_inserter(all));
        return all;
    }
};

// A cue is known by its index here: the same number picks its track, marks its moments and names
// its row in the reports. The order is also that of the printed table.
const std::vector<Cue> cues = {
    {"Being hit", {"hits/Own"}},
    {"Losing health without a shot", {"characters/Drained"}},
    {"Low health", {"characters/Heartbeat"}},
    {"An ability is ready", {"abilities/Ready", "abilities/UltimateReady"}},
    {"Hitting", {"hits/Marker"}},
    {"Kill", {"hits/Kill"}},
    {"Kill streak", {"match/KillStreak", "match/KillStreak2", "match/KillStreak3"}},
    {"Rounds empty", {"weapons/Empty"}, IsOwn},
    {"An enemy's steps within 8 m", {"steps/Concrete", "steps/Metal"}, IsCloseEnemy},
    {"A grenade within 8 m", {"explosions/Pin", "explosions/Bounce"}, IsClose},
    {"A bullet that passes", {"hits/Whizz"}},
    {"Point or case taken", {"match/PointTaken"}},
    {"Point or case lost", {"match/PointLost"}},
    {"Last seconds", {"match/LastSeconds"}},
};

// Mixes each cue by itself as well, to the same clock.
class Separator : public SoundMix {
public:
    struct Track {
        SoundMix mix;
        Recording recording;
    };
    struct Moment {
        std::size_t cue;
        std::size_t start; // in the recordings
        std::size_t length;
    };

    Separator() {
        // One second more than Play lasts, so that the tracks need not move while they grow block
        // by block.
        for (Track& track : tracks)
            track.recording.reserve(Frequency * 61);
        // Sounds are recognised by their clip. If two cues shared one, the later cue would get it.
        for (std::size_t cue = 0; cue < cues.size(); ++cue)
            for (const AudioSource* source : cues[cue].Sources())
                _cueOf[source->clip] = cue;
    }

    // Each voice goes to exactly one track, chosen when its id is first seen and kept from then
    // on. A step that began near the viewer thus stays with its cue even if the enemy walks out of
    // range before it ends.
    void SetVoices(std::vector<Voice> voices, double now) override {
        std::map<std::uint64_t, const AudioSource*> sources;
        for (const auto* source :
             Utils::AudioManager::Instance()->GetSceneObject().GetComponentsInChildren<AudioSource>())
            sources[source->VoiceId()] = source;
        std::vector<std::vector<Voice>> split(tracks.size());
        for (Voice voice : voices) {
            // The index cues.size() is the last track, that of all else. A new voice stays there
            // if no source has its id, or if Begin finds that it doesn't count.
            const auto [track, isNew] = _trackOf.try_emplace(voice.id, cues.size());
            if (const auto source = sources.find(voice.id); isNew && source != sources.end())
                track->second = Begin(*source->second);
            // Only the loop's copy is made softer. The voices themselves stay at full strength for
            // the mix that is heard, which gets them last because they are moved away there.
            voice.left *= Soft;
            voice.right *= Soft;
            split[track->second].push_back(std::move(voice));
        }
        for (std::size_t track = 0; track < tracks.size(); ++track)
            tracks[track].mix.SetVoices(std::move(split[track]), now);
        SoundMix::SetVoices(std::move(voices), now);
    }

    // Renders whole blocks only and carries the remainder to the next call: with 1300 frames due,
    // two blocks are made and 276 frames wait. All mixes get the same number of blocks, so one
    // index means the same moment in every recording, which Compare relies on.
    void Listen(double seconds) {
        constexpr int block = 512;
        const auto render = [](SoundMix& mix, Recording& recording) {
            recording.resize(recording.size() + block);
            mix.Render(reinterpret_cast<float*>(&*recording.end() - block), block);
        };
        for (_due += seconds * Frequency; _due >= block; _due -= block) {
            render(*this, heard);
            for (Track& track : tracks)
                render(track.mix, track.recording);
        }
    }

    // As the ears get it, and what makes it up: the cues, then all else, so soft that nothing bends.
    Recording heard;
    std::vector<Track> tracks = std::vector<Track>(cues.size() + 1);
    std::vector<Moment> moments;

    // Alone uses the same factor, so its recordings can be compared with the tracks without
    // scaling.
    static constexpr float Soft = 0.05f;

private:
    // Returns the track for a new voice, and notes the moment if it counts. A clip that fails its
    // cue's condition, such as a team mate's step, joins all else and so becomes part of what the
    // cues must stand out from.
    std::size_t Begin(const AudioSource& source) {
        const auto cue = _cueOf.find(source.clip);
        if (cue == _cueOf.end() || (cues[cue->second].counts && !cues[cue->second].counts(source)))
            return cues.size();
        // What has been rendered so far ends at heard.size(), so the new sound can be heard from
        // the next block on.
        moments.push_back({cue->second, heard.size(), static_cast<std::size_t>(source.clip->Length() * Frequency)});
        return cue->second;
    }

    std::map<const Engine::AudioClip*, std::size_t> _cueOf;
    // Entries stay for the whole match, so an id is judged once and makes at most one moment.
    std::map<std::uint64_t, std::size_t> _trackOf; // by the voice
    double _due = 0;                               // frames
};

// ---- Measures ----

// Into its tones. The size is a power of two.
void Transform(std::span<std::complex<float>> values) {
    const std::size_t size = values.size();
    // Puts the values in the order of their mirrored indices, which lets the steps below work in
    // place. The mirrored index is counted up from its highest bit: for 8 values, i = 1, 2, 3 give
    // 4, 2, 6. Swapping only if i is the smaller one keeps a pair from being swapped back.
    for (std::size_t i = 1, mirrored = 0; i < size; ++i) {
        std::size_t bit = size / 2;
        for (; mirrored & bit; bit /= 2)
            mirrored ^= bit;
        mirrored ^= bit;
        if (i < mirrored)
            std::swap(values[i], values[mirrored]);
    }
    // The factors are kept between calls and their angles depend on the size, so all calls must
    // use the same size. PowersOf always passes 4096 values.
    static std::vector<std::complex<float>> turns;
    for (std::size_t i = turns.size(); i < size / 2; ++i)
        turns.push_back(std::polar(1.0f, -2 * Engine::Mathf::Pi * static_cast<float>(i) / static_cast<float>(size)));
    // Joins transforms of half values into ones twice as long. The table is made for the full
    // size, so shorter ones stride through it: with 8 values and half = 2, i = 1 takes turns[2], a
    // quarter turn.
    for (std::size_t half = 1; half < size; half *= 2)
        for (std::size_t i = 0; i < size; ++i) {
            // This index is the upper one of a pair and has been dealt with together with its
            // lower one.
            if (i & half)
                continue;
            const std::complex<float> turn = turns[(i & (half - 1)) * (size / 2 / half)], odd = values[i + half];
            // The product is written out, without the handling of infinities and NaN that the
            // operator of std::complex may bring along.
            const std::complex<float> turned(odd.real() * turn.real() - odd.imag() * turn.imag(),
                                             odd.real() * turn.imag() + odd.imag() * turn.real());
            values[i + half] = values[i] - turned;
            values[i] += turned;
        }
}

using Sound = std::span<const std::complex<float>>;
using Powers = std::vector<float>; // of the bands, from 88 Hz on

// Of what both ears hear; so many bands make an octave.
Powers PowersOf(Sound sound, int perOctave) {
    // A sound must not have more frames than this. A shorter one is followed by zeros, so the
    // tones are equally far apart whatever its length.
    constexpr std::size_t size = 4096;
    // Seven octaves reach from 88 Hz to 88 * 128 = 11264 Hz. That makes 21 bands by thirds and 7
    // by octaves.
    constexpr double lowest = 88, octaves = 7;
    std::vector<std::complex<float>> values(size);
    for (std::size_t i = 0; i < sound.size(); ++i) {
        // The squared sine fades the sound in and out. Cut off abruptly, it would spill power into
        // bands where it has none.
        const float edge = std::sin(Engine::Mathf::Pi * static_cast<float>(i) / static_cast<float>(sound.size()));
        values[i] = sound[i] * edge * edge;
    }
    Transform(values);
    Powers powers(static_cast<std::size_t>(octaves * perOctave));
    for (std::size_t i = 1; i < size / 2; ++i) {
        // With three bands to an octave, a tone of 176 Hz is one octave above the lowest and falls
        // in band 3. The sign is checked before the cast, because the cast would round -0.5 to
        // band 0.
        const double band = std::log2(static_cast<double>(i) * Frequency / size / lowest) * perOctave;
        // With the ears as real and imaginary part, a tone and its mirror image together hold
        // twice the power of left plus right. One transform therefore serves both ears, and the
        // factor of two cancels out wherever powers are compared.
        if (band >= 0 && band < static_cast<double>(powers.size()))
            powers[static_cast<std::size_t>(band)] += std::norm(values[i]) + std::norm(values[size - i]);
    }
    return powers;
}

constexpr std::size_t Hop = Frequency / 50;

// By thirds of an octave, in windows of 60 ms that begin each 20 ms.
std::vector<Powers> CourseOf(Sound sound) {
    std::vector<Powers> course;
    // Only full windows count: ten hops of sound give eight of them, and less than three hops give
    // none.
    for (std::size_t at = 0; at + 3 * Hop <= sound.size(); at += Hop)
        course.push_back(PowersOf(sound.subspan(at, 3 * Hop), 3));
    return course;
}

// Both are compared window by window, as far as the shorter one goes. With 100 as the cue's
// loudest third, a third with 12 passes against 3 in the rest, but one with 9 never does, however
// quiet the rest is. Without that floor, faint traces of a cue would count wherever the rest is
// silent.
bool StandsOut(std::span<const Powers> cue, std::span<const Powers> rest) {
    constexpr float own = 0.1f, clear = 4; // of the power of the loudest third; 6 dB
    float loudest = 0;
    for (const Powers& powers : cue)
        loudest = std::max(loudest, std::ranges::max(powers));
    for (std::size_t at = 0; at < std::min(cue.size(), rest.size()); ++at)
        for (std::size_t third = 0; third < cue[at].size(); ++third)
            if (cue[at][third] >= own * loudest && cue[at][third] >= clear * rest[at][third])
                return true;
    return false;
}

// In LUFS: as the ear weighs it, without the pauses.
double Loudness(const Recording& heard) {
    struct Filter {
        double b0, b1, b2, a1, a2;
        std::complex<double> x1{}, x2{}, y1{}, y2{};
        // Keeps the last two inputs and outputs, so samples must come in order and each recording
        // needs fresh filters. The factors are real, so left and right pass through together
        // without mixing.
        std::complex<double> Pass(std::complex<double> x) {
            const auto y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
            x2 = std::exchange(x1, x);
            y2 = std::exchange(y1, y);
            return y;
        }
    };
    // The factors of both filters hold for one sampling rate only and would have to be worked out
    // anew if Frequency changed.
    Filter head{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, 0.73248077421585};
    Filter deep{1, -2, 1, -1.99004745483398, 0.99007225036621};
    constexpr std::size_t step = Frequency / 10;
    // Mean power of each tenth of a second. An incomplete one at the end is dropped.
    std::vector<double> steps(heard.size() / step);
    for (std::size_t i = 0; i < steps.size() * step; ++i)
        steps[i / step] += std::norm(deep.Pass(head.Pass(heard[i]))) / step;
    std::vector<double> blocks;
    // Each block spans 0.4 s and begins 0.1 s after the one before, so 600 steps make 597 blocks.
    // Adding 4 to i instead of taking it from the size keeps the unsigned count from wrapping when
    // there are fewer than four.
    for (std::size_t i = 0; i + 4 <= steps.size(); ++i)
        blocks.push_back(std::accumulate(&steps[i], &steps[i] + 4, 0.0) / 4);
    // Removes the quieter blocks for good, so a second call works on what the first one has left.
    // With no block left the mean is 0 instead of a division by zero.
    const auto meanAbove = [&blocks](double least) {
        std::erase_if(blocks, [least](double power) { return power < least; });
        return std::accumulate(blocks.begin(), blocks.end(), 0.0) / std::max<double>(1, blocks.size());
    };
    const auto decibels = [](double power) {
        // The tiny addend keeps the logarithm finite: complete silence gives about -120.7.
        return -0.691 + 10 * std::log10(power + 1e-12);
    };
    constexpr double silence = 1e-7, pause = 0.1; // of the mean
    // The inner call runs first and drops silence. A tenth of the mean of what remains, 10 dB
    // below it, is then the limit for a pause, so long silences can't pull that limit down.
    return decibels(meanAbove(pause * meanAbove(silence)));
}

// What is heard of a source right at the ear.
Recording Alone(const AudioSource& source, double seconds) {
    // A new mix with this voice alone, equally loud in both ears and without any loss over
    // distance.
    SoundMix mix;
    mix.SetVoices({{.samples = source.clip->Samples(),
                    .left = source.volume * Separator::Soft,
                    .right = source.volume * Separator::Soft,
                    .pitch = source.pitch}},
                  0);
    Recording recording(static_cast<std::size_t>(seconds * Frequency));
    mix.Render(reinterpret_cast<float*>(recording.data()), static_cast<int>(recording.size()));
    return recording;
}

// ---- Matches ----

struct Order {
    std::string level;
    int seed;
};

class Report {
public:
    // The row already holds a tab between its name and its column, so a line has three fields,
    // such as "3", "heard" and "1", as main reads them.
    void Add(const std::string& row, double value) { _lines += Engine::Format("{0}\t{1}\n", row, value); }
    // At once, or the lines of others get between.
    void Tell(std::FILE* file) const {
        if (::write(::fileno(file), _lines.data(), _lines.size()) < 0)
            std::abort();
    }

private:
    std::string _lines;
};

void Write(const Recording& heard, const std::string& file) {
    Engine::ByteWriter wave;
    const auto size = static_cast<std::uint32_t>(heard.size() * sizeof(heard[0]));
    // The first size counts what follows it: 4 bytes of "WAVE", 24 of the format with its header
    // and 8 of the data's header make 36, then come the samples.
    wave.Write("RIFF", 4), wave.Write<std::uint32_t>(36 + size), wave.Write("WAVEfmt ", 8);
    wave.Write<std::uint32_t>(16), wave.Write<std::uint16_t>(3), wave.Write<std::uint16_t>(2); // floats, stereo
    wave.Write<std::uint32_t>(Frequency), wave.Write<std::uint32_t>(Frequency * sizeof(heard[0]));
    wave.Write<std::uint16_t>(sizeof(heard[0])), wave.Write<std::uint16_t>(32);
    wave.Write("data", 4), wave.Write<std::uint32_t>(size);
    wave.Write(heard.data(), size);
    std::ofstream(file, std::ios::binary)
        .write(reinterpret_cast<const char*>(wave.Bytes().data()), static_cast<std::streamsize>(wave.Size()));
}

void Compare(const Separator& ears, Report& report) {
    // The whole is summed from the soft tracks, not taken from what was heard: a mix that bends at
    // its limit isn't the sum of its parts, and taking a cue out of it would leave traces.
    Recording whole = ears.tracks.back().recording;
    for (std::size_t cue = 0; cue < cues.size(); ++cue)
        std::ranges::transform(whole, ears.tracks[cue].recording, whole.begin(), std::plus());
    const std::vector<Powers> course = CourseOf(whole);
    for (std::size_t cue = 0; cue < cues.size(); ++cue) {
        const Recording& own = ears.tracks[cue].recording;
        Recording rest(whole.size());
        // The rest contains the other cues too. Overlapping sounds of the same cue are all on the
        // cue's side, so they don't hide one another.
        std::ranges::transform(whole, own, rest.begin(), std::minus());
        for (const Separator::Moment& moment : ears.moments) {
            if (moment.cue != cue)
                continue;
            constexpr std::size_t wait = Frequency / 10; // until the mix is through with it
            // A sound that starts shortly before the end of the match is judged by the part that
            // was still recorded.
            const std::size_t length = std::min(moment.length + wait, whole.size() - moment.start);
            // True and false are stored as 1 and 0, so the mean over all matches is the share that
            // stood out.
            report.Add(Engine::Format("{0}\theard", cue),
                       StandsOut(CourseOf({&own[moment.start], length}), CourseOf({&rest[moment.start], length})));
        }
        const AudioSource& source = *cues[cue].Sources().front();
        // How loud a sound with a place is depends on where it is, so it can't be tried at any
        // moment. Its last column stays empty.
        if (source.spatialBlend > 0)
            continue;
        const std::vector<Powers> alone = CourseOf(Alone(source, std::min(source.clip->Length() + 0.1, 1.0)));
        // Tries the cue once a second, as Frequency / Hop windows make one second. A minute gives
        // about 59 trials for a cue of a second. Here the whole is the rest, including the times
        // when the cue really played.
        for (std::size_t start = 0; start + alone.size() < course.size(); start += Frequency / Hop)
            report.Add(Engine::Format("{0}\tany", cue), StandsOut(alone, {&course[start], alone.size()}));
    }
}

void Play(const Order& order, Report& report) {
    constexpr double duration = 60; // seconds
    TestMatch match(static_cast<std::uint64_t>(order.seed), true, order.level);
    const Ears ears;
    match.Start();
    const auto separator = std::make_shared<Separator>();
    SoundMix::Connect(separator);
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    // The minute is counted on the match's own clock, so the result doesn't depend on how fast the
    // machine is. Each step is followed by rendering just as much sound.
    for (const double end = match.world.clock.time + duration; match.world.clock.time < end;) {
        match.Step();
        separator->Listen(Engine::World::FixedDeltaTime);
    }
    Compare(*separator, report);
    // A frame counts once, even if both ears are at the limit. This is asked of the full mix,
    // since the tracks are too soft to get there.
    const auto isBent = [](std::complex<float> value) {
        return std::max(std::abs(value.real()), std::abs(value.imag())) >= 0.999f;
    };
    // These rows are named by the level, those of Compare by the cue's number, so both fit in the
    // same map.
    report.Add(order.level + "\tloudness", Loudness(separator->heard));
    report.Add(order.level + "\tlimit", static_cast<double>(std::ranges::count_if(separator->heard, isBent)));
    if (const char* folder = std::getenv("SOUNDS"))
        Write(separator->heard, Engine::Format("{0}/{1}-{2}.wav", folder, order.level, order.seed));
}

// ---- Tables ----

using Numbers = std::map<std::string, std::map<std::string, std::vector<double>>>; // by row and column

double Mean(const std::vector<double>& values) {
    return std::accumulate(values.begin(), values.end(), 0.0) / std::max<double>(1, values.size());
}

// The numbers can't be const: looking up a cue that was never heard adds an empty row, which
// prints as 0 sounds and a blank percentage.
void PrintCues(Numbers& numbers) {
    std::puts("| Stands out | of | % | at any moment, % |\n| --- | --- | --- | --- |");
    for (std::size_t cue = 0; cue < cues.size(); ++cue) {
        auto& row = numbers[std::to_string(cue)];
        const auto percent = [](const std::vector<double>& moments) {
            return moments.empty() ? std::string() : std::to_string(std::lround(100 * Mean(moments)));
        };
        std::printf("| %s | %zu | %s | %s |\n", cues[cue].name, row["heard"].size(), percent(row["heard"]).c_str(),
                    percent(row["any"]).c_str());
    }
}

void PrintLevels(const std::vector<std::string>& levels, Numbers& numbers) {
    std::puts("\n| Level | LUFS | values at the limit, in a minute |\n| --- | --- | --- |");
    for (const std::string& level : levels)
        std::printf("| %s | %.1f | %.0f |\n", level.c_str(), Mean(numbers[level]["loudness"]),
                    Mean(numbers[level]["limit"]));
}

// What one hears of the first moments, in decibels, by octaves and times.
std::vector<double> Course(const AudioSource& source) {
    // Eight steps of 50 ms with seven octaves each give 56 values, from the first 0.4 s of the
    // shot.
    constexpr std::size_t step = Frequency / 20, steps = 8;
    constexpr double leastShare = 1e-4; // of the loudest; nobody hears what is below
    const Recording recording = Alone(source, 0.5);
    std::vector<double> course;
    for (std::size_t i = 0; i < steps; ++i)
        std::ranges::copy(PowersOf({&recording[i * step], step}, 1), std::back_inserter(course));
    // Everything more than 40 dB below the shot's loudest value is raised to that level, so
    // differences between inaudible parts don't add to the distance.
    const double least = leastShare * std::ranges::max(course);
    for (double& power : course)
        power = 10 * std::log10(std::max(power, least));
    return course;
}

void PrintWeapons() {
    const std::vector<std::string> names = {"Pistol",  "Revolver",   "SMG",    "Rifle",
                                            "Shotgun", "MachineGun", "Sniper", "Launcher"};
    std::vector<std::vector<double>> courses;
    std::string title = "\n| dB apart |", line = "| --- |";
    for (const std::string& name : names) {
        // The cue and its list last only for this line, but the list holds pointers, and the
        // source they lead to belongs to the loaded template.
        courses.push_back(Course(*Cue{"", {"weapons/" + name}}.Sources().front()));
        title += " " + name + " |";
        line += " --- |";
    }
    std::printf("%s\n%s\n", title.c_str(), line.c_str());
    for (std::size_t row = 0; row < names.size(); ++row) {
        std::printf("| %s |", names[row].c_str());
        // The distance is the same both ways and zero to itself, so only the columns before the
        // row's own weapon are filled.
        for (std::size_t column = 0; column < row; ++column) {
            double sum = 0;
            for (std::size_t i = 0; i < courses[row].size(); ++i)
                sum += std::abs(courses[row][i] - courses[column][i]);
            std::printf(" %.1f |", sum / static_cast<double>(courses[row].size()));
        }
        // Leaves one bar for each column without a number: the third row has two numbers and then
        // six bars, which close its six empty cells.
        std::puts(std::string(2 * (names.size() - row), '|').substr(names.size() - row).c_str());
    }
}

} // namespace

int main(int count, char** arguments) {
    std::vector<std::string> levels(arguments + 1, arguments + count);
    if (levels.empty())
        levels = {"Yard",        "Depot",      "Terminal",         "HarborControl",
                  "HarborPoint", "HarborCase", "IslandFreeForAll", "IslandRoyale",
                  "Lighthouse"};
    std::vector<Order> orders;
    // Every level is played once with each seed: nine levels and two matches make 18 orders.
    for (int seed = 1; seed <= Setting("MATCHES", 2); ++seed)
        for (const std::string& level : levels)
            orders.push_back({level, seed});

    // The matches may end in any order. Each one adds its whole report to this file, and only then
    // is it read from the start.
    std::FILE* told = std::tmpfile(); // by those who play
    DoAtOnce(orders, [told](const Order& order) {
        Report report;
        Play(order, report);
        report.Tell(told);
    });
    Numbers numbers;
    std::rewind(told);
    std::array<char, 100> row{}, column{};
    // The fields are split at tabs, so a name may contain spaces. At most 99 characters are read
    // into each array, which leaves room for the closing zero.
    for (double value = 0; std::fscanf(told, "%99[^\t]\t%99[^\t]\t%lf\n", row.data(), column.data(), &value) == 3;)
        numbers[row.data()][column.data()].push_back(value);

    PrintCues(numbers);
    PrintLevels(levels, numbers);
    const TestWorld world;
    PrintWeapons();
}
