#pragma once

#include "engine/math/Color.h"
#include "ui/framework/ScreenViewBases.h"

namespace Game {

// Of several banners the highest comes first; inactive ones are left out.
enum class BannerPriority : std::int32_t { Inactive = -1, Low = 0, Medium = 1, High = 2, Maximum = 3 };

namespace UI {

class RectTransformAlignerElement;

// A banner that takes its turn in a slot of the menu.
class BannerView : public CanvasGroupScreenView {
    REFLECTED(BannerView)

public:
    void Init(BannerPriority basePriority, BannerPriority alertedPriority, float showTime);

    // Kinds of banner raise it while they have news, and are inactive while they have nothing to show.
    virtual BannerPriority GetPriority() const { return _basePriority; }
    BannerPriority AlertedPriority() const { return _alertedPriority; }
    float ShowTime() const { return _showTime; } // seconds
    // Something can be taken there.
    virtual bool HasReward() const { return _alertedPriority > _basePriority && GetPriority() == _alertedPriority; }
    // In which it lights the hero beside it, as transparent as the banner is.
    Engine::Color Light() const;
    bool IsSelected() const; // by arrows or a gamepad
    // The player may press it next. Until then nothing else takes its place.
    bool IsAwaited() const;

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnSetActive(bool enabled) final;
    // It begins, or is over.
    virtual void OnTurn(bool isShown) {}

private:
    RectTransformAlignerElement* _alignerElement = nullptr; // hidden banners take no room
    Engine::Color _light = Engine::Color::White();
    BannerPriority _basePriority = BannerPriority::Low;
    BannerPriority _alertedPriority = BannerPriority::Low;
    float _showTime = 0;
};

} // namespace UI
} // namespace Game
