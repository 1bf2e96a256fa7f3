#pragma once

#include "engine/json/Json.h"
#include "session/MatchInfo.h"

#include <optional>
#include <stdexcept>

// How the database that archives matches stores those members of the match document whose form there is another than
// in memory. An entry is null where the document lacks it. Documents are only read: storing one fails.
namespace Game {

template <class T>
struct ReadOnlyConverter {
    static Engine::Json ToEntry(const T&) { throw std::logic_error("Match documents are not stored by the game"); }
};

struct MatchTypeConverter : ReadOnlyConverter<Meta::MatchType> {
    static Meta::MatchType FromEntry(const Engine::Json* entry);
};

// By its name in any case, or by its number as text.
struct TeamIdConverter : ReadOnlyConverter<TeamId> {
    static TeamId FromEntry(const Engine::Json* entry);
};

struct NullableStringConverter : ReadOnlyConverter<std::optional<std::string>> {
    static std::optional<std::string> FromEntry(const Engine::Json* entry);
};

// 0 for whatever is no number.
struct MatchEventIdConverter : ReadOnlyConverter<std::uint16_t> {
    static std::uint16_t FromEntry(const Engine::Json* entry);
};

struct PlayerData::GameplayEventDataEntry::GameplayEventDataEntryTypeConverter
    : ReadOnlyConverter<GameplayEventDataEntryType> {
    static GameplayEventDataEntryType FromEntry(const Engine::Json* entry);
};

} // namespace Game
