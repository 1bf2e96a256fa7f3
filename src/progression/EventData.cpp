/*
 * Answers what the game asks of a scheduled event: which quest pools it has and on which days,
 * what its bonuses and rewards are, and which messages to show. The event that is on now and its
 * end come from ScheduleConfig, while progress comes from the account. Quest pools may be given as
 * a plain list or as containers with days, and QuestsPoolIds hides the difference from the other
 * methods. What was already shown or found is kept in PlayerPrefs under keys made from the event's
 * id. The checks at the top test the content for gaps that these methods would not report.
 */
#include "progression/EventData.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/events/GameplayEventData.h"
#include "content/look/CurrencyVisualsData.h"
#include "core/util/MathUtils.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "engine/reflect/RemoteReference.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "progression/EventWelcomeViewData.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "progression/teasers/FeatureTeaserData.h"
#include "shop/products/EventShopData.h"

#include <algorithm>

REMOTE_REFERENCE(Game::UI::AbstractScreenView)

DATA_ID_SOURCE(EventId, EventDataCollection)

namespace Game {

REFLECT(QuestPoolDataContainer, Engine::NoBase, FIELD(_questsPoolId, Engine::Needed), FIELD(_availableOnScreenUINode),
        FIELD(_availableOnTabUINode), FIELD(_questPoolAccess), FIELD(_dayOfAccess))
REFLECT(EventData::EventItem, Engine::NoBase, FIELD(_itemType), FIELD(_isFree), FIELD(_timeout), FIELD(_avatarId),
        FIELD(_heroSkinId), FIELD(_weaponId), FIELD(_weaponSkinId), FIELD(_abilityId), FIELD(_emotionId), FIELD(_hatId))
REFLECT(EventData::Levels, Engine::NoBase, FIELD(levels))
REFLECT(EventData::EventCurrencyConversionData, Engine::NoBase, FIELD(_type), FIELD(_value), FIELD(_rewardLimit),
        FIELD(_requiredQuestIds))
REFLECT(EventData::Sale, Engine::NoBase, FIELD(id), FIELD(languages), FIELD(startDate), FIELD(finishDate), FIELD(kits),
        FIELD(kitsToDisable))
REFLECT(EventData::EventNotificationData, Engine::NoBase, FIELD(isPeriodic), FIELD(showIfMatchPlayed), FIELD(period),
        FIELD(timeouts), FIELD(header), FIELD(body))
REFLECT(EventData::EventQuestSubviewData, Engine::NoBase, FIELD(titleLocalizationKey),
        FIELD(description1LocalizationKey), FIELD(description2LocalizationKey), FIELD(_imageReference))
REFLECT(EventData, Data::AbstractData, FIELD(_gameplayEventId), FIELD(_type), FIELD(_eventName),
        FIELD(_currencyVisuals), FIELD(_generalColor), FIELD(_eventScreenTemplate), FIELD(modificatorLevelsCyclePeriod),
        FIELD(modificatorLevelsCycle), FIELD(additionalLevelIds), FIELD(_eventMessageData), FIELD(_featureTeaserId),
        FIELD(_eventProductReadyMessageData), FIELD(_productReadyPopupMessageData), FIELD(_hasWelcomeMessage),
        FIELD(_welcomeMessageTemplate), FIELD(_infoMessageTemplate), FIELD(_showEventHintsAndParallax),
        FIELD(_hintsAndParallaxModeConfig), FIELD(_eventItems), FIELD(_eventReward), FIELD(_eventCurrencyConversion),
        FIELD(_hardCurrencyPurchaseBonusThreshold), FIELD(_softCurrencyPurchaseBonusThreshold),
        FIELD(_purchaseBonusValue), FIELD(_rouletteQuestId), FIELD(_rouletteId), FIELD(_battleRoyaleRouletteId),
        FIELD(_showShopButtonWideOnUI), FIELD(sales), FIELD(_showQuestSubview), FIELD(_questSubviewData),
        FIELD(_questsPoolIds), FIELD(_questPoolContainers), FIELD(_showQuestsInTab), FIELD(showEndNotification),
        FIELD(eventNotifications))
REFLECT(EventDataCollection, Data::AbstractDataCollection)

namespace {

const Data::ContentCheck questSubviewCheck(+[](const EventData& event, std::string& message) {
    message = "the quests' page lacks its picture";
    return event.ValidateQuestSubviewData();
});

// Finds the highest day that a pool names and demands quests for each day before it. With pools
// for days 1 and 4, days 2 and 3 need a pool that is open on all days. If no pool names a day
// above 1, there is nothing to check.
const Data::ContentCheck daysCheck(+[](const EventData& event, std::string& message) {
    const std::vector<Data::QuestsPoolId> pools = event.QuestsPoolIds();
    int last = 0;
    for (const Data::QuestsPoolId id : pools)
        last = std::max(last, event.DayOfQuestsPool(id));
    for (int day = 1; day < last; ++day) {
        const auto hasQuests = [&](Data::QuestsPoolId id) {
            const QuestsPoolData* pool = QuestsPoolIdExtensions::GetData(id);
            const int its = event.DayOfQuestsPool(id);
            // A pool of day 0 serves every day, but not if its last quest is the main one: the
            // main quest is the first of its pool, so that pool holds nothing else.
            return pool && !pool->Quests().empty() &&
                   (its == day || (its == 0 && &pool->Quests().back() != event.MainQuest()));
        };
        // Written before the test, so that on failure it already names the day.
        message = Engine::Format("it has no quests for its day {0}", day);
        if (std::ranges::none_of(pools, hasQuests))
            return false;
    }
    return true;
});

// Of several that are on, players see the first one in the schedule.
const Data::ContentCheck seenCheck(+[](const ScheduleConfig& config, std::string& message) {
    // The entries of events that come earlier in the schedule than the one being tested.
    std::vector<const Schedule::Entry*> above;
    for (const Schedule::Entry* entry : config.AllEntries()) {
        const auto* event = dynamic_cast<const EventData*>(entry->schedulable);
        if (!event)
            continue;
        const auto hides = [entry](const Schedule::Entry* other) {
            return other->Covers(*entry);
        };
        // An event without a view of its own is not reported as hidden, yet it still joins the
        // list below and can hide later ones.
        if (const auto other = std::ranges::find_if(above, hides); event->EventViewTemplate() && other != above.end()) {
            message = Engine::Format("nobody sees \"{0}\", as \"{1}\" stands above it and is on all that time",
                                     event->name, (*other)->schedulable->name);
            return false;
        }
        // Added after the test, or the entry would be compared with itself.
        above.push_back(entry);
    }
    return true;
});

} // namespace

EventData* EventData::CurrentInstance() {
    return ScheduleConfig::Instance().GetCurrentInstance<EventData>();
}

std::int32_t EventData::CurrentEndTimestamp() {
    return ScheduleConfig::Instance().GetCurrentTimeBounds<EventData>().endTimestamp;
}

// Gives null for an invalid id, an unknown event or one without a gameplay event.
// FindCurrentBattleEvent relies on this to pass over events that don't change matches.
GameplayEventData* EventData::FindGameplayEvent(Data::EventId id) {
    const EventData* event = id.IsValidValue() ? EventIdExtensions::GetData(id) : nullptr; // most matches have none
    return event ? GameplayEventIdExtensions::GetData(event->_gameplayEventId) : nullptr;
}

AbstractFeatureTeaserData* EventData::FeatureTeaserData() const {
    return FeatureTeaserIdExtensions::GetData(_featureTeaserId);
}

// A call while they are switched off is logged, but the caller still gets a usable reference.
const Game::HintsConfig::HintsAndParallaxModeConfig& EventData::HintsAndParallaxModeConfig() const {
    if (!_showEventHintsAndParallax)
        Engine::Log::Error("Hints and parallaxes disabled in EventData");
    return _hintsAndParallaxModeConfig;
}

// With both thresholds set, the step is the least amount that is a multiple of both: 20 and 30
// give 60. With one of them 0 the sum is simply the other, so 0 and 30 give 30, and two zeros give
// 0. A negative result becomes 0.
int EventData::PurchaseBonusStep() const {
    const int hard = _hardCurrencyPurchaseBonusThreshold, soft = _softCurrencyPurchaseBonusThreshold;
    return std::max(0, hard && soft ? Utils::MathUtils::LeastCommonMultiple(hard, soft) : hard + soft);
}

PlayerProgressionConfig::Reward EventData::GetEventReward(int index) const {
    // A negative index turns into a huge unsigned one, so the single comparison below catches it
    // as well as one past the end; both give a default reward.
    const auto place = static_cast<std::size_t>(index);
    return place < _eventReward.rewards.size() ? _eventReward.rewards[place] : PlayerProgressionConfig::Reward();
}

// Containers win: once there is one, the plain list is ignored.
std::vector<Data::QuestsPoolId> EventData::QuestsPoolIds() const {
    if (_questPoolContainers.empty())
        return _questsPoolIds;
    std::vector<Data::QuestsPoolId> ids;
    for (const QuestPoolDataContainer& container : _questPoolContainers)
        ids.push_back(container.QuestsPoolId());
    return ids;
}

// 0 means bound to no day. Pools from the plain list have no container and so get 0 too.
int EventData::DayOfQuestsPool(Data::QuestsPoolId id) const {
    const auto container = std::ranges::find(_questPoolContainers, id, &QuestPoolDataContainer::QuestsPoolId);
    return container == _questPoolContainers.end() ? 0 : container->DayOfAcces();
}

// The first quest of the first pool that has data and is bound to no day. If that pool is empty
// the answer is null, and later pools are not tried.
QuestData* EventData::MainQuest() const {
    for (const Data::QuestsPoolId id : QuestsPoolIds())
        if (QuestsPoolData* pool = QuestsPoolIdExtensions::GetData(id); pool && DayOfQuestsPool(id) == 0)
            return pool->Quests().empty() ? nullptr : &pool->Quests().front();
    return nullptr;
}

// True for an unclaimed currency bonus, or for a quest in one of the pools that pays event
// currency and has an alert. The pools' days are not considered.
bool EventData::HasCurrencyToClaim() const {
    const auto brings = [](const QuestData& quest) {
        return quest.rewardType == QuestData::RewardType::EventCurrency && quest.HasAlert();
    };
    return Account::Instance().GetEvent(EventId()).HasCurrencyBonusToClaim() ||
           std::ranges::any_of(QuestsPoolIds(), [&](Data::QuestsPoolId id) {
               const QuestsPoolData* pool = QuestsPoolIdExtensions::GetData(id);
               return pool && std::ranges::any_of(pool->Quests(), brings);
           });
}

// A running currency sale comes first and opens the shop; otherwise the teaser is shown, and
// without one the click does nothing.
void EventData::OnCurrencyButtonClick() const {
    if (ScheduleConfig::Instance().IsActive<EventCurrencySaleData>())
        return IScreens::Current()->ActivateShopScreen(UI::ShopTab::EventCurrency, -1, true);
    if (const AbstractFeatureTeaserData* teaser = FeatureTeaserData())
        Popups().ShowFeaturePopupMessage(*teaser);
}

// Players' devices hold keys of this form, so changing it would show the welcome again to those
// who have seen it.
std::string EventData::HAS_EVENT_WELCOME_MESSAGE_SHOWN() const {
    return Engine::Format("EVENT_WELCOME_MESSAGE_{0}_SHOWN", id);
}

bool EventData::TryToShowWelcomeMessage(std::int32_t endTimestamp) const {
    if (!_hasWelcomeMessage || !_welcomeMessageTemplate || PlayerPrefs::HasKey(HAS_EVENT_WELCOME_MESSAGE_SHOWN()))
        return false;
    auto data = std::make_shared<UI::EventWelcomeViewData>();
    data->timestamp = endTimestamp;
    data->eventDataId = EventId();
    // The mark is left to the popup's callback and not set here. The callback holds this event by
    // pointer, so the event must outlive the popup.
    return Popups().ShowPopupMessage(*_welcomeMessageTemplate, std::move(data), {},
                                     [this] { MarkWelcomeMessageAsShown(); });
}

void EventData::MarkWelcomeMessageAsShown() const {
    PlayerPrefs::SetInt(HAS_EVENT_WELCOME_MESSAGE_SHOWN(), 1);
}

void EventData::MarkAsFound() const {
    PlayerPrefs::SetInt(Engine::Format("EVENT_{0}_FOUND", id), 1);
}

// Tests only that the key exists; its value doesn't matter.
bool EventData::WasFound() const {
    return PlayerPrefs::HasKey(Engine::Format("EVENT_{0}_FOUND", id));
}

void EventData::TryToShowInfoMessage() const {
    if (!_infoMessageTemplate || IScreens::Current()->TryToShowConnectionWarning())
        return;
    auto data = std::make_shared<UI::EventWelcomeViewData>();
    // Asks for the end of this very event, which need not be the one that CurrentInstance gives.
    data->timestamp = ScheduleConfig::Instance().GetInstanceEndTimestamp(this).second;
    data->eventDataId = EventId();
    Popups().ShowPopupMessage(*_infoMessageTemplate, std::move(data));
}

void EventData::TryToHideInfoMessage() const {
    if (_infoMessageTemplate)
        Popups().HidePopupMessage(*_infoMessageTemplate, false);
}

// The picture is demanded only when the page is shown.
bool EventData::ValidateQuestSubviewData() const {
    return !_showQuestSubview || _questSubviewData._imageReference.RuntimeKeyIsValid();
}

} // namespace Game
