#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"
#include "engine/ui/Graphic.h"
#include "ui/battle/GameScreenComponent.h"

namespace Engine {
class RectTransform;
class UIImage;
} // namespace Engine

namespace Game {
class AbstractWeapon;
}

namespace Game::UI {

class CustomCanvasGroup;

// The ground that a weapon covers: a piece of a circle that opens along the element's upward axis. It fades out towards
// its sides and its end.
class AimCone : public Engine::Graphic {
    REFLECTED(AimCone)

public:
    // Metres, and degrees from side to side.
    void SetShape(float length, float angle);
    float Length() const { return _length; }
    float Angle() const { return _angle; }

protected:
    void OnPopulateMesh(Engine::UIMesh& mesh) override;

private:
    float _length = 0;
    float _angle = 0;
};

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

// Shows what the player's weapon is about to do: the ground it covers, how far it has aimed, what is loaded, and its
// reloading.
class Aim : public GameScreenComponent {
    REFLECTED(Aim)

public:
    void OnScreenEnable(Character* target) override { LateUpdateComponent(target, true); }
    void OnScreenDisable() override { SetConeActive(false); }
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    static bool CanUseWeapon(const Character* target);
    void ShowCrosshair(const Character& target, AbstractWeapon& weapon);
    float CircleProgress(const Character& target, AbstractWeapon& weapon, float cooldown) const;
    void ShowReload(const Character& target);
    void UpdateAimCone(Character* target, bool isActive, bool immediately);
    void SetConeActive(bool isActive);

    CustomCanvasGroup* _customCanvasGroup = nullptr;
    Engine::RectTransform* _aimRectTransform = nullptr; // smaller right after a shot
    Engine::UIImage* _aimCircleFill = nullptr;          // of weapons that must aim for a while
    float _aimCircleSmoothTime = 0.1f;
    float _aimCircleSmoothMaxSpeed = 10;
    Engine::RectTransform* _reloadIcon = nullptr;
    Engine::UIImage* _reloadProgressBack = nullptr;
    Engine::UIImage* _reloadProgressFill = nullptr;
    Engine::SceneObject* _shotsRoot = nullptr;
    std::vector<Engine::SceneObject*> _loadedShots;
    AimCone* _aimConeTemplate = nullptr;
    Engine::Color _aimConeNormalColor, _aimConeFireColor, _aimConeBackFireColor;

    float _aimCircleSmoothVelocity = 0;
    Engine::Ref<AimCone> _aimConeInstance;
};

} // namespace Game::UI::GameScreenComponents
