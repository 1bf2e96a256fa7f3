#pragma once

#include "battle_net/GameTime.h"
#include "characters/AbstractLogic.h"
#include "config/ids/Ids.h"
#include "engine/animation/AnimatorController.h"
#include "engine/base/Event.h"

#include <map>

namespace Vexnet {
class SyncIntVarComponent;
}

namespace Game {

class ControllableEntrance;
class EmotionControllable;
class HeroEmotionData;
class SpecialAnimationProps;

namespace CharacterLogic {

// Lets the character perform a taunt: it stands in a controllable of its own until it moves or is disturbed. Everybody
// sees the taunt and its props by the animator's taunt type, and learns of any emotion by a variable of the character.
class EmotionsLogic : public AbstractLogic {
    REFLECTED(EmotionsLogic)

public:
    // An emotion that somebody shows, where the match is decided: others are told, and a taunt is performed.
    static void TryPlayAnimatedEmotion(Data::HeroEmotionId emotionId, Character* character);
    // Begins it, or goes over to it from another one.
    void TryStart(Data::HeroEmotionId id);
    Engine::Event<> OnAskedAgain; // for the one that it performs already
    // Null while it performs none.
    const HeroEmotionData* CurrentHeroEmotionData() const;
    // By the animation's states, which may overlap.
    void SetIsTaunting(bool enter);

    void OnStart(int& freeNetworkId) override;
    void OnDeath(const Health::DeathInfo& info) override;
    void OnInjure(const Health::DeathInfo& info) override;
    void ClientUpdate() override;

private:
    void TellOthers(Data::HeroEmotionId id);
    Engine::Routine EndNews(GameTime begin);
    void OnVariableChanged(int variable, int value);
    void EnterControllable(const HeroEmotionData& emotion);
    void OnExitFromControllable();
    void ProcessCharacterDown();
    void UpdateAnimatorParam() const;
    void ShowProps(const HeroEmotionData& emotion);
    void HideActiveProps();

    Vexnet::SyncIntVarComponent* _intVarSync = nullptr; // its second variable is the emotion shown just now, or 0
    GameTime _toldTime;
    const EmotionControllable* _controllableTemplate = nullptr;
    EmotionControllable* _controllable = nullptr;
    ControllableEntrance* _controllableEntrance = nullptr;
    int _isTauntingCounter = 0;
    int _lastTauntTypeId = 0;
    const HeroEmotionData* _lastEmotionData = nullptr;
    std::map<int, std::vector<Engine::SceneObject*>> _propsInstances; // by emotion
    int _lastActivePropsEmotionId = -1;
};

} // namespace CharacterLogic

// On the states of a taunt.
class CharacterTauntCounter : public Engine::StateMachineBehaviour {
    REFLECTED(CharacterTauntCounter)

public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
};

} // namespace Game
