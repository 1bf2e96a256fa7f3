#pragma once

#include "battle/KillerData.h"
#include "ui/battle/displays/Compass.h"
#include "ui/battle/displays/InGameInfo.h"

namespace Engine {
class UIImage;
}

namespace Game {
class AbstractWeapon;
class GameResultMessage;
} // namespace Game

namespace Game::BattleRoyale {
class SafeZone;
}

namespace Game::UI::GameScreenComponents {

class KillerView;

// Shows the way to where the zone ends, how many are left and which phase it is, and a map of the zone: where it ends,
// and when.
class BattleRoyaleCompassPointer : public AbstractCompassPointer {
    REFLECTED(BattleRoyaleCompassPointer)

public:
    void Awake() override;
    void Initialize(const Engine::Camera& camera, const Engine::RectTransform& canvas,
                    const Engine::RectTransform& root) override;
    void ManualUpdate(Character* target) override;

private:
    void PointTo(const Engine::Vector3& way, float centerRadius);
    void PlaceOnMap(Engine::RectTransform& mark, const Engine::Vector3& place) const;
    float PixelsPerMetre() const;
    void ShowZone(const BattleRoyale::SafeZone& zone);

    Engine::UIImage* _directionImage = nullptr;
    Engine::UIImage* _compassImage = nullptr; // in place of the direction, for who is there
    Engine::RectTransform* _rotationRoot = nullptr;
    Engine::UIText* _operatorsCounterLabel = nullptr;
    Engine::UIText* _phaseCountLabel = nullptr;
    Engine::UIImage* _map = nullptr;
    float _mapHeight = 100;                    // metres
    Engine::RectTransform* _zone = nullptr;    // the circles on the map
    Engine::RectTransform* _zoneEnd = nullptr; // of this phase
    Engine::RectTransform* _ownPlace = nullptr;
    Engine::UIText* _timeLabel = nullptr;
    float _compassSmoothSpeed = 5; // shares of the turn per second
    int _prevPlayersLeft = -1;
    int _prevPhaseIndex = -1;
    int _prevSeconds = -1; // until the zone shrinks, or has shrunk
};

class BattleRoyaleInGameInfoDisplay : public AbstractInGameInfoDisplay {
    REFLECTED(BattleRoyaleInGameInfoDisplay)

public:
    // Keys.
    struct PopupMessages {
        REFLECTED_RECORD(PopupMessages)
        std::string playerIsInDangerZone;
    };
    struct InfoMessages {
        REFLECTED_RECORD(InfoMessages)
        std::string survive;
        std::string surviveArmed; // once he has a gun
        std::string reloads;      // below that, where they are counted
        std::string empty;        // his gun, for good
    };

    void ManualUpdate(Character& target, bool immediately) override;

private:
    void ShowArms(const AbstractWeapon* gun);

    PopupMessages _popupMessages;
    InfoMessages _infoMessages;
    bool _wasOutside = false; // the zone
};

// Tells the player who ended his match, and in which place.
class BattleRoyaleKiller : public GameScreenComponent {
    REFLECTED(BattleRoyaleKiller)

public:
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnScreenDisable() override;

private:
    void OnGameResultRecieved(const GameResultMessage& message);

    CustomCanvasGroup* _canvasGroup = nullptr;
    KillerView* _killerView = nullptr;
    Engine::UIText* _resultLabel = nullptr;
    Engine::UIText* _resultPlaceLabel = nullptr;
    bool _hasKiller = false;
    std::optional<KillerData> _killerData; // that isn't shown yet
};

} // namespace Game::UI::GameScreenComponents
