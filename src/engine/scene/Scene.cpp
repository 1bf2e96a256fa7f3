#include "engine/scene/Scene.h"

#include "engine/assets/Assets.h"
#include "engine/assets/ContentReader.h"
#include "engine/base/Log.h"
#include "engine/base/ReadFile.h"
#include "engine/scene/SceneBuilder.h"
#include "engine/scene/SceneCalls.h"
#include "engine/scene/SceneReader.h"
#include "engine/world/World.h"

#include <algorithm>

namespace Engine {

// All scenes of a world, and those on their way.
class SceneStore {
public:
    SceneStore() {
        _survivors = std::make_unique<Scene>("Survivors");
        _scenes.push_back(std::make_unique<Scene>("Main"));
        _active = _scenes.front().get();
        World::Current().AddCall(Phase::Input, [this] { Advance(); });
    }

    ~SceneStore() { DestroyEverything(); }

    void DestroyEverything() {
        for (std::size_t i = _scenes.size(); i-- > 0;)
            _scenes[i]->DestroyAll();
        _survivors->DestroyAll();
    }

    Scene& Add(std::string_view name) { return *_scenes.emplace_back(std::make_unique<Scene>(std::string(name))); }

    std::shared_ptr<SceneLoad> Request(std::string_view name, bool replaces) {
        auto load = std::make_shared<SceneLoad>();
        _requests.push_back({std::string(name), load, replaces, nullptr});
        return load;
    }

    void Remove(Scene& scene) {
        scene.DestroyAll();
        std::erase_if(_scenes, [&](const auto& owned) { return owned.get() == &scene; });
        if (_active == &scene)
            _active = _scenes.empty() ? &Add("Main") : _scenes.back().get();
    }

    Event<Scene&> onLoaded;

private:
    friend class Scenes;

    struct Waiting {
        std::string name;
        std::shared_ptr<SceneLoad> load;
        bool replaces;
        Scene* scene;
    };

    // Loads go one step a frame: first the reading, then, once allowed, the waking.
    void Advance() {
        for (std::size_t i = 0; i < _requests.size(); ++i) {
            Waiting request = _requests[i];
            if (!request.load->ready) {
                _requests[i].scene = Read(request.name);
                request.load->ready = true;
                request.load->failed = !_requests[i].scene;
                request.load->done = request.load->failed;
            } else if (request.load->allowActivation && !request.load->done) {
                Activate(*request.scene, request.replaces);
                request.load->done = true;
            }
        }
        std::erase_if(_requests, [](const Waiting& request) { return request.load->done; });
    }

    Scene* Read(const std::string& name) {
        const std::string path = "scenes/" + name;
        std::string text, error;
        const bool isThere = ReadFile(Assets::Folder() + "/" + path + ".json", text);
        auto scene = std::make_unique<Scene>(name);
        scene->_isLoaded = false;
        try {
            const Json json = Json::Parse(text, &error);
            if (!isThere || !error.empty())
                throw ContentError(isThere ? Format("{0}.json, {1}", path, error)
                                           : Format("There is no scene \"{0}\"", name));
            ContentReader reader(path);
            SceneReader objects(reader);
            for (const Json& entry : json["objects"].Items())
                if (!SceneReader::IsLeftOut(entry))
                    SceneBuilder::Wake(objects.ReadObject(entry), *scene);
            reader.ResolveReferences([&scene](std::string_view target) { return FindIn(*scene, target); });
            for (SceneObject* root : scene->Roots())
                if (const std::string missing = objects.FindMissing(*root); !missing.empty())
                    throw ContentError(missing);
        } catch (const ContentError& error) {
            Log::Error("{0}", error.what());
            scene->DestroyAll();
            return nullptr;
        }
        return _scenes.emplace_back(std::move(scene)).get();
    }

    static Object* FindIn(Scene& scene, std::string_view target) {
        const std::size_t slash = target.find('/');
        for (SceneObject* root : scene.Roots()) {
            if (root->name != target.substr(0, slash))
                continue;
            if (slash == std::string_view::npos)
                return root;
            if (Transform* found = root->GetTransform().Find(target.substr(slash + 1)))
                return &found->GetSceneObject();
        }
        return nullptr;
    }

    void Activate(Scene& scene, bool replaces) {
        if (replaces) {
            std::vector<Scene*> old;
            for (const auto& other : _scenes)
                if (other.get() != &scene && other->_isLoaded)
                    old.push_back(other.get());
            _active = &scene;
            for (Scene* other : old)
                Remove(*other);
        }
        scene._isLoaded = true;
        const std::vector<SceneObject*> roots = scene._roots;
        for (SceneObject* root : roots)
            root->RefreshActivity();
        onLoaded.Raise(scene);
    }

    std::vector<std::unique_ptr<Scene>> _scenes;
    std::unique_ptr<Scene> _survivors;
    Scene* _active = nullptr;
    std::vector<Waiting> _requests;
};

namespace {

const WorldLocal<SceneStore> sceneStore;

} // namespace

Scene::~Scene() {
    DestroyAll();
}

void Scene::DestroyAll() {
    // What ends may still make new objects here.
    while (!_roots.empty()) {
        SceneObject* root = _roots.back();
        root->Teardown();
        delete root;
    }
}

std::shared_ptr<SceneLoad> Scenes::LoadAdditive(std::string_view name) {
    return sceneStore->Request(name, false);
}

std::shared_ptr<SceneLoad> Scenes::Load(std::string_view name) {
    return sceneStore->Request(name, true);
}

void Scenes::Unload(std::string_view name) {
    if (Scene* scene = Find(name))
        sceneStore->Remove(*scene);
}

void Scenes::DestroyEverything() {
    sceneStore->DestroyEverything();
}

Scene& Scenes::Active() {
    return *sceneStore->_active;
}

void Scenes::SetActive(Scene& scene) {
    sceneStore->_active = &scene;
}

Scene* Scenes::Find(std::string_view name) {
    for (const auto& scene : sceneStore->_scenes)
        if (scene->Name() == name && scene->IsLoaded())
            return scene.get();
    return nullptr;
}

void Scenes::KeepAcrossLoads(SceneObject& object) {
    Transform* root = &object.GetTransform();
    while (root->GetParent())
        root = root->GetParent();
    root->GetSceneObject().SetScene(sceneStore->_survivors.get());
}

BriefList<Scene*> Scenes::All() {
    BriefList<Scene*> all;
    for (const auto& scene : sceneStore->_scenes)
        if (scene->IsLoaded())
            all.push_back(scene.get());
    all.push_back(sceneStore->_survivors.get());
    return all;
}

Event<Scene&>& Scenes::OnLoaded() {
    return sceneStore->onLoaded;
}

} // namespace Engine
