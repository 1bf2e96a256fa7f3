#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/look/CensorshipManager.h"
#include "content/look/UsageContext.h"
#include "content/weapons/WeaponData.h"
#include "core/assets/AddressableShaderFieldData.h"
#include "meta/ItemRarity.h"

namespace Engine {
class Material;
}

namespace Game {

class ModuleGeometry;
class WeaponGeometry;

// A look for a weapon, collected from shards.
class WeaponSkinData : public Data::AbstractData {
    REFLECTED(WeaponSkinData)

public:
    enum class VisualType : std::uint8_t { Default = 0, Centered = 1, Scaled = 2 };

    Data::WeaponSkinId WeaponSkinId() const { return Data::WeaponSkinId(id); }
    const std::vector<Addressables::AddressableShaderFieldData>& AdditionalMaterialTextures() const {
        return _additionalMaterialTextures;
    }
    Engine::Material* SpriteMaterialOverride() const { return _spriteMaterialOverride; }
    Engine::Material* MeshMaterialOverride() const { return _meshMaterialOverride; }
    bool IsAnimated() const { return _spriteMaterialOverride && _meshMaterialOverride; }
    bool UseCensorship() const { return censoredType != CensorshipManager::ContentType::None; }
    // The replacement where the picture may not be shown.
    const Engine::AssetReference& Sprite() const;
    std::string GetFormatedName() const;
    bool HasAlert() const;
    Engine::Json ExportData() const;

    // Authoring check.
    static bool
    ValidateAdditionalMaterialTextures(const std::vector<Addressables::AddressableShaderFieldData>& textures,
                                       std::string& message);

    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    bool isUnique = false;
    std::string name;
    int requiredShards = 25;
    bool hideIfLocked = false; // while the player has no shard of it
    CensorshipManager::ContentType censoredType = CensorshipManager::ContentType::None;
    VisualType visualType = VisualType::Default;
    Data::WeaponId weaponId; // on which it is shown; every weapon can wear it

private:
    Engine::AssetReference _sprite;
    std::vector<Addressables::AddressableShaderFieldData> _additionalMaterialTextures;
    Engine::Material* _spriteMaterialOverride = nullptr;
    Engine::Material* _meshMaterialOverride = nullptr;
    Engine::AssetReference _censoredSprite;
};

class WeaponSkinsDataCollection : public Data::DataCollection<WeaponSkinsDataCollection> {
    REFLECTED(WeaponSkinsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    WeaponSkinData* GetItem(Data::WeaponSkinId id) const {
        return AbstractDataCollection::GetItem<WeaponSkinData>(id.Value());
    }
    const std::vector<WeaponSkinData*>& GetItems() const { return GetItems<WeaponSkinData>(); }
    Engine::Json ExportData() const;
};

// A weapon's model, and where modules are mounted on it.
class WeaponGeometryData : public Data::AbstractData {
    REFLECTED(WeaponGeometryData)

public:
    struct ModuleMountData {
        REFLECTED_RECORD(ModuleMountData)
        WeaponModuleSlotId slot = WeaponModuleSlotId::Muzzle;
        Engine::Vector3 position;
        Engine::Vector3 eulerAngles;
        ModuleGeometry* defaultAsset = nullptr; // while the slot is empty
    };

    Data::WeaponGeometryId WeaponGeometryId() const { return Data::WeaponGeometryId(id); }
    Data::WeaponType Type() const { return _type; }
    bool OverrideSpineBoneIndex() const { return _overrideSpineBoneIndex; }
    int SpineBoneIndex() const { return _spineBoneIndex; }
    bool OverrideSpineBoneIndexForUI() const { return _overrideSpineBoneIndexForUI; }
    int SpineBoneIndexForUI() const { return _spineBoneIndexForUI; }
    const ModuleMountData* GetModuleMountData(WeaponModuleSlotId slotId) const;
    TransformSettings GetRenderTransformSettings(UI::UsageContext usageContext) const;

    bool forceUIOverrideAsset = false;
    WeaponGeometry* asset = nullptr;
    WeaponGeometry* uiRenderOverrideAsset = nullptr;
    std::vector<ModuleMountData> modulesMountData;
    bool overrideLeaderPose = false;
    Data::LeaderPose leaderPose;

private:
    Data::WeaponType _type;
    bool _overrideSpineBoneIndex = false;
    int _spineBoneIndex = 2; // the bone that carries it on the back
    bool _overrideSpineBoneIndexForUI = false;
    int _spineBoneIndexForUI = 2;
    std::vector<UsageContextTransformSettings> _renderTransformSettings;
};

class WeaponGeometriesDataCollection : public Data::DataCollection<WeaponGeometriesDataCollection> {
    REFLECTED(WeaponGeometriesDataCollection)

public:
    using AbstractDataCollection::GetItems;

    WeaponGeometryData* GetItem(Data::WeaponGeometryId id) const {
        return AbstractDataCollection::GetItem<WeaponGeometryData>(id.Value());
    }
    const std::vector<WeaponGeometryData*>& GetItems() const { return GetItems<WeaponGeometryData>(); }
};

} // namespace Game
