#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"

#include <string>

namespace Utils {

// What the game can't do without: the assets of which it ships one of each class.
class ShippedAssets {
public:
    using Finder = Engine::ConfigAsset* (*)();

    // The classes whose asset the content lacks, for a message; empty when it is whole.
    static std::string Missing();

protected:
    static bool Require(const Engine::Type& type, Finder find);
    // Ends the program with a message.
    [[noreturn]] static void EndWithout(const Engine::Type& type);
};

// Gives class T its one asset, which T::FindShipped looks for.
template <class T>
class ShippedOnce : ShippedAssets {
public:
    static T& Instance() {
        static_cast<void>(_isRequired);
        T*& instance = *_instance;
        if (!instance) [[unlikely]] {
            instance = static_cast<T*>(T::FindShipped());
            if (!instance)
                EndWithout(T::StaticType);
        }
        return *instance;
    }

    // Only for who may run before the content is there.
    static bool HasInstance() { return *_instance || T::FindShipped(); }

private:
    static inline constinit const Engine::WorldLocal<T*> _instance;
    static inline const bool _isRequired = Require(T::StaticType, &T::FindShipped);
};

} // namespace Utils
