#pragma once

#include <string>

namespace Engine {

class ContentReader;
class Json;
class Scene;
class SceneObject;
class Transform;

// Reads scene objects from content files:
//     { "name", "layer", "active", "position", "rotation", "scale", "template", "components", "children" }
// An object with a "template" starts as its copy; its components and children then change or extend what is there.
class SceneReader {
public:
    explicit SceneReader(ContentReader& reader) : _reader(reader) {}

    // A sleeping tree. References are resolved by the caller.
    SceneObject& ReadObject(const Json& json, Transform* parent = nullptr, const std::string& givenName = {});

private:
    void ReadInto(const Json& json, SceneObject& object, bool isOfTemplate);

    ContentReader& _reader;
};

} // namespace Engine
