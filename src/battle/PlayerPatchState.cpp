/*
 * Counts what one player does in a match and gives him badges when a counter reaches their
 * thresholds. Events of the fight go through IncrementCounter to Check, which stores the badge and
 * calls the callback. Flags and sums of the round feed conditions judged at a kill, a death or the
 * round's end. RoundStarted clears these, while streaks across rounds stay. RoundOver reads the
 * damage of all players, so it has to run for each of them before RoundStarted does for any.
 */
#include "battle/PlayerPatchState.h"

#include <algorithm>

namespace Game {

using Id = PatchCounterId;

namespace {

// The badges of a counter.
template <class Call>
void ForEachPatch(Id counter, Call call) {
    for (const PatchData* patch : PatchesDataCollection::Instance().GetItems())
        if (patch->counterId == counter)
            call(*patch);
}

// Kills within this time of each other count as kills in a row, and each one extends it.
constexpr GameTime rapidKillsTime = GameTime::Seconds(3), rapidKillsExtension = GameTime::Seconds(1);
constexpr int specialKillstreak = 5;

} // namespace

PlayerPatchState::PlayerPatchState(std::string playerId, TeamId team, const Counters& counters, Callback onPatch)
    : _playerId(std::move(playerId)), _team(team), _counters(counters), _patchReceiveCallback(std::move(onPatch)) {}

// The highest threshold among the counter's badges, or 0 if it has none.
int PlayerPatchState::MaxValue(Id id) {
    int value = 0;
    ForEachPatch(id, [&](const PatchData& patch) { value = std::max(value, patch.counterThresholdValue); });
    return value;
}

// A badge is due when the step crosses its threshold, from below it to it or above. With
// thresholds 3 and 5, the step from 2 to 3 gives the first and the step from 4 to 5 the second. At
// the highest the counter goes down by that much, here back to 0, and the badges can be earned
// again.
void PlayerPatchState::Check(Id id, int before, int now) {
    ForEachPatch(id, [&](const PatchData& patch) {
        if (!patch.groupId.IsValidValue() || before >= patch.counterThresholdValue || now < patch.counterThresholdValue)
            return;
        _patches.push_back(patch.PatchId());
        if (const int highest = MaxValue(id); now >= highest)
            Counter(id) -= highest;
        _patchReceiveCallback(patch.PatchId());
    });
}

void PlayerPatchState::IncrementCounter(Id id, int amount) {
    const int before = Counter(id);
    Counter(id) += amount;
    Check(id, before, before + amount);
}

void PlayerPatchState::TrackPatch(Data::PatchId id, int amount) {
    TrackPatch(PatchesDataCollection::Instance().GetItem(id), amount);
}

// A null badge, or one whose counter is not between None and Count, is ignored.
void PlayerPatchState::TrackPatch(const PatchData* patch, int amount) {
    if (patch && patch->counterId > Id::None && patch->counterId < Id::Count)
        IncrementCounter(patch->counterId, amount);
}

// _killerId, _killedEnemyIds and _firstKillTracked are left alone, so revenge, killing every enemy
// and the first kill reach across rounds.
void PlayerPatchState::RoundStarted() {
    _isDead = _lowHealth = _handledSelfExplosion = _madeHostileAction = false;
    _rapidKillsFinishTime = {};
    _outcomeDamage = _incomeDamage = _kills = _explosiveKillsSameTime = 0;
    _lastKillTime.reset();
    for (const Id id : {Id::KillsInRaw, Id::VehicleKillsPerRound, Id::MachineGunKillsPerRound, Id::MultipleKillsPerShot,
                        Id::LowHealthMultipleKills, Id::TotalManDamagePercent})
        ResetCounter(id);
}

void PlayerPatchState::EmitDamage(int amount) {
    MadeHostileAction();
    _outcomeDamage += amount;
}

void PlayerPatchState::ReceiveDamage(int amount) {
    _incomeDamage += amount;
    ResetCounter(Id::NoIncomeDamageRoundStreak);
}

// A dance counts the first time alone. The set outlasts the round, so repeating it in a later one
// adds nothing.
void PlayerPatchState::TrackDance(int emotionId, Meta::ItemRarity rarity) {
    if (!_danceSet.insert(emotionId).second)
        return;
    if (rarity == Meta::ItemRarity::Uncommon)
        IncrementCounter(Id::DancerUncommon);
    else if (rarity == Meta::ItemRarity::Rare)
        IncrementCounter(Id::DancerRare);
    else if (rarity == Meta::ItemRarity::Epic)
        IncrementCounter(Id::DancerEpic);
}

void PlayerPatchState::Die(const PlayerPatchState* killer, DamageType damageType, GameTime time) {
    _isDead = true;
    _killerId = killer ? killer->_playerId : std::string();
    _deathTime = time;
    _deathDamageType = damageType;
    _lastDeathWasSuicide = killer == this;
    for (const Id id : {Id::KillStreak, Id::VehicleKillStreak, Id::MeleeKillStreak})
        ResetCounter(id);
    _killStreak = 0;
    CheckSelfExplosion(damageType, time);
}

// Called by both Die and Kill, as a blast may report the thrower's death before or after his
// kills. It needs at least two explosive kills at the very time of his own explosive suicide. The
// flag keeps a third kill of the same blast from counting again.
void PlayerPatchState::CheckSelfExplosion(DamageType damageType, GameTime time) {
    if (!_isDead || !DamageTypeExtensions::IsExplosive(_deathDamageType) || !_lastDeathWasSuicide ||
        time != _deathTime || time != _lastKillTime || !DamageTypeExtensions::IsExplosive(damageType) ||
        _handledSelfExplosion || _explosiveKillsSameTime <= 1)
        return;
    _handledSelfExplosion = true;
    IncrementCounter(Id::MultipleExplosionKillsWithSelf);
}

void PlayerPatchState::Kill(All players, const PlayerPatchState& victim, DamageType damageType, GameTime time) {
    MadeHostileAction();
    const auto enemies =
        static_cast<std::size_t>(std::count_if(players.begin(), players.end(), [&](const PlayerPatchState* player) {
            return player->_team != _team && player->_team != TeamId::ZOMBIE;
        }));
    // A repeated victim is not inserted twice. With three enemies the third different one
    // completes the set, and a full set takes no more.
    if (_killedEnemyIds.size() < enemies && _killedEnemyIds.insert(victim._playerId).second &&
        _killedEnemyIds.size() == enemies)
        IncrementCounter(Id::KillEveryEnemy);
    // Die sets a streak back to 0, so the victim's has to be read before his death is recorded.
    if (victim.KillStreak() >= specialKillstreak)
        IncrementCounter(Id::KillSpecialKillstreak);
    if (!_firstKillTracked) {
        IncrementCounter(Id::FirstKill);
        // Marks all players, so that one of them alone gets the first kill.
        for (PlayerPatchState* player : players)
            player->_firstKillTracked = true;
    }
    if (!_killerId.empty() && _killerId == victim._playerId)
        IncrementCounter(Id::KillYourLastKiller);
    // Cleared by any kill, so revenge has to be the first kill after the death.
    _killerId.clear();

    // Kills at the same game time count as one shot or blast. A new time starts both counts
    // afresh.
    if (time != _lastKillTime) {
        ResetCounter(Id::MultipleKillsPerShot);
        _explosiveKillsSameTime = 0;
        _handledSelfExplosion = false;
    }
    if (damageType == DamageType::Vehicle) {
        IncrementCounter(Id::VehicleKillsPerRound);
        IncrementCounter(Id::VehicleKillStreak);
    } else if (damageType == DamageType::StationaryMachineGun) {
        IncrementCounter(Id::MachineGunKillsPerRound);
    } else if (damageType == DamageType::WeaponButt || damageType == DamageType::Knife) {
        IncrementCounter(Id::MeleeKillStreak);
    }
    if (DamageTypeExtensions::IsExplosive(damageType))
        ++_explosiveKillsSameTime;

    // A kill at 10 s opens the row until 13 s, and one at 12 s extends it to 14 s. A kill at 14 s
    // is too late and starts a new row.
    if (time < _rapidKillsFinishTime) {
        _rapidKillsFinishTime += rapidKillsExtension;
    } else {
        _rapidKillsFinishTime = time + rapidKillsTime;
        ResetCounter(Id::KillsInRaw);
    }
    IncrementCounter(Id::KillsInRaw);
    if (_lowHealth)
        IncrementCounter(Id::LowHealthMultipleKills);
    else
        ResetCounter(Id::LowHealthMultipleKills);
    if (_isDead && time != _deathTime)
        IncrementCounter(Id::KillWhenDead);
    if (DamageTypeExtensions::IsWeapon(damageType) || damageType == DamageType::StationaryMachineGun)
        IncrementCounter(Id::MultipleKillsPerShot);
    // Set after the comparison above, which needs the previous time, and before the check, which
    // needs this one.
    _lastKillTime = time;
    CheckSelfExplosion(damageType, time);
    ++_kills;
    ++_killStreak;
    IncrementCounter(Id::KillStreak);
}

void PlayerPatchState::ChangeLowHealthStatus(bool isLow) {
    _lowHealth = isLow;
    if (!isLow)
        ResetCounter(Id::LowHealthMultipleKills);
}

void PlayerPatchState::RoundOver(TeamId winnerTeam, All players) {
    const bool hasWon = winnerTeam == _team;
    if (!_isDead && !_madeHostileAction && hasWon)
        IncrementCounter(Id::NoHostileActions);

    std::int64_t allDamage = 0;
    for (const PlayerPatchState* player : players)
        allDamage += player->_outcomeDamage;
    // Whole percent, rounded down: 150 of 400 gives 37. The product is 64 bits wide so that it
    // can't overflow, and a round without damage gives 0 instead of a division by zero.
    const auto share = allDamage == 0 ? 0 : static_cast<int>(_outcomeDamage * std::int64_t{100} / allDamage);
    // A share below the highest threshold adds nothing. Otherwise it is counted in single steps,
    // so that each threshold on the way is crossed on its own.
    if (share >= MaxValue(Id::TotalManDamagePercent))
        for (int i = 0; i < share; ++i)
            IncrementCounter(Id::TotalManDamagePercent);

    if (hasWon) {
        IncrementCounter(Id::WinStreak);
        if (_incomeDamage == 0)
            IncrementCounter(Id::NoIncomeDamageRoundStreak);
        if (_kills == 0)
            IncrementCounter(Id::WinWithoutKills);
    } else {
        // Any outcome but a win of his own team ends both streaks.
        ResetCounter(Id::WinStreak);
        ResetCounter(Id::NoIncomeDamageRoundStreak);
    }
}

} // namespace Game
