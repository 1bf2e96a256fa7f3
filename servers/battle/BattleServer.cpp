/*
 * Runs one match in a world of its own, from loading through a countdown and the battle to its
 * result. Step drives it: it loads the level in parts, then takes in messages, moves the battle
 * and lets the network send. With a secret the match is known from the start and players need a
 * ticket; without one the first client's own data completes the match, and loading begins then.
 * The public calls enter the battle's world by a Scope first, because network, battle and time are
 * reached by static calls.
 */
#include "servers/battle/BattleServer.h"

#include "battle/BattlePlayer.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/BuiltInMessages.h"
#include "battle_net/GameMessageType.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "engine/assets/Assets.h"
#include "engine/device/Storage.h"
#include "engine/scene/Scene.h"
#include "engine/world/Time.h"
#include "meta/Wire.h"
#include "servers/Ticket.h"
#include "session/AuthData.h"
#include "session/DataConverters.h"
#include "session/GameMessages.h"
#include "session/InputMessages.h"
#include "session/MatchInfoExtensions.h"
#include "session/ServerRespawnState.h"
#include "session/WorldStateExtensions.h"

#include <algorithm>
#include <cmath>

using namespace Game;
using Vexnet::NetworkEnviroment;
using Vexnet::ServerEntity;
using Vexnet::UDPSendType;

namespace {

ServerEntity& Server() {
    return NetworkEnviroment::Server();
}

template <class Message, class Fill>
void Tell(std::string_view playerId, Fill fill) {
    // Filled before it is sent, as sending moves it away.
    auto message = Vexnet::GetMessage<Message>();
    fill(*message);
    Server().SendMessage(std::move(message), playerId, UDPSendType::Reliable);
}

// Null for who only watches, and before there is a battle.
BattleManager::Player* FindPlayer(std::string_view playerId) {
    if (const BattleManager* battle = BattleManager::Instance())
        for (const auto& player : battle->GetPlayers())
            if (player->id == playerId)
                return player.get();
    return nullptr;
}

// 0 where nobody has one, or he still fights for it.
int PlaceOf(std::string_view playerId) {
    // Needs a battle, unlike FindPlayer. Who only watches has no character and gets 0.
    const BattleManager& battle = *BattleManager::Instance();
    const Character* character = battle.GetCharacter(playerId);
    return character ? battle.GameLogic()->GetPosition(*character->Player) : 0;
}

std::vector<std::string> ConnectedPlayers() {
    // Spectators are among them; UpdateBattle tells them apart by their lack of a character.
    std::vector<std::string> ids;
    for (const ServerEntity::PlayerConnection& slot : Server().Connections())
        if (slot.IsActiveAuthedAndLoaded())
            ids.push_back(slot.playerId);
    return ids;
}

// Pressed while his line was silent, so he doesn't mean it any more. A press that was lost once comes in time on a slow
// line, too.
bool IsOutdated(int packetTime) {
    constexpr float longest = 1; // seconds
    // A press from 5000 ms still counts at 5.8 s of game time, but not at 6.2 s.
    return HasPassed(GameTime::Milliseconds(packetTime), longest);
}

// As if its button was pressed. It says nothing of the one that fires.
void UseAbility(Character* character, const HeroAbilityMessage& wish) {
    using Ability = TriggerHeroAbilityComponent::AbilityType;
    // At most one of the three buttons gets set. Another type of ability sets none, and the wish
    // is dropped below.
    PlayerActionInput input;
    input.firstAbilityButton = wish.abilityType == Ability::FirstAbility;
    input.secondAbilityButton = wish.abilityType == Ability::SecondAbility;
    input.dashButton = wish.abilityType == Ability::DashAbility;
    if (!character || input.IsEmpty())
        return;
    // All three get the same aim, so it needn't be asked here which button it belongs to.
    for (auto aim : {&PlayerActionInput::firstAbilityParamsInputModifier,
                     &PlayerActionInput::secondAbilityParamsInputModifier, &PlayerActionInput::dashParamsInputModifier})
        input.*aim = wish.abilityParamsInputModifier;
    // Set after the check for an empty input, which is to judge the wish alone. Left out, the
    // input would say that the fire button is up while he still aims by hand.
    input.fireButton = character->weapon->IsInManualAimMode();
    character->input->ApplyActionInput(input);
}

} // namespace

