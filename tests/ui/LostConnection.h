/*
 * Brings a served menu to the point where its connection calls itself useless: authorization is
 * lost first, then one more request is asked and waited on.
 */
#pragma once

#include "meta/ServerConnection.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "ui/ServedMenus.h"

// For so long that the game gives up waiting.
inline void LoseConnection(ServedMenus& menus) {
    for (int i = 0; i < 20; ++i)
        menus.server.Drop<Meta::AuthRequest>();
    menus.server.Disconnect(*menus.player);
    const Meta::ServerConnection& connection = *Meta::ServerConnection::Instance();
    ASSERT_TRUE(menus.RunUntil([&] { return !connection.IsAuthed(); }));
    // Its handlers are empty, as only the connection's state matters here.
    Meta::ServerConnection::Ask(Meta::ListFriendsRequest(), [](const auto&) {}, {});
    ASSERT_TRUE(menus.RunUntil([&] { return connection.IsUseless(); }, 60));
}
