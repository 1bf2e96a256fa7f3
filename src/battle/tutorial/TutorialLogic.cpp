#include "battle/tutorial/TutorialLogic.h"

#include "abilities/AbstractAbility.h"
#include "analytics/BattleAnalytics.h"
#include "battle/BattlePlayer.h"
#include "battle/tutorial/ITutorialUI.h"
#include "battle/tutorial/TutorialScenery.h"
#include "battle/tutorial/TutorialTips.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/Director.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/text/TextsManager.h"
#include "core/util/AngleUtils.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/World.h"
#include "weapons/Explodable.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Tips = ITutorialTipTextCollection;
using Vexnet::NetworkEnviroment;

REFLECT(TutorialLogic::CorpseTextureLoader, Engine::NoBase, FIELD(_corpseTexture), FIELD(_corpses))
REFLECT(TutorialLogic::WayTip, Engine::NoBase, FIELD(from), FIELD(to), FIELD(tip))
REFLECT(TutorialLogic, Engine::Component, FIELD(_tutorialCorpses), FIELD(_bumerCutScene, Engine::MayBeMissing),
        FIELD(_bumerCutSceneDelay), FIELD(_wayTip, Engine::MayBeMissing), FIELD(_wayTips), FIELD(_freeControlsZone),
        FIELD(_freeControlsHideTipZone), FIELD(_freeControlsBarrier), FIELD(_runAndKillZone),
        FIELD(_firstExplosionEffect), FIELD(_firstExplodable), FIELD(_firstExplodableDelay), FIELD(_firstExplosionZone),
        FIELD(_runToCarZone), FIELD(_runToCarBarrier), FIELD(_runToCarCollider),
        FIELD(_coyotaCutSceneZone, Engine::MayBeMissing), FIELD(_coyotaCutScene, Engine::MayBeMissing),
        FIELD(_coyotaCutSceneDelay), FIELD(_carDriverSeatType), FIELD(_driveForwardZone), FIELD(_driveForwardBarrier),
        FIELD(_exitCarZone), FIELD(_exitCarBarrier), FIELD(_throwGrenadeZone), FIELD(_grenadeTargets),
        FIELD(_successGrenadeThrowBarrier), FIELD(_grenadeTargetTip),
        FIELD(_secondExplosionAnimator, Engine::MayBeMissing), FIELD(_secondExplodable, Engine::MayBeMissing),
        FIELD(_secondExplodableDelay), FIELD(_secondExplosionZone, Engine::MayBeMissing),
        FIELD(_deadCoyotaHealth, Engine::MayBeMissing), FIELD(_machineGunType), FIELD(_runToMachineGunZone),
        FIELD(_runToMachineGunBarrier), FIELD(_machineGunTip), FIELD(_machineGunTargets), FIELD(_machineGunTargetTip),
        FIELD(_targetsHealth), FIELD(_prisonersCutScene, Engine::MayBeMissing), FIELD(_bearcatKillDelay),
        FIELD(_bearcatHealth, Engine::MayBeMissing))
REFLECT(TutorialGameLogic, AbstractPvPGameLogic)

namespace {

constinit const Engine::WorldLocal<Engine::Ref<TutorialLogic>> current;

// He may take up something else while he reads.
Engine::Function<std::string()> Tip(std::string (Tips::*text)() const) {
    return [text] {
        return (*Tips::Create().*text)();
    };
}

void Play(Vexnet::Director* scene, float delay) {
    if (scene)
        scene->Play(NetworkEnviroment::Now() + GameTime::Seconds(static_cast<int>(delay)));
}

void Switch(Engine::SceneObject* object, bool isActive) {
    if (object)
        object->SetActive(isActive);
}

// Neither changes his weapon nor dodges.
bool CanThrow(const Character& who) {
    return !who.input->CollectActionRestrictions().firstAbility && !who.weapon->IsChangingWeapon() &&
           who.Animator()->GetBool(who.animatorLogic->canUseWeaponParam.Id());
}

// Whoever misses has the next grenade as soon as this one has gone off.
void RenewGrenade() {
    constexpr float flight = 4; // seconds
    Character* own = BattleManager::Instance()->LocalCharacter();
    AbstractAbility* grenade = own ? own->firstAbility->Ability() : nullptr;
    if (grenade && grenade->syncData.stackCooldown.hasCooldown &&
        HasPassed(grenade->syncData.stackCooldown.startTime, flight))
        grenade->ResetAmmo(*own);
}

bool AreDead(const std::vector<Character*>& targets) {
    return std::ranges::all_of(targets, [](const Character* target) { return target->Health()->IsDead; });
}

// From the player to the middle one who still stands; otherwise where he looks already.
float HeadingTo(const std::vector<Character*>& targets, float present) {
    const Character* own = BattleManager::Instance()->LocalCharacter();
    Engine::Vector3 way;
    for (const Character* target : targets)
        if (own && !target->Health()->IsDead)
            way += target->WorldPosition() - own->WorldPosition();
    return way == Engine::Vector3()
               ? present
               : Utils::AngleUtils::Normalize360(std::atan2(way.x, way.z) * Engine::Mathf::RadToDeg);
}

} // namespace

