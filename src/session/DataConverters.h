/*
 * Declares static conversions in both directions between the PlayerData of a match document and
 * the types the battle works with. A preset is put together from the hero, weapon and ability
 * conversions, and each of those has a counterpart for the way back. The class holds no state, so
 * the calls need no order among themselves.
 */
#pragma once

#include "battle/BattlePlayer.h"
#include "session/MatchInfo.h"

namespace Game {

// Between the match document and the battle.
class DataConverters {
public:
    using Player = BattleManager::Player;

    static std::shared_ptr<Player> ToPlayer(const PlayerData& data);
    static PlayerData ToPlayerData(const Player& player);

    static Player::Gear ToPlayerGear(const PlayerData::Preset& preset);
    // Of a loadout of either form: the battle's or a bot's.
    template <class Gear>
    static PlayerData::Preset ToPlayerDataPreset(const Gear& gear) {
        // Gear may be any type with these five members, as long as the converters below accept
        // each of them. Designated initialisers have to keep the order in which Preset declares
        // its fields, so a new part goes in at the matching place.
        return {.Hero = ToPlayerDataHero(gear.hero),
                .PrimaryWeapon = ToPlayerDataWeapon(gear.primaryWeapon),
                .SecondaryWeapon = ToPlayerDataWeapon(gear.secondaryWeapon),
                .FirstAbility = ToPlayerDataAbility(gear.firstAbility),
                .SecondAbility = ToPlayerDataAbility(gear.secondAbility)};
    }

    static PlayerData::Hero ToPlayerDataHero(const CharacterSpawnData::Hero& hero);
    static CharacterSpawnData::Hero ToSpawnDataHero(const PlayerData::Hero& hero);
    static PlayerData::Weapon ToPlayerDataWeapon(const CharacterSpawnData::Weapon& weapon);
    static CharacterSpawnData::Weapon ToSpawnDataWeapon(const PlayerData::Weapon& weapon);
    static PlayerData::Ability ToPlayerDataAbility(const CharacterSpawnData::Ability& ability);
    static CharacterSpawnData::Ability ToSpawnDataAbility(const PlayerData::Ability& ability);
};

} // namespace Game
