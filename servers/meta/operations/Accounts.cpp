/*
 * Creates players and prepares the account that a client is told of. Told adjusts a copy and
 * leaves the stored account alone; Renewed first brings the stored one up to date and then hands
 * out such a copy.
 */
#include "servers/meta/operations/Accounts.h"

#include "meta/messages/AccountSnapshot.h"
#include "progression/RateMeConfig.h"
#include "servers/meta/data/Names.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Days.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/Rewards.h"

#include <string>

using namespace Meta;

namespace {

// Friends who begin together tell each other apart.
void Welcome(Account& newcomer, unsigned number) {
    newcomer.name = Names::ForNewcomer(number);
    // The number walks through the avatars in turn: newcomer 7 with 5 avatars gets the one at
    // index 2. With none to choose from, avatarId stays as it is.
    if (const auto& free = newcomer.avatars; !free.empty())
        newcomer.avatarId = Data::AvatarId(free[number % free.size()].id);
}

} // namespace

ServedPlayer& Accounts::Add(ServedTown& server, std::string_view name) {
    const int number = server.NewNumber();
    ServedPlayer& player = server.PlayersForNow().emplace_back(server);
    player.account = Goods::NewAccount();
    player.account.playerId = "player-" + std::to_string(number);
    player.account.registrationTime = static_cast<std::uint32_t>(server.Now());
    player.account.name = name;
    if (name.empty())
        Welcome(player.account, static_cast<unsigned>(number));
    player.publicId = std::to_string(100'000 + number);
    player.progress.runs = server.running;
    // Called last, when name, ids and runs are set, so the listener gets the finished account.
    server.onNewAccount(player.account);
    return player;
}

Account Accounts::Told(const ServedPlayer& player) {
    Account told = Goods::WithinLevels(player.account);
    told.zombieMode.passes = Zombies::CountPasses(player.account);
    return told;
}

AccountCopy Accounts::Renewed(ServedPlayer& player) {
    Goods::ChooseCellRewards(player);
    Progress::TellDailyHeroes(player.account);
    player.account.rateMe.isTimerInactive =
        Calendar::HasCome(player.progress.unasked, player.server.Now(), Game::RateMeConfig::Instance().ShowDelay());
    // Raised before Told makes its copy, so the client receives the new version number together
    // with the changes above.
    ++player.account.version;
    return Told(player);
}
