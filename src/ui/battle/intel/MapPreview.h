#pragma once

#include "content/battle/TeamId.h"
#include "engine/scene/Component.h"

#include <string>

namespace Engine {
class RectTransform;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class LevelData;
}

namespace Game::UI {

class CustomCanvasGroup;

// The map of a level as one of the teams sees it: its own side is always at the same edge and in the same colour.
class MapPreview : public Engine::Component {
    REFLECTED(MapPreview)

public:
    void SetActive(bool flag, bool immediately, bool check);
    // The map alone, or with the teams and what they fight for.
    void SetData(const LevelData& level);
    void SetData(const LevelData& level, TeamId team);
    void SetTeam(TeamId team);

    // The sign of a team, for itself.
    Engine::Sprite* OwnTeamSprite(const LevelData& level, TeamId team) const;
    Engine::Sprite* AllyTeamDeathmatchIconSprite() const;
    Engine::Sprite* EnemyTeamDeathmatchIconSprite() const;

private:
    void ShowMap(const LevelData& level);
    void ShowMarkers(bool teams, bool bag, int points) const;
    void SetTeamSprites(TeamId team) const;
    void Place(TeamId team) const;
    // Below its sign, but within the map.
    void Name(Engine::UIText& label, const Engine::RectTransform& sign, const std::string& name) const;

    CustomCanvasGroup* _canvasGroup = nullptr;
    Engine::UIImage* _mapImage = nullptr;
    Engine::UIImage* _swatTeamIcon = nullptr;
    Engine::UIImage* _gangTeamIcon = nullptr;
    Engine::UIText* _swatTeamLabel = nullptr; // who starts there: the player's team or the others
    Engine::UIText* _gangTeamLabel = nullptr;
    Engine::UIImage* _bagIcon = nullptr;
    Engine::UIImage* _pointAIcon = nullptr;
    Engine::UIImage* _pointBIcon = nullptr;
    Engine::RectTransform* _swatTeamIconRoot = nullptr;
    Engine::RectTransform* _gangTeamIconRoot = nullptr;
    Engine::RectTransform* _bagIconRoot = nullptr;
    Engine::RectTransform* _controlPointA = nullptr;
    Engine::RectTransform* _controlPointB = nullptr;
    Engine::Sprite* _allyTeamDeathmatchIconSprite = nullptr;
    Engine::Sprite* _allyTeamDeathmatchIconSpriteCensored = nullptr;
    Engine::Sprite* _enemyTeamDeathmatchIconSprite = nullptr;
    Engine::Sprite* _enemyTeamDeathmatchIconSpriteCensored = nullptr;
    Engine::Sprite* _attackIcon = nullptr;
    Engine::Sprite* _defendIcon = nullptr;
    float _iconSizeCoefficient = 1; // from the level's places to the picture's

    const LevelData* _levelData = nullptr;
};

} // namespace Game::UI