BattleServer::BattleServer(MatchInfo match, std::string secret, const std::function<void()>& prepare)
    : _match(std::move(match)), _secret(std::move(secret)) {
    // The day is that of the world around it; the settings there are none of its business.
    const bool isAmongOthers = Engine::World::HasCurrent();
    // Folder and time are read before the Scope below, since after it the same calls would mean
    // the battle's own world.
    const std::string folder = isAmongOthers ? Engine::Storage::Folder() + "/battles" : "";
    if (isAmongOthers)
        world.clock.utcAtStart = Engine::Time::UtcNow();
    Engine::World::Scope scope(world);
    if (isAmongOthers)
        Engine::Storage::SetFolder(folder);
    if (prepare)
        prepare();
    LaunchParamsData& params = *Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData();
    params.Data().server = true;
    params.Data().forcedAI = false;
    params.Data().withoutMeta = _secret.empty();
    LaunchParams::Init(params);

    NetworkEnviroment::Init(Vexnet::NetworkType::Server, Vexnet::NetworkConfig::Instance());
    // Port 0 lets the system choose a free one, which is read back below for whoever sends players
    // here.
    Server().InitHost(0, NetworkEnviroment::Settings().MaxServerConnectionsCount());
    Server().onConnect.Add({this, &BattleServer::OnConnect});
    _port = Server().Port();
    Server().onAuth.Add({this, &BattleServer::OnAuth});
    Server().onPlayerLoaded.Add({this, &BattleServer::OnPlayerLoaded});
    Server().onDisconnect.Add([](const ServerEntity::DisconnectData& data) {
        if (BattleManager::Player* player = FindPlayer(data.playerId))
            player->TrackDisconnect();
    });
    Server().onMessageReceived = {this, &BattleServer::OnMessage};
    // Without a secret the match still lacks its player, so OnAuth begins the level.
    if (!_secret.empty())
        BeginLevel();
}

BattleServer::~BattleServer() {
    // The network to shut down is that of this battle, not of the world around it.
    Engine::World::Scope scope(world);
    NetworkEnviroment::Shutdown();
}

void BattleServer::BeginLevel() {
    Engine::Scenes::Load(LevelIdExtensions::GetData(Data::LevelId(_match.LevelId))->sceneName);
    // While this is above 0, Step does nothing but load.
    _partsLeft = 3;
}

// With each step one, as other battles and everybody who asks the servers something wait meanwhile.
void BattleServer::LoadPart() {
    // It comes with the scene. Until it is there the world only steps, and no part is counted.
    BattleManager* const battle = BattleManager::Instance();
    if (!battle) {
        world.Step(Engine::World::FixedDeltaTime);
        return;
    }
    Vexnet::WorldState& state = NetworkEnviroment::World();
    // Counts 3, 2, 1, 0 over three steps: first the map, then the world's state and the objects,
    // at last the players. Each part builds on the one before.
    if (--_partsLeft == 2) {
        battle->SetLevelId(Data::LevelId(_match.LevelId));
        battle->ProcessMapLoaded(_match);
    } else if (_partsLeft == 1) {
        state.Init(false);
        state.onPreparation.Add({this, &BattleServer::OnPreparation});
        // Held at 1 while the objects are spawned and lowered to 0 after that, so the preparation
        // isn't due before they exist.
        state.SetCountdownUntilPreparation(1);
        const BattleManager::Players players = _match.BattlePlayers();
        // The callback keeps a copy of the id, as it is called long after this loop.
        for (const auto& player : players)
            player->patchState.SetPatchReceiveCallback([id = player->id](Data::PatchId patch) {
                Tell<PatchMessage>(id, [&](auto& message) { message.patchId = patch; });
            });
        ServerRespawnState::InitAndChangeActivePresets(players);
        battle->SpawnBattleObjects(players, _match);
        state.SetCountdownUntilPreparation(state.CountdownUntilPreparation() - 1);
    } else {
        battle->SetupPlayers(std::make_shared<MatchInfo>(_match));
        battle->ProcessMatchLoadingFinished(_match);
    }
}

