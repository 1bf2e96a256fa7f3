#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/AbilitiesScreen.h"
#include "ui/loadout/HatsScreen.h"
#include "ui/loadout/OperatorsScreen.h"
#include "ui/loadout/WeaponsScreen.h"

#include <algorithm>

namespace Game {

void UIManager::ActivateEquipmentScreen(const Meta::TournamentMatch*) {
    ActivateIfAvailable(_equipmentScreen);
}

void UIManager::ActivateWeaponsScreen(int presetIndex, bool isSecondary, const UI::Recommendation*,
                                      const Meta::TournamentMatch*) {
    if (auto* screen = PrepareIfAvailable<UI::WeaponsScreen>(_weaponsScreen)) {
        screen->SetData(presetIndex, isSecondary);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateAbilitiesScreen(int presetIndex, bool isSecond, const Meta::TournamentMatch*) {
    if (auto* screen = PrepareIfAvailable<UI::AbilitiesScreen>(_abilitiesScreen)) {
        screen->SetData(presetIndex, isSecond);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateOperatorsScreen(int presetIndex, const UI::HeroRecommendation*, const Meta::TournamentMatch*) {
    if (auto* screen = Prepare<UI::OperatorsScreen>(_operatorsScreen)) {
        screen->SetData(presetIndex);
        ChangeScreen(State(screen));
    }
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
