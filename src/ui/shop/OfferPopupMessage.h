#pragma once

#include "ui/popups/PopupMessage.h"
#include "ui/shop/ShopCardView.h"

namespace Game {
class Item;
}

namespace Game::UI {

class KitRewardScrollItemView;
struct OfferViewData;

// Offers one product. What is sold in quantities leads to its place in the shop.
class OfferPopupMessage : public SimplePopupMessage {
    REFLECTED(OfferPopupMessage)

public:
    void OnInit() override;
    void UpdatePopup() override;

protected:
    void OnDataSet() override;
    void OnHideRoutineFinish() override;
    bool IsOver() const override;
    std::string BundleId() const override;
    void OnCloseButtonClick() override;

private:
    ProductPlacement& Product() const;
    void Buy();
    void ShowInfo();
    void ShowFirstPurchaseBonus(const Price& price) const;
    // What he doesn't have yet.
    std::vector<const Item*> UsefulItems() const;

    bool _isPersonal = false; // ends at a time of the player's own
    Engine::SceneObject* _personalTag = nullptr;
    ShopScrollItemView* _card = nullptr;
    std::vector<KitRewardScrollItemView*> _rewards;    // some of what is inside
    std::vector<const Item*> _shownItems;              // only to compare: a newer configuration has others
    Engine::SceneObject* _mayBeInside = nullptr;       // says that they are drawn from more
    Engine::UIImage* _customBackgroundImage = nullptr; // of the kit's look
    Engine::SceneObject* _firstPurchaseBonusGroup = nullptr;
    Engine::UIText* _firstPurchaseBonusLabel = nullptr;
    Engine::UIText* _firstPurchaseBonusValueLabel = nullptr;
    Engine::SceneObject* _gearNote = nullptr; // where it counts
};

} // namespace Game::UI
