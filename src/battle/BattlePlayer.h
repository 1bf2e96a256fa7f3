#pragma once

#include "battle/BattleManager.h"
#include "battle/PlayerPatchState.h"
#include "characters/input/PlayerInput.h"
#include "content/battle/DamageType.h"
#include "content/loadout/CharacterSpawnData.h"
#include "session/MatchInfo.h"

#include <array>
#include <map>
#include <optional>

namespace Game {

namespace AI {
class AbstractBehaviour;
}

// One who takes part in a battle, a human or a bot, with a character for each of his loadouts.
struct BattleManager::Player : std::enable_shared_from_this<BattleManager::Player> {
    // One loadout.
    struct Gear : Vexnet::WireRecord<Gear> {
        // The local account's.
        static Gear GetLocalPreset(int presetIndex);
        void Fields(Vexnet::Wire& wire);

        CharacterSpawnData::Weapon primaryWeapon;
        CharacterSpawnData::Weapon secondaryWeapon;
        CharacterSpawnData::Hero hero;
        CharacterSpawnData::Ability firstAbility;
        CharacterSpawnData::Ability secondAbility;
        std::string name;    // shown over its character
        float usageTime = 0; // seconds in play; counted by battle servers
    };

    // What happened in one life.
    struct Stats {
        int TotalKills() const;

        bool UsedAnyControllable = false;
        std::shared_ptr<PlayerData::Preset> metaPreset;
        bool IsDead = false;
        std::array<int, static_cast<std::size_t>(DamageType::Count)> kills{}; // by damage type
        int SniperKills = 0;
        int ZombieKills = 0;
        int LootCount = 0;
        int Injures = 0;
        int Cures = 0;
        float IncomeDamage = 0;     // in shares of a whole health
        float OutcomeManDamage = 0; // the same
        int OutcomeVehicleDamage = 0;
        int MoneyCaseScore = 0;
        int Assists = 0;
        int KillsDuringControlPointDefense = 0;
        int ControlPointCapturesCount = 0;
        float ControlPointCaptureTime = 0;
        float DistanceTravelledWalking = 0;
        float DistanceTravelledDriving = 0;
        std::map<int, std::map<int, int>> ZombieKillsStat; // by zombie and damage type
    };

    struct FinalStats {
        int kills = 0;
        int deaths = 0;
        int assists = 0;
        int presetChangesCount = 0;
        std::shared_ptr<PlayerData::Preset> preset;
    };

    // The one who plays at this device, with the account's loadouts.
    static std::shared_ptr<Player> CreateLocalPlayer(TeamId team, PlayerPatchState::Callback onPatch);

    Character* ActiveAvatar() const { return AtActive(avatars); }
    AI::AbstractBehaviour* ActiveAI() const { return AtActive(ai).Get(); }
    std::shared_ptr<PlayerData::Preset> ActiveMetaPreset() const { return AtActive(metaPresets); }
    Stats* CurrentStats() { return stats.empty() ? nullptr : &stats.back(); }
    // With the clan tag in front, if there is one. Both are shown as they are, without markup.
    static std::string FormatName(std::string_view name, std::string_view tag);
    // Without a choice of his own he may show all.
    bool CanUseEmotion(int id) const;
    // For logs: "3, 17".
    std::string EquippedEmotionsString() const;
    // To this battle server. Who is dead has one too, though he sends no input.
    bool HasLine() const;
    void TrackDisconnect();
    void CalculateFinalStats(bool useActiveAvatar);

    std::string id;
    std::uint8_t groupIndex = 0;
    TeamId teamId = TeamId::GANG;
    std::string tag; // of the clan
    std::uint8_t tagColor = 0;
    std::string name;
    Data::AvatarId avatarId;
    int avatarFrameLevel = 0;
    int avatarFrameGrade = 0;
    Data::ClanFlagId flagId;
    std::string countryCode;
    int rating = 0;
    int experience = 0;
    std::vector<std::shared_ptr<PlayerData::Preset>> metaPresets;
    std::vector<Gear> presets;
    std::vector<std::uint8_t> isPresetBlocked;
    int activePreset = 0;            // for the next life
    std::vector<Character*> avatars; // null for one that was destroyed
    std::vector<Engine::Ref<AI::AbstractBehaviour>> ai;
    int activeAvatar = 0;
    std::vector<int> equippedHeroEmotionIds;
    bool isBot = false;
    bool aiControlled = false;
    GameTime aiUpdateTime;
    PlayerInput lastInput;
    GameTime lastInputTime; // as his device knew it
    GameTime heardAt;
    PlayerPatchState patchState;
    float InGameDuration = 0;
    float InGameAliveDuration = 0;
    int Score = 0;
    std::vector<Stats> stats; // one for each life
    FinalStats finalStats;
    int ReconnectsCount = 0;
    Engine::Ref<Character> LastKiller;
    std::optional<GameTime> LastDisconnectTime;
    std::optional<GameTime> LastDeathTime;
    float respawnDelay = 0; // of that death, whatever changes meanwhile

private:
    template <class T>
    T AtActive(const std::vector<T>& list) const {
        const auto index = static_cast<std::size_t>(activeAvatar);
        return index < list.size() ? list[index] : T();
    }
};

} // namespace Game
