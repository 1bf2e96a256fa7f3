#pragma once

#include "engine/scene/Component.h"
#include "guide/Ambience.h"

#include <vector>

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

// The music of the screens, one piece at a time.
class AmbientPlayer : public Engine::Component {
    REFLECTED(AmbientPlayer)

public:
    using Type = AmbientMusic;

    struct Player {
        REFLECTED_RECORD(Player)
        AmbientPlayer::Type type = AmbientPlayer::Type::None;
        Utils::AudioClipPlayer* audioClipPlayer = nullptr;
    };

    // Fades from one piece into the other. The piece that plays already is not stopped.
    void Play(Type type, float startDelay, float stopDelay);
    // Null when there is none of the kind.
    Utils::AudioClipPlayer* GetPlayer(Type type) const;

private:
    std::vector<Player> _players;
    Utils::AudioClipPlayer* _currentPlayer = nullptr;
};

} // namespace Game::UI
