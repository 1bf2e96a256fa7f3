/*
 * Takes a character into things it can operate and out again; the host changes the state and
 * clients display it. Trigger contacts collect entrances, a request enters the nearest usable one,
 * and getting in or out starts here and ends when an animator state behaviour further down reports
 * back. _isEntering and _isLeaving pair each start with one finish, so a late or repeated report
 * can't finish the same movement twice. The host's choice travels in sync, which clients compare
 * with what they last showed. Death, injury and revival cut the sequence short and have to clear
 * what a pending animation could otherwise complete.
 */
#include "characters/controllable/ControllableLogic.h"

#include "battle/BattleHistory.h"
#include "battle/BattlePlayer.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/CharacterConstraint.h"
#include "characters/InputLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/input/PlayerActionInputType.h"
#include "characters/weapon/ReloadLogic.h"
#include "core/util/AngleUtils.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <map>
#include <utility>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(CharacterLogic::ControllableLogic, CharacterLogic::AbstractLogic, FIELD(_unableToEnterAfterExitTime))
REFLECT(SyncCharacterControllableComponent, Vexnet::AbstractSyncComponent)
REFLECT(MountFinishTrigger, Engine::StateMachineBehaviour)
REFLECT(UnmountFinishTrigger, Engine::StateMachineBehaviour, FIELD(_triggerOnEnter))
REFLECT(OnStateEnterTriggerSetter, Engine::StateMachineBehaviour, FIELD(_triggerName))

