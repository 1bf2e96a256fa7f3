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
struct PatchForm;

// The forms in which data patches carry fields. The field lists drive both directions; what the lists mark as NoPatch
// is left out.
class PatchWriter {
public:
    explicit PatchWriter(const DataPatchObjectDatabase& objects) : _objects(objects) {}

    void WriteFields(const Engine::Type& type, const void* record);
    void WriteCollection(const Data::AbstractDataCollection& collection);
    void WriteString(std::string_view text);
    void WriteValue(const PatchForm& form, const void* value, bool marksPresence);

    Engine::ByteWriter out;

private:
    void WriteRecord(const PatchForm& form, const void* record);
    void WriteElements(const PatchForm& form, const void* list, bool marksPresence);
    void WriteHeld(const PatchForm& form, const void* holder);
    void WriteReference(const PatchForm& form, const Engine::Object* object);

    const DataPatchObjectDatabase& _objects;
};

// Reads the same forms. With null in place of a record it only walks through the bytes and changes nothing: so a whole
// patch is tested before its first byte takes effect. What it learns on the way of new objects counts when it begins
// anew.
class PatchReader {
public:
    PatchReader(const void* data, std::size_t size, DataPatchObjectDatabase& objects)
        : in(data, size), _whole(in), _objects(objects) {}

    // False as soon as anything is wrong; the reason is kept.
    bool ReadFields(const Engine::Type& type, void* record);
    bool ReadCollection(const Engine::Type& type, Data::AbstractDataCollection* collection);
    std::string_view ReadString();

    // The record of an object in the patch: one that ships, or a new one that something names.
    bool ReadObject(std::int32_t id, const Engine::Type& type, std::string_view name, bool apply);

    // To be asked at the end: whether all that is new is named, and of a known class.
    bool KnowsWhatIsNew();
    void BeginAnew() { in = _whole; }

    bool Refuse(std::string_view reason);
    bool IsGood() const { return !in.HasFailed(); }
    const std::string& Reason() const { return _reason; }

    Engine::ByteReader in;

private:
    bool ReadRecord(const PatchForm& form, void* record);
    bool ReadValue(const PatchForm& form, void* value, bool marksPresence);
    bool ReadElements(const PatchForm& form, void* list, bool marksPresence);
    bool ReadOwned(const PatchForm& form, void* value);
    bool ReadReference(const PatchForm& form, void* value);
    bool PassSame(const PatchForm& form, void* holder, bool marksPresence);
    // None for an id that nothing is known of.
    const Engine::Type* ClassOfObject(std::int32_t id) const;
    bool Bring(std::int32_t id, const Engine::Type& type);
    Engine::Object* Make(std::int32_t id, const Engine::Type& declared);

    const Engine::ByteReader _whole;
    DataPatchObjectDatabase& _objects;
    struct New {
        const Engine::Type* type = nullptr; // the most special one that it was called
        bool isNamed = false;               // by a reference or a collection
    };
    std::unordered_map<std::int32_t, New> _brought;
    std::string _reason;
};

} // namespace Utils
