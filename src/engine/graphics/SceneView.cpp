#include "engine/graphics/SceneView.h"

#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"

namespace Engine {

REFLECT(ShapeRenderer, Component, FIELD(shape), FIELD(color), FIELD(center), FIELD(size))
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

} // namespace Engine
