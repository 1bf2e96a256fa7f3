/*
 * Records for a player's standing in a competition, its final outcome and the lines of its tables,
 * shared by the answers and events of the competition messages.
 */
#pragma once

#include "config/ids/Ids.h"
#include "engine/reflect/Reflected.h"
#include "meta/messages/ClanRecords.h"
#include "meta/messages/PlayerRecords.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

// Tells which of the two table line types below a leaderboard uses.
enum class ParticipantType : std::uint8_t { Player, Clan };

// The player's standing in a running competition.
struct CompetitionState {
    REFLECTED_RECORD(CompetitionState)

    Data::CompetitionDataId competitionId;
    std::uint32_t position = 0, points = 0;
    // A milestone that is completed but not claimed is found by comparing the lists: completed 1,
    // 2, 3 and claimed 1 leave 2 and 3.
    std::vector<std::uint8_t> claimedMilestoneIds, completedMilestoneIds;
};

struct CompetitionFinished {
    REFLECTED_RECORD(CompetitionFinished)

    Data::CompetitionDataId competitionId;
    std::string scheduleVersion;
    std::uint32_t position = 0, points = 0;
};

// Lines of its table.
struct PlayerParticipant {
    REFLECTED_RECORD(PlayerParticipant)

    std::uint32_t rank = 0;
    // Wider than the 32-bit points of the player's own standing, so convert towards this type.
    std::uint64_t points = 0;
    AccountInfo accountInfo;
};

struct ClanParticipant {
    REFLECTED_RECORD(ClanParticipant)

    std::uint32_t rank = 0;
    std::uint64_t points = 0;
    ClanPreviewInfo clanPreviewInfo;
};

// Somebody who may get a gift.
struct ExtendedAccountInfo {
    REFLECTED_RECORD(ExtendedAccountInfo)

    AccountInfo accountInfo;
    // Signed, unlike the points above, so do not pass it on as unsigned without a check.
    std::int64_t eventCurrency = 0;
};

} // namespace Meta
