#pragma once

#include "engine/base/Event.h"
#include "guide/AlertGenerator.h"
#include "guide/AlertManager.h"
#include "meta/Answer.h"
#include "meta/messages/SocialRecords.h"
#include "social/InboxMessage.h"

#include <string>
#include <unordered_set>
#include <vector>

namespace Meta {
struct UpdateInboxMessagesStateByTypeRequest;
}

namespace Game {

// The messages of one inbox, as far as they were fetched. The server sends them page by page.
class InboxMessageStorage : public Engine::ConfigAsset {
    REFLECTED(InboxMessageStorage)

public:
    // Tells in passing that a gift has come.
    static constexpr const char* GiftNewsId = "gift_came";

    // Once. From then on the first page follows logins, other players and languages.
    void Init();

    Meta::InboxType InboxType() const { return _inboxType; }
    const std::vector<InboxMessage>& Messages() const { return _messages; }
    bool IsEmpty() const { return _messages.empty(); }
    bool MayHaveOlder() const { return _mayHaveOlder; } // on the server
    // Older ones are on their way by themselves.
    bool LooksFurther() const { return _wanted > 0; }
    bool HasUnread() const;
    const InboxMessage* Find(const std::string& messageId) const; // null for one that isn't there
    // As the server now has it.
    void SetState(const std::string& messageId, Meta::InboxMessage::State state);

    // The next page.
    void GetInboxMessages(Engine::Action<> success = {}, Engine::Action<> failure = {});
    void GetInboxMessagesInBackground(); // from the first page on
    // The same, but the present ones stay until the answer comes.
    void Renew();
    // Claims or deletes all that can be. The messages are then those that the server leaves.
    void SendUpdateState(Meta::InboxMessageStateTransition transition,
                         Engine::Action<const std::vector<Meta::KitReward>&> success,
                         Engine::Action<Meta::Refusal<Meta::UpdateInboxMessagesStateByTypeRequest>> failure);
    void ClearMessages();
    // It doesn't come back with a later page.
    void Remove(const std::string& messageId);
    // The same for whichever inbox has it.
    static void RemoveEverywhere(const std::string& messageId);
    // This device remembers it, but the server isn't told.
    void ReadAllMessages();

    Engine::Event<> OnChanges; // after messages have come

private:
    // Where the next page begins.
    struct PagePlace {
        std::string sortKey, id;
    };

    void TakeInPage(const std::vector<InboxMessage>& messages);
    void TakeInAnew(const std::vector<InboxMessage>& messages);
    void ProcessMessages(const std::vector<InboxMessage>& messages, bool haveJustCome = false);
    void OnNewMessages(const std::vector<Meta::InboxMessage>& messages);

    Meta::InboxType _inboxType{};
    bool _needHandleNewMessagesEvent = false; // takes in what comes meanwhile

    std::vector<InboxMessage> _messages;
    std::unordered_set<std::string> _messagesHashSet; // ids, also of removed messages
    std::vector<PagePlace> _pages; // of all that came by request and still are, also of those that nobody sees
    bool _mayHaveOlder = true;
    std::size_t _wanted = 0; // so many are fetched by themselves; 0 once they are there
    bool _isRenewing = false;
    int _listsBegun = 0;
    bool _isInited = false;
};

namespace UI {

// Unread messages; of one kind for each inbox.
class InboxMessagesAlert : public AbstractAlert {
    REFLECTED(InboxMessagesAlert)

public:
    explicit InboxMessagesAlert(InboxMessageStorage& inboxMessages) : _inboxMessages(inboxMessages) {}
    bool CompareData(const InboxMessageStorage& inbox) const { return &inbox == &_inboxMessages; }
    void Deactivate() const override { _inboxMessages.ReadAllMessages(); }

private:
    InboxMessageStorage& _inboxMessages;
};
class EventInboxMessagesAlert : public InboxMessagesAlert {
    REFLECTED(EventInboxMessagesAlert)
    using InboxMessagesAlert::InboxMessagesAlert;
};
class NoteInboxMessagesAlert : public InboxMessagesAlert {
    REFLECTED(NoteInboxMessagesAlert)
    using InboxMessagesAlert::InboxMessagesAlert;
};
class GiftInboxMessagesAlert : public InboxMessagesAlert {
    REFLECTED(GiftInboxMessagesAlert)
    using InboxMessagesAlert::InboxMessagesAlert;
};

} // namespace UI

class InboxMessagesAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(InboxMessagesAlertGenerator)

public:
    void GenerateAlerts() override;

protected:
    void OnInit() override;

private:
    InboxMessageStorage* _eventInboxMessages = nullptr;
    InboxMessageStorage* _noteInboxMessages = nullptr;
    InboxMessageStorage* _giftInboxMessages = nullptr;
};

} // namespace Game
