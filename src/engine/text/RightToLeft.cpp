#include "engine/text/RightToLeft.h"

#include "engine/base/Bytes.h"

#include <fribidi.h>

#include <vector>

namespace Engine {

std::string ShapeRightToLeft(std::string_view line, bool beginsAtLeft) {
    const std::string text = ValidUtf8(line);
    std::vector<FriBidiChar> letters(text.size() + 1);
    const FriBidiStrIndex count = fribidi_charset_to_unicode(FRIBIDI_CHAR_SET_UTF8, text.data(),
                                                             static_cast<FriBidiStrIndex>(text.size()), letters.data());
    std::vector<FriBidiChar> shown(letters.size());
    FriBidiParType direction = beginsAtLeft ? FRIBIDI_PAR_LTR : FRIBIDI_PAR_RTL;
    if (count == 0 || !fribidi_log2vis(letters.data(), count, &direction, shown.data(), nullptr, nullptr, nullptr))
        return text;
    // Ligatures leave fillers behind.
    const FriBidiStrIndex left = fribidi_remove_bidi_marks(shown.data(), count, nullptr, nullptr, nullptr);
    std::string result(static_cast<std::size_t>(left) * 4 + 1, '\0');
    result.resize(
        static_cast<std::size_t>(fribidi_unicode_to_charset(FRIBIDI_CHAR_SET_UTF8, shown.data(), left, result.data())));
    return result;
}

} // namespace Engine
