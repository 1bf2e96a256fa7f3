/*
 * Turns a character's state into animator parameters. In each AnimatorMoveEvent FindTarget works
 * out the wanted speed, strafe and turn from input, weapon, abilities and buffs, and the speed and
 * strafe parameters ease towards it; these parameters are themselves the memory of the current
 * speed. The turn goes into the sync data of the movement. UpdateAnimator then derives layer
 * weights and the absolute speed from the parameters. Beside this, small setters change a
 * parameter when a state is entered or left, and animation events can set one by name.
 */
#include "characters/AnimatorLogic.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/reflect/Needed.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/settings/AbstractWeaponSettings.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Engine::Animator;
using Engine::AnimatorStateInfo;

REFLECT(AnimatedStandupSettings, Engine::NoBase, FIELD(hipsRotationMax), FIELD(animatorStateValue),
        FIELD(moveRagdollToAnimationTime), FIELD(standupAnimationTime))
REFLECT(OnStateEnterBoolSetter, Engine::StateMachineBehaviour, FIELD(_boolName), FIELD(_value))
REFLECT(OnStateEnterFloatSetter, Engine::StateMachineBehaviour, FIELD(_floatName), FIELD(_value))
REFLECT(OnStateEnterIntegerSetter, Engine::StateMachineBehaviour, FIELD(_name), FIELD(_value))
REFLECT(OnStateExitBoolSetter, Engine::StateMachineBehaviour, FIELD(_boolName), FIELD(_value))
REFLECT(OnStateExitFloatSetter, Engine::StateMachineBehaviour, FIELD(_floatName), FIELD(_value))
REFLECT(OnStateExitIntegerSetter, Engine::StateMachineBehaviour, FIELD(_name), FIELD(_value))
REFLECT(SubStateMachineBoolSetter, Engine::StateMachineBehaviour, FIELD(_boolName), FIELD(_value),
        FIELD(_evaluateOnClient))

namespace {

// He neither lowers a shield nor goes on changing his weapon. Only a posture is left by its own way, which takes the
// points of his body along.
void ForgetLastLife(Animator& animator) {
    for (int layer = 0; layer < animator.LayerCount(); ++layer) {
        const auto& states = animator.GetController()->layers[static_cast<std::size_t>(layer)].states;
        const AnimatorStateInfo now = animator.GetCurrentState(layer);
        const auto state = std::ranges::find_if(states, [&](const auto& each) { return now.IsName(each.name); });
        // A layer in its first state has nothing to forget, and a state whose clip has poses is
        // left to its own transition. Any other state jumps to the first one. A layer without
        // states drops out here too, because begin() then equals the end() that the search
        // returned.
        if (state != states.begin() && (!state->clip || state->clip->poses.empty()))
            animator.Play(states.front().name, layer);
    }
}

} // namespace

// The angle is smallest when the forward axis of the hips points straight down and largest when it
// points straight up. The first entry whose maximum reaches the angle wins, so the list has to be
// sorted by rising maximum: with 90 and 180, an angle of 60 takes the first and 120 the second. If
// none reaches it, the first entry serves, so the list must not be empty.
const AnimatedStandupSettings&
AnimatedStandupSettings::PickSettings(const std::vector<AnimatedStandupSettings>& settings,
                                      const Engine::Transform& hips) {
    const float angle = Engine::Vector3::Angle(-Engine::Vector3::Up(), hips.Forward());
    const auto fitting = std::find_if(settings.begin(), settings.end(),
                                      [&](const auto& entry) { return entry.hipsRotationMax >= angle; });
    return fitting == settings.end() ? settings.front() : *fitting;
}

// Gives the character if its state is decided here, otherwise null. The flag means that the search
// was done, not that it succeeded, so an animator without a character is not searched again. The
// first result is kept, so one setter must not serve several animators. Whether it has client
// behaviour is asked anew each time.
Character* AnimatorSetter::Decider(Animator& animator) {
    if (!_isFound) {
        _character = animator.GetComponent<Character>();
        _isFound = true;
    }
    return _character && !_character->IsClientBehaviour() ? _character : nullptr;
}

// On client behaviour the parameter is left alone, as in the setters below; otherwise two sources
// would write the same parameter.
void OnStateEnterBoolSetter::OnStateEnter(Animator& animator, const AnimatorStateInfo&, int) {
    if (Decider(animator))
        animator.SetBool(_boolName, _value);
}

