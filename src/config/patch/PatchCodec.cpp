#include "config/patch/PatchCodec.h"

#include "config/model/AbstractDataCollection.h"
#include "config/patch/DataPatchMegaFactory.h"
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/PatchTables.h"
#include "engine/assets/AssetReference.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <unordered_set>

namespace Utils {

using Engine::Field;
using Engine::Kind;
using Engine::Type;

namespace {

// How a reference to an engine object travels, by the declared class.
enum class ReferenceForm : std::uint8_t {
    Found,      // an object that ships, or none
    Patchable,  // made when it is new
    Polymorphic // made when it is new, of the class whose id stands behind
};

bool HasPatchForm(const Type& type) {
    static const std::unordered_set<std::string_view> names(Game::PatchTables::Types().begin(),
                                                            Game::PatchTables::Types().end());
    return names.contains(type.name) || &type == &Data::AbstractData::StaticType;
}

ReferenceForm FormOf(const Type& declared) {
    if (&declared != &Data::AbstractData::StaticType && DataPatchMegaFactory::HasFactory(declared))
        return ReferenceForm::Polymorphic;
    return HasPatchForm(declared) ? ReferenceForm::Patchable : ReferenceForm::Found;
}

// Own fields in the order in which patches carry them.
template <class F>
bool ForPatchFields(const Type& type, F&& call) {
    int place = 0, next = 0;
    do {
        next = 0;
        for (std::uint32_t i = 0; i < type.fieldCount; ++i) {
            const Field& field = type.fields[i];
            if (field.marks.Has(Engine::NoPatch))
                continue;
            if (field.marks.patchPlace == place) {
                if (!call(field))
                    return false;
            } else if (field.marks.patchPlace > place && (next == 0 || field.marks.patchPlace < next)) {
                next = field.marks.patchPlace;
            }
        }
        place = next;
    } while (next != 0);
    return true;
}

bool IsPlainNumber(Kind kind) {
    return kind == Kind::Int || kind == Kind::UInt || kind == Kind::Float || kind == Kind::Enum || kind == Kind::Bool;
}

// Elements that are never absent need no word about it, whatever the list's mark says.
bool HasPresenceByte(const Type& element) {
    return element.kind == Kind::Reference || element.kind == Kind::Owned ||
           (element.kind == Kind::Class && element.wireSize == 0);
}

} // namespace

void PatchWriter::WriteString(std::string_view text) {
    out.WriteText(text);
}

void PatchWriter::WriteFields(const Type& type, const void* record) {
    if (type.IsA(Engine::AssetReference::StaticType)) {
        const auto& reference = *static_cast<const Engine::AssetReference*>(record);
        out.Write(true);
        WriteString(reference.AssetGuid());
        out.Write(!reference.SubObjectName().empty());
        if (!reference.SubObjectName().empty())
            WriteString(reference.SubObjectName());
        return;
    }
    if (type.base)
        WriteFields(*type.base, record);
    ForPatchFields(type, [&](const Field& field) {
        WriteValue(*field.type, field.In(record), field.marks.Has(Engine::AsList));
        return true;
    });
}

void PatchWriter::WriteValue(const Type& type, const void* value, bool isList) {
    switch (type.kind) {
    case Kind::Bool:
    case Kind::Int:
    case Kind::UInt:
    case Kind::Float:
    case Kind::Enum:
        out.Write(value, type.size);
        break;
    case Kind::String:
        WriteString(*static_cast<const std::string*>(value));
        break;
    case Kind::List:
        WriteElements(type, value, isList);
        break;
    case Kind::Optional:
    case Kind::Owned: {
        const void* object = type.holder->get(value);
        const Type* actual = type.element;
        if (object && actual->IsPolymorphic())
            actual = &static_cast<const Engine::Reflected*>(object)->GetType();
        if (type.kind == Kind::Owned && DataPatchMegaFactory::HasFactory(*type.element))
            out.Write(DataPatchMegaFactory::GetClassId(*type.element, *actual));
        if (object) {
            WriteFields(*actual, object);
        } else {
            // A missing object travels as one with nothing but defaults.
            void* empty = actual->create();
            WriteFields(*actual, empty);
            actual->destroy(empty);
        }
        break;
    }
    case Kind::Reference:
        WriteReference(*type.element, static_cast<const Engine::Object*>(type.holder->get(value)));
        break;
    case Kind::Class:
        WriteFields(type, value);
        break;
    }
}

void PatchWriter::WriteElements(const Type& type, const void* list, bool isList) {
    const std::size_t count = type.holder->count(list);
    const auto* items = static_cast<const std::byte*>(type.holder->get(list));
    const Type& element = *type.element;
    const bool marksPresence = isList && HasPresenceByte(element);
    out.Write(static_cast<std::int32_t>(count));
    for (std::size_t i = 0; i < count; ++i) {
        const void* item = items + i * element.size;
        if (marksPresence) {
            const bool isPresent = element.kind == Kind::Class || element.holder->get(item);
            out.Write(isPresent);
            if (!isPresent)
                continue;
        }
        WriteValue(element, item, false);
    }
}

void PatchWriter::WriteReference(const Type& declared, const Engine::Object* object) {
    out.Write(object != nullptr);
    if (!object)
        return;
    out.Write(_objects.GetObjectId(object));
    if (FormOf(declared) == ReferenceForm::Polymorphic)
        out.Write(DataPatchMegaFactory::GetClassId(declared, object->GetType()));
}

void PatchWriter::WriteCollection(const Data::AbstractDataCollection& collection) {
    out.Write(collection.convertMode);
    out.Write(collection.increaseIdsConsecutively);
    out.Write(static_cast<std::int32_t>(collection.elements.size()));
    for (const Data::AbstractData* record : collection.elements) {
        out.Write(record != nullptr);
        if (!record)
            continue;
        out.Write(true);
        out.Write(_objects.GetObjectId(record));
        out.Write(DataPatchMegaFactory::GetClassId(Data::AbstractData::StaticType, record->GetType()));
    }
    if (&collection.GetType() != &Data::AbstractDataCollection::StaticType)
        ForPatchFields(collection.GetType(), [&](const Field& field) {
            WriteValue(*field.type, field.In(&collection), field.marks.Has(Engine::AsList));
            return true;
        });
}

bool PatchReader::Refuse(std::string_view reason) {
    if (_reason.empty())
        _reason = reason;
    in.Fail();
    return false;
}

std::string_view PatchReader::ReadString() {
    const bool wasGood = IsGood();
    const std::string_view text = in.TakeText();
    if (wasGood && !IsGood())
        Refuse("a text is longer than what is left");
    return text;
}

const Type* PatchReader::ClassOfObject(std::int32_t id) const {
    if (const Engine::Object* object = _objects.Peek(id))
        return &object->GetType();
    const auto found = _brought.find(id);
    return found == _brought.end() ? nullptr : found->second;
}

bool PatchReader::ReadFields(const Type& type, void* record) {
    if (type.IsA(Engine::AssetReference::StaticType)) {
        std::string_view guid, part;
        if (in.Read<std::uint8_t>()) {
            guid = ReadString();
            if (in.Read<std::uint8_t>())
                part = ReadString();
        }
        if (record && IsGood())
            *static_cast<Engine::AssetReference*>(record) =
                Engine::AssetReference(Engine::ValidUtf8(guid), Engine::ValidUtf8(part));
        return IsGood();
    }
    if (type.base && !ReadFields(*type.base, record))
        return false;
    const bool isGood = ForPatchFields(type, [&](const Field& field) {
        return ReadValue(*field.type, record ? field.In(record) : nullptr, field.marks.Has(Engine::AsList));
    });
    if (isGood && record && type.afterRead)
        type.afterRead(record);
    return isGood && IsGood();
}

bool PatchReader::ReadValue(const Type& type, void* value, bool isList) {
    switch (type.kind) {
    case Kind::Bool: {
        const bool flag = in.Read<std::uint8_t>() != 0;
        if (value)
            *static_cast<bool*>(value) = flag;
        return IsGood();
    }
    case Kind::Int:
    case Kind::UInt:
    case Kind::Float:
    case Kind::Enum:
        if (value)
            in.Read(value, type.size);
        else
            in.Take(type.size);
        return IsGood();
    case Kind::String: {
        const std::string_view text = ReadString();
        if (value && IsGood())
            *static_cast<std::string*>(value) = Engine::ValidUtf8(text);
        return IsGood();
    }
    case Kind::List:
        return ReadElements(type, value, isList);
    case Kind::Optional: {
        void* object = value ? type.holder->get(value) : nullptr;
        if (value && !object)
            object = type.holder->resize(value, 1);
        return ReadValue(*type.element, object, false);
    }
    case Kind::Owned:
        return ReadOwned(type, value);
    case Kind::Reference: {
        bool isPresent = false;
        Engine::Object* object = nullptr;
        if (!ReadReference(*type.element, value != nullptr, isPresent, object))
            return false;
        // An absent reference leaves the field as it was.
        if (value && isPresent)
            type.holder->set(value, object);
        return true;
    }
    case Kind::Class:
        return ReadFields(type, value);
    }
    return Refuse("a field of unknown kind");
}

bool PatchReader::ReadElements(const Type& type, void* list, bool isList) {
    const auto count = in.Read<std::int32_t>();
    const Type& element = *type.element;
    // Only a class without fields takes no byte for an element.
    if (count < 0 ||
        (static_cast<std::size_t>(count) > in.Left() && (element.kind != Kind::Class || element.fieldCount > 0)))
        return Refuse("a list is longer than what is left");
    if (IsPlainNumber(element.kind) && element.kind != Kind::Bool) {
        const std::size_t size = static_cast<std::size_t>(count) * element.size;
        if (list && size <= in.Left())
            in.Read(type.holder->resize(list, static_cast<std::size_t>(count)), size);
        else
            in.Take(size);
        return IsGood();
    }
    const bool marksPresence = isList && HasPresenceByte(element);
    auto* items = list && !marksPresence
                      ? static_cast<std::byte*>(type.holder->resize(list, static_cast<std::size_t>(count)))
                      : nullptr;
    if (list && marksPresence)
        type.holder->resize(list, 0);
    for (std::size_t i = 0; i < static_cast<std::size_t>(count); ++i) {
        if (marksPresence && !in.Read<std::uint8_t>())
            continue;
        void* item = !list ? nullptr : marksPresence ? type.holder->append(list) : items + i * element.size;
        if (!ReadValue(element, item, false))
            return false;
    }
    return IsGood();
}

bool PatchReader::ReadOwned(const Type& type, void* value) {
    const Type* actual = type.element;
    void* object = value ? type.holder->get(value) : nullptr;
    if (DataPatchMegaFactory::HasFactory(*type.element)) {
        const auto classId = in.Read<std::uint8_t>();
        actual = IsGood() ? DataPatchMegaFactory::GetClass(*type.element, classId) : nullptr;
        if (!actual)
            return Refuse(Engine::Format("there is no class {0} of {1}", classId, type.element->name));
        object = nullptr;
    }
    if (value && !object) {
        object = actual->create();
        type.holder->set(value, object);
    }
    return ReadFields(*actual, object);
}

bool PatchReader::ReadReference(const Type& declared, bool apply, bool& isPresent, Engine::Object*& object) {
    isPresent = in.Read<std::uint8_t>() != 0;
    if (!isPresent)
        return IsGood();
    const auto id = in.Read<std::int32_t>();
    const ReferenceForm form = FormOf(declared);
    const Type* made = &declared;
    if (form == ReferenceForm::Polymorphic)
        made = DataPatchMegaFactory::GetClass(declared, in.Read<std::uint8_t>());
    if (!IsGood())
        return false;
    if (!apply) {
        const Type* known = ClassOfObject(id);
        if (form == ReferenceForm::Found || (known && known->IsA(declared)))
            return true;
        if (!made || !made->create)
            return Refuse(
                Engine::Format("object {0} is new and of no class that can be made as {1}", id, declared.name));
        _brought.emplace(id, made);
        return true;
    }
    object = _objects.FindObject(id, declared);
    if (object || form == ReferenceForm::Found)
        return true;
    object = Engine::ConfigAsset::Create(*made);
    _objects.AddObject(*object, id);
    return true;
}

bool PatchReader::ReadCollection(const Type& type, Data::AbstractDataCollection* collection) {
    const bool convertMode = in.Read<std::uint8_t>() != 0;
    const bool increases = in.Read<std::uint8_t>() != 0;
    const auto count = in.Read<std::int32_t>();
    if (count < 0 || static_cast<std::size_t>(count) > in.Left())
        return Refuse("a collection is longer than what is left");
    if (collection) {
        collection->ResetCache();
        collection->convertMode = convertMode;
        collection->increaseIdsConsecutively = increases;
        collection->elements.clear();
        collection->elements.reserve(static_cast<std::size_t>(count));
    }
    for (std::int32_t i = 0; i < count; ++i) {
        if (!in.Read<std::uint8_t>())
            continue;
        if (!in.Read<std::uint8_t>()) {
            if (collection)
                collection->elements.push_back(nullptr);
            continue;
        }
        const auto id = in.Read<std::int32_t>();
        const auto classId = in.Read<std::uint8_t>();
        if (!IsGood())
            return false;
        const Type& base = Data::AbstractData::StaticType;
        const Type* known = ClassOfObject(id);
        const Type* made = known && known->IsA(base) ? nullptr : DataPatchMegaFactory::GetClass(base, classId);
        if (!collection) {
            if (!made && !(known && known->IsA(base)))
                return Refuse(Engine::Format("record {0} is new and of no class that can be made: {1}", id, classId));
            if (made)
                _brought.emplace(id, made);
            continue;
        }
        auto* record = static_cast<Data::AbstractData*>(_objects.FindObject(id, base));
        if (!record) {
            record = static_cast<Data::AbstractData*>(Engine::ConfigAsset::Create(*made));
            _objects.AddObject(*record, id);
        }
        collection->elements.push_back(record);
    }
    if (&type == &Data::AbstractDataCollection::StaticType)
        return IsGood();
    const bool isGood = ForPatchFields(type, [&](const Field& field) {
        return ReadValue(*field.type, collection ? field.In(collection) : nullptr, field.marks.Has(Engine::AsList));
    });
    if (isGood && collection && type.afterRead)
        type.afterRead(collection);
    return isGood && IsGood();
}

} // namespace Utils
