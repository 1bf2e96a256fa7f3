/*
 * Runs one battle from the loading of the map to the result, for a server, a client that follows
 * it and a match played offline. Modules are made when the map is loaded; then the characters are
 * spawned, the result helper gets the players, and StartBattle opens play. After that one of the
 * three update methods is called per frame, depending on the mode. The game logic holds the rules
 * and names the winner, and modules are told of each stage in the order they were added.
 * FinishBattle closes the match, and OnDestroy gives back the physics layer settings that were
 * changed for it.
 */
#include "battle/BattleManager.h"

#include "abilities/AbstractAbility.h"
#include "account/Account.h"
#include "analytics/BattleAnalytics.h"
#include "analytics/HeatMapAnalytics.h"
#include "analytics/ServerAnalytics.h"
#include "battle/BattleAfkWarden.h"
#include "battle/BattleEntity.h"
#include "battle/BattleHistory.h"
#include "battle/BattleManagerModule.h"
#include "battle/BattlePlayer.h"
#include "battle/BattleTriggers.h"
#include "battle/BattleUIHelper.h"
#include "battle/CharacterSpawner.h"
#include "battle/HeroTriggers.h"
#include "battle/MatchResultHelper.h"
#include "battle/SpawnHelper.h"
#include "battle/loot/LootHelper.h"
#include "battle/royale/BattleRoyaleBattleManagerModule.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/ClientEntity.h"
#include "battle_net/peers/ServerEntity.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "bots/AIConfig.h"
#include "bots/AbstractBehaviour.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/EmotionsLogic.h"
#include "characters/FallLogic.h"
#include "characters/InputLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/visual/BattleSounds.h"
#include "characters/visual/CreativeMode.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleSettings.h"
#include "content/battle/LevelData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/events/GameplayEventData.h"
#include "core/audio/AudioTriggers.h"
#include "core/frame/FramerateCounter.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/device/Preferences.h"
#include "engine/net/UdpHost.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "meta/messages/MatchResults.h"
#include "progression/EventData.h"
#include "session/ClientManager.h"
#include "session/GameMessages.h"
#include "social/Group.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Utils::Analitycs::BattleAnalytics;
using Utils::Analitycs::ServerAnalytics;
using Utils::Analitycs::HeatMap::HeatMapAnalytics;
using Vexnet::NetworkEnviroment;

REFLECT(BattleManager, Engine::Component, FIELD(_testMode), FIELD(_sceneLevelId), FIELD(_sceneGameplayEventId),
        FIELD(_gameLogic, Engine::MayBeMissing), FIELD(_spawners), FIELD(_offlineSpawner), FIELD(_playersUpdatePeriod),
        FIELD(_zombiesUpdatePeriod), FIELD(_killTrigger), FIELD(_assistTrigger), FIELD(_lowestHeight),
        FIELD(_enableSnow), FIELD(_enableRain), FIELD(_enableSkyBox))

