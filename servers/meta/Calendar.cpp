#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/ZombieModeData.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "content/heroes/HeroData.h"
#include "meta/ServerTime.h"
#include "progression/EventData.h"
#include "progression/MarathonData.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/SeasonConfig.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/passes/RewardPassData.h"
#include "progression/quests/QuestsPoolData.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Progress.h"
#include "shop/VipShopData.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/offers/Offers.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/RewardSquareData.h"
#include "social/InboxConfig.h"
#include "social/clan/ClanSaleData.h"

#include <algorithm>

using namespace Game;
using Meta::ServerTime;

namespace {

using Lists = std::vector<Data::KitItemsListId>;

// Of one kind, the thing that is on.
template <class Record>
struct Current {
    explicit Current(ServedPlayer& player) {
        const Schedule::Entry* entry = ScheduleConfig::Instance().GetCurrentEntry<Record>();
        if (!entry || entry->SchedulableId() == 0)
            return;
        record = static_cast<const Record*>(entry->schedulable);
        hasBegunAnew = Calendar::HasBegunAnew(player.progress.runs, *entry);
    }

    const Record* record = nullptr;
    bool hasBegunAnew = false;
};

// --- What a player leaves behind

// The levels that he had reached and not claimed.
template <class Levels, class Ids, class RewardOf>
void Collect(Lists& lists, const Levels& levels, std::int64_t progress, const Ids& claimed, RewardOf rewardOf) {
    int needed = 0;
    for (const auto& level : levels) {
        needed += level.requiredProgressDelta;
        if (const Data::KitItemsListId list = rewardOf(level);
            progress >= needed && list.IsValidValue() && !Contains(claimed, level.id))
            lists.push_back(list);
    }
}

template <class Levels>
std::int64_t PointsForAll(const Levels& levels) {
    std::int64_t sum = 0;
    for (const auto& level : levels)
        sum += level.requiredProgressDelta;
    return sum;
}

template <class Pass, class Owned>
void CollectPass(ServedPlayer& player, Lists& lists, const Pass* pass, const Owned& owned) {
    if (!pass)
        return;
    const auto collect = [&](const auto& levels, std::int64_t progress, const auto& claimed, const auto& claimedElite) {
        Collect(lists, levels, progress, claimed,
                [&](const auto& level) { return Goods::ListOf(player, level.basicReward); });
        if (owned.isElite)
            Collect(lists, levels, progress, claimedElite,
                    [&](const auto& level) { return Goods::ListOf(player, level.eliteReward); });
    };
    collect(pass->levels, owned.progress, owned.claimedLevelIds, owned.claimedEliteLevelIds);
    std::int64_t left = owned.progress - PointsForAll(pass->levels);
    if constexpr (requires { owned.claimedExtraLevelIds; }) {
        const std::int64_t cycle = PointsForAll(pass->extraLevelCycle);
        collect(pass->extraLevelCycle, left, owned.claimedExtraLevelIds, owned.claimedEliteExtraLevelIds);
        const std::vector<int> none;
        while (cycle > 0 && (left -= cycle) > 0)
            collect(pass->extraLevelCycle, left, none, none);
    } else {
        collect(pass->extraLevelCycle, left, owned.claimedLevelIds, owned.claimedEliteLevelIds);
    }
}

void CollectRewardPass(ServedPlayer& player, Lists& lists, const RewardPassData& pass,
                       const Meta::Account::RewardPass& owned) {
    for (const RewardPassData::Row& row : pass.rows)
        for (const Meta::Account::RewardPassRow& own : owned.rows)
            if (own.rowId == row.id)
                Collect(lists, pass.levels, owned.progress, own.claimedLevelIds,
                        [&](const RewardPassData::Level& level) {
                            const RewardPassData::LevelReward* reward = row.GetReward(level.id);
                            return reward ? Goods::ListOf(player, reward->Reward()) : Data::KitItemsListId();
                        });
}

void GiveLeft(ServedPlayer& player, const Lists& lists) {
    std::vector<Meta::KitReward> rewards;
    for (const Data::KitItemsListId list : lists)
        std::ranges::move(Goods::Draw(player, list), std::back_inserter(rewards));
    Goods::GiveLeft(player, std::move(rewards));
}

// What is left of a currency turns into another one.
void Convert(std::vector<Meta::KitReward>& rewards, std::int64_t& balance, Meta::Currency into, double rate,
             int limit) {
    const auto worth = static_cast<std::int64_t>(static_cast<double>(std::exchange(balance, 0)) * rate);
    if (worth > 0)
        rewards.push_back(Goods::Money(into, limit > 0 ? std::min<std::int64_t>(worth, limit) : worth));
}

// --- Events

std::vector<Meta::KitReward> EndQuests(ServedPlayer& player, const std::vector<Data::QuestsPoolId>& pools) {
    std::vector<Meta::KitReward> left;
    for (const Data::QuestsPoolId id : pools)
        if (const QuestsPoolData* pool = QuestsPoolIdExtensions::GetData(id))
            std::ranges::move(Quests::End(player, *pool), std::back_inserter(left));
    return left;
}

void EndQuests(ServedPlayer& player, QuestType type) {
    for (const QuestsPoolData* pool : QuestsPoolsDataCollection::Instance().GetItems())
        if (pool->Type() == type)
            Goods::GiveLeft(player, Quests::End(player, *pool));
}

// With the rewards that he hadn't fetched, and something for its currency if nothing goes on with it.
void EndEvent(ServedPlayer& player, const EventData& event, bool isOver) {
    std::vector<Meta::KitReward> rewards = EndQuests(player, event.QuestsPoolIds());
    const auto& conversion = event.EventCurrencyConversion();
    if (isOver && conversion._value > 0)
        Convert(rewards, player.account.eventCurrency, conversion._type, conversion._value, conversion._rewardLimit);
    Goods::Mail(player, Meta::InboxMessage::Type::EventEnd, std::move(rewards));
    if (dynamic_cast<const GameplayEventDanceFloorData*>(EventData::FindGameplayEvent(event.EventId())))
        player.account.gameplayEventData.clear();
}

void RefreshEvents(ServedPlayer& player) {
    Meta::Account& account = player.account;
    const ScheduleConfig::Entries running = Calendar::Running<EventData>();
    const auto isOn = [&](Data::EventId id) {
        return std::ranges::any_of(running, [id](const auto* entry) { return entry->SchedulableId() == id.Value(); });
    };
    std::vector<Meta::Account::Event> ended;
    for (const Meta::Account::Event& event : account.events)
        if (!isOn(event.id))
            ended.push_back(event);
    std::erase_if(account.events, [&](const Meta::Account::Event& event) { return !isOn(event.id); });
    for (const Meta::Account::Event& event : ended)
        if (const EventData* data = EventIdExtensions::GetData(event.id))
            EndEvent(player, *data, running.empty());
    for (const auto* entry : running) {
        const auto& data = static_cast<const EventData&>(*entry->schedulable);
        if (Calendar::HasBegunAnew(player.progress.runs, *entry)) {
            EndEvent(player, data, false);
            std::erase_if(account.events, [&](const auto& event) { return event.id == data.EventId(); });
        }
        Goods::Of(account.events, data.EventId()).day = static_cast<std::uint16_t>(Calendar::DayOf(*entry));
    }
}

// --- Passes

// As if he had never bought it.
void SellAnew(ServedPlayer& player, Data::PPID product) {
    if (auto* bought = Goods::Find(player.account.productPlacements, product))
        bought->purchasesCount = 0;
}

void RefreshPasses(ServedPlayer& player) {
    Meta::Account& account = player.account;
    Lists left;
    const Current<BattlePass> battlePass(player);
    account.battlePassIsActive = battlePass.record != nullptr;
    if (battlePass.record && (battlePass.hasBegunAnew || account.battlePass.id != battlePass.record->BattlePassId())) {
        CollectPass(player, left, BattlePassIdExtensions::GetData(account.battlePass.id), account.battlePass);
        account.battlePass = {.id = battlePass.record->BattlePassId()};
    }
    const Current<ClanPass> clanPass(player);
    account.clanPassIsActive = clanPass.record != nullptr;
    if (clanPass.record && (clanPass.hasBegunAnew || account.clanPass.id != clanPass.record->ClanPassId())) {
        EndQuests(player, QuestType::ClanPass); // their points still count for the old one
        CollectPass(player, left, ClanPassIdExtensions::GetData(account.clanPass.id), account.clanPass);
        account.clanPass = {.id = clanPass.record->ClanPassId()};
    }
    for (const auto* entry : Calendar::Running<RewardPassData>()) {
        const auto& data = static_cast<const RewardPassData&>(*entry->schedulable);
        const Data::RewardPassDataId id = data.RewardPassDataId();
        if (Calendar::HasBegunAnew(player.progress.runs, *entry)) {
            CollectRewardPass(player, left, data, Goods::Of(account.rewardPasses, id));
            Goods::Of(account.rewardPasses, id) = {.id = id};
            for (const RewardPassData::RowBuyOffer& offer : data.rowBuyOffers)
                for (const RewardPassKit* kit : offer.kits)
                    SellAnew(player, kit->ProductPlacementId());
        }
        Meta::Account::RewardPass& pass = Goods::Of(account.rewardPasses, id);
        for (const RewardPassData::Row& row : data.rows)
            if (row.free && !std::ranges::any_of(pass.rows, [&](const auto& own) { return own.rowId == row.id; }))
                pass.rows.push_back({.rowId = static_cast<std::uint8_t>(row.id)});
    }
    GiveLeft(player, left);
}

// --- The shop

void RefreshVipShop(ServedPlayer& player) {
    const Current<VipShopData> shop(player);
    if (!shop.record)
        return;
    Meta::Account::VipShop& owned = Goods::Of(player.account.vipShops, shop.record->VipShopId());
    if (!shop.hasBegunAnew)
        return;
    const auto& conversion =
        Goods::Field<VipShopData::CurrencyConversion>(*shop.record, "_earningRewardCurrencyFromRemainedVipCurrency");
    std::vector<Meta::KitReward> rewards;
    Convert(rewards, owned.vipCurrency, conversion.Type(), conversion.Value(), conversion.RewardLimit());
    owned = {.id = owned.id};
    Goods::Mail(player, Meta::InboxMessage::Type::VipShopEnd, std::move(rewards));
}

// With each run he can buy there as often as at first, and what he collects counts anew.
void RefreshEventShop(ServedPlayer& player) {
    const Current<EventShopData> shop(player);
    if (!shop.hasBegunAnew)
        return;
    player.account.totalEventCurrency = 0;
    for (const Data::PPID product : shop.record->productPlacementIds)
        SellAnew(player, product);
}

void RefreshGachaKits(ServedPlayer& player) {
    Meta::Account& account = player.account;
    for (const auto* entry : Calendar::Running<GachaKitData>()) {
        const auto& kit = static_cast<const GachaKitData&>(*entry->schedulable);
        const auto id = static_cast<std::uint16_t>(kit.id);
        if (Calendar::HasBegunAnew(player.progress.runs, *entry))
            std::erase_if(account.gachaKits, [id](const auto& owned) { return owned.id == id; });
        if (!Goods::Find(account.gachaKits, id))
            account.gachaKits.push_back({.id = id,
                                         .freeKeys = static_cast<std::uint8_t>(
                                             kit.freePrice.type == Meta::Currency::None ? 0 : kit.limitFreePurchases)});
    }
}

// --- Personal offers

// By what he has paid so far.
int BuyerGroupOf(const Meta::Account& account) {
    const BuyerClassificationConfig::BuyerGroupInfo* found = nullptr;
    for (const auto& group : BuyerClassificationConfig::Instance().buyerGroups)
        if (static_cast<int>(account.moneySpent) >= group.moneySpent &&
            (!found || group.moneySpent > found->moneySpent))
            found = &group;
    return found ? found->id : 0;
}

bool IsMeantFor(ServedPlayer& player, const Offer& offer) {
    const Meta::Account& account = player.account;
    const auto isIn = [](std::int64_t value, std::int64_t least, std::int64_t most) {
        return least <= value && value <= most;
    };
    const auto now = static_cast<std::int64_t>(player.server.Now());
    return offer.enabled && !offer.bindings.empty() && offer.triggers.empty() &&
           offer.conditions.empty() && // which only another server knows to judge
           isIn(Goods::LevelOf(account), offer.minPlayerLevel, offer.maxPlayerLevel) &&
           isIn(now - account.registrationTime, offer.minInstallTime, offer.maxInstallTime) &&
           (offer.buyerGroupIds.empty() || Contains(offer.buyerGroupIds, BuyerGroupOf(account))) &&
           (!offer.isEventCurrencyLimited ||
            isIn(account.eventCurrency, offer.minEventCurrency, offer.maxEventCurrency)) &&
           (!offer.isTimeLimited || isIn(now, offer.limitStartTimestamp, offer.limitEndTimestamp));
}

void MakeOffers(ServedPlayer& player) {
    std::vector<Meta::Account::Offer>& offers = player.account.offers;
    std::erase_if(offers, [](const Meta::Account::Offer& offer) { return offer.timeout == 0; });
    const double now = player.server.Now();
    for (const Offer* offer : OfferCollection::Instance().GetItems<Offer>()) {
        double& notBefore = Goods::Of(player.progress.offers, offer->id).notBefore;
        if (now < notBefore || !IsMeantFor(player, *offer) ||
            std::ranges::count(offers, Data::OfferId(offer->id), &Meta::Account::Offer::offerId) > 0)
            continue;
        const double lasts = offer->isTimeLimited ? offer->limitEndTimestamp - now : offer->lifetime;
        notBefore = now + std::max<double>(lasts, offer->cooldown);
        offers.push_back({.offerId = Data::OfferId(offer->id),
                          .modifierBindingIndex = static_cast<std::uint8_t>(
                              player.server.random.Range(0, static_cast<int>(offer->bindings.size()))),
                          .timeout = static_cast<std::uint32_t>(std::max(0.0, lasts))});
    }
}

// One a day of each that is sometimes free.
void GiveFreeGoods(ServedPlayer& player) {
    const auto now = static_cast<std::uint32_t>(player.server.Now());
    for (const GoodsSetData* data : ProductPlacementCollection::Instance().GetItems<GoodsSetData>())
        for (const GoodsSetData::Goods& goods : data->GetGoods()) {
            if (!goods.availableForFree)
                continue;
            Meta::Account::FreeGoods& free =
                Goods::Of(Goods::Of(player.account.goodsSets, data->ProductPlacementId()).freeGoods,
                          static_cast<std::uint32_t>(goods.id));
            if (free.nextUpdateTimestamp <= now) {
                free.amount = 1;
                free.nextUpdateTimestamp = now + static_cast<std::uint32_t>(ServerTime::SecondsOfDay);
            }
        }
}

// A full one can be bought until its time is over; any other one stays until it is full.
void RefreshPiggyBank(ServedPlayer& player) {
    auto& owned = player.account.activePiggyBank;
    const auto now = static_cast<std::uint32_t>(player.server.Now());
    const PiggyBankData* bank = nullptr;
    for (const PiggyBankData* data : ProductPlacementCollection::Instance().GetItems<PiggyBankData>())
        if (data->EnabledForMeta() &&
            static_cast<int>(player.account.rating) >= Goods::Field<int>(*data, "_minRating") &&
            (!bank || (owned && owned->id.Value() == data->id)))
            bank = data;
    if (!bank) {
        owned.reset();
        return;
    }
    if (!owned || owned->id.Value() != bank->id)
        owned = Meta::Account::PiggyBank{.id = Data::PiggyBankId(bank->id)};
    if (owned->timestamp > now)
        return;
    if (owned->progress >= bank->Capacity())
        owned->progress = 0;
    owned->timestamp = now + static_cast<std::uint32_t>(Goods::Field<int>(*bank, "_cooldown"));
}

// --- For everybody

std::vector<Meta::KitReward> RewardsOf(const SeasonConfig::SeasonReward& season) {
    std::vector<Meta::KitReward> rewards;
    const auto add = [&](bool isMeant, Meta::KitRewardType type, auto Meta::KitReward::* field, auto id) {
        if (!isMeant)
            return;
        Meta::KitReward& reward = rewards.emplace_back();
        reward.type = type;
        reward.*field = id;
    };
    using enum Meta::KitRewardType;
    add(season.IsAvatar(), Avatar, &Meta::KitReward::avatarId, season.avatarId);
    add(season.IsOperatorEmotion(), Emotion, &Meta::KitReward::emotionId, season.emotionId);
    add(season.IsOperatorSkin(), HeroSkin, &Meta::KitReward::heroSkinId, season.operatorSkinId);
    add(season.IsWeaponSkin(), WeaponSkin, &Meta::KitReward::weaponSkinId, season.weaponSkinId);
    add(season.IsHat(), Hat, &Meta::KitReward::hatId, season.hatId);
    return rewards;
}

void PaySeason(AccountServer& server, const SeasonConfig& season) {
    if (server.calendar.paidSeason >= season.currentSeasonNumber)
        return;
    server.calendar.paidSeason = season.currentSeasonNumber;
    for (ServedPlayer& player : server.Players()) {
        std::vector<Meta::KitReward> rewards;
        for (const SeasonConfig::SeasonReward& reward : season.endOfSeasonRewards)
            if (static_cast<int>(player.account.rating) >= reward.requiredRating)
                std::ranges::move(RewardsOf(reward), std::back_inserter(rewards));
        if (!player.isInhabitant)
            Goods::Mail(player, Meta::InboxMessage::Type::CompetitionFinished, std::move(rewards));
    }
}

void EndSeason(AccountServer& server) {
    SeasonConfig& season = SeasonConfig::Instance();
    while (!season.IsSeasonActive()) {
        PaySeason(server, season);
        if (!season.BeginNextSeason())
            return;
    }
}

// Each run of a competition has its own end.
void EndCompetitions(AccountServer& server) {
    const ScheduleConfig::Entries running = Calendar::Running<AbstractCompetitionData>();
    ServedRuns& known = server.calendar.competitions;
    for (const Meta::Account::ScheduleEntry& run : ServedRuns(known)) {
        const Schedule::Entry* entry = ScheduleConfig::Instance().GetEntryById(static_cast<std::int32_t>(run.entryId));
        if (Contains(running, entry) && static_cast<std::uint32_t>(entry->StartTimestamp()) == run.startTimestamp)
            continue;
        std::erase_if(known, [&](const auto& other) { return other.entryId == run.entryId; });
        const Data::CompetitionDataId competition(entry && entry->schedulable ? entry->SchedulableId() : 0);
        if (Game::CompetitionDataIdExtensions::GetData(competition)) // a newer configuration may lack it
            server.FinishCompetition(competition);
    }
    for (const Schedule::Entry* entry : running)
        Calendar::HasBegunAnew(known, *entry);
}

} // namespace