TutorialLogic* TutorialLogic::Current() {
    return current->Get();
}

void TutorialLogic::Awake() {
    *current = this;
}

TutorialLogic::TutorialLogic() = default;
TutorialLogic::~TutorialLogic() = default;

void TutorialLogic::CorpseTextureLoader::Load(const TutorialLogic& context) {
    const auto wear = [this](const Engine::AssetReference&, ResourceLoadingResult, Engine::Texture* texture) {
        if (texture)
            for (Engine::Renderer* corpse : _corpses)
                corpse->OverrideTexture("_MainTex", texture);
    };
    _assetReferenceWrapper = Addressables::AssetReferenceWrapper::CreateTextureWrapper(&context, {}, wear);
    _assetReferenceWrapper->SetAssetReference(_corpseTexture, GameResourceUsageContext::Battle);
}

void TutorialLogic::Start() {
    for (CorpseTextureLoader& corpses : _tutorialCorpses)
        corpses.Load(*this);
}

const Engine::SceneObject* TutorialLogic::NextTip() const {
    std::vector<const Engine::SceneObject*> tips{_wayTip};
    for (const WayTip& way : _wayTips)
        tips.push_back(way.tip);
    tips.insert(tips.end(), {_grenadeTargetTip, _machineGunTip, _machineGunTargetTip});
    const auto next =
        std::ranges::find_if(tips, [](const Engine::SceneObject* tip) { return tip && tip->IsActiveInHierarchy(); });
    return next == tips.end() ? nullptr : *next;
}

void TutorialLogic::SetState(TutorialState value) {
    _state = value;
    Utils::Analitycs::BattleAnalytics::TutorialEvent(value);
}

void TutorialLogic::Init() {
    if (_deadCoyotaHealth)
        _deadCoyotaHealth->SetValue(0, ImpactDealer::empty);
    for (const auto* targets : {&_grenadeTargets, &_machineGunTargets})
        for (const Character* target : *targets)
            target->Health()->SetMaxValue(_targetsHealth);
    SetState(TutorialState::Start);
    if (!_ui)
        return;
    _ui->HideTipImmediately();
    _ui->HideHands();
}

void TutorialLogic::UpdateTutorial(PlayerInput& input) {
    const BattleManager& battle = *BattleManager::Instance();
    if (!_ui || !battle.IsGameStarted)
        return;
    if (battle.IsLocalPlayerAlive())
        UpdateState(input, *_ui);
    else if (_ui->IsTipShown())
        _ui->HideTip(true); // the game may stand still until he does what it says
    UpdateScenery();
}