namespace CharacterLogic {

namespace {

// The script that the player follows, if it is he.
TutorialLogic* TutorialOf(const Character& character) {
    return character.battleLogic->isLocal ? TutorialLogic::Current() : nullptr;
}

} // namespace

// The flag is false for null and for a controllable with EmulateNoControllable, while
// Controllable() still returns the latter. IsHoldingOn() relies on that gap: the character is
// attached to something, yet may look for other entrances.
void ControllableLogic::SyncData::SetControllable(Game::Controllable* value) {
    _controllable = value;
    _hasControllable = value && !value->HasProperty(Game::Controllable::Property::EmulateNoControllable);
}

Data::ControllableType ControllableLogic::SyncData::Type() const {
    return HasControllable() ? _controllable->Type() : Data::ControllableType();
}

// Compares the plain reference, so going from nothing to a controllable that is only held on to
// counts as a change, though HasControllable() is false for both.
bool ControllableLogic::SyncData::IsDifferent(const SyncData& other) const {
    return canEnter != other.canEnter || isInside != other.isInside || Controllable() != other.Controllable();
}

// One body serves writing and reading, so the order of these calls is the format and both ends
// must agree on it. A controllable that is only held on to goes out as absent.
void ControllableLogic::SyncData::Fields(Vexnet::Wire& wire) {
    wire.Bool(canEnter);
    wire.Bool(isInside);
    bool isThere = HasControllable();
    wire.Bool(isThere);
    // When reading, isThere already holds the received bit here, while _controllable is still the
    // old one. Its id is therefore looked up only for writing.
    int id = isThere && wire.IsWriting() ? _controllable->NetworkIdentity()->objectId : 0;
    if (isThere)
        wire.ObjectId(id);
    // Goes through SetControllable() so that the reader derives the flag too; an absent one clears
    // the previous reference.
    if (wire.IsReading())
        SetControllable(isThere ? NetworkEnviroment::World().GetObject<Game::Controllable>(id) : nullptr);
}

void ControllableLogic::OnAwake(Character& character) {
    AbstractLogic::OnAwake(character);
    AddEvent(EventType::OnTriggerStay);
}

// Collects entrances while the character touches them; a request to enter chooses among them
// later.
void ControllableLogic::OnTriggerStayEvent(Engine::Collider& other) {
    const auto isActive = [](const AbilityLogic* slot) {
        return slot && slot->Ability() && slot->Ability()->syncData.isActive;
    };
    // Someone who already has a controllable collects nothing, but someone who only holds on still
    // does, because HasControllable() is false then.
    if (_c->IsClientBehaviour() || _c->animatorLogic->allwaysIdle || !other.IsTrigger() || sync.HasControllable() ||
        isActive(_c->firstAbility) || isActive(_c->secondAbility))
        return;
    // A touch at 1000 ms keeps the entrance until 1200 ms, so canEnter doesn't flicker when a
    // contact is missing for a step or two.
    const GameTime until = NetworkEnviroment::Now() + STAY_IN_ENTRANCE_TIMER;
    for (ControllableEntrance* entrance : other.GetSceneObject().GetComponents<ControllableEntrance>()) {
        // Comparing with exactly 0 works because ServerUpdate() clamps the countdown there.
        if (!entrance->IsEnabled() || _unableToEnterTimeLeft != 0 || !entrance->Controllable()->CanEnter(_c))
            continue;
        // Each entrance has one entry; a further touch only moves its deadline.
        const auto known = std::find_if(_availableEntrances.begin(), _availableEntrances.end(),
                                        [&](const Available& available) { return available.entrance == entrance; });
        if (known == _availableEntrances.end())
            _availableEntrances.push_back({entrance, until});
        else
            known->until = until;
    }
}

void ControllableLogic::ServerUpdate(bool) {
    const Controllable* controllable = sync.Controllable();
    // isInside limits the question to the time between the two movements. ExitFromControllable()
    // clears it, so a controllable that keeps wanting the exit doesn't start it again on the next
    // tick.
    if (controllable && sync.isInside && controllable->ShouldExit())
        ExitFromControllable(controllable->ShouldExitFast());
    _unableToEnterTimeLeft = std::max(0.0f, _unableToEnterTimeLeft - Engine::Time::FixedDeltaTime());
    // Drops entrances whose time has run out and those whose object is gone.
    std::erase_if(_availableEntrances, [now = NetworkEnviroment::Now()](const Available& available) {
        return available.until < now || !available.entrance;
    });
    // The same button lets go.
    sync.canEnter = !_availableEntrances.empty() || IsHoldingOn();
}

void ControllableLogic::EnterControllable(bool ignoreUnableToEnterTimeLeft) {
    std::multimap<float, ControllableEntrance*> nearest; // he means the one before which he stands
    // Copies the list first, since a successful entry clears _availableEntrances. The multimap
    // keeps both of two entrances at the same distance.
    for (const Available& available : _availableEntrances)
        if (available.entrance)
            nearest.emplace(Engine::Vector3::Distance(available.entrance->WorldPosition(), _c->WorldPosition()),
                            available.entrance.Get());
    // A refused entrance passes the turn to the next nearest, and the first success ends the
    // search.
    for (const auto& [distance, entrance] : nearest)
        if (TryToEnterInControllable(*entrance, ignoreUnableToEnterTimeLeft))
            return;
}

bool ControllableLogic::TryToEnterInControllable(ControllableEntrance& entrance, bool ignoreUnableToEnterTimeLeft) {
    // Checked again although OnTriggerStayEvent() did so: the touch may be 200 ms old, and callers
    // can also pass an entrance that was never in the list. The flag skips only the waiting time,
    // not CanEnter().
    if (!entrance.IsEnabled() || !entrance.Controllable()->CanEnter(_c) ||
        (!ignoreUnableToEnterTimeLeft && _unableToEnterTimeLeft != 0))
        return false;
    _c->reload->FinishReload();
    _unableToEnterTimeLeft = 0;
    EnterToControllable(entrance.Controllable(), entrance);
    if (BattleTracker* tracker = BattleManager::Instance()->Tracker())
        tracker->LogAction(*_c, PlayerActionInputType::Context);
    return true;
}

void ControllableLogic::EnterToControllable(Controllable* controllable, ControllableEntrance& entrance) {
    if (_c->IsClientBehaviour())
        return;
    if (!controllable) {
        Engine::Log::Error("Can't enter controllable because it is null");
        return;
    }
    // ExitFromControllable() works on what sync refers to, so this has to come before the new
    // controllable is stored there.
    if (IsHoldingOn())
        ExitFromControllable(true);
    sync.SetControllable(controllable);
    LastUsedControllable = controllable;
    // The exit just above may have set this. Were it kept, the end of that older movement would
    // run OnExitFinish() and drop the new controllable.
    _isLeaving = false;
    _isEntering = true;
    // isInside stays false until OnEnterFinish(), so OperatedControllable() gives null while he is
    // getting in.
    sync.isInside = sync.canEnter = false;
    _availableEntrances.clear();
    controllable->OnEnterStarted(*_c, entrance);
    const AnimatorLogic& params = *_c->animatorLogic;
    _c->Animator()->SetFloat(params.turnParam.Id(), 0);
    _c->Animator()->SetFloat(params.speedParam.Id(), 0);
    if (!controllable->HasProperty(Controllable::Property::IgnoreMountTrigger))
        _c->TriggerAnimator()->SetTrigger(params.mountParam.Name());
    // The number comes from the entrance, not the controllable, so entrances of one controllable
    // can lead to different animations. OnExitFinish() and OnRevive() put it back to 0.
    _c->Animator()->SetInteger(params.controllableTypeParam.Id(), entrance.Type().Value());
    // Off for the whole stay unless the controllable asks for it; OnExitFinish() turns it on
    // again.
    if (_c->PBController())
        _c->PBController()->SetEnabled(controllable->HasProperty(Controllable::Property::UseCharacterController));
    // The |= keeps a flag that is already set when another type is entered; OnExitFinish() clears
    // it.
    if (TutorialLogic* tutorial = TutorialOf(*_c))
        tutorial->IsInCar |= controllable->Type() == tutorial->CarDriverSeatType();
}

void ControllableLogic::OnEnterFinish() {
    _c->Animator()->ResetTrigger(_c->animatorLogic->mountParam.Id()); // from a second entry during this one
    Controllable* controllable = sync.Controllable();
    // This part also runs for client behaviour, unlike the rest below. Someone who only holds on
    // keeps his own direction.
    if (sync.HasControllable()) {
        const float direction = controllable->WeaponAimDirection();
        _c->input->DirectionInControllable = direction;
        // The aim is relative to the controllable, so its yaw is added: an aim of 30 on one turned
        // by 350 gives 380, which becomes 20.
        if (!controllable->HasProperty(Controllable::Property::IgnoreControllableDirectionOnEnter))
            _c->input->SetDirection(
                Utils::AngleUtils::Normalize360(direction + controllable->GetTransform().Rotation().Yaw()));
    }
    // Who died while he got in ends the movement in his next life.
    if (_c->IsClientBehaviour() || !std::exchange(_isEntering, false))
        return;
    if (_c->Player && _c->Player->CurrentStats())
        _c->Player->CurrentStats()->UsedAnyControllable = true;
    sync.isInside = true;
    _c->Animator()->SetBool(_c->animatorLogic->isMountedParam.Id(), true);
    // Uses the plain reference, so a controllable that is only held on to is told as well. It can
    // be null if the object went away during the movement; the character then counts as inside
    // with nothing to operate.
    if (controllable) {
        controllable->OnEnterFinished();
        if (TutorialLogic* tutorial = TutorialOf(*_c))
            tutorial->IsInMachineGun |= controllable->Type() == tutorial->MachineGunType();
    } else
        Engine::Log::Warning("No synced controllable found on enter finish! This may lead to weird behaviour.\n"
                             "  player data is {0}\n  LastUsedControllable is {1}",
                             _c->Player ? _c->Player->id : "NULL",
                             LastUsedControllable ? LastUsedControllable->GetSceneObject().name : "NULL");
}

// Starts the exit only. The controllable stays in sync until OnExitFinish(), which keeps an
// ordinary one from being exchanged for another halfway.
void ControllableLogic::ExitFromControllable(bool shouldExitFast) {
    if (_c->IsClientBehaviour())
        return;
    Controllable* controllable = sync.Controllable();
    if (!controllable) {
        Engine::Log::Warning("Can't exit from null controllable");
        return;
    }
    const AnimatorLogic& params = *_c->animatorLogic;
    _c->Animator()->SetFloat(params.turnParam.Id(), 0);
    // Cleared before the controllable is told, so from here on OperatedControllable() gives null
    // and ServerUpdate() asks for no second exit.
    sync.isInside = false;
    _isLeaving = true;
    controllable->OnExitStarted();
    // He comes out facing where he looks; otherwise his view would turn back to where he sat or stood.
    if (!controllable->HasProperty(Controllable::Property::UseCharacterController))
        _c->GetTransform().SetRotation(Engine::Quaternion::Euler(0, _c->input->Direction(), 0));
    _c->Animator()->SetBool(params.isMountedParam.Id(), false);
    // With IgnoreUnmountTrigger no animation is started from here, so the call to OnExitFinish()
    // has to come from elsewhere.
    if (!controllable->HasProperty(Controllable::Property::IgnoreUnmountTrigger))
        _c->TriggerAnimator()->SetTrigger((shouldExitFast ? params.rolloutParam : params.unmountParam).Name());
    _c->reload->FinishReload();
    OnExitFromControllable.Raise();
}

void ControllableLogic::OnExitFinish() {
    // The movement may end later than he got out: he is in the next one by then, or uses an ability that hides his
    // body.
    if (_c->IsClientBehaviour() || !std::exchange(_isLeaving, false))
        return;
    if (_c->PBController())
        _c->PBController()->SetEnabled(true);
    Engine::Transform& transform = _c->GetTransform();
    // Keeps the yaw and drops any tilt taken over from the seat: pitch 10 and yaw 90 become pitch
    // 0 and yaw 90.
    transform.SetRotation(Engine::Quaternion::Euler(0, transform.Rotation().Yaw(), 0));
    if (_c->Constraint())
        _c->Constraint()->SetParent(nullptr, 0);
    _c->Animator()->SetFloat(_c->animatorLogic->speedParam.Id(), 0.5f);
    _c->Animator()->SetInteger(_c->animatorLogic->controllableTypeParam.Id(), 0);
    // With the default of 2 seconds, touched entrances are ignored until ServerUpdate() has
    // counted this down.
    _unableToEnterTimeLeft = _unableToEnterAfterExitTime;
    if (TutorialLogic* tutorial = TutorialOf(*_c))
        tutorial->IsInCar = tutorial->IsInMachineGun = false;
    // sync lets go last, because the routine and OnExitFinished() both still need the
    // controllable.
    if (Controllable* controllable = sync.Controllable()) {
        StartRoutine(RememberForAMoment(controllable));
        controllable->OnExitFinished();
        sync.SetControllable(nullptr);
    }
    _c->movement->sync.isCrouching = false;
}

void ControllableLogic::LeaveByFall() {
    if (sync.Controllable() && sync.Controllable()->EndsWithFall())
        LeaveAtOnce();
}

// Does both halves of the exit in one call. OnExitFinish() uses up _isLeaving, so the rollout
// animation ending later does nothing, and with _isEntering cleared an interrupted mount can't put
// him inside afterwards.
void ControllableLogic::LeaveAtOnce() {
    _isEntering = false;
    ExitFromControllable(true);
    OnExitFinish();
}

// What was just left can't hurt the character yet.
Engine::Routine ControllableLogic::RememberForAMoment(Engine::Ref<Controllable> left) {
    // The parameter is a Ref by value because the routine goes on after its caller has returned
    // and cleared sync.
    _previousControllable = left;
    co_await Engine::Seconds(left->ExitCollisionImmunity());
    _previousControllable = nullptr;
}

void ControllableLogic::OnDeath(const Health::DeathInfo&) {
    // Off the host only the display is undone; the state itself arrives through sync.
    if (!NetworkEnviroment::IsHost()) {
        ShowInControllable(nullptr);
        return;
    }
    // Animations still running at death may report later, and with both flags cleared those
    // reports change nothing on the host.
    _isEntering = _isLeaving = false;
    _availableEntrances.clear();
    if (!sync.Controllable())
        return;
    // Told before sync forgets it, as there is no other reference here to call it through.
    sync.Controllable()->OnCharacterDeath();
    sync.SetControllable(nullptr);
}

void ControllableLogic::OnInjure(const Health::DeathInfo&) {
    if (!NetworkEnviroment::IsHost())
        return;
    _isEntering = false;
    _availableEntrances.clear();
    if (!sync.Controllable())
        return;
    // No ExitFromControllable() ran, so the flag is set by hand; without it OnExitFinish() below
    // would return at once.
    _isLeaving = true;
    sync.Controllable()->OnCharacterInjured();
    _c->Animator()->SetBool(_c->animatorLogic->isMountedParam.Id(), false); // he leaves the seat to lie down
    OnExitFinish();
    // OnExitFinish() normally did this already; it matters when that returned early.
    sync.SetControllable(nullptr);
}

void ControllableLogic::OnRevive() {
    if (!NetworkEnviroment::IsHost())
        return;
    // A fresh record also clears isInside, which OnDeath() leaves as it was.
    sync = {};
    _unableToEnterTimeLeft = 0;
    _previousControllable = LastUsedControllable = nullptr;
    _c->Animator()->SetInteger(_c->animatorLogic->controllableTypeParam.Id(), 0); // of the seat in which he died
}

void ControllableLogic::ClientUpdate() {
    if (NetworkEnviroment::IsClient())
        ShowInControllable(sync.HasControllable() ? sync.Controllable() : nullptr);
}

// Turns the synced state into one exit and one enter call per change, the old controllable first.
// Being called with the same one every update costs nothing.
void ControllableLogic::ShowInControllable(Controllable* controllable) {
    if (_shownControllable == controllable)
        return;
    if (_shownControllable)
        _shownControllable->OnClientCharacterExit(*_c);
    _shownControllable = controllable;
    if (!controllable)
        return;
    // EnterToControllable() doesn't get this far for client behaviour, so clients record it here.
    LastUsedControllable = controllable;
    controllable->OnClientCharacterEnter(*_c);
}

} // namespace CharacterLogic

namespace {

// Gives null for an animator whose object has no such logic; the behaviours below then do nothing.
CharacterLogic::ControllableLogic* LogicOf(Engine::Animator& animator) {
    return animator.GetComponent<CharacterLogic::ControllableLogic>();
}

} // namespace

// Leaving the mount state counts as being seated, whether it played to its end or was cut off;
// OnEnterFinish() sorts out reports that no longer apply.
void MountFinishTrigger::OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    if (auto* logic = LogicOf(animator))
        logic->OnEnterFinish();
}

// _triggerOnEnter decides which of the two callbacks reports, so one pass through the state ends
// the exit once.
void UnmountFinishTrigger::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    if (auto* logic = _triggerOnEnter ? LogicOf(animator) : nullptr)
        logic->OnExitFinish();
}

void UnmountFinishTrigger::OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    if (auto* logic = _triggerOnEnter ? nullptr : LogicOf(animator))
        logic->OnExitFinish();
}

// An animator without a Character sets the trigger too; only one with client behaviour leaves it
// alone.
void OnStateEnterTriggerSetter::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    const auto* character = animator.GetComponent<Character>();
    if (!character || !character->IsClientBehaviour())
        animator.SetTrigger(_triggerName);
}

} // namespace Game
