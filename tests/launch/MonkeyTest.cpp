// A monkey plays with the shipped game while the meta server gets in its way. Whatever is alive then must outlive the
// data that it was made from: records after a patch, the account after a snapshot, pages after their event, screens
// after their match.
//
// A seed always does the same, and each step is told before it is done. To look for more than the usual seeds do:
//     SEED=7 SEEDS=3 STEPS=300 build/asan/game_tests --gtest_filter=*MonkeyTest*

#include "account/Account.h"
#include "battle/BattleManager.h"
#include "battle_net/MemoryNetwork.h"
#include "battle_net/NetworkEnviroment.h"
#include "config/ConfigurationValues.h"
#include "config/MovedConfiguration.h"
#include "config/model/AbstractDataCollection.h"
#include "config/patch/DataPatchImpl.h"
#include "config/patch/DataUpdateManager.h"
#include "content/battle/LevelData.h"
#include "engine/base/Random.h"
#include "engine/reflect/Copy.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/world/Application.h"
#include "guide/NavigationNode.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"
#include "progression/EventData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/battle/Battles.h"
#include "servers/meta/Inhabitants.h"
#include "session/ClientManager.h"
#include "session/MatchInfoExtensions.h"
#include "session/Tutorial.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"

#include <algorithm>
#include <cstdlib>
#include <iostream>
#include <map>

using namespace Game;
using Engine::Kind;

namespace {

// Text that isn't a number becomes 0, so STEPS=many plays no step at all.
int Setting(const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
}

template <class List>
auto& Pick(Engine::Random& random, List& list) {
    // Range leaves out its upper end, so the count itself is never drawn. The list must not be
    // empty, as there would be no element to return.
    return list[static_cast<std::size_t>(random.Range(0, static_cast<int>(std::size(list))))];
}

// Finds lists at any depth, also those inside the elements of other lists. What it returns points
// into the record: after an outer list has been resized, the values found within it may no longer
// be used.
std::vector<ConfigurationValue> ListsOf(const Engine::Type& type, void* record) {
    std::vector<ConfigurationValue> values;
    FindValues(type, record, {}, values);
    std::erase_if(values, [](const ConfigurationValue& value) { return value.type->kind != Kind::List; });
    return values;
}

// The server's own configuration, in a world of its own. It is edited there by somebody in a hurry.
class EditedConfiguration {
public:
    using Patch = std::vector<std::uint8_t>;

    EditedConfiguration() {
        Engine::World::Scope scope(_world.world);
        // The unedited state as a patch. Edit applies it after each round to undo its own changes.
        _shipped = DataUpdateManager::dataPatch().Create();
        _assets = DataPatchImpl::Assets();
    }

    // Some lists lose an element, end early, are empty, or have an element twice. Says which.
    Patch Edit(Engine::Random& random, int changes, std::string& told) {
        Engine::World::Scope scope(_world.world);
        // Change returns an empty text when the asset it was given has nothing to alter. Such a
        // try isn't counted, so the loop goes on until the wanted number of changes has really
        // been made.
        while (changes > 0) {
            const std::string change = Change(random, *Pick(random, _assets));
            told += change;
            changes -= !change.empty();
        }
        // Taken before the shipped state is restored, as it would hold no change afterwards.
        // Because of the restoring, patches don't add up: each one differs from the shipped
        // configuration only by its own changes.
        Patch patch = DataUpdateManager::dataPatch().Create();
        DataUpdateManager::dataPatch().ApplyPatch(_shipped);
        return patch;
    }

private:
    // Makes one change and describes it. A collection loses a whole record but keeps at least one;
    // in any other asset one list gets a new length.
    static std::string Change(Engine::Random& random, Engine::ConfigAsset& asset) {
        if (auto* collection = dynamic_cast<Data::AbstractDataCollection*>(&asset)) {
            auto& records = collection->elements;
            if (records.size() < 2)
                return {};
            const auto removed = records.begin() + random.Range(0, static_cast<int>(records.size()));
            // Read before the record is erased, because the iterator isn't valid after that.
            const std::string name = (*removed)->name;
            records.erase(removed);
            return Engine::Format(" no {0} {1};", collection->GetType().SimpleName(), name);
        }
        // A second copy to read from, since resizing may move or destroy the elements of the
        // first. The two lists of places are matched by index, so they have to be equally long.
        Engine::ConfigAsset& before = *Engine::ConfigAsset::Create(asset.GetType());
        Engine::CopyFields(asset.GetType(), &asset, &before);
        const std::vector<ConfigurationValue> places = ListsOf(asset.GetType(), &asset),
                                              old = ListsOf(asset.GetType(), &before);
        if (places.empty() || places.size() != old.size())
            return {};
        const auto chosen = static_cast<std::size_t>(random.Range(0, static_cast<int>(places.size())));
        const ConfigurationValue& place = places[chosen];
        const std::size_t count = place.Count(), size = place.type->element->size;
        if (count == 0)
            return {};
        // A list of 5 gets 0, 2, 4 or 6 elements. With 6, the last index is cut from 5 to 4 and
        // the fifth element appears twice.
        const std::size_t lengths[] = {0, count / 2, count - 1, count + 1};
        const std::size_t length = Pick(random, lengths);
        place.type->holder->resize(place.value, length);
        for (std::size_t i = 0; i < length; ++i)
            Engine::CopyValue(*place.type->element, old[chosen].Items() + std::min(i, count - 1) * size,
                              place.Items() + i * size);
        return Engine::Format(" {0} {1} has {2} of {3} {4};", asset.GetType().SimpleName(), asset.name, length, count,
                              place.type->element->SimpleName());
    }

