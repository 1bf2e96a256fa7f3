#pragma once

#include "engine/object/Ref.h"
#include "meta/messages/MatchRecords.h"
#include "progression/HintsConfig.h"
#include "ui/framework/AbstractScreen.h"

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class AsynchronousImage;
class CharactersRenderView;
class CustomCanvasGroup;
class LocalizationText;

// A hint for players who wait, and after a while another one.
class GameHintView : public Engine::Component {
    REFLECTED(GameHintView)

public:
    // Those of this kind of match.
    void SetMatchType(Meta::MatchType value) { _matchType = value; }
    void Enable();
    void UpdateView();
    void Disable();

private:
    using Hint = HintsConfig::HintsAndParallaxModeConfig::Hint;

    Hint GetHint() const; // without a key when there is none
    void Show(const Hint& hint, bool changesHero);
    Engine::Routine ChangeHint();

    CustomCanvasGroup* _hintGroup = nullptr;
    LocalizationText* _hintLabel = nullptr;
    Engine::UIImage* _heroImage = nullptr; // who gives the hint, if anybody
    CustomCanvasGroup* _heroCanvasGroup = nullptr;
    Meta::MatchType _matchType = {};
    float _timer = 0;  // seconds for which the hint has been shown
    Hint _currentHint; // newer configuration may come while it is shown
};

// While a match is sought: how long it has taken and how long it usually takes.
class MatchmakingScreen : public AbstractScreen {
    REFLECTED(MatchmakingScreen)

public:
    void SetQueueInfo(const Meta::QueueInfo& queueInfo);
    int SecondsWaited() const;

    void Init() override;
    void Enable(const EnableSate& state) override;
    void UpdateScreen() override;
    void Disable() override;
    // Leaves the queue, or only the screen when there is none.
    void OnBackButtonClicked() override;

private:
    static void UpdateTime(Engine::UIText& text, int seconds);
    void ShowQueue();
    void ShowHero();
    // One of those for what the player waits for, behind everything.
    void SetRandomParalax();
    void ClearCurrentParallax();

    Engine::Button* _cancelButton = nullptr;
    GameHintView* _hintView = nullptr;
    CharactersRenderView* _heroView = nullptr; // whom the player takes into the match
    Engine::UIText* _elapsedTimeValueLabel = nullptr;
    Engine::SceneObject* _estimatedTime = nullptr; // not there without an estimate
    Engine::UIText* _estimatedTimeLabel = nullptr; // friends are waited for until then, or so long it usually takes
    Engine::UIText* _estimatedTimeValueLabel = nullptr;
    Engine::UIText* _customMatchmakingStringLabel = nullptr;
    Engine::SceneObject* _noRoom = nullptr; // tells that no server has any

    Engine::Transform* _parallaxRoot = nullptr;

    Engine::Ref<AsynchronousImage> _currentParallax;
    Meta::QueueInfo _queueInfo;
    double _queueInfoTime = 0; // when it came, by the clock that goes on while the window is put away
    int _waitAlone = 0;        // seconds, as estimated first; another estimate means that somebody has come
};

} // namespace Game::UI
