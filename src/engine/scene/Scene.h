#pragma once

#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// A set of scene objects that is loaded and unloaded together.
class Scene {
public:
    explicit Scene(std::string name) : _name(std::move(name)) {}
    ~Scene();
    Scene(const Scene&) = delete;

    const std::string& Name() const { return _name; }
    bool IsLoaded() const { return _isLoaded; }
    // The objects without a parent, in the order of their creation.
    const std::vector<SceneObject*>& Roots() const { return _roots; }

private:
    friend class SceneObject;
    friend class Scenes;
    friend class SceneStore;
    friend class Transform;

    void DestroyAll();

    std::string _name;
    std::vector<SceneObject*> _roots;
    bool _isLoaded = true;
};

// The progress of a scene's loading. Shared by whoever asks for it.
class SceneLoad {
public:
    // The scene stands and its objects are awake.
    bool IsDone() const { return done; }
    // Everything is read; only the activation is missing.
    bool IsReady() const { return ready; }
    bool HasFailed() const { return failed; }
    float Progress() const { return done ? 1.0f : ready ? 0.9f : 0.0f; }

    // While false, the loading stops before the scene is activated.
    bool allowActivation = true;

private:
    friend class SceneStore;

    bool ready = false, done = false, failed = false;
};

// The scenes of the current world.
class Scenes {
public:
    // Loads content/scenes/NAME.json. Both work over the next frames and may be awaited:
    //     co_await Until([load] { return load->IsDone(); });
    static std::shared_ptr<SceneLoad> LoadAdditive(std::string_view name);
    // Destroys all other scenes before the new one wakes; objects marked to survive stay.
    static std::shared_ptr<SceneLoad> Load(std::string_view name);
    static void Unload(std::string_view name);

    // Ends every object of the world, the survivors last.
    static void DestroyEverything();

    // Where new objects go.
    static Scene& Active();
    static void SetActive(Scene& scene);
    static Scene* Find(std::string_view name);

    // The object's whole tree stays when scenes are replaced.
    static void KeepAcrossLoads(SceneObject& object);

    // All loaded scenes in the order of loading, the one of the survivors last.
    static BriefList<Scene*> All();

    // In scene and child order.
    template <class T>
    static T* FindObject(bool includeInactive = false) {
        for (Scene* scene : All())
            for (std::size_t i = 0; i < scene->Roots().size(); ++i)
                if (T* found = scene->Roots()[i]->GetComponentInChildren<T>(includeInactive))
                    return found;
        return nullptr;
    }

    template <class T>
    static std::vector<T*> FindObjects(bool includeInactive = false) {
        std::vector<T*> found;
        for (Scene* scene : All())
            for (SceneObject* root : scene->Roots())
                root->CollectBelow(found, includeInactive);
        return found;
    }

    // Raised after a scene woke, and after one was removed.
    static Event<Scene&>& OnLoaded();
};

} // namespace Engine
