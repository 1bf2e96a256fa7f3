#include "engine/net/WebSocket.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/World.h"
#include "meta/ServerConnectionMain.h"
#include "meta/Wire.h"
#include "meta/messages/SocialMessages.h"
#include "servers/WebSocketServer.h"

#include <benchmark/benchmark.h>

// Requests answered over the loopback, against a bare echo through the same library. Run both in one go: the first
// reaches at least 0.7 of the second.

namespace {

using Happening = WebSocketServer::Happening;

// Answers one message of the client, as the call makes it; the client goes on meanwhile.
template <class Step, class Answer>
void Serve(WebSocketServer& server, Step step, Answer answer) {
    Happening next;
    while (next.kind != Happening::Kind::Message) {
        step();
        next = server.Receive(std::chrono::milliseconds(0));
    }
    server.Send(next.client, answer(next.data));
}

void BareEcho(benchmark::State& state) {
    Engine::World world;
    Engine::World::Scope scope(world);
    WebSocketServer server;
    Engine::WebSocket socket(server.Address());
    socket.Connect();
    while (socket.State() != Engine::WebSocket::ReadyState::Open)
        socket.Receive();
    for (auto _ : state) {
        socket.Send({25, 0, 1, 0, 0, 0});
        Serve(server, [] {}, [](const std::vector<std::uint8_t>& message) { return message; });
        while (socket.Receive().kind != Engine::WebSocket::Event::Kind::Message) {
        }
    }
}
BENCHMARK(BareEcho)->UseRealTime();

void Requests(benchmark::State& state) {
    Engine::World world;
    Engine::World::Scope scope(world);
    WebSocketServer server;
    auto& connection = Engine::SceneObject::Create("Connection").AddComponent<Meta::ServerConnectionMain>();
    connection.Connect(0, server.Address());
    // A clock that hardly moves, so that neither pings nor time-outs come between.
    const auto step = [&] {
        world.Step(1e-7);
    };
    const auto answer = [](const std::vector<std::uint8_t>& message) {
        Engine::ByteWriter writer;
        writer.Write(message.data(), 6);
        if (message[0] == 1)
            Meta::Wire::Write(writer, Meta::AuthRequest::Response());
        else
            Meta::Wire::Write(writer, Meta::ListFriendsRequest::Response());
        return writer.Take();
    };
    Serve(server, step, answer);
    while (!connection.IsAuthed())
        step();
    for (auto _ : state) {
        bool isAnswered = false;
        connection.Send(Meta::ListFriendsRequest(), [&](Meta::ListFriendsRequest::Response&) { isAnswered = true; });
        Serve(server, [] {}, answer);
        while (!isAnswered)
            step();
    }
}
BENCHMARK(Requests)->UseRealTime();

} // namespace
