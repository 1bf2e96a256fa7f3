#include "engine/device/Preferences.h"

#include "engine/base/Log.h"
#include "engine/device/Storage.h"
#include "engine/world/World.h"

#include "engine/json/Json.h"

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

    Json json = Json::Object();
    bool isChanged = false;
    bool isOutOfReach = false; // what the file holds would be lost
};

const WorldLocal<Values> values;

void Set(std::string_view key, Json value) {
    values->json.Set(key, std::move(value));
    values->isChanged = true;
}

} // namespace

bool Preferences::HasKey(std::string_view key) {
    return values->json.Find(key) != nullptr;
}

void Preferences::DeleteKey(std::string_view key) {
    values->isChanged |= values->json.Remove(key);
}

void Preferences::DeleteAll() {
    values->json = Json::Object();
    values->isChanged = true;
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
    if (!values->isChanged)
        return true;
    if (values->isOutOfReach)
        return false;
    const std::string text = values->json.ToText(true);
    if (!Storage::Write(fileName, text.data(), text.size()))
        return false;
    values->isChanged = false;
    return true;
}

} // namespace Engine
