/*
 * Declares the inbox screen: tabs that list messages, rows that draw them, and a popup that shows
 * one in full. The tab is the link between them: it fills the list from its InboxMessageStorage,
 * reacts to changes there, and passes a clicked message on to the popup by id. Claiming and
 * deleting are static methods of the popup, so that a gift row can call them without an open one.
 */
#pragma once

#include "meta/messages/SocialRecords.h"
#include "social/InboxMessageStorage.h"
#include "ui/framework/ListScreenTab.h"
#include "ui/popups/PopupMessage.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class UIImage;
}

namespace Game::UI {

class CustomCanvasGroup;
class InfoDialogParagraphController;

// One message in full, beside the list, with what can be done about it.
class InboxMessagePopup : public AbstractPopupMessage {
    REFLECTED(InboxMessagePopup)

public:
    // Reads it, too.
    using AbstractPopupMessage::Show;
    // Keeps the address of the inbox, which must stay alive while the popup uses it. An id that
    // isn't found there changes nothing.
    void Show(InboxMessageStorage& inbox, const std::string& messageId);
    void Disable() override;
    const std::string& MessageId() const { return _messageId; } // empty while there is none
    Engine::Button* ClaimButton() const { return _claimRewardsButton; }

    // What it gave is shown afterwards.
    static void ClaimReward(InboxMessageStorage& inbox, const InboxMessage& message);
    // The message leaves the inbox only when the server agrees.
    static void DeleteMessage(InboxMessageStorage& inbox, const InboxMessage& message);
    // Does nothing with an empty list. Claims for the whole inbox pass no header, as there is no
    // single message to take it from.
    static void ShowRewards(const std::vector<Meta::KitReward>& rewards, const std::string& header = {});

    void OnInit() override;
    void UpdatePopup() override;

protected:
    void OnHideRoutineFinish() override;

private:
    void ShowMessageData(const InboxMessage& message);
    void UpdateButtonsVisibility();

    Engine::UIText* _captionLabel = nullptr;
    Engine::UIText* _dateLabel = nullptr;
    Engine::SceneObject* _rewardsGroup = nullptr;
    InfiniteScrollContent* _rewardsScrollContent = nullptr;
    Engine::Button* _claimRewardsButton = nullptr;
    Engine::Button* _deleteMessageButton = nullptr;
    Engine::Button* _closeButton = nullptr;
    InfoDialogParagraphController* _paragraphController = nullptr;

    // Null until the first Show, and kept after closing; whether a message is open is told by the
    // id alone.
    InboxMessageStorage* _inbox = nullptr;
    std::string _messageId;
};

// What all messages in a list have.
class AbstractInboxItemView : public InfiniteScrollItemView<const InboxMessage> {
    REFLECTED(AbstractInboxItemView)

protected:
    AbstractInboxItemView() = default;
    void OnDataSet(const InboxMessage* message) override;

private:
    Engine::UIText* _dateLabel = nullptr;
    CustomCanvasGroup* _alertCanvasGroup = nullptr; // not read yet
    Engine::Color _inactiveColor = Engine::Color::White();
    std::vector<Engine::UIImage*> _mailImages;
};

// A row that stands for a message to be opened in the popup; the tab marks the open one.
class InboxMessageScrollItemView : public AbstractInboxItemView {
    REFLECTED(InboxMessageScrollItemView)

public:
    void SetOpen(bool isOpen) { _openMark->SetActive(isOpen); }

protected:
    void OnInit() override;
    void OnDataSet(const InboxMessage* message) override;

private:
    Engine::UIText* _releaseVersionLabel = nullptr; // of a note
    Engine::UIText* _captionLabel = nullptr;
    Engine::UIText* _attachesCountLabel = nullptr; // how many rewards
    Engine::SceneObject* _rewardsGroup = nullptr;
    Engine::SceneObject* _givenMark = nullptr; // on their sign: they are his
    Engine::Button* _button = nullptr;
    Engine::SceneObject* _openMark = nullptr;
};

// A gift is taken where it stands.
class InboxMessageGiftScrollItemView : public AbstractInboxItemView {
    REFLECTED(InboxMessageGiftScrollItemView)

protected:
    void OnInit() override;
    void OnDataSet(const InboxMessage* message) override;

private:
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _giftLabel = nullptr;
    Engine::Button* _claimButton = nullptr;
    Engine::Button* _removeButton = nullptr;
    // The inbox that its two buttons hand over together with the message.
    InboxMessageStorage* _messages = nullptr;
};

// One of the player's inboxes.
class InboxMessagesScreenTab : public ListScreenTab {
    REFLECTED(InboxMessagesScreenTab)

public:
    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateTab() override;
    void OnScreenEnable() override;
    void OnBackButtonClicked() override; // an open message closes first

protected:
    std::vector<ScrollRecord> GetItemsData() override;
    void OnItemClick(int dataIndex) override;
    InboxMessageStorage& Messages() const { return *_messages; }

private:
    // Enable calls this too, since the rows aren't touched while the tab is closed.
    void OnMessagesChange();
    void OnClickMoreMessagesButton();

    Engine::Button* _moreMessagesButton = nullptr;
    Engine::SceneObject* _noMessagesGroup = nullptr;
    InboxMessageStorage* _messages = nullptr;
    // May be null: then there is nothing to close, reopen or mark.
    InboxMessagePopup* _messagePopup = nullptr;
    std::string _openMessageId;               // while the player was elsewhere
    CustomCanvasGroup* _alertGroup = nullptr; // on its toggle
};

// Gifts of event currency, while there is an event.
class InboxMessagesScreenGiftsTab : public InboxMessagesScreenTab {
    REFLECTED(InboxMessagesScreenGiftsTab)

public:
    void Init(AbstractScreen& parentScreen) override;
    void UpdateTab() override;
    void OnScreenEnable() override;

protected:
    // Its rows have buttons of their own, so a click on the row itself opens nothing.
    void OnItemClick(int) override {}

private:
    // Shows one of the two at most: claim while something can be claimed, otherwise remove.
    void UpdateButtons();
    void Send(Meta::InboxMessageStateTransition transition);

    Engine::Button* _claimAllButton = nullptr;
    Engine::Button* _removeClaimedButton = nullptr;
};

// Adds one thing to its base: the news of a gift is withdrawn before the screen is enabled.
class InboxMessagesScreen : public AbstractScreen {
    REFLECTED(InboxMessagesScreen)

public:
    void BeforeEnable(EnableSate& state) override;
};

} // namespace Game::UI
