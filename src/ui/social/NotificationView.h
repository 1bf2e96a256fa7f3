#pragma once

#include "ui/social/FoldoutMessageViews.h"

namespace Engine {
class Button;
class Canvas;
class GraphicRaycaster;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

class CustomCanvasGroup;

// An invitation. It comes from the edge of the screen, says what it is, and goes back there: to tap it opens it again.
class NotificationView : public Engine::Component, public INotificationView {
    REFLECTED(NotificationView)

public:
    bool IsShown() const override;
    bool IsNotificationButtonInteractable() const override;
    bool IsOpen() const override;
    void Show(const std::shared_ptr<const AbstractNotificationMessage>& message) override;
    void Renew(const AbstractNotificationMessage& message) override;
    void Hide() override;
    void ResetAll() override;
    bool CloseMessage() override;

    void Awake() override;
    void Start() override;
    void Update() override;
    void OnDestroy() override;

    Engine::Event<> OnShowed, OnHided;

private:
    Engine::Routine Live(std::shared_ptr<const AbstractNotificationMessage> message);
    Engine::Routine SlideOut();
    void SetCanvas(bool isOn);
    void Place();
    void OnNotificationClick();
    void OpenMessage();
    void OnMessageMoved();
    void Fold();
    const Engine::RectTransform& MessagePlace() const;

    Engine::Canvas* _canvas = nullptr;
    Engine::GraphicRaycaster* _graphicRaycaster = nullptr;
    Engine::Button* _notificationButton = nullptr;
    Engine::Button* _hideButton = nullptr; // everything around the open message
    CustomCanvasGroup* _fadeCanvasGroup = nullptr;
    CustomCanvasGroup* _alertCustomCanvasGroup = nullptr; // it wasn't opened yet
    Utils::AudioClipPlayer* _audioClipPlayer = nullptr;   // as it comes
    std::vector<AbstractFoldoutMessageView*> _messageViews;
    Engine::RectTransform* _screenRoot = nullptr;
    Engine::RectTransform* _root = nullptr; // slides
    Engine::RectTransform* _safeAreaRoot = nullptr;
    Engine::RectTransform* _battleLine = nullptr; // says during a match what the message is about
    ShowAndHideRectSettings* _showAndHideNotificationSettings = nullptr;

    Engine::Vector2 _startPosition, _endPosition;
    float _menuHeight = 0; // of both, outside matches
    AbstractFoldoutMessageView* _currentMessageView = nullptr;
    bool _hasOpenedByItself = false; // and nobody has touched it since
    std::shared_ptr<const AbstractNotificationMessage> _lastOpened;
    bool _isBack = false;        // it was open before, and made room for something else
    bool _isFramed = false;      // one of its buttons
    Engine::RoutineHandle _life; // of the message on screen
};

} // namespace Game::UI
