#pragma once

#include "core/frame/Singletons.h"
#include "engine/base/Event.h"
#include "engine/base/Function.h"
#include "meta/messages/SocialRecords.h"

#include <deque>
#include <memory>
#include <string>

namespace Game {

// An invitation from another player, which can be answered where it stands.
class AbstractNotificationMessage {
public:
    virtual ~AbstractNotificationMessage() = default;

    // It has to wait: for the end of any match, unless it is urgent.
    virtual bool IsInappropriate(bool isClientLookingForMatch) const;
    // How long it says by itself what it is about. From then on it waits for somebody to open it.
    virtual double SecondsOpen() const { return 20; }
    bool IsToOpen() const { return !wasRead && SecondsOpen() > 0; }
    // He sees it from now on.
    virtual void Begin() {}
    // He also finds it in a list, and nobody waits for the answer.
    virtual bool CanWait() const { return false; }

    std::string inviterName;
    Engine::Action<> acceptAction, refuseAction;
    double messageEndTime = 0;              // Unix seconds
    std::string descriptionLocalizationKey; // with a place for the name; one without an entry is the text itself
    std::string messageId;                  // a later message with it replaces this one
    bool wasShown = false;
    bool wasRead = false; // open, and closed again: it needs no second look
    double secondsOpened = 0;
};

class FriendsInviteMessage : public AbstractNotificationMessage {
public:
    bool CanWait() const override { return true; }

    Engine::Action<> holdOverAction; // the player will answer later, in the list of requests
};

class FriendsAcceptedMessage : public AbstractNotificationMessage {
public:
    // He may have asked in the table after a match, which he still reads.
    double SecondsOpen() const override;
};

class ClanInviteMessage : public AbstractNotificationMessage {
public:
    bool CanWait() const override { return true; }
};

class GroupInviteMessage : public AbstractNotificationMessage {
public:
    // The squad may play before a match against bots is over.
    bool IsInappropriate(bool isClientLookingForMatch) const override;
    // A friend waits for the answer. Who fights sees only that there is one.
    double SecondsOpen() const override;

    Meta::GroupInfo groupInfo;
};

// News that there is nothing to answer to, such as that a mate has left the squad. It goes by itself once it was seen.
class PassingMessage : public AbstractNotificationMessage {
public:
    // Nothing may cover it. Who looks for a private match may just wait for that mate.
    bool IsInappropriate(bool isClientLookingForMatch) const override;
    // After a match its table is read first.
    double SecondsOpen() const override;
    void Begin() override;

    Engine::Function<bool()> isOver; // nobody needs to hear it any more
};

// Shows one message at a time.
class INotificationView {
public:
    virtual ~INotificationView() = default;
    virtual bool IsShown() const = 0; // also while it moves
    virtual bool IsNotificationButtonInteractable() const = 0;
    virtual bool IsOpen() const = 0; // says what it is about
    virtual void Show(const std::shared_ptr<const AbstractNotificationMessage>& message) = 0;
    virtual void Renew(const AbstractNotificationMessage& message) = 0; // the shown one says something else now
    virtual void Hide() = 0;
    virtual void ResetAll() = 0;
    virtual bool CloseMessage() = 0; // false when none is open
};

// The messages that wait for a good moment: not in a match, nor while the player looks at its result.
class NotificationManager : public Utils::SingletonCrossSceneAutoCreate<NotificationManager> {
    REFLECTED(NotificationManager)

public:
    using Message = std::shared_ptr<AbstractNotificationMessage>;

    // Null when there is none any more.
    void SetView(INotificationView* view) { _view = view; }

    void AddMessage(Message message);
    // After a match, if there is one. The text has a place for the name.
    void TellInPassing(std::string messageId, const char* textKey, std::string name,
                       Engine::Function<bool()> isOver = {});
    void TryToShowNotification();
    void TryToHideNotification();
    // To be called by whoever has answered it.
    void HideCurrentMessage();
    // Until it is withdrawn, also once it has gone by itself; null otherwise.
    AbstractNotificationMessage* Find(const std::string& messageId) const;
    // It says something else now.
    void Renew(const AbstractNotificationMessage& message) const;
    // It was answered elsewhere.
    void Withdraw(const std::string& messageId);
    void Withdraw(const Engine::Function<bool(const AbstractNotificationMessage&)>& isAnswered);
    static bool IsMessageOpen() { return HasInstance() && Instance()->_view && Instance()->_view->IsOpen(); }
    // Open or folded; null while there is none.
    static const AbstractNotificationMessage* ShownMessage() {
        return HasInstance() && Instance()->_view && Instance()->_view->IsShown()
                   ? Instance()->_currentNotification.get()
                   : nullptr;
    }
    // False when no message is open. Its notification stays.
    bool CloseMessage() { return _view && _view->CloseMessage(); }
    void ResetAll();

    void Awake() override;
    void Update() override;

private:
    static bool IsInappropriateNofication(const AbstractNotificationMessage& message);
    std::deque<Message>::iterator FindNext();
    void GiveWay();
    void ShowNotificationOfInvite(Message message);

    INotificationView* _view = nullptr;
    std::deque<Message> _notifications;
    Message _currentNotification; // also after it has gone by itself
};

} // namespace Game
