// Builds the text tables that the client reads (Localization/*.bytes) from the texts as they are written beside them.
// Each language has a folder with a file for each part of the game; keys that begin with the same word stand in the
// same one, in alphabetical order. English has every key; the other languages may lack some and show English then.
// --complete builds nothing and fails for those, and for keys that the code names and nobody wrote. "Shared.json" holds
// by language what is needed in all languages at once, "Words.json" words that no line may break.

#include "core/text/LocalizationCacheBuilder.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/base/Bytes.h"
#include "engine/base/Format.h"
#include "engine/json/Json.h"
#include "engine/world/World.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <regex>
#include <set>
#include <stdexcept>
#include <unordered_map>
#include <vector>

namespace {

using Game::LocalizationCacheBuilder;
using Game::LocalizationData;
using Game::TextsManager;
using Meta::Language;

// The least number of arguments that fills the text; -1 for a text that is no format.
int ArgumentsOf(const std::string& text) {
    for (int count = 0; count < 10; ++count) {
        try {
            Engine::CheckFormat(text, static_cast<std::size_t>(count));
            return count;
        } catch (const Engine::FormatError&) {
        }
    }
    return -1;
}

// Thai has no blanks between words. Those that the rules of line breaking don't know are marked in the texts.
class WholeWords {
public:
    explicit WholeWords(const Engine::Json& words) {
        for (const Engine::Json& word : words.Items())
            _words.push_back(Engine::ToUtf16(word.AsString()));
    }

    std::string MarkIn(const std::string& text) const {
        if (_words.empty())
            return text;
        constexpr char16_t mayBreak = u'\u200B', mayNotBreak = u'\u2060';
        const std::u16string plain = Engine::ToUtf16(text);
        std::u16string marked;
        for (std::size_t i = 0; i < plain.size();) {
            const auto word = std::ranges::find_if(_words, [&](const std::u16string& candidate) {
                return plain.compare(i, candidate.size(), candidate) == 0;
            });
            if (word == _words.end()) {
                marked += plain[i++];
                continue;
            }
            const std::size_t end = i + word->size();
            if (i > 0 && IsThai(plain[i - 1]))
                marked += mayBreak;
            marked += plain[i++];
            for (; i < end; ++i) {
                // A vowel that is written first belongs to the letter behind it.
                if ((IsConsonant(plain[i]) || IsFirstVowel(plain[i])) && !IsFirstVowel(plain[i - 1]))
                    marked += mayNotBreak;
                marked += plain[i];
            }
            if (end < plain.size() && IsThai(plain[end]))
                marked += mayBreak;
        }
        return Engine::ToUtf8(marked);
    }

private:
    static bool IsThai(char16_t letter) { return letter >= 0x0E00 && letter < 0x0E80; }
    static bool IsConsonant(char16_t letter) { return letter > 0x0E00 && letter < 0x0E2F; }
    static bool IsFirstVowel(char16_t letter) { return letter >= 0x0E40 && letter < 0x0E45; }

    std::vector<std::u16string> _words;
};

// "shop" of "shop_bundle_name": what decides in which file a text stands.
std::string_view FirstWord(std::string_view key) {
    return key.substr(0, key.find('_'));
}

class Texts {
public:
    void Add(Language language, const Engine::Json& texts, const std::string& file, const WholeWords& words) {
        for (const auto& [key, text] : texts.Members()) {
            const auto fail = [&](std::string_view reason) {
                const std::string line = text.Line() > 0 ? Engine::Format(", line {0}", text.Line()) : ""; // else new
                throw std::runtime_error(Engine::Format("{0}{1}: \"{2}\" {3}", file, line, key, reason));
            };
            LocalizationData fresh(key);
            const auto [place, isNew] = _places.try_emplace(fresh.keyHash, _records.size());
            if (isNew)
                _records.push_back(fresh);
            LocalizationData& record = _records[place->second];
            if (record.key != key)
                fail("can't be told from \"" + record.key + "\": choose another key");
            if (record.TryGetValue(language))
                fail("stands there twice");
            const std::string name = std::filesystem::path(file).filename().string();
            const std::string& home = _files.try_emplace(std::string(FirstWord(key)), name).first->second;
            if (home != name && name != "Shared.json")
                fail("belongs to " + home + ", as all texts that begin with this word");
            const std::string* english = record.TryGetValue(Language::English);
            if (!english && language != Language::English)
                fail("has no English text");
            const int arguments = ArgumentsOf(text.AsString());
            if (!text.IsString() || arguments < 0 || (english && arguments > ArgumentsOf(*english)))
                fail("has braces that can't be filled in");
            record.SetValue(language, words.MarkIn(text.AsString()));
        }
    }

