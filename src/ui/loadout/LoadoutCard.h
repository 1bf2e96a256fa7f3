#pragma once

#include "config/ids/Ids.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <string>

namespace Engine {
class Button;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Meta {
struct TournamentMatch;
}

namespace Game {
class AbilityData;
class CollectibleWeaponData;
class HeroData;
class HeroEmotionData;
class HeroSkinData;
class WeaponData;
class WeaponSkinData;
} // namespace Game

namespace Game::UI {

class SaleIndicator;
class StaticOperatorRenderer;
class StaticWeaponRenderer;
class WeaponsRenderView;

// A weapon as it is by default, or as one of the collectible variants of its class.
struct CollectibleWeaponChoice {
    const WeaponData* weapon = nullptr;
    const CollectibleWeaponData* collectible = nullptr;
};

// What is banned from the tournament's match that the player gets ready for is marked.
struct LoadoutBans {
    // Null for all other matches.
    static void SetMatch(const Meta::TournamentMatch* match);
    static bool HasMatch();
    static bool AreAllBanned(Data::WeaponClassFilter weapons);
    static bool IsBanned(Data::HeroId hero);
};

// How lists and places of the loadout show a weapon, an ability, a hero or what they wear.
struct LoadoutLook {
    static LoadoutLook Of(const WeaponData& weapon);
    static LoadoutLook Of(const AbilityData& ability);
    static LoadoutLook Of(const HeroData& hero);
    static LoadoutLook Of(const HeroSkinData& skin);
    static LoadoutLook Of(const WeaponSkinData& skin);
    static LoadoutLook Of(const CollectibleWeaponChoice& choice);
    static LoadoutLook Of(const HeroEmotionData& emotion);
    static LoadoutLook Of(const ScrollRecord& record);
    // Only their own names tell the player's two weapons apart then.
    static bool HaveOneVariant(const WeaponData& weapon, const WeaponData& other);

    std::string name;
    Engine::Color color = Engine::Color::White(); // of the rarity
    bool isOwned = false;
    bool isForSale = false; // for its price, by anybody who has that
    bool isLockFramed = false;
    bool isEquipped = false;
    bool isNew = false;
    bool isBanned = false;      // in the tournament's match
    bool isElite = false;       // one of the best, which the player lacks
    bool isCollectible = false; // a weapon in its special variant
    int profit = 0;             // of a sale, in percent
    std::string note;           // how far it is from being the player's

    // What is drawn: a sprite, or one of these in that skin.
    Engine::Sprite* picture = nullptr;
    Engine::Color pictureColor = Engine::Color::White();
    const AbilityData* ability = nullptr;
    const WeaponData* weapon = nullptr;
    const WeaponSkinData* weaponSkin = nullptr; // the player's own choice when not set, as is the geometry
    Data::WeaponGeometryId weaponGeometryId;
    const HeroData* hero = nullptr;
    const HeroSkinData* heroSkin = nullptr;
};

// The thing itself, drawn anew only when it changed. Where there is a live view, weapons are seen as they are carried.
class LoadoutPicture : public Engine::Component {
    REFLECTED(LoadoutPicture)

public:
    void Show(const LoadoutLook& look);
    // Gives the drawing back.
    void Release();

private:
    void ShowLive(const LoadoutLook& look) const;

    Engine::UIImage* _icon = nullptr;
    StaticWeaponRenderer* _weapon = nullptr;
    StaticOperatorRenderer* _operator = nullptr;
    WeaponsRenderView* _renderView = nullptr;                // with their modules
    Data::RenderEntityOutlinePresetId _eliteOutlinePresetId; // there, around premium weapons
};

class LoadoutCard : public AbstractInfiniteScrollItemView {
    REFLECTED(LoadoutCard)

public:
    void OnInit() override;

protected:
    void OnDataSetWrapper(const ScrollRecord& record) override;
    void OnCanvasEnabled() override;
    void Cleanup() override;

private:
    Engine::Button* _button = nullptr;
    Engine::Graphic* _border = nullptr;
    LoadoutPicture* _picture = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _noteLabel = nullptr;
    Engine::SceneObject* _lockedGroup = nullptr;   // it has to be reached first
    Engine::SceneObject* _selectedGroup = nullptr; // a frame with one of these
    Engine::SceneObject* _selectedMark = nullptr;
    Engine::SceneObject* _selectedLock = nullptr;
    Engine::SceneObject* _alert = nullptr;
    Engine::SceneObject* _eliteBackFX = nullptr;
    Engine::SceneObject* _collectibleStar = nullptr;
    SaleIndicator* _saleIndicator = nullptr;
};

} // namespace Game::UI
