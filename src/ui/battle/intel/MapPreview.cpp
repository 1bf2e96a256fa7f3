/*
 * Draws a level's map from the side of one team, so that this team finds itself at the same edge
 * whichever side it plays. SetData remembers the level, resets the picture, chooses the markers
 * for the mission and then sets the signs, places, colours and names for the team. SetTeam repeats
 * this for the remembered level when only the side changes. The level is kept by pointer, so it
 * must live as long as the preview may still be asked to change teams.
 */
#include "ui/battle/intel/MapPreview.h"

#include "content/battle/LevelData.h"
#include "content/look/CensorshipManager.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI {

REFLECT(MapPreview, Engine::Component, FIELD(_canvasGroup), FIELD(_mapImage), FIELD(_swatTeamIcon),
        FIELD(_gangTeamIcon), FIELD(_swatTeamLabel), FIELD(_gangTeamLabel), FIELD(_bagIcon), FIELD(_pointAIcon),
        FIELD(_pointBIcon), FIELD(_swatTeamIconRoot), FIELD(_gangTeamIconRoot), FIELD(_bagIconRoot),
        FIELD(_controlPointA), FIELD(_controlPointB), FIELD(_allyTeamDeathmatchIconSprite),
        FIELD(_allyTeamDeathmatchIconSpriteCensored), FIELD(_enemyTeamDeathmatchIconSprite),
        FIELD(_enemyTeamDeathmatchIconSpriteCensored), FIELD(_attackIcon), FIELD(_defendIcon),
        FIELD(_iconSizeCoefficient))

namespace {
constexpr float labelMargin = 8;
}

void MapPreview::SetActive(bool flag, bool immediately, bool check) {
    _canvasGroup->SetActive(flag, immediately, check);
}

// The censorship setting is asked at each call, so a change shows up the next time the signs are
// set.
Engine::Sprite* MapPreview::AllyTeamDeathmatchIconSprite() const {
    return CensorshipManager::IsCensored(CensorshipManager::ContentType::Skull) ? _allyTeamDeathmatchIconSpriteCensored
                                                                                : _allyTeamDeathmatchIconSprite;
}

Engine::Sprite* MapPreview::EnemyTeamDeathmatchIconSprite() const {
    return CensorshipManager::IsCensored(CensorshipManager::ContentType::Skull) ? _enemyTeamDeathmatchIconSpriteCensored
                                                                                : _enemyTeamDeathmatchIconSprite;
}

// Matches SetTeamSprites: where one side attacks, the sign follows the side, otherwise a team
// always sees itself as the ally.
Engine::Sprite* MapPreview::OwnTeamSprite(const LevelData& level, TeamId team) const {
    if (!HasAttackers(level.missionType))
        return AllyTeamDeathmatchIconSprite();
    return team == TeamId::SWAT ? _defendIcon : _attackIcon;
}

void MapPreview::ShowMap(const LevelData& level) {
    _levelData = &level;
    _mapImage->SetSprite(level.map);
    // Undoes the half turn that Place may have left from an earlier level or team.
    _mapImage->GetTransform().SetLocalRotation({});
}

// With one point only A is shown, with two both A and B, with zero neither.
void MapPreview::ShowMarkers(bool teams, bool bag, int points) const {
    _swatTeamIconRoot->SetObjectActive(teams);
    _gangTeamIconRoot->SetObjectActive(teams);
    _bagIconRoot->SetObjectActive(bag);
    _controlPointA->SetObjectActive(points > 0);
    _controlPointB->SetObjectActive(points > 1);
}

void MapPreview::SetData(const LevelData& level) {
    ShowMap(level);
    ShowMarkers(false, false, 0);
}

// Does nothing until a level has been set. After the map alone was shown, this brings up the
// markers as well.
void MapPreview::SetTeam(TeamId team) {
    if (_levelData)
        SetData(*_levelData, team);
}

void MapPreview::SetData(const LevelData& level, TeamId team) {
    // Must come first, since SetTeamSprites and Place read the remembered level without checking
    // it.
    ShowMap(level);
    const MissionType mission = level.missionType;
    const bool hasTeams = HasSides(mission);
    const int points = mission == MissionType::Control ? 2 : mission == MissionType::PointControlScoring ? 1 : 0;
    ShowMarkers(hasTeams, mission == MissionType::Deathmatch, points);
    if (!hasTeams)
        return;
    _bagIcon->SetColor(UIConfig::Instance().whiteColor);
    SetTeamSprites(team);
    // Any other team has no edge to look from: the map stays unturned, and places, colours and
    // names are left as they were.
    if (team == TeamId::GANG || team == TeamId::SWAT)
        Place(team);
}