    // Kept before _world is built, because a new TestWorld makes itself the current one. _back
    // then returns to the client's world; with the members in another order, the rest of the test
    // would run in the server's.
    Engine::World& _client = Engine::World::Current();
    TestWorld _world;
    Engine::World::Scope _back{_client}; // is the current world again
    Patch _shipped;
    std::vector<Engine::ConfigAsset*> _assets;
};

// In Unix seconds.
double DuringSomeEvent(Engine::Random& random) {
    // Takes the start of each time-limited event and adds 1 to 71 hours. The schedule must hold at
    // least one such event, or there is nothing to pick from.
    std::vector<double> times;
    for (const Schedule::Entry& entry : ScheduleConfig::Instance().schedule)
        if (entry.IsTimeLimited() && dynamic_cast<const EventData*>(entry.schedulable))
            times.push_back(entry.StartTimestamp() + random.Range(1, 72) * 3600.0);
    return Pick(random, times);
}

struct Monkey : ServedMenus {
    explicit Monkey(int seed)
        : ServedMenus([seed](AccountServer& server) {
              // This function is handed to the base class before the members exist, so it can't
              // use _random and makes a generator of its own from the same seed. The game's own
              // generator is seeded as well; otherwise the same seed would not play the same game
              // twice.
              Engine::Random random(static_cast<std::uint64_t>(seed));
              Engine::World::Current().clock.utcAtStart = DuringSomeEvent(random);
              Engine::Random::Rules().Seed(static_cast<std::uint64_t>(seed));
              server.onNewAccount = [](Meta::Account& account) {
                  account.softCurrency = account.hardCurrency = account.eventCurrency = 1'000'000;
                  account.experience = 100'000;
                  account.rating = 3'000;
              };
              AddInhabitants(server);
          }),
          _random(static_cast<std::uint64_t>(seed)) {
        _network.Use();
        LetPopupsCome();
    }
    // The client's connection ends before the network does.
    ~Monkey() override {
        if (Vexnet::NetworkEnviroment::IsActive())
            Vexnet::NetworkEnviroment::Shutdown();
    }

