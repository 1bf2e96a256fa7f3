/*
 * Collects the names that content files write down and later tells which of them lead nowhere.
 * While a WrittenNames exists, the content reader calls it for what it reads; Note sorts this by
 * type into ids, asset references and texts, and stores a complaint together with a question to
 * ask later. Unknown then asks the questions, so it has to be called after the content was read.
 * Texts of unclear meaning are kept apart and judged by the other texts of their field.
 */
#include "config/model/WrittenNames.h"

#include "config/ids/IdentifiersScheme.h"
#include "core/text/StringDataParser.h"
#include "core/text/TextsManager.h"
#include "engine/assets/AssetReference.h"
#include "engine/assets/Assets.h"
#include "engine/assets/ContentReader.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <filesystem>
#include <unordered_map>

namespace Data {

namespace {

namespace Files = std::filesystem;

// A name such as "_titleKey" marks a text of the language; the two exceptions end in "Key" as well
// but hold keys for code.
bool IsTextKey(std::string_view field) {
    const bool isForCode = field == "_analyticsKey" || field == "_prefsKey";
    return (field.ends_with("Key") && !isForCode) || field.ends_with("_textPhrase");
}

// A text of the language, or a live value of the game.
bool HasText(const std::string& key) {
    return Utils::StringDataParser::IsLiveValue(key) ||
           Game::TextsManager::IsLocalizedText(Game::TextsManager::PrepareKey(key));
}

// Content writes classes with dots: "Game.Shop.Offer" is looked up as "Game::Shop::Offer".
bool HasClass(std::string name) {
    for (std::size_t dot = name.find('.'); dot != std::string::npos; dot = name.find('.'))
        name.replace(dot, 1, "::");
    return Engine::Type::Find(name);
}

// Also answers for names that no file can have.
bool IsInContent(const std::string& name) {
    // With the error code, exists reports a failure as false and doesn't throw.
    std::error_code error;
    return Files::exists(Files::path(Engine::Assets::Folder()) / name, error);
}

// Broken ones are there, and have told their mistakes.
bool HasAsset(const std::string& path) {
    return Engine::Assets::Exists(path) || IsInContent(path + ".json");
}

// When the file itself can't be read, the part counts as present, so one broken file doesn't bring
// a complaint for each reference into it.
bool HasPart(const std::string& file, const std::string& path) {
    return !Engine::Assets::Read(file) || Engine::Assets::Read(path);
}

// Text fields may hold a path, too, some with the file's ending.
bool LeadsIntoContent(std::string_view text) {
    // Only the first folder must exist, so "Heroes/Swrod" still counts as a path if there is a
    // folder Heroes, and the misspelt rest gets reported. A space marks the text as prose.
    const std::size_t slash = text.find('/');
    std::error_code error;
    return slash != std::string_view::npos && slash > 0 && text.find(' ') == std::string_view::npos &&
           Files::is_directory(Files::path(Engine::Assets::Folder()) / text.substr(0, slash), error);
}

bool HasFile(const std::string& path) {
    return HasAsset(path) || IsInContent(path);
}

// One that was written just now is known after the next build, which makes tables of all texts.
std::string MissingText(std::string_view key) {
    return Engine::Format("there is no text \"{0}\" in the last build", key);
}

} // namespace

WrittenNames::WrittenNames() {
    Engine::ContentReader::SetWitness([this](const Engine::ContentReader& reader, const Engine::Json& json,
                                             const Engine::Type& type, const Engine::Field* field, const void* record) {
        // Set before Note, because Place puts this path into the complaints.
        _file = reader.Path();
        Note(json, type, field, record);
    });
}

WrittenNames::~WrittenNames() {
    // The witness holds a pointer to this object and must not outlive it.
    Engine::ContentReader::SetWitness({});
}

void WrittenNames::Note(const Engine::Json& json, const Engine::Type& type, const Engine::Field* field,
                        const void* record) {
    if (type.wireSize != 0) {
        const int id = *static_cast<const std::int32_t*>(record);
        Add(json, Engine::Format("there is no {0} {1}", type.SimpleName(), id),
            [&type, id] { return IdentifiersScheme::IsKnownValue(type, id); });
    } else if (type.IsA(Engine::AssetReference::StaticType)) {
        const auto& reference = *static_cast<const Engine::AssetReference*>(record);
        const std::string file = reference.AssetGuid(), part = reference.SubObjectName();
        // A part is addressed behind a hash sign, as in "Heroes/Sword#Blade".
        const std::string path = part.empty() ? file : file + "#" + part;
        // An empty reference is allowed and leaves nothing to ask. The question copies its
        // strings, since it is asked long after these locals are gone.
        if (!file.empty())
            Add(json, Engine::Format("there is no asset \"{0}\"", path),
                [=] { return HasAsset(file) && (part.empty() || HasPart(file, path)); });
    } else if (field && json.IsString() && field->type->kind == Engine::Kind::String) {
        NoteText(json, *field);
    } else if (field && field->type->kind == Engine::Kind::List && field->type->element->kind == Engine::Kind::String) {
        for (const Engine::Json& item : json.Items())
            NoteText(item, *field);
    }
}

void WrittenNames::NoteText(const Engine::Json& json, const Engine::Field& field) {
    const std::string text = json.AsString();
    if (text.empty())
        return;
    // The field's name decides before the content does: a text "Game.Title" in a key field is
    // looked up as a text and not as a class.
    if (IsTextKey(field.name))
        Add(json, MissingText(text), [text] { return HasText(text); });
    else if (text.starts_with("Game."))
        Add(json, Engine::Format("there is no class \"{0}\"", text), [text] { return HasClass(text); });
    else if (LeadsIntoContent(text))
        Add(json, Engine::Format("there is no file \"{0}\"", text), [text] { return HasFile(text); });
    else
        _texts.push_back({&field, Place(json), text});
}

void WrittenNames::Add(const Engine::Json& json, std::string complaint, Engine::Function<bool()> exists) {
    // The place is worked out now, because _file changes with the next file that is read.
    _names.emplace_back(Place(json) + complaint, std::move(exists));
}

std::string WrittenNames::Place(const Engine::Json& json) const {
    return Engine::Format("{0}.json, line {1}: ", _file, json.Line());
}

std::vector<std::string> WrittenNames::Unknown() const {
    std::vector<std::string> unknown;
    // The questions may load more.
    for (std::size_t i = 0; i < _names.size(); ++i)
        if (const auto [complaint, exists] = _names[i]; !exists())
            unknown.push_back(complaint);
    const auto isKey = [](const Text& text) {
        return Game::TextsManager::IsLocalizedText(Game::TextsManager::PrepareKey(text.text));
    };
    const std::vector<Text> texts = _texts;
    std::unordered_map<const Engine::Field*, int> keys; // less what is none
    // Each field takes a vote: with three known keys and one unknown text it stands at 2, and the
    // unknown one is reported. At two against two it stands at 0, and the field is taken for plain
    // text.
    for (const Text& text : texts)
        keys[text.field] += isKey(text) ? 1 : -1;
    for (const Text& text : texts)
        if (keys[text.field] > 0 && !isKey(text))
            unknown.push_back(text.place + MissingText(text.text));
    return unknown;
}

} // namespace Data
