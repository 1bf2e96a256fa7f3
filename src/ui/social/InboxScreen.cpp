/*
 * Lists the messages of an inbox, opens one in full and lets the player claim or delete it. A tab
 * reads its InboxMessageStorage, follows that storage's OnChanges, and hands a clicked message to
 * the popup by id. Claiming and deleting, from the popup or straight from a gift row, go through
 * the popup's static methods: they send a request, and only its success changes the message in the
 * storage. The popup keeps just an inbox and an id and looks the message up anew, as it may have
 * gone meanwhile. The gifts tab adds two buttons that act on its whole inbox.
 */
#include "ui/social/InboxScreen.h"

#include "account/Account.h"
#include "account/ServiceActions.h"
#include "analytics/RewardAnalytics.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "meta/messages/InboxMessages.h"
#include "progression/EventData.h"
#include "social/NotificationManager.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/RewardLook.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/info/InfoDialogParagraph.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>

namespace Game::UI {

REFLECT(InboxMessagePopup, AbstractPopupMessage, FIELD(_captionLabel), FIELD(_dateLabel), FIELD(_rewardsGroup),
        FIELD(_rewardsScrollContent), FIELD(_claimRewardsButton), FIELD(_deleteMessageButton), FIELD(_closeButton),
        FIELD(_paragraphController))
REFLECT(AbstractInboxItemView, AbstractInfiniteScrollItemView, FIELD(_dateLabel), FIELD(_alertCanvasGroup),
        FIELD(_inactiveColor), FIELD(_mailImages))
REFLECT(InboxMessageScrollItemView, AbstractInboxItemView, FIELD(_releaseVersionLabel), FIELD(_captionLabel),
        FIELD(_attachesCountLabel), FIELD(_rewardsGroup), FIELD(_givenMark), FIELD(_button), FIELD(_openMark))
REFLECT(InboxMessageGiftScrollItemView, AbstractInboxItemView, FIELD(_nameLabel), FIELD(_giftLabel),
        FIELD(_claimButton), FIELD(_removeButton), FIELD(_messages))
REFLECT(InboxMessagesScreenTab, ListScreenTab, FIELD(_moreMessagesButton), FIELD(_noMessagesGroup), FIELD(_messages),
        FIELD(_messagePopup, Engine::MayBeMissing), FIELD(_alertGroup))
REFLECT(InboxMessagesScreenGiftsTab, InboxMessagesScreenTab, FIELD(_claimAllButton), FIELD(_removeClaimedButton))
REFLECT(InboxMessagesScreen, AbstractScreen)

using State = Meta::InboxMessage::State;
using Transition = Meta::InboxMessageStateTransition;

// Empty without an answer.
static std::string_view NameOf(std::optional<Meta::UpdateInboxMessageStateRequest::ResponseType> result) {
    return result ? Engine::EnumName(*result) : std::string_view();
}

// Claim and delete look the message up at the moment of the click, since it may have left the
// storage after the popup opened; then the click does nothing.
void InboxMessagePopup::OnInit() {
    _closeButton->onClick.Add(this, [this] { Hide(false); });
    _claimRewardsButton->onClick.Add(this, [this] {
        if (const InboxMessage* message = _inbox->Find(_messageId))
            ClaimReward(*_inbox, *message);
    });
    _deleteMessageButton->onClick.Add(this, [this] {
        if (const InboxMessage* message = _inbox->Find(_messageId))
            DeleteMessage(*_inbox, *message);
    });
}

void InboxMessagePopup::UpdatePopup() {
    _rewardsScrollContent->UpdateContent();
    UpdateButtonsVisibility();
    // A message that has left the storage closes the popup, but not while the storage still looks
    // further, for it may yet turn up.
    if (!_messageId.empty() && !_inbox->Find(_messageId) && !_inbox->LooksFurther())
        Hide(false);
}

// An unknown id leaves the popup as it was. The storage must outlive both the popup's use of it
// and the request below, whose answer refers to it.
void InboxMessagePopup::Show(InboxMessageStorage& inbox, const std::string& messageId) {
    const InboxMessage* message = inbox.Find(messageId);
    if (!message)
        return;
    SetData(nullptr); // what still fades ends first, and clears its text
    _inbox = &inbox;
    _messageId = messageId;
    ShowMessageData(*message);
    UpdateButtonsVisibility();
    AbstractPopupMessage::Show(IsVisible());
    // Only an unread message is reported to the server. Its state changes once the server agrees,
    // so after a failure it stays unread and the next opening tries again.
    if (message->state != State::Unread)
        return;
    ServiceActions::Instance().UpdateInboxMessageState(
        inbox.InboxType(), messageId, Transition::Read,
        [&inbox, messageId](const auto&, const auto&) { inbox.SetState(messageId, State::Read); },
        [messageId](auto result) {
            Engine::Log::Warning("Couldn't set message {0} state to Read due to: {1}", messageId, NameOf(result));
        });
}

// The empty id tells the tab that nothing is open, and keeps UpdatePopup from closing the popup
// once more.
void InboxMessagePopup::Disable() {
    _messageId.clear();
}

// Waits for the end of the fade, so that the text and the rewards can still be seen while the
// popup disappears.
void InboxMessagePopup::OnHideRoutineFinish() {
    _rewardsScrollContent->Cleanup();
    _paragraphController->Cleanup();
}

void InboxMessagePopup::ShowMessageData(const InboxMessage& message) {
    _captionLabel->SetText(TextsManager::GetText(message.HeaderKey()));
    _dateLabel->SetText(message.DateText());
    const InboxConfig::InboxMessageData* data = message.MessageData();
    _paragraphController->DisplayParagraphs(data ? data->GetParagraphs(message.bindings)
                                                 : std::vector<AnnouncementParagraph>());
    _rewardsGroup->SetActive(!message.rewards.empty());
    _rewardsScrollContent->SetData(message.rewards);
    _rewardsScrollContent->ResetPosition();
}

// Notes stay.
void InboxMessagePopup::UpdateButtonsVisibility() {
    const InboxMessage* message = _inbox->Find(_messageId);
    // The two buttons exclude each other. While rewards can be claimed there is only claim, so
    // they can't be deleted from here; any other message offers delete, and one that is no longer
    // found offers neither.
    const bool canClaim = message && message->CanClaimRewards();
    _claimRewardsButton->SetObjectActive(canClaim);
    _deleteMessageButton->SetObjectActive(message && !canClaim && _inbox->InboxType() != Meta::InboxType::Note);
}

void InboxMessagePopup::ShowRewards(const std::vector<Meta::KitReward>& rewards, const std::string& header) {
    // An empty list opens nothing, so callers may pass on whatever the answer held.
    if (!rewards.empty())
        UIManager::Instance()->ActivateKitOpeningScreen(InboxConfig::KitOpeningData().For(header),
                                                        KitRewardExtensions::Convert(rewards), {});
}

// Asks the server for the rewards and returns before the answer comes. So id, type and heading are
// copied out of the message, which may be gone by then; the inbox is kept by reference and must
// live on.
void InboxMessagePopup::ClaimReward(InboxMessageStorage& inbox, const InboxMessage& message) {
    using Request = Meta::UpdateInboxMessageStateRequest;
    const Engine::Action<> mismatch = Say("dialog_data_mismatch");
    const auto hasIt = [&inbox, mismatch] { // from another device
        mismatch();
        inbox.Renew();
    };
    Operation<Request>{.refusals = {{Request::ResponseType::VipShopForRealIsNotActive,
                                     Say("dialog_message_vip_points_cant_be_applied")},
                                    {Request::ResponseType::InvalidStateTransition, hasIt}},
                       .otherwise = mismatch,
                       .unanswered = mismatch}
        .Run([&inbox, id = message.id, type = message.type,
              header = TextsManager::GetText(message.HeaderKey())](auto done, auto refused) {
            const auto claimed = [=, &inbox](const std::vector<Meta::KitReward>& rewards,
                                             const Meta::Account& account) {
                // Ends the operation first. The storage and the account follow, so that both are
                // up to date when the screen with the rewards opens.
                done();
                inbox.SetState(id, State::RewardClaimed);
                Account::Instance().Init(account, false);
                Utils::Analitycs::RewardAnalytics::LogRewards(KitRewardExtensions::Convert(rewards), "Inbox",
                                                              {{"messageType", Engine::EnumName(type)}});
                ShowRewards(rewards, header);
            };
            // Logs the refusal and passes it on, for the operation to choose its reaction from the
            // table above. Without an answer the result is empty, and so is the name in the log.
            const auto failed = [=](std::optional<Request::ResponseType> result) {
                Engine::Log::Error("Couldn't set message {0} state to Claimed due to: {1}", id, NameOf(result));
                refused(result);
            };
            ServiceActions::Instance().UpdateInboxMessageState(inbox.InboxType(), id, Transition::ClaimReward, claimed,
                                                               failed);
        });
}

// Works as ClaimReward does, but an invalid transition is taken to mean that the message is
// already gone: the dialog closes and the inbox is renewed, without a complaint.
void InboxMessagePopup::DeleteMessage(InboxMessageStorage& inbox, const InboxMessage& message) {
    using Request = Meta::UpdateInboxMessageStateRequest;
    const auto isGone = [&inbox] {
        CloseDialog()();
        inbox.Renew();
    };
    Operation<Request>{.refusals = {{Request::ResponseType::InvalidStateTransition, isGone}},
                       .otherwise = Say("dialog_data_mismatch"),
                       .unanswered = Say("dialog_data_mismatch")}
        .Run([&inbox, id = message.id](auto done, auto refused) {
            const auto deleted = [&inbox, id, done](const auto&, const auto&) {
                done();
                inbox.Remove(id);
            };
            const auto failed = [=](std::optional<Request::ResponseType> result) {
                Engine::Log::Warning("Couldn't set message {0} state to Delete due to: {1}", id, NameOf(result));
                refused(result);
            };
            ServiceActions::Instance().UpdateInboxMessageState(inbox.InboxType(), id, Transition::Delete, deleted,
                                                               failed);
        });
}

// The derived rows call this first. A row can be given another message later, so the look of a
// read one has to be set as well.
void AbstractInboxItemView::OnDataSet(const InboxMessage* message) {
    const bool isUnread = message->IsUnread();
    _dateLabel->SetText(message->DateText());
    _alertCanvasGroup->SetShown(isUnread, Fade::None);
    for (Engine::UIImage* image : _mailImages)
        image->SetColor(isUnread ? UIConfig::Instance().whiteColor : _inactiveColor);
}

void InboxMessageScrollItemView::OnInit() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void InboxMessageScrollItemView::OnDataSet(const InboxMessage* message) {
    AbstractInboxItemView::OnDataSet(message);
    _button->isDefault = DataIndex == 0;
    _releaseVersionLabel->SetObjectActive(message->IsNote());
    _releaseVersionLabel->SetText(message->ReleaseVersionText());
    _captionLabel->SetText(TextsManager::GetText(message->HeaderKey()));
    _rewardsGroup->SetActive(!message->rewards.empty());
    _givenMark->SetActive(!message->CanClaimRewards());
    _attachesCountLabel->SetText(std::to_string(message->rewards.size()));
}

namespace {

// Puts the rewards into one text, with two spaces between them and one between name and value.
// Gold with 50 and then a nameless reward with 3 give "Gold 50  3": where name or value is empty,
// the single space is left out.
std::string Contents(const InboxMessage& message) {
    std::string gifts;
    for (const KitReward& reward : message.rewards) {
        const RewardLook look = RewardLook::Of(reward);
        const std::string name = look.FullName();
        gifts += (gifts.empty() ? "" : "  ") + name + (name.empty() || look.value.empty() ? "" : " ") + look.value;
    }
    return gifts;
}

} // namespace

void InboxMessageGiftScrollItemView::OnInit() {
    // Data is asked for on the click, so both buttons act on the message that the row holds then,
    // not on the one it held at the start.
    _claimButton->onClick.Add(this, [this] { InboxMessagePopup::ClaimReward(*_messages, *Data()); });
    _removeButton->onClick.Add(this, [this] { InboxMessagePopup::DeleteMessage(*_messages, *Data()); });
}

void InboxMessageGiftScrollItemView::OnDataSet(const InboxMessage* message) {
    AbstractInboxItemView::OnDataSet(message);
    // Who sent it.
    const InboxConfig::InboxMessageData* text = message->MessageData();
    const bool isFromSomebody = text && text->applyBindingsToHeader && !message->bindings.empty();
    _nameLabel->SetObjectActive(isFromSomebody);
    if (isFromSomebody)
        _nameLabel->SetText(TextsManager::GetText(message->HeaderKey()));
    // What a crate holds is seen once it is open.
    const std::string wrapped = message->CanClaimRewards() ? message->GiftName() : std::string();
    // A gift that can be claimed and has a name shows that name; a claimed one, or one without a
    // name, shows its contents.
    _giftLabel->SetText(wrapped.empty() ? Contents(*message) : wrapped);
    _claimButton->SetObjectActive(message->CanClaimRewards());
    _removeButton->SetObjectActive(!message->CanClaimRewards());
}

void InboxMessagesScreenTab::Init(AbstractScreen& parentScreen) {
    _messages->Init();
    _messages->OnChanges.Add(this, &InboxMessagesScreenTab::OnMessagesChange);
    _moreMessagesButton->onClick.Add(this, &InboxMessagesScreenTab::OnClickMoreMessagesButton);
}

std::vector<ScrollRecord> InboxMessagesScreenTab::GetItemsData() {
    return ScrollRecord::ListOf(_messages->Messages());
}

// Refreshes first, because changes that came while the tab was closed left the rows alone. Coming
// back opens the same message again, if the inbox still has it.
void InboxMessagesScreenTab::Enable(const EnableSate& state) {
    OnMessagesChange();
    if (!state.isReturn)
        ItemsContent()->ResetPosition(); // to the newest
    else if (_messagePopup)
        _messagePopup->Show(*_messages, _openMessageId);
}

void InboxMessagesScreenTab::Disable() {
    if (_messagePopup) {
        // Remembered before Hide, since closing empties the popup's own id.
        _openMessageId = _messagePopup->MessageId();
        _messagePopup->Hide(true);
    }
    AlertManager::DeactivateAlerts<InboxMessagesAlert>(*_messages); // he has seen them
    _alertGroup->SetShown(_messages->HasUnread());
}

void InboxMessagesScreenTab::OnScreenEnable() {
    _alertGroup->SetShown(_messages->HasUnread(), Fade::None);
}

void InboxMessagesScreenTab::OnBackButtonClicked() {
    if (_messagePopup && !_messagePopup->MessageId().empty())
        _messagePopup->Hide(false);
    else
        ListScreenTab::OnBackButtonClicked();
}

void InboxMessagesScreenTab::OnMessagesChange() {
    _alertGroup->SetShown(_messages->HasUnread());
    _noMessagesGroup->SetActive(_messages->IsEmpty());
    _moreMessagesButton->SetObjectActive(_messages->MayHaveOlder());
    // A closed tab updates just its alert, its empty sign and its button for more; Enable calls
    // this again for the rows.
    if (Enabled())
        HandleDataChanged();
}

// Marks the row of the open message and clears the mark on the others. Gift rows fail the cast and
// are passed over, and so are rows without data.
void InboxMessagesScreenTab::UpdateTab() {
    if (_messagePopup)
        for (InfiniteScrollContent::ItemView* view : ItemsContent()->Items())
            if (auto* row = dynamic_cast<InboxMessageScrollItemView*>(view); row && row->Data())
                row->SetOpen(row->Data()->id == _messagePopup->MessageId());
}

// Needs the popup, which the other methods treat as optional; the gifts tab overrides this to do
// nothing.
void InboxMessagesScreenTab::OnItemClick(int dataIndex) {
    const auto& messages = _messages->Messages();
    // The list may have shrunk since the row was drawn. The cast turns a negative index into a
    // huge one, so that -1 is refused as well.
    if (static_cast<std::size_t>(dataIndex) >= messages.size())
        return;
    _messagePopup->Show(*_messages, messages[dataIndex].id);
    Engine::EventSystem::LeadOn({_messagePopup->ClaimButton()});
}

void InboxMessagesScreenTab::OnClickMoreMessagesButton() {
    Operation<Meta::GetInboxMessagesRequest>{.otherwise = Say("dialog_data_mismatch"),
                                             .unanswered = Say("dialog_data_mismatch")}
        .Run([this](auto done, auto refused) { _messages->GetInboxMessages(done, refused); });
}

void InboxMessagesScreenGiftsTab::Init(AbstractScreen& parentScreen) {
    InboxMessagesScreenTab::Init(parentScreen);
    _claimAllButton->onClick.Add(this, [this] { Send(Transition::ClaimReward); });
    _removeClaimedButton->onClick.Add(this, [this] { Send(Transition::Delete); });
}

void InboxMessagesScreenGiftsTab::UpdateTab() {
    InboxMessagesScreenTab::UpdateTab();
    UpdateButtons();
}

void InboxMessagesScreenGiftsTab::OnScreenEnable() {
    InboxMessagesScreenTab::OnScreenEnable();
    // Without an event, or with an invalid id for it, the toggle of this tab is hidden.
    const EventData* event = EventData::CurrentInstance();
    Toggle()->SetObjectActive(event && event->EventId().IsValidValue());
}

void InboxMessagesScreenGiftsTab::UpdateButtons() {
    const bool isOffered =
        InboxConfig::Instance().EnableUpdateInboxMessagesStateByTypeRequest() && !Messages().IsEmpty();
    // One claimable gift is enough to offer claiming; removing is offered only when none is left.
    // Of three gifts with two claimed, the claim button shows; after the third, the remove button.
    const bool canClaim = std::ranges::any_of(Messages().Messages(), &InboxMessage::CanClaimRewards);
    _claimAllButton->SetObjectActive(isOffered && canClaim);
    _removeClaimedButton->SetObjectActive(isOffered && !canClaim);
}

// Serves both buttons with one call for the whole inbox. The rewards are shown without a heading,
// and an empty list of them shows nothing.
void InboxMessagesScreenGiftsTab::Send(Transition transition) {
    Operation<Meta::UpdateInboxMessagesStateByTypeRequest>{.unanswered =
                                                               Say("dialog_message_error_during_perform_operation")}
        .Run([=, this](auto done, auto refused) {
            const auto changed = [done](const std::vector<Meta::KitReward>& rewards) {
                done();
                InboxMessagePopup::ShowRewards(rewards);
            };
            Messages().SendUpdateState(transition, changed, refused);
        });
}

void InboxMessagesScreen::BeforeEnable(EnableSate& state) {
    NotificationManager::Instance()->Withdraw(InboxMessageStorage::GiftNewsId); // he sees it here
}

} // namespace Game::UI
