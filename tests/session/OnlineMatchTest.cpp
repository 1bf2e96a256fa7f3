/*
 * Plays whole matches against a battle server in the same process and checks what the player, the
 * server and the meta server get to know. OnlineMatchTest drives one client by hand, as its own
 * screens and input, and lets a test answer, delay or refuse what the meta server is asked. The
 * tests named OnlineMatch use the shared class of that name, with several clients in their own
 * worlds. In both, time passes only when a test steps the match, so a test changes something on
 * one side, runs for a while and compares both sides.
 */
#include "session/OnlineMatch.h"
#include "abilities/AbstractAbility.h"
#include "account/Account.h"
#include "analytics/EventLog.h"
#include "analytics/PresetData.h"
#include "analytics/RecordName.h"
#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/BattleUIHelper.h"
#include "battle/TestMatch.h"
#include "battle/loot/LootBoxes.h"
#include "battle/rules/DeathmatchGameLogic.h"
#include "battle_net/MemoryNetwork.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "battle_net/TimeManager.h"
#include "battle_net/peers/ClientEntity.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/FallLogic.h"
#include "characters/MovementLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/MachineGun.h"
#include "characters/vehicles/VehicleSeats.h"
#include "characters/vehicles/VehicleWheel.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/GameplayConfig.h"
#include "engine/TestWorld.h"
#include "engine/device/Device.h"
#include "engine/graphics/SceneView.h"
#include "engine/input/Input.h"
#include "engine/json/FieldsJson.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scene.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/UIText.h"
#include "meta/TestMetaConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchRecords.h"
#include "meta/messages/MatchResults.h"
#include "progression/KelmManProfileData.h"
#include "servers/Ticket.h"
#include "servers/battle/BattleServer.h"
#include "session/GameMessages.h"
#include "session/GameServerConfig.h"
#include "session/InputMessages.h"
#include "session/MatchInfoExtensions.h"
#include "session/ProxyGateway.h"
#include "session/ServerRespawnState.h"
#include "session/Tutorial.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/KillerView.h"
#include "ui/battle/Spectator.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/LoadoutPresets.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/MGLWeapon.h"

#include <gmock/gmock.h>

#include <chrono>
#include <filesystem>

using namespace Game;
using State = ClientManager::ClientState;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// As newer configuration does.
void Set(KelmManProfileData& profile, const char* field, int id) {
    // The JSON holds this one field, as {"_firstAbilityId": 4}, so reading it into the profile
    // speaks of nothing else there.
    Engine::Json change = Engine::Json::Object();
    change.Set(field, id);
    Engine::FromJson(change, profile);
}

// Everybody's place is taken: what the battle is made of must be the same on both sides.
constexpr const char* player = "5ca1ab1e0ddba11c0ffee5ca1ab1e0dd"; // who sits at the device

// The device gets its id before the match is made. Prepare() gives the client's device the same
// one and the ticket names it too, so all of them mean one player.
Meta::MatchInfo MakeDocument() {
    TestMatch match(4);
    Engine::Device::Info().uniqueId = player;
    MatchInfo info = MatchInfo::GenerateFakeMatchInfo(Data::LevelId(1),
                                                      {BattleManager::Player::CreateLocalPlayer(TeamId::GANG, {})});
    info.MatchId = "first";
    return MatchInfoExtensions::Convert(info);
}

// What becomes of the document at a client that got it from the meta server.
MatchInfo WithConfiguredLoadouts(const Meta::MatchInfo& document) {
    TestWorld world;
    return MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(MatchInfoExtensions::Convert(document));
}

// A client on its way into the match of a battle server, on a network in memory.
struct OnlineMatchTest : testing::Test, IInputHandler, ISessionScreens {
    PlayerInput GetPlayerInput() override { return input; }
    PlayerActionInput GetPlayerActionInput() override { return std::exchange(action, {}); }

    void ActivateGameInfoScreen(const MatchInfo&, bool, bool) override { screens.push_back("info"); }
    void ActivateGameScreen(const MatchInfo&, bool) override { screens.push_back("game"); }
    void ActivateMainScreen() override { screens.push_back("main"); }
    void ProcessMatchDoneEvent(const Meta::MatchDoneEvent&) override { screens.push_back("result"); }
    void ShowDialog(const SessionDialog& dialog) override {
        screens.push_back(dialog.text);
        confirm = dialog.confirm;
        isDialogShown = true;
    }
    void HideDialog() override { isDialogShown = false; }
    void ShowDisconnectMessage() override { screens.push_back("disconnected"); }

    // Makes the server first and the client's world after it. An empty secret stands for play
    // without a meta server: then no connection to one is made, and the client finds the battle
    // server by the port set below.
    void Prepare(MatchInfo match, const std::string& secret) {
        {
            const TestWorld calendar;
            server.emplace(std::move(match), secret, network.Choice());
        }
        test.emplace();
        Engine::Device::Info().uniqueId = player;
        // The network, the launch parameters and the event log are set up once the client's world
        // exists and before the client manager is first asked for.
        network.Use();
        LaunchParamsData& params = *Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData();
        params.Data().withoutMeta = secret.empty();
        params.Data().forcedAI = false;
        LaunchParams::Init(params);
        events.Listen();
        if (!secret.empty())
            meta = &TestMetaConnection::Create();
        GameServerConfig::Instance().overrideGameServerPortWithoutMeta = server->Port();
        client = ClientManager::Instance();
        client->SetInputHandler(this);
        client->SetScreens(this);
        // Notes each change of state, so a test can compare the whole way and not just where it
        // ends.
        client->OnStateChanged.Add([this] { states.push_back(client->State()); });
    }
    // The world and the server must end while the lists of states and screens still exist, because
    // their callbacks write into them. Left to the members' own order, those lists would go first,
    // as they are declared later.
    ~OnlineMatchTest() override {
        test.reset();
        server.reset();
    }

    // From the Play button to the news of a match on the server, or behind a proxy.
    void FindMatch(const std::string& proxy, int port) {
        // Keeps the record as the meta server would send it, while the battle server gets what a
        // client makes of such a record. Both sides then build the same battle.
        document = MakeDocument();
        Prepare(WithConfiguredLoadouts(document), "secret");
        // A port of 0 means that of the real server. Another one lets a test send the client to a
        // place where nobody listens.
        session = {TicketFor(player, "secret"), "127.0.0.1", static_cast<std::uint16_t>(port ? port : server->Port()),
                   proxy, 0};
        client->HandleClientTryToStartMatchmaking(Meta::MatchType::Rating, {}, {});
        client->HandleClientTryToStartMatchmaking(Meta::MatchType::Rating, {}, {});
        // The first press is answered here. If the second had sent a request too, the connection
        // would still be busy on the next line.
        EXPECT_TRUE(meta->Answer<Meta::StartMatchmakingRequest>([](auto&) {}));
        EXPECT_FALSE(meta->IsBusy()) << "Pressed twice, asked once";
        // With a proxy named, the news of the match is held back. Tests pass a made-up name to
        // stop here, in the middle of a search.
        if (proxy.empty())
            PushMatch();
    }
    void PushMatch() {
        Meta::MatchReadyEvent ready;
        ready.matchInfo = document;
        ready.matchSession = session;
        meta->Push(ready);
    }

    // He closed the game while it searched. Its screens aren't there yet.
    void FindMatchWhileGameOpens() {
        // Clears the first search before the screens are taken away, so the news that follows
        // meets a client that has nothing to show it on.
        FindMatch("nobody", 0);
        client->LeaveMatch();
        meta->Push(Meta::MatchmakingFailedEvent());
        client->SetScreens(nullptr);
        meta->Push(Meta::MatchmakingStartedEvent());
        PushMatch();
    }

    // The meta server found nobody else.
    void PlayAgainstBots() {
        // The first search is left and a second one started, whose answer names "localhost" as the
        // host. That sends the client into a match without a server.
        FindMatch("nobody", 0);
        client->LeaveMatch();
        client->EnterOnlineMatch(Meta::MatchType::Rating, {});
        meta->Answer<Meta::StartMatchmakingRequest>([&](auto& response) {
            response.body.state = Meta::MatchmakingInfo::ResponseType::Match;
            response.body.matchInfo = document;
            response.body.matchSession.host = "localhost";
        });
        // A failed ASSERT leaves this helper but not the test that called it, which then goes on
        // from whatever state was reached.
        ASSERT_TRUE(RunUntil(State::Playing, 10));
        EXPECT_TRUE(Vexnet::NetworkEnviroment::IsOffline());
        Run(1);
        // The test of the report relies on this winner.
        BattleManager::Instance()->FinishBattle(TeamId::SWAT);
        ASSERT_TRUE(RunUntil(State::WaitingGameResult, 10));
    }

    template <class Condition>
    bool RunUntil(Condition condition, double seconds) {
        // Asks the condition before each step and once more at the end, so something that is true
        // already costs no time, and something that comes true in the last step still counts.
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime) {
            // What is due on the network arrives before the server and the client take their step.
            network.Advance(15);
            server->Step();
            test->Step();
        }
        return condition();
    }
    bool RunUntil(State state, double seconds) {
        return RunUntil([&] { return client->State() == state; }, seconds);
    }
    void Run(double seconds) {
        RunUntil([] { return false; }, seconds);
    }

    MemoryNetwork network{5};
    EventLog events;
    std::optional<BattleServer> server;
    std::optional<TestWorld> test;
    TestMetaConnection* meta = nullptr;
    Meta::MatchInfo document;
    Meta::MatchSession session;
    ClientManager* client = nullptr;
    std::vector<State> states;
    std::vector<std::string> screens;
    // A test can call it long after the dialog has gone, as a player might press the button too
    // late.
    Engine::Action<> confirm; // of the last dialog
    bool isDialogShown = false;
    PlayerInput input;
    PlayerActionInput action;
};

// Goes by the number of the object, which is the same on the server and on the client, so one
// number finds the same character in either world. Without such a character the place is the
// origin.
Engine::Vector3 PlaceOf(const BattleManager& battle, int objectId) {
    for (const Character* character : battle.Characters())
        if (character->NetworkIdentity()->objectId == objectId)
            return character->WorldPosition();
    return {};
}

