/*
 * Chooses a graphics preset, stores it in the local settings and carries it over to the display. A
 * preset that the user defined stops the automatic choice; otherwise the device is rated at
 * UpdateQuality and again after login, when Android devices can also be judged by name and
 * hardware. A change found at login is only marked, and TryApplyNewQualitySettings puts it into
 * effect later. On phones applying a preset also resizes the picture in a routine that spans two
 * frames, and the busy flag turns away manual quality changes until it is done.
 */
#include "core/settings/GraphicsQualityManager.h"

#include "config/settings/ABTestConfig.h"
#include "core/assets/RenderTextureManager.h"
#include "core/frame/RoutinesHelper.h"
#include "core/settings/AndroidDeviceInfo.h"
#include "core/settings/DeviceRatingConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/graphics/Display.h"

#include <algorithm>

namespace Game {

using Engine::Device, Engine::Display, Engine::DisplayMode;

namespace {

using Manager = GraphicsQualityManager;
using Shadows = Manager::ShadowMode;

// The number of a preset is the index of its row, so the rows must keep the order of the enum.
// None has no row.
constexpr Manager::GameQualityLevel qualityLevels[] = {
    {false, Shadows::Disabled, 0, 0.7f, 0.7f, false, 1, 0},           // Low
    {false, Shadows::HardAndSoftShadows, 1, 0.8f, 0.8f, false, 1, 0}, // Medium
    {true, Shadows::HardAndSoftShadows, 1, 0.9f, 0.9f, false, 1, 1},  // High
    {true, Shadows::HardAndSoftShadows, 2, 1, 1, true, 2, 1},         // Ultra
    {false, Shadows::Disabled, 0, 0, 0, false, 1, 1}};                // Server

const Engine::WorldLocal<Manager> instance;
const Engine::WorldLocal<Engine::Event<>> resolutionChanged;

// Whatever isn't desktop counts as a phone.
bool IsPhone() {
    return Device::Info().platform != Engine::Platform::Desktop;
}

bool IsInGroupB(Meta::ABTestId test) {
    return ABTestConfig::Instance().HasGroupForTest(test, Meta::ABTestGroup::B);
}

int PixelsOf(const DisplayMode& mode) {
    return mode.width * mode.height;
}

} // namespace

GraphicsQualityManager& GraphicsQualityManager::Instance() {
    return *instance;
}

Engine::Event<>& GraphicsQualityManager::OnResolutionChanged() {
    return *resolutionChanged;
}

void GraphicsQualityManager::UpdateQuality() {
    LocalSettings& settings = LocalSettings::Instance();
    // A preset left in the settings by a server run would give an ordinary client the server's
    // row. Ultra then counts as the user's own choice, so the automatic choice below leaves it
    // alone.
    if (settings.UserDefinedGraphicsQuality() == Preset::Server && !LaunchParams::Server()) {
        settings.SetUserDefinedGraphicsQuality(Preset::Ultra);
        settings.SetVSyncMode(VSyncMode::EveryVBlank);
    }
    TryAutoChooseQualityLevel();
    ApplyQualitySettings();
}

void GraphicsQualityManager::OnMetaServerConnect() {
    // Must be set before the choice, which consults the device table and the hardware tier only
    // when logged in.
    _isLoggedIn = true;
    TryAutoChooseQualityLevel();
    // The exchange lets the report through once, however often the connection is made anew. It
    // comes after the choice because it includes that result.
    if (IsPhone() && !std::exchange(_isAnalyticsSent, true))
        SendGraphicsQualityAnalytics();
}

void GraphicsQualityManager::TryAutoChooseQualityLevel() {
    // Cleared even when the user has chosen, so that no result of an earlier choice is reported.
    _lastAutoselectionResult = {};
    const LocalSettings& settings = LocalSettings::Instance();
    if (settings.UserDefinedGraphicsQuality() != Preset::None)
        return;
    const Preset before = settings.AutoDetectedGraphicsQuality();
    AutoChooseQualityLevel();
    // The settings are the same object that the choice has just written to, so this reads the new
    // value. A change that still waits to be applied stays marked when a later choice finds no
    // difference.
    _newSettingsDetected |= settings.AutoDetectedGraphicsQuality() != before;
}

void GraphicsQualityManager::AutoChooseQualityLevel() {
    Preset preset = PresetOfDevice();
    // In the test group a phone gets one preset less: Ultra becomes High and Medium becomes Low.
    // Low has nothing beneath it, and None and Server are not steps of this scale.
    if (preset > Preset::Low && preset <= Preset::Ultra && !LaunchParams::IsPCVersion &&
        IsInGroupB(Meta::ABTestId::GraphicsLowerQuality)) {
        preset = static_cast<Preset>(static_cast<int>(preset) - 1);
        _lastAutoselectionResult.finalPreset = preset;
    }
    LocalSettings& settings = LocalSettings::Instance();
    settings.SetAutoDetectedGraphicsQuality(preset);
    // Judged by the preset after the test has lowered it: a phone that went from High to Medium
    // also gets the slower frame rate, while one that went from Ultra to High can keep the fast
    // one.
    const bool isFast = LaunchParams::IsPCVersion || ((preset == Preset::High || preset == Preset::Ultra) &&
                                                      !IsInGroupB(Meta::ABTestId::GraphicsForcedMinFps));
    settings.SetVSyncMode(isFast ? VSyncMode::EveryVBlank : VSyncMode::EverySecondVBlank);
}

GraphicsQualityManager::Preset GraphicsQualityManager::PresetOfDevice() {
    // A copy, so that putting the first screen size back below doesn't alter the shared device
    // info.
    Engine::DeviceInfo device = Device::Info();
    // By the smaller picture that the last choice asked for, each login would choose another one.
    if (_initalScreenWidth > 0) {
        device.screenWidth = _initalScreenWidth;
        device.screenHeight = _initalScreenHeight;
    }
    const auto& ratings = DeviceRatingConfig::Instance();
    // Desktop needs no ratings: drawing by the processor means Low, a real graphics card means
    // Ultra.
    if (!IsPhone())
        return Device::IsSoftwareRenderer(device.graphicsName) ? Preset::Low : Preset::Ultra;
    AutoSelectionResult& result = _lastAutoselectionResult;
    // From the surest source to the least sure: the table of names, then the hardware tier, each
    // returning at once when it knows the device. Before login both are passed over and the
    // estimate decides alone.
    if (device.platform == Engine::Platform::Android && _isLoggedIn) {
        result = {SelectionMethod::DeviceChart, ratings.GetPresetByDeviceName(device.model), Preset::Low};
        if (result.selectedPreset != Preset::None)
            return result.selectedPreset;
        result = {SelectionMethod::DeviceSpecs, ratings.GetPresetByDeviceHardware(device), Preset::Low};
        if (result.selectedPreset != Preset::None)
            return result.selectedPreset;
    }
    const Preset evaluated = ratings.GetEvaluatedPreset(device);
    result.method = SelectionMethod::Evaluation;
    // Here the estimate stands as it is, so Ultra is possible; the limit below concerns the other
    // phones.
    if (device.platform == Engine::Platform::IPhone)
        return evaluated;
    result.selectedPreset = evaluated;
    if (evaluated != Preset::Ultra)
        return evaluated;
    result.finalPreset = Preset::High; // an estimate alone doesn't make it the best
    return Preset::High;
}

void GraphicsQualityManager::ChangeGraphicsQuality(Preset preset) {
    // Applying a preset on a phone starts a resize, which must not overlap one that is still
    // running.
    if (_isBusy)
        return;
    LocalSettings& settings = LocalSettings::Instance();
    // Reported before the setting is overwritten, or the old value would be lost.
    Report("GraphicsQualityManualChange", {{"valueOld", Engine::EnumName(settings.UserDefinedGraphicsQuality())},
                                           {"valueNew", Engine::EnumName(preset)}});
    settings.SetUserDefinedGraphicsQuality(preset);
    ApplyQualitySettings();
}

// From now on the quality is the player's own choice, too, and nothing detects it anew.
void GraphicsQualityManager::ChangeVSyncMode(VSyncMode mode) {
    LocalSettings& settings = LocalSettings::Instance();
    settings.SetVSyncMode(mode);
    Report("VSyncModeManualChange", {{"value", Engine::EnumName(mode)}});
    settings.SetUserDefinedGraphicsQuality(settings.CurrentGraphicsQuality());
}

void GraphicsQualityManager::ApplyQualitySettings() {
    ApplyQualitySettings(LocalSettings::Instance().CurrentGraphicsQuality());
}

void GraphicsQualityManager::ApplyQualitySettings(Preset preset) {
    // Cleared ahead of the early return, so a detected change counts as handled even if there is
    // nothing to do.
    _newSettingsDetected = false;
    Engine::DeviceInfo& device = Device::Info();
    // The same preset is applied again only while the screen has more pixels than the limit. None
    // leaves the display untouched.
    if (preset == Preset::None ||
        (preset == _currentPreset && device.screenWidth * device.screenHeight <= RESOLUTION_MAX_PIXEL_COUNT))
        return;
    // Must precede CurrentQualityLevel, which picks its row by this field.
    _currentPreset = preset;
    const GameQualityLevel& level = CurrentQualityLevel();
    UI::RenderTextureManager::antiAliasingLevel() = level.renderTextureAntialiasingLevel;
    Display& display = Display::Current();
    // A processor takes longer to enlarge the picture than to draw the pixels that were saved.
    display.worldPixels = Device::IsSoftwareRenderer(device.graphicsName) ? 1 : level.cameraDownscale;
    // Each level doubles the size: 0 gives 512, 1 gives 1024 and 2 gives 2048.
    display.shadowPixels = 512 << level.shadowResolution;
    display.hasPostEffects = level.isPosteffectEnabled;
    display.hasSoftParticles = level.isSoftParticlesEnabled;
    display.hasFineShapes = preset > Preset::Low;
    display.anisotropy = level.anisotropicFiltering > 0 ? 4 : 1;
    // The size is remembered once, before the first resize, and each scale is taken from it.
    // Otherwise scales would pile up: 1000 pixels at 0.8 and then at 0.7 would end at 560 instead
    // of 700.
    if (_initalScreenWidth < 0) {
        _initalScreenWidth = device.screenWidth;
        _initalScreenHeight = device.screenHeight;
    }
    if (IsPhone())
        SetResolution(static_cast<int>(level.downscale * static_cast<float>(_initalScreenWidth)),
                      static_cast<int>(level.downscale * static_cast<float>(_initalScreenHeight)), true);
}

// Before a preset has been applied no size is remembered, and the present one is still the first.
int GraphicsQualityManager::InitialScreenWidth() const {
    return _initalScreenWidth < 0 ? Device::Info().screenWidth : _initalScreenWidth;
}

// True means that a detected change was waiting and has been handed on; applying it clears the
// mark, so the next call returns false.
bool GraphicsQualityManager::TryApplyNewQualitySettings() {
    if (!_newSettingsDetected)
        return false;
    ApplyQualitySettings();
    return true;
}

void GraphicsQualityManager::UpdateVSync() {
    UpdateVSync(LocalSettings::Instance().VSyncMode());
}

void GraphicsQualityManager::UpdateVSync(VSyncMode mode) {
    Display& display = Display::Current();
    // Modes other than these two set no target, which -1 stands for.
    display.targetFrameRate = mode == VSyncMode::EveryVBlank         ? GetMaxFPS()
                              : mode == VSyncMode::EverySecondVBlank ? GetMinFPS()
                                                                     : -1;
    // The display gets the number of the enum value itself, so renumbering VSyncMode would change
    // the synchronization.
    display.vSyncCount = static_cast<int>(mode);
}

int GraphicsQualityManager::GetMaxFPS() {
    return Display::Current().refreshRate;
}

// The preset must have a row, as the index isn't checked; CurrentQualityLevel replaces None for
// this reason.
const GraphicsQualityManager::GameQualityLevel& GraphicsQualityManager::PickQualityLevel(Preset preset) {
    return qualityLevels[static_cast<int>(preset)];
}

const GraphicsQualityManager::GameQualityLevel& GraphicsQualityManager::CurrentQualityLevel() const {
    // The applied preset comes first, then the one in the settings, and Medium if neither is
    // known.
    const Preset preset =
        _currentPreset == Preset::None ? LocalSettings::Instance().CurrentGraphicsQuality() : _currentPreset;
    return PickQualityLevel(preset == Preset::None ? Preset::Medium : preset);
}

std::vector<DisplayMode> GraphicsQualityManager::GetResolutionList() {
    std::vector<DisplayMode> list;
    for (const DisplayMode& mode : Display::Current().modes) {
        if (PixelsOf(mode) > RESOLUTION_MAX_PIXEL_COUNT)
            continue;
        // One entry remains for each size, with the highest refresh rate: 1280 by 720 at 60 and at
        // 75 leaves the one at 75.
        const auto same = std::ranges::find_if(
            list, [&](const DisplayMode& other) { return other.width == mode.width && other.height == mode.height; });
        if (same == list.end())
            list.push_back(mode);
        else if (same->refreshRate < mode.refreshRate)
            *same = mode;
    }
    // Widest first, and the taller one first among equal widths.
    std::ranges::sort(list, [](const DisplayMode& a, const DisplayMode& b) {
        return a.width != b.width ? a.width > b.width : a.height > b.height;
    });
    return list;
}

void GraphicsQualityManager::ChangeResolution(const DisplayMode& resolution) {
    // Only the size of the mode is used; SetResolution takes the refresh rate from the display.
    SetResolution(resolution.width, resolution.height, Display::Current().isFullscreen);
}

void GraphicsQualityManager::ChangeFullscreenMode(bool isFullscreen) {
    // Takes effect without the resize routine, so neither the busy flag nor the event is involved.
    Display::Current().isFullscreen = isFullscreen;
}

namespace {

// The window follows between two frames, in which nothing else may ask for another size.
Engine::Routine Resize(DisplayMode size, bool isFullscreen, bool& isBusy) {
    // The size is held by value because the caller's temporary is gone once the routine waits. The
    // flag is a reference into the manager, which must outlive the routine.
    co_await Engine::NextFrame();
    Display& display = Display::Current();
    display.windowSize = size;
    display.isFullscreen = isFullscreen;
    co_await Engine::NextFrame();
    // Lowered before the event, so that a listener can already change the quality again.
    isBusy = false;
    Manager::OnResolutionChanged().Raise();
}

} // namespace

void GraphicsQualityManager::SetResolution(int width, int height, bool isFullscreen) {
    // Raised here and not in the routine, so manual quality changes are turned away from this
    // moment on.
    _isBusy = true;
    Utils::RoutinesHelper::Instance()->StartRoutine(Resize({width, height, GetMaxFPS()}, isFullscreen, _isBusy));
}

void GraphicsQualityManager::SendGraphicsQualityAnalytics() {
    const Engine::DeviceInfo& device = Device::Info();
    const DeviceRatingConfig& ratings = DeviceRatingConfig::Instance();
    Utils::AnalyticsEvent event = Utils::AnalyticsEvent::Create("GraphicsQualitySettings");
    // This estimate is made afresh from the present screen size and without the limit of the
    // automatic choice, so it can say Ultra where the choice ended at High.
    event.AddParams({{"gqEvaluatedPreset", Engine::EnumName(ratings.GetEvaluatedPreset(device))},
                     {"presetUserDefined", Engine::EnumName(LocalSettings::Instance().UserDefinedGraphicsQuality())},
                     {"SystemInfo.graphicsDeviceVendor", device.graphicsVendor},
                     {"SystemInfo.graphicsDeviceName", device.graphicsName},
                     {"SystemInfo.graphicsDeviceVersion", device.graphicsVersion},
                     {"SystemInfo.graphicsShaderLevel", device.graphicsShaderLevel},
                     {"SystemInfo.graphicsMemorySize", device.graphicsMemory},
                     {"SystemInfo.processorCount", device.processorCount},
                     {"SystemMemorySize", device.systemMemory},
                     {"Screen.width", device.screenWidth},
                     {"Screen.height", device.screenHeight}});
    // The table and the hardware tier take part in the choice on Android alone. The tier is sent
    // even when it is a guess, in which case the preset beside it is None.
    if (device.platform == Engine::Platform::Android)
        event.AddParams(
            {{"gqDeviceChartsScore", ratings.GetScoreByDeviceName(device.model)},
             {"lastAutoselectionResult.method", Engine::EnumName(_lastAutoselectionResult.method)},
             {"lastAutoselectionResult.selectedPreset", Engine::EnumName(_lastAutoselectionResult.selectedPreset)},
             {"lastAutoselectionResult.finalPreset", Engine::EnumName(_lastAutoselectionResult.finalPreset)},
             {"gqDeviceChartsPreset", Engine::EnumName(ratings.GetPresetByDeviceName(device.model))},
             {"gqDeviceSpecsTier", AndroidDeviceInfo::DetectQualitySetting(device).tier},
             {"gqDeviceSpecsPreset", Engine::EnumName(ratings.GetPresetByDeviceHardware(device))},
             {"gqEvaluatedFillRate", DeviceRatingConfig::FillRate(device)},
             {"gqEvaluatedFillNeed", DeviceRatingConfig::FillNeed(device)}});
    event.Send();
}

} // namespace Game
