#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/assets/ContentReader.h"

// Fills a record as a content file does.
template <class T>
void ReadInto(T& record, const char* fields) {
    std::string error;
    const Engine::Json json = Engine::Json::Parse(fields, &error);
    Engine::ContentReader reader("record");
    if (!error.empty())
        throw Engine::ContentError(error);
    reader.ReadFields(json, record.GetType(), &record);
    reader.ResolveReferences({});
}

template <class T>
T& Read(const char* fields) {
    auto& record = static_cast<T&>(*Engine::ConfigAsset::Create(T::StaticType));
    ReadInto(record, fields);
    return record;
}
