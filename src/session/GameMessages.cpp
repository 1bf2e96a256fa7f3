/*
 * Puts the larger match messages on the wire and gathers what a dead player is shown about his
 * killer. Each Fields serves both directions: the same calls write the members or, when the wire
 * is reading, overwrite them. The order of the calls, the ranges and the bit counts are therefore
 * the format itself, and both ends have to agree on them.
 */
#include "session/GameMessages.h"

#include "battle/BattlePlayer.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/BattleSettings.h"
#include "progression/PresetsConfig.h"

#include <cmath>

namespace Game {

KillerData SelectPresetMessage::CreateKillerDataForCharacter(Character* killer) {
    KillerData data;
    data.killer = killer;
    // Without a killer this stays false. The profile fields below keep their defaults when no
    // player is found for the character.
    data.isSecondaryWeaponSelected = killer && killer->weapon->sync.isSecondaryWeaponSelected;
    if (const BattleManager::Player* player = BattleManager::GetPlayer(killer)) {
        data.avatarId = player->avatarId;
        data.avatarFrameLevel = player->avatarFrameLevel;
        data.avatarFrameGrade = player->avatarFrameGrade;
        data.flagId = player->flagId;
        data.countryCode = player->countryCode;
    }
    return data;
}

SelectPresetMessage::Data SelectPresetMessage::CreateDataForPlayer(const BattleManager::Player& player,
                                                                   Character* killer) {
    // The 0 stands where GetData() passes on the message's time, since here no message has
    // travelled.
    return {CreateKillerDataForCharacter(killer), 0, player.activePreset, player.isPresetBlocked};
}

void SelectPresetMessage::Fields(Vexnet::Wire& wire) {
    killerData.Fields(wire);
    wire.Int(activePresetIndex, 0, MAX_PRESETS_COUNT);
    // The count isn't sent, so both ends need the same number of configured presets, or everything
    // after these bits is read from the wrong place.
    for (int i = 0; i < std::min(PresetsConfig::Instance().PresetsCount(), MAX_PRESETS_COUNT); ++i)
        wire.Bits(isPresetBlocked[i], 1);
    // A zero penalty costs no more than the flag. While reading, the flag is replaced by the one
    // received, and the else branch clears whatever the field held before.
    bool hasPenalty = selectPresetPenalty != 0;
    wire.Bool(hasPenalty);
    const BattleSettings::NetworkSerializationSettings& form = BattleSettings::Instance().NetworkSerialization();
    // Rounded up so that the whole range has whole bounds: an adjustment of 2.5 would give -3 to
    // 3.
    const int most = static_cast<int>(std::ceil(form._maxRespawnTimeAdjustment));
    if (hasPenalty)
        wire.Float(selectPresetPenalty, static_cast<unsigned>(form._selectPresetFractionBits), -most, most);
    else
        selectPresetPenalty = 0;
}

void UpdateRespawnStateMessage::Fields(Vexnet::Wire& wire) {
    // The wire changes entries in place, so they pass through a vector of plain pairs, which
    // replaces the old contents only after reading.
    std::vector<std::pair<std::string, Data::HeroId>> entries(state.usedHeroes.begin(), state.usedHeroes.end());
    wire.Elements(entries, 10, [&](auto& entry) {
        wire.String(entry.first, 256);
        wire.DataId(entry.second);
    });
    if (wire.IsReading())
        state.usedHeroes = {entries.begin(), entries.end()};
}

void SelectLootMessage::Fields(Vexnet::Wire& wire) {
    const auto loot = [&](UniversalLootId& id) {
        id.Fields(wire);
    };
    wire.Elements(possibleLoot, MAX_LOOT_COUNT, loot);
    wire.Elements(currentLoot, CURRENT_LOOT_COUNT, loot);
    wire.GameTime(lockTime);
    wire.String(lootedPlayerId, 128);
}

void LootSelectedMessage::Fields(Vexnet::Wire& wire) {
    wire.Elements(selectedLoot, 255, [&](UniversalLootId& id) { id.Fields(wire); });
}

void GameResultMessage::Fields(Vexnet::Wire& wire) {
    wire.Int(winnerTeam, -1, static_cast<int>(TeamId::Count));
    // Zero or less travels as a false flag and arrives as 0. Four bits hold no position above 15.
    bool hasPosition = position > 0;
    wire.Bool(hasPosition);
    if (hasPosition)
        wire.Bits(position, 4);
    else
        position = 0;
    killerData.Fields(wire);
}

} // namespace Game
