/*
 * Shows the rewards along the player's rating as a scrolling road, either as a plain page or as
 * the way on after a match. RatingNode::Road turns the configured line and two ratings, the
 * current one and the highest claimed one, into nodes, and an item view draws the node it is
 * given. SetData picks the mode and has to come before Enable. Without a match, ShowRoad fills the
 * page and ClaimRatingRewards collects what is due. With one, the rating runs from its old value
 * to the new one, ShowWayOn offers a single button, and GoOn empties _boxes before it hands _match
 * to the result screen.
 */
#include "ui/progress/RatingProgressionScreenTab.h"

#include "abilities/AbstractAbility.h"
#include "account/ClaimActions.h"
#include "account/KitReward.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/LevelData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "guide/IPopups.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/RatingProgressionConfig.h"
#include "session/ClientManager.h"
#include "shop/RewardOperation.h"
#include "shop/products/KitSet.h"
#include "ui/battle/results/Haste.h"
#include "ui/battle/results/MatchResultAnimatedHeader.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/EquipmentRendererPopup.h"
#include "ui/shop/RewardLook.h"
#include "ui/shop/RewardView.h"
#include "ui/social/DiscordPopupMessage.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(RatingProgressionScrollItemView, AbstractInfiniteScrollItemView, FIELD(_dividerGroup), FIELD(_divisionImage),
        FIELD(_dividerCaption), FIELD(_dividerRatingLabel), FIELD(_infoGroup), FIELD(_rewardSubview),
        FIELD(_unlockGroup), FIELD(_unlockButton), FIELD(_unlockImage), FIELD(_communitySprite), FIELD(_communityPopup),
        FIELD(_levelSprite), FIELD(_screenSprite), FIELD(_weaponSprite), FIELD(_valueLabel), FIELD(_ratingLabel),
        FIELD(_completedImage), FIELD(_waitingGroup), FIELD(_recommendationVFX), FIELD(_rewardAchievedVFX),
        FIELD(_rewardLoseVFX), FIELD(_rewardReachedAudioPlayer), FIELD(_rewardLoseAudioPlayer), FIELD(_progressBarLeft),
        FIELD(_progressBarRight), FIELD(_ratingValueRoot), FIELD(_ratingValueLabel))
REFLECT(RatingProgressionScreenTab, AbstractScreenTab, FIELD(_scrollContent), FIELD(_claimRewardsButton),
        FIELD(_divisionImage), FIELD(_divisionCircle), FIELD(_divisionLabel), FIELD(_nextDivisionLabel),
        FIELD(_matchGroup), FIELD(_header), FIELD(_levelLabel), FIELD(_continueButton), FIELD(_skipAnimationButton),
        FIELD(_ratingAudioPlayer), FIELD(_progressAnimationStartDelay), FIELD(_progressAnimationTimePerRating))

namespace {

using DivisionSet = PlayerProgressionConfig::DivisionIconSet;

// What a grade opens.
std::vector<const WeaponData*> WeaponsOf(const RatingReward& reward) {
    // Primary weapons of exactly this grade, premium ones left out, in the order of the
    // collection. That order matters: NameOfUnlocked names the reward after the first of them,
    // while PreviewWeapons shows them all. The list may be empty, and both callers handle that.
    std::vector<const WeaponData*> weapons;
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetItems(WeaponData::Slot::Primary))
        if (weapon->grade == reward.weaponGrade && !weapon->isPremium)
            weapons.push_back(weapon);
    return weapons;
}

} // namespace

const PlayerProgressionConfig::DivisionIconSet& RatingNode::DivisionOf(int rating) {
    return PlayerProgressionConfig::Instance().GetDivisionIconSet(rating);
}

// From 0 to 1, how much of the way between two stops is done. From 100 to 200, a rating of 150
// gives 0.5, 80 gives 0 and 230 gives 1. The early return also covers two stops with the same
// rating once it is reached, so nothing is divided by zero there.
float RatingNode::ShareOfWay(int fromRating, int toRating, int rating) {
    if (rating >= toRating)
        return 1;
    return std::max(0.0f, static_cast<float>(rating - fromRating) / static_cast<float>(toRating - fromRating));
}

