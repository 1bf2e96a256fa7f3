/*
 * Hurts characters on the shooting range and reads what the player's screen makes of it: markers
 * for the direction of a hit, numbers for the damage dealt, and the aim cone. Damage enters
 * through Health together with its dealer, and the screen's parts answer by switching their
 * objects on and off, which is what the tests count. Parts that must react to a followed character
 * are updated by hand, because the screen is opened alone.
 */
#include "abilities/AbstractAbility.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/FallLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/visual/VisualBehaviour.h"
#include "characters/visual/VisualLogic.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/SceneView.h"
#include "engine/scene/Scene.h"
#include "ui/battle/Aim.h"
#include "ui/battle/DamageDirectionMarker.h"
#include "ui/battle/DamageNumbers.h"
#include "ui/battle/GameScreen.h"
#include "weapons/ShootingRange.h"

using namespace Game;
using Engine::Vector3;

namespace {

// The player's screen, without its own updates.
struct DamageFeedbackTest : ShootingRange {
    DamageFeedbackTest() : screen(UI::GameScreen::OpenAlone("templates/hud/GameScreen")) { Run(0.1); }

    template <class T>
    T& Part() {
        // Inactive children are searched too, since a part may be hidden until something happens.
        return *screen.GetSceneObject().GetComponentInChildren<T>(true);
    }
    // The values of the numbers now switched on, in the order of the controller's list; numbers
    // that are switched off are passed over.
    std::vector<int> Shown() {
        std::vector<int> values;
        for (const DamageNumber* number : Part<DamageNumbersController>().DamageNumbers())
            if (number->IsActiveSelf())
                values.push_back(number->DamageValue());
        return values;
    }
    // Sets the new health directly and names the dealer, so who gets the credit depends on that
    // argument alone. A negative damage raises the health.
    static void Hurt(Character& victim, Character& dealer, int damage) {
        victim.Health()->SetValue(victim.Health()->GetValue() - damage, {&dealer, DamageType::Pistol});
    }

    UI::GameScreen& screen;
};

} // namespace

TEST_F(DamageFeedbackTest, HitsFromOneSideShareAMarker) {
    // Markers are found by the name of their root in whichever scene holds it, and only active
    // ones count, as used ones stay behind switched off.
    const auto markers = [] {
        int count = 0;
        for (Engine::Scene* scene : Engine::Scenes::All())
            for (const Engine::SceneObject* root : scene->Roots())
                if (root->name == "DamageDirectionMarkersRoot")
                    for (const Engine::Transform* marker : root->GetTransform().Children())
                        count += marker->IsActiveSelf();
        return count;
    };
    // Nineteen hits of 10 follow before the markers are counted for the last time in a row, so he
    // gets health enough to outlive them.
    own->Health()->SetMaxValue(10000);
    own->Health()->ForceSetValue(10000, {});
    // The bearing is in degrees around the vertical, measured from where the player faces. The
    // dealer is moved there first, 5 units away, because the direction is taken from where he
    // stands.
    const auto hitFrom = [&](float bearing) {
        const Vector3 way = Engine::Quaternion::Euler(0, bearing, 0) * own->GetTransform().Forward();
        enemies[0]->GetTransform().SetPosition(own->WorldPosition() + way * 5);
        Hurt(*own, *enemies[0], 10);
        return markers();
    };
    Hurt(*own, *own, 10);
    EXPECT_EQ(markers(), 0) << "there is nobody to look for";
    EXPECT_EQ(hitFrom(0), 1);
    EXPECT_EQ(hitFrom(10), 1);
    // 10 degrees joined the marker at 0, yet 20 opens a second one although it is just 10 from the
    // latest hit. A shared marker therefore goes by the hit that opened it.
    EXPECT_EQ(hitFrom(20), 2);
    for (int bearing = 40; bearing < 340; bearing += 20)
        hitFrom(static_cast<float>(bearing));
    // The loop adds 15 bearings, 40 to 320, which with the two before would make 17 markers. No
    // more than ten are on at once.
    EXPECT_EQ(markers(), 10);
    Run(1.5);
    EXPECT_EQ(markers(), 0);
    EXPECT_EQ(hitFrom(0), 1);
    Part<DamageDirectionMarker>().LateUpdateComponent(friends[0], false);
    EXPECT_EQ(markers(), 0) << "whoever is followed next wasn't hurt";
}

TEST_F(DamageFeedbackTest, WhereAHitCameFromIsSeenAlsoWithinHisCover) {
    // Draws the shape renderers into an empty picture and counts what would show through solid
    // things. The comparison with the count before the hit leaves out whatever the level shows
    // that way already.
    const auto seenThroughSolids = [] {
        Engine::Picture picture;
        for (const auto* part : Engine::Scenes::FindObjects<Engine::ShapeRenderer>())
            part->Draw(picture);
        return picture.silhouettes.size();
    };
    const auto before = seenThroughSolids();
    Hurt(*own, *enemies[0], 10);
    Run(0.1);
    EXPECT_GT(seenThroughSolids(), before);
}

