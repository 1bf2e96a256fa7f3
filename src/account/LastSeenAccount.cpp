/*
 * Stores the account and the clan as packed JSON in the preferences and brings them back at the
 * next start, moved forward by the time that has passed. Restore comes first: it fills the
 * account, sets isShown and subscribes Keep to later changes. RestoreClan relies on that flag. The
 * first Keep clears it, and from then on KeepClan writes too.
 */
#include "account/LastSeenAccount.h"

#include "account/Account.h"
#include "core/util/PackedJson.h"
#include "core/util/PrefsUtils.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "meta/Countdowns.h"
#include "meta/messages/AccountSnapshot.h"
#include "social/clan/Clan.h"

#include <algorithm>

namespace Game::LastSeenAccount {

namespace {

constexpr const char* snapshotKey = "last_seen_account";
constexpr const char* clanKey = "last_seen_clan";

// True while the account on show is the stored one. It is kept per world, and the constness is
// that of the handle, not of the flag.
const Engine::WorldLocal<bool> isShown;

// Runs on a new player id or version. The flag goes first, as what is known now no longer comes
// from the store.
void Keep() {
    *isShown = false;
    Engine::Json snapshot = Engine::Json::Object();
    snapshot.Set("time", static_cast<std::int64_t>(Engine::Time::UtcNow()));
    snapshot.Set("account", Engine::ToJson(Account::Instance().GetData()));
    // After nearly each press, so no picture waits for the disk.
    Utils::PrefsUtils::SetString(snapshotKey, Utils::PackJson(snapshot), false);
    Engine::Preferences::SaveSoon();
}

// What the heroes have done since then.
void GoOn(Meta::ClanMission& mission, double seconds, bool isLast) {
    using enum Meta::ClanMission::State;
    // Missions in other states don't change with time.
    if (mission.state != HasHeroes)
        return;
    const auto needed = static_cast<double>(mission.completionTimeout);
    // The part of the remaining time that has passed, at most 1. With 1000 seconds needed, 250
    // passed and progress 20 of 100, the share is 0.25: progress becomes 40 and 750 seconds
    // remain. A mission that needs 0 seconds gets 1, without a division.
    const double share = seconds < needed ? seconds / needed : 1;
    mission.progress += static_cast<std::uint32_t>(share * (mission.requiredProgress - mission.progress));
    mission.completionTimeout = static_cast<std::uint64_t>(needed * (1 - share));
    // Being done wins over the end of the period: a mission that finished in time is Ready even if
    // it is the last moment, and only an unfinished one fails.
    mission.state = share == 1 ? Ready : isLast ? Failed : HasHeroes;
}

} // namespace

void Restore(Account& account) {
    const Engine::Json snapshot = Utils::UnpackJson(Utils::PrefsUtils::GetString(snapshotKey));
    if (!snapshot.IsNull()) {
        Meta::Account last;
        Engine::FromJson(snapshot["account"], last);
        // Stored at 1000 and read at 4600, the account is aged by 3600 seconds.
        Meta::Age(last, Engine::Time::UtcNow() - static_cast<double>(snapshot["time"].AsInt()));
        account.Init(last, false);
        *isShown = !last.playerId.empty();
    }
    // Added after Init, so that nothing Init raises can reach Keep, clear the flag and stamp the
    // old data with a new time.
    Account::OnPlayerIdChanged().Add(&Keep);
    Account::OnVersionChanged().Add(&Keep);
}

void KeepClan(const Meta::Clan* clan) {
    // As long as the stored account is on show, the stored clan stays as it is.
    if (*isShown)
        return;
    Engine::Json snapshot;
    if (clan) {
        snapshot = Engine::Json::Object();
        snapshot.Set("clan", Engine::ToJson(*clan));
        // Ends are stored as points in time, not as seconds left, so they stay right however long
        // the game is closed.
        snapshot.Set("missionsUntil", static_cast<std::int64_t>(Clan::Instance().MissionsExpirationTime()));
        snapshot.Set("shopUntil", static_cast<std::int64_t>(Clan::Instance().ShopExpirationTime()));
    }
    // Without a clan the untouched Json is written, which replaces the clan of before.
    Utils::PrefsUtils::SetString(clanKey, Utils::PackJson(snapshot), false); // saved with the account
}

void RestoreClan() {
    const Engine::Json snapshot = Utils::UnpackJson(Utils::PrefsUtils::GetString(clanKey));
    if (!*isShown || snapshot.IsNull())
        return;
    Meta::Clan last;
    Engine::FromJson(snapshot["clan"], last);
    const auto left = [&snapshot](const char* until) {
        // An end that has passed gives 0 instead of a negative number, and 4e9 still fits into 32
        // bits.
        const double seconds = static_cast<double>(snapshot[until].AsInt()) - Engine::Time::UtcNow();
        return static_cast<std::uint32_t>(std::clamp(seconds, 0.0, 4e9));
    };
    // With a timeout of 3600 and 600 left, the missions go on by 3000 seconds. The min keeps the
    // unsigned difference from wrapping when the clock was set back. The old timeout is needed
    // here, so it is overwritten only after the loop.
    const std::uint32_t missionsLeft = left("missionsUntil");
    for (Meta::ClanMission& mission : last.missions)
        GoOn(mission, last.missionsTimeout - std::min(missionsLeft, last.missionsTimeout), missionsLeft == 0);
    last.missionsTimeout = missionsLeft;
    last.shopTimeout = left("shopUntil");
    Clan::Instance().Init(last, 0, false);
}

bool IsShown() {
    return *isShown;
}

} // namespace Game::LastSeenAccount
