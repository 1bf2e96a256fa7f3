/*
 * Checks how signs on the battle screen share the room: names, damage numbers, hit marks and
 * pointers must keep off people, buttons and each other. A real match runs with the game screen
 * open, while the tests place the characters by hand, let time pass and then compare sign
 * positions with the outlines of bodies. Some tests bring a sign of their own: they call Ask anew
 * for each frame, let the match step, and only then read whether and where the sign got its place.
 */
#include "ui/battle/SignRoom.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/TestMatch.h"
#include "characters/BattleLogic.h"
#include "characters/InputLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/SceneView.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIText.h"
#include "ui/battle/DamageNumbers.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/HitMarker.h"
#include "ui/battle/displays/InGameInfo.h"
#include "ui/battle/icons/CharacterStatus.h"
#include "ui/battle/icons/CharactersIcons.h"
#include "weapons/AbstractWeapon.h"

#include <gmock/gmock.h>

using namespace Game;
using Engine::Rect;
using Engine::Vector2;
using Engine::Vector3;
using UI::GameScreenComponents::SignRoom;

namespace {

// Where nothing hides anybody, and everybody stands as he is told.
struct SignRoomTest : testing::Test {
    // The match has to start first, since the screen and the local character are taken from it,
    // and the own character must be known before the others are sorted into mates and enemies.
    SignRoomTest() {
        match.Start();
        screen = &UI::GameScreen::OpenAlone("templates/hud/GameScreen");
        own = match.Battle().LocalCharacter();
        for (const auto& player : match.Battle().GetPlayers()) {
            player->aiControlled = false;
            // Switching off the AI is not enough: an input already given would keep a character
            // walking, so it is replaced by an empty one.
            player->ActiveAvatar()->input->ApplyInput({});
            if (player->ActiveAvatar() != own)
                (player->teamId == own->Team() ? mates : enemies).push_back(player->ActiveAvatar());
        }
        // Looks for a place with a free view: the player moves along a line in steps of 5 until he
        // sees a mate 7 ahead of him. The second of waiting comes before the mate is placed, the
        // shorter wait lets the picture catch up with him.
        for (float x = -20; x <= 20 && !screen->Signs()->Sees(*mates[0]); x += 5) {
            own->GetTransform().SetPosition({x, 0, -20});
            Run(1);
            Put(*mates[0], 7, 0);
            Run(0.2);
        }
        // The mate goes behind the player again, so that each test begins with a clear view.
        Put(*mates[0], -12, 0);
    }
    // The condition is never met, so the whole time passes.
    void Run(double seconds) {
        match.RunUntil([] { return false; }, seconds);
    }
    // Measures from where the player stands and looks at this moment; negative values mean behind
    // and to the left. It sets the position once, so Outline and Sees follow only after the match
    // has run on.
    void Put(Character& character, float ahead, float right) const {
        const Engine::Transform& place = own->GetTransform();
        character.GetTransform().SetPosition(place.Position() + place.Forward() * ahead + place.Right() * right);
    }
    // A number scaled down to nothing still exists in the scene but is not shown, so it is left
    // out.
    std::vector<const DamageNumber*> Numbers() const {
        std::vector<const DamageNumber*> shown;
        for (const auto* number : screen->GetSceneObject().GetComponentsInChildren<DamageNumber>())
            if (number->GetTransform().LocalScale().x > 0)
                shown.push_back(number);
        return shown;
    }

    TestMatch match{5, false};
    UI::GameScreen* screen = nullptr;
    Character* own = nullptr;
    std::vector<Character*> mates, enemies;
};

// Rectangles that merely share an edge do not touch: {0, 0, 10, 10} and {10, 0, 10, 10} have an
// intersection of width 0.
bool Touch(const Rect& one, const Rect& other) {
    return one.Intersect(other).width > 0 && one.Intersect(other).height > 0;
}

} // namespace

