/*
 * Shows the levels of a pass and lets the player claim their rewards. ShowLevels keeps the levels
 * and hands them through ShowPassLevels to the list, whose rows pass each reward on to a
 * PassRewardView, which lays it out in cards. A press goes the other way, through the claim action
 * with the places that ShowPassLevels gathered. One label animation moves on in each frame and is
 * read by all rows through a pointer. ShowObjective has to run before ShowLevels, as it finds out
 * whether the elite pass is new and ShowLevels scrolls by that.
 */
#include "ui/passes/PassScreen.h"

#include "account/KitReward.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdExtensions.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/passes/PassInfo.h"
#include "shop/ItemsListExtensions.h"
#include "shop/products/ProductPlacement.h"
#include "ui/framework/Arrival.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/KitRewardScrollItemView.h"
#include "ui/shop/RandomRewardPreviews.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(PassRewardView, Engine::Component, FIELD(_contentView), FIELD(_button), FIELD(_claimButton),
        FIELD(_claimButtonLabel), FIELD(_claimLabel), FIELD(_lockImage), FIELD(_alreadyClaimedImage),
        FIELD(_readyToClaimFX), FIELD(_specialRewardFX), FIELD(_inactiveOverlay), FIELD(_bonusGroup),
        FIELD(_bonusLabel))
REFLECT(PassScollItemView, AbstractInfiniteScrollItemView, FIELD(_gradeLabel), FIELD(_reachedGroup),
        FIELD(_currentGroup), FIELD(_reachedNumber), FIELD(_reachedNumberColor), FIELD(_rewardsRoot),
        FIELD(_rewardViews), FIELD(_fillsWithOne))
REFLECT(PassScreen, AbstractScreen, FIELD(_titleLabel), FIELD(_timerLabel), FIELD(_objectiveLabel),
        FIELD(_objectiveCounter), FIELD(_reachedMedal), FIELD(_progressLabel), FIELD(_objectiveProgressBar),
        FIELD(_scrollContent), FIELD(_buyElitePassButton), FIELD(_elitePassBuyLevelsButton),
        FIELD(_elitePassBuyLevelsLabel), FIELD(_buyElitePassAdviceLabel), FIELD(_labelAnimationPreset))

namespace {

// Null for a reward that is shown as a whole.
const ItemsList* ItemsApart(const PassRewardData& data) {
    // Width and ShowContent both ask this, so the room that a reward takes and the number of its
    // cards come from the same list.
    return data.reward && data.reward->useRewardListToCalculateViewSize
               ? KitItemsListIdExtensions::GetData(data.reward->RewardListId())
               : nullptr;
}

// Beside the original, so that it also stays below what covers that.
template <class T>
T* CopyBeside(T& part) {
    auto& made = Engine::Instantiate(part, part.GetTransform().GetParent());
    made.GetTransform().SetSiblingIndex(part.GetTransform().GetSiblingIndex());
    return &made;
}

} // namespace

// A list shown apart takes a place for each thing, three things three places; a reward shown as a
// whole takes its viewSizeMul. Without a reward, with an empty list or with a multiplier of 0 it
// is still one.
int PassRewardData::Width() const {
    const ItemsList* apart = ItemsApart(*this);
    return std::max(1, apart ? static_cast<int>(apart->items.size()) : reward ? reward->viewSizeMul : 1);
}

// Needs isClaimed, the reward and at least one place in toClaim to be set before, as the first
// place tells which gift to look for.
void PassRewardData::ShowGiven(GivenRewards::Track track, int passId) {
    if (!isClaimed || !reward)
        return;
    const Place& place = toClaim.front();
    // The shared pointer owns what the plain one points to. Copies of this record, such as the one
    // in PassRewardView, share it, so their reward stays valid too.
    given = GivenRewards::Find(*reward, {track, passId, place.levelId, place.row, place.isExtraLevel});
    reward = given.get();
}

void PassRewardView::Awake() {
    // The first card is made of the view's own parts, and AddCard copies these for all further
    // ones.
    _cards = {{_contentView, _claimLabel, _readyToClaimFX, _lockImage, _alreadyClaimedImage}};
    _button->onClick.Add(this, &PassRewardView::OnClick);
    // Reads _data only when pressed, so a view that was given another reward since then claims
    // that one.
    _claimButton->onClick.Add(this, [this] { _data.claim(_data.toClaim); });
}

