#pragma once

#include "battle/KillerData.h"
#include "engine/scene/Component.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {
class AvatarView;
}

namespace Game::UI::GameScreenComponents {

// Who eliminated the player, and with what.
class KillerView : public Engine::Component {
    REFLECTED(KillerView)

public:
    // Without a killer it is about the player himself.
    void SetData(const KillerData& data);
    void Clear();

private:
    void InitKillerInfo(const Character& killer);
    void DisplayKillerWeaponInfo(const Character& killer, bool isSecondary);

    Engine::UIImage* _characterView = nullptr;
    Engine::UIText* _killerNameLabel = nullptr;
    Engine::UIText* _killerStatsLabel = nullptr; // the hero and his level
    Engine::SceneObject* _weaponNameGroup = nullptr;
    Engine::UIText* _weaponNameLabel = nullptr;
    Engine::UIText* _weaponLevelLabel = nullptr;
    AvatarView* _killerAvatarView = nullptr; // these two may be missing
    Engine::UIText* _talentsLabel = nullptr;
};

} // namespace Game::UI::GameScreenComponents
