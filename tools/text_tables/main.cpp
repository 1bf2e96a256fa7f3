// Builds the text tables that the client reads (Localization/*.bytes) from the texts as they are written beside them.
// Each language has a folder with a file for each part of the game; keys that begin with the same word stand in the
// same one, in alphabetical order. English has every key; the other languages may lack some and show English then.
// "Shared.json" holds by language what is needed in all languages at once, "Words.json" words that no line may break.

#include "config/patch/DataUpdateManager.h"
#include "core/text/LocalizationCacheBuilder.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/assets/ContentFolder.h"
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
#include <span>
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
    // Counts upwards, so the first number that CheckFormat accepts is the least: "{0} of {1}" is
    // refused with 0 and with 1 and gives 2.
    for (int count = 0; count < 10; ++count) {
        try {
            Engine::CheckFormat(text, static_cast<std::size_t>(count));
            return count;
        } catch (const Engine::FormatError&) {
        }
    }
    // Reached by broken braces, but also by a text that needs ten arguments or more.
    return -1;
}

// Thai has no blanks between words. Those that the rules of line breaking don't know are marked in the texts.
class WholeWords {
public:
    explicit WholeWords(const Engine::Json& words) {
        for (const Engine::Json& word : words.Items())
            _words.push_back(Engine::ToUtf16(word.AsString()));
    }