// The kinds are tried in turn, and the first that fits gives the text. A level or an ability whose
// data can't be found falls through to the last line, the general text for its reward type.
std::string RatingNode::NameOfUnlocked(const RatingReward& reward) {
    const RatingProgressionConfig& config = RatingProgressionConfig::Instance();
    if (reward.IsUnlockableScreenType())
        return TextsManager::GetText(config.GetRewardLocalizationKey(reward.unlockableScreen));
    if (reward.IsWeaponGradeType()) {
        const std::vector<const WeaponData*> weapons = WeaponsOf(reward);
        // Without a weapon of that grade, or with one that has no name, the text is filled with
        // the name of the grade instead.
        const std::string name = weapons.empty() ? std::string() : weapons.front()->GetFormattedLastName();
        return TextsManager::GetTextFormat(config.GetRewardLocalizationKey(reward.rewardType),
                                           name.empty() ? UIConfig::GetWeaponGradeString(reward.weaponGrade) : name);
    }
    if (const LevelData* level = reward.IsLevelType() ? LevelIdExtensions::GetData(reward.levelId) : nullptr)
        return TextsManager::GetTextFormat(config.GetRewardLocalizationKey(reward.rewardType),
                                           TextsManager::GetText(level->name),
                                           TextsManager::GetText(level->missionTypeName));
    if (const AbilityData* ability = reward.IsAbilityType() ? AbilityIdExtensions::GetData(reward.abilityId) : nullptr)
        return TextsManager::GetText(ability->name);
    return TextsManager::GetText(config.GetRewardLocalizationKey(reward.rewardType));
}

// Builds the whole road anew for one pair of ratings. With stops at 0, 100 and 200 and a rating of
// 150, the middle node gets fromPrevious 1 and toNext 0.5, and the last one fromPrevious 0.5 and
// toNext 0.
std::vector<RatingNode> RatingNode::Road(int rating, int claimedRating) {
    const std::vector<RatingReward>& line = RatingProgressionConfig::Instance().rewardsLine;
    std::vector<RatingNode> road;
    road.reserve(line.size());
    for (std::size_t i = 0; i < line.size(); ++i) {
        RatingNode& node = road.emplace_back();
        // Points into the config's own vector, so a node is good only as long as rewardsLine isn't
        // resized. It also means that a recommendation set there later is seen through nodes that
        // already exist.
        node.reward = &line[i];
        node.rating = rating;
        node.isFirst = i == 0;
        node.isLast = i + 1 == line.size();
        // The ends have no neighbour to measure against. The fixed 1 and 0 keep ShowWay from
        // placing the rating marker on the missing side.
        node.fromPrevious = node.isFirst ? 1 : ShareOfWay(line[i - 1].requiredRating, line[i].requiredRating, rating);
        node.toNext = node.isLast ? 0 : ShareOfWay(line[i].requiredRating, line[i + 1].requiredRating, rating);
        node.isReached = rating >= line[i].requiredRating;
        node.isClaimed = claimedRating >= line[i].requiredRating;
    }
    return road;
}

void RatingProgressionScrollItemView::OnInit() {
    _unlockButton->onClick.Add(this, &RatingProgressionScrollItemView::OnUnlockButtonClick);
}

