/*
 * Shows the player's squad beside one of three tabs: friends, player search and friend requests.
 * Each section has its own list of stored rows, which hold little more than the account; the
 * handlers of friend and group changes and the answer to a search replace them even while the
 * screen is disabled. Drawing is a separate step that does nothing until the screen is enabled:
 * SetList takes a copy of the rows, adds the flags that depend on squad, clan and friends, and
 * gives it to a scroll list. The other lists look players up in the squad's rows, so those have to
 * be renewed first.
 */
#include "ui/social/FriendsScreen.h"

#include "account/Account.h"
#include "content/battle/ZombieModeConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/messages/SocialMessages.h"
#include "session/ClientManager.h"
#include "social/AccountInfoExtensions.h"
#include "social/FriendRequests.h"
#include "social/GroupRequests.h"
#include "social/SquadReadiness.h"
#include "social/SquadRoom.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/options/OptionsActions.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/ButtonSwitcher.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/FadeGroup.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Game::UI {

REFLECT(FriendsScreen, AbstractScreen, FIELD(_tabSwitcher), FIELD(_searchGroup), FIELD(_searchButton),
        FIELD(_searchLabel), FIELD(_searchResultsEmptyLabel), FIELD(_emptyText), FIELD(_listRectTransform),
        FIELD(_listContent), FIELD(_squadListContent), FIELD(_leaveGroupButtonGroup), FIELD(_leaveGroupButton),
        FIELD(_privateMatchButton), FIELD(_requestsAlertGroup), FIELD(_squadSizeLabel), FIELD(_searchHeight))

namespace {

// Shared by the name search and the first loading of friends as their waiting text.
constexpr std::string_view searching = "friends_screen_search_players_searching_players";

using Status = Meta::AccountInfo::PlayerStatus;

// Only the section and the account are set here. The flags keep their defaults until SetList works
// them out for each drawing.
std::vector<FriendsListData> RowsOf(const std::vector<Meta::AccountInfo>& players, FriendsScreenSections section) {
    std::vector<FriendsListData> rows;
    for (const Meta::AccountInfo& player : players)
        rows.push_back({.section = section, .accountInfo = player});
    return rows;
}

// Those who are there come first.
std::vector<Meta::AccountInfo> Ordered(const std::vector<Meta::AccountInfo>& players) {
    std::vector<Meta::AccountInfo> ordered;
    // Two passes keep the given order within each half: A offline, B online, C online becomes B,
    // C, A.
    for (const bool isThere : {true, false})
        std::ranges::copy_if(players, std::back_inserter(ordered), [isThere](const Meta::AccountInfo& player) {
            // Any status but Online fails the first pass and meets the second, so each player is
            // copied exactly once.
            return (player.playerStatus == Status::Online) == isThere;
        });
    return ordered;
}

} // namespace

void FriendsScreen::ShowFriends() {
    Open(FriendsScreenSections::Friends);
}

void FriendsScreen::Open(FriendsScreenSections section) {
    OnSectionChanged(section, false);
    // The section is already current by now on an enabled screen, so if the switcher runs the
    // tab's own action, OnSectionChanged returns at once instead of loading twice.
    _tabSwitcher->OnToggleClick(1 + static_cast<int>(section));
}

void FriendsScreen::TurnPage(int step) {
    const int next = static_cast<int>(_currentSection) + step;
    // A step beyond the first or the last tab is ignored; the pages don't wrap around.
    if (next >= 0 && next <= static_cast<int>(FriendsScreenSections::Requests)) // the squad stands beside them
        Open(static_cast<FriendsScreenSections>(next));
}

std::vector<Engine::Selectable*> FriendsScreen::PageButtons() const {
    return _tabSwitcher->Buttons();
}

Engine::Selectable* FriendsScreen::OpenTab() const {
    return _tabSwitcher->ChosenButton();
}