TEST_F(SignRoomTest, NoMatesNameStandsOverAnEnemysHead) {
    // A name counts as standing over a head if it is less than half a body's width off the middle
    // and at most 48 above the top. If no name is shown the answer is false, so a name that gives
    // way by vanishing is fine, too.
    const auto nameOver = [&](const Character& there) {
        const auto name = screen->CharacterIcons()->FindName(*mates[0]);
        const Rect body = screen->Signs()->Outline(there);
        return name && std::abs(name->x - body.Center().x) < body.width / 2 && name->y > body.Max().y &&
               name->y < body.Max().y + 48;
    };
    Put(*mates[0], 7, 0);
    Run(0.5);
    // Without this check the loop below would also pass if the name were never shown at all.
    EXPECT_TRUE(nameOver(*mates[0]));
    // The enemy stands between the player and his mate, from 6.5 down to 3.5 ahead, so the mate's
    // name would fall over his head or body.
    for (float behind = 0.5f; behind < 4; behind += 0.5f) {
        Put(*enemies[0], 7 - behind, 0);
        // Guns fire by themselves, and the enemy stands right in front of one; full health at each
        // step keeps him alive.
        enemies[0]->Health()->ForceSetValue(enemies[0]->Health()->GetMaxValue(), {});
        Run(0.4);
        // An enemy who is not seen would make the next check meaningless, so the test stops here.
        ASSERT_TRUE(screen->Signs()->Sees(*enemies[0]));
        EXPECT_FALSE(nameOver(*enemies[0])) << behind;
    }
}

TEST_F(SignRoomTest, SumsOfDamageLieOnNobodyAndOnNoOtherSum) {
    ASSERT_GE(enemies.size(), 3u);
    int seen = 0;
    for (float apart = 0.4f; apart < 3; apart += 0.4f) {
        // The three stand in a slanting row, at 7, 7.5 and 8 ahead. From round to round they move
        // apart sideways, from a tight knot to nearly 3 between neighbours.
        for (int i = 0; i < 3; ++i)
            Put(*enemies[i], 7 + 0.5f * static_cast<float>(i), apart * static_cast<float>(i - 1));
        Run(0.4);
        for (int i = 0; i < 3; ++i) {
            // Filled up first, so that the loss of 54 neither kills anybody nor depends on the
            // round before.
            enemies[i]->Health()->ForceSetValue(enemies[i]->Health()->GetMaxValue(), {});
            enemies[i]->Health()->SetValue(enemies[i]->Health()->GetValue() - 54, {own, DamageType::Pistol});
        }
        Run(0.3);
        std::vector<Rect> places;
        for (const DamageNumber* number : Numbers()) {
            const Vector2 place = number->GetComponent<Engine::RectTransform>()->AnchoredPosition();
            // The anchored position is the left end of the number at half its height, so the
            // rectangle reaches 8 down and 8 up from it.
            places.push_back({place.x, place.y - 8, 18, 16});
        }
        // Counted because numbers without room may stay away, and a round without numbers passes
        // every check below.
        seen += static_cast<int>(places.size());
        for (std::size_t i = 0; i < places.size(); ++i) {
            // Comparing only with earlier places takes each pair once and never a number with
            // itself.
            for (std::size_t other = 0; other < i; ++other)
                EXPECT_FALSE(Touch(places[i], places[other])) << apart;
            for (int enemy = 0; enemy < 3; ++enemy)
                EXPECT_FALSE(screen->Signs()->Sees(*enemies[enemy]) &&
                             Touch(places[i], screen->Signs()->Outline(*enemies[enemy])))
                    << apart;
        }
        Run(1);
    }
    EXPECT_GT(seen, 4);
    for (Character* enemy : enemies)
        Put(*enemy, -12, 0);
    // Time for the old numbers to vanish, as the last check wants none at all.
    Run(1);
    enemies[0]->Health()->SetValue(enemies[0]->Health()->GetValue() - 54, {own, DamageType::Pistol});
    Run(0.1);
    EXPECT_TRUE(Numbers().empty()) << "he is outside the picture";
}