void PassRewardView::SetData(const PassRewardData& data, int width) {
    // Comes first, because ShowContent and both buttons read the copy and not the argument.
    _data = data;
    SetObjectActive(data.reward);
    // Cards beyond the new count would otherwise keep the picture of the last reward, as
    // ShowContent skips them.
    Clear();
    if (data.reward)
        ShowContent(width);
    // Of all that wait only the first has the button; the others show "Claim" in turns with their
    // name.
    _claimButton->SetObjectActive(data.isReadyToClaim && data.isNext);
    _claimButtonLabel->SetText(data.toClaim.size() > 1 ? "claim_all" : "claim");
    _specialRewardFX->SetActive(data.reward && data.reward->specialReward);
    // A locked reward stays dim even where its level is reached.
    _inactiveOverlay->SetActive(!(data.isReached || data.isOfCurrentLevel) || data.isLocked);
    _bonusGroup->SetActive(data.reward && !data.reward->eventPointsBonusString.empty());
    _bonusLabel->SetText(data.reward ? data.reward->eventPointsBonusString : std::string());
}

void PassRewardView::SetHeight(float height) {
    auto& place = *GetComponent<Engine::RectTransform>();
    place.SetSizeDelta({place.SizeDelta().x, height});
    // With the pivot in the middle, a height of 200 puts the centre at -100 and so leaves the
    // upper edge at the anchor.
    place.SetAnchoredPosition({place.AnchoredPosition().x, -height / 2});
    for (const Card& card : _cards)
        for (Engine::RectTransform* part : {&card.content->GetRectTransform(), card.frame})
            part->SetSizeDelta({part->SizeDelta().x, height});
}

// Either all of it in one picture, or each thing for itself.
void PassRewardView::ShowContent(int width) {
    // There is a gap between two places but none after the last: with 168 and 12 a step is 180,
    // and a width of 2 gives 360 - 12 = 348.
    const float step = _singleRewardWidth + _gap, whole = step * static_cast<float>(width) - _gap;
    auto& place = *GetComponent<Engine::RectTransform>();
    place.SetSizeDelta({whole, place.SizeDelta().y});
    const ItemsList* apart = ItemsApart(_data);
    const std::size_t count = apart ? apart->items.size() : 1;
    // Cards are only added. Those that a smaller reward leaves over are switched off in the loop
    // below, and serve again later.
    while (_cards.size() < count)
        AddCard();
    for (std::size_t i = 0; i < _cards.size(); ++i) {
        const Card& card = _cards[i];
        const bool isWaiting = _data.isReadyToClaim && i < count;
        card.claimLabel->SetObjectActive(isWaiting && !_data.isNext);
        card.frame->SetObjectActive(isWaiting);
        card.lock->SetActive(_data.isLocked && i < count);
        card.check->SetActive(_data.isClaimed && i < count);
        // With an empty list every card ends here, so count - 1 is never computed from 0.
        if (i >= count)
            continue;
        // Spreads the cards evenly around the middle: with a step of 180 two lie at -90 and 90,
        // three at -180, 0 and 180.
        const float x = step * (static_cast<float>(i) - static_cast<float>(count - 1) / 2);
        for (Engine::RectTransform* part : {&card.content->GetRectTransform(), card.frame}) {
            // Single things keep their width even if another reward makes the level wider; they
            // then stand in its middle. A reward shown as a whole stretches over all of it.
            part->SetSizeDelta({apart ? _singleRewardWidth : whole, part->SizeDelta().y});
            part->SetAnchoredPosition({x, 0});
        }
        auto& label = *card.claimLabel->GetComponent<Engine::RectTransform>();
        label.SetAnchoredPosition({x, label.AnchoredPosition().y});
        // Three cases: the whole list in one picture, a thing that is itself a list and is shown
        // like one, and a plain thing, which is converted to a reward first.
        if (!apart) {
            card.content->ShowList(_data.reward->RewardListId(), _data.reward->TemplateId(), _data.name,
                                   _data.reward->VisualDataModifier());
        } else if (const Item& item = apart->items[i]; item.type == Meta::KitRewardType::ItemsList) {
            card.content->ShowList(item.itemsList, _data.reward->TemplateId(), _data.name,
                                   _data.reward->VisualDataModifier());
        } else {
            card.content->SetShown(true);
            card.content->SetData(std::make_shared<KitReward>(ItemConvertor::ConvertItemToKitReward(item)));
        }
        // The button lies below what it brings.
        const bool hasButton = isWaiting && _data.isNext;
        auto& labels = *card.content->GetComponent<Engine::LayoutGroup>();
        // Sets the texts higher where the button needs the room, 53 instead of 7 from below. Both
        // cases are written, since a card is used again for other rewards.
        labels.padding.bottom = hasButton ? _marginWithButton : _margin;
        labels.SetDirty();
        card.content->SetRoomForBoth(!hasButton);
    }
}

