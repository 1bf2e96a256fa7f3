#pragma once

#include "engine/base/Function.h"

#include <cstdint>
#include <string>

namespace Meta {
struct MatchDoneEvent;
struct QueueInfo;
} // namespace Meta

namespace Game {

struct MatchInfo;

// What the session says to the player. Texts are ready to be shown.
struct SessionDialog {
    enum class Kind {
        Waiting, // until the next one, or until it is hidden
        Message,
        Question // whether to do something
    };

    Kind kind = Kind::Message;
    std::string text;
    Engine::Function<void()> confirm; // what a question is about, or what follows a message; may be none
    std::string confirmLabel;         // empty: the usual one
    bool costsNothing = false;        // to do it: whoever comes by the way back needn't look for the answer
    bool playSound = true;
    Engine::Function<bool()> isOver; // what it says or asks has no ground any more: it closes then
};

// What the player sees on the way into a match and out of it. Whoever shows only some of it leaves the rest as it is.
class ISessionScreens {
public:
    virtual ~ISessionScreens() = default;

    virtual void ActivateMatchmakingScreen(const Meta::QueueInfo& queue) {}
    // Before the match, while its level loads.
    virtual void ActivateGameInfoScreen(const MatchInfo& match, bool canSelectPresets, bool isOffline) {}
    virtual void ActivateGameScreen(const MatchInfo& match, bool immediately) {}
    virtual void ActivateMainScreen() {}
    virtual void ActivateStartScreen() {}
    virtual bool IsInZombieMode() const { return false; }

    // A new battle: what the last one's mode showed goes.
    virtual void PrepareForBattle() {}
    // What of the interface is drawn: all of it, or else perhaps its controls.
    virtual void UICameraSetActive(bool uiEnabled, bool actionUIEnabled) {}

    // The results, by the kind of match.
    virtual void ProcessMatchDoneEvent(const Meta::MatchDoneEvent& match) {}
    virtual void ActivateGameResultScreen(const Meta::MatchDoneEvent& match) {}
    virtual void ActivateZombieModeResultScreen(const Meta::MatchDoneEvent& match) {}
    virtual void ActivateFakeGameResultScreen(const Meta::MatchDoneEvent& match) {}

    virtual void ShowDialog(const SessionDialog& dialog) {}
    virtual void HideDialog() {}
    virtual void ShowDisconnectMessage() {}
    virtual void ShowUpdateGameDialog() {}
    virtual void ShowServerUpdatingMessage() {}
    virtual void ShowAuthorizationFailedPopup() {}
    virtual void ShowReconnectTokenExpiredPopup() {}
};

} // namespace Game
