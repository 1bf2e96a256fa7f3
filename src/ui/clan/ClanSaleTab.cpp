#include "ui/clan/ClanSaleTab.h"

#include "account/Account.h"
#include "account/KitReward.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "guide/AlertManager.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "progression/schedule/AbstractTimer.h"
#include "progression/schedule/ScheduleConfig.h"
#include "progression/schedule/ScheduleManager.h"
#include "shop/ItemsListExtensions.h"
#include "shop/PurchaseHelper.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClanSaleData.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/RewardLook.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/info/InfoDialogParagraph.h"
#include "ui/widgets/lists/ExpandArea.h"

#include <algorithm>

namespace Game::UI {

using Engine::Format;

REFLECT(ClanSaleProgressView, Engine::Component, FIELD(_fillBar), FIELD(_marksRoot), FIELD(_mileStoneMarkTemplate))
REFLECT(ClanSaleView, Engine::Component, FIELD(_startSaleButton), FIELD(_startSaleButtonLabel), FIELD(_infoButton),
        FIELD(_colored), FIELD(_background), FIELD(_titleLabel), FIELD(_saleTimeLabel), FIELD(_footerLabel),
        FIELD(_saleActiveGroup), FIELD(_currentBonusDescription), FIELD(_buyersCountLabel), FIELD(_purchasesLeftLabel),
        FIELD(_clanSaleProgressView), FIELD(_saleInactiveGroup), FIELD(_saleImage), FIELD(_saleDescriptionLabel),
        FIELD(_salesLeftLabel), FIELD(_inactiveSaleStatusLabel))
REFLECT(ClanSaleTab, ClanKitsTab, FIELD(_clanSaleView), FIELD(_activeClanSaleTimer))
REFLECT(ClanSaleInfoMessage, SimplePopupMessage, FIELD(_colored), FIELD(_background), FIELD(_paragraphController),
        FIELD(_particiantsExpandArea))

namespace {

const ActiveClanSaleState& SaleState() {
    return ActiveClanSaleState::Instance();
}

// The leader starts it, the others ask him to.
void StartSale() {
    const ClanSaleData* sale = ScheduleConfig::Instance().GetCurrentInstance<ClanSaleData>();
    if (!sale)
        return Engine::Log::Error("Can't start Clan Sale! No active sale in schedule.");
    const Engine::Action<> lost = Say("dialog_message_error_during_perform_operation");
    if (!Clan::Instance().IsLeader()) {
        Operation<Meta::RequestClanSaleRequest>{.unanswered = lost}.Run(
            [](auto done, auto refused) { ClanRequests::Instance().RequestClanSale(done, refused); });
        return;
    }
    using enum Meta::CreateClanSaleRequest::ResultType;
    Operation<Meta::CreateClanSaleRequest>{
        .question = TextsManager::GetTextFormat(
            "clan_sale_start_question", Utils::TimeFormatter::FormatDuration(sale->Duration()), sale->SalesLeft()),
        .refusals = {{PossibleDataMismatch, Say("dialog_data_mismatch")},
                     {PurchaseRejected, Say("clan_sale_dialog_message_good_unavailable")},
                     {SaleCountExhausted, Say("clan_sale_dialog_message_purchase_limit")}},
        .unanswered = lost}
        .Run([id = sale->ClanSaleId()](auto done, auto refused) {
            ClanRequests::Instance().CreateClanSale(id, done, refused);
        });
}

void ClaimGift(const ClanSaleData& sale) {
    using enum Meta::ClaimClanSaleGiftRequest::ResponseType;
    Operation<Meta::ClaimClanSaleGiftRequest>{
        .isWaitingHeard = true,
        .refusals = {{RewardHadBeenClaimed, Say("str_battlepass_error_already_claimed")}},
        .unanswered = Say("dialog_message_error_during_perform_operation")}
        .Run([&sale](auto done, auto refused) {
            const auto take = [done, &sale](const std::vector<Meta::KitReward>& given) {
                done();
                UIManager::Instance()->ActivateKitOpeningScreen(sale.GiftReward().KitOpeningVisual(),
                                                                KitRewardExtensions::Convert(given),
                                                                [] { UIManager::Instance()->GoBack(); });
            };
            ClanRequests::Instance().ClaimClanSaleGift(take, refused);
        });
}

void SayThatNoneIsOn(const ClanSaleData& sale) {
    Say(sale.SalesLeft() <= 0         ? "clan_sale_dialog_message_purchase_limit"
        : Clan::Instance().IsLeader() ? "clan_sale_not_started_by_you"
                                      : "clan_sale_not_started")();
}

ClanShopCard GiftCard(const ClanSaleData& sale) {
    ClanShopCard card;
    card.id = "Gift";
    card.name = TextsManager::GetText("clan_sale_start_soft_bonus");
    card.description = TextsManager::GetText(sale.GiftRewardDescriptionParams().textString);
    card.color = sale.SaleColor();
    card.picture = PictureOf(sale.GiftReward().TemplateId());
    if (const ItemsList* list = KitItemsListIdExtensions::GetData(sale.GiftReward().RewardListId());
        list && !list->items.empty() && !card.picture.RuntimeKeyIsValid())
        card.picture = RewardLook::Of(ItemConvertor::ConvertItemToKitReward(list->items.front())).picture;
    card.action = TextsManager::GetText(sale.IsActive() ? "ads_shards_shop_phase1" : "offer_label_free1");
    card.sale.isFree = true;
    card.isOffered = card.canPress = sale.IsActive();
    card.press = [&sale] {
        if (sale.IsActive())
            ClaimGift(sale);
        else
            SayThatNoneIsOn(sale);
    };
    return card;
}

// What the buyers so far make of a kit.
std::string BonusOf(const ClanSaleData& sale, Data::PPID kitId) {
    if (!sale.IsActive())
        return TextsManager::GetText("clan_sale_kit_bonus_text");
    if (const auto* reached = sale.GetMilestoneSettings(kitId).reached)
        return TextsManager::GetTextFormat("clan_sale_current_bonus_surplus",
                                           TextsManager::GetText(reached->bonusString));
    const auto* first = sale.GetMilestones(0).next;
    return first ? TextsManager::GetTextFormat("clan_sale_purchases_until_bonus",
                                               first->threshold - SaleState().ParticipantsCount())
                 : std::string();
}

// As long as this sale lasts: the next one has the same.
void BuySaleKit(const ClanSaleKit& kit) {
    auto purchase = kit.GetPurchaseData();
    purchase.endTimestamp = SaleState().EndTime();
    PurchaseHelper::TryToBuy(std::make_shared<decltype(purchase)>(purchase), {});
}

ClanShopCard KitCard(const ClanSaleData& sale, Data::PPID kitId, const ClanSaleKit& kit) {
    ClanShopCard card;
    card.id = Format("Kit{0}", kitId.Value());
    card.name = TextsManager::GetText(kit.nameLocalizationKey);
    card.description = TextsManager::GetText(kit.cardDescriptionParams.textString);
    card.color = sale.SaleColor();
    card.picture = PictureOf(kit.KitBundleViewTemplateId());
    card.sale = Price::GetSaleInfo(kit.BasePrice(), kit.SalePrice());
    card.isOffered = sale.IsActive();
    card.canPress = card.isOffered && !SaleState().HasParticipated() && sale.CanPurchase();
    if (SaleState().HasParticipated())
        card.action = TextsManager::GetText("clan_sale_purchased_kit_text");
    card.remark = BonusOf(sale, kitId);
    card.press = [&sale, &kit, kitId] {
        if (!sale.IsActive())
            SayThatNoneIsOn(sale);
        else if (!SaleState().HasParticipated() && sale.CanPurchase())
            BuySaleKit(kit);
        else if (!SaleState().HasParticipated())
            Say("clan_sale_participation_limit_reached")();
        else if (SaleState().ActiveClanSaleKitId() != kitId)
            Say("clan_sale_already_participated")();
    };
    return card;
}

void Paint(const std::vector<Engine::Graphic*>& graphics, const Engine::Color& color) {
    for (Engine::Graphic* graphic : graphics)
        graphic->SetColor({color.r, color.g, color.b, graphic->GetColor().a});
}

} // namespace

void ClanSaleProgressView::SetData(const ClanSaleData& sale) {
    const auto& milestones = sale.Milestones();
    const int most = std::max(sale.MaxParticipantsCount(), 1);
    const int current = std::min(SaleState().ParticipantsCount(), most);
    while (_marks.size() < milestones.size())
        _marks.push_back(&Utils::SceneObjectUtils::Instantiate(*_mileStoneMarkTemplate, &_marksRoot->GetTransform()));
    for (std::size_t i = 0; i < _marks.size(); ++i) {
        _marks[i]->SetActive(i < milestones.size());
        if (i >= milestones.size())
            continue;
        const ClanSaleData::Milestone& milestone = milestones[i];
        _marks[i]->SetData(milestone.name, current >= milestone.threshold ? UIConfig::Instance().goldColor
                                                                          : UIConfig::Instance().greyColor);
        const float share = static_cast<float>(milestone.threshold) / static_cast<float>(most);
        Engine::RectTransform& place = _marks[i]->GetRectTransform();
        place.SetAnchors({share, 0.5f}, {share, 0.5f});
        place.SetAnchoredPosition({0, place.AnchoredPosition().y});
    }
    _fillBar->SetFillAmount(static_cast<float>(current) / static_cast<float>(most));
}

void ClanSaleView::Awake() {
    _startSaleButton->onClick.Add(this, StartSale);
    _infoButton->onClick.Add(this, [this] {
        if (_sale && _sale->PopupMessageTemplate() && !UIManager::Instance()->TryToShowConnectionWarning())
            Popups().ShowPopupMessage(*_sale->PopupMessageTemplate(), nullptr);
    });
}

void ClanSaleView::SetData(const ClanSaleData* sale) {
    _sale = sale;
    if (!sale)
        return;
    const bool isActive = sale->IsActive();
    _saleActiveGroup->SetActive(isActive);
    _saleInactiveGroup->SetActive(!isActive);
    _titleLabel->SetText(isActive ? sale->FullTitle() : TextsManager::GetText(sale->TitleKey()));
    _background->Load(isActive ? sale->SaleViewActiveBackgroundReference()
                               : sale->SaleViewInActiveBackgroundReference());
    Paint(_colored, sale->SaleColor());
    if (isActive)
        ShowActive();
    else
        ShowInactive();
    _nextTimerUpdate = 0;
    UpdateTimer();
}

void ClanSaleView::ShowActive() {
    const int buyers = SaleState().ParticipantsCount();
    const auto [reached, next] = _sale->GetMilestones(buyers);
    _clanSaleProgressView->SetData(*_sale);
    _buyersCountLabel->SetText(TextsManager::GetTextFormat("clan_sale_current_buy_count", buyers));
    _saleImage->Unload();
    // Whoever has bought reads what it makes of his crate.
    const ClanSaleData::Sale* bought = _sale->GetSale(SaleState().ActiveClanSaleKitId());
    const auto* settings = bought && reached ? bought->GetMilestoneSettings(reached->id) : nullptr;
    _currentBonusDescription->SetText(TextsManager::GetText(settings  ? settings->fullDescription
                                                            : bought  ? bought->defaultMilestoneFullDescription
                                                            : reached ? reached->name
                                                                      : _sale->DefaultMilestoneName()));
    _purchasesLeftLabel->SetEnabled(next);
    if (next)
        _purchasesLeftLabel->SetText(TextsManager::GetTextFormat("clan_sale_next_milestone", next->threshold - buyers,
                                                                 UIConfig::Instance().GoldColorHex()));
    _footerLabel->SetText(TextsManager::GetText(SaleState().HasParticipated() ? "clan_sale_participated"
                                                : !_sale->CanPurchase()       ? "clan_sale_participation_limit_reached"
                                                                              : "clan_sale_purchase_limit"));
}

void ClanSaleView::ShowInactive() {
    const int left = _sale->SalesLeft();
    const bool canAsk = !SaleState().HasRequested() && _sale->CanPurchase();
    _saleImage->Load(_sale->SaleImageReference());
    _saleDescriptionLabel->SetText(TextsManager::GetText(_sale->SaleSelectionDescriptionKey()));
    _salesLeftLabel->SetText(TextsManager::GetTextFormat("clan_sale_month_limit", left));
    _startSaleButton->SetObjectActive(left > 0 && (Clan::Instance().IsLeader() || canAsk));
    _startSaleButtonLabel->SetText(TextsManager::GetText(
        Clan::Instance().IsLeader() ? "clan_sale_start_button_text" : "clan_sale_request_start_button_text"));
    _inactiveSaleStatusLabel->SetEnabled(left > 0 && !Clan::Instance().IsLeader() && !canAsk);
    _inactiveSaleStatusLabel->SetText(TextsManager::GetText(
        SaleState().HasRequested() ? "clan_sale_start_requested_text" : "clan_sale_participation_limit_reached"));
    if (left > 0) {
        _footerLabel->SetText(TextsManager::GetTextFormat(
            "clan_sale_request_count_text",
            Format("{0} / {1}", SaleState().RequestersCount(), Clan::Instance().ClanInfo().members.size())));
        return;
    }
    const std::int32_t next = ScheduleConfig::Instance().GetNextData<ClanSaleData>().second;
    _footerLabel->SetText(next == Schedule::Never
                              ? std::string()
                              : Utils::TimeFormatter::Format(Meta::ServerTime::GetRemainingSeconds(next)) + "\n" +
                                    TextsManager::GetText("clan_sale_next_sale_time_new"));
}

void ClanSaleView::UpdateTimer() {
    constexpr double checkPeriod = 30; // seconds
    const double now = Engine::Time::Now();
    if (!_sale || now < _nextTimerUpdate)
        return;
    _nextTimerUpdate = now + checkPeriod;
    _saleTimeLabel->SetText(_sale->IsActive()
                                ? TextsManager::GetTextFormat("clan_sale_time_remaining",
                                                              Utils::TimeFormatter::Format(SaleState().TimeLeft()))
                                : TextsManager::GetTextFormat("clan_sale_start_time_limit",
                                                              Utils::TimeFormatter::FormatDuration(_sale->Duration())));
}

void ClanSaleView::Disable() {
    _background->Unload();
    _saleImage->Unload();
}

const ClanSaleData* ClanSaleTab::GetActualSale() {
    return SaleState().IsActive() ? ClanSaleDataCollection::Instance().GetItem(SaleState().ActiveSaleId())
                                  : ScheduleConfig::Instance().GetCurrentInstance<ClanSaleData>();
}

void ClanSaleTab::Init(AbstractScreen& parentScreen) {
    ActiveClanSaleState::Instance().OnChanged.Add(this, [this] {
        if (Enabled())
            HandleDataChanged();
    });
    // What it has brought, and how many are left, the server tells.
    const auto ask = [] {
        if (!Clan::Instance().IsEmpty())
            Clan::Instance().GetClanSaleState();
    };
    _activeClanSaleTimer->OnTimerChanged.Add(this, [ask](bool isReady) {
        if (isReady)
            ask();
    });
    auto& schedule = Managers::ScheduleManager::Instance()->GetManager<ClanSaleData>();
    // The same sale comes again with another end.
    const auto present = [](const ClanSaleData* sale) {
        return std::pair(sale ? sale->id : 0,
                         ScheduleConfig::Instance().GetCurrentTimeBounds<ClanSaleData>().endTimestamp);
    };
    schedule.OnInstanceUpdate.Add(
        this, [ask, present, last = present(schedule.CurrentInstance())](const ClanSaleData* sale) mutable {
            const auto before = std::exchange(last, present(sale));
            if (before != last)
                ask();
        });
}

void ClanSaleTab::Disable() {
    AlertManager::DeactivateAlerts<ClanSaleAlert>();
    _clanSaleView->Disable();
}

void ClanSaleTab::UpdateTab() {
    if (Enabled())
        _clanSaleView->UpdateTimer();
}

void ClanSaleTab::OnDataChanged() {
    if (Enabled())
        _clanSaleView->SetData(GetActualSale());
}

std::vector<ClanShopCard> ClanSaleTab::Cards() const {
    std::vector<ClanShopCard> cards;
    const ClanSaleData* sale = GetActualSale();
    if (!sale)
        return cards;
    if (!SaleState().RewardIsTaken() && sale->GiftReward().RewardListId().IsValidValue())
        cards.push_back(GiftCard(*sale));
    const Data::PPID bought = SaleState().ActiveClanSaleKitId();
    for (const ClanSaleData::Sale& offer : sale->Sales())
        if (auto* kit = ProductPlacementCollection::Instance().GetItem<ClanSaleKit>(offer.clanSaleKitId.Value());
            kit && (!bought.IsValidValue() || bought == offer.clanSaleKitId))
            cards.push_back(KitCard(*sale, offer.clanSaleKitId, *kit));
    return cards;
}

void ClanSaleInfoMessage::OnInit() {
    ActiveClanSaleState::Instance().OnChanged.Add(this, [this] {
        if (!IsVisible())
            return;
        if (_isOn != SaleState().IsActive() || Clan::Instance().IsEmpty())
            Hide(false);
        else
            AskForNames(); // somebody has bought, or asked for it
    });
}

void ClanSaleInfoMessage::Enable() {
    _isOn = SaleState().IsActive();
    if (const ClanSaleData* sale = ClanSaleTab::GetActualSale()) {
        std::vector<AnnouncementParagraph> paragraphs = sale->Paragraphs();
        if (paragraphs.empty())
            paragraphs.emplace_back().text = sale->LocalizedFullDescription();
        _paragraphController->DisplayParagraphs(paragraphs);
        _background->Load(sale->PopupBackgroundReference());
        Paint(_colored, sale->SaleColor());
    }
    AskForNames();
}

void ClanSaleInfoMessage::AskForNames() {
    using Request = Meta::GetClanSaleParticipantsRequest;
    Meta::ServerConnection::Ask(Request(),
                                [this](Request::Response& response) {
                                    if (!IsVisible())
                                        return;
                                    if (response.result != Request::ResultType::Success)
                                        return PopupMessages().ShowErrorDuringPerformOperationMessage();
                                    std::vector<ExpandArea::ExpandData> sections;
                                    const auto add = [&](std::string_view key, const std::vector<std::string>& names) {
                                        ExpandArea::ExpandData& section = sections.emplace_back();
                                        section.buttonText = TextsManager::GetTextFormat(key, names.size());
                                        for (const std::string& name : names)
                                            section.scrollData.push_back({static_cast<int>(section.scrollData.size()),
                                                                          ClansConfig::FixString(name)});
                                    };
                                    add("clan_sale_info_right_block_bought", response.activeParticipants);
                                    add("clan_sale_info_right_block_can_buy", response.inactiveParticipants);
                                    add("clan_sale_info_right_block_requested", response.requesters);
                                    _particiantsExpandArea->Init(std::move(sections));
                                },
                                {});
}

void ClanSaleInfoMessage::OnHideRoutineFinish() {
    _background->Unload();
    _paragraphController->Cleanup();
    _particiantsExpandArea->Cleanup();
}

} // namespace Game::UI