// Fills the view for a node, or lets go of the reward when there is none; the rest of the view
// then stays as it was, and a click does nothing because _reward is null.
void RatingProgressionScrollItemView::OnDataSet(const RatingNode* node) {
    const RatingReward* before = std::exchange(_reward, node ? node->reward : nullptr);
    if (!node)
        return;
    const std::optional<bool> wasReached = std::exchange(_isReached, node->isReached);
    // The effect plays only if this same reward was shown before in the other state. A view that
    // is reused for another stop while scrolling changes its state too, but that is no passing of
    // a stop.
    if (wasReached && wasReached != _isReached && before == _reward)
        StartRoutine(ShowPassing(node->isReached));
    const RatingReward& reward = *node->reward;
    const DivisionSet& division = RatingNode::DivisionOf(reward.requiredRating);
    const bool isDivider = reward.IsNoRewardType();
    _dividerGroup->SetActive(isDivider);
    _infoGroup->SetActive(!isDivider);
    if (isDivider) {
        _divisionImage->SetSprite(division.Icon());
        _dividerCaption->SetText(Utils::StringUtils::ToUpper(TextsManager::GetText(division.name)));
        _dividerRatingLabel->SetText(node->isFirst ? ""
                                                   : UIConfig::FormatValueWithCurrencyDelimiter(reward.requiredRating));
    } else {
        ShowReward(reward);
    }
    // A reward may stand where its division begins.
    const bool isFirstOfDivision = reward.requiredRating == division.lowerRatingLevel;
    _ratingLabel->SetText(isDivider ? ""
                                    : (isFirstOfDivision ? TextsManager::GetText(division.name) + " " : "") +
                                          UIConfig::FormatValueWithCurrencyDelimiter(reward.requiredRating));
    // A list of items has to be claimed, unless it is useless to the player; other rewards are
    // done once their rating is reached. Having claimed counts as well, so a stop stays completed
    // when the rating falls below it again. Waiting is thus left for reached lists that nobody has
    // claimed yet.
    const bool isDone =
        reward.IsItemsListType() ? node->isClaimed || reward.IsUseless() : node->isReached || node->isClaimed;
    _completedImage->SetActive(isDone);
    _waitingGroup->SetActive(node->isReached && !isDone);
    _recommendationVFX->SetActive(reward.isRecommendation);
    ShowWay(*node);
}

void RatingProgressionScrollItemView::OnCanvasDisabled() {
    // With no remembered state, the first node after the screen opens again can't set off an
    // effect for a change that happened in the meantime.
    _isReached.reset();
    _rewardSubview->Clear();
}

// Plays the effect for passing the stop upwards or downwards. The direction comes as a copy, since
// _isReached may change while the routine waits.
Engine::Routine RatingProgressionScrollItemView::ShowPassing(bool isReached) {
    Engine::SceneObject& effect = isReached ? *_rewardAchievedVFX : *_rewardLoseVFX;
    effect.SetActive(true);
    (isReached ? _rewardReachedAudioPlayer : _rewardLoseAudioPlayer)->Play();
    co_await Engine::Seconds(0.8);
    effect.SetActive(false);
}

// The chat is no page of the road: who has reached it reads where it is from then on.
static std::string PlaceOfUnlocked(const RatingReward& reward) {
    return reward.IsCommunityType() && !DiscordPopupMessage::IsCommunityLocked()
               ? "\n" + TextsManager::GetTextFormat("rating_reward_community_place",
                                                    TextsManager::GetText("feedback_title"))
               : std::string();
}

// Shows either the items of a list or one sign with a name. A custom caption goes before both;
// without it, a list has no caption.
void RatingProgressionScrollItemView::ShowReward(const RatingReward& reward) {
    const bool isList = reward.IsItemsListType();
    _rewardSubview->SetObjectActive(isList);
    _unlockGroup->SetActive(!isList);
    // OnUnlockButtonClick tells just these two kinds apart and takes whatever isn't a weapon grade
    // for the community. A further kind enabled here needs its own branch there.
    _unlockButton->SetEnabled(reward.IsWeaponGradeType() || reward.IsCommunityType());
    if (isList)
        _rewardSubview->SetData(reward.GetKitItemsListId(), reward.kitTemplateId,
                                reward.HasCustomData() ? reward.kitOpeningVisual
                                                       : KitOpeningOf({reward.kitTemplateId}, reward.kitOpeningVisual));
    else
        _unlockImage->SetSprite(SignOf(reward));
    _valueLabel->SetText(reward.HasCustomData() ? TextsManager::GetText(reward.customCaptionLocalization)
                         : isList               ? ""
                                                : RatingNode::NameOfUnlocked(reward) + PlaceOfUnlocked(reward));
}

Engine::Sprite* RatingProgressionScrollItemView::SignOf(const RatingReward& reward) const {
    // An ability without an asset goes on down the chain and ends with the screen's sprite, which
    // is also the sign for all kinds not named here.
    const AbilityData* ability = reward.IsAbilityType() ? AbilityIdExtensions::GetData(reward.abilityId) : nullptr;
    return ability && ability->asset    ? ability->asset->GetActionButtonIcon()
           : reward.IsCommunityType()   ? _communitySprite
           : reward.IsLevelType()       ? _levelSprite
           : reward.IsWeaponGradeType() ? _weaponSprite
                                        : _screenSprite;
}

