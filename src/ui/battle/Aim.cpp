/*
 * Draws what the followed character's weapon is doing: a flat cone on the ground, a crosshair, the
 * loaded shots and the reload bar. LateUpdateComponent first finds out whether the weapon is
 * usable, then passes that to the cone even if it isn't, so that the cone gets hidden, and goes on
 * to crosshair and reload just for a usable one. Enabling the screen takes the same path with the
 * flag that skips the easing. The cone is made on first need and kept; its present length, angle
 * and colour are where the next easing step starts.
 */
#include "ui/battle/Aim.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/geometry/EllipticCone.h"
#include "characters/visual/VisualBehaviour.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/settings/Switches.h"
#include "engine/graphics/SceneView.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/MeleeWeapon.h"
#include "weapons/settings/AimWeaponSettings.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

using Engine::Color;
using Engine::Vector3;
namespace Mathf = Engine::Mathf;

REFLECT(AimCone, Engine::Graphic)

void AimCone::SetShape(float length, float angle) {
    // Once the easing in UpdateAimCone has settled, the values stop differing and the mesh is no
    // longer rebuilt each frame.
    if (Mathf::Approximately(length, _length) && Mathf::Approximately(angle, _angle))
        return;
    _length = length;
    _angle = angle;
    SetVerticesDirty();
}

// Each of the 65 steps adds a near and a far vertex, 130 together, so that even indices lie on the
// inner arc and odd ones on the outer.
void AimCone::OnPopulateMesh(Engine::UIMesh& mesh) {
    constexpr int pieces = 64;
    constexpr float start = 0.7f; // metres; the character stands there
    const auto point = [&](float distance, int piece, float opacity) {
        const float share = static_cast<float>(piece) / pieces * 2 - 1; // -1 left to 1 right
        // With an angle of 90 degrees, piece 0 lies at -45, piece 32 at 0 and piece 64 at 45. Zero
        // points along the upward axis, hence the sine for x and the cosine for y.
        const float angle = share * _angle / 2 * Mathf::DegToRad;
        Color shown = GetColor();
        // The parabola gives full opacity in the middle, 0.75 halfway to a side and 0 at both
        // sides.
        shown.a *= opacity * (1 - share * share);
        mesh.AddVertex({std::sin(angle) * distance, std::cos(angle) * distance, 0}, shown, {});
    };
    for (int i = 0; i <= pieces; ++i) {
        point(start, i, 1);
        point(_length, i, 0);
    }
    // Three neighbouring vertices make a triangle, as in a strip. The last one starts at 127 and
    // ends at vertex 129, the last there is.
    for (std::uint32_t i = 0; i < 2 * pieces; ++i)
        mesh.AddTriangle(i, i + 1, i + 2);
}

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

REFLECT(Aim, GameScreenComponent, FIELD(_customCanvasGroup), FIELD(_aimRectTransform), FIELD(_aimCircleFill),
        FIELD(_aimCircleSmoothTime), FIELD(_aimCircleSmoothMaxSpeed), FIELD(_reloadIcon), FIELD(_reloadProgressBack),
        FIELD(_reloadProgressFill), FIELD(_shotsRoot), FIELD(_loadedShots), FIELD(_aimConeTemplate),
        FIELD(_aimConeNormalColor), FIELD(_aimConeFireColor), FIELD(_aimConeBackFireColor))

bool Aim::CanUseWeapon(const Character* target) {
    if (!Switches::BattleMarks.IsOn() || !target || !target->Health()->IsCapable())
        return false;
    // Somebody without a controllable needs no further leave. With one, he must be inside it and
    // it must permit weapons.
    const Controllable* seat = target->CurrentControllable();
    return !seat || (target->InsideControllable() && seat->CanUseWeapon());
}