    // Goes through the text once. What belongs to no listed word is copied as it is; a listed word
    // gets joiners between its letters, and a break mark on each side where Thai touches it. In
    // UTF-16 every Thai letter is a single unit, so letters can be looked at by index.
    std::string MarkIn(const std::string& text) const {
        if (_words.empty())
            return text;
        constexpr char16_t mayBreak = u'\u200B', mayNotBreak = u'\u2060';
        const std::u16string plain = Engine::ToUtf16(text);
        std::u16string marked;
        for (std::size_t i = 0; i < plain.size();) {
            // The first word of the list that fits here wins, not the longest. Where one word
            // begins with another, the longer one must stand before it in Words.json to be found.
            const auto word = std::ranges::find_if(_words, [&](const std::u16string& candidate) {
                return plain.compare(i, candidate.size(), candidate) == 0;
            });
            if (word == _words.end()) {
                marked += plain[i++];
                continue;
            }
            const std::size_t end = i + word->size();
            // Only where Thai runs on without a gap does the border need a mark. The test of i
            // also keeps plain[i - 1] inside the text.
            if (i > 0 && IsThai(plain[i - 1]))
                marked += mayBreak;
            // Copied before the loop, so that a joiner can only fall between two letters of the
            // word.
            marked += plain[i++];
            // Vowels and tone signs that follow their letter are copied without a joiner. In เกม
            // the ก stays bare, as a first vowel stands before it, while ม gets a joiner in front.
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
    // Vowels that are written before their consonant but spoken after it.
    static bool IsFirstVowel(char16_t letter) { return letter >= 0x0E40 && letter < 0x0E45; }

    std::vector<std::u16string> _words;
};

// "shop" of "shop_bundle_name": what decides in which file a text stands.
std::string_view FirstWord(std::string_view key) {
    // A key without an underscore is its own first word, as find gives npos then. The result
    // points into the key and must not outlive it.
    return key.substr(0, key.find('_'));
}

// Gathers the texts of all languages, one record for each key, and refuses what breaks the rules
// of the files. Add has to see a key's English text before its other ones; the questions below it
// make sense once everything is added.
class Texts {
public:
    // Adds the texts of one file in one language. It throws at the first text that is refused,
    // with the record perhaps already made, so whoever catches that must give up the whole object.
    void Add(Language language, const Engine::Json& texts, const std::string& file, const WholeWords& words) {
        for (const auto& [key, text] : texts.Members()) {
            const auto fail = [&](std::string_view reason) {
                const std::string line = text.Line() > 0 ? Engine::Format(", line {0}", text.Line()) : ""; // else new
                throw std::runtime_error(Engine::Format("{0}{1}: \"{2}\" {3}", file, line, key, reason));
            };
            LocalizationData fresh(key);
            // Records are found by the hash of their key. The size is the index that a new record
            // is about to get; an index stays right when the vector grows, where a pointer would
            // not.
            const auto [place, isNew] = _places.try_emplace(fresh.keyHash, _records.size());
            if (isNew)
                _records.push_back(fresh);
            LocalizationData& record = _records[place->second];
            // Two different keys with the same hash would share one record, and one text would
            // replace the other.
            if (record.key != key)
                fail("can't be told from \"" + record.key + "\": choose another key");
            // Happens when a language has the key both in its own folder and in Shared.json, or in
            // two files of its folder.
            if (record.TryGetValue(language))
                fail("stands there twice");
            const std::string name = std::filesystem::path(file).filename().string();
            // The first file that brings a word becomes its home. Names are compared without their
            // folder, so what stands in English/Shop.json belongs into German/Shop.json as well.
            // Shared.json may hold words that are at home elsewhere, but a word that comes up
            // there first can't stand in another file later.
            const std::string& home = _files.try_emplace(std::string(FirstWord(key)), name).first->second;
            if (home != name && name != "Shared.json")
                fail("belongs to " + home + ", as all texts that begin with this word");
            // Null while English itself is added, since a second English text was refused above.
            const std::string* english = record.TryGetValue(Language::English);
            if (!english && language != Language::English)
                fail("has no English text");
            // A translation may use fewer arguments than the English text, but not more: beside
            // "{0} of {1}", "{0}" passes and "{2}", which needs three, fails.
            const int arguments = ArgumentsOf(text.AsString());
            if (!text.IsString() || arguments < 0 || (english && arguments > ArgumentsOf(*english)))
                fail("has braces that can't be filled in");
            record.SetValue(language, words.MarkIn(text.AsString()));
        }
    }

    const std::vector<LocalizationData>& Records() const { return _records; }

    // Whether every language has every text, or those; tells which ones are missing.
    bool IsComplete(const std::vector<Language>& languages, const std::set<std::string>* keys = nullptr) const {
        // Goes on after the first gap, so that one run names all of them.
        bool isComplete = true;
        for (const LocalizationData& record : _records) {
            if (keys && !keys->contains(record.key))
                continue;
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
        // Finds calls whose first argument is one whole literal: either small letters, digits and
        // underscores, or a text with a blank and no full stop before its first blank. A key that
        // is put together, as in GetText("shop_" + name), is passed over, since a comma or a
        // bracket must follow the literal.
        const std::regex call(R"re(\b(?:GetText|GetTextFormat|Say)\(\s*"([a-z0-9_]+|[^"\\.]* [^"\\]*)"\s*[,)])re");
        bool hasAll = true;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
            if (entry.path().extension() != ".cpp")
                continue;
            std::ifstream file(entry.path(), std::ios::binary);
            // Read as a whole, because a call may have its key on the next line.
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

// Gives a file as it will be after the changes so far. One that can't be loaded gives an empty
// value, not an error, so a language may lack a file and Write can begin a new one; a file that is
// there but broken throws.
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

// Joins what lies in the folder with files that exist only in changedFiles yet. The set drops
// doubles and sorts, so the order doesn't depend on the file system.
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

// Shared.json comes last within each language, so its English texts are known before the next
// language begins, and the files in the English folder are the first to claim their words.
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

constexpr const char* incomplete = "These languages show English there until somebody writes the texts.";

// The code is searched only when no text is missing. Both questions have printed their details
// before the exception sums them up.
void CheckIsComplete(const Texts& texts) {
    if (!texts.IsComplete(TextsManager::Languages()))
        throw std::runtime_error(incomplete);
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
    // Takes the file's name off the key: "Shop/newword_title" gives "Shop.json" and leaves
    // "newword_title". Whether the word is at home in another file shows later, in Texts::Add.
    if (const std::size_t slash = key.find('/'); slash != std::string::npos) {
        const std::string file = key.substr(0, slash) + ".json";
        key.erase(0, slash + 1);
        return file;
    }
    // Changes are handled in the order of their names, capitals first. Once "Shop/newword_title"
    // has its English text, "newword_text" in the same run finds its file here.
    for (const std::string& file : FilesOf("English")) {
        const Engine::Json texts = ReadTexts(file);
        if (std::ranges::any_of(texts.Members(),
                                [&](const auto& text) { return FirstWord(text.first) == FirstWord(key); }))
            return std::filesystem::path(file).filename().string();
    }
    throw std::runtime_error("no text begins like \"" + key + "\" yet: say in which file it belongs, as in Shop/" +
                             key);
}

bool IsLanguage(std::string_view name) {
    return std::ranges::any_of(TextsManager::Languages(),
                               [name](Language language) { return TextsManager::GetLanguageName(language) == name; });
}

// By key, in the languages that are named. An empty text is taken out.
using Changes = std::map<std::string, std::map<std::string, std::string>>;

// Keys, and behind each its texts as "German=Weiter".
Changes ReadWords(std::span<const std::string_view> words) {
    Changes changes;
    // Points to the texts of the latest key. Nodes of a std::map stay where they are, so later
    // keys don't move them.
    std::map<std::string, std::string>* texts = nullptr;
    for (const std::string_view word : words) {
        // Only the first sign counts: "English=1=2" gives the text "1=2", and "English=" an empty
        // one, which takes the text out.
        const std::size_t end = word.find('=');
        if (end == std::string_view::npos)
            texts = &changes[std::string(word)];
        else if (!texts || !IsLanguage(word.substr(0, end)))
            throw std::runtime_error("\"" + std::string(word) +
                                     "\" doesn't begin with a language, as German=Weiter does");
        else
            (*texts)[std::string(word.substr(0, end))] = word.substr(end + 1);
    }
    return changes;
}

// { "shop_paint_name": { "English": "Paint", "German": "Farbe" } }
Changes ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    std::string error;
    const Engine::Json all = Engine::Json::Parse(bytes, &error);
    if (!error.empty() || !all.IsObject())
        throw std::runtime_error(Engine::Format("{0}: {1}", path, error.empty() ? "no list of texts" : error));
    Changes changes;
    for (const auto& [key, texts] : all.Members())
        for (const auto& [language, text] : texts.Members()) {
            if (!IsLanguage(language) || !text.IsString())
                throw std::runtime_error(
                    Engine::Format("{0}, line {1}: \"{2}\" is no language with its text", path, text.Line(), language));
            changes[key][language] = text.AsString();
        }
    return changes;
}

void WriteFile(const std::string& path, std::string_view bytes) {
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    // Closed before the test, since bytes still in the buffer may fail only when they are flushed.
    file.close();
    if (!file)
        throw std::runtime_error(path + " can't be written");
}

// Works in three steps: it puts the changed files together in memory, reads all texts as if these
// were written, and only then writes them. The tables stay as they are until the program runs
// without an option.
void Write(const Changes& changes) {
    std::set<std::string> keys;
    for (const auto& [name, texts] : changes) {
        std::string key = name;
        const std::string file = FileFor(key);
        // Kept without the file's name, which FileFor has removed, as the records know it.
        keys.insert(key);
        if (texts.empty())
            throw std::runtime_error("\"" + key + "\" needs a text, as in English=Next");
        for (const auto& [language, text] : texts) {
            const std::string path = "Localization/" + language + "/" + file;
            // Includes earlier changes of this run, so a second key for the same file joins the
            // first.
            const Engine::Json before = ReadTexts(path);
            std::map<std::string, Engine::Json> sorted(before.Members().begin(), before.Members().end());
            sorted[key] = text;
            if (text.empty())
                sorted.erase(key);
            Engine::Json all = Engine::Json::Object();
            for (const auto& [other, value] : sorted)
                all.Set(other, value);
            changedFiles[path] = std::move(all);
        }
    }
    // Taking out only the English text of a key that has a German one, for example, throws here,
    // before a file is touched.
    const Texts all = ReadAllTexts(); // refuses what can't stand there
    for (const auto& [path, changed] : changedFiles)
        WriteFile(Engine::Assets::Folder() + "/resources/" + path, changed.ToText(true) + '\n');
    // Asks only about the keys of this run, and a gap is no failure here: the texts are written
    // and the program returns 0.
    if (!all.IsComplete(TextsManager::Languages(), &keys))
        std::fprintf(stderr, "%s\n", incomplete);
}

// For servers that offer them to clients with older texts.
void WritePatches(const std::string& folder) {
    BuildTables(ReadAllTexts());
    std::filesystem::create_directories(folder);
    for (const Language language : TextsManager::Languages()) {
        const std::vector<std::uint8_t> patch = Game::DataUpdateManager::localizationPatches(language).Create();
        // The size goes along, as a patch may contain zero bytes.
        WriteFile(folder + "/" + TextsManager::GetLanguageName(language) + ".patch",
                  {reinterpret_cast<const char*>(patch.data()), patch.size()});
    }
}

constexpr const char* usage =
    "usage: text_tables CONTENT_FOLDER                  builds the tables that the game reads\n"
    "       text_tables --complete CONTENT_FOLDER       fails where a language lacks a text, or the code names a key\n"
    "                                                   that nobody wrote\n"
    "       text_tables --write CONTENT_FOLDER KEY LANGUAGE=TEXT... [KEY LANGUAGE=TEXT...]...\n"
    "       text_tables --write CONTENT_FOLDER FILE     writes texts into all files where they belong. In FILE:\n"
    "                                                   { \"KEY\": { \"English\": \"TEXT\", \"German\": \"TEXT\" } }\n"
    "       text_tables --patch CONTENT_FOLDER FOLDER   builds the tables and writes patches of all languages, which\n"
    "                                                   servers offer to a running game\n";

} // namespace

int main(int argc, char** argv) {
    const std::vector<std::string_view> arguments(argv + 1, argv + argc);
    // Empty when the first argument is the content folder; the folder's place and the counts below
    // depend on it.
    const std::string_view option = !arguments.empty() && arguments[0].starts_with('-') ? arguments[0] : "";
    const std::size_t count = arguments.size();
    const bool isAsked = option == "--help" || option == "-h";
    // The counts include the option. A call for help never counts as known, so it gets the usage
    // too, but on stdout and with 0.
    const bool isKnown = option.empty()           ? count == 1
                         : option == "--complete" ? count == 2
                         : option == "--write"    ? count > 2
                                                  : option == "--patch" && count == 3;
    if (!isKnown) {
        std::fputs(usage, isAsked ? stdout : stderr);
        return isAsked ? 0 : 2;
    }
    Engine::World world;
    Engine::World::Scope scope(world);
    const std::string folder(arguments[option.empty() ? 0 : 1]);
    if (const std::string problem = Engine::ContentFolderProblem(folder); !problem.empty()) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        return 2;
    }
    // ReadTexts, FilesOf and Write find their files through this folder, so it must be set before
    // them.
    Engine::Assets::SetFolder(folder);
    try {
        // Exactly three arguments mean a FILE; a key needs at least one text behind it, which
        // makes four.
        if (option == "--write")
            Write(count == 3 ? ReadFile(std::string(arguments[2])) : ReadWords(std::span(arguments).subspan(2)));
        else if (option == "--patch")
            WritePatches(std::string(arguments[2]));
        else if (option == "--complete")
            CheckIsComplete(ReadAllTexts());
        else
            BuildTables(ReadAllTexts());
    } catch (const std::exception& error) {
        // Refusals from every depth end here with 1, while 2 stands for a wrong call or folder.
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
