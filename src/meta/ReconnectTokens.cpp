/*
 * Stores reconnect tokens in the preferences, one for each address and player, along with the last
 * player of each address. Forget deletes only the token and leaves the last player in place.
 */
#include "meta/ReconnectTokens.h"

#include "core/util/PrefsUtils.h"

namespace Meta {

namespace {

using Utils::PrefsUtils;

std::string LastPlayerKey(std::string_view address) {
    return "reconnectPlayer " + std::string(address);
}

// Address A and player 7 give "reconnectToken A 7". Tokens already stored are lost to Find if this
// form changes.
std::string TokenKey(std::string_view address, std::string_view playerId) {
    return "reconnectToken " + std::string(address) + " " + std::string(playerId);
}

} // namespace

ReconnectTokens::Pass ReconnectTokens::Find(std::string_view address, const std::optional<std::string>& playerId) {
    // Only a missing id is replaced by the last player; an empty one that was given stays empty,
    // and no token is looked up.
    Pass pass{.playerId = playerId ? *playerId : PrefsUtils::GetString(LastPlayerKey(address))};
    if (!pass.playerId.empty())
        pass.token = PrefsUtils::GetString(TokenKey(address, pass.playerId));
    return pass;
}

void ReconnectTokens::Keep(std::string_view address, const Pass& pass) {
    PrefsUtils::SetString(LastPlayerKey(address), pass.playerId, false);
    PrefsUtils::SetString(TokenKey(address, pass.playerId), pass.token);
}

void ReconnectTokens::Forget(std::string_view address, std::string_view playerId) {
    PrefsUtils::DeleteKey(TokenKey(address, playerId));
}

} // namespace Meta
