/*
 * Compares the JSON text of a match result with the exact words, order and number format expected
 * of it. The first half checks a whole document with few fields set, the second picks single
 * values out of a nested one with a round, a player and a life. A renamed or reordered field in
 * the result types shows up here.
 */
#include "battle/LogEntries.h"
#include "battle/MatchResultHelper.h"

#include <gtest/gtest.h>

using namespace Game;

// One field each, so that a failure shows the one that differs.
static std::string InLines(std::string document) {
    // The break goes between comma and quote, so that pair is not found again. In {"a":1,"b":2}
    // the pair starts at 6 and the break lands at 7.
    for (std::size_t end = 0; (end = document.find(",\"", end)) != std::string::npos; ++end)
        document.insert(end + 1, 1, '\n');
    return document;
}

struct DanceResult : GamePlayEventMatchResult {
    REFLECTED(DanceResult)

    std::string_view Type() const override { return "dance"; }

    int BestRow = 0;
};
// BestRow is written as best_row, after the id from the base. The type beside them is the text
// from Type().
REFLECT(DanceResult, GamePlayEventMatchResult, FIELD(BestRow))

// The meta server reads these texts.
TEST(MatchResultDocumentTest, IsWrittenInTheServersWords) {
    MatchResultsData result;
    result.MatchId = "m1";
    result.MatchType = Meta::MatchType::BattleRoyale;
    result.MatchEventId = 4;
    result.Winners = TeamId::SWAT;
    result.Region = "north";
    // Patches come first here, id 7 with amount 3, then counters, id 2 with value 5. The document
    // writes the counters before the patches.
    result.PlayerPatches = {{"p1", {{7, 3}}, {{2, 5}}}};
    auto kill = std::make_shared<LogEntry::KillLogEntry>();
    kill->type = "kill";
    kill->targetId = "p1";
    kill->targetTeamId = TeamId::GANG;
    result.BattleHistory = {kill};
    // Fields that were left alone are expected too, as 0, false, null, "none" or an empty text or
    // list, not left out.
    EXPECT_EQ(
        InLines(result.ToDocument().ToText()),
        InLines(
            R"({"player_patches":[{"player_id":"p1","patch_counters":[{"id":2,"value":5}],)"
            R"("patches":[{"id":7,"amount":3}]}],)"
            R"("battle_history":[{"type":"kill","time":0,"damageType":0,"killerId":null,"killerTeamId":"none",)"
            R"("killerHeroId":0,"killerHatId":0,"killerWeaponClass":0,"killerMoneyCase":false,"targetId":"p1",)"
            R"("targetTeamId":"gang","targetHeroId":0,"targetHatId":0,"targetWeaponClass":0,"targetMoneyCase":false,)"
            R"("isRevenge":false,"isTargetInSmoke":false,"targetControllableType":0,"killerControllableType":0,)"
            R"("killerControllableSeatsCount":0,"killerControllablePlayers":null,"killerControllableDriver":null}],)"
            R"("match_id":"m1","match_type":"battle_royale","event_id":4,"level_id":0,"secret":"",)"
            R"("region":"north","winners":"swat","gang_score":0,"swat_score":0,"completed_waves":0,)"
            R"("completed_wave_time":0,"last_wave_percent":0,"rounds":[],"match_time":0,"used_cheats":false})"));

    PlayerResultData player;
    player.Team = TeamId::A;
    // The reference holds while Lifes does not grow. The life must be filled before player goes
    // into Rounds, since the braces there copy him.
    PlayerResultData::Life& life = player.Lifes.emplace_back();
    life.Preset.PrimaryWeapon.ModulesIds = {5};
    // Widened to a double this would read 0.10000000149011612; the short form is expected.
    life.DamageIncome = 0.1f;
    // JSON has no keys but strings, so 3 and 1 appear in quotes.
    life.ZombieKills[3][1] = 5;
    auto dance = std::make_shared<DanceResult>();
    dance->Id = 7;
    dance->BestRow = 2;
    player.GamePlayEventMatchResults = {dance};
    result.Rounds = {{TeamId::NONE, {player}}};
    const Engine::Json document = result.ToDocument();
    const Engine::Json& written = document["rounds"][0]["players"][0];
    EXPECT_EQ(document["rounds"][0]["winners"].AsString(), "none");
    EXPECT_EQ(written["team"].AsString(), "a");
    EXPECT_EQ(written["tag"].ToText(), R"("")");
    EXPECT_EQ(written["gameplay_event_match_results"].ToText(), R"([{"id":7,"best_row":2,"type":"dance"}])");
    EXPECT_EQ(written["lifes"][0]["zombie_kills"].ToText(), R"({"3":{"1":5}})");
    EXPECT_EQ(written["lifes"][0]["damage_income"].ToText(), "0.1");
    EXPECT_EQ(written["lifes"][0]["preset"]["primary_weapon"]["module_ids"].ToText(), "[5]");
}
