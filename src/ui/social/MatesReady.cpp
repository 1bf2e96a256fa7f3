/*
 * Tells the player that mates in his squad are ready, lets him get ready himself, and words who
 * waits for whom. Watch compares each change of the group with the state before it; when a mate
 * has newly become ready and the player isn't, Tell posts a message. Accepting it starts GetReady,
 * which switches readiness during a match, or else goes to a screen with the button and presses
 * it. The naming functions build texts out of the same group. whoLeft keeps the names of those who
 * left the player alone while he was ready.
 */
#include "ui/social/MatesReady.h"

#include "account/Account.h"
#include "characters/BattleLogic.h"
#include "content/battle/LevelData.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "meta/ServerConnection.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SocialMessages.h"
#include "session/ClientManager.h"
#include "social/GroupRequests.h"
#include "social/SquadReadiness.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/CompetitionScreen.h"

#include <algorithm>
#include <set>
#include <utility>

namespace Game::UI {

REFLECT(MatesReadyMessageView, AbstractFoldoutMessageView)

namespace {

// With a squad for other matches he only looks at it.
bool IsInLobby(const UIManager& ui) {
    return ui.CurrentScreenName() == "ZombieModeScreen" && !Group::Instance().IsActiveFor(Meta::GroupType::Default);
}

bool HasReadyButton(const UIManager& ui) {
    const auto* competition = dynamic_cast<const CompetitionScreen*>(ui.CurrentScreen());
    return ui.CurrentScreen()->ShowPlayButton() || IsInLobby(ui) || (competition && competition->HasReadyButton());
}

} // namespace

// While a match against bots loads it goes, as it has another place in the battle. Who has left a match can't be ready
// before that one is over or given up.
bool MatesReadyMessage::IsInappropriate(bool isClientLookingForMatch) const {
    const ClientManager& session = *ClientManager::Instance();
    return isClientLookingForMatch || session.HasLeftMatch() ||
           session.State() == ClientManager::ClientState::EnteringOfflineMatch ||
           HasReadyButton(*UIManager::Instance());
}

void MatesReadyMessageView::Awake() {
    AbstractFoldoutMessageView::Awake();
    Group::Instance().onChanged.Add(this, &MatesReadyMessageView::NameWhoIsReady);
}

void MatesReadyMessageView::SetInfo(const AbstractNotificationMessage& message) {
    AbstractFoldoutMessageView::SetInfo(message);
    NameWhoIsReady(Group::Instance().Info());
}

// An idle client leaves no match, so the text stays empty; otherwise it begins with a line break
// to stand on its own line.
std::string MatesReadyMessageView::Consequence() const {
    return ClientManager::Instance()->IsIdle()
               ? std::string()
               : Engine::Format("\n<size=17>{0}</size>", TextsManager::GetText("mates_ready_ends_match"));
}

// Once nobody is, the message goes.
void MatesReadyMessageView::NameWhoIsReady(const std::optional<Meta::GroupInfo>& group) {
    // With nobody ready the last names stay, so the message doesn't lose its text before Watch
    // withdraws it.
    if (const std::string mates = group ? NameMates(*group, true) : std::string(); !mates.empty())
        SetInviterName(mates);
}

// Joins with commas the members whose readiness is the one asked for. A name gets one remark at
// most: offline goes before busy, and busy before the missing pass, which counts only in a Zombie
// group. If A is ready, B is not ready and offline, and C is just not ready, then false gives B
// with the offline text, followed by C.
std::string NameMates(const Meta::GroupInfo& group, bool areReady) {
    using enum Meta::AccountInfo::PlayerStatus;
    std::string names;
    for (const Meta::GroupMember& member : GroupInfoExtensions::GetFullGroup(group)) {
        const auto status = member.accountInfo.playerStatus;
        if (Game::IsReady(member) != areReady)
            continue;
        const std::string name = ClansConfig::FixString(member.accountInfo.name);
        const bool lacksPass = group.groupType == Meta::GroupType::Zombie && !member.accountInfo.hasZombieModePass;
        names += (names.empty() ? "" : ", ") +
                 (status == Offline      ? TextsManager::GetTextFormat("play_button_offline", name)
                  : status == WatchingAd ? TextsManager::GetTextFormat("play_button_busy", name)
                  : lacksPass            ? TextsManager::GetTextFormat("play_button_no_attempts", name)
                                         : name);
    }
    return names;
}

std::string NameAwaitedGuests() {
    Group& group = Group::Instance();
    std::string names;
    // Only the leader awaits guests, and no longer once he is ready in an active group. The group
    // is tested before anything is read from it.
    if (group.Info() && group.LeaderId() == Account::Instance().PlayerId() &&
        !(group.IsGroupActive() && group.LocalPlayerInfo().isReady))
        for (const Meta::AccountInfo& guest : group.Info()->invitees)
            names += (names.empty() ? "" : ", ") + ClansConfig::FixString(guest.name);
    return names;
}

std::string NameInMatch(const std::string& playerId, const std::string& name) {
    // His own id is never looked up, so his name stays plain. A squad mate gets the text for one
    // who has left unless his status is WatchingAd; whoever isn't in the squad keeps his plain
    // name, too.
    const auto mate =
        playerId == Account::Instance().PlayerId() ? std::nullopt : Group::Instance().GetGroupMember(playerId);
    return mate && mate->accountInfo.playerStatus != Meta::AccountInfo::PlayerStatus::WatchingAd
               ? TextsManager::GetTextFormat("gamescreen_mate_has_left", name)
               : name;
}

std::string NameInMatch(const CharacterLogic::BattleLogic& who) {
    return who.isBot ? who.playerName : NameInMatch(who.playerId, who.playerName);
}

// Who has left a match goes back to it, unless his squad already waits for another one.
static std::string TellOfLeftMatch() {
    const auto& squad = Group::Instance().Info();
    if (const std::string mates = squad ? NameMates(*squad, true) : std::string(); !mates.empty())
        return TextsManager::GetTextFormat("play_button_next_awaited", mates);
    const LevelData* level = ClientManager::Instance()->LevelWaiting();
    return level ? TextsManager::GetText(level->missionTypeName) : std::string();
}

std::string TellWhoWaits() {
    if (ClientManager::Instance()->IsMatchWaiting())
        return TellOfLeftMatch();
    Group& group = Group::Instance();
    if (!group.IsGroupActive())
        return {};
    const bool isReady = group.LocalPlayerInfo().isReady;
    // Asks for the opposite of his own state: when ready he sees whom he waits for, when not ready
    // who waits for him.
    const std::string mates = NameMates(*group.Info(), !isReady);
    return mates.empty()
               ? mates
               : TextsManager::GetTextFormat(isReady ? "play_button_awaited" : "play_button_mates_ready", mates);
}

std::string WithWhoWaits(const std::string& action) {
    // With nobody to wait for, the action comes back unchanged; otherwise the wait goes on a
    // second line under it.
    const std::string wait = TellWhoWaits();
    return wait.empty() ? action : Engine::Format("{0}\n<size=17>{1}</size>", action, wait);
}

namespace {

const char* const readyMessageId = "mates_ready";

// Says that he isn't ready in an active group, not that anybody else is; Watch tests that
// separately.
bool IsAwaited() {
    Group& group = Group::Instance();
    return group.IsGroupActive() && !group.LocalPlayerInfo().isReady;
}

std::set<std::string> ReadyPlayers(const std::optional<Meta::GroupInfo>& group) {
    std::set<std::string> ids;
    if (group)
        for (const Meta::GroupMember& member : GroupInfoExtensions::GetFullGroup(*group))
            if (member.isReady)
                ids.insert(member.accountInfo.playerId);
    return ids;
}

Engine::Routine GetReadyOnceConnected() {
    const auto isInMatch = [] {
        return !ClientManager::Instance()->IsIdle();
    };
    co_await Engine::Until([isInMatch] { return !isInMatch() || Meta::ServerConnection::Instance()->IsAuthed(); });
    // Asked again, as he may have become ready or lost his squad during the wait.
    if (!IsAwaited())
        co_return;
    // If it fails during a match, SwitchReadiness starts this routine anew, so the attempts go on
    // until one succeeds or the match ends.
    if (isInMatch())
        SwitchReadiness();
    else
        PopupMessages().ShowDisconnectMessage();
}

// On the screen that the button belongs to: what he has changed elsewhere is saved on the way. A match against bots
// goes on until the squad's begins.
Engine::Routine GetReady() {
    UIManager& ui = *UIManager::Instance();
    if (!ClientManager::Instance()->IsIdle()) {
        if (IsAwaited())
            SwitchReadiness();
        co_return;
    }
    // From some pages the way leads through others; what they ask comes first.
    const auto isHome = [&ui] {
        return ui.CurrentState().navigationNodeId == ui.StartScreenNodeId() || IsInLobby(ui);
    };
    // Goes home in four steps at most. The first is taken even under a popup; after it, a visible
    // popup ends the way, and the button is pressed only if the screen reached by then has it.
    for (int page = 0; page < 4 && !isHome() && (page == 0 || !ui.PopupMessages().IsAnyPopupVisible()); ++page) {
        ui.CurrentScreen()->OnHomeButtonClicked();
        co_await Engine::Until([&ui] { return !ui.IsBusy(); });
    }
    const bool lacksPass = IsInLobby(ui) && Account::Instance().ZombieModePassesCount() == 0; // which he finds there
    // The steps took time, so his state is tested again; for somebody who is ready by now the
    // button isn't pressed.
    if (IsAwaited() && HasReadyButton(ui) && !lacksPass)
        ui.CurrentScreen()->OnPlayButtonClicked();
}

void Tell() {
    constexpr int longestWait = 600; // seconds
    auto message = std::make_shared<MatesReadyMessage>();
    message->messageId = readyMessageId;
    message->messageEndTime = Engine::Time::UtcNow() + longestWait;
    message->descriptionLocalizationKey = "play_button_mates_ready";
    message->acceptAction = [] {
        NotificationManager::Instance()->HideCurrentMessage();
        UIManager::Instance()->StartRoutine(GetReady());
    };
    message->refuseAction = [] {
        NotificationManager::Instance()->HideCurrentMessage();
    };
    NotificationManager::Instance()->AddMessage(std::move(message));
}

const Engine::WorldLocal<std::string> whoLeft;

void NoteWhoLeft(const std::optional<Meta::GroupInfo>& before, const std::optional<Meta::GroupInfo>& group) {
    if (!group) // he was removed himself, or his squad of one has ended
        return;
    if (!group->members.empty())
        return ForgetWhoLeft();
    const std::string& own = Account::Instance().PlayerId();
    // Only a player who was ready and is now alone gets the names noted. This also ensures that
    // there was a group before, as without one the set is empty; the loop below relies on it.
    if (!ReadyPlayers(before).contains(own))
        return;
    std::string names;
    for (const Meta::GroupMember& mate : GroupInfoExtensions::GetFullGroup(*before))
        if (mate.accountInfo.playerId != own)
            names += (names.empty() ? "" : ", ") + ClansConfig::FixString(mate.accountInfo.name);
    *whoLeft = names;
}

} // namespace

std::string NameWhoLeft() {
    return *whoLeft;
}

void ForgetWhoLeft() {
    whoLeft->clear();
}

void SwitchReadiness(const Engine::Action<>& switched) {
    const auto tellOrRetry = [] {
        // Without a match the failure is told at once; during one it is tried again once the
        // connection is back.
        if (ClientManager::Instance()->IsIdle())
            PopupMessages().ShowDisconnectMessage();
        else
            UIManager::Instance()->StartRoutine(GetReadyOnceConnected());
    };
    GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus([switched](const auto&) { switched(); }, tellOrRetry);
}

void MatesReadyMessage::Watch() {
    Group::Instance().onChanged.Add(UIManager::Instance(), [last = std::optional<Meta::GroupInfo>()](
                                                               const std::optional<Meta::GroupInfo>& group) mutable {
        const std::optional<Meta::GroupInfo> before = std::exchange(last, group);
        NoteWhoLeft(before, group);
        const std::set<std::string> ready = ReadyPlayers(group);
        // Who comes, perhaps from a match, and is ready at once doesn't wait yet.
        const auto hasDecided = [&ready](const Meta::GroupMember& mate) {
            return !mate.isReady && mate.accountInfo.playerStatus != Meta::AccountInfo::PlayerStatus::WatchingAd &&
                   ready.contains(mate.accountInfo.playerId);
        };
        // Coming from no group there is nothing to compare, so anybody ready is news. Otherwise
        // the mate must have been there already: A going from not ready to ready counts, B joining
        // as ready doesn't.
        const bool isNews =
            before ? std::ranges::any_of(GroupInfoExtensions::GetFullGroup(*before), hasDecided) : !ready.empty();
        // News removes the old message too, so that the new one starts with its full 600 seconds.
        // Other changes leave it standing while somebody is ready and the player isn't.
        if (isNews || ready.empty() || !IsAwaited())
            NotificationManager::Instance()->Withdraw(readyMessageId);
        if (isNews && IsAwaited())
            Tell();
    });
}

} // namespace Game::UI
