/*
 * Maps a system locale to a language of the game by searching a small table. An entry matches
 * either the whole locale or the part before its first underscore, and the first match wins, which
 * makes the order of the table part of the logic. The comparison is exact, so the locale has to
 * use the same capitals and the underscore.
 */
#include "core/text/SystemLanguage.h"

#include <utility>

namespace Game {

Meta::Language LanguageOfSystem(std::string_view locale) {
    using enum Meta::Language;
    // Entries with a region must stand before the bare language: "pt_BR" would also match "pt" by
    // its first part and give Portuguese instead of Brazil. "zh_TW" and "zh_HK" precede "zh" for
    // the same reason.
    static constexpr std::pair<std::string_view, Meta::Language> languages[] = {{"ru", Russian},
                                                                                {"fr", French},
                                                                                {"pl", Polish},
                                                                                {"ko", Korean},
                                                                                {"de", German},
                                                                                {"it", Italian},
                                                                                {"es", Spanish},
                                                                                {"pt_BR", Brazil},
                                                                                {"pt", Portuguese},
                                                                                {"th", Thai},
                                                                                {"ja", Japanese},
                                                                                {"tr", Turkish},
                                                                                {"zh_TW", ChineseTraditional},
                                                                                {"zh_HK", ChineseTraditional},
                                                                                {"zh", ChineseSimplified},
                                                                                {"ms", Malay},
                                                                                {"ar", Arabic},
                                                                                {"hi", Hindi},
                                                                                {"id", Indonesian},
                                                                                {"uk", Ukrainian}};
    // "de_AT" equals no entry as a whole, but its first part "de" gives German. A locale without
    // an underscore is compared whole both times.
    for (const auto& [name, language] : languages)
        if (locale == name || locale.substr(0, locale.find('_')) == name)
            return language;
    return English;
}

} // namespace Game
