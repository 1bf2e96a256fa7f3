/*
 * Declares what the client learns when a match ends: one pushed event that holds a result record
 * and a reward record for the several kinds of match. MatchDoneEvent has members for all the kinds
 * side by side, and matchType tells which of them are filled; the others keep their default
 * values. The three result records each have a Player type of their own, since the columns of
 * their tables differ. Code that handles the event should look at matchType first and read just
 * the parts that go with it.
 */
#pragma once

#include "config/ids/Ids.h"
#include "meta/MatchType.h"
#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/MatchRecords.h"
#include "meta/messages/PlayerRecords.h"
#include "meta/messages/Rewards.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

// The numbers are given by hand and 5 is not assigned, so a new metric needs a number of its own.
// Zero names no metric either, which means that a value-initialised LeaderMetric equals none of
// these enumerators.
enum class LeaderMetric : std::uint8_t {
    StayAliveDamageTaken = 1,
    KillsDuringControlPointDefense = 2,
    ControlPointCaptureTime = 3,
    ControlPointCapturesCount = 4,
    MoneyCaseScore = 6,
    TotalKills = 7,
    Assists = 8,
    ManDamageDealt = 9,
    VehicleDamageDealt = 10,
    VehicleKills = 11,
    MeleeKills = 12,
    ExplosiveKills = 13,
    PhysicsKills = 14,
    SniperKills = 15,
    PatchesReceived = 16,
    SoftCurrencyReceived = 17,
    Mvp = 18,
    ZombieKills = 19,
    MostValuableLook = 20
};

// Of rating, custom and tournament matches.
struct RatingMatchResults {
    REFLECTED_RECORD(RatingMatchResults)

    struct Player {
        REFLECTED_RECORD(Player)

        std::string playerId, tag;
        std::uint8_t tagColor = 0;
        std::string name;
        // Tells on which side this player was; comparing it with the outer winners tells whether
        // he won.
        TeamId team{};
        std::string countryCode;
        Data::AvatarId avatarId;
        std::uint8_t avatarFrameLevel = 0;
        std::uint16_t avatarFrameGrade = 0, rating = 0;
        std::uint32_t experience = 0;
        std::uint16_t score = 0;
        // One byte each, so a count above 255 would wrap round; score above has two bytes.
        std::uint8_t kills = 0, deaths = 0, assists = 0, moneyCaseScore = 0;
    };
    // One distinction and the player who holds it. The playerId refers to a player by id, and the
    // preset is carried along here because the Player rows have none.
    struct Leader {
        REFLECTED_RECORD(Leader)

        std::string playerId;
        LeaderMetric metric{};
        PlayerPreset preset;
    };

    TeamId team{}; // the receiving player's
    // The receiving player has won when this equals team.
    TeamId winners{};
    std::uint8_t gangScore = 0, swatScore = 0;
    Data::LevelId levelId;
    // Rows of both teams share this list, and Player::team tells them apart.
    std::vector<Player> players;
    std::vector<Leader> leaders;
};

// Has no team and no winner: progress is measured in waves, and the players are told apart by what
// they did.
struct ZombieMatchResults {
    REFLECTED_RECORD(ZombieMatchResults)

    struct Player {
        REFLECTED_RECORD(Player)

        struct KillsStat {
            // One entry per kind of zombie, kept as a list of pairs, so a player's total is the
            // sum over killsByZombieType.
            REFLECTED_RECORD(KillsStat)

            std::uint8_t zombieType = 0;
            // Two bytes here, unlike the one-byte kills of the other two modes.
            std::uint16_t kills = 0;
        };

        std::string playerId, tag;
        std::uint8_t tagColor = 0;
        std::string name, countryCode;
        Data::AvatarId avatarId;
        std::uint8_t avatarFrameLevel = 0;
        std::uint16_t avatarFrameGrade = 0, rating = 0;
        std::uint32_t experience = 0;
        std::uint8_t lootCount = 0;
        std::uint16_t injures = 0, cures = 0;
        std::vector<KillsStat> killsByZombieType;
    };

