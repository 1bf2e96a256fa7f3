/*
 * Shows the target's health and weapons by reading the character in each late update. HealthBar
 * filters out frames in which nothing changed and leaves the drawing to its two kinds, one of
 * which has a second bar that trails behind after a loss. WeaponHUD keeps its panel hidden and
 * only feeds the health bar, while ShownWeaponHUD shows the panel for a living target and fills in
 * weapon signs and ammunition. Both raise events through which others can follow the target.
 */
#include "ui/battle/WeaponHUD.h"

#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/look/UIConfig.h"
#include "content/look/UIConfigSets.h"
#include "content/weapons/WeaponData.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/FillBars.h"
#include "weapons/AbstractWeapon.h"

#include <utility>

namespace Game::UI {

REFLECT(HealthBar, Engine::Component)
REFLECT(DefaultHealthBar, HealthBar, FIELD(_healthImage))
REFLECT(WideHealthBar, HealthBar, FIELD(_healthFillBar), FIELD(_secondaryHealthFillBar), FIELD(_healthbarUpdateSpeed),
        FIELD(_healthbarUpdateDelay), FIELD(_normalHPColor), FIELD(_lowHPColor), FIELD(_lowHpThresholdPercent))

void HealthBar::UpdateHealthBar(const Character* target) {
    if (!target)
        return;
    const int health = target->Health()->GetValue(), max = target->Health()->GetMaxValue();
    const bool isOther = std::exchange(_prevTarget, target) != target;
    // The exchange stands first because || skips what follows a true operand; further back, the
    // new health might not be recorded and the next frame would report a change again.
    if (std::exchange(_prevHealth, health) != health || _prevMaxHealth != max || isOther)
        OnHealthChanged(*target, isOther);
    _prevMaxHealth = max;
}

void DefaultHealthBar::OnHealthChanged(const Character& target, bool) {
    const Health& health = *target.Health();
    // The picture covers what is lost: 30 health of 120 fills 1 - 0.25 = 0.75 of it.
    _healthImage->SetFillAmount(1 - static_cast<float>(health.GetValue()) / static_cast<float>(health.GetMaxValue()));
}

void WideHealthBar::OnHealthChanged(const Character& target, bool isOther) {
    const auto health = static_cast<float>(target.Health()->GetValue());
    const auto max = static_cast<float>(target.Health()->GetMaxValue());
    _healthFillBar->SetMaxValue(max);
    _secondaryHealthFillBar->SetMaxValue(max);
    // The threshold is compared with a fraction, not a percentage: 25 of 100 is 0.25. Health
    // exactly at the threshold keeps the normal colour.
    _healthFillBar->SetColor(health / max < _lowHpThresholdPercent ? _lowHPColor : _normalHPColor);
    _healthFillBar->Fill(health);
    // After healing or a change of target the second bar jumps along at once; only a loss on the
    // same target lets it trail.
    if (isOther || _secondaryHealthFillBar->Value() < health) {
        _secondaryHealthFillBar->Fill(health);
    } else if (_secondaryHealthFillBar->Value() > health) {
        // A further hit during the wait prolongs it, as the running routine reads this field. Once
        // the bar is draining, a hit only moves the point where it ends.
        _tillHealthBarUpdateTime = _healthbarUpdateDelay;
        if (!_drain)
            _drain = StartRoutine(UpdateSecondaryBar());
    }
}

Engine::Routine WideHealthBar::UpdateSecondaryBar() {
    // The speed is a percentage of one segment per second: a segment of 200 at 150 gives 300
    // health a second.
    const float speed = _healthFillBar->OneSegmentationValue() * _healthbarUpdateSpeed / 100;
    for (; _tillHealthBarUpdateTime > 0; _tillHealthBarUpdateTime -= Engine::Time::DeltaTime())
        co_await Engine::NextFrame();
    while (_healthFillBar->Value() < _secondaryHealthFillBar->Value()) {
        _secondaryHealthFillBar->Fill(_secondaryHealthFillBar->Value() - speed * Engine::Time::DeltaTime());
        co_await Engine::NextFrame();
    }
    // The last step may overshoot, and healing may have ended the loop early, so the bar is set to
    // the exact value.
    _secondaryHealthFillBar->Fill(_healthFillBar->Value());
}

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

REFLECT(WeaponHUD, GameScreenComponent, FIELD(_canvasGroup), FIELD(_healthBar))
REFLECT(ShownWeaponHUD::WeaponHUDElement, Engine::NoBase, FIELD(root), FIELD(unselectAlpha), FIELD(imageWhite),
        FIELD(imageOutline))
REFLECT(ShownWeaponHUD, WeaponHUD, FIELD(_weapon), FIELD(_change), FIELD(_ammoLabel), FIELD(_capacityLabel),
        FIELD(_primaryWeapon), FIELD(_secondaryWeapon))

void ShownWeaponHUD::WeaponHUDElement::Show(const WeaponData* shown) {
    if (std::exchange(weapon, shown) == shown)
        return;
    const auto* images = shown ? UIConfig::Instance().GetWeaponHUDImages(shown->classType) : nullptr;
    root->SetActive(images && images->weaponSprite);
    // The root is inactive whenever there are no images, so this return also guards the pointer
    // used below.
    if (!root->IsActiveSelf())
        return;
    imageWhite->SetSprite(images->weaponSprite);
    imageOutline->SetSprite(images->weaponSprite);
}

void ShownWeaponHUD::WeaponHUDElement::Switch(bool selected) const {
    Engine::Color color = imageWhite->GetColor();
    color.a = selected ? 1 : unselectAlpha;
    imageWhite->SetColor(color);
    imageOutline->SetEnabled(selected);
}

void WeaponHUD::PlaceAt(float x) const {
    Engine::Transform& panel = _canvasGroup->GetTransform();
    panel.SetLocalPosition({x, panel.LocalPosition().y, panel.LocalPosition().z});
}

void WeaponHUD::OnScreenEnable(Character* target) {
    // The place is kept before the panel moves. OnScreenDisable has to put it back, or the next
    // enabling would remember 0 as the panel's own place.
    _prevLocalXPos = _canvasGroup->GetTransform().LocalPosition().x;
    if (BattleManager::Instance()->MissionType() == MissionType::ZombieMode)
        PlaceAt(0);
    onWeaponHudEnable.Raise(target);
}

void WeaponHUD::OnScreenDisable() {
    PlaceAt(_prevLocalXPos);
}

void WeaponHUD::LateUpdateComponent(Character* target, bool) {
    _canvasGroup->Hide(Fade::None);
    _healthBar->UpdateHealthBar(target);
}

void ShownWeaponHUD::LateUpdateComponent(Character* target, bool immediately) {
    const bool isAlive = target && !target->Health()->IsDead; // and may be shot at
    // The panel appears at once and fades only when it goes, unless the caller wants that at once
    // too.
    _canvasGroup->SetShown(isAlive, FadeUnless(immediately || isAlive));
    _healthBar->UpdateHealthBar(target);
    const Controllable* seat = target ? target->CurrentControllable() : nullptr;
    _weapon->SetActive(!seat || seat->CanUseWeapon() || seat->IsActionAvailable(Controllable::ActionName::Reload));
    constexpr double forLong = 0.6; // seconds: a throw is over before the next press, which waits for it
    // Notes the last moment at which switching was not barred. A bar of 0.4 seconds leaves the
    // sign alone, while one of 2 seconds hides it after 0.6.
    if (!target || !target->input->CollectActionRestrictions().weaponSwitch)
        _lastChangeable = Engine::Time::Now();
    _change->SetActive(target && target == BattleManager::Instance()->LocalCharacter() &&
                       target->weapon->InactiveWeapon() && Engine::Time::Now() - _lastChangeable < forLong);
    const AbstractWeapon* weapon = target ? target->weapon->ActiveWeapon() : nullptr;
    const auto show = [weapon](WeaponHUDElement& sign, const AbstractWeapon* carried) {
        sign.Show(carried ? carried->WeaponData : nullptr);
        // Without the first test, an empty slot would count as selected when no weapon is active,
        // since both pointers are null.
        sign.Switch(carried && carried == weapon);
    };
    show(_primaryWeapon, target ? target->weapon->PrimaryWeapon() : nullptr);
    show(_secondaryWeapon, target ? target->weapon->SecondaryWeapon() : nullptr);
    // A weapon without a clip, or none at all, switches both labels off.
    const bool hasClip = weapon && weapon->ClipCapacity() > 0;
    _ammoLabel->SetEnabled(hasClip);
    _capacityLabel->SetEnabled(hasClip);
    if (hasClip) {
        _ammoLabel->SetText(Engine::Format("{0}", weapon->syncData.ammoAmount));
        _capacityLabel->SetText(Engine::Format("/ {0}", weapon->ClipCapacity()));
    }
    // Raised last, when the panel is up to date, and also without a target, so handlers must
    // expect null.
    onWeaponHudLateUpdate.Raise(target);
}

} // namespace Game::UI::GameScreenComponents
