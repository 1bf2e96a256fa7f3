/*
 * Describes the icons and flags of clans and gives typed access to their collections. Which
 * picture to show is decided at each call, by asking CensorshipManager about the item's content
 * type, so a result kept by the caller doesn't follow a later change. Icons point straight at
 * their sprites, while flags hold asset references. A tagged flag adds what is needed to write the
 * clan's tag on the picture.
 */
#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/look/CensorshipManager.h"
#include "engine/assets/AssetReference.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "meta/ItemRarity.h"

namespace Engine {
class Font;
class Sprite;
} // namespace Engine

namespace Game {

// The small picture that stands for a clan.
class ClanIconData : public Data::AbstractData {
    REFLECTED(ClanIconData)

public:
    Data::ClanIconId ClanIconId() const { return Data::ClanIconId(id); }
    // The replacement where the picture may not be shown.
    Engine::Sprite* Sprite() const { return CensorshipManager::IsCensored(censoredType) ? censoredSprite : sprite; }

    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    // The uncensored picture. Code that shows an icon should go through Sprite(), since reading
    // this field skips the choice.
    Engine::Sprite* sprite = nullptr;
    CensorshipManager::ContentType censoredType = CensorshipManager::ContentType::None;
    // May stay null only while censoredType is None; iconCheck rejects the icon otherwise.
    Engine::Sprite* censoredSprite = nullptr;
};

class ClanIconsDataCollection : public Data::DataCollection<ClanIconsDataCollection> {
    REFLECTED(ClanIconsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    // The using above keeps the base's template visible; without it this declaration would hide
    // the very GetItems that it calls.
    const std::vector<ClanIconData*>& GetItems() const { return GetItems<ClanIconData>(); }
    ClanIconData* GetItem(Data::ClanIconId id) const {
        return AbstractDataCollection::GetItem<ClanIconData>(id.Value());
    }
    // The one of a new account.
    Data::AbstractData* DefaultItem() const override;
};

// The large picture, loaded when it is shown.
class ClanFlagData : public Data::AbstractData {
    REFLECTED(ClanFlagData)

public:
    Data::ClanFlagId ClanFlagId() const { return Data::ClanFlagId(id); }
    // The reference points into this object, so it must not outlive the flag's data.
    const Engine::AssetReferenceSprite& SpriteAssetReference() const {
        return CensorshipManager::IsCensored(censoredType) ? _censoredSpriteAssetReference : _spriteAssetReference;
    }

    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    CensorshipManager::ContentType censoredType = CensorshipManager::ContentType::None;

private:
    // Private, unlike the sprites of an icon, so that code outside can't get past the choice in
    // SpriteAssetReference().
    Engine::AssetReferenceSprite _spriteAssetReference;
    Engine::AssetReferenceSprite _censoredSpriteAssetReference;
};

// A flag with the clan's tag on it.
class TaggedClanFlagData : public ClanFlagData {
    REFLECTED(TaggedClanFlagData)

public:
    Engine::Font* Font() const { return _font; }
    const Engine::Color& TagColor() const { return _tagColor; }
    const Engine::Vector2& Position() const { return _position; }
    int FontSize() const { return _fontSize; }
    const Engine::Vector2& LabelSize() const { return _labelSize; }
    // Of the texture with the tag, in pixels.
    const Engine::Vector2& RenderTextureSize() const { return _renderTextureSize; }

private:
    Engine::Font* _font = nullptr;
    Engine::Color _tagColor;
    Engine::Vector2 _position;
    int _fontSize = 48;
    Engine::Vector2 _labelSize;
    Engine::Vector2 _renderTextureSize{444, 444};
};

class ClanFlagsDataCollection : public Data::DataCollection<ClanFlagsDataCollection> {
    REFLECTED(ClanFlagsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    // Tagged flags come out as their base class too; the font and the other fields of the tag need
    // a cast to TaggedClanFlagData.
    const std::vector<ClanFlagData*>& GetItems() const { return GetItems<ClanFlagData>(); }
    ClanFlagData* GetItem(Data::ClanFlagId id) const {
        return AbstractDataCollection::GetItem<ClanFlagData>(id.Value());
    }
    Data::AbstractData* DefaultItem() const override;
};

} // namespace Game
