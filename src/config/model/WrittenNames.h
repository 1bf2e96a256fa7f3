#pragma once

#include "engine/base/Function.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {
class Json;
struct Field;
struct Type;
} // namespace Engine

namespace Data {

// What content files name: records, members of enumerations, assets, classes and texts. While one of these lives, it
// notes what is read; once everything is loaded, it knows what isn't there. Texts need their language.
class WrittenNames {
public:
    WrittenNames();
    ~WrittenNames();
    WrittenNames(const WrittenNames&) = delete;

    // Each with its file and line, and once.
    std::vector<std::string> Unknown() const;

private:
    // What may be the key of a text. Where most of a field's values are, all must be.
    struct Text {
        const Engine::Field* field;
        std::string place, text;
    };

    void Note(const Engine::Json& json, const Engine::Type& type, const Engine::Field* field, const void* record);
    void NoteText(const Engine::Json& json, const Engine::Field& field);
    // The complaint begins with the place; the question is asked at the end.
    void Add(const Engine::Json& json, std::string complaint, Engine::Function<bool()> exists);
    std::string Place(const Engine::Json& json) const;

    std::string _file; // being read
    std::vector<std::pair<std::string, Engine::Function<bool()>>> _names;
    std::vector<Text> _texts;
};

} // namespace Data