void TutorialLogic::UpdateState(PlayerInput& input, ITutorialUI& ui) {
    const auto tell = [&](const ITutorialUI::Text& text) {
        if (!ui.IsTipEnabled())
            ui.ShowTip(text, {}, {}, 0, false);
    };
    switch (_state) {
    case TutorialState::None:
    case TutorialState::Finish:
        break;
    case TutorialState::Start:
        TeachToMove(input, ui);
        break;
    case TutorialState::RunToObjectives:
        TeachToTurn(ui);
        break;
    case TutorialState::RunAndKill:
        if (_runAndKillZone->IsEntered())
            SetState(TutorialState::RunToCar);
        break;
    case TutorialState::RunToCar:
        if (!_runToCarZone->IsEntered())
            break;
        _runToCarBarrier->Close();
        _driveForwardBarrier->Close(); // nobody goes on without the car
        SetState(TutorialState::EnterCar);
        ui.HideTip(false);
        break;
    case TutorialState::EnterCar:
        tell(Tip(&Tips::GetEnterCarText));
        if (!IsInCar)
            break;
        Switch(_runToCarCollider, true);
        StartRoutine(_driveForwardBarrier->Open(0));
        SetState(TutorialState::DriveForward);
        ui.HideTip(false);
        ui.ShowTip(Tip(&Tips::GetDriveCarText), {}, {}, 1, false);
        ui.CarDriverHelp(true);
        break;
    case TutorialState::DriveForward:
        TeachToDrive(ui);
        break;
    case TutorialState::ExitCar:
        TeachToLeaveCar(ui);
        break;
    case TutorialState::RunToThrowGrenade:
        if (_throwGrenadeZone->IsEntered())
            SetState(TutorialState::ThrowGrenade);
        break;
    case TutorialState::ThrowGrenade:
        TeachToThrow(input, ui);
        break;
    case TutorialState::KillAllByGrenade:
        if (!AreDead(_grenadeTargets)) {
            RenewGrenade();
            break;
        }
        StartRoutine(_successGrenadeThrowBarrier->Open(0.5f));
        Switch(_grenadeTargetTip, false);
        SetState(TutorialState::RunToMachineGun);
        break;
    case TutorialState::RunToMachineGun:
        if (!_runToMachineGunZone->IsEntered())
            break;
        _runToMachineGunBarrier->Close();
        SetState(TutorialState::EnterMachineGun);
        break;
    case TutorialState::EnterMachineGun:
        if (AreDead(_machineGunTargets)) { // his own weapon was enough
            Win(ui);
            break;
        }
        tell(Tip(&Tips::GetEnterMachineGunText));
        if (!IsInMachineGun)
            break;
        SetState(TutorialState::FireMachineGun);
        ui.HideTip(false);
        break;
    case TutorialState::FireMachineGun:
        TeachToFireMachineGun(ui);
        break;
    case TutorialState::KillAllFromMachineGun:
        tell([] { return TextsManager::GetText("tutorial_keep_firing"); });
        if (AreDead(_machineGunTargets))
            Win(ui);
        break;
    }
}

void TutorialLogic::Win(ITutorialUI& ui) {
    ui.HideTip(false);
    Switch(_machineGunTip, false);
    Switch(_machineGunTargetTip, false);
    IsExitPressed = false;
    SetState(TutorialState::Finish);
}

void TutorialLogic::TeachToMove(const PlayerInput& input, ITutorialUI& ui) {
    if (!ui.IsTipEnabled()) {
        ui.ShowTip(Tip(&Tips::GetMoveTipText), {}, {}, 0, false);
        ui.SetStartTextActive(true);
        ui.MovementHelp(true);
    }
    if ((input.speed == 0 && input.strafe == 0) || !ui.IsTipShown())
        return;
    SetState(TutorialState::RunToObjectives);
    ui.HideTip(true);
    ui.MovementHelp(false);
    ui.DirectionHelp(true);
    ui.EnableCameraStick();
    Play(_bumerCutScene, _bumerCutSceneDelay);
    ui.SetStartTextActive(false);
}

void TutorialLogic::TeachToTurn(ITutorialUI& ui) {
    Switch(_wayTip, !_freeControlsHideTipZone->IsEntered());
    if (!_freeControlsZone->IsEntered()) {
        if (!_freeControlsHideTipZone->IsEntered()) {
            if (!ui.IsTipEnabled())
                ui.ShowTip(Tip(&Tips::GetDirectionTipText), {}, {}, 0, false);
        } else if (ui.IsTipShown()) {
            ui.HideTip(false);
            ui.DirectionHelp(false);
        }
        return;
    }
    // He may have run past the first zone.
    if (ui.IsTipShown()) {
        ui.HideTip(false);
        ui.DirectionHelp(false);
    }
    if (ui.IsTipEnabled())
        return;
    ui.ShowTip(Tip(&Tips::GetRunToAttackText), {}, {}, 0, false);
    SetState(TutorialState::RunAndKill);
    _freeControlsBarrier->Close();
}

void TutorialLogic::TeachToDrive(ITutorialUI& ui) {
    if (_driveForwardZone->IsEntered() && _driveForwardBarrier->IsBarrierOpened()) {
        _driveForwardBarrier->Close();
        ui.HideTip(false);
        ui.CarDriverHelp(false);
    }
    if (!_exitCarZone->IsEntered())
        return;
    IsExitPressed = false;
    SetState(TutorialState::ExitCar);
}

void TutorialLogic::TeachToLeaveCar(ITutorialUI& ui) {
    if (!ui.IsTipEnabled())
        ui.ShowTip(Tip(&Tips::GetExitCarText), [this] { _exitCarBarrier->Close(); }, {}, 0, true);
    if (!ui.IsTipShown() || !IsExitPressed)
        return;
    IsExitPressed = false;
    SetState(TutorialState::RunToThrowGrenade);
    ui.HideTip(true);
    ui.ShowContextButtonTap();
}

