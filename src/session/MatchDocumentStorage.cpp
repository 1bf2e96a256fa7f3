/*
 * Turns single entries of the match document into typed values. The converters take a pointer that
 * is null when the entry is missing, and most of them answer anything unexpected with
 * std::out_of_range, whose text names the entry and its kind. The exception is the match event's
 * id, which falls back to 0.
 */
#include "session/MatchDocumentStorage.h"

#include "core/text/StringUtils.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>

namespace Game {

using Engine::Json;

namespace {

[[noreturn]] void Refuse(std::string_view message, const Json* entry) {
    // Indexed by the entry's kind, so the order has to follow that of the Json kinds, two of which
    // are numbers.
    static constexpr std::array types = {"null", "bool", "number", "number", "string", "list", "map"};
    throw std::out_of_range(
        Engine::Format(message, entry ? entry->ToText() : "nothing",
                       entry ? types[static_cast<std::size_t>(entry->GetKind())] : "a missing entry"));
}

// Compares the whole text with regard to case: "rating" is found, "Rating" is refused. A missing
// entry matches no form and ends in Refuse, which doesn't return.
template <class E, std::size_t N>
E ValueOf(const std::array<std::pair<std::string_view, E>, N>& forms, const Json* entry, std::string_view refusal) {
    for (const auto& [text, value] : forms)
        if (entry && entry->IsString() && entry->AsString() == text)
            return value;
    Refuse(refusal, entry);
}

} // namespace

Meta::MatchType MatchTypeConverter::FromEntry(const Json* entry) {
    using enum Meta::MatchType;
    static constexpr std::array<std::pair<std::string_view, Meta::MatchType>, 5> forms = {
        {{"rating", Rating},
         {"custom", Custom},
         {"zombie", Zombie},
         {"tournament", Tournament},
         {"battle_royale", BattleRoyale}}};
    return ValueOf(forms, entry, "Can convert only MatchType value strings but got {0} of type {1}");
}

TeamId TeamIdConverter::FromEntry(const Json* entry) {
    if (entry && entry->IsString()) {
        // Upper-cased in a copy, so a team's name may come in either case. The cast to unsigned
        // char is needed because toupper is undefined for negative values.
        std::string text = entry->AsString();
        std::ranges::transform(text, text.begin(), [](unsigned char c) { return static_cast<char>(std::toupper(c)); });
        // Takes the name or the number written as text, from NONE up to but not including Count. A
        // JSON number is refused, since only strings get here.
        for (int team = static_cast<int>(TeamId::NONE); team < static_cast<int>(TeamId::Count); ++team)
            if (text == Engine::EnumName(TeamId(team)) || text == std::to_string(team))
                return TeamId(team);
    }
    Refuse("Can convert only TeamId but got {0} of type {1}", entry);
}

std::optional<std::string> NullableStringConverter::FromEntry(const Json* entry) {
    // An explicit null means no string, whereas a missing entry is refused.
    if (entry && entry->IsNull())
        return std::nullopt;
    if (entry && entry->IsString())
        return entry->AsString();
    Refuse("Can convert only null or string but got {0} of type {1}", entry);
}

std::uint16_t MatchEventIdConverter::FromEntry(const Json* entry) {
    std::uint16_t id = 0;
    if (entry && entry->IsString()) {
        const std::string& text = entry->AsString();
        // Reads the leading digits, so "12a" gives 12. Text without leading digits, or with a
        // number above 65535, leaves the 0.
        std::from_chars(text.data(), text.data() + text.size(), id);
    } else if (entry && entry->IsNumber()) {
        id = static_cast<std::uint16_t>(entry->AsInt());
    }
    return id;
}

using EventEntry = PlayerData::GameplayEventDataEntry;

EventEntry::GameplayEventDataEntryType EventEntry::GameplayEventDataEntryTypeConverter::FromEntry(const Json* entry) {
    using enum GameplayEventDataEntryType;
    static constexpr std::array<std::pair<std::string_view, GameplayEventDataEntryType>, 2> forms = {
        {{"dance_combo", DanceCombo}, {"hat", Hat}}};
    // Same exact comparison as for match types: only "dance_combo" and "hat" pass.
    return ValueOf(forms, entry, "Can convert only event types but got {0} of type {1}");
}

} // namespace Game
