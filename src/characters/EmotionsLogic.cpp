/*
 * Shows a character's emotions and performs those of them that are taunts. On the host
 * TryPlayAnimatedEmotion publishes the emotion's id through a synced variable and then tries to
 * start the taunt in a controllable made for this character. The running taunt is known by an
 * integer in the animator: ClientUpdate compares it with the last one it saw and swaps props and
 * plays the sound when it differs. The state behaviour at the end counts taunt states entered and
 * left, and from that count comes the animator's taunting flag.
 */
#include "characters/EmotionsLogic.h"

#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/ControllerLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/visual/BattleSounds.h"
#include "characters/visual/ModelParts.h"
#include "characters/visual/VisualLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "engine/animation/Animator.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(CharacterLogic::EmotionsLogic, CharacterLogic::AbstractLogic, FIELD(_intVarSync), FIELD(_controllableTemplate))
REFLECT(CharacterTauntCounter, Engine::StateMachineBehaviour)

namespace CharacterLogic {

// An index into _intVarSync. The value 0 there means no news, so an emotion with the id 0 would
// never be announced.
static constexpr int emotionVariable = 1;

void EmotionsLogic::TryPlayAnimatedEmotion(Data::HeroEmotionId emotionId, Character* character) {
    if (!NetworkEnviroment::IsHost())
        return;
    if (!character || !HeroEmotionIdExtensions::GetData(emotionId))
        Engine::Log::Error("Animated emotion playback failed: emotionId: {0}, character: {1}", emotionId.Value(),
                           character ? "SET" : "NULL");
    else if (auto* emotions = character->GetComponent<EmotionsLogic>()) {
        // The news goes out first and doesn't depend on the taunt: TryStart drops an emotion that
        // is no taunt, and may refuse one that is.
        emotions->TellOthers(emotionId);
        emotions->TryStart(emotionId);
    }
}

void EmotionsLogic::TellOthers(Data::HeroEmotionId id) {
    if (!NetworkEnviroment::IsServer())
        return;
    _intVarSync->SetValue(emotionVariable, id.Value());
    _toldTime = NetworkEnviroment::Now();
    BattleManager::Instance()->StartRoutine(EndNews(_toldTime));
}

// Whoever comes later has missed it, and the same one can be shown again.
Engine::Routine EmotionsLogic::EndNews(GameTime begin) {
    constexpr float duration = 1.5f; // seconds; a lost packet is made up for long before
    co_await Engine::Seconds(duration);
    // The start time tells whether a newer emotion has taken over. With one told at 10.0 and
    // another at 11.0, the first routine wakes at 11.5, finds 11.0 and leaves the variable alone;
    // the second clears it at 12.5.
    if (_toldTime == begin)
        _intVarSync->SetValue(emotionVariable, 0);
}

// The 0 that EndNews writes arrives here as well and must not be raised as an emotion.
void EmotionsLogic::OnVariableChanged(int variable, int value) {
    if (variable == emotionVariable && value != 0 && BattleManager::Instance())
        BattleManager::Instance()->OnHeroEmotionMessage.Raise(Data::HeroEmotionId(value), _c);
}

void EmotionsLogic::OnStart(int& freeNetworkId) {
    if (NetworkEnviroment::IsClient())
        _intVarSync->onValueChanged.Add(this, &EmotionsLogic::OnVariableChanged);
    _controllable = &Engine::Instantiate(*_controllableTemplate);
    Engine::SceneObject& object = _controllable->GetSceneObject();
    object.name = Engine::Format("{0}_{1}", _c->GetSceneObject().name, GetType().SimpleName());
    _controllableEntrance = object.GetComponent<ControllableEntrance>();
    _controllable->NetworkIdentity()->objectId = freeNetworkId++;
    NetworkEnviroment::World().RegisterObject(object);
    // It stays inactive until EnterControllable switches it on for the first taunt.
    object.SetActive(false);
}

const HeroEmotionData* EmotionsLogic::CurrentHeroEmotionData() const {
    // _lastEmotionData outlives a taunt that was left in the normal way, so it counts only while
    // the character is inside an EmotionControllable.
    return dynamic_cast<const EmotionControllable*>(_c->InsideControllable()) ? _lastEmotionData : nullptr;
}

void EmotionsLogic::TryStart(Data::HeroEmotionId id) {
    const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(id);
    if (!emotion || !emotion->IsTaunt())
        return;
    if (_c->CanEnterControlable() && _controllable->CanEnter(_c)) {
        EnterControllable(*emotion);
        return;
    }
    const int param = _c->animatorLogic->tauntTypeParam.Id();
    // He can't enter and isn't taunting either, so something else holds him and the request is
    // dropped.
    if (!CurrentHeroEmotionData())
        return;
    if (_c->Animator()->GetInteger(param) == emotion->TauntType().Value())
        return OnAskedAgain.Raise();
    // Going over to another taunt changes only the data and the integer. The controllable, the
    // height lock and the exit handler remain from the first one.
    _lastEmotionData = emotion;
    _c->Animator()->SetInteger(param, emotion->TauntType().Value());
}

void EmotionsLogic::EnterControllable(const HeroEmotionData& emotion) {
    // Here _lastEmotionData is filled by ClientUpdate from the animator instead.
    if (_c->IsClientBehaviour())
        return;
    _lastEmotionData = &emotion;
    _controllable->SetObjectActive(true);
    _c->controllerLogic->IsHeightLocked = true;
    _c->Animator()->SetInteger(_c->animatorLogic->tauntTypeParam.Id(), emotion.TauntType().Value());
    _c->controllable->EnterControllable(*_controllableEntrance, true);
    _c->controllable->OnEnterFinish();
    auto& onExit = _c->controllable->OnExitFromControllable;
    // Removing before adding keeps a single subscription even if an earlier taunt left one behind.
    onExit.Remove(this, &EmotionsLogic::OnExitFromControllable);
    onExit.Add(this, &EmotionsLogic::OnExitFromControllable);
}

// Takes back what EnterControllable set. The props aren't touched here: ClientUpdate hides them
// once it sees the integer at 0.
void EmotionsLogic::OnExitFromControllable() {
    _c->controllable->OnExitFromControllable.Remove(this, &EmotionsLogic::OnExitFromControllable);
    _c->Animator()->SetInteger(_c->animatorLogic->tauntTypeParam.Id(), 0);
    _c->controllable->OnExitFinish();
    _c->Animator()->SetFloat(_c->animatorLogic->speedParam.Id(), 0);
    _c->controllerLogic->IsHeightLocked = false;
}

void EmotionsLogic::OnDeath(const Health::DeathInfo&) {
    ProcessCharacterDown();
}

void EmotionsLogic::OnInjure(const Health::DeathInfo&) {
    ProcessCharacterDown();
}

void EmotionsLogic::ProcessCharacterDown() {
    // The handler goes first, so that leaving the controllable later doesn't run the normal exit
    // for a character that is down.
    _c->controllable->OnExitFromControllable.Remove(this, &EmotionsLogic::OnExitFromControllable);
    // With no remembered taunt the lock wasn't set from here, so it is left as it is.
    if (_lastEmotionData)
        _c->controllerLogic->IsHeightLocked = false;
    _lastEmotionData = nullptr;
    _c->Animator()->SetInteger(_c->animatorLogic->tauntTypeParam.Id(), 0);
    _isTauntingCounter = 0;
    UpdateAnimatorParam();
    HideActiveProps();
}

// States overlap in a transition: entering the second before leaving the first counts 1, 2, 1, and
// the flag stays true throughout. Without the floor at 0 an exit after a death would give -1, and
// the next taunt would then count 0 and seem not to run.
void EmotionsLogic::SetIsTaunting(bool enter) {
    // A death has ended those that it still leaves.
    _isTauntingCounter = std::max(0, _isTauntingCounter + (enter ? 1 : -1));
    UpdateAnimatorParam();
}

void EmotionsLogic::UpdateAnimatorParam() const {
    _c->Animator()->SetBool(_c->animatorLogic->isTauntingParam.Id(), _isTauntingCounter != 0);
}

void EmotionsLogic::ClientUpdate() {
    const int type = _c->Animator()->GetInteger(_c->animatorLogic->tauntTypeParam.Id());
    if (type == _lastTauntTypeId)
        return;
    // Remembered before the lookup, so a type without data is looked up once and not at each
    // update.
    _lastTauntTypeId = type;
    const HeroEmotionData* taunt = type ? HeroEmotionsDataCollection::Instance().GetTauntByType(type) : nullptr;
    // Becomes null when the type returns to 0, which ends the taunt on this side.
    if (_c->IsClientBehaviour())
        _lastEmotionData = taunt;
    if (!taunt)
        return HideActiveProps();
    ShowProps(*taunt);
    BattleSounds::PlayTaunt(*_c);
}

void EmotionsLogic::ShowProps(const HeroEmotionData& emotion) {
    HideActiveProps();
    const std::vector<SpecialAnimationProps*>& templates = emotion.SpecialAnimationProps();
    if (templates.empty())
        return;
    const int id = emotion.id;
    std::vector<Engine::SceneObject*>& props = _propsInstances[id];
    // Instances are kept for each emotion and reused. With two templates the first showing creates
    // two props, and a later one starts at size 2 and creates none.
    for (std::size_t i = props.size(); i < templates.size(); ++i)
        props.push_back(
            &Engine::Instantiate(templates[i]->GetSceneObject(), _c->visual->FindBone(templates[i]->RootBoneName())));
    for (Engine::SceneObject* prop : props)
        prop->SetActive(true);
    _lastActivePropsEmotionId = id;
}

void EmotionsLogic::HideActiveProps() {
    // -1 means that no props are shown, so hiding twice does no harm.
    if (_lastActivePropsEmotionId < 0)
        return;
    for (Engine::SceneObject* prop : _propsInstances[_lastActivePropsEmotionId])
        prop->SetActive(false);
    _lastActivePropsEmotionId = -1;
}

} // namespace CharacterLogic

namespace {

void Count(Engine::Animator& animator, bool enter) {
    if (auto* emotions = animator.GetComponent<CharacterLogic::EmotionsLogic>())
        emotions->SetIsTaunting(enter);
}

} // namespace

void CharacterTauntCounter::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    Count(animator, true);
}

void CharacterTauntCounter::OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    Count(animator, false);
}

} // namespace Game