// Lock and check lie in the right corner of the whole, so they count from there.
void PassRewardView::AddCard() {
    const auto copySign = [this](Engine::SceneObject& sign) {
        Engine::SceneObject* made = CopyBeside(sign);
        auto& place = *made->GetComponent<Engine::RectTransform>();
        // The new card is not in the list yet, so the size is its index: the second one moves 180
        // to the left. The signs thus run from right to left while the cards run from left to
        // right, which does not show, because those of one reward go on and off together.
        const float shift = (_singleRewardWidth + _gap) * static_cast<float>(_cards.size());
        place.SetAnchoredPosition(place.AnchoredPosition() - Engine::Vector2{shift, 0});
        return made;
    };
    _cards.push_back({CopyBeside(*_contentView), CopyBeside(*_claimLabel), CopyBeside(*_readyToClaimFX),
                      copySign(*_lockImage), copySign(*_alreadyClaimedImage)});
}

void PassRewardView::Clear() {
    for (const Card& card : _cards)
        card.content->SetShown(false);
}

void PassRewardView::UpdateView(const PassLabelAnimation& labels) const {
    // The two alphas add up to 1, so at 0.3 for "Claim" the name has 0.7. At 0 the name is fully
    // seen, as for the one with the button and for those that do not wait.
    const float claim = _data.isReadyToClaim && !_data.isNext ? labels.ClaimAlpha() : 0;
    for (const Card& card : _cards) {
        card.claimLabel->alpha = claim;
        card.content->SetLabelsAlpha(1 - claim);
    }
}

void PassRewardView::OnClick() {
    // Any reward that waits fetches all of them, not just the one with the button, since
    // ShowPassLevels gave each the same places.
    if (_data.isReadyToClaim)
        return _data.claim(_data.toClaim);
    // SetData switches the object off when there is no reward, so a press finds one here.
    RewardPreview::Of(*_data.reward).Open();
}

bool PassLevelData::HasAlert() const {
    return std::ranges::any_of(rewards, &PassRewardData::isReadyToClaim);
}

int PassLevelData::Width() const {
    int width = 1;
    for (const PassRewardData& reward : rewards)
        width = std::max(width, reward.Width());
    return width;
}

Engine::Vector2 PassScollItemView::GetSize(const ScrollRecord& record) const {
    const auto* level = record.TryAs<const PassLevelData>();
    const Engine::Vector2 single = InfiniteScrollItemView::GetSize(record);
    // A level whose widest reward takes 2 places is twice as wide as a single one. Records of
    // another type keep the single size.
    return {single.x * static_cast<float>(level ? level->Width() : 1), single.y};
}

void PassScollItemView::OnDataSet(const PassLevelData* data) {
    GetSceneObject().name = Engine::Format("Level{0}", data->number);
    _gradeLabel->SetText(std::to_string(data->number));
    // The first reward speaks for the whole level, so a level needs at least one.
    const bool isReached = !data->isCurrent && data->rewards.front().isReached;
    // Also on for the current level, but filled to half at most: with a share of 0.5 up to 0.25 of
    // the width.
    _reachedGroup->SetActive(data->isCurrent || isReached);
    // The way leads towards the level that he works on, and not past it.
    _reachedGroup->GetComponent<Engine::RectTransform>()->SetAnchorMax(
        {data->isCurrent ? data->shareOfCurrent / 2 : 1.0f, 1});
    _currentGroup->SetActive(data->isCurrent);
    _reachedNumber->SetActive(isReached);
    _gradeLabel->SetColor(isReached ? _reachedNumberColor : Engine::Color::White());
    const auto placeOf = [this](std::size_t row) -> Engine::RectTransform& {
        return *_rewardViews[row]->GetComponent<Engine::RectTransform>();
    };
    // The first two views of the template give the place and distance of all further rows, so it
    // must have two.
    const Engine::Vector2 first = placeOf(0).AnchoredPosition(), step = placeOf(1).AnchoredPosition() - first;
    while (_rewardViews.size() < data->rewards.size()) {
        _rewardViews.push_back(&Engine::Instantiate(*_rewardViews.front(), &_rewardsRoot->GetTransform()));
        placeOf(_rewardViews.size() - 1)
            .SetAnchoredPosition(first + step * static_cast<float>(_rewardViews.size() - 1));
    }
    // All rows share the room of two: two keep their size, three shrink to 2/3 and four to 1/2.
    const float scale = std::min(1.0f, 2.0f / static_cast<float>(data->rewards.size()));
    _rewardsRoot->GetTransform().SetLocalScale({scale, scale, 1});
    // Views left over from a level with more rows get an empty record, which hides them. All get
    // the width of the level, so that they line up.
    for (std::size_t i = 0; i < _rewardViews.size(); ++i)
        _rewardViews[i]->SetData(i < data->rewards.size() ? data->rewards[i] : PassRewardData(), data->Width());
    if (!_fillsWithOne)
        return;
    const bool isOne =
        data->rewards.front().reward && std::ranges::count_if(data->rewards, &PassRewardData::reward) == 1;
    // Measured on the second view, as the first may still be stretched from the level shown
    // before. Rows go downwards, so step.y is negative: with 200 high rows, a step of -212 and two
    // rewards, the only one becomes 200 + 212 = 412 high.
    const float usual = placeOf(1).Size().y;
    _rewardViews.front()->SetHeight(isOne ? usual - step.y * static_cast<float>(data->rewards.size() - 1) : usual);
}

