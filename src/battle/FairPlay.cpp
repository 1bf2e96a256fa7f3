#include "battle/FairPlay.h"

#include "battle/BattlePlayer.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "content/battle/MissionType.h"
#include "engine/json/Json.h"
#include "session/GameServerConfig.h"

#include <algorithm>

namespace Game {

namespace {

const GameServerConfig::FairPlayDetectionSettings& Settings() {
    return GameServerConfig::Instance().fairPlayDetectionSettings;
}

bool HasOneLife() {
    const BattleManager* battle = BattleManager::Instance();
    return battle && battle->GameLogic() && battle->GameLogic()->HasOneLife();
}

bool IsAgainstZombies() {
    const BattleManager* battle = BattleManager::Instance();
    return battle && battle->MissionType() == MissionType::ZombieMode;
}

// Where whoever does nothing could come far, as others fight for him. From a team's match on a battle server he is sent
// away.
bool MustTakePart() {
    return HasOneLife() || IsAgainstZombies() || !Vexnet::NetworkEnviroment::IsServer();
}

// Metres. Mates could go on for long after he has put the device away, so it is that far a minute.
float LeastDistance(const BattleManager::Player& player) {
    const float minutes = HasOneLife() ? 1 : std::max(1.0f, player.InGameDuration / 60);
    return static_cast<float>(Settings().movementDistanceTreshold) * minutes;
}

float DamageBy(const BattleManager::Player& player) {
    float sum = 0;
    for (const BattleManager::Player::Stats& life : player.stats)
        sum += life.OutcomeManDamage;
    return sum;
}

// Whoever stays where he is may still do as much as the others.
bool FightsLikeOthers(const BattleManager::Player& player) {
    constexpr float share = 0.6f;
    float sum = 0, count = 0;
    for (const auto& other : BattleManager::Instance()->GetPlayers())
        if (other->teamId != TeamId::ZOMBIE) {
            sum += DamageBy(*other);
            ++count;
        }
    return sum > 0 && DamageBy(player) > share * sum / count;
}

} // namespace

// Who only walks about, or drives, is there as well, and whoever helps a mate up has done his part for a minute.
AFKDetectionReport::AFKDetectionReport(BattleManager::Player& player) {
    float distance = 0;
    for (const BattleManager::Player::Stats& life : player.stats)
        distance += life.DistanceTravelledWalking + life.DistanceTravelledDriving +
                    static_cast<float>(life.Cures * Settings().movementDistanceTreshold);
    if (const BattleManager::Player::Stats* stats = player.CurrentStats()) {
        movementDelta = stats->DistanceTravelledWalking;
        controllableActivity = stats->UsedAnyControllable;
    }
    isPotentialAFK = distance < LeastDistance(player) && (HasOneLife() || !FightsLikeOthers(player));
}

void AFKDetectionReport::AddStats(Engine::Json& parameters) const {
    parameters.Set("isPotentialAFK", isPotentialAFK);
    parameters.Set("fairPlay_movementDelta", movementDelta);
    parameters.Set("fairPlay_controllableActivity", controllableActivity);
}

BotDetectionReport::BotDetectionReport(const BattleManager::Player& player)
    : isPotentialBot(player.isBot), playerPlaytime(player.InGameDuration),
      minRequiredPlaytimePercentsAsPlayer(std::max(0, 100 - Settings().minRequiredPlaytimePercentsAsBot)),
      reconnectsCount(player.ReconnectsCount), botReconnectsTreshold(Settings().botReconnectsTreshold),
      gameDuration(Vexnet::NetworkEnviroment::Now()) {
    if (HasOneLife() && player.LastDeathTime)
        gameDuration = *player.LastDeathTime;
    if (gameDuration > GameTime())
        playerPlaytimePercents = static_cast<int>(playerPlaytime / gameDuration.InSeconds() * 100);
    isPotentialBot |=
        reconnectsCount < botReconnectsTreshold && playerPlaytimePercents <= minRequiredPlaytimePercentsAsPlayer;
}

void BotDetectionReport::AddStats(Engine::Json& parameters) const {
    parameters.Set("isPotentialBot", isPotentialBot);
    parameters.Set("fairPlay_playerPlaytimePercents", playerPlaytimePercents);
    parameters.Set("fairPlay_selectedGameDuration", gameDuration.InMilliseconds());
}

bool FairPlayAnalizer::CheckReportsForFairPlay(const BotDetectionReport& botReport,
                                               const AFKDetectionReport& afkReport) {
    if (botReport.isPotentialBot)
        return false;
    return !afkReport.isPotentialAFK || !MustTakePart() ||
           Settings().minimumGameDurationTresholdMS >= botReport.gameDuration.InMilliseconds();
}

} // namespace Game
