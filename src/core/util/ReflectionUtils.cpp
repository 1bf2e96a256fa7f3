/*
 * Converts field paths to and from text, lists the paths a type offers, and follows a path either
 * through types alone or through a live value. Both walks look through optional, owned and
 * reference wrappers before they search for the next name. Writing first finds the field by the
 * same walk as reading, then copies into the place found.
 */
#include "core/util/ReflectionUtils.h"

#include "engine/base/Format.h"
#include "engine/reflect/Copy.h"

#include <algorithm>
#include <stdexcept>

namespace Utils::Reflection {

using Engine::Field;
using Engine::Format;
using Engine::Kind;
using Engine::Type;

REFLECT(ReflectionPath, Engine::NoBase, FIELD(_path))

std::string ReflectionPath::ToString() const {
    if (_path.empty())
        return "[empty path]";
    std::string text;
    for (const std::string& name : _path)
        text += (text.empty() ? "" : "/") + name;
    return text;
}

bool ReflectionPath::ReadText(std::string_view text) {
    _path.clear();
    while (!text.empty()) {
        // For the last name find gives npos, which min turns into the rest of the text. "a/b"
        // yields "a", then "b"; "a/" yields just "a", while "a//b" has an empty name in the
        // middle.
        const std::size_t end = std::min(text.find('/'), text.size());
        _path.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return true;
}

namespace {

bool HoldsOne(const Type& type) {
    return type.element && (type.kind == Kind::Optional || type.kind == Kind::Owned || type.kind == Kind::Reference);
}

// The record whose fields a path can name next; none for scalars, texts and lists.
const Type* RecordOf(const Type& type) {
    const Type* record = &type;
    // Wrappers can be nested, such as an optional that holds an owned record, hence a loop.
    while (HoldsOne(*record))
        record = record->element;
    return record->kind == Kind::Class ? record : nullptr;
}

void Require(const ReflectionPath& fieldsPath) {
    if (ReflectionPath::IsNullOrEmpty(&fieldsPath))
        throw std::invalid_argument("Fields path must be not-null and not empty! (fieldsPath)");
}

} // namespace

std::vector<ReflectionPath> ReflectionUtils::CollectFieldsPaths(const Type& type) {
    std::vector<ReflectionPath> paths;
    std::vector<std::string> names;
    CollectBelow(type, names, paths);
    return paths;
}

void ReflectionUtils::CollectBelow(const Type& type, std::vector<std::string>& names,
                                   std::vector<ReflectionPath>& paths) {
    const Type* record = RecordOf(type);
    if (!record)
        return;
    record->ForEachField([&](const Field& field) {
        // Paths have at most 10 names. A field at an eleventh level throws, even where the type
        // isn't cyclic.
        if (names.size() == _searchDepthLimit)
            throw std::logic_error("Got too deep in type hierarchy! Are there cyclic references somehow?");
        names.emplace_back(field.name);
        // Stores a copy of the names so far, since the shared vector goes on changing; the pop
        // below restores it for the next sibling.
        paths.emplace_back(names);
        CollectBelow(*field.type, names, paths);
        names.pop_back();
    });
}

// Needs no instance, so an optional that would be empty at run time is no obstacle. An unknown
// name gives null, but an empty path throws.
const Field* ReflectionUtils::GetField(const Type& type, const ReflectionPath& fieldsPath) {
    Require(fieldsPath);
    const Type* current = &type;
    const Field* field = nullptr;
    for (const std::string& name : fieldsPath) {
        const Type* record = RecordOf(*current);
        field = record ? record->FindField(name) : nullptr;
        if (!field)
            return nullptr;
        current = field->type;
    }
    return field;
}

FieldValue ReflectionUtils::Find(FieldValue from, const ReflectionPath& fieldsPath) {
    Require(fieldsPath);
    FieldValue at = from;
    for (const std::string& name : fieldsPath) {
        // Stops at a null value, so a wrapper that holds nothing ends in the exception below
        // instead of a read through null.
        while (at.value && HoldsOne(*at.type))
            at = {at.type->element, at.type->holder->get(at.value)};
        const Field* field = at.value && at.type->kind == Kind::Class ? at.type->FindField(name) : nullptr;
        if (!field)
            throw std::invalid_argument(
                Format("{0} leads nowhere in {1}: there is no \"{2}\"", fieldsPath.ToString(), from.type->name, name));
        at = {field->type, field->In(at.value)};
    }
    // The last field isn't unwrapped: a path that ends at an optional gives the optional itself,
    // and a value assigned there must have the optional's type.
    return at;
}

void ReflectionUtils::Assign(const FieldValue& field, const FieldValue& value) {
    // Types are compared by address, so nothing is converted: an int isn't accepted for a float
    // field. The check precedes the copy, which relies on both sides having the same type.
    if (field.type != value.type)
        throw std::invalid_argument(Format("A {0} can't hold a {1}", field.type->name, value.type->name));
    Engine::CopyValue(*field.type, value.value, field.value);
}

} // namespace Utils::Reflection
