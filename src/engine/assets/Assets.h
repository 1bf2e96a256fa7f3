#pragma once

#include "engine/base/Function.h"
#include "engine/object/Object.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class LoadOperation;
class SceneObject;

// The assets of the current world. A path names a file below content/ without its ending
// ("resources/Configs/UIConfig"), and after "#" an asset that is written inside that file. Everything that was loaded
// stays for the whole run.
class Assets {
public:
    // Reads the asset now, or gives the one that was read before. Null, with an error logged, when it is missing,
    // broken or a template that lacks a reference.
    static Object* Load(std::string_view path);

    // The part of the asset that is a T: the asset itself, or a component of a template.
    template <class T>
    static T* Load(std::string_view path) {
        return dynamic_cast<T*>(Part(Load(path), T::StaticType));
    }

    static SceneObject* LoadTemplate(std::string_view path); // never null: it throws what is wrong

    // For a template that builds upon this one and sets the references that it leaves open.
    static SceneObject* LoadOriginal(std::string_view path);
    static bool IsOriginal(const Object& asset);

    // Whether or not it lacks something.
    static Object* Read(std::string_view path);

    // Whether a file stands behind the path.
    static bool Exists(std::string_view path);

    static std::shared_ptr<LoadOperation> LoadAsync(std::string_view path, const Type& wanted);

    // Every asset with a path, in the order in which they came.
    static const std::vector<std::pair<std::string, Object*>>& Named();

    // Takes over an object made by code. With a path it can be found by it.
    static Object& Keep(std::unique_ptr<Object> object, std::string_view path = {});

    // The folder that holds the shipped content; "content" below the working folder unless set.
    static const std::string& Folder();
    static void SetFolder(std::string_view folder);

    static Object* Part(Object* asset, const Type& wanted);
};

// Assets below content/resources/, which are reached by path without a reference.
class Resources {
public:
    template <class T>
    static T* Load(std::string_view path) {
        return Exists(path) ? Assets::Load<T>(Full(path)) : nullptr;
    }

    // Everything of class T in the folder and below, in the order of the paths.
    template <class T>
    static std::vector<T*> LoadAll(std::string_view folder) {
        std::vector<T*> found;
        for (const std::string& path : Paths(folder))
            if (T* asset = Assets::Load<T>(path))
                found.push_back(asset);
        return found;
    }

    static bool Exists(std::string_view path) { return Assets::Exists(Full(path)); }

    // The file as it lies there, ending included in the path. False when it is missing.
    static bool LoadBytes(std::string_view path, std::string& bytes);

private:
    static std::string Full(std::string_view path) { return "resources/" + std::string(path); }
    static std::vector<std::string> Paths(std::string_view folder);
};

} // namespace Engine
