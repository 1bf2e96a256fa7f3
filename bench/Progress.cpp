// What weeks of playing bring. It plays newcomers' first months against the meta server's own rules, one with one match
// a day and one with ten, and prints when each reaches what, and what each day of the first month brought with one.
// Before that it looks after what somebody earns in half an hour each evening: whether anything gets lost when he
// doesn't fetch it in time or the machine's clock is wrong, and whether he is given or sold what he has.
//
//     ninja -C build/dev bench_Progress && build/dev/bench_Progress

#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/PassMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/passes/RewardPassData.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/operations/Goods.h"
#include "servers/trial/Visitor.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/KitSet.h"
#include "shop/products/PassProducts.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <vector>

using namespace Meta;
using Engine::Format;

namespace {

// Length of the evening runs and of the day table. The last lines of main also read day 2 * month,
// so both long runs must last at least 60 days.
constexpr int month = 30;
constexpr double daySeconds = 86'400;

// As bots play: what a match brings on average.
constexpr int fewestKills = 5, mostKills = 15, mostAssists = 6;
constexpr float winShare = 0.54f;
const std::vector<std::pair<int, int>> badges = {{1, 1}, {3, 5}, {4, 4}}; // ids and how many; 135 cash

// One simulated player with a test world, a meta server and a visitor of his own. Play and
// PlayEvenings drive him: they move the clock, send requests through Ask and play matches, and
// what comes of it gathers in the public fields that main prints. The account is read straight
// from the server, while claims and purchases go through requests, so the server's rules decide
// what he gets. An object is meant for one run, since days start again at 1 but matches, money and
// things are kept.
class Newcomer {
public:
    // The visitor is made only after the clock stands at 18:00 UTC of the first day; that is why
    // it is optional and not built with the other members.
    explicit Newcomer(int matchesPerDay) : _matchesPerDay(matchesPerDay) {
        const std::chrono::sys_days start = std::chrono::year(2027) / 2 / 1; // a Monday without events of the season
        _test.world.clock.utcAtStart = static_cast<double>(std::chrono::sys_seconds(start).time_since_epoch().count());
        Pass(18 * 3600);
        _visitor.emplace(_server, "device");
    }

    // Each day begins at 18:00 with login and collecting, and shopping comes once after the last
    // match. The clock moves a whole day in total: ten matches take 9,000 seconds and the last
    // step adds the other 77,400. More than 96 matches a day would make that last step negative.
    void Play(int days) {
        for (_day = 1; _day <= days; ++_day) {
            _visitor->LogIn();
            Collect();
            for (int i = 0; i < _matchesPerDay; ++i) {
                PlayMatch();
                Collect();
                Pass(900);
            }
            Shop();
            Pass(daySeconds - 900 * _matchesPerDay);
        }
    }

