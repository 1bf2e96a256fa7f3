/*
 * Drives what lies over a battle: the camera, the sticks, the result table and a list of
 * components chosen by mission type. Init and Enable filter _components into _activeComponents,
 * and preload, frame update, game over and disable go to that shorter list. In a frame
 * LateUpdateScreen picks a target, moves the camera to it and hands the same target to the
 * components, until IsOver turns true and EndFight hides the signs. The state of the match comes
 * from BattleManager, so Enable and LateUpdateScreen check that there is one before they use it.
 */
#include "ui/battle/GameScreen.h"

#include "account/Account.h"
#include "analytics/BattleAnalytics.h"
#include "battle/BattleAfkWarden.h"
#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "battle/BattlePlayer.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "characters/visual/GameCamera.h"
#include "core/audio/AudioManager.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/LocalSwitch.h"
#include "core/settings/Switches.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/audio/AudioMixer.h"
#include "engine/base/Log.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/SeenMovement.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Application.h"
#include "engine/world/World.h"
#include "guide/IPopups.h"
#include "meta/messages/MatchResults.h"
#include "session/ClientManager.h"
#include "social/Group.h"
#include "ui/battle/GameScreenComponent.h"
#include "ui/battle/HeroEmotionsWheelComponent.h"
#include "ui/battle/ScreenInput.h"
#include "ui/battle/ScreenJoystick.h"
#include "ui/battle/SignRoom.h"
#include "ui/battle/Spectator.h"
#include "ui/battle/buttons/ActionButtonsComponent.h"
#include "ui/battle/displays/Compass.h"
#include "ui/battle/displays/InGameInfo.h"
#include "ui/battle/displays/Score.h"
#include "ui/battle/displays/Timer.h"
#include "ui/battle/icons/CharactersIcons.h"
#include "ui/battle/results/GameResultTable.h"
#include "ui/battle/results/RoundResult.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/TutorialPopup.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

// _activeComponents, _isGameFinished, _survivor and _table are not listed: they are the state of
// the running match and are set by the code below.
REFLECT(GameScreen, AbstractScreen, FIELD(_resultBackGroup), FIELD(_globalGroup), FIELD(_actionButtons),
        FIELD(_charactersIcons), FIELD(_signs), FIELD(_compass), FIELD(_scores), FIELD(_inGameInfo),
        FIELD(_inGameTimer), FIELD(_movementStick), FIELD(_cameraStick), FIELD(_emotions), FIELD(_spectatorController),
        FIELD(_initFromMatchInfoComponents), FIELD(_components), FIELD(_gameCamera), FIELD(_disableDelay),
        FIELD(_ownEndDuration), FIELD(_gameplayAudio), FIELD(_gameplayAudioDisableDelay), FIELD(_mobileSticks),
        FIELD(_leaveButton), FIELD(_tablesRoot), FIELD(_tableTemplate), FIELD(_roundResult))

namespace {

constinit const Engine::WorldLocal<Engine::Ref<GameScreen>> instance;
const LocalSwitch fixedStick("_fixedJoystick", false);

} // namespace

GameScreen* GameScreen::Instance() {
    return instance->Get();
}

// Goes through the stages by hand, and their order counts: Init with the match fills
// _activeComponents, which Preload and Enable then walk through.
GameScreen& GameScreen::OpenAlone(std::string_view templatePath) {
    GameScreen& screen = *Engine::Instantiate(*Engine::Assets::LoadTemplate(templatePath)).GetComponent<GameScreen>();
    screen.SetUp(NavigationNodesCollection::Instance().GetNavigatioNodeIdByScreenType<GameScreen>());
    screen.Init(ClientManager::Instance()->CurrentMatchInfo());
    screen.HandleMandatoryInit();
    screen.HandlePreload(0, -1);
    screen.HandleEnable({});
    return screen;
}

void GameScreen::Awake() {
    *instance = this;
}

void GameScreen::Init() {
    // Until here the field holds the template, afterwards the living copy. A second call would
    // copy the copy.
    _gameCamera = &Engine::Instantiate(*_gameCamera);
    Engine::Scenes::KeepAcrossLoads(_gameCamera->GetSceneObject());
}

