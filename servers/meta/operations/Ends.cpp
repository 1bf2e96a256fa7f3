/*
 * Works out which runs (days, weeks, seasons, scheduled records) are on, and moves a player from
 * those he knew to those of now. FindRunning makes the sorted list, Turn compares it with
 * player.progress.runs, ends what is missing there and begins what is new, and Equip then fills
 * the account for what is on. A row of kinds links a run to the Carry, Leave, Clear and Equip
 * overloads for its record. What an ended run held is packed as text into player.progress.over,
 * from which Begin can return it if the same run comes back.
 */
#include "servers/meta/operations/Ends.h"

#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/ZombieModeData.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "content/look/RewardPassUISettings.h"
#include "engine/json/FieldsJson.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/EventData.h"
#include "progression/MarathonData.h"
#include "progression/SeasonConfig.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/passes/RewardPassData.h"
#include "progression/quests/QuestsPoolData.h"
#include "servers/meta/data/BestZombieResult.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Competitions.h"
#include "servers/meta/operations/Days.h"
#include "servers/meta/operations/Farewell.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Products.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/Quests.h"
#include "servers/meta/operations/Zombies.h"
#include "shop/VipShopData.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/PassProducts.h"
#include "shop/products/RewardSquareData.h"
#include "social/clan/ClanSaleData.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

using namespace Game;
using Engine::Json;
using Meta::ServerTime;

namespace {

using Ends::Farewell, Ends::Run;
using Message = Meta::InboxMessage::Type;

// All that a player has of one run. A Carry() for each kind lists it once: the same lines take it out of his account
// and return it.
class Bundle {
public:
    // Takes out: the values move from the account into _json, and the account is left with
    // defaults.
    explicit Bundle(const Run& run) : run(run) {}
    // Returns: the same calls now read from the parsed text and write into the account.
    Bundle(const Run& run, const std::string& packed) : run(run), _json(Json::Parse(packed)), _isReturned(true) {}

    // Taking out leaves T() behind, so the next run finds a fresh value. Returning a name that was
    // not packed leaves the value as it is, which the Carry() of events and marathons relies on.
    template <class T>
    void One(std::string_view name, T& value) {
        if (!_isReturned)
            Keep(name, Engine::ToJson(std::exchange(value, T())), Engine::ToJson(T()));
        else if (const Json* kept = _json.Find(name))
            Engine::FromJson(*kept, value);
    }
    // Of a list that others share.
    template <class T, class IsOfIt>
    void Some(std::string_view name, std::vector<T>& all, IsOfIt isOfIt) {
        // The own rows are copied before they are erased, and the rows of others stay where they
        // are. Returned rows are appended, so they may stand in another place of the list than
        // before.
        std::vector<T> own;
        if (_isReturned) {
            std::erase_if(all, isOfIt); // what a new run begins with
            Engine::FromJson(_json[name], own);
            std::ranges::move(own, std::back_inserter(all));
            return;
        }
        std::ranges::copy_if(all, std::back_inserter(own), isOfIt);
        std::erase_if(all, isOfIt);
        Keep(name, Engine::ToJson(own), Json::Array());
    }
    // Takes an id in place of a condition. For an id both overloads fit and the constrained one
    // wins; for a lambda the comparison doesn't compile, which leaves the general one.
    template <class T, class Id>
    void Some(std::string_view name, std::vector<T>& all, Id id)
        requires requires(const T& one) { one.id == id; }
    {
        Some(name, all, [id](const T& one) { return one.id == id; });
    }

    bool IsReturned() const { return _isReturned; }
    // Lets a Carry() that returns see what was decided when the bundle was packed, rather than
    // decide again by a schedule that may have changed.
    bool Has(std::string_view name) const { return _json.Find(name); }
    // Nothing where he had nothing.
    std::string Packed() const { return _hasSomething ? _json.ToText() : std::string(); }

    const Run& run;

private:
    // An empty value is written too, so that Has() finds its name and a return restores the
    // emptiness. It just doesn't count as something: a bundle of such values alone is packed as an
    // empty string.
    void Keep(std::string_view name, Json value, const Json& nothing) {
        _hasSomething |= value.ToText() != nothing.ToText();
        _json.Set(std::string(name), std::move(value));
    }