TEST_F(SignRoomTest, WhatStandsInFrontOfSomebodyFadesAsFarAsItCanStillBeRead) {
    // Reads the alpha with which the part is really drawn, after all that fades it from above.
    const auto strength = [&](std::string_view part) {
        return screen->GetTransform().Find(part)->GetComponent<Engine::CanvasRenderer>()->GetAlpha();
    };
    constexpr std::string_view health = "Hud/State/Health", dash = "Hud/Buttons/Dash/Icon";
    own->GetTransform().SetPosition({-15, 0, -5}); // nothing stands to his right
    Run(1);
    Engine::Picture picture;
    Engine::Canvas::DrawAll(picture);
    Run(1);
    float faintestDash = 1;
    // The mate walks behind the lower part of the screen. He may fade the button but not the
    // health, which must stay at full strength at each step.
    for (float right = 0; right < 6; right += 0.5f) { // along the lower edge
        Put(*mates[0], -2.5f, right);
        Run(0.3);
        EXPECT_EQ(strength(health), 1) << right;
        // He covers the button only for a part of the way, so the lowest value of the whole walk
        // is what counts: visibly fainter, but not below 0.6.
        faintestDash = std::min(faintestDash, strength(dash));
    }
    EXPECT_LT(faintestDash, 0.8f);
    EXPECT_GE(faintestDash, 0.6f);
    Put(*mates[0], -7, 0); // below the camera
    Run(1);
    EXPECT_EQ(strength(dash), 1);
    // Whoever may kill the player is seen through his own health, too.
    float faintestHealth = 1;
    // The enemy comes close to a gun that fires by itself, so he gets far more health than it can
    // take from him.
    enemies[0]->Health()->SetMultiplier(1000);
    for (float right = -2; right < 2; right += 0.5f) {
        Put(*enemies[0], -2.5f, right);
        Run(0.3);
        faintestHealth = std::min(faintestHealth, strength(health));
    }
    // The health fades only for an enemy, and it may go down to 0.5, a little further than the
    // button did for a mate.
    EXPECT_LT(faintestHealth, 0.7f);
    EXPECT_GE(faintestHealth, 0.5f);
    Put(*enemies[0], -12, 0);
    Run(1);
    EXPECT_EQ(strength(health), 1);
}

// By then, what asked is gone.
TEST_F(SignRoomTest, WhatIsAskedOnceAMatchIsOverDoesNotReachTheNext) {
    static constexpr SignRoom::Spot here[] = {{}};
    auto& root = Engine::SceneObject::Create("Sign", &screen->GetTransform()).AddComponent<Engine::RectTransform>();
    SignRoom::Sign sign;
    const auto ask = [&] {
        // Ask only hands in the wish; the answer is given in LateUpdateComponent, which leaves a
        // gap in which a match can end.
        screen->Signs()->Ask(sign, root, {.reach = {0, 0, 10, 10}, .spots = here, .isNeeded = true});
    };
    ask();
    // Falls between asking and answering, so the wish belongs to the match before and must be
    // dropped.
    screen->PrepareForBattle();
    screen->Signs()->LateUpdateComponent(own, false);
    EXPECT_FALSE(sign.HasRoom());
    // The same wish without a new battle in between gets its room, which shows that the refusal
    // above was due to PrepareForBattle alone.
    ask();
    screen->Signs()->LateUpdateComponent(own, false);
    EXPECT_TRUE(sign.HasRoom());
}

TEST_F(SignRoomTest, WhatPointsBeyondTheEdgeGlidesOverNoButton) {
    auto& root = Engine::SceneObject::Create("Sign", &screen->GetTransform()).AddComponent<Engine::RectTransform>();
    constexpr float half = 23;
    SignRoom::Sign sign;
    // The target wanders along the lower edge in steps of 8, one frame each. The check runs in
    // every frame, so the sign may not cross a button even while it is on its way from one side to
    // the other.
    for (float x = -560; x < 560; x += 8) {
        screen->Signs()->Ask(sign, root,
                             {.worth = SignRoom::Worth::Objective,
                              .place = {x, -290},
                              .reach = {-half, -half, 2 * half, 2 * half},
                              .spots = SignRoom::AtEdge(0),
                              .isNeeded = true});
        match.Step();
        const Vector2 place = root.AnchoredPosition();
        // Uses the position of the transform, that is where the sign is drawn, widened by 23 to
        // each side.
        EXPECT_FALSE(screen->Signs()->IsPlate({place.x - half, place.y - half, 2 * half, 2 * half})) << x;
    }
}

TEST_F(SignRoomTest, WhatToDoIsToldAlsoWhereThereIsNeverRoomForIt) {
    const auto& info = *screen->InGameInfo();
    auto& root = Engine::SceneObject::Create("Sign", &screen->GetTransform()).AddComponent<Engine::RectTransform>();
    static constexpr SignRoom::Spot there[] = {{}};
    SignRoom::Sign sign;
    // The condition also does work: RunUntil evaluates it again and again, and each time the strip
    // from -640 to 640 is claimed anew, so the line never finds it free.
    const auto isTold = [&] {
        screen->Signs()->Ask(sign, root,
                             {.worth = SignRoom::Worth::Message,
                              .reach = {-640, 200, 1280, 155},
                              .spots = there,
                              .isFixed = true,
                              .isOverdue = true});
        // A line may be chosen and still be scaled to nothing while it waits for room, so both are
        // asked.
        return info.ShownLine() && info.CustomDisplay()->LineRoot().GetTransform().LocalScale().x > 0;
    };
    // Closing and opening the screen makes it tell its line from the beginning.
    screen->HandleDisable();
    screen->HandleEnable({});
    // During the first second the line waits for room. Within the two seconds after that it must
    // appear although the strip is still taken.
    EXPECT_FALSE(match.RunUntil(isTold, 1));
    EXPECT_TRUE(match.RunUntil(isTold, 2));
}

