#pragma once

#include "account/GivenRewards.h"
#include "config/model/AbstractDataCollection.h"
#include "config/model/Caches.h"
#include "content/look/CensorshipManager.h"
#include "engine/assets/AssetReference.h"
#include "progression/QuestId.h"
#include "progression/quests/QuestType.h"
#include "shop/RewardDoublerSettings.h"

namespace Game {

class QuestPoolDataContainer;
struct QuestCounter;

// What a quest brings in the place of its list.
struct QuestAlternative {
    REFLECTED_RECORD(QuestAlternative)

    QuestId questId = 0;
    Data::KitItemsListId listId;
    Data::KitBundleViewTemplateId templateId;
};

// A goal of the player and what he gets for it. How far he has come is the account's business.
class QuestData {
public:
    REFLECTED_RECORD(QuestData)

    // In the .cpp, as only few must know the counters, which grow with every kind of quest.
    QuestData();
    QuestData(const QuestData& other);
    QuestData(QuestData&& other) noexcept;
    QuestData& operator=(const QuestData& other);
    QuestData& operator=(QuestData&& other) noexcept;
    ~QuestData();

    using Counter = QuestCounter;
    enum class RewardType : std::uint8_t {
        SoftCurrency = 0,
        HardCurrency = 1,
        EventCurrency = 2,
        ClanPassPoints = 3,
        AvatarFrameLevelup = 4,
        ItemsList = 5,
        CompetitionPoints = 6
    };
    enum class CountersOperator : std::uint8_t { All = 0, Any = 1 };

    // What the player must reach.
    int GoalCounter() const;
    void SetGoalCounter(int value) { goalCounterFromPatch = value; }
    const Engine::AssetReferenceAtlasedSprite& IconReference() const {
        return CensorshipManager::IsCensored(censoredType) ? _censoredIconReference : _iconReference;
    }
    // Ready to be claimed.
    bool HasAlert() const;
    // The player has all that the list could give him. A completed one stays what it was.
    bool IsAlternativeReward() const;
    Data::KitItemsListId ListId() const { return IsAlternativeReward() ? Alternative().listId : listId; }
    Data::KitBundleViewTemplateId TemplateId() const {
        return IsAlternativeReward() ? Alternative().templateId : templateId;
    }
    // For who has all that the list gives.
    QuestAlternative Alternative() const;
    // For tools.
    std::string EditorName() const;
    GivenRewards::Place GivenPlace() const { return {.track = GivenRewards::Track::Quest, .id = id}; }

    QuestId id = 0;
    bool isEnabled = true;
    int weight = 1;
    std::string name;              // a text's key
    std::string description;       // a text's key
    std::string rewardDescription; // a text's key
    CensorshipManager::ContentType censoredType = CensorshipManager::ContentType::None;

    RewardType rewardType = RewardType::SoftCurrency;
    int hardCurrencyRewardValue = 0;
    int softCurrencyRewardValue = 0;
    int eventCurrencyRewardValue = 0;
    int competitionPointsRewardValue = 0;
    Meta::CompetitionType competitionType = Meta::CompetitionType::BattleRoyale;
    int clanPassPointsRewardValue = 0; // also beside a reward in a currency
    Data::AvatarFrameDataId avatarFrameId;
    Data::KitItemsListId listId;
    Data::KitBundleViewTemplateId templateId;

    bool duringOneMatch = false;
    CountersOperator countersOperator = CountersOperator::All;
    std::vector<Counter> counters;
    int goalCounterFromPatch = -1; // -1: the counters say it

    // For the screens.
    bool isAnalyticsSent = false;
    bool isRecommendation = false;

private:
    Engine::AssetReferenceAtlasedSprite _iconReference;
    Engine::AssetReferenceAtlasedSprite _censoredIconReference;
};

// Quests of one kind, of which some are active at a time.
class QuestsPoolData : public Data::AbstractData {
    REFLECTED(QuestsPoolData)

public:
    using QuestType = Game::QuestType;
    enum class FeatureType : std::uint8_t { Common = 0, Event = 1, BattleRoyale = 2 };

    Data::QuestsPoolId QuestsPoolId() const { return Data::QuestsPoolId(id); }
    QuestType Type() const { return _type; }
    const Game::RewardDoublerSettings& RewardDoublerSettings() const { return _rewardDoublerSettings; }
    FeatureType Feature() const { return _feature; }
    bool IgnoreTimeouts() const { return _ignoreTimeouts; }
    int MaxActiveQuests() const { return _maxActiveQuests; }
    bool ShowOnlyFirstActiveQuest() const { return _showOnlyFirstActiveQuest; }
    const std::vector<QuestData>& Quests() const { return _quests; }
    std::vector<QuestData>& Quests() { return _quests; }
    const std::vector<QuestAlternative>& Alternatives() const { return _alternatives; }
    bool HasTimeouts() const { return _type == QuestType::Periodic || _type == QuestType::Weekly; }
    QuestData* GetQuest(QuestId id);

private:
    QuestType _type = QuestType::Tutorial;
    Game::RewardDoublerSettings _rewardDoublerSettings; // for what its quests bring
    FeatureType _feature = FeatureType::Common;
    bool _ignoreTimeouts = false;
    int _maxActiveQuests = 0;
    bool _showOnlyFirstActiveQuest = false;
    std::vector<QuestData> _quests;
    std::vector<QuestAlternative> _alternatives; // not with the quests, which patches replace by others without them
};

class QuestsPoolsDataCollection : public Data::DataCollection<QuestsPoolsDataCollection> {
    REFLECTED(QuestsPoolsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<QuestsPoolData*>& GetItems() const { return GetItems<QuestsPoolData>(); }
    QuestsPoolData* GetItem(Data::QuestsPoolId id) const {
        return AbstractDataCollection::GetItem<QuestsPoolData>(id.Value());
    }
    // Null for an unknown quest, and for a kind without pools.
    QuestsPoolData* GetQuestsPool(QuestId id) const;
    QuestData* GetQuest(QuestId id) const;
    QuestsPoolData* GetQuestsPoolByType(QuestType type) const;
    QuestData* GetFirstEnabledQuestByPoolType(QuestType type) const;

    // Of the event that is on; any other quest is available on each day, and nowhere in particular.
    bool IsEventQuestAvailableOnDay(QuestId id, int currentEventDay) const;
    // The screen and the tab that show it.
    std::pair<Data::UINavigationNodeId, Data::UINavigationNodeId> GetEventQuestUINavigationNodeId(QuestId id) const;

private:
    const QuestPoolDataContainer* FindInEvent(QuestId id) const;

    mutable Data::Caches::FirstByKey<QuestsPoolsDataCollection, QuestsPoolData, QuestId> _cacheQuestIdToQuestsPool{
        [](const QuestsPoolData& pool, auto add) {
            for (const QuestData& quest : pool.Quests())
                add(quest.id);
        }};
};

} // namespace Game
