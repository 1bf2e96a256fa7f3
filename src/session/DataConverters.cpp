/*
 * Translates players between the form in which a match receives or sends them, PlayerData, and the
 * one that the battle works with. Both directions start from a whole player and go down through
 * his presets to hero, weapons and abilities, each with its own pair of converters. Plain numbers
 * become typed ids on the way in and are unwrapped again on the way out. The converters share no
 * state, so they can be called in any order. A player built here has at least one preset and an
 * active index that lies within the list.
 */
#include "session/DataConverters.h"

#include <algorithm>

namespace Game {

std::shared_ptr<BattleManager::Player> DataConverters::ToPlayer(const PlayerData& data) {
    auto player = std::make_shared<Player>();
    player->id = data.PlayerId;
    player->groupIndex = data.GroupIndex;
    player->teamId = data.Team;
    player->tag = data.Tag;
    player->tagColor = data.TagColor;
    player->name = data.Name;
    player->avatarId = Data::AvatarId(data.AvatarId);
    player->avatarFrameLevel = data.AvatarFrameLevel;
    player->avatarFrameGrade = data.AvatarFrameGrade;
    player->flagId = Data::ClanFlagId(data.FlagId);
    player->countryCode = data.CountryCode;
    player->rating = data.Rating;
    player->experience = data.Experience;
    player->isBot = data.IsBot;

    // Starts with zeros, so a counter that the data doesn't mention is 0. Ids below 0 or from
    // CountersCount on are dropped, since they would index outside the array.
    PlayerPatchState::Counters counters{};
    for (const PlayerData::PatchCounter& counter : data.PatchCounters)
        if (counter.Id >= 0 && counter.Id < PlayerPatchState::CountersCount)
            counters[static_cast<std::size_t>(counter.Id)] = counter.Value;
    player->patchState = PlayerPatchState(player->id, player->teamId, counters);

    for (const PlayerData::Preset& preset : data.Presets) {
        // The preset is kept in its original form too, at the same index as the gear made from it.
        // The fallback below adds gear only, so metaPresets can then be shorter than presets.
        player->metaPresets.push_back(std::make_shared<PlayerData::Preset>(preset));
        player->presets.push_back(ToPlayerGear(preset));
        // ToPlayerGear knows only the preset, so the name made of the player's name and tag is put
        // in here.
        player->presets.back().name = Player::FormatName(data.Name, data.Tag);
    }
    // Somebody without a loadout still has a character.
    if (player->presets.empty())
        player->presets.emplace_back().name = Player::FormatName(data.Name, data.Tag);
    // Runs after the fallback, so that each preset has its flag at the same index.
    for (const Player::Gear& gear : player->presets)
        player->isPresetBlocked.push_back(data.IsBanned(gear.hero.id.Value()));
    // With 2 presets an index of 5 becomes 1 and -1 becomes 0. The fallback above matters here
    // too: with an empty list the upper bound would be -1, below the lower one, which std::clamp
    // doesn't allow.
    player->activePreset = std::clamp(data.ActivePreset, 0, static_cast<int>(player->presets.size()) - 1);
    player->equippedHeroEmotionIds = data.GetEquippedHeroEmotionIds();
    return player;
}

PlayerData DataConverters::ToPlayerData(const Player& player) {
    PlayerData data;
    data.PlayerId = player.id;
    data.GroupIndex = player.groupIndex;
    data.Team = player.teamId;
    data.Tag = player.tag;
    data.TagColor = player.tagColor;
    data.Name = player.name;
    data.AvatarId = player.avatarId.Value();
    data.AvatarFrameLevel = player.avatarFrameLevel;
    data.AvatarFrameGrade = player.avatarFrameGrade;
    data.FlagId = player.flagId.Value();
    data.CountryCode = player.countryCode;
    data.Rating = player.rating;
    data.Experience = player.experience;
    data.IsBot = player.isBot;
    const PlayerPatchState::Counters& counters = player.patchState.GetCounters();
    // The position in the array becomes the id, the reverse of ToPlayer. Zeros are written as
    // well.
    for (std::size_t i = 0; i < counters.size(); ++i)
        data.PatchCounters.push_back({static_cast<int>(i), counters[i]});
    // Built from the battle's gear and not from metaPresets, so a player who got the fallback
    // preset leaves with one preset though he came with none.
    for (const Player::Gear& gear : player.presets)
        data.Presets.push_back(ToPlayerDataPreset(gear));
    data.ActivePreset = player.activePreset;
    data.SetEquippedHeroEmotionIds(player.equippedHeroEmotionIds);
    return data;
}

// Leaves the gear's name unset; ToPlayer fills it in.
BattleManager::Player::Gear DataConverters::ToPlayerGear(const PlayerData::Preset& preset) {
    Player::Gear gear;
    gear.hero = ToSpawnDataHero(preset.Hero);
    gear.primaryWeapon = ToSpawnDataWeapon(preset.PrimaryWeapon);
    gear.secondaryWeapon = ToSpawnDataWeapon(preset.SecondaryWeapon);
    gear.firstAbility = ToSpawnDataAbility(preset.FirstAbility);
    gear.secondAbility = ToSpawnDataAbility(preset.SecondAbility);
    return gear;
}

PlayerData::Hero DataConverters::ToPlayerDataHero(const CharacterSpawnData::Hero& hero) {
    // Filled by position, so this order has to follow the fields of PlayerData::Hero.
    return {hero.id.Value(), hero.level, hero.talents, hero.skinId.Value(), hero.hatId.Value()};
}

CharacterSpawnData::Hero DataConverters::ToSpawnDataHero(const PlayerData::Hero& hero) {
    CharacterSpawnData::Hero spawn;
    spawn.id = Data::HeroId(hero.Id);
    spawn.level = hero.Level;
    spawn.talents = hero.Talents;
    spawn.skinId = Data::HeroSkinId(hero.SkinId);
    spawn.hatId = Data::HatId(hero.HatId);
    return spawn;
}

PlayerData::Weapon DataConverters::ToPlayerDataWeapon(const CharacterSpawnData::Weapon& weapon) {
    // Also by position; the empty braces at the end are the modules, added below.
    PlayerData::Weapon data{
        weapon.id.Value(), weapon.level, weapon.skinId.Value(), weapon.collectibleWeaponId.Value(), {}};
    // Modules are stored in 16 bits, so their ids have to stay within 65535 to come back unchanged
    // from ToSpawnDataWeapon.
    for (const Data::ModuleId module : weapon.modulesIds)
        data.ModulesIds.push_back(static_cast<std::uint16_t>(module.Value()));
    return data;
}

CharacterSpawnData::Weapon DataConverters::ToSpawnDataWeapon(const PlayerData::Weapon& weapon) {
    CharacterSpawnData::Weapon spawn;
    spawn.id = Data::WeaponId(weapon.Id);
    spawn.level = weapon.Level;
    spawn.skinId = Data::WeaponSkinId(weapon.SkinId);
    spawn.collectibleWeaponId = Data::CollectibleWeaponId(weapon.CollectibleId);
    for (const std::uint16_t module : weapon.ModulesIds)
        spawn.modulesIds.push_back(Data::ModuleId(module));
    return spawn;
}

PlayerData::Ability DataConverters::ToPlayerDataAbility(const CharacterSpawnData::Ability& ability) {
    PlayerData::Ability data{ability.id.Value(), {}};
    // Only the id and the level of an upgrade are carried over.
    for (const CharacterSpawnData::Ability::Upgrade& upgrade : ability.upgrades)
        data.Upgrades.push_back({upgrade.id, upgrade.level});
    return data;
}

CharacterSpawnData::Ability DataConverters::ToSpawnDataAbility(const PlayerData::Ability& ability) {
    CharacterSpawnData::Ability spawn;
    spawn.id = Data::AbilityId(ability.Id);
    // The last member of the upgrade starts out empty, as the data has nothing for it.
    for (const PlayerData::Ability::Upgrade& upgrade : ability.Upgrades)
        spawn.upgrades.push_back({upgrade.Id, upgrade.Level, {}});
    return spawn;
}

} // namespace Game