    std::uint8_t completedWaves = 0;
    std::uint16_t completedWaveTime = 0;
    // Goes with completedWaves: 7 waves and 40 percent would describe a match that ended during
    // the wave after the seventh.
    std::uint8_t lastWavePercent = 0;
    std::vector<Player> players;
};

// Has places where the other results have teams or waves. The receiving player's place is given at
// the top, so it can be read without a search through players.
struct BattleRoyaleResults {
    REFLECTED_RECORD(BattleRoyaleResults)

    struct Player {
        REFLECTED_RECORD(Player)

        std::string playerId, tag;
        std::uint8_t tagColor = 0;
        std::string name, countryCode;
        Data::AvatarId avatarId;
        std::uint8_t avatarFrameLevel = 0;
        std::uint16_t avatarFrameGrade = 0, rating = 0;
        std::uint32_t experience = 0;
        // The place of this row's player, in contrast to the outer position.
        std::uint8_t position = 0, kills = 0;
    };

    std::uint8_t position = 0; // the receiving player's
    Data::LevelId levelId;
    std::vector<Player> players;
};

// Holds what a rating match earned, split by where it came from, so that the sources can be shown
// one by one.
struct RatingMatchRewards {
    REFLECTED_RECORD(RatingMatchRewards)

    struct Reward {
        REFLECTED_RECORD(Reward)

        enum class Reason : std::uint8_t {
            // The numbers follow from the order, from Win = 0 through Winner1 = 5 and Loser1 = 10
            // to FirstMatches = 15. Inserting an enumerator in the middle would shift those after
            // it, so new ones belong at the end.
            Win,
            Lose,
            Kills,
            TimeInGame,
            TimeAlive,
            Winner1,
            Winner2,
            Winner3,
            Winner4,
            Winner5,
            Loser1,
            Loser2,
            Loser3,
            Loser4,
            Loser5,
            FirstMatches
        };

        Reason reason{};
        std::uint32_t softCurrency = 0, experience = 0;
    };
    // A list of these is needed because one match can raise the player by more than one level,
    // each with rewards of its own.
    struct LevelupReward {
        REFLECTED_RECORD(LevelupReward)

        std::uint16_t level = 0;
        std::vector<KitReward> rewards;
    };

    bool rewardsIgnored = false;
    // Signed, since a match can also cost rating.
    std::int32_t ratingDelta = 0;
    std::vector<Reward> rewards;
    std::vector<LevelupReward> levelupRewards;
    std::vector<KitReward> ratingRewards;
    std::vector<PatchReward> patchRewards;
    std::vector<CompetitionReward> competitionRewards;
    Data::RouletteId rouletteId;
    std::vector<RouletteResult> rouletteResults;
};

struct BattleRoyaleRewards {
    REFLECTED_RECORD(BattleRoyaleRewards)

    bool rewardsIgnored = false;
    std::vector<CompetitionReward> competitionRewards;
    std::vector<PatchReward> patchRewards;
    Data::RouletteId rouletteId;
    std::vector<RouletteResult> rouletteResults;
};

// A match is over: the account after it, what it earned, and the table of results. Which parts there are depends on the
// kind of match.
struct MatchDoneEvent : PushedEvent<MatchDoneEvent> {
    REFLECTED(MatchDoneEvent)

    AccountCopy account;
    std::string matchId;
    // Selects the members that count. For BattleRoyale these are battleRoyaleRewards and
    // battleRoyaleResults; for Custom it is ratingMatchResults alone.
    MatchType matchType{};
    std::string secret, matchRegion;
    Data::EventId eventId;
    std::uint32_t matchTime = 0;
    BattleRoyaleRewards battleRoyaleRewards;
    // Used for zombie matches, which have no reward record of their own, just this list of kit
    // rewards.
    std::vector<KitReward> rewards;
    RatingMatchRewards ratingMatchRewards;
    ZombieMatchResults zombieMatchResults;
    BattleRoyaleResults battleRoyaleResults;
    RatingMatchResults ratingMatchResults;
    std::string inboxMessageId;
};

} // namespace Meta
