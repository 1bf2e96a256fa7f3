#include "weapons/WeaponGeometry.h"

#include "battle_net/NetworkEnviroment.h"
#include "core/util/SceneObjectUtils.h"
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
REFLECT(WeaponGeometry::TextureTarget, Engine::NoBase, FIELD(_shaderFieldName), FIELD(_textureReference),
        FIELD(_targetRenderers))
REFLECT(WeaponGeometry, Utils::FastBehaviour, FIELD(_isAbility), FIELD(_mountOptions), FIELD(_visualState),
        FIELD(_visualSettings), FIELD(_customSkinRenderers), FIELD(muzzleFlashPosition), FIELD(_textureLoaders))

namespace {

// The renderer shows the material from now on, with the textures that it showed before.
void ReplaceMaterial(Engine::Renderer& renderer, const Engine::Material& material) {
    const Engine::MaterialPropertyBlock old = renderer.CurrentProperties();
    renderer.sharedMaterial = const_cast<Engine::Material*>(&material);
    Engine::MaterialPropertyBlock block = material.properties;
    for (const ShaderFieldName field :
         {ShaderFieldName::_MainTex, ShaderFieldName::_SkinTex, ShaderFieldName::_SkinAnimTex}) {
        const std::string_view name = Engine::EnumName(field);
        if (old.HasTexture(name) && block.HasTexture(name))
            block.SetTexture(name, old.GetTexture(name));
    }
    renderer.propertyBlock = std::move(block);
}

void SetShown(const WeaponGeometry::VisualSettings& settings, bool isShown) {
    for (Engine::SceneObject* object : settings._targetObjects)
        object->SetActive(isShown);
}

} // namespace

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

void WeaponGeometry::Awake() {
    CacheDefaultVisuals();
    for (const TextureTarget& target : _textureLoaders)
        _loaders.push_back(std::make_unique<TextureLoader>(target._shaderFieldName, target._targetRenderers,
                                                           target._textureReference));
    DeriveLoader(ShaderFieldName::_SkinTex);
    DeriveLoader(ShaderFieldName::_SkinAnimTex);
    LoadTextures();
}

void WeaponGeometry::OnDestroy() {
    OnTexturesLoaded.Clear();
    for (const auto& loader : _loaders)
        loader->Cleanup();
}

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

const std::vector<Engine::Renderer*>& WeaponGeometry::Renderers() {
    if (_renderers.empty())
        _renderers = GetSceneObject().GetComponentsInChildren<Engine::Renderer>(true);
    return _renderers;
}

void WeaponGeometry::CacheDefaultVisuals() {
    if (std::exchange(_cachedDefaultVisuals, true))
        return;
    for (const Engine::Renderer* renderer : Renderers())
        _defaultMaterials.push_back(renderer->sharedMaterial);
    _defaultLayer = GetSceneObject().GetLayer();
}

void WeaponGeometry::Init(AbstractWeapon& weapon) {
    if (!Vexnet::NetworkEnviroment::IsServer())
        weapon.SetMuzzleFlashRootPosition(muzzleFlashPosition);
}

void WeaponGeometry::SwitchVisual(VisualType target) {
    if (target == _visualState)
        return;
    const auto last = [&](VisualType type) {
        return std::find_if(_visualSettings.rbegin(), _visualSettings.rend(),
                            [type](const VisualSettings& settings) { return settings._type == type; });
    };
    if (const auto old = last(_visualState); old != _visualSettings.rend())
        SetShown(*old, false);
    if (const auto next = last(target); next != _visualSettings.rend()) {
        SetShown(*next, true);
        _visualState = target;
    }
}

void WeaponGeometry::LoadTextures() {
    for (const auto& loader : _loaders) {
        loader->OnTextureLoadingFinished.Remove(this, &WeaponGeometry::OnTextureLoaded);
        loader->OnTextureLoadingFinished.Add(this, &WeaponGeometry::OnTextureLoaded);
        loader->Load(this);
    }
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
    if (!LoadingInProgress())
        OnTexturesLoaded.Raise();
}

void WeaponGeometry::ApplySkin(const Engine::AssetReference& texture, const Engine::Material* material,
                               const std::vector<Addressables::AddressableShaderFieldData>& additionalTextures) {
    if (!texture.RuntimeKeyIsValid())
        return;
    if (_isAbility) {
        Engine::Log::Error("Abilities don't support skins");
        return;
    }
    CacheDefaultVisuals();
    _isSkinApplicationInProcess = true;
    if (TextureLoader* skin = GetLoader(ShaderFieldName::_SkinTex)) {
        for (const auto& renderer : skin->TargetRenderers())
            if (renderer && material)
                ReplaceMaterial(*renderer, *material);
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

void WeaponGeometry::RestoreDefaultVisuals() {
    _isDefaultTexturesLoadingStarted = false;
    OnTexturesLoaded.Clear();
    for (const auto& loader : _loaders)
        loader->RestoreDefaultVisuals();
    for (std::size_t i = 0; i < _renderers.size(); ++i) {
        _renderers[i]->propertyBlock.reset();
        if (_cachedDefaultVisuals)
            _renderers[i]->sharedMaterial = _defaultMaterials[i];
    }
    if (_cachedDefaultVisuals)
        Utils::SceneObjectUtils::SetLayerRecursively(GetSceneObject(), _defaultLayer);
}

} // namespace Game
