#include "account/LastSeenAccount.h"

#include "account/Account.h"
#include "core/util/PackedJson.h"
#include "core/util/PrefsUtils.h"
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
    Utils::PrefsUtils::SetString(snapshotKey, Utils::PackJson(snapshot));
}

} // namespace

void Restore(Account& account) {
    const Engine::Json snapshot = Utils::UnpackJson(Utils::PrefsUtils::GetString(snapshotKey));
    if (!snapshot.IsNull()) {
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
