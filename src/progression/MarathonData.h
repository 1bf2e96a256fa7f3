#pragma once

#include "account/Rewards.h"
#include "config/model/AbstractDataCollection.h"
#include "progression/schedule/Schedule.h"

namespace Game {

namespace UI {
class AbstractPopupMessage;
}

// Rewards that the player collects one at a time, with a pause between them.
class MarathonData : public Data::AbstractData, public ISchedulable {
    REFLECTED(MarathonData)

public:
    // It is the one that runs now.
    bool IsActive() const;
    const std::vector<MarathonReward>& Rewards() const { return _rewards; }
    int RewardClaimTimeout() const { return _rewardClaimTimeout; } // seconds
    UI::AbstractPopupMessage* PopupMessage() const { return _popupMessage; }
    Data::EventId EventId() const { return _eventId; }

private:
    std::vector<MarathonReward> _rewards;
    int _rewardClaimTimeout = 0;
    UI::AbstractPopupMessage* _popupMessage = nullptr;
    Data::EventId _eventId;
};

class MarathonDataCollection : public Data::DataCollection<MarathonDataCollection> {
    REFLECTED(MarathonDataCollection)
};

} // namespace Game
