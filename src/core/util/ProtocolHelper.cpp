/*
 * Turns a reflected record into JSON with snake case names, compresses it and, on request, wraps
 * the bytes as Base64 text. The Base64 path runs through the byte path, so one call logs both
 * lengths.
 */
#include "core/util/ProtocolHelper.h"

#include "engine/base/Digest.h"
#include "engine/base/Gzip.h"
#include "engine/base/Log.h"
#include "engine/json/FieldsJson.h"

#include <algorithm>

namespace Utils {

namespace {

bool IsUpper(char c) {
    return c >= 'A' && c <= 'Z';
}

// "playerName" gives "player_name", "URLValue" gives "url_value".
std::string SnakeCase(std::string_view name) {
    std::string result;
    for (std::size_t i = 0; i < name.size(); ++i) {
        const char c = name[i];
        if (!IsUpper(c)) {
            result += c;
            continue;
        }
        // A capital opens a word after a non-capital, or as the last of a run of capitals. In
        // "URLValue" the R and L are followed by capitals and join on; the V comes before "a" and
        // gets the underscore.
        const bool startsWord =
            i > 0 && name[i - 1] != '_' &&
            (!IsUpper(name[i - 1]) || (i + 1 < name.size() && !IsUpper(name[i + 1]) && name[i + 1] != '_'));
        if (startsWord)
            result += '_';
        result += static_cast<char>(c - 'A' + 'a');
    }
    return result;
}

// In the units in which the receiving side counts its texts.
std::size_t Utf16Length(std::string_view text) {
    std::size_t length = 0;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        // Continuation bytes add nothing. A lead byte from 0xf0 up starts a four-byte character,
        // which needs two UTF-16 units, so it adds one more below.
        length += (byte & 0xc0) != 0x80;
        length += byte >= 0xf0;
    }
    return length;
}

} // namespace

std::vector<std::uint8_t> ProtocolHelper::ToByteArray(const Engine::Type& type, const void* data) {
    const std::string json = Engine::ToJson(type, data, SnakeCase).ToText();
    Engine::Log::Info("{0} json length: {1}", type.SimpleName(), Utf16Length(json));
    return Engine::Compress(json.data(), json.size());
}

std::string ProtocolHelper::ToBase64(const Engine::Type& type, const void* data) {
    std::string text = Engine::ToBase64(ToByteArray(type, data));
    Engine::Log::Info("{0} zipped base64 length: {1}", type.SimpleName(), text.size());
    return text;
}

} // namespace Utils
