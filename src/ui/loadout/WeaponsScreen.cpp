/*
 * Runs the choice, purchase and upgrade of weapons for one place of a loadout. SetData names the
 * place before opening, or BeforeEnable falls back to the primary one of the active loadout;
 * Records, the filters and the first index then serve the catalogue base class, and Show fills in
 * the weapon in view. Purchase and upgrade both go through TryToBuy, which checks the demands,
 * asks the player and sends the request with the price he saw. A recommended weapon sets the first
 * position and the glowing button; ForgetNews or an attempt to buy drops it.
 */
#include "ui/loadout/WeaponsScreen.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/AbstractEnum.h"
#include "content/heroes/HeroData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/look/UIConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/pools/ObjectsPool.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/loadout/SkinView.h"
#include "ui/loadout/WeaponModuleViews.h"
#include "ui/loadout/WeaponPropertiesView.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderViews.h"
#include "ui/preview/StaticRenderers.h"
#include "ui/widgets/controls/FilterButton.h"
#include "ui/widgets/controls/HelpButton.h"
#include "ui/widgets/controls/TransientGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include <algorithm>

namespace Game::UI {

REFLECT(WeaponsScreen, AbstractCatalogueScreen, FIELD(_titleLabel), FIELD(_nameLabel), FIELD(_propertiesView),
        FIELD(_weaponsRenderView), FIELD(_infoButton), FIELD(_oldPriceLabel), FIELD(_hideBuyLabelIcon),
        FIELD(_collectibleStarsGroup), FIELD(_buyButtonGlow), FIELD(_upgradeButtonGlow), FIELD(_buyButtonLabel),
        FIELD(_buyButtonBackImage), FIELD(_upgradeButton), FIELD(_upgradeButtonLabel), FIELD(_upgradeButtonBackImage),
        FIELD(_alreadyInUseLabel), FIELD(_lockedInfoGroup), FIELD(_lockedInfoLabel), FIELD(_skinButton),
        FIELD(_skinView), FIELD(_skinAlert), FIELD(_collectibleWeaponButton), FIELD(_collectibleWeaponLabel),
        FIELD(_collectibleWeaponAlert), FIELD(_modulesButton), FIELD(_modulesCountLabel), FIELD(_weaponModuleSlotViews))

namespace {

// An entry holds the cost of the level after its index: entry 0 is the purchase, and a weapon at
// level 3 pays entry 3 for level 4. Soft currency wins where both prices are set, and a level with
// neither costs 0 in hard currency. Past the last entry the price is a default one.
Price PriceOfLevel(const WeaponData& weapon, std::size_t level) {
    if (level >= weapon.upgrades.size())
        return {};
    const WeaponData::UpgradeData& next = weapon.upgrades[level];
    return next.softPrice ? Price(Meta::Currency::Soft, static_cast<int>(next.softPrice))
                          : Price(Meta::Currency::Hard, static_cast<int>(next.hardPrice));
}

// Uses the same index as PriceOfLevel; past the end it gives 0, which is no demand.
int PlayerLevelFor(const WeaponData& weapon, std::size_t level) {
    return level < weapon.upgrades.size() ? static_cast<int>(weapon.upgrades[level].minPlayerLevel) : 0;
}

// A sale counts only in the currency of the usual price, since the two are shown together as old
// and new price.
bool IsOnSale(const WeaponData& weapon) {
    return weapon.SalePrice().IsValid() && weapon.SalePrice().type == PriceOfLevel(weapon, 0).type;
}

// What the next level adds.
std::string PowerAdded(const WeaponData& weapon) {
    // The account's current level is compared with the one after it, so this fits upgrades only.
    // No gain gives an empty text.
    const int added = WeaponPropertiesView::PowerOfNextLevel(weapon);
    return added == 0 ? std::string()
                      : TextsManager::GetTextFormat(
                            "upgrade_weapon_power",
                            Engine::Format("<color={0}>+{1}</color>", UIConfig::Instance().GreenColorHex(), added));
}

std::string UnlockDependencyText(const WeaponData& weapon) {
    // The first condition that applies is the one told: the player's rating, then two weapons
    // joined by "or", then a single weapon, then a count of a grade. With none of them the text is
    // empty.
    const auto& info = weapon.ActualAccountData().dependencyInfo;
    const auto name = [](Data::WeaponId id) {
        return WeaponIdExtensions::GetData(id)->GetFullFormattedName(true);
    };
    if (info.isUnlockDependsOnPlayerProgression)
        return TextsManager::GetTextFormat(
            "unlock_dependency_rating",
            UIConfig::FormatValueWithCurrencyDelimiter(info.requiredPlayerProgressionToUnlock),
            UIConfig::Instance().GoldColorHex());
    if (info.weaponDependency && info.additionalWeaponDependency)
        return TextsManager::GetTextFormat("weapons_screen_unlock_dependency", name(info.weaponId) + " " +
                                                                                   TextsManager::GetText("menu_or") +
                                                                                   " " + name(info.additionalWeaponId));
    // Just one of the two is set here, since the case of both has returned above, and only its id
    // is used.
    if (info.weaponDependency || info.additionalWeaponDependency)
        return TextsManager::GetTextFormat("weapons_screen_unlock_dependency",
                                           name(info.weaponDependency ? info.weaponId : info.additionalWeaponId));
    if (info.gradeDependency.IsValid())
        return TextsManager::GetTextFormat("prototype_weapon_class_unlock_conditions", info.gradeDependency.count,
                                           UIConfig::GetWeaponGradeString(info.gradeDependency.grade));
    return {};
}

} // namespace

Price WeaponsScreen::PriceOf(const WeaponData& weapon, bool isUpgrade) {
    // The level reached doubles as the index of the next entry, so at 10 of 10 the result is the
    // default price.
    if (isUpgrade)
        return PriceOfLevel(weapon, static_cast<std::size_t>(weapon.ActualAccountData().level));
    return IsOnSale(weapon) ? weapon.SalePrice() : PriceOfLevel(weapon, 0);
}

void WeaponsScreen::SetData(int presetIndex, bool isSecondary, const WeaponData* recommended) {
    _isPlaceGiven = true;
    _recommended = recommended;
    _presetIndex = presetIndex;
    _isSecondary = isSecondary;
    const HeroData* hero = HeroIdExtensions::GetData(Account::Instance().GetPreset(presetIndex).heroId);
    // Decides which list is offered, while _isSecondary decides where the weapon goes: a hero who
    // can carry two primary weapons is offered primary ones for the secondary place as well.
    _weaponIsPrimary = !isSecondary || (hero && hero->CanEquipTwoPrimaryWeapons());
    _titleLabel->SetText(isSecondary ? "equipment_screen_secondary_weapon_slot"
                                     : "equipment_screen_primary_weapon_slot");
}

void WeaponsScreen::Init() {
    _upgradeButton->onClick.Add(this, &WeaponsScreen::OnUpgradeButtonClick);
    // Makes the click handler for a button that opens another screen. The weapon is taken at the
    // click and kept as a pointer, so the screen opens for that one even if the catalogue moves on
    // during the connection check.
    const auto leadsTo = [this](Engine::Button* button, auto open) {
        button->onClick.Add(this, [this, open] {
            if (const WeaponData* weapon = CurrentRecord(); weapon && !UIManager::Instance()->IsBusy())
                UIManager::ProcessAfterConnectionCheck([=] { open(*weapon); }, {}, true);
        });
    };
    leadsTo(_skinButton, [](const WeaponData& weapon) { UIManager::Instance()->ActivateWeaponSkinScreen(weapon); });
    leadsTo(_collectibleWeaponButton,
            [](const WeaponData& weapon) { UIManager::Instance()->ActivateCollectibleWeaponScreen(weapon); });
    const auto openModules = [](int slot) {
        return [slot](const WeaponData& weapon) {
            UIManager::Instance()->ActivateWeaponModulesScreen(weapon, slot);
        };
    };
    leadsTo(_modulesButton, openModules(0));
    for (WeaponModuleSlotView* view : _weaponModuleSlotViews)
        view->OnClick.Add(this, [this, openModules](int slot) {
            if (const WeaponData* weapon = CurrentRecord(); weapon && !UIManager::Instance()->IsBusy())
                UIManager::ProcessAfterConnectionCheck([=] { openModules(slot)(*weapon); }, {}, true);
        });
}

void WeaponsScreen::BeforeEnable(EnableSate& state) {
    // Coming back keeps the place chosen before. The flag holds for one opening: if it stayed set,
    // a later opening without SetData would show the old place.
    if (!state.isReturn && !_isPlaceGiven)
        SetData(Account::Instance().ActivePreset(), false, nullptr);
    _isPlaceGiven = false;
    for (const AbstractFilterButton* button : _filterButtons)
        if (const auto* tab = dynamic_cast<const WeaponClassFilterButton*>(button))
            tab->UpdateBannedDisplayState(LoadoutBans::AreAllBanned(tab->WeaponClassFilter()));
}

void WeaponsScreen::Enable(const EnableSate& state) {
    if (_recommended)
        (IsOwned(*_recommended) ? _upgradeButtonGlow : _buyButtonGlow)->Show();
}

void WeaponsScreen::Disable() {
    ForgetGrade(std::exchange(_shown, nullptr));
    _weaponsRenderView->Release();
    _skinView->Disable();
    for (WeaponModuleSlotView* view : _weaponModuleSlotViews)
        view->Disable();
    _buyButtonGlow->Hide();
    _upgradeButtonGlow->Hide();
}

std::vector<const WeaponData*> WeaponsScreen::Records() {
    const auto& found = WeaponsDataCollection::Instance().GetItems(_weaponIsPrimary ? WeaponData::Slot::Primary
                                                                                    : WeaponData::Slot::Secondary);
    std::vector<const WeaponData*> weapons(found.begin(), found.end());
    DisplayOrderConfig::Sort(weapons, DisplayOrderConfig::Instance().weapons, &WeaponData::WeaponId);
    return weapons;
}

int WeaponsScreen::FilterOf(const WeaponData& weapon) const {
    // The first filter that holds the class wins, and 0 is the answer for a class in none of the
    // three.
    for (const Data::WeaponClassFilter filter :
         {Data::WeaponClassFilter(1), Data::WeaponClassFilter(2), Data::WeaponClassFilter(3)})
        if (Data::WeaponClassFilterExtensions::HasWeaponClass(filter, weapon.classType))
            return filter.Value();
    return 0;
}

bool WeaponsScreen::IsEquipped(const WeaponData& weapon) const {
    const AccountPreset& preset = Account::Instance().GetPreset(_presetIndex);
    return (_isSecondary ? preset.secondaryWeaponId : preset.primaryWeaponId) == weapon.WeaponId();
}

bool WeaponsScreen::IsOwned(const WeaponData& weapon) const {
    return weapon.ActualAccountData().isUnlocked;
}

bool WeaponsScreen::IsForSale(const WeaponData& weapon) const {
    return !IsOwned(weapon) && !weapon.ActualAccountData().dependencyInfo.locked && !weapon.HideBuyLabel();
}

bool WeaponsScreen::IsNew(const WeaponData& weapon) const {
    // Skin and variant alerts belong to a weapon class, so one of them marks all weapons of that
    // class.
    return weapon.HasAlert() || AlertManager::HasAlert<WeaponSkinAlert>(weapon.classType) ||
           AlertManager::HasAlert<CollectibleWeaponAlert>(weapon.classType);
}

int WeaponsScreen::FirstFilter(const std::vector<ScrollRecord>& weapons) const {
    return _recommended ? FilterOf(*_recommended) : CatalogueScreen::FirstFilter(weapons);
}

int WeaponsScreen::FirstIndex(const std::vector<ScrollRecord>& weapons) const {
    // With no recommendation nothing in the list matches null, so the base class decides, as it
    // does when the recommended weapon isn't in the list.
    const auto found = std::ranges::find_if(
        weapons, [this](const ScrollRecord& record) { return record.As<const WeaponData>() == _recommended; });
    return found == weapons.end() ? CatalogueScreen::FirstIndex(weapons) : static_cast<int>(found - weapons.begin());
}

void WeaponsScreen::ForgetNews(int filter) {
    _recommended = nullptr;
    // The |= makes the call for every weapon of the filter, where || would stop after the first
    // hit. The account is updated once at the end, and only if some call returned true.
    bool any = false;
    for (const WeaponData* weapon : Records())
        if (FilterOf(*weapon) == filter)
            any |= Account::Instance().SetWeaponIsNotNew(weapon->WeaponId(), false);
    if (any)
        Account::Instance().Update();
}

void WeaponsScreen::ForgetGrade(const WeaponData* weapon) {
    if (weapon)
        AlertManager::DeactivateAlerts<WeaponGradeUnlockAlert>(weapon->grade, weapon->classType);
}

void WeaponsScreen::Show(const WeaponData& weapon) {
    // A grade alert ends when the player moves on to another weapon. Showing the same one again
    // leaves it alone.
    if (const WeaponData* before = std::exchange(_shown, &weapon); before != &weapon)
        ForgetGrade(before);
    const auto& account = weapon.ActualAccountData();
    const bool isLocked = account.dependencyInfo.locked && !account.isUnlocked;
    _nameLabel->SetText(weapon.GetFullFormattedName(true));
    _collectibleStarsGroup->SetActive(account.collectibleWeaponId.IsValidValue());
    _infoButton->SetText(weapon.description);
    _propertiesView->SetObjectActive(!isLocked);
    _propertiesView->SetData(weapon);
    _weaponsRenderView->Prepare(ERenderSceneType::Dynamic_SingleWeaponDefault, StaticWeaponRenderer::Describe(weapon));
    ShowWays(weapon);
    _lockedInfoGroup->SetActive(isLocked);
    _lockedInfoLabel->SetText(isLocked ? UnlockDependencyText(weapon) : "");
    const AccountPreset& preset = Account::Instance().GetPreset(_presetIndex);
    // Looks at the other place: while the primary one is chosen, the secondary weapon is compared,
    // and the reverse.
    _alreadyInUseLabel->SetObjectActive((_isSecondary ? preset.primaryWeaponId : preset.secondaryWeaponId) ==
                                        weapon.WeaponId());
    ShowPrices(weapon);
}

void WeaponsScreen::ShowPrices(const WeaponData& weapon) {
    const auto& account = weapon.ActualAccountData();
    // The level must be below the number of entries: at 3 of 10 there is an upgrade to pay for, at
    // 10 of 10 the button disappears.
    const bool canUpgrade = account.isUnlocked && static_cast<std::size_t>(account.level) < weapon.upgrades.size();
    _upgradeButton->SetObjectActive(canUpgrade);
    if (canUpgrade)
        ShowPrice(*_upgradeButtonLabel, *_upgradeButtonBackImage, PriceOf(weapon, true), "weapons_screen_upgrade");
    if (IsForSale(weapon))
        ShowPrice(*_buyButtonLabel, *_buyButtonBackImage, PriceOf(weapon, false));
    // The old price is that of entry 0; the buy button already carries the sale price, which it
    // got through PriceOf.
    const bool showsOldPrice = IsForSale(weapon) && IsOnSale(weapon);
    _oldPriceLabel->SetObjectActive(showsOldPrice);
    if (showsOldPrice)
        _oldPriceLabel->SetText(Price::GetSaleInfo(PriceOfLevel(weapon, 0), weapon.SalePrice()).oldPrice);
    _hideBuyLabelIcon->SetActive(weapon.HideBuyLabel() && !account.dependencyInfo.locked);
}

void WeaponsScreen::ShowWays(const WeaponData& weapon) {
    const auto& account = weapon.ActualAccountData();
    _skinButton->SetObjectActive(account.isUnlocked);
    _skinView->SetData(WeaponSkinIdExtensions::GetData(account.skinId));
    _skinAlert->SetActive(AlertManager::HasAlert<WeaponSkinAlert>(weapon.classType));

    _collectibleWeaponButton->SetObjectActive(account.isUnlocked &&
                                              Account::HasCollectibleWeaponForClass(weapon.classType));
    const CollectibleWeaponData* variant = CollectibleWeaponIdExtensions::GetData(account.collectibleWeaponId);
    _collectibleWeaponLabel->SetText(variant ? variant->GetFormattedName() : weapon.GetFormattedFirstName(false));
    _collectibleWeaponAlert->SetActive(AlertManager::HasAlert<CollectibleWeaponAlert>(weapon.classType));

    const bool hasModules = account.isUnlocked && weapon.CanUseModules();
    _modulesButton->SetObjectActive(hasModules);
    // A place without a module may hold an invalid id, so valid ones are counted instead of taking
    // the size: two modules in a weapon with four places read "2 / 4".
    const auto mounted = std::ranges::count_if(account.modulesIds, &Data::ModuleId::IsValidValue);
    for (std::size_t i = 0; i < _weaponModuleSlotViews.size(); ++i) {
        _weaponModuleSlotViews[i]->SetData(weapon, static_cast<int>(i));
        _weaponModuleSlotViews[i]->SetSelected(false);
        if (!hasModules)
            _weaponModuleSlotViews[i]->SetObjectActive(false);
    }
    _modulesCountLabel->SetText(Engine::Format("{0} / {1}", mounted, weapon.slotUnlockDependencies.size()));
}

void WeaponsScreen::OnUpgradeButtonClick() {
    if (CurrentRecord() && !UIManager::Instance()->IsBusy())
        UIManager::ProcessAfterConnectionCheck([this] { TryToBuy(true); }, {}, true);
}

void WeaponsScreen::TryToBuy(bool isUpgrade) {
    using enum Meta::BuyResultObsolete;
    const WeaponData& weapon = *CurrentRecord();
    const Price price = PriceOf(weapon, isUpgrade);
    const std::string name = weapon.GetFullFormattedName(true);
    const WeaponData::AccountData& account = weapon.ActualAccountData();
    // This demand is told before a purchase is put together, so the player gets no question about
    // a price while his rating holds him back.
    if (account.dependencyInfo.isUpgradeDependsOnPlayerProgression) { // the first level, too, may need a rating
        const std::string rating =
            UIConfig::FormatValueWithCurrencyDelimiter(account.dependencyInfo.requiredPlayerProgressionToUpgrade);
        const std::string& color = UIConfig::Instance().GoldColorHex();
        return Popups().Refuse(
            isUpgrade ? TextsManager::GetTextFormat("gear_screen_upgrade_rating_dependency", rating, name, color)
                      : TextsManager::GetTextFormat("unlock_dependency_rating", rating, color));
    }
    // The current level is the index of the entry to be bought, so the player level asked for
    // belongs to the next level. The gain is worked out only for upgrades.
    const Purchase purchase{.itemName = name,
                            .price = price,
                            .isUpgrade = isUpgrade,
                            .minPlayerLevel = PlayerLevelFor(weapon, static_cast<std::size_t>(account.level)),
                            .gain = isUpgrade ? PowerAdded(weapon) : std::string(),
                            .weaponId = weapon.WeaponId()};
    // Taking it out with exchange makes the report go out once per recommendation, at the first
    // attempt, even if CanPay then ends that attempt.
    if (const WeaponData* recommended = std::exchange(_recommended, nullptr)) { // whichever he takes instead
        const Price advised = PriceOf(*recommended, IsOwned(*recommended));
        _buyButtonGlow->Hide();
        _upgradeButtonGlow->Hide();
        Report("RecommendationAccepted",
               {{"recommendationType", "weapon"},
                {"actionType", isUpgrade ? "recommendationUpgrade" : "recommendationPurchase"},
                {"priceType", Engine::EnumName(advised.type)},
                {"price", advised.Value()},
                {"itemId", weapon.id}});
    }
    if (!purchase.CanPay())
        return;
    ForgetGrade(&weapon);
    // Level and price are copied when the question is put. If the weapon goes from a copied level
    // 3 to 4, or the configuration brings another price, the offer no longer fits.
    const auto isOver = [&weapon, price, isUpgrade, level = weapon.ActualAccountData().level] {
        return weapon.ActualAccountData().level != level || PriceOf(weapon, isUpgrade) != price;
    };
    // Starts over from the top, so that rating, level and price are read anew. The open dialog is
    // closed first, and nothing follows if there is no current record by then.
    const auto askAgain = [this, isUpgrade] { // or rather say what newer configuration asks for
        Popups().HideDialogMessage(true);
        if (CurrentRecord())
            TryToBuy(isUpgrade);
    };
    // Refusals that mean the same to the player share a text. Those about his level or rating go
    // back through TryToBuy, which can name the demand with current numbers.
    Operation<Meta::BuyItemLevelRequest>{
        .question = purchase.Question(),
        .thing = purchase.Thing(),
        .stake = DialogStake::Price,
        .isOver = isOver,
        .refusals = {{PriceChanged, Say("dialog_price_was_changed")},
                     {AlreadyPurchased, purchase.SayOwned()},
                     {ItemNotPurchasable, purchase.SayOwned()}, // it has no further level
                     {NotEnoughPlayerLevel, askAgain},
                     {NotEnoughPlayerRating, askAgain},
                     {NotEnoughSoftCurrency, purchase.SayNotEnough()},
                     {NotEnoughHardCurrency, purchase.SayNotEnough()}}}
        .Run([id = weapon.WeaponId(), price](auto done, auto refused) {
            // Id and price are held by value, so the request carries the price the player agreed
            // to, whatever the configuration says by the time it is sent.
            LoadoutActions::Instance().BuyWeapon(id, price.type, static_cast<std::uint32_t>(price.Value()), done,
                                                 refused);
        });
}

void WeaponsScreen::Equip() {
    const Data::WeaponId weapon = CurrentRecord()->WeaponId();
    Account::Instance().SetWeaponIsNotNew(weapon, false);
    // WithWeapon works out the changed loadout and Save stores it under the same index. The place
    // is the one named by _isSecondary, even when primary weapons were offered for it.
    LoadoutEditing::Save(_presetIndex,
                         LoadoutEditing::WithWeapon(Account::Instance().GetPreset(_presetIndex), weapon, _isSecondary));
}

} // namespace Game::UI