void OnStateEnterFloatSetter::OnStateEnter(Animator& animator, const AnimatorStateInfo&, int) {
    if (Decider(animator))
        animator.SetFloat(_floatName, _value);
}

void OnStateEnterIntegerSetter::OnStateEnter(Animator& animator, const AnimatorStateInfo&, int) {
    if (Decider(animator))
        animator.SetInteger(_name, _value);
}

void OnStateExitBoolSetter::OnStateExit(Animator& animator, const AnimatorStateInfo&, int) {
    if (Decider(animator))
        animator.SetBool(_boolName, _value);
}

void OnStateExitFloatSetter::OnStateExit(Animator& animator, const AnimatorStateInfo&, int) {
    if (Decider(animator))
        animator.SetFloat(_floatName, _value);
}

void OnStateExitIntegerSetter::OnStateExit(Animator& animator, const AnimatorStateInfo&, int) {
    if (Decider(animator))
        animator.SetInteger(_name, _value);
}

// Counts so that overlapping states don't switch the parameter off too early. With a value of true
// and changes of 1 and -1: entering one state gives 1 and true, entering the next before the first
// is left gives 2, leaving the first gives 1 and still true, leaving the second gives 0 and false.
// With a value of false the results are reversed.
void SubStateMachineBoolSetter::Count(Animator& animator, int change) {
    if (!_evaluateOnClient && !Decider(animator))
        return;
    _counter += change;
    animator.SetBool(_boolName, (_counter > 0) == _value);
}

