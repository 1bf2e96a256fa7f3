/*
 * Finds, reads and keeps the assets of a world, so that asking again for a path gives the same
 * object. Load goes through Read, which looks into the table of known paths and otherwise parses a
 * JSON file into a configuration asset or a template, or hands a picture or sound to its importer.
 * A file that can't be read is logged and remembered as null. Asynchronous loads are only queued,
 * and a call in the input phase completes them; an AssetReference holds on to the operation of its
 * latest load.
 */
#include "engine/assets/Assets.h"

#include "engine/assets/AssetReference.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/assets/ContentReader.h"
#include "engine/audio/AudioClip.h"
#include "engine/base/Log.h"
#include "engine/base/ReadFile.h"
#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneBuilder.h"
#include "engine/scene/SceneReader.h"
#include "engine/world/World.h"

#include <algorithm>
#include <filesystem>
#include <unordered_map>
#include <unordered_set>

namespace Engine {

REFLECT(ConfigAsset, Object)
REFLECT(AssetReference, NoBase, FIELD(guid), FIELD(subObjectName))
REFLECT(AssetReferenceSprite, AssetReference)
REFLECT(AssetReferenceAtlasedSprite, AssetReference)
REFLECT(AssetReferenceTexture2D, AssetReference)

namespace {

// Only objects owns anything; the other tables hold plain pointers into it, so an object must not
// leave it while the store is in use.
struct Store {
    Store() {
        World::Current().AddCall(Phase::Input, [this] { FinishLoads(); });
    }

    // Takes them down from the newest to the oldest, an order that the vector's own destructor
    // doesn't promise.
    ~Store() {
        // Templates and assets may refer to what was made before them.
        while (!objects.empty())
            objects.pop_back();
    }

    void FinishLoads();

    struct Pending {
        std::shared_ptr<LoadOperation> operation;
        std::string path;
        const Type* wanted;
    };

