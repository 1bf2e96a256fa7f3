#pragma once

#include "account/KitReward.h"
#include "ui/framework/PopupMessage.h"
#include "ui/shop/ShopCardView.h"

namespace Game {
class StarterKit;
}

namespace Game::UI {

class KitRewardScrollItemView;
struct OfferViewData;

// Offers one product. What is sold in quantities leads to its place in the shop.
class OfferPopupMessage : public SimplePopupMessage {
    REFLECTED(OfferPopupMessage)

public:
    void Update() override;

protected:
    void OnDataSet() override;
    void OnHideRoutineFinish() override;
    std::string BundleId() const override;

    virtual void Buy();
    const OfferViewData& Offer() const;
    // Once it is bought.
    void CloseBought();

private:
    ShopScrollItemView* _card = nullptr;
    std::vector<KitRewardScrollItemView*> _rewards; // some of what is inside
};

// Offers a hero, a weapon or both. The player chooses what he gets.
class CustomKitPopupMessage : public OfferPopupMessage {
    REFLECTED(CustomKitPopupMessage)

public:
    // One thing to choose, with its way to the one before and the next.
    struct Choice {
        REFLECTED_RECORD(Choice)

        void SetOptions(std::vector<KitReward> rewards);
        void Step(int by);
        // None where there is nothing to choose.
        KitReward Chosen() const;

        KitRewardScrollItemView* view = nullptr;
        Engine::SceneObject* group = nullptr;
        Engine::Button* previous = nullptr;
        Engine::Button* next = nullptr;

        std::vector<KitReward> _options;
        std::size_t _chosen = 0;
    };

    void Awake() override;

protected:
    void OnDataSet() override;
    void Buy() override;

private:
    StarterKit& Kit() const;

    Choice _hero;
    Choice _weapon;
    Choice _weaponSkin;
    Choice _avatar;
};

} // namespace Game::UI