    void Play() {
        static constexpr struct {
            int weight;
            void (Monkey::*act)();
        } acts[] = {{60, &Monkey::Touch},        {4, &Monkey::Drag},        {3, &Monkey::Type},
                    {4, &Monkey::PressKey},      {6, &Monkey::GoSomewhere}, {8, &Monkey::Wait},
                    {5, &Monkey::EnterMatch},    {5, &Monkey::LeaveMatch},  {8, &Monkey::Patch},
                    {3, &Monkey::ChangeAccount}, {3, &Monkey::PassTime},    {8, &Monkey::GetInTheWay},
                    {4, &Monkey::Release},       {4, &Monkey::Cheat},       {2, &Monkey::LoseConnection},
                    {2, &Monkey::PutWindowAway}, {2, &Monkey::CallToMatch}};
        // Added up here, so a weight can be changed or an act added without touching anything
        // else. At present it is 131, which makes almost every second act a touch.
        int all = 0;
        for (const auto& act : acts)
            all += act.weight;
        // Each act takes its weight off until the number falls below zero. A 62, for example,
        // becomes 2 after Touch and -2 after Drag, so the monkey drags.
        int chosen = _random.Range(0, all);
        for (const auto& act : acts)
            if ((chosen -= act.weight) < 0) {
                (this->*act.act)();
                break;
            }
        // What a popup shows or asks is most easily forgotten.
        if (!Popup().empty() && _random.Range(0, 6) == 0)
            Patch();
        // Mostly at once, so that what was asked is still on its way.
        Step(_random.Range(0, 4) > 0 ? _random.Range(1, 4) : _random.Range(10, 60));
    }

    // Whatever has happened, every screen and every popup can be left.
    void GoHome() {
        // Has to come first: with requests still stalled or dropped, a screen could wait for an
        // answer forever.
        server.StopInterfering();
        const UIManager& manager = *UIManager::Instance();
        ClientManager& session = *ClientManager::Instance();
        // Tries Escape and another way out in turn, up to 60 times with 60 frames each. In odd
        // rounds an open popup is touched somewhere, and without one the home button is used. Home
        // means one of two screens with no match, no popup and no change of screen under way. A
        // game that was asked to quit has been left too.
        for (int i = 0; i < 60 && !Engine::Application::IsAskedToQuit(); ++i) {
            if (!session.IsIdle())
                session.LeaveMatch();
            Step(60);
            if (session.IsIdle() && !manager.IsBusy() && Popup().empty() &&
                (Screen() == "StartScreen" || Screen() == "ZombieModeScreen"))
                return;
            if (i % 2 > 0 && !Popup().empty())
                Touch(); // it wants an answer
            else if (i % 2 > 0)
                manager.CurrentScreen()->OnHomeButtonClicked();
            else
                Press(Engine::Key::Escape);
        }
        EXPECT_TRUE(Engine::Application::IsAskedToQuit()) << "stays at " << Screen() << "/" << Popup() << Dialog();
    }

private:
    // The base is a gtest fixture, whose TestBody is abstract. The empty one lets MonkeyTest
    // create a Monkey as a plain object with its seed. As gtest doesn't run this object, it
    // doesn't call its SetUp or TearDown either.
    void TestBody() override {}

    template <class... Values>
    void Say(const char* text, const Values&... values) {
        // endl flushes each line, so the last step can still be read when the game crashes in it.
        std::cout << Screen() << "/" << Popup() << ": " << Engine::Format(text, values...) << std::endl;
    }

    // One frame for everybody: the network first, then the battle servers, then the client.
    // Stepping the world alone would leave the other two standing still.
    void Step(int frames = 1) {
        for (; frames > 0; --frames) {
            _network.Advance(15);
            _battles.Step();
            world.Step();
        }
    }

    // --- What the monkey does

    Engine::Vector2 SomePoint() { return {_random.Range(0.0f, 1280.0f), _random.Range(0.0f, 720.0f)}; }

    // Of some things that can be touched the one that it knows least.
    void Touch() {
        // Tries 60 elements drawn at random, skipping those that are inactive or whose middle lies
        // off the screen of 1280 by 720. No frame passes during the search, so the pointers in the
        // list stay valid.
        const auto elements = UIManager::Instance()->GetSceneObject().GetComponentsInChildren<Engine::Graphic>();
        std::string best;
        Engine::Vector2 point;
        for (int i = 0; i < 60; ++i) {
            const Engine::Transform& place = Pick(_random, elements)->GetTransform();
            const Engine::Vector2 center = place.GetComponent<Engine::RectTransform>()->GetRect().Center();
            const Engine::Vector3 middle = place.TransformPoint({center.x, center.y, 0});
            if (!place.IsActiveInHierarchy() || middle.x < 0 || middle.x > 1280 || middle.y < 0 || middle.y > 720)
                continue;
            // Something else may lie on top of the chosen element. What counts is the handler that
            // a click at this point would reach, which may also be a parent of what was hit.
            const auto hits = Engine::EventSystem::RaycastAll({middle.x, middle.y});
            const Engine::SceneObject* target =
                hits.empty()
                    ? nullptr
                    : Engine::EventSystem::FindHandler<Engine::IPointerClickHandler>(&hits.front()->GetSceneObject());
            if (!target)
                continue;
            const Engine::Transform* parent = target->GetTransform().GetParent();
            const std::string name =
                Screen() + " " + (parent ? parent->GetSceneObject().name : "") + "/" + target->name;
            // Reading the count adds an unknown name with 0. A target replaces the best one only
            // if it has been touched less often, so of equals the first found stays.
            if (!best.empty() && _touched[name] >= _touched[best])
                continue;
            best = name;
            point = {middle.x, middle.y};
        }
        if (best.empty())
            return;
        ++_touched[best];
        Say("touches {0}", best);
        Engine::Input::TellMouse(point);
        // Pressing and releasing get a frame each, so that the game sees both.
        for (const bool isDown : {true, false}) {
            Engine::Input::TellMouseButton(0, isDown);
            Step();
        }
    }

