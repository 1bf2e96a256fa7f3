#pragma once

#include "core/text/StringUtils.h"
#include "engine/json/Json.h"

#include <algorithm>
#include <concepts>
#include <initializer_list>
#include <string_view>
#include <type_traits>
#include <vector>

// The meta server has a copy of the configuration, with names of its own. What it needs of a record the record's
// ExportData gives.
namespace Data {

// All records of a collection.
template <class Record>
Engine::Json ExportAll(const std::vector<Record*>& records, Engine::Json (Record::*exportRecord)() const) {
    Engine::Json list = Engine::Json::Array();
    for (const Record* record : records)
        list.Add((record->*exportRecord)());
    return list;
}

// The records of one class in their stored order.
template <class Collection, class Record>
Engine::Json ExportRecords() {
    Engine::Json list = Engine::Json::Array();
    for (Record* record : Collection::Instance().template GetItems<Record>())
        list.Add(record->ExportData());
    return list;
}

// The same by their ids, or by another value.
template <class Collection, class Record, auto Key = &Record::id>
Engine::Json ExportSorted() {
    auto records = Collection::Instance().template GetItems<Record>();
    std::ranges::sort(records, {}, Key);
    Engine::Json list = Engine::Json::Array();
    for (Record* record : records)
        list.Add(record->ExportData());
    return list;
}

// One value: enumerations by their names, ids as numbers, and null for what isn't there.
template <class T>
Engine::Json ExportValue(const T& value) {
    if constexpr (std::convertible_to<T, std::string_view>) {
        return Engine::Json(std::string_view(value));
    } else if constexpr (requires { value.ExportData(); }) {
        return value.ExportData();
    } else if constexpr (requires { value.IsValidValue(); }) {
        return value.Value();
    } else if constexpr (std::is_enum_v<T>) {
        return Utils::StringUtils::ToUnderscoreCase(value);
    } else if constexpr (requires { value.begin(); }) {
        Engine::Json list = Engine::Json::Array();
        for (const auto& item : value)
            list.Add(ExportValue(item));
        return list;
    } else if constexpr (requires { *value; }) {
        return value ? ExportValue(*value) : Engine::Json();
    } else {
        return Engine::Json(value);
    }
}

struct ExportedValue {
    template <class T>
    ExportedValue(std::string_view name, const T& value) : name(name), value(ExportValue(value)) {}

    std::string_view name;
    Engine::Json value;
};

// A record with these values, after those that it has.
inline Engine::Json ExportRecord(std::initializer_list<ExportedValue> values,
                                 Engine::Json record = Engine::Json::Object()) {
    for (const ExportedValue& value : values)
        record.Set(value.name, value.value);
    return record;
}

// What a collection or a configuration gives.
template <class T>
Engine::Json Export() {
    return T::Instance().ExportData();
}

// A part of the server's copy. It stands beside what it exports, as a constant of the .cpp file:
//     const Data::ServerCopy hatsCopy("hats", Data::Export<HatsDataCollection>);
class ServerCopy {
public:
    ServerCopy(std::string_view name, Engine::Json (*make)()) { Parts().push_back({name, make}); }

    // All parts by their names.
    static Engine::Json Make() {
        auto parts = Parts();
        std::ranges::sort(parts, {}, &Part::name);
        Engine::Json json = Engine::Json::Object();
        for (const Part& part : parts)
            json.Set(part.name, part.make());
        return json;
    }

private:
    struct Part {
        std::string_view name;
        Engine::Json (*make)();
    };

    // Constant once main runs.
    static std::vector<Part>& Parts() {
        static std::vector<Part> parts;
        return parts;
    }
};

} // namespace Data
