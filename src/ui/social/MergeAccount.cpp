/*
 * Lets the player decide as which account this device plays, in two popups that share one way of
 * logging in again. When a login reports another account, a dialog sets it beside the own one, and
 * the choice either restores the former link or asks the server to switch. The other popup lists
 * the people of this device page by page and logs in as whoever is picked. Both pass through
 * LogInAs, which drops the social data of the old account before the connection starts again. Both
 * go through Announcements when they open unasked, and ask again later if a match interrupts them.
 */
#include "ui/social/MergeAccount.h"

#include "account/Account.h"
#include "content/CountryCodes.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/device/Device.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Announcements.h"
#include "guide/OnceInMenu.h"
#include "guide/Operation.h"
#include "meta/ServerConnectionMain.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "session/ClientManager.h"
#include "social/FriendRequests.h"
#include "social/Group.h"
#include "social/clan/Clan.h"
#include "ui/framework/UIManager.h"
#include "ui/options/OptionsActions.h"
#include "ui/popups/GetPopup.h"
#include "ui/widgets/images/AvatarView.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace Game::UI {

// The listed fields have no code here that fills them. State that the code sets itself, such as
// _onClick, _found, _people and _first, is left out.
REFLECT(MergeAccountView::SocialData, Engine::NoBase, FIELD(type), FIELD(name), FIELD(logo))
REFLECT(MergeAccountView, Engine::Component, FIELD(_button), FIELD(_border), FIELD(_clubPassImage), FIELD(_flagImage),
        FIELD(_avatarView), FIELD(_nicknameLabel), FIELD(_softCurrencyLabel), FIELD(_hardCurrencyLabel),
        FIELD(_levelLabel), FIELD(_ratingLabel), FIELD(_ratingFrontImage), FIELD(_socialLogo), FIELD(_socialNameLabel),
        FIELD(_socials))
REFLECT(MergeAccountDialogButtons, Engine::Component, FIELD(_leftView), FIELD(_rightView))
REFLECT(MergeAccountDialogMessage, AbstractPopupMessage, FIELD(_buttons))
REFLECT(WhoPlaysMessage, AbstractPopupMessage, FIELD(_cards), FIELD(_nextButton), FIELD(_newcomerButton),
        FIELD(_closeButton))

using AuthenticationType = LocalSettings::AuthenticationType;

namespace {

using SocialType = MergeAccountView::SocialType;

// What a phone calls the account of its games.
SocialType PlatformSocialType() {
    const Engine::Platform platform = Engine::Device::Info().platform;
    // A platform other than these two gives Local, so a Social link on a desktop is shown like an
    // account without a link.
    return platform == Engine::Platform::Android  ? SocialType::GooglePlay
           : platform == Engine::Platform::IPhone ? SocialType::GameCenter
                                                  : SocialType::Local;
}

// Puts the logged-in account into the same form as one that the server found, so that a single
// view can show either. It is a snapshot: later changes to the account don't reach a card that is
// already filled.
MismatchedAccount OwnAccount() {
    const Account& account = Account::Instance();
    MismatchedAccount own;
    own.name = account.FormattedName();
    own.rating = account.Rating();
    own.experience = account.Experience();
    own.hasPremium = account.IsClubPassActive();
    own.avatarId = account.AvatarCurrent();
    own.softCurrency = account.SoftCurrency();
    own.hardCurrency = account.HardCurrency();
    own.countryCode = account.CountryCode();
    return own;
}

} // namespace

SocialType MergeAccountView::GetCurrentSocialType() {
    using OptionsActions::IsLinked;
    // The order decides when several links exist: with both Social and AppleId linked, the
    // platform's type is shown.
    return IsLinked(AuthenticationType::Social)        ? PlatformSocialType()
           : IsLinked(AuthenticationType::VostrelinId) ? SocialType::VostrelinId
           : IsLinked(AuthenticationType::AppleId)     ? SocialType::AppleId
                                                       : SocialType::Local;
}