void RatingProgressionScrollItemView::OnUnlockButtonClick() {
    if (!_reward || UIManager::Instance()->IsBusy())
        return;
    if (_reward->IsWeaponGradeType())
        PreviewWeapons();
    else if (DiscordPopupMessage::IsCommunityLocked())
        DiscordPopupMessage::TellCommunityCondition();
    else
        UIManager::Instance()->PopupMessages().RegisterPopupMessage(*_communityPopup)->Show(false);
}

// Counts on the caller to have checked _reward. With no weapon of the grade, no popup opens.
void RatingProgressionScrollItemView::PreviewWeapons() const {
    std::vector<Item> weapons;
    for (const WeaponData* weapon : WeaponsOf(*_reward)) {
        Item& item = weapons.emplace_back();
        item.type = Meta::KitRewardType::Weapon;
        item.weaponId = weapon->WeaponId();
    }
    if (!weapons.empty())
        EquipmentRendererPopup::Open(weapons);
}

// Each node draws the half ways around it.
void RatingProgressionScrollItemView::ShowWay(const RatingNode& node) {
    // The left bar holds the second half of the way from the previous stop, the right bar the
    // first half of the way to the next. At 0.3 of a way, the earlier stop fills its right bar to
    // 0.6 and the later one's left bar stays at 0; at 0.8 the first is full and the second is at
    // 0.6.
    _progressBarLeft->SetObjectActive(!node.isFirst);
    _progressBarRight->SetObjectActive(!node.isLast);
    _progressBarLeft->SetFillAmount(std::clamp(node.fromPrevious * 2 - 1, 0.0f, 1.0f));
    _progressBarRight->SetFillAmount(std::clamp(node.toNext * 2, 0.0f, 1.0f));
    // Exactly in the middle, at 0.5, the marker belongs to the earlier stop, as the other side
    // asks for more than 0.5. So two neighbours don't both draw it. A rating right on a stop, or
    // beyond the last one, has toNext 0 and needs the extra conditions to be shown at all.
    const bool isAfter = (node.toNext > 0 && node.toNext <= 0.5f) || node.rating == node.reward->requiredRating ||
                         (node.isLast && node.isReached);
    const bool isBefore = !isAfter && node.fromPrevious > 0.5f && node.fromPrevious < 1;
    _ratingValueRoot->SetActive(isAfter || isBefore);
    if (!isAfter && !isBefore)
        return;
    auto& marker = *_ratingValueRoot->GetComponent<Engine::RectTransform>();
    const float way = GetRectTransform().Size().x;
    // The view's own width counts as one whole way. A toNext of 0.3 puts the marker 0.3 widths to
    // the right of the stop, a fromPrevious of 0.8 puts it 0.2 widths to the left.
    marker.SetAnchoredPosition({way * (isAfter ? node.toNext : node.fromPrevious - 1), marker.AnchoredPosition().y});
    _ratingValueLabel->SetText(UIConfig::FormatValueWithCurrencyDelimiter(node.rating));
}

void RatingProgressionScreenTab::Init(AbstractScreen& parentScreen) {
    _claimRewardsButton->onClick.Add(this, &RatingProgressionScreenTab::ClaimRatingRewards);
    _continueButton->onClick.Add(this, &RatingProgressionScreenTab::OnContinueButtonClick);
    _skipAnimationButton->onClick.Add(this, [this] {
        Haste::Begin();
        _isSkipped = true;
    });
    // What the last match brought is forgotten before the next one.
    ClientManager::Instance()->OnStateChanged.Add(this, [this] {
        // An open tab keeps its match, because the animation and the buttons still read it.
        if (ClientManager::Instance()->State() == ClientManager::ClientState::PreparingMatch && !IsEnabled())
            _match.reset();
    });
}

// Null means the plain road. Boxes left over from an earlier match are dropped here, so that GoOn
// can't open them as part of this one.
void RatingProgressionScreenTab::SetData(const Meta::MatchDoneEvent* match) {
    _match = match ? std::optional(*match) : std::nullopt;
    _boxes.clear();
    _header->Cleanup(); // he may have been called away from the last one
}

