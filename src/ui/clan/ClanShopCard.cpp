#include "ui/clan/ClanShopCard.h"

#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "social/clan/ClanLooks.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClansConfig.h"
#include "ui/clan/ClanFlagView.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/KitContentView.h"
#include "ui/shop/RewardLook.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include <algorithm>

namespace Game::UI {

using Engine::Format;

REFLECT(ClanShopScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_nameLabel),
        FIELD(_descriptionLabel), FIELD(_colored), FIELD(_label), FIELD(_picture), FIELD(_icon), FIELD(_flagView),
        FIELD(_contentView), FIELD(_incrementLabel), FIELD(_colors), FIELD(_progressGroup), FIELD(_progressLabel),
        FIELD(_progressBar), FIELD(_remarkLabel), FIELD(_price), FIELD(_saleIndicator), FIELD(_buttonImage),
        FIELD(_canBuyColor), FIELD(_cantBuyColor))

namespace {

constexpr int shopCapacityIncrement = 5;

void SetPrice(ClanShopCard& card, int price) {
    card.price = price;
    card.sale = Price::GetSaleInfo(Price(Meta::Currency::Clan, price), {});
    card.canPress = Clan::Instance().IsLeader() && Clan::Instance().ClanCurrency() >= price;
    if (!Clan::Instance().IsLeader())
        card.remark = TextsManager::GetText("clan_shop_message_only_president_can_buy");
}

// The leader buys, and the clan pays for the level that he was asked about.
template <class Request, class Ask>
Engine::Action<> BuyUpgrade(const ClanShopCard& card, std::string nameKey, const Engine::Color& color,
                            std::string question, int (*level)(), Ask ask) {
    return [=, id = card.id, price = card.price] {
        const auto sayNotEnough = [=] {
            Popups().NotEnoughClanCurrencyToBuy(nameKey, color);
        };
        if (!Clan::Instance().IsLeader())
            return Say("clan_shop_message_only_president_can_buy")();
        if (Clan::Instance().ClanCurrency() < price)
            return sayNotEnough();
        using enum Meta::ClanBuyDefaultResultType;
        Operation<Request>{.question = price > 0 ? question : std::string(), // nothing to ask about a gift
                           .stake = price > 0 ? DialogStake::Price : DialogStake::Nothing,
                           .isWaitingHeard = true,
                           .refusals = {{NotPermitted, Say("clan_shop_message_only_president_can_buy")},
                                        {NotEnoughClanCurrency, sayNotEnough},
                                        {AlreadyPurchased, Say("dialog_message_error_during_perform_operation")}},
                           .otherwise = CloseDialog()}
            .Run([=, asked = level()](auto done, auto refused) {
                if (level() != asked) // bought on another device; the next one has another price
                    return Say("dialog_message_already_owned")();
                const auto cards = ClanShopCard::Upgrades();
                const auto now = std::ranges::find(cards, id, &ClanShopCard::id);
                if (now != cards.end() && now->price != price) // by newer configuration; the server isn't told it
                    return Say("dialog_price_was_changed")();
                ask(done, refused);
            });
    };
}

void AddTagColor(std::vector<ClanShopCard>& cards) {
    const ClansConfig& config = ClansConfig::Instance();
    const Meta::ClanInfo& clan = Clan::Instance().ClanInfo();
    const std::size_t next = clan.tagColor + 1u;
    if (next >= config.tagColors.size())
        return;
    const ClansConfig::TagColor& offered = config.tagColors[next];
    ClanShopCard& card = cards.emplace_back();
    card.id = "TagColor";
    card.name = TextsManager::GetText("clan_shop_item_clantag_upgrade_name");
    card.description = TextsManager::GetText("clan_shop_item_clantag_upgrade_desc");
    card.label = ClansConfig::FormatClanTag(clan.tag, offered.color);
    for (const ClansConfig::TagColor& color : config.tagColors)
        card.colors.push_back(color.color);
    card.offeredColor = next;
    SetPrice(card, offered.price);
    card.press = BuyUpgrade<Meta::BuyClanTagColorRequest>(
        card, "clan_shop_item_clantag_upgrade_name", offered.color,
        TextsManager::GetTextFormat("dialog_message_buy_for_currency_popup", card.name,
                                    UIConfig::FormatClanCurrency(offered.price), UIConfig::GetHexColor(offered.color)),
        [] { return int{Clan::Instance().ClanInfo().tagColor}; },
        [next, price = offered.price](auto done, auto refused) {
            ClanRequests::Instance().BuyClanTagColor(static_cast<std::uint8_t>(next), price, done, refused);
        });
}

void AddMembersLimit(std::vector<ClanShopCard>& cards) {
    const std::vector<int>& prices = ClansConfig::Instance().shopMembersLimitLevelPrices;
    const auto level = static_cast<std::size_t>(Clan::Instance().ShopCapacityLevel());
    if (level >= prices.size())
        return;
    const int capacity = Clan::Instance().ClanInfo().capacity;
    const Engine::Color& green = UIConfig::Instance().greenColor;
    ClanShopCard& card = cards.emplace_back();
    card.id = "MembersLimit";
    card.name = TextsManager::GetText("clan_settings_members_limit");
    card.description = TextsManager::GetTextFormat("clan_shop_members_limit_desc", shopCapacityIncrement);
    card.label = Format("{0} <color={2}>></color> {1}", capacity, capacity + shopCapacityIncrement,
                        UIConfig::GetHexColor(green));
    SetPrice(card, prices[level]);
    card.press = BuyUpgrade<Meta::BuyClanCapacityIncreaseRequest>(
        card, "clan_settings_members_limit", UIConfig::Instance().goldColor,
        TextsManager::GetTextFormat("clan_settings_members_limit_dialog", UIConfig::FormatClanCurrency(card.price),
                                    UIConfig::GetColorizedString(std::to_string(shopCapacityIncrement), green)),
        [] { return Clan::Instance().ShopCapacityLevel(); },
        [capacity, price = card.price](auto done, auto refused) {
            ClanRequests::Instance().BuyClanCapacityIncrease(
                static_cast<std::uint8_t>(capacity + shopCapacityIncrement), price, done, refused);
        });
}

Price PortionOf(const ClansConfig::MembersLimitLevel& level) {
    return {level.priceType, level.portionPriceValue};
}

void Donate(const Price& portion, int capacity, std::string question) {
    using Request = Meta::DonateToIncreaseClanCapacityRequest;
    using enum Request::ResponseType;
    const Purchase places{.itemName = "clan_settings_members_limit", .price = portion};
    const auto error = Say("dialog_message_error_during_perform_operation");
    Operation<Request>{.question = std::move(question),
                       .stake = DialogStake::Price,
                       .refusals = {{NoClan, error},
                                    {AlreadyIncreased, error},
                                    {NotEnoughSoftCurrency, places.SayNotEnough()},
                                    {NotEnoughHardCurrency, places.SayNotEnough()}},
                       .otherwise = CloseDialog()}
        .Run([=, asked = Clan::Instance().DonationCapacityLevel()](auto done, auto refused) {
            const auto& levels = ClansConfig::Instance().donationMembersLimitLevels;
            // The next places have another price, and so may these by newer configuration.
            if (Clan::Instance().DonationCapacityLevel() != asked ||
                (static_cast<std::size_t>(asked) < levels.size() && PortionOf(levels[asked]) != portion))
                return Say("dialog_price_was_changed")();
            ClanRequests::Instance().DonateToIncreaseClanCapacity(static_cast<std::uint8_t>(capacity), portion.type,
                                                                  portion.Value(), done, refused);
        });
}

// Members pay for it out of their own pockets, a little each.
void AddDonation(std::vector<ClanShopCard>& cards) {
    const ClansConfig& config = ClansConfig::Instance();
    const Clan& clan = Clan::Instance();
    const auto place = static_cast<std::size_t>(clan.DonationCapacityLevel());
    if (place >= config.donationMembersLimitLevels.size() ||
        !config.GetPermissionSet(clan.ClanInfo().entryPolicy, clan.Role()).clanMembersLimit)
        return;
    const ClansConfig::MembersLimitLevel& level = config.donationMembersLimitLevels[place];
    const std::int64_t saved = level.priceType == Meta::Currency::Soft ? clan.SoftCurrency() : clan.HardCurrency();
    const Price portion = PortionOf(level);
    const int increment = static_cast<int>(config.membersLimitIncrement);
    ClanShopCard& card = cards.emplace_back();
    card.id = "Donation";
    card.name = TextsManager::GetText("clan_settings_members_limit");
    card.description = TextsManager::GetTextFormat("clan_shop_donation_desc", increment);
    if (const auto* picture = UIConfig::Instance().GetCurrencySpriteReference(level.priceType == Meta::Currency::Soft
                                                                                  ? UIConfig::CurrencyPackType::Soft
                                                                                  : UIConfig::CurrencyPackType::Hard,
                                                                              level.requiredPriceValue, false))
        card.picture = *picture;
    card.increment = Format("+{0}", increment);
    card.progress = static_cast<float>(saved) / static_cast<float>(std::max(level.requiredPriceValue, 1));
    card.progressText = Format("{0} / {1}", UIConfig::FormatValueWithCurrencyDelimiter(saved),
                               UIConfig::GetPriceString(Price(level.priceType, level.requiredPriceValue)));
    card.sale = Price::GetSaleInfo(portion, {});
    card.canPress = portion.IsAffordable();
    card.press = [=, question = TextsManager::GetTextFormat(
                         "clan_settings_members_limit_dialog", UIConfig::GetPriceString(portion),
                         UIConfig::GetColorizedString(std::to_string(increment), UIConfig::Instance().greenColor))] {
        Donate(portion, Clan::Instance().ClanInfo().capacity + increment, question);
    };
}

void AddExtraMission(std::vector<ClanShopCard>& cards) {
    const auto& pools = ClanMissionsPoolsDataCollection::Instance().PoolLevels();
    const auto slot = static_cast<std::size_t>(Clan::Instance().MissionSlotsCount());
    if (slot >= pools.size())
        return;
    const ClanMissionsPoolData& pool = *pools[slot];
    ClanShopCard& card = cards.emplace_back();
    card.id = "ExtraMission";
    card.name = TextsManager::GetText("clan_shop_item_clanmission_name");
    card.description = TextsManager::GetText("clan_shop_item_clanmission_desc");
    if (!pool.ClanMissions().empty())
        card.picture = pool.ClanMissions().front().IconReference();
    card.increment = "+1";
    SetPrice(card, pool.Price());
    card.press = BuyUpgrade<Meta::BuyClanMissionSlotRequest>(
        card, "clan_shop_item_clanmission_name", UIConfig::Instance().goldColor,
        TextsManager::GetTextFormat("dialog_message_buy_for_currency_popup", card.name,
                                    UIConfig::FormatClanCurrency(card.price), UIConfig::Instance().GoldColorHex()),
        [] { return Clan::Instance().MissionSlotsCount(); },
        [slot, price = card.price](auto done, auto refused) {
            ClanRequests::Instance().BuyClanMissionSlot(static_cast<int>(slot), price, done, refused);
        });
}

void ShowReward(ClanShopCard& card, const KitReward& reward) {
    const RewardLook look = RewardLook::Of(reward);
    card.color = look.color;
    card.picture = look.picture;
    card.icon = look.icon;
    if (!look.HasPicture())
        card.model = reward;
    if (!look.name.empty())
        card.name = look.FullName();
}

} // namespace

