#pragma once

#include "ui/progress/ZombieModeSubscreen.h"

namespace Engine {
class Button;
}

namespace Meta {
struct MatchDoneEvent;
struct ZombieMatchResults;
} // namespace Meta

namespace Game::UI {

class AntiBotView;
class AvatarView;
class CustomText;

// A player in the result.
class ZombieModeResultTableElement : public Engine::Component {
    REFLECTED(ZombieModeResultTableElement)

public:
    // What the five kinds of zombies that have a column are called by.
    struct KindLabel {
        REFLECTED_RECORD(KindLabel)

        Data::ZombieDataId zombie;
        CustomText* label = nullptr;
    };

    // None hides the row.
    void SetData(const Meta::ZombieMatchResults& results, std::size_t player);

private:
    AvatarView* _avatarView = nullptr;
    CustomText* _nameLabel = nullptr;
    CustomText* _overallLabel = nullptr;
    std::vector<KindLabel> _kindLabels;
    CustomText* _fallLabel = nullptr;
    CustomText* _reviveLabel = nullptr;
    Engine::Button* _playerButton = nullptr; // shows who he is
};

class ZombieModeResultScreen : public ZombieModeSubscreen {
    REFLECTED(ZombieModeResultScreen)

public:
    void SetData(const Meta::MatchDoneEvent& match);

    void Init() override;

private:
    void ShowFloors();

    std::vector<ZombieModeResultTableElement*> _tableElements;
    CustomText* _lastPassedFloorLabel = nullptr;
    CustomText* _lastPassedFloorTimeLabel = nullptr;
    AntiBotView* _antiBotView = nullptr;
    Engine::Button* _continueButton = nullptr;

    int _floors = 0;
    int _lastFloorTime = 0; // seconds
};

} // namespace Game::UI