void BattleServer::OnPreparation() {
    WorldStateExtensions::PrepareComponents(NetworkEnviroment::World());
}

// Who only watches comes under his name with the ticket behind it.
bool BattleServer::HasTicket(const ServerEntity::AuthData& data) const {
    // A spectator's ticket has to come off before the hash is made again: a name of 3 letters with
    // its 32 behind it is cut from 35 to 3. An empty ticket cuts nothing and matches nothing, for
    // a true one has 32 characters.
    std::string playerId = data.playerId;
    if (playerId.ends_with(data.playerSessionId))
        playerId.resize(playerId.size() - data.playerSessionId.size());
    return data.playerSessionId == TicketFor(playerId, _secret);
}

void BattleServer::OnConnect(const ServerEntity::ConnectData& data) {
    constexpr double patience = 5; // seconds; a client says at once who it is
    // In real time, so that the patience doesn't depend on how fast the battle's steps follow each
    // other.
    _silentUntil[data.connectionId] = Engine::Time::RealTime() + patience;
}

// They would take the players' places.
void BattleServer::DropSilentLines() {
    // A late line leaves the list in any case, but is cut only where it is still connected; it may
    // have gone by itself. OnAuth takes out whoever has spoken.
    std::erase_if(_silentUntil, [](const auto& line) {
        const bool isLate = Engine::Time::RealTime() > line.second;
        if (isLate && Server().GetConnection(line.first))
            Server().Disconnect(line.first);
        return isLate;
    });
}

void BattleServer::OnAuth(const ServerEntity::AuthData& data) {
    // Before the ticket is looked at, so that a refused line isn't cut a second time by
    // DropSilentLines.
    _silentUntil.erase(data.connectionId);
    if (!_secret.empty()) {
        if (!HasTicket(data))
            Server().Disconnect(data.connectionId);
        return;
    }
    // Without a secret the client brings his own gear, which is written into the match's first
    // player. That one has to be in the match already.
    AuthExtraData extra;
    extra.Deserialize(data.playerData);
    PlayerData& player = _match.Players[0];
    player.PlayerId = data.playerId;
    player.ActivePreset = extra.activePreset;
    player.SetEquippedHeroEmotionIds(extra.equippedHeroEmotionIds);
    // His presets replace those that the match came with, instead of standing behind them.
    player.Presets.clear();
    for (const BattleManager::Player::Gear& gear : extra.presets)
        player.Presets.push_back(DataConverters::ToPlayerDataPreset(gear));
    BeginLevel();

    // The client gets the completed match back, split into several messages.
    Engine::ByteWriter document;
    Meta::Wire::Write(document, MatchInfoExtensions::Convert(_match));
    for (auto& part : Vexnet::PartialBinaryArrayMessage::PackData(document.Bytes()))
        Server().SendMessage(std::move(part), data.connectionId, UDPSendType::Reliable);
}

void BattleServer::OnPlayerLoaded(const ServerEntity::PlayerLoadedData& data) {
    ServerRespawnState::HandleNewConnect(data.playerId);
    BattleManager::Player* player = FindPlayer(data.playerId);
    // The first time he loads, insert succeeds and nothing is counted; a second time finds his id
    // and makes it 1 reconnect. Spectators are neither kept nor counted.
    if (player && !_visitors.insert(data.playerId).second)
        ++player->ReconnectsCount;
    // He comes into a running battle and missed what Start sent, so he gets the present time
    // instead of 0.
    if (_isRunning) {
        Tell<StartGameMessage>(data.playerId,
                               [](auto& message) { message.serverTime = NetworkEnviroment::Now().InMilliseconds(); });
        if (player)
            BattleManager::Instance()->GameLogic()->WelcomeBack(*player);
        if (_isResultSent || PlaceOf(data.playerId) > 0) // he missed it on his way
            TellResult(data.playerId);
        return;
    }
    // Whoever loads for longer doesn't keep the others waiting anew.
    const GameTime now = NetworkEnviroment::Now();
    // The first who loads sets the start for all, unless Begin has set it already.
    if (!_startTime)
        _startTime = now + GameTime::Seconds(countdown);
    // Rounded up, so 2.3 seconds are told as 3. A start that is already due gives 0, not a
    // negative number.
    const int left = static_cast<int>(std::ceil((*_startTime - now).InSeconds()));
    Tell<GameStartCountdownMessage>(data.playerId, [&](auto& message) { message.duration = std::max(0, left); });
}

