/*
 * Draws helpers for whoever builds levels, as coloured lines that each Draw adds to the picture:
 * boxes, a test of a cone, and a chain through child objects. Boxes and spheres are put together
 * from lines by two shared functions. Apart from the drawing, it keeps the settings of the debug
 * safe area and registers a component that holds a factor for ways.
 */
#include "devtools/gizmos/Gizmos.h"

#include "characters/geometry/Box.h"
#include "characters/geometry/EllipticCone.h"
#include "core/settings/Switches.h"
#include "core/util/PrefsUtils.h"
#include "engine/base/Log.h"
#include "engine/graphics/Picture.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"

#include <cmath>

namespace Utils {

using namespace Engine;

REFLECT(BoxGizmos, Renderer)
REFLECT(EllipticConeTest, Renderer, FIELD(_cone, MayBeMissing), FIELD(_gizmosRadius), FIELD(_pointsCount),
        FIELD(_pointRadius), FIELD(_seed), FIELD(_useXDistribution))
REFLECT(GizmosLineDrawer, Renderer)
REFLECT(DebugSafeAreaHelper, Component)

namespace {

constexpr Color inside{0, 1, 0, 1}, outside{1, 0, 0, 1}, sample{0, 0, 1, 1};

void DrawWireCube(Picture& picture, const Vector3& center, const Vector3& size, const Color& color) {
    // The three bits of the number choose the side on x, y and z: 5 is 101 in binary, so +x, -y,
    // +z. Size is the whole length of an edge, hence the halves.
    const auto corner = [&](int i) {
        return center + Vector3::Scale(size, {i & 1 ? 0.5f : -0.5f, i & 2 ? 0.5f : -0.5f, i & 4 ? 0.5f : -0.5f});
    };
    // An edge joins two corners that differ in one bit. Starting only where that bit is 0 draws
    // each of the 12 edges once: from corner 5 only the one to 7 remains.
    for (int from = 0; from < 8; ++from)
        for (const int axis : {1, 2, 4})
            if (!(from & axis))
                picture.lines.push_back({corner(from), corner(from | axis), color});
}

// One circle around each axis.
void DrawWireSphere(Picture& picture, const Vector3& center, float radius, const Color& color) {
    constexpr int pieces = 24;
    const auto along = [&](int i) {
        const float angle = 2 * Mathf::Pi * static_cast<float>(i) / pieces;
        return Vector2{std::cos(angle), std::sin(angle)} * radius;
    };
    // Pieces of 15 degrees. The last one ends at the full turn, where the first began, so the
    // circles close; a sphere costs 72 lines.
    for (int i = 0; i < pieces; ++i) {
        const Vector2 a = along(i), b = along(i + 1);
        picture.lines.push_back({center + Vector3{0, a.x, a.y}, center + Vector3{0, b.x, b.y}, color});
        picture.lines.push_back({center + Vector3{a.x, 0, a.y}, center + Vector3{b.x, 0, b.y}, color});
        picture.lines.push_back({center + Vector3{a.x, a.y, 0}, center + Vector3{b.x, b.y, 0}, color});
    }
}

} // namespace

void BoxGizmos::Draw(Picture& picture) const {
    for (const Box* box : Scenes::FindObjects<Box>())
        if (const auto color = box->GizmosColor())
            DrawWireCube(picture, box->WorldPosition(), box->Size(), *color);
}

void EllipticConeTest::Draw(Picture& picture) const {
    if (!_cone)
        return;
    const Vector3 position = WorldPosition();
    DrawWireSphere(picture, position, _gizmosRadius, _cone->IsInside(position) ? inside : outside);
    // Begins anew from the seed in each Draw, so the points stand still from frame to frame
    // instead of flickering.
    Random random(static_cast<std::uint64_t>(_seed));
    for (int i = 1; i <= _pointsCount; ++i) {
        // Spreads the points evenly and leaves out both ends: 10 points get 1/11 to 10/11, never 0
        // or 1. The added 1 also keeps the divisor above zero for a single point.
        const float across = static_cast<float>(i) / static_cast<float>(_pointsCount + 1);
        const Vector3 point = _cone->GetRandomDirection(1, 1, 1, _useXDistribution, across, random);
        DrawWireSphere(picture, point, _pointRadius, sample);
    }
}

std::vector<const Transform*> GizmosLineDrawer::ToDraw() const {
    const auto& children = GetTransform().Children();
    return {children.begin(), children.end()};
}

void GizmosLineDrawer::Draw(Picture& picture) const {
    const std::vector<const Transform*> chain = ToDraw();
    // Starts at the second child, as each line reaches back to the one before. Four children give
    // three lines, one or none gives nothing.
    for (std::size_t i = 1; i < chain.size(); ++i)
        picture.lines.push_back({chain[i - 1]->Position(), chain[i]->Position(), Color::White()});
}

float DebugSafeAreaHelper::XOffset() {
    return PrefsUtils::GetFloat(X_OFFSET_PREFS_KEY);
}

void DebugSafeAreaHelper::SetSettings(float xOffset, bool enableDebugSafeAreaSetting) {
    Log::Warning("x Offset updates only when you restart the game");
    // Offset and switch are kept apart: the offset goes to the preferences, where XOffset reads
    // it, the switch to Switches.
    PrefsUtils::SetFloat(X_OFFSET_PREFS_KEY, xOffset);
    Game::Switches::DebugSafeArea.Set(enableDebugSafeAreaSetting);
}

} // namespace Utils

REFLECT(EdgeWeightMulArea, Engine::Component, FIELD(weightMul))
