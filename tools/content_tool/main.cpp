// Checks the shipped content, tells what its ids may name and makes data patches of it.
//     content_tool CONTENT_FOLDER check         loads every asset and runs the authoring checks
//     content_tool CONTENT_FOLDER values        lists the kinds of ids and authored enumerations
//     content_tool CONTENT_FOLDER values HeroId lists what such an id, or enumeration, may name
//     content_tool CONTENT_FOLDER mocks HeroId  lists the classes that keep such a value of the meta protocol as an
//                                               asset, and for an event the fields that they can change
//     content_tool CONTENT_FOLDER write FILE    writes the configuration as a data patch
//     content_tool CONTENT_FOLDER read FILE     applies a data patch to the content and checks the result
//     content_tool CONTENT_FOLDER list FILE     writes the list by which data patches know the assets
//     content_tool CONTENT_FOLDER break FILE    writes the pieces into which a template's thing breaks
//     content_tool CONTENT_FOLDER changes STORE prints what the newest release brings, for the pages of AppStore or
//                                               GooglePlay
//     content_tool CONTENT_FOLDER export FILE   writes what the meta server needs of the configuration, as JSON

#include "config/ids/IdentifiersScheme.h"
#include "config/model/AbstractDataCollection.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "config/model/WrittenNames.h"
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/DataUpdateManager.h"
#include "config/patch/PatchCompletion.h"
#include "content/PurchaseProductId.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/assets/ContentFolder.h"
#include "engine/audio/AudioClip.h"
#include "engine/base/Digest.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/Storage.h"
#include "engine/graphics/Texture.h"
#include "engine/json/Json.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"
#include "progression/quests/QuestsPoolData.h"
#include "social/InboxConfig.h"
#include "social/clan/ClanMissionData.h"
#include "weapons/objects/BrokenObjectGenerator.h"
#ifndef RELEASE_VERSION
#include "devtools/meta_mock/DataMocksCollection.h"
#include "devtools/meta_mock/Mocks.h"
#endif

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>
#include <sstream>
#include <unistd.h>

