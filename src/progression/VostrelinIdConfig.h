#pragma once

#include "config/ids/Ids.h"
#include "content/look/KitOpeningVisual.h"
#include "core/frame/ConfigSingleton.h"

namespace Game {

// What the player gets for linking his account with an e-mail address. The server gives it.
class VostrelinIdConfig : public Utils::ConfigSingleton<VostrelinIdConfig> {
    REFLECTED(VostrelinIdConfig)

public:
    int SoftCurrencyReward() const;
    const UI::KitOpeningVisual& KitOpeningData() const { return _kitOpeningData; }

private:
    Data::KitItemsListId _registrationRewardKitItemListId;
    UI::KitOpeningVisual _kitOpeningData;
};

} // namespace Game