namespace {

// Its battery may be empty. Alone against bots the battle waits meanwhile.
void TellOfLostGamepad() {
    // A player who has already gone over to keyboard or touch is not disturbed. The message closes
    // by itself as soon as a joystick has a name again.
    const MappedInputManager& keys = *MappedInputManager::Instance();
    if (keys.ControllerType == Engine::ControllerType::Gamepad)
        Popups().ShowDialogMessage(
            {.message = TextsManager::GetText("gamescreen_gamepad_gone"), .ok = {{}}, .isOver = [&keys] {
                 return !keys.GetFirstJoystickName().empty();
             }});
}

} // namespace

void GameScreen::MandatoryInit() {
    // The empty entries are erased after the loop, so that the logged index still fits the list as
    // it was set up. From {A, null, B} the log names 1 and {A, B} remains.
    for (std::size_t i = 0; i < _components.size(); ++i)
        if (_components[i])
            _components[i]->Init();
        else
            Engine::Log::Error("GameScreenComponent at {0} is NULL", i);
    std::erase(_components, nullptr);
    _leaveButton->onClick.Add(this, &GameScreen::OnHomeButtonClicked);
    // At once, so that the first finger already finds them.
    MappedInputManager::Instance()->currentControllerChange.Add(
        this, [this](Engine::ControllerType, const std::string&) { ShowMobileSticks(); });
    // Losing one of two gamepads gives a count of 1 and no message; the count has to reach 0 while
    // the screen is shown.
    MappedInputManager::Instance()->connectedGamepadCountChange.Add(this, [this](int count) {
        if (count == 0 && IsEnabled() && UIManager::HasInstance())
            TellOfLostGamepad();
    });
    // Components get a plain pointer, null when there is no group. It points into the argument of
    // the event, so they should not keep it.
    Group::Instance().onChanged.Add(
        this, [this](const std::optional<Meta::GroupInfo>& group) { OnGroupChanged(group ? &*group : nullptr); });
}

void GameScreen::Init(const MatchInfo* matchInfo) {
    ShowMobileSticks();
    // Without a match document this step is left out. The list is separate from _components, so a
    // component in it gets the document whether or not the mode uses it.
    if (matchInfo)
        for (Component* component : _initFromMatchInfoComponents)
            component->InitFromMatchInfo(*matchInfo);
    ChooseComponents();
}

void GameScreen::ChooseComponents() {
    // Built anew from the full list, whose order it keeps. Both switches are set in either
    // direction, so that a component kept out of the last match comes back when the next one wants
    // it.
    _activeComponents.clear();
    for (Component* component : _components) {
        // MandatoryInit drops the empty entries, but OpenAlone gets here before that stage.
        if (!component)
            continue;
        const bool takesPart = component->IsEnabledAtMissionType(BattleManager::Instance()->MissionType());
        component->SetEnabled(takesPart);
        component->SetObjectActive(takesPart);
        if (takesPart)
            _activeComponents.push_back(component);
    }
}

void GameScreen::ShowMobileSticks() const {
    // The sticks stay active objects and are only made transparent. They must also let raycasts
    // through, or an unseen stick would take the clicks meant for what lies beneath it.
    const bool isShown = MappedInputManager::Instance()->IsTouchUsed();
    for (Engine::CanvasGroup* stick : _mobileSticks) {
        stick->alpha = isShown ? 1.0f : 0.0f;
        stick->blocksRaycasts = isShown;
    }
}

void GameScreen::Preload(int tabIndex, int dataId) {
    // Relies on Init with the match having chosen the components; neither argument is used.
    for (Component* component : _activeComponents)
        component->OnScreenPreload();
}

void GameScreen::Enable(const EnableSate& state) {
    // With the list emptied, the Disable that follows does not call OnScreenDisable on components
    // that were never enabled.
    if (!BattleManager::Instance()) { // the match was left while the screens changed
        _activeComponents.clear();
        return;
    }
    ChooseComponents(); // this screen may have shown the match before, and ended with it
    // Both are left from the last showing. With the old flag EndFight would not report the end
    // again, and with the old survivor PickSurvivor would not start from the player's own
    // character.
    _isGameFinished = false;
    _survivor = nullptr;
    _globalGroup->Show(Fade::None);
    if (_resultBackGroup)
        _resultBackGroup->Hide(Fade::None);
    const LocalSettings& settings = LocalSettings::Instance();
    // A spectator has no character to move, so his movement stick stays off.
    _movementStick->SetIsEnabled(!settings.IsSpectator);
    _movementStick->IsFixed = fixedStick.IsOn();
    const TutorialLogic* tutorial = TutorialLogic::Current();
    _cameraStick->SetIsEnabled(!tutorial || tutorial->State() != TutorialState::Start); // it teaches to move first
    if (_spectatorController)
        _spectatorController->OnScreenEnable(nullptr);
    // The camera is moved at once and before the components are enabled, so that whatever they
    // place by its view starts from the right picture.
    Character* target = PickTarget();
    _gameCamera->ResetEffects();
    UpdateGameCamera(target, true);
    for (Component* component : _activeComponents)
        component->OnScreenEnable(target);
    WelcomeNewcomer();
}