namespace {

namespace Files = std::filesystem;

// Reads a scene whole without waking its objects.
void CheckScene(const std::string& name) {
    const auto load = Engine::Scenes::LoadAdditive(name);
    load->allowActivation = false;
    while (!load->IsReady() && !load->HasFailed())
        Engine::World::Current().Step(0);
}

void LoadEverything() {
    const Files::path root = Engine::Assets::Folder();
    std::vector<std::string> paths;
    for (const auto& file : Files::recursive_directory_iterator(root)) {
        const std::string path = Files::relative(file.path(), root).replace_extension().generic_string();
        const auto ending = file.path().extension();
#ifdef RELEASE_VERSION
        if (path.starts_with("devtools/") || path.starts_with("scenes/devtools/"))
            continue;
#endif
        // Fonts have an asset beside them, the texts a tool of their own.
        if (file.is_regular_file() && ending != ".bytes" && ending != ".ttf" &&
            !path.starts_with("resources/Localization/"))
            paths.push_back(path);
    }
    std::ranges::sort(paths);
    for (const std::string& path : paths) {
        if (path.starts_with("scenes/")) {
            CheckScene(path.substr(std::strlen("scenes/")));
            continue;
        }
        const Engine::Object* asset = Engine::Assets::Read(path);
        // Only their use reads what lies in the files.
        if (const auto* texture = dynamic_cast<const Engine::Texture*>(asset))
            texture->Pixels();
        if (const auto* clip = dynamic_cast<const Engine::AudioClip*>(asset))
            clip->Samples();
    }
    // What others build upon may lack what they set.
    for (const std::string& path : paths)
        if (const Engine::Object* asset = path.starts_with("scenes/") ? nullptr : Engine::Assets::Read(path);
            asset && !Engine::Assets::IsOriginal(*asset))
            Engine::Assets::Load(path);
}

std::string BytesOf(const Files::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// With the line, for a record of a collection's file.
std::string PlaceOf(const std::string& path, const Data::AbstractData* record) {
    const std::string file = path.substr(0, path.find('#')) + ".json";
    const Engine::Json collection = Engine::Json::Parse(BytesOf(Engine::Assets::Folder() + "/" + file));
    for (const Engine::Json& element : collection["elements"].Items())
        if (record && element["id"].AsInt() == record->id)
            return Engine::Format("{0}, line {1}", file, element.Line());
    return path;
}

void CheckAsset(const std::string& path, const Engine::ConfigAsset& asset) {
    const auto* record = dynamic_cast<const Data::AbstractData*>(&asset);
    for (const std::string& problem : Data::ContentCheck::Run(asset))
        Engine::Log::Error("{0} ({1}{2}): {3}", path.empty() ? asset.name : PlaceOf(path, record), asset.GetType().name,
                           record ? Engine::Format(" {0}", record->id) : "", problem);
}

// The records that only a patch has brought, which stand in no file.
void CheckNewRecords() {
    std::set<const Engine::Object*> known;
    for (const auto& [path, object] : Engine::Assets::Named())
        known.insert(object);
    for (const auto& [type, collection] : Data::DataCollectionsStorage::GetCollections())
        for (const Data::AbstractData* record : std::vector(collection->elements))
            if (record && !known.contains(record))
                CheckAsset({}, *record);
}

// Either the collections or everything else. Checks may load more.
void CheckAssets(bool areCollections) {
    for (std::size_t i = 0; i < Engine::Assets::Named().size(); ++i) {
        const auto [path, object] = Engine::Assets::Named()[i];
        const auto* asset = dynamic_cast<const Engine::ConfigAsset*>(object);
        if (!asset || asset->GetType().IsA(Data::AbstractDataCollection::StaticType) != areCollections)
            continue;
        CheckAsset(path, *asset);
    }
}

// What follows from a broken file is no mistake of its own.
void CheckContent(const Data::WrittenNames& names, const int& errors) {
    Game::TextsManager::SetLanguage(Meta::Language::English);
    // A record that has another's id is missing under its own.
    if (errors == 0)
        CheckAssets(true);
    for (const std::string& complaint : names.Unknown())
        Engine::Log::Error("{0}", complaint);
    if (errors == 0)
        CheckAssets(false);
    if (errors == 0)
        CheckNewRecords();
}

bool Write(const std::string& file, const auto& bytes) {
    std::ofstream stream(file, std::ios::binary);
    stream.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    stream.close();
    if (bytes.empty() || !stream) {
        std::fprintf(stderr, "%s can't be written\n", file.c_str());
        return false;
    }
    std::printf("%s: %zu bytes\n", file.c_str(), bytes.size());
    return true;
}

// Another one for each content, but for the texts.
std::string DigestOfContent() {
    std::vector<Files::path> files;
    for (const auto& entry : Files::recursive_directory_iterator(Engine::Assets::Folder()))
        if (entry.path().extension() == ".json" && entry.path().string().find("/Localization/") == std::string::npos)
            files.push_back(entry.path());
    std::ranges::sort(files);
    std::string all;
    for (const Files::path& file : files)
        all += BytesOf(file);
    return Engine::ToHex(Engine::Sha256(all));
}

// In the order of the paths, whichever asset was loaded first. What the device keeps of a server's configuration goes
// by this file, so it also changes with what is written in the assets.
std::string ListAssets() {
    std::vector<std::string> lines;
    for (const auto& [path, object] : Engine::Assets::Named())
        if (!path.starts_with("scenes/"))
            lines.push_back(Engine::Format("{0}\t{1}\n", path, object->GetType().name));
    std::ranges::sort(lines);
    std::string list;
    for (const std::string& line : lines)
        list += line;
    return list + DigestOfContent() + "\t\n";
}

// The project's own content becomes the next build. A copy goes to games that run already, as a patch.
bool IsCopy(const std::string& folder) {
    std::error_code error;
    return !Files::equivalent(folder, "content", error);
}

bool ReadPatch(const std::string& file) {
    std::ostringstream read;
    if (!(read << std::ifstream(file, std::ios::binary).rdbuf())) { // a folder, too
        std::fprintf(stderr, "%s can't be read\n", file.c_str());
        return false;
    }
    const std::string patch = read.str();
    return Game::DataUpdateManager::dataPatch().ApplyPatch({patch.begin(), patch.end()});
}

// What stands in pools is no record of its own.
Data::DropdownValues PooledValues(std::string_view name) {
    Data::DropdownValues values;
    if (name == "QuestId")
        for (const Game::QuestsPoolData* pool : Game::QuestsPoolsDataCollection::Instance().GetItems())
            for (const Game::QuestData& quest : pool->Quests())
                values.emplace_back(quest.EditorName(), quest.id);
    if (name == "ClanMissionId")
        for (const Game::ClanMissionsPoolData* pool : Game::ClanMissionsPoolsDataCollection::Instance().GetItems())
            for (const Game::ClanMissionData& mission : pool->ClanMissions())
                values.emplace_back(mission.EditorName(), mission.Id());
    return values;
}

void ListKinds() {
    const auto print = [](std::string_view name, std::string_view source) {
        std::printf("%-28.*s %.*s\n", static_cast<int>(name.size()), name.data(), static_cast<int>(source.size()),
                    source.data());
    };
    for (const auto& row : Data::IdentifiersScheme::DataIdentifiers())
        print(row.IdentifierName(), row.DataCollectionName());
    print("QuestId", "QuestsPoolsDataCollection");
    print("ClanMissionId", "ClanMissionsPoolsDataCollection");
    for (const auto& row : Data::IdentifiersScheme::Enumerators())
        print(row.EnumeratorName(), row.EnumeratorSourceName());
}

// By the id's name, or that of its records: PPID or ProductPlacementId.
bool ListValues(std::string_view name) {
    const Engine::Type* type = nullptr;
    for (const auto& row : Data::IdentifiersScheme::DataIdentifiers())
        if (row.IdentifierName() == name || std::string(row.DataTypeName()) + "Id" == name)
            type = &row.Id();
    for (const auto& row : Data::IdentifiersScheme::Enumerators())
        if (row.EnumeratorName() == name)
            type = &row.Value();
    const Data::DropdownValues values = !type ? PooledValues(name)
                                        : type == &Data::ProductId::StaticType
                                            ? Game::PurchaseProductIdCollection::Instance().GetDropdownValues()
                                            : Data::IdentifiersScheme::GetValues(*type);
    for (const auto& [label, value] : values)
        std::printf("%6d  %s\n", value, label.c_str());
    if (values.empty())
        std::fprintf(stderr,
                     type ? "no record for a %.*s could be loaded: see the mistake above\n"
                          : "%.*s is neither an id nor an enumeration of the content: \"values\" alone lists them\n",
                     static_cast<int>(name.size()), name.data());
    return !values.empty();
}

#ifndef RELEASE_VERSION
void PrintMocks(const std::string& place, const Engine::Type& type) {
    using namespace Meta::Mock;
    for (const Engine::Type* mock : DataMocksCollection::GetAvailableMockTypes<AbstractDataModifier>(type))
        std::printf("%-50s %.*s\n", place.c_str(), static_cast<int>(mock->name.size()), mock->name.data());
}
#endif

bool ListMocks(std::string_view name) {
#ifndef RELEASE_VERSION
    using namespace Meta::Mock;
    for (const Engine::Type* type : DataMocksCollection::DataTypes()) {
        if (type->name != name && type->SimpleName() != name)
            continue;
        PrintMocks(std::string(type->name), *type);
        if (type->IsA(Meta::AbstractEvent::StaticType))
            for (const auto& path : AbstractModifiableContainer::Entry::CollectFieldsPaths(*type))
                PrintMocks(path.ToString(), *Utils::Reflection::ReflectionUtils::GetField(*type, path)->type);
        return true;
    }
#endif
    std::fprintf(stderr, "the meta protocol has no %.*s\n", static_cast<int>(name.size()), name.data());
    return false;
}

bool WritePieces(const std::string& path) {
    const Engine::SceneObject* thing = Engine::Assets::Load<Engine::SceneObject>(path);
    const auto* generator = thing ? thing->GetComponent<Game::BrokenObjectGenerator>() : nullptr;
    if (!generator) {
        std::fprintf(stderr, "%s has no BrokenObjectGenerator\n", path.c_str());
        return false;
    }
    const Files::path folder = Files::path(Engine::Assets::Folder()) / generator->PathToGeneratedMeshes();
    Files::create_directories(folder);
    const Files::path file = folder / (thing->name + ".json");
    std::ofstream stream(file);
    stream << "{\n    \"name\": \"" << thing->name
           << "\",\n    \"components\": [\n        {\n            \"class\": \"Engine::SkinnedRenderer\",\n"
              "            \"parts\": [";
    const char* separator = "\n";
    for (const auto& part : generator->Generate()) {
        const auto list = [](float x, float y, float z) {
            return Engine::Format("[{0:0.###}, {1:0.###}, {2:0.###}", x, y, z);
        };
        const Engine::Vector3 angles = part.rotation.EulerAngles();
        stream << std::exchange(separator, ",\n")
               << "                { \"bone\": \"@\", \"center\": " << list(part.center.x, part.center.y, part.center.z)
               << "], \"size\": " << list(part.size.x, part.size.y, part.size.z)
               << "], \"rotation\": " << list(angles.x, angles.y, angles.z)
               << "], \"color\": " << list(part.color.r, part.color.g, part.color.b)
               << Engine::Format(", {0:0.##}] }", part.color.a);
    }
    stream << "\n            ]\n        }\n    ]\n}\n";
    stream.close();
    std::printf("%s\n", file.c_str());
    return !stream.fail();
}

bool PrintChangelog(std::string_view store) {
    const auto& inbox = Game::InboxConfig::Instance();
    Engine::Log::SetMinimumLevel(Engine::LogLevel::Info);
    if (store == "AppStore")
        inbox.PrintChangelogForAppStore();
    else if (store == "GooglePlay")
        inbox.PrintChangelogForGooglePlay();
    else
        std::fprintf(stderr, "the stores are AppStore and GooglePlay\n");
    Engine::Log::SetMinimumLevel(Engine::LogLevel::Warning);
    return store == "AppStore" || store == "GooglePlay";
}

int Usage() {
    std::fprintf(stderr,
                 "usage: content_tool CONTENT_FOLDER check | values [ID_TYPE] | mocks TYPE | write FILE | read FILE | "
                 "export FILE | list FILE | break TEMPLATE | changes STORE\n");
    return 2;
}

} // namespace

int main(int argc, char** argv) {
    const std::string command = argc > 2 ? argv[2] : "";
    const std::string_view commands[] = {"check",  "values", "mocks", "write",  "read",
                                         "export", "list",   "break", "changes"};
    const bool isKnown = std::ranges::find(commands, command) != std::end(commands);
    const bool listsKinds = command == "values" && argc == 3;
    if (!isKnown || argc != (command == "check" || listsKinds ? 3 : 4))
        return Usage();
    if (const std::string problem = Engine::ContentFolderProblem(argv[1]); !problem.empty()) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        return 2;
    }
    if (listsKinds) {
        ListKinds();
        return 0;
    }

