#pragma once

#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "social/clan/Clan.h"

namespace Game {

// What the player does with clans. Each operation sends what it is given, takes in the clan that comes with the answer
// and calls one of two callbacks, which may be left out.
class ClanRequests : public Clan {
public:
    // The one clan there is.
    static ClanRequests& Instance() { return static_cast<ClanRequests&>(Clan::Instance()); }

    // With the server's reason; with none when no answer came.
    template <class Request>
    using Refused = Engine::Action<std::optional<decltype(Request::Response::result)>>;
    // With the seconds after which the player may join again, too.
    template <class Request>
    using NotJoined = Engine::Action<std::optional<decltype(Request::Response::result)>, std::uint32_t>;
    using HeroesOnMission = Meta::TakeHeroesFromClanMissionsRequest::HeroesOnMission;
    using Clans = Engine::Action<const std::vector<Meta::ClanPreviewInfo>&>;

    void CreateClan(const ClanSignature& signature, Success success = {},
                    Refused<Meta::CreateClanRequest> failure = {});
    void JoinClan(const std::string& clanId, Success success = {}, NotJoined<Meta::JoinClanRequest> failure = {});
    void SendClanInvite(const std::string& playerId, Success success = {},
                        Refused<Meta::SendClanInviteRequest> failure = {});
    void RespondToClanInvite(const std::string& clanId, bool accept, Success success = {},
                             NotJoined<Meta::RespondToClanInviteRequest> failure = {});
    // The last member has to say that he means it.
    void LeaveClan(bool ignoreLastMember, Success success = {}, Refused<Meta::LeaveClanRequest> failure = {});
    // The failure callback gets the whole answer, or null.
    void KickClanMember(const std::string& memberId, Success success = {},
                        Engine::Action<const Meta::KickClanMemberRequest::Response*> failure = {});
    void ChangeClanMemberRank(const std::string& memberId, Meta::ClanMemberRole role, Success success = {},
                              Refused<Meta::ChangeClanMemberRoleRequest> failure = {});
    void UpdateClan(Meta::UpdateClanRequest::Attribute attribute, const ClanSignature& signature, Success success,
                    Refused<Meta::UpdateClanRequest> failure);
    // With the shared dialog. Who entered a name or tag that his clan can't have may be asked again.
    void UpdateClan(Meta::UpdateClanRequest::Attribute attribute, const ClanSignature& signature,
                    const Engine::Action<>& askAgain = {});

    void GetClanInfo(const std::string& clanId, Engine::Action<const std::optional<Meta::ClanInfo>&> success,
                     Success failure = {});
    void SearchClans(const std::string& countryCode, const std::string& query, Clans success, Success failure = {});
    void GetClanRecommendations(const std::string& countryCode, Clans success, Success failure = {});
    void GetClanLeaderboard(const std::string& countryCode, Clans success, Success failure = {});

    void SendHeroesToClanMission(const std::vector<Data::HeroId>& heroIds, ClanMissionId missionId,
                                 Success success = {}, Refused<Meta::SendHeroesToClanMissionRequest> failure = {});
    void TakeHeroFromClanMission(const std::vector<HeroesOnMission>& heroesOnMissions, Success success = {},
                                 Success failure = {});
    void ClaimClanMissionReward(ClanMissionId missionId, Success success = {},
                                Refused<Meta::ClaimClanMissionRewardRequest> failure = {});
    void WakeUpHero(Data::HeroId heroId, Success success = {}, Refused<Meta::WakeUpHeroRequest> failure = {});

    // Purchases and sales, in ClanPurchases.cpp. Of upgrades the next level is bought, whatever the
    // caller had in mind: levels and prices are for analytics.

    void DonateToIncreaseClanCapacity(std::uint8_t desiredCapacity, Meta::Currency priceType, int donation,
                                      Success success = {},
                                      Refused<Meta::DonateToIncreaseClanCapacityRequest> failure = {});
    void BuyClanCapacityIncrease(std::uint8_t desiredCapacity, int price, Success success = {},
                                 Refused<Meta::BuyClanCapacityIncreaseRequest> failure = {});
    void BuyClanMissionSlot(int poolLevel, int price, Success success = {},
                            Refused<Meta::BuyClanMissionSlotRequest> failure = {});
    void BuyClanTagColor(std::uint8_t color, int price, Success success = {},
                         Refused<Meta::BuyClanTagColorRequest> failure = {});
    void BuyClanShopItem(int itemId, bool isEliteItem, Success success = {},
                         Refused<Meta::BuyClanShopItemRequest> failure = {});
    // Asks the player first.
    void TryToBuyClanShopItem(int itemId, bool isEliteItem);

    void CreateClanSale(Data::ClanSaleId clanSaleId, Success success = {},
                        Refused<Meta::CreateClanSaleRequest> failure = {});
    void RequestClanSale(Success success = {}, Success failure = {});
    void ClaimClanSaleGift(Engine::Action<const std::vector<Meta::KitReward>&> success,
                           Refused<Meta::ClaimClanSaleGiftRequest> failure = {});

private:
    template <class Response, class Failure>
    void TakeJoined(const Response& response, std::string_view joinType, const Success& success,
                    const Failure& failure);
};

} // namespace Game