namespace {

constexpr int layersCount = 32;

// Index into a flat table of all pairs, row by row: layers 3 and 5 give 3 * 32 + 5 = 101. The pair
// (5, 3) has an entry of its own, 165.
constexpr std::size_t LayerPair(int a, int b) {
    return static_cast<std::size_t>(a * layersCount + b);
}

// A player who comes back to a battle goes on with his counts. False for him.
bool ResetAnalytics() {
    // An offline battle gets a fresh id each time, so it always counts as new.
    const std::string session = NetworkEnviroment::IsClient() ? ClientManager::Instance()->PlayerSessionId()
                                                              : Engine::Format("offlineBattle_{0}", Engine::NewGuid());
    LocalSettings::BattlePrefs& last = LocalSettings::Instance().LastBattlePrefs();
    // An empty session id proves nothing, so it is treated as a new battle even if the stored one
    // is empty as well.
    if (!session.empty() && last.PlayerSessionId() == session)
        return false;
    last.SetPlayerSessionId(session);
    BattleAnalytics::Reset();
    return true;
}

// The tutorial is measured the first time only.
Engine::Routine TrackBattleAttributes(const BattleManager& battle) {
    constexpr const char* wasTutorialTracked = "TutorialPerfTracked";
    const bool isTutorial = TutorialLogic::Current();
    if (isTutorial && Engine::Preferences::GetInt(wasTutorialTracked, 0) != 0)
        co_return;
    // The first measurement, number 0, is taken after five seconds; a battle that ends sooner has
    // none.
    for (int measurement = 0;; ++measurement) {
        co_await Engine::Seconds(5);
        if (battle.IsGameFinished || BattleAnalytics::BattleDisconnected()) {
            // The mark is set only at the end, so a tutorial that was broken off before is
            // measured again next time.
            if (isTutorial)
                Engine::Preferences::SetInt(wasTutorialTracked, 1);
            co_return;
        }
        BattleAnalytics::TrackBattleAttributes(measurement, battle.RemainingTime().InMilliseconds(),
                                               NetworkEnviroment::IsClient());
    }
}

void ReportStart(BattleManager& battle, bool isNew) {
    const bool isOnline = NetworkEnviroment::IsClient();
    // The player himself is taken off the group: a group of three means two squadmates.
    const int squadmates = isOnline ? GroupInfoExtensions::GroupSize(Group::Instance().Info()) - 1 : 0;
    // A return is checked twice, by the stored session and by the client manager, so that one
    // match is not reported as started again.
    if (isNew && !TutorialLogic::Current() && (!isOnline || !ClientManager::Instance()->IsReturnedToBattle))
        BattleAnalytics::MatchStarted(battle.Level(), isOnline, squadmates, battle.ActiveModules());
    if (!LaunchParams::WithoutMeta())
        battle.StartRoutine(TrackBattleAttributes(battle));
}

// What a bot plays in somebody's place is not his.
void CountPlayTime(BattleManager::Player& player) {
    if (player.aiControlled && !player.isBot)
        return;
    const float passed = Engine::Time::DeltaTime();
    // The cast turns a negative preset into a huge number, so this one comparison keeps out both
    // ends of the range.
    if (const auto preset = static_cast<std::size_t>(player.activePreset); preset < player.presets.size())
        player.presets[preset].usageTime += passed;
    // This goes on while he is dead or has no avatar; only the duration below needs a living one.
    player.InGameDuration += passed;
    if (const Character* avatar = player.ActiveAvatar(); avatar && !avatar->Health()->IsDead)
        player.InGameAliveDuration += passed;
}

// Whoever uses his ultimate ability says something.
void ListenToUltimates(const std::vector<Character*>& characters) {
    // Characters without the trigger component are passed over. The handler holds a bare pointer
    // to the character, whose own component holds the handler.
    for (Character* character : characters)
        if (auto* trigger = character->GetComponent<TriggerHeroEmotionComponent>())
            trigger->OnTrigger.Add([character](const auto&) {
                for (const auto* slot : {character->firstAbility, character->secondAbility})
                    if (slot && slot->Ability())
                        slot->Ability()->PlayUltimateVoiceLine(*character); // the other one has none
            });
}

} // namespace

BattleManager::BattleManager() = default;
BattleManager::~BattleManager() = default;

