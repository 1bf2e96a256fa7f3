/*
 * Lists the hats that a hero can wear, shows the chosen one on him, and lets the player buy it or
 * put it on. Records builds the list for the current hero and writes his id into every hat it goes
 * through; the helpers that tell what is worn or drawn read that id, so they answer for the hero
 * who was listed last. The list's cells and the screen use the same helpers, which keeps them
 * agreed on what is owned, worn or new. Show, Buy and Equip then work on a single hat.
 */
#include "ui/loadout/HatsScreen.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HatData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/text/Percent.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "social/clan/Clan.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/preview/RenderViews.h"
#include "ui/preview/StaticRenderers.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(HatScrollView, AbstractInfiniteScrollItemView, FIELD(_staticHatRenderer), FIELD(_border), FIELD(_nameLabel),
        FIELD(_button), FIELD(_priceLabels), FIELD(_priceLabelGroup), FIELD(_saleLabelGroup), FIELD(_profitLabel),
        FIELD(_alert), FIELD(_clanLabelGroup), FIELD(_clanLabels), FIELD(_clanLabel), FIELD(_clanLabelBack),
        FIELD(_selectedGroup), FIELD(_selectedMark), FIELD(_selectedBack), FIELD(_eventTimerGroup),
        FIELD(_eventTimerLabel))
REFLECT(HatsScreen, AbstractCatalogueScreen, FIELD(_operatorView), FIELD(_nameLabel), FIELD(_buyButtonLabel),
        FIELD(_buyButtonBack), FIELD(_oldPriceLabel), FIELD(_focusBorderImage))

namespace {

// "No hat" is one, too.
bool IsStock(const HatData& hat) {
    // Records gives its stock hat a hero and a name but no id, and the id is what tells it apart
    // here.
    return !hat.HatId().IsValidValue();
}

bool IsClanOwned(const HatData& hat) {
    const Clan& clan = Clan::Instance();
    // The stock hat is ruled out first, so the clan isn't asked about a hat without a valid id.
    return !IsStock(hat) && !clan.IsEmpty() && clan.HasItem(hat.id, ClanShopItemData::Type::Hat);
}

bool IsUnlocked(const HatData& hat) {
    return IsStock(hat) || Account::Instance().IsHatUnlocked(hat.HatId());
}

// To the player, or to his clan.
bool IsNewHat(const HatData& hat) {
    // A hat of the clan can be new in two ways, by its own alert or by the clan's; either is
    // enough.
    return !IsStock(hat) && (hat.HasAlert() || (IsClanOwned(hat) && Clan::Instance().IsNewClanHat(hat.HatId())));
}

// The stock hat is the one that belongs to the hero's skin.
const HatData* ShownFor(const HatData& hat) {
    if (!IsStock(hat))
        return &hat;
    const HeroData* hero = HeroIdExtensions::GetData(hat.heroId);
    // Null when the hero has no data; the cell then switches its renderer off.
    return hero ? OwnHatOf(*hero) : nullptr;
}

// The hat that a hero comes with is none of the player's.
bool IsWorn(const HatData& hat) {
    const Data::HatId worn = Account::Instance().GetSelectedHeroHat(hat.heroId);
    const HatData* data = HatIdExtensions::GetData(worn);
    // The stock entry also counts as worn while the hero has a default hat selected, though the
    // ids differ. The data is checked because the selected id may lead to none.
    return worn == hat.HatId() || (IsStock(hat) && data && data->isDefaultHat);
}

} // namespace

void HatScrollView::OnInit() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void HatScrollView::OnDataSet(const HatData* hat) {
    // Forgets the last hat's time. Otherwise a cell that gets another hat with as much time left
    // would keep the old text.
    _previousExpirationTime = -1;
    UpdateHatView(*hat);
}

void HatScrollView::OnCanvasEnabled() {
    if (Data())
        UpdateHatView(*Data());
}

void HatScrollView::Cleanup() {
    _staticHatRenderer->Disable();
}

void HatScrollView::UpdateView() {
    // Runs on updates, so only the timer is refreshed here; the rest waits for new data or for the
    // canvas to be enabled.
    if (Data() && CanvasEnabled())
        UpdateEventHatTimer(*Data());
}

