#pragma once

#include "account/KitReward.h"
#include "content/Price.h"
#include "content/look/IAlertableScrollItem.h"
#include "engine/assets/AssetReference.h"
#include "engine/base/Function.h"
#include "engine/math/Color.h"
#include "shop/offers/Offers.h"
#include "ui/shop/KitItemsListParser.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {
class Sprite;
}

namespace Game {
class ProductPlacement;
class SaleIndicatorSettings;
struct KitSignBoard;
} // namespace Game

namespace Game::UI {

class KitContentView;
struct TextParams;

// One of the quantities in which the shop sells something.
struct ShopChoice {
    std::string title;
    SaleInfo sale;
    Engine::Color color = Engine::Color::White();
    Engine::Action<> buy;
    Engine::Function<std::string()> wait; // why it can't be had now; empty once it can
    bool isRecommended = false;
};

// One of two things that are cheaper together.
struct ShopCardPack {
    Engine::Sprite* picture = nullptr;
    int salePercent = 0;
};

// What the shop's card of a product shows, and what a press on it does.
struct ShopCard : IAlertableScrollItem {
    // As things stand with the player now.
    static ShopCard Of(ProductPlacement& product, VisualDataType place = VisualDataType::Kit);

    bool HasAlert() const override;
    // It costs nothing, and a press brings it.
    bool IsGiven() const { return sale.isFree && press; }
    void ShowContent(KitContentView& view) const { ShowContent(view, ToUsageContext(place)); }
    // In a view that shows other things, too.
    void ShowContent(KitContentView& view, UsageContext context) const;

    ProductPlacement* product = nullptr;
    std::string name;
    const TextParams* description = nullptr;
    std::string descriptionText; // in place of the text that the description names
    Engine::Color color = Engine::Color::White();
    VisualDataType place = VisualDataType::Kit;
    AbstractOffer::ContextType seenOn = AbstractOffer::ContextType::ShopScreen; // for analytics
    // What it is about: one of these.
    VisualData content;
    std::optional<KitReward> thing;
    Engine::AssetReference picture;
    Engine::Sprite* portrait = nullptr;
    std::vector<ShopCardPack> packs;
    const KitSignBoard* signBoard = nullptr;
    Price price;                                      // that the player pays, where the card itself sells
    SaleInfo sale;                                    // where the card itself sells
    std::string saleRange;                            // "10-30%", of several things
    const SaleIndicatorSettings* saleBadge = nullptr; // where it says by how much; none for a card without
    std::string action;                               // what the button says; empty for a card without one
    std::string remark;                               // how much is left, or is there already
    const TextParams* remarkLook = nullptr;           // where it has one of its own
    float progress = -1;                              // how far the player is, up to 1; no bar below 0
    Engine::Function<int()> timeLeft;                 // seconds; none is shown at 0
    std::vector<ShopChoice> choices;                  // a press opens them
    Engine::Action<const Engine::Action<>&> buy;      // where the card itself sells; calls back once it is bought
    Engine::Action<> press;                           // for all others; may be none
    Engine::Action<> info;                            // a look into it; may be none
    bool isStart = false;                             // keys begin with it
    bool isHighlighted = false;                       // as if it was recommended
    bool tellsSeconds = false;                        // of its time, on the last day
};

} // namespace Game::UI
