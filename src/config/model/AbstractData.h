#pragma once

#include "config/ids/Ids.h"
#include "engine/assets/ConfigAsset.h"

#include <string>

namespace Data {

class AbstractDataCollection;

// A configuration record: one hero, one weapon, one kit. Records are found by their id in the collection of their kind.
class AbstractData : public Engine::ConfigAsset {
    REFLECTED(AbstractData)

public:
    static constexpr int NONE_VALUE = 0;
    static constexpr bool IsNoneValue(int value) { return value == NONE_VALUE; }

    // The class of the collection that holds records of this kind. Classes whose records no id names say it themselves.
    virtual const Engine::Type* GetStorageType() const;
    AbstractDataCollection* GetStorage() const;
    bool IsNotInCollection() const;

    // The type under which the record is reported by name.
    virtual const Engine::Type& GetExportType() const { return GetType(); }

    std::string EditorName() const;

    int id = 0; // unique in the collection, 0 for none
    bool isAuxiliary = false;
};

} // namespace Data
