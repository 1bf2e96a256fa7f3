/*
 * Carries out what a player can do with clans: joining, leaving, answering invitations, changing
 * roles and removing members. An action typically builds an Operation with its question, its
 * outcome and its refusals, and Run gets a callback that sends the request through ClanRequests
 * and passes the answer to done or refused. Enter is shared by joining and by accepting an
 * invitation, and both end in ShowMyClan. The functions that return a FoldoutAction do little
 * until it is chosen, so their closures hold copies of ids and names. Clan::Instance() is the
 * shared state, and it is read again at the moment of an answer because members and invitations
 * can change while a question is open.
 */
#include "ui/clan/ClanActions.h"

#include "content/look/UIConfig.h"
#include "core/text/Named.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "guide/Operation.h"
#include "meta/messages/ClanMessages.h"
#include "social/AccountInfoExtensions.h"
#include "social/Friends.h"
#include "social/GroupRequests.h"
#include "social/NotificationManager.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace Game::UI {

using Engine::Format;
using Meta::ClanMemberRole;

namespace {

constexpr int notificationSeconds = 300;

std::string Gold(std::string_view text) {
    return UIConfig::GetColorizedString(text, UIConfig::Instance().goldColor);
}

std::string NameOf(const Meta::ClanInfo& clan) {
    return ClansConfig::FormatClanName(clan.name, clan.tag, ClansConfig::Instance().GetTagColor(clan.tagColor));
}

// The text is taken by value because the coroutine outlives the call that started it; a reference
// could dangle after the first co_await. If the UI isn't busy, the message is shown without
// waiting for a frame.
Engine::Routine ReportLater(std::string text) {
    while (UIManager::Instance()->IsBusy())
        co_await Engine::NextFrame();
    Popups().ShowDialogMessage(text);
}

// Joining and answering an invitation are refused for the same reasons but one.
template <class Request, class Ask>
void Enter(const std::string& question, decltype(Request::Response::result) special, Engine::Action<> onSpecial,
           Ask ask) {
    using Result = decltype(Request::Response::result);
    // The division drops the started day and the 1 adds it back, so the player is never told 0
    // days: 1 second gives 1, and 90000 seconds give 1 + 1 = 2. Exactly 86400 seconds also give 2.
    const auto sayWhen = [](int seconds) {
        constexpr int day = 24 * 3600;
        Popups().Refuse(TextsManager::GetTextFormat("dialog_message_return_to_clan_delay", seconds / day + 1));
    };
    // A known timeout ends the attempt before any question is asked or request is sent.
    if (const int left = Clan::JoiningTimeout(); left > 0)
        return sayWhen(left);
    // The special refusal is the one that differs between the callers: an expired invitation or a
    // private clan. The other three are worded alike for both. The operation counts as over as
    // soon as the player has a clan, by whatever way he got it.
    Operation<Request>{.question = question + ClansConfig::GetRejoinWarning("dialog_message_join_clan_delay"),
                       .isOver = [] { return !Clan::Instance().IsEmpty(); },
                       .done = ClanActions::ShowMyClan,
                       .refusals = {{Result::AlreadyInClan, Say("clan_screen_invite_fail_laready_in_clan")},
                                    {special, std::move(onSpecial)},
                                    {Result::ClanIsFull, Say("clan_screen_join_clan_fail_clan_is_full")},
                                    {Result::NotEnoughRating, Say("clan_screen_join_clan_fail_rating")}}}
        .Run([=](auto done, auto refused) {
            // The timeout is caught here and not in the table of refusals, because its text needs
            // the seconds that come with the answer. They are also stored, so the next attempt
            // stops at the check at the top of Enter. An empty result compares unequal to the
            // timeout and goes on to refused like the others.
            ask(done, [=](std::optional<Result> result, std::uint32_t seconds) {
                if (result != Result::ClanJoiningTimeout)
                    return refused(result);
                Clan::SetJoiningTimeout(seconds);
                sayWhen(static_cast<int>(seconds));
            });
        });
}

void AnswerInvite(const std::string& clanId, std::string question) {
    using Request = Meta::RespondToClanInviteRequest;
    // The invitation is accepted through the same path as joining, so the timeout check and the
    // rejoin warning apply here too. The question comes from the caller without that warning,
    // which Enter appends.
    Enter<Request>(std::move(question), Request::ResponseType::ClanInviteExpired,
                   Say("clan_screen_invites_fail_expired"), [clanId](auto done, auto refused) {
                       ClanRequests::Instance().RespondToClanInvite(clanId, true, done, refused);
                   });
}

// The last member is asked once more: the clan goes with him.
void LeaveClan(std::string question, bool confirmed) {
    using Request = Meta::LeaveClanRequest;
    // The first attempt is sent with confirmed = false. If the server answers LastMember, this
    // runs the whole operation once more with a red question and confirmed = true, which lets the
    // request through as a deliberate one.
    const auto askAgain = [] {
        LeaveClan(UIConfig::GetColorizedString(TextsManager::GetText("clan_screen_leave_clan_message_last"),
                                               UIConfig::Instance().redColor),
                  true);
    };
    // The screen is switched first and the text handed to Report, which waits until the UI is no
    // longer busy, so the message comes up over the new screen.
    const auto left = [] {
        UIManager::Instance()->ActivateEmptyClanScreen();
        ClanActions::Report(TextsManager::GetText("friends_screen_accept_success") + " " +
                            TextsManager::GetText("clan_screen_left"));
    };
    Operation<Request>{.question = std::move(question),
                       .stake = DialogStake::Loss,
                       .isOver = // he may be in another one by now
                       [id = Clan::Instance().ClanInfo().clanId] {
                           // The id is copied when the operation is built. Having left A and
                           // joined B, the player isn't without a clan, and just the comparison of
                           // ids shows that leaving A is done.
                           return Clan::Instance().IsEmpty() || Clan::Instance().ClanInfo().clanId != id;
                       },
                       .done = left,
                       .refusals = {{Request::ResponseType::LastMember, askAgain}}}
        .Run([=](auto done, auto refused) { ClanRequests::Instance().LeaveClan(confirmed, done, refused); });
}

// Whoever was asked about may have gone meanwhile.
Engine::Action<> SayNotPermitted(const std::string& playerId) {
    // The check runs when the refusal arrives, not when the table of refusals is built. A member
    // who is still there means that the right is missing; otherwise the player is told that the
    // member has left.
    return [playerId] {
        Say(Clan::Instance().IsClanMember(playerId) ? "clan_settings_not_permitted" : "clan_screen_member_has_left")();
    };
}

void ChangeRole(std::string question, const std::string& playerId, ClanMemberRole role) {
    using Request = Meta::ChangeClanMemberRoleRequest;
    // The member is looked up after the change, and if he is gone by then the success text stands
    // alone. The wording follows the new role and not the old one: Leader, then Advanced as a
    // promotion, and anything else as a demotion.
    const auto tell = [playerId, role] {
        const auto member = Clan::Instance().GetClanMember(playerId);
        std::string text = TextsManager::GetText("friends_screen_accept_success");
        if (member)
            text += " " + TextsManager::GetTextFormat(role == ClanMemberRole::Leader     ? "clan_screen_made_leader"
                                                      : role == ClanMemberRole::Advanced ? "clan_screen_promoted"
                                                                                         : "clan_screen_demoted",
                                                      Gold(AccountInfoExtensions::Name(member->info)));
        Popups().ShowDialogMessage(text);
    };
    // When the member leaves the clan there is nothing left to change, so the operation counts as
    // over.
    Operation<Request>{.question = std::move(question),
                       .isOver = [playerId] { return !Clan::Instance().IsClanMember(playerId); },
                       .done = tell,
                       .refusals = {{Request::ResponseType::NotPermitted, SayNotPermitted(playerId)}}}
        .Run([=](auto done, auto refused) {
            ClanRequests::Instance().ChangeClanMemberRank(playerId, role, done, refused);
        });
}

void Kick(const std::string& playerId, std::string question) {
    using Request = Meta::KickClanMemberRequest;
    // The refusal text is set up before the answer is known, so the remaining time goes through a
    // shared value. Both closures hold the pointer: a plain copy would stay at 0, and a reference
    // to a local would dangle once Kick returns.
    const auto secondsLeft = std::make_shared<std::uint32_t>(0);
    const auto sayWhen = [secondsLeft] {
        // The limit depends on the player's own role, which is read when the message is shown.
        Popups().Refuse(TextsManager::GetTextFormat("dialog_message_exclude_from_clan_limit",
                                                    ClansConfig::Instance().GetKickLimit(Clan::Instance().Role()),
                                                    Utils::TimeFormatter::Format(static_cast<int>(*secondsLeft))));
    };
    Operation<Request>{.question = std::move(question),
                       .stake = DialogStake::Loss,
                       .isOver = [playerId] { return !Clan::Instance().IsClanMember(playerId); },
                       .done = Explain("friends_screen_accept_success"),
                       .refusals = {{Request::ResponseType::KickLimitExceeded, sayWhen},
                                    {Request::ResponseType::NotPermitted, SayNotPermitted(playerId)}}}
        .Run([=](auto done, auto refused) {
            ClanRequests::Instance().KickClanMember(playerId, done, [=](const Request::Response* response) {
                // A null response carries neither a result nor a time, so refused is called
                // without a reason.
                if (!response)
                    return refused();
                *secondsLeft = response->secondsUntilLimitTtl;
                // The seconds have to be stored before this call, as it may run sayWhen, which
                // reads them.
                refused(response->result);
            });
        });
}

// What a member has done for clans: for all of them, or for the present one.
std::string Contributions(std::uint64_t hard, std::uint64_t soft, std::uint64_t progress, std::uint64_t doublers,
                          std::uint64_t points, std::uint64_t currency) {
    // The counters are unsigned, while the amounts are formatted from signed 64-bit values; the
    // conversion keeps the value up to 2^63 - 1.
    const auto number = [](std::uint64_t value) {
        return static_cast<std::int64_t>(value);
    };
    const auto named = [](std::string_view nameKey, const std::string& amount) {
        return Named(TextsManager::GetText(nameKey), amount);
    };
    // Two lines of three amounts: gold, cash and missions, then doublers, points and clan
    // currency. All six parameters have the same type, so the compiler doesn't notice two swapped
    // arguments; callers have to keep this order.
    return Format("{0}   {1}   {2}\n{3}   {4}   {5}", named("square_gold", UIConfig::FormatHardCurrency(number(hard))),
                  named("square_cash", UIConfig::FormatSoftCurrency(number(soft))),
                  named("clan_member_missions", UIConfig::FormatClanMissionProgress(number(progress))),
                  named("clan_doublers", UIConfig::FormatClanMissionDoublers(number(doublers))),
                  named("clan_points", UIConfig::FormatClanPoints(number(points))),
                  named("clan_shop_title", UIConfig::FormatClanCurrency(number(currency))));
}

} // namespace