// Whoever plays for the first time reads how it goes, and the server hears when he has. Who comes late or comes back
// has no time for it.
void GameScreen::WelcomeNewcomer() const {
    // A rating of 0 stands for a player who has not played yet. Spectators, and battles without
    // menus to show the popup, are left out too.
    if (!Vexnet::NetworkEnviroment::IsClient() || !UIManager::HasInstance() || LocalSettings::Instance().IsSpectator ||
        Account::Instance().Rating() != 0)
        return;
    // Counted on the network clock: who enters at 12 seconds gets the popup, who enters at 30 or
    // later has only the message sent for him.
    constexpr GameTime beginning = GameTime::Seconds(30);
    // An emotion message without an emotion serves as the signal.
    const auto tellServer = [] {
        BattleManager::Instance()->SendHeroEmotionMessage({});
    };
    if (Utils::Analitycs::BattleAnalytics::DisconnectsCount() > 0 || ClientManager::Instance()->WasIdleDuringMatch() ||
        Vexnet::NetworkEnviroment::Now() >= beginning)
        return tellServer();
    // The popup may be closed long after this method has returned, so the lambda is captured by
    // copy and the state is asked again: once the match is no longer played, nothing is sent.
    TutorialPopup::Open([tellServer] {
        if (ClientManager::Instance()->State() == ClientManager::ClientState::Playing)
            tellServer();
    });
}

void GameScreen::Disable() {
    // If the screen goes while a popup holds an offline battle, LateUpdateScreen no longer runs to
    // let it go, and time would stay held in the menus.
    Hold(false);
    _movementStick->SetIsEnabled(false);
    _cameraStick->SetIsEnabled(false);
    // The list is emptied before the first call, so a component that causes another call to the
    // screen meanwhile finds nobody in it, and a second Disable reaches no one.
    for (Component* component : std::exchange(_activeComponents, {}))
        component->OnScreenDisable();
    _gameCamera->ApplyDefaultSettings();
    HideResultTable();
    // ShowSigns may have switched the signs or marks off for the fight; the menus need them back.
    if (UIManager::HasInstance())
        UIManager::Instance()->UICameraSetActive(true, true);
    StopBattleSounds();
}

void GameScreen::StopBattleSounds() const {
    if (Utils::AudioManager* audio = Utils::AudioManager::Instance())
        audio->Stop(_gameplayAudio, _gameplayAudioDisableDelay);
}

// The battle and its sounds, but not what lies above it.
void GameScreen::Hold(bool isHeld) const {
    // Sets a state and does not count calls, so LateUpdateScreen can repeat it with the same value
    // in every frame.
    Engine::Application::HoldTime(isHeld);
    for (Engine::AudioMixerGroup* group : _gameplayAudio)
        group->isHeld = isHeld;
}

void GameScreen::OnHomeButtonClicked() {
    // One press leaves one thing. The table comes first, then the first component whose GoBack
    // returns true, as an open emotions wheel does; any_of stops there. Only when nothing was open
    // is the match itself left.
    if (_table)
        _table->Continue();
    else if (std::ranges::any_of(_activeComponents, &Component::GoBack))
        return;
    else if (UIManager::HasInstance())
        AbstractScreen::OnHomeButtonClicked();
    else
        Engine::Application::Quit(); // there are no menus behind it
}

void GameScreen::PrepareForBattle() {
    // Goes through the full list, because a component kept out of the last mode may belong to the
    // next one.
    for (Component* component : _components)
        if (component)
            component->PrepareForBattle();
}

void GameScreen::ProcessMatchDoneEvent(const Meta::MatchDoneEvent& match) {
    // A table that is still there from an earlier result gives way, so that two never lie over
    // each other.
    HideResultTable();
    // The battle stands still behind the table, and its beams and drones would hum on.
    StopBattleSounds();
    _roundResult->HideResult(); // the table says the same
    _table = &Engine::Instantiate(*_tableTemplate, &_tablesRoot->GetTransform());
    _table->SetData(match, match.ratingMatchResults.team);
    _table->ShowTitle();
}

