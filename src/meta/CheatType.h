#pragma once

#include <cstdint>

namespace Meta {

enum class CheatType : std::uint8_t {
    UpgradeAll = 0,
    SetLevel = 1,
    SetRating = 2,
    GiveAllQuests = 3,
    ExpireClanMissions = 4,
    GiveAchievableQuests = 5,
    TestRateMe = 6,
    ResetOfferCooldowns = 7,
    ClearOffers = 8,
    MoveCompetitionStartTimestamp = 9,
    ResetAccount = 10,
    ResetCompetitions = 11,
    GiveMoney = 12,
    TestJoinSuitableClan = 13,
    NextAbTestGroupId = 14,
    TestBr = 15,
    TakeCompetitionPlace = 16,
    TestServerPushes = 17,
    ActivateClubPass = 18,
    ResetVostrelinId = 19,
    GenerateClanMembers = 20,
    ParticipateInClanSale = 21,
    SetClanSaleCount = 22,
    SetClanSaleParticipationCount = 23,
    GiveClanCurrency = 24,
    MoveClanSaleEndTime = 25,
    SetClanSaleRequestersCount = 27,
    ChangeServerTime = 28,
    UnlockRewardPassRow = 29,
    SetRewardPassProgress = 30,
    CompleteRewardSquare = 32
};

} // namespace Meta
