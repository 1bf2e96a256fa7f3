/*
 * Draws a Camera into a Picture and checks the light data that ends up there: the background, the
 * choice of lamps and the position of the shadow map.
 */
#include "engine/TestWorld.h"

#include "engine/graphics/Lighting.h"
#include "engine/graphics/SceneView.h"
#include "engine/scene/SceneObject.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <functional>

using namespace Engine;

namespace {

TEST(LightingTest, APictureHasTheLightOfItsSceneAndTheNearestLamps) {
    TestWorld world;
    auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    camera.GetTransform().SetPosition({0, 10, -10});
    camera.GetTransform().SetRotation(Quaternion::Euler(45, 0, 0));
    Picture picture;
    camera.Draw(picture, 1.5f);
    EXPECT_EQ(picture.background, camera.background);
    EXPECT_THAT(picture.lamps, testing::IsEmpty());

    auto& sky = SceneObject::Create("Sky").AddComponent<Sky>();
    // A turn of 90 degrees about x points the forward axis straight down, hence the light
    // direction of -1 in y below.
    sky.GetTransform().SetRotation(Quaternion::Euler(90, 0, 0));
    sky.haze = {0.1f, 0.2f, 0.3f, 1};
    constexpr int count = Picture::MostLamps + 3;
    // The farthest lamp is made first and the nearest last, so the expected order can't come from
    // the order of creation. Three more lamps than fit force a choice.
    for (int i = count; i-- > 0;)
        SceneObject::Create("Lamp").AddComponent<Lamp>().GetTransform().SetPosition({0, 3, 10.0f + 5.0f * i});
    picture.Clear();
    camera.Draw(picture, 1.5f);
    EXPECT_EQ(picture.background, sky.haze);
    EXPECT_NEAR(picture.light.direction.y, -1, 1e-5f);
    ASSERT_EQ(picture.lamps.size(), Picture::MostLamps);
    const auto brightness = [](const Picture::Lamp& lamp) {
        return lamp.color.r;
    };
    // The nearest lamp keeps its full color, while the last one chosen is dimmed.
    EXPECT_EQ(picture.lamps.front().color, Color::White());
    EXPECT_LT(picture.lamps.back().color.r, 1) << "the last one would appear at once";
    EXPECT_TRUE(std::ranges::is_sorted(picture.lamps, std::greater(), brightness));
}

TEST(LightingTest, ShadowsStandStillWhileTheCameraMovesALittle) {
    TestWorld world;
    auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    camera.GetTransform().SetRotation(Quaternion::Euler(45, 0, 0));
    const auto pixelOf = [&](float x) {
        camera.GetTransform().SetPosition({x, 10, -10});
        Picture picture;
        camera.Draw(picture, 1.5f);
        // Element 12 is the shift in x, in a range from -1 to 1 across the map, so half the map's
        // width in pixels turns it into pixels.
        return picture.shadowView.m[12] * Picture::ShadowPixels / 2;
    };
    const float before = pixelOf(0);
    for (const float x : {0.01f, 0.37f, 2.2f}) {
        // Shadow edges stay still if the map moves by whole pixels, so the difference must be
        // close to a whole number.
        const float moved = pixelOf(x) - before;
        EXPECT_NEAR(moved, std::round(moved), 0.02f) << x;
    }
}

} // namespace
