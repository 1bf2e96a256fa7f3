#pragma once

#include "ui/framework/ScreenView.h"
#include "ui/preview/RenderCaptureWrapper.h"

namespace Engine {
class RectTransform;
}

namespace Game {

class AbilityData;
class HatData;
class HeroData;
class HeroSkinData;
class WeaponData;
class WeaponSkinData;

namespace UI {

// A picture on a card that is drawn anew only when it is to show something else. It needs no memory while the card's
// screen is closed.
template <class TDisplayData>
class StaticRenderer : public Engine::Component {
public:
    // Forgets what it shows; the next picture is drawn in any case.
    void Disable() {
        _prevDisplayData.reset();
        _closedDisplayData.reset();
        if (_renderCaptureWrapper)
            _renderCaptureWrapper->Release();
    }
    Engine::RectTransform& ViewRectTransform() { return View().GetRectTransform(); }
    void SetColor(const Engine::Color& color) { View().SetColor(color); }

    void OnDestroy() override { _renderCaptureWrapper.reset(); }

protected:
    void Show(ERenderSceneType sceneType, const TDisplayData& displayData);

    AsynchronousRawImage* _view = nullptr; // the one of its own object when not set

private:
    AsynchronousRawImage& View();
    void OnScreenClosed();
    void OnScreenOpened(const EnableSate&);

    std::optional<TDisplayData> _prevDisplayData;
    std::optional<TDisplayData> _closedDisplayData; // shown again with the screen
    ERenderSceneType _prevSceneType{};
    std::unique_ptr<StaticRenderCaptureWrapper> _renderCaptureWrapper;
};

// An operator in a skin, or in the player's own choice for him.
class StaticOperatorRenderer : public StaticRenderer<RenderCharacterDisplayData> {
    REFLECTED(StaticOperatorRenderer)

public:
    // Without the account's hat, and without data for one, he wears his skin's own.
    void SetData(const HeroData* operatorData, const HeroSkinData* skinData, const HatData* hatData,
                 bool useAccountHat);

private:
    ERenderSceneType _sceneType = ERenderSceneType::Static_SingleCharacterDefaultPortrait;
};

// A weapon without its modules, in a skin or in the player's own choice for it. Or what an ability brings along.
class StaticWeaponRenderer : public StaticRenderer<RenderWeaponDisplayData> {
    REFLECTED(StaticWeaponRenderer)

public:
    void SetData(const WeaponData* weaponData, const WeaponSkinData* skinData = nullptr,
                 Data::WeaponGeometryId geometryId = {});
    void SetData(const AbilityData& ability);

    // With its modules, for live views.
    static RenderWeaponDisplayData Describe(const WeaponData& weapon, const WeaponSkinData* skin = nullptr,
                                            Data::WeaponGeometryId geometryId = {});
};

class StaticHatRenderer : public StaticRenderer<RenderHatDisplayData> {
    REFLECTED(StaticHatRenderer)

public:
    void SetData(const HatData* hatData);
};

} // namespace UI
} // namespace Game
