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

namespace Game {

namespace {

struct LoadedTexts {
    Meta::Language currentLanguage = TextsManager::GetDefaultLanguage();
    std::array<std::unique_ptr<LanguageData>, LanguageCount> languageDataMap; // never unloaded
    SharedLanguageData sharedLanguageData;
    Engine::Event<> onLanguageUpdate;
    bool isSetUp = false;
};

const Engine::WorldLocal<LoadedTexts> loadedTexts;

// The table for all languages and the one of the player's language.
void SetUpTexts() {
    try {
        loadedTexts->sharedLanguageData = LocalizationCacheBuilder::ReadSharedFromCache();
        if (!Engine::World::Current().IsPlaying()) {
            TextsManager::SetLanguage(Meta::Language::Russian);
            return;
        }
        LocalSettings& settings = LocalSettings::Instance();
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
    auto table = std::make_unique<LanguageData>(LocalizationCacheBuilder::ReadFromCache(language));
    Texts().languageDataMap.at(static_cast<std::size_t>(language)) = std::move(table);
    DataUpdateManager::localizationPatches(language).TryApplySave();
}

// "format/**/argument/**/argument", each part a key of its own.
std::string FillFromParts(std::string_view key) {
    std::vector<std::string> parts;
    for (std::size_t start = 0; start <= key.size();) {
        const std::size_t end = std::min(key.find(TextsManager::SEPARATOR, start), key.size());
        parts.push_back(TextsManager::GetText(key.substr(start, end - start)));
        start = end + TextsManager::SEPARATOR.size();
    }
    const std::vector<Engine::StyledArgument> arguments(parts.begin() + 1, parts.end());
    Engine::CheckFormat(parts[0], arguments.size());
    return Engine::FormatList(parts[0], arguments, TextsManager::Numbers());
}

} // namespace

Meta::Language TextsManager::CurrentLanguage() {
    return Texts().currentLanguage;
}

void TextsManager::SetCurrentLanguage(Meta::Language language) {
    Texts().currentLanguage = language;
}

void TextsManager::SetLanguage(Meta::Language language) {
    LoadTable(language);
    SetCurrentLanguage(language);
    onLanguageUpdate().Raise();
}

Engine::Event<>& TextsManager::onLanguageUpdate() {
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
    static constexpr std::array<std::string_view, LanguageCount> codes = {
        "en", "ru", "fr", "pl",      "ko",      "de", "it", "es", "pt", "pt",
        "th", "ja", "tr", "zh-Hans", "zh-Hant", "ms", "ar", "hi", "id", "ua"};
    const Meta::Language language = CurrentLanguage();
    return codes[IsLanguageValid(language) ? static_cast<std::size_t>(language) : 0];
}

std::string TextsManager::GetLanguageName(Meta::Language language) {
    const std::string_view name = Engine::EnumName(language);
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
    return first == std::string_view::npos ? std::string_view()
                                           : key.substr(first, key.find_last_not_of(blanks) - first + 1);
}

namespace {

std::int64_t WholePart(double number) {
    return static_cast<std::int64_t>(std::abs(number));
}

std::size_t OnlyForm(double /*number*/) {
    return 0;
}

std::size_t PluralFromTwo(double number) {
    return WholePart(number) > 1;
}

// One, two to four, and the rest.
std::size_t EastSlavicForm(double number) {
    const std::int64_t last = WholePart(number) % 10, tens = WholePart(number) % 100 / 10;
    return tens == 1 ? 2 : last == 1 ? 0 : last >= 2 && last <= 4 ? 1 : 2;
}

std::size_t PolishForm(double number) {
    return WholePart(number) == 1 ? 0 : std::max<std::size_t>(EastSlavicForm(number), 1);
}

// One, two, three to ten, and the rest.
std::size_t ArabicForm(double number) {
    const std::int64_t whole = WholePart(number), end = whole % 100;
    return whole == 1 ? 0 : whole == 2 ? 1 : end >= 3 && end <= 10 ? 2 : 3;
}

Engine::NumberStyle StyleOf(Meta::Language language) {
    constexpr std::string_view blank = "\u00A0"; // keeps a number in one line
    using enum Meta::Language;
    switch (language) {
    case German:
    case Italian:
    case Spanish:
    case Portuguese:
        return {",", "."};
    case Brazil:
        return {",", ".", 3, PluralFromTwo};
    case French:
        return {",", blank, 3, PluralFromTwo};
    case Russian:
    case Ukrainian:
        return {",", blank, 3, EastSlavicForm};
    case Polish:
        return {",", blank, 3, PolishForm};
    case Turkish:
    case Indonesian:
        return {",", ".", 3, OnlyForm};
    case Korean:
    case Thai:
    case Japanese:
    case ChineseSimplified:
    case ChineseTraditional:
    case Malay:
        return {".", ",", 3, OnlyForm};
    case Hindi:
        return {".", ",", 2, PluralFromTwo};
    case Arabic:
        return {".", ",", 3, ArabicForm};
    default:
        return {};
    }
}

} // namespace

const Engine::NumberStyle& TextsManager::Numbers() {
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
    Engine::CheckFormat(format, arguments.size());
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
    if (key.find('.') != std::string_view::npos)
        return Utils::StringDataParser::Parse(key);
    const std::string* text = table->TryFindByKey(key);
    return text ? *text : std::string(key);
}

std::string TextsManager::GetText(std::string_view key, Meta::Language language) {
    if (key.empty())
        return {};
    const LanguageData* table = TableOf(language);
    const std::string* text = table ? table->TryFindByKey(key) : nullptr;
    if (!text)
        text = Texts().sharedLanguageData.TryFindByKey(language, key);
    if (text)
        return *text;
    Engine::Log::Warning("[TextsManager]: found unattainable key {0} for {1} language.", key,
                         GetLanguageName(language));
    return std::string(key);
}

std::string TextsManager::GetTextForced(std::string_view key, Meta::Language language) {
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
    return table && table->TryFindByKey(key.substr(0, key.find(SEPARATOR)));
}

void TextsManager::LocalizationPatch(Meta::Language language, std::int32_t keyHash, std::string_view text) {
    if (TableOf(language))
        Texts().languageDataMap[static_cast<std::size_t>(language)]->Patch(keyHash, text);
    Texts().sharedLanguageData.Patch(language, keyHash, text);
}

std::string TextsManager::GetLegalTermsLink() {
    return Engine::Format("https://{0}/brumwick/privacy_policy_en.html", TextsConfig::Instance().legalSite);
}

} // namespace Game

namespace Utils {

std::vector<std::pair<std::string, std::string>> LocalizationUtils::GetMapLanguages(std::string_view key) {
    std::vector<std::pair<std::string, std::string>> texts;
    for (const Meta::Language language : Game::TextsManager::Languages()) {
        std::string name = Game::TextsManager::GetLanguageNameKey(language).substr(sizeof "settings_language_" - 1);
        texts.emplace_back(std::move(name), Game::TextsManager::GetTextForced(key, language));
    }
    return texts;
}

} // namespace Utils
