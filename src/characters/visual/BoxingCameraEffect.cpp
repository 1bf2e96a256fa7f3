/*
 * Every late update fits the camera's rectangle to the known shape nearest to the screen's, and
 * gives it the full screen back when disabled.
 */
#include "characters/visual/BoxingCameraEffect.h"

#include "engine/device/Device.h"
#include "engine/graphics/SceneView.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Game {

REFLECT(BoxingCameraEffect, Engine::Component, FIELD(_targetCamera))

namespace {

constexpr std::array<float, 4> aspects = {21.0f / 9, 16.0f / 9, 16.0f / 10, 5.0f / 4};

// Truncation lets nearly equal shapes pass without bars: 1366 by 768 is 1.778 and gives 177, as 16
// by 9 does.
int Hundredths(float value) {
    return static_cast<int>(value * 100);
}

} // namespace

float BoxingCameraEffect::FindClosestAspectRatio(float width, float height) {
    return *std::ranges::min_element(aspects, {}, [&](float aspect) { return std::abs(aspect - width / height); });
}

void BoxingCameraEffect::OnDisable() {
    _targetCamera->rect = {0, 0, 1, 1};
}

Engine::Rect BoxingCameraEffect::PictureOnScreen() {
    const Engine::DeviceInfo& device = Engine::Device::Info();
    const auto screenWidth = static_cast<float>(device.screenWidth),
               screenHeight = static_cast<float>(device.screenHeight);
    const float aspect = screenWidth / screenHeight, target = FindClosestAspectRatio(screenWidth, screenHeight);
    if (Hundredths(aspect) == Hundredths(target))
        return {0, 0, 1, 1};
    // One of the two is 1. For 2000 by 1000 the target is 16 by 9: the width becomes 1.778 / 2 =
    // 0.889, the height stays 1, and 0.056 is left free on either side.
    const float width = std::min(1.0f, target / aspect), height = std::min(1.0f, aspect / target);
    return {(1 - width) / 2, (1 - height) / 2, width, height};
}

// A window may change its shape in the middle of a match.
void BoxingCameraEffect::LateUpdate() {
    _targetCamera->rect = PictureOnScreen();
}

} // namespace Game