int Calendar::DayOf(const Schedule::Entry& entry) {
    return (ServerTime::UtcNowTimestamp() - entry.StartTimestamp()) / ServerTime::SecondsOfDay + 1;
}

bool Calendar::HasBegunAnew(ServedRuns& runs, const Schedule::Entry& entry) {
    const auto id = static_cast<std::uint32_t>(entry.id);
    const auto start = static_cast<std::uint32_t>(entry.StartTimestamp());
    const auto known = std::ranges::find(runs, id, &Meta::Account::ScheduleEntry::entryId);
    if (known != runs.end())
        return std::exchange(known->startTimestamp, start) != start;
    runs.push_back({id, start});
    return false;
}

void Calendar::Update(AccountServer& server) {
    EndCompetitions(server);
    for (const Schedule::Entry* season : Running<ZombieModeData>())
        if (HasBegunAnew(server.calendar.zombieSeasons, *season)) // with an empty table
            for (ServedPlayer& player : server.Players())
                player.bestZombieResult.reset();
    EndSeason(server);
    for (const auto& clan : server.Clans())
        clan->EndSale();
    for (ServedPlayer& player : server.Players())
        if (player.IsOnline())
            Progress::BeginDay(player);
}

namespace {

// Each note once. Some are only for those whom they name.
void SendNotes(ServedPlayer& player) {
    const std::vector<Meta::InboxMessage>& known = player.Inbox(Meta::InboxType::Note);
    const std::string ownLine = "\n" + player.account.playerId + "\n";
    for (const InboxConfig::Note& note : InboxConfig::Instance().notes)
        if (note.startTimestamp <= player.server.Now() && player.server.Now() <= note.endTimestamp &&
            (!note.byPlayerId || ("\n" + note.playerIds + "\n").find(ownLine) != std::string::npos) &&
            std::ranges::count(known, note.messageId, &Meta::InboxMessage::id) == 0)
            player.server.SendMail(player, Meta::InboxType::Note,
                                   {.id = note.messageId, .rewards = Goods::Draw(player, note.rewardListId)});
}

// Whose shards the daily rewards bring, so that he can look forward to them.
void TellDailyHeroes(Meta::Account& account) {
    account.dailyRewardHeroes.clear();
    for (int day = 0; day < PlayerProgressionConfig::Instance().DailyRewardsCount(); ++day)
        if (const Data::HeroId hero = Progress::HeroOfDay(account, day); hero.IsValidValue())
            account.dailyRewardHeroes.push_back({static_cast<std::uint8_t>(day), hero});
}

} // namespace

