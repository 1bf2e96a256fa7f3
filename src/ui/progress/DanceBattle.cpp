#include "ui/progress/DanceBattle.h"

#include "account/EventClaims.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "guide/Operation.h"
#include "meta/ServerTime.h"
#include "shop/RewardOperation.h"
#include "shop/products/ProductPlacement.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/EventRewards.h"
#include "ui/shop/ShopCard.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(DanceBattleTableTauntElement, Engine::Component, FIELD(_button), FIELD(_unknownTauntGroup),
        FIELD(_tauntPreviewImage), FIELD(_completedMark), FIELD(_lockedMark))
REFLECT(DanceBattleTableElement, Engine::Component, FIELD(_tauntElements), FIELD(_takeRewardButton), FIELD(_takenGroup),
        FIELD(_rewardValueLabel))
REFLECT(DanceBattleEventScreenView, AbstractEventScreenView, FIELD(_previousDayButton), FIELD(_nextDayButton),
        FIELD(_previousDayAlert), FIELD(_nextDayAlert), FIELD(_dayLabel), FIELD(_completedTasksLabel),
        FIELD(_dayTimerLabel), FIELD(_tableElements), FIELD(_shopCardView), FIELD(_boughtGroup),
        FIELD(_goToEmotionsScreenButton))

namespace {

bool IsDone(const GameplayEventDanceFloorData::DanceCombo& combo) {
    const auto& progress = Account::Instance().GetGameplayEventDataByDanceComboId(combo.id);
    return progress.rewardIsClaimed || progress.completedTauntsCount >= static_cast<int>(combo.taunts.size());
}

} // namespace

void DanceBattleTableTauntElement::Awake() {
    _button->onClick.Add(this, &DanceBattleTableTauntElement::OnClick);
}

void DanceBattleTableTauntElement::SetData(Data::HeroEmotionId taunt, bool isHidden, bool isDanced) {
    _taunt = taunt;
    _isHidden = isHidden;
    _unknownTauntGroup->SetActive(isHidden);
    _tauntPreviewImage->SetObjectActive(!isHidden);
    _completedMark->SetActive(isDanced);
    _lockedMark->SetActive(!isHidden && !isDanced && !Account::Instance().IsHeroEmotionUnlocked(taunt));
    if (const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(taunt)) {
        _tauntPreviewImage->SetSprite(emotion->Icon());
        _tauntPreviewImage->SetColor(emotion->PrimaryIconColor());
    }
}

void DanceBattleTableTauntElement::OnClick() {
    if (UIManager::Instance()->IsBusy())
        return;
    if (_isHidden)
        return Say("str_event_dance_battle_combo_element_locked_desc")();
    PopupMessages().TryToShowHeroEmotionPopup(_taunt);
}

void DanceBattleTableElement::Awake() {
    _takeRewardButton->onClick.Add(this, &DanceBattleTableElement::Claim);
}

void DanceBattleTableElement::SetData(const Game::EventData& event,
                                      const GameplayEventDanceFloorData::DanceCombo& combo) {
    _floor =
        dynamic_cast<const GameplayEventDanceFloorData*>(GameplayEventIdExtensions::GetData(event.GameplayEventId()));
    _comboId = combo.id;
    const auto& progress = Account::Instance().GetGameplayEventDataByDanceComboId(combo.id);
    for (std::size_t i = 0; i < _tauntElements.size(); ++i) {
        const bool isThere = i < combo.taunts.size();
        const bool isDanced = progress.rewardIsClaimed || static_cast<int>(i) < progress.completedTauntsCount;
        _tauntElements[i]->SetObjectActive(isThere);
        if (isThere)
            _tauntElements[i]->SetData(combo.taunts[i].taunt, combo.taunts[i].isHidden && !isDanced, isDanced);
    }
    _takenGroup->SetActive(progress.rewardIsClaimed);
    _takeRewardButton->SetObjectActive(!progress.rewardIsClaimed && IsDone(combo));
    const CurrencyVisualsData* look = event.CustomCurrencyVisuals();
    _rewardValueLabel->SetText(look ? look->FormatCustomCurrency(combo.reward) : std::to_string(combo.reward));
}

void DanceBattleTableElement::Claim() {
    using Request = Meta::ClaimGameplayEventRewardsRequest;
    using enum Request::ResponseType;
    ClaimRewards(Operation<Request>{.refusals = {{EventNotAvailable, Say("event_not_available")},
                                                 {RewardNotAvailable, Say("reward_not_available")}}},
                 BoxOfEvent(_floor->KitOpeningData()),
                 [event = _floor->IngameEventId(), combo = _comboId](auto given, auto refused) {
                     ClaimDanceReward(event, combo, given, refused);
                 });
}

void DanceBattleEventScreenView::SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) {
    _event = &event;
    _floor =
        dynamic_cast<const GameplayEventDanceFloorData*>(GameplayEventIdExtensions::GetData(event.GameplayEventId()));
    if (_startTimestamp != bounds.startTimestamp) {
        _startTimestamp = bounds.startTimestamp;
        _day = FirstDayWithReward();
    }
    ShowDay(_day);
}