// Looks for somebody to put into a free place: first among the friends, and when none is left,
// through the search for players.
void FriendsScreen::FillPlace() {
    const Rows& friends = ListOf(FriendsScreenSections::Friends);
    // The squad's rows include those who are invited, so a friend who was already asked is passed
    // over. Friends who are offline do count.
    const auto next = std::ranges::find_if(
        friends, [this](const FriendsListData& row) { return !FindInSquad(row.accountInfo.playerId); });
    if (next != friends.end()) {
        if (_currentSection == FriendsScreenSections::Friends && Engine::EventSystem::IsPointing())
            return GroupRequests::Instance().InviteDialog(ClansConfig::FixString(next->accountInfo.name),
                                                          next->accountInfo.playerId); // he sees them already
        ShowFriends();
        return LeadToFirst();
    }
    // No friend is left to ask. The dialog opens at once only if the search tab is showing;
    // otherwise the tab is opened first and the player is led to its button.
    if (_currentSection == FriendsScreenSections::SearchPlayers)
        return ShowSearchDialogMessage();
    Open(FriendsScreenSections::SearchPlayers);
    Engine::EventSystem::LeadOn({_searchButton});
}

void FriendsScreen::LeadToFirst() const {
    // There may be no view for the first row, as in an empty list; then nothing is led anywhere.
    if (const auto* first = _listContent->GetViewByDataIndex(0))
        Engine::EventSystem::LeadInto(first->GetSceneObject());
}

void FriendsScreen::Init() {
    const auto opens = [this](FriendsScreenSections section) {
        return Engine::Action<>([this, section] { OnSectionChanged(section, false); });
    };
    _tabSwitcher->Init(1, {opens(FriendsScreenSections::Friends), opens(FriendsScreenSections::SearchPlayers),
                           opens(FriendsScreenSections::Requests)});
    // These handlers also run while the screen is disabled. They store the new rows, and the
    // drawing methods return early by themselves.
    Friends::Instance().onChanged.Add(this, &FriendsScreen::OnFriendsChanged);
    Group::Instance().onChanged.Add(this, &FriendsScreen::OnGroupChanged);
    // No clan rows are stored; SetList asks the clan again at each drawing, so drawing is enough.
    Clan::Instance().onChanged.Add(this, &FriendsScreen::UpdateListContent);
    // The group of one holds a copy of the player's own account, which has to be made anew when
    // the account changes. A real squad is left as it is.
    Account::OnChanged().Add(this, [] { AssignFakeGroup(); });
}

void FriendsScreen::MandatoryInit() {
    // Both numbers of the click are dropped: whichever place was pressed, the same next friend is
    // chosen.
    _squadListContent->onClick.Add(this, [this](int, int) { FillPlace(); });
    _searchButton->onClick.Add(this, &FriendsScreen::ShowSearchDialogMessage);
    _leaveGroupButton->onClick.Add(this, &FriendsScreen::LeaveGroup);
    _privateMatchButton->onClick.Add(this, &OptionsActions::EnterMatchmakingString);
    // The base for every later change of the list's height. Subtracting from the current offset
    // instead would shrink the list further with each visit to the search.
    _startListOffsetMax = _listRectTransform->OffsetMax();
}

void FriendsScreen::BeforeEnable(EnableSate& state) {
    // The choice prepared for this opening is used up, so the next plain opening starts with None.
    // Coming back to the screen keeps the present one.
    if (!state.isReturn)
        _choice = std::exchange(_nextChoice, Choice::None);
    AssignFakeGroup();
}

void FriendsScreen::Enable(const EnableSate& state) {
    // Must come before the section is drawn, because SetList takes the mates from the squad's
    // rows.
    OnGroupChanged(Group::Instance().Info());
    // A new opening starts with the friends. In the other cases the section stays the same, and
    // only the check flag makes OnSectionChanged draw it again.
    if (!state.isReturn && _currentSection != FriendsScreenSections::Friends)
        ShowFriends();
    else
        OnSectionChanged(_currentSection, true);
    if (!state.isReturn) {
        _listContent->ResetPosition();
        _squadListContent->ResetPosition();
    }
    AlertManager::DeactivateAlerts<FriendsUnlockAlert>();
    OnAlertsChanged();
}

void FriendsScreen::Disable() {
    _listContent->Cleanup();
    _squadListContent->Cleanup();
}

