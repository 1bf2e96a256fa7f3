#pragma once

#include "engine/reflect/Reflected.h"

#include <cstdint>
#include <string>

namespace Engine {

class Object;

// Outlives the object it speaks of, for as long as a reference asks. Main thread only.
struct LifeSign {
    Object* object = nullptr;
    std::uint32_t watchers = 0;
};

// Base of everything the engine hands out by reference: scene objects, components and assets.
class Object : public Reflected {
    REFLECTED(Object)

public:
    Object();
    ~Object() override;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    // Unique within the process and rising in the order of creation.
    std::uint64_t GetInstanceId() const { return _instanceId; }

    // What diagnostic texts show: the name followed by the class in parentheses.
    virtual std::string ToString() const;

    std::string name;

private:
    friend class LifeWatch;

    std::uint64_t _instanceId;
    LifeSign* _life = nullptr;
};

// The untyped half of Ref.
class LifeWatch {
public:
    LifeWatch() = default;
    explicit LifeWatch(const Object* object);
    LifeWatch(const LifeWatch& other) : _life(other._life) {
        if (_life)
            ++_life->watchers;
    }
    LifeWatch(LifeWatch&& other) noexcept : _life(other._life) { other._life = nullptr; }
    LifeWatch& operator=(LifeWatch other) noexcept {
        LifeSign* mine = _life;
        _life = other._life;
        other._life = mine;
        return *this;
    }
    ~LifeWatch() { Release(); }

    bool IsAlive() const { return _life && _life->object; }
    Object* Get() const { return _life ? _life->object : nullptr; }

private:
    void Release();

    LifeSign* _life = nullptr;
};

} // namespace Engine
