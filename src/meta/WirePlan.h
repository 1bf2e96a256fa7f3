#pragma once

#include "engine/base/Bytes.h"
#include "engine/reflect/Reflect.h"

#include <cstdint>
#include <vector>

namespace Meta {

// A type's field lists, worked out once into steps that are quick to follow. Records inside others are part of the same
// steps, and values of fixed size that stand together are taken in one go.
class WirePlan {
public:
    // Safe from any thread; the plan stays for the whole run.
    static const WirePlan& Of(const Engine::Type& type);

    bool Write(Engine::ByteWriter& writer, const void* value) const;
    void Read(Engine::ByteReader& reader, void* value) const;

private:
    // One value of fixed size: the bytes that it takes on the wire and, where they differ, those in the record.
    struct Item {
        enum class Form : std::uint8_t { Flag, Same1, Same2, Same4, Same8, Wide1To4, Wide2To4, Signed1To4 };

        Form form{};
        std::uint32_t offset = 0;
    };
    struct Step {
        enum class Kind : std::uint8_t { Items, Condition, Text, List, Optional, Owned, Document };

        Kind kind{};
        bool hasLongCount = false;
        std::uint32_t offset = 0; // Condition: of the record that it is asked about
        std::uint32_t first = 0;  // Items
        std::uint32_t count = 0;  // Items; Condition: steps to leave out when it does not hold
        std::uint32_t bytes = 0;  // Items: of all of them on the wire
        const Engine::Type* type = nullptr;
        const WirePlan* element = nullptr;
        bool (*when)(const void* record) = nullptr;
    };

    void Add(const Engine::Type& type, std::uint32_t offset, Engine::Marks marks);
    void AddFields(const Engine::Type& type, std::uint32_t offset);
    void AddNumber(std::uint32_t wireSize, std::uint32_t size, std::uint32_t offset);
    void AddItem(Item::Form form, std::uint32_t offset);
    static std::uint32_t Bytes(Item::Form form);
    // The bytes of a value when it is always the same number of them, otherwise 0.
    std::uint32_t FixedBytes() const {
        return _steps.size() == 1 && _steps[0].kind == Step::Kind::Items ? _steps[0].bytes : 0;
    }
    void ReadItems(const char* bytes, const Step& step, std::byte* record) const;
    std::uint8_t* WriteItems(std::uint8_t* bytes, const Step& step, const std::byte* record) const;
    void ReadList(Engine::ByteReader& reader, const Step& step, void* list) const;
    bool WriteList(Engine::ByteWriter& writer, const Step& step, const void* list) const;

    std::vector<Step> _steps;
    std::vector<Item> _items;
    bool _isRowClosed = false; // while it is made: the next item starts a step of its own
};

} // namespace Meta
