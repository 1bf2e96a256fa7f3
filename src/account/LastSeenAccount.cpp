#include "account/LastSeenAccount.h"

#include "account/Account.h"
#include "core/util/PrefsUtils.h"
#include "engine/base/Digest.h"
#include "engine/base/Gzip.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "meta/Countdowns.h"

namespace Game::LastSeenAccount {

namespace {

constexpr const char* snapshotKey = "last_seen_account";

const Engine::WorldLocal<bool> isShown;

void Keep() {
    *isShown = false;
    Engine::Json snapshot = Engine::Json::Object();
    snapshot.Set("time", static_cast<std::int64_t>(Engine::Time::UtcNow()));
    snapshot.Set("account", Engine::ToJson(Account::Instance().GetData()));
    const std::string text = snapshot.ToText();
    Utils::PrefsUtils::SetString(snapshotKey, Engine::ToBase64(Engine::Compress(text.data(), text.size())));
}

} // namespace

void Restore(Account& account) {
    constexpr std::size_t limit = 4 << 20; // bytes
    const auto packed = Engine::FromBase64(Utils::PrefsUtils::GetString(snapshotKey));
    if (const auto text = Engine::Decompress(packed.data(), packed.size(), limit)) {
        const auto snapshot = Engine::Json::Parse({reinterpret_cast<const char*>(text->data()), text->size()});
        Meta::Account last;
        Engine::FromJson(snapshot["account"], last);
        Meta::Age(last, Engine::Time::UtcNow() - static_cast<double>(snapshot["time"].AsInt()));
        account.Init(last, false);
        *isShown = !last.playerId.empty();
    }
    Account::OnPlayerIdChanged().Add(&Keep);
    Account::OnVersionChanged().Add(&Keep);
}

bool IsShown() {
    return *isShown;
}

} // namespace Game::LastSeenAccount
