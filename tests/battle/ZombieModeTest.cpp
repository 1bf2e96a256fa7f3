/*
 * Plays zombie matches in one process and checks the rules, the bots and the screen. Tests of the
 * fixture let three bots play and step in where a situation is needed; the others use
 * PlayedByHand, which presses keys and reads the screen. A situation is made by killing, moving or
 * healing characters directly, then the match is stepped until the rules have answered. Many
 * predicates given to RunUntil act as well as ask: they hold a character in place or kill
 * newcomers at every check, so they must not be taken for mere questions.
 */
#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle/BattleUIHelper.h"
#include "battle/PlayedByHand.h"
#include "battle/zombies/ZombieLoot.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "battle_net/CheatCommand.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "bots/AbstractBehaviour.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/EmotionsLogic.h"
#include "characters/FallLogic.h"
#include "characters/MovementLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/events/ZombieData.h"
#include "core/settings/LocalSettings.h"
#include "engine/animation/Animator.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/displays/DescentCompassPointer.h"
#include "ui/battle/displays/DescentInGameInfoDisplay.h"
#include "ui/battle/displays/ZombieWaveInfo.h"
#include "ui/battle/loot/LootUiView.h"
#include "ui/battle/loot/SelectedLootNotification.h"
#include "ui/battle/loot/ZombieModeChooseLootView.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "weapons/AbstractWeapon.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

struct ZombieModeTest : testing::Test {
    // The cast is unchecked and holds because the fixture's match is played by the zombie rules.
    ZombieModeGameLogic& Rules() { return static_cast<ZombieModeGameLogic&>(*match.Battle().GameLogic()); }
    // Who has no mind stands still, like a player who puts his device away.
    void LeaveAlone(std::size_t firstPlayer) {
        // The number is the first player to lose his mind, and the later ones lose theirs too: 0
        // leaves nobody to act, 2 stills only the third of the three.
        const auto& players = match.Battle().GetPlayers();
        for (std::size_t i = firstPlayer; i < players.size(); ++i)
            players[i]->ai[0] = nullptr;
    }
    Character& Avatar(std::size_t player) { return *match.Battle().GetPlayers()[player]->ActiveAvatar(); }
    // A list of the moment. Zombies die and arrive with every step, so it has to be asked for
    // again after time has passed.
    std::vector<Character*> LivingZombies() {
        std::vector<Character*> living;
        for (Character* character : match.Battle().Characters())
            if (character->Team() == TeamId::ZOMBIE && character->battleLogic->sync.isActiveAvatar &&
                !character->Health()->IsDead)
                living.push_back(character);
        return living;
    }

    TestMatch match{7, true, "Lighthouse"};
};

} // namespace

TEST_F(ZombieModeTest, ThreeBotsGetThroughTheFirstFloorsAndTheMatchHasItsResult) {
    ASSERT_TRUE(match.Start());
    // Nobody helps the bots here: the wave index moves on only through what they do themselves.
    EXPECT_TRUE(match.RunUntil([&] { return Rules().CurrentWaveIndex() >= 2; }, 240));
    // The storage belongs to the account's own player, whose place a bot has taken. The pointer is
    // kept while the match goes on and the history behind it grows.
    const auto* found = Rules().LootManager()->GetPlayerDropStorage(Account::Instance().PlayerId());
    ASSERT_TRUE(found);
    EXPECT_TRUE(match.RunUntil([&] { return found->LootHistory().size() >= 2; }, 240))
        << "the one in the player's place looks into the boxes";
    EXPECT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 600));
    EXPECT_GE(match.result->CompletedWaves, 2);
    EXPECT_EQ(match.result->MatchType, Meta::MatchType::Zombie);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST_F(ZombieModeTest, NobodyWinsByStandingStill) {
    ASSERT_TRUE(match.Start());
    LeaveAlone(0);
    ASSERT_TRUE(match.RunUntil([&] { return match.Battle().IsGameFinished; }, 600));
    EXPECT_EQ(match.Battle().WinnerTeam, TeamId::ZOMBIE);
    // It is not enough that they lose some day. Without resistance they have to be overrun within
    // the first floors.
    EXPECT_LT(Rules().CurrentWaveIndex(), 4);
}