void HatScrollView::UpdateHatView(const HatData& hat) {
    const UIConfig::RarityColorSet& look = UIConfig::Instance().GetRarityColorSet(hat.rarity);
    const bool isClanOwned = IsClanOwned(hat), isTemporary = !IsStock(hat) && hat.IsTemporary();
    if (const HatData* shown = ShownFor(hat))
        _staticHatRenderer->SetData(shown);
    else
        _staticHatRenderer->Disable();
    _border->SetColor(look.color);
    _nameLabel->SetText(hat.GetFormatedName());
    _alert->SetActive(IsNewHat(hat));

    // A temporary hat shows its timer and not the clan's label, even when the clan owns it.
    _clanLabelGroup->SetActive(isClanOwned && !isTemporary);
    const auto& clanKey = UIConfig::Instance().GetRarityColorSet(Meta::ItemRarity::Clan).localizationKey;
    for (Engine::UIText* label : _clanLabels)
        label->SetText(TextsManager::GetText(clanKey));
    _clanLabel->SetColor(look.textColor);
    _clanLabelBack->SetColor(look.backColor);

    _selectedGroup->SetActive(IsWorn(hat));
    _selectedBack->SetColor(look.backColor);
    _selectedMark->SetColor(look.textColor);

    // Only a hat that the player can still buy for himself shows a price: an unlocked, clan-owned
    // or temporary one doesn't, nor does one without a valid base price.
    const bool hasPrice = !IsUnlocked(hat) && !isClanOwned && !isTemporary && hat.BasePrice().IsValid();
    _priceLabelGroup->SetActive(hasPrice);
    if (hasPrice) {
        const SaleInfo sale = Price::GetSaleInfo(hat.BasePrice(), hat.SalePrice());
        _saleLabelGroup->SetActive(sale.showProfit);
        _profitLabel->SetText(Percent(Engine::Format("-{0}", sale.profit), 10));
        // The labels carry the base price; a sale shows only as the profit beside it.
        for (Engine::UIText* label : _priceLabels)
            label->SetText(UIConfig::GetPriceString(hat.BasePrice()));
    }
    // Has to come before the timer's update, which does nothing while this group is inactive.
    _eventTimerGroup->SetActive(isTemporary);
    UpdateEventHatTimer(hat);
}

void HatScrollView::UpdateEventHatTimer(const HatData& hat) {
    if (!_eventTimerGroup->IsActiveSelf())
        return;
    const int left = static_cast<int>(hat.ExpirationTime());
    // The text is rewritten only when the whole number changes: as long as 59 is left, repeated
    // calls end here.
    if (left == std::exchange(_previousExpirationTime, left))
        return;
    // A hat can run out while it is listed, since Records checks the time only when it builds the
    // list. The cell then says that it is unavailable.
    _eventTimerLabel->SetText(
        left < 1 ? TextsManager::GetText("str_raduzeviv2020_hat_unavailable")
                 : TextsManager::GetTextFormat("str_raduzeviv2020_hat_available", Utils::TimeFormatter::Format(left)));
}

void HatsScreen::BeforeEnable(EnableSate& state) {
    _operatorData.Settle(state.isReturn);
}

const Data::AbstractData* HatsScreen::Subject() const {
    return &*_operatorData;
}

std::vector<const HatData*> HatsScreen::Records() {
    const auto order = [this](const HatData* hat) {
        // False sorts before true, so owned hats come first, and rarity decides within each half:
        // an owned hat of rarity 3 has the key (false, 3) and precedes a locked one with (true,
        // 1).
        return std::pair(!IsOwned(*hat), hat->rarity);
    };
    std::vector<const HatData*> hats;
    for (HatData* hat : HatsDataCollection::Instance().GetItems(false)) {
        // Written into the collection's own record, not a copy, so it changes with each hero whose
        // list is built.
        hat->heroId = _operatorData->HeroId();
        const bool isListed = !hat->hideIfLocked || IsOwned(*hat);
        const bool isOver = hat->IsTemporary() && hat->ExpirationTime() <= 0;
        // The place is searched in a list that is already sorted, which upper_bound requires. It
        // finds the end of equal keys, so hats with the same key keep the collection's order.
        if (isListed && !isOver && std::ranges::count(hat->excludedHeroes, hat->heroId) == 0)
            hats.insert(std::ranges::upper_bound(hats, order(hat), {}, order), hat);
    }
    // With no hat to choose from, the stock entry isn't offered alone.
    if (hats.empty())
        return {};
    // Made once and used for every later list; only its hero and name are set again.
    if (!_stockHat)
        _stockHat = &Engine::ConfigAsset::Create<HatData>();
    _stockHat->heroId = _operatorData->HeroId();
    _stockHat->name = UIConfig::Instance().stockSkinNameFeminine;
    // Goes in after the sorting, so it stands first whatever its rarity.
    hats.insert(hats.begin(), _stockHat);
    return hats;
}

int HatsScreen::FilterOf(const HatData& hat) const {
    return static_cast<int>(hat.rarity);
}

bool HatsScreen::IsEquipped(const HatData& hat) const {
    return IsWorn(hat);
}

