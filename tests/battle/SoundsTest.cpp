#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/HealthLogic.h"
#include "core/audio/AudioManager.h"
#include "engine/audio/AudioClip.h"
#include "engine/graphics/Display.h"
#include "engine/ui/EventSystem.h"
#include "ui/battle/GameScreen.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <set>
#include <stdexcept>
#include <string>

using namespace Game;
using testing::IsEmpty;
using testing::IsSupersetOf;

namespace {

// A match with the ears of somebody who plays it.
struct Ears {
    explicit Ears(TestMatch& match) : match(match) {
        Engine::Scenes::KeepAcrossLoads(manager);
        manager.AddComponent<Utils::AudioManager>();
        if (!match.Start())
            throw std::runtime_error("there is no match");
        Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
        Game::UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    }
    template <class Condition>
    bool ListenUntil(Condition condition, double seconds) {
        return match.RunUntil(
            [&] {
                for (const auto* source : manager.GetComponentsInChildren<Engine::AudioSource>())
                    if (source->IsPlaying() && source->clip)
                        heard.insert(
                            source->clip->name.substr(0, source->clip->name.find_last_not_of("0123456789") + 1));
                return condition();
            },
            seconds);
    }

    TestMatch& match;
    Engine::SceneObject& manager = Engine::SceneObject::Create("AudioManager");
    std::set<std::string> heard; // without the numbers of their variants
};

} // namespace

TEST(Sounds, AMatchIsHeardFromItsFirstShotToItsResult) {
    TestMatch match(1);
    Ears ears(match);
    ASSERT_TRUE(ears.ListenUntil([&] { return match.result.has_value(); }, 320));
    ears.ListenUntil([] { return false; }, 3);
    EXPECT_THAT(ears.heard, IsSupersetOf({"Rifle", "Body", "Concrete", "Near", "Death", "MagazineIn", "Harbour"}));
    EXPECT_TRUE(ears.heard.contains("Cheer") || ears.heard.contains("CheerHigh")) << "the player's own hero";
    EXPECT_TRUE(ears.heard.contains("Victory") || ears.heard.contains("Defeat"));
    EXPECT_THAT(match.complaints, IsEmpty());
}

TEST(Sounds, ZombiesGrowlAndShoutWhenTheyStrike) {
    TestMatch match(7, true, "Lighthouse");
    Ears ears(match);
    EXPECT_TRUE(ears.ListenUntil([&] { return ears.heard.contains("Growl") && ears.heard.contains("Rage"); }, 120));
}

TEST(Sounds, WhoIsBlindedHearsHisEarsRing) {
    TestMatch match(1);
    Ears ears(match);
    const BattleManager& battle = match.Battle();
    const auto enemy = std::ranges::find_if(battle.GetPlayers(), [&](const auto& player) {
        return player->teamId != battle.LocalCharacter()->Player->teamId;
    });
    battle.LocalCharacter()->buffLogic->ApplyBuff(Data::BuffId(23), Vexnet::NetworkEnviroment::Now(),
                                                  {(*enemy)->ActiveAvatar(), DamageType::Pistol});
    EXPECT_TRUE(ears.ListenUntil([&] { return ears.heard.contains("RingingLoop"); }, 1));
    EXPECT_GT(Engine::Display::Current().effects.distortion, 0);
    ears.ListenUntil([] { return false; }, 4);
    ears.heard.clear();
    ears.ListenUntil([] { return false; }, 0.2);
    EXPECT_FALSE(ears.heard.contains("RingingLoop"));
    EXPECT_EQ(Engine::Display::Current().effects.distortion, 0);
}
