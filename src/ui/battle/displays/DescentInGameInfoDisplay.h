#pragma once

#include "ui/battle/displays/InGameInfo.h"

namespace Game {
class AbstractAbility;
class AbstractWeapon;
class AbilityData;
class ZombieModeGameLogic;
} // namespace Game

namespace Game::UI::GameScreenComponents {

// Tells a player among zombies who is down, what comes, what he has found and how little time is left.
class DescentInGameInfoDisplay : public AbstractInGameInfoDisplay {
    REFLECTED(DescentInGameInfoDisplay)

public:
    // Keys.
    struct PopupMessages {
        REFLECTED_RECORD(PopupMessages)
        std::string waveCleared, newWave, newWeapon, newAbility, evacuation, evacuationEmergency;
    };
    struct InfoMessages {
        REFLECTED_RECORD(InfoMessages)
        std::string playerIsDown, allyIsDown, zombiesAlive, waveIncoming;
    };

    void ManualUpdate(Character& target, bool immediately) override;
    // Its line stays below the wave's panel.
    void UpdateParent(Engine::RectTransform&, Engine::RectTransform&) override {}
    bool IsLineFixed() const override { return true; }
    void ResetParent() override {}

private:
    struct Gear {
        const Character* owner = nullptr; // a spectator turns from one to another
        const AbstractWeapon* primaryWeapon = nullptr;
        const AbstractWeapon* secondaryWeapon = nullptr;
        const AbstractAbility* ability = nullptr;
        const AbilityData* abilityData = nullptr; // known also once another one has taken its place
    };

    const std::string& FindInfo(const Character& target) const;
    void TellWaves();
    void TellFinds(const Character& target);
    void TellTime();

    PopupMessages _popupMessages;
    InfoMessages _infoMessages;

    const ZombieModeGameLogic* _gameLogic = nullptr;
    int _prevWave = 0;
    Gear _prevGear;
};

} // namespace Game::UI::GameScreenComponents
