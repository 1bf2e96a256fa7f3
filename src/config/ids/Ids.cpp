#include "config/ids/Ids.h"

#include "config/model/AbstractDataCollection.h"
#include "config/model/AbstractEnum.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

namespace Data {

namespace {

template <class T>
constexpr std::uint8_t wireSize = 2;
template <>
constexpr std::uint8_t wireSize<ClanShopItemDataId> = 4;

#define WIDTH(Name, bytes)                                                                                             \
    template <>                                                                                                        \
    constexpr std::uint8_t wireSize<Name> = bytes;
DATA_ENUMS(WIDTH)
#undef WIDTH

} // namespace

template <class T>
const Engine::Field TypedValue<T>::reflectedFields[] = {FIELD(_value)};

template <class T>
constinit const Engine::Type TypedValue<T>::StaticType{.name = Engine::NameOf<T>(),
                                                       .kind = Engine::Kind::Class,
                                                       .wireSize = wireSize<T>,
                                                       .size = sizeof(T),
                                                       .fields = reflectedFields,
                                                       .fieldCount = 1};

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

template <class T>
AbstractEnum* EnumValue<T>::Source() {
    static constinit const Engine::WorldLocal<AbstractEnum*> known;
    AbstractEnum*& source = *known;
    if (!source) [[unlikely]]
        source = IdentifiersScheme::GetSourceByValueType(T::StaticType);
    return source;
}

template <class T>
bool EnumValue<T>::Validate(int value) {
    const AbstractEnum* source = Source();
    return value == 0 || (source && source->Contains(value));
}

template <class T>
std::string EnumValue<T>::GetName() const {
    if (AbstractEnum::IsNoneValue(this->Value()))
        return "NONE";
    const AbstractEnum* source = Source();
    return source ? source->GetElementNameByValue(this->Value(), false) : "";
}

template <class T>
std::string EnumValue<T>::ToString() const {
    const std::string name = GetName();
    return Engine::Format("{0} |> {1}", name.empty() ? "INVALID" : name, this->Value());
}

#define INSTANTIATE(Id, ...)                                                                                           \
    template class TypedValue<Id>;                                                                                     \
    template class DataId<Id>;
DATA_IDS(INSTANTIATE)
INSTANTIATE(KitBundleViewTemplateId)
INSTANTIATE(EventLeaderboardId)
INSTANTIATE(PopupMessageId)
#undef INSTANTIATE

#define INSTANTIATE(Name, bytes)                                                                                       \
    template class TypedValue<Name>;                                                                                   \
    template class EnumValue<Name>;
DATA_ENUMS(INSTANTIATE)
#undef INSTANTIATE

} // namespace Data
