/*
 * Draws one row of the friends screen and runs what its buttons do. A row stands for a player, for
 * free places or for the header over invitees; OnDataSet fills it and UpdateView turns on the
 * canvas that fits. SetupButtons picks the buttons by section and stores what they do in the
 * action fields, which the listeners added in OnInit call. Where an Operation is run, it gets a
 * question, a test whether that has lost its point, and the request to send, all made from the
 * row's data.
 */
#include "ui/social/FriendRow.h"

#include "account/Account.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "meta/messages/SocialMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "session/ClientManager.h"
#include "social/AccountInfoExtensions.h"
#include "social/FriendRequests.h"
#include "social/GroupRequests.h"
#include "social/SquadRoom.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/GroupIndicator.h"
#include "ui/social/PlayerCardPopup.h"
#include "ui/widgets/images/AvatarView.h"

namespace Game::UI {

REFLECT(FriendElementButton, Engine::NoBase, FIELD(button), FIELD(imageActive), FIELD(imageInactive))
REFLECT(FriendsScreenScrollItemView, AbstractInfiniteScrollItemView, FIELD(_elementCanvas), FIELD(_elementRaycaster),
        FIELD(_slotCanvas), FIELD(_slotRaycaster), FIELD(_slotLabel), FIELD(_inviteesCanvas), FIELD(_elementButton),
        FIELD(_button1), FIELD(_button2), FIELD(_button3), FIELD(_addToButton),
        FIELD(_button2Label, Engine::MayBeMissing), FIELD(_button2Face), FIELD(_nextSprite), FIELD(_usualSprite),
        FIELD(_addToGroupButton), FIELD(_nameLabel), FIELD(_levelLabel), FIELD(_ratingLabel), FIELD(_avatarView),
        FIELD(_ratingImage), FIELD(_ratingImageBack), FIELD(_leader), FIELD(_readyImage), FIELD(_notReadyImage),
        FIELD(_activeSlotView), FIELD(_groupIndicator), FIELD(_mateDistance), FIELD(_zombieModePassImage),
        FIELD(_addToFriendsSprite), FIELD(_alreadyFriendSprite), FIELD(_removeFromFriendsSprite),
        FIELD(_inviteToClanSprite), FIELD(_addToSquadSprite), FIELD(_alreadyInSquadSprite),
        FIELD(_removeFromSquadSprite), FIELD(_setAsLeaderSprite), FIELD(_acceptRequestSprite),
        FIELD(_refuseRequestSprite))

namespace {

bool MayInviteToClan() {
    // The clan has to exist before its policy and role are asked for. Whether a member may invite
    // depends on both the entry policy and his role.
    const Clan& clan = Clan::Instance();
    return !clan.IsEmpty() && ClansConfig::Instance().GetPermissionSet(clan.ClanInfo().entryPolicy, clan.Role()).invite;
}

// The text that says why the player's clan can't take him; empty if it can.
std::string_view ObstacleToClan(const Meta::AccountInfo& invited) {
    // A full clan is named before a low rating, so a player who meets both obstacles gets the
    // first text. With a minRating of 1000, 999 is an obstacle and 1000 isn't. The views point at
    // literals and so stay valid.
    const Meta::ClanInfo& own = Clan::Instance().ClanInfo();
    if (own.members.size() >= own.capacity)
        return "clan_screen_join_clan_fail_clan_is_full";
    return invited.rating < own.minRating ? "clan_screen_invites_rating" : "";
}

} // namespace

void FriendElementButton::Hide() const {
    button->SetObjectActive(false);
}

// Just one of the two images is shown. An inactive button keeps its place and can't be pressed,
// which lets a row state a fact there, such as that somebody is a friend already.
void FriendElementButton::Show(bool isActive, Engine::Sprite* active, Engine::Sprite* inactive) const {
    button->SetObjectActive(true);
    button->SetInteractable(isActive);
    imageActive->SetSprite(active);
    imageActive->SetObjectActive(isActive);
    imageInactive->SetSprite(inactive);
    imageInactive->SetObjectActive(!isActive);
}

void FriendsScreenScrollItemView::OnInit() {
    // The listener holds a reference to the action field, not a copy of what is in it.
    // SetupButtons can thus put another function into the field for new data without adding a
    // second listener. The fields are members of the row, so the references last as long as it
    // does.
    const auto runs = [this](const FriendElementButton& button, Engine::Action<>& action) {
        button.button->onClick.Add(this, [&action] { action(); });
    };
    runs(_button1, _action1);
    runs(_button2, _action2);
    runs(_button3, _action3);
    _addToButton.button->onClick.Add(this, [this] { AddFriend(); });
    _elementButton->onClick.Add(this, [this] { PlayerCardPopup::Open(Data()->accountInfo); });
    _addToGroupButton->onClick.Add(this, [this] { onClick.Raise(); });
}

void FriendsScreenScrollItemView::OnDataSet(const FriendsListData* data) {
    if (data->slot) {
        // Three places in one row read as "3 ×" and the words, a single one as the words alone.
        const std::string words = TextsManager::GetText("friends_screen_free_place");
        _slotLabel->SetText(data->places > 1 ? Engine::Format("{0} × {1}", data->places, words) : words);
    }
    if (data->slot || data->inviteesHeader)
        return;
    _activeSlotView->SetActive(data->slotNumber > 0);
    _readyImage->SetActive(data->isReady);
    _notReadyImage->SetActive(!data->isReady);
    _groupIndicator->TopSetActive(data->hasMateAbove, _mateDistance);
    _groupIndicator->BottomSetActive(data->hasMateBelow, _mateDistance);

    const Meta::AccountInfo& info = data->accountInfo;
    const bool isLocal = AccountInfoExtensions::IsLocal(info);
    const UIConfig& look = UIConfig::Instance();
    _nameLabel->SetColor(isLocal ? look.goldColor : Engine::Color::White());
    _nameLabel->SetText(AccountInfoExtensions::Name(info));
    _avatarView->SetData(info, true);
    ShowProgress(info, isLocal);
    using enum Meta::AccountInfo::PlayerStatus;
    const bool isBusy = info.playerStatus == WatchingAd && !isLocal;
    // Being offline is told just of the squad and of friends. In the other sections the row keeps
    // what ShowProgress has written.
    const bool isKnown =
        data->section == FriendsScreenSections::Squad || data->section == FriendsScreenSections::Friends;
    // This has to follow ShowProgress, which writes the level into the same label and hides it in
    // the zombie mode; here the label is turned on again for the status.
    if (isBusy || (info.playerStatus == Offline && isKnown)) {
        _levelLabel->SetObjectActive(true);
        _levelLabel->SetText(TextsManager::GetText(isBusy ? "friends_screen_busy" : "friends_screen_offline"));
    }
    SetupButtons(*data);
    _leader->SetObjectActive(data->section == FriendsScreenSections::Squad &&
                             info.playerId == Group::Instance().LeaderId());
}

// In the zombie mode it counts who has a pass.
void FriendsScreenScrollItemView::ShowProgress(const Meta::AccountInfo& info, bool isLocal) {
    const bool isZombieMode = ClientManager::Instance()->IsZombieModeActive();
    _zombieModePassImage->SetObjectActive(isZombieMode);
    for (Engine::Graphic* part :
         {static_cast<Engine::Graphic*>(_ratingImage), static_cast<Engine::Graphic*>(_ratingImageBack),
          static_cast<Engine::Graphic*>(_ratingLabel), static_cast<Engine::Graphic*>(_levelLabel)})
        part->SetObjectActive(!isZombieMode);
    if (isZombieMode) {
        const ZombieModeConfig& config = ZombieModeConfig::Instance();
        _zombieModePassImage->SetSprite(info.hasZombieModePass ? config.zombiePassSprite : config.noZombiePassSprite);
        // The rating and level parts are hidden in this mode, so they are left unfilled.
        return;
    }
    const int rating = AccountInfoExtensions::Rating(info);
    const auto& division = PlayerProgressionConfig::Instance().GetDivisionIconSet(rating);
    _ratingImage->SetSprite(division.Icon());
    _ratingImageBack->Show(division.iconBack);
    _ratingLabel->SetText(UIConfig::FormatValueWithCurrencyDelimiter(rating));
    _levelLabel->SetText(
        Engine::Format("{0} {1}", TextsManager::GetText("gameresults_level"), AccountInfoExtensions::Level(info)));
    const UIConfig& look = UIConfig::Instance();
    for (Engine::UIText* label : {_ratingLabel, _levelLabel})
        label->SetColor(isLocal ? look.goldColor : look.whiteColor);
}

void FriendsScreenScrollItemView::UpdateView() {
    const FriendsListData* data = Data();
    // Data may be null, so each later use of it stands behind isShown in its condition.
    const bool isShown = CanvasEnabled() && data;
    const bool isPlayer = isShown && !data->slot && !data->inviteesHeader, isSlot = isShown && data->slot;
    _elementCanvas->SetEnabled(isPlayer);
    _elementRaycaster->SetEnabled(isPlayer);
    _slotCanvas->SetEnabled(isSlot);
    _slotRaycaster->SetEnabled(isSlot);
    _inviteesCanvas->SetEnabled(isShown && data->inviteesHeader);
}

void FriendsScreenScrollItemView::SetupButtons(const FriendsListData& data) {
    // A row is used again for other data, and the cases below show just the buttons they need, so
    // one left from before has to go first.
    for (const FriendElementButton* button : {&_button1, &_button2, &_button3, &_addToButton})
        button->Hide();
    switch (data.section) {
    case FriendsScreenSections::Friends:
        SetupFriend(data);
        break;
    case FriendsScreenSections::SearchPlayers:
        if (data.isAskedToBe) {
            // Show comes first: it puts up the inactive image, which ShowFact then colours.
            _button2.Show(false, _addToFriendsSprite, _alreadyInSquadSprite);
            ShowFact("friends_screen_asked", true);
        } else {
            ShowBefriending(_addToButton);
        }
        break;
    case FriendsScreenSections::Requests:
        _button2.Show(true, _acceptRequestSprite, _acceptRequestSprite);
        ShowLabel("friends_screen_accept", true);
        _action2 = [this] {
            AcceptFriendRequest(true);
        };
        _button3.Show(true, _refuseRequestSprite, _refuseRequestSprite);
        _action3 = [this] {
            AcceptFriendRequest(false);
        };
        break;
    case FriendsScreenSections::Squad: {
        if (AccountInfoExtensions::IsLocal(data.accountInfo))
            break;
        // Just the leader sees these two buttons. Their actions are set in either case, since a
        // hidden button can't be pressed.
        if (Group::Instance().LeaderId() == Account::Instance().PlayerId()) {
            // An invitee isn't in the squad yet and can't be made its leader.
            if (!data.invitee)
                _button1.Show(true, _setAsLeaderSprite, _setAsLeaderSprite);
            _button2.Show(true, _removeFromSquadSprite, _removeFromSquadSprite);
        }
        _action1 = [this] {
            SetAsLeader();
        };
        // For an invitee the same button takes back the invitation. The flag is copied, so that
        // the press does what the button stood for when the row was set up.
        _action2 = [this, isInvitee = data.invitee] {
            isInvitee ? CancelGroupInvite() : RemoveFromSquad();
        };
        ShowBefriending(_button3);
        _action3 = [this] {
            AddFriend();
        };
        break;
    }
    case FriendsScreenSections::None:
        break;
    }
}

void FriendsScreenScrollItemView::ShowBefriending(const FriendElementButton& button) const {
    const FriendsListData& data = *Data();
    // Active only towards somebody who is neither a friend nor asked to be one. Somebody who was
    // asked keeps the picture for adding, but in its inactive form.
    button.Show(!data.alreadyFriend && !data.isAskedToBe, _addToFriendsSprite,
                data.alreadyFriend ? _alreadyFriendSprite : _addToFriendsSprite);
}

// What the player came for has the button with the word.
void FriendsScreenScrollItemView::SetupFriend(const FriendsListData& data) {
    const Clan& clan = Clan::Instance();
    const bool mayInvite = MayInviteToClan();
    const bool isForClan = data.isForClan && mayInvite;
    // The references swap two buttons: with isForClan the second one, which carries the label,
    // invites to the clan and the first to the squad; otherwise it is the other way round. The
    // actions further down are swapped by the same flag and have to stay in step with this line.
    const FriendElementButton &toClan = isForClan ? _button2 : _button1, &toSquad = isForClan ? _button1 : _button2;
    // Without the right to invite, the clan button stays hidden, as SetupButtons left it.
    if (mayInvite)
        toClan.Show(!data.alreadyClanMember, _inviteToClanSprite,
                    isForClan ? _alreadyInSquadSprite : _inviteToClanSprite);
    toSquad.Show(!data.alreadyMember, _addToSquadSprite, _alreadyInSquadSprite);
    (isForClan ? _action2 : _action1) = [this] {
        InviteToClan();
    };
    (isForClan ? _action1 : _action2) = [this] {
        GroupRequests::Instance().InviteDialog(ClansConfig::FixString(Data()->accountInfo.name),
                                               Data()->accountInfo.playerId);
    };
    // Done covers both somebody who has joined and somebody who has just been invited; the labels
    // below tell these cases apart.
    const bool isDone = isForClan ? data.alreadyClanMember : data.alreadyMember;
    const char* squadLabel = !isDone                                                        ? "friends_screen_add"
                             : Group::Instance().IsAlreadyMember(data.accountInfo.playerId) ? "friends_screen_in_squad"
                                                                                            : "friends_screen_invited";
    const bool isMember = clan.IsClanMember(data.accountInfo.playerId);
    // A tag on somebody who isn't in the player's clan is taken for another clan's. ShowFact then
    // gets false and writes the text gray, centred and without the image.
    const bool isElsewhere = isForClan && !isMember && !data.accountInfo.tag.empty();
    const char* invite = clan.WasInvited(data.accountInfo.playerId) ? "friends_screen_invite_to_clan_again"
                                                                    : "friends_screen_invite_to_clan";
    const char* clanLabel = !isDone       ? invite
                            : isMember    ? "friends_screen_in_clan"
                            : isElsewhere ? "friends_screen_in_other_clan"
                                          : "friends_screen_invited";
    const char* label = isForClan ? clanLabel : squadLabel;
    if (isDone)
        ShowFact(label, !isElsewhere);
    else
        ShowLabel(label, data.isNext);
    // This has to come after ShowLabel, which sets the same colours. The button stays active, so
    // that a press still reaches InviteToClan or the squad's dialog.
    if (!isDone && _button2Label && !(isForClan ? ObstacleToClan(data.accountInfo).empty() : HasSquadRoom())) {
        // It isn't lit, and says why when it is pressed.
        const Engine::Color gray{0.6f, 0.65f, 0.7f, 1};
        _button2Label->SetColor(gray);
        _button2.imageActive->SetColor(gray);
        _button2Face->SetColor({0.16f, 0.21f, 0.29f, 1});
    }
    _button3.Show(true, _removeFromFriendsSprite, _removeFromFriendsSprite);
    _action3 = [this] {
        RemoveFriend();
    };
}

void FriendsScreenScrollItemView::ShowLabel(const char* key, bool isNext) const {
    if (!_button2Label)
        return;
    const Engine::Color color = isNext ? Engine::Color{0.14f, 0.09f, 0.01f, 1} : Engine::Color::White();
    _button2Label->SetText(TextsManager::GetText(key));
    // ShowFact may have left the label aligned to the left and the face transparent on this same
    // row, so both are set anew here, even to their usual values.
    _button2Label->SetAlignment(Engine::TextAnchor::MiddleCenter);
    _button2Label->SetColor(color);
    _button2.imageActive->SetColor(color);
    _button2Face->SetSprite(isNext ? _nextSprite : _usualSprite);
    _button2Face->SetColor(isNext ? Engine::Color::White() : Engine::Color{0.37f, 0.55f, 0.75f, 1});
}

// The button's place says what is so already.
void FriendsScreenScrollItemView::ShowFact(const char* key, bool isWanted) const {
    if (!_button2Label)
        return;
    // The last colour is white with an alpha of 0, which makes the image vanish without turning it
    // off. The image gets a colour in both cases, because the row may have shown the other one
    // before.
    const Engine::Color green{0.4f, 0.85f, 0.3f, 1}, gray{0.6f, 0.65f, 0.7f, 1}, none{1, 1, 1, 0};
    _button2Label->SetText(TextsManager::GetText(key));
    _button2Label->SetAlignment(isWanted ? Engine::TextAnchor::MiddleLeft : Engine::TextAnchor::MiddleCenter);
    _button2Label->SetColor(isWanted ? green : gray);
    _button2.imageInactive->SetColor(isWanted ? green : none); // a tick
    _button2Face->SetColor(Engine::Color{1, 1, 1, 0});
}

std::string FriendsScreenScrollItemView::Text(std::string_view key) const {
    return TextsManager::GetTextFormat(key, ClansConfig::FixString(Data()->accountInfo.name),
                                       UIConfig::Instance().GoldColorHex());
}

void FriendsScreenScrollItemView::AddFriend() const {
    const Meta::AccountInfo& info = Data()->accountInfo;
    Friends::Instance().AddFriendDialog(ClansConfig::FixString(info.name), info.playerId);
}

void FriendsScreenScrollItemView::RemoveFriend() const {
    // The id is copied, because the row may be given other data while the question is open. The
    // same holds for the request below and for the other operations.
    const auto isOver = [id = Data()->accountInfo.playerId] {
        return !Friends::Instance().IsAlreadyFriend(id);
    };
    Operation<Meta::RemoveFriendRequest>{.question = Text("friends_screen_remove_from_friends"),
                                         .stake = DialogStake::Loss,
                                         .isOver = isOver,
                                         .done = SayInPassing("friends_screen_player_removed")}
        .Run([id = Data()->accountInfo.playerId](auto done, auto refused) {
            FriendRequests::Instance().RemoveFriend(id, done, refused);
        });
}

void FriendsScreenScrollItemView::InviteToClan() const {
    using enum Meta::SendClanInviteRequest::ResponseType;
    // Tested before the question, so that nobody has to confirm an invitation which the clan data
    // at hand already rule out. NotEnoughRating is still among the refusals, as these data may be
    // out of date.
    if (const std::string_view obstacle = ObstacleToClan(Data()->accountInfo); !obstacle.empty())
        return Say(obstacle)();
    const UIConfig& look = UIConfig::Instance();
    const std::string name = ClansConfig::FixString(Data()->accountInfo.name);
    const auto sayDenied = [] { // perhaps his own role has changed meanwhile
        Say(MayInviteToClan() ? "clan_screen_invite_fail_denided" : "clan_settings_not_permitted")();
    };
    // The question has lost its point once the player may not invite any more or the other has
    // joined the clan.
    const auto isOver = [id = Data()->accountInfo.playerId] {
        return !MayInviteToClan() || Clan::Instance().IsClanMember(id);
    };
    // The refusals listed here each have words of their own; for another result the dialog is just
    // closed.
    Operation<Meta::SendClanInviteRequest>{
        .question = TextsManager::GetTextFormat("clan_screen_invite_message",
                                                UIConfig::GetColorizedString(name, look.goldColor)),
        .isOver = isOver,
        .done = SayInPassing("friends_screen_invite_sent"),
        .refusals = {{AlreadyInClan, Say("clan_screen_invite_fail_laready_in_clan")},
                     {InviteeInvitesLimitExceeded, Say("clan_screen_invite_fail_invites_limit")},
                     {InviteDenied, sayDenied},
                     {NotEnoughRating, Say("clan_screen_invites_rating")}},
        .otherwise = CloseDialog()}
        .Run([id = Data()->accountInfo.playerId](auto done, auto refused) {
            ClanRequests::Instance().SendClanInvite(id, done, refused);
        });
}

// The player leads him no more.
Engine::Function<bool()> FriendsScreenScrollItemView::IsNoMate() const {
    // Also true once he has left the squad. Both tests are made at the time of the call, since the
    // leadership may pass to somebody else while the question is open.
    return [id = Data()->accountInfo.playerId] {
        const Group& squad = Group::Instance();
        return !squad.IsAlreadyMember(id) || squad.LeaderId() != Account::Instance().PlayerId();
    };
}

void FriendsScreenScrollItemView::RemoveFromSquad() const {
    Operation<Meta::KickGroupMemberRequest>{
        .question = Text("friends_screen_remove_from_squad"), .stake = DialogStake::Loss, .isOver = IsNoMate()}
        .Run([id = Data()->accountInfo.playerId](auto done, auto refused) {
            GroupRequests::Instance().KickGroupMember(id, done, refused);
        });
}

void FriendsScreenScrollItemView::CancelGroupInvite() const {
    const auto isOver = [id = Data()->accountInfo.playerId] {
        return !Group::Instance().IsInvited(id);
    };
    Operation<Meta::CancelGroupInviteRequest>{.question = Text("friends_screen_cancel_group_invite"), .isOver = isOver}
        .Run([id = Data()->accountInfo.playerId](auto done, auto refused) {
            // Read as the request goes out and not when the question is put, so that it is the
            // group of that moment. It may be missing, hence the test before the id is taken from
            // it.
            const auto& group = Group::Instance().Info();
            GroupRequests::Instance().CancelGroupInvite(group ? group->groupId : "", id, done, refused);
        });
}

void FriendsScreenScrollItemView::SetAsLeader() const {
    Operation<Meta::ChangeGroupLeaderRequest>{.question = Text("friends_screen_set_as_leader"), .isOver = IsNoMate()}
        .Run([id = Data()->accountInfo.playerId](auto done, auto refused) {
            GroupRequests::Instance().ChangeGroupLeader(id, done, refused);
        });
}

void FriendsScreenScrollItemView::AcceptFriendRequest(bool accept) const {
    using Request = Meta::RespondToFriendInviteRequest;
    using enum Request::ResponseType;
    // Another device may have answered otherwise meanwhile.
    const auto tell = [text = Text("friends_screen_now_friends"), id = Data()->accountInfo.playerId, accept] {
        // What the friend list says now goes before the player's own answer: whoever is in it gets
        // the text about new friends, even after a refusal here. If he isn't in it, accepting just
        // closes the dialog and refusing gives a passing note.
        if (Friends::Instance().IsAlreadyFriend(id))
            Popups().ShowDialogMessage({.message = text, .ok = {{}}, .isPassing = true});
        else if (accept)
            CloseDialog()();
        else
            SayInPassing("friends_screen_accept_success")();
    };
    const auto isOver = [id = Data()->accountInfo.playerId] {
        return !Friends::Instance().IsInviter(id);
    };
    Operation<Request>{
        .question = Text(accept ? "friends_screen_accept_request" : "friends_screen_refuse_request"),
        .isOver = isOver,
        .done = tell,
        .refusals = {{PlayerFriendsLimitExceeded, Say("friends_screen_accept_player_friends_limit_exceeded")},
                     {InviterFriendsLimitExceeded, Say("friends_screen_accept_inviter_friends_limit_exceeded")}}}
        .Run([id = Data()->accountInfo.playerId, accept](auto done, auto refused) {
            // A response that arrives can still carry a refusal in its result. Success alone goes
            // to done; any other value is handed to refused, where the two limits above have their
            // texts.
            const auto answered = [done, refused](const Request::Response& response) {
                response.result == Success ? done() : refused(response.result);
            };
            FriendRequests::Instance().RespondToFriendInvite(id, accept, answered, refused);
        });
}

} // namespace Game::UI
