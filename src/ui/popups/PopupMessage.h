#pragma once

#include "engine/math/AnimationCurve.h"
#include "guide/PopupViewData.h"
#include "progression/EventType.h"
#include "ui/framework/ScreenView.h"
#include "ui/widgets/layout/RootUIElement.h"

#include <memory>
#include <string>

namespace Engine {
class Button;
class Canvas;
class CanvasGroup;
class GraphicRaycaster;
class RectTransform;
class UIText;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

class AsynchronousImage;
class AsynchronousParallax;
class CustomCanvasGroup;

// What can be closed by the way back.
class IBackButton {
public:
    virtual ~IBackButton() = default;
    virtual void Close(bool immediately) = 0;
};

// Base of everything that opens above the screens. It grows and shrinks in unscaled time; views below it follow its
// events. A fresh one is hidden. Its object has a canvas with a raycaster and a canvas group.
class AbstractPopupMessage : public RootUIElement, public IViewRoot, public IBackButton {
    REFLECTED(AbstractPopupMessage)

public:
    // What it is about, and why it closed; for analytics.
    enum class PopupMessageContext : std::int32_t {
        Information = 0,
        Offer = 1,
        EventOffer = 2,
        EventStart = 3,
        EventEnd = 4,
        Teaser = 5,
        ClanInvitation = 6,
        Marathon = 7
    };
    enum class HidePopupMessageContext : std::int32_t { Confirmed = 0, Canceled = 1, Hidden = 2 };

    // Whether a popup that opens by itself may do so now.
    bool CanShow() const;
    // The same once its pictures are there. What is being asked by then doesn't keep it back: it counts as shown, so it
    // would never come again.
    bool CanStillShow() const;
    void SetData(std::shared_ptr<const BasicPopupViewData> viewData);
    virtual void SetDataAndShow(std::shared_ptr<const BasicPopupViewData> viewData);
    // The same for one that opens by itself, which the player sees before he can press anything there. What closes it
    // before that, such as a match, hasn't let him see it.
    void ComeUp(std::shared_ptr<const BasicPopupViewData> viewData, Engine::Action<> onSeen = {});
    // With what it was about last, if that still holds.
    void ComeUpAgain();
    void Show(bool immediately);
    // Ignored while it hides already, unless it is to be gone at once.
    void Hide(bool immediately);
    void Close(bool immediately) override { Hide(immediately); }
    // For another screen, or a match.
    virtual void GiveWay(bool immediately);
    // By Escape or the gamepad, rather than by what the popup offers.
    virtual void GoBack() { Close(false); }
    // For a popup whose request failed: it hides and stays away for a while.
    void OnFail();

    bool IsVisible() const;
    virtual bool IsComing() const { return false; } // it waits for its picture
    bool IsBusy() const { return _isBusy; }         // it grows or shrinks
    // Nothing else may open by itself now. One that only fades keeps nothing back, not even itself.
    bool IsInTheWay() const { return (IsVisible() && !_isHiding) || IsComing(); }
    HidePopupMessageContext HideContext() const { return _hideContext; }

    bool IsEnabled() const override { return IsVisible(); }
    bool ParentIsEnabled() const override { return true; }
    IViewRoot* GetTopParent() override { return this; }

    void Awake() final;
    void Update() final;

    Engine::Event<> OnHided; // whenever it begins to hide
    // Called and forgotten once the player is done with it; see CallOnFinalClose.
    std::vector<Engine::Action<>> OnFinalClose;

protected:
    AbstractPopupMessage() = default;

    // Null when it got none of this kind.
    template <class T>
    const T* ViewData() const {
        return dynamic_cast<const T*>(_data.get());
    }

    // The hooks are empty, so a popup never passes them on.

    virtual void OnInit() {} // it woke
    virtual void OnDataSet() {}
    // It may open by itself because there is something to tell.
    virtual bool HasOccasion() const { return true; }
    // It begins to show, or to hide once it was seen.
    virtual void Enable() {}
    virtual void Disable() {}
    // Also after an animation that something cut short.
    virtual void OnShowRoutineFinish() {}
    virtual void OnHideRoutineFinish() {}
    // In each frame in which it is seen.
    virtual void UpdatePopup() {}
    // What it offers can't be had any more, perhaps as it was bought on another device: the popup closes.
    virtual bool IsOver() const;

