#include "engine/device/Preferences.h"

#include "engine/base/Log.h"
#include "engine/device/SharedFile.h"
#include "engine/device/Storage.h"
#include "engine/json/Json.h"
#include "engine/world/World.h"

#include <chrono>
#include <future>
#include <map>
#include <optional>
#include <set>
#include <utility>

namespace Engine {

namespace {

constexpr std::string_view fileName = "preferences.json";

using Names = std::set<std::string, std::less<>>;

// What the source lacks goes.
void CopyMembers(const Json& from, const Names& names, Json& to) {
    for (const std::string& name : names)
        if (const Json* value = from.Find(name))
            to.Set(name, *value);
        else
            to.Remove(name);
}

// All values, and which of them the file doesn't have yet.
struct Unsaved {
    bool IsEmpty() const { return changedKeys.empty() && changedFields.empty() && !isCleared; }
    void Forget() {
        changedKeys.clear();
        changedFields.clear();
        isCleared = false;
    }
    void TakeBack(const Unsaved& lost) {
        changedKeys.insert(lost.changedKeys.begin(), lost.changedKeys.end());
        for (const auto& [key, names] : lost.changedFields)
            if (!changedKeys.contains(key))
                changedFields[key].insert(names.begin(), names.end());
        isCleared |= lost.isCleared;
    }

    // What another client saved since this one started stays.
    std::string PutInto(std::string_view present) const {
        Json latest = isCleared ? Json() : Json::Parse(present);
        if (!latest.IsObject())
            return json.ToText(true);
        CopyMembers(json, changedKeys, latest);
        for (const auto& [key, names] : changedFields)
            latest.Set(key, FieldsPutInto(latest[key].AsString(), key, names));
        return latest.ToText(true);
    }

    std::string FieldsPutInto(const std::string& present, std::string_view key, const Names& names) const {
        Json latest = Json::Parse(present);
        if (!latest.IsObject())
            return json[key].AsString();
        CopyMembers(Json::Parse(json[key].AsString()), names, latest);
        return latest.ToText();
    }

    bool Write() const {
        return SharedFile::Change(fileName, [this](std::string_view present) { return PutInto(present); });
    }

    Json json = Json::Object();
    Names changedKeys;                                       // since the last time it was saved
    std::map<std::string, Names, std::less<>> changedFields; // of objects, by their keys
    bool isCleared = false;
};

struct Values : Unsaved {
    Values() {
        std::vector<std::uint8_t> bytes;
        if (!Storage::Read(fileName, bytes)) {
            isOutOfReach = Storage::Exists(fileName);
            if (isOutOfReach)
                Log::Error("The preferences can't be read; until the next start no change is kept");
            return;
        }
        std::string error;
        json = Json::Parse({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, &error);
        if (!json.IsObject()) {
            Log::Warning("The preferences are damaged and start anew: {0}", error);
            Storage::Rename(fileName, "preferences.damaged.json");
            json = Json::Object();
        }
    }
    ~Values() {
        if (dueAt)
            Save();
    }

    bool Save() {
        dueAt.reset();
        FinishWriting();
        if (IsEmpty())
            return true;
        if (isOutOfReach || !Write())
            return false;
        Forget();
        return true;
    }

    void SaveSoon() {
        constexpr double pause = 1; // second, in which more may change
        if (IsEmpty() || dueAt || isOutOfReach)
            return;
        dueAt = World::Current().clock.unscaledTime + pause;
        if (!std::exchange(isCalled, true))
            World::Current().AddCall(Phase::Late, [this] { WriteWhatIsDue(); });
    }

    // A disk may need longer than a picture lasts.
    void WriteWhatIsDue() {
        const bool isBusy = writing.valid() && writing.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
        if (!dueAt || World::Current().clock.unscaledTime < *dueAt || isBusy)
            return;
        dueAt.reset();
        FinishWriting();
        written = *this;
        Forget();
        writing = std::async(std::launch::async, [this, folder = Storage::Folder()] {
            World world; // of that thread
            const World::Scope scope(world);
            Storage::SetFolder(folder);
            return written.Write();
        });
    }

    void FinishWriting() {
        if (writing.valid() && !writing.get())
            TakeBack(written);
    }

    bool isOutOfReach = false; // what the file holds would be lost
    std::optional<double> dueAt;
    bool isCalled = false; // in each frame
    Unsaved written;       // by another thread, while there is one
    std::future<bool> writing;
};

const WorldLocal<Values> values;

// What is said again needs no new file.
void Set(std::string_view key, Json value) {
    if (const Json* present = values->json.Find(key); present && present->ToText() == value.ToText())
        return;
    values->json.Set(key, std::move(value));
    values->changedKeys.emplace(key);
    values->changedFields.erase(std::string(key));
}

} // namespace

bool Preferences::HasKey(std::string_view key) {
    return values->json.Find(key) != nullptr;
}

void Preferences::DeleteKey(std::string_view key) {
    if (!values->json.Remove(key))
        return;
    values->changedKeys.emplace(key);
    values->changedFields.erase(std::string(key));
}

void Preferences::ReplaceEnding(std::string_view ending, std::string_view newEnding) {
    const std::vector<Json::Member> before = values->json.Members();
    for (const auto& [key, value] : before) {
        if (!key.ends_with(ending))
            continue;
        const std::string newKey = key.substr(0, key.size() - ending.size()).append(newEnding);
        if (!HasKey(newKey))
            Set(newKey, value);
        DeleteKey(key);
    }
}

void Preferences::DeleteAll() {
    values->json = Json::Object();
    values->isCleared = true;
}

int Preferences::GetInt(std::string_view key, int fallback) {
    const Json& value = values->json[key];
    return value.GetKind() == Json::Kind::Integer ? static_cast<int>(value.AsInt()) : fallback;
}

float Preferences::GetFloat(std::string_view key, float fallback) {
    const Json& value = values->json[key];
    return value.GetKind() == Json::Kind::Real ? static_cast<float>(value.AsDouble()) : fallback;
}

std::string Preferences::GetString(std::string_view key, std::string_view fallback) {
    const Json& value = values->json[key];
    return value.IsString() ? value.AsString() : std::string(fallback);
}

void Preferences::SetInt(std::string_view key, int value) {
    Set(key, value);
}

void Preferences::SetFloat(std::string_view key, float value) {
    Set(key, static_cast<double>(value));
}

void Preferences::SetString(std::string_view key, std::string_view value) {
    Set(key, value);
}

void Preferences::SetFields(std::string_view key, const Json& object) {
    const Json before = Json::Parse(GetString(key)), now = Json::Parse(object.ToText());
    if (!before.IsObject()) {
        SetString(key, object.ToText());
        return;
    }
    Names changed;
    for (const Json* fields : {&before, &now})
        for (const auto& [name, value] : fields->Members())
            if (before[name].ToText() != now[name].ToText())
                changed.insert(name);
    if (changed.empty())
        return;
    values->json.Set(key, object.ToText());
    if (!values->changedKeys.contains(key))
        values->changedFields[std::string(key)].merge(changed);
}

bool Preferences::Save() {
    return values->Save();
}

void Preferences::SaveSoon() {
    values->SaveSoon();
}

} // namespace Engine