void BattleManager::Awake() {
    Singleton::Awake();
    if (NetworkEnviroment::IsHost()) {
        // Only a host keeps a history, so on a client both pointers stay null. The tracker refers
        // to the history and must be made after it.
        _history = std::make_unique<BattleHistory>();
        _tracker = std::make_unique<BattleTracker>(*_history);
    }
    if (IsOfflinePlaytest() && !HeatMapAnalytics::HasInstance())
        Engine::SceneObject::Create("HeatMapGO").AddComponent<HeatMapAnalytics>();
    _spawnHelper = std::make_unique<SpawnHelper>(_spawners, _playersUpdatePeriod, _zombiesUpdatePeriod);
    _battleUIHelper = std::make_unique<Game::BattleUIHelper>();
    // The routine waits for the next frame before it decides anything, so the rest of Awake is
    // done by then.
    StartRoutine(Initialize());
    OnHeroEmotionMessage.Add(&CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion);
    // OnDestroy undoes this under the same conditions; change both together.
    if (!LaunchParams::ReleaseVersion && NetworkEnviroment::IsHost())
        _gameLogic->SubscribeToCheats();
    // Must be called in every mode, not just for clients, since OnDestroy compares against the
    // table that is filled here.
    KeepPhysicsLayers();
    if (NetworkEnviroment::IsClient())
        EndPhysics();
    if (NetworkEnviroment::IsServer()) {
        // Nobody listens on a server, so sounds that would start by themselves are removed,
        // inactive ones included.
        for (Utils::AudioPlayOnStart* sound : Engine::Scenes::FindObjects<Utils::AudioPlayOnStart>(true))
            Engine::Destroy(sound);
        OnCheatMessage.Add(this, &BattleManager::MarkCheats);
    }
    // A client must not simulate on its own, or its world would drift from what the server sends.
    Engine::Physics::SetAutoSimulation(NetworkEnviroment::IsHost());
    if (ISessionScreens* screens = Screens())
        screens->PrepareForBattle();
}

// A server has none.
ISessionScreens* BattleManager::Screens() {
    return ClientManager::HasInstance() && !NetworkEnviroment::IsServer() ? &ClientManager::Instance()->Screens()
                                                                          : nullptr;
}

void BattleManager::OnDestroy() {
    // The collision matrix belongs to the whole program and outlives the scene. Without this the
    // next scene would inherit the client's reduced one; pairs that did not change are left alone.
    for (int a = 0; a < layersCount; ++a)
        for (int b = 0; b < layersCount; ++b)
            if (const bool didMeet = _physicsLayersCollison[LayerPair(a, b)];
                didMeet != Engine::Physics::DoLayersCollide(a, b))
                Engine::Physics::SetLayersCollide(a, b, didMeet);
    // The logic may already be gone when the scene is torn down, hence the check.
    if (!LaunchParams::ReleaseVersion && NetworkEnviroment::IsHost() && _gameLogic)
        _gameLogic->UnsubscribeFromCheats();
    if (Vexnet::NetworkConfig::HasInstance())
        Vexnet::NetworkConfig::Instance().OverrideMsInFixedUpdate = 0;
    if (ISessionScreens* screens = Screens())
        screens->UICameraSetActive(true, true);
    Singleton::OnDestroy();
}

// Who only follows the match gets all movement from the server.
void BattleManager::EndPhysics() {
    for (Engine::Rigidbody* body : Engine::Scenes::FindObjects<Engine::Rigidbody>(true))
        Engine::Destroy(body);
    // Only triggers go; solid colliders stay in the scene.
    for (Engine::Collider* collider : Engine::Scenes::FindObjects<Engine::Collider>(true))
        if (collider->IsTrigger())
            Engine::Destroy(collider);
}

void BattleManager::KeepPhysicsLayers() {
    const auto played = static_cast<std::uint32_t>(BattleSettings::Instance().clientPhysicsLayers);
    // The whole table is saved before the first pair is changed, so it holds the state from before
    // the battle.
    for (int a = 0; a < layersCount; ++a)
        for (int b = 0; b < layersCount; ++b)
            _physicsLayersCollison[LayerPair(a, b)] = Engine::Physics::DoLayersCollide(a, b);
    if (!NetworkEnviroment::IsClient())
        return;
    for (int a = 0; a < layersCount; ++a)
        for (int b = 0; b < layersCount; ++b)
            if (((played >> a | played >> b) & 1) == 0)
                Engine::Physics::SetLayersCollide(a, b, false);
}