void FriendsScreen::UpdateScreen() {
    _listContent->UpdateContent();
    _squadListContent->UpdateContent();
}

void FriendsScreen::OnAlertsChanged() {
    _requestsAlertGroup->SetShown(!AlertManager::GetAlerts<FriendsAlert>().empty());
}

// With check set, the section is drawn and asked for again even if it is already the current one.
void FriendsScreen::OnSectionChanged(FriendsScreenSections section, bool check) {
    if (!IsEnabled() || (!check && section == _currentSection))
        return;
    // exchange gives back the former section, so isOther is true only for a real change. A mere
    // refresh keeps the scroll position.
    const bool isOther = std::exchange(_currentSection, section) != section;
    const bool isSearch = section == FriendsScreenSections::SearchPlayers;
    _searchGroup->SetShown(isSearch, FadeUnless(!isSearch));
    // With a start of -20 and a search height of 100 the offset is -120 in the search and -20
    // again in the other tabs.
    _listRectTransform->SetOffsets(_listRectTransform->OffsetMin(),
                                   _startListOffsetMax - Engine::Vector2(0, isSearch ? _searchHeight : 0));
    // After a search that found somebody, the label keeps the name that was searched.
    if (isSearch && ListOf(section).empty())
        _searchLabel->SetText(TextsManager::GetText("friends_screen_search_players_placeholder"));
    UpdateListContent();
    if (isOther)
        _listContent->ResetPosition();
    if (isSearch)
        return;
    // With friends already there, the list is renewed without a waiting message, as there is
    // something to show meanwhile.
    if (Friends::Instance().FriendsCount())
        FriendRequests::Instance().ListFriends();
    else
        UpdateFriendsList();
}

// The lists come with the change that follows.
void FriendsScreen::UpdateFriendsList() {
    Operation<Meta::ListFriendsRequest>{.waiting = searching,
                                        .unanswered =
                                            [this] {
                                                // The player may have left before the failure is
                                                // known. Then he stays where he is and only gets the
                                                // message.
                                                if (IsEnabled())
                                                    UIManager::Instance()->ActivateMainScreen();
                                                UIManager::Instance()->ShowDisconnectMessage();
                                            }}
        .Run([](auto done, auto refused) { FriendRequests::Instance().ListFriends(done, refused); });
}

// Replaces the stored rows of a section. While the pointer or focus is heading for the list, rows
// already shown keep their order, those who are gone drop out and newcomers go to the end.
void FriendsScreen::Renew(FriendsScreenSections section, Rows rows) {
    const Engine::EventSystem* events = Engine::EventSystem::Current();
    if (IsEnabled() && events && events->IsHeadingFor(_listContent->GetSceneObject())) {
        // Nobody slips away from whom he is about to press.
        auto place = rows.begin();
        // Shown A, B, C and new C, A, D, B: A is moved to the front (A, C, D, B), then B behind it
        // (A, B, C, D), and C is already in place.
        for (const FriendsListData& shown : ListOf(section)) {
            // The search starts at place, since the rows before it are settled.
            const auto found = std::find_if(place, rows.end(), [&shown](const FriendsListData& row) {
                return row.accountInfo.playerId == shown.accountInfo.playerId;
            });
            // The rotation moves one row forward and keeps the order of those it passes. A row
            // that is gone doesn't advance place.
            if (found != rows.end())
                std::rotate(place++, found, found + 1);
        }
    }
    ListOf(section) = std::move(rows);
}

void FriendsScreen::OnFriendsChanged(const Friends::Players& friends, const Friends::Players& inviters) {
    using enum FriendsScreenSections;
    // Stands in for a list that hasn't a value, which is then stored as an empty one.
    const std::vector<Meta::AccountInfo> nobody;
    // Inside this function a bare Friends is the section, because of the using enum; before :: it
    // is still the class.
    Renew(Friends, RowsOf(Ordered(friends.value_or(nobody)), Friends));
    Renew(Requests, RowsOf(inviters.value_or(nobody), Requests));
    UpdateListContent();
    // The squad's rows show too who is a friend or was asked to be one.
    UpdateSquadListContent();
}