// Not even in a corner behind the fallen, or on top of something.
TEST_F(ZombieModeTest, NobodyIsOutOfTheReachOfAHorde) {
    ASSERT_TRUE(match.Start());
    LeaveAlone(0);
    // Without weapons nobody thins out the horde while it is needed.
    for (std::size_t player = 0; player < 3; ++player)
        Avatar(player).weapon->SetEnabled(false);
    Health& health = *Avatar(0).Health();
    // With this much health no blow ends the test, yet any blow still shows as a value below the
    // maximum.
    health.SetMultiplier(600);
    // The cheat ends wave after wave, one in a step at most, until a floor is reached that sends a
    // horde of twelve or more.
    while (Rules().Wave() < 7) {
        match.Battle().HandleCheatMessage(CheatCommand::EndZombieWave, nullptr);
        match.Step();
    }
    ASSERT_TRUE(match.RunUntil([&] { return LivingZombies().size() >= 12; }, 30));
    // They fall only now, as they are to lie in the way as obstacles. The first player stays on
    // his feet and is the one to be reached.
    for (const std::size_t fallen : {1, 2})
        Avatar(fallen).Health()->SetValue(0, {});

    using Engine::Vector3;
    // The corner and the wall are on the ground. The crate and the box have a height, for a player
    // who stands on top of them.
    const Vector3 corner{11.95f, 0, 12.95f}, wall{-12.95f, 0, 3}, crate{7.5f, 1.2f, 3}, box{0, 1.1f, -5.2f};
    for (const Vector3& place : {corner, -corner, wall, crate, box})
        for (const float angle : {-45.0f, 0.0f, 45.0f}) {
            // The flat direction from the place to the middle of the level. For the wall at
            // -12.95, 3 it is about 0.97, -0.23, and for the box at 0, -5.2 it is 0, 1. The height
            // is left out so that nobody is put into the air.
            const Vector3 inwards = Vector3(-place.x, 0, -place.z).Normalized();
            const Vector3 ground(place.x, 0, place.z);
            // A point on the ground at the given distance from the place, turned by so many
            // degrees from the way inwards.
            const auto before = [&](float turn, float distance) {
                return ground + Engine::Quaternion::Euler(0, turn, 0) * inwards * distance;
            };
            // The negated corner has a negated height as well, so the absolute value is taken.
            Avatar(0).GetTransform().SetPosition({place.x, std::abs(place.y), place.z});
            // The two fallen lie close before the player, 65 degrees apart, and the outer loop
            // turns this barrier to the left, the middle and the right.
            Avatar(1).GetTransform().SetPosition(before(angle, 0.8f));
            Avatar(2).GetTransform().SetPosition(before(angle + 65, 1.1f));
            const std::vector<Character*> zombies = LivingZombies();
            // Rows of five, from -30 to 30 degrees, each row one further back. Zombie 7 has the
            // remainder 2 and stands at 0 degrees, and the whole division 7 / 5 puts it in the
            // second row at 4.5.
            for (std::size_t i = 0; i < zombies.size(); ++i)
                zombies[i]->GetTransform().SetPosition(
                    before(static_cast<float>(i % 5) * 15 - 30, 3.5f + static_cast<float>(i / 5)));
            // A condition that is never true makes RunUntil a plain wait, here for the horde to
            // walk up.
            match.RunUntil([] { return false; }, 3);
            // One blow could be luck on the way in. The health is filled up before each of the
            // three, so every one of them has to land anew.
            for (int strike = 0; strike < 3; ++strike) {
                health.ForceSetValue(health.GetMaxValue(), {});
                EXPECT_TRUE(match.RunUntil([&] { return health.GetValue() < health.GetMaxValue(); }, 3))
                    << place.x << " " << place.z << ", angle " << angle << ", strike " << strike;
            }
        }
}

TEST_F(ZombieModeTest, AFriendHelpsTheFallenUpAndTheQuestTellsOfIt) {
    ASSERT_TRUE(match.Start());
    // The quest is asked for only once a wave is running.
    ASSERT_TRUE(match.RunUntil([&] { return Rules().WaveActive(); }, 30));
    const Data::ZombieQuestId quest = Rules().CurrentQuestId();
    EXPECT_TRUE(quest.IsValidValue());
    Health& health = *Avatar(0).Health();
    // At zero a player with standing friends is injured and not dead, which is what makes help
    // possible.
    health.SetValue(0, {});
    EXPECT_TRUE(health.IsInjured);
    EXPECT_FALSE(health.IsDead);
    // With the zombies gone the bots are free to help, and what is tested is that they do.
    Rules().KillAllActiveZombies();
    EXPECT_TRUE(match.RunUntil([&] { return health.IsCapable(); }, 40));
    EXPECT_GT(health.GetValue(), health.GetMaxValue() / 3); // to get away
}