    void Drag() {
        Say("drags");
        Engine::Input::TellMouse(SomePoint());
        Engine::Input::TellMouseButton(0, true);
        // The frame comes before each move, so the press is seen where it began. The fourth point
        // gets no frame of its own: the button is released right there.
        for (int i = 0; i < 4; ++i) {
            Step();
            Engine::Input::TellMouse(SomePoint());
        }
        Engine::Input::TellMouseButton(0, false);
    }

    void Type() {
        // Among them are bytes beyond ASCII, a markup tag, and a number too large for 32 bits.
        static constexpr const char* texts[] = {"harbour", "Owls", "x", "123456", "\xc3\xa4 <b>", "9999999999"};
        const char* text = Pick(_random, texts);
        Say("types {0}", text);
        Engine::Input::TellText(text);
    }

    void PressKey() {
        static constexpr Engine::Key keys[] = {Engine::Key::Escape, Engine::Key::Return, Engine::Key::Tab,
                                               Engine::Key::W,      Engine::Key::Q,      Engine::Key::E,
                                               Engine::Key::F};
        const Engine::Key key = Pick(_random, keys);
        Say("presses {0}", Engine::EnumName(key));
        for (const bool isDown : {true, false}) {
            Engine::Input::TellKey(key, isDown);
            Step();
        }
    }

    // As a link or a banner leads there.
    void GoSomewhere() {
        UIManager& manager = *UIManager::Instance();
        // Drawn before the checks, so a number is used up even if the monkey then stays where it
        // is.
        const NavigationNode* node = Pick(_random, NavigationNodesCollection::Instance().GetItems<NavigationNode>());
        if (!ClientManager::Instance()->IsIdle() || !manager.IsBuilt(Data::UINavigationNodeId(node->id)) ||
            !node->hasHomeButtonTransition)
            return;
        Say("goes to {0}", node->name);
        manager.ActivateUINode(Data::UINavigationNodeId(node->id));
    }

    void Wait() {
        const float seconds = _random.Range(0.5f, 5.0f);
        Say("waits {0:0.0} s", seconds);
        Step(static_cast<int>(seconds / Engine::World::FixedDeltaTime));
    }

    // Against bots, by the server's search, or to learn. Whoever leaves at once finds the next way while the last one
    // is still being left.
    void EnterMatch() {
        if (!ClientManager::Instance()->IsIdle() || UIManager::Instance()->IsBusy())
            return;
        // Of seven equal chances one is the tutorial, one is watching, two are a match against
        // bots and three are a search.
        const int way = _random.Range(0, 7);
        if (way == 0) {
            Say("enters the tutorial");
            Tutorial::Enter(*ClientManager::Instance());
        } else if (way == 1) {
            Watch();
        } else if (way < 4) {
            const auto& levels = LevelsDataCollection::Instance().GetItems<LevelData>();
            const LevelData* level = Pick(_random, levels);
            Say("enters {0}", level->name);
            UIManager::Instance()->EnterOfflineMatch(Data::LevelId(level->id), TeamId::GANG);
        } else {
            using enum Meta::MatchType;
            static constexpr Meta::MatchType types[] = {Rating, Rating, BattleRoyale, Zombie};
            const Meta::MatchType type = Pick(_random, types);
            // Set anew each time, because an earlier search may have emptied it. Every second
            // search empties it again.
            server.openBattle = _openBattle;
            if (_random.Range(0, 2) > 0)
                server.openBattle = {}; // so this device decides the match
            Say("looks for a match: {0}", Engine::EnumName(type));
            UIManager::Instance()->PlayButtonClick(type, {});
        }
        // Up to 999 frames, so the next act may come during the search, while loading or in the
        // middle of the match.
        Step(_random.Range(1, 1000));
    }