    Json _json = Json::Object();
    bool _isReturned = false, _hasSomething = false;
};

// --- Quests

template <class IsOfIt>
void CarryQuests(Bundle& bundle, Meta::Account& account, IsOfIt isOfPool) {
    // A quest whose pool the configuration no longer has belongs to no run by this test and stays
    // in the account.
    const auto isOfIt = [&](int id) {
        const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(id);
        return pool && isOfPool(*pool);
    };
    bundle.Some("quests", account.quests, [&](const Meta::Account::Quest& quest) { return isOfIt(quest.id); });
    bundle.Some("completed", account.completedQuestIds, isOfIt);
}

// The lambda refers to the vector and doesn't copy it, so it must not outlive it. The callers here
// use it up within the expression that makes it.
auto AreIn(const std::vector<Data::QuestsPoolId>& pools) {
    return [&pools](const QuestsPoolData& pool) {
        return Contains(pools, pool.QuestsPoolId());
    };
}

// Stands in for a record, as days are in no schedule. Of() finds no StaticType here and takes the
// run id instead, and the templates below read the rest from the type.
struct DayOfQuests {
    static constexpr std::uint32_t run = Ends::QuestsOfDay;
    // Those of the clan pass stand among them.
    static bool Has(const QuestsPoolData& pool) {
        return pool.Type() == QuestType::Periodic || pool.Type() == QuestType::ClanPass;
    }
    static constexpr const char* header = "inbox_daily_header";
    static constexpr auto timeout = &Meta::Account::periodicQuestsTimeout;
};
struct WeekOfQuests {
    static constexpr std::uint32_t run = Ends::QuestsOfWeek;
    static bool Has(const QuestsPoolData& pool) { return pool.Type() == QuestType::Weekly; }
    static constexpr const char* header = "inbox_weekly_header";
    static constexpr auto timeout = &Meta::Account::weeklyQuestsTimeout;
};
// Keeps the three templates below from matching real records, and makes them win over the general
// Leave and Equip further down.
template <class T>
concept TimeOfQuests = std::is_same_v<T, DayOfQuests> || std::is_same_v<T, WeekOfQuests>;

template <TimeOfQuests Time>
void Carry(ServedPlayer& player, const Time&, Bundle& bundle) {
    CarryQuests(bundle, player.account, &Time::Has);
}
template <TimeOfQuests Time>
void Leave(ServedPlayer& player, const Time&, Farewell& farewell) {
    farewell.Give(Quests::TakeLeft(player, &Time::Has), Time::header);
}
template <TimeOfQuests Time>
void Equip(ServedPlayer& player, const Time&, const Run& run) {
    // Counted anew at each Equip from the end of the run, so Carry has no need to pack it.
    player.account.*Time::timeout = static_cast<std::uint32_t>(ServerTime::GetRemainingSeconds(run.endsAt));
}

void Carry(ServedPlayer& player, const BattleRoyaleData& season, Bundle& bundle) {
    CarryQuests(bundle, player.account, AreIn(season.QuestsPoolIds()));
}
void Leave(ServedPlayer& player, const BattleRoyaleData& season, Farewell& farewell) {
    farewell.Give(Quests::TakeLeft(player, AreIn(season.QuestsPoolIds())), "quests_tab_battle_royale");
}

// Its table and quests stay until the next season.
void Carry(ServedPlayer& player, const ZombieModeData&, Bundle& bundle) {
    // The result is held by a pointer that may be null, so it travels as a list of none or one.
    // After One() the list says what the account should hold: nothing when taken out, the kept
    // result when returned.
    CarryQuests(bundle, player.account, [](const auto& pool) { return pool.Type() == QuestType::ZombieMode; });
    using Result = Meta::GetZombieModeLeaderboardRequest::ZombieModeResult;
    std::vector<Result> best;
    if (player.bestZombieResult)
        best.push_back(*player.bestZombieResult);
    bundle.One("best", best);
    player.bestZombieResult = best.empty() ? nullptr : std::make_shared<BestZombieResult>(BestZombieResult{best[0]});
}
void Leave(ServedPlayer& player, const ZombieModeData&, Farewell& farewell) {
    Dues left = Quests::TakeLeft(player, [](const auto& pool) { return pool.Type() == QuestType::ZombieMode; });
    // The mark is set together with the gift, so the state packed after leaving already counts the
    // frame as claimed.
    if (Zombies::IsFrameDue(player)) {
        player.bestZombieResult->isRewardClaimed = true;
        left.emplace_back(Zombies::Frame());
    }
    farewell.Give(left, "inbox_zombies_header");
}

// --- Money that becomes something else

void Convert(Dues& dues, std::int64_t& balance, Meta::Currency into, double rate, int limit) {
    // The balance goes to 0 whatever comes of it, so fractions and what exceeds the limit are
    // lost. A balance of 101 at a rate of 0.5 is worth 50, and with a limit of 40 it brings 40. A
    // limit of 0 or less means none.
    const auto worth = static_cast<std::int64_t>(static_cast<double>(std::exchange(balance, 0)) * rate);
    if (worth > 0)
        dues.emplace_back(Goods::Money(into, limit > 0 ? std::min<std::int64_t>(worth, limit) : worth));
}

// --- Events

bool IsLast(const EventData& event) {
    // The currency is shared by events, so it may be converted only when no other one is running
    // that could still use it.
    return event.EventCurrencyConversion()._value > 0 && Calendar::Running<EventData>().empty();
}

void Carry(ServedPlayer& player, const EventData& event, Bundle& bundle) {
    Meta::Account& account = player.account;
    // Quests and the event's row go by its ids, but gameplayEventData has no such key here and is
    // taken whole, just for an event with a dance floor.
    CarryQuests(bundle, account, AreIn(event.QuestsPoolIds()));
    bundle.Some("event", account.events, event.EventId());
    if (dynamic_cast<const GameplayEventDanceFloorData*>(EventData::FindGameplayEvent(event.EventId())))
        bundle.One("dances", account.gameplayEventData);
    // Its currency goes on with the next event. Without one it is over, too.
    const std::int64_t since = bundle.IsReturned() ? std::exchange(account.eventCurrency, 0) : 0;
    // On return, what he has collected since is set aside, the kept balance is put back and both
    // are added: 30 kept and 5 since make 35. If no currency was packed, One() finds no name and
    // the 5 remain. When taking out, the amount set aside is 0.
    if (bundle.IsReturned() || IsLast(event))
        bundle.One("currency", account.eventCurrency);
    account.eventCurrency += since;
}
// Gathers the quests left, the bonus and the dances not yet claimed into one message. The balance
// is converted just when the last event ends; otherwise it stays in the account for the one that
// goes on.
void Leave(ServedPlayer& player, const EventData& event, Farewell& farewell) {
    Meta::Account& account = player.account;
    Dues left = Quests::TakeLeft(player, AreIn(event.QuestsPoolIds()));
    if (const std::int64_t bonus = Progress::TakeBonus(player, event); bonus > 0)
        left.emplace_back(Goods::Money(Meta::Currency::Event, bonus));
    if (const auto* dances =
            dynamic_cast<const GameplayEventDanceFloorData*>(EventData::FindGameplayEvent(event.EventId())))
        for (Meta::Account::GameplayEventData& row : account.gameplayEventData)
            if (const auto* combo = dances->GetCombo(row.comboId); combo && Progress::IsDanced(row, *combo)) {
                // Marked as it is given, so that a second pass over the rows wouldn't pay the same
                // combo again.
                row.rewardIsClaimed = true;
                left.emplace_back(Goods::Money(Meta::Currency::Event, combo->reward));
            }
    const auto& conversion = event.EventCurrencyConversion();
    if (IsLast(event))
        Convert(left, account.eventCurrency, conversion._type, conversion._value, conversion._rewardLimit);
    farewell.Mail(Message::EventEnd, left, event.EventName());
}
// Days count from 1 and change at the hour at which the event started, not at midnight: 25 hours
// after the start it is day 2.
void Equip(ServedPlayer& player, const EventData& event, const Run& run) {
    Goods::Of(player.account.events, event.EventId()).day =
        static_cast<std::uint16_t>((ServerTime::UtcNowTimestamp() - run.startsAt) / ServerTime::SecondsOfDay + 1);
}

// --- Competitions

void Carry(ServedPlayer& player, const AbstractCompetitionData& competition, Bundle& bundle) {
    bundle.One("competition", player.competitions[competition.id]);
}
void Leave(ServedPlayer& player, const AbstractCompetitionData& competition, Farewell& farewell) {
    Competitions::Pay(player, competition, farewell);
}

// Neither field is kept by sale, which works because kinds lists ClanSaleData as one that a player
// has alone.
void Carry(ServedPlayer& player, const ClanSaleData&, Bundle& bundle) {
    bundle.One("participations", player.saleParticipations);
    bundle.One("gifts", player.saleGifts);
}

// --- Passes

// The levels that he had reached and not claimed.
template <class Levels, class Ids, class RewardOf>
void Collect(Dues& left, const Levels& levels, std::int64_t progress, Ids& claimed, RewardOf rewardOf) {
    // Levels give the points from one to the next, so they are summed up. With steps of 10, 20 and
    // 30 the thresholds are 10, 30 and 60, and a progress of 35 brings the first two. What is
    // given is noted as claimed, so a second call with the same list brings nothing twice.
    int needed = 0;
    for (const auto& level : levels) {
        needed += level.requiredProgressDelta;
        if (const Due due = rewardOf(level);
            progress >= needed && due.list.IsValidValue() && !Contains(claimed, level.id)) {
            left.push_back(due);
            claimed.push_back(static_cast<Ids::value_type>(level.id));
        }
    }
}

// The basic rewards are for everybody, the elite ones just for a pass that is elite. Each has its
// own list of claimed levels; a caller may hand over lists that it also uses for other levels.
template <class Pass>
Dues CollectPass(const auto& levels, std::int64_t progress, Pass& pass, auto& claimed, auto& claimedElite) {
    Dues left;
    Collect(left, levels, progress, claimed, [](const auto& level) { return Due(level.basicReward); });
    if (pass.isElite)
        Collect(left, levels, progress, claimedElite, [](const auto& level) { return Due(level.eliteReward); });
    return left;
}

// What he has paid for stays his while its run goes on, also where newer configuration has another record for that. A
// run whose record is gone before it ends leaves something behind, which is none of the next one's.
void Clear(ServedPlayer& player, const ClanPass& data) {
    // Equip only sets the id, so without this the old progress, claimed levels and elite state
    // would count for the next pass. A record with the same id is left alone.
    if (player.account.clanPass.id != data.ClanPassId())
        player.account.clanPass = {};
}
void Clear(ServedPlayer& player, const BattlePass& data) {
    if (player.account.battlePass.id != data.BattlePassId())
        player.account.battlePass = {};
}
void Clear(ServedPlayer& player, const RewardSquareData& data) {
    if (auto& square = player.account.rewardSquare; square && square->id != data.id)
        square.reset();
}

// A new run begins with its own, and only one that goes on takes over what had another id.
void Clear(ServedPlayer& player, const RewardPassData& data) {
    Goods::Of(player.account.rewardPasses, data.RewardPassDataId());
}
void Clear(ServedPlayer& player, const VipShopData& data) {
    Goods::Of(player.account.vipShops, data.VipShopId());
}
// Equip gives an existing marathon the new id and keeps its count of claimed rewards, so one of
// another id has to go first.
void Clear(ServedPlayer& player, const MarathonData& data) {
    if (auto& marathon = player.account.activeMarathon; marathon && marathon->id.Value() != data.id)
        marathon.reset();
}
// What goes on may have another id since, and its former record is gone.
template <class Extensions, class T, class Id>
T& GoingOn(std::vector<T>& all, Id id) {
    // If configuration replaces record 7 by 9 while the run goes on, the row with id 7 has no data
    // any more and becomes 9, with its progress. A row that already has the id asked for stops
    // this. Begin calls Clear before Equip runs, so a new run has its own row by then and takes
    // over no orphan.
    if (!Goods::Find(all, id))
        if (const auto former = std::ranges::find_if_not(all, &Extensions::GetData, &T::id); former != all.end())
            former->id = id;
    return Goods::Of(all, id);
}

// The whole pass travels as one value, progress and claimed levels together, so that they can't
// disagree after a return.
void Carry(ServedPlayer& player, const ClanPass&, Bundle& bundle) {
    bundle.One("pass", player.account.clanPass);
}
// Its extra levels come round after round.
void Leave(ServedPlayer& player, const ClanPass& data, Farewell& farewell) {
    // With 100 points for the levels, 50 for a round and a progress of 220, the loop sees 120, 70
    // and 20. The first two are full rounds, which are collected and closed; the last brings what
    // 20 points reach and ends the loop.
    Meta::Account::ClanPass& pass = player.account.clanPass;
    const std::int64_t round = Progress::PointsForAll(data.extraLevelCycle);
    Dues left = CollectPass(data.levels, pass.progress, pass, pass.claimedLevelIds, pass.claimedEliteLevelIds);
    for (std::int64_t more = pass.progress - Progress::PointsForAll(data.levels); more > 0; more -= round) {
        std::ranges::move(
            CollectPass(data.extraLevelCycle, more, pass, pass.claimedExtraLevelIds, pass.claimedEliteExtraLevelIds),
            std::back_inserter(left));
        // A cycle that needs no points would keep the loop going for ever, and a round that isn't
        // full must stay open. The remaining points are counted in a local value, so the loop
        // doesn't depend on what CloseRound does to the pass.
        if (round <= 0 || more < round)
            break;
        Progress::CloseRound(pass, data);
    }
    farewell.Give(left, "clan_pass");
}
// Ends::Equip has put the flag to false before, so it stays true only while a clan pass runs.
void Equip(ServedPlayer& player, const ClanPass& data, const Run&) {
    player.account.clanPassIsActive = true;
    player.account.clanPass.id = data.ClanPassId();
    Progress::CloseFetchedRound(player.account.clanPass, data);
}

void Carry(ServedPlayer& player, const BattlePass&, Bundle& bundle) {
    bundle.One("pass", player.account.battlePass);
}
void Leave(ServedPlayer& player, const BattlePass& data, Farewell& farewell) {
    Meta::Account::BattlePass& pass = player.account.battlePass;
    // Unlike those of the clan pass, the extra levels come once. They are noted in the same lists
    // as the others, so an id that occurs in both would be taken for claimed. Below the last
    // normal level the difference is negative and reaches no threshold above 0.
    Dues left = CollectPass(data.levels, pass.progress, pass, pass.claimedLevelIds, pass.claimedEliteLevelIds);
    std::ranges::move(CollectPass(data.extraLevelCycle, pass.progress - Progress::PointsForAll(data.levels), pass,
                                  pass.claimedLevelIds, pass.claimedEliteLevelIds),
                      std::back_inserter(left));
    farewell.Give(left, "battle_pass_button");
}
void Equip(ServedPlayer& player, const BattlePass& data, const Run&) {
    player.account.battlePassIsActive = true;
    player.account.battlePass.id = data.BattlePassId();
}

void Carry(ServedPlayer& player, const RewardPassData& data, Bundle& bundle) {
    // Product placements are shared by many offers, so just those of the kits that buy rows of
    // this pass go along. With them gone, the next run can sell its rows anew.
    bundle.Some("pass", player.account.rewardPasses, data.RewardPassDataId());
    bundle.Some("bought", player.account.productPlacements, [&](const auto& bought) {
        return std::ranges::any_of(data.rowBuyOffers, [&](const RewardPassData::RowBuyOffer& offer) {
            return std::ranges::any_of(
                offer.kits, [&](const RewardPassKit* kit) { return kit->ProductPlacementId() == bought.id; });
        });
    });
}
void Leave(ServedPlayer& player, const RewardPassData& data, Farewell& farewell) {
    // The progress is one for the pass, but each row he owns has its own claimed levels. Rows he
    // hasn't got bring nothing, however far he came.
    Dues left;
    if (Meta::Account::RewardPass* pass = Goods::Find(player.account.rewardPasses, data.RewardPassDataId()))
        for (const RewardPassData::Row& row : data.rows)
            for (Meta::Account::RewardPassRow& own : pass->rows)
                if (own.rowId == row.id)
                    Collect(left, data.levels, pass->progress, own.claimedLevelIds,
                            [&](const RewardPassData::Level& level) {
                                // A row needn't have a reward at each level. The empty Due is left
                                // to the check of the list in Collect.
                                const RewardPassData::LevelReward* reward = row.GetReward(level.id);
                                return reward ? Due(reward->Reward()) : Due();
                            });
    farewell.Give(left, data.Look().NameLocalizationKey());
}
void Equip(ServedPlayer& player, const RewardPassData& data, const Run&) {
    Meta::Account::RewardPass& pass =
        GoingOn<RewardPassDataIdExtensions>(player.account.rewardPasses, data.RewardPassDataId());
    // Free rows are added if they are missing, so repeated calls add none twice and a row that
    // configuration brings later still reaches him. Rows that cost something aren't added here.
    for (const RewardPassData::Row& row : data.rows)
        if (row.free && std::ranges::count(pass.rows, row.id, &Meta::Account::RewardPassRow::rowId) == 0)
            pass.rows.push_back({.rowId = static_cast<std::uint8_t>(row.id)});
}

// --- The shop

// By an event that is still on and had begun before this run of the shop was over. He may have been away since; a run
// that lies ahead was only there by a wrong clock.
bool IsCollectedForLonger(const Run& run) {
    // An ended run knows its start but not its end, so it is taken to have lasted as long as the
    // shop that is on now. With a start on day 0 and a current shop from day 30 to 37, it ended on
    // day 7; an event begun on day 5 that still runs and has its own currency look makes the count
    // go on.
    const Schedule::Entry* next = ScheduleConfig::Instance().GetCurrentEntry<EventShopData>();
    return next && next->StartTimestamp() > std::int64_t{run.start} &&
           std::ranges::any_of(Calendar::Running<EventData>(), [&](const Schedule::Entry* event) {
               const auto end = std::int64_t{run.start} + next->EndTimestamp() - next->StartTimestamp();
               return event->StartTimestamp() < end &&
                      static_cast<const EventData*>(event->schedulable)->CustomCurrencyVisuals();
           });
}

// With each run he can buy there as often as at first, and what he collects counts anew, unless an event counts it for
// longer. Then it doesn't bring the same gift again.
void Carry(ServedPlayer& player, const EventShopData& shop, Bundle& bundle) {
    // On return the packed bundle decides, since the events that run may be others by now. Were it
    // decided anew, the rows removed and the rows returned might not match.
    const bool isCountedAnew = bundle.IsReturned() ? bundle.Has("collected") : !IsCollectedForLonger(bundle.run);
    // While the count goes on, the sale passes stay marked as bought, or the same total would
    // bring their gift once more. The other products are freed in either case.
    bundle.Some("bought", player.account.productPlacements, [&](const auto& bought) {
        return Contains(shop.productPlacementIds, bought.id) &&
               (isCountedAnew || !ProductPlacementCollection::Instance().GetItem<SalePass>(bought.id.Value()));
    });
    if (isCountedAnew)
        bundle.One("collected", player.account.totalEventCurrency);
}
void Leave(ServedPlayer& player, const EventShopData& shop, Farewell& farewell) {
    Dues left;
    // An id without a product gives a null pointer, both casts stay null and it is passed over.
    for (const Data::PPID id : shop.productPlacementIds) {
        const Data::AbstractData* product = ProductPlacementCollection::Instance().GetItem(id.Value());
        if (const auto* pass = dynamic_cast<const SalePass*>(product); pass && Goods::TakeOnce(player, *pass))
            left.emplace_back(pass->Gift());
        if (const auto* bonus = dynamic_cast<const BonusProduct*>(product); bonus && Goods::TakeOnce(player, *bonus))
            left.emplace_back(bonus->ItemsList());
    }
    farewell.Give(left, Goods::Field<std::string, "_shopNameLocalizationKey">(shop));
}

void Carry(ServedPlayer& player, const VipShopData& shop, Bundle& bundle) {
    bundle.Some("shop", player.account.vipShops, shop.VipShopId());
}
void Leave(ServedPlayer& player, const VipShopData& shop, Farewell& farewell) {
    // Without a row of his own there is nothing to convert, and no message is sent.
    Meta::Account::VipShop* own = Goods::Find(player.account.vipShops, shop.VipShopId());
    if (!own)
        return;
    // Spending is turned into VIP currency first, so that the conversion below covers both. The
    // division drops the rest: 250 spent at a rate of 100 add 2, and the other 50 are gone. The
    // check also keeps a rate of 0 from dividing.
    if (const auto rate = static_cast<std::int64_t>(shop.SpendingCurrencyToVipConversion().Value()); rate > 0)
        own->vipCurrency += std::exchange(own->spendingCurrency, 0) / rate;
    const auto& conversion =
        Goods::Field<VipShopData::CurrencyConversion, "_earningRewardCurrencyFromRemainedVipCurrency">(shop);
    Dues left;
    Convert(left, own->vipCurrency, conversion.Type(), conversion.Value(), conversion.RewardLimit());
    farewell.Mail(Message::VipShopEnd, left);
}
void Equip(ServedPlayer& player, const VipShopData& shop, const Run&) {
    GoingOn<VipShopIdExtensions>(player.account.vipShops, shop.VipShopId());
}

void Carry(ServedPlayer& player, const GachaKitData& kit, Bundle& bundle) {
    bundle.Some("kit", player.account.gachaKits, kit.id);
}
// Free keys are given only with a new row, so calling this again during the run doesn't refill
// them. Carry takes the row away at the end, which is why the next run starts with its full
// number.
void Equip(ServedPlayer& player, const GachaKitData& kit, const Run&) {
    const auto id = static_cast<std::uint16_t>(kit.id);
    if (!Goods::Find(player.account.gachaKits, id))
        player.account.gachaKits.push_back(
            {.id = id,
             .freeKeys =
                 static_cast<std::uint8_t>(kit.freePrice.type == Meta::Currency::None ? 0 : kit.limitFreePurchases)});
}

void Carry(ServedPlayer& player, const RewardSquareData&, Bundle& bundle) {
    bundle.One("square", player.account.rewardSquare);
}
// Whole rows and columns open a cell that costs nothing.
void Leave(ServedPlayer& player, const RewardSquareData& data, Farewell& farewell) {
    auto& square = player.account.rewardSquare;
    Dues left;
    // An opened cell may be what another one waits for, even one that stands earlier, so the cells
    // are gone through until a pass opens none. If a free cell 9 needs a free cell 3 that comes
    // later in the list, the first pass opens 3, the second 9, and the third ends the loop. The
    // initial 1 just lets it start.
    for (std::size_t before = 1; square && before != 0;) {
        before = left.size();
        for (const RewardSquareData::RewardSquareCell& cell : data.RewardCells()) {
            const auto id = static_cast<std::uint16_t>(cell.Id());
            const auto* chosen = Goods::Find(square->overrideCells, id);
            const Game::Reward* reward = cell.GetReward(chosen ? chosen->rewardId : -1);
            // Opened cells are noted as purchased, which both fulfils the needs of others and
            // keeps them from being opened twice, so the loop comes to an end.
            if (reward && cell.ActualPrice().Value() == 0 && !Contains(square->purchasedCellIds, id) &&
                std::ranges::all_of(cell.dependencyIds,
                                    [&](int needed) { return Contains(square->purchasedCellIds, needed); })) {
                square->purchasedCellIds.push_back(id);
                left.emplace_back(*reward);
            }
        }
        before = left.size() - before;
    }
    if (!left.empty())
        Goods::LookBehindSquare(player.account); // which ends after it
    farewell.Give(left, "shop_cargo_plan_name");
}
void Equip(ServedPlayer& player, const RewardSquareData& data, const Run&) {
    auto& square = player.account.rewardSquare;
    if (!square)
        square = Meta::Account::RewardSquare();
    // Set for an existing square, too: one that is still here after Clear goes on under the
    // current id.
    square->id = static_cast<std::uint16_t>(data.id);
}

// Whoever hasn't reached its last day goes on in the next month.
void Carry(ServedPlayer& player, const MarathonData& data, Bundle& bundle) {
    // If another marathon is on and rewards remain, nothing is packed and the marathon stays in
    // the account. On return One() is called regardless, which changes nothing if none was packed.
    auto& marathon = player.account.activeMarathon;
    if (bundle.IsReturned() || !ScheduleConfig::Instance().IsActive<MarathonData>() ||
        (marathon && marathon->claimedRewardsCount >= data.Rewards().size()))
        bundle.One("marathon", marathon);
}
void Equip(ServedPlayer& player, const MarathonData& data, const Run&) {
    auto& marathon = player.account.activeMarathon;
    if (!marathon)
        marathon = Meta::Account::Marathon();
    marathon->id = Data::MarathonId(data.id);
}

// --- The rating

struct Season {
    static constexpr std::uint32_t run = Ends::RatingSeason;
};

// One record may mean several things at once. Each becomes a reward of its own with just its type
// and the id that belongs to it; ids that aren't meant are handed over but not used.
Dues RewardsOf(const SeasonConfig::SeasonReward& season) {
    Dues rewards;
    const auto add = [&](bool isMeant, Meta::KitRewardType type, auto Meta::KitReward::* field, auto id) {
        if (!isMeant)
            return;
        Meta::KitReward reward;
        reward.type = type;
        reward.*field = id;
        rewards.emplace_back(reward);
    };
    using enum Meta::KitRewardType;
    add(season.IsAvatar(), Avatar, &Meta::KitReward::avatarId, season.avatarId);
    add(season.IsOperatorEmotion(), Emotion, &Meta::KitReward::emotionId, season.emotionId);
    add(season.IsOperatorSkin(), HeroSkin, &Meta::KitReward::heroSkinId, season.operatorSkinId);
    add(season.IsWeaponSkin(), WeaponSkin, &Meta::KitReward::weaponSkinId, season.weaponSkinId);
    add(season.IsHat(), Hat, &Meta::KitReward::hatId, season.hatId);
    return rewards;
}

void Carry(ServedPlayer& player, const Season&, Bundle& bundle) {
    // Just the mark is taken out, which sets it to false, so that the next season can be paid. The
    // rating itself isn't touched here.
    bundle.One("isPaid", player.progress.isSeasonPaid);
}
void Leave(ServedPlayer& player, const Season&, Farewell& farewell) {
    // Sets the mark and reads the former one in one step, so a season already paid sends nothing
    // more.
    if (std::exchange(player.progress.isSeasonPaid, true))
        return;
    // For this kind start is the number of the season, not a time. Rewards add up: with thresholds
    // of 1000, 1500 and 2000, a rating of 1500 brings the first two.
    Dues rewards;
    for (const SeasonConfig::SeasonReward& reward :
         SeasonConfig::Instance().RewardsOf(static_cast<int>(farewell.run.start)))
        if (static_cast<int>(player.account.rating) >= reward.requiredRating)
            std::ranges::move(RewardsOf(reward), std::back_inserter(rewards));
    farewell.Mail(Message::CompetitionFinished, rewards, "profile_card_season");
}

// --- Most have nothing to fetch, or begin with nothing

void Leave(ServedPlayer&, const auto&, Farewell&) {}
// There is no such fallback for Carry, so a new kind doesn't compile until someone says what
// belongs to it. A fallback would also win over an overload for a base class if the argument were
// of a derived type, which is why RecordOf returns exactly the type named in kinds.
void Clear(ServedPlayer&, const auto&) {}
void Equip(ServedPlayer&, const auto&, const Run&) {}

} // namespace