TEST_F(ZombieModeTest, EverybodyReadsThatSomebodyIsDownUntilHeStands) {
    ASSERT_TRUE(match.Start());
    // The reference is to the text on the screen itself, so every look at it reads what is shown
    // at that moment.
    const auto& task = *UI::GameScreen::OpenAlone("templates/hud/GameScreen")
                            .GetSceneObject()
                            .GetComponentInChildren<UI::GameScreenComponents::DescentInGameInfoDisplay>()
                            ->GetTransform()
                            .Find("Task/Text")
                            ->GetComponent<Engine::UIText>();
    const auto isAsked = [&] {
        return task.GetText() == "A teammate is down. Help them up";
    };
    Health& fallen = *Avatar(1).Health();
    fallen.SetValue(0, {});
    EXPECT_TRUE(match.RunUntil(isAsked, 3));
    // The request has to go away, and on the next line he must already be on his feet: it may not
    // vanish while he still lies there.
    EXPECT_TRUE(match.RunUntil([&] { return !isAsked(); }, 40));
    EXPECT_TRUE(fallen.IsCapable());
    // For the second fall one friend stands right beside him and the other is sent to the mirrored
    // place across the level, so that it is known who will help and whose hand to measure.
    Avatar(0).GetTransform().SetPosition(Avatar(1).WorldPosition() + Engine::Vector3(1, 0, 0));
    Avatar(2).GetTransform().SetPosition(-Avatar(1).WorldPosition());
    fallen.SetValue(0, {});
    // The cast gives null when he is in no controllable or in another kind, so only an injury with
    // this very healer counts.
    const auto isHelping = [&] {
        const auto* injury = dynamic_cast<const InjuredCharacterControllable*>(Avatar(1).CurrentControllable());
        return injury && injury->Healer() == &Avatar(0);
    };
    ASSERT_TRUE(match.RunUntil(isHelping, 20));
    match.RunUntil([] { return false; }, 0.5);
    // Bones move only when the animators are posed, so twenty pictures are posed with a step after
    // each to let the gesture develop.
    for (int picture = 0; picture < 20; ++picture, match.Step())
        Engine::Animator::PoseAll();
    const auto distance = [&](const char* bone) {
        return Engine::Vector3::Distance(Avatar(0).visual->FindBone(bone)->Position(), Avatar(1).WorldPosition());
    };
    // The hand must be clearly nearer than the body: with the spine at 1.0 from the fallen, the
    // hand has to be within 0.8.
    EXPECT_LT(distance("LeftHand"), distance("Spine") - 0.2f) << "he is seen to reach for him";
}

TEST_F(ZombieModeTest, AQuestThatIsOverIsToldUntilTheNextOne) {
    ASSERT_TRUE(match.Start());
    ASSERT_TRUE(match.RunUntil([&] { return Rules().WaveActive(); }, 30));
    // One kill takes only those who are there. Others may still come, so it is repeated step by
    // step until the wave is over.
    while (Rules().WaveActive()) {
        Rules().KillAllActiveZombies();
        match.Step();
    }
    const auto& told = *UI::GameScreen::OpenAlone("templates/hud/GameScreen")
                            .GetSceneObject()
                            .GetComponentInChildren<UI::GameScreenComponents::ZombieWaveInfo>()
                            ->GetTransform()
                            .Find("Quest")
                            ->GetComponent<UI::CustomCanvasGroup>();
    // Both groups have to be on, the quest as a whole and the state within it, because a state may
    // be set inside a hidden panel.
    const auto isShown = [&told](const char* state) {
        return told.Enabled() && told.GetTransform().Find(state)->GetComponent<UI::CustomCanvasGroup>()->Enabled();
    };
    // After 8 the result must still be on the screen, whichever of the two it was.
    match.RunUntil([] { return false; }, 8);
    EXPECT_TRUE(isShown("Complete") || isShown("Failed"));
    GameTime atZero;
    EXPECT_TRUE(match.RunUntil(
        [&] {
            // Adds 15 milliseconds for each check that finds the countdown at zero without a wave.
            // The limit of 1200 below is 80 such checks, so at most 79 may pass between the end of
            // the countdown and the next quest.
            if (!Rules().WaveActive() && Rules().TimeLeft() == 0)
                atZero = atZero + GameTime::Milliseconds(15);
            return isShown("Active");
        },
        30));
    EXPECT_LT(atZero, GameTime::Milliseconds(1200)) << "it starts when the time is over";
    EXPECT_TRUE(Rules().WaveActive());
}

TEST_F(ZombieModeTest, WhoIsDownOnlyCrawlsAndABotWaitsWhereItFell) {
    ASSERT_TRUE(match.Start());
    const auto& players = match.Battle().GetPlayers();
    // The first player has no mind and so cannot help anybody up, which would end the crawling.
    players[0]->ai[0] = nullptr;
    players[2]->aiControlled = false; // somebody at the keys
    // A short wait before the fall, so that the places noted below are not those of the very
    // start.
    match.RunUntil([] { return false; }, 2);
    Engine::Vector3 places[3];
    for (const std::size_t fallen : {1, 2}) {
        Avatar(fallen).Health()->SetValue(0, {});
        places[fallen] = Avatar(fallen).WorldPosition();
    }
    // The wish to walk is given only to the third player, who is no longer led by a bot. The
    // second is left to his bot, which should stay put.
    Avatar(2).input->ApplyInput({.speed = 1});
    match.RunUntil([] { return false; }, 3);
    EXPECT_LT(Engine::Vector3::Distance(places[1], Avatar(1).WorldPosition()), 1);
    // He has to get on, but in a run of 3 he may cover less than 3, which is under 1 in a unit of
    // time: crawling and not walking.
    const float way = Engine::Vector3::Distance(places[2], Avatar(2).WorldPosition());
    EXPECT_GT(way, 0.5f);
    EXPECT_LT(way, 3);
}

