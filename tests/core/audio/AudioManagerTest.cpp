/*
 * Plays short silent clips through a pool of voices and checks which clip is chosen, how volumes
 * fade, when a player counts as busy and how the mixer follows the settings. A player asks the
 * manager for a voice, copies one of its prepared sounds to it and reports the end through
 * OnPlayEnd. Time passes only when the world runs, so each expected volume follows from the
 * seconds run so far. Most cases concern a fade or a sound that is overtaken by the next call.
 */
#include "core/audio/AudioManager.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/audio/AudioConfig.h"
#include "core/audio/AudioTriggers.h"
#include "core/audio/GameAudioManager.h"
#include "core/settings/LocalSettings.h"
#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"

#include <gmock/gmock.h>

using namespace Engine;
using testing::ElementsAre;

namespace {

struct SoundTest : testing::Test {
    SoundTest() {
        for (const char* name : {"a", "b", "c"}) {
            // A second each.
            auto clip = std::make_unique<AudioClip>(AudioSamples{.values = std::vector(100, 0.0f), .frequency = 100});
            clip->name = name;
            auto& sound = SceneObject::Create(name).AddComponent<AudioSource>();
            // The assets take ownership of the clip; the source keeps a plain pointer to it.
            sound.clip = static_cast<AudioClip*>(&Assets::Keep(std::move(clip)));
            sound.volume = 0.8f;
            sounds.push_back(&sound);
        }
        player.SetupClips(sounds);
    }

    // Writes a field by its name without a check of the type, so T must be exactly the type of the
    // field: 0.5f for a float, not 0.5.
    template <class T>
    void Set(std::string_view field, T value) {
        *static_cast<T*>(player.GetType().FindField(field)->In(&player)) = value;
    }

    // Has to come first, since the objects below are created in the current world.
    TestWorld world;
    Utils::AudioManager& manager = SceneObject::Create("Audio").AddComponent<Utils::AudioManager>();
    Utils::AudioClipPlayer& player = SceneObject::Create("Gun").AddComponent<Utils::AudioClipPlayer>();
    std::vector<AudioSource*> sounds;
};

TEST_F(SoundTest, ClipsAreChosenAsThePlayerIsSet) {
    Set("_sequencePlay", true);
    std::string played;
    for (int i = 0; i < 5; ++i)
        played += player.Play()->clip->clip->name;
    // Three clips in sequence wrap around after "c".
    EXPECT_EQ(played, "abcab");
    Set("_sequencePlay", false);
    Set("_dontPlayTwice", true);
    for (int i = 0; i < 60; ++i)
        played += player.Play()->clip->clip->name;
    // Starts at 5 to compare the first free choice with the last of the sequence too, which was
    // "b".
    for (std::size_t i = 5; i < played.size(); ++i)
        EXPECT_NE(played[i], played[i - 1]) << played;
    // The last clip of the list must be within reach of the choice.
    EXPECT_NE(played.find('c', 5), std::string::npos);
}

TEST_F(SoundTest, SoundGrowsFollowsItsPlayerAndFadesAway) {
    Set("_follow", true);
    int ended = 0;
    player.OnPlayEnd.Add([&](Utils::AudioClipPlayer&) { ++ended; });
    // Grows over 0.3 s. With false as the last argument, Play returns null while the player is
    // still sounding, as the next call shows.
    const auto* voice = player.Play(0.3f, 0, false);
    ASSERT_TRUE(voice);
    EXPECT_EQ(player.Play(0, 0, false), nullptr);
    player.GetTransform().SetPosition({3, 0, 0});
    world.Run(0.15);
    // Half of the 0.3 s have passed, so the volume is half of the 0.8 set on the source.
    EXPECT_NEAR(voice->clip->volume, 0.4f, 0.05f);
    EXPECT_EQ(voice->clip->WorldPosition(), (Vector3{3, 0, 0}));
    world.Run(0.2);
    // At 0.35 s the growth is over and the volume must be exactly that of the source.
    EXPECT_EQ(voice->clip->volume, 0.8f);
    player.Stop(0.2f);
    world.Run(0.1);
    EXPECT_NEAR(voice->clip->volume, 0.4f, 0.1f);
    // The end is reported when the fade is done, not when Stop is called.
    EXPECT_EQ(ended, 0);
    world.Run(0.15);
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(voice->clip->IsActiveSelf());
    EXPECT_TRUE(player.Play(0, 0, false));
}

TEST_F(SoundTest, PlayerWithoutAVoiceIsNotBusy) {
    // Takes all the voices there are, so that the other player gets none.
    for (int i = 0; i < Utils::AudioManager::SourcesCount; ++i)
        EXPECT_TRUE(player.Play());
    auto& other = SceneObject::Create("Other").AddComponent<Utils::AudioClipPlayer>();
    other.SetupClips(sounds);
    EXPECT_EQ(other.Play(0, 0, false), nullptr);
    player.Stop();
    world.Step();
    // If the failed attempt had left this player marked as busy, it would be refused here although
    // voices are free again.
    EXPECT_TRUE(other.Play(0, 0, false));
}

TEST_F(SoundTest, LateFadeSparesTheNextSoundOfTheVoice) {
    // Begins 0.9 s into a clip of one second, so the sound is over before the fade of 0.5 s that
    // Stop begins.
    const auto* voice = player.Play(0, 0.9f);
    player.Stop(0.5f);
    world.Run(0.2);
    Set("_dontReplay", true);
    ASSERT_EQ(player.Play(), voice);
    // At 0.7 s the old fade would have run out; it must neither lower nor stop the new sound on
    // the same voice.
    world.Run(0.5);
    EXPECT_TRUE(voice->clip->IsPlaying());
    EXPECT_EQ(voice->clip->volume, 0.8f);
    EXPECT_EQ(player.Play(), voice);
}

TEST_F(SoundTest, MusicThatFadesOutIsHeardAgainWhenItIsWantedAgain) {
    Set("_dontReplay", true);
    sounds[0]->loop = sounds[1]->loop = sounds[2]->loop = true;
    player.Play();
    player.Stop(0.5f);
    world.Run(0.1);
    // Wanted again 0.1 s into the fade. The music must go on past the moment at which the fade
    // would have ended it.
    const auto* voice = player.Play();
    EXPECT_EQ(player.Play(), voice);
    world.Run(1);
    EXPECT_TRUE(voice->clip->IsPlaying());
}

TEST_F(SoundTest, SoundsComeAndGoWithTheirObject) {
    sounds[0]->loop = sounds[1]->loop = sounds[2]->loop = true;
    // Tells which voice comes next without taking it, so it has to be asked right before each
    // sound.
    const auto* onEnable = manager.GetFreeSource();
    player.GetSceneObject().AddComponent<Utils::Audio::AudioPlayOnEnable>();
    // No step is needed here: adding the component enables it and plays. The one added below waits
    // for its start in the next step.
    ASSERT_TRUE(onEnable->clip->IsPlaying());
    const auto* onStart = manager.GetFreeSource();
    player.GetSceneObject().AddComponent<Utils::AudioPlayOnStart>();
    world.Step();
    EXPECT_TRUE(onStart->clip->IsPlaying());
    Destroy(&player.GetSceneObject());
    world.Step();
    // The voices belong to the manager and outlive the object, so the sounds have to be stopped
    // explicitly.
    EXPECT_FALSE(onEnable->clip->IsPlaying() || onStart->clip->IsPlaying());
}

TEST_F(SoundTest, ButtonKeepsItsClickAndToggleSoundsWhenItGoesOn) {
    auto& control = player.GetSceneObject().AddComponent<Engine::Button>();
    auto& toggle = player.GetSceneObject().AddComponent<Engine::Toggle>();
    // Switched off before the sound component is added, so this change makes no sound.
    toggle.SetIsOn(false);
    auto& button = player.GetSceneObject().AddComponent<Utils::AudioButton>();
    player.GetSceneObject().AddComponent<Utils::AudioToggle>();
    int ended = 0, clicks = 0;
    player.OnPlayEnd.Add([&](Utils::AudioClipPlayer&) { ++ended; });
    button.AddListener([&] { clicks += 100; });
    // Replaces the listener that adds 100, but not the sound of the click.
    button.OverrideOnClickListener([&] { ++clicks; });
    control.onClick.Raise();
    EXPECT_EQ(clicks, 1);
    for (const bool on : {true, true, false, true})
        toggle.SetIsOn(on);
    world.Run(1.1);
    // One click and two changes to on. Setting on twice is one change, and going off is silent.
    EXPECT_EQ(ended, 3);
}

struct VolumeTest : testing::Test {
    VolumeTest() { world.Step(); }

