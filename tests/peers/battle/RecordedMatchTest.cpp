#include "battle/BattlePlayer.h"
#include "characters/Character.h"
#include "content/battle/GameplayConfig.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "engine/assets/Assets.h"
#include "engine/base/Digest.h"
#include "engine/json/FieldsJson.h"
#include "session/MatchInfo.h"
#include "session/OnlineMatch.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <fstream>

using namespace Game;

namespace {

struct Recorded {
    const char* name;
    int level, event;
};

struct RecordedMatch : testing::TestWithParam<Recorded> {};

} // namespace

// Both ends of the line are the game's own, so a mistake that they share shows only to a reader of another making.
TEST_P(RecordedMatch, CanBeReadByWhoKnowsOnlyTheWire) {
    const Recorded& recorded = GetParam();
    const auto configure = [&] {
        LaunchParams::Init(*Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData());
        Engine::Json event = Engine::Json::Object();
        event.Set("_offlineMatchEventId", recorded.event);
        Engine::FromJson(event, GameplayConfig::Instance());
    };
    OnlineMatch match(Data::LevelId(recorded.level), {"Kim", "Bot", "Bat"}, configure, Loadouts::Shipped);
    {
        const TestWorld calendar;
        for (PlayerData& player : match.document.Players)
            player.IsBot = player.PlayerId != "Kim";
        match.document = MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(match.document);
    }
    match.Serve();
    std::vector<std::vector<std::uint8_t>> packets;
    match.network.log = &packets;
    match.network.loggedPort = match.server->Port();
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    kim.input.speed = 1;
    for (const auto button : {&PlayerActionInput::firstAbilityButton, &PlayerActionInput::switchWeapon,
                              &PlayerActionInput::reloadWeapon, &PlayerActionInput::dashButton}) {
        kim.action.*button = true;
        match.Run(2);
    }
    match.server->On([](BattleManager* battle) { battle->GetCharacter("Kim")->Health()->SetValue(0, {}); });
    match.Run(4);

    Engine::Json recording = Engine::Json::Object();
    recording.Set("level", recorded.level);
    recording.Set("event", match.document.matchEventId.Value());
    recording.Set("zombieMode", match.document.zombieModeId.Value());
    Engine::Json& players = recording.Set("players", Engine::Json::Array());
    for (const PlayerData& player : match.document.Players) {
        Engine::Json& entry = players.Add(Engine::Json::Object());
        entry.Set("team", static_cast<int>(player.Team));
        entry.Set("isBot", player.IsBot);
    }
    Engine::Json& texts = recording.Set("packets", Engine::Json::Array());
    for (const std::vector<std::uint8_t>& packet : packets)
        texts.Add(Engine::ToHex(packet));
    const std::string file = testing::TempDir() + "match-" + recorded.name + ".json";
    std::ofstream(file) << recording.ToText();
    EXPECT_EQ(std::system(("python3 -B tests/peers/battle/read.py content " + file).c_str()), 0);
}

INSTANTIATE_TEST_SUITE_P(Of, RecordedMatch,
                         testing::Values(Recorded{"Points", 5, 0}, Recorded{"Dances", 1, 2},
                                         Recorded{"Zombies", 38, 0}),
                         [](const auto& info) { return std::string(info.param.name); });