// The counterpart of GetCurrentSocialType for an account that the server found: it goes by the
// type stored with that account, not by the links of this device.
SocialType MergeAccountView::GetSocialType(MismatchedAccount::AccountType type) {
    switch (type) {
    case MismatchedAccount::AccountType::Social:
        return PlatformSocialType();
    case MismatchedAccount::AccountType::VostrelinId:
        return SocialType::VostrelinId;
    case MismatchedAccount::AccountType::AppleId:
        return SocialType::AppleId;
    default:
        return SocialType::Local;
    }
}

// The button is bound once and OnClick looks up the stored action, so SetData can be called
// repeatedly without adding a second handler.
void MergeAccountView::Awake() {
    _button->onClick.Add(this, &MergeAccountView::OnClick);
}

void MergeAccountView::SetData(const MismatchedAccount& account, SocialType socialType, Engine::Action<> onClick,
                               std::string alertMessage) {
    _onClick = std::move(onClick);
    _alertMessage = std::move(alertMessage);
    // A country code that isn't in the list gives null here, and the flag is then shown without a
    // sprite.
    const CountryCodes::LocalizationData* country = CountryCodes::Instance().FindByCode(account.countryCode);
    _flagImage->Show(country ? country->flagSprite : nullptr);
    _avatarView->SetData(account.avatarId, account.avatarFrameLevel, account.avatarFrameGrade);
    _nicknameLabel->SetText(account.name);
    _softCurrencyLabel->SetText(UIConfig::FormatSoftCurrency(account.softCurrency));
    _hardCurrencyLabel->SetText(UIConfig::FormatHardCurrency(account.hardCurrency));
    const auto& progression = PlayerProgressionConfig::Instance();
    // The account carries experience and no level, so the level is derived here. The division icon
    // below is likewise derived from the rating.
    _levelLabel->SetText(Engine::Format("{0} {1}", TextsManager::GetText("gameresults_level"),
                                        progression.GetLevel(account.experience)));
    _ratingLabel->SetText(UIConfig::FormatValueWithCurrencyDelimiter(account.rating));
    _ratingFrontImage->SetSprite(progression.GetDivisionIconSet(account.rating).Icon());
    const UIConfig& look = UIConfig::Instance();
    _border->SetColor(account.hasPremium ? look.clubPassBrightColor : look.whiteColor);
    _clubPassImage->SetActive(account.hasPremium);
    // _socials holds a logo and a text key for a type. A type without an entry leaves the logo
    // without a sprite and the name blank.
    const auto social = std::ranges::find(_socials, socialType, &SocialData::type);
    const bool isKnown = social != _socials.end();
    _socialLogo->Show(isKnown ? social->logo : nullptr);
    _socialNameLabel->SetText(isKnown ? TextsManager::GetText(social->name) : "");
}

void MergeAccountView::OnClick() {
    // Without an alert the click acts at once; otherwise the action runs only after the dialog is
    // confirmed, and cancelling leaves everything as it was.
    if (_alertMessage.empty())
        return _onClick();
    // The action is copied into the closure, so a SetData call while the dialog is open doesn't
    // change what is being confirmed. The dialog is hidden before the action runs, because the
    // action may put up a waiting window of its own.
    const auto confirmed = [onClick = _onClick] {
        UIManager::Instance()->HideDialog();
        onClick();
    };
    Popups().ShowDialogMessage({.message = _alertMessage, .confirm = {{.onClick = confirmed}}, .cancel = {{}}});
}

void MergeAccountDialogButtons::SetData(const MismatchedAccount& found, Engine::Action<> onSwitch,
                                        Engine::Action<> onKeep) {
    // Keeping the own account needs no confirmation and finishes at once, so OnDone is raised
    // right here. On the right side it isn't: there SwitchAccount raises it, after the server has
    // agreed.
    _leftView->SetData(OwnAccount(), MergeAccountView::GetCurrentSocialType(), [this, onKeep] {
        onKeep();
        OnDone.Raise();
    });
    _rightView->SetData(found, MergeAccountView::GetSocialType(found.accountType), std::move(onSwitch),
                        TextsManager::GetTextFormat("merge_account_message_confirm", found.name,
                                                    UIConfig::FormatValueWithCurrencyDelimiter(found.rating),
                                                    UIConfig::Instance().GoldColorHex()));
}

