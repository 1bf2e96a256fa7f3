/*
 * Tells how much of a currency the player can spend. Intel types go to the account's intel counts
 * before the switch, the clan's currency counts as 0 without a clan, and types with no case, such
 * as real money, give 0.
 */
#include "content/HeldCurrency.h"

#include "account/Account.h"
#include "content/Price.h"
#include "social/clan/Clan.h"

namespace Game {

std::int64_t HeldCurrency(Meta::Currency currency) {
    const Account& account = Account::Instance();
    if (Price::IsPriceIntelType(currency))
        return account.GetIntelCount(currency);
    switch (currency) {
    case Meta::Currency::Soft:
        return account.SoftCurrency();
    case Meta::Currency::Hard:
        return account.HardCurrency();
    case Meta::Currency::Event:
        return account.EventCurrency();
    case Meta::Currency::Vip:
        return account.VipCurrency();
    case Meta::Currency::Clan:
        return Clan::Instance().IsEmpty() ? 0 : Clan::Instance().ClanCurrency();
    default:
        return 0;
    }
}

} // namespace Game
