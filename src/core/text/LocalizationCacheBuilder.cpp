/*
 * Turns authored records into binary text tables and reads such tables back. The build functions
 * put key hashes and texts into an Engine::ByteWriter, and WriteTable stores its bytes in the
 * cache folder under the assets folder. The read functions load a resource by the same name and
 * ending and hand its bytes to the constructor of the table type. Nothing but the order of the
 * writes describes the layout, so the builders and those constructors have to change together.
 */
#include "core/text/LocalizationCacheBuilder.h"

#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/base/Bytes.h"
#include "engine/base/Format.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace Game {

namespace {

constexpr std::string_view tableEnding = ".bytes";

template <class Table>
Table ReadTable(std::string_view name) {
    const std::string path = Engine::Format("Localization/{0}", name);
    // The constructor of the table takes a view of these bytes, so the resource has to live until
    // the table is built.
    const LocalizationCacheBuilder::DisposableResource resource(path);
    if (!resource.Asset())
        throw std::runtime_error(Engine::Format("There is no text table \"{0}\"", path));
    return Table(*resource.Asset());
}

// Beside the old file first: a client that starts meanwhile finds a whole one.
void WriteTable(std::string_view name, const Engine::ByteWriter& table) {
    LocalizationCacheBuilder::TryCreateCacheFolder();
    const std::string path = LocalizationCacheBuilder::GetCacheFileSavePath(name);
    const std::string newPath = path + ".new";
    std::ofstream file(newPath, std::ios::binary);
    file.write(reinterpret_cast<const char*>(table.Bytes().data()), static_cast<std::streamsize>(table.Size()));
    // Closing flushes what is still buffered, so a late write error shows in the stream before the
    // rename replaces the old table.
    file.close();
    std::error_code error;
    if (file)
        std::filesystem::rename(newPath, path, error);
    if (!file || error)
        throw std::runtime_error(Engine::Format("Can't write \"{0}\"", path));
}

} // namespace

LocalizationCacheBuilder::DisposableResource::DisposableResource(std::string_view path) {
    // LoadBytes fills the string that emplace has just made. Without the reset a failed load would
    // look like an empty resource, and ReadTable would raise nothing.
    if (!Engine::Resources::LoadBytes(std::string(path).append(tableEnding), _asset.emplace()))
        _asset.reset();
}

LanguageData LocalizationCacheBuilder::ReadFromCache(Meta::Language language) {
    return ReadTable<LanguageData>(TextsManager::GetLanguageName(language));
}

SharedLanguageData LocalizationCacheBuilder::ReadSharedFromCache() {
    return ReadTable<SharedLanguageData>(SharedCacheFile);
}

void LocalizationCacheBuilder::BuildLanguageData(Meta::Language language, std::span<const LocalizationData> records) {
    Engine::ByteWriter table;
    for (const LocalizationData& record : records) {
        table.Write(record.keyHash);
        table.WriteText(TextsManager::GetText(record, language));
    }
    WriteTable(TextsManager::GetLanguageName(language), table);
}

void LocalizationCacheBuilder::BuildSharedLanguageData(std::span<const LocalizationData> records) {
    Engine::ByteWriter table;
    for (const LocalizationData& record : records) {
        if (!IsShared(record))
            continue;
        // One hash, then one text for each language in the order of Languages(). No language is
        // named in the table, so position alone tells them apart.
        table.Write(record.keyHash);
        for (const Meta::Language language : TextsManager::Languages())
            table.WriteText(TextsManager::GetText(record, language));
    }
    WriteTable(SharedCacheFile, table);
}

bool LocalizationCacheBuilder::IsShared(const LocalizationData& record) {
    return record.key == "profile_00_country" ||
           std::ranges::any_of(TextsManager::Languages(), [&record](Meta::Language language) {
               return record.key == TextsManager::GetLanguageNameKey(language);
           });
}

void LocalizationCacheBuilder::TryCreateCacheFolder() {
    std::error_code error;
    // The error is dropped here: if the folder is missing, opening the file in WriteTable fails
    // and raises.
    std::filesystem::create_directories(std::filesystem::path(Engine::Assets::Folder()) / CacheFolderPath, error);
}

std::string LocalizationCacheBuilder::GetCacheFileSavePath(std::string_view name) {
    return Engine::Format("{0}/{1}/{2}{3}", Engine::Assets::Folder(), CacheFolderPath, name, tableEnding);
}

} // namespace Game
