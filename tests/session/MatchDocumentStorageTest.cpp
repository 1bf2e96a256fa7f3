/*
 * Checks how single values of a stored match document turn into enums, numbers and optional texts,
 * and which ones are refused. Each converter gets a pointer to an entry, where a null pointer
 * means that there is no entry and is something other than a JSON null.
 */
#include "session/MatchDocumentStorage.h"

#include <gtest/gtest.h>

using namespace Game;
using Engine::Json;
using EventType = PlayerData::GameplayEventDataEntry::GameplayEventDataEntryType;
using EventTypeConverter = PlayerData::GameplayEventDataEntry::GameplayEventDataEntryTypeConverter;

namespace {

// A literal becomes a temporary Json that lives until the call has returned, so its address can be
// passed on.
template <class Converter>
auto Read(const Json& entry) {
    return Converter::FromEntry(&entry);
}

} // namespace

TEST(MatchDocumentStorageTest, ReadsWhatTheDatabaseHolds) {
    EXPECT_EQ(Read<MatchTypeConverter>("battle_royale"), Meta::MatchType::BattleRoyale);
    EXPECT_EQ(Read<TeamIdConverter>("Swat"), TeamId::SWAT);
    EXPECT_EQ(Read<TeamIdConverter>("-1"), TeamId::NONE);
    EXPECT_EQ(Read<NullableStringConverter>(Json()), std::nullopt);
    EXPECT_EQ(Read<NullableStringConverter>("EU"), "EU");
    EXPECT_EQ(Read<MatchEventIdConverter>("7"), 7);
    EXPECT_EQ(Read<MatchEventIdConverter>(7), 7);
    // An event id falls back to 0 for a wrong kind of value or a missing entry, where the other
    // converters throw.
    EXPECT_EQ(Read<MatchEventIdConverter>(Json::Array()), 0);
    EXPECT_EQ(MatchEventIdConverter::FromEntry(nullptr), 0);
    EXPECT_EQ(Read<EventTypeConverter>("hat"), EventType::Hat);
}

TEST(MatchDocumentStorageTest, RefusesWhatItCannotRead) {
    // Names must match to the letter, so a capital is enough for a refusal.
    for (const Json& entry : {Json("Battle_Royale"), Json("training"), Json(4), Json()})
        EXPECT_THROW(Read<MatchTypeConverter>(entry), std::out_of_range) << entry.ToText();
    // The text "-1" stands for no team, but other numbers aren't taken as teams, neither as text
    // nor as a number.
    for (const Json& entry : {Json("police"), Json("18"), Json(1), Json::Object()})
        EXPECT_THROW(Read<TeamIdConverter>(entry), std::out_of_range) << entry.ToText();
    EXPECT_THROW(Read<NullableStringConverter>(Json::Object()), std::out_of_range);
    // A JSON null reads as no text, while a missing entry is an error.
    EXPECT_THROW(NullableStringConverter::FromEntry(nullptr), std::out_of_range);
    EXPECT_THROW(Read<EventTypeConverter>("Hat"), std::out_of_range);
    EXPECT_THROW(TeamIdConverter::ToEntry(TeamId::GANG), std::logic_error);
}
