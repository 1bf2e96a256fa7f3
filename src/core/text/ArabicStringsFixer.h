#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Utils {

// Turns Arabic text into what a left-to-right text field has to show, with the rich-text tags still around the words
// that they mark.
class ArabicStringsFixer {
public:
    // A stretch of a text: a tag, a line break, or what stands between them.
    struct StringData {
        std::int32_t index = 0;
        std::string line;
        bool isTag = false; // also for line breaks

        const std::string& ToString() const { return line; }
    };

    struct Tag {
        std::string value;           // "<b>", or a line feed
        std::int32_t openIndex = 0;  // of the first byte in the text
        std::int32_t closeIndex = 0; // of the last

        std::string_view Body() const;
        // "color", "size", "b" or "i"; empty for all others.
        std::string_view Name() const;
    };

    // Whether there is an Arabic letter in the text.
    static bool IsRtl(std::string_view text);

    // A tag without its counterpart is shown as text; the flag has it logged.
    static std::string FixArabic(std::string_view text, bool logErrors);
    // Gives also the stretches as they were and as they are shown.
    static std::string FixArabic(std::string_view text, std::vector<StringData>& segments,
                                 std::vector<StringData>& fixedSegments);

    // For a text that was broken into lines after it was fixed, so that the lowest line is its beginning: closes the
    // tags at the end of each line and opens them again in the one above.
    static std::string FixRichTextTags(std::string_view text);

    static std::vector<Tag> FindTags(std::string_view text);
    static std::vector<StringData> SplitString(std::string_view text);

    // Exchanges each opening tag with its closing one, so that reversing the list puts them right. False when some tag
    // has no counterpart.
    static bool FlipTags(std::vector<StringData>& segments);
    static void FlipValues(StringData& first, StringData& second);
    static void FixArabicStrings(std::vector<StringData>& segments);
    // Reverses the stretches within each line.
    static std::string BuildNewString(const std::vector<StringData>& segments);
};

} // namespace Utils
