/*
 * Turns dues, each a fixed thing or a list to choose from, into concrete rewards and books them.
 * Drawing works on a copy of the account and enters there what it has chosen, so a later choice
 * knows the earlier ones. Draw and DrawShown hand back the result without granting it, while Give
 * passes it on to Grant, which changes the real account, the clan and the quest counts. Lists may
 * hold lists, so both the question whether something is still of use and the drawing itself go
 * down through them. The same question picks the rewards of square cells, and the same drawing
 * renews inbox messages.
 */
#include "servers/meta/operations/Rewards.h"

#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "content/heroes/HeroData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/weapons/WeaponLooks.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/QuestCounts.h"
#include "servers/meta/operations/Standings.h"
#include "shop/ItemsListExtensions.h"
#include "shop/RewardDoublerSettings.h"
#include "shop/VipRewardsData.h"
#include "shop/VipShopData.h"
#include "shop/products/Bonuses.h"
#include "shop/products/EventShopData.h"
#include "shop/products/RewardSquareData.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <span>
#include <stdexcept>
#include <vector>

using namespace Game;
using Meta::KitRewardType;

namespace Goods {

namespace {

// Something that shards of a rarity can go to.
struct Collected {
    // Of a hero, an avatar or a weapon skin, as the type of the item says; the number alone
    // doesn't tell which.
    int id = 0;
    Data::WeaponClass weaponClass;
    float weight = 0; // by how much of it he has
};

// What he can still collect; with whole ones for somebody who has them all.
std::vector<Collected> WhatCollects(Meta::Account& account, const Item& item) {
    // Stays empty for an item of another type than the three below. Drawing takes that as a sign
    // that there is nothing to choose and adds the reward as it is.
    std::vector<Collected> found;
    const auto add = [&](int id, int shards, int required, Data::WeaponClass weaponClass = {}) {
        // Also keeps a thing that needs 0 shards away from the division.
        if (shards >= required)
            return;
        const auto whole = static_cast<float>(required);
        const float fullness = static_cast<float>(shards) / whole;
        // With multiplier 2, power 1, addition 1 and divider power 1, 25 of 100 shards give (2 *
        // 0.25 + 1) / 100 = 0.015 and 50 shards give 0.02, so here what is further along comes
        // more often. A divider power of 0 leaves the number of shards needed out of it.
        found.push_back({id, weaponClass,
                         (item.fullnessMultiplier * std::pow(fullness, item.fullnessPower) + item.fullnessAddition) /
                             std::pow(whole, item.dividerPower)});
    };
    const auto addItem = [&](const auto& data, const Meta::ShardedItem& owned, Data::WeaponClass weaponClass = {}) {
        add(data.id, owned.isUnlocked ? data.requiredShards : owned.shards, data.requiredShards, weaponClass);
    };
    if (item.type == KitRewardType::HeroRarityShards) {
        for (const HeroData* data : HeroesDataCollection::Instance().GetPlayableOperators())
            if (data->rarity == item.rarity && !data->excludeFromRandomItemListItems) {
                const auto [shards, required] = ShardsOf(account, data->HeroId());
                add(data->id, shards, required);
            }
    } else if (item.type == KitRewardType::AvatarShards) {
        for (const AvatarData* data : AvatarsDataCollection::Instance().GetItems())
            if (data->rarity == item.rarity && !data->isUnique)
                addItem(*data, Owned(account.avatars, data->id));
    } else if (item.type == KitRewardType::WeaponSkinShards) {
        // One skin can be in the result several times: with three weapon classes, none of them
        // complete, it gives three entries with a weight each.
        for (const WeaponSkinData* data : WeaponSkinsDataCollection::Instance().GetItems())
            if (data->rarity == item.rarity && !data->isUnique)
                for (const Data::WeaponClass weaponClass : DisplayOrderConfig::Instance().weaponClasses)
                    addItem(*data, Owned(account, data->WeaponSkinId(), weaponClass), weaponClass);
    }
    return found;
}

Meta::KitReward RewardOf(const Item& item, std::uint32_t amount = 1) {
    Meta::KitReward reward;
    reward.causeType = Meta::KitReward::CauseType::Default;
    reward.type = item.type;
    reward.amount = amount;
    reward.shards = static_cast<std::uint8_t>(std::min(255u, amount));
    reward.heroShards = static_cast<std::uint16_t>(amount);
    reward.weaponId = item.weaponId;
    reward.abilityId = item.abilityId;
    reward.heroId = item.heroId;
    reward.weaponSkinId = item.weaponSkinId;
    reward.heroSkinId = item.heroSkinId;
    reward.avatarId = item.avatarId;
    reward.emotionId = item.emotionId;
    reward.hatId = item.hatId;
    reward.rarity = item.rarity;
    reward.collectibleId = item.collectibleWeaponId;
    reward.competitionType = item.competitionType;
    reward.avatarFrameId = item.avatarFrameId;
    reward.rewardPassId = Data::RewardPassDataId(item.rewardPassId);
    reward.rewardPassRowId = static_cast<std::uint8_t>(item.rewardPassRowId);
    reward.clanShopItemId = item.clanShopItemId;
    return reward;
}

// The two overloads call each other, as an item may be a list again. A list must not lead back to
// itself, or the search might not end.
bool HasNothingFor(Meta::Account& account, bool hasClan, Data::KitItemsListId id);

bool HasNothingFor(Meta::Account& account, bool hasClan, const Item& item) {
    switch (item.type) {
    case KitRewardType::ItemsList:
        return HasNothingFor(account, hasClan, item.itemsList);
    case KitRewardType::HeroRarityShards:
    case KitRewardType::AvatarShards:
    case KitRewardType::WeaponSkinShards:
        return WhatCollects(account, item).empty();
    case KitRewardType::ClanPointDoublers:
    case KitRewardType::ClanPassPoints:
        return !hasClan;
    default:
        return IsOwned(account, RewardOf(item));
    }
}

bool HasNothingFor(Meta::Account& account, bool hasClan, Data::KitItemsListId id) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(id);
    // An unknown list counts as useless, and so does an empty one, for which all_of is true.
    return !list ||
           std::ranges::all_of(list->items, [&](const Item& item) { return HasNothingFor(account, hasClan, item); });
}

} // namespace

