#pragma once

#include "engine/object/Object.h"

namespace Engine {

// Configuration that ships with the application and stays for the whole run. It may be changed in place, so plain
// pointers to it remain good.
class ConfigAsset : public Object {
    REFLECTED(ConfigAsset)

public:
    // An empty asset, all fields at their defaults; null when the class is abstract or no configuration asset.
    static ConfigAsset* Create(const Type& type);

    template <class T>
    static T& Create() {
        return static_cast<T&>(*Create(T::StaticType));
    }

    // After the asset was created or read from its file.
    virtual void OnEnable() {}
};

} // namespace Engine
