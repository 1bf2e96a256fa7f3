/*
 * Builds the models that previews show, and shows or hides them by moving their objects between
 * layers. Each constructor looks up a record, gets a model, lists its objects with CacheGeometry
 * and only then sets the layer, since SetLayer reaches nothing but that list. Where a record or a
 * model is missing, the entity stays without one and later calls pass over it. Weapon and module
 * models are borrowed from pools and go back with their layer restored, while a hat is a copy of
 * its own and is destroyed.
 */
#include "ui/preview/RenderEntity.h"

#include "characters/visual/HatGeometry.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HatData.h"
#include "content/weapons/ModuleData.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Log.h"
#include "ui/preview/RenderSceneHelper.h"
#include "weapons/WeaponGeometry.h"

namespace Game::UI {

using Engine::Transform;

namespace {

// What goes back to a pool serves battles, too.
constexpr int commonLayer = 0;

// Gives null when a record is missing on the way. The same id field is an ability id or a weapon
// id, depending on isAbility. For a weapon, a valid geometry id in the data goes before the one in
// the weapon's record; for an ability it is not looked at.
const WeaponGeometryData* GeometryOf(const RenderWeaponDisplayData& data) {
    if (data.isAbility) {
        const AbilityData* ability = AbilityIdExtensions::GetData(Data::AbilityId(data.id));
        return ability ? WeaponGeometryIdExtensions::GetData(ability->geometryId) : nullptr;
    }
    if (data.geometryId.IsValidValue())
        return WeaponGeometryIdExtensions::GetData(data.geometryId);
    const WeaponData* weapon = WeaponIdExtensions::GetData(Data::WeaponId(data.id));
    return weapon ? WeaponGeometryIdExtensions::GetData(weapon->geometryId) : nullptr;
}

} // namespace

void RenderEntity::CacheGeometry() {
    if (const Transform* root = VisualRootTransform())
        _cachedGeometry = RenderSceneHelper::CollectObjects(root->GetSceneObject(), true);
}

void RenderEntity::SetRoot(Transform& root) {
    Transform* visualRoot = VisualRootTransform();
    if (!visualRoot)
        return;
    // The parent comes first, as the local values below are relative to it. The scale stays as it
    // was.
    visualRoot->SetParent(&root);
    visualRoot->SetLocalPosition({});
    visualRoot->SetLocalRotation({});
}

void RenderEntity::SetActive(bool isActive) {
    if (Transform* visualRoot = VisualRootTransform())
        visualRoot->SetObjectActive(isActive);
}

void RenderEntity::SetLayer(int layer) {
    // Problems of the whole pass are gathered and logged as one error.
    std::string errors;
    RenderSceneHelper::SetLayer(_cachedGeometry, layer, errors);
    if (!errors.empty())
        Engine::Log::Error("SetLayer had errors: {0}", errors);
}

void RenderEntity::UpdateActiveLayer(bool isActive) {
    SetLayer(isActive ? RenderSceneHelper::ActiveLayer : RenderSceneHelper::InactiveLayer);
}

RenderWeapon::RenderWeapon(Transform& root, const Description& displayData, bool isCarriedAbility)
    : _displayData(displayData), _geometryData(GeometryOf(displayData)) {
    if (!_geometryData) {
        Engine::Log::Error("No geometry data found for {0} {1}", displayData.id,
                           displayData.isAbility ? "ability" : "weapon");
        return;
    }
    // With forceUIOverrideAsset off, the same ability gets the plain asset when carried and
    // uiRenderOverrideAsset when shown by itself. Without an override asset, both cases end at the
    // plain one.
    const WeaponGeometry* ownLook =
        isCarriedAbility && !_geometryData->forceUIOverrideAsset ? nullptr : _geometryData->uiRenderOverrideAsset;
    _geometry = ObjectsPool::WeaponGeometries().Get(ownLook ? ownLook : _geometryData->asset, &root);
    if (!_geometry)
        return;
    const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(displayData.skinId);
    _geometry->MountModules(*_geometryData, displayData.modules, skin && skin->Sprite().RuntimeKeyIsValid());
    if (skin)
        ApplySkin(skin);
    // Comes after the modules and the skin, so that objects they have added by now change layers
    // too. It finds the model through the virtual VisualRootTransform, so it can't move to the
    // base constructor.
    CacheGeometry();
    UpdateActiveLayer(false);
    SetRoot(root);
}

// Needs _geometry to be set. A skin without a valid sprite key leaves the weapon as it is and logs
// an error.
void RenderWeapon::ApplySkin(const WeaponSkinData* skin) {
    if (skin->Sprite().RuntimeKeyIsValid())
        _geometry->ApplySkin(skin->Sprite(), skin->MeshMaterialOverride(), skin->AdditionalMaterialTextures());
    else
        Engine::Log::Error("Weapon {0} skin application failed", _geometryData->id);
}

RenderWeapon::~RenderWeapon() {
    if (!_geometry)
        return;
    // Must come before Release, after which the pool may hand the model to another user.
    SetLayer(commonLayer);
    ObjectsPool::WeaponGeometries().Release(_geometry.Get());
}

Transform* RenderWeapon::VisualRootTransform() const {
    return _geometry ? &_geometry->GetTransform() : nullptr;
}

// Without a model there is nothing to wait for, so a failed load counts as finished.
bool RenderWeapon::IsLoading() const {
    return _geometry && _geometry->LoadingInProgress();
}

RenderHat::RenderHat(Transform& root, const Description& displayData) : _displayData(displayData) {
    const HatData* hat = HatIdExtensions::GetData(displayData.id);
    if (!hat || !hat->defaultAsset) {
        Engine::Log::Error("Hat graphics load failed");
        return;
    }
    _geometry = &Utils::SceneObjectUtils::Instantiate(*hat->defaultAsset, &root);
    CacheGeometry();
    UpdateActiveLayer(false);
}

// No layer is restored here, since the copy is not used again.
RenderHat::~RenderHat() {
    if (_geometry)
        Utils::SceneObjectUtils::Destroy(&_geometry->GetSceneObject());
}

Transform* RenderHat::VisualRootTransform() const {
    return _geometry ? &_geometry->GetTransform() : nullptr;
}

bool RenderHat::IsLoading() const {
    return _geometry && _geometry->LoadingInProgress();
}

RenderModule::RenderModule(Transform& root, const Description& displayData) : _displayData(displayData) {
    const ModuleData* module = ModuleIdExtensions::GetData(displayData.id);
    if (!module || !module->displayData || !module->displayData->asset) {
        Engine::Log::Error("Module graphics load failed");
        return;
    }
    _geometry = ObjectsPool::ModuleGeometries().Get(module->displayData->asset, &root);
    if (!_geometry)
        return;
    CacheGeometry();
    UpdateActiveLayer(false);
    SetRoot(root);
}

RenderModule::~RenderModule() {
    if (!_geometry)
        return;
    // The order matters as for weapons: once released, the model is no longer ours to change.
    SetLayer(commonLayer);
    ObjectsPool::ModuleGeometries().Release(_geometry.Get());
}

Transform* RenderModule::VisualRootTransform() const {
    return _geometry ? &_geometry->GetTransform() : nullptr;
}

} // namespace Game::UI
