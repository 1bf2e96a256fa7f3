/*
 * Finds configuration assets by class through one store that outlives scene loads. Instance takes
 * a store from the scene or makes one, and Awake merges later stores into the first. Find tries
 * the asset named like the class before it has the whole folder loaded.
 */
#include "core/frame/ConfigSingleton.h"

#include "engine/assets/Assets.h"
#include "engine/scene/MayBeMissing.h"

#include <algorithm>

namespace Utils {

REFLECT(ScriptableSingletonsStorage, Engine::Component, FIELD(_singletons, Engine::MayBeMissing))

namespace {

const Engine::WorldLocal<Engine::Ref<ScriptableSingletonsStorage>> theInstance;

} // namespace

ScriptableSingletonsStorage& ScriptableSingletonsStorage::Instance() {
    auto& instance = *theInstance;
    if (!instance) {
        instance = Engine::Scenes::FindObject<ScriptableSingletonsStorage>();
        // Awake may have set the reference already while the component was added; setting it again
        // changes nothing.
        if (!instance)
            instance =
                &Engine::SceneObject::Create("ScriptableSingletonsStorage").AddComponent<ScriptableSingletonsStorage>();
        Engine::Scenes::KeepAcrossLoads(instance->GetSceneObject());
    }
    return *instance;
}

void ScriptableSingletonsStorage::Awake() {
    auto& instance = *theInstance;
    if (!instance) {
        instance = this;
        Engine::Scenes::KeepAcrossLoads(GetSceneObject());
    } else if (instance != this) {
        if (_singletons) {
            // Loads the first store's own list before the other is appended. A list that held only
            // the appended assets would count as loaded, and the folder would never be read.
            instance->Singletons();
            instance->_singletons->insert(instance->_singletons->end(), _singletons->begin(), _singletons->end());
        }
        Engine::Destroy(this);
    }
}

const std::vector<Engine::ConfigAsset*>& ScriptableSingletonsStorage::Singletons() {
    if (!_singletons)
        _singletons = Engine::Resources::LoadAll<Engine::ConfigAsset>("Configs");
    return *_singletons;
}

// The asset loaded by name is checked against the type, and if it doesn't fit, the full list
// decides. Once that list exists only it is searched, in its order, and null entries are skipped.
// Null means that no asset fits.
Engine::ConfigAsset* ScriptableSingletonsStorage::Find(const Engine::Type& type) {
    // The file has its class's name as a rule, and a match needs few of them.
    if (!_singletons)
        if (auto* asset = Engine::Resources::Load<Engine::ConfigAsset>("Configs/" + std::string(type.SimpleName()));
            asset && asset->GetType().IsA(type))
            return asset;
    for (Engine::ConfigAsset* asset : Singletons())
        if (asset && asset->GetType().IsA(type))
            return asset;
    return nullptr;
}

bool ScriptableSingletonsStorage::ValidateSingletons(const std::vector<Engine::ConfigAsset*>& list) {
    // An empty list passes.
    return std::ranges::find(list, nullptr) == list.end();
}

} // namespace Utils
