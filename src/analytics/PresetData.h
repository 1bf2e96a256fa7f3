#pragma once

#include "config/ids/Ids.h"

#include <string>

namespace Game {
struct MatchInfo;
}

namespace Utils::Analitycs {

// Follows the loadouts of the player at this device through a match: which one he has, what is in it and what came of
// each.
class PresetData {
public:
    // Of one loadout in this match.
    struct Stats {
        float usageTime = 0; // seconds
        int starts = 0;      // lives
        int kills = 0;
        int deaths = 0;
    };

    static Stats& StatsOf(int presetIndex);
    static Stats& ActiveStats();
    static void ClearPresetStats();
    // Credits the time since the last call to the active loadout, also what lies before the match.
    static void UpdatePresetStats();
    // Told of every frame. Each life counts as a start of the active loadout, whether its hero was there before or not.
    static void TrackLife(bool isAlive);

    // The player takes this loadout.
    static void ChangedLoadout(int presetIndex);
    // Looks at the current loadout, or at the one that was used most. Its names are below.
    static void UpdateFirstOrderPresetData(bool useBestPreset);
    static void TrackWeaponPickup(bool isPrimary, Data::WeaponId weaponId);
    static void TrackAbilityReplacement(Data::AbilityId abilityId, bool isFirstAbility);

    // "NONE" for an empty place.
    static std::string Hero();
    static std::string PrimaryWeapon();
    static std::string FirstAbility();

    // Where a server decides the match, the loadouts are those of its document.
    static void SetupPresetsFromMatchInfo(const Game::MatchInfo& matchInfo);
    static void ClearMatchInfoPresets();
};

} // namespace Utils::Analitycs
