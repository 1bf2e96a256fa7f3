#pragma once

#include "engine/math/Color.h"
#include "meta/messages/MatchResults.h"
#include "ui/framework/AbstractScreen.h"

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

// What one player did among the zombies.
class ZombieModeResultTableElement : public Engine::Component {
    REFLECTED(ZombieModeResultTableElement)

public:
    // One column for each kind; other kinds aren't counted.
    struct KindLabel {
        REFLECTED_RECORD(KindLabel)
        Data::ZombieDataId zombieId;
        Engine::UIText* label = nullptr;
    };

    void SetData(const Meta::ZombieMatchResults::Player& player, const Engine::Color& backColor);

private:
    Engine::UIImage* _background = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _overallLabel = nullptr;
    Engine::UIText* _fallLabel = nullptr;
    Engine::UIText* _reviveLabel = nullptr;
    std::vector<KindLabel> _zombieLabels;
};

// How deep a squad came, how fast, and who did what.
class ZombieModeResultScreen : public AbstractScreen {
    REFLECTED(ZombieModeResultScreen)

public:
    void SetData(const Meta::ZombieMatchResults& results);

    void Init() override;
    void OnBackButtonClicked() override;

private:
    std::vector<ZombieModeResultTableElement*> _tableElements;
    Engine::UIText* _lastPassedFloorLabel = nullptr;
    Engine::UIText* _lastPassedFloorTimeLabel = nullptr;
    Engine::Button* _continueButton = nullptr;
    Engine::Color _splitElementBackColor;
    Engine::Color _mainElementBackColor;
};

} // namespace Game::UI
