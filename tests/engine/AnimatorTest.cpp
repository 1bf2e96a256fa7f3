/*
 * Builds small animator controllers in code and checks what playing them does to objects. The
 * fixture has a Walk that moves with the parameter "speed" and a Jump that starts by a trigger;
 * their behaviours and the clip's event write into one shared list, which a test empties before
 * the part it judges. The last test makes its own controller with two layers and poses it by hand,
 * to check added rotations and limbs that reach for a goal.
 */
#include "engine/TestWorld.h"

#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

using namespace Engine;
using testing::ElementsAre;

namespace {

// Shared by the recorders and the event reader, so that the order between hooks and clip events
// shows in one list.
std::vector<std::string> seen;

struct Recorder : StateMachineBehaviour {
    REFLECTED(Recorder)
    std::string label;
    void OnStateEnter(Animator&, const AnimatorStateInfo&, int) override { seen.push_back("enter " + label); }
    void OnStateExit(Animator&, const AnimatorStateInfo&, int) override { seen.push_back("exit " + label); }
};
REFLECT(Recorder, StateMachineBehaviour, FIELD(label))

struct EventReader : Component, IAnimationEventReceiver {
    void OnAnimationEvent(const AnimationEvent& event) override { seen.push_back(event.functionName); }
};

std::vector<std::unique_ptr<StateMachineBehaviour>> Record(const char* label) {
    std::vector<std::unique_ptr<StateMachineBehaviour>> list;
    auto recorder = std::make_unique<Recorder>();
    recorder->label = label;
    // Pushed one by one, since a unique_ptr cannot be moved out of a braced list.
    list.push_back(std::move(recorder));
    return list;
}

struct AnimatorTest : testing::Test {
    AnimatorTest() {
        // The list outlives each test, so it starts empty here.
        seen.clear();
        auto& jump = ConfigAsset::Create<AnimationClip>();
        jump.length = 0.3f;
        jump.isLooping = false;
        // The event lies halfway through the clip of 0.3 seconds.
        jump.events = {{.time = 0.15f, .functionName = "land"}};
        auto& walk = ConfigAsset::Create<AnimationClip>();
        walk.poses = {{"Head", {0, 1.7f, 0}, {}}};
        controller.parameters = {{"speed", AnimatorParameterType::Float}, {"jump", AnimatorParameterType::Trigger}};
        AnimatorLayer& layer = controller.layers.emplace_back();
        AnimatorState& walking = layer.states.emplace_back();
        walking.name = "Walk";
        walking.clip = &walk;
        walking.motion.forwardParameter = "speed";
        // A line from (-1, -2) to (1, 2): the object moves at twice the parameter, so 0.5 gives
        // one unit per second.
        walking.motion.forwardSpeed = AnimationCurve::Linear(-1, -2, 1, 2);
        walking.transitions = {{.to = "Jump", .conditions = {{"jump"}}, .duration = 0.06f}};
        walking.behaviours = Record("Walk");
        AnimatorState& jumping = layer.states.emplace_back();
        jumping.name = "Jump";
        jumping.clip = &jump;
        // Without a condition, Jump goes back by itself once its clip has run out, and with no
        // time for blending.
        jumping.transitions = {{.to = "Walk", .hasExitTime = true, .duration = 0}};
        jumping.behaviours = Record("Jump");
        AnimatorStateGroup& group = layer.groups.emplace_back();
        // The group holds only Jump, so its behaviours are entered and left together with that
        // state.
        group.states = {"Jump"};
        group.behaviours = Record("air");

        SceneObject& object = SceneObject::Create("Body");
        SceneObject::Create("Head", &object.GetTransform());
        object.AddComponent<EventReader>();
        animator = &object.AddComponent<Animator>();
        // Animated in step with the physics, with the motion applied to the object itself, so that
        // a moving body can push others.
        animator->updateMode = AnimatorUpdateMode::AnimatePhysics;
        animator->applyRootMotion = true;
        animator->SetController(&controller);
    }

