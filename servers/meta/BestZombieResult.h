#pragma once

#include "meta/messages/LeaderboardMessages.h"

// As the leaderboard shows it.
struct BestZombieResult : Meta::GetZombieModeLeaderboardRequest::ZombieModeResult {};
