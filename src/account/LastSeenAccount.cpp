#include "account/LastSeenAccount.h"

#include "account/Account.h"
#include "core/util/PrefsUtils.h"
#include "engine/base/Digest.h"
#include "engine/base/Gzip.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"

#include <algorithm>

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

// What was to happen in so many seconds has come closer.
void Age(Meta::Account& account, std::int64_t seconds) {
    const auto age = [seconds](std::uint32_t& left) {
        left = static_cast<std::uint32_t>(std::clamp<std::int64_t>(left - seconds, 0, left));
    };
#define AGE(Type, Property, member, field) age(account.field);
    ACCOUNT_TIMES(AGE)
#undef AGE
    for (Meta::Account::Hat& hat : account.hats)
        age(hat.secondsUntilExpiredHat);
    for (Meta::Account::Offer& offer : account.offers)
        age(offer.timeout);
}

} // namespace

void Restore(Account& account) {
    constexpr std::size_t limit = 4 << 20; // bytes
    const auto packed = Engine::FromBase64(Utils::PrefsUtils::GetString(snapshotKey));
    if (const auto text = Engine::Decompress(packed.data(), packed.size(), limit)) {
        const auto snapshot = Engine::Json::Parse({reinterpret_cast<const char*>(text->data()), text->size()});
        Meta::Account last;
        Engine::FromJson(snapshot["account"], last);
        Age(last, static_cast<std::int64_t>(Engine::Time::UtcNow()) - snapshot["time"].AsInt());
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
