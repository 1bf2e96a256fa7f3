#include "servers/meta/operations/Matchmaking.h"

#include "content/battle/LevelData.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SocialMessages.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/Names.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Matches.h"
#include "servers/meta/operations/Squads.h"
#include "servers/meta/operations/Tournaments.h"
#include "servers/meta/operations/Zombies.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <optional>
#include <ranges>
#include <set>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;
using Game::LevelData;

namespace {

MatchmakingInfo Refused(MatchmakingInfo::ResponseType state) {
    MatchmakingInfo info;
    info.state = state;
    return info;
}

MatchmakingInfo Found(const ServedPlayer& player, const ServedMatch& match) {
    MatchmakingInfo info;
    info.state = MatchmakingInfo::ResponseType::Match;
    info.matchInfo = match.info;
    info.matchSession = match.SessionFor(player);
    return info;
}

// Without a battle server the client fights against bots and decides the match by itself.
MatchmakingInfo MatchWithBots(ServedPlayer& player, const StartMatchmakingRequest& request, const LevelData& level) {
    ServedMatch& match = player.server.Matches().emplace_back();
    match.info = Matches::Make(player.server, level, request.matchType, request.secret, {&player});
    match.session.host = "localhost";
    if (match.info.matchType == MatchType::Zombie)
        Zombies::UsePass(player);
    return Found(player, match);
}

// Him and all who want the same.
std::vector<ServedPlayer*> WhoSearchesLike(const ServedPlayer& player) {
    std::vector<ServedPlayer*> people;
    for (const ServedPlayer& other : std::as_const(player.server).Players())
        if (other.search && other.search->type == player.search->type && other.search->secret == player.search->secret)
            people.push_back(player.server.Find(other.account.playerId));
    return people;
}

// A private match waits for the squads of those who look for it, as any other does. Who has a code of his own, plays
// already or waits to watch it won't come.
bool AreMatesAwaited(const std::vector<ServedPlayer*>& people) {
    return std::ranges::any_of(people, [](const ServedPlayer* player) {
        const ServedGroup* squad = player->server.FindGroup(player->groupId);
        return squad && squad->type != GroupType::Zombie &&
               std::ranges::any_of(std::as_const(player->server).Players(), [&](const ServedPlayer& mate) {
                   return mate.groupId == squad->id && mate.IsOnline() && !mate.search && !mate.server.MatchOf(mate) &&
                          Names::CodeOf(mate.watchedCode) != player->search->secret;
               });
    });
}

// Who waits to watch their match.
std::vector<const ServedPlayer*> SpectatorsOf(const std::vector<ServedPlayer*>& people) {
    const std::string& code = people.front()->search->secret;
    std::vector<const ServedPlayer*> spectators;
    for (const ServedPlayer& other : std::as_const(people.front()->server).Players())
        if (!code.empty() && other.IsOnline() && Names::CodeOf(other.watchedCode) == code)
            spectators.push_back(&other);
    return spectators;
}

// Nobody is there yet against whom he or his squad could play, or for whom.
bool AreAmongThemselves(const std::vector<ServedPlayer*>& people) {
    const std::string& squad = people.front()->groupId;
    if (!SpectatorsOf(people).empty())
        return false;
    return people.size() == 1 || (!squad.empty() && std::ranges::count(people, squad, &ServedPlayer::groupId) ==
                                                        static_cast<std::ptrdiff_t>(people.size()));
}

// Somebody who isn't among them might enter their code.
bool IsAnotherThere(const std::vector<ServedPlayer*>& people) {
    const std::string& squad = people.front()->groupId;
    const std::vector<const ServedPlayer*> spectators = SpectatorsOf(people);
    return std::ranges::any_of(std::as_const(people.front()->server).Players(), [&](const ServedPlayer& other) {
        return !other.isInhabitant && (other.IsOnline() || (!squad.empty() && other.groupId == squad)) &&
               !Contains(people, &other) && !Contains(spectators, &other);
    });
}

// But somebody may come. A squad that is there altogether waits only for others who are playing; who is alone waits
// also for friends who still open the game.
bool IsOpponentAwaited(const std::vector<ServedPlayer*>& people) {
    return AreAmongThemselves(people) && (people.size() == 1 || IsAnotherThere(people));
}

// Seconds that friends with the same code wait for the next one. For the first one they wait longer; once all are
// there, only until they have read what begins.
double ShortPatience(const std::vector<ServedPlayer*>& people) {
    return people.front()->server.codeSeconds / (IsAnotherThere(people) ? 6 : 24);
}

// He may have followed a mate who searched already, and whose clock is a little ahead.
double SecondsInSearch(const ServedPlayer& player) {
    return std::max(0.0, player.server.Now() - std::max(player.search->since, player.search->readyAt));
}

// To play or to watch.
std::size_t CountPresent(const std::vector<ServedPlayer*>& people) {
    return people.size() + SpectatorsOf(people).size();
}

// Seconds since the last of them came.
double SecondsTogether(const std::vector<ServedPlayer*>& people) {
    double newest = SecondsInSearch(*people.front());
    for (const ServedPlayer* player : people)
        newest = std::min(newest, SecondsInSearch(*player));
    for (const ServedPlayer* spectator : SpectatorsOf(people))
        newest = std::min(newest, spectator->server.Now() - spectator->watchesSince);
    return newest;
}

// He who came last has the most of his patience left. Mates are waited for without an end.
double LongestWaitOf(const ServedPlayer& player, const std::vector<ServedPlayer*>& people) {
    if (player.search->toldOfMates)
        return 0;
    if (player.search->toldPeople == 1 || AreAmongThemselves(people))
        return player.server.codeSeconds;
    return SecondsInSearch(player) - SecondsTogether(people) + ShortPatience(people);
}

// As much as a message has room for.
std::uint16_t Told(double seconds) {
    return static_cast<std::uint16_t>(std::min<double>(seconds, std::numeric_limits<std::uint16_t>::max()));
}

MatchmakingInfo Searching(ServedPlayer& player) {
    // How long he would wait alone comes first, so that he notices who is there already.
    const bool isFirst = player.search->toldPeople == 0;
    const std::vector<ServedPlayer*> people = isFirst ? std::vector{&player} : WhoSearchesLike(player);
    player.search->toldPeople = isFirst ? 1 : CountPresent(people);
    player.search->toldOfMates = !isFirst && AreMatesAwaited(people);
    MatchmakingInfo info;
    info.state = MatchmakingInfo::ResponseType::Queue;
    info.queueInfo.matchType = player.search->type;
    info.queueInfo.elapsedSeconds = Told(SecondsInSearch(player));
    if (player.search->type != MatchType::Tournament) // which waits for its other leader
        info.queueInfo.estimatedWaitSeconds = Told(
            player.search->type == MatchType::Custom ? LongestWaitOf(player, people)
                                                     : std::max(player.server.searchSeconds, player.search->expected));
    info.queueInfo.secret = player.search->secret;
    return info;
}

// None for who hasn't said that he is ready.
std::optional<double> ReadyAt(const ServedPlayer& player) {
    if (const ServedGroup* group = player.server.FindGroup(player.groupId))
        for (const ServedGroup::Member& member : group->members)
            if (member.id == player.account.playerId && member.isReady)
                return member.readyAt;
    return {};
}

// Whatever he wants himself.
std::optional<MatchmakingInfo::BadGroupReason> Hindrance(const ServedPlayer& player, MatchType type) {
    using enum MatchmakingInfo::BadGroupReason;
    if (!player.IsThere())
        return Offline;
    if (player.server.MatchOf(player))
        return InMatch;
    return type == MatchType::Zombie && !player.isInhabitant && !Zombies::HasPass(player) ? std::optional(WithoutPasses)
                                                                                          : std::nullopt;
}

// Why a squad can't search; without members when it can. A tournament's team has said it by coming.
MatchmakingInfo FindMissing(const std::vector<ServedPlayer*>& squad, MatchType type) {
    MatchmakingInfo info;
    for (const ServedPlayer* member : squad) {
        const bool isReady = member == squad.front() || type == MatchType::Tournament || ReadyAt(*member);
        const auto hindrance = Hindrance(*member, type);
        if (isReady && !hindrance)
            continue;
        info.state = MatchmakingInfo::ResponseType::BadGroupMembers;
        info.reason = hindrance.value_or(MatchmakingInfo::BadGroupReason::NotReady);
        const AccountInfo about = member->Info();
        info.members.push_back({about.playerId, about.tag, about.name});
    }
    return info;
}

// Whose squad is ready for zombies and for nothing else.
bool IsAmongZombieHunters(const ServedPlayer& player) {
    const ServedGroup* squad = player.server.FindGroup(player.groupId);
    return squad && squad->type == GroupType::Zombie;
}

// Somebody plays in the private match of this code.
bool HasBegun(ServedTown& server, const StartMatchmakingRequest& request) {
    return request.matchType == MatchType::Custom &&
           std::ranges::any_of(std::as_const(server).Players(), [&](const ServedPlayer& player) {
               const ServedMatch* match = player.isInhabitant || !player.IsOnline() ? nullptr : server.MatchOf(player);
               return match && match->info.matchType == MatchType::Custom && match->info.secret == request.secret;
           });
}

} // namespace

