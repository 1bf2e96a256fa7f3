#pragma once

#include "core/frame/ConfigSingleton.h"
#include "engine/base/Function.h"

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace Utils {

// Numbers every object that a data patch may refer to. Shipped assets get their number from their path, so that it
// stays the same from build to build, and are known before they are loaded. Objects that a patch brings along are known
// until the next patch is read.
class DataPatchObjectDatabase : public ConfigSingleton<DataPatchObjectDatabase> {
    REFLECTED(DataPatchObjectDatabase)

public:
    // Below content/resources/: a line for every asset that ships, with its path, a tab and its class. The build makes
    // it. The last line is a digest of what stands in them.
    static constexpr std::string_view ASSET_LIST = "AssetList.bytes";

    // Forgets what earlier patches brought and takes in the assets that were loaded meanwhile.
    void RefreshData();

    // 0 for an object that isn't registered.
    std::int32_t GetObjectId(const Engine::Object* object) const;

    // False, with the old object kept, when another one has the id already.
    bool AddObject(Engine::Object& object, std::int32_t id);

    // Loads the object if need be. None, with a line in the log, for an unknown id and for an object of another class.
    Engine::Object* FindObject(std::int32_t id, const Engine::Type& type);
    // The same without a line.
    Engine::Object* Peek(std::int32_t id);
    const Engine::Type* ClassOf(std::int32_t id);

    // Whether the build has it. The rest came by a patch, or was written for one.
    bool Ships(const Engine::Object& object) const;

    // The shipped configuration assets of such classes, loaded, always in the same order.
    std::vector<Engine::ConfigAsset*> GetConfigAssets(const Engine::Function<bool(const Engine::Type&)>& isWanted);

    // Leaves nothing in a list, or in the place of an owned object. What was there stays as long as the world, for what
    // is alive may still have plain pointers to it.
    void Empty(const Engine::Type& type, void* holder);

private:
    struct Entry {
        Engine::Object* object; // none as long as it isn't loaded
        const Engine::Type* type;
        std::string path;
        bool isListed = false; // among what the build has
    };

    void ReadList();
    void AddAsset(std::string_view path, Engine::Object* object, const Engine::Type& type);
    Entry* Find(std::int32_t id);

    std::vector<std::int32_t> _references; // what ships
    std::vector<std::int32_t> _added;
    std::size_t _seenAssets = 0;
    std::unordered_map<std::int32_t, Entry> _objects;
    std::unordered_map<const Engine::Object*, std::int32_t> _ids;
    std::vector<std::shared_ptr<void>> _replaced;
};

} // namespace Utils