TEST_F(ZombieModeTest, ABotGoesOnForWhoeverLeftDancingCrouchingOrBehindHisShield) {
    ASSERT_TRUE(match.Start());
    int nextId = 3000;
    AbstractAbility& shield = *AbstractAbility::Spawn(Avatar(0), {.id = Data::AbilityId(12)}, nextId);
    // The shield takes the place of the first ability, and its ammo is filled before it is used.
    Avatar(0).firstAbility->ReplaceAbility(&shield);
    shield.ResetAmmo(Avatar(0));
    shield.Use(Avatar(0), 1, {});
    // It must be up first, or the check at the end, that it is down again, would be true from the
    // start.
    EXPECT_TRUE(match.RunUntil([&] { return shield.syncData.isActive; }, 2));
    CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion(Data::HeroEmotionId(4), &Avatar(1));
    // The same for the dance: if it had not begun, there would be nothing for the bot to leave.
    ASSERT_TRUE(Avatar(1).CurrentControllable());
    Avatar(2).movement->sync.isCrouching = true;
    // No input is given from here on, so the bots have to end these states themselves.
    EXPECT_TRUE(
        match.RunUntil([&] { return !Avatar(1).CurrentControllable() && !Avatar(2).movement->sync.isCrouching; }, 3));
    EXPECT_TRUE(match.RunUntil([&] { return !shield.syncData.isActive; }, 5));
}

TEST_F(ZombieModeTest, AFriendInGoodHealthHelpsTheFallenUpWithAZombieAtHisHeels) {
    ASSERT_TRUE(match.Start());
    ASSERT_TRUE(match.RunUntil([&] { return !LivingZombies().empty(); }, 60));
    // The third player is stilled and the first will be down, so the second is the only one who
    // can help.
    LeaveAlone(2);
    Character& helper = Avatar(1);
    // Without a weapon he can't get rid of the zombie, and has to decide with it beside him.
    helper.weapon->SetEnabled(false);
    int health = helper.Health()->GetMaxValue() / 4;
    for (const std::size_t fallen : {0, 2})
        Avatar(fallen).Health()->SetValue(0, {});
    // At each check this restores the scene before it asks: the helper's health is pinned, every
    // zombie but the first is killed, and that one is set 2 beside him. So neither wounds nor the
    // number of zombies can change the outcome.
    const auto isOneUp = [&] {
        helper.Health()->ForceSetValue(health, {});
        const std::vector<Character*> zombies = LivingZombies();
        for (std::size_t i = 1; i < zombies.size(); ++i)
            zombies[i]->Health()->ForceSetValue(0, {});
        if (!zombies.empty())
            zombies[0]->GetTransform().SetPosition(helper.WorldPosition() + Engine::Vector3{2, 0, 0});
        return Avatar(0).Health()->IsCapable() || Avatar(2).Health()->IsCapable();
    };
    // With a quarter of his health he must not get anybody up.
    EXPECT_FALSE(match.RunUntil(isOneUp, 10));
    // The predicate holds this variable by reference, so from now on it pins him at full health.
    // Nothing else in the scene changes, and the help that now comes is due to the health alone.
    health = helper.Health()->GetMaxValue();
    EXPECT_TRUE(match.RunUntil(isOneUp, 20));
}

TEST_F(ZombieModeTest, OthersComeForZombiesThatTheClientDoesNotKnow) {
    // Taken away before the start, so that the first wave already meets a zombie without a
    // template.
    ZombiesDataCollection::Instance().GetItem(Data::ZombieDataId(1))->characterTemplate = nullptr;
    ASSERT_TRUE(match.Start());
    EXPECT_TRUE(match.RunUntil([&] { return !LivingZombies().empty(); }, 60));
    // The gap is reported and not passed over in silence, and zombies came nevertheless.
    EXPECT_THAT(match.complaints, testing::Contains("The template of zombie Walker is unknown, Runner comes instead"));
}

