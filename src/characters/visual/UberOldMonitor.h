#pragma once

#include "core/assets/AssetReferenceWrapper.h"
#include "engine/assets/AssetReference.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Component.h"

// How the battle's picture looks as a whole, below the interface. It stands on the battle's camera.
class UberOldMonitor : public Engine::Component {
    REFLECTED(UberOldMonitor)

public:
    bool IsActive() const { return IsEnabled(); }
    // What becomes of each color, as Engine::Display::Effects has it. It may be none.
    Engine::Texture* LUTTexture() const { return _LUTTexture.Get(); }
    void SetLUTTexture(Engine::Texture* texture) { _LUTTexture = texture; }

    void LateUpdate() override;
    void OnDisable() override;

    // The picture blurs towards its upper and lower edges.
    float tiltShiftBlurArea = 1;
    float tiltShiftBlurSize = 5; // pixels of a picture that is 720 high
    // 0 to 1.
    float blurForce = 0;
    float desaturate = 0;
    float fade = 0;
    float LUTContribution = 0;

private:
    Engine::Ref<Engine::Texture> _LUTTexture;
};

namespace Game {

// Other colors for the battle's picture.
class LUTData : public Engine::ConfigAsset {
    REFLECTED(LUTData)

public:
    // They are seen once their table is loaded, until Clear.
    void SetupTexture(UberOldMonitor& monitor);
    void Clear();

private:
    void OnLutTextureLoaded(const Engine::AssetReference& reference, ResourceLoadingResult result,
                            Engine::Texture* texture);

    Engine::AssetReference _textureReference;
    float _contribution = 1;

    Addressables::AssetReferenceWrapper::Pointer _wrapper;
    Engine::Ref<UberOldMonitor> _currentUberOldMonitor;
};

} // namespace Game
