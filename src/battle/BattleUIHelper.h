#pragma once

#include "battle/BattleManager.h"
#include "session/Choices.h"

#include <optional>
#include <utility>

namespace Game {

class SelectLootMessage;

// The way from the battle to the panels that let its player choose.
class BattleUIHelper {
public:
    bool IsSelectingPreset() const;
    // What the server offers, or the rules on this device.
    void HandleSelectPreset(const SelectPresetMessage& message);
    void HandleOfflineSelectPreset(float respawnDelay, const BattleManager::Player& player, Character* killer);
    // He has opened something.
    void HandleSelectLoot(const SelectLootMessage& message);
    void HandleOfflineSelectLoot(std::vector<UniversalLootId> possibleLoot, std::vector<UniversalLootId> currentLoot,
                                 GameTime lockTime, std::string lootedPlayerId) {
        Offer({std::move(possibleLoot), std::move(currentLoot), lockTime, std::move(lootedPlayerId)});
    }
    // Once per frame.
    void Update();

    Engine::Event<const PresetChoice&> OnSelectPreset;
    std::optional<PresetChoice> LastOffer; // may be here before the battle's screen
    Engine::Event<> OnSelectPresetFinished;
    Engine::Event<const LootChoice&> OnSelectLoot;
    float SelectPresetTime = 0; // seconds left
    // Of the battle, when its warnings were last looked after. Their display comes and goes.
    GameTime WarnedTimeLeft = GameTime::Never();
    int ToldWave = -1; // the last floor of whose zombies the player knows; -1 until he has seen the first

private:
    void Offer(float respawnDelay, const PresetChoice& data);
    void Offer(LootChoice loot);

    bool _isChoiceOffered = false;
    bool _isChoiceOpen = false;
};

} // namespace Game
