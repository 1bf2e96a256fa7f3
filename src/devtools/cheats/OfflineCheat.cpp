/*
 * Runs the action that the command stands for when Send is called. SetValue comes before it and
 * keeps the typed text as the first parameter, which Send reads for ActivateUINode alone.
 */
#include "devtools/cheats/OfflineCheat.h"

#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/PrefsUtils.h"
#include "core/util/UserUtils.h"
#include "engine/base/Digest.h"
#include "engine/base/Random.h"
#include "engine/device/Device.h"
#include "engine/world/Application.h"
#include "guide/AlertManager.h"
#include "social/InboxMessage.h"
#include "ui/framework/UIManager.h"

#include <array>

namespace Game {

using Utils::StringUtils;

namespace {

void ChangeLanguage() {
    // The remainder leads from the last language back to the first: with a Count of 3, 2 gives (2
    // + 1) % 3 = 0. This needs values that run from 0 without gaps.
    constexpr int count = static_cast<int>(Meta::Language::Count);
    const int next = (static_cast<int>(TextsManager::CurrentLanguage()) + 1) % count;
    LocalSettings::Instance().SetLanguage(static_cast<Meta::Language>(next));
}

void BecomeAnotherDevice() {
    std::array<std::uint8_t, 4> bytes;
    for (std::uint8_t& byte : bytes)
        byte = static_cast<std::uint8_t>(Engine::Random::Looks().Range(0, 256));
    // The random bytes may hold any value, so they are stored as Base64 text.
    Utils::PrefsUtils::SetString(Utils::UserUtils::ID_APPENDIX_KEY, Engine::ToBase64(bytes));
    Engine::Application::Quit();
}

// Text that is no number counts as 0, so SetValue judges it just as it would a typed 0.
Data::UINavigationNodeId NodeOf(std::string_view text) {
    return Data::UINavigationNodeId(StringUtils::ParseInteger(text).value_or(0));
}

} // namespace

bool OfflineCheat::IsAvailable() const {
    return _command != Command::TestLocalPushes || Engine::Device::Info().platform != Engine::Platform::Desktop;
}

void OfflineCheat::Send() {
    switch (_command) {
    case Command::InboxRewards:
        // Turned before it is used: a cheat built with false sends true the first time, then
        // false.
        _value = !_value;
        return InboxMessage::HandleCheat(_value);
    case Command::ChangeLanguage:
        return ChangeLanguage();
    case Command::TestLocalPushes:
        return;
    case Command::SetIdAppendix:
        return BecomeAnotherDevice();
    case Command::DeactivateAlerts:
        return UI::AlertManager::DeactivateAlerts<UI::AbstractAlert>();
    case Command::ActivateUINode:
        if (UIManager* manager = UIManager::Instance(); manager && !_cheatParams.empty())
            manager->ActivateUINode(NodeOf(_cheatParams.front()));
        return;
    }
}

bool OfflineCheat::SetValue(std::string_view str) {
    if (_command == Command::ActivateUINode && !NodeOf(str).IsValidValue())
        return false;
    // Makes room for the first parameter if there is none, and keeps those behind it.
    _cheatParams.resize(std::max<std::size_t>(_cheatParams.size(), 1));
    _cheatParams[0] = str;
    return true;
}

} // namespace Game
