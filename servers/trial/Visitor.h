#pragma once

#include "content/Price.h"
#include "engine/base/Bytes.h"
#include "engine/json/Json.h"
#include "meta/Wire.h"
#include "servers/meta/AccountServer.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

// Plays on a server without a client, by the same requests in their real bytes. What a client could say and the server
// can't answer is thrown.
class Visitor {
public:
    // Who plays on that device, or a newcomer.
    Visitor(AccountServer& server, std::string device);

    void LogIn();
    ServedPlayer& Player() { return *_server.Find(_id); }
    Meta::Account& Own() { return Player().account; }

    template <class Request>
    typename Request::Response Ask(const Request& request) {
        Engine::ByteWriter writer;
        writer.Write(static_cast<std::uint16_t>(request.Type()));
        writer.Write(std::uint32_t{1});
        Meta::Wire::Write(writer, request);
        typename Request::Response response;
        const std::vector<std::uint8_t> answer = Send(writer.Bytes());
        Engine::ByteReader reader(answer);
        Meta::Wire::Read(reader, response);
        return response;
    }
    template <class Request>
    bool Succeeds(const Request& request) {
        return static_cast<int>(Ask(request).result) == 0;
    }
    // For what it costs.
    template <class Request>
    bool Buys(Request request, const Game::Price& price) {
        if (price.type == Meta::Currency::Real && !price.IsValid()) // it isn't for sale
            return false;
        if constexpr (requires { request.currency; })
            request.currency = price.type;
        else
            request.priceType = price.type;
        request.price = static_cast<std::uint32_t>(price.Value());
        return Succeeds(request);
    }
    template <class Request>
    bool Buys(const Request& request, const Game::Price& base, const Game::Price& sale) {
        return Buys(request, Game::Price::GetActualPrice(base, sale));
    }

    struct Deeds {
        int kills = 10, assists = 3;
        bool hasWon = true;
        std::vector<std::pair<int, int>> badges{}; // ids and how many
        int floors = 0;                            // taken from the zombies
    };
    // Of a match in which only he has done anything.
    Engine::Json ResultOf(const Meta::MatchInfo& match, const Deeds& deeds);

private:
    void Connect();
    // The answer's body.
    std::vector<std::uint8_t> Send(const std::vector<std::uint8_t>& request);

    AccountServer& _server;
    std::string _device, _id;
    int _connection = 0;
    std::vector<std::vector<std::uint8_t>> _frames;
};
