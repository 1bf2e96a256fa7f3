#pragma once

#include "session/MatchInfo.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/loadout/LoadoutPresets.h"

namespace Engine {
class Button;
class RectTransform;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {

class LevelData;
class ZombieModeData;

namespace UI {

class AvatarView;
class DrawnHeroView;
class ZombieModeLoadoutPreset;

// A player in the table of his team.
class GameInfoScreenPlayerElement : public Engine::Component {
    REFLECTED(GameInfoScreenPlayerElement)

public:
    void Init(const PlayerData& player);
    void SetAsTeammate();
    // A mate may leave the match before it begins.
    void OnSquadChanged();
    void ShowWhetherFriend();

private:
    Engine::UIText* _nameLabel = nullptr;
    AvatarView* _avatarView = nullptr;
    Engine::UIImage* _flag = nullptr;
    Engine::UIImage* _friendSign = nullptr;                // on either side
    Engine::Color _teammateColor = Engine::Color::White(); // of those who have come together
    std::string _playerId;                                 // of another person
    std::string _accountId;                                // also that of an inhabitant
    std::string _name;
};

// While a match is prepared: who plays with whom, what is to be done, and the loadout with which the player begins.
class GameInfoScreen : public AbstractScreen {
    REFLECTED(GameInfoScreen)

public:
    void Init() override;
    // Before the screen is shown. Without a session there is nothing to wait for.
    void Init(const MatchInfo& match, bool canSelectPresets, bool offline);

    void Enable(const EnableSate& state) override;
    void UpdateScreen() override;
    void Disable() override;
    void OnBackButtonClicked() override;

private:
    void InstantiateTableElements(const MatchInfo& match);
    void AddRows(GameInfoScreenPlayerElement& rowTemplate, Engine::RectTransform& root, std::size_t count, float step);
    void FillTables(const MatchInfo& match, TeamId side) const;
    void InitPvpBattle(const MatchInfo& match);
    void InitZombieMode(const MatchInfo& match);
    void InitBattleRoyale(const MatchInfo& match);
    // A further line of the goals; empty without one.
    std::string AddedBy(const MatchInfo& match) const;
    void UpdateMissionTypeLabel(bool hasDanceFloor) const;
    void UpdateTeamLabels(const MatchInfo& match, TeamId side) const;
    void OfferChoice(); // of his hero, or to stay out of it
    void UpdateStatus();
    void ProcessPresetClick(LoadoutPreset& preset);
    void RefreshOperatorsLocks();
    void SendPresetIndex();
    bool CanLeave() const;

    Engine::SceneObject* _defaultModeGroup = nullptr;
    Engine::SceneObject* _zombieModeGroup = nullptr;
    DrawnHeroView* _battleRoyaleGroup = nullptr;
    Engine::SceneObject* _waitingGroup = nullptr;
    AsynchronousImage* _wideBackground = nullptr;
    AsynchronousImage* _background4x3 = nullptr;
    Engine::UIText* _matchStatusLabel = nullptr;
    Engine::UIText* _otherHeroLabel = nullptr; // why he doesn't begin with the hero whom he chose
    Engine::UIText* _mapNameLabel = nullptr;
    Engine::Button* _leaveButton = nullptr;
    LoadoutPresetsGroup* _loadoutPresetsGroup = nullptr;
    ZombieModeLoadoutPreset* _zombieModePreset = nullptr;

    GameInfoScreenPlayerElement* _allyPlayerElementTemplate = nullptr;
    GameInfoScreenPlayerElement* _enemyPlayerElementTemplate = nullptr;
    float _spaceBetweenElements = 45;
    float _spaceBetweenElementsInZombieMode = 60;
    Engine::RectTransform* _teamBlueSpawnRoot = nullptr;
    Engine::RectTransform* _teamOrangeSpawnRoot = nullptr;
    Engine::RectTransform* _zombieModePlayersSpawnRoot = nullptr;
    Engine::UIText* _blueTeamLabel = nullptr;
    Engine::UIText* _orangeTeamLabel = nullptr;
    Engine::UIText* _defaultTeamGroupGoal = nullptr;
    Engine::UIText* _zombieModeTeamGroupGoal = nullptr;
    Engine::UIText* _battleRoyaleGoal = nullptr;
    Engine::UIText* _battleRoyaleMissionTypeLabel = nullptr;
    Engine::UIText* _defaultMissionTypeLabel = nullptr;
    Engine::UIText* _defaultMissionTypeExtraLabel = nullptr; // the side, where it matters
    Engine::UIImage* _defaultMissionTypeImage = nullptr;
    Engine::SceneObject* _modificatorDefaultMissionTypeImage = nullptr; // that there is a dance floor
    Engine::SceneObject* _modificatorDescriptionLabel = nullptr;

    const LevelData* _levelData = nullptr;
    const ZombieModeData* _season = nullptr; // of zombies
    bool _isAgainstZombies = false;
    bool _offline = false;
    bool _canSelectPresets = false;
    int _presetIndexToSend = 0;
    bool _isPresetSent = false;
    bool _asksToLeave = false;                          // also while the match begins
    std::vector<GameInfoScreenPlayerElement*> _players; // first those of the player's side
};

} // namespace UI
} // namespace Game
