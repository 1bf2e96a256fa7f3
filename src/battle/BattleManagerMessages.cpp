// What a battle and its players tell each other.
#include "battle/BattleManager.h"

#include "battle/BattlePlayer.h"
#include "battle/loot/LootHelper.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/ClientEntity.h"
#include "battle_net/peers/ServerEntity.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "core/startup/LaunchParams.h"
#include "core/util/AnalyticsEvent.h"
#include "session/GameMessages.h"

namespace Game {

using Vexnet::NetworkEnviroment;

// Input stamped earlier than the last one taken is dropped whole, while an equal stamp replaces
// it. After input stamped 12.0, one stamped 11.9 changes neither the stored input nor heardAt. An
// id that no player has leaves everything as it was.
void BattleManager::HandlePlayerInput(const PlayerInput& input, std::string_view playerId, GameTime inputTime) {
    for (const auto& player : _players)
        if (player->id == playerId && inputTime >= player->lastInputTime) {
            player->lastInput = input;
            player->lastInputTime = inputTime;
            // Arrival is noted by the clock of this machine, whereas lastInputTime keeps the time
            // that came with the input.
            player->heardAt = NetworkEnviroment::Now();
        }
}

// Unlike movement, actions aren't stored or compared by time: they go to the avatar at once, in
// the order of arrival. Those of a player without an active avatar are lost.
void BattleManager::HandlePlayerActionInput(const PlayerActionInput& input, std::string_view playerId) {
    PlayerActionInput told = input;
    // That isn't on the wire, but whoever holds the button says so in each record.
    told.fireButtonRelease = !input.fireButton;
    for (const auto& player : _players)
        if (player->id == playerId && player->ActiveAvatar())
            player->ActiveAvatar()->input->ApplyActionInput(told);
}

void BattleManager::SendSelectPresetMessage(Vexnet::MessageRef<SelectPresetMessage> message,
                                            std::string_view playerId) {
    NetworkEnviroment::Server().SendMessage(std::move(message), playerId, Vexnet::UDPSendType::Reliable);
}

void BattleManager::SendGameModeEventMessage(const GameLogicEventMessage& message) {
    for (Vexnet::ServerEntity::PlayerConnection& viewer : NetworkEnviroment::Server().Connections()) {
        // Who is still loading is passed over, and the event isn't kept here for later.
        if (!viewer.IsActiveAuthedAndLoaded())
            continue;
        // Sending takes the message over by move, so each connection needs a copy of its own and
        // the caller keeps the original.
        auto copy = Vexnet::GetMessage<GameLogicEventMessage>();
        copy->Copy(message);
        viewer.connection.SendMessage(std::move(copy), Vexnet::UDPSendType::Reliable);
    }
}

// playerId only addresses the message, while lootedPlayerId travels inside it. The lists come by
// value and are moved on, so a caller that moves them in saves a copy.
void BattleManager::SendSelectLootMessage(GameTime lockTimestamp, std::vector<UniversalLootId> possibleLoot,
                                          std::vector<UniversalLootId> currentLoot, std::string_view playerId,
                                          std::string_view lootedPlayerId) {
    auto message = Vexnet::GetMessage<SelectLootMessage>();
    message->lockTime = lockTimestamp;
    message->possibleLoot = std::move(possibleLoot);
    message->currentLoot = std::move(currentLoot);
    message->lootedPlayerId = lootedPlayerId;
    NetworkEnviroment::Server().SendMessage(std::move(message), playerId, Vexnet::UDPSendType::Reliable);
}

// A client only asks, and nothing changes on its side here. Elsewhere the choice takes effect
// directly, or is dropped if the local character has no player.
void BattleManager::SelectLoot(const std::vector<UniversalLootId>& loot) {
    if (NetworkEnviroment::IsClient()) {
        auto message = Vexnet::GetMessage<LootSelectedMessage>();
        message->selectedLoot = loot;
        NetworkEnviroment::Client().SendMessage(std::move(message), Vexnet::UDPSendType::Reliable);
    } else if (Player* player = GetPlayer(LocalCharacter())) {
        OnLootSelected(loot, *player);
    }
}

// Rules without a loot manager ignore the choice. The game logic itself must be set by then.
void BattleManager::OnLootSelected(const std::vector<UniversalLootId>& loot, Player& player) {
    if (LootHelperBase* manager = _gameLogic->LootManager())
        manager->OnLootSelected(loot, player);
}

// An emotion without data is left out of the analytics but still goes out to the others.
void BattleManager::SendHeroEmotionMessage(Data::HeroEmotionId emotionId) {
    if (const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(emotionId))
        Report("UseEmotion", {{"emotionId", emotion->name},
                              {"emotionType", Engine::EnumName(emotion->EmotionType())},
                              {"emotionRarity", Engine::EnumName(emotion->Rarity())}});
    // A client doesn't raise the event here, it only sends. Offline there is nobody to send to, so
    // the event is raised directly for the local character. A server does neither.
    if (NetworkEnviroment::IsClient()) {
        auto message = Vexnet::GetMessage<HeroEmotionMessage>();
        message->heroEmotionId = emotionId;
        NetworkEnviroment::Client().SendMessage(std::move(message), Vexnet::UDPSendType::Reliable);
    } else if (NetworkEnviroment::IsOffline()) {
        OnHeroEmotionMessage.Raise(emotionId, LocalCharacter());
    }
}

void BattleManager::SendCheatCommand(CheatCommand command) {
    if (LaunchParams::ReleaseVersion)
        return;
    // Offline this raises the same event as HandleCheatMessage, so listeners needn't know which
    // way a command came.
    if (NetworkEnviroment::IsClient()) {
        auto message = Vexnet::GetMessage<CheatMessage>();
        message->command = command;
        NetworkEnviroment::Client().SendMessage(std::move(message), Vexnet::UDPSendType::Reliable);
    } else if (NetworkEnviroment::IsOffline()) {
        OnCheatMessage.Raise(command, LocalCharacter());
    }
}

} // namespace Game
