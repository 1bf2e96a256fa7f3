#include "engine/text/Letters.h"

#include <cwctype>
#include <locale.h>

namespace Engine {

namespace {

// Knows all letters, whatever language the machine speaks.
locale_t AllLetters() {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale;
}

} // namespace

bool IsLetter(char32_t letter) {
    return iswalpha_l(static_cast<wint_t>(letter), AllLetters()) != 0 &&
           iswdigit_l(static_cast<wint_t>(letter), AllLetters()) == 0;
}

char32_t ToUpper(char32_t letter) {
    return static_cast<char32_t>(towupper_l(static_cast<wint_t>(letter), AllLetters()));
}

char32_t ToLower(char32_t letter) {
    return static_cast<char32_t>(towlower_l(static_cast<wint_t>(letter), AllLetters()));
}

} // namespace Engine
