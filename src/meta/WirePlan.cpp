#include "meta/WirePlan.h"

#include "engine/base/Log.h"
#include "meta/GZipObject.h"
#include "meta/Wire.h"

#include <algorithm>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <utility>

namespace Meta {

namespace {

using Engine::ByteReader;
using Engine::ByteWriter;
using Engine::Type;

constexpr std::size_t mostElements = 65535;
constexpr std::uint32_t mostTogether = 256; // bytes of values that are written in one go

struct Plans {
    std::recursive_mutex mutex; // a plan asks for those of its elements
    std::unordered_map<const Type*, std::unique_ptr<WirePlan>> byType;
};

} // namespace

const WirePlan& WirePlan::Of(const Type& type) {
    static Plans plans;
    std::lock_guard lock(plans.mutex);
    std::unique_ptr<WirePlan>& plan = plans.byType[&type];
    if (!plan) {
        auto made = std::make_unique<WirePlan>();
        made->Add(type, 0, {});
        // The map may have grown meanwhile.
        return *(plans.byType[&type] = std::move(made));
    }
    return *plan;
}

std::uint32_t WirePlan::Bytes(Item::Form form) {
    constexpr std::uint8_t bytes[] = {1, 1, 2, 4, 8, 1, 2, 1};
    return bytes[static_cast<std::size_t>(form)];
}

void WirePlan::AddItem(Item::Form form, std::uint32_t offset) {
    if (std::exchange(_isRowClosed, false) || _steps.empty() || _steps.back().kind != Step::Kind::Items ||
        _steps.back().bytes + Bytes(form) > mostTogether)
        _steps.push_back({.kind = Step::Kind::Items, .first = static_cast<std::uint32_t>(_items.size())});
    ++_steps.back().count;
    _steps.back().bytes += Bytes(form);
    _items.push_back({form, offset});
}

void WirePlan::AddNumber(std::uint32_t wireSize, std::uint32_t size, std::uint32_t offset) {
    using enum Item::Form;
    if (wireSize == size)
        AddItem(size == 1 ? Same1 : size == 2 ? Same2 : size == 4 ? Same4 : Same8, offset);
    else if (size == 4 && wireSize < 4)
        AddItem(wireSize == 1 ? Wide1To4 : Wide2To4, offset);
    else
        Engine::Log::Error("A number of {0} bytes can't travel as {1}", size, wireSize);
}

void WirePlan::Add(const Type& type, std::uint32_t offset, Engine::Marks marks) {
    switch (type.kind) {
    case Engine::Kind::Bool:
        AddItem(Item::Form::Flag, offset);
        return;
    case Engine::Kind::Float:
    case Engine::Kind::Int:
    case Engine::Kind::UInt:
        AddNumber(marks.Has(OneByte) ? 1 : marks.Has(TwoBytes) ? 2 : type.size, type.size, offset);
        return;
    case Engine::Kind::Enum: // its low byte
        if (type.size == 4 && type.element->kind == Engine::Kind::Int)
            AddItem(Item::Form::Signed1To4, offset);
        else
            AddNumber(1, type.size, offset);
        return;
    case Engine::Kind::String:
        _steps.push_back({.kind = Step::Kind::Text, .offset = offset});
        return;
    case Engine::Kind::List:
    case Engine::Kind::Optional:
        _steps.push_back({.kind = type.kind == Engine::Kind::List ? Step::Kind::List : Step::Kind::Optional,
                          .hasLongCount = marks.Has(LongCount),
                          .offset = offset,
                          .type = &type,
                          .element = &Of(*type.element)});
        return;
    case Engine::Kind::Class:
        if (type.wireSize != 0) // a typed id
            AddNumber(type.wireSize, type.size, offset);
        else if (&type == &GZipObject::StaticType)
            _steps.push_back({.kind = Step::Kind::Document, .offset = offset});
        else
            AddFields(type, offset);
        return;
    case Engine::Kind::Owned: // as if it stood in the record itself
        _steps.push_back({.kind = Step::Kind::Owned, .offset = offset, .type = &type, .element = &Of(*type.element)});
        return;
    case Engine::Kind::Reference:
        Engine::Log::Error("{0} can't travel", type.name);
        return;
    }
}

void WirePlan::AddFields(const Type& type, std::uint32_t offset) {
    if (type.base)
        AddFields(*type.base, offset);
    for (std::uint32_t i = 0; i < type.fieldCount; ++i) {
        const Engine::Field& field = type.fields[i];
        if (!field.marks.when) {
            Add(*field.type, offset + field.offset, field.marks);
            continue;
        }
        const std::size_t condition = _steps.size();
        _steps.push_back({.kind = Step::Kind::Condition, .offset = offset, .when = field.marks.when});
        Add(*field.type, offset + field.offset, field.marks);
        _steps[condition].count = static_cast<std::uint32_t>(_steps.size() - condition - 1);
        _isRowClosed = true; // the next field is not part of what the condition covers
    }
}

template <class OnWire, class Kept>
static const char* Take(const char* bytes, std::byte* value) {
    OnWire number;
    std::memcpy(&number, bytes, sizeof number);
    const Kept kept = static_cast<Kept>(number);
    std::memcpy(value, &kept, sizeof kept);
    return bytes + sizeof number;
}

void WirePlan::ReadItems(const char* bytes, const Step& step, std::byte* record) const {
    using enum Item::Form;
    const Item* item = _items.data() + step.first;
    for (const Item* end = item + step.count; item != end; ++item) {
        std::byte* value = record + item->offset;
        switch (item->form) {
        case Flag:
            *reinterpret_cast<bool*>(value) = *bytes++ != 0;
            break;
        case Same1:
            bytes = Take<std::uint8_t, std::uint8_t>(bytes, value);
            break;
        case Same2:
            bytes = Take<std::uint16_t, std::uint16_t>(bytes, value);
            break;
        case Same4:
            bytes = Take<std::uint32_t, std::uint32_t>(bytes, value);
            break;
        case Same8:
            bytes = Take<std::uint64_t, std::uint64_t>(bytes, value);
            break;
        case Wide1To4:
            bytes = Take<std::uint8_t, std::uint32_t>(bytes, value);
            break;
        case Wide2To4:
            bytes = Take<std::uint16_t, std::uint32_t>(bytes, value);
            break;
        case Signed1To4:
            bytes = Take<std::int8_t, std::int32_t>(bytes, value);
            break;
        }
    }
}

template <std::size_t size>
static std::uint8_t* Put(std::uint8_t* bytes, const std::byte* value) {
    std::memcpy(bytes, value, size);
    return bytes + size;
}

std::uint8_t* WirePlan::WriteItems(std::uint8_t* bytes, const Step& step, const std::byte* record) const {
    const Item* item = _items.data() + step.first;
    for (const Item* end = item + step.count; item != end; ++item) {
        const std::byte* value = record + item->offset;
        switch (Bytes(item->form)) {
        case 1:
            bytes = Put<1>(bytes, value);
            break;
        case 2:
            bytes = Put<2>(bytes, value);
            break;
        case 4:
            bytes = Put<4>(bytes, value);
            break;
        default:
            bytes = Put<8>(bytes, value);
        }
    }
    return bytes;
}

void WirePlan::ReadList(ByteReader& reader, const Step& step, void* list) const {
    const std::size_t count = step.hasLongCount ? reader.Read<std::uint32_t>() : reader.Read<std::uint16_t>();
    const std::uint32_t elementBytes = step.element->FixedBytes();
    // Each element takes a byte at least, so a greater count is a lie.
    if (count > reader.Left() / std::max(elementBytes, 1u)) {
        reader.Fail();
        return;
    }
    const std::size_t size = step.type->element->size;
    auto* element = static_cast<std::byte*>(step.type->holder->resize(list, count));
    if (elementBytes == 0) {
        for (std::size_t i = 0; i < count && !reader.HasFailed(); ++i, element += size)
            step.element->Read(reader, element);
        return;
    }
    const char* bytes = reader.Take(count * elementBytes).data();
    if (elementBytes == size && step.element->_items.size() == 1 && step.type->element->kind != Engine::Kind::Bool) {
        if (count != 0)
            std::memcpy(element, bytes, count * size);
        return;
    }
    for (std::size_t i = 0; i < count; ++i, element += size, bytes += elementBytes)
        step.element->ReadItems(bytes, step.element->_steps[0], element);
}

bool WirePlan::WriteList(ByteWriter& writer, const Step& step, const void* list) const {
    const std::size_t count = step.type->holder->count(list);
    if (step.hasLongCount)
        writer.Write(static_cast<std::uint32_t>(count));
    else if (count <= mostElements)
        writer.Write(static_cast<std::uint16_t>(count));
    else
        return false;
    const auto* element = static_cast<const std::byte*>(step.type->holder->get(list));
    if (const std::uint32_t elementBytes = step.element->FixedBytes(); elementBytes != 0) {
        std::vector<std::uint8_t> bytes(count * elementBytes);
        std::uint8_t* next = bytes.data();
        for (std::size_t i = 0; i < count; ++i, element += step.type->element->size)
            next = step.element->WriteItems(next, step.element->_steps[0], element);
        writer.Write(bytes.data(), bytes.size());
        return true;
    }
    for (std::size_t i = 0; i < count; ++i, element += step.type->element->size)
        if (!step.element->Write(writer, element))
            return false;
    return true;
}

void WirePlan::Read(ByteReader& reader, void* value) const {
    auto* record = static_cast<std::byte*>(value);
    const Step* const end = _steps.data() + _steps.size();
    for (const Step* next = _steps.data(); next < end; ++next) {
        const Step& step = *next;
        std::byte* at = record + step.offset;
        switch (step.kind) {
        case Step::Kind::Items:
            if (const char* bytes = reader.Take(step.bytes).data())
                ReadItems(bytes, step, record);
            continue;
        case Step::Kind::Condition:
            if (!step.when(at))
                next += step.count;
            continue;
        case Step::Kind::Text:
            *reinterpret_cast<std::string*>(at) = BinaryReaderExtension::ReadStr(reader);
            break;
        case Step::Kind::List:
            ReadList(reader, step, at);
            break;
        case Step::Kind::Optional:
            if (void* held = step.type->holder->resize(at, reader.Read<std::uint8_t>() != 0))
                step.element->Read(reader, held);
            break;
        case Step::Kind::Owned:
            step.element->Read(reader, step.type->holder->get(at));
            break;
        case Step::Kind::Document:
            reinterpret_cast<GZipObject*>(at)->Read(reader);
            break;
        }
        if (reader.HasFailed())
            return;
    }
}

bool WirePlan::Write(ByteWriter& writer, const void* value) const {
    const auto* record = static_cast<const std::byte*>(value);
    for (std::size_t i = 0; i < _steps.size(); ++i) {
        const Step& step = _steps[i];
        const std::byte* at = record + step.offset;
        switch (step.kind) {
        case Step::Kind::Items: {
            std::uint8_t bytes[mostTogether];
            WriteItems(bytes, step, record);
            writer.Write(bytes, step.bytes);
            break;
        }
        case Step::Kind::Condition:
            if (!step.when(at))
                i += step.count;
            break;
        case Step::Kind::Text:
            if (!BinaryWriterExtensions::WriteStr(writer, *reinterpret_cast<const std::string*>(at)))
                return false;
            break;
        case Step::Kind::List:
            if (!WriteList(writer, step, at))
                return false;
            break;
        case Step::Kind::Optional: {
            const void* held = step.type->holder->get(at);
            writer.Write(held != nullptr);
            if (held && !step.element->Write(writer, held))
                return false;
            break;
        }
        case Step::Kind::Owned:
            if (!step.element->Write(writer, step.type->holder->get(at)))
                return false;
            break;
        case Step::Kind::Document:
            reinterpret_cast<const GZipObject*>(at)->Write(writer);
            break;
        }
    }
    return true;
}

} // namespace Meta
