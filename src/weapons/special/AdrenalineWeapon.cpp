/*
 * Gives the user a buff after a delay and, if a debuff is set, a hangover once the buff has ended.
 * MakeAttack starts one routine per use, on the host only. The routine runs on the battle manager
 * and can outlast both weapon and user, so it checks them again after each wait. Uses that follow
 * while an effect lasts raise a count, which picks how long and strong the hangover will be.
 */
#include "weapons/special/AdrenalineWeapon.h"

#include "abilities/AbstractAbility.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/MovementLogic.h"
#include "config/ids/IdExtensions.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(EmptyWeapon, AbstractWeapon)
REFLECT(AdrenalineWeapon, AbstractWeapon, FIELD(_delay), FIELD(_buffId), FIELD(_debuffId), FIELD(_standUpOnUse),
        FIELD(_hangoverStackDurationMul), FIELD(_hangoverStackValueMul))

namespace {

bool CanFeelIt(const Character* owner) {
    // Someone without fall logic counts as standing.
    return owner && owner->buffLogic && !owner->Health()->IsDead && !(owner->fallLogic && owner->fallLogic->IsFell());
}

bool HasBuffLike(const Character& owner, Data::BuffId id) {
    const BuffData* data = BuffIdExtensions::GetData(id);
    // The whole family counts, so a different buff of the same kind is enough.
    return data && owner.buffLogic->HasActiveBuff(data->family);
}

float Pick(const std::vector<float>& mults, std::size_t count) {
    // Counts beyond the list take its last entry: with 1, 1.5 and 2, a count of 5 gives 2.
    return mults.empty() ? 1 : mults[std::min(count, mults.size() - 1)];
}

} // namespace

void AdrenalineWeapon::OnSpawn(const Order& order, const Game::WeaponData&) {
    if (order.abilityOwner)
        for (const AbilityData::UpgradeModifier* modifier : order.abilityOwner->UpgradeModifiers())
            if (modifier->type == AbilityData::UpgradeModifier::Type::BuffUpgrade)
                _buffUpgrades.Add(modifier->buffId, modifier->buffUpgrades);
    if (!HasDebuff())
        return;
    _hangoverDuration.type = BuffUpgrade::Type::DurationMultiplier;
    _hangoverValue.type = BuffUpgrade::Type::MultMultiplier;
    // 1 is neutral for a multiplier; UseAdrenaline sets the real values when the hangover comes.
    _hangoverDuration.value = _hangoverValue.value = 1;
    _buffUpgrades.Add(_debuffId, _hangoverDuration);
    _buffUpgrades.Add(_debuffId, _hangoverValue);
}

void AdrenalineWeapon::MakeAttack(Character* owner, GameTime) {
    if (NetworkEnviroment::IsHost())
        BattleManager::Instance()->StartRoutine(UseAdrenaline(owner));
}

float AdrenalineWeapon::Apply(Character& owner, Data::BuffId id) const {
    const BuffUpgrades::List* upgrades = _buffUpgrades.Get(id);
    return owner.buffLogic->ApplyBuff(id, {&owner}, upgrades ? *upgrades : BuffUpgrades::List());
}

bool AdrenalineWeapon::IsStillOn(const Character& owner) const {
    return owner.Health()->IsCapable() && CanFeelIt(&owner) &&
           owner.buffLogic->HasActiveBuff(BuffData::Family::Adrenaline);
}

Engine::Routine AdrenalineWeapon::UseAdrenaline(Character* owner) {
    const Engine::Ref<AdrenalineWeapon> self(this);
    const Engine::Ref<Character> user(owner);
    co_await Engine::Seconds(_delay);
    if (!self || !CanFeelIt(user.Get()))
        co_return;
    // Asked before the new buff is applied, since afterwards the answer would be yes each time.
    // The first use counts 0, the next ones during buff or debuff 1 and 2, and a use after both
    // have worn off 0 again.
    const bool isFurther = HasBuffLike(*user, _buffId) || (HasDebuff() && HasBuffLike(*user, _debuffId));
    _hangoverStackCount = isFurther ? static_cast<std::uint8_t>(_hangoverStackCount + 1) : std::uint8_t{0};
    // Picked now and kept in the routine, because another use may raise the count during the wait.
    const float durationMul = Pick(_hangoverStackDurationMul, _hangoverStackCount);
    const float valueMul = Pick(_hangoverStackValueMul, _hangoverStackCount);
    const GameTime end =
        NetworkEnviroment::TimeManager().ConvertToGameTime(NetworkEnviroment::Now(), Apply(*user, _buffId));
    if (_standUpOnUse)
        user->movement->sync.isCrouching = false;
    if (!HasDebuff())
        co_return;
    // Ends early if the buff is lost or the user falls or dies.
    while (user && NetworkEnviroment::Now() < end && IsStillOn(*user)) {
        co_await Engine::NextFrame();
        if (!self)
            co_return;
    }
    if (!CanFeelIt(user.Get()))
        co_return;
    // Written only now: the weapon has a single pair of these for all its uses, and routines may
    // overlap.
    _hangoverDuration.value = durationMul;
    _hangoverValue.value = valueMul;
    Apply(*user, _debuffId);
}

} // namespace Game
