#pragma once

#include "engine/reflect/Reflect.h"

#include <vector>

namespace Meta::Mock {

// Knows the mock classes of every type of the meta protocol: all requests and events, and what their fields and the
// replies' are made of. A type Meta::Account::Hero has in content files
//     Meta::Mock::Account::HeroContainer       one value; those of requests and events send it
//     Meta::Mock::Account::HeroArrayContainer  a list
//     Meta::Mock::Account::HeroArrayModifier   changes to a list
// None of them is written anywhere: they are made from the field lists when somebody first asks.
class DataMocksCollection {
public:
    // The classes below the kind whose mocks bring or change exactly this type, in a fixed order.
    template <class Kind>
    static std::vector<const Engine::Type*> GetAvailableMockTypes(const Engine::Type& dataType) {
        return Find(Kind::StaticType, dataType);
    }
    template <class Kind>
    static bool HasMockTypes(const Engine::Type& dataType) {
        return !GetAvailableMockTypes<Kind>(dataType).empty();
    }

    // Every type that has mocks.
    static const std::vector<const Engine::Type*>& DataTypes();

    // A mock class by its name in content files.
    static const Engine::Type* FindClass(std::string_view name);

private:
    class Classes;

    static std::vector<const Engine::Type*> Find(const Engine::Type& kind, const Engine::Type& dataType);
};

} // namespace Meta::Mock
