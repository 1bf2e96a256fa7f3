/*
 * Keeps the player's clan up to date from two sides: events that the server sends, and requests
 * that the client makes at limited intervals. RegisterMetaServerEventHandlers ties both to the
 * connection, and everything else follows from its callbacks or from direct calls. The times of
 * the last requests are shared state that holds back repeated asking, unless a caller forces it.
 * News of a sale is taken directly only if it concerns the clan stored in the prefs; otherwise the
 * state is requested anew.
 */
#include "account/AccountOperation.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "session/ClientManager.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace Game {

using namespace AccountOperation;
using Engine::EnumName, Engine::Log;
using Engine::Time;

namespace {

// Without an earlier time nothing is within the interval, so a first request passes. The end
// counts as within: with 30 seconds after 100, 130 is still held back and 131 is not.
bool IsWithin(const std::optional<double>& last, int seconds) {
    return last && Time::UtcNow() - *last <= seconds;
}

} // namespace

void Clan::RegisterMetaServerEventHandlers() {
    Meta::ServerConnection& connection = *Meta::ServerConnection::Instance();
    // And is told again of what he may have put off. His clan comes first.
    const auto hasJustCome = std::make_shared<bool>(false);
    connection.RegisterEventHandler<Meta::ClanChangedEvent>([](Meta::ClanChangedEvent& event) { TakeIn(event); });
    connection.RegisterEventHandler<Meta::ClanInvitesEvent>([this, hasJustCome](Meta::ClanInvitesEvent& event) {
        // Read and cleared before the early return, so the first invites event after a connect
        // uses the flag up even when the player has a clan.
        const bool isReminder = std::exchange(*hasJustCome, false);
        if (!_isEmpty)
            return;
        const auto clan = [](const Meta::ClanInvite& invite) { // also told when somebody has joined or left it
            return std::pair(invite.clan.clanId, invite.clan.membersCount);
        };
        // The order of the invites doesn't matter. If only a member count differs, the lists don't
        // match, and so a clan that somebody joined isn't taken for a repeated invitation.
        const bool areKnown = std::ranges::is_permutation(_invites, event.invites, {}, clan, clan);
        _invites = event.invites;
        onInvitesChanged.Raise();
        // An unchanged list outside the reminder after a connect means that a clan has invited him
        // again. The handlers get a copy, which stays valid even if _invites changes meanwhile.
        if (areKnown && !isReminder && !_invites.empty())
            onInvitedAgain.Raise(Meta::ClanInvite(_invites.back())); // the newest stands last
    });
    connection.RegisterEventHandler<Meta::ClanMissionsChangedEvent>([this](Meta::ClanMissionsChangedEvent& event) {
        Init(event);
        OnChanged();
        Account::Instance().Init(event.account, true);
    });
    connection.RegisterEventHandler<Meta::ClanSaleStateChangedEvent>([this](Meta::ClanSaleStateChangedEvent& event) {
        InitClanSaleState(event);
        OnChanged();
    });
    // Others may have bought while he was away, and his own purchase may have lost its answer.
    Meta::ServerConnection::OnConnect().Add([this, hasJustCome] {
        *hasJustCome = true;
        if (!_isEmpty)
            GetClanSaleState();
    });
    Engine::World::Current().AddCall(Engine::Phase::Late, {this, &Clan::AskForDueMissions});
    // Another player's clan would seem newer than his own.
    Account::OnPlayerIdChanged().Add(this, &Clan::Clear);
}

// Nobody needs them in the middle of a match.
void Clan::AskForDueMissions() {
    if (ShouldUpdateMissions() && ClientManager::Instance()->IsIdle())
        GetMyClanMissions(false);
}

void Clan::GetMyClan(bool force) {
    // Forgetting the last time is enough to get past the interval check in TryToGetMyClan.
    if (force)
        _lastGetMyClanTime.reset();
    TryToGetMyClan({}, {});
}

// False means that the request was held back; then neither callback is called, so the caller must
// not wait for one.
bool Clan::TryToGetMyClan(Success responseCallback, Success failureCallback) {
    if (IsWithin(_lastGetMyClanTime, ClansConfig::Instance().clanUpdateInterval))
        return false;
    // Set before the answer comes, so a request that fails also has to wait out the interval
    // before the next.
    _lastGetMyClanTime = Time::UtcNow();
    Send(Meta::GetMyClanRequest(), failureCallback,
         [responseCallback](Meta::GetMyClanRequest::Response&) { responseCallback(); });
    return true;
}

void Clan::GetMyClanMissions(bool force) {
    const ClansConfig& config = ClansConfig::Instance();
    const double now = Time::UtcNow();
    const bool hasEnded =
        _firtGetMyClanMissionsTime && now - *_firtGetMyClanMissionsTime >= config.clanMissionsUpdateTimeout;
    if (!force && (hasEnded || IsWithin(_lastGetMyClanMissionsTime, config.clanMissionsUpdateInterval)))
        return;
    _firtGetMyClanMissionsTime = _lastGetMyClanMissionsTime = now;
    Send(Meta::GetMyClanMissionsRequest(), Success(), [](Meta::GetMyClanMissionsRequest::Response&) {});
}

void Clan::InitClanSale(const std::optional<Meta::ClanSaleState>& saleState) {
    ActiveClanSaleState::Instance().Init(saleState);
}

void Clan::InitClanSaleState(const Meta::ClanSaleStateChangedEvent& event) {
    // Compares with the clan stored by SerializeClanId. As long as the player's clan isn't stored
    // there, events about it lead to a request as well.
    if (IsNewClanId(event.clanSaleState.activeClanStatus.clanId))
        GetClanSaleState(); // it is about another clan
    else
        InitClanSale(event.clanSaleState);
}

void Clan::GetClanSaleState(Success success, Success failure) {
    // A missing answer and a refusal both end in failure(), but are logged differently so that
    // they can be told apart.
    const Success unanswered = [failure] {
        Log::Info("GetClanSaleStateRequest timeout.");
        failure();
    };
    // The callbacks are captured by value because the answer comes after this method has returned.
    Send(Meta::GetClanSaleStateRequest(), unanswered, [=, this](Meta::GetClanSaleStateRequest::Response& response) {
        if (IsRefused(response)) {
            Log::Info("GetClanSaleStateRequest: {0}", EnumName(response.result));
            return failure();
        }
        InitClanSale(response.clanSaleState);
        success();
    });
}

} // namespace Game
