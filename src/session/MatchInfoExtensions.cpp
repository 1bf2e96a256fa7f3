/*
 * Copies matches and loadouts between the meta server's records and the match document, and
 * prepares a received match for play. One list of field pairs serves both directions: Field hands
 * a pair on to Records where an overload takes it, walks vectors entry by entry, and otherwise
 * assigns a converted value to the side that the template's flag names. The Convert methods merely
 * choose the types and the direction. ToPlayed converts first, lets MatchInfo replace the
 * loadouts, and then uses the player's own ones from the converted document to settle bans, looks
 * and the hero he starts with.
 */
#include "session/MatchInfoExtensions.h"

#include "battle/BattlePlayer.h"

#include <algorithm>
#include <span>
#include <type_traits>

namespace Game {

namespace {

// Takes the first way that fits: plain conversion for targets that are no numbers, such as
// strings; the number inside an id; or a direct cast, which also makes an id out of a number.
template <class To, class From>
To ValueAs(const From& value) {
    // Numbers are kept out of this branch so that narrowing happens by an explicit cast: 300 going
    // into 8 bits becomes 44.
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
    // Both sides come as non-const references because the direction decides which one is written.
    // A field that is not listed in its Records is copied in neither direction, and nothing
    // reports it.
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
        // The two names differ, and nothing but this line pairs them.
        Field(document.CompletedTauntsCount, record.competedTauntsCount);
    }
    // PatchCounters and BannedHeroes have no partner here, so a player who comes from a record
    // starts with both empty.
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
    // GameVersion is not listed, so a document that comes from a record has it empty.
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

    // Whether a pair is walked field by field depends on whether a Records overload accepts it, so
    // a new record type needs just its own overload. As those take non-const references, a value
    // that would first have to be converted can't slip into one of them.
    template <class D, class R>
    static void Field(D& document, R& record) {
        if constexpr (requires { Records(document, record); })
            Records(document, record);
        else if constexpr (isToDocument)
            document = ValueAs<D>(record);
        else
            record = ValueAs<R>(document);
    }
    // Overload resolution prefers this one for two vectors, because it is more specialised.
    // Entries are paired by index.
    template <class D, class R>
    static void Field(std::vector<D>& document, std::vector<R>& record) {
        // The side that is written takes the size of the other before the loop, so that the loop
        // may count one side and index both. Entries that it had beyond that are dropped.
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
    // Records wants both sides non-const, hence the cast. With true, each assignment and resize in
    // Field goes to the document.
    Conversion<true>::Records(document, const_cast<R&>(record));
    return document;
}

template <class R, class D>
R ToRecord(const D& document) {
    R record;
    // With false the writes go to the record, so a document that really is const may be passed.
    Conversion<false>::Records(const_cast<D&>(document), record);
    return record;
}

int HeroIn(const PlayerData::Preset& preset) {
    return preset.Hero.Id;
}

// 0 where the document names a loadout that the player doesn't have.
int HeroOf(const PlayerData& player) {
    // A negative index becomes a huge one and fails the same check: with 3 presets, both -1 and 3
    // give 0.
    const auto active = static_cast<std::size_t>(player.ActivePreset);
    return active < player.Presets.size() ? HeroIn(player.Presets[active]) : 0;
}

// What the loadouts hold is given, but he looks as he chose.
void WearOwn(PlayerData& player, const std::vector<PlayerData::Preset>& own) {
    // A chosen 0 means that he chose nothing: a given 12 stays 12 with 0 and becomes 30 with 30.
    const auto wear = [](int& given, int chosen) {
        given = chosen != 0 ? chosen : given;
    };
    for (PlayerData::Preset& given : player.Presets) { // several may have one hero
        // The first of his own loadouts with this hero counts. A hero who is in none of them keeps
        // the given looks.
        const auto worn = std::ranges::find(own, given.Hero.Id, HeroIn);
        if (worn == own.end())
            continue;
        wear(given.Hero.SkinId, worn->Hero.SkinId);
        wear(given.Hero.HatId, worn->Hero.HatId);
        // A skin or collectible is taken over only if both loadouts have the same weapon in the
        // same slot; his primary weapon lends nothing to a given secondary one.
        for (const auto weapon : {&PlayerData::Preset::PrimaryWeapon, &PlayerData::Preset::SecondaryWeapon})
            if ((given.*weapon).Id == ((*worn).*weapon).Id) {
                wear((given.*weapon).SkinId, ((*worn).*weapon).SkinId);
                wear((given.*weapon).CollectibleId, ((*worn).*weapon).CollectibleId);
            }
    }
}

// A tournament's document names only those whom its leaders have left.
void TakeBans(PlayerData& player, const std::vector<PlayerData::Preset>& left) {
    // Given the heroes 1, 2 and 3, of whom 1 and 3 are left, 2 is banned. An empty list bans
    // nobody instead of everybody. A hero in two presets is entered twice, which IsBanned doesn't
    // mind.
    for (const PlayerData::Preset& preset : player.Presets)
        if (!left.empty() && std::ranges::find(left, HeroIn(preset), HeroIn) == left.end())
            player.BannedHeroes.push_back(HeroIn(preset));
}

// The hero whom he chose, each of whom is there once among the people of a team: who comes later takes another one.
void ChooseHero(PlayerData& player, int chosen, std::span<const PlayerData> before) {
    // Gets an iterator into the presets and stores its distance from the start. If the search
    // found nothing, the active preset stays as it was.
    const auto take = [&player](auto preset) {
        if (preset != player.Presets.end())
            player.ActivePreset = static_cast<int>(preset - player.Presets.begin());
    };
    // Bots and the other teams don't take a hero away. For those before him the active preset is
    // already settled.
    const auto isTaken = [&](int hero) {
        return player.IsBanned(hero) || std::ranges::any_of(before, [&](const PlayerData& other) {
                   return !other.IsBot && other.Team == player.Team && HeroOf(other) == hero;
               });
    };
    // If the chosen hero is not among the given presets, the index from the document stays, and
    // the hero it leads to is checked next.
    take(std::ranges::find(player.Presets, chosen, HeroIn));
    // With presets 5, 7 and 9, where 5 is taken and 7 banned, he gets 9. If no preset is free, he
    // keeps the hero he has, taken or not.
    if (isTaken(HeroOf(player)))
        take(std::ranges::find_if_not(player.Presets, isTaken, HeroIn));
}

} // namespace

// The own loadouts must be read from the converted document, since the played one has lost them.
// Both have the same players in the same order, so one index serves both.
MatchInfo MatchInfoExtensions::ToPlayed(const Meta::MatchInfo& record) {
    const MatchInfo brought = Convert(record);
    MatchInfo played = MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(brought);
    for (std::size_t i = 0; i < played.Players.size(); ++i) {
        PlayerData& player = played.Players[i];
        const PlayerData& own = brought.Players[i];
        // Bans come before bots are skipped, so bots get them too, and before ChooseHero, which
        // asks for them.
        if (record.matchType == Meta::MatchType::Tournament)
            TakeBans(player, own.Presets);
        if (player.IsBot)
            continue;
        WearOwn(player, own.Presets);
        // His choice is looked up in his own list, because the same index in the given one may
        // lead to another hero. Only those before him are passed, so the order of the list decides
        // who keeps a hero that two want.
        ChooseHero(player, HeroOf(own), std::span(played.Players).first(i));
    }
    return played;
}

// The argument selects the overload, but the templates can't deduce what they return, so each
// overload names it.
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

// On the way back the document's GameVersion and the players' PatchCounters and BannedHeroes are
// lost, as the record lists have no place for them.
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