// Opens the tab in one of its two modes. In both, the place where the player left is restored
// last, since filling the road scrolls it by itself.
void RatingProgressionScreenTab::Enable(const EnableSate& state) {
    _matchGroup->SetActive(IsAfterMatch());
    if (!IsAfterMatch()) {
        // Reading the mark also clears it, so it counts for one opening only. After a claim,
        // neither the stop that was asked for nor the old scroll position is of use, and the road
        // goes to where the player stands now.
        const bool hasClaimed = std::exchange(_hasClaimed, false);
        _wantedStop = hasClaimed ? -1 : state.dataId;
        const int next = ShowRoad();
        if (state.isReturn && _leftAt && !hasClaimed)
            _scrollContent->GetRectTransform().SetAnchoredPosition(*_leftAt);
        else
            _scrollContent->ScrollTo(next, true, true, true);
        return;
    }
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->AwaitDefault();
    const int delta = _match->ratingMatchRewards.ratingDelta;
    ShowResult(delta, state.isReturn);
    _levelLabel->SetText({});
    _wantedStop = -1;
    _claimRewardsButton->SetObjectActive(false);
    // The rating runs only on the first opening and only if it changed. Coming back from a box
    // shows the final state at once.
    const bool isMoving = !state.isReturn && delta != 0;
    _continueButton->SetObjectActive(false);
    _skipAnimationButton->SetObjectActive(isMoving);
    if (!isMoving)
        ShowRating(Account::Instance().Rating());
    // Just once for each match: packing again on return would bring back boxes that were already
    // opened and log their rewards a second time. It has to come before ShowWayOn, which looks
    // into _boxes.
    if (!state.isReturn)
        PackReached();
    if (isMoving)
        _animation = StartRoutine(AnimateProgress());
    else
        ShowWayOn();
    if (state.isReturn && _leftAt)
        _scrollContent->GetRectTransform().SetAnchoredPosition(*_leftAt);
}

// One button leads on, by way of all that was reached. Of a new division and a new level the player is told first.
void RatingProgressionScreenTab::ShowWayOn() {
    const auto& levelups = _match->ratingMatchRewards.levelupRewards;
    const int rating = Account::Instance().Rating(), delta = _match->ratingMatchRewards.ratingDelta;
    const DivisionSet& division = RatingNode::DivisionOf(rating);
    std::string news;
    // The account's rating already includes the match, so the old one is found by taking the delta
    // off. With a division that begins at 1000, a rating of 1010 and a delta of 30, the player
    // came from 980 and is told. A drop to a lower division isn't mentioned.
    if (RatingNode::DivisionOf(rating - delta).lowerRatingLevel < division.lowerRatingLevel)
        news = TextsManager::GetTextFormat("gameresults_new_division", TextsManager::GetText(division.name)) + "\n";
    // Told only while a box is still waiting. When the player returns from the last one, the new
    // level is no longer news.
    if (!_boxes.empty() && !levelups.empty())
        news += TextsManager::GetTextFormat(PlayerProgressionConfig::Instance().LevelupReward().dialogMessage,
                                            levelups.back().level);
    _levelLabel->SetText(news);
    ShowRoad();
    // ShowRoad has just set this button by whether something can be claimed, and the answer is
    // kept before the next line may hide it. With boxes waiting, Continue is shown instead and
    // does the claiming through _hasToClaim, so one of the two buttons is visible and never both.
    _hasToClaim = _claimRewardsButton->IsActiveSelf();
    _claimRewardsButton->SetObjectActive(_hasToClaim && _boxes.empty());
    _continueButton->SetObjectActive(!_claimRewardsButton->IsActiveSelf());
    if (Haste::IsOn())
        _animation = StartRoutine(GoOnAlone());
}

// For a player in haste, presses the button for him after a short look. The button is hidden
// meanwhile and comes back in any case, so if the moment isn't free, he can still press it
// himself.
Engine::Routine RatingProgressionScreenTab::GoOnAlone() {
    Engine::Button& wayOn = _claimRewardsButton->IsActiveSelf() ? *_claimRewardsButton : *_continueButton;
    wayOn.SetObjectActive(false);
    constexpr double lookTime = 1.2; // seconds, for where he is now
    co_await Engine::Seconds(lookTime);
    wayOn.SetObjectActive(true);
    if (Announcements::Is(Moment::Free))
        OnContinueButtonClick();
}

