#pragma once

#include "core/frame/Singletons.h"

namespace Game {

// A configuration from the server that the game doesn't survive mustn't be in force for ever. So it is on trial until
// the game has run with it for a minute, was put away or has ended as it should. One end in between may have any
// reason.
class ConfigurationTrial : public Utils::SingletonCrossSceneAutoCreate<ConfigurationTrial> {
    REFLECTED(ConfigurationTrial)

public:
    // The stored one, unless the last two runs ended by it.
    void ApplySaved();

    void Awake() override;
    void Update() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;

private:
    void Begin();
    void End();

    double _endTime = 0; // of the world; 0 when nothing is on trial
};

} // namespace Game
