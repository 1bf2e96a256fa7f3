#pragma once

#include "ui/popups/PopupMessage.h"

namespace Game::UI {

// Invites the player to where other players talk, once his rating opens that to him.
class DiscordPopupMessage : public SimplePopupMessage {
    REFLECTED(DiscordPopupMessage)

public:
    // Beginners are kept to themselves. What they have to reach, in words.
    static bool IsCommunityLocked();
    static std::string CommunityCondition();
    static void TellCommunityCondition();
    // Whoever has gone there needn't be told of it any more.
    static void MarkCommunityAsFound();

    bool HasOccasion() const override;
    void Enable() override;
    void OnInit() override;

protected:
    void OnShowRoutineFinish() override;

private:
    void OnDiscordButtonClick();

    Engine::Button* _discordButton = nullptr; // which leads there itself
};

} // namespace Game::UI