// Asks the account as it is now. Drawing has a method of the same name that asks its copy, which
// also holds what has been drawn so far.
bool IsUseless(ServedPlayer& player, Data::KitItemsListId id) {
    return HasNothingFor(player.account, player.clan != nullptr, id);
}

namespace {

// Somebody gets one thing after the other, on a copy of his account.
class Drawing {
public:
    explicit Drawing(ServedPlayer& player) : _player(player), _account(player.account) {}

    void Add(const Due& due);
    void Add(const Meta::KitReward& reward) {
        Own(_account, reward);
        _rewards.push_back(reward);
    }
    bool HasOneOf(std::span<const Meta::KitReward> rewards) {
        return std::ranges::any_of(rewards,
                                   [this](const Meta::KitReward& reward) { return IsOwned(_account, reward); });
    }
    const std::vector<Meta::KitReward>& Rewards() const { return _rewards; }

private:
    bool IsUseless(Data::KitItemsListId id) { return HasNothingFor(_account, _player.clan != nullptr, id); }
    void AddFrom(Data::KitItemsListId id);
    void Add(const Item& item);
    void AddInstead() {
        if (const ItemsList* list = ItemsListExtensions::InsteadOfWhatHeHas())
            AddFrom(Data::KitItemsListId(list->id));
    }

