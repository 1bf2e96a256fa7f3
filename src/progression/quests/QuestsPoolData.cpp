/*
 * Finds quests by id, works out what they ask for and give, and checks how they are configured. A
 * lookup goes from the id through the collection's cache to a pool, then through that pool's
 * quests; the event queries go on from the pool to its container in the current event. A quest
 * finds its alternative reward by calling back into the collection with its own id. Returned quest
 * pointers lead into the pools' vectors, so replacing or growing such a vector invalidates them.
 */
#include "progression/quests/QuestsPoolData.h"

#include "account/Account.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/look/KitBundleViewTemplate.h"
#include "core/text/StringDataParser.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/json/FieldsJson.h"
#include "engine/reflect/Needed.h"
#include "engine/reflect/Reflect.h"
#include "progression/EventData.h"
#include "progression/quests/QuestCounter.h"
#include "shop/ItemsListExtensions.h"

#include <algorithm>

DATA_ID_SOURCE(QuestsPoolId, QuestsPoolsDataCollection)

namespace Game {

REFLECT(QuestAlternative, Engine::NoBase, FIELD(questId), FIELD(listId), FIELD(templateId))
REFLECT(QuestData, Engine::NoBase, FIELD(id), FIELD(isEnabled), FIELD(weight), FIELD(name, Engine::Needed),
        FIELD(description, Engine::Needed), FIELD(rewardDescription), FIELD(censoredType), FIELD(_iconReference),
        FIELD(_censoredIconReference), FIELD(rewardType), FIELD(hardCurrencyRewardValue),
        FIELD(softCurrencyRewardValue), FIELD(eventCurrencyRewardValue), FIELD(competitionPointsRewardValue),
        FIELD(competitionType), FIELD(clanPassPointsRewardValue), FIELD(avatarFrameId), FIELD(listId),
        FIELD(templateId), FIELD(duringOneMatch), FIELD(countersOperator), FIELD(counters),
        FIELD(goalCounterFromPatch, Engine::NoPatch))
REFLECT(QuestsPoolData, Data::AbstractData, FIELD(_type), FIELD(_rewardDoublerSettings), FIELD(_feature),
        FIELD(_ignoreTimeouts), FIELD(_maxActiveQuests, Engine::Needed), FIELD(_showOnlyFirstActiveQuest),
        FIELD(_quests, Engine::Needed), FIELD(_alternatives, Engine::NoPatch))
REFLECT(QuestsPoolsDataCollection, Data::AbstractDataCollection)

namespace {

using Utils::StringDataParser;

// GetQuest() yields one quest for an id, so of two that share number 7 at least one is not at the
// returned address and fails. The id must also lie in 1 to 65535.
const Data::ContentCheck questIds(+[](const QuestsPoolsDataCollection& pools, std::string& message) {
    constexpr QuestId greatest = 65535;
    for (QuestsPoolData* pool : pools.GetItems())
        for (const QuestData& quest : pool->Quests())
            if (quest.id <= 0 || quest.id > greatest || pools.GetQuest(quest.id) != &quest) {
                message = Engine::Format("quest {0} needs a number of its own up to {1}", quest.id, greatest);
                return false;
            }
    return true;
});

const Data::ContentCheck questRewards(+[](const QuestData& quest, std::string& message) {
    using enum QuestData::RewardType;
    // One row for each reward type, telling whether its own value is filled in. A new type needs a
    // row as well: without one, none_of finds nothing to object to and the check passes.
    const std::pair<QuestData::RewardType, bool> isGiven[] = {
        {SoftCurrency, quest.softCurrencyRewardValue > 0},
        {HardCurrency, quest.hardCurrencyRewardValue > 0},
        {EventCurrency, quest.eventCurrencyRewardValue > 0},
        {ItemsList, quest.listId.IsValidValue()},
        {CompetitionPoints, quest.competitionPointsRewardValue > 0},
        {ClanPassPoints, quest.clanPassPointsRewardValue > 0},
        {AvatarFrameLevelup, quest.avatarFrameId.IsValidValue()},
    };
    message = "the quest gives nothing";
    return std::ranges::none_of(isGiven,
                                [&](const auto& rule) { return rule.first == quest.rewardType && !rule.second; });
});

const Data::ContentCheck questGoals(+[](const QuestData& quest, std::string& message) {
    message = "the quest asks for nothing";
    // Integer division matters here: two counters of 1 and 0 under Any make 1 / 2 = 0, which
    // fails.
    return quest.GoalCounter() > 0;
});

const Data::ContentCheck clanPassQuests(+[](const QuestsPoolData& pool, std::string& message) {
    message = "the clan pass shows quests of this kind, so each needs points for it";
    const bool isShownThere = pool.Type() == QuestType::Periodic || pool.Type() == QuestType::Weekly ||
                              pool.Type() == QuestType::ZombieMode || pool.Type() == QuestType::ClanPass;
    // Pools of other kinds pass, and so does an empty pool, as all_of holds for no elements.
    return !isShownThere || std::ranges::all_of(pool.Quests(), [](const QuestData& quest) {
        return quest.clanPassPointsRewardValue > 0;
    });
});

// "quest.110.killWithEachPresetModifier.killsCount": what the conditions of a quest ask for besides its goal.
const StringDataParser::Category questValues(
    "quest", +[](std::string_view key) -> std::string {
        // For the key above, part 1 gives 110, and parts 2 and 3 pick the condition and its value
        // from the counter's JSON.
        const QuestId id = StringDataParser::ParseId(StringDataParser::Part(key, 1));
        if (const QuestData* quest = QuestsPoolsDataCollection::Instance().GetQuest(id))
            for (const QuestCounter& counter : quest->counters) {
                const Engine::Json conditions = Engine::ToJson(counter);
                const Engine::Json& value = conditions[StringDataParser::Part(key, 2)][StringDataParser::Part(key, 3)];
                // Zero counts as not set, so the search moves on to the next counter; when none
                // has a value, the key itself comes back as the text.
                if (value.AsDouble() != 0)
                    return TextsManager::Format("{0:0.##}", value.AsDouble());
            }
        return std::string(key);
    });

} // namespace

std::string QuestData::EditorName() const {
    std::string text = TextsManager::GetTextFormat(description, GoalCounter());
    std::ranges::replace(text, '\n', ' ');
    return Engine::Format("Id = {0}: {1} ({2})", id, TextsManager::GetText(name), text);
}

// Defined here because std::vector<QuestCounter> needs the complete type, which the header only
// declares. The noexcept moves let a growing std::vector<QuestData> move its quests instead of
// copying them.
QuestData::QuestData() = default;
QuestData::QuestData(const QuestData& other) = default;
QuestData::QuestData(QuestData&& other) noexcept = default;
QuestData& QuestData::operator=(const QuestData& other) = default;
QuestData& QuestData::operator=(QuestData&& other) noexcept = default;
QuestData::~QuestData() = default;

int QuestData::GoalCounter() const {
    // Any value but -1 wins over the counters, 0 included.
    if (goalCounterFromPatch != -1)
        return goalCounterFromPatch;
    int sum = 0;
    for (const Counter& counter : counters)
        sum += counter.threshold;
    if (countersOperator == CountersOperator::All)
        return sum;
    // Any takes the average without its fraction: thresholds 3 and 4 give 7 / 2 = 3, where All
    // gives 7. Without counters the result is 0, which also avoids a division by zero.
    return countersOperator == CountersOperator::Any && !counters.empty() ? sum / static_cast<int>(counters.size()) : 0;
}

// Patches have no room for one of its own, so the quests that they bring have the one of all other rewards.
QuestAlternative QuestData::Alternative() const {
    // An alternative configured in the quest's own pool comes before the general one below.
    if (const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(id))
        if (const auto found = std::ranges::find(pool->Alternatives(), id, &QuestAlternative::questId);
            found != pool->Alternatives().end())
            return *found;
    const ItemsList* list = listId.IsValidValue() ? ItemsListExtensions::InsteadOfWhatHeHas() : nullptr;
    const auto& looks = KitBundleViewTemplateCollection::Instance().GetItems<UI::KitBundleViewTemplate>();
    const auto look = std::ranges::find(looks, "Money", &UI::KitBundleViewTemplate::name);
    if (!list || look == looks.end())
        return {};
    return {id, Data::KitItemsListId(list->id), Data::KitBundleViewTemplateId((*look)->id)};
}

bool QuestData::IsAlternativeReward() const {
    if (!Alternative().listId.IsValidValue())
        return false;
    // Once the quest is completed, the record of what was given decides, because the reward itself
    // may have made the list useless to the player since. The raw listId is needed here: ListId()
    // calls this method and would recurse without end.
    return Account::Instance().IsQuestCompleted(id) ? GivenRewards::WasAlternative(GivenPlace())
                                                    : ItemsList::IsUseless(listId);
}

bool QuestData::HasAlert() const {
    return Account::Instance().IsReadyQuest(id);
}

QuestData* QuestsPoolData::GetQuest(QuestId id) {
    const auto found =
        std::find_if(_quests.begin(), _quests.end(), [id](const QuestData& quest) { return quest.id == id; });
    return found == _quests.end() ? nullptr : &*found;
}

QuestsPoolData* QuestsPoolsDataCollection::GetQuestsPool(QuestId id) const {
    return _cacheQuestIdToQuestsPool.GetResult(*this, id);
}

QuestData* QuestsPoolsDataCollection::GetQuest(QuestId id) const {
    QuestsPoolData* pool = GetQuestsPool(id);
    return pool ? pool->GetQuest(id) : nullptr;
}

QuestsPoolData* QuestsPoolsDataCollection::GetQuestsPoolByType(QuestType type) const {
    for (QuestsPoolData* pool : GetItems())
        if (pool->Type() == type)
            return pool;
    return nullptr;
}

// A pool without an enabled quest does not end the search: later pools of the same type are tried
// too, so the quest may belong to another pool than the one from GetQuestsPoolByType().
QuestData* QuestsPoolsDataCollection::GetFirstEnabledQuestByPoolType(QuestType type) const {
    for (QuestsPoolData* pool : GetItems())
        if (pool->Type() == type)
            for (QuestData& quest : pool->Quests())
                if (quest.isEnabled)
                    return &quest;
    return nullptr;
}

// Containers refer to whole pools, so all quests of a pool share one day and one place. Null means
// that the quest is in no pool or that the current event does not list its pool.
const QuestPoolDataContainer* QuestsPoolsDataCollection::FindInEvent(QuestId id) const {
    const QuestsPoolData* pool = GetQuestsPool(id);
    for (const QuestPoolDataContainer& container : EventData::CurrentInstance()->QuestPoolContainers())
        if (pool && container.QuestsPoolId() == pool->QuestsPoolId())
            return &container;
    return nullptr;
}

bool QuestsPoolsDataCollection::IsEventQuestAvailableOnDay(QuestId id, int currentEventDay) const {
    const QuestPoolDataContainer* container = FindInEvent(id);
    // The day of access itself counts: with 3, day 2 is too early and day 3 is not.
    return !container || currentEventDay >= container->DayOfAcces();
}

std::pair<Data::UINavigationNodeId, Data::UINavigationNodeId>
QuestsPoolsDataCollection::GetEventQuestUINavigationNodeId(QuestId id) const {
    const QuestPoolDataContainer* container = FindInEvent(id);
    return container ? std::pair(container->AvailableOnScreenUINode(), container->AvailableOnTabUINode())
                     : std::pair<Data::UINavigationNodeId, Data::UINavigationNodeId>();
}

} // namespace Game
