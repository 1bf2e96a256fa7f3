/*
 * Registers the field tables of the records that describe players and their equipment. Two members
 * depend on others: shards is listed while the item is not unlocked, and statusTime when the
 * player is offline. The members they depend on come first in the tables.
 */
#include "meta/messages/PlayerRecords.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// In AccountPreset the weapons and abilities are marked MayBeNone but heroId is not, so a preset
// may have empty slots yet must name a hero.
REFLECT(ShardedItem, Engine::NoBase, FIELD(id), FIELD(isUnlocked), FIELD(shards, WHEN(!self.isUnlocked)))
REFLECT(AccountPreset, Engine::NoBase, FIELD(primaryWeaponId, MayBeNone), FIELD(secondaryWeaponId, MayBeNone),
        FIELD(firstAbilityId, MayBeNone), FIELD(secondAbilityId, MayBeNone), FIELD(heroId))
REFLECT(AccountInfo, Engine::NoBase, FIELD(playerId), FIELD(tag), FIELD(tagColor), FIELD(name), FIELD(experience),
        FIELD(rating), FIELD(countryCode), FIELD(avatarId), FIELD(avatarFrameLevel), FIELD(avatarFrameGrade),
        FIELD(playerStatus), FIELD(statusTime, WHEN(self.playerStatus == PlayerStatus::Offline)),
        FIELD(hasZombieModePass))
REFLECT(PresetHero, Engine::NoBase, FIELD(id), FIELD(level), FIELD(talents), FIELD(skinId), FIELD(hatId))
REFLECT(PresetWeapon, Engine::NoBase, FIELD(id), FIELD(level), FIELD(skinId), FIELD(collectibleId), FIELD(moduleIds))
REFLECT(PresetAbility::Upgrade, Engine::NoBase, FIELD(id), FIELD(level))
REFLECT(PresetAbility, Engine::NoBase, FIELD(id), FIELD(upgrades))
REFLECT(PlayerPreset, Engine::NoBase, FIELD(hero), FIELD(primaryWeapon), FIELD(secondaryWeapon), FIELD(firstAbility),
        FIELD(secondAbility))

} // namespace Meta