    ServedPlayer& _player;
    Meta::Account _account;
    std::vector<Meta::KitReward> _rewards;
};

void Drawing::Add(const Due& due) {
    // Tries in turn the thing or list itself, what the due names instead, and the common
    // replacement. An owned hat with a useless instead therefore ends in the third. The last
    // condition keeps an empty due, with neither a thing nor a valid list, from bringing a
    // replacement for nothing.
    if (due.thing ? !IsOwned(_account, *due.thing) : !IsUseless(due.list))
        due.thing ? Add(*due.thing) : AddFrom(due.list);
    else if (!IsUseless(due.instead))
        AddFrom(due.instead);
    else if (due.thing || due.list.IsValidValue())
        AddInstead();
}

void Drawing::Add(const Item& item) {
    if (item.type == KitRewardType::ItemsList)
        return AddFrom(item.itemsList);
    Engine::Random& random = _player.server.random;
    // A random number is taken only when maxValue is greater than minValue. 5 and 5 give 5, and 0
    // and 0 give 1, as a reward drawn here has an amount of at least 1.
    const auto amount = static_cast<std::uint32_t>(
        std::max(1, item.minValue >= item.maxValue ? item.minValue : random.Range(item.minValue, item.maxValue + 1)));
    Meta::KitReward reward = RewardOf(item, amount);
    const std::vector<Collected> collected = WhatCollects(_account, item);
    std::vector<const Collected*> choice;
    for (const Collected& one : collected)
        choice.push_back(&one);
    if (choice.empty())
        return Add(reward);
    const Collected& chosen = Choose(random, choice);
    if (item.type == KitRewardType::HeroRarityShards) {
        // Grant refuses the type that names only a rarity, so it becomes shards of a certain hero.
        // Avatars and weapon skins keep their type and just get the id.
        reward.type = KitRewardType::HeroShards;
        reward.heroId = Data::HeroId(chosen.id);
    } else if (item.type == KitRewardType::AvatarShards) {
        reward.avatarId = Data::AvatarId(chosen.id);
    } else {
        reward.weaponSkinId = Data::WeaponSkinId(chosen.id);
        reward.weaponClass = chosen.weaponClass;
    }
    Add(reward);
}

void Drawing::AddFrom(Data::KitItemsListId id) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(id);
    if (!list)
        return;
    Progress::Count(_player, QuestCounter::Type::ItemListClaimed, 1, [id](const QuestCounter& counter) {
        return Contains(counter.itemListClaimedModifier.listIds, id);
    });
    std::vector<const Item*> left;
    for (const Item& item : list->items)
        left.push_back(&item);
    // All items of a list without a count come.
    const std::size_t count = list->resultCount > 0
                                  ? static_cast<std::size_t>(std::min(list->resultCount, ItemsList::mostResults))
                                  : left.size();
    // The number of rounds is fixed at the start, so what he already has doesn't make the result
    // shorter. With a hat he owns, cash and gems in a list without a count, two rounds bring cash
    // and gems, and the third takes one of them again if IsSpent is true for them.
    for (std::size_t i = 0; i < count; ++i) {
        // Anew in each round, since the copy has changed with the last one.
        std::erase_if(left,
                      [this](const Item* item) { return HasNothingFor(_account, _player.clan != nullptr, *item); });
        if (left.empty()) // who has the rest already gets as many things as everybody
            for (const Item& item : list->items)
                if (item.IsSpent())
                    left.push_back(&item);
        if (left.empty()) {
            // Nothing in the list can come again, so the common replacement fills this round. That
            // list needs an item for which IsSpent is true: once exhausted without one, it would
            // end up here and draw from itself.
            AddInstead();
            continue;
        }
        const Item& item = Choose(_player.server.random, left);
        std::erase(left, &item);
        Add(item);
    }
}

// Who has none gets nothing; all members hear of it.
template <class Call>
void ForClan(ServedPlayer& player, Call call) {
    if (!player.clan)
        return;
    call(*player.clan);
    player.clan->Changed();
}

} // namespace

