/*
 * Adds one spawner per taunt to a battle, starts the battle and has each character perform the
 * taunt that it is named after. Awake has to place the spawners and hand them over before it
 * activates the battle manager. PlayTaunts then waits for the characters, and finds each one's
 * taunt again by its displayed name alone.
 */
#include "devtools/scenes/TauntsTester.h"

#include "battle/BattleManager.h"
#include "battle/CharacterSpawner.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/EmotionsLogic.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "core/text/TextsManager.h"
#include "core/util/ReflectionUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "progression/ProgressionConfigs.h"

#include <algorithm>

using namespace Game;

REFLECT(TauntsTester, Engine::Component, FIELD(_battleManager), FIELD(_template), FIELD(_tauntPlayTime), FIELD(_teamId),
        FIELD(_rowEntitiesAmount), FIELD(_rowOffset), FIELD(_colOffset))

void TauntsTester::Awake() {
    _taunts = HeroEmotionsDataCollection::Instance().GetTaunts();
    std::ranges::sort(_taunts, std::greater(), [](const HeroEmotionData* taunt) { return taunt->TauntType(); });
    std::vector<CharacterSpawner*> spawners = _battleManager->Spawners();
    // Spawners that the battle already had stay in front and are left out of the place: with 2 of
    // them, the first taunt gets 2 - 2 = 0.
    for (const HeroEmotionData* taunt : _taunts)
        spawners.push_back(AddSpawner(*taunt, static_cast<int>(spawners.size() - _battleManager->Spawners().size())));
    // Counted before the list is moved away below, and with the earlier spawners included, since
    // PlayTaunts waits for their characters too.
    _charactersAmount = spawners.size();
    // Otherwise only content says where a battle begins.
    Utils::Reflection::ReflectionUtils::SetFieldValue(*_battleManager, Utils::Reflection::ReflectionPath({"_spawners"}),
                                                      std::move(spawners));
    _battleManager->SetObjectActive(true);
}

CharacterSpawner* TauntsTester::AddSpawner(const HeroEmotionData& taunt, int place) {
    const EmptyAccountConfig& config = EmptyAccountConfig::Instance();
    CharacterSpawner& spawner = Engine::Instantiate(*_template, &_battleManager->GetTransform());
    // With 5 to a row, place 7 is column 2 of row 1, and subtracting 5 / 2 = 2 puts it in the
    // middle. The row length must not be 0.
    const int column = place % _rowEntitiesAmount, row = place / _rowEntitiesAmount;
    spawner.GetTransform().SetLocalPosition(_rowOffset * static_cast<float>(column - _rowEntitiesAmount / 2) +
                                            _colOffset * static_cast<float>(row));
    spawner.GetTransform().SetLocalRotation({});
    spawner.GetSceneObject().name = "Spawner_" + taunt.Name();
    spawner.teamId = _teamId;
    spawner.spawnData.customName = GetPlayerName(taunt);
    spawner.spawnData.hero = {.id = config.defaultOperatorId, .level = 1, .skinId = config.defaultOperatorSkinId};
    spawner.spawnData.primaryWeapon.id = config.defaultWeaponId;
    spawner.spawnData.firstAbility.id = config.defaultAbilityId;
    return &spawner;
}

Engine::Routine TauntsTester::PlayTaunts() {
    while (_battleManager->Characters().size() < _charactersAmount)
        co_await Engine::NextFrame();
    co_await Engine::Seconds(_tauntPlayTime);
    for (Character* character : _battleManager->Characters()) {
        // Names have to differ between taunts, as the first match wins. A character whose name
        // fits no taunt is passed over.
        const auto taunt = std::ranges::find(_taunts, character->battleLogic->playerName,
                                             [](const HeroEmotionData* data) { return GetPlayerName(*data); });
        if (taunt != _taunts.end())
            CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion((*taunt)->HeroEmotionId(), character);
    }
}

std::string TauntsTester::GetPlayerName(const HeroEmotionData& taunt) {
    return TextsManager::GetText(taunt.Name());
}