    // A match of somebody else.
    void Watch() {
        Say("watches a match");
        server.openBattle = _openBattle;
        ServedPlayer& host = server.AddPlayer("Wren");
        host.search = {.type = Meta::MatchType::Custom, .secret = "owls"};
        const ServedMatch* match = nullptr;
        // Waits for the server to give the host a match, but no longer than 400 frames; without
        // one nothing is watched. The client is asked again whether it is idle, since a lot may
        // have happened in that time.
        for (int i = 0; i < 400 && !match; ++i) {
            Step();
            match = server.MatchOf(host);
        }
        if (match && ClientManager::Instance()->IsIdle())
            ClientManager::Instance()->EnterOnlineMatchAsSpectator(
                MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(MatchInfoExtensions::Convert(match->info)),
                match->session);
    }

    void LeaveMatch() {
        ClientManager& session = *ClientManager::Instance();
        if (session.IsIdle())
            return;
        // Online alone isn't enough: Newest needs a battle that is running on the server.
        const bool isOnline = session.Mode() == ClientManager::ClientMode::Online && _battles.Running() > 0;
        BattleManager* battle = BattleManager::Instance();
        switch (_random.Range(0, 4)) {
        case 0:
            if (isOnline || battle) {
                Say("the match ends");
                // An online match is ended in the battle server's world, where its manager may be
                // gone already. Offline the client's own manager decides, so it is told directly.
                if (isOnline)
                    _battles.Newest().On([](BattleManager* served) {
                        if (served)
                            served->FinishBattle(TeamId::GANG);
                    });
                else
                    battle->FinishBattle(TeamId::GANG);
            }
            break;
        case 1:
            if (isOnline) {
                Say("the battle server drops everybody");
                _battles.Newest().DropPlayers();
            }
            break;
        // Two of the four numbers end here, so half the time the player simply leaves.
        default:
            Say("leaves the match");
            session.LeaveMatch();
        }
    }

    void PutWindowAway() {
        const int minutes = Pick(_random, awayFor);
        Say("puts the window away for {0} min", minutes);
        world.world.Pause(true);
        Step();
        // Both clocks jump by the same amount while the game is paused and no frame is played. If
        // only one moved, client and server would disagree about the time. The 600 minutes make
        // 36,000 seconds.
        world.world.clock.utcAtStart += minutes * 60;
        server.Advance(minutes * 60);
        world.world.Pause(false);
    }

    // --- What the server does

    void Patch() {
        std::string told;
        // Three times out of four the content stays as it is. Otherwise 1 to 11 changes are made,
        // and their description ends up in the log.
        if (_random.Range(0, 4) > 0) {
            Say("the server sends the configuration again");
            MoveConfiguration();
        } else {
            const auto patch = _configuration.Edit(_random, _random.Range(1, 12), told);
            Say("the server changes the configuration:{0}", told);
            DataUpdateManager::dataPatch().HandleNewVersion("changed", patch);
        }
        Account::Instance().Update();
    }

    // For a moment the player seems to lack something.
    void ChangeAccount() {
        Meta::AccountChangedEvent event;
        event.account = Served();
        std::vector<ConfigurationValue> places = ListsOf(Meta::Account::StaticType, event.account.operator->());
        // Lists inside the elements of another are left out, because emptying the outer one would
        // leave their pointers without a target. That matters here, as several lists are emptied
        // after one search.
        std::erase_if(places, [&](const ConfigurationValue& place) { // also those within another
            return place.value == &event.account->presets || place.path.find('[') != std::string::npos;
        });
        for (int i = _random.Range(1, 5); i > 0; --i) {
            const ConfigurationValue& place = Pick(_random, places);
            place.type->holder->resize(place.value, 0);
        }
        Say("the server changes the account");
        // Raises the server's own version as well, so that both agree on which state is the
        // newest.
        event.account->version = ++Served().version;
        server.Push(*player, event);
    }