MatchmakingInfo Matchmaking::Search(ServedPlayer& player, StartMatchmakingRequest request) {
    ServedTown& server = player.server;
    using enum MatchmakingInfo::ResponseType;
    request.secret = Names::CodeOf(request.secret);
    // Whoever gives up a tournament's match can't begin another one while it goes on, but play it after all.
    if (request.matchType == MatchType::Tournament)
        for (ServedMatch& match : server.Matches())
            if (match.info.matchType == request.matchType && match.info.secret == request.secret)
                match.done.erase(player.account.playerId);
    // He comes back to a match that still goes on, or to the search that his line broke off. A squad goes on with what
    // its leader chose.
    if (const ServedMatch* match = server.MatchOf(player))
        return Found(player, *match);
    if (player.search && (server.FindGroup(player.groupId) ||
                          (player.search->type == request.matchType && player.search->secret == request.secret)))
        return Searching(player);
    if (request.matchType == MatchType::Tournament && !Tournaments::FindSettled(server, request.secret))
        return Refused(TournamentChoicesAreIncomplete);
    if (request.matchType == MatchType::Tournament &&
        Tournaments::FindSettled(server, request.secret)->winner != TournamentMatch::Winner::None)
        return Refused(TournamentIsOver);
    // Each may enter the code of a private match. Who is ready follows him.
    const std::vector<ServedPlayer*> squad =
        request.matchType == MatchType::Custom ? std::vector{&player} : server.SquadOf(player);
    if (request.matchType == MatchType::Tournament && !Tournaments::TeamOf(server.tournaments[request.secret], squad))
        return Refused(StrangerTournament);
    const LevelData* level = Matches::ChooseLevel(server, request.matchType, request.secret, squad);
    if (!level || HasBegun(server, request))
        return Refused(MatchTypeNotAvailable);
    if (squad.front() != &player && request.matchType != MatchType::Tournament)
        return Refused(NotALeader);
    if (request.matchType == MatchType::Zombie && squad.size() > 3)
        return Refused(GroupIsTooBig);
    if (const MatchmakingInfo missing = FindMissing(squad, request.matchType); !missing.members.empty())
        return missing;
    if (!server.openBattle)
        return MatchWithBots(player, request, *level);
    for (ServedPlayer* member : squad) {
        member->search = ServedPlayer::Search{server.Now(), request.matchType, request.secret,
                                              ReadyAt(*member).value_or(server.Now()), player.account.playerId};
        member->watchedCode.clear(); // he plays instead
        if (member != &player)
            Matchmaking::TellSearch(*member);
    }
    if (ServedGroup* group = server.FindGroup(player.groupId))
        for (ServedGroup::Member& member : group->members) // for the next one they say it again
            if (server.Player(member.id).search)
                member.isReady = server.Player(member.id).isInhabitant;
    return Searching(player);
}

