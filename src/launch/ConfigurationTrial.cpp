#include "launch/ConfigurationTrial.h"

#include "config/patch/DataUpdateManager.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

namespace Game {

REFLECT(ConfigurationTrial, Engine::Component)

namespace {

// Of this client: others on the machine have trials of their own.
std::string TrialKey() {
    return "CONFIGURATION_ON_TRIAL_" + Engine::Device::Info().uniqueId;
}

} // namespace

void ConfigurationTrial::Awake() {
    SingletonCrossSceneAutoCreate::Awake();
    DataUpdateManager::OnPatchApplied().Add(this, &ConfigurationTrial::Begin);
}

void ConfigurationTrial::ApplySaved() {
    if (Engine::Preferences::HasKey(TrialKey())) {
        Engine::Log::Warning("The game ended with the server's configuration and starts without it");
        DataUpdateManager::dataPatch().Forget();
        End();
        return;
    }
    Begin();
    DataUpdateManager::dataPatch().TryApplySave();
}

void ConfigurationTrial::Begin() {
    constexpr double duration = 60; // seconds
    _endTime = Engine::Time::RealTime() + duration;
    if (Engine::Preferences::HasKey(TrialKey()))
        return;
    Engine::Preferences::SetInt(TrialKey(), 1);
    Engine::Preferences::Save();
}

void ConfigurationTrial::End() {
    _endTime = 0;
    Engine::Preferences::DeleteKey(TrialKey());
    Engine::Preferences::Save();
}

void ConfigurationTrial::Update() {
    if (_endTime > 0 && Engine::Time::RealTime() > _endTime)
        End();
}

void ConfigurationTrial::OnApplicationQuit() {
    SingletonCrossSceneAutoCreate::OnApplicationQuit();
    if (_endTime > 0)
        End();
}

} // namespace Game
