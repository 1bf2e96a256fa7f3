#pragma once

#include "ui/popups/PopupMessage.h"

namespace Game::UI {

class CustomInputField;

// Before an account is deleted the player enters its id. Afterwards he can still take that back here.
class DeleteAccountPopup : public SimplePopupMessage {
    REFLECTED(DeleteAccountPopup)

public:
    static void Open();

    void Enable() override;
    void UpdatePopup() override;
    void OnInit() override;

private:
    bool HasWholeId() const; // or as much as one
    void OnDelete();
    void Manage(bool remove);

    Engine::SceneObject* _askGroup = nullptr;
    Engine::Button* _deleteButton = nullptr;
    CustomInputField* _idInput = nullptr;
    Engine::SceneObject* _verifyFailText = nullptr;
    Engine::SceneObject* _pendingGroup = nullptr; // once he has asked for it
    Engine::Button* _restoreButton = nullptr;
};

} // namespace Game::UI
