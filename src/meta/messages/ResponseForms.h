#pragma once

#include "meta/Message.h"
#include "meta/Wire.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanRecords.h"
#include "meta/messages/Rewards.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

// The forms that many replies share. Each result enumeration belongs to its request; 0 is always the success.

struct EmptyResponse : AbstractResponse {
    REFLECTED(EmptyResponse)
};

struct AccountResponse : AbstractResponse {
    REFLECTED(AccountResponse)

    Account account;
};

struct RewardsResponse : AccountResponse {
    REFLECTED(RewardsResponse)

    std::vector<KitReward> rewards;
    std::string inboxMessageId; // holds the rewards until the player has seen them
};

template <class ResponseType>
struct ResultResponse : AbstractResponse {
    REFLECTED(ResultResponse)

    ResponseType result{};
};

template <class ResponseType>
struct ResultAccountResponse : ResultResponse<ResponseType> {
    REFLECTED(ResultAccountResponse)

    Account account;
};

// Something was there to be taken.
template <class ResponseType>
struct ClaimResponse : ResultAccountResponse<ResponseType> {
    REFLECTED(ClaimResponse)

    std::vector<KitReward> rewards;
    std::string inboxMessageId; // holds the rewards until the player has seen them
};

// What the client wanted rests on configuration that may be outdated; then the newer one comes along.
template <class ResponseType = BuyResult, ResponseType outdated = ResponseType::PossibleDataMismatch>
struct UpdatingResponse : ResultAccountResponse<ResponseType> {
    REFLECTED(UpdatingResponse)

    DataPatch patch;
};

template <class ResponseType = BuyResult>
struct BuyResponse : UpdatingResponse<ResponseType> {
    REFLECTED(BuyResponse)

    std::vector<KitReward> rewards;
    std::string inboxMessageId; // holds the rewards until the player has seen them
};

struct PaidBuyResponse : BuyResponse<> {
    REFLECTED(PaidBuyResponse)

    std::string paymentInfo;
};

// A purchase that grants nothing at once.
struct PaymentResponse : UpdatingResponse<> {
    REFLECTED(PaymentResponse)

    std::string paymentInfo;
};

// The player's own clan as it is now; none for a player without one.
template <class ResponseType>
struct ClanResponse : ResultResponse<ResponseType> {
    REFLECTED(ClanResponse)

    std::uint32_t membershipVersion = 0;
    std::optional<Clan> clan;
};

template <class ResponseType>
struct ClanAccountResponse : ClanResponse<ResponseType> {
    REFLECTED(ClanAccountResponse)

    Account account;
};

#define REFLECT_FORM(C, Base, ...)                                                                                     \
    template <class ResponseType>                                                                                      \
    const Engine::Field C<ResponseType>::reflectedFields[] = {__VA_ARGS__, Engine::Field{}};                           \
    template <class ResponseType>                                                                                      \
    constinit const Engine::Type C<ResponseType>::StaticType =                                                         \
        Engine::Detail::ClassType<C, Base>(reflectedFields, sizeof(reflectedFields) / sizeof(Engine::Field) - 1);

REFLECT_FORM(ResultResponse, AbstractResponse, FIELD(result))
REFLECT_FORM(ResultAccountResponse, ResultResponse<ResponseType>, FIELD(account))
REFLECT_FORM(ClaimResponse, ResultAccountResponse<ResponseType>, FIELD(rewards, WHEN(self.result == ResponseType{})),
             FIELD(inboxMessageId, WHEN(self.result == ResponseType{})))
REFLECT_FORM(BuyResponse, UpdatingResponse<ResponseType>, FIELD(rewards, WHEN(self.result == ResponseType{})),
             FIELD(inboxMessageId, WHEN(self.result == ResponseType{})))
REFLECT_FORM(ClanResponse, ResultResponse<ResponseType>, FIELD(membershipVersion), FIELD(clan))
REFLECT_FORM(ClanAccountResponse, ClanResponse<ResponseType>, FIELD(account))
#undef REFLECT_FORM

template <class ResponseType, ResponseType outdated>
const Engine::Field UpdatingResponse<ResponseType, outdated>::reflectedFields[] = {
    FIELD(patch, WHEN(self.result == outdated))};
template <class ResponseType, ResponseType outdated>
constinit const Engine::Type UpdatingResponse<ResponseType, outdated>::StaticType =
    Engine::Detail::ClassType<UpdatingResponse, ResultAccountResponse<ResponseType>>(reflectedFields, 1);

} // namespace Meta
