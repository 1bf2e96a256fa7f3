#pragma once

#include "core/frame/ConfigSingleton.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

namespace Utils {

// Numbers every object that a data patch may refer to. Shipped assets get their number from their path, so that it
// stays the same from build to build; objects that a patch brings along are known until the next patch is read.
class DataPatchObjectDatabase : public ConfigSingleton<DataPatchObjectDatabase> {
    REFLECTED(DataPatchObjectDatabase)

public:
    // Forgets what earlier patches brought and takes in the assets that were loaded meanwhile.
    void RefreshData();

    // 0 for an object that isn't registered.
    std::int32_t GetObjectId(const Engine::Object* object) const;

    // False, with the old object kept, when another one has the id already.
    bool AddObject(Engine::Object& object, std::int32_t id);

    // None, with a line in the log, for an unknown id and for an object of another class.
    Engine::Object* FindObject(std::int32_t id, const Engine::Type& type) const;
    // The same without a line.
    Engine::Object* Peek(std::int32_t id) const;
    const Engine::Type* ClassOf(std::int32_t id) const;

    // The registered configuration assets in the order in which they were loaded.
    std::vector<Engine::ConfigAsset*> GetConfigAssets() const;

private:
    struct Entry {
        Engine::Object* object;
        const Engine::Type* type;
    };

    std::vector<std::pair<std::int32_t, Engine::Object*>> _references; // what ships, in the order of loading
    std::vector<std::int32_t> _added;
    std::size_t _seenAssets = 0;
    std::unordered_map<std::int32_t, Entry> _objects;
    std::unordered_map<const Engine::Object*, std::int32_t> _ids;
};

} // namespace Utils
