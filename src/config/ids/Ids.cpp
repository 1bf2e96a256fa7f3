/*
 * Gives authored enumeration values their wire widths, their checks and their readable names, and
 * instantiates the templates that Ids.h declares extern. Validate and GetName both go through
 * Source, which finds the enumeration asset by the value's type.
 */
#include "config/ids/IdSource.h"
#include "config/model/AbstractEnum.h"
#include "engine/base/Format.h"

namespace Data {

#define WIDTH(Name, bytes)                                                                                             \
    template <>                                                                                                        \
    constexpr std::uint8_t wireSize<Name> = bytes;
// A specialisation has to be declared before anything instantiates wireSize for that name, so this
// stays above the instantiations.
DATA_ENUMS(WIDTH)
#undef WIDTH

template <class T>
AbstractEnum* EnumValue<T>::Source() {
    static constinit const Engine::WorldLocal<AbstractEnum*> known;
    AbstractEnum*& source = *known;
    // Only a found source is remembered: after a null the next call searches again.
    if (!source) [[unlikely]]
        source = IdentifiersScheme::GetSourceByValueType(T::StaticType);
    return source;
}

template <class T>
bool EnumValue<T>::Validate(int value) {
    const AbstractEnum* source = Source();
    // Without a source only 0 passes, whereas IsKnownValue accepts a value that it has nothing to
    // check against.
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
    // A 7 without a member gives "INVALID |> 7", and 0 gives "NONE |> 0".
    return Engine::Format("{0} |> {1}", name.empty() ? "INVALID" : name, this->Value());
}

// These name no records yet.
template class TypedValue<EventLeaderboardId>;
template class DataId<EventLeaderboardId>;
template class TypedValue<PopupMessageId>;
template class DataId<PopupMessageId>;

#define INSTANTIATE(Name, bytes)                                                                                       \
    template class TypedValue<Name>;                                                                                   \
    template class EnumValue<Name>;
DATA_ENUMS(INSTANTIATE)
#undef INSTANTIATE

} // namespace Data
