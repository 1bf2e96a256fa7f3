#pragma once

#include "engine/base/Function.h"
#include "ui/popups/PopupMessage.h"

namespace Game::UI {

class FillBar;

// Shows how far a download is. Its button doesn't close it.
class DownloadDialog : public AbstractPopupMessage {
    REFLECTED(DownloadDialog)

public:
    using AbstractPopupMessage::Show;
    void Show(const std::string& message, Engine::Action<> buttonCallback, const std::string& buttonLabel,
              bool showImmediately);
    void SetMessage(const std::string& message, const std::string& buttonLabel);
    // The speed is in KiB, the time in seconds. The total may not be known yet.
    void SetProgress(std::int64_t downloadedBytes, std::int64_t totalBytes, float speed, std::int64_t timeRemaining);

    void OnInit() override;

private:
    Engine::Button* _button = nullptr;
    Engine::UIText* _buttonText = nullptr;
    Engine::UIText* _messageLabel = nullptr;
    Engine::UIText* _progressText = nullptr;
    Engine::UIText* _progressPercentsText = nullptr;
    Engine::UIText* _speedText = nullptr;
    Engine::UIText* _timeRemainingText = nullptr;
    FillBar* _progressBar = nullptr;

    Engine::Action<> _buttonCallback;
};

} // namespace Game::UI
