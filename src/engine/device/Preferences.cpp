#include "engine/device/Preferences.h"

#include "engine/base/Log.h"
#include "engine/device/SharedFile.h"
#include "engine/device/Storage.h"
#include "engine/json/Json.h"
#include "engine/world/World.h"

#include <set>

namespace Engine {

namespace {

constexpr std::string_view fileName = "preferences.json";

struct Values {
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

    // What another client saved since this one started stays.
    std::string PutInto(std::string_view present) const {
        Json latest = isCleared ? Json() : Json::Parse(present);
        if (!latest.IsObject())
            return json.ToText(true);
        for (const std::string& key : changedKeys)
            if (const Json* value = json.Find(key))
                latest.Set(key, *value);
            else
                latest.Remove(key);
        return latest.ToText(true);
    }

    Json json = Json::Object();
    std::set<std::string, std::less<>> changedKeys; // since the last time it was saved
    bool isCleared = false;
    bool isOutOfReach = false; // what the file holds would be lost
};

const WorldLocal<Values> values;

void Set(std::string_view key, Json value) {
    values->json.Set(key, std::move(value));
    values->changedKeys.emplace(key);
}

} // namespace

bool Preferences::HasKey(std::string_view key) {
    return values->json.Find(key) != nullptr;
}

void Preferences::DeleteKey(std::string_view key) {
    if (values->json.Remove(key))
        values->changedKeys.emplace(key);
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

bool Preferences::Save() {
    if (values->changedKeys.empty() && !values->isCleared)
        return true;
    if (values->isOutOfReach ||
        !SharedFile::Change(fileName, [](std::string_view present) { return values->PutInto(present); }))
        return false;
    values->changedKeys.clear();
    values->isCleared = false;
    return true;
}

} // namespace Engine
