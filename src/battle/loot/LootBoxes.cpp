/*
 * Handles boxes that a character enters, waits in and leaves, and logs diagnostics about them. The
 * animator's Open parameter holds a box's state, from which Unlocked is read. Once entering is
 * finished, the host asks the loot manager for loot, announces the opening and starts the GetLoot
 * routine, which waits for the player's choice, his exit or the deadline. The logger listens to
 * the boxes' opened and closed events and reports the animator state of its owner at intervals
 * while he is at a box.
 */
#include "battle/loot/LootBoxes.h"

#include "battle/BattlePlayer.h"
#include "battle/loot/LootHelper.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/physics/Physics.h"
#include "engine/world/Time.h"
#include "weapons/damage/ColliderMaterial.h"

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(AbstractBox, Controllable, FIELD(_boxType), FIELD(_animator))
REFLECT(AbstractLootBox, AbstractBox)
REFLECT(LootBoxErrorDataLogger, Engine::Component)

bool AbstractBox::Unlocked() const {
    // The flag is the opposite of the animator's Open: a box that stands open is not unlocked.
    return !_animator->GetBool("Open");
}

void AbstractBox::SetUnlocked(bool value) {
    _animator->SetBool("Open", !value);
}

// Sets Open to false, so Unlocked gives true afterwards, and drops a request that Unlock had put
// off.
void AbstractBox::Lock() {
    SetUnlocked(true);
    _needToLock = false;
}

// Sets Open to true, so Unlocked gives false afterwards. With someone inside this is put off
// through _needToLock, which GetLoot acts on when its wait is over.
void AbstractBox::Unlock() {
    if (HasSomeoneInside())
        _needToLock = true;
    else
        SetUnlocked(false);
}

// An empty box passes at once. Otherwise the occupant must be closer than 4 units: 3.9 passes, 4
// does not.
bool AbstractBox::IsInReach() const {
    constexpr float reach = 4;
    return !HasSomeoneInside() || Vector3::Distance(WorldPosition(), Character()->WorldPosition()) < reach;
}

void AbstractBox::ApplyActionInput(const PlayerActionInput& input) {
    // A press is kept until the next entry clears it. A plain assignment would lose it if another
    // input arrived without the button.
    _shouldExit |= input.contextButton;
}

void AbstractBox::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    Controllable::OnEnterStarted(character, entrance);
    _shouldExit = false;
    // From now on he doesn't move, so whoever was thrown into the air comes down first.
    constexpr std::uint32_t ground = 1;
    // The ray starts half a unit up, so that ground level with the feet is still hit from above.
    // If it hits nothing, the character stays where he is.
    const Vector3 knees = character.WorldPosition() + Vector3::Up() * 0.5f;
    if (const auto below = Engine::Physics::Raycast(knees, -Vector3::Up(), Engine::Physics::Endless,
                                                    {ground, Engine::TriggerQuery::Ignore}))
        character.GetTransform().SetPosition(below->point);
    // This comes after the drop to the ground, so the hitbox gets the final position.
    if (OccupantHitbox())
        OccupantHitbox()->GetTransform().SetPosition(character.WorldPosition());
}

void AbstractBox::OnEnterFinished() {
    Controllable::OnEnterFinished();
    // The loot request uses the character inside, so it must not run for an empty box.
    if (NetworkEnviroment::IsHost() && HasSomeoneInside())
        ProcessBoxOpenFinished();
}

void AbstractBox::OnExitStarted() {
    DispatchBoxClosed();
}

// Out of a seat he comes with a step; here he stays where he stood.
void AbstractBox::OnExitFinished() {
    if (const Game::Character* character = LastCharacter())
        character->Animator()->SetFloat(character->animatorLogic->speedParam.Id(), 0);
    Controllable::OnExitFinished();
}

void AbstractBox::OnCharacterDeath() {
    Controllable::OnCharacterDeath();
    DispatchBoxClosed();
}

