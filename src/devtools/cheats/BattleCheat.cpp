/*
 * Offers a battle command only while a fitting battle runs, and passes it to that battle. Both
 * methods look the battle up anew, so the command can outlive any one of them.
 */
#include "devtools/cheats/BattleCheat.h"

#include "battle/BattleManager.h"
#include "content/battle/MissionType.h"

namespace Game {

bool BattleCheat::IsAvailable() const {
    const BattleManager* battle = BattleManager::Instance();
    if (!battle || battle->IsGameFinished)
        return false;
    const MissionType mission = battle->MissionType();
    switch (_battleType) {
    case BattleType::Normal:
        return mission == MissionType::Deathmatch || mission == MissionType::Control ||
               mission == MissionType::PointControlScoring;
    case BattleType::Zombie:
        return mission == MissionType::ZombieMode;
    case BattleType::Any:
        // Any still leaves out the tutorial.
        return mission != MissionType::Tutorial;
    }
    return false;
}

void BattleCheat::Send() {
    // The battle may have ended since IsAvailable was asked; then nothing is sent.
    if (BattleManager* battle = BattleManager::Instance())
        battle->SendCheatCommand(_command);
}

} // namespace Game
