/*
 * Carries the wounds, death and return of one character into the match. On the host it listens to
 * the health and passes each loss on to the statistics of both sides, the dealer's abilities and
 * the game rules. A death is counted for analytics on the devices of those concerned, while the
 * host alone rebuilds the lists of enemies and targets, logs the kill and switches the battle
 * entity off after a delay. A revival switches the entity on again.
 */
#include "characters/BattleLogic.h"

#include "analytics/BattleAnalytics.h"
#include "analytics/BattleStatHelper.h"
#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/CatchUp.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/input/CharacterInputSequence.h"

namespace Game::CharacterLogic {

using Vexnet::NetworkEnviroment;

REFLECT(BattleLogic, AbstractLogic, FIELD(_battleEntityDisableDelay), FIELD(_isNPC), FIELD(playerName),
        FIELD(spawnData))

void BattleLogic::SyncDataBasic::Fields(Vexnet::Wire& wire) {
    // The order of these calls is the layout on the wire, so both ends must have the same one.
    wire.Bool(isActiveAvatar);
    wire.Bool(isBlobVisible);
}

void BattleLogic::ProcessPlayerKill(Character* victim) {
    if (victim)
        OnPlayerKill.Raise(victim);
}

void BattleLogic::OnStart(int&) {
    // Only the host subscribes, so damage is tracked in one place and not again on each device
    // that sees the health change.
    if (NetworkEnviroment::IsHost())
        _c->Health()->onValueChanged.Add(this, &BattleLogic::OnHealthChanged);
    // The sequence is emptied only if the spawn data asks for it; otherwise its content is kept.
    if (spawnData.inputSequence && spawnData.overrideInputSequence)
        spawnData.inputSequence->Clear();
    // The player's other characters start hidden, and their entity is off too, so that they take
    // no part in the battle.
    if (!sync.isActiveAvatar) {
        _c->SetActive(false);
        _c->BattleEntity()->SetEnabled(false);
    }
}

void BattleLogic::OnHealthChanged(const Health::ChangeInfo& change) {
    // Healing is not damage, but it still goes on to the low health check below, since it can end
    // that state.
    if (!change.increased)
        TrackDamage(change);
    BattleManager::Instance()->GameLogic()->ChangeLowHealthStatus(*_c, _c->Health()->IsLow());
}

void BattleLogic::TrackDamage(const Health::ChangeInfo& change) {
    const int max = _c->Health()->GetMaxValue();
    // Statistics keep damage as a share of this character's full health: 25 points of 100 add
    // 0.25. The casts prevent an integer division, which would give 0 here, and a maximum of 0
    // gives 0 instead of a division by zero.
    const float share = max == 0 ? 0 : static_cast<float>(change.delta) / static_cast<float>(max);
    if (_c->Player && _c->Player->CurrentStats())
        _c->Player->CurrentStats()->IncomeDamage += share;
    const Character* dealer = change.impactDealer.character.Get();
    // Hurting one's own team earns no credit, though the victim's income above has counted it.
    if (dealer && dealer->Player && dealer->Player->CurrentStats() && dealer->Team() != _c->Team())
        dealer->Player->CurrentStats()->OutcomeManDamage += share;
    // The abilities get raw points, not the share, and no team is compared. A slot may be missing
    // or have no ability, hence the two null checks.
    if (dealer)
        for (AbstractAbility* ability : {dealer->firstAbility ? dealer->firstAbility->Ability() : nullptr,
                                         dealer->secondAbility ? dealer->secondAbility->Ability() : nullptr,
                                         dealer->dash ? dealer->dash->Ability() : nullptr})
            if (ability)
                ability->OnDealedDamage(change.delta);
    BattleManager::Instance()->GameLogic()->TrackDamage(change.delta, *_c, change.impactDealer);
}

void BattleLogic::OnDeath(const Health::DeathInfo& info) {
    using Utils::Analitycs::BattleAnalytics;
    const Character* dealer = info.damageDealer.character.Get();
    BattleManager& battle = *BattleManager::Instance();
    // Who comes back to a match has counted what was before. After the end nothing counts.
    const bool isCounted = !NetworkEnviroment::IsServer() && !TutorialLogic::Current() &&
                           !Vexnet::CatchUp::IsRunning() && !battle.IsGameFinished;
    // Kills are counted on the killer's device and deaths on the victim's; one device may do both.
    if (isCounted && dealer && dealer->battleLogic->isLocal)
        BattleAnalytics::TrackKill();
    if (isCounted && isLocal)
        BattleAnalytics::TrackDeath();
    if (!NetworkEnviroment::IsHost())
        return;
    battle.RebuildEnemies();
    battle.RebuildTargets();
    // The battle runs the routine because the character itself is soon switched off.
    battle.StartRoutine(DisableBattleEntity());
    battle.GameLogic()->TrackAndLogKill(*_c, info.damageDealer);
    if (!battle.IsGameFinished)
        Utils::Analitycs::BattleStatHelper::TrackKillStats(info, *_c);
}

Engine::Routine BattleLogic::DisableBattleEntity() {
    // The references are taken before the wait. Afterwards the character may be gone, so the rest
    // uses these locals and no member.
    const Engine::Ref<Game::BattleEntity> entity = _c->BattleEntity();
    const Engine::Ref<Game::Health> health = _c->Health();
    co_await Engine::Seconds(_battleEntityDisableDelay);
    // A character revived within the delay is no longer dead and keeps its entity on.
    if (entity && health && health->IsDead)
        entity->SetEnabled(false);
}

void BattleLogic::OnInjure(const Health::DeathInfo&) {
    // An injured character is still there but may no longer count as an enemy, so the list is
    // built anew; OnCure does the same on the way back.
    if (NetworkEnviroment::IsHost())
        BattleManager::Instance()->RebuildEnemies();
}

void BattleLogic::OnCure() {
    if (NetworkEnviroment::IsHost())
        BattleManager::Instance()->RebuildEnemies();
}

void BattleLogic::OnRevive() {
    if (!NetworkEnviroment::IsHost())
        return;
    sync.isBlobVisible = false;
    // Undoes what DisableBattleEntity did after the death.
    _c->BattleEntity()->SetEnabled(true);
}

} // namespace Game::CharacterLogic
