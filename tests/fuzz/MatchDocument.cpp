#include "battle/BattlePlayer.h"
#include "engine/TestWorld.h"
#include "meta/Wire.h"
#include "session/MatchInfoExtensions.h"

using namespace Game;

// The document of a match, as the meta server and a battle server send it, up to the players whom it describes.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static TestWorld world;
    Meta::MatchInfo record;
    Engine::ByteReader reader({data, size});
    Meta::Wire::Read(reader, record);
    if (reader.HasFailed())
        return 0;
    const MatchInfo match = MatchInfoExtensions::Convert(record);
    match.BattlePlayers();
    Engine::ByteWriter again;
    Meta::Wire::Write(again, MatchInfoExtensions::Convert(match));
    world.ForgetLog();
    return 0;
}
