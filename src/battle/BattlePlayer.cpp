/*
 * Builds the local participant of a battle from the account and sums up a participant's lives at
 * the end. CreateLocalPlayer turns each account preset into a Gear and that into a meta preset, so
 * presets, metaPresets and isPresetBlocked share one index. The stats list has an entry for each
 * life, which CalculateFinalStats folds into finalStats; TrackDisconnect runs this at the moment
 * somebody leaves. Small helpers deal with names, emotions and the connection.
 */
#include "battle/BattlePlayer.h"

#include "account/Account.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/ServerEntity.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/MissionType.h"
#include "content/cosmetics/AvatarData.h"
#include "core/settings/LocalSettings.h"
#include "session/DataConverters.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <numeric>

namespace Game {

namespace {

CharacterSpawnData::Weapon AccountWeapon(const Account& account, Data::WeaponId id) {
    CharacterSpawnData::Weapon weapon;
    weapon.id = id;
    weapon.level = account.GetWeaponLevel(id);
    weapon.skinId = account.GetSelectedWeaponSkin(id);
    weapon.collectibleWeaponId = account.GetCollectibleWeaponId(id);
    // Ids that are not valid are left out, so positions in modulesIds need not match those in the
    // account's list.
    for (const Data::ModuleId module : account.GetWeaponMountedModules(id))
        if (module.IsValidValue())
            weapon.modulesIds.push_back(module);
    return weapon;
}

// Upgrades of level 0 are left out, so a missing entry means not upgraded. An ability without data
// keeps its id and gets no upgrades.
CharacterSpawnData::Ability AccountAbility(const Account& account, Data::AbilityId id) {
    CharacterSpawnData::Ability ability;
    ability.id = id;
    if (const AbilityData* data = AbilityIdExtensions::GetData(id))
        for (const AbilityData::Upgrade& upgrade : data->upgrades)
            if (const int level = account.GetAbilityUpgradeLevel(id, upgrade.id); level > 0)
                ability.upgrades.push_back({upgrade.id, level, {}});
    return ability;
}

} // namespace

using Player = BattleManager::Player;

Player::Gear Player::Gear::GetLocalPreset(int presetIndex) {
    const Account& account = Account::Instance();
    const Account::Preset& preset = account.GetPreset(presetIndex);
    Gear gear;
    gear.primaryWeapon = AccountWeapon(account, preset.primaryWeaponId);
    gear.secondaryWeapon = AccountWeapon(account, preset.secondaryWeaponId);
    gear.hero.id = preset.heroId;
    gear.hero.level = account.GetHeroLevel(preset.heroId);
    gear.hero.talents = account.GetHeroTalents(preset.heroId);
    gear.hero.skinId = account.GetSelectedHeroSkin(preset.heroId);
    gear.hero.hatId = account.GetSelectedHeroHat(preset.heroId);
    gear.firstAbility = AccountAbility(account, preset.firstAbilityId);
    gear.secondAbility = AccountAbility(account, preset.secondAbilityId);
    // ClanInfo() is asked only when there is a clan; otherwise the name is formatted with an empty
    // tag.
    const Clan& clan = Clan::Instance();
    gear.name = Player::FormatName(account.Name(), clan.IsEmpty() ? "" : clan.ClanInfo().tag);
    return gear;
}

// The order of these calls is the wire format, so writer and reader must change together.
// usageTime is not sent, and a reader keeps the value it had.
void Player::Gear::Fields(Vexnet::Wire& wire) {
    primaryWeapon.Fields(wire);
    secondaryWeapon.Fields(wire);
    hero.Fields(wire);
    firstAbility.Fields(wire);
    secondAbility.Fields(wire);
    wire.String(name, 60);
}

int Player::Stats::TotalKills() const {
    return std::accumulate(kills.begin(), kills.end(), 0);
}

std::string Player::FormatName(std::string_view name, std::string_view tag) {
    return ClansConfig::FormatName(name, tag);
}

std::shared_ptr<Player> Player::CreateLocalPlayer(TeamId team, PlayerPatchState::Callback onPatch) {
    const Account& account = Account::Instance();
    auto player = std::make_shared<Player>();
    player->id = account.PlayerId();
    player->teamId = team;
    // Takes the id from the player, so this must come after the id is set.
    player->patchState = PlayerPatchState(player->id, team, {}, std::move(onPatch));
    const std::size_t count = account.Presets().size();
    for (std::size_t i = 0; i < count; ++i) {
        // The reference holds only until the next emplace_back may move the list, so it is used
        // within this turn alone.
        const Gear& gear = player->presets.emplace_back(Gear::GetLocalPreset(static_cast<int>(i)));
        player->metaPresets.push_back(std::make_shared<PlayerData::Preset>(DataConverters::ToPlayerDataPreset(gear)));
    }
    player->isPresetBlocked.resize(count);
    // The saved choice may be beyond the presets of this account: 7 with three presets becomes 2.
    // The max keeps the upper bound at 0 when there are no presets, since clamp must not get a
    // bound below its lower one.
    const int last = std::max(0, static_cast<int>(count) - 1);
    player->activePreset = std::clamp(LocalSettings::Instance().ActivePreset, 0, last);
    player->rating = account.Rating();
    player->avatarId = account.AvatarCurrent();
    // If the avatar has no data, frame level and grade stay 0.
    if (const AvatarData* avatar = AvatarIdExtensions::GetData(player->avatarId)) {
        player->avatarFrameLevel = account.GetAvatarFrameLevel(avatar->frameId);
        player->avatarFrameGrade = account.GetAvatarFrameGrade(avatar->frameId);
    }
    player->countryCode = account.CountryCode();
    return player;
}

bool Player::CanUseEmotion(int id) const {
    return equippedHeroEmotionIds.empty() ||
           std::find(equippedHeroEmotionIds.begin(), equippedHeroEmotionIds.end(), id) != equippedHeroEmotionIds.end();
}

std::string Player::EquippedEmotionsString() const {
    std::string text;
    for (const int id : equippedHeroEmotionIds)
        text += (text.empty() ? "" : ", ") + std::to_string(id);
    return text.empty() ? "none" : text;
}

bool Player::HasLine() const {
    const auto* line = Vexnet::NetworkEnviroment::Server().GetConnection(id);
    return line && line->IsActiveAuthedAndLoaded();
}

// In ZombieMode the preset is read from the avatar as it stands now, elsewhere from the record of
// the latest life.
void Player::TrackDisconnect() {
    LastDisconnectTime = Vexnet::NetworkEnviroment::Now();
    CalculateFinalStats(Instance()->MissionType() == MissionType::ZombieMode); // a bot may play on in his place
}

// Begins with empty totals, so it can run again, say after a disconnect and once more later,
// without counting a life twice. The preset stays null if there is no life, or no active avatar,
// to take it from.
void Player::CalculateFinalStats(bool useActiveAvatar) {
    finalStats = {};
    for (std::size_t i = 0; i < stats.size(); ++i) {
        finalStats.kills += stats[i].TotalKills();
        finalStats.assists += stats[i].Assists;
        finalStats.deaths += stats[i].IsDead;
        // Compares pointers, not contents: a change is a life whose preset is another object than
        // that of the life before. Lives with A, A, B, A count 2; the first has none before it and
        // adds 0.
        finalStats.presetChangesCount += i > 0 && stats[i].metaPreset != stats[i - 1].metaPreset;
    }
    if (!useActiveAvatar) {
        if (const Stats* current = CurrentStats())
            finalStats.preset = current->metaPreset;
        return;
    }
    const Character* avatar = ActiveAvatar();
    if (!avatar)
        return;
    // What it carries now, which may be picked up.
    finalStats.preset = std::make_shared<PlayerData::Preset>();
    // The whole hero is assigned first and his level afterwards; the other way round, the level
    // from the spawn data would replace the one he has in battle.
    finalStats.preset->Hero = DataConverters::ToPlayerDataHero(avatar->battleLogic->spawnData.hero);
    finalStats.preset->Hero.Level = avatar->battleLogic->HeroLevel();
    if (const AbstractWeapon* weapon = avatar->weapon->PrimaryWeapon())
        finalStats.preset->PrimaryWeapon.Id = weapon->Id.Value();
    if (const AbstractWeapon* weapon = avatar->weapon->SecondaryWeapon())
        finalStats.preset->SecondaryWeapon.Id = weapon->Id.Value();
    // Id 0 stands for no ability, whether the place itself is missing or is just empty.
    const auto abilityIn = [](const CharacterLogic::AbilityLogic* place) {
        return place && place->Ability() ? place->Ability()->Id().Value() : 0;
    };
    finalStats.preset->FirstAbility.Id = abilityIn(avatar->firstAbility);
    finalStats.preset->SecondAbility.Id = abilityIn(avatar->secondAbility);
}

} // namespace Game