    // Members are made in this order: the world first, then the controller, both before the body
    // of the constructor uses them.
    TestWorld world;
    AnimatorController& controller = ConfigAsset::Create<AnimatorController>();
    Animator* animator;
};

TEST_F(AnimatorTest, ParameterMovesTheObjectAndPosesItsBones) {
    // Turned by 90 degrees, forward points along x. At one unit per second, 1.5 seconds bring it
    // to x = 1.5.
    animator->GetTransform().SetRotation(Quaternion::Euler(0, 90, 0));
    animator->SetFloat("speed", 0.5f);
    world.Run(1.5);
    EXPECT_NEAR(animator->WorldPosition().x, 1.5f, 0.02f);
    EXPECT_NEAR(animator->GetBone("Head")->Position().y, 1.7f, 1e-4f);
}

TEST_F(AnimatorTest, ABodyThatItMovesPushesWhatIsInItsWay) {
    animator->GetSceneObject().AddComponent<SphereCollider>().SetRadius(1);
    animator->GetSceneObject().AddComponent<Rigidbody>().isKinematic = true;
    SceneObject& ball = SceneObject::Create("Ball");
    ball.GetTransform().SetPosition({0, 0, 2});
    ball.AddComponent<SphereCollider>();
    auto& pushed = ball.AddComponent<Rigidbody>();
    pushed.useGravity = false;
    animator->SetFloat("speed", 1);
    world.Run(1.5);
    // Two units per second for 1.5 seconds make 3, past the place where the ball lay. A kinematic
    // body is not slowed by the ball, which takes on nearly its speed of 2.
    EXPECT_NEAR(animator->WorldPosition().z, 3, 0.05f);
    EXPECT_GT(pushed.velocity.z, 1.8f);
}

TEST_F(AnimatorTest, TriggerRunsThroughTheStatesOnceWithHooksAndEvents) {
    seen.clear();
    animator->SetTrigger("jump");
    world.Run(1);
    // A transition enters the new state at its start and leaves the old one at its end, so the two
    // overlap. The first takes 0.06 seconds and is over before "land" at 0.15. The way back takes
    // no time but keeps the same order, and the group follows its state.
    EXPECT_THAT(seen,
                ElementsAre("enter Jump", "enter air", "exit Walk", "land", "enter Walk", "exit Jump", "exit air"));
    EXPECT_TRUE(animator->GetCurrentState().IsName("Walk"));
    // The transition uses the trigger up. Otherwise a second jump would begin within the same
    // second.
    EXPECT_FALSE(animator->GetBool("jump"));
}

// What it shows stays then.
TEST_F(AnimatorTest, AStateThatBeginsAnewIsLeftFirst) {
    seen.clear();
    animator->Play("Walk");
    // Unlike in a transition the exit comes first, as both are the same state.
    EXPECT_THAT(seen, ElementsAre("exit Walk", "enter Walk"));
}

TEST_F(AnimatorTest, WhoHasStoodThereForDaysGoesOn) {
    // Near a million a float moves in steps of 0.0625, so the time of a single short frame added
    // to it would be rounded away and the state would stand still.
    animator->Play("Walk", 0, 1'000'000);
    world.Run(1);
    const float before = animator->GetCurrentState().normalizedTime;
    world.Run(0.5);
    EXPECT_NEAR(animator->GetCurrentState().normalizedTime - before, 0.5f, 0.02f);
}

TEST(AnimatorPose, LayersAddUpAndLimbsReachForTheirGoals) {
    TestWorld world;
    SceneObject& body = SceneObject::Create("Body");
    const auto bone = [](const char* name, Transform& parent, const Vector3& position) {
        Transform& made = SceneObject::Create(name, &parent).GetTransform();
        made.SetLocalPosition(position);
        return &made;
    };
    Transform* arm = bone("Arm", body.GetTransform(), {0, 1, 0});
    Transform* forearm = bone("Forearm", *arm, {0, -0.3f, 0});
    // Two links of 0.3 hang from a shoulder at height 1, so the hand reaches 0.6 at most.
    Transform* hand = bone("Hand", *forearm, {0, -0.3f, 0});

    auto& controller = ConfigAsset::Create<AnimatorController>();
    controller.parameters = {{.name = "speed", .type = AnimatorParameterType::Float}};
    // Both layers turn the same arm by -20 degrees. The curve of the first is scaled by "speed",
    // while the second names no parameter and counts in full.
    for (const char* parameter : {"speed", ""}) {
        auto& clip = ConfigAsset::Create<AnimationClip>();
        clip.curves = {{.object = "Arm",
                        .property = ClipCurve::Property::Rotation,
                        .curve = AnimationCurve::Constant(-20),
                        .parameter = parameter}};
        AnimatorState& state = controller.layers.emplace_back().states.emplace_back();
        state.name = "Swing";
        state.clip = &clip;
    }
    controller.layers[1].hasIKPass = true;
    // The limbs are set by the name of the reflected field, so the cast must name its exact type.
    // The hand stands third, the place that the goal LeftHand moves.
    auto& animator = body.AddComponent<Animator>();
    *static_cast<std::vector<Transform*>*>(Animator::StaticType.FindField("limbs")->In(&animator)) = {nullptr, nullptr,
                                                                                                      hand};
    animator.SetController(&controller);
    for (const float speed : {1.0f, 0.5f, 0.0f}) {
        animator.SetFloat("speed", speed);
        animator.Pose();
        // The layers add up: 40 degrees at full speed, 30 at half and 20 when the first adds
        // nothing.
        EXPECT_NEAR(Quaternion::Angle({}, arm->LocalRotation()), 20 + 20 * speed, 0.01f);
    }

    struct Grabber : Component {
        Vector3 goal;
        void OnAnimatorIK(int) override {
            // Called while the pose is worked out. With a weight of 1 the goal counts in full and
            // the swing no longer decides where the hand ends.
            GetComponent<Animator>()->GetReach(AvatarIKGoal::LeftHand) = {.position = goal, .positionWeight = 1};
        }
    };
    auto& grabber = body.AddComponent<Grabber>();
    // Both goals lie within reach, about 0.41 and 0.51 from the shoulder. The hand must arrive
    // while the forearm keeps its length of 0.3, so the arm bends and does not stretch.
    for (const Vector3& goal : {Vector3(0.2f, 1.2f, 0.3f), Vector3(0, 0.5f, 0.1f)}) {
        grabber.goal = goal;
        animator.Pose();
        EXPECT_LT(Vector3::Distance(hand->Position(), goal), 0.01f);
        EXPECT_NEAR(Vector3::Distance(hand->Position(), forearm->Position()), 0.3f, 0.001f);
    }
    // Too far away: as near as it can.
    grabber.goal = {0, 1, 5};
    animator.Pose();
    // The goal lies 5 straight ahead of the shoulder, so the stretched arm ends at 0.3 + 0.3 =
    // 0.6.
    EXPECT_NEAR(hand->Position().z, 0.6f, 0.01f);
}

} // namespace
