/*
 * Acts as the client of one device: it hands request bytes straight to an account server and picks
 * the answer out of the frames sent back. Connect opens a connection and logs in, and the login
 * itself goes through Ask and Send. When the server has closed the connection, the next Send
 * connects anew first. The callback and Send share the list of frames, so requests go one after
 * another.
 */
#include "servers/trial/Visitor.h"

#include "engine/base/Format.h"
#include "meta/messages/SessionMessages.h"

#include <ctime>
#include <stdexcept>

Visitor::Visitor(AccountServer& server, std::string device) : _server(server), _device(std::move(device)) {
    Connect();
}

void Visitor::Connect() {
    // Both callbacks keep this object's address, so a Visitor must not move while its connection
    // is open.
    _connection = _server.Open({.send = [this](auto frame) { _frames.push_back(std::move(frame)); },
                                .close =
                                    [this](int, const std::string&) {
                                        _connection = 0;
                                    }});
    // Only after _connection is set: the login goes through Send, which would connect again while
    // it is zero.
    LogIn();
}

void Visitor::LogIn() {
    Meta::AuthRequest login;
    login.deviceId = _device;
    Ask(login);
    // The server decides who plays on the device, so the id is looked up by the connection.
    for (const ServedPlayer& player : std::as_const(_server).Players())
        if (player.connection == _connection)
            _id = player.Info().playerId;
}

std::vector<std::uint8_t> Visitor::Send(const std::vector<std::uint8_t>& request) {
    constexpr std::clock_t patience = 4; // seconds of the processor, in which nobody else is answered
    if (_connection == 0)                // he was to log in anew
        Connect();
    // An older frame of the same type would otherwise be taken for the answer.
    _frames.clear();
    const std::clock_t start = std::clock();
    _server.Receive(_connection, request);
    // Whole seconds count: 3.9 become 3 and pass, 4 throw.
    if (const std::clock_t seconds = (std::clock() - start) / CLOCKS_PER_SEC; seconds >= patience)
        throw std::runtime_error(Engine::Format("nobody is answered for {0} seconds", seconds));
    // Beside what the server tells, of which no number is that of a request.
    const auto answer = std::ranges::find_if(_frames, [&](const std::vector<std::uint8_t>& frame) {
        return frame.size() >= 2 && std::equal(frame.begin(), frame.begin() + 2, request.begin());
    });
    if (answer == _frames.end())
        throw std::runtime_error("a request gets no answer");
    // Skips a header as long as the one Ask writes, 2 and 4 bytes, so the body starts at byte 6.
    return {answer->begin() + sizeof(std::uint16_t) + sizeof(std::uint32_t), answer->end()};
}

Engine::Json Visitor::ResultOf(const Meta::MatchInfo& match, const Deeds& deeds) {
    using Engine::Json;
    Json life = Json::Object();
    life.Set("total_kills", deeds.kills);
    life.Set("assists", deeds.assists);
    Json round = Json::Object();
    // Refers into round, which may therefore be moved into the result only after the last player
    // is added.
    Json& players = round.Set("players", Json::Array());
    Json places = Json::Object();
    // He is first and the others follow in the order of the match: with him second of three, the
    // places are 2, 1 and 3.
    int place = 2;
    for (const Meta::MatchInfo::Player& other : match.players) {
        const bool isHe = other.playerId == _id;
        Json& player = players.Add(Json::Object());
        player.Set("player_id", other.playerId);
        player.Set("team", isHe ? "gang" : "swat");
        player.Set("score", isHe ? deeds.kills * 10 : 0);
        Json& lifes = player.Set("lifes", Json::Array());
        if (isHe)
            lifes.Add(life);
        places.Set(other.playerId, isHe ? 1 : place++);
    }
    Json earned = Json::Object();
    earned.Set("player_id", _id);
    Json& patches = earned.Set("patches", Json::Array());
    for (const auto& [id, amount] : deeds.badges) {
        Json& patch = patches.Add(Json::Object());
        patch.Set("id", id);
        patch.Set("amount", amount);
    }
    Json result = Json::Object();
    result.Set("match_id", match.matchId);
    result.Set("level_id", int{match.levelId});
    result.Set("match_time", 300);
    // A loss only changes the winners; his first place and his score stay.
    result.Set("winners", deeds.hasWon ? "gang" : "swat");
    result.Set("completed_waves", deeds.floors);
    result.Set("places", std::move(places));
    result.Set("rounds", Json::Array()).Add(std::move(round));
    result.Set("player_patches", Json::Array()).Add(std::move(earned));
    return result;
}