// Returns at once. The routine belongs to the UI manager, so the message doesn't depend on the
// page that asked for it.
void ClanActions::Report(std::string text) {
    UIManager::Instance()->StartRoutine(ReportLater(std::move(text)));
}

// The clan has to be known already, since its name is read here and not when the message appears.
// The screen is opened before the message is queued, so that the message waits for it.
void ClanActions::ShowMyClan() {
    UIManager::Instance()->ActivateClanScreen(0, -1, true);
    Report(TextsManager::GetText("friends_screen_accept_success") + " " +
           TextsManager::GetTextFormat("clan_screen_welcome", Gold(NameOf(Clan::Instance().ClanInfo()))));
}

// It is also false while the moment isn't free, even if the player has a clan by now. A caller
// that keeps asking is led there later.
bool ClanActions::LeadToNewClan() {
    if (Clan::Instance().IsEmpty() || !Announcements::Is(Moment::Free))
        return false;
    ShowMyClan();
    return true;
}

void ClanActions::WatchInvites() {
    // The id is derived from the clan, so two invitations from the same clan share one.
    // Withdrawing a notification relies on building the same id again.
    const auto idOf = [](const Meta::ClanInvite& invite) {
        return "clan_" + invite.clan.clanId;
    };
    const auto announce = [idOf](const Meta::ClanInvite& invite) {
        auto message = std::make_shared<ClanInviteMessage>();
        message->inviterName = AccountInfoExtensions::Name(invite.inviter);
        message->messageId = idOf(invite);
        // The end is a point in time, not a duration: 300 seconds after the announcement.
        message->messageEndTime = Engine::Time::UtcNow() + notificationSeconds;
        message->descriptionLocalizationKey = "clan_screen_invite_notification";
        // Accepting the notification doesn't join yet. It opens the clan with byRespond set, so
        // that joining from there answers the invitation. The id is copied because the invitation
        // may be gone when the button is pressed.
        message->acceptAction = [clanId = invite.clan.clanId] {
            NotificationManager::Instance()->HideCurrentMessage();
            ViewClan(clanId, true);
        };
        message->refuseAction = [] { // it stays in the list of clans
            NotificationManager::Instance()->HideCurrentMessage();
        };
        NotificationManager::Instance()->AddMessage(std::move(message));
    };
    // A repeated invitation needs its own event: its id is already in the known list, so the
    // comparison below would pass over it.
    Clan::Instance().onInvitedAgain.Add(UIManager::Instance(), announce);
    Clan::Instance().onInvitesChanged.Add(UIManager::Instance(),
                                          [known = std::vector<std::string>(), idOf, announce]() mutable {
                                              // The closure keeps the ids from the previous call
                                              // and compares them with the present ones. With A
                                              // and B before and B and C now, C is announced, A is
                                              // withdrawn and B is left alone. The list starts
                                              // empty, so at the first call all present
                                              // invitations count as new, and when none are left
                                              // the remaining notifications are withdrawn.
                                              const std::vector<std::string> before = std::exchange(known, {});
                                              for (const Meta::ClanInvite& invite : Clan::Instance().Invites()) {
                                                  known.push_back(idOf(invite));
                                                  if (std::ranges::find(before, known.back()) == before.end())
                                                      announce(invite);
                                              }
                                              for (const std::string& id : before)
                                                  if (std::ranges::find(known, id) == known.end())
                                                      NotificationManager::Instance()->Withdraw(id);
                                          });
}

