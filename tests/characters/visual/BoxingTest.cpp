/*
 * Sets one screen size after another on the device, updates the effect found on or above the
 * battle camera, and checks which part of the screen that camera then fills.
 */
#include "battle/PlayedByHand.h"
#include "characters/visual/BoxingCameraEffect.h"
#include "characters/visual/GameCamera.h"
#include "engine/device/Device.h"
#include "engine/graphics/SceneView.h"

#include <gtest/gtest.h>

using namespace Game;

TEST(BoxingTest, TheBattleIsSeenInTheNearestShape) {
    PlayedByHand player{"Yard"};
    const Engine::Camera& camera = *player.screen->GameCamera()->Camera();
    auto& effect = *camera.GetSceneObject().GetComponentInParent<BoxingCameraEffect>();
    struct Case {
        int width, height;
        Engine::Rect area;
    };
    // 2400 by 1080 is 2.222 wide and nearest to 21:9 (2.333), so 2.222 / 2.333 = 0.9524 of the
    // height is filled. 2000 by 1000 is nearer to 16:9 (1.778), so 1.778 / 2 = 0.8889 of the width
    // is filled, with 0.0556 left free at either side.
    for (const Case& screen : {Case{1920, 1080, {0, 0, 1, 1}}, Case{2400, 1080, {0, 0.0238f, 1, 0.9524f}},
                               Case{2000, 1000, {0.0556f, 0, 0.8889f, 1}}, Case{1280, 1024, {0, 0, 1, 1}}}) {
        SCOPED_TRACE(screen.width);
        Engine::Device::Info().screenWidth = screen.width;
        Engine::Device::Info().screenHeight = screen.height;
        effect.LateUpdate();
        EXPECT_NEAR(camera.rect.x, screen.area.x, 0.001f);
        EXPECT_NEAR(camera.rect.y, screen.area.y, 0.001f);
        EXPECT_NEAR(camera.rect.width, screen.area.width, 0.001f);
        EXPECT_NEAR(camera.rect.height, screen.area.height, 0.001f);
    }
}
