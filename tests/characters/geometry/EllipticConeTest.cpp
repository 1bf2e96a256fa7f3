/*
 * Pins down which points and spheres a cone component counts as inside, how changed values are
 * reset, and where its random points land. Each cone test gets its cones from the fixture, which
 * lays JSON fields over the defaults, and then questions the component directly. The last test
 * stands apart and checks a line intersection helper without a world.
 */
#include "characters/geometry/EllipticCone.h"

#include "characters/geometry/Math3D.h"
#include "engine/TestWorld.h"
#include "engine/assets/ContentReader.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

using namespace Engine;
using Utils::EllipticCone;

namespace {

struct EllipticConeTest : testing::Test {
    // As a template would hold it.
    EllipticCone& Cone(const char* fields = "{}") {
        // Each call makes a further object, so a test can hold several cones at once.
        auto& cone = SceneObject::Create("Cone").AddComponent<EllipticCone>();
        ContentReader("cone").ReadFields(Json::Parse(fields), EllipticCone::StaticType, &cone);
        return cone;
    }

    TestWorld world;
};

// The default cone reaches 1 along +z. Its limit is tighter than its angle of 45 suggests: {0.4,
// 0, 0.5} is about 38.7 degrees off the axis and already outside. With _heightBuffsDistance a
// point below the apex may lie farther than 1, as {0, -0.5, 1.2} does at 1.3, but not one as far
// above.
TEST_F(EllipticConeTest, ContainsWhatDistanceAnglesAndFlatnessAllow) {
    const struct {
        const char* cone;
        Vector3 point;
        bool isInside;
    } cases[] = {
        {"{}", {0, 0, 0.9f}, true},
        {"{}", {0, 0, 1.1f}, false},
        {"{}", {0, 0, -0.1f}, false},
        {"{}", {0.4f, 0, 0.6f}, true},
        {"{}", {0.4f, 0, 0.5f}, false},
        {R"({"_verticalAngleResettable": 10})", {0, 0.1f, 0.9f}, true},
        {R"({"_verticalAngleResettable": 10})", {0, 0.2f, 0.9f}, false},
        {R"({"_horizontalFlatnessResettable": 0.5, "_verticalAngleResettable": 80})", {0.65f, 0, 0.55f}, true},
        {R"({"_horizontalFlatnessResettable": 0.5, "_verticalAngleResettable": 80})", {0.65f, 0, 0.45f}, false},
        {R"({"_horizontalFlatnessResettable": 0.5, "_verticalAngleResettable": 80})", {0.75f, 0, 0.55f}, false},
        {R"({"_heightBuffsDistance": true})", {0, -0.5f, 1.2f}, true},
        {R"({"_heightBuffsDistance": true})", {0, 0.5f, 1.2f}, false},
        {R"({"_alwaysCheckForMaxDistance": true})", {0, 5, 0.9f}, true},
    };
    for (const auto& [fields, point, isInside] : cases)
        EXPECT_EQ(Cone(fields).IsInside(point), isInside) << fields << " " << point.ToString();
}

TEST_F(EllipticConeTest, FollowsItsTransform) {
    EllipticCone& cone = Cone();
    cone.GetTransform().SetPosition({10, 0, 0});
    cone.LookAt({20, 0, 0});
    EXPECT_TRUE(cone.IsInside({10.9f, 0, 0}));
    EXPECT_FALSE(cone.IsInside({10, 0, 0.9f}));
    // GetDirection gives a world point, not a unit vector: the apex at x = 10 plus the height of 1
    // along the look direction.
    EXPECT_LT(Vector3::Distance(cone.GetDirection(), {11, 0, 0}), 1e-5f);
}

TEST_F(EllipticConeTest, SphereCountsWhenItReachesIn) {
    const EllipticCone& cone = Cone();
    // The radius adds to the reach: 1.4 - 0.5 = 0.9 is within the height of 1, while 1.6 - 0.5 =
    // 1.1 is not.
    EXPECT_TRUE(cone.IsInside({0, 0, 1.4f}, 0.5f, 1, 1, 1));
    EXPECT_FALSE(cone.IsInside({0, 0, 1.6f}, 0.5f, 1, 1, 1));
    EXPECT_TRUE(cone.IsInside({0, 0, -0.4f}, 0.5f, 1, 1, 1)) << "the apex lies within the sphere";
}

TEST_F(EllipticConeTest, ChangedValuesLastUntilTheReset) {
    EllipticCone& cone = Cone(R"({"_heightResettable": 20})");
    cone.MultHeight(0.5f);
    // The weight blends each factor from 1: the height takes 1 + (3 - 1) * 0.5 = 2 and goes from
    // 10 to 20, the angle takes 1.5 and goes from 45 to 67.5.
    cone.Mult(Cone(R"({"_heightResettable": 3, "_horizontalAngleResettable": 2})"), 0.5f);
    EXPECT_FLOAT_EQ(cone.Height(), 20);
    EXPECT_FLOAT_EQ(cone.HorizontalAngle(), 67.5f);
    // A weight of 2 counts as 1; unclamped, the height would be 30.
    cone.Lerp(Cone(R"({"_heightResettable": 10})"), Cone(R"({"_heightResettable": 20})"), 2);
    EXPECT_FLOAT_EQ(cone.Height(), 20);
    cone.SetHeight(1);
    cone.ResetModifiedValues();
    EXPECT_FLOAT_EQ(cone.Height(), 20);
    EXPECT_FLOAT_EQ(cone.HorizontalAngle(), 45);
}

TEST_F(EllipticConeTest, BaseAngleRunsAroundTheEllipse) {
    const EllipticCone& cone = Cone(R"({"_horizontalAngleResettable": 60, "_verticalAngleResettable": 20})");
    EXPECT_NEAR(cone.GetBaseAngle(0), 20, 1e-3f);
    EXPECT_NEAR(cone.GetBaseAngle(90), 60, 1e-3f);
    EXPECT_NEAR(cone.GetBaseAngle(90, 0.5f), 30, 1e-3f);
}

TEST_F(EllipticConeTest, RandomPointsLieOnTheCap) {
    const EllipticCone& cone = Cone(R"({"_heightResettable": 10, "_horizontalAngleResettable": 30,
                                         "_verticalAngleResettable": 10})");
    // Angles are measured from the axis, so x can reach 10 * sin 30 = 5 and y 10 * sin 10 = 1.736.
    float widest = 0, highest = 0;
    for (int i = 0; i < 1000; ++i) {
        const Vector3 point = cone.GetRandomDirectionLocal();
        EXPECT_NEAR(point.Magnitude(), 10, 1e-3f);
        widest = std::max(widest, std::abs(point.x));
        highest = std::max(highest, std::abs(point.y));
        EXPECT_NEAR(cone.GetRandomDirectionLocal(1, 1, 1, true, 0.5f).x, 0, 1e-5f);
    }
    EXPECT_NEAR(widest, 5, 0.1f);
    EXPECT_NEAR(highest, 1.736f, 0.1f);
}

TEST(Math3DTest, LinesMeetOnlyWhenTheyCross) {
    const struct {
        Vector3 point, direction;
        bool meet;
    } cases[] = {
        {{1, 0, 3}, {0, 5, 0}, true},
        {{1, 0, 3.1f}, {0, 5, 0}, false},
        {{0, 3, 3}, {2, 0, 0}, false},
    };
    for (const auto& [point, direction, meet] : cases) {
        // The odd start value proves that a miss overwrites the result too. The fixed line runs
        // along x at y = 2, z = 3; the second case passes it by 0.1 in z, the third is parallel.
        Vector3 intersection{9, 9, 9};
        EXPECT_EQ(Utils::Math3D::LineLineIntersection(intersection, {-4, 2, 3}, {1, 0, 0}, point, direction), meet);
        EXPECT_LT(Vector3::Distance(intersection, meet ? Vector3{1, 2, 3} : Vector3()), 1e-5f);
    }
}

} // namespace
