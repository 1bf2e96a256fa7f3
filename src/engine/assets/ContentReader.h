#pragma once

#include "engine/base/Function.h"
#include "engine/json/Json.h"
#include "engine/object/Object.h"

#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class ConfigAsset;
struct Field;
struct Marks;

// A mistake in a content file, with the file and the line.
class ContentError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Fills objects from a content file by their field lists. Forms of the values:
// - a record as an object, as the list of its fields' values, or as the value of its only field;
// - an enumeration's value by name, several flags joined with "|";
// - a rotation as [pitch, yaw, roll];
// - an owned object of a derived class with its class in "class";
// - an asset by its path, as an object written in place, or "@Name/Child" for what stands in the same scene file.
class ContentReader {
public:
    explicit ContentReader(std::string path);

    // For tools: told of each value that has been read, as the field of a record. Records that are written as one text
    // have no field.
    using Witness = Function<void(const ContentReader& reader, const Json& json, const Type& type, const Field* field,
                                  const void* record)>;
    static void SetWitness(Witness witness);

    // Own fields that the object doesn't name keep their values. Keys in the list of ignored ones are for the caller.
    void ReadFields(const Json& json, const Type& type, void* record,
                    std::initializer_list<std::string_view> ignored = {});
    void ReadValue(const Json& json, const Type& type, void* value);

    // A configuration asset with all that is written inside it; declared is the class when the text names none. Assets
    // inside the file of another are known by their name, "path#Name". Those that have none, or the same as one before
    // them, are known by what holds them, "path#Holder/Class" and "path#Holder/Class2": data patches still find them
    // when others have come or gone.
    ConfigAsset& ReadAsset(const Json& json, const Type* declared, std::string_view path);

    // References wait until everything in the file exists. Then this looks up "@Name" in the scene being read, and
    // everything else as an asset.
    void ResolveReferences(const Function<Object*(std::string_view name)>& findLocal);

    const std::string& Path() const { return _path; }
    // Why an asset of that kind can't be named, where loading the path gave this: it isn't there or doesn't fit, or its
    // file has mistakes of its own, which have been told.
    static std::string Complaint(const Object* found, const std::string& path, std::string_view kind);
    [[noreturn]] void Fail(const Json& where, std::string_view what) const;
    // Of two members of one name, only one would count.
    void RefuseRepeated(const Json& json) const;

private:
    struct Waiting {
        const Type* type;
        void* value;
        std::string target;
        int line;
    };

    void ReadClass(const Json& json, const Type& type, void* record);
    void ReadField(const Json& json, const Type& type, const Field& field, void* record);
    const Type& ClassOf(const Json& json, const Type* declared) const;
    std::string PartName(const std::string& own, const Type& type);

    std::string _path;
    const Witness& _witness;
    std::vector<Waiting> _waiting;
    bool _isAssetFile = false;
    std::string _holder; // the part that is being read
    std::set<std::string> _partNames;
    std::map<std::string, int> _unnamedParts;
};

} // namespace Engine
