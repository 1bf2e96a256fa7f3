/*
 * Applies, saves and creates compressed patches for the configuration and for the texts of each
 * language. A new patch goes through HandleNewVersion, which unpacks and applies it and then
 * stores the file with its digest; TryApplySave brings it back later if it still fits the game
 * version and the shipped content. Both meet in ApplyPatch, which leaves the format to the virtual
 * Read and then raises OnPatchApplied. Create and ExportDifferencePatch go the other way, through
 * Write and WriteDifference.
 */
#include "config/patch/DataUpdateManager.h"

#include "config/patch/DataPatchImpl.h"
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/settings/VersionsConfig.h"
#include "core/text/LocalizationCacheBuilder.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/base/Bytes.h"
#include "engine/base/Digest.h"
#include "engine/base/Gzip.h"
#include "engine/device/Preferences.h"
#include "engine/device/Storage.h"

#include <deque>
#include <exception>
#include <unordered_map>

namespace Game {

namespace {

// Far above any real patch; keeps a damaged or hostile one from filling the memory, where it takes many times as much.
constexpr std::size_t largestBody = 16u << 20;

// The asset list stands for the shipped content here: its last line is a digest of the assets, so
// a change in one of them changes ContentDigest, too.
class DataPatch : public DataUpdateManager::AbstractPatch {
public:
    DataPatch()
        : AbstractPatch("patch", VersionsConfig::Instance().patchSha1,
                        std::string(Utils::DataPatchObjectDatabase::ASSET_LIST)) {}

protected:
    bool Read(const std::vector<std::uint8_t>& body, std::string& reason) override {
        return DataPatchImpl::Read(body, reason);
    }
    // Carries the master digest of this build, which DataPatchImpl compares when it reads the
    // patch.
    std::vector<std::uint8_t> Write() const override { return DataPatchImpl::Write(DataPatchImpl::MASTER_PATCH_SHA1); }
};

// The changed texts of one language, by key hash.
class LocalizationPatch : public DataUpdateManager::AbstractPatch {
public:
    explicit LocalizationPatch(Meta::Language language)
        : AbstractPatch(Engine::Format("localization_{0}", TextsManager::GetLanguageName(language)),
                        DefaultSha1(static_cast<std::size_t>(language)),
                        Engine::Format("Localization/{0}.bytes", TextsManager::GetLanguageName(language))),
          _language(language) {}

protected:
    bool Read(const Body& body, std::string& reason) override {
        // The body is parsed to its end before the first text is changed, so a truncated patch
        // changes nothing.
        const auto texts = ReadTexts(body);
        if (!texts) {
            reason = "it ends too early";
            return false;
        }
        // What only the patch before this one changed is as shipped again from the next start on.
        for (const auto& [keyHash, text] : *texts)
            TextsManager::LocalizationPatch(_language, keyHash, text);
        return true;
    }

    // With no known texts nothing is left out, so the patch holds the whole shipped table.
    Body Write() const override { return WriteTexts({}); }

    // What is missing here can't be told.
    std::optional<Body> WriteDifference(const Body& master) const override {
        const auto texts = ReadTexts(master);
        if (!texts)
            return {};
        // Compares by key and text. If the master has 1 = "a" and 2 = "b", and the shipped table
        // has 1 = "a", 2 = "c" and 3 = "d", then 2 and 3 are written.
        return WriteTexts({texts->begin(), texts->end()});
    }

private:
    using Texts = std::vector<std::pair<std::int32_t, std::string>>;

    static std::optional<Texts> ReadTexts(const Body& body) {
        Engine::ByteReader reader(body);
        Texts texts;
        // The count comes from the data, so nothing is reserved by it, and a count that is too
        // high ends the loop once the reader fails. Zero or less gives an empty list, which is
        // valid.
        for (auto left = reader.Read<std::int32_t>(); left > 0 && !reader.HasFailed(); --left) {
            const auto keyHash = reader.Read<std::int32_t>();
            texts.emplace_back(keyHash, Engine::ValidUtf8(reader.TakeText()));
        }
        return reader.HasFailed() ? std::nullopt : std::optional(std::move(texts));
    }

    // The shipped texts but for those that are known.
    Body WriteTexts(const std::unordered_map<std::int32_t, std::string>& known) const {
        const LanguageData table = LocalizationCacheBuilder::ReadFromCache(_language);
        // The count stands first in the body but is known only after the loop, so the texts are
        // gathered in a writer of their own and appended behind it.
        Engine::ByteWriter texts;
        std::int32_t count = 0;
        for (const auto& [keyHash, text] : table.Data()) {
            const auto found = known.find(keyHash);
            if (found != known.end() && found->second == text)
                continue;
            texts.Write(keyHash);
            texts.WriteText(text);
            ++count;
        }
        Engine::ByteWriter writer;
        writer.Write(count);
        writer.Write(texts.Bytes().data(), texts.Size());
        return writer.Take();
    }

