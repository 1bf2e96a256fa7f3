#pragma once

#include "session/GameMessages.h"

namespace Game {

// The way from the battle to the panels that let its player choose.
class BattleUIHelper {
public:
    bool IsSelectingPreset() const;
    // What the server offers, or the rules on this device.
    void HandleSelectPreset(const SelectPresetMessage& message, MissionType missionType);
    void HandleOfflineSelectPreset(float respawnDelay, const BattleManager::Player& player, Character* killer);
    // Once per frame.
    void Update();

    Engine::Event<const SelectPresetMessage::Data&> OnSelectPreset;
    Engine::Event<> OnSelectPresetFinished;
    float SelectPresetTime = 0; // seconds left

private:
    void Offer(float respawnDelay, const SelectPresetMessage::Data& data);

    bool _isChoiceOpen = false;
};

} // namespace Game
