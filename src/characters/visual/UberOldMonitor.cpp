/*
 * Hands blur, greyness, fade and a color table to the display each frame, and takes them back when
 * switched off. LUTData supplies the table: SetupTexture asks for a texture for one monitor, the
 * callback sets it there with its share, and Clear undoes both. The monitor's next LateUpdate
 * carries the change to the picture.
 */
#include "characters/visual/UberOldMonitor.h"

#include "core/settings/Switches.h"
#include "engine/graphics/Display.h"
#include "engine/reflect/Reflect.h"

REFLECT(UberOldMonitor, Engine::Component, FIELD(tiltShiftBlurArea), FIELD(tiltShiftBlurSize), FIELD(blurForce),
        FIELD(desaturate), FIELD(fade), FIELD(LUTContribution))

void UberOldMonitor::LateUpdate() {
    constexpr float height = 720;
    Engine::Display::Effects& effects = Engine::Display::Current().effects;
    const bool isBlurred = Game::Switches::BattleSigns.IsOn();
    // The blur is a share of the picture's height: at full force, 5 pixels of 720 give about
    // 0.007. The switch turns off the blur alone.
    effects.blur = isBlurred ? blurForce * tiltShiftBlurSize / height : 0;
    effects.blurArea = tiltShiftBlurArea;
    effects.greyness = desaturate;
    effects.fade = fade;
    effects.colors = _LUTTexture;
    effects.colorShare = LUTContribution;
}

void UberOldMonitor::OnDisable() {
    Engine::Display::Effects& effects = Engine::Display::Current().effects;
    effects.blur = effects.greyness = effects.fade = effects.colorShare = 0;
    effects.colors = nullptr;
}

namespace Game {

REFLECT(LUTData, Engine::ConfigAsset, FIELD(_textureReference), FIELD(_contribution))

void LUTData::SetupTexture(UberOldMonitor& monitor) {
    // Set before the load is asked for, as the callback needs it however soon it comes.
    _currentUberOldMonitor = &monitor;
    _wrapper = Addressables::AssetReferenceWrapper::CreateTextureFromAnySourceWrapper(
        this, {}, {this, &LUTData::OnLutTextureLoaded});
    _wrapper->SetAssetReference(_textureReference, GameResourceUsageContext::Battle);
}

void LUTData::OnLutTextureLoaded(const Engine::AssetReference&, ResourceLoadingResult result,
                                 Engine::Texture* texture) {
    if (!_currentUberOldMonitor)
        return;
    const bool isLoaded = result == ResourceLoadingResult::Success;
    _currentUberOldMonitor->SetLUTTexture(isLoaded ? texture : nullptr);
    _currentUberOldMonitor->LUTContribution = isLoaded ? _contribution : 0;
}

void LUTData::Clear() {
    if (_currentUberOldMonitor) {
        _currentUberOldMonitor->SetLUTTexture(nullptr);
        _currentUberOldMonitor->LUTContribution = 0;
    }
    // Forgotten before the wrapper goes, so a late callback finds no monitor and changes nothing.
    _currentUberOldMonitor = nullptr;
    if (_wrapper)
        _wrapper->Dispose();
    _wrapper.reset();
}

} // namespace Game
