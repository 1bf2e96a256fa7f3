// What the battle server tells in a match.
#include "session/ClientManager.h"

#include "account/Account.h"
#include "battle/BattleUIHelper.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/GameMessageType.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/peers/ClientEntity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "content/battle/LevelData.h"
#include "core/settings/LocalSettings.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"
#include "meta/Wire.h"
#include "meta/messages/MatchRecords.h"
#include "session/GameMessages.h"
#include "session/MatchInfoExtensions.h"
#include "session/ServerRespawnState.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

namespace {

// What can't be read is for the peer to report.
template <class Message, class Handler>
bool Receive(Vexnet::BinaryStream& stream, int packetTime, Handler handle) {
    // The message is read to its end before any handler runs, so the stream already stands behind
    // it whatever the handler does.
    const Vexnet::MessageRef<Message> message = Vexnet::ReadMessage<Message>(stream, packetTime);
    // After a failed read the fields may be half filled, so the handler is skipped and no match
    // state changes.
    if (!stream.HasFailed())
        handle(*message);
    // False even when the read failed: the type was known, and true is kept for the default case
    // of HandleBattleMessage.
    return false;
}

} // namespace

// True when the message means nothing here, so that nobody knows where the next one begins.
bool ClientManager::HandleBattleMessage(Vexnet::BinaryStream& stream, int msgType, int lastMsgType, int packetTime) {
    using enum GameMessageType;
    // A number that matches no enumerator passes the cast and ends in the default case.
    switch (static_cast<GameMessageType>(msgType)) {
    case SelectPreset:
        return Receive<SelectPresetMessage>(stream, packetTime, [this](const SelectPresetMessage& message) {
            Engine::Log::Info("Received select preset message");
            if (_battle && _battle->GameLogic())
                _battle->BattleUIHelper().HandleSelectPreset(message);
        });
    // Needs no battle, unlike the presets and the loot, so it is handled even while the level is
    // still loading.
    case UpdateRespawnState:
        return Receive<UpdateRespawnStateMessage>(stream, packetTime,
                                                  &ClientRespawnState::HandleUpdateRespawnStateMessage);
    case SelectLoot:
        return Receive<SelectLootMessage>(stream, packetTime, [this](const SelectLootMessage& message) {
            if (_battle)
                _battle->BattleUIHelper().HandleSelectLoot(message);
        });
    case GameStartCountdown:
        return Receive<GameStartCountdownMessage>(stream, packetTime, [this](const GameStartCountdownMessage& message) {
            HandleGameStartCountdown(message);
        });
    case StartGame:
        return Receive<StartGameMessage>(stream, packetTime,
                                         [this](const StartGameMessage& message) { HandleStartGame(message); });
    case GameResult:
        return Receive<GameResultMessage>(stream, packetTime,
                                          [this](const GameResultMessage& message) { HandleGameResult(message); });
    case GameLogicEvent:
        return Receive<GameLogicEventMessage>(stream, packetTime, [this](const GameLogicEventMessage& message) {
            if (_battle && _battle->GameLogic())
                _battle->GameLogic()->HandleGameLogicEventMessage(message);
        });
    // Raised without the training check that PatchReceiveCallback makes for matches played
    // offline.
    case Patch:
        return Receive<PatchMessage>(stream, packetTime,
                                     [this](const PatchMessage& message) { OnPatchRecieved.Raise(message.patchId); });
    default:
        // The last handled type is a clue: had that message been read too short or too long, its
        // leftover bytes would be taken for a type here.
        Engine::Log::Error("Can't handle message with type = {0}. Last handled msg type = {1}", msgType, lastMsgType);
        return true;
    }
}