void GameScreen::HideResultTable() {
    if (_table)
        Engine::Destroy(&_table->GetSceneObject());
}

void GameScreen::OnGroupChanged(const Meta::GroupInfo* group) {
    if (IsEnabled())
        for (Component* component : _activeComponents)
            component->OnGroupChanged(group);
}

Character* GameScreen::PickTarget() {
    BattleManager& battle = *BattleManager::Instance();
    if (!LocalSettings::Instance().IsSpectator || !_spectatorController) {
        // Whoever is out goes on to a survivor when his own end has been shown. If the battle
        // finishes before that, he stays where he is; if he already follows somebody, he keeps a
        // target after the finish too.
        battle.SpectatorTarget = HasSeenHisEnd() && (_survivor || !battle.IsGameFinished) ? PickSurvivor() : nullptr;
        return battle.Viewer();
    }
    Character* picked = _spectatorController->PickTarget();
    const Character* before = battle.SpectatorTarget.Get();
    // Stored before the event is raised, so that listeners who ask the battle manager find the new
    // target. A change between two characters of one team raises nothing.
    battle.SpectatorTarget = picked;
    if (!before || (picked && picked->Team() != before->Team()))
        OnSpectatorPickedTarget.Raise();
    return picked;
}

bool GameScreen::HasSeenHisEnd() const {
    const BattleManager& battle = *BattleManager::Instance();
    const Character* own = battle.LocalCharacter();
    // The order of the tests protects the later ones: the character before its player, and the
    // death time before it is read. With the default of 6 seconds, a death at 100 counts as seen
    // from about 106.
    return battle.GameLogic()->HasOneLife() && own && own->Player && own->Health()->IsDead &&
           own->Player->LastDeathTime && HasPassed(*own->Player->LastDeathTime, _ownEndDuration);
}

bool GameScreen::IsReadingByWhom() const {
    return _roundResult->IsToldByKiller() && !HasSeenHisEnd();
}

Character* GameScreen::PickSurvivor() {
    BattleManager& battle = *BattleManager::Instance();
    // PickTarget calls this only after HasSeenHisEnd, which has checked that there is a character
    // of his own, so last is not null.
    Character* last = _survivor ? _survivor.Get() : battle.LocalCharacter();
    // Takes null as well, since a killer may be missing.
    const auto fights = [](const Character* character) {
        return character && character->battleLogic->sync.isActiveAvatar && !character->Health()->IsDead;
    };
    // Stays with the same character as long as he fights, so that the camera does not jump from
    // one to another.
    if (fights(last))
        return last;
    const auto& all = battle.Characters();
    const auto other = std::ranges::find_if(all, fights);
    // Follows the chain of eliminations. If A eliminated the player, he watches A; when B
    // eliminates A, he watches B. If B is out too, the first fighter in the battle's list is
    // taken, and if nobody fights, the view stays on the last one.
    Character* killer = last->Player ? last->Player->LastKiller.Get() : nullptr;
    _survivor = fights(killer) ? killer : other == all.end() ? last : *other;
    return _survivor.Get();
}

bool GameScreen::NeedsPointer() const {
    return IsEnabled() && LocalSettings::Instance().IsSpectator && _spectatorController &&
           _spectatorController->IsCameraFixed();
}

void GameScreen::UpdateGameCamera(Character* target, bool immediately) {
    const BattleManager& battle = *BattleManager::Instance();
    _gameCamera->isTurnedBySpectator =
        LocalSettings::Instance().IsSpectator && _spectatorController && !_spectatorController->IsCameraFixed();
    _gameCamera->UpdateCamera(target, immediately, battle.EnableSnow(), battle.EnableRain(), battle.EnableSkyBox(),
                              battle.LowestHeigth());
    // Signs and buttons keep off the black bars beside the picture.
    const Engine::Rect& picture = _gameCamera->Camera()->rect;
    // The camera's rectangle and the anchors use the same measure: a picture from 0.1 to 0.9 of
    // the width gives anchors at 0.1 and 0.9. Set in every frame, so the signs follow when the
    // picture changes.
    _globalGroup->GetComponent<Engine::RectTransform>()->SetAnchors(picture.Min(), picture.Max());
}