void FriendsScreen::UpdateListContent() {
    if (!IsEnabled())
        return;
    const Rows& rows = ListOf(_currentSection);
    SetList(*_listContent, rows);
    // An empty list says nothing about friends or requests before the friends are known, so the
    // label waits. The search needs no such knowledge.
    const bool isKnown = _currentSection == FriendsScreenSections::SearchPlayers || Friends::Instance().FriendsCount();
    _searchResultsEmptyLabel->SetActive(rows.empty() && isKnown);
    const char* noFriends =
        _choice == Choice::Member ? "friends_screen_no_friends_for_clan" : "friends_screen_no_friends";
    _emptyText->SetText(TextsManager::GetText(_currentSection == FriendsScreenSections::Friends ? noFriends
                                              : _currentSection == FriendsScreenSections::Requests
                                                  ? "friends_screen_no_requests"
                                              : _searchedName.empty() ? "friends_screen_not_searched"
                                                                      : "friends_screen_nobody_found"));
}

void FriendsScreen::UpdateSquadListContent() {
    if (!IsEnabled())
        return;
    SetList(*_squadListContent, ListOf(FriendsScreenSections::Squad));
    const auto& group = Group::Instance().Info();
    _squadSizeLabel->SetText(
        TextsManager::GetTextFormat("friends_screen_squad_size", GroupInfoExtensions::GroupSize(group),
                                    Group::GroupMaxSize(group ? group->groupType : Meta::GroupType::Default)));
    // Tested before the type of the group is read below, so a group without a value isn't touched
    // there.
    const bool hasMates = Group::Instance().IsGroupActive();
    _leaveGroupButtonGroup->SetShown(hasMates);
    // Who gathers for zombies is ready for nothing else, so his mates would wait for each other.
    _privateMatchButton->SetObjectActive(!hasMates || group->groupType != Meta::GroupType::Zombie);
}

// The rows come by value: the flags are written into the copy, and the stored rows stay as they
// were received.
void FriendsScreen::SetList(InfiniteScrollContent& list, Rows rows) const {
    const Clan& clan = Clan::Instance();
    const bool isForClan = _choice == Choice::Member;
    // Strictly fewer: a clan for 30 has room at 29 members and none at 30.
    const bool hasRoom = isForClan ? clan.ClanInfo().members.size() < clan.ClanInfo().capacity : HasSquadRoom();
    for (FriendsListData& row : rows) {
        row.isForClan = isForClan;
        // A copy, as the account it comes from may be overwritten a few lines below.
        const std::string id = row.accountInfo.playerId;
        const FriendsListData* mate = FindInSquad(id);
        if (mate) // of whom every change is told
            row.accountInfo = mate->accountInfo;
        row.alreadyFriend = Friends::Instance().IsAlreadyFriend(id);
        row.isAskedToBe = Friends::Instance().IsInvited(id);
        row.alreadyMember = IsAlreadyMember(id);
        // Stays false while the player himself has no clan. A tag alone is enough, since it shows
        // that the other belongs to some clan.
        row.alreadyClanMember =
            !clan.IsEmpty() && (clan.IsClanMember(id) || clan.IsInvited(id) || !row.accountInfo.tag.empty());
    }
    // The first online friend who is neither in the squad nor invited, or for a clan not yet
    // taken. Rows of other sections are never marked, and without room nobody is.
    const auto next = std::ranges::find_if(rows, [this, isForClan](const FriendsListData& row) {
        return row.section == FriendsScreenSections::Friends &&
               !(isForClan ? row.alreadyClanMember : FindInSquad(row.accountInfo.playerId) != nullptr) &&
               row.accountInfo.playerStatus == Status::Online;
    });
    if (next != rows.end() && hasRoom)
        next->isNext = true;
    list.SetData(rows);
}

// Finds members and invitees alike. The pointer leads into the stored rows and is good only until
// OnGroupChanged rebuilds them.
const FriendsListData* FriendsScreen::FindInSquad(const std::string& playerId) const {
    const Rows& squad = _lists[static_cast<std::size_t>(FriendsScreenSections::Squad)];
    // Free places and the header carry no account, so an empty id must not match them.
    const auto found = std::ranges::find_if(
        squad, [&](const FriendsListData& row) { return !playerId.empty() && row.accountInfo.playerId == playerId; });
    return found == squad.end() ? nullptr : &*found;
}

