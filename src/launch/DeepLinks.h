#pragma once

#include "engine/json/Json.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>

// Links that open the game and want something of it: a gift code to be redeemed, an offer to be shown, a friend to be
// named. Some hold only for a time.
namespace Game::DeepLinks {

enum class DeepLinkType : std::int32_t { Undefined = 0, Promotion = 1, Referral = 2, Offer = 3 };

using Query = std::map<std::string, std::string, std::less<>>;

// Of a link such as "quellbrim://open?linkType=Promotion&promocode=LANTERN".
Query ReadQuery(std::string_view link);
// Seconds since 1970 of a date such as "5.3.2022 7:05", in UTC.
std::optional<std::int64_t> ReadTime(std::string_view text);

// True when the link's wish was done. Analytics learn what became of it.
bool TryResolve(const Query& query);
// The link that opened the application and those that are opened while it runs, once the menu can show what they want.
void FollowLinks();

} // namespace Game::DeepLinks
