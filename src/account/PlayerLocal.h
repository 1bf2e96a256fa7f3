#pragma once

#include "account/Account.h"
#include "engine/world/World.h"

namespace Game {

// A WorldLocal for what only concerns who plays now: whoever comes after him finds it as it is at first.
template <class T>
class PlayerLocal {
public:
    constexpr PlayerLocal() = default;

    T& operator*() const { return _kept->value; }
    T* operator->() const { return &_kept->value; }

private:
    struct Kept {
        Kept() {
            Account::OnPlayerIdChanged().Add([this] { value = {}; });
        }
        T value{};
    };

    Engine::WorldLocal<Kept> _kept;
};

} // namespace Game
