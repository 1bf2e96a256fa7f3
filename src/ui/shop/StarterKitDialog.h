/*
 * Declares a dialog with three selectors, for hero, weapon and weapon skin, and the widgets that
 * draw what they point at. Of the data a Choice knows just a count and an index, while the records
 * lie in the dialog's vectors. A vector and the count of its Choice must therefore change
 * together. The avatar is a single pointer and needs no Choice.
 */
#pragma once

#include "shop/products/StarterKit.h"
#include "ui/popups/PopupMessage.h"

namespace Engine {
class Graphic;
}

class KitCurrenciesView;

namespace Game::UI {

class AvatarView;
class CharactersRenderView;
class CustomText;
class LoadoutPicture;
class PositionIndicator;
class PriceLabel;
class SaleIndicator;
class ShopDecoratorContainer;
class WeaponPropertiesView;
struct OfferViewData;

// Sells a hero, a weapon or both. The player chooses which.
class StarterKitDialog : public SimplePopupMessage {
    REFLECTED(StarterKitDialog)

public:
    // The way through the things of one kind.
    struct Choice {
        REFLECTED_RECORD(Choice)

        void Init(const Engine::Action<>& changed);
        void SetCount(std::size_t count, std::size_t chosen);
        // Goes forward by that many entries and wraps round at the end.
        void Step(std::size_t by);
        void ShowPosition() const;
        void Update() const;

        Engine::SceneObject* group = nullptr;
        Engine::Button* previous = nullptr;
        Engine::Button* next = nullptr;
        PositionIndicator* indicator = nullptr;

        // _chosen stays below _count as long as there are entries; both are 0 until the first
        // SetCount.
        std::size_t _count = 0, _chosen = 0;
        // Runs after a step, but not after SetCount.
        Engine::Action<> _changed;
    };

    void OnInit() override;
    void UpdatePopup() override;

protected:
    void OnDataSet() override;
    void OnHideRoutineFinish() override;
    std::string BundleId() const override;

private:
    // Looks the kit up in the view data on each call, so nothing here holds on to the kit of an
    // earlier offer.
    StarterKit& Kit() const;
    // What it can be filled with, and what of that is chosen.
    void Fill(const StarterKit::Content& chosen);
    void OnAccountChanged();
    void ShowHero() const;
    void ShowWeapon() const;
    void ShowPrice() const;
    void Buy();

    Engine::UIText* _headerLabel = nullptr;
    Choice _heroChoice;
    CharactersRenderView* _heroView = nullptr;
    Engine::UIText* _heroNameLabel = nullptr;
    Engine::Graphic* _heroRarityLabelBackground = nullptr;
    Engine::UIText* _healthValueLabel = nullptr;
    Engine::UIText* _perkDescriptionLabel = nullptr;
    Choice _weaponChoice;
    LoadoutPicture* _weaponView = nullptr;
    Engine::UIText* _weaponNameLabel = nullptr;
    WeaponPropertiesView* _weaponPropertiesView = nullptr;
    Engine::UIText* _weaponUseLabel = nullptr;
    Engine::Button* _showWeaponInfoPopupButton = nullptr;
    Choice _weaponSkinChoice;
    LoadoutPicture* _weaponSkinView = nullptr;
    Engine::UIText* _weaponSkinNameLabel = nullptr;
    Engine::SceneObject* _avatarGroup = nullptr;
    AvatarView* _avatarView = nullptr;
    KitCurrenciesView* _currenciesView = nullptr; // what comes on top
    Engine::Button* _buyButton = nullptr;
    PriceLabel* _priceLabel = nullptr;
    SaleIndicator* _salePercentLabel = nullptr;
    ShopDecoratorContainer* _bonuses = nullptr;

    // Each list is empty when the content passed to Fill has nothing of its kind. The dialog does
    // not free the records.
    std::vector<HeroData*> _heroes;
    std::vector<WeaponData*> _weapons;
    std::vector<WeaponSkinData*> _weaponSkins;
    // Null when there is no avatar; Buy then passes a default id.
    AvatarData* _avatar = nullptr;
};

} // namespace Game::UI
