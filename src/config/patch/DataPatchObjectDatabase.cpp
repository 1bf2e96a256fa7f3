/*
 * Keeps two maps in step, from number to entry and from object to number. Entries come from the
 * shipped list, which names assets before they are loaded, from named assets that have been
 * loaded, and from AddObject for what a patch brings. Find loads a listed asset on first demand.
 * RefreshData drops the patch's objects and takes in newly loaded assets, so it has to run before
 * numbers are asked for or a patch is read.
 */
#include "config/patch/DataPatchObjectDatabase.h"

#include "engine/assets/Assets.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Utils {

REFLECT(DataPatchObjectDatabase, Engine::ConfigAsset)

namespace {

// 32-bit FNV-1a with the top bit cleared, so that no number is negative: an empty path gives
// 2166136261 & 0x7FFFFFFF = 18652613. The cast to unsigned char keeps bytes above 127 the same on
// every platform. Any change here renumbers the assets and breaks references in existing patches.
std::int32_t IdOfPath(std::string_view path) {
    std::uint32_t hash = 2166136261u;
    for (const char c : path)
        hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return static_cast<std::int32_t>(hash & 0x7FFFFFFF);
}

} // namespace

void DataPatchObjectDatabase::RefreshData() {
    for (const std::int32_t id : _added) {
        const auto found = _objects.find(id);
        _ids.erase(found->second.object);
        _objects.erase(found);
    }
    _added.clear();

    // Has to come before the loaded assets: an entry counts as listed only if it is first made
    // without an object, and Ships relies on that.
    if (_references.empty())
        ReadList();
    const auto& assets = Engine::Assets::Named();
    // Goes on where the last call stopped, which relies on Named() growing only at its end.
    for (; _seenAssets < assets.size(); ++_seenAssets) {
        const auto& [path, object] = assets[_seenAssets];
        AddAsset(path, object, object->GetType());
    }
}

void DataPatchObjectDatabase::ReadList() {
    std::string list;
    Engine::Resources::LoadBytes(ASSET_LIST, list);
    for (std::string_view left = list; !left.empty();) {
        const std::string_view line = left.substr(0, left.find('\n'));
        // The last line may lack its newline: with 5 characters left, size + 1 would be 6, and
        // removing more than is left is undefined.
        left.remove_prefix(std::min(line.size() + 1, left.size()));
        const std::size_t tab = line.find('\t');
        // Without a tab, tab + 1 wraps to 0 and the whole line is taken for a class name. The
        // digest at the end of the list matches no class and so drops out.
        if (const Engine::Type* type = Engine::Type::Find(line.substr(tab + 1)))
            AddAsset(line.substr(0, tab), nullptr, *type);
    }
}

void DataPatchObjectDatabase::AddAsset(std::string_view path, Engine::Object* object, const Engine::Type& type) {
    const std::int32_t id = IdOfPath(path);
    const auto [found, isNew] = _objects.try_emplace(id, Entry{object, &type, std::string(path), !object});
    Entry& entry = found->second;
    // 0 is what GetObjectId returns for an unregistered object, so no asset may have it. If two
    // paths share a number, the first keeps it.
    if (id == 0 || entry.path != path) {
        Engine::Log::Error("{0} needs another path: its number in data patches is taken", path);
        return;
    }
    if (isNew)
        _references.push_back(id);
    // A listed asset that has been loaded meanwhile gets its object here and stays listed.
    if (object) {
        entry.object = object;
        entry.type = &type;
        _ids.emplace(object, id);
    }
}

std::int32_t DataPatchObjectDatabase::GetObjectId(const Engine::Object* object) const {
    auto found = _ids.find(object);
    // A component goes by the template on which it is.
    if (found == _ids.end())
        if (const auto* component = dynamic_cast<const Engine::Component*>(object))
            found = _ids.find(&component->GetSceneObject());
    return found == _ids.end() ? 0 : found->second;
}

bool DataPatchObjectDatabase::Ships(const Engine::Object& object) const {
    const auto found = _objects.find(GetObjectId(&object));
    return found != _objects.end() && found->second.isListed;
}

bool DataPatchObjectDatabase::AddObject(Engine::Object& object, std::int32_t id) {
    const auto [entry, isNew] = _objects.emplace(id, Entry{&object, &object.GetType(), {}});
    // Adding the same object again under its number succeeds but isn't noted twice. RefreshData
    // erases each noted number without checking that it is still there.
    if (isNew) {
        _ids.emplace(&object, id);
        _added.push_back(id);
    } else if (entry->second.object != &object) {
        Engine::Log::Error("DataPatchObjectDatabase object already exists with id {0}", id);
        return false;
    }
    return true;
}

DataPatchObjectDatabase::Entry* DataPatchObjectDatabase::Find(std::int32_t id) {
    const auto found = _objects.find(id);
    if (found == _objects.end())
        return nullptr;
    // Loading fills only the entry. The way back from object to number is added when RefreshData
    // meets the asset among the named ones.
    Entry& entry = found->second;
    // Its file may have been taken away since the list was made.
    if (!entry.object && Engine::Assets::Exists(entry.path))
        entry.object = Engine::Assets::Read(entry.path);
    return entry.object ? &entry : nullptr;
}

Engine::Object* DataPatchObjectDatabase::Peek(std::int32_t id) {
    const Entry* entry = Find(id);
    return entry ? entry->object : nullptr;
}

const Engine::Type* DataPatchObjectDatabase::ClassOf(std::int32_t id) {
    const Entry* entry = Find(id);
    return entry ? entry->type : nullptr;
}

Engine::Object* DataPatchObjectDatabase::FindObject(std::int32_t id, const Engine::Type& type) {
    // Anything but an object of the wanted class or a subclass ends as null with a line in the
    // log, so callers must cope with a missing reference.
    Engine::Object* object = Engine::Assets::Part(Peek(id), type);
    if (!object)
        Engine::Log::Info("DataPatchObjectDatabase.FindObject failed: id = {0} type = {1}", id, type.SimpleName());
    else if (!object->GetType().IsA(type))
        Engine::Log::Info("DataPatchObjectDatabase.FindObject type mismatch: stored type {0}, required type {1}",
                          object->GetType().SimpleName(), type.SimpleName());
    else
        return object;
    return nullptr;
}

void DataPatchObjectDatabase::Empty(const Engine::Type& type, void* holder) {
    _replaced.push_back(type.holder->take(holder));
}

std::vector<Engine::ConfigAsset*>
DataPatchObjectDatabase::GetConfigAssets(const Engine::Function<bool(const Engine::Type&)>& isWanted) {
    std::vector<Engine::ConfigAsset*> assets;
    // Asks for the class before Peek, so that unwanted assets aren't loaded. RefreshData waits
    // until after the loop because it may append to _references, which would invalidate the
    // iteration.
    for (const std::int32_t id : _references)
        if (const auto found = _objects.find(id); isWanted(*found->second.type))
            if (auto* asset = dynamic_cast<Engine::ConfigAsset*>(Peek(id)))
                assets.push_back(asset);
    // What came with those that were loaded only now gets its number, too.
    RefreshData();
    return assets;
}

} // namespace Utils