void PassScollItemView::UpdateView() {
    // The labels are null until ShowPassLevels has set them. OnDataSet has made at least as many
    // views as there are rewards, so the index fits.
    if (Data() && Data()->labels && CanvasEnabled())
        for (std::size_t i = 0; i < Data()->rewards.size(); ++i)
            _rewardViews[i]->UpdateView(*Data()->labels);
}

void PassScollItemView::Cleanup() {
    for (PassRewardView* view : _rewardViews)
        view->Clear();
}

// Expects freshly built levels, in which each reward lists only its own places; a second run over
// the same ones would gather them several times. The labels are kept by pointer and must outlive
// the levels.
void ShowPassLevels(std::vector<PassLevelData>& levels, const PassLabelAnimation& labels, InfiniteScrollContent& list,
                    const std::vector<PassRewardData::Place>& further) {
    std::vector<PassRewardData*> waiting;
    std::vector<PassRewardData::Place> places;
    for (PassLevelData& level : levels) {
        level.labels = &labels;
        for (PassRewardData& reward : level.rewards) {
            reward.isOfCurrentLevel = level.isCurrent;
            if (reward.isReadyToClaim) {
                // The pointers lead into the levels, so no level or reward may be added or removed
                // until the loop below is through.
                waiting.push_back(&reward);
                places.insert(places.end(), reward.toClaim.begin(), reward.toClaim.end());
            }
        }
    }
    places.insert(places.end(), further.begin(), further.end());
    // Only now is the list complete. With three waiting rewards of one place each and two further
    // places, a press on any of the three fetches five.
    for (PassRewardData* reward : waiting)
        reward->toClaim = places;
    if (!waiting.empty())
        waiting.front()->isNext = true;
    list.SetData(levels);
}

void PassScreen::MandatoryInit() {
    _buyElitePassButton->onClick.Add(this, [this] { OnBuyElitePassButtonClick(); });
    _elitePassBuyLevelsButton->onClick.Add(this, [this] { OnBuyPointsButtonClick(); });
    OnEnableEvent.Add(this, &PassScreen::Open);
    OnDisableEvent.Add(this, [this] { _scrollContent->Cleanup(); });
    OnUpdateEvent.Add(this, &PassScreen::UpdateLevels);
    // Unlike Open, this neither scrolls by itself nor proposes the elite pass.
    OnDataChangedEvent.Add(this, [this] { UpdateData(); });
}

void PassScreen::Open(const EnableSate& state) {
    // Before the scrolling, which searches the levels that this provides. Who comes back from
    // another screen stays where he was in the list and gets no offer.
    UpdateData();
    if (IsPreview() || state.isReturn)
        return;
    ScrollToFirst();
    OfferElitePass({});
}

void PassScreen::ScrollToFirst() {
    const auto asksForAttention = [](const PassLevelData& level) {
        return level.isCurrent || level.HasAlert();
    };
    const auto first = std::ranges::find_if(_levels, asksForAttention);
    // A reward left waiting at level 3 goes before the current level 8. If no level asks for
    // attention, the list starts at the top.
    const auto row = first == _levels.end() ? 0 : first - _levels.begin();
    _scrollContent->ScrollTo(static_cast<int>(row), true, true, false, true);
}

void PassScreen::UpdateLevels() {
    // Before the list, so that the rows it updates find the alpha of this frame.
    _labelAnimation.Update(*_labelAnimationPreset);
    _scrollContent->UpdateContent();
    if (const BasePassInfo* info = Info(); info && !IsPreview() && !HasEnded())
        _timerLabel->SetText(TextsManager::GetTextFormat("str_battlepass_timer",
                                                         info->GetRemainigTimeString(info->hasElite), ColorHex()));
}