std::vector<ClanShopCard> ClanShopCard::Upgrades() {
    std::vector<ClanShopCard> cards;
    AddTagColor(cards);
    AddMembersLimit(cards);
    AddDonation(cards);
    AddExtraMission(cards);
    return cards;
}

ClanShopCard ClanShopCard::Of(const ClanShopItemData& item, bool isEliteItem) {
    ClanShopCard card;
    card.id = Format("Item{0}", item.id);
    card.description = TextsManager::GetText("clan_shop_desc_unlocks_for_all_members");
    switch (item.type) {
    case ClanShopItemData::Type::ClanFlag:
        card.name = TextsManager::GetText("clan_settings_flag");
        card.flagId = item.clanFlagId;
        break;
    case ClanShopItemData::Type::ClanIcon: {
        const ClanIconData* icon = ClanIconIdExtensions::GetDataOrDefault(item.clanIconId);
        card.name = TextsManager::GetText("clan_settings_icon");
        card.icon = icon ? icon->Sprite() : nullptr;
        break;
    }
    case ClanShopItemData::Type::WeaponSkin: // for one kind of weapons
        card.description =
            TextsManager::GetText(UIConfig::Instance().GetWeaponHUDWeaponClassName(item.weaponClass, false)) + "\n" +
            card.description;
        [[fallthrough]];
    case ClanShopItemData::Type::Avatar:
    case ClanShopItemData::Type::Hat:
        ShowReward(card, item.Reward());
        break;
    case ClanShopItemData::Type::ClanTag:
        break;
    }
    SetPrice(card, Clan::Instance().GetClanShopItemPrice(item.id, isEliteItem));
    card.press = [id = item.id, isEliteItem] {
        if (Clan::Instance().IsLeader())
            ClanRequests::Instance().TryToBuyClanShopItem(id, isEliteItem);
        else
            Say("clan_shop_message_only_president_can_buy")();
    };
    return card;
}

