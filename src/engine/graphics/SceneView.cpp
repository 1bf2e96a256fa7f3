#include "engine/graphics/SceneView.h"

#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <cmath>

namespace Engine {

REFLECT(ShapeRenderer, Component, FIELD(shape), FIELD(color), FIELD(center), FIELD(size))
REFLECT(AreaRenderer, Component, FIELD(color), FIELD(color2), FIELD(offset), FIELD(wholeOffset))
REFLECT(Camera, Component, FIELD(fieldOfView), FIELD(orthographic), FIELD(orthographicSize), FIELD(nearPlane),
        FIELD(farPlane), FIELD(background))

void Camera::Draw(Picture& picture, float aspect) const {
    const Transform& eye = GetTransform();
    const Matrix4 lens = orthographic ? Matrix4::Orthographic(2 * orthographicSize, aspect, nearPlane, farPlane)
                                      : Matrix4::Perspective(fieldOfView, aspect, nearPlane, farPlane);
    picture.view = lens * Matrix4::View(eye.Position(), eye.Rotation());
    picture.eye = eye.Position();
    picture.background = background;
    for (const ShapeRenderer* renderer : Scenes::FindObjects<ShapeRenderer>()) {
        if (!renderer->IsEnabled())
            continue;
        const Transform& place = renderer->GetTransform();
        picture.solids.push_back({renderer->shape,
                                  Matrix4::Place(place.TransformPoint(renderer->center), place.Rotation(),
                                                 Vector3::Scale(place.LossyScale(), renderer->size)),
                                  renderer->color});
    }
    for (const AreaRenderer* area : Scenes::FindObjects<AreaRenderer>()) {
        if (!area->IsEnabled())
            continue;
        const Transform& place = area->GetTransform();
        const auto addDisc = [&](const Color& color, float width, float height) {
            picture.solids.push_back({Shape::Cylinder,
                                      Matrix4::Place(place.Position(), place.Rotation(),
                                                     Vector3::Scale(place.LossyScale(), {width, height, width})),
                                      color});
        };
        const float share = std::min(1.0f, area->offset / area->wholeOffset);
        if (share < 1)
            addDisc(area->color, 1, 0.04f);
        if (share > 0)
            addDisc(area->color2, share, 0.08f);
    }
    for (const ParticleSystem* system : Scenes::FindObjects<ParticleSystem>())
        system->ForEachParticle([&](const ParticleSystem::Particle& particle) {
            if (system->streakLength > 0) {
                picture.lines.push_back({particle.tail, particle.position, particle.color});
                return;
            }
            const Vector3 size = {particle.size, particle.size, particle.size};
            picture.solids.push_back({Shape::Box, Matrix4::Place(particle.position, {}, size), particle.color});
        });
    for (const LineRenderer* line : Scenes::FindObjects<LineRenderer>())
        for (std::size_t i = 1; i < line->points.size(); ++i) {
            Color color = line->color.Evaluate(static_cast<float>(i) / static_cast<float>(line->points.size()));
            color.a *= line->opacity;
            picture.lines.push_back({line->points[i - 1]->Position(), line->points[i]->Position(), color});
        }
    for (const TrailRenderer* trail : Scenes::FindObjects<TrailRenderer>())
        trail->ForEachPiece([&](const Vector3& from, const Vector3& to, const Color& color) {
            picture.lines.push_back({from, to, color});
        });
}

Vector2 Camera::WorldToViewportPoint(const Vector3& point, float aspect) const {
    const Vector3 seen = GetTransform().InverseTransformDirection(point - GetTransform().Position());
    const float depth = std::copysign(std::max(std::abs(seen.z), 1e-5f), seen.z);
    const float half = depth * std::tan(fieldOfView * Mathf::DegToRad / 2);
    return {0.5f + seen.x / (2 * half * aspect), 0.5f + seen.y / (2 * half)};
}

} // namespace Engine
