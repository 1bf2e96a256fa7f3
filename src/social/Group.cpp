#include "social/Group.h"

#include "account/Account.h"
#include "account/AccountOperation.h"
#include "battle/BattlePlayer.h"
#include "config/settings/VersionsConfig.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "guide/Operation.h"
#include "meta/ServerConnectionMain.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SocialMessages.h"
#include "session/ClientManager.h"
#include "session/LeaveQuestion.h"
#include "social/AccountInfoExtensions.h"
#include "social/Friends.h"
#include "social/GroupRequests.h"
#include "social/NotificationManager.h"
#include "social/SquadReadiness.h"
#include "social/SquadRoom.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>

namespace Game {

using AccountOperation::Send;
using Engine::Format, Engine::Log;
using Meta::GroupInfo, Meta::GroupMember, Meta::ServerConnection;

namespace {

constinit const Engine::WorldLocal<GroupRequests> theGroup;
// Whom all others have left has no squad any more once he logs in again. What he hasn't read of them stays.
constinit const Engine::WorldLocal<std::string> endedSquad;

const std::string& IdOf(const GroupMember& member) {
    return member.accountInfo.playerId;
}
const std::string& IdOf(const Meta::AccountInfo& player) {
    return player.playerId;
}

std::string MateLeftId(const std::string& mateId) {
    return "mate_left_" + mateId;
}

std::string LeadsId(const std::string& formerLeaderId) {
    return "leads_squad_" + formerLeaderId;
}

bool IsOffline(const GroupMember& member) {
    return member.accountInfo.playerStatus == Meta::AccountInfo::PlayerStatus::Offline;
}

// Whoever reads it only after his match may have his mate back by then.
void RenewLeadNews(const GroupInfo& squad) {
    const NotificationManager& news = *NotificationManager::Instance();
    for (const GroupMember& mate : GroupInfoExtensions::GetFullGroup(squad))
        if (AbstractNotificationMessage* lead = IsOffline(mate) ? nullptr : news.Find(LeadsId(IdOf(mate)))) {
            lead->descriptionLocalizationKey = "friends_screen_leads";
            news.Renew(*lead);
        }
}

template <class Player>
std::string Lines(std::string_view format, const std::vector<Player>& players) {
    std::string text;
    for (std::size_t i = 0; i < players.size(); ++i)
        text += Format(format, i, IdOf(players[i])) + "\n";
    return text;
}

// For the log.
std::string Describe(const GroupInfo& group) {
    return Format("groupId: {0}\ngroupType: {1}\nleader.accountInfo.playerId: {2}\nversion: {3}\n", group.groupId,
                  static_cast<int>(group.groupType), IdOf(group.leader), group.version) +
           Format("gi.members.Length: {0}\n", group.members.size()) + Lines("member{0}: {1}", group.members) +
           Format("gi.invitees.Length: {0}\n", group.invitees.size()) + Lines("invitee{0}: {1}", group.invitees);
}

void ReportGroup(std::string_view event, int groupSize) {
    Report(event, {{"groupSize", groupSize}});
}

// Of two lists of the same length the order doesn't count.
template <class Player>
bool HaveSamePlayers(const std::vector<Player>& a, const std::vector<Player>& b) {
    return a.size() == b.size() && std::all_of(a.begin(), a.end(), [&](const Player& player) {
               return std::any_of(b.begin(), b.end(), [&](const Player& other) { return IdOf(other) == IdOf(player); });
           });
}

} // namespace

std::vector<GroupMember> GroupInfoExtensions::GetFullGroup(const GroupInfo& group) {
    std::vector<GroupMember> all = {group.leader};
    all.insert(all.end(), group.members.begin(), group.members.end());
    return all;
}

Group& Group::Instance() {
    return *theGroup;
}

bool Group::IsGroupContainsPlayer(const std::string& playerId, const std::optional<GroupInfo>& group) {
    if (!group)
        return false;
    const std::vector<GroupMember> all = GroupInfoExtensions::GetFullGroup(*group);
    return std::any_of(all.begin(), all.end(), [&](const GroupMember& member) { return IdOf(member) == playerId; });
}

std::optional<GroupMember> Group::GetGroupMember(const std::string& playerId) const {
    if (_groupInfo)
        for (const GroupMember& member : GroupInfoExtensions::GetFullGroup(*_groupInfo))
            if (IdOf(member) == playerId)
                return member;
    return std::nullopt;
}

bool Group::IsInvited(const std::string& playerId) const {
    return _groupInfo && std::ranges::count(_groupInfo->invitees, playerId, &Meta::AccountInfo::playerId) > 0;
}

bool Group::IsWantedAltogether(const GroupInfo& there) const {
    return !_groupInfo || std::ranges::all_of(GroupInfoExtensions::GetFullGroup(*_groupInfo), [&](const auto& mate) {
        return IdOf(mate) == Account::Instance().PlayerId() || IsGroupContainsPlayer(IdOf(mate), there) ||
               std::ranges::count(there.invitees, IdOf(mate), &Meta::AccountInfo::playerId) > 0;
    });
}

const GroupMember& Group::LocalPlayerInfo() {
    static const GroupMember nobody;
    if (_localPlayerInfo)
        return *_localPlayerInfo;
    if (!_groupInfo) {
        Log::Error("LocalPlayerInfo getter execution failure (1): GroupInfo is NULL");
        return nobody;
    }
    const std::string& playerId = Account::Instance().PlayerId();
    _localPlayerInfo = GetGroupMember(playerId);
    if (_localPlayerInfo)
        return *_localPlayerInfo;
    std::string players = Format(" leader: \"{0}\"", IdOf(_groupInfo->leader));
    for (std::size_t i = 0; i < _groupInfo->members.size(); ++i)
        players += Format(" member{0}: \"{1}\"", i, IdOf(_groupInfo->members[i]));
    Log::Error("LocalPlayerInfo getter execution failure (2): no valid player info was found in group for \"{0}\" "
               "player id.\nGroup members:\n{1}===== LAST GROUP INFO UPDATE =====\n{2}\n==========",
               playerId, players, _lastUpdate);
    return nobody;
}

void Group::UpdateInfo(const std::optional<GroupInfo>& group, bool checkGroupId, bool force) {
    if (group && FeatureFlagsConfig::Instance().DetectPlayerPresenceInGroupDuringInfoUpdate() &&
        !IsGroupContainsPlayer(Account::Instance().PlayerId(), group)) {
        Log::Error("{0} execution failure (1.0): local player is not found in group info\n{1}", "UpdateInfo",
                   Describe(*group));
        return;
    }
    const bool isSameGroup = _groupInfo && group && _groupInfo->groupId == group->groupId;
    const bool isKnown = isSameGroup && _groupInfo->version >= group->version;
    if (!force && _isInitialized && (isKnown || (checkGroupId && !isSameGroup))) {
        if (isSameGroup)
            ReportDifferences(*group);
        return;
    }
    _lastUpdate = group ? Describe(*group) : _lastUpdate + "... groupInfo nullified\n";
    _isInitialized = true;
    _localPlayerInfo.reset();
    _groupInfo = group;
    _leaderId = group ? IdOf(group->leader) : std::string();
    std::erase_if(_takenAlong, [this](const Meta::AccountInfo& mate) { return IsAlreadyMember(mate.playerId); });
    WithdrawOutdatedMessages();
    onChanged.Raise(_groupInfo);
}

void Group::WithdrawOutdatedMessages() const {
    if (!NotificationManager::HasInstance())
        return;
    NotificationManager::Instance()->Withdraw([this](const AbstractNotificationMessage& message) {
        if (const auto* news = dynamic_cast<const PassingMessage*>(&message))
            return news->isOver && news->isOver();
        if (dynamic_cast<const FriendsAcceptedMessage*>(&message))
            return !HasSquadRoom();
        // Who is here now has left the squad into which he invited the player.
        const auto* invite = dynamic_cast<const GroupInviteMessage*>(&message);
        return invite && IsAlreadyMember(IdOf(invite->groupInfo.leader));
    });
    if (!_groupInfo)
        return;
    // Whoever invited them, new friends needn't be offered a place any more.
    const auto withdrawOffer = [](const auto& player) {
        NotificationManager::Instance()->Withdraw(Friends::SquadOfferId(IdOf(player)));
    };
    std::ranges::for_each(GroupInfoExtensions::GetFullGroup(*_groupInfo), withdrawOffer);
    std::ranges::for_each(_groupInfo->invitees, withdrawOffer);
}

namespace {

// Until he is back, or the player elsewhere.
void TellAbout(const std::string& mateId, const char* textKey, const std::string& groupId, std::string name) {
    NotificationManager::Instance()->TellInPassing(MateLeftId(mateId), textKey, std::move(name), [mateId, groupId] {
        const Group& squad = Group::Instance();
        return (squad.Info() ? squad.Info()->groupId : *endedSquad) != groupId || squad.IsAlreadyMember(mateId);
    });
}

} // namespace

void Group::TakeNews(const std::optional<GroupInfo>& group, bool checkGroupId) {
    const std::optional<GroupInfo> before = _groupInfo;
    UpdateInfo(group, checkGroupId, false);
    if (!before || !_groupInfo || before->groupId != _groupInfo->groupId)
        return;
    const auto tell = [this](const char* textKey, const Meta::AccountInfo& player) {
        if (!IsAlreadyMember(player.playerId))
            TellAbout(player.playerId, textKey, _groupInfo->groupId, AccountInfoExtensions::Name(player));
    };
    for (const GroupMember& member : GroupInfoExtensions::GetFullGroup(*before))
        tell("friends_screen_mate_left", member.accountInfo);
    for (const Meta::AccountInfo& invitee : before->invitees)
        if (!IsInvited(invitee.playerId))
            tell("friends_screen_invitee_stays_away", invitee);
    const auto leads = [this] {
        return _leaderId == Account::Instance().PlayerId();
    };
    const std::optional<GroupMember> former = GetGroupMember(IdOf(before->leader));
    if (leads() && former && IdOf(*former) != _leaderId)
        NotificationManager::Instance()->TellInPassing(
            LeadsId(IdOf(*former)), IsOffline(*former) ? "friends_leader_offline" : "friends_screen_leads",
            AccountInfoExtensions::Name(former->accountInfo), [leads] { return !leads(); });
    else
        RenewLeadNews(*_groupInfo);
}

// What he writes or is asked just now stays.
void Group::TellExclusion(const std::string& leaderId) {
    const std::string squad = std::exchange(*endedSquad, {});
    if (!Announcements::Is(Moment::InMenu))
        return TellAbout(leaderId, "friends_screen_kicked", {}, {});
    Announcements::Tell({.message = TextsManager::GetText("friends_screen_kicked"),
                         .ok = {{}},
                         .isOver =
                             [squad] { // whom it awaits reads that instead
                                 return !squad.empty() && NotificationManager::Instance()->Find(squad);
                             }},
                        Announcement::Rank::Others);
}

void Group::ReportDifferences(const GroupInfo& received) const {
    const GroupInfo& known = *_groupInfo;
    const auto report = [](std::string_view code, const std::string& difference) {
        Log::Error("UpdateInfo execution failure ({0}): group info considered equal but there are differences in its "
                   "data{1}",
                   code, difference);
    };
    const auto compare = [&](std::string_view code, std::string_view name, const auto& a, const auto& b) {
        if (a != b)
            report(code, Format("\n giOld.{0}: {1} --- giNew.{0}: {2}\n giOld.version: {3} --- giNew.version: {4}",
                                name, a, b, known.version, received.version));
    };
    compare("1.2", "groupType", static_cast<int>(known.groupType), static_cast<int>(received.groupType));
    compare("1.3", "leader.isReady", known.leader.isReady, received.leader.isReady);
    compare("1.4", "leader.accountInfo.playerId", IdOf(known.leader), IdOf(received.leader));
    if (!HaveSamePlayers(known.members, received.members))
        report("4", "\n" + Lines("oldMember{0}: {1}", known.members) + Lines("newMember{0}: {1}", received.members));
    if (!HaveSamePlayers(known.invitees, received.invitees))
        report("5",
               "\n" + Lines("oldInvitee{0}: {1}", known.invitees) + Lines("newInvitee{0}: {1}", received.invitees));
}

void Group::KickGroup(const std::string& groupId) {
    if (_groupInfo && _groupInfo->groupId == groupId)
        Clear();
}

void Group::Clear() {
    _groupInfo.reset();
    _lastUpdate += "... groupInfo nullified\n";
    _localPlayerInfo.reset();
    _leaderId.clear();
    WithdrawOutdatedMessages();
    onChanged.Raise(_groupInfo);
}

void Group::RegisterMetaServerEventHandlers() {
    ServerConnection::Instance()->RegisterEventHandler<Meta::GroupChangedEvent>(
        [](Meta::GroupChangedEvent& event) { Instance().TakeNews(event.group, true); });
    Meta::ServerConnectionMain::OnLogin().Add([](const Meta::AuthRequest::Response& response) {
        const std::optional<GroupInfo> known = Instance().Info();
        const bool hasEnded = known && !response.group;
        if (hasEnded)
            *endedSquad = known->groupId;
        Instance().TakeNews(response.group, false);
        // While the line was broken he was removed, or all others have left.
        if (hasEnded && !known->members.empty() && IsGroupContainsPlayer(Account::Instance().PlayerId(), known))
            Instance().TellExclusion(IdOf(known->leader));
    });
}

void GroupRequests::SendGroupInvite(const std::string& inviteeId, Meta::GroupType type,
                                    Answered<Meta::SendGroupInviteRequest> success, Failure failure) {
    using Request = Meta::SendGroupInviteRequest;
    Request request;
    request.inviteeId = inviteeId;
    request.groupType = type;
    Send(request, failure, [this, success](Request::Response& response) {
        if (response.result <= Request::ResponseType::GroupInviteesLimitExceeded) {
            UpdateInfo(response.group, false, false);
            ReportGroup("SendGroupInvite", GroupInfoExtensions::GroupSize(response.group));
        }
        success(response);
    });
}

void GroupRequests::SendGroupInvite(const std::string& inviteeId, const std::string& playerName,
                                    Engine::Action<> closed) {
    const bool isZombieMode = ClientManager::Instance()->IsZombieModeActive();
    SendGroupInvite(inviteeId, isZombieMode ? Meta::GroupType::Zombie : Meta::GroupType::Default, playerName, closed);
}

void GroupRequests::SendGroupInvite(const std::string& inviteeId, Meta::GroupType type, const std::string& playerName,
                                    Engine::Action<> closed) {
    using Request = Meta::SendGroupInviteRequest;
    using enum Request::ResponseType;
    const auto say = [closed](const char* key, bool isPassing = false) {
        return [closed, key, isPassing] {
            Popups().ShowDialogMessage({.message = TextsManager::GetText(key),
                                        .ok = {{.onClick = closed}},
                                        .isPassing = isPassing,
                                        .isRefusal = !isPassing});
        };
    };
    const auto olderVersion = [playerName] {
        Popups().Refuse(TextsManager::GetTextFormat("friends_screen_invite_to_squad_older_version", playerName,
                                                    UIConfig::Instance().GoldColorHex()));
    };
    UI::Operation<Request>{
        .refusals = {{Success, say("friends_screen_invite_sent", true)},
                     {GroupMembersLimitExceeded, say("friends_screen_group_members_limit_exceeded")},
                     {GroupInviteesLimitExceeded, say("friends_screen_group_invitees_limit_exceeded")},
                     {InviteeOlderVersion, olderVersion},
                     {InviteeNewerVersion,
                      [] {
                          IScreens::Current()->ShowUpdateGameDialog(false);
                      }}}}
        .Run([this, inviteeId, type](auto, auto told) {
            SendGroupInvite(
                inviteeId, type, [told](const Request::Response& response) { told(response.result); },
                [told] { told(); });
        });
}

namespace {

bool IsSearching() {
    return ClientManager::Instance()->State() == ClientManager::ClientState::SearchingMatch;
}

void SendAcceptance(const GroupInfo& group) {
    using Request = Meta::RespondToGroupInviteRequest;
    using enum Request::ResponseType;
    Popups().ShowPerformingOperationMessage();
    const auto joined = [type = group.groupType, id = group.groupId,
                         inviter = IdOf(group.leader)](const Request::Response& response) {
        const auto result = response.result;
        IScreens& ui = *IScreens::Current();
        ClientManager& session = *ClientManager::Instance();
        if (result != GroupIsFull) // a place may be free again soon
            NotificationManager::Instance()->Withdraw(id);
        if (result != Success && Group::Instance().IsAlreadyMember(inviter)) // by the player's own invitation
            return ui.HideDialog();
        switch (result) {
        case GroupIsFull:
            return ui.Popups().Refuse(
                TextsManager::GetTextFormat("friends_screen_group_is_full", Group::GroupMaxSize(type)));
        case GroupInviteExpired:
            return ui.Popups().Refuse(TextsManager::GetText("friends_screen_group_invite_expired"));
        case Success:
            ui.HideDialog();
            if (!session.CanLeaveMatch()) // its result leads back
                return;
            if (type == Meta::GroupType::Zombie) {
                session.LeaveMatch(true);
                ui.ActivateZombieModeScreen(false);
            } else if (session.IsZombieModeActive()) {
                if (!session.IsIdle())
                    session.LeaveMatch(true);
                ui.ActivateStartScreen();
            }
        }
    };
    GroupRequests::Instance().RespondToGroupInvite(group.groupId, true, joined, UI::SayDisconnected());
}

// The way to the zombies leads out of a match against bots.
void JoinGroup(const GroupInfo& group) {
    const auto staysInMatch = [] {
        const ClientManager& session = *ClientManager::Instance();
        return session.IsIdle() || IsSearching() || !session.CanLeaveMatch();
    };
    if (group.groupType != Meta::GroupType::Zombie || staysInMatch())
        return SendAcceptance(group);
    Popups().ShowDialogMessage({.message = LeaveQuestion(),
                                .stake = UI::DialogStake::Loss,
                                .confirm = {{.label = TextsManager::GetText("leave_match_confirm"),
                                             .onClick =
                                                 [group] {
                                                     SendAcceptance(group);
                                                 }}},
                                .cancel = {{}},
                                .isOver = [staysInMatch, id = group.groupId] {
                                    return staysInMatch() || !NotificationManager::Instance()->Find(id);
                                }});
}

void AcceptGroupInvite(const GroupInfo& group) {
    Group& own = Group::Instance();
    if (!own.IsGroupActive() || own.IsAlreadyMember(IdOf(group.leader)))
        return JoinGroup(group);
    if (own.LocalPlayerInfo().isReady)
        return Popups().Refuse(TextsManager::GetText("dialog_message_cant_leave_group_while_ready"));
    if (own.IsWantedAltogether(group))
        return JoinGroup(group);
    Popups().ShowDialogMessage(
        {.message = TextsManager::GetTextFormat("friends_screen_change_squad_message",
                                                ClansConfig::FixString(group.leader.accountInfo.name)),
         .confirm = {{.onClick =
                          [group] {
                              JoinGroup(group);
                          }}},
         .cancel = {{}},
         .isOver = [id = group.groupId] {
             return !NotificationManager::Instance()->Find(id);
         }});
}

void RefuseGroupInvite(const std::string& groupId) {
    Popups().ShowPerformingOperationMessage();
    const auto hide = [](const auto&...) {
        IScreens::Current()->HideDialog();
    };
    GroupRequests::Instance().RespondToGroupInvite(groupId, false, hide, hide);
    NotificationManager::Instance()->HideCurrentMessage();
}

} // namespace

void GroupRequests::InviteDialog(const std::string& playerName, const std::string& playerId) {
    if (!HasSquadRoom())
        return UI::Say("friends_screen_group_members_limit_exceeded")();
    const auto invite = [this, playerName, playerId] {
        SendGroupInvite(playerId, playerName);
    };
    Popups().ShowDialogMessage({.message = TextsManager::GetTextFormat("friends_screen_add_to_squad", playerName,
                                                                       UIConfig::Instance().GoldColorHex()),
                                .confirm = {{.onClick = invite}},
                                .cancel = {{}},
                                .isOver = [this, playerId] {
                                    return IsAlreadyMember(playerId) || IsInvited(playerId);
                                }});
}

void Group::HandleGroupInviteEvent(const Meta::GroupInviteEvent& event) {
    if (event.ttl == 0) // it has ended
        return NotificationManager::Instance()->Withdraw(event.group.groupId);
    const double end = Engine::Time::UtcNow() + event.ttl;
    auto* known = dynamic_cast<GroupInviteMessage*>(NotificationManager::Instance()->Find(event.group.groupId));
    const bool isSame = known && end < known->messageEndTime + 1; // only the squad has changed
    auto message = isSame ? nullptr : std::make_shared<GroupInviteMessage>();
    GroupInviteMessage& invite = isSame ? *known : *message;
    invite.inviterName = AccountInfoExtensions::Name(event.inviter);
    invite.groupInfo = event.group;
    invite.descriptionLocalizationKey = event.group.groupType == Meta::GroupType::Zombie
                                            ? "zombie_friends_screen_invite_notification"
                                            : "squad invite\n<size=36><color=#AAAAAA>from</color> {0}</size>";
    invite.acceptAction = [group = event.group] {
        AcceptGroupInvite(group);
    };
    invite.refuseAction = [id = event.group.groupId] {
        RefuseGroupInvite(id);
    };
    if (isSame)
        return NotificationManager::Instance()->Renew(invite);
    invite.messageEndTime = end;
    invite.messageId = event.group.groupId;
    // He has only gone ahead, or wants the player back.
    NotificationManager::Instance()->Withdraw(MateLeftId(event.inviter.playerId));
    // Nobody needs to invite whoever invites him.
    NotificationManager::Instance()->Withdraw(Friends::SquadOfferId(event.inviter.playerId));
    NotificationManager::Instance()->AddMessage(std::move(message));
}

void GroupRequests::RespondToGroupInvite(const std::string& groupId, bool accept,
                                         Answered<Meta::RespondToGroupInviteRequest> success, Failure failure) {
    using Request = Meta::RespondToGroupInviteRequest;
    Request request;
    request.groupId = groupId;
    request.accept = accept;
    Send(request, failure, [this, accept, success](Request::Response& response) {
        const bool isSuccess = response.result == Request::ResponseType::Success;
        if (isSuccess && accept)
            UpdateInfo(response.group, false, false);
        if (isSuccess && response.accept)
            ReportGroup("RespondToGroupInvite", GroupInfoExtensions::GroupSize(response.group));
        success(response);
    });
}

void GroupRequests::LeaveGroup(Engine::Function<void()> success, Failure failure) {
    Send(Meta::LeaveGroupRequest(), failure, [this, success](Meta::LeaveGroupRequest::Response&) {
        ReportGroup("LeaveGroup", 0);
        UpdateInfo(std::nullopt, false, false);
        success();
    });
}

void GroupRequests::LeaveGroupFor(Meta::GroupType next, Engine::Function<void()> success, Failure failure) {
    LeaveGroup(
        [this, next, success, followers = Followers(next)] {
            success();
            _takenAlong = followers;
            for (const Meta::AccountInfo& follower : followers)
                SendGroupInvite(follower.playerId, next);
        },
        failure);
}

std::vector<Meta::AccountInfo> Group::Followers(Meta::GroupType next) const {
    std::vector<Meta::AccountInfo> followers;
    if (!_groupInfo || _leaderId != Account::Instance().PlayerId())
        return followers;
    for (const bool isOffline : {false, true}) // where there isn't room for all, who can come at once goes first
        for (const Meta::GroupMember& mate : _groupInfo->members)
            if (IsOffline(mate) == isOffline)
                followers.push_back(mate.accountInfo);
    // Also who wanted to stay is called when the leader comes home.
    std::ranges::copy_if(_takenAlong, std::back_inserter(followers), [&](const Meta::AccountInfo& mate) {
        return next == Meta::GroupType::Default || IsInvited(mate.playerId);
    });
    followers.resize(std::min<std::size_t>(followers.size(), GroupMaxSize(next) - 1));
    return followers;
}

namespace {

// Requests that only a leader may make.
template <class Request>
void SendAsLeader(GroupRequests& group, const std::string& memberId, std::string_view event,
                  const GroupRequests::Answered<Request>& success, const GroupRequests::Failure& failure) {
    Request request;
    request.memberId = memberId;
    Send(request, failure, [&group, event, success](typename Request::Response& response) {
        if (response.result == Request::ResponseType::Success)
            group.UpdateInfo(response.group, false, false);
        ReportGroup(event, GroupInfoExtensions::GroupSize(response.group));
        success(response);
    });
}

} // namespace

void GroupRequests::KickGroupMember(const std::string& memberId, Answered<Meta::KickGroupMemberRequest> success,
                                    Failure failure) {
    SendAsLeader<Meta::KickGroupMemberRequest>(*this, memberId, "KickGroupMember", success, failure);
}

void GroupRequests::ChangeGroupLeader(const std::string& memberId, Answered<Meta::ChangeGroupLeaderRequest> success,
                                      Failure failure) {
    SendAsLeader<Meta::ChangeGroupLeaderRequest>(*this, memberId, "ChangeGroupLeader", success, failure);
}

void GroupRequests::CancelGroupInvite(const std::string& groupId, const std::string& memberId,
                                      Engine::Function<void(const std::optional<GroupInfo>&)> success,
                                      Failure failure) {
    Meta::CancelGroupInviteRequest request;
    request.groupId = groupId;
    request.inviteeId = memberId;
    Send(request, failure, [this, success](Meta::CancelGroupInviteRequest::Response& response) {
        UpdateInfo(response.group, false, false);
        success(response.group);
    });
}

void GroupRequests::SwitchLocalPlayerIsReadyStatus(Answered<Meta::ChangeGroupReadyStatusRequest> success,
                                                   Failure failure) {
    using Request = Meta::ChangeGroupReadyStatusRequest;
    if (_isChangeReadyStatusRequestSent || !_groupInfo)
        return;
    _isChangeReadyStatusRequestSent = true;
    Request request;
    request.groupId = _groupInfo->groupId;
    request.isReady = !LocalPlayerInfo().isReady;
    const Failure unanswered = [this, failure] {
        _isChangeReadyStatusRequestSent = false;
        // Whoever waits for the change hears that there is none.
        onChanged.Raise(_groupInfo);
        failure();
    };
    Send(request, unanswered, [this, success](Request::Response& response) {
        _isChangeReadyStatusRequestSent = false;
        if (response.result != Request::ResponseType::Group)
            return;
        UpdateInfo(response.group, true, true);
        success(response);
    });
}

bool IsReadyWithSquad() {
    Group& squad = Group::Instance();
    return squad.IsGroupActive() && squad.LocalPlayerInfo().isReady != squad.IsChangeReadyStatusRequestSent();
}

// The server answers one after the other, so this needs no answer to what was asked before.
void TakeBackReadiness() {
    using Request = Meta::ChangeGroupReadyStatusRequest;
    if (!IsReadyWithSquad())
        return;
    Request request;
    request.groupId = Group::Instance().Info()->groupId;
    Send(request, Engine::Action<>(),
         [](Request::Response& response) { Group::Instance().UpdateInfo(response.group, true, true); });
}

} // namespace Game