    const std::vector<LocalizationData>& Records() const { return _records; }

    // Whether every language has every text; tells which ones are missing.
    bool IsComplete(const std::vector<Language>& languages) const {
        bool isComplete = true;
        for (const LocalizationData& record : _records) {
            std::string lacking;
            for (const Language language : languages)
                if (!record.TryGetValue(language))
                    lacking += (lacking.empty() ? "" : ", ") + TextsManager::GetLanguageName(language);
            if (lacking.empty())
                continue;
            std::fprintf(stderr, "\"%s\" is missing in %s\n", record.key.c_str(), lacking.c_str());
            isComplete = false;
        }
        return isComplete;
    }

    // Whether all keys are there that the code names where it asks for a text.
    bool HasNamedKeys(const std::filesystem::path& source) const {
        const std::regex call(R"re(\b(?:GetText|GetTextFormat|Say)\(\s*"([a-z0-9_]+|[^"\\.]* [^"\\]*)"\s*[,)])re");
        bool hasAll = true;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
            if (entry.path().extension() != ".cpp")
                continue;
            std::ifstream file(entry.path(), std::ios::binary);
            const std::string code{std::istreambuf_iterator<char>(file), {}};
            for (std::sregex_iterator found(code.begin(), code.end(), call), end; found != end; ++found) {
                const std::string key = (*found)[1];
                if (_places.contains(LocalizationData(key).keyHash))
                    continue;
                std::fprintf(stderr, "%s asks for \"%s\", which nobody wrote\n", entry.path().c_str(), key.c_str());
                hasAll = false;
            }
        }
        return hasAll;
    }

private:
    std::vector<LocalizationData> _records;
    std::unordered_map<std::int32_t, std::size_t> _places;
    std::map<std::string, std::string> _files; // by the first word of their keys
};

// What is to be written, by file. It counts already, so that nothing is written before all of it was looked at.
std::map<std::string, Engine::Json> changedFiles;

Engine::Json ReadTexts(const std::string& file) {
    if (const auto changed = changedFiles.find(file); changed != changedFiles.end())
        return changed->second;
    std::string bytes, error;
    if (!Engine::Resources::LoadBytes(file, bytes))
        return {};
    Engine::Json texts = Engine::Json::Parse(bytes, &error);
    if (!error.empty() || !texts.IsObject())
        throw std::runtime_error(Engine::Format("{0}: {1}", file, error.empty() ? "no list of texts" : error));
    return texts;
}

std::set<std::string> FilesOf(const std::string& language) {
    std::set<std::string> files;
    const std::filesystem::path folder = std::filesystem::path(Engine::Assets::Folder()) / "resources/Localization";
    if (std::filesystem::exists(folder / language))
        for (const auto& entry : std::filesystem::directory_iterator(folder / language))
            files.insert("Localization/" + language + "/" + entry.path().filename().string());
    for (const auto& [file, texts] : changedFiles)
        if (file.starts_with("Localization/" + language + "/"))
            files.insert(file);
    return files;
}