    void PassTime() {
        static constexpr int hours[] = {1, 5, 24, 24 * 3, 24 * 8, 24 * 40};
        // At most 40 days, which are 960 hours or 3,456,000 seconds.
        const int passed = Pick(_random, hours);
        Say("{0} hours pass", passed);
        Advance(passed * 3600.0);
    }

    // Of requests of many kinds, so that it meets some that will come.
    void GetInTheWay() {
        // 0 to 2 stall, 3 and 4 refuse with the result drawn here, 5 drops. The names below follow
        // the same numbers and have to be changed together with the conditions.
        const int way = _random.Range(0, 6), result = _random.Range(1, 8);
        static constexpr const char* names[] = {"stalls", "stalls", "stalls", "refuses", "refuses", "drops"};
        Say("the server {0} what comes next ({1})", names[way], result);
        // About a quarter of the kinds that the server handles are affected. The number is drawn
        // before Handles is asked, so each kind uses up one, whether it is handled or not.
        for (int type = 3; type < 176; ++type)
            if (_random.Range(0, 4) == 0 && server.Handles(static_cast<Meta::RequestType>(type)))
                server.Interfere(static_cast<Meta::RequestType>(type),
                                 {.result = way == 3 || way == 4 ? std::optional(result) : std::nullopt,
                                  .isStalled = way < 3,
                                  .isDropped = way == 5});
    }

    void Release() {
        Say("the server answers");
        server.Release();
    }

    void LoseConnection() {
        // Repeated entries are weights: 1001 comes three times out of five.
        static constexpr int codes[] = {1001, 1001, 1001, 4000, 4001};
        const int code = Pick(_random, codes);
        Say("the connection ends with {0}", code);
        server.Disconnect(*player, code);
    }

    // The leader of his squad has begun to search.
    void CallToMatch() {
        Say("the squad looks for a match");
        server.Push(*player, Meta::MatchmakingStartedEvent());
    }

    void Cheat() {
        using Meta::CheatType;
        static constexpr CheatType kinds[] = {
            CheatType::UpgradeAll,           CheatType::GiveAllQuests,   CheatType::GiveAchievableQuests,
            CheatType::ResetOfferCooldowns,  CheatType::ClearOffers,     CheatType::ResetAccount,
            CheatType::ResetCompetitions,    CheatType::GiveMoney,       CheatType::TestJoinSuitableClan,
            CheatType::CompleteRewardSquare, CheatType::ActivateClubPass};
        Meta::UseCheatRequest request;
        request.type = Pick(_random, kinds);
        // Every kind gets the same parameter, whether it needs one or not.
        request.parameters = {"1000000"};
        Say("the server's {0}", Engine::EnumName(request.type));
        Meta::ServerConnection::Ask(request);
    }

    static constexpr int awayFor[] = {0, 1, 10, 600}; // minutes

    Engine::Random _random;
    MemoryNetwork _network{7};
    // Takes its choice from _network, so it must be declared after it; it is then also destroyed
    // before it.
    Battles _battles{server, _network.Choice()};
    // The server's way to open a battle, kept because EnterMatch sometimes empties it. EnterMatch
    // and Watch put it back from here.
    std::function<Meta::MatchSession(const Meta::MatchInfo&)> _openBattle = server.openBattle;
    EditedConfiguration _configuration;
    // How often each target was touched, by screen, parent and name. As no pointers are kept, the
    // counts remain when a screen is built again.
    std::map<std::string, int> _touched;
};

// Only carries the seed. The Monkey is built in the test's body, where GetParam is available.
struct MonkeyTest : testing::TestWithParam<int> {};

} // namespace

TEST_P(MonkeyTest, NothingOutlivesItsData) {
    Monkey monkey(GetParam());
    for (int step = Setting("STEPS", 80); step > 0; --step)
        monkey.Play();
    monkey.GoHome();
}

// The upper end is left out: by default the seeds are 1, 2 and 3, and SEED=7 with SEEDS=3 gives 7,
// 8 and 9.
INSTANTIATE_TEST_SUITE_P(Seed, MonkeyTest,
                         testing::Range(Setting("SEED", 1), Setting("SEED", 1) + Setting("SEEDS", 3)));
