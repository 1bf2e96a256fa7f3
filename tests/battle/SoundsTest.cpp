#include "battle/TestMatch.h"
#include "core/audio/AudioManager.h"
#include "engine/audio/AudioClip.h"
#include "engine/ui/EventSystem.h"
#include "ui/battle/GameScreen.h"

#include <gmock/gmock.h>

#include <set>

using testing::IsEmpty;
using testing::IsSupersetOf;

// A whole match against bots, with the ears of somebody who plays it.
TEST(Sounds, AMatchIsHeardFromItsFirstShotToItsResult) {
    TestMatch match(1);
    Engine::SceneObject& manager = Engine::SceneObject::Create("AudioManager");
    Engine::Scenes::KeepAcrossLoads(manager);
    manager.AddComponent<Utils::AudioManager>();
    ASSERT_TRUE(match.Start());
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    Game::UI::GameScreen::OpenAlone("templates/hud/GameScreen");

    std::set<std::string> heard; // folders of content/audio, and some single sounds
    const auto listen = [&] {
        for (const auto* source : manager.GetComponentsInChildren<Engine::AudioSource>()) {
            if (!source->IsPlaying() || !source->clip)
                continue;
            const std::string path =
                source->clip->name.substr(0, source->clip->name.find_last_not_of("0123456789") + 1);
            heard.insert(path);
        }
        return match.result.has_value();
    };
    ASSERT_TRUE(match.RunUntil(listen, 320));
    match.RunUntil(
        [&] {
            listen();
            return false;
        },
        3);
    EXPECT_THAT(heard, IsSupersetOf({"Rifle", "Body", "Concrete", "Near", "Death", "MagazineIn", "Harbour"}));
    EXPECT_TRUE(heard.contains("Cheer") || heard.contains("CheerHigh")) << "the player's own hero";
    EXPECT_TRUE(heard.contains("Victory") || heard.contains("Defeat"));
    EXPECT_THAT(match.complaints, IsEmpty());
}
