#pragma once

#include "battle_net/GameTime.h"
#include "content/battle/DamageType.h"
#include "content/battle/PatchData.h"
#include "content/battle/TeamId.h"
#include "engine/base/Function.h"
#include "meta/ItemRarity.h"

#include <array>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

namespace Game {

// What one player did in a match, as the badges count it, and the badges that it earned.
class PlayerPatchState {
public:
    static constexpr int CountersCount = static_cast<int>(PatchCounterId::Count);
    using Counters = std::array<int, CountersCount>;
    using Callback = Engine::Action<Data::PatchId>;
    // Those of all players of the battle.
    using All = std::span<PlayerPatchState* const>;

    PlayerPatchState() = default;
    PlayerPatchState(std::string playerId, TeamId team, const Counters& counters, Callback onPatch = {});

    const std::string& PlayerId() const { return _playerId; }
    TeamId Team() const { return _team; }
    const Counters& GetCounters() const { return _counters; }
    // In the order in which they were earned, with repeats.
    const std::vector<Data::PatchId>& Patches() const { return _patches; }
    void SetPatchReceiveCallback(Callback callback) { _patchReceiveCallback = std::move(callback); }

    void RoundStarted();
    void RoundOver(TeamId winnerTeam, All players);

    void MadeHostileAction() { _madeHostileAction = true; }
    void EmitDamage(int amount);
    void ReceiveDamage(int amount);
    void Kill(All players, const PlayerPatchState& victim, DamageType damageType, GameTime time);
    // The killer may be missing, and may be the player himself.
    void Die(const PlayerPatchState* killer, DamageType damageType, GameTime time);
    // In full health.
    void Revive() {
        _isDead = false;
        ChangeLowHealthStatus(false);
    }
    void ChangeLowHealthStatus(bool isLow);

    // Each dance counts once in a match.
    bool NeedToTrackDance(int emotionId) const { return !_danceSet.contains(emotionId); }
    void TrackDance(int emotionId, Meta::ItemRarity rarity);
    void TrackDanceDiscoverInCombo(int highestIndex, int index) {
        Check(PatchCounterId::DanceComboDiscover, highestIndex, index);
    }
    void TrackDanceComboComplete(int lastIndex) { Check(PatchCounterId::DanceComboComplete, lastIndex - 1, lastIndex); }

    // Counts for a badge that an event gives.
    void TrackPatch(Data::PatchId id, int amount = 1);
    void TrackPatch(const PatchData* patch, int amount = 1);

    void IncrementCounter(PatchCounterId id, int amount = 1);
    void ResetCounter(PatchCounterId id) { Counter(id) = 0; }
    int GetCounter(PatchCounterId id) const { return _counters[static_cast<std::size_t>(id)]; }
    // In this life. The counter of that name begins anew with its highest badge.
    int KillStreak() const { return _killStreak; }

private:
    int& Counter(PatchCounterId id) { return _counters[static_cast<std::size_t>(id)]; }
    static int MaxValue(PatchCounterId id);
    void Check(PatchCounterId id, int before, int now);
    void CheckSelfExplosion(DamageType damageType, GameTime time);

    std::string _playerId;
    TeamId _team = TeamId::NONE;
    Counters _counters{};
    std::vector<Data::PatchId> _patches;
    Callback _patchReceiveCallback;
    bool _isDead = false;
    GameTime _deathTime;
    DamageType _deathDamageType = DamageType::None;
    std::string _killerId; // of the last death, until it was avenged
    bool _lastDeathWasSuicide = false;
    int _outcomeDamage = 0;
    int _incomeDamage = 0;
    int _kills = 0;
    int _killStreak = 0;
    std::optional<GameTime> _lastKillTime;
    GameTime _rapidKillsFinishTime;
    std::set<std::string> _killedEnemyIds;
    int _explosiveKillsSameTime = 0;
    bool _handledSelfExplosion = false;
    bool _madeHostileAction = false;
    bool _lowHealth = false;
    bool _firstKillTracked = false;
    std::set<int> _danceSet;
};

} // namespace Game