// They come one after the other, and none before he is logged in.
void AwaitAnswers(std::string_view waiting) {
    // The friend list serves as a marker: as answers keep their order, its arrival means that what
    // was asked earlier has been answered too.
    Operation<Meta::ListFriendsRequest>{.waiting = waiting}.Run(
        [](auto done, auto refused) { FriendRequests::Instance().ListFriends(done, refused); });
}

void MergeAccountDialogButtons::LogInAs(std::string_view playerId) {
    // Clan, group and friends belong to the old account and are emptied before the new login can
    // fill them again. The player id has to be set before Reconnect, since the new login is made
    // with it.
    Clan::Instance().Clear();
    Group::Instance().Clear();
    Friends::Instance().Clear();
    UIManager::Instance()->ActivateStartScreen(); // he begins where he sees who he is
    Meta::ServerConnectionMain::PlayerId() = playerId;
    Meta::ServerConnection::Instance()->Reconnect();
    OnceInMenu([] { AwaitAnswers("dialog_message_switching_account"); }); // he begins nothing as whom he was before
}

void MergeAccountDialogButtons::SwitchAccount() {
    // No id is given, so it is left to the server to say who he is now that it has accepted the
    // choice.
    LogInAs({});
    OnDone.Raise();
}

void MergeAccountDialogMessage::Watch() {
    Meta::ServerConnectionMain::OnAccountsMismatch().Add(
        UIManager::Instance(), [](const Meta::MismatchedAccount& account, AuthenticationType type) {
            // Anything but AppleId counts as Social, so the found account has one of these two
            // types, and Switch later needs to tell just these apart.
            const MismatchedAccount found(account, type == AuthenticationType::AppleId
                                                       ? MismatchedAccount::AccountType::AppleId
                                                       : MismatchedAccount::AccountType::Social);
            // The account is captured by value because the announcement may be told long after
            // this event has ended. The popup is fetched at that moment too.
            Announcements::Tell(
                {.rank = Announcement::Rank::Service, .say = [found] {
                     GetPopup<MergeAccountDialogMessage>("templates/screens/account/MergeAccountDialog").Ask(found);
                     return true;
                 }});
        });
}

void MergeAccountDialogMessage::OnInit() {
    // Hide is used and not Close, because Close does nothing while the client is idle and the
    // dialog would stay open.
    _buttons->OnDone.Add(this, [this] { Hide(false); });
}

// Only the choice closes it, but a match of his squad may begin first. Then he is asked after it.
void MergeAccountDialogMessage::Close(bool immediately) {
    if (ClientManager::Instance()->IsIdle())
        return;
    // The dialog goes away for the match, and its question is queued again with the account kept
    // in _found. If a link type has been set by the time its turn comes, the question is dropped.
    Hide(immediately);
    Announcements::Tell({.rank = Announcement::Rank::Service,
                         .say =
                             [this] {
                                 Ask(_found);
                                 return true;
                             },
                         .isOver = [] { // his choice was still under way
                             return LocalSettings::Instance().AuthType() != AuthenticationType::None;
                         }});
}

void MergeAccountDialogMessage::Ask(const MismatchedAccount& found) {
    // Kept for Close, which may have to ask the same question again.
    _found = found;
    const auto keep = [] {
        // Refusing the found account puts back the link that the device had before the login that
        // found it.
        LocalSettings::Instance().SetAuthType(Meta::ServerConnectionMain::LinkBefore());
    };
    _buttons->SetData(
        found, [this, isApple = found.accountType == MismatchedAccount::AccountType::AppleId] { Switch(isApple); },
        keep);
    Show(false);
}

