/*
 * Shows on the ground where a dragged ability button aims. A routine on the local character
 * compares, frame by frame, which ability belongs to which button, and replaces a pointer when
 * that pairing changes. Each pointer listens to its button: the drag's power becomes its scale and
 * the drag's direction, seen from the camera, its rotation. Release or the end of the drag hides
 * it. While it is visible it is turned again every frame, because the camera or its parent may
 * have turned since the last drag.
 */
#include "ui/battle/buttons/DraggableActivationPointer.h"

#include "abilities/concrete/HeavyLifterAbility.h"
#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/visual/GameCamera.h"
#include "engine/graphics/SceneView.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/battle/buttons/AbilityButton.h"
#include "ui/battle/buttons/ActionButtonsComponent.h"
#include "ui/battle/buttons/DraggableActivationPointerStandaloneInputController.h"

#include <algorithm>

namespace Game {

using Engine::Vector2;
using Engine::Vector3;

REFLECT(DraggableActivationPointer, Engine::Component, FIELD(_standaloneInputControllerTemplate, Engine::MayBeMissing),
        FIELD(_pointerRoot), FIELD(_pointerLength), FIELD(_scaleAffectX), FIELD(_scaleAffectY), FIELD(_scaleAffectZ),
        FIELD(_flat))
REFLECT(HeavyLifterDraggableActivationPointer, DraggableActivationPointer)

namespace {

// Along the ground.
Vector3 CameraForward() {
    // Without a camera, world z counts as ahead. Otherwise the height is dropped and the rest
    // stretched to length one, so a camera that looks down at a slant doesn't shorten the
    // direction.
    const GameCamera* camera = GameCamera::Current();
    const Vector3 forward = camera ? camera->Camera()->GetTransform().Forward() : Vector3(0, 0, 1);
    return Vector3(forward.x, 0, forward.z).Normalized();
}

} // namespace

Vector3 DraggableButtonUtils::ConvertButtonToWorldDirection(Vector2 direction) {
    // Right is ahead turned by a quarter: ahead (0, 0, 1) gives right (1, 0, 0), so a drag of (1,
    // 0) points along world x.
    const Vector3 ahead = CameraForward(), right(ahead.z, 0, -ahead.x);
    // A drag without a direction means straight ahead, and can't be normalized anyway. The length
    // of the drag is lost here; its strength travels separately as power.
    return direction == Vector2() ? ahead : (ahead * direction.y + right * direction.x).Normalized();
}

Vector2 DraggableButtonUtils::ConvertWorldToButtonDirection(const Vector3& direction) {
    const Vector3 ahead = CameraForward(), right(ahead.z, 0, -ahead.x);
    // Both axes lie flat, so the height of the direction doesn't count, while its length on the
    // ground is kept: with ahead at (0, 0, 1), (3, 5, 4) becomes (3, 4).
    return {Vector3::Dot(direction, right), Vector3::Dot(direction, ahead)};
}

void DraggableActivationPointer::Awake() {
    _pointerRoot->SetObjectActive(false);
}

void DraggableActivationPointer::Initialize(Character& owner, UI::ActionButton& button, AbstractAbility& ability) {
    // Button and ability must be set before the first drag arrives, since ProcessButtonDrag uses
    // the ability without a check.
    _associatedButton = &button;
    _associatedAbility = &ability;
    button.onDragUpdate.Add(this, &DraggableActivationPointer::ProcessButtonDrag);
    button.onRelease.Add(this, &DraggableActivationPointer::Hide);
    button.onDragEnd.Add(this, &DraggableActivationPointer::Hide);
    // The template is optional, and its controller is needed only where a StandaloneInputManager
    // exists. It feeds drags into the same button, so the pointer needn't know who is dragging.
    if (_standaloneInputControllerTemplate && StandaloneInputManager::HasInstance())
        Engine::Instantiate(*_standaloneInputControllerTemplate, &GetTransform())
            .Initialize(owner, button, ability, *this);
}

void DraggableActivationPointer::OnDestroy() {
    // Empty if Initialize was never called or the button has gone first; then there is nothing to
    // unsubscribe from.
    if (!_associatedButton)
        return;
    _associatedButton->onDragUpdate.Remove(this, &DraggableActivationPointer::ProcessButtonDrag);
    _associatedButton->onRelease.Remove(this, &DraggableActivationPointer::Hide);
    _associatedButton->onDragEnd.Remove(this, &DraggableActivationPointer::Hide);
}

void DraggableActivationPointer::Hide() {
    _pointerRoot->SetObjectActive(false);
}

void DraggableActivationPointer::ProcessButtonDrag(const DragData& drag) {
    _pointerRoot->SetObjectActive(drag.isActive);
    // The lower bound keeps the scale from falling to zero. An ability that ignores the strength
    // of the drag has its pointer at full size throughout.
    const float power = _associatedAbility->PowerDependsOnDragStrength() ? std::clamp(drag.power, 0.01f, 1.0f) : 1;
    Vector3 scale = _pointerRoot->LocalScale();
    constexpr float flat = 0.01f;
    // Axes that aren't affected keep their present scale. With power 0.5, only z affected, _flat
    // set and a scale of (1, 1, 1), the result is (1, 0.01, 0.5).
    scale = {_scaleAffectX ? power : scale.x,
             _flat           ? flat
             : _scaleAffectY ? power
                             : scale.y,
             _scaleAffectZ ? power : scale.z};
    _pointerRoot->SetLocalScale(scale);
    // Has to follow the new scale, from which it derives the texture's tiling.
    ScaleTexture();
    _direction = drag.direction;
    Turn();
}

// It is as dense on a long one as on a short one.
void DraggableActivationPointer::ScaleTexture() const {
    constexpr float perMetre = 0.25f;
    auto* renderer = GetSceneObject().GetComponentInChildren<Engine::Renderer>(true);
    if (!renderer)
        return;
    // A length of 8 gives 8 * 0.25 = 2 repeats, a length of 4 gives one.
    const float repeated = renderer->GetTransform().LossyScale().z * perMetre;
    renderer->OverrideColor("_MainTex_ST", {repeated, repeated, 0, 0});
}

void DraggableActivationPointer::Turn() {
    // Sets the rotation in the world and not relative to the parent, so a turn of the character
    // doesn't add to the aim.
    _pointerRoot->SetRotation(
        Engine::Quaternion::LookRotation(DraggableButtonUtils::ConvertButtonToWorldDirection(_direction)));
}

// A dash turns the character while the finger that aims rests.
void DraggableActivationPointer::LateUpdate() {
    if (_pointerRoot->IsActiveSelf())
        Turn();
}

void HeavyLifterDraggableActivationPointer::Initialize(Character& owner, UI::ActionButton& button,
                                                       AbstractAbility& ability) {
    DraggableActivationPointer::Initialize(owner, button, ability);
    _owner = &owner;
    // With another kind of ability this stays empty: the error is logged, the pointer still
    // follows the drag, and LateUpdate leaves its position alone.
    _heavyLifterAbility = dynamic_cast<HeavyLifterAbility*>(&ability);
    if (!_heavyLifterAbility)
        Engine::Log::Error("{0} was designed to be used with {1}! Current ability is {2}",
                           "HeavyLifterDraggableActivationPointer", "HeavyLifterAbility", ability);
}

void HeavyLifterDraggableActivationPointer::LateUpdate() {
    DraggableActivationPointer::LateUpdate();
    if (!_heavyLifterAbility || !_owner)
        return;
    const Vector3 held = _heavyLifterAbility->GrabbedObjectPosition();
    // Beneath the held object, but at the character's height: an object at (3, 2, 5) and an owner
    // at height 0 give (3, 0, 5).
    GetTransform().SetPosition({held.x, _owner->WorldPosition().y, held.z});
}

namespace CharacterLogic {

REFLECT(AbilityDirectionDisplayLogic, AbstractLogic, FIELD(_pointersRoot),
        FIELD(_defaultDraggableActivationPointerTemplate))

void AbilityDirectionDisplayLogic::Start() {
    // The routine runs on the battle manager, not on this component, and may therefore outlast it.
    // That is why it is static and takes a Ref.
    if (BattleManager* battle = BattleManager::Instance(); battle && !Vexnet::NetworkEnviroment::IsServer())
        battle->StartRoutine(FollowAbilities(this));
}

Engine::Routine AbilityDirectionDisplayLogic::FollowAbilities(Engine::Ref<AbilityDirectionDisplayLogic> self) {
    const Engine::Ref<Character> owner = self->GetComponent<Character>();
    // Checked anew after each wait, as component or character may vanish between frames. Once a
    // condition fails the routine ends for good; a missing screen only costs that frame.
    while (self && owner && owner->battleLogic && owner->battleLogic->isLocal) {
        if (const UI::GameScreen* screen = UI::GameScreen::Instance(); screen && screen->ActionButtons())
            self->UpdatePointers(*owner, *screen->ActionButtons());
        co_await Engine::NextFrame();
    }
}

void AbilityDirectionDisplayLogic::UpdatePointers(Character& owner,
                                                  const UI::GameScreenComponents::ActionButtonsComponent& buttons) {
    AbstractAbility* first = owner.firstAbility ? owner.firstAbility->Ability() : nullptr;
    AbstractAbility* second = owner.secondAbility ? owner.secondAbility->Ability() : nullptr;
    UpdatePointer(_dash, owner, buttons.DashButton(), owner.dash ? owner.dash->Ability() : nullptr);
    // A lone ability sits on the single button. When a second one is found, the first moves to
    // another button, and the changed pairing gives it a new pointer.
    UpdatePointer(_first, owner, second ? buttons.FirstAbilityButton() : buttons.SingleAbilityButton(), first);
    UpdatePointer(_second, owner, buttons.SecondAbilityButton(), second);
}

void AbilityDirectionDisplayLogic::UpdatePointer(Aimed& aimed, Character& owner, UI::ActionButton& button,
                                                 AbstractAbility* ability) const {
    // Runs every frame, so an unchanged pairing must leave at once; otherwise the pointer would be
    // rebuilt in the middle of a drag.
    if (aimed.button == &button && aimed.ability.Get() == ability)
        return;
    if (aimed.pointer)
        Engine::Destroy(&aimed.pointer->GetSceneObject());
    // Also noted when no pointer follows, so that an ability that can't be aimed isn't examined
    // again each frame.
    aimed = {&button, ability, nullptr};
    if (!ability || !ability->CanPotentiallyHaveDraggableActivation())
        return;
    const Engine::SceneObject* own = ability->CustomDraggableActivationPointerTemplate();
    aimed.pointer =
        Engine::Instantiate(own ? *own : _defaultDraggableActivationPointerTemplate->GetSceneObject(), _pointersRoot)
            .GetComponent<DraggableActivationPointer>();
    aimed.pointer->Initialize(owner, button, *ability);
}

} // namespace CharacterLogic
} // namespace Game
