#pragma once

#include "content/look/KitBundleViewTemplate.h"
#include "shop/ItemsList.h"
#include "ui/popups/PopupMessage.h"

namespace Game::UI {

class HeroPropertiesView;
class KitContentView;
class PositionIndicator;
class Swipe;
class WeaponPropertiesView;

// A close look at a weapon, an ability, a hero or what they wear, or at several of them one after the other.
class EquipmentRendererPopup : public SimplePopupMessage {
    REFLECTED(EquipmentRendererPopup)

public:
    // The first one of those that can be looked at is shown, unless told otherwise. Once it is closed, the caller hears
    // which one was looked at last. A caption stands in place of their names.
    static void Open(std::vector<Item> items, std::size_t selected = 0,
                     const Engine::Action<std::size_t>& onClosed = {}, const std::string& popupCaption = {});
    // False for what there is too little to see of, such as money.
    static bool HasPreview(const Item& item);

    void OnInit() override;
    void UpdatePopup() override;

protected:
    void OnHideRoutineFinish() override;

private:
    void ShowNext();
    void ShowPrevious();
    void ShowCurrent();

    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _descriptionLabel = nullptr;
    KitContentView* _contentView = nullptr;
    WeaponPropertiesView* _propertiesView = nullptr;
    HeroPropertiesView* _heroPropertiesView = nullptr;
    Engine::Button* _prevButton = nullptr;
    Engine::Button* _nextButton = nullptr;
    PositionIndicator* _positionIndicator = nullptr;
    Swipe* _swipe = nullptr;

    std::vector<Item> _items;
    std::size_t _current = 0;
    std::string _popupCaption;
    Engine::Action<std::size_t> _onClosed;
};

// On a kit's picture: its first taunt, or its first finish.
class ShowTauntPreviewKitContentClickBehaviour : public KitContentClickBehaviour {
    REFLECTED(ShowTauntPreviewKitContentClickBehaviour)

public:
    void PerformAction(Data::KitItemsListId list) const override;
};

class ShowWeaponSkinPreviewKitContentClickBehaviour : public KitContentClickBehaviour {
    REFLECTED(ShowWeaponSkinPreviewKitContentClickBehaviour)

public:
    void PerformAction(Data::KitItemsListId list) const override;
};

} // namespace Game::UI
