/*
 * Opens the pages on which a preset and its weapons, operators and looks are chosen, handing each
 * page the preset, item or slot that it is to show. The weapon, ability and operator pages share
 * the tournament match kept in UI::LoadoutBans with the equipment screen. Whoever opens the first
 * of these pages sets that match, and it has to be set before the page opens.
 */
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "ui/framework/ScreenPlaces.h"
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
    // Set for null too, so that the match of an earlier visit doesn't linger when the screen is
    // opened outside a tournament.
    UI::LoadoutBans::SetMatch(tournament);
    ActivateIfAvailable(_screens->equipmentScreen);
}

void UIManager::ActivateWeaponsScreen(int presetIndex, bool isSecondary, const WeaponData* recommended,
                                      const Meta::TournamentMatch* tournament) {
    // From the equipment screen the match is already set, and the argument is ignored: a null
    // passed there doesn't lift the bans. From elsewhere the argument replaces what was set
    // before.
    if (!IsAt(_screens->equipmentScreen))
        UI::LoadoutBans::SetMatch(tournament);
    Open<UI::WeaponsScreen>(presetIndex, isSecondary, recommended);
}

void UIManager::ActivateAbilitiesScreen(int presetIndex, bool isSecond, const Meta::TournamentMatch* tournament) {
    if (!IsAt(_screens->equipmentScreen))
        UI::LoadoutBans::SetMatch(tournament);
    Open<UI::AbilitiesScreen>(presetIndex, isSecond);
}

void UIManager::ActivateOperatorsScreen(int presetIndex, const HeroData* recommended,
                                        const Meta::TournamentMatch* tournament) {
    // The same rule as for weapons: the equipment screen's match stays in force.
    if (!IsAt(_screens->equipmentScreen))
        UI::LoadoutBans::SetMatch(tournament);
    if (auto* screen = Prepare<UI::OperatorsScreen>(_screens->operatorsScreen)) {
        screen->SetData(presetIndex, recommended);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateEmotionsScreen(int presetIndex, HeroEmotionType emotionType) {
    Open<UI::EmotionsScreen>(presetIndex, emotionType);
}

void UIManager::ActivateWeaponSkinScreen(const WeaponData& weapon) {
    Open<UI::WeaponSkinScreen>(weapon);
}

void UIManager::ActivateCollectibleWeaponScreen(const WeaponData& weapon) {
    Open<UI::CollectibleWeaponScreen>(weapon);
}

void UIManager::ActivateOperatorSkinScreen(const HeroData& hero) {
    Open<UI::OperatorSkinScreen>(hero);
}

void UIManager::ActivateHatsScreen(const HeroData& hero) {
    if (auto* screen = Prepare<UI::HatsScreen>(_screens->hatsScreen)) {
        screen->SetData(hero);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateWeaponModulesScreen(const WeaponData& weapon, int slotIndex) {
    Open<UI::WeaponModulesScreen>(weapon, slotIndex);
}

// For callers that hold ids instead of loaded data; the module takes the place of the slot index.
void UIManager::ActivateWeaponModulesScreen(Data::WeaponId weapon, Data::ModuleId module) {
    Open<UI::WeaponModulesScreen>(weapon, module);
}

void UIManager::ActivateTalentsScreen(Data::HeroId heroId) {
    // An id without data gives null, and then nothing opens, since the screen takes the hero by
    // reference.
    if (const HeroData* hero = HeroIdExtensions::GetData(heroId))
        Open<UI::TalentsScreen>(*hero);
}

} // namespace Game