    // Both levels are in decibels: 0 is full volume and -80 is off.
    std::pair<float, float> Levels() const {
        float music = 0, sounds = 0;
        Game::AudioConfig::Instance().audioMixer->GetFloat("MusicVolume", music);
        Game::AudioConfig::Instance().audioMixer->GetFloat("SoundsVolume", sounds);
        return {music, sounds};
    }

    TestWorld world;
    Game::LocalSettings& settings = Game::LocalSettings::Instance();
};

TEST_F(VolumeTest, SettingsMoveTheMixerAndANewChangeStartsWhereTheLastOneWas) {
    settings.SetIsSoundEnabled(false);
    world.Run(0.24);
    const float half = Levels().second;
    // The level moves evenly in decibels over about half a second, so 0.24 s brings it near the
    // middle of 0 and -80.
    EXPECT_NEAR(half, -40, 5);
    settings.SetIsSoundEnabled(true);
    // The way back starts from the level reached, without a jump.
    EXPECT_NEAR(Levels().second, half, 1e-3f);
    world.Run(0.6);
    EXPECT_EQ(Levels(), std::pair(0.0f, 0.0f));
    settings.SetIsSoundEnabled(false);
    world.Run(0.6);
    EXPECT_EQ(Levels(), std::pair(0.0f, -80.0f));
    EXPECT_THAT(world.Errors(), ElementsAre());
}

TEST_F(VolumeTest, ImmediateChangeEndsARunningTransition) {
    settings.SetIsMusicEnabled(false);
    world.Run(0.1);
    Game::AudioManager::Instance()->UpdateAudio(0.1f, 0.1f, 0);
    world.Run(1);
    // A volume of 0.1 is 20 * log10(0.1) = -20 dB. After another second the earlier transition
    // must not have pulled the music on to -80.
    EXPECT_NEAR(Levels().first, -20, 1e-4f);
    EXPECT_NEAR(Levels().second, -20, 1e-4f);
}

} // namespace