bool HatsScreen::IsOwned(const HatData& hat) const {
    // A hat of the clan can be worn without being bought, so it counts as owned and sorts with the
    // player's own.
    return IsUnlocked(hat) || IsClanOwned(hat);
}

bool HatsScreen::IsNew(const HatData& hat) const {
    return IsNewHat(hat);
}

// A hat that was just bought comes first.
int HatsScreen::FirstIndex(const std::vector<ScrollRecord>& hats) const {
    // If several were just bought, the first in list order wins; if none was, the usual choice
    // applies.
    for (std::size_t i = 0; i < hats.size(); ++i)
        if (Account::Instance().WasHatJustBought(hats[i].As<const HatData>()->HatId()))
            return static_cast<int>(i);
    return CatalogueScreen::FirstIndex(hats);
}

bool HatsScreen::ShouldScrollOnDataChanged() const {
    return Account::Instance().HasJustBoughtHats();
}

void HatsScreen::ForgetNews(int rarity) {
    // The clan keeps the news of its hats itself, so its rarity is cleared there and the others in
    // the account.
    if (static_cast<Meta::ItemRarity>(rarity) == Meta::ItemRarity::Clan)
        Clan::Instance().ResetAllClanHatsAlerts();
    else
        Account::Instance().ResetHatAlertsByRarity(static_cast<Meta::ItemRarity>(rarity));
}

void HatsScreen::Disable() {
    _operatorView->Release();
}

void HatsScreen::Show(const HatData& hat) {
    RenderCharacterDisplayData hero;
    // The hero wears his current skin, so the hat is seen with what he really has on.
    hero.character.heroSkinId = _operatorData->ActualAccountData().skinId;
    hero.character.hatId = hat.HatId();
    hero.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    _operatorView->Prepare(ERenderSceneType::Dynamic_EquipmentPreview, hero);
    // Looking at a hat clears both kinds of news that IsNewHat checks; clearing one alone could
    // leave the dot on.
    if (IsClanOwned(hat))
        Clan::Instance().SetClanHatIsNotNew(hat.HatId(), true);
    if (!IsStock(hat))
        Account::Instance().SetHatNotNew(hat.HatId());
    _nameLabel->SetText(Utils::StringUtils::ToUpper(hat.GetFormatedName()));
    _focusBorderImage->SetColor(UIConfig::Instance().GetRarityColorSet(hat.rarity).color);
    // Set before the early return, so that the old price of the last hat doesn't stay beside one
    // that isn't for sale.
    _oldPriceLabel->SetObjectActive(IsForSale(hat) && hat.SalePrice().IsValid());
    if (!IsForSale(hat))
        return;
    ShowPrice(*_buyButtonLabel, *_buyButtonBack, Price::GetActualPrice(hat.BasePrice(), hat.SalePrice()));
    _oldPriceLabel->SetText(Price::GetSaleInfo(hat.BasePrice(), hat.SalePrice()).oldPrice);
}

void HatsScreen::Buy() {
    const HatData& hat = *CurrentRecord();
    // The same calculation as in Show, so the price asked for is the one on the button unless the
    // hat's prices have changed since.
    const Price price = Price::GetActualPrice(hat.BasePrice(), hat.SalePrice());
    const Purchase purchase{.itemName = hat.name, .price = price, .hatId = hat.HatId()};
    if (!LoadoutEditing::AreLooksSold() || !purchase.CanPay())
        return;
    // The id is copied into the callbacks, so the check for completion still concerns this hat if
    // another is chosen meanwhile. In test mode the hat is put on without a purchase.
    Operation<Meta::BuyHatRequest>{
        .question = purchase.Question(),
        .thing = purchase.Thing(),
        .stake = DialogStake::Price,
        .isOver = [id = hat.HatId()] { return Account::Instance().IsHatUnlocked(id); },
        .inTestMode = [this] { Equip(); },
        .refusals = {{Meta::BuyResult::PossibleDataMismatch, Say("dialog_price_was_changed")},
                     {Meta::BuyResult::PurchaseUnavailable, purchase.SayOwned()}}}
        .Run([id = hat.HatId(), price](auto done, auto refused) {
            // Sends the price that the question showed, by type and value. A refusal for
            // mismatched data is then explained to the player as a changed price.
            LoadoutActions::Instance().BuyHat(id, price.type, static_cast<std::uint32_t>(price.Value()), false, false,
                                              done, refused);
        });
}

void HatsScreen::Equip() {
    // With the stock entry chosen, this passes on its id without a valid value, by which IsStock
    // knows it.
    LoadoutEditing::ChangeHat(_operatorData->HeroId(), CurrentRecord()->HatId());
}

} // namespace Game::UI
