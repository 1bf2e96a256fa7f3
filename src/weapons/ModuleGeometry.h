#pragma once

#include "content/weapons/WeaponData.h"
#include "core/effects/ModelVisuals.h"
#include "core/frame/FastBehaviour.h"
#include "core/pools/ObjectsPool.h"
#include "engine/math/Vector.h"

namespace Engine {
class Texture;
}

namespace Game {

// The visible model of a weapon's module. It wears what the weapon's model wears.
class ModuleGeometry : public Utils::FastBehaviour, public IPoolable {
    REFLECTED(ModuleGeometry)

public:
    // What to mount, and where on the weapon.
    struct MountData {
        ModuleGeometry* _template = nullptr;
        WeaponModuleSlotId _slotId = WeaponModuleSlotId::Muzzle;
        Engine::Vector3 _position;
        Engine::Vector3 _eulerAngles;
        bool _applyWeaponMainTexture = false;
        bool _applyWeaponSkinTexture = false;
    };

    void Mount(const MountData& mountData);
    // The named properties keep the values that are shown now.
    void ApplyMaterial(Engine::Material* material, std::span<const std::string_view> keptProperties);
    void ApplyTexture(std::string_view property, Engine::Texture* texture);
    // Also inactive ones.
    const std::vector<Engine::Renderer*>& Renderers() { return _visuals.Renderers(*this); }

    void ProcessRetrieveFromPool() override { _visuals.CacheDefaults(*this); }
    void ProcessReleaseToPool() override { _visuals.RestoreDefaults(*this); }

    MountData CurrentMountData;

private:
    ModelVisuals _visuals;
};

} // namespace Game
