/*
 * Walks a request field by field through the reflected types and looks at each value by its kind.
 * HasAllRecords calls itself for list entries, optionals and the fields of a record. Two outcomes
 * are kept apart: an id without a record makes it return false, while an unknown enum value or a
 * repeated entry throws. FindRefusal turns false into a result that the answer of this very
 * request can carry.
 */
#include "servers/meta/handlers/RequestCheck.h"

#include "config/ids/IdentifiersScheme.h"
#include "engine/reflect/Reflect.h"
#include "meta/Wire.h"

#include <cstring>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>

using Engine::Kind;
using Engine::Type;

namespace {

// Copies type.size bytes over a zeroed word, so a one-byte 7 is read as 7 and not with leftovers
// above it. The size must not exceed four bytes.
std::int64_t NumberIn(const Type& type, const void* value) {
    std::uint32_t number = 0;
    std::memcpy(&number, value, type.size);
    return number;
}

// As two entries of a list are told apart; empty where they may be alike.
std::string KeyOf(const Type& type, const void* value) {
    if (type.kind == Kind::String)
        return *static_cast<const std::string*>(value);
    return type.wireSize != 0 ? std::to_string(NumberIn(type, value)) : std::string();
}

// False where a record is missing.
bool HasAllRecords(const Type& type, const void* value, Engine::Marks marks) {
    switch (type.kind) {
    case Kind::Enum:
        if (type.EnumName(NumberIn(type, value)).empty())
            throw std::logic_error("There is no such " + std::string(type.SimpleName()));
        return true;
    case Kind::List:
    case Kind::Optional: {
        const auto* items = static_cast<const std::byte*>(type.holder->get(value));
        // Each call has its own set, so entries of two different lists are never compared. With
        // ids 5, 7, 5 the third insert fails and throws, unless the field is marked Repeats.
        std::set<std::string> known;
        bool hasAll = true;
        for (std::size_t i = 0; i < type.holder->count(value); ++i) {
            const void* item = items + i * type.element->size;
            const std::string key = marks.Has(Meta::Repeats) ? std::string() : KeyOf(*type.element, item);
            if (!key.empty() && !known.insert(key).second)
                throw std::logic_error("Something is asked for twice in one request");
            // The &= doesn't stop at the first missing record: a bad enum or a repeat further back
            // must still throw.
            hasAll &= HasAllRecords(*type.element, item, marks);
        }
        return hasAll;
    }
    case Kind::Class: {
        // A class with a wire size is an id. Zero passes only under MayBeNone, which a list hands
        // on to its entries; other classes are judged by the marks of each field.
        if (type.wireSize != 0) {
            const auto id = static_cast<int>(NumberIn(type, value));
            return id == 0 ? marks.Has(Meta::MayBeNone) : Data::IdentifiersScheme::IsKnownValue(type, id);
        }
        bool hasAll = true;
        type.ForEachField([&](const Engine::Field& field) {
            if (!field.marks.when || field.marks.when(value))
                hasAll &= HasAllRecords(*field.type, field.In(value), field.marks);
        });
        return hasAll;
    }
    default:
        return true;
    }
}

} // namespace

std::optional<int> RequestCheck::FindRefusal(const Meta::AbstractRequest& request) {
    if (HasAllRecords(request.GetType(), &request, {}))
        return {};
    // What the answers call it, the best first.
    static constexpr std::string_view words[] = {"PurchaseUnavailable",
                                                 "ItemNotPurchasable",
                                                 "RequiredShardsChanged",
                                                 "WeaponDataHasChanged",
                                                 "NotFoundModule",
                                                 "NoEmotion",
                                                 "CompetitionNotAvailable",
                                                 "EventNotAvailable",
                                                 "RewardNotAvailable",
                                                 "NotAvailable",
                                                 "HeroIsBusy",
                                                 "InvalidInput"};
    // Without a result field, or with none of the words in its enum, the loop finds nothing and 1
    // is returned.
    const Engine::Field* result = request.GetResponse().GetType().FindField("result");
    for (const std::string_view word : words)
        if (const auto value = result ? result->type->EnumValue(word) : std::nullopt)
            return static_cast<int>(*value);
    return 1; // the first refusal
}
