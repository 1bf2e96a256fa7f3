/*
 * Previews what a random reward may give. RewardPreview picks the view for a list: a screen for
 * one outfit or weapon, a popup for items with a preview of their own, or the common screen. The
 * random screens round and sort the drop chances before showing them. The advertisement kit's
 * screen adds a button and a countdown that follow the kit's state.
 */
#include "ui/shop/RandomRewardPreviews.h"

#include "account/Rewards.h"
#include "config/ids/IdExtensions.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "shop/ItemsList.h"
#include "shop/products/Advertisements.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/EquipmentRendererPopup.h"
#include "ui/shop/ShopCardView.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(RandomRewardPreviewScreen, KitRewardsPreviewScreen)
REFLECT(RandomOutfitPreviewScreen, RandomRewardPreviewScreen)
REFLECT(RandomCollectibleWeaponRewardPreviewScreen, RandomRewardPreviewScreen)
REFLECT(RandomKitScreen, RandomRewardPreviewScreen, FIELD(_watchButton), FIELD(_watchLabel), FIELD(_progressLabel))

void RandomRewardPreviewScreen::SetData(const KitOpeningVisual& visual, const std::vector<Item>& items,
                                        const Engine::Action<>& callback, bool) {
    // The base builds the rewards with their chances, whatever the caller passed for the flag.
    // They are then adjusted and handed to AbstractKitScreen directly, so that they aren't built
    // anew.
    KitRewardsPreviewScreen::SetData(visual, items, callback, true);
    std::vector<KitReward> rewards;
    float sum = 0;
    for (KitReward reward : Rewards()) {
        reward.dropChance = std::nearbyint(reward.dropChance);
        sum += reward.dropChance;
        // Inserts in ascending order, and equal chances keep their order: 50, 20, 30 becomes 20,
        // 30, 50.
        rewards.insert(std::ranges::upper_bound(rewards, reward.dropChance, {}, &KitReward::dropChance), reward);
    }
    // The likeliest takes up the rounding error, where it matters least. Three times 33.3 rounds
    // to 99, so the last becomes 34; 0.6, 0.6 and 98.8 round to 101, so the last drops from 99 to
    // 98.
    if (!rewards.empty())
        rewards.back().dropChance += 100 - sum;
    AbstractKitScreen::SetData(visual, std::move(rewards), callback);
}

void RandomKitScreen::Init() {
    // The kit and its card are fetched at the press, so the button acts on the present state.
    // UpdateCard hides it where there is no kit.
    _watchButton->onClick.Add(this,
                              [] { ShopCard::Of(*ProductPlacementCollection::Instance().GetRandomAdsKit()).press(); });
    OnEnableEvent.Add(this, [this](const EnableSate&) { UpdateCard(); });
}

void RandomKitScreen::UpdateScreen() {
    const RandomAdsKit* kit = ProductPlacementCollection::Instance().GetRandomAdsKit();
    // Redraws only when the remaining time differs from the one shown. The exchange stores the new
    // time first, because UpdateCard prints it. The initial -1 lets a time of 0 count as a change
    // too.
    if (const int left = kit ? kit->TimeLeft() : 0; std::exchange(_shownTime, left) != left)
        UpdateCard();
}

void RandomKitScreen::OnDataChanged() {
    UpdateCard();
}

void RandomKitScreen::UpdateCard() {
    RandomAdsKit* kit = ProductPlacementCollection::Instance().GetRandomAdsKit();
    _watchButton->SetObjectActive(kit); // newer configuration may lack it
    if (!kit)
        return;
    const ShopCard card = ShopCard::Of(*kit);
    _watchLabel->SetData(card.action, {});
    // Without an action on the card the label counts down; otherwise it shows the card's remark.
    _progressLabel->SetText(card.action.empty() ? Utils::TimeFormatter::Format(_shownTime) : card.remark);
}

RewardPreview RewardPreview::Of(const Reward& reward) {
    using enum Meta::KitRewardType;
    // Only a marked reward names what is drawn, and a collectible weapon goes before an outfit.
    // ItemsList means that Open has to judge by the contents.
    const bool isMarked = reward.overrideKitOpeningVisual;
    return {reward.RewardListId(), reward.KitOpeningVisual(),
            isMarked && reward.isCollectibleWeaponReward ? CollectibleWeapon
            : isMarked && reward.isHeroSkinReward        ? HeroSkin
                                                         : ItemsList};
}

void RewardPreview::Open() const {
    using enum Meta::KitRewardType;
    // Qualified because the enumerator ItemsList, brought in by the using above, hides the class
    // name here.
    const Game::ItemsList* content = KitItemsListIdExtensions::GetData(list);
    if (!content || content->items.empty())
        return;
    if (content->items.front().type == AvatarFrameLevelup) // it is seen already
        return;
    UIManager& manager = *UIManager::Instance();
    const std::vector<const Item*> all = Game::ItemsList::GetAllNestedItems(content->items);
    // True if the reward said so, or if one result comes from several items, nested ones included,
    // all of this type. Three outfits with one result qualify; two outfits and a weapon don't.
    const auto givesOne = [&](Meta::KitRewardType type) {
        return drawn == type || (content->resultCount == 1 && all.size() > 1 &&
                                 std::ranges::all_of(all, [type](const Item* item) { return item->type == type; }));
    };
    KitRewardsPreviewScreen* screen = nullptr;
    if (givesOne(HeroSkin))
        screen = manager.RandomOutfitPreviewScreen();
    else if (givesOne(CollectibleWeapon))
        screen = manager.RandomCollectibleWeaponRewardPreviewScreen();
    // The source is set before the screen is activated. Where no special screen was found, the
    // first item decides between the popup and the common screen.
    if (screen) {
        screen->SetSource(list, true);
        manager.TryToActivateRewardsPreviewScreen(*screen, visual, content->items, {}, true, true);
    } else if (EquipmentRendererPopup::HasPreview(content->items.front()))
        EquipmentRendererPopup::Open(content->items);
    else if (KitRewardsPreviewScreen* common = manager.KitRewardsPreviewScreen()) {
        common->SetSource(list, true);
        manager.ActivateRewardsPreviewScreen(*common, visual, content->items, {}, true, false);
    }
}

// Returns false without opening anything if the list is empty, mixes types or has an item without
// a preview, so the caller can show it another way. The check for emptiness must come first, as
// the comparison reads the first item.
bool TryToShowSimplifiedWindow(const ItemsList& list) {
    const auto isLikeTheFirst = [&](const Item& item) {
        return item.type == list.items.front().type && EquipmentRendererPopup::HasPreview(item);
    };
    if (list.items.empty() || !std::ranges::all_of(list.items, isLikeTheFirst))
        return false;
    EquipmentRendererPopup::Open(list.items);
    return true;
}

} // namespace Game::UI
