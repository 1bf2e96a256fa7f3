#pragma once

#include "meta/Message.h"
#include "meta/Wire.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/ClanRecords.h"
#include "meta/messages/Rewards.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

// The forms that many replies share. Each result enumeration belongs to its request; 0 is always the success.

#define RESPONSE_FORM(C)                                                                                               \
    static const Engine::Type StaticType;                                                                              \
    static const Engine::Field reflectedFields[];                                                                      \
    using Self = C;                                                                                                    \
    const Engine::Type& GetType() const override;

struct EmptyResponse : AbstractResponse {
    REFLECTED(EmptyResponse)
};

struct AccountResponse : AbstractResponse {
    REFLECTED(AccountResponse)

    AccountCopy account;
};

struct RewardsResponse : AccountResponse {
    REFLECTED(RewardsResponse)

    std::vector<KitReward> rewards;
    std::string inboxMessageId; // holds the rewards until the player has seen them
};

template <class ResponseType>
struct ResultResponse : AbstractResponse {
    RESPONSE_FORM(ResultResponse)

    ResponseType result{};
};

template <class ResponseType>
struct ResultAccountResponse : ResultResponse<ResponseType> {
    RESPONSE_FORM(ResultAccountResponse)

    AccountCopy account;
};

// Something was there to be taken.
template <class ResponseType>
struct ClaimResponse : ResultAccountResponse<ResponseType> {
    RESPONSE_FORM(ClaimResponse)

    std::vector<KitReward> rewards;
    std::string inboxMessageId; // holds the rewards until the player has seen them
};

// What the client wanted rests on configuration that may be outdated; then the newer one comes along.
template <class ResponseType = BuyResult, ResponseType outdated = ResponseType::PossibleDataMismatch>
struct UpdatingResponse : ResultAccountResponse<ResponseType> {
    RESPONSE_FORM(UpdatingResponse)

    DataPatch patch;
};

template <class ResponseType = BuyResult>
struct BuyResponse : UpdatingResponse<ResponseType> {
    RESPONSE_FORM(BuyResponse)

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
    RESPONSE_FORM(ClanResponse)

    std::uint32_t membershipVersion = 0;
    std::optional<Clan> clan;
};

template <class ResponseType>
struct ClanAccountResponse : ClanResponse<ResponseType> {
    RESPONSE_FORM(ClanAccountResponse)

    AccountCopy account;
};

} // namespace Meta