// Who died, in the order of it.
void CountDeaths(const BattleManager& battle, std::vector<int>& dead) {
    // The handler keeps a reference to the list, so the list must outlive the last death that can
    // still be told. The number is copied, as the character may be gone by then.
    for (const Character* character : battle.Characters())
        character->Health()->onDeath.Add(
            [&dead, id = character->NetworkIdentity()->objectId](const auto&) { dead.push_back(id); });
}

// Counts weapons and not shots: a rifle that fired twenty times adds one. An empty slot is null
// and adds nothing.
int CountFiredWeapons(const BattleManager& battle) {
    int fired = 0;
    for (const Character* character : battle.Characters())
        for (const AbstractWeapon* weapon : {character->weapon->PrimaryWeapon(), character->weapon->SecondaryWeapon()})
            fired += weapon && weapon->LastShotTiming > GameTime();
    return fired;
}

} // namespace

TEST_F(OnlineMatchTest, ABattleServerDecidesTheMatch) {
    Prepare(MatchInfoExtensions::Convert(MakeDocument()), "");
    // Before he would be taken out for not playing.
    server->On([](BattleManager*) { GameplayConfig::Instance().teamDeathmatchSettings.winScoreValue = 12; });
    client->HandleClientTryToStartMatchmaking(Meta::MatchType::Rating, {}, {});
    ASSERT_TRUE(RunUntil(State::Playing, 20));
    // Without a meta server the client has no document when it connects, so it waits for the
    // battle server to send one before it can prepare the match.
    EXPECT_THAT(states, ElementsAre(State::SearchingMatch, State::ConnectingToGameServer,
                                    State::WaitingMatchInfoWithoutMeta, State::PreparingMatch,
                                    State::WaitingForOtherPlayers, State::GameStartCountdown, State::Playing));

    BattleManager& battle = *BattleManager::Instance();
    // One list for each side, filled at the same time, to be compared when the match is over.
    std::vector<int> deadHere, deadThere;
    CountDeaths(battle, deadHere);
    server->On([&](BattleManager* there) { CountDeaths(*there, deadThere); });
    Run(1);
    const int own = battle.LocalCharacter()->NetworkIdentity()->objectId;
    const Engine::Vector3 start = PlaceOf(battle, own);
    // A direction of 90 is east, along x, so after two seconds he must be more than three further
    // along.
    input.speed = 1;
    input.direction = 90;
    Run(2);
    EXPECT_GT(PlaceOf(battle, own).x, start.x + 3) << "He walks east";
    // He stands still for a second before the places are compared. While he walks, what the server
    // knows and what the client shows are apart by the time the network takes.
    input = {};
    Run(1);
    server->On([&](BattleManager* there) {
        EXPECT_LT(Engine::Vector3::Distance(PlaceOf(*there, own), PlaceOf(battle, own)), 0.05f);
    });

    ASSERT_TRUE(RunUntil(State::PlayingFinishedGame, 200));
    // Copied at the end of the match, because the list still grows during the second that follows.
    const std::vector<int> fallen = deadThere;
    EXPECT_GE(fallen.size(), 10u);
    Run(1); // what is shown is a little late, and somebody may still fall
    // The order isn't compared, only who is in the lists. The client must know of those who fell
    // before the end, and the server of each one that the client shows.
    EXPECT_THAT(deadHere, testing::IsSupersetOf(fallen));
    EXPECT_THAT(deadThere, testing::IsSupersetOf(deadHere));
    server->On([&](BattleManager* there) {
        EXPECT_EQ(battle.WinnerTeam, there->WinnerTeam);
        // Equal counts show that the shots of others reach the client as well. The check for more
        // than five keeps two zeros from passing.
        EXPECT_EQ(CountFiredWeapons(battle), CountFiredWeapons(*there));
        EXPECT_GT(CountFiredWeapons(battle), 5);
    });
    EXPECT_THAT(test->Errors(), IsEmpty());
    EXPECT_TRUE(RunUntil(State::Idle, 30)) << "No meta server tells a result";
}

TEST_F(OnlineMatchTest, FromTheMenusAndBack) {
    Prepare(MatchInfoExtensions::Convert(MakeDocument()), "");
    Engine::Scenes::Load("Menu");
    Run(3);
    UIManager& ui = *UIManager::Instance();
    // The name of the first screen is remembered instead of being written here, so the test holds
    // for whichever screen the menu opens with.
    const std::string menu = ui.CurrentScreenName();
    ui.PlayButtonClick(Meta::MatchType::Rating, {});
    ASSERT_TRUE(RunUntil(State::Playing, 20));
    Run(3);
    EXPECT_EQ(ui.CurrentScreenName(), "GameScreen");
    // Ended on the server, as the client doesn't decide an online match. The menu must come back
    // without a result, since no meta server is there to send one.
    server->On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(RunUntil(State::Idle, 30));
    Run(3);
    EXPECT_EQ(ui.CurrentScreenName(), menu);
    EXPECT_THAT(test->Errors(), IsEmpty());
}

