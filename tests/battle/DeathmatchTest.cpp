#include "battle/rules/DeathmatchGameLogic.h"

#include "abilities/AbstractAbility.h"
#include "abilities/concrete/HeavyLifterAbility.h"
#include "battle/AirDrop.h"
#include "battle/BattleHistory.h"
#include "battle/LogEntries.h"
#include "battle/StillMatch.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/EmotionsLogic.h"
#include "characters/FallLogic.h"
#include "characters/InputLogic.h"
#include "characters/PickableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "content/battle/GameplayConfig.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "engine/ui/UIText.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/displays/CustomizedPopupText.h"
#include "ui/battle/results/MatchScore.h"

#include <gmock/gmock.h>

#include <set>

using namespace Game;
using Engine::Vector3;
using CaseState = DeathmatchGameLogic::MoneyCaseState;

namespace {

struct DeathmatchTest : StillMatch {
    DeathmatchTest() : StillMatch("HarborCase"), moneyCase(*Rules().MoneyCase()) {
        Set(GameplayConfig::Instance(), R"({"deathmatchSettings": {"_gameDuration": 300, "_overtimeMaxDuration": 400,
            "_respawnDelay": 8, "_moneyCaseTickInterval": 2, "_moneyCaseOwnershipResetTime": 3,
            "_moneyCaseGroundedRespawnTime": 5, "_scorePerDeath": 2, "_killScoreMaxValue": 99}})");
    }

    DeathmatchGameLogic& Rules() { return static_cast<DeathmatchGameLogic&>(*match.Battle().GameLogic()); }
    void SetScores(int gangScore, int swatScore) {
        auto& scores = *Rules().GetComponent<Vexnet::SyncIntVarComponent>();
        scores.SetValue(0, gangScore);
        scores.SetValue(1, swatScore);
    }
    void Touch(Character& character) {
        character.GetTransform().SetPosition(moneyCase.WorldPosition() + Vector3(0.5f, 0, 0));
        Run(0.1);
    }
    TeamId Winner() { return Rules().GetWinner(match.Battle().GetPlayers()); }

    PickableItem& moneyCase;
};

} // namespace

TEST_F(DeathmatchTest, KillsBringPointsButNotTheLastOne) {
    const int points[] = {2, 98, 99, 104}, after[] = {4, 99, 99, 104};
    for (std::size_t i = 0; i < 4; ++i) {
        SetScores(points[i], 0);
        const int before = gang[0]->Player->Score;
        Kill(*others[i], gang[0]);
        EXPECT_EQ(Rules().GangScore(), after[i]);
        EXPECT_EQ(gang[0]->Player->Score - before, after[i] - points[i]);
    }
    EXPECT_EQ(Rules().SwatScore(), 0);
}