void Grant(ServedPlayer& player, const Meta::KitReward& reward) {
    Meta::Account& account = player.account;
    // Drawing does this much on its copy. What follows happens here alone: balances, passes, clan
    // and quest counts.
    Own(account, reward);
    const auto earn = [&](auto& balance, auto& total, Meta::Currency currency) {
        balance += reward.amount;
        total += reward.amount;
        Progress::CountEarned(player, currency, reward.amount);
    };
    switch (reward.type) {
    case KitRewardType::SoftCurrency:
        earn(account.softCurrency, account.totalSoftCurrency, Meta::Currency::Soft);
        break;
    case KitRewardType::HardCurrency:
        earn(account.hardCurrency, account.totalHardCurrency, Meta::Currency::Hard);
        break;
    case KitRewardType::EventCurrency:
        earn(account.eventCurrency, account.totalEventCurrency, Meta::Currency::Event);
        break;
    case KitRewardType::ClubPass:
        account.premiumStatus = Meta::Account::PremiumStatus::Active;
        // 30 days on top of whichever is later, the end so far or now. With 10 days left it ends
        // in 40 days; if it has expired, in 30 days.
        account.subscriptionExpireTime =
            std::max(account.subscriptionExpireTime, static_cast<std::uint32_t>(player.server.Now())) + 30 * 86'400;
        break;
    case KitRewardType::Module:
        Of(account.modules, reward.moduleId);
        break;
    case KitRewardType::Intels: {
        constexpr std::uint32_t most = std::numeric_limits<std::uint16_t>::max();
        auto found = std::ranges::find(account.intels, reward.rarity, &Meta::Account::Intel::rarity);
        if (found == account.intels.end())
            found = account.intels.insert(found, {reward.rarity, 0});
        // Stops at the most that 16 bits hold: 65,530 and 10 more give 65,535, where a plain sum
        // would wrap around to 4.
        found->amount = static_cast<std::uint16_t>(found->amount + std::min(reward.amount, most - found->amount));
        break;
    }
    case KitRewardType::BattlePass:
        account.battlePass.isElite = true;
        break;
    case KitRewardType::ClanPassPoints:
        account.clanPass.progress += reward.amount;
        break;
    case KitRewardType::PremiumClanPass:
        account.clanPass.isElite = true;
        break;
    case KitRewardType::VipCurrency:
        Of(account.vipShops, reward.vipShopId).vipCurrency += reward.amount;
        break;
    case KitRewardType::RewardPassRow: {
        auto& rows = Of(account.rewardPasses, reward.rewardPassId).rows;
        if (std::ranges::find(rows, reward.rewardPassRowId, &Meta::Account::RewardPassRow::rowId) == rows.end())
            rows.push_back({.rowId = reward.rewardPassRowId});
        break;
    }
    case KitRewardType::ClanPoints:
        ForClan(player, [&](ServedClan& clan) { clan.Earn(player, {.points = reward.amount}); });
        break;
    case KitRewardType::ClanCurrency:
        ForClan(player, [&](ServedClan& clan) { clan.Earn(player, {.currency = reward.amount}); });
        break;
    case KitRewardType::ClanPointDoublers:
        ForClan(player, [&](ServedClan& clan) { clan.Earn(player, {.doublers = reward.amount}); });
        break;
    case KitRewardType::ClanShopItem:
        ForClan(player, [&](ServedClan& clan) {
            const auto id = static_cast<std::uint32_t>(reward.clanShopItemId.Value());
            if (!Contains(clan.clan.itemIds, id))
                clan.clan.itemIds.push_back(id);
        });
        break;
    case KitRewardType::ClanMissionsProgress:
        ForClan(player, [&](ServedClan& clan) { clan.brought[player.account.playerId] += reward.amount; });
        break;
    case KitRewardType::CompetitionPoints:
        Competitions::AddPoints(player, reward.competitionType, reward.amount);
        break;
    case KitRewardType::ItemsList:
    case KitRewardType::HeroRarityShards:
        // Both have to go through a Drawing first, which puts definite rewards in their place.
        throw std::logic_error("Such a reward is drawn, not given");
    default:
        break;
    }
}

std::vector<Meta::KitReward> Draw(ServedPlayer& player, const Dues& dues) {
    Drawing drawing(player);
    for (const Due& due : dues)
        drawing.Add(due);
    return drawing.Rewards();
}

std::vector<Meta::KitReward> DrawShown(ServedPlayer& player, Dues& dues) {
    Drawing drawing(player);
    for (Due& due : dues) {
        const std::size_t before = drawing.Rewards().size();
        drawing.Add(due);
        // If three dues bring 2, 0 and 1 rewards, the first two of the result belong to the first
        // due and the last to the third. ChooseAnew cuts the rewards of a message by these
        // numbers.
        due.shown = static_cast<std::int32_t>(drawing.Rewards().size() - before);
    }
    return drawing.Rewards();
}

std::vector<Meta::KitReward> Give(ServedPlayer& player, const Dues& dues) {
    std::vector<Meta::KitReward> rewards = Draw(player, dues);
    for (const Meta::KitReward& reward : rewards)
        Grant(player, reward);
    return rewards;
}

void GiveStoreBonuses(ServedPlayer& player, const Price& price) {
    if (price.type != Meta::Currency::Real)
        return;
    // The reward comes in as a pattern whose amount is replaced. A product for which the table has
    // no value brings nothing.
    const auto give = [&](const VipRewardsData* bonuses, Meta::KitReward reward) {
        const auto amount = bonuses ? bonuses->GetRewardValueForProduct(price.ProductId()) : std::nullopt;
        if (!amount)
            return;
        reward.amount = static_cast<std::uint32_t>(std::stoul(*amount));
        Grant(player, reward);
    };
    if (const VipShopData& shop = VipShopData::CurrentInstance(); shop.IsValid())
        give(shop.VipRewardsData(), {.type = KitRewardType::VipCurrency, .vipShopId = shop.VipShopId()});
    if (const EventShopDataConfig* season = EventShopData::CurrentInstance().ShopConfig())
        give(season->EventCurrencyRewards().Rewards(), Money(Meta::Currency::Event, 0));
    const FirstPurchaseBonus* first = ScheduleConfig::Instance().GetCurrentData<FirstPurchaseBonus>().first;
    // The purchase has to be counted before this is called, as 1 stands for the first one.
    if (!first || player.account.realPurchasesCount != 1)
        return;
    player.untoldBonus = Give(player, {first->itemsListId});
    for (Meta::KitReward& reward : player.untoldBonus)
        reward.causeType = Meta::KitReward::CauseType::FirstPurchaseBonus;
}

