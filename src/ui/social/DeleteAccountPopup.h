#pragma once

#include "ui/framework/PopupMessage.h"

namespace Game::UI {

class CustomInputField;

// Before an account is deleted the player enters its id. The deletion itself is confirmed on our web page.
class DeleteAccountPopup : public SimplePopupMessage {
    REFLECTED(DeleteAccountPopup)

public:
    static void Open();

    void Show(bool immediately) override;
    void Update() override;
    void Awake() override;

private:
    void OnDelete();

    Engine::Button* _deleteButton = nullptr;
    CustomInputField* _idInput = nullptr;
    Engine::SceneObject* _verifyFailText = nullptr;
};

} // namespace Game::UI
