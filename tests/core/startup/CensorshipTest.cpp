/*
 * Checks which content is censored for the player's language, how an effect takes the colours set
 * on its censorship component, and how caught errors are paged through. The censorship tests write
 * straight into the rules held by the CensorshipConfig singleton and set the language in
 * LocalSettings, and CensorshipManager answers from both. ExceptionCatcher keeps its messages and
 * cursor in static state, so the steps of its test build on each other.
 */
#include "content/look/CensorshipConfig.h"
#include "content/look/ParticleSystemCensorship.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/ExceptionCatcher.h"
#include "engine/TestWorld.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/SceneObject.h"

#include <gmock/gmock.h>

using namespace Game;
using Content = CensorshipManager::ContentType;
using Meta::Language;

namespace {

struct CensorshipTest : testing::Test {
    TestWorld world;
    std::vector<CensorshipConfig::Censorship>& rules = CensorshipConfig::Instance().censorships;
};

TEST_F(CensorshipTest, FirstRuleOfThePlayersLanguageCounts) {
    rules = {{Language::German, Content::Blood}, {Language::German, Content::Skull}};
    EXPECT_EQ(CensorshipManager::GetCensoredContent(Language::German), Content::Blood);
    // The player's language isn't German yet, so the German rules don't count.
    EXPECT_FALSE(CensorshipManager::IsCensored(Content::Blood));
    LocalSettings::Instance().SetLanguage(Language::German);
    EXPECT_TRUE(CensorshipManager::IsCensored(Content::Blood));
    EXPECT_FALSE(CensorshipManager::IsCensored(Content::Skull));
    EXPECT_FALSE(CensorshipManager::IsCensored(Content::None));
}

TEST_F(CensorshipTest, AgeIsConfirmedOnceWhereThereAreRules) {
    rules = {{Language::German, Content::Blood}};
    LocalSettings::Instance().SetLanguage(Language::German);
    // A rule for the chosen German isn't enough, while one for English is, even with None as its
    // content: that the rule exists counts, not what it hides.
    EXPECT_FALSE(CensorshipManager::ShouldShowAgeConfirmation());
    rules = {{Language::English, Content::None}}; // of the default language
    EXPECT_TRUE(CensorshipManager::ShouldShowAgeConfirmation());
    CensorshipManager::OnAgeConfirmationShowed();
    EXPECT_FALSE(CensorshipManager::ShouldShowAgeConfirmation());
}

TEST_F(CensorshipTest, EffectGetsItsOtherColour) {
    using Mode = Engine::ParticleColor::Mode;
    // Returns a pointer into the live particle system, so that the colour can be read after the
    // step has changed it.
    const auto colourOf = [](const char* settings) {
        auto& object = Engine::SceneObject::Create("Effect");
        auto& effect = object.AddComponent<Engine::ParticleSystem>();
        Engine::FromJson(Engine::Json::Parse(settings), object.AddComponent<ParticleSystemCensorship>());
        return &effect.startColor;
    };
    const auto* plain = colourOf(R"({"_mode": "Color", "_color": [0, 1, 0, 1]})");
    const auto* between = colourOf(R"({"_mode": "TwoColors", "_colorMin": [0, 0, 1, 1], "_colorMax": [0, 1, 0, 1]})");
    const auto* random = colourOf(R"({"_mode": "RandomColor"})");
    world.Step();
    EXPECT_EQ(plain->Evaluate(0, 0), (Engine::Color{0, 1, 0, 1}));
    // The second argument goes from _colorMin at 0 to _colorMax at 1.
    EXPECT_EQ(between->Evaluate(0, 0), (Engine::Color{0, 0, 1, 1}));
    EXPECT_EQ(between->Evaluate(0, 1), (Engine::Color{0, 1, 0, 1}));
    // RandomColor isn't taken over. The differing mode is logged for TwoColors too, although its
    // colours are applied.
    EXPECT_EQ(random->mode, Mode::Color);
    EXPECT_THAT(world.Errors(), testing::ElementsAre("Color != TwoColors", "Color != RandomColor"));
}

TEST(ExceptionCatcherTest, CursorGoesRoundAtTheEnds) {
    TestWorld world;
    ExceptionCatcher::LogCatcher("warning", "trace", Engine::LogLevel::Warning);
    EXPECT_FALSE(ExceptionCatcher::HasErrors());
    EXPECT_EQ(ExceptionCatcher::CurrentErrorMessage(), "ERROR");
    ExceptionCatcher::LogCatcher("error", "trace", Engine::LogLevel::Error);
    EXPECT_EQ(ExceptionCatcher::CurrentErrorMessage(), "error\nStackTrace:\ntrace");
    ExceptionCatcher::ClearCurrentMessage();

    for (const char* message : {"a", "b", "c"})
        ExceptionCatcher::Add(message);
    // Going back from the start wraps round to c at index 2. Removing c puts the cursor on a, and
    // two steps forward, over b, end at 0 again.
    ExceptionCatcher::PreviousMessage();
    EXPECT_EQ(ExceptionCatcher::CurrentErrorMessage(), "c");
    ExceptionCatcher::ClearCurrentMessage();
    EXPECT_EQ(ExceptionCatcher::CurrentErrorMessage(), "a");
    ExceptionCatcher::NextMessage();
    ExceptionCatcher::NextMessage();
    EXPECT_EQ(ExceptionCatcher::CurrentErrorIndex(), 0);
    ExceptionCatcher::ClearAllMessages();
    // Without messages the index is -1, and moving leaves it there.
    ExceptionCatcher::PreviousMessage();
    EXPECT_EQ(ExceptionCatcher::CurrentErrorIndex(), -1);
}

} // namespace
