/*
 * Turns the live configuration into the body of a data patch and back. Both directions share one
 * layout: format version, master digest, a presence byte and contents for the section classes,
 * then a count and the objects, so Write and ReadAll have to change together. Read goes over the
 * body twice with the same code, first with apply off to find a reason to refuse, then with apply
 * on. Classes are told by their position in PatchTables and objects by their number in
 * DataPatchObjectDatabase, which is refreshed before either direction starts.
 */
#include "config/patch/DataPatchImpl.h"

#include "config/model/AbstractDataCollection.h"
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/PatchCodec.h"
#include "config/patch/PatchCompletion.h"
#include "config/patch/PatchTables.h"

#include <algorithm>
#include <set>

namespace Game {

namespace {

constexpr std::uint8_t noTypeId = 255;

// Bodies hold the sections in this order and without names, so reordering the table changes the
// format.
const std::vector<const Engine::Type*>& SectionClasses() {
    static const auto classes = PatchTables::ClassesOf(PatchTables::Sections());
    return classes;
}

const std::vector<const Engine::Type*>& ObjectClasses() {
    static const auto classes = PatchTables::ClassesOf(PatchTables::Types());
    return classes;
}

// For a class whose objects patches don't carry: noTypeId.
std::uint8_t GetTypeId(const Engine::Type& type) {
    // The position in the table is the id that PatchReadObject later uses as an index. Only the
    // exact class matches: a subclass of a listed class gets noTypeId unless it is listed, too.
    const auto found = std::ranges::find(ObjectClasses(), &type);
    return found == ObjectClasses().end() ? noTypeId : static_cast<std::uint8_t>(found - ObjectClasses().begin());
}

bool IsCollection(const Engine::Type& type) {
    return type.IsA(Data::AbstractDataCollection::StaticType);
}

// What a section overwrites: a configuration singleton or a collection.
Engine::ConfigAsset* TargetOf(const Engine::Type* type) {
    if (!type)
        return nullptr;
    // Either lookup may come back empty. Write then marks the section absent, while ReadSections
    // refuses a body that has contents for it.
    return IsCollection(*type) ? Data::AbstractDataCollection::GetInstanceByStorageType(*type)
                               : Utils::ScriptableSingletonsStorage::Instance().Find(*type);
}

bool ReadSections(Utils::PatchReader& reader, bool apply) {
    for (std::size_t i = 0; i < SectionClasses().size(); ++i) {
        // A zero byte means that nothing of this section follows, so the next byte already belongs
        // to the next section.
        if (!reader.in.Read<std::uint8_t>())
            continue;
        const Engine::Type* type = SectionClasses()[i];
        Engine::ConfigAsset* target = reader.IsGood() ? TargetOf(type) : nullptr;
        if (!target)
            return reader.Refuse(Engine::Format("there is nothing to overwrite for {0}", PatchTables::Sections()[i]));
        // Without apply the target is passed as null, yet the same bytes have to be consumed, or
        // the following sections would be read from the wrong position.
        const bool isGood =
            IsCollection(*type)
                ? reader.ReadCollection(*type, apply ? static_cast<Data::AbstractDataCollection*>(target) : nullptr)
                : reader.ReadFields(target->GetType(), apply ? target : nullptr);
        if (!isGood)
            return reader.Refuse(Engine::Format("{0} can't be read", PatchTables::Sections()[i]));
    }
    return reader.IsGood();
}

bool PatchReadObject(Utils::PatchReader& reader, bool apply) {
    const auto id = reader.in.Read<std::int32_t>();
    const auto typeId = reader.in.Read<std::uint8_t>();
    const std::string_view name = reader.ReadString();
    // An object with noTypeId consists of number, class id and name only. It is passed over as a
    // success, and the next object starts right behind the name.
    if (!reader.IsGood() || typeId == noTypeId)
        return reader.IsGood();
    // Null for an id beyond the table and for a listed class that wasn't found. With 3 classes,
    // ids 0 to 2 are looked up and 3 is refused, since the length of its fields can't be known.
    const Engine::Type* type = typeId < ObjectClasses().size() ? ObjectClasses()[typeId] : nullptr;
    if (!type) {
        const std::string_view missing = typeId < ObjectClasses().size() ? PatchTables::Types()[typeId] : "";
        return reader.Refuse(Engine::Format("object {0} is of unknown class {1} {2}", id, typeId, missing));
    }
    return reader.ReadObject(id, *type, name, apply);
}

// The order of number, class id, name and fields is the one in which PatchReadObject takes them.
void PatchWriteObject(Utils::PatchWriter& writer, const Utils::DataPatchObjectDatabase& objects,
                      const Engine::ConfigAsset& asset) {
    writer.out.Write(objects.GetObjectId(&asset));
    writer.out.Write(GetTypeId(asset.GetType()));
    writer.WriteString(asset.name);
    writer.WriteFields(asset.GetType(), &asset);
}

bool ReadAll(Utils::PatchReader& reader, bool apply) {
    const auto version = reader.in.Read<std::int32_t>();
    // Only the very same number passes: 502 is refused as well as 504, as nothing here converts
    // between formats.
    if (version != DataPatchImpl::FORMAT_VERSION)
        return reader.Refuse(Engine::Format("its format is {0}, not {1}", version, DataPatchImpl::FORMAT_VERSION));
    const std::string_view master = reader.ReadString();
    // An empty digest binds the patch to no master configuration and skips the comparison.
    if (!master.empty() && master != DataPatchImpl::MASTER_PATCH_SHA1)
        return reader.Refuse("it was made for another master configuration");
    if (!ReadSections(reader, apply))
        return false;
    // A count of zero or less reads no objects; the result then depends only on whether the reader
    // is still good.
    const auto count = reader.in.Read<std::int32_t>();
    for (std::int32_t i = 0; i < count; ++i)
        if (!PatchReadObject(reader, apply))
            return false;
    return reader.IsGood();
}

} // namespace

// It is also part of the preference keys in DataUpdateManager, so after a change the entries of
// patches saved under the old number are no longer found.
const std::int32_t DataPatchImpl::FORMAT_VERSION = 503;

bool DataPatchImpl::Read(const std::vector<std::uint8_t>& body, std::string& reason) {
    auto& objects = Utils::DataPatchObjectDatabase::Instance();
    // Loads whatever the sections name, so that the database knows their objects.
    for (const Engine::Type* type : SectionClasses())
        TargetOf(type);
    objects.RefreshData();

    Utils::PatchReader reader(body.data(), body.size(), objects);
    // The trial pass. Everything that can be refused should be refused here, because the pass with
    // apply on writes straight into live objects.
    if (!ReadAll(reader, false) || !reader.KnowsWhatIsNew()) {
        reason = reader.Reason().empty() ? "it ends too early" : reader.Reason();
        return false;
    }
    // The second pass has to start from the first byte again, with the same reader.
    reader.BeginAnew();
    const bool isGood = ReadAll(reader, true);
    reason = reader.Reason();
    // Records got their fields after the collections were read.
    for (const auto& [type, collection] : Data::DataCollectionsStorage::GetCollections())
        collection->ResetCache();
    Utils::PatchCompletion::Run();
    return isGood;
}

std::vector<std::uint8_t> DataPatchImpl::Write(std::string_view masterDigest) {
    auto& objects = Utils::DataPatchObjectDatabase::Instance();
    for (const Engine::Type* type : SectionClasses())
        TargetOf(type);
    objects.RefreshData();

    // Collected before the first byte is written: this may load assets and register what came with
    // them, and GetObjectId gives 0 for whatever isn't registered yet.
    const std::vector<Engine::ConfigAsset*> assets =
        objects.GetConfigAssets([](const Engine::Type& type) { return GetTypeId(type) != noTypeId; });

    Utils::PatchWriter writer(objects);
    writer.out.Write(FORMAT_VERSION);
    writer.WriteString(masterDigest);
    for (const Engine::Type* type : SectionClasses()) {
        const Engine::ConfigAsset* target = TargetOf(type);
        // ReadSections takes this flag as one byte. An absent section must write nothing after it.
        writer.out.Write(target != nullptr);
        if (!target)
            continue;
        if (IsCollection(*type))
            writer.WriteCollection(static_cast<const Data::AbstractDataCollection&>(*target));
        else
            writer.WriteFields(target->GetType(), target);
    }

    writer.out.Write(static_cast<std::int32_t>(assets.size()));
    for (const Engine::ConfigAsset* asset : assets)
        PatchWriteObject(writer, objects, *asset);
    return writer.out.Take();
}

// Joins the classes of both tables in a set, so that a class in both counts once. The set is
// ordered by address and serves only for the test; the order of the result comes from the
// database.
std::vector<Engine::ConfigAsset*> DataPatchImpl::Assets() {
    std::set<const Engine::Type*> classes;
    for (const auto names : {PatchTables::Sections(), PatchTables::Types()})
        for (const Engine::Type* type : PatchTables::ClassesOf(names))
            classes.insert(type);
    auto& objects = Utils::DataPatchObjectDatabase::Instance();
    objects.RefreshData();
    return objects.GetConfigAssets([&](const Engine::Type& type) { return classes.contains(&type); });
}

} // namespace Game
