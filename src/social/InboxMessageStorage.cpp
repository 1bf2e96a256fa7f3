/*
 * Keeps a local copy of one server inbox, newest first, and raises alerts for what is unread in
 * it. Answers to GetInboxMessages go through TakeInPage or TakeInAnew to ProcessMessages, which
 * filters, dates and sorts them; messages pushed by the server come in through OnNewMessages.
 * _pages remembers where to ask on, also behind messages that aren't shown, while _messages has
 * those that are. _listsBegun numbers the lists, so that an answer to a request for an earlier
 * list is dropped.
 */
#include "social/InboxMessageStorage.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "account/ServiceActions.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "meta/ServerConnection.h"
#include "meta/messages/InboxMessages.h"
#include "shop/ItemsList.h"
#include "shop/ItemsListExtensions.h"
#include "social/NotificationManager.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <charconv>
#include <ranges>

namespace Game {

using Meta::ServerConnection;

REFLECT(InboxMessageStorage, Engine::ConfigAsset, FIELD(_inboxType), FIELD(_needHandleNewMessagesEvent))
REFLECT(UI::InboxMessagesAlert, AbstractAlert)
REFLECT(UI::EventInboxMessagesAlert, InboxMessagesAlert)
REFLECT(UI::NoteInboxMessagesAlert, InboxMessagesAlert)
REFLECT(UI::GiftInboxMessagesAlert, InboxMessagesAlert)
REFLECT(InboxMessagesAlertGenerator, AbstractAlertGenerator, FIELD(_eventInboxMessages), FIELD(_noteInboxMessages),
        FIELD(_giftInboxMessages))

namespace {

// All inboxes hear of new messages, and each takes its own.
constinit const Engine::WorldLocal<Engine::Event<const std::vector<Meta::InboxMessage>&>> newMessagesEvent;
// Whoever deletes a message needn't know which inbox has it: all initialised ones listen, and
// those without it ignore the call.
constinit const Engine::WorldLocal<Engine::Event<const std::string&>> removedEvent;

Meta::InboxType InboxOf(const InboxMessage& message) {
    return message.IsNote() ? Meta::InboxType::Note : message.IsGift() ? Meta::InboxType::Gift : Meta::InboxType::Event;
}

// The key of a message ends with it: "place:1640995200". Notes say it themselves, or bring that key as the last of what
// is set into them.
int CreationTime(const InboxMessage& message) {
    const InboxConfig::Note* note = message.IsNote() ? InboxConfig::Instance().GetNote(message.id) : nullptr;
    // A note's own timestamp goes first. If it is 0, the last binding is read as the key, and
    // without bindings the time stays 0, for unknown.
    if (note && (note->timestamp != 0 || message.bindings.empty()))
        return note->timestamp;
    const std::string& key = note ? message.bindings.back() : message.sortKey;
    const std::size_t colon = key.find(':');
    int time = 0;
    const char* const end = key.data() + key.size();
    // The missing colon is tested first, as npos + 1 would wrap to 0 and the whole key would be
    // read as a number. The number must reach the end of the key: "place:12" gives 12, "place:12x"
    // gives a warning and 0.
    if (colon == std::string::npos || std::from_chars(key.data() + colon + 1, end, time).ptr != end) {
        Engine::Log::Warning("Invalid sortKey format {0}", key);
        return 0;
    }
    return time;
}

// Keeps the time of the one that he has seen, as another may take its place.
std::string SeenKey(const std::string& messageId) {
    return "INBOX_SEEN_" + messageId;
}

// Shards in a message are for one thing, while those of an item may be for any of their rarity.
bool HasAlready(const KitReward& reward) {
    using enum Meta::KitRewardType;
    const Account& account = Account::Instance();
    return reward.type == AvatarShards       ? account.IsAvatarUseless(reward.avatarId)
           : reward.type == WeaponSkinShards ? account.IsWeaponSkinUseless(reward.skinId, reward.weaponClass)
                                             : ItemConvertor::ConvertKitRewardToItem(reward).IsUseless();
}

// One id for all three roles, so a newer role replaces one that still waits to be told, and
// leaving the clan withdraws whichever it is.
const char* const roleNewsId = "clan_role";

// In passing, and once, also of what came while he was away: a friend's gift, and what he is in his clan now.
void Tell(const InboxMessage& message) {
    const bool isGift = message.type == Meta::InboxMessage::Type::Gift && !message.bindings.empty();
    const char* text = isGift                          ? "friends_gift_came"
                       : message.id == "clan-leader"   ? "inbox_leader_header"
                       : message.id == "clan-promoted" ? "inbox_promoted_header"
                       : message.id == "clan-demoted"  ? "inbox_demoted_header"
                                                       : nullptr;
    const std::string id = isGift ? InboxMessageStorage::GiftNewsId : roleNewsId;
    const std::string lastKey = "INBOX_TOLD_" + id;
    // Times are kept per kind of news, not per message. After one from 500 has been told, those
    // from 400 or 500 stay silent and one from 501 is told. So of several gifts on a page that
    // starts with the newest, just the first is told.
    if (!text || message.created <= PlayerPrefs::GetInt(lastKey))
        return;
    PlayerPrefs::SetInt(lastKey, message.created);
    // The first binding of a gift is a "name." key made by the constructor, so this gives back the
    // bare name.
    const std::string sender = isGift ? TextsManager::GetText(message.bindings.front()) : std::string();
    NotificationManager::Instance()->TellInPassing(id, text, sender);
}

bool BringsWhatHeHas(const InboxMessage& message) {
    return message.CanClaimRewards() && std::ranges::any_of(message.rewards, HasAlready);
}

} // namespace

void InboxMessageStorage::Init() {
    // Several users of an inbox may call this, and a second round would add all the handlers
    // again.
    if (std::exchange(_isInited, true))
        return;
    if (ServerConnection* connection = ServerConnection::Current()) {
        // A connection that is logged in already won't announce it again soon, so the first page
        // is asked for here.
        if (connection->IsAuthed())
            GetInboxMessagesInBackground();
        // Also what came while the line was broken, and what another device has claimed.
        ServerConnection::OnAuthed().Add(this, &InboxMessageStorage::Renew);
        if (_needHandleNewMessagesEvent) {
            // The connection needs one handler for all inboxes. It passes the messages on to the
            // shared event, and every inbox that takes them in listens there.
            if (!connection->HasEventHandler<Meta::NewInboxMessageEvent>())
                connection->RegisterEventHandler<Meta::NewInboxMessageEvent>(
                    [](Meta::NewInboxMessageEvent& event) { newMessagesEvent->Raise(event.messages); });
            newMessagesEvent->Add(this, &InboxMessageStorage::OnNewMessages);
        }
        TextsManager::onLanguageUpdate().Add(this, &InboxMessageStorage::Renew);
    }
    removedEvent->Add(this, &InboxMessageStorage::Remove);
    // Clears at once instead of waiting for the answer, as the present messages belong to another
    // player.
    Account::OnPlayerIdChanged().Add(this, &InboxMessageStorage::GetInboxMessagesInBackground);
    Clan::Instance().onChanged.Add(this, [] {
        if (Clan::Instance().IsEmpty())
            NotificationManager::Instance()->Withdraw(roleNewsId);
    });
    // Who has got something meanwhile gets another thing in its place, if there is one.
    Account::OnVersionChanged().Add(this, [this] {
        // The test saves a request whenever the account changes in a way that touches no reward
        // here.
        if (std::ranges::any_of(_messages, BringsWhatHeHas))
            Renew();
    });
}

void InboxMessageStorage::OnNewMessages(const std::vector<Meta::InboxMessage>& messages) {
    std::vector<InboxMessage> own = InboxMessageExtensions::Convert(messages);
    std::erase_if(own, [this](const InboxMessage& message) { return InboxOf(message) != _inboxType; });
    if (own.empty())
        return;
    // The id must leave the set too, or ProcessMessages would skip the new message as known. This
    // also lets in a message whose id was removed earlier.
    for (const InboxMessage& message : own) // it may take the place of an older one
        if (_messagesHashSet.erase(message.id) > 0)
            std::erase_if(_messages, [&](const InboxMessage& known) { return known.id == message.id; });
    ProcessMessages(own, true);
    OnChanges.Raise();
}

bool InboxMessageStorage::HasUnread() const {
    return std::ranges::any_of(_messages, &InboxMessage::IsUnread);
}

// The pointer leads into the list and holds until messages are added, removed or fetched anew.
const InboxMessage* InboxMessageStorage::Find(const std::string& messageId) const {
    const auto found = std::ranges::find(_messages, messageId, &InboxMessage::id);
    return found == _messages.end() ? nullptr : &*found;
}

void InboxMessageStorage::SetState(const std::string& messageId, Meta::InboxMessage::State state) {
    for (InboxMessage& message : _messages)
        if (message.id == messageId)
            message.state = state;
    OnChanges.Raise();
}

void InboxMessageStorage::GetInboxMessages(Engine::Action<> success, Engine::Action<> failure) {
    // An empty place asks for the first page. A renewal starts there although the old places are
    // still kept.
    const PagePlace last = _pages.empty() || _isRenewing ? PagePlace() : _pages.back();
    ServiceActions::Instance().GetInboxMessages(
        _inboxType, last.sortKey, last.id,
        [this, success, list = _listsBegun](const std::vector<InboxMessage>& messages) {
            // Called even for an outdated answer, so that whoever waits for this request isn't
            // left waiting.
            success();
            // A request sent under number 3 is ignored once Renew or ClearMessages has raised the
            // number to 4. Otherwise its page would be mixed into another list.
            if (list != _listsBegun) // the answer that counts is on its way
                return;
            if (_isRenewing)
                TakeInAnew(messages);
            else
                TakeInPage(messages);
            OnChanges.Raise();
            // Stops when a page brought nothing new or enough places are known; otherwise the next
            // page is asked for below, one at a time.
            if (!_mayHaveOlder || _pages.size() >= _wanted)
                _wanted = 0;
            if (LooksFurther())
                GetInboxMessages();
        },
        [failure](auto) { failure(); });
}

void InboxMessageStorage::GetInboxMessagesInBackground() {
    ClearMessages();
    Renew();
}

void InboxMessageStorage::Renew() {
    // Number and flag are set before the request, which reads both to choose its starting place
    // and to recognise its answer.
    ++_listsBegun;
    _isRenewing = true;
    GetInboxMessages();
}

void InboxMessageStorage::TakeInPage(const std::vector<InboxMessage>& messages) {
    const std::size_t before = _pages.size();
    for (const InboxMessage& message : messages)
        if (std::ranges::find(_pages, message.id, &PagePlace::id) == _pages.end())
            _pages.push_back({message.sortKey, message.id});
    // A page with nothing but known ids means the end. Hidden notes count as places too, or a page
    // full of them would look like the end.
    _mayHaveOlder = _pages.size() > before;
    ProcessMessages(messages);
}

// Which ones he has seen, only this device knows.
void InboxMessageStorage::TakeInAnew(const std::vector<InboxMessage>& messages) {
    // Copied first, as clearing empties the list. Clearing also ends the renewal and sets _wanted
    // to 0, so _wanted can be set only afterwards.
    const std::vector<InboxMessage> before = _messages;
    ClearMessages();
    TakeInPage(messages);
    // All that were here, and whether there are older ones, which only the server knows.
    _wanted = std::max(before.size(), _pages.size() + 1);
    for (const InboxMessage& known : before)
        for (InboxMessage& message : _messages)
            if (message.id == known.id && message.state == Meta::InboxMessage::State::Unread)
                message.state = known.state;
}

void InboxMessageStorage::ProcessMessages(const std::vector<InboxMessage>& messages, bool haveJustCome) {
    for (const InboxMessage& message : messages) {
        // Pages may overlap, so known ids are skipped. A hidden message isn't put into the set and
        // may still be shown when it comes again.
        if (_messagesHashSet.contains(message.id) || !message.ShouldShow())
            continue;
        _messagesHashSet.insert(message.id);
        InboxMessage added = message;
        added.MessageInboxType = _inboxType;
        added.created = CreationTime(message);
        // The default -1 keeps a message of unknown time, which is 0, from passing as seen. The
        // same id with a new time is unread again.
        if (added.state == Meta::InboxMessage::State::Unread &&
            PlayerPrefs::GetInt(SeenKey(added.id), -1) == added.created)
            added.state = Meta::InboxMessage::State::Read;
        if (added.state == Meta::InboxMessage::State::Unread)
            Tell(added);
        // The newest stand first, as they do on a page; several may have come in the same second.
        const auto same = std::ranges::equal_range(_messages, added.created, std::greater(), &InboxMessage::created);
        _messages.insert(haveJustCome ? same.begin() : same.end(), std::move(added));
    }
}

void InboxMessageStorage::SendUpdateState(
    Meta::InboxMessageStateTransition transition, Engine::Action<const std::vector<Meta::KitReward>&> success,
    Engine::Action<Meta::Refusal<Meta::UpdateInboxMessagesStateByTypeRequest>> failure) {
    ServiceActions::Instance().UpdateInboxMessagesStateByType(
        _inboxType, transition,
        [this, success](const std::vector<Meta::KitReward>& rewards, const std::vector<InboxMessage>& messages) {
            // Clearing also outdates pages still on their way, which could bring back messages
            // that this request has just claimed or deleted. On a refusal the list stays as it
            // was.
            ClearMessages();
            TakeInPage(messages);
            OnChanges.Raise();
            success(rewards);
            GetInboxMessages(); // whether there are older ones
        },
        failure);
}

// Leaves it to the callers to raise OnChanges.
void InboxMessageStorage::ClearMessages() {
    _messages.clear();
    _messagesHashSet.clear();
    _pages.clear();
    _wanted = 0;
    _mayHaveOlder = true;
    _isRenewing = false;
    ++_listsBegun;
}

void InboxMessageStorage::Remove(const std::string& messageId) {
    // The place goes even if the message was hidden, so the next request goes on from one that
    // still exists. The id stays in the set on purpose, which keeps a later page from bringing it
    // back.
    std::erase_if(_pages, [&](const PagePlace& place) { return place.id == messageId; });
    if (std::erase_if(_messages, [&](const InboxMessage& message) { return message.id == messageId; }) == 0)
        return;
    PlayerPrefs::DeleteKey(SeenKey(messageId));
    OnChanges.Raise();
}

void InboxMessageStorage::RemoveEverywhere(const std::string& messageId) {
    removedEvent->Raise(messageId);
}

// Claimed messages keep their state. OnChanges isn't raised.
void InboxMessageStorage::ReadAllMessages() {
    for (InboxMessage& message : _messages)
        if (message.state == Meta::InboxMessage::State::Unread) {
            message.state = Meta::InboxMessage::State::Read;
            PlayerPrefs::SetInt(SeenKey(message.id), message.created);
        }
}

void InboxMessagesAlertGenerator::OnInit() {
    // An inbox may be left unset in the configuration.
    for (InboxMessageStorage* inbox : {_noteInboxMessages, _giftInboxMessages, _eventInboxMessages})
        if (inbox) {
            inbox->Init(); // nobody may have opened it yet
            inbox->OnChanges.Add(this, [] { ForceGenerateAlerts(); });
        }
}

// Closing an alert marks its inbox as read, so the next run finds nothing unread there and adds no
// alert for it.
void InboxMessagesAlertGenerator::GenerateAlerts() {
    UI::AlertSection& section = UI::AlertManager::Generators();
    if (_eventInboxMessages && _eventInboxMessages->HasUnread())
        section.AddAlert<UI::EventInboxMessagesAlert>(*_eventInboxMessages);
    if (_noteInboxMessages && _noteInboxMessages->HasUnread())
        section.AddAlert<UI::NoteInboxMessagesAlert>(*_noteInboxMessages);
    if (_giftInboxMessages && _giftInboxMessages->HasUnread())
        section.AddAlert<UI::GiftInboxMessagesAlert>(*_giftInboxMessages);
}

} // namespace Game
