/*
 * Builds one large account, writes it once with Meta::Wire::Write and has two readers turn the
 * same bytes back into an account again and again. One is the general Meta::Wire::Read, the other
 * a set of overloads that call each other down through the nested records. The bytes carry no
 * names, so the order, width and conditions of the reads are the format, and the overloads must
 * follow what Write puts out. After each reading Run checks that nothing failed and no byte is
 * left. That reveals a missing field, but not two swapped ones of equal width.
 */
#include "meta/Wire.h"
#include "meta/messages/AccountSnapshot.h"

#include <benchmark/benchmark.h>

// Reading an account snapshot through its field lists, against code written for this one record. Run both in one go:
// the first may take twice the time of the second.

namespace {

using Engine::ByteReader;

// The type of the member picks the overload: a plain value, an enum, a typed id, a string or one
// of the records. A record without an overload doesn't compile, so nothing is skipped silently.
// Bodies inside a class see all its members, so the order of the overloads doesn't matter.
struct ByHandReader {
    // The value's size in memory is its size in the bytes, so changing a member's type from 16 to
    // 32 bits changes the format too.
    template <class T>
        requires std::is_arithmetic_v<T>
    static void Read(ByteReader& reader, T& value) {
        value = reader.Read<T>();
    }
    // An enum takes one byte, whatever its underlying type. The number isn't compared with the
    // known names, so an unknown one arrives as it is.
    template <class T>
        requires std::is_enum_v<T>
    static void Read(ByteReader& reader, T& value) {
        value = static_cast<T>(reader.Read<std::uint8_t>());
    }
    // An id type states its own width: one byte if wireSize is 1, otherwise two. The test is on a
    // property of the type, not on the data.
    template <class T>
        requires std::is_base_of_v<Data::AnyTypedValue, T>
    static void Read(ByteReader& reader, T& value) {
        value = T(T::StaticType.wireSize == 1 ? reader.Read<std::uint8_t>() : reader.Read<std::uint16_t>());
    }
    // Two bytes of length come first, then as many bytes of text, so a string holds at most 65,535
    // bytes. A length of 0 gives an empty string. The text passes through ValidUtf8 before it is
    // stored.
    static void Read(ByteReader& reader, std::string& value) {
        value = Engine::ValidUtf8(reader.Take(reader.Read<std::uint16_t>()));
    }

    // Two bytes of count, then the elements one after another, each read by the overload for its
    // type. Records that contain lists come back here for them.
    template <class T>
    static void List(ByteReader& reader, std::vector<T>& list) {
        const std::size_t count = reader.Read<std::uint16_t>();
        // Each element takes at least one byte, so a count above the bytes left can't be true.
        // With 300 bytes left, a count of 5000 fails here, before memory is taken for 5000
        // elements.
        if (count > reader.Left()) {
            reader.Fail();
            return;
        }
        // Clearing first makes all elements new. With resize alone, old ones would keep values in
        // members that a conditional read leaves out, such as the shards of an unlocked item.
        list.clear();
        list.resize(count);
        for (T& value : list)
            Read(reader, value);
    }
    // One byte tells whether a value follows. Without one the member ends up empty, even if it
    // held something before.
    template <class T>
    static void Maybe(ByteReader& reader, std::optional<T>& value) {
        value.reset();
        if (reader.Read<bool>())
            Read(reader, value.emplace(T()));
    }

