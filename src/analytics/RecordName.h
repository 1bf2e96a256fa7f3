#pragma once

#include "config/model/AbstractDataCollection.h"

namespace Utils::Analitycs {

// As events name a configuration record: "NONE" for no id, empty for an unknown one.
template <class Id>
std::string RecordName(Id id) {
    const Data::AbstractDataCollection* collection = Id::DataCollection();
    return collection ? collection->GetElementNameByValue(id.Value(), false) : std::string();
}

} // namespace Utils::Analitycs
