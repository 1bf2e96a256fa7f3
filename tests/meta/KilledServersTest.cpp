/*
 * Starts the servers as a separate process, kills or stops them while a game is connected, and
 * checks after the next start that players find their accounts again. ServersProgram runs one
 * process group and reads its address; the fixture holds a game world with one connection and
 * counts what was asked and answered. Both use one data folder, so accounts outlive the process.
 * The world moves on only inside RunUntil, so a test has to wait there for its answers.
 */
#include "core/startup/LaunchConfig.h"
#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "engine/base/Random.h"
#include "engine/scene/SceneObject.h"
#include "meta/ServerConnectionMain.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <thread>

namespace {

// The program that ./play starts, which keeps the accounts in this folder.
class ServersProgram {
public:
    explicit ServersProgram(const std::string& folder) {
        const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "servers";
        const std::string data = "XDG_DATA_HOME=" + folder, client = std::to_string(::getpid());
        int ends[2];
        if (::pipe(ends) != 0)
            throw std::runtime_error("no pipe");
        // The child leads a group of its own, so that a signal to the negative id reaches it and
        // whatever it has started in that group, but not the test.
        _process = ::fork();
        if (_process == 0) {
            ::setpgid(0, 0);
            ::dup2(ends[1], STDOUT_FILENO);
            ::execl("/usr/bin/env", "env", data.c_str(), program.c_str(), "--with", client.c_str(), nullptr);
            ::_exit(1);
        }
        ::close(ends[1]);
        // Waits for the first line, which is the address. As the parent has closed its writing
        // end, a child that dies early ends the loop too.
        for (char letter = 0; ::read(ends[0], &letter, 1) == 1 && letter != '\n';)
            address += letter;
        ::close(ends[0]);
    }
    ~ServersProgram() { Kill(); }
    ServersProgram(const ServersProgram&) = delete;

    // SIGKILL also ends a group that Stop has halted. The zero makes a second call do nothing,
    // such as the destructor's after a test's own Kill.
    void Kill() {
        if (_process > 0 && ::kill(-_process, SIGKILL) == 0)
            ::waitpid(_process, nullptr, 0);
        _process = 0;
    }

    // As Ctrl+Z does with a group, or a debugger.
    void Stop() const { ::kill(-_process, SIGSTOP); }

    std::string address;

private:
    pid_t _process;
};

// A player who always has something to ask.
struct KilledServersTest : testing::Test {
    // A second game passes the first one's folder. Otherwise data takes the folder that is set
    // once world has been made, so world must stay declared before data.
    explicit KilledServersTest(const std::string& shared = {})
        : data(shared.empty() ? Engine::Storage::Folder() : shared) {
        Engine::Storage::SetFolder(data + "/quellbrim"); // where the servers look, too
        auto& launch = *Engine::Resources::Load<Game::LaunchConfig>("LaunchConfig")->LaunchParamsData();
        launch.Data().hasOwnServers = true;
        Game::LaunchParams::Init(launch);
        Meta::ServerConnectionMain::OnLogin().Add([this](const auto& login) { account = login.account; });
    }

