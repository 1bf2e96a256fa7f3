#pragma once

#include "engine/TestWorld.h"
#include "engine/scene/SceneObject.h"
#include "meta/ServerConnectionMain.h"
#include "meta/Wire.h"
#include "servers/WebSocketServer.h"

#include <gtest/gtest.h>

#include <thread>

// A client's connection and a meta server on the loopback that answers as the test says. Both go on together: waiting
// for the client's next message steps the world.
class MetaServer {
public:
    struct Frame {
        int type = 0;
        std::uint32_t id = 0;
        std::vector<std::uint8_t> body;
    };
    using Happening = WebSocketServer::Happening;

    MetaServer() : connection(Add()) {}
    explicit MetaServer(const WebSocketServer::Certificate& certificate) : server(certificate), connection(Add()) {}

    void Connect() { connection.Connect(0, server.Address() + "//"); }

    // The client's clock runs ahead only while it waits for its next attempt. While the line is at work it hardly
    // moves, so that a busy machine doesn't look like a silent server.
    void Step() {
        using State = Meta::ServerConnection::ConnectionState;
        world.Step(connection.State() == State::Closed ? Engine::World::FixedDeltaTime : 0.001);
    }

    // Steps until the client does something on the line. Nothing after that many frames without it.
    Happening Next(int frames = 2000) {
        for (int i = 0; i < frames; ++i) {
            Step();
            if (Happening next = server.Receive(std::chrono::milliseconds(2)); next.kind != Happening::Kind::Nothing)
                return next;
        }
        return {};
    }
    // The client's next request but pings.
    Frame NextRequest() {
        for (;;) {
            const Happening next = Next();
            if (next.kind != Happening::Kind::Message)
                return {};
            client = next.client;
            Frame frame = Read(next.data);
            if (frame.type != 2)
                return frame;
            if (answersPings)
                Answer(frame, Meta::PingRequest::Response());
        }
    }

    // Steps until the condition holds.
    template <class Condition>
    bool RunUntil(Condition condition, int frames = 2000) {
        for (int i = 0; i < frames && !condition(); ++i) {
            Step();
            server.Receive(std::chrono::milliseconds(1));
        }
        return condition();
    }

    void Answer(const Frame& request, const Meta::AbstractResponse& response) {
        Engine::ByteWriter writer;
        writer.Write(static_cast<std::uint16_t>(request.type));
        writer.Write(request.id);
        Meta::Wire::Write(writer, response);
        server.Send(client, writer.Bytes());
    }
    void Push(const Meta::AbstractEvent& event) {
        Engine::ByteWriter writer;
        writer.Write(static_cast<std::uint16_t>(event.Type()));
        Meta::Wire::Write(writer, event);
        server.Send(client, writer.Bytes());
    }

    // Lets the client in. Gives what it said of itself.
    Meta::AuthRequest LogIn(const Meta::AuthRequest::Response& response = {}) {
        Happening opened = Next();
        while (opened.kind == Happening::Kind::Closed) // the end of the line before
            opened = Next();
        EXPECT_EQ(opened.kind, Happening::Kind::Opened);
        EXPECT_EQ(opened.path, "/2022011014");
        const Frame frame = NextRequest();
        EXPECT_EQ(frame.type, 1);
        EXPECT_EQ(frame.id, 1u);
        Meta::AuthRequest request;
        Engine::ByteReader reader(frame.body);
        Meta::Wire::Read(reader, request);
        EXPECT_FALSE(reader.HasFailed());
        Answer(frame, response);
        for (int i = 0; i < 20'000 && !connection.IsAuthed(); ++i) {
            Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(connection.IsAuthed());
        return request;
    }

    TestWorld world;
    WebSocketServer server;
    Meta::ServerConnectionMain& connection;
    int client = 0;
    bool answersPings = true;

private:
    static Meta::ServerConnectionMain& Add() {
        return Engine::SceneObject::Create("Connection").AddComponent<Meta::ServerConnectionMain>();
    }
    static Frame Read(const std::vector<std::uint8_t>& data) {
        Engine::ByteReader reader(data);
        Frame frame;
        frame.type = reader.Read<std::uint16_t>();
        frame.id = reader.Read<std::uint32_t>();
        frame.body.assign(data.end() - static_cast<std::ptrdiff_t>(reader.Left()), data.end());
        return frame;
    }
};
