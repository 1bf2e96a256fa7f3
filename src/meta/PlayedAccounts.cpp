/*
 * Marks the account in play by sharing a place in a lock file in the storage folder, and looks
 * there for others who hold the same place. The place is a hash of the player's id and
 * registration time.
 */
#include "meta/PlayedAccounts.h"

#include "engine/device/LockedPlaces.h"
#include "engine/device/Storage.h"
#include "engine/world/World.h"
#include "meta/messages/AccountSnapshot.h"

#include <functional>
#include <memory>
#include <string>

namespace Meta {

namespace {

using Engine::LockedPlaces;

constinit const Engine::WorldLocal<std::unique_ptr<LockedPlaces>> own;

std::unique_ptr<LockedPlaces> Open() {
    return std::make_unique<LockedPlaces>(Engine::Storage::Folder() + "/players.lock");
}

// Servers count their players alike, but these hardly began in the same second.
std::int64_t PlaceOf(const Account& account) {
    const std::string name = account.playerId + " " + std::to_string(account.registrationTime);
    // The shift clears the top bits, so a place is never negative and can't be confused with a
    // negative answer of FindOther.
    return static_cast<std::int64_t>(std::hash<std::string>()(name) >> 2);
}

} // namespace

void PlayedAccounts::Play(const Account& account) {
    *own = Open();
    (*own)->Share(PlaceOf(account));
}

bool PlayedAccounts::IsPlayed(const Account& account) {
    // A short-lived handle of its own; the one in own stays as it is.
    return Open()->FindOther(PlaceOf(account)) >= 0;
}

} // namespace Meta