    // Shards are present only while the item is locked. For an unlocked one the next byte already
    // belongs to the following element, so reading them regardless would shift everything after
    // it.
    static void Read(ByteReader& reader, Meta::ShardedItem& value) {
        Read(reader, value.id);
        Read(reader, value.isUnlocked);
        if (!value.isUnlocked)
            Read(reader, value.shards);
    }
    // The hero comes last, after the weapons and abilities. These are all ids, and where their
    // widths are equal, a changed order would go unnoticed by the check in Run.
    static void Read(ByteReader& reader, Meta::AccountPreset& value) {
        Read(reader, value.primaryWeaponId);
        Read(reader, value.secondaryWeaponId);
        Read(reader, value.firstAbilityId);
        Read(reader, value.secondAbilityId);
        Read(reader, value.heroId);
    }
    static void Read(ByteReader& reader, Meta::Account::WeaponStats& value) {
        Read(reader, value.weaponClass);
        Read(reader, value.oldKills);
        Read(reader, value.kills);
        Read(reader, value.deaths);
    }
    static void Read(ByteReader& reader, Meta::Account::Expenses& value) {
        Read(reader, value.avgMonthlyExpenses);
        Read(reader, value.lastMonthExpenses);
    }
    static void Read(ByteReader& reader, Meta::Account::DailyRewardHero& value) {
        Read(reader, value.day);
        Read(reader, value.heroId);
    }
    static void Read(ByteReader& reader, Meta::Account::ZombieMode& value) {
        Read(reader, value.secondsUntilFreePass);
        Read(reader, value.passAdAvailable);
        Read(reader, value.passes);
        Read(reader, value.maxCompletedWaves);
        Read(reader, value.secondsUntilRewardsUpdate);
    }
    static void Read(ByteReader& reader, Meta::Account::Weapon& value) {
        Read(reader, value.id);
        Read(reader, value.level);
        Read(reader, value.skinId);
        Read(reader, value.collectibleId);
    }
    static void Read(ByteReader& reader, Meta::Account::WeaponSkin& value) {
        Read(reader, value.weaponClass);
        Read(reader, value.skinData);
    }
    static void Read(ByteReader& reader, Meta::Account::Module& value) {
        Read(reader, value.id);
        Read(reader, value.weaponId);
    }
    static void Read(ByteReader& reader, Meta::Account::Intel& value) {
        Read(reader, value.rarity);
        Read(reader, value.amount);
    }
    static void Read(ByteReader& reader, Meta::Account::Ability::Upgrade& value) {
        Read(reader, value.id);
        Read(reader, value.level);
    }
    // The condition is the reverse of that for ShardedItem: the upgrades follow only when the
    // ability is unlocked. A locked one has no count either, not even a 0, so List must not be
    // called for it.
    static void Read(ByteReader& reader, Meta::Account::Ability& value) {
        Read(reader, value.id);
        Read(reader, value.isUnlocked);
        if (value.isUnlocked)
            List(reader, value.upgrades);
    }
    static void Read(ByteReader& reader, Meta::Account::Emotion& value) { Read(reader, value.id); }
    // The talents vary in number and stand in the middle, so the skin, hat and mission have no
    // fixed place and can't be reached without reading the list.
    static void Read(ByteReader& reader, Meta::Account::Hero& value) {
        Read(reader, value.id);
        Read(reader, value.shards);
        Read(reader, value.level);
        List(reader, value.talents);
        Read(reader, value.skinId);
        Read(reader, value.hatId);
        Read(reader, value.missionId);
    }
    // The flag remains as a member of its own, and the seconds follow only when it is set.
    // Otherwise they keep the value of a new Hat.
    static void Read(ByteReader& reader, Meta::Account::Hat& value) {
        Read(reader, value.id);
        Read(reader, value.timeoutFound);
        if (value.timeoutFound)
            Read(reader, value.secondsUntilExpiredHat);
    }
    static void Read(ByteReader& reader, Meta::Account::AvatarFrame& value) {
        Read(reader, value.id);
        Read(reader, value.level);
        Read(reader, value.grade);
    }
    static void Read(ByteReader& reader, Meta::Account::ProductPlacement& value) {
        Read(reader, value.id);
        Read(reader, value.count);
        Read(reader, value.purchasesCount);
    }
    static void Read(ByteReader& reader, Meta::Account::Offer& value) {
        Read(reader, value.offerId);
        Read(reader, value.modifierBindingIndex);
        Read(reader, value.timeout);
    }
    static void Read(ByteReader& reader, Meta::Account::Patch& value) {
        Read(reader, value.id);
        Read(reader, value.count);
    }
    static void Read(ByteReader& reader, Meta::Account::Quest& value) {
        Read(reader, value.id);
        Read(reader, value.progress);
        Read(reader, value.ready);
    }
    // The day has a flag byte that Maybe consumes, so an event without a day still takes one byte
    // for it.
    static void Read(ByteReader& reader, Meta::Account::Event& value) {
        Read(reader, value.id);
        Read(reader, value.bonusCurrencyProgress);
        Read(reader, value.bonusCurrencyProgressClaimed);
        Maybe(reader, value.day);
    }
    static void Read(ByteReader& reader, Meta::Account::VipShop& value) {
        Read(reader, value.id);
        Read(reader, value.vipCurrency);
        List(reader, value.purchasedNodes);
        Read(reader, value.spendingCurrency);
    }
    static void Read(ByteReader& reader, Meta::Account::BattlePass& value) {
        Read(reader, value.id);
        Read(reader, value.isElite);
        Read(reader, value.progress);
        List(reader, value.claimedLevelIds);
        List(reader, value.claimedEliteLevelIds);
    }
    // Starts with the same five members as BattlePass and goes on with three for the extra levels.
    // The two are separate types, so a change to the common part has to be made in both.
    static void Read(ByteReader& reader, Meta::Account::ClanPass& value) {
        Read(reader, value.id);
        Read(reader, value.isElite);
        Read(reader, value.progress);
        List(reader, value.claimedLevelIds);
        List(reader, value.claimedEliteLevelIds);
        Read(reader, value.claimedExtraLevelCyclesCount);
        List(reader, value.claimedExtraLevelIds);
        List(reader, value.claimedEliteExtraLevelIds);
    }
    static void Read(ByteReader& reader, Meta::Account::RewardPassRow& value) {
        Read(reader, value.rowId);
        List(reader, value.claimedLevelIds);
        List(reader, value.claimedExtraLevelIds);
    }
    // Lists nest here: each row brings two lists with counts of their own, so the size of a pass
    // is known only once its last row is read.
    static void Read(ByteReader& reader, Meta::Account::RewardPass& value) {
        Read(reader, value.id);
        Read(reader, value.progress);
        List(reader, value.rows);
    }
    static void Read(ByteReader& reader, Meta::Account::RateMe& value) {
        Read(reader, value.isTimerInactive);
        Read(reader, value.ratedPlacements);
        Read(reader, value.version);
    }
    static void Read(ByteReader& reader, Meta::Account::ScheduleEntry& value) {
        Read(reader, value.entryId);
        Read(reader, value.startTimestamp);
    }
    // The type decides what follows. Each of the three members has its own condition, and for a
    // type other than DanceCombo the entry ends after a single byte.
    static void Read(ByteReader& reader, Meta::Account::GameplayEventData& value) {
        Read(reader, value.type);
        if (value.type == Meta::GameplayEventType::DanceCombo)
            Read(reader, value.comboId);
        if (value.type == Meta::GameplayEventType::DanceCombo)
            Read(reader, value.rewardIsClaimed);
        if (value.type == Meta::GameplayEventType::DanceCombo)
            Read(reader, value.competedTauntsCount);
    }
    static void Read(ByteReader& reader, Meta::Account::Marathon& value) {
        Read(reader, value.id);
        Read(reader, value.claimedRewardsCount);
        Read(reader, value.lastRewardClaimTime);
    }
    static void Read(ByteReader& reader, Meta::Account::PiggyBank& value) {
        Read(reader, value.id);
        Read(reader, value.progress);
        Read(reader, value.timestamp);
    }
    static void Read(ByteReader& reader, Meta::Account::GachaKit& value) {
        Read(reader, value.id);
        List(reader, value.purchasedIds);
        Read(reader, value.freeKeys);
    }
    static void Read(ByteReader& reader, Meta::Account::RewardSquare::Cell& value) {
        Read(reader, value.id);
        Read(reader, value.rewardId);
    }
    // Two separate lists: the cells as records of two members, and the purchased ones by id alone.
    static void Read(ByteReader& reader, Meta::Account::RewardSquare& value) {
        Read(reader, value.id);
        List(reader, value.overrideCells);
        List(reader, value.purchasedCellIds);
    }
    static void Read(ByteReader& reader, Meta::Account::FreeGoods& value) {
        Read(reader, value.id);
        Read(reader, value.amount);
        Read(reader, value.nextUpdateTimestamp);
    }
    static void Read(ByteReader& reader, Meta::Account::GoodsSet& value) {
        Read(reader, value.id);
        List(reader, value.freeGoods);
    }
    // The whole snapshot, in the order of its bytes. A new member has to be read at the very place
    // where Write puts it; anywhere else the values after it are taken from the wrong bytes.
    static void Read(ByteReader& reader, Meta::Account& value) {
        Read(reader, value.playerId);
        Read(reader, value.version);
        Read(reader, value.name);
        Read(reader, value.premiumStatus);
        Read(reader, value.subscriptionExpireTime);
        Read(reader, value.softCurrency);
        Read(reader, value.hardCurrency);
        Read(reader, value.eventCurrency);
        Read(reader, value.experience);
        Read(reader, value.rating);
        Read(reader, value.maxClaimedRatingReward);
        Read(reader, value.secondsUntilPeriodicReward);
        Read(reader, value.secondsUntilDailyReward);
        Read(reader, value.countryCode);
        Read(reader, value.avatarId);
        Read(reader, value.matchesCount);
        Read(reader, value.zombieMatchesCount);
        Read(reader, value.winsCount);
        Read(reader, value.totalMatchTime);
        Read(reader, value.totalKills);
        Read(reader, value.primaryWeaponKills);
        Read(reader, value.secondaryWeaponKills);
        Read(reader, value.explosiveKills);
        Read(reader, value.physicsKills);
        Read(reader, value.meleeKills);
        Read(reader, value.vehicleKills);
        Read(reader, value.assists);
        Read(reader, value.moneySpent);
        Read(reader, value.softCurrencySpent);
        Read(reader, value.hardCurrencySpent);
        Read(reader, value.eventCurrencySpent);
        Read(reader, value.totalSoftCurrency);
        Read(reader, value.totalHardCurrency);
        Read(reader, value.totalEventCurrency);
        Read(reader, value.registrationTime);
        Read(reader, value.accountAgeDays);
        Read(reader, value.realPurchasesCount);
        Read(reader, value.claimedPeriodicRewards);
        Read(reader, value.claimedDailyRewards);
        Read(reader, value.claimedVideoAdsRewards);
        Read(reader, value.nameChanges);
        Read(reader, value.changeNamePenalty);
        Read(reader, value.clanParticipationCount);
        // Up to here the members are single values. From here on lists alternate with them, and
        // most of the time goes into their elements.
        List(reader, value.weaponStats);
        Read(reader, value.expenses);
        Read(reader, value.minWeekMatches);
        Read(reader, value.rouletteRewardAvailable);
        Read(reader, value.instantRewardAvailable);
        Read(reader, value.instantRewardIsDoubled);
        Read(reader, value.heroShardsMatchIsPlayed);
        Read(reader, value.countHeroShardsAdsViewed);
        Read(reader, value.secondsUntilHeroShardsReward);
        Read(reader, value.secondsUntilRandomAdsKitReward);
        Read(reader, value.randomAdsKitCounter);
        List(reader, value.dailyRewardHeroes);
        Read(reader, value.zombieMode);
        // Primary and secondary weapons share one record type, so only the order of these two
        // lines tells them apart.
        List(reader, value.primaryWeapons);
        List(reader, value.secondaryWeapons);
        List(reader, value.weaponSkins);
        List(reader, value.modules);
        List(reader, value.intels);
        List(reader, value.abilities);
        List(reader, value.emotions);
        List(reader, value.equippedEmotions);
        List(reader, value.heroes);
        List(reader, value.heroSkins);
        List(reader, value.hats);
        Read(reader, value.activePreset);
        List(reader, value.presets);
        List(reader, value.avatars);
        List(reader, value.avatarFrames);
        List(reader, value.productPlacements);
        List(reader, value.offers);
        List(reader, value.patches);
        Read(reader, value.periodicQuestsTimeout);
        Read(reader, value.periodicQuestChangeTimeout);
        Read(reader, value.weeklyQuestsTimeout);
        List(reader, value.quests);
        List(reader, value.completedQuestIds);
        List(reader, value.manualPriorityRegions);
        List(reader, value.events);
        List(reader, value.vipShops);
        // The flag is kept in the account, and the pass follows only when it is set. The pass is a
        // plain member, not an optional one, so without the flag it stays as a new account has it.
        // The clan pass works alike.
        Read(reader, value.battlePassIsActive);
        if (value.battlePassIsActive)
            Read(reader, value.battlePass);
        Read(reader, value.clanPassIsActive);
        if (value.clanPassIsActive)
            Read(reader, value.clanPass);
        List(reader, value.rewardPasses);
        List(reader, value.collectibles);
        Read(reader, value.rateMe);
        List(reader, value.scheduleEntries);
        List(reader, value.gameplayEventData);
        // These two, and the reward square below, are optional members: their flag is used up by
        // Maybe and isn't stored in the account.
        Maybe(reader, value.activeMarathon);
        Maybe(reader, value.activePiggyBank);
        Read(reader, value.emailRegistered);
        List(reader, value.gachaKits);
        Maybe(reader, value.rewardSquare);
        // The last list. Any byte left after it counts as an error in Run.
        List(reader, value.goodsSets);
    }
};

// What a player with everything has, 200 KB of it.
std::vector<std::uint8_t> Snapshot() {
    // Most entries keep their initial values, because the work depends on their number and shape
    // more than on what they say. No list may exceed 65,535 entries, the most its two bytes of
    // count can tell.
    Meta::Account account;
    account.playerId = "player";
    account.primaryWeapons.resize(2000);
    account.weaponSkins.resize(6000);
    account.modules.resize(4000);
    account.abilities.resize(1000);
    for (auto& ability : account.abilities) {
        // Without this the reader would expect no upgrades, and the 4000 of them would be missing
        // from the measurement.
        ability.isUnlocked = true;
        ability.upgrades.resize(4);
    }
    account.heroes.resize(1500);
    // Gives 1500 short lists with 12,000 talents together, so that many small vectors are
    // allocated as well as a few large ones.
    for (auto& hero : account.heroes)
        hero.talents.resize(8);
    account.quests.resize(4000);
    account.offers.resize(1000);
    // The text has 15 characters and two bytes of length, so the thousand of them take 17,000
    // bytes.
    account.manualPriorityRegions.assign(1000, "a region's name");
    account.scheduleEntries.resize(2000);
    Engine::ByteWriter writer;
    // Written by the general code for both benchmarks, so the reader written by hand is also
    // tested against the real format.
    Meta::Wire::Write(writer, account);
    return writer.Take();
}

// The reader is a template parameter, so each benchmark gets its own copy of the loop and the call
// can be inlined, with no function pointer in between.
template <class ReadAccount>
void Run(benchmark::State& state, ReadAccount read) {
    // Made once before the loop, so that building and writing the account isn't measured.
    const std::vector<std::uint8_t> bytes = Snapshot();
    for (auto _ : state) {
        // Reader and account are new in each round. Constructing and destroying the account is
        // therefore part of both times, and no round gains from memory that the one before left in
        // the vectors.
        ByteReader reader(bytes);
        Meta::Account account;
        read(reader, account);
        // Both questions are needed: a reader that stops too early hasn't failed but leaves bytes,
        // and one that asks for too many fails.
        if (reader.HasFailed() || reader.Left() != 0)
            state.SkipWithError("The snapshot was not read");
        // Nothing else uses the account, so the compiler could otherwise leave out some of the
        // reading.
        benchmark::DoNotOptimize(account);
    }
    // Lets the library report bytes per second next to the time, a figure that stays comparable
    // when the snapshot's size changes.
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * bytes.size()));
}

void FieldLists(benchmark::State& state) {
    Run(state, [](ByteReader& reader, Meta::Account& account) { Meta::Wire::Read(reader, account); });
}
// Benchmarks run in the order in which they are registered, so this is the first of the two and
// ByHand is the measure for it.
BENCHMARK(FieldLists);

// Calls the overload for Meta::Account, from which all the others are reached. It differs from
// FieldLists in nothing but the reader, so the ratio of the two times is the price of the field
// lists.
void ByHand(benchmark::State& state) {
    Run(state, [](ByteReader& reader, Meta::Account& account) { ByHandReader::Read(reader, account); });
}
BENCHMARK(ByHand);

} // namespace
