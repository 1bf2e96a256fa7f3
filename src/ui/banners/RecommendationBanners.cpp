#include "ui/banners/RecommendationBanners.h"

#include "account/Account.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "content/look/UIConfigSets.h"
#include "content/weapons/ModuleData.h"
#include "core/text/Percent.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "meta/ServerTime.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/VostrelinIdConfig.h"
#include "progression/teasers/BannerData.h"
#include "shop/PurchaseHelper.h"
#include "shop/VipShopData.h"
#include "shop/offers/RecommendationsConfig.h"
#include "shop/products/Bonuses.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/PassProducts.h"
#include "shop/products/RewardSquareData.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/preview/RenderViews.h"
#include "ui/shop/CurrencyBonus.h"
#include "ui/shop/KitContentView.h"
#include "ui/shop/ShopCard.h"
#include "ui/social/VostrelinIdDialog.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

namespace Game::UI {

REFLECT(BannerItemView, Engine::Component, FIELD(_titleLabel), FIELD(_descriptionLabel), FIELD(_priceLabel),
        FIELD(_oldPriceLabel), FIELD(_backImage), FIELD(_picture), FIELD(_kitContentView), FIELD(_profitGroup),
        FIELD(_profitLabel), FIELD(_limitedOfferGroup), FIELD(_timerLabel), FIELD(_bonuses), FIELD(_freeMark),
        FIELD(_freeLabel))
REFLECT(OfferBannerManager, AbstractBanner, FIELD(_bannerItemView), FIELD(_bannerItemVeiwCanvasGroup),
        FIELD(_periodicRewardProductId))
REFLECT(UpgradeRecommendationBanner, AbstractBanner, FIELD(_caption), FIELD(_priceLabel), FIELD(_readyToLabel),
        FIELD(_descriptionLabel), FIELD(_picture), FIELD(_kitContentView), FIELD(_moduleView), FIELD(_weaponClassImage),
        FIELD(_defaultView), FIELD(_vostrelinIdView))
REFLECT(VostrelinIdBannerView, Engine::Component, FIELD(_rewardLabel), FIELD(_rewardFormatString))

namespace {

// Shards have a price only while they are cheaper than usual. What isn't sold here says that there is more to know.
SaleInfo SaleOf(const ShopCard& card) {
    SaleInfo sale = card.choices.empty() ? card.sale : card.choices.front().sale;
    if (auto* shards = dynamic_cast<HeroShards*>(card.product)) {
        sale = shards->GetSaleInfo();
        if (!sale.showProfit)
            return {};
    }
    const auto bonus = FirstPurchaseBonusInfo::Actualize();
    if (const auto* shown = dynamic_cast<const DisplayOnlyProductPlacement*>(card.product))
        sale.actualPrice = TextsManager::GetText(shown->BannerPriceLabelString());
    else if (bonus && card.product == bonus->firstPurchaseBonus)
        sale.actualPrice = bonus->BonusValueString();
    else if (card.IsGiven() || dynamic_cast<const PeriodicReward*>(card.product))
        sale.actualPrice = card.remark;
    else if (sale.actualPrice.empty() && card.press)
        sale.actualPrice = TextsManager::GetText("clan_sale_more_info");
    return sale;
}

template <class... Kinds>
bool IsAny(const ProductPlacement& product) {
    return (dynamic_cast<const Kinds*>(&product) || ...);
}

} // namespace

// Some kits have one of their own, which takes the place of the texts.
void BannerItemView::ShowDescriptionOf(const AbstractKit* kit) {
    _kit = kit;
    KitDescriptionView* own = kit ? _kitContentView->ActiveKitDescriptionView() : nullptr;
    _titleLabel->SetObjectActive(!own);
    _descriptionLabel->SetObjectActive(!own);
    if (own)
        own->SetData(*kit);
}

void BannerItemView::SetData(const Recommendation& recommendation) {
    SaleInfo sale;
    Price price;
    std::string whatIsFree;
    Engine::Color back{0, 0, 0, 0};
    _titleLabel->SetColor(Engine::Color::White());
    _picture->Unload();
    _kitContentView->Cleanup();
    ShowDescriptionOf(nullptr);
    if (ProductPlacement* product = recommendation.product) {
        const ShopCard card = ShopCard::Of(*product, VisualDataType::Banner);
        _titleLabel->SetText(card.name);
        if (product->useNameColor)
            _titleLabel->SetColor(product->nameColor);
        const std::string& own = product->bannerDescriptionParams.textString;
        _descriptionLabel->SetText(
            card.descriptionText.empty()
                ? TextsManager::GetText(own.empty() ? product->cardDescriptionParams.textString : own)
                : card.descriptionText);
        sale = SaleOf(card);
        price = card.price;
        if (card.IsGiven())
            whatIsFree = card.action;
        if (card.portrait)
            _picture->Show(card.portrait);
        else if (card.content.elements.empty() && !card.thing)
            _picture->Load(card.picture);
        card.ShowContent(*_kitContentView);
        ShowDescriptionOf(dynamic_cast<const AbstractKit*>(product));
        _timeLeft = card.timeLeft;
        if (const auto* shown = dynamic_cast<const DisplayOnlyProductPlacement*>(product))
            back = shown->BannerBackImageColor();
    } else if (const Game::BannerData* banner = recommendation.banner) {
        _titleLabel->SetText(TextsManager::GetText(banner->TitleLocalizationKey()));
        _descriptionLabel->SetText({});
        sale.actualPrice = TextsManager::GetText(banner->DescriptionLocalizationKey());
        _picture->Show(banner->BackImageSprite());
        _timeLeft = [banner] {
            return static_cast<int>(Meta::ServerTime::GetRemainingSeconds(banner->EndTimestamp()));
        };
    }
    _backImage->SetColor(back);
    _bonuses->SetData(price);
    _freeMark->SetActive(!whatIsFree.empty());
    _freeLabel->SetText(whatIsFree);
    _priceLabel->SetText(sale.actualPrice);
    _oldPriceLabel->SetObjectActive(sale.showOldPrice);
    _oldPriceLabel->SetText(sale.oldPrice);
    _profitGroup->SetActive(sale.showProfit);
    _profitLabel->SetText(Percent(Engine::Format("-{0}", sale.profit)));
    _shownTime = -1;
    UpdateView();
}

void BannerItemView::UpdateView() {
    if (_kit)
        _kitContentView->UpdateView(*_kit);
    const int left = _timeLeft ? _timeLeft() : 0;
    if (left == std::exchange(_shownTime, left))
        return;
    _limitedOfferGroup->SetActive(left > 0);
    if (left > 0)
        _timerLabel->SetText(Utils::TimeFormatter::Format(left));
}

void BannerItemView::Unload() {
    _picture->Unload();
    _kitContentView->Cleanup();
}

bool OfferBannerManager::IsPeriodicRewardReady() const {
    const ProductPlacement* reward = PPIDExtensions::GetData(_periodicRewardProductId);
    return reward && reward->HasAlert();
}

// The first few of them also while they are waited for.
bool OfferBannerManager::IsPeriodicReward() const {
    if (_isKept)
        return true;
    const int limit = FirstPurchaseBonusInfo::Actualize()
                          ? 1
                          : PlayerProgressionConfig::Instance().PeriodicReward().startScreenButtonPeriods;
    return Account::Instance().ClaimedPeriodicRewards() < limit || IsPeriodicRewardReady();
}

BannerPriority OfferBannerManager::GetPriority() const {
    _logic.OnAccountChange(); // also while the reward comes first: he may claim it on another device
    if (IsPeriodicRewardReady() || (_isKept && !Engine::EventSystem::IsPointing()))
        return AlertedPriority();
    return IsPeriodicReward() || _logic.CurrentRecommendation() ? AbstractBanner::GetPriority()
                                                                : BannerPriority::Inactive;
}

void OfferBannerManager::OnTurn(bool isShown) {
    if (!isShown)
        _bannerItemView->Unload();
    else if (IsSwitching())
        ShowNext();
    else
        UpdateCard();
}

bool OfferBannerManager::IsSwitching() const {
    return !IsPeriodicReward() && RecommendationsConfig::Instance().recommendationShowTimeout >= 0 &&
           _logic.RecommendationsCount() > 1;
}

void OfferBannerManager::ShowNext() {
    _logic.PeakNewRecommendation();
    if (_logic.IsNewRecommendation() && _logic.CurrentRecommendation()->product)
        Utils::Analitycs::RewardAnalytics::ProductShow(_logic.CurrentRecommendation()->product,
                                                       Engine::EnumName(PurchaseContext::Recommendation),
                                                       AbstractOffer::ContextType::Unknown);
    UpdateCard();
}

std::optional<Recommendation> OfferBannerManager::Wanted() const {
    ProductPlacement* periodic = IsPeriodicReward() ? PPIDExtensions::GetData(_periodicRewardProductId) : nullptr;
    return periodic ? Recommendation{.product = periodic} : _logic.CurrentRecommendation();
}

void OfferBannerManager::UpdateCard() {
    _shown = Wanted();
    if (_shown)
        _bannerItemView->SetData(*_shown);
    _bannerItemVeiwCanvasGroup->SetShown(_shown.has_value());
    StartTime();
}

void OfferBannerManager::StartTime() {
    _switchTime = Engine::Time::Now() + RecommendationsConfig::Instance().recommendationShowTimeout;
}

// The same product may cost something else now, or be there to claim.
void OfferBannerManager::OnDataChanged() {
    if (_shown && Wanted() == _shown)
        _bannerItemView->SetData(*_shown);
}

bool OfferBannerManager::IsLeft() const {
    if (Engine::EventSystem::IsPointing())
        return Engine::Time::Now() > _switchTime;
    const Engine::SceneObject* selected = Engine::EventSystem::Current()->Selected();
    const AbstractScreen* screen = UIManager::Instance()->CurrentScreen();
    return selected && !IsSelected() && selected->GetTransform().IsChildOf(screen->GetTransform());
}

// Fades out before something else comes.
void OfferBannerManager::OnParentUpdate() {
    if (_isKept && IsLeft()) {
        _isKept = false;
        _logic.OnAccountChange();
    }
    if (Wanted() != _shown) // the account has changed
        UpdateCard();
    _bannerItemView->UpdateView();
    if (IsSelected())
        StartTime(); // for when the player leaves it: he may come back
    if (!IsSwitching() || Engine::Time::Now() < _switchTime || IsAwaited())
        return _bannerItemVeiwCanvasGroup->SetShown(_shown.has_value()); // also to who comes to it as it fades out
    _bannerItemVeiwCanvasGroup->Hide();
    if (!_bannerItemVeiwCanvasGroup->IsBusy())
        ShowNext();
}

void OfferBannerManager::OnClick() {
    if (_shown && _shown->banner)
        return _shown->banner->OnClick();
    if (!_shown || !_shown->product)
        return;
    ProductPlacement& product = *_shown->product;
    UIManager& manager = *UIManager::Instance();
    if (IsAny<PeriodicReward>(product) && product.HasAlert()) {
        _isKept = true;
        StartTime();
        return PurchaseHelper::TryToClaimPeriodicReward(); // it says how much
    }
    if (_isKept)
        return ShopCard::Of(product, VisualDataType::Banner).info(); // when the next one comes
    if (IsAny<DisplayOnlyProductPlacement, HeroAnnouncement, BlackFriday, GachaKitData, RewardSquareKitData,
              RewardSquareSpecialKitData>(product)) {
        if (const ShopCard card = ShopCard::Of(product, VisualDataType::Banner); card.press)
            card.press();
        return;
    }
    if (IsAny<FirstPurchaseBonus>(product))
        return manager.ActivateShopScreen(ShopTab::Sales, -1, true);
    if (IsAny<HeroShards, BonusProduct, PeriodicReward>(product))
        return manager.ActivateShopScreen(product.TabId(), product.id, true);
    const bool isCurrency = product.TabId() == ShopTab::HardCurrency || product.TabId() == ShopTab::SoftCurrency;
    if (isCurrency || !product.ShowAsOffer(PurchaseContext::Recommendation, AbstractOffer::ContextType::StartScreen))
        manager.ActivateShopScreen(product.TabId(), product.id);
}

BannerPriority UpgradeRecommendationBanner::GetPriority() const {
    _logic.OnAccountChange();
    return _logic.CurrentRecommendation() ? AbstractBanner::GetPriority() : BannerPriority::Inactive;
}

void UpgradeRecommendationBanner::OnTurn(bool isShown) {
    if (!isShown) {
        _kitContentView->Cleanup();
        _moduleView->Release();
        return _picture->Release();
    }
    _logic.PeakNewRecommendation();
    if (_logic.CurrentRecommendation())
        ShowRecommendation(*_logic.CurrentRecommendation());
}

// The player may have bought what it names, or the money for it is gone.
void UpgradeRecommendationBanner::OnParentUpdate() {
    if (const auto& current = _logic.CurrentRecommendation(); current && current != _shown)
        ShowRecommendation(*current);
}

void VostrelinIdBannerView::Enable() const {
    _rewardLabel->SetText(TextsManager::GetTextFormat(
        _rewardFormatString, UIConfig::FormatSoftCurrency(VostrelinIdConfig::Instance().SoftCurrencyReward())));
}

void UpgradeRecommendationBanner::ShowRecommendation(const Recommendation& shown) {
    _shown = shown;
    _defaultView->SetActive(!shown.isEmail);
    _vostrelinIdView->SetObjectActive(shown.isEmail);
    if (shown.isEmail)
        _vostrelinIdView->Enable();
    else
        ShowGear(shown);
    Tell("RecommendationShow");
}

void UpgradeRecommendationBanner::ShowGear(const Recommendation& shown) const {
    const bool isUpgrade = shown.weapon && !shown.module && shown.weapon->ActualAccountData().isUnlocked;
    const VipShopTreeNode* node = shown.vipShop ? shown.vipShop->VipShopTree().GetNode(shown.vipNodeId) : nullptr;
    const bool isFree = node && node->Price() == 0;
    _readyToLabel->SetText(TextsManager::GetText(isFree      ? "shop_card_free"
                                                 : isUpgrade ? "recommendation_banner_upgrade"
                                                             : "recommendation_banner_buy"));
    _descriptionLabel->SetText(shown.module   ? shown.weapon->GetFullFormattedName(true)
                               : shown.weapon ? TextsManager::GetText(shown.weapon->recommendationDescription)
                                              : std::string());
    _priceLabel->SetText(shown.price.IsValid() ? UIConfig::GetPriceString(shown.price) : std::string());
    const auto* images = shown.module ? UIConfig::Instance().GetWeaponHUDImages(shown.weapon->classType) : nullptr;
    _weaponClassImage->Show(images ? images->weaponSprite : nullptr);
    _moduleView->Release();
    if (shown.vipShop) {
        _caption->SetText(node ? TextsManager::GetText(node->NameLocalizationKey()) : std::string());
        _priceLabel->SetText(node && node->Price() > 0 ? UIConfig::FormatVipCurrency(node->Price()) : std::string());
        _picture->Show({});
        if (node)
            _kitContentView->Init(KitItemsListParser::GetVisualData(node->KitItemsListId(), node->KitTemplateId(),
                                                                    VisualDataType::Banner),
                                  UsageContext::UI_RewardTree);
    } else {
        _kitContentView->Cleanup();
        _caption->SetText(shown.module ? shown.module->FormattedName() : shown.weapon->GetFullFormattedName(true));
        _picture->Show(shown.module ? LoadoutLook() : LoadoutLook::Of(*shown.weapon));
        if (shown.module)
            _moduleView->Prepare(ERenderSceneType::Static_SingleModuleDefault,
                                 RenderModuleDisplayData{shown.module->ModuleId()});
    }
}

void UpgradeRecommendationBanner::Tell(std::string_view event) const {
    const Recommendation& shown = *_logic.CurrentRecommendation();
    if (shown.isEmail)
        return TellRecommendation(event, "connectVostrelinId", {}, -1);
    if (!shown.vipShop)
        return TellRecommendation(event, shown.module ? "module" : "weapon", shown.price,
                                  shown.module ? shown.module->id : shown.weapon->id);
    const VipShopTreeNode* node = shown.vipShop->VipShopTree().GetNode(shown.vipNodeId);
    TellRecommendation(event, event == "RecommendationClick" ? "vipShop" : "vipTreeNode",
                       Price(Meta::Currency::Vip, node ? node->Price() : 0), shown.vipNodeId);
}

void UpgradeRecommendationBanner::OnClick() {
    if (!_logic.CurrentRecommendation())
        return;
    Tell("RecommendationClick");
    const Recommendation shown = *_logic.CurrentRecommendation();
    UIManager& manager = *UIManager::Instance();
    if (shown.isEmail)
        UIManager::ProcessAfterConnectionCheck(&VostrelinIdDialog::Open, {}, true);
    else if (shown.vipShop)
        manager.ActivateVipShopScreen(*shown.vipShop, shown.vipNodeId);
    else if (shown.module)
        manager.ActivateWeaponModulesScreen(shown.weapon->WeaponId(), shown.module->ModuleId());
    else
        manager.ActivateWeaponsScreen(Account::Instance().ActivePreset(), !shown.weapon->IsPrimary(), shown.weapon);
}

} // namespace Game::UI