TEST_F(DeathmatchTest, WhoCarriesTheCaseScoresUntilHeDies) {
    std::vector<std::pair<TeamId, bool>> events; // true: a score
    Rules().OnObjectiveTickScore.Add([&](TeamId team) { events.emplace_back(team, true); });
    Rules().OnObjectiveLost.Add([&](TeamId team) { events.emplace_back(team, false); });
    EXPECT_EQ(Rules().CurrentMoneyCaseState(), CaseState::None);
    Touch(*others[0]);
    EXPECT_EQ(Rules().MoneyCaseHolder(), others[0]);
    EXPECT_EQ(moneyCase.Carrier(), others[0]);
    EXPECT_FALSE(moneyCase.IsActiveSelf());
    EXPECT_EQ(Rules().GetRespawnDelay(*gang[0]->Player), 8) << "nobody has scored with it";
    Run(4.2);
    EXPECT_EQ(Rules().SwatScore(), 2);
    EXPECT_EQ(others[0]->Player->CurrentStats()->MoneyCaseScore, 2);
    EXPECT_EQ(Rules().GetRespawnDelay(*gang[0]->Player), 5);
    EXPECT_EQ(Rules().GetRespawnDelay(*others[1]->Player), 9);

    others[0]->GetTransform().SetPosition({-20, 0, 0});
    Run(0.1);
    Kill(*others[0], gang[0]);
    Run(0.5);
    EXPECT_EQ(Rules().CurrentMoneyCaseState(), CaseState::Grounded);
    EXPECT_EQ(moneyCase.Carrier(), nullptr);
    EXPECT_LT(Vector3::Distance(moneyCase.WorldPosition(), {-20, 0, 0}), 1);
    EXPECT_EQ(Rules().GetRespawnDelay(*gang[0]->Player), 5) << "it is still theirs";
    EXPECT_THAT(events, testing::ElementsAre(std::pair(TeamId::SWAT, true), std::pair(TeamId::SWAT, true),
                                             std::pair(TeamId::SWAT, false)));
    const auto kill =
        std::ranges::find(match.Battle().History()->log, "kill", [](const auto& entry) { return entry->Type(); });
    ASSERT_NE(kill, match.Battle().History()->log.end());
    EXPECT_TRUE(static_cast<const LogEntry::KillLogEntry&>(**kill).targetMoneyCase);
    const auto held = std::ranges::find(match.Battle().History()->log, "money_case_held",
                                        [](const auto& entry) { return entry->Type(); });
    ASSERT_NE(held, match.Battle().History()->log.end());
    EXPECT_NEAR(static_cast<const LogEntry::MoneyCaseHeldLogEntry&>(**held).duration, 4400, 200);
    Run(3);
    EXPECT_EQ(Rules().GetRespawnDelay(*gang[0]->Player), 8);
    Touch(*gang[1]);
    EXPECT_EQ(Rules().MoneyCaseHolder(), gang[1]);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST_F(DeathmatchTest, ACaseThatLiesAboutComesBackByAir) {
    ASSERT_TRUE(AirDropLogic::HasFreeInstance());
    Run(7);
    EXPECT_EQ(Rules().Stats->moneyCaseRespawnsCount, 0) << "nobody has had it yet";
    Touch(*gang[0]);
    gang[0]->picker->Drop(moneyCase);
    gang[0]->GetTransform().SetPosition({-28, 0, 20});
    Run(5.3);
    EXPECT_EQ(Rules().Stats->moneyCaseRespawnsCount, 1);
    EXPECT_FALSE(AirDropLogic::HasFreeInstance());
    EXPECT_GT(moneyCase.WorldPosition().y, 5);
    ASSERT_TRUE(match.RunUntil([&] { return moneyCase.GetTransform().GetParent() == nullptr; }, 10));
    Run(0.5);
    EXPECT_LT(moneyCase.WorldPosition().y, 2);
    Touch(*gang[1]);
    EXPECT_EQ(moneyCase.Carrier(), gang[1]);
    Run(3);
    EXPECT_TRUE(AirDropLogic::HasFreeInstance());
}

// Onto a container, where few could get to it.
TEST_F(DeathmatchTest, ACaseThatWasLiftedAwayBeforeAnybodyHadItComesBackByAir) {
    moneyCase.GetComponent<Engine::Rigidbody>()->Teleport({{-3, 3, -7}, {}});
    Run(4);
    EXPECT_GT(moneyCase.WorldPosition().y, 2.5f);
    EXPECT_EQ(Rules().Stats->moneyCaseRespawnsCount, 0);
    Run(1.3);
    EXPECT_EQ(Rules().Stats->moneyCaseRespawnsCount, 1);
}

// He can't call it down to himself from wherever it lands, nor keep the crate that brings it in the air.
TEST_F(DeathmatchTest, WhoHoldsTheCaseInTheAirLosesItToTheParachute) {
    Character& lifter = *gang[0];
    int nextId = 1500;
    lifter.firstAbility->ReplaceAbility(AbstractAbility::Spawn(lifter, {.id = Data::AbilityId(22)}, nextId));
    const auto& ability = static_cast<const HeavyLifterAbility&>(*lifter.firstAbility->Ability());
    const auto standAt = [&](const Vector3& thing) {
        lifter.GetTransform().SetPosition({thing.x, 0, thing.z - 4}); // he looks north
    };
    Touch(*gang[1]);
    gang[1]->picker->Drop(moneyCase);
    gang[1]->GetTransform().SetPosition({-28, 0, 20});
    standAt(moneyCase.WorldPosition());
    Run(1);
    PlayerActionInput press;
    press.firstAbilityButton = true;
    lifter.input->ApplyActionInput(press);
    Run(1);
    ASSERT_TRUE(ability.syncData.isActive);
    ASSERT_TRUE(match.RunUntil([&] { return moneyCase.GetTransform().GetParent() != nullptr; }, 6));
    Run(0.1);
    EXPECT_FALSE(ability.syncData.isActive);

    standAt(moneyCase.WorldPosition());
    const auto isCrateAimedAt = [&] {
        return ability.gravityData.HasTarget() && ability.gravityData.identity->GetComponent<AirDropLogic>();
    };
    EXPECT_FALSE(match.RunUntil(isCrateAimedAt, 3));
}

TEST_F(DeathmatchTest, TheCaseOfOneWhoLeavesStaysBehind) {
    Touch(*gang[0]);
    ASSERT_EQ(moneyCase.Carrier(), gang[0]);
    Engine::Destroy(&gang[0]->GetSceneObject());
    Run(0.5);
    EXPECT_TRUE(moneyCase.IsActiveSelf());
    EXPECT_EQ(Rules().CurrentMoneyCaseState(), CaseState::Grounded);
    Touch(*gang[1]);
    EXPECT_EQ(moneyCase.Carrier(), gang[1]);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST_F(DeathmatchTest, AFoldedShieldHangsBehindItsOwnerAboveTheCase) {
    Character& carrier = *others[0];
    int nextId = 3500;
    carrier.firstAbility->ReplaceAbility(AbstractAbility::Spawn(carrier, {.id = Data::AbilityId(12)}, nextId));
    const auto plate = [&] {
        Run(0.3);
        for (const auto* part : Engine::Scenes::FindObjects<Engine::Transform>())
            if (part->GetSceneObject().name == "Folded" &&
                Vector3::Distance(part->Position(), carrier.WorldPosition()) < 2)
                return carrier.GetTransform().InverseTransformPoint(part->TransformPoint({0, 0, 0.2f}));
        return Vector3();
    };
    const Vector3 usual = plate();
    Touch(carrier);
    const Vector3 above = plate();
    EXPECT_LT(usual.z, -0.3f);
    EXPECT_NEAR(above.z, usual.z, 0.05f);
    EXPECT_GT(above.y, usual.y + 0.2f);
}

TEST_F(DeathmatchTest, WhoIsKnockedDownLiesWithTheCaseOnHisBack) {
    Character& carrier = *gang[0];
    const auto isOnBody = [&] {
        return std::ranges::any_of(carrier.visual->Ragdoll()->Outfit()->staticPickableVisuals,
                                   [](const auto& visual) { return visual.part->IsActiveInHierarchy(); });
    };
    Touch(carrier);
    ASSERT_EQ(moneyCase.Carrier(), &carrier);
    carrier.fallLogic->Fall({}, 1);
    EXPECT_TRUE(isOnBody());
    Kill(carrier, others[0]);
    EXPECT_FALSE(isOnBody()) << "he has dropped it";
}

TEST_F(DeathmatchTest, WhoeverTauntsAtTheCaseHasItAfterwards) {
    CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion(Data::HeroEmotionId(4), gang[0]);
    Run(1);
    Touch(*gang[0]);
    EXPECT_EQ(moneyCase.Carrier(), nullptr);
    gang[0]->input->ApplyInput({.speed = 0.2f});
    Run(0.1);
    gang[0]->input->ApplyInput({});
    EXPECT_TRUE(match.RunUntil([&] { return moneyCase.Carrier() == gang[0]; }, 3));
}

TEST_F(DeathmatchTest, OtherDevicesShowTheCaseEvenOnOneTheyStillTookForDead) {
    auto& sync = *moneyCase.GetComponent<SyncPickableItemComponent>();
    PickableItemState state{gang[0]->NetworkIdentity()->objectId, TeamId::GANG};
    gang[0]->Health()->IsDead = true;
    sync.Apply(state, state, 1);
    gang[0]->Health()->IsDead = false;
    for (int i = 0; i < 2; ++i)
        sync.Apply(state, state, 1);
    EXPECT_EQ(gang[0]->picker->GetItem(moneyCase.Type()), &moneyCase);
    gang[0]->picker->Drop(moneyCase);
    EXPECT_EQ(gang[0]->picker->GetItem(moneyCase.Type()), nullptr);
}

TEST_F(DeathmatchTest, OnlyTheCaseOrTheClockDecides) {
    SetTime(10);
    SetScores(100, 40);
    EXPECT_EQ(Winner(), TeamId::NONE) << "they don't have the case";
    SetTime(301);
    EXPECT_EQ(Winner(), TeamId::NONE);
    SetTime(401);
    EXPECT_EQ(Winner(), TeamId::GANG);
    SetScores(50, 50);
    EXPECT_EQ(Winner(), TeamId::GANG);

    SetTime(10);
    Touch(*others[0]);
    SetTime(401);
    EXPECT_EQ(Winner(), TeamId::SWAT) << "they had it last";
    SetTime(10);
    SetScores(20, 99);
    Run(1.8);
    EXPECT_FALSE(match.Battle().IsGameFinished);
    Run(0.3);
    EXPECT_TRUE(match.Battle().IsGameFinished);
    EXPECT_EQ(match.Battle().WinnerTeam, TeamId::SWAT);
}

TEST(DeathmatchMatch, BotsPlayItToAnEnd) {
    for (const int seed : {1, 2, 3}) {
        TestMatch match(static_cast<std::uint64_t>(seed), true, "HarborCase");
        ASSERT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 500));
        int scored = 0;
        for (const PlayerResultData& player : match.result->Rounds.at(0).Players)
            for (const PlayerResultData::Life& life : player.Lifes)
                scored += life.MoneyCaseScore;
        EXPECT_GT(scored, 0);
        EXPECT_THAT(match.complaints, testing::IsEmpty());
    }
}

