/*
 * Turns hero data into what the loadout shows of him: a line of health, a pose, a weapon in his
 * hands, a default hat. The two text helpers belong together, since one looks for the colour tag
 * that the other writes. The choice of hero is kept across showings: a hero is given first, then
 * settled when the screen is shown, and only then read.
 */
#include "ui/loadout/HeroLook.h"

#include "abilities/modificators/CharacterBehaviourModificators.h"
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/ui/UIText.h"

namespace Game::UI {

std::string HealthText(const HeroData& hero, int level, const std::vector<int>& talents) {
    const int base = hero.DisplayedHealth(0);
    // With 950 at level 0, 1000 at the given level and a talent of 70, this ends as 50 + 70, shown
    // as 950 (+120).
    int added = hero.DisplayedHealth(level) - base;
    for (const AbstractModificator* modificator : Account::GetTalentsModificators(hero.HeroId(), talents))
        if (const auto* health = dynamic_cast<const AddHealthModificator*>(modificator))
            added += health->Add();
    // At zero the whole tag is left out, which is what HasAdded relies on.
    const std::string bonus = added == 0
                                  ? std::string()
                                  : Engine::Format(" <color={0}>({1}{2})</color>", UIConfig::Instance().GreenColorHex(),
                                                   added > 0 ? "+" : "", added);
    return Engine::Format("{0} {1}{2}", TextsManager::GetText("operators_screen_health"),
                          UIConfig::FormatValueWithCurrencyDelimiter(base), bonus);
}

bool HasAdded(const Engine::UIText& label) {
    return label.GetText().find("<color") != std::string::npos;
}

RenderCharacterDisplayOptions::AnimationDisplayInfo OwnPoseOf(const HeroData& hero) {
    using Options = RenderCharacterDisplayOptions;
    if (hero.viewDiplayType == EAnimationDisplayType::Custom)
        return {true, hero.customAnimationName};
    // The cast goes by number, so the values of both enums have to stay in step.
    return {true, static_cast<Options::EAnimationDisplayType>(hero.viewDiplayType)};
}

void GiveWeapon(RenderCharacterDisplayData& hero, Data::WeaponId id) {
    const WeaponData* weapon = WeaponIdExtensions::GetData(id);
    // An unknown weapon leaves the character's fields as they were.
    if (!weapon)
        return;
    const WeaponData::AccountData& owned = weapon->ActualAccountData();
    hero.character.weaponId = id;
    hero.character.weaponGeometryId = owned.geometryId;
    hero.character.weaponSkinId = owned.skinId;
    hero.character.weaponModules = owned.modulesIds;
}

void ChosenHero::Give(const HeroData& hero) {
    // Only the address is kept, so the hero has to outlive this object.
    _hero = &hero;
    _isGiven = true;
}

bool ChosenHero::Settle(bool isReturn) {
    // Being given counts for one showing and is checked first, so it wins even on a return.
    if (std::exchange(_isGiven, false))
        return true;
    if (isReturn)
        return false;
    const Account& account = Account::Instance();
    _hero = HeroIdExtensions::GetData(account.GetPresetHero(account.ActivePreset()));
    if (!_hero) // an account without loadouts
        _hero = HeroesDataCollection::Instance().GetPlayableOperators().front();
    return true;
}

const HatData* OwnHatOf(const HeroData& hero) {
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(hero.ActualAccountData().skinId);
    return skin && skin->asset ? HatIdExtensions::GetData(skin->asset->defaultHatId) : nullptr;
}

} // namespace Game::UI
