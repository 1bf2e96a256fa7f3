#include "session/MatchInfoExtensions.h"

#include "battle/BattlePlayer.h"

#include <algorithm>
#include <span>
#include <type_traits>

namespace Game {

namespace {

template <class To, class From>
To ValueAs(const From& value) {
    if constexpr (std::is_convertible_v<const From&, To> && !std::is_arithmetic_v<To>)
        return value;
    else if constexpr (requires { value.Value(); })
        return static_cast<To>(value.Value());
    else
        return To(value);
}

// Lists the fields that the two sides share once, for both directions.
template <bool isToDocument>
struct Conversion {
    static void Records(PlayerData::Hero& document, Meta::PresetHero& record) {
        Field(document.Id, record.id);
        Field(document.Level, record.level);
        Field(document.Talents, record.talents);
        Field(document.SkinId, record.skinId);
        Field(document.HatId, record.hatId);
    }
    static void Records(PlayerData::Weapon& document, Meta::PresetWeapon& record) {
        Field(document.Id, record.id);
        Field(document.Level, record.level);
        Field(document.SkinId, record.skinId);
        Field(document.CollectibleId, record.collectibleId);
        Field(document.ModulesIds, record.moduleIds);
    }
    static void Records(PlayerData::Ability::Upgrade& document, Meta::PresetAbility::Upgrade& record) {
        Field(document.Id, record.id);
        Field(document.Level, record.level);
    }
    static void Records(PlayerData::Ability& document, Meta::PresetAbility& record) {
        Field(document.Id, record.id);
        Field(document.Upgrades, record.upgrades);
    }
    static void Records(PlayerData::Preset& document, Meta::PlayerPreset& record) {
        Field(document.Hero, record.hero);
        Field(document.PrimaryWeapon, record.primaryWeapon);
        Field(document.SecondaryWeapon, record.secondaryWeapon);
        Field(document.FirstAbility, record.firstAbility);
        Field(document.SecondAbility, record.secondAbility);
    }
    static void Records(PlayerData::GameplayEventDataEntry& document,
                        Meta::MatchInfo::Player::GameplayEventData& record) {
        Field(document.Type, record.type);
        Field(document.Id, record.id);
        Field(document.CompletedTauntsCount, record.competedTauntsCount);
    }
    static void Records(PlayerData& document, Meta::MatchInfo::Player& record) {
        Field(document.PlayerId, record.playerId);
        Field(document.IsBot, record.isBot);
        Field(document.Team, record.team);
        Field(document.GroupIndex, record.groupIndex);
        Field(document.Tag, record.tag);
        Field(document.TagColor, record.tagColor);
        Field(document.Name, record.name);
        Field(document.CountryCode, record.countryCode);
        Field(document.AvatarId, record.avatarId);
        Field(document.AvatarFrameLevel, record.avatarFrameLevel);
        Field(document.AvatarFrameGrade, record.avatarFrameGrade);
        Field(document.FlagId, record.flagId);
        Field(document.Rating, record.rating);
        Field(document.Experience, record.experience);
        Field(document.ActivePreset, record.activePreset);
        Field(document.Presets, record.presets);
        Field(document.EquippedHeroEmotionIds, record.equippedEmotions);
        Field(document.AbilityDrop, record.abilityDrop);
        Field(document.WeaponDrop, record.weaponDrop);
        Field(document.GameplayEventData, record.gameplayEventData);
    }
    static void Records(MatchInfo& document, Meta::MatchInfo& record) {
        Field(document.MatchId, record.matchId);
        Field(document.matchType, record.matchType);
        Field(document.Secret, record.secret);
        Field(document.matchEventId, record.eventId);
        Field(document.LevelId, record.levelId);
        Field(document.Region, record.region);
        Field(document.Players, record.players);
        Field(document.zombieModeId, record.zombieModeId);
        Field(document.battleRoyaleId, record.battleRoyaleId);
    }

