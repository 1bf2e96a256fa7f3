#pragma once

#include "battle/loot/LootBoxes.h"
#include "battle/loot/LootHelper.h"
#include "engine/physics/Body.h"

namespace Vexnet {
class SyncIntVarComponent;
}

namespace Game {

class BattleRoyaleData;
class BattleRoyaleGameLogic;

namespace BattleRoyale {

class MatchLoot;
class PostMortemBox;

// What everybody can find in a battle royale: weapons and abilities of his own, which the match's document brings. What
// the fallen had lies in their boxes.
class BattleRoyaleLootManager : public LootHelperBase {
public:
    BattleRoyaleLootManager(const std::vector<class BattleRoyaleLootBox*>& boxes,
                            const BattleRoyaleGameLogic& gameLogic);
    ~BattleRoyaleLootManager() override;

    // Everybody's loot; all devices make the same.
    void SpawnLoot(const MatchInfo& matchInfo, const BattleRoyaleData& data);
    // The boxes can be opened from now on.
    void OnStart();
    // The weapon with which the player begins.
    UniversalLootId GetStartingLoot(std::string_view playerId) const;

    LootIds GetPossibleLootForPlayer(std::string_view playerId, const AbstractLootBox& box) override;
    // Bots take the first thing that they find.
    bool RequestLootFor(Character& character, GameTime lockTimestamp, AbstractLootBox& box) override;
    // The same for the box of a fallen character.
    bool RequestDeathBoxLootSelection(Character& requester, const Character& boxOwner, GameTime lockTimestamp);
    void OnLootSelected(const LootIds& selected, Player& player) override;

protected:
    void OnLootGiven(Character& character, const UniversalLootId& id) override;

private:
    LootIds PossibleLootOf(const Character& fallen) const;
    void RequestForBotLoot(Character& bot);
    void Rob(Character& owner, Character& character, const UniversalLootId& id) const;

    const BattleRoyaleGameLogic& _gameLogic;
    std::unique_ptr<MatchLoot> _matchLoot;
};

// A box on the map. The rarer it is, the more it lets one choose from.
class BattleRoyaleLootBox : public AbstractLootBox {
    REFLECTED(BattleRoyaleLootBox)

public:
    int PossibleLootCount() const { return _possibleLootCount; }
    int UnlocksAmount() const override; // 1 at most

protected:
    GameTime GetLockTimestamp() const override;
    void ProcessBoxOpenFinished() override;

private:
    int _possibleLootCount = 1;
    Vexnet::SyncIntVarComponent* _syncIntVar = nullptr;
};

// What a fallen character leaves. It can be opened until nothing is left in it.
class PostMortemBox : public AbstractBox {
    REFLECTED(PostMortemBox)

public:
    struct DropInfo {
        REFLECTED_RECORD(DropInfo)

        Engine::Vector3 _startPositionOffset; // from the character
        Engine::Vector3 _startRotationOffset; // degrees
        Engine::Vector3 _force;
        Engine::ForceMode _forceMode = Engine::ForceMode::Impulse;
    };

    int UnlocksAmount() const override;
    void Drop();
    // Whoever is inside has chosen.
    void LeaveBox();

    void OnEnable() override;

    Game::Character* Owner = nullptr;

protected:
    void ProcessBoxOpenFinished() override;

private:
    Engine::Routine WaitForChoice(BattleRoyaleLootManager& manager);

    std::string _spawnTriggerName; // of its animator
    DropInfo _dropInfo;
    Engine::Rigidbody* _rigidbody = nullptr;
    Vexnet::SyncIntVarComponent* _syncIntVar = nullptr;
};

} // namespace BattleRoyale
} // namespace Game
