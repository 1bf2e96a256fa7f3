/*
 * Checks the helpers for scene objects, animators and the screen in a small world of two objects,
 * a root and its child, both with a marker component. The tests change that tree or its parts and
 * then look at what the helpers find, copy, switch or destroy. Where time matters, the test moves
 * the world forward itself, by a step or by seconds.
 */
#include "core/util/AnimatorUtils.h"
#include "core/util/SceneObjectUtils.h"
#include "core/util/ScreenUtils.h"
#include "engine/TestWorld.h"
#include "engine/animation/Animator.h"
#include "engine/device/Device.h"
#include "engine/object/Ref.h"
#include "engine/reflect/Reflect.h"

#include <gmock/gmock.h>

using namespace Engine;
using testing::ElementsAre;
using Utils::SceneObjectUtils;

namespace {

// Has no behaviour of its own; it is there to be searched for, copied and switched.
class Marker : public Component {
    REFLECTED(Marker)
};
REFLECT(Marker, Component)

struct SceneUtilsTest : testing::Test {
    // Members are set up in this order: the world has to exist before objects are created in it,
    // and the root before the child that is attached to it.
    TestWorld world;
    SceneObject& root = SceneObject::Create("Root");
    SceneObject& child = SceneObject::Create("Child", &root.GetTransform());
    Marker& onRoot = root.AddComponent<Marker>();
    Marker& onChild = child.AddComponent<Marker>();
};

TEST_F(SceneUtilsTest, CopiesStandWhereTheParentDoes) {
    // Position, rotation and scale all differ from their defaults, so the checks below can tell a
    // reset copy from one that kept the values of the original.
    child.GetTransform().SetLocalPosition({1, 2, 3});
    child.GetTransform().SetLocalRotation(Quaternion::Euler(10, 20, 30));
    child.GetTransform().SetLocalScale({2, 2, 2});
    SceneObject& parent = SceneObject::Create("Parent");
    parent.GetTransform().SetPosition({5, 0, 0});
    // Returns the copied component, not its object. The last argument leaves the copy inactive.
    const Marker& copy = SceneObjectUtils::Instantiate(onChild, &parent.GetTransform(), false);
    EXPECT_EQ(copy.GetTransform().GetParent(), &parent.GetTransform());
    EXPECT_EQ(copy.GetTransform().LocalPosition(), Vector3());
    EXPECT_EQ(copy.GetTransform().LocalRotation(), Quaternion::Identity());
    EXPECT_EQ(copy.GetTransform().LocalScale(), Vector3::One());
    EXPECT_FALSE(copy.IsActiveSelf());
}

TEST_F(SceneUtilsTest, InactiveChildrenAreFoundBelowActiveRootsOnly) {
    child.SetActive(false);
    SceneObject& hidden = SceneObject::Create("Hidden");
    Marker& onHidden = hidden.AddComponent<Marker>();
    hidden.SetActive(false);
    // An inactive child is found as long as its root is active. The inactive root and its marker
    // need the argument true.
    EXPECT_THAT(SceneObjectUtils::FindAllObjects<Marker>(), ElementsAre(&onRoot, &onChild));
    EXPECT_THAT(SceneObjectUtils::FindAllObjects<Marker>(true), ElementsAre(&onRoot, &onChild, &onHidden));
    EXPECT_THAT(SceneObjectUtils::FindAllRootObjects(), ElementsAre(&root));

    // This search leaves out the marker on the object itself and also skips inactive children,
    // unlike the search through the whole scene above.
    EXPECT_THAT(SceneObjectUtils::GetComponentsOnlyInChildren<Marker>(onRoot), ElementsAre());
    child.SetActive(true);
    EXPECT_THAT(SceneObjectUtils::GetComponentsOnlyInChildren<Marker>(onRoot), ElementsAre(&onChild));
}

TEST_F(SceneUtilsTest, LayersReachTheWholeTree) {
    SceneObjectUtils::SetLayerRecursively(root.GetTransform(), 7);
    EXPECT_EQ(root.GetLayer(), 7);
    EXPECT_EQ(child.GetLayer(), 7);
}

TEST_F(SceneUtilsTest, DestructionWaitsForTheFrameExceptInTools) {
    // These references turn false once their object is gone, so they can be tested after the
    // destruction, when the plain references of the fixture can't be used any more.
    const Ref<SceneObject> first = &child, second = &root;
    // Null is accepted and does nothing.
    SceneObjectUtils::Destroy(nullptr);
    SceneObjectUtils::Destroy(&child);
    EXPECT_TRUE(first);
    // While playing, the object lives on until the world takes its next step.
    world.Step();
    EXPECT_FALSE(first);
    world.world.SetPlaying(false);
    // When not playing, the object is gone as soon as the call returns, with no step in between.
    SceneObjectUtils::Destroy(&root);
    EXPECT_FALSE(second);
}

TEST_F(SceneUtilsTest, BehaviourIsSwitchedLater) {
    // The routine runs on the root and acts on the child. After 0.4 seconds the delay of 0.5 isn't
    // over; after 0.6 it is.
    onRoot.StartRoutine(SceneObjectUtils::DelayedEnable(onChild, false, 0.5f));
    world.Run(0.4);
    EXPECT_TRUE(onChild.IsEnabled());
    world.Run(0.2);
    EXPECT_FALSE(onChild.IsEnabled());

    onRoot.StartRoutine(SceneObjectUtils::DelayedEnable(onChild, true, 0.1f));
    // The target disappears while the routine is waiting. Its host is still there, so the routine
    // wakes up anyway and has to end without an error.
    Destroy(&child);
    world.Run(0.2);
    EXPECT_THAT(world.Errors(), ElementsAre());
}

TEST_F(SceneUtilsTest, AnimatorParametersGoBackToTheirDefaults) {
    auto& controller = ConfigAsset::Create<AnimatorController>();
    // The first three defaults differ from 0 and false, so a reset that merely cleared the values
    // would fail.
    controller.parameters = {{.name = "speed", .type = AnimatorParameterType::Float, .defaultFloat = 1.5f},
                             {.name = "pose", .type = AnimatorParameterType::Int, .defaultInt = 2},
                             {.name = "armed", .type = AnimatorParameterType::Bool, .defaultBool = true},
                             {.name = "jump", .type = AnimatorParameterType::Trigger}};
    auto& animator = root.AddComponent<Animator>();
    animator.SetController(&controller);
    const Utils::AnimatorParameter speed("speed");
    animator.SetFloat(speed.Id(), 9);
    animator.SetInteger("pose", 9);
    animator.SetBool("armed", false);
    animator.SetTrigger("jump");
    // The defaults come from the controller. A trigger has none and is simply no longer set.
    AnimatorExtension::ResetParameters(animator);
    EXPECT_EQ(animator.GetFloat(speed.Id()), 1.5f);
    EXPECT_EQ(animator.GetInteger("pose"), 2);
    EXPECT_TRUE(animator.GetBool("armed"));
    EXPECT_FALSE(animator.GetBool("jump"));
}

TEST_F(SceneUtilsTest, AspectRatioIsNamed) {
    // The match needn't be exact: 1690 / 1000 = 1.69 still counts as 16x10. A very wide screen,
    // 2400 / 1080 or about 2.22, has no name, and neither has a portrait one.
    const std::tuple<int, int, const char*> screens[] = {{1920, 1080, "Ratio_16x9"}, {1024, 768, "Ratio_4x3"},
                                                         {1280, 800, "Ratio_16x10"}, {1690, 1000, "Ratio_16x10"},
                                                         {2400, 1080, "Undefined"},  {1080, 1920, "Undefined"}};
    for (const auto& [width, height, name] : screens) {
        Device::Info().screenWidth = width;
        Device::Info().screenHeight = height;
        EXPECT_EQ(Utils::ScreenUtils::GetNearestAspectRatio(), name);
    }
}

} // namespace