// Draws the road for any rating, not just the account's, and scrolls to the stop that it has
// reached. Unlike ShowRoad it leaves the claim button and the recommendation alone, which suits
// the steps of an animation. Below the first stop the index is raised to 0.
void RatingProgressionScreenTab::ShowRating(int rating) {
    _scrollContent->SetData(RatingNode::Road(rating, Account::Instance().MaxClaimedRatingReward()));
    _scrollContent->UpdateContent();
    _scrollContent->ScrollTo(std::max(RatingProgressionConfig::Instance().GetRewardDataByRating(rating).index, 0), true,
                             true, true);
    ShowDivision(rating);
}

void RatingProgressionScreenTab::ShowResult(int delta, bool isReturn) {
    // A header that still has its title isn't started again; it gets the full delta, in case the
    // count was cut short.
    if (isReturn && _header->HasTitle()) {
        _header->SetProgressValue(delta); // he may have left while it ran
        return _header->EnableEffectAfterKitOpening();
    }
    const Meta::RatingMatchResults& results = _match->ratingMatchResults;
    if (results.winners == results.team)
        _header->ShowVictory();
    else
        _header->ShowDefeat();
    _header->ShowProgressEffect(delta);
    _header->SetProgressValue(delta);
    _header->StartMatchResultUpAnimation();
}

// From the rating before the match to the one that it brought, and on to what was reached on the way.
Engine::Routine RatingProgressionScreenTab::AnimateProgress() {
    const int after = Account::Instance().Rating(), delta = _match->ratingMatchRewards.ratingDelta;
    _isSkipped = false;
    const int before = after - delta;
    // The time grows with the size of the change, so the speed stays the same. At 0.05 seconds per
    // point, a loss of 20 takes one second, and after half of it the road shows 10 points less
    // than before the match.
    const float duration = _progressAnimationTimePerRating * static_cast<float>(std::abs(delta));
    const auto show = [this, before](int rating) {
        ShowRating(rating);
        _header->SetProgressValue(rating - before);
    };
    // Gives the views their state from before the match. Without it they would have nothing to
    // compare with, and the stops passed on the way would show no effect.
    show(before);
    for (float time = 0; time < _progressAnimationStartDelay && !_isSkipped; time += Engine::Time::DeltaTime())
        co_await Engine::NextFrame();
    _ratingAudioPlayer->Play();
    int shown = before;
    for (float time = 0; time < duration && !_isSkipped; time += Engine::Time::DeltaTime()) {
        const int rating = before + static_cast<int>(static_cast<float>(delta) * time / duration);
        // The road is rebuilt only when the whole number changes, not in every frame.
        if (std::exchange(shown, rating) != rating)
            show(rating);
        co_await Engine::NextFrame();
    }
    _ratingAudioPlayer->Stop();
    // The loop ends short of the last value, and a skip leaves it anywhere, so the final rating is
    // set explicitly.
    show(after);
    _header->ShowProgressEffectEnd();
    _skipAnimationButton->SetObjectActive(false);
    ShowWayOn();
}

static std::vector<KitReward> RewardsFor(const char* causeKey, int number, const std::vector<Meta::KitReward>& given) {
    std::vector<KitReward> rewards = KitRewardExtensions::Convert(given);
    for (KitReward& reward : rewards)
        reward.cause = TextsManager::GetTextFormat(causeKey, number);
    return rewards;
}

// Stops of the road bring something, and so do new levels of the player.
void RatingProgressionScreenTab::PackReached() {
    const Meta::RatingMatchRewards& match = _match->ratingMatchRewards;
    std::vector<KitReward> reached = KitRewardExtensions::Convert(match.ratingRewards);
    for (const auto& levelup : match.levelupRewards)
        std::ranges::copy(RewardsFor("reward_cause_level", levelup.level, levelup.rewards),
                          std::back_inserter(reached));
    _boxes.clear();
    if (reached.empty())
        return;
    Box& box = _boxes.emplace_back(PlayerProgressionConfig::Instance().LevelupReward().kitOpeningVisual, reached);
    if (!match.levelupRewards.empty())
        box.kit.occasion = TextsManager::GetTextFormat("levelup_reward", match.levelupRewards.back().level);
    Utils::Analitycs::RewardAnalytics::LogRewards(match.ratingRewards, "RatingProgression");
}

