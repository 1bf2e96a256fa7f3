#pragma once

#include "config/settings/ABTest.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/AccountRecords.h"
#include "meta/messages/ClanRecords.h"
#include "meta/messages/CompetitionRecords.h"
#include "meta/messages/MatchRecords.h"
#include "meta/messages/SocialRecords.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace Game {
class Reward;
}
namespace Meta {
struct MatchDoneEvent;
}

class ServedTown;
struct BestZombieResult;
struct ServedClan;

// Which ones are on: of the schedule by their start, and days, weeks and seasons by their number.
using ServedRuns = std::vector<Meta::ScheduleEntry>;

// What a player has earned: a thing, or something of a list. What it brings is chosen when he gets it, by what he owns
// then.
struct Due {
    REFLECTED_RECORD(Due)

    Due() = default;
    Due(Meta::KitReward thing) : thing(std::move(thing)) {}
    Due(Data::KitItemsListId list) : list(list) {}
    Due(const Game::Reward& reward);

    std::optional<Meta::KitReward> thing;
    Data::KitItemsListId list, instead; // the second for who has all of the first
    std::int32_t shown = 0;             // so many rewards of its message are this one's
};
using Dues = std::vector<Due>;

// What the server remembers of a player's way beside his account.
struct ServedProgress {
    REFLECTED_RECORD(ServedProgress)

    // A circle that may turn after a match.
    struct Wheel {
        REFLECTED_RECORD(Wheel)

        std::int32_t roulette = 0, circle = 0;
        std::int32_t successes = 0;
        std::int32_t bonus = 0; // that failures have added to its chance, in millionths
        double usedEnergy = 0;  // as of the next one
        double energyAsOf = 0;  // Unix seconds
    };
    // A badge's, which goes on from match to match.
    struct BadgeCounter {
        REFLECTED_RECORD(BadgeCounter)

        std::int32_t id = 0, value = 0;
    };

    // That a quest counts for each hero.
    struct HeroKills {
        REFLECTED_RECORD(HeroKills)

        std::int32_t quest = 0, hero = 0, kills = 0;
    };

    // One that he may get again.
    struct Offer {
        REFLECTED_RECORD(Offer)

        std::int32_t id = 0;
        double notBefore = 0; // Unix seconds
    };

    // What he had of a run when it was over. Where the clock was wrong, the run goes on with it.
    struct Over {
        REFLECTED_RECORD(Over)

        std::uint32_t entryId = 0, startTimestamp = 0;
        std::string before, after; // in JSON; without and with what its messages have brought
        std::vector<std::string> messages;
    };

    // What a message holds, beside what it shows.
    struct Mailed {
        REFLECTED_RECORD(Mailed)

        std::string id;
        Dues dues;
    };

    // What waits for him, as it was before the time went on by a lot. It wasn't his time where the clock was wrong.
    struct Waits {
        REFLECTED_RECORD(Waits)

        double at = 0; // Unix seconds
        std::vector<std::uint32_t> countdowns;
        std::vector<Meta::AccountOffer> offers;
        std::vector<Meta::GoodsSet> goods;
        std::optional<Meta::PiggyBank> piggyBank;
        std::uint32_t marathonDay = 0;
    };

    ServedRuns runs;
    std::vector<Over> over; // the last ones of each
    std::vector<Mailed> mailed;
    Waits earlier;
    bool isSeasonPaid = false;
    std::vector<Wheel> wheels;
    std::vector<BadgeCounter> badgeCounters;
    std::vector<HeroKills> heroKills;
    std::vector<Offer> offers;
    std::int32_t trainingDay = 0, paidTrainings = 0; // the day since ever, and how many were paid on it
    std::vector<std::string> paidTrainingIds;        // the last first
    std::int32_t kickDay = 0, kicks = 0;             // the same for those whom he has excluded from the clan
    std::vector<std::int32_t> playedLevels;          // where he was online, the last first
    double unasked = 0;                              // Unix seconds; until then nobody asks him to rate the game
    // That are switched off, with the seconds in which a full one could still be bought.
    std::vector<Meta::PiggyBank> piggyBanksAway;
};

// What the server knows of a player. A test may change the account and call Tell.
struct ServedPlayer {
    explicit ServedPlayer(ServedTown& server) : server(server) {}
    ServedPlayer(const ServedPlayer&) = delete;

    Meta::AccountInfo Info() const;
    std::uint32_t MatchesPlayed() const;
    bool IsOnline() const { return connection != 0; }
    bool IsThere() const { return IsOnline() || isInhabitant; }
    // Whose line has broken is waited for, but not forever.
    bool IsAwaited() const;
    // In a match, also in one against bots.
    bool IsBusy() const;
    // Whoever opens one may change it.
    std::vector<Meta::InboxMessage>& Inbox(Meta::InboxType type) {
        wereInboxesOpened = true;
        return inboxes[type];
    }

