/*
 * Plays made-up clips through an AudioSource and reads the rendered samples, so that loudness,
 * place, timing and filtering become numbers to compare. The fixture joins a world, a SoundMix and
 * one source. A test changes the source, steps the world so that the change is taken up, and then
 * calls Render for interleaved stereo blocks, as a card would fetch them. One test opens a
 * SoundCard that writes to a file instead, and the last one checks how WAV files are read.
 */
#include "engine/TestWorld.h"

#include "engine/assets/Assets.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/SoundCard.h"
#include "engine/audio/SoundMix.h"
#include "engine/base/Bytes.h"
#include "engine/math/Mathf.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

using namespace Engine;

namespace {

// One second of a steady value, so that loudness can be read off any sample.
struct AudioTest : testing::Test {
    // Members are built in the order of their declaration, so the world stands before the clip and
    // the source are made, and both are there when this body joins them.
    AudioTest() {
        source.clip = &clip;
        SoundMix::Connect(mix);
    }

    // What the ears hear once the loudness has settled.
    std::pair<float, float> Hear() {
        // The step comes first so that changes to the source reach the mix. Five blocks of 480
        // frames are 2400 frames, or 50 ms at 48000 Hz, in which a change of loudness has to
        // finish.
        world.Step();
        std::vector<float> out(2 * 480);
        for (int block = 0; block < 5; ++block)
            mix->Render(out.data(), 480);
        // Left and right alternate, so the last of the 480 frames lies at 2 * 479 = 958 and 959.
        // Each block overwrites the one before it, so these values belong to the fifth.
        return {out[958], out[959]};
    }

