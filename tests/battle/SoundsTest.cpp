/*
 * Plays whole matches or single events and checks which sounds could be heard meanwhile.
 * HeardMatch wraps a TestMatch, opens the game screen over it and lets the ears listen at each
 * check of a condition, so sounds are gathered while ListenUntil runs. Some tests let the bots
 * play until a sound has come. Others cause an event by hand, listen for a tenth of a second and
 * compare the counts.
 */
#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/HealthLogic.h"
#include "core/audio/Ears.h"
#include "engine/graphics/Display.h"
#include "engine/scene/Scene.h"
#include "engine/ui/EventSystem.h"
#include "ui/battle/GameScreen.h"
#include "weapons/objects/BreakableObject.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <string>

using namespace Game;
using testing::IsEmpty;

namespace {

// A match as somebody hears it who plays it.
struct HeardMatch {
    // The match is awaited first, since the screen is opened over a running battle. Both members
    // are ready before this body runs, so sounds of the start are counted too.
    explicit HeardMatch(TestMatch& match) : match(match) {
        ListenUntil([&] { return Game::BattleManager::Instance() && match.Battle().IsGameStarted; }, 5);
        Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
        Game::UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    }
    // Returns what the condition said last. A condition that is never true makes this plain
    // listening for the given time.
    template <class Condition>
    bool ListenUntil(Condition condition, double seconds) {
        return match.RunUntil(
            [&] {
                // Listening comes first, so a condition that asks Heard already knows the sounds
                // of the step just made.
                ears.Listen();
                return condition();
            },
            seconds);
    }
    // Looks the name up without adding it, which keeps this const, and gives 0 for a sound that
    // never came.
    int Heard(const std::string& name) const {
        const auto found = ears.heard.find(name);
        return found == ears.heard.end() ? 0 : found->second;
    }

    TestMatch& match;
    Ears ears;
};

} // namespace

TEST(Sounds, AMatchIsHeardFromItsFirstShotToItsResult) {
    TestMatch match(1);
    HeardMatch hearing(match);
    // Counted from the health events, apart from the sounds, so that the two totals can be
    // compared at the end.
    int deaths = 0;
    for (const Character* character : match.Battle().Characters())
        character->Health()->onDeath.Add([&deaths](const Health::DeathInfo&) { ++deaths; });
    ASSERT_TRUE(hearing.ListenUntil([&] { return match.result.has_value(); }, 320));
    // Three more seconds, for what sounds only after the result is known.
    hearing.ListenUntil([] { return false; }, 3);
    for (const char* name : {"Start", "Rifle", "Body", "Concrete", "Near", "Dash", "MagazineIn", "Harbour"})
        EXPECT_GT(hearing.Heard(name), 0) << name;
    EXPECT_EQ(hearing.Heard("Death"), deaths) << "whoever it was";
    EXPECT_GT(hearing.Heard("Cheer") + hearing.Heard("CheerHigh"), 0) << "the player's own hero";
    // A sum of exactly 1 rules out silence, both at once and the same one twice.
    EXPECT_EQ(hearing.Heard("Victory") + hearing.Heard("Defeat"), 1);
    // Complaints that begin with these words are tolerated here; one of another kind still fails
    // the test.
    std::erase_if(match.complaints, [](const std::string& text) { return text.starts_with("Out of free explosions"); });
    EXPECT_THAT(match.complaints, IsEmpty());
}

// Points and cases that are taken, and boxes that are opened.
TEST(Sounds, WhatTheModesAreAboutIsHeard) {
    // Each level gets a match of its own, which is gone before the next begins. Bots have up to
    // 300 seconds of game time to bring the sound about.
    for (const auto& [level, sound] : {std::pair("HarborControl", "PointTaken"),
                                       {"HarborPoint", "PointTaken"},
                                       {"HarborCase", "PointTaken"},
                                       {"IslandRoyale", "KitOpen"}}) {
        TestMatch match(1, true, level);
        HeardMatch hearing(match);
        EXPECT_TRUE(hearing.ListenUntil([&] { return hearing.Heard(sound) > 0; }, 300)) << level;
    }
}

TEST(Sounds, ThePelletsOfAShotAreHeardAsOneHit) {
    TestMatch match(1);
    HeardMatch hearing(match);
    Health& health = *match.Battle().LocalCharacter()->Health();
    // All eight hits fall between two steps, one point each, so that they are heard together.
    for (int pellet = 0; pellet < 8; ++pellet)
        health.SetValue(health.GetValue() - 1, {nullptr, DamageType::Shotgun});
    hearing.ListenUntil([] { return false; }, 0.1);
    EXPECT_EQ(hearing.Heard("Body"), 1);
    EXPECT_EQ(hearing.Heard("Own"), 1);
}

TEST(Sounds, TwoWhoFallAtOnceAreHeardAsTwoInARow) {
    TestMatch match(1);
    HeardMatch hearing(match);
    Character* own = match.Battle().LocalCharacter();
    // The counter goes down only for enemies, because the team is compared first. So the first two
    // enemies fall and the rest are left alone.
    int left = 2;
    for (const Character* character : match.Battle().Characters())
        if (character->Team() != own->Team() && left-- > 0)
            character->Health()->SetValue(0, {own, DamageType::FragGrenade});
    hearing.ListenUntil([] { return false; }, 0.1);
    // Two deaths in one moment make one such sound, neither none nor two.
    EXPECT_EQ(hearing.Heard("KillStreak"), 1);
}

TEST(Sounds, CratesAndWindowsAreHeardToBreak) {
    TestMatch match(1, true, "Terminal");
    HeardMatch hearing(match);
    // The empty impact names no dealer, so nobody has to shoot at the things.
    for (const BreakableObject* thing : Engine::Scenes::FindObjects<BreakableObject>())
        thing->Health()->SetValue(0, {});
    hearing.ListenUntil([] { return false; }, 0.1);
    EXPECT_GT(hearing.Heard("Splinters"), 0);
    EXPECT_GT(hearing.Heard("Glass"), 0);
}

TEST(Sounds, ZombiesGrowlAndShoutWhenTheyStrike) {
    TestMatch match(7, true, "Lighthouse");
    HeardMatch hearing(match);
    EXPECT_TRUE(hearing.ListenUntil([&] { return hearing.Heard("Growl") && hearing.Heard("Rage"); }, 120));
}

TEST(Sounds, WhoIsBlindedHearsHisEarsRing) {
    TestMatch match(1);
    HeardMatch hearing(match);
    const BattleManager& battle = match.Battle();
    // The first player of another team. The result is used without a check, so the match must have
    // one.
    const auto enemy = std::ranges::find_if(battle.GetPlayers(), [&](const auto& player) {
        return player->teamId != battle.LocalCharacter()->Player->teamId;
    });
    battle.LocalCharacter()->buffLogic->ApplyBuff(Data::BuffId(23), {(*enemy)->ActiveAvatar(), DamageType::Pistol});
    EXPECT_TRUE(hearing.ListenUntil([&] { return hearing.Heard("RingingLoop") > 0; }, 1));
    EXPECT_GT(Engine::Display::Current().effects.distortion, 0);
    hearing.ListenUntil([] { return false; }, 4);
    // Heard would still be above 0 here, since it counts what has been; Hears tells whether the
    // loop goes on now.
    EXPECT_FALSE(hearing.ears.Hears("RingingLoop"));
    EXPECT_EQ(Engine::Display::Current().effects.distortion, 0);
}
