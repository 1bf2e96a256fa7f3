#include "platform/LocalSettings.h"

#include "core/util/PrefsUtils.h"
#include "engine/world/World.h"

namespace Game {

REFLECT(LocalSettings, Engine::NoBase, FIELD(_language))

namespace {

struct Store {
    Store() {
        if (Utils::PrefsUtils::HasKey(LocalSettings::PREF_KEY))
            Engine::FromJson(Engine::Json::Parse(Utils::PrefsUtils::GetString(LocalSettings::PREF_KEY)), settings);
        else
            settings.Save();
    }

    LocalSettings settings;
};

const Engine::WorldLocal<Store> store;
const Engine::WorldLocal<Engine::Event<>> changed;

} // namespace

LocalSettings& LocalSettings::Instance() {
    return store->settings;
}

Engine::Event<>& LocalSettings::OnChanged() {
    return *changed;
}

void LocalSettings::SetLanguage(Meta::Language value) {
    _language = value;
    Update();
}

void LocalSettings::Save() const {
    Utils::PrefsUtils::SaveInstanceUsingJson(PREF_KEY, *this);
}

void LocalSettings::Update() const {
    Save();
    OnChanged().Raise();
}

} // namespace Game
