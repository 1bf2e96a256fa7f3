#pragma once

#include "config/ids/IdentifiersScheme.h"
#include "config/ids/Ids.h"
#include "config/model/AbstractDataCollection.h"
#include "engine/reflect/Reflect.h"

// For the .cpp files of collections alone: what the ids of their records are made of.
namespace Data {

template <class T>
constexpr std::uint8_t wireSize = 2; // bytes on the meta protocol's wire
template <>
inline constexpr std::uint8_t wireSize<ClanShopItemDataId> = 4;

template <class T>
const Engine::Field TypedValue<T>::reflectedFields[] = {FIELD(_value)};

template <class T>
constinit const Engine::Type TypedValue<T>::StaticType{.name = Engine::NameOf<T>(),
                                                       .kind = Engine::Kind::Class,
                                                       .wireSize = wireSize<T>,
                                                       .size = sizeof(T),
                                                       .fields = reflectedFields,
                                                       .fieldCount = 1,
                                                       .create = []() -> void* { return new T; },
                                                       .destroy =
                                                           [](void* id) {
                                                               delete static_cast<T*>(id);
                                                           }};

template <class T>
AbstractDataCollection* DataId<T>::DataCollection() {
    static constinit const Engine::WorldLocal<AbstractDataCollection*> known;
    AbstractDataCollection*& collection = *known;
    if (!collection) [[unlikely]]
        collection = IdentifiersScheme::GetCollectionByIdType(T::StaticType);
    return collection;
}

template <class T>
bool DataId<T>::Validate(int value) {
    return value == 0 || T(value).GetSource();
}

template <class T>
AbstractData* DataId<T>::GetSource() const {
    const AbstractDataCollection* collection = DataCollection();
    return collection ? collection->GetItem(this->Value()) : nullptr;
}

} // namespace Data

// Says in which collection the records of an id are. It stands before the namespace:
//     DATA_ID_SOURCE(DoorId, DoorsDataCollection)
#define DATA_ID_SOURCE(Id, Collection)                                                                                 \
    template class Data::TypedValue<Data::Id>;                                                                         \
    template class Data::DataId<Data::Id>;                                                                             \
    static const bool REFLECT_JOIN(isIdKnown, __COUNTER__) =                                                           \
        Data::IdentifiersScheme::Add({Data::Id::StaticType, Engine::NameOf<Data::Id::RecordType>(), #Collection});