    TestWorld world;
    std::shared_ptr<SoundMix> mix = std::make_shared<SoundMix>();
    AudioClip& clip =
        static_cast<AudioClip&>(Assets::Keep(std::make_unique<AudioClip>(AudioSamples{std::vector(48000, 0.5f)})));
    AudioSource& source = SceneObject::Create("Horn").AddComponent<AudioSource>();
};

TEST_F(AudioTest, PositionAndEndFollowTheClockWithoutAnyCard) {
    SoundMix::Connect(nullptr);
    // The position is expected to move on although scaled time stands still.
    Time::SetTimeScale(0);
    source.SetTime(0.25f);
    source.pitch = 1.5f;
    source.Play();
    // At pitch 1.5 a step of 0.1 s moves 0.15 s through the clip, from 0.25 to 0.4. The next 0.39
    // s add 0.585 and reach 0.985, just short of the end at 1. Another 0.02 s pass the end, which
    // stops the source and puts its time back to 0.
    world.Step(0.1);
    EXPECT_NEAR(source.GetTime(), 0.4, 1e-5);
    world.Step(0.39);
    EXPECT_TRUE(source.IsPlaying());
    world.Step(0.02);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(source.GetTime(), 0);
    source.loop = true;
    source.Play();
    // 1 s at pitch 1.5 covers 1.5 s of a clip that lasts 1 s, and the loop wraps this to 0.5.
    world.Step(1);
    EXPECT_NEAR(source.GetTime(), 0.5, 1e-5);
    source.SetObjectActive(false);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, AnotherCardGoesOnWhereThereIsNone) {
    // A card that is a file. One breaks as nothing can be written, the other isn't there from the start.
    const std::string next = testing::TempDir() + "next-card-" + std::to_string(::getpid());
    ::setenv("SDL_AUDIODRIVER", "disk", 1);
    // Writing to /dev/full fails for lack of space, while /dev/null/none can't even be opened,
    // since /dev/null is no folder.
    for (const char* first : {"/dev/full", "/dev/null/none"}) {
        ::setenv("SDL_DISKAUDIOFILE", first, 1);
        // The card opens while the variable names the faulty file. The good name is set only
        // afterwards, so it is there for the card that KeepUp has to open as a replacement.
        const auto card = SoundCard::Open();
        ASSERT_TRUE(card);
        ::setenv("SDL_DISKAUDIOFILE", next.c_str(), 1);
        std::error_code error;
        // On failure file_size returns the largest possible number, for instance while the file
        // doesn't exist yet. The size alone would then look like success, so the error is asked as
        // well.
        const auto isHeard = [&] {
            return std::filesystem::file_size(next, error) > 0 && !error;
        };
        // The card writes at its own pace, so this waits up to 500 times 10 ms, about 5 s, and
        // stops as soon as something was written.
        for (int i = 0; i < 500 && !isHeard(); ++i) {
            card->KeepUp();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        // True means that there was a file to remove. Removing it also makes the next round start
        // without one.
        EXPECT_TRUE(std::filesystem::remove(next)) << first;
    }
    // The environment belongs to the whole process and would otherwise steer later tests too.
    for (const char* name : {"SDL_AUDIODRIVER", "SDL_DISKAUDIOFILE"})
        ::unsetenv(name);
}

TEST_F(AudioTest, GroupsTurnTheLoudnessInDecibels) {
    auto& mixer = ConfigAsset::Create<AudioMixer>();
    auto& all = ConfigAsset::Create<AudioMixerGroup>();
    auto& shots = ConfigAsset::Create<AudioMixerGroup>();
    mixer.groups = {&all, &shots};
    shots.parent = &all;
    all.volumeParameter = "All";
    shots.volumeParameter = "Shots";
    source.outputGroup = &shots;
    source.Play();
    EXPECT_NEAR(Hear().first, 0.5f, 1e-4f);
    EXPECT_TRUE(mixer.SetFloat("All", -20));
    EXPECT_TRUE(mixer.SetFloat("Shots", -6.0206f));
    EXPECT_FALSE(mixer.SetFloat("Steps", 0));
    // The factors of a group and its parent multiply: -20 dB is 0.1 and -6.0206 dB is 0.5, so 0.5
    // * 0.1 * 0.5 = 0.025.
    EXPECT_NEAR(Hear().first, 0.025f, 1e-4f);
    const float place = source.GetTime();
    // Holding the parent must silence a source in the child group and also keep its position where
    // it is.
    all.isHeld = true;
    EXPECT_NEAR(Hear().first, 0, 1e-6f);
    EXPECT_EQ(source.GetTime(), place) << "it goes on from there later";
    all.isHeld = false;
    EXPECT_NEAR(Hear().first, 0.025f, 1e-4f);
    source.Stop();
    EXPECT_EQ(Hear().first, 0);
}

TEST_F(AudioTest, SoundComesFromItsPlace) {
    SceneObject::Create("Ear").AddComponent<AudioListener>();
    source.spatialBlend = 1;
    source.GetTransform().SetPosition({4, 0, 0});
    source.Play();
    // At a distance of 4 the clip's 0.5 falls to 0.5 / 4 = 0.125 in the right ear, which is
    // nearer, and the left ear gets a quarter of that.
    const auto [left, right] = Hear();
    EXPECT_NEAR(left, 0.125f / 4, 1e-4f) << "a little is heard on the far side";
    EXPECT_NEAR(right, 0.125f, 1e-4f);
}

// A card fetches blocks that are longer than a frame of a fast display.
TEST_F(AudioTest, NothingIsMissingAtTheStartOfASound) {
    constexpr int frames = 4096;
    std::vector<float> ramp(48000);
    // Each sample's value tells its place in the clip, so a skipped beginning would show up as a
    // wrong number.
    for (std::size_t i = 0; i < ramp.size(); ++i)
        ramp[i] = static_cast<float>(i) / 48000;
    source.clip = static_cast<AudioClip*>(&Assets::Keep(std::make_unique<AudioClip>(AudioSamples{ramp})));
    source.Play();
    for (int frame = 0; frame < 3; ++frame)
        world.Step(1 / 144.0);
    std::vector<float> out(2 * frames);
    mix->Render(out.data(), frames);
    // The ramp's first sample is 0 and can't be told from silence. The first positive value is
    // therefore sample 1 on the left, and going back one stereo frame, 2 floats, gives the place
    // of sample 0.
    const auto start = std::ranges::find_if(out, [](float value) { return value > 0; }) - out.begin() - 2;
    ASSERT_LT(start, 2 * 2048) << "it waits for some milliseconds";
    EXPECT_NEAR(out[start + 2 * 1000], ramp[1000], 1e-4f);
    source.SetTime(0.5f);
    world.Step();
    mix->Render(out.data(), frames);
    // Half a second is sample 24000, and the block ends 4096 frames later. The tolerance of 0.05
    // allows 0.05 * 48000 = 2400 samples, or 50 ms.
    EXPECT_NEAR(out.back(), ramp[24000 + frames], 0.05f);
}

// Whatever the frames and the blocks of the card are.
TEST_F(AudioTest, EvenFireIsHeardEvenly) {
    constexpr int frames = 512;
    // A pause of 75 ms is 4.5 frames of 1/60 s, and a block lasts 10.7 ms, so the shots keep
    // falling on different places within both.
    constexpr double pause = 0.075, card = static_cast<double>(frames) / SoundMix::Frequency;
    std::vector<float> click(480, 0.5f), out(2 * frames);
    source.clip = static_cast<AudioClip*>(&Assets::Keep(std::make_unique<AudioClip>(AudioSamples{click})));
    std::vector<double> heard; // seconds
    double next = 0.1, rendered = 0;
    for (double now = 0; now < 3;) {
        now += 1 / 60.0;
        if (next <= now) {
            source.Play();
            // The value is negative, which puts the beginning after this moment. For next = 0.175
            // and now = 0.1833 it is 0.0083 - 0.0167 = -0.0083, half a frame later.
            source.BeginEarlier(static_cast<float>(now - next - 1 / 60.0)); // it began within the frame that comes
            next += pause;
        }
        world.Step(1 / 60.0);
        for (; rendered + card < now; rendered += card) {
            mix->Render(out.data(), frames);
            // A click lasts 480 samples, or 10 ms. Counting a loud sample only 30 ms after the
            // last beginning takes each click once and still catches the next one after 75 ms.
            for (int i = 0; i < frames; ++i)
                if (out[2 * i] > 0.1f && (heard.empty() || rendered + i / 48000.0 > heard.back() + 0.03))
                    heard.push_back(rendered + i / 48000.0);
        }
    }
    ASSERT_GT(heard.size(), 35u);
    // The first intervals are left out. Shots tied to whole frames would lie 4 or 5 frames apart,
    // 66.7 or 83.3 ms, and miss 75 ms by more than the 4 ms allowed.
    for (std::size_t i = 10; i < heard.size(); ++i)
        EXPECT_NEAR(heard[i] - heard[i - 1], pause, 0.004);
}

// As while the window is put away.
TEST_F(AudioTest, WhatEndedWhileNobodyListenedIsNotPlayedAfterwards) {
    source.clip =
        static_cast<AudioClip*>(&Assets::Keep(std::make_unique<AudioClip>(AudioSamples{std::vector(480, 0.5f)})));
    // Every round starts a clip of 10 ms while nothing is rendered, so beginnings could pile up in
    // the mix. The steps after it let the last one end too.
    for (int i = 0; i < 100; ++i) {
        source.Play();
        world.Step();
    }
    for (int i = 0; i < 20; ++i)
        world.Step();
    std::vector<float> out(2 * 4800);
    mix->Render(out.data(), 4800);
    EXPECT_EQ(std::ranges::max(out), 0);
}

TEST_F(AudioTest, WhatIsFarIsDullAndThenSilent) {
    SceneObject::Create("Ear").AddComponent<AudioListener>();
    source.spatialBlend = 1;
    source.minDistance = 10;
    source.maxDistance = 50;
    source.loop = true;
    source.Play();
    // With a minDistance of 10 the loudness is 0.5 * 10 / 20 = 0.25 at 20. At 40 the same rule
    // would give 0.125, but half of that is expected, as the sound fades out towards maxDistance.
    // At 60 it is past 50 and silent.
    for (const auto& [distance, loudness] : {std::pair{20.0f, 0.25f}, {40.0f, 0.0625f}, {60.0f, 0.0f}}) {
        source.GetTransform().SetPosition({0, 0, distance});
        Hear(); // the jump is over
        EXPECT_NEAR(Hear().first, loudness, 1e-3f) << distance;
    }
}

TEST_F(AudioTest, WhatIsTooLoudBendsAndLoopsBeginSoftly) {
    source.loop = true;
    source.volume = 4;
    source.Play();
    world.Step();
    std::vector<float> out(2 * 480);
    mix->Render(out.data(), 480);
    EXPECT_LT(out[0], 0.01f);
    // A clip of 0.5 at volume 4 would reach 2. The output has to rise without ever falling back
    // and stay at 1 or below.
    for (std::size_t i = 2; i < out.size(); i += 2) {
        EXPECT_GE(out[i], out[i - 2]);
        EXPECT_LE(out[i], 1);
    }
    source.volume = 1.2f;
    EXPECT_NEAR(Hear().first, 0.6f, 1e-3f) << "what isn't too loud stays as it is";
    source.volume = 1.8f;
    // 1.8 * 0.5 = 0.9 is already bent a little and may come out between 0.84 and 0.9, whereas 0.6
    // above had to stay exact.
    EXPECT_NEAR(Hear().first, 0.87f, 0.03f);
}

// Of a tone in a recording of half the rate, nothing is heard above it.
TEST_F(AudioTest, RecordingsOfALowerRateDontHiss) {
    // Doubling the rate of a 24000 Hz recording carelessly leaves a mirror image of the tone at
    // 24000 - 6000 = 18000 Hz, which is heard as hiss.
    constexpr float tone = 6000, mirrored = 24000 - tone;
    std::vector<float> values(24000);
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = 0.5f * std::sin(2 * Mathf::Pi * tone * static_cast<float>(i) / 24000);
    source.clip = static_cast<AudioClip*>(
        &Assets::Keep(std::make_unique<AudioClip>(AudioSamples{.values = values, .frequency = 24000})));
    source.Play();
    world.Step();
    constexpr int frames = 4800;
    std::vector<float> out(2 * frames);
    mix->Render(out.data(), frames);
    // Measures the amplitude of one frequency by comparing the output with a cosine and a sine,
    // whatever the phase. The second half holds 2400 frames, 300 whole periods of 6000 Hz and 900
    // of 18000 Hz, so neither tone leaks into the other's result.
    const auto strength = [&](float pitch) {
        float real = 0, imaginary = 0;
        for (int i = frames / 2; i < frames; ++i) {
            const float angle = 2 * Mathf::Pi * std::fmod(pitch * static_cast<float>(i) / 48000, 1.0f);
            real += out[2 * i] * std::cos(angle);
            imaginary += out[2 * i] * std::sin(angle);
        }
        // A tone of amplitude A sums up to A * 2400 / 2 = A * frames / 4, and the factor 4 /
        // frames turns this back into A.
        return std::hypot(real, imaginary) * 4 / frames;
    };
    EXPECT_NEAR(strength(tone), 0.5f, 0.03f);
    EXPECT_LT(strength(mirrored), 0.01f);
}

TEST_F(AudioTest, WaveFileIsReadAndADamagedOneRefused) {
    const std::int16_t samples[] = {0, 0, 16384, -16384, 0, 0, 0, 0};
    ByteWriter file;
    const auto tag = [&file](const char* text) {
        file.Write(text, 4);
    };
    // These are the 44 bytes of a plain PCM header: 2 channels, 8 frames a second, 4 bytes a frame
    // and 16 bits a sample. The 8 samples are thus 4 frames, or 0.5 s, and 16384 / 32768 reads as
    // 0.5.
    tag("RIFF"), file.Write<std::uint32_t>(36 + sizeof samples), tag("WAVE");
    tag("fmt "), file.Write<std::uint32_t>(16), file.Write<std::uint16_t>(1), file.Write<std::uint16_t>(2);
    file.Write<std::uint32_t>(8), file.Write<std::uint32_t>(32), file.Write<std::uint16_t>(4);
    file.Write<std::uint16_t>(16), tag("data"), file.Write<std::uint32_t>(sizeof samples);
    file.Write(samples, sizeof samples);
    const std::string plain(reinterpret_cast<const char*>(file.Bytes().data()), file.Size());
    // A chunk the reader doesn't know: a name of 4 bytes, the size 2 in little-endian order and 2
    // bytes of content. The length 10 is given because the text contains zeros.
    const std::string remark("note\2\0\0\0hi", 10);
    const std::string name = testing::TempDir() + "click" + std::to_string(::getpid()) + ".wav";
    const auto read = [&name](const std::string& bytes) {
        // The temporary stream closes at the end of this statement, so the whole file is written
        // before it is read.
        std::ofstream(name, std::ios::binary) << bytes;
        return AudioClip::FromWavFile("sounds/click", name);
    };
    // Byte 36 is where the fmt chunk ends, 12 + 8 + 16, so the remark stands between it and the
    // data and has to be skipped.
    for (const std::string& bytes : {plain, plain.substr(0, 36) + remark + plain.substr(36)}) {
        const auto clip = read(bytes);
        ASSERT_TRUE(clip);
        const auto& click = dynamic_cast<AudioClip&>(*clip);
        EXPECT_EQ(click.name, "click");
        EXPECT_EQ(click.Length(), 0.5);
        EXPECT_THAT(click.Samples()->values,
                    testing::Pointwise(testing::FloatNear(1e-4f), std::vector<float>{0, 0, .5f, -.5f, 0, 0, 0, 0}));
    }
    // 30 bytes end in the middle of the fmt chunk.
    EXPECT_EQ(read(plain.substr(0, 30)), nullptr);
    std::filesystem::remove(name);
}

} // namespace