TEST_F(OnlineMatchTest, APlaytestLeavesAHeatMap) {
    Prepare(MatchInfoExtensions::Convert(MakeDocument()), "");
    client->HandleClientTryToStartMatchmaking(Meta::MatchType::Rating, {}, {});
    ASSERT_TRUE(RunUntil(State::Playing, 20));
    Run(2);
    // The id and the folder are read while the client's world is still the current one, because
    // the call then switches to the server's. The server gets a folder of its own, so that the
    // files found below are its own.
    server->On([playerId = Account::Instance().PlayerId(), folder = Engine::Storage::Folder()](BattleManager* there) {
        Engine::Storage::SetFolder(folder + "/server");
        Character* player = there->GetCharacter(playerId);
        ASSERT_TRUE(player);
        // One death before the end, and so a death weight of one in the map, summed over the
        // nodes.
        player->Health()->SetValue(0, {nullptr, DamageType::Pistol});
        there->FinishBattle(TeamId::GANG);
        int heat = 0, deaths = 0;
        for (const auto& file : std::filesystem::directory_iterator(Engine::Storage::Folder())) {
            const std::string name = file.path().filename().string();
            // The file is found by its beginning. The rest of the name isn't checked, and the size
            // in it must fit the 150 times 150 nodes read below.
            if (!name.starts_with("HM_Yard_D150x150_T"))
                continue;
            std::vector<std::uint8_t> bytes;
            Engine::Storage::Read(name, bytes);
            const Engine::Json map = Engine::Json::Parse({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
            EXPECT_EQ(map["nodes"].Size(), 150u * 150u);
            for (const Engine::Json& node : map["nodes"].Items()) {
                heat += static_cast<int>(node["heatWeight"].AsInt());
                deaths += static_cast<int>(node["deathWeight"].AsInt());
            }
        }
        // He plays for two seconds, which at four a second makes about eight; 6 to 12 are let
        // through, as the start and the end don't fall on exact moments.
        EXPECT_NEAR(heat, 9, 3) << "four times a second, the one human";
        EXPECT_EQ(deaths, 1);
    });
}

TEST_F(OnlineMatchTest, TheMetaServerArrangesIt) {
    FindMatch("", 0);
    ASSERT_TRUE(RunUntil(State::Playing, 20));
    // Here the document comes with the news of the match, so he prepares before he connects, the
    // other way round than without a meta server.
    EXPECT_THAT(states, ElementsAre(State::SearchingMatch, State::PreparingMatch, State::WaitingMatchSession,
                                    State::ConnectingToGameServer, State::WaitingForOtherPlayers,
                                    State::GameStartCountdown, State::Playing));
    EXPECT_THAT(screens, ElementsAre("Starting the search…", "info", "game"));

    Run(1);
    // The server cuts him off without ending the match. He must go through the preparation again
    // and end up playing, with his character still there.
    server->DropPlayers();
    ASSERT_TRUE(RunUntil(State::PreparingMatch, 5));
    ASSERT_TRUE(RunUntil(State::Playing, 20)) << "He comes back";
    Run(1);
    EXPECT_TRUE(BattleManager::Instance()->LocalCharacter()->IsActiveSelf());
    EXPECT_THAT(test->Errors(), IsEmpty());

    // Opens the question whether he wants to leave, and its answer is kept in confirm. The match
    // ends before he gives it, so the answer must no longer take him out of waiting for his
    // result.
    client->TryLeaveMatch();
    server->On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(RunUntil(State::WaitingGameResult, 10));
    confirm();
    EXPECT_EQ(client->State(), State::WaitingGameResult) << "too late to leave";
    Meta::MatchDoneEvent done;
    done.matchType = Meta::MatchType::Rating;
    // The result is what ends the waiting; the battle server's word that the match is over isn't
    // enough.
    meta->Push(done);
    EXPECT_TRUE(RunUntil(State::WatchingGameResult, 1));
    EXPECT_EQ(screens.back(), "result");
    EXPECT_EQ(events.Values("BattleDisconnect", {"reason", "matchId", "proxy"}), R"("Disconnect" "first" false)");
    // He connected twice but began one match. Coming back must not count as a new start, while the
    // break itself is told with the finished match as one disconnect.
    EXPECT_EQ(events.Count("BattleConnect"), 2);
    EXPECT_EQ(events.Count("MatchStarted"), 1);
    EXPECT_EQ(events.Values("MatchStarted", {"isOnline", "playerQuantity"}), "true 1");
    EXPECT_EQ(events.Values("MatchFinished", {"isOnline", "disconnectsCount"}), "true 1");
    EXPECT_TRUE(events.Last("MatchFinished")["latency50"].IsNumber());
    client->StopWatchingGameResult();
    EXPECT_EQ(client->State(), State::Idle);
}

TEST_F(OnlineMatchTest, TheDeadChooseHowTheyComeBack) {
    FindMatch("", 0);
    ASSERT_TRUE(RunUntil(State::Playing, 20));
    Run(1);
    BattleManager& battle = *BattleManager::Instance();
    // Kept to be compared by address: each loadout has a character of its own, so another loadout
    // must give another pointer and the old loadout the same one again.
    const Character* first = battle.LocalCharacter();
    const Data::HeroId hero = ClientRespawnState::GetLocalPlayerHero();
    const int id = first->NetworkIdentity()->objectId;
    std::string killer;
    // An empty text means that the choice hasn't been offered yet, and "nobody" that it was
    // offered without a killer.
    battle.BattleUIHelper().OnSelectPreset.Add([&](const SelectPresetMessage::Data& data) {
        killer = data.killerData.killer ? data.killerData.killer->battleLogic->playerName : "nobody";
    });
    int chosen = 0, other = 0; // a loadout with another hero, whom none of the others has
    // The bots' loadouts are changed on the server, so that the hero he will choose isn't taken by
    // one of them. The loadout to choose is the second if he has the first, and the first
    // otherwise.
    server->On([&](BattleManager* there) {
        for (const auto& player : there->GetPlayers())
            if (player->isBot)
                player->presets[static_cast<std::size_t>(player->activePreset)].hero.id = Data::HeroId(2);
            else
                chosen = player->activePreset;
        other = chosen == 0 ? 1 : 0;
    });
    // The value is set to zero once for each enemy, with that enemy as the one who did it, so the
    // death has a killer whichever team he is in.
    const auto die = [&](int character) {
        server->On([character](BattleManager* there) {
            Character* own = Vexnet::NetworkEnviroment::World().GetObject<Character>(character);
            for (Character* enemy : there->Characters())
                if (enemy->Team() != own->Team())
                    own->Health()->ForceSetValue(0, {enemy, DamageType::Pistol, DamageType::None});
        });
    };
    // Sends the choice as a message of its own, past the screen that would normally send it.
    const auto choose = [](int preset) {
        auto choice = Vexnet::GetMessage<PresetSelectedMessage>();
        choice->presetIndex = preset;
        Vexnet::NetworkEnviroment::Client().SendMessage(std::move(choice), Vexnet::UDPSendType::Reliable);
    };
    die(id);
    int finished = 0;
    battle.BattleUIHelper().OnSelectPresetFinished.Add([&] { ++finished; });
    // Waits for both the news of the killer and the death itself, as they may arrive in different
    // steps.
    ASSERT_TRUE(RunUntil([&] { return !killer.empty() && !battle.IsLocalPlayerAlive(); }, 1));
    EXPECT_NE(killer, "nobody");
    EXPECT_EQ(finished, 0);
    // Chosen while he is out, so it counts for the life that begins next. The choice must not be
    // closed before that, and exactly once then.
    choose(other);
    ASSERT_TRUE(RunUntil([&] { return battle.IsLocalPlayerAlive(); }, 10));
    Run(0.1);
    EXPECT_EQ(finished, 1);
    EXPECT_NE(battle.LocalCharacter(), first);
    const Data::HeroId second = ClientRespawnState::GetLocalPlayerHero();
    EXPECT_NE(second, hero);

    // Chosen after he is back, so the running life keeps its hero. It isn't lost either: the next
    // life below has the first loadout again.
    choose(chosen); // too late for this life
    Run(0.5);
    EXPECT_EQ(ClientRespawnState::GetLocalPlayerHero(), second) << "mates can have the hero whom nobody plays";
    die(battle.LocalCharacter()->NetworkIdentity()->objectId);
    ASSERT_TRUE(RunUntil([&] { return !battle.IsLocalPlayerAlive(); }, 1));
    ASSERT_TRUE(RunUntil([&] { return battle.IsLocalPlayerAlive(); }, 10));
    Run(0.1);
    // The first character is used again and not made anew.
    EXPECT_EQ(battle.LocalCharacter(), first);
    EXPECT_EQ(ClientRespawnState::GetLocalPlayerHero(), hero);
    EXPECT_THAT(test->Errors(), IsEmpty());
}

TEST_F(OnlineMatchTest, AProxyHelpsAndPatienceEnds) {
    FindMatch("127.0.0.1", 1); // there is no battle server at this port
    // The gateway answers with the real port, low byte first, so 0x1F90 would be sent as 0x90,
    // 0x1F. The client must go there and not to port 1 from the session.
    const ProxyGateway gateway(
        {static_cast<std::uint8_t>(server->Port()), static_cast<std::uint8_t>(server->Port() >> 8)});
    // The gateway's port is known only once it exists, so the session is completed here and the
    // news of the match pushed by hand.
    session.proxyPort = static_cast<std::uint16_t>(gateway.port);
    PushMatch();
    // Steps cost almost no real time, but the gateway answers over a real socket. While the client
    // connects, each step therefore sleeps for a millisecond, or the simulated wait would be over
    // before an answer could come.
    const auto play = [&] {
        return RunUntil(
            [&] {
                std::this_thread::sleep_for(std::chrono::microseconds(
                    client->State() == State::ConnectingToGameServer ? 1000 : 0)); // the gateway is a real one
                return client->State() == State::Playing;
            },
            20);
    };
    ASSERT_TRUE(play());
    // Five breaks are forgiven. The sixth, below, ends in the menu with the message that he was
    // disconnected.
    for (int i = 0; i < 5; ++i) {
        server->DropPlayers();
        ASSERT_TRUE(RunUntil(State::PreparingMatch, 5)) << i;
        ASSERT_TRUE(play()) << i;
    }
    server->DropPlayers();
    EXPECT_TRUE(RunUntil(State::IdleDuringMatch, 5));
    EXPECT_EQ(screens.back(), "disconnected");

    using Utils::Analitycs::PresetData;
    // After the match the active loadout is changed in the account, and the analytics must name
    // that hero and not one from the match that was lost.
    Account::Instance().SetActivePreset(1);
    PresetData::UpdateFirstOrderPresetData(false);
    EXPECT_EQ(PresetData::Hero(), Utils::Analitycs::RecordName(Account::Instance().GetPresetHero(1)))
        << "analytics forget the match's loadouts, too";
    client->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG, false);
    ASSERT_TRUE(RunUntil(State::Playing, 10));
    EXPECT_EQ(events.Values("MatchStarted", {"isOnline", "matchId"}), R"(false "")") << "nor is this one still it";
}

TEST_F(OnlineMatchTest, AMatchAgainstBotsIsDecidedHereAndReported) {
    PlayAgainstBots();
    // The client decided the match, so it sends the result itself. The id is the one given in
    // MakeDocument(), and the winners are the team named when the battle was ended.
    const auto report = meta->Answer<Meta::OfflineMatchResultsRequest>([](auto&) {});
    ASSERT_TRUE(report);
    EXPECT_EQ(report->matchResults._obj["match_id"].AsString(), "first");
    EXPECT_EQ(report->matchResults._obj["winners"].AsString(), "swat");
    Meta::MatchDoneEvent done;
    // A result of a custom match leads straight back to the menu, whereas one of a rating match is
    // shown first.
    done.matchType = Meta::MatchType::Custom;
    meta->Push(done);
    EXPECT_TRUE(RunUntil(State::Idle, 1));
}

TEST_F(OnlineMatchTest, ASquadsSearchWaitsForTheResultOfHisOwnMatch) {
    // The search that this starts is given up at once, so the test begins with a player who is
    // idle but has a meta server.
    FindMatch("nobody", 0);
    client->LeaveMatch();
    meta->Push(Meta::MatchmakingFailedEvent());
    // Must be 1 after both rounds of the loop: the match that was still loading doesn't count as
    // finished, the first round counts once, and the tutorial adds nothing.
    int finished = 0;
    client->OnTrainingFinished.Add([&](const auto&) { ++finished; });
    client->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG, false); // its level still loads
    // His match has not begun yet, so the squad's search may take its place right away.
    meta->Push(Meta::MatchmakingStartedEvent());
    EXPECT_EQ(client->State(), State::SearchingMatch);
    meta->Push(Meta::MatchmakingFailedEvent());

    for (const bool isTutorial : {false, true}) {
        if (isTutorial)
            Tutorial::Enter(*client);
        else
            client->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG, false);
        ASSERT_TRUE(RunUntil(State::Playing, 10));
        BattleManager::Instance()->FinishBattle(TeamId::GANG);
        ASSERT_TRUE(RunUntil(State::PlayingFinishedGame, 1));
        // Now his own match is over but its result is still on the screen. The search is
        // remembered and begins when that is done.
        meta->Push(Meta::MatchmakingStartedEvent());
        EXPECT_EQ(client->State(), State::PlayingFinishedGame);
        EXPECT_TRUE(RunUntil(State::SearchingMatch, 10));
        EXPECT_EQ(finished, 1);
        // Ends the search, so the next round starts from idle again.
        meta->Push(Meta::MatchmakingFailedEvent());
    }
}

// Also when a squad's match was found, or a broken line is back, while he fought bots.
TEST_F(OnlineMatchTest, AMatchOfTheServerWaitsForTheEndOfHisOwn) {
    FindMatch("nobody", 0);
    client->LeaveMatch();
    client->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG, false);
    // The match he is loading goes on. The news only shows when he leaves: he is then offered the
    // way back to the waiting match instead of being idle.
    PushMatch(); // its level still loads
    ASSERT_TRUE(RunUntil(State::Playing, 10));
    client->LeaveMatch();
    EXPECT_EQ(client->State(), State::IdleDuringMatch);

    client->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG, false);
    ASSERT_TRUE(RunUntil(State::Playing, 10));
    // Takes the waiting match away while he still plays, so leaving leads to plain idle this time.
    meta->Push(Meta::MatchmakingFailedEvent());
    client->LeaveMatch();
    EXPECT_EQ(client->State(), State::Idle) << "nobody waits any more";

    client->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG, false);
    ASSERT_TRUE(RunUntil(State::Playing, 10));
    BattleManager::Instance()->FinishBattle(TeamId::SWAT);
    Run(1);
    // Both pieces of news come after his battle was decided but before its result has gone, and
    // they must be kept until then.
    meta->Push(Meta::MatchmakingStartedEvent());
    PushMatch();
    ASSERT_TRUE(RunUntil(State::SearchingMatch, 10));
    // Answer() is true when there was a request, so the client has sent one of its own accord.
    EXPECT_TRUE(meta->Answer<Meta::StartMatchmakingRequest>([](auto&) {})) << "he goes there without being asked";
    EXPECT_THAT(test->Errors(), IsEmpty());
}