Texts ReadAllTexts() {
    Texts texts;
    const std::string sharedFile = "Localization/Shared.json";
    const Engine::Json shared = ReadTexts(sharedFile), allWords = ReadTexts("Localization/Words.json");
    // English is the first language, so that the others can be compared with it.
    for (const Language language : TextsManager::Languages()) {
        const std::string name = TextsManager::GetLanguageName(language);
        const WholeWords words(allWords[name]);
        for (const std::string& file : FilesOf(name))
            texts.Add(language, ReadTexts(file), file, words);
        texts.Add(language, shared[name], sharedFile, words);
    }
    return texts;
}

void CheckIsComplete(const Texts& texts) {
    if (!texts.IsComplete(TextsManager::Languages()))
        throw std::runtime_error("These languages show English there until somebody writes the texts.");
    if (!texts.HasNamedKeys(std::filesystem::path(Engine::Assets::Folder()) / "../src"))
        throw std::runtime_error("Players would read the keys.");
}

void BuildTables(const Texts& texts) {
    for (const Language language : TextsManager::Languages())
        LocalizationCacheBuilder::BuildLanguageData(language, texts.Records());
    LocalizationCacheBuilder::BuildSharedLanguageData(texts.Records());
}

// The file in which such a key stands, "Shop.json". Whoever begins with a new word says "Shop/newword_title".
std::string FileFor(std::string& key) {
    if (const std::size_t slash = key.find('/'); slash != std::string::npos) {
        const std::string file = key.substr(0, slash) + ".json";
        key.erase(0, slash + 1);
        return file;
    }
    for (const std::string& file : FilesOf("English")) {
        const Engine::Json texts = ReadTexts(file);
        if (std::ranges::any_of(texts.Members(),
                                [&](const auto& text) { return FirstWord(text.first) == FirstWord(key); }))
            return std::filesystem::path(file).filename().string();
    }
    throw std::runtime_error("no text begins like \"" + key + "\" yet: say in which file it belongs, as in Shop/" +
                             key);
}

// Writes a text in the languages that are named, each as "German=Weiter". An empty one is taken out.
void WriteText(std::string key, const std::vector<std::string_view>& texts) {
    const std::string file = FileFor(key);
    for (const std::string_view text : texts) {
        const std::string language(text.substr(0, text.find('=')));
        if (language.size() == text.size() || FilesOf(language).empty())
            throw std::runtime_error("\"" + std::string(text) +
                                     "\" doesn't begin with a language, as German=Weiter does");
        const std::string path = "Localization/" + language + "/" + file;
        const Engine::Json before = ReadTexts(path);
        std::map<std::string, Engine::Json> sorted(before.Members().begin(), before.Members().end());
        sorted[key] = text.substr(language.size() + 1);
        if (sorted[key].AsString().empty())
            sorted.erase(key);
        Engine::Json all = Engine::Json::Object();
        for (const auto& [other, value] : sorted)
            all.Set(other, value);
        changedFiles[path] = std::move(all);
    }
    const Texts all = ReadAllTexts(); // refuses what can't stand there
    for (const auto& [path, changed] : changedFiles)
        std::ofstream(Engine::Assets::Folder() + "/resources/" + path, std::ios::binary)
            << changed.ToText(true) << '\n';
    CheckIsComplete(all);
}

} // namespace

int main(int argc, char** argv) {
    std::vector<std::string_view> arguments(argv + 1, argv + argc);
    const std::string_view option = arguments.size() > 1 ? arguments[0] : "";
    const bool mustBeComplete = option == "--complete" && arguments.size() == 2;
    const bool writes = option == "--write" && arguments.size() > 3;
    if (arguments.size() != 1 && !mustBeComplete && !writes) {
        std::fprintf(stderr, "usage: text_tables [--complete] CONTENT_FOLDER\n"
                             "       text_tables --write CONTENT_FOLDER KEY LANGUAGE=TEXT...\n");
        return 2;
    }
    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Assets::SetFolder(std::string(arguments[option.empty() ? 0 : 1]));
    try {
        if (writes)
            WriteText(std::string(arguments[2]), {arguments.begin() + 3, arguments.end()});
        else if (mustBeComplete)
            CheckIsComplete(ReadAllTexts());
        else
            BuildTables(ReadAllTexts());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
