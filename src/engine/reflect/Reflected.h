#pragma once

namespace Engine {

struct Type;
struct Field;

// Base of classes that are created by name and held by their base: every Object, and plain polymorphic records.
// It must be the first base of the class, so that both share one address.
class Reflected {
public:
    virtual ~Reflected() = default;
    virtual const Type& GetType() const = 0;
};

// How many values from the first on are looked at for names. Specialize for enumerations that reach further, where they
// are declared.
template <class E>
inline constexpr int EnumReach = 128;

} // namespace Engine

// Goes first into a class whose fields are listed in its .cpp with REFLECT. Everything after it is public until the
// class says otherwise.
#define REFLECTED(C)                                                                                                   \
public:                                                                                                                \
    static const ::Engine::Type StaticType;                                                                            \
    static const ::Engine::Field reflectedFields[];                                                                    \
    using Self = C;                                                                                                    \
    const ::Engine::Type& GetType() const override {                                                                   \
        return StaticType;                                                                                             \
    }

// The same for a plain value that is never held by a base.
#define REFLECTED_RECORD(C)                                                                                            \
    static const ::Engine::Type StaticType;                                                                            \
    static const ::Engine::Field reflectedFields[];                                                                    \
    using Self = C;
