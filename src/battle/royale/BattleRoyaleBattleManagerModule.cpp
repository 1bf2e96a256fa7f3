#include "battle/royale/BattleRoyaleBattleManagerModule.h"

#include "battle/BattlePlayer.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"

namespace Game::BattleRoyale {

using Vexnet::NetworkEnviroment;

REFLECT(BattleRoyaleBattleManagerModule, BattleManagerModuleBehaviour)

namespace {

template <class Id>
std::string NameOf(Id id) {
    const Data::AbstractDataCollection* collection = Id::DataCollection();
    return collection ? collection->GetElementNameByValue(id.Value(), false) : std::string();
}

} // namespace

void BattleRoyaleBattleManagerModule::ProcessMapLoaded(const MatchInfo& match) {
    _battleRoyaleData = BattleRoyaleIdExtensions::GetData(match.battleRoyaleId);
    _battleRoyaleGameLogic = dynamic_cast<BattleRoyaleGameLogic*>(BattleManager::Instance()->GameLogic());
    if (!_battleRoyaleData) {
        Engine::Log::Error("The match names no known season of battle royale: {0}", match.battleRoyaleId.Value());
        _battleRoyaleData = BattleRoyaleDataCollection::Instance().GetItems<BattleRoyaleData>().front();
    }
    if (!_battleRoyaleGameLogic) {
        Engine::Log::Error("The level {0} is none of a battle royale", match.LevelId);
        return;
    }
    _battleRoyaleGameLogic->SetupData(_battleRoyaleData);
}

void BattleRoyaleBattleManagerModule::ProcessMatchLoadingFinished(const MatchInfo&) {
    if (!NetworkEnviroment::IsHost())
        return;
    for (const auto& player : BattleManager::Instance()->GetPlayers())
        player->avatars[0]->GetSceneObject().AddComponent<LootBoxErrorDataLogger>().Initialize(*player->avatars[0]);
}

void BattleRoyaleBattleManagerModule::SpawnCharacters(const Players& players, const MatchInfo& match) {
    if (!_battleRoyaleGameLogic)
        return;
    _battleRoyaleGameLogic->CommonInit();
    _battleRoyaleGameLogic->InitLootBoxPositions();
    _battleRoyaleGameLogic->InitCarsPositions();
    _battleRoyaleGameLogic->LootManager()->SpawnLoot(match, *_battleRoyaleData);
    _battleRoyaleGameLogic->SetupStartPositions(players);
    for (const auto& player : players)
        HandleCharacter(*player->avatars[0]);
}

void BattleRoyaleBattleManagerModule::ClientSpawnCharacters(const std::vector<std::vector<Character*>>& characters,
                                                            const MatchInfo& match) {
    if (!_battleRoyaleGameLogic)
        return;
    _battleRoyaleGameLogic->CommonInit();
    _battleRoyaleGameLogic->LootManager()->SpawnLoot(match, *_battleRoyaleData);
    for (const std::vector<Character*>& ofPlayer : characters)
        HandleCharacter(*ofPlayer[0]);
}

void BattleRoyaleBattleManagerModule::HandleCharacter(Character& character) const {
    character.AddBattleRoyaleLogic();
    Engine::SceneObject* boxTemplate = _battleRoyaleData->postMortemBoxTemplate;
    if (!boxTemplate)
        return;
    Engine::SceneObject& box = Engine::Instantiate(*boxTemplate);
    NetworkEnviroment::World().SpawnObject(box, boxTemplate, "");
    box.SetActive(false);
    character.battleRoyaleLogic->SetPostMortemBox(*box.GetComponent<PostMortemBox>());
}

void BattleRoyaleBattleManagerModule::StartBattle() {
    if (!NetworkEnviroment::IsHost() || !_battleRoyaleGameLogic)
        return;
    for (const auto& player : BattleManager::Instance()->GetPlayers())
        if (BattleRoyaleGameLogic::TakesPart(*player))
            player->ActiveAvatar()->battleRoyaleLogic->UpdateSelectedLoot(
                _battleRoyaleGameLogic->LootManager()->GetStartingLoot(player->id));
}

void BattleRoyaleBattleManagerModule::AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                                                 const std::vector<std::any>& additionalData) {
    if (!_battleRoyaleGameLogic)
        return;
    if (eventName == AnalyticsEventName::MatchFinished)
        parameters.Set("leftLootboxes", _battleRoyaleGameLogic->LootBoxesLeftRatio());
    else if (eventName == AnalyticsEventName::MatchStats)
        AddResult(*std::any_cast<const BattleManager::Player*>(additionalData[0]), parameters);
}

void BattleRoyaleBattleManagerModule::AddResult(const BattleManager::Player& player, Parameters& parameters) const {
    BattleRoyaleGameLogic::Result result;
    _battleRoyaleGameLogic->TryGetPlayerResult(player.id, result);
    const Loot::PlayerDropStorage* storage = _battleRoyaleGameLogic->LootManager()->GetPlayerDropStorage(player.id);
    parameters.Set("position", result.position);
    parameters.Set("reasonGone", Engine::EnumName(result.reasonGone));
    parameters.Set("lootPercentage", storage ? storage->PercentageOfSelectedLoot() : 0);
    const CharacterLogic::BattleRoyaleCharacterLogic* logic =
        player.ActiveAvatar() ? player.ActiveAvatar()->battleRoyaleLogic : nullptr;
    if (!logic) {
        Engine::Log::Error("BattleRoyaleCharacterLogic is null");
        return;
    }
    const auto addWeapon = [&](std::string_view key, const UniversalLootId& id) {
        const Loot::ILootData* loot = id.GetData();
        const CharacterSpawnData::Weapon weapon = loot ? loot->Weapon() : CharacterSpawnData::Weapon();
        parameters.Set(key, NameOf(weapon.id));
        parameters.Set(std::string(key) + "Level", weapon.level);
    };
    addWeapon("primaryWeapon", logic->syncData.PrimaryWeaponLootId);
    addWeapon("secondaryWeapon", logic->syncData.SecondaryWeaponLootId);
    const Loot::ILootData* ability = logic->syncData.AbilityLootId.GetData();
    parameters.Set("firstAbility", NameOf(ability ? ability->Ability().id : Data::AbilityId()));
    int level = 0;
    for (const auto& upgrade : ability ? ability->Ability().upgrades : decltype(ability->Ability().upgrades)())
        level += upgrade.level;
    parameters.Set("firstAbilityLevel", ability ? Engine::Json(level) : Engine::Json());
}

} // namespace Game::BattleRoyale
