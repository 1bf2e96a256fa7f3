#pragma once

#include "core/startup/LaunchParams.h"
#include "engine/assets/ConfigAsset.h"

namespace Game {

// The launch parameters that ship with a build.
class LaunchParamsData : public Engine::ConfigAsset {
    REFLECTED(LaunchParamsData)

public:
    // Command-line switches write into it for this run.
    LaunchParams::Data& Data() { return _launchParamsData; }

    // A summary for the log, a line for each value.
    std::string ToString() const override;

private:
    LaunchParams::Data _launchParamsData;
};

// Chooses the launch parameters of the first scene.
class LaunchConfig : public Engine::ConfigAsset {
    REFLECTED(LaunchConfig)

public:
    Game::LaunchParamsData* LaunchParamsData() const { return _launchParamsData; }

private:
    Game::LaunchParamsData* _launchParamsData = nullptr;
};

} // namespace Game
