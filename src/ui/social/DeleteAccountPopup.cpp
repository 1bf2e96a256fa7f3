/*
 * Lets the player ask for his account to be deleted, or take that back. Enable shows one of two
 * groups, depending on whether a removal is pending, which is read from the inbox notes or from a
 * local key. Deleting needs the public id typed in. Both ways then meet in Manage, which hides the
 * popup, sends the request and, once that is done, updates the key and the notes that the next
 * Enable reads.
 */
#include "ui/social/DeleteAccountPopup.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "account/ServiceActions.h"
#include "core/startup/LaunchParams.h"
#include "core/text/StringUtils.h"
#include "engine/assets/Assets.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "guide/Operation.h"
#include "meta/messages/AccountMessages.h"
#include "social/InboxMessageStorage.h"
#include "ui/popups/GetPopup.h"
#include "ui/widgets/input/CustomInputField.h"

namespace Game::UI {

REFLECT(DeleteAccountPopup, SimplePopupMessage, FIELD(_askGroup), FIELD(_deleteButton), FIELD(_idInput),
        FIELD(_verifyFailText), FIELD(_pendingGroup), FIELD(_restoreButton))

namespace {

constexpr const char* prefRemoval = "account_removal";

InboxMessageStorage& Notes() {
    return *Engine::Resources::Load<InboxMessageStorage>("Inbox/Note");
}

// Our own servers tell all his devices. Of others only this one knows what it has asked for.
bool IsRemovalPending() {
    return LaunchParams::HasOwnServers() ? Notes().Find("account-removal") != nullptr
                                         : PlayerPrefs::HasKey(prefRemoval);
}

} // namespace

void DeleteAccountPopup::Open() {
    UIManager::ProcessAfterConnectionCheck(
        [] { GetPopup<DeleteAccountPopup>("templates/screens/account/DeleteAccountPopup").Show(false); }, {}, true);
}

void DeleteAccountPopup::OnInit() {
    _deleteButton->onClick.Add(this, &DeleteAccountPopup::OnDelete);
    _idInput->maySubmit = [this] {
        return HasWholeId();
    };
    _idInput->onSubmit.Add(this, [this] {
        if (HasWholeId()) // a phone's keyboard closes anyway
            OnDelete();
    });
    _idInput->onCancel.Add(this, [this] { Close(false); });
    _restoreButton->onClick.Add(this, [this] { Manage(false); });
}

void DeleteAccountPopup::Enable() {
    const bool isPending = IsRemovalPending();
    _askGroup->SetActive(!isPending);
    _pendingGroup->SetActive(isPending);
    _verifyFailText->SetActive(false);
    _idInput->SetText("");
    if (!isPending)
        _idInput->ActivateInputField();
}

void DeleteAccountPopup::UpdatePopup() {
    _deleteButton->SetInteractable(HasWholeId());
}

bool DeleteAccountPopup::HasWholeId() const {
    // Counts letters without comparing them: for an id of 8 letters, 7 typed ones keep the button
    // off, while 8 wrong ones light it and OnDelete then shows the failure text. Without the test
    // for a length above 0, an empty id would make any input whole.
    const std::size_t length = Utils::StringUtils::CountLetters(Account::Instance().PublicId());
    return length > 0 && Utils::StringUtils::CountLetters(_idInput->Text()) >= length;
}

void DeleteAccountPopup::OnDelete() {
    if (Utils::StringUtils::Trim(_idInput->Text()) == Account::Instance().PublicId()) // as keyboards complete it
        return Manage(true);
    _verifyFailText->SetActive(true);
    _idInput->ActivateInputField();
}

void DeleteAccountPopup::Manage(bool remove) {
    Hide(false);
    const auto managed = [remove] {
        if (remove)
            PlayerPrefs::SetInt(prefRemoval, 1);
        else
            PlayerPrefs::DeleteKey(prefRemoval);
        // Where the pending state is read from the notes, the local key set above isn't looked at,
        // so the notes have to be renewed for the change to show.
        Notes().Renew();
        Explain(remove ? "delete_account_done" : "delete_account_kept")();
    };
    Operation<Meta::ManageAccountRemovalRequest>{.done = managed}.Run(
        [remove](auto done, auto refused) { ServiceActions::Instance().ManageAccountRemoval(remove, done, refused); });
}

} // namespace Game::UI
