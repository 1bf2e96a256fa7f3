/*
 * Puts marked-up text into the order that a left-to-right field needs. FixArabic cuts the text
 * into tags, line breaks and the stretches between, turns tags without a counterpart into plain
 * text, swaps the texts of paired tags, shapes the stretches that call for it and joins the list
 * backwards, so the first line ends up lowest. FixRichTextTags expects text that was broken into
 * lines after this and therefore works from the last line up. BuildNewString, by contrast, keeps
 * the order of the lines.
 */
#include "core/text/ArabicStringsFixer.h"

#include "engine/base/Log.h"
#include "engine/text/RightToLeft.h"

#include <algorithm>
#include <utility>

namespace Utils {

namespace {

using Segments = std::vector<ArabicStringsFixer::StringData>;

constexpr std::string_view lineBreak = "\n";

bool IsClosingTag(const ArabicStringsFixer::StringData& segment) {
    return segment.line.find("</") != std::string::npos;
}

// "color" of "<color=#FFFFFF>", "</color>" and the short form "<#FFFFFF>".
std::string_view KindOfTag(std::string_view tag) {
    tag.remove_prefix(tag.starts_with("</") ? 2 : 1);
    return tag.starts_with('#') ? "color" : tag.substr(0, tag.find_first_of("= >"));
}

// Tags that belong together are most often nested properly, whatever they are called. Only when some are left over do
// their names tell which ones.
bool HasOnlyPairs(const Segments& segments) {
    // Stops as soon as the count falls below zero: "</b><b>" adds up to 0 but is no pair.
    int open = 0;
    for (const auto& segment : segments)
        if (segment.isTag && segment.line != lineBreak && (open += IsClosingTag(segment) ? -1 : 1) < 0)
            return false;
    return open == 0;
}

void TurnSingleTagsIntoText(Segments& segments) {
    // The pointers into the list hold because its size doesn't change here.
    std::vector<ArabicStringsFixer::StringData*> open;
    for (auto& segment : segments) {
        if (!segment.isTag || segment.line == lineBreak)
            continue;
        if (!IsClosingTag(segment)) {
            open.push_back(&segment);
            continue;
        }
        const auto opening = std::find_if(open.rbegin(), open.rend(), [&segment](const auto* candidate) {
            return KindOfTag(candidate->line) == KindOfTag(segment.line);
        });
        if (opening == open.rend()) {
            segment.isTag = false;
            continue;
        }
        // Tags opened after the match have no closing tag of their own before this one. In
        // "<b><i></b>" the "<i>" becomes text and "<b>" keeps its partner. The loop ends because
        // the search above found a match.
        while (KindOfTag(open.back()->line) != KindOfTag(segment.line)) {
            open.back()->isTag = false;
            open.pop_back();
        }
        open.pop_back();
    }
    for (auto* segment : open)
        segment->isTag = false;
}

std::string FixSegments(Segments& segments, std::string_view text, bool logErrors) {
    if (!HasOnlyPairs(segments)) {
        if (logErrors)
            Engine::Log::Error("Failed to flip tags in arabic string: {0}", text);
        TurnSingleTagsIntoText(segments);
    }
    // By now the tags are paired, so the result needs no check. Swapping has to come before the
    // reversal: "<b>", "x", "</b>" becomes "</b>", "x", "<b>", and reversed it opens and closes in
    // the right order again.
    ArabicStringsFixer::FlipTags(segments);
    ArabicStringsFixer::FixArabicStrings(segments);
    std::ranges::reverse(segments);
    std::string fixed;
    for (const auto& segment : segments)
        fixed += segment.line;
    return fixed;
}

} // namespace

std::string_view ArabicStringsFixer::Tag::Body() const {
    return value.size() < 2 ? std::string_view() : std::string_view(value).substr(1, value.size() - 2);
}

std::string_view ArabicStringsFixer::Tag::Name() const {
    const std::string_view body = Body();
    // Short bodies are searched for the one-letter names only and longer ones for the long names,
    // as "size=20" contains an "i" too.
    const auto names = body.size() < 3 ? std::pair<std::string_view, std::string_view>("i", "b")
                                       : std::pair<std::string_view, std::string_view>("color", "size");
    for (const std::string_view name : {names.first, names.second})
        if (body.find(name) != std::string_view::npos)
            return name;
    return {};
}

bool ArabicStringsFixer::IsRtl(std::string_view text) {
    // U+0600 to U+06FF and U+FE70 to U+FEFF as they are in UTF-8.
    for (std::size_t i = 0; i + 1 < text.size(); ++i) {
        const auto first = static_cast<unsigned char>(text[i]), second = static_cast<unsigned char>(text[i + 1]);
        if (first >= 0xD8 && first <= 0xDB)
            return true;
        // Only after 0xB9 does the third byte matter: U+FE70 is EF B9 B0, and lower third bytes
        // lie outside the range.
        if (first == 0xEF && i + 2 < text.size() &&
            ((second == 0xB9 && static_cast<unsigned char>(text[i + 2]) >= 0xB0) || second == 0xBA || second == 0xBB))
            return true;
    }
    return false;
}

std::string ArabicStringsFixer::FixArabic(std::string_view text, bool logErrors) {
    Segments segments = SplitString(text);
    return FixSegments(segments, text, logErrors);
}

std::string ArabicStringsFixer::FixArabic(std::string_view text, Segments& segments, Segments& fixedSegments) {
    segments = SplitString(text);
    // A copy is fixed, since FixSegments rewrites and reverses its list in place.
    fixedSegments = segments;
    return FixSegments(fixedSegments, text, true);
}

std::string ArabicStringsFixer::FixRichTextTags(std::string_view text) {
    std::vector<std::string> lines;
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t end = std::min(text.find('\n', start), text.size());
        // Empty lines are dropped, so two line feeds in a row come out as one.
        if (end > start)
            lines.emplace_back(text.substr(start, end - start));
        start = end + 1;
    }
    std::vector<Tag> open;
    // Reading starts at the lowest line: "world</b>" over "<b>hello" becomes "<b>world</b>" over
    // "<b>hello</b>".
    for (std::size_t i = lines.size(); i-- > 0;) {
        std::string line;
        // Tags still open from the lines below come first; this line's own tags join the list only
        // afterwards.
        for (const Tag& tag : open)
            line += tag.value;
        for (Tag& tag : FindTags(lines[i])) {
            if (tag.Body().find('/') == std::string_view::npos)
                open.push_back(std::move(tag));
            else if (!open.empty())
                open.pop_back();
        }
        line += lines[i];
        // Closed from the innermost out, to keep the nesting; tags whose Name is empty get no
        // closing tag.
        for (std::size_t k = open.size(); k-- > 0;)
            if (!open[k].Name().empty())
                line += Engine::Format("</{0}>", open[k].Name());
        lines[i] = std::move(line);
    }
    std::string fixed;
    for (const std::string& line : lines)
        fixed.append(fixed.empty() ? "" : "\n").append(line);
    return fixed;
}

