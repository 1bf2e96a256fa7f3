/*
 * Offers a hero's shards while the placement itself is enabled and the account has the hero
 * unlocked and not useless; the first unlocked hero gets the alert.
 */
#include "shop/HeroShards.h"

#include "account/Account.h"

namespace Game {

REFLECT(HeroShards::Set, Engine::NoBase, FIELD(quantity), FIELD(basePrice), FIELD(salePrice), FIELD(parentShards))
REFLECT(HeroShards, ProductPlacement, FIELD(heroId), FIELD(_sets))

bool HeroShards::Enabled() const {
    const Account& account = Account::Instance();
    return ProductPlacement::Enabled() && account.IsHeroUnlocked(heroId) && !account.IsHeroUseless(heroId);
}

bool HeroShards::HasAlert() const {
    return Account::Instance().IsFirstUnlockedHero(heroId);
}

} // namespace Game
