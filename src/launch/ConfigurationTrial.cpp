#include "launch/ConfigurationTrial.h"

#include "config/patch/DataUpdateManager.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/json/Json.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

#include <cstdlib>
#include <string>

namespace Game {

REFLECT(ConfigurationTrial, Engine::Component)

namespace {

// Of this device: others that use the folder have trials of their own.
std::string TrialsKey() {
    return "CONFIGURATION_ON_TRIAL_" + Engine::Device::Info().uniqueId;
}

// Each by the number of the process in which it is on trial, as several games may run side by side. Those of ended
// processes stay until one has survived.
Engine::Json Trials() {
    Engine::Json trials = Engine::Json::Parse(Engine::Preferences::GetString(TrialsKey()));
    return trials.IsObject() ? trials : Engine::Json::Object();
}

Engine::Json Running(const Engine::Json& trials) {
    Engine::Json running = Engine::Json::Object();
    for (const auto& [process, isOnTrial] : trials.Members())
        if (Engine::Device::IsOtherProcess(std::atoi(process.c_str())))
            running.Set(process, isOnTrial);
    return running;
}

void Save(const Engine::Json& trials) {
    Engine::Preferences::SetFields(TrialsKey(), trials);
    Engine::Preferences::Save();
}

} // namespace

void ConfigurationTrial::Awake() {
    SingletonCrossSceneAutoCreate::Awake();
    DataUpdateManager::OnPatchApplied().Add(this, &ConfigurationTrial::Begin);
}

void ConfigurationTrial::ApplySaved() {
    const Engine::Json trials = Trials(), running = Running(trials);
    if (running.Size() + 1 < trials.Size()) {
        Engine::Log::Warning("The game ended twice with the server's configuration and starts without it");
        DataUpdateManager::dataPatch().Forget();
        Save(running);
        return;
    }
    Begin();
    DataUpdateManager::dataPatch().TryApplySave();
}

void ConfigurationTrial::Begin() {
    constexpr double duration = 60; // seconds
    _endTime = Engine::Time::RealTime() + duration;
    Engine::Json trials = Trials();
    trials.Set(std::to_string(Engine::Device::ProcessId()), true);
    Save(trials);
}

void ConfigurationTrial::End() {
    _endTime = 0;
    Save(Running(Trials()));
}

void ConfigurationTrial::Update() {
    if (_endTime > 0 && Engine::Time::RealTime() > _endTime)
        End();
}

// Phones end what is put away, whatever it does.
void ConfigurationTrial::OnApplicationPause(bool paused) {
    if (paused && _endTime > 0)
        End();
}

void ConfigurationTrial::OnApplicationQuit() {
    SingletonCrossSceneAutoCreate::OnApplicationQuit();
    if (_endTime > 0)
        End();
}

} // namespace Game