// A level that is opened by itself starts a match of its own.
Engine::Routine BattleManager::Initialize() {
    // Gives whoever loaded the scene a frame to start networking or a match, which the checks
    // below would then notice.
    co_await Engine::NextFrame();
    // Where there are menus, the match that it is for has been left.
    if (LaunchParams::Server() || NetworkEnviroment::IsActive() || ClientManager::Instance()->HasScreens() ||
        !ClientManager::Instance()->IsIdle())
        co_return;
    _spawnHelper->Init(_offlineSpawner);
    // The id set in the scene goes first. If it has no data, the first level with this scene's
    // name is taken; if there is none either, the unknown id is passed on.
    Data::LevelId level = _sceneLevelId;
    if (!LevelIdExtensions::GetData(level))
        for (const LevelData* data : LevelsDataCollection::Instance().GetItems())
            if (data->sceneName == Engine::Scenes::Active().Name()) {
                level = data->LevelId();
                break;
            }
    // The player joins the team of the first spawner, so the scene needs at least one.
    ClientManager::Instance()->EnterOfflineMatch(level, _spawners[0]->teamId, true);
}

// A level without data counts as a deathmatch, so the mission type always has a value.
void BattleManager::SetLevelId(Data::LevelId levelId) {
    _levelId = levelId;
    const LevelData* level = Level();
    _missionType = level ? level->missionType : Game::MissionType::Deathmatch;
}

LevelData* BattleManager::Level() const {
    return LevelIdExtensions::GetData(_levelId);
}

// The modules are created first, so that they hear of the loaded map as well.
void BattleManager::ProcessMapLoaded(const MatchInfo& matchInfo) {
    PrepareBattleManagerModules(matchInfo);
    for (IBattleManagerModule* module : _activeModules)
        module->ProcessMapLoaded(matchInfo);
}

// The order here is the order of all later calls: modules of the level, then those of the event,
// then battle royale.
void BattleManager::PrepareBattleManagerModules(const MatchInfo& matchInfo) {
    if (const LevelData* level = LevelIdExtensions::GetData(Data::LevelId(matchInfo.LevelId)))
        AddModules(level->BattleModules());
    MatchEventId = matchInfo.matchEventId;
    GameplayEventData* event = EventData::FindGameplayEvent(MatchEventId);
    // In test mode the event set in the scene stands in when the match brings none.
    if (!event && _testMode)
        event = GameplayEventIdExtensions::GetData(_sceneGameplayEventId);
    MatchEventData = BattleEventData(event);
    if (event)
        AddModules(event->BattleModules());
    if (matchInfo.matchType == Meta::MatchType::BattleRoyale)
        _activeModules.push_back(&GetSceneObject().AddComponent<BattleRoyale::BattleRoyaleBattleManagerModule>());
}

// The templates are only copied, so what a module changes during a match does not touch the asset.
void BattleManager::AddModules(const std::vector<BattleManagerModuleBehaviour*>& templates) {
    for (const BattleManagerModuleBehaviour* module : templates)
        _activeModules.push_back(&Engine::Instantiate(*module));
}

// The modules get the list of spawned players, which must be filled before. The event at the end
// passes on the players as they came in.
void BattleManager::SpawnBattleObjects(const Players& players, const MatchInfo& matchInfo) {
    _players = _spawnHelper->SpawnCharacters(players, matchInfo);
    for (IBattleManagerModule* module : _activeModules)
        module->SpawnBattleObjects(_players, matchInfo);
    FillTeams();
    OnSpawnBattleObjects.Raise(players, matchInfo);
}

// Neither the player list nor the teams are filled here, unlike on the side that spawns the
// characters itself.
void BattleManager::ClientSpawnBattleObjects(const MatchInfo& matchInfo) {
    _spawnHelper->ClientSpawnCharacters(matchInfo);
    for (IBattleManagerModule* module : _activeModules)
        module->ClientSpawnBattleObjects(matchInfo);
    OnClientSpawnBattleObjects.Raise(matchInfo);
}

