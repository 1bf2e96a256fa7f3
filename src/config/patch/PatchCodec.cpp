/*
 * Turns configuration objects into the bytes of a patch and back. Both directions follow the steps
 * of the same PatchForm, so a change to the bytes on one side needs its counterpart on the other.
 * A patch is read in two walks: one with null targets checks the bytes and gathers new objects in
 * _brought, and after BeginAnew a second one with real targets makes and fills them. Make relies
 * on what the first walk gathered and gives null for an id it never met. A failure sticks to the
 * reader, and the first reason is the one that is kept.
 */
#include "config/patch/PatchCodec.h"

#include "config/model/AbstractDataCollection.h"
#include "config/patch/DataPatchMegaFactory.h"
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/PatchForms.h"
#include "engine/assets/AssetReference.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <cstring>

namespace Utils {

using Engine::Type;

void PatchWriter::WriteString(std::string_view text) {
    out.WriteText(text);
}

void PatchWriter::WriteFields(const Type& type, const void* record) {
    WriteValue(PatchForm::Of(type), record, false);
}

void PatchWriter::WriteRecord(const PatchForm& form, const void* record) {
    // A step without a form stands for an afterRead call. It has no bytes, so there is nothing to
    // write for it.
    for (const PatchForm::Step& step : form.steps)
        if (step.form)
            WriteValue(*step.form, static_cast<const std::byte*>(record) + step.offset, step.marksPresence);
}

void PatchWriter::WriteValue(const PatchForm& form, const void* value, bool marksPresence) {
    switch (form.kind) {
    case PatchForm::Kind::Number:
    case PatchForm::Kind::Flag:
        return out.Write(value, form.type->size);
    case PatchForm::Kind::Text:
        return WriteString(*static_cast<const std::string*>(value));
    case PatchForm::Kind::Asset: {
        // A missing one is there with an empty key.
        const auto& reference = *static_cast<const Engine::AssetReference*>(value);
        out.Write(true);
        WriteString(reference.AssetGuid());
        out.Write(!reference.SubObjectName().empty());
        if (!reference.SubObjectName().empty())
            WriteString(reference.SubObjectName());
        return;
    }
    case PatchForm::Kind::Record:
        return WriteRecord(form, value);
    case PatchForm::Kind::List:
        return WriteElements(form, value, marksPresence);
    case PatchForm::Kind::Optional:
    case PatchForm::Kind::Owned:
        return WriteHeld(form, value);
    case PatchForm::Kind::Reference:
        return WriteReference(form, static_cast<const Engine::Object*>(form.type->holder->get(value)));
    }
}

void PatchWriter::WriteHeld(const PatchForm& form, const void* holder) {
    const void* held = form.type->holder->get(holder);
    const Type* actual = form.type->element;
    if (held && actual->IsPolymorphic())
        actual = &static_cast<const Engine::Reflected*>(held)->GetType();
    // The class id goes first, because ReadOwned must know which class to make before it can read
    // a field. For a missing value it is the id of the declared class.
    if (form.hasFactory)
        out.Write(DataPatchMegaFactory::GetClassId(*form.type->element, *actual));
    const PatchForm& heldForm = PatchForm::Of(*actual);
    if (held)
        return WriteValue(heldForm, held, false);
    // A missing value travels as one with nothing but defaults.
    if (!actual->create) {
        // Without create there is no default object to write, so zeros take its place: the full
        // size for a plain value, four bytes for a list, which read as a count of 0, and one byte
        // for the rest. A plain type must fit into the eight bytes of this variable.
        const std::uint64_t zero = 0;
        return out.Write(&zero, heldForm.IsPlain() ? actual->size : heldForm.kind == PatchForm::Kind::List ? 4 : 1);
    }
    // The reader can't tell these bytes from a real value, so an empty optional comes back holding
    // a default one. The temporary object belongs to this method and has to be destroyed here.
    void* empty = actual->create();
    WriteValue(heldForm, empty, false);
    actual->destroy(empty);
}

void PatchWriter::WriteElements(const PatchForm& form, const void* list, bool marksPresence) {
    const Engine::HolderCalls& calls = *form.type->holder;
    const std::size_t count = calls.count(list);
    const auto* items = static_cast<const std::byte*>(calls.get(list));
    const PatchForm& element = *form.element;
    // The count includes absent elements. Three marked references with a null in the middle give
    // the count 3, then mark 1 and the reference, mark 0 alone, and mark 1 and the reference;
    // ReadElements makes a list of two from that.
    out.Write(static_cast<std::int32_t>(count));
    for (std::size_t i = 0; i < count; ++i) {
        const void* item = items + i * element.type->size;
        if (marksPresence && element.CanBeAbsent()) {
            // An element of a class lies in the list by value and has no holder that could be
            // asked, so it counts as present.
            const bool isPresent = element.type->kind == Engine::Kind::Class || element.type->holder->get(item);
            out.Write(isPresent);
            if (!isPresent)
                continue;
        }
        WriteValue(element, item, false);
    }
}

void PatchWriter::WriteReference(const PatchForm& form, const Engine::Object* object) {
    out.Write(object != nullptr);
    if (!object)
        return;
    out.Write(_objects.GetObjectId(object));
    if (form.reference == PatchForm::ReferenceForm::Polymorphic)
        out.Write(DataPatchMegaFactory::GetClassId(*form.type->element, object->GetType()));
}

void PatchWriter::WriteCollection(const Data::AbstractDataCollection& collection) {
    out.Write(collection.convertMode);
    out.Write(collection._increaseIdsConsecutively);
    out.Write(static_cast<std::int32_t>(collection.elements.size()));
    for (const Data::AbstractData* record : collection.elements) {
        // Two marks go before a record. ReadCollection drops the element if the first is 0 and
        // adds a null one if only the second is 0. A null record gets just the first mark here, so
        // it counts in the size above but is gone after reading.
        out.Write(record != nullptr);
        if (!record)
            continue;
        out.Write(true);
        out.Write(_objects.GetObjectId(record));
        out.Write(DataPatchMegaFactory::GetClassId(Data::AbstractData::StaticType, record->GetType()));
    }
    if (&collection.GetType() != &Data::AbstractDataCollection::StaticType)
        WriteFields(collection.GetType(), &collection);
}

namespace {

void CopyPlain(const PatchForm& form, void* value, const char* bytes) {
    // A bool may hold only 0 or 1 in memory, so any other byte is turned into true instead of
    // being copied.
    if (form.kind == PatchForm::Kind::Flag)
        *static_cast<bool*>(value) = *bytes != 0;
    else if (form.type->size == 4)
        std::memcpy(value, bytes, 4);
    else
        std::memcpy(value, bytes, form.type->size);
}

} // namespace

bool PatchReader::Refuse(std::string_view reason) {
    // Callers often refuse again on the way out with a broader reason. Keeping the first one
    // preserves the innermost, which is closest to the cause.
    if (_reason.empty())
        _reason = reason;
    in.Fail();
    return false;
}

std::string_view PatchReader::ReadString() {
    const bool wasGood = IsGood();
    const std::string_view text = in.TakeText();
    // The reason is given only if this very read failed. After an earlier failure it would blame
    // the wrong place.
    if (wasGood && !IsGood())
        Refuse("a text is longer than what is left");
    return text;
}

const Type* PatchReader::ClassOfObject(std::int32_t id) const {
    if (const Type* known = _objects.ClassOf(id))
        return known;
    const auto found = _brought.find(id);
    return found == _brought.end() ? nullptr : found->second.type;
}

// What names an object may say little of its class, as the schedule does, or nothing. Others say more later.
bool PatchReader::Bring(std::int32_t id, const Type& type) {
    const Type*& known = _brought[id].type;
    // Two names for one object agree if one class derives from the other, and the more derived one
    // is kept. An id first met as AbstractData and then as a class derived from it ends up as the
    // derived class, in either order; two sibling classes are refused.
    if (known && !known->IsA(type) && !type.IsA(*known))
        return Refuse(Engine::Format("object {0} is new, and both {1} and {2}", id, known->name, type.name));
    if (!known || type.IsA(*known))
        known = &type;
    return true;
}

// None for what isn't new, or no such thing.
Engine::Object* PatchReader::Make(std::int32_t id, const Type& declared) {
    const auto found = _brought.find(id);
    if (found == _brought.end() || !found->second.type || !found->second.type->IsA(declared) || _objects.Peek(id))
        return nullptr;
    Engine::Object* object = Engine::ConfigAsset::Create(*found->second.type);
    // It is registered before its fields are read, so that later references to the same id find
    // this object and don't make a second one.
    _objects.AddObject(*object, id);
    return object;
}

bool PatchReader::ReadObject(std::int32_t id, const Type& type, std::string_view name, bool apply) {
    const Type* actual = ClassOfObject(id);
    // Only the checking walk may learn of new objects. The class must be one that can be made and
    // a ConfigAsset, since Make creates it through ConfigAsset::Create.
    if (!apply && !_objects.ClassOf(id) && type.create && type.IsA(Engine::ConfigAsset::StaticType)) {
        if (!Bring(id, type))
            return false;
        actual = &type;
    }
    if (!actual || !actual->IsA(type))
        return Refuse(Engine::Format("there is no {0} with the number {1}", type.name, id));
    // If the object is neither present nor can be made, it stays null. Its fields are then walked
    // over like in the checking walk, which keeps the position right for what follows.
    Engine::Object* object = apply ? _objects.Peek(id) : nullptr;
    if (apply && !object)
        object = Make(id, type);
    if (!ReadFields(*actual, object))
        return Refuse(Engine::Format("{0} {1} can't be read", type.name, name));
    if (object)
        object->name = Engine::ValidUtf8(name);
    return true;
}

bool PatchReader::KnowsWhatIsNew() {
    int missing = 0;
    // An id without a class was named only by references that can't make their target. That is no
    // reason to refuse the patch, so those are counted for a warning, while a record without its
    // content ends it.
    for (const auto& [id, object] : _brought)
        if (object.type == &Data::AbstractData::StaticType)
            return Refuse(Engine::Format("record {0} is scheduled, but isn't there", id));
        else if (object.type && !object.isNamed)
            return Refuse(Engine::Format("there is no {0} with the number {1}", object.type->name, id));
        else
            missing += !object.type;
    if (missing > 0)
        Engine::Log::Warning("{0} pictures, sounds or templates of the patch aren't in this build", missing);
    return IsGood();
}

bool PatchReader::ReadFields(const Type& type, void* record) {
    return ReadValue(PatchForm::Of(type), record, false);
}

bool PatchReader::ReadRecord(const PatchForm& form, void* record) {
    auto* const start = static_cast<std::byte*>(record);
    for (std::size_t i = 0; i < form.steps.size();) {
        const PatchForm::Step& step = form.steps[i];
        // Neighbouring plain values are taken with one check of the length. An int32, a float and
        // a bool form a run of 9 bytes, and either all three are there or none is copied.
        if (step.runBytes > 0) {
            const char* bytes = in.Take(step.runBytes).data();
            if (!IsGood())
                return Refuse("it ends too early");
            for (; record && i < step.runEnd; ++i) {
                const PatchForm::Step& plain = form.steps[i];
                CopyPlain(*plain.form, start + plain.offset, bytes);
                bytes += plain.form->type->size;
            }
            // With a null record the loop above copies nothing and leaves i at the start of the
            // run, so the jump is needed to get past it.
            i = step.runEnd;
            continue;
        }
        // The call needs a filled object, so the checking walk leaves it out. The offset leads to
        // the nested record that the call belongs to.
        if (step.afterRead) {
            if (record)
                step.afterRead(start + step.offset);
        } else if (!ReadValue(*step.form, record ? start + step.offset : nullptr, step.marksPresence)) {
            return false;
        }
        ++i;
    }
    return true;
}

bool PatchReader::ReadValue(const PatchForm& form, void* value, bool marksPresence) {
    switch (form.kind) {
    case PatchForm::Kind::Number:
    case PatchForm::Kind::Flag: {
        const std::string_view bytes = in.Take(form.type->size);
        if (value && IsGood())
            CopyPlain(form, value, bytes.data());
        return IsGood();
    }
    case PatchForm::Kind::Text: {
        const std::string_view text = ReadString();
        if (value && IsGood())
            *static_cast<std::string*>(value) = Engine::ValidUtf8(text);
        return IsGood();
    }
    case PatchForm::Kind::Asset: {
        std::string_view key, part;
        // If the first byte is 0, both texts stay empty and the field is overwritten with an empty
        // reference, unlike in ReadReference, which keeps the old value.
        if (in.Read<std::uint8_t>()) {
            key = ReadString();
            if (in.Read<std::uint8_t>())
                part = ReadString();
        }
        if (value && IsGood())
            *static_cast<Engine::AssetReference*>(value) =
                Engine::AssetReference(Engine::ValidUtf8(key), Engine::ValidUtf8(part));
        return IsGood();
    }
    case PatchForm::Kind::Record:
        return ReadRecord(form, value);
    case PatchForm::Kind::List:
        return ReadElements(form, value, marksPresence);
    case PatchForm::Kind::Optional: {
        // A value that is already held is read over in place. An empty optional gets one first,
        // since the bytes always carry a value.
        void* held = value ? form.type->holder->get(value) : nullptr;
        if (value && !held)
            held = form.type->holder->resize(value, 1);
        return ReadValue(*form.element, held, false);
    }
    case PatchForm::Kind::Owned:
        return ReadOwned(form, value);
    case PatchForm::Kind::Reference:
        return ReadReference(form, value);
    }
    return Refuse("a field of unknown kind");
}

// Much of what is alive has plain pointers to records in lists. So content that the patch only repeats is passed over
// and stays as it is. Anything else is emptied for the new content, and what it held is kept.
bool PatchReader::PassSame(const PatchForm& form, void* holder, bool marksPresence) {
    if (!holder || form.type->holder->count(holder) == 0)
        return false;
    PatchWriter present(_objects);
    present.WriteValue(form, holder, marksPresence);
    const std::string_view now(reinterpret_cast<const char*>(present.out.Bytes().data()), present.out.Size());
    // The comparison runs on a copy, so the position moves only when everything matches. Matching
    // up to the end of the present content is enough: a list begins with its count and an owned
    // object with its class id, so a longer or different one differs within these bytes.
    Engine::ByteReader ahead = in;
    if (ahead.Left() >= now.size() && ahead.Take(now.size()) == now) {
        in = ahead;
        return true;
    }
    _objects.Empty(*form.type, holder);
    return false;
}

bool PatchReader::ReadElements(const PatchForm& form, void* list, bool marksPresence) {
    if (PassSame(form, list, marksPresence))
        return true;
    const auto count = in.Read<std::int32_t>();
    const PatchForm& element = *form.element;
    // Only elements without a field take no byte.
    const std::size_t most = element.kind == PatchForm::Kind::Record && element.steps.empty() ? 0xFFFF : in.Left();
    // Each element takes at least one byte, so a greater count can't be true. This has to be
    // checked before the resize below, or a damaged count could ask for gigabytes.
    if (count < 0 || static_cast<std::size_t>(count) > most)
        return Refuse("a list is longer than what is left");
    const auto length = static_cast<std::size_t>(count);
    const Engine::HolderCalls& calls = *form.type->holder;
    // Numbers are copied in one block: five of type int32 are 20 bytes. Flags go through the loop
    // below instead, where each byte is made a proper bool. The resize also runs for length 0, to
    // leave the list empty; only the copy is skipped then.
    if (element.kind == PatchForm::Kind::Number) {
        const std::string_view bytes = in.Take(length * element.type->size);
        if (list && IsGood())
            if (void* items = calls.resize(list, length); length > 0)
                std::memcpy(items, bytes.data(), bytes.size());
        return IsGood();
    }
    marksPresence = marksPresence && element.CanBeAbsent();
    // With marks the final length isn't known yet, so the list starts empty and grows by each
    // element that is present. Otherwise it gets its full length now and the elements are filled
    // by position.
    auto* items = list ? static_cast<std::byte*>(calls.resize(list, marksPresence ? 0 : length)) : nullptr;
    for (std::size_t i = 0; i < length; ++i) {
        if (marksPresence && !in.Read<std::uint8_t>())
            continue;
        void* item = !list ? nullptr : marksPresence ? calls.append(list) : items + i * element.type->size;
        if (!ReadValue(element, item, false))
            return false;
    }
    // A mark that is cut off doesn't leave the loop by itself, so the state of the reader decides
    // at the end.
    return IsGood();
}

bool PatchReader::ReadOwned(const PatchForm& form, void* value) {
    // Without a factory the object stays and gets new fields.
    if (form.hasFactory && PassSame(form, value, false))
        return true;
    const Type* actual = form.type->element;
    void* held = value && !form.hasFactory ? form.type->holder->get(value) : nullptr;
    if (form.hasFactory) {
        const auto classId = in.Read<std::uint8_t>();
        actual = IsGood() ? DataPatchMegaFactory::GetClass(*form.type->element, classId) : nullptr;
        if (!actual)
            return Refuse(Engine::Format("there is no class {0} of {1}", classId, form.type->element->name));
    }
    if (value && !held) {
        held = actual->create();
        // The holder gets the object before its fields are read, so it is already owned if the
        // reading stops halfway.
        form.type->holder->set(value, held);
    }
    return ReadFields(*actual, held);
}

bool PatchReader::ReadReference(const PatchForm& form, void* value) {
    // An absent reference leaves the field as it was.
    if (!in.Read<std::uint8_t>())
        return IsGood();
    const auto id = in.Read<std::int32_t>();
    const Type* declared = form.type->element;
    const Type* made = declared;
    // The class id has to be read in both walks, even where the object is known, or everything
    // after it would be read from the wrong place.
    if (form.reference == PatchForm::ReferenceForm::Polymorphic)
        made = DataPatchMegaFactory::GetClass(*declared, in.Read<std::uint8_t>());
    if (!IsGood() || !declared)
        return IsGood();
    const bool isMade = form.reference != PatchForm::ReferenceForm::Found;
    if (!value) {
        // Loads it, so that nothing has to be loaded while half of the configuration is new.
        const Type* known = ClassOfObject(id);
        // The mark is set before any return below. A target that can't be made is entered without
        // a class this way, which is what KnowsWhatIsNew counts as missing.
        if (!_objects.ClassOf(id))
            _brought[id].isNamed = true;
        if (!isMade || (known && known->IsA(*declared)))
            return true;
        if (!made || !made->create)
            return Refuse(
                Engine::Format("object {0} is new and of no class that can be made as {1}", id, declared->name));
        return Bring(id, *made);
    }
    Engine::Object* object = _objects.FindObject(id, *declared);
    if (!object)
        object = Make(id, *declared);
    // Where the object is neither found nor made, the field becomes null.
    form.type->holder->set(value, object);
    return true;
}

bool PatchReader::ReadCollection(const Type& type, Data::AbstractDataCollection* collection) {
    const bool convertMode = in.Read<std::uint8_t>() != 0;
    const bool increases = in.Read<std::uint8_t>() != 0;
    const auto count = in.Read<std::int32_t>();
    if (count < 0 || static_cast<std::size_t>(count) > in.Left())
        return Refuse("a collection is longer than what is left");
    if (collection) {
        // The checking walk has no collection and leaves the present one untouched. Here the old
        // order is dropped entirely, since the patch brings the complete list of records.
        collection->ResetCache();
        collection->convertMode = convertMode;
        collection->_increaseIdsConsecutively = increases;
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
        if (!collection) {
            const Type* known = ClassOfObject(id);
            // AbstractData alone says too little to make a record, so for such an id the class id
            // below still has to narrow it down.
            if (known && known != &base && known->IsA(base))
                continue;
            const Type* made = DataPatchMegaFactory::GetClass(base, classId);
            if (!made)
                return Refuse(Engine::Format("record {0} is new and of no class that can be made: {1}", id, classId));
            _brought[id].isNamed = true;
            if (!Bring(id, *made))
                return false;
            continue;
        }
        Engine::Object* record = _objects.FindObject(id, base);
        collection->elements.push_back(static_cast<Data::AbstractData*>(record ? record : Make(id, base)));
    }
    // The plain base class has no fields beyond the ones read above, and WriteCollection adds none
    // for it either.
    if (&type == &Data::AbstractDataCollection::StaticType)
        return IsGood();
    return ReadFields(type, collection) && IsGood();
}

} // namespace Utils
