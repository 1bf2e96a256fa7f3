/*
 * Shows one product as a shop card with a few of its rewards, and carries the purchase through to
 * closing the popup. The data names a product; its current record is looked up again by id for
 * showing and for buying. Pressing the card runs the virtual Buy, so the custom kit replaces only
 * that step and adds four choices on top of the common view. What the player has picked lives in
 * those choices until Buy writes it into the kit.
 */
#include "ui/shop/OfferPopups.h"

#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/looks/AvatarData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "shop/ItemsListExtensions.h"
#include "shop/Kits.h"
#include "shop/PurchaseHelper.h"
#include "shop/StarterKit.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/KitOpeningScreen.h"

namespace Game::UI {

REFLECT(OfferPopupMessage, SimplePopupMessage, FIELD(_card), FIELD(_rewards))
REFLECT(CustomKitPopupMessage::Choice, Engine::NoBase, FIELD(view), FIELD(group), FIELD(previous), FIELD(next))
REFLECT(CustomKitPopupMessage, OfferPopupMessage, FIELD(_hero), FIELD(_weapon), FIELD(_weaponSkin), FIELD(_avatar))

const OfferViewData& OfferPopupMessage::Offer() const {
    return *ViewData<OfferViewData>();
}

// Gives an empty name while no data is set, because Offer dereferences the data without a check.
std::string OfferPopupMessage::BundleId() const {
    return ViewData<OfferViewData>() ? Offer().productPlacement->name : std::string();
}

void OfferPopupMessage::OnDataSet() {
    ProductPlacement& product = *PPIDExtensions::GetData(Offer().productPlacement->ProductPlacementId());
    ShopCard card = ShopCard::Of(product);
    // A text of the offer's own replaces the usual description; the card only points to it, so it
    // stays the product's.
    if (!product.offerDescriptionParams.textString.empty())
        card.description = &product.offerDescriptionParams;
    product.isAnalyticsSent = true; // whoever offers it has told them
    // The card loses its own purchase and its press leads to Buy instead, which a derived popup
    // may override.
    card.buy = {};
    card.press = [this] {
        Buy();
    };
    if (product.InfoButtonSettings() && product.InfoButtonSettings()->_hideOnOffer)
        card.info = {};
    _card->SetShown(true);
    _card->SetData(std::make_shared<ShopCard>(std::move(card)));

    const auto* kit = dynamic_cast<const AbstractKit*>(&product);
    // A product that is no kit has no list, and then all the reward views are hidden below.
    const ItemsList* list = kit ? KitItemsListIdExtensions::GetData(kit->KitItemsListId()) : nullptr;
    // The number of views is fixed by the layout. With three views and two items the third is
    // hidden; with five items the last two are not shown.
    for (std::size_t i = 0; i < _rewards.size(); ++i) {
        const bool isShown = list && i < list->items.size();
        _rewards[i]->SetShown(isShown);
        if (isShown)
            _rewards[i]->SetData(std::make_shared<KitReward>(ItemConvertor::ConvertItemToKitReward(list->items[i])));
    }
}

// Keeps what changes on the card current while the popup is visible.
void OfferPopupMessage::Update() {
    SimplePopupMessage::Update();
    if (IsVisible())
        _card->UpdateView();
}

// The card and rewards go only after the hiding has finished, so they stay in sight while it runs.
void OfferPopupMessage::OnHideRoutineFinish() {
    SimplePopupMessage::OnHideRoutineFinish();
    _card->SetShown(false);
    for (KitRewardScrollItemView* reward : _rewards)
        reward->SetShown(false);
}

// The context is set before Hide, so that the popup already counts as confirmed when it begins to
// close.
void OfferPopupMessage::CloseBought() {
    _hideContext = HidePopupMessageContext::Confirmed;
    Hide(true);
}

void OfferPopupMessage::Buy() {
    ProductPlacement& product = *PPIDExtensions::GetData(Offer().productPlacement->ProductPlacementId());
    // A fresh card is needed here, since the shown one has had its purchase removed in OnDataSet.
    const ShopCard card = ShopCard::Of(product);
    // With a direct purchase the popup stays open and closes only through the callback.
    if (card.buy)
        return card.buy([this] { CloseBought(); });
    // Without one the popup makes way first. A card without choices does what its press does in
    // the shop; one with choices leads to the product's tab there.
    Hide(true);
    if (card.choices.empty())
        card.press();
    else
        UIManager::Instance()->ActivateShopScreen(product.TabId(), product.id, true);
}

// Starts again from the first option. Without options the whole group is hidden, and the arrows
// appear only from two options on.
void CustomKitPopupMessage::Choice::SetOptions(std::vector<KitReward> rewards) {
    _options = std::move(rewards);
    _chosen = 0;
    group->SetActive(!_options.empty());
    for (Engine::Button* button : {previous, next})
        button->GetSceneObject().SetActive(_options.size() > 1);
    view->SetShown(!_options.empty());
    Step(0);
}

void CustomKitPopupMessage::Choice::Step(int by) {
    if (_options.empty())
        return;
    // Adding the size first lets a step back wrap round. With three options, -1 from index 0 gives
    // (0 + 3 - 1) % 3 = 2, and 1 from index 2 gives 6 % 3 = 0. The cast of -1 relies on unsigned
    // arithmetic wrapping, which is well defined.
    _chosen = (_chosen + _options.size() + static_cast<std::size_t>(by)) % _options.size();
    view->SetData(std::make_shared<KitReward>(Chosen()));
}

KitReward CustomKitPopupMessage::Choice::Chosen() const {
    return _options.empty() ? KitReward() : _options[_chosen];
}

// The handlers keep pointers to the four members, so the choices must stay where they are inside
// the popup.
void CustomKitPopupMessage::Awake() {
    OfferPopupMessage::Awake();
    for (Choice* choice : {&_hero, &_weapon, &_weaponSkin, &_avatar}) {
        choice->previous->onClick.Add(this, [choice] { choice->Step(-1); });
        choice->next->onClick.Add(this, [choice] { choice->Step(1); });
    }
}

// Finds the kit by id as a StarterKit; the offer's product has to be one, as the result is
// dereferenced.
StarterKit& CustomKitPopupMessage::Kit() const {
    return *ProductPlacementCollection::Instance()->GetItem<StarterKit>(Offer().productPlacement->id);
}

void CustomKitPopupMessage::OnDataSet() {
    OfferPopupMessage::OnDataSet();
    // Makes one reward for each record and lets setId fill in the one id that fits the type.
    const auto rewardsOf = [](Meta::KitRewardType type, const auto& records, auto setId) {
        std::vector<KitReward> rewards;
        for (const auto* record : records) {
            KitReward& reward = rewards.emplace_back();
            reward.type = type;
            setId(reward, *record);
        }
        return rewards;
    };
    using enum Meta::KitRewardType;
    const StarterKit& kit = Kit();
    // A kit that is of neither single type has both. A choice that doesn't apply gets an empty
    // list, which hides it. Avatars are the exception: they are offered only where the hero or the
    // weapon is lacking.
    const bool hasHero = kit.Type() != StarterKit::KitType::Weapon, hasWeapon = kit.Type() != StarterKit::KitType::Hero;
    _hero.SetOptions(rewardsOf(Hero, hasHero ? kit.GetHeroes() : std::vector<HeroData*>(),
                               [](KitReward& reward, const HeroData& hero) { reward.heroId = hero.HeroId(); }));
    _weapon.SetOptions(
        rewardsOf(Weapon, hasWeapon ? kit.GetWeaponsByGrade() : std::vector<WeaponData*>(),
                  [](KitReward& reward, const WeaponData& weapon) { reward.weaponId = weapon.WeaponId(); }));
    _weaponSkin.SetOptions(
        rewardsOf(WeaponSkin, hasWeapon ? kit.GetWeaponSkinDataFromPools() : std::vector<WeaponSkinData*>(),
                  [](KitReward& reward, const WeaponSkinData& skin) { reward.skinId = skin.WeaponSkinId(); }));
    _avatar.SetOptions(
        rewardsOf(Avatar, hasHero && hasWeapon ? std::vector<AvatarData*>() : kit.GetAvatarDataFromPools(),
                  [](KitReward& reward, const AvatarData& avatar) { reward.avatarId = avatar.AvatarId(); }));
}

void CustomKitPopupMessage::Buy() {
    // The picks have to be in the kit before the purchase starts. A hidden choice gives the id of
    // a default KitReward.
    Kit().SetRewards(_hero.Chosen().heroId, _weapon.Chosen().weaponId, _weaponSkin.Chosen().skinId,
                     _avatar.Chosen().avatarId);
    PurchaseHelper::TryToBuy(Kit(), {.success = [this] {
                                 CloseBought();
                             }});
}

} // namespace Game::UI
