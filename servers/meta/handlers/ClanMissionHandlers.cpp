#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanTradeMessages.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/ClanMissions.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Rewards.h"
#include "social/clan/ClanMissionData.h"
#include "social/clan/ClansConfig.h"

#include <vector>

using namespace Meta;

namespace {

void TellMissions(ServedPlayer& player) {
    player.clan->UpdateMissions();
    ClanMissionsChangedEvent event;
    event.membershipVersion = player.membershipVersion;
    event.clanVersion = player.clan->clan.version;
    event.missionsTimeout = player.clan->clan.missionsTimeout;
    event.missions = player.clan->MissionsFor(player);
    event.account = player.account;
    player.server.Push(player, event);
}

void TakeHome(ServedPlayer& player, int missionId, const std::vector<Data::HeroId>& heroes) {
    player.clan->UpdateMissions();
    std::vector<Data::HeroId>& at = player.clan->work[missionId].heroes[player.account.playerId];
    for (const Data::HeroId id : heroes)
        if (std::erase(at, id) > 0)
            Goods::Of(player.account.heroes, id).missionId = 0;
    player.clan->UpdateMissions();
}

} // namespace

void AddClanMissionHandlers(RequestServer& server) {
    server.On<GetMyClanMissionsRequest>([](ServedPlayer& player, const auto&, auto&) {
        if (player.clan)
            TellMissions(player);
    });
    server.On<SendHeroesToClanMissionRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum SendHeroesToClanMissionRequest::ResponseType;
        if (!player.clan) {
            response.result = NoClan;
            return;
        }
        player.clan->UpdateMissions();
        const ClanMission* mission = Goods::Find(player.clan->clan.missions, request.missionId);
        if (!mission || mission->state >= ClanMission::State::Failed) {
            response.result = MissionIsFinished;
            return;
        }
        for (const Data::HeroId id : request.heroIds)
            if (const Account::Hero* hero = Goods::Find(player.account.heroes, id);
                !hero || hero->level == 0 || hero->missionId != 0) {
                response.result = HeroIsBusy;
                return;
            }
        for (const Data::HeroId id : request.heroIds) {
            Goods::Of(player.account.heroes, id).missionId = request.missionId;
            player.clan->work[request.missionId].heroes[player.account.playerId].push_back(id);
        }
        player.clan->UpdateMissions();
        player.clan->Changed(&player);
    });
    server.On<TakeHeroesFromClanMissionsRequest>([](ServedPlayer& player, const auto& request, auto&) {
        if (!player.clan)
            return;
        for (const auto& [missionId, heroes] : request.heroesFromClanMissions)
            TakeHome(player, missionId, heroes);
        player.clan->Changed(&player);
    });
    server.On<ClaimClanMissionRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        if (player.clan)
            player.clan->UpdateMissions();
        if (!player.clan || !ClanMissions::TakeDue(*player.clan, request.missionId, player.account.playerId)) {
            response.result = ClaimClanMissionRewardRequest::ResponseType::Failure;
            return;
        }
        if (const auto* data = Game::ClanMissionsPoolsDataCollection::Instance().GetClanMission(request.missionId))
            player.unheardRewards = Goods::Give(player, {ClanMissions::PersonalReward(player, *data)});
        ++player.clan->clan.version;
    });
    // Called back from his mission at once.
    server.On<WakeUpHeroRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum WakeUpHeroRequest::ResponseType;
        Account::Hero* hero = Goods::Find(player.account.heroes, request.heroId);
        if (!hero || hero->missionId == 0 || !player.clan)
            response.result = HeroIsNotOnRest;
        else if (!Goods::Pay(player.account, Currency::Hard,
                             Game::ClansConfig::Instance().GetWakeUpPrice(
                                 Game::HeroIdExtensions::GetData(request.heroId)->rarity)))
            response.result = NotEnoughCurrency;
        else {
            TakeHome(player, hero->missionId, {hero->id});
            player.clan->Changed(); // his answer doesn't tell of the clan
        }
    });
}
