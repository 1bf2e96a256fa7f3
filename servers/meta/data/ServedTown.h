#pragma once

#include "core/text/Language.h"
#include "engine/base/Function.h"
#include "engine/base/Random.h"
#include "meta/Message.h"
#include "servers/meta/data/ServedPlayer.h"

#include <cstddef>
#include <deque>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

// A squad.
struct ServedGroup {
    struct Member {
        std::string id;
        bool isReady = false;
        double readyAt = 0;   // Unix seconds
        bool hasPass = false; // against zombies, as the others were told
    };
    struct Invitee {
        std::string id;
        double until = 0; // Unix seconds
        std::string inviter{};

        bool operator==(std::string_view other) const { return id == other; }
    };

    std::string id;
    Meta::GroupType type{};
    std::uint32_t version = 0;
    std::vector<Member> members; // the leader first
    std::vector<Invitee> invitees;
    std::string lastLeader;    // who has left it
    bool isCalledAway = false; // by him, to play something else
};

struct ServedMatch {
    // With a ticket of his own.
    Meta::MatchSession SessionFor(const ServedPlayer& player) const;
    // And isn't done with it.
    bool Has(std::string_view playerId) const;

    Meta::MatchInfo info;       // as the battle knows it, to the end
    std::set<std::string> done; // who have given up, or had their result before the others
    std::set<std::string> left; // for whom a bot plays now
    Meta::MatchSession session; // its id is the battle's secret
    double openedAt = 0;
    std::shared_ptr<const Meta::DataPatch> configuration; // by which it is played, once there is a newer one
};

// What is on for everybody.
struct ServedCalendar {
    REFLECTED_RECORD(ServedCalendar)

    // How a competition ended, the best first.
    struct Table {
        REFLECTED_RECORD(Table)

        std::int32_t competition = 0;
        std::vector<Meta::PlayerParticipant> players;
        std::vector<Meta::ClanParticipant> clans;
    };

    // What an entry of the schedule stands for, as newer configuration may lack it.
    struct Planned {
        REFLECTED_RECORD(Planned)

        std::uint32_t entryId = 0;
        std::string type;
        std::int32_t record = 0;
    };

    ServedRuns competitions;
    std::vector<Planned> planned;  // of what is on
    std::vector<Table> tables;     // the last one of each
    double livedUntil = 0;         // Unix seconds; how far the inhabitants' life has got
    bool haveTablesChanged = true; // since they were kept
};

// Everybody whom the server knows, and what they share. All that happens there is an operation on it. How it reaches
// the players is left to the server.
class ServedTown {
public:
    ServedTown() = default;
    ServedTown(const ServedTown&) = delete;
    virtual ~ServedTown();

    virtual void Push(ServedPlayer& player, const Meta::AbstractEvent& event) = 0;
    // Sends the account as it is now.
    virtual void Tell(ServedPlayer& player) = 0;
    virtual void TellClan(ServedPlayer& player) = 0;
    // Who has played on this one's device and could do so now, the last first.
    virtual std::vector<ServedPlayer*> OthersHere(const ServedPlayer& player) = 0;
    // From now on the other one plays on his device, and he himself whenever he is asked for.
    virtual void HandOver(ServedPlayer& from, ServedPlayer& to) = 0;
    // The server's clock goes on at once, and everybody is told his account.
    virtual void Advance(double seconds) = 0;
    double Now() const; // Unix seconds

    const std::list<ServedPlayer>& Players() const { return _players; }
    std::list<ServedPlayer>& Players();
    // To change what isn't kept.
    std::list<ServedPlayer>& PlayersForNow() { return _players; }
    // For what comes with time. Only those are kept whom the call changes, as it then says.
    template <class Call>
    void ForEachPlayer(Call changes) {
        for (ServedPlayer& player : _players)
            player.mayHaveChanged |= changes(player);
    }
    // Null for nobody with that id, such as a bot.
    ServedPlayer* Find(std::string_view id);
    // Who logged in first, or has that name or id.
    ServedPlayer& Player(std::string_view nameOrId = {});
    // What was kept of a player or a clan shows them as they are now, or as they were last.
    void Renew(Meta::AccountInfo& kept) const;
    void Renew(Meta::ClanPreviewInfo& kept);
    std::string NewId(std::string_view kind) { return std::string(kind) + "-" + std::to_string(NewNumber()); }
    int NewNumber() { return ++_lastId; }

    std::deque<std::unique_ptr<ServedClan>>& Clans() { return _clans; }
    ServedClan* FindClan(const std::string& id);
    std::map<std::string, ServedGroup>& Groups() { return _groups; }
    // Null for a player without a squad.
    ServedGroup* FindGroup(const std::string& id);
    // He alone when he has none; the leader first.
    std::vector<ServedPlayer*> SquadOf(ServedPlayer& player);
    std::deque<ServedMatch>& Matches() { return _matches; }
    ServedMatch* MatchOf(const ServedPlayer& player);

    Meta::DataPatch NewestPatch() const;

    // Only then it obeys cheats.
    bool isForTests = false;

    ServedCalendar calendar;
    ServedRuns running; // when it was last looked
    // Decides what boxes and wheels bring. The same for each server that isn't given another one.
    Engine::Random random{1};

    // How a code reaches an address. Servers that can't send letters link one without.
    Engine::Function<void(const std::string& address, const std::string& code)> sendLetter;
    // What each code gives; nothing for one that is over.
    std::map<std::string, std::vector<Meta::KitReward>> promocodes;

    // Matches. Without a battle server the client decides them by itself, against bots.
    Engine::Function<Meta::MatchSession(const Meta::MatchInfo&)> openBattle;
    // For one more battle beside those that are being played. Without the call there always is.
    Engine::Function<bool()> hasRoom;
    double searchSeconds = 2;
    double codeSeconds = 120; // so long a private match waits for who knows its code; a sixth of it for each one more
    std::optional<std::size_t> winningCircles; // of the wheels after each match; none: by their chances
    Data::LevelId nextLevel;                   // none: what those who search haven't played for long
    std::map<std::string, Meta::TournamentMatchSeries> tournaments; // by their secrets
    // Unix seconds, by code and player: when he last looked at a tournament, and at one that is over.
    std::map<std::pair<std::string, std::string>, double> tournamentsSeenAt, tournamentEndsSeenAt;
    bool areStandingsToldLater = false; // see Competitions::AtOnce

    // The newest configuration, for every client that doesn't have it yet; while it is empty, what ships counts.
    Meta::DataPatch configuration;
    using Texts = std::map<Meta::Language, Meta::DataPatch>;
    Texts texts; // each client gets those of its language; what ships counts for the others

    // What each newcomer starts with is changed here.
    Engine::Function<void(Meta::Account&)> onNewAccount;

protected:
    friend class Ledger;

    double _ahead = 0;
    int _lastId = 0;
    std::list<ServedPlayer> _players;
    std::deque<std::unique_ptr<ServedClan>> _clans;
    std::map<std::string, ServedGroup> _groups;
    std::deque<ServedMatch> _matches;
};
