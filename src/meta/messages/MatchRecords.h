/*
 * Defines the records that matchmaking and tournament messages are built from. MatchmakingInfo is
 * the outermost for matchmaking and uses its QueueInfo, MatchInfo and MatchSession depending on
 * its state; TournamentMatchSeries holds matches, which hold the choices made in them. Members for
 * the unselected cases still exist in the object, so read the selector before them.
 */
#pragma once

#include "config/ids/Ids.h"
#include "engine/reflect/Reflected.h"
#include "meta/MatchType.h"
#include "meta/messages/PlayerRecords.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

// The letters continue from Zombie, so A is 3, O is 17 and Count is 18. A team added just before
// Count moves only Count, while one added further up renumbers those after it.
enum class TeamId : std::int32_t {
    None = -1,
    Gang = 0,
    Swat = 1,
    Zombie = 2,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    Count
};

enum class TournamentMatchChoiceType : std::uint8_t { Level, Side, HeroBan, AbilityBan, WeaponClassFilterBan };

// Numbered differently from TeamId: Gang is 1 here and 0 there, Swat 2 here and 1 there, so
// convert by name and not by cast.
enum class TournamentMatchChoiceSide : std::uint8_t { None, Gang, Swat };

// What decides a match: its place, its rules and who takes part with what.
struct MatchInfo {
    REFLECTED_RECORD(MatchInfo)

    struct Player {
        REFLECTED_RECORD(Player)

        struct GameplayEventData {
            REFLECTED_RECORD(GameplayEventData)

            enum class Type : std::uint8_t { DanceCombo, Hat };

            Type type{};
            Data::GameplayEventId id; // of the dance or the hat
            std::uint8_t competedTauntsCount = 0;
        };

        std::string playerId;
        bool isBot = false;
        // Starts at 0, which is Gang and not None; set None explicitly where no team is meant.
        TeamId team{};
        std::uint8_t groupIndex = 0;
        std::string tag;
        std::uint8_t tagColor = 0;
        std::string name, countryCode;
        Data::AvatarId avatarId;
        std::uint8_t avatarFrameLevel = 0;
        std::uint16_t avatarFrameGrade = 0;
        Data::ClanFlagId flagId;
        std::int32_t rating = 0, experience = 0;
        std::uint8_t activePreset = 0;
        std::vector<PlayerPreset> presets;
        std::vector<Data::HeroEmotionId> equippedEmotions;
        std::vector<PresetAbility> abilityDrop;
        std::vector<PresetWeapon> weaponDrop;
        std::vector<GameplayEventData> gameplayEventData;
    };

    std::string matchId;
    MatchType matchType{};
    std::string secret;
    Data::EventId eventId;
    std::uint8_t levelId = 0;
    std::string region;
    std::vector<Player> players;
    Data::ZombieModeId zombieModeId;
    Data::BattleRoyaleDataId battleRoyaleId;
};

// How to reach the battle server.
struct MatchSession {
    REFLECTED_RECORD(MatchSession)

    std::string playerSessionId, host;
    std::uint16_t port = 0;
    std::string proxyHost;
    std::uint16_t proxyPort = 0;
};

struct QueueInfo {
    REFLECTED_RECORD(QueueInfo)

    MatchType matchType{};
    // Seconds in 16 bits, so at most 65535, a little over 18 hours. The estimate is not sent for
    // Zombie, where a 0 does not mean there is no wait.
    std::uint16_t elapsedSeconds = 0, estimatedWaitSeconds = 0;
    std::string secret;
};

struct MatchmakingInfo {
    REFLECTED_RECORD(MatchmakingInfo)

    enum class ResponseType : std::uint8_t {
        Queue,
        Placing,
        Match,
        ObsoleteGameVersion,
        NotALeader,
        GroupIsTooBig,
        BadGroupMembers,
        TournamentIsOver,
        TournamentChoicesAreIncomplete,
        StrangerTournament,
        MatchTypeNotAvailable
    };
    enum class BadGroupReason : std::uint8_t { Offline, InMatch, WithoutPasses, WithBannedEquipment, NotReady };
    struct BadGroupMember {
        REFLECTED_RECORD(BadGroupMember)

        std::string playerId, tag, name;
    };

    ResponseType state{};
    QueueInfo queueInfo;
    MatchInfo matchInfo;
    MatchSession matchSession;
    // One reason covers the whole members list, so members held back by different causes cannot be
    // told apart.
    BadGroupReason reason{};
    std::vector<BadGroupMember> members;
};

struct TournamentMatchChoice {
    REFLECTED_RECORD(TournamentMatchChoice)

    enum class Chooser : std::uint8_t { TeamA = 1, TeamB = 2 };

    // Starts at 0, which is neither TeamA (1) nor TeamB (2), so it has to be set. Those two values
    // match the ones in TournamentMatch::Winner.
    Chooser chooser{};
    TournamentMatchChoiceType type{};
    Data::LevelId levelId;
    TournamentMatchChoiceSide side{};
    Data::HeroId heroId;
    Data::AbilityId abilityId;
    Data::WeaponClassFilter weaponClassFilter;
};

struct TournamentMatch {
    REFLECTED_RECORD(TournamentMatch)

    enum class Winner : std::uint8_t { None, TeamA, TeamB };

    std::vector<TournamentMatchChoice> choices;
    Winner winner{};
};

// Either leader can be absent, so test the optional before reading it.
struct TournamentMatchSeries {
    REFLECTED_RECORD(TournamentMatchSeries)

    std::optional<AccountInfo> teamALeader, teamBLeader;
    std::vector<TournamentMatch> matches;
    std::uint16_t version = 0;
};

} // namespace Meta
