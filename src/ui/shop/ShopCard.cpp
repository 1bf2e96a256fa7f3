/*
 * Turns a product into a ShopCard: its texts, pictures, prices, remaining time and what a press
 * does. ShopCard::Of sets defaults common to products, then runs the Describe overload of each
 * listed class the product belongs to, and later ones overwrite earlier ones. Small helpers put
 * the card into a state: Sell for a purchase, LeadTo for another screen, Give for something free,
 * ChoiceOf for one of several sets. Many closures keep references to the product, so it has to
 * outlive the card.
 */
#include "ui/shop/ShopCard.h"

#include "account/Account.h"
#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "content/heroes/HeroData.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/startup/LaunchParams.h"
#include "core/text/Percent.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "guide/SOAction.h"
#include "meta/ServerTime.h"
#include "meta/messages/EconomyMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/passes/PassInfo.h"
#include "progression/schedule/AbstractTimer.h"
#include "shop/ItemsListExtensions.h"
#include "shop/PurchaseHelper.h"
#include "shop/products/Advertisements.h"
#include "shop/products/Bonuses.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/EliteClanPass.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Intel.h"
#include "shop/products/KitSet.h"
#include "shop/products/PassProducts.h"
#include "shop/products/RewardSquareData.h"
#include "shop/products/StarterKit.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanSaleData.h"
#include "ui/banners/RecommendationLogic.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/AdvertisementRewards.h"
#include "ui/shop/ChooseGiftAddresseePopup.h"
#include "ui/shop/IntelWorkshopPopup.h"
#include "ui/shop/KitContentItems.h"
#include "ui/shop/KitContentView.h"
#include "ui/shop/PeriodicRewardMessage.h"
#include "ui/shop/PiggyBankView.h"
#include "ui/shop/RandomRewardPreviews.h"
#include "ui/shop/RewardLook.h"