TEST_F(OnlineMatchTest, WhoseMatchIsFoundWhileTheGameOpensGoesThere) {
    FindMatchWhileGameOpens();
    // The news came while there were no screens, and getting them is what lets the client act on
    // it.
    client->SetScreens(this);
    Run(1);
    EXPECT_TRUE(meta->Answer<Meta::StartMatchmakingRequest>([](auto&) {}));
}

TEST_F(OnlineMatchTest, WhoseMatchHasEndedWhileTheGameOpensStaysInTheMenu) {
    FindMatchWhileGameOpens();
    // The end of the match comes after its start and before the screens, so it has to cancel what
    // was remembered.
    meta->Push(Meta::MatchDoneEvent());
    client->SetScreens(this);
    Run(1);
    EXPECT_FALSE(meta->Answer<Meta::StartMatchmakingRequest>([](auto&) {})) << "nobody asked for another one";
    EXPECT_EQ(client->State(), State::Idle);

    // The same for a search that began and failed while no screens were there.
    client->SetScreens(nullptr);
    meta->Push(Meta::MatchmakingStartedEvent());
    meta->Push(Meta::MatchmakingFailedEvent());
    client->SetScreens(this);
    Run(1);
    EXPECT_EQ(client->State(), State::Idle) << "nothing searches any more";
}

TEST_F(OnlineMatchTest, WhoseFirstLoginComesWhileHeFightsBotsStaysHimself) {
    FindMatch("nobody", 0);
    client->LeaveMatch();
    // The account arrives once while the level loads and once in the middle of the battle. The two
    // names differ, so the second round can't pass with what the first one left.
    for (const bool isLoading : {true, false}) {
        client->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG, false);
        if (!isLoading)
            ASSERT_TRUE(RunUntil(State::Playing, 10));
        Meta::Account account;
        account.playerId = isLoading ? "Kim" : "Eve";
        Account::Instance().Init(account, true);
        ASSERT_TRUE(RunUntil(State::Playing, 10));
        Run(1);
        EXPECT_TRUE(BattleManager::Instance()->LocalCharacter());
        // The character that he plays must be found under the new name, as the battle was made
        // under the old one.
        EXPECT_TRUE(BattleManager::Instance()->GetCharacter(account.playerId));
        EXPECT_TRUE(ClientRespawnState::GetLocalPlayerHero().IsValidValue()) << "or his own hero counts as taken";
        client->LeaveMatch();
    }
    // Whatever he finds there is his all the same, and so is the result.
    std::string inResult;
    // Finds the one player in the first round who isn't a bot. There has to be one, as the result
    // isn't compared with the end of the list.
    client->OnTrainingFinished.Add([&](const MatchResultsData& result) {
        inResult = std::ranges::find(result.Rounds.at(0).Players, false, &PlayerResultData::IsBot)->PlayerId;
    });
    // A battle royale and a match against zombies, where things can be picked up. Twenty seconds
    // under the new name give him time to do so before the result is made.
    for (const int level : {37, 38}) {
        client->EnterOfflineMatch(Data::LevelId(level), level == 37 ? TeamId::A : TeamId::GANG, false);
        ASSERT_TRUE(RunUntil(State::Playing, 10));
        Meta::Account account;
        account.playerId = "Ada" + std::to_string(level);
        Account::Instance().Init(account, true);
        Run(20);
        BattleManager::Instance()->FinishBattle(TeamId::ZOMBIE);
        EXPECT_TRUE(RunUntil(State::Idle, 10));
        // The result must carry the name that came during the match.
        EXPECT_EQ(inResult, account.playerId);
    }
    EXPECT_THAT(test->Errors(), IsEmpty());
}

TEST_F(OnlineMatchTest, WhoseResultNobodyTakesIsTold) {
    PlayAgainstBots();
    // He waits about ten seconds for a result and then goes back without being told anything, as
    // the request may still be answered.
    ASSERT_TRUE(RunUntil(State::Idle, 11)) << "No result comes";
    EXPECT_NE(screens.back(), "disconnected");
    // The request fails after he has gone back to the menu, and the message comes then.
    meta->Fail<Meta::OfflineMatchResultsRequest>();
    EXPECT_EQ(screens.back(), "disconnected");
}

TEST_F(OnlineMatchTest, WhoseResultCameMissesNoAnswer) {
    PlayAgainstBots();
    Meta::MatchDoneEvent done;
    done.matchType = Meta::MatchType::Rating;
    // The result arrives although the request with his report is still open.
    meta->Push(done);
    ASSERT_TRUE(RunUntil(State::WatchingGameResult, 1));
    client->StopWatchingGameResult();
    // The late failure of that request must show nothing, so the last screen is still that of the
    // result.
    EXPECT_TRUE(meta->Fail<Meta::OfflineMatchResultsRequest>());
    EXPECT_EQ(screens.back(), "result");
}

TEST_F(OnlineMatchTest, OnlyVictoriesInARowAreAStreak) {
    FindMatch("nobody", 0);
    client->LeaveMatch();
    Meta::MatchDoneEvent done;
    done.account->playerId = "Kim";
    Account::Instance().Init(done.account, true);
    // Pushes one result and returns the streak that the account then has. The same event is used
    // again, so what isn't set here stays as it was.
    const auto streakAfter = [&](Meta::MatchType type, std::uint8_t place = 0) {
        done.matchType = type;
        done.battleRoyaleResults.position = place;
        meta->Push(done);
        return Account::Instance().WinStreak();
    };
    // With its results left at their defaults, a rating match counts as won. First place in a
    // battle royale adds one, and second place sets the streak back to 0, as does the zombie match
    // at the end.
    EXPECT_EQ(streakAfter(Meta::MatchType::Rating), 1);
    EXPECT_EQ(streakAfter(Meta::MatchType::BattleRoyale, 1), 2);
    EXPECT_EQ(streakAfter(Meta::MatchType::BattleRoyale, 2), 0);
    EXPECT_EQ(streakAfter(Meta::MatchType::Rating), 1);
    EXPECT_EQ(streakAfter(Meta::MatchType::Zombie), 0);
}

// Before the first news of how he falls, he also lies still.
TEST(OnlineMatch, BloodLiesBelowWhoHasFallen) {
    OnlineMatch match(Data::LevelId(1));
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    // He is pushed over first and dies at once after it, so the body is thrown by the fall before
    // it comes to rest.
    match.server->On([](BattleManager* battle) {
        Character& victim = *battle->Characters()[7];
        victim.fallLogic->Fall({400, 300, 0}, 1);
        victim.Health()->SetValue(0, {});
    });
    // Time for the body to land and for the blood to appear on the client.
    match.Run(6);
    client.On([](BattleManager& battle) {
        const Engine::Vector3 body = battle.Characters()[7]->visual->Ragdoll()->Hips()->Position();
        // Starts far above the limit, so the check fails when there is no blood at all.
        float nearest = 100;
        for (const auto* thing : Engine::Scenes::FindObjects<Engine::SkinnedRenderer>())
            if (thing->GetSceneObject().name == "BloodSplatter")
                nearest = std::min(nearest, Engine::Vector3::Distance(thing->WorldPosition(), body));
        EXPECT_LT(nearest, 0.5f);
    });
}

TEST(OnlineMatch, AServerThatFallsSilentIsLeft) {
    OnlineMatch match(Data::LevelId(1));
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.Run(1);
    const auto hasBadConnection = [](BattleManager&) {
        return Vexnet::NetworkEnviroment::Info().BadConnection();
    };
    EXPECT_FALSE(client.On(hasBadConnection));
    // The server is no longer stepped while the network and the client go on, so the connection
    // stays open but nothing comes.
    match.isServerSilent = true;
    match.Run(1);
    EXPECT_TRUE(client.On(hasBadConnection)) << "the player sees why nobody moves";
    // One second of silence is shown as a bad connection. Within six more he gives up the line and
    // tries again, and after that within forty he stops trying.
    ASSERT_TRUE(match.RunUntil([&] { return !client.IsPlaying(); }, 6));
    EXPECT_EQ(client.told.back(), "Reconnecting…");
    EXPECT_TRUE(match.RunUntil([&] { return client.State() == State::IdleDuringMatch; }, 40));
    EXPECT_EQ(client.told.back(), "Can’t connect to the match.");
}

TEST(OnlineMatch, ASpectatorFollowsWhomHePicks) {
    // Kim is on the one side and Eve on the other, so the cards of the two teams begin with known
    // names.
    OnlineMatch match(Data::LevelId(1), {"Kim", "Eve"});
    match.Join("Kim");
    OnlineMatch::Client& spectator = match.Join("Eve", OnlineMatch::Client::Role::Spectator); // a bot has her place
    spectator.hasScreen = true;
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    spectator.On([](BattleManager& battle) { EXPECT_EQ(battle.LocalCharacter(), nullptr); });
    // Reads whom the spectator follows on his own device, as a name that can be compared outside
    // that world.
    const auto followed = [&] {
        return spectator.On([](BattleManager& battle) {
            const Character* target = battle.SpectatorTarget.Get();
            return target ? target->battleLogic->playerName : "nobody";
        });
    };
    EXPECT_EQ(followed(), "Eve") << "SWAT's first player";
    // Five cards for each team, as both have so many players.
    for (const auto& [key, name] : {std::pair(Engine::Key::Alpha6, "Kim"), std::pair(Engine::Key::LeftArrow, ""),
                                    std::pair(Engine::Key::RightArrow, "Kim"), std::pair(Engine::Key::Alpha1, "Eve")}) {
        // The key goes down and up with a short run after each, so that the client sees both in
        // steps of its own.
        for (const bool isDown : {true, false}) {
            spectator.On([&, key = key](BattleManager&) { Engine::Input::TellKey(key, isDown); });
            match.Run(0.05);
        }
        // Where no name is given, it only matters that the left arrow led away from Kim. The right
        // arrow must then lead back to him.
        if (*name)
            EXPECT_EQ(followed(), name);
        else
            EXPECT_NE(followed(), "Kim");
    }
    // Pressed once more and looked at while the key goes up, since keys that choose a player could
    // also move the selection of the interface.
    spectator.On([](BattleManager&) { Engine::Input::TellKey(Engine::Key::Alpha6, true); });
    match.Run(0.05);
    spectator.On([](BattleManager&) {
        Engine::Input::TellKey(Engine::Key::Alpha6, false);
        EXPECT_FALSE(Engine::EventSystem::Current()->Selected()) << "the arrows did nothing else";
    });
    EXPECT_EQ(followed(), "Kim");
    // Cuts his line alone. After he has come back, the server doesn't tell him whom he followed,
    // so the client must have kept it.
    match.network.Cut(spectator.Port());
    ASSERT_TRUE(match.RunUntil([&] { return !spectator.IsPlaying(); }, 1));
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    EXPECT_EQ(followed(), "Kim") << "also after his line was broken";
}

