/*
 * Builds a whole match in one process: a battle server, clients that each live in a world of their
 * own, and a network in memory between them. The constructor makes a document for the match,
 * serves it and steps the server until its level is there. Clients then join with a ticket for
 * that document, and Step() moves the network, the server and the clients on together. What
 * belongs to a client is reached by making its world the current one first. Warnings and errors
 * are collected with the name of the world they came from.
 */
#include "session/OnlineMatch.h"
#include "meta/messages/AccountSnapshot.h"

#include "account/Account.h"
#include "battle/TestLoadouts.h"
#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/ClientEntity.h"
#include "characters/visual/GameCamera.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "core/settings/LocalSettings.h"
#include "engine/graphics/SceneView.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchRecords.h"
#include "servers/Ticket.h"
#include "session/MatchInfoExtensions.h"
#include "ui/battle/GameScreen.h"

#include <algorithm>

using namespace Game;

namespace {

// Generates the match in a world that ends with this function. The places go to the two teams in
// turn, so of Kim and Eve the first is GANG and the second SWAT.
MatchInfo MakeDocument(Data::LevelId level, const std::vector<std::string>& players,
                       const std::function<void()>& configure) {
    TestWorld world;
    configure();
    // A fixed seed gives the same match in each run. It is set after configure(), so numbers drawn
    // there don't shift those drawn for the match.
    Engine::Random::Rules().Seed(7);
    BattleManager::Players places;
    for (std::size_t i = 0; i < players.size(); ++i)
        places.push_back(BattleManager::Player::CreateLocalPlayer(i % 2 == 0 ? TeamId::GANG : TeamId::SWAT, {}));
    MatchInfo match = MatchInfo::GenerateFakeMatchInfo(level, places);
    // Where everybody fights alone, every place has its own team.
    if (match.matchType == Meta::MatchType::BattleRoyale ||
        LevelIdExtensions::GetData(level)->sceneName == "IslandFreeForAll")
        for (std::size_t i = 0; i < match.Players.size(); ++i)
            match.Players[i].Team = static_cast<TeamId>(static_cast<std::size_t>(TeamId::A) + i);
    // The names go to the first places, in the order of the list, so the match needs at least as
    // many places as there are names.
    for (std::size_t i = 0; i < players.size(); ++i)
        match.Players[i].PlayerId = match.Players[i].Name = players[i];
    match.MatchId = "match";
    // Goes through the meta server's record and back, so the document holds what is left after
    // that way, as it would for a client that got it from there.
    return MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(
        MatchInfoExtensions::Convert(MatchInfoExtensions::Convert(match)));
}

} // namespace

// No scope is opened here: the calls rely on the member world, which was made before this body,
// being the current one. The client hands out its own address as input handler and as screens, so
// it must not move, which is why the match keeps it behind a pointer.
OnlineMatch::Client::Client(OnlineMatch& match, std::string playerId, Role role) : name(std::move(playerId)) {
    match.configure();
    match.network.Use();
    LaunchParamsData& params = *Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData();
    params.Data().withoutMeta = false;
    params.Data().forcedAI = false;
    LaunchParams::Init(params);
    TestMetaConnection& meta = TestMetaConnection::Create();
    Meta::Account account;
    account.playerId = name;
    Account::Instance().Init(account, false);

    ClientManager& session = *ClientManager::Instance();
    session.SetInputHandler(this);
    session.SetScreens(this);
    // The ticket is made with the same secret that Serve() gives the server.
    Meta::MatchSession place{TicketFor(name, "ticket"), "127.0.0.1", static_cast<std::uint16_t>(match.server->Port()),
                             "", 0};
    // A spectator goes to the server with the document in hand. He searches for nothing, so there
    // is no request to answer.
    if (role == Role::Spectator) {
        LocalSettings::Instance().IsSpectator = true;
        session.EnterOnlineMatchAsSpectator(match.document, place);
        return;
    }
    // Sends the request that is answered below with this match. Who plays alone gets "localhost"
    // as the host, which makes the match one against bots on the device.
    session.HandleClientTryToStartMatchmaking(Meta::MatchType::Rating, {}, {});
    if (role == Role::Alone)
        place.host = "localhost";
    meta.Answer<Meta::StartMatchmakingRequest>([&](auto& response) {
        response.body.state = Meta::MatchmakingInfo::ResponseType::Match;
        response.body.matchInfo = MatchInfoExtensions::Convert(match.document);
        response.body.matchSession = place;
    });
}