void ClanActions::ViewClan(const std::string& clanId, bool byRespond) {
    Operation<Meta::GetClanInfoRequest>().Run([=](auto done, auto refused) {
        // The request can succeed and still bring no clan, which is told as an error here.
        // Otherwise byRespond goes on to the screen together with the clan, so that it is known
        // there how a join has to be sent.
        const auto take = [=](const std::optional<Meta::ClanInfo>& clan) {
            if (!clan)
                return Say("dialog_message_error_during_perform_operation")();
            done();
            UIManager::Instance()->ActivateOtherClan(*clan, byRespond);
        };
        ClanRequests::Instance().GetClanInfo(clanId, take, refused);
    });
}

// The question is the same either way, but an invitation is answered with its own request and has
// its own special refusal.
void ClanActions::Join(const Meta::ClanInfo& clan, bool byRespond) {
    const std::string question = TextsManager::GetTextFormat("clan_screen_join_clan_message", Gold(NameOf(clan)));
    if (byRespond)
        return AnswerInvite(clan.clanId, question);
    using Request = Meta::JoinClanRequest;
    // The server refuses one that is gone as if it were private.
    const auto sayPrivate = [clanId = clan.clanId] {
        // A second request tells the two cases apart: a clan that is still found is private, and
        // an empty answer means it is gone. The id is copied, as the caller's clan may no longer
        // exist when the refusal comes.
        ClanRequests::Instance().GetClanInfo(
            clanId,
            [](const std::optional<Meta::ClanInfo>& now) {
                Say(now ? "clan_screen_join_clan_fail_clan_private" : "clan_screen_clan_is_gone")();
            },
            SayDisconnected());
    };
    Enter<Request>(
        question, Request::ResponseType::ClanIsPrivate, sayPrivate,
        [clanId = clan.clanId](auto done, auto refused) { ClanRequests::Instance().JoinClan(clanId, done, refused); });
}