void Matchmaking::StopSearch(ServedPlayer& player) {
    ServedTown& server = player.server;
    const ServedPlayer::Search stopped = *player.search;
    const bool isAlone = stopped.type == MatchType::Custom && stopped.by != player.account.playerId;
    for (ServedPlayer* member : server.SquadOf(player)) {
        if (!member->search || member->search->by != stopped.by || (isAlone && member != &player))
            continue;
        member->search.reset();
        if (member == &player)
            continue;
        MatchmakingCancelledEvent event;
        event.playerId = player.account.playerId;
        event.name = player.account.name;
        server.Push(*member, event);
    }
    Squads::TellMates(player);
}

void Matchmaking::JoinSearch(ServedPlayer& player) {
    ServedTown& server = player.server;
    for (const ServedPlayer* mate : server.SquadOf(player)) {
        if (mate == &player || !mate->search || Hindrance(player, mate->search->type) ||
            mate->search->type == MatchType::BattleRoyale || // where everybody goes alone
            (mate->search->type == MatchType::Zombie) != IsAmongZombieHunters(player))
            continue;
        player.search = mate->search;
        player.search->readyAt = server.Now();
        player.search->toldPeople = 0;
        Matchmaking::TellSearch(player);
        return;
    }
}

void Matchmaking::TellSearch(ServedPlayer& player) {
    MatchmakingStartedEvent event;
    event.queueInfo = Searching(player).queueInfo;
    player.server.Push(player, event);
}