void ChooseCellRewards(ServedPlayer& player) {
    auto& square = player.account.rewardSquare;
    const auto* data = square ? RewardSquareDataIdExtensions::GetData(Data::RewardSquareDataId(square->id)) : nullptr;
    if (!data)
        return;
    for (const RewardSquareData::RewardSquareCell& cell : data->RewardCells()) {
        const auto id = static_cast<std::uint16_t>(cell.Id());
        // A single reward leaves no choice, and a purchased cell keeps the override it has.
        if (cell.Rewards().size() < 2 || Contains(square->purchasedCellIds, id))
            continue;
        // The old choice goes first. So a cell has at most one override and falls back to its
        // first reward when that is of use again.
        std::erase_if(square->overrideCells, [id](const auto& other) { return other.id == id; });
        const std::vector<RewardSquareReward>& rewards = cell.Rewards();
        const auto useful = std::ranges::find_if(
            rewards, [&](const RewardSquareReward& reward) { return !IsUseless(player, ListOf(reward, false)); });
        // The first reward needs no override, and if none is of use the first one stays. With the
        // first owned and the second useful, the id of the second is noted.
        if (useful != rewards.begin() && useful != rewards.end())
            square->overrideCells.push_back({id, static_cast<std::uint8_t>(useful->Id())});
    }
}

void OfferDouble(ServedPlayer& player, const RewardDoublerSettings& settings,
                 const std::vector<Meta::KitReward>& rewards) {
    if (settings.AllowedOnActiveClubPass() || player.account.premiumStatus != Meta::Account::PremiumStatus::Active)
        player.doubles = settings.BonusFor(rewards);
}

bool IsWaiting(const Meta::InboxMessage& message) {
    using enum Meta::InboxMessage::Type;
    return !message.rewards.empty() && message.state != Meta::InboxMessage::State::RewardClaimed &&
           message.type != NotSeenRewards && message.type != Refund && message.type != ZombieModeRewards;
}

void ChooseAnew(ServedPlayer& player, Meta::InboxMessage& message) {
    // As long as he has none of them the message stays untouched, with no new random choice.
    if (std::ranges::none_of(message.rewards, [&](const auto& reward) { return IsOwned(player.account, reward); }))
        return;
    auto& all = player.progress.mailed;
    auto mailed = std::ranges::find(all, message.id, &ServedProgress::Mailed::id);
    if (mailed == all.end()) {
        // Without a record each reward becomes a due of its own, a fixed thing. One reward each is
        // then what they have shown, which the cutting below relies on.
        mailed =
            all.insert(all.end(), {.id = message.id, .dues = Dues(message.rewards.begin(), message.rewards.end())});
        for (Due& due : mailed->dues)
            due.shown = 1;
    }
    Drawing drawing(player);
    // This looks into message.rewards, so these may be replaced only after the loop. The shown
    // numbers together must not exceed them.
    std::span<const Meta::KitReward> left(message.rewards);
    for (Due& due : mailed->dues) {
        const std::span<const Meta::KitReward> shown = left.first(static_cast<std::size_t>(due.shown));
        left = left.subspan(shown.size());
        const std::size_t before = drawing.Rewards().size();
        // One owned reward is enough to draw the whole due anew; with 2 shown, both are replaced.
        // A due without one keeps its rewards, but they go into the copy too, so later dues take
        // them into account.
        if (drawing.HasOneOf(shown))
            drawing.Add(due);
        else
            for (const Meta::KitReward& reward : shown)
                drawing.Add(reward);
        due.shown = static_cast<std::int32_t>(drawing.Rewards().size() - before);
    }
    message.rewards = drawing.Rewards();
}

} // namespace Goods
