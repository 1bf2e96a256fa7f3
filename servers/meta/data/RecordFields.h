#pragma once

#include "config/ids/Ids.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <cstddef>
#include <stdexcept>
#include <string_view>
#include <vector>

namespace Game {
class Reward;
}

namespace Goods {

// What the server reads of records though the client keeps it to itself. A test looks for each, so that a renamed field
// is found there and not when somebody buys.
struct ReadField {
    const Engine::Type* record = nullptr;
    std::string_view name{};
    const Engine::Type* type = nullptr;
};
std::vector<ReadField>& ReadFields();

template <std::size_t Size>
struct FieldName {
    constexpr FieldName(const char (&name)[Size]) { std::copy_n(name, Size, text); }
    char text[Size];
};

template <class T, FieldName name, class Record>
const bool isListed = (ReadFields().push_back({&Record::StaticType, name.text, Engine::TypeOf<T>::value}), true);

// Field<int, "_minRating">(record).
template <class T, FieldName name, class Record>
const T& Field(const Record& record) {
    const Engine::Field* field = isListed<T, name, Record> ? record.GetType().FindField(name.text) : nullptr;
    if (!field || field->type != Engine::TypeOf<T>::value)
        throw std::logic_error(record.GetType().FullName() + " has no such field: " + name.text);
    return *static_cast<const T*>(field->In(static_cast<const void*>(&record)));
}

// The first or the second of a record's lists.
Data::KitItemsListId ListOf(const Game::Reward& reward, bool isAlternative);

} // namespace Goods