    ServedTown& server;
    Meta::AccountCopy ownAccount; // whoever looks into it includes AccountSnapshot.h
    bool mayHaveChanged = true;   // since he was kept: somebody has looked him up
    int connection = 0;           // 0 while he is away
    double goneAt = 0;            // Unix seconds; when his line broke
    double busyUntil = 0;
    // Those that he plays on, and when he last began there: the higher, the later.
    std::map<std::string, int> devices;
    bool isUndecided = false; // somebody is asked which of those who play there he is, and may be another one
    std::map<std::string, int> devicesBefore; // he came
    std::string publicId;
    Meta::Account& account = *ownAccount.operator->(); // counts of seconds are as of now
    std::vector<std::string> friends, inviters;
    std::map<Meta::InboxType, std::vector<Meta::InboxMessage>> inboxes;
    bool wereInboxesOpened = true; // since they were kept
    Meta::ABTestGroup abTestGroup = Meta::ABTestGroup::None;
    std::string email;
    std::set<std::string> links, promocodes; // to accounts of platforms; used ones
    std::set<int> watchedLevels;             // whose advertisement has brought its reward
    std::uint32_t lastLogin = 0;
    bool awaitsConfiguration = false;         // he hears of the newest one when he has played
    double deletesAt = 0;                     // Unix seconds; 0 while he wants to stay
    std::vector<Meta::KitReward> doubles;     // that an advertisement adds to what he has just got
    std::vector<Meta::KitReward> untoldBonus; // is his already; the next answer with rewards shows it
    // Of an answer that names no message, and whether he or his clan paid. He reads of it if his line breaks first.
    std::vector<Meta::KitReward> unheardRewards;
    bool hasPaid = false;
    struct Unheard {
        std::uint64_t frame = 0; // that tells it, counted from the login's line on
        std::vector<Meta::KitReward> rewards;
    };
    std::vector<Unheard> unheard; // whose answers are on their way
    Meta::PlayerPreset worn;      // at the end of his last match

    // The clan; null for a player without one.
    ServedClan* clan = nullptr;
    std::uint32_t membershipVersion = 0;
    std::vector<Meta::ClanInvite> clanInvites;
    double leftClanAt = 0;                              // Unix seconds
    Meta::ClanMember clanCareer;                        // what he had done for clans when he left the last one
    std::uint8_t saleParticipations = 0, saleGifts = 0; // in this run of clans' sales
    std::map<int, int> bonusSteps; // by event: how much each bonus needed when what he has spent was last counted

    std::string groupId;           // empty for a player without a squad
    std::string tournamentAsTeamB; // its code; empty if he was of the first team in the last one

    struct Search {
        double since = 0; // Unix seconds
        Meta::MatchType type{};
        std::string secret;
        double readyAt = 0;         // in a squad that may have been before the search
        std::string by{};           // the id of who began it: himself, or the mate with whom he goes
        std::size_t toldPeople = 0; // who searched alike when he last heard of it
        bool toldOfMates = false;   // that their squads aren't there altogether
        double expected = 0;        // seconds since then, as he was told while there was no room for one more battle
    };
    std::optional<Search> search;                       // for a match
    std::string watchedCode;                            // of a match that he wants to watch once it begins
    double watchesSince = 0;                            // when he said so
    std::shared_ptr<Meta::MatchDoneEvent> missedResult; // of a match that ended while he was away; without his account

    struct Competition {
        REFLECTED_RECORD(Competition)

        // What he has brought to a clan stays there, and its prize is his.
        struct ForClan {
            REFLECTED_RECORD(ForClan)

            std::string id;
            std::uint32_t points = 0;
        };

        std::uint32_t points = 0;
        std::vector<std::uint8_t> claimedMilestones;
        std::vector<ForClan> clans;
        bool isPaid = false; // for his place, by a wrong clock
    };
    std::map<int, Competition> competitions;                     // by its id
    std::vector<Meta::CompetitionFinished> finishedCompetitions; // whose reward he hasn't claimed
    std::shared_ptr<BestZombieResult> bestZombieResult;

    ServedProgress progress;

    // One of the server's own people: he accepts every invitation, and answers a friend.
    bool isInhabitant = false;
};

namespace Zombies {

// Everybody needs a pass; a free one comes from time to time.
bool HasPass(const ServedPlayer& player);
// With the free one, once it is due.
std::uint8_t CountPasses(const Meta::Account& account);

} // namespace Zombies
