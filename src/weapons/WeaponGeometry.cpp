/*
 * Dresses a weapon's model with textures, a skin and modules, and takes them off again when the
 * model returns to its pool. Awake makes a loader for each texture target and starts the loading;
 * each finished texture comes back through OnTextureLoaded, and once nothing is under way the
 * mounted modules get the textures and OnTexturesLoaded is raised. A skin and modules can come in
 * either order, as both paths end in ApplyModuleTextures. Defaults are cached before a change, and
 * RestoreDefaultVisuals relies on that. Apart from this, the muzzle and the hands are placed and
 * the shown parts switched.
 */
#include "weapons/WeaponGeometry.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/visual/HandReach.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponLooks.h"
#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>

namespace Game {

using Addressables::ShaderFieldName;
using Utils::TransformOffset;

REFLECT(WeaponGeometry::VisualSettings, Engine::NoBase, FIELD(_type), FIELD(_targetObjects))
REFLECT(WeaponGeometry::CharacterMountOptions::AbilityDependency, Engine::NoBase, FIELD(_abilityId), FIELD(_offset))
REFLECT(WeaponGeometry::CharacterMountOptions, Engine::NoBase, FIELD(_bagOffset), FIELD(_fxOffset),
        FIELD(_abilityDependencies))
REFLECT(WeaponGeometry, Utils::FastBehaviour, FIELD(_isAbility), FIELD(_mountOptions), FIELD(_visualState),
        FIELD(_visualSettings), FIELD(_customSkinRenderers), FIELD(muzzleFlashPosition), FIELD(_leftHand),
        FIELD(_rightHand), FIELD(_textureLoaders))

namespace {

// What stays of the old look when a skin's material comes.
constexpr std::string_view keptProperties[] = {"_Color", "_MainTex", "_SkinTex", "_SkinAnimTex"};

void SetShown(const WeaponGeometry::VisualSettings& settings, bool isShown) {
    for (Engine::SceneObject* object : settings._targetObjects)
        object->SetActive(isShown);
}

const Data::ContentCheck dependenciesCheck(+[](const WeaponGeometry::CharacterMountOptions& options,
                                               std::string& message) {
    return options.ValidateAbilityDependencies(message);
});

} // namespace

// Offsets replace one another and are not added up. With a bag offset 0.1 long and two equipped
// abilities whose offsets are 0.3 and 0.2 long, the first ability's wins whole, rotation included.
// On a tie the earlier one stays, and an offset that only rotates never wins, its length being 0.
TransformOffset WeaponGeometry::CharacterMountOptions::GetMountTransformOffset(
    bool hasBag, const std::vector<Data::AbilityId>& equippedAbilities) const {
    TransformOffset offset = hasBag ? _bagOffset : TransformOffset();
    for (const AbilityDependency& dependency : _abilityDependencies) {
        const bool isEquipped = dependency._abilityId.IsValidValue() &&
                                std::find(equippedAbilities.begin(), equippedAbilities.end(), dependency._abilityId) !=
                                    equippedAbilities.end();
        if (isEquipped && dependency._offset.position.SqrMagnitude() > offset.position.SqrMagnitude())
            offset = dependency._offset;
    }
    return offset;
}

// The message is written before each count, so on failure it names the id that failed; after
// success it holds a leftover and means nothing. The count includes the entry itself, hence 1: of
// the ids 3, 5, 3 the first already counts 2 and ends the search. An empty list passes.
bool WeaponGeometry::CharacterMountOptions::ValidateAbilityDependencies(std::string& message) const {
    return std::ranges::all_of(_abilityDependencies, [&](const AbilityDependency& dependency) {
        message = Engine::Format("Ability with {0} id has duplicates", dependency._abilityId.Value());
        return std::ranges::count(_abilityDependencies, dependency._abilityId, &AbilityDependency::_abilityId) == 1;
    });
}

void WeaponGeometry::Awake() {
    _visuals.CacheDefaults(*this);
    for (const Addressables::TextureTarget& target : _textureLoaders)
        _loaders.push_back(target.MakeLoader());
    DeriveLoader(ShaderFieldName::_SkinTex);
    DeriveLoader(ShaderFieldName::_SkinAnimTex);
    LoadTextures();
}

void WeaponGeometry::OnDestroy() {
    OnTexturesLoaded.Clear();
    for (const auto& loader : _loaders)
        loader->Cleanup();
    RemoveInstalledModules();
}

// The loaders live on from Awake, so a model out of the pool only has to start them again.
void WeaponGeometry::ProcessRetrieveFromPool() {
    _visuals.CacheDefaults(*this);
    LoadTextures();
}

void WeaponGeometry::ProcessReleaseToPool() {
    SwitchVisual(VisualType::Default);
    RestoreDefaultVisuals();
}

// Null when the model has no loader for the field. The pointer outlives growth of _loaders, since
// the vector moves only the unique_ptrs.
WeaponGeometry::TextureLoader* WeaponGeometry::GetLoader(ShaderFieldName field) const {
    const auto found = std::find_if(_loaders.begin(), _loaders.end(),
                                    [field](const auto& loader) { return loader->ShaderFieldName() == field; });
    return found == _loaders.end() ? nullptr : found->get();
}

// A model without a place for skins of its own wears them where its main texture is.
void WeaponGeometry::DeriveLoader(ShaderFieldName field) {
    const TextureLoader* main = GetLoader(ShaderFieldName::_MainTex);
    if (main && !GetLoader(field))
        _loaders.push_back(std::make_unique<TextureLoader>(field, *main));
}

// The model is taken to sit at its weapon's origin here, so only the scale counts: a muzzle at z
// 0.5 on a model scaled by 2 goes to z 1. Place repeats this with position and rotation.
void WeaponGeometry::Init(AbstractWeapon& weapon) {
    if (!Vexnet::NetworkEnviroment::IsServer())
        weapon.PlaceMuzzle(muzzleFlashPosition * GetTransform().LocalScale().z, {});
}

void WeaponGeometry::Place(AbstractWeapon& weapon, const Engine::Vector3& position,
                           const Engine::Quaternion& rotation) {
    Engine::Transform& transform = GetTransform();
    if (transform.LocalPosition() == position && transform.LocalRotation() == rotation)
        return;
    transform.SetLocalPosition(position);
    transform.SetLocalRotation(rotation);
    weapon.PlaceMuzzle(position + rotation * muzzleFlashPosition * transform.LocalScale().z, rotation);
}

Engine::Animator::Reach WeaponGeometry::HandPlace(Engine::AvatarIKGoal hand) const {
    const TransformOffset& place = hand == Engine::AvatarIKGoal::LeftHand ? _leftHand : _rightHand;
    const Engine::Quaternion rotation = GetTransform().Rotation() * Engine::Quaternion::Euler(place.rotation);
    return CloseHand(GetTransform().TransformPoint(place.position), rotation);
}

void WeaponGeometry::SwitchVisual(VisualType target) {
    if (target == _visualState)
        return;
    const auto last = [&](VisualType type) {
        return std::find_if(_visualSettings.rbegin(), _visualSettings.rend(),
                            [type](const VisualSettings& settings) { return settings._type == type; });
    };
    // Hiding comes before showing, so an object that belongs to both states ends up shown.
    if (const auto old = last(_visualState); old != _visualSettings.rend())
        SetShown(*old, false);
    if (const auto next = last(target); next != _visualSettings.rend()) {
        SetShown(*next, true);
        _visualState = target;
    }
}

void WeaponGeometry::LoadTextures() {
    for (const auto& loader : _loaders) {
        // Removed before it is added, so a model that loads again after each stay in the pool
        // still listens once.
        loader->OnTextureLoadingFinished.Remove(this, &WeaponGeometry::OnTextureLoaded);
        loader->OnTextureLoadingFinished.Add(this, &WeaponGeometry::OnTextureLoaded);
        loader->Load(this);
    }
    // Set only after the loop: a loader that finishes within Load may call back at once, and while
    // the flag is down that can't raise the event before the others have started. The call below
    // then covers the case that nothing is left to wait for, or that there are no loaders at all.
    _isDefaultTexturesLoadingStarted = true;
    TryDispatchTexturesLoadedEvent();
}

void WeaponGeometry::OnTextureLoaded(std::string_view, ResourceLoadingResult, Engine::Texture*,
                                     const TextureLoader::Renderers&) {
    TryDispatchTexturesLoadedEvent();
}

bool WeaponGeometry::LoadingInProgress() const {
    return !_isDefaultTexturesLoadingStarted || _isSkinApplicationInProcess ||
           std::any_of(_loaders.begin(), _loaders.end(), [](const auto& loader) { return loader->IsTextureLoading(); });
}

void WeaponGeometry::TryDispatchTexturesLoadedEvent() {
    if (LoadingInProgress())
        return;
    ApplyModuleTextures();
    OnTexturesLoaded.Raise();
}

void WeaponGeometry::ApplySkin(const Engine::AssetReference& texture, Engine::Material* material,
                               const std::vector<Addressables::AddressableShaderFieldData>& additionalTextures) {
    if (!texture.RuntimeKeyIsValid())
        return;
    if (_isAbility) {
        Engine::Log::Error("Abilities don't support skins");
        return;
    }
    _visuals.CacheDefaults(*this);
    // Holds the event back while several loads are started in a row; otherwise one that finishes
    // at once could announce a half-applied skin.
    _isSkinApplicationInProcess = true;
    if (TextureLoader* skin = GetLoader(ShaderFieldName::_SkinTex)) {
        if (material) {
            // Kept for the modules, which may be mounted later than the skin is applied.
            _skinMaterial = material;
            for (const auto& renderer : skin->TargetRenderers())
                if (renderer)
                    RendererExtension::ReplaceMaterial(*renderer, *material, keptProperties);
        }
        skin->SetTextureReference(texture);
        skin->Load(this);
    }
    for (const Addressables::AddressableShaderFieldData& additional : additionalTextures) {
        TextureLoader* loader = GetLoader(additional.ShaderFieldName());
        if (!loader) {
            Engine::Log::Error("Failed to apply additional texture: no {0} key found in cached texture loaders",
                               additional.ShaderFieldStringName());
            continue;
        }
        loader->SetTextureReference(additional.TextureReference());
        loader->Load(this);
    }
    _isSkinApplicationInProcess = false;
    TryDispatchTexturesLoadedEvent();
}

void WeaponGeometry::GrabSkinRelatedSceneObjects(std::vector<Engine::SceneObject*>& list) const {
    for (const Engine::Renderer* renderer : _customSkinRenderers)
        list.push_back(&renderer->GetSceneObject());
    if (_customSkinRenderers.empty())
        list.push_back(&GetSceneObject());
}

void WeaponGeometry::InstallModules(const std::vector<ModuleGeometry::MountData>& modules) {
    // An empty list returns before the removal, so modules already mounted stay.
    if (modules.empty())
        return;
    if (_isAbility) {
        Engine::Log::Error("Abilities don't support modules installation");
        return;
    }
    _visuals.CacheDefaults(*this);
    // After this _mountedModules holds only what this call adds, so the slot test below compares
    // the new ones among themselves. Of two for one slot the first stays, and a slot whose module
    // the pool didn't give remains free.
    RemoveInstalledModules();
    for (const ModuleGeometry::MountData& mountData : modules) {
        const bool isTaken = std::ranges::any_of(_mountedModules, [&](const ModuleGeometry* module) {
            return module->CurrentMountData._slotId == mountData._slotId;
        });
        if (isTaken) {
            Engine::Log::Error("Weapon module installation failed: slot {0} already contains installed module",
                               Engine::EnumName(mountData._slotId));
        } else if (ModuleGeometry* module = ObjectsPool::ModuleGeometries().Get(mountData._template, &GetTransform())) {
            module->Mount(mountData);
            _mountedModules.push_back(module);
        }
    }
    // Does nothing while textures load; TryDispatchTexturesLoadedEvent catches up later.
    ApplyModuleTextures();
}

// The weapon's modules claim their slots first and the record's defaults fill the rest: with a
// module in slot A and defaults for A and B, A keeps the module and B gets its default. A module
// without an asset, or without a place in the record, claims nothing, so a default can still take
// its slot.
void WeaponGeometry::MountModules(const WeaponGeometryData& record, const std::vector<Data::ModuleId>& modules,
                                  bool hasSkin) {
    std::vector<ModuleGeometry::MountData> mounted;
    const auto isTaken = [&](WeaponModuleSlotId slot) {
        return std::ranges::any_of(mounted, [slot](const auto& one) { return one._slotId == slot; });
    };
    for (const Data::ModuleId id : modules) {
        const ModuleData* module = ModuleIdExtensions::GetData(id);
        if (!module || !module->displayData || !module->displayData->asset)
            continue;
        const auto* place = record.GetModuleMountData(module->slot);
        if (isTaken(module->slot))
            Engine::Log::Error("Failed to mount module {0}: weapon already contains mounted module at {1} slot",
                               module->id, Engine::EnumName(module->slot));
        else if (place)
            mounted.push_back(
                {module->displayData->asset, module->slot, place->position, place->eulerAngles, false, hasSkin});
    }
    for (const auto& place : record.modulesMountData)
        if (place.defaultAsset && !isTaken(place.slot))
            mounted.push_back({place.defaultAsset, place.slot, {}, {}, true, true});
    InstallModules(mounted);
}

void WeaponGeometry::RemoveInstalledModules() {
    // The list is emptied before the first release, so no one finds a released module in it.
    for (ModuleGeometry* module : std::exchange(_mountedModules, {}))
        ObjectsPool::ModuleGeometries().Release(module);
}

void WeaponGeometry::ApplyModuleTextures() {
    if (LoadingInProgress())
        return;
    const auto apply = [this](ModuleGeometry& module, ShaderFieldName field) {
        if (const TextureLoader* loader = GetLoader(field))
            module.ApplyTexture(Engine::EnumName(field), loader->LoadedTexture());
    };
    for (ModuleGeometry* module : _mountedModules) {
        if (module->CurrentMountData._applyWeaponSkinTexture) {
            // The material comes first, so the textures that follow go into the one that stays.
            if (_skinMaterial)
                module->ApplyMaterial(_skinMaterial, keptProperties);
            apply(*module, ShaderFieldName::_SkinTex);
            apply(*module, ShaderFieldName::_SkinAnimTex);
        }
        if (module->CurrentMountData._applyWeaponMainTexture)
            apply(*module, ShaderFieldName::_MainTex);
    }
}

// The lowered flag makes LoadingInProgress true, so no event is raised until LoadTextures runs
// again. Listeners are dropped as well and have to join anew after the model leaves the pool.
void WeaponGeometry::RestoreDefaultVisuals() {
    _isDefaultTexturesLoadingStarted = false;
    OnTexturesLoaded.Clear();
    for (const auto& loader : _loaders)
        loader->RestoreDefaultVisuals();
    RemoveInstalledModules();
    _visuals.RestoreDefaults(*this);
    // Else modules mounted in the next use would get this skin's material.
    _skinMaterial = nullptr;
}

} // namespace Game
