#include "ui/social/DeleteAccountPopup.h"

#include "account/Account.h"
#include "core/text/TextsManager.h"
#include "engine/device/SystemServices.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "ui/framework/GetPopup.h"
#include "ui/widgets/input/CustomInputField.h"

namespace Game::UI {

REFLECT(DeleteAccountPopup, SimplePopupMessage, FIELD(_deleteButton), FIELD(_idInput), FIELD(_verifyFailText))

void DeleteAccountPopup::Open() {
    UIManager::ProcessAfterConnectionCheck(
        [] { GetPopup<DeleteAccountPopup>("templates/screens/account/DeleteAccountPopup").Show(false); }, {}, true);
}

void DeleteAccountPopup::Awake() {
    SimplePopupMessage::Awake();
    _deleteButton->onClick.Add(this, &DeleteAccountPopup::OnDelete);
}

void DeleteAccountPopup::Show(bool immediately) {
    _verifyFailText->SetActive(false);
    _idInput->SetText("");
    SimplePopupMessage::Show(immediately);
}

void DeleteAccountPopup::Update() {
    SimplePopupMessage::Update();
    if (IsVisible())
        _deleteButton->SetInteractable(_idInput->Text().size() >= Account::Instance().PublicId().size());
}

void DeleteAccountPopup::OnDelete() {
    if (_idInput->Text() != Account::Instance().PublicId())
        return _verifyFailText->SetActive(true);
    Hide(false);
    const bool isOpen = Engine::SystemServices::Current().OpenLink(TextsManager::GetText("delete_account_link"));
    UIManager::Instance()->PopupMessages().ShowDialogMessage(
        TextsManager::GetTextFormat(isOpen ? "delete_account_confirm_there" : "delete_account_no_browser",
                                    TextsManager::GetText("delete_account_link")));
}

} // namespace Game::UI