namespace {

// For somebody in his squad whose line has broken, or for himself.
bool MustWait(ServedPlayer& player) {
    bool mustWait = false;
    for (ServedPlayer* member : player.server.SquadOf(player)) {
        if (!member->search)
            continue;
        if (member->IsAwaited())
            mustWait |= member->goneAt > 0;
        else if (member->search->type == MatchType::Custom && member->search->by == member->account.playerId)
            Matchmaking::StopSearch(*member); // nobody else has asked for that match
        else
            member->search.reset();
    }
    return mustWait;
}

// He learns that it takes longer than he was told.
void TellOfDelay(ServedPlayer& player) {
    constexpr double longer = 30; // seconds
    if (SecondsInSearch(player) < player.search->expected)
        return;
    player.search->expected = SecondsInSearch(player) + longer;
    Matchmaking::TellSearch(player);
}

// His squad may have taken him along before he was shown what the last match had brought. Once told, a message has a
// header.
void TellUnseenRewards(ServedPlayer& player) {
    std::vector<InboxMessage>& all = player.Inbox(InboxType::Event);
    std::vector<InboxMessage> untold;
    std::erase_if(all, [&](const InboxMessage& message) {
        const bool isUntold = message.type == InboxMessage::Type::NotSeenRewards && message.bindings.empty();
        if (isUntold)
            untold.push_back(message);
        return isUntold;
    });
    for (InboxMessage& message : untold)
        Inbox::Send(player, InboxType::Event, std::move(message));
}

// Whoever has entered its code before it began.
void TellSpectators(ServedTown& server, const ServedMatch& match) {
    SpectatorMatchReadyEvent event;
    event.matchInfo = match.info;
    server.ForEachPlayer([&](ServedPlayer& player) {
        if (!match.info.secret.empty() && Names::CodeOf(player.watchedCode) == match.info.secret) {
            event.secret = std::exchange(player.watchedCode, {}); // as he typed it
            event.matchSession = match.SessionFor(player);
            server.Push(player, event);
        }
        return false; // nothing that is kept
    });
}

// In their order, each with his squad. The others go on searching.
void KeepWhoHaveAPlace(std::vector<ServedPlayer*>& people, const LevelData& level) {
    std::vector<const ServedPlayer*> placed;
    for (const ServedPlayer* player : people) {
        if (Contains(placed, player))
            continue;
        std::vector<const ServedPlayer*> squad{player};
        for (const ServedPlayer* other : people)
            if (other != player && !player->groupId.empty() && other->groupId == player->groupId)
                squad.push_back(other);
        if (placed.empty() || std::ssize(placed) + std::ssize(squad) <= level.MaxPlayersCount())
            placed.insert(placed.end(), squad.begin(), squad.end());
    }
    std::erase_if(people, [&](const ServedPlayer* player) { return !Contains(placed, player); });
}

// Whoever has just followed a mate has time to read what kind of match it is.
bool MayMoreCome(const std::vector<ServedPlayer*>& people) {
    const ServedTown& server = people.front()->server;
    const double oldest = std::ranges::max(
        people | std::views::transform([](const ServedPlayer* player) { return SecondsInSearch(*player); }));
    return AreMatesAwaited(people) || SecondsTogether(people) < ShortPatience(people) ||
           (IsOpponentAwaited(people) && oldest < server.codeSeconds);
}

} // namespace