bool PassScreen::HasEnded() const {
    const BasePassInfo* info = Info();
    // Without pass info the player's own pass counts as ended, while a preview never ends.
    return !IsPreview() && (!info || info->EndTimeout() <= 0);
}

void PassScreen::ShowObjective(const BasePassInfo& info, int levelCount, const std::string& text) {
    // On level 7 of 50 the counter below says 7, or 8 once the progress is full; on level 50 it
    // stays at 50.
    const auto& goal = info.currentObjectiveInfo;
    _objectiveLabel->SetText(text);
    // With all that it takes he is on the next one.
    _objectiveCounter->SetText(std::to_string(std::min(goal.levelId + (goal.Share() < 1 ? 0 : 1), levelCount)));
    _progressLabel->SetText(Engine::Format("{0} / {1}", goal.currentProgress, goal.requiredProgress));
    _objectiveProgressBar->SetFillAmount(goal.Share());
    _reachedMedal->SetActive(goal.Share() >= 1);
    // Has to be read before the next line changes it: a hidden button tells that the elite pass
    // was there at the last call.
    const bool hadElite = !_buyElitePassButton->GetSceneObject().IsActiveSelf();
    _buyElitePassButton->SetObjectActive(!info.hasElite);
    _isEliteNew = info.hasElite && !hadElite;
    if (auto* events = Engine::EventSystem::Current(); events && _isEliteNew)
        events->BeginAnew(); // with the rewards that it brings, rather than with the price of levels
    _buyElitePassAdviceLabel->SetEnabled(!info.hasElite);
}

void PassScreen::ShowBuyPoints(const std::string& text) {
    _elitePassBuyLevelsButton->SetObjectActive(!text.empty());
    _elitePassBuyLevelsLabel->SetText(text);
}

void PassScreen::ShowLevels(std::vector<PassLevelData> levels, const std::vector<PassRewardData::Place>& further) {
    _levels = std::move(levels);
    ShowPassLevels(_levels, _labelAnimation, *_scrollContent, further);
    // Taking the flag back at once makes this happen one time per purchase; later updates leave
    // the list where the player has scrolled it.
    if (std::exchange(_isEliteNew, false)) // it may bring something for levels long past
        ScrollToFirst();
}

void PassScreen::ShowOnce(const std::string& occasion, const Engine::Function<bool()>& show, int time) {
    constexpr int never = -1;
    // Remembers the time of the last showing. With the same time it is not shown again, with
    // another one it is; -1 stands for never and is no use as a time. Only if show returns true is
    // it noted, so a failed attempt is repeated on the next call.
    if (PlayerPrefs::GetInt(occasion, never) != time && show())
        PlayerPrefs::SetInt(occasion, time);
}

void PassScreen::Offer(const ProductPlacement& elitePass, const std::string& occasion) {
    // The reference is enough, because the offer is called before this method returns. Its result
    // tells ShowOnce whether the occasion is used up.
    const auto offer = [&elitePass] {
        return elitePass.ShowAsOffer(PurchaseContext::CustomRecommendation, AbstractOffer::ContextType::Unknown);
    };
    if (occasion.empty())
        offer();
    else
        ShowOnce(occasion, offer);
}

void PassScreen::OfferElitePass(std::optional<int> condition) const {
    const auto isWanted = [this] {
        const BasePassInfo* info = Info();
        return info && !info->hasElite && info->allBasicRewardsClaimed;
    };
    // Asked now, to wait only where there is a reason, and again on arrival, since the pass may
    // have been bought or have ended in between.
    if (isWanted())
        OnceArrived(*this, [this, isWanted, condition] {
            if (isWanted())
                TryShowOffer(condition);
        });
}

void PassScreen::Open(const PassReward& reward, const Account::Rewards& rewards) const {
    // Found out now and captured by value, as goOn runs later, when the list of rewards may be
    // gone.
    const bool hasWeapon =
        std::ranges::count(rewards, Meta::KitRewardType::CollectibleWeapon, &Meta::KitReward::type) > 0;
    // Leaves the opening screen first, so that the popup and the offer come up over the pass. Open
    // does not propose anything on a return, so it is done here, with condition 1 to tell it from
    // the offer on entering, which has none.
    const auto goOn = [this, hasWeapon] {
        UIManager::Instance()->GoBack();
        if (hasWeapon)
            PopupMessages().ShowFirstCollectibleWeapon();
        OfferElitePass(1);
    };
    UIManager::Instance()->ActivateKitOpeningScreen(reward.KitOpeningVisual(), KitRewardExtensions::Convert(rewards),
                                                    goOn);
}

} // namespace Game::UI