namespace Game::UI {

namespace {

template <IPurchasable T>
void Sell(ShopCard& card, const T& thing, const Price& basePrice, const Price& salePrice) {
    // The price and the sale info come from the same pair, so the amount and the discount shown
    // agree.
    card.price = Price::GetActualPrice(basePrice, salePrice);
    card.sale = Price::GetSaleInfo(basePrice, salePrice);
    // A price in real money is written by the store, which not every device has.
    card.action = card.sale.actualPrice.empty() ? TextsManager::GetText("shop_card_buy") : card.sale.actualPrice;
    // The thing is held by reference. The caller's done runs when the purchase succeeds.
    card.buy = [&thing](const Engine::Action<>& done) {
        PurchaseHelper::TryToBuy(thing, {.success = done});
    };
}

void LeadTo(ShopCard& card, const Engine::Action<>& press) {
    // A base class may have called Sell on this card already. Its price and purchase must go, or
    // the card would both sell and lead away.
    card.price = {};
    card.sale = {};
    card.buy = {};
    card.action = TextsManager::GetText("shop_card_look");
    card.press = press;
}

void Give(ShopCard& card, std::string_view actionKey, const Engine::Action<>& press) {
    // The whole SaleInfo is replaced, so a discount or price text set earlier doesn't stay beside
    // the free offer.
    card.sale = {.isFree = true};
    card.action = TextsManager::GetText(actionKey);
    card.press = press;
}

template <IPurchasable Set>
ShopChoice ChoiceOf(std::string title, const Set& set, const Engine::Color& color) {
    // The set is copied into the closure, unlike in Sell, so the choice stays good when the set it
    // was made from is gone.
    return {std::move(title),
            Price::GetSaleInfo(set.basePrice, set.salePrice),
            color,
            [set] { PurchaseHelper::TryToBuy(set); },
            {}};
}

Engine::Color ColorOf(Meta::ItemRarity rarity) {
    return UIConfig::Instance().GetRarityColorSet(rarity).color;
}

// What goes beyond the goal is told only where it is kept for the next one.
void SetProgress(ShopCard& card, int value, int goal, bool isRestKept = false) {
    // With a goal of 100, a value of 130 reads 100 / 100, or 130 / 100 where the rest is kept.
    card.remark = Engine::Format("{0} / {1}",
                                 UIConfig::FormatValueWithCurrencyDelimiter(isRestKept ? value : std::min(value, goal)),
                                 UIConfig::FormatValueWithCurrencyDelimiter(goal));
    // The bar stops at 1 in either case. A goal of 0 or less counts as reached, which also avoids
    // the division.
    card.progress = goal > 0 ? std::min(1.0f, static_cast<float>(value) / static_cast<float>(goal)) : 1;
}

// What a card of each kind has of its own. Cards of derived classes get that of their bases, too.

void Describe(ShopCard& card, const AbstractKit& kit) {
    // This is the base for the kits, and overloads that run later replace parts of it: some lead
    // elsewhere, which takes the sale away again.
    card.content = KitItemsListParser::GetVisualData(kit, card.place);
    card.signBoard = &kit.KitSignBoard();
    Sell(card, kit, kit.BasePrice(), kit.SalePrice());
}

void Describe(ShopCard& card, const Kit& kit) {
    // The first case that fits wins. For a limit of 3 with 1 bought, the remark says 2 are left.
    // The extras are named only for a list of several items that gives as many results as it has
    // items.
    if (kit.Modifier()) // an offer of his own is good for one purchase, and the others have their usual price
        card.remark = TextsManager::GetText("purchases_limit_own_price");
    else if (kit.PurchasesLimit() > 1)
        card.remark = TextsManager::GetTextFormat(
            "purchases_limit", kit.PurchasesLimit() - Account::Instance().GetPurchasesCount(kit.ProductPlacementId()));
    else if (const ItemsList* list = KitItemsListIdExtensions::GetData(kit.KitItemsListId());
             list && list->items.size() > 1 && list->resultCount == std::ssize(list->items)) // all of them come
        card.remark = KitContentValueView::TextOfExtras(kit.KitItemsListId());
}

// From the smallest saving to the largest; nothing when all are the same or something isn't cheaper at all.
std::string SavingsOf(const ClanSaleData& sale) {
    std::vector<int> savings;
    // Ids that find no kit are skipped and don't count as 0. A kit without a discount does count
    // as 0, which makes the whole range empty.
    for (const ClanSaleData::Sale& offer : sale.Sales())
        if (const auto* kit =
                ProductPlacementCollection::Instance().GetItem<ClanSaleKit>(offer.clanSaleKitId.Value())) {
            const SaleInfo info = Price::GetSaleInfo(kit->BasePrice(), kit->SalePrice());
            savings.push_back(info.showProfit ? info.profit : 0);
        }
    if (savings.empty())
        return {};
    // Savings of 10, 25 and 40 become 10-40 with the percent sign. Minmax needs at least one
    // value, hence the return above.
    const auto [least, most] = std::ranges::minmax(savings);
    return least == most || least == 0 ? std::string() : Percent(Engine::Format("{0}-{1}", least, most));
}

// In the shop it stands for the whole sale.
void Describe(ShopCard& card, const ClanSaleKit& kit) {
    const ClanSaleData* sale = kit.ActiveClanSaleData();
    // Without a running sale the card stays as the earlier overloads left it.
    if (!kit.Enabled() || !sale)
        return;
    card.name = sale->FullTitle();
    card.descriptionText = TextsManager::GetText(sale->ShopCardDescriptionKey());
    card.color = sale->SaleColor();
    card.remark = TextsManager::GetText("clan_sale_kit_bonus_text");
    card.timeLeft = [] {
        return ActiveClanSaleState::Instance().TimeLeft();
    };
    LeadTo(card, [] { UIManager::Instance()->ActivateClanShopScreen(); });
    // LeadTo has just cleared the sale. The range and its badge are separate fields and stand for
    // the discounts of the whole sale.
    card.saleRange = SavingsOf(*sale);
    card.saleBadge = &sale->ShopPreviewSaleIndicatorSettings();
}

void Describe(ShopCard& card, const GachaKitData& kit) {
    // An account without a record of this kit keeps the usual text and content.
    const auto* owned = Account::Instance().GetGachaKit(kit.GachaKitId());
    if (owned && owned->AllPurchased())
        card.descriptionText = TextsManager::GetText("gacha_all_received");
    // Who has what it stands for sees the rarest that he can still win.
    else if (owned && ItemsList::IsUseless(kit.KitItemsListId())) {
        // Rewards already won, and alternative ones, get the largest float, so min_element passes
        // over them and finds the smallest weight among the rest. If nothing else is left it
        // yields the first reward. The list must not be empty, as the result is dereferenced.
        const auto chance = [owned](const GachaReward& reward) {
            return owned->IsPurchased(reward) || reward.IsAlternative() ? std::numeric_limits<float>::max()
                                                                        : reward.weight;
        };
        card.content =
            KitItemsListParser::GetVisualData(*std::ranges::min_element(kit.rewards, {}, chance), card.place);
    }
    card.timeLeft = [&kit] {
        return kit.TimeLeft();
    };
    LeadTo(card, [&kit] { UIManager::Instance()->ActivateGachaScreen(&kit); });
}

bool IsTreasureEmpty() {
    const auto* pass = Account::Instance().GetRewardPassInfo(RewardSquareData::CurrentInstance().RewardPassDataId());
    // The pass has to be passed as well as without rewards to claim. Without pass info the answer
    // is no, so the card doesn't call it done.
    return pass && pass->passed && !pass->HasReadyToClaimRewards();
}

// Who has the whole square reads so, and a banner leads him to what it opened.
void Describe(ShopCard& card, const RewardSquareKitData& kit) {
    const bool isPassed = RewardSquareData::CurrentInstance().IsPassed();
    if (isPassed)
        card.descriptionText = TextsManager::GetText(IsTreasureEmpty() ? "reward_pass_done" : "reward_square_passed");
    card.timeLeft = [&kit] {
        return kit.TimeLeft();
    };
    // Apart from the banner the card keeps leading to the square, even when it is complete.
    if (isPassed && card.place == VisualDataType::Banner)
        LeadTo(card, [] { UIManager::Instance()->ActivateRewardSquareSpecialScreen(); });
    else
        LeadTo(card, [] { UIManager::Instance()->ActivateRewardSquareScreen(); });
}

void Describe(ShopCard& card, const RewardSquareSpecialKitData&) {
    // Unlike the square's own card this one has a single target, and only its text depends on the
    // state.
    if (IsTreasureEmpty())
        card.descriptionText = TextsManager::GetText("reward_pass_done");
    LeadTo(card, [] { UIManager::Instance()->ActivateRewardSquareSpecialScreen(); });
}

void Describe(ShopCard& card, KitSet& kits) {
    // The card shows one content for the whole product, while the sets below differ in quantity
    // and price.
    card.content = KitItemsListParser::GetVisualData(kits.KitItemsListId(), kits.KitBundleViewTemplateId(), card.place,
                                                     kits.ProductPlacementId());
    card.signBoard = &kits.KitSignBoard();
    for (const KitSet::Set& set : kits.Sets()) {
        // The wording follows the number: 1 takes the key for a single item, 5 takes the one for
        // several. The number stands before the upper-case text.
        const std::string& key =
            set.quantity == 1 ? kits.singleItemSetLocalizationKey : kits.multipleItemsSetLocalizationKey;
        card.choices.push_back(
            ChoiceOf(Engine::Format("{0} {1}", set.quantity, Utils::StringUtils::ToUpper(TextsManager::GetText(key))),
                     set, Engine::Color::White()));
    }
}

void Describe(ShopCard& card, HeroShards& shards) {
    if (const HeroData* hero = HeroIdExtensions::GetData(shards.heroId)) {
        // The card shows the hero's shards as one thing, which ShowContent prefers over a content
        // list.
        KitReward& look = card.thing.emplace();
        look.type = Meta::KitRewardType::HeroShards;
        look.heroId = shards.heroId;
        const HeroData::AccountData& owned = hero->ActualAccountData();
        const auto level = static_cast<std::size_t>(owned.level);
        // The level is also the index of the next upgrade. At the top level there is none, so
        // progress and the text about enough shards are left out.
        if (level < hero->upgrades.size()) {
            const int needed = hero->upgrades[level].requiredShards;
            // Surplus shards stay visible: 30 owned with 20 needed reads 30 / 20 with a full bar.
            SetProgress(card, owned.shards, needed, true);
            // At level 0 this text is left out even when the shards suffice.
            if (owned.level > 0 && owned.shards >= needed)
                card.descriptionText = TextsManager::GetText("shop_shards_enough");
        }
        // This wraps the remark that SetProgress wrote, so it must come after it. At the top level
        // that middle part is whatever the remark held before.
        card.remark = Engine::Format("{0}   {1} {2}",
                                     TextsManager::GetTextFormat("loadout_level", owned.level, hero->upgrades.size()),
                                     card.remark, UIConfig::Instance().gearCurrencySign);
    }
    if (shards.Modifier()) { // the player's own offer
        // The offer line is appended to a text. If nothing has replaced the usual description yet,
        // it is fetched first so that it isn't lost.
        if (card.descriptionText.empty())
            card.descriptionText = TextsManager::GetText(card.description->textString);
        card.descriptionText += "\n" + TextsManager::GetText("offer_for_one_purchase");
    }
    card.color = ColorOf(shards.ShardsRarity());
    // The card has no sale of its own here, since the sets carry the prices. The saving goes to
    // the badge, and only where the product has one.
    if (const SaleInfo sale = shards.GetSaleInfo(); sale.showProfit && card.saleBadge)
        card.saleRange = Percent(Engine::Format("-{0}", sale.profit));
    // Shards for watching an advertisement come as the first choice, before the sets that are paid
    // for. This choice also gets a function to wait with, where ChoiceOf leaves that place empty.
    if (AdvertisementRewards::AreShardsGiven(shards.heroId))
        card.choices.push_back({UIConfig::FormatShards(PlayerProgressionConfig::Instance().CommonHeroShardsAdsReward(),
                                                       shards.ShardsRarity()),
                                {.isFree = true, .actualPrice = TextsManager::GetText("shop_card_watch")},
                                card.color,
                                [hero = shards.heroId] { AdvertisementRewards::WatchForShards(hero); },
                                &AdvertisementRewards::WaitForShards});
    for (const HeroShards::Set& set : shards.UsefulSets())
        card.choices.push_back(ChoiceOf(UIConfig::FormatShards(set.quantity, shards.ShardsRarity()), set, card.color));
}

void Describe(ShopCard& card, const Intel& intel) {
    card.picture = Configs::IntelVisualConfig::GetIntelSpriteReference(intel.Rarities());
    // If every set is paid in plans the card becomes a converter: it lists what the player owns
    // and leads to the workshop, without choices. An intel without sets goes the same way, as
    // all_of is true for an empty range.
    if (std::ranges::all_of(intel.Sets(), &Price::IsPriceIntelType,
                            [](const IntelSet& set) { return set.ActualPrice().type; })) {
        using enum Meta::ItemRarity;
        const auto owned = [](Meta::ItemRarity rarity) {
            return UIConfig::FormatIntelCurrency(Account::Instance().GetIntelCount(rarity), rarity);
        };
        card.descriptionText = TextsManager::GetTextFormat(
            "module_scheme_convertor_desc_new", Engine::Format("{0} {1} {2}\n{3} {4}", owned(Legendary), owned(Epic),
                                                               owned(Rare), owned(Uncommon), owned(Common)));
        return LeadTo(card, [&intel] { IntelWorkshopPopup::Open(intel); });
    }
    // The sets stay on offer below even when the player has no more use for plans.
    if (!Intel::IsOfUse())
        card.descriptionText = TextsManager::GetText("shop_plans_done");
    for (const IntelSet& set : intel.Sets()) {
        card.choices.push_back(
            ChoiceOf(Configs::IntelVisualConfig::NameOf(set.quantity, set.rarity), set, ColorOf(set.rarity)));
        ShopChoice& choice = card.choices.back();
        choice.isRecommended = set.isRecommendation;
        // A price in plans is preceded by how many the player has: 12 owned against a price of 20
        // reads 12/20. The owned part takes the colour of the rarity being paid, not of the one
        // bought.
        if (const Meta::Currency paid = set.ActualPrice().type; Price::IsPriceIntelType(paid))
            choice.sale.actualPrice =
                UIConfig::GetColorizedString(Engine::Format("{0}/", Account::Instance().GetIntelCount(paid)),
                                             ColorOf(Price::ConvertIntelTypeToItemRarity(paid))) +
                choice.sale.actualPrice;
    }
}

void Describe(ShopCard& card, ComboCurrencyPack& packs) {
    using enum Meta::ComboCurrencyVariant;
    // A kit card has room for both packs with their discounts, other places show just the second
    // one's picture.
    if (card.place == VisualDataType::Kit)
        for (const auto& pack : {packs.GetCurrencyPack(First), packs.GetCurrencyPack(Second)})
            card.packs.push_back({pack.currencySprite, pack.salePercent});
    else
        card.portrait = packs.GetCurrencyPack(Second).currencySprite;
    LeadTo(card, [&packs] { packs.ShowAsOffer(PurchaseContext::Shop, AbstractOffer::ContextType::ShopScreen); });
}

// Some names say how many there are.
std::string TitleOf(const GoodsSetData::Goods& goods) {
    const std::string name = goods.Name();
    // The count is looked for in its formatted form, as it would stand in the name. A name such as
    // 10 Boxes with a value of 10 stays alone, a plain Boxes gets the reward's description on a
    // second line.
    const bool isCounted = name.find(UIConfig::FormatValueWithCurrencyDelimiter(goods.RewardValue())) != name.npos;
    return isCounted ? name : name + "\n" + goods.RewardDescription();
}

void Describe(ShopCard& card, const GoodsSetData& set) {
    card.picture = set.BackImage();
    // Setting the label here keeps ShopCard::Of from filling in the general one for cards with
    // choices.
    card.action = TextsManager::GetText("shop_card_choose_goods");
    for (const GoodsSetData::Goods* goods : set.GetActiveGoods()) {
        ShopChoice& choice = card.choices.emplace_back();
        choice.title = TitleOf(*goods);
        choice.sale = Price::GetSaleInfo(goods->price, {});
        // Being available for free isn't enough: the account must also hold a record for these
        // goods in this set.
        const auto* free =
            goods->availableForFree ? Account::Instance().GetFreeGoods(set.ProductPlacementId(), goods->id) : nullptr;
        // The free sale replaces the priced one set above. Where goods are sent to others, the
        // text tells how many free ones there are.
        if (free)
            choice.sale = {.isFree = true,
                           .actualPrice = set.IsToSend()
                                              ? TextsManager::GetTextFormat("ny22_gift_free_desc", free->amount)
                                              : TextsManager::GetText("shop_card_free")};
        // To send goods the player first picks who gets them, and the popup takes it from there.
        // Otherwise the set is bought for himself at once.
        choice.buy = [&set, goods] {
            if (set.IsToSend())
                ChooseGiftAddresseePopup::Open(set, *goods);
            else
                set.TryToBuy(goods->id);
        };
    }
}

void Describe(ShopCard& card, const StarterKit& kit) {
    card.descriptionText = kit.GetDescription(card.place == VisualDataType::Banner);
    // Sell is used for the price and its label. Its sale info and purchase are replaced right
    // after, because the kit has its own sale and is bought through its offer window.
    Sell(card, kit, kit.BasePrice(), kit.SalePrice());
    card.sale = kit.GetSaleInfo();
    card.buy = {};
    card.press = [&kit] {
        kit.ShowAsOffer(PurchaseContext::Shop, AbstractOffer::ContextType::ShopScreen);
    };
    // A border colour set for the product stays, as does the colour of weapon kits. The others
    // take the colour of the hero's rarity.
    if (!kit.useBorderColor && kit.Type() != StarterKit::KitType::Weapon)
        card.color = ColorOf(kit.HeroRarity());
    // The countdown is overridden with 0 here, although the offer itself may still have a time
    // limit.
    if (!kit.showLimitedTimerInUI)
        card.timeLeft = [] {
            return 0;
        };
    card.remark = KitContentValueView::TextOfExtras(kit.AdditionalRewardsListId());
    // The number of kits is the fallback when there are no additional rewards to describe.
    if (card.remark.empty() && kit.KitsLenghtForUI() > 0)
        card.remark = TextsManager::GetTextFormat("starter_kit_more", kit.KitsLenghtForUI());
    // The kit's shown content is turned into a temporary item list, so that the common parser can
    // lay it out. Hero, weapon, skin and avatar are added in this order, as far as the kit has
    // them.
    const StarterKit::Content& shown = kit.ShownContent();
    ItemsList list;
    // The returned reference is for use at once: the next add may move the items in the vector.
    const auto add = [&list](Meta::KitRewardType type) -> Item& {
        Item& item = list.items.emplace_back();
        item.type = type;
        return item;
    };
    if (shown.hero)
        add(Meta::KitRewardType::Hero).heroId = shown.hero->HeroId();
    if (shown.weapon)
        add(Meta::KitRewardType::Weapon).weaponId = shown.weapon->WeaponId();
    if (shown.weaponSkin)
        add(Meta::KitRewardType::WeaponSkin).weaponSkinId = shown.weaponSkin->WeaponSkinId();
    if (shown.avatar)
        add(Meta::KitRewardType::Avatar).avatarId = shown.avatar->AvatarId();
    // Without a look the content stays what it was, and the cleanup below works on that.
    if (const auto* look = KitBundleViewTemplateIdExtensions::GetData(kit.KitBundleViewTemplateId()))
        card.content = KitItemsListParser::GetVisualData(list, *look, card.place, kit.ProductPlacementId());
    // The weapon wears the skin in any case.
    if (!kit.EnableWeaponSkinOnContentView() || !shown.weaponSkin)
        std::erase_if(card.content.elements,
                      [](const auto& element) { return element.type == VisualElementType::WeaponSkin; });
}

void Describe(ShopCard& card, const PiggyBankData& bank) {
    card.picture = PictureOf(bank.KitItemsListId());
    card.info = &PiggyBankInfoMessage::TryToShow;
    const auto& saved = Account::Instance().ActivePiggyBank();
    // Without a bank in progress there is no progress remark, and with one the count stops at the
    // capacity.
    if (saved)
        SetProgress(card, saved->progress, bank.Capacity());
    // The active bank is looked up at each call, since it may have ended after the card was built.
    // A negative remainder becomes 0.
    card.timeLeft = [] {
        const auto& active = Account::Instance().ActivePiggyBank();
        return active ? std::max(0, active->SecondsRemaining()) : 0;
    };
    // Until the bank is ready the card shows progress and its info, but this overload puts nothing
    // on sale.
    if (saved && saved->IsReadyToBuy())
        Sell(card, bank, bank.BasePrice(), bank.SalePrice());
}

void Describe(ShopCard& card, const PeriodicReward& reward) {
    const Account& account = Account::Instance();
    card.remark =
        PlayerProgressionConfig::Instance().GetNextPeriodicRewardText(account, account.IsClubPassActive(), -1);
    if (const auto* cash = UIConfig::Instance().GetCurrencySpriteReference(UIConfig::CurrencyPackType::Soft, 1, false))
        card.picture = *cash;
    card.timeLeft = [&reward] {
        return reward.TimeLeft();
    };
    if (!reward.HasAlert()) {
        // The gain is kept as it was when the card was built, while the time left is read at the
        // press.
        card.info = [&reward, gain = card.remark] {
            Popups().Refuse(TextsManager::GetTextFormat("periodic_reward_not_ready", gain,
                                                        Utils::TimeFormatter::Format(reward.TimeLeft())));
        };
        return;
    }
    // A custom reward is claimed straight away. The ordinary one opens its message first, which
    // receives the claim as a callback.
    Give(card, "shop_card_claim", [&reward] {
        if (PlayerProgressionConfig::Instance().IsCustomPeriodicReward(Account::Instance()))
            PurchaseHelper::TryToClaimPeriodicReward();
        else
            PeriodicRewardMessage::Open(reward, &PurchaseHelper::TryToClaimPeriodicReward);
    });
}

void Describe(ShopCard& card, const RandomAdsKit& kit) {
    const int seen = Account::Instance().RandomAdsKitCounter();
    const ItemsList* list = KitItemsListIdExtensions::GetData(kit.ItemsListId());
    // The first line tells how many views bring how many results, the second what one view pays. A
    // missing list is told as 0 results.
    card.descriptionText = Engine::Format(
        "{0}\n{1}",
        TextsManager::GetTextFormat(kit.cardDescriptionParams.textString, kit.AdsCount(), list ? list->resultCount : 0),
        TextsManager::GetTextFormat(kit.AdBonusDescriptionLocalizationKey(),
                                    UIConfig::FormatSoftCurrency(kit.AdRewardCurrency())));
    card.content = KitItemsListParser::GetVisualData(kit.ItemsListId(), kit.KitBundleViewTemplateId(), card.place,
                                                     kit.ProductPlacementId());
    SetProgress(card, seen, kit.AdsCount());
    card.tellsSeconds = true;
    card.timeLeft = [&kit] {
        return kit.TimeLeft();
    };
    // Enough views open the claim even while the wait for the next view is running. With 3 of 5
    // seen the card offers to watch, provided the wait is over. Otherwise it gets no press from
    // here and just counts down.
    if (seen >= kit.AdsCount())
        Give(card, "shop_card_claim", [&kit] { AdvertisementRewards::Claim(kit); });
    else if (kit.TimeLeft() == 0)
        Give(card, "shop_card_watch", [&kit] { AdvertisementRewards::WatchFor(kit); });
}

void Describe(ShopCard& card, Ads& reward) {
    const bool isDoubled = Account::Instance().InstantRewardIsDoubled(), isInClan = !Clan::Instance().IsEmpty();
    const TextParams& usual = isInClan ? reward.clanMemebersCardDescriptionParams : reward.cardDescriptionParams;
    // Clan membership and a doubled reward give four cases. The text is fetched from the undoubled
    // variant in each, so the look and the words may come from different parameters.
    card.description = !isDoubled ? &usual
                       : isInClan ? &reward.doubledClanMemebersCardDescriptionParams
                                  : &reward.doubledCardDescriptionParams;
    // The doubled ones only have another look.
    if (const std::string text = TextsManager::GetText(usual.textString); isDoubled)
        card.descriptionText =
            Engine::Format("{0}\n\n{1}\n{0}", text, TextsManager::GetText("advertisment_first_view_bonus"));
    if (const auto* cash = UIConfig::Instance().GetCurrencySpriteReference(UIConfig::CurrencyPackType::Soft, 1, false))
        card.picture = *cash;
    // When no advertisement may be shown now, the card explains it in the remark and can't be
    // pressed through Give.
    if (Ads::ShouldShowInstantAds())
        Give(card, "shop_card_watch", [&reward] { AdvertisementRewards::WatchFor(reward); });
    else
        card.remark = TextsManager::GetText("ads_shards_shop_phase2");
}

int EventShopTimeLeft() {
    // Players who don't take part in the event shop get 0, even while its end lies ahead.
    return EventShopData::IsActiveForPlayer()
               ? Meta::ServerTime::GetRemainingSeconds(EventShopData::CurrentEndTimestamp())
               : 0;
}

void Describe(ShopCard& card, const BonusProduct& bonus) {
    // If the gift is the whole list, the card lays it out in full. Otherwise the first thing's
    // picture has to stand for it, and a text tells what the gift is.
    if (const Data::KitItemsListId gift = bonus.Gift(); gift == bonus.ItemsList()) {
        card.content =
            KitItemsListParser::GetVisualData(gift, bonus.KitTemplate(), card.place, bonus.ProductPlacementId());
    } else {
        card.picture = PictureOf(gift);
        card.descriptionText = ItemsListExtensions::GetDescription(KitItemsListIdExtensions::GetData(gift));
    }
    SetProgress(card, bonus.ProductsBought(), bonus.BuyThreshold());
    // The countdown of the event replaces the default one on banners only.
    if (card.place == VisualDataType::Banner)
        card.timeLeft = &EventShopTimeLeft;
    // Reaching the claim makes the card stand out and gives it a press. Before that it just
    // reports how far the purchases have come.
    card.isHighlighted = bonus.CanClaim();
    if (!card.isHighlighted)
        return;
    Give(card, "shop_card_claim", [&bonus] { PurchaseHelper::TryToClaimBonusProduct(bonus); });
}

void Describe(ShopCard& card, const SalePass& pass) {
    if (const auto* picture =
            UIConfig::Instance().GetCurrencySpriteReference(UIConfig::CurrencyPackType::Event, 1, false))
        card.picture = *picture;
    const ItemsList* gift = KitItemsListIdExtensions::GetData(pass.Gift());
    // Progress counts the total of event currency and stops at the threshold: 1,200 towards 1,000
    // reads as 1,000 of 1,000.
    SetProgress(card, static_cast<int>(Account::Instance().TotalEventCurrency()), pass.CurrencyThreshold());
    if (!pass.CanClaim())
        return;
    Give(card, "shop_card_claim", [&pass, gift] {
        // The box opens from the success callback, so a refused claim shows no reward. It presents
        // the first item of the gift, and nothing opens when the list is missing or empty.
        PurchaseHelper::TryToClaimSalePass(pass, [&pass, gift] {
            if (gift && !gift->items.empty())
                UIManager::Instance()->ActivateKitOpeningScreen(
                    pass, {ItemConvertor::ConvertItemToKitReward(gift->items.front())}, {});
        });
    });
}

void Describe(ShopCard& card, const EliteBattlePass& pass) {
    const BattlePassInfo* info = Account::Instance().GetBattlePassInfo();
    // Once the basic rewards are claimed, the offer's description takes the place of the usual
    // one.
    if (info && info->allBasicRewardsClaimed)
        card.description = &pass.offerDescriptionParams;
    // The pass info is asked for anew at each call and not captured, since the account may have no
    // battle pass by then. That case gives 0.
    card.timeLeft = [] {
        const BattlePassInfo* current = Account::Instance().GetBattlePassInfo();
        return current ? static_cast<int>(current->EndTimeout()) : 0;
    };
    // An unset image leaves the card's picture alone instead of clearing it.
    if (pass.defaultImage.RuntimeKeyIsValid())
        card.picture = pass.defaultImage;
    // The empty sale price means that the pass is sold at its base price, without a discount.
    Sell(card, pass, pass.price, {});
}

void Describe(ShopCard& card, const BattlePassPoints&) {
    // The points borrow the picture of the running battle pass. Each link may be missing, and then
    // the card keeps the picture it had.
    if (const BattlePassInfo* info = Account::Instance().GetBattlePassInfo(); info && info->passData->productPlacement)
        card.picture = info->passData->productPlacement->defaultImage;
}

void Describe(ShopCard& card, const EliteClanPass& pass) {
    // As with the battle pass, a clan pass that has ended by the time of the call gives 0.
    card.timeLeft = [] {
        const ClanPassInfo* current = Account::Instance().GetClanPassInfo();
        return current ? current->EndTimeout() : 0;
    };
    if (pass.defaultImage.RuntimeKeyIsValid())
        card.picture = pass.defaultImage;
    Sell(card, pass, pass.price, {});
}

int ClubPassTimeLeft() {
    return Meta::ServerTime::GetRemainingSeconds(static_cast<int>(Account::Instance().SubscriptionExpireTime()));
}

// Who has it sees how long it lasts.
void Describe(ShopCard& card, const ClubPass& pass) {
    // The icon of the last division set serves as the portrait, so the order of the sets matters
    // here.
    if (const auto& divisions = PlayerProgressionConfig::Instance().divisionSets; !divisions.empty())
        card.portrait = divisions.back().Icon();
    // Only players without an active pass get a price and a purchase. The others get another
    // description and a countdown to its end.
    if (!Account::Instance().IsClubPassActive())
        return Sell(card, pass, pass.price, {});
    card.description = &pass.ActivatedCardDescriptionParams();
    card.timeLeft = &ClubPassTimeLeft;
}

// As a kit it may be bought again, for the days after.
void Describe(ShopCard& card, const ClubPassKit&) {
    if (!Account::Instance().IsClubPassActive())
        return;
    // The purchase isn't touched, so this changes just the text and the countdown.
    card.descriptionText = TextsManager::GetText("shop_club_pass_active");
    card.timeLeft = &ClubPassTimeLeft;
}

void Describe(ShopCard& card, const DisplayOnlyProductPlacement& product) {
    const Reward::RewardDescription& reward = product.RewardDescription();
    card.content = KitItemsListParser::GetVisualData(reward.rewardListId, reward.templateId, card.place,
                                                     product.ProductPlacementId(), reward.visualDataModifier);
    // A timer of the product takes precedence over the default offer timeout.
    if (AbstractTimer* timer = product.Timer())
        card.timeLeft = [timer] {
            return timer->TimeLeft;
        };
    // Without an action the card is there to be looked at and gets no press.
    if (product.OnClickAction())
        LeadTo(card, [&product] { product.OnClickAction()->Execute(); });
}

void Describe(ShopCard& card, const BlackFriday&) {
    card.picture = EventShopData::CurrentInstance().SubviewData().ImageReference();
    card.timeLeft = &EventShopTimeLeft;
    // The tab is chosen at the press, so a card built during the event still leads to the sales
    // once it is over.
    LeadTo(card, [] {
        UIManager::Instance()->ActivateShopScreen(
            EventShopData::IsActiveForPlayer() ? ShopTab::EventKits : ShopTab::Sales, -1, true);
    });
}

void Describe(ShopCard& card, const HeroAnnouncement& announcement) {
    KitReward hero;
    hero.type = Meta::KitRewardType::HeroSkin;
    hero.heroSkinId = announcement.CharacterData().character.heroSkinId;
    card.thing = hero;
    // The owner is looked up by the skin's id, as the announcement names a skin and not a hero.
    const HeroData* owner = HeroesDataCollection::Instance().GetItem(hero.heroSkinId);
    LeadTo(card,
           [owner] { UIManager::Instance()->ActivateOperatorsScreen(Account::Instance().ActivePreset(), owner); });
}

void Describe(ShopCard& card, const FirstPurchaseBonus& bonus) {
    card.picture = PictureOf(bonus.itemsListId);
    // The bonus is brought up to date at each call, so the countdown falls to 0 when there is no
    // bonus any more.
    card.timeLeft = [] {
        const auto info = FirstPurchaseBonusInfo::Actualize();
        return info ? info->EndTimeout() : 0;
    };
    if (const auto info = FirstPurchaseBonusInfo::Actualize())
        card.remark = info->BonusValueString();
    card.remarkLook = &bonus.bonusValueCardDescriptionParams;
    card.action = TextsManager::GetText("shop_card_get_gold");
    // This sets a press without LeadTo, because the label is its own. Nothing is sold on the card
    // itself, the bonus belongs to purchases on the currency page.
    card.press = [] {
        UIManager::Instance()->ActivateShopScreen(ShopTab::HardCurrency, -1, true);
    };
}

template <class... Kinds>
void DescribeAsEachOf(ShopCard& card) {
    // The null pointer carries only the type, since templates can't be listed by value here. The
    // dynamic_cast then accepts derived products too, and the comma fold runs the kinds strictly
    // from left to right.
    const auto describeAs = [&]<class Kind>(Kind*) {
        if (Kind* product = dynamic_cast<Kind*>(card.product))
            Describe(card, *product);
    };
    (describeAs(static_cast<Kinds*>(nullptr)), ...);
}

// A look into what it can give.
Engine::Action<> InfoOf(const ProductPlacement& product) {
    // This kit is checked before the settings, so it has its info even without an info button
    // configured.
    if (const auto* kit = dynamic_cast<const RandomAdsKit*>(&product))
        return [kit] {
            if (const ItemsList* list = KitItemsListIdExtensions::GetData(kit->ItemsListId()))
                UIManager::Instance()->ActivateRandomKitScreen(*kit, list->items, {});
        };
    const ProductPlacement::InfoButton* settings = product.InfoButtonSettings();
    // An empty action tells that there is nothing to look into.
    if (!settings)
        return {};
    const auto* kit = dynamic_cast<const AbstractKit*>(&product);
    // The rewards screen wins when both flags are set. Both flags need a kit, so for other
    // products they have no effect.
    if (kit && settings->_useKitRewardsPreviewScreen)
        return [kit] {
            UIManager::Instance()->TryToActivateRewardsPreviewScreen(*kit, {}, false);
        };
    if (kit && settings->_useRandomOutfitPreviewScreen)
        return [kit] {
            RewardPreview{kit->KitItemsListId(), kit->KitOpeningData()}.Open();
        };
    if (const auto* kits = dynamic_cast<const KitSet*>(&product))
        return [kits] {
            RewardPreview{kits->KitItemsListId(), kits->KitOpeningData()}.Open();
        };
    return [&product, kit] {
        // The simplified window is tried first for a kit with a list. If it doesn't take the list,
        // or there is none, the product shows its full offer.
        const ItemsList* list = kit ? KitItemsListIdExtensions::GetData(kit->KitItemsListId()) : nullptr;
        if (!list || !TryToShowSimplifiedWindow(*list))
            product.ShowAsOffer(PurchaseContext::Shop, AbstractOffer::ContextType::Unknown);
    };
}

} // namespace

ShopCard ShopCard::Of(ProductPlacement& product, VisualDataType place) {
    ShopCard card;
    card.place = place;
    card.product = &product;
    card.name = TextsManager::GetText(product.nameLocalizationKey);
    card.description = &product.cardDescriptionParams;
    if (product.useBorderColor)
        card.color = product.BorderColor();
    // A product without an offer timeout counts as 0. The function is asked again whenever the
    // time is needed, so the card needn't be rebuilt for it.
    card.timeLeft = [&product] {
        return product.GetOfferTimeout().value_or(0);
    };
    card.saleBadge = product.SaleIndicatorSettings();
    // This comes before the descriptions, so that a kind with its own info, such as the piggy
    // bank, can replace it.
    card.info = InfoOf(product);
    // Order matters: a base class must stand before those derived from it, or its general values
    // would overwrite the special ones. AbstractKit therefore comes before Kit, and Kit before the
    // kinds of kits. A new kind needs its Describe overload and a place in this list.
    DescribeAsEachOf<AbstractKit, Kit, ClanSaleKit, GachaKitData, RewardSquareKitData, RewardSquareSpecialKitData,
                     KitSet, HeroShards, Intel, ComboCurrencyPack, GoodsSetData, StarterKit, PiggyBankData,
                     PeriodicReward, RandomAdsKit, Ads, BonusProduct, SalePass, EliteBattlePass, BattlePassPoints,
                     EliteClanPass, ClubPass, ClubPassKit, DisplayOnlyProductPlacement, BlackFriday, HeroAnnouncement,
                     FirstPurchaseBonus>(card);
    // The general label fills in just where a card has choices and no description has named an
    // action.
    if (!card.choices.empty() && card.action.empty())
        card.action = TextsManager::GetText("shop_card_choose");
    return card;
}

bool ShopCard::HasAlert() const {
    // When launched without meta, cards stay without alerts whatever the product says.
    return product->HasAlert() && !LaunchParams::WithoutMeta();
}

void ShopCard::ShowContent(KitContentView& view, UsageContext context) const {
    // A single thing wins over the content list. It still has to be told the place, whereas the
    // content was laid out for the place when it was made.
    if (thing)
        view.Init(*thing, place, context);
    else
        view.Init(content, context);
}

} // namespace Game::UI
