// The reader of data patches, fed with decompressed bodies. Whatever comes, a refused patch leaves the configuration as
// it was, and one that was taken can be written again.
//
// An input that begins with 0 is no body: it changes the shipped configuration, which so is always the newest. Four
// bytes each: where, as a share of 65536 of its length, how many bytes go, and one that comes in their place.

#include "config/patch/DataPatchImpl.h"
#include "engine/base/Log.h"
#include "engine/world/World.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <span>

namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes Configuration() {
    return Game::DataPatchImpl::Write({});
}

void Require(bool holds) {
    if (!holds)
        std::abort();
}

// The shipped configuration.
struct Client {
    Engine::World world;
    Engine::World::Scope scope{world};
    Bytes shipped = Configuration();
};

Bytes Changed(Bytes body, std::span<const std::uint8_t> changes) {
    for (; changes.size() >= 4; changes = changes.subspan(4)) {
        const std::size_t at = body.size() * (changes[0] | changes[1] << 8) / 65536;
        const auto place = body.begin() + static_cast<std::ptrdiff_t>(at);
        const std::size_t gone = std::min<std::size_t>(changes[2], body.size() - at);
        body.insert(body.erase(place, place + static_cast<std::ptrdiff_t>(gone)), changes[3]);
    }
    return body;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    Engine::Log::SetMinimumLevel(Engine::LogLevel::Error);
    static std::unique_ptr<Client> client;
    if (!client)
        client = std::make_unique<Client>();
    const std::span input(data, size);
    const Bytes body = size > 0 && data[0] == 0 ? Changed(client->shipped, input.subspan(1)) : Bytes(data, data + size);
    std::string reason;
    if (Game::DataPatchImpl::Read(body, reason)) {
        Require(!Configuration().empty());
        client.reset();
    } else {
        Require(!reason.empty() && Configuration() == client->shipped);
    }
    return 0;
}
