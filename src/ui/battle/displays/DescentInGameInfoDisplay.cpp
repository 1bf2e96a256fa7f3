#include "ui/battle/displays/DescentInGameInfoDisplay.h"

#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle/BattleUIHelper.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/ui/UIText.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <utility>

namespace Game::UI::GameScreenComponents {

REFLECT(DescentInGameInfoDisplay::PopupMessages, Engine::NoBase, FIELD(waveCleared), FIELD(newWave), FIELD(newWeapon),
        FIELD(newAbility), FIELD(evacuation), FIELD(evacuationEmergency))
REFLECT(DescentInGameInfoDisplay::InfoMessages, Engine::NoBase, FIELD(playerIsDown), FIELD(allyIsDown),
        FIELD(zombiesAlive), FIELD(waveIncoming))
REFLECT(DescentInGameInfoDisplay, AbstractInGameInfoDisplay, FIELD(_popupMessages), FIELD(_infoMessages))

void DescentInGameInfoDisplay::ManualUpdate(Character& target, bool immediately) {
    _gameLogic = dynamic_cast<const ZombieModeGameLogic*>(BattleManager::Instance()->GameLogic());
    if (!_gameLogic)
        return;
    if (!immediately)
        ShowInfoText(FindInfo(target));
    TellWaves();
    TellFinds(target);
    TellTime();
}

const std::string& DescentInGameInfoDisplay::FindInfo(const Character& target) const {
    if (IsPlayer(&target) && !target.Health()->IsCapable())
        return _infoMessages.playerIsDown;
    const bool isAllyDown = std::ranges::any_of(BattleManager::Instance()->Characters(), [](const Character* other) {
        return other->Team() != TeamId::ZOMBIE && !other->Health()->IsCapable();
    });
    return isAllyDown                 ? _infoMessages.allyIsDown
           : _gameLogic->WaveActive() ? _infoMessages.zombiesAlive
                                      : _infoMessages.waveIncoming;
}

void DescentInGameInfoDisplay::TellWaves() {
    if (const int wave = _gameLogic->Wave(); wave != _prevWave) {
        if (_prevWave != 0) {
            const std::string time =
                "<color=" + UIConfig::Instance().GreenColorHex() + ">" +
                Utils::TimeFormatter::FormatMinutesAndSeconds(Vexnet::NetworkEnviroment::Now().InWholeSeconds()) +
                "</color>";
            ShowPopupMessage(TextsManager::GetTextFormat(_popupMessages.waveCleared, _prevWave, time), false);
        }
        _prevWave = wave;
    }
    int& told = BattleManager::Instance()->BattleUIHelper().ToldWave;
    const int known = _gameLogic->WaveActive() ? _prevWave : _prevWave - 1;
    if (told >= 0 && known > told) // who comes in the middle of one sees them
        ShowPopupMessage(TextsManager::GetText(_popupMessages.newWave), false);
    told = std::max(told, known);
}

void DescentInGameInfoDisplay::TellFinds(const Character& target) {
    if (_gameLogic->Wave() == 0) // until the first state has come, he carries what he began with
        return;
    const AbstractAbility* ability = target.firstAbility ? target.firstAbility->Ability() : nullptr;
    const Gear gear{&target, target.weapon->PrimaryWeapon(), target.weapon->SecondaryWeapon(), ability,
                    ability ? AbilityIdExtensions::GetData(ability->Id()) : nullptr};
    const Gear before = std::exchange(_prevGear, gear);
    if (gear.owner != before.owner)
        return;
    const AbstractWeapon* found = gear.primaryWeapon != before.primaryWeapon       ? gear.primaryWeapon
                                  : gear.secondaryWeapon != before.secondaryWeapon ? gear.secondaryWeapon
                                                                                   : nullptr;
    if (const WeaponData* weapon = found ? WeaponIdExtensions::GetData(found->Id) : nullptr)
        ShowPopupMessage(TextsManager::GetTextFormat(_popupMessages.newWeapon, weapon->GetFullFormattedName(false)),
                         true);
    if (gear.ability != before.ability && gear.abilityData && before.abilityData)
        ShowPopupMessage(TextsManager::GetTextFormat(_popupMessages.newAbility, gear.abilityData->GetFormatedName(),
                                                     before.abilityData->GetFormatedName()),
                         true);
}

void DescentInGameInfoDisplay::TellTime() {
    constexpr int emergencyMinutes = 5;
    constexpr GameTime minute = GameTime::Seconds(60);
    const GameTime left = _gameLogic->GetRemainingTime();
    const GameTime before = std::exchange(BattleManager::Instance()->BattleUIHelper().WarnedTimeLeft, left);
    if (left < minute && before >= minute)
        ShowPopupMessage(TextsManager::GetTextFormat(_popupMessages.evacuation, left.InWholeSeconds()), false);
    else if (left < minute * emergencyMinutes && before >= minute * emergencyMinutes)
        ShowPopupMessage(
            TextsManager::GetTextFormat(_popupMessages.evacuationEmergency, left.InWholeSeconds() / 60 + 1,
                                        Utils::TimeFormatter::FormatMinutesAndSeconds(_gameLogic->GameDuration())),
            false);
}

} // namespace Game::UI::GameScreenComponents
