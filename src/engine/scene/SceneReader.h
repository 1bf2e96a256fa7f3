#pragma once

#include <string>
#include <unordered_map>

namespace Engine {

class ContentReader;
class Json;
class Object;
class Scene;
class SceneObject;
class Transform;

// Reads scene objects from content files:
//     { "name", "layer", "active", "position", "rotation", "scale", "template", "components", "children" }
// An object with a "template" starts as its copy; its components and children then change or extend what is there. One
// that "isOnlySeen" is left out of a run that nobody watches.
class SceneReader {
public:
    explicit SceneReader(ContentReader& reader) : _reader(reader) {}

    static bool IsLeftOut(const Json& json);

    // A sleeping tree. References are resolved by the caller.
    SceneObject& ReadObject(const Json& json, Transform* parent = nullptr, const std::string& givenName = {});

    // The references that components in the tree need and don't have, with file and line; empty when all are there. To
    // be asked once references are resolved.
    std::string FindMissing(SceneObject& root) const;

private:
    void ReadInto(const Json& json, SceneObject& object, bool isOfTemplate);

    void FindMissing(SceneObject& object, int line, std::string& found) const;

    ContentReader& _reader;
    std::unordered_map<const Object*, int> _lines; // of what the file itself names
};

} // namespace Engine
