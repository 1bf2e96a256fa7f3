/*
 * Brings the game from its first scene to a settled menu, logged in to an AccountServer that lives
 * in the test process, then lets a test change the account and have the client told of it. The
 * constructors differ in who owns and prepares the server, and all end in LogIn, which sets
 * player; Served, Tell and Advance depend on that. LaterStart goes through a shorter start with a
 * given storage folder, ServedGuest brings a second player to the host's server, and
 * LoseConnection steps the host until its client takes the connection for useless.
 */
#include "ui/ServedMenus.h"

#include "account/Account.h"
#include "battle/BattlePlayer.h"
#include "config/MovedConfiguration.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "engine/assets/Assets.h"
#include "engine/device/Preferences.h"
#include "engine/device/Storage.h"
#include "engine/scene/Scene.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/schedule/SchedulableAction.h"
#include "progression/schedule/ScheduleConfig.h"
#include "session/ClientManager.h"
#include "social/GroupRequests.h"
#include "ui/popups/PopupMessageManager.h"

using Meta::ServerConnection;

namespace {

std::unique_ptr<AccountServer> MakeServer(const std::function<void(AccountServer&)>& prepare) {
    auto server = std::make_unique<AccountServer>();
    server->isForTests = true;
    prepare(*server);
    return server;
}

} // namespace

ServedMenus::ServedMenus()
    : ServedMenus([](AccountServer& server) {
          // Set while the server is prepared, before LogIn, so that the account created at the
          // first login already has these amounts.
          server.onNewAccount = [](Meta::Account& account) {
              account.softCurrency = 10'000;
              account.hardCurrency = 1'000;
              account.experience = 100'000;
          };
      }) {}

// The members are initialised in the order of their declaration, not of this list: _ownServer
// stands above server in the class, and has to, because server is bound to what it points to.
ServedMenus::ServedMenus(const std::function<void(AccountServer&)>& prepare)
    : _ownServer(MakeServer(prepare)), server(*_ownServer) {
    LogIn();
}

ServedMenus::ServedMenus(AccountServer& server) : server(server) {
    LogIn();
}

void ServedMenus::LogIn() {
    PrepareShots();
    KeepConfigurationMoving();
    server.Use();
    Engine::Preferences::SetInt("PRIVACY_POLICY_AND_TERMS_OF_USE_ACCEPTED", 1);
    Engine::Preferences::SetInt(Game::LocalSettings::PREF_TUTORIAL_PASSED, 1);
    Engine::Resources::Load<Game::LaunchConfig>("LaunchConfig")->LaunchParamsData()->Data().withoutMeta = false;
    Engine::Scenes::Load("First");
    const auto isReady = [] {
        return Game::UIManager::HasInstance() && ServerConnection::HasInstance() &&
               ServerConnection::Instance()->IsAuthed();
    };
    EXPECT_TRUE(RunUntil(isReady, 20)) << "The game didn't start";
    LetPopupsCome(false);
    for (const auto* entry : Game::ScheduleConfig::Instance().GetCurrentEntries<Game::SchedulableAction>())
        static_cast<const Game::SchedulableAction*>(entry->schedulable)->MarkAsExecuted(); // a season's page opens once
    Settle();
    player = &server.Player(Game::Account::Instance().PlayerId());
    Served().offers.clear(); // tests make their own
    Tell();
}

void ServedMenus::Tell() {
    server.Tell(*player);
    Settle();
}

bool ServedMenus::AwaitPopup(std::string_view name) {
    Served().matchesCount = 20;
    Served().secondsUntilDailyReward = 100 * 86'400; // he has today's
    Tell();
    LetPopupsCome();
    // Ends the wait at the wanted popup. Any other one is finished here and three more matches are
    // counted as played, then the condition answers false so that the world goes on.
    const auto isThere = [name] {
        Game::UI::AbstractPopupMessage* popup = Game::UIManager::Instance()->PopupMessages().VisiblePopup();
        if (!popup || Popup() == name)
            return popup != nullptr;
        // The callbacks are taken out before they are called, so the popup holds none of them any
        // more when it is hidden.
        for (const Engine::Action<>& done : std::exchange(popup->OnFinalClose, {}))
            done();
        popup->Hide(true);
        Game::ClientManager::Instance()->FinishedMatchesCount += 3;
        return false;
    };
    const bool hasCome = RunUntil(isThere, 60);
    Settle();
    return hasCome;
}

void ServedMenus::Advance(double seconds) {
    // Read before the time moves, because a new season can log him out during server.Advance.
    // Whoever was offline already is not waited for.
    const bool isThere = player->IsOnline();
    server.Advance(seconds);
    Meta::ServerTime::Init(static_cast<std::int32_t>(server.Now()));
    if (isThere) // a new season has him log in anew
        RunUntil([this] { return player->IsOnline(); }, 30);
    Settle();
}

LaterStart::LaterStart(AccountServer& server, const std::string& folder) {
    PrepareShots();
    Engine::Storage::SetFolder(folder);
    server.Use();
    Engine::Resources::Load<Game::LaunchConfig>("LaunchConfig")->LaunchParamsData()->Data().withoutMeta = false;
    Engine::Scenes::Load("First");
    EXPECT_TRUE(RunUntil([] { return Game::UIManager::HasInstance(); }, 60));
    LetPopupsCome(false);
    Settle();
}

void ServedGuest::JoinSquadOf(ServedMenus& host) {
    GroupRequests::Instance().SendGroupInvite(player->account.playerId, Meta::GroupType::Default);
    host.Settle();
    // Inside On the guest's world is the current one, so these calls act as the guest; the lines
    // around it run in the host's world.
    On([&] {
        Settle();
        GroupRequests::Instance().RespondToGroupInvite(host.player->groupId, true);
        Settle();
    });
    host.Settle();
}

void LoseConnection(ServedMenus& menus) {
    for (int i = 0; i < 20; ++i)
        menus.server.Drop<Meta::AuthRequest>();
    menus.server.Disconnect(*menus.player);
    const Meta::ServerConnection& connection = *Meta::ServerConnection::Instance();
    ASSERT_TRUE(menus.RunUntil([&] { return !connection.IsAuthed(); }));
    Meta::ServerConnection::Ask(Meta::ListFriendsRequest(), [](const auto&) {}, {});
    ASSERT_TRUE(menus.RunUntil([&] { return connection.IsUseless(); }, 60));
}