// What of a run belongs to a player, and what becomes of it.
struct Ends::Kind {
    const Engine::Type* type = nullptr; // of its records
    std::uint32_t run = 0;              // the only one of what stands in no schedule
    // End calls carry to take out, to put back, and to take out again after leave. Begin calls
    // clear and then perhaps carry. Equip runs for what is on, whether new or not, so it has to
    // bear being repeated.
    void (*carry)(ServedPlayer&, const Run&, Bundle&) = nullptr;
    void (*leave)(ServedPlayer&, const Run&, Farewell&) = nullptr;
    void (*clear)(ServedPlayer&, const Run&) = nullptr; // for the next one
    void (*equip)(ServedPlayer&, const Run&) = nullptr;
    bool isAlone = false;   // a player has one of them at a time
    bool staysOver = false; // until the next one begins
};

namespace {

using Ends::Kind;

template <class Record>
const Record& RecordOf(const Run& run) {
    // The cast relies on KindOf having matched the record by its type. Kinds without a record get
    // an empty constant, and run.record, which is null for them, isn't read.
    if constexpr (std::is_base_of_v<Data::AbstractData, Record>)
        return static_cast<const Record&>(*run.record);
    else {
        static constexpr Record record;
        return record;
    }
}

template <class Record>
constexpr Kind Of(bool isAlone = true) {
    Kind kind{.carry = [](ServedPlayer& player, const Run& run,
                          Bundle& bundle) { Carry(player, RecordOf<Record>(run), bundle); },
              .leave = [](ServedPlayer& player, const Run& run,
                          Farewell& farewell) { Leave(player, RecordOf<Record>(run), farewell); },
              .clear = [](ServedPlayer& player, const Run& run) { Clear(player, RecordOf<Record>(run)); },
              .equip = [](ServedPlayer& player, const Run& run) { Equip(player, RecordOf<Record>(run), run); },
              .isAlone = isAlone,
              .staysOver = std::is_same_v<Record, ZombieModeData>};
    // Exactly one of the two is set, and the two KindOf functions search by one each.
    if constexpr (requires { Record::StaticType; })
        kind.type = &Record::StaticType;
    else
        kind.run = Record::run;
    return kind;
}

// In the order in which they end: what brings points, then what counts them.
const Kind kinds[] = {Of<DayOfQuests>(),
                      Of<WeekOfQuests>(),
                      Of<BattleRoyaleData>(),
                      Of<ZombieModeData>(),
                      Of<ClanPass>(),
                      Of<BattlePass>(),
                      Of<RewardSquareData>(),
                      Of<RewardPassData>(false),
                      Of<EventShopData>(),
                      Of<EventData>(false),
                      Of<AbstractCompetitionData>(false),
                      Of<ClanSaleData>(),
                      Of<VipShopData>(),
                      Of<GachaKitData>(false),
                      Of<MarathonData>(),
                      Of<Season>()};
// A border within the array, not just one entry: Turn puts off this kind and those behind it when
// it is asked for Until::Tables. Moving rows across it changes what that call ends.
const Kind* const competitions = std::ranges::find(kinds, &AbstractCompetitionData::StaticType, &Kind::type);

// Of these a player has nothing of his own.
constexpr std::string_view onlyShown[] = {
    "BannerData",    "AbstractFeatureTeaserData", "RewardPopupData",    "SchedulableAction",
    "EliteClanShop", "EventCurrencySaleData",     "FirstPurchaseBonus", "UIScreenFXData"};

const Kind* KindOf(std::uint32_t run) {
    // Kinds with a type have 0 as their run, so a search for 0 would find the first of them; hence
    // the check below.
    const Kind* found = std::ranges::find(kinds, run, &Kind::run);
    return run != 0 && found != std::end(kinds) ? found : nullptr;
}

const Kind* KindOf(const Data::AbstractData& record) {
    // The first kind that fits wins, and derived types count as their base. So a more special type
    // would have to stand before its base in kinds.
    for (const Kind& kind : kinds)
        if (kind.type && record.GetType().IsA(*kind.type))
            return &kind;
    // Goes up the bases by name, so types derived from a listed one are only shown as well. What
    // is neither listed nor a kind throws, rather than being silently forgotten when it ends.
    for (const Engine::Type* type = &record.GetType(); type; type = type->base)
        if (std::ranges::find(onlyShown, type->SimpleName()) != std::end(onlyShown))
            return nullptr;
    throw std::logic_error("The schedule can't hold a " + record.GetType().FullName() + ", such as " + record.name +
                           ": nobody says what becomes of it when it is over");
}

// The kinds are pointers into one array, so comparing them gives the order of its rows; the id
// settles runs of the same kind.
auto InOrder(const Run& run) {
    return std::pair(run.kind, run.id);
}

// One that is over, by what is known of it. Without a kind where a newer configuration lacks its record.
Run FindOver(const ServedTown& server, const Meta::Account::ScheduleEntry& known) {
    // The fixed ids are tried first, the configuration after them. The times startsAt and endsAt
    // aren't known here and stay unset, so Carry and Leave have to do with start.
    Run run{.id = known.entryId, .start = known.startTimestamp, .kind = KindOf(known.entryId)};
    if (!run.kind)
        run.record = Calendar::FindRecord(server, known.entryId);
    if (run.record)
        run.kind = KindOf(*run.record);
    return run;
}

// --- Messages of a run that goes on

std::string Pack(ServedPlayer& player, const Run& run) {
    // This empties the account of the run as well; what isn't put back with Unpack is gone from
    // there.
    Bundle bundle(run);
    run.kind->carry(player, run, bundle);
    return bundle.Packed();
}

void Unpack(ServedPlayer& player, const Run& run, const std::string& packed) {
    if (packed.empty())
        return;
    Bundle bundle(run, packed);
    run.kind->carry(player, run, bundle);
}

void End(ServedPlayer& player, const Run& run) {
    constexpr std::ptrdiff_t kept = 3; // of each; no clock is wrong more often than that
    // Two states are kept: before holds all as it was, after holds it with the gifts marked as
    // claimed. Packing empties the account, so the first state is put back for leave to work on,
    // and the second Pack clears the way for the next run.
    ServedProgress::Over over{.entryId = run.id, .startTimestamp = run.start, .before = Pack(player, run)};
    // For an inhabitant no gifts are sent; his things are just put away.
    if (!player.isInhabitant) {
        Unpack(player, run, over.before);
        Farewell farewell(player, run);
        run.kind->leave(player, run, farewell);
        over.messages = std::move(farewell.messages);
        over.after = Pack(player, run);
    }
    // One state is enough then. It moves to after, the one that Begin takes when there was nothing
    // to withdraw.
    if (over.messages.empty()) // then nothing has changed
        over.after = std::exchange(over.before, {});
    if (over.after.empty() && over.messages.empty())
        return;
    std::vector<ServedProgress::Over>& all = player.progress.over;
    // New ones are added at the end, so the first one found is the oldest of this run id and makes
    // room. Other ids keep theirs.
    if (std::ranges::count(all, run.id, &ServedProgress::Over::entryId) >= kept)
        all.erase(std::ranges::find(all, run.id, &ServedProgress::Over::entryId));
    all.push_back(std::move(over));
}

// Perhaps it had ended by mistake.
void Begin(ServedPlayer& player, const Run& run) {
    // Leftovers under another id go first, so that they can't mix with what is returned below.
    run.kind->clear(player, run);
    std::vector<ServedProgress::Over>& all = player.progress.over;
    const auto found = std::ranges::find_if(
        all, [&](const ServedProgress::Over& over) { return run.Is({over.entryId, over.startTimestamp}); });
    if (found == all.end())
        return;
    // Moved out before the erase, which would destroy it. The entry goes in any case, so it can be
    // returned once only.
    const ServedProgress::Over over = std::move(*found);
    all.erase(found);
    // If the messages could be withdrawn, the state before them returns and the gifts are due
    // again. If not, he gets the state in which they count as claimed, so he doesn't receive them
    // twice.
    Unpack(player, run, Ends::Withdraw(player, over.messages) ? over.before : over.after);
}

} // namespace

