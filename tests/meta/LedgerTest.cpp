#include "servers/meta/Ledger.h"
#include "engine/TestWorld.h"

#include <gtest/gtest.h>

namespace {

constexpr std::string_view file = "accounts.jsonl";

std::string Replaced(std::string text, std::string_view old, std::string_view with) {
    for (std::size_t at = 0; (at = text.find(old, at)) != std::string::npos; at += with.size())
        text.replace(at, old.size(), with);
    return text;
}

} // namespace

TEST(LedgerTest, ReadsWhatAFileStillTells) {
    TestWorld world;
    std::string id;
    {
        AccountServer server;
        Ledger ledger(server);
        Meta::Account& account = server.AddPlayer("Ilka").account;
        id = account.playerId;
        for (const int money : {100, 200}) {
            account.softCurrency = money;
            ASSERT_TRUE(ledger.Keep());
        }
    }
    std::vector<std::uint8_t> bytes;
    ASSERT_TRUE(Engine::Storage::Read(file, bytes));
    const std::string text(bytes.begin(), bytes.end());
    const std::string lastLine = text.substr(text.rfind('\n', text.size() - 2) + 1);
    const struct {
        const char* what;
        std::string text;
        std::int64_t money; // 0: Ilka is unknown
        bool isDamaged;
    } cases[] = {
        {"as it was written", text, 200, false},
        {"of a server that was killed while it wrote", text.substr(0, text.size() - 50), 100, false},
        {"of another version", Replaced(text, "\"shards\"", "\"pieces\""), 200, false},
        {"with a damaged line", Replaced(text, lastLine, "{{{\n"), 100, true},
        {"of something else", std::string(1000, '\0') + "\n", 0, true},
    };
    for (const auto& [what, content, money, isDamaged] : cases) {
        SCOPED_TRACE(what);
        Engine::Storage::Write(file, content.data(), content.size());
        AccountServer server;
        Ledger ledger(server);
        const ServedPlayer* ilka = server.Find(id);
        ASSERT_EQ(ilka != nullptr, money != 0);
        if (ilka) {
            EXPECT_EQ(ilka->account.softCurrency, money);
            EXPECT_EQ(ilka->account.heroes.size(), server.AddPlayer("Barn").account.heroes.size());
        }
        EXPECT_TRUE(ledger.Keep());
        EXPECT_EQ(Engine::Storage::Remove("accounts.damaged.jsonl"), isDamaged);
        EXPECT_EQ(world.Warnings().empty(), !isDamaged);
        world.ForgetLog();
    }
}

TEST(LedgerTest, KeepsNothingOfWhomTheServerHasDeleted) {
    TestWorld world;
    AccountServer server;
    Ledger ledger(server);
    server.AddPlayer("Barn");
    server.AddPlayer("Ilka").deletesAt = server.Now() + 60;
    const auto isIn = [&](std::string_view name) {
        EXPECT_TRUE(ledger.Keep() && ledger.Keep());
        std::vector<std::uint8_t> bytes;
        EXPECT_TRUE(Engine::Storage::Read(file, bytes));
        return std::string(bytes.begin(), bytes.end()).find(name) != std::string::npos;
    };
    EXPECT_TRUE(isIn("Ilka"));
    server.Advance(120);
    EXPECT_FALSE(isIn("Ilka"));
    EXPECT_TRUE(isIn("Barn"));
}

TEST(LedgerTest, KeepsNothingOverAFileThatItCannotRead) {
    TestWorld world;
    std::filesystem::create_directories(Engine::Storage::Folder() + "/accounts.jsonl.new"); // so nothing can be written
    AccountServer server;
    Ledger ledger(server);
    EXPECT_FALSE(ledger.Keep());
    EXPECT_FALSE(world.Errors().empty()) << "the player is told";
}
