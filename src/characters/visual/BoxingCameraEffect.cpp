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

float Aspect() {
    const Engine::DeviceInfo& device = Engine::Device::Info();
    return static_cast<float>(device.screenWidth) / static_cast<float>(device.screenHeight);
}

int Hundredths(float value) {
    return static_cast<int>(value * 100);
}

} // namespace

float BoxingCameraEffect::FindClosestAspectRatio(float width, float height) {
    return *std::ranges::min_element(aspects, {}, [&](float aspect) { return std::abs(aspect - width / height); });
}

void BoxingCameraEffect::Start() {
    const Engine::DeviceInfo& device = Engine::Device::Info();
    _targetAspectRatio =
        FindClosestAspectRatio(static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight));
}

void BoxingCameraEffect::OnDisable() {
    _targetCamera->rect = {0, 0, 1, 1};
}

void BoxingCameraEffect::LateUpdate() {
    const float aspect = Aspect();
    const float width = std::min(1.0f, _targetAspectRatio / aspect), height = std::min(1.0f, aspect / _targetAspectRatio);
    if (Hundredths(aspect) == Hundredths(_targetAspectRatio))
        _targetCamera->rect = {0, 0, 1, 1};
    else
        _targetCamera->rect = {(1 - width) / 2, (1 - height) / 2, width, height};
}

} // namespace Game