// Attack and defence belong to the sides and don't depend on the player. Without attackers the
// signs swap with the team: for SWAT the swat sign is the ally's and the gang sign the enemy's.
void MapPreview::SetTeamSprites(TeamId team) const {
    if (HasAttackers(_levelData->missionType)) {
        _swatTeamIcon->SetSprite(_defendIcon);
        _gangTeamIcon->SetSprite(_attackIcon);
    } else {
        const bool isSwat = team == TeamId::SWAT;
        _swatTeamIcon->SetSprite(isSwat ? AllyTeamDeathmatchIconSprite() : EnemyTeamDeathmatchIconSprite());
        _gangTeamIcon->SetSprite(isSwat ? EnemyTeamDeathmatchIconSprite() : AllyTeamDeathmatchIconSprite());
    }
}

// The level's places are written for the gang's view. For SWAT the picture turns by 180 degrees,
// and negating both coordinates turns a place about the centre in the same way: (30, -80) becomes
// (-30, 80) before scaling.
void MapPreview::Place(TeamId team) const {
    const bool isTurned = team == TeamId::SWAT;
    _mapImage->GetTransform().SetLocalRotation(Engine::Quaternion::Euler(0, 0, isTurned ? 180 : 0));
    const float turn = isTurned ? -1 : 1;
    const float scale = turn * _iconSizeCoefficient;
    _swatTeamIconRoot->SetAnchoredPosition(_levelData->swatIconPosition * scale);
    _gangTeamIconRoot->SetAnchoredPosition(_levelData->gangIconPosition * scale);
    _bagIconRoot->SetAnchoredPosition(_levelData->bagIconPosition * scale);
    _controlPointA->SetAnchoredPosition(_levelData->pointAPosition * turn);
    _controlPointB->SetAnchoredPosition(_levelData->pointBPosition * turn);

    // In control, the points are held by the swat team at first.
    const Engine::Color& own = UIConfig::Instance().lightBlueColor;
    const Engine::Color& others = UIConfig::Instance().orangeColor;
    for (Engine::UIImage* icon : {_swatTeamIcon, _pointAIcon, _pointBIcon})
        icon->SetColor(isTurned ? own : others);
    _gangTeamIcon->SetColor(isTurned ? others : own);
    // Has to follow the loop above, which gives this icon a team's colour.
    if (_levelData->missionType == MissionType::PointControlScoring)
        _pointAIcon->SetColor(UIConfig::Instance().whiteColor); // nobody's
    const std::string ownName = TextsManager::GetText("gameinfoscreen_team_blue");
    const std::string othersName = TextsManager::GetText("gameinfoscreen_team_orange");
    // The names come after the signs are placed, because Name reads where its sign stands.
    Name(*_swatTeamLabel, *_swatTeamIconRoot, isTurned ? ownName : othersName);
    Name(*_gangTeamLabel, *_gangTeamIconRoot, isTurned ? othersName : ownName);
}

void MapPreview::Name(Engine::UIText& label, const Engine::RectTransform& sign, const std::string& name) const {
    using Axis = Engine::RectTransform::Axis;
    label.SetText(name);
    const float width = label.GetLayoutSizes(Axis::Horizontal).preferred + 1;
    // How far the label's middle may be from the map's middle. On a map 400 wide a label of 120
    // gets (400 - 120) / 2 - 8 = 132. A label too wide for the map gets 0, which centres it and
    // keeps the bounds of the clamp in order.
    const float room = std::max((_mapImage->GetRectTransform().Size().x - width) / 2 - labelMargin, 0.0f);
    const float middle = sign.AnchoredPosition().x;
    Engine::RectTransform& place = label.GetRectTransform();
    place.SetSizeWithCurrentAnchors(Axis::Horizontal, width);
    // The label's place is relative to its sign, so the sign's own is taken off again. With a room
    // of 132 and a sign at 170, the label moves by 132 - 170 = -38; with a sign at 100 it doesn't
    // move.
    place.SetAnchoredPosition({std::clamp(middle, -room, room) - middle, place.AnchoredPosition().y});
}

} // namespace Game::UI
