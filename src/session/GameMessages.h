#pragma once

#include "battle/BattleManager.h"
#include "battle_net/CheatCommand.h"
#include "battle_net/Message.h"
#include "session/Choices.h"

// The messages of a match beside the states of its objects. Game times are in ms.
namespace Game {

// From the server to one client: he is dead and may choose with what he comes back.
class SelectPresetMessage : public Vexnet::Message<SelectPresetMessage> {
public:
    static int Number();
    static constexpr int MAX_PRESETS_COUNT = 10;
    using Data = PresetChoice;

    Data GetData() const { return {killerData, time, activePresetIndex, isPresetBlocked}; }
    // Where there is no message, since the match is decided here.
    static Data CreateDataForPlayer(const BattleManager::Player& player, Character* killer);
    static KillerData CreateKillerDataForCharacter(Character* killer);

    KillerData killerData;
    int activePresetIndex = 0;
    std::vector<std::uint8_t> isPresetBlocked = std::vector<std::uint8_t>(MAX_PRESETS_COUNT);
    float selectPresetPenalty = 0; // seconds by which he has to wait longer

protected:
    void Fields(Vexnet::Wire& wire) override;
};

// The player's choice.
class PresetSelectedMessage : public Vexnet::Message<PresetSelectedMessage> {
public:
    static int Number();
    int presetIndex = 0;

protected:
    void Fields(Vexnet::Wire& wire) override { wire.Int(presetIndex, 0, SelectPresetMessage::MAX_PRESETS_COUNT); }
};

class UpdateRespawnStateMessage : public Vexnet::Message<UpdateRespawnStateMessage> {
public:
    static int Number();
    RespawnState state;

protected:
    void Fields(Vexnet::Wire& wire) override;
};

// From the server to one client: he has opened something and may take of it.
class SelectLootMessage : public Vexnet::Message<SelectLootMessage> {
public:
    static int Number();
    static constexpr int MAX_LOOT_COUNT = 7;
    static constexpr int CURRENT_LOOT_COUNT = 32;

    using Data = LootChoice;

    Data GetData() const { return {possibleLoot, currentLoot, lockTime, lootedPlayerId}; }

    std::vector<UniversalLootId> possibleLoot;
    std::vector<UniversalLootId> currentLoot;
    GameTime lockTime;
    std::string lootedPlayerId;

protected:
    void Fields(Vexnet::Wire& wire) override;
};

// What he takes.
class LootSelectedMessage : public Vexnet::Message<LootSelectedMessage> {
public:
    static int Number();
    std::vector<UniversalLootId> selectedLoot;

protected:
    void Fields(Vexnet::Wire& wire) override;
};

class GameStartCountdownMessage : public Vexnet::Message<GameStartCountdownMessage> {
public:
    static int Number();
    int duration = 0; // seconds

protected:
    void Fields(Vexnet::Wire& wire) override { wire.Int(duration, 0, 60); }
};

class StartGameMessage : public Vexnet::Message<StartGameMessage> {
public:
    static int Number();
    int serverTime = 0;

protected:
    void Fields(Vexnet::Wire& wire) override { wire.GameTime(serverTime); }
};

class GameResultMessage : public Vexnet::Message<GameResultMessage> {
public:
    static int Number();
    TeamId winnerTeam = TeamId::NONE;
    int position = 0; // where everybody fights alone; 1 to 15, or none
    KillerData killerData;

protected:
    void Fields(Vexnet::Wire& wire) override;
};

// Something that the rules of a mode tell everybody.
class GameLogicEventMessage : public Vexnet::Message<GameLogicEventMessage> {
public:
    static int Number();
    enum class MessageType : std::uint8_t {
        None = 0,
        PlayerDeathScore = 1,
        ObjectiveTickScore = 2,
        ObjectiveLost = 3,
        Count = 4
    };

    MessageType messageType = MessageType::None;
    TeamId teamId = TeamId::NONE; // to be set by the sender

protected:
    void Fields(Vexnet::Wire& wire) override {
        wire.Bits(messageType, 4);
        wire.Bits(teamId, 18);
    }
};

// A badge was earned.
class PatchMessage : public Vexnet::Message<PatchMessage> {
public:
    static int Number();
    Data::PatchId patchId;

protected:
    void Fields(Vexnet::Wire& wire) override { wire.DataId(patchId); }
};

class HeroEmotionMessage : public Vexnet::Message<HeroEmotionMessage> {
public:
    static int Number();
    Data::HeroEmotionId heroEmotionId;

protected:
    void Fields(Vexnet::Wire& wire) override { wire.DataId(heroEmotionId); }
};

class CheatMessage : public Vexnet::Message<CheatMessage> {
public:
    static int Number();
    using CheatCommand = Game::CheatCommand;

    CheatCommand command{};

protected:
    void Fields(Vexnet::Wire& wire) override { wire.Bits(command, 8); }
};

} // namespace Game
