#include "account/Account.h"
#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "meta/server/Battles.h"
#include "session/ClientManager.h"
#include "ui/ServedMenus.h"

#include <algorithm>

using namespace Game;
using State = ClientManager::ClientState;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// A player in the menu, and battle servers on a network in memory.
struct OnlineRoadTest : ServedMenus {
    OnlineRoadTest() { network.Use(); }
    // The client's connection ends before the network does.
    ~OnlineRoadTest() override {
        if (Vexnet::NetworkEnviroment::IsActive())
            Vexnet::NetworkEnviroment::Shutdown();
    }

    template <class Condition>
    bool PlayUntil(Condition condition, double seconds) {
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime) {
            network.Advance(15);
            battles.Step();
            world.Step();
        }
        return condition();
    }
    bool Reach(std::string_view screen, double seconds = 30) {
        return PlayUntil([&] { return Screen() == screen && !UIManager::Instance()->IsBusy(); }, seconds);
    }
    void Play(double seconds) {
        PlayUntil([] { return false; }, seconds);
    }
    void StartMatch() {
        Click("PlayButton");
        ASSERT_TRUE(Reach("GameScreen"));
        Play(1);
    }

    MemoryNetwork network{7};
    Battles battles{server, &network};
};

} // namespace

TEST_F(OnlineRoadTest, FromTheQueueThroughTheMatchToItsRewards) {
    server.searchSeconds = 4;
    Click("PlayButton");
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    EXPECT_THAT(Texts(), Contains("00:04")) << "the estimate";

    ASSERT_TRUE(Reach("GameInfoScreen"));
    EXPECT_THAT(Texts("Allies"), Contains(Account::Instance().Name()));
    EXPECT_THAT(Texts("Enemies"), Not(Contains(Account::Instance().Name())));
    ASSERT_TRUE(PlayUntil([&] { return ClientManager::Instance()->State() == State::GameStartCountdown; }, 30));
    Settle();
    EXPECT_THAT(Texts("Status"), Contains(HasSubstr("START IN")));

    ASSERT_TRUE(Reach("GameScreen"));
    Play(1);
    Settle();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(PlayUntil([&] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 30));
    Play(2);
    Click("Continue");

    // The rating moves on, then the way goes on, too.
    ASSERT_TRUE(Reach("RatingTablesScreen"));
    ASSERT_TRUE(PlayUntil([] { return Texts("Match").size() > 2; }, 20));
    Play(0.5);
    Click("Match/Continue");

    // The server lets the first wheel win after a first match.
    ASSERT_TRUE(Reach("FakeGameResultScreen"));
    ASSERT_TRUE(Reach("KitOpeningScreen", 20));
    Click("KitOpeningScreen/Skip");
    Click("KitOpeningScreen/Continue");
    ASSERT_TRUE(Reach("FakeGameResultScreen"));
    EXPECT_TRUE(PlayUntil([] { return !Texts("FakeGameResultScreen/Continue").empty(); }, 20));
    if (Popup() == "LanternNightWelcome") // the event that is on introduces itself after a match
        Click("LanternNightWelcome/Close");
    Play(1);
    Click("FakeGameResultScreen/Continue");

    ASSERT_TRUE(Reach("GameResultScreen"));
    EXPECT_THAT(Texts("GameResultScreen/Table/Quests"), Not(IsEmpty())) << "quests that the match brought forward";
    Click("Tabs/Leaders");
    Play(0.5);
    EXPECT_THAT(Texts("Leaders"), Contains("Best Player"));
    Click("First/Equipment");
    Play(0.5);
    Click("Tabs/Table");
    Play(0.5);
    Click("Continue");
    ASSERT_TRUE(Reach("StartScreen"));
    EXPECT_EQ(ClientManager::Instance()->State(), State::Idle);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(OnlineRoadTest, TheFallenSeeWhoDidItAndChooseHowToComeBack) {
    StartMatch();
    const std::string own = Account::Instance().PlayerId();
    std::string killer;
    battles.Newest().On([&](BattleManager* battle) {
        const std::vector<Character*>& all = battle->Characters();
        Character& victim = **std::ranges::find_if(all, [&](const Character* character) {
            return character->battleLogic->playerId == own && character->battleLogic->sync.isActiveAvatar;
        });
        Character& enemy = **std::ranges::find_if(all, [&](const Character* character) {
            return character->BattleEntity()->teamId != victim.BattleEntity()->teamId;
        });
        killer = enemy.battleLogic->Name;
        victim.Health()->SetValue(0, {&enemy, DamageType::Pistol});
    });
    Play(2.5);
    Settle();
    EXPECT_THAT(Texts("Respawn/Killer"), Contains(killer));
    EXPECT_THAT(Texts("Respawn/Killer"), Contains(HasSubstr("Standard Rifle")));
    const Data::HeroId before = BattleManager::Instance()->LocalCharacter()->battleLogic->spawnData.hero.id;
    Press(Engine::Key::RightArrow);
    ASSERT_TRUE(PlayUntil([] { return BattleManager::Instance()->IsLocalPlayerAlive(); }, 20));
    EXPECT_NE(BattleManager::Instance()->LocalCharacter()->battleLogic->spawnData.hero.id, before);
    Play(0.5);
    EXPECT_THAT(Texts("GameScreen"), Not(Contains(HasSubstr("RESPAWN IN"))));
    EXPECT_THAT(world.Errors(), IsEmpty());
}