// The boss takes his stand, fires and walks on, and the floor lasts as long as he lives.
TEST_F(ZombieModeTest, ABossFloorEndsWithTheBoss) {
    ASSERT_TRUE(match.Start());
    while (Rules().Wave() < 4) {
        Rules().KillAllActiveZombies();
        match.Step();
    }
    ASSERT_TRUE(match.RunUntil([&] { return Rules().BossSpawned(); }, 60));
    Character* boss = nullptr;
    for (Character* zombie : LivingZombies())
        if (zombie->animatorLogic->Body() == BodyType::Boss)
            boss = zombie;
    ASSERT_TRUE(boss);
    // The multiplier comes first, because it raises the maximum to which he is filled up on the
    // next line.
    boss->Health()->SetMultiplier(100);
    boss->Health()->ForceSetValue(boss->Health()->GetMaxValue(), {});
    // The players have to last as well, so that he keeps someone to fire at.
    for (std::size_t player = 0; player < 3; ++player)
        Avatar(player).Health()->SetMultiplier(100);
    EXPECT_TRUE(match.RunUntil([&] { return boss->animatorLogic->InRangeAttackPose(); }, 12));
    match.RunUntil([] { return false; }, 2.5); // he fires by now
    // The step lets the fall take effect before the time of the last shot is noted. It is compared
    // once he is up again, and a shot fired in between would have changed it.
    boss->fallLogic->Fall({}, 1);
    match.Step();
    const auto* gun = boss->GetTransform().Find("BossGun")->GetComponent<AbstractWeapon>();
    const GameTime last = gun->LastShotTiming;
    match.RunUntil([&] { return !boss->fallLogic->IsFell(); }, 3);
    EXPECT_EQ(gun->LastShotTiming, last) << "nobody fires lying down";
    EXPECT_TRUE(match.RunUntil([&] { return !boss->animatorLogic->InRangeAttackPose(); }, 8));
    // All this time he was alive, so the floor may not have moved on.
    EXPECT_EQ(Rules().Wave(), 4);
    // His death alone has to end the floor; the other zombies are not touched here.
    boss->Health()->ForceSetValue(0, {});
    EXPECT_TRUE(match.RunUntil([&] { return Rules().Wave() == 5; }, 2));
    EXPECT_THAT(LivingZombies(), testing::IsEmpty()) << "the others go with him";
    match.RunUntil([] { return false; }, 1);
    EXPECT_EQ(match.Battle().MatchResultHelper()->GenerateMatchResult().LastWavePercent, 0);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST_F(ZombieModeTest, NothingIsLeftOfTheLastBossAtTheVictory) {
    ASSERT_TRUE(match.Start());
    match.Step();
    while (!Rules().IsLastWave()) {
        // The cheat is raised as an event with a player as its sender, while the other tests call
        // the handler directly and without one.
        match.Battle().OnCheatMessage.Raise(CheatCommand::EndZombieWave, &Avatar(0));
        match.Step();
    }
    ASSERT_TRUE(match.RunUntil([&] { return Rules().BossSpawned(); }, 60));
    match.Step();
    // Above zero while the boss lives, so that the zero at the end is a change and not a value
    // that was there all along.
    EXPECT_GT(Rules().ZombiesLeftPercentInt(), 0);
    // On the last floor this kills the boss too, and the match must be won within 1.
    Rules().KillAllActiveZombies();
    EXPECT_TRUE(match.RunUntil([&] { return match.Battle().IsGameFinished; }, 1));
    EXPECT_EQ(match.Battle().WinnerTeam, TeamId::GANG);
    EXPECT_EQ(Rules().ZombiesLeftPercentInt(), 0);
}

TEST(ZombieModeBoxes, ThePlayerIsToldWhereTheLastOnesAreWhomHeDoesNotSee) {
    PlayedByHand play("Lighthouse");
    auto& rules = static_cast<ZombieModeGameLogic&>(*play.match.Battle().GameLogic());
    const Engine::SceneObject& screen = play.screen->GetSceneObject();
    const auto* pointer = screen.GetComponentInChildren<UI::GameScreenComponents::DescentCompassPointer>();
    const auto isPointing = [pointer] {
        return pointer->GetTransform().Find("Enemy0")->IsActiveSelf();
    };
    ASSERT_TRUE(play.RunUntil([] { return !ZombieModeGameLogic::FindZombies().empty(); }, 60));
    play.Run(0.1);
    EXPECT_FALSE(isPointing()) << "there are many";
    // Kills those who are there until no more than 15 percent of the wave are left, then waits
    // until at least one zombie is there. The share is taken before the kill, so the check that
    // succeeds has killed nobody and leaves someone to point at.
    ASSERT_TRUE(play.RunUntil(
        [&] {
            const bool isLast = rules.ZombiesLeftPercent() <= 0.15f;
            if (!isLast)
                rules.KillAllActiveZombies();
            return isLast && !ZombieModeGameLogic::FindZombies().empty();
        },
        60));
    // Six ahead they are in view and need no pointer. Twelve behind the player they are out of
    // sight, and it has to appear.
    for (const float ahead : {6.0f, -12.0f}) {
        for (int i = 0; i < 10; ++i) { // they would walk on
            for (Character* character : play.match.Battle().Characters())
                if (character->Team() == TeamId::ZOMBIE)
                    character->GetTransform().SetPosition(play.Place() + play.Own().GetTransform().Forward() * ahead);
            play.Run(0.015f);
        }
        EXPECT_EQ(isPointing(), ahead < 0);
    }
}

// Between two floors: the player goes to a box, takes one of the things in it, and the box is empty.
TEST(ZombieModeBoxes, ThePlayerTakesOneThingOutOfABoxBetweenTwoFloors) {
    PlayedByHand play("Lighthouse");
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>(); // hears the same keys
    auto& rules = static_cast<ZombieModeGameLogic&>(*play.match.Battle().GameLogic());
    // A reference to the list of the rules, so the count below follows the boxes as they open and
    // close.
    const std::vector<ZombieMode::ZombieLootBox*>& boxes = rules.LootBoxes();
    const auto open = [&] {
        return std::ranges::count_if(boxes, &ZombieMode::ZombieLootBox::Unlocked);
    };
    const auto task = [&] {
        const auto* display =
            play.screen->GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::DescentInGameInfoDisplay>();
        return display->GetTransform().Find("Task/Text")->GetComponent<Engine::UIText>()->GetText();
    };
    EXPECT_FALSE(rules.WaveActive());
    ASSERT_TRUE(play.RunUntil([&] { return rules.WaveActive(); }, 30));
    EXPECT_EQ(open(), 0);
    play.Own().Health()->SetValue(play.Own().Health()->GetValue() - 1, {});
    ASSERT_TRUE(play.RunUntil(
        [&] {
            rules.KillAllActiveZombies();
            return !rules.WaveActive();
        },
        60));
    // The failed quest counts as 1 and keeps one box shut: of four boxes, four are open after a
    // success and three after a failure.
    EXPECT_EQ(open(), std::ssize(boxes) - rules.IsQuestFailed());
    play.Run(0.1);
    EXPECT_EQ(task(), "The next floor is near: search open boxes");

    const Engine::Transform& box = boxes[0]->GetTransform();
    // The player is put 0.9 from the box, on the side opposite to its forward direction. The run
    // after it lets him come to rest, and only then is his place noted for the comparison at the
    // end.
    play.Own().GetTransform().SetPosition(box.Position() - box.Forward() * 0.9f);
    play.Run(0.3);
    const Engine::Vector3 place = play.Place();
    play.Press(Engine::Key::F);
    // The cards are looked up anew at each call, since they are there only once the box has been
    // opened.
    const auto offered = [&] {
        return play.screen->GetSceneObject()
            .GetComponentInChildren<UI::GameScreenComponents::ZombieModeChooseLootView>()
            ->GetSceneObject()
            .GetComponentsInChildren<UI::LootUiView>();
    };
    ASSERT_TRUE(play.RunUntil([&] { return offered().size() == 2; }, 3));
    // Noted before the keys are pressed, because the cards may be gone once the choice is made.
    // The arrow then leads from the first card to this second one.
    const UniversalLootId chosen = offered()[1]->LootId();
    play.Press(Engine::Key::F); // once too often: it was meant for the box
    play.Press(Engine::Key::RightArrow);
    play.Press(Engine::Key::Return);
    ASSERT_TRUE(play.RunUntil([&] { return !play.Own().InsideControllable(); }, 3));
    EXPECT_FALSE(boxes[0]->Unlocked());
    play.Run(0.6);
    // Looking into the box may not shift him: after he lets go of it he stands where he stood
    // before.
    EXPECT_LT(Engine::Vector3::Distance(play.Place(), place), 0.02f);
    const auto* notice =
        play.screen->GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::SelectedLootNotification>();
    EXPECT_EQ(notice->GetSceneObject().GetComponentInChildren<UI::LootUiView>()->LootId(), chosen);
    EXPECT_TRUE(notice->GetComponent<UI::CustomCanvasGroup>()->Enabled());
    const auto& taken = rules.LootManager()->GetPlayerDropStorage(play.Own().PlayerId())->LootHistory();
    // Something consumable is not entered in the history, so it is expected 0 times and anything
    // else exactly once.
    EXPECT_EQ(std::ranges::count(taken, chosen), !chosen.GetData()->Consumable());

    ASSERT_TRUE(play.RunUntil([&] { return rules.WaveActive(); }, 30));
    // The boxes nobody opened are shut as well when the wave begins.
    EXPECT_EQ(open(), 0);

    while (!rules.IsLastWave()) {
        play.match.Battle().HandleCheatMessage(CheatCommand::EndZombieWave, nullptr);
        play.Run(0.1);
    }
    ASSERT_TRUE(play.RunUntil([&] { return rules.WaveActive(); }, 30));
    EXPECT_FALSE(rules.CurrentQuestId().IsValidValue()) << "its reward would be in one of them";
    EXPECT_THAT(play.match.complaints, testing::IsEmpty());
}

TEST(ZombieModeBoxes, ACardSaysWhatTheThingTakesThePlaceOf) {
    PlayedByHand play("Lighthouse");
    constexpr int jetSlide = 3808, machineGun = 3800, revolver = 3802, lightFeet = 3803;
    // Each thing with the line that its card has to show. The last one takes the place of nothing,
    // so its line stays empty.
    const std::pair<int, std::string_view> cards[] = {{jetSlide, "Instead of Frag Grenade"},
                                                      {machineGun, "Instead of Standard Rifle"},
                                                      {revolver, "Instead of Sidekick"},
                                                      {lightFeet, ""}};
    std::vector<UniversalLootId> things;
    for (const auto& [loot, replaced] : cards)
        things.emplace_back(Data::LootId(loot));
    // The choice is put on the screen directly, without a box, so that the things on the cards are
    // known.
    play.match.Battle().BattleUIHelper().HandleOfflineSelectLoot(things, {}, {}, "");
    const auto lines = play.screen->GetSceneObject()
                           .GetComponentInChildren<UI::GameScreenComponents::ZombieModeChooseLootView>(true)
                           ->GetSceneObject()
                           .GetComponentsInChildren<UI::ReplacedGearView>(true);
    // The lines are compared by index with the cards, in the order in which the things were added.
    // There may be more lines than cards but not fewer, or the loop would read past the end.
    ASSERT_GE(lines.size(), std::size(cards));
    for (std::size_t i = 0; i < std::size(cards); ++i)
        EXPECT_EQ(lines[i]->GetComponent<Engine::UIText>()->GetText(), cards[i].second) << cards[i].first;
}

TEST(ZombieModeBoxes, WhoeverChoosesNothingTakesNothing) {
    PlayedByHand play("Lighthouse");
    auto& rules = static_cast<ZombieModeGameLogic&>(*play.match.Battle().GameLogic());
    // Kills at every check until the first box is open, which is the one used below.
    ASSERT_TRUE(play.RunUntil(
        [&] {
            rules.KillAllActiveZombies();
            return rules.LootBoxes()[0]->Unlocked();
        },
        60));
    const Engine::Transform& box = rules.LootBoxes()[0]->GetTransform();
    play.Own().GetTransform().SetPosition(box.Position() - box.Forward() * 0.9f);
    play.Run(0.3);
    play.Press(Engine::Key::F);
    // The cards stay open for a while and no further key is pressed, so no choice is made.
    play.Run(2);
    const auto* notice =
        play.screen->GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::SelectedLootNotification>(true);
    constexpr int lightFeet = 3803;
    play.match.Battle().BattleUIHelper().HandleOfflineSelectLoot({UniversalLootId(Data::LootId(lightFeet))}, {},
                                                                 Vexnet::NetworkEnviroment::Now(), "");
    play.Run(0.1);
    // The notice tells of something taken, so it has to stay off when a choice was offered and
    // none was made.
    EXPECT_FALSE(notice->GetComponent<UI::CustomCanvasGroup>()->Enabled());
}

TEST(ZombieModeBoxes, WhoeverIsLateSeesTheNextWaveBesideTheCards) {
    PlayedByHand play("Lighthouse");
    auto& rules = static_cast<ZombieModeGameLogic&>(*play.match.Battle().GameLogic());
    ASSERT_TRUE(play.RunUntil(
        [&] {
            // Kills only during a wave. In the pause it waits until less than 1.4 are left, so
            // that the box is opened just before the next zombies come.
            if (rules.WaveActive())
                rules.KillAllActiveZombies();
            return rules.LootBoxes()[0]->Unlocked() && !rules.WaveActive() && rules.EstimatedArrivalTime() < 1.4f;
        },
        60));
    const Engine::Transform& box = rules.LootBoxes()[0]->GetTransform();
    play.Own().GetTransform().SetPosition(box.Position() - box.Forward() * 0.9f);
    play.Run(0.3);
    play.Press(Engine::Key::F);
    const auto& cards =
        *play.screen->GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::ZombieModeChooseLootView>(true);
    const auto place = [&] {
        return cards.GetComponent<Engine::RectTransform>()->AnchoredPosition().x;
    };
    ASSERT_TRUE(play.RunUntil([&] { return cards.GetComponent<UI::CustomCanvasGroup>()->Enabled(); }, 3));
    // The cards are in their usual place before the wave begins, so the shift below can only come
    // after it.
    EXPECT_EQ(place(), 0);
    ASSERT_TRUE(play.RunUntil([&] { return rules.WaveActive(); }, 5));
    // They move more than 300 to the left within 1, which leaves room for the news of the wave.
    EXPECT_TRUE(play.RunUntil([&] { return place() < -300; }, 1));
}

TEST(ZombieModeScreen, CountsOnWhenThePlayerIsBack) {
    PlayedByHand play("Lighthouse");
    const auto& rules = static_cast<ZombieModeGameLogic&>(*play.match.Battle().GameLogic());
    play.Own().Health()->SetMultiplier(100);
    // Kills one zombie at each check until the percent has dropped below the value at the call.
    // One death may not be enough, as the percent is a whole number and a new wave may still have
    // to fill up.
    const auto loseOne = [&] {
        const int before = rules.ZombiesLeftPercentInt();
        return play.RunUntil(
            [&] {
                for (Character* zombie : play.match.Battle().Characters())
                    if (zombie->Team() == TeamId::ZOMBIE && zombie->battleLogic->sync.isActiveAvatar &&
                        !zombie->Health()->IsDead) {
                        zombie->Health()->ForceSetValue(0, {});
                        break;
                    }
                return rules.WaveActive() && rules.ZombiesLeftPercentInt() < before;
            },
            30);
    };
    // Starts from a full wave, so that both losses that follow are counted from 100.
    ASSERT_TRUE(play.RunUntil([&] { return rules.WaveActive() && rules.ZombiesLeftPercentInt() == 100; }, 30));
    ASSERT_TRUE(loseOne());
    play.Run(0.1);
    auto& panel = *play.screen->GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::ZombieWaveInfo>();
    // The second loss happens while the panel is off in the middle of its count. Afterwards it has
    // to show the present percent and not the one at which it was stopped.
    panel.SetObjectActive(false); // as for the fallen, while the bar still shrinks
    ASSERT_TRUE(loseOne());
    play.Run(3);
    EXPECT_EQ(panel.GetTransform().Find("Count/Percent")->GetComponent<Engine::UIText>()->GetText(),
              std::to_string(rules.ZombiesLeftPercentInt()) + "%");
}

TEST(ZombieModeScreen, ANewMatchDoesNotBeginWithTheLastOnesQuest) {
    PlayedByHand play("Lighthouse");
    const auto& quest = *play.screen->GetSceneObject()
                             .GetComponentInChildren<UI::GameScreenComponents::ZombieWaveInfo>(true)
                             ->GetTransform()
                             .Find("Quest")
                             ->GetComponent<UI::CustomCanvasGroup>();
    // The quest has to be seen first, otherwise its absence at the end would say nothing.
    ASSERT_TRUE(play.RunUntil([&] { return quest.Enabled(); }, 30));
    // The same screen is closed and opened again, as it would be for a second match, so whatever
    // it remembered of the first is still in it.
    play.screen->HandleDisable();
    play.screen->HandleEnable({});
    EXPECT_FALSE(quest.Enabled());
}

TEST(ZombieModeScreen, TellsOfTheFloorInTheLanguageThatIsChosenMeanwhile) {
    PlayedByHand play("Lighthouse");
    const auto& panel =
        *play.screen->GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::ZombieWaveInfo>(true);
    // Joins the texts of the panel into one string, so the test need not know in which of them a
    // word stands.
    const auto texts = [&] {
        std::string all;
        for (const auto* text : panel.GetSceneObject().GetComponentsInChildren<Engine::UIText>())
            all += text->GetText() + "\n";
        return all;
    };
    // The English word shows that the quest has been written before the language changes. The
    // texts already on the screen then have to be written again, floor and quest alike.
    ASSERT_TRUE(play.RunUntil([&] { return texts().find("box") != std::string::npos; }, 30));
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    play.Run(0.1);
    EXPECT_THAT(texts(), testing::AllOf(testing::HasSubstr("STOCKWERK 1"), testing::HasSubstr("Kiste")));
}

TEST(ZombieModeScreen, SaysWhetherTheyWereCaughtOrTheTimeIsUp) {
    for (const bool isTimeUp : {true, false}) {
        PlayedByHand play("Lighthouse");
        BattleManager& battle = play.match.Battle();
        play.Run(1);
        // Everybody is killed at once, so nobody is left to help and the match is lost by force.
        // In the other round they live and only the clock ends it.
        for (const auto& player : battle.GetPlayers())
            if (!isTimeUp)
                player->ActiveAvatar()->Health()->ForceSetValue(0, {});
        // The duration is in seconds and the clock in milliseconds: a duration of 600 puts the
        // clock at 600000, the very end of the match.
        if (isTimeUp)
            Vexnet::NetworkEnviroment::TimeManager().CurrentTime = battle.GameLogic()->GameDuration() * 1000;
        play.Run(3);
        const auto texts = play.screen->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
        // The flag serves as the expected count: the right text has to be there exactly once and
        // the other one not at all.
        EXPECT_EQ(std::ranges::count(texts, "Time is up\nFloors cleared: 0", &Engine::UIText::GetText), isTimeUp);
        EXPECT_EQ(std::ranges::count(texts, "They got you on floor 1", &Engine::UIText::GetText), !isTimeUp);
    }
}
