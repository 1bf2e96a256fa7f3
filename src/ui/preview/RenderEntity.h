#pragma once

#include "content/look/RenderDisplayData.h"
#include "content/weapons/WeaponLooks.h"
#include "engine/object/Ref.h"

#include <vector>

namespace Engine {
class SceneObject;
class Transform;
} // namespace Engine

namespace Game {

class HatGeometry;
class ModuleGeometry;
class WeaponGeometry;

namespace UI {

// A model that a preview shows. It is hidden until it is put on the layer that the capture camera sees, and its model
// goes with it.
class RenderEntity {
public:
    RenderEntity() = default;
    RenderEntity(const RenderEntity&) = delete;
    virtual ~RenderEntity() = default;

    // None where the model is missing.
    virtual Engine::Transform* VisualRootTransform() const = 0;
    // Some of its textures are still to come.
    virtual bool IsLoading() const = 0;
    virtual void SetLayer(int layer);

    void SetRoot(Engine::Transform& root);
    void SetActive(bool isActive);
    void UpdateActiveLayer(bool isActive);

protected:
    // Whatever changes layers with it, listed once.
    void CacheGeometry();

private:
    std::vector<Engine::Ref<Engine::SceneObject>> _cachedGeometry;
};

// A weapon with its skin and modules, or an ability.
class RenderWeapon final : public RenderEntity {
public:
    using Description = RenderWeaponDisplayData;

    // What a hero carries besides looks as in a battle, unless its record wants otherwise.
    RenderWeapon(Engine::Transform& root, const Description& displayData, bool isCarriedAbility = false);
    ~RenderWeapon() override;

    const Description& DisplayData() const { return _displayData; }
    const WeaponGeometryData* GeometryData() const { return _geometryData; }
    WeaponGeometry* Geometry() const { return _geometry.Get(); }
    Engine::Transform* VisualRootTransform() const override;
    bool IsLoading() const override;

private:
    void ApplySkin(const WeaponSkinData* skin);

    Description _displayData;
    const WeaponGeometryData* _geometryData = nullptr;
    Engine::Ref<WeaponGeometry> _geometry; // of the pool
};

class RenderHat final : public RenderEntity {
public:
    using Description = RenderHatDisplayData;

    RenderHat(Engine::Transform& root, const Description& displayData);
    ~RenderHat() override;

    const Description& DisplayData() const { return _displayData; }
    Engine::Transform* VisualRootTransform() const override;
    bool IsLoading() const override;

private:
    Description _displayData;
    Engine::Ref<HatGeometry> _geometry;
};

class RenderModule final : public RenderEntity {
public:
    using Description = RenderModuleDisplayData;

    RenderModule(Engine::Transform& root, const Description& displayData);
    ~RenderModule() override;

    const Description& DisplayData() const { return _displayData; }
    Engine::Transform* VisualRootTransform() const override;
    bool IsLoading() const override { return false; }

private:
    Description _displayData;
    Engine::Ref<ModuleGeometry> _geometry; // of the pool
};

} // namespace UI
} // namespace Game
