/*
 * Chooses which invitation or piece of news is shown, one at a time, and takes it away when it
 * would disturb. AddMessage puts messages into _notifications; the one on show is moved out into
 * _currentNotification and goes back into the queue if it has to make room before it is done with.
 * Update drives this: it counts reading time, then shows, hides and gives way in that order. The
 * kinds of message decide for themselves when they are unwelcome and how long they stay open.
 */
#include "social/NotificationManager.h"

#include "account/Account.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "meta/ServerConnection.h"
#include "session/ClientManager.h"

#include <algorithm>

namespace Game {

REFLECT(NotificationManager, Engine::Component)

// Which may take minutes.
static bool IsInPrivateSearch() {
    const ClientManager& session = *ClientManager::Instance();
    return session.State() == ClientManager::ClientState::SearchingMatch &&
           session.MatchType() == Meta::MatchType::Custom;
}

// The strictest rule, for kinds that don't bring their own: the client must be idle and not
// looking for a match.
bool AbstractNotificationMessage::IsInappropriate(bool isClientLookingForMatch) const {
    return isClientLookingForMatch || !ClientManager::Instance()->IsIdle();
}

static bool IsReadingResult() {
    return IScreens::Current()->CurrentScreenName() == "GameResultScreen";
}

// It would lie on the table.
bool GroupInviteMessage::IsInappropriate(bool isClientLookingForMatch) const {
    // Doesn't ask whether the client is idle, so an invitation can also come in other states.
    return IsReadingResult() || isClientLookingForMatch;
}

bool PassingMessage::IsInappropriate(bool isClientLookingForMatch) const {
    // News may come during a private search, which the base rule would forbid, but not over a
    // popup.
    return IScreens::Current()->Popups().IsAnyPopupVisible() ||
           (!IsInPrivateSearch() && AbstractNotificationMessage::IsInappropriate(isClientLookingForMatch));
}

double FriendsAcceptedMessage::SecondsOpen() const {
    return IsReadingResult() ? 0 : AbstractNotificationMessage::SecondsOpen();
}

double PassingMessage::SecondsOpen() const {
    constexpr double secondsToRead = 6;
    return IsReadingResult() ? 0 : secondsToRead;
}

void PassingMessage::Begin() {
    constexpr int secondsToRead = 20; // by whoever waits, and looks elsewhere meanwhile
    // Only ever shortens the time. News with 600 seconds left now ends in 20, one with 5 left
    // keeps its 5, and showing it a second time doesn't prolong it.
    messageEndTime = std::min(messageEndTime, Engine::Time::UtcNow() + secondsToRead);
}

double GroupInviteMessage::SecondsOpen() const {
    return ClientManager::Instance()->IsIdle() ? 60 : 0;
}

void NotificationManager::Awake() {
    SingletonCrossSceneAutoCreate::Awake();
    Account::OnPlayerIdChanged().Add(this, &NotificationManager::ResetAll);
}

void NotificationManager::Update() {
    if (_currentNotification && _view && _view->IsOpen()) {
        // Being open once is enough to count as read, while the seconds count only in free
        // moments. TryToHideNotification needs both.
        _currentNotification->wasRead = true;
        if (Announcements::Is(Moment::Free))
            _currentNotification->secondsOpened += Engine::Time::UnscaledDeltaTime();
    }
    TryToShowNotification();
    TryToHideNotification();
    GiveWay();
}

void NotificationManager::AddMessage(Message message) {
    // One that was never answered doesn't keep a new one away.
    const bool isAsked = _currentNotification && Engine::Time::UtcNow() < _currentNotification->messageEndTime;
    if (!isAsked || _currentNotification->messageId != message->messageId) {
        // A waiting message with the same id is replaced where it stands, so it keeps its turn.
        const auto same = std::ranges::find_if(
            _notifications, [&](const Message& other) { return other->messageId == message->messageId; });
        if (same == _notifications.end())
            _notifications.push_back(std::move(message));
        else
            *same = std::move(message);
    } else if (_view) {
        _view->Renew(*message);
    }
    TryToShowNotification();
}

void NotificationManager::TellInPassing(std::string messageId, const char* textKey, std::string name,
                                        Engine::Function<bool()> isOver) {
    constexpr int secondsAsNews = 600; // a match may lie in between
    auto message = std::make_shared<PassingMessage>();
    message->messageId = std::move(messageId);
    message->descriptionLocalizationKey = textKey;
    message->inviterName = std::move(name);
    message->messageEndTime = Engine::Time::UtcNow() + secondsAsNews;
    message->isOver = std::move(isOver);
    // There is nothing to answer, so both buttons just close it.
    message->acceptAction = message->refuseAction = {this, &NotificationManager::HideCurrentMessage};
    AddMessage(std::move(message));
}

// First who waits for an answer, then the other news, and last what he knows.
std::deque<NotificationManager::Message>::iterator NotificationManager::FindNext() {
    // The highest rank wins, and among equals the one further ahead in the queue. A fresh
    // invitation that can't wait has 4 and goes before passing news with 3; whatever was shown
    // already has 1, and 0 means not now.
    const auto rank = [](const Message& message) {
        return IsInappropriateNofication(*message)                  ? 0
               : message->wasShown                                  ? 1
               : message->CanWait()                                 ? 2
               : dynamic_cast<const PassingMessage*>(message.get()) ? 3
                                                                    : 4;
    };
    const auto next = std::ranges::max_element(_notifications, {}, rank);
    return next == _notifications.end() || rank(*next) == 0 ? _notifications.end() : next;
}

// Whatever nobody answers has folded up after a while, and keeps no other invitation away.
void NotificationManager::GiveWay() {
    if (!_view || !_currentNotification || !_view->IsNotificationButtonInteractable() || _view->IsOpen() ||
        _currentNotification->IsToOpen())
        return;
    const auto next = FindNext();
    // One that was shown before can't push out the current one, or two old messages would take
    // turns forever.
    if (next == _notifications.end() || (*next)->wasShown)
        return;
    if ((*next)->CanWait() && !_currentNotification->CanWait() && !_currentNotification->wasRead)
        return; // only its mark has been seen
    // Queued before hiding, which lets go of the pointer. As it was shown, it ranks behind all
    // fresh ones.
    _notifications.push_back(_currentNotification);
    HideCurrentMessage();
}

void NotificationManager::TryToShowNotification() {
    // Goes on past expired messages until one can be shown. Expiry is checked here and not in the
    // queue, so old ones may lie there until their turn.
    while (_view && !_view->IsShown()) {
        const auto first = FindNext();
        if (first == _notifications.end())
            return;
        Message next = std::move(*first);
        _notifications.erase(first);
        if (Engine::Time::UtcNow() < next->messageEndTime)
            return ShowNotificationOfInvite(std::move(next));
    }
}

void NotificationManager::TryToHideNotification() {
    if (!_view || !_currentNotification || !_view->IsNotificationButtonInteractable() ||
        !IsInappropriateNofication(*_currentNotification))
        return;
    // A message interrupted while still open doesn't count as read, so it is ranked as fresh
    // again. One that had folded up after being open comes back as known.
    _currentNotification->wasRead &= !_view->IsOpen();
    _currentNotification->wasShown = _currentNotification->wasRead;
    constexpr double secondsUntilKnown = 3; // if it needs no answer
    // News that was open for 2 seconds comes back later, after 4 it is dropped. Anything that
    // needs an answer comes back regardless, at the front among its equals.
    if (_currentNotification->secondsOpened < secondsUntilKnown ||
        !dynamic_cast<const PassingMessage*>(_currentNotification.get()))
        _notifications.push_front(_currentNotification);
    HideCurrentMessage();
}

bool NotificationManager::IsInappropriateNofication(const AbstractNotificationMessage& message) {
    if (!ClientManager::HasInstance() || !IScreens::Current())
        return true;
    if (!Meta::ServerConnection::HasInstance() || !Meta::ServerConnection::Instance()->IsAuthed())
        return true; // nobody would hear the answer
    const ClientManager& session = *ClientManager::Instance();
    const std::string screen = IScreens::Current()->CurrentScreenName();
    // These rules hold for all kinds; the message's own rule is asked only after them.
    if (session.IsPlayingOnlineMatch() || !session.CanLeaveMatch() || !IScreens::Current()->CurrentScreen() ||
        screen == "FakeGameResultScreen" || screen == "KitOpeningScreen")
        return true;
    return message.IsInappropriate(session.State() == ClientManager::ClientState::SearchingMatch ||
                                   session.IsStartingMatchmaking());
}

void NotificationManager::ShowNotificationOfInvite(Message message) {
    _currentNotification = std::move(message);
    _currentNotification->wasShown = true;
    // Runs before the view gets the message, so the view already finds the shortened end time.
    _currentNotification->Begin();
    _view->Show(_currentNotification);
}

// Doesn't put the message back; whoever wants to keep it must queue it first.
void NotificationManager::HideCurrentMessage() {
    _currentNotification.reset();
    if (_view)
        _view->Hide();
}

// The manager keeps ownership, so the pointer shouldn't be held on to after the message is
// withdrawn or closed.
AbstractNotificationMessage* NotificationManager::Find(const std::string& messageId) const {
    if (_currentNotification && _currentNotification->messageId == messageId)
        return _currentNotification.get();
    const auto found =
        std::ranges::find_if(_notifications, [&](const Message& message) { return message->messageId == messageId; });
    return found == _notifications.end() ? nullptr : found->get();
}

void NotificationManager::Renew(const AbstractNotificationMessage& message) const {
    // Compares the object, not the id. A message that still waits needs no refresh, as the view
    // gets it when its turn comes.
    if (_view && &message == _currentNotification.get())
        _view->Renew(message);
}

void NotificationManager::Withdraw(const std::string& messageId) {
    Withdraw([&](const AbstractNotificationMessage& message) { return message.messageId == messageId; });
}

void NotificationManager::Withdraw(const Engine::Function<bool(const AbstractNotificationMessage&)>& isAnswered) {
    // The queue is cleaned before the current one is hidden, so no withdrawn message can move up
    // into the free place.
    std::erase_if(_notifications, [&](const Message& message) { return isAnswered(*message); });
    if (_currentNotification && isAnswered(*_currentNotification))
        HideCurrentMessage();
}

// Drops everything without running the accept or refuse actions.
void NotificationManager::ResetAll() {
    _notifications.clear();
    _currentNotification.reset();
    if (_view)
        _view->ResetAll();
}

} // namespace Game
