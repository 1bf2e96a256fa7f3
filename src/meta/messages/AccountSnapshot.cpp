/*
 * Describes the account and its records to reflection, and implements AccountCopy, the holder in
 * which messages carry an account. The list of Account names its members, nested records among
 * them, and AccountCopy::StaticType points to that description as its element. Code that goes
 * through reflection reaches the account by accountCalls, while typed code uses the constructors,
 * the assignment and operator->. Both rely on the same rule: a copy owns one heap account of its
 * own, unless it has been moved from.
 */
#include "meta/messages/AccountSnapshot.h"

#include "meta/Wire.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/ResponseFormFields.h"

namespace Meta {

// A flag that decides about a field stands before it in the list, because WHEN reads self and the
// flag must have its value by then. An ability with isUnlocked false is carried as id and
// isUnlocked alone, and upgrades stays at its default, an empty vector. Hats, gameplay events,
// battlePass and clanPass work the same way. The condition of deletesAt is constantly false, so
// that field is listed but never carried. A new member needs an entry here as well as in its
// struct.
REFLECT(AccountOffer, Engine::NoBase, FIELD(offerId), FIELD(modifierBindingIndex), FIELD(timeout))
REFLECT(ScheduleEntry, Engine::NoBase, FIELD(entryId), FIELD(startTimestamp))
REFLECT(PiggyBank, Engine::NoBase, FIELD(id), FIELD(progress), FIELD(timestamp))
REFLECT(FreeGoods, Engine::NoBase, FIELD(id), FIELD(amount), FIELD(nextUpdateTimestamp))
REFLECT(GoodsSet, Engine::NoBase, FIELD(id), FIELD(freeGoods))
REFLECT(Account::WeaponStats, Engine::NoBase, FIELD(weaponClass), FIELD(oldKills), FIELD(kills), FIELD(deaths))
REFLECT(Account::Expenses, Engine::NoBase, FIELD(avgMonthlyExpenses), FIELD(lastMonthExpenses))
REFLECT(Account::DailyRewardHero, Engine::NoBase, FIELD(day), FIELD(heroId))
REFLECT(Account::ZombieMode, Engine::NoBase, FIELD(secondsUntilFreePass), FIELD(passAdAvailable), FIELD(passes),
        FIELD(maxCompletedWaves), FIELD(secondsUntilRewardsUpdate))
REFLECT(Account::Weapon, Engine::NoBase, FIELD(id), FIELD(level), FIELD(skinId), FIELD(collectibleId))
REFLECT(Account::WeaponSkin, Engine::NoBase, FIELD(weaponClass), FIELD(skinData))
REFLECT(Account::Module, Engine::NoBase, FIELD(id), FIELD(weaponId))
REFLECT(Account::Intel, Engine::NoBase, FIELD(rarity), FIELD(amount))
REFLECT(Account::Ability::Upgrade, Engine::NoBase, FIELD(id), FIELD(level))
REFLECT(Account::Ability, Engine::NoBase, FIELD(id), FIELD(isUnlocked), FIELD(upgrades, WHEN(self.isUnlocked)))
REFLECT(Account::Emotion, Engine::NoBase, FIELD(id))
REFLECT(Account::Hero, Engine::NoBase, FIELD(id), FIELD(shards), FIELD(level), FIELD(talents), FIELD(skinId),
        FIELD(hatId), FIELD(missionId))
REFLECT(Account::Hat, Engine::NoBase, FIELD(id), FIELD(timeoutFound),
        FIELD(secondsUntilExpiredHat, WHEN(self.timeoutFound)))
REFLECT(Account::AvatarFrame, Engine::NoBase, FIELD(id), FIELD(level), FIELD(grade))
REFLECT(Account::ProductPlacement, Engine::NoBase, FIELD(id), FIELD(count), FIELD(purchasesCount))
REFLECT(Account::Patch, Engine::NoBase, FIELD(id), FIELD(count))
REFLECT(Account::Quest, Engine::NoBase, FIELD(id), FIELD(progress), FIELD(ready))
REFLECT(Account::Event, Engine::NoBase, FIELD(id), FIELD(bonusCurrencyProgress), FIELD(bonusCurrencyProgressClaimed),
        FIELD(day))
REFLECT(Account::VipShop, Engine::NoBase, FIELD(id), FIELD(vipCurrency), FIELD(purchasedNodes), FIELD(spendingCurrency))
REFLECT(Account::BattlePass, Engine::NoBase, FIELD(id), FIELD(isElite), FIELD(progress), FIELD(claimedLevelIds),
        FIELD(claimedEliteLevelIds))
REFLECT(Account::ClanPass, Engine::NoBase, FIELD(id), FIELD(isElite), FIELD(progress), FIELD(claimedLevelIds),
        FIELD(claimedEliteLevelIds), FIELD(claimedExtraLevelCyclesCount), FIELD(claimedExtraLevelIds),
        FIELD(claimedEliteExtraLevelIds))
REFLECT(Account::RewardPassRow, Engine::NoBase, FIELD(rowId), FIELD(claimedLevelIds), FIELD(claimedExtraLevelIds))
REFLECT(Account::RewardPass, Engine::NoBase, FIELD(id), FIELD(progress), FIELD(rows))
REFLECT(Account::RateMe, Engine::NoBase, FIELD(isTimerInactive), FIELD(ratedPlacements), FIELD(version))
REFLECT(Account::GameplayEventData, Engine::NoBase, FIELD(type),
        FIELD(comboId, WHEN(self.type == GameplayEventType::DanceCombo)),
        FIELD(rewardIsClaimed, WHEN(self.type == GameplayEventType::DanceCombo)),
        FIELD(competedTauntsCount, WHEN(self.type == GameplayEventType::DanceCombo)))
REFLECT(Account::Marathon, Engine::NoBase, FIELD(id), FIELD(claimedRewardsCount), FIELD(lastRewardClaimTime))
REFLECT(Account::GachaKit, Engine::NoBase, FIELD(id), FIELD(purchasedIds), FIELD(freeKeys))
REFLECT(Account::RewardSquare::Cell, Engine::NoBase, FIELD(id), FIELD(rewardId))
REFLECT(Account::RewardSquare, Engine::NoBase, FIELD(id), FIELD(overrideCells), FIELD(purchasedCellIds))
REFLECT(Account, Engine::NoBase, FIELD(playerId), FIELD(version), FIELD(name), FIELD(premiumStatus),
        FIELD(subscriptionExpireTime), FIELD(softCurrency), FIELD(hardCurrency), FIELD(eventCurrency),
        FIELD(experience), FIELD(rating), FIELD(maxClaimedRatingReward), FIELD(secondsUntilPeriodicReward),
        FIELD(secondsUntilDailyReward), FIELD(countryCode), FIELD(avatarId), FIELD(matchesCount),
        FIELD(zombieMatchesCount), FIELD(winsCount), FIELD(totalMatchTime), FIELD(totalKills),
        FIELD(primaryWeaponKills), FIELD(secondaryWeaponKills), FIELD(explosiveKills), FIELD(physicsKills),
        FIELD(meleeKills), FIELD(vehicleKills), FIELD(assists), FIELD(moneySpent), FIELD(softCurrencySpent),
        FIELD(hardCurrencySpent), FIELD(eventCurrencySpent), FIELD(totalSoftCurrency), FIELD(totalHardCurrency),
        FIELD(totalEventCurrency), FIELD(registrationTime), FIELD(accountAgeDays), FIELD(realPurchasesCount),
        FIELD(claimedPeriodicRewards), FIELD(claimedDailyRewards), FIELD(claimedVideoAdsRewards), FIELD(nameChanges),
        FIELD(changeNamePenalty), FIELD(clanParticipationCount), FIELD(weaponStats), FIELD(expenses),
        FIELD(minWeekMatches), FIELD(rouletteRewardAvailable), FIELD(instantRewardAvailable),
        FIELD(instantRewardIsDoubled), FIELD(heroShardsMatchIsPlayed), FIELD(countHeroShardsAdsViewed),
        FIELD(secondsUntilHeroShardsReward), FIELD(secondsUntilRandomAdsKitReward), FIELD(randomAdsKitCounter),
        FIELD(dailyRewardHeroes), FIELD(zombieMode), FIELD(primaryWeapons), FIELD(secondaryWeapons), FIELD(weaponSkins),
        FIELD(modules), FIELD(intels), FIELD(abilities), FIELD(emotions), FIELD(equippedEmotions), FIELD(heroes),
        FIELD(heroSkins), FIELD(hats), FIELD(activePreset), FIELD(presets), FIELD(avatars), FIELD(avatarFrames),
        FIELD(productPlacements), FIELD(offers), FIELD(patches), FIELD(periodicQuestsTimeout),
        FIELD(periodicQuestChangeTimeout), FIELD(weeklyQuestsTimeout), FIELD(quests), FIELD(completedQuestIds),
        FIELD(manualPriorityRegions), FIELD(events), FIELD(vipShops), FIELD(battlePassIsActive),
        FIELD(battlePass, WHEN(self.battlePassIsActive)), FIELD(clanPassIsActive),
        FIELD(clanPass, WHEN(self.clanPassIsActive)), FIELD(rewardPasses), FIELD(collectibles), FIELD(rateMe),
        FIELD(scheduleEntries), FIELD(gameplayEventData), FIELD(activeMarathon), FIELD(activePiggyBank),
        FIELD(emailRegistered), FIELD(gachaKits), FIELD(rewardSquare), FIELD(goodsSets), FIELD(deletesAt, WHEN(false)))

AccountCopy::AccountCopy() : _account(std::make_unique<Account>()) {}
// The parameter is already the caller's copy, or was moved in, so moving it on spares a second
// copy of all its strings and vectors.
AccountCopy::AccountCopy(Account account) : _account(std::make_unique<Account>(std::move(account))) {}
// The pointer is tested before it is moved from. Null becomes a default account, which lets the
// accessors dereference without a check.
AccountCopy::AccountCopy(std::unique_ptr<Account> account)
    : _account(account ? std::move(account) : std::make_unique<Account>()) {}
// A deep copy: later changes to one account don't show in the other. It dereferences the source,
// which therefore must not have been moved from.
AccountCopy::AccountCopy(const AccountCopy& other) : AccountCopy(*other._account) {}
// Leaves other with a null pointer. It may then be destroyed or assigned a new value, but
// PlayerId() or a copy of it would dereference null.
AccountCopy::AccountCopy(AccountCopy&& other) noexcept = default;
// Taking the parameter by value serves both copy and move assignment. The copying, which can
// throw, is done before this noexcept body starts, so a failed copy leaves the target as it was.
AccountCopy& AccountCopy::operator=(AccountCopy other) noexcept {
    // The old account ends up in other and is freed with it. Assigning an object to itself works
    // too, since other has its own pointer by then.
    std::swap(_account, other._account);
    return *this;
}
// Defaulted here because deleting the account needs the full type, and the header of AccountCopy
// only declares it.
AccountCopy::~AccountCopy() = default;

// The reference points into the held account, so it is no longer valid once this copy is assigned
// to or destroyed.
const std::string& AccountCopy::PlayerId() const {
    return _account->playerId;
}

// As one that owns its account, which is always there.
constexpr Engine::HolderCalls accountCalls{
    .count = [](const void*) -> std::size_t { return 1; },
    .get = [](const void* copy) -> void* {
        // The call receives a const holder but must return a mutable pointer, so the const
        // overload of operator-> is used and its const cast away. An account from make_unique is
        // not a const object, so writing to it this way is defined.
        return const_cast<Account*>(static_cast<const AccountCopy*>(copy)->operator->());
    },
    .set =
        [](void* copy, void* made) {
            *static_cast<AccountCopy*>(copy) = AccountCopy(std::unique_ptr<Account>(static_cast<Account*>(made)));
            // There is no failing case, as a null made turns into a default account. Otherwise
            // made must come from new, because the copy now owns it and will delete it. The
            // previous account is already freed here, so a pointer got from it earlier dangles.
            return true;
        }};
// constinit guarantees that this is filled in before any dynamic initialisation, so other statics
// can use it during start-up. The size is that of the holder; the account's own layout is
// described by the element.
constinit const Engine::Type AccountCopy::StaticType{.name = "Meta::AccountCopy",
                                                     .kind = Engine::Kind::Owned,
                                                     .size = sizeof(AccountCopy),
                                                     .element = &Account::StaticType,
                                                     .holder = &accountCalls};

} // namespace Meta