// Somebody takes the case while the player still reads that there is overtime, and loses it again.
TEST_F(DeathmatchTest, TheOvertimeIsToldOnce) {
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    SetScores(99, 99);
    Set(GameplayConfig::Instance(), R"({"deathmatchSettings": {"_gameDuration": 1}})");
    std::vector<std::string> read;
    std::set<std::string> last;
    const auto watch = [&](double seconds) {
        for (double left = seconds; left > 0; left -= 0.1) {
            Run(0.1);
            std::set<std::string> seen;
            for (const auto* message : screen.GetSceneObject().GetComponentsInChildren<CustomizedPopupText>())
                if (message->IsActive())
                    seen.insert(message->GetSceneObject().GetComponentInChildren<Engine::UIText>()->GetText());
            std::ranges::set_difference(seen, last, std::back_inserter(read));
            last = std::move(seen);
        }
    };
    watch(1.5);
    Touch(*others[0]);
    watch(0.5);
    Kill(*others[0], gang[0]);
    watch(2);
    EXPECT_THAT(read, testing::ElementsAre("Overtime", "1"));
}

// However long the team has carried it by then.
TEST_F(DeathmatchTest, ATickThatWinsIsCountedDown) {
    const auto& countdown = *UI::GameScreen::OpenAlone("templates/hud/GameScreen")
                                 .GetSceneObject()
                                 .GetComponentInChildren<CustomizedCountdown>(true);
    const auto countedFrom = [&](double seconds) {
        std::string first;
        for (double left = seconds; left > 0 && first.empty(); left -= 0.1) {
            Run(0.1);
            if (countdown.IsActive())
                first = countdown.GetSceneObject().GetComponentInChildren<Engine::UIText>()->GetText();
        }
        return first;
    };
    SetScores(99, 40);
    EXPECT_EQ(countedFrom(1), "");
    Touch(*gang[0]);
    EXPECT_EQ(countedFrom(2), "1");
}

TEST_F(DeathmatchTest, WhoIsBehindAndLeavesTheCaseHasLost) {
    SetScores(60, 59);
    SetTime(320);
    match.Battle().FinishBattle(TeamId::GANG);
    EXPECT_EQ(UI::MatchScore::Decision(), "Overtime: the team behind was without the case");
}

TEST_F(DeathmatchTest, TheEndTellsWhatDecidedTheOvertime) {
    SetScores(60, 59);
    Touch(*gang[0]);
    SetTime(320);
    match.Battle().FinishBattle(TeamId::GANG);
    EXPECT_EQ(UI::MatchScore::Decision(), "The leading team held the money case");
    SetScores(60, 60);
    EXPECT_THAT(UI::MatchScore::Decision(), testing::HasSubstr("whoever had the case last"));
}
