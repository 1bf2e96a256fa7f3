#pragma once

#include "ui/banners/BannerRotation.h"

namespace Engine {
class UIText;
}

namespace Game::UI {

// The crate that advertisements fill, where there are any.
class LuckyKitBanner : public AbstractBanner {
    REFLECTED(LuckyKitBanner)

public:
    BannerPriority GetPriority() const override;

protected:
    void OnParentUpdate() override;
    void OnClick() override;

private:
    Engine::SceneObject* _timerGroup = nullptr; // until the next one
    Engine::UIText* _timerLabel = nullptr;
    Engine::UIText* _claimLabel = nullptr;
    Engine::SceneObject* _glowFX = nullptr; // it is full
};

} // namespace Game::UI
