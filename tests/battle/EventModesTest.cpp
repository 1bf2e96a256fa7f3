#include "battle/LogEntries.h"
#include "battle/TestMatch.h"
#include "battle/events/DanceFloor.h"
#include "battle/events/EasterBattleRoyaleLogic.h"
#include "battle/events/NewYearControl.h"
#include "battle/points/ControlPoint.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/royale/BattleRoyaleResults.h"
#include "battle/rules/DeathmatchGameLogic.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/BattleLogic.h"
#include "characters/EmotionsLogic.h"
#include "characters/HealthLogic.h"
#include "characters/InputLogic.h"
#include "characters/PickableItem.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/visual/Landmark.h"
#include "characters/visual/ScreenEffects.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/LevelData.h"
#include "content/battle/MissionType.h"
#include "content/events/GameplayEventData.h"
#include "core/audio/Ears.h"
#include "core/settings/LocalSettings.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Lighting.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/SceneView.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "meta/messages/MatchResults.h"
#include "progression/EventData.h"
#include "session/OnlineMatch.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/Spectator.h"
#include "ui/battle/displays/DanceBattleHud.h"
#include "ui/battle/displays/EventDisplays.h"
#include "ui/battle/displays/NewYearDisplays.h"
#include "ui/battle/results/MatchScore.h"
#include "ui/battle/results/TrainingResult.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <vector>

using namespace Game;
using ComboState = CharacterLogic::DancerLogic::ComboTracker::State;

namespace {

void ChooseEvent(int event) {
    Engine::FromJson(Engine::Json::Parse(Engine::Format(R"({{"_offlineMatchEventId": {0}}})", event)),
                     GameplayConfig::Instance());
}

struct EventMatch : TestMatch {
    EventMatch(int event, std::string_view level) : TestMatch(3, true, level) { ChooseEvent(event); }
    void Run(double seconds) {
        RunUntil([] { return false; }, seconds);
    }
    void KeepStill() {
        for (const auto& player : Battle().GetPlayers()) {
            player->aiControlled = false;
            player->ActiveAvatar()->input->ApplyInput({});
            player->ActiveAvatar()->weapon->SetCanUseWeapon(true);
        }
    }
};

} // namespace

