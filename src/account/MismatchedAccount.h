#pragma once

#include "config/ids/Ids.h"

#include <cstdint>
#include <string>

namespace Meta {
struct MismatchedAccount;
}

namespace Game {

// The other account to which a login leads, as the player sees it when he has to choose.
struct MismatchedAccount {
    enum class AccountType : std::int32_t { Local = 0, Social = 1, VostrelinId = 2, AppleId = 3 };

    MismatchedAccount() = default;
    MismatchedAccount(const Meta::MismatchedAccount& account, AccountType accountType);

    std::string name; // with the clan's tag
    int rating = 0;
    int experience = 0;
    bool hasPremium = false;
    Data::AvatarId avatarId;
    int avatarFrameLevel = 0;
    int avatarFrameGrade = 0;
    std::int64_t softCurrency = 0;
    std::int64_t hardCurrency = 0;
    std::string countryCode;
    AccountType accountType = AccountType::Social;
};

} // namespace Game
