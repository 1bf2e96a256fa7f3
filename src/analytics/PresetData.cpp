#include "analytics/PresetData.h"

#include "account/Account.h"
#include "analytics/RecordName.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "core/settings/LocalSettings.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"
#include "session/DataConverters.h"

namespace Utils::Analitycs {

using Game::Account;
using Vexnet::NetworkEnviroment;

namespace {

struct State {
    std::vector<PresetData::Stats> stats; // by loadout, as far as needed
    int activePresetIndex = 0;
    double presetChangeTime = 0; // of the last credit
    std::vector<Game::PlayerData::Preset> matchInfoPresets;
    Game::PlayerData::Preset loadout; // that is looked at
};

const Engine::WorldLocal<State> state;

// On a tie the first.
int GetBestPresetIndex() {
    const auto best = std::ranges::max_element(state->stats, {}, &PresetData::Stats::usageTime);
    return best == state->stats.end() ? 0 : static_cast<int>(best - state->stats.begin());
}

// A client stays one after its match, but then the player has his own loadouts again.
bool IsOfAccount() {
    return NetworkEnviroment::IsOffline() || (NetworkEnviroment::IsClient() && !NetworkEnviroment::IsActive());
}

void LookAt(int presetIndex) {
    if (Game::LocalSettings::Instance().IsSpectator)
        return;
    if (IsOfAccount()) {
        const auto gear = Game::BattleManager::Player::Gear::GetLocalPreset(presetIndex);
        state->loadout = Game::DataConverters::ToPlayerDataPreset(gear);
    } else if (NetworkEnviroment::IsClient()) {
        const auto index = static_cast<std::size_t>(presetIndex);
        if (state->matchInfoPresets.empty())
            Engine::Log::Warning("_matchInfoPresets is null!");
        else if (index < state->matchInfoPresets.size())
            state->loadout = state->matchInfoPresets[index];
    }
}

} // namespace

PresetData::Stats& PresetData::StatsOf(int presetIndex) {
    const auto index = static_cast<std::size_t>(presetIndex);
    if (index >= state->stats.size())
        state->stats.resize(index + 1);
    return state->stats[index];
}

PresetData::Stats& PresetData::ActiveStats() {
    return StatsOf(state->activePresetIndex);
}

void PresetData::ClearPresetStats() {
    state->stats.clear();
}

void PresetData::UpdatePresetStats() {
    const double now = Engine::Time::Now();
    ActiveStats().usageTime += static_cast<float>(now - std::exchange(state->presetChangeTime, now));
}

void PresetData::ChangedLoadout(int presetIndex) {
    UpdatePresetStats();
    LookAt(presetIndex);
    state->activePresetIndex = presetIndex;
}

void PresetData::UpdateFirstOrderPresetData(bool useBestPreset) {
    UpdatePresetStats();
    LookAt(useBestPreset   ? GetBestPresetIndex()
           : IsOfAccount() ? Account::Instance().ActivePreset()
                           : state->activePresetIndex);
}

void PresetData::TrackWeaponPickup(bool isPrimary, Data::WeaponId weaponId) {
    (isPrimary ? state->loadout.PrimaryWeapon : state->loadout.SecondaryWeapon).Id = weaponId.Value();
}

void PresetData::TrackAbilityReplacement(Data::AbilityId abilityId, bool isFirstAbility) {
    (isFirstAbility ? state->loadout.FirstAbility : state->loadout.SecondAbility).Id = abilityId.Value();
}

std::string PresetData::Hero() {
    return RecordName(Data::HeroId(state->loadout.Hero.Id));
}

std::string PresetData::PrimaryWeapon() {
    return RecordName(Data::WeaponId(state->loadout.PrimaryWeapon.Id));
}

std::string PresetData::FirstAbility() {
    return RecordName(Data::AbilityId(state->loadout.FirstAbility.Id));
}

void PresetData::SetupPresetsFromMatchInfo(const Game::MatchInfo& matchInfo) {
    if (const Game::PlayerData* player = matchInfo.GetPlayerData(Account::Instance().PlayerId()))
        state->matchInfoPresets = player->Presets;
}

void PresetData::ClearMatchInfoPresets() {
    state->matchInfoPresets.clear();
}

} // namespace Utils::Analitycs
