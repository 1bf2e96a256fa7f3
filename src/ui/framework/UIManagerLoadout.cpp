#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/AbilitiesScreen.h"
#include "ui/loadout/CollectibleWeaponScreen.h"
#include "ui/loadout/EmotionsScreen.h"
#include "ui/loadout/HatsScreen.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/loadout/OperatorSkinScreen.h"
#include "ui/loadout/OperatorsScreen.h"
#include "ui/loadout/TalentsScreen.h"
#include "ui/loadout/WeaponModulesScreen.h"
#include "ui/loadout/WeaponSkinScreen.h"
#include "ui/loadout/WeaponsScreen.h"

namespace Game {

void UIManager::ActivateEquipmentScreen(const Meta::TournamentMatch* tournament) {
    UI::LoadoutBans::SetMatch(tournament);
    ActivateIfAvailable(_equipmentScreen);
}

void UIManager::ActivateWeaponsScreen(int presetIndex, bool isSecondary, const WeaponData* recommended,
                                      const Meta::TournamentMatch* tournament) {
    if (!IsAt(_equipmentScreen))
        UI::LoadoutBans::SetMatch(tournament);
    if (auto* screen = PrepareIfAvailable<UI::WeaponsScreen>(_weaponsScreen)) {
        screen->SetData(presetIndex, isSecondary, recommended);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateAbilitiesScreen(int presetIndex, bool isSecond, const Meta::TournamentMatch* tournament) {
    if (!IsAt(_equipmentScreen))
        UI::LoadoutBans::SetMatch(tournament);
    if (auto* screen = PrepareIfAvailable<UI::AbilitiesScreen>(_abilitiesScreen)) {
        screen->SetData(presetIndex, isSecond);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateOperatorsScreen(int presetIndex, const HeroData* recommended,
                                        const Meta::TournamentMatch* tournament) {
    if (!IsAt(_equipmentScreen))
        UI::LoadoutBans::SetMatch(tournament);
    if (auto* screen = Prepare<UI::OperatorsScreen>(_operatorsScreen)) {
        screen->SetData(presetIndex, recommended);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateEmotionsScreen(int presetIndex, HeroEmotionType emotionType) {
    if (auto* screen = PrepareIfAvailable<UI::EmotionsScreen>(_emotionsScreen)) {
        screen->SetData(presetIndex, emotionType);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateWeaponSkinScreen(const WeaponData& weapon) {
    if (auto* screen = PrepareIfAvailable<UI::WeaponSkinScreen>(_weaponSkinScreen)) {
        screen->SetData(weapon);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateCollectibleWeaponScreen(const WeaponData& weapon) {
    if (auto* screen = PrepareIfAvailable<UI::CollectibleWeaponScreen>(_collectibleWeaponScreen)) {
        screen->SetData(weapon);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateOperatorSkinScreen(const HeroData& hero) {
    if (auto* screen = PrepareIfAvailable<UI::OperatorSkinScreen>(_operatorSkinScreen)) {
        screen->SetData(hero);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateHatsScreen(const HeroData& hero) {
    if (auto* screen = Prepare<UI::HatsScreen>(_hatsScreen)) {
        screen->SetData(hero);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateWeaponModulesScreen(const WeaponData& weapon, int slotIndex) {
    if (auto* screen = PrepareIfAvailable<UI::WeaponModulesScreen>(_weaponModulesScreen)) {
        screen->SetData(weapon, slotIndex);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateWeaponModulesScreen(Data::WeaponId weapon, Data::ModuleId module) {
    if (auto* screen = PrepareIfAvailable<UI::WeaponModulesScreen>(_weaponModulesScreen)) {
        screen->SetData(weapon, module);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateTalentsScreen(Data::HeroId heroId) {
    const HeroData* hero = HeroIdExtensions::GetData(heroId);
    if (auto* screen = hero ? PrepareIfAvailable<UI::TalentsScreen>(_talentsScreen) : nullptr) {
        screen->SetData(*hero);
        ChangeScreen(State(screen));
    }
}

} // namespace Game