    std::string folder = "content";
    std::vector<std::unique_ptr<Object>> objects;
    std::unordered_map<std::string, Object*> byPath;      // a null for what turned out to be broken
    std::vector<std::string> mistakes;                    // of files, as they were found
    // The number is an index into mistakes.
    std::unordered_map<std::string, std::size_t> mistake; // by file: the first one that broke it, maybe of a part
    std::vector<std::pair<std::string, Object*>> named;
    std::unordered_map<const Object*, std::string> incomplete; // templates that lack references, and which
    std::unordered_set<const Object*> originals;
    std::vector<Pending> pending;
};

const WorldLocal<Store> store;

// Make assets out of files with these endings; they give null when one is broken.
struct Importer {
    const char* ending;
    std::unique_ptr<Object> (*read)(std::string_view path, const std::string& file);
};
// Tried in this order and only after .json, so with several files of one name the first ending
// wins.
constexpr Importer importers[] = {{".png", Texture::FromPngFile}, {".wav", AudioClip::FromWavFile}};

std::string FileOf(std::string_view path, std::string_view ending) {
    return store->folder + "/" + std::string(path) + std::string(ending);
}

// A path from outside must not lead out of the content folder.
bool IsInside(std::string_view path) {
    // Refuses two dots anywhere, even inside a name such as "a..b".
    return !path.empty() && path.front() != '/' && path.find("..") == std::string_view::npos &&
           path.find('\\') == std::string_view::npos;
}

Object* Remember(std::string_view path, Object* object) {
    store->byPath[std::string(path)] = object;
    return object;
}

// A "class" at the top makes the file a configuration asset; without one it is read as a template.
Object* LoadJson(std::string_view path, const std::string& text) {
    std::string error;
    const Json json = Json::Parse(text, &error);
    if (!error.empty())
        throw ContentError(Format("{0}.json, {1}", path, error));
    ContentReader reader{std::string(path)};
    if (json.Find("class")) {
        ConfigAsset& asset = reader.ReadAsset(json, nullptr, path);
        // There are no scene objects to search here, so a reference that begins with "@" fails.
        reader.ResolveReferences({});
        return &asset;
    }
    SceneReader objects(reader);
    SceneObject& object = objects.ReadObject(json);
    // "ui/Door" gives "Door". Without a slash, npos + 1 is 0 and the whole path becomes the name.
    if (!json.Find("name"))
        object.name = path.substr(path.rfind('/') + 1);
    // Must come before the references are resolved: a file that leads back to this one, directly
    // or through others, then finds the object instead of reading the file again without end.
    Assets::Keep(std::unique_ptr<Object>(&object), path);
    reader.ResolveReferences([&object](std::string_view name) -> Object* {
        if (name.empty() || name == object.name)
            return &object;
        Transform* found = object.GetTransform().Find(name);
        return found ? &found->GetSceneObject() : nullptr;
    });
    // The template stays in the store although it lacks something: Load refuses it, while Read and
    // LoadOriginal still give it.
    if (const std::string missing = objects.FindMissing(object); !missing.empty())
        store->incomplete.emplace(&object, missing);
    return &object;
}

Object* LoadFile(std::string_view path) {
    std::string bytes;
    // Files that this one refers to are read meanwhile and add their mistakes first. If A is read
    // with an empty list and refers to a broken B, B's mistake gets index 0 and A's own complaint
    // index 1; A remembers 0, the cause.
    const std::size_t known = store->mistakes.size();
    try {
        if (ReadFile(FileOf(path, ".json"), bytes))
            return LoadJson(path, bytes);
        for (const Importer& importer : importers) {
            const std::string file = FileOf(path, importer.ending);
            if (std::error_code error; !std::filesystem::exists(file, error))
                continue;
            std::unique_ptr<Object> object = importer.read(path, file);
            if (!object)
                throw ContentError(Format("{0}{1} can't be read", path, importer.ending));
            return &Assets::Keep(std::move(object), path);
        }
        Log::Error("There is no asset \"{0}\"", path);
    } catch (const ContentError& error) {
        Log::Error("{0}", error.what());
        store->mistakes.emplace_back(error.what());
        store->mistake.emplace(path, known);
    }
    // After a mistake this also replaces the entry that may have been made before the references
    // were resolved, so the half-read asset can't be found by its path any more. It remains owned
    // by the store, since others may already point to it.
    return Remember(path, nullptr);
}

} // namespace

ConfigAsset* ConfigAsset::Create(const Type& type) {
    if (!type.IsA(ConfigAsset::StaticType) || !type.create)
        return nullptr;
    // The untyped pointer from create stands for the Reflected base, so the cast has to go through
    // that class.
    auto* asset = static_cast<ConfigAsset*>(static_cast<Reflected*>(type.create()));
    Assets::Keep(std::unique_ptr<Object>(asset));
    asset->OnEnable();
    return asset;
}

Object* Assets::Load(std::string_view path) {
    Object* asset = Read(path);
    const auto missing = store->incomplete.find(asset);
    if (missing == store->incomplete.end())
        return asset;
    // Logged at each request, not just at the first.
    Log::Error("{0}", missing->second);
    return nullptr;
}

Object* Assets::Read(std::string_view path) {
    const auto known = store->byPath.find(std::string(path));
    if (known != store->byPath.end())
        return known->second;
    if (!IsInside(path)) {
        Log::Error("\"{0}\" is no path of an asset", path);
        return nullptr;
    }
    const std::size_t hash = path.find('#');
    if (hash == std::string_view::npos)
        return LoadFile(path);
    // Reading the file enters its parts under their full paths. For "a/b#c" this reads "a/b", and
    // the lookup below then finds "a/b#c" if the file has such a part.
    Read(path.substr(0, hash));
    const auto part = store->byPath.find(std::string(path));
    if (part != store->byPath.end())
        return part->second;
    Log::Error("There is no asset \"{0}\"", path);
    return Remember(path, nullptr);
}

SceneObject* Assets::LoadTemplate(std::string_view path) {
    if (auto* object = dynamic_cast<SceneObject*>(Load(path)))
        return object;
    // Finds out why there is no template. Reading again costs no file access for a proper path,
    // because the first attempt left an entry, be it null. Lacking references are named first,
    // then the mistake that broke the file; a path that holds another kind of asset gets the
    // general text.
    const auto missing = store->incomplete.find(Read(path));
    const auto mistake = store->mistake.find(std::string(path));
    throw ContentError(missing != store->incomplete.end() ? missing->second
                       : mistake != store->mistake.end()  ? store->mistakes[mistake->second]
                                                          : Format("There is no template \"{0}\"", path));
}

SceneObject* Assets::LoadOriginal(std::string_view path) {
    Object* asset = Read(path);
    // May also enter a null, which does no harm: IsOriginal takes a reference and never asks for
    // it.
    store->originals.insert(asset);
    return dynamic_cast<SceneObject*>(asset);
}

bool Assets::IsOriginal(const Object& asset) {
    return store->originals.contains(&asset);
}

// Doesn't read the file. One that is known to be broken counts as absent, but before the first
// attempt to read it the answer is true. Likewise a part counts as present while its file is
// unread, since only reading shows which parts there are.
bool Assets::Exists(std::string_view path) {
    if (const auto known = store->byPath.find(std::string(path)); known != store->byPath.end())
        return known->second != nullptr;
    if (!IsInside(path))
        return false;
    const std::string_view file = path.substr(0, path.find('#'));
    if (file != path && store->byPath.contains(std::string(file)))
        return false; // the parts came with their file
    std::error_code error;
    if (std::filesystem::exists(FileOf(file, ".json"), error))
        return true;
    return std::ranges::any_of(importers, [&](const Importer& importer) {
        return std::filesystem::exists(FileOf(file, importer.ending), error);
    });
}

// Gives the asset itself when nothing in it fits, not null, so callers have to check the class of
// the result.
Object* Assets::Part(Object* asset, const Type& wanted) {
    if (!asset || asset->GetType().IsA(wanted))
        return asset;
    if (const auto* object = dynamic_cast<SceneObject*>(asset))
        for (const auto& component : object->Components())
            if (component->GetType().IsA(wanted))
                return component.get();
    return asset;
}

// Nothing is read here, and an empty path is refused at once. The type is kept by address until
// the load is done.
std::shared_ptr<LoadOperation> Assets::LoadAsync(std::string_view path, const Type& wanted) {
    auto operation = std::make_shared<LoadOperation>();
    if (path.empty())
        operation->Refuse();
    else
        store->pending.push_back({operation, std::string(path), &wanted});
    return operation;
}

void Store::FinishLoads() {
    // Completions may start new loads, which wait for the next frame.
    for (const Pending& load : std::exchange(pending, {})) {
        // Asking Exists first lets a missing file end as null without the error that Load would
        // log.
        Object* object = Assets::Part(Assets::Exists(load.path) ? Assets::Load(load.path) : nullptr, *load.wanted);
        // One waiter that throws must not keep the remaining loads from completing.
        try {
            load.operation->Complete(object && object->GetType().IsA(*load.wanted) ? object : nullptr);
        } catch (const std::exception& error) {
            Log::Error("What waited for \"{0}\" failed: {1}", load.path, error.what());
        }
    }
}

// The reference stays good while the store grows, because only the owning pointers move. A path
// that is used twice leads to the later object, while the list of named assets gets both.
Object& Assets::Keep(std::unique_ptr<Object> object, std::string_view path) {
    Object& kept = *store->objects.emplace_back(std::move(object));
    if (!path.empty()) {
        Remember(path, &kept);
        store->named.emplace_back(path, &kept);
    }
    return kept;
}

// This is the live list: loading something while going through it may add to it and invalidate
// iterators.
const std::vector<std::pair<std::string, Object*>>& Assets::Named() {
    return store->named;
}

const std::string& Assets::Folder() {
    return store->folder;
}

// Affects only files read from now on; what is loaded stays under its path.
void Assets::SetFolder(std::string_view folder) {
    store->folder = folder;
}

std::vector<std::string> Resources::Paths(std::string_view folder) {
    std::vector<std::string> paths;
    const std::string root = store->folder + "/";
    std::error_code error;
    // A folder that can't be opened gives an empty range and so no paths.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root + Full(folder), error)) {
        if (!entry.is_regular_file())
            continue;
        // Cuts off the root and then the ending: "content/resources/Configs/UIConfig.json" becomes
        // "resources/Configs/UIConfig", which Load takes.
        std::string path = entry.path().generic_string().substr(root.size());
        paths.push_back(path.substr(0, path.rfind('.')));
    }
    // The order of a folder's files is the file system's affair.
    std::ranges::sort(paths);
    // Files that differ only in their ending share one path. unique drops neighbours only, so it
    // relies on the sorting above.
    paths.erase(std::ranges::unique(paths).begin(), paths.end());
    return paths;
}

