#include "analytics/PresetData.h"

#include "account/Account.h"
#include "analytics/RecordName.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "core/settings/LocalSettings.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"
#include "session/DataConverters.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Utils::Analitycs {

using Game::Account;
using Vexnet::NetworkEnviroment;

namespace {

struct PresetUse {
    std::vector<PresetData::Stats> stats; // by loadout, as far as needed
    int activePresetIndex = 0;
    double presetChangeTime = 0; // of the last credit
    bool isAlive = false;
    std::vector<Game::PlayerData::Preset> matchInfoPresets;
    Game::PlayerData::Preset loadout; // that is looked at
    // What he has found in this match instead of its own.
    std::optional<Data::WeaponId> foundWeapon;
    std::optional<Data::AbilityId> foundAbility;
};

const Engine::WorldLocal<PresetUse> presetUse;

// On a tie the first.
int GetBestPresetIndex() {
    const auto best = std::ranges::max_element(presetUse->stats, {}, &PresetData::Stats::usageTime);
    return best == presetUse->stats.end() ? 0 : static_cast<int>(best - presetUse->stats.begin());
}

// A client stays one after its match, but then the player has his own loadouts again. The connection may end before the
// match does.
bool IsOfAccount() {
    return NetworkEnviroment::IsOffline() ||
           (NetworkEnviroment::IsClient() && !NetworkEnviroment::IsActive() && presetUse->matchInfoPresets.empty());
}

void LookAt(int presetIndex) {
    if (Game::LocalSettings::Instance().IsSpectator)
        return;
    if (IsOfAccount()) {
        const auto gear = Game::BattleManager::Player::Gear::GetLocalPreset(presetIndex);
        presetUse->loadout = Game::DataConverters::ToPlayerDataPreset(gear);
    } else if (NetworkEnviroment::IsClient()) {
        const auto& presets = presetUse->matchInfoPresets;
        if (presets.empty())
            return Engine::Log::Warning("_matchInfoPresets is null!");
        // A match has the heroes in an order of its own, or gives everybody the same one.
        const int hero = Account::Instance().GetPresetHero(presetIndex).Value();
        const auto found = std::ranges::find(presets, hero, [](const auto& preset) { return preset.Hero.Id; });
        presetUse->loadout = found == presets.end() ? presets.front() : *found;
    }
}

} // namespace

PresetData::Stats& PresetData::StatsOf(int presetIndex) {
    const auto index = static_cast<std::size_t>(presetIndex);
    if (index >= presetUse->stats.size())
        presetUse->stats.resize(index + 1);
    return presetUse->stats[index];
}

PresetData::Stats& PresetData::ActiveStats() {
    return StatsOf(presetUse->activePresetIndex);
}

void PresetData::ClearPresetStats() {
    presetUse->stats.clear();
    presetUse->foundWeapon.reset();
    presetUse->foundAbility.reset();
}

void PresetData::UpdatePresetStats() {
    const double now = Engine::Time::Now();
    ActiveStats().usageTime += static_cast<float>(now - std::exchange(presetUse->presetChangeTime, now));
}

void PresetData::TrackLife(bool isAlive) {
    if (!std::exchange(presetUse->isAlive, isAlive) && isAlive)
        ++ActiveStats().starts;
}

void PresetData::ChangedLoadout(int presetIndex) {
    UpdatePresetStats();
    LookAt(presetIndex);
    presetUse->activePresetIndex = presetIndex;
}

void PresetData::UpdateFirstOrderPresetData(bool useBestPreset) {
    UpdatePresetStats();
    LookAt(useBestPreset   ? GetBestPresetIndex()
           : IsOfAccount() ? Account::Instance().ActivePreset()
                           : presetUse->activePresetIndex);
}

void PresetData::TrackWeaponPickup(bool isPrimary, Data::WeaponId weaponId) {
    if (isPrimary)
        presetUse->foundWeapon = weaponId;
}

void PresetData::TrackAbilityReplacement(Data::AbilityId abilityId, bool isFirstAbility) {
    if (isFirstAbility)
        presetUse->foundAbility = abilityId;
}

std::string PresetData::Hero() {
    return RecordName(Data::HeroId(presetUse->loadout.Hero.Id));
}

std::string PresetData::PrimaryWeapon() {
    return RecordName(presetUse->foundWeapon.value_or(Data::WeaponId(presetUse->loadout.PrimaryWeapon.Id)));
}

std::string PresetData::FirstAbility() {
    return RecordName(presetUse->foundAbility.value_or(Data::AbilityId(presetUse->loadout.FirstAbility.Id)));
}

void PresetData::SetupPresetsFromMatchInfo(const Game::MatchInfo& matchInfo) {
    if (const Game::PlayerData* player = matchInfo.GetPlayerData(Account::Instance().PlayerId()))
        presetUse->matchInfoPresets = player->Presets;
}

void PresetData::ClearMatchInfoPresets() {
    presetUse->matchInfoPresets.clear();
}

} // namespace Utils::Analitycs