    // Each turn is a step of 1 ms and a sleep of at least 1 ms, so 20'000 turns take 20 seconds or
    // more. A condition that already holds costs no step; one that is never true, with a limit of
    // 1, gives exactly one.
    template <class Condition>
    bool RunUntil(Condition condition, int milliseconds = 20'000) {
        for (; milliseconds > 0 && !condition(); --milliseconds) {
            world.Step(0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    // Forgets account and clan first, so that what is read afterwards came over the new
    // connection. The ASSERT leaves only this function; a test has to wrap the call in
    // ASSERT_NO_FATAL_FAILURE to stop as well.
    void LogIn(const ServersProgram& servers) {
        account = {};
        clan.reset();
        if (connection)
            Engine::Destroy(&connection->GetSceneObject());
        connection = &Engine::SceneObject::Create("Connection").AddComponent<Meta::ServerConnectionMain>();
        connection->RegisterEventHandler<Meta::ClanChangedEvent>([this](auto& event) { clan = event.clan; });
        connection->Connect(0, servers.address + "//");
        ASSERT_TRUE(RunUntil([&] { return connection->IsAuthed(); }));
    }
    void AskOnceMore() {
        Meta::UpdateCountryCodeRequest next;
        ++asked;
        // Writes the number in base 64 with '0' as zero: request 70 gives 70 / 64 = 1 and 70 % 64
        // = 6, so "16". At most 60 requests in each of 21 rounds make 1260, which two letters
        // hold.
        next.countryCode = {static_cast<char>('0' + asked / digits), static_cast<char>('0' + asked % digits)};
        connection->Send(next, [this, number = asked](auto&) { answered = number; });
        if (asked % 40 == 0) // from his pocket into the clan's
            connection->Send(Meta::DonateToIncreaseClanCapacityRequest());
    }

    static constexpr int digits = 64; // a country has two letters, which count here

    TestWorld world;
    const std::string data;
    Meta::ServerConnectionMain* connection = nullptr;
    Meta::Account account;
    std::optional<Meta::Clan> clan;
    int asked = 0, answered = 0;
};

// Another game with the same data folder.
struct SecondGame : KilledServersTest {
    SecondGame(const KilledServersTest& first, const ServersProgram& servers) : KilledServersTest(first.data) {
        LogIn(servers);
    }
    void TestBody() override {}
};

} // namespace

// At twenty random moments; whoever starts them again finds all that was answered, and nothing by halves.
TEST_F(KilledServersTest, LoseNothingThatWasAnswered) {
    const std::uint64_t seed = static_cast<std::uint64_t>(::getpid());
    SCOPED_TRACE(seed);
    Engine::Random random(seed);
    std::int64_t money = 0;
    // Rounds 0 to 19 are killed at a random moment, round 20 only after waiting for the answers.
    // Each round but the first checks what the one before has left.
    for (int round = 0; round <= 20; ++round) {
        ServersProgram servers(data);
        ASSERT_NO_FATAL_FAILURE(LogIn(servers));
        if (round == 0) {
            Meta::CreateClanRequest founding;
            founding.name = "Seals";
            founding.tag = "SEAL";
            founding.iconId = Data::ClanIconId(1);
            connection->Send(founding, [this](auto& response) { clan = response.clan; });
            ASSERT_TRUE(RunUntil([&] { return clan.has_value(); }));
            bool hasGiven = false;
            connection->Send(Meta::DonateToIncreaseClanCapacityRequest(), [&](auto&) { hasGiven = true; });
            ASSERT_TRUE(RunUntil([&] { return hasGiven; }));
        } else {
            connection->Send(Meta::GetMyClanRequest());
            ASSERT_TRUE(RunUntil([&] { return clan.has_value(); }));
            const std::string& country = account.countryCode; // still empty if nothing came through
            // Reads the number back: "16" gives 1 * 64 + 6 = 70. A request may have been kept
            // although its answer was lost, so anything from answered to asked is right.
            const int found = country.empty() ? 0 : (country.at(0) - '0') * digits + country.at(1) - '0';
            EXPECT_GE(found, answered);
            EXPECT_LE(found, asked);
            const std::int64_t sum = account.softCurrency + static_cast<std::int64_t>(clan->softCurrency);
            EXPECT_EQ(sum, std::exchange(money, sum) ? money : sum);
        }
        for (int left = random.Range(1, 60); left > 0; --left) {
            AskOnceMore();
            RunUntil([] { return false; }, 1);
        }
        if (round == 20) // however slow the machine is, the last ones are answered
            EXPECT_TRUE(RunUntil([&] { return answered == asked; }));
        servers.Kill();
        // An answer that arrives now still raises answered, and with it the least that the next
        // round must find.
        RunUntil([&] { return !connection->IsAuthed(); }); // what was on its way still comes
    }
    EXPECT_GT(clan->softCurrency, 0u);
}

// Barn has closed his game when the servers are killed, and opens it again before Ilka's has found the next ones.
TEST_F(KilledServersTest, LeaveEverybodyHisAccount) {
    ServersProgram killed(data);
    std::string barn;
    {
        const SecondGame game(*this, killed);
        barn = game.account.playerId;
        const Engine::World::Scope scope(world.world);
        ASSERT_NO_FATAL_FAILURE(LogIn(killed));
    }
    // With account emptied, the last check can only be met by a new login, not by the old id.
    const std::string ilka = std::exchange(account, {}).playerId;
    EXPECT_NE(ilka, barn);
    killed.Kill();
    const ServersProgram next(data);
    EXPECT_EQ(SecondGame(*this, next).account.playerId, barn);
    EXPECT_TRUE(RunUntil([&] { return account.playerId == ilka; })) << "her game comes back by itself";
}

// Stopped servers neither end nor answer. The next start must print an address all the same, and
// let the game in with the same account.
TEST_F(KilledServersTest, WhoHangAreReplacedByTheNextStart) {
    const ServersProgram stopped(data);
    ASSERT_NO_FATAL_FAILURE(LogIn(stopped));
    const std::string id = account.playerId;
    stopped.Stop();
    const ServersProgram next(data);
    ASSERT_NO_FATAL_FAILURE(LogIn(next));
    EXPECT_EQ(account.playerId, id);
}
