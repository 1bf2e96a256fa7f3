/*
 * Takes a server account into the client's own records. Init turns away older versions, then the
 * Take methods replace values and lists, RemoveUnknownData drops what the configuration lacks, and
 * the useless flags, stored news, events, default items and stored presets follow in that order.
 * Most lists are built aside while the old ones can still be read, because marks such as isNew
 * come from comparing the two. isSamePlayer runs through all of it: when it is false, the old
 * records belong to somebody else or were only last seen, and nothing counts as news.
 */
#include "account/Account.h"

#include "account/AccountSnapshot.h"
#include "account/LastSeenAccount.h"
#include "account/Passes.h"
#include "account/PlayerPrefs.h"
#include "account/StoredNews.h"
#include "account/StoredPresets.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/text/UnixTime.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/PrefsUtils.h"
#include "core/util/UserUtils.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/mock/GettersStorage.h"
#include "platform/QORVManager.h"
#include "progression/RatingProgressionConfig.h"
#include "shop/offers/Offers.h"

#include <algorithm>
#include <limits>

namespace Game {

namespace {

// False for an item that the configuration lacks. A kind of items without any configuration yet lacks nothing.
template <class Id>
bool IsKnown(Id id) {
    // The collection is asked first, so an id of a kind without one counts as known without a
    // lookup.
    return !Id::DataCollection() || id.GetSource();
}

// Replaces a whole list by what make returns for each source; records that the message no longer
// has are gone afterwards.
template <class List, class Source, class Make>
void Rebuild(List& list, const std::vector<Source>& sources, Make make) {
    // Built aside because make often looks up the old record of the same id in the list being
    // replaced. Filling that list in place would lose the old marks.
    List fresh;
    for (const Source& source : sources)
        fresh.Add(make(source));
    list = std::move(fresh);
}

// An item is news when the player didn't have it before.
template <class Record>
bool IsNews(const Record& before, bool isSamePlayer) {
    // A mark not yet looked at stays through later accounts, so a second message doesn't wipe it.
    return isSamePlayer && (before.isNew || !before.isUnlocked);
}

// One that is collected in shards also when the last shard has just come.
template <class Record, class Data>
Record MakeSharded(const Meta::ShardedItem& item, const Record& before, const Data* data, bool isSamePlayer) {
    // Starts from the old record, so fields that the message doesn't carry are kept, and isNew too
    // where no case below applies. With 10 shards required, going from 8 to 12 marks the item new,
    // while 10 to 12 leaves the mark as it was. Unlocking it later marks it again, since it wasn't
    // unlocked before.
    Record record = before;
    record.isUnlocked = item.isUnlocked;
    record.shards = item.shards;
    if (!isSamePlayer)
        record.isNew = false;
    else if (item.isUnlocked)
        record.isNew = IsNews(before, true);
    else if (data && item.shards >= data->requiredShards && before.shards < data->requiredShards)
        record.isNew = true;
    return record;
}

// A plain cast would make large counts negative: 4000000000 becomes 2147483647 here.
int Clamped(std::uint32_t value) {
    return static_cast<int>(std::min<std::uint32_t>(value, std::numeric_limits<int>::max()));
}

template <class T>
std::vector<int> Ints(const std::vector<T>& values) {
    return {values.begin(), values.end()};
}

// With the account as it now is.
void ReportReached(const std::vector<int>& ratingRewardIndexes) {
    // The indexes come from TakeRating and count from 0, while the reported tier counts from 1.
    const auto& rewards = RatingProgressionConfig::Instance().rewardsLine;
    for (const int i : ratingRewardIndexes)
        Report("RatingProgressionTierUnlocked",
               {{"ratingProgressTier", i + 1}, {"ratingProgressMMR", rewards[i].requiredRating}});
}

// Const is the holder, not the value: Init writes through it.
const Engine::WorldLocal<std::int32_t> snapshotTime;
// The completed waves from which the last rise started, not the present record.
const Engine::WorldLocal<int> floorsBefore;

} // namespace

// When Init last took an account in, by UnixTimeNow; it isn't a time out of the message. An
// account turned down as older leaves it alone.
std::int32_t AccountSnapshotTime() {
    return *snapshotTime;
}

int ZombieFloorsBefore() {
    return *floorsBefore;
}

// The steps depend on their order: whatever compares with the old state has to run before the step
// that overwrites it.
void Account::Init(const Meta::Account& account, bool callUpdate) {
    // An account without a player id changes nothing at all.
    if (account.playerId.empty())
        return;
    // Both are set before GiveKelmoraItems runs, which looks up the server's heroes in _metaData
    // and by _isDataInited decides whether the player's looks stay.
    _metaData = account;
    _isDataInited = true;
    Meta::Mock::GettersStorage::SetGetter<Meta::Mock::IAccount>([]() -> Meta::Mock::IAccount* { return &Instance(); });

    // What he did on this device before his first login stays his.
    if (const std::string device = Utils::UserUtils::DeviceId(); _playerId == device && account.playerId != device)
        Engine::Preferences::ReplaceEnding("." + device, "." + account.playerId);

    const auto version = static_cast<std::int64_t>(account.version);
    // While the last seen account is shown, the same id still counts as another player, so that
    // differences from that old state aren't marked as news.
    const bool isSamePlayer = _playerId == account.playerId && !LastSeenAccount::IsShown();
    // With version 7 held, 6 is dropped, 7 is taken in again without OnVersionChanged, and 8
    // raises it. Versions of different players aren't compared.
    if (isSamePlayer && _version > version)
        return;

    *snapshotTime = Utils::UnixTime::UnixTimeNow();
    // Compared before TakeValues overwrites the known count. Going from 12 to 15 keeps 12, and a
    // further message with 15 leaves it at 12. For another id there is no rise to show, so the
    // count itself is kept.
    const int floors = account.zombieMode.maxCompletedWaves;
    if (_playerId != account.playerId)
        *floorsBefore = floors;
    else if (const int known = ZombieModeMaxCompletedWaves(); floors > known)
        *floorsBefore = known;
    // Must come before TakeProgress replaces the quests. The condition holds just when the id is
    // the same but the account shown was the last seen one.
    if (!isSamePlayer && _playerId == account.playerId)
        SavePreviousQuests(); // as last seen: a match may have ended since the game was closed
    _adsViewsInfo.InitActiveDay(static_cast<int>(account.rating));
    std::vector<int> reached;
    if (isSamePlayer) {
        // Goes before TakeValues, as it needs the rating reached so far. The report of the tiers
        // waits until after it.
        reached = TakeRating(account);
    } else { // what another one had reached and seen says nothing about him
        _newRatingRewardIndexes.clear();
        _winStreak = 0;
        _vipShops = {};
    }
    TakeValues(account);
    ReportReached(reached);
    TakeWeapons(account, isSamePlayer);
    TakeHeroes(account, isSamePlayer);
    TakeLooks(account, isSamePlayer);
    TakeProgress(account, isSamePlayer);
    TakeShop(account);
    // RemoveUnknownData then finds no presets to carry over and leaves the defaults, until
    // StoredPresets::Restore below.
    if (!isSamePlayer)
        _presets.clear(); // they are the client's own
    // Before the useless flags, so that these are worked out on lists without unknown items.
    RemoveUnknownData();
    MarkUselessWeapons();
    CheckAreAllHeroesUseless();
    CheckAreAllWeaponSkinsUseless();
    CheckAreAllAvatarsUseless();

    // Has to be read before _version is overwritten on the next line.
    const bool isNewer = _version < version;
    _version = version;
    // Changed only now, since the comparisons above and in TakeRating are made against the player
    // held before.
    _playerId = account.playerId;
    PlayerPrefs::NotePlayer();
    if (!isSamePlayer) {
        // After _playerId is set, so what is restored is looked for under the new player.
        StoredNews::Restore(*this, _newRatingRewardIndexes);
        DevelopmentLoad();
        OnPlayerIdChanged().Raise();
    } else if (isNewer)
        OnVersionChanged().Raise();
    // The rebuilt lists hold what the server sent, so the default items have to be added again
    // after each account. Handlers of the two events above run before this.
    GiveKelmoraItems();
    // Runs when the default items are in the lists as well.
    if (!isSamePlayer)
        StoredPresets::Restore(*this);
    if (callUpdate)
        Update();
}

std::vector<int> Account::TakeRating(const Meta::Account& account) {
    const RatingProgressionConfig& config = RatingProgressionConfig::Instance();
    const int rating = static_cast<int>(account.rating);
    // Who falls below a tier and comes back has been told of it.
    const std::string highestKey = "highest_rating." + account.playerId;
    // The highest rating known is the larger of the stored one and the one held in memory.
    const int known = Utils::PrefsUtils::GetInt(highestKey, 0), before = std::max(known, MaxReachedRating());
    // Never below before, so a falling rating yields no tiers. A claimed reward proves that its
    // rating was reached, even if the present rating is lower.
    const int highest = std::max<int>({before, rating, account.maxClaimedRatingReward});
    if (highest > known)
        Utils::PrefsUtils::SetInt(highestKey, highest);
    const int last = config.GetRewardDataByRating(highest).index;
    std::vector<int> reached;
    // The tier of the old rating was told already, so counting starts one above it: from index 2
    // to index 4 gives 3 and 4, and a rise within one tier gives none.
    for (int i = config.GetRewardDataByRating(before).index + 1; i <= last; ++i)
        reached.push_back(i);
    // Tracked on every rise of the highest rating, also when no new tier is reached.
    if (highest > before)
        QORVManager::TrackUserRatingProgression(highest, before);
    // Appended, not assigned: tiers from earlier accounts may still wait to be looked at.
    _newRatingRewardIndexes.insert(_newRatingRewardIndexes.end(), reached.begin(), reached.end());
    return reached;
}

void Account::TakeValues(const Meta::Account& account) {
// The lists name each value once with its type, member and message field, and TAKE turns an entry
// into an assignment. A value added to a list is thus taken in without a change here.
#define TAKE(Type, Property, member, field) member = static_cast<Type>(account.field);
    ACCOUNT_VALUES(TAKE)
    ACCOUNT_SETTABLE_VALUES(TAKE)
#undef TAKE
    const double now = Engine::Time::UtcNow();
// The message has the time left and the client keeps the moment: 60 seconds left at 1000 is stored
// as 1060. One now serves all of them, so their distances stay exact.
#define TAKE(Type, Property, member, field) member = now + account.field;
    ACCOUNT_TIMES(TAKE)
#undef TAKE
    _zombieModePassesCount = account.zombieMode.passes;
    _zombieModeMaxCompletedWaves = account.zombieMode.maxCompletedWaves;
    _currentRateMeData = {account.rateMe.isTimerInactive, account.rateMe.ratedPlacements, account.rateMe.version};
    _dailyRewardHeroes.clear();
    for (const Meta::Account::DailyRewardHero& entry : account.dailyRewardHeroes)
        _dailyRewardHeroes.push_back({entry.day, entry.heroId});
    Rebuild(_weaponStats, account.weaponStats, [](const Meta::Account::WeaponStats& stats) {
        return WeaponStats{stats.weaponClass, static_cast<int>(stats.oldKills), static_cast<int>(stats.kills),
                           static_cast<int>(stats.deaths)};
    });
}

void Account::TakeWeapons(const Meta::Account& account, bool isSamePlayer) {
    _maxPrimaryWeaponName.clear();
    // CountBestWeapon only ever raises these, so without the reset a best weapon that is gone
    // would remain.
    _maxPrimaryWeaponLevel = _maxPrimaryWeaponGrade = _maxPrimaryWeaponGradeCount = 0;
    bool isBestPremium = false;
    // Gathered from two source lists, which is why Rebuild isn't used; the old list still has to
    // stay whole until the end.
    ItemList<Weapon> weapons;
    for (const auto* list : {&account.primaryWeapons, &account.secondaryWeapons})
        for (const Meta::Account::Weapon& source : *list) {
            const Weapon& before = GetWeapon(source.id);
            // Weapons have no unlocked flag, so a level below 1 before stands for not owned. From
            // level 0 to 1 the weapon is new; from 1 to 2 it keeps the mark it had.
            const Weapon& weapon = weapons.Add({.id = source.id,
                                                .level = source.level,
                                                .skinId = source.skinId,
                                                .isNew = isSamePlayer && (before.isNew || before.level < 1),
                                                .shouldAlertInPresets = isSamePlayer && before.shouldAlertInPresets,
                                                .isUselessPurchase = true,
                                                .collectibleWeaponId = source.collectibleId});
            const WeaponData* data = WeaponIdExtensions::GetData(source.id);
            // Weapons of level 0, secondary ones and those without data take no part in the best
            // weapon.
            if (data && list == &account.primaryWeapons && weapon.level != 0)
                CountBestWeapon(weapon, *data, isBestPremium);
        }
    _weapons = std::move(weapons);

    // The message lists bare ids, and being listed means unlocked.
    Rebuild(_collectibleWeapons, account.collectibles, [&](std::uint16_t value) {
        const Data::CollectibleWeaponId id(value);
        return CollectibleWeapon{id, true, IsNews(GetCollectibleWeapon(id), isSamePlayer)};
    });
    Rebuild(_weaponSkins, account.weaponSkins, [&](const Meta::Account::WeaponSkin& source) {
        const Data::WeaponSkinId id(source.skinData.id);
        return MakeSharded(source.skinData, GetWeaponSkin(id, source.weaponClass), WeaponSkinIdExtensions::GetData(id),
                           isSamePlayer);
    });
    Rebuild(_weaponModules, account.modules,
            [](const Meta::Account::Module& source) { return WeaponModule{source.id, true, source.weaponId}; });
    // Upgrades are taken just as the message has them; only the marks come from the old record.
    Rebuild(_abilities, account.abilities, [&](const Meta::Account::Ability& source) {
        const Ability& before = GetAbility(source.id);
        Ability ability{.id = source.id,
                        .isUnlocked = source.isUnlocked,
                        .isNew = IsNews(before, isSamePlayer),
                        .shouldAlertInPresets = isSamePlayer && before.shouldAlertInPresets};
        for (const Meta::Account::Ability::Upgrade& upgrade : source.upgrades)
            ability.upgrades.push_back({upgrade.id, upgrade.level});
        return ability;
    });
    Rebuild(_intels, account.intels,
            [](const Meta::Account::Intel& source) { return Intel{source.rarity, source.amount}; });
}

// By grade, then premium ones, then by level.
void Account::CountBestWeapon(const Weapon& weapon, const WeaponData& data, bool& isBestPremium) {
    // Tuples compare from the left, so level matters only between equal grade and premium. A
    // premium weapon of grade 3 and level 2 beats a plain one of grade 3 and level 9.
    const auto best = std::tuple(_maxPrimaryWeaponGrade, isBestPremium, _maxPrimaryWeaponLevel);
    const auto rank = std::tuple(data.grade, data.isPremium, weapon.level);
    // Only a full tie adds to the count, and the name of the first one stays.
    if (rank == best)
        ++_maxPrimaryWeaponGradeCount;
    if (rank <= best)
        return;
    // A better rank starts the count at 1 again. isBestPremium is the caller's local, as it is
    // needed just while the lists are walked.
    std::tie(_maxPrimaryWeaponGrade, isBestPremium, _maxPrimaryWeaponLevel) = rank;
    _maxPrimaryWeaponName = data.name;
    _maxPrimaryWeaponGradeCount = 1;
}

void Account::TakeHeroes(const Meta::Account& account, bool isSamePlayer) {
    _maxHeroName.clear();
    _maxHeroRarity = Meta::ItemRarity::Common;
    // Reset for the same reason as with weapons: CountBestHero never lowers them.
    _maxHeroLevel = _maxHeroRarityCount = 0;
    Rebuild(_heroSkins, account.heroSkins, [&](const Meta::ShardedItem& source) {
        const Data::HeroSkinId id(source.id);
        return MakeSharded(source, GetHeroSkin(id), HeroSkinIdExtensions::GetData(id), isSamePlayer);
    });
    Rebuild(_heroes, account.heroes, [&](const Meta::Account::Hero& source) {
        const Hero& before = GetHero(source.id);
        // A hero without a valid skin in the message gets the first available one. The mission
        // state isn't sent but follows from whether there is a mission id.
        Hero hero{.id = source.id,
                  .shards = source.shards,
                  .level = source.level,
                  .skinId = source.skinId.IsValidValue() ? source.skinId : GetFirstAvailableHeroSkin(source.id),
                  .missionState = source.missionId ? HeroMissionState::Mission : HeroMissionState::Ready,
                  .missionId = source.missionId,
                  .hatId = source.hatId,
                  .shouldAlertInPresets = isSamePlayer && before.shouldAlertInPresets,
                  .firstUnlocked = before.firstUnlocked,
                  .talents = Ints(source.talents)};
        const HeroData* data = HeroIdExtensions::GetData(source.id);
        if (data && hero.level != 0)
            CountBestHero(hero, *data);
        return hero;
    });
}

// All heroes of the best rarity count; the name is that of the highest level among them.
void Account::CountBestHero(const Hero& hero, const HeroData& data) {
    if (data.rarity < _maxHeroRarity)
        return;
    // The level goes back to 0 too, or a rarer hero of a lower level couldn't take over the name.
    // After a common hero of level 5, a rarer one of level 1 gives level 1 and count 1.
    if (data.rarity > _maxHeroRarity)
        _maxHeroRarityCount = _maxHeroLevel = 0;
    ++_maxHeroRarityCount;
    _maxHeroRarity = data.rarity;
    // On equal levels the hero listed first keeps the name.
    if (hero.level > _maxHeroLevel) {
        _maxHeroLevel = hero.level;
        _maxHeroName = data.Object::name;
    }
}

void Account::TakeLooks(const Meta::Account& account, bool isSamePlayer) {
    Rebuild(_avatars, account.avatars, [&](const Meta::ShardedItem& source) {
        const Data::AvatarId id(source.id);
        return MakeSharded(source, GetAvatar(id), AvatarIdExtensions::GetData(id), isSamePlayer);
    });
    Rebuild(_avatarFrames, account.avatarFrames, [](const Meta::Account::AvatarFrame& source) {
        return AvatarFrame{source.id, source.level, source.grade};
    });
    Rebuild(_emotions, account.emotions, [&](const Meta::Account::Emotion& source) {
        return Emotion{source.id, true, IsNews(GetHeroEmotion(source.id), isSamePlayer)};
    });
    // Copied in order with unknown ids included, since the place of an emotion has a meaning for
    // the server.
    _equippedEmotions.clear();
    for (const std::uint16_t id : account.equippedEmotions)
        _equippedEmotions.emplace_back(id);
    // Read once, so that hats with the same time left expire together.
    const double now = Engine::Time::UtcNow();
    Rebuild(_hats, account.hats, [&](const Meta::Account::Hat& source) {
        return Hat{.id = source.id,
                   .isUnlocked = true,
                   .isNew = IsNews(GetHat(source.id), isSamePlayer),
                   .isTemporary = source.timeoutFound,
                   .expirationTime = now + source.secondsUntilExpiredHat};
    });
}

void Account::TakeProgress(const Meta::Account& account, bool isSamePlayer) {
    // A patch never becomes new here; a mark set elsewhere is just carried along for the same
    // player.
    Rebuild(_patches, account.patches, [&](const Meta::Account::Patch& source) {
        return Patch{source.id, source.count, isSamePlayer && GetPatch(source.id).isNew};
    });
    // Taken before the quests, as IsQuestCompleted is asked for each of them below.
    _completedQuestsIds = {account.completedQuestIds.begin(), account.completedQuestIds.end()};
    Rebuild(_quests, account.quests, [&](const Meta::Account::Quest& source) {
        return Quest{source.id, Clamped(source.progress), source.ready, IsQuestCompleted(source.id)};
    });
    // Without a day in the message the event is on day 1.
    Rebuild(_events, account.events, [](const Meta::Account::Event& source) {
        return Event{source.id, source.bonusCurrencyProgress, source.bonusCurrencyProgressClaimed,
                     source.day.value_or(1)};
    });
    Rebuild(_scheduleEntries, account.scheduleEntries, [](const Meta::Account::ScheduleEntry& source) {
        return ScheduleEntry{static_cast<int>(source.entryId), static_cast<int>(source.startTimestamp)};
    });
    Rebuild(_gameplayEventData, account.gameplayEventData, [](const Meta::Account::GameplayEventData& source) {
        return GameplayEventData{source.comboId, source.type, source.rewardIsClaimed, source.competedTauntsCount};
    });

    // Emptied first, so an account without an active pass leaves none from before.
    _currentBattlePass.reset();
    // Extra ids are moved out of the basic list below. Claimed 1, 2, 50 with 50 and 51 in the
    // extra cycle gives basic 1, 2 and extra 50. If the configuration lacks the pass, all of them
    // stay basic.
    if (const Meta::Account::BattlePass& pass = account.battlePass; account.battlePassIsActive)
        _currentBattlePass = {.id = pass.id,
                              .hasElite = pass.isElite,
                              .progress = pass.progress,
                              .claimedBasicRewardLevelIds = Ints(pass.claimedLevelIds),
                              .claimedEliteRewardLevelIds = Ints(pass.claimedEliteLevelIds),
                              .claimedExtraRewardLevelIds = {}};
    // The record has both kinds in one list.
    if (const Game::BattlePass* data =
            _currentBattlePass ? BattlePassIdExtensions::GetData(_currentBattlePass->id) : nullptr)
        for (const Game::BattlePass::Level& level : data->extraLevelCycle)
            if (std::erase(_currentBattlePass->claimedBasicRewardLevelIds, level.id))
                _currentBattlePass->claimedExtraRewardLevelIds.push_back(level.id);
    // Here the message already has the extra levels in lists of their own, so nothing has to be
    // sorted out.
    _currentClanPass.reset();
    if (const Meta::Account::ClanPass& pass = account.clanPass; account.clanPassIsActive)
        _currentClanPass = {.id = pass.id,
                            .hasElite = pass.isElite,
                            .progress = Clamped(pass.progress),
                            .claimedBasicRewardLevelIds = Ints(pass.claimedLevelIds),
                            .claimedEliteRewardLevelIds = Ints(pass.claimedEliteLevelIds),
                            .extraLevelCyclesCount = pass.claimedExtraLevelCyclesCount,
                            .claimedBasicExtraRewardLevelIds = Ints(pass.claimedExtraLevelIds),
                            .claimedEliteExtraRewardLevelIds = Ints(pass.claimedEliteExtraLevelIds)};
    _rewardPasses.clear();
    for (const Meta::Account::RewardPass& source : account.rewardPasses) {
        // The reference is used only until the next pass is added, which may move the elements.
        RewardPass& pass = _rewardPasses.emplace_back(RewardPass{source.id, Clamped(source.progress), {}});
        for (const Meta::Account::RewardPassRow& row : source.rows)
            pass.rows.push_back({row.rowId, Ints(row.claimedLevelIds), Ints(row.claimedExtraLevelIds)});
    }
    // A marathon that the configuration lacks is treated as none.
    _activeMarathon.reset();
    if (const auto& marathon = account.activeMarathon; marathon && IsKnown(marathon->id))
        _activeMarathon = {marathon->id, marathon->claimedRewardsCount, marathon->lastRewardClaimTime};
}

void Account::TakeShop(const Meta::Account& account) {
    Rebuild(_kits, account.productPlacements, [](const Meta::Account::ProductPlacement& source) {
        return ProductPlacement{source.id, source.count, source.purchasesCount};
    });
    const double now = Engine::Time::UtcNow();
    // Keyed by product placement, not by offer id.
    ItemList<Offer, &Offer::productPlacementId> offers;
    for (const Meta::Account::Offer& source : account.offers)
        if (const Game::Offer* data = OfferIdExtensions::GetData(source.offerId); data && !data->bindings.empty()) {
            // Wraps an index past the end: 7 with 3 bindings gives 1. The check for empty bindings
            // above also keeps this from dividing by zero.
            const std::size_t binding = source.modifierBindingIndex % data->bindings.size();
            offers.Add({source.offerId, static_cast<int>(binding), data->bindings[binding].GetProductPlacementId(),
                        now + source.timeout});
        }
    _offers = std::move(offers);
    // The old shops are still in place while this runs, so GetVipShop gives the state before. If 3
    // nodes were bought and the message has 1, the shop has started over and the seen nodes aren't
    // carried on. For another player Init has emptied the shops already.
    Rebuild(_vipShops, account.vipShops, [&](const Meta::Account::VipShop& source) {
        VipShop shop;
        shop.vipShopId = source.id;
        shop.currency = source.vipCurrency;
        shop.purchasedNodesIds = Ints(source.purchasedNodes);
        shop.spendingCurrency = source.spendingCurrency;
        shop.CachePurchasedNodesIds();
        if (const VipShop& known = GetVipShop(source.id); // one that has begun anew is looked at anew
            shop.purchasedNodesIds.size() >= known.purchasedNodesIds.size())
            shop.CacheSeenNodeIds(known.SeenNodesIds());
        return shop;
    });
    // As with the marathon, an unknown bank leaves none.
    _activePiggyBank.reset();
    if (const auto& bank = account.activePiggyBank; bank && IsKnown(bank->id))
        _activePiggyBank = {bank->id, static_cast<int>(bank->timestamp), bank->progress};
    _gachaKits.clear();
    for (const Meta::Account::GachaKit& kit : account.gachaKits)
        _gachaKits.push_back({Data::GachaKitId(kit.id), Ints(kit.purchasedIds), kit.freeKeys});
    // The message has at most one square, so the list ends up with one entry or none.
    _rewardSquares.clear();
    if (const auto& source = account.rewardSquare) {
        RewardSquare& square =
            _rewardSquares.emplace_back(RewardSquare{source->id, {}, Ints(source->purchasedCellIds)});
        for (const Meta::Account::RewardSquare::Cell& cell : source->overrideCells)
            square.overrideCells.push_back({cell.id, cell.rewardId});
    }
    _goodsSets.clear();
    for (const Meta::Account::GoodsSet& source : account.goodsSets) {
        GoodsSet& set = _goodsSets.emplace_back(GoodsSet{source.id, {}});
        for (const Meta::Account::FreeGoods& goods : source.freeGoods)
            set.freeGoods.push_back({static_cast<int>(goods.id), goods.amount, goods.nextUpdateTimestamp});
    }
}

// Runs after all lists are taken, because records refer to items in other lists.
void Account::RemoveUnknownData() {
    // Applies the same removal to each list passed, by the id of its records.
    const auto removeFrom = [](const auto&... lists) {
        (lists.RemoveIf([](const auto& record) { return !IsKnown(record.id); }), ...);
    };
    removeFrom(_weapons, _collectibleWeapons, _weaponSkins, _weaponModules, _abilities, _heroes, _heroSkins, _avatars,
               _avatarFrames, _kits, _patches, _emotions, _hats);
    // What is worn without them. The places of emotions stay, as the server counts them.
    const auto takeOff = [](auto& id, auto instead) {
        // An invalid id means nothing is worn and is left so; only a valid id without
        // configuration is replaced.
        if (id.IsValidValue() && !IsKnown(id))
            id = instead;
    };
    for (Weapon& weapon : _weapons) {
        takeOff(weapon.skinId, Data::WeaponSkinId());
        takeOff(weapon.collectibleWeaponId, Data::CollectibleWeaponId());
    }
    for (WeaponModule& module : _weaponModules)
        takeOff(module.mountedWeaponId, Data::WeaponId());
    // Unknown heroes are gone by now. A hero needs some skin, so he falls back to his first
    // available one, while a hat simply comes off.
    for (Hero& hero : _heroes) {
        takeOff(hero.skinId, GetFirstAvailableHeroSkin(hero.id));
        takeOff(hero.hatId, Data::HatId());
    }
    // An avatar without data becomes the default one; if there is no default either, the id stays.
    if (const AvatarData* avatar = AvatarIdExtensions::GetDataOrDefault(_avatar))
        _avatar = avatar->AvatarId();
    // Offers are judged by their product placement, since TakeShop has already dropped those
    // without data.
    _offers.RemoveIf([](const Offer& offer) { return !offer.productPlacementId.GetSource(); });
    // The player's presets are set aside because the next call overwrites the list with the
    // defaults.
    const std::vector<Preset> own = std::exchange(_presets, {});
    FillPresetdWithKelmoraData();
    // Laid over by position as far as both lists reach: of 5 own presets and 3 defaults, the first
    // 3 are offered to TakeOver and the list stays at 3.
    for (std::size_t i = 0; i < std::min(own.size(), _presets.size()); ++i)
        StoredPresets::TakeOver(_presets[i], own[i],
                                [](const Preset& preset) { return CheckIfPresetsValid({preset}); });
    std::ranges::for_each(_presets, StoredPresets::KeepToHero);
    // The presets were built anew, so the active one is chosen again by its old index.
    SetActivePreset(_activePreset);
}

} // namespace Game
