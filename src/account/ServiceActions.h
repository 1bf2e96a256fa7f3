#pragma once

#include "account/AccountCallbacks.h"
#include "config/ids/Ids.h"

#include <cstdint>
#include <string>
#include <utility>

namespace Meta {

struct Account;
struct CompleteEmailAuthRequest;
struct CompleteEmailRegistrationRequest;
struct ConfirmEmailAuthRequest;
struct GetInboxMessagesRequest;
struct GetTopLeaderboardRequest;
struct GetTopPositionRequest;
struct GetZombieModeLeaderboardRequest;
struct StartEmailAuthRequest;
struct StartEmailRegistrationRequest;
struct UpdateInboxMessageStateRequest;
struct UpdateInboxMessagesStateByTypeRequest;
struct MismatchedAccount;
enum class InboxType : std::uint8_t;
enum class InboxMessageStateTransition : std::uint8_t;

} // namespace Meta

namespace Game {

class InboxMessage;

// The player's regions, leaderboards, the account's e-mail address and the inbox, in AccountServices.cpp.
class ServiceActions : public AccountCallbacks {
public:
    // The one account there is.
    static ServiceActions& Instance();

    // Tells the server how well the regions are reached. Those that the player chose by hand come back in a snapshot.
    void UpdateRegionPriorities(const std::vector<std::pair<std::string, int>>& priorities, bool manual,
                                Engine::Action<bool> callback = {});

    void UpdateCountryCode(const std::string& countryCode, Done success = {}, Done failure = {});
    void GetLeaderboard(const std::string& countryCode, Answered<Meta::GetTopLeaderboardRequest> success,
                        Done failure = {});
    void GetZombieModeSquadsLeaderboard(Answered<Meta::GetZombieModeLeaderboardRequest> success, Done failure = {});
    // In the competition, or by rating where none is given.
    void GetTopPosition(Data::CompetitionDataId competitionId, Engine::Action<int> success,
                        Refused<Meta::GetTopPositionRequest> failure = {});
    // The server waits some time before it deletes the account; until then the player can change his mind.
    void ManageAccountRemoval(bool remove, Done success = {}, Done failure = {});
    // The server sends a key to the address; with it the player completes what he began.
    void StartEmailRegistration(const std::string& email, const std::string& language, Done success = {},
                                Refused<Meta::StartEmailRegistrationRequest> failure = {});
    void CompleteEmailRegistration(const std::string& email, const std::string& emailKey, bool newsPermission,
                                   const std::string& language, Rewarded success = {},
                                   Refused<Meta::CompleteEmailRegistrationRequest> failure = {});
    // To an account on another device. Completing it tells whose it is, confirming it changes to it.
    void StartEmailAuth(const std::string& email, const std::string& language, Done success = {},
                        Refused<Meta::StartEmailAuthRequest> failure = {});
    void CompleteEmailAuth(const std::string& email, const std::string& emailKey, const std::string& language,
                           Engine::Action<const Meta::MismatchedAccount&> success = {},
                           Refused<Meta::CompleteEmailAuthRequest> failure = {});
    void ConfirmEmailAuth(const std::string& email, const std::string& emailKey, const std::string& deviceId,
                          Done success = {}, Refused<Meta::ConfirmEmailAuthRequest> failure = {});
    // Those that follow the given one.
    void GetInboxMessages(Meta::InboxType type, const std::string& sortKey, const std::string& messageId,
                          Engine::Action<const std::vector<InboxMessage>&> success = {},
                          Refused<Meta::GetInboxMessagesRequest> failure = {});
    // Who claims rewards takes in the snapshot that comes with them.
    void UpdateInboxMessageState(Meta::InboxType inboxType, const std::string& messageId,
                                 Meta::InboxMessageStateTransition stateTransition,
                                 Engine::Action<const Rewards&, const Meta::Account&> success = {},
                                 Refused<Meta::UpdateInboxMessageStateRequest> failure = {});
    // Of a whole inbox; gives what is left in it.
    void UpdateInboxMessagesStateByType(Meta::InboxType inboxType, Meta::InboxMessageStateTransition stateTransition,
                                        Engine::Action<const Rewards&, const std::vector<InboxMessage>&> success = {},
                                        Refused<Meta::UpdateInboxMessagesStateByTypeRequest> failure = {});
};

} // namespace Game
