#include "config/patch/DataPatchObjectDatabase.h"

#include "engine/assets/Assets.h"
#include "engine/scene/SceneObject.h"

namespace Utils {

REFLECT(DataPatchObjectDatabase, Engine::ConfigAsset)

namespace {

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

    const auto& assets = Engine::Assets::Named();
    for (; _seenAssets < assets.size(); ++_seenAssets) {
        const auto& [path, object] = assets[_seenAssets];
        const std::int32_t id = IdOfPath(path);
        if (id == 0 || !_objects.emplace(id, Entry{object, &object->GetType()}).second) {
            Engine::Log::Error("{0} needs another path: its number in data patches is taken", path);
            continue;
        }
        _ids.emplace(object, id);
        _references.emplace_back(id, object);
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

bool DataPatchObjectDatabase::AddObject(Engine::Object& object, std::int32_t id) {
    const auto [entry, isNew] = _objects.emplace(id, Entry{&object, &object.GetType()});
    if (isNew) {
        _ids.emplace(&object, id);
        _added.push_back(id);
    } else if (entry->second.object != &object) {
        Engine::Log::Error("DataPatchObjectDatabase object already exists with id {0}", id);
        return false;
    }
    return true;
}

Engine::Object* DataPatchObjectDatabase::Peek(std::int32_t id) const {
    const auto found = _objects.find(id);
    return found == _objects.end() ? nullptr : found->second.object;
}

const Engine::Type* DataPatchObjectDatabase::ClassOf(std::int32_t id) const {
    const auto found = _objects.find(id);
    return found == _objects.end() ? nullptr : found->second.type;
}

Engine::Object* DataPatchObjectDatabase::FindObject(std::int32_t id, const Engine::Type& type) const {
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

std::vector<Engine::ConfigAsset*> DataPatchObjectDatabase::GetConfigAssets() const {
    std::vector<Engine::ConfigAsset*> assets;
    for (const auto& [id, object] : _references)
        if (auto* asset = dynamic_cast<Engine::ConfigAsset*>(object))
            assets.push_back(asset);
    return assets;
}

} // namespace Utils