// Whoever searches long enough gets a match, with all who want the same.
void Matchmaking::FindMatches(ServedTown& server) {
    for (ServedPlayer& player : server.PlayersForNow()) {
        if (!player.search || player.search->type != MatchType::Custom)
            continue;
        if (AreMatesAwaited({&player}))
            player.search->since = server.Now(); // others have their time to come once his squad is there
        const std::vector<ServedPlayer*> people = WhoSearchesLike(player);
        if (player.search->toldPeople != CountPresent(people) || player.search->toldOfMates != AreMatesAwaited(people))
            Matchmaking::TellSearch(player); // a friend has come to his private match, or gone
    }
    for (ServedPlayer& first : server.PlayersForNow()) {
        if (!first.search || MustWait(first) || !first.search ||
            server.Now() - first.search->since < server.searchSeconds)
            continue;
        if (server.hasRoom && !server.hasRoom()) {
            if (first.search->type != MatchType::Custom || !MayMoreCome(WhoSearchesLike(first)))
                TellOfDelay(first);
            continue;
        }
        const ServedPlayer::Search search = *first.search;
        std::vector<ServedPlayer*> people = WhoSearchesLike(first);
        std::erase_if(people, [](ServedPlayer* player) { return MustWait(*player) || !player->search; });
        if (search.type == MatchType::Custom && MayMoreCome(people))
            continue;
        TournamentMatchSeries* const series =
            search.type == MatchType::Tournament ? &server.tournaments[search.secret] : nullptr;
        if (series) {
            Tournaments::PassOn(server, *series);
            if (!Tournaments::AreLeadersThere(*series, people))
                continue;
        }
        // Of two in a team with the same hero the first one keeps him.
        std::ranges::sort(people, {}, [](const ServedPlayer* player) { return player->search->readyAt; });
        const LevelData* level = Matches::ChooseLevel(server, search.type, search.secret, people);
        if (level && series)
            Tournaments::KeepWhoHaveAPlace(*series, people, level->MaxPlayersCount());
        else if (level)
            KeepWhoHaveAPlace(people, *level);
        for (ServedPlayer* player : people)
            player->search.reset();
        if (!level || !server.openBattle) {
            for (ServedPlayer* player : people) {
                server.Push(*player, MatchmakingFailedEvent());
                Squads::TellMates(*player);
            }
            continue;
        }
        ServedMatch& match = server.Matches().emplace_back();
        match.info = Matches::Make(server, *level, search.type, search.secret, people);
        match.session = server.openBattle(match.info);
        match.openedAt = server.Now();
        MatchReadyEvent event;
        event.matchInfo = match.info;
        for (ServedPlayer* player : people) {
            event.matchSession = match.SessionFor(*player);
            server.Push(*player, event);
            Squads::TellMates(*player); // that he can't come for now
            TellUnseenRewards(*player);
        }
        TellSpectators(server, match);
    }
}

void Matchmaking::SetLeft(ServedTown& server, const std::string& matchId, const std::set<std::string>& left) {
    for (ServedMatch& match : server.Matches()) {
        if (match.info.matchId != matchId || match.left == left)
            continue;
        match.left = left;
        for (const MatchInfo::Player& player : match.info.players)
            if (ServedPlayer* known = player.isBot ? nullptr : server.Find(player.playerId))
                Squads::TellMates(*known);
    }
}

void Matchmaking::CallOff(ServedTown& server, const std::string& matchId) {
    const auto match =
        std::ranges::find_if(server.Matches(), [&](const ServedMatch& other) { return other.info.matchId == matchId; });
    if (match == server.Matches().end())
        return;
    const ServedMatch over = std::move(*match);
    server.Matches().erase(match);
    for (const MatchInfo::Player& player : over.info.players)
        if (ServedPlayer* known = over.Has(player.playerId) ? server.Find(player.playerId) : nullptr) {
            server.Push(*known, MatchmakingFailedEvent());
            Squads::TellMates(*known);
        }
}
