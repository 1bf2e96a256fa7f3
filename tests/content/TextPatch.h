/*
 * Packs texts as the gzipped body of a data patch: a four-byte count, then the hash of each key
 * with its text.
 */
#pragma once

#include "core/text/LanguageData.h"
#include "engine/base/Bytes.h"
#include "engine/base/Gzip.h"
#include "meta/messages/Rewards.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Newer texts of one language, by their keys.
inline Meta::DataPatch TextPatch(const std::vector<std::pair<std::string_view, std::string_view>>& texts) {
    Engine::ByteWriter body;
    body.Write(static_cast<std::int32_t>(texts.size()));
    for (const auto& [key, text] : texts) {
        body.Write(Game::LocalizationData(std::string(key)).keyHash);
        body.WriteText(text);
    }
    // The sha1 is the same for any texts, so it can't tell two of these patches apart.
    return {.sha1 = "newest", .data = Engine::Compress(body.Bytes().data(), body.Size())};
}