TEST_F(SignRoomTest, WhoeverAimsAtThePlayerIsNamedBeforeAMate) {
    // The mate is nearer and almost in front of the enemy, so by distance alone his name would
    // come first.
    Put(*mates[0], 7, 0.3f);
    Put(*enemies[0], 7.5f, -0.3f);
    enemies[0]->Health()->ForceSetValue(enemies[0]->Health()->GetMaxValue(), {});
    // The target is set again at each step, since the enemy's own aiming may replace it; returning
    // false lets the full second pass.
    const auto aims = [&] {
        enemies[0]->aim->sync.aimTarget = own->BattleEntity();
        return false;
    };
    match.RunUntil(aims, 1);
    ASSERT_TRUE(screen->Signs()->Sees(*enemies[0]));
    const auto name = screen->CharacterIcons()->FindName(*enemies[0]);
    ASSERT_TRUE(name);
    // The name has to be the enemy's and also stand at him: higher than the middle of his body.
    EXPECT_GT(name->y, screen->Signs()->Outline(*enemies[0]).Center().y);
}

TEST_F(SignRoomTest, InACrowdWhoeverIsAimedAtCanBeReadAndTheOthersAreFaint) {
    using UI::GameScreenComponents::CharacterStatus;
    // Every character asked for must have a status on the screen, as the result of the search is
    // used without a test for the end.
    const auto statusOf = [&](const Character& character) {
        const auto statuses = screen->GetSceneObject().GetComponentsInChildren<CharacterStatus>();
        return *std::ranges::find(statuses, &character, &CharacterStatus::Owner);
    };
    const auto opacity = [&](const Character& character, const char* part) {
        return Engine::CanvasGroup::Above(*statusOf(character)->GetTransform().Find(part)).alpha;
    };
    for (Character* character : match.Battle().Characters()) { // weapons fire by themselves
        // The multiplier goes first, because it raises the maximum to which the next line fills
        // up.
        character->Health()->SetMultiplier(1000);
        character->Health()->ForceSetValue(character->Health()->GetMaxValue(), {});
    }
    ASSERT_FALSE(own->Health()->IsDead);
    ASSERT_GE(enemies.size(), 3u);
    // Only 0.3 lies between neighbours at a distance of 9, so the three names cannot all stand
    // side by side.
    for (int i = 0; i < 3; ++i)
        Put(*enemies[i], 9, 0.3f * static_cast<float>(i - 1));
    Run(1);
    int faint = 0;
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(screen->Signs()->Sees(*enemies[i]));
        EXPECT_GT(opacity(*enemies[i], "Name"), 0) << i;
        EXPECT_GT(opacity(*enemies[i], "Health"), 0) << i;
        // The one aimed at must be fully readable. Another counts as faint if his name is
        // see-through or his sign got no room, and at least one has to be.
        if (screen->Signs()->Opponent() == enemies[i])
            EXPECT_EQ(opacity(*enemies[i], "Name"), 1);
        else
            faint += opacity(*enemies[i], "Name") < 1 || !statusOf(*enemies[i])->sign.HasRoom();
    }
    EXPECT_GE(faint, 1);
}

