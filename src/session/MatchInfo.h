#pragma once

#include "battle/BattleManager.h"
#include "content/loadout/CharacterSpawnData.h"
#include "meta/MatchType.h"

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

namespace Game {

class BattleManagerModuleBehaviour;

// Who somebody in a match is, before it and in its result.
struct PlayerCard {
    std::string PlayerId;
    bool IsBot = false;
    std::string Tag;
    std::uint8_t TagColor = 0;
    std::string Name;
    std::string CountryCode;
    int AvatarId = 0;
    int AvatarFrameLevel = 0;
    int AvatarFrameGrade = 0;
    int Rating = 0;
    int Experience = 0;
};

// One who takes part in a match, as the match document has him.
struct PlayerData : PlayerCard {
    REFLECTED_RECORD(PlayerData)

    struct Hero {
        REFLECTED_RECORD(Hero)
        int Id = 0;
        int Level = 0;
        std::vector<int> Talents;
        int SkinId = 0;
        int HatId = 0;
    };
    struct Weapon {
        REFLECTED_RECORD(Weapon)
        int Id = 0;
        int Level = 0;
        int SkinId = 0;
        int CollectibleId = 0;
        std::vector<std::uint16_t> ModulesIds;
    };
    struct Ability {
        REFLECTED_RECORD(Ability)
        struct Upgrade {
            REFLECTED_RECORD(Upgrade)
            int Id = 0;
            int Level = 0;
        };
        int Id = 0;
        std::vector<Upgrade> Upgrades;
    };
    struct Preset {
        REFLECTED_RECORD(Preset)
        Game::PlayerData::Hero Hero;
        Weapon PrimaryWeapon;
        Weapon SecondaryWeapon;
        Ability FirstAbility;
        Ability SecondAbility;
    };
    // Progress in an event of the battles.
    struct GameplayEventDataEntry {
        REFLECTED_RECORD(GameplayEventDataEntry)
        enum class GameplayEventDataEntryType : std::uint8_t { DanceCombo = 0, Hat = 1 };
        struct GameplayEventDataEntryTypeConverter; // see MatchDocumentStorage.h
        GameplayEventDataEntryType Type = GameplayEventDataEntryType::DanceCombo;
        int Id = 0;
        int CompletedTauntsCount = 0;
    };
    struct PatchCounter {
        REFLECTED_RECORD(PatchCounter)
        int Id = 0;
        int Value = 0;
    };

    void SetEquippedHeroEmotionIds(const std::vector<int>& ids) {
        EquippedHeroEmotionIds.clear();
        for (const int id : ids)
            EquippedHeroEmotionIds.push_back(static_cast<std::uint16_t>(id));
    }
    std::vector<int> GetEquippedHeroEmotionIds() const {
        return {EquippedHeroEmotionIds.begin(), EquippedHeroEmotionIds.end()};
    }

    TeamId Team = TeamId::GANG;
    std::uint8_t GroupIndex = 0;
    int FlagId = 0;
    int ActivePreset = 0;
    std::vector<Preset> Presets;
    std::vector<std::uint16_t> EquippedHeroEmotionIds;
    std::vector<Ability> AbilityDrop;
    std::vector<Weapon> WeaponDrop;
    std::vector<GameplayEventDataEntry> GameplayEventData;
    std::vector<PatchCounter> PatchCounters;

    // From this match, by a tournament's leaders. Each device finds them out by itself.
    bool IsBanned(int hero) const { return std::ranges::find(BannedHeroes, hero) != BannedHeroes.end(); }
    std::vector<int> BannedHeroes;
};

// The document of a match: what it is, where it is played and by whom.
struct MatchInfo {
    // The document's players as they enter the battle.
    BattleManager::Players BattlePlayers() const;
    // Null for an unknown player.
    const PlayerData* GetPlayerData(std::string_view playerId) const;

    // The bare document of a match that is decided on this device.
    static MatchInfo CreateOfflineMatchInfo();
    // The same for a level and these players, filled up with bots of about their strength.
    static MatchInfo GenerateFakeMatchInfo(Data::LevelId levelId, const BattleManager::Players& players);
    // The same match in which everybody has the configured loadouts: bots those of all bots, people the default ones.
    static MatchInfo GenerateFakeKelmoraGameliftMatchInfo(const MatchInfo& match);
    static std::vector<PlayerData::Preset> FakePlayerPresets();
    static std::vector<PlayerData::Preset> FakeBotPresets();

    // For what an event lets lie about: neither matches among friends nor against bots do, nor tournaments.
    bool PaysForFinds() const {
        return matchType != Meta::MatchType::Custom && matchType != Meta::MatchType::Tournament;
    }
    // Lets each module adjust each player.
    static void ModifyPlayerData(MatchInfo& match, const std::vector<BattleManagerModuleBehaviour*>& modules);

    std::string MatchId;
    Meta::MatchType matchType = Meta::MatchType::Rating;
    std::string Secret; // handed back with the result
    Data::EventId matchEventId;
    std::uint8_t LevelId = 0;
    std::string Region;
    std::vector<PlayerData> Players;
    std::string GameVersion;
    Data::ZombieModeId zombieModeId;
    Data::BattleRoyaleDataId battleRoyaleId;
};

} // namespace Game