void MergeAccountDialogMessage::Switch(bool isApple) {
    const auto chosen = [this, isApple] {
        // Runs only once the server has accepted. The link type is stored first, so it is already
        // settled when SwitchAccount starts the new login and closes the dialog through OnDone.
        LocalSettings::Instance().SetAuthType(isApple ? AuthenticationType::AppleId : AuthenticationType::Social);
        _buttons->SwitchAccount();
    };
    Operation<Meta::ChooseSocialAccountRequest>{.waiting = "dialog_message_switching_account", .done = chosen}.Run(
        [isApple](auto done, auto refused) {
            Meta::ServerConnection& connection = *Meta::ServerConnection::Instance();
            // Takes whatever arguments a failure brings and drops them, since refused takes none.
            // The same handler thus fits both requests.
            const auto failed = [refused](const auto&...) {
                refused();
            };
            isApple ? connection.ChooseAppleAccount(done, failed) : connection.ChooseSocialAccount(done, failed);
        });
}

void WhoPlaysMessage::Watch() {
    if (!IsPossible())
        return;
    Meta::ServerConnection::OnDisconnect().Add(UIManager::Instance(), [](std::uint16_t code) {
        // Being logged in elsewhere matters here only while this question is on screen. With no
        // popup, or another one, the cast gives null and nothing happens.
        if (code == Meta::ServerConnection::LoggedInElsewhere &&
            dynamic_cast<const WhoPlaysMessage*>(PopupMessages().VisiblePopup()))
            UIManager::Instance()->StartRoutine(ComeAsAnother());
    });
    if (const Meta::ServerConnection* connection = Meta::ServerConnection::Current()) {
        // If the login is already over, its event won't come again, so the question is put at
        // once. Otherwise the first connection puts it.
        if (connection->IsAuthed())
            return Ask();
        // The flag is shared so that copies of the handler see the same value. The first
        // connection finds false and asks; exchange leaves true, so a reconnection later does
        // nothing.
        Meta::ServerConnection::OnConnect().Add(UIManager::Instance(), [isAsked = std::make_shared<bool>(false)] {
            if (!std::exchange(*isAsked, true)) // whoever comes back is the same one
                Ask();
        });
    }
}

// Two windows ask at the same time, and the other one was faster: whoever sits here is somebody else.
Engine::Routine WhoPlaysMessage::ComeAsAnother() {
    // Waits a frame so that the handling of the disconnect is finished before a new login begins.
    co_await Engine::NextFrame();
    MergeAccountDialogButtons::LogInAs({});
    Meta::ServerConnection::Instance()->Connect(); // which it doesn't do by itself after such an end
    // The list of others can be asked for only as somebody, so the routine waits for the login
    // before it asks again.
    co_await Engine::Until([] { return Meta::ServerConnection::Instance()->IsAuthed(); });
    Ask();
}

// Other servers know one player on each device.
bool WhoPlaysMessage::IsPossible() {
    return LaunchParams::HasOwnServers();
}

void WhoPlaysMessage::FindOthers(const Engine::Action<const People&>& found, const Engine::Action<>& unanswered) {
    using Request = Meta::ListAccountsRequest;
    Request request;
    // Marks that the player is being asked. Close sends the same request without setting this.
    request.isAsked = true;
    const auto answered = [found](Request::Response& response) {
        People others;
        for (const Request::OwnAccount& other : response.accounts)
            others.push_back({other.playerId, MismatchedAccount(other.account, {})});
        found(others);
    };
    Meta::ServerConnection::Ask(request, answered, unanswered);
}

void WhoPlaysMessage::FindWhileHeWaits(std::string_view waiting, const Engine::Action<const People&>& found,
                                       const Engine::Action<>& unanswered) {
    // Whichever way the request ends, the waiting window is closed before the callback runs, so
    // that what the callback opens isn't covered by it.
    OperationSteps::Wait(waiting, false);
    FindOthers(
        [found](const People& others) {
            Popups().EndWaiting();
            found(others);
        },
        [unanswered] {
            Popups().EndWaiting();
            unanswered();
        });
}

