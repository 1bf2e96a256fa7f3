#include "battle_net/BinaryStream.h"
#include "characters/visual/AudioLogic.h"
#include "characters/visual/BonesHelper.h"
#include "characters/visual/IKLogic.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/scene/SceneObject.h"
#include "weapons/ShootingRange.h"

using namespace Game;
using CharacterLogic::IKLogic;
using Engine::AvatarIKGoal;
using Engine::Vector3;

struct BodyLogicsTest : ShootingRange {};

TEST_F(BodyLogicsTest, AHandHoldsOnUntilAllRequestsAreTakenBack) {
    IKLogic& ik = *own->ik;
    const auto change = [&](bool enable) {
        ik.ChangeIKState(enable, AvatarIKGoal::RightHand, "RightGrip");
        return ik.GetIKTarget(ik.sync.rightHandState) != nullptr;
    };
    // The animation of holding a weapon has made the first request.
    EXPECT_TRUE(change(true));
    EXPECT_TRUE(change(false));
    EXPECT_FALSE(change(false));
    EXPECT_FALSE(change(false));
    EXPECT_FALSE(change(true));
    EXPECT_TRUE(change(true));
    ik.ChangeIKState(true, AvatarIKGoal::LeftFoot, "RightGrip");
    ik.ChangeIKState(false, AvatarIKGoal::RightHand, "Nothing");
    EXPECT_TRUE(ik.sync.rightHandState.isEnabled);

    own->Animator()->Pose();
    const Engine::Transform& hand = *own->Animator()->GetBone("RightHand");
    EXPECT_LT(Vector3::Distance(hand.Position(), ik.GetIKTarget(ik.sync.rightHandState)->Position()), 0.05f);
}

TEST_F(BodyLogicsTest, BonesGoFromOnePoseToTheOther) {
    const auto make = [](const Vector3& position, float yaw) {
        Engine::Transform& bone = Engine::SceneObject::Create("Bone").GetTransform();
        bone.SetPositionAndRotation(position, Engine::Quaternion::Euler(0, yaw, 0));
        return &bone;
    };
    Engine::Transform *bone = make({1, 0, 0}, 0), *counterpart = make({3, 0, 0}, 90), *lonely = make({5, 0, 0}, 0);
    BonesHelper helper;
    helper.CreateStates({bone, lonely}, {{bone, counterpart}});
    bone->SetPosition({9, 9, 9});
    for (const auto [t, x, yaw] : {std::tuple{0.0f, 1.0f, 0.0f}, {0.5f, 2.0f, 45.0f}, {2.0f, 3.0f, 90.0f}}) {
        helper.Lerp(t);
        EXPECT_NEAR(bone->Position().x, x, 1e-4f);
        EXPECT_NEAR(bone->Rotation().EulerAngles().y, yaw, 0.01f);
    }
    EXPECT_EQ(lonely->Position(), Vector3(5, 0, 0));
}