// After a match there is no way back, only on.
void RatingProgressionScreenTab::OnBackButtonClicked() {
    if (!IsAfterMatch())
        AbstractScreenTab::OnBackButtonClicked();
    else if (_continueButton->IsActiveSelf() || _claimRewardsButton->IsActiveSelf())
        OnContinueButtonClick();
}

void RatingProgressionScreenTab::OnContinueButtonClick() {
    if (UIManager::Instance()->IsBusy() || !_match)
        return;
    // Claiming goes before the boxes, so that what it brings can still join the first one.
    if (_hasToClaim)
        ClaimRatingRewards();
    else
        GoOn();
}

// From box to box, then to what else the match brought: nobody has to see the road again in between.
void RatingProgressionScreenTab::GoOn() {
    if (!_match)
        return;
    if (!_boxes.empty()) {
        const Box box = std::move(_boxes.front());
        _boxes.erase(_boxes.begin());
        _header->DisableEffectForKitOpening();
        return UIManager::Instance()->ActivateKitOpeningScreen(box.kit, box.rewards, [this] { GoOn(); });
    }
    // Emptying _match ends the after-match mode, and a second call stops at the check above
    // instead of opening the result twice.
    const Meta::MatchDoneEvent match = *std::exchange(_match, std::nullopt);
    _header->Cleanup();
    UIManager::Instance()->ActivateFakeGameResultScreen(match);
}

void RatingProgressionScreenTab::Disable() {
    // Read while the content is still in place; Enable uses it when the player returns.
    _leftAt = _scrollContent->GetRectTransform().AnchoredPosition();
    _animation.Stop();
    // A stopped routine doesn't get to its own line that ends the sound.
    _ratingAudioPlayer->Stop();
    _scrollContent->Cleanup();
}

void RatingProgressionScreenTab::UpdateTab() {
    _scrollContent->UpdateContent();
}

void RatingProgressionScreenTab::OnDataChanged() {
    // After a match, ShowRoad would jump to the final rating and bring up the claim button while
    // the animation still runs.
    if (IsEnabled() && !IsAfterMatch())
        ShowRoad();
}

// Refreshes the road from the account and returns the stop to scroll to: the next one to claim,
// else the one that was asked for, else the last one reached.
int RatingProgressionScreenTab::ShowRoad() {
    RatingProgressionConfig& config = RatingProgressionConfig::Instance();
    const Account& account = Account::Instance();
    const int reached = config.GetRewardDataByRating(account.Rating()).index;
    const int claimed = config.GetRewardDataByRating(account.MaxClaimedRatingReward()).index;
    // With stop 2 claimed, 5 reached and 4 the next claimable, the road points at 4 and the button
    // appears. If the next claimable were 7, the road would still point there, but the button
    // stays hidden until it is reached.
    const int claimable = claimed < reached ? config.GetNextClaimableRewardInd(claimed) : -1;
    const int pointedAt = claimable >= 0 ? claimable : _wantedStop;
    // The mark lives in the shared config, so the old one has to go first or two stops would stand
    // out. It is set before the views are filled, as they read it through their nodes.
    config.ClearRecommendations();
    if (pointedAt > 0 && pointedAt < std::ssize(config.rewardsLine))
        config.rewardsLine[pointedAt].isRecommendation = true;
    _claimRewardsButton->SetObjectActive(claimable >= 0 && claimable <= reached);
    _scrollContent->SetData(RatingNode::Road(account.Rating(), account.MaxClaimedRatingReward()));
    _scrollContent->UpdateContent();
    ShowDivision(account.Rating());
    return pointedAt > 0 ? pointedAt : std::max(reached, 0);
}

void RatingProgressionScreenTab::ShowDivision(int rating) {
    const DivisionSet& division = RatingNode::DivisionOf(rating);
    _divisionImage->SetSprite(division.Icon());
    _divisionLabel->SetText(TextsManager::GetText(division.name));
    const int size = division.upperRatingLevel - division.lowerRatingLevel;
    // From 1000 to 1500, a rating of 1200 fills 0.4 of the circle and leaves 300 to go. The cup
    // has no next division and is always full, and so is a division without width, which could not
    // be divided by.
    _divisionCircle->SetFillAmount(division.isCup || size <= 0
                                       ? 1
                                       : static_cast<float>(rating - division.lowerRatingLevel) /
                                             static_cast<float>(size));
    _nextDivisionLabel->SetText(
        division.isCup
            ? ""
            : TextsManager::GetTextFormat(
                  "rating_to_division", UIConfig::FormatValueWithCurrencyDelimiter(division.upperRatingLevel - rating),
                  TextsManager::GetText(RatingNode::DivisionOf(division.upperRatingLevel).name)));
}

