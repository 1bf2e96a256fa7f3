#include "account/StoredPresets.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "core/util/PrefsUtils.h"

#include <algorithm>
#include <functional>
#include <sstream>

namespace Game::StoredPresets {

namespace {

std::string Key(const Account& account) {
    return Account::PREF_KEY() + "_presets." + account.PlayerId();
}

bool Has(const Account& account, Data::AbilityId id) {
    const AbilityData* ability = AbilityIdExtensions::GetData(id);
    return !ability || ability->IsUniqueHeroAbility() || account.IsAbilityUnlocked(id);
}

// What a loadout begins with needn't be the player's own.
bool CanBe(const Account& account, const AccountPreset& preset, const AccountPreset& given) {
    const auto canBe = [&](auto id, const auto& isUnlocked) {
        return std::invoke(id, preset) == std::invoke(id, given) || isUnlocked(std::invoke(id, preset));
    };
    const auto isWeaponUnlocked = [&](Data::WeaponId id) {
        return account.IsWeaponUnlocked(id);
    };
    const auto isAbilityUnlocked = [&](Data::AbilityId id) {
        return Has(account, id);
    };
    return canBe(&AccountPreset::heroId, [&](Data::HeroId id) { return account.IsHeroUnlocked(id); }) &&
           canBe(&AccountPreset::primaryWeaponId, isWeaponUnlocked) &&
           canBe(&AccountPreset::secondaryWeaponId, isWeaponUnlocked) &&
           canBe(&AccountPreset::firstAbilityId, isAbilityUnlocked) &&
           canBe(&AccountPreset::secondAbilityId, isAbilityUnlocked);
}

} // namespace

void Save(const Account& account) {
    std::string text;
    for (const AccountPreset& preset : account.Presets())
        text +=
            Engine::Format("{0} {1} {2} {3} {4}\n", preset.primaryWeaponId.Value(), preset.secondaryWeaponId.Value(),
                           preset.firstAbilityId.Value(), preset.secondAbilityId.Value(), preset.heroId.Value());
    Utils::PrefsUtils::SetString(Key(account), text);
}

std::vector<const AbilityData*> OwnedAbilities() {
    std::vector<const AbilityData*> abilities;
    for (const AbilityData* ability :
         AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable))
        if (Account::Instance().IsAbilityUnlocked(ability->AbilityId()))
            abilities.push_back(ability);
    return abilities;
}

void TakeOver(AccountPreset& preset, const AccountPreset& own,
              const Engine::Function<bool(const AccountPreset&)>& isPossible) {
    if (isPossible(own)) {
        preset = own;
        return;
    }
    const auto take = [&](auto id) {
        AccountPreset tried = preset;
        tried.*id = own.*id;
        if (isPossible(tried))
            preset = tried;
    };
    take(&AccountPreset::primaryWeaponId);
    take(&AccountPreset::secondaryWeaponId);
    take(&AccountPreset::firstAbilityId);
    take(&AccountPreset::secondAbilityId);
    take(&AccountPreset::heroId);
}

void KeepToHero(AccountPreset& preset) {
    const HeroData* hero = HeroIdExtensions::GetData(preset.heroId);
    if (!hero)
        return;
    const auto canCarry = [hero](const AbilityData* ability) {
        return !ability || hero->CanCarry(*ability);
    };
    const AbilityData* first = AbilityIdExtensions::GetData(preset.firstAbilityId);
    if (first && first->BelongsToSameFamily(preset.secondAbilityId))
        preset.secondAbilityId = {};
    const AbilityData* second = AbilityIdExtensions::GetData(preset.secondAbilityId);
    const bool isForTwo = hero->abilityType != HeroData::AbilityType::SingleAbility;
    if ((second != nullptr) != isForTwo || !canCarry(first) || !canCarry(second))
        hero->AdaptAbilities(preset.firstAbilityId, preset.secondAbilityId, OwnedAbilities());
}

void Restore(const Account& account) {
    std::istringstream text(Utils::PrefsUtils::GetString(Key(account)));
    std::vector<AccountPreset> presets = account.Presets();
    bool hasAny = false;
    for (AccountPreset& preset : presets) {
        int ids[5] = {};
        for (int& id : ids)
            text >> id;
        const AccountPreset stored{.primaryWeaponId = Data::WeaponId(ids[0]),
                                   .secondaryWeaponId = Data::WeaponId(ids[1]),
                                   .firstAbilityId = Data::AbilityId(ids[2]),
                                   .secondAbilityId = Data::AbilityId(ids[3]),
                                   .heroId = Data::HeroId(ids[4])};
        if (!text)
            break;
        const AccountPreset given = preset;
        TakeOver(preset, stored, [&](const AccountPreset& tried) {
            return Account::CheckIfPresetsValid({tried}) && CanBe(account, tried, given);
        });
        KeepToHero(preset);
        hasAny = true;
    }
    if (hasAny)
        LoadoutActions::Instance().UpdatePresets(account.ActivePreset(), presets);
}

} // namespace Game::StoredPresets