void AbstractBox::OnCharacterInjured() {
    Controllable::OnCharacterInjured();
    SetUnlocked(false);
}

void AbstractBox::OnClientCharacterEnter(Game::Character& character) {
    Controllable::OnClientCharacterEnter(character);
    // No loot is requested on this path, so the flag is passed as true whatever the host found.
    DispatchBoxOpened(true);
}

void AbstractBox::OnClientCharacterExit(Game::Character& character) {
    Controllable::OnClientCharacterExit(character);
    OnBoxClosed.Raise(*this, &character); // the next one may be inside already
}

void AbstractLootBox::ProcessBoxOpenFinished() {
    const GameTime lockTimestamp = GetLockTimestamp();
    // A missing loot manager counts as no loot. The box is then locked at once instead of waiting.
    const bool hasLoot = _lootManager && _lootManager->RequestLootFor(*Character(), lockTimestamp, *this);
    DispatchBoxOpened(hasLoot);
    if (hasLoot)
        StartRoutine(GetLoot(lockTimestamp));
    else
        SetUnlocked(false);
}

Engine::Routine AbstractLootBox::GetLoot(GameTime lockTimestamp) {
    const auto isChoosing = [&] {
        // The check for an occupant also guards the uses of Character() that follow it in the
        // conditions below.
        return NetworkEnviroment::Now() < lockTimestamp && !ShouldExit() && HasSomeoneInside();
    };
    while (isChoosing() && !LootHelperBase::IsPlayedByBot(*Character()->Player))
        co_await Engine::FixedStep();
    if (isChoosing()) // whose line broke can't answer any more, so he finds what a bot would
        _lootManager->RequestLootFor(*Character(), lockTimestamp, *this);
    // If the player leaves before the deadline and no lock is pending, the box stays unlocked.
    if (NetworkEnviroment::Now() >= lockTimestamp || _needToLock)
        SetUnlocked(false);
}

void LootBoxErrorDataLogger::Initialize(Character& owner) {
    // The owner is set once, so a repeated call does not subscribe twice. Bots are not watched.
    if (_owner || owner.battleLogic->isBot)
        return;
    _owner = &owner;
    owner.Health()->onDeath.Add(this, [this](const Health::DeathInfo&) { ResetCheckTimer(); });
    owner.Health()->onInjure.Add(this, [this](const Health::DeathInfo&) { ResetCheckTimer(); });
    // The timer is started from the box events alone, so without these subscriptions a client
    // writes no reports.
    if (!NetworkEnviroment::IsHost())
        return;
    for (AbstractBox* box : Engine::Scenes::FindObjects<AbstractBox>(true)) {
        box->OnBoxOpened.Add(this, [this](AbstractBox&, bool, const Character* opener) {
            // The handlers hang on each box found, so openings by other characters have to be
            // filtered out.
            if (opener != _owner)
                return;
            _checkAmounts = 0;
            _nextCheckTime = Engine::Time::Now() + INITIAL_CHECK_DELAY;
        });
        box->OnBoxClosed.Add(this, [this](AbstractBox&, const Character* user) {
            if (user == _owner)
                ResetCheckTimer();
        });
    }
}

void LootBoxErrorDataLogger::Update() {
    // The next check is counted from the planned time, not from now, which keeps the rhythm
    // steady. With an interval of 2, a check due at 10 but made at 10.3 is followed by one at 12.
    // After a long stall one check is made per update until the plan has caught up.
    if (!_nextCheckTime || Engine::Time::Now() < *_nextCheckTime)
        return;
    *_nextCheckTime += CHECK_INTERVAL;
    Engine::Log::Warning("[LOOT_BOX_DIAGNOSTICS] {0} check for {1} player:\nanimator params: \"{2}\"\n"
                         "controlable.isInside: {3}",
                         ++_checkAmounts, _owner->PlayerId(),
                         _owner->animatorLogic->GetAnimatorParametersStateString(": ", "; "),
                         _owner->controllable->sync.isInside);
}

} // namespace Game
