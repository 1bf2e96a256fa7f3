// The whole test server and its clients: fuzz targets are not linked with the tests.
#include "meta/TestMetaConnection.cpp"
#include "servers/battle/BattleServer.cpp"
#include "session/OnlineMatch.cpp"

namespace {

std::unique_ptr<OnlineMatch> NewMatch() {
    auto match = std::make_unique<OnlineMatch>(Data::LevelId(1));
    match->Join("Kim");
    match->Start();
    return match;
}

} // namespace

// The game's own messages and states of a match on a shipped level. The first byte says which end gets the packet that
// follows.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0)
        return 0;
    // Never destroyed: at the exit, what a match uses may be gone before it.
    static auto& match = *new std::unique_ptr<OnlineMatch>;
    const bool isOver = !match || !match->clients[0]->IsPlaying();
    if (isOver) {
        match.reset();
        match = NewMatch();
    }
    const int port = data[0] % 2 == 0 ? match->server->Port() : match->clients[0]->Port();
    match->network.Inject(port, {data + 1, data + size});
    match->Run(0.05); // what it does may come a little later
    match->complaints.clear();
    return 0;
}
