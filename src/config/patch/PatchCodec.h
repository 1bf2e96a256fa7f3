#pragma once

#include "engine/base/Bytes.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

namespace Data {
class AbstractDataCollection;
}

namespace Engine {
class Object;
struct Field;
struct Marks;
struct Type;
} // namespace Engine

namespace Utils {

class DataPatchObjectDatabase;

// The forms in which data patches carry fields. The field lists drive both directions; what the lists mark as NoPatch
// is left out.
class PatchWriter {
public:
    explicit PatchWriter(const DataPatchObjectDatabase& objects) : _objects(objects) {}

    void WriteFields(const Engine::Type& type, const void* record);
    void WriteCollection(const Data::AbstractDataCollection& collection);
    void WriteString(std::string_view text);

    Engine::ByteWriter out;

private:
    void WriteValue(const Engine::Type& type, const void* value, bool isList);
    void WriteElements(const Engine::Type& type, const void* list, bool isList);
    void WriteReference(const Engine::Type& declared, const Engine::Object* object);

    const DataPatchObjectDatabase& _objects;
};

// Reads the same forms. With null in place of a record it only walks through the bytes and changes nothing: so a whole
// patch is tested before its first byte takes effect.
class PatchReader {
public:
    PatchReader(const void* data, std::size_t size, DataPatchObjectDatabase& objects)
        : in(data, size), _objects(objects) {}

    // False as soon as anything is wrong; the reason is kept.
    bool ReadFields(const Engine::Type& type, void* record);
    bool ReadCollection(const Engine::Type& type, Data::AbstractDataCollection* collection);
    std::string_view ReadString();

    // The object that an id names: one that ships, or one that a reference brought earlier in this patch. While nothing
    // is applied the latter is known by its class alone.
    const Engine::Type* ClassOfObject(std::int32_t id) const;

    bool Refuse(std::string_view reason);
    bool IsGood() const { return !in.HasFailed(); }
    const std::string& Reason() const { return _reason; }

    Engine::ByteReader in;

private:
    bool ReadValue(const Engine::Type& type, void* value, bool isList);
    bool ReadElements(const Engine::Type& type, void* list, bool isList);
    bool ReadOwned(const Engine::Type& type, void* value);
    // Gives the object, which is null also when there is none and when nothing is applied.
    bool ReadReference(const Engine::Type& declared, bool apply, bool& isPresent, Engine::Object*& object);

    DataPatchObjectDatabase& _objects;
    std::unordered_map<std::int32_t, const Engine::Type*> _brought;
    std::string _reason;
};

} // namespace Utils