TEST_F(SignRoomTest, WhereToGoIsMarkedAlsoWhereThereIsNoRoom) {
    SignRoom& room = *screen->Signs();
    auto& root = Engine::SceneObject::Create("Sign", &screen->GetTransform()).AddComponent<Engine::RectTransform>();
    static constexpr SignRoom::Spot there[] = {{}};
    SignRoom::Sign wall, mark;
    // The wall takes the width from -100 to 100 and the height from 0 to 200 when asked with 200,
    // and the mark wants to stand at {0, 100}, in the middle of it. With a width of 0 the wall
    // covers nothing.
    const auto ask = [&](float width) {
        room.Ask(
            wall, root,
            {.worth = SignRoom::Worth::Message, .reach = {-width / 2, 0, width, 200}, .spots = there, .isFixed = true});
        room.Ask(mark, root,
                 {.worth = SignRoom::Worth::Objective,
                  .place = {0, 100},
                  .reach = {-20, -20, 40, 40},
                  .spots = there,
                  .isNeeded = true});
        match.Step();
    };
    ask(200);
    // A needed sign is not refused but set aside, and there it must be clear of the wall.
    EXPECT_TRUE(mark.HasRoom() && mark.IsAside());
    EXPECT_FALSE(Touch(mark.Place(), wall.Place()));
    // The way back may take a while, so the mark gets 60 frames with its place free before it is
    // checked.
    for (int frame = 0; frame < 60; ++frame)
        ask(0);
    EXPECT_FALSE(mark.IsAside()) << "it comes back";
}

TEST_F(SignRoomTest, HitMarksStandAtWhoWasHitNotAtWhoIsAimedAt) {
    const auto& marks =
        *screen->GetSceneObject().GetComponentInChildren<HitMarker>()->GetComponent<Engine::RectTransform>();
    Put(*enemies[0], 7, -1.5f);
    Put(*enemies[1], 7, 1.5f);
    Run(0.4);
    // Both are hit in turn without any change of aim, so at least one of them is not the one aimed
    // at, and the marks have to jump from one to the other within a single step.
    for (Character* hit : {enemies[0], enemies[1]}) {
        hit->Health()->SetValue(hit->Health()->GetValue() - 50, {own, DamageType::Pistol});
        match.Step();
        EXPECT_NEAR(marks.AnchoredPosition().x, screen->Signs()->Outline(*hit).Center().x, 5);
    }
}

TEST_F(SignRoomTest, InAKnotNumberBarAndMarksAreAllAtWhoWasHit) {
    const auto& marks = *screen->GetSceneObject().GetComponentInChildren<HitMarker>();
    // Finds the enemy whose head is nearest to the sign. The second argument leads from the sign's
    // anchor to its visible middle and is zero where the two are the same.
    const auto closest = [&](const Engine::RectTransform& sign, const Vector2& middle) {
        return *std::ranges::min_element(enemies, {}, [&](const Character* enemy) {
            const Rect body = screen->Signs()->Outline(*enemy);
            return (sign.AnchoredPosition() + middle - Vector2{body.Center().x, body.Max().y}).Magnitude();
        });
    };
    const auto hit = [&](Character& enemy) {
        enemy.Health()->SetValue(enemy.Health()->GetValue() - 50, {own, DamageType::Pistol});
    };
    ASSERT_GE(enemies.size(), 3u);
    for (Character* character : match.Battle().Characters()) {
        character->Health()->SetMultiplier(1000);
        character->Health()->ForceSetValue(character->Health()->GetMaxValue(), {});
    }
    // Three stand 0.6 apart at a distance of 9, the others go behind the player.
    for (std::size_t i = 0; i < enemies.size(); ++i)
        Put(*enemies[i], i < 3 ? 9.0f : -12.0f, 0.6f * (static_cast<float>(i) - 1));
    // Only after all have been placed: from here on the list means the knot alone.
    enemies.resize(3);
    for (int i = 0; i < 3; ++i) {
        // The magazine is emptied at every step, or a shot of the player's own gun would add hits
        // that the test did not order.
        const auto rest = [&] { // his gun fires by itself
            own->weapon->ActiveWeapon()->syncData.ammoAmount = 0;
            return false;
        };
        match.RunUntil(rest, 1.5);
        hit(*enemies[i]);
        // The chosen one was struck first and is struck again here unless he is aimed at, so he
        // loses 50 or 100, while each of the others loses 50 at most.
        for (Character* other : enemies)
            if (own->aim->sync.aimTarget.Get() != other->BattleEntity())
                hit(*other); // through him
        match.RunUntil(rest, 0.1);
        ASSERT_EQ(screen->Signs()->Opponent(), enemies[i]);
        EXPECT_EQ(closest(*marks.GetComponent<Engine::RectTransform>(), {}), enemies[i]);
        // Several were hit at once, but only one sum may be shown, that of the opponent.
        ASSERT_EQ(Numbers().size(), 1u);
        const auto& number = *Numbers()[0]->GetComponent<Engine::RectTransform>();
        const auto& text = number.GetSceneObject().GetComponentInChildren<Engine::UIText>()->GetRectTransform();
        const float width = Engine::LayoutUtility::GetPreferredSize(text, Engine::Axis::Horizontal);
        // The number is anchored at its left end, so half the width of its text leads to the
        // middle.
        EXPECT_EQ(closest(number, {width / 2, 0}), enemies[i]) << i;
        for (const Character* enemy : enemies)
            EXPECT_EQ(screen->CharacterIcons()->FindName(*enemy).has_value(), enemy == enemies[i]) << i;
    }
    // The last opponent falls to a mate's shot; the marks speak of the player's own hits and must
    // be gone one step later.
    enemies[2]->Health()->SetValue(0, {mates[0], DamageType::Pistol});
    match.Step();
    EXPECT_EQ(marks.GetComponent<Engine::CanvasGroup>()->alpha, 0) << "somebody else ended him";
}

