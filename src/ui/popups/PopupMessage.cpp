/*
 * Runs the life of a popup, from its hidden start through growing, being seen and shrinking to
 * being hidden again. Show and Hide first end whatever routine still runs through FinishRunning
 * and then start their own; _isShowing and _isHiding tell which ending is still owed. Update notes
 * when the popup has been up long enough to count as seen, and hides it once its occasion is over.
 * The derived classes load pictures in ShowParts and drop them in HideParts, and ParallaxPopup
 * also puts off Show until its textures are there.
 */
#include "ui/popups/PopupMessage.h"

#include "analytics/RewardAnalytics.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/layout/ScreenScalers.h"

DEFINE_REMOTE_REFERENCE(Game::UI::AbstractPopupMessage)

namespace Game::UI {

REFLECT(AbstractPopupMessage, RootUIElement, FIELD(_scalableRoot), FIELD(_enableDuration), FIELD(_disableDuration),
        FIELD(_enableScaleCurve), FIELD(_disableScaleCurve), FIELD(_animateScaleOnShow),
        FIELD(_showAudioPlayer, Engine::MayBeMissing), FIELD(_hideAudioPlayer, Engine::MayBeMissing),
        FIELD(_sendPopupClosedAnalytics), FIELD(_popupContext), FIELD(_eventType))
REFLECT(PopupMessage, AbstractPopupMessage)
REFLECT(AsynchronousPopupMessage, AbstractPopupMessage, FIELD(_asyncImages))
REFLECT(SimplePopupMessage, AsynchronousPopupMessage, FIELD(_callOnFullyShown), FIELD(_closeButtons))
REFLECT(ParallaxPopup, AsynchronousPopupMessage, FIELD(_button, Engine::MayBeMissing), FIELD(_closeButtons),
        FIELD(_timerLabel, Engine::MayBeMissing), FIELD(_timerGroup, Engine::MayBeMissing),
        FIELD(_parallax, Engine::MayBeMissing), FIELD(_parallaxRoot), FIELD(_fxGroup, Engine::MayBeMissing),
        FIELD(_contentGroup, Engine::MayBeMissing))

void AbstractPopupMessage::Awake() {
    // The object stays active and only its canvas is off, so Update goes on running for a hidden
    // popup. SimplePopupMessage and ParallaxPopup wire their buttons in InitParts, which leaves
    // OnInit free for the popups built on them.
    const Engine::SceneObject& object = GetSceneObject();
    _canvas = object.GetComponent<Engine::Canvas>();
    _canvasGroup = object.GetComponent<Engine::CanvasGroup>();
    _raycaster = object.GetComponent<Engine::GraphicRaycaster>();
    _canvas->SetEnabled(false);
    _raycaster->SetEnabled(false);
    _canvasGroup->blocksRaycasts = false;
    _canvasGroup->ignoreParentGroups = false;
    InitEnablableComponentsList();
    InitParts();
    OnInit();
}

void AbstractPopupMessage::Update() {
    // Raised for hidden popups too, so listeners have to check IsVisible themselves, as
    // TryToUpdateTimer does.
    OnUpdateEvent.Raise();
    if (!IsVisible())
        return;
    if (Engine::Time::UnscaledTime() >= _seenFrom)
        NoteSeen();
    if (!IsOver()) {
        UpdatePopup();
    } else if (!_isHiding) {
        Engine::EventSystem::IgnorePresses(); // what he was about to press here would land on whatever lies behind
        Hide(false);
    }
}

// Or it has ended while the player read of it.
bool AbstractPopupMessage::IsOver() const {
    // Only an offer that was for sale when its data was made can end; one that never was doesn't
    // close the popup.
    const auto* offer = ViewData<OfferViewData>();
    return offer && offer->wasForSale && !offer->productPlacement->IsForSale();
}

bool AbstractPopupMessage::IsVisible() const {
    return _canvas && _canvas->IsEnabled();
}

// Stricter than CanStillShow by one condition: the connection must not be busy. It suits the
// moment before showing starts, while CanStillShow is for a popup already on its way.
bool AbstractPopupMessage::CanShow() const {
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    return connection && !connection->IsBusy() && CanStillShow();
}

bool AbstractPopupMessage::CanStillShow() const {
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    return connection && connection->IsAuthed() && Announcements::Is(Moment::Free) &&
           Meta::ServerTime::UtcNowTimestamp() >= _nextShowTimestamp && HasOccasion();
}

void AbstractPopupMessage::SetData(std::shared_ptr<const BasicPopupViewData> viewData) {
    if (_isHiding) // or the old pictures would take the new ones with them
        FinishRunning();
    _data = std::move(viewData);
    OnDataSet();
}

void AbstractPopupMessage::SetDataAndShow(std::shared_ptr<const BasicPopupViewData> viewData) {
    SetData(std::move(viewData));
    Show(false);
}

void AbstractPopupMessage::ComeUp(std::shared_ptr<const BasicPopupViewData> viewData, Engine::Action<> onSeen) {
    // Kept until a Show really goes ahead, so it outlasts the loading of a parallax, and that Show
    // then ignores presses for a moment.
    _comesUp = true;
    _onSeen = std::move(onSeen);
    SetDataAndShow(std::move(viewData));
}

void AbstractPopupMessage::NoteSeen() {
    // Emptied before the call, so the callback runs at most once for each ComeUp although Update
    // comes here every frame, and one that is set during the call isn't lost.
    std::exchange(_onSeen, {})();
}

void AbstractPopupMessage::GiveWay(bool immediately) {
    // Dropped before closing, because Hide counts a visible popup as seen.
    _onSeen = {};
    Close(immediately);
}

void AbstractPopupMessage::ComeUpAgain() {
    if (CanStillShow())
        ComeUp(_data);
}

// Order matters here. FinishRunning must come before the new routine starts, or it would stop that
// one as well, and before _hideContext is set, since a hide that is cut short still reports with
// its old context and leaves Hidden behind.
void AbstractPopupMessage::Show(bool immediately) {
    if (IsComing())
        return;
    constexpr double noticeTime = 1; // seconds, with those in which it grows
    _seenFrom = Engine::Time::UnscaledTime() + noticeTime;
    if (std::exchange(_comesUp, false))
        Engine::EventSystem::IgnorePresses(noticeTime);
    RootUIElement::OnShow();
    OnEnableEvent.Raise({});
    FinishRunning();
    StartRoutine(ShowRoutine(immediately));
    _hideContext = HidePopupMessageContext::Canceled;
    ShowParts();
    Enable();
}

// A second call during the hiding is ignored unless it is immediate; then FinishRunning completes
// the first hide and the new routine goes through the ending once more. The closing is still
// logged once, as _hideContext is Hidden by then.
void AbstractPopupMessage::Hide(bool immediately) {
    if (_isHiding && !immediately)
        return;
    // Read before FinishRunning, which may switch the canvas off, so that Disable is still called
    // for a popup that was visible.
    const bool wasVisible = IsVisible();
    if (wasVisible)
        NoteSeen();
    OnHide();
    OnDisableEvent.Raise();
    OnHided.Raise();
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->Forget(GetTransform());
    FinishRunning();
    StartRoutine(HideRoutine(immediately));
    if (wasVisible)
        Disable();
}

// A stopped routine never reaches its last lines, so its ending is made up for here. Hiding a
// popup that is still growing thus calls OnShowRoutineFinish first, and showing one that is still
// shrinking unloads its pictures first.
void AbstractPopupMessage::FinishRunning() {
    StopAllRoutines();
    if (std::exchange(_isShowing, false))
        FinishShowing();
    if (std::exchange(_isHiding, false))
        FinishHiding();
}

namespace {

// As it was made, unless a phone's camera would cover its sides.
Engine::Vector3 FullScale(const Engine::RectTransform& part) {
    // The width is measured with the parent's scale, without the part's own, which is what gets
    // set. A part 2000 wide in a safe area of 1800 is scaled to 0.9; a narrower one stays at 1,
    // and the inner max keeps a width of 0 from dividing.
    const float width = part.Size().x * part.GetTransform().GetParent()->LossyScale().x;
    return Engine::Vector3::One() * std::min(1.0f, SafeAreaUIScaler::GetSafeArea().width / std::max(width, 1.0f));
}

} // namespace

Engine::Routine AbstractPopupMessage::ShowRoutine(bool immediately) {
    _isShowing = _isBusy = true;
    _canvas->SetEnabled(true);
    _raycaster->SetEnabled(true);
    _canvasGroup->blocksRaycasts = true;
    if (!MuteAudio())
        Utils::AudioClipPlayer::PlayAny(ShowAudioPlayer());
    if (!immediately) {
        OnShow(_enableScaleCurve.Evaluate(0));
        co_await Tween(_enableDuration, TweenClock::Unscaled,
                       [this](float share) { OnShow(_enableScaleCurve.Evaluate(share)); });
    }
    // Set outright, so the popup ends fully opaque and at full size whatever the curve ends on,
    // also when the tween was left out.
    _canvasGroup->alpha = 1;
    if (_scalableRoot)
        _scalableRoot->GetTransform().SetLocalScale(FullScale(*_scalableRoot));
    OnShow(1);
    // Cleared before FinishShowing, so that a Hide called from OnShowRoutineFinish doesn't finish
    // the showing twice.
    _isBusy = _isShowing = false;
    FinishShowing();
}

Engine::Routine AbstractPopupMessage::HideRoutine(bool immediately) {
    _isHiding = _isBusy = true;
    // Off from the first moment, so a popup that is fading takes no more presses; the canvas stays
    // on until FinishHiding.
    _raycaster->SetEnabled(false);
    if (_hideAudioPlayer && !MuteAudio())
        _hideAudioPlayer->Play();
    // The curve is read backwards, from 1 down to 0, so it is drawn like one for showing.
    if (!immediately)
        co_await Tween(_disableDuration, TweenClock::Unscaled,
                       [this](float share) { OnShow(_disableScaleCurve.Evaluate(1 - share)); });
    _isHiding = false;
    FinishHiding();
}

void AbstractPopupMessage::OnShow(float t) {
    _canvasGroup->alpha = t;
    // Nothing can be seen at a scale of 0, and not every element bears one.
    if (_animateScaleOnShow && _scalableRoot)
        _scalableRoot->GetTransform().SetLocalScale(FullScale(*_scalableRoot) * (t + 0.0001f));
}

void AbstractPopupMessage::FinishShowing() {
    _shownTime = Engine::Time::Now();
    OnShowRoutineFinish();
}

// OnHideRoutineFinish comes last, when the canvas is off and the parts are put away, so nothing
// here undoes a Show made from it.
void AbstractPopupMessage::FinishHiding() {
    OnShow(0);
    _canvasGroup->blocksRaycasts = false;
    _canvas->SetEnabled(false);
    _isBusy = false;
    // Show sets another context and this sets Hidden, which limits the report to one for each
    // showing.
    if (_sendPopupClosedAnalytics && _hideContext != HidePopupMessageContext::Hidden) {
        LogHideAnalytics();
        _hideContext = HidePopupMessageContext::Hidden;
    }
    HideParts();
    OnHideRoutineFinish();
}

// The time counts from FinishShowing. A popup hidden while it grows has that called by
// FinishRunning, so _shownTime isn't left over from an earlier showing.
void AbstractPopupMessage::LogHideAnalytics() const {
    Utils::Analitycs::RewardAnalytics::PopupClosed(
        BundleId(), Engine::EnumName(_popupContext), OfferContext(), static_cast<int>(Engine::Time::Now() - _shownTime),
        _hideContext == HidePopupMessageContext::Canceled, Engine::EnumName(_eventType));
}

void AbstractPopupMessage::UpdateNextShowTimestamp() {
    // The delay is in minutes and the timestamp in seconds: 5 puts it 300 later. CanStillShow
    // refuses until then.
    _nextShowTimestamp = Meta::ServerTime::UtcNowTimestamp() + NextShowDelayMinutes() * 60;
}

void AbstractPopupMessage::OnFail() {
    UpdateNextShowTimestamp();
    Hide(false);
}

// True means that the popup has said so and is hiding, so the caller should stop. No connection at
// all counts as a useless one.
bool AbstractPopupMessage::FailWithoutConnection() {
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    if (connection && !connection->IsUseless())
        return false;
    SayDisconnected()();
    OnFail();
    return true;
}

void AbstractPopupMessage::CallOnFinalClose() {
    // They may open it again.
    const std::vector<Engine::Action<>> handlers = std::exchange(OnFinalClose, {});
    for (const Engine::Action<>& handler : handlers)
        handler();
}

// Pictures are held only from showing until the hiding has finished, as HideParts unloads them at
// its end.
void AsynchronousPopupMessage::ShowParts() {
    for (AsynchronousImage* image : _asyncImages)
        image->Load();
}

void AsynchronousPopupMessage::HideParts() {
    for (AsynchronousImage* image : _asyncImages)
        image->Unload();
}

void SimplePopupMessage::InitParts() {
    for (Engine::Button* button : _closeButtons)
        button->onClick.Add(this, [this] { OnCloseButtonClick(); });
}

// The argument is ignored: this kind always closes with its animation. With _callOnFullyShown the
// handlers run as soon as the base Close returns.
void SimplePopupMessage::Close(bool) {
    AsynchronousPopupMessage::Close(false);
    if (_callOnFullyShown)
        CallOnFinalClose();
}

void ParallaxPopup::InitParts() {
    if (_fxGroup)
        _fxGroup->SetActive(false);
    if (_parallax)
        UseParallax(*_parallax);
    if (_button)
        _button->onClick.Add(this, [this] { OnButtonClick(); });
    for (Engine::Button* button : _closeButtons)
        button->onClick.Add(this, [this] { OnCloseButtonClick(); });
    OnUpdateEvent.Add(this, &ParallaxPopup::TryToUpdateTimer);
}

void ParallaxPopup::UseParallax(AsynchronousParallax& parallax) {
    _parallax = &parallax;
    _parallax->Init();
    _parallax->OnAllTexturesLoaded.Add(this, &ParallaxPopup::OnAllTexturesLoaded);
}

// The old parallax is unloaded and its handler removed before it is destroyed, so it can't bring
// the popup up any more. The new one isn't loaded here; SetDataAndShow does that.
void ParallaxPopup::SetParallax(const AsynchronousParallax& parallaxTemplate) {
    if (_parallax) {
        _parallax->Unload();
        _parallax->OnAllTexturesLoaded.Remove(this, &ParallaxPopup::OnAllTexturesLoaded);
        Utils::SceneObjectUtils::Destroy(&_parallax->GetSceneObject());
    }
    UseParallax(Utils::SceneObjectUtils::Instantiate(parallaxTemplate, &_parallaxRoot->GetTransform()));
    _parallax->GetTransform().SetLocalScale(parallaxTemplate.GetTransform().LocalScale());
}

// While this is true Show returns at once, and the popup appears through OnAllTexturesLoaded
// instead.
bool ParallaxPopup::IsComing() const {
    return _parallax && _parallax->IsLoading();
}

// Null keeps the data from before. With a parallax this only starts the loading, and whether the
// popup may appear is decided when it is done; without one it is decided now.
void ParallaxPopup::SetDataAndShow(std::shared_ptr<const BasicPopupViewData> viewData) {
    if (viewData)
        SetData(std::move(viewData));
    if (_parallax)
        _parallax->Load();
    else if (CanShow())
        Show(false);
}

void ParallaxPopup::OnAllTexturesLoaded() {
    // Asked after the loading, since the player may have become busy meanwhile. On a refusal the
    // textures are released again, as no HideParts will follow.
    if (CanStillShow())
        return Show(false);
    _parallax->Unload();
    OnFinalClose.clear(); // the next one to be shown may be about something else
}

void ParallaxPopup::ShowParts() {
    AsynchronousPopupMessage::ShowParts();
    if (_fxGroup) {
        // Switching it off and on starts the effects anew even if the group was active already.
        _fxGroup->SetActive(false);
        _fxGroup->SetActive(true);
    }
    if (_contentGroup) {
        // Hidden without a fade first, so that Show begins from nothing each time.
        _contentGroup->Hide(Fade::None);
        _contentGroup->Show();
    }
    TryToUpdateTimer();
}

void ParallaxPopup::TryToUpdateTimer() {
    if (!IsVisible() || !_timerGroup || !_timerLabel)
        return;
    const auto* data = ViewData<ParalaxPopupViewData>();
    // Without data of this type the end is -1, and any end that isn't above 0 hides the timer
    // group.
    const std::int32_t end = data ? data->timestamp : -1;
    _timerGroup->SetActive(end > 0);
    if (end > 0)
        _timerLabel->SetText(TextsManager::GetTextFormat(
            TimerFormatString(), Utils::TimeFormatter::Format(Meta::ServerTime::GetRemainingSeconds(end))));
}

void ParallaxPopup::HideParts() {
    AsynchronousPopupMessage::HideParts();
    if (_parallax)
        _parallax->Unload();
    if (_fxGroup)
        _fxGroup->SetActive(false);
}

} // namespace Game::UI