void ClanActions::Leave() {
    // The warnings about leadership, rejoining, the clan pass and looks follow the question in one
    // text. The attempt starts unconfirmed; LeaveClan sets the flag itself if the player turns out
    // to be the last member.
    LeaveClan(TextsManager::GetTextFormat("clan_screen_leave_clan_message", Gold(NameOf(Clan::Instance().ClanInfo()))) +
                  ClansConfig::GetLeadLeaveWarning() +
                  ClansConfig::GetRejoinWarning("dialog_message_leave_from_clan_delay") +
                  ClansConfig::GetClanPassLeaveWarning("str_clanpass_clan_leave") + ClansConfig::GetLooksLeaveWarning(),
              false);
}

FoldoutAction ClanActions::GetPlayerInfoData(const Meta::ClanMember& member) {
    // The member is copied, so the dialog shows the figures from when the action was made and
    // sends no request. The totals for all clans come first, then those for the present one, with
    // the six values in the order Contributions expects.
    const auto show = [member] {
        const std::string total =
            Contributions(member.totalHardDonations, member.totalSoftDonations, member.totalProgressPoints,
                          member.totalDoublers, member.totalClanPoints, member.totalClanCurrency);
        const std::string here =
            Contributions(member.clanHardDonations, member.clanSoftDonations, member.clanProgressPoints,
                          member.clanDoublers, member.clanPoints, member.clanCurrency);
        const std::string title =
            TextsManager::GetTextFormat("clan_screen_info_message", Gold(AccountInfoExtensions::Name(member.info)));
        Popups().ShowDialogMessage(Format("{0}\n\n{1}\n{2}\n\n{3}\n{4}", title,
                                          TextsManager::GetText("clan_screen_info_message_0"), total,
                                          TextsManager::GetText("clan_screen_info_message_1"), here));
    };
    return {TextsManager::GetText("clan_screen_info"), FoldoutSign::Info, show};
}

