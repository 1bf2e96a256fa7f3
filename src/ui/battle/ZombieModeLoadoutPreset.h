#pragma once

#include "engine/scene/Component.h"

namespace Game {
class ZombieModeData;
}

namespace Game::UI {

class StaticRenderView;

// The loadout that a season of zombies gives everybody.
class ZombieModeLoadoutPreset : public Engine::Component {
    REFLECTED(ZombieModeLoadoutPreset)

public:
    void UpdateInfo(const ZombieModeData& season);
    void Cleanup();

private:
    StaticRenderView* _heroSkinRawImage = nullptr;
    StaticRenderView* _weaponRawImage = nullptr;
    StaticRenderView* _abilityRawImage = nullptr;
};

} // namespace Game::UI
