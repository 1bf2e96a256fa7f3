#include "engine/text/WritingRules.h"

#include "engine/base/Bytes.h"
#include "engine/base/Icu.h"
#include "engine/base/Log.h"

#include <algorithm>
#include <map>
#include <memory>

namespace Engine {

namespace {

struct ReleaseRules {
    void operator()(UBreakIterator* breaks) const { ubrk_close(breaks); }
    void operator()(UBiDi* directions) const { ubidi_close(directions); }
    void operator()(UCollator* order) const { ucol_close(order); }
};

// The library counts in UTF-16.
struct Utf16Text {
    explicit Utf16Text(std::u32string_view text) {
        units.reserve(text.size());
        for (std::size_t i = 0; i < text.size(); ++i) {
            const char32_t letter = text[i];
            if (U_IS_SUPPLEMENTARY(letter)) {
                units += static_cast<char16_t>(U16_LEAD(letter));
                letterOf.push_back(i);
            }
            units += static_cast<char16_t>(U_IS_SUPPLEMENTARY(letter) ? U16_TRAIL(letter) : letter);
            letterOf.push_back(i);
        }
    }
    std::int32_t Size() const { return static_cast<std::int32_t>(units.size()); }

    std::u16string units;
    std::vector<std::size_t> letterOf; // for each unit
};

bool IsFine(UErrorCode status) {
    if (U_FAILURE(status))
        Log::Error("The rules of writing can't be read: {0}", u_errorName(status));
    return U_SUCCESS(status);
}

// The Japanese rules keep words whole in Chinese, Korean and Thai, too, and are like the others elsewhere.
UBreakIterator* LineBreaks() {
    thread_local const std::unique_ptr<UBreakIterator, ReleaseRules> breaks = [] {
        UErrorCode status = U_ZERO_ERROR;
        std::unique_ptr<UBreakIterator, ReleaseRules> opened(
            ubrk_open(UBRK_LINE, "ja@lb=strict;lw=phrase", nullptr, 0, &status));
        return IsFine(status) ? std::move(opened) : nullptr;
    }();
    return breaks.get();
}

const UCollator* OrderOf(const char* language) {
    thread_local std::map<std::string, std::unique_ptr<UCollator, ReleaseRules>, std::less<>> known;
    const auto found = known.find(std::string_view(language));
    if (found != known.end())
        return found->second.get();
    UErrorCode status = U_ZERO_ERROR;
    UCollator* opened = ucol_open(language, &status);
    return known.emplace(language, IsFine(status) ? opened : nullptr).first->second.get();
}

constexpr bool IsDigit(char32_t letter) {
    return letter >= U'0' && letter <= U'9';
}

// Such as a currency's.
constexpr bool IsOwnSign(char32_t letter) {
    return letter >= 0xE000 && letter < 0xF900;
}

// The end of "-5%", "2 / 5" or "1280 x 720", of which the digits begin there.
std::size_t EndOfFigure(std::u32string_view text, std::size_t digits) {
    constexpr std::u32string_view between[] = {U" / ", U" x ", U" X ", U"/", U".", U",", U":"};
    std::size_t end = digits;
    while (end < text.size() && IsDigit(text[end])) {
        while (end < text.size() && IsDigit(text[end]))
            ++end;
        for (const std::u32string_view sign : between)
            if (text.substr(end).starts_with(sign) && end + sign.size() < text.size() &&
                IsDigit(text[end + sign.size()])) {
                end += sign.size();
                break;
            }
    }
    return end < text.size() && text[end] == U'%' ? end + 1 : end;
}

} // namespace

std::vector<bool> FindLineStarts(std::u32string_view text) {
    std::vector<bool> starts(text.size());
    UBreakIterator* breaks = LineBreaks();
    const Utf16Text written(text);
    UErrorCode status = U_ZERO_ERROR;
    if (!breaks || written.units.empty())
        return starts;
    ubrk_setText(breaks, written.units.data(), written.Size(), &status);
    if (IsFine(status))
        for (std::int32_t at = ubrk_first(breaks); at != UBRK_DONE && at < written.Size(); at = ubrk_next(breaks))
            starts[written.letterOf[static_cast<std::size_t>(at)]] = true;
    // A sign of our own stays with its figure.
    for (std::size_t i = 2; i < text.size(); ++i)
        if (IsOwnSign(text[i]) && text[i - 1] == U' ' && IsDigit(text[i - 2]))
            starts[i] = false;
    return starts;
}

std::vector<std::uint8_t> FindLevels(std::u32string_view text, bool beginsAtRight) {
    std::vector<std::uint8_t> levels(text.size());
    const auto isFromTheLeft = [](char32_t letter) {
        return u_charDirection(static_cast<UChar32>(letter)) == U_LEFT_TO_RIGHT;
    };
    const UBiDiLevel outer = beginsAtRight || std::ranges::none_of(text, isFromTheLeft) ? 1 : 0;
    // Our own signs count as letters from the left, and would draw the next figure to them. Among Arabic alone each one
    // follows its own figure.
    std::u32string read(text);
    if (std::ranges::none_of(text, [&](char32_t letter) { return isFromTheLeft(letter) && !IsOwnSign(letter); }))
        std::ranges::replace_if(read, IsOwnSign, U'*');
    const Utf16Text written(read);
    const std::unique_ptr<UBiDi, ReleaseRules> directions(ubidi_open());
    UErrorCode status = U_ZERO_ERROR;
    ubidi_setPara(directions.get(), written.units.data(), written.Size(), outer, nullptr, &status);
    const UBiDiLevel* found = ubidi_getLevels(directions.get(), &status);
    if (IsFine(status))
        for (std::size_t i = 0; i < written.letterOf.size(); ++i)
            levels[written.letterOf[i]] = found[i];
    // Figures are read from the left as a whole.
    for (std::size_t i = 0; i < text.size(); ++i)
        if (IsDigit(text[i])) {
            const bool isSigned = i > 0 && (text[i - 1] == U'-' || text[i - 1] == U'+');
            const std::size_t end = EndOfFigure(text, i);
            std::fill(levels.begin() + static_cast<std::ptrdiff_t>(i - isSigned),
                      levels.begin() + static_cast<std::ptrdiff_t>(end), levels[i]);
            i = end - 1;
        }
    // A name keeps the clan's tag before it.
    for (std::size_t tag = text.find(U'['); tag != text.npos; tag = text.find(U'[', tag + 1)) {
        const std::size_t end = text.find(U']', tag);
        const std::size_t name = end == text.npos ? end : text.find_first_not_of(U' ', end + 1);
        if (name == text.npos)
            break;
        const std::u32string_view written = text.substr(tag, name + 1 - tag);
        if (levels[name] % 2 == 0 && std::ranges::any_of(written, isFromTheLeft) &&
            std::ranges::none_of(written, IsFromTheRight))
            std::fill(levels.begin() + static_cast<std::ptrdiff_t>(tag),
                      levels.begin() + static_cast<std::ptrdiff_t>(name), levels[name]);
    }
    // A line of its own without Arabic is no part of a sentence.
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t end = std::min(text.find(U'\n', start), text.size());
        if (std::ranges::none_of(text.substr(start, end - start), IsFromTheRight))
            std::fill(levels.begin() + static_cast<std::ptrdiff_t>(start),
                      levels.begin() + static_cast<std::ptrdiff_t>(end), 0);
        start = end + 1;
    }
    return levels;
}

std::vector<std::int32_t> FromLeftToRight(std::span<const std::uint8_t> levels) {
    std::vector<std::int32_t> places(levels.size());
    ubidi_reorderVisual(levels.data(), static_cast<std::int32_t>(levels.size()), places.data());
    return places;
}

char32_t Mirrored(char32_t letter) {
    return static_cast<char32_t>(u_charMirror(static_cast<UChar32>(letter)));
}

std::string SortKey(std::string_view text, const char* language) {
    const UCollator* order = OrderOf(language);
    if (!order)
        return std::string(text);
    const std::u16string units = ToUtf16(text);
    const auto size = static_cast<std::int32_t>(units.size());
    std::string key(static_cast<std::size_t>(ucol_getSortKey(order, units.data(), size, nullptr, 0)), '\0');
    ucol_getSortKey(order, units.data(), size, reinterpret_cast<std::uint8_t*>(key.data()),
                    static_cast<std::int32_t>(key.size()));
    return key;
}

} // namespace Engine
