#pragma once

#include "battle/BattleManagerModule.h"
#include "battle/GamePlayEventMatchResult.h"
#include "characters/AbstractLogic.h"
#include "content/events/GameplayEventDanceFloorData.h"

#include <map>

namespace Engine {
class Collider;
}

namespace Utils {
class AudioClipPlayer;
}

namespace Vexnet {
class SyncIntVarComponent;
} // namespace Vexnet

namespace Game {

class DanceFloorBattleManagerModule;
class SyncTimestampVarComponent;

namespace CharacterLogic {

// Follows what the character dances on the floor. A taunt counts once it was danced long enough, and several in the
// right order make a combo.
class DancerLogic : public AbstractLogic {
    REFLECTED(DancerLogic)

public:
    // The combo under way, known to everybody.
    class ComboTracker {
    public:
        enum class State : std::uint8_t { None = 0, New = 1, InProggress = 2, Completed = 3, Failed = 4, Count = 5 };
        using DanceCombo = GameplayEventDanceFloorData::DanceCombo;

        void Init(Character& character, int nextComboId);

        int ComboId() const { return Get(0); }
        int CurrentIndex() const { return Get(1); } // of the taunt that is danced
        State ComboState() const { return static_cast<State>(Get(2)); }
        int MaxDancedIndex() const { return Get(3); } // the player's best in this combo, also of earlier matches
        bool InProggress() const { return ComboState() == State::New || ComboState() == State::InProggress; }

        // Another taunt, or none; the last one counted when this game time has passed.
        void TrackChange(DanceFloorBattleManagerModule& module, const Character& dancer, Data::HeroEmotionId taunt,
                         GameTime timeToEnd);
        void TrackComplete(DanceFloorBattleManagerModule& module, const Character& dancer, Data::HeroEmotionId taunt);

    private:
        int Get(int var) const;
        void Set(int var, int value);
        void Begin(DanceFloorBattleManagerModule& module, const Character& dancer, const DanceCombo& combo, int index);
        bool Continue(DanceFloorBattleManagerModule& module, const Character& dancer, Data::HeroEmotionId taunt);

        Vexnet::SyncIntVarComponent* _syncInt = nullptr;
        std::vector<const DanceCombo*> _potentialCombos; // that fit what was danced so far
    };

    const ComboTracker& CurrentComboTracker() const { return _tracker; }
    // Of the present taunt's time, 1 to 0.
    float TimeLeftRatio() const;
    void OnDanceFloorStay();
    void ResetEmotionTracking();

    void OnAwake(Character& character) override;
    void OnDeath(const Health::DeathInfo& info) override { ResetEmotionTracking(); }
    void OnInjure(const Health::DeathInfo& info) override { ResetEmotionTracking(); }

private:
    const HeroEmotionData* CurrentTaunt() const;
    void OnEmotionChange(const HeroEmotionData* emotion);
    bool NeedToTrackDance() const;

    SyncTimestampVarComponent* _syncTS = nullptr; // when the present taunt counts
    const GameplayEventDanceFloorData* _eventConfig = nullptr;
    ComboTracker _tracker;
    int _emotionId = 0;
    bool _waitngForDance = false;
};

} // namespace CharacterLogic

// A place in the level on which dancing counts, while the event is on.
class DanceFloor : public Utils::FastBehaviour {
    REFLECTED(DanceFloor)

public:
    void OnStart();

    void Awake() override;
    void OnTriggerStayEvent(Engine::Collider& other) override;
    void OnTriggerExitEvent(Engine::Collider& other) override;

private:
    Engine::SceneObject* _visuals = nullptr;
    Engine::Ref<Engine::Collider> _triggerCollider; // none where the match is only followed
    std::vector<Utils::AudioClipPlayer*> _audioClips;
};

class DanceFloorMatchResult : public GamePlayEventMatchResult {
    REFLECTED(DanceFloorMatchResult)

public:
    struct ComboResult {
        REFLECTED_RECORD(ComboResult)
        int comboId = 0;
        int TauntIndex = 0; // the last one that was danced
    };

    std::string_view Type() const override { return "dance_floor_match_result"; }

    std::vector<ComboResult> ComboResults;
};

// Keeps how far each player has come in each combo of the event.
class DanceFloorBattleManagerModule : public BattleManagerModuleBehaviour {
    REFLECTED(DanceFloorBattleManagerModule)

public:
    using Player = BattleManager::Player;
    using DanceCombo = GameplayEventDanceFloorData::DanceCombo;

    struct ComboData {
        bool ComboIsCompleted() const { return maxDancedIndex >= std::ssize(combo->taunts) - 1; }

        int maxDancedIndex = -1;
        const DanceCombo* combo = nullptr;
        bool isModified = false; // in this match
    };

    // Those that begin with the taunt and aren't completed.
    std::vector<const DanceCombo*> GetPotentialCombos(const Player* player, Data::HeroEmotionId startTaunt) const;
    void TrackDanceInCombo(Player* player, const DanceCombo& combo, int tauntIndex);
    int GetMaxDancedIndex(const Player* player, int comboId); // -1: none of it
    std::shared_ptr<DanceFloorMatchResult> GetMatchResult(const Player& player) const;

    void ModifyPlayerWithoutMeta(MatchInfo& matchInfo, PlayerData& player) override;
    void SpawnCharacters(const Players& players, const MatchInfo& matchInfo) override;
    void ClientSpawnCharacters(const std::vector<std::vector<Character*>>& characters,
                               const MatchInfo& matchInfo) override;
    void StartBattle() override;

protected:
    void AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                    const std::vector<std::any>& additionalData) override;

private:
    static const GameplayEventDanceFloorData* GetGamePlayEventData(const MatchInfo& matchInfo);
    static void AddDancer(Character& character);
    ComboData* Find(const Player* player, int comboId);

    const GameplayEventDanceFloorData* _gameplayEvent = nullptr;
    std::map<const Player*, std::vector<ComboData>> _comboCompletion; // of humans
};

} // namespace Game