void Aim::LateUpdateComponent(Character* target, bool immediately) {
    const bool isUsable = CanUseWeapon(target);
    _customCanvasGroup->SetShown(isUsable, FadeUnless(immediately));
    const bool isLying = target && target->fallLogic && target->fallLogic->IsFell();
    const auto* look = target && target->visual ? target->visual->VisualBehaviour() : nullptr;
    const bool isAway = look && look->IsInBlink;
    // This stands before the early return because it also hides the cone. isUsable implies a
    // target, which UpdateAimCone relies on when told to be active.
    UpdateAimCone(target, isUsable && !isLying && !isAway && !BattleManager::Instance()->IsGameFinished, immediately);
    if (!isUsable)
        return;
    if (AbstractWeapon* weapon = target->weapon->ActiveWeapon()) {
        ShowCrosshair(*target, *weapon);
    } else {
        _aimCircleFill->SetEnabled(false);
        _shotsRoot->SetActive(false);
    }
    ShowReload(*target);
}

void Aim::ShowCrosshair(const Character& target, AbstractWeapon& weapon) {
    // Nobody else does where the match is only followed; elsewhere it decides when the next shot falls.
    if (Vexnet::NetworkEnviroment::IsClient())
        weapon.UpdateFireCooldown();
    // Read after the update above, so that the scale belongs to this frame. With 0.5 left of 2 the
    // cooldown is 0.25 and the scale 0.9; right after a shot it is 0.6. A full cooldown of zero
    // would divide by zero and counts as ready.
    const float full = weapon.GetFireCooldown(&target);
    const float cooldown = full > 0 ? std::clamp(weapon.CurrentFireCooldown() / full, 0.0f, 1.0f) : 0;
    const float scale = 1 - 0.4f * cooldown;
    _aimRectTransform->GetTransform().SetLocalScale({scale, scale, 1});

    using Crosshair = AbstractWeapon::CrosshairVisualType;
    const bool hasCircle =
        weapon.CrosshairType() == Crosshair::FillCircle || weapon.CrosshairType() == Crosshair::FillCircle2;
    _aimCircleFill->SetEnabled(hasCircle);
    // The velocity member carries the smoothing from one frame to the next; it isn't touched while
    // the circle is off.
    if (hasCircle)
        _aimCircleFill->SetFillAmount(Mathf::SmoothDamp(
            _aimCircleFill->FillAmount(), CircleProgress(target, weapon, cooldown), _aimCircleSmoothVelocity,
            _aimCircleSmoothTime, _aimCircleSmoothMaxSpeed, Engine::Time::DeltaTime()));

    const float force = weapon.syncData.manualFireForce;
    _shotsRoot->SetActive(weapon.ShowLoadedShotsOnCrosshair() && force > 0);
    // A count of 3 lights the first three icons. A count beyond the icons there are lights them
    // all.
    for (std::size_t i = 0; i < _loadedShots.size(); ++i)
        _loadedShots[i]->SetActive(static_cast<int>(i) < weapon.GetManualShotsCount(force));
}

float Aim::CircleProgress(const Character& target, AbstractWeapon& weapon, float cooldown) const {
    const CharacterLogic::AimLogic::SyncData& aim = target.aim->sync;
    // The slower of aiming and cooldown decides: fully aimed with a cooldown of 0.25 gives 0.75.
    if (weapon.CrosshairType() == AbstractWeapon::CrosshairVisualType::FillCircle)
        return std::min(aim.aimProgress, 1 - cooldown);
    const AbstractWeaponSettings* settings = weapon.GetSettings(&target);
    if (!settings || !settings->aimSettings)
        return 0;
    // The additional time is scaled too: (1 + 0.2) * 0.5 makes a wait of 0.6, of which 0.3 aimed
    // is half a circle. A weapon without a wait shows it full.
    const float wait = (settings->aimSettings->AimedWaitTime() + target.aim->GetAimTimeAdd(weapon)) *
                       weapon.Modificators().values.AimedWaitTimeMult;
    return wait > 0 ? std::clamp(aim.aimedTime / wait, 0.0f, 1.0f) : 1;
}