TEST_F(DamageFeedbackTest, HitsOnABallAreToldOverWhoeverIsInIt) {
    Character& victim = *enemies[0];
    CharacterSpawnData::Ability order;
    order.id = Data::AbilityId(39);
    victim.firstAbility->ReplaceAbility(AbstractAbility::Spawn(victim, order, nextId));
    Run(0.1);
    Vexnet::NetworkEnviroment::World().PrepareComponents<Controllable>();
    Part<DamageNumbersController>().OnScreenEnable(own);
    victim.firstAbility->Ability()->Use(victim, 1);
    Run(1);
    ASSERT_TRUE(victim.InsideControllable());
    // The damage goes to the health of the ball and not to that of the victim inside, and still it
    // has to give a number of 100.
    Health& ball = *victim.InsideControllable()->Health();
    ball.SetValue(ball.GetValue() - 100, {own, DamageType::Pistol});
    EXPECT_THAT(Shown(), testing::ElementsAre(100));
}

TEST_F(DamageFeedbackTest, NumbersAddUpQuickHitsOfThePlayer) {
    Character& victim = *enemies[0];
    Hurt(victim, *own, 10);
    Run(0.2); // as any gun that fires on
    Hurt(victim, *own, 20);
    Hurt(*enemies[1], *own, 5);
    Hurt(victim, *enemies[1], 7);
    Hurt(victim, *own, -3); // he heals himself meanwhile
    // 10 + 20 make 30 for the first victim and 5 stands for the second. The 7 has another dealer
    // and the healing of 3 is no damage, so neither changes a sum.
    EXPECT_THAT(Shown(), testing::ElementsAre(30, 5));
    Run(0.5);
    Hurt(victim, *own, 40);
    EXPECT_THAT(Shown(), testing::ElementsAre(70, 5)) << "one sum for each";
    Run(1.5);
    EXPECT_THAT(Shown(), testing::IsEmpty());
    Set(Part<DamageNumbersController>(), R"({"_mergeTime": 0.1})");
    Hurt(victim, *own, 40);
    // The pause of 0.2 seconds is now longer than the merge time of 0.1, so 40 and 7 stay apart.
    // Which comes first in the list is left open.
    Run(0.2);
    Hurt(victim, *own, 7);
    EXPECT_THAT(Shown(), testing::UnorderedElementsAre(40, 7)) << "each shot by itself";
    Part<DamageNumbersController>().LateUpdateComponent(friends[0], false);
    EXPECT_THAT(Shown(), testing::IsEmpty()) << "whoever is followed next didn't do that";
}

TEST_F(DamageFeedbackTest, NumbersOfWhoIsHitOutsideThePictureCanBeRead) {
    // Twelve behind the player, then twenty to either side. The numbers must still begin between 0
    // and 1200 across and at 20 or higher.
    constexpr std::pair<float, float> places[] = {{-12, 0}, {0, 20}, {0, -20}};
    for (const auto& [ahead, right] : places) {
        SCOPED_TRACE(right);
        Put(*enemies[0], ahead, right);
        Hurt(*enemies[0], *own, 100);
        Part<DamageNumbersController>().LateUpdateComponent(own, false);
        const auto& numbers = Part<DamageNumbersController>().DamageNumbers();
        const auto shown = std::ranges::find_if(numbers, [](const auto* number) { return number->IsActiveSelf(); });
        ASSERT_NE(shown, numbers.end());
        const Vector3 start = (*shown)->WorldPosition();
        EXPECT_GE(start.x, 0);
        EXPECT_LE(start.x, 1280 - 80);
        EXPECT_GE(start.y, 20);
        // Without this the search in the next round would find the number of the round before, as
        // it takes the first active one.
        Part<DamageNumbersController>().OnScreenEnable(own); // none is left
    }
}

TEST_F(DamageFeedbackTest, WhoLiesOrIsInABlinkAimsNowhere) {
    const auto isConeShown = [&] {
        Part<UI::GameScreenComponents::Aim>().LateUpdateComponent(own, true);
        return Engine::Scenes::FindObject<UI::AimCone>() != nullptr;
    };
    // A reference to the live flag, so that setting it here is what the next update of the aim
    // reads. The check between the two refusals shows that the cone does come back.
    bool& isInBlink = own->visual->VisualBehaviour()->IsInBlink;
    isInBlink = true;
    EXPECT_FALSE(isConeShown());
    isInBlink = false;
    EXPECT_TRUE(isConeShown());
    own->fallLogic->Fall({}, 1);
    EXPECT_FALSE(isConeShown());
}
