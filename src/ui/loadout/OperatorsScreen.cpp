/*
 * Runs the hero catalogue for one loadout: it lists the playable heroes, shows the one looked at
 * with his outfit, talents and price, and unlocks, upgrades or equips him. SetData gives the
 * loadout and perhaps a recommended hero, and BeforeEnable falls back to the active loadout where
 * that was left out; the other methods then work on _presetIndex and _recommended. Show fills the
 * page from the account, with the help of ShowWays and ShowAdvertisement. Buy and Equip hand their
 * changes to LoadoutActions and LoadoutEditing instead of altering the hero here.
 */
#include "ui/loadout/OperatorsScreen.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "shop/ItemsList.h"
#include "shop/products/Kits.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/DependencyView.h"
#include "ui/loadout/HeroLook.h"
#include "ui/loadout/HeroPropertiesView.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderViews.h"
#include "ui/preview/StaticRenderers.h"
#include "ui/shop/AdvertisementRewards.h"
#include "ui/widgets/controls/HelpButton.h"

#include <algorithm>

namespace Game::UI {

REFLECT(OperatorsScreen, AbstractCatalogueScreen, FIELD(_nameLabel), FIELD(_propertiesView), FIELD(_addedNote),
        FIELD(_infoLabel), FIELD(_popupButton), FIELD(_buyButtonLabel), FIELD(_buyButtonBackImage), FIELD(_buyAlert),
        FIELD(_alreadyInUseLabel), FIELD(_operatorView), FIELD(_vipShopDependencyView), FIELD(_skinButton),
        FIELD(_skinLabel), FIELD(_skinBorder), FIELD(_skinPicture), FIELD(_skinAlert), FIELD(_hatButton),
        FIELD(_hatLabel), FIELD(_hatBorder), FIELD(_hatSign), FIELD(_hatPicture), FIELD(_hatAlert),
        FIELD(_talentsButton), FIELD(_talentsButtonLabel), FIELD(_showAdButton), FIELD(_adButtonEnableGroup),
        FIELD(_adButtonLabel), FIELD(_adButtonNotAvailableLabel), FIELD(_adsButtonAlert))

namespace {

// For the next level; the unlocking is the first one.
int RequiredShards(const HeroData& hero) {
    // The current level is the index of the next step: level 0 reads entry 0, the unlocking. At
    // the last level the result is 0, so a comparison with the shards in hand succeeds there, and
    // IsForSale has to tell that case apart.
    const std::size_t level = static_cast<std::size_t>(hero.ActualAccountData().level);
    return level < hero.upgrades.size() ? hero.upgrades[level].requiredShards : 0;
}

// As the first one whom everybody has may be.
bool IsInSeveralLoadouts(const HeroData& hero) {
    return std::ranges::count(Account::Instance().Presets(), hero.HeroId(), &AccountPreset::heroId) > 1;
}

// Sells nothing but outfits, of which one that the player lacks is the hero's; null for none.
const ProductPlacement* OutfitsOnSale(const HeroData& hero) {
    const auto isHis = [&hero](const Item& item) {
        return std::ranges::count(hero.skins, item.heroSkinId) > 0 && !item.IsUseless();
    };
    // The first fitting kit in the order of the tab is taken. An empty list finds no outfit of his
    // and so never counts, although the condition on the item types alone would accept it.
    for (const ProductPlacement* product : ProductPlacementCollection::Instance().GetProductsForTab(ShopTab::Sales))
        if (const auto* kit = dynamic_cast<const Kit*>(product))
            if (const ItemsList* list = KitItemsListIdExtensions::GetData(kit->KitItemsListId());
                list && std::ranges::any_of(list->items, isHis) &&
                std::ranges::all_of(list->items,
                                    [](const Item& item) { return item.type == Meta::KitRewardType::HeroSkin; }))
                return product;
    return nullptr;
}

} // namespace

void OperatorsScreen::Init() {
    // The hero is looked up at the click and not when the handler is added, so one handler serves
    // whoever is shown. His pointer is then copied into the callback, which may run after the
    // connection check, when this function has long returned.
    const auto leadsTo = [this](Engine::Button* button, auto open) {
        button->onClick.Add(this, [this, open] {
            if (const HeroData* hero = CurrentRecord(); hero && !UIManager::Instance()->IsBusy())
                UIManager::ProcessAfterConnectionCheck([=] { open(*hero); }, {}, true);
        });
    };
    leadsTo(_skinButton, [this](const HeroData&) { OnSkinButtonClick(); });
    leadsTo(_hatButton, [](const HeroData& hero) { UIManager::Instance()->ActivateHatsScreen(hero); });
    leadsTo(_showAdButton, [](const HeroData& hero) { AdvertisementRewards::WatchForShards(hero.HeroId()); });
    _talentsButton->onClick.Add(this, [this] { // they can be looked at without a connection
        if (const HeroData* hero = CurrentRecord(); hero && !UIManager::Instance()->IsBusy())
            UIManager::Instance()->ActivateTalentsScreen(hero->HeroId());
    });
}

// The flag tells BeforeEnable that the place was chosen for this opening and must not be replaced
// by the active loadout.
void OperatorsScreen::SetData(int presetIndex, const HeroData* recommended) {
    _isPlaceGiven = true;
    _presetIndex = presetIndex;
    _recommended = recommended;
}

// On a return the earlier loadout and recommendation stay. The flag is cleared last because
// SetData sets it as well; cleared before, it would survive a plain opening, and the next one
// would keep the old loadout instead of taking the active one.
void OperatorsScreen::BeforeEnable(EnableSate& state) {
    if (!state.isReturn && !_isPlaceGiven)
        SetData(Account::Instance().ActivePreset(), nullptr);
    _isPlaceGiven = false;
}

void OperatorsScreen::Disable() {
    _operatorView->Release();
    _skinPicture->Disable();
    _hatPicture->Disable();
    // The alert about shards for advertisements counts as seen when the screen is left, whichever
    // heroes were looked at.
    AlertManager::DeactivateAlerts<HeroShardsAdsAlert>();
}

void OperatorsScreen::ForgetNews(int filter) {
    // The recommendation ends with the first news that are forgotten, whatever the filter. After
    // that FirstFilter and FirstIndex go their usual way, and Buy no longer reports a purchase as
    // recommended.
    _recommended = nullptr;
    if (filter == static_cast<int>(PlayerProgressionConfig::Instance().LowestOperatorRarityToShowShardsAds()))
        AlertManager::DeactivateAlerts<HeroShardsAdsAlert>();
}

std::vector<const HeroData*> OperatorsScreen::Records() {
    const auto& playable = HeroesDataCollection::Instance().GetPlayableOperators();
    // The heroes are copied because the collection is constant and the sorting needs a list of its
    // own.
    std::vector<const HeroData*> heroes(playable.begin(), playable.end());
    DisplayOrderConfig::Sort(heroes, DisplayOrderConfig::Instance().heroes, &HeroData::HeroId);
    return heroes;
}

int OperatorsScreen::FilterOf(const HeroData& hero) const {
    return static_cast<int>(hero.rarity);
}

bool OperatorsScreen::IsEquipped(const HeroData& hero) const {
    // Only the loadout being edited counts. A hero who plays in another one is not equipped here,
    // and Show has a separate label for him.
    return Account::Instance().GetPreset(_presetIndex).heroId == hero.HeroId();
}

bool OperatorsScreen::IsOwned(const HeroData& hero) const {
    return hero.ActualAccountData().isUnlocked;
}

bool OperatorsScreen::IsForSale(const HeroData& hero) const {
    // Both the unlocking and the upgrades are sold, so an unlocked hero stays for sale until his
    // level equals the number of entries.
    return static_cast<std::size_t>(hero.ActualAccountData().level) < hero.upgrades.size();
}

bool OperatorsScreen::IsNew(const HeroData& hero) const {
    // The alert for advertisements belongs to no single hero, so while it is active it marks all
    // heroes of the rarity that it is about.
    return hero.HasAlert() ||
           (hero.rarity == PlayerProgressionConfig::Instance().LowestOperatorRarityToShowShardsAds() &&
            !AlertManager::GetAlerts<HeroShardsAdsAlert>().empty());
}

int OperatorsScreen::FirstFilter(const std::vector<ScrollRecord>& heroes) const {
    return _recommended ? FilterOf(*_recommended) : CatalogueScreen::FirstFilter(heroes);
}

// Without a recommendation at a hero who can be unlocked now, if there is one.
int OperatorsScreen::FirstIndex(const std::vector<ScrollRecord>& heroes) const {
    // Without a recommendation the pointer is null and matches no hero, so the search runs to the
    // end and the next step decides.
    const auto found = std::ranges::find_if(
        heroes, [this](const ScrollRecord& record) { return record.As<const HeroData>() == _recommended; });
    if (found != heroes.end())
        return static_cast<int>(found - heroes.begin());
    // The walk goes backwards, so the last hero in the list who can be unlocked wins. The index is
    // unsigned and is therefore compared before it is lowered: with 3 heroes the body sees 2, 1
    // and 0, and with none it isn't entered.
    for (std::size_t i = heroes.size(); i-- > 0;) {
        const HeroData& hero = *heroes[i].As<const HeroData>();
        if (!IsOwned(hero) && hero.ActualAccountData().shards >= RequiredShards(hero))
            return static_cast<int>(i);
    }
    return CatalogueScreen::FirstIndex(heroes);
}

void OperatorsScreen::Show(const HeroData& hero) {
    const auto& account = hero.ActualAccountData();
    const UIConfig& look = UIConfig::Instance();
    _nameLabel->SetText(hero.GetFormatedName(false));
    _propertiesView->SetData(hero);
    _addedNote->SetActive(_propertiesView->ShowsAdded());
    _popupButton->SetText(hero.popupDescription);
    _infoLabel->SetText(hero.GetFormattedDescription(account.level, false));
    RenderCharacterDisplayData shown;
    shown.character.heroSkinId = account.skinId;
    shown.character.hatId = account.hatId;
    // He may have no loadout and so no weapon chosen; the fallback to the primary one below is for
    // that.
    GiveWeapon(shown, ChosenWeaponOf(hero));
    shown.options.animation = OwnPoseOf(hero);
    shown.options.weaponDisplayFallback = RenderCharacterDisplayOptions::EWeaponDisplayType::Primary;
    _operatorView->Prepare(ERenderSceneType::Dynamic_EquipmentPreview, shown);
    ShowWays(hero);
    ShowAdvertisement(hero);
    // The placeholders are numbered because the colour stands before the sign in the text but
    // after it in the arguments. With 30 of 50 shards the second line reads 30 / 50 and then the
    // coloured sign.
    _buyButtonLabel->SetText(
        Engine::Format("{0}\n{1} / {2} <color={4}>{3}</color>",
                       TextsManager::GetText(account.isUnlocked ? "weapons_screen_upgrade" : "operators_screen_unlock"),
                       account.shards, RequiredShards(hero), look.gearCurrencySign,
                       UIConfig::GetHexColor(look.GetRarityColorSet(hero.rarity).color)));
    // Too few shards change the background and the alert, but the button isn't disabled here: Buy
    // answers a press by saying what is missing.
    const bool hasEnough = account.shards >= RequiredShards(hero);
    _buyButtonBackImage->SetEnabled(hasEnough);
    _buyAlert->SetActive(hasEnough);
    // The label is for a hero whom Equip would take out of exactly one other loadout. Whoever is
    // in several isn't exchanged, so nothing is said about him.
    _alreadyInUseLabel->SetObjectActive(!IsEquipped(hero) && !IsInSeveralLoadouts(hero) &&
                                        Account::Instance().IsHeroUsedInPresets(hero.HeroId()));
    _vipShopDependencyView->Clear();
    // The dependency is asked about only while he is locked and the shards fall short. If it
    // applies, its view takes the place of the buttons; with enough shards he can be unlocked
    // directly and they stay.
    if (!account.isUnlocked && account.shards < RequiredShards(hero) && _vipShopDependencyView->CheckDependency(hero))
        ShowButtons(false, false, false);
}

Data::WeaponId OperatorsScreen::ChosenWeaponOf(const HeroData& hero) const {
    const Account& account = Account::Instance();
    // The edited loadout goes first, as a hero in several may carry a different weapon in each. A
    // negative index means that he is in none, and the empty id is returned before it could be
    // used for a lookup.
    const int preset = IsEquipped(hero) ? _presetIndex : account.GetPresetIndexByHeroId(hero.HeroId());
    return preset < 0 ? Data::WeaponId() : account.GetPreset(preset).primaryWeaponId;
}

void OperatorsScreen::ShowWays(const HeroData& hero) {
    const UIConfig& look = UIConfig::Instance();
    const auto& account = hero.ActualAccountData();
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(account.skinId);
    // A locked hero shows the button too if he has more than one outfit to look at, while hats and
    // talents wait until he is unlocked.
    _skinButton->SetObjectActive(account.isUnlocked || account.suitableForDisplaySkinsCount > 1);
    _skinLabel->SetText(skin ? skin->GetFormatedName() : std::string());
    _skinBorder->SetColor(look.GetRarityColorSet(skin ? skin->rarity : hero.rarity).color);
    _skinPicture->SetData(&hero, skin, nullptr, true);
    _skinAlert->SetActive(AlertManager::HasAlert<HeroSkinAlert>(hero.HeroId()));
    const HatData* hat = HatIdExtensions::GetData(account.hatId);
    _hatButton->SetObjectActive(account.isUnlocked);
    _hatAlert->SetActive(!AlertManager::GetAlerts<HatAlert>().empty());
    // Without a chosen hat his own one is shown. If he has none either, the label takes the stock
    // name, the border turns white and the sign stands in for the picture, which is disabled so
    // that the previous hero's hat doesn't remain.
    if (!hat)
        hat = OwnHatOf(hero);
    _hatLabel->SetText(hat ? hat->GetFormatedName() : TextsManager::GetText(look.stockSkinNameFeminine));
    _hatBorder->SetColor(hat ? look.GetRarityColorSet(hat->rarity).color : look.whiteColor);
    _hatSign->SetActive(!hat);
    if (hat)
        _hatPicture->SetData(hat);
    else
        _hatPicture->Disable();
    // A hero may have no talent tree. The button is hidden then, and the count of nodes falls back
    // to 0 instead of reading through null.
    const TalentTreeData* tree = TalentTreeIdExtensions::GetData(hero.TalentTree());
    _talentsButton->SetObjectActive(account.isUnlocked && tree);
    _talentsButtonLabel->SetText(Engine::Format("{0} / {1}", Account::Instance().GetHeroTalents(hero.HeroId()).size(),
                                                tree ? tree->NodesCount() : 0));
}

void OperatorsScreen::ShowAdvertisement(const HeroData& hero) {
    // An empty text means that an advertisement can be watched now. Otherwise it is the reason for
    // waiting, which is shown on a button that stays visible but can't be pressed, so one value
    // decides the whole look.
    const std::string whyNot = AdvertisementRewards::WaitForShards();
    _showAdButton->SetObjectActive(AdvertisementRewards::AreShardsGiven(hero.HeroId()));
    _showAdButton->SetInteractable(whyNot.empty());
    _adButtonEnableGroup->SetActive(whyNot.empty());
    _adButtonNotAvailableLabel->SetText(whyNot);
    const UIConfig& look = UIConfig::Instance();
    _adButtonLabel->SetText(UIConfig::GetColorizedString(
        Engine::Format("+{0} {1}", PlayerProgressionConfig::Instance().CommonHeroShardsAdsReward(),
                       look.gearCurrencySign),
        whyNot.empty() ? look.GetRarityColorSet(hero.rarity).color : look.whiteColor));
    _adsButtonAlert->SetActive(whyNot.empty() && !AlertManager::GetAlerts<HeroShardsAdsAlert>().empty());
}

// The current hero isn't checked here, so this has to be reached through the handler from Init,
// which has found one before.
void OperatorsScreen::OnSkinButtonClick() {
    const HeroData& hero = *CurrentRecord();
    if (hero.ActualAccountData().suitableForDisplaySkinsCount > 1 || LocalSettings::Instance().TestMode())
        return UIManager::Instance()->ActivateOperatorSkinScreen(hero);
    const std::string text =
        TextsManager::GetTextFormat("operators_screen_only_one_outfit", hero.GetFormatedName(false));
    const ProductPlacement* sold = LaunchParams::WithoutMeta() ? nullptr : OutfitsOnSale(hero);
    if (!sold)
        return Popups().Refuse(text);
    // The product is kept by pointer until the player answers. The dialog is closed before the
    // shop opens, so it doesn't stay above it.
    const auto lookThere = [sold] {
        UIManager::Instance()->HideDialog();
        UIManager::Instance()->ActivateShopScreen(sold->TabId(), sold->id, true);
    };
    Popups().ShowDialogMessage(
        {.message = text,
         .confirm = {{.label = TextsManager::GetText(sold->nameLocalizationKey), .onClick = lookThere}},
         .cancel = {{.label = TextsManager::GetText("game_ok")}},
         .isRefusal = true});
}

void OperatorsScreen::Buy() {
    using enum Meta::UnlockShardedItemLevelRequest::ResponseType;
    const HeroData& hero = *CurrentRecord();
    const auto& account = hero.ActualAccountData();
    // Records are compared by address, which works because the list holds the collection's own
    // heroes and no copies. The report goes out before the shards are checked, so it tells of the
    // press and not of a completed purchase.
    if (&hero == _recommended) {
        _recommended = nullptr; // followed once
        const Price price{};    // he costs shards
        Report("RecommendationAccepted", {{"recommendationType", "operator"},
                                          {"actionType", "recommendationPurchase"},
                                          {"priceType", Engine::EnumName(price.type)},
                                          {"price", price.Value()},
                                          {"itemId", hero.id}});
    }
    // The text is made now and kept by value. The same refusal serves the check below and the
    // later answer to the request, when another hero may already be shown.
    const auto sayNotEnough = [text = PopupMessageManager::GetNotEnoughShardsMessageString(
                                   TextsManager::GetText(hero.name), hero.rarity, account.isUnlocked)] {
        Popups().Refuse(text);
    };
    // In test mode the request is sent even without enough shards, and the answer decides.
    if (account.shards < RequiredShards(hero) && !LocalSettings::Instance().TestMode())
        return sayNotEnough();
    // One press buys one step, unlike the automatic upgrade, which goes as far as the shards
    // reach. From level 0 it sends the price in entry 0 and level 1 as the goal. Both are fixed
    // before the request starts, so what is asked for is the price at the press.
    Operation<Meta::UnlockShardedItemLevelRequest>{
        // The button goes on to the next level, and he has perhaps pressed twice.
        .done =
            [this] {
                // The button is found from its label, as the selectable object above it.
                Engine::EventSystem::LetRead(
                    {_buyButtonLabel->GetSceneObject().GetComponentInParent<Engine::Selectable>()});
            },
        .refusals = {{RequiredShardsChanged, Say("dialog_price_was_changed")},
                     {NotEnoughShards, sayNotEnough},
                     {AlreadyUnlocked, Say("dialog_message_already_owned")}}}
        .Run([id = hero.HeroId(), shards = static_cast<std::uint32_t>(RequiredShards(hero)), level = account.level + 1](
                 auto done, auto refused) { LoadoutActions::Instance().UnlockHero(id, shards, level, done, refused); });
}

// Whoever is in another loadout changes places.
void OperatorsScreen::Equip() {
    const HeroData& hero = *CurrentRecord();
    const Account& account = Account::Instance();
    const AccountPreset& preset = account.GetPreset(_presetIndex);
    // The changes are gathered first and saved in one call, so both loadouts are still unchanged
    // when they are read. If loadout 0 has hero A and loadout 2 has B, equipping B in 0 gives the
    // pairs (0, with B) and (2, with A).
    std::vector<std::pair<int, AccountPreset>> changes = {{_presetIndex, LoadoutEditing::WithHero(preset, hero)}};
    // A hero in several loadouts has no single place to give up, so -1 leaves the others as they
    // are and only the edited one changes.
    const int other = IsInSeveralLoadouts(hero) ? -1 : account.GetPresetIndexByHeroId(hero.HeroId());
    if (const HeroData* before = HeroIdExtensions::GetData(preset.heroId); other >= 0 && before)
        changes.push_back({other, LoadoutEditing::WithHero(account.GetPreset(other), *before)});
    LoadoutEditing::Save(changes);
}

} // namespace Game::UI