    virtual bool MuteAudio() const { return false; }
    virtual Utils::AudioClipPlayer* ShowAudioPlayer() const { return _showAudioPlayer; }
    virtual int NextShowDelayMinutes() const { return 5; }
    virtual std::string BundleId() const { return {}; }
    virtual std::string_view OfferContext() const { return "Unknown"; }
    // From hidden, 0, to shown, 1; more on the way when the curve says so.
    virtual void OnShow(float t);
    virtual void LogHideAnalytics() const;
    void UpdateNextShowTimestamp();
    // For one that closes only with what it brings: without a connection it tells so and fails.
    bool FailWithoutConnection();
    void CallOnFinalClose();

    Engine::RectTransform* _scalableRoot = nullptr; // the part that grows
    HidePopupMessageContext _hideContext = HidePopupMessageContext::Hidden;
    Utils::AudioClipPlayer* _showAudioPlayer = nullptr;

private:
    // What all popups of a kind have, such as pictures or close buttons.
    virtual void InitParts() {}
    virtual void ShowParts() {}
    virtual void HideParts() {}

    Engine::Routine ShowRoutine(bool immediately);
    Engine::Routine HideRoutine(bool immediately);
    void NoteSeen();
    void FinishRunning();
    void FinishShowing();
    void FinishHiding();

    float _enableDuration = 0.2f, _disableDuration = 0.2f; // seconds
    Engine::AnimationCurve _enableScaleCurve = Engine::AnimationCurve::Linear(0, 0, 1, 1);
    Engine::AnimationCurve _disableScaleCurve = Engine::AnimationCurve::Linear(0, 0, 1, 1);
    bool _animateScaleOnShow = true;
    Utils::AudioClipPlayer* _hideAudioPlayer = nullptr;
    bool _sendPopupClosedAnalytics = false;
    PopupMessageContext _popupContext = PopupMessageContext::Information;
    Game::EventType _eventType = Game::EventType::None; // to which it belongs

    std::shared_ptr<const BasicPopupViewData> _data;
    Engine::Canvas* _canvas = nullptr;
    Engine::CanvasGroup* _canvasGroup = nullptr;
    Engine::GraphicRaycaster* _raycaster = nullptr;
    bool _isBusy = false, _isShowing = false, _isHiding = false;
    bool _comesUp = false;
    Engine::Action<> _onSeen;
    double _seenFrom = 0; // unscaled time
    double _shownTime = 0;
    std::int32_t _nextShowTimestamp = 0; // on the server's clock
};

// Needs no code of its own.
class PopupMessage : public AbstractPopupMessage {
    REFLECTED(PopupMessage)
};

// Holds its pictures only while it is shown.
class AsynchronousPopupMessage : public AbstractPopupMessage {
    REFLECTED(AsynchronousPopupMessage)

protected:
    void ShowParts() override;
    void HideParts() override;

private:
    std::vector<AsynchronousImage*> _asyncImages;
};

// Has buttons that close it.
class SimplePopupMessage : public AsynchronousPopupMessage {
    REFLECTED(SimplePopupMessage)

public:
    void Close(bool immediately) override;

protected:
    virtual void OnCloseButtonClick() { Close(false); }

private:
    void InitParts() final;

    bool _callOnFullyShown = false; // to close it is to be done with it
    std::vector<Engine::Button*> _closeButtons;
};

// Has a picture in layers, for which it waits, and perhaps a countdown.
class ParallaxPopup : public AsynchronousPopupMessage {
    REFLECTED(ParallaxPopup)

public:
    bool IsComing() const override;
    void SetDataAndShow(std::shared_ptr<const BasicPopupViewData> viewData) override;
    // Another picture, as a copy.
    virtual void SetParallax(const AsynchronousParallax& parallaxTemplate);

protected:
    virtual std::string_view TimerFormatString() const { return "competition_window_timer"; }
    virtual void OnButtonClick() {}
    virtual void OnCloseButtonClick() { Hide(false); }
    Engine::Button* MainButton() const { return _button; } // may be missing

private:
    void InitParts() final;
    void ShowParts() final;
    void HideParts() final;
    void TryToUpdateTimer();
    void UseParallax(AsynchronousParallax& parallax);
    void OnAllTexturesLoaded();

    Engine::Button* _button = nullptr;
    std::vector<Engine::Button*> _closeButtons;
    Engine::UIText* _timerLabel = nullptr;
    Engine::SceneObject* _timerGroup = nullptr;
    AsynchronousParallax* _parallax = nullptr;
    Engine::RectTransform* _parallaxRoot = nullptr;
    Engine::SceneObject* _fxGroup = nullptr; // its effects begin anew whenever it is shown
    CustomCanvasGroup* _contentGroup = nullptr;
};

} // namespace Game::UI
