/*
 * Turns a JSON document into Base64 text over compressed bytes, and takes such text back through
 * the same steps in reverse order.
 */
#include "core/util/PackedJson.h"

#include "engine/base/Digest.h"
#include "engine/base/Gzip.h"

namespace Utils {

std::string PackJson(const Engine::Json& document) {
    const std::string text = document.ToText();
    return Engine::ToBase64(Engine::Compress(text.data(), text.size()));
}

Engine::Json UnpackJson(std::string_view text) {
    // Handed to Decompress as its bound; 4 << 20 is 4,194,304.
    constexpr std::size_t limit = 4 << 20; // bytes
    const auto packed = Engine::FromBase64(text);
    const auto unpacked = Engine::Decompress(packed.data(), packed.size(), limit);
    return unpacked ? Engine::Json::Parse({reinterpret_cast<const char*>(unpacked->data()), unpacked->size()})
                    : Engine::Json();
}

} // namespace Utils
