#include "content/weapons/WeaponLooks.h"

#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/assets/OnlySeen.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/Needed.h"
#include "guide/Alerts.h"
#include "weapons/ModuleGeometry.h"
#include "weapons/WeaponGeometry.h"

#include <algorithm>

DATA_ID_SOURCE(WeaponGeometryId, WeaponGeometriesDataCollection)
DATA_ID_SOURCE(WeaponSkinId, WeaponSkinsDataCollection)

namespace Game {

REFLECT(WeaponSkinData, Data::AbstractData, FIELD(rarity), FIELD(isUnique), FIELD(_sprite),
        FIELD(_additionalMaterialTextures), FIELD(_spriteMaterialOverride), FIELD(_meshMaterialOverride),
        FIELD(name, Engine::Needed), FIELD(requiredShards), FIELD(hideIfLocked), FIELD(censoredType),
        FIELD(_censoredSprite), FIELD(visualType), FIELD(weaponId, Engine::NoPatch | Engine::Needed))
REFLECT(WeaponSkinsDataCollection, Data::AbstractDataCollection)
REFLECT(WeaponGeometryData::ModuleMountData, Engine::NoBase, FIELD(slot), FIELD(position), FIELD(eulerAngles),
        FIELD(defaultAsset, Engine::OnlySeen))
REFLECT(WeaponGeometryData, Data::AbstractData, FIELD(_type), FIELD(forceUIOverrideAsset),
        FIELD(asset, Engine::Needed), FIELD(uiRenderOverrideAsset, Engine::OnlySeen),
        FIELD(modulesMountData), FIELD(overrideLeaderPose), FIELD(leaderPose), FIELD(_overrideSpineBoneIndex),
        FIELD(_spineBoneIndex), FIELD(_overrideSpineBoneIndexForUI), FIELD(_spineBoneIndexForUI),
        FIELD(_renderTransformSettings))
REFLECT(WeaponGeometriesDataCollection, Data::AbstractDataCollection)

const Engine::AssetReference& WeaponSkinData::Sprite() const {
    return UseCensorship() && CensorshipManager::IsCensored(censoredType) ? _censoredSprite : _sprite;
}

std::string WeaponSkinData::GetFormatedName() const {
    return UIConfig::GetColorizedString(TextsManager::GetText(name),
                                        UIConfig::Instance().GetRarityColorSet(rarity).color);
}

bool WeaponSkinData::HasAlert() const {
    const WeaponData* weapon = WeaponIdExtensions::GetData(weaponId);
    return weapon && UI::AlertManager::HasAlert<UI::WeaponSkinAlert>(WeaponSkinId(), weapon->classType);
}

Engine::Json WeaponSkinData::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("is_auxiliary", isAuxiliary);
    json.Set("rarity", Utils::StringUtils::ToUnderscoreCase(rarity));
    json.Set("required_shards", requiredShards);
    json.Set("is_unique", isUnique);
    json.Set("name", name);
    return json;
}

Engine::Json WeaponSkinsDataCollection::ExportData() const {
    return Data::ExportAll(GetItems(), &WeaponSkinData::ExportData);
}

bool WeaponSkinData::ValidateAdditionalMaterialTextures(
    const std::vector<Addressables::AddressableShaderFieldData>& textures, std::string& message) {
    using Addressables::ShaderFieldName;
    for (std::size_t i = 0; i < textures.size(); ++i) {
        const ShaderFieldName field = textures[i].ShaderFieldName();
        if (field == ShaderFieldName::_MainTex || field == ShaderFieldName::_SkinTex) {
            message = Engine::Format("Additional material textures contains entry with forbidden {0} shader field name",
                                     textures[i].ShaderFieldStringName());
            return false;
        }
        for (std::size_t j = i + 1; j < textures.size(); ++j) {
            if (textures[j].ShaderFieldName() != field)
                continue;
            message =
                Engine::Format("Additional material textures contains duplicate entries with {0} shader field name",
                               textures[i].ShaderFieldStringName());
            return false;
        }
    }
    return true;
}

const WeaponGeometryData::ModuleMountData* WeaponGeometryData::GetModuleMountData(WeaponModuleSlotId slotId) const {
    const auto found = std::find_if(modulesMountData.begin(), modulesMountData.end(),
                                    [&](const ModuleMountData& mount) { return mount.slot == slotId; });
    return found == modulesMountData.end() ? nullptr : &*found;
}

TransformSettings WeaponGeometryData::GetRenderTransformSettings(UI::UsageContext usageContext) const {
    if (const TransformSettings* found = UsageContextTransformSettings::Find(_renderTransformSettings, usageContext))
        return *found;
    Engine::Log::Error("No transform settings found for Default usage context at {0} weapon geometry", id);
    return {};
}

namespace {

const Data::ContentCheck weaponSkinCheck(+[](const WeaponSkinData& skin, std::string& message) {
    return WeaponSkinData::ValidateAdditionalMaterialTextures(skin.AdditionalMaterialTextures(), message);
});

const Data::ServerCopy skinsCopy("weapon_skins", Data::Export<WeaponSkinsDataCollection>);

} // namespace

} // namespace Game