namespace CharacterLogic {

// The parameters' names are given where a character's animator has others.
REFLECT(AnimatorLogic, AbstractLogic, FIELD(_bodyType), FIELD(_aimLayerIndex), FIELD(_weaponlessLayerIndex),
        FIELD(_additiveLayerIndex), FIELD(_speedChangeSpeed, Engine::Needed), FIELD(_strafeChangeSpeed),
        FIELD(_speedLimit), FIELD(_strafeLimit), FIELD(allwaysIdle), FIELD(turnSpeedParam), FIELD(absSpeedParam),
        FIELD(turnParam), FIELD(strafeParam), FIELD(speedParam), FIELD(altitudeParam), FIELD(rollParam),
        FIELD(controllableTypeParam), FIELD(isMountedParam), FIELD(mountParam), FIELD(unmountParam),
        FIELD(rolloutParam), FIELD(takeWeaponParam), FIELD(untakeWeaponParam), FIELD(isWeaponTaken),
        FIELD(takeWeaponPreparationParam), FIELD(currentWeaponTypeParam), FIELD(aimingParam), FIELD(verticalAimParam),
        FIELD(horizontalAimParam), FIELD(fireParam), FIELD(canUseWeaponParam), FIELD(canChangeWeaponParam),
        FIELD(isCrouchingParam), FIELD(reloadTriggerParam), FIELD(isReloadingParam), FIELD(reloadTimeLeft),
        FIELD(changeWeaponParam), FIELD(weaponChangeSpeedMultiplier), FIELD(isChangingWeaponParam),
        FIELD(isFallingParam), FIELD(movementSpeedParam), FIELD(isShockedParam), FIELD(inRangeAttackPoseParam),
        FIELD(enteredAttackRange), FIELD(Ressurect), FIELD(tauntTypeParam), FIELD(audioLogicMode),
        FIELD(isTauntingParam), FIELD(shieldState), FIELD(shieldAnimationSpeedMultiplier), FIELD(standUp),
        FIELD(standUpTrigger), FIELD(isGrounded), FIELD(holdDynamicObject), FIELD(throwDynamicObjectTrigger),
        FIELD(grabDynamicObjectTrigger))

void AnimatorLogic::OnStart(int&) {
    Animator& animator = *_c->Animator();
    // The animation must not move a body whose place comes from elsewhere, or one that only idles.
    if (_c->IsClientBehaviour() || allwaysIdle)
        animator.applyRootMotion = false;
    if (_c->IsClientBehaviour())
        animator.updateMode = Engine::AnimatorUpdateMode::Normal;
    // The spelling is that of the animator's parameter, so it can't be changed here alone.
    if (allwaysIdle)
        animator.SetBool("AllwaysIdle", true);
}

// The parameter is read only for a boss, so other animators need not have it.
bool AnimatorLogic::InRangeAttackPose() const {
    return _bodyType == BodyType::Boss && _c->Animator()->GetBool(inRangeAttackPoseParam.Id());
}

// Starts from input times basic speed, then applies the weapon, the limits, the abilities and the
// buffs, in this order. The current speed serves only to choose between the multipliers for
// running forwards and backwards.
AnimatorLogic::Locomotion AnimatorLogic::FindTarget(float speedNow) {
    const PhysicsBasedCharacterController* body = _c->PBController();
    // On a lift he walks on while it rises.
    const bool isThrown = body && !body->IsGrounded() && body->Velocity().y > body->GroundedVelocityThreshold();
    // Only a rise faster than the threshold counts as thrown; while falling he still follows his
    // input.
    if (!BattleManager::Instance()->IsGameStarted || isThrown ||
        (_c->buffLogic && _c->buffLogic->HasRestriciton(BuffData::Restrictions::Move)))
        return {};

    const ModificatorsLogic& modificators = *_c->modificators;
    const bool isCrouching = _c->movement->sync.isCrouching;
    const bool isAiming = _c->aim->IsAiminig();
    const PlayerInput& input = _c->input->input;
    // The extra speed multiplier works only on standing forward movement, neither on crouching nor
    // on strafing.
    float forward =
        input.speed * (isCrouching ? modificators.basicCrouchSpeed : modificators.basicSpeed * modificators.speedMul);
    float strafe = input.strafe * (isCrouching ? modificators.basicCrouchStrafe : modificators.basicStrafe);
    float turn = modificators.basicTurnSpeed;

    const AbstractWeapon* held = _c->weapon->sync.currentMainWeapon;
    const AbstractWeaponSettings* main = _c->weapon->CurrentMainWeaponSettings();
    const AbstractWeaponSettings* selected = _c->weapon->SelectedWeaponSettings();
    // Without a held weapon and its settings the basic values stand.
    if (held && main) {
        const bool isForward = speedNow >= 0;
        const float mainRun = isForward ? (isAiming ? main->AimedRunSpeedMult() : main->RunSpeedMult())
                                        : (isAiming ? main->AimedRunBackSpeedMult() : main->RunBackSpeedMult());
        const float mainStrafe = isAiming ? main->AimedStrafeSpeedMult() : main->StrafeSpeedMult();
        if (held == _c->weapon->PrimaryWeapon()) {
            forward *= mainRun;
            strafe *= mainStrafe;
            if (selected)
                turn *= isAiming ? selected->AimTurnSpeedMult() : selected->TurnSpeedMult();
        } else if (selected) {
            const float mainTurn = isAiming ? main->AimTurnSpeedMult() : main->TurnSpeedMult();
            // With another weapon than the primary one in his hands, the multipliers of both
            // weapons share the effect through their geometric mean: 0.64 and 1 give 0.8, while
            // two equal ones stay as they are. The product must not be negative. Aiming changes
            // only the part of the held weapon.
            forward *= std::sqrt(selected->RunSpeedMult() * mainRun);
            strafe *= std::sqrt(selected->StrafeSpeedMult() * mainStrafe);
            turn *= std::sqrt(selected->TurnSpeedMult() * mainTurn);
        }
    }
    // Zombies may go beyond the limits; what exceeds full speed makes their animation faster
    // further down.
    if (_c->Team() != TeamId::ZOMBIE) {
        forward = std::clamp(forward, -_speedLimit, _speedLimit);
        strafe = std::clamp(strafe, -_strafeLimit, _strafeLimit);
    }

    // Comes after all multipliers, and zero stays zero in the scaling below. Either slot can stop
    // him, but only with the ability that is in use, so an active original under an override
    // doesn't count.
    for (const AbilityLogic* slot : {_c->firstAbility, _c->secondAbility}) {
        const AbstractAbility* ability = slot ? slot->Ability() : nullptr;
        if (!ability || !ability->IsActive())
            continue;
        if (!ability->CanMoveWhileActive())
            forward = strafe = 0;
        if (!ability->CanTurnWhileActive())
            turn = 0;
    }

    // Beyond full speed the animation itself runs faster.
    const float length = std::hypot(forward, strafe);
    // Buffs work on the length of the movement, so its direction stays the same.
    const float buffed = _c->buffLogic ? _c->buffLogic->GetBuffedValue(length, 1, BuffData::Type::Movement) : length;
    // Forward 1.2 and strafe 0.9 have the length 1.5. Without buffs the scale is 1 / 1.5, which
    // leaves 0.8 and 0.6, and the animation runs at 1.5. If a buff slows the 1.5 down to 0.75, the
    // scale is 0.5, which leaves 0.6 and 0.45 at normal pace. Close to zero the scale is 1, to
    // avoid dividing by nothing.
    const float scale = length <= 0.0001f ? 1 : buffed > 1 ? 1 / length : buffed / length;
    _c->Animator()->SetFloat(movementSpeedParam.Id(), length > 0.0001f ? std::max(1.0f, buffed) : 1);
    return {std::clamp(forward * scale, -1.0f, 1.0f), std::clamp(strafe * scale, -1.0f, 1.0f), turn};
}

// Only the injured go on by themselves, unless somebody heals them.
bool AnimatorLogic::IsHeldInPlace() const {
    const Controllable* seat = _c->CurrentControllable();
    const auto* injury = dynamic_cast<const InjuredCharacterControllable*>(seat);
    return seat && (!injury || injury->IsHealing());
}

void AnimatorLogic::AnimatorMoveEvent(float dt) {
    Animator& animator = *_c->Animator();
    if (IsHeldInPlace()) {
        // He stops at once instead of easing out, and the pace goes back to 1 so that an earlier
        // buff doesn't speed up the animation in the seat.
        animator.SetFloat(movementSpeedParam.Id(), 1);
        for (const auto* still : {&strafeParam, &speedParam, &absSpeedParam})
            animator.SetFloat(still->Id(), 0);
        return;
    }
    const float speed = animator.GetFloat(speedParam.Id());
    const float strafe = animator.GetFloat(strafeParam.Id());
    const Locomotion target = FindTarget(speed);
    // The step is limited by time: with a change of 4 per second and a dt of 0.02 it is at most
    // 0.08, so going from 0 to 1 takes 13 calls.
    animator.SetFloat(speedParam.Id(), Engine::Mathf::MoveTowards(speed, target.speed, _speedChangeSpeed * dt));
    animator.SetFloat(strafeParam.Id(), Engine::Mathf::MoveTowards(strafe, target.strafe, _strafeChangeSpeed * dt));

    MovementLogic::SyncData& movement = _c->movement->sync;
    // Looks at the target and not at the eased value, so it switches as soon as the input does.
    // Pure strafing counts as standing, and then the animator gets the real turn speed instead of
    // 1.
    movement.isUniformTurnSpeed = target.speed != 0;
    movement.turnSpeed = target.turn;
    animator.SetFloat(turnSpeedParam.Id(), movement.isUniformTurnSpeed ? 1 : target.turn);
}

// The indices come from each character's data, and a layer that its animator doesn't have is
// skipped.
void AnimatorLogic::SetLayerWeight(int layer, float weight) {
    if (layer < _c->Animator()->LayerCount())
        _c->Animator()->SetLayerWeight(layer, weight);
}

void AnimatorLogic::UpdateAnimator() {
    Animator& animator = *_c->Animator();
    if (Vexnet::NetworkEnviroment::IsHost())
        animator.SetBool(isCrouchingParam.Id(), _c->movement->sync.isCrouching);
    // One signed parameter drives two layers: 0.7 gives the aim layer 0.7 and the weaponless one
    // 0, while -0.3 gives them 0 and 0.3. They are never blended in together.
    const float aiming = animator.GetFloat(aimingParam.Id());
    SetLayerWeight(_weaponlessLayerIndex, std::max(0.0f, -aiming));
    SetLayerWeight(_aimLayerIndex, std::max(0.0f, aiming));
    SetLayerWeight(_additiveLayerIndex, _c->fallLogic && _c->fallLogic->IsFell() ? 0.0f : 1.0f);
    // The larger of both amounts, without direction: a speed of -0.6 with a strafe of 0.2 gives
    // 0.6.
    animator.SetFloat(absSpeedParam.Id(), std::max(std::abs(animator.GetFloat(speedParam.Id())),
                                                   std::abs(animator.GetFloat(strafeParam.Id()))));
}

void AnimatorLogic::ClientUpdate() {
    if (_c->IsClientBehaviour())
        UpdateAnimator();
}

// The states are put back on each machine, but components and parameters only on the host.
void AnimatorLogic::OnRevive() {
    ForgetLastLife(*_c->Animator());
    if (!Vexnet::NetworkEnviroment::IsHost())
        return;
    if (_c->PBController())
        _c->PBController()->SetEnabled(true);
    _c->BattleEntity()->SetEnabled(true);
    SetActive(true);
    SetAnimatorToStartPos();
}

void AnimatorLogic::SetAnimatorToStartPos() {
    Animator& animator = *_c->Animator();
    animator.SetBool(isMountedParam.Id(), false);
    animator.SetBool(takeWeaponPreparationParam.Id(), false);
    // AnimatorMoveEvent eases from the values it finds here, so without this he would begin the
    // new life with the speed of the last one.
    for (const Utils::AnimatorParameter* param : {&speedParam, &strafeParam, &turnParam})
        animator.SetFloat(param->Id(), 0);
}

// The name has to match the one in the clips; events with other names are ignored.
void AnimatorLogic::OnAnimationEvent(const Engine::AnimationEvent& event) {
    if (event.functionName == "ParameterChangeRequestAnimatorEvent")
        ParameterChangeRequestAnimatorEvent(event);
}

// The event names the parameter, and the parameter's own type decides which value of the event is
// used. For a bool, any integer but 0 means true. An unknown name or another type is logged and
// changes nothing.
void AnimatorLogic::ParameterChangeRequestAnimatorEvent(const Engine::AnimationEvent& event) {
    const std::string& parameter = event.stringParameter;
    if (parameter.empty()) {
        Engine::Log::Error("Failed to set animation parameter from event: parameter name is empty");
        return;
    }
    Animator& animator = *_c->Animator();
    const auto& parameters = animator.Parameters();
    const auto found =
        std::find_if(parameters.begin(), parameters.end(), [&](const auto& known) { return known.name == parameter; });
    if (found == parameters.end())
        Engine::Log::Error("Failed to set animation parameter \"{0}\" from event: parameter not found", parameter);
    else if (found->type == Engine::AnimatorParameterType::Float)
        animator.SetFloat(parameter, event.floatParameter);
    else if (found->type == Engine::AnimatorParameterType::Int)
        animator.SetInteger(parameter, event.intParameter);
    else if (found->type == Engine::AnimatorParameterType::Bool)
        animator.SetBool(parameter, event.intParameter != 0);
    else
        Engine::Log::Error("Failed to set animation parameter \"{0}\" from event: parameter type must be int, float or "
                           "bool, current parameter type is {1}",
                           parameter, Engine::EnumName(found->type));
}

// Joins names and values in a fixed order: with "=" and ", " as dividers the text has the form
// a=1, b=True. A parameter has to go through the helper of its own type, because each helper reads
// the animator with a different getter.
std::string AnimatorLogic::GetAnimatorParametersStateString(std::string_view parameterToValueDivider,
                                                            std::string_view parametersDivider) const {
    const Animator& animator = *_c->Animator();
    std::string text;
    const auto add = [&](const Utils::AnimatorParameter& param, const std::string& value) {
        // Keeps a divider from standing before the first entry.
        if (!text.empty())
            text += parametersDivider;
        text.append(param.Name()).append(parameterToValueDivider).append(value);
    };
    const auto addFloat = [&](const auto& param) {
        add(param, Engine::Format("{0}", animator.GetFloat(param.Id())));
    };
    const auto addInt = [&](const auto& param) {
        add(param, Engine::Format("{0}", animator.GetInteger(param.Id())));
    };
    const auto addBool = [&](const auto& param) {
        add(param, animator.GetBool(param.Id()) ? "True" : "False");
    };
    for (const auto* param : {&aimingParam, &verticalAimParam, &horizontalAimParam})
        addFloat(*param);
    addInt(currentWeaponTypeParam);
    addInt(controllableTypeParam);
    for (const auto* param :
         {&turnParam, &turnSpeedParam, &movementSpeedParam, &speedParam, &strafeParam, &absSpeedParam, &altitudeParam})
        addFloat(*param);
    addBool(isReloadingParam);
    addFloat(reloadTimeLeft);
    for (const auto* param :
         {&rollParam, &isMountedParam, &canUseWeaponParam, &canChangeWeaponParam, &isFallingParam,
          &takeWeaponPreparationParam, &isWeaponTaken, &isCrouchingParam, &isChangingWeaponParam, &isShockedParam})
        addBool(*param);
    addInt(tauntTypeParam);
    addBool(isTauntingParam);
    addInt(shieldState);
    addFloat(shieldAnimationSpeedMultiplier);
    return text;
}

} // namespace CharacterLogic
} // namespace Game
