/*
 * Carries out cheat requests, each of which changes the asking player or the whole town at once.
 * Cheat picks the case by the request's type, reads its parameters as numbers, and either edits
 * the account directly or calls the same operations that ordinary play relies on. A case that
 * returns without touching the response leaves its default result; an unknown type or competition
 * gives CheatError. AddCheatHandlers has to be called for a server to answer these requests.
 */
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/SessionMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/quests/QuestsPoolData.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/ClanMembers.h"
#include "servers/meta/operations/Competitions.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Refresh.h"
#include "servers/meta/operations/Rewards.h"
#include "servers/meta/operations/Standings.h"
#include "shop/products/RewardSquareData.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <limits>
#include <utility>
#include <vector>

using namespace Meta;
using namespace Game;

namespace {

// Puts each hero, weapon and ability of the configuration at its top level, which is the number of
// its upgrades: a hero with 12 of them gets level 12. Levels are stored in 8 bits, so that number
// must not exceed 255.
void UpgradeAll(Meta::Account& account) {
    for (const HeroData* hero : HeroesDataCollection::Instance().GetItems<HeroData>())
        Goods::Of(account.heroes, hero->HeroId()).level = static_cast<std::uint8_t>(hero->upgrades.size());
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetItems<WeaponData>())
        Goods::Weapon(account, weapon->WeaponId()).level = static_cast<std::uint8_t>(weapon->upgrades.size());
    for (const AbilityData* ability : AbilitiesDataCollection::Instance().GetItems<AbilityData>()) {
        Meta::Account::Ability& own = Goods::Of(account.abilities, ability->AbilityId());
        own.isUnlocked = true;
        // The list is built anew, so no upgrade appears twice when the cheat is repeated. Each
        // entry pairs an upgrade's id with its count of levels, which is its highest one.
        own.upgrades.clear();
        for (const auto& upgrade : ability->upgrades)
            own.upgrades.push_back(
                {static_cast<std::uint8_t>(upgrade.id), static_cast<std::uint8_t>(upgrade.levels.size())});
    }
}

// Forgets which quests were completed, then asks Goods::Of for each enabled quest of each pool.
// The result is ignored, as the call matters only for the entry in account.quests. Disabled quests
// are passed over.
void GiveAllQuests(Meta::Account& account) {
    account.completedQuestIds.clear();
    for (const QuestsPoolData* pool : QuestsPoolsDataCollection::Instance().GetItems())
        for (const QuestData& quest : pool->Quests())
            if (quest.isEnabled)
                Goods::Of(account.quests, static_cast<std::uint16_t>(quest.id));
}

// A little better than who has that place now.
void TakePlace(ServedPlayer& player, int competition, std::size_t place) {
    // Lives until the end of the function, so that it spans the change of points below.
    const Competitions::AtOnce telling(player.server);
    std::vector<std::uint32_t> points;
    // The non-const Players() marks everybody as changed, which is needed here: operator[] adds an
    // entry with 0 points for whoever has none in this competition.
    for (ServedPlayer& other : player.server.Players())
        if (&other != &player)
            points.push_back(other.competitions[competition].points);
    std::ranges::sort(points, std::greater());
    // Places count from 1. If the others have 50, 30 and 10 points, place 2 gives 30 + 1 = 31, and
    // place 4 or 0 gives 0. A player with nobody beside him gets 1 for any place.
    player.competitions[competition].points = place >= 1 && place <= points.size() ? points[place - 1] + 1
                                              : points.empty()                     ? 1
                                                                                   : 0;
}

void JoinSomeClan(ServedPlayer& player) {
    // The clan is checked anew on each turn, so that he enters no second one after the first with
    // room. A player who already has a clan stays in it.
    for (const auto& clan : player.server.Clans())
        if (!player.clan && clan->clan.clanInfo.members.size() < clan->clan.clanInfo.capacity)
            Clans::Enter(*clan, player);
}

// Marks all reward cells of the current square as purchased, in place of those listed before. It
// grants nothing itself, and does nothing without a square or when the configuration doesn't know
// its id.
void CompleteSquare(Meta::Account& account) {
    const auto* data = account.rewardSquare
                           ? RewardSquareDataIdExtensions::GetData(Data::RewardSquareDataId(account.rewardSquare->id))
                           : nullptr;
    if (!data)
        return;
    account.rewardSquare->purchasedCellIds.clear();
    for (const auto& cell : data->RewardCells())
        account.rewardSquare->purchasedCellIds.push_back(static_cast<std::uint16_t>(cell.Id()));
}

