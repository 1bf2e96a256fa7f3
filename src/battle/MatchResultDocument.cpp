#include "battle/LogEntries.h"
#include "battle/MatchResultHelper.h"
#include "core/text/StringUtils.h"
#include "engine/json/FieldsJson.h"

namespace Game {

using Engine::Json;
using Utils::StringUtils;

// In the order of the document.
REFLECT(PlayerPatches::Patch, Engine::NoBase, FIELD(Id), FIELD(Amount))
REFLECT(PlayerPatches::PatchCounter, Engine::NoBase, FIELD(Id), FIELD(Value))
REFLECT(PlayerPatches, Engine::NoBase, FIELD(PlayerId), FIELD(PatchesCounters), FIELD(Patches))
REFLECT(GamePlayEventMatchResult, Engine::Reflected, FIELD(Id))
REFLECT(PlayerResultData::Life, Engine::NoBase, FIELD(Preset), FIELD(TotalKills), FIELD(PrimaryWeaponKills),
        FIELD(SecondaryWeaponKills), FIELD(MeleeKills), FIELD(ExplosiveKills), FIELD(PhysicsKills), FIELD(VehicleKills),
        FIELD(MachineGunKills), FIELD(SniperKills), FIELD(Assists), FIELD(IsDead), FIELD(DamageIncome),
        FIELD(ManDamageOutcome), FIELD(VehicleDamageOutcome), FIELD(MoneyCaseScore),
        FIELD(KillsDuringControlPointDefense), FIELD(ControlPointCaptureTime), FIELD(ControlPointCapturesCount),
        FIELD(DistanceTravelledWalking), FIELD(DistanceTravelledDriving), FIELD(LootCount), FIELD(Injures),
        FIELD(Cures))
REFLECT(PlayerResultData, Engine::NoBase, FIELD(PlayerIsFair), FIELD(PlayerId), FIELD(GroupIndex), FIELD(IsBot),
        FIELD(Team), FIELD(Tag), FIELD(TagColor), FIELD(Name), FIELD(CountryCode), FIELD(AvatarId),
        FIELD(AvatarFrameLevel), FIELD(AvatarFrameGrade), FIELD(Rating), FIELD(Experience), FIELD(Lifes), FIELD(Score),
        FIELD(InGameDuration), FIELD(InGameAliveDuration), FIELD(ActivePreset))
REFLECT(RoundResultsData, Engine::NoBase, FIELD(Winners), FIELD(Players))
REFLECT(MatchResultsData, Engine::NoBase, FIELD(MatchId), FIELD(MatchType), FIELD(MatchEventId), FIELD(LevelId),
        FIELD(Secret), FIELD(Region), FIELD(Winners), FIELD(GangScore), FIELD(SwatScore), FIELD(CompletedWaves),
        FIELD(CompletedWaveTime), FIELD(LastWavePercent), FIELD(Rounds), FIELD(MatchTime), FIELD(UsedCheats))

namespace {

// These three keys differ from what the general rule would make of the field's name, so renaming
// one of these fields means changing it here too.
std::string KeyOf(std::string_view field) {
    if (field == "PatchesCounters")
        return "patch_counters";
    if (field == "ModulesIds")
        return "module_ids";
    if (field == "MatchEventId")
        return "event_id";
    return StringUtils::ToUnderscoreCase(field);
}

Json ToDocument(const PlayerResultData::Life& life) {
    Json document = Engine::ToJson(life, KeyOf);
    // ZombieKills is not in the table of Life, so it is added by hand as an object of objects. Two
    // kills of zombie 3 by damage type 7 become {"3": {"7": 2}}.
    Json& zombies = document.Set("zombie_kills", Json::Object());
    for (const auto& [zombie, kills] : life.ZombieKills) {
        Json& byDamage = zombies.Set(std::to_string(zombie), Json::Object());
        for (const auto& [damageType, count] : kills)
            byDamage.Set(std::to_string(damageType), count);
    }
    return document;
}

Json ToDocument(const PlayerResultData& player) {
    Json document = Engine::ToJson(player, KeyOf);
    // The table has already written the team and the lives. Both are set again, the team as a word
    // and the lives with their zombie kills.
    document.Set("team", StringUtils::ToUnderscoreCase(player.Team));
    Json& lifes = document.Set("lifes", Json::Array());
    for (const PlayerResultData::Life& life : player.Lifes)
        lifes.Add(ToDocument(life));
    Json& events = document.Set("gameplay_event_match_results", Json::Array());
    // GetType() is the event's type at run time, so the fields of the derived class are written
    // too, though the list holds pointers to the base.
    for (const auto& event : player.GamePlayEventMatchResults)
        events.Add(Engine::ToJson(event->GetType(), event.get(), KeyOf)).Set("type", std::string(event->Type()));
    return document;
}

Json ToDocument(const RoundResultsData& round) {
    Json document = Json::Object();
    document.Set("winners", StringUtils::ToUnderscoreCase(round.Winners));
    Json& players = document.Set("players", Json::Array());
    for (const PlayerResultData& player : round.Players)
        players.Add(ToDocument(player));
    return document;
}

// Its keys are the fields' names as they are.
Json ToDocument(const LogEntry::IGameLogEntry& entry) {
    // No KeyOf here, and the type at run time again, so that a kill brings its own fields and not
    // just those of the base.
    const Json fields = Engine::ToJson(entry.GetType(), &entry);
    Json document = Json::Object();
    for (const auto& [key, value] : fields.Members())
        document.Set(key, value.IsString() && value.AsString().empty() ? Json() : value); // nobody
    if (const auto* kill = dynamic_cast<const LogEntry::KillLogEntry*>(&entry)) {
        document.Set("killerTeamId", StringUtils::ToUnderscoreCase(kill->killerTeamId));
        document.Set("targetTeamId", StringUtils::ToUnderscoreCase(kill->targetTeamId));
        // The loop above turned an empty string into a null. A driver that is present but empty is
        // put back as a string here.
        if (kill->killerControllableDriver)
            document.Set("killerControllableDriver", *kill->killerControllableDriver);
    }
    return document;
}

} // namespace

Json MatchResultsData::ToDocument() const {
    Json document = Json::Object();
    document.Set("player_patches", Engine::ToJson(PlayerPatches, KeyOf));
    Json& history = document.Set("battle_history", Json::Array());
    // The namespace is needed, as inside this member the plain name would find the member itself
    // and not the overloads above.
    for (const Game::BattleHistory::Entry& entry : BattleHistory)
        history.Add(Game::ToDocument(*entry));
    const Json fields = Engine::ToJson(*this, KeyOf);
    for (const auto& [key, value] : fields.Members())
        document.Set(key, value);
    // Has to come after the loop, which would otherwise put the table's own form of these three
    // keys over them.
    document.Set("match_type", StringUtils::ToUnderscoreCase(MatchType));
    document.Set("winners", StringUtils::ToUnderscoreCase(Winners));
    Json& rounds = document.Set("rounds", Json::Array());
    for (const RoundResultsData& round : Rounds)
        rounds.Add(Game::ToDocument(round));
    return document;
}

} // namespace Game
