/*
 * Holds quests as configuration. A pool owns its quests by value, and a collection holds the pools
 * and maps a quest's id to the pool that lists it. How far the player is stays with the account,
 * which a quest asks by its id. Lookups hand out pointers into the pools' vectors that can be
 * written through, since the quests also carry flags that change while the game runs.
 */
#pragma once

#include "config/model/AbstractDataCollection.h"
#include "progression/QuestId.h"
#include "ui/framework/AlertManager.h"

#include <string>
#include <vector>

namespace Game {

enum class QuestType : std::uint8_t {
    Tutorial = 0,
    Common = 1,
    Periodic = 2,
    Weekly = 3,
    ZombieMode = 4,
    ClanPass = 5,
    Neverending = 6
};

// A goal with a reward. The server counts; the account knows how far the player is.
class QuestData : public UI::IAlertableScrollItem {
public:
    REFLECTED_RECORD(QuestData)

    enum class RewardType : std::uint8_t {
        SoftCurrency = 0,
        HardCurrency = 1,
        EventCurrency = 2,
        ClanPassPoints = 3,
        AvatarFrameLevelup = 4,
        ItemsList = 5,
        CompetitionPoints = 6
    };

    // While the reward waits for the player.
    bool HasAlert() const override;

    QuestId id = 0;
    bool isEnabled = true;
    int weight = 1;
    std::string name;
    std::string description;
    RewardType rewardType = RewardType::SoftCurrency;

    // Set by screens.
    bool isAnalyticsSent = false;
    // Like isAnalyticsSent, absent from the REFLECT list in Quests.cpp, so it is not one of the
    // configured fields.
    bool isRecommendation = false;
};

// Quests of one kind, some of which are active at a time.
class QuestsPoolData : public Data::AbstractData {
    REFLECTED(QuestsPoolData)

public:
    using QuestType = Game::QuestType;
    enum class FeatureType : std::uint8_t { Common = 0, Event = 1, BattleRoyale = 2 };

    // The type is qualified because, inside the class, the bare name means this method.
    Data::QuestsPoolId QuestsPoolId() const { return Data::QuestsPoolId(id); }
    QuestType Type() const { return _type; }
    FeatureType Feature() const { return _feature; }
    int MaxActiveQuests() const { return _maxActiveQuests; }
    bool ShowOnlyFirstActiveQuest() const { return _showOnlyFirstActiveQuest; }
    const std::vector<QuestData>& Quests() const { return _quests; }
    // Null for a quest of another pool.
    QuestData* GetQuest(QuestId questId);

private:
    QuestType _type = QuestType::Tutorial;
    FeatureType _feature = FeatureType::Common;
    int _maxActiveQuests = 0;
    bool _showOnlyFirstActiveQuest = false;
    std::vector<QuestData> _quests;
};

class QuestsPoolsDataCollection : public Data::DataCollection<QuestsPoolsDataCollection> {
    REFLECTED(QuestsPoolsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    // The using line above keeps the inherited template visible; without it this overload would
    // hide it and the call here would not compile.
    const std::vector<QuestsPoolData*>& GetItems() const { return GetItems<QuestsPoolData>(); }
    // The result may be null, which GetQuest tests before it goes on to the pool.
    QuestsPoolData* GetQuestsPool(QuestId questId) const { return _cacheQuestIdToQuestsPool.GetResult(*this, questId); }
    QuestData* GetQuest(QuestId questId) const;

private:
    // Mutable so that the const GetQuestsPool can work with it. The lambda gives the keys under
    // which a pool is found: a pool with quests 3 and 7 is found by either id.
    mutable Data::Caches::FirstByKey<QuestsPoolsDataCollection, QuestsPoolData, QuestId> _cacheQuestIdToQuestsPool{
        [](const QuestsPoolData& pool, const auto& add) {
            for (const QuestData& quest : pool.Quests())
                add(quest.id);
        }};
};

} // namespace Game
