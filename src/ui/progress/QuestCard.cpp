/*
 * Fills a quest's card and claims what the quest brings. OnDataSet asks the account whether the
 * quest is ready, claimed, still to come or behind the club pass and switches the card's parts by
 * that; ShowReward then writes the amount and picks a look, and ShowPicture decides which of three
 * pictures stands for the reward. A press goes through OnClick, which either offers the pass or
 * hands the ids from ReadyQuests to ClaimQuests, and that asks for each quest and shows the
 * rewards together. The helpers read the account and the quest pools anew at each call, so a card
 * is right only as of its last OnDataSet.
 */
#include "ui/progress/QuestCard.h"

#include "account/AccountSnapshot.h"
#include "account/ClaimActions.h"
#include "content/look/CompetitionUISettings.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/text/UnixTime.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/EventData.h"
#include "progression/competitions/CompetitionData.h"
#include "shop/AdvertisingManager.h"
#include "shop/ItemsListExtensions.h"
#include "shop/RewardOperation.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/products/KitSet.h"
#include "social/clan/Clan.h"
#include "ui/framework/UIManager.h"
#include "ui/progress/EventViews.h"
#include "ui/shop/CurrencyBonus.h"
#include "ui/shop/RewardLook.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"

#include <string>
#include <utility>

namespace Game::UI {

// In the card's list below, the fields marked MayBeMissing are those that the methods test for
// null before use. The others are used without a test, so the card must have them.
REFLECT(QuestCardScrollItemView::RewardLook, Engine::NoBase, FIELD(type), FIELD(color), FIELD(picture))
REFLECT(QuestCardScrollItemView, AbstractInfiniteScrollItemView, FIELD(_nameLabel), FIELD(_descriptionLabel),
        FIELD(_rewardNumberLabel), FIELD(_rewardNumberBack, Engine::MayBeMissing), FIELD(_rewardImage),
        FIELD(_questImage), FIELD(_rewardGraphics), FIELD(_rewardLooks), FIELD(_avatarView),
        FIELD(_button, Engine::MayBeMissing), FIELD(_claimButton), FIELD(_claimLabel), FIELD(_waits),
        FIELD(_bonuses, Engine::MayBeMissing), FIELD(_premiumLock), FIELD(_claimed, Engine::MayBeMissing),
        FIELD(_locked, Engine::MayBeMissing), FIELD(_changeQuestButton, Engine::MayBeMissing),
        FIELD(_readyClaimFX, Engine::MayBeMissing), FIELD(_progressBarLabel), FIELD(_progressBar))

namespace {

// Who has all of the frame that it brings gets this.
const ItemsList* InsteadOfFrame(const QuestData& quest) {
    // A throwaway item, filled just far enough to ask whether the frame would still be of use to
    // this player.
    Item frame;
    frame.type = Meta::KitRewardType::AvatarFrameLevelup;
    frame.avatarFrameId = quest.avatarFrameId;
    // Null means that the quest is shown with what it really brings. A completed quest gives null
    // even if its frame is of no more use, so its card goes back to the frame.
    return quest.rewardType == QuestData::RewardType::AvatarFrameLevelup && frame.IsUseless() &&
                   !Account::Instance().IsQuestCompleted(quest.id)
               ? ItemsListExtensions::InsteadOfWhatHeHas()
               : nullptr;
}

std::string RewardText(const QuestData& quest) {
    using enum QuestData::RewardType;
    // Rewards that have no amount, such as a list of items, give an empty text, by which
    // ShowReward also hides the plate behind the number.
    switch (quest.rewardType) {
    case AvatarFrameLevelup:
        return ItemsListExtensions::GetDescription(InsteadOfFrame(quest));
    case SoftCurrency:
        return UIConfig::FormatSoftCurrency(quest.softCurrencyRewardValue);
    case HardCurrency:
        return UIConfig::FormatHardCurrency(quest.hardCurrencyRewardValue);
    case EventCurrency:
        return UIConfig::FormatEventCurrency(quest.eventCurrencyRewardValue);
    case ClanPassPoints:
        return UIConfig::FormatClanPassPoints(quest.clanPassPointsRewardValue);
    case CompetitionPoints:
        return UIConfig::FormatBattleRoyalePoints(quest.competitionPointsRewardValue);
    default:
        return {};
    }
}

// It also names what points count for.
std::string DescriptionOf(const QuestData& quest) {
    std::string text = TextsManager::GetTextFormat(quest.description, quest.GoalCounter());
    // The first competition of the quest's type names the reward on a second line. If there is
    // none of that type, the plain description is left as it is.
    if (quest.rewardType == QuestData::RewardType::CompetitionPoints)
        for (const auto* competition : CompetitionDataCollection::Instance().GetItems())
            if (competition->GetCompetitionType() == quest.competitionType)
                return text + "\n" +
                       UIConfig::FormatBattleRoyalePointsColorText(competition->Look().MainRewardString());
    return text;
}

// Its own, or that of the thing it brings.
Engine::AssetReference PictureFor(const QuestData& quest) {
    // What replaces a useless frame comes before the quest's own icon, or the card would promise
    // the frame.
    if (const ItemsList* instead = InsteadOfFrame(quest))
        return PictureOf(Data::KitItemsListId(instead->id));
    // For rewards other than a list of items the icon goes back even when it is not valid.
    // ShowPicture tests it again and then takes the picture of the look.
    if (quest.IconReference().RuntimeKeyIsValid() || quest.rewardType != QuestData::RewardType::ItemsList)
        return quest.IconReference();
    // For a list of items without an icon, the template's picture is tried first and that of the
    // list itself last.
    const Engine::AssetReference look = PictureOf(quest.TemplateId());
    return look.RuntimeKeyIsValid() ? look : PictureOf(quest.ListId());
}

// Weekly quests pay only those who have the club pass.
bool IsLocked(const QuestData& quest) {
    // A quest that belongs to no pool is never locked.
    const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(quest.id);
    return pool && pool->Type() == QuestType::Weekly && !Account::Instance().IsClubPassActive();
}

std::string KindOf(const QuestData& quest) {
    const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(quest.id);
    if (!pool)
        return {};
    // The kind that the analytics get: for a common pool its type, for a special one its feature,
    // as that tells more there.
    return std::string(pool->Feature() == QuestsPoolData::FeatureType::Common ? Engine::EnumName(pool->Type())
                                                                              : Engine::EnumName(pool->Feature()));
}

// One a day, where the pool has others.
bool CanChange(const QuestData& quest) {
    using enum QuestsPoolData::FeatureType;
    const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(quest.id);
    const Account& account = Account::Instance();
    // The account gives its timeout in seconds from the snapshot. With a snapshot at 1000 and a
    // timeout of 600, a change is possible from 1600 on. The pool must also hold more quests than
    // can be active at once: with 3 active at most, a pool of 3 has nothing to swap in, while one
    // of 4 has.
    return pool && AccountSnapshotTime() + account.PeriodicQuestChangeTimeout() <= Utils::UnixTime::UnixTimeNow() &&
           account.HasQuest(quest.id) && !account.IsReadyQuest(quest.id) &&
           quest.rewardType != QuestData::RewardType::EventCurrency &&
           (pool->Feature() == BattleRoyale || (pool->Feature() == Common && (pool->Type() == QuestType::Periodic ||
                                                                              pool->Type() == QuestType::ClanPass))) &&
           pool->MaxActiveQuests() < std::ssize(pool->Quests());
}

} // namespace

bool IsOfLaterDay(const QuestData& quest) {
    // The day is the one that the account has for the current event, not one worked out from the
    // clock.
    const int day = Account::Instance().GetEvent(EventData::CurrentInstance()->EventId()).day;
    return !QuestsPoolsDataCollection::Instance().IsEventQuestAvailableOnDay(quest.id, day);
}

void QuestCardScrollItemView::OnInit() {
    // Both buttons share one handler, which decides by the state of the quest what a press does.
    // The button of the whole card is missing on some cards.
    for (Engine::Button* button : {_claimButton, _button})
        if (button)
            button->onClick.Add(this, &QuestCardScrollItemView::OnClick);
    if (_changeQuestButton)
        _changeQuestButton->onClick.Add(this, &QuestCardScrollItemView::Change);
}

void QuestCardScrollItemView::OnDataSet(QuestData* quest) {
    if (!quest)
        return;
    const Account& account = Account::Instance();
    // Data() must already be this quest here, since IsFirst and ReadyQuests below read it rather
    // than the parameter.
    const bool isReady = account.IsReadyQuest(quest->id);
    _nameLabel->SetText(Utils::StringUtils::ToUpper(TextsManager::GetText(quest->name)));
    const int goal = quest->GoalCounter();
    ShowReward(*quest);

    const int progress = account.GetQuestProgress(quest->id);
    // A ready quest behind the pass shows the lock instead of the claim button.
    const bool needsPass = isReady && IsLocked(*quest); // the page tells of it once for all
    _claimButton->SetObjectActive(isReady && !needsPass);
    const bool isFirst = IsFirst();
    // The list holds at least this quest when the card makes it up itself, so more than one id
    // means that the press takes others along, and the label says so.
    _claimLabel->SetText(ReadyQuests().size() > 1 ? "claim_all_quests" : "claim");
    _claimButton->isDefault = isFirst;
    _waits->SetActive(!isFirst);
    _premiumLock->SetActive(needsPass);
    // The card can also be pressed before a weekly quest is done, because OnClick then offers the
    // pass.
    if (_button)
        _button->SetEnabled(isReady || IsLocked(*quest));
    const bool isClaimed = account.IsQuestCompleted(quest->id) && !account.HasQuest(quest->id); // or he has it anew
    if (_claimed)
        _claimed->SetActive(isClaimed);
    // A quest that is ready is never shown as locked, whatever its day. A locked one hides its
    // description, too.
    const bool isLocked = !isReady && IsOfLaterDay(*quest);
    _descriptionLabel->SetText(isLocked ? std::string() : DescriptionOf(*quest));
    if (_locked)
        _locked->SetActive(isLocked);
    // What is only shown as an example counts nothing.
    const bool isOpen = needsPass || (!isReady && !isClaimed && !isLocked && account.HasQuest(quest->id));
    // The bar gives way once the quest can be claimed, but stays on a ready quest that still lacks
    // the pass, which has no claim button to show.
    _progressBar->SetObjectActive(isOpen);
    _progressBar->SetValue(static_cast<float>(progress), static_cast<float>(goal));
    _progressBarLabel->SetObjectActive(isOpen);
    _progressBarLabel->SetText(Engine::Format("{0} / {1}", progress, goal));
    UpdateView();
    // Reading the mark also clears it, so the effect comes up for the first fill after QuestsTab
    // has set it, and the next fill of the card drops it again unless the quest is ready to claim.
    const bool isRecommended = std::exchange(quest->isRecommendation, false);
    if (_readyClaimFX)
        _readyClaimFX->SetActive((isReady && !needsPass) || isRecommended);

    // The flag lives in the quest and not in the card, so scrolling a quest in and out or filling
    // the card again reports it no second time.
    if (!std::exchange(quest->isAnalyticsSent, true))
        Report("QuestShow", {{"questId", quest->id}, {"questType", KindOf(*quest)}});
}

// The day since the last change may end meanwhile.
void QuestCardScrollItemView::UpdateView() {
    // This also runs between two fills, when the card may have no quest.
    if (_changeQuestButton && Data())
        _changeQuestButton->SetObjectActive(AdvertisingManager::IsEnabled() && CanChange(*Data()));
}

void QuestCardScrollItemView::ShowReward(const QuestData& quest) {
    std::string text = RewardText(quest);
    const Account& account = Account::Instance();
    // Clan points mean something only to a player who is in a clan or has been in one.
    const bool knowsClans = !Clan::Instance().IsEmpty() || account.ClanParticipationCount() > 0;
    // The points come as an extra beside another reward. Where they are the reward itself,
    // RewardText has already written them, and they would stand there twice.
    if (quest.rewardType != QuestData::RewardType::ClanPassPoints && quest.clanPassPointsRewardValue > 0 &&
        knowsClans && account.GetClanPassInfo())
        text += " " + UIConfig::FormatClanPassPoints(quest.clanPassPointsRewardValue);
    _rewardNumberLabel->SetText(text);
    if (_rewardNumberBack)
        _rewardNumberBack->SetEnabled(!text.empty());
    // The first look serves as the fallback. The loop doesn't stop at a match, so if two looks
    // have the same type, the later one counts.
    const RewardLook* look = _rewardLooks.empty() ? nullptr : &_rewardLooks.front();
    for (const RewardLook& other : _rewardLooks)
        if (other.type == quest.rewardType)
            look = &other;
    if (!look)
        return;
    ShowPicture(quest, *look);
    // Other rewards pass an empty Price, which replaces what an earlier quest on this card had
    // set.
    if (_bonuses)
        _bonuses->SetData(quest.rewardType == QuestData::RewardType::EventCurrency
                              ? Price(Meta::Currency::Event, quest.eventCurrencyRewardValue)
                              : Price());
    for (Engine::UIImage* graphic : _rewardGraphics) {
        Engine::Color color = look->color;
        // The look gives the colour, but each graphic keeps its own transparency: one with an
        // alpha of 0.3 still has 0.3 afterwards, even if the look's alpha is 1.
        color.a = graphic->GetColor().a;
        graphic->SetColor(color);
    }
}

void QuestCardScrollItemView::ShowPicture(const QuestData& quest, const RewardLook& look) {
    const Account& account = Account::Instance();
    // Of the avatar, the quest's own picture and the picture of the look exactly one is switched
    // on: the avatar wins for a frame that is still of use, then a valid picture of the quest,
    // then the look.
    const bool isFrame = quest.rewardType == QuestData::RewardType::AvatarFrameLevelup && !InsteadOfFrame(quest);
    const Engine::AssetReference picture = PictureFor(quest);
    const bool hasPicture = !isFrame && picture.RuntimeKeyIsValid();
    _rewardImage->SetTexture(look.picture);
    _rewardImage->SetEnabled(!isFrame && !hasPicture);
    _avatarView->SetObjectActive(isFrame);
    // The avatar shows what the player will have, not what he has: a level of 4 and a grade of 1
    // are shown as 5 and 2.
    if (isFrame)
        _avatarView->SetData(quest.avatarFrameId, account.GetAvatarFrameLevel(quest.avatarFrameId) + 1,
                             account.GetAvatarFrameGrade(quest.avatarFrameId) + 1, nullptr);
    _questImage->SetObjectActive(hasPicture);
    if (hasPicture)
        _questImage->Load(picture);
    else
        _questImage->Unload();
}

// Only ShowPicture loads the picture again, the next time that the card is filled.
void QuestCardScrollItemView::OnCanvasDisabled() {
    _questImage->Unload();
}

// Who needs the club pass is offered it, before the quest is done, too.
void QuestCardScrollItemView::OnClick() {
    const QuestData* quest = Data();
    if (!quest || UIManager::Instance()->IsBusy())
        return;
    // The pass is asked for first, because a ready weekly quest would otherwise go on to a claim
    // that needs it.
    if (IsLocked(*quest))
        MetaOffersConfig::TryToShowPremiumSubscriptionOffer();
    else if (Account::Instance().IsReadyQuest(quest->id))
        ClaimQuests(ReadyQuests());
}

bool QuestCardScrollItemView::IsFirst() const {
    const auto* list = GetSceneObject().GetComponentInParent<InfiniteScrollContent>();
    if (!list)
        return true;
    // The list may also hold records that are not quests; TryAs gives null for those and they are
    // passed over.
    const auto first = std::ranges::find_if(list->Data(), [](const ScrollRecord& record) {
        const auto* quest = record.TryAs<QuestData>();
        return quest && Account::Instance().IsReadyQuest(quest->id);
    });
    // With quests a, b and c of which b and c are ready, only the card of b is the first. If none
    // is ready, every card counts as first, and so does a card outside a list.
    return first == list->Data().end() || first->TryAs<QuestData>() == Data();
}

// The first card claims those of the others, too. An advertisement doubles only what came last.
std::vector<QuestId> QuestCardScrollItemView::ReadyQuests() const {
    // This quest stays at the front, since ClaimQuests takes the pool, and with it the doubling of
    // the reward, from the first id.
    std::vector<QuestId> ready = {Data()->id};
    const auto* list = GetSceneObject().GetComponentInParent<InfiniteScrollContent>();
    if (!list || AdvertisingManager::IsEnabled() || !IsFirst())
        return ready;
    // On the event's page the view of all days answers instead, as this list doesn't hold the
    // quests of the others.
    if (const auto* days = GetSceneObject().GetComponentInParent<EventQuestsEventScreenView>())
        return days->ReadyQuests();
    // Locked quests are left out, so one press doesn't ask for rewards that need the pass.
    for (const ScrollRecord& record : list->Data())
        if (const auto* quest = record.TryAs<QuestData>();
            quest && quest != Data() && Account::Instance().IsReadyQuest(quest->id) && !IsLocked(*quest))
            ready.push_back(quest->id);
    return ready;
}

void QuestCardScrollItemView::Change() {
    using Request = Meta::ChangePeriodicQuestRequest;
    if (!Data() || UIManager::Instance()->IsBusy())
        return;
    // The id is copied, so the request is for the quest that was pressed even if the card shows
    // another one when the advertisement ends.
    AdvertisingManager::ShowRewardedAd<Request>(
        "QuestChange",
        [id = Data()->id](const auto& done, const auto& failed) {
            ClaimActions::Instance().ChangeQuest(id, done, failed);
        },
        [](const Request::Response& response) { Account::Instance().Init(response.account, true); });
}

const KitOpeningVisual& KitOpeningOf(const std::vector<QuestId>& ids) {
    // Ids without a quest are skipped, so there can be fewer pictures than ids, or none.
    std::vector<Data::KitBundleViewTemplateId> pictures;
    for (const QuestId id : ids)
        if (const QuestData* quest = QuestsPoolsDataCollection::Instance().GetQuest(id))
            pictures.push_back(quest->TemplateId());
    return KitOpeningOf(pictures, UIConfig::Instance().QuestKitOpeningVisual());
}

void ClaimQuests(const std::vector<QuestId>& ids) {
    using Request = Meta::ClaimQuestRewardRequest;
    using enum Request::ResponseType;
    // The list must hold at least one id, because the first one is read without a test.
    const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(ids.front());
    // A single quest gives the box its own name; several, or one that can't be found, share a
    // general title.
    const QuestData* single = ids.size() == 1 ? QuestsPoolsDataCollection::Instance().GetQuest(ids.front()) : nullptr;
    const std::string occasion = TextsManager::GetText(single ? single->name : "quests_finished");
    const auto claim = [](QuestId id, const auto& given, const auto& refused) {
        ClaimActions::Instance().ClaimQuestReward(id, given, refused);
    };
    // The last callback copies the ids, as the caller's list may be a temporary that is gone by
    // the time the requests are made. Without a pool there are no settings for doubling the
    // reward.
    ClaimRewards(
        Operation<Request>{.isWaitingHeard = true,
                           .refusals = {{PremiumRequired, Say("dialog_message_no_premium")},
                                        {QuestNotReady, Say("dialog_message_quest_not_ready")}}},
        KitOpeningOf(ids).For(occasion), [=](auto given, auto refused) { AskForEach(ids, claim, given, refused); },
        pool ? &pool->RewardDoublerSettings() : nullptr);
}

} // namespace Game::UI
