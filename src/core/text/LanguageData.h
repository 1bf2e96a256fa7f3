#pragma once

#include "core/text/Language.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Game {

inline constexpr std::size_t LanguageCount = static_cast<std::size_t>(Meta::Language::Count);

// The number under which tables and text patches keep a key's text.
std::int32_t LocalizationKeyHash(std::string_view key);

// The texts of one language.
class LanguageData {
public:
    LanguageData() = default;
    // Raises a std::runtime_error when the bytes end within a text.
    explicit LanguageData(std::string_view bytes);

    // Null when there is no text for the key.
    const std::string* TryFindByKey(std::string_view key) const;
    void Patch(std::int32_t keyHash, std::string_view text);

    // By key hash, in the order in which they came.
    const std::vector<std::pair<std::int32_t, std::string>>& Data() const { return _data; }

private:
    std::vector<std::pair<std::int32_t, std::string>> _data;
    std::unordered_map<std::int32_t, std::size_t> _places;
};

// The few texts that are needed in all languages at once.
class SharedLanguageData {
public:
    SharedLanguageData() = default;
    explicit SharedLanguageData(std::string_view bytes);

    const std::string* TryFindByKey(Meta::Language language, std::string_view key) const;
    // Changes a text that is there; never adds one.
    void Patch(Meta::Language language, std::int32_t keyHash, std::string_view text);

private:
    std::unordered_map<std::int32_t, std::array<std::string, LanguageCount>> _data;
};

// One text in several languages.
class AbstractLocalizationData {
public:
    virtual ~AbstractLocalizationData() = default;

    // Null when there is none in this language.
    const std::string* TryGetValue(Meta::Language language) const;
    void SetValue(Meta::Language language, std::string_view text) {
        _values.at(static_cast<std::size_t>(language)) = text;
    }

private:
    std::array<std::optional<std::string>, LanguageCount> _values;
};

// A text as it is authored, with its key.
class LocalizationData : public AbstractLocalizationData {
public:
    explicit LocalizationData(std::string_view key);

    std::string key;
    std::int32_t keyHash;
};

} // namespace Game
