#pragma once

#include "ui/popups/PopupMessage.h"

namespace Game::UI {

// Invites the player to where other players talk, once his rating opens that to him.
class DiscordPopupMessage : public SimplePopupMessage {
    REFLECTED(DiscordPopupMessage)

public:
    bool CanShow() const override;
    void Show(bool immediately) override;
    void Awake() override;

protected:
    void OnShowRoutineFinish() override;

private:
    void OnDiscordButtonClick();

    Engine::Button* _discordButton = nullptr;
    std::string _url; // of the community
};

} // namespace Game::UI
