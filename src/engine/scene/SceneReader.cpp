#include "engine/scene/SceneReader.h"

#include "engine/assets/Assets.h"
#include "engine/assets/ContentReader.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneBuilder.h"

#include <algorithm>

namespace Engine {

namespace {

constexpr std::string_view objectKeys[] = {"name",  "layer",    "active",     "position", "rotation",
                                           "scale", "template", "components", "children"};

} // namespace

SceneObject& SceneReader::ReadObject(const Json& json, Transform* parent) {
    if (!json.IsObject())
        _reader.Fail(json, "a scene object is expected");
    const std::string& name = json["name"].AsString();
    SceneObject* object = nullptr;
    if (const Json* original = json.Find("template")) {
        const SceneObject* found = Assets::LoadTemplate(original->AsString());
        if (!found)
            _reader.Fail(*original, Format("there is no template \"{0}\"", original->AsString()));
        object = &SceneBuilder::Copy(*found, parent);
        if (!name.empty())
            object->name = name;
    } else {
        object = &SceneBuilder::New(name.empty() ? "Object" : name, parent);
    }
    try {
        ReadInto(json, *object, json.Find("template"));
    } catch (...) {
        if (!parent)
            SceneBuilder::Discard(*object);
        throw;
    }
    return *object;
}

void SceneReader::ReadInto(const Json& json, SceneObject& object, bool isOfTemplate) {
    for (const auto& [key, value] : json.Members())
        if (std::ranges::find(objectKeys, key) == std::end(objectKeys))
            _reader.Fail(value, Format("a scene object has no \"{0}\"", key));

    SceneBuilder::SetSwitches(object, static_cast<int>(json["layer"].AsInt(object.GetLayer())),
                              json["active"].AsBool(object.IsActiveSelf()));
    Transform& transform = object.GetTransform();
    Vector3 position = transform.LocalPosition(), scale = transform.LocalScale();
    Quaternion rotation = transform.LocalRotation();
    if (const Json* value = json.Find("position"))
        _reader.ReadValue(*value, Vector3::StaticType, &position);
    if (const Json* value = json.Find("rotation"))
        _reader.ReadValue(*value, Quaternion::StaticType, &rotation);
    if (const Json* value = json.Find("scale"))
        _reader.ReadValue(*value, Vector3::StaticType, &scale);
    transform.SetLocalPosition(position);
    transform.SetLocalRotation(rotation);
    transform.SetLocalScale(scale);

    for (const Json& entry : json["components"].Items()) {
        const Type* type = Type::Find(entry["class"].AsString());
        if (!type || !type->IsA(Component::StaticType) || !type->create)
            _reader.Fail(entry, Format("there is no component class \"{0}\"", entry["class"].AsString()));
        // What the template already has is changed, what it lacks is added.
        Component* component = nullptr;
        if (isOfTemplate)
            for (const auto& existing : object.Components())
                if (&existing->GetType() == type)
                    component = existing.get();
        if (!component)
            component = object.AddComponent(*type);
        _reader.ReadFields(entry, *type, component, {"class"});
    }
    for (const Json& child : json["children"].Items()) {
        Transform* existing = isOfTemplate ? transform.Find(child["name"].AsString()) : nullptr;
        if (existing && !child.Find("template"))
            ReadInto(child, existing->GetSceneObject(), true);
        else
            ReadObject(child, &transform);
    }
}

} // namespace Engine
