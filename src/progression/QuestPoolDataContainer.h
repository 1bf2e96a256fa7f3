#pragma once

#include "config/ids/Ids.h"

namespace Game {

enum class QuestPoolsAccess : std::int32_t { NoDependencies = 0, DependingOnDay = 1 };

// A pool of quests that belongs to an event: from which day on, and where the quests are shown.
class QuestPoolDataContainer {
public:
    REFLECTED_RECORD(QuestPoolDataContainer)

    Data::QuestsPoolId QuestsPoolId() const { return _questsPoolId; }
    Data::UINavigationNodeId AvailableOnScreenUINode() const { return _availableOnScreenUINode; }
    Data::UINavigationNodeId AvailableOnTabUINode() const { return _availableOnTabUINode; }
    QuestPoolsAccess QuestPoolAccess() const { return _questPoolAccess; }
    int DayOfAcces() const { return _dayOfAccess; }

private:
    Data::QuestsPoolId _questsPoolId;
    Data::UINavigationNodeId _availableOnScreenUINode;
    Data::UINavigationNodeId _availableOnTabUINode;
    QuestPoolsAccess _questPoolAccess = QuestPoolsAccess::NoDependencies;
    int _dayOfAccess = 0;
};

} // namespace Game