    Engine::Log::SetMinimumLevel(Engine::LogLevel::Warning);
    int errors = 0;
    const int listener = Engine::Log::AddListener([&errors](Engine::LogLevel level, std::string_view text) {
        std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
        errors += level == Engine::LogLevel::Error;
    });
    bool isDone = true;
    std::size_t assets = 0;
    // In that of the game, newer texts may lie that a server has sent.
    const auto ownFolder = Files::temp_directory_path() / Engine::Format("content_tool.{0}", ::getpid());
    {
        Engine::World world;
        Engine::World::Scope scope(world);
        Engine::Storage::SetFolder(ownFolder.string());
        Engine::Assets::SetFolder(argv[1]);
        const bool isList = command == "list"; // a part of the build, which makes the texts later
        const Data::WrittenNames names;
        LoadEverything();
        if (!isList && IsCopy(argv[1])) {
            Utils::DataPatchObjectDatabase::Instance().RefreshData();
            Utils::PatchCompletion::Run();
        }
        if (command == "read")
            isDone = ReadPatch(argv[3]);
        if (isList)
            isDone = Write(argv[3], ListAssets());
        else
            CheckContent(names, errors);
        if (command == "write" && errors == 0)
            isDone = Write(argv[3], Game::DataUpdateManager::dataPatch().Create());
        if (command == "export" && errors == 0)
            isDone = Write(argv[3], Data::ServerCopy::Make().ToText(true));
        if (command == "values")
            isDone = ListValues(argv[3]);
        if (command == "mocks")
            isDone = ListMocks(argv[3]);
        if (command == "changes")
            isDone = PrintChangelog(argv[3]);
        if (command == "break")
            isDone = WritePieces(argv[3]);
        assets = Engine::Assets::Named().size();
    }
    std::error_code error;
    Files::remove_all(ownFolder, error);
    Engine::Log::RemoveListener(listener);
    if (errors > 0)
        std::fprintf(stderr, "%d mistakes\n", errors);
    else if (isDone && (command == "check" || command == "read"))
        std::printf("%zu assets are sound\n", assets);
    // The build makes the list: a mistake in one file is no reason to have none.
    return (errors == 0 || command == "list") && isDone ? 0 : 1;
}
