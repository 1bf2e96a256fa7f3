#pragma once

#include "ui/framework/AbstractScreen.h"

#include <string>

namespace Engine {
class Button;
class VideoPlayer;
} // namespace Engine

namespace Game::UI {

// Shows one film and leads back when it is over, or when the player has seen enough.
class VideoPlayerScreen : public AbstractScreen {
    REFLECTED(VideoPlayerScreen)

public:
    // The path of a clip.
    void SetData(const std::string& url) { _url = url; }

    void MandatoryInit() override;
    void Enable(const EnableSate& state) override;
    void UpdateScreen() override;
    void Disable() override;

private:
    void StopPlaying();

    Engine::VideoPlayer* _player = nullptr;
    Engine::Button* _skipButton = nullptr;

    std::string _url;
};

} // namespace Game::UI
