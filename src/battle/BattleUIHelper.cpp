/*
 * Brings offers of presets and loot to whoever listens, and keeps the countdown to the next life.
 * Both ways to offer a preset end in the same Offer, which sets the time, marks the offer as
 * waiting and raises OnSelectPreset. Update then opens the choice once the player is dead, counts
 * down, and reports the end when he lives again.
 */
#include "battle/BattleUIHelper.h"

#include "abilities/AbstractAbility.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/loot/UniversalLootId.h"
#include "core/settings/LocalSettings.h"
#include "engine/world/Time.h"
#include "session/GameMessages.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <utility>

namespace Game {

namespace {

// Loot without data counts as not carried. Loot that is neither weapon nor ability counts as
// carried, as does an ability when the first place holds none to compare. The lambda reads loot,
// so it may be called only after the null check.
bool Carries(const Character& character, const UniversalLootId& id) {
    const Loot::ILootData* loot = id.GetData();
    const auto isInHand = [&](const AbstractWeapon* weapon) {
        return weapon && weapon->Id == loot->Weapon().id;
    };
    if (!loot)
        return false;
    if (loot->Type() == Loot::LootType::PrimaryWeapon)
        return isInHand(character.weapon->PrimaryWeapon());
    if (loot->Type() == Loot::LootType::SecondaryWeapon)
        return isInHand(character.weapon->SecondaryWeapon());
    const AbstractAbility* ability = character.firstAbility ? character.firstAbility->Ability() : nullptr;
    return loot->Type() != Loot::LootType::Ability || !ability || ability->Id() == loot->Ability().id;
}

} // namespace

// Also true while there is no local character at all, since IsLocalPlayerAlive is false then.
bool BattleUIHelper::IsSelectingPreset() const {
    return !BattleManager::Instance()->IsLocalPlayerAlive() && !LocalSettings::Instance().IsSpectator;
}

void BattleUIHelper::HandleSelectPreset(const SelectPresetMessage& message) {
    const float respawnDelay = BattleManager::Instance()->GameLogic()->RespawnDelay() + message.selectPresetPenalty;
    // The time on the way has already passed for the player. A delay of 5 with a penalty of 2,
    // sent 0.2 seconds ago, leaves 6.8, to which Offer adds its 0.3.
    const GameTime onTheWay = Vexnet::NetworkEnviroment::Now() - GameTime::Milliseconds(message.time);
    Offer(respawnDelay - onTheWay.InSeconds(), message.GetData());
}

void BattleUIHelper::HandleSelectLoot(const SelectLootMessage& message) {
    Offer(message.GetData());
}

void BattleUIHelper::HandleOfflineSelectPreset(float respawnDelay, const BattleManager::Player& player,
                                               Character* killer) {
    Offer(respawnDelay, SelectPresetMessage::CreateDataForPlayer(player, killer));
}

void BattleUIHelper::Offer(float respawnDelay, const PresetChoice& data) {
    constexpr float moment = 0.3f; // in which the character appears
    SelectPresetTime = respawnDelay + moment;
    _isChoiceOffered = true;
    LastOffer = data;
    OnSelectPreset.Raise(data);
}

// Of what he has found, only that is shown which he still carries.
void BattleUIHelper::Offer(LootChoice loot) {
    if (const Character* character = BattleManager::Instance()->LocalCharacter())
        std::erase_if(loot.currentLoot, [character](const UniversalLootId& id) { return !Carries(*character, id); });
    OnSelectLoot.Raise(loot);
}

void BattleUIHelper::Update() {
    if (IsSelectingPreset()) {
        // A server's offer may be here before the death is shown.
        _isChoiceOpen |= std::exchange(_isChoiceOffered, false);
        SelectPresetTime = std::max(0.0f, SelectPresetTime - Engine::Time::DeltaTime());
    } else if (std::exchange(_isChoiceOpen, false)) {
        // The flag is cleared in the same step that tests it, so the end is told once for each
        // opened choice.
        OnSelectPresetFinished.Raise();
    }
}

} // namespace Game
