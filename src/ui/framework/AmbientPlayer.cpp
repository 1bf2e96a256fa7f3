/*
 * Switches the music by finding the player for a type, stopping the former one and starting the
 * new one, each with its own delay.
 */
#include "ui/framework/AmbientPlayer.h"

#include "core/audio/AudioClipPlayer.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game::UI {

REFLECT(AmbientPlayer::Player, Engine::NoBase, FIELD(type), FIELD(audioClipPlayer))
REFLECT(AmbientPlayer, Engine::Component, FIELD(_players))

void AmbientPlayer::Play(Type type, float startDelay, float stopDelay) {
    Utils::AudioClipPlayer* next = GetPlayer(type);
    // Asking for the piece that is current skips Stop but still calls Play on it.
    if (_currentPlayer && _currentPlayer != next)
        _currentPlayer->Stop(stopDelay);
    if (next)
        next->Play(startDelay, 0, true);
    // Null for None or an unlisted type, which leaves silence.
    _currentPlayer = next;
}

Utils::AudioClipPlayer* AmbientPlayer::GetPlayer(Type type) const {
    const auto found = std::ranges::find(_players, type, &Player::type);
    return type == Type::None || found == _players.end() ? nullptr : found->audioClipPlayer;
}

} // namespace Game::UI