void Cheat(ServedPlayer& player, const UseCheatRequest& request, UseCheatRequest::Response& response) {
    // A missing parameter counts as 0, and so does one that doesn't start with a number; no case
    // can tell these from a real 0.
    const auto number = [&](std::size_t i) -> std::int64_t {
        return i < request.parameters.size() ? std::atoll(request.parameters[i].c_str()) : 0;
    };
    Meta::Account& account = player.account;
    switch (request.type) {
    case CheatType::UpgradeAll:
        return UpgradeAll(account);
    case CheatType::SetLevel:
        account.experience =
            static_cast<std::uint32_t>(PlayerProgressionConfig::Instance().GetExperience(static_cast<int>(number(0))));
        return;
    case CheatType::SetRating:
        // Other players hear of it in 16 bits.
        account.rating = static_cast<std::uint32_t>(
            std::clamp<std::int64_t>(number(0), 0, std::numeric_limits<std::uint16_t>::max()));
        return;
    case CheatType::GiveAllQuests:
        return GiveAllQuests(account);
    case CheatType::GiveAchievableQuests:
        // Comes before the loop, so that the quests marked as ready are those that the account has
        // after the refresh.
        Progress::Refresh(player);
        for (Meta::Account::Quest& quest : account.quests)
            quest.ready = true;
        return;
    case CheatType::ResetOfferCooldowns:
        for (Meta::Account::ProductPlacement& placement : account.productPlacements)
            placement.purchasesCount = 0;
        // These entries hold the times before which an offer may not come again. They must be gone
        // before Refresh runs, or it would still find them.
        player.progress.offers.clear();
        return Progress::Refresh(player);
    case CheatType::ClearOffers:
        account.offers.clear();
        return;
    case CheatType::ResetAccount: {
        // The id is carried over because the server finds players by it, and the version stays
        // too. Registration follows the server's clock, including any time it was moved ahead.
        // Clan, friends and competitions lie outside the account and are kept.
        Meta::Account fresh = Goods::NewAccount();
        fresh.playerId = account.playerId;
        fresh.version = account.version;
        fresh.registrationTime = static_cast<std::uint32_t>(player.server.Now());
        account = std::move(fresh);
        player.progress = {};
        return Progress::Refresh(player);
    }
    // One that began so long ago is over, for everybody.
    case CheatType::MoveCompetitionStartTimestamp:
        if (const Data::CompetitionDataId id(static_cast<int>(number(0))); CompetitionDataIdExtensions::GetData(id))
            return Competitions::Finish(player.server, id);
        response.result = UseCheatRequest::ResponseType::CheatError;
        return;
    // The braces are required: without them the later cases would jump past the initialization of
    // telling, which C++ forbids.
    case CheatType::ResetCompetitions: {
        const Competitions::AtOnce telling(player.server);
        player.competitions.clear();
        player.finishedCompetitions.clear();
        return;
    }
    case CheatType::GiveMoney: {
        constexpr std::int64_t most = std::numeric_limits<std::int64_t>::max() / 2; // so that he can still earn some
        // The inner clamp limits the amount before it is added, so a balance of up to most can't
        // overflow. The outer one keeps the sum from 0 to most: 100 with -500 gives 0. Both
        // currencies get the same amount.
        for (std::int64_t* money : {&account.softCurrency, &account.hardCurrency})
            *money = std::clamp<std::int64_t>(*money + std::clamp(number(0), -most, most), 0, most); // or takes it away
        return;
    }
    case CheatType::TestJoinSuitableClan:
        return JoinSomeClan(player);
    case CheatType::NextAbTestGroupId:
        // Goes round through the values 0 to 4, so 4 is followed by 0.
        player.abTestGroup = static_cast<ABTestGroup>((static_cast<int>(player.abTestGroup) + 1) % 5);
        return;
    case CheatType::TakeCompetitionPlace:
        return TakePlace(player, static_cast<int>(number(0)), static_cast<std::size_t>(number(1)));
    case CheatType::TestServerPushes:
        return;
    case CheatType::ActivateClubPass:
        return Goods::Grant(player, {.type = KitRewardType::ClubPass});
    case CheatType::ResetVostrelinId:
        player.email.clear();
        account.emailRegistered = false;
        return;
    case CheatType::ChangeServerTime: // by so many seconds
        return player.server.Advance(static_cast<double>(number(0)));
    case CheatType::UnlockRewardPassRow:
        // Applies to each pass that the account has. The search keeps a row that is already open
        // from being listed twice; rows are numbered in 8 bits.
        for (Meta::Account::RewardPass& pass : account.rewardPasses)
            if (std::ranges::find(pass.rows, number(0), &Meta::Account::RewardPassRow::rowId) == pass.rows.end())
                pass.rows.push_back({.rowId = static_cast<std::uint8_t>(number(0))});
        return;
    case CheatType::SetRewardPassProgress:
        // The first number names the pass, the second is its new progress, with negative ones
        // raised to 0. If he doesn't have that pass, nothing happens and no error is reported.
        if (auto* pass = Goods::Find(account.rewardPasses, Data::RewardPassDataId(static_cast<int>(number(0)))))
            pass->progress = static_cast<std::uint32_t>(
                std::clamp<std::int64_t>(number(1), 0, std::numeric_limits<std::int32_t>::max()));
        return;
    case CheatType::CompleteRewardSquare:
        return CompleteSquare(account);
    default:
        response.result = UseCheatRequest::ResponseType::CheatError;
    }
}

} // namespace

void AddCheatHandlers(RequestServer& server) {
    server.On<UseCheatRequest>(Cheat);
}
