/*
 * Credits a death to those who caused it by raising counters in the players' current stats.
 * TrackKillStats counts a kill only against another team and then passes the recorded hits to
 * TrackAssists, which rewards the dealer's recent helpers and tells triggers, device analytics and
 * the battle log about them. A zombie victim only raises a plain total there, while
 * TrackZombieModeKill keeps a separate count by zombie and damage type.
 */
#include "analytics/BattleStatHelper.h"

#include "account/Account.h"
#include "analytics/BattleAnalytics.h"
#include "battle/BattleEntity.h"
#include "battle/BattleHistory.h"
#include "battle/BattlePlayer.h"
#include "battle/points/ControlPoint.h"
#include "battle/points/ControlPointEntrance.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleSettings.h"
#include "content/events/ZombieData.h"
#include "core/util/RandomUtils.h"

#include <algorithm>

namespace Utils::Analitycs {

using namespace Game;
using Vexnet::NetworkEnviroment;

namespace {

// In how many points that his team doesn't hold somebody was.
int CountContestedPoints(const Character& character) {
    // Without a list of points the result is 0. A point counts if the character's own side doesn't
    // hold it; whether the killer's side does isn't asked.
    const auto* points = NetworkEnviroment::World().GetComponents<ControlPoint>();
    return points ? static_cast<int>(std::ranges::count_if(*points,
                                                           [&](const Engine::Ref<ControlPoint>& point) {
                                                               return point &&
                                                                      point->syncData.state !=
                                                                          ControlPoint::State::Inactive &&
                                                                      !point->IsCapturedByAllies(&character) &&
                                                                      point->Entrance() &&
                                                                      point->Entrance()->IsInside(&character);
                                                           }))
                  : 0;
}

// The caller must have checked that the dealer and the list of assists exist, as both are
// dereferenced here, and that dealer and victim are on different teams.
void TrackAssists(const Health::DeathInfo& info, const Character& victim) {
    const BattleManager& battle = *BattleManager::Instance();
    const Character& dealer = *info.damageDealer.character;
    const GameTime timeout = GameTime::Seconds(BattleSettings::Instance().assistTimeout);
    for (const Health::Assist& assist : *info.assists) {
        // Leaves out the dealer himself, other teams and old hits. The age must be below the
        // timeout: with 5 seconds, a hit 4.9 seconds ago counts and one exactly 5 seconds ago
        // doesn't.
        if (!assist.character || CharacterRelationsTypeExtension::AreOnePlayer(assist.character.Get(), &dealer) ||
            assist.character->Team() != dealer.Team() || NetworkEnviroment::Now() - assist.time >= timeout)
            continue;
        BattleManager::Player* player = BattleManager::GetPlayer(assist.character.Get());
        if (player && player->CurrentStats() && player->teamId != victim.Team()) {
            ++player->CurrentStats()->Assists;
            // The server has no player of its own, so this is false there for everybody.
            const bool isOwn = !NetworkEnviroment::IsServer() && player->id == Account::Instance().PlayerId();
            // The server triggers for every helper counted here, a client only for its own player.
            if ((isOwn || NetworkEnviroment::IsServer()) && battle.AssistTrigger())
                battle.AssistTrigger()->Trigger(player->id);
            if (isOwn)
                BattleAnalytics::TrackAssist();
        }
        // Stands outside the check for stats, so the server also logs helpers who have none, but
        // nothing once the game is finished.
        if (NetworkEnviroment::IsServer() && !battle.IsGameFinished && battle.Tracker())
            battle.Tracker()->LogAssist(*assist.character, victim);
    }
}

} // namespace

void BattleStatHelper::TrackKillStats(const Health::DeathInfo& info, Character& victim) {
    const Character* dealer = info.damageDealer.character.Get();
    if (!dealer)
        return;
    // A dealer without a player or stats gets no kill, yet his helpers still get their assists
    // below.
    BattleManager::Player* killer = BattleManager::GetPlayer(dealer);
    BattleManager::Player::Stats* stats = killer ? killer->CurrentStats() : nullptr;
    const TeamId victimTeam = victim.Team();
    // Deaths by the own team, or by the own hand, count for nobody.
    if (dealer->Team() != victimTeam && victimTeam != TeamId::ZOMBIE) {
        if (stats) {
            ++stats->kills[static_cast<std::size_t>(info.damageDealer.damageType)];
            // Adds the number of points, so a victim inside two of them raises it by 2.
            stats->KillsDuringControlPointDefense += CountContestedPoints(victim);
            const float distance = Engine::Vector3::Distance(victim.WorldPosition(), dealer->WorldPosition());
            if (info.damageDealer.damageType == DamageType::SniperRifle &&
                distance > BattleSettings::Instance().sniperKillRange)
                ++stats->SniperKills;
        }
        if (info.assists)
            TrackAssists(info, victim);
    }
    // The dealer's team isn't compared for zombies, and they bring no assists.
    if (stats && victimTeam == TeamId::ZOMBIE)
        ++stats->ZombieKills;
}

void BattleStatHelper::TrackZombieModeKill(Data::ZombieDataId id, const Health::DeathInfo& info) {
    BattleManager::Player* player = BattleManager::GetPlayer(info.damageDealer.character.Get());
    // If no player caused the death, it is dropped unless the zombie's data forces it to count.
    // Then somebody is picked at random, which needs at least one player.
    if (!player) {
        const ZombieData* zombie = ZombieDataIdExtensions::GetData(id);
        const BattleManager::Players& players = BattleManager::Instance()->GetPlayers();
        if (!zombie || !zombie->ForceKillStat() || players.empty())
            return;
        player = RandomUtils::PickRandom(players).get();
    }
    if (BattleManager::Player::Stats* stats = player->CurrentStats())
        ++stats->ZombieKillsStat[id.Value()][static_cast<int>(info.damageDealer.damageType)];
}

} // namespace Utils::Analitycs
