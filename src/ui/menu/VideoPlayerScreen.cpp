/*
 * Plays the clip named by SetData, which has to be called before Enable, and goes back once the
 * player stops or the skip button is clicked.
 */
#include "ui/menu/VideoPlayerScreen.h"

#include "engine/assets/Assets.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/VideoPlayer.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(VideoPlayerScreen, AbstractScreen, FIELD(_player), FIELD(_skipButton))

void VideoPlayerScreen::MandatoryInit() {
    _skipButton->onClick.Add(this, &VideoPlayerScreen::StopPlaying);
}

// A film that can't be played is over at once.
void VideoPlayerScreen::Enable(const EnableSate& state) {
    if (const auto* clip = _url.empty() ? nullptr : Engine::Assets::Load<Engine::VideoClip>(_url))
        _player->Play(*clip);
}

void VideoPlayerScreen::UpdateScreen() {
    // Going back waits while the manager is busy; the check is repeated with the next update.
    if (!_player->IsPlaying() && !UIManager::Instance()->IsBusy())
        StopPlaying();
}

void VideoPlayerScreen::StopPlaying() {
    UIManager::Instance()->GoBack();
}

void VideoPlayerScreen::Disable() {
    _player->Stop();
}

} // namespace Game::UI