    template <class D, class R>
    static void Field(D& document, R& record) {
        if constexpr (requires { Records(document, record); })
            Records(document, record);
        else if constexpr (isToDocument)
            document = ValueAs<D>(record);
        else
            record = ValueAs<R>(document);
    }
    template <class D, class R>
    static void Field(std::vector<D>& document, std::vector<R>& record) {
        if constexpr (isToDocument)
            document.resize(record.size());
        else
            record.resize(document.size());
        for (std::size_t i = 0; i < document.size(); ++i)
            Field(document[i], record[i]);
    }
};

// The side that is read stays as it is.
template <class D, class R>
D ToDocument(const R& record) {
    D document;
    Conversion<true>::Records(document, const_cast<R&>(record));
    return document;
}

template <class R, class D>
R ToRecord(const D& document) {
    R record;
    Conversion<false>::Records(const_cast<D&>(document), record);
    return record;
}

// His heroes stand in the order in which he has them, and wear what he chose.
void WearOwn(PlayerData& player, const std::vector<PlayerData::Preset>& own) {
    const auto wear = [](int& given, int chosen) {
        given = chosen != 0 ? chosen : given;
    };
    const auto heroOf = [](const PlayerData::Preset& preset) {
        return preset.Hero.Id;
    };
    auto next = player.Presets.begin();
    for (const PlayerData::Preset& first : own)
        if (const auto found = std::ranges::find(next, player.Presets.end(), first.Hero.Id, heroOf);
            found != player.Presets.end())
            std::rotate(next++, found, found + 1);
    for (PlayerData::Preset& given : player.Presets) { // several may have one hero
        const auto worn = std::ranges::find(own, given.Hero.Id, heroOf);
        if (worn == own.end())
            continue;
        wear(given.Hero.SkinId, worn->Hero.SkinId);
        wear(given.Hero.HatId, worn->Hero.HatId);
        for (const auto weapon : {&PlayerData::Preset::PrimaryWeapon, &PlayerData::Preset::SecondaryWeapon})
            if ((given.*weapon).Id == ((*worn).*weapon).Id) {
                wear((given.*weapon).SkinId, ((*worn).*weapon).SkinId);
                wear((given.*weapon).CollectibleId, ((*worn).*weapon).CollectibleId);
            }
    }
}

// 0 where the document names a loadout that the player doesn't have.
int HeroOf(const PlayerData& player) {
    const auto active = static_cast<std::size_t>(player.ActivePreset);
    return active < player.Presets.size() ? player.Presets[active].Hero.Id : 0;
}

// Each hero is there once among the people of a team: who comes later takes another one.
void TakeFreeHero(PlayerData& player, std::span<const PlayerData> before) {
    const auto isTaken = [&](int hero) {
        return std::ranges::any_of(before, [&](const PlayerData& other) {
            return !other.IsBot && other.Team == player.Team && HeroOf(other) == hero;
        });
    };
    if (!isTaken(HeroOf(player)))
        return;
    const auto isFree = [&](const PlayerData::Preset& preset) {
        return !isTaken(preset.Hero.Id);
    };
    const auto free = std::ranges::find_if(player.Presets, isFree);
    if (free != player.Presets.end())
        player.ActivePreset = static_cast<int>(free - player.Presets.begin());
}

} // namespace

MatchInfo MatchInfoExtensions::ToPlayed(const Meta::MatchInfo& record) {
    const MatchInfo brought = Convert(record);
    MatchInfo played = MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(brought);
    for (std::size_t i = 0; i < played.Players.size(); ++i)
        if (record.matchType == Meta::MatchType::Tournament && !brought.Players[i].Presets.empty())
            played.Players[i].Presets = brought.Players[i].Presets; // without what its leaders have banned
    for (std::size_t i = 0; i < played.Players.size(); ++i)
        if (!played.Players[i].IsBot) {
            WearOwn(played.Players[i], brought.Players[i].Presets);
            TakeFreeHero(played.Players[i], std::span(played.Players).first(i));
        }
    return played;
}

MatchInfo MatchInfoExtensions::Convert(const Meta::MatchInfo& record) {
    return ToDocument<MatchInfo>(record);
}
PlayerData::Preset MatchInfoExtensions::Convert(const Meta::PlayerPreset& record) {
    return ToDocument<PlayerData::Preset>(record);
}
PlayerData::Weapon MatchInfoExtensions::Convert(const Meta::PresetWeapon& record) {
    return ToDocument<PlayerData::Weapon>(record);
}
PlayerData::Ability MatchInfoExtensions::Convert(const Meta::PresetAbility& record) {
    return ToDocument<PlayerData::Ability>(record);
}
PlayerData::Hero MatchInfoExtensions::Convert(const Meta::PresetHero& record) {
    return ToDocument<PlayerData::Hero>(record);
}

Meta::MatchInfo MatchInfoExtensions::Convert(const MatchInfo& document) {
    return ToRecord<Meta::MatchInfo>(document);
}
Meta::PlayerPreset MatchInfoExtensions::Convert(const PlayerData::Preset& document) {
    return ToRecord<Meta::PlayerPreset>(document);
}
Meta::PresetWeapon MatchInfoExtensions::Convert(const PlayerData::Weapon& document) {
    return ToRecord<Meta::PresetWeapon>(document);
}
Meta::PresetAbility MatchInfoExtensions::Convert(const PlayerData::Ability& document) {
    return ToRecord<Meta::PresetAbility>(document);
}
Meta::PresetHero MatchInfoExtensions::Convert(const PlayerData::Hero& document) {
    return ToRecord<Meta::PresetHero>(document);
}

} // namespace Game
