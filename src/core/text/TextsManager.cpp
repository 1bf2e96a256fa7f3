/*
 * Holds the loaded text tables and the current language, and turns keys into texts. The first use
 * through Texts() reads the shared table and then the table of the chosen language; further
 * languages load on demand and stay. A key passes through trimming, splitting into parts, live
 * values and the table, in that order. SetLanguage loads, switches and then tells the listeners,
 * so they can ask for new texts at once.
 */
#include "core/text/TextsManager.h"

#include "config/patch/DataUpdateManager.h"
#include "core/settings/LocalSettings.h"
#include "core/text/LocalizationCacheBuilder.h"
#include "core/text/StringDataParser.h"
#include "core/text/TextsConfig.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"

#include <algorithm>
#include <array>
#include <exception>
#include <memory>
#include <utility>

namespace Game {

namespace {

struct LoadedTexts {
    Meta::Language currentLanguage = TextsManager::GetDefaultLanguage();
    // A slot is null until LoadTable fills it, and TableOf passes that null on.
    std::array<std::unique_ptr<LanguageData>, LanguageCount> languageDataMap; // never unloaded
    SharedLanguageData sharedLanguageData;
    Engine::Event<> onLanguageUpdate;
    bool isSetUp = false;
};

const Engine::WorldLocal<LoadedTexts> loadedTexts;

// The table for all languages and the one of the player's language.
void SetUpTexts() {
    // Failing to read a table ends here, so Texts() still returns. GetText then finds no table for
    // the language, logs that and gives an empty text.
    try {
        loadedTexts->sharedLanguageData = LocalizationCacheBuilder::ReadSharedFromCache();
        // Outside play the language is fixed, and the player's settings are not touched.
        if (!Engine::World::Current().IsPlaying()) {
            TextsManager::SetLanguage(Meta::Language::Russian);
            return;
        }
        LocalSettings& settings = LocalSettings::Instance();
        // The stored value may be outside the enum, and a table is looked up by the name of its
        // language.
        if (TextsManager::IsLanguageValid(settings.Language())) {
            TextsManager::SetLanguage(settings.Language());
            return;
        }
        Engine::Log::Warning("Stored language has incorrect value \"{0}\", reset to system default",
                             TextsManager::GetLanguageName(settings.Language()));
        settings.SetLanguage(TextsManager::GetDefaultLanguage());
    } catch (const std::exception& error) {
        Engine::Log::Error("The texts can't be loaded: {0}", error.what());
    }
}

LoadedTexts& Texts() {
    // The flag has to be set before the set-up runs: SetLanguage in there comes back to Texts()
    // and would otherwise start it again without end. It also means that a failed set-up is not
    // repeated.
    if (!std::exchange(loadedTexts->isSetUp, true))
        SetUpTexts();
    return *loadedTexts;
}

const LanguageData* TableOf(Meta::Language language) {
    return TextsManager::IsLanguageValid(language) ? Texts().languageDataMap[static_cast<std::size_t>(language)].get()
                                                   : nullptr;
}

void LoadTable(Meta::Language language) {
    if (TableOf(language))
        return;
    // The table is complete before it enters its slot, so an exception while reading leaves the
    // slot null and a later call tries again.
    auto table = std::make_unique<LanguageData>(LocalizationCacheBuilder::ReadFromCache(language));
    Texts().languageDataMap.at(static_cast<std::size_t>(language)) = std::move(table);
    // This has to follow the store above, as LocalizationPatch reaches a language's table through
    // its slot.
    DataUpdateManager::localizationPatches(language).TryApplySave();
}

// "format/**/argument/**/argument", each part a key of its own.
std::string FillFromParts(std::string_view key) {
    std::vector<std::string> parts;
    // The "<=" keeps an empty part after a trailing separator, so the number of arguments stays
    // right. No part contains a separator, so GetText doesn't come back here for it.
    for (std::size_t start = 0; start <= key.size();) {
        const std::size_t end = std::min(key.find(TextsManager::SEPARATOR, start), key.size());
        parts.push_back(TextsManager::GetText(key.substr(start, end - start)));
        start = end + TextsManager::SEPARATOR.size();
    }
    return TextsManager::Format(parts[0], std::vector<std::string>(parts.begin() + 1, parts.end()));
}

} // namespace

Meta::Language TextsManager::CurrentLanguage() {
    return Texts().currentLanguage;
}

void TextsManager::SetCurrentLanguage(Meta::Language language) {
    Texts().currentLanguage = language;
}

void TextsManager::SetLanguage(Meta::Language language) {
    // If loading raises, the old language stays and no listener is called.
    LoadTable(language);
    SetCurrentLanguage(language);
    onLanguageUpdate().Raise();
}

Engine::Event<>& TextsManager::onLanguageUpdate() {
    // Goes past Texts() on purpose of order: adding or removing a listener doesn't start loading
    // the tables.
    return loadedTexts->onLanguageUpdate;
}

std::vector<Meta::Language> TextsManager::Languages() {
    std::vector<Meta::Language> languages;
    for (std::size_t i = 0; i < LanguageCount; ++i)
        languages.push_back(static_cast<Meta::Language>(i));
    return languages;
}

bool TextsManager::IsLanguageValid(Meta::Language language) {
    return language > Meta::Language::None && language < Meta::Language::Count;
}

std::string_view TextsManager::GetCurrentLanguageCode() {
    // The value of the language is the index, so the entries must keep the order of
    // Meta::Language.
    static constexpr std::array<std::string_view, LanguageCount> codes = {
        "en", "ru", "fr", "pl",      "ko",      "de", "it", "es", "pt", "pt",
        "th", "ja", "tr", "zh-Hans", "zh-Hant", "ms", "ar", "hi", "id", "ua"};
    const Meta::Language language = CurrentLanguage();
    return codes[IsLanguageValid(language) ? static_cast<std::size_t>(language) : 0];
}

std::string TextsManager::GetLanguageName(Meta::Language language) {
    const std::string_view name = Engine::EnumName(language);
    // A value without a name, as damaged settings may hold, is shown as its number.
    return name.empty() ? std::to_string(static_cast<int>(language)) : std::string(name);
}

std::string TextsManager::GetLanguageNameKey(Meta::Language language) {
    std::string key = "settings_language_" + GetLanguageName(language);
    for (char& c : key)
        if (c >= 'A' && c <= 'Z')
            c = static_cast<char>(c - 'A' + 'a');
    return key;
}

std::string_view TextsManager::PrepareKey(std::string_view key) {
    constexpr std::string_view blanks = " \t\n\v\f\r";
    const std::size_t first = key.find_first_not_of(blanks);
    // The result is a view into the given key and lives no longer than that.
    return first == std::string_view::npos ? std::string_view()
                                           : key.substr(first, key.find_last_not_of(blanks) - first + 1);
}

namespace {

Engine::NumberStyle StyleOf(Meta::Language language) {
    constexpr std::string_view blank = "\u00A0"; // keeps a number in one line
    using enum Meta::Language;
    switch (language) {
    case German:
        return {",", ".", 3, "de"};
    case Italian:
        return {",", ".", 3, "it"};
    case Spanish:
        return {",", ".", 3, "es"};
    case Portuguese:
        return {",", ".", 3, "pt_PT"};
    case Brazil:
        return {",", ".", 3, "pt_BR"};
    case Turkish:
        return {",", ".", 3, "tr"};
    case Indonesian:
        return {",", ".", 3, "id"};
    case French:
        return {",", blank, 3, "fr"};
    case Russian:
        return {",", blank, 3, "ru"};
    case Ukrainian:
        return {",", blank, 3, "uk"};
    case Polish:
        return {",", blank, 3, "pl"};
    case Korean:
        return {".", ",", 3, "ko"};
    case Thai:
        return {".", ",", 3, "th"};
    case Japanese:
        return {".", ",", 3, "ja"};
    case ChineseSimplified:
    case ChineseTraditional:
        return {".", ",", 3, "zh"};
    case Malay:
        return {".", ",", 3, "ms"};
    case Hindi:
        return {".", ",", 2, "hi"};
    case Arabic:
        return {".", ",", 3, "ar"};
    // English has no case of its own and takes the default style, as does any value not named
    // above.
    default:
        return {};
    }
}

} // namespace

const Engine::NumberStyle& TextsManager::Numbers() {
    // Built once, on the first call. The returned reference stays valid, but after a change of
    // language it still shows the style of the old one.
    static const std::array<Engine::NumberStyle, LanguageCount> styles = [] {
        std::array<Engine::NumberStyle, LanguageCount> all;
        for (std::size_t i = 0; i < LanguageCount; ++i)
            all[i] = StyleOf(static_cast<Meta::Language>(i));
        return all;
    }();
    const Meta::Language language = CurrentLanguage();
    return styles[IsLanguageValid(language) ? static_cast<std::size_t>(language) : 0];
}

std::string TextsManager::Fill(std::string_view format, std::span<const Engine::StyledArgument> arguments) {
    try {
        Engine::CheckFormat(format, arguments.size());
    } catch (const Engine::FormatError& mistake) { // the server may have changed the text
        // A mistake is logged and doesn't stop the text: it is formatted all the same.
        Engine::Log::Error("{0}", mistake.what());
    }
    return Engine::FormatList(format, arguments, Numbers());
}

std::string TextsManager::GetText(std::string_view key) {
    if (key.empty())
        return {};
    const LanguageData* table = TableOf(CurrentLanguage());
    if (!table) {
        Engine::Log::Error("LanguageData for {0} not loaded.", GetLanguageName(CurrentLanguage()));
        return {};
    }
    key = PrepareKey(key);
    if (key.find(SEPARATOR) != std::string_view::npos)
        return FillFromParts(key);
    // A point may also end a sentence.
    if (key.find('.') != std::string_view::npos)
        if (std::string value = Utils::StringDataParser::Parse(key); value != key)
            return value;
    const std::string* text = table->TryFindByKey(key);
    // A missing text shows its key, without the blanks around it.
    return text ? *text : std::string(key);
}

std::string TextsManager::GetText(std::string_view key, Meta::Language language) {
    if (key.empty())
        return {};
    const LanguageData* table = TableOf(language);
    const std::string* text = table ? table->TryFindByKey(key) : nullptr;
    // The shared table answers for languages whose own table isn't loaded. This overload neither
    // loads a table nor looks at separators and live values.
    if (!text)
        text = Texts().sharedLanguageData.TryFindByKey(language, key);
    if (text)
        return *text;
    Engine::Log::Warning("[TextsManager]: found unattainable key {0} for {1} language.", key,
                         GetLanguageName(language));
    return std::string(key);
}

std::string TextsManager::GetTextForced(std::string_view key, Meta::Language language) {
    // The table stays loaded afterwards. An exception from reading it reaches the caller.
    LoadTable(language);
    return GetText(key, language);
}

std::string TextsManager::GetText(const AbstractLocalizationData& record, Meta::Language language) {
    const std::string* text = record.TryGetValue(language);
    if (!text)
        text = record.TryGetValue(GetDefaultLanguage());
    return text ? *text : std::string();
}

bool TextsManager::IsLocalizedText(std::string_view key) {
    const LanguageData* table = key.empty() ? nullptr : TableOf(CurrentLanguage());
    // For a key with arguments the format alone decides; the arguments are not looked up.
    return table && table->TryFindByKey(key.substr(0, key.find(SEPARATOR)));
}

void TextsManager::LocalizationPatch(Meta::Language language, std::int32_t keyHash, std::string_view text) {
    if (TableOf(language))
        Texts().languageDataMap[static_cast<std::size_t>(language)]->Patch(keyHash, text);
    // A shared text stands in both tables, as BuildLanguageData leaves none out. The shared one is
    // patched even when the language's own table isn't loaded.
    Texts().sharedLanguageData.Patch(language, keyHash, text);
}

std::string TextsManager::GetLegalTermsLink() {
    return Engine::Format("https://{0}/brumwick/privacy_policy_en.html", TextsConfig::Instance().legalSite);
}

} // namespace Game

namespace Utils {

std::vector<std::pair<std::string, std::string>> LocalizationUtils::GetMapLanguages(std::string_view key) {
    std::vector<std::pair<std::string, std::string>> texts;
    // Asking for the texts loads the table of each language, and these stay in memory.
    for (const Meta::Language language : Game::TextsManager::Languages()) {
        // sizeof counts the closing zero, hence the minus one: 18 characters go, and
        // "settings_language_french" leaves "french".
        std::string name = Game::TextsManager::GetLanguageNameKey(language).substr(sizeof "settings_language_" - 1);
        texts.emplace_back(std::move(name), Game::TextsManager::GetTextForced(key, language));
    }
    return texts;
}

} // namespace Utils
