/*
 * Keeps what a character has found in a battle royale and hurts it while it is outside the safe
 * zone. A modificator adds the logic to a character. In the fixed step the host notes whether the
 * character is inside, then takes health according to the current phase. The loot and the zone
 * flag form one record that is sent over the network, and at death the host drops the box that was
 * handed over earlier.
 */
#include "characters/BattleRoyaleCharacterLogic.h"

#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/royale/SafeZone.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

namespace Game {

REFLECT(CharacterLogic::BattleRoyaleCharacterLogic, CharacterLogic::AbstractLogic)
REFLECT(SyncBattleRoyaleCharacterLogic, Vexnet::AbstractSyncComponent)
REFLECT(AddBattleRoyaleCharacterLogic, AbstractModificator)

void AddBattleRoyaleCharacterLogic::Modify(Character& character, int&) const {
    // The character ignores a second call, so applying the modificator twice leaves one logic.
    character.AddBattleRoyaleLogic();
}

namespace CharacterLogic {

void BattleRoyaleCharacterLogic::SyncData::Fields(Vexnet::Wire& wire) {
    wire.Bool(inSafeZone);
    // The same code writes and reads. A writer sends whether there are perks; a reader has its own
    // answer replaced by the one received, and so clears its list when none are sent. An empty
    // list costs just this flag.
    bool isThere = !currentPerks.empty();
    wire.Bool(isThere);
    if (isThere)
        wire.Elements(currentPerks, MAXIMUM_PERK_COUNT, [&](UniversalLootId& perk) { perk.Fields(wire); });
    else
        currentPerks.clear();
    // The order of the three is part of the wire layout. Each goes out as a flag, followed by the
    // id only if it is valid; a reader resets those that are missing.
    for (UniversalLootId* loot : {&PrimaryWeaponLootId, &SecondaryWeaponLootId, &AbilityLootId}) {
        isThere = loot->IsValidValue();
        wire.Bool(isThere);
        if (isThere)
            loot->Fields(wire);
        else
            *loot = {};
    }
}

bool BattleRoyaleCharacterLogic::SyncData::IsDifferent(const SyncData& other) const {
    return inSafeZone != other.inSafeZone || PrimaryWeaponLootId != other.PrimaryWeaponLootId ||
           SecondaryWeaponLootId != other.SecondaryWeaponLootId || AbilityLootId != other.AbilityLootId ||
           currentPerks.size() != other.currentPerks.size();
}

bool BattleRoyaleCharacterLogic::GotValidLoot() const {
    // Perks do not count here: a character with perks alone has no valid loot by this test.
    return syncData.PrimaryWeaponLootId.IsValidValue() || syncData.SecondaryWeaponLootId.IsValidValue() ||
           syncData.AbilityLootId.IsValidValue();
}

void BattleRoyaleCharacterLogic::OnAwake(Character& character) {
    AbstractLogic::OnAwake(character);
    // Gives null if the match is played by other rules, and ServerUpdate then does nothing.
    _gameLogic = dynamic_cast<const BattleRoyaleGameLogic*>(BattleManager::Instance()->GameLogic());
}

void BattleRoyaleCharacterLogic::SetPostMortemBox(BattleRoyale::PostMortemBox& box) {
    // The link goes both ways, and the box is held by a plain pointer, so it must still exist when
    // the character dies.
    _postMortemBox = &box;
    box.Owner = _c;
}

void BattleRoyaleCharacterLogic::OnDeath(const Health::DeathInfo&) {
    if (Vexnet::NetworkEnviroment::IsHost() && _postMortemBox)
        _postMortemBox->Drop();
}

void BattleRoyaleCharacterLogic::ServerUpdate(bool) {
    if (!_gameLogic)
        return;
    // Must come before the damage, which reads this flag; the other way round it would go by the
    // place of the step before.
    syncData.inSafeZone = _gameLogic->SafeZone().Contains(_c->WorldPosition());
    UpdateZoneDamage(Engine::Time::FixedDeltaTime());
}

void BattleRoyaleCharacterLogic::UpdateZoneDamage(float passed) {
    if (syncData.inSafeZone || BattleManager::Instance()->IsGameFinished) { // it takes nobody's victory
        // Back inside, the fraction saved up is forgotten, so the next stay outside starts from
        // zero.
        _acommulatedZoneDmg = 0;
        return;
    }
    const BattleRoyaleData::PhaseSettings& phase = _gameLogic->CurrentPhaseSettings();
    Health& health = *_c->Health();
    // The percent is used as a plain factor: 0.05 with a maximum of 200 gives 10 points a second.
    // Otherwise the phase states the points directly.
    const float perSecond =
        phase.usePercentDamage ? phase.zoneDamagePercent * static_cast<float>(health.GetMaxValue()) : phase.zoneDPS;
    _acommulatedZoneDmg += perSecond * passed;
    // Health is a whole number, so the fraction is carried over. At 1.5 points a step the first
    // step takes 1 and keeps 0.5; the second reaches 2.0, takes 2 and keeps 0. Without the carry,
    // rates below one point a step would do no harm at all.
    const int whole = static_cast<int>(_acommulatedZoneDmg);
    _acommulatedZoneDmg -= static_cast<float>(whole);
    // Steps without a whole point leave the health alone. The damage has no dealer, so no
    // character is credited with it.
    if (whole > 0)
        health.SetValue(health.GetValue() - whole, {nullptr, DamageType::Radiation});
}

void BattleRoyaleCharacterLogic::UpdateSelectedLoot(const UniversalLootId& lootId) {
    const Loot::ILootData* loot = lootId.GetData();
    // An id without data has no type to sort it by, so it is logged and what the character has
    // stays as it was.
    if (!loot) {
        Engine::Log::Error("{0} {1}: Loot data is null! LoodId:{2} type:{3}", GetSceneObject().name,
                           "UpdateSelectedLoot", lootId.id, Engine::EnumName(lootId.type));
        return;
    }
    switch (loot->Type()) {
    case Loot::LootType::Ability:
        syncData.AbilityLootId = lootId;
        break;
    case Loot::LootType::PrimaryWeapon:
        syncData.PrimaryWeaponLootId = lootId;
        break;
    case Loot::LootType::SecondaryWeapon:
        syncData.SecondaryWeaponLootId = lootId;
        break;
    case Loot::LootType::Perk:
        // Perks add up, while the kinds above replace each other. The limit is the same one that
        // the wire uses for the list: the 32nd perk is still taken, the 33rd is logged and
        // dropped.
        if (std::ssize(syncData.currentPerks) < SyncData::MAXIMUM_PERK_COUNT)
            syncData.currentPerks.push_back(lootId);
        else
            Engine::Log::Error("Error when adding perk lootId. Maximum perk count reached!");
        break;
    default:
        break;
    }
}

} // namespace CharacterLogic
} // namespace Game