// True means that the message has been dealt with, even if it was refused or broken; false that
// its type isn't known here.
bool BattleServer::OnMessage(const ServerEntity::MessageReceivedData& data) {
    BattleManager& battle = *BattleManager::Instance();
    switch (static_cast<GameMessageType>(data.msgType)) {
    case GameMessageType::PlayerInput:
        battle.HandlePlayerInput(Vexnet::ReadMessage<PlayerInputMessage>(data.stream, data.packetTime)->input,
                                 data.playerId, GameTime::Milliseconds(data.packetTime));
        return true;
    case GameMessageType::PlayerActionInput: {
        const auto pressed = Vexnet::ReadMessage<PlayerActionInputMessage>(data.stream, data.packetTime);
        // An outdated input isn't dropped as a whole. Its presses go, but the state of the fire
        // button stays, for otherwise a weapon could go on firing after the button was released.
        if (IsOutdated(data.packetTime))
            pressed->input = {.fireButton = pressed->input.fireButton}; // which he may have let go of
        battle.HandlePlayerActionInput(pressed->input, data.playerId);
        return true;
    }
    case GameMessageType::PresetSelected: {
        const auto choice = Vexnet::ReadMessage<PresetSelectedMessage>(data.stream, data.packetTime);
        // Can be asked only after the reading, which is what fails.
        if (data.stream.HasFailed())
            return true;
        // Whether he may choose is decided here, not by the client. A refusal has its own handler.
        if (ServerRespawnState::CanSelectPreset(*choice, data.playerId)) {
            if (BattleManager::Player* player = FindPlayer(data.playerId))
                player->activePreset = choice->presetIndex;
            ServerRespawnState::HandleSelectPreset(*choice, data.playerId);
        } else {
            ServerRespawnState::HandleRefusedPreset(*choice, data.playerId);
        }
        return true;
    }
    case GameMessageType::HeroEmotion: {
        const auto emotion = Vexnet::ReadMessage<HeroEmotionMessage>(data.stream, data.packetTime);
        if (!HeroEmotionIdExtensions::GetData(emotion->heroEmotionId))
            return true; // without any, a newcomer has read how the game goes
        const BattleManager::Player* player = FindPlayer(data.playerId);
        // He must be a player who has this emotion, and have an avatar at the moment. Otherwise
        // nothing is shown to anybody.
        const bool isHis = player && player->CanUseEmotion(emotion->heroEmotionId.Value());
        if (Character* avatar = isHis ? player->ActiveAvatar() : nullptr)
            battle.OnHeroEmotionMessage.Raise(emotion->heroEmotionId, avatar);
        return true;
    }
    case GameMessageType::HeroAbility: {
        const auto wish = Vexnet::ReadMessage<HeroAbilityMessage>(data.stream, data.packetTime);
        // A broken or late wish ends as a null player, so that one test covers these cases and the
        // spectators.
        const bool isMeant = !data.stream.HasFailed() && !IsOutdated(data.packetTime);
        if (const BattleManager::Player* player = isMeant ? FindPlayer(data.playerId) : nullptr)
            UseAbility(player->ActiveAvatar(), *wish);
        return true;
    }
    case GameMessageType::LootSelected: {
        const auto choice = Vexnet::ReadMessage<LootSelectedMessage>(data.stream, data.packetTime);
        if (BattleManager::Player* player = data.stream.HasFailed() ? nullptr : FindPlayer(data.playerId))
            battle.OnLootSelected(choice->selectedLoot, *player);
        return true;
    }
    case GameMessageType::Cheat: {
        // Read in any case, but carried out only where obeysCheats is set.
        const auto cheat = Vexnet::ReadMessage<CheatMessage>(data.stream, data.packetTime);
        if (const BattleManager::Player* player = obeysCheats ? FindPlayer(data.playerId) : nullptr)
            battle.HandleCheatMessage(cheat->command, player->ActiveAvatar());
        return true;
    }
    default:
        return false;
    }
}

