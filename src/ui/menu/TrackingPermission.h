#pragma once

#include "config/settings/ABTestConfig.h"

namespace Game {

// Advertisers may recognise a player only where he allows it, and iPhones ask him once. The game tells him before what
// that is good for, when he has just had something for watching.
struct TrackingPermission {
    // Back to the screen from which he came, with the question there.
    static void PrepareIDFAPermissionDialog();
    // Nothing where he was asked already, or needn't be.
    static void ShowIDFAPermissionDialog();
    static void ShowNativeIdfaRequestDialog(bool sendRewardAnalytics);
};

// Asks one group of players as soon as they are logged in, without telling them more.
class ABTestIdfaRequestIos : public IABTest {
public:
    void ActiveTestUpdated(ABTestConfig& config) override;
};

} // namespace Game