void Ends::LeaveClanPass(ServedPlayer& player) {
    // Works outside of Turn: the Farewell has no run and nothing is added to player.progress.over,
    // so Begin can't undo it. The progress is lost even if the pass has no data any more.
    if (const ClanPass* data = ClanPassIdExtensions::GetData(player.account.clanPass.id)) {
        Farewell farewell(player);
        Leave(player, *data, farewell);
    }
    player.account.clanPass.progress = 0; // as he was warned
}

std::vector<Run> Ends::FindRunning() {
    // Whole days since 1 January 1970, a Thursday, so adding 3 makes the remainder by 7 count from
    // Monday. Day 4 was a Monday and gives 4; day 10, the Sunday after, gives 10 - 6 = 4 as well.
    const std::int32_t today = ServerTime::UtcNowTimestamp() / ServerTime::SecondsOfDay;
    const std::int32_t monday = today - (today + 3) % 7;
    // Here start is a running number instead of a time. It needs only to differ from one turn to
    // the next, as a run is known by its id and start.
    const auto turn = [](std::uint32_t id, std::int32_t number, std::int32_t firstDay, int days) {
        return Run{.id = id,
                   .start = static_cast<std::uint32_t>(number),
                   .kind = KindOf(id),
                   .startsAt = firstDay * ServerTime::SecondsOfDay,
                   .endsAt = (firstDay + days) * ServerTime::SecondsOfDay};
    };
    // The week number changes on Mondays: days 4 to 10 give 1, day 11 gives 2. The rating season
    // has no times, just its number.
    std::vector<Run> running = {turn(QuestsOfDay, today, today, 1), turn(QuestsOfWeek, (today + 3) / 7, monday, 7),
                                Run{.id = RatingSeason,
                                    .start = static_cast<std::uint32_t>(SeasonConfig::Instance().currentSeasonNumber),
                                    .kind = KindOf(RatingSeason)}};
    for (const Schedule::Entry* entry : ScheduleConfig::Instance().GetCurrentEntries<Data::AbstractData>()) {
        // An entry with the id 0 is passed over before its record is looked at.
        const Kind* kind = entry->SchedulableId() == 0 ? nullptr : KindOf(*entry->schedulable);
        // Of a kind that stands alone the first current entry counts, and later ones are left out
        // as if they weren't on.
        if (kind && (!kind->isAlone || std::ranges::count(running, kind, &Run::kind) == 0))
            running.push_back({.id = static_cast<std::uint32_t>(entry->id),
                               .start = static_cast<std::uint32_t>(entry->StartTimestamp()),
                               .kind = kind,
                               .record = entry->schedulable,
                               .startsAt = entry->StartTimestamp(),
                               .endsAt = entry->EndTimestamp()});
    }
    // Turn begins the runs in this order and Equip goes through them likewise.
    std::ranges::sort(running, {}, InOrder);
    return running;
}