bool Resources::LoadBytes(std::string_view path, std::string& bytes) {
    return IsInside(path) && ReadFile(FileOf(Full(path), {}), bytes);
}

// Lets go of the load held so far, even when both references name the same asset.
AssetReference& AssetReference::operator=(const AssetReference& other) {
    guid = other.guid;
    subObjectName = other.subObjectName;
    _operation.reset();
    return *this;
}

std::shared_ptr<LoadOperation> AssetReference::LoadAsync(const Type& wanted) const {
    // A further call replaces the operation held here. The earlier one still completes, since the
    // queue shares it.
    _operation = Assets::LoadAsync(guid, wanted);
    return _operation;
}

void AssetReference::ReleaseAsset() const {
    // Gives up only the hold on the operation; a loaded asset stays in the store.
    _operation.reset();
}

bool AssetReference::ReadText(std::string_view text) {
    // Only the first "#" divides, so a part's name may contain more of them. Without one, the
    // whole text is the key.
    const std::size_t hash = text.find('#');
    guid = text.substr(0, hash);
    subObjectName = hash == std::string_view::npos ? std::string_view() : text.substr(hash + 1);
    return true;
}

std::string AssetReference::ToString() const {
    return "[" + guid + "]" + (subObjectName.empty() ? "" : subObjectName);
}

} // namespace Engine
