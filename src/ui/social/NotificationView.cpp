#include "ui/social/NotificationView.h"

#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "session/ClientManager.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/layout/Aligners.h"

#include <algorithm>

namespace Game::UI {

REFLECT(NotificationView, Engine::Component, FIELD(_canvas), FIELD(_graphicRaycaster), FIELD(_notificationButton),
        FIELD(_hideButton), FIELD(_fadeCanvasGroup), FIELD(_alertCustomCanvasGroup), FIELD(_audioClipPlayer),
        FIELD(_messageViews), FIELD(_screenRoot), FIELD(_root), FIELD(_safeAreaRoot), FIELD(_battleLine),
        FIELD(_showAndHideNotificationSettings))

void NotificationView::Awake() {
    SetCanvas(false);
    _notificationButton->SetInteractable(false);
    _notificationButton->onClick.Add(this, &NotificationView::OnNotificationClick);
    _hideButton->onClick.Add(this, [this] { CloseMessage(); });
    for (AbstractFoldoutMessageView* view : _messageViews) {
        view->OnShowed.Add(this, &NotificationView::OnMessageMoved);
        view->OnHided.Add(this, &NotificationView::OnMessageMoved);
    }
}

void NotificationView::Start() {
    _showAndHideNotificationSettings->CalculatePositions(*_screenRoot, *_root, *_safeAreaRoot, _startPosition,
                                                         _endPosition);
    _menuHeight = _startPosition.y;
    for (AbstractFoldoutMessageView* view : _messageViews)
        view->UpdateUIScaler();
    NotificationManager::Instance()->SetView(this);
    ClientManager::Instance()->OnStateChanged.Add(this, &NotificationView::Place);
    UIManager::Instance()->OnScreenFadeOut.Add(this, &NotificationView::Place);
}

// In a match the mouse is the hero's: a key opens the message, and closes it.
void NotificationView::Update() {
    if (ClientManager::Instance()->State() == ClientManager::ClientState::Playing && Announcements::Is(Moment::Free) &&
        MappedInputManager::Instance()->GetButtonDown(MappedConstants::Action::EnterExitVoice))
        _notificationButton->OnSubmit();
    // Whoever comes to a message by keys begins with what it offers, even where the refusal is nearer.
    const bool isFramed = IsOpen() && Engine::EventSystem::IsFramedIn(_currentMessageView->GetTransform());
    if (std::exchange(_isFramed, isFramed) == isFramed)
        return;
    const Engine::SceneObject& message = _currentMessageView->GetSceneObject();
    if (auto* offer = isFramed ? message.GetComponentInChildren<Engine::Selectable>() : nullptr)
        offer->Select();
    else if (Engine::EventSystem* events = Engine::EventSystem::Current()) // he doesn't come back to it by himself
        events->Forget(_currentMessageView->GetTransform());
}

void NotificationView::OnDestroy() {
    if (NotificationManager::HasInstance())
        NotificationManager::Instance()->SetView(nullptr);
}

void NotificationView::SetCanvas(bool isOn) {
    _canvas->SetEnabled(isOn);
    _graphicRaycaster->SetEnabled(isOn);
}

bool NotificationView::IsShown() const {
    return _canvas->IsEnabled();
}

// Once it has come, until it goes.
bool NotificationView::IsNotificationButtonInteractable() const {
    return _notificationButton->IsInteractable();
}

bool NotificationView::IsOpen() const {
    return _currentMessageView && _currentMessageView->IsEnable();
}

void NotificationView::Show(const std::shared_ptr<const AbstractNotificationMessage>& message) {
    const AbstractNotificationMessage& shown = *message;
    const auto view = std::ranges::find_if(_messageViews, [&](const AbstractFoldoutMessageView* candidate) {
        return candidate->GetProperMessageType() == typeid(shown);
    });
    _currentMessageView = *view;
    _currentMessageView->SetInfo(*message);
    Place();
    _alertCustomCanvasGroup->Show();
    _life.Stop();
    _life = StartRoutine(Live(message));
}

// In a match it stands below the list of kills, beside what it is about.
void NotificationView::Place() {
    const ClientManager& session = *ClientManager::Instance();
    const bool isInMatch = !session.IsIdle() && session.State() != ClientManager::ClientState::SearchingMatch;
    for (AbstractFoldoutMessageView* view : _messageViews)
        view->SetCurrent(view == _currentMessageView, isInMatch);
    const float height = isInMatch ? _battleLine->AnchoredPosition().y : _menuHeight;
    const Engine::Vector2 way(0, height - _startPosition.y);
    _startPosition = _startPosition + way;
    _endPosition = _endPosition + way;
    _root->SetAnchoredPosition(_root->AnchoredPosition() + way);
}

void NotificationView::Renew(const AbstractNotificationMessage& message) {
    _currentMessageView->SetInfo(message);
}

Engine::Routine NotificationView::Live(std::shared_ptr<const AbstractNotificationMessage> message) {
    SetCanvas(true);
    _notificationButton->SetInteractable(false);
    _audioClipPlayer->Play();
    const ShowAndHideRectSettings& settings = *_showAndHideNotificationSettings;
    co_await Tween(settings.TimeIn(), TweenClock::Unscaled, [this, &settings](float share) {
        const float way = std::clamp(settings.CurveIn().Evaluate(share), 0.0f, 1.0f);
        _root->SetAnchoredPosition(_startPosition + (_endPosition - _startPosition) * way);
    });
    _notificationButton->SetInteractable(true);
    OnShowed.Raise();
    _hasOpenedByItself = false;
    const auto isOver = [message] {
        return Engine::Time::UtcNow() >= message->messageEndTime;
    };
    // Nobody reads what lies behind a popup.
    co_await Engine::Until([=] { return isOver() || (message->IsToOpen() && Announcements::Is(Moment::Free)); });
    if (!isOver()) {
        _hasOpenedByItself = true;
        _isBack = std::exchange(_lastOpened, message) == message;
        OpenMessage(); // whatever the player is at, he can go on with it
        // Once a match begins it folds at once.
        double secondsSeen = 0;
        co_await Engine::Until([=, &secondsSeen] {
            if (Announcements::Is(Moment::Free))
                secondsSeen += Engine::Time::UnscaledDeltaTime();
            return isOver() || secondsSeen >= message->SecondsOpen();
        });
        if (_hasOpenedByItself && !isOver())
            CloseMessage();
        co_await Engine::Until(isOver);
    }
    co_await SlideOut();
}

void NotificationView::Hide() {
    if (!IsShown())
        return;
    _life.Stop();
    _life = StartRoutine(SlideOut());
}

Engine::Routine NotificationView::SlideOut() {
    _notificationButton->SetInteractable(false);
    _fadeCanvasGroup->Hide();
    if (_currentMessageView->IsEnable())
        Fold();
    const ShowAndHideRectSettings& settings = *_showAndHideNotificationSettings;
    const Engine::Vector2 from = _root->AnchoredPosition(); // it may be on its way
    co_await Tween(settings.TimeOut(), TweenClock::Unscaled, [this, &settings, from](float share) {
        const float way = std::clamp(settings.CurveOut().Evaluate(share), 0.0f, 1.0f);
        _root->SetAnchoredPosition(from + (_startPosition - from) * way);
    });
    _notificationButton->SetInteractable(false);
    SetCanvas(false);
    OnHided.Raise();
}

void NotificationView::ResetAll() {
    _life.Stop();
    SetCanvas(false);
    _notificationButton->SetInteractable(false);
    _fadeCanvasGroup->Hide(Fade::None);
    _root->SetAnchoredPosition(_startPosition);
    for (AbstractFoldoutMessageView* view : _messageViews)
        view->ResetAll();
}

void NotificationView::OnNotificationClick() {
    _hasOpenedByItself = false;
    if (CloseMessage())
        return;
    OpenMessage();
    _hideButton->SetInteractable(true);
    _fadeCanvasGroup->Show();
}

void NotificationView::OpenMessage() {
    _alertCustomCanvasGroup->Hide();
    _notificationButton->SetInteractable(false);
    _currentMessageView->Show();
}

bool NotificationView::CloseMessage() {
    if (!IsOpen())
        return false;
    _notificationButton->SetInteractable(false);
    _hideButton->SetInteractable(false);
    Fold();
    _fadeCanvasGroup->Hide();
    return true;
}

// What the player is about to press there would land on whatever lies behind.
void NotificationView::Fold() {
    constexpr double noticeTime = 0.8; // seconds, with those in which it goes
    Engine::EventSystem::IgnorePressesIn(MessagePlace(), noticeTime);
    _currentMessageView->Hide();
}

namespace {

// The message hides the middle of the framed button. Or that is the one by which he has just asked a friend, and it
// can't be pressed any more.
bool IsFrameUseless() {
    const Engine::EventSystem* events = Engine::EventSystem::IsPointing() ? nullptr : Engine::EventSystem::Current();
    Engine::SceneObject* framed = events ? events->Selected() : nullptr;
    const auto* button = framed ? framed->GetComponent<Engine::Selectable>() : nullptr;
    return button && (!button->IsInteractable() || !Engine::EventSystem::IsInReach(*framed));
}

} // namespace

// The button rests while the message moves, and once the notification itself goes.
void NotificationView::OnMessageMoved() {
    _notificationButton->SetInteractable(IsShown() && _root->AnchoredPosition() == _endPosition);
    if (!IsOpen())
        return;
    // Whoever can go on where he is does so, also when the message is back.
    const bool isLed = !_hasOpenedByItself || (!_isBack && IsFrameUseless());
    if (isLed)
        Engine::EventSystem::LeadInto(_currentMessageView->GetSceneObject());
    // What he is about to press there was still below it. Whoever is led there by keys sees it first.
    constexpr double noticeTime = 0.6, longNoticeTime = 1.5; // seconds
    if (_hasOpenedByItself)
        Engine::EventSystem::IgnorePressesIn(MessagePlace(), isLed ? longNoticeTime : noticeTime);
}

const Engine::RectTransform& NotificationView::MessagePlace() const {
    return *_currentMessageView->GetSceneObject().GetComponent<Engine::RectTransform>();
}

} // namespace Game::UI