void DanceBattleEventScreenView::OnInit(IViewRoot* topParent) {
    _previousDayButton->onClick.Add(this, [this] { ShowDay(_day - 1); });
    _nextDayButton->onClick.Add(this, [this] { ShowDay(_day + 1); });
    _goToEmotionsScreenButton->onClick.Add(this, [] {
        UIManager::Instance()->ActivateEmotionsScreen(Account::Instance().ActivePreset(), HeroEmotionType::Taunt);
    });
}

void DanceBattleEventScreenView::OnParentEnable(const EnableSate& state) {
    AbstractEventScreenView::OnParentEnable(state);
    if (!state.isReturn)
        _day = FirstDayWithReward();
    ShowDay(_day);
}

void DanceBattleEventScreenView::OnParentDisable() {
    _shopCardView->SetShown(false); // with its preview
}

// None without the dances' record, which a server's configuration may lack.
int DanceBattleEventScreenView::Today() const {
    if (!_floor || _floor->Days().empty())
        return -1;
    const int day =
        static_cast<int>((Meta::ServerTime::UtcNowTimestamp() - _startTimestamp) / Meta::ServerTime::SecondsOfDay);
    return std::clamp(day, 0, static_cast<int>(_floor->Days().size()) - 1);
}

bool DanceBattleEventScreenView::HasReward(int fromDay, int toDay) const {
    for (int day = fromDay; day <= toDay; ++day)
        if (_floor->HasReadyToClaimRewardsInDay(static_cast<std::size_t>(day)))
            return true;
    return false;
}

int DanceBattleEventScreenView::FirstDayWithReward() const {
    const int today = Today();
    for (int day = 0; day < today; ++day)
        if (HasReward(day, day))
            return day;
    return today;
}

void DanceBattleEventScreenView::ShowDay(int day) {
    const int today = Today();
    if (today < 0 || !IsEnabled()) // the player may be on another page
        return;
    _day = std::clamp(day, 0, today);
    const auto& combos = _floor->Days()[static_cast<std::size_t>(_day)].combos;
    for (std::size_t i = 0; i < _tableElements.size(); ++i) {
        _tableElements[i]->SetObjectActive(i < combos.size());
        if (i < combos.size())
            _tableElements[i]->SetData(*_event, combos[i]);
    }
    _dayLabel->SetText(TextsManager::GetTextFormat("daily_reward_message_day", _day + 1));
    _completedTasksLabel->SetText(TextsManager::GetTextFormat("event_dance_battle_completed",
                                                              std::ranges::count_if(combos, IsDone), combos.size()));
    _previousDayButton->SetObjectActive(_day > 0);
    _nextDayButton->SetObjectActive(_day < today);
    _previousDayAlert->SetActive(HasReward(0, _day - 1));
    _nextDayAlert->SetActive(HasReward(_day + 1, today));
    ShowProduct(_floor->Days()[static_cast<std::size_t>(_day)].saleRewardIds);
}

void DanceBattleEventScreenView::ShowProduct(const std::vector<Data::PPID>& products) {
    ProductPlacement* shown = nullptr;
    bool isBought = false;
    for (const Data::PPID id : products)
        if (ProductPlacement* product = shown ? nullptr : PPIDExtensions::GetData(id)) {
            const bool isSold = product->Enabled(); // perhaps once more
            isBought = !isSold && Account::Instance().WasProductPlacementPurchased(id);
            shown = isBought || isSold ? product : nullptr;
        }
    _hasProduct = shown;
    _shopCardView->SetShown(shown);
    _boughtGroup->SetActive(shown && isBought);
    if (!shown)
        return;
    const auto card = std::make_shared<ShopCard>(ShopCard::Of(*shown));
    card->seenOn = AbstractOffer::ContextType::DanceBattleScreen;
    if (isBought)
        card->remark.clear();   // the shop sells what is left
    if (!card->choices.empty()) // only the shop has room for them
        card->press = [shown] {
            UIManager::Instance()->ActivateShopScreen(shown->TabId(), shown->id, true, 0);
        };
    _shopCardView->SetData(card);
}

void DanceBattleEventScreenView::OnParentUpdate() {
    if (_hasProduct)
        _shopCardView->UpdateView();
    const int today = Today();
    if (today < 0)
        return;
    if (_nextDayButton->GetSceneObject().IsActiveSelf() != (_day < today)) // a new one has begun
        ShowDay(_day);
    if (_day < today)
        return _dayTimerLabel->SetText(TextsManager::GetText("event_dance_battle_day_over"));
    const std::int32_t nextDay = _startTimestamp + (today + 1) * Meta::ServerTime::SecondsOfDay;
    const std::int32_t eventEnd = Game::EventData::CurrentEndTimestamp(); // may be moved forward
    const bool isLast = today + 1 == static_cast<int>(_floor->Days().size()) || eventEnd <= nextDay;
    const std::int32_t end = isLast ? eventEnd : nextDay;
    _dayTimerLabel->SetText(
        TextsManager::GetTextFormat(isLast ? "event_dance_battle_until_end" : "event_dance_battle_until_next_day",
                                    Utils::TimeFormatter::Format(Meta::ServerTime::GetRemainingSeconds(end))));
}

} // namespace Game::UI
