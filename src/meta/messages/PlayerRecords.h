/*
 * Declares the plain records about players that the messages embed. AccountPreset names a loadout
 * by ids alone, while PlayerPreset spells one out with levels, skins and modules, so it can be
 * shown without the owner's account.
 */
#pragma once

#include "config/ids/Ids.h"
#include "engine/reflect/Reflected.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

enum class GameplayEventType : std::uint8_t { DanceCombo };
enum class PremiumStatus : std::uint8_t { None, Active, Expired, Held };

// An item that is collected piece by piece.
struct ShardedItem {
    // Reads as one of two states: unlocked, or locked with some shards gathered. The shards are
    // left out of the message once isUnlocked is true, so don't read them then.
    REFLECTED_RECORD(ShardedItem)

    std::uint16_t id = 0;
    bool isUnlocked = false;
    std::uint8_t shards = 0;
};

struct AccountPreset {
    REFLECTED_RECORD(AccountPreset)

    Data::WeaponId primaryWeaponId, secondaryWeaponId;
    Data::AbilityId firstAbilityId, secondAbilityId;
    Data::HeroId heroId;
};

// A player as others see him in lists.
struct AccountInfo {
    REFLECTED_RECORD(AccountInfo)

    enum class PlayerStatus : std::uint8_t {
        Online,
        WatchingAd, // or plays: he can't come at once
        Offline
    };

    std::string playerId, tag;
    std::uint8_t tagColor = 0;
    std::string name;
    std::uint32_t experience = 0;
    std::uint16_t rating = 0;
    std::string countryCode;
    Data::AvatarId avatarId;
    std::uint8_t avatarFrameLevel = 0;
    std::uint16_t avatarFrameGrade = 0;
    PlayerStatus playerStatus{};
    // Goes with PlayerStatus::Offline and is left out for the other two states, so check
    // playerStatus before using it.
    std::uint32_t statusTime = 0;
    bool hasZombieModePass = false;
};

struct PresetHero {
    REFLECTED_RECORD(PresetHero)

    std::uint16_t id = 0;
    std::uint8_t level = 0;
    std::vector<std::uint8_t> talents;
    Data::HeroSkinId skinId;
    Data::HatId hatId;
};

struct PresetWeapon {
    REFLECTED_RECORD(PresetWeapon)

    std::uint16_t id = 0;
    std::uint8_t level = 0;
    Data::WeaponSkinId skinId;
    Data::CollectibleWeaponId collectibleId;
    // A list, so a weapon may have no modules or several.
    std::vector<Data::ModuleId> moduleIds;
};

struct PresetAbility {
    REFLECTED_RECORD(PresetAbility)

    struct Upgrade {
        REFLECTED_RECORD(Upgrade)

        std::uint8_t id = 0, level = 0;
    };

    std::uint16_t id = 0;
    // Upgrades have levels of their own; the ability itself has none, unlike the hero and the
    // weapons.
    std::vector<Upgrade> upgrades;
};

// What a player takes into a match.
struct PlayerPreset {
    REFLECTED_RECORD(PlayerPreset)

    PresetHero hero;
    PresetWeapon primaryWeapon, secondaryWeapon;
    PresetAbility firstAbility, secondAbility;
};

} // namespace Meta
