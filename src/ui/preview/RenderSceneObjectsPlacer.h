#pragma once

#include "content/look/UsageContext.h"
#include "engine/scene/Component.h"

#include <span>

namespace Game::UI {

class RenderEntity;

// Puts the models of a preview scene where they belong: each root by the table, if there is one.
class RenderSceneObjectsPlacer : public Engine::Component {
    REFLECTED(RenderSceneObjectsPlacer)

public:
    void PlaceObjects(std::span<Engine::Transform* const> objectRoots, std::span<RenderEntity* const> displayingObjects,
                      UsageContext usageContext);

protected:
    // What comes on top of that.
    virtual void PlaceRoots(std::span<Engine::Transform* const> objectRoots) {}
    virtual void PlaceEntity(const RenderEntity& entity, Engine::Transform& visualRoot, UsageContext usageContext) {}

private:
    std::vector<TransformSettings> _renderEntitiesTransformSettings; // one for each root, or none
};

// Around the middle, facing outwards.
class RenderSceneCircularCharactersPlacer : public RenderSceneObjectsPlacer {
    REFLECTED(RenderSceneCircularCharactersPlacer)

protected:
    void PlaceRoots(std::span<Engine::Transform* const> objectRoots) override;

private:
    float _circleRadius = 1;
};

// The hips of each hero stand over his place, however he moves.
class RenderSceneKitBundleCharactersPlacer : public RenderSceneObjectsPlacer {
    REFLECTED(RenderSceneKitBundleCharactersPlacer)

protected:
    void PlaceEntity(const RenderEntity& entity, Engine::Transform& visualRoot, UsageContext usageContext) override;
};

// As the hero's description says.
class RenderSceneTauntsCharactersPlacer : public RenderSceneObjectsPlacer {
    REFLECTED(RenderSceneTauntsCharactersPlacer)

protected:
    void PlaceEntity(const RenderEntity& entity, Engine::Transform& visualRoot, UsageContext usageContext) override;
};

// As the model's record says.
class RenderSceneStaticWeaponsPlacer : public RenderSceneObjectsPlacer {
    REFLECTED(RenderSceneStaticWeaponsPlacer)

protected:
    void PlaceEntity(const RenderEntity& entity, Engine::Transform& visualRoot, UsageContext usageContext) override;
};

class RenderSceneStaticHatsPlacer : public RenderSceneObjectsPlacer {
    REFLECTED(RenderSceneStaticHatsPlacer)

protected:
    void PlaceEntity(const RenderEntity& entity, Engine::Transform& visualRoot, UsageContext usageContext) override;
};

class RenderSceneStaticModulesPlacer : public RenderSceneObjectsPlacer {
    REFLECTED(RenderSceneStaticModulesPlacer)

protected:
    void PlaceEntity(const RenderEntity& entity, Engine::Transform& visualRoot, UsageContext usageContext) override;
};

} // namespace Game::UI