// The dialog takes the name before the id, the reverse of the order here. Both are strings, so a
// swap would compile. The invitation to a squad below is built the same way.
FoldoutAction ClanActions::GetAddToFriendData(const std::string& playerId, const std::string& name) {
    return {TextsManager::GetText("clan_screen_add_to_friends"), FoldoutSign::Befriend, [=] {
                Friends::Instance().AddFriendDialog(name, playerId);
            }};
}

FoldoutAction ClanActions::GetInviteGroupData(const std::string& playerId, const std::string& name) {
    return {TextsManager::GetText("friends_screen_invite_to_squad"), FoldoutSign::Squad, [=] {
                GroupRequests::Instance().InviteDialog(name, playerId);
            }};
}

// The new role is chosen by the caller, and the success text follows it: Advanced is told as a
// promotion. No question is passed, unlike for making a leader.
FoldoutAction ClanActions::GetPromoteMemberData(const std::string& playerId, ClanMemberRole role) {
    return {TextsManager::GetText("clan_screen_promote_member"), FoldoutSign::Up, [=] {
                ChangeRole({}, playerId, role);
            }};
}

FoldoutAction ClanActions::GetDemoteMemberData(const std::string& playerId, ClanMemberRole role) {
    return {TextsManager::GetText("clan_screen_demote_member"), FoldoutSign::Down, [=] {
                ChangeRole({}, playerId, role);
            }};
}

// The question is put together when the action is chosen. The format takes the coloured name first
// and the red colour's hex code second.
FoldoutAction ClanActions::GetMakeAPresidentData(const std::string& playerId, const std::string& name) {
    return {TextsManager::GetText("clan_screen_make_a_leader"), FoldoutSign::Lead, [=] {
                ChangeRole(TextsManager::GetTextFormat("clan_screen_make_a_leader_warning", Gold(name),
                                                       UIConfig::Instance().RedColorHex()),
                           playerId, ClanMemberRole::Leader);
            }};
}

// The first part takes the name in gold, while the clan pass warning gets it plain.
FoldoutAction ClanActions::GetKickClanMemberData(const std::string& playerId, const std::string& name) {
    return {TextsManager::GetText("clan_screen_kick_player"), FoldoutSign::Remove, [=] {
                Kick(playerId, TextsManager::GetTextFormat("clan_screen_kick_player_message", Gold(name)) +
                                   ClansConfig::GetRejoinWarning("dialog_message_exclude_from_clan_delay") +
                                   ClansConfig::GetClanPassWarning("str_clanpass_clan_exclude", name));
            }};
}

FoldoutAction ClanActions::GetRespondToClanInviteData(const std::string& clanId, bool accept,
                                                      const std::string& inviterName) {
    // The invitation is looked up when the action is chosen, since it may have gone after the list
    // was built. If it is missing, the player is told that it expired and nothing is sent. The
    // inviter's name is used for refusing, not here.
    if (accept)
        return {TextsManager::GetText("clan_screen_invite_respond_accept"), FoldoutSign::Accept, [=] {
                    const auto& invites = Clan::Instance().Invites();
                    const auto invite = std::ranges::find(
                        invites, clanId, [](const Meta::ClanInvite& entry) { return entry.clan.clanId; });
                    if (invite == invites.end())
                        return Say("clan_screen_invites_fail_expired")();
                    AnswerInvite(clanId, TextsManager::GetTextFormat(
                                             "clan_screen_join_clan_message",
                                             Gold(ClanPreviewInfoExtensions::GetFormattedName(invite->clan))));
                }};
    // Refusing needs no timeout check and no rejoin warning, so it doesn't go through Enter. The
    // seconds in the answer concern joining and are dropped.
    const auto refuse = [=] {
        Operation<Meta::RespondToClanInviteRequest>{
            .question = TextsManager::GetTextFormat("clan_screen_refuse_invite", inviterName,
                                                    UIConfig::Instance().GoldColorHex()),
            .done = Explain("friends_screen_accept_success")}
            .Run([=](auto done, auto refused) {
                ClanRequests::Instance().RespondToClanInvite(clanId, false, done,
                                                             [=](auto result, std::uint32_t) { refused(result); });
            });
    };
    return {TextsManager::GetText("clan_screen_invite_respond_refuse"), FoldoutSign::Refuse, refuse};
}

// byRespond decides what a later join from the opened screen does: accept the invitation or send
// an ordinary request.
FoldoutAction ClanActions::GetViewClanData(const std::string& clanId, bool byRespond) {
    return {TextsManager::GetText("clan_screen_invite_view_clan"), FoldoutSign::Info, [=] {
                ViewClan(clanId, byRespond);
            }};
}

} // namespace Game::UI
