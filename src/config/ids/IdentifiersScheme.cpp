/*
 * Leads from the type of an id or an authored enumeration to the asset that holds its members. Two
 * tables feed the lookups: id rows, gathered at run time through Add, and enumerator rows, fixed
 * at compile time by DATA_ENUMS. A type is matched to its row by address, the class name in the
 * row is resolved to a reflected type, and that type yields the collection or enumeration. A null
 * at one step is handed on, so IsKnownValue and GetValues try the id side first and then the
 * enumeration side.
 */
#include "config/ids/IdentifiersScheme.h"

#include "config/ids/Ids.h"
#include "config/model/AbstractDataCollection.h"
#include "config/model/AbstractEnum.h"
#include "engine/base/Format.h"

#include <algorithm>

namespace Data {

namespace Scheme {

namespace {

SerializedType WidthOf(const Engine::Type& type) {
    return type.wireSize == 1   ? SerializedType::Byte
           : type.wireSize == 2 ? SerializedType::UInt16
                                : SerializedType::UInt32;
}

} // namespace

std::string_view DataIdentifierScheme::IdentifierName() const {
    return _id->SimpleName();
}

Scheme::SerializedType DataIdentifierScheme::SerializedType() const {
    return WidthOf(*_id);
}

std::string_view EnumeratorScheme::EnumeratorName() const {
    return _value->SimpleName();
}

Scheme::SerializedType EnumeratorScheme::SerializedType() const {
    return WidthOf(*_value);
}

} // namespace Scheme

namespace {

// The vector lives inside the function so that it exists at the first call, even one made while
// the statics of another source file are being initialised.
std::vector<Scheme::DataIdentifierScheme>& Identifiers() {
    static std::vector<Scheme::DataIdentifierScheme> rows;
    return rows;
}

constexpr Scheme::EnumeratorScheme enumerators[] = {
#define ROW(Name, wireSize) {Name::StaticType, #Name "Enum"},
    DATA_ENUMS(ROW)
#undef ROW
};

} // namespace

std::span<const Scheme::DataIdentifierScheme> IdentifiersScheme::DataIdentifiers() {
    return Identifiers();
}

bool IdentifiersScheme::Add(const Scheme::DataIdentifierScheme& row) {
    auto& rows = Identifiers();
    // The upper bound keeps the rows sorted by name and puts an equal name behind those already
    // there. An insertion may move the rows, so spans and row pointers taken earlier must not be
    // used after it.
    rows.insert(std::ranges::upper_bound(rows, row.IdentifierName(), {}, &Scheme::DataIdentifierScheme::IdentifierName),
                row);
    return true;
}

std::span<const Scheme::EnumeratorScheme> IdentifiersScheme::Enumerators() {
    return enumerators;
}

const Scheme::DataIdentifierScheme* IdentifiersScheme::GetDataIdentifierSchemeByType(const Engine::Type& idType) {
    const auto row = std::ranges::find(DataIdentifiers(), &idType, [](const auto& row) { return &row.Id(); });
    return row == DataIdentifiers().end() ? nullptr : &*row;
}

const Scheme::EnumeratorScheme* IdentifiersScheme::GetEnumeratorSchemeByType(const Engine::Type& valueType) {
    const auto row = std::ranges::find_if(enumerators, [&](const auto& row) { return &row.Value() == &valueType; });
    return row == std::end(enumerators) ? nullptr : row;
}

AbstractDataCollection* IdentifiersScheme::GetCollectionByIdType(const Engine::Type& idType) {
    const auto* row = GetDataIdentifierSchemeByType(idType);
    const auto* type = row ? Engine::Type::Find(Engine::Format("Game::{0}", row->DataCollectionName())) : nullptr;
    return type ? AbstractDataCollection::GetInstanceByStorageType(*type) : nullptr;
}

AbstractEnum* IdentifiersScheme::GetSourceByValueType(const Engine::Type& valueType) {
    const auto* row = GetEnumeratorSchemeByType(valueType);
    const auto* type = row ? Engine::Type::Find(Engine::Format("Data::{0}", row->EnumeratorSourceName())) : nullptr;
    return type ? AbstractEnum::GetInstance(*type) : nullptr;
}

bool IdentifiersScheme::IsKnownValue(const Engine::Type& type, int value) {
    if (const AbstractDataCollection* collection = GetCollectionByIdType(type)) {
        // A collection may hold records of several kinds, and an id stand for one of these.
        const AbstractData* record = collection->GetItem(value);
        const Engine::Type* kind = record ? &record->GetType() : nullptr;
        // Climbs from the record's own class through its bases until a simple name fits the row,
        // so a record of a derived class counts too. The row cannot be null here, because the
        // collection was found through it.
        while (kind && kind->SimpleName() != GetDataIdentifierSchemeByType(type)->DataTypeName())
            kind = kind->base;
        // 0 has no record and would fail the climb, so it is accepted on its own.
        return AbstractData::IsNoneValue(value) || kind;
    }
    const AbstractEnum* source = GetSourceByValueType(type);
    return !source || source->Contains(value);
}

DropdownValues IdentifiersScheme::GetValues(const Engine::Type& type) {
    if (const AbstractDataCollection* collection = GetCollectionByIdType(type))
        return collection->GetDropdownValues(false, GetDataIdentifierSchemeByType(type)->DataTypeName());
    const AbstractEnum* source = GetSourceByValueType(type);
    return source ? source->GetDropdownValues() : DropdownValues();
}

} // namespace Data