    // Half an hour each evening, now earlier, now later. Who forgets to fetch anything lives from his mail. A wrong
    // clock is a month ahead for a moment in the second week, and for a whole evening in the third.
    void PlayEvenings(int evenings, bool forgets, bool hasWrongClock) {
        constexpr double wrong = 40 * daySeconds, hour = 3'600;
        for (_day = 1; _day <= evenings; ++_day) {
            // Up to an hour and a half either way. The last step of the loop takes it off again,
            // so shifts don't add up: with 3,600 he starts at 19:00, plays 1,800 seconds, and
            // 81,000 more lead to 18:00 of the next day.
            const double later = _random.Range(-5'400, 5'401);
            Pass(later);
            _visitor->LogIn();
            if (_day == 1)
                BuyElitePass();
            const bool isWrong = hasWrongClock && _day == 17;
            // Read while the clock is still right. FindLost compares with it only after the clock
            // has been put back, so both readings belong to the same evening.
            const auto before = Earned();
            Pass(isWrong ? wrong : 0);
            // Runs for the forgetful one as well; what he leaves out is Collect after each match.
            FetchEvening();
            for (int i = 0; i < 4; ++i) {
                PlayMatch();
                if (!forgets)
                    Collect();
                Pass(450);
            }
            if (_day % 7 == 0)
                BuyCrates();
            Pass(isWrong ? -wrong : 0);
            if (isWrong)
                FindLost(before);
            // The jumps add up to zero: the clock stands 40 days ahead, then right, then eight
            // hours behind, then right again. A request at each stop makes the server meet that
            // time; without it the jumps would pass unnoticed.
            if (hasWrongClock && _day == 10) {
                const auto inTheEvening = Earned();
                for (const double there : {wrong, -wrong, -8 * hour, 8 * hour}) {
                    Pass(there);
                    Ask(UpdateQuestsRequest());
                }
                FindLost(inTheEvening);
            }
            Pass(daySeconds - 1'800 - later);
        }
        // Collect and ReadMail then run for all three players, the mail last, so that it also
        // holds what came by mail at the login or while collecting.
        Pass(60 * daySeconds); // whatever he has left ends
        _visitor->LogIn();
        Collect();
        ReadMail();
    }

    // The first four count successful claims and purchases of FetchEvening alone; what Collect
    // fetches isn't in them. thingsTwice grows in CountThings, whichever request brought the
    // thing.
    int dailyRewards = 0, freeLanterns = 0, marathonDays = 0, boughtBanks = 0, thingsTwice = 0;
    std::vector<std::string> lost;
    // The totals, not the balance. Presents of gold are added to hardCurrency directly and leave
    // totalHardCurrency as it is.
    std::pair<std::int64_t, std::int64_t> Money() { return {Own().totalSoftCurrency, Own().totalHardCurrency}; }

    // "match (day)" of what he reached.
    std::map<std::string, std::string> reached;
    std::vector<std::string> order; // of their first time
    // By day, each text at most once a day. Unlike in reached, a text can come back on a later
    // day.
    std::map<int, std::vector<std::string>> news;
    std::map<int, std::pair<std::int64_t, std::int64_t>> money; // cash and gold that came until that day's end

private:
    ServedPlayer& Player() { return _server.Player(); }
    Account& Own() { return Player().account; }

    // Moves nothing but the clock; negative seconds turn it back.
    void Pass(double seconds) { _test.world.clock.utcAtStart += seconds; }
    // What only comes to who is there.
    void FetchEvening() {
        // An empty answer counts as a lost reward, so this must run once an evening and before
        // Collect, which would otherwise have taken the reward already.
        if (Ask(ClaimDailyRewardRequest()).rewards.empty())
            lost.push_back(Format("daily reward (day {0})", _day));
        else
            ++dailyRewards;
        Ask(ClaimPeriodicRewardRequest());
        ClaimMarathonRewardsRequest marathon;
        marathon.marathonId = Own().activeMarathon->id;
        marathonDays += Succeeds(marathon);
        Ask(GiftGoodsRequest()); // to nobody: asks for what is free by now
        // A copy, because buying may change the account's own list while the loop goes over it.
        // The same holds for the other loops over std::vector(...) that send requests.
        for (const Account::GoodsSet& set : std::vector(Own().goodsSets))
            for (const Account::FreeGoods& free : set.freeGoods) {
                BuyGoodsRequest goods;
                goods.goodsSetId = set.id;
                goods.goodsId = static_cast<std::uint8_t>(free.id);
                // The amount is checked first, so nothing is asked for when none is left. One is
                // taken per entry and evening, however high the amount is.
                freeLanterns += free.amount > 0 && Succeeds(goods);
            }
        // Null without an active bank or without data for its id; both mean that there is nothing
        // to buy.
        const auto* bank =
            Own().activePiggyBank ? Game::PiggyBankIdExtensions::GetData(Own().activePiggyBank->id) : nullptr;
        if (bank) {
            const Game::Price& price = Game::Price::GetActualPrice(bank->BasePrice(), bank->SalePrice());
            BuyPiggyBankRequest request;
            request.piggyBankId = bank->ProductPlacementId();
            request.currency = price.type;
            request.price = static_cast<std::uint32_t>(price.Value());
            boughtBanks += Succeeds(request);
        }
        ReadMail();
    }
    void ReadMail() {
        UpdateInboxMessagesStateByTypeRequest request;
        request.inboxType = InboxType::Event;
        request.messageStateTransitionType = InboxMessageStateTransition::ClaimReward;
        Ask(request);
        // Competition rewards are claimed one by one, each with the schedule version and position
        // of that run, since the same competition can be finished more than once.
        for (const CompetitionFinished& run : std::vector(Player().finishedCompetitions)) {
            ClaimCompetitionRewardRequest claim;
            claim.competitionId = run.competitionId;
            claim.scheduleVersion = run.scheduleVersion;
            claim.position = static_cast<std::uint16_t>(run.position);
            Ask(claim);
        }
    }

    // A present of gold goes there.
    void BuyElitePass() {
        const Game::BattlePass* pass = Game::BattlePassIdExtensions::GetData(Own().battlePass.id);
        // Exactly the price, added right before the purchase, so that the pass doesn't depend on
        // what he has earned by the first evening.
        Own().hardCurrency += pass->productPlacement->price.Value();
        BuyPremiumBattlePassRequest request;
        request.battlePassId = Own().battlePass.id;
        request.currency = pass->productPlacement->price.type;
        request.price = static_cast<std::uint32_t>(pass->productPlacement->price.Value());
        Ask(request);
    }
    void BuyCrates() {
        // One of each set on offer. What the answers contain goes through CountThings, which is
        // how crates show whether they give him something he has.
        for (Game::KitSet* kits : Game::ProductPlacementCollection::Instance().GetItems<Game::KitSet>())
            for (const Game::KitSet::Set& set : kits->Sets()) {
                const Game::Price& price = Game::Price::GetActualPrice(set.basePrice, set.salePrice);
                BuyKitSetRequest request;
                request.productPlacementId = kits->ProductPlacementId();
                request.amount = static_cast<std::uint16_t>(set.quantity);
                request.currency = price.type;
                request.price = static_cast<std::uint32_t>(price.Value());
                // Only prices in gold are given to him; for a set with another currency nothing is
                // added.
                Own().hardCurrency += price.type == Currency::Hard ? price.Value() : 0; // a present, too
                Ask(request);
            }
    }

    // All that he would miss.
    std::map<std::string, std::int64_t> Earned() {
        // Brings the quests up to the present time of the clock before they are read.
        Ask(UpdateQuestsRequest());
        // The names are the keys by which FindLost compares two readings, so a value belongs here
        // only if it should never fall between them.
        std::map<std::string, std::int64_t> earned = {
            {"elite pass", Own().battlePass.isElite},
            {"points of the pass", Own().battlePass.progress},
            {"levels of the pass", std::ssize(Own().battlePass.claimedLevelIds)},
            {"piggy bank", Own().activePiggyBank ? Own().activePiggyBank->progress : 0}};
        // The reference stays good while more entries are added, as a std::map doesn't move its
        // elements.
        std::int64_t& diamonds = earned["gold for diamonds"]; // or for the cash that they have become
        for (const Account::VipShop& shop : Own().vipShops)
            diamonds += shop.vipCurrency * 5 + shop.spendingCurrency;
        // Counts diamonds that have turned into cash at the same worth as before, or the change
        // would look like a loss: 40 diamonds count 200 above, and a mail with 4,000 cash gives
        // 4,000 / 100 * 5 = 200 as well.
        for (const InboxMessage& message : Player().Inbox(InboxType::Event))
            if (message.type == InboxMessage::Type::VipShopEnd)
                diamonds += message.rewards.at(0).amount / 100 * 5;
        for (const Account::RewardPass& pass : Own().rewardPasses)
            earned["cargo"] += pass.progress;
        for (const CompetitionState& state : Ask(CheckCompetitionStatesRequest()).competitionStateChangedEvents)
            earned[Format("competition {0}", state.competitionId.Value())] = state.points;
        for (const Account::Quest& quest : Own().quests)
            earned[Format("quest {0}", quest.id)] = quest.progress;
        return earned;
    }
    // A name that has vanished counts as lost just like a lower value; new names and higher values
    // don't matter. With cargo at 30 before and 20 now, day 17 adds "cargo (day 17)". The clock
    // must be right again by now, because Earned asks the server anew.
    void FindLost(const std::map<std::string, std::int64_t>& before) {
        const auto now = Earned();
        for (const auto& [name, value] : before)
            if (!now.contains(name) || now.at(name) < value)
                lost.push_back(Format("{0} (day {1})", name, _day));
    }

    // Of what somebody can have once.
    void CountThings(const std::vector<KitReward>& rewards) {
        using enum KitRewardType;
        // Other kinds, such as currency or shards, may come repeatedly and are passed over. The
        // key joins the type with all seven ids, so equal numbers of different kinds stay apart.
        // insert reports false for a key that is already there, and the negation then adds one.
        for (const KitReward& reward : rewards)
            if (reward.type == Hat || reward.type == HeroSkin || reward.type == Avatar || reward.type == WeaponSkin ||
                reward.type == Emotion || reward.type == Weapon || reward.type == Ability)
                thingsTwice +=
                    !_things
                         .insert(Format("{0} {1} {2} {3} {4} {5} {6} {7}", static_cast<int>(reward.type),
                                        reward.hatId.Value(), reward.heroSkinId.Value(), reward.avatarId.Value(),
                                        reward.weaponSkinId.Value(), reward.emotionId.Value(), reward.weaponId.Value(),
                                        reward.abilityId.Value()))
                         .second;
    }

    // Every request of this class goes this way. The check at compile time picks out answers with
    // a list of rewards, so a new kind of request is counted without further code.
    template <class Request>
    typename Request::Response Ask(const Request& request) {
        typename Request::Response response = _visitor->Ask(request);
        if constexpr (requires { CountThings(response.rewards); })
            CountThings(response.rewards);
        return response;
    }
    // A result of zero counts as success. The cast is there because the answers bring result types
    // of their own. Like Ask, it really sends the request, so calling it twice claims or buys
    // twice.
    template <class Request>
    bool Succeeds(const Request& request) {
        return static_cast<int>(Ask(request).result) == 0;
    }

    // emplace leaves an existing entry alone, so reached keeps the first time and order gets each
    // text once. Texts serve as keys, and some are looked up again by their exact wording, as "all
    // weapon levels" is in BuyAbility.
    void Tell(const std::string& what) {
        if (!Contains(news[_day], what))
            news[_day].push_back(what);
        if (reached.emplace(what, Format("{0} ({1})", _matches, _day)).second)
            order.push_back(what);
    }

    // The number goes up first, so what the match and the following Collect bring carries this
    // match's number. What is collected at the next login still has the old number with the new
    // day: "1 (2)" after one match.
    void PlayMatch() {
        ++_matches;
        // Level and division from before the match, as only the change is told.
        const int level = Goods::LevelOf(Own());
        const int division = Game::PlayerProgressionConfig::Instance().GetRatingLevel(static_cast<int>(Own().rating));
        const MatchmakingInfo found = Ask(StartMatchmakingRequest()).body;
        // The upper bound is left out of the range, hence the + 1. Kills, assists and victory are
        // drawn in this order from a fixed seed, so a run can be repeated; one draw more or less
        // changes all later matches.
        const int kills = _random.Range(fewestKills, mostKills + 1), assists = _random.Range(0, mostAssists + 1);
        _server.FinishMatch(_visitor->ResultOf(
            found.matchInfo,
            {.kills = kills, .assists = assists, .hasWon = _random.Value() < winShare, .badges = badges}));
        // Tells each level that the match passed: from 3 to 5 it tells 4 and 5.
        for (int next = level + 1; next <= Goods::LevelOf(Own()); ++next)
            Tell(Format("player level {0}", next));
        // Here only the division he ends in is told, and only if it beats his best, so falling and
        // climbing back brings no news. Divisions count from 0 in the code and from 1 in the text:
        // reaching 1 tells "division 2".
        const int now = Game::PlayerProgressionConfig::Instance().GetRatingLevel(static_cast<int>(Own().rating));
        if (now > division && now > _bestDivision)
            Tell(Format("division {0}", (_bestDivision = now) + 1));
    }

    // All that is ready, as whoever looks through the menu takes it.
    void Collect() {
        // Comes before the loop over the quests, which relies on their ready flags.
        Ask(UpdateQuestsRequest());
        if (Own().secondsUntilDailyReward == 0)
            for (const KitReward& reward : Ask(ClaimDailyRewardRequest()).rewards)
                if (const auto* hero = Game::HeroIdExtensions::GetData(reward.heroId))
                    Tell(Format("{0} shards for coming back", Game::TextsManager::GetText(hero->name)));
        Ask(ClaimPeriodicRewardRequest());
        if (ClaimMarathonRewardsRequest request; Own().activeMarathon) {
            request.marathonId = Own().activeMarathon->id;
            if (Succeeds(request))
                Tell(Format("seven days: {0}", int{Own().activeMarathon->claimedRewardsCount}));
        }
        // The flags in the copy are those from before the first claim; a quest that gets ready
        // through another claim waits for the next Collect.
        for (const Account::Quest& quest : std::vector(Own().quests))
            if (ClaimQuestRewardRequest request; quest.ready) {
                request.questId = quest.id;
                Ask(request);
            }
        CollectPasses();
        // Asks for each stop with a reward, every time. Nothing here keeps track of which are due;
        // the server's answer tells.
        for (const Game::RatingReward& stop : Game::RatingProgressionConfig::Instance().rewardsLine)
            if (ClaimRatingRewardRequest request; !stop.IsNoRewardType()) {
                request.rating = static_cast<std::uint16_t>(stop.requiredRating);
                if (Succeeds(request))
                    Tell(Format("rating {0}", stop.requiredRating));
            }
        // The loop refers to a member of the temporary answer, which keeps the whole answer alive
        // until the loop ends.
        for (const CompetitionState& state : Ask(CheckCompetitionStatesRequest()).competitionStateChangedEvents)
            for (const std::uint8_t milestone : state.completedMilestoneIds) {
                ClaimCompetitionMilestoneRewardRequest request;
                request.competitionId = state.competitionId;
                request.milestoneId = milestone;
                if (!Contains(state.claimedMilestoneIds, milestone) && Succeeds(request))
                    Tell(Format("competition {0}: {1}", state.competitionId.Value(), int{milestone}));
            }
        // Last, so that shards from the claims above count at once.
        for (const Game::HeroData* hero : Game::HeroesDataCollection::Instance().GetPlayableOperators())
            RaiseHero(*hero);
    }

    void CollectPasses() {
        if (const Game::BattlePass* pass = Game::BattlePassIdExtensions::GetData(Own().battlePass.id))
            for (const auto& level : pass->levels) {
                ClaimBattlePassRewardRequest request;
                request.battlePassId = pass->BattlePassId();
                request.levelId = static_cast<std::uint8_t>(level.id);
                // Levels already claimed are skipped without a request; for the others the server
                // decides whether they are reached.
                if (!Contains(Own().battlePass.claimedLevelIds, level.id) && Succeeds(request))
                    Tell(Format("battle pass {0}", level.id));
            }
        for (const Account::RewardPass& owned : std::vector(Own().rewardPasses))
            for (const auto& level : Game::RewardPassDataIdExtensions::GetData(owned.id)->levels) {
                ClaimRewardPassRewardRequest request;
                request.rewardPassId = owned.id;
                request.rowId = 1;
                request.levelId = static_cast<std::uint16_t>(level.id);
                if (Succeeds(request))
                    Tell(Format("cargo {0}", level.id));
            }
    }

    // Raises a hero by one level at most per call; further levels wait for the next Collect.
    // upgrades[level] holds what the step to level + 1 needs, so level 0 is the step that unlocks
    // him, and it is told by his name alone. Without an entry in the account there are no shards
    // to use.
    void RaiseHero(const Game::HeroData& hero) {
        const Account::Hero* owned = Goods::Find(Own().heroes, hero.HeroId());
        const std::size_t level = owned ? owned->level : 0;
        if (!owned || level >= hero.upgrades.size() || owned->shards < hero.upgrades[level].requiredShards)
            return;
        UnlockShardedItemLevelRequest request;
        request.itemId = hero.HeroId();
        request.level = static_cast<std::uint8_t>(level + 1);
        request.requiredShards = static_cast<std::uint32_t>(hero.upgrades[level].requiredShards);
        if (Succeeds(request))
            Tell(Format(level == 0 ? "{0}" : "{0} {1}", Game::TextsManager::GetText(hero.name), level + 1));
    }

    // First all weapons, then their levels, then all abilities and their upgrades, each time the cheapest.
    void Shop() {
        // Stored even on days without a purchase, because main reads single days with at().
        money[_day] = {Own().totalSoftCurrency, Own().totalHardCurrency};
        // Each round starts over with missing weapons and goes on to the next kind only if nothing
        // was bought. It ends when all three buy nothing, be it that nothing is left or that the
        // server refuses.
        while (BuyWeaponLevel(true) || BuyWeaponLevel(false) || BuyAbility()) {
        }
    }

    // With isFirst it looks at weapons he doesn't have, otherwise at further levels of those he
    // has. A weapon at level 3 is compared by upgrades[3] and asked for as level 4.
    bool BuyWeaponLevel(bool isFirst) {
        const Game::WeaponData* wanted = nullptr;
        std::size_t level = 0;
        for (const Game::WeaponData* weapon : Game::WeaponsDataCollection::Instance().GetEquippableWeapons()) {
            const Account::Weapon* owned = Goods::FindWeapon(Own(), weapon->WeaponId());
            const std::size_t next = owned ? owned->level : 0;
            if ((next == 0) == isFirst && next < weapon->upgrades.size() &&
                (!wanted || weapon->upgrades[next].softPrice < wanted->upgrades[level].softPrice)) {
                // Both change together, since the comparison reads the price of wanted at level.
                // Of equal prices the first one found stays.
                wanted = weapon;
                level = next;
            }
        }
        if (!wanted) {
            // Tell would repeat the news every day, so it is asked only the first time.
            if (!reached.contains(isFirst ? "all weapons" : "all weapon levels"))
                Tell(isFirst ? "all weapons" : "all weapon levels");
            return false;
        }
        BuyItemLevelRequest request;
        request.itemId = wanted->WeaponId();
        request.level = static_cast<std::uint8_t>(level + 1);
        request.priceType = Currency::Soft;
        request.price = wanted->upgrades[level].softPrice;
        // The cheapest was refused, so there is no point in trying a dearer one.
        if (!Succeeds(request))
            return false;
        // All levels share one text, so a day with twenty of them has one entry. The table in main
        // leaves out whatever starts with "buys".
        Tell(isFirst ? Format("buys {0}", Game::TextsManager::GetText(wanted->firstName)) : "buys weapon levels");
        return true;
    }

    bool BuyAbility() {
        // Abilities wait until the weapons have nothing more to offer. BuyWeaponLevel(false) runs
        // just before in the same round, so the first ability can follow at once.
        if (!reached.contains("all weapon levels"))
            return false;
        const Game::AbilityData* wanted = nullptr;
        // Only abilities sold for cash. An entry in the account isn't enough to own one: while
        // isUnlocked is false it still counts as missing.
        for (const Game::AbilityData* ability :
             Game::AbilitiesDataCollection::Instance().GetItems(Game::AbilityData::EquipmentType::IsEquippable))
            if (const Account::Ability* owned = Goods::Find(Own().abilities, ability->AbilityId());
                ability->price.type == Currency::Soft && (!owned || !owned->isUnlocked) &&
                (!wanted || ability->price.Value() < wanted->price.Value()))
                wanted = ability;
        if (!wanted) {
            if (!reached.contains("all abilities"))
                Tell("all abilities");
            return false;
        }
        BuyAbilityRequest request;
        request.abilityId = wanted->AbilityId();
        request.priceType = Currency::Soft;
        request.price = static_cast<std::uint32_t>(wanted->price.Value());
        if (!Succeeds(request))
            return false;
        Tell(Format("buys {0}", Game::TextsManager::GetText(wanted->name)));
        return true;
    }

    const int _matchesPerDay;
    // The order matters: the test world is built before the server and the visitor, and outlives
    // both.
    TestWorld _test;
    AccountServer _server;
    std::optional<Visitor> _visitor;
    Engine::Random _random{7};
    int _day = 0, _matches = 0, _bestDivision = 0;
    std::set<std::string> _things;
};

} // namespace

int main() {
    // Keeps lesser messages of the servers out of the printed tables.
    Engine::Log::SetMinimumLevel(Engine::LogLevel::Error);
    // What is kept of a long run after its Newcomer, with world and server, is gone.
    struct Life {
        std::map<std::string, std::string> reached;
        std::vector<std::string> order;
        std::map<int, std::pair<std::int64_t, std::int64_t>> money;
    };
    // The Newcomer ends with the call, so no two of their worlds exist at once.
    const auto live = [](int matchesPerDay, int days, bool tellsDays) {
        Newcomer newcomer(matchesPerDay);
        newcomer.Play(days);
        if (tellsDays)
            for (int day = 1; day <= month; ++day) {
                std::string line;
                for (const std::string& news : newcomer.news[day])
                    line += (line.empty() ? "" : ", ") + news;
                std::printf("day %2d: %s\n", day, line.empty() ? "NOTHING" : line.c_str());
            }
        return Life{newcomer.reached, newcomer.order, newcomer.money};
    };
    std::printf("Half an hour each evening for %d days\n", month);
    for (const auto& [name, forgets, hasWrongClock] :
         {std::tuple("who fetches everything", false, false), std::tuple("who only reads his mail", true, false),
          std::tuple("with a wrong clock on two of them", false, true)}) {
        // PlayEvenings plays its own four matches an evening and doesn't use this number.
        Newcomer newcomer(0);
        newcomer.PlayEvenings(month, forgets, hasWrongClock);
        const auto [cash, gold] = newcomer.Money();
        std::string lost;
        for (const std::string& one : newcomer.lost)
            lost += "\n    LOST: " + one;
        std::printf("  %-34s daily rewards %d, free lanterns %d, marathon %d, piggy banks %d, cash %lld, gold %lld, "
                    "things that he had %d, lost %zu%s\n",
                    name, newcomer.dailyRewards, newcomer.freeLanterns, newcomer.marathonDays, newcomer.boughtBanks,
                    static_cast<long long>(cash), static_cast<long long>(gold), newcomer.thingsTwice,
                    newcomer.lost.size(), lost.c_str());
    }
    std::puts("\nWith one match a day");
    // Initialized in this order; the day table of the first run is printed while it is made,
    // before the comparison.
    const Life one = live(1, 180, true), ten = live(10, 60, false);
    std::printf("\n%-32s %-16s %s\n", "Reached in match (day)", "1 match a day", "10 a day");
    // Rows follow the order in which the player with ten matches got there. What only the other
    // one reached has no row, and a dash stands for what he didn't reach in his 180 days.
    for (const std::string& what : ten.order)
        if (!what.starts_with("buys"))
            std::printf("%-32s %-16s %s\n", what.c_str(),
                        one.reached.contains(what) ? one.reached.at(what).c_str() : "-", ten.reached.at(what).c_str());
    for (const int day : {1, 7, month, 2 * month})
        std::printf("Cash and gold until day %-8d %lld, %-8lld %lld, %lld\n", day,
                    static_cast<long long>(one.money.at(day).first), static_cast<long long>(one.money.at(day).second),
                    static_cast<long long>(ten.money.at(day).first), static_cast<long long>(ten.money.at(day).second));
}
