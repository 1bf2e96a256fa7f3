#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/look/CensorshipManager.h"
#include "engine/json/Json.h"
#include "meta/ItemRarity.h"

namespace Engine {
class Material;
class Sprite;
} // namespace Engine

namespace Game {

namespace UI {
class AvatarFrameVisual;
}

// The picture that stands for a player.
class AvatarData : public Data::AbstractData {
    REFLECTED(AvatarData)

public:
    Data::AvatarId AvatarId() const { return Data::AvatarId(id); }
    // The replacement where the picture may not be shown.
    Engine::Sprite* Icon() const;
    std::string GetFormattedName() const;
    Engine::Json ExportData() const;

    // Authoring check.
    bool ValidateCensoredIcon() const { return censoredType == CensorshipManager::ContentType::None || censoredIcon; }

    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    bool isUnique = false; // may be of use although all others of its rarity are not
    int requiredShards = 0;
    CensorshipManager::ContentType censoredType = CensorshipManager::ContentType::None;
    Engine::Sprite* icon = nullptr;
    Engine::Material* fxMaterial = nullptr;
    Engine::Sprite* censoredIcon = nullptr;
    Data::AvatarFrameDataId frameId;
    bool hideIfLocked = false;
};

class AvatarsDataCollection : public Data::DataCollection<AvatarsDataCollection> {
    REFLECTED(AvatarsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    AvatarData* GetItem(Data::AvatarId id) const { return AbstractDataCollection::GetItem<AvatarData>(id.Value()); }
    const std::vector<AvatarData*>& GetItems() const { return GetItems<AvatarData>(); }

    // The one of a new account.
    Data::AbstractData* DefaultItem() const override;
    Engine::Json ExportData() const;
};

// The border around avatars. It grows with the player.
class AvatarFrameData : public Data::AbstractData {
    REFLECTED(AvatarFrameData)

public:
    Data::AvatarFrameDataId AvatarFrameDataId() const { return Data::AvatarFrameDataId(id); }
    Engine::Json ExportDate() const;

    int maxLevel = 0;
    int maxGrade = 0;
    UI::AvatarFrameVisual* visualTemplate = nullptr;
};

class AvatarFrameDataCollection : public Data::DataCollection<AvatarFrameDataCollection> {
    REFLECTED(AvatarFrameDataCollection)

public:
    using AbstractDataCollection::GetItems;

    AvatarFrameData* GetItem(Data::AvatarFrameDataId id) const {
        return AbstractDataCollection::GetItem<AvatarFrameData>(id.Value());
    }
    const std::vector<AvatarFrameData*>& GetItems() const { return GetItems<AvatarFrameData>(); }
    Engine::Json ExportData() const;
};

} // namespace Game
