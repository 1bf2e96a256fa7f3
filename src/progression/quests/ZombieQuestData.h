#pragma once

#include "config/model/AbstractDataCollection.h"

namespace Game {

// A short task within a match against zombies.
class ZombieQuestData : public Data::AbstractData {
    REFLECTED(ZombieQuestData)

public:
    enum class Task : std::uint8_t { NoDamage = 0, NoInjured = 1, CompleteInTime = 2 };

    Data::ZombieQuestId ZombieQuestId() const { return Data::ZombieQuestId(id); }
    // Its description counts down.
    bool NeedDataUpdate() const { return task == Task::CompleteInTime; }
    // With the seconds that are left.
    std::string GetLocalizedDescription(int questParam) const;

    Task task = Task::NoDamage;
    float time = 0; // seconds to complete it in
    std::string descriptionKey;
};

class ZombieQuestCollection : public Data::DataCollection<ZombieQuestCollection> {
    REFLECTED(ZombieQuestCollection)
};

} // namespace Game
