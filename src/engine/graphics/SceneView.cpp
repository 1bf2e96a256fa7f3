#include "engine/graphics/SceneView.h"

#include "engine/graphics/ParticleSystem.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"

#include <algorithm>

namespace Engine {

REFLECT(ShapeRenderer, Component, FIELD(shape), FIELD(color), FIELD(center), FIELD(size))
REFLECT(AreaRenderer, Component, FIELD(color), FIELD(color2), FIELD(offset), FIELD(wholeOffset))
REFLECT(Camera, Component, FIELD(fieldOfView), FIELD(nearPlane), FIELD(farPlane), FIELD(background))

void Camera::Draw(Picture& picture, float aspect) const {
    const Transform& eye = GetTransform();
    picture.view =
        Matrix4::Perspective(fieldOfView, aspect, nearPlane, farPlane) * Matrix4::View(eye.Position(), eye.Rotation());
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
        addDisc(area->color, 1, 0.04f);
        if (area->offset > 0)
            addDisc(area->color2, std::min(1.0f, area->offset / area->wholeOffset), 0.08f);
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
}

} // namespace Engine
