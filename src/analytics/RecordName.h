#pragma once

#include "config/ids/IdExtensions.h"
#include "config/model/AbstractDataCollection.h"

namespace Utils::Analitycs {

// As events name a configuration record: "NONE" for no id, empty for an unknown one, by its number when it has no name.
template <class Id>
std::string RecordName(Id id) {
    const Data::AbstractDataCollection* collection = Id::DataCollection();
    if (!collection)
        return {};
    std::string name = collection->GetElementNameByValue(id.Value(), false);
    return name.empty() && collection->GetItem(id.Value()) ? std::to_string(id.Value()) : name;
}

} // namespace Utils::Analitycs
