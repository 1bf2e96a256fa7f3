#pragma once

#include "config/model/AbstractDataCollection.h"
#include "progression/schedule/Schedule.h"

namespace Game {

class SOAction;

// Lets the schedule open something for the player, once for each time that it is on.
class SchedulableAction : public Data::AbstractData, public ISchedulable {
    REFLECTED(SchedulableAction)

public:
    // True when it ran.
    bool TryToExecute() const;
    // The player has nothing else before him.
    static bool CanExecute();
    // Remembered on this device.
    bool WasExecuted() const;
    void MarkAsExecuted() const;

    // The first one that may run now, of all that are on.
    static bool ExecuteNext();

private:
    std::int32_t EntryId() const;
    std::string ActionKey() const;

    SOAction* _action = nullptr;
    bool _hasTimeout = false;   // then it may run again
    int _timeout = 0;           // seconds
    bool _isForLeisure = false; // not before he has fought, nor while a match or a mate waits for him
};

class SchedulableActionCollection : public Data::DataCollection<SchedulableActionCollection> {
    REFLECTED(SchedulableActionCollection)
};

} // namespace Game
