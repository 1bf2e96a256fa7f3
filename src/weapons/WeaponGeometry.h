#pragma once

#include "config/ids/Ids.h"
#include "core/assets/AsynchronousTextureLoader.h"
#include "core/effects/ModelVisuals.h"
#include "core/frame/FastBehaviour.h"
#include "core/pools/ObjectsPool.h"
#include "core/util/TransformRecords.h"
#include "engine/animation/Animator.h"
#include "weapons/ModuleGeometry.h"

#include <vector>

namespace Game {

class AbstractWeapon;
class WeaponGeometryData;

// The visible model of a weapon: where its muzzle is, which parts show, and the skin it wears.
class WeaponGeometry : public Utils::FastBehaviour, public IPoolable {
    REFLECTED(WeaponGeometry)

public:
    enum class VisualType : std::uint8_t { None = 0, Default = 1, Unfolded = 2 };

    // What is shown in one state.
    struct VisualSettings {
        REFLECTED_RECORD(VisualSettings)
        VisualType _type = VisualType::None;
        std::vector<Engine::SceneObject*> _targetObjects;
    };

    // How the model sits on its character.
    struct CharacterMountOptions {
        REFLECTED_RECORD(CharacterMountOptions)
        struct AbilityDependency {
            REFLECTED_RECORD(AbilityDependency)
            Data::AbilityId _abilityId;
            Utils::TransformOffset _offset;
        };

        // The one that moves it farthest counts.
        Utils::TransformOffset GetMountTransformOffset(bool hasBag,
                                                       const std::vector<Data::AbilityId>& equippedAbilities) const;
        // Authoring check.
        bool ValidateAbilityDependencies(std::string& message) const;

        Utils::TransformOffset _bagOffset;
        Utils::TransformOffset _fxOffset;
        std::vector<AbilityDependency> _abilityDependencies;
    };

    virtual void Init(AbstractWeapon& weapon);
    // Lets the model be seen elsewhere than its weapon is for the rules, and the muzzle's flash with it.
    void Place(AbstractWeapon& weapon, const Engine::Vector3& position, const Engine::Quaternion& rotation);
    const Engine::Vector3& MuzzlePosition() const { return muzzleFlashPosition; }
    // Where a hand holds on to the model.
    Engine::Animator::Reach HandPlace(Engine::AvatarIKGoal hand) const;
    // Does nothing when the model has no such state.
    void SwitchVisual(VisualType target);
    VisualType VisualState() const { return _visualState; }
    const CharacterMountOptions& MountOptions() const { return _mountOptions; }
    // Also inactive ones.
    const std::vector<Engine::Renderer*>& Renderers() { return _visuals.Renderers(*this); }

    void LoadTextures();
    bool LoadingInProgress() const;
    // The material is optional; without it the textures go into the present one.
    void ApplySkin(const Engine::AssetReference& texture, Engine::Material* material,
                   const std::vector<Addressables::AddressableShaderFieldData>& additionalTextures);
    // Adds the objects that wear the skin.
    void GrabSkinRelatedSceneObjects(std::vector<Engine::SceneObject*>& list) const;
    // One for each slot, in place of those that are there.
    void InstallModules(const std::vector<ModuleGeometry::MountData>& modules);
    // Those that the weapon carries, and the record's own ones in slots that stay free.
    void MountModules(const WeaponGeometryData& record, const std::vector<Data::ModuleId>& modules, bool hasSkin);
    void RemoveInstalledModules();
    void RestoreDefaultVisuals();

    void ProcessRetrieveFromPool() override;
    void ProcessReleaseToPool() override;
    void Awake() override;
    void OnDestroy() override;

    // Each time when nothing is left to load.
    Engine::Event<> OnTexturesLoaded;

private:
    using TextureLoader = Addressables::AsynchronousTextureLoader;

    TextureLoader* GetLoader(Addressables::ShaderFieldName field) const;
    void DeriveLoader(Addressables::ShaderFieldName field);
    void ApplyModuleTextures();
    void OnTextureLoaded(std::string_view field, ResourceLoadingResult result, Engine::Texture* texture,
                         const TextureLoader::Renderers& renderers);
    void TryDispatchTexturesLoadedEvent();

    bool _isAbility = false; // then it takes no skins
    CharacterMountOptions _mountOptions;
    VisualType _visualState = VisualType::Default;
    std::vector<VisualSettings> _visualSettings;
    std::vector<Engine::Renderer*> _customSkinRenderers; // none: the whole model wears the skin
    Engine::Vector3 muzzleFlashPosition;
    // The middles of the fists. A thumb points along z, and fingers that were stretched would along -y.
    Utils::TransformOffset _leftHand{{0, -0.03f, 0.36f}, {0, 0, 90}};
    Utils::TransformOffset _rightHand{{0, -0.09f, -0.01f}, {-72, 0, 0}};
    std::vector<Addressables::TextureTarget> _textureLoaders;

    std::vector<std::unique_ptr<TextureLoader>> _loaders; // the first one of a property counts
    bool _isDefaultTexturesLoadingStarted = false;
    bool _isSkinApplicationInProcess = false;
    Engine::Material* _skinMaterial = nullptr;
    std::vector<ModuleGeometry*> _mountedModules;
    ModelVisuals _visuals;
};

} // namespace Game