// Of more who are invited, one may have missed it and can be asked again.
bool FriendsScreen::IsAlreadyMember(const std::string& playerId) const {
    // Counts rows from the top, with places and header. With three places and the header at 0 to
    // 3, the invitees at 4 and 5 count as members, and the one at 6 can be asked again.
    constexpr std::ptrdiff_t seenRows = 6;
    const FriendsListData* mate = FindInSquad(playerId);
    return mate && mate - _lists[static_cast<std::size_t>(FriendsScreenSections::Squad)].data() < seenRows;
}

void FriendsScreen::ShowSearchDialogMessage() {
    const auto entered = [this](const std::string& name) {
        // An empty entry sends no request; the placeholder comes back and the player is told.
        if (!name.empty())
            return Search(name);
        _searchLabel->SetText(TextsManager::GetText("friends_screen_search_players_placeholder"));
        Say("friends_screen_empty_request")();
    };
    Popups().ShowDialogMessage({.message = TextsManager::GetText("friends_screen_search_players_placeholder"),
                                .ok = {{.onEntered = entered}},
                                .entry = {{}}});
}

void FriendsScreen::Search(const std::string& name) {
    Operation<Meta::SearchPlayersRequest>{.waiting = searching}.Run([this, name](auto done, auto refused) {
        const auto found = [this, name, done](const std::vector<Meta::AccountInfo>& players) {
            done();
            _searchedName = name;
            _searchLabel->SetText(ClansConfig::FixString(name));
            // Stored directly and not through Renew: the order of an earlier search means nothing
            // for the new one. A refused search never gets here, so the earlier results stay.
            ListOf(FriendsScreenSections::SearchPlayers) =
                RowsOf(Ordered(players), FriendsScreenSections::SearchPlayers);
            UpdateListContent();
            // The player may have changed the tab while waiting. The results are kept for later,
            // but the scroll position and focus of the other list are left alone.
            if (_currentSection != FriendsScreenSections::SearchPlayers)
                return;
            _listContent->ResetPosition();
            LeadToFirst();
        };
        FriendRequests::Instance().SearchPlayers(name, found, refused);
    });
}

// Rebuilds the squad's rows in a fixed order: members, free places, the header and then the
// invitees. Both lists are drawn afterwards, as the other one marks who is in the squad.
void FriendsScreen::OnGroupChanged(const std::optional<Meta::GroupInfo>& group) {
    using enum FriendsScreenSections;
    if (!group)
        return AssignFakeGroup(); // which changes it again
    Rows& rows = ListOf(Squad);
    rows.clear();
    // The size is read before the row is added. In a squad of three the first has a mate below (1
    // < 3), the second has both, and the third only one above (3 < 3 fails).
    for (const Meta::GroupMember& member : GroupInfoExtensions::GetFullGroup(*group))
        rows.push_back({.section = Squad,
                        .isReady = Game::IsReady(member),
                        .hasMateAbove = !rows.empty(),
                        .hasMateBelow = static_cast<int>(rows.size()) + 1 < GroupInfoExtensions::GroupSize(*group),
                        .accountInfo = member.accountInfo});
    constexpr std::size_t fewestPlaces = 3;
    // A small squad is filled up to three rows; a larger one gets no free row, even if it has
    // room.
    while (rows.size() < fewestPlaces)
        rows.push_back({.section = Squad, .slot = true});
    if (rows.back().slot) { // with those that have no row of their own
        // Invitees take up places too. With a maximum of 5, one member and one invitee, all is 4
        // and the last of three rows stands for 4 - 3 + 1 = 2 places; with the other free row that
        // makes 3. It never stands for fewer than one.
        const int all = Group::GroupMaxSize(group->groupType) - static_cast<int>(group->invitees.size());
        rows.back().places = std::max(1, all - static_cast<int>(rows.size()) + 1);
    }
    // Numbered before the header and the invitees are added, so those keep 0.
    for (std::size_t i = 0; i < rows.size(); ++i)
        rows[i].slotNumber = static_cast<int>(i) + 1;
    if (!group->invitees.empty())
        rows.push_back({.section = Squad, .inviteesHeader = true});
    for (const Meta::AccountInfo& invitee : group->invitees)
        rows.push_back({.section = Squad, .invitee = true, .accountInfo = invitee});
    UpdateSquadListContent();
    UpdateListContent();
}

