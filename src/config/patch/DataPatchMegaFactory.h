#pragma once

#include <cstdint>

namespace Engine {
struct Type;
}

namespace Utils {

// Turns the class id that a patch carries beside a polymorphic object into a new object, and back.
class DataPatchMegaFactory {
public:
    static constexpr std::uint8_t UnknownClass = 255;

    static bool HasFactory(const Engine::Type& base);

    // UnknownClass, with an error logged, for a class that may not stand there.
    static std::uint8_t GetClassId(const Engine::Type& base, const Engine::Type& actual);

    // None for an abstract class, for one that isn't built yet and for an id beyond the table.
    static const Engine::Type* GetClass(const Engine::Type& base, std::uint8_t classId);

    // A new object that belongs to the caller; a configuration asset belongs to the asset store.
    static void* Create(const Engine::Type& base, std::uint8_t classId);
    static void* CreateDefault(const Engine::Type& base);
    static void* Create(const Engine::Type& actual);
};

} // namespace Utils
