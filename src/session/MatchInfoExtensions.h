#pragma once

#include "meta/messages/MatchRecords.h"
#include "meta/messages/PlayerRecords.h"
#include "session/MatchInfo.h"

namespace Game {

// Between the meta server's record of a match and the match document. What the other side doesn't know is left out, and
// numbers that are too great for its form lose their high bits.
class MatchInfoExtensions {
public:
    static MatchInfo Convert(const Meta::MatchInfo& record);
    // As it is played: everybody has the given loadouts, but wears in them what he has chosen for their heroes.
    static MatchInfo ToPlayed(const Meta::MatchInfo& record);
    static PlayerData::Preset Convert(const Meta::PlayerPreset& record);
    static PlayerData::Weapon Convert(const Meta::PresetWeapon& record);
    static PlayerData::Ability Convert(const Meta::PresetAbility& record);
    static PlayerData::Hero Convert(const Meta::PresetHero& record);

    static Meta::MatchInfo Convert(const MatchInfo& document);
    static Meta::PlayerPreset Convert(const PlayerData::Preset& document);
    static Meta::PresetWeapon Convert(const PlayerData::Weapon& document);
    static Meta::PresetAbility Convert(const PlayerData::Ability& document);
    static Meta::PresetHero Convert(const PlayerData::Hero& document);
};

} // namespace Game