void OnlineMatch::Client::ActivateGameScreen(const MatchInfo& match, bool) {
    if (!hasScreen)
        return;
    // After a broken line the screen is still there and takes the new match between being switched
    // off and on. Making another one would leave two screens and two event systems.
    if (UI::GameScreen* screen = UI::GameScreen::Instance()) { // his line was broken
        screen->HandleDisable();
        screen->Init(&match);
        screen->HandleEnable({});
        return;
    }
    Engine::SceneObject& events = Engine::SceneObject::Create("EventSystem");
    events.AddComponent<Engine::EventSystem>();
    Engine::Scenes::KeepAcrossLoads(events);
    Engine::Scenes::KeepAcrossLoads(UI::GameScreen::OpenAlone("templates/hud/GameScreen").GetSceneObject());
}

// The camera's picture comes first and the canvases after it, so the interface lies on top.
void OnlineMatch::Client::Draw() {
    Engine::World::Scope scope(test.world);
    const UI::GameScreen* screen = UI::GameScreen::Instance();
    if (!screen || !screen->IsEnabled())
        return;
    picture.Clear();
    screen->GameCamera()->Camera()->Draw(picture, 16.0f / 9);
    Engine::Canvas::DrawAll(picture);
}

// The client manager is looked up in the current world, so the client's must be made current
// first. Port() does the same.
ClientManager::ClientState OnlineMatch::Client::State() {
    Engine::World::Scope scope(test.world);
    return ClientManager::Instance()->State();
}

int OnlineMatch::Client::Port() {
    Engine::World::Scope scope(test.world);
    return Vexnet::NetworkEnviroment::Client().Port();
}

OnlineMatch::OnlineMatch(Data::LevelId level, std::vector<std::string> players, std::function<void()> configure,
                         Loadouts loadouts)
    : loadouts(loadouts), configure([configure = std::move(configure), loadouts] {
          if (loadouts == Loadouts::Test)
              UseTestLoadouts();
          configure();
      }),
      document(MakeDocument(level, players, this->configure)),
      _listener(Engine::Log::AddListener([this](Engine::LogLevel level, std::string_view text) {
          if (level == Engine::LogLevel::Info)
              return;
          std::string from = "server";
          for (const auto& client : clients)
              if (client && &client->test.world == &Engine::World::Current())
                  from = client->name;
          complaints.push_back(from + ": " + std::string(text));
      })) {
    // The members are made in the order of the header, so configure exists when the document needs
    // it. The document calls the member, as the parameter of that name has been moved from by
    // then.
    Serve();
    // The level is loaded in parts, of which the last one makes this.
    while (!server->On([](Game::BattleManager* battle) { return battle && battle->MatchResultHelper(); }))
        server->Step();
}

void OnlineMatch::Serve() {
    // emplace() would end the old server too, but only after the world below was made. Ending it
    // first keeps the order in which worlds end.
    server.reset();
    const TestWorld calendar;
    server.emplace(document, "ticket", [this] {
        if (loadouts == Loadouts::Test)
            UseTestLoadouts();
        network.Use();
    });
}

// Worlds end in the reverse order of their making.
OnlineMatch::~OnlineMatch() {
    // A vector doesn't promise in which order it destroys its elements, so the last client is
    // taken out first by hand. The server was made before them and goes after them, and the
    // listener stays until the end to hear what they say while they go.
    while (!clients.empty())
        clients.pop_back();
    server.reset();
    Engine::Log::RemoveListener(_listener);
}

OnlineMatch::Client& OnlineMatch::Join(const std::string& playerId, Client::Role role) {
    return *clients.emplace_back(std::make_unique<Client>(*this, playerId, role));
}

void OnlineMatch::Step() {
    constexpr int framesPerPicture = 20;
    // The network moves first, so what is due arrives before the server and the clients take their
    // step.
    network.Advance(15);
    if (!isServerSilent)
        server->Step();
    ++_steps;
    for (const auto& client : clients) {
        {
            // This scope ends before Draw(), which opens its own. A picture is made in every
            // twentieth step.
            Engine::World::Scope scope(client->test.world);
            client->test.Step();
        }
        if (client->hasScreen && _steps % framesPerPicture == 0)
            client->Draw();
    }
}

// Waits up to twenty seconds and tells whether everybody got there. With no clients it is true at
// once.
bool OnlineMatch::Start() {
    return RunUntil(
        [&] { return std::ranges::all_of(clients, [](const auto& client) { return client->IsPlaying(); }); }, 20);
}
