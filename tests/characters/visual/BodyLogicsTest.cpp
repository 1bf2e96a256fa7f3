/*
 * Puts a character of the shooting range into various states and checks what his body does: hands
 * on grips, the line of the gun, a wave and the voice, besides the blending of loose bones. Tests
 * that read the animator's bones call Pose first, so that they see the current state. The voice
 * test wires up its own component and steps it by hand along with the match.
 */
#include "characters/EmotionsLogic.h"
#include "characters/visual/AudioLogic.h"
#include "characters/visual/BonesHelper.h"
#include "characters/visual/IKLogic.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/audio/AudioManager.h"
#include "engine/assets/Assets.h"
#include "engine/audio/AudioClip.h"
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
    // The surplus release was counted too: these calls take the count from 1 through 2, 1, 0, -1
    // and 0 back to 1, and the hand has a target only while it is above zero.
    EXPECT_FALSE(change(true));
    EXPECT_TRUE(change(true));
    // Neither a request for another limb nor a release naming another target may touch the right
    // hand's grip.
    ik.ChangeIKState(true, AvatarIKGoal::LeftFoot, "RightGrip");
    ik.ChangeIKState(false, AvatarIKGoal::RightHand, "Nothing");
    EXPECT_TRUE(ik.sync.rightHandState.isEnabled);

    own->Animator()->Pose();
    const Engine::Transform& hand = *own->Animator()->GetBone("RightHand");
    EXPECT_LT(Vector3::Distance(hand.Position(), ik.GetIKTarget(ik.sync.rightHandState)->Position()), 0.05f);
}

TEST_F(BodyLogicsTest, TheGunInHisHandsPointsWhereHeShoots) {
    // The condition never holds, so the run lasts to its limit, and each check puts the enemy back
    // up in the air.
    match.RunUntil(
        [&] {
            enemies[0]->GetTransform().SetPosition(Lane(4, 1.5f) + Vector3::Up() * 4);
            return false;
        },
        1);
    own->Animator()->Pose();
    const Engine::Transform& muzzle = *own->weapon->PrimaryWeapon()->GetTransform().Find("Muzzle");
    const Vector3 way = own->aim->AimTarget() - muzzle.Position();
    const Vector3 toGrip = own->Animator()->GetReach(AvatarIKGoal::LeftHand).position - muzzle.Position();
    EXPECT_LT(Vector3::Angle(muzzle.Forward(), way), 5);
    // As the forward vector has length 1, the cross product's length is the distance from the left
    // hand's reach to the line of the barrel.
    EXPECT_LT(Vector3::Cross(toGrip, muzzle.Forward()).Magnitude(), 0.06f) << "beside the barrel";
}

TEST_F(BodyLogicsTest, WhoWavesLetsGoOfHisWeapon) {
    constexpr int wave = 4;
    CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion(Data::HeroEmotionId(wave), own);
    Run(1);
    own->Animator()->Pose();
    EXPECT_GT(own->Animator()->GetBone("LeftHand")->Position().y, own->Animator()->GetBone("Head")->Position().y);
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
    // CreateStates has already taken the start pose, so this move must not show: Lerp(0) brings
    // the bone back to x = 1. A weight of 2 counts as 1 and stops at the counterpart.
    bone->SetPosition({9, 9, 9});
    for (const auto [t, x, yaw] : {std::tuple{0.0f, 1.0f, 0.0f}, {0.5f, 2.0f, 45.0f}, {2.0f, 3.0f, 90.0f}}) {
        helper.Lerp(t);
        EXPECT_NEAR(bone->Position().x, x, 1e-4f);
        EXPECT_NEAR(bone->Rotation().EulerAngles().y, yaw, 0.01f);
    }
    EXPECT_EQ(lonely->Position(), Vector3(5, 0, 0));
}

TEST_F(BodyLogicsTest, TheVoiceFollowsTheAnimator) {
    if (!Utils::AudioManager::HasInstance())
        Engine::SceneObject::Create("Audio").AddComponent<Utils::AudioManager>();
    // One sample at 100 Hz lasts 10 ms, so a sound ends almost as soon as it starts and counting
    // the ends counts the plays.
    auto clip = std::make_unique<Engine::AudioClip>(Engine::AudioSamples{.values = {0}, .frequency = 100});
    auto& sound = Engine::SceneObject::Create("Sound").AddComponent<Engine::AudioSource>();
    sound.clip = static_cast<Engine::AudioClip*>(&Engine::Assets::Keep(std::move(clip)));

    auto& logic = Engine::SceneObject::Create("Voice").AddComponent<CharacterLogic::AudioLogic>();
    logic.OnAwake(*own);
    int idle = 0, rage = 0;
    // Fields are looked up by name at run time, so the names passed in must match those of
    // AudioLogic.
    const auto addPlayer = [&](const char* field, int& count) {
        auto& player = Engine::SceneObject::Create(field).AddComponent<Utils::AudioClipPlayer>();
        player.SetupClips({&sound});
        player.OnPlayEnd.Add([&count](Utils::AudioClipPlayer&) { ++count; });
        *static_cast<Utils::AudioClipPlayer**>(logic.GetType().FindField(field)->In(&logic)) = &player;
    };
    addPlayer("_idleSoundPlayer", idle);
    addPlayer("_rageSoundPlayer", rage);
    Set(logic, R"({"_rageSoundDelay": 0.5})");
    const auto live = [&](double seconds) {
        for (double left = seconds; left > 0; left -= Engine::World::FixedDeltaTime) {
            logic.ClientUpdate();
            match.Step();
        }
    };
    live(5);
    EXPECT_EQ(idle, 0);
    logic.SetupIdleSound({&sound}, 1, 2);
    // Pauses of 1 to 2 seconds fit into this time 6 to 12 times, with 0.2 seconds to spare for
    // clips and steps.
    live(12.2);
    EXPECT_GE(idle, 6);
    EXPECT_LE(idle, 12);

    const int before = idle;
    own->Animator()->SetInteger("audioLogicMode", static_cast<int>(CharacterLogic::AudioLogic::Mode::Rage));
    // This stays short of the rage delay of 0.5. The 5 seconds after it bring just one rage sound
    // and no idle ones.
    live(0.4);
    EXPECT_EQ(rage, 0);
    live(5);
    EXPECT_EQ(rage, 1);
    EXPECT_EQ(idle, before);
    logic.OnRevive();
    // Half a second is less than the shortest pause, so the idle sound must come without a new
    // wait after the revival.
    live(0.5);
    EXPECT_EQ(idle, before + 1);
}
