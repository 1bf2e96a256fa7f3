#pragma once

#include "core/frame/Singletons.h"

namespace Game {

// A configuration from the server that the game doesn't survive mustn't be in force again at the next start. So it is
// on trial until the game has run with it for a minute, or has ended as it should.
class ConfigurationTrial : public Utils::SingletonCrossSceneAutoCreate<ConfigurationTrial> {
    REFLECTED(ConfigurationTrial)

public:
    // The stored one, unless the last run ended by it.
    void ApplySaved();

    void Awake() override;
    void Update() override;
    void OnApplicationQuit() override;

private:
    void Begin();
    void End();

    double _endTime = 0; // of the world; 0 when nothing is on trial
};

} // namespace Game
