#include "progression/quests/QuestCounter.h"

#include "characters/input/PlayerActionInputType.h"
#include "config/model/ContentCheck.h"
#include "engine/base/Digest.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(QuestCounter::KillModifier, Engine::NoBase, FIELD(damageType), FIELD(heroId), FIELD(hatIds), FIELD(moneyCase),
        FIELD(enemyWeaponClass), FIELD(enemyHeroId), FIELD(enemyHatIds), FIELD(enemyMoneyCase), FIELD(zombie),
        FIELD(streak), FIELD(targetIsInSmoke), FIELD(rewardEntireTeam), FIELD(enemyAttackedByClanMember),
        FIELD(controllableDriverClanMember), FIELD(controllableClanAllSeats), FIELD(levelId), FIELD(zombieId),
        FIELD(enemyControllableTypes))
REFLECT(QuestCounter::LaunchRouletteModifier, Engine::NoBase, FIELD(successRingsCountThreshold))
REFLECT(QuestCounter::KillWithEachPresetModifier, Engine::NoBase, FIELD(killsCount))
REFLECT(QuestCounter::EarnPatchModifier, Engine::NoBase, FIELD(patchId))
REFLECT(QuestCounter::AssistModifier, Engine::NoBase, FIELD(heroId))
REFLECT(QuestCounter::OnlineMatchFinishedModifier, Engine::NoBase, FIELD(win), FIELD(streak), FIELD(clanSquad),
        FIELD(enemyClanSquad), FIELD(minScore), FIELD(levelId), FIELD(minSquadSize), FIELD(primaryWeaponClass),
        FIELD(secondaryWeaponClass), FIELD(heroId), FIELD(heroSkinId), FIELD(abilityId))
REFLECT(QuestCounter::BuyItemModifier, Engine::NoBase, FIELD(weaponClass), FIELD(weaponId), FIELD(heroId),
        FIELD(abilityId), FIELD(productPlacementId), FIELD(level))
REFLECT(QuestCounter::EquipmentChangedModifier, Engine::NoBase, FIELD(primaryWeaponClass), FIELD(secondaryWeaponClass),
        FIELD(heroId), FIELD(abilityId))
REFLECT(QuestCounter::MetaRequestSentModifier, Engine::NoBase, FIELD(type))
REFLECT(QuestCounter::QuestSecretSentModifier, Engine::NoBase, FIELD(_secret))

void QuestCounter::QuestSecretSentModifier::AfterFieldsRead() {
    const std::vector<std::uint8_t> letters = Engine::FromBase64(_secret);
    secret.assign(letters.rbegin(), letters.rend());
}

REFLECT(QuestCounter::DivisionReachedModifier, Engine::NoBase, FIELD(division))
REFLECT(QuestCounter::GameActionModifier, Engine::NoBase, FIELD(type), FIELD(controllableType))
REFLECT(QuestCounter::MoneyCaseHoldTimeModifier, Engine::NoBase, FIELD(primaryWeaponClass), FIELD(secondaryWeaponClass),
        FIELD(heroId), FIELD(heroSkinId), FIELD(abilityId), FIELD(streak), FIELD(levelId))
REFLECT(QuestCounter::EnterControllableModifier, Engine::NoBase, FIELD(type))
REFLECT(QuestCounter::MatchLeaderModifier, Engine::NoBase, FIELD(metric))
REFLECT(QuestCounter::QuestCompletedModifier, Engine::NoBase, FIELD(type), FIELD(questId))
REFLECT(QuestCounter::QuestReadyModifier, Engine::NoBase, FIELD(type), FIELD(questId))
REFLECT(QuestCounter::OnlineMatchKillsModifier, Engine::NoBase, FIELD(minKills), FIELD(win), FIELD(streak),
        FIELD(minSquadSize), FIELD(damageType), FIELD(weaponClass), FIELD(heroId), FIELD(moneyCase),
        FIELD(enemyWeaponClass), FIELD(enemyHeroId), FIELD(enemyAttackedByClanMember), FIELD(enemyMoneyCase),
        FIELD(zombie), FIELD(levelId))