void ClientManager::HandleGameStartCountdown(const GameStartCountdownMessage& message) {
    Engine::Log::Info("Received game start countdown: {0} seconds", message.duration);
    // A second countdown is refused too, because the first one has already moved the state on.
    if (_state != ClientState::WaitingForOtherPlayers) {
        Engine::Log::Error("HandleGameStartCountdown called in wrong state = {0}", Engine::EnumName(_state));
        return;
    }
    // The start is kept in local time, together with a length in seconds. With 10 received at
    // 12:00:00, the countdown ends at 12:00:10. Both are set before SetState, so whatever reacts
    // to the new state finds them.
    GameStartCountdownReceivedTime = Engine::Time::UtcNow();
    GameStartCountdownDuration = message.duration;
    SetState(ClientState::GameStartCountdown);
}

void ClientManager::HandleStartGame(const StartGameMessage& message) {
    Engine::Log::Info("Received request to start game at time = {0}", message.serverTime);
    // The countdown may be skipped, so a start straight from waiting is valid. The battle must
    // have been loaded, since it is started below.
    if ((_state != ClientState::WaitingForOtherPlayers && _state != ClientState::GameStartCountdown) || !_battle) {
        Engine::Log::Error("HandleStartGame called in wrong state = {0}", Engine::EnumName(_state));
        return;
    }
    SetState(ClientState::Playing);
    // The clock and the world take the same server time before the battle starts, so that its
    // first steps don't run on the old time. An offline match starts its clock at 0 instead.
    NetworkEnviroment::TimeManager().Init(message.serverTime);
    NetworkEnviroment::World().RestartAt(message.serverTime);
    _battle->StartBattle();
    _screens->ActivateGameScreen(*_matchInfo, false);
}

void ClientManager::HandleGameResult(const GameResultMessage& message) {
    // May be null, as a match can end without a killer; the log then shows an empty name.
    const Character* killer = message.killerData.killer.Get();
    Engine::Log::Info("Received gameResult = winnerTeam: {0} position: {1} killer: {2}",
                      Engine::EnumName(message.winnerTeam), message.position,
                      killer ? killer->battleLogic->playerName : "");
    // Raised before the state is checked or changed: listeners still see the old state, and they
    // hear of a result that comes in a wrong state or a second time.
    OnGameResultRecieved.Raise(message);
    switch (_state) {
    // The match ended before it began here, so there is no running battle to finish, just a result
    // to show.
    case ClientState::WaitingMatchInfoWithoutMeta:
    case ClientState::WaitingForOtherPlayers:
    case ClientState::GameStartCountdown:
        SetState(ClientState::WaitingGameResult);
        break;
    case ClientState::Playing:
        // The state changes first, so a repeated result falls to the default case and can't finish
        // the battle twice.
        SetState(ClientState::PlayingFinishedGame);
        if (_battle)
            _battle->FinishBattle(message);
        break;
    default:
        Engine::Log::Error("HandleGameResult called in wrong state = {0}", Engine::EnumName(_state));
    }
}

// Without a meta server the battle server says what is played.
void ClientManager::HandleMatchDocument(const std::vector<std::uint8_t>& bytes) {
    Meta::MatchInfo record;
    Engine::ByteReader reader(bytes);
    Meta::Wire::Read(reader, record);
    // Checked before anything is stored, so a broken document leaves the state and the current
    // match as they were.
    if (reader.HasFailed()) {
        Engine::Log::Error("The battle server's match document can't be read");
        return;
    }
    Engine::Log::Info("Received match info");
    // PrepareMatch moves the state on, so a document that comes later can't replace the match
    // being prepared.
    if (_state != ClientState::WaitingMatchInfoWithoutMeta) {
        Engine::Log::Error("MatchInfo received called in wrong state = {0}", Engine::EnumName(_state));
        return;
    }
    _matchInfo = std::make_shared<MatchInfo>(MatchInfoExtensions::Convert(record));
    // Whoever isn't among the players of the match watches it. The flag is just set here;
    // ForgetMatch clears it before the next match.
    if (!_matchInfo->GetPlayerData(Account::Instance().PlayerId()))
        LocalSettings::Instance().IsSpectator = true;
    // Comes last, because PrepareMatch reads _matchInfo in its first steps. Prepare stops the
    // routines still running, and true lets the player choose a preset.
    Prepare(PrepareMatch(true));
}

} // namespace Game
