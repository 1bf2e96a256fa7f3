#pragma once

#include "engine/base/Function.h"

#include <string>

namespace Game {

// Where the tutorial's tips are shown. The battle screen has such a part.
class ITutorialUI {
public:
    virtual ~ITutorialUI() = default;

    using Text = Engine::Function<std::string()>;

    // One at a time: requested, after the delay faded in, shown. With changeTime the game stands still while it can be
    // read. Seconds of real time. The text is asked for all the while, since it names what the player has in his hands.
    virtual void ShowTip(Text text, Engine::Action<> onShow, Engine::Action<> onHide, float delay, bool changeTime) = 0;
    virtual void HideTip(bool changeTime) = 0;
    virtual void HideTipImmediately() = 0;
    virtual bool IsTipEnabled() const = 0; // from the request to the end of hiding
    virtual bool IsTipShown() const = 0;   // wholly

    virtual void SetStartTextActive(bool isActive) = 0;
    virtual void HideHands() = 0;
    virtual void EnableCameraStick() = 0;
    // Pictures of the keys to press, on a desktop only.
    virtual void MovementHelp(bool isShown) = 0;
    virtual void DirectionHelp(bool isShown) = 0;
    virtual void CarDriverHelp(bool isShown) = 0;
    virtual void ControllableActionHelp(bool isShown) = 0;
    // A button was pressed as asked.
    virtual void ShowActionButtonTap() = 0;
    virtual void ShowContextButtonTap() = 0;
    virtual void ShowControllalbeActionButtonTap() = 0;
};

} // namespace Game