    static std::string DefaultSha1(std::size_t language) {
        const auto& config = VersionsConfig::Instance();
        // The list of digests may be shorter than the list of languages; the languages beyond its
        // end have an empty default.
        return language < config.localizationPatchesSha1.size() ? config.localizationPatchesSha1[language] : "";
    }

    Meta::Language _language;
};

// A deque makes each patch in place and doesn't move it when more are added at the end, so
// references to its elements stay valid.
struct State {
    DataPatch dataPatch;
    std::deque<LocalizationPatch> localizationPatches;

    State() {
        // localizationPatches() uses the value of the language as an index, so Languages() has to
        // give the languages in the order of their values, from 0 and without gaps.
        for (const Meta::Language language : TextsManager::Languages())
            localizationPatches.emplace_back(language);
    }
};

const Engine::WorldLocal<State> state;
// By itself: configuration subscribes while the state is made from it.
constinit const Engine::WorldLocal<Engine::Event<>> onPatchApplied;

} // namespace

DataUpdateManager::AbstractPatch& DataUpdateManager::dataPatch() {
    return state->dataPatch;
}

DataUpdateManager::AbstractPatch& DataUpdateManager::localizationPatches(Meta::Language language) {
    // Throws std::out_of_range for a value that has no patch.
    return state->localizationPatches.at(static_cast<std::size_t>(language));
}

Engine::Event<>& DataUpdateManager::OnPatchApplied() {
    return *onPatchApplied;
}

// The name keeps the patches apart, and the format number keeps out entries of other formats. For
// the data patch at format 503 the key is PREFS_GAME_VERSION_patch_503.
std::string DataUpdateManager::AbstractPatch::PREFS_GAME_VERSION() const {
    return Engine::Format("PREFS_GAME_VERSION_{0}_{1}", _name, DataPatchImpl::FORMAT_VERSION);
}

std::string DataUpdateManager::AbstractPatch::PREFS_PATCH_SHA1() const {
    return Engine::Format("PREFS_SHA1_{0}_{1}", _name, DataPatchImpl::FORMAT_VERSION);
}

std::string DataUpdateManager::AbstractPatch::PREFS_CONTENT() const {
    return Engine::Format("PREFS_CONTENT_{0}_{1}", _name, DataPatchImpl::FORMAT_VERSION);
}

std::string DataUpdateManager::AbstractPatch::ContentDigest() const {
    std::string shipped;
    Engine::Resources::LoadBytes(_shippedResource, shipped);
    return Engine::ToHex(Engine::Sha256(shipped));
}

// The application's own version says nothing of content that somebody has changed. Where a digest of it was stored, it
// counts, too; earlier builds wrote it behind the version.
bool DataUpdateManager::AbstractPatch::FitsContent() const {
    const std::string stored = Engine::Preferences::GetString(PREFS_GAME_VERSION());
    // "1.2.0-ab12" gives version "1.2.0" and content "ab12"; without a dash the whole string is
    // the version and the content has its own key. The game version itself therefore must not
    // contain a dash, or it would never match.
    const std::size_t end = stored.find('-');
    if (!Engine::Storage::Exists(SavePath()) || stored.substr(0, end) != VersionsConfig::gameVersion)
        return false;
    const std::string content =
        end != std::string::npos ? stored.substr(end + 1) : Engine::Preferences::GetString(PREFS_CONTENT());
    // Where no content digest was stored, the version alone decides. The shipped resource is
    // loaded and hashed only if the earlier tests pass.
    return content.empty() || content == ContentDigest();
}

std::string DataUpdateManager::AbstractPatch::SavedSha1() const {
    // Falls back on the default digest both when the save doesn't fit and when no digest was
    // stored with it.
    return FitsContent() ? Engine::Preferences::GetString(PREFS_PATCH_SHA1(), _defaultSha1) : _defaultSha1;
}

// The entries go before the file. If the game stops in between, the file left behind has no
// version and FitsContent turns it down.
void DataUpdateManager::AbstractPatch::Forget() {
    Engine::Preferences::DeleteKey(PREFS_GAME_VERSION());
    Engine::Preferences::DeleteKey(PREFS_PATCH_SHA1());
    Engine::Preferences::DeleteKey(PREFS_CONTENT());
    Engine::Preferences::Save();
    Engine::Storage::Remove(SavePath());
}

// The result says whether the patch was applied, not whether it was saved: a failed write still
// returns true, because the patch is in effect for this run.
bool DataUpdateManager::AbstractPatch::HandleNewVersion(std::string_view sha1, const std::vector<std::uint8_t>& patch) {
    if (!ApplyPatch(patch))
        return false;
    // The default needs no copy, since SavedSha1 gives this digest when nothing is stored. An
    // older save has to go, or the next start would apply it instead.
    if (sha1 == _defaultSha1) {
        Forget();
        return true;
    }
    Engine::Log::Info("Saving {0} bytes {1} patch...", patch.size(), _name);
    if (!Engine::Storage::Write(SavePath(), patch.data(), patch.size())) {
        // The old file, if any, no longer is what runs.
        Forget();
        return true;
    }
    // Set only after the file was written. FitsContent needs the version and the content digest to
    // accept the file at the next start.
    Engine::Preferences::SetString(PREFS_GAME_VERSION(), VersionsConfig::gameVersion);
    Engine::Preferences::SetString(PREFS_CONTENT(), ContentDigest());
    Engine::Preferences::SetString(PREFS_PATCH_SHA1(), sha1);
    if (Engine::Preferences::Save())
        Engine::Log::Info("Successfully saved {0} patch!", _name);
    return true;
}

void DataUpdateManager::AbstractPatch::TryApplySave() {
    // A save that doesn't fit is passed over but not deleted. Only one that fits and then can't be
    // read or applied is forgotten, so that it isn't tried again at each start.
    if (!FitsContent())
        return;
    Engine::Log::Info("Saved {0} patch exists! Reading...", _name);
    std::vector<std::uint8_t> patch;
    const bool isRead = Engine::Storage::Read(SavePath(), patch);
    if (isRead)
        Engine::Log::Info("Successfully read {0} bytes of saved {1} patch!", patch.size(), _name);
    if (isRead && ApplyPatch(patch))
        return;
    Engine::Log::Warning("The saved {0} patch is of no use and is forgotten", _name);
    Forget();
}

// Applies a patch that comes as a resource: "x" is looked up as "x.bytes". Nothing is stored and
// no preference changes, so it has to be applied anew in each run.
void DataUpdateManager::AbstractPatch::TryApplySave(std::string_view savedAssetName) {
    std::string bytes;
    if (!Engine::Resources::LoadBytes(std::string(savedAssetName) + ".bytes", bytes)) {
        Engine::Log::Info("Saved patch not found: {0}", savedAssetName);
        return;
    }
    Engine::Log::Info("Saved patch exists! File: {0} Size: {1}", savedAssetName, bytes.size());
    ApplyPatch({bytes.begin(), bytes.end()});
}

bool DataUpdateManager::AbstractPatch::ApplyPatch(const std::vector<std::uint8_t>& patch) {
    Engine::Log::Info("Applying {0} patch...", _name);
    const auto body = Engine::Decompress(patch.data(), patch.size(), largestBody);
    // Stands if unpacking fails, which includes a body larger than largestBody, 16 << 20 =
    // 16777216 bytes. Read isn't called then and can't give a reason.
    std::string reason = "its data are damaged";
    if (!body || !Read(*body, reason)) {
        Engine::Log::Error("Error in applying patch {0}: {1}", _name, reason);
        return false;
    }
    // The patch is already in effect here, so an exception from a subscriber is logged and the
    // result stays true. Only what derives from std::exception is caught.
    try {
        OnPatchApplied().Raise();
    } catch (const std::exception& error) {
        Engine::Log::Error("Failed to process patch applied event\n{0}", error.what());
    }
    Engine::Log::Info("Successfully applied {0} patch!", _name);
    return true;
}

// The master is expected packed, as Create returns it. Gives nothing if it can't be unpacked or if
// WriteDifference has no answer.
std::optional<std::vector<std::uint8_t>>
DataUpdateManager::AbstractPatch::ExportDifferencePatch(const std::vector<std::uint8_t>& masterPatch) const {
    const auto master = Engine::Decompress(masterPatch.data(), masterPatch.size(), largestBody);
    const auto body = master ? WriteDifference(*master) : std::nullopt;
    return body ? std::optional(Engine::Compress(body->data(), body->size())) : std::nullopt;
}

// Packs the body in the form that ApplyPatch unpacks.
std::vector<std::uint8_t> DataUpdateManager::AbstractPatch::Create() const {
    const std::vector<std::uint8_t> body = Write();
    return Engine::Compress(body.data(), body.size());
}

} // namespace Game
