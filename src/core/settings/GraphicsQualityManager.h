#pragma once

#include <cstdint>
#include <vector>

namespace Engine {
struct DisplayMode;
template <class... Args>
class Event;
} // namespace Engine

namespace Game {

// How elaborate the picture is, and how frames keep step with the display. The player chooses in the settings; until he
// does, the device's facts do.
class GraphicsQualityManager {
public:
    enum class Preset : std::int32_t { None = -1, Low = 0, Medium = 1, High = 2, Ultra = 3, Server = 4 };
    enum class SelectionMethod : std::int32_t { None = 0, DeviceChart = 1, DeviceSpecs = 2, Evaluation = 3 };
    enum class VSyncMode : std::int32_t { Disabled, EveryVBlank, EverySecondVBlank };
    enum class ShadowMode : std::int32_t { Disabled = 0, HardAndSoftShadows = 1 };

    struct GameQualityLevel {
        bool isPosteffectEnabled;
        ShadowMode shadows;
        int shadowResolution; // 0 low to 3 very high
        float downscale;      // phones draw this share of the screen's pixels along each side
        float cameraDownscale;
        bool isSoftParticlesEnabled;
        int renderTextureAntialiasingLevel; // samples for each pixel of previews
        int anisotropicFiltering;           // 0 off, 1 on
    };

    // How the preset was found that is used until the player chooses.
    struct AutoSelectionResult {
        SelectionMethod method = SelectionMethod::None;
        Preset selectedPreset = Preset::Low;
        Preset finalPreset = Preset::Low;
    };

    // Larger screens are drawn with fewer pixels.
    static constexpr int RESOLUTION_MAX_PIXEL_COUNT = 4953600;

    static GraphicsQualityManager& Instance();

    // At the start, and again when the settings are read anew.
    void UpdateQuality();
    // The meta server's configuration knows more devices: what it changes is applied between two screens.
    void OnMetaServerConnect();
    void TryAutoChooseQualityLevel();
    // The player's own choices.
    void ChangeGraphicsQuality(Preset preset);
    void ChangeVSyncMode(VSyncMode mode);
    // What the settings say now.
    void ApplyQualitySettings();
    void ApplyQualitySettings(Preset preset);
    // False when there was nothing new. Otherwise the caller waits until the manager is idle.
    bool TryApplyNewQualitySettings();

    // The stored mode holds for battles; menus always move as fast as the display.
    void UpdateVSync();
    static void UpdateVSync(VSyncMode mode);
    static int GetMaxFPS();
    static int GetMinFPS() { return GetMaxFPS() / 2; }

    static const GameQualityLevel& PickQualityLevel(Preset preset);
    const GameQualityLevel& CurrentQualityLevel() const;

    // Each size that the display can have once, with its fastest rate, from the largest.
    static std::vector<Engine::DisplayMode> GetResolutionList();
    void ChangeResolution(const Engine::DisplayMode& resolution);
    static void ChangeFullscreenMode(bool isFullscreen);
    // In pixels, before a low quality reduced it.
    int InitialScreenWidth() const;
    // While the size changes.
    bool IsBusy() const { return _isBusy; }
    static Engine::Event<>& OnResolutionChanged();

private:
    void AutoChooseQualityLevel();
    Preset PresetOfDevice();
    void SetResolution(int width, int height, bool isFullscreen);
    void SendGraphicsQualityAnalytics();

    Preset _currentPreset = Preset::None;
    int _initalScreenWidth = -1, _initalScreenHeight = -1; // before it was ever reduced
    bool _isBusy = false;
    bool _newSettingsDetected = false;
    bool _isLoggedIn = false;
    bool _isAnalyticsSent = false;
    AutoSelectionResult _lastAutoselectionResult;
};

} // namespace Game
