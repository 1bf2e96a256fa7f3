/*
 * Walks an asset through its reflected fields and gathers what is wrong with it as lines of text.
 * Run starts CheckValue at the asset's own class, and CheckValue calls itself for fields, list
 * items and held objects, extending the place so that each complaint says where it belongs. On the
 * way it tests ids, needed fields and pairs of minimum and maximum, then runs the registered
 * checks that fit the class. Complaints don't stop the walk, so one run reports them together.
 */
#include "config/model/ContentCheck.h"

#include "config/ids/IdentifiersScheme.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"

#include <optional>
#include <set>

namespace Data {

using Engine::Kind;
using Engine::Type;

namespace {

// The largest number that 16 bits hold: 65535 passes and 65536 is reported.
constexpr std::int32_t greatestId = 0xFFFF;

// The number by which accounts and other records know one of a list's records; null for records without one.
const Engine::Field* FindId(const Type& type) {
    // A class with a wire size is itself an id and not a record that has one.
    if (type.kind != Kind::Class || type.wireSize != 0)
        return nullptr;
    const Engine::Field* field = type.FindField("id");
    if (!field)
        field = type.FindField("_id");
    // Callers read the field as a 32-bit integer, so a field of another type under this name must
    // not be returned.
    return field && field->type->kind == Kind::Int && field->type->size == sizeof(std::int32_t) ? field : nullptr;
}

// Types other than float and 32-bit integers give no number, which makes IsBeyond false for them.
std::optional<double> ToNumber(const Type& type, const void* value) {
    if (type.kind == Kind::Float && type.size == sizeof(float))
        return *static_cast<const float*>(value);
    if (type.kind == Kind::Int && type.size == sizeof(std::int32_t))
        return *static_cast<const std::int32_t*>(value);
    return std::nullopt;
}

// The field that limits this one from above: of "minLevel" it is "maxLevel".
const Engine::Field* FindMaximum(const Type& type, const Engine::Field& field) {
    // A leading underscore is kept, so "_minLevel" leads to "_maxLevel".
    std::string name(field.name);
    const std::size_t at = name.starts_with('_') ? 1 : 0;
    if (name.compare(at, 3, "min") != 0)
        return nullptr;
    name.replace(at, 3, "max");
    return type.FindField(name);
}

// Whether nothing fits between the two. A maximum of 0 often means that there is none.
bool IsBeyond(const Engine::Field& minimum, const Engine::Field& maximum, const void* record) {
    // 5 and 3 are a mistake; 5 and 5 are not, nor are 5 and 0.
    const auto least = ToNumber(*minimum.type, minimum.In(record)), most = ToNumber(*maximum.type, maximum.In(record));
    return least && most && *most > 0 && *least > *most;
}

} // namespace

void ContentCheck::CheckValue(const Type& type, const void* value, const std::string& place,
                              std::vector<std::string>& problems) {
    switch (type.kind) {
    case Kind::Class:
        // An id is checked as a whole: its fields aren't walked and no registered check runs on
        // it.
        if (type.wireSize != 0) {
            const int id = *static_cast<const std::int32_t*>(value);
            if (!IdentifiersScheme::IsKnownValue(type, id))
                problems.push_back(Engine::Format("{0}: there is no {1} {2}", place, type.SimpleName(), id));
            return;
        }
        type.ForEachField([&](const Engine::Field& field) {
            // The asset itself has an empty place, so paths start without a dot, as in
            // "rewards[2].hero".
            const std::string name = place.empty() ? std::string(field.name) : place + "." + std::string(field.name);
            if (const std::string_view lack = Engine::FindLack(field, value); !lack.empty())
                problems.push_back(Engine::Format("{0} {1}", name, lack));
            if (const Engine::Field* maximum = FindMaximum(type, field); maximum && IsBeyond(field, *maximum, value))
                problems.push_back(Engine::Format("{0} is more than {1}", name, maximum->name));
            CheckValue(*field.type, field.In(value), name, problems);
        });
        // A check for a base class also runs on derived ones. IsA must be asked before the call,
        // because the call casts the untyped pointer to the class of the check.
        for (const Entry& entry : Entries()) {
            std::string message;
            if (!type.IsA(*entry.type) || entry.call(entry.check, value, message))
                continue;
            if (message.empty())
                message = Engine::Format("a check of {0} failed", entry.type->name);
            problems.push_back(place.empty() ? message : place + ": " + message);
        }
        return;
    case Kind::List: {
        // The items lie one after another, so item i starts i times the element's size after the
        // first.
        const auto* items = static_cast<const std::byte*>(type.holder->get(value));
        const Engine::Field* idField = FindId(*type.element);
        // Ids have to be unique within one list only; another list starts with a new set.
        std::set<std::int32_t> ids;
        for (std::size_t i = 0; i < type.holder->count(value); ++i) {
            const void* item = items + i * type.element->size;
            const std::string itemPlace = Engine::Format("{0}[{1}]", place, i);
            if (Engine::NamesNothing(*type.element, item))
                problems.push_back(itemPlace + " names nothing");
            // Items without an id field get 0, which passes the range test below.
            const std::int32_t id = idField ? *static_cast<const std::int32_t*>(idField->In(item)) : 0;
            // The first record with an id is accepted, and each later one with the same id is
            // reported.
            if (idField && !ids.insert(id).second)
                problems.push_back(itemPlace + " has the id of another one");
            if (id < 0 || id > greatestId)
                problems.push_back(Engine::Format("{0} has an id that accounts can't hold: {1}", itemPlace, id));
            CheckValue(*type.element, item, itemPlace, problems);
        }
        return;
    }
    case Kind::Optional:
    case Kind::Owned:
        // An empty holder is no mistake at this point. A polymorphic object is walked by its
        // actual class, otherwise the fields and checks of derived classes would be missed.
        if (const void* held = type.holder->get(value))
            CheckValue(type.element->IsPolymorphic() ? static_cast<const Engine::Reflected*>(held)->GetType()
                                                     : *type.element,
                       held, place, problems);
        return;
    default:
        return; // referred assets are checked on their own
    }
}

std::vector<ContentCheck::Entry>& ContentCheck::Entries() {
    // Created on first use, because checks register from constants in other source files, whose
    // order of construction isn't fixed.
    static std::vector<Entry> entries;
    return entries;
}

std::vector<std::string> ContentCheck::Run(const Engine::ConfigAsset& asset) {
    std::vector<std::string> problems;
    CheckValue(asset.GetType(), &asset, {}, problems);
    return problems;
}

} // namespace Data