bool GameScreen::IsOver() const {
    const BattleManager& battle = *BattleManager::Instance();
    // Whoever falls just before the finish still gets his time to read. With a death at 100, the
    // finish at 101 and the default delays, the signs would go at 103, but they stay until about
    // 106.
    if (!battle.IsGameFinished || IsReadingByWhom())
        return false;
    // Without a line its clock stands still.
    return !Vexnet::NetworkEnviroment::IsActive() || HasPassed(battle.FinishTime, _disableDelay);
}

// Where there are no menus, the screen stands for itself.
void GameScreen::LateUpdate() {
    // With a UIManager this returns at once; the menu key and the update of the screen are handled
    // here only when there is none.
    if (UIManager::HasInstance() || !IsEnabled())
        return;
    if (MappedInputManager::Instance()->GetButtonDown(MappedConstants::Action::Menu))
        OnHomeButtonClicked();
    LateUpdateScreen();
}

// The player can have the fight without signs; what he is asked or taught and how it ended he reads all the same.
void GameScreen::ShowSigns() const {
    const BattleManager& battle = *BattleManager::Instance();
    const BattleAfkWarden* warden = BattleAfkWarden::SpawnedInstance();
    const bool isWarned = warden && warden->IsKickTimerActive();
    // The choice counts only while the player lives.
    const bool isAsked = Popups().IsAnyPopupVisible() ||
                         (battle.IsLocalPlayerAlive() && ScreenInput::HasSomethingToChoose()); // as out of a box
    const Character* own = battle.LocalCharacter();
    // Ends with HasSeenHisEnd: from then on he watches a survivor, which counts as a fight again,
    // and the signs follow the player's switch.
    const bool isOut = own && own->Health()->IsDead && battle.GameLogic()->HasOneLife() && !HasSeenHisEnd();
    const bool isFight = !battle.IsGameFinished && !isOut && !isAsked && !isWarned && !TutorialLogic::Current();
    UIManager::Instance()->UICameraSetActive(!isFight || Switches::BattleSigns.IsOn(), Switches::BattleMarks.IsOn());
    // After the finish isFight is false and the signs are switched on again. Without this, signs
    // that the player had turned off would appear until EndFight hides them.
    if (battle.IsGameFinished && !Switches::BattleSigns.IsOn() && !IsReadingByWhom())
        _globalGroup->Hide(Fade::None);
}

void GameScreen::LateUpdateScreen() {
    using ClientState = ClientManager::ClientState;
    // The hold below is decided before any return, so a waiting battle goes on in the frame in
    // which the popup closes or the state changes.
    const ClientState state = ClientManager::Instance()->State();
    // Nobody else plays there: it waits while he reads.
    Hold(state == ClientState::Playing && Vexnet::NetworkEnviroment::IsOffline() && UIManager::HasInstance() &&
         Popups().IsAnyPopupVisible());
    if (!BattleManager::Instance())
        return;
    // Outside a match nothing is updated any more and IsOver is not asked, so a finished battle
    // has to be ended here.
    if (state != ClientState::Playing && state != ClientState::PlayingFinishedGame) {
        if (BattleManager::Instance()->IsGameFinished) // and its result came before the screen went by itself
            EndFight();
        return;
    }
    if (UIManager::HasInstance())
        ShowSigns();
    Character* target = PickTarget();
    // Lasts until the method returns, so the camera, the signs and the components all work within
    // it. It needs its name: an unnamed one would end on this line.
    const Engine::SeenMovement::Scope seen;
    UpdateGameCamera(target, false);
    // Asked once, so that the loop and EndFight below agree within the frame. The components come
    // after the camera, whose view they may use to place their signs.
    const bool isOver = IsOver();
    _signs->LookAround(target);
    for (Component* component : _activeComponents)
        if (!isOver || component->UpdateWhenScreenDisabled())
            component->LateUpdateComponent(target, false);
    if (isOver)
        EndFight();
}

void GameScreen::EndFight() {
    // Runs in every frame after the end, but the components hear of it once; Enable clears the
    // flag for the next match.
    if (!std::exchange(_isGameFinished, true))
        for (Component* component : _activeComponents)
            component->OnGameOver();
    _globalGroup->Hide();
    if (_resultBackGroup)
        _resultBackGroup->Show();
}

} // namespace Game::UI
