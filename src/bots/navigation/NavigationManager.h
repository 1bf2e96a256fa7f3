#pragma once

#include "battle_net/GameTime.h"
#include "bots/navigation/NavigationPoint.h"
#include "core/frame/Singletons.h"

#include <span>
#include <vector>

namespace Game {
class Character;
class PickableItem;
} // namespace Game

namespace Game::AI {

struct AIContext;

// Knows the level's navigation points: which are contested, which are safe, and what a bot should fight for.
class NavigationManager : public Utils::Singleton<NavigationManager> {
    REFLECTED(NavigationManager)

public:
    using Points = std::vector<NavigationPoint*>;

    // Weighs the points anew when it is time. The objective of the bot whose turn it is counts, if there is one.
    void UpdateInfluence(const AIContext* context);
    // Tells the bot what to fight for.
    void CheckObjective(AIContext& context);

    // Defenders don't leave what they hold: no farther than halfway to where the attackers come back.
    bool MayGo(const Character& character, const Engine::Vector3& place) const;

    // These give null when there is none.
    const NavigationPoint* GetSafePointOnBase(TeamId team) const;
    const NavigationPoint* GetSafePointInRadius(const Character& character, float radius) const;
    // The nearest one out of the enemy's sight.
    const NavigationPoint* GetCoverInRadius(const Character& character, float radius, const Character& enemy) const;
    // The most contested ones. Changes the order of the points.
    std::span<NavigationPoint* const> GetHighTensionPoints(int count);
    // Contested points around the money case.
    const Points& GetHighTensionPointsNearBag() const { return _highTensionPointsCloseToBag; }
    Points GetPointsInCircle(const Engine::Vector3& center, float radius) const;
    Points GetTeamPoints(TeamId team) const;
    // One of the best places in the battle royale's next zone; null before there is one.
    const NavigationPoint* GetSafeBattleRoyalePosition();
    Points GetNavigationPoints() const { return GetTeamPoints(TeamId::NONE); }

    // The points anew, after the level has changed.
    void ProcessChangesInLevelStructure();

    void Start() override;

private:
    void GoWhereTheFightIs(AIContext& context);
    void CheckPriorityTarget(AIContext& context);
    void CheckBag(AIContext& context);
    void UpdateBag();
    bool HavePathToBag();
    void CheckControlPoint(AIContext& context);
    void DefendControlPoint(AIContext& context);
    void CheckLootBox(AIContext& context);

    std::vector<Engine::Transform*> _navigationPointsRoots;

    Points _navigationPoints;
    Points _basePoints;
    Points _controlPoints; // that are objectives
    Engine::Ref<PickableItem> _moneyBag;
    Engine::Ref<Game::Character> _bagCarrier;
    bool _havePathToBag = false;
    Points _highTensionPointsCloseToBag;
    GameTime _nextCheckBagTime;
    GameTime _nextInfluenceUpdateTime;
    int _zonePhase = -1; // of a battle royale, for which these are
    Points _pointsInZone;
    bool _isInitialized = false;
};

} // namespace Game::AI
