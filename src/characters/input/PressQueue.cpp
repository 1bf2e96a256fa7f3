/*
 * Holds back a hero's presses until he can carry them out. Hear runs once a frame: it adds the new
 * presses to the waiting list, then goes through the list from the oldest on, and what can't be
 * done loses patience until it is dropped. Replay bypasses the list and tries each press once.
 * Both end in Do for the effect on the hero, and then hand the record to the seat he operates.
 */
#include "characters/input/PressQueue.h"

#include "abilities/concrete/JumpAbility.h"
#include "analytics/BattleAnalytics.h"
#include "battle/BattleHistory.h"
#include "battle/BattlePlayer.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/InputLogic.h"
#include "characters/MovementLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/input/PlayerActionInputType.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/BattleSettings.h"
#include "engine/animation/Animator.h"

#include <algorithm>
#include <utility>

namespace Game {

using Vexnet::NetworkEnviroment;

// Each press waits as long as BattleSettings says, not counting the time in which others have their turn, or in which
// the hero leaps or gets out of something.
struct PressQueue::Row {
    // Pointers to members let Hear and Replay treat all presses in one loop.
    bool PlayerActionInput::* button;
    AbilityParamsInputModifier PlayerActionInput::* aim; // where it can be aimed
    bool needsHands;                                     // one after the other
};

using Pressed = PlayerActionInput;
// Indexed by Press, so the rows must stand in the order of that enum: Reload is 0, Dash is 6.
const std::array<PressQueue::Row, PressQueue::Count> PressQueue::rows = {{
    {&Pressed::reloadWeapon, nullptr, true},
    {&Pressed::switchWeapon, nullptr, true},
    {&Pressed::firstAbilityButton, &Pressed::firstAbilityParamsInputModifier, true},
    {&Pressed::secondAbilityButton, &Pressed::secondAbilityParamsInputModifier, true},
    {&Pressed::contextButton, nullptr, true},
    {&Pressed::crouchButton, nullptr, false},
    {&Pressed::dashButton, &Pressed::dashParamsInputModifier, true},
}};

namespace {

void TellHistory(const Character& hero, PlayerActionInputType action, Data::AbilityId ability = {}) {
    if (BattleTracker* tracker = BattleManager::Instance()->Tracker())
        tracker->LogAction(hero, action, ability);
}

} // namespace

// Null for a press without an ability, and also when the hero has nothing in that place.
AbstractAbility* PressQueue::AbilityOf(Press press) const {
    const auto of = [](const auto* place) -> AbstractAbility* {
        return place ? place->Ability() : nullptr;
    };
    switch (press) {
    case FirstAbility:
        return of(_hero.firstAbility);
    case SecondAbility:
        return of(_hero.secondAbility);
    case Dash:
        return of(_hero.dash);
    default:
        return nullptr;
    }
}

bool PressQueue::IsBot() const {
    return _hero.Player && _hero.Player->aiControlled;
}

bool PressQueue::IsDancing() const {
    return dynamic_cast<const EmotionControllable*>(_hero.CurrentControllable());
}

bool PressQueue::IsIncapable() const {
    return _hero.Health()->IsDead || (_hero.fallLogic && _hero.fallLogic->BlockActionInput());
}

bool PressQueue::AreHandsFull() const {
    return _hero.weapon->IsChangingWeapon() || (_hero.controllable && _hero.controllable->IsLeaving());
}

void PressQueue::Hear(const PlayerActionInput& input) {
    // The clock moves on before any return, so quiet frames are not charged to a press that comes
    // after them.
    const GameTime now = NetworkEnviroment::Now(), passed = now - std::exchange(_now, now);
    // Whoever lets go is heard, whatever he can't do now.
    if (input.fireButtonRelease)
        _hero.weapon->ToggleManualAimMode(false);
    // Before this frame's presses are added, so that a change of seat drops only the older ones.
    ForgetOtherSeat();
    if (input.IsEmpty() && _waiting.empty())
        return;
    PlayerActionInput told = input;
    for (const Press press : all) {
        const Row& row = rows[press];
        if (input.*row.button && !(press == Context && _seat)) // which lets him out
            Add({press, row.aim ? input.*row.aim : AbilityParamsInputModifier(),
                 GameTime::Seconds(BattleSettings::Instance().InputQueueItemLifetime())});
    }
    // Nothing is done meanwhile, but every press ages, the new ones too. One with 0.2 s left that
    // loses 0.25 s is dropped; one with exactly 0 left stays for another frame.
    if (IsIncapable()) {
        for (Waiting& press : _waiting)
            press.patience -= passed;
        std::erase_if(_waiting, [](const Waiting& press) { return press.patience < GameTime(); });
        return;
    }
    // An empty record leaves the aim as it is, which is why letting go has its own flag above.
    if (!input.IsEmpty() && !_hero.input->CollectActionRestrictions().manualFire)
        _hero.weapon->ToggleManualAimMode(input.fireButton);
    // Taken before the presses are done, as one of them may change it; TellSeat compares it with
    // the seat afterwards.
    Controllable* seat = OperatedSeat();
    DoWhatIsPossible(now, passed);

    // The seat has an ability's button, and any press ends a dance before it has its effect.
    for (const Press press : all)
        if (IsAbility(press) || IsDancing())
            told.*rows[press].button = std::ranges::count(_waiting, press, &Waiting::press) > 0;
    // The seat sees an ability's button as pressed for as long as the press waits, not just in its
    // first frame. What Do has carried out is no longer in the list, so the seat does not get it a
    // second time.
    TellSeat(seat, told);
    if (IsBot())
        std::erase_if(_waiting, [](const Waiting& press) { return !IsAbility(press.press); });
}

// An ability that was carried out ends the frame: with the first ability and crouch in one record,
// crouch is not done and the seat is told nothing. Any other press that fails is simply skipped,
// and the rest go on.
bool PressQueue::Replay(const PlayerActionInput& input) {
    if (IsIncapable())
        return false;
    if (!_hero.input->CollectActionRestrictions().manualFire)
        _hero.weapon->ToggleManualAimMode(input.fireButton);
    Controllable* seat = OperatedSeat();
    for (const Press press : all) {
        const Row& row = rows[press];
        if (input.*row.button && Do({press, row.aim ? input.*row.aim : AbilityParamsInputModifier(), {}}) &&
            IsAbility(press))
            return false;
    }
    TellSeat(seat, input);
    return true;
}

void PressQueue::ForgetOtherSeat() {
    // A dance counts as no seat, so beginning or ending one on foot leaves the list alone.
    const Controllable* seat = IsDancing() ? nullptr : _hero.InsideControllable();
    if (seat != std::exchange(_seat, seat))
        _waiting.clear(); // what was pressed in a seat was meant for it, and what on the way there was not
}

void PressQueue::Add(const Waiting& press) {
    const auto same = std::ranges::find(_waiting, press.press, &Waiting::press);
    // Pressed again, it keeps its turn but gets the new aim and its full patience back.
    if (same != _waiting.end()) {
        *same = press;
        return;
    }
    // The oldest makes room. With a length of 2 and Reload and Switch waiting, Crouch leaves
    // Switch and Crouch. Even a length of 0 lets one press wait.
    if (!_waiting.empty() && static_cast<int>(_waiting.size()) >= BattleSettings::Instance().InputQueueLength())
        _waiting.erase(_waiting.begin());
    _waiting.push_back(press);
}

void PressQueue::DoWhatIsPossible(GameTime now, GameTime passed) {
    const auto* leap = dynamic_cast<const JumpAbility*>(AbilityOf(Dash));
    // Stops the loss of patience for the whole pass.
    const bool isUnderway = (leap && leap->IsActive()) || (_hero.controllable && _hero.controllable->IsLeaving());
    bool areHandsUsed = _handsUsed == now;
    for (std::size_t i = 0; i < _waiting.size();) {
        // A copy, because erase_if below shifts the elements while it still compares them with
        // this press.
        const Waiting press = _waiting[i];
        const bool needsHands = rows[press.press].needsHands;
        // It keeps its patience, as it had no chance in this pass.
        if (needsHands && areHandsUsed) {
            ++i;
        } else if (Do(press)) {
            if (needsHands) {
                _handsUsed = now;
                areHandsUsed = true;
            }
            // It may have changed everything else, too.
            const bool isOver = IsBot() && IsAbility(press.press);
            // The index stays, since the next press moves into this place. It is removed by its
            // kind and not by its index, and a bot's ability clears the whole list.
            std::erase_if(_waiting, [&](const Waiting& other) { return isOver || other.press == press.press; });
        } else {
            // An ability that lacks nothing but free hands reserves them for the rest of this
            // pass. _handsUsed is not set, so the next frame decides anew. Crouch needs no hands
            // and can still overtake.
            areHandsUsed |= IsNext(press.press);
            if (!isUnderway)
                _waiting[i].patience -= passed;
            if (_waiting[i].patience < GameTime())
                _waiting.erase(_waiting.begin() + static_cast<std::ptrdiff_t>(i));
            else
                ++i;
        }
    }
}

// A count below 0 passes as well; only 0 means that there is nothing left to use.
bool PressQueue::IsNext(Press press) const {
    const AbstractAbility* ability = AbilityOf(press);
    return ability && !ability->IsActive() && !ability->syncData.useCooldown.hasCooldown &&
           ability->syncData.currentCount != 0 && ability->HasEnoughUltimateProgress() &&
           (AreHandsFull() || _hero.input->CollectActionRestrictions().weaponSwitch);
}

bool PressQueue::Do(const Waiting& press) {
    if (IsDancing()) // which is over first
        return false;
    // Collected for each press, since the one before it may have changed what is allowed.
    const auto restrictions = _hero.input->CollectActionRestrictions();
    switch (press.press) {
    case Reload:
        if (restrictions.weaponReload || AreHandsFull())
            return false;
        _hero.reload->StartReload(true);
        return true;
    case Switch:
        if (restrictions.weaponSwitch || AreHandsFull())
            return false;
        _hero.weapon->SetShouldChangeWeapon(true);
        TellHistory(_hero, PlayerActionInputType::Switch);
        return true;
    case FirstAbility:
        return !restrictions.firstAbility && TryUse(*AbilityOf(press.press), press.aim);
    case SecondAbility:
        return !restrictions.secondAbility && TryUse(*AbilityOf(press.press), press.aim);
    case Context:
        if (restrictions.controllableEnter || AreHandsFull() || !_hero.controllable->sync.canEnter)
            return false;
        _hero.controllable->EnterControllable(false);
        return true;
    case Crouch:
        // A change of weapon does not hinder crouching, unlike the other presses that ask
        // AreHandsFull.
        if (restrictions.crouch || (_hero.controllable && _hero.controllable->IsLeaving()))
            return false;
        // Each press turns it over, so the same button also gets him up.
        _hero.movement->sync.isCrouching = !_hero.movement->sync.isCrouching;
        TellHistory(_hero, PlayerActionInputType::Crouch);
        return true;
    case Dash:
        if (restrictions.dash || AreHandsFull())
            return false;
        _hero.dash->Use(press.aim);
        return true;
    case Count:
        break;
    }
    return false;
}

bool PressQueue::TryUse(AbstractAbility& ability, const AbilityParamsInputModifier& aim) {
    // An ability that is toggleable or has no animation may start during a change of weapon. The
    // others also need the animator's consent.
    if (!ability.IsToggleable() && !ability.IsAnimationless(_hero) &&
        (_hero.weapon->IsChangingWeapon() || !_hero.Animator()->GetBool(_hero.animatorLogic->canUseWeaponParam.Id())))
        return false;
    // Only after the checks, so that a refused ability leaves a reload running.
    _hero.reload->FinishReload();
    ability.Use(_hero, 1, aim);
    TellHistory(_hero, PlayerActionInputType::Action, ability.Id());
    if (_hero.battleLogic->isLocal && !NetworkEnviroment::IsServer())
        Utils::Analitycs::BattleAnalytics::TrackAbilityUsage();
    if (TutorialLogic* tutorial = TutorialLogic::Current(); tutorial && _hero.battleLogic->isLocal)
        tutorial->IsGrenadeThrown = true;
    return true;
}

Controllable* PressQueue::OperatedSeat() const {
    return _hero.controllable ? _hero.controllable->OperatedControllable() : nullptr;
}

// Only the one that he had before: what lets him in would let him out again.
void PressQueue::TellSeat(Controllable* seat, const PlayerActionInput& input) const {
    if (seat && seat == OperatedSeat() && !input.IsEmpty() &&
        !_hero.input->CollectActionRestrictions().controllableAction)
        seat->ApplyActionInput(input);
}

} // namespace Game
