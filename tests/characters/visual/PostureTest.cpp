/*
 * Watches one hero of a quiet match and measures his bones and his weapon against each other, the
 * ground and a wall. The match is stepped and the animators are posed in turn, and only then are
 * places read, since bones stand where the last posing left them. The hero and his primary weapon
 * are picked once by the fixture and shared by the helpers.
 */
#include "battle/StillMatch.h"
#include "characters/BattleLogic.h"
#include "characters/visual/VisualLogic.h"
#include "content/heroes/HeroData.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/WeaponGeometry.h"

using Engine::Vector3;

namespace {

struct PostureTest : StillMatch {
    PostureTest() : StillMatch("Yard"), hero(*gang[0]), weapon(*hero.weapon->PrimaryWeapon()) {}

    // As long as this it is looked at.
    void Watch(double seconds) {
        // One pose for each fixed step, so that whatever builds up from picture to picture does so
        // at the pace of the match.
        for (double left = seconds; left > 0; left -= Engine::World::FixedDeltaTime) {
            match.Step();
            Engine::Animator::PoseAll();
        }
    }
    Vector3 Bone(std::string_view name) const { return hero.visual->FindBone(name)->Position(); }
    // Degrees between the barrel and where he faces.
    float Lowered() const {
        // The angle between the two whole rotations, so a roll of the weapon counts as well as a
        // lowered barrel.
        return Engine::Quaternion::Angle(weapon.Geometry()->GetTransform().Rotation(), hero.GetTransform().Rotation());
    }
    Vector3 Muzzle() const {
        return weapon.Geometry()->GetTransform().TransformPoint(weapon.Geometry()->MuzzlePosition());
    }

    void ExpectHeld() const {
        // A hand may be 5 centimetres off the place that the weapon offers for it.
        for (const auto& [bone, hand] : {std::pair{"LeftHand", Engine::AvatarIKGoal::LeftHand},
                                         std::pair{"RightHand", Engine::AvatarIKGoal::RightHand}})
            EXPECT_LT(Vector3::Distance(Bone(bone), weapon.Geometry()->HandPlace(hand).position), 0.05f) << bone;
    }

    Game::Character& hero;
    Game::AbstractWeapon& weapon;
};

} // namespace

TEST_F(PostureTest, IsAtEaseUntilHeIsHurtAndKeepsHisHandsOnTheWeapon) {
    Watch(4);
    EXPECT_GT(Lowered(), 30);
    ExpectHeld();
    // The loss of a single point is enough, and nobody is named as its dealer.
    hero.Health()->SetValue(hero.Health()->GetValue() - 1, {});
    Watch(0.2);
    EXPECT_LT(Lowered(), 5);
    ExpectHeld();
}

TEST_F(PostureTest, EachHeroHoldsTheWeaponAndStandsOnTheGround) {
    std::vector<Data::HeroId> heroes; // their records may be read anew meanwhile
    for (const Game::HeroData* data : Game::HeroesDataCollection::Instance().GetPlayableOperators())
        heroes.push_back(data->HeroId());
    for (const Data::HeroId id : heroes) {
        SCOPED_TRACE(id.Value());
        // Only the id in his spawn data changes; the half second after it is for the visuals to
        // follow.
        hero.battleLogic->spawnData.hero.id = id;
        Watch(0.5);
        ExpectHeld();
        for (const char* toe : {"LeftToe", "RightToe"})
            EXPECT_NEAR(Bone(toe).y - hero.WorldPosition().y, 0.1f, 0.02f) << toe;
    }
}

TEST_F(PostureTest, RaisesHisWeaponBeforeAWall) {
    constexpr float face = 0.6f; // metres before him
    Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
    // The wall is 1 thick and its middle is 0.6 + 0.5 = 1.1 before him, so its near side is at
    // 0.6. The muzzle may reach 0.61 in his own space.
    wall.GetTransform().SetPositionAndRotation(hero.GetTransform().TransformPoint({0, 1, face + 0.5f}),
                                               hero.GetTransform().Rotation());
    wall.GetTransform().SetLocalScale({4, 3, 1});
    wall.AddComponent<Engine::BoxCollider>();
    Watch(1);
    EXPECT_LT(hero.GetTransform().InverseTransformPoint(Muzzle()).z, face + 0.01f);
}

// A fallen body begins in the pose and may matter, so the pose must not depend on who looked on.
TEST_F(PostureTest, IsForPicturesOnly) {
    const auto pose = [this] {
        hero.Animator()->Pose();
        return hero.visual->FindBone("Spine")->LocalRotation();
    };
    const Engine::Quaternion unseen = pose();
    Watch(4);
    // This has to be read before pose() is called again, as that call overwrites the bone.
    EXPECT_NE(hero.visual->FindBone("Spine")->LocalRotation(), unseen);
    EXPECT_EQ(pose(), unseen);
}
