#include "engine/TestWorld.h"

#include "engine/animation/Animator.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

using namespace Engine;
using testing::ElementsAre;

namespace {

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
    list.push_back(std::move(recorder));
    return list;
}

struct AnimatorTest : testing::Test {
    AnimatorTest() {
        seen.clear();
        auto& jump = ConfigAsset::Create<AnimationClip>();
        jump.length = 0.3f;
        jump.isLooping = false;
        jump.events = {{.time = 0.15f, .functionName = "land"}};
        auto& walk = ConfigAsset::Create<AnimationClip>();
        walk.poses = {{"Head", {0, 1.7f, 0}, {}}};
        controller.parameters = {{"speed", AnimatorParameterType::Float}, {"jump", AnimatorParameterType::Trigger}};
        AnimatorLayer& layer = controller.layers.emplace_back();
        AnimatorState& walking = layer.states.emplace_back();
        walking.name = "Walk";
        walking.clip = &walk;
        walking.motion.forwardParameter = "speed";
        walking.motion.forwardSpeed = AnimationCurve::Linear(-1, -2, 1, 2);
        walking.transitions = {{.to = "Jump", .conditions = {{"jump"}}, .duration = 0.06f}};
        walking.behaviours = Record("Walk");
        AnimatorState& jumping = layer.states.emplace_back();
        jumping.name = "Jump";
        jumping.clip = &jump;
        jumping.transitions = {{.to = "Walk", .hasExitTime = true, .duration = 0}};
        jumping.behaviours = Record("Jump");
        AnimatorStateGroup& group = layer.groups.emplace_back();
        group.states = {"Jump"};
        group.behaviours = Record("air");

        SceneObject& object = SceneObject::Create("Body");
        SceneObject::Create("Head", &object.GetTransform());
        object.AddComponent<EventReader>();
        animator = &object.AddComponent<Animator>();
        animator->updateMode = AnimatorUpdateMode::AnimatePhysics;
        animator->applyRootMotion = true;
        animator->SetController(&controller);
    }

    TestWorld world;
    AnimatorController& controller = ConfigAsset::Create<AnimatorController>();
    Animator* animator;
};

TEST_F(AnimatorTest, ParameterMovesTheObjectAndPosesItsBones) {
    animator->GetTransform().SetRotation(Quaternion::Euler(0, 90, 0));
    animator->SetFloat("speed", 0.5f);
    world.Run(1.5);
    EXPECT_NEAR(animator->GetTransform().Position().x, 1.5f, 0.02f);
    EXPECT_NEAR(animator->GetBone("Head")->Position().y, 1.7f, 1e-4f);
}

TEST_F(AnimatorTest, TriggerRunsThroughTheStatesOnceWithHooksAndEvents) {
    seen.clear();
    animator->SetTrigger("jump");
    world.Run(1);
    EXPECT_THAT(seen,
                ElementsAre("enter Jump", "enter air", "exit Walk", "land", "enter Walk", "exit Jump", "exit air"));
    EXPECT_TRUE(animator->GetCurrentState().IsName("Walk"));
    EXPECT_FALSE(animator->GetBool("jump"));
}

} // namespace
