#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/object/Ref.h"
#include "ui/battle/log/GameScreenLogPanel.h"

#include <optional>
#include <string>

namespace Engine {
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Vexnet {
class AbstractTriggerMessage;
}

namespace Game {
struct KillEvent;
} // namespace Game

namespace Game::UI {

class CustomCanvasGroup;

// One line of the battle log: who killed whom. It slides in, stays for a while and fades.
class BattleLogElement : public Engine::Component {
    REFLECTED(BattleLogElement)

public:
    struct Name {
        std::string text;
        Engine::Color color;
    };

    void Init(const Name& killer, const Name& victim, Engine::Sprite* cause);
    void Hide();
    Engine::RectTransform& RectTransform() const { return *_rectTransform; }
    // What is written; null once it fades.
    const Engine::RectTransform* Shown() const;

private:
    // Cuts names that are too wide, and gives the label the width of its text.
    float Write(Engine::UIText& label, const Name& name) const;
    Engine::Routine Show(float width);
    void Slide(float x) const;

    Engine::RectTransform* _rectTransform = nullptr;
    CustomCanvasGroup* _customCanvasGroup = nullptr;
    // Seconds, and a curve over 0 to 1 of the second one.
    float _lifeTime = 5;
    float _appearanceTime = 0.2f;
    Engine::AnimationCurve _appearanceCurve;
    Engine::UIImage* _deathCauseImage = nullptr; // hangs on the killer's name, and the victim's name on it
    Engine::UIText* _killerLabel = nullptr;
    Engine::UIText* _victimLabel = nullptr;
    Engine::RectTransform* _backRectTransform = nullptr; // slides in from the right edge
    float _offset = 8;                                   // around the parts
    float _maxNameLabelWidth = 200;
    int _truncatedNickLengthParameter = 6; // letters that are left of a name that is too wide, besides a clan's tag
};

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

// Lists the latest kills, the newest on top.
class BattleLog : public GameScreenLogPanel::GameScreenLogPanelComponent {
    REFLECTED(BattleLog)

public:
    // It never gets smaller.
    void InitPool(int count);
    void Clear();
    // Hides the lines that were pushed out of the panel.
    void CheckElementsVisibility() const;
    // The lower left corner of what is written, from the middle of the screen; none while nothing is.
    std::optional<Engine::Vector2> LowerLeft() const;

    bool IsActive() const override { return true; }
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnGameOver() override;
    void OnScreenDisable() override { Clear(); }

    Engine::Event<> OnLogReceivedEvent;

private:
    using LogEntry = BattleLogElement::Name;

    void OnKillTriggered(Vexnet::AbstractTriggerMessage& message);
    void OnLogReceived(const KillEvent& kill);
    bool ShouldDisplayLog(const KillEvent& kill) const;
    LogEntry KillerEntry(const KillEvent& kill) const;
    LogEntry InitLogEntry(const Character* character) const;
    Engine::Color GetNicknameColor(const Character& character) const;
    void Shift(float share) const;

    BattleLogElement* _elementTemplate = nullptr;
    float _shiftTime = 0.2f; // seconds
    Engine::AnimationCurve _shiftCurve;
    float _shiftOffset = 30; // from line to line

    std::vector<BattleLogElement*> _pool; // the newest first
    Engine::Ref<Character> _lastTarget;
    bool _isGameOver = false;
};

} // namespace Game::UI::GameScreenComponents