void TutorialLogic::TeachToThrow(PlayerInput& input, ITutorialUI& ui) {
    input.direction = HeadingTo(_grenadeTargets, input.direction); // he can't turn while the game stands still
    if (!ui.IsTipEnabled())
        ui.ShowTip(Tip(&Tips::GetThrowGrenadeText), {}, {}, 0, true);
    if (!ui.IsTipShown())
        return;
    if (!IsGrenadeThrown) {
        // What he has begun would never end while the game stands still.
        if (const Character* own = BattleManager::Instance()->LocalCharacter(); own && !CanThrow(*own))
            ui.HideTip(true);
        return;
    }
    SetState(TutorialState::KillAllByGrenade);
    ui.HideTip(true);
    ui.ShowActionButtonTap();
}

void TutorialLogic::TeachToFireMachineGun(ITutorialUI& ui) {
    if (!ui.IsTipEnabled()) {
        ui.ControllableActionHelp(true);
        ui.ShowTip(Tip(&Tips::GetFireMachineGunText), [this] { Switch(_machineGunTip, false); }, {}, 0.3f, true);
        Play(_prisonersCutScene, 0);
    }
    if (!ui.IsTipShown() || !IsMachineGunFiring)
        return;
    SetState(TutorialState::KillAllFromMachineGun);
    StartRoutine(KillMachineGunTargets());
    ui.HideTip(true);
    ui.ShowControllalbeActionButtonTap();
    ui.ControllableActionHelp(false);
}

void TutorialLogic::UpdateScenery() {
    for (const WayTip& way : _wayTips)
        Switch(way.tip, way.from <= _state && _state <= way.to);
    if (_firstExplosionZone && _firstExplosionZone->IsEntered() && !_firstExplosionEffect->IsActiveSelf()) {
        _firstExplosionEffect->SetActive(true);
        StartRoutine(Explode(_firstExplodable, _firstExplodableDelay));
    }
    if (_coyotaCutSceneZone && _coyotaCutSceneZone->IsEntered())
        Play(_coyotaCutScene, _coyotaCutSceneDelay);
    if (_secondExplosionZone && _secondExplosionZone->IsEntered() && !_secondExplosionAnimator->IsEnabled()) {
        _secondExplosionAnimator->SetEnabled(true);
        StartRoutine(Explode(_secondExplodable, _secondExplodableDelay));
    }
}

Engine::Routine TutorialLogic::Explode(Explodable* explodable, float delay) const {
    co_await Engine::Seconds(delay);
    const Engine::Transform& place = explodable->GetTransform();
    explodable->Explode(place.Position(), place.Rotation(), nullptr);
}

// So that nobody has to hunt for the last one. Whoever looks elsewhere would wonder why the lesson is over.
Engine::Routine TutorialLogic::KillMachineGunTargets() const {
    co_await Engine::Seconds(_bearcatKillDelay);
    constexpr float view = 35; // degrees to either side
    const auto look = [] {
        const Character* own = BattleManager::Instance()->LocalCharacter();
        return own ? own->input->Direction() : 0;
    };
    while (std::abs(Utils::AngleUtils::Normalize180(HeadingTo(_machineGunTargets, look()) - look())) > view)
        co_await Engine::NextFrame();
    if (_bearcatHealth)
        _bearcatHealth->SetValue(0, ImpactDealer::empty);
    for (const Character* target : _machineGunTargets)
        if (!target->Health()->IsDead)
            target->Health()->SetValue(0, ImpactDealer::empty);
}

void TutorialGameLogic::OnPlayerDeathEvent(Player& player, const Health::DeathInfo&) {
    _isLost |= player.ActiveAvatar() && player.ActiveAvatar()->battleLogic->isLocal;
}

TeamId TutorialGameLogic::GetWinner(const Players& players) {
    if (_isLost)
        return TeamId::SWAT;
    const TutorialLogic* tutorial = TutorialLogic::Current();
    if (!tutorial || tutorial->State() != TutorialState::Finish)
        return TeamId::NONE;
    constexpr float pause = 1; // seconds
    if (!_tutorialFinishTime)
        _tutorialFinishTime = NetworkEnviroment::Now();
    if (!HasPassed(*_tutorialFinishTime, pause))
        return TeamId::NONE;
    const Player* own = Battle().GetHumanPlayer();
    return own ? own->teamId : players.front()->teamId;
}

} // namespace Game
