/*
 * Turns the JSON of a scene or template into a sleeping tree of scene objects. ReadObject makes an
 * object, from a template or from nothing, and ReadInto fills it: switches, place, components,
 * then children, which lead back to one of the two. Mistakes in the text go to the reader's Fail,
 * which breaks off the reading. FindMissing is meant for the finished tree and gathers the
 * required fields that are still unfilled, using the lines that ReadInto noted for each object and
 * component.
 */
#include "engine/scene/SceneReader.h"

#include "engine/assets/Assets.h"
#include "engine/assets/ContentReader.h"
#include "engine/base/Format.h"
#include "engine/graphics/Display.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneBuilder.h"
#include "engine/world/World.h"

#include <algorithm>
#include <cstddef>
#include <unordered_map>
#include <vector>

namespace Engine {

namespace {

constexpr std::string_view objectKeys[] = {"name",     "layer",      "active",   "position", "rotation",  "scale",
                                           "template", "components", "children", "rect",     "isOnlySeen"};

// Null when there is none. The namespaces in which most stand may be left out.
const Type* ComponentClass(std::string_view name) {
    // The first usable class wins: "Door" is tried as Door, Engine::Door, Game::UI::Door and so
    // on. A type that is no component, or can't be created, is passed over and the search
    // continues.
    for (const char* space : {"", "Engine::", "Game::UI::", "Game::", "Utils::"})
        if (const Type* type = Type::Find(space + std::string(name));
            type && type->IsA(Component::StaticType) && type->create)
            return type;
    return nullptr;
}

constexpr std::string_view anchors[] = {"UpperLeft",   "UpperCenter", "UpperRight",  "MiddleLeft", "MiddleCenter",
                                        "MiddleRight", "LowerLeft",   "LowerCenter", "LowerRight"};

// A field that a component has to fill, in itself or in a record within it.
struct Demand {
    const Field* field;
    std::uint32_t record; // where that lies in the component
    bool isReference;
};

// Goes down into records held by value and adds up their offsets, so that a demand can be checked
// from the component's start: a record at 16 within one at 8 gives 24. The field's own offset is
// not included.
void AddDemands(const Type& type, std::uint32_t record, std::vector<Demand>& demands) {
    type.ForEachField([&](const Field& field) {
        if (field.marks.Has(Needed))
            demands.push_back({&field, record, false});
        if (field.type->kind == Kind::Class && field.type->wireSize == 0)
            AddDemands(*field.type, record + field.offset, demands);
    });
}

// Found once for each class, as each template is looked through with all that it took from others.
const std::vector<Demand>& DemandsOf(const Type& type) {
    // References to the mapped vectors stay valid when the map grows, so the result may be kept
    // while other classes are added.
    static constinit const WorldLocal<std::unordered_map<const Type*, std::vector<Demand>>> known;
    const auto [found, isNew] = known->try_emplace(&type);
    std::vector<Demand>& demands = found->second;
    if (isNew) {
        // A reference must be filled unless a mark excuses it. This covers the component's direct
        // fields; within records just those marked as Needed are demanded.
        type.ForEachField([&](const Field& field) {
            if (field.type->kind == Kind::Reference && !field.marks.Has(NoContent) && !field.marks.Has(MayBeMissing))
                demands.push_back({&field, 0, true});
        });
        AddDemands(type, 0, demands);
    }
    return demands;
}

bool IsRect(const Json& rect) {
    if (!rect.IsArray())
        return rect.AsString() == "fill";
    // An anchor's name shifts the numbers by one: ["UpperLeft", 10, 20, 100, 50] has 1 + 4
    // entries, [10, 20, 100, 50] has 0 + 4.
    const std::size_t numbers = rect[0].IsString() ? 1 : 0;
    if (rect.Size() != numbers + 4 ||
        (numbers == 1 && std::ranges::find(anchors, rect[0].AsString()) == std::end(anchors)))
        return false;
    return std::ranges::all_of(rect.Items().begin() + static_cast<std::ptrdiff_t>(numbers), rect.Items().end(),
                               &Json::IsNumber);
}

// "fill", or [x, y, width, height] behind the name of an anchor, which is the middle when it is left out.
Json RectFields(const Json& rect) {
    const auto point = [](double x, double y) {
        Json list = Json::Array();
        list.Add(x);
        list.Add(y);
        return list;
    };
    Json fields = Json::Object();
    if (rect.AsString() == "fill") {
        fields.Set("anchorMin", point(0, 0));
        fields.Set("anchorMax", point(1, 1));
        fields.Set("anchoredPosition", point(0, 0));
        fields.Set("sizeDelta", point(0, 0));
        return fields;
    }
    // Relies on IsRect having accepted the value, as the entries are taken without a check. With a
    // name the numbers start at index 1, otherwise at 0, and then no anchor fields are written.
    std::size_t at = 0;
    if (rect[0].IsString()) {
        // The name is read by its two ends: "LowerRight" gives x = 1 and y = 0, "UpperCenter"
        // gives 0.5 and 1. Both anchors get the same point, so the rect has a fixed size instead
        // of stretching.
        const std::string& anchor = rect[at++].AsString();
        const double x = anchor.ends_with("Left") ? 0 : anchor.ends_with("Right") ? 1 : 0.5;
        const double y = anchor.starts_with("Lower") ? 0 : anchor.starts_with("Upper") ? 1 : 0.5;
        fields.Set("anchorMin", point(x, y));
        fields.Set("anchorMax", point(x, y));
    }
    fields.Set("anchoredPosition", point(rect[at].AsDouble(), rect[at + 1].AsDouble()));
    fields.Set("sizeDelta", point(rect[at + 2].AsDouble(), rect[at + 3].AsDouble()));
    return fields;
}

} // namespace

bool SceneReader::IsLeftOut(const Json& json) {
    // A child for which this holds is skipped before anything in it is read, so mistakes inside it
    // aren't reported then.
    return json["isOnlySeen"].AsBool() && !Display::Current().isWatched;
}

SceneObject& SceneReader::ReadObject(const Json& json, Transform* parent, const std::string& givenName) {
    if (!json.IsObject())
        _reader.Fail(json, "a scene object is expected");
    // The name given by the caller, which is the child's key or path, goes before the one in the
    // object. If both are empty, a copy keeps its template's name and a new object is called
    // "Object".
    const std::string& name = givenName.empty() ? json["name"].AsString() : givenName;
    SceneObject* object = nullptr;
    if (const Json* original = json.Find("template")) {
        const std::string& path = original->AsString();
        const SceneObject* found = Assets::LoadOriginal(path);
        if (!found)
            _reader.Fail(*original, ContentReader::Complaint(Assets::Read(path), path, "template"));
        object = &SceneBuilder::Copy(*found, parent);
        if (!name.empty())
            object->name = name;
    } else {
        object = &SceneBuilder::New(name.empty() ? "Object" : name, parent);
    }
    try {
        ReadInto(json, *object, json.Find("template"));
    } catch (...) {
        // Below a parent the half-read object already hangs in a larger tree and goes with it; the
        // call that has no parent deletes that tree as a whole.
        if (!parent)
            SceneBuilder::Discard(*object);
        throw;
    }
    return *object;
}

void SceneReader::ReadInto(const Json& json, SceneObject& object, bool isOfTemplate) {
    _lines[&object] = json.Line();
    // The present values serve as defaults, so a copy keeps its template's layer and switch where
    // the JSON is silent. Position, rotation and scale below work alike.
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

    // What the template already has is changed, what it lacks is added.
    const auto readComponent = [&](std::string_view name, const Json& fields, const Json& where) {
        const Type* type = ComponentClass(name);
        if (!type)
            _reader.Fail(where, Format("a scene object has no \"{0}\", nor is there a component of this class", name));
        Component* component = nullptr;
        // The class must match exactly; a derived one doesn't count. An object without a template
        // skips this search, so its list may name the same class twice and gets two components.
        if (isOfTemplate)
            for (const auto& existing : object.Components())
                if (&existing->GetType() == type)
                    component = existing.get();
        if (!component)
            component = object.AddComponent(*type);
        _lines[component] = where.Line();
        // Entries of the "components" list carry their class beside the fields, so this key is
        // named as one that is no field.
        _reader.ReadFields(fields, *type, component, {"class"});
    };
    if (const Json* rect = json.Find("rect")) {
        if (!IsRect(*rect))
            _reader.Fail(*rect, R"(a rect is "fill" or ["UpperLeft", x, y, width, height])");
        readComponent("RectTransform", RectFields(*rect), *rect);
    }
    _reader.RefuseRepeated(json);
    // Any key that isn't one of the object's own is taken as the name of a component class, so a
    // misspelt key ends in the complaint of readComponent. A new key of the object must therefore
    // be added to objectKeys.
    for (const auto& [key, value] : json.Members())
        if (std::ranges::find(objectKeys, key) == std::end(objectKeys))
            readComponent(key, value, value);
    for (const Json& entry : json["components"].Items())
        readComponent(entry["class"].AsString(), entry, entry);

    const auto readChild = [&](const std::string& name, const Json& child) {
        if (IsLeftOut(child))
            return;
        const bool isPath = name.find('/') != std::string::npos;
        // A path such as "Body/Arm" has to lead to a part that exists. A plain name is looked up
        // just in what came from a template; elsewhere it makes a new child.
        Transform* existing = isOfTemplate || isPath ? transform.Find(name) : nullptr;
        if (isPath && !existing)
            _reader.Fail(child, Format("there is no part \"{0}\"", name));
        // An existing part is changed in place, and passing true lets its own components and
        // children be matched in the same way. A child that names a template is made anew even if
        // there is one of its name.
        if (existing && !child.Find("template"))
            ReadInto(child, existing->GetSceneObject(), true);
        else
            ReadObject(child, &transform, name);
    };
    _reader.RefuseRepeated(json["children"]);
    // Children may be written as an object, with their names as keys, or as a list in which each
    // has a "name".
    for (const auto& [name, child] : json["children"].Members())
        readChild(name, child);
    for (const Json& child : json["children"].Items())
        readChild(child["name"].AsString(), child);
}

std::string SceneReader::FindMissing(SceneObject& root) const {
    std::string found;
    FindMissing(root, 1, found);
    return found;
}

void SceneReader::FindMissing(SceneObject& object, int line, std::string& found) const {
    // What came with a template is missed where that was taken.
    const auto lineOf = [&](const Object& part) {
        const auto named = _lines.find(&part);
        return named == _lines.end() ? line : named->second;
    };
    line = lineOf(object);
    for (const auto& component : object.Components()) {
        const Type& type = component->GetType();
        // Field offsets count from the Reflected base, so the pointer is cast to that before it is
        // taken as bytes.
        const auto* start = reinterpret_cast<const std::byte*>(static_cast<const Reflected*>(component.get()));
        for (const auto& [field, record, isReference] : DemandsOf(type)) {
            std::string mistake;
            // A marked field is judged by FindLack, whose empty answer means that nothing is
            // lacking; a reference is simply tested for null.
            if (!isReference) {
                if (const std::string_view lack = FindLack(*field, start + record); !lack.empty())
                    mistake = Format(": \"{0}\" {1}", field->name, lack);
            } else if (!field->type->holder->get(field->In(start))) {
                mistake = Format(" needs \"{0}\"", field->name);
            }
            if (!mistake.empty())
                found += Format("{0}{1}.json, line {2}: {3} of \"{4}\"{5}", found.empty() ? "" : "\n", _reader.Path(),
                                lineOf(*component), type.SimpleName(), object.name, mistake);
        }
    }
    const Transform& place = object.GetTransform();
    for (int i = 0; i < place.ChildCount(); ++i)
        FindMissing(place.GetChild(i).GetSceneObject(), line, found);
}

} // namespace Engine
