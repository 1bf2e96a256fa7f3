#pragma once

#include "engine/json/Json.h"

#include <vector>

namespace Data {

// All records of a collection as the server's copy of the configuration has them, by the operation that exports one.
template <class Record>
Engine::Json ExportAll(const std::vector<Record*>& records, Engine::Json (Record::*exportRecord)() const) {
    Engine::Json list = Engine::Json::Array();
    for (const Record* record : records)
        list.Add((record->*exportRecord)());
    return list;
}

} // namespace Data
