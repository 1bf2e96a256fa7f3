#include "account/Account.h"

#include "config/ids/IdExtensions.h"
#include "content/looks/HeroSkinData.h"
#include "content/weapons/WeaponData.h"
#include "engine/device/Device.h"
#include "engine/world/Time.h"
#include "progression/PresetsConfig.h"
#include "progression/ProgressionConfigs.h"

#include <numeric>

namespace Game {

namespace {

constinit const Engine::WorldLocal<Account> instance;
constinit const Engine::WorldLocal<Engine::Event<>> onChanged;

template <class Map, class Key, class Value>
auto Of(const Map& map, const Key& key, Value Map::mapped_type::* field) {
    const auto found = map.find(key);
    return found == map.end() ? Value{} : found->second.*field;
}

template <class Map, class Key>
bool TakeFlag(Map& map, const Key& key, bool Map::mapped_type::* flag) {
    const auto found = map.find(key);
    return found != map.end() && std::exchange(found->second.*flag, false);
}

} // namespace

Account& Account::Instance() {
    return *instance;
}

void Account::InitNew() {
    *this = {};
    playerId = Engine::Device::Info().uniqueId;
    name = EmptyAccountConfig::Instance()->defaultName;
    for (const PresetsConfig::DefaultPreset& preset : PresetsConfig::Instance()->DefaultPresets()) {
        presets.push_back({.primaryWeaponId = preset.primaryWeapon,
                           .secondaryWeaponId = preset.secondaryWeapon,
                           .firstAbilityId = preset.firstAbility,
                           .secondAbilityId = preset.secondAbility,
                           .heroId = preset.hero});
        weapons[preset.primaryWeapon].level = preset.primaryWeaponLevel;
        weapons[preset.secondaryWeapon].level = preset.secondaryWeaponLevel;
        heroes[preset.hero].level = preset.heroLevel;
        heroes[preset.hero].skinId = preset.heroSkin;
    }
    MarkChanged();
}

Engine::Event<>& Account::OnChanged() {
    return *onChanged;
}

void Account::AccountData::Init(const Account& account) {
    playerId = account.playerId;
    serverVersion = account._serverVersion;
    clientVersion = account._clientVersion;
}

void Account::MarkChanged() {
    ++_clientVersion;
    onChanged->Raise();
}

bool Account::IsAccountDataOutdated(const AccountData& data) const {
    return data.serverVersion < _serverVersion ||
           (data.serverVersion == _serverVersion && data.clientVersion < _clientVersion) || data.playerId != playerId;
}

Data::HeroId Account::GetPresetHero(int preset) const {
    return preset >= 0 && static_cast<std::size_t>(preset) < presets.size()
               ? presets[static_cast<std::size_t>(preset)].heroId
               : Data::HeroId();
}

int Account::GetWeaponLevel(Data::WeaponId id) const {
    return Of(weapons, id, &Weapon::level);
}

Data::WeaponSkinId Account::GetSelectedWeaponSkin(Data::WeaponId id) const {
    return Of(weapons, id, &Weapon::skinId);
}

bool Account::IsNewWeapon(Data::WeaponId id) const {
    return Of(weapons, id, &Weapon::isNew);
}

Data::CollectibleWeaponId Account::GetCollectibleWeaponId(Data::WeaponId id) const {
    return Of(weapons, id, &Weapon::collectibleWeaponId);
}

std::vector<Data::ModuleId> Account::GetWeaponMountedModules(Data::WeaponId id) const {
    std::vector<Data::ModuleId> modules = Of(weapons, id, &Weapon::modules);
    modules.resize(3);
    return modules;
}

bool Account::HasGreaterWeaponInClass(const WeaponData& weapon) const {
    const WeaponsDataCollection* collection = WeaponsDataCollection::Instance();
    if (!collection)
        return false;
    const auto& all = collection->GetItems();
    const auto from = std::find(all.begin(), all.end(), &weapon);
    return from != all.end() && std::any_of(from + 1, all.end(), [&](const WeaponData* other) {
               return other->classType == weapon.classType && IsWeaponUnlocked(other->WeaponId());
           });
}

bool Account::WasWeaponSkinJustChanged(Data::WeaponId id) {
    return TakeFlag(weapons, id, &Weapon::wasSkinJustChanged);
}

bool Account::WasHeroSkinJustChanged(Data::HeroId id) {
    return TakeFlag(heroes, id, &Hero::wasSkinJustChanged);
}

bool Account::WasAbilityUpgraded(Data::AbilityId id) {
    return TakeFlag(abilities, id, &Ability::wasUpgraded);
}

int Account::GetHeroLevel(Data::HeroId id) const {
    return Of(heroes, id, &Hero::level);
}

int Account::GetHeroShards(Data::HeroId id) const {
    return Of(heroes, id, &Hero::shards);
}

Data::HeroSkinId Account::GetSelectedHeroSkin(Data::HeroId id) const {
    return Of(heroes, id, &Hero::skinId);
}

Data::HatId Account::GetSelectedHeroHat(Data::HeroId id) const {
    return Of(heroes, id, &Hero::hatId);
}

std::vector<int> Account::GetHeroTalents(Data::HeroId id) const {
    return Of(heroes, id, &Hero::talents);
}

bool Account::IsHeroSkinUseless(Data::HeroSkinId id) const {
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(id);
    return Of(heroSkins, id, &HeroSkin::isUnlocked) || (skin && GetHeroSkinShards(id) >= skin->requiredShards);
}

int Account::GetHeroSkinShards(Data::HeroSkinId id) const {
    return Of(heroSkins, id, &HeroSkin::shards);
}

bool Account::IsAbilityUnlocked(Data::AbilityId id) const {
    return Of(abilities, id, &Ability::isUnlocked);
}

bool Account::IsNewAbility(Data::AbilityId id) const {
    return Of(abilities, id, &Ability::isNew);
}

int Account::GetAbilityUpgradeLevel(Data::AbilityId id, int upgradeId) const {
    const auto levels = Of(abilities, id, &Ability::upgradeLevels);
    const auto found = levels.find(upgradeId);
    return found == levels.end() ? 0 : found->second;
}

int Account::GetAbilitySummaryLevel(Data::AbilityId id) const {
    const auto levels = Of(abilities, id, &Ability::upgradeLevels);
    return std::accumulate(levels.begin(), levels.end(), 0,
                           [](int sum, const auto& upgrade) { return sum + upgrade.second; });
}

bool Account::IsNewHat(Data::HatId id) const {
    return Of(hats, id, &Hat::isNew);
}

bool Account::GetIsHatTemporary(Data::HatId id) const {
    return Of(hats, id, &Hat::isTemporary);
}

double Account::GetHatExpirationTimeout(Data::HatId id) const {
    return GetIsHatTemporary(id) ? std::max(0.0, Of(hats, id, &Hat::expirationTime) - Engine::Time::UtcNow()) : 0;
}

Account::GameplayEventData& Account::GetGameplayEventDataByDanceComboId(int comboId) {
    return danceCombos.try_emplace(comboId, GameplayEventData{.danceComboId = comboId}).first->second;
}

} // namespace Game
