#pragma once

#include "battle/events/EasterModule.h"
#include "battle/loot/LootBoxes.h"

#include <set>

namespace Game {

// The egg above a box that nobody has opened yet.
class BattleRoyaleBoxEggDisplay : public Utils::FastBehaviour {
    REFLECTED(BattleRoyaleBoxEggDisplay)

public:
    void Show();
    void Hide(bool immediately);
    bool IsShown() const { return IsActiveSelf() && _currentAnimationStateName == _idleAnimationStateName; }

    void OnEnable() override;

private:
    void PlayAnimation(const std::string& state);
    Engine::Routine Fade();

    Engine::Animator* _animator = nullptr;
    std::string _idleAnimationStateName;
    std::string _fadeAnimationStateName;
    float _fadeAnimationDuration = 0; // seconds
    std::string _currentAnimationStateName;
};

// In a battle royale the Easter event rewards whoever opens a box first.
class Easter2021BattleRoyaleLogic : public Easter2021BattleLogic {
    REFLECTED(Easter2021BattleRoyaleLogic)

public:
    struct LootBoxScores {
        REFLECTED_RECORD(LootBoxScores)

        Data::BoxType _boxType;
        int _scoresAmount = 0;
    };
    struct MatchParticipationBonusConfig {
        REFLECTED_RECORD(MatchParticipationBonusConfig)

        // Badges, counted once for each point.
        Data::PatchId _patchIdLootBoxOpen;
        Data::PatchId _patchIdHatPremiumBonus;
    };

    int GetLootBoxOpenScore(Data::BoxType type) const;
    bool ValidateLootBoxScoresConfig(std::string& message) const;

    void ProcessMatchLoadingFinished(const MatchInfo& matchInfo) override;

    Engine::Event<int> OnBoxScored; // what a box has just earned the player at this device

private:
    using BoxEgg = std::pair<const AbstractBox*, BattleRoyaleBoxEggDisplay*>;

    void OnBattleStarted();
    void AddEggDisplay(const AbstractBox& box);
    Engine::Routine CheckEggDisplays();
    void ProcessLootBoxOpened(AbstractBox& box, bool hasLoot, Character* opener);
    void ProcessClientClosedLootbox(AbstractBox& box, Character* character);
    int PremiumBonusOf(std::string_view playerId, int points) const;
    void ProcessMatchResultGenerationStarted(Player& player);

    BattleRoyaleBoxEggDisplay* _boxEggDisplayTemplate = nullptr;
    std::vector<LootBoxScores> _lootBoxScoresConfig;
    MatchParticipationBonusConfig _matchParticipationConfig;
    std::map<std::string, int, std::less<>> _playerEventScores; // by player
    std::set<const AbstractBox*> _openedBoxes;                  // where the match is decided
    std::vector<BoxEgg> _boxEggDisplays;
};

} // namespace Game
