/*
 * Turns JSON text into records and bytes into hexadecimal text, so that a test can compare what a
 * record writes into a patch with values listed by hand. PatchOf makes the record through Read and
 * ReadInto, then sends its fields through a PatchWriter; Bytes writes the listed values directly.
 * Both end in Hex, so a mismatch shows as two readable texts.
 */
#pragma once

#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/PatchCodec.h"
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

inline std::string Hex(const Engine::ByteWriter& out) {
    std::string text;
    for (const auto byte : out.Bytes()) {
        // The high half comes first: 42 gives 2 and 10, hence 2A.
        text += "0123456789ABCDEF"[static_cast<unsigned>(byte) >> 4];
        text += "0123456789ABCDEF"[static_cast<unsigned>(byte) & 15];
    }
    return text;
}

// The record in a data patch.
template <class T>
std::string PatchOf(const char* fields) {
    Utils::PatchWriter writer(Utils::DataPatchObjectDatabase::Instance());
    writer.WriteFields(T::StaticType, &Read<T>(fields));
    return Hex(writer.out);
}

// Values of each type one after the other.
template <class... T>
std::string Bytes(const T&... values) {
    Engine::ByteWriter out;
    const auto write = [&](const auto& value) {
        // A number takes the width of its C++ type, so 1.5f and 1.5 give different bytes.
        if constexpr (requires { std::string_view(value); })
            out.WriteText(value);
        else
            out.Write(value);
    };
    (write(values), ...);
    return Hex(out);
}