void WhoPlaysMessage::Ask() {
    FindOthers([](const People& others) {
        // With nobody else to choose from, the player isn't bothered. The list is copied, because
        // it is shown only when the announcement gets its turn.
        if (!others.empty())
            Announcements::Tell({.id = "who_plays", .rank = Announcement::Rank::Service, .say = [others] {
                                     AskAmong(others);
                                     return true;
                                 }});
    });
}

void WhoPlaysMessage::Open() {
    // Unlike Ask, this shows the popup even when the list is empty, since the player called for it
    // himself: he then sees his own card and can still choose the newcomer.
    UIManager::ProcessAfterConnectionCheck(
        [] { FindWhileHeWaits("dialog_message_performing_operation", &AskAmong, SayDisconnected()); }, {}, true);
}

void WhoPlaysMessage::AskAmong(const People& others) {
    auto& popup = GetPopup<WhoPlaysMessage>("templates/screens/account/WhoPlaysMessage");
    // The own account comes first, with an empty id, which Choose takes to mean that he stays. The
    // list and the page are reset because the popup may have been used before.
    popup._people = {{{}, OwnAccount()}};
    popup._people.insert(popup._people.end(), others.begin(), others.end());
    popup._first = 0;
    popup.ShowPeople();
    popup.Show(false);
}

// Who stays is who he is, and no other window may take his place any more. A match of his squad that begins is no
// answer.
void WhoPlaysMessage::Close(bool immediately) {
    Hide(immediately);
    if (ClientManager::Instance()->IsIdle())
        return Meta::ServerConnection::Ask(Meta::ListAccountsRequest());
    // After the match the server is asked afresh through Ask, as the people who are free may have
    // changed. If nobody is left, no popup appears.
    Announcements::Tell({.id = "who_plays", .rank = Announcement::Rank::Service, .say = [] {
                             Ask();
                             return true;
                         }});
}

void WhoPlaysMessage::OnInit() {
    _closeButton->onClick.Add(this, [this] { Close(false); });
    _nextButton->onClick.Add(this, [this] {
        // Turns one page and wraps around at the end. With 3 cards and 7 people _first goes 0, 3,
        // 6 and back to 0, as 6 + 3 isn't below 7.
        _first = _first + _cards.size() < _people.size() ? _first + _cards.size() : 0;
        ShowPeople();
    });
    _newcomerButton->onClick.Add(this, [this] {
        // Hide and not Close follows, since Close would tell the server that he stays who he is.
        MergeAccountDialogButtons::LogInAs(Meta::AuthRequest::newcomer);
        Hide(false);
    });
}

void WhoPlaysMessage::ShowPeople() {
    _nextButton->SetObjectActive(_people.size() > _cards.size());
    for (std::size_t i = 0; i < _cards.size(); ++i) {
        // The last page may be short: with 3 cards and 4 people the second page has _first at 3,
        // fills one card and hides the other two.
        const bool isNeeded = _first + i < _people.size();
        _cards[i]->SetObjectActive(isNeeded);
        if (!isNeeded)
            continue;
        const Person& person = _people[_first + i];
        // The person is copied into the click handler, so it doesn't depend on _people, which
        // AskAmong replaces.
        _cards[i]->SetData(person.account, MergeAccountView::SocialType::Local, [this, person] { Choose(person); });
    }
}

void WhoPlaysMessage::Choose(const Person& person) {
    // His own card counts as closing the popup, which keeps the current login.
    if (person.playerId.empty())
        return Close(false);
    Hide(false);
    const auto logIn = [person] {
        MergeAccountDialogButtons::LogInAs(person.playerId);
    };
    // Another window may have opened with him while this one was asking.
    FindWhileHeWaits(
        "dialog_message_switching_account",
        [person, logIn](const People& others) {
            // He must still be in a fresh list to be taken. If he is gone, the popup opens again
            // with the new list first, and the refusal comes after it. If no answer arrives, the
            // login is tried all the same.
            if (std::ranges::count(others, person.playerId, &Person::playerId) > 0)
                return logIn();
            AskAmong(others);
            Popups().Refuse(TextsManager::GetTextFormat("who_plays_elsewhere", person.account.name));
        },
        logIn);
}

} // namespace Game::UI