void ClanShopScrollItemView::OnInit() {
    _button->onClick.Add(this, &ClanShopScrollItemView::OnClick);
}

void ClanShopScrollItemView::OnDataSet(const ClanShopCard* card) {
    GetSceneObject().name = card->id;
    _nameLabel->SetText(card->name);
    _descriptionLabel->SetText(card->description);
    for (Engine::Graphic* graphic : _colored)
        graphic->SetColor({card->color.r, card->color.g, card->color.b, graphic->GetColor().a});
    _label->SetText(card->label);
    _icon->Show(card->icon);
    if (card->picture.RuntimeKeyIsValid() && !card->icon)
        _picture->Load(card->picture);
    else
        _picture->Unload();
    _flagView->SetObjectActive(card->flagId.IsValidValue());
    if (card->flagId.IsValidValue())
        _flagView->Load(card->flagId, Clan::Instance().ClanInfo().tag);
    if (card->model)
        _contentView->Init(*card->model, VisualDataType::Reward, UsageContext::UI_ShopCard);
    else
        _contentView->Cleanup();
    _incrementLabel->SetText(card->increment);
    for (std::size_t i = 0; i < _colors.size(); ++i) {
        _colors[i]->SetObjectActive(i < card->colors.size());
        if (i < card->colors.size()) {
            _colors[i]->SetColor(card->colors[i]);
            _colors[i]->GetTransform().GetChild(0).SetObjectActive(i == card->offeredColor);
        }
    }
    _progressGroup->SetActive(!card->progressText.empty());
    _progressLabel->SetText(card->progressText);
    _progressBar->SetFillAmount(card->progress);
    _remarkLabel->SetText(card->remark);
    const bool isGift = card->sale.isFree && card->canPress;
    _price->SetData(card->action.empty() ? card->sale.actualPrice : card->action,
                    card->action.empty() || isGift ? card->sale : SaleInfo());
    _saleIndicator->SetData(card->sale);
    if (!isGift)
        _buttonImage->SetColor(!card->isOffered ? Engine::Color() : card->canPress ? _canBuyColor : _cantBuyColor);
}

void ClanShopScrollItemView::OnClick() {
    if (UIManager::Instance()->IsBusy())
        return;
    const Engine::Action<> press = Data()->press;
    onClick.Raise();
    press();
}

void ClanShopScrollItemView::Cleanup() {
    _picture->Unload();
    _flagView->Unload();
    _contentView->Cleanup();
}

} // namespace Game::UI
