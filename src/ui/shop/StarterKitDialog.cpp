/*
 * Runs the dialog in which the player puts together a kit from the heroes, weapons and weapon
 * skins on offer. Fill loads the lists from the kit behind the view data and sets a Choice for
 * each, and the Show methods draw what the chosen indices point at. Stepping a Choice moves its
 * index and calls back into ShowHero or ShowWeapon. Buy turns the same indices into ids, hands
 * them to the kit and starts the purchase. The handlers for account changes and patches do nothing
 * unless the dialog is visible.
 */
#include "ui/shop/StarterKitDialog.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/cosmetics/AvatarData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "shop/ItemsList.h"
#include "shop/PurchaseHelper.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/loadout/WeaponPropertiesView.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderViews.h"
#include "ui/shop/CurrencyBonus.h"
#include "ui/shop/EquipmentRendererPopup.h"
#include "ui/shop/KitContentItems.h"
#include "ui/shop/KitDescriptionViews.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/lists/PositionIndicator.h"

#include <algorithm>

namespace Game::UI {

REFLECT(StarterKitDialog::Choice, Engine::NoBase, FIELD(group), FIELD(previous), FIELD(next), FIELD(indicator))
REFLECT(StarterKitDialog, SimplePopupMessage, FIELD(_headerLabel), FIELD(_heroChoice), FIELD(_heroView),
        FIELD(_heroNameLabel), FIELD(_heroRarityLabelBackground), FIELD(_healthValueLabel),
        FIELD(_perkDescriptionLabel), FIELD(_weaponChoice), FIELD(_weaponView), FIELD(_weaponNameLabel),
        FIELD(_weaponPropertiesView), FIELD(_weaponUseLabel), FIELD(_showWeaponInfoPopupButton),
        FIELD(_weaponSkinChoice), FIELD(_weaponSkinView), FIELD(_weaponSkinNameLabel), FIELD(_avatarGroup),
        FIELD(_avatarView), FIELD(_currenciesView), FIELD(_buyButton), FIELD(_priceLabel), FIELD(_salePercentLabel),
        FIELD(_bonuses))

namespace {

// A record missing from the list yields 0, so the choice falls back to the first entry. An empty
// list yields 0 too, which is why the lists are tested for emptiness before they are indexed.
template <class Record>
std::size_t IndexOf(const std::vector<Record*>& records, const Record* record) {
    const auto found = std::ranges::find(records, record);
    return found == records.end() ? 0 : static_cast<std::size_t>(found - records.begin());
}

} // namespace

// Both button handlers capture this, so a Choice must stay at the same address after Init. They
// read _count when clicked, so a later SetCount needs no new handlers.
void StarterKitDialog::Choice::Init(const Engine::Action<>& changed) {
    _changed = changed;
    indicator->Init();
    // One step back is made as a step forward by one less than the count, which keeps the unsigned
    // index from passing below 0: with 3 entries, 0 becomes (0 + 2) % 3 = 2.
    previous->onClick.Add([this] { Step(_count - 1); });
    next->onClick.Add([this] { Step(1); });
}

// Does not call _changed, so the caller has to draw the new entry itself. chosen must be below
// count unless count is 0.
void StarterKitDialog::Choice::SetCount(std::size_t count, std::size_t chosen) {
    _count = count;
    _chosen = chosen;
    // A kind with no entries hides its whole group. A single entry keeps the group but loses
    // buttons and indicator, as there is nothing to step to.
    group->SetActive(count > 0);
    for (Engine::Button* button : {previous, next})
        button->SetObjectActive(count > 1);
    indicator->SetObjectActive(count > 1);
    ShowPosition();
}

void StarterKitDialog::Choice::Step(std::size_t by) {
    // _count must not be 0 here, as the remainder would be undefined. SetCount activates the
    // buttons that lead here only from 2 entries on.
    _chosen = (_chosen + by) % _count;
    ShowPosition();
    _changed();
}

void StarterKitDialog::Choice::ShowPosition() const {
    if (_count > 1)
        indicator->ScrollTo(static_cast<int>(_chosen), static_cast<int>(_count));
}

void StarterKitDialog::Choice::Update() const {
    if (_count > 1)
        indicator->UpdateIndicator();
}

// View data must be set and its placement must be a StarterKit, since a static cast does not
// check. BundleId tests for the data first and gives an empty string without it.
StarterKit& StarterKitDialog::Kit() const {
    return static_cast<StarterKit&>(*ViewData<OfferViewData>()->productPlacement);
}

std::string StarterKitDialog::BundleId() const {
    return ViewData<OfferViewData>() ? Kit().name : std::string();
}

void StarterKitDialog::OnInit() {
    _heroChoice.Init([this] { ShowHero(); });
    // Weapon and skin share one redraw, because the weapon is shown wearing the chosen skin.
    _weaponChoice.Init([this] { ShowWeapon(); });
    _weaponSkinChoice.Init([this] { ShowWeapon(); });
    _buyButton->onClick.Add(this, &StarterKitDialog::Buy);
    Account::OnChanged().Add(this, &StarterKitDialog::OnAccountChanged);
    DataUpdateManager::OnPatchApplied().Add(this, [this] {
        if (IsVisible()) // what he has chosen stays
            ShowPrice();
    });
    _showWeaponInfoPopupButton->onClick.Add(this, [this] {
        std::vector<Item> items;
        // All weapons go into the popup with the same skin, the one chosen at this moment.
        for (const WeaponData* weapon : _weapons) {
            Item& item = items.emplace_back();
            item.type = Meta::KitRewardType::Weapon;
            item.weaponId = weapon->WeaponId();
            if (!_weaponSkins.empty())
                item.weaponSkinId = _weaponSkins[_weaponSkinChoice._chosen]->WeaponSkinId();
        }
        // The popup answers with an index into the list as it was on opening, so the callback
        // keeps a copy of that list and looks the weapon up again in _weapons. If entry 2 is
        // picked and entry 0 has gone by then, the weapon is found at 1. If the picked one has
        // gone itself, the choice falls to 0.
        EquipmentRendererPopup::Open(std::move(items), _weaponChoice._chosen,
                                     [this, shown = _weapons](std::size_t chosen) {
                                         if (!IsVisible())
                                             return;
                                         // He may have got some of them meanwhile.
                                         _weaponChoice.SetCount(_weapons.size(), IndexOf(_weapons, shown[chosen]));
                                         ShowWeapon();
                                     });
    });
}

// It opens on what the kit's card has shown.
void StarterKitDialog::OnDataSet() {
    Fill(Kit().ShownContent());
}

// A null member of chosen leaves the list of that kind empty, and SetCount then hides its group.
// All three counts are set before ShowHero and ShowWeapon run, because these index the new lists
// with _chosen, and an old index could lie beyond the end.
void StarterKitDialog::Fill(const StarterKit::Content& chosen) {
    const StarterKit& kit = Kit();
    _headerLabel->SetText(TextsManager::GetText(kit.offerDescriptionParams.textString));
    _heroes = chosen.hero ? kit.GetHeroes() : std::vector<HeroData*>();
    _weapons = chosen.weapon ? kit.GetWeaponsByGrade() : std::vector<WeaponData*>();
    _weaponSkins = chosen.weaponSkin ? kit.OfferedWeaponSkins() : std::vector<WeaponSkinData*>();
    _avatar = chosen.avatar;
    _heroChoice.SetCount(_heroes.size(), IndexOf(_heroes, chosen.hero));
    _weaponSkinChoice.SetCount(_weaponSkins.size(), IndexOf(_weaponSkins, chosen.weaponSkin));
    _weaponChoice.SetCount(_weapons.size(), IndexOf(_weapons, chosen.weapon));
    ShowHero();
    ShowWeapon();
    _avatarGroup->SetActive(_avatar);
    if (_avatar)
        _avatarView->SetData(_avatar->AvatarId());
    ShowPrice();
}

// What he has got on another device meanwhile gives way to what is left. What else he has chosen stays.
void StarterKitDialog::OnAccountChanged() {
    if (!IsVisible())
        return;
    const StarterKit& kit = Kit();
    // Starts from what the kit would show now; compare then puts the player's own picks back in
    // where they are still offered.
    StarterKit::Content content = kit.ShownContent();
    bool hasOthers = content.avatar && content.avatar != _avatar;
    // With A, B and C shown, B chosen, and B and C offered now, the lists differ and B is kept;
    // Fill then finds it at index 0 instead of 1. Had B gone, content would keep what the kit
    // suggests. The order counts too, so the same records in another order also lead to a refill.
    const auto compare = [&hasOthers](const auto& shown, const Choice& choice, const auto& offered, auto*& chosen) {
        if (shown.empty() || offered.empty())
            return;
        hasOthers |= shown != offered;
        if (std::ranges::count(offered, shown[choice._chosen]))
            chosen = shown[choice._chosen];
    };
    compare(_heroes, _heroChoice, kit.GetHeroes(), content.hero);
    compare(_weapons, _weaponChoice, kit.GetWeaponsByGrade(), content.weapon);
    compare(_weaponSkins, _weaponSkinChoice, kit.OfferedWeaponSkins(), content.weaponSkin);
    // Without a difference nothing is drawn again, which spares the hero view a needless release
    // and new preparation.
    if (hasOthers)
        Fill(content);
}

void StarterKitDialog::ShowPrice() const {
    const StarterKit& kit = Kit();
    const SaleInfo sale = kit.GetSaleInfo();
    // A sale info without a price text makes the button show the general text for buying.
    _priceLabel->SetData(sale.actualPrice.empty() ? TextsManager::GetText("shop_card_buy") : sale.actualPrice, sale);
    _salePercentLabel->SetData(sale);
    _bonuses->SetData(Price::GetActualPrice(kit.BasePrice(), kit.SalePrice()));
    // extras may be null, and the list may lack one of the currencies. Either way the text for it
    // is empty; otherwise a plus sign goes before the item's value.
    const ItemsList* extras = KitItemsListIdExtensions::GetData(kit.AdditionalRewardsListId());
    const auto extra = [extras](Meta::KitRewardType type) {
        const Item* item = extras ? extras->GetFirstItemOfRewardType(type) : nullptr;
        return item ? "+" + KitContentValueView::TextOf(*item) : std::string();
    };
    _currenciesView->SetData(extra(Meta::KitRewardType::HardCurrency), extra(Meta::KitRewardType::SoftCurrency));
}

void StarterKitDialog::ShowHero() const {
    if (_heroes.empty())
        return;
    const HeroData& hero = *_heroes[_heroChoice._chosen];
    const StarterKit& kit = Kit();
    const Engine::Color color = UIConfig::Instance().GetRarityColorSet(hero.rarity).color;
    RenderCharacterDisplayData displayed;
    displayed.character.heroSkinId = hero.skins.empty() ? Data::HeroSkinId() : hero.skins.front();
    displayed.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    // The view lets go of the previous hero before it prepares the next. The last one is released
    // in OnHideRoutineFinish.
    _heroView->Release();
    _heroView->Prepare(ERenderSceneType::Dynamic_StarterKit, displayed);
    _heroNameLabel->SetText(TextsManager::GetText(hero.name));
    // The background takes the rarity colour, so the name on it is black. Without a background the
    // name itself may take that colour, or else is white. If the kit asks for both, the background
    // wins.
    _heroNameLabel->SetColor(kit.ShowHeroNameBackground()   ? Engine::Color::Black()
                             : kit.ColorNameInRarityColor() ? color
                                                            : Engine::Color::White());
    _heroRarityLabelBackground->SetEnabled(kit.ShowHeroNameBackground());
    _heroRarityLabelBackground->SetColor(color);
    // The health shown is that of the first upgrade entry, or 0 for a hero that has none.
    _healthValueLabel->SetText(std::to_string(hero.upgrades.empty() ? 0 : hero.upgrades.front().healthUiValue));
    _perkDescriptionLabel->SetText(hero.GetFormattedDescription(0, false));
}

void StarterKitDialog::ShowWeapon() const {
    if (_weapons.empty())
        return;
    const WeaponData& weapon = *_weapons[_weaponChoice._chosen];
    // Two looks come from the same pair. This one starts from the weapon and puts the skin on; the
    // one below starts from the skin and takes the weapon in, so the name and colour read from it
    // are those of the look made for the skin.
    LoadoutLook worn = LoadoutLook::Of(weapon);
    if (!_weaponSkins.empty()) {
        worn.weaponSkin = _weaponSkins[_weaponSkinChoice._chosen];
        LoadoutLook skin = LoadoutLook::Of(*_weaponSkins[_weaponSkinChoice._chosen]);
        skin.weapon = &weapon;
        _weaponSkinView->Show(skin);
        _weaponSkinNameLabel->SetText(skin.name);
        _weaponSkinNameLabel->SetColor(skin.color);
    }
    _weaponView->Show(worn);
    _weaponNameLabel->SetText(weapon.GetFullFormattedName(false));
    _weaponUseLabel->SetText(TextsManager::GetText(weapon.description));
    _weaponPropertiesView->SetData(weapon, nullptr);
}

void StarterKitDialog::UpdatePopup() {
    for (const Choice* choice : {&_heroChoice, &_weaponChoice, &_weaponSkinChoice})
        choice->Update();
}

void StarterKitDialog::OnHideRoutineFinish() {
    _heroView->Release();
    _weaponView->Release();
    _weaponSkinView->Release();
}

// A click while the UI is busy is dropped before anything is changed.
void StarterKitDialog::Buy() {
    if (UIManager::Instance()->IsBusy())
        return;
    _hideContext = HidePopupMessageContext::Confirmed;
    StarterKit& kit = Kit();
    // The kit must hold the picks before TryToBuy receives it. A kind with an empty list passes a
    // default id, and testing the list first keeps _chosen from being used on it.
    kit.SetRewards(_heroes.empty() ? Data::HeroId() : _heroes[_heroChoice._chosen]->HeroId(),
                   _weapons.empty() ? Data::WeaponId() : _weapons[_weaponChoice._chosen]->WeaponId(),
                   _weaponSkins.empty() ? Data::WeaponSkinId()
                                        : _weaponSkins[_weaponSkinChoice._chosen]->WeaponSkinId(),
                   _avatar ? _avatar->AvatarId() : Data::AvatarId());
    // The dialog hides itself only from the success callback, so the picks are still there after
    // another outcome.
    PurchaseHelper::TryToBuy(kit, {.success = [this] {
                                 Hide(true);
                             }});
}

} // namespace Game::UI