void BattleManager::SetupPlayers(std::shared_ptr<const MatchInfo> matchInfo) {
    // The info is read before the pointer is moved into the helper; the other way round it would
    // be null here.
    if (NetworkEnviroment::IsServer())
        ServerAnalytics::SetMatchInfo(*matchInfo);
    // The helper is given the spawned players, so SpawnBattleObjects has to come first.
    _matchResultHelper = std::make_unique<Game::MatchResultHelper>(std::move(matchInfo), _players);
}

void BattleManager::ProcessMatchLoadingFinished(const MatchInfo& matchInfo) {
    for (IBattleManagerModule* module : _activeModules)
        module->ProcessMatchLoadingFinished(matchInfo);
}

void BattleManager::StartBattle() {
    // Modules start before the characters are gathered and before anybody is respawned.
    for (IBattleManagerModule* module : _activeModules)
        module->StartBattle();
    // A server must not touch the stored session or the counts of a player, so the reset is
    // skipped there.
    const bool isNew = !NetworkEnviroment::IsServer() && ResetAnalytics();
    // References in the world may point to objects that are gone, so empty ones are left out. All
    // characters are gathered before the steps below that use the list.
    for (const Engine::Ref<Character>& character : *NetworkEnviroment::World().GetComponents<Character>())
        if (character)
            _characters.push_back(character.Get());
    if (NetworkEnviroment::IsHost())
        for (const auto& player : _players)
            _gameLogic->RespawnPlayer(player.get(), false);
    if (NetworkEnviroment::IsClient())
        ListenToUltimates(_characters);
    std::copy_if(_characters.begin(), _characters.end(), std::back_inserter(_localCharacters),
                 [](const Character* character) { return character->battleLogic->isLocal; });
    _gameLogic->StartBattle();
    if (NetworkEnviroment::IsServer())
        ServerAnalytics::OnMatchStart(*this);
    else
        ReportStart(*this, isNew);
    // The rules decide whether idle players are watched, and Spawn may still return null when the
    // match needs no warden.
    if (_gameLogic->HasProperty(AbstractGameLogic::Property::NeedAFKWarden))
        if (BattleAfkWarden* warden = BattleAfkWarden::Spawn(&GetTransform()))
            warden->InitilizeListeners();
    if (TutorialLogic* tutorial = TutorialLogic::Current())
        tutorial->Init();
    if (LaunchParams::CreativeVersion && !NetworkEnviroment::IsServer()) {
        if (!CreativeModeController::Instance())
            Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/CreativeCamera"));
        CreativeModeController::Instance()->Init();
    }
    // Set before the event is raised, so that its listeners already see a started game.
    IsGameStarted = true;
    if (isNew) // and not for who comes back
        BattleSounds::PlayStart();
    OnGameStart.Raise();
}

// This way in is for a client, whose winner comes with the message and is not worked out here.
void BattleManager::FinishBattle(const GameResultMessage& message) {
    FinishBattle(message.winnerTeam);
}

// The logic and the modules finish while the match still counts as running, so what they log on
// the way is still accepted by the history.
void BattleManager::FinishBattle(TeamId winnerTeam) {
    _gameLogic->FinishBattle(winnerTeam);
    BattleAfkWarden::Despawn();
    for (IBattleManagerModule* module : _activeModules)
        module->FinishBattle(winnerTeam);
    Engine::Log::Info("Round winner = {0}", Engine::EnumName(winnerTeam));
    if (CreativeModeController::HasInstance())
        CreativeModeController::Instance()->DisableSystem();
    // The flag, the winner and the time are all set before the event, whose listeners may read
    // them.
    IsGameFinished = true;
    WinnerTeam = winnerTeam;
    FinishTime = NetworkEnviroment::Now();
    OnGameEnd.Raise();
    if (NetworkEnviroment::IsServer())
        ServerAnalytics::OnMatchFinish(*this);
    // The heat map goes last, after the listeners of the end have been called.
    if (HeatMapAnalytics::HasInstance())
        Engine::Destroy(&HeatMapAnalytics::Instance()->GetSceneObject());
    // A training match has no server to send a result, so an event with just the match type is
    // made up for the analytics.
    if (!TutorialLogic::Current() && NetworkEnviroment::IsOffline() && ClientManager::Instance()->IsTraining()) {
        Meta::MatchDoneEvent training;
        training.matchType = Meta::MatchType::Training;
        BattleAnalytics::MatchFinished(training, false, false, 0, _activeModules);
    }
}