Data::HeroId Progress::HeroOfDay(Meta::Account& account, int day) {
    const PlayerProgressionConfig::Reward& reward = PlayerProgressionConfig::Instance().GetDailyReward(day);
    if (reward.type != PlayerProgressionConfig::Reward::Type::HeroShardsWithHardCurrency)
        return {};
    for (const auto& planned : reward.heroes)
        if (Goods::NeedsShards(account, planned.heroId))
            return planned.heroId;
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        if (Goods::NeedsShards(account, hero->HeroId()))
            return hero->HeroId();
    return {};
}

void Progress::BeginDay(ServedPlayer& player) {
    if (!Quests::AreOver(player))
        return;
    Refresh(player);
    player.server.Tell(player);
}

void Progress::Refresh(ServedPlayer& player) {
    Meta::Account& account = player.account;
    using ClubPass = Meta::Account::PremiumStatus;
    if (account.premiumStatus == ClubPass::Active && account.subscriptionExpireTime > 0 &&
        account.subscriptionExpireTime <= player.server.Now())
        account.premiumStatus = ClubPass::Expired;
    Goods::GiveWhatIsFree(account);
    RefreshEvents(player);
    RefreshPasses(player);
    if (const Current<BattleRoyaleData> season(player); season.hasBegunAnew)
        Goods::GiveLeft(player, EndQuests(player, season.record->QuestsPoolIds()));
    if (const Current<ZombieModeData> season(player); season.hasBegunAnew)
        EndQuests(player, QuestType::ZombieMode);
    Quests::Renew(player);
    TellDailyHeroes(account);

    RefreshGachaKits(player);
    RefreshVipShop(player);
    RefreshEventShop(player);
    SendNotes(player);
    GiveFreeGoods(player);
    MakeOffers(player);
    RefreshPiggyBank(player);
    const Current<RewardSquareData> square(player);
    if (!square.record)
        account.rewardSquare.reset();
    else if (!account.rewardSquare || square.hasBegunAnew || account.rewardSquare->id != square.record->id)
        account.rewardSquare = Meta::Account::RewardSquare{.id = static_cast<std::uint16_t>(square.record->id)};
    const Current<MarathonData> marathon(player);
    if (!marathon.record)
        account.activeMarathon.reset();
    else if (!account.activeMarathon || marathon.hasBegunAnew ||
             account.activeMarathon->id.Value() != marathon.record->id)
        account.activeMarathon = Meta::Account::Marathon{.id = Data::MarathonId(marathon.record->id)};
    if (const Current<ClanSaleData> sale(player); sale.hasBegunAnew)
        player.saleParticipations = player.saleGifts = 0;
}
