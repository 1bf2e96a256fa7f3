#pragma once

#include "engine/scene/Component.h"
#include "session/MatchInfo.h"

namespace Engine {
class UIText;
}

namespace Game::UI {

class CharactersRenderView;
class CustomCanvasGroup;
class LeaderEquipmentView;

// Before a battle royale: the hero that was drawn for the player, and what he begins with.
class DrawnHeroView : public Engine::Component {
    REFLECTED(DrawnHeroView)

public:
    void SetData(const MatchInfo& match);
    // Some of the season's other heroes pass by first, if it is to look like a draw.
    void Show(bool withOthers);
    void Clear();

private:
    Engine::Routine Draw(std::vector<PlayerData::Hero> others);
    std::vector<PlayerData::Hero> PickOthers() const;
    void PrepareHero(const PlayerData::Hero& hero);
    void ShowEquipment();

    CustomCanvasGroup* _heroGroup = nullptr;
    CustomCanvasGroup* _infoGroup = nullptr;
    CharactersRenderView* _heroView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _statsLabel = nullptr;
    LeaderEquipmentView* _weaponView = nullptr;
    LeaderEquipmentView* _abilityView = nullptr;
    int _othersCount = 3;
    float _otherShowTime = 0.35f; // seconds

    PlayerData::Preset _preset;
    Data::BattleRoyaleDataId _season;
    Engine::RoutineHandle _drawRoutine;
};

} // namespace Game::UI
