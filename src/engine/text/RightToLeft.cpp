#include "engine/text/RightToLeft.h"

#include "engine/base/Bytes.h"

#include <fribidi.h>

#include <algorithm>
#include <vector>

namespace Engine {

namespace {

bool IsVowelMark(FriBidiChar letter) {
    return letter >= 0x064B && letter <= 0x0652;
}

// Fonts draw a mark from where its letter begins.
void PutMarksBeforeTheirLetters(std::vector<FriBidiChar>& shown) {
    for (auto mark = std::ranges::find_if(shown, IsVowelMark); mark != shown.end();) {
        const auto end = std::find_if_not(mark, shown.end(), IsVowelMark);
        if (mark != shown.begin())
            std::rotate(mark - 1, mark, end);
        mark = std::find_if(end, shown.end(), IsVowelMark);
    }
}

} // namespace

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
    shown.resize(static_cast<std::size_t>(left));
    PutMarksBeforeTheirLetters(shown);
    std::string result(static_cast<std::size_t>(left) * 4 + 1, '\0');
    result.resize(
        static_cast<std::size_t>(fribidi_unicode_to_charset(FRIBIDI_CHAR_SET_UTF8, shown.data(), left, result.data())));
    return result;
}

} // namespace Engine
