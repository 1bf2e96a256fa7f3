#pragma once

#include "account/AdsActions.h"
#include "account/ClaimActions.h"
#include "account/LoadoutActions.h"
#include "account/ServiceActions.h"
#include "account/ShopActions.h"

namespace Game {

// What the player does with the account. Each operation asks the server, takes in the account that comes with the
// answer and calls one of two callbacks, which may be left out. When nothing can be sent, the failure callback is
// called at once. Without a meta server OfflineAccount does what it can by itself. Whoever calls an operation includes
// only the header of its subject, so that a new one rebuilds few.
class AccountActions : public LoadoutActions,
                       public ShopActions,
                       public ClaimActions,
                       public AdsActions,
                       public ServiceActions {
public:
    // The one account there is.
    static AccountActions& Instance() { return static_cast<AccountActions&>(Account::Instance()); }
};

} // namespace Game