// Where one waits the longest.
TEST(OnlineMatch, WhoComesBackWhileHeIsOutReadsByWhomAndForHowLong) {
    OnlineMatch match(Data::LevelId(3), {"Kim", "Eve"});
    OnlineMatch::Client& client = match.Join("Kim");
    client.hasScreen = true;
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    // Killed on the server by Eve, so that her name has to reach the screen.
    match.server->On([](BattleManager* battle) {
        battle->GetCharacter("Kim")->Health()->SetValue(0, {battle->GetCharacter("Eve"), DamageType::Pistol});
    });
    match.Run(5); // of nine seconds
    // The line breaks with about four of the nine seconds left. After the way back and one more
    // second, between one and three must remain: neither the full time again nor none.
    match.network.Cut(client.Port());
    ASSERT_TRUE(match.RunUntil([&] { return !client.IsPlaying(); }, 1));
    ASSERT_TRUE(match.Start());
    match.Run(1);
    client.On([](BattleManager& battle) {
        EXPECT_GT(battle.BattleUIHelper().SelectPresetTime, 1);
        EXPECT_LT(battle.BattleUIHelper().SelectPresetTime, 3);
        const Engine::SceneObject& screen = UI::GameScreen::Instance()->GetSceneObject();
        const auto* killer = screen.GetComponentInChildren<UI::GameScreenComponents::KillerView>();
        // The card must be there although the client that comes back wasn't connected when the
        // choice was first offered.
        ASSERT_TRUE(killer);
        std::vector<std::string> texts;
        for (const auto* text : killer->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
            texts.push_back(text->GetText());
        EXPECT_THAT(texts, testing::Contains("Eve"));
    });
}

TEST(OnlineMatch, WhoIsBackStandsStillUntilHeMoves) {
    OnlineMatch match(Data::LevelId(1));
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    // Runs a call on Kim's character in the server's world and returns what it returns.
    const auto kim = [&](auto call) {
        return match.server->On([&](BattleManager* battle) { return call(*battle->GetCharacter("Kim")); });
    };
    kim([](Character& own) { own.Health()->SetValue(0, {}); });
    // Goes by the server's character, so what follows begins in the step in which he is back,
    // before the client has heard of it.
    ASSERT_TRUE(match.RunUntil([&] { return kim([](Character& own) { return !own.Health()->IsDead; }); }, 10));
    // RunUntil() would be true as soon as a bot had him in a single step, so a false result speaks
    // for the whole half second.
    EXPECT_FALSE(match.RunUntil([&] { return kim([](Character& own) { return own.Player->aiControlled; }); }, 0.5))
        << "a bot moved him until his first input came";
    match.network.Cut(client.Port());
    ASSERT_TRUE(match.RunUntil([&] { return !client.IsPlaying(); }, 1));
    // Set while he is away, as if he had been running when the line broke. His return must clear
    // it.
    kim([](Character& own) { own.Player->lastInput.speed = 1; });
    ASSERT_TRUE(match.Start());
    EXPECT_EQ(kim([](Character& own) { return own.Player->lastInput.speed; }), 0)
        << "he ran on as he did when his line broke";
}

// Before he has seen that he is back.
TEST(OnlineMatch, WhoFallsAsSoonAsHeIsBackReadsByWhom) {
    OnlineMatch match(Data::LevelId(1), {"Kim", "Eve"});
    OnlineMatch::Client& client = match.Join("Kim");
    client.hasScreen = true;
    ASSERT_TRUE(match.Start());
    // Asks for the active avatar on each call, because after a new life it can be a different
    // character.
    const auto health = [](BattleManager* battle) {
        return battle->GetCharacter("Kim")->Player->ActiveAvatar()->Health();
    };
    for (int life = 0; life < 2; ++life) {
        // In the first round he is alive already; in the second this waits for his return.
        ASSERT_TRUE(match.RunUntil([&] { return !match.server->On(health)->IsDead; }, 15));
        // Far less than the news of his return needs to be acted upon, so on the client one death
        // follows the other with hardly a life between.
        match.Run(0.045);
        match.server->On([&](BattleManager* battle) {
            health(battle)->SetValue(0, {battle->GetCharacter("Eve"), DamageType::Pistol});
        });
        match.Run(2);
        client.On([&](BattleManager&) {
            const Engine::SceneObject& screen = UI::GameScreen::Instance()->GetSceneObject();
            EXPECT_TRUE(screen.GetComponentInChildren<UI::GameScreenComponents::KillerView>()) << life;
        });
    }
}

// Goes through the character to the player behind him, who stays the same when a new life brings
// another character.
static auto& PlayerOfKim(BattleManager* battle) {
    return *battle->GetCharacter("Kim")->Player;
}

// The server's word on which loadout counts, whatever the client shows.
static int ActivePreset(OnlineMatch& match) {
    return match.server->On([](BattleManager* battle) { return PlayerOfKim(battle).activePreset; });
}

// Kim, who chooses the next loadout.
static OnlineMatch::Client& LetFall(OnlineMatch& match) {
    // Joins Kim with a screen, lets him die without a killer and waits until the loadouts can be
    // chosen. The checks here don't stop the calling test.
    OnlineMatch::Client& kim = match.Join("Kim");
    kim.hasScreen = true;
    EXPECT_TRUE(match.Start());
    match.Run(1);
    match.server->On([](BattleManager* battle) { PlayerOfKim(battle).ActiveAvatar()->Health()->ForceSetValue(0, {}); });
    match.Run(2.5);
    return kim;
}

// As where newer configuration has taken one away.
TEST(OnlineMatch, OfTwoLoadoutsWithOneHeroEitherCanBeChosen) {
    // The third loadout gets the hero of the first. The lambda changes the configuration in each
    // world that runs it, so the document and the client agree.
    OnlineMatch match(Data::LevelId(1), {"Kim"}, [] {
        const auto& profiles = KelmManProfilesDataCollection::Instance().GetItems<KelmManProfileData>();
        Set(*profiles[2], "_heroId", profiles[0]->HeroId().Value());
    });
    OnlineMatch::Client& client = LetFall(match);
    // The third comes first and then the first, so a search by hero alone would find the wrong one
    // in one of the two rounds.
    for (const int wanted : {2, 0}) {
        // Looked up anew in each call, as the screen may have made its row again in the meantime.
        const auto row = [&](BattleManager&) {
            return UI::GameScreen::Instance()->GetSceneObject().GetComponentInChildren<UI::LoadoutPresetsGroup>();
        };
        client.On([&](BattleManager& battle) {
            UI::LoadoutPreset& card = *row(battle)->Presets()[static_cast<std::size_t>(wanted)];
            // Raises the click as a press on the card would, so the whole way from the card to the
            // server is tested.
            card.onClick.Raise(card);
        });
        match.Run(0.4);
        EXPECT_EQ(ActivePreset(match), wanted);
        // The server's choice and the mark on the client's row must agree once the answer is back.
        EXPECT_EQ(client.On([&](BattleManager& battle) { return row(battle)->SelectedIndex(); }), wanted);
    }
}

TEST(OnlineMatch, TwoQuickStepsAlongTheLoadoutsLeadTwoOn) {
    OnlineMatch match(Data::LevelId(1));
    OnlineMatch::Client& client = LetFall(match);
    // Does all steps of a list in one go, with no time for the server to answer between them, then
    // waits and returns what the server has chosen. An empty list just reads the present choice.
    const auto step = [&](std::initializer_list<int> ways) {
        client.On([&](BattleManager&) {
            auto& row = *UI::GameScreen::Instance()->GetSceneObject().GetComponentInChildren<UI::LoadoutPresetsGroup>();
            for (const int way : ways)
                way > 0 ? row.SelectNext() : row.SelectPrevious();
        });
        match.Run(0.4);
        return ActivePreset(match);
    };
    const int first = step({});
    step({1});
    const int third = step({1});
    // Two single steps led from the first to the third. Two steps back at once must end at the
    // first again, so the second one has to count from where the first one led and not from the
    // server's last answer.
    EXPECT_EQ(step({-1, -1}), first);
    EXPECT_EQ(step({1, 1}), third);
    // One on and one back cancel each other, although both are sent.
    EXPECT_EQ(step({1, -1}), third);
}

// The cards before Kim's are those of a team that nobody plays in.
TEST(OnlineMatch, ADigitThatBelongsToNobodyLeavesTheSpectatorWithWhomHeFollows) {
    OnlineMatch match(Data::LevelId(38));
    match.Join("Kim");
    OnlineMatch::Client& spectator = match.Join("Ada", OnlineMatch::Client::Role::Spectator);
    spectator.hasScreen = true;
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    // The first digit belongs to a card without a player, so the target must be neither lost nor
    // changed.
    for (const bool isDown : {true, false}) {
        spectator.On([&](BattleManager&) { Engine::Input::TellKey(Engine::Key::Alpha1, isDown); });
        match.Run(0.05);
    }
    spectator.On([](BattleManager& battle) {
        ASSERT_TRUE(battle.SpectatorTarget);
        EXPECT_EQ(battle.SpectatorTarget->battleLogic->playerName, "Kim");
    });
}

// All is told from the side that he sees in blue.
TEST(OnlineMatch, ASpectatorIsToldTheSameWhomeverHeFollows) {
    OnlineMatch match(Data::LevelId(3), {"Kim", "Eve"});
    match.Join("Kim");
    OnlineMatch::Client& spectator = match.Join("Ada", OnlineMatch::Client::Role::Spectator);
    spectator.hasScreen = true;
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    // Presses a key to follow somebody and returns the text that stands directly in the object
    // named "Popup", or nothing when there is no such text.
    const auto follow = [&](Engine::Key key) {
        for (const bool isDown : {true, false}) {
            spectator.On([&](BattleManager&) { Engine::Input::TellKey(key, isDown); });
            match.Run(0.05);
        }
        return spectator.On([](BattleManager&) {
            for (const Engine::UIText* text : Engine::Scenes::FindObjects<Engine::UIText>())
                if (text->GetTransform().GetParent()->GetSceneObject().name == "Popup")
                    return text->GetText();
            return std::string();
        });
    };
    // The sixth card is of one team and the first of the other. The text must not be empty, or two
    // missing messages would count as the same.
    const std::string told = follow(Engine::Key::Alpha6);
    EXPECT_NE(told, "");
    EXPECT_EQ(follow(Engine::Key::Alpha1), told);
}

TEST(OnlineMatch, ASpectatorHearsOfTheCaseAsPlayersDo) {
    OnlineMatch match(Data::LevelId(6));
    match.Join("Kim");
    match.Join("Ada", OnlineMatch::Client::Role::Spectator);
    ASSERT_TRUE(match.Start());
    // Both clients add to one counter, so 2 means that the player and the spectator each heard it
    // once.
    int told = 0;
    for (const auto& client : match.clients)
        client->On([&](BattleManager& battle) {
            // The cast to a reference throws when the level has other rules, so the test can't
            // pass by listening to nothing.
            dynamic_cast<DeathmatchGameLogic&>(*battle.GameLogic()).OnObjectiveTickScore.Add([&](TeamId) { ++told; });
        });
    // The event is sent by hand, which tests the way to the clients apart from the rules that lead
    // to it.
    match.server->On([](BattleManager* battle) {
        GameLogicEventMessage message;
        message.messageType = GameLogicEventMessage::MessageType::ObjectiveTickScore;
        message.teamId = TeamId::GANG;
        battle->SendGameModeEventMessage(message);
    });
    match.Run(0.5);
    EXPECT_EQ(told, 2);
}

TEST(OnlineMatch, ASpectatorSeesTheEndOfABattleRoyale) {
    OnlineMatch match(Data::LevelId(37));
    match.Join("Kim");
    OnlineMatch::Client& spectator = match.Join("Ada", OnlineMatch::Client::Role::Spectator);
    ASSERT_TRUE(match.Start());
    // The result names the killer of the one it was made for. A spectator has none, so this has to
    // stay false.
    bool hasKiller = false;
    spectator.On([&](BattleManager&) {
        ClientManager::Instance()->OnGameResultRecieved.Add(
            [&](const GameResultMessage& result) { hasKiller = result.killerData.killer != nullptr; });
    });
    // Kim is left as the last one, and the others fall by his hand.
    match.server->On([](BattleManager* battle) {
        for (const auto& player : battle->GetPlayers())
            if (player->id != "Kim")
                player->ActiveAvatar()->Health()->ForceSetValue(0, {battle->GetCharacter("Kim"), DamageType::Pistol});
    });
    EXPECT_TRUE(match.RunUntil([&] { return spectator.State() == State::PlayingFinishedGame; }, 10));
    EXPECT_FALSE(hasKiller) << "it is the last player's";
    // Nobody sends the spectator a result, so he must return to the menu by himself.
    EXPECT_TRUE(match.RunUntil([&] { return spectator.State() == State::Idle; }, 30));
}

TEST(OnlineMatch, WhoMissesTheEndOnHisWayBackIsToldOfIt) {
    for (const int level : {1, 37}) { // on the island his end, while others fight on
        OnlineMatch match{Data::LevelId(level)};
        OnlineMatch::Client& client = match.Join("Kim");
        ASSERT_TRUE(match.Start());
        // He is cut off, and the end comes while he prepares the match again, so he isn't
        // connected when it is announced. On his return the server has to tell him.
        match.server->DropPlayers();
        ASSERT_TRUE(match.RunUntil([&] { return client.State() == State::PreparingMatch; }, 10));
        match.server->On([&](BattleManager* battle) {
            // On the first level the whole battle ends, in the other one only his own part in it.
            if (level == 1)
                battle->FinishBattle(TeamId::GANG);
            else
                battle->GetCharacter("Kim")->Health()->ForceSetValue(0, {});
        });
        EXPECT_TRUE(match.RunUntil([&] { return client.State() == State::PlayingFinishedGame; }, 30)) << level;
    }
}

TEST(OnlineMatch, WhoEliminatedThePlayerHasALevel) {
    using Role = OnlineMatch::Client::Role;
    // Once with a server and once alone on the device, as the data about the killer comes by
    // different ways.
    for (const bool isOnline : {true, false}) {
        OnlineMatch match(Data::LevelId(1));
        OnlineMatch::Client& client = match.Join("Kim", isOnline ? Role::Player : Role::Alone);
        client.hasScreen = true;
        ASSERT_TRUE(match.Start());
        // Must run where the match is decided: in the server's world online, in the client's own
        // one otherwise. It takes the first character of another team, and needs one to be there.
        const auto eliminate = [](BattleManager& battle) {
            Character& own = *battle.GetCharacter("Kim")->Player->ActiveAvatar();
            const auto enemy = std::ranges::find_if(
                battle.Characters(), [&](const Character* other) { return other->Team() != own.Team(); });
            own.Health()->SetValue(0, {*enemy, DamageType::AssaultRifle});
        };
        if (isOnline)
            match.server->On([&](BattleManager* battle) { eliminate(*battle); });
        else
            client.On(eliminate);
        match.Run(3);
        const int levels = client.On([](BattleManager&) {
            const auto* card = Engine::Scenes::FindObject<UI::GameScreenComponents::KillerView>();
            const auto texts = card->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
            // Counts the lines that can be seen, as the card may hold others that are switched
            // off.
            return std::ranges::count_if(texts, [](const Engine::UIText* text) {
                return text->IsActiveAndEnabled() && text->GetText().find("Level") != std::string::npos;
            });
        });
        EXPECT_EQ(levels, 2) << "of the hero and of the weapon";
    }
}

TEST(OnlineMatch, AWheelThatIsShotOffFallsToTheGround) {
    OnlineMatch match(Data::LevelId(7));
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    // Broken on the server, while the fall is looked for on the client.
    match.server->On(
        [](BattleManager*) { Engine::Scenes::FindObject<VehicleWheel>()->GetComponent<Health>()->SetValue(0, {}); });
    match.Run(2);
    // The lost wheel is a thing of its own, found by its name. Without one the height is -1, which
    // is outside the 0.02 to 0.22 allowed below.
    const float height = client.On([](BattleManager&) {
        for (const Engine::Collider* wheel : Engine::Scenes::FindObjects<Engine::Collider>())
            if (wheel->GetSceneObject().name == "Lost")
                return wheel->WorldPosition().y;
        return -1.0f;
    });
    EXPECT_NEAR(height, 0.12f, 0.1f);
}

TEST(OnlineMatch, TheShellsOfAMountedMortarAreItsGunners) {
    OnlineMatch match(Data::LevelId(7), {"Kim", "Eve"});
    OnlineMatch::Client& gunner = match.Join("Kim");
    OnlineMatch::Client& enemy = match.Join("Eve");
    ASSERT_TRUE(match.Start());
    // Puts Kim at the gun without letting him walk there. The missile weapon lies inside the
    // machine gun's object, so the search goes up to the gun and then down to its entrance.
    match.server->On([](BattleManager* battle) {
        Character& kim = *battle->GetCharacter("Kim")->Player->ActiveAvatar();
        Controllable& mortar =
            *Engine::Scenes::FindObject<StationaryMissileWeapon>()->GetSceneObject().GetComponentInParent<MachineGun>();
        kim.controllable->EnterControllable(*mortar.GetSceneObject().GetComponentInChildren<ControllableEntrance>(),
                                            true);
    });
    // Getting in takes a while, and a shot pressed before that would be lost to the test.
    match.Run(3);
    // The client takes the action out as it reads it, so this is one press and not a button held
    // down.
    gunner.action.firstAbilityButton = true;
    match.Run(1);
    // Names the owner of the first shell that has one. Both worlds are asked, since the server
    // counts the hits and the client decides how the shell looks.
    const auto owner = [] {
        for (const auto* shell : Engine::Scenes::FindObjects<AbstractMissile>())
            if (shell->Owner())
                return shell->Owner()->battleLogic->playerName;
        return std::string("nobody");
    };
    EXPECT_EQ(match.server->On([&](BattleManager*) { return owner(); }), "Kim") << "it counts for him";
    EXPECT_EQ(enemy.On([&](BattleManager&) { return owner(); }), "Kim") << "it looks like an enemy's";
}

TEST(OnlineMatch, WhoseLineWasBrokenSeesAGunnerFallWhileHeFires) {
    OnlineMatch match(Data::LevelId(7), {"Kim", "Eve"});
    OnlineMatch::Client& gunner = match.Join("Kim");
    OnlineMatch::Client& enemy = match.Join("Eve");
    ASSERT_TRUE(match.Start());
    // Kim sits at the gun by the server's order, and Eve is the one who watches.
    match.server->On([](BattleManager* battle) {
        battle->GetCharacter("Kim")->controllable->EnterControllable(
            *Engine::Scenes::FindObject<MachineGun>()->GetSceneObject().GetComponentInChildren<ControllableEntrance>(),
            true);
    });
    match.Run(3);
    gunner.action.firstAbilityButton = true;
    match.Run(0.2);
    // Her line breaks while the gun fires, so the state she gets on her return is that of a gun in
    // the middle of its shots.
    match.network.Cut(enemy.Port());
    match.Run(0.2);
    ASSERT_TRUE(match.RunUntil([&] { return enemy.IsPlaying(); }, 2));
    match.Run(0.2);
    // The gunner dies while firing. News of a shot then arrives for a gun without a gunner, and
    // the client must live through it and go on playing.
    match.server->On([](BattleManager* battle) { battle->GetCharacter("Kim")->Health()->ForceSetValue(0, {}); });
    match.Run(1);
    EXPECT_TRUE(enemy.IsPlaying()) << "he hears of the last shot once nobody is at the gun";
}

TEST(OnlineMatch, ABrokenGunLiesWhereItFell) {
    OnlineMatch match(Data::LevelId(7));
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    // The weapon's parent is the part that falls. It is looked up in whichever world is current,
    // so the same lambda serves both sides.
    const auto barrel = [] {
        return Engine::Scenes::FindObject<StationaryMissileWeapon>()->GetTransform().GetParent()->Position();
    };
    // Breaks all guns of the level on the server, so it doesn't matter which of them the search
    // finds.
    match.server->On([](BattleManager*) {
        for (MachineGun* gun : Engine::Scenes::FindObjects<MachineGun>())
            gun->Health()->SetValue(0, {});
    });
    match.Run(4);
    const Engine::Vector3 place = match.server->On([&](BattleManager*) { return barrel(); });
    // First that it lies low on the server, then that the client shows it within 0.1 of that
    // place. Two guns that had both stayed up would pass the second check alone.
    EXPECT_LT(place.y, 0.5f);
    EXPECT_LT(Engine::Vector3::Distance(kim.On([&](BattleManager&) { return barrel(); }), place), 0.1f);
}

// As other clients do.
TEST(OnlineMatch, AnAbilityCanBeAskedForWithoutItsButton) {
    OnlineMatch match(Data::LevelId(7));
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.Run(1);
    // Reads the uses that are left and whether he crouches, together and on the server, so that
    // one comparison covers both.
    const auto own = [&] {
        return match.server->On([](BattleManager* battle) {
            const Character& avatar = *battle->GetCharacter("Kim")->Player->ActiveAvatar();
            return std::pair(avatar.firstAbility->Ability()->syncData.currentCount, avatar.movement->sync.isCrouching);
        });
    };
    const auto [count, wasCrouching] = own();
    // Sends the wish for the ability as a message, without the press that this client would send.
    kim.On([](BattleManager&) {
        auto wish = Vexnet::GetMessage<HeroAbilityMessage>();
        wish->abilityType = HeroAbilityType::FirstAbility;
        Vexnet::NetworkEnviroment::Client().SendMessage(std::move(wish), Vexnet::UDPSendType::Reliable);
    });
    // A normal press right behind it. Both must have an effect: one use less, and crouching turned
    // round.
    kim.action.crouchButton = true;
    match.Run(0.5);
    EXPECT_EQ(own(), std::pair(count - 1, !wasCrouching)) << "nor is the press behind it lost";
}

// Some servers tell all who have loaded how everybody stands, and begin their clock anew with the match.
TEST(OnlineMatch, AnAbilityPressedTooEarlyIsUsedAsSoonAsItCan) {
    OnlineMatch match(Data::LevelId(7));
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    const auto own = [&](auto call) {
        return match.server->On([&](BattleManager* battle) {
            return call(*battle->GetCharacter("Kim")->Player->ActiveAvatar()->firstAbility->Ability());
        });
    };
    match.Run(1);
    // Sets the cooldown and reads the count in the same call, so nothing can happen between the
    // two.
    const int count = own([](AbstractAbility& ability) {
        ability.syncData.useCooldown.SetCooldown(0.3f);
        return ability.syncData.currentCount;
    });
    // Pressed at once, with 0.3 seconds to wait. After 0.2 nothing may be used yet, and after 0.7
    // exactly one use must be gone although the button wasn't pressed again.
    kim.action.firstAbilityButton = true;
    match.Run(0.2);
    const auto left = [](const AbstractAbility& ability) {
        return ability.syncData.currentCount;
    };
    EXPECT_EQ(own(left), count);
    match.Run(0.5);
    EXPECT_EQ(own(left), count - 1);
}

TEST(OnlineMatch, WhatWasToldBeforeTheStartIsForgotten) {
    OnlineMatch match(Data::LevelId(1), {"Kim"});
    OnlineMatch::Client& client = match.Join("Kim");
    // Puts the server's clock far ahead before the start, so what is told until then carries times
    // that lie far behind the clock's new beginning or far ahead of it.
    match.server->On([](BattleManager*) { Vexnet::NetworkEnviroment::TimeManager().Init(600'000); });
    // Puts the first player somewhere and has the world tell it, but does nothing once the match
    // runs, when he is to stand where he was left.
    const auto move = [&](const Engine::Vector3& place) {
        match.server->On([&](BattleManager* battle) {
            if (match.server->IsRunning())
                return;
            battle->GetPlayers()[0]->ActiveAvatar()->GetTransform().SetPosition(place);
            Vexnet::NetworkEnviroment::World().FixedUpdate();
        });
    };
    // Tells the old place in each step until the countdown begins and then for half a second more,
    // so the client has plenty of news from before the start.
    ASSERT_TRUE(match.RunUntil(
        [&] {
            move({-20, 0.05f, 12});
            return client.State() == State::GameStartCountdown;
        },
        20));
    match.RunUntil(
        [&] {
            move({-20, 0.05f, 12});
            return false;
        },
        0.5);
    // The last place is six away from the one told before. A client that held on to the early news
    // would miss the limit of 0.1 by far.
    move({-26, 0.05f, 12});
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    const Engine::Vector3 there = match.server->On(
        [](BattleManager* battle) { return battle->GetPlayers()[0]->ActiveAvatar()->WorldPosition(); });
    const Engine::Vector3 here =
        client.On([](BattleManager& battle) { return battle.LocalCharacter()->WorldPosition(); });
    EXPECT_LT(Engine::Vector3::Distance(here, there), 0.1f) << here.ToString() << there.ToString();
}

// Where only points end a match, it may last for a quarter of an hour.
TEST(OnlineMatch, ALongMatchIsSeenToItsEnd) {
    OnlineMatch match(Data::LevelId(5));
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    // A quarter of an hour in milliseconds. Both clocks are set, as the client would otherwise be
    // that far behind the server.
    const auto setClock = [] {
        Vexnet::NetworkEnviroment::TimeManager().CurrentTime = 900'000;
    };
    match.server->On([&](BattleManager*) { setClock(); });
    client.On([&](BattleManager&) { setClock(); });
    const auto distance = [&] {
        const Engine::Vector3 there = match.server->On(
            [](BattleManager* battle) { return battle->GetCharacter("Kim")->Player->ActiveAvatar()->WorldPosition(); });
        const Engine::Vector3 here =
            client.On([](BattleManager& battle) { return battle.LocalCharacter()->WorldPosition(); });
        return Engine::Vector3::Distance(here, there);
    };
    // Lets both sides settle after the jump, then he walks and stops. A client whose time had
    // become too coarse or stood still would show him elsewhere.
    match.Run(2);
    client.input.speed = 1;
    match.Run(2);
    client.input.speed = 0;
    match.Run(0.5);
    EXPECT_LT(distance(), 0.2f);
}

// What it offered was told to the device that lost the connection.
TEST(OnlineMatch, WhoComesBackInABoxLeavesIt) {
    OnlineMatch match(Data::LevelId(37));
    OnlineMatch::Client& client = match.Join("Kim");
    client.hasScreen = true;
    ASSERT_TRUE(match.Start());
    // What he sits in by the server's account, or null when he is outside.
    const auto box = [&] {
        return match.server->On([](BattleManager* battle) {
            return battle->GetCharacter("Kim")->Player->ActiveAvatar()->InsideControllable();
        });
    };
    // Tries the boxes one after the other. Once he is on his way into one, the rest are passed
    // over.
    match.server->On([](BattleManager* battle) {
        Character& character = *battle->GetCharacter("Kim")->Player->ActiveAvatar();
        for (ControllableEntrance* entrance : Engine::Scenes::FindObjects<ControllableEntrance>())
            if (dynamic_cast<AbstractLootBox*>(entrance->Controllable()) && !character.CurrentControllable())
                character.controllable->TryToEnterInControllable(*entrance, true);
    });
    ASSERT_TRUE(match.RunUntil([&] { return box() != nullptr; }, 5));
    match.Run(0.5);
    // Cuts him off while he is inside and waits for him to leave the match before waiting for his
    // return, or the second wait would be over at once.
    match.server->DropPlayers();
    ASSERT_TRUE(match.RunUntil([&] { return !client.IsPlaying(); }, 5));
    ASSERT_TRUE(match.RunUntil([&] { return client.IsPlaying(); }, 15));
    // He must be out within three seconds without pressing anything.
    EXPECT_TRUE(match.RunUntil([&] { return !box(); }, 3));
}

// A bot gets out only once he stays away.
TEST(OnlineMatch, WhoeverLosesHisLineInACarStillSitsThereWhenHeIsBack) {
    OnlineMatch match(Data::LevelId(7));
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    // Asked on the server, where his place in the car is kept while his device is away.
    const auto isDriving = [&] {
        return match.server->On(
            [](BattleManager* battle) { return PlayerOfKim(battle).ActiveAvatar()->InsideControllable() != nullptr; });
    };
    // The same search as for boxes, but for a seat with a wheel; the first free way in is taken.
    match.server->On([](BattleManager* battle) {
        Character& character = *PlayerOfKim(battle).ActiveAvatar();
        for (ControllableEntrance* entrance : Engine::Scenes::FindObjects<ControllableEntrance>())
            if (dynamic_cast<DriverSeat*>(entrance->Controllable()) && !character.CurrentControllable())
                character.controllable->TryToEnterInControllable(*entrance, true);
    });
    ASSERT_TRUE(match.RunUntil(isDriving, 5));
    match.Run(0.5);
    // A short break: he is back soon and must still sit in the car a second later.
    match.network.Cut(client.Port());
    ASSERT_TRUE(match.RunUntil([&] { return !client.IsPlaying(); }, 1));
    ASSERT_TRUE(match.Start());
    match.Run(1);
    EXPECT_TRUE(isDriving());
    // Now his device is gone for good. Fifteen seconds later his character must still be in the
    // car.
    match.clients.clear();
    match.Run(15);
    EXPECT_TRUE(isDriving()) << "the bot in his place stays, too";
}

TEST(OnlineMatch, WhoseLineIsSilentWaitsWhereHeIsAndDoesNothingLater) {
    OnlineMatch match(Data::LevelId(1));
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    // He walks without end, so standing still later can only come from the silence.
    client.input.speed = 1;
    match.Run(1);
    const auto place = [&] {
        return match.server->On(
            [](BattleManager* battle) { return PlayerOfKim(battle).ActiveAvatar()->WorldPosition(); });
    };
    // Nothing gets through for two seconds. The first half second isn't measured, as the server
    // may still move him by what it has.
    match.network.FallSilent(2'000);
    match.Run(0.5);
    const Engine::Vector3 before = place();
    // Pressed in the middle of the silence. It must be dropped and not done when the line is back.
    client.action.crouchButton = true;
    // Up to 1.9 of the 2 seconds, so this distance lies wholly within the silence.
    match.Run(1.4);
    EXPECT_LT(Engine::Vector3::Distance(place(), before), 0.1f);
    // The line is back for about 0.9 seconds of this. He walks on because his speed is still set,
    // but the old press must not have made him crouch.
    match.Run(1);
    EXPECT_GT(Engine::Vector3::Distance(place(), before), 1);
    EXPECT_FALSE(match.server->On(
        [](BattleManager* battle) { return PlayerOfKim(battle).ActiveAvatar()->movement->sync.isCrouching; }));
}

TEST(OnlineMatch, WhoeverLosesHisLineUnseenOrBehindAShieldIsStillSoWhenHeIsBack) {
    // The ability that hides him and the shield. Both go on for a while, so a return that begins
    // everything anew would end them.
    for (const int ability : {4, 12}) {
        // Gives the ability to each profile, so it doesn't matter which loadout he starts with.
        OnlineMatch match(Data::LevelId(1), {"Kim"}, [ability] {
            for (auto* profile : KelmManProfilesDataCollection::Instance().GetItems<KelmManProfileData>())
                Set(*profile, "_firstAbilityId", ability);
        });
        OnlineMatch::Client& client = match.Join("Kim");
        ASSERT_TRUE(match.Start());
        match.Run(0.5);
        // Either sign is enough, as the two abilities need not mark their use in the same way.
        const auto isUsed = [](BattleManager* battle) {
            const AbstractAbility& used = *PlayerOfKim(battle).ActiveAvatar()->firstAbility->Ability();
            return used.IsActive() || used.syncData.isActive;
        };
        client.action.firstAbilityButton = true;
        // Makes sure that the ability really began, or the check after the return would say
        // nothing about the break.
        ASSERT_TRUE(match.RunUntil([&] { return match.server->On(isUsed); }, 2)) << ability;
        match.Run(0.7);
        match.network.Cut(client.Port());
        ASSERT_TRUE(match.RunUntil([&] { return !client.IsPlaying(); }, 1));
        ASSERT_TRUE(match.Start());
        match.Run(0.5);
        EXPECT_TRUE(match.server->On(isUsed)) << ability;
    }
}

TEST_F(OnlineMatchTest, NobodyWaitsForever) {
    FindMatch("somewhere", 0);
    // Brings the document without the place of a battle server, so the client prepares and then
    // has to wait for the place.
    Meta::PotentialMatchCreatedEvent found;
    found.matchInfo = document;
    meta->Push(found);
    ASSERT_TRUE(RunUntil(State::WaitingMatchSession, 5));
    // Nineteen seconds are within the patience of twenty. Two more go past it, and the error that
    // is logged names the limit.
    Run(19);
    EXPECT_EQ(client->State(), State::WaitingMatchSession) << "Its battle server may still come";
    EXPECT_TRUE(RunUntil(State::Idle, 2));
    EXPECT_THAT(test->Errors(), ElementsAre("Didn't receive matchReadyEvent in 20 seconds"));

    // The server now counts down for a minute, much longer than the client is ready to wait for
    // the start.
    server->countdown = 60;
    client->EnterOnlineMatch(Meta::MatchType::Rating, {});
    meta->Answer<Meta::StartMatchmakingRequest>([&](auto& response) {
        response.body.state = Meta::MatchmakingInfo::ResponseType::Match;
        response.body.matchInfo = document;
        response.body.matchSession = session;
        // The session still has the made-up proxy from the beginning, so it is taken out and the
        // client connects straight to the server.
        response.body.matchSession.proxyHost.clear();
    });
    ASSERT_TRUE(RunUntil(State::GameStartCountdown, 5));
    EXPECT_EQ(client->GameStartCountdownDuration, 60);
    // Given up within sixteen seconds although the countdown is shown as sixty, and this time he
    // is told.
    EXPECT_TRUE(RunUntil(State::Idle, 16));
    EXPECT_EQ(screens.back(), "disconnected");
}

// Each answer but the last ends the search.
TEST_F(OnlineMatchTest, TheMetaServerRefuses) {
    using Answer = Meta::MatchmakingInfo::ResponseType;
    Prepare(WithConfiguredLoadouts(MakeDocument()), "secret");
    const std::pair<Answer, const char*> cases[] = {
        {Answer::NotALeader, "Only the leader of the squad can start a match."},
        {Answer::BadGroupMembers, "<color=#E63333FF>[AB]Max, Eve</color>: not online."},
        {Answer::TournamentIsOver, "This tournament is over."},
        {Answer::MatchTypeNotAvailable, "This mode isn’t available now."},
    };
    for (const auto& [answer, text] : cases) {
        // Each round starts from idle, which the check at the end of the round before has made
        // sure of.
        client->EnterOnlineMatch(Meta::MatchType::Rating, {});
        meta->Answer<Meta::StartMatchmakingRequest>([&](auto& response) {
            response.body.state = answer;
            // The members matter for the second case, where they are listed with the tag of their
            // clan when they have one. The other answers must ignore them.
            response.body.members = {{"1", "AB", "Max"}, {"2", "", "Eve"}};
        });
        EXPECT_EQ(screens.back(), text);
        EXPECT_EQ(client->State(), State::Idle);
    }
    client->EnterOnlineMatch(Meta::MatchType::Rating, {});
    // Left as it comes, the answer refuses nothing, so the search goes on until the news that it
    // failed.
    meta->Answer<Meta::StartMatchmakingRequest>([](auto&) {});
    EXPECT_EQ(client->State(), State::SearchingMatch);
    meta->Push(Meta::MatchmakingFailedEvent());
    EXPECT_EQ(client->State(), State::Idle);
    client->EnterOnlineMatch(Meta::MatchType::Rating, {});
    meta->Answer<Meta::StartMatchmakingRequest>([](auto&) {});
    // Somebody else of the squad stopped the search, so the player is told who it was, and the
    // text must still be there after the return to the menu.
    Meta::MatchmakingCancelledEvent stopped;
    stopped.playerId = "2";
    stopped.name = "Eve";
    meta->Push(stopped);
    EXPECT_THAT(screens.back(), testing::HasSubstr("Eve")) << "the change of the screen would close it";
    client->EnterOnlineMatch(Meta::MatchType::Rating, {});
    // The request itself fails here, which isn't the same as an answer that refuses.
    EXPECT_TRUE(meta->Fail<Meta::StartMatchmakingRequest>());
    EXPECT_EQ(client->State(), State::Idle);
    EXPECT_EQ(screens.back(), "disconnected");
}

TEST_F(OnlineMatchTest, LateAnswersChangeNothingElse) {
    document = MakeDocument();
    Prepare(WithConfiguredLoadouts(document), "secret");
    session = {TicketFor(player, "secret"), "127.0.0.1", static_cast<std::uint16_t>(server->Port()), "", 0};
    client->EnterOnlineMatch(Meta::MatchType::Rating, {});
    meta->Answer<Meta::StartMatchmakingRequest>([](auto&) {});
    // He leaves the search and says yes. The news that it was cancelled arrives before the answer
    // to that request does.
    client->TryLeaveMatch();
    confirm();
    meta->Push(Meta::MatchmakingCancelledEvent());
    ASSERT_EQ(client->State(), State::Idle);

    // The end of the search before ends the next one only here.
    client->EnterOnlineMatch(Meta::MatchType::Rating, {});
    // The old request to stop is answered while a new search has already been asked for. It must
    // end nothing, and the new search begins with its own answer.
    EXPECT_TRUE(meta->Answer<Meta::StopMatchmakingRequest>([](auto&) {}));
    EXPECT_EQ(client->State(), State::Idle);
    meta->Answer<Meta::StartMatchmakingRequest>([](auto&) {});
    EXPECT_EQ(client->State(), State::SearchingMatch);
    // Leaves a second time, but now the match is found before the request to stop is answered, so
    // the match wins.
    client->TryLeaveMatch();
    confirm();
    // The connection to the meta server breaks in between, and the match that is pushed next must
    // close whatever dialog is open by then.
    Meta::ServerConnection::OnDisconnect().Raise(0); // he looks on
    PushMatch();
    ASSERT_EQ(client->State(), State::PreparingMatch);
    EXPECT_FALSE(isDialogShown) << "nothing would close it during the match";
    // Both requests were still open, as Fail() returns true for them. Their late failures must
    // neither open a dialog nor take him out of the match.
    EXPECT_TRUE(meta->Fail<Meta::StopMatchmakingRequest>());
    EXPECT_TRUE(meta->Fail<Meta::StartMatchmakingRequest>());
    EXPECT_FALSE(isDialogShown);
    EXPECT_TRUE(RunUntil(State::Playing, 20));
    EXPECT_THAT(test->Errors(), IsEmpty());
}