// Once the match is finished this does nothing, so a winner is declared only once from here. NONE
// means that play goes on.
void BattleManager::UpdateRules() {
    if (IsGameFinished)
        return;
    _gameLogic->UpdateLogic();
    if (const TeamId winner = _gameLogic->GetWinner(_players); winner != TeamId::NONE)
        FinishBattle(winner);
}

// Bots think no more often on a fast screen, where some frames pass without a step.
static bool HasStepped() {
    const Engine::Clock& clock = Engine::World::Current().clock;
    // The time since the latest step. If it is shorter than the frame, the step fell into this
    // frame. With steps of 0.02 and step 50 at 1.0, a frame of 0.008 that ends at 1.005 has
    // stepped, and the next one, ending at 1.013, has not.
    const double sinceStep = clock.time - static_cast<double>(clock.fixedStep) * Engine::World::FixedDeltaTime;
    // The small margin keeps a step right at the border from being counted in two frames because
    // of rounding.
    return sinceStep < clock.deltaTime - 1e-6;
}

void BattleManager::UpdateOfflineBattle(const PlayerInput& playerInput, const PlayerActionInput& actionInput) {
    if (!IsUpdateEnabled)
        return;
    UpdateRules();
    // The tutorial may change the input, so it works on a copy, and before the copy is applied to
    // the character.
    PlayerInput input = playerInput;
    if (TutorialLogic* tutorial = TutorialLogic::Current())
        tutorial->UpdateTutorial(input);
    // While a bot plays for the local player, his own input is ignored.
    if (IsLocalPlayerAlive() && !LocalCharacter()->Player->aiControlled) {
        CharacterLogic::InputLogic& logic = *LocalCharacter()->input;
        logic.ApplyInput(input);
        logic.ApplyActionInput(actionInput);
    }
    for (const auto& player : _players)
        CountPlayTime(*player);
    _battleUIHelper->Update();
    // Bots and the characters' update ticks move on only in frames with a step, while input and
    // the rules are handled in each frame.
    if (HasStepped()) {
        _gameLogic->UpdateAI();
        _gameLogic->UpdateCharactersUpdateTicks();
    }
    CheckRBS();
    OnGameUpdate.Raise();
}

// A client works out no rules and no bots; it only tells its listeners that a frame has passed.
void BattleManager::UpdateClientBattle() {
    if (IsUpdateEnabled)
        OnGameUpdate.Raise();
}

void BattleManager::UpdateServerBattle(const std::vector<std::string>& connectedPlayers) {
    if (!IsUpdateEnabled)
        return;
    UpdateRules();
    // Players are matched to connections by id, and bots go through the same update as people.
    for (const auto& player : _players)
        UpdateServerPlayer(*player, std::find(connectedPlayers.begin(), connectedPlayers.end(), player->id) !=
                                        connectedPlayers.end());
    // UpdateRules may have ended the match just now, so the flag is asked again. Bots then stop,
    // but the update ticks go on.
    if (!IsGameFinished)
        _gameLogic->UpdateAI();
    _gameLogic->UpdateCharactersUpdateTicks();
    CheckRBS();
    ServerAnalytics::SetFPS(Utils::FramerateCounter::Instance()->FPS());
    OnGameUpdate.Raise();
}

