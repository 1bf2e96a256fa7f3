#pragma once

#include "engine/base/Function.h"
#include "engine/world/World.h"

namespace Meta::Mock {

// Where the developers' mock tool finds the running client.
class GettersStorage {
public:
    template <class Interface>
    static void SetGetter(Engine::Function<Interface*()> getter) {
        *_getter<Interface> = std::move(getter);
    }

    // None while nobody has registered.
    template <class Interface>
    static Interface* GetInstance() {
        const auto& getter = *_getter<Interface>;
        return getter ? getter() : nullptr;
    }

private:
    template <class Interface>
    static inline constinit const Engine::WorldLocal<Engine::Function<Interface*()>> _getter;
};

} // namespace Meta::Mock