void RatingProgressionScreenTab::ClaimRatingRewards() {
    const RatingProgressionConfig& config = RatingProgressionConfig::Instance();
    const Account& account = Account::Instance();
    const int reached = config.GetRewardDataByRating(account.Rating()).index;
    const int claimed = config.GetRewardDataByRating(account.MaxClaimedRatingReward()).index;
    std::vector<int> ratings;
    std::vector<Data::KitBundleViewTemplateId> pictures;
    // Gathers all stops that are due, from the last claimed one up to the one reached. The two
    // lists grow together, so they have the same length and order.
    for (int stop = config.GetNextClaimableRewardInd(claimed); stop >= 0 && stop <= reached;
         stop = config.GetNextClaimableRewardInd(stop)) {
        ratings.push_back(config.rewardsLine[stop].requiredRating);
        pictures.push_back(config.rewardsLine[stop].kitTemplateId);
    }
    if (ratings.empty()) { // he has claimed them on another device
        // Continue must not try to claim again. Outside a match GoOn returns at once, so there the
        // press simply ends here.
        _hasToClaim = false;
        return GoOn();
    }
    const auto claim = [](int rating, const auto& given, const auto& refused) {
        ClaimActions::Instance().ClaimRatingRewards(rating, given, refused);
    };
    // Captures copies, because it may run after this method has returned.
    const auto ask = [=](auto given, auto refused) {
        AskForEach(ratings, claim, given, refused);
    };
    const KitOpeningVisual& kit =
        KitOpeningOf(pictures, PlayerProgressionConfig::Instance().LevelupReward().kitOpeningVisual);
    using Request = Meta::ClaimRatingRewardRequest;
    // Tells the next Enable to forget the wanted stop and the old scroll position.
    _hasClaimed = true;
    if (!IsAfterMatch())
        return ClaimRewards(Operation<Request>{.otherwise = Say("dialog_data_mismatch")}, kit, ask);
    // Wraps a message so that a failed claim first turns the claim button into Continue. With
    // _hasToClaim cleared, the next press goes on to the boxes and the result instead of asking
    // again, and the player isn't held here.
    const auto leaveIt = [this](const Engine::Action<>& tell) -> Engine::Action<> {
        return [=, this] {
            _hasToClaim = false;
            _claimRewardsButton->SetObjectActive(false);
            _continueButton->SetObjectActive(true);
            tell();
        };
    };
    if (Meta::ServerConnection::Instance()->IsUseless()) // nothing else leads on from here
        return leaveIt([] { Popups().ShowConnectToChangeAccountMessage(); })();
    const KitOpeningVisual box = kit.For(TextsManager::GetText(ParentScreen().Data().ScreenNameLocalizationKey()));
    Operation<Request>{.otherwise = leaveIt(Say("dialog_data_mismatch")), .unanswered = leaveIt(SayDisconnected())}.Run(
        [=, this](auto done, auto refused) {
            const auto given = [=, this](const Account::Rewards& rewards) {
                done();
                _hasToClaim = false;
                const std::vector<KitReward> things =
                    RewardsFor("profile_season_required_rating_for_reward", ratings.back(), rewards);
                // The claimed things join the waiting box, which then gets a general title, since
                // it no longer holds just what the match brought. Otherwise they get a box of
                // their own, or none if nothing came.
                if (!_boxes.empty()) { // one more would be one more press
                    std::ranges::copy(things, std::back_inserter(_boxes.front().rewards));
                    _boxes.front().kit.occasion = TextsManager::GetText("inbox_rewards_header");
                } else if (!things.empty())
                    _boxes.emplace_back(box, things);
                // The match goes on to the result screen, so it has to know of these rewards too.
                // This must precede GoOn, which may give the match away.
                if (_match)
                    std::ranges::copy(rewards, std::back_inserter(_match->ratingMatchRewards.ratingRewards));
                GoOn();
            };
            ask(given, refused);
        });
}

} // namespace Game::UI
