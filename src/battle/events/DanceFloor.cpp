#include "battle/events/DanceFloor.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/Character.h"
#include "characters/EmotionsLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/startup/LaunchParams.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"
#include "progression/EventData.h"
#include "session/SyncTimestampVarComponent.h"

#include <algorithm>
#include <map>

namespace Game {

using CharacterLogic::DancerLogic;
using DanceCombo = GameplayEventDanceFloorData::DanceCombo;
using Entry = PlayerData::GameplayEventDataEntry;
using ComboState = DancerLogic::ComboTracker::State;
using Vexnet::NetworkEnviroment;

REFLECT(DancerLogic, CharacterLogic::AbstractLogic)
REFLECT(DanceFloor, Utils::FastBehaviour, FIELD(_visuals), FIELD(_triggerCollider), FIELD(_audioClips))
REFLECT(DanceFloorMatchResult::ComboResult, Engine::NoBase, FIELD(comboId), FIELD(TauntIndex))
REFLECT(DanceFloorMatchResult, GamePlayEventMatchResult, FIELD(ComboResults))
REFLECT(DanceFloorBattleManagerModule, BattleManagerModuleBehaviour)

namespace {

DancerLogic* DancerOf(const Engine::Collider& collider) {
    const auto* character = collider.GetSceneObject().GetComponentInParent<Character>();
    return character ? character->GetComponent<DancerLogic>() : nullptr;
}

bool HasTauntAt(const DanceCombo& combo, int index, Data::HeroEmotionId taunt) {
    return index < std::ssize(combo.taunts) && combo.taunts[index].taunt == taunt;
}

} // namespace

namespace CharacterLogic {

void DancerLogic::OnAwake(Character& character) {
    AbstractLogic::OnAwake(character);
    _eventConfig = BattleManager::Instance()->MatchEventData.GetData<GameplayEventDanceFloorData>();
    _syncTS = &character.GetSceneObject().AddComponent<SyncTimestampVarComponent>();
    NetworkEnviroment::World().RegisterSyncComponent(*_syncTS);
    _tracker.Init(character, _eventConfig->NextId());
    if (auto* emotions = character.GetComponent<EmotionsLogic>())
        emotions->OnAskedAgain.Add(this, [this] { // what has ended one combo may begin the next
            if (!_tracker.InProggress())
                ResetEmotionTracking();
        });
}

const HeroEmotionData* DancerLogic::CurrentTaunt() const {
    const auto* emotions = _c->GetComponent<EmotionsLogic>();
    const HeroEmotionData* emotion = emotions ? emotions->CurrentHeroEmotionData() : nullptr;
    return emotion && emotion->IsTaunt() ? emotion : nullptr;
}

float DancerLogic::TimeLeftRatio() const {
    const int whole = _eventConfig ? _eventConfig->GetTimerForEmotion(CurrentTaunt()) : 0;
    return whole == 0 ? 0 : (_syncTS->GetValue(0) - NetworkEnviroment::Now()) / GameTime::Milliseconds(whole);
}

bool DancerLogic::NeedToTrackDance() const {
    return _c->Player && _c->Player->patchState.NeedToTrackDance(_emotionId);
}

void DancerLogic::OnEmotionChange(const HeroEmotionData* emotion) {
    _emotionId = emotion ? emotion->id : 0;
    _waitngForDance = emotion != nullptr;
    const bool isShown = emotion && (_tracker.InProggress() || NeedToTrackDance());
    const auto length = GameTime::Milliseconds(_eventConfig->GetTimerForEmotion(emotion));
    _syncTS->SetValue(0, isShown ? NetworkEnviroment::TimeManager().ConvertToGameTime(NetworkEnviroment::Now(), length)
                                 : GameTime());
}

void DancerLogic::OnDanceFloorStay() {
    auto* module = BattleManager::Instance()->GetModule<DanceFloorBattleManagerModule>();
    if (!module || !_eventConfig || BattleManager::Instance()->IsGameFinished)
        return;
    if (!_c->GetComponent<EmotionsLogic>())
        return Engine::Log::Error(
            "[DancerLogic] Emotions logic == NULL! for character {0}{1}", _c->GetSceneObject().name,
            _c->Player ? ". Player " + _c->Player->name + ", id: " + _c->Player->id : ". Player is also NULL!");
    const HeroEmotionData* taunt = CurrentTaunt();
    if ((taunt ? taunt->id : 0) != _emotionId) {
        _tracker.TrackChange(*module, *_c, Data::HeroEmotionId(taunt ? taunt->id : 0), _syncTS->GetValue(0));
        OnEmotionChange(taunt);
    }
    if (!_waitngForDance || _syncTS->GetValue(0) >= NetworkEnviroment::Now())
        return;
    _waitngForDance = false;
    if (NeedToTrackDance())
        BattleManager::Instance()->GameLogic()->TrackDance(*_c, *taunt);
    _tracker.TrackComplete(*module, *_c, Data::HeroEmotionId(_emotionId));
}

void DancerLogic::ResetEmotionTracking() {
    auto* module = BattleManager::Instance()->GetModule<DanceFloorBattleManagerModule>();
    if (!NetworkEnviroment::IsHost() || !module || !_eventConfig)
        return;
    OnEmotionChange(nullptr);
    _tracker.TrackChange(*module, *_c, {}, {});
}

void DancerLogic::ComboTracker::Init(Character& character, int nextComboId) {
    _syncInt = &character.GetSceneObject().AddComponent<Vexnet::SyncIntVarComponent>();
    _syncInt->InitVars({{0, 0, nextComboId},
                        {0, 0, DanceCombo::MaxTaunts - 1},
                        {0, 0, static_cast<int>(ComboState::Count)},
                        {0, 0, nextComboId}});
    NetworkEnviroment::World().RegisterSyncComponent(*_syncInt);
}

int DancerLogic::ComboTracker::Get(int var) const {
    return _syncInt->GetValue(var);
}

void DancerLogic::ComboTracker::Set(int var, int value) {
    _syncInt->SetValue(var, value);
}

void DancerLogic::ComboTracker::Begin(DanceFloorBattleManagerModule& module, const Character& dancer,
                                      const DanceCombo& combo, int index) {
    Set(0, combo.id);
    Set(1, index);
    Set(2, static_cast<int>(ComboState::New));
    for (int danced = 0; danced < index; ++danced)
        module.TrackDanceInCombo(dancer.Player, combo, danced);
    Set(3, module.GetMaxDancedIndex(dancer.Player, combo.id));
}

void DancerLogic::ComboTracker::TrackChange(DanceFloorBattleManagerModule& module, const Character& dancer,
                                            Data::HeroEmotionId taunt, GameTime timeToEnd) {
    if (InProggress()) {
        const bool wasDanced = timeToEnd < NetworkEnviroment::Now();
        if (!wasDanced || !dancer.Health()->IsCapable() || !Continue(module, dancer, taunt))
            Set(2, static_cast<int>(ComboState::Failed));
        return;
    }
    std::vector<const DanceCombo*> combos = module.GetPotentialCombos(dancer.Player, taunt);
    if (!taunt.IsValidValue() || combos.empty())
        return;
    _potentialCombos = std::move(combos);
    Begin(module, dancer, *_potentialCombos[0], 0);
}

bool DancerLogic::ComboTracker::Continue(DanceFloorBattleManagerModule& module, const Character& dancer,
                                         Data::HeroEmotionId taunt) {
    const int index = CurrentIndex() + 1;
    std::erase_if(_potentialCombos, [&](const DanceCombo* combo) { return !HasTauntAt(*combo, index, taunt); });
    Set(1, std::min(index, DanceCombo::MaxTaunts - 1)); // also where none goes on so
    if (!taunt.IsValidValue() || _potentialCombos.empty())
        return false;
    if (_potentialCombos[0]->id != ComboId()) {
        Begin(module, dancer, *_potentialCombos[0], index);
        return true;
    }
    Set(2, static_cast<int>(ComboState::InProggress));
    return true;
}

void DancerLogic::ComboTracker::TrackComplete(DanceFloorBattleManagerModule& module, const Character& dancer,
                                              Data::HeroEmotionId taunt) {
    if (!InProggress() || _potentialCombos.empty() || !HasTauntAt(*_potentialCombos[0], CurrentIndex(), taunt))
        return;
    const DanceCombo& combo = *_potentialCombos[0];
    if (std::ssize(combo.taunts) == CurrentIndex() + 1)
        Set(2, static_cast<int>(ComboState::Completed));
    module.TrackDanceInCombo(dancer.Player, combo, CurrentIndex());
    Set(3, module.GetMaxDancedIndex(dancer.Player, combo.id));
}

} // namespace CharacterLogic

void DanceFloor::Awake() {
    _visuals->SetActive(false);
    if (!NetworkEnviroment::IsHost())
        return;
    _triggerCollider->SetEnabled(false);
    AddEvent(EventType::OnTriggerStay);
    AddEvent(EventType::OnTriggerExit);
}

void DanceFloor::OnStart() {
    if (_triggerCollider && NetworkEnviroment::IsHost())
        _triggerCollider->SetEnabled(true);
    _visuals->SetActive(true);
    for (Utils::AudioClipPlayer* clip : _audioClips)
        clip->Play();
}

void DanceFloor::OnTriggerStayEvent(Engine::Collider& other) {
    if (DancerLogic* dancer = DancerOf(other))
        dancer->OnDanceFloorStay();
}

void DanceFloor::OnTriggerExitEvent(Engine::Collider& other) {
    if (DancerLogic* dancer = DancerOf(other))
        dancer->ResetEmotionTracking();
}

const GameplayEventDanceFloorData* DanceFloorBattleManagerModule::GetGamePlayEventData(const MatchInfo& match) {
    const auto* event =
        dynamic_cast<const GameplayEventDanceFloorData*>(EventData::FindGameplayEvent(match.matchEventId));
    if (!event)
        Engine::Log::Error("Game play event data is NULL");
    return event;
}

void DanceFloorBattleManagerModule::ModifyPlayerWithoutMeta(MatchInfo& match, PlayerData& player) {
    const GameplayEventDanceFloorData* event =
        LaunchParams::WithoutMeta() && !player.IsBot ? GetGamePlayEventData(match) : nullptr;
    if (!event)
        return;
    std::multimap<std::size_t, const DanceCombo*> combos; // the shortest first
    for (const DanceCombo* combo : event->GetAllCombos())
        combos.emplace(combo->taunts.size(), combo);
    for (const auto& [length, combo] : combos)
        player.GameplayEventData.push_back({Entry::GameplayEventDataEntryType::DanceCombo, combo->id, 0});
}

void DanceFloorBattleManagerModule::AddDancer(Character& character) {
    character.AddLogic<DancerLogic>();
}

void DanceFloorBattleManagerModule::SpawnCharacters(const Players& players, const MatchInfo& match) {
    _gameplayEvent = GetGamePlayEventData(match);
    if (!_gameplayEvent)
        return;
    for (const auto& player : players) {
        for (Character* character : player->avatars)
            if (player->teamId != TeamId::ZOMBIE)
                AddDancer(*character);
        if (player->isBot)
            continue;
        std::vector<ComboData>& combos = _comboCompletion[player.get()];
        const PlayerData* data = match.GetPlayerData(player->id);
        for (const Entry& entry : data ? data->GameplayEventData : std::vector<Entry>()) {
            if (entry.Type != Entry::GameplayEventDataEntryType::DanceCombo)
                continue;
            if (const DanceCombo* combo = _gameplayEvent->GetCombo(entry.Id))
                combos.push_back({entry.CompletedTauntsCount - 1, combo});
            else
                Engine::Log::Error("Can't find combo id={0} in {1}", entry.Id, "GameplayEventDanceFloorData");
        }
    }
}

void DanceFloorBattleManagerModule::ClientSpawnCharacters(const std::vector<std::vector<Character*>>& characters,
                                                          const MatchInfo& match) {
    _gameplayEvent = GetGamePlayEventData(match);
    for (const std::vector<Character*>& ofPlayer : characters)
        for (Character* character : ofPlayer)
            if (_gameplayEvent && character->Team() != TeamId::ZOMBIE)
                AddDancer(*character);
}

void DanceFloorBattleManagerModule::StartBattle() {
    if (const auto floors = Engine::Scenes::FindObjects<DanceFloor>(true); _gameplayEvent && !floors.empty())
        floors[0]->OnStart();
}

DanceFloorBattleManagerModule::ComboData* DanceFloorBattleManagerModule::Find(const Player* player, int comboId) {
    const auto combos = _comboCompletion.find(player);
    if (combos == _comboCompletion.end())
        return nullptr;
    const auto found =
        std::ranges::find_if(combos->second, [comboId](const ComboData& data) { return data.combo->id == comboId; });
    return found == combos->second.end() ? nullptr : &*found;
}

std::vector<const DanceCombo*> DanceFloorBattleManagerModule::GetPotentialCombos(const Player* player,
                                                                                 Data::HeroEmotionId startTaunt) const {
    std::vector<const DanceCombo*> potential;
    if (const auto combos = _comboCompletion.find(player); combos != _comboCompletion.end())
        for (const ComboData& data : combos->second)
            if (!data.ComboIsCompleted() && HasTauntAt(*data.combo, 0, startTaunt))
                potential.push_back(data.combo);
    return potential;
}

int DanceFloorBattleManagerModule::GetMaxDancedIndex(const Player* player, int comboId) {
    const ComboData* data = Find(player, comboId);
    if (!data && !player->isBot)
        Engine::Log::Error("Can't find ComboData by comboId={0} for playerId={1}.", comboId, player->id);
    return data ? data->maxDancedIndex : -1;
}

void DanceFloorBattleManagerModule::TrackDanceInCombo(Player* player, const DanceCombo& combo, int tauntIndex) {
    ComboData* data = Find(player, combo.id);
    if (!data || !NetworkEnviroment::IsHost() || BattleManager::Instance()->IsGameFinished ||
        tauntIndex <= data->maxDancedIndex)
        return;
    if (BattleManager::Instance()->GameLogic()->HasProperty(AbstractGameLogic::Property::GivePatches)) {
        const int last = static_cast<int>(combo.taunts.size()) - 1;
        player->patchState.TrackDanceDiscoverInCombo(data->maxDancedIndex, std::min(tauntIndex, last - 1));
        if (tauntIndex == last)
            player->patchState.TrackDanceComboComplete(tauntIndex);
    }
    data->maxDancedIndex = tauntIndex;
    data->isModified = true;
}

std::shared_ptr<DanceFloorMatchResult> DanceFloorBattleManagerModule::GetMatchResult(const Player& player) const {
    auto result = std::make_shared<DanceFloorMatchResult>();
    result->Id = _gameplayEvent ? _gameplayEvent->id : 0;
    if (const auto combos = _comboCompletion.find(&player); combos != _comboCompletion.end())
        for (const ComboData& data : combos->second)
            if (data.isModified)
                result->ComboResults.push_back({data.combo->id, data.maxDancedIndex});
    return result;
}

void DanceFloorBattleManagerModule::AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                                               const std::vector<std::any>& additionalData) {
    if (eventName != AnalyticsEventName::MatchStats)
        return;
    const auto* player = std::any_cast<const Player*>(additionalData[0]);
    if (const auto combos = _comboCompletion.find(player); combos != _comboCompletion.end())
        parameters.Set("comboCount", static_cast<int>(std::ranges::count_if(combos->second, [](const ComboData& data) {
                           return data.isModified && data.ComboIsCompleted();
                       })));
}

} // namespace Game
