/*
 * Turns parsed JSON into typed values, led by the reflected type of each. ReadFields, ReadField,
 * ReadValue and ReadClass call one another down the tree, and whatever doesn't fit throws a
 * ContentError with file and line. References written as text are only queued with the address of
 * their field; ResolveReferences fills them in afterwards, so those fields must stay where they
 * are until then. Assets written inside others are made by ReadAsset and go to the store at once,
 * under a part name where they have one.
 */
#include "engine/assets/ContentReader.h"

#include "engine/assets/Assets.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/assets/OnlySeen.h"
#include "engine/base/Format.h"
#include "engine/graphics/Display.h"
#include "engine/math/Quaternion.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"

#include <algorithm>
#include <cstring>
#include <filesystem>

namespace Engine {

namespace {

// Stores a number of any width; false when it doesn't fit.
bool StoreInteger(const Type& type, std::int64_t number, void* value) {
    const unsigned bits = type.size * 8;
    // What lies above the type's bits must be empty, or for signed types repeat the sign. With 8
    // bits, 127 >> 7 is 0 and -128 >> 7 is -1, but 128 >> 7 is 1 and is refused; unsigned, 255 >>
    // 8 is 0 and 256 >> 8 is 1. Types of 64 bits skip the test, as shifting by the full width is
    // undefined.
    if (type.kind == Kind::UInt ? bits < 64 && (number < 0 || number >> bits != 0)
                                : bits < 64 && (number >> (bits - 1)) != 0 && (number >> (bits - 1)) != -1)
        return false;
    // Copies the first bytes, which are the low ones on a little-endian machine.
    std::memcpy(value, &number, type.size);
    return true;
}

// Combines names divided by "|" into one number; a single name is the case without a bar. The
// pieces are looked up as they stand, spaces included, and one unknown name makes the whole text
// invalid.
std::optional<std::int64_t> ReadFlags(const Type& type, std::string_view text) {
    std::int64_t sum = 0;
    while (true) {
        const std::size_t bar = text.find('|');
        const auto flag = type.EnumValue(text.substr(0, bar));
        if (!flag)
            return {};
        sum |= *flag;
        if (bar == std::string_view::npos)
            return sum;
        text.remove_prefix(bar + 1);
    }
}

constinit const WorldLocal<ContentReader::Witness> witness;
const ContentReader::Witness nobody{}; // records are also read without a world

} // namespace

ContentReader::ContentReader(std::string path)
    : _path(std::move(path)), _witness(World::HasCurrent() ? *witness : nobody) {}

void ContentReader::SetWitness(Witness value) {
    *witness = std::move(value);
}

// Doesn't return. Callers rely on that and go on as if the value were good.
void ContentReader::Fail(const Json& where, std::string_view what) const {
    throw ContentError(Format("{0}.json, line {1}: {2}", _path, where.Line(), what));
}

void ContentReader::RefuseRepeated(const Json& json) const {
    for (const auto& [key, value] : json.Members())
        if (json.Find(key) != &value)
            Fail(value, Format("\"{0}\" stands here for the second time", key));
}

// Fields that the JSON doesn't mention keep the values that the record already has.
void ContentReader::ReadFields(const Json& json, const Type& type, void* record,
                               std::initializer_list<std::string_view> ignored) {
    RefuseRepeated(json);
    for (const auto& [key, value] : json.Members()) {
        if (std::ranges::find(ignored, key) != ignored.end())
            continue;
        const Field* field = type.FindField(key);
        if (!field || field->marks.Has(NoContent))
            Fail(value, Format("{0} has no field \"{1}\"", type.name, key));
        ReadField(value, type, *field, record);
    }
    // Calls the hooks from the base class down to the record's own, after all fields are read.
    // References given as text are still unset at this time.
    const auto finish = [record](const auto& self, const Type& t) -> void {
        if (t.base)
            self(self, *t.base);
        if (t.afterRead)
            t.afterRead(record);
    };
    finish(finish, type);
}

void ContentReader::ReadField(const Json& json, const Type& type, const Field& field, void* record) {
    // The field keeps its default, and its value isn't even checked: a mistake in it shows only
    // where there is a watched display.
    if (field.marks.Has(OnlySeen) && !Display::Current().isWatched)
        return;
    ReadValue(json, *field.type, field.In(record));
    if (_witness)
        _witness(*this, json, type, &field, record);
}

namespace {

std::vector<const Field*> WrittenFields(const Type& type) {
    std::vector<const Field*> fields;
    type.ForEachField([&fields](const Field& field) {
        if (!field.marks.Has(NoContent))
            fields.push_back(&field);
    });
    return fields;
}

// Whether a bare number may stand for the type. A class with a single written field takes a value
// in that field's place, hence the recursion. Texts pass here as well and are refused later by
// ReadValue with a message of their own.
bool TakesNumber(const Type& type) {
    if (type.kind != Kind::Class)
        return type.kind != Kind::List;
    const std::vector<const Field*> fields = WrittenFields(type);
    return fields.size() == 1 && TakesNumber(*fields[0]->type);
}

} // namespace

// Accepts several forms: an object with named fields, a text that the type can read, three angles
// for a rotation, a list of the fields in their order, or a bare value for a class with a single
// field.
void ContentReader::ReadClass(const Json& json, const Type& type, void* record) {
    if (json.IsObject())
        return ReadFields(json, type, record);
    if (json.IsString() && type.readText) {
        if (!type.readText(record, json.AsString()))
            Fail(json, Format("\"{0}\" is no {1}", json.AsString(), type.SimpleName()));
        if (_witness)
            _witness(*this, json, type, nullptr, record);
        return;
    }
    // Has to come before the list form, which would take the numbers for the fields themselves:
    // [0, 90, 0] means Euler angles in degrees.
    if (&type == &Quaternion::StaticType && json.Size() == 3) {
        *static_cast<Quaternion*>(record) =
            Quaternion::Euler(static_cast<float>(json[0].AsDouble()), static_cast<float>(json[1].AsDouble()),
                              static_cast<float>(json[2].AsDouble()));
        return;
    }
    const std::vector<const Field*> fields = WrittenFields(type);
    // A shorter list is allowed: two values for three fields leave the third as it was.
    if (json.IsArray() && json.Size() <= fields.size()) {
        for (std::size_t i = 0; i < json.Size(); ++i) {
            if (json[i].IsNumber() && !TakesNumber(*fields[i]->type))
                Fail(json, Format("a list gives the fields of {0} in their order, and \"{1}\" is no number: write "
                                  "{{\"{1}\": ...}}",
                                  type.name, fields[i]->name));
            ReadField(json[i], type, *fields[i], record);
        }
    } else if (!json.IsArray() && fields.size() == 1) {
        ReadField(json, type, *fields[0], record);
    } else {
        Fail(json, Format("{0} takes its fields by name", type.name));
    }
    if (type.afterRead)
        type.afterRead(record);
}

// A class named in the JSON goes before the declared one but must be that class or derived from
// it. With nothing declared, the name is required.
const Type& ContentReader::ClassOf(const Json& json, const Type* declared) const {
    const Type* type = declared;
    if (const Json* name = json.Find("class"))
        type = Type::Find(name->AsString());
    if (!type || (declared && !type->IsA(*declared)))
        Fail(json, Format("there is no class \"{0}\" that fits here", json["class"].AsString()));
    if (!type->create)
        Fail(json, Format("{0} is abstract: name a class with \"class\"", type->name));
    return *type;
}

void ContentReader::ReadValue(const Json& json, const Type& type, void* value) {
    switch (type.kind) {
    case Kind::Bool:
        if (!json.IsBool())
            Fail(json, "true or false is expected");
        *static_cast<bool*>(value) = json.AsBool();
        break;
    case Kind::Int:
    case Kind::UInt:
        // The comparison refuses fractions, since no whole number equals 2.5; StoreInteger then
        // refuses what is too large for the type.
        if (!json.IsNumber() || json.AsDouble() != static_cast<double>(json.AsInt()) ||
            !StoreInteger(type, json.AsInt(), value))
            Fail(json, Format("a whole number that fits {0} is expected", type.name));
        break;
    case Kind::Float:
        if (!json.IsNumber())
            Fail(json, "a number is expected");
        if (type.size == sizeof(float))
            *static_cast<float*>(value) = static_cast<float>(json.AsDouble());
        else
            *static_cast<double*>(value) = json.AsDouble();
        break;
    case Kind::Enum: {
        // A number is taken without asking whether the enum has a name for it; only its width is
        // checked, against the underlying type.
        const auto number = json.IsString()   ? ReadFlags(type, json.AsString())
                            : json.IsNumber() ? std::optional(json.AsInt())
                                              : std::nullopt;
        if (!number || !StoreInteger(*type.element, *number, value))
            Fail(json, Format("\"{0}\" is no {1}", json.AsString(), type.name));
        break;
    }
    case Kind::String:
        if (!json.IsString())
            Fail(json, "a text is expected");
        *static_cast<std::string*>(value) = json.AsString();
        break;
    case Kind::List: {
        if (!json.IsArray())
            Fail(json, "a list is expected");
        // The list gets its full length before any item is read. Growing it later could move the
        // items, and queued references hold addresses inside them.
        auto* items = static_cast<std::byte*>(type.holder->resize(value, json.Size()));
        for (std::size_t i = 0; i < json.Size(); ++i)
            ReadValue(json[i], *type.element, items + i * type.element->size);
        break;
    }
    case Kind::Optional:
        // Null empties the optional; anything else makes room for one item and is read into it.
        if (void* item = type.holder->resize(value, json.IsNull() ? 0 : 1))
            ReadValue(json, *type.element, item);
        break;
    case Kind::Owned: {
        if (json.IsNull()) {
            type.holder->set(value, nullptr);
            break;
        }
        const Type& actual = ClassOf(json, type.element);
        void* made = actual.create();
        // The owner takes the object over before its fields are read, so that nothing leaks when
        // one of them throws.
        type.holder->set(value, made);
        ReadFields(json, actual, made, {"class"});
        break;
    }
    case Kind::Reference:
        if (json.IsNull())
            type.holder->set(value, nullptr);
        else if (json.IsString())
            _waiting.push_back({&type, value, json.AsString(), json.Line()});
        else
            type.holder->set(value, &ReadAsset(json, type.element, {}));
        break;
    case Kind::Class:
        ReadClass(json, type, value);
        break;
    }
}

// Reads a file's own asset when a path is given, or one written in place of a reference when the
// path is empty.
ConfigAsset& ContentReader::ReadAsset(const Json& json, const Type* declared, std::string_view path) {
    const Type& type = ClassOf(json, declared);
    if (!type.IsA(ConfigAsset::StaticType))
        Fail(json, Format("{0} is no configuration asset", type.name));
    auto* asset = static_cast<ConfigAsset*>(static_cast<Reflected*>(type.create()));
    const std::string& name = json["name"].AsString();
    const std::size_t slash = path.rfind('/');
    // Without a name of its own, the asset of "resources/Configs/UIConfig" is called "UIConfig";
    // one inside another asset stays nameless.
    asset->name = !name.empty() ? name : std::string(path.substr(slash == std::string_view::npos ? 0 : slash + 1));
    _isAssetFile |= !path.empty();
    const std::string part = path.empty() ? PartName(name, type) : std::string();
    // Known from the start, so that assets may refer to each other.
    Assets::Keep(std::unique_ptr<Object>(asset), !path.empty()  ? std::string(path)
                                                 : part.empty() ? std::string()
                                                                : _path + "#" + part);
    // While the fields are read, unnamed assets among them are named after this one; afterwards
    // the outer holder counts again.
    const std::string holder = std::exchange(_holder, part);
    // Records have a "name" of their own, a text's key.
    ReadFields(json, type, asset, {"class"});
    _holder = holder;
    // Assets written inside this one are enabled already, but references given as text are not
    // resolved yet.
    asset->OnEnable();
    return *asset;
}

// Gives the name after "#" in the path. An asset without a name, or with one already used in this
// file, is named by holder, class and count: directly in the file's asset, the first two of class
// Foo become "/Foo" and "/Foo2", and a Bar inside the first "/Foo/Bar". The numbers follow the
// order in the file, so inserting another Foo before them shifts the paths.
std::string ContentReader::PartName(const std::string& own, const Type& type) {
    if (!own.empty() && _partNames.insert(own).second)
        return own;
    // In a template's file such assets get no path and are reached only through the field that
    // holds them.
    if (!_isAssetFile)
        return {};
    const std::string place = Format("{0}/{1}", _holder, type.SimpleName());
    const int number = ++_unnamedParts[place];
    return number == 1 ? place : place + std::to_string(number);
}

void ContentReader::ResolveReferences(const Function<Object*(std::string_view name)>& findLocal) {
    // Assets that are loaded meanwhile have a reader of their own.
    const std::vector<Waiting> waiting = std::exchange(_waiting, {});
    for (const Waiting& reference : waiting) {
        // "@" means an object of the same template and the rest is its name; everything else is
        // the path of an asset.
        const bool isLocal = reference.target.starts_with('@');
        Object* object = isLocal ? (findLocal ? findLocal(std::string_view(reference.target).substr(1)) : nullptr)
                                 : Assets::Load(reference.target);
        // The asset itself is tried first. If the field doesn't take it, a component of the wanted
        // class may: that is how a reference to a template's path can fill a field for one of its
        // components.
        bool fits = object && reference.type->holder->set(reference.value, object);
        if (!fits && object)
            if (Object* part =
                    Assets::Part(object, reference.type->element ? *reference.type->element : Object::StaticType))
                fits = reference.type->holder->set(reference.value, part);
        if (!fits)
            throw ContentError(Format("{0}.json, line {1}: {2}", _path, reference.line,
                                      Complaint(object, reference.target, reference.type->name)));
    }
}

// Tells a file that is there but couldn't be loaded from one that is missing. Something found of
// the wrong kind gets the second text too, which names the kind that was wanted.
std::string ContentReader::Complaint(const Object* found, const std::string& path, std::string_view kind) {
    std::error_code error; // a name that no file can have
    if (!found && std::filesystem::exists(Assets::Folder() + "/" + path + ".json", error))
        return Format("\"{0}\" has mistakes of its own", path);
    return Format("there is no {0} \"{1}\"", kind, path);
}

} // namespace Engine