void BattleManager::UpdateServerPlayer(Player& player, bool isConnected) {
    constexpr float patience = 0.3f; // seconds
    const GameTime silence = NetworkEnviroment::Now() - player.lastInputTime;
    // Worked out anew each time, so a player who reconnects or sends input again gets his
    // character back at once.
    player.aiControlled = LaunchParams::ForcedAI() || !isConnected ||
                          silence > GameTime::Milliseconds(static_cast<int>(Engine::UdpSettings().disconnectTimeout));
    Character* avatar = player.ActiveAvatar();
    if (!player.aiControlled && avatar && !avatar->Health()->IsDead &&
        !(avatar->fallLogic && avatar->fallLogic->BlockInput())) {
        // Whose line is silent waits where he is.
        avatar->input->ApplyInput(HasPassed(player.heardAt, patience)
                                      ? PlayerInput{.direction = player.lastInput.direction}
                                      : player.lastInput);
        avatar->input->ApplyActionInput({}); // for the presses that still wait
    }
    // Called after aiControlled has been set, because it decides whether this time counts for the
    // player.
    CountPlayTime(player);
}

// Things that fell out of the world would spoil every ray.
void BattleManager::CheckRBS() {
    constexpr float farthest = 10000;
    constexpr std::uint64_t pause = 60; // frames
    // The check runs on every 60th frame, about once a second at 60 frames per second.
    if (Engine::World::Current().clock.frame % pause != 0)
        return;
    // The bodies are gathered at the first check only, as searching the whole scene is costly.
    // They are held as references that turn empty when a body is destroyed.
    if (!std::exchange(_areBodiesKnown, true))
        for (Engine::Rigidbody* body : Engine::Scenes::FindObjects<Engine::Rigidbody>(true))
            _rbs.push_back(body);
    const auto isIn = [](const Engine::Vector3& place) {
        // A coordinate that is not a number fails each comparison, so such a body counts as
        // outside, too.
        return std::abs(place.x) <= farthest && std::abs(place.y) <= farthest && std::abs(place.z) <= farthest;
    };
    for (const Engine::Ref<Engine::Rigidbody>& body : _rbs) {
        // A body that has been switched off is skipped, so it is reported once and not at every
        // check.
        if (!body || isIn(body->Position()) || !body->IsActiveSelf())
            continue;
        body->SetObjectActive(false);
        Engine::Log::Error("Rigidbody have incorrect position that lead to raycast bugs");
        Engine::Log::Error("{0}", body->GetSceneObject().name);
    }
}

// Such a playtest is a server that was started without the meta game.
bool BattleManager::IsOfflinePlaytest() {
    return LaunchParams::WithoutMeta() && NetworkEnviroment::IsServer();
}

// May be asked before there is any game logic; the answer is then a default time.
GameTime BattleManager::RemainingTime() const {
    return _gameLogic ? _gameLogic->GetRemainingTime() : GameTime();
}

bool BattleManager::ShouldDisplayTimerOvertimeLabel() const {
    return _gameLogic && _gameLogic->ShouldDisplayTimerOvertimeLabel();
}

void BattleManager::SwapGameLogic(AbstractGameLogic* newLogic) {
    // Without a replacement the current rules stay in force.
    if (!newLogic) {
        Engine::Log::Error("SwapGameLogic execution failure: newGameLogic is NULL");
        return;
    }
    // The old logic has to let go of the cheats before it is destroyed, and is replaced only after
    // that.
    _gameLogic->UnsubscribeFromCheats();
    newLogic->SubscribeToCheats();
    Engine::Destroy(_gameLogic.Get());
    _gameLogic = newLogic;
}

// The modules change the same context one after another, so a later one sees, and may override,
// what the earlier ones did.
void BattleManager::ModifyAIContext(AI::AIContext& context) {
    for (IBattleManagerModule* module : _activeModules)
        module->ModifyAIContext(context);
}

} // namespace Game