// Ends an open question about leaving once there is no squad left to leave.
static bool HasNoSquad() {
    return !Group::Instance().IsGroupActive();
}

bool FriendsScreen::TakesAllAlong(Meta::GroupType next) {
    const Group& group = Group::Instance();
    // The player himself is the one added: in a squad of three, two followers are enough.
    return std::ssize(group.Followers(next)) + 1 >= GroupInfoExtensions::GroupSize(group.Info());
}

// An empty result also tells the caller that nobody would come along.
std::string FriendsScreen::NamesOfFollowers(Meta::GroupType next) {
    std::string names; // a smaller squad hasn't room for everybody
    for (const Meta::AccountInfo& follower : Group::Instance().Followers(next))
        names += (names.empty() ? "" : ", ") + ClansConfig::FixString(follower.name);
    return names;
}

void FriendsScreen::LeaveGroup() {
    // Nothing is asked while a change of readiness is still under way or the connection can't be
    // used.
    if (Group::Instance().IsChangeReadyStatusRequestSent() || Meta::ServerConnection::Instance()->IsUseless())
        return;
    Operation<Meta::LeaveGroupRequest>{.question = TextsManager::GetText("friends_screen_leave_squad_message"),
                                       .stake = DialogStake::Loss,
                                       .isOver = HasNoSquad}
        .Run([](auto done, auto refused) { GroupRequests::Instance().LeaveGroup(done, refused); });
}

void FriendsScreen::AskToLeaveGroupFor(Meta::GroupType next, std::string_view alone, const Engine::Action<>& leave) {
    // Kept as they were when the question was put. If the followers change while it is open, its
    // text no longer holds and isOver ends it.
    const std::string names = NamesOfFollowers(next);
    const bool isAlone = names.empty();
    DialogContent question{.message =
                               TextsManager::GetTextFormat(isAlone ? alone : "dialog_message_take_squad_along", names),
                           .confirm = {{.onClick = leave}},
                           .cancel = {{}},
                           .isOver = [next, names] {
                               return HasNoSquad() || NamesOfFollowers(next) != names ||
                                      (next == Meta::GroupType::Zombie && !ZombieModeConfig::IsActive());
                           }};
    // With nobody following, the squad is really lost, so the dialog gets the stake of a loss and
    // a button that names the leaving.
    if (isAlone) {
        question.stake = DialogStake::Loss;
        question.confirm->label = TextsManager::GetText("friends_screen_leave_squad");
    }
    Popups().ShowDialogMessage(question);
}

// Gives the player a group of his own with himself as leader, unless the present one has to be
// kept; in that case assignFailure is called and nothing changes.
void FriendsScreen::AssignFakeGroup(const Engine::Action<>& assignFailure) {
    Group& group = Group::Instance();
    const Meta::GroupType mode =
        ClientManager::Instance()->IsZombieModeActive() ? Meta::GroupType::Zombie : Meta::GroupType::Default;
    // An active squad is always kept. A group with invitees only is kept if its type fits the mode
    // or the mode is Default: invitations for Default are dropped in the zombie mode, while those
    // for zombies survive a change to Default.
    const auto& info = group.Info();
    // The lobby of the zombies forgets who was invited for other matches.
    if (info && (group.IsGroupActive() ||
                 (!info->invitees.empty() && (info->groupType == mode || mode == Meta::GroupType::Default)))) {
        assignFailure();
        return;
    }
    // Starts without invitees, so replacing a group also forgets whom it had invited.
    Meta::GroupInfo own;
    own.groupType = mode;
    own.leader.accountInfo = AccountInfoExtensions::Own();
    group.ChangeGroup(own, false, true);
}

} // namespace Game::UI