REFLECT(QuestCounter::CompleteZombieBossModifier, Engine::NoBase, FIELD(zombieId))
REFLECT(QuestCounter::DistanceTravelledModifier, Engine::NoBase, FIELD(type))
REFLECT(QuestCounter::FinishOnPositionModifier, Engine::NoBase, FIELD(minPosition))
REFLECT(QuestCounter::ItemUpgradedModifier, Engine::NoBase, FIELD(itemType))
REFLECT(QuestCounter::CurrencySpentModifier, Engine::NoBase, FIELD(priceType))
REFLECT(QuestCounter::ItemListClaimedModifier, Engine::NoBase, FIELD(listIds))
REFLECT(QuestCounter::TotalCurrencyEarnedModifier, Engine::NoBase, FIELD(priceType))
REFLECT(QuestCounter::ZombieModeLevelPassedModifier, Engine::NoBase, FIELD(level))
REFLECT(QuestCounter::BattleRoyaleBoxesOpenedModifier, Engine::NoBase, FIELD(boxType))
REFLECT(QuestCounter::QuestsFromPoolCompletedModifier, Engine::NoBase, FIELD(questsPoolId))
REFLECT(QuestCounter, Engine::NoBase, FIELD(type), FIELD(threshold), FIELD(isLimited), FIELD(limit),
        FIELD(killModifier), FIELD(launchRouletteModifier), FIELD(killWithEachPresetModifier), FIELD(earnPatchModifier),
        FIELD(assistModifier), FIELD(onlineMatchFinishedModifier), FIELD(buyItemModifier),
        FIELD(equipmentChangedModifier), FIELD(metaRequestSentModifier), FIELD(questSecretSentModifier),
        FIELD(divisionReachedModifier), FIELD(gameActionModifier), FIELD(moneyCaseHoldTimeModifier),
        FIELD(enterControllableModifier), FIELD(matchLeaderModifier), FIELD(questCompletedModifier),
        FIELD(questReadyModifier), FIELD(onlineMatchKillsModifier), FIELD(completeZombieBossModifier),
        FIELD(distanceTravelledModifier), FIELD(isFirstInMatch), FIELD(collectibleItems),
        FIELD(characterRelationsTypes), FIELD(finishOnPositionModifier), FIELD(itemUpgradedModifier),
        FIELD(currencySpentModifier), FIELD(itemListClaimedModifier), FIELD(totalCurrencyEarnedModifier),
        FIELD(zombieModeLevelPassedModifier), FIELD(battleRoyaleBoxesOpenedModifier),
        FIELD(questsFromPoolCompletedModifier))

namespace {

// Whoever counts one of these (servers/meta/operations/QuestCounts.cpp) takes it out of this list. A test finds what is in neither.
const Data::ContentCheck countedConditions(+[](const QuestCounter& counter, std::string& message) {
    using enum QuestCounter::LeaderMetricType;
    const QuestCounter::KillModifier& kill = counter.killModifier;
    const QuestCounter::LeaderMetricType metric = counter.matchLeaderModifier.metric;
    const std::pair<const char*, bool> uncounted[] = {
        {"isLimited", counter.isLimited},
        {"killModifier.streak", kill.streak},
        {"killModifier.rewardEntireTeam", kill.rewardEntireTeam},
        {"killModifier.enemyAttackedByClanMember", kill.enemyAttackedByClanMember},
        {"killModifier.controllableDriverClanMember", kill.controllableDriverClanMember},
        {"killModifier.controllableClanAllSeats", kill.controllableClanAllSeats},
        {"onlineMatchFinishedModifier.clanSquad", counter.onlineMatchFinishedModifier.clanSquad},
        {"onlineMatchFinishedModifier.enemyClanSquad", counter.onlineMatchFinishedModifier.enemyClanSquad},
        {"onlineMatchKillsModifier.enemyAttackedByClanMember",
         counter.onlineMatchKillsModifier.enemyAttackedByClanMember},
        {"moneyCaseHoldTimeModifier.streak", counter.moneyCaseHoldTimeModifier.streak},
        {"matchLeaderModifier.metric", metric != None && metric != TotalKills && metric != Assists && metric != MVP}};
    for (const auto& [name, isAsked] : uncounted)
        if (isAsked) {
            message = Engine::Format("no server counts {0}, so all would count", name);
            return false;
        }
    return true;
});

} // namespace

} // namespace Game