bool Ends::Turn(ServedPlayer& player, const std::vector<Run>& running, Until until) {
    // A reference into the player's progress: what is erased or added below is what the next call
    // starts from.
    ServedRuns& known = player.progress.runs;
    std::vector<Run> over;
    for (const Meta::Account::ScheduleEntry& one : known)
        if (std::ranges::none_of(running, [&](const Run& run) { return run.Is(one); }))
            over.push_back(FindOver(player.server, one));
    std::erase_if(over, [&](const Run& run) {
        // A run that stays over remains among the known ones and is looked at again with each
        // call, until another of its kind is on.
        const bool goesOn = run.kind && run.kind->staysOver && std::ranges::count(running, run.kind, &Run::kind) == 0;
        return goesOn || (until == Until::Tables && run.kind >= competitions);
    });
    std::ranges::sort(over, {}, InOrder);
    for (const Run& run : over) {
        // A run without a kind is dropped from the list and nothing else. What it left in the
        // account is up to Clear when the next one begins.
        std::erase_if(known, [&](const auto& one) { return run.id == one.entryId && run.start == one.startTimestamp; });
        if (run.kind)
            End(player, run);
    }
    // Ends here without beginning anything, so new runs wait for a call with another Until.
    if (until == Until::Tables)
        return !over.empty();
    bool hasBegun = false;
    // Comes after the endings, since many kinds share one field of the account: the old pass has
    // to be packed before the new one clears it. A run that is already known just gets its start
    // rewritten and doesn't begin again.
    for (const Run& run : running)
        if (const auto one = std::ranges::find_if(known, [&](const auto& other) { return run.Is(other); });
            one != known.end())
            one->startTimestamp = run.start;
        else {
            known.push_back({run.id, run.start});
            Begin(player, run);
            hasBegun = true;
        }
    return hasBegun || !over.empty();
}

void Ends::Equip(ServedPlayer& player, const std::vector<Run>& running) {
    // Put to false first and set again by the Equip of a pass that runs, so a pass that is over
    // shows as inactive. The runs have to come from FindRunning, where each has a kind; those of
    // FindOver may lack one.
    player.account.battlePassIsActive = player.account.clanPassIsActive = false;
    for (const Run& run : running)
        run.kind->equip(player, run);
}
