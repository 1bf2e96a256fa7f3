#pragma once

#include <cstdint>
#include <vector>

namespace Engine {
struct Type;
}

namespace Utils {

// How values of one type travel in data patches. It follows from the field lists and is worked out once for all types.
struct PatchForm {
    enum class Kind : std::uint8_t {
        Number, // as it lies in memory
        Flag,
        Text,
        Asset, // an asset reference by its key
        Record,
        List,
        Optional,
        Owned,
        Reference
    };

    // How a reference to an engine object travels, by the declared class.
    enum class ReferenceForm : std::uint8_t {
        Found,      // an object that ships, or none
        Patchable,  // made when it is new
        Polymorphic // made when it is new, of the class whose id stands behind
    };

    // A field, or the call that follows a record's fields. Records that lie within a record are taken apart.
    struct Step {
        const PatchForm* form = nullptr;
        std::uint32_t offset = 0;
        bool marksPresence = false;
        std::uint32_t runBytes = 0; // numbers and flags in a row, from here on
        std::uint32_t runEnd = 0;
        void (*afterRead)(void*) = nullptr;
    };

    static const PatchForm& Of(const Engine::Type& type);

    bool IsPlain() const { return kind == Kind::Number || kind == Kind::Flag; }
    // Elements of a list that can be absent, for those that are never absent need no word about it.
    bool CanBeAbsent() const;

    const Engine::Type* type = nullptr;
    Kind kind = Kind::Record;
    ReferenceForm reference = ReferenceForm::Found;
    bool hasFactory = false;
    const PatchForm* element = nullptr;
    std::vector<Step> steps;
};

} // namespace Utils