// The clock goes back to 0 before the battle starts, which is why the players are told 0. Whoever
// loads later hears of the start from OnPlayerLoaded.
void BattleServer::Start() {
    _isRunning = true;
    NetworkEnviroment::TimeManager().Init(0);
    BattleManager::Instance()->StartBattle();
    for (const std::string& id : ConnectedPlayers())
        Tell<StartGameMessage>(id, [](auto& message) { message.serverTime = 0; });
}

void BattleServer::UpdateBattle() {
    BattleManager& battle = *BattleManager::Instance();
    battle.UpdateServerBattle(ConnectedPlayers());
    NetworkEnviroment::World().FixedUpdate();
    // The exchange runs only once the game is finished. The first such step finds false, sets it
    // and goes on to tell the result; the later ones return here.
    if (!battle.IsGameFinished || std::exchange(_isResultSent, true))
        return;
    // In a battle royale the rules tell each player when it is over for him, but nobody who watches.
    const bool isRoyale = battle.MissionType() == MissionType::BattleRoyale;
    for (const std::string& id : ConnectedPlayers())
        if (!isRoyale || !battle.GetCharacter(id))
            TellResult(id);
}

void BattleServer::TellResult(const std::string& playerId) {
    const BattleManager& battle = *BattleManager::Instance();
    // May be sent while others still fight, to one who has his place already. Then there is no
    // winning team yet.
    Tell<GameResultMessage>(playerId, [&](auto& message) {
        message.killerData = {}; // whom another player was told of before
        message.winnerTeam = battle.IsGameFinished ? battle.WinnerTeam : TeamId::NONE;
        message.position = PlaceOf(playerId);
    });
}

void BattleServer::Begin() {
    Engine::World::Scope scope(world);
    // Doesn't wait for anybody to load: the start is due at once, and the next Step after the
    // loading begins the battle.
    _startTime = NetworkEnviroment::Now();
}

bool BattleServer::IsForsaken() {
    constexpr float patience = 120; // seconds
    Engine::World::Scope scope(world);
    // Counts from the battle's time 0. Once somebody has loaded or Begin was called there is a
    // start time, and this stays false.
    return !_startTime && HasPassed(GameTime(), patience);
}

void BattleServer::DropPlayers() {
    Engine::World::Scope scope(world);
    // Goes by the connection alone, so lines that haven't said yet who they are get cut as well.
    for (ServerEntity::PlayerConnection& slot : Server().Connections())
        if (slot.connection.IsActive())
            Server().Disconnect(slot.connection.Id);
}

void BattleServer::Step() {
    Engine::World::Scope scope(world);
    // One part for each step, and nothing else. What clients send meanwhile is received after the
    // loading.
    if (_partsLeft > 0)
        return LoadPart();
    world.Step(Engine::World::FixedDeltaTime);
    NetworkEnviroment::TimeManager().FixedUpdate();
    Server().ReceiveData();
    // After the receiving, so that whoever tells who he is in this very step isn't cut.
    DropSilentLines();
    // Before the update below, so the battle makes its first move in the step in which it starts.
    if (!_isRunning && _startTime && NetworkEnviroment::Now() >= *_startTime)
        Start();
    if (_isRunning)
        UpdateBattle();
    // Last, when the battle has moved and its messages have been handed over.
    Server().FixedUpdate();
}