TEST(NewYear, ATeamScoresOnceItHasHeldTheCase) {
    EventMatch match(1, "HarborCase");
    ASSERT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 400));
    EXPECT_GT(std::max(match.result->GangScore, match.result->SwatScore), 15);
    EXPECT_NE(match.result->Winners, TeamId::NONE);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST(NewYear, BringsSnowAndAPresentInPlaceOfTheMoneyCase) {
    EventMatch match(1, "HarborCase");
    ASSERT_TRUE(match.Start());
    EXPECT_TRUE(match.Battle().EnableSnow());
    EXPECT_FLOAT_EQ(Engine::Scenes::FindObject<Engine::Sky>()->hazeStart, 20) << "the fog is near";
    UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    const auto isColored = [] {
        return Engine::Display::Current().effects.colors.Get() != nullptr;
    };
    EXPECT_TRUE(match.RunUntil(isColored, 5));
    PickableItem* present = Engine::Scenes::FindObjects<PickableItem>(true).at(0);
    EXPECT_EQ(present->VisualRoot()->GetSceneObject().name, "Present");
    const Character& player = *match.Battle().LocalCharacter();
    EXPECT_TRUE(std::ranges::any_of(player.GetSceneObject().GetComponentsInChildren<Engine::Renderer>(true),
                                    [](auto* part) { return part->GetSceneObject().name == "Present"; }));
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST(NewYear, TheScreenSaysWhatItCountsUntilTheCaseIsLost) {
    EventMatch match(1, "HarborCase");
    ASSERT_TRUE(match.Start());
    match.KeepStill();
    const auto& hud = UI::GameScreen::OpenAlone("templates/hud/GameScreen").GetSceneObject();
    const auto popup = [&] {
        const auto* display = hud.GetComponentInChildren<UI::GameScreenComponents::DeathmatchNY2022InGameInfoDisplay>();
        const Engine::Transform* text = display ? display->GetTransform().Find("Popup/Text") : nullptr;
        return text && Engine::CanvasGroup::Above(*text).alpha > 0 ? text->GetComponent<Engine::UIText>()->GetText()
                                                                   : "";
    };
    Character& carrier = **std::ranges::find_if(match.Battle().Characters(), [&](const Character* character) {
        return character != match.Battle().LocalCharacter() && character->battleLogic->sync.isActiveAvatar;
    });
    carrier.GetTransform().SetPosition(Engine::Scenes::FindObjects<PickableItem>(true).at(0)->WorldPosition());
    EXPECT_TRUE(match.RunUntil([&] { return popup() == "The present scores in 2"; }, 30)) << popup();
    carrier.Health()->SetValue(0, {});
    match.Run(1);
    EXPECT_EQ(popup(), "");
}

TEST(NewYear, WhoWatchesSeesWhoHasThePresent) {
    EventMatch match(1, "HarborCase");
    ASSERT_TRUE(match.Start());
    match.KeepStill();
    LocalSettings::Instance().IsSpectator = true;
    const auto& hud = UI::GameScreen::OpenAlone("templates/hud/GameScreen").GetSceneObject();
    match.Run(0.2);
    match.Battle().SpectatorTarget->GetTransform().SetPosition(
        Engine::Scenes::FindObjects<PickableItem>(true).at(0)->WorldPosition());
    const auto isSeen = [&] {
        return std::ranges::any_of(
            hud.GetComponentsInChildren<UI::GameScreenComponents::SpectatorPlayerElement>(), [](const auto* card) {
                const auto* sign = card->GetTransform().Find("Bag")->template GetComponent<Engine::UIImage>();
                return sign->IsEnabled() && sign->GetSprite() == Engine::Assets::Load<Engine::Sprite>("ui/Signs#Gift");
            });
    };
    EXPECT_TRUE(match.RunUntil(isSeen, 3));
}

TEST(NewYear, TheEndTellsWhereThePresentWas) {
    EventMatch match(1, "HarborCase");
    ASSERT_TRUE(match.Start());
    match.KeepStill();
    const auto decision = [&](int score) {
        auto& rules = dynamic_cast<DeathmatchGameLogic&>(*match.Battle().GameLogic());
        rules.GetComponent<Vexnet::SyncIntVarComponent>()->SetValue(0, score);
        return UI::MatchScore::Decision();
    };
    Vexnet::NetworkEnviroment::TimeManager().CurrentTime = 300'000;
    match.Battle().FinishBattle(TeamId::GANG);
    EXPECT_EQ(decision(1), "Overtime: the team behind was without the present");
    EXPECT_EQ(decision(0), "Still even after overtime: whoever had the present last wins");
}

// Two taunts in the right order, each danced long enough, complete a combo; leaving too early fails it.
TEST(DanceFloorTest, TauntsInTheRightOrderMakeACombo) {
    EventMatch match(2, "Yard");
    const Ears ears;
    ASSERT_TRUE(match.Start());
    match.KeepStill();
    match.Run(0.5);
    EXPECT_TRUE(ears.Hears("Dance"));
    Character& dancer = *match.Battle().LocalCharacter();
    dancer.GetTransform().SetPosition({0, 0.05f, 14});
    const auto& hud = UI::GameScreen::OpenAlone("templates/hud/GameScreen").GetSceneObject();
    const auto& glory = hud.GetComponentInChildren<UI::GameScreenComponents::DanceBattleHud>()
                            ->GetTransform()
                            .Find("Glory")
                            ->GetSceneObject();
    match.Run(0.5);
    const auto& tracker = dancer.GetComponent<CharacterLogic::DancerLogic>()->CurrentComboTracker();
    const auto dance = [&](int taunt, double seconds) {
        CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion(Data::HeroEmotionId(taunt), &dancer);
        match.Run(seconds);
    };
    dance(4, 5);
    EXPECT_EQ(tracker.ComboState(), ComboState::New);
    dance(5, 1);
    EXPECT_EQ(tracker.ComboState(), ComboState::InProggress);
    const auto chat = [&] {
        Engine::PointerEventData finger;
        Engine::EventSystem::Execute(&hud.GetTransform().Find("Hud/Emotions/Chat/Plate")->GetSceneObject(),
                                     &Engine::IPointerDownHandler::OnPointerDown, finger);
        match.Run(0.5);
    };
    const auto corners = [&](std::string_view name) {
        return hud.GetTransform().Find(name)->GetComponent<Engine::RectTransform>()->WorldCorners();
    };
    chat();
    EXPECT_LT(corners("Hud/Dance/Row/DanceElement")[2].x, corners("Hud/Emotions/Wheel/1")[0].x)
        << "how far he is can be seen beside the wheel";
    chat();
    auto& screen = Engine::SceneObject::Create("Camera").AddComponent<ScreenEffects>();
    screen.UpdateState(&dancer);
    EXPECT_GT(Engine::Display::Current().effects.lights, 0);
    EXPECT_GT(Engine::Display::Current().effects.lightsTime, 0) << "they wander";
    EXPECT_FALSE(glory.IsActiveSelf());
    match.Run(3);
    EXPECT_TRUE(glory.IsActiveSelf());
    screen.UpdateState(&dancer);
    EXPECT_EQ(Engine::Display::Current().effects.lights, 0);
    EXPECT_EQ(tracker.ComboState(), ComboState::Completed);
    const auto result = match.Battle().GetModule<DanceFloorBattleManagerModule>()->GetMatchResult(*dancer.Player);
    ASSERT_EQ(result->ComboResults.size(), 1u);
    EXPECT_EQ(result->ComboResults[0].TauntIndex, 1);
    EXPECT_EQ(dancer.Player->patchState.Patches().size(), 2u) << "a badge for each taunt";

    dance(6, 1);
    EXPECT_EQ(tracker.ComboState(), ComboState::New);
    dancer.GetTransform().SetPosition({0, 0.05f, 19});
    match.Run(0.5);
    EXPECT_EQ(tracker.ComboState(), ComboState::Failed);

    dancer.GetTransform().SetPosition({0, 0.05f, 14});
    for (const int taunt : {4, 5, 4})
        dance(taunt, 5);
    EXPECT_EQ(tracker.ComboState(), ComboState::Completed);
    dance(4, 1);
    EXPECT_EQ(tracker.ComboState(), ComboState::New) << "the last taunt of one may be the first of the next";
    match.Run(4);
    dancer.GetTransform().SetPosition({0, 0.05f, 19});
    match.Run(0.5);
    EXPECT_EQ(tracker.ComboState(), ComboState::Failed);
    EXPECT_EQ(tracker.CurrentIndex(), 1) << "he had danced the first one to its end";
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

// His device fills the dance as fast as the server counts it.
TEST(DanceFloorTest, ADanceFillsFromItsBeginningOnline) {
    OnlineMatch match(Data::LevelId(1), {"Kim"}, [] { ChooseEvent(2); });
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    match.server->On([](BattleManager* battle) {
        Character* dancer = battle->GetCharacter("Kim");
        for (const auto& player : battle->GetPlayers())
            if (player->ActiveAvatar() != dancer)
                player->ActiveAvatar()->Health()->ForceSetValue(0, {});
        dancer->GetTransform().SetPosition({0, 0.05f, 14});
        CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion(Data::HeroEmotionId(4), dancer);
    });
    const auto left = [&] {
        return kim.On([](BattleManager& battle) {
            const auto* dancer = battle.LocalCharacter()->GetComponent<CharacterLogic::DancerLogic>();
            return dancer->CurrentComboTracker().InProggress() ? dancer->TimeLeftRatio() : 0;
        });
    };
    ASSERT_TRUE(match.RunUntil([&] { return left() > 0; }, 5));
    EXPECT_GT(left(), 0.8f);

    // The second one of the combo is interrupted by the end of the match, and no longer counts.
    match.Run(5);
    match.server->On([](BattleManager* battle) {
        CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion(Data::HeroEmotionId(5), battle->GetCharacter("Kim"));
    });
    match.Run(1);
    match.server->On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    match.Run(4);
    const auto state = kim.On([](BattleManager& battle) {
        return battle.LocalCharacter()->GetComponent<CharacterLogic::DancerLogic>()->CurrentComboTracker().ComboState();
    });
    EXPECT_EQ(state, ComboState::InProggress);
}

// Before each of these matches the players are told of it.
TEST(DanceFloorTest, LiesOnEveryLevelOfTheQueue) {
    std::vector<std::string> scenes;
    {
        const TestWorld test;
        for (const LevelData* level : LevelsDataCollection::Instance().GetItems())
            if (level->missionType != MissionType::ZombieMode && level->missionType != MissionType::BattleRoyale &&
                level->missionType != MissionType::Tutorial)
                scenes.push_back(level->sceneName);
    }
    EXPECT_GT(scenes.size(), 6u);
    for (const std::string& scene : scenes) {
        EventMatch match(2, scene);
        ASSERT_TRUE(match.Start());
        match.Run(0.1);
        const auto* floor = Engine::Scenes::FindObject<DanceFloor>();
        EXPECT_TRUE(floor && floor->GetTransform().Find("Tiles")->GetSceneObject().IsActiveInHierarchy()) << scene;
    }
}

// The bunny sits still until somebody hits it, runs away, and comes back some time after its death.
TEST(EasterBunnies, AreHuntedByTheTeams) {
    EventMatch match(3101, "Yard");
    Engine::FromJson(Engine::Json::Parse(R"({"_initialSpawnDelay": 1, "_repawnDelay": 2})"),
                     dynamic_cast<GameplayEventEasterBunniesData&>(*EventData::FindGameplayEvent(Data::EventId(3101))));
    ASSERT_TRUE(match.Start());
    Character* bunny = nullptr;
    for (const auto& player : match.Battle().GetPlayers()) {
        player->aiControlled = player->teamId == TeamId::ZOMBIE;
        player->ActiveAvatar()->input->ApplyInput({});
        player->ActiveAvatar()->weapon->SetCanUseWeapon(true);
        if (player->teamId == TeamId::ZOMBIE)
            bunny = player->ActiveAvatar();
    }
    ASSERT_NE(bunny, nullptr);
    EXPECT_FALSE(bunny->IsActiveInHierarchy());
    match.Run(2);
    const Engine::Vector3 place = bunny->WorldPosition();
    EXPECT_LT(place.x, 50);
    bunny->Health()->SetValue(bunny->Health()->GetValue() - 1, {match.Battle().LocalCharacter(), DamageType::Pistol});
    EXPECT_TRUE(bunny->Animator()->GetBool("IsTrembling"));
    match.Run(4);
    EXPECT_GT(Engine::Vector3::Distance(bunny->WorldPosition(), place), 4);
    bunny->Health()->SetValue(0, {match.Battle().LocalCharacter(), DamageType::Pistol});
    match.Run(1);
    EXPECT_TRUE(bunny->Health()->IsDead);
    match.Run(3);
    EXPECT_FALSE(bunny->Health()->IsDead);
    EXPECT_FALSE(bunny->Animator()->GetBool("IsTrembling")) << "nobody has found it there yet";
    const auto& log = match.Battle().History()->log;
    const auto found = [&] {
        return std::ranges::count_if(log, [](const auto& entry) { return entry->type == "easter_bunny_found"; });
    };
    EXPECT_EQ(found(), 1);
    bunny->Health()->ForceSetValue(0, {match.Battle().LocalCharacter(), DamageType::Pistol});
    EXPECT_EQ(found(), 2) << "one shot is enough";
    EXPECT_EQ(match.Battle().MatchResultHelper()->GenerateMatchResult().Rounds[0].Players.size(),
              match.Battle().GetPlayers().size())
        << "others read its result, too";
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST(EasterBunnies, AreFoundByPlayersBeforeBotsShootAtThem) {
    EventMatch match(3101, "Yard");
    ASSERT_TRUE(match.Start());
    const auto& players = match.Battle().GetPlayers();
    std::vector<Character*> bunnies;
    for (const auto& player : players)
        if (player->teamId == TeamId::ZOMBIE)
            bunnies.push_back(player->ActiveAvatar());
    const auto isAimedAt = [&](const Character* bunny) {
        return std::ranges::any_of(players, [&](const auto& player) {
            return player->aiControlled && player->ActiveAvatar()->aim->sync.aimTarget == bunny->BattleEntity();
        });
    };
    const auto isHidden = [](const Character* bunny) { // no stray shot has found it
        return bunny->IsActiveInHierarchy() && bunny->Health()->GetValue() == bunny->Health()->GetMaxValue();
    };
    const auto isSomebodyHidden = [&] {
        return std::ranges::any_of(bunnies, isHidden);
    };
    ASSERT_TRUE(match.RunUntil(isSomebodyHidden, 30));
    const auto isGivenAway = [&](const Character* bunny) {
        return isHidden(bunny) && isAimedAt(bunny);
    };
    EXPECT_FALSE(match.RunUntil([&] { return std::ranges::any_of(bunnies, isGivenAway); }, 15));
    ASSERT_TRUE(match.RunUntil(isSomebodyHidden, 60));
    const auto found = std::ranges::find_if(bunnies, isHidden);
    Health& health = *(*found)->Health();
    health.SetValue(health.GetValue() - 1, {match.Battle().LocalCharacter(), DamageType::Pistol});
    EXPECT_TRUE(match.RunUntil([&] { return isAimedAt(*found); }, 60));
}

// Somebody who only stands about and never comes back is no bunny.
TEST(EasterBunnies, AreOnlyWhereTheyCanHide) {
    const auto isThere = [](const BattleManager& battle) {
        return std::ranges::any_of(battle.Characters(), [](const Character* character) {
            return character->Team() == TeamId::ZOMBIE && character->IsActiveInHierarchy();
        });
    };
    {
        EventMatch alone(3101, "IslandFreeForAll");
        ASSERT_TRUE(alone.Start());
        EXPECT_FALSE(isThere(alone.Battle()));
    }
    OnlineMatch match(Data::LevelId(4), {"Kim"}, [] { ChooseEvent(3101); });
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    EXPECT_FALSE(match.RunUntil([&] { return kim.On(isThere); }, 1));
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

// Whatever else the event brings, a match has its usual end.
TEST(Events, LeaveTheResultToThePlayers) {
    for (const auto& [event, level, players] : {std::tuple(3101, "Yard", 10u), std::tuple(3101, "IslandRoyale", 15u),
                                                std::tuple(1, "Lighthouse", 3u), std::tuple(9350, "Lighthouse", 3u)}) {
        EventMatch match(event, level);
        ASSERT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 700)) << event << " on " << level;
        const Meta::MatchDoneEvent end = TrainingResult::ToMatchDoneEvent(*match.result);
        EXPECT_EQ(end.ratingMatchResults.players.size(), players) << event << " on " << level;
        EXPECT_THAT(match.complaints, testing::IsEmpty()) << event << " on " << level;
    }
}

// The attackers hold a point until its rocket goes off; then it rests, and they need the other one, too.
TEST(NewYear, TheAttackersWinWithTheirLastRocket) {
    EventMatch match(1, "HarborControl");
    ASSERT_TRUE(match.Start());
    match.KeepStill();
    match.Run(0.5);
    auto& rules = dynamic_cast<ControlNY2022GameLogic&>(*match.Battle().GameLogic());
    ASSERT_EQ(rules.ControlPoints().size(), 2u);
    const auto& hud = UI::GameScreen::OpenAlone("templates/hud/GameScreen").GetSceneObject();
    const auto texts = [&] {
        std::set<std::string> shown;
        for (const auto* text : hud.GetComponentsInChildren<Engine::UIText>())
            shown.insert(text->GetText());
        return shown;
    };
    Character& attacker = *match.Battle().GetTeamPlayers(TeamId::GANG)->at(0)->ActiveAvatar();
    using PointState = AbstractActivationPoint::State;
    const auto stateOf = [&](std::size_t point) {
        return rules.ControlPoints()[point]->syncData.state;
    };
    const auto hold = [&](std::size_t point) {
        const int launched = rules.CurrentRocketsLaunchAmount();
        attacker.GetTransform().SetPosition(rules.ControlPoints()[point]->WorldPosition());
        return match.RunUntil(
            [&] {
                EXPECT_FALSE(stateOf(point) == PointState::CapturedByAttackers &&
                             stateOf(1 - point) == PointState::CapturedByDefenders)
                    << "whoever took the other one would end the countdown";
                return rules.CurrentRocketsLaunchAmount() > launched;
            },
            60);
    };
    ASSERT_TRUE(hold(0));
    EXPECT_EQ(stateOf(0), PointState::Inactive);
    match.Run(3);
    EXPECT_THAT(texts(), testing::IsSupersetOf({"A rocket has launched: the match lasts 30 seconds longer",
                                                "Take a point and hold it\nRockets launched: 1 of 2"}));
    EXPECT_EQ(rules.GetRocketsLeft(*rules.ControlPoints()[0]), 2);
    EXPECT_EQ(rules.GetRocketsLeft(*rules.ControlPoints()[1]), 3);
    EXPECT_EQ(rules.GameDuration(), 180);
    EXPECT_THAT(texts(), testing::Not(testing::Contains("Overtime")));
    Vexnet::NetworkEnviroment::TimeManager().CurrentTime = 179'000;
    ASSERT_TRUE(hold(1));
    EXPECT_THAT(texts(), testing::Contains("Overtime")) << "the end waits for who holds a point";
    match.Run(0.1);
    EXPECT_TRUE(match.Battle().IsGameFinished);
    EXPECT_EQ(match.Battle().WinnerTeam, TeamId::GANG);
    match.Run(3);
    EXPECT_THAT(texts(), testing::Contains("Rockets launched: 2 of 2"));
    const Engine::Transform& scores =
        hud.GetComponentInChildren<UI::GameScreenComponents::ControlNY2022ScoresDisplay>()->GetTransform();
    EXPECT_TRUE(scores.Find("Point0/Letter")->GetComponent<Engine::UIImage>()->IsEnabled()) << "its place isn't empty";
    EXPECT_NEAR(scores.Find("Goal/Rocket0")->LocalPosition().x, -scores.Find("Goal/Rocket1")->LocalPosition().x, 0.1f)
        << "they stand below the middle of the time";
    EXPECT_EQ(rules.GetRocketsLeft(*rules.ControlPoints()[0]), 2) << "the end launches the rest unseen by the rules";
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

// Who falls leaves an egg, for friend and foe. The best hat that the collector owns makes it worth more.
TEST(Easter, TheFallenLeaveEggs) {
    for (const std::string_view level : {"Yard", "HarborControl"}) {
        EventMatch match(9350, level);
        ASSERT_TRUE(match.Start());
        match.KeepStill();
        Character *victim = match.Battle().LocalCharacter(), *killer = nullptr;
        for (const auto& player : match.Battle().GetPlayers())
            if (player->teamId != victim->Player->teamId)
                killer = player->ActiveAvatar();
        const auto egg = []() -> BattleCollectibleItem* {
            for (BattleCollectibleItem* item : Engine::Scenes::FindObjects<BattleCollectibleItem>(true))
                if (item->IsActive())
                    return item;
            return nullptr;
        };
        victim->Health()->SetValue(0, {killer, DamageType::Pistol});
        match.Run(0.1);
        ASSERT_TRUE(egg());
        const auto& module = *match.Battle().GetModule<Easter2021BattleManagerModule>();
        EXPECT_EQ(module.GetPickupScore(egg()->syncData.activeCollectibleId, *victim, *killer), 1);
        // Whoever stands there already has it as soon as it can be taken.
        killer->GetTransform().SetPosition(egg()->WorldPosition());
        EXPECT_TRUE(match.RunUntil([&] { return !egg(); }, 3));
        // Also when all of them fall again before the first eggs are gone.
        for (int i = 0; i < 2; ++i)
            for (const auto& player : match.Battle().GetPlayers()) {
                player->ActiveAvatar()->Health()->Revive();
                player->ActiveAvatar()->Health()->ForceSetValue(0, {killer, DamageType::Pistol});
            }
        EXPECT_THAT(match.complaints, testing::IsEmpty());
    }
}

TEST(Easter, OnlyMatchesWithEggsTellOfThem) {
    const TestWorld test;
    const auto about = [](MissionType mission) {
        return UI::GameScreenComponents::EventDisplays::AboutOf(mission,
                                                                EventData::FindGameplayEvent(Data::EventId(9350)));
    };
    EXPECT_EQ(about(MissionType::Control), "event_egg_hunt_about");
    EXPECT_EQ(about(MissionType::BattleRoyale), "patch_egg_boxes_description");
    EXPECT_EQ(about(MissionType::PointControlScoring), "");
}

// In a battle royale every box has an egg until somebody has opened it, and pays whoever that is.
TEST(Easter, WhoOpensABoxFirstIsPaid) {
    EventMatch match(9350, "IslandRoyale");
    int paid = 0;
    ASSERT_TRUE(match.Start());
    match.KeepStill();
    Engine::Scenes::FindObject<Easter2021BattleRoyaleLogic>()->OnBoxScored.Add([&](int points) { paid += points; });
    match.Run(1.5);
    auto& rules = dynamic_cast<BattleRoyaleGameLogic&>(*match.Battle().GameLogic());
    AbstractBox& box = *rules.LootBoxes()[0];
    const auto hasEgg = [&] {
        return box.GetSceneObject().GetComponentInChildren<BattleRoyaleBoxEggDisplay>() != nullptr;
    };
    EXPECT_TRUE(hasEgg());
    Character& player = *match.Battle().LocalCharacter();
    player.GetTransform().SetPosition(box.WorldPosition() - box.GetTransform().Forward() * 0.9f);
    match.Run(0.3);
    const auto goInAndOut = [&] {
        PlayerActionInput enter;
        enter.contextButton = true;
        player.input->ApplyActionInput(enter);
        match.Run(2);
        player.input->ApplyActionInput(enter);
    };
    goInAndOut();
    EXPECT_TRUE(match.RunUntil([&] { return paid > 0; }, 3));
    EXPECT_TRUE(match.RunUntil([&] { return !hasEgg(); }, 3));
    const int paidOnce = paid;
    goInAndOut();
    match.Run(3);
    std::size_t badges = 0;
    rules.OnBattleRoyaleMatchResultGenerationFinished.Add(
        [&](const BattleRoyaleMatchResultsData& result) { badges = result.PlayerPatches.Patches.size(); });
    rules.GenerateMatchResult(*player.Player);
    EXPECT_GT(badges, 0u);
    EXPECT_EQ(paid, paidOnce);
    EXPECT_EQ(std::ssize(player.Player->patchState.Patches()), paidOnce);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

// What stands in the world, but for marks that fade and for what each player sees in a way of his own.
std::set<std::string> Look(BattleManager&) {
    static const std::set<std::string> own{"Scorch", "BloodSplatter", "Laser",          "Friend",
                                           "Ally",   "Enemy",         "DamageDirection"};
    std::set<std::string> seen;
    Engine::Picture picture;
    for (const Engine::Renderer* renderer : Engine::Scenes::FindObjects<Engine::Renderer>()) {
        picture.Clear();
        if (renderer->GetSceneObject().GetComponentInParent<Landmark>()) // gives way to the player's camera
            continue;
        if (renderer->IsEnabled())
            renderer->Draw(picture);
        const std::string& name = renderer->GetSceneObject().name;
        const Engine::Transform* parent = renderer->GetTransform().GetParent();
        const std::string owner = parent ? parent->GetSceneObject().name : "";
        if (!(picture.solids.empty() && picture.figures.empty()) && !own.contains(name) && !own.contains(owner))
            seen.insert(owner + "/" + name);
    }
    return seen;
}

// Who hears of it from a server is told the same as everybody, and nothing follows the end.
TEST(EventModesOnline, ARocketIsToldOnceItIsOff) {
    OnlineMatch match(Data::LevelId(3), {"Kim"}, [] { ChooseEvent(1); });
    OnlineMatch::Client& kim = match.Join("Kim");
    kim.hasScreen = true;
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    std::set<std::string> told;
    const auto holdUntilLaunch = [&](std::size_t point, int launched) {
        return match.RunUntil(
            [&] {
                const bool isOff = match.server->On([&](BattleManager* battle) {
                    auto& rules = dynamic_cast<ControlNY2022GameLogic&>(*battle->GameLogic());
                    for (const auto& player : battle->GetPlayers())
                        if (player->id != "Kim")
                            player->ActiveAvatar()->Health()->ForceSetValue(0, {});
                    battle->GetCharacter("Kim")->GetTransform().SetPosition(
                        rules.ControlPoints()[point]->WorldPosition());
                    return rules.CurrentRocketsLaunchAmount() >= launched;
                });
                kim.On([&](BattleManager&) {
                    for (const auto* text :
                         UI::GameScreen::Instance()->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
                        told.insert(text->GetText());
                });
                return isOff;
            },
            60);
    };
    ASSERT_TRUE(holdUntilLaunch(0, 1));
    OnlineMatch::Client& late = match.Join("Ada", OnlineMatch::Client::Role::Spectator);
    late.hasScreen = true;
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 10));
    match.Run(1);
    late.On([](BattleManager&) {
        for (const auto* text : UI::GameScreen::Instance()->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
            EXPECT_NE(text->GetText(), "A rocket has launched: the match lasts 30 seconds longer") << "that was before";
    });
    ASSERT_TRUE(holdUntilLaunch(1, 2));
    match.RunUntil([&] { return !holdUntilLaunch(1, 2); }, 1);
    EXPECT_THAT(told, testing::Contains("A rocket has launched: the match lasts 30 seconds longer"));
    EXPECT_TRUE(kim.On([](BattleManager& battle) { return battle.IsGameFinished; }));
}

// The server's word comes before the device sees the present gone.
TEST(EventModesOnline, WhoKeptThePresentReadsSo) {
    OnlineMatch match(Data::LevelId(6), {"Kim"}, [] { ChooseEvent(1); });
    OnlineMatch::Client& kim = match.Join("Kim");
    kim.hasScreen = true;
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    match.server->On([](BattleManager* battle) {
        battle->GetCharacter("Kim")->GetTransform().SetPosition(
            Engine::Scenes::FindObjects<PickableItem>(true).at(0)->WorldPosition());
    });
    const auto hasScored = [](BattleManager* battle) {
        for (const auto& player : battle->GetPlayers())
            if (player->isBot)
                player->ActiveAvatar()->Health()->ForceSetValue(0, {});
        return battle->GetCharacter("Kim")->Player->Score >= 20;
    };
    ASSERT_TRUE(match.RunUntil([&] { return match.server->On(hasScored); }, 20));
    match.Run(1);
    kim.On([](BattleManager&) {
        const auto* display =
            UI::GameScreen::Instance()
                ->GetSceneObject()
                .GetComponentInChildren<UI::GameScreenComponents::DeathmatchNY2022InGameInfoDisplay>();
        const Engine::Transform& text = *display->GetTransform().Find("Popup/Text");
        EXPECT_EQ(text.GetComponent<Engine::UIText>()->GetText(), "Your team has kept the present!");
        EXPECT_GT(Engine::CanvasGroup::Above(text).alpha, 0);
    });
}

// Most of those whom one fights there are bots.
TEST(EventModesOnline, BotsLeavePumpkins) {
    OnlineMatch match(Data::LevelId(1), {"Kim"}, [] { ChooseEvent(3710); });
    match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    match.server->On([](BattleManager* battle) {
        Character* kim = battle->GetCharacter("Kim");
        for (const auto& player : battle->GetPlayers())
            if (player->teamId != kim->Team())
                player->ActiveAvatar()->Health()->ForceSetValue(0, {kim, DamageType::Pistol});
    });
    const auto pumpkins = [](auto&&...) {
        return std::ranges::count_if(Engine::Scenes::FindObjects<BattleCollectibleItem>(true),
                                     [](const auto* item) { return item->IsActive(); });
    };
    const auto left = match.server->On(pumpkins);
    EXPECT_GT(left, 0);

    // After the end they count for nobody, so nobody takes them.
    match.server->On([](BattleManager* battle) {
        battle->FinishBattle(TeamId::GANG);
        for (const auto* item : Engine::Scenes::FindObjects<BattleCollectibleItem>(true))
            if (item->IsActive())
                battle->GetCharacter("Kim")->GetTransform().SetPosition(item->WorldPosition());
    });
    match.Run(1.5);
    EXPECT_EQ(match.server->On(pumpkins), left);
}

// So says the "+2" over each pumpkin.
TEST(EventModesOnline, APremiumHatBringsMoreAlsoToWhoLoses) {
    OnlineMatch match(Data::LevelId(1), {"Kim"}, [] { ChooseEvent(3710); });
    match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    constexpr Data::HatId topHat{3};
    match.server->On([&](BattleManager* battle) {
        Character* kim = battle->GetCharacter("Kim");
        kim->battleLogic->spawnData.hero.hatId = topHat;
        kim->Health()->Revive();
        for (const auto& player : battle->GetPlayers())
            if (player->teamId != kim->Team())
                player->ActiveAvatar()->Health()->ForceSetValue(0, {kim, DamageType::Pistol});
    });
    match.Run(1);
    match.server->On([](BattleManager* battle) {
        Character& kim = *battle->GetCharacter("Kim");
        for (auto* item : Engine::Scenes::FindObjects<BattleCollectibleItem>(true))
            if (item->IsActive())
                item->OnCollected.Raise(*item, kim);
        battle->FinishBattle(kim.Team() == TeamId::GANG ? TeamId::SWAT : TeamId::GANG);
        const std::vector<Data::PatchId>& badges = kim.Player->patchState.Patches();
        const auto ofPumpkins = std::ranges::count(badges, Data::PatchId(3711));
        EXPECT_GT(ofPumpkins, 0);
        EXPECT_EQ(std::ranges::count(badges, Data::PatchId(3712)), ofPumpkins);
    });
}

// Before the first box or behind it, and no bot is quicker.
void PutAtBox(OnlineMatch& match, std::string_view player, bool isBehind = false) {
    match.server->On([&](BattleManager* battle) {
        for (const auto& other : battle->GetPlayers())
            if (other->isBot)
                other->ActiveAvatar()->Health()->ForceSetValue(0, {});
        const auto& rules = dynamic_cast<BattleRoyaleGameLogic&>(*battle->GameLogic());
        const Engine::Transform& box = rules.LootBoxes()[0]->GetTransform();
        battle->GetCharacter(player)->GetTransform().SetPosition(box.Position() +
                                                                 box.Forward() * (isBehind ? 0.9f : -0.9f));
    });
    match.Run(0.5);
}
bool HasEgg(BattleManager& battle) {
    const auto& rules = dynamic_cast<BattleRoyaleGameLogic&>(*battle.GameLogic());
    return rules.LootBoxes()[0]->GetSceneObject().GetComponentInChildren<BattleRoyaleBoxEggDisplay>() != nullptr;
}

// Eve looks into a box and takes nothing. Only she is paid for it, so Max, who comes later, finds no egg there.
TEST(EventModesOnline, ABoxThatWasOpenedHasNoEggForWhoJoinsLate) {
    OnlineMatch match(Data::LevelId(37), {"Eve", "Max"}, [] { ChooseEvent(9350); });
    OnlineMatch::Client& eve = match.Join("Eve");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    PutAtBox(match, "Eve");
    eve.action.contextButton = true;
    match.Run(2.5);
    eve.action.contextButton = true;
    match.Run(3);
    OnlineMatch::Client& late = match.Join("Max");
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 10));
    match.Run(1.5);
    EXPECT_FALSE(eve.On(HasEgg));
    EXPECT_FALSE(late.On(HasEgg));
}

TEST(EventModesOnline, WhoFallsOverAClosedBoxLeavesItsEggToTheNext) {
    OnlineMatch match(Data::LevelId(37), {"Eve", "Max", "Ada"}, [] { ChooseEvent(9350); });
    std::map<std::string, int> told;
    for (const char* name : {"Eve", "Max", "Ada"}) // with Ada it goes on
        match.Join(name);
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    for (const auto& client : match.clients)
        client->On([&](BattleManager&) {
            Engine::Scenes::FindObject<Easter2021BattleRoyaleLogic>()->OnBoxScored.Add(
                [&told, name = client->name](int points) { told[name] += points; });
        });
    PutAtBox(match, "Eve");
    match.clients[0]->action.contextButton = true;
    match.Run(0.3);
    match.server->On([](BattleManager* battle) { battle->GetCharacter("Eve")->Health()->ForceSetValue(0, {}); });
    match.Run(3);
    EXPECT_TRUE(match.clients[1]->On(HasEgg));

    PutAtBox(match, "Max", true); // Eve's own things lie before it
    match.clients[1]->action.contextButton = true;
    match.Run(3);
    match.clients[1]->On([](BattleManager& battle) { battle.SelectLoot({}); });
    match.Run(4);
    EXPECT_FALSE(match.clients[1]->On(HasEgg));
    EXPECT_THAT(told, testing::ElementsAre(testing::Pair("Max", testing::Gt(0))));
}

TEST(EventModesOnline, WhoJoinsLateSeesTheSame) {
    for (const auto& [event, level] : {std::pair(1, 6), std::pair(1, 3), std::pair(2, 1), std::pair(3101, 1),
                                       std::pair(3710, 1), std::pair(9350, 1), std::pair(9350, 37)}) {
        OnlineMatch match(Data::LevelId(level), {"Kim", "Eve"}, [event = event] { ChooseEvent(event); });
        match.Join("Kim").hasScreen = true;
        ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
        match.Run(event == 3101 ? 25 : 6); // the bunny comes late
        OnlineMatch::Client& late = match.Join("Eve");
        late.hasScreen = true;
        ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 10)) << event;
        match.Run(2);
        const std::set<std::string> first = match.clients[0]->On(Look), second = late.On(Look);
        std::vector<std::string> different;
        std::ranges::set_symmetric_difference(first, second, std::back_inserter(different));
        EXPECT_THAT(different, testing::IsEmpty()) << event << " on " << level;
        EXPECT_THAT(match.complaints, testing::IsEmpty()) << event;
    }
}
