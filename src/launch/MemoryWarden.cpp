#include "launch/MemoryWarden.h"

#include "config/patch/DataUpdateManager.h"
#include "core/assets/GameResources.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/SystemUtils.h"
#include "engine/world/Time.h"
#include "launch/MemoryWardenConfig.h"
#include "ui/framework/UIManager.h"

namespace Game {

REFLECT(MemoryWarden, Engine::Component)

namespace {

MemoryWardenConfig::PlatfomSettings PlatformSettings() {
    return MemoryWardenConfig::Instance().CurrentPlatformSettings();
}

} // namespace

void MemoryWarden::Start() {
    DataUpdateManager::OnPatchApplied().Add(this, &MemoryWarden::ProcessDataPatchApplied);
    StartRoutine(WatchScreens(*this));
}

Engine::Routine MemoryWarden::WatchScreens(MemoryWarden& warden) {
    while (!UIManager::HasInstance())
        co_await Engine::NextFrame();
    if (warden.IsEnabled())
        warden.ListenToScreens();
}

void MemoryWarden::ListenToScreens() {
    auto& screenChangeEnd = UIManager::Instance()->OnScreenChangeEnd;
    screenChangeEnd.Remove(this, &MemoryWarden::ProcessScreenChangeEnd);
    screenChangeEnd.Add(this, &MemoryWarden::ProcessScreenChangeEnd);
}

void MemoryWarden::Update() {
    if (Engine::Time::Now() > _nextCheckTime)
        Check();
}

void MemoryWarden::Check() {
    const auto settings = PlatformSettings();
    _nextCheckTime = Engine::Time::Now() + settings.CheckInterval();
    if (settings.IsEnabled()) {
        if (Utils::SystemUtils::ApplicationMemoryUsage() < settings.MemoryLimit())
            return;
        if (settings.LimitExceededBehaviour().SendAnalytics())
            SendMemoryLimitExceededErrorAnalytics();
        if (settings.LimitExceededBehaviour().LogError())
            Engine::Log::Error(GenerateMemoryLimitExceededErrorMessage());
        _isMemoryLimitExceeded = true;
    }
    Deactivate();
}

void MemoryWarden::Deactivate() {
    if (UIManager::HasInstance())
        UIManager::Instance()->OnScreenChangeEnd.Remove(this, &MemoryWarden::ProcessScreenChangeEnd);
    _nextCheckTime = 0;
    SetEnabled(false);
}

void MemoryWarden::ProcessDataPatchApplied() {
    if (_isMemoryLimitExceeded || !PlatformSettings().IsEnabled())
        return;
    if (UIManager::HasInstance())
        ListenToScreens();
    SetEnabled(true);
}

void MemoryWarden::SendMemoryLimitExceededErrorAnalytics() const {
    Utils::AnalyticsEvent::Create(AnalyticsEventName::MemoryAlert)
        .AddParams({{"currentMemoryLimit", PlatformSettings().MemoryLimit()}})
        .Send();
}

std::string MemoryWarden::GenerateMemoryLimitExceededErrorMessage() const {
    const std::string limit =
        Engine::Format("Application memory limit exceeded! Allocated: {0}, current limit: {1}",
                       Utils::SystemUtils::ApplicationMemoryUsage(), PlatformSettings().MemoryLimit());
    if (GameResources::HasInstance()) {
        const GameResources& resources = *GameResources::Instance();
        return limit + "\n" + resources.GenerateRenderTexturesUsageString() + "\n" +
               resources.GenerateAssetReferencesUsageString() + "\n" + resources.GenerateDelayedUnloadsString();
    }
    return limit + "\nUnable to retrieve info from game resources: no instance found\n";
}

} // namespace Game