std::vector<ArabicStringsFixer::Tag> ArabicStringsFixer::FindTags(std::string_view text) {
    std::vector<Tag> tags;
    std::size_t open = std::string_view::npos;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\n') {
            tags.push_back({std::string(lineBreak), static_cast<std::int32_t>(i), static_cast<std::int32_t>(i)});
            open = std::string_view::npos; // no tag reaches into the next line
        } else if (text[i] == '<') {
            // A later "<" replaces an earlier one, so "a<b<i>" yields "<i>" alone.
            open = i;
        } else if (text[i] == '>' && open == std::string_view::npos) {
            Engine::Log::Error("Failed to find tags in arabic string: {0}", text);
        } else if (text[i] == '>') {
            tags.push_back({std::string(text.substr(open, i - open + 1)), static_cast<std::int32_t>(open),
                            static_cast<std::int32_t>(i)});
            open = std::string_view::npos;
        }
    }
    return tags;
}

std::vector<ArabicStringsFixer::StringData> ArabicStringsFixer::SplitString(std::string_view text) {
    Segments segments;
    const auto add = [&segments](std::string_view line, bool isTag) {
        segments.push_back({static_cast<std::int32_t>(segments.size()), std::string(line), isTag});
    };
    std::size_t next = 0;
    for (const Tag& tag : FindTags(text)) {
        const auto open = static_cast<std::size_t>(tag.openIndex);
        if (open > next)
            add(text.substr(next, open - next), false);
        add(tag.value, true);
        next = static_cast<std::size_t>(tag.closeIndex) + 1;
    }
    // An empty text still gives one empty stretch, so the list is never empty.
    if (next < text.size() || segments.empty())
        add(text.substr(next), false);
    return segments;
}

// False can come after earlier pairs were swapped already; they stay swapped.
bool ArabicStringsFixer::FlipTags(Segments& segments) {
    std::vector<StringData*> open;
    for (StringData& segment : segments) {
        if (!segment.isTag || segment.line == lineBreak)
            continue;
        if (!IsClosingTag(segment)) {
            open.push_back(&segment);
            continue;
        }
        if (open.empty())
            return false;
        FlipValues(*open.back(), segment);
        open.pop_back();
    }
    return open.empty();
}

void ArabicStringsFixer::FlipValues(StringData& first, StringData& second) {
    std::swap(first.line, second.line);
}

void ArabicStringsFixer::FixArabicStrings(Segments& segments) {
    for (StringData& segment : segments) {
        // Counts characters, not bytes, by leaving out the UTF-8 continuation bytes.
        const auto letters = std::ranges::count_if(segment.line, [](char c) { return (c & 0xC0) != 0x80; });
        // Stretches of one or two characters are shaped even without Arabic in them, such as a
        // space or comma between two tags; "abc" is left alone.
        if (!segment.isTag && (letters < 3 || IsRtl(segment.line)))
            segment.line = Engine::ShapeRightToLeft(segment.line);
    }
}

std::string ArabicStringsFixer::BuildNewString(const Segments& segments) {
    std::string text;
    std::size_t lineStart = 0;
    // One step past the end flushes the last line, which has no break after it: "a", "b", break,
    // "c", "d" gives "ba", break, "dc".
    for (std::size_t i = 0; i <= segments.size(); ++i) {
        const bool isBreak = i < segments.size() && segments[i].line == lineBreak;
        if (!isBreak && i < segments.size())
            continue;
        for (std::size_t k = i; k-- > lineStart;)
            text += segments[k].line;
        if (isBreak)
            text += lineBreak;
        lineStart = i + 1;
    }
    return text;
}

} // namespace Utils
