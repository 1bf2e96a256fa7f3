// The reader of data patches, fed with decompressed bodies. Whatever comes, a refused patch leaves the configuration as
// it was, and one that was taken can be written again.

#include "config/patch/DataPatchImpl.h"
#include "engine/base/Log.h"
#include "engine/world/World.h"

#include <cstdlib>
#include <memory>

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

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    Engine::Log::SetMinimumLevel(Engine::LogLevel::Error);
    static std::unique_ptr<Client> client;
    if (!client)
        client = std::make_unique<Client>();
    std::string reason;
    if (Game::DataPatchImpl::Read(Bytes(data, data + size), reason)) {
        Require(!Configuration().empty());
        client.reset();
    } else {
        Require(!reason.empty() && Configuration() == client->shipped);
    }
    return 0;
}