TEST_F(SignRoomTest, TheGoalsMarkStaysOverItsManWhoeverComesClose) {
    SignRoom& room = *screen->Signs();
    auto& root = Engine::SceneObject::Create("Sign", &screen->GetTransform()).AddComponent<Engine::RectTransform>();
    static constexpr SignRoom::Spot spots[] = {{SignRoom::Side::Above, {0, 130}}};
    SignRoom::Sign mark;
    for (float apart = 0.4f; apart < 1; apart += 0.1f) {
        Put(*enemies[0], 7, 0);
        // The mate stands a little nearer than the enemy and beside him, closest in the first
        // round, so he presses on the place above the enemy's head.
        Put(*mates[0], 6.8f, apart);
        Run(0.3);
        ASSERT_TRUE(room.Sees(*enemies[0]) && room.Sees(*mates[0]));
        const Rect body = room.Outline(*enemies[0]);
        room.Ask(mark, root,
                 {.worth = SignRoom::Worth::Goal,
                  .reach = {-20, -20, 40, 40},
                  .spots = spots,
                  .subject = body,
                  .isNeeded = true,
                  .owner = enemies[0]});
        match.Step();
        // Sideways the mark may be off by 1 at most, and its lower edge has to stay within 10 of
        // the top of the head.
        EXPECT_NEAR(mark.Place().Center().x, body.Center().x, 1) << apart;
        EXPECT_NEAR(mark.Place().y, body.Max().y, 10) << apart;
    }
}

TEST_F(SignRoomTest, ASignThatMadeRoomDoesNotTremble) {
    SignRoom& room = *screen->Signs();
    auto& root = Engine::SceneObject::Create("Sign", &screen->GetTransform()).AddComponent<Engine::RectTransform>();
    static constexpr SignRoom::Spot spots[] = {{SignRoom::Side::Here, {0, 80}}};
    SignRoom::Sign first, second;
    const auto ask = [&](SignRoom::Sign& sign, SignRoom::Worth worth, float x) {
        room.Ask(sign, root, {.worth = worth, .place = {x, 150}, .reach = {-40, -10, 80, 20}, .spots = spots});
    };
    int moves = 0;
    // No place has this height, so the very first frame already counts as a move.
    float before = 0;
    for (int frame = 0; frame < 100; ++frame) { // its neighbour comes and goes by a pixel
        // The mate's sign asks first and still has to give way, as the one aimed at is worth more;
        // the order of asking does not decide.
        ask(second, SignRoom::Worth::Mate, 0);
        // Both signs are 80 wide. At 79 they overlap by 1, at 81 they are 1 apart, so a sign that
        // went back as soon as it could would jump in every frame.
        ask(first, SignRoom::Worth::Aimed, frame % 2 == 0 ? 79.0f : 81.0f);
        match.Step();
        ASSERT_TRUE(first.HasRoom() && second.HasRoom());
        EXPECT_FALSE(Touch(first.Place(), second.Place()));
        moves += second.Place().y != before;
        before = second.Place().y;
    }
    // One move is the first placing, which leaves a single one for making room in 100 frames.
    EXPECT_LE(moves, 2);
    // The neighbour no longer asks, so its place is free for good and not just for a frame.
    for (int frame = 0; frame < 30; ++frame) {
        ask(second, SignRoom::Worth::Mate, 0);
        match.Step();
    }
    // The wished height of 150 with a reach that begins 10 below it gives a lower edge of 140.
    EXPECT_EQ(second.Place().y, 140) << "it comes back once there is room for good";
}
