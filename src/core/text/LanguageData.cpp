/*
 * Holds the texts of the interface by the hash of their key. Both tables are read as a run of
 * records, a hash followed by one text or by one for each language, until the bytes are used up,
 * and a record cut short throws out of the constructor. The keys themselves aren't stored in the
 * tables, so lookups depend on LocalizationKeyHash giving the same numbers that the tables hold.
 */
#include "core/text/LanguageData.h"

#include "core/text/TextsManager.h"
#include "engine/base/Bytes.h"

#include <algorithm>
#include <stdexcept>

namespace Game {

namespace {

void RefuseIfCut(const Engine::ByteReader& reader) {
    if (reader.HasFailed())
        throw std::runtime_error("A text table ends within a text");
}

template <class Units>
std::int32_t HashUnits(const Units& units) {
    // Units at even places go into the first half and those at odd places into the second; a zero
    // unit ends the key. For "a" the first becomes 5381 * 33 ^ 97 = 177604 and the second stays
    // 5381.
    std::uint32_t halves[2] = {5381, 5381};
    for (std::size_t i = 0; i < units.size() && units[i] != 0; ++i)
        halves[i % 2] = halves[i % 2] * 33 ^ static_cast<char16_t>(units[i]);
    return static_cast<std::int32_t>(halves[0] + halves[1] * 1566083941u);
}

} // namespace

std::int32_t LocalizationKeyHash(std::string_view key) {
    // ASCII bytes equal their UTF-16 units, so plain keys skip the conversion and hash alike.
    const bool isPlain = std::ranges::all_of(key, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
    return isPlain ? HashUnits(key) : HashUnits(Engine::ToUtf16(key));
}

LanguageData::LanguageData(std::string_view bytes) {
    Engine::ByteReader reader(bytes.data(), bytes.size());
    while (reader.Left() > 0) {
        const auto keyHash = reader.Read<std::int32_t>();
        const std::string_view text = reader.TakeText();
        RefuseIfCut(reader);
        Patch(keyHash, Engine::ValidUtf8(text));
    }
}

const std::string* LanguageData::TryFindByKey(std::string_view key) const {
    const auto found = _places.find(LocalizationKeyHash(key));
    return found == _places.end() ? nullptr : &_data[found->second].second;
}

void LanguageData::Patch(std::int32_t keyHash, std::string_view text) {
    // The size is the place that a new text is about to get; a known hash keeps its place and has
    // its text replaced.
    const auto [place, isNew] = _places.try_emplace(keyHash, _data.size());
    if (isNew)
        _data.emplace_back(keyHash, text);
    else
        _data[place->second].second = text;
}

SharedLanguageData::SharedLanguageData(std::string_view bytes) {
    Engine::ByteReader reader(bytes.data(), bytes.size());
    while (reader.Left() > 0) {
        auto& texts = _data[reader.Read<std::int32_t>()];
        for (std::string& text : texts)
            text = Engine::ValidUtf8(reader.TakeText());
        RefuseIfCut(reader);
    }
}

const std::string* SharedLanguageData::TryFindByKey(Meta::Language language, std::string_view key) const {
    const auto found = _data.find(LocalizationKeyHash(key));
    if (found == _data.end() || !TextsManager::IsLanguageValid(language))
        return nullptr;
    return &found->second[static_cast<std::size_t>(language)];
}

void SharedLanguageData::Patch(Meta::Language language, std::int32_t keyHash, std::string_view text) {
    // Unlike the table of one language, this one takes no new hashes.
    const auto found = _data.find(keyHash);
    if (found != _data.end() && TextsManager::IsLanguageValid(language))
        found->second[static_cast<std::size_t>(language)] = text;
}

const std::string* AbstractLocalizationData::TryGetValue(Meta::Language language) const {
    if (!TextsManager::IsLanguageValid(language))
        return nullptr;
    const auto& value = _values[static_cast<std::size_t>(language)];
    return value ? &*value : nullptr;
}

// The hash is that of the prepared key, while key keeps the text as given.
LocalizationData::LocalizationData(std::string_view key)
    : key(key), keyHash(LocalizationKeyHash(TextsManager::PrepareKey(key))) {}

} // namespace Game