void Aim::ShowReload(const Character& target) {
    const bool isReloading = !target.Health()->IsDead && target.reload && target.reload->sync.isReloading;
    _reloadIcon->SetObjectActive(isReloading);
    _reloadProgressBack->SetEnabled(isReloading);
    _reloadProgressFill->SetEnabled(isReloading);
    if (!isReloading)
        return;
    const float progress = target.reload->Progress();
    // One whole turn per reload, so a quarter of the progress is 90 degrees.
    _reloadIcon->GetTransform().SetLocalRotation(Engine::Quaternion::Euler(0, 0, -360 * progress));
    Engine::RectTransform& fill = _reloadProgressFill->GetRectTransform();
    // The right anchor follows the progress, and the zero size delta keeps the bar from getting
    // any width beyond its anchors.
    fill.SetAnchorMax({progress, 1});
    fill.SetSizeDelta({});
}

void Aim::SetConeActive(bool isActive) {
    // The screen may be disabled before a cone was ever needed.
    if (_aimConeInstance)
        _aimConeInstance->SetObjectActive(isActive);
}

void Aim::UpdateAimCone(Character* target, bool isActive, bool immediately) {
    // The target may be null when inactive, so it is read here just behind isActive.
    AbstractWeapon* weapon = isActive ? target->weapon->ActiveWeapon() : nullptr;
    const AbstractWeaponSettings* settings = weapon ? weapon->GetSettings(target) : nullptr;
    const Utils::EllipticCone* viewCone = nullptr;
    bool isAiming = target && target->aim->sync.aimTarget;
    // Without a weapon or settings both branches fail, since a dynamic_cast of null gives null,
    // and the cone is hidden below.
    if (settings && settings->aimSettings) {
        viewCone = settings->aimSettings->viewCone;
    } else if (const auto* melee = dynamic_cast<const MeleeWeaponSettings*>(settings)) {
        viewCone = melee->viewCone;
        auto* close = dynamic_cast<MeleeWeapon*>(weapon);
        // A melee weapon also counts as aiming when it could strike right now, but that is worked
        // out on the host alone; elsewhere the synchronised aim target decides.
        isAiming |= Vexnet::NetworkEnviroment::IsHost() && close && close->CurrentFireCooldown() == 0 &&
                    close->CheckCanAttackPublic(target);
    }
    if (!viewCone) {
        SetConeActive(false);
        return;
    }
    if (!_aimConeInstance)
        _aimConeInstance = &Engine::Instantiate(*_aimConeTemplate);
    SetConeActive(true);

    AimCone& cone = *_aimConeInstance;
    constexpr float aboveGround = 0.1f;
    const Vector3 ahead = Camera().GetTransform().Forward();
    // The element faces down and its upward axis turns to where the camera looks, level with the
    // ground. Since the mesh opens along that axis, the cone lies flat and opens ahead.
    cone.GetTransform().SetPositionAndRotation(target->WorldPosition() + Vector3::Up() * aboveGround,
                                               Engine::Quaternion::LookRotation(-Vector3::Up(), ahead));
    // A tenth of the remaining gap is closed per call: from 0 towards 10 the length goes 1, 1.9,
    // 2.71. An immediate update jumps to the end.
    const float share = immediately ? 1 : 0.1f;
    const float length = viewCone->Height() * weapon->Modificators().FireRangeMult(target);
    // The view cone's angle is doubled because SetShape wants it from side to side: 30 becomes 60.
    cone.SetShape(Mathf::Lerp(cone.Length(), length, share),
                  Mathf::Lerp(cone.Angle(), 2 * viewCone->HorizontalAngle(), share));
    const Color& color = !isAiming                     ? _aimConeNormalColor
                         : target->aim->sync.isBackAim ? _aimConeBackFireColor
                                                       : _aimConeFireColor;
    cone.SetColor(Color::Lerp(cone.GetColor(), color, share));
}

} // namespace Game::UI::GameScreenComponents
