/*
 * Watches whether the player at this device gives any input during an online match, and has him
 * removed when he doesn't. Update drives one timer through two phases: _afkDuration without input
 * starts the kick countdown, and _kickDuration more ends it with RemoveIdler. Input leads back to
 * the first phase. InitilizeListeners has to be called once the BattleManager exists, as it brings
 * about the OnGameStart that starts the timer. OnWarning tells its listeners when to show the
 * warning and when to hide it.
 */
#include "battle/BattleAfkWarden.h"

#include "battle/BattleManager.h"
#include "battle/BattleUIHelper.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/input/MappedInputManager.h"
#include "content/battle/BattleSettings.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/LocalSwitch.h"
#include "core/startup/LaunchParams.h"
#include "engine/input/Input.h"
#include "engine/world/Application.h"
#include "engine/world/Time.h"
#include "session/ClientManager.h"

namespace Game {

REFLECT(BattleAfkWarden, Engine::Component)

namespace {

const LocalSwitch isWardenOn("_isAfkWardenEnabled", true);

const Engine::WorldLocal<Engine::Ref<BattleAfkWarden>> _spawnedInstance;
// Belongs to the world and not to a warden, so listeners may subscribe before one is spawned.
const Engine::WorldLocal<Engine::Event<bool>> _onWarning;

bool IsWanted() {
    const LocalSettings& settings = LocalSettings::Instance();
    return Vexnet::NetworkEnviroment::IsClient() && !ClientManager::Instance()->IsOfflineMatch() &&
           !settings.IsSpectator && !LaunchParams::ForcedAI() && isWardenOn.IsOn();
}

} // namespace

BattleAfkWarden* BattleAfkWarden::SpawnedInstance() {
    return _spawnedInstance->Get();
}

Engine::Event<bool>& BattleAfkWarden::OnWarning() {
    return *_onWarning;
}

BattleAfkWarden* BattleAfkWarden::Spawn(Engine::Transform* parent) {
    Engine::Ref<BattleAfkWarden>& spawned = *_spawnedInstance;
    if (!spawned)
        spawned = Engine::Scenes::FindObject<BattleAfkWarden>();
    // One that is already there is reported but kept, and returned below if a warden is wanted; no
    // second one is made.
    if (spawned)
        Engine::Log::Error("AFK warden spawn failed: there's already some warden spawned");
    if (!IsWanted()) {
        Despawn();
        return nullptr;
    }
    if (!spawned)
        spawned = &Engine::SceneObject::Create("Game.BattleAfkWarden", parent).AddComponent<BattleAfkWarden>();
    return spawned.Get();
}

void BattleAfkWarden::Despawn() {
    if (BattleAfkWarden* warden = _spawnedInstance->Get()) {
        Engine::Destroy(&warden->GetSceneObject());
        // The countdown goes with the warden, so a warning that is still shown has to be hidden.
        _onWarning->Raise(false);
    }
    *_spawnedInstance = nullptr;
}

void BattleAfkWarden::Awake() {
    _afkDuration = BattleSettings::Instance().MaxAfkDuration();
    _kickDuration = BattleSettings::Instance().AfkKickNotificationDisplayDuration();
    Engine::Application::OnFocusChanged().Add(this, [this](bool hasFocus) { OnApplicationPause(!hasFocus); });
}

void BattleAfkWarden::InitilizeListeners() {
    BattleManager& battle = *BattleManager::Instance();
    // A battle that is already running has raised its event before, and this warden would wait for
    // it in vain.
    if (battle.IsGameStarted)
        OnGameStart();
    else
        battle.OnGameStart.Add(this, &BattleAfkWarden::OnGameStart);
    battle.BattleUIHelper().OnSelectPreset.Add(this, [this](const auto&) { SetPlayerAlive(false); });
    battle.BattleUIHelper().OnSelectPresetFinished.Add(this, [this] { SetPlayerAlive(true); });
}

void BattleAfkWarden::OnGameStart() {
    _isPlayerAlive = BattleManager::Instance()->IsLocalPlayerAlive();
    StartTimer(PlayerAfkTimerState::AfkTimerActive);
}

// A countdown that he has seen goes on while he chooses.
void BattleAfkWarden::SetPlayerAlive(bool value) {
    _isPlayerAlive = value;
    // Outside the countdown there is no warning to show or hide.
    if (IsKickTimerActive())
        _onWarning->Raise(value);
}

void BattleAfkWarden::StartTimer(PlayerAfkTimerState state) {
    _activeTimerState = state;
    _activeTimer = 0;
    // Raised after the state is set, which IsKickTimerActive reads. So each change to another
    // phase than the countdown hides the warning.
    _onWarning->Raise(IsKickTimerActive() && _isPlayerAlive);
}

float BattleAfkWarden::GetKickTimeLeft() const {
    // With a _kickDuration of 30 and 12 seconds gone, 18 are left.
    return IsKickTimerActive() ? _kickDuration - _activeTimer : 0;
}

bool BattleAfkWarden::HasInput() {
    using Engine::Input;
    for (int key = 1; key < static_cast<int>(Engine::Key::Count); ++key)
        if (Input::GetKey(static_cast<Engine::Key>(key)))
            return true;
    for (int button = 0; button < 3; ++button)
        if (Input::GetMouseButton(button))
            return true;
    // Who keeps his post only turns about: the weapon fires by itself.
    return !Input::Touches().empty() || Input::MouseDelta() != Engine::Vector2() ||
           MappedInputManager::Instance()->HasInput();
}

void BattleAfkWarden::Update() {
    if (_activeTimerState == PlayerAfkTimerState::Inactive)
        return;
    if (HasInput()) {
        // Only a countdown needs StartTimer, to hide its warning. Otherwise clearing the timer is
        // enough and no event is raised in every frame with input.
        if (IsKickTimerActive())
            StartTimer(PlayerAfkTimerState::AfkTimerActive);
        _activeTimer = 0;
        return;
    }
    _activeTimer += Engine::Time::DeltaTime();
    // The timer begins again at 0, so the durations add up: with 60 and 30 seconds the player goes
    // after about 90.
    if (!IsKickTimerActive() && _activeTimer > _afkDuration)
        StartTimer(PlayerAfkTimerState::KickTimerActive);
    else if (IsKickTimerActive() && _activeTimer > _kickDuration)
        ProcessAutokick();
}

void BattleAfkWarden::ProcessAutokick() {
    // Done first, as it hides the warning and stops Update, so that RemoveIdler isn't called again
    // in the next frame.
    StartTimer(PlayerAfkTimerState::Inactive);
    ClientManager::Instance()->RemoveIdler();
}

void BattleAfkWarden::OnApplicationPause(bool paused) {
    // Coming back to the game counts as input, so the player gets the full time again. Leaving it
    // changes nothing here.
    if (!paused && _activeTimerState != PlayerAfkTimerState::Inactive)
        StartTimer(PlayerAfkTimerState::AfkTimerActive);
}

} // namespace Game
