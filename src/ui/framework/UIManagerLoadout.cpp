#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/HatsScreen.h"

#include <algorithm>

namespace Game {

void UIManager::ActivateEquipmentScreen(const Meta::TournamentMatch*) {
    ActivateIfAvailable(_equipmentScreen);
}

void UIManager::ActivateWeaponsScreen(int presetIndex, bool, const UI::Recommendation*, const Meta::TournamentMatch*) {
    ActivateIfAvailable(_weaponsScreen, 0, presetIndex);
}

void UIManager::ActivateAbilitiesScreen(int presetIndex, bool, const Meta::TournamentMatch*) {
    ActivateIfAvailable(_abilitiesScreen, 0, presetIndex);
}

void UIManager::ActivateOperatorsScreen(int presetIndex, const UI::HeroRecommendation*, const Meta::TournamentMatch*) {
    Activate(_operatorsScreen, 0, presetIndex);
}

void UIManager::ActivateEmotionsScreen(int presetIndex, HeroEmotionType emotionType) {
    Activate(_emotionsScreen, std::max(static_cast<int>(emotionType), 1), presetIndex);
}

void UIManager::ActivateWeaponSkinScreen(const WeaponData&) {
    Activate(_weaponSkinScreen);
}

void UIManager::ActivateCollectibleWeaponScreen(const WeaponData&) {
    Activate(_collectibleWeaponScreen);
}

void UIManager::ActivateOperatorSkinScreen(const HeroData&) {
    Activate(_operatorSkinScreen);
}

void UIManager::ActivateHatsScreen(const HeroData& hero) {
    if (auto* screen = Prepare<UI::HatsScreen>(_hatsScreen)) {
        screen->SetData(hero);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateWeaponModulesScreen(const WeaponData&, int) {
    ActivateIfAvailable(_weaponModulesScreen);
}

void UIManager::ActivateWeaponModulesScreen(Data::WeaponId, Data::ModuleId) {
    ActivateIfAvailable(_weaponModulesScreen);
}

void UIManager::ActivateTalentsScreen(Data::HeroId hero) {
    if (hero.IsValidValue())
        ActivateIfAvailable(_talentsScreen);
}

} // namespace Game
