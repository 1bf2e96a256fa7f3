#include "account/StoredPresets.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "core/util/PrefsUtils.h"

#include <algorithm>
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

bool Has(const Account& account, const AccountPreset& preset) {
    return account.IsHeroUnlocked(preset.heroId) && account.IsWeaponUnlocked(preset.primaryWeaponId) &&
           account.IsWeaponUnlocked(preset.secondaryWeaponId) && Has(account, preset.firstAbilityId) &&
           Has(account, preset.secondAbilityId);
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

void Restore(Account& account) {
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
        if (!Account::CheckIfPresetsValid({stored}) || !Has(account, stored))
            continue;
        preset = stored;
        hasAny = true;
    }
    if (hasAny)
        account.UpdatePresets(account.ActivePreset(), presets);
}

} // namespace Game::StoredPresets
