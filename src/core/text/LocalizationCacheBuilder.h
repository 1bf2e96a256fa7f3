#pragma once

#include "core/text/LanguageData.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Game {

// Builds the text tables that ship from the authored texts, and reads them. Whatever goes wrong with a file is raised
// as a std::runtime_error.
class LocalizationCacheBuilder {
public:
    static constexpr std::string_view CacheFolderPath = "resources/Localization";
    static constexpr std::string_view SharedCacheFile = "Shared";

    // The bytes of a built-in resource for as long as they are needed.
    class DisposableResource {
    public:
        explicit DisposableResource(std::string_view path);

        // Null when there is no such resource.
        const std::string* Asset() const { return _asset ? &*_asset : nullptr; }
        void Dispose() { _asset.reset(); }

    private:
        std::optional<std::string> _asset;
    };

    static LanguageData ReadFromCache(Meta::Language language);
    static SharedLanguageData ReadSharedFromCache();

    // What has no text in the language gets the English one.
    static void BuildLanguageData(Meta::Language language, std::span<const LocalizationData> records);
    static void BuildSharedLanguageData(std::span<const LocalizationData> records);
    static bool IsShared(const LocalizationData& record);

    static void TryCreateCacheFolder();
    static std::string GetCacheFileSavePath(std::string_view name);
};

} // namespace Game
