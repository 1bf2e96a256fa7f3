#pragma once

#include "core/text/Language.h"
#include "engine/base/Event.h"
#include "engine/base/NumberStyle.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Game {

class AbstractLocalizationData;

// The texts of the interface in the player's language. A key may name a text, a live value of the game
// ("player.name"), or a text and what fills it, parted by "/**/".
class TextsManager {
public:
    static constexpr std::string_view SEPARATOR = "/**/";

    static Meta::Language CurrentLanguage();
    // Nothing else: use SetLanguage for the player's choice.
    static void SetCurrentLanguage(Meta::Language language);
    // Raises a std::runtime_error when the language has no sound table; the current one then stays.
    static void SetLanguage(Meta::Language language);
    // After each SetLanguage, also when the language stayed.
    static Engine::Event<>& onLanguageUpdate();

    static std::vector<Meta::Language> Languages();
    static bool IsLanguageValid(Meta::Language language);
    static Meta::Language GetDefaultLanguage() { return Meta::Language::English; }
    static std::string_view GetCurrentLanguageCode();
    // As tables and patches are called: "English".
    static std::string GetLanguageName(Meta::Language language);
    // The key of the name that players see.
    static std::string GetLanguageNameKey(Meta::Language language);

    static std::string_view PrepareKey(std::string_view key);

    // The key itself when there is no text for it. What a format asks for beyond the arguments stays as it is written.
    static std::string GetText(std::string_view key);
    template <class... Args>
    static std::string GetTextFormat(std::string_view key, const Args&... args) {
        const Engine::StyledArgument arguments[] = {Engine::StyledArgument(args)..., std::string_view()};
        return Fill(GetText(key), {arguments, sizeof...(args)});
    }
    static std::string GetTextFormat(std::string_view key, const std::vector<std::string>& arguments) {
        return Format(GetText(key), arguments);
    }
    // A text without a key that players read: numbers are written as in their language.
    template <class... Args>
    static std::string Format(std::string_view format, const Args&... args) {
        const Engine::StyledArgument arguments[] = {Engine::StyledArgument(args)..., std::string_view()};
        return Fill(format, {arguments, sizeof...(args)});
    }
    static std::string Format(std::string_view format, const std::vector<std::string>& arguments) {
        return Fill(format, std::vector<Engine::StyledArgument>(arguments.begin(), arguments.end()));
    }
    static const Engine::NumberStyle& Numbers();
    // Only texts, in a language whose table is loaded or that stand in the table for all languages.
    static std::string GetText(std::string_view key, Meta::Language language);
    // The same; loads the language's table first.
    static std::string GetTextForced(std::string_view key, Meta::Language language);
    // In English when the record has nothing in the language.
    static std::string GetText(const AbstractLocalizationData& record, Meta::Language language);

    static bool IsLocalizedText(std::string_view key);

    // One changed text from the server.
    static void LocalizationPatch(Meta::Language language, std::int32_t keyHash, std::string_view text);

    static std::string GetLegalTermsLink();

private:
    static std::string Fill(std::string_view format, std::span<const Engine::StyledArgument> arguments);
};

} // namespace Game

namespace Utils {

class LocalizationUtils {
public:
    // The names of all languages in lower case, each with the key's text in it.
    static std::vector<std::pair<std::string, std::string>> GetMapLanguages(std::string_view key);
};

} // namespace Utils
