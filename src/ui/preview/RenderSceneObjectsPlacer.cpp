/*
 * Places the models of a preview in layers: PlaceObjects first sets the roots from the table, then
 * lets PlaceRoots rearrange them, and last lets PlaceEntity adjust each model's visual root below
 * its own root. The subclasses override one of these two steps and take their values from a
 * circle, the model's pose or its data record. Entities of another type, or without the data
 * needed, stay as they are.
 */
#include "ui/preview/RenderSceneObjectsPlacer.h"

#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HatData.h"
#include "content/weapons/ModuleData.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "ui/preview/RenderCharacter.h"
#include "ui/preview/RenderEntity.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

using Engine::Quaternion;
using Engine::Transform;

REFLECT(RenderSceneObjectsPlacer, Engine::Component, FIELD(_renderEntitiesTransformSettings))
REFLECT(RenderSceneCircularCharactersPlacer, RenderSceneObjectsPlacer, FIELD(_circleRadius))
REFLECT(RenderSceneKitBundleCharactersPlacer, RenderSceneObjectsPlacer)
REFLECT(RenderSceneTauntsCharactersPlacer, RenderSceneObjectsPlacer)
REFLECT(RenderSceneStaticWeaponsPlacer, RenderSceneObjectsPlacer)
REFLECT(RenderSceneStaticHatsPlacer, RenderSceneObjectsPlacer)
REFLECT(RenderSceneStaticModulesPlacer, RenderSceneObjectsPlacer)

namespace {

// Sets position, rotation and scale together, all relative to the parent, so nothing of an earlier
// placement remains.
void Place(Transform& transform, const TransformSettings& settings) {
    transform.SetLocalPosition(settings.position);
    transform.SetLocalRotation(Quaternion::Euler(settings.eulerAngles));
    transform.SetLocalScale(settings.scale);
}

} // namespace

void RenderSceneObjectsPlacer::PlaceObjects(std::span<Transform* const> objectRoots,
                                            std::span<RenderEntity* const> displayingObjects,
                                            UsageContext usageContext) {
    const auto& settings = _renderEntitiesTransformSettings;
    // A table that is too short is not used in part: no root is set from it, an error is logged,
    // and the later steps still run. An empty table is a valid choice and leaves the roots alone.
    if (settings.size() >= objectRoots.size()) // some places may stay free
        for (std::size_t i = 0; i < objectRoots.size(); ++i)
            Place(*objectRoots[i], settings[i]);
    else if (!settings.empty())
        Engine::Log::Error("Render entities placememnt failed: object roots ({0}) and configures transform settings "
                           "({1}) sizes doesn't match",
                           objectRoots.size(), settings.size());
    // Comes after the table so that a subclass has the last word; the circle replaces position and
    // rotation but keeps the table's scale.
    PlaceRoots(objectRoots);
    for (const RenderEntity* entity : displayingObjects)
        if (Transform* visualRoot = entity->VisualRootTransform())
            PlaceEntity(*entity, *visualRoot, usageContext);
}

void RenderSceneCircularCharactersPlacer::PlaceRoots(std::span<Transform* const> objectRoots) {
    // Guards the division by the number of roots below.
    if (objectRoots.empty())
        return;
    // Whole degrees only: 7 roots get a step of 51, which leaves the last gap 3 degrees wider than
    // the others.
    const int step = 360 / static_cast<int>(objectRoots.size());
    for (std::size_t i = 0; i < objectRoots.size(); ++i) {
        // Four roots get -180, -90, 0 and 90. Adding 90 for the position puts them at -z, +x, +z
        // and -x, and the negated angle turns them by 180, 90, 0 and -90 to face outwards. The
        // index is cast to int because the result can be negative.
        const auto angle = static_cast<float>(step * static_cast<int>(i) - 180);
        const float place = (angle + 90) * Engine::Mathf::DegToRad;
        objectRoots[i]->SetLocalPosition({std::cos(place) * _circleRadius, 0, std::sin(place) * _circleRadius});
        objectRoots[i]->SetLocalRotation(Quaternion::Euler({0, -angle, 0}));
    }
}

void RenderSceneKitBundleCharactersPlacer::PlaceEntity(const RenderEntity&, Transform& visualRoot, UsageContext) {
    const Transform* hips = RenderCharacter::FindNode(visualRoot, "Hips");
    if (!hips)
        return;
    // The way from the hips back to the visual root. If the hips are 0.3 ahead along z, the root
    // goes to z = -0.3, which brings them over the parent's origin; height is kept. It is measured
    // in world space but set as a local position, so it relies on parents without rotation or
    // scaling. It holds for the pose at the time of the call.
    const Engine::Vector3 way = visualRoot.Position() - hips->Position();
    visualRoot.SetLocalPosition({way.x, visualRoot.LocalPosition().y, way.z});
}

void RenderSceneTauntsCharactersPlacer::PlaceEntity(const RenderEntity& entity, Transform& visualRoot,
                                                    UsageContext usageContext) {
    const auto* character = dynamic_cast<const RenderCharacter*>(&entity);
    if (!character || !character->DisplayData().hasOptionalTransformSettings)
        return;
    const auto* settings =
        UsageContextTransformSettings::Find(character->DisplayData().optionalTransformSettings, usageContext);
    // A hero who has such settings, but none for this usage, gets the default placement. One
    // without them has already returned above and keeps his present one.
    Place(visualRoot, settings ? *settings : TransformSettings::Default());
}

void RenderSceneStaticWeaponsPlacer::PlaceEntity(const RenderEntity& entity, Transform& visualRoot,
                                                 UsageContext usageContext) {
    const auto* weapon = dynamic_cast<const RenderWeapon*>(&entity);
    if (!weapon || !weapon->GeometryData())
        return;
    Place(visualRoot, weapon->GeometryData()->GetRenderTransformSettings(usageContext));
}

void RenderSceneStaticHatsPlacer::PlaceEntity(const RenderEntity& entity, Transform& visualRoot,
                                              UsageContext usageContext) {
    const auto* hat = dynamic_cast<const RenderHat*>(&entity);
    // Both a model that isn't a hat and an id without a record end up as null here, and the
    // placement is left alone.
    if (const HatData* record = hat ? HatIdExtensions::GetData(hat->DisplayData().id) : nullptr)
        Place(visualRoot, record->GetRenderTransformSettings(usageContext));
}

void RenderSceneStaticModulesPlacer::PlaceEntity(const RenderEntity& entity, Transform& visualRoot,
                                                 UsageContext usageContext) {
    const auto* module = dynamic_cast<const RenderModule*>(&entity);
    const ModuleData* record = module ? ModuleIdExtensions::GetData(module->DisplayData().id) : nullptr;
    // The settings sit one level deeper than for hats, in the record's display data, which may be
    // absent.
    if (record && record->displayData)
        Place(visualRoot, record->displayData->GetRenderTransformSettings(usageContext));
}

} // namespace Game::UI
